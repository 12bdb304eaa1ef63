// Attributes of a feature by name, for the host's own classes: short reads and writes on the record behind an
// extension. Reads of what is absent are neutral, writes of it fail.
#pragma once

#include <vector>

#include "host/features/feature.h"
#include "host/math/math2d.h"

class QORFields {
 public:
  explicit QORFields(const QORBaseUnknown* object) : feature_(QORFeature::Of(object)) {
    if (!feature_) feature_ = &QORFeature::Nobody();
  }
  QORFeature& Record() const { return *feature_; }

  int GetInt(const char* name) const { return Get<int>(name); }
  double GetReal(const char* name) const { return Get<double>(name); }
  QORUnicodeString GetText(const char* name) const { return Get<std::u16string>(name).c_str(); }
  QORBaseUnknown_var GetObject(const char* name) const;
  bool IsValued(const char* name) const;

  HRESULT SetInt(const char* name, int value) const { return Set(name, value); }
  HRESULT SetReal(const char* name, double value) const { return Set(name, value); }
  HRESULT SetText(const char* name, const QORUnicodeString& value) const {
    return Set(name, std::u16string(value.View()));
  }
  HRESULT SetObject(const char* name, const QORBaseUnknown* value) const {
    return Set(name, QORFeature::LinkTo(value));
  }
  HRESULT Unset(const char* name) const;

  // Whole lists. Entries of object lists whose target is gone are left out.
  std::vector<double> GetReals(const char* name) const;
  HRESULT SetReals(const char* name, const std::vector<double>& values) const;
  std::vector<QORBaseUnknown_var> GetObjects(const char* name) const;
  // A new feature of that type as the value of an owning attribute, whose old one is deleted, or at the end of an
  // owning list. Null when it can't be made.
  QORISpecObject_var Make(const char* name, const char* type, const QORUnicodeString& featureName = "") const;
  HRESULT Append(const char* name, const QORBaseUnknown* value) const { return SetObject(name, value); }

 private:
  template <class T>
  T Get(const char* name) const {
    const QORFeatureAttribute* attribute = feature_->Find(name);
    return QORValueAs<T>(attribute ? attribute->At(0) : nullptr);
  }
  HRESULT Set(const char* name, QORFeatureValue value) const;

  QORFeature* feature_;
};
