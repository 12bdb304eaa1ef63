/*
 * Turns a picked drawing item into the model element behind it and its projection into the view.
 * The constructor finds the item, its placements and the pick on it; FormatReliantData then fills
 * flat_ from the drawn line, a feature's curve or the best cell. FormatFor runs this again only if
 * the last analysis, noted in purpose_, does not suit the kind of dimension. TakeEdgeThatMeets may
 * exchange item_ for another item of the view and analyse that one. Without an item the object
 * keeps what the base class found, and only a 3D cell is projected anew.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"

#include <algorithm>

#include "host/drawing/generated.h"
#include "host/features/path_object.h"
#include "host/part/product.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

bool MayFollowApproximateViews() {
  int value = 0;
  if (const QORSettingRepository* settings = QORSettingRepository::GetRepository("DraftingOptions"))
    settings->ReadSetting("QORDrwAssocDimOnApproximate", &value);
  return value != 0;
}

// Whether lines of the view show the element from the side, and its axis lies between them.
bool ShowsAxis(const QORAnnSelection& element, const QORMathPlane& plane) {
  QORAnnSurfType surface;
  element.GetSurfType(surface);
  if (surface != stCylinder && surface != stCone && surface != stRevolution) return false;
  QORAnnViewing viewing;
  element.GetOrientation(plane, viewing);
  // Seen obliquely, a cylinder or cone can still have straight outlines on either side of its
  // axis; a general surface of revolution need not.
  return viewing == vwAxisInPlane || (viewing == vwOblique && surface != stRevolution);
}

// Whether both are straight, and would meet if they were long enough.
bool Meet(const QOREdge_var& first, const QOREdge_var& second) {
  // An edge whose curve is not a line gives a null handle, and then the answer is no. Unbounded
  // lines are compared, so skew ones fail by the gap between them.
  const QORLine_var a = first ? first->GetCurve() : QORCurve_var(), b = second ? second->GetCurve() : QORCurve_var();
  return a && b &&
         QORMathLine(a->GetOrigin(), a->GetDirection()).DistanceTo(QORMathLine(b->GetOrigin(), b->GetDirection())) <
             GetAnnTolerance(AnnLength);
}

}  // namespace

QORAnn3D2DSelection::QORAnn3D2DSelection(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element,
                                         const QORBaseUnknown_var& product, const QORMathPoint2D* pick, QORAnnInfo info,
                                         const QORAnnConfiguration& configuration)
    : QORAnnSelection(view, element, product, pick, info, configuration) {
  item_ = QORGetEndOfPath(element);
  if (!item_) return;
  type_ = Type3D;
  element_ = nullptr;
  // Cleared before the setters run, so that a placement the item does not have stays empty instead
  // of keeping the one from the base class.
  ForgetPlaces();
  using Place = std::unique_ptr<QORMathTransformation>;
  if (const Place place{QORAnnDrawItemToolbox::GetAssemblyTransfo(item_)}) SetAssemblyTransfo(*place);
  if (const Place unfolding{QORAnnDrawItemToolbox::GetUnfoldTransfo(item_)}) SetAlignedTransfo(*unfolding);
  if (pick) MoveOntoItem();
}

void QORAnn3D2DSelection::MoveOntoItem() {
  const QORAnn2DGeometry drawn(item_, GetAnnConfig());
  const QORAnn2DType type = drawn.GetGeometryType();
  const bool isRound = type == d2Circle || type == d2Ellipse;
  if (!drawn.GetObject() || (isRound && drawn.GetDefaultSelectionPt().DistanceTo(pick_) < GetAnnTolerance(AnnLength)))
    return;
  QORMathPoint2D foot;
  double distance;
  const HRESULT result = drawn.ProjectPoint(pick_, nullptr, foot, distance, nullptr, nullptr);
  // Beside the end of a line its direction still counts.
  if (const auto* line = drawn.Get<QORAnnLine2D>(); line && !line->IsPoint()) {
    // With a line from (0, 0) to (10, 0), a pick at (12, 1) moves to (12, 0), past the end.
    const QORMathLine2D unbounded = line->AsLine();
    pick_ = unbounded.EvalPoint(unbounded.Project(pick_));
  } else if (result == S_OK) {
    pick_ = foot;
  }
}

HRESULT QORAnn3D2DSelection::Compute2DType(QORAnn2DType& type) {
  constexpr unsigned char followPart = 0, asDrawn = 1, noOption = 0;
  type = d2Undef;
  try {
    FormatReliantData(DrwDimProjectedMeasure, followPart, d3Undef, noOption, nullptr, AnnOnePiece);
    Get2DType(type, 0);
  } catch (const QORError::ThrowSmartPtr&) {
  }
  // Following the part may throw or end without a 2D type; the line as drawn then decides. This
  // second attempt is not guarded, so its errors reach the caller.
  if (type == d2Undef) {
    FormatReliantData(DrwDimProjectedMeasure, asDrawn, d3Undef, noOption, nullptr, AnnOnePiece);
    Get2DType(type, 0);
  }
  return type == d2Undef ? E_FAIL : S_OK;
}

HRESULT QORAnn3D2DSelection::FormatReliantData(QORDrwDimMeasuringMode mode, unsigned char approximate,
                                               QORAnn3DType wanted, unsigned char, const QORMathPlane* plane,
                                               unsigned char pieces) {
  // A true size needs a 3D element and a plane to measure in.
  if (AnnFails(mode != DrwDimTrueDimMeasure || (type_ == Type3D && plane))) return E_UNEXPECTED;
  if (!item_) {
    if (QORCell_var(element_)) {
      if (plane) SetTrueDimPlane(*plane);
      return Compute2DDataFor3DSelection();
    }
    return flat_.GetObject() ? S_OK : E_FAIL;
  }
  const QORIView_var view = GetView();
  if (approximate || (QORAnnViewContAccessTool::IsAnApproximateView(view) && !MayFollowApproximateViews()))
    return TakeDrawnLine();

  flat_ = QORAnn2DGeometry();
  // An earlier call may have taken the drawn line and left another type behind.
  type_ = Type3D;
  if (mode != DrwDimTrueDimMeasure) {
    plane = nullptr;
    ForgetTrueSize();
  }
  if (QORAnnDrawItemToolbox::HasNoCell(item_))
    TakeFeatureCurve();
  else
    TakeCell(wanted, plane, static_cast<QORAnnPieces>(pieces));
  // Neither branch returns a result, so success is read from flat_, which was emptied above. On
  // failure element_ holds the item itself.
  if (flat_.GetObject()) return S_OK;
  element_ = item_;
  return E_FAIL;
}

HRESULT QORAnn3D2DSelection::FormatFor(QORDrwDimType kind, QORDrwDimMeasuringMode mode, const QORMathPlane* plane) {
  if (!item_ || type_ != Type3D) return S_OK;
  const bool isTrueSize = mode == DrwDimTrueDimMeasure;
  // Any other kind finds the other pieces when it needs them. But only all that are left of a curve tell its sides.
  const auto circle = flat_.Get<QORAnnCircle2D>();
  const bool isWhole = circle && circle->IsClosed();
  // The edge type catches an arc seen from the side, whose projection is a line.
  const bool isCutCurve = !isWhole && (edgeType_ == etCircle || flat_.GetGeometryType() > d2Line);
  const auto suits = [&](QORAnnPieces pieces) {
    // A quarter arc analysed as AnnOnePiece does not do here: it is not closed, so isCutCurve is
    // true and all pieces are fetched. A closed circle does.
    if (!IsLength(kind)) return pieces == AnnAllPieces || (pieces == AnnOnePiece && !isCutCurve);
    return pieces == AnnShownPiece || (GetGeomListSize() == 1 && edgeType_ == etLine);
  };
  // A plane counts only for a true size: the stored one must equal the one asked for, and for a
  // projected measure none may be stored.
  const bool isReady = purpose_ && flat_.GetObject() && purpose_->wanted != d3Edge && suits(purpose_->pieces) &&
                       (isTrueSize ? plane && purpose_->trueSizePlane == *plane : !purpose_->trueSizePlane);
  if (isReady) return S_OK;
  constexpr unsigned char followPart = 0, noOption = 0;
  const QORAnnPieces pieces = IsLength(kind) ? AnnShownPiece : AnnAllPieces;
  const HRESULT result = FormatReliantData(mode, followPart, d3Undef, noOption, plane, pieces);
  // A projected measure gets a second attempt with d3Plane as the wanted type; a failed true size
  // goes straight back to the caller.
  return SUCCEEDED(result) || isTrueSize ? result
                                         : FormatReliantData(mode, followPart, d3Plane, noOption, plane, pieces);
}

void QORAnn3D2DSelection::TakeEdgeThatMeets(const QORAnnSelection& other) {
  QORBaseUnknown_var own, beside;
  GetGeometry(own);
  other.GetGeometry(beside);
  const QORIDrwResult_var view = GetView();
  const auto* picked = flat_.Get<QORAnnLine2D>();
  if (!item_ || !purpose_ || !view || !picked || !QOREdge_var(own) || !QOREdge_var(beside) || Meet(own, beside)) return;
  const auto liesBehind = [&](const QORIDrawItem_var& item) {
    // The candidate must come from the same product; the placements set in the constructor are not
    // fetched again and stay in use for it. Its first edge stands for the whole item.
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    if (!edges || !edges->Size() || !(item->GetProduct() == item_->GetProduct()) || !Meet((*edges)[1], beside))
      return false;
    const QORAnn2DGeometry drawn(item, GetAnnConfig());
    const auto* line = drawn.Get<QORAnnLine2D>();
    return line && line->GetDirection().IsParallel(picked->GetDirection()) &&
           line->AsLine().DistanceTo(pick_) < GetAnnTolerance(AnnLength);
  };
  QORListValQORIDrawItem_var items;
  view->GetHlrView()->GetItems(items);
  const auto found = std::find_if(items.begin(), items.end(), liesBehind);
  if (found == items.end()) return;
  item_ = *found;
  constexpr unsigned char followPart = 0, noOption = 0;
  // The wanted type and the pieces go by value, as TakeCell writes purpose_ anew.
  FormatReliantData(DrwDimProjectedMeasure, followPart, purpose_->wanted, noOption, nullptr, purpose_->pieces);
}

HRESULT QORAnn3D2DSelection::TakeDrawnLine() {
  elements_ = {};
  element_ = item_;
  type3D_ = d3Undef;
  edgeType_ = etUndef;
  surfaceType_ = stUndef;
  Compute2DData();
  return S_OK;
}

void QORAnn3D2DSelection::TakeCell(QORAnn3DType wanted, const QORMathPlane* plane, QORAnnPieces pieces) {
  // Noted even if no cell is found below; FormatFor also asks for flat_, so a failed analysis is
  // not reused.
  purpose_ = Purpose{wanted, plane ? std::optional(*plane) : std::nullopt, pieces};
  QORMathPlane view;
  GetViewPlane(view);
  body_ = item_->GetBody();
  const bool isTrueSize = plane;
  // The cell lies in the coordinates of its own part, so the planes are brought there instead of
  // moving the cell.
  const QORMathPlane analysisPlane = IntoElement(isTrueSize ? *plane : view);
  const std::unique_ptr<QORAnnSelection> best = QORAnnDrawItemToolbox::GetBestSelection(
      *this, isTrueSize, wanted, analysisPlane, IntoElement(view), pieces, associativity_, wireframe_);
  if (!best) return;
  QORAnnInfo info;
  GetInfo(info);
  if (info == AnnPickAxis && ShowsAxis(*best, analysisPlane)) {
    // The line that was picked only tells whose axis is meant.
    best->SetInfo(info, 0);
    QORAnnOperator3D2D(analysisPlane, best.get()).Generate3D(wireframe_, associativity_);
  }
  if (pieces == AnnShownPiece)
    if (const std::unique_ptr<QORAnnWire> wire{QORAnnOperator3D2D(analysisPlane, best.get()).CreateWire()})
      wire->TakeAsLength(wireframe_, associativity_);
  TakeElement(*best);
  cellIndex_ = associativity_.CellIndex = best->GetCellIndex();
  associativity_.DrawItem = 1;
  QORISpecObject_var profile;
  GetCuttingProfile(profile);
  if (profile) associativity_.Interpretation = 1;  // the cut is measured, not the whole face
  // Must come before ProjectWireframe, which fills trueSize_ only if this plane is set.
  if (isTrueSize) SetTrueDimPlane(*plane);
  ProjectWireframe();
  if (ambiguityPoint_) SetAmbiguityPoint(*ambiguityPoint_);
}

void QORAnn3D2DSelection::TakeFeatureCurve() {
  QORIDrwTmpGeomOnFeat_var feature;
  QORBaseUnknown_var curve;
  QORUnicodeString name;
  const QORGeoFactory_var factory = GetGeoFactory(1);
  if (!factory || FAILED(QORAnnDrawItemToolbox::GetTmpGeomOnFeatElement(item_, pick_, factory, feature, curve, name)))
    return;
  // MainConstruction does not reset the profiles, so those of an earlier element are dropped here.
  SetCuttingProfile(nullptr);
  SetFalseCuttingProfile(nullptr);
  QORMathPlane view;
  GetViewPlane(view);
  if (FAILED(MainConstruction(view, QORAnnPXMServices::TakeOut(curve)))) return;
  // Only now, because MainConstruction clears the link and its name.
  SetLinkTo3D(feature, name);
  Compute2DDataFor3DSelection();
}
