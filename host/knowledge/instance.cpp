/*
 * Lists the parameters below a feature, gives attributes as values, and looks up drafting types by
 * name. Both ways to list children build a visitor for the wanted type and send it through
 * VisitChildren, which walks the parts of the feature while the visitor decides what to collect.
 * An adapter that overrides VisitChildren therefore changes both lists.
 */
#include "host/knowledge/instance.h"

#include <algorithm>
#include <string_view>

#include "host/knowledge/records.h"

// ---------------------------------------------------------------------------------------------------------- Visitors

HRESULT QORStdVisitor::Visit(const QORBaseUnknown_var& object) {
  if (!object || !found_) return S_FALSE;
  bool isWanted = typeName_.empty() || typeName_ == "Feature";
  if (const QORINzkParm_var parameter = object; !isWanted && parameter) {
    const QORIType_var type = parameter->GetType();
    isWanted = type && type->GetName() == typeName_;
  }
  // Asked only when the value type hasn't matched, so an object that is both a parameter and an
  // instance can be taken for either.
  if (const QORIInstance_var instance = object; !isWanted && instance)
    isWanted = instance->IsSupporting(typeName_.c_str());
  if (isWanted) found_->Append(object);
  return isWanted ? S_OK : S_FALSE;
}

// -------------------------------------------------------------------------------------------------------- Dictionary

namespace {

constexpr const char* DraftingPackage = "DrwAnnotPackage";
constexpr const char* DraftingTypes[] = {"DrwDimension", "DrwDimSystem", "DrwCoordDimension", "DrwDatumFeature",
                                         "DrwDatumTarget"};

}  // namespace

class QORTypeDictionary : public QORImplements<QORITypeDictionary> {
  QOR_CLASS(QORTypeDictionary, QORBaseUnknown, QORImplementation)
 public:
  QORTypeDictionary() {
    for (const char* name : DraftingTypes) types_.push_back(QORVar<QORNamedType>::Adopt(new QORNamedType(name)));
  }
  HRESULT FindType(const QORUnicodeString& name, const QORUnicodeString& package, QORIType_var& type) override {
    // Looks at the name alone. The package is compared afterwards, so a known name in another
    // package still ends with null and E_FAIL.
    const auto found =
        std::find_if(types_.begin(), types_.end(), [&name](const auto& each) { return each->GetName() == name; });
    const bool isThere = package == DraftingPackage && found != types_.end();
    type = isThere ? QORIType_var(*found) : QORIType_var();
    return isThere ? S_OK : E_FAIL;
  }

 private:
  std::vector<QORVar<QORNamedType>> types_;
};

QORITypeDictionary_var QORGlobalFunctions::GetTypeDictionary() {
  // Made at the first call and never deleted, so it can still be used while other static objects
  // are being destroyed.
  static const auto& dictionary =
      *new QORVar<QORTypeDictionary>(QORVar<QORTypeDictionary>::Adopt(new QORTypeDictionary));
  return dictionary;
}

// ---------------------------------------------------------------------------------------------------------- Adapters

namespace {

void AppendChildren(QORIParmPublisher& publisher, const char* type, int mode, QORListValQORISpecObject_var& children) {
  QORListValQORBaseUnknown_var found;
  // Lives on the stack and writes to the local list, so VisitChildren must not keep the pointer
  // after it returns.
  QORStdVisitor visitor(type, &found);
  publisher.VisitChildren(&visitor, mode);
  for (const QORBaseUnknown_var& child : found)
    if (const QORISpecObject_var object = child) children.Append(object);
}

// A part that is a parameter is visited and not entered; another part is entered only if withParts
// is set. For a feature with a Length and a part that owns an Angle, mode 0 reaches the Length and
// mode 1 both. What Visit returns is ignored, so S_FALSE doesn't end the walk.
void VisitParameters(const QORFeature& owner, QORIVisitor& visitor, bool withParts) {
  for (const QORVar<QORFeature>& part : owner.GetParts()) {
    if (QORReadParameter(part))
      visitor.Visit(part);
    else if (withParts)
      VisitParameters(*part, visitor, withParts);
  }
}

}  // namespace

bool QORNzkBasicAdapter::IsSupporting(const char* type) const {
  // The adapter's own Type is null, so this is false for every name until a derived class
  // overrides Type.
  const auto own = QORIType_var::Adopt(Type());
  return own && own->GetName() == QORUnicodeString(type);
}

void QORNzkBasicAdapter::GetDirectChildren(const char* type, QORListValQORISpecObject_var& children) {
  AppendChildren(*this, type, 0, children);
}

void QORNzkBasicAdapter::GetAllChildren(const char* type, QORListValQORISpecObject_var& children) {
  AppendChildren(*this, type, 1, children);
}

void QORNzkBasicAdapter::VisitChildren(QORIVisitor* visitor, int mode) {
  const QORFeature* feature = QORFeature::Of(this);
  if (visitor && feature) VisitParameters(*feature, *visitor, mode != 0);
}

QORIValue* QORNzkInstanceAdapter::GetValue(const QORUnicodeString& name) {
  const QORFeature* feature = QORFeature::Of(this);
  const QORFeatureAttribute* attribute = feature ? feature->Find(name) : nullptr;
  const QORIValue_var value = attribute ? QORFeature::Target(attribute->At(1)) : nullptr;
  // The local variable gives up its reference on return. This one is for the caller, who has to
  // release it.
  if (value) value->AddRef();
  return value;
}
