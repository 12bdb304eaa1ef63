// Reads a plan from the features of a sketch: from one constraint outwards, over elements that may move, to all that
// they are joined or tied to.
#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "host/drawing/edit.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/sketch/constraint.h"
#include "host/sketch/plan.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

constexpr double Exact = 1e-7;  // mm or radians
const QORTolerance& Tolerance = QORGetDefaultTolerance();

// A worklist: a newly added element may wait in unfollowed_, and following it adds the curves and
// constraints that point to it, which bring in further elements. Curves, points and values name
// each other by index, since the vectors grow during reading and a reference into them would not
// last.
class Reader {
 public:
  explicit Reader(const QORConstraintRecord& first) : view_(first.GetView()) {}

  // The asked constraint comes first: AddRivets takes values.front() for its value. Rings need the
  // followed curves, rivets need the rings, and ties come last so that firstTie can part them from
  // the constraints.
  QORPlan Read(const QORConstraintRecord& first, std::optional<double> value) {
    AddConstraint(first, value);
    if (plan_.values.empty()) plan_.isDrivable = false;  // an element of it is gone
    FollowAll();
    plan_.FindRings();
    AddRivets();
    AddTies();
    plan_.LayStraight();
    // The plan is moved out, so a reader serves for one reading.
    return std::move(plan_);
  }

 private:
  // ---- Elements

  int AddPoint(const QORMathPoint2D& place, bool isFixed) {
    if (!plan_.origin) {
      // On so coarse a grid, what lies near comes back to the last bit.
      constexpr double Step = 1 << 17;  // mm
      // The first point sets the origin for all later ones. Step is 131072, a power of two, so its
      // multiples are exact in binary: x = 300000 gives 2 * 131072 = 262144, and anything nearer
      // to zero than one step gives 0.
      plan_.origin = {Step * std::trunc(place.x / Step), Step * std::trunc(place.y / Step)};
    }
    const QORMathPoint2D there = plan_.FromSheet(place);
    // A point keeps the index of its x alone; y is taken to be the unknown right after it, so
    // nothing may be added between these two calls.
    plan_.points.push_back({plan_.AddUnknown(there.x, isFixed)});
    plan_.AddUnknown(there.y, isFixed);
    return static_cast<int>(plan_.points.size()) - 1;
  }
  int AddCurve(Curve curve) {
    const int index = static_cast<int>(plan_.curves.size());
    for (const int point : curve.points) plan_.points[point].curves.push_back(index);
    plan_.curves.push_back(std::move(curve));
    return index;
  }
  int AddPlace(int point) {  // without an element of its own, unless there is one
    for (const int curve : plan_.points[point].curves)
      if (plan_.curves[curve].kind == Curve::Place) return curve;
    return AddCurve({.kind = Curve::Place, .points = {point}});
  }

  // Negative: it is gone.
  int AddElement(const QORBaseUnknown_var& element) {
    QORFeature* record = QORFeature::Of(element);
    // A gone element is found here too, with its negative index, and isn't tried again.
    if (const auto known = plan_.elements.find(record); record && known != plan_.elements.end()) return known->second;
    int curve = -1;
    if (const QORI2DPointOnCurve_var point = element) {
      curve = AddPointOnCurve(point);
      if (curve >= 0 && !plan_.IsFixed(plan_.curves[curve].points.front())) unfollowed_.push_back(record);
    } else if (QORIsDrawnElement(element)) {
      curve = AddDrawn(*record);
    } else {
      curve = AddSeen(QORSeeElement(element, view_));
    }
    // Entered after its end points or carrier, which are added by recursion. That can't run in
    // circles, as what points to an element waits in unfollowed_ instead.
    if (record) plan_.elements.emplace(record, curve);
    return curve;
  }

  int AddDrawn(QORFeature& record) {
    const QORFields fields(&record);
    const std::vector<double> data = fields.GetReals("Data");
    const bool isFixed = fields.GetInt("Fixed");
    // Reading ends at a fixed curve, while a fixed point is still followed to the curves joined in
    // it.
    if (!isFixed || record.IsAKindOf("2DPoint")) unfollowed_.push_back(&record);
    Curve curve;
    // AddPointOnCurve takes a curve without an element as one that can't move.
    curve.element = isFixed ? nullptr : &record;
    const auto add = [&](const char* name, const QORMathPoint2D& place) {
      const int joint = name ? AddElement(fields.GetObject(name)) : -1;
      // Curves with a common end point share its unknowns, so they stay joined without an
      // equation.
      const int point = joint < 0 ? AddPoint(place, isFixed) : plan_.curves[joint].points.front();
      // A fixed curve also holds an end point whose own feature is free, or the shared unknowns
      // could still pull its end away.
      if (isFixed)
        for (const int i : {0, 1}) plan_.unknowns[plan_.points[point].x + i].isFixed = true;
      curve.points.push_back(point);
    };
    if (data.size() < 2) return -1;
    const QORMathPoint2D first(data.data());
    if (record.IsAKindOf("2DLine") && data.size() >= 4) {
      curve.kind = Curve::Line;
      curve.alignment = static_cast<Curve::Alignment>(fields.GetInt("AlignedByValue"));
      add("StartPoint", first);
      add("EndPoint", QORMathPoint2D(&data[2]));
    } else if (record.IsAKindOf("2DCircle") && data.size() >= 5) {
      curve.kind = Curve::Circle;
      curve.radius = plan_.AddUnknown(data[2], isFixed);
      add("Center", first);
      const auto at = [&](double radians) {
        return first + data[2] * QORMathVector2D(std::cos(radians), std::sin(radians));
      };
      // Equal angles mean a full circle, which gets its centre as its single point. An arc has
      // three: centre, start, end.
      if (data[3] != data[4]) {
        add("StartPoint", at(data[3]));
        add("EndPoint", at(data[4]));
      }
    } else if (record.IsAKindOf("2DEllipse")) {
      curve.kind = Curve::Form;
      add("Center", first);
    } else if (record.IsAKindOf("QORDys2DSpline")) {
      curve.kind = Curve::Form;
      add("StartPoint", first);
      add("EndPoint", QORMathPoint2D(&data[data.size() - 2]));
    } else {
      // Besides points, a line with fewer than four numbers or a circle with fewer than five ends
      // up here, as one place.
      add(nullptr, first);
    }
    return AddCurve(std::move(curve));
  }

  // What belongs to a part or to the view.
  int AddSeen(const QORSeenShape& shape) {
    if (shape.kind == QORSeenShape::Nothing) return -1;
    Curve curve;
    curve.points.push_back(AddPoint(shape.place, true));
    if (shape.kind == QORSeenShape::Line) {
      curve.kind = Curve::Line;
      curve.isEndless = !shape.isBounded;
      // The second point of an endless line just gives its direction; the distance between the two
      // is no length of anything.
      curve.points.push_back(AddPoint(shape.isBounded ? shape.end : shape.place + shape.direction, true));
    }
    return AddCurve(std::move(curve));
  }

  // A mark on a curve gets a point of its own, unless it sits exactly on an end: then it is that
  // end, and shares its unknowns.
  int AddPointOnCurve(const QORI2DPointOnCurve_var& point) {
    QORBaseUnknown_var element;
    double ratio = 0, place[2];
    if (FAILED(point->GetCurve(element)) || FAILED(point->GetRatio(ratio)) ||
        FAILED(IDMPoint2D_var(point)->GetPointData(place)))
      return -1;
    const int carrier = AddElement(element);
    if (carrier < 0) return -1;
    const Curve& curve = plan_.curves[carrier];
    const std::size_t count = curve.points.size();
    // The ends are the last two points of a curve: 0 and 1 of a line, 1 and 2 of an arc, whose
    // centre comes first. A full circle has one point and so no ends.
    if (count > 1 && (ratio == 0 || ratio == 1)) return AddPlace(curve.points[ratio == 0 ? count - 2 : count - 1]);
    Curve mark{.kind = Curve::Mark, .points = curve.points, .carrier = carrier};
    // Its own point goes before those of the carrier, because AddElement and AddDrawn read
    // points.front() as the place of a mark.
    mark.points.insert(mark.points.begin(), AddPoint(QORMathPoint2D(place), !curve.element));
    return AddCurve(std::move(mark));
  }

  void FollowAll() {
    // This comes to an end because a known element isn't queued again and constraints_ lets each
    // constraint in once.
    while (!unfollowed_.empty()) {
      const QORFeature* element = unfollowed_.back();
      unfollowed_.pop_back();
      Follow(*element);
    }
  }
  // Nothing need be measured from the one in both blades of scissors.
  void AddRivets() {
    if (plan_.values.empty() || plan_.values.front().kind != Value::Angle) return;
    const auto& [first, second] = plan_.values.front().curves;
    const int ring = plan_.curves[first].ring, other = plan_.curves[second].ring;
    // Scissors need two separate outlines, one for each line of the angle.
    if (ring < 0 || other < 0 || ring == other) return;
    const QORBaseUnknown_var view = view_;
    for (const QORBaseUnknown_var& drawn : QORFields(view).GetObjects("_FtrList")) {
      const QORFeature* const hole = QORFeature::Of(drawn);
      if (!hole || !hole->IsAKindOf("2DCircle") || plan_.FindCurve(hole) >= 0) continue;
      const std::vector<double> data = QORFields(drawn).GetReals("Data");
      if (data.size() < 5 || data[3] != data[4]) continue;
      const QORMathPoint2D centre = plan_.FromSheet(QORMathPoint2D(data.data()));
      // The rings stay as they are during this loop, since ring and other are indices into them;
      // FollowMore renews them afterwards.
      if (plan_.IsInside(centre, plan_.rings[ring]) && plan_.IsInside(centre, plan_.rings[other])) AddElement(drawn);
    }
    FollowMore();
  }
  void FollowMore() {
    if (unfollowed_.empty()) return;
    FollowAll();
    plan_.rings.clear();
    plan_.FindRings();
  }
  // What lies alike on both sides of a centre line of its own is as good as measured from that, also a hole that
  // nothing else leads to.
  void AddTies() {
    const bool isDrivable = plan_.isDrivable;
    for (QORFeature* const element : QORListAboutLines(plan_)) AddElement(element);
    FollowMore();
    plan_.isDrivable = isDrivable;  // whatever is wrong with these, the value can do without them
    // Following may have added values of constraints, so the count is taken after it: from this
    // index on, values are ties.
    plan_.firstTie = plan_.values.size();
    for (const auto& [line, point] : QORFindTies(plan_)) {
      Value tie;
      tie.curves[0] = line;
      tie.curves[1] = AddPlace(point);
      const auto gap = plan_.FindGap(tie);
      tie.way = gap->way;
      // A tie asks for the gap as it is now, so that it holds what is drawn.
      tie.wanted = gap->length;
      AddValue(tie);
    }
  }
  // A fixed point leads on to the curves that are joined in it: they may still have to turn about it together.
  void Follow(const QORFeature& element) {
    const bool isFixed = QORFields(&element).GetInt("Fixed");
    static const QORUnicodeString* const elements = QORAttributeKey::Find("elts")->name;
    for (const QORFeature::Pointer& pointer : QORFeature::Pointing(&element)) {
      // This compares addresses, not text, and so relies on equal key names sharing one string.
      if (pointer.key->name == elements) {
        const QORConstraintRecord constraint(pointer.holder);
        // One that has lost an element holds nothing any more.
        if (!isFixed && constraint.IsComplete()) AddConstraint(constraint, {});
      } else if (pointer.holder->IsAKindOf("SketchElement")) {
        AddElement(pointer.holder);
      }
    }
  }

  // ---- Constraints

  void AddConstraint(const QORConstraintRecord& record, std::optional<double> given) {
    // Entered even if it isn't driving, so that no constraint is looked at twice. Its elements
    // lead back to it, and the asked one would otherwise come again with its stored value beside
    // the typed one.
    if (!constraints_.insert(&record.Fields().Record()).second || !record.IsDriving()) return;
    const std::vector<double> values = record.GetValues();
    const QORCstElements measured = record.GetMeasured();
    if (values.empty()) return;
    Value value;
    value.constraint = &record.Fields().Record();
    value.direction = measured.direction;
    int count = 0;
    for (const QORBaseUnknown_var& element : measured.elements) {
      if (!element || count == 2) break;
      const int curve = AddElement(element);
      // Without one of its elements the constraint adds no value; for the asked one, Read then
      // finds the plan empty and not drivable.
      if (curve < 0) return;
      value.curves[count++] = curve;
    }
    if (count == 0) return;
    const double wanted = given.value_or(values.front());
    // The stored value goes along with the wanted one, as ChooseSide compares the drawing with
    // what held before.
    if (Complete(value, record, values.front(), wanted)) {
      AddValue(value);
    } else if (given || !record.Holds()) {
      plan_.isDrivable = false;
    }
  }

  void AddValue(const Value& value) {
    for (const int curve : value.curves)
      if (curve >= 0) plan_.curves[curve].values.push_back(static_cast<int>(plan_.values.size()));
    plan_.values.push_back(value);
  }

  // False: it can't have that value, however its elements move.
  bool Complete(Value& value, const QORConstraintRecord& record, double stored, double wanted) {
    const Curve& first = plan_.curves[value.curves[0]];
    const bool isAlone = value.curves[1] < 0;
    switch (record.GetKind()) {
      case CstRadius:
      case Cst8:
        value.kind = Value::Radius;
        value.wanted = wanted;
        // A radius belongs to one curve, whatever else the constraint names.
        value.curves[1] = -1;
        return first.kind == Curve::Circle && wanted >= Tolerance.length;
      case CstAngle: {
        const auto turn = QORFindTurn(record.GetGeometry(), wanted, record.GetSide().value_or(0));
        if (isAlone || !turn) return false;
        value.kind = Value::Angle;
        // The present angle plus the turn still needed: lines at 0.5 radians with a turn of 0.2
        // want 0.7.
        value.wanted = plan_.SpanOf(first).GetAngleTo(plan_.SpanOf(plan_.curves[value.curves[1]])) + *turn;
        return true;
      }
      case CstLength:
        if (isAlone) {
          if (first.kind != Curve::Line || wanted < Tolerance.length) return false;
          // A copy, because AddPlace may grow the curves and leave first dangling.
          const std::vector<int> ends = first.points;
          for (const int i : {0, 1}) value.curves[i] = AddPlace(ends[i]);
        }
        [[fallthrough]];
      case CstDistance:
        // Asks for the second curve anew rather than isAlone, since a lone line has just been
        // replaced by its two ends. A distance may be zero, a line's length may not.
        return value.curves[1] >= 0 && wanted >= 0 && ChooseSide(value, record, stored, wanted);
      default:
        return false;
    }
  }

  // The side on which the second element lies belongs to the constraint. Where the value holds the elements tell it,
  // also when they were mirrored.
  bool ChooseSide(Value& value, const QORConstraintRecord& record, double stored, double wanted) const {
    auto gap = plan_.FindGap(value);
    if (!gap) return false;
    if (plan_.IsBetweenLines(value)) {  // they may still cross: it is the middle that lies on a side
      const Curve &first = plan_.curves[value.curves[0]], &second = plan_.curves[value.curves[1]];
      const QORMathDirection2D line = plan_.SpanOf(first);
      // With the first line along y = 0 and the second from (0, -1) to (10, 3), the middle is at y
      // = 1 and so above, though one end is below.
      gap =
          QORFindGap(plan_.PlaceOf(first), plan_.PlaceOf(second) + 0.5 * plan_.SpanOf(second), &line, value.direction);
    }
    const bool isApart = std::abs(gap->length) > Exact;
    // With 20 stored, a gap of -20 is true: the drawing tells the side, and the recorded one isn't
    // asked.
    const bool isTrue = isApart && std::abs(std::abs(gap->length) - stored) < Exact;
    std::optional<double> side;
    if (!isTrue) side = record.GetSide();
    value.way = isApart || !side ? gap->way : QORMathDirection2D(std::cos(*side), std::sin(*side));
    if (plan_.IsBetweenPoints(value)) {
      const auto former = isTrue ? std::nullopt : record.FindFormerWay();
      // The former way counts if the points now coincide or lie the opposite way, unless it or the
      // wanted distance is next to nothing.
      if (former && std::min(former->Norm(), wanted) > Exact && (!isApart || *former * value.way < 0)) {
        value.way = *former;
        if (plan_.IsFixed(plan_.curves[value.curves[1]].points[0])) {  // that of the part comes first
          std::swap(value.curves[0], value.curves[1]);
          // The way runs from the first element to the second, so it turns round with the swap.
          value.way = -value.way;
        }
      }
      // Between points the way carries the side, and the distance stays positive.
      value.wanted = wanted;
      return true;
    }
    value.way = gap->way;
    const double sense = side ? std::cos(*side) : isApart ? gap->length : 1;
    // Here the sign carries the side: a wanted 25 with a true gap of -20 becomes -25, and so it
    // does with a recorded side of pi, whose cosine is -1. With neither side nor gap it is
    // positive.
    value.wanted = std::copysign(wanted, sense);
    return true;
  }

  const QORIView_var view_;
  QORPlan plan_;
  std::unordered_set<const QORFeature*> constraints_;
  // Elements already in the plan whose pointers haven't been read yet.
  std::vector<const QORFeature*> unfollowed_;
};

}  // namespace

// Without a value, the constraint is read with its stored one.
QORPlan QORReadPlan(const QORBaseUnknown_var& constraint, std::optional<double> value) {
  const QORConstraintRecord record(constraint);
  return Reader(record).Read(record, value);
}
