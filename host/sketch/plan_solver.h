// Solves the equations of a plan: its values, and what its outlines are. For the sources of this folder alone.
#pragma once

#include "host/sketch/wishes.h"

class QORPlanSolver {
 public:
  QORPlanSolver(QORPlan& plan, const QOROutline& outline, const QORTask& task);

  enum Outcome {
    Solved,
    Makeshift,   // solved, but a line runs against its old direction, or the plan gets far larger
    Impossible,  // what has to hold leaves no way at all
    Stuck        // the plan stands where its way ended
  };
  Outcome Solve();

  // Whether a new radius can't leave all corners and centres in their places.
  bool MovesOthers() const { return movesOthers_; }

  // How far the outlines have gone from where they were, for each millimetre of the typed motion.
  double GetStraying() const;

  // Whether an edge has got another direction by what turns nothing: a distance between lines, or a radius that others
  // move for.
  bool HasTurned() const;

  // A line or a round corner of which next to nothing is left. Negative: none.
  int FindUsedUp() const;

  // After it failed: whether an arch whose radius nobody has given would have to span more than its circle.
  bool HasWholeArch() const;

  // After it failed: the first value that would have to give way. Negative: none.
  int FindAgainst();

  // Lines at an angle that the values alone decide.
  std::vector<bool> FindBars();

 private:
  struct Equation {
    QORPlan::Miss getMiss;
    int value;  // that it belongs to; negative: none
    double lag = 0;
  };
  struct Span {
    int start, end;
    QORMathVector2D before;
  };

  struct Arc {
    int curve;
    double turn;
  };

  void Add(QORPlan::Miss getMiss, int value = -1) { equations_.push_back({std::move(getMiss), value}); }
  void FindTurned();
  void FindLoose();
  void AddCurve(int index);
  void AddMark(const QORPlan::Curve& mark);
  void AddTangent(const QOROutline::Tangent& tangent);
  void AddParallel(int first, int second);
  bool KeepsLevel(int line) const;
  bool IsTyped(const Equation& equation) const { return equation.value >= 0 && plan_.values[equation.value].IsTyped(); }

  QORLinearPass MakePass() const { return {static_cast<int>(plan_.unknowns.size()), turned_, loose_}; }
  std::optional<double> TakeEquations(QORLinearPass& pass) const;
  double Advance(const QORWishes& wishes, QORLinearPass& pass, double done);
  bool Approach(const QORWishes& wishes, QORLinearPass* first, double lagging);
  double GetWorst(const QORWishes& wishes, double lagging) const;
  void Step(QORLinearPass& pass);
  void NoteSpans();
  bool StaysOnItsSide() const;
  double GetSize(int curve) const;
  double GetGrowth() const;
  bool HasTurnedBack() const;
  bool HasFolded() const;
  bool HasSunk() const;
  bool HasBent() const;

  QORPlan& plan_;
  const QOROutline& outline_;
  const QORTask& task_;
  std::vector<QORLinearPass::Turned> turned_;
  std::vector<int> loose_;
  std::vector<Equation> equations_;
  std::vector<bool> isGivenUp_;  // of the wishes
  // Before a step.
  std::vector<Span> spans_;
  std::vector<Arc> arcs_;
  // Before all steps.
  std::vector<double> sizes_;           // of the curves
  std::vector<QORMathPoint2D> places_;  // of the points
  bool movesOthers_ = false;
};
