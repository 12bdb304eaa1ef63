#include "host/runtime/system.h"

#include <algorithm>
#include <chrono>
#include <climits>
#include <cstdlib>
#include <ctime>
#include <deque>
#include <memory>
#include <optional>
#include <string_view>

#include "host/runtime/dialog.h"
#include "host/runtime/error.h"
#include "host/runtime/value.h"

namespace {

constexpr std::size_t KeptLines = 1000;

std::map<std::string, std::deque<std::string>>& Channels() {
  static auto& channels = *new std::map<std::string, std::deque<std::string>>;
  return channels;
}

std::optional<int>& StageOverride() {
  static std::optional<int> stage;
  return stage;
}

}  // namespace

void QORLog::Write(const char* channel, const char* line) {
  auto& lines = Channels()[channel];
  lines.emplace_back(line ? line : "");
  if (lines.size() > KeptLines) lines.pop_front();
  if (const char* path = std::getenv("QOR_LOG_FILE"))
    if (const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file{std::fopen(path, "a"), std::fclose})
      std::fprintf(file.get(), "%s: %s\n", channel, lines.back().c_str());
}

std::vector<std::string> QORLog::Lines(const char* channel) {
  const auto& lines = Channels()[channel];
  return {lines.begin(), lines.end()};
}

void QORLog::Clear() { Channels().clear(); }

void QORSysLogAbend(const char* text) { QORLog::Write("abend", text); }
void QORSysLogError(const char* text) { QORLog::Write("error", text); }

int QORDevelopmentStage(int) { return StageOverride().value_or(QORGetEnv("QOR_DEVELOPMENT_STAGE")); }
void QORSetDevelopmentStage(int stage) { StageOverride() = stage; }

bool QORGetEnv(const char* name, QORUnicodeString* value) {
  const char* found = std::getenv(name);
  if (found && value) *value = found;
  return found != nullptr;
}

int QORReadTextLine(std::FILE* file, char* buffer, int size) {
  int length = 0;
  while (length < size - 1) {
    int character = std::getc(file);
    if (character == '\r') {
      const int next = std::getc(file);
      if (next == '\n')
        character = next;
      else
        std::ungetc(next, file);
    }
    if (character == EOF) break;
    buffer[length++] = static_cast<char>(character);
    if (character == '\n') break;
  }
  if (size > 0) buffer[length] = 0;
  return length > 0;
}

// ------------------------------------------------------------------------------------------------------------ Settings

namespace {

std::map<std::string, QORSettingRepository, std::less<>>& Repositories() {
  static auto& repositories = *new std::map<std::string, QORSettingRepository, std::less<>>;
  return repositories;
}

}  // namespace

QORSettingRepository* QORSettingRepository::GetRepository(const char* name) {
  const auto found = Repositories().find(name);
  return found == Repositories().end() ? nullptr : &found->second;
}

int QORSettingRepository::ReadSetting(const char* name, int* value) const {
  double number;
  if (!ReadSetting(name, &number) || !(number >= INT_MIN && number <= INT_MAX)) return 0;
  *value = static_cast<int>(number);
  return 1;
}

int QORSettingRepository::ReadSetting(const char* name, double* value) const {
  const auto found = settings_.find(name);
  if (found == settings_.end()) return 0;
  *value = found->second;
  return 1;
}

void QORSettingRepository::Write(const char* repository, const char* name, double value) {
  Repositories()[repository].settings_[name] = value;
}

// -------------------------------------------------------------------------------------------------------------- Traces

namespace {

bool IsTraced(std::string_view name) {
  const char* list = std::getenv("QOR_TRACE");
  for (std::string_view rest = list ? list : ""; !rest.empty();) {
    const std::size_t end = std::min(rest.find(','), rest.size());
    if (rest.substr(0, end) == name) return true;
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return false;
}

}  // namespace

QORTrace::QORTrace(const char* name, const char*, QORTraMode mode, const char* output, int lineSize)
    : name_(name),
      toStandardError_(std::string_view(output) == "STDERR"),
      lineSize_(std::max(lineSize, 1)),
      isActive_(mode == QORTraceOn || IsTraced(name)) {}

QORTrace::~QORTrace() {
  if (!line_.empty()) EndLine();
}

int QORTrace::TraPut(const char* text) { return Put(text); }
int QORTrace::TraPut(const char* text, int value) { return Put(text + std::to_string(value)); }
int QORTrace::TraPutF(const char* text, float value) { return Put(text + QORNumText("%g", value)); }
int QORTrace::TraPutFLN(const char* text, float value) { return Put(text + QORNumText("%g", value) + "\n"); }
int QORTrace::TraPutLN(const char* text) { return Put(std::string(text) + "\n"); }
int QORTrace::TraPutLN(const char* text, int value) { return Put(text + std::to_string(value) + "\n"); }

int QORTrace::Put(const std::string& text) {
  if (!isActive_) return 0;
  if (toStandardError_) std::fputs(text.c_str(), stderr);
  for (const char character : text) {
    if (character == '\n' || line_.size() == lineSize_) EndLine();
    if (character != '\n') line_ += character;
  }
  return 0;
}

void QORTrace::EndLine() {
  QORLog::Write(name_.c_str(), line_.c_str());
  line_.clear();
}

// -------------------------------------------------------------------------------------------------------------- Timers

namespace {

struct Timer {
  std::clock_t cpu;
  std::chrono::steady_clock::time_point time;
};

std::vector<Timer>& Timers() {
  static auto& timers = *new std::vector<Timer>;
  return timers;
}

}  // namespace

int QORResetTimes(int timer) {
  auto& timers = Timers();
  if (timer < 0 || timer >= static_cast<int>(timers.size())) {
    timer = static_cast<int>(timers.size());
    timers.emplace_back();
  }
  timers[timer] = {std::clock(), std::chrono::steady_clock::now()};
  return timer;
}

void QORGetTimes(int timer, int& cpu, int& elapsed) {
  using namespace std::chrono;
  if (timer < 0 || timer >= static_cast<int>(Timers().size())) QORThrowRange(timer, static_cast<int>(Timers().size()));
  const Timer& since = Timers()[timer];
  cpu = static_cast<int>((std::clock() - since.cpu) / (CLOCKS_PER_SEC / 1000));
  elapsed = static_cast<int>(duration_cast<milliseconds>(steady_clock::now() - since.time).count());
}

// ------------------------------------------------------------------------------------------------------ Deferred calls

namespace {

struct Subscription {
  int id;
  int kind;
  const QORBaseUnknown* address;  // to compare with: the subscriber may be gone, or in its destructor
  QORSubscriber_WR subscriber;
  void (*function)(QORBaseUnknown*);
};

std::vector<Subscription>& Subscriptions() {
  static auto& subscriptions = *new std::vector<Subscription>;
  return subscriptions;
}

void RemoveSubscription(int id) {
  std::erase_if(Subscriptions(), [id](const Subscription& each) { return each.id == id; });
}

}  // namespace

void QORApplication::Subscribe(int kind, QORBaseUnknown* subscriber, void*, void (*function)(QORBaseUnknown*)) {
  static int lastId = 0;
  if (!subscriber || !function) return;
  std::erase_if(Subscriptions(), [&](const Subscription& each) {
    return each.kind == kind && each.address == subscriber && each.function == function;
  });
  Subscriptions().push_back({++lastId, kind, subscriber, QORSubscriber_WR(subscriber), function});
}

void QORApplication::RemoveSubscribe(int kind, QORBaseUnknown* subscriber) {
  std::erase_if(Subscriptions(),
                [&](const Subscription& each) { return each.kind == kind && each.address == subscriber; });
}

void QORApplication::RunPending() {
  const std::vector<Subscription> pending = Subscriptions();
  for (const Subscription& each : pending) {
    const auto& current = Subscriptions();
    const auto isSame = [&each](const Subscription& other) { return other.id == each.id; };
    if (std::none_of(current.begin(), current.end(), isSame)) continue;
    const QORBaseUnknown_var subscriber = each.subscriber.Get();
    if (!subscriber) {
      RemoveSubscription(each.id);
      continue;
    }
    QORTry("deferred call", [&] { each.function(subscriber); });
  }
  QORDialog::DestroyRequested();
}

// ------------------------------------------------------------------------------------------------------ End of process

namespace {

std::vector<int (*)()>& ExitFunctions() {
  static auto& functions = *new std::vector<int (*)()>;
  return functions;
}

}  // namespace

void QORCGAMEM_BeforeExit(int (*function)()) {
  // Each has an exit handler of its own: that keeps its place between the static objects made before and after it.
  ExitFunctions().push_back(function);
  std::atexit([] {
    const auto last = ExitFunctions().back();
    ExitFunctions().pop_back();
    last();
  });
}

QORSoftwareConfiguration* GetPXMSoftwareConfiguration(int level) { return new QORSoftwareConfiguration(level); }
