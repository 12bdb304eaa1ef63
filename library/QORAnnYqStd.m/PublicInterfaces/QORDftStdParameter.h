// One value of a drawing's standard, or of a style in it, by name: a parameter of the legacy standard, or a value in
// the tree of the standard.
//
//   QORDftStdParameter height(standard, "General.AllowedTextFontSizes");
//   double value;
//   if (height.Resolve()) height.GetRealValue(3, &value);
#pragma once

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

  int IsValid() const;  // 1: it has a name, or a style, and a standard to look into
  int Resolve();        // 1: it is there. Asked once
  void Reset();

  // As QORIDftStandard::GetParameterType. Elements count from 1 to the highest index: those of a list of records are
  // its records.
  int GetType() const { return type_; }
  int GetCount() const { return count_; }
  int GetMaxIndex() const { return maxIndex_; }
  QORUnicodeString GetPath() const { return path_; }

  // E_FAIL: there is no such element, or the value is of another type. Outputs are then 0 or empty. The arrays have
  // room for all elements.
  HRESULT GetIntegerValue(int k, int* value) const;
  HRESULT GetRealValue(int k, double* value) const;
  HRESULT GetStringValue(int k, QORUnicodeString& value) const;
  HRESULT GetIntegerValues(int* values, int* count) const;
  HRESULT GetRealValues(double* values, int* count) const;
  HRESULT GetStringValues(QORUnicodeString** values, int* count) const;
  HRESULT GetValueAsText(int k, QORUnicodeString& text) const;
  HRESULT GetStateFlag(int* flag) const;

  // Of a list of records. E_NOTIMPL for a parameter of the legacy standard.
  HRESULT GetNodeText(QORUnicodeString& recordType) const;
  HRESULT GetNodeEntryNames(QORListValQORUnicodeString& paths) const;

  // Below the node, or in the whole standard when there is no name; relative to it.
  void ListRelativeValueNames(QORListValQORUnicodeString& names) const;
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
  template <class Value, class GetAll>
  HRESULT GetElements(Value* values, int* count, GetAll getAll) const;
  void AppendValueNames(const QORIStandardObject_var& node, QORListValQORUnicodeString& names) const;

  QORIAnnotationStandard_var legacy_;
  QORIStandardValue_var values_;
  QORUnicodeString standardName_, name_, family_, style_, path_;
  Kind kind_ = Unresolved;
  int type_ = 0, count_ = 0, maxIndex_ = 0;
  const QORDrwYqStdParam* key_ = nullptr;
};
