// What a connector leads to in the part, and how its view shows that.
#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <unordered_map>
#include <vector>

#include "host/drawing/profile_lines.h"
#include "host/features/link_services.h"
#include "host/features/number_list.h"
#include "host/modeler/factory.h"
#include "host/modeler/landmark.h"
#include "host/modeler/operators.h"
#include "host/part/lasting_name.h"
#include "host/runtime/digest.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

// --------------------------------------------------------------------------------------------------------------- Build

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

std::uint32_t GetNumber(const QORDocument& document) {
  QORDigest digest;
  const std::string identifier = document.GetIdentifier().ConvertToChar();
  digest.Add(identifier.data(), identifier.size());
  return static_cast<std::uint32_t>(digest.Get());
}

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
  SeenCell now{QORNumberShape(cell), GetNumber(*reference->GetDocument()), QORPartAxes::Find(any).tellers};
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
  if (GetKey("YqToXqDimGeom") || IsValued("_LinkStack")) return true;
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
  constexpr unsigned char canonize = 1;
  int planes = 0, pins = 0, roundings = 0;
  for (const QORFace_var face : faces) {
    const QORAnnSurfEval shape(face, canonize, QORAnnConfiguration::AnnGvqConfig);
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

// ------------------------------------------------------------------------------------------------------------- Changes

bool QORDrwConnectorFeat::HasChanged() {
  const std::uint64_t before = std::exchange(trace_, MakeTrace());
  return !trace_ || trace_ != before;
}

// What is hidden has no lines that would tell how the breaks have moved it.
static void AddBreaks(const QORIView_var& view, QORDigest& trace) {
  const QORIDftGenData_var generation = view->GetGenerationData();
  const QORIDrwBreakView_var definition = generation ? generation->GetBreak() : nullptr;
  QORMathVector2D direction;
  if (!definition || FAILED(definition->GetBreakDirection(direction))) return;
  QORListValQORBaseUnknown_var breaks;
  definition->ListBreaks(direction, breaks);
  for (const QORIDrwBrokenLines_var each : breaks) {
    QORListValQORBaseUnknown_var borders[2];
    double shifts[2];
    if (!each || FAILED(each->GetShifts(shifts[0], shifts[1])) || FAILED(each->GetLines(borders[0], borders[1])))
      continue;
    for (const int i : {0, 1}) {
      QORMathPoint2D start;
      if (const QORI2DCurve_var border = borders[i].Size() ? borders[i][1] : nullptr) border->GetStartPoint(&start.x);
      for (const double value : {shifts[i], start.x, start.y}) trace.Add(value);
    }
  }
}

// Everything is measured on the cells and on the lines that show them.
std::uint64_t QORDrwConnectorFeat::MakeTrace() {
  const QORIView_var view = access_ && !IsOnTR() ? GetParentView() : nullptr;
  const QORIDrwResult_var result = view;
  const QORIHlrView_var shown = result ? result->GetHlrView() : nullptr;
  if (!shown) return 0;
  const QORIProduct_var product = GetProduct();
  QORDigest trace;
  const auto addPlane = [&](const QORMathPlane& plane) {
    for (const double value : plane.GetCoordinates()) trace.Add(value);
  };
  addPlane(QORAnnMathServices::GetViewPlane(view));
  AddBreaks(view, trace);
  addPlane(GetPlace() * QORMathPlane());
  if (const std::unique_ptr<QORMathTransformation> unfolding = GetUnfolding()) addPlane(*unfolding * QORMathPlane());
  for (const QORCell_var cell : located_->cells) {
    if (!cell) return 0;
    trace.Add(cell->GetShapeTrace());
    QORListValQORIDrawItem_var items;
    shown->GetItemsOfCell(cell, product, items);
    for (const QORIDrawItem_var& item : items) {
      trace.Add(std::uint64_t{reinterpret_cast<std::uintptr_t>(item->GetImpl())});
      trace.Add(static_cast<std::uint64_t>(item->GetModificationCount()));
    }
  }
  return trace.Get();
}

// ------------------------------------------------------------------------------------------------------------- Results

namespace {

int runningReadings = 0;
unsigned currentReading = 0;  // the outermost one
auto& answersOfReading = *new std::unordered_map<const QORDrwConnectorFeat*, QORDrwConnectorFeat::Answers>;
auto& analysedInReading = *new QORCntrReading::Analysed;

}  // namespace

QORCntrReading::QORCntrReading() {
  if (!runningReadings++) ++currentReading;
}
QORCntrReading::~QORCntrReading() {
  if (--runningReadings) return;
  answersOfReading.clear();
  analysedInReading.clear();
}
QORCntrReading::Analysed* QORCntrReading::GetAnalysed() { return runningReadings ? &analysedInReading : nullptr; }

QORDrwConnectorFeat::~QORDrwConnectorFeat() { answersOfReading.erase(this); }

QORDrwConnectorFeat::Answers* QORDrwConnectorFeat::GetAnswers() {
  if (!runningReadings) return nullptr;
  if (answersIn_ != currentReading) {
    answers_ = &answersOfReading[this];
    answersIn_ = currentReading;
  }
  return answers_;
}

void QORDrwConnectorFeat::DropResults() {
  answersOfReading.erase(this);
  answersIn_ = 0;
  DropCells();
}

void QORDrwConnectorFeat::DropCells() {
  if (located_ && located_->owner)
    for (const QORBaseUnknown_var& geometry : located_->cells) located_->owner->Remove(geometry);
  located_.reset();
  shown_.reset();
  access_ = nullptr;
  if (Answers* answers = GetAnswers()) *answers = {answers->stored, answers->reference, false, false, {}, {}, {}};
}

// The part has another body since, or is shown no more.
bool QORDrwConnectorFeat::IsStale() {
  if (!access_) return located_->cells.Size() && (!QORSpecObjectExt::IsUpToDate(nullptr) || IsProductGone());
  const QORBody_var body = access_->IsNull() ? nullptr : access_->GetBody();
  if (!body || body->GetTag() != located_->bodyTag || IsProductGone()) return true;
  if (!located_->sight) return false;
  const std::optional<QORMathDirection> sight = GetSight();
  return !sight || !sight->IsParallel(*located_->sight);
}

const QORDrwConnectorFeat::Located& QORDrwConnectorFeat::GetLocated() {
  const Answers* known = GetAnswers();
  if (!known || !known->isLocated) {
    if (!located_ || IsStale()) BuildBuffers();
    if (Answers* answers = GetAnswers()) answers->isLocated = true;
  }
  static const Located nothing;
  return located_ ? *located_ : nothing;
}

const QORListValQORBaseUnknown_var& QORDrwConnectorFeat::GetLocatedCells() { return GetLocated().cells; }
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
