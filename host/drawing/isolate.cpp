// Cutting leaders and associative parts off from what they are tied to. Their points stay where they are.
#include "host/drawing/annotation_parts.h"
#include "host/features/document.h"
#include "host/features/fields.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"

// Ties are cut on two levels: a leader passes each request on to its point and orientation parts,
// and such a part clears its own reference fields. Both classes answer through the same interface,
// so the leader needn't know what its parts refer to.
class QORIsolatedPart : public QORImplements<QORIAnnIsolate> {
  QOR_CLASS(QORIsolatedPart, QORBaseUnknown, QORCodeExtension, "DrwAssociativePosition", "DrwAssociativeOrientation")
 public:
  HRESULT Isolate(ModeToIsolate) override {
    QORFields(this).Unset("Second");
    return QORFields(this).Unset("Reference");
  }
  bool HaveExternalConnector() override {
    const QORIDrwConnector_var connector = QORFields(this).GetObject("Reference");
    QORILinkableObject_var object;
    // No connector, a failed lookup or no object behind it all count as not external, and the
    // comparison below needs the object.
    if (!connector || FAILED(connector->GetReferenceObject(object.Receive())) || !object) return false;
    return object->GetDocument() != QORILinkableObject_var(GetImpl())->GetDocument();
  }
};
QOR_TIE(QORIsolatedPart, QORIAnnIsolate)

class QORIsolatedLeader : public QORImplements<QORIAnnIsolate> {
  QOR_CLASS(QORIsolatedLeader, QORBaseUnknown, QORCodeExtension, "DrwLeader")
 public:
  HRESULT Isolate(ModeToIsolate mode) override {
    // A part that is absent is skipped, so a leader with only one of them works too.
    for (const char* part : Parts)
      if (const QORIAnnIsolate_var isolate = QORFields(this).GetObject(part)) isolate->Isolate(mode);
    return S_OK;
  }
  // One external part is enough, and the search ends there.
  bool HaveExternalConnector() override {
    for (const char* part : Parts)
      if (const QORIAnnIsolate_var isolate = QORFields(this).GetObject(part))
        if (isolate->HaveExternalConnector()) return true;
    return false;
  }

 private:
  // Both loops run over these field names, so a name added here is isolated and asked alike.
  static constexpr const char* Parts[] = {"PointAssoc", "OrientAssoc"};
};
QOR_TIE(QORIsolatedLeader, QORIAnnIsolate)
