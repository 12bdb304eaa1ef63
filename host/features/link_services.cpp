/*
 * Answers questions about the links of attributes and changes the documents that they lead to.
 * Questions about an attribute go through FindLink, whose result tells the holder and the link;
 * comparing the documents of both ends tells whether the link is external. Functions that take a
 * name read it into a QORLinkName, and those that change it write it anew. Rerouting joins both:
 * it takes the name of a link, puts another document into it and sets it again.
 */
#include "host/features/link_services.h"

#include "host/features/bring_up_to_date.h"
#include "host/features/feature.h"
#include "host/features/link_name.h"

namespace {

// A link of an attribute.
struct FoundLink {
  QORFeature* holder = nullptr;
  const QORFeatureValue* value = nullptr;  // null without a link
};

// Any step may come to nothing: no feature, no such attribute, no value at the position, or a
// value that is no link. The holder stays set in the last three cases, the value is null in all.
FoundLink FindLink(const QORBaseUnknown* owner, const QORISpecAttrKey_var& key, int position) {
  FoundLink found;
  found.holder = QORFeature::Of(owner);
  const QORFeatureAttribute* attribute = found.holder ? found.holder->Find(QORAttributeKey::Of(key)) : nullptr;
  const QORFeatureValue* value = attribute ? attribute->At(position) : nullptr;
  if (value && value->IsLink()) found.value = value;
  return found;
}

QORUnicodeString IdentifierOf(const QORIDocId_var& id) {
  QORUnicodeString text;
  if (id) id->GetIdentifier(text);
  return text;
}

// Gives a reference, to an empty text when the feature is null or stands in no document, so
// callers needn't check the steps between.
const QORUnicodeString& DocumentOf(const QORFeature* feature) {
  static const QORUnicodeString none;
  const QORFeatureContainer* container = feature ? feature->GetContainer() : nullptr;
  const QORDocument* document = container ? container->GetDocument() : nullptr;
  return document ? document->GetIdentifier() : none;
}

// Of the target; empty when it has no lasting name.
const QORUnicodeString& TargetDocumentOf(const FoundLink& found) {
  // A foreign target brings the identifier of its document along, so this works while that
  // document isn't open. For a feature it is asked from its container.
  const QORForeignTarget* foreign = found.value ? found.value->GetForeign() : nullptr;
  return foreign ? *foreign->document : DocumentOf(found.value ? found.value->GetFeature() : nullptr);
}

bool IsExternal(const FoundLink& link) {
  const QORUnicodeString& document = TargetDocumentOf(link);
  // Without a link, or with a target that has no document, the answer is no. The first test is
  // needed for that: an empty identifier would differ from that of the holder's document.
  return !document.IsNull() && document != DocumentOf(link.holder);
}

// QORDocument::Find may also give a document that IsNull; here this counts as not open.
QORDocument* FindOpen(const QORUnicodeString& identifier) {
  QORDocument* document = QORDocument::Find(identifier);
  return document && !document->IsNull() ? document : nullptr;
}

}  // namespace

// ----------------------------------------------------------------------------------------------------------- Documents

int QORDocIdServices::AreEqual(const QORIDocId_var& a, const QORIDocId_var& b) {
  // Only identifiers count, not storage or type. Two null ids are not equal.
  return a && b && IdentifierOf(a) == IdentifierOf(b);
}

HRESULT QORDocumentServices::GetDocumentInSession(const QORIDocId_var& id, QORDocument*& document) {
  document = FindOpen(IdentifierOf(id));
  return document ? S_OK : E_FAIL;
}

QORDocument* QORDocumentServices::GetDocumentInSession(const QORUnicodeString& storageName) {
  return QORDocument::FindOpenByStorage(storageName);
}

HRESULT QORDbiDocumentServices::IsSameLocation(IUnknown* a, IUnknown* b) {
  const QORILinkableObject_var first = a, second = b;
  if (!first || !second) return E_INVALIDARG;
  // Two objects without document are not in the same place: S_FALSE. As SUCCEEDED holds for that
  // too, callers have to compare with S_OK.
  const QORDocument* document = first->GetDocument();
  return document && document == second->GetDocument() ? S_OK : S_FALSE;
}

// --------------------------------------------------------------------------------------------------------------- Links

HRESULT QORSpecLinkServices::IsLinkExternal(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                                            int position) {
  // 0 means external and 1 not, also when there is no link at all. Neither is a failure for
  // SUCCEEDED.
  return IsExternal(FindLink(access, key, position)) ? 0 : 1;
}

HRESULT QORSpecLinkServices::GetPointedDocId(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                                             QORIDocId_var& id) {
  const FoundLink link = FindLink(access, key, 1);
  // Find and not FindOpen: the id of a document that is known but not open will do. For others an
  // id is made from the link's name; if that can't be read, id is null and the result E_FAIL.
  if (QORDocument* const known = QORDocument::Find(TargetDocumentOf(link))) {
    id = known->GetDocId();
    return S_OK;
  }
  return QORCreateDocIdFromNameB(id, QORFeature::LinkName(link.value));
}

namespace {

HRESULT ReadTarget(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key, HRESULT notLoaded,
                   QORBaseUnknown_var& object) {
  const FoundLink link = FindLink(access, key, 1);
  object = QORFeature::Target(link.value);
  if (object) return S_OK;
  // The caller's own code is only for targets that opening a document might bring: the link is
  // external and its document isn't open. No link, or a target missing from an open document,
  // gives E_FAIL.
  return IsExternal(link) && !FindOpen(TargetDocumentOf(link)) ? notLoaded : E_FAIL;
}

}  // namespace

HRESULT QORSpecDUAServices::GetExternalObject(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                                              QORBaseUnknown_var& object) {
  return ReadTarget(access, key, QORExternalObjectNotLoaded, object);
}

HRESULT QORSpecDUAServices::GetSpecObject(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                                          QORISpecObject_var& object) {
  QORBaseUnknown_var target;
  const HRESULT result = ReadTarget(access, key, QORSpecObjectNotLoaded, target);
  object = target;
  // A target may be found and yet be no QORISpecObject. That is a failure too, so success always
  // comes with an object.
  return SUCCEEDED(result) && !object ? E_FAIL : result;
}

HRESULT GetSpecObjectName(_SEQUENCE_octet& name, const QORISpecObject_var& owner, const QORISpecAttrKey_var& key,
                          int position) {
  name = QORFeature::LinkName(FindLink(owner, key, position).value);
  // An empty name stands for no name; the caller's old one is overwritten in either case.
  return name.length() ? S_OK : E_FAIL;
}

HRESULT QORSpecObjServices::SetSpecObject(const QORISpecObject_var& object, const QORISpecAttrKey_var& key,
                                          const _SEQUENCE_octet& name, int position) {
  const QORISpecAttrAccess_var access = object;
  return access ? access->SetLinkName(key, name, position) : E_INVALIDARG;
}

// --------------------------------------------------------------------------------------------------------------- Names

HRESULT QORCreateDocIdFromNameB(QORIDocId_var& id, const _SEQUENCE_octet& name) {
  id = nullptr;
  QORLinkName read;
  if (!read.Read(name)) return E_FAIL;
  // Doesn't ask whether the document is open. QORFindDocId does, and gives the id of the open
  // document itself.
  id = QORDocument::MakeDocId(read);
  return S_OK;
}

HRESULT QORFindDocId(QORIDocId_var& id, const _SEQUENCE_octet& name) {
  id = nullptr;
  QORLinkName read;
  QORDocument* document = read.Read(name) ? FindOpen(read.document) : nullptr;
  if (!document) return E_FAIL;
  id = document->GetDocId();
  return S_OK;
}

HRESULT QORReplaceDocInfo(_SEQUENCE_octet& result, const _SEQUENCE_octet& name, const QORIDocId_var& id) {
  QORLinkName read;
  if (!id || !read.Read(name)) return E_FAIL;
  QORUnicodeString document, storage, type;
  id->GetIdentifier(document);
  id->GetStorage(storage);
  id->GetType(type);
  // Must come before the document is replaced, as both tests need the old one. A name with home H
  // that goes from H to B was at home, so nothing is noted; from B to C it notes B; from C to D it
  // keeps B, the first.
  if (read.missedBy.empty() && !read.IsAtHome() && !(document == read.document)) read.missedBy = read.document;
  read.document = document.ConvertToChar();
  read.storage = storage.ConvertToChar();
  read.type = type.ConvertToChar();
  result = read.Write();
  return S_OK;
}

HRESULT QORReplaceDocStorageName(_SEQUENCE_octet& name, const QORUnicodeString& storageName) {
  QORLinkName read;
  if (!read.Read(name)) return E_FAIL;
  // The storage isn't part of GetPlace, so the name still stands for the same object.
  read.storage = storageName.ConvertToChar();
  name = read.Write();
  return S_OK;
}

HRESULT QORBindInDocument(const _SEQUENCE_octet& name, const QORIDocId_var& id, QORBaseUnknown_var& object) {
  object = nullptr;
  QORLinkName read;
  // The id says where to look, not the document in the name. So a name can be tried in a document
  // other than its own.
  QORDocument* document = read.Read(name) ? FindOpen(IdentifierOf(id)) : nullptr;
  if (document) object = document->Resolve(read);
  return object ? S_OK : E_FAIL;
}

HRESULT QORGetInfoOnLink(const _SEQUENCE_octet& name, QORUnicodeString& objectName, QORDocument*& document, int& state,
                         QORDocument*) {
  QORLinkName read;
  if (!read.Read(name)) return E_FAIL;
  objectName = read.text;
  document = FindOpen(read.document);
  // 1 when the object is found, else 0. A document that isn't open is no failure: the result is
  // S_OK with a null document and state 0.
  state = document && document->Resolve(read);
  return S_OK;
}

int IsSequencePointingOnDocId(const _SEQUENCE_octet& name, const QORIDocId_var& id) {
  QORLinkName read;
  return id && read.Read(name) && IdentifierOf(id) == read.document;
}

// ----------------------------------------------------------------------------------------------------------- Rerouting

HRESULT QORDfsTessalToolbox::ExtractSequenceOnExtLink(_SEQUENCE_octet& name, const QORISpecAttrAccess_var& access,
                                                      const QORISpecAttrKey_var& key, QORFlavorParam) {
  const FoundLink link = FindLink(access, key, 1);
  if (!link.value) return E_FAIL;
  // Three results: E_FAIL without a link, 1 for a link inside the document, 0 for an external one.
  // Only the last sets the name.
  if (!IsExternal(link)) return 1;
  name = QORFeature::LinkName(link.value);
  return 0;
}

HRESULT QORDfsTessalToolbox::RerouteRefLink(const QORIDocId_var& target, const QORISpecAttrAccess_var& access,
                                            const QORISpecAttrKey_var& key, int position) {
  const FoundLink link = FindLink(access, key, position);
  if (!IsExternal(link)) return S_FALSE;
  _SEQUENCE_octet name;
  if (const HRESULT result = QORReplaceDocInfo(name, QORFeature::LinkName(link.value), target); FAILED(result))
    return result;
  QORBaseUnknown_var object;
  // An open target document has to contain the object, else the link stays as it was. One that
  // isn't open can't be asked, so the name is set without this test.
  if (FindOpen(IdentifierOf(target)) && FAILED(QORBindInDocument(name, target, object))) return E_FAIL;
  return access->SetLinkName(key, name, position);
}

HRESULT QORDfsTessalToolbox::BindSequenceLink(const _SEQUENCE_octet& name, const QORIDocId_var& target,
                                              const GUID& interfaceId, QORBaseUnknown_var& object) {
  QORBaseUnknown_var found;
  const HRESULT result = QORBindInDocument(name, target, found);
  object = QORQuery(found, interfaceId);
  // Not found gives the failure of QORBindInDocument; found but without the interface gives
  // E_NOINTERFACE.
  return FAILED(result) || object ? result : E_NOINTERFACE;
}

HRESULT QORSpecAddINExternal(const QORISpecObject_var& feature, const QORBaseUnknown_var& object, int) {
  QORFeature* record = QORFeature::Of(feature);
  if (!record || record->IsNull() || !object) return E_INVALIDARG;
  record->AddExternalInput(object);
  return S_OK;
}

HRESULT QORSpecRemoveINExternal(const QORISpecObject_var& feature, const QORBaseUnknown_var& object) {
  QORFeature* record = QORFeature::Of(feature);
  // Unlike QORSpecAddINExternal, this doesn't turn away a record that IsNull.
  return record && object ? record->RemoveExternalInput(object) : E_INVALIDARG;
}

HRESULT QORMoveLinksToDocument(const QORIContainer_var& container, const QORIDocId_var& target) {
  if (!container || !target) return E_INVALIDARG;
  QORBringUpToDate(container);  // the former part may have changed as well: nothing would tell what belongs to which
  QORListValQORBaseUnknown_var features;
  HRESULT result = container->ListMembers("QORIExternalLinkValuate", features);  // fails while the document is closed
  for (const QORBaseUnknown_var& feature : features) {
    if (feature->IsNull()) continue;
    const QORIExternalLinkValuate_var links = feature;
    QORUnicodeString text;
    // Links are moved only if the check of the target succeeds. A feature that fails doesn't stop
    // the others: those moved before stay moved, later ones are still tried, and the result is
    // E_FAIL in the end.
    if (FAILED(links->CheckTargetDocument(target, text)) || FAILED(links->ValuateLinks(target))) result = E_FAIL;
  }
  return result;
}
