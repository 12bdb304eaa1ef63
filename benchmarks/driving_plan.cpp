// What a user waits for in plans whose dimensions drive them: a row of posts, a grid of holes, a truss of bars, a comb
// with round teeth, a gear, a plate whose holes have centre lines, and small plates among many loose lines. In
// milliseconds: making one driving dimension, typing a value (the elements and the typed dimension show it), the update
// that redraws the others, and a value that is refused because both ends are fixed.
//
// Name a plan and its size to run it alone, under a profiler for one: benchmark_driving_plan row 2000.
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

#include "benchmarks/time.h"
#include "host/drawing/drawing.h"
#include "host/drawing/elements_2d.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"

namespace {

struct Pick {
  QORISpecObject_var element;
  QORMathPoint2D place;
};

class Plan {
 public:
  virtual ~Plan() = default;
  // As many dimensions as are asked for, or a few more.
  virtual void Draw(int count) = 0;

  const QORIDrwDimDimension_var& GetMiddle() const { return dimensions_[dimensions_.size() / 2]; }
  void FixLast() const { QORSketchServices::SetFixed(last_, 1); }
  int GetCount() const { return static_cast<int>(dimensions_.size()); }
  void Update() const { QORUpdateContainer(QORISpecObject_var(sheet_)->GetFeatContainer()); }

 protected:
  void Drive(QORDrwDimType kind, const std::vector<Pick>& picks, const QORMathPoint2D& place) {
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const Pick& pick : picks) {
      const bool isCentre = kind == DrwDimDistance && pick.element->IsAKindOf("2DCircle");
      owner.push_back(std::make_unique<QORAnnSelection>(view_, pick.element, nullptr, &pick.place,
                                                        isCentre ? AnnPickAxis : AnnPickElement,
                                                        QORAnnConfiguration::AnnGvqConfig));
      selections.Append(owner.back().get());
    }
    const QORIDrwDimDimension_var made = QORDrwDimFactory(view_).CreateDrwDimension(
        kind, selections, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative,
        0, false);
    const QORICst_var constraint = made;
    if (constraint) constraint->SetMode(QORCstVal_Mode_Constrained);
    if (!constraint || constraint->GetMode() != QORCstVal_Mode_Constrained) {
      std::fprintf(stderr, "Dimension %d can't drive\n", GetCount());
      std::exit(1);
    }
    dimensions_.push_back(made);
  }

  static QORMathPoint2D At(const QORISpecObject_var& point) {
    QORMathPoint2D place;
    IDMPoint2D_var(point)->GetPointData(&place.x);
    return place;
  }
  QORISpecObject_var Join(const QORISpecObject_var& from, const QORISpecObject_var& to) const {
    const QORMathPoint2D start = At(from), end = At(to);
    return Share(factory_->CreateLine(&start.x, &end.x), from, to);
  }
  static QORISpecObject_var Share(const QORISpecObject_var& curve, const QORISpecObject_var& start,
                                  const QORISpecObject_var& end) {
    QORFields(curve).SetObject("StartPoint", start);
    QORFields(curve).SetObject("EndPoint", end);
    return curve;
  }

  QORISpecObject_var Point(const QORMathPoint2D& place) const { return factory_->CreatePoint(&place.x); }
  Pick DrawLine(const QORMathPoint2D& start, const QORMathPoint2D& end) const {
    return {factory_->CreateLine(&start.x, &end.x), start + 0.5 * (end - start)};
  }
  // Its left side. The last element is its lower one.
  Pick DrawPlate(const QORMathPoint2D& low, const QORMathPoint2D& high) {
    const std::array corners = {Point(low), Point({high.x, low.y}), Point(high), Point({low.x, high.y})};
    last_ = Join(corners[0], corners[1]);
    Join(corners[1], corners[2]);
    Join(corners[2], corners[3]);
    return {Join(corners[3], corners[0]), {low.x, (low.y + high.y) / 2}};
  }

  const QORISheet_var sheet_ = QORDrawingServices::NewDrawing("Benchmark")->GetCurrentSheet();
  const QORIView_var view_ = QORDrawingServices::NewView(sheet_, ViewSketched, "Plan");
  const QORI2DWFFactory_var factory_ = view_;
  QORISpecObject_var last_;

 private:
  std::vector<QORIDrwDimDimension_var> dimensions_;
};

class Row : public Plan {
 public:
  void Draw(int count) override {
    Pick last;
    for (int i = 0; i <= count; ++i) {
      const QORMathPoint2D low(20.0 * i, 0), high(20.0 * i, 50);
      const Pick post{factory_->CreateLine(&low.x, &high.x), high};
      if (i == 0) QORSketchServices::SetFixed(post.element, 1);
      if (last.element) Drive(DrwDimDistance, {last, post}, {20.0 * i - 10, 70});
      last = post;
    }
    last_ = last.element;
  }
};

// Each hole is measured from its neighbours to the left and below.
class Grid : public Plan {
 public:
  void Draw(int count) override {
    std::vector<std::vector<Pick>> holes;
    for (int i = 0; GetCount() < count; ++i) {
      holes.emplace_back();
      for (int j = 0; j < Width; ++j) {
        const QORMathPoint2D centre(20.0 * j, 20.0 * i);
        holes[i].push_back({factory_->CreateCircle(&centre.x, 4), centre});
        if (i == 0 && j == 0) QORSketchServices::SetFixed(holes[i][j].element, 1);
        if (j > 0) Drive(DrwDimDistance, {holes[i][j - 1], holes[i][j]}, {20.0 * j - 10, 20.0 * i + 8});
        last_ = holes[i][j].element;
        if (i > 0 && j == 0) Drive(DrwDimDistance, {holes[i - 1][j], holes[i][j]}, {-10, 20.0 * i - 10});
      }
    }
  }

 private:
  static constexpr int Width = 20;
};

// Bars that share their ends, all of them with their lengths.
class Truss : public Plan {
 public:
  void Draw(int count) override {
    std::vector<QORISpecObject_var> joints;
    for (int i = 0; GetCount() < count; ++i) {
      last_ = Point({30.0 * i, i % 2 ? 50.0 : 0.0});
      joints.push_back(last_);
      if (i < 2) QORSketchServices::SetFixed(last_, 1);
      for (const int back : {1, 2})
        if (i >= back) {
          const QORMathPoint2D middle = At(joints[i]) + 0.5 * (At(joints[i - back]) - At(joints[i]));
          Drive(DrwDimLength, {{Join(joints[i - back], joints[i]), middle}}, middle + QORMathVector2D(0, 10));
        }
    }
  }
};

// An outline whose teeth have their widths, their distances, and two radii each.
class Comb : public Plan {
 public:
  void Draw(int count) override {
    const QORISpecObject_var first = Point({0, 0});
    QORISpecObject_var from = first;
    Pick last;
    const int teeth = (count + 3) / 4;
    for (int i = 0; i < teeth; ++i) {
      const double left = 20.0 * i, right = left + 10;
      const QORISpecObject_var start = Point({left, Height - Radius}), end = Point({right, Height - Radius}),
                               topStart = Point({left + Radius, Height}), topEnd = Point({right - Radius, Height}),
                               foot = Point({right, i + 1 < teeth ? Root : 0});
      const Pick side{Join(from, start), {left, 50}}, other{Join(end, foot), {right, 50}};
      last_ = Join(topStart, topEnd);
      const QORMathPoint2D round(left, Height), otherRound(right, Height);
      Drive(DrwDimDistance, {side, other}, {left + 5, 80});
      if (last.element) Drive(DrwDimDistance, {last, side}, {left - 5, 80});
      Drive(DrwDimRadius, {{Round({left + Radius, Height - Radius}, topStart, start, QORPIBY2), round}}, round);
      Drive(DrwDimRadius, {{Round({right - Radius, Height - Radius}, end, topEnd, 0), otherRound}}, otherRound);
      last = other;
      from = foot;
      if (i + 1 == teeth) break;
      from = Point({left + 20, Root});
      Join(foot, from);
    }
    Join(from, first);
  }

 private:
  static constexpr double Height = 60, Root = 30, Radius = 2;

  QORISpecObject_var Round(const QORMathPoint2D& centre, const QORISpecObject_var& start, const QORISpecObject_var& end,
                           double radians) const {
    return Share(factory_->CreateCircle(&centre.x, Radius, radians, radians + QORPIBY2), start, end);
  }
};

// Its tips have their radii.
class Gear : public Plan {
 public:
  void Draw(int count) override {
    const double pitch = 2 * QORPI / count;
    const QORISpecObject_var first = PointAt(Root, 0);
    QORISpecObject_var from = first;
    for (int i = 0; i < count; ++i) {
      const double start = i * pitch, end = start + pitch / 2;
      const QORISpecObject_var up = PointAt(Tip, start), down = PointAt(Tip, end), foot = PointAt(Root, end),
                               next = i + 1 < count ? PointAt(Root, start + pitch) : first;
      Join(from, up);
      Drive(DrwDimRadius, {{Round(Tip, start, up, down, pitch), At(up)}}, At(up));
      Join(down, foot);
      last_ = Round(Root, end, foot, next, pitch);
      from = next;
    }
  }

 private:
  static constexpr double Root = 200, Tip = 210;

  QORISpecObject_var PointAt(double radius, double radians) const {
    return Point({radius * std::cos(radians), radius * std::sin(radians)});
  }
  QORISpecObject_var Round(double radius, double radians, const QORISpecObject_var& start,
                           const QORISpecObject_var& end, double pitch) const {
    const QORMathPoint2D centre;
    return Share(factory_->CreateCircle(&centre.x, radius, radians, radians + pitch / 2), start, end);
  }
};

// Each hole has two centre lines. The upright one is measured from the side of the plate.
class Plate : public Plan {
 public:
  void Draw(int count) override {
    const int rows = (count + Width - 1) / Width;
    const Pick side = DrawPlate({-20, -20}, {20.0 * Width, 20.0 * rows});
    QORSketchServices::SetFixed(side.element, 1);
    for (int i = 0; i < rows; ++i)
      for (int j = 0; j < Width; ++j) {
        const QORMathPoint2D centre(20.0 * j, 20.0 * i);
        factory_->CreateCircle(&centre.x, 4);
        const Pick upright = DrawLine(centre - QORMathVector2D(0, 6), centre + QORMathVector2D(0, 6));
        DrawLine(centre - QORMathVector2D(6, 0), centre + QORMathVector2D(6, 0));
        Drive(DrwDimDistance, {side, upright}, centre);
        last_ = upright.element;
      }
  }

 private:
  static constexpr int Width = 20;
};

// A few plates with their lengths, each by itself.
class Sheet : public Plan {
 public:
  void Draw(int count) override {
    for (int i = 0; i < LineCount; ++i) {
      const QORMathPoint2D place(20.0 * (i % 100), 20.0 * (i / 100) + 100);
      DrawLine(place, place + QORMathVector2D(15, 5));
    }
    for (int i = 0; i < count; ++i) {
      const Pick side = DrawPlate({50.0 * i, 0}, {50.0 * i + 40, 30});
      Drive(DrwDimLength, {{last_, {50.0 * i + 20, 0}}}, {50.0 * i + 20, -10});
    }
  }

 private:
  static constexpr int LineCount = 5000;
};

void Measure(Plan& plan, const char* name, int count) {
  const double made = Time(1, [&](int) { plan.Draw(count); }) / plan.GetCount();
  plan.Update();
  QORIDrwDimDimension* const dimension = plan.GetMiddle();
  const double before = QORAnnDrivingDimServices::GetDrivingValue(dimension);
  double typed = 0, drawn = 0;
  constexpr int Times = 4;
  for (int i = 0; i < Times; ++i) {
    QORUndoManager::Begin();
    const double value = before * (i % 2 ? 1 : 1.01);
    typed += Time(1, [&](int) { QORAnnDrivingDimServices::SetDrivingValue(dimension, value); });
    drawn += Time(1, [&](int) { plan.Update(); });
    QORUndoManager::Commit();
    if (std::abs(QORAnnDrivingDimServices::GetDrivingValue(dimension) - value) > 1e-6)
      std::fprintf(stderr, "%s %d: the value did not come true\n", name, count);
  }
  plan.FixLast();
  plan.Update();
  const double refused = Time(1, [&](int) { QORAnnDrivingDimServices::SetDrivingValue(dimension, 1e6); });
  if (std::abs(QORAnnDrivingDimServices::GetDrivingValue(dimension) - before) > 1e-6)
    std::fprintf(stderr, "%s %d: nothing stands against any value\n", name, count);
  std::printf("%-6s %6d %10.3f %10.2f %10.2f %10.2f\n", name, plan.GetCount(), made / 1e6, typed / Times / 1e6,
              drawn / Times / 1e6, refused / 1e6);
}

}  // namespace

int main(int argc, char** argv) {
  std::printf("%-6s %6s %10s %10s %10s %10s\n", "plan", "sizes", "make one", "type", "update", "refuse");
  const struct {
    const char* name;
    std::unique_ptr<Plan> (*make)();
    std::vector<int> counts;
  } plans[] = {{"row", [] { return std::unique_ptr<Plan>(new Row); }, {200, 2000}},
               {"grid", [] { return std::unique_ptr<Plan>(new Grid); }, {200, 2000}},
               {"truss", [] { return std::unique_ptr<Plan>(new Truss); }, {200, 2000}},
               {"comb", [] { return std::unique_ptr<Plan>(new Comb); }, {322}},
               {"gear", [] { return std::unique_ptr<Plan>(new Gear); }, {100}},
               {"plate", [] { return std::unique_ptr<Plan>(new Plate); }, {300}},
               {"sheet", [] { return std::unique_ptr<Plan>(new Sheet); }, {4}}};
  for (const auto& each : plans)
    for (const int count : each.counts) {
      if (argc > 1 && std::strcmp(argv[1], each.name)) continue;
      if (argc > 2 && std::atoi(argv[2]) != count) continue;
      Measure(*each.make(), each.name, count);
    }
}
