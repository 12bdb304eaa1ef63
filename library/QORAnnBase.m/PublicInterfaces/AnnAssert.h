// How the library reports trouble to its developers: a line in the platform's log, after which execution goes on.
//
//   if (AnnMissing(access)) return E_UNEXPECTED;
//
// In a development stage the line is printed too and goes to the abend log. What the user should know is a QORAnnError.
#pragma once

#include <source_location>

// Writes one line when the pointer is null, and returns the pointer.
const void* AnnAssertPointer(const void* pointer, const char* file, int line, const char* message);
// Writes one line when the condition is 0, and returns the condition.
int AnnAssertTrue(int condition, const char* file, int line, const char* message);
// Writes the line in any case.
void AnnReport(const char* message, std::source_location where = std::source_location::current());
// The report of a platform error that was caught and is not passed on: "Unexpected Error in QORDrwText::Build".
void AnnUnexpectedError(const char* operation, std::source_location where = std::source_location::current());

// True when a handle or pointer that the operation needs is null, which is reported with the caller's place.
template <class Handle>
bool AnnMissing(const Handle& handle, std::source_location where = std::source_location::current()) {
  if (handle) return false;
  AnnAssertPointer(nullptr, where.file_name(), static_cast<int>(where.line()), "NULL handler");
  return true;
}
// True when a condition that the operation relies on does not hold, which is reported.
inline bool AnnFails(bool condition, const char* message = "",
                     std::source_location where = std::source_location::current()) {
  return !AnnAssertTrue(condition, where.file_name(), static_cast<int>(where.line()), message);
}

// A condition without which the library cannot go on: the platform's fatal error.
#define ANN_CHECK(condition) \
  if (!(condition)) QORFatalError("AssertionFailed:" #condition, __FILE__, __LINE__)
