/*
 * Errors travel as counted objects inside a thrown handle. Throw takes the object over, notes file
 * and line, lets OnBeforeThrow act, and then the virtual raise picks the handle class that matches
 * the object. Texts come from a catalog map shared by the process, with the key itself as the
 * fallback. The last error is one shared slot, too, not one for each thread.
 */
#include "host/runtime/error.h"

#include <cstdlib>
#include <map>

#include "host/runtime/system.h"

namespace {

std::string Plain(const char* text) { return text ? text : ""; }

QORError_var& LastError() {
  static auto& last = *new QORError_var;
  return last;
}

using CatalogEntry = std::pair<std::string, QORUnicodeString>;

std::map<CatalogEntry, QORUnicodeString>& Catalogs() {
  static auto& catalogs = *new std::map<CatalogEntry, QORUnicodeString>{
      {{"QORDrwError", "Unpastable Dimension"}, "This dimension can't be pasted here."},
      {{"QORDrwError", "Unmovable Dimension"}, "This dimension can't be moved."},
      {{"QORDrwError", "quelque chose"}, "The drawing operation failed."},
      {{"DraftingFeatureErrorCatalog", "NullPointerError"}, "An element that this operation needs is missing."},
      {{"DraftingFeatureErrorCatalog", "InvalidEnumValueError"}, "This operation doesn't know the mode it was given."},
      {{"DraftingFeatureErrorCatalog", "Not yet implemented"}, "This operation isn't available."},
      {{"QORAnnDimensionError", "Error_DimSysAngle"}, "This line misses the vertex of the system's angles."},
      {{"QORAnnDimensionError", "Error_CreationGeom1"}, "A dimension needs elements of one view."},
  };
  return catalogs;
}

}  // namespace

void QORThrowNullHandle(const char* className) {
  QORError::Throw(new QORErrorNullHandle((std::string("null handle of ") + className).c_str()), __FILE__, __LINE__);
}

QORError::QORError(const char* key, const char* catalog, unsigned id)
    : key_(Plain(key)), catalog_(Plain(catalog)), id_(id) {}

QORUnicodeString QORError::GetText() const {
  QORUnicodeString text = key_;
  // The text is both the key looked up and the place for the result. That works because the lookup
  // copies the key, and a miss leaves the text as it was.
  QORMsgCatalog::GetText(GetCatalog(), text, text);
  return text;
}

QORError& QORError::Setup(const char* file, int line) {
  file_ = Plain(file);
  line_ = line;
  return *this;
}

void QORError::raise() { throw ThrowSmartPtr(this); }

void QORError::GetErrorTable(unsigned* count, const QORErrDsc** table) {
  if (count) *count = 0;
  if (table) *table = nullptr;
}

void QORError::Throw(QORError* error, const char* file, int line) {
  // Holds the caller's reference and gives it back while the exception unwinds, so the caller must
  // not use or release the error afterwards.
  const QORError_var owner = QORError_var::Adopt(error);
  error->Setup(file, line);
  // Comes before raise because the handle copies the error's text when it is built: a later change
  // would not show in what().
  error->OnBeforeThrow();
  error->raise();
  std::abort();  // raise never returns, which the compiler can't see of a virtual call
}

void QORError::QORSetLastError(QORError* error) { LastError() = error; }
// The pointer carries no reference, so it may end with the next QORSetLastError or
// QORClearLastError.
QORError* QORError::QORGetLastError() { return LastError(); }
void QORError::QORClearLastError() { LastError() = nullptr; }

QORDrwError::QORDrwError(unsigned id) : QORErrorOf("", "", id) {}
QORDrwError::QORDrwError(unsigned id, const char* key, const char* catalog) : QORErrorOf(key, catalog, id) {}
QORDrwError::QORDrwError(const char* key, const char* catalog, DRWERRORBEHAVIOR behavior)
    : QORErrorOf(key, catalog), behavior_(behavior) {}

void QORDrwError::ThrowOrShow(const char* file, int line) {
  // Throw adopts the error itself and doesn't return. Adopting it before this line would release
  // the same reference twice.
  if (behavior_ == DrwErrorThrow) Throw(this, file, line);
  const QORError_var owner = QORError_var::Adopt(this);
  Setup(file, line);
  QORLog::Write("shown", GetText().ConvertToChar());
}

void QORFatalError(const char* text, const char* file, int line) {
  QORSysLogAbend((Plain(text) + " [" + Plain(file) + ":" + std::to_string(line) + "]").c_str());
  QORError::Throw(new QORErrorFatal(text), file, line);
}

bool QORTry(const char* what, const std::function<void()>& call) {
  try {
    call();
    // placeholder
    return true;
  } catch (const std::exception& error) {
    QORSysLogError((Plain(what) + ": " + error.what()).c_str());
    return false;
  }
}

int QORMsgCatalog::GetText(const char* catalog, const QORUnicodeString& key, QORUnicodeString& text) {
  // Catalog and key must both match exactly; a null catalog is looked up as an empty one.
  const auto found = Catalogs().find({Plain(catalog), key});
  if (found == Catalogs().end()) return 0;
  text = found->second;
  return 1;
}

void QORMsgCatalog::SetText(const char* catalog, const QORUnicodeString& key, const QORUnicodeString& text) {
  // Adds the entry or replaces the one there, the built-in texts included.
  Catalogs()[{Plain(catalog), key}] = text;
}
