// Services of the running system: logs, the development stage, the environment.
#pragma once

#include <string>
#include <vector>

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
