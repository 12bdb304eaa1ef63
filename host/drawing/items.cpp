#include "host/drawing/items.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "host/drawing/curve_operations.h"
#include "host/drawing/records.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "host/runtime/exact_cast.h"

#define QOR_ITEM_CURVES "QORDrwItemCurve", "QORDrwItemLine", "QORDrwItemCircle", "QORDrwItemEllipse", "LooseItemCurve"

// -------------------------------------------------------------------------------------------------------------- Shapes

QORKeptGeometry::QORKeptGeometry(const QORGeometry_var& made)
    : held_(new QORGeometry_var(made), [](const QORGeometry_var* held) {
        if (const QORGeoFactory_var container = *held ? (*held)->GetFactory() : nullptr) container->Remove(*held);
        delete held;
      }) {}

void QORItemShape::Remap(const QORBaseUnknown_Associations& copies) {
  const QORGeometry_var old = geometry.Get();
  if (!old) return;
  // Whoever looks for the curves of an item looks in its own drawing. The clipboard has no geometry.
  const QORIDrwAccessContainer_var drawing = copies.GetTargetContainer();
  const QORGeoFactory_var container = drawing ? drawing->GetGeoFactory() : old->GetFactory();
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

namespace {

// The larger one of an ellipse. 0: the curve isn't round.
double GetRadius(const QORPCurve_var& curve) {
  if (const QORPCircle_var circle = curve) return circle->GetRadius();
  const QORPEllipse_var ellipse = curve;
  return ellipse ? ellipse->GetMajorRadius() : 0;
}

}  // namespace

bool QORItemShape::LiesAtAngle(const QORProjectedLine& line) const {
  const QORPCurve_var curve = geometry.Get();
  const double before = GetRadius(curve), now = GetRadius(line.curve);
  if (before == 0 || now == 0 || std::abs(now - before) < GetDrwTolerance(DrwLength)) return false;
  const auto getSweep = [](const QORPCurve_var& arc) {
    return arc->GetLimits().GetHigh().GetParam() - arc->GetLimits().GetLow().GetParam();
  };
  // From between the ends of an arc to its middle leads the same way as from its centre.
  const auto getWay = [](const QORPCurve_var& arc) {
    const QORMathPoint2D start = arc->EvalUV(arc->GetLimits().GetLow()), end = arc->EvalUV(arc->GetLimits().GetHigh());
    return QORGetMiddle(arc) - (start + 0.5 * (end - start));
  };
  const double between = std::abs(getWay(curve).GetAngleTo(getWay(line.curve)));
  return between < std::max(getSweep(curve), getSweep(line.curve)) / 2;
}

bool QORItemShape::LiesAt(const QORProjectedLine& line) const {
  const QORPCurve_var curve = geometry.Get();
  if (!curve || !line.curve) return false;
  const auto hasMiddleOf = [](const QORPCurve_var& other, const QORPCurve_var& one) {
    const QORCrvLimits limits = one->GetLimits();
    const QORMathPoint2D middle = QORGetMiddle(other);
    return (one->EvalUV(limits.GetLow()) - middle) * (one->EvalUV(limits.GetHigh()) - middle) < 0;
  };
  return hasMiddleOf(curve, line.curve) || hasMiddleOf(line.curve, curve);
}

QORItemShape QORItemShapes::Make(const QORProjectedLine& line) {
  QORItemShape shape;
  shape.point = line.point;
  shape.wholeEnds = line.wholeEnds;
  shape.piece = line.piece;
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

const QORMathPlane* QORGetPlaneOfLooseItem(const QORBaseUnknown* item) {
  const LooseItem* loose = AsLooseItem(item);
  return loose ? &loose->plane : nullptr;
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

QORPieceNumber QORGetPieceNumber(const QORBaseUnknown* item) {
  const QORItemShape* const shape = QORGetItemShape(item);
  return shape ? shape->piece : QORPieceNumber();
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
