// What the begin point of a foreshortened dimension line may follow, and how those elements tell of their changes.
#include "host/drawing/axis_lines.h"
#include "host/drawing/elements_2d.h"
#include "host/features/path_object.h"
#include "host/part/brep_access.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Observables.h"

// ------------------------------------------------------------------------------------------------ Who can be followed

// 1 for a path to an axis line or centre line.
extern "C" QOR_EXPORT int QORPreCondForPath2DLineFSBeginingPoint(QORBaseUnknown* object) {
  if (!object) return 0;
  // The type of the path is not enough: it is the element at its end that must be an axis or
  // centre line.
  return !AnnMissing(QORIPathObject_var(object)) && QORIsAxisOrCentreLine(QORGetEndOfPath(object));
}

// 1 for a single planar face.
extern "C" QOR_EXPORT int QORPreCondForRSurFSBeginingPoint(QORBaseUnknown* object) {
  if (!object) return 0;
  const QORIBRepAccess_var access = object;
  if (AnnMissing(access)) return 0;
  const QORListValQORBaseUnknown_var cells = access->ListCells();
  // An element of no cell or of several is refused, since it would give no single plane to follow.
  if (cells.Size() != 1) return 0;
  QORCell* cell = QORCast<QORCell>(cells[1]);
  // A cell that is no QORCell, or has no geometry, leaves the surface null and so ends in 0.
  const QORGeometry_var surface = cell ? cell->GetGeometry() : QORGeometry_var();
  return surface && surface->IsAKindOf("QORPlane");
}

// Has no methods of its own, because carrying the interface is the whole answer:
// ForeshortenedLine::SetBeginingPointReference only asks whether it is there. Types listed with a
// function must also meet its condition; the rest qualify by type alone.
class QOREAnnForeshortenedBeginingPointReference : public QORImplements<QORIAnnForeshortenedBeginingPointReference> {
  QOR_CLASS(QOREAnnForeshortenedBeginingPointReference, QORIAnnForeshortenedBeginingPointReference,
            QORInterfaceExtension, "2DLine", {"QORRSurImpl", QORPreCondForRSurFSBeginingPoint},
            {"QORPath2DLine", QORPreCondForPath2DLineFSBeginingPoint}, "QVDCGLine", "QVDCGPlane", "QORBorderREdgeImpl",
            "QORREdgeImpl", "QORWireREdgeImpl")
};
QOR_BOA(QOREAnnForeshortenedBeginingPointReference, QORIAnnForeshortenedBeginingPointReference)

// ---------------------------------------------------------------------------------------------------------- Changes

namespace {

// Who publishes an event and under which name. A null publisher means that the element has nothing
// to listen to, which makes starting and stopping fail.
struct EventSource {
  QORBaseUnknown_var publisher;
  const char* event = nullptr;
};
EventSource GetDeletion(QORBaseUnknown* element) {
  const QORISpecEvents_var events = element;
  if (AnnMissing(events)) return {};
  return {events, events->GetNotificationName()};
}
// The dispatcher publishes, not the element itself, so callbacks must be added to and removed from
// the dispatcher.
EventSource GetModelEvents(QORBaseUnknown* element) {
  const QORIModelEvents_var events = element;
  if (AnnMissing(events)) return {};
  QORNotificationDispatcher* dispatcher = events->GetDispatcher();
  return {dispatcher, dispatcher->GetConnexion()};
}
// A connector on a cell is built when the cell has changed; one by a technological link passes on what it hears.
EventSource GetConnectorEvents(QORBaseUnknown* element) {
  const QORIDrwConnector_var connector = element;
  // Starts at 1, so an element that is no connector is treated like one on a cell and listened to
  // directly.
  int isOnCell = 1;
  if (connector) connector->HasNoLinkStack(&isOnCell);
  return isOnCell ? EventSource{element, QORSpecNewEvents::UpdateEvent} : GetModelEvents(element);
}

// Listens to one event, and only to notifications of one class.
template <class Itf, EventSource (*getSource)(QORBaseUnknown*), class Notification>
class ReferenceObservable : public QORAnnObservableAdapter<Itf> {
 protected:
  HRESULT StartObserving() override {
    // A second start would overwrite callback_, and the first callback could then no longer be
    // removed. It is reported but answered with S_OK, since the observable is listening already.
    if (AnnFails(!callback_, "Already activated")) return S_OK;
    const EventSource source = getSource(this->GetImpl());
    if (!source.publisher) return E_UNEXPECTED;
    callback_ = AddCallback(this, source.publisher, source.event, &ReferenceObservable::OnEvent);
    return AnnFails(callback_) ? E_UNEXPECTED : S_OK;
  }
  HRESULT StopObserving() override {
    if (AnnFails(callback_, "Never been activated")) return S_OK;
    // The publisher is not kept from the start but looked up again, so the element must still lead
    // to the same one for callback_ to mean anything there. If none is found, callback_ stays set
    // and the observable still counts as active.
    const EventSource source = getSource(this->GetImpl());
    if (!source.publisher) return E_UNEXPECTED;
    RemoveCallback(this, source.publisher, callback_);
    callback_ = 0;
    return S_OK;
  }

 private:
  void OnEvent(const char*, void*, QORNotification* notification, void*, int) {
    // One event can carry notifications of several classes; those of another class end here
    // without reaching the observers.
    if (!QORCast<Notification>(notification)) return;
    this->SetChanged();
    this->NotifyObservers();
  }

  // 0 while not listening; both StartObserving and StopObserving judge the state by it alone.
  int callback_ = 0;
};

}  // namespace

// The event name already singles out the deletion, so the general class QORNotification is enough
// and the cast turns away none but null.
class QORE2DLineAnnForeShortenedReferenceDeletionObservable
    : public ReferenceObservable<QORIAnnDeletionObservable, GetDeletion, QORNotification> {
  QOR_CLASS(QORE2DLineAnnForeShortenedReferenceDeletionObservable, QORIAnnDeletionObservable, QORDataExtension,
            "2DLine")
};
QOR_BOA(QORE2DLineAnnForeShortenedReferenceDeletionObservable, QORIAnnDeletionObservable)

class QORE2DLineAnnForeShortenedReferenceModificationObservable
    : public ReferenceObservable<QORIAnnModificationObservable, GetModelEvents, QORModify> {
  // Listens at the line's model events, where only a QORModify counts as a change.
  QOR_CLASS(QORE2DLineAnnForeShortenedReferenceModificationObservable, QORIAnnModificationObservable, QORDataExtension,
            "2DLine")
};
QOR_BOA(QORE2DLineAnnForeShortenedReferenceModificationObservable, QORIAnnModificationObservable)

class QOREDrwConnectorAnnForeShortenedReferenceModificationObservable
    : public ReferenceObservable<QORIAnnModificationObservable, GetConnectorEvents, QORModify> {
  // Where it listens depends on the connector: at the connector's own update if it is on a cell,
  // else at its model events.
  QOR_CLASS(QOREDrwConnectorAnnForeShortenedReferenceModificationObservable, QORIAnnModificationObservable,
            QORDataExtension, "DrwConnector")
};
QOR_BOA(QOREDrwConnectorAnnForeShortenedReferenceModificationObservable, QORIAnnModificationObservable)
