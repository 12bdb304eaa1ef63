// The elements of a constraint, as the dimension that measures it is computed from them.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/modeler/topology.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeomFromDim.h"

namespace {

using Parents = std::vector<std::unique_ptr<QORAnnParent>>;

// What the dimension itself tells, when its elements are gone.
struct OldDimension {
  const QORDimDefinition& definition;
  double value;
  const double* points;
};

bool IsThere(const QORBaseUnknown_var& element) {
  const int state = QORDrwDimServices::IsParentAvailable(element);
  return state != DimParentUnreadable && state != DimParentGone;
}

QORBaseUnknown_var RebuildElement(const OldDimension& old, int index) {
  QORVar<QORIUnknownList> list;
  const double* p = old.points;
  if (!p || FAILED(QORDftFurtiveGeomFromDim::GetEquivalentGeometry(
                static_cast<QORDrwDimType>(old.definition.Kind), &old.definition, nullptr, &old.value, nullptr, p,
                p + 2, p + 4, p + 6, p + 8, 0, list.Receive(), -1, -1)))
    return nullptr;
  QORBaseUnknown_var element;
  if (list) list->Item(index, IID_QORBaseUnknown, reinterpret_cast<void**>(element.Receive()));
  return element;
}

std::unique_ptr<QORAnnParent> MakeParent(const QORIDimCst_var& constraint, const QORBaseUnknown_var& element,
                                         const QORIView_var& view, const QORAnnConfiguration& configuration) {
  if (const QORIDrwConnector_var connector = element) {
    QORAnnAssociativity record;
    connector->GetStoredAssociativity(record);
    const int version = static_cast<int>(record.DataVersion);
    auto parent = std::make_unique<QORAnnParent>(connector, version > 0 ? QORAnnConfiguration(version) : configuration);
    AnnFails(parent->GetGeomListSize() > 0, "Unexpected Error in QORAnnServices::GetGeomAndAssoc");
    return parent;
  }
  QORAnnAssociativity record;
  if (constraint->GetCstType() != CstDistance) QORAnnServices::GetCstAssocData(constraint, record);
  return std::make_unique<QORAnnParent>(view, element, record, configuration);
}

// ---- On which places of its two elements a distance is measured

struct DistanceEnd {
  struct Place {
    QORMathPoint2D point;
    QORAnnAssociativity record;
    std::optional<QORMathPoint2D> side = {};  // of its circle, which the arc ends before: it stands for that
  };

  explicit DistanceEnd(QORAnnAnnotable& parent) : parent(parent) { parent.GetAssociativity(record); }

  // In the view, or in the plane of the true size.
  void FindGeometry(const std::optional<QORMathPlane>& trueSize) {
    const std::unique_ptr<QORAnnAnnotable> seen(parent.Copy());
    seen->SetAssociativity(record);
    if (trueSize) seen->SetTrueDimPlane(*trueSize);
    seen->FormatData();
    QORAnnType type;
    seen->GetType(type, 0);
    seen->Get2DGeometry(geometry, trueSize && type == Type3D);
  }
  const QORAnnLine2D* GetLine() const { return geometry.Get<QORAnnLine2D>(); }

  void ListPlaces(const QORMathDirection2D& measured) {
    // A line has its two ends as places unless it is asked along itself.
    const QORAnnLine2D* line = GetLine();
    const QORMathDirection2D across = line ? QORMathDirection2D(line->GetDirection()) : measured,
                             direction(across.y, -across.x);
    int count = 0;
    double* coordinates = nullptr;
    QORAnnAssociativity* found = nullptr;
    geometry.GetListOfAnchorPoint(DrwDimDistance, &direction.x, count, coordinates, found);
    const std::unique_ptr<double[]> heldCoordinates(coordinates);
    const std::unique_ptr<QORAnnAssociativity[]> heldRecords(found);
    for (int i = 0; i < count; ++i)
      if (Admits(found[i])) places.push_back({QORMathPoint2D(coordinates + 2 * i), found[i]});
  }
  void FindLostSides(const QORMathDirection2D& measured, const DistanceEnd& other) {
    const std::optional<QORMathPoint2D> centre = geometry.GetCentre();
    if (!centre || geometry.IsClosed() || record.CurvePoint != apUndefined) return;
    const auto isOnSide = [](const Place& place) { return place.record.IsOnSide(); };
    const auto kept = std::ranges::find_if(places, isOnSide);
    // From a line through its middle, both sides are as far away: it is measured at the one that it has.
    const auto isAbreast = [&](const Place& place) {
      return std::abs((place.point - *centre) * measured) < GetAnnTolerance(AnnLength);
    };
    if (kept != places.end() && std::ranges::all_of(other.places, isAbreast)) return;
    const bool isAsBefore = former && geometry.GetObject()->DistanceWithPoint(*former) < GetAnnTolerance(AnnLength);
    for (const QORMathPoint2D& side : ListWholeSides(measured)) {
      const auto getGap = [&](const Place& place) { return std::abs((place.point - side) * measured); };
      Place* nearest = nullptr;
      for (Place& place : places)
        if (place.record.CurvePoint != apCenter && (!nearest || getGap(place) < getGap(*nearest))) nearest = &place;
      if (!nearest || isOnSide(*nearest)) continue;
      // The line has moved past an arc that hasn't changed: it is measured where it was.
      if (isAsBefore && kept != places.end() && former->DistanceTo(kept->point) < former->DistanceTo(nearest->point))
        continue;
      nearest->side = side;
    }
  }
  // Of the whole circle or ellipse that an arc is part of.
  std::array<QORMathPoint2D, 2> ListWholeSides(const QORMathDirection2D& measured) const {
    const QORMathPoint2D centre = *geometry.GetCentre();
    if (const auto* arc = geometry.Get<QORAnnEllipse2D>()) {
      std::array<QORMathPoint2D, 2> sides;
      QORAnnEllipse2D(arc->GetCenter(), arc->GetMajorRadius(), arc->GetMinorRadius(), arc->GetMajorDirection(), 0,
                      QOR2PI, parent.GetAnnConfig())
          .GetTheTwoExtremums(measured, sides[0], sides[1]);
      return sides;
    }
    const QORMathVector2D reach = centre.DistanceTo(geometry.GetStartPoint()) * measured;
    return {centre - reach, centre + reach};
  }
  bool Admits(const QORAnnAssociativity& place) const {
    if (geometry.GetGeometryType() == d2Point) return true;
    if (record.CurvePoint != apUndefined && place.CurvePoint != record.CurvePoint) return false;
    return record.Side == siUndefined ? place.Side != siCenter : place.Side == record.Side;
  }
  // Of a curve that has moved since the value was found, the sides come first, or the ends that stand for them, then
  // the other ends, and the centre last.
  bool IsLikely(const Place& place) const {
    const auto rank = [](const Place& each) {
      return each.record.CurvePoint == apCenter ? 2 : each.record.IsOnSide() || each.side ? 0 : 1;
    };
    return std::ranges::none_of(places, [&](const Place& other) { return rank(other) < rank(place); });
  }
  // Only what the constraint doesn't tell.
  void Complete(const QORAnnAssociativity& found) {
    if (record.Side == siUndefined) record.Side = found.Side;
    if (record.CurvePoint == apUndefined) record.CurvePoint = found.CurvePoint;
  }

  QORAnnAnnotable& parent;
  QORAnnAssociativity record;
  std::optional<QORMathPoint2D> former;  // where the distance from a line ended when it was drawn last
  QORAnn2DGeometry geometry;
  std::vector<Place> places;
};

QORMathDirection2D GetMeasuredDirection(QORDrwDimMeasuringMode mode, const QORMathVector2D& given, DistanceEnd& first,
                                        DistanceEnd& second) {
  if (mode == DrwDimXMeasure) return {1, 0};
  if (mode == DrwDimYMeasure) return {0, 1};
  if (mode == DrwDimDirectionMeasure) return given;
  for (const DistanceEnd* end : {&first, &second})
    if (const QORAnnLine2D* line = end->GetLine()) {
      const QORMathVector2D along = line->GetDirection();
      return {along.y, -along.x};
    }
  QORMathPoint2D from, to;
  first.geometry.GetCarPoint(first.record, from);
  second.geometry.GetCarPoint(second.record, to);
  return to - from;
}

// The pair of places at which the distance has the value, on the sides that the constraint tells. Of equals the last.
//
// The constraint tells two things: whether both sides look the same way, and how they lie to the way between the two
// centres. That of a flat arc may go over to the other side of everything as the arc is bent a little more: then the
// first one tells alone.
void FindPlaces(const QORICst_var& constraint, const QORMathDirection2D& direction, double value, DistanceEnd& first,
                DistanceEnd& second) {
  enum Fit { OnSides, AtValue, SameWay, Anywhere };
  constexpr double exact = GetAnnTolerance(AnnLength), farthest = GetAnnTolerance(AnnInfinity);
  first.ListPlaces(direction);
  second.ListPlaces(direction);
  const std::optional<QORMathPoint2D> centre = first.geometry.GetCentre(), otherCentre = second.geometry.GetCentre();
  if (!centre || !otherCentre || centre->DistanceTo(*otherCentre) > exact) {  // else no direction leads between them
    first.FindLostSides(direction, second);
    second.FindLostSides(direction, first);
  }
  const std::pair wanted(constraint->GetAttributeValue(QORCstAttr_Orientation),
                         constraint->GetAttributeValue(QORCstAttr_Side));
  const auto getSides = [&](QORMathPoint2D a, QORMathPoint2D b) {
    std::pair found(QORCstVal_Orient_Undefined, QORCstVal_Side_Undefined);
    QORAnnServices::ComputeDistanceCstOrientation({&first.geometry, &second.geometry}, {&a, &b}, direction, found.first,
                                                  found.second);
    return found;
  };
  std::pair best(Anywhere, farthest);
  const DistanceEnd::Place *foundFirst = nullptr, *foundSecond = nullptr;
  for (DistanceEnd::Place& a : first.places) {
    for (DistanceEnd::Place& b : second.places) {
      const double difference = std::abs(std::abs((a.point - b.point) * direction) - value);
      const bool isExact = difference < exact;
      if (!isExact && !(first.IsLikely(a) && second.IsLikely(b))) continue;
      const auto sides = getSides(a.side.value_or(a.point), b.side.value_or(b.point));
      Fit fit = isExact ? AtValue : Anywhere;
      if (sides == wanted || getSides(a.point, b.point) == wanted)
        fit = OnSides;
      else if (!isExact && sides.first == wanted.first)
        fit = SameWay;
      if (std::pair(fit, difference) > best) continue;
      best = {fit, difference};
      foundFirst = &a;
      foundSecond = &b;
      if (fit == OnSides && isExact) break;
    }
    if (best.first == OnSides && best.second < exact) break;
  }
  if (!foundFirst) return;
  first.Complete(foundFirst->record);
  second.Complete(foundSecond->record);
}

// In which the true distance of two elements lies.
std::optional<QORMathPlane> GetTrueSizePlane(QORAnnAnnotable& first, QORAnnAnnotable& second) {
  QORMathPlane view, plane;
  first.GetViewPlane(view);
  if (QORAnnExpert::FindTrueSizePlane(view, {&first, &second}, first.GetAnnConfig(), plane) != S_OK)
    return std::nullopt;
  return plane;
}

void CompleteDistance(const QORICst_var& constraint, QORDrwDimMeasuringMode mode, const QORMathVector2D& given,
                      double value, const double* points, const Parents& parents) {
  if (parents.size() < 2) return;
  DistanceEnd first(*parents[0]), second(*parents[1]);
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, first.record, second.record);
  const QORUnicodeString side = constraint->GetAttributeValue(QORCstAttr_Side);
  if (side == QORCstVal_Side_Positive || side == QORCstVal_Side_Negative) {
    const std::optional<QORMathPlane> trueSize =
        mode == DrwDimTrueDimMeasure ? GetTrueSizePlane(first.parent, second.parent) : std::nullopt;
    first.FindGeometry(trueSize);
    second.FindGeometry(trueSize);
    if (!first.geometry.GetObject() || !second.geometry.GetObject()) return;
    if (points && mode == DrwDimProjectedMeasure) {
      constexpr int feet = 6;  // after the ends of its line and the centre of that
      if (second.GetLine()) first.former = QORMathPoint2D(points + feet);
      if (first.GetLine()) second.former = QORMathPoint2D(points + feet + 2);
    }
    FindPlaces(constraint, GetMeasuredDirection(mode, given, first, second), value, first, second);
  }
  first.parent.SetAssociativity(first.record);
  second.parent.SetAssociativity(second.record);
}

// The faces beside the edge that the dimension of a fillet hangs on, or else those that it hangs on itself.
void AddFilletFaces(const QORBaseUnknown_var& element, QORAnnParent& parent) {
  QORBaseUnknown_var geometry;
  QORBody_var body;
  parent.GetGeometry(geometry);
  QORListValQORBaseUnknown_var faces;
  if (FAILED(parent.GetBody(body))) return;
  if (const QOREdge_var edge = geometry) edge->ListBoundedCells(body, faces);
  if (faces.Size() == 0) {
    QORCntrCellLists own, others;
    QORCntrTopoUtilities::GetFacesFromElem(element, own, others);
    if (!own.empty()) faces = own[0];
  }
  parent.SetCellList(faces);
}

}  // namespace

HRESULT QORAnnServices::GetAnnParents(const QORIDimCst_var& constraint, const QORIView_var& view,
                                      const QORDimDefinition* definition, QORDrwDimMeasuringMode mode, double value,
                                      int& count, QORAnnAnnotable** result, const QORAnnConfiguration& configuration,
                                      const QORMathVector2D& direction, const double* points) {
  count = 0;
  if (AnnMissing(constraint) || AnnMissing(view) || AnnMissing(result) || AnnMissing(definition)) return E_UNEXPECTED;
  const QORICst_var measured = constraint;
  if (AnnMissing(measured)) return E_UNEXPECTED;

  const int kind = constraint->GetCstType();
  const auto type = static_cast<QORDrwDimType>(definition->Kind);
  const int expected = GetExpectedNbParents(kind, type);
  QORBaseUnknown_var elements[3];
  measured->GetElements(elements[0], elements[1], elements[2]);
  bool areThere = true;
  for (int i = 0; i < expected; ++i) areThere = areThere && IsThere(elements[i]);

  Parents parents;
  const OldDimension old{*definition, value, points};
  for (int i = 0; i < expected; ++i) {
    const QORBaseUnknown_var element = areThere ? elements[i] : RebuildElement(old, i);
    if (!element) return E_FAIL;
    parents.push_back(MakeParent(constraint, element, view, configuration));
  }
  if (kind == CstDistance) CompleteDistance(measured, mode, direction, value, points, parents);
  if (type == DrwDimFillet && !parents.empty()) AddFilletFaces(elements[0], *parents[0]);
  for (auto& parent : parents) result[count++] = parent.release();
  return S_OK;
}
