/*
 * Cuts the faces and edges of an annotable with its section and offers the resulting edges or
 * vertices as geometry to dimension. The cutting plane comes from the cutting profile or, failing
 * that, from the stored plane; a straight or curved profile also limits how far the cut reaches.
 * From this a knife face is built and intersected with the element, and edges that run reversed in
 * the section are marked for later. An annotable with several geometries has each face cut on its
 * own, and the cuts are then listed together.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSection.h"

#include <algorithm>

#include "host/modeler/operators.h"
#include "host/sketch/elements.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/BoxCorners.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORPXMOrientAttr.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

// The edge analyzer can't see the body any more, but has to know the sense of the cut.
void MarkReversedEdges(const QORBody_var& section, const QORListValQORBaseUnknown_var& edges) {
  constexpr int reversed = -1;
  // All marked edges share this one attribute. An edge without it is taken as not reversed by
  // QORPXMOrientAttr::IsReversed, so the others need no mark.
  const QORPXMAttribute_var mark = QORPXMAttribute_var::Adopt(new QORPXMOrientAttr(reversed));
  for (int i = 1; i <= section->GetDomainCount(); ++i)
    for (const QORCell_var edge : edges)
      if (section->GetDomain(i)->GetOrientation(edge) == reversed) edge->SetAttribute(mark);
}

// Between two lines of a profile the cut ends at their joint. The first and the last one cut everything on their side,
// as the view shows it, however far the part reaches.
void OpenEnds(const QORISketchElement_var& line, QORAnnSection::Reach& reach) {
  // Each step passes a null on, so a line without a sketch or a sketch without the list ends with
  // no lines and leaves the reach closed at both ends.
  const QORISpecObject_var sketch = line ? line->GetSketch() : QORISketch_var();
  const QORISpecAttribute_var members = sketch ? sketch->GetAttribute("_FtrList") : QORISpecAttribute_var();
  QORListValQORBaseUnknown_var lines;
  for (int i = 1; members && i <= members->GetListSize(); ++i)
    if (const QORI2DLine_var member = members->GetSpecObject(i)) lines.Append(member);
  if (lines.Size() == 0) return;
  // The list counts from 1. A profile of a single line is both first and last, so it is open on
  // both sides.
  reach.isOpenBefore = lines[1] == line;
  reach.isOpenBehind = lines[lines.Size()] == line;
}

}  // namespace

// In the element's coordinates.
HRESULT QORAnnSection::GetCuttingPlane(QORMathPlane& plane, std::optional<Reach>& reach) const {
  QORISpecObject_var profile;
  annotable_->GetCuttingProfile(profile);
  // Without a sketched profile or a break-out the stored plane is used unchanged, and the reach
  // stays empty, which means an unlimited cut.
  if (!QORISketchElement_var(profile) && !QORIDftGenBreakOut_var(profile)) {
    plane = plane_;
    return S_OK;
  }
  const HRESULT result = QORAnnDrawItemToolbox::GetGeneratingPlane(profile, &plane);
  if (FAILED(result)) return result;
  double start[2], end[2];
  // A profile that has no end points, such as a break-out, gets a plane but no reach.
  if (const IDMCurve2D_var line = profile; line && SUCCEEDED(line->GetEndPoints(start, end))) {
    reach = Reach{QORMathPoint2D(start).DistanceTo(QORMathPoint2D(end))};
    OpenEnds(profile, *reach);
  }
  // The profile's plane is not yet in the element's coordinates; the inverse of the assembly's
  // transformation takes it there. If there is no such transformation the plane stays as it is.
  QORMathTransformation place;
  if (SUCCEEDED(annotable_->GetAssemblyTransfo(place))) plane = place.Inverse() * plane;
  return S_OK;
}

// Builds the knife: a skin over the whole plane for an edge or an unlimited cut, otherwise a
// rectangle just large enough for the face. Null means that there is nothing to cut with, which
// MakeCells treats as an empty result, not as an error.
QORBody_var QORAnnSection::MakeCuttingFace(const QORGeoFactory_var& factory, const QORCell_var& element) const {
  QORMathPlane plane;
  std::optional<Reach> reach;
  if (FAILED(GetCuttingPlane(plane, reach))) return nullptr;
  const QORFace_var face = element;
  if (!face || !reach) return QORCreateTopSkin(factory, plane);

  const QORMathBox box = face->GetBox();
  // A box with a diagonal beyond twice the infinity tolerance gives no usable rectangle.
  if (box.GetLowLimit().DistanceTo(box.GetHigh()) > 2 * GetAnnTolerance(AnnInfinity)) return nullptr;
  std::array<double, 8> u, v;
  int count = 0;
  for (const QORMathPoint& corner : GetCorners(box)) {
    plane.Project(corner, u[count], v[count]);
    ++count;
  }
  // U counts along the profile from its start, so a closed reach of length 50 cuts from 0 to 50.
  // If the corners of the face span U from -20 to 80, a first line cuts from -21 to 50, a last one
  // from 0 to 81, and a single line from -21 to 81.
  double from = 0, to = reach->length;
  const QORAnnConfiguration& configuration = GetWireConfiguration();
  const auto isBetween = [&](int first, int behind) {
    return configuration.IsEffective(first) && !configuration.IsEffective(behind);
  };
  // These versions cut all of the face, however short the profile was.
  const bool isWhole =
      isBetween(SinceCutWholeFaces, SinceCutProfiles) || isBetween(SinceCutWholeAgain, SinceCutProfilesAgain);
  constexpr double beyond = 1;  // so that no face lies on the border of the cut
  // The minimum keeps the profile itself inside the cut when the face lies wholly behind its
  // start; the maximum does the same at the other end.
  if (isWhole || reach->isOpenBefore) from = std::min(from, *std::min_element(u.begin(), u.end()) - beyond);
  if (isWhole || reach->isOpenBehind) to = std::max(to, *std::max_element(u.begin(), u.end()) + beyond);
  const auto [low, high] = std::minmax_element(v.begin(), v.end());
  const QORMathPoint2D corners[] = {{from, *low}, {to, *low}, {to, *high}, {from, *high}};
  return QORCreateTopSkin(factory, plane, corners);
}

HRESULT QORAnnSection::MakeCells(const QORCell_var& element, QORListValQORBaseUnknown_var& cells) {
  QORGeoFactory_var factory = element->GetFactory();
  if (!factory) factory = annotable_->GetGeoFactory(1);
  if (AnnMissing(factory)) return E_UNEXPECTED;
  // The knife and the copy of the element are scaffolding and live in this temporary container.
  // The section is made in the element's own factory, because its cells are handed out and must
  // outlast this call.
  const QORAnnTemporaryContainer own;
  const QORBody_var knife = MakeCuttingFace(own, element);
  QORBody_var cut;
  if (const QORFace_var face = element)
    cut = QORDynCreateShellBody(own, {face});
  else if (QOREdge_var(element))
    QORAnnPXMServices::CreateBodyFromCell(own, element, cut);
  // Nothing to cut is a success with no cells, as is an empty section below.
  if (!knife || !cut) return S_OK;

  const QORBody_var section = QORAnnPXMServices::TakeOut(QORCreateTopIntersect(factory, cut, knife));
  if (!section) return S_OK;
  constexpr int vertices = 0, edges = 1;
  // Configurations before SinceCutEdges skip the edges of a cut edge, so that they go on getting
  // vertices.
  const bool onlyVertices = QOREdge_var(element) && !GetWireConfiguration().IsEffective(SinceCutEdges);
  if (!onlyVertices) section->ListCells(edges, cells);
  // This must come before vertices are added, since the list may hold nothing but edges here.
  MarkReversedEdges(section, cells);
  // An edge that crosses the plane leaves just a vertex, whereas one lying in the plane leaves an
  // edge. A face that is merely touched in a point gives nothing.
  if (cells.Size() == 0 && QOREdge_var(element)) section->ListCells(vertices, cells);
  return S_OK;
}

HRESULT QORAnnSection::ListGeometry(int& count, QORAnn3DGeometry* geometries, QORAnnAssociativity* records, int& chosen,
                                    double& distance) {
  // With fewer than two geometries the general listing does; the rest of this method joins the
  // cuts of several faces.
  if (!annotable_ || annotable_->GetGeomListSize() < 2)
    return QORAnnWDerived::ListGeometry(count, geometries, records, chosen, distance);
  count = chosen = 0;
  distance = 0;
  QORListValQORBaseUnknown_var cuts;
  double rank = 0;
  for (int i = 1; i <= annotable_->GetGeomListSize(); ++i) {
    QORBaseUnknown_var element;
    annotable_->GetGeometry(element, i);
    QORAnn3DGeometry geometry;
    QORAnnAssociativity record;
    QORCell_var cut;
    if (QORFace_var(element)) ExtractFrom(element, geometry, record, cut);
    if (!cut) continue;
    // The first face that is really cut gives its Parameter to the whole result, even if faces
    // before it were missed.
    if (cuts.Size() == 0) rank = record.Parameter;
    cuts.Append(cut);
  }
  if (cuts.Size() == 0) return E_FAIL;
  QORAnnSurfType surface;
  annotable_->GetSurfType(surface);
  // For a torus the cuts serve to show that the section hits it and to supply the rank. The
  // geometry itself comes from QORAnnWTorus.
  if (surface != stTorus) return ListCells(cuts, rank, count, geometries, records, chosen, distance);
  const HRESULT result =
      QORAnnWTorus(plane_, annotable_.get()).ListGeometry(count, geometries, records, chosen, distance);
  // The torus listing wrote its own records, so the rank of the cut face is put back into the
  // first one.
  if (count > 0) records[0].Parameter = rank;
  return result;
}
