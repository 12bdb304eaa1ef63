/*
 * Reports failed checks without throwing: the two assert functions hand the checked value back, so
 * that the caller can go on to handle the failure itself.
 */
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

#include <cstdio>
#include <string>

#include "host/runtime/system.h"

namespace {

void WriteLine(const char* kind, const char* message, const char* file, int line) {
  char text[288];
  // The precisions cap the texts at 32, 40 and 128 characters, so the line fits the buffer and
  // keeps its end with the line number.
  std::snprintf(text, sizeof text, ">> ASSERTION FAILED %.32s: %.40s [File: %.128s:%4d].<<\n", kind,
                message ? message : "", file ? file : "", line);
  // In development a failed check also reaches the console and abends; otherwise it is only
  // logged.
  if (QORDevelopmentStage(0)) {
    std::printf("%s", text);
    QORSysLogAbend(text);
  } else {
    QORSysLogError(text);
  }
}

}  // namespace

const void* AnnAssertPointer(const void* pointer, const char* file, int line, const char* message) {
  if (!pointer) WriteLine("ON POINTER ", message, file, line);
  return pointer;
}

int AnnAssertTrue(int condition, const char* file, int line, const char* message) {
  if (!condition) WriteLine("BOOL IS FALSE", message, file, line);
  return condition;
}

void AnnReport(const char* message, std::source_location where) {
  WriteLine("", message, where.file_name(), static_cast<int>(where.line()));
}

void AnnUnexpectedError(const char* operation, std::source_location where) {
  AnnReport((std::string("Unexpected Error in ") + operation).c_str(), where);
}
