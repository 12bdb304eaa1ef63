/*
 * Gives the analysis classes their common ground: an owned copy of the annotable, the projection
 * plane, and helpers that read picks, stored records and surfaces from them. GetSelection and
 * GetParent look at the same object by its dynamic type, so either may be null. Picks are
 * converted from the view plane into the projection plane before distances are taken.
 * FindWholeSurface joins the faces of an element into one surface, which CreateRelimitedFace and
 * GetWholeSurface then use.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"

#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

template <class Kind>
QORVar<Kind> CopyOf(const QORVar<Kind>& geometry) {
  return QORGeoTemporary::Create(geometry, QORMathTransformation());
}

// The whole torus that the surface is a part of; null for any other surface.
QORSurface_var CompleteTorus(const QORTorus_var& part, const QORGeoFactory_var& factory) {
  if (!part || !factory) return nullptr;
  return QORAnnPXMServices::TakeOut(
      factory->CreateTorus(part->GetAxis(), part->GetMajorRadius(), part->GetMinorRadius()));
}

}  // namespace

// With a null annotable the plane isn't stored either, and later calls have to cope with an empty
// annotable_.
QORAnnWire::QORAnnWire(const QORMathPlane& plane, const QORAnnAnnotable* annotable) {
  if (AnnMissing(annotable)) return;
  annotable_.reset(annotable->Copy());
  plane_ = plane;
}

// The cell argument is left as the caller passed it.
HRESULT QORAnnWire::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record, QORCell_var&) {
  return Extract(geometry, record);
}

HRESULT QORAnnWire::ListGeometry(QORAnnListing& listing) {
  QORAnnListing::Entry found;
  const HRESULT result = Extract(found.geometry, found.record);
  // The entry is filled in even if the extraction failed, so the result has to be checked before
  // the listing is used. pickDistance_ is read afterwards because extracting may set it.
  listing = {{found}, 1, pickDistance_};
  return result;
}

HRESULT QORAnnWire::GetType(QORAnnType& type, QORAnnSurfType& surfaceType) const {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  type = Type3D;
  annotable_->GetSurfType(surfaceType);
  return S_OK;
}

const QORAnnConfiguration& QORAnnWire::GetWireConfiguration() const {
  return annotable_ ? annotable_->GetAnnConfig() : QORAnnConfiguration::AnnGvqConfig;
}

const QORAnnSelection* QORAnnWire::GetSelection() const {
  return dynamic_cast<const QORAnnSelection*>(annotable_.get());
}
const QORAnnParent* QORAnnWire::GetParent() const { return dynamic_cast<const QORAnnParent*>(annotable_.get()); }

// Without an annotable this is a default record, so callers needn't check for null.
QORAnnAssociativity QORAnnWire::GetStoredRecord() const {
  QORAnnAssociativity record;
  if (annotable_) annotable_->GetAssociativity(record);
  return record;
}

HRESULT QORAnnWire::GetSelectionPointInProjectionPlane(QORMathPoint2D& point) const {
  const auto* selection = GetSelection();
  if (AnnMissing(selection)) return E_UNEXPECTED;
  const QORMathPoint2D pick = selection->GetPoint().AsPoint();
  QORMathPlane view;
  selection->GetViewPlaneAfterTransfo(view);
  // The pick is given in view coordinates; it becomes a point in space first and is then expressed
  // in the coordinates of plane_.
  plane_.Project(view.EvalPoint(pick.x, pick.y), point.x, point.y);
  return S_OK;
}

// Keeps the former pickDistance_ when there is no selection or nothing can be projected. Checking
// the selection first avoids the assertion in the conversion.
void QORAnnWire::MeasurePick(const QORAnn3DGeometry& found) {
  QORMathPoint2D pick;
  QORAnn2DGeometry shown;
  if (GetSelection() && SUCCEEDED(GetSelectionPointInProjectionPlane(pick)) &&
      SUCCEEDED(found.ProjectOnPlane(plane_, shown)) && shown.GetObject())
    pickDistance_ = shown.GetObject()->DistanceWithPoint(pick);
}

// Measures how far the faces reach along the axis. The two points are written only on success, and
// a geometry error becomes E_FAIL rather than leaving the method.
HRESULT QORAnnWire::GetFaceExtremumsAlongAxis(const QORMathLine& axis, QORMathPoint& low, QORMathPoint& high) const {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var faces;
  for (const QORFace_var face : annotable_->ListElements())
    if (face) faces.Append(face);
  if (faces.Size() == 0) return E_FAIL;
  try {
    const QORAnnTemporaryContainer own;
    double from, to;
    if (!QORCreateDirBodyExtremum(QORDynCreateShellBody(own, faces), axis.GetDirection(), axis.GetOrigin(), from, to))
      return E_FAIL;
    if (AnnFails(to - from > GetAnnTolerance(AnnLength))) return E_UNEXPECTED;
    low = axis.EvalPoint(from);
    high = axis.EvalPoint(to);
    return S_OK;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    return E_FAIL;
  }
}

// Puts the joined surface on a copy of the first face. S_FALSE is passed on: the face is usable
// but doesn't cover all the pieces.
HRESULT QORAnnWire::CreateRelimitedFace(QORFace_var& face, unsigned char completeTorus) const {
  QORFace_var main;
  QORSurface_var surface;
  int orientation = 1;
  const HRESULT found = FindWholeSurface(main, surface, orientation, completeTorus);
  if (FAILED(found)) return found;
  face = CopyOf(main);
  face->SetSurface(surface, orientation);
  return found;
}

// Widens the surface of the first face until its limits take in every piece on the same surface.
// S_OK means that all pieces were included, S_FALSE that some were left out.
HRESULT QORAnnWire::FindWholeSurface(QORFace_var& main, QORSurface_var& whole, int& orientation,
                                     unsigned char completeTorus) const {
  const QORAnnConfiguration& configuration = GetWireConfiguration();
  if (!configuration.IsEffective(SinceRelimitedFaces) || configuration.GetClientType() != 0) return E_FAIL;
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  const QORListValQORBaseUnknown_var pieces = annotable_->ListElements();
  main = pieces.Size() ? pieces[1] : QORBaseUnknown_var();
  if (!main) return E_FAIL;
  try {
    // A copy, because SetLimits below changes it and the surface of the face must stay as it is.
    QORSurface_var surface = CopyOf(main->GetSurface(&orientation));
    const QORSurface_var torus = completeTorus && pieces.Size() > 1 && configuration.IsEffective(SinceCompleteTori)
                                     ? CompleteTorus(surface, main->GetFactory())
                                     : QORSurface_var();
    if (torus) {
      surface = torus;
      orientation = 1;
    }
    if (AnnMissing(surface)) return E_UNEXPECTED;

    const QORSurLimits largest = surface->GetLimits();
    QORSurLimits reach;
    bool isOutside = false, isComplete = true;
    for (const QORFace_var piece : pieces) {
      QORMathTransformation2D map;
      if (!piece || !IsSameSurface(surface, piece->GetSurface(), map)) {
        isComplete = false;
        continue;
      }
      QORSurLimits limits = piece->GetLimits();
      // Each piece has its own parameters, which map converts to those of the common surface. Only
      // then can limits be joined: 0 to 1 and 1 to 2 give 0 to 2.
      limits.Transform(map);
      if (largest.Contains(limits, GetAnnTolerance(AnnLength)))
        reach.SetToUnion(limits);
      else
        isOutside = true;
    }
    // Starts again with the surface of the first face. This can happen only once, since with 0 no
    // torus is created.
    if (isOutside && torus) return FindWholeSurface(main, whole, orientation, 0);
    if (reach.IsEmpty()) return E_FAIL;
    // Pieces were allowed to stick out by the tolerance, and this trims the excess before the
    // limits are set.
    reach.SetToIntersection(largest);
    surface->SetLimits(reach);
    whole = surface;
    return isComplete && !isOutside ? S_OK : S_FALSE;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    return E_FAIL;
  }
}

// Joins the faces only when no canonical geometry is recognised, and accepts an incomplete join
// too. If that fails, whatever canonical geometry there is gets returned, possibly null.
QORBaseUnknown_var QORAnnWire::GetWholeSurface() const {
  if (AnnMissing(annotable_)) return nullptr;
  constexpr int onlyRecognised = 1, any = 0;
  constexpr unsigned char completeTorus = 1;
  QORFace_var main;
  QORSurface_var whole;
  int orientation;
  if (!annotable_->GetCanonicalGeometry(-1, onlyRecognised) &&
      SUCCEEDED(FindWholeSurface(main, whole, orientation, completeTorus)))
    return whole;
  return annotable_->GetCanonicalGeometry(-1, any);
}
