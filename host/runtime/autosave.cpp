#include "host/runtime/autosave.h"

#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "interfaces/lifecycle.h"

namespace {

enum Archive { Writing = 1, Reading = 2 };

struct Log {
  std::vector<std::vector<unsigned char>> records;
  bool isStarted = false;
  bool isReplayed = false;  // right now
};
Log& TheLog() {
  static auto& log = *new Log;
  return log;
}

}  // namespace

int QOROmbAutoSaveManager::QORAutoSaveRunning() { return TheLog().isStarted && !TheLog().isReplayed; }

QOROmbAutoSaveManager* QOROmbAutoSaveManager::GetAutoSaveManager() {
  static QOROmbAutoSaveManager manager;
  return QORAutoSaveRunning() ? &manager : nullptr;
}

HRESULT QOROmbAutoSaveManager::SaveToLogFile(QOROmbModification* record, int flag) {
  const QORMarshallableCorba_var marshalling = record;
  if (!marshalling || !QORAutoSaveRunning()) return E_FAIL;
  QORMarshal& archive = GetMarshalArchive(Writing) = QORMarshal();
  marshalling->Marshal(Writing, flag);
  std::vector<unsigned char> written = archive.GetRecord();
  if (written.empty()) return E_FAIL;
  TheLog().records.push_back(std::move(written));
  return S_OK;
}

void QOROmbAutoSaveManager::DesactivateAutoSave(const char* text, int) {
  if (text && *text) QORSysLogError(text);
  TheLog().records.clear();
  TheLog().isStarted = false;
}

void QOROmbAutoSaveManager::Start() {
  TheLog().records.clear();
  TheLog().isStarted = true;
}

int QOROmbAutoSaveManager::GetRecordCount() { return static_cast<int>(TheLog().records.size()); }

namespace {

HRESULT ReplayRecord(const std::vector<unsigned char>& written) try {
  const QORUnicodeString className = (GetMarshalArchive(Reading) = QORMarshal(written)).GetClassName();
  QORMarshallableCorba_var marshalling;
  const auto out = marshalling.ReceiveAny();
  QORCreateByName(className.ConvertToChar(), out.iid, out.object);
  QORBaseUnknown_var rebuilt;
  if (marshalling) rebuilt = QORBaseUnknown_var::Adopt(marshalling->Unmarshal(Reading, nullptr, 0));
  if (auto* record = QORCast<QOROmbModification>(rebuilt)) return record->Replay();
  QORSysLogError(("auto-save: a record can't be rebuilt: " + className).ConvertToChar());
  return E_FAIL;
} catch (const QORError::ThrowSmartPtr& error) {
  QORSysLogError((std::string("auto-save: ") + error.what()).c_str());
  return E_FAIL;
}

}  // namespace

HRESULT QOROmbAutoSaveManager::ReplayLog() {
  Log& log = TheLog();
  struct Replaying {
    explicit Replaying(bool& flag) : flag(flag) { flag = true; }
    ~Replaying() {
      flag = false;
      GetMarshalArchive(Reading) = QORMarshal();  // which pointed into a record
    }
    bool& flag;
  } const replaying(log.isReplayed);
  const auto records = log.records;  // a replay may switch auto-save off
  HRESULT result = S_OK;
  for (const auto& record : records) {
    const HRESULT replayed = ReplayRecord(record);
    if (SUCCEEDED(result)) result = replayed;
  }
  return result;
}

// A record is its class name, then for each item its type and its value.

QORMarshal::QORMarshal(const std::vector<unsigned char>& written)
    : read_(written.data(), static_cast<int>(written.size())), isReading_(true) {
  read_.Read(className_);
}

int QORMarshal::Begin(const char* className) {
  if (isReading_) return className_ == className;
  className_ = className;
  written_.Write(className_);
  return 1;
}

void QORMarshal::WriteText(const QORUnicodeString& text, const char* type) {
  CORBAAny value;
  value.Set(text);
  Write(type, value);
}

void QORMarshal::WriteInt(int number) {
  CORBAAny value;
  value.Set(number);
  Write("int", value);
}

int QORMarshal::ReadText(QORUnicodeString& text) {
  CORBAAny value;
  const QORUnicodeString type = Read(value);
  return (type == "QORUnicodeString" || type == "QORString") && value.Get(text);
}

int QORMarshal::ReadInt(int& number) {
  CORBAAny value;
  return Read(value) == "int" && value.Get(number);
}

void QORMarshal::End() { isComplete_ = !className_.IsNull(); }

std::vector<unsigned char> QORMarshal::GetRecord() const {
  if (!isComplete_) return {};
  return {written_.GetBuffer(), written_.GetBuffer() + written_.GetLength()};
}

void QORMarshal::Write(const char* type, const CORBAAny& value) {
  written_.Write(type);
  written_.Write(value);
}

QORUnicodeString QORMarshal::Read(CORBAAny& value) {
  QORUnicodeString type;
  return read_.Read(type) && read_.Read(value) ? type : QORUnicodeString();
}

QORMarshal& GetMarshalArchive(int archive) {
  static QORMarshal* const archives = new QORMarshal[2];
  if (archive != Writing && archive != Reading) QORThrowRange(archive, 2);
  return archives[archive - Writing];
}
