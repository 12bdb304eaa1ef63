#include "host/drawing/items.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "host/drawing/curve_operations.h"
#include "host/drawing/profile_lines.h"
#include "host/drawing/records.h"
#include "host/drawing/support.h"
#include "host/drawing/view_data.h"
#include "host/features/link_services.h"
#include "host/modeler/landmark.h"
#include "host/modeler/places.h"
#include "host/part/lasting_name.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "host/runtime/exact_cast.h"
#include "interfaces/view_context.h"

#define QOR_ITEM_CURVES "QORDrwItemCurve", "QORDrwItemLine", "QORDrwItemCircle", "QORDrwItemEllipse", "LooseItemCurve"

// -------------------------------------------------------------------------------------------------------------- Shapes

QORKeptGeometry::QORKeptGeometry(const QORGeometry_var& made)
    : held_(new QORGeometry_var(made), [](const QORGeometry_var* held) {
        if (const QORGeoFactory_var container = *held ? (*held)->GetFactory() : nullptr) container->Remove(*held);
        delete held;
      }) {}

void QORItemShape::Remap(const QORBaseUnknown_Associations&) {
  const QORGeometry_var old = geometry.Get();
  const QORGeoFactory_var container = old ? old->GetFactory() : nullptr;
  if (!container) return;
  if (const QORPoint_var there = old)
    geometry = QORKeptGeometry(container->CreatePoint(there->GetPoint()));
  else
    geometry = QORKeptGeometry(QORCloneManager::Copy(old, container));
}

namespace {

// More than rounding errors. A short line turns a good deal where its end moves by less than can be drawn.
constexpr double tolerance = 1e-6;

// Where a view shows only some of a line, that looks the same when the line moves along itself.
bool HasSameEnds(const decltype(QORItemShape::wholeEnds)& before, const decltype(QORItemShape::wholeEnds)& now) {
  return before && now
             ? (*before)[0].DistanceTo((*now)[0]) < tolerance && (*before)[1].DistanceTo((*now)[1]) < tolerance
             : before.has_value() == now.has_value();
}

}  // namespace

bool QORItemShape::Shows(const QORProjectedLine& line, const QORMathPlane& plane) const {
  const QORGeometry_var shown = geometry.Get();
  if (const QORPCurve_var curve = shown)
    return line.curve && curve->GetSupport()->GetPlane() == plane && QORIsSameCurve(curve, line.curve, tolerance) &&
           HasSameEnds(wholeEnds, line.wholeEnds);
  // In a plane that has turned or moved, the same place in space is another one in the view.
  const QORPoint_var there = shown;
  return there && !line.curve && point.DistanceTo(line.point) < tolerance &&
         there->GetPoint().DistanceTo(plane.EvalPoint(line.point.x, line.point.y)) < tolerance;
}

bool QORItemShape::SharesEnd(const QORProjectedLine& line) const {
  const QORPCurve_var curve = geometry.Get();
  if (!curve || !line.curve) return false;
  const QORCrvLimits before = curve->GetLimits(), now = line.curve->GetLimits();
  const double tolerance = GetDrwTolerance(DrwLength);
  return curve->EvalUV(before.GetLow()).DistanceTo(line.curve->EvalUV(now.GetLow())) < tolerance ||
         curve->EvalUV(before.GetHigh()).DistanceTo(line.curve->EvalUV(now.GetHigh())) < tolerance;
}

QORItemShape QORItemShapes::Make(const QORProjectedLine& line) {
  QORItemShape shape;
  shape.point = line.point;
  shape.wholeEnds = line.wholeEnds;
  if (!factory_) return shape;
  if (!line.curve) {
    shape.geometry = QORKeptGeometry(factory_->CreatePoint(plane_.EvalPoint(line.point.x, line.point.y)));
    return shape;
  }
  const QORPCurve_var curve = QORCloneManager::Copy(line.curve, factory_);
  if (!curve) return shape;
  if (!support_.Get()) support_ = QORKeptGeometry(factory_->CreatePlane(plane_));
  curve->SetSupport(support_.Get());
  shape.geometry = QORKeptGeometry(curve);
  shape.support = support_;
  return shape;
}

namespace {

// Its types tell its shape, as those of items do.
struct LooseType {
  const char *item, *loose, *base;
};
constexpr LooseType LooseTypes[] = {{"QORDrwItemCurve", "LooseItemCurve", "QORBaseUnknown"},
                                    {"QORDrwItemLine", "LooseItemLine", "LooseItemCurve"},
                                    {"QORDrwItemCircle", "LooseItemCircle", "LooseItemCurve"},
                                    {"QORDrwItemEllipse", "LooseItemEllipse", "LooseItemCurve"},
                                    {"QORDrwItemPoint", "LooseItemPoint", "QORBaseUnknown"}};
[[maybe_unused]] const bool typesDeclared = [] {
  for (const LooseType& type : LooseTypes) QORMetaClass::DeclareLateType(type.loose, type.base);
  return true;
}();

class LooseItem final : public QORImplements<> {
 public:
  static const char* ClassName() { return "LooseItem"; }
  LooseItem(const QORProjectedLine& line, const QORMathPlane& plane, const QORIBRepAccess_var& access)
      : plane(plane), access(access) {
    for (const LooseType& type : LooseTypes)
      if (std::string_view(type.item) == QORGetItemType(line)) type_ = QORMetaClass::LateType(type.loose);
    shape.point = line.point;
    if (line.curve) shape.geometry = QORKeptGeometry(line.curve);
  }
  QORMetaClass* GetMetaObject() const override { return type_; }

  QORItemShape shape;
  const QORMathPlane plane;
  const QORIBRepAccess_var access;

 private:
  QORMetaClass* type_ = nullptr;
};

const LooseItem* AsLooseItem(const QORBaseUnknown* item) {
  return item ? QORExactCast<LooseItem>(item->GetImpl()) : nullptr;
}

}  // namespace

QORBaseUnknown_var QORMakeLooseItem(const QORProjectedLine& line, const QORMathPlane& plane,
                                    const QORIBRepAccess_var& access) {
  return QORBaseUnknown_var::Adopt(new LooseItem(line, plane, access));
}

QORIBRepAccess_var QORGetAccessOf(const QORBaseUnknown_var& item) {
  if (const LooseItem* loose = AsLooseItem(item)) return loose->access;
  return QORFields(item).GetObject("Cell");
}

const QORItemShape* QORGetItemShape(const QORBaseUnknown* item) {
  if (const QORItemShape* shape = QORFields(item).Record().GetData<QORItemShape>()) return shape;
  const LooseItem* loose = AsLooseItem(item);
  return loose ? &loose->shape : nullptr;
}

std::optional<std::array<QORMathPoint2D, 2>> QORFindWholeEnds(const QORBaseUnknown* item) {
  const QORItemShape* const shape = QORGetItemShape(item);
  return shape ? shape->wholeEnds : std::nullopt;
}

void QORSetItemShape(const QORBaseUnknown_var& item, QORItemShape shape) {
  QORFeature* record = QORFeature::Of(item);
  record->ChangeData<QORItemShape>() = std::move(shape);
  record->Changed();
}

const char* QORGetItemType(const QORProjectedLine& line) {
  return !line.curve                            ? "QORDrwItemPoint"
         : line.curve->IsAKindOf("QORPLine")    ? "QORDrwItemLine"
         : line.curve->IsAKindOf("QORPCircle")  ? "QORDrwItemCircle"
         : line.curve->IsAKindOf("QORPEllipse") ? "QORDrwItemEllipse"
                                                : "QORDrwItemCurve";
}

namespace {

QORGeometry_var GeometryOf(const QORBaseUnknown* item) {
  const QORItemShape* shape = QORGetItemShape(item);
  return shape ? shape->geometry.Get() : nullptr;
}

}  // namespace

// --------------------------------------------------------------------------------------------------------------- Items

class QORDrawItem : public QORImplements<QORIDrawItem, QORIDftGenRequest, QORI2DEquivalentGeometry> {
  QOR_CLASS(QORDrawItem, QORBaseUnknown, QORDataExtension, "QORDrwItem")
 public:
  QORGeometry_var GetGeometry() override { return GeometryOf(this); }

  void GetFaces(QORListPtrQORFace& faces, int, int) override {
    const auto add = [&faces](const QORFace_var& face) {
      if (face && !faces.Locate(face)) faces.Append(face);
    };
    for (const QORBaseUnknown_var& cell : QORGetItemCells(this).cells) {
      QORListValQORBaseUnknown_var beside;
      if (const QOREdge_var edge = cell)
        edge->ListBoundedCells(nullptr, beside);
      else
        beside.Append(cell);
      for (const QORFace_var face : beside) add(face);
    }
  }
  QORListPtrQOREdge* GetEdges(int, int) override {
    std::unique_ptr<QORListPtrQOREdge> edges;
    for (const QOREdge_var edge : QORGetItemCells(this).cells) {
      if (!edge) continue;
      if (!edges) edges = std::make_unique<QORListPtrQOREdge>();
      edges->Append(edge);
    }
    return edges.release();
  }
  QORVertex_var GetVertex(int, int) override {
    const QORIBRepAccess_var access = Access();
    return access ? QORVertex_var(access->GetCell()) : nullptr;
  }
  QORBody_var GetBody(int, int, int) override {
    const QORIBRepAccess_var access = Access();
    return access ? access->GetBody() : nullptr;
  }

  QORIProduct_var GetProduct() override { return Fields().GetObject("Product"); }
  void GetPath(QORRawCollint& tags) override {
    std::vector<int> path;
    for (QORIProduct_var each = GetProduct(); each; each = each->GetFather())
      path.push_back(QORFields(each).Record().GetNumber());
    for (auto each = path.rbegin(); each != path.rend(); ++each) tags.Append(*each);
  }
  QORIBasicTool_var GetTool() override {
    const QORBody_var body = GetBody(1, 1, 0);
    return body ? body->GetOwner() : nullptr;
  }
  QORISpecObject_var GetFeature() override {
    if (const QORBaseUnknown_var described = Fields().GetObject("Feature")) return described;
    QORListValQORBaseUnknown_var makers;
    if (const QORIBRepAccess_var access = Access()) access->ListFeatures(makers);
    const QORIBasicTool_var tool = GetTool();
    const std::vector<QORBaseUnknown_var> all = QORFields(tool).GetObjects("Features");
    for (auto each = all.rbegin(); each != all.rend(); ++each)
      if (makers.Locate(*each)) return *each;
    return nullptr;
  }

  HRESULT GetDescribedFeature(QORISpecObject_var* feature, QORBaseUnknown_var* object, QORUnicodeString* name,
                              QORMathTransformation** transformation) override {
    const QORISpecObject_var described = Fields().GetObject("Feature");
    if (!described) return E_FAIL;
    if (feature) *feature = described;
    if (object) *object = described;
    if (name) *name = Fields().GetText("CurveName");
    if (transformation) *transformation = new QORMathTransformation;  // curves have the coordinates of their part
    return S_OK;
  }
  QORIDrwTmpGeomOnFeat_var GetTmpGeomOnFeat() override { return Fields().GetObject("Feature"); }
  HRESULT GetGeneratingElement(QORISpecObject_var& element, int& flag) override {
    const QORISpecObject_var found = Fields().GetObject("GeneratingElement");
    if (!found) return E_FAIL;
    element = found;
    flag = 1;
    return S_OK;
  }
  char GetShowMode() override { return Fields().GetInt("ShowMode") ? 's' : 'v'; }
  int GetModificationCount() override { return Fields().Record().GetModificationCount(); }

  int GetCount() override { return GetProduct() ? 1 : 0; }
  QORBaseUnknown_var GetElement(int index0) override { return index0 == 0 ? GetProduct() : QORIProduct_var(); }

  HRESULT BuildGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry, unsigned char& created) override {
    const QORItemShape* shape = QORGetItemShape(this);
    const QORGeometry_var own = shape ? shape->geometry.Get() : nullptr;
    if (!factory) return E_INVALIDARG;
    if (!own) return E_FAIL;
    created = 0;
    if (own->GetFactory() == factory) {
      geometry = own;
      return S_OK;
    }
    created = !built_ || built_->GetFactory() != factory || builtFrom_ != own->GetTag();
    if (created) {
      if (QORPoint_var(own)) {
        built_ = factory->CreatePoint({shape->point.x, shape->point.y, 0});
      } else {
        const QORPCurve_var copy = QORCloneManager::Copy(own, factory);
        if (copy) copy->SetSupport(factory->GetSupportPlane());
        built_ = copy;
      }
      builtFrom_ = own->GetTag();
    }
    geometry = built_;
    return built_ ? S_OK : E_FAIL;
  }

 private:
  QORFields Fields() const { return QORFields(this); }
  QORIBRepAccess_var Access() const { return QORGetItemCells(this).access; }

  QORGeometry_var built_;  // in another container
  int builtFrom_ = 0;
};
QOR_TIE(QORDrawItem, QORIDrawItem, QORIDftGenRequest, QORI2DEquivalentGeometry)

class QORDrawItemCurve : public QORCurveOperations {
  QOR_CLASS(QORDrawItemCurve, QORBaseUnknown, QORCodeExtension, QOR_ITEM_CURVES)
 protected:
  QORPCurve_var GetShape() override { return GeometryOf(this); }
};
QOR_TIE(QORDrawItemCurve, IDMCurve2D)

class QORDrawItemPoint : public QORImplements<IDMPoint2D> {
  QOR_CLASS(QORDrawItemPoint, QORBaseUnknown, QORCodeExtension, "QORDrwItemPoint", "LooseItemPoint")
 public:
  HRESULT GetPointData(double* xy) override {
    if (!xy) return E_INVALIDARG;
    const QORItemShape* shape = QORGetItemShape(this);
    if (!shape) return E_FAIL;
    shape->point.GetCoord(xy);
    return S_OK;
  }
};
QOR_TIE(QORDrawItemPoint, IDMPoint2D)

class QORDrawItemLine : public QORImplements<IDMLine2D> {
  QOR_CLASS(QORDrawItemLine, QORBaseUnknown, QORCodeExtension, "QORDrwItemLine", "LooseItemLine")
 public:
  HRESULT GetLineData(double* origin, double* unitDirection) override {
    QORMathPoint2D point;
    QORMathVector2D direction;
    if (!origin || !unitDirection) return E_INVALIDARG;
    if (FAILED(GetLineSupport(GeometryOf(this), point, direction))) return E_FAIL;
    point.GetCoord(origin);
    direction.GetCoord(unitDirection);
    return S_OK;
  }
};
QOR_TIE(QORDrawItemLine, IDMLine2D)

class QORDrawItemCircle : public QORImplements<IDMCircle2D> {
  QOR_CLASS(QORDrawItemCircle, QORBaseUnknown, QORCodeExtension, "QORDrwItemCircle", "LooseItemCircle")
 public:
  HRESULT GetCircleData(double* centre, double* radius) override {
    QORMathPoint2D point;
    if (!centre || !radius) return E_INVALIDARG;
    if (FAILED(GetCircleSupport(GeometryOf(this), point, *radius))) return E_FAIL;
    point.GetCoord(centre);
    return S_OK;
  }
};
QOR_TIE(QORDrawItemCircle, IDMCircle2D)

class QORDrawItemEllipse : public QORImplements<IDMEllipse2D> {
  QOR_CLASS(QORDrawItemEllipse, QORBaseUnknown, QORCodeExtension, "QORDrwItemEllipse", "LooseItemEllipse")
};
QOR_TIE(QORDrawItemEllipse, IDMEllipse2D)

namespace {

// Which its lines show. It may have turned since they were drawn.
QORMathPlane FindDrawnPlane(const QORIView_var& view) {
  const QORIDrwResult_var shown = view;
  const QORBaseUnknown_var lines = shown ? shown->GetHlrView() : QORIHlrView_var();
  const std::vector<double> drawn = lines ? QORFields(lines).GetReals("Plane") : std::vector<double>();
  QORMathPlane::Coordinates coordinates;
  if (drawn.size() != coordinates.size()) return QORPlaneOfView(view);
  std::ranges::copy(drawn, coordinates.begin());
  return QORMathPlane(coordinates);
}

// None: no section has cut what the item shows.
std::optional<QORSectionCut> FindCut(const QORIDrawItem_var& item) {
  QORISpecObject_var line;
  int unused;
  if (!item || FAILED(item->GetGeneratingElement(line, unused))) return {};
  const std::vector<QORSectionCut> cuts = QORListCutsBeside(line);
  const auto found = std::ranges::find(cuts, QORBaseUnknown_var(line), &QORSectionCut::line);
  return found == cuts.end() ? std::nullopt : std::optional(*found);
}

// In which the part is seen there. A section cuts along a plane for each line of its profile, and turns them all into
// that of the view.
QORMathPlane FindSeenPlane(const QORIDrawItem_var& item, const QORIView_var& view) {
  const QORMathPlane plane = FindDrawnPlane(view);
  const std::optional<QORSectionCut> cut = FindCut(item);
  return !cut || cut->unfolding.IsIdentity() ? plane : cut->unfolding.Inverse() * plane;
}

// Of the component that it belongs to. A closed assembly tells it, too.
QORMathTransformation FindPositionOf(const QORIDrawItem_var& item) {
  if (const QORIProduct_var product = item->GetProduct()) return QORPositionOf(product);
  const QORISpecAttrAccess_var access = item;
  QORIDocId_var id;
  QORUnicodeString identifier;
  if (FAILED(QORSpecLinkServices::GetPointedDocId(access, access->GetAttrKey("Product"), id)) ||
      FAILED(id->GetIdentifier(identifier)))
    return {};
  QORDocument* const assembly = QORDocument::Find(identifier);
  if (!assembly) return {};
  const QORDocument::Reading reading(*assembly);
  return QORPositionOf(item->GetProduct());
}

}  // namespace

std::optional<QORMathPlane> QORFindPlaneInPart(const QORBaseUnknown_var& item) {
  if (const LooseItem* loose = AsLooseItem(item)) return loose->plane;
  const QORIDrawItem_var shown = item;
  const QORIDrwEltInView_var element = item;
  if (!shown || !element) return {};
  return FindPositionOf(shown).Inverse() * FindSeenPlane(shown, element->GetParentView());
}

namespace {

QORMathVector CarryBy(const std::optional<QORMathPlane>& plane, const QORMathVector2D& seen) {
  return plane ? plane->EvalPoint(seen.x, seen.y) - plane->GetOrigin() : QORMathVector();
}

}  // namespace

QORMathVector QORCarryToPart(const QORBaseUnknown_var& item, const QORMathVector2D& seen) {
  return CarryBy(QORFindPlaneInPart(item), seen);
}

namespace {

QORCell_var GetCellOf(const QORBaseUnknown_var& item) {
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  return access ? access->GetCell() : QORCell_var();
}

// Where the first line passes the second one. Parallel ones: no further than they are.
QORMathPoint FindPassing(const QORMathLine& line, const QORMathLine& other) {
  const QORMathVector a = line.GetDirection(), b = other.GetDirection(), between = other.GetOrigin() - line.GetOrigin();
  const double across = Cross(a, b).SquareNorm();
  if (across < GetDrwTolerance(DrwAngular)) return line.Project(other.GetOrigin());
  return line.EvalPoint((between * a - (between * b) * (a * b)) / across);
}

// Of the view that shows the item. Null for other elements: dimensions, texts and drawn lines stand in the view as it
// is, and neither breaks nor the border of a detail move or hide them.
QORIDftGenData_var FindGeneration(const QORBaseUnknown_var& item) {
  const bool showsPart = QORIDrawItem_var(item) || QORIDrwConnector_var(item);
  const QORIView_var view = showsPart ? QORViewOf(item) : QORIView_var();
  return view ? view->GetGenerationData() : QORIDftGenData_var();
}

// Null: the view of the item is whole, or this is another element.
QORIAnnViewSpec_var FindBrokenView(const QORBaseUnknown_var& item) {
  const QORIDftGenData_var generation = FindGeneration(item);
  return generation && generation->GetBreak() ? QORIAnnViewSpec_var(QORViewOf(item)) : QORIAnnViewSpec_var();
}

// Against the shift that the breaks of its view have given the item.
QORMathVector2D FindWayBack(const QORBaseUnknown_var& item, const QORIAnnViewSpec_var& view) {
  QORMathPoint2D place, unbroken;
  double low = 0, high = 0;
  if (const IDMCurve2D_var curve = item; curve && SUCCEEDED(curve->GetParamExtents(&low, &high))) {
    double middle = (low + high) / 2;
    curve->GetPointAtParam(1, &middle, &place.x);
  } else if (const IDMPoint2D_var point = item; !point || FAILED(point->GetPointData(&place.x))) {
    return {};
  }
  return SUCCEEDED(view->BrokenToUnbroken(place, unbroken)) ? unbroken - place : QORMathVector2D();
}

// Where the line of sight meets the plane along which a section has cut the part. Beside other items: where it starts.
QORMathPoint FindInCut(const QORIDrawItem_var& item, const QORMathLine& sight) {
  const std::optional<QORSectionCut> cut = FindCut(item);
  if (!cut) return sight.GetOrigin();
  const QORMathTransformation toPart = FindPositionOf(item).Inverse();
  const QORMathDirection normal = Cross(toPart * (cut->to - cut->from), QORCarryToPart(item, {0, 1}));
  const double steepness = sight.GetDirection() * normal;
  if (std::abs(steepness) < GetDrwTolerance(DrwAngular)) return sight.GetOrigin();
  return sight.EvalPoint((toPart * cut->from - sight.GetOrigin()) * normal / steepness);
}

// A point on the line of sight, beside what the item shows there.
QORMathPoint FindBeside(const QORBaseUnknown_var& item, const QORMathLine& sight) {
  const QORCell_var cell = GetCellOf(item);
  if (const QORVertex_var vertex = cell) return sight.Project(vertex->GetPoint()->GetPoint());
  if (const std::optional<QORMathAxis> axis = QORFindAxisOf(item))
    return FindPassing(sight, {axis->GetOrigin(), QORMathVector(axis->GetThirdDirection())});
  const QOREdge_var edge = cell;
  const QORCurve_var curve = edge ? edge->GetTrimmedCurve() : QORCurve_var();
  if (!curve) return FindInCut(item, sight);
  const QORCrvLimits limits = curve->GetLimits();
  const QORMathPoint middle = curve->EvalPoint((limits.GetLow().GetParam() + limits.GetHigh().GetParam()) / 2);
  if (const QORLine_var line = curve) return FindPassing(sight, {middle, QORMathVector(line->GetDirection())});
  const QORConic_var rim = curve;
  if (!rim) return sight.Project(middle);
  const QORMathVector normal = rim->GetPlane().GetNormal();
  const double steepness = normal * sight.GetDirection();
  if (std::abs(steepness) < GetDrwTolerance(DrwAngular)) return sight.Project(rim->GetCenter());
  return sight.EvalPoint((rim->GetCenter() - sight.GetOrigin()) * normal / steepness);
}

}  // namespace

QORMathPoint2D QORGoAlongWith(const QORBaseUnknown_var& item, const QORMathPoint2D& shown) {
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  QORMathPoint2D unbroken;
  // In the gap that a break has left, nothing of the part is shown.
  if (!view || view->BrokenToUnbroken(shown, unbroken) != S_OK) return shown;
  return unbroken - FindWayBack(item, view);
}

QORMathPoint2D QORShowBeside(const QORBaseUnknown_var& item, const QORMathPoint2D& place) {
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  QORMathPoint2D unbroken, shown;
  if (!view || view->BrokenToUnbroken(place, unbroken) != S_OK) return place;
  return SUCCEEDED(view->UnbrokenToBroken(place + FindWayBack(item, view), shown)) ? shown : place;
}

QORMathPoint QORPlaceInPart(const QORBaseUnknown_var& item, const QORMathPoint2D& seen) {
  const std::optional<QORMathPlane> plane = QORFindPlaneInPart(item);
  if (!plane) return {seen.x, seen.y, 0};
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  const QORMathPoint2D unbroken = view ? seen + FindWayBack(item, view) : seen;
  return FindBeside(item, {plane->EvalPoint(unbroken.x, unbroken.y), QORMathVector(plane->GetNormal())});
}

namespace {

// A section that is led at an angle turns what it cuts there into the plane of the view. Its places lie in the cut:
// those before and behind it are the same to the reader.
QORMathPoint FindInTurnedCut(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  const std::optional<QORSectionCut> cut = FindCut(item);
  if (!cut || cut->unfolding.IsIdentity()) return inPart;
  const QORMathVector sight =
      FindPositionOf(item).Inverse() * QORMathVector(FindDrawnPlane(QORViewOf(item)).GetNormal());
  return FindInCut(item, {inPart, sight});
}

QORMathPoint2D PutInUnbrokenView(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  QORMathPoint2D unbroken;
  const QORMathPlane plane = QORFindPlaneInPart(item).value_or(QORMathPlane());
  plane.Project(FindInTurnedCut(item, inPart), unbroken.x, unbroken.y);
  return unbroken;
}

// As UnbrokenToBroken answers; of a view that is whole S_OK.
HRESULT PutInView(const QORBaseUnknown_var& item, const QORMathPoint& inPart, QORMathPoint2D& seen) {
  const QORMathPoint2D unbroken = PutInUnbrokenView(item, inPart);
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  const HRESULT result = view ? view->UnbrokenToBroken(unbroken, seen) : E_FAIL;
  if (SUCCEEDED(result)) return result;
  seen = unbroken;
  return S_OK;
}

}  // namespace

QORMathPoint2D QORPlaceInView(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  QORMathPoint2D seen;
  PutInView(item, inPart, seen);
  return seen;
}

namespace {

// As the last update has drawn it, a circle or a box. Empty: the item is in no detail.
std::vector<double> FindBorderOfDetail(const QORBaseUnknown_var& item) {
  const QORIDftGenData_var generation = FindGeneration(item);
  const QORIDetail_var detail = generation ? generation->GetDetail() : QORIDetail_var();
  return detail ? QORFields(detail).GetReals("Border") : std::vector<double>();
}

// What stands beside a line is left out with the place of the line there. The place is that of the unbroken view.
bool IsOutsideDetail(const QORBaseUnknown_var& item, const QORMathPoint2D& place) {
  const std::vector<double> border = FindBorderOfDetail(item);
  if (border.empty()) return false;
  const QORSupport line(item);
  const QORIAnnViewSpec_var broken = FindBrokenView(item);
  const QORMathVector2D wayBack = broken ? FindWayBack(item, broken) : QORMathVector2D();
  const QORMathPoint2D at = line ? line.GetPoint(line.GetParam(place - wayBack)) + wayBack : place;
  const double near = GetDrwTolerance(DrwLength);
  if (border.size() == 3) return at.DistanceTo({border[0], border[1]}) > border[2] + near;
  return at.x < border[0] - near || at.y < border[1] - near || at.x > border[2] + near || at.y > border[3] + near;
}

}  // namespace

bool QORIsInRestrictedView(const QORBaseUnknown_var& item) {
  return FindBrokenView(item) || !FindBorderOfDetail(item).empty();
}

bool QORIsLeftOut(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  QORMathPoint2D seen;
  return PutInView(item, inPart, seen) == S_FALSE || IsOutsideDetail(item, PutInUnbrokenView(item, inPart));
}

QORViewInPart QORFindViewInPart(const QORBaseUnknown_var& item) {
  const std::optional<QORMathPlane> plane = QORFindPlaneInPart(item);
  return {CarryBy(plane, {1, 0}), CarryBy(plane, {0, 1})};
}

std::optional<QORMathAxis> QORFindAxisOf(const QORBaseUnknown_var& item) {
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  const QORFace_var face = access ? access->GetCell() : QORCell_var();
  return QORFindAxis(face ? face->GetSurface() : QORSurface_var());
}

namespace {

// None, too, for a face that is seen end-on, as a circle.
std::optional<QORMathAxis> FindAxisFromSide(const QORBaseUnknown_var& item) {
  const std::optional<QORMathAxis> axis = QORFindAxisOf(item);
  if (!axis) return {};
  const QORMathVector sight = QORFindViewInPart(item).GetNormal();
  const bool isEndOn = Cross(axis->GetThirdDirection(), sight).Norm() < GetDrwTolerance(DrwAngular);
  return isEndOn ? std::nullopt : axis;
}

}  // namespace

std::optional<QORViewInPart> QORFindViewOfCurve(const QORBaseUnknown_var& item) {
  const QORViewInPart view = QORFindViewInPart(item);
  if (view == QORViewInPart()) return {};
  const std::optional<QORMathAxis> axis = FindAxisFromSide(item);
  if (!axis) return view;
  const QORMathDirection2D along = view.See(axis->GetThirdDirection());
  const QORMathVector2D left = Turned(along),
                        away = QORSupport(item).GetMiddle() - QORPlaceInView(item, axis->GetOrigin());
  // That of a lens or dome runs over the axis, and has nothing to choose.
  const QORMathVector2D out = away * left < -GetDrwTolerance(DrwLength) ? -left : left;
  return QORViewInPart{{along.x, out.x, 0}, {along.y, out.y, 0}};
}

bool QORIsOutlineOfBend(const QORBaseUnknown_var& item) {
  const QORFace_var face = GetCellOf(item);
  if (!face || !QORTorus_var(face->GetSurface())) return false;
  const QORSurLimits limits = face->GetLimits();
  return limits.GetHigh().GetU() - limits.GetLow().GetU() < QOR2PI - GetDrwTolerance(DrwAngular);
}

namespace {

// Lowest and highest coordinates, as QORFindExtent tells them.
void Widen(std::vector<double>& extent, const std::vector<double>& other) {
  if (extent.empty()) extent = other;
  for (std::size_t i = 0; i < other.size(); ++i)
    extent[i] = i < 3 ? std::min(extent[i], other[i]) : std::max(extent[i], other[i]);
}

// Of a face with hundreds of holes, each note at its cut wants to know it.
struct KnownExtent {
  bool isKnown = false;
  std::optional<std::vector<double>> ofEnds;  // none: an edge has no ends
};

std::optional<std::vector<double>> FindExtentOfEnds(const QORCell_var& cell) {
  QORListValQORBaseUnknown_var edges;
  if (const QORFace_var face = cell)
    edges = face->ListEdges();
  else
    edges.Append(cell);
  std::vector<double> extent;
  for (const QOREdge_var edge : edges) {
    QORVertex_var ends[2];
    if (edge) edge->GetVertices(ends[0], ends[1]);
    if (!ends[0] || !ends[1]) return {};
    for (const QORVertex_var& end : ends) {
      const QORMathPoint at = end->GetPoint()->GetPoint();
      Widen(extent, {at.x, at.y, at.z, at.x, at.y, at.z});
    }
  }
  return extent;
}

}  // namespace

std::vector<double> QORFindExtent(const QORBaseUnknown_var& item) {
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  std::vector<double> extent;
  for (const QORCell_var cell : access ? access->ListCells() : QORListValQORBaseUnknown_var()) {
    KnownExtent& known = cell->GetFindings<KnownExtent>();
    if (!std::exchange(known.isKnown, true)) known.ofEnds = FindExtentOfEnds(cell);
    if (!known.ofEnds) return {};
    Widen(extent, *known.ofEnds);
  }
  return extent;
}

double QORFindForeshortening(const QORBaseUnknown_var& item) {
  const QORMathVector sight = QORFindViewInPart(item).GetNormal();
  const QORCell_var cell = GetCellOf(item);
  const QOREdge_var edge = cell;
  double towardsReader = 0;
  if (const QORLine_var line = edge ? edge->GetCurve() : QORCurve_var()) towardsReader = line->GetDirection() * sight;
  if (const std::optional<QORMathAxis> axis = QORFindAxisOf(item)) {
    const QORCone_var cone = QORFace_var(cell)->GetSurface();
    towardsReader = axis->GetThirdDirection() * sight / (cone ? std::cos(cone->GetAngle()) : 1);
  }
  return std::sqrt(std::max(1 - towardsReader * towardsReader, 0.0));
}

QOREllipse_var QORFindRim(const QORBaseUnknown_var& item) {
  const QOREdge_var edge = GetCellOf(item);
  return edge ? edge->GetCurve() : QORCurve_var();
}

namespace {

QORMathPoint FindMiddle(const QORMathPoint& low, const QORMathPoint& high) { return low + (high - low) / 2; }

}  // namespace

std::optional<QORMathTransformation> QORFindFrame(const QORBaseUnknown_var& item, QORDocument* revision) {
  const QORCell_var cell = GetCellOf(item);
  const auto findAxes = [&](const QORFace_var& face) {
    return revision ? QORSeeFrom(*revision, QORGetAccessOf(item), face).axesOfPart : face->GetAxesOfPart();
  };
  if (const QORFace_var face = cell) {
    const QORMathBox box = face->GetBox();
    return QORMathTransformation(findAxes(face), FindMiddle(box.GetLowLimit(), box.GetHigh()) - QORMathPoint());
  }
  if (const QORVertex_var corner = cell) {
    constexpr int facesOnly = 2;
    QORListValQORBaseUnknown_var faces;
    if (const QORBody_var body = QORGetAccessOf(item)->GetBody()) body->ListCells(facesOnly, faces);
    if (!faces.Size()) return {};
    return QORMathTransformation(findAxes(faces[1]), corner->GetPoint()->GetPoint() - QORMathPoint());
  }
  const QOREdge_var edge = cell;
  QORListValQORBaseUnknown_var beside;
  if (edge) edge->ListBoundedCells(nullptr, beside);
  const std::vector<double> ends = QORFindExtent(item);
  if (!beside.Size() || ends.empty()) return {};
  const QOREllipse_var rim = edge->GetCurve();
  const QORMathPoint middle = rim ? rim->GetCenter() : FindMiddle(QORMathPoint(&ends[0]), QORMathPoint(&ends[3]));
  return QORMathTransformation(findAxes(beside[1]), middle - QORMathPoint());
}

namespace {

// Of an edge, that of the younger feature. With a revision of the part, both are as that would have them.
QORFace_var FindYoungestFace(const QORBaseUnknown_var& item, QORDocument* revision) {
  const QORCell_var cell = GetCellOf(item);
  QORListValQORBaseUnknown_var faces;
  if (const QOREdge_var edge = cell)
    edge->ListBoundedCells(nullptr, faces);
  else
    faces.Append(cell);
  if (revision)
    for (QORBaseUnknown_var& each : faces)
      if (const QORFace_var face = each) each = QORSeeFrom(*revision, QORGetAccessOf(item), face).face;
  const auto getAge = [](const QORFace_var& face) {
    return face ? QORCellName(face->GetLabel()).GetLatestFeature() : -1;
  };
  return faces.Size() ? QORFace_var(*std::ranges::max_element(faces, {}, getAge)) : QORFace_var();
}

}  // namespace

std::optional<QORMathTransformation> QORFindFrameOfFeature(const QORBaseUnknown_var& item, QORDocument* revision) {
  const QORFace_var face = FindYoungestFace(item, revision);
  const std::optional<QORMathAxis> axis = QORFindAxisOf(item);
  const std::optional<QORMathTransformation> ofPart = face ? QORFindFrame(item) : std::nullopt;
  if (!ofPart) return {};
  if (!axis) return QORMathTransformation(face->GetAxes(), ofPart->GetVector());
  const QORMath3x3Matrix own(axis->GetFirstDirection(), axis->GetSecondDirection(), axis->GetThirdDirection());
  return QORMathTransformation(face->IsRound() ? own : face->GetAxes(), axis->GetOrigin() - QORMathPoint());
}

namespace {

QORMathVector GetWayAlong(const QORMathTransformation& frame) { return frame.GetMatrix().GetColumn(2); }

// To which side of the direction the curve bulges there: 1 to the left, -1 to the right. 0: it is straight.
int FindBulge(const IDMCurve2D_var& curve, QORMathPoint2D place, const QORMathVector2D& direction) {
  QORMathVector2D inwards;
  double parameter = 0, curvature = 0;
  if (FAILED(curve->GetParamAtPoint(1, &place.x, nullptr, nullptr, &parameter, nullptr)) ||
      FAILED(curve->GetCurvature(1, &parameter, &inwards.x, &curvature)))
    return 0;
  const double toLeft = Cross(direction, inwards);
  return toLeft == 0 ? 0 : toLeft < 0 ? 1 : -1;
}

}  // namespace

bool QORRunsOtherWay(const QORBaseUnknown_var& item, const QORMathTransformation& before) {
  const std::optional<QORMathTransformation> now = QORFindFrameOfFeature(item);
  return now && FindYoungestFace(item, nullptr)->IsRound() && GetWayAlong(*now) * GetWayAlong(before) < 0;
}

std::optional<QORMathTransformation> QORFindMotionOfFeature(const QORBaseUnknown_var& item,
                                                            const QORMathTransformation& before,
                                                            const QORMath3x3Matrix& turnOfPart, QORDocument* revision) {
  const std::optional<QORMathTransformation> now = QORFindFrameOfFeature(item, revision);
  if (!now) return {};
  const QORMathVector way = now->GetVector() - before.GetVector();
  QORMath3x3Matrix turn = now->GetMatrix() * before.GetMatrix().Inverse();
  if (FindYoungestFace(item, revision)->IsRound()) {
    constexpr double little = 0.1;  // of its turn, which that of its part doesn't explain
    const QORMathVector own = GetWayAlong(before), to = GetWayAlong(*now);
    const bool isTurnedWithPart = (turnOfPart * own - to).Norm() < little * (own - to).Norm();
    const QORMath3x3Matrix first = isTurnedWithPart ? turnOfPart : QORMath3x3Matrix();
    const auto follow = [&](const QORMathVector& each) { return QORTurnWithAxis(first * own, to, first * each); };
    turn = {follow({1, 0, 0}), follow({0, 1, 0}), follow({0, 0, 1})};
  } else if (way.Norm() < GetDrwTolerance(DrwLength)) {
    return {};
  }
  constexpr int directions = 3;
  if (directions - turn.GetTrace() < GetDrwTolerance(DrwAngular) * GetDrwTolerance(DrwAngular)) return {};
  return QORMathTransformation(turn, now->GetVector() - turn * before.GetVector());
}

int QORFindOutside(const QORBaseUnknown_var& item, const QORMathPoint2D& place, const QORMathVector2D& direction) {
  if (item && item->IsAKindOf("2DLine")) return QORFields(item).GetInt("IsMirrored") ? -1 : 1;
  const bool isCurved = IDMCurve2D_var(item) && !IDMLine2D_var(item);
  if (isCurved && !QORIDrawItem_var(item)) return FindBulge(item, place, direction);
  const QORListValQORBaseUnknown_var cells =
      QORIDrawItem_var(item) ? QORGetItemCells(item).cells : QORListValQORBaseUnknown_var();
  if (!cells.Size()) return 0;
  const QORBaseUnknown_var own = cells[1];  // others may lie behind it
  QORListValQORBaseUnknown_var faces;
  if (const QOREdge_var edge = own)
    edge->ListBoundedCells(nullptr, faces);
  else
    faces.Append(own);  // that a section cuts

  const QORMathVector left = QORCarryToPart(item, Turned(direction));
  double toLeft = 0, toRight = 0;
  for (const QORFace_var face : faces) {
    QORCellPlace there;
    if (!face || !(isCurved || QORPlane_var(face->GetSurface())) ||
        !QORCellPlace::FindNear(QORPlaceInPart(item, place), face, there))
      continue;
    const double outwards = there.direction * left;
    toLeft = std::max(toLeft, outwards);
    toRight = std::max(toRight, -outwards);
  }
  // Of two faces that are both seen, one that is seen rather from its side tells where the part ends.
  const double near = GetDrwTolerance(DrwAngular);
  constexpr double steep = 0.7;
  if (std::abs(toLeft - toRight) < near) return 0;
  if (std::min(toLeft, toRight) > near && std::max(toLeft, toRight) < steep) return 0;
  return toLeft > toRight ? 1 : -1;
}

QORMathVector QORFindSense(const QORBaseUnknown_var& item) {
  const IDMLine2D_var line = item;
  QORMathPoint2D start, end;
  if (!line || FAILED(IDMCurve2D_var(item)->GetEndPoints(&start.x, &end.x))) return {};
  const QORMathVector seen = QORCarryToPart(item, end - start);
  if (seen == QORMathVector()) return {};

  // An outline looks the same from all around its face.
  if (const std::optional<QORMathAxis> axis = FindAxisFromSide(item)) {
    const QORMathVector along = axis->GetThirdDirection();
    if (std::abs(along * seen) > GetDrwTolerance(DrwLength)) return along * seen < 0 ? -along : along;
  }

  // An edge may run towards the reader.
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  const QOREdge_var edge = access ? access->GetCell() : QORCell_var();
  const QORLine_var inSpace = edge ? edge->GetCurve() : QORCurve_var();
  if (!inSpace) return QORMathDirection(seen);
  const QORMathVector along = inSpace->GetDirection();
  return along * seen < 0 ? -along : along;
}
