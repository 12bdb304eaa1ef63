/*
 * Defines a modeler attribute that carries an orientation, -1 meaning reversed, and registers it
 * when the library is loaded. The section puts it on edges, and IsReversed reads it back once the
 * edge is all that is left.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORPXMOrientAttr.h"

#include "interfaces/lifecycle.h"

// Constant initialisation makes the identifier ready before any registration at load time can
// touch it.
constinit QORPXMAttrId QORPXMOrientAttr::_UAID;

namespace {

constexpr const char* domain = "QORPXMDefOrientAttr";

// The order of these two constants matters: they are initialised from top to bottom, so the domain
// type exists before the attribute is registered under it.
const bool isDomainDeclared = QORMetaClass::DeclareLateType(domain, "QORBaseUnknown") != nullptr;
const short isRegistered = QORPXMOrientAttr::QORPXMAttrIdSecureInit();

}  // namespace

// Tells the modeler the domain of the attribute, by whose name it finds this extension.
class QORPXMDefOrientAttrExt : public QORImplements<QORIPXMDomainBinder> {
  QOR_CLASS(QORPXMDefOrientAttrExt, QORBaseUnknown, QORCodeExtension, domain)
 public:
  const char* GetDomainName() override { return domain; }
};
QOR_TIE(QORPXMDefOrientAttrExt, QORIPXMDomainBinder)

short QORPXMOrientAttr::QORPXMAttrIdSecureInit() {
  // The static runs the registration once and keeps its answer. The base attribute must succeed
  // first, as its identifier is passed on as the parent.
  static const short answer = QORPXMAttribute::QORPXMAttrIdSecureInit() &&
                              QORPXMAttrId::SecureInit(_UAID, ClassName(), domain, QORPXMAttribute::_UAID,
                                                       []() -> QORPXMAttribute* { return new QORPXMOrientAttr; });
  return answer;
}

HRESULT QORPXMOrientAttr::GetTopoOrientation(short& orientation) const {
  orientation = orientation_;
  return S_OK;
}

HRESULT QORPXMOrientAttr::SetTopoOrientation(short orientation) {
  orientation_ = orientation;
  return S_OK;
}

bool QORPXMOrientAttr::IsReversed(const QORPXMObject_var& object) {
  const auto* mark = object ? QORCast<QORPXMOrientAttr>(object->GetAttribute(GetId())) : nullptr;
  return mark && mark->orientation_ == -1;
}
