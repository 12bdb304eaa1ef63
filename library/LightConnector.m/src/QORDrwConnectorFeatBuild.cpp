// What a connector leads to in the part.
#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "host/features/link_services.h"
#include "host/features/number_list.h"
#include "host/modeler/factory.h"
#include "host/modeler/landmark.h"
#include "host/modeler/operators.h"
#include "host/part/lasting_name.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// What an update found at the end of a link, to know it again when the name leads elsewhere.
struct SeenCell {
  static constexpr const char* Attribute = "ShapeOfCell";
  static std::optional<SeenCell> Read(const std::vector<double>& numbers) {
    if (numbers.size() != 3) return {};
    const auto get = [&](std::size_t i) { return static_cast<std::uint32_t>(numbers[i]); };
    return SeenCell{get(0), get(1), get(2)};
  }
  std::vector<double> ListNumbers() const { return {double(shape), double(part), double(tellers)}; }
  friend bool operator==(const SeenCell&, const SeenCell&) = default;

  std::uint32_t shape;    // 0: there was none
  std::uint32_t part;     // in which document
  std::uint32_t tellers;  // the features that told how the part lies
};

// All pieces of an edge are one.
bool IsAtShape(const QORIBRepAccess_var& access, std::uint32_t shape) {
  const QORCell_var cell = access->GetCell();
  const auto hasShape = [&](const QORBaseUnknown_var& each) { return QORNumberShape(each) == shape; };
  return QORNumberShape(cell) == shape || (QOREdge_var(cell) && std::ranges::any_of(access->ListCells(), hasShape));
}

// That of the cells between its faces which has the shape. Null: none has.
QORIBRepAccess_var FindPiece(const QORIBRepAccess_var& access, std::uint32_t shape) {
  for (const QORCell_var piece : access->ListPieces()) {
    const QORIBRepAccess_var decoded =
        QORNumberShape(piece) == shape ? QORBRepDecodeCellInBody(piece, access->GetBody()) : nullptr;
    QORIBRepAccess_var link;
    if (decoded && SUCCEEDED(decoded->GetSupporting(access->GetSupportFlags(), access->GetViewContext(), link)))
      return link;
  }
  return nullptr;
}

}  // namespace

int QORDrwConnectorFeat::Build() {
  constexpr int found = 0, notFound = 1;
  DropCells();
  // Whoever learns now that there is nothing has to hear when it is back.
  const std::uint64_t before = std::exchange(trace_, 0);
  InitCallBacks();
  if (IsCompleteWithoutCells()) {
    located_ = std::make_unique<Located>();
    return found;
  }
  if (FindCells()) trace_ = before;
  // The curves that show it are still the same ones while whoever depends on it has nothing to do.
  const QORISpecAttrKey_var curves = GetKey("ListOfItems");
  if (curves && (!trace_ || MakeTrace() != trace_)) GetAccess()->Unset(curves);
  return located_ ? found : notFound;
}

bool QORDrwConnectorFeat::FindCells() {
  QORILinkableObject_var reference;
  if (FAILED(GetReferenceObject(reference)) || IsProductReplaced(reference)) return false;
  StayAtCell(reference);
  Located located;
  QORTry("connector", [&] { located = LocateCells(reference); });
  if (!located.cells.Size() || FAILED(FindSectionAgain(located.cells))) return false;
  located_ = std::make_unique<Located>(std::move(located));
  return true;
}

// Which of several cells between the same faces a name means may be told by how the part lies. Once other features tell
// that, as when a keyway is removed, it leads to another one, or to none, though its own is still there as it was. In
// another part of the same features, such as its left hand, it goes by its name.
void QORDrwConnectorFeat::StayAtCell(QORILinkableObject_var& reference) {
  const QORIBRepAccess_var access = reference;
  const QORListValQORBaseUnknown_var faces = access ? access->ListFaces() : QORListValQORBaseUnknown_var();
  const QORFace_var any = faces.Size() ? faces[1] : QORBaseUnknown_var();
  if (!any) return;
  const QORCell_var cell = access->GetCell();
  SeenCell now{QORNumberShape(cell), QORCntrUtilities::GetNumber(*reference->GetDocument()),
               QORPartAxes::Find(any).tellers};
  const std::optional<SeenCell> before = SeenCell::Read(QORGetNumbers(this, GetKey(SeenCell::Attribute)));
  if (before == now) return;
  const Noting noting(*this);
  if (before && (before->part == now.part || before->tellers != now.tellers) && !IsAtShape(access, before->shape))
    if (const QORIBRepAccess_var own = FindPiece(access, before->shape);
        own && SUCCEEDED(QORDrwCtorModelToolbox::SetCtorGeometry(GetAccess(), own))) {
      reference = own;
      if (Answers* answers = GetAnswers()) answers->reference = reference;
      now.shape = before->shape;
    }
  const bool hasOthers = before || (cell && cell->GetDesignation() != cell->GetLabel());
  if (now.shape && hasOthers)
    QORSetNumbers(this, ConnectorAttribute::Add(GetAccess(), SeenCell::Attribute), now.ListNumbers());
}

// Its geometry is kept as numbers, or it points at elements of the drawing or at a technological result.
bool QORDrwConnectorFeat::IsCompleteWithoutCells() {
  if (KeepsNumbers() || HasTechnoLink()) return true;
  QORISpecObject_var result;
  return IsOnTR() && GetPointedSpecFeat(result) == S_OK;
}

// The link leads to another document than the one that the product stands for.
bool QORDrwConnectorFeat::IsProductReplaced(const QORILinkableObject_var& reference) {
  const QORIProduct_var product = GetProduct();
  const QORISpecAttrKey_var key = GetKey(DfCntrToGeom);
  const bool isExternal = QORSpecLinkServices::IsLinkExternal(GetAccess(), key, 0) == 0;
  if (!isExternal || IsLegacyModelLink(GetAccess(), key)) return false;
  if (!product) return true;  // there is no way from the view to another document
  if (IsIsoDocInstPrdAndRef() && !GetAutoRestoreIntegrityMode()) return false;
  const QORILinkableObject_var part = product->GetReferenceProduct();
  return !part || part->GetDocument() != reference->GetDocument();
}

namespace {

// Where a rounding passes into the face beside it.
bool IsEndOfRounding(const QORTorus_var& rounding, const QORCircle_var& edge) {
  return std::abs(edge->GetRadius() - rounding->GetMajorRadius()) < GetDrwTolerance(DrwLength) ||
         edge->GetCenter().DistanceTo(rounding->GetAxis().GetOrigin()) < GetDrwTolerance(DrwLength);
}

// Two planes meet in one line, a plane and a pin or cone in one circle or ellipse, and two steps of a shaft in one
// circle. Other faces may meet in several places.
bool IsOnlyEdge(const QOREdge_var& edge) {
  QORListValQORBaseUnknown_var faces;
  edge->ListBoundedCells(nullptr, faces);
  const QOREllipse_var ellipse = edge->GetCurve();
  const QORCircle_var circle = ellipse;
  int planes = 0, pins = 0, roundings = 0;
  for (const QORFace_var face : faces) {
    const QORAnnSurfEval shape(face, QORAnnSurfEval::Recognised, QORAnnConfiguration::AnnGvqConfig);
    const QORAnnSurfType type = shape.GetSurfType();
    planes += type == stPlane;
    pins += type == stCylinder || type == stCone;
    if (type == stTorus && circle) roundings += IsEndOfRounding(shape.AsTorus(), circle);
  }
  const bool areSteps = circle && planes + pins > 0 && planes + pins + roundings == 2;
  return planes == 2 || (planes == 1 && pins == 1 && ellipse) || areSteps;
}

bool IsSeenEdgeOn(const QORFace_var& face, const QORMathDirection& sight) {
  if (const QORPlane_var plane = face->GetSurface())
    return std::abs(plane->GetPlane().GetNormal() * sight) < GetDrwTolerance(DrwAngular);
  const QORCylinder_var cylinder = face->GetSurface();
  return cylinder && cylinder->GetAxis().GetThirdDirection().IsParallel(sight);
}

// Who hangs on all pieces of a face or edge does so as long as any of them is left, whichever was picked.
QORListValQORBaseUnknown_var ListOtherPieces(const QORIBRepAccess_var& access) {
  if (access->Supports(MfSelectingFeatureSupport)) return {};
  const QORListValQORBaseUnknown_var pieces = access->ListPieces();
  const auto isPiece = [&](const QORBaseUnknown_var& cell) {
    if (const QOREdge_var edge = cell) return IsOnlyEdge(edge);
    const QORFace_var face = cell, first = pieces[1];
    QORMathTransformation2D map;
    return face && first && IsSameSurface(first->GetSurface(), face->GetSurface(), map) != 0;
  };
  return std::ranges::all_of(pieces, isPiece) ? pieces : QORListValQORBaseUnknown_var();
}

}  // namespace

QORDrwConnectorFeat::Located QORDrwConnectorFeat::LocateCells(const QORILinkableObject_var& reference) {
  Located located;
  if (const QORIDrwTmpGeomOnFeat_var feature = IsOnTmpGeomOnFeat() ? reference : nullptr) {
    QORUnicodeString name;
    QORBaseUnknown_var geometry;
    QORAnnViewContAccessTool::GetPXMOrYqContFromFeature(this, nullptr, located.owner);
    if (located.owner && SUCCEEDED(GetNamingStability(name)) &&
        SUCCEEDED(feature->GetGeometry(name, located.owner, geometry)) && geometry)
      located.cells.Append(geometry);
    return located;
  }
  QORCntrTopoUtilities::GetCellsFromBRepAccess(reference, located.cells, QORCntrTopoUtilities::Cells);
  QORAnnAssociativity record;
  ReadAssociativity(record);
  if (const QORIBRepAccess_var access = reference; access && !located.cells.Size()) {
    located.isAmbiguous = record.RealA > 0 && access->IsAKindOf("QORRSurImpl");
    located.cells = located.isAmbiguous ? access->ListPieces() : ListOtherPieces(access);
    if (!located.cells.Size()) LocateInLine(access, located);
  }
  located.cells.RemoveDuplicates();
  // A length that nothing has parted lies on the one piece that has both of its ends.
  if (record.IsLength && record.RealA > 0) {
    QORListValQORBaseUnknown_var whole;
    for (const QORFace_var face : located.cells)
      if (face && PieceEnds(record.RealA).LieOn(face)) whole.Append(face);
    if (whole.Size() == 1) {
      located.cells = whole;
      located.isAmbiguous = false;
    }
  }
  if (const int picked = record.CellIndex; picked > 1 && picked <= located.cells.Size()) {
    const QORBaseUnknown_var cell = located.cells[picked];
    located.cells.RemovePosition(picked);
    located.cells.InsertAt(1, cell);
  }
  access_ = reference;
  if (const QORBody_var body = access_ ? access_->GetBody() : nullptr) located.bodyTag = body->GetTag();
  return located;
}

std::optional<QORMathDirection> QORDrwConnectorFeat::GetSight() {
  const QORIView_var view = GetParentView();
  const std::unique_ptr<QORMathTransformation> unfolding = GetUnfolding();
  if (!view || (unfolding && !unfolding->IsIdentity())) return {};
  return (GetPlace().Inverse() * QORAnnMathServices::GetViewPlane(view)).GetNormal();
}

// A line of the view may be a wall that is seen edge-on. All edges of that show there, so that it doesn't matter which
// of them was picked. Takes the one next to the viewer.
void QORDrwConnectorFeat::LocateInLine(const QORIBRepAccess_var& access, Located& located) {
  const std::optional<QORMathDirection> sight =
      access->IsAKindOf("QORREdgeImpl") && !access->Supports(MfSelectingFeatureSupport) ? GetSight() : std::nullopt;
  if (!sight) return;
  std::string wall;
  QOREdge_var nearest;
  double height = 0;
  QORListValQORBaseUnknown_var edges;
  for (const QORFace_var face : access->ListFaces()) {
    if (!face || !IsSeenEdgeOn(face, *sight)) continue;
    if (!wall.empty() && wall != face->GetLabel()) return;  // they meet in what is seen as a point
    wall = face->GetLabel();
    for (const QOREdge_var edge : face->ListEdges()) {
      const QORLine_var line = edge->GetCurve();
      if (line && line->GetDirection().IsParallel(*sight)) continue;
      edges.Append(edge);
      const QORCurve_var curve = edge->GetTrimmedCurve();
      const QORCrvLimits limits = curve->GetLimits();
      const double there = (curve->EvalPoint(0.5 * (limits.low + limits.high)) - QORMathPoint()) * *sight;
      if (nearest && there <= height) continue;
      nearest = edge;
      height = there;
    }
  }
  for (const QOREdge_var edge : edges)
    if (edge->GetLabel() == nearest->GetLabel()) located.cells.Append(edge);
  if (located.cells.Size()) located.sight = sight;
}

bool QORDrwConnectorFeat::IsOnShownWall() {
  const QORIDrwResult_var result = GetParentView();
  const QORIHlrView_var lines = result ? result->GetHlrView() : nullptr;
  const std::optional<QORMathDirection> sight = GetSight();
  if (!lines || !sight) return false;
  const QORIProduct_var product = GetProduct();
  QORListValQORBaseUnknown_var walls;
  for (const QOREdge_var edge : GetLocatedCells())
    if (edge) edge->ListBoundedCells(nullptr, walls);
  return std::ranges::any_of(walls, [&](const QORFace_var& wall) {
    QORListValQORIDrawItem_var shown;
    if (QORPlane_var(wall->GetSurface()) && IsSeenEdgeOn(wall, *sight)) lines->GetItemsOfCell(wall, product, shown);
    return shown.Size() > 0;
  });
}

bool QORDrwConnectorFeat::IsOneLine() {
  const std::optional<QORMathDirection> sight = GetSight();
  return sight && std::ranges::all_of(located_->cells, [&](const QORFace_var& face) {
           if (!face) return false;
           const QORCylinder_var bore = face->GetSurface();
           if (bore) return bore->GetAxis().GetThirdDirection().IsOrthogonal(*sight) != 0;
           return QORPlane_var(face->GetSurface()) && IsSeenEdgeOn(face, *sight);
         });
}

// A section profile that was drawn anew cuts the same cells: takes its element in place of the one that is gone. An
// error: it can't be told now what the section shows.
HRESULT QORDrwConnectorFeat::FindSectionAgain(const QORListValQORBaseUnknown_var& cells) {
  QORISpecObject_var section;
  int flag = CntrNoSectionFlag;
  const QORIDrwConnector_var connector = this;
  const bool wasCut = QORCntrUtilities::GetSectionData(connector, section, flag) == S_OK;
  if (section) return S_OK;
  const QORIView_var view = GetParentView();
  const QORIDftGenData_var generation = view && !wasCut ? view->GetGenerationData() : nullptr;
  if (!wasCut && !(generation && generation->GetSection())) return S_OK;  // not pasted into a section either
  const QORIDrwResult_var result = view;
  const QORIHlrView_var shown = result ? result->GetHlrView() : nullptr;
  if (!shown) return E_FAIL;
  const QORIProduct_var product = GetProduct();
  for (const QORBaseUnknown_var& cell : cells) {
    QORListValQORIDrawItem_var items;
    shown->GetItemsOfCell(cell, product, items);
    for (const QORIDrawItem_var& item : items) {
      QORISpecObject_var element;
      int ofElement = 0;
      if (FAILED(item->GetGeneratingElement(element, ofElement)) || !element) continue;
      section = element;
      if (ofElement == flag) return QORCntrUtilities::SetSectionData(connector, section, CntrNoSectionFlag);
    }
  }
  if (section) return QORCntrUtilities::SetSectionData(connector, section, CntrNoSectionFlag);
  return wasCut && view->GetViewType() == ViewStrictSection ? E_FAIL : S_OK;
}
