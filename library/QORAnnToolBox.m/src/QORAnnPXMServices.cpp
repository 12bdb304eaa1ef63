/*
 * Copies and deletes geometry, finds the intersection nearest to a point, and builds or tests
 * bodies made from faces, cells and planes. Tests that need just a yes or no build their bodies in
 * a local QORAnnTemporaryContainer, while results meant for the caller are made in a factory that
 * was passed in or taken from the faces. Body results are assigned after the work has succeeded,
 * so a failed call leaves the caller's variable as it was.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

#include "host/drawing/records.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QORGeometry_var QORAnnPXMServices::CloneGeometry(const QORBaseUnknown_var& object, const QORGeoFactory_var& factory) {
  if (!object || !factory) return nullptr;
  try {
    return QORCloneManager::Copy(object, factory);
  } catch (const QORError::ThrowSmartPtr&) {
    return nullptr;
  }
}

QORGeometry_var QORAnnPXMServices::TakeOut(const QORGeometry_var& made) {
  // The copy has to come first, because the next line removes its source. Callers must go on with
  // the returned geometry and drop the one they passed.
  const QORGeometry_var copy = QORGeoTemporary::Create(made, QORMathTransformation());
  DeleteTheGeometry(made);
  return copy;
}

HRESULT QORAnnPXMServices::DeleteTheGeometry(const QORPXMObject_var& object) {
  // Null counts as success, so destructors can pass whatever they hold without asking first.
  if (!object) return S_OK;
  if (const QORGeoFactory_var factory = object->GetFactory()) factory->Remove(object);
  return S_OK;
}

void QORAnnPXMServices::GetNearestIntersectionPoint(const QORBaseUnknown_var& faceOrEdge, const QORMathPoint& p1,
                                                    const QORMathPoint& p2, QORMathPoint& nearest) {
  if (AnnMissing(faceOrEdge)) return;
  const QORFace_var face = faceOrEdge;
  const QOREdge_var edge = faceOrEdge;
  if (!face && !edge) return;
  const QORGeometry_var geometry = face ? QORGeometry_var(face->GetSurface()) : QORGeometry_var(edge->GetCurve());
  const QORIntersection meeting = QORCreateIntersection(geometry, QORMathLine(p1, p2));

  std::vector<QORMathPoint> places = meeting.points;
  // Segments add candidates for a face only; for an edge just the isolated points count.
  if (face)
    for (const auto& [start, end] : meeting.segments) places.insert(places.end(), {start, end});
  // This is also the limit a place must stay under to be taken. If none does, nearest keeps the
  // caller's value. With places 5 and 3 away from p1, the first is taken and then replaced by the
  // second; a later one at exactly 3 changes nothing.
  double best = GetDrwTolerance(DrwInfinity);  // a line that lies in a plane has its ends beyond it
  for (const QORMathPoint& place : places)
    if (const double distance = place.DistanceTo(p1); distance < best) {
      best = distance;
      nearest = place;
    }
}

HRESULT QORAnnPXMServices::ComputeReflectLines(const QORListValQORBaseUnknown_var& faces, const QORMathPlane& viewPlane,
                                               QORBody_var& lines) {
  for (const QORFace_var face : faces)
    if (AnnMissing(face)) return E_UNEXPECTED;
  // The list counts from 1. An empty one gives a null factory and so ends in E_UNEXPECTED below.
  const QORFace_var first = faces.Size() ? QORFace_var(faces[1]) : QORFace_var();
  const QORGeoFactory_var factory = first ? first->GetFactory() : QORGeoFactory_var();
  if (AnnMissing(factory)) return E_UNEXPECTED;
  try {
    // Holds the shell for this call only, while the lines go into the faces' own factory and
    // outlive it.
    const QORAnnTemporaryContainer own;
    lines = QORCreateTopReflectLine(factory, QORDynCreateShellBody(own, faces), viewPlane.GetNormal());
    return S_OK;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    AnnUnexpectedError("QORAnnPXMServices::ComputeReflectLines");
    return E_FAIL;
  }
}

HRESULT QORAnnPXMServices::CreateBodyFromCell(const QORGeoFactory_var& factory, const QORCell_var& cell,
                                              QORBody_var& body) {
  if (AnnMissing(factory) || AnnMissing(cell)) return E_UNEXPECTED;
  const QORBody_var made = factory->CreateBody();
  if (AnnMissing(made)) return E_UNEXPECTED;
  // The domain takes its dimension from the cell, so faces and edges share this path.
  made->CreateDomain(cell->GetDimension())->AddCell(cell);
  body = made;
  return S_OK;
}

HRESULT QORAnnPXMServices::CreateSkinBody(const QORGeoFactory_var& factory, const QORMathPlane& plane,
                                          QORBody_var& body) {
  if (AnnMissing(factory)) return E_UNEXPECTED;
  const QORBody_var made = QORCreateTopSkin(factory, plane);
  if (AnnMissing(made)) return E_UNEXPECTED;
  body = made;
  return S_OK;
}

HRESULT QORAnnPXMServices::IntersectSurfaceWithCell(const QORCell_var& cell, const QORMathPlane& plane,
                                                    unsigned char& intersects) {
  if (AnnMissing(cell)) return E_UNEXPECTED;
  intersects = 0;
  const QORAnnTemporaryContainer own;
  QORBody_var body;
  const HRESULT result = CreateBodyFromCell(own, cell, body);
  if (FAILED(result)) return result;
  // Only whether a body comes back matters; it is made in the local container and not handed out.
  intersects = QORDynCreateIntersectionSurBody(own, plane, body) ? 1 : 0;
  return S_OK;
}

HRESULT QORAnnPXMServices::ProjectPointOnFaces(const QORMathPoint& point, const QORListValQORBaseUnknown_var& faces,
                                               const QORMathDirection* direction) {
  if (AnnFails(faces.Size() > 0)) return E_UNEXPECTED;
  for (const QORFace_var face : faces)
    if (AnnMissing(face)) return E_UNEXPECTED;
  const QORAnnTemporaryContainer own;
  // S_FALSE means there is no projection. SUCCEEDED accepts it as well, so callers must compare
  // with S_OK.
  return QORCreateTopProject(point, QORDynCreateShellBody(own, faces), direction) ? S_OK : S_FALSE;
}
