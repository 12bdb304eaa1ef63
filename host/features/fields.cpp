/*
 * Reads and changes the attributes of one feature by plain name. Each method that takes a name
 * looks the attribute up first; for an unknown one, writers return E_FAIL and readers false, null
 * or an empty vector. Changes go through the feature's own methods, not straight into the values.
 */
#include "host/features/fields.h"

#include "host/features/document.h"
#include "host/features/feature_types.h"

HRESULT QORFields::Set(const char* name, QORFeatureValue value) const {
  const QORFeatureAttribute* attribute = feature_->Find(name);
  return attribute ? feature_->ChangeValue(*attribute->key, 0, std::move(value)) : E_FAIL;
}

HRESULT QORFields::Unset(const char* name) const {
  const QORFeatureAttribute* attribute = feature_->Find(name);
  return attribute ? feature_->Unset(*attribute->key) : E_FAIL;
}

bool QORFields::IsValued(const char* name) const {
  const QORFeatureAttribute* attribute = feature_->Find(name);
  return attribute && attribute->isValued;
}

QORBaseUnknown_var QORFields::GetObject(const char* name) const {
  const QORFeatureAttribute* attribute = feature_->Find(name);
  // A single value ignores position 0, but in a list it lies outside, so a list gives the same
  // result as no value.
  return QORFeature::Target(attribute ? attribute->At(0) : nullptr);
}

QORISpecObject_var QORFields::Make(const char* name, const char* type, const QORUnicodeString& featureName) const {
  // The new part is made first, so that a failure here leaves the old one in place.
  const QORISpecObject_var part = QORFeatureCatalog::Create(type, feature_->GetContainer(), featureName);
  if (!part) return nullptr;
  const QORFeatureAttribute* attribute = feature_->Find(name);
  const bool replaces = attribute && attribute->Owns() && !attribute->IsList();
  // Only a single owned part is deleted; a list keeps its parts, and an attribute that merely
  // refers to an object leaves it alone.
  if (const QORBaseUnknown_var old = replaces ? GetObject(name) : nullptr) QORDeleteFeature(old);
  if (SUCCEEDED(SetObject(name, part))) return part;
  QORDeleteFeature(part);
  return nullptr;
}

std::vector<double> QORFields::GetReals(const char* name) const {
  const QORFeatureAttribute* attribute = feature_->Find(name);
  std::vector<double> values(attribute ? attribute->values.size() : 0);
  // An entry that is no number becomes 0, so indexes match those of the attribute.
  for (std::size_t i = 0; i < values.size(); ++i) values[i] = QORValueAs<double>(&attribute->values[i]);
  return values;
}

HRESULT QORFields::SetReals(const char* name, const std::vector<double>& values) const {
  const QORFeatureAttribute* attribute = feature_->Find(name);
  return attribute ? feature_->ChangeNumbers(*attribute->key, values) : E_FAIL;
}

std::vector<QORBaseUnknown_var> QORFields::GetObjects(const char* name) const {
  // Values that lead to no object are left out, so indexes here may differ from those in the
  // attribute.
  std::vector<QORBaseUnknown_var> objects;
  if (const QORFeatureAttribute* attribute = feature_->Find(name))
    for (const QORFeatureValue& value : attribute->values)
      if (const QORBaseUnknown_var object = QORFeature::Target(&value)) objects.push_back(object);
  return objects;
}
