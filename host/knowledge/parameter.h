// Parameters: named values of features and documents, their types and units, and the formulas that drive them.
//
// The knowledge value of a length is in metres and that of an angle in radians, whatever unit is displayed; the stored
// value (QORIParmAsStored) is in millimetres and degrees.
#pragma once

#include "host/features/events.h"

struct QORNzk {
  enum Boolean { False = 0, True = 1 };
};

QOR_INTERFACE(QORIType)
QOR_INTERFACE(QORIEnumere)
QOR_INTERFACE(QORINzkMagnitude)
QOR_INTERFACE(QORINzkUnit)
QOR_INTERFACE(QORIValue)
QOR_INTERFACE(QORINzkParm)
QOR_INTERFACE(QORIParmAsStored)
QOR_INTERFACE(QORIParmTolerance)
QOR_INTERFACE(QORIParmEvents)
QOR_INTERFACE(QORINzkParmFactory)
QOR_INTERFACE(QORINzkRelation)
QOR_INTERFACE(QORIParmRestore)

// ------------------------------------------------------------------------------------------------------------ Types

// One object for each type: compare with IsEqual.
class QORIType : public QORInterface<QORIType> {
 public:
  virtual QORUnicodeString GetName() = 0;
};

// Answered by enumerated types.
class QORIEnumere : public QORInterface<QORIEnumere> {
 public:
  virtual HRESULT SetPossibleValues(const QORListValQORUnicodeString& values) = 0;
};

// Answered by the length and the angle type.
class QORINzkMagnitude : public QORInterface<QORINzkMagnitude> {
 public:
  virtual QORINzkUnit_var GetDisplayUnit() = 0;                      // at start MM and DEGREE
  virtual HRESULT SetDisplayUnit(const QORUnicodeString& name) = 0;  // E_INVALIDARG: no unit of this magnitude
};

// Also answers QORISpecObject, whose GetName is the unit's name: MM, CM, METER, KM, INCH, FOOT, F_I_F64, F_I_F16,
// F_I_DEC, DEGREE, RADIAN, GRADE, DEGMINSEC.
class QORINzkUnit : public QORInterface<QORINzkUnit> {
 public:
  virtual double FromValue(double knowledgeValue) = 0;  // in this unit
  virtual QORUnicodeString GetSymbol() = 0;             // "mm", "deg", ...
};

// ------------------------------------------------------------------------------------------------------- Parameters

// Follows the parameter. Numbers and Booleans convert into each other; a text that is no number reads as 0.
class QORIValue : public QORInterface<QORIValue> {
 public:
  virtual double AsReal() = 0;
  virtual int AsInteger() = 0;  // of an enumerated parameter the position of its value, from 1
  virtual QORNzk::Boolean AsBoolean() = 0;
  virtual QORUnicodeString AsString() = 0;  // with the unit
};

// Also answers QORIValue, QORIParmAsStored, QORIParmTolerance and QORIParmEvents; parameters of a container are
// features too.
class QORINzkParm : public QORInterface<QORINzkParm> {
 public:
  // The names of its owners and its own, separated by backslashes: "View.1\Text.2\Activity".
  virtual QORUnicodeString GetName() = 0;
  virtual QORUnicodeString GetRelativeName(const QORBaseUnknown_var& context) = 0;  // the part below an owner
  virtual QORIValue_var GetValue() = 0;
  virtual QORIType_var GetType() = 0;

  // E_FAIL, and no change, when a formula drives it, when it only tells what was measured, or when it can't hold the
  // value. Texts go to string parameters, and to enumerated ones that know them.
  virtual HRESULT Valuate(double value) = 0;
  virtual HRESULT Valuate(int value) = 0;
  virtual HRESULT Valuate(QORNzk::Boolean value) = 0;
  virtual HRESULT Valuate(const QORUnicodeString& value) = 0;

  virtual QORUnicodeString GetText(bool withUnit = true) = 0;  // as users read it, in the display unit
  virtual int IsReadOnly() = 0;                                // 1 while a formula drives it
};

class QORIParmAsStored : public QORInterface<QORIParmAsStored> {
 public:
  virtual double GetStoredValue() = 0;  // millimetres, degrees
  virtual HRESULT SetStoredValue(double value) = 0;
};

class QORIParmTolerance : public QORInterface<QORIParmTolerance> {
 public:
  virtual int IsSet() = 0;
  virtual HRESULT GetValues(double& first, double& second) = 0;  // E_FAIL when not set
  virtual HRESULT SetValues(double first, double second) = 0;
};

class QORIParmEvents : public QORInterface<QORIParmEvents> {
 public:
  // Published by the parameter, with a QORParmNotification. Not when undo or redo brings a value back: who shows that
  // of an annotation listens to its model events (QORIModelEvents) instead.
  virtual const char* GetChangeEvent() = 0;
};

class QORParmNotification : public QORNotification {
  QOR_CLASS(QORParmNotification, QORNotification, QORImplementation)
 public:
  explicit QORParmNotification(QORBaseUnknown* parameter) : parameter_(parameter) {}
  QORBaseUnknown_var GetInterfaceObject() { return parameter_; }  // the changed parameter

 private:
  QORBaseUnknown_var parameter_;
};

// ---------------------------------------------------------------------------------------------------------- Formulas

// Also a feature. The body is a sum of terms: "texts" in double quotes with the escapes \\ and \", and inputs, written
// a1, a2, ... or by their `name` in backquotes.
class QORINzkRelation : public QORInterface<QORINzkRelation> {
 public:
  virtual void GetParameters(QORListValQORBaseUnknown_var& inputs) = 0;  // appends those that are there
  virtual QORBaseUnknown_var GetOutput() = 0;                            // null: the parameter is gone
  virtual QORBaseUnknown_var GetContext() = 0;                           // the container that holds it
  virtual QORUnicodeString GetBody(bool byName) = 0;                     // true: inputs by their present names
  virtual HRESULT Modify(const QORListValQORBaseUnknown_var& inputs, const QORUnicodeString& body) = 0;
  // E_FAIL, and an unchanged output, when an input or the output is gone. S_FALSE: it is being evaluated already.
  virtual HRESULT Evaluate() = 0;
  virtual HRESULT SetUpdateMode(int mode) = 0;  // 2: follows its inputs, as at the start; else only Evaluate runs it
};

class QORIParmRestore : public QORInterface<QORIParmRestore> {
 public:
  // At the end of a paste: inputs that are gone or lie in another container are replaced by the parameters of the same
  // name in the formula's own, and the output follows them. S_FALSE when one was not found there and stays. What a
  // drawing reads of a part stays in any case.
  virtual HRESULT Restore() = 0;
};

// Answered by every container.
class QORINzkParmFactory : public QORInterface<QORINzkParmFactory> {
 public:
  virtual QORINzkParm_var CreateBoolean(const QORUnicodeString& name, QORNzk::Boolean value) = 0;
  virtual QORINzkParm_var CreateInteger(const QORUnicodeString& name, int value) = 0;
  virtual QORINzkParm_var CreateReal(const QORUnicodeString& name, double value) = 0;
  virtual QORINzkParm_var CreateString(const QORUnicodeString& name, const QORUnicodeString& value) = 0;
  virtual QORINzkParm_var CreateLength(const QORUnicodeString& name, double metres) = 0;
  virtual QORINzkParm_var CreateAngle(const QORUnicodeString& name, double radians) = 0;
  // Null unless the type is enumerated and has a value of that position, counted from 1.
  virtual QORINzkParm_var CreateEnum(const QORIType_var& type, const QORUnicodeString& name, int position) = 0;
  // Evaluated at once. Null: the body can't be read or evaluated, or the output is driven already, drives an input, or
  // only tells what was measured. QORIParmSelector has the parameter that drives a dimension.
  virtual QORINzkRelation_var CreateFormula(const QORUnicodeString& name, const QORINzkParm_var& output,
                                            const QORListValQORBaseUnknown_var& inputs,
                                            const QORUnicodeString& body) = 0;
};

// ---------------------------------------------------------------------------------------------------------- Services

struct QORParmDictionary {
  static QORIType_var BooleanType();
  static QORIType_var IntegerType();
  static QORIType_var RealType();
  static QORIType_var StringType();
  static QORIType_var LengthType();
  static QORIType_var AngleType();
  static QORIType_var EnumType();  // a new type at each call
  // Makes parameters that are in no container and no features: they live as long as a handle or an attribute holds
  // them.
  static QORINzkParmFactory_var GetVolatileFactory();
};

// The parameter, or any object, that an attribute holds; null when none. A single value ignores the position.
QORINzkParm_var QORNzk_GetParm(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key, int position);
HRESULT QORNzk_GetSpecObject(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                             QORBaseUnknown_var& object, int position = 0);  // E_FAIL and null when none
HRESULT QORNzk_SetSpecObject(const QORISpecObject_var& feature, const QORUnicodeString& attribute,
                             const QORINzkParm_var& parameter, int = 0);

// Finds parameters by what they are called.
struct QORNamedParameter {
  enum Name { Whole, Own, PartOfOwn };
  static bool IsCalled(const QORISpecObject_var& parameter, const QORUnicodeString& name, Name which);
  // Whether it was given its whole name. Else it has numbers in it, which tell it only in its own document: in another
  // one, "Dimension.11\Length.15" is something else.
  static bool HasGivenName(const QORISpecObject_var& parameter);
  // The oldest one in the container that is wanted; null when there is none.
  using Filter = std::function<bool(const QORISpecObject_var& parameter)>;
  static QORINzkParm_var Find(
      const QORIContainer_var& container, const QORUnicodeString& name, Name which,
      const Filter& isWanted = [](const QORISpecObject_var&) { return true; });
};

int QORNzk_IsNewLitt(const QORINzkParm_var& parameter);                       // 1 for a parameter that is no feature
QORIContainer_var QORNzk_GetFeatContainer(const QORINzkParm_var& parameter);  // of the feature that holds it

// A parameter that a feature owns. Until somebody asks for the attribute that holds it, the feature only keeps its
// value: this reads and writes it without asking.
class QOROwnParameter {
 public:
  enum Type { Boolean, Length, Angle };
  // A new one, as the value of an owning attribute or at the end of an owning list.
  static HRESULT Add(const QORBaseUnknown_var& feature, const QORISpecAttrKey_var& key, Type type, const char* name,
                     double value);

  QOROwnParameter(const QORBaseUnknown_var& feature, const QORISpecAttrKey_var& key, int position = 1);
  explicit operator bool() const { return static_cast<bool>(type_); }  // false: there is none
  bool IsMade() const { return static_cast<bool>(made_); }
  const QORINzkParm_var& GetMade() const { return made_; }  // null while nobody has asked for it
  QORINzkParm_var Ask() const;                              // makes it, if need be
  // As QORINzkParm and QORIParmAsStored have them. Also of one that tells what its owner has measured.
  double AsReal() const;
  HRESULT Valuate(double value) const;
  double GetStoredValue() const;
  HRESULT SetStoredValue(double value) const;

 private:
  const QORBaseUnknown_var feature_;
  const QORISpecAttrKey_var key_;
  const int position_;
  QORINzkParm_var made_;
  QORIType_var type_;
};

// How numbers are displayed.
struct QORNzkNumbersDisplay {
  static int GetRODecimalsNbProperty(const QORINzkMagnitude_var& magnitude);  // of read-only parameters
  static int GetRWDecimalsNbProperty(const QORINzkMagnitude_var& magnitude);
  static int GetLowExposantProperty();  // numbers below 10 to the minus this are shown with an exponent
  static int GetHighExposantProperty();
  static int GetShowTrailingZerosProperty();
  static void Set(int readOnly, int readWrite, int lowExponent, int highExponent, int trailingZeros);
};

struct QORNzkValueServices {
  // 1 when they differ by no more than this part of the larger one.
  static int RelativeCompare(double a, double b, double tolerance);
};
