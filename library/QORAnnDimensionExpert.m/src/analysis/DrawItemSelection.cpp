// Which of the elements behind a line of a generated view a pick means.
#include <cmath>
#include <span>

#include "host/drawing/generated.h"
#include "host/modeler/factory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORDrwSelectionServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);

// An element behind the item, with what the pick designates of it.
struct Candidate {
  std::unique_ptr<QORAnnSelection> selection;
  QORAnn3DGeometry geometry;
  QORAnnAssociativity record;
  double distance = 0;

  bool IsEdge() const {
    QORAnnEdgeType type;
    selection->GetEdgeType(type);
    return type != etUndef;
  }
  bool IsFace() const { return GetSurface() != stUndef; }
  QORAnnSurfType GetSurface() const {
    QORAnnSurfType type;
    selection->GetSurfType(type);
    return type;
  }
  QORAnn2DGeometry GetShown(const QORMathPlane& plane) const {
    QORAnn2DGeometry shown;
    geometry.ProjectOnPlane(plane, shown);
    return shown;
  }
};

using Selections = std::vector<std::unique_ptr<QORAnnSelection>>;

// What can be measured of them; the others stay where they are.
std::vector<Candidate> Analyse(std::span<std::unique_ptr<QORAnnSelection>> selections, const QORMathPlane& plane) {
  std::vector<Candidate> candidates;
  for (auto& selection : selections) {
    QORAnnListing listing;
    const HRESULT result = QORAnnOperator3D2D(plane, selection.get()).ListGeometry(listing);
    if (const QORAnnListing::Entry* const picked = listing.GetChosen(); SUCCEEDED(result) && picked)
      candidates.push_back({std::move(selection), picked->geometry, picked->record, listing.distance});
  }
  return candidates;
}

// Whether the faces are planes, at least one of them seen edge-on: an edge between them wins wherever it lies.
bool AreOnlyPlanes(std::span<const std::unique_ptr<QORAnnSelection>> faces, const QORMathPlane& plane) {
  bool isOneEdgeOn = false;
  for (const auto& face : faces) {
    QORAnnSurfType surface;
    QORAnnViewing viewing;
    face->GetSurfType(surface);
    if (surface != stPlane) return false;
    face->GetOrientation(plane, viewing);
    isOneEdgeOn |= viewing == vwAlongAxis;
  }
  return isOneEdgeOn;
}

// The radius that the view shows; -1 for anything but a circle.
double GetRadius(const QORAnn2DGeometry& shown) {
  const auto* circle = shown.Get<QORAnnCircle2D>();
  return circle ? circle->GetRadius() : -1;
}

double GetLength(const QORAnn2DGeometry& shown) {
  double length = 0;
  if (shown.GetObject()) shown.GetObject()->GetLength(length);
  return length;
}

// Round the same way; a circle may have come out as an ellipse with equal axes.
bool IsAlike(const QORAnn2DGeometry& shown, const QORAnn2DGeometry& drawn) {
  const auto getKind = [](const QORAnn2DGeometry& geometry) {
    const QORAnn2DType type = geometry.GetGeometryType();
    return type == d2Ellipse ? d2Circle : type;
  };
  return getKind(shown) == getKind(drawn);
}

bool IsOpenArc(const QORAnn2DGeometry& shown) {
  const auto* circle = shown.Get<QORAnnCircle2D>();
  return circle && !circle->IsClosed();
}

// Whether both are lines that meet at an angle, as the end of a shaft meets its axis and its sides.
bool Cross(const QORAnn2DGeometry& a, const QORAnn2DGeometry& b) {
  const auto first = a.Get<QORAnnLine2D>(), second = b.Get<QORAnnLine2D>();
  return first && second && !first->AsLine().GetDirection().IsParallel(second->AsLine().GetDirection());
}

// The line that was picked.
struct Drawn {
  QORAnn2DGeometry line;
  QORMathPlane view;
  bool isPiece;  // and not all that shows its element
};

// The best face, or the first candidate while no face is better, and the best edge; null: there is none.
std::pair<Candidate*, Candidate*> FindBest(std::vector<Candidate>& candidates, const Drawn& drawn) {
  const auto isDrawn = [&](const Candidate& each) { return IsAlike(each.GetShown(drawn.view), drawn.line); };
  // Of two that are as near as each other, the one that shows as it is drawn. Where the rim of a hole meets the axis of
  // the shaft that it is drilled into, the pick lies on both.
  const auto isBetterFace = [&](const Candidate& a, const Candidate& b) {
    const bool areRound = a.GetSurface() > stPlane && b.GetSurface() > stPlane;
    if (std::abs(a.distance - b.distance) >= lengthTolerance) return a.distance < b.distance;
    return areRound && isDrawn(a) != isDrawn(b) ? isDrawn(a) : a.GetSurface() < b.GetSurface();
  };
  // Edges that lie behind each other come after the item's own.
  const auto isBetterEdge = [&](const Candidate& a, const Candidate& b) {
    if (std::abs(a.distance - b.distance) >= lengthTolerance) return a.distance < b.distance;
    return isDrawn(a) && !isDrawn(b);
  };
  Candidate *face = &candidates.front(), *edge = nullptr;
  for (Candidate& each : candidates) {
    if (each.IsFace() && isBetterFace(each, *face)) face = &each;
    if (each.IsEdge() && (!edge || isBetterEdge(each, *edge))) edge = &each;
  }
  return {face, edge};
}

// Whether the edge is meant, and not the best of the faces.
bool IsEdgePreferred(const Candidate& face, const Candidate& edge, const Drawn& drawn) {
  const QORAnnSurfType surface = face.GetSurface();
  const bool isNearer = face.distance > lengthTolerance && face.distance > edge.distance;
  if (surface == stPlane || isNearer) return true;
  const QORAnn2DGeometry ofFace = face.GetShown(drawn.view), ofEdge = edge.GetShown(drawn.view);
  if (drawn.isPiece && GetLength(ofEdge) < GetLength(ofFace) - lengthTolerance) return true;
  // At a corner the pick also lies on the rim of the face beside it, which is no line.
  const QORAnn2DType kind = drawn.line.GetGeometryType();
  const bool isOfOtherKind = ofFace.GetGeometryType() != kind && ofEdge.GetGeometryType() == kind;
  if (isOfOtherKind || Cross(drawn.line, ofFace)) return true;
  if (IsOpenArc(drawn.line)) {
    // An arc shows an edge, unless the cylinder has the radius that is drawn and the edge has not.
    const double radius = GetRadius(drawn.line), radiusOfFace = GetRadius(ofFace), radiusOfEdge = GetRadius(ofEdge);
    if (surface != stCylinder || radiusOfFace <= 0 ||
        std::abs(radius - radiusOfFace) >= std::abs(radius - radiusOfEdge) - lengthTolerance)
      return true;
  }
  QORAnnViewing viewing;
  face.selection->GetOrientation(viewing);
  // Aslant the sides of a round face are lines, and its ends are no circles.
  if (viewing == vwOblique && kind != d2Line) return true;
  const bool isEnd = face.record.SubElement == QORAnnWTorus::Top || face.record.SubElement == QORAnnWTorus::Bottom;
  return ((surface == stCone || surface == stRevolution) && viewing == vwAlongAxis) ||
         (surface == stTorus && viewing == vwAxisInPlane && isEnd);
}

}  // namespace

std::unique_ptr<QORAnnSelection> QORAnnDrawItemToolbox::GetBestSelection(
    const QORAnnSelection& picked, bool isTrueSize, QORAnn3DType wanted, const QORMathPlane& analysisPlane,
    const QORMathPlane& viewPlane, QORAnnPieces pieces, QORAnnAssociativity& record, QORAnn3DGeometry& geometry) {
  QORIDrawItem_var item;
  if (AnnFails(SUCCEEDED(picked.GetDrawItem(item)))) return nullptr;
  Selections selections = QORDrwSelectionServices::ComputeSelections(picked, pieces);
  const auto firstEdge = std::find_if(selections.begin(), selections.end(), [](const auto& selection) {
    QORAnnEdgeType type;
    selection->GetEdgeType(type);
    return type != etUndef;
  });
  // Where an edge is taken whatever the faces offer, they needn't be analysed: cutting a plane that is seen edge-on
  // costs more than everything else.
  const bool isEdgeTaken =
      isTrueSize || (wanted == d3Undef && AreOnlyPlanes({selections.begin(), firstEdge}, analysisPlane));
  std::vector<Candidate> candidates;
  if (isEdgeTaken || wanted == d3Edge) candidates = Analyse({firstEdge, selections.end()}, analysisPlane);
  if (candidates.empty()) candidates = Analyse(selections, analysisPlane);
  if (candidates.empty()) return nullptr;
  // The plane of the true size doesn't lie under the pick, and may show lines apart that are one in the view.
  if (isTrueSize) {
    const QORMathPoint2D pick = picked.GetPoint().AsPoint();
    for (Candidate& each : candidates)
      if (const QORAnn2DGeometry shown = each.GetShown(viewPlane); shown.GetObject())
        each.distance = shown.GetObject()->DistanceWithPoint(pick);
  }

  const Drawn drawn{{item, picked.GetAnnConfig()}, viewPlane, pieces == AnnShownPiece};
  const auto [face, edge] = FindBest(candidates, drawn);
  const bool isEdgeMeant = edge && (isEdgeTaken || (wanted != d3Plane && IsEdgePreferred(*face, *edge, drawn)));
  Candidate* const best = isEdgeMeant ? edge : face;
  record = best->record;
  geometry = best->geometry;
  return std::move(best->selection);
}

HRESULT QORAnnDrawItemToolbox::GetDrawItemAssociativity(const QORIDrawItem_var& item,
                                                        const QORAnnConfiguration& configuration,
                                                        QORAnnAssociativity& record, QORAnnSurfType& surfaceType) {
  const QORIView_var view = QORViewOf(item);
  if (AnnMissing(view)) return E_UNEXPECTED;
  const QORMathPoint2D middle = QORAnn2DGeometry(item, configuration).GetReferencePt(nullptr);
  QORAnn3D2DSelection selection(view, item, nullptr, &middle, AnnPickElement, configuration);
  constexpr unsigned char followPart = 0, noOption = 0;
  const HRESULT result =
      selection.FormatReliantData(DrwDimProjectedMeasure, followPart, d3Undef, noOption, nullptr, AnnOnePiece);
  if (FAILED(result)) return result;
  QORAnnSurfType type;
  selection.GetSurfType(type);
  QORISpecObject_var profile;
  if (configuration.IsEffective(SinceCutDrawItems)) {
    selection.GetAssociativity(record);
    constexpr unsigned char forView = 1;
    int profileKind = 1;
    QORDrwDimServices::FormatSelectionForSection(&selection, forView, profile, profileKind, record);
  } else {
    // Then a cut face counted as the whole one.
    QORAnnSelection whole = selection;
    QORAnnViewing viewing;
    constexpr int noSecondInfo = 0;
    whole.SetCuttingProfile(profile);
    whole.GetOrientation(viewing);
    whole.SetInfo(AnnPickElement, noSecondInfo);
    if (type == stTorus || viewing == vwOblique || FAILED(whole.Compute2DDataFor3DSelection())) return E_FAIL;
    whole.GetAssociativity(record);
  }
  surfaceType = type;
  return S_OK;
}

HRESULT QORAnnDrawItemToolbox::GetTmpGeomOnFeatElement(const QORIDrawItem_var& item, const QORMathPoint2D& pick,
                                                       const QORGeoFactory_var& factory,
                                                       QORIDrwTmpGeomOnFeat_var& feature, QORBaseUnknown_var& curve,
                                                       QORUnicodeString& name) {
  if (AnnMissing(item)) return E_UNEXPECTED;
  const QORIDrwTmpGeomOnFeat_var own = item->GetTmpGeomOnFeat();
  feature = own ? own : QORIDrwTmpGeomOnFeat_var(item->GetFeature());
  if (!feature) return E_FAIL;
  const QORIView_var view = QORViewOf(item);
  if (AnnMissing(view)) return E_UNEXPECTED;

  QORMathPoint2D place = pick;
  const QORAnnTemporaryContainer copies;
  QORPCurve_var drawn = QORAnnPXMServices::CloneGeometry(item->GetGeometry(), copies);
  if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, pick, place)) && drawn)
    QORAnnCurvesServices::PCurveTranslate(drawn, place - pick);

  // Where the feature has it.
  QORMathPlane plane = QORAnnMathServices::GetViewPlane(view), cut;
  if (const std::unique_ptr<QORMathTransformation> unfolding{GetUnfoldTransfo(item)})
    plane = unfolding->Inverse() * plane;
  QORISpecObject_var profile;
  const bool isCut = GetGeneratingElement(item, profile, &cut) != 0;
  if (isCut) {
    if (AnnFails(Cross(plane.GetNormal(), cut.GetNormal()).Norm() < lengthTolerance)) return E_UNEXPECTED;
    plane.SetOrigin(cut.Project(plane.GetOrigin()));
  }
  if (const std::unique_ptr<QORMathTransformation> assembly{own ? GetAssemblyTransfo(item) : nullptr})
    plane = assembly->Inverse() * plane;

  QORDftGenContext* made = nullptr;
  if (FAILED(QORDftGenContextToolbox::CreateGenContext(view, &made))) return E_FAIL;
  const QORVar<QORDftGenContext> context = QORVar<QORDftGenContext>::Adopt(made);
  if (QORIDftGenParamAccess_var(feature)) QORDftGenContextToolbox::UpdateContextForGVSAccessFromView(view, context);
  const bool isFound = (isCut && SUCCEEDED(feature->IdentifyGenerated(context, plane, drawn, place, name))) ||
                       SUCCEEDED(feature->Identify(context, plane, drawn, place, name));
  return isFound && SUCCEEDED(feature->GetGeometry(name, factory, curve)) ? S_OK : E_FAIL;
}
