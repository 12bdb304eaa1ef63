// The equations of a plan: its values, what joins the curves, and the directions that lines keep. For the sources of
// this folder alone.
#pragma once

#include <functional>

#include "host/sketch/plan.h"

// They hold references to the plan, whose planned places are their unknowns.
class QORPlanEquations {
 public:
  // The points that may move, the nearest to the changed values first. Radii move with them. Riders ask for nothing.
  QORPlanEquations(QORPlan& plan, const std::vector<int>& changed, const std::vector<int>& moving,
                   const std::vector<bool>& rides, QORKeptDirections directions);

  // Whether nothing that may move has an influence on the changed values, or others stand against each motion.
  bool IsHeld();

  // Sets aside one point after the other that can follow the rest, because no more than two equations tie it. What
  // remains is solved as one, then they are attached again. False: too many equations remain.
  bool Divide(std::size_t most);

  // From where the elements are the changed values are approached in steps, so that everything stays on its side.
  bool Solve();

  // Of the values that keep, the one that the last step pulled at the hardest. Negative: none.
  int GetAgainst() const { return against_; }

 private:
  using Curve = QORPlan::Curve;
  using Value = QORPlan::Value;
  using Miss = std::function<double()>;  // about a millimetre for each millimetre of motion
  enum Part { Kept, Changed };
  struct Equation {
    std::vector<int> columns;
    Miss getMiss;
    Part part;
    double lag = 0;
    int value = -1;  // that it belongs to
  };
  struct Block {  // that is solved by itself, when those before it are
    std::vector<int> equations, columns;
  };
  struct Span {
    int start, end;
    QORMathVector2D before;
  };

  void Add(const std::vector<int>& curves, Part part, Miss getMiss);
  void AddBoth(const std::vector<int>& curves, Part part, const std::function<QORMathVector2D()>& getMiss);
  void AddCurve(int index, QORKeptDirections directions);
  void AddTangent(int arc, int other, int end);
  void AddMark(int index);
  void AddValue(int index, QORKeptDirections directions);
  void AddDistanceOfPoints(const Value& value, Part part, QORKeptDirections directions);
  bool Keeps(const Curve& line, QORKeptDirections directions) const;
  bool IsChanged(int value) const;
  bool IsTouched(const Curve& curve) const;

  bool Approach(double lagging, const std::vector<double>& before);
  bool Approach(const Block& block, double lagging);
  void Carry(const Block& block, const std::vector<double>& before);
  double Step(const Block& block, const std::vector<double>& misses);
  std::vector<double> GetMisses(const Block& block, double lagging) const;

  void NoteSpans();
  bool StaysOnItsSide() const;
  QORMathVector2D GetSpan(int start, int end) const { return plan_.points[end].to - plan_.points[start].to; }

  std::vector<double> GetUnknowns() const;
  void SetUnknowns(const std::vector<double>& values);

  QORPlan& plan_;
  const std::vector<int>& changed_;
  const int pointCount_;
  std::vector<int> columns_, radii_;  // of the x of each point, and of each circle; negative: it stays
  std::vector<double*> unknowns_;     // the points that may move, then the radii
  std::vector<Equation> equations_;
  std::vector<Block> blocks_;
  std::vector<Span> spans_;
  int against_ = -1;
};
