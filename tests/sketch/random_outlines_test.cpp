// Outlines with round corners and round ends, drawn at random and typed into at random. Each knows by its own
// arithmetic where its points belong, whether anybody has dimensioned them or not.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <random>

#include "host/runtime/system.h"
#include "tests/sketch/plan_scene.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;
using Place = std::function<QORMathPoint2D()>;

// A closed way round.
bool CrossesItself(const std::vector<QORMathPoint2D>& places) {
  // Two edges cross if the ends of each lie on different sides of the other's line. One direction
  // alone is not enough, as the line of an edge goes on beyond its ends.
  const std::size_t count = places.size();
  const auto areApart = [&](std::size_t edge, std::size_t other) {  // the ends of the other, by the line of the edge
    const QORMathPoint2D& start = places[edge];
    const QORMathVector2D span = places[(edge + 1) % count] - start;
    return (Cross(span, places[other] - start) > 0) != (Cross(span, places[(other + 1) % count] - start) > 0);
  };
  // Neighbours share a corner and are left out. With four places the pairs are 2 with 0 and 3 with
  // 1. The last edge starts at k = 1 because it is a neighbour of edge 0, too.
  for (std::size_t i = 2; i < count; ++i)
    for (std::size_t k = i + 1 == count; k + 1 < i; ++k)
      if (areApart(i, k) && areApart(k, i)) return true;
  return false;
}

// In the sense in which the outline is drawn: counter-clockwise around the drawn surface.
enum Sense { Left, Right };

// A derived outline draws itself in its constructor and keeps its own numbers. Points made with
// Point come with a function that computes their place from these numbers, and a size points at
// the number it stands for. TypeOne changes one number, lets GetRoomWith tell whether the outline
// can still exist, types the same value into the sketch and compares. All random numbers come from
// one generator, so one more Choose or Number shifts whatever is drawn after it.
class Outline : public PlanScene {
 public:
  explicit Outline(unsigned seed) : random_(seed) {
    // At the multiples of 90 degrees level and upright edges stay along the axes of the plan, at
    // 30, 45 and 117 they do not. The same outline is thus tried with and without them.
    constexpr double turns[] = {0, 90, 180, 270, 30, 45, 117};
    turn_ = turns[Choose(7)] * QORDegreeToRadian;
    shift_ = {Number(-100, 100), Number(-100, 100)};
  }
  virtual ~Outline() = default;

  // The order is that of the texts and columns in KeepWhatNobodyTyped, and Count gives the size of
  // its table. Inside the class Right means this result, which is why the sense is written
  // Sense::Right.
  enum Result { Right, Crooked, RefusedWrongly, TakenWrongly, ElsewhereThanExpected, NoReason, Count };
  // One value. Unless the result is right the outline is of no use any more.
  virtual Result TypeOne() {
    // There has to be at least one size, which the test makes sure of with HasSizes.
    const Size& size = sizes_[Choose(sizes_.size())];
    const double before = *size.value, typed = std::round(10 * Number(size.low, size.high)) / 10;
    // This already writes the typed value into the outline's own numbers. Whoever leaves the value
    // out of the sketch, or finds it refused, has to call Undo.
    const auto room = GetRoomWith(size, typed);
    // Close to the limit rounding may decide either way, so the sketch is not even asked. It
    // counts as right, and the outline can be used for the next value.
    if (!room || std::abs(*room) < 0.2) {  // nobody can tell
      Undo(size, before);
      return Right;
    }
    told = std::string(size.name) + " " + std::to_string(before) + " becomes " + std::to_string(typed);
    // Error lines are counted below, and only those of this value may count.
    QORLog::Clear();
    size.constraint->SetValue(typed);
    // Whether the value was taken is read back from the constraint. After a refusal the old
    // numbers are put back, so the check of the places then demands that nothing has moved.
    const bool isTaken = std::abs(Get(size.constraint) - typed) < Near;
    if (!isTaken) Undo(size, before);
    if (!IsSound()) {
      return Crooked;
    }
    // Room means that the value has to be taken, and no room that it has to be refused.
    if (isTaken != (*room > 0)) return isTaken ? TakenWrongly : RefusedWrongly;
    // Places are compared where they lie in the plan but told in the outline's own coordinates, in
    // which the shapes below are written.
    for (const Expected& each : expected_)
      if (const QORMathPoint2D is = At(each.point), wanted = InView(each.get()); is.DistanceTo(wanted) > Near) {
        const QORMathPoint2D local = FromView(is), own = each.get();
        told += std::string(": ") + each.name + " at " + std::to_string(local.x) + ", " + std::to_string(local.y) +
                " instead of " + std::to_string(own.x) + ", " + std::to_string(own.y);
        return ElsewhereThanExpected;
      }
    // A refusal has to be explained by exactly one line in the log.
    return isTaken || QORLog::Lines("error").size() == 1 ? Right : NoReason;
  }
  bool HasSizes() const { return !sizes_.empty(); }
  // To be called before the first value is typed: the first IsSound notes how the joints were
  // drawn, and a later start would take a spoilt outline for the right one.
  bool IsDrawnRight() const {
    return IsSound() && std::ranges::all_of(expected_, [this](const Expected& each) {
             return At(each.point).DistanceTo(InView(each.get())) < Near;
           });
  }
  std::string told;

 protected:
  // The value is a pointer to the outline's own number, so that number must not move in memory
  // while the size exists. Typed values are drawn between low and high. Only plates set from and
  // to, the edges between which a distance lies; elsewhere they stay -1.
  struct Size {
    const char* name;
    QORICst_var constraint;
    double *value, low, high;
    int from = -1, to = -1;
  };

  // How much more there is than needed, with this value and what follows from it. Nothing: not to be told.
  virtual std::optional<double> GetRoomWith(const Size& size, double typed) {
    *size.value = typed;
    return GetRoom();
  }
  virtual void Undo(const Size& size, double before) { *size.value = before; }
  // Above 0 the outline can exist, below 0 it cannot. An outline returns 0 where it does not want
  // to decide, since TypeOne skips whatever is closer to 0 than 0.2.
  virtual double GetRoom() const = 0;

  double Number(double low, double high) { return std::uniform_real_distribution(low, high)(random_); }
  // From 0 to count - 1. The count has to be at least 1, or the range would be empty.
  int Choose(std::size_t count) { return std::uniform_int_distribution(0, static_cast<int>(count) - 1)(random_); }

  // ---- Drawing, in places of its own

  QORMathPoint2D InView(const QORMathPoint2D& place) const { return place.Rotated({}, turn_) + shift_; }
  // The reverse of InView in the reverse order: first the shift is taken off, then the turn.
  QORMathPoint2D FromView(const QORMathPoint2D& place) const { return (place - shift_).Rotated({}, -turn_); }
  // The function is kept, not its result, so the place follows later changes of the numbers. Such
  // functions hold the address of the outline, which therefore must not be copied or moved.
  Element Point(const char* name, const Place& get) {
    const Element point = PlanScene::Point(InView(get()));
    expected_.push_back({name, point, get});
    return point;
  }
  Element Join(const Element& start, const Element& end) { return Note(PlanScene::Join(start, end), start, end); }
  // The sketch draws arcs counter-clockwise. One that turns right along the outline gets its ends
  // swapped, and Note is told the swapped ones, so that the first end belongs to the start angle.
  Element Arc(Element start, Element end, const Element& centre, Sense sense) {
    if (sense == Sense::Right) std::swap(start, end);
    return Note(PlanScene::Arc(start, end, centre), start, end);
  }
  Element Hole(const Element& centre, double radius) {
    holes_.push_back({PlanScene::Hole(centre, radius), centre});
    return holes_.back().first;
  }

  void Drive(const char* name, int kind, const Element& first, const Element& second, double& value, double low,
             double high, int from = -1, int to = -1) {
    // A size only measures at first. If the outline's own number differs from what the sketch
    // measures, its arithmetic or the drawing is wrong before anything is typed.
    const QORICst_var made = PlanScene::Drive(kind, first, second);
    sizes_.push_back({name, made, &value, low, high, from, to});
    EXPECT_NEAR(Get(made), value, Near) << name;
  }

  // Whether all is joined as it was drawn.
  bool IsSound() const {
    const auto isClosed = [](const End& end) { return GetPlace(end).DistanceTo(At(end.point)) < Near; };
    const auto isRound = [](const std::pair<Element, Element>& hole) {
      return At(hole.first).DistanceTo(At(hole.second)) < Near;
    };
    // Taken once, from the first call, and compared from then on. The curves are asked in the
    // order in which they were drawn, so equal positions in the list mean the same fact.
    if (facts_.empty()) facts_ = DescribeJoints();
    return std::ranges::all_of(ends_, isClosed) && std::ranges::all_of(holes_, isRound) && DescribeJoints() == facts_;
  }

  std::vector<Size> sizes_;

 private:
  struct Expected {
    const char* name;
    Element point;
    Place get;
  };
  // One end of a curve together with the point it was joined to. The curve may lose that point,
  // and IsSound would see it.
  struct End {
    Element curve, point;
    bool isEnd;
  };

  Element Note(const Element& curve, const Element& start, const Element& end) {
    ends_.push_back({curve, start, false});
    ends_.push_back({curve, end, true});
    return curve;
  }

  // ---- What the outline is, told by the curves as they are drawn

  static QORMathPoint2D GetPlace(const End& end) {
    // Four numbers are a line, as the x and y of its start and its end. Otherwise they are the
    // centre, the radius and the start and end angles in radians.
    const std::vector<double> data = QORFields(end.curve).GetReals("Data");
    if (data.size() == 4) return QORMathPoint2D(&data[end.isEnd ? 2 : 0]);
    const double radians = data[end.isEnd ? 4 : 3];
    return {data[0] + data[2] * std::cos(radians), data[1] + data[2] * std::sin(radians)};
  }
  // The direction of travel from start to end, of length 1. An arc runs counter-clockwise, so at
  // the angle 0, to the right of its centre, it leads straight up.
  static QORMathVector2D GetDirection(const End& end) {
    const std::vector<double> data = QORFields(end.curve).GetReals("Data");
    if (data.size() == 4) return Unit(QORMathPoint2D(&data[2]) - QORMathPoint2D(&data[0]));
    const double radians = data[end.isEnd ? 4 : 3];
    return {-std::sin(radians), std::cos(radians)};
  }
  // For each end it notes whether its line is upright or level, and for each other curve at the
  // same point whether they touch smoothly and lead the same way. These are kept rather than
  // demanded: a smooth joint with a swapped arc gives opposite directions, and that has to stay so
  // as well.
  std::vector<bool> DescribeJoints() const {
    std::vector<bool> facts;
    // Both directions have length 1, so this is the sine of the angle between them, or to an axis.
    constexpr double Straight = 1e-7;
    for (const End& one : ends_) {
      const QORMathVector2D way = GetDirection(one);
      const bool isLine = QORFields(one.curve).GetReals("Data").size() == 4;
      facts.push_back(isLine && std::abs(way.x) < Straight);
      facts.push_back(isLine && std::abs(way.y) < Straight);
      for (const End& other : ends_)
        if (one.curve != other.curve && one.point == other.point) {
          const bool isTangent = std::abs(Cross(way, GetDirection(other))) < Straight;
          facts.push_back(isTangent);
          facts.push_back(isTangent && way * GetDirection(other) > 0);
        }
    }
    return facts;
  }
  std::mt19937 random_;
  double turn_;
  QORMathVector2D shift_;
  std::vector<Expected> expected_;
  std::vector<End> ends_;
  std::vector<std::pair<Element, Element>> holes_;
  mutable std::vector<bool> facts_;
};

// Level and upright edges, some corners of them round or chamfered. Some distances between edges are given, without
// loops.
class Plate : public Outline {
 public:
  // Edge i leads from corner i to corner i + 1. Each shape begins with a level edge and then
  // alternates, so even edges are level and odd ones upright. Corner i lies between edges i - 1
  // and i.
  explicit Plate(unsigned seed) : Outline(seed) {
    static const std::vector<std::vector<QORMathPoint2D>> shapes = {
        {{0, 0}, {100, 0}, {100, 60}, {0, 60}},
        {{0, 0}, {100, 0}, {100, 30}, {40, 30}, {40, 80}, {0, 80}},
        {{0, 0}, {120, 0}, {120, 80}, {90, 80}, {90, 30}, {30, 30}, {30, 80}, {0, 80}},
        {{0, 0},    {300, 0},  {300, 80}, {270, 80}, {270, 30}, {240, 30}, {240, 80}, {210, 80},
         {210, 30}, {180, 30}, {180, 80}, {150, 80}, {150, 30}, {120, 30}, {120, 80}, {90, 80},
         {90, 30},  {60, 30},  {60, 80},  {30, 80},  {30, 30},  {0, 30}}};
    const std::vector<QORMathPoint2D>& shape = shapes[Choose(shapes.size())];
    count_ = static_cast<int>(shape.size());
    for (int i = 0; i < count_; ++i) {
      const QORMathVector2D span = shape[(i + 1) % count_] - shape[i];
      // An edge needs just its sense and one offset, y if level and x if upright. In the second
      // shape edge 2 runs from (100, 30) to (40, 30), which gives the sense -1 and the offset 30.
      senses_.push_back(span.x + span.y > 0 ? 1 : -1);
      offsets_.push_back(i % 2 ? shape[i].x : shape[i].y);
      // A radius of 0 stands for a sharp corner throughout the class.
      radii_.push_back(Choose(2) ? std::round(Number(4, 10)) : 0);
    }
    std::vector<Element> arriving, leaving, lines, arcs(count_);
    for (int i = 0; i < count_; ++i) {
      // Gives the function for a point one radius away from corner i, back along the edge that
      // arrives or on along the one that leaves.
      const auto onEdge = [this, i](int edge, int sense) {
        return [this, i, edge, sense] { return GetCorner(i) + sense * radii_[i] * GetWay(edge); };
      };
      const int last = (i + count_ - 1) % count_;
      arriving.push_back(Point("arc's start", onEdge(last, -1)));
      // At a sharp corner both names mean the same point, so the two edges are really joined
      // there.
      leaving.push_back(radii_[i] > 0 ? Point("arc's end", onEdge(i, 1)) : arriving[i]);
      if (radii_[i] == 0) continue;
      // The radius then tells how much is cut off either edge. With no arc in arcs[i] it gets no
      // size below.
      if (Choose(4) == 0) {  // a chamfer
        Join(arriving[i], leaving[i]);
        continue;
      }
      // One radius back along the arriving edge and one along the leaving edge. At the corner (0,
      // 0) of the rectangle, where the way turns from down to right, that is (r, r).
      const Element centre =
          Point("arc's centre", [this, i, last] { return GetCorner(i) + radii_[i] * (GetWay(i) - GetWay(last)); });
      arcs[i] = Arc(arriving[i], leaving[i], centre, Cross(GetWay(last), GetWay(i)) > 0 ? Sense::Left : Sense::Right);
      if (Choose(4) == 0) Hole(centre, 2);
    }
    // Only now, as an edge ends at the first point of the next corner.
    for (int i = 0; i < count_; ++i) lines.push_back(Join(leaving[i], arriving[(i + 1) % count_]));
    isFixed_.assign(count_, false);
    // A held corner holds the offsets of both edges that meet in it.
    if (const int corner = Choose(count_); radii_[corner] == 0 && Choose(2)) {
      Fix(arriving[corner]);
      isFixed_[corner] = isFixed_[(corner + count_ - 1) % count_] = true;
    }
    // The high limit of 60 brings in radii that do not fit, so refusals are tried as well.
    for (int i = 0; i < count_; ++i)
      if (arcs[i] && Choose(3)) Drive("corner", CstRadius, arcs[i], {}, radii_[i], 1, Choose(2) ? 15 : 60);
    std::vector<int> groups;
    // Edges already tied to each other by distances have the same group. A further distance within
    // a group would close a loop and is left out.
    for (int i = 0; i < count_; ++i) groups.push_back(i);
    // The sizes point into this list. At most count_ - 1 distances are added, so it never has to
    // grow and move them.
    distances_.reserve(count_);
    for (int i = Choose(count_); i > 0; --i) {
      // An even number of edges further on, from 2 to count_ - 2, so the other edge is parallel
      // and never the same one.
      const int from = Choose(count_), to = (from + 2 * (1 + Choose(count_ / 2 - 1))) % count_;
      const double distance = std::abs(offsets_[to] - offsets_[from]);
      if (groups[from] == groups[to] || distance < 1) continue;
      // The casts make copies. Replace takes both values by reference, and a reference into the
      // list would change while the list is being replaced.
      std::ranges::replace(groups, int(groups[to]), int(groups[from]));
      distances_.push_back(distance);
      // Between two edges that are two steps apart lies one edge, and with sharp corners at both
      // ends its length is their distance. So the same number may be given as a length of that
      // edge.
      const int between = (from + 1) % count_;
      const bool isLength = to == (from + 2) % count_ && radii_[between] == 0 && radii_[to] == 0 && Choose(2);
      Drive(isLength ? "length" : "distance", isLength ? CstLength : CstDistance, lines[isLength ? between : from],
            isLength ? Element() : lines[to], distances_.back(), 0.6 * distance, 1.5 * distance, from, to);
    }
  }

 private:
  // A corner takes x from the upright one of its two edges and y from the level one. Moving one
  // offset therefore moves both ends of that edge and keeps all edges along the axes.
  QORMathPoint2D GetCorner(int i) const {
    const int last = (i + count_ - 1) % count_;
    return {offsets_[i % 2 ? i : last], offsets_[i % 2 ? last : i]};
  }
  QORMathVector2D GetWay(int edge) const {
    return edge % 2 ? QORMathVector2D(0, senses_[edge]) : QORMathVector2D(senses_[edge], 0);
  }
  // A corner with a radius gives two places, its first and its last point, and a sharp one gives a
  // single place.
  std::vector<QORMathPoint2D> GetWayRound() const {  // straight across its corners
    std::vector<QORMathPoint2D> places;
    for (int i = 0; i < count_; ++i) {
      const QORMathPoint2D corner = GetCorner(i);
      places.push_back(corner - radii_[i] * GetWay((i + count_ - 1) % count_));
      if (radii_[i] > 0) places.push_back(corner + radii_[i] * GetWay(i));
    }
    return places;
  }
  // The shortest straight that is left between the corners. An edge of 30 between radii of 10 and
  // 4 has 16 to spare. As the senses stay as drawn, an edge that would run backwards counts
  // negative.
  double GetRoom() const override {
    double room = HUGE_VAL;
    for (int i = 0; i < count_; ++i) {
      const int next = (i + 1) % count_;
      room = std::min(room, (GetCorner(next) - GetCorner(i)) * GetWay(i) - radii_[i] - radii_[next]);
    }
    return room;
  }

  std::optional<double> GetRoomWith(const Size& size, double typed) override {
    // A distance may move many edges, so Undo needs all offsets. They are noted before the first
    // return, because TypeOne also calls Undo when nothing can be told.
    before_ = offsets_;
    if (size.from < 0) {
      const auto room = Outline::GetRoomWith(size, typed);
      return CrossesItself(GetWayRound()) ? std::nullopt : room;
    }
    if (HasWallsAlong(size.from)) return {};
    // The gap has a sign and keeps it. From -50 to a typed 60 the step is -60 + 50 = -10.
    const double gap = offsets_[size.to] - offsets_[size.from], step = std::copysign(typed, gap) - gap;
    *size.value = typed;
    // An edge gets longer at the end that less holds, and a notch or its floor moves rather than the plate.
    const auto getHold = [&](int end, int otherEnd) {
      // The pair is compared by its first part, how many edges lie in line and how many distances
      // begin there. Only if these are equal does it count that the outline goes on behind that
      // end.
      const auto count = ListInLine(end).size() + std::ranges::count_if(sizes_, [end](const Size& each) {
                           return each.name == std::string("distance") && each.from == end;
                         });
      const bool goesOnBehind = std::ranges::any_of(ListInLine((size.from + 1) % count_), [&](int other) {
        return (GetReach(other).first - offsets_[end]) * (offsets_[end] - offsets_[otherEnd]) > 0;
      });
      return std::pair(count, !goesOnBehind);
    };
    // True of an edge that runs against the one between the two ends, as both neighbours do where
    // an arm sticks out.
    const auto turnsBack = [&](int edge) { return GetWay(edge) * GetWay((size.from + 1) % count_) < 0; };
    const auto isTipAtFirst = [&] {  // of an arm, which moves rather than what sizes lead to behind its other end
      return turnsBack((size.from + count_ - 1) % count_) && turnsBack((size.to + 1) % count_) &&
             CountMeasured(size, size.to) > CountMeasured(size, size.from);
    };
    const auto first = getHold(size.from, size.to), second = getHold(size.to, size.from);
    // Normally the second edge moves. For a length it is the first one if the second is held more,
    // or if both are held alike and the first is the tip of an arm.
    bool isReversed = size.name == std::string("length") && (second > first || (second == first && isTipAtFirst()));
    // If the edge that would stay is a floor between the others, the choice is turned round, so
    // that the floor moves.
    isReversed = isReversed != (isReversed ? IsBetween(size.to, size.from) : IsBetween(size.from, size.to));
    // The preferred end comes first, then the other one. Only if both are held when edges in one
    // line stay together are they tried again with nothing but the sizes to hold them.
    for (const auto& [isSecond, spreading] :
         {std::pair(!isReversed, InLine), {isReversed, InLine}, {!isReversed, BySizes}, {isReversed, BySizes}}) {
      const auto moving = FindMoving(size, isSecond ? size.to : size.from, isSecond ? size.from : size.to, spreading);
      if (moving.empty()) continue;
      // Edges in one line that would be parted, though the typed distance does not lead to them,
      // leave it open what the sketch does.
      for (int i = 0; i < count_; ++i)
        for (const int other : ListInLine(i))
          if (moving[i] != moving[other] && !LeadsTo(size, i)) return {};  // which of its edges go along?
      // Moving the second edge by the step, or the first one by the step the other way, changes
      // their distance alike.
      for (int i = 0; i < count_; ++i)
        if (moving[i]) offsets_[i] += isSecond ? step : -step;
      if (GetRoom() > 0.2 && !CrossesItself(GetWayRound())) return 1;
      return {};  // what would be crushed goes along, or it is refused
    }
    // Each end is held in each way, so the value has to be refused.
    return -1;
  }
  void Undo(const Size& size, double before) override {
    Outline::Undo(size, before);
    offsets_ = before_;
  }
  // The edges that go along with that one, as they keep their distances.
  std::size_t CountMeasured(const Size& typed, int edge) const {
    // The list grows while it is read, hence the index. From the sum of both edges the one already
    // reached is taken off: a size between 2 and 6 leads from 6 to 2 + 6 - 6 = 2.
    std::vector<int> reached = {edge};
    for (std::size_t i = 0; i < reached.size(); ++i)
      for (const Size& size : sizes_)
        if (&size != &typed && (size.from == reached[i] || size.to == reached[i]))
          if (const int other = size.from + size.to - reached[i]; !std::ranges::count(reached, other))
            reached.push_back(other);
    return reached.size();
  }
  // So thin that they stay as they are, and others move.
  bool HasWallsAlong(int edge) const {
    // Two parallel edges count if they lie side by side for more than four times their distance. A
    // floor of 60 over 14 of material does, as 60 > 56, and over 30 it does not. A rectangle is
    // left out.
    if (count_ == 4) return false;
    for (int i = edge % 2; i < count_; i += 2)
      for (int k = edge % 2; k < i; k += 2) {
        const auto [start, end] = GetReach(i);
        const auto [low, high] = GetReach(k);
        if (std::min(end, high) - std::max(start, low) > 4 * std::abs(offsets_[i] - offsets_[k])) return true;
      }
    return false;
  }
  std::vector<int> ListInLine(int edge) const {
    std::vector<int> others;
    for (int i = edge % 2; i < count_; i += 2)
      if (i != edge && std::abs(offsets_[i] - offsets_[edge]) < Near) others.push_back(i);
    return others;
  }
  // Smaller end first, whichever way the edge runs.
  std::pair<double, double> GetReach(int edge) const {
    const QORMathPoint2D start = GetCorner(edge), end = GetCorner((edge + 1) % count_);
    return edge % 2 ? std::minmax({start.y, end.y}) : std::minmax({start.x, end.x});
  }
  // Of all edges in one line with it.
  std::pair<double, double> GetReachInLine(int edge) const {
    // From the outermost end to the outermost end, with the gaps between these edges included.
    auto [start, end] = GetReach(edge);
    for (const int other : ListInLine(edge)) {
      start = std::min(start, GetReach(other).first);
      end = std::max(end, GetReach(other).second);
    }
    return {start, end};
  }
  // As a floor lies between the edges on both sides of its notch.
  bool IsBetween(int floor, int edge) const {
    const auto [low, high] = GetReachInLine(floor);
    const auto [start, end] = GetReachInLine(edge);
    // The drawn surface lies to the left of an edge: above a level one that runs right, at smaller
    // x beside an upright one that runs up. So isFilled tells whether there is surface on the side
    // on which the other edge lies.
    const bool isAbove = offsets_[edge] > offsets_[floor], isFilled = (senses_[floor] > 0) == (isAbove != floor % 2);
    return !ListInLine(edge).empty() &&
           ((start < low - Near && end > high + Near) || (!isFilled && IsOppositeAll(floor, edge)));
  }
  // As the lower edge of a plate lies opposite all the upper ones. Between these the outline leads on, past the lower
  // edge or through a notch.
  bool IsOppositeAll(int lower, int edge) const {
    const auto [low, high] = GetReach(lower);
    const double height = offsets_[edge] - offsets_[lower];
    // Positive towards the other edge, so only edges between the two offsets are within, those in
    // line with either included.
    const auto isWithin = [&](int i) {
      const double above = std::copysign(1, height) * (offsets_[i] - offsets_[lower]);
      return above > -Near && above < std::abs(height) + Near;
    };
    // Walks along the parallel edges from there, in both directions, and stops at the first one
    // outside the band. An edge in line that is not reached is joined only by a way round outside.
    std::vector<bool> isJoined(count_);
    for (const int step : {2, count_ - 2})
      for (int i = edge, left = count_; left > 0 && isWithin(i); i = (i + step) % count_, --left) isJoined[i] = true;
    if (!std::ranges::all_of(ListInLine(edge), [&](int other) { return isJoined[other]; })) return false;
    std::vector<int> upper = ListInLine(edge);
    upper.push_back(edge);
    return std::ranges::all_of(upper, [&, low = low, high = high](int each) {
      const auto [first, last] = GetReach(each);
      return low < (first + last) / 2 && (first + last) / 2 < high;
    });
  }
  // As the shoulders of a slot that is wider below do, and the tops of a comb: nothing stands between them outside.
  bool SeesOthers(int edge) const {
    const auto [start, end] = GetReachInLine(edge);
    // Away from the surface, the opposite of the side described in IsBetween.
    const int outwards = edge % 2 ? senses_[edge] : -senses_[edge];
    // A hair outside the edge. A crossing edge that cuts this level between the outermost ends
    // stands in the way.
    const double level = offsets_[edge] + outwards * 1e-3;
    for (int i = (edge + 1) % 2; i < count_; i += 2) {
      const auto [low, high] = std::minmax({offsets_[(i + count_ - 1) % count_], offsets_[(i + 1) % count_]});
      if (low < level && level < high && start < offsets_[i] - Near && offsets_[i] + Near < end) return false;
    }
    return true;
  }
  // Also to the edges in one line with its own.
  bool LeadsTo(const Size& distance, int edge) const {
    // The parity comes first: an x and a y may be equal by chance.
    return edge % 2 == distance.from % 2 && (std::abs(offsets_[edge] - offsets_[distance.from]) < Near ||
                                             std::abs(offsets_[edge] - offsets_[distance.to]) < Near);
  }
  // Edges that keep their distance go along, those in one line with them, and those that hang on nothing that stays.
  // Empty: it is held.
  enum Spreading { BySizes, InLine, AlongOutline };
  // Works in three passes: what is stuck because something holds it, what has to go along, and
  // what of the rest hangs on the staying edges. Callers rely on an empty result meaning held,
  // while otherwise there is one mark for each edge.
  std::vector<bool> FindMoving(const Size& typed, int moved, int held, Spreading holding) const {
    // Starts at the given edges and goes on to whatever is tied to them, but never enters a barred
    // one. Each kind of spreading includes those before it in the enum, so the order there
    // matters.
    const auto spread = [&](std::vector<int> reached, Spreading spreading, const std::vector<bool>& barred) {
      std::vector<bool> marks(count_);
      for (std::size_t i = 0; i < reached.size(); ++i) {
        const int edge = reached[i];
        if (barred[edge] || marks[edge]) continue;
        marks[edge] = true;
        for (const Size& size : sizes_)
          if (&size != &typed && (size.from == edge || size.to == edge)) reached.push_back(size.from + size.to - edge);
        // The ends of the typed distance do not draw along what is in line with them. That is
        // decided further down.
        if (spreading >= InLine && !LeadsTo(typed, edge)) {
          const std::vector<int> others = ListInLine(edge);
          reached.insert(reached.end(), others.begin(), others.end());
        }
        if (spreading == AlongOutline)
          reached.insert(reached.end(), {(edge + 2) % count_, (edge + count_ - 2) % count_});
      }
      return marks;
    };
    const std::vector<bool> none(count_);
    std::vector<int> staying = {held}, going = {moved};
    // Held edges across the movement have no say in it.
    for (int i = moved % 2; i < count_; i += 2)
      if (isFixed_[i]) staying.push_back(i);
    const std::vector<bool> stuck = spread(staying, holding, none);
    if (stuck[moved]) return {};
    const auto hasOwnSize = [&](int edge) {  // to what lies in one line with the one that is held
      return std::ranges::any_of(ListInLine(held), [&](int other) {
        return std::ranges::any_of(
            sizes_, [&](const Size& size) { return std::minmax(size.from, size.to) == std::minmax(edge, other); });
      });
    };
    // Edges in line with the moved one go along if the outline shows them as one side, unless they
    // are stuck or have a distance of their own to the held side.
    if (IsOppositeAll(held, moved) || IsBetween(held, moved) || SeesOthers(moved))
      for (const int other : ListInLine(moved))
        if (!stuck[other] && !hasOwnSize(other)) going.push_back(other);
    const std::vector<bool> needed = spread(going, InLine, stuck);
    for (const int other : ListInLine(held)) staying.push_back(other);
    // From the staying edges the outline is followed until it meets one that has to go. Whatever
    // is not reached hangs on the moving part. In the second shape, with edge 0 held and 4 moved,
    // edge 2 is reached first and stays.
    std::vector<bool> moving = spread(staying, AlongOutline, needed);
    // Only edges parallel to the moved one can move, since the offsets of the others are measured
    // along the other axis.
    for (int i = 0; i < count_; ++i) moving[i] = !moving[i] && i % 2 == moved % 2;
    return moving;
  }

  int count_;
  std::vector<int> senses_;  // of the edges, along their axis
  // Offsets are listed by edge, radii by corner.
  std::vector<double> offsets_, before_, radii_, distances_;
  std::vector<bool> isFixed_;
};

// Two round ends and the lines that touch both. With equal ends it is a slot.
class Lever : public Outline {
 public:
  // The hub lies at the origin and the tip on the x axis. In a slot small_ is not used after this:
  // GetSmall gives the radius of the hub for both ends.
  Lever(unsigned seed, bool isSlot) : Outline(seed), isSlot_(isSlot) {
    radius_ = Number(15, 25);
    small_ = isSlot ? radius_ : Number(6, 12);
    length_ = Number(60, 120);
    const Element hub = Point("hub", [] { return QORMathPoint2D(); }), tip = Point("tip", [this] { return GetTip(); });
    const Element lowerStart = Point("line's start", [this] { return GetTouch(0, radius_, -1); }),
                  lowerEnd = Point("line's end", [this] { return GetTouch(length_, GetSmall(), -1); }),
                  upperStart = Point("line's start", [this] { return GetTouch(length_, GetSmall(), 1); }),
                  upperEnd = Point("line's end", [this] { return GetTouch(0, radius_, 1); });
    const Element lower = Join(lowerStart, lowerEnd), narrow = Arc(lowerEnd, upperStart, tip, Sense::Left),
                  upper = Join(upperStart, upperEnd), wide = Arc(upperEnd, lowerStart, hub, Sense::Left);
    const bool hasHoles = Choose(2), hasLength = (!isSlot && !hasHoles) || Choose(2);  // else its end is a corner
    // Without holes the length is measured between the round ends themselves.
    const Element bore = hasHoles ? Hole(hub, 5) : wide, hole = hasHoles ? Hole(tip, 3) : narrow;
    if (Choose(3) == 0) Fix(hub);
    if (isSlot) width_ = 2 * radius_;
    // A slot gets its width or its radius, never both, as one follows from the other.
    if (isSlot && Choose(2))
      Drive("width", CstDistance, lower, upper, width_, 6, 60);
    else if (Choose(2))
      Drive("hub", CstRadius, wide, {}, radius_, isSlot ? 3 : 13, isSlot ? 30 : 60);
    if (!isSlot && Choose(2)) Drive("end", CstRadius, narrow, {}, small_, 4, 40);
    if (hasLength) Drive("length", CstDistance, bore, hole, length_, 5, 200);
  }

 private:
  double GetSmall() const { return isSlot_ ? radius_ : small_; }
  QORMathPoint2D GetTip() const { return {length_, 0}; }
  QORMathPoint2D GetTouch(double x, double radius, int side) const {
    // A line that touches both circles stands square to the radii that lead to it, and these lean
    // by this sine. Radii of 20 and 10 at a length of 100 give 0.1, so the hub is touched at (2,
    // 19.9) and (2, -19.9). The length has to exceed the difference of the radii, or the root
    // would be of a negative number.
    const double sine = (radius_ - GetSmall()) / length_;
    return {x + radius * sine, side * radius * std::sqrt(1 - sine * sine)};
  }
  std::optional<double> GetRoomWith(const Size& size, double typed) override {
    *size.value = typed;
    // Width and radius are two numbers for one thing, so whichever is typed takes the other with
    // it.
    if (isSlot_ && size.value == &width_) radius_ = width_ / 2;
    if (isSlot_ && size.value == &radius_) width_ = 2 * radius_;
    if (!isSlot_ && std::abs(radius_ - small_) < 0.2) return 0;  // it would become a slot
    return GetRoom();
  }
  // By the same way back, so that the other number of the pair is restored, too.
  void Undo(const Size& size, double before) override { GetRoomWith(size, before); }
  // Once the length is no more than the difference of the radii, one circle lies within the other
  // and no line touches both.
  double GetRoom() const override { return length_ - std::abs(radius_ - GetSmall()); }

  const bool isSlot_;
  double radius_, small_, length_, width_ = 0;
};

// Two holes with round ends about them, joined by arcs that touch both: hollow ones, or those of an oval.
class Link : public Outline {
 public:
  Link(unsigned seed, bool isHollow) : Outline(seed), way_(isHollow ? 1 : -1) {
    if (!isHollow) upper_ = std::round(Number(80, 300));
    if (!isHollow) lower_ = std::round(Number(80, 300));
    const Element left = Point("left hole", [] { return QORMathPoint2D(); }),
                  right = Point("right hole", [this] { return QORMathPoint2D(length_, 0); }),
                  above = Point("upper arc's centre", [this] { return GetCentre(1); }),
                  below = Point("lower arc's centre", [this] { return GetCentre(-1); });
    // The touching point lies on the line from the hole to the centre of the arc: towards that
    // centre if the arc is hollow, on the far side of the hole if it belongs to an oval.
    const auto touch = [this](bool isRight, int side) {
      return [this, isRight, side] {
        const QORMathPoint2D hole(isRight ? length_ : 0, 0);
        return hole + way_ * (isRight ? right_ : left_) * Unit(GetCentre(side) - hole);
      };
    };
    const Element points[] = {Point("touch", touch(false, -1)), Point("touch", touch(true, -1)),
                              Point("touch", touch(true, 1)), Point("touch", touch(false, 1))};
    const Sense sense = isHollow ? Sense::Right : Sense::Left;
    const Element lower = Arc(points[0], points[1], below, sense),
                  rightEnd = Arc(points[1], points[2], right, Sense::Left),
                  upper = Arc(points[2], points[3], above, sense),
                  leftEnd = Arc(points[3], points[0], left, Sense::Left), bore = Hole(left, 4), hole = Hole(right, 4);
    const double high = isHollow ? 150 : Choose(2) ? 400 : 12000;  // almost straight
    // Given in each case, so a link always has a size to type.
    Drive("lower arc", CstRadius, lower, {}, lower_, 10, high);
    if (Choose(2)) Drive("upper arc", CstRadius, upper, {}, upper_, 10, high);
    if (Choose(2)) Drive("left end", CstRadius, leftEnd, {}, left_, 6, isHollow ? 40 : 90);
    if (Choose(2)) Drive("right end", CstRadius, rightEnd, {}, right_, 6, isHollow ? 40 : 90);
    if (Choose(2)) Drive("length", CstDistance, bore, hole, length_, 60, 160);
  }

 private:
  QORMathPoint2D GetCentre(int side) const {
    // The distances from the arc's centre to both holes. The centre is where circles with these
    // radii about the holes meet. With 60, 20, 15 and a length of 100 they are 80 and 75, so x =
    // (10000 + 6400 - 5625) / 200 = 53.875 and y is about 59.14.
    const double r = side > 0 ? upper_ : lower_, a = r + way_ * left_, b = r + way_ * right_;
    const double x = (length_ * length_ + a * a - b * b) / (2 * length_);
    return {x, way_ * side * std::sqrt(a * a - x * x)};
  }
  // The arcs have to reach both ends. Nobody can tell of hollow ones that cross.
  double GetRoom() const override {
    // The two distances together have to exceed the length, and the smaller arc decides. For an
    // oval the arcs must also be larger than both ends, and neither end may lie within the other.
    const double smaller = std::min(upper_, lower_), room = way_ * (left_ + right_) + 2 * smaller - length_;
    if (way_ < 0) return std::min({room, smaller - std::max(left_, right_), length_ - std::abs(left_ - right_)});
    if (room <= 0) return room;
    // Each hollow arc has to stay on its own side of the line through the holes, with more than 1
    // to spare. Otherwise 0 says that nobody can tell.
    return std::min(GetCentre(1).y - upper_, -GetCentre(-1).y - lower_) > 1 ? room : 0;
  }

  const int way_;  // from a hole to the centre of an arc: 1, or -1 where the arc touches the end from outside
  double left_ = 20, right_ = 15, upper_ = 60, lower_ = 50, length_ = 100;
};

// Two level tracks that are joined by two arcs.
class Shunt : public Outline {
 public:
  explicit Shunt(unsigned seed) : Outline(seed) {
    const double across = GetAcross();
    // Set before the points are made, as their places are computed at once.
    end_ = start_ + across;
    const Element first = Point("start", [this] { return QORMathPoint2D(-200, 0); }),
                  leaving = Point("first arc's start", [this] { return QORMathPoint2D(start_, 0); }),
                  centre = Point("first centre", [this] { return QORMathPoint2D(start_, lower_); }),
                  meeting = Point("where the arcs meet",
                                  [this] {
                                    const QORMathPoint2D from(start_, lower_), to(end_, height_ - upper_);
                                    // The arcs touch on the line between their centres, which
                                    // their radii divide. With 60 and 50 that is 6/11 of the way
                                    // from the first.
                                    return from + lower_ / (lower_ + upper_) * (to - from);
                                  }),
                  otherCentre = Point("second centre", [this] { return QORMathPoint2D(end_, height_ - upper_); }),
                  arriving = Point("second arc's end", [this] { return QORMathPoint2D(end_, height_); }),
                  last = Point("end", [this] { return QORMathPoint2D(400, height_); });
    Join(first, leaving);
    const Element lower = Arc(leaving, meeting, centre, Sense::Left),
                  upper = Arc(meeting, arriving, otherCentre, Sense::Right);
    Join(arriving, last);
    isFirst_ = Choose(2);
    if (isFirst_)
      Drive("first arc", CstRadius, lower, {}, lower_, 20, 120);
    else
      Drive("second arc", CstRadius, upper, {}, upper_, 20, 120);
  }

 private:
  double GetAcross() const {
    // The centres are as far apart as both radii together, and this is the height between them.
    // With 60, 50 and 45 it is -65, so they lie sqrt(110 * 110 - 65 * 65), about 88.7, apart along
    // the tracks.
    const double up = height_ - lower_ - upper_;
    return std::sqrt((lower_ + upper_) * (lower_ + upper_) - up * up);
  }
  // The other arc stays.
  std::optional<double> GetRoomWith(const Size& size, double typed) override {
    *size.value = typed;
    // With a sum below half the height the root would be of a negative number, so this has to
    // return before GetAcross is called.
    if (lower_ + upper_ < height_ / 2) return lower_ + upper_ - height_ / 2;
    (isFirst_ ? start_ : end_) = isFirst_ ? end_ - GetAcross() : start_ + GetAcross();
    return 1;
  }
  // The tracks never run out: even a typed radius of 120 puts the arcs no more than about 119
  // apart, well within -200 and 400.
  double GetRoom() const override { return 1; }

  bool isFirst_;
  double lower_ = 60, upper_ = 50, height_ = 45, start_ = 0, end_ = 0;
};

// Straight pieces in any direction, with a fillet at each bend.
class Track : public Outline {
 public:
  explicit Track(unsigned seed) : Outline(seed) {
    double heading = 0;
    // Holds both ends of the track as well, so a track of count pieces has count + 1 entries. The
    // radii use the same index, with 0 at both ends and at sharp bends.
    bends_.push_back({0, 0});
    const int count = 2 + Choose(4);
    for (int i = 0; i < count; ++i) {
      bends_.push_back(bends_.back() + Number(60, 120) * Towards(heading));
      heading += (Choose(2) ? 1 : -1) * (Choose(3) ? Number(0.4, 1.6) : QORPIBY2);
    }
    radii_.assign(count + 1, 0);
    for (int i = 1; i < count; ++i) radii_[i] = Choose(4) ? Number(8, 14) : 0;
    Element last = Point("start", [this] { return bends_.front(); });
    if (Choose(3) == 0) Fix(last);
    for (int i = 1; i < count; ++i) {
      const auto touch = [this, i](int other) {
        // At a sharp bend the tangent is 0, so this is the bend itself and the next piece starts
        // there.
        return [this, i, other] { return bends_[i] + GetTangent(i) * Unit(bends_[other] - bends_[i]); };
      };
      const Element start = Point("fillet's start", touch(i - 1));
      Join(last, start);
      last = start;
      if (radii_[i] == 0) continue;
      const Element end = Point("fillet's end", touch(i + 1)),
                    centre = Point("fillet's centre", [this, i] {
                      const QORMathVector2D in = Unit(bends_[i - 1] - bends_[i]), out = Unit(bends_[i + 1] - bends_[i]);
                      // On the line that halves the bend. A right angle with a radius of 10 has a
                      // tangent of 10 and its centre 14.14 away from the bend.
                      return bends_[i] + std::hypot(GetTangent(i), radii_[i]) * Unit(in + out);
                    });
      const bool isLeft = Cross(bends_[i] - bends_[i - 1], bends_[i + 1] - bends_[i]) > 0;
      const Element arc = Arc(start, end, centre, isLeft ? Sense::Left : Sense::Right);
      if (Choose(3)) Drive("fillet", CstRadius, arc, {}, radii_[i], 2, Choose(2) ? 30 : 150);
      last = end;
    }
    Join(last, Point("end", [this] { return bends_.back(); }));
  }

 private:
  double GetTangent(int i) const {
    // The angle by which the direction changes, not the one between the pieces. Both neighbours
    // are needed, so it must not be called for the first or last entry.
    const double angle = std::abs((bends_[i] - bends_[i - 1]).GetAngleTo(bends_[i + 1] - bends_[i]));
    return radii_[i] * std::tan(angle / 2);
  }
  double GetRoom() const override {
    double room = HUGE_VAL;
    // Each piece loses the tangent of the fillet at either end, and the shortest remainder counts.
    // The first and the last piece have just one.
    for (std::size_t i = 1; i < bends_.size(); ++i)
      room = std::min(room, bends_[i].DistanceTo(bends_[i - 1]) - (i > 1 ? GetTangent(i - 1) : 0) -
                                (i + 1 < bends_.size() ? GetTangent(i) : 0));
    return room;
  }

  std::vector<QORMathPoint2D> bends_;
  std::vector<double> radii_;
};

// Edges in any direction, with and without round corners, and some of their sizes. Nobody can tell where its corners
// belong, only what it has to stay.
class Polygon : public Outline {
 public:
  explicit Polygon(unsigned seed) : Outline(seed), count_(3 + Choose(7)), isFirstLevel_(Choose(2)) {
    std::vector<QORMathPoint2D> corners;
    // Each corner strays by at most 0.3 of a part, so two neighbours stay at least 0.4 of a part
    // away from each other and keep their order.
    for (int i = 0; i < count_; ++i)
      corners.push_back(QORMathPoint2D(Number(50, 110), 0).Rotated({}, (i + Number(-0.3, 0.3)) * QOR2PI / count_));
    const double turn = isFirstLevel_ ? (corners[1] - corners[0]).GetAngleTo({1, 0}) : 0;
    for (QORMathPoint2D& corner : corners) corner = corner.Rotated({}, turn);
    // All corners come before the edges, since the last edge ends at the first corner. The points
    // are made in the plan itself, without Point, so they have no expected places.
    for (int i = 0; i < count_; ++i) Round(corners[i], corners[GetLast(i)], corners[GetNext(i)]);
    for (int i = 0; i < count_; ++i) edges_.push_back(Join(leaving_[i], arriving_[GetNext(i)]));
    for (int i = Choose(3); i > 0; --i)
      if (const int corner = Choose(count_); !arcs_[corner]) Fix(arriving_[corner]);
    for (int i = 1 + Choose(count_); i > 0; --i) AddSize(Choose(count_), Choose(count_));
  }

  Result TypeOne() override {
    const Size& size = sizes_[Choose(sizes_.size())];
    // Between about 0.37 and 2.7 times the old value, smaller and larger alike.
    const double before = *size.value, typed = std::round(10 * before * std::exp(Number(-1, 1))) / 10;
    if (typed < 1 || typed > size.high) return Right;
    told = std::string(size.name) + " " + std::to_string(before) + " becomes " + std::to_string(typed);
    QORLog::Clear();
    size.constraint->SetValue(typed);
    const bool isTaken = std::abs(Get(size.constraint) - typed) < Near;
    ++(isTaken ? takenCount : refusedCount);
    // This number also lies in given_, so the check below demands the new value, and after a
    // refusal the old one.
    if (isTaken) *size.value = typed;
    // All sizes have to hold, not only the typed one. They are measured in the drawing, and the
    // tolerance grows with the value because lengths go up to 10000.
    const bool hasSizes = std::ranges::all_of(
        given_, [](const Given& each) { return std::abs(each.measure() - each.value) < Near * each.value; });
    if (!hasSizes || !IsSound() || !IsWhole()) return Crooked;
    return isTaken || QORLog::Lines("error").size() == 1 ? Right : NoReason;
  }
  static inline int takenCount = 0, refusedCount = 0;

 private:
  struct Given {
    std::function<double()> measure;
    double value;
  };

  int GetNext(int corner) const { return (corner + 1) % count_; }
  int GetLast(int corner) const { return (corner + count_ - 1) % count_; }
  QORMathVector2D GetSpan(int edge) const { return At(arriving_[GetNext(edge)]) - At(leaving_[edge]); }
  // Not asked here, as TypeOne does without it.
  double GetRoom() const override { return 0; }

  void Round(const QORMathPoint2D& corner, const QORMathPoint2D& last, const QORMathPoint2D& next) {
    const QORMathVector2D in = last - corner, out = next - corner;
    // Half the angle inside the corner, and what is cut off both edges. At 0.3 of the shorter one
    // at most, two neighbouring cuts leave an edge at least 0.4 of its length.
    const double half = std::abs(in.GetAngleTo(out)) / 2, cut = Number(0.1, 0.3) * std::min(in.Norm(), out.Norm());
    constexpr double Straight = 1.4;
    // An almost straight corner stays sharp. Its radius would be the cut times tan(half), beyond
    // 1.4 more than five times the cut.
    const bool isSharp = Choose(2) || half > Straight;
    arriving_.push_back(PlanScene::Point(isSharp ? corner : corner + cut * Unit(in)));
    leaving_.push_back(isSharp ? arriving_.back() : PlanScene::Point(corner + cut * Unit(out)));
    // The first vector points back, so a turn to the left gives a negative product.
    senses_.push_back(Cross(in, out) < 0 ? Sense::Left : Sense::Right);
    // Left empty at a sharp corner, so that all lists keep the index of the corner.
    arcs_.push_back({});
    if (isSharp) return;
    const Element centre = PlanScene::Point(corner + cut / std::cos(half) * Unit(Unit(in) + Unit(out)));
    arcs_.back() = Arc(arriving_.back(), leaving_.back(), centre, senses_.back());
  }

  void AddSize(int i, int k) {
    constexpr double Most = 1e4;
    const auto add = [this](const char* name, int kind, const Element& first, const Element& second, double high,
                            const std::function<double()>& measure) {
      // The values are compared exactly, so a size that was already given is not given again.
      if (std::ranges::count(given_, measure(), &Given::value)) return;  // two would hold each other
      given_.push_back({measure, measure()});
      Drive(name, kind, first, second, given_.back().value, 0, high);
    };
    const int next = GetNext(i);
    // Corner distances need two different corners. If a length or an angle would touch the level
    // first edge, the choice starts again with edge 1. It ends there, as with three corners or
    // more the edge after 1 is 2.
    if (arcs_[i] && Choose(3) == 0)
      add("radius", CstRadius, arcs_[i], {}, Most, [this, i] { return Read(arcs_[i], 2); });
    else if (i != k && Choose(2))
      add("distance", CstDistance, arriving_[i], arriving_[k], Most,
          [this, i, k] { return At(arriving_[i]).DistanceTo(At(arriving_[k])); });
    else if (isFirstLevel_ && (i == 0 || next == 0))  // it would be a bar that may turn
      AddSize(1, 2);
    else if (Choose(2))
      add("length", CstLength, edges_[i], {}, Most, [this, i] { return GetSpan(i).Norm(); });
    else
      add("angle", CstAngle, edges_[i], edges_[next], 175,
          [this, i, next] { return std::abs(GetSpan(i).AngleTo(GetSpan(next))); });
  }

  // Counter-clockwise, and nowhere across itself.
  bool IsWhole() const {
    std::vector<QORMathPoint2D> places;
    for (int i = 0; i < count_; ++i) {
      places.push_back(At(arriving_[i]));
      if (!arcs_[i]) continue;
      const QORMathPoint2D centre = At(arcs_[i]);
      const QORMathVector2D start = places.back() - centre;
      const double turn = start.GetAngleTo(At(leaving_[i]) - centre);
      // An arc that turns the other way round has been folded over, even if its ends are still
      // joined.
      if ((turn > 0) != (senses_[i] == Sense::Left)) return false;
      constexpr int Parts = 16;
      // The arc becomes 16 straight parts, so that crossings with it are found as well. The last
      // part ends at the leaving point.
      for (int part = 1; part <= Parts; ++part) places.push_back((centre + start).Rotated(centre, part * turn / Parts));
    }
    double area = 0;
    // Twice the area, of which only the sign is needed: positive means counter-clockwise.
    for (std::size_t i = 1; i < places.size(); ++i) area += Cross(places[i - 1] - places[0], places[i] - places[0]);
    return area > 0 && !CrossesItself(places);
  }

  const int count_;
  const bool isFirstLevel_;
  std::vector<Element> arriving_, leaving_, arcs_, edges_;  // from corner to corner
  std::vector<Sense> senses_;
  // The sizes point at the values in here. A deque leaves its elements in place when more are
  // added at its end, which a vector would not.
  std::deque<Given> given_;
};

// All corners of a plate by one parameter. One after the other some of the values would be impossible.
class RoundPlate : public Outline {
 public:
  RoundPlate() : Outline(1) {
    constexpr QORMathPoint2D corners[] = {{0, 0}, {100, 0}, {100, 60}, {0, 60}};
    Element starts[4], ends[4], arcs[4];
    for (int i = 0; i < 4; ++i) {
      const QORMathPoint2D corner = corners[i];
      const QORMathVector2D back = Unit(corners[(i + 3) % 4] - corner), on = Unit(corners[(i + 1) % 4] - corner);
      // The local values are copied, as they are gone after this pass. The radius is read through
      // this, so the place follows it.
      starts[i] = Point("arc's start", [=, this] { return corner + radius * back; });
      ends[i] = Point("arc's end", [=, this] { return corner + radius * on; });
      arcs[i] = Arc(starts[i], ends[i], Point("arc's centre", [=, this] { return corner + radius * (back + on); }),
                    Sense::Left);
    }
    const QORINzkParmFactory_var factory = GetContainer();
    // The parameter is in metres, the drawing in millimetres.
    parameter = factory->CreateLength("Corners", radius / 1000);
    for (int i = 0; i < 4; ++i) {
      Join(ends[i], starts[(i + 1) % 4]);
      // All four sizes point at the one radius. The limits are 0 because TypeOne is not used on
      // this plate. Each pass adds one size, so sizes_[i] belongs to corner i, and the formula
      // passes the parameter on unchanged.
      Drive("corner", CstRadius, arcs[i], {}, radius, 0, 0);
      factory->CreateFormula(("Corner" + std::to_string(i)).c_str(), sizes_[i].constraint->GetParameter(), {parameter},
                             "a1");
    }
  }

  double radius = 8;
  QORINzkParm_var parameter;

 private:
  double GetRoom() const override { return 60 - 2 * radius; }
};
TEST(RandomOutlines, AFormulaRoundsAllCornersInTheirPlaces) {
  RoundPlate plate;
  ASSERT_TRUE(plate.IsDrawnRight());
  // 29 leaves just 2 of the short edge. 40 cannot fit, and the 5 after it shows that the plate can
  // still be changed after a refusal.
  for (const double typed : {12.0, 29.0, 40.0, 5.0}) {
    SCOPED_TRACE(typed);
    plate.parameter->Valuate(typed / 1000);
    const bool isPossible = typed < 30;
    EXPECT_EQ(QORUpdateContainer(plate.GetContainer()) == S_OK, isPossible);
    // After a refusal the radius stays, so the next check expects the corners where they were.
    if (isPossible) plate.radius = typed;
    EXPECT_TRUE(plate.IsDrawnRight());
  }
}

// RANDOM_OUTLINES=2000 draws more of them, and tells of each that is wrong.
TEST(RandomOutlines, KeepWhatNobodyTyped) {
  const char* const wanted = std::getenv("RANDOM_OUTLINES");
  const unsigned count = wanted ? std::atoi(wanted) : 100;
  const std::pair<const char*, std::function<std::unique_ptr<Outline>(unsigned)>> kinds[] = {
      {"plate", [](unsigned seed) { return std::make_unique<Plate>(seed); }},
      {"slot", [](unsigned seed) { return std::make_unique<Lever>(seed, true); }},
      {"lever", [](unsigned seed) { return std::make_unique<Lever>(seed, false); }},
      {"link", [](unsigned seed) { return std::make_unique<Link>(seed, true); }},
      {"oval", [](unsigned seed) { return std::make_unique<Link>(seed, false); }},
      {"shunt", [](unsigned seed) { return std::make_unique<Shunt>(seed); }},
      {"track", [](unsigned seed) { return std::make_unique<Track>(seed); }},
      {"polygon", [](unsigned seed) { return std::make_unique<Polygon>(seed); }}};
  for (const auto& [name, draw] : kinds) {
    int results[Outline::Count] = {};
    // The seed is told with each failure, and drawing the same kind with it gives the same outline
    // again.
    for (unsigned seed = 1; seed <= count; ++seed) {
      const std::unique_ptr<Outline> outline = draw(seed);
      if (!outline->HasSizes()) continue;
      ASSERT_TRUE(outline->IsDrawnRight()) << name << " " << seed;
      // Each value builds on what the ones before have left. After the first wrong one the
      // outline's numbers and the drawing no longer agree, so the rest is skipped.
      for (int step = 0; step < 8; ++step) {
        const Outline::Result result = outline->TypeOne();
        ++results[result];
        if (result == Outline::Right) continue;
        constexpr const char* told[] = {"right", "crooked",   "refused",
                                        "taken", "elsewhere", "refused without a reason"};
        ADD_FAILURE() << name << " " << seed << ", step " << step << ", " << told[result] << ": " << outline->told;
        break;
      }
    }
    if (wanted)
      std::printf("%-6s right %d, crooked %d, refused wrongly %d, taken wrongly %d, elsewhere %d, no reason %d\n", name,
                  results[0], results[1], results[2], results[3], results[4], results[5]);
  }
  // Polygons cannot tell which values have to be taken, so refusing everything with a reason would
  // pass. This bounds the refusals over all polygons together.
  EXPECT_LT(Polygon::refusedCount, Polygon::takenCount / 5);
}

}  // namespace
