// One value of a drawing's standard, or of a style in it, by name: a parameter of the legacy standard, or a value in
// the tree of the standard.
//
//   QORDftStdParameter height(standard, "General.AllowedTextFontSizes");
//   double value;
//   if (height.Resolve()) height.GetRealValue(3, &value);
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "host/standard/values.h"
#include "interfaces/legacy.h"
#include "interfaces/standard.h"

class QORDftStdParameter {
 public:
  QORDftStdParameter() = default;
  QORDftStdParameter(const QORIAnnotationStandard_var& legacy, const QORIStandardValue_var& values,
                     const QORUnicodeString& standardName, const QORUnicodeString& name,
                     const QORUnicodeString& styleFamily = "", const QORUnicodeString& style = "");
  QORDftStdParameter(const QORIDftStandard_var& standard, const QORUnicodeString& name,
                     const QORUnicodeString& styleFamily = "", const QORUnicodeString& style = "");

  QORDftStdParameter GetBelow(const QORUnicodeString& name) const;  // of the same style

  int IsValid() const;  // 1: it has a name, or a style, and a standard to look into
  int Resolve();        // 1: it is there. Asked once
  bool IsResolved() const { return kind_ != Unresolved; }
  void Reset();

  // As QORIDftStandard::GetParameterType. Elements count from 1 to the highest index: those of a list of records are
  // its records.
  int GetType() const { return type_; }
  int GetCount() const { return count_; }
  int GetMaxIndex() const { return maxIndex_; }
  QORUnicodeString GetPath() const { return path_.GetText(); }

  // E_FAIL: there is no such element, or the value is of another type. Outputs are then 0 or empty. The arrays have
  // room for GetCount() elements, and never get more, whatever the standard holds by now.
  HRESULT GetIntegerValue(int k, int* value) const;
  HRESULT GetRealValue(int k, double* value) const;
  HRESULT GetStringValue(int k, QORUnicodeString& value) const;
  HRESULT GetIntegerValues(int* values, int* count) const;
  HRESULT GetRealValues(double* values, int* count) const;
  HRESULT GetStringValues(QORUnicodeString** values, int* count) const;
  HRESULT GetValueAsText(int k, QORUnicodeString& text) const;
  HRESULT GetStateFlag(int* flag) const;

  // Values of the tree only; those of the legacy standard are written by QORIAnnotationStandard.
  HRESULT SetIntegerValue(int k, int value) const;
  HRESULT SetRealValue(int k, double value) const;
  HRESULT SetStringValue(int k, const QORUnicodeString& value) const;
  HRESULT SetIntegerValues(const int* values, int count) const;
  HRESULT SetRealValues(const double* values, int count) const;
  HRESULT SetStringValues(QORUnicodeString* const* values, int count) const;

  // As QORIStandardValue; 0 without a standard.
  int GetPlaceStamp() const { return values_ ? values_->GetPlaceStamp() : 0; }

  // Of a list of records. E_NOTIMPL for a parameter of the legacy standard.
  HRESULT GetNodeText(QORUnicodeString& recordType) const;
  HRESULT GetNodeEntryNames(QORListValQORUnicodeString& paths) const;

  // Below the node, or in the whole standard when there is no name; relative to it.
  void ListRelativeValueNames(QORListValQORUnicodeString& names) const;
  // Appends the names of the families of style, or of the styles of a family.
  HRESULT ListStyles(const QORUnicodeString& family, QORListValQORUnicodeString& names) const;
  // Appends the names of "NumericalDisplay" or "Tolerance" descriptions.
  HRESULT ListDescriptionNames(const char* kind, QORListValQORUnicodeString& names) const;

 private:
  enum Kind { Unresolved, LegacyParameter, Node, DescriptionField };

  QORUnicodeString GetRoot() const;
  QORUnicodeString BuildNodePath() const;
  bool CanRead(int type) const;
  HRESULT ReadLegacy(std::vector<char>& elements) const;
  template <class Value, class GetOne>
  HRESULT GetElement(int k, Value& value, GetOne getOne) const;
  template <class Value, class GetOne>
  HRESULT GetElements(Value* values, int* count, GetOne getOne) const;
  void AppendValueNames(const QORIStandardObject_var& node, QORListValQORUnicodeString& names) const;

  QORIAnnotationStandard_var legacy_;
  QORIStandardValue_var values_;
  QORUnicodeString standardName_, name_, family_, style_;
  QORStandardPath path_;
  Kind kind_ = Unresolved;
  int type_ = 0, count_ = 0, maxIndex_ = 0;
  const QORDrwYqStdParam* key_ = nullptr;
};

// Remembers where the values of a standard, or of a style in it, were found, and which are not there: finding out is
// slow. It starts anew when the standard changes its name or its content.
class QORDftParameterCache {
 public:
  using Maker = std::function<QORDftStdParameter()>;  // of the standard or the style as a whole
  using Namer = std::function<QORUnicodeString(const QORUnicodeString& path)>;
  // The names of parameters are the paths that callers give, unless the namer says otherwise.
  explicit QORDftParameterCache(Maker make, Namer name = nullptr) : make_(std::move(make)), name_(std::move(name)) {}
  const QORDftStdParameter& GetWhole();
  const QORDftStdParameter* Find(const char* path);  // null: there is no such value
  void Clear();

  // Runs an operation on the value at a path, or on one of its elements. E_FAIL: there is none.
  template <class Operation, class... Arguments>
  HRESULT Run(const char* path, Operation operation, Arguments&&... arguments) {
    const QORDftStdParameter* parameter = Find(path);
    return parameter ? (parameter->*operation)(arguments...) : E_FAIL;
  }
  template <class Operation, class Argument>
  HRESULT RunOn(const char* path, int index, Operation operation, Argument&& argument) {
    const QORDftStdParameter* parameter = Find(path);
    const bool isThere = parameter && index >= 1 && index <= parameter->GetMaxIndex();
    return isThere ? (parameter->*operation)(index, argument) : E_FAIL;
  }

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };

  Maker make_;
  Namer name_;
  QORDftStdParameter whole_;
  int placeStamp_ = 0;
  std::unordered_map<std::string, QORDftStdParameter, Hash, std::equal_to<>> parameters_;
};
