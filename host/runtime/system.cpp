#include "host/runtime/system.h"

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <map>
#include <memory>
#include <optional>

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
