// The auto-save log: modifications that lie outside the documents, recorded so that they can be done again after the
// host ended abnormally. A record is a QOROmbModification; a class that answers QORMarshallableCorba for its type
// writes and rebuilds it:
//
//   int XMarshal::Marshal(int archive, int) {
//     QORMarshal& items = GetMarshalArchive(archive);
//     if (!items.Begin("X")) return 0;
//     items.WriteText(QORCast<X>(GetImpl())->name);
//     items.End();
//     return 0;
//   }
#pragma once

#include <vector>

#include "host/runtime/object.h"
#include "host/runtime/value.h"

class QOROmbModification : public QORImplements<> {
  QOR_CLASS(QOROmbModification, QORBaseUnknown, QORImplementation)
 public:
  virtual HRESULT Replay() = 0;  // does the modification again
};

class QOROmbAutoSaveManager {
 public:
  // 0 until started, and while the log is replayed: what is done then stands in the log already.
  static int QORAutoSaveRunning();
  static QOROmbAutoSaveManager* GetAutoSaveManager();  // null when it is not running

  // Copies what the record's marshalling class writes; the caller keeps its reference. E_FAIL when no class is bound
  // for it, when it wrote no complete record, or when auto-save stopped meanwhile. The flag is handed to that class.
  HRESULT SaveToLogFile(QOROmbModification* record, int flag);
  // Stops, and drops the log, which can't restore everything from here on. A text is logged as an error.
  static void DesactivateAutoSave(const char* text, int);

  // For the host. Starting begins an empty log.
  static void Start();
  static int GetRecordCount();
  // Replays all records in order and gives the first failure. A record that can't be rebuilt, or whose replay throws,
  // is a failure too, with a line in the error log.
  static HRESULT ReplayLog();
};

// The items of one record, each with the name of its type.
class QORMarshal {
 public:
  QORMarshal() = default;                                          // to write
  explicit QORMarshal(const std::vector<unsigned char>& written);  // to read; the bytes must outlive it

  int Begin(const char* className);  // 1; while reading 0 when the record is of another class
  void WriteText(const QORUnicodeString& text, const char* type = "QORUnicodeString");
  void WriteInt(int value);
  // 1; 0 and an unchanged value when the next item is of another type, which is skipped, or when there is none. Texts
  // are "QORUnicodeString" or "QORString".
  int ReadText(QORUnicodeString& text);
  int ReadInt(int& value);
  void End();

  // For the log.
  const QORUnicodeString& GetClassName() const { return className_; }  // empty: nothing begun, or damaged
  std::vector<unsigned char> GetRecord() const;                        // empty unless it was begun and ended

 private:
  void Write(const char* type, const CORBAAny& value);
  QORUnicodeString Read(CORBAAny& value);  // the type, empty when there is no item

  QORUnicodeString className_;
  QORWOmxBinaryStream written_;
  QORROmxBinaryStream read_{nullptr, 0};
  bool isReading_ = false;
  bool isComplete_ = false;
};

// The archive whose number Marshal and Unmarshal of QORMarshallableCorba receive; another number throws QORErrorRange.
QORMarshal& GetMarshalArchive(int archive);
