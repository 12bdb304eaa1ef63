// How the view of a connector shows what that leads to.
#include <algorithm>
#include <array>
#include <memory>
#include <vector>

#include "host/drawing/profile_lines.h"
#include "host/modeler/factory.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

const QORListValQORBaseUnknown_var& QORDrwConnectorFeat::GetTopologyResult() { return GetShown().topology; }
const QORListValQORBaseUnknown_var& QORDrwConnectorFeat::GetLocatedGeometries() { return GetShown().geometries; }
const QORAnn2DGeometry* QORDrwConnectorFeat::GetCached2DGeometry() {
  const Shown& shown = GetShown();
  return shown.flat ? &*shown.flat : nullptr;
}

QORISpecObject_var QORDrwConnectorFeat::GetCuttingLine() {
  const QORISpecObject_var& shown = GetShown().cuttingLine;
  return shown ? shown : QORDrwCtorModelToolbox::GetCtorSectionData(GetAccess());
}

const QORDrwConnectorFeat::Shown& QORDrwConnectorFeat::GetShown() {
  const bool isFound = GetLocated().cells.Size() > 0;
  static const Shown nothing;
  if (!isFound) return nothing;
  if (const Answers* known = GetAnswers(); known && known->isShown) return *shown_;
  const QORIView_var view = GetParentView();
  const auto hasMoved = [&] {
    return !(shown_->plane == QORAnnMathServices::GetViewPlane(view)) ||
           (!QORSpecObjectExt::IsUpToDate(nullptr) && !(shown_->product == GetPlace() * QORMathPlane()));
  };
  if (!shown_ || (view && hasMoved())) shown_ = std::make_unique<const Shown>(Show());
  if (Answers* answers = GetAnswers()) answers->isShown = true;
  return *shown_;
}

QORMathTransformation QORDrwConnectorFeat::GetPlace() {
  const auto place = GetContext();
  return place ? *place : QORMathTransformation();
}

static std::unique_ptr<QORMathTransformation> FindUnfolding(const QORISpecObject_var& section) {
  QORMathTransformation* unfolding = nullptr;
  if (section) QORAnnViewContAccessTool::GetUnfoldTransform(section, &unfolding);
  return std::unique_ptr<QORMathTransformation>(unfolding);
}

// Of an aligned section; null when its element lies as it is cut.
std::unique_ptr<QORMathTransformation> QORDrwConnectorFeat::GetUnfolding() {
  return FindUnfolding(QORDrwCtorModelToolbox::GetCtorSectionData(GetAccess()));
}

namespace {

enum { Plain = 0, Raw = 3 };  // interpretations that take the cell as it is

bool IsCut(const QORAnnAssociativity& record) { return record.Interpretation != Plain && record.Interpretation != Raw; }

QORGeometry_var GeometryOf(const QORBaseUnknown_var& cell) {
  if (const QOREdge_var edge = cell) return edge->GetTrimmedCurve();
  if (const QORCell_var other = cell) return other->GetGeometry();
  return cell;
}

// Of several pieces of one face, the one that the record means.
void BringToFront(std::vector<QORAnnParent>& parents, const QORAnnAssociativity& record) {
  if (parents.size() < 2) return;
  QORListPtrQORAnnParent pieces;
  for (QORAnnParent& parent : parents) pieces.Append(&parent);
  int meant = 0;
  if (SUCCEEDED(QORAnnTopoServices::FindNearestAnnotable(pieces, record, meant)) && meant > 1 && meant <= pieces.Size())
    std::swap(parents.front(), parents[meant - 1]);
}

// What the view shows of the cells. A face that was split since is cut in several pieces: the one that is meant comes
// first.
struct Pieces {
  QORListValQORBaseUnknown_var topology, geometries;
  QORListValQORBaseUnknown_var alike;  // those that are most like the one that is meant
  int likeness = QORAnnWDerived::NoEnd;

  void Add(const QORCell_var& cell, const QORGeometry_var& geometry, int likenessOfCell) {
    const bool isFirst = likenessOfCell > likeness;
    if (isFirst) {
      likeness = likenessOfCell;
      alike.RemoveAll();
    }
    if (cell && likenessOfCell == likeness) alike.Append(cell);
    if (cell) topology.InsertAt(isFirst ? 1 : topology.Size() + 1, cell);
    if (geometry) geometries.InsertAt(isFirst ? 1 : geometries.Size() + 1, geometry);
  }

  // A length is that of one piece. Both sides of a pocket end at the same edges: there its rank tells.
  void KeepOne(int rank) {
    if (likeness == 0 || geometries.Size() != topology.Size()) return;
    QORAnnSection::SortByPlace(alike);
    const QORBaseUnknown_var meant = alike[std::clamp(rank, 1, alike.Size())];
    geometries = {geometries[topology.Locate(meant)]};
    topology = {meant};
  }
};

}  // namespace

QORGeometry_var QORDrwConnectorFeat::MakeGeometry(const QORAnn3DGeometry& geometry,
                                                  const QORMathTransformation& place) {
  QORGeoFactory_var factory;
  QORAnnViewContAccessTool::GetPXMOrYqContFromFeature(this, nullptr, factory);
  const QORGeometry_var made = factory && geometry.GetObject() ? geometry.GetGeometry(factory) : nullptr;
  QORGeometry_var copy;
  if (!made) return nullptr;
  QORAnnTopoServices::GetTransformedGeometry(made, place, copy);
  factory->Remove(made);
  return copy;
}

// The cells as the view shows them; the one that the record means comes first.
std::vector<QORAnnParent> QORDrwConnectorFeat::MakeParents(const QORAnnAssociativity& record, const QORMathPlane& plane,
                                                           const QORMathTransformation& place,
                                                           const QORISpecObject_var& section) {
  const QORIView_var view = GetParentView();
  const QORAnnConfiguration configuration(GetConnectorVersion(record.DataVersion));
  const std::unique_ptr<QORMathTransformation> unfolding = FindUnfolding(section);
  std::vector<QORAnnParent> parents;
  for (const QORBaseUnknown_var& cell : located_->cells) {
    QORAnnParent& parent = parents.emplace_back(plane, cell, record, view, configuration);
    parent.SetCellList(located_->cells);
    parent.SetAssemblyTransfo(place);
    if (unfolding) parent.SetAlignedTransfo(*unfolding);
    if (section && IsCut(record)) parent.SetCuttingProfile(section);
  }
  BringToFront(parents, record);
  return parents;
}

// What the record means of the cell, and the other cell that it was found on, such as the edge at which a section cuts
// a face.
QORGeometry_var QORDrwConnectorFeat::Interpret(QORAnnParent& parent, const QORMathTransformation& place,
                                               QORCell_var& cell) {
  QORMathPlane plane;
  parent.GetViewPlaneAfterTransfo(plane);
  QORAnn3DGeometry found;
  QORAnnAssociativity record;
  QORAnnOperator3D2D(plane, &parent).Generate3D(found, record, cell);
  return MakeGeometry(found, place);
}

bool QORDrwConnectorFeat::ShowsOtherSide() {
  QORAnnAssociativity record;
  ReadAssociativity(record);
  const bool isLeft = record.Contour == ctLeft;
  if (!GetParentView() || !IsCut(record) || (!isLeft && record.Contour != ctRight) || !GetLocated().cells.Size())
    return false;
  record.Contour = isLeft ? ctRight : ctLeft;
  return IsCutBy(QORDrwCtorModelToolbox::GetCtorSectionData(GetAccess()), record);
}

bool QORDrwConnectorFeat::IsCutBy(const QORISpecObject_var& section, const QORAnnAssociativity& record) {
  const QORIView_var view = GetParentView();
  std::vector<QORAnnParent> parents = MakeParents(record, QORAnnMathServices::GetViewPlane(view), GetPlace(), section);
  return std::ranges::any_of(parents, [](QORAnnParent& parent) {
    QORMathPlane plane;
    parent.GetViewPlaneAfterTransfo(plane);
    QORAnn3DGeometry found;
    QORAnnAssociativity ignored;
    QORCell_var cell;
    QORAnnOperator3D2D(plane, &parent).Generate3D(found, ignored, cell);
    return found.GetObject() != nullptr;
  });
}

// The view shows the axis of a round face where that is cut, by whichever line of the profile.
QORISpecObject_var QORDrwConnectorFeat::FindLineThroughAxis(const QORISpecObject_var& own, QORAnnAssociativity record) {
  const std::vector<QORSectionCut> cuts = QORListCutsBeside(own);
  const auto cutsFace = [&](const QORISpecObject_var& line) {
    return std::ranges::any_of(std::array{ctLeft, ctRight}, [&](int side) {
      record.Contour = side;
      return IsCutBy(line, record);
    });
  };
  if (cuts.size() < 2 || cutsFace(own)) return own;
  const auto found = std::ranges::find_if(cuts, [&](const QORSectionCut& cut) { return cutsFace(cut.line); });
  return found == cuts.end() ? own : QORISpecObject_var(found->line);
}

// Since its profile got a step, another line may cut what lies behind that, and show it where this one would.
QORISpecObject_var QORDrwConnectorFeat::FindCuttingLine(const QORAnnAssociativity& record) {
  const QORISpecObject_var own = QORDrwCtorModelToolbox::GetCtorSectionData(GetAccess());
  const QORFace_var face = located_->cells[1];
  // Every line has pieces that end at its joint with the next one: a length that did is none of another line.
  const bool isOfOneLine = record.IsLength && PieceEnds(record.RealA).AreAtJoint();
  if (!face || !IsCut(record) || isOfOneLine) return own;
  if (record.Contour == ctAxis) return FindLineThroughAxis(own, record);
  const std::vector<QORLikeCut> others = QORListLikeCuts(own, face->GetSurface(), GetPlace());
  if (others.empty() || IsCutBy(own, record)) return own;
  const auto cutsIt = [&](const QORLikeCut& other) { return IsCutBy(other.line, record); };
  const auto found = std::ranges::find_if(others, cutsIt);
  return found == others.end() ? own : found->line;
}

QORDrwConnectorFeat::Shown QORDrwConnectorFeat::Show() {
  Shown shown;
  const QORIView_var view = GetParentView();
  if (!view) {
    shown.topology.Append(located_->cells[1]);
    return shown;
  }
  QORAnnAssociativity record;
  ReadAssociativity(record);
  const QORMathTransformation place = GetPlace();
  shown.cuttingLine = FindCuttingLine(record);
  const std::unique_ptr<QORMathTransformation> unfolding = FindUnfolding(shown.cuttingLine);
  shown.plane = QORAnnMathServices::GetViewPlane(view);
  shown.product = place * QORMathPlane();
  // The lengths of a chamfer are those that its view shows.
  const QORMathTransformation located = record.Interpretation == Raw && unfolding ? *unfolding * place : place;
  // The chamfer of a turned part runs between the outlines of its faces, which a section doesn't cut.
  const bool isOutline = record.Interpretation == Raw && QORFace_var(located_->cells[1]) &&
                         (record.Contour == ctLeft || record.Contour == ctRight);

  std::vector<QORAnnParent> parents = MakeParents(record, shown.plane, place, shown.cuttingLine);
  Pieces pieces;
  for (QORAnnParent& parent : parents) {
    QORBaseUnknown_var element;
    parent.GetGeometry(element, 1);
    QORCell_var cell = element;
    QORGeometry_var geometry;
    if (IsCut(record) || isOutline)
      geometry = Interpret(parent, located, cell);
    else
      QORAnnTopoServices::GetTransformedGeometry(GeometryOf(element), located, geometry);
    const bool isPiece = IsCut(record) && parents.size() > 1;
    pieces.Add(cell, geometry, isPiece ? QORAnnWDerived::CompareEnds(element, cell, record) : 0);
    if (IsComputeAnn2DGeomMode()) {
      parent.FormatData();
      parent.Get2DGeometry(shown.flat.emplace(), 0);
    }
  }
  if (record.IsLength) pieces.KeepOne(static_cast<int>(record.Parameter));
  shown.topology = pieces.topology;
  shown.geometries = pieces.geometries;
  shown.isOther = located_->isAmbiguous && pieces.likeness != QORAnnWDerived::BothEnds;
  if (shown.isOther && !IsOneLine()) return {};
  return shown;
}
