// Links between documents: what a link leads to without following it, and how links are led elsewhere.
//
// A link name is a sequence of octets that holds the identity, storage name and type of a document and the name of an
// object inside it. Operations that read one answer a failure when the octets are none.
#pragma once

#include "host/features/document.h"

class QORIProduct;
using QORIProduct_var = QORVar<QORIProduct>;

struct QORDocIdServices {
  static int AreEqual(const QORIDocId_var& a, const QORIDocId_var& b);  // 1 = the same document
};
struct QORDocumentServices {
  static HRESULT GetDocumentInSession(const QORIDocId_var& id,
                                      QORDocument*& document);                    // a failure when it is not open
  static QORDocument* GetDocumentInSession(const QORUnicodeString& storageName);  // null when it is not open
};
struct QORDbiDocumentServices {
  static HRESULT IsSameLocation(IUnknown* a, IUnknown* b);  // S_OK: both are in the same document; else S_FALSE
};

struct QORSpecLinkServices {
  // 0 = leads to another document, 1 = stays inside, or is unvalued.
  static HRESULT IsLinkExternal(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key, int position);
  static HRESULT GetPointedDocId(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                                 QORIDocId_var& id);
};

constexpr HRESULT QORSpecObjectNotLoaded = static_cast<HRESULT>(0x8004A122);
constexpr HRESULT QORExternalObjectNotLoaded = static_cast<HRESULT>(0x8004A125);
struct QORSpecDUAServices {
  // Null with one of the codes above when the document is closed, with E_FAIL when the object is gone.
  static HRESULT GetExternalObject(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                                   QORBaseUnknown_var& object);
  static HRESULT GetSpecObject(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                               QORISpecObject_var& object);
  static int IsDocCheckRunning() { return 0; }
};

// The link name of what an attribute points at.
HRESULT GetSpecObjectName(_SEQUENCE_octet& name, const QORISpecObject_var& owner, const QORISpecAttrKey_var& key,
                          int position);
HRESULT QORCreateDocIdFromNameB(QORIDocId_var& id, const _SEQUENCE_octet& name);  // of any document, open or not
HRESULT QORFindDocId(QORIDocId_var& id, const _SEQUENCE_octet& name);             // only of an open one
// The same object name in another document.
HRESULT QORReplaceDocInfo(_SEQUENCE_octet& result, const _SEQUENCE_octet& name, const QORIDocId_var& id);
HRESULT QORReplaceDocStorageName(_SEQUENCE_octet& name, const QORUnicodeString& storageName);
// The object of that name in the given document, which must be open.
HRESULT QORBindInDocument(const _SEQUENCE_octet& name, const QORIDocId_var& id, QORBaseUnknown_var& object);
// The document is null when it is not open; state 1 = the object was found there, else 0.
HRESULT QORGetInfoOnLink(const _SEQUENCE_octet& name, QORUnicodeString& objectName, QORDocument*& document, int& state,
                         QORDocument* own);
int IsSequencePointingOnDocId(const _SEQUENCE_octet& name, const QORIDocId_var& id);  // 1 = it does

struct QORDfsTessalToolbox {
  // 0 and the link name of an external link; 1 for an internal one; negative without a link.
  static HRESULT ExtractSequenceOnExtLink(_SEQUENCE_octet& name, const QORISpecAttrAccess_var& access,
                                          const QORISpecAttrKey_var& key, QORFlavorParam flavor);
  // Leads an external link to the object of the same name in the target. When the target is open and lacks the object,
  // the link stays and the answer is a failure. S_FALSE without an external link.
  static HRESULT RerouteRefLink(const QORIDocId_var& target, const QORISpecAttrAccess_var& access,
                                const QORISpecAttrKey_var& key, int position);
  static HRESULT BindSequenceLink(const _SEQUENCE_octet& name, const QORIDocId_var& target, const GUID& interfaceId,
                                  QORBaseUnknown_var& object);
  // The document behind a product instance (host/part).
  static QORIDocId_var GetRefDocIdFromPrdInstance(const QORIProduct_var& instance);
};

// From now on changes of the object put the feature out of date. Counted: as many removals as additions.
HRESULT QORSpecAddINExternal(const QORISpecObject_var& feature, const QORBaseUnknown_var& object, int = 1);
HRESULT QORSpecRemoveINExternal(const QORISpecObject_var& feature, const QORBaseUnknown_var& object);

// The host's command: leads the external links of all features in the container to another document. Each feature is
// asked first whether it accepts it; E_FAIL when one could not follow, or the container is closed.
HRESULT QORMoveLinksToDocument(const QORIContainer_var& container, const QORIDocId_var& target);
