// Services of the running system: logs and traces, the environment, settings, timers, deferred calls.
#pragma once

#include <cstdio>
#include <map>
#include <string>
#include <vector>

#include "host/runtime/object.h"
#include "host/runtime/text.h"

// Everything that the layer reports, by channel: "abend", "error", "shown", and one for each trace. Also appended to
// the file named by QOR_LOG_FILE, when that is set.
struct QORLog {
  static void Write(const char* channel, const char* line);
  static std::vector<std::string> Lines(const char* channel);  // the last 1000
  static void Clear();
};
void QORSysLogAbend(const char* text);
void QORSysLogError(const char* text);

int QORDevelopmentStage(int);  // 1 when QOR_DEVELOPMENT_STAGE is set, unless overridden
void QORSetDevelopmentStage(int stage);

bool QORGetEnv(const char* name, QORUnicodeString* value = nullptr);  // true = set, empty or not

// Reads a line with its line feed, or as much of it as fits into size - 1 characters. A carriage return before the line
// feed is dropped. 0 at the end of the file.
int QORReadTextLine(std::FILE* file, char* buffer, int size);

// The user's settings, by repository and name.
class QORSettingRepository {
 public:
  static QORSettingRepository* GetRepository(const char* name);  // null until something was written to it
  // 1; not set: 0 and an unchanged value.
  int ReadSetting(const char* name, int* value) const;
  int ReadSetting(const char* name, double* value) const;
  static void Write(const char* repository, const char* name, double value);

 private:
  std::map<std::string, double> settings_;
};

enum QORTraMode { QORTraceNamed = 0, QORTraceOn = 1 };  // 0: on when QOR_TRACE, a comma list, holds its name

// A named channel of messages for developers. What is put into an active one goes to its output ("STDERR", else the log
// alone), and line by line to the log of its name. The description is for whoever reads the code. All operations answer
// 0.
class QORTrace {
 public:
  QORTrace(const char* name, const char* description, QORTraMode mode, const char* output = "STDERR",
           int lineSize = 1024);
  QORTrace(const QORTrace&) = delete;
  QORTrace& operator=(const QORTrace&) = delete;
  virtual ~QORTrace();

  int TraPut(const char* text);
  int TraPut(const char* text, int value);
  int TraPutF(const char* text, float value);
  int TraPutFLN(const char* text, float value);  // LN ends the line
  int TraPutLN(const char* text);
  int TraPutLN(const char* text, int value);

  int IsActive() const { return isActive_; }
  void SetActive(int active) { isActive_ = active != 0; }

 private:
  int Put(const std::string& text);
  void EndLine();

  std::string name_;
  bool toStandardError_;
  std::size_t lineSize_;  // a longer line is broken
  bool isActive_;
  std::string line_;
};

// Timers are numbers. -1 makes one, any other restarts it; the answer is its number.
int QORResetTimes(int timer);
void QORGetTimes(int timer, int& cpu, int& elapsed);  // milliseconds since then

// Work that waits until the caller is done: the host runs it in its idle loop, on the same thread.
struct QORApplication {
  // The function is called with the subscriber on every run until it is removed, which it may do itself; the data are
  // not passed on. Subscribers are held weakly.
  static void Subscribe(int kind, QORBaseUnknown* subscriber, void* data, void (*function)(QORBaseUnknown* subscriber));
  static void RemoveSubscribe(int kind, QORBaseUnknown* subscriber);
  // Calls each function once, then destroys the dialogs that asked for it. What is subscribed meanwhile waits for the
  // next run; an error in one function is logged and does not stop the others.
  static void RunPending();
};

// Called when the process ends, before the static objects that exist now are destroyed.
void QORCGAMEM_BeforeExit(int (*function)());

// Names the level of the modeler's operators that a result was made with, so that a stored one is computed again the
// same way. There is one level here: operators accept any.
class QORSoftwareConfiguration : public QORImplements<> {
  QOR_CLASS(QORSoftwareConfiguration, QORBaseUnknown, QORImplementation)
 public:
  explicit QORSoftwareConfiguration(int level = 0) : level_(level) {}  // 0 = current
  int GetLevel() const { return level_; }

 private:
  int level_;
};
QORSoftwareConfiguration* GetPXMSoftwareConfiguration(int level);  // new, with one reference
