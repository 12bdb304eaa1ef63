#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSection.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>

#include "host/drawing/profile_lines.h"
#include "host/drawing/project.h"
#include "host/modeler/operators.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/BoxCorners.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOrienter.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORPXMOrientAttr.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

namespace {

// The edge analyzer can't see the body any more, but has to know the sense of the cut.
void MarkReversedEdges(const QORBody_var& section, const QORListValQORBaseUnknown_var& edges) {
  constexpr int reversed = -1;
  const QORPXMAttribute_var mark = QORPXMAttribute_var::Adopt(new QORPXMOrientAttr(reversed));
  for (int i = 1; i <= section->GetDomainCount(); ++i)
    for (const QORCell_var edge : edges)
      if (section->GetDomain(i)->GetOrientation(edge) == reversed) edge->SetAttribute(mark);
}

// Between two lines of a profile the cut ends at their joint. The first and the last one cut everything on their side,
// as the view shows it, however far the part reaches.
void OpenEnds(const QORISketchElement_var& line, QORAnnSection::Reach& reach) {
  const QOROpenEnds ends = QORFindOpenEnds(line);
  reach.isOpenBefore = ends.atStart;
  reach.isOpenBehind = ends.atEnd;
}

// None: it is no round face, or one of another kind.
std::optional<QORMathAxis> FindAxis(const QORCell_var& element, const QORAnnConfiguration& configuration) {
  const QORAnnSurfEval face(element, QORAnnSurfEval::AsStored, configuration);
  QORElementarySurface_var surface = face.AsCylinderOrCone();
  if (!surface) surface = face.AsTorus();
  if (const QORRevolutionSurface_var turned = face.AsRevolution()) return turned->GetAxis();
  return surface ? surface->GetAxis() : std::optional<QORMathAxis>();
}

// Of the outline of a round face: 1 left, -1 right, 0 neither.
int GetSide(const QORAnnAssociativity& record) {
  if (record.Contour == ctLeft || record.SubElement == QORAnnWTorus::LeftSection) return 1;
  return record.Contour == ctRight || record.SubElement == QORAnnWTorus::RightSection ? -1 : 0;
}

QORMathPoint GetMiddle(const QOREdge_var& edge) {
  QORCrvParam start, end;
  edge->GetEnds(start, end);
  return edge->GetCurve()->EvalPoint(0.5 * (start + end));
}

}  // namespace

void QORAnnSection::SortByPlace(QORListValQORBaseUnknown_var& edges) {
  std::vector<std::pair<std::array<double, 3>, QORBaseUnknown_var>> places;
  for (const QOREdge_var edge : edges) {
    const QORMathPoint middle = GetMiddle(edge);
    constexpr double step = GetAnnTolerance(AnnLength);
    places.push_back({{std::round(middle.x / step), std::round(middle.y / step), std::round(middle.z / step)}, edge});
  }
  std::ranges::stable_sort(places, {}, [](const auto& each) { return each.first; });
  edges.RemoveAll();
  for (const auto& [place, edge] : places) edges.Append(edge);
}

// In the element's coordinates.
HRESULT QORAnnSection::FindKnife(const QORISpecObject_var& profile, Knife& knife) const {
  if (!QORISketchElement_var(profile) && !QORIDftGenBreakOut_var(profile)) {
    knife.plane = plane_;
    return S_OK;
  }
  const HRESULT result = QORAnnDrawItemToolbox::GetGeneratingPlane(profile, &knife.plane);
  if (FAILED(result)) return result;
  double start[2], end[2];
  if (const IDMCurve2D_var line = profile; line && SUCCEEDED(line->GetEndPoints(start, end))) {
    Reach& reach = knife.reach.emplace(QORMathPoint2D(start).DistanceTo(QORMathPoint2D(end)));
    const QORAnnConfiguration& configuration = GetWireConfiguration();
    const auto isBetween = [&](int first, int behind) {
      return configuration.IsEffective(first) && !configuration.IsEffective(behind);
    };
    // These versions cut all of the face, however short the profile was.
    if (isBetween(SinceCutWholeFaces, SinceCutProfiles) || isBetween(SinceCutWholeAgain, SinceCutProfilesAgain))
      reach.isOpenBefore = reach.isOpenBehind = true;
    else
      OpenEnds(profile, reach);
  }
  QORMathTransformation place;
  if (SUCCEEDED(annotable_->GetAssemblyTransfo(place))) knife.plane = place.Inverse() * knife.plane;
  return S_OK;
}

namespace {

QORBody_var MakeCuttingFace(const QORGeoFactory_var& factory, const QORAnnSection::Knife& knife,
                            const QORCell_var& element) {
  const QORFace_var face = element;
  if (QORLiesIn(knife.plane, face)) return nullptr;
  if (!face || !knife.reach) return QORCreateTopSkin(factory, knife.plane);

  const QORMathBox box = face->GetRoughBox();
  if (box.GetLowLimit().DistanceTo(box.GetHigh()) > 2 * GetAnnTolerance(AnnInfinity)) return nullptr;
  std::array<double, 8> u, v;
  int count = 0;
  for (const QORMathPoint& corner : GetCorners(box)) {
    knife.plane.Project(corner, u[count], v[count]);
    ++count;
  }
  double from = 0, to = knife.reach->length;
  constexpr double beyond = 1;  // so that no face touches the border of the cut, which would split its line there
  if (knife.reach->isOpenBefore) from = std::min(from, *std::min_element(u.begin(), u.end()) - beyond);
  if (knife.reach->isOpenBehind) to = std::max(to, *std::max_element(u.begin(), u.end()) + beyond);
  const auto [lowest, highest] = std::minmax_element(v.begin(), v.end());
  const double low = *lowest - beyond, high = *highest + beyond;
  const QORMathPoint2D corners[] = {{from, low}, {to, low}, {to, high}, {from, high}};
  return QORCreateTopSkin(factory, knife.plane, corners);
}

// What a knife leaves of an element.
struct Cut {
  Cut(const QORAnnSection::Knife& with, const QORCell_var& element, const QORGeoFactory_var& factory) : knife(with) {
    const QORAnnTemporaryContainer own;
    const QORBody_var blade = MakeCuttingFace(own, knife, element);
    QORBody_var body;
    if (const QORFace_var face = element)
      body = QORDynCreateShellBody(own, {face});
    else if (QOREdge_var(element))
      QORAnnPXMServices::CreateBodyFromCell(own, element, body);
    const QORBody_var section =
        blade && body ? QORAnnPXMServices::TakeOut(QORCreateTopIntersect(factory, body, blade)) : QORGeometry_var();
    if (!section) return;
    vertices = section->ListVertices();
    edges = section->ListEdges();
    MarkReversedEdges(section, edges);
    if (edges.Size() > 1) QORAnnSection::SortByPlace(edges);
  }

  QORAnnSection::Knife knife;
  QORListValQORBaseUnknown_var edges, vertices;
};

// The last cuts of a cell. Whatever is measured there asks for the same one again and again.
class Cuts {
 public:
  const Cut& Make(const QORAnnSection::Knife& knife, const QORCell_var& element, const QORGeoFactory_var& factory) {
    const auto known = std::ranges::find(cuts_, knife, &Cut::knife);
    if (known != cuts_.end()) return *known;
    constexpr std::size_t most = 16;  // a knife that is dragged through the part leaves no more of them
    if (cuts_.size() == most) cuts_.pop_front();
    return cuts_.emplace_back(knife, element, factory);
  }

 private:
  std::deque<Cut> cuts_;
};

}  // namespace

// A shaft that is cut along its axis shows two sides. Only the pieces on the one that is meant count, so that a keyway
// in the other one changes nothing. None is left when a dimension knows its side, and nothing is cut there any more.
void QORAnnSection::KeepSide(const QORCell_var& element, QORListValQORBaseUnknown_var& edges) const {
  const std::optional<QORMathAxis> axis = FindAxis(element, GetWireConfiguration());
  if (!axis || QORAnnOrienter::GetOrientation(axis->GetThirdDirection(), plane_.GetNormal()) != vwAxisInPlane) return;
  const QORMathVector left = Cross(plane_.GetNormal(), axis->GetThirdDirection());
  const auto getPlace = [&](const QORMathPoint& point) { return (point - axis->GetOrigin()) * left; };

  int side = 0;
  bool isRemembered = false;
  QORMathPoint2D pick;
  if (GetParent()) {
    side = GetSide(GetStoredRecord());
    isRemembered = side != 0;
  } else if (GetSelection() && SUCCEEDED(GetSelectionPointInProjectionPlane(pick))) {
    side = getPlace(plane_.EvalPoint(pick.x, pick.y)) < 0 ? -1 : 1;
  }
  // Beside its axis, a countersink may be cut in one curve that lies on both sides.
  const auto liesThere = [&](const QOREdge_var& edge) {
    QORCrvParam start, end;
    edge->GetEnds(start, end);
    return std::ranges::any_of(std::array{start, 0.5 * (start + end), end}, [&](const QORCrvParam& at) {
      return side * getPlace(edge->GetCurve()->EvalPoint(at)) > GetAnnTolerance(AnnLength);
    });
  };
  QORListValQORBaseUnknown_var kept;
  for (const QOREdge_var edge : edges)
    if (liesThere(edge)) kept.Append(edge);
  if (kept.Size() > 0 || isRemembered) edges = kept;
}

HRESULT QORAnnSection::MakeCells(const QORCell_var& element, QORListValQORBaseUnknown_var& cells) {
  QORISpecObject_var profile;
  annotable_->GetCuttingProfile(profile);
  return CutWith(profile, element, cells);
}

HRESULT QORAnnSection::CutWith(const QORISpecObject_var& profile, const QORCell_var& element,
                               QORListValQORBaseUnknown_var& cells) {
  QORGeoFactory_var factory = element->GetFactory();
  if (!factory) factory = annotable_->GetGeoFactory(1);
  if (AnnMissing(factory)) return E_UNEXPECTED;
  Knife knife;
  if (FAILED(FindKnife(profile, knife))) return S_OK;
  const Cut& cut = element->GetFindings<Cuts>().Make(knife, element, factory);
  const bool isEdge = element->GetDimension() == 1;
  if (!isEdge || GetWireConfiguration().IsEffective(SinceCutEdges)) cells.Append(cut.edges);
  if (cells.Size() > 0) KeepSide(element, cells);
  if (cells.Size() == 0 && isEdge) cells.Append(cut.vertices);
  return S_OK;
}

std::vector<QORAnnWDerived::Piece> QORAnnSection::ListPiecesBehindSteps(const QORFace_var& face) {
  QORISpecObject_var profile;
  QORMathTransformation place;
  annotable_->GetCuttingProfile(profile);
  annotable_->GetAssemblyTransfo(place);
  std::vector<Piece> pieces;
  for (const auto& [line, way] : QORListLikeCuts(profile, face->GetSurface(), place)) {
    QORListValQORBaseUnknown_var cells;
    CutWith(line, face, cells);
    for (const QOREdge_var edge : cells)
      if (edge) pieces.push_back({edge, way});
  }
  return pieces;
}

HRESULT QORAnnSection::ListGeometry(QORAnnListing& listing) {
  if (!annotable_ || annotable_->GetGeomListSize() < 2) return QORAnnWDerived::ListGeometry(listing);
  listing = {};
  QORListValQORBaseUnknown_var cuts;
  QORAnnAssociativity first;
  for (const QORFace_var face : annotable_->ListElements()) {
    QORAnn3DGeometry geometry;
    QORAnnAssociativity record;
    QORCell_var cut;
    if (face) ExtractFrom(face, geometry, record, cut);
    if (!cut) continue;
    if (cuts.Size() == 0) first = record;
    cuts.Append(cut);
  }
  if (cuts.Size() == 0) return E_FAIL;
  QORAnnSurfType surface;
  annotable_->GetSurfType(surface);
  if (surface != stTorus) return ListCells(cuts, first, listing);
  const HRESULT result = QORAnnWTorus(plane_, annotable_.get()).ListGeometry(listing);
  if (!listing.entries.empty()) listing.entries.front().record.Parameter = first.Parameter;
  return result;
}
