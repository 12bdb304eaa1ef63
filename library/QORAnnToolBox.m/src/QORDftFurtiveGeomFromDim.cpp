/*
 * Rebuilds the lines and circles that a dimension was measured on from its value, its points and
 * the codes of its elements, and ties drawn curves to connectors. GetEquivalentGeometry picks a
 * construction by the dimension's type; the construction fills slots of one shared result, and the
 * filled slots leave as a list, either as bare geometry or as connectors, which are removed again
 * if one of them can't be made. CreateConnectorOnFurtiveGeom links a connector to the lines of its
 * view, and HasLostItem later follows that link to see whether the kept curve is still among them.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeomFromDim.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "host/drawing/generated.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

using FromDim = QORDftFurtiveGeomFromDim;
using Geometry = FromDim::Geometry;
using Geometry_var = Geometry::value_type;

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);
constexpr double numericTolerance = GetAnnTolerance(AnnNumeric);
constexpr int Whole = 2, AtPoint = 1, Nothing = -1;  // codes of the elements

// Tests the pointers themselves and not what they point to, so a value of 0 counts as given.
template <class... Pointers>
bool AreGiven(Pointers... pointers) {
  return (pointers && ...);
}

double AngleOf(const QORMathVector2D& vector) { return QORMathVector2D(1, 0).GetOrientedAngleTo(vector); }

// The length of the way is the length of the segment, unless the code is Whole: then the segment
// is stretched both ways and the start becomes its middle.
Geometry_var Line(const QORMathPoint2D& start, const QORMathVector2D& way, int code = Nothing) {
  const auto line = Geometry_var::Adopt(new QORDftFurtiveLine(start, start + way));
  if (code == Whole) FromDim::SetAsInfinite(line);
  return line;
}

// Callers leave both angles at 0 where they want the circle as a whole and not a piece of it.
Geometry_var Circle(const QORMathPoint2D& centre, double radius, double start = 0, double end = 0) {
  return Geometry_var::Adopt(new QORDftFurtiveCircle(&centre.x, radius, start, end));
}

// A piece of the circle around one of its points that is just long enough to be geometry.
Geometry_var ArcAt(const QORMathPoint2D& point, const QORMathPoint2D& centre, double radius) {
  // The reach is an angle, so the tolerance is divided by the radius: with a tolerance of 0.001
  // and a radius of 10 the arc runs 0.0001 radians to either side and is 0.002 long. Callers
  // refuse a radius near 0 beforehand because of this division. The start may fall below 0 for a
  // point on the x axis; the circle then counts both angles one turn higher.
  const double radians = AngleOf(point - centre), reach = lengthTolerance / radius;
  return Circle(centre, radius, radians - reach, radians + reach);
}

// A dimension line as it is seen from a place: it starts at the end that is nearer along it.
struct Measured {
  Measured(const QORMathPoint2D& first, const QORMathPoint2D& second, const QORMathPoint2D& place) {
    const QORMathLine2D line(first, second - first);
    const QORMathPoint2D foot = line.EvalPoint(line.Project(place));
    // For the ends (0, 0) and (10, 0) and the place (8, 5) the foot is (8, 0), 8 from the first
    // end and 2 from the second. So the base is (10, 0), along is (-1, 0), and the extension
    // leaves the base towards the place, along (-2, 5). At equal distances the first end stays the
    // base.
    const bool isFar = foot.DistanceTo(first) > foot.DistanceTo(second);
    base = isFar ? second : first;
    along = Unit(isFar ? first - second : second - first);
    // A place right on the dimension line's end tells no direction: extension lines then leave it at a right angle.
    const QORMathVector2D toPlace = place - base, way = second - first;
    extension = Unit(toPlace.SquareNorm() > 0 ? toPlace : Turned(way));
  }
  QORMathPoint2D base;
  QORMathVector2D along, extension;  // of length 1
};

// Has to be asked before a Measured is made: two ends in one place give no direction that could be
// brought to length 1.
bool IsTooShort(const double* p1, const double* p2) {
  return QORMathPoint2D(p1).DistanceTo(QORMathPoint2D(p2)) < lengthTolerance;
}

// The first edge of a chamfer, and the corner that the chamfer cuts off that far from the point on the edge.
struct FirstEdge {
  // p1 and p2 lend only their direction, p4 is the point on the edge. With p1 (0, 5), p2 (10, 5),
  // p4 (6, 0) and a length of 4, along is (-1, 0) and the corner is (10, 0): along leads away from
  // the corner.
  FirstEdge(double length, const double* p1, const double* p2, const double* p4)
      : start(p4), along(Unit(QORMathPoint2D(p1) - QORMathPoint2D(p2))), corner(start - length * along) {}
  // Members are initialised in the order of their declaration, and the corner is computed from the
  // other two, so it has to stay last.
  QORMathPoint2D start;
  QORMathVector2D along;
  QORMathPoint2D corner;
};

// The chamfer leaves its start at that angle to the edge, on the side of the point p5, and ends on the second edge.
HRESULT MakeChamfer(const FirstEdge& edge, const QORMathVector2D& second, double radians, const double* p5,
                    QORMathPoint2D& end) {
  const QORMathPoint2D near(p5);
  bool isFound = false;
  // The angle doesn't say to which side it opens, so both are tried. From the start (6, 0) with
  // along (-1, 0), 45 degrees and an upright second edge through (10, 0), the candidates are (10,
  // -4) and (10, 4); a p5 at (10, 5) chooses the latter.
  for (const double turn : {-radians, radians}) {
    const QORMathLine2D chamfer(edge.start, QORMath2x2Matrix::Rotation(turn) * edge.along);
    double on, onSecond;
    // A chamfer parallel to the second edge has no single meeting point, and that side drops out.
    if (chamfer.Intersect({edge.corner, second}, on, onSecond) != 1) continue;
    const QORMathPoint2D meeting = chamfer.EvalPoint(on);
    // The end holds nothing to compare with until a first candidate was found, hence the order of
    // the two conditions. If neither side meets the edge, the end stays as the caller left it.
    if (!isFound || near.DistanceTo(meeting) < near.DistanceTo(end)) end = meeting;
    isFound = true;
  }
  return isFound ? S_OK : E_FAIL;
}

// Which construction a chamfer needs, by what it was made on and how its value is written.
FromDim::Chamfer* FindChamfer(const QORDimDefinition& definition) {
  // The names tell the order of the values: for ChfAngleLength the angle comes first. The caller
  // passes both values as they were written, and the construction chosen here puts them in order.
  constexpr struct {
    int parents, format;
    FromDim::Chamfer* construction;
  } constructions[] = {{2, ChfLengthLength, FromDim::GetChamferDistance2ParentsDDEquivalentGeometry},
                       {2, ChfLengthAngle, FromDim::GetChamferDistance2ParentsDAEquivalentGeometry},
                       {2, ChfAngleLength, FromDim::GetChamferDistance2ParentsADEquivalentGeometry},
                       {3, ChfLengthLength, FromDim::GetChamferDistance3ParentsDDEquivalentGeometry},
                       {3, ChfLengthAngle, FromDim::GetChamferDistance3ParentsDAEquivalentGeometry},
                       {3, ChfAngleLength, FromDim::GetChamferDistance3ParentsADEquivalentGeometry}};
  for (const auto& each : constructions)
    if (definition.ChamferRepType == ChfRepByLengths && definition.ChamferParentCount == each.parents &&
        definition.ChamferValFormat == each.format)
      return each.construction;
  // A construction that simply fails stands for whatever the table lacks, also for chamfers that
  // aren't represented by lengths, so the caller can call the answer without testing it for null.
  return FromDim::GetUndeterminedChamfer;
}

// Does nothing for null or for an object without LifeCycleObject, so cleanup can pass on whatever
// it holds.
void Delete(const QORBaseUnknown_var& connector) {
  if (const LifeCycleObject_var object = connector) object->remove(0);
}

// Null when it can't be made; nothing half-made stays in the drawing.
QORBaseUnknown_var MakeConnector(QORIView* view, const IDMCurve2D_var& curve) {
  const QORISpecObject_var feature = view;
  const QORIContainer_var container = feature ? feature->GetFeatContainer() : QORIContainer_var();
  QORBaseUnknown_var connector;
  // The factory writes through Receive, so the connector may be filled even when the call reports
  // a failure; that is why it is deleted below.
  if (SUCCEEDED(QORDrwConnectorFactory::CreateDrwConnector(container, view, curve, connector.Receive())))
    return connector;
  Delete(connector);
  return nullptr;
}

}  // namespace

// ---- From a dimension

HRESULT QORDftFurtiveGeomFromDim::GetEquivalentGeometry(QORDrwDimType type, const QORDimDefinition* definition,
                                                        QORIView* view, const double* value, const double* value2,
                                                        const double* p1, const double* p2, const double* p3,
                                                        const double* p4, const double* p5,
                                                        unsigned char withConnectors, QORIUnknownList** list, int code1,
                                                        int code2) {
  // The five points are required for every type, even where a construction makes no use of some of
  // them. The second value matters to chamfers alone, and the view only if connectors are wanted.
  // When one of these tests refuses, the list pointer isn't written at all; after them it is null
  // until everything has succeeded.
  if (!AreGiven(definition, value, p1, p2, p3, p4, p5, list)) return E_FAIL;
  if ((type == DrwDimChamfer && !value2) || (withConnectors == 1 && !view)) return E_FAIL;
  *list = nullptr;

  // Constructions address the slots by index and may leave some empty. The order of the slots
  // carries the order of the elements, which is why some constructions swap them.
  Geometry made;
  const HRESULT result = [&]() -> HRESULT {
    switch (type) {
      case DrwDimDistance:
      case DrwDimDistanceOffset:
      case DrwDimDistanceMin:
        return GetDistanceEquivalentGeometry(definition, value, p1, p2, p4, p5, code1, code2, made);
      case DrwDimLength:
        return GetLengthEquivalentGeometry(value, p1, p2, p4, p5, made);
      case DrwDimAngle:
        return GetAngleEquivalentGeometry(definition, value, p1, p2, p3, p4, p5, code1, code2, made);
      case DrwDimRadius:
        return GetRadiusEquivalentGeometry(value, p1, p2, p4, p5, made);
      case DrwDimRadiusTangent:
        return GetRadiusTangentEquivalentGeometry(value, p1, p2, p4, made);
      case DrwDimRadiusCylinder:
        return GetRadiusCylinderEquivalentGeometry(definition, value, p1, p2, p4, p5, code1, code2, made);
      case DrwDimRadiusEdge:
      case DrwDimRadiusTorus:
        return GetRadiusEdgeEquivalentGeometry(value, p1, p2, p4, p5, code1, code2, made);
      case DrwDimDiameter:
        return GetDiameterEquivalentGeometry(value, p1, p2, p4, p5, code1, code2, made);
      case DrwDimDiameterTangent:
        return GetDiameterTangentEquivalentGeometry(value, p1, p2, p4, p5, made);
      case DrwDimDiameterCylinder:
        return GetDiameterCylinderEquivalentGeometry(definition, value, p1, p2, p4, p5, code1, code2, made);
      case DrwDimDiameterEdge:
      case DrwDimDiameterTorus:
        return GetDiameterEdgeEquivalentGeometry(definition, value, p1, p2, p4, p5, code1, code2, made);
      case DrwDimChamfer:
        return FindChamfer(*definition)(value, value2, p1, p2, p4, p5, made);
      case DrwDimFillet:
        return GetFilletRadiusEquivalentGeometry(value, p1, p2, p4, made);
      default:
        return E_FAIL;
    }
  }();
  // The list pointer is still null here, so a failed construction hands out nothing.
  if (FAILED(result)) return result;

  // The members are gathered before the list is made. If the third connector can't be made, the
  // two before it are deleted from the drawing, and the caller sees only the failure.
  std::vector<QORBaseUnknown_var> members;
  for (const Geometry_var& geometry : made) {
    if (!geometry) continue;
    members.emplace_back(withConnectors == 1 ? MakeConnector(view, geometry) : QORBaseUnknown_var(geometry));
    if (members.back()) continue;
    for (const QORBaseUnknown_var& connector : members) Delete(connector);
    return E_FAIL;
  }
  *list = new QORIUnknownListImpl;
  // Positions count the members and not the slots: an empty slot leaves no gap in the list.
  for (std::size_t i = 0; i < members.size(); ++i) (*list)->Add(static_cast<int>(i), members[i]);
  return result;
}

namespace {

// What a connector keeps of the item.
IDMCurve2D_var GetLineToKeep(const QORIView_var& view, const QORIDrawItem_var& item) {
  // In a broken view a line is drawn where the breaks have moved it, so its ends are taken back to
  // the coordinates of the unbroken view. Both the making of a connector and the later comparison
  // in HasLostItem go through here; if only one did, the same line would seem to be another.
  const IDMCurve2D_var curve = item;
  QORMathPoint2D start, end;
  if (!QORDrwBrokenViewServices::IsViewBroken(view) || !IDMLine2D_var(item) ||
      FAILED(curve->GetEndPoints(&start.x, &end.x)))
    return curve;
  // Each end is converted by itself, since the two may lie in different parts of the view. An end
  // that can't be converted keeps its drawn coordinates.
  for (QORMathPoint2D* point : {&start, &end})
    if (QORMathPoint2D inPart; SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, *point, inPart)))
      *point = inPart;
  return Line(start, end - start);
}

bool AreSame(const QORAnn2DGeometry& first, const QORAnn2DGeometry& second) {
  // The objects from AsCircle belong to this function and go with it. Only two closed circles are
  // compared by centre and radius; arcs and other curves are left to IsIdentical.
  const std::unique_ptr<QORAnnCircle2D> circle(first.AsCircle()), other(second.AsCircle());
  if (!circle || !other || !circle->IsClosed() || !other->IsClosed()) return first.IsIdentical(second) == S_OK;
  return circle->GetCenter().DistanceTo(other->GetCenter()) < lengthTolerance &&  // wherever they start
         std::abs(circle->GetRadius() - other->GetRadius()) < lengthTolerance;
}

// The attribute is written and read under this one name. A connector without it is taken by
// HasLostItem as having lost nothing.
constexpr const char* LinesOfView = "OnHlrForUpdate";  // what has to be there before the connector is updated

}  // namespace

// Gives null for an item that has no parent view or is no curve, and also when the connector can't
// be made. The tests come first so that nothing is created in vain.
QORIDrwConnector_var QORDftFurtiveGeomFromDim::CreateConnectorOnFurtiveGeom(const QORIDrawItem_var& item) {
  const QORIDrwEltInView_var element = item;
  if (AnnMissing(element)) return nullptr;
  const QORIView_var view = element->GetParentView();
  if (AnnMissing(view) || AnnMissing(IDMCurve2D_var(item))) return nullptr;
  const QORBaseUnknown_var connector = MakeConnector(view, GetLineToKeep(view, item));
  const QORIDrwConnector_var answer = connector;
  // What was made may still lack the interface that is wanted. Looking at the answer and not at
  // the connector covers this case too, and the object is then removed from the drawing.
  if (!answer) {
    Delete(connector);
    return nullptr;
  }
  // A view without such lines still gets its connector, only without the link.
  const QORIDrwResult_var shown = view;
  if (const QORISpecObject_var lines = shown ? shown->GetHlrView() : nullptr)
    QORISpecObject_var(connector)->AddAttribute(LinesOfView, tk_specobject, sp_IN)->SetSpecObject(lines);
  return answer;
}

// Answers true only if the kept curve could be read and no curve of the linked lines is the same.
// In doubt, with no link, no element or nothing kept, the answer is false.
bool QORDftFurtiveGeomFromDim::HasLostItem(const QORIDrwConnector_var& connector) {
  const QORISpecObject_var feature = connector;
  const QORISpecAttribute_var link = feature ? feature->GetAttribute(LinesOfView) : QORISpecAttribute_var();
  const QORIHlrView_var lines = link ? link->GetSpecObject() : QORISpecObject_var();
  const QORIDrwEltInView_var element = connector;
  if (!lines || !element) return false;
  const QORListValQORBaseUnknown_var kept = QORIConnector_var(connector)->ListPointedElements("QORGeometry", nullptr);
  if (kept.Size() == 0) return false;
  const QORAnnConfiguration& configuration = QORAnnConfiguration::AnnGvqConfig;
  // The first element kept; the list counts from 1, and it was found not to be empty just before.
  const QORAnn2DGeometry line(kept[1], configuration);
  const QORIView_var view = element->GetParentView();
  QORListValQORIDrawItem_var items;
  lines->GetItems(items);
  // If the lines hold no curves at all, none_of is true and the item counts as lost. Inside, the
  // variable shown keeps a newly made line alive while it is compared.
  return line.GetObject() && std::none_of(items.begin(), items.end(), [&](const QORIDrawItem_var& item) {
           if (!IDMCurve2D_var(item)) return false;
           const IDMCurve2D_var shown = GetLineToKeep(view, item);
           return AreSame(QORAnn2DGeometry(shown, configuration), line);
         });
}

// Fails for anything but a line, and for a line without direction. The old start becomes the
// middle: with the origin (5, 0) and a reach of (1000, 0) the line runs from (-995, 0) to (1005,
// 0). The data is read before the points are overwritten.
HRESULT QORDftFurtiveGeomFromDim::SetAsInfinite(QORDftFurtiveGeometry* geometry) {
  auto* line = QORCast<QORDftFurtiveLine>(geometry);
  if (!line) return E_FAIL;
  QORMathPoint2D origin;
  QORMathVector2D direction;
  line->GetLineData(&origin.x, &direction.x);
  if (direction == QORMathVector2D()) return E_FAIL;
  const QORMathVector2D reach = QORAnnMathServices::GetWayToInfinity(origin, direction);
  return line->SetLinePoints(origin - reach, origin + reach);
}

// ---- Distances and angles

HRESULT QORDftFurtiveGeomFromDim::GetDistanceEquivalentGeometry(const QORDimDefinition* definition, const double* value,
                                                                const double* p1, const double* p2, const double* p4,
                                                                const double* p5, int code1, int code2,
                                                                Geometry& result) {
  if (AnnFails(AreGiven(definition, value, p1, p2, p4, p5))) return E_UNEXPECTED;
  if (IsTooShort(p1, p2)) return E_FAIL;
  // Parallel lines along the extension lines, as far apart as was measured. Of a half dimension the value counts twice
  // and the second line, the axis, comes first.
  const bool isHalf = definition->HalfDimension;
  const QORMathPoint2D place(p4);
  const Measured measured{QORMathPoint2D(p1), QORMathPoint2D(p2), place};
  // Only place and direction count, so the lines are kept short, at 100 times the tolerance. Line
  // stretches those whose code is Whole.
  const QORMathVector2D way = 100 * lengthTolerance * measured.extension;
  // The value places the second line, not the far end of the dimension line. For p1 (0, 0), p2
  // (10, 0), p4 (0, 5) and a value of 10 it passes through (10, 0) and points up; of a half
  // dimension, a value of 20 puts it in the same place.
  const QORMathLine2D second(measured.base + (isHalf ? *value / 2 : *value) * measured.along, measured.extension);
  // The start on the second line is the foot of p5, or for a half dimension the foot of p4, so
  // that the axis begins level with the element.
  const QORMathPoint2D onSecond = second.EvalPoint(second.Project(isHalf ? place : QORMathPoint2D(p5)));
  // The codes go with the lines and not with the slots: code1 belongs to the line through p4 even
  // when that line comes second.
  result[isHalf ? 1 : 0] = Line(place, way, code1);
  result[isHalf ? 0 : 1] = Line(onSecond, way, code2);
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetDiameterCylinderEquivalentGeometry(const QORDimDefinition* definition,
                                                                        const double* value, const double* p1,
                                                                        const double* p2, const double* p4,
                                                                        const double* p5, int, int, Geometry& result) {
  // The codes of the caller are dropped on purpose of the call: with Nothing for both, neither
  // line is stretched. The half dimension still takes effect through the definition.
  return GetDistanceEquivalentGeometry(definition, value, p1, p2, p4, p5, Nothing, Nothing, result);
}

HRESULT QORDftFurtiveGeomFromDim::GetLengthEquivalentGeometry(const double* value, const double* p1, const double* p2,
                                                              const double* p4, const double* p5, Geometry& result) {
  if (!AreGiven(value, p1, p2, p4, p5)) return E_FAIL;
  // The element is the segment between its two points; the value and the ends of the dimension
  // line only have to be there.
  result[0] = Line(QORMathPoint2D(p4), QORMathPoint2D(p5) - QORMathPoint2D(p4));
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetAngleEquivalentGeometry(const QORDimDefinition* definition, const double* value,
                                                             const double* p1, const double* p2, const double* p3,
                                                             const double* p4, const double* p5, int code1, int code2,
                                                             Geometry& result) {
  if (!AreGiven(definition, value, p1, p2, p3, p4, p5)) return E_FAIL;
  const QORMathPoint2D vertex(p3);
  // A side reaches to the point on its element, unless that one lies elsewhere than the dimension says.
  const auto sideThrough = [&vertex](const double* end, const double* onElement) {
    const QORMathVector2D side = Unit(QORMathPoint2D(end) - vertex), toElement = QORMathPoint2D(onElement) - vertex;
    // The length is tested first, because a vector of almost no length has no angle worth
    // comparing. A side that fails either test has length 1 and points to the end of the
    // dimension.
    const bool isOnSide =
        toElement.Norm() >= lengthTolerance && std::abs(side.GetAngleTo(toElement)) < GetAnnTolerance(AnnAngular);
    return isOnSide ? toElement : side;
  };
  const QORMathVector2D first = sideThrough(p1, p4), second = sideThrough(p2, p5);
  // Tells whether turning from the first side to the second gives the value. With the first side
  // along x, the second along y and a value of a quarter turn it does; with the sides exchanged it
  // doesn't.
  const bool isMeasured = std::abs(first.GetOrientedAngleTo(second) - *value) < GetAnnTolerance(AnnAngular);
  // Unless it is a half dimension, sides that turn as measured keep their order and others are
  // swapped; a half dimension reverses both cases. Each code stays with its side.
  const bool isInOrder = isMeasured != static_cast<bool>(definition->HalfDimension);
  result[isInOrder ? 0 : 1] = Line(vertex, first, code1);
  result[isInOrder ? 1 : 0] = Line(vertex, second, code2);
  return S_OK;
}

// ---- Circles

HRESULT QORDftFurtiveGeomFromDim::GetRadiusEquivalentGeometry(const double* value, const double* p1, const double* p2,
                                                              const double* p4, const double* p5, Geometry& result) {
  // ArcAt divides by the radius, so a value near 0 has to be refused before.
  if (!AreGiven(value, p1, p2, p4, p5) || std::abs(*value) < numericTolerance) return E_FAIL;
  const QORMathPoint2D centre(p1), measured(p2);
  // A p5 at the origin, within the tolerance in both coordinates, is read as not given, and p4
  // takes its place.
  const bool isGiven = std::abs(p5[0]) >= numericTolerance || std::abs(p5[1]) >= numericTolerance;
  const QORMathPoint2D onElement(isGiven ? p5 : p4);
  // With the centre (0, 0) and the measured point (10, 0), an element point at (6, 8) is about 8.9
  // away and 53 degrees round, which gives a tiny arc there. At (10, 0) itself, or at (-10, 0) and
  // so more than a quarter turn away, the whole circle is made.
  const bool isArc = onElement.DistanceTo(measured) > lengthTolerance &&
                     std::abs((onElement - centre).GetAngleTo(measured - centre)) <= QORPIBY2;
  result[0] = isArc ? ArcAt(onElement, centre, *value) : Circle(centre, *value);
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetRadiusTangentEquivalentGeometry(const double* value, const double* p1,
                                                                     const double* p2, const double* p4,
                                                                     Geometry& result) {
  if (!AreGiven(value, p1, p2, p4)) return E_FAIL;
  // Here p4 is the centre; p1 and p2 are only required to be there.
  result[0] = Circle(QORMathPoint2D(p4), *value);
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetRadiusCylinderEquivalentGeometry(const QORDimDefinition* definition,
                                                                      const double* value, const double* p1,
                                                                      const double* p2, const double* p4, const double*,
                                                                      int, int, Geometry& result) {
  if (!AreGiven(definition, value, p1, p2, p4) || IsTooShort(p1, p2)) return E_FAIL;
  const QORMathPoint2D onAxis(p4);
  const Measured measured{QORMathPoint2D(p1), QORMathPoint2D(p2), onAxis};
  // The two lines lie on either side of the axis point, each one radius away. With p1 (0, 0), p2
  // (10, 0), p4 (0, 5) and a value of 10 they start at (-10, 5) and (10, 5). A p4 nearer to p2
  // turns along round and so exchanges the two slots.
  result[0] = Line(onAxis - *value * measured.along, measured.extension);
  result[1] = Line(onAxis + *value * measured.along, measured.extension);
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetRadiusEdgeEquivalentGeometry(const double* value, const double* p1,
                                                                  const double* p2, const double*, const double* p5,
                                                                  int, int, Geometry& result) {
  if (!AreGiven(value, p1, p2, p5) || IsTooShort(p1, p2)) return E_FAIL;
  const QORMathPoint2D start(p5);
  // The edge is as long as the diameter, hence twice the value, and leads away from the end nearer
  // to p5. With p1 (0, 0), p2 (10, 0), p5 (0, 3) and a value of 5 it ends at (10, 3).
  result[0] = Line(start, 2 * *value * Measured(QORMathPoint2D(p1), QORMathPoint2D(p2), start).along);
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetDiameterEquivalentGeometry(const double* value, const double* p1, const double* p2,
                                                                const double* p4, const double* p5, int code1,
                                                                int code2, Geometry& result) {
  if (!AreGiven(value, p1, p2, p4, p5) || std::abs(*value) < numericTolerance) return E_FAIL;
  const double radius = *value / 2;
  const QORMathPoint2D centre = QORMathPoint2D(p1) + 0.5 * (QORMathPoint2D(p2) - QORMathPoint2D(p1));
  // This test has to come first: an element with the code Nothing asks for the whole circle even
  // if the other one is a point.
  if (code1 == Nothing || code2 == Nothing || (code1 == Whole && code2 == Whole)) {
    result[0] = Circle(centre, radius);
  } else if (code1 == AtPoint && code2 == AtPoint) {
    // The shorter way between both points.
    const QORMathVector2D first = QORMathPoint2D(p4) - centre, second = QORMathPoint2D(p5) - centre;
    // The sweep runs from the second point to the first. With the first at 300 degrees and the
    // second at 30 it is 270, more than half a turn, so the arc starts at the first point instead
    // and covers the other 90, from 300 to 390. The end may thus exceed a full turn.
    const double sweep = second.GetOrientedAngleTo(first);
    const double start = AngleOf(sweep > QORPI ? first : second);
    result[0] = Circle(centre, radius, start, start + (sweep > QORPI ? QOR2PI - sweep : sweep));
  } else if (code1 == AtPoint || code2 == AtPoint) {
    // p4 goes with code1 and p5 with code2, so the arc lies at the one element that is a point.
    result[0] = ArcAt(QORMathPoint2D(code1 == AtPoint ? p4 : p5), centre, radius);
  }
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetDiameterTangentEquivalentGeometry(const double* value, const double* p1,
                                                                       const double* p2, const double* p4,
                                                                       const double* p5, Geometry& result) {
  if (!AreGiven(value, p1, p2, p4, p5) || IsTooShort(p1, p2)) return E_FAIL;
  const QORMathPoint2D first(p1), second(p2), place(p4);
  const QORMathPoint2D middle = first + 0.5 * (second - first);
  // The middle of the dimension line is moved as p4 is moved from the nearer end. With p1 (0, 0),
  // p2 (10, 0) and p4 (0, 5) the centre is (5, 5).
  result[0] = Circle(middle + (place - Measured(first, second, place).base), *value / 2);
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetDiameterEdgeEquivalentGeometry(const QORDimDefinition* definition,
                                                                    const double* value, const double* p1,
                                                                    const double* p2, const double* p4,
                                                                    const double* p5, int, int, Geometry& result) {
  if (!AreGiven(definition, value, p1, p2, p4, p5)) return E_FAIL;
  const double length = definition->HalfDimension ? *value / 2 : *value;
  // The edge starts at p5 and runs in the direction from p2 to p1. With p1 (0, 0), p2 (10, 0), p5
  // (10, 3) and a length of 10 it ends at (0, 3).
  result[0] = Line(QORMathPoint2D(p5), length * Unit(QORMathPoint2D(p1) - QORMathPoint2D(p2)));
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetFilletRadiusEquivalentGeometry(const double* value, const double* p1,
                                                                    const double* p2, const double* p4,
                                                                    Geometry& result) {
  if (!AreGiven(value, p1, p2, p4) || std::abs(*value) < numericTolerance) return E_FAIL;
  // The dimension starts at the centre, p1, and p2 gives the direction in which the arc lies; p4
  // is only required to be there.
  result[0] = ArcAt(QORMathPoint2D(p2), QORMathPoint2D(p1), *value);
  return S_OK;
}

// ---- Chamfers

HRESULT QORDftFurtiveGeomFromDim::GetChamferDistance2ParentsDAEquivalentGeometry(const double* length,
                                                                                 const double* radians,
                                                                                 const double* p1, const double* p2,
                                                                                 const double* p4, const double* p5,
                                                                                 Geometry& result) {
  if (!AreGiven(length, radians, p1, p2, p4, p5)) return E_FAIL;
  const FirstEdge edge(*length, p1, p2, p4);
  const QORMathVector2D second = Turned(edge.along);  // as far as anybody knows, a square corner
  QORMathPoint2D end;
  if (FAILED(MakeChamfer(edge, second, *radians, p5, end))) return E_FAIL;
  // The chamfer comes first, then the edge, which is only 1 long because its direction is all that
  // is known of it.
  result[0] = Line(edge.start, end - edge.start);
  result[1] = Line(edge.start, edge.along);
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetChamferDistance2ParentsADEquivalentGeometry(const double* radians,
                                                                                 const double* length, const double* p1,
                                                                                 const double* p2, const double* p4,
                                                                                 const double* p5, Geometry& result) {
  return GetChamferDistance2ParentsDAEquivalentGeometry(length, radians, p1, p2, p4, p5, result);
}

HRESULT QORDftFurtiveGeomFromDim::GetChamferDistance2ParentsDDEquivalentGeometry(const double* first,
                                                                                 const double* second, const double* p1,
                                                                                 const double* p2, const double* p4,
                                                                                 const double* p5, Geometry& result) {
  if (!AreGiven(first, second)) return E_FAIL;
  // On a square corner two lengths are as good as a length and an angle: 4 along the first edge
  // and 3 along the second give about 36.9 degrees, and that chamfer meets the second edge 3 from
  // the corner. The other pointers are tested by the construction called next.
  const double radians = std::atan2(*second, *first);
  return GetChamferDistance2ParentsDAEquivalentGeometry(first, &radians, p1, p2, p4, p5, result);
}

HRESULT QORDftFurtiveGeomFromDim::GetChamferDistance3ParentsDAEquivalentGeometry(const double* length,
                                                                                 const double* radians,
                                                                                 const double* p1, const double* p2,
                                                                                 const double* p4, const double* p5,
                                                                                 Geometry& result) {
  if (!AreGiven(length, radians, p1, p2, p4, p5)) return E_FAIL;
  const FirstEdge edge(*length, p1, p2, p4);
  // The third parent tells the direction of the second edge, from p2 to the corner, so the corner
  // needn't be square. With p2 (10, 5) and the corner (10, 0) it is (0, -1).
  const QORMathVector2D second = Unit(edge.corner - QORMathPoint2D(p2));
  QORMathPoint2D end;
  if (FAILED(MakeChamfer(edge, second, *radians, p5, end))) return E_FAIL;
  result = {Line(edge.start, end - edge.start), Line(edge.start, edge.along), Line(end, second)};
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetChamferDistance3ParentsADEquivalentGeometry(const double* radians,
                                                                                 const double* length, const double* p1,
                                                                                 const double* p2, const double* p4,
                                                                                 const double* p5, Geometry& result) {
  return GetChamferDistance3ParentsDAEquivalentGeometry(length, radians, p1, p2, p4, p5, result);
}

HRESULT QORDftFurtiveGeomFromDim::GetChamferDistance3ParentsDDEquivalentGeometry(const double* first,
                                                                                 const double* second, const double* p1,
                                                                                 const double* p2, const double* p4,
                                                                                 const double* p5, Geometry& result) {
  if (!AreGiven(first, second, p1, p2, p4, p5)) return E_FAIL;
  const FirstEdge edge(*first, p1, p2, p4);
  const QORMathVector2D along = Unit(edge.corner - QORMathPoint2D(p2));
  // Two lengths need no angle here: the end lies on the second edge, that far from the corner to
  // one side or the other. For the corner (10, 0), the direction (0, -1) and a second length of 3
  // these are (10, -3) and (10, 3), and a p5 at (10, 4) takes the latter.
  const QORMathPoint2D one = edge.corner + *second * along, other = edge.corner - *second * along, near(p5);
  const QORMathPoint2D end = near.DistanceTo(one) < near.DistanceTo(other) ? one : other;
  result = {Line(edge.start, end - edge.start), Line(edge.start, edge.along), Line(end, along)};
  return S_OK;
}

HRESULT QORDftFurtiveGeomFromDim::GetUndeterminedChamfer(const double*, const double*, const double*, const double*,
                                                         const double*, const double*, Geometry&) {
  return E_FAIL;
}
