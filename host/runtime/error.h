// Errors: counted objects that are thrown inside a handle. A handler for an error class also catches the classes
// derived from it:
//
//   try { ... } catch (const QORError::ThrowSmartPtr& e) { report(e->GetText()); }
#pragma once

#include <exception>
#include <functional>
#include <string>

#include "host/runtime/object.h"
#include "host/runtime/text.h"

class QORError;
using QORError_var = QORVar<QORError>;
struct QORErrDsc {};  // entry of the tables that errors may describe themselves with; none does

class QORError : public QORImplements<> {
  QOR_CLASS(QORError, QORBaseUnknown, QORImplementation)
 public:
  // Null texts are empty. The key names a message of the catalog, or is the text itself.
  explicit QORError(const char* key = "", const char* catalog = "", unsigned id = 0);

  const char* GetKey() const { return key_.c_str(); }
  const char* GetCatalog() const { return catalog_.c_str(); }
  unsigned GetId() const { return id_; }
  const char* GetFile() const { return file_.c_str(); }
  int GetLine() const { return line_; }
  QORUnicodeString GetText() const;  // from the catalog, else the key

  QORError& Setup(const char* file, int line);
  virtual void OnBeforeThrow() {}
  virtual QORError* CloneSelf() const { return new QORError(*this); }
  [[noreturn]] virtual void raise();  // throws the handle class of the dynamic type
  virtual void GetErrorTable(unsigned* count, const QORErrDsc** table);

  // Takes the error over: notes where it came from and raises it.
  [[noreturn]] static void Throw(QORError* error, const char* file, int line);

  static void QORSetLastError(QORError* error);  // keeps a reference of its own
  static QORError* QORGetLastError();            // not counted; null when there is none
  static void QORClearLastError();

  class ThrowSmartPtr : public std::exception {
   public:
    explicit ThrowSmartPtr(QORError* error) : error_(error), text_(error->GetText().ConvertToChar()) {}
    QORError* operator->() const { return error_.operator->(); }
    const char* what() const noexcept override { return text_.c_str(); }

   private:
    QORError_var error_;
    std::string text_;
  };

 private:
  std::string key_, catalog_, file_;
  unsigned id_;
  int line_ = 0;
};

// Base of an error class: QORErrorOf<E, Base> gives E its own handle class, derived from that of its base.
template <class E, class Base = QORError>
class QORErrorOf : public Base {
 public:
  using Base::Base;
  class ThrowSmartPtr : public Base::ThrowSmartPtr {
   public:
    explicit ThrowSmartPtr(QORError* error) : Base::ThrowSmartPtr(error) {}
  };
  QORError* CloneSelf() const override { return new E(static_cast<const E&>(*this)); }
  [[noreturn]] void raise() override { throw ThrowSmartPtr(this); }
};

class QORErrorNullHandle : public QORErrorOf<QORErrorNullHandle> {  // a null handle was followed
  QOR_CLASS(QORErrorNullHandle, QORError, QORImplementation)
 public:
  using QORErrorOf::QORErrorOf;
};
class QORErrorRange : public QORErrorOf<QORErrorRange> {  // a position outside a list
  QOR_CLASS(QORErrorRange, QORError, QORImplementation)
 public:
  using QORErrorOf::QORErrorOf;
};
class QORErrorFatal : public QORErrorOf<QORErrorFatal> {  // a hard check failed
  QOR_CLASS(QORErrorFatal, QORError, QORImplementation)
 public:
  using QORErrorOf::QORErrorOf;
};
class QORErrorGeometry : public QORErrorOf<QORErrorGeometry> {  // geometry that cannot exist
  QOR_CLASS(QORErrorGeometry, QORError, QORImplementation)
 public:
  using QORErrorOf::QORErrorOf;
};
class QORReportConnexityError : public QORErrorOf<QORReportConnexityError> {  // a constraint lost an element
  QOR_CLASS(QORReportConnexityError, QORError, QORImplementation)
 public:
  using QORErrorOf::QORErrorOf;
};

enum DRWERRORBEHAVIOR { DrwErrorShow = 1, DrwErrorThrow = 2 };

// An error meant for the user of the drawing.
class QORDrwError : public QORErrorOf<QORDrwError> {
  QOR_CLASS(QORDrwError, QORError, QORImplementation)
 public:
  explicit QORDrwError(unsigned id);
  QORDrwError(unsigned id, const char* key, const char* catalog);
  QORDrwError(const char* key, const char* catalog, DRWERRORBEHAVIOR behavior);

  void SetBehavior(DRWERRORBEHAVIOR behavior) { behavior_ = behavior; }
  // Takes the error over. DrwErrorThrow raises it; DrwErrorShow writes its text to the log "shown" and returns.
  void ThrowOrShow(const char* file, int line);

 private:
  DRWERRORBEHAVIOR behavior_ = DrwErrorThrow;
};

// A hard check failed: writes the text to the log "abend", then throws QORErrorFatal.
[[noreturn]] void QORFatalError(const char* text, const char* file, int line);

// For calls that must not stop what comes after them: an error, of whatever class, goes to the log "error" behind the
// given text. False then.
bool QORTry(const char* what, const std::function<void()>& call);

// Texts of messages by catalog and key. The drafting errors have an English text built in.
struct QORMsgCatalog {
  static int GetText(const char* catalog, const QORUnicodeString& key,
                     QORUnicodeString& text);  // 1; 0 and text unchanged
  static void SetText(const char* catalog, const QORUnicodeString& key, const QORUnicodeString& text);
};
