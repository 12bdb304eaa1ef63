// Linear equations that are taken one after the other: each counts as far as it agrees with those before it. For the
// sources of this folder alone.
#pragma once

#include <memory_resource>
#include <span>
#include <vector>

#include "host/sketch/number.h"

class QORLinearPass {
 public:
  // A point whose steps are chosen along that way and across it, in place of those of its coordinates: x and the
  // unknown after it.
  struct Turned {
    int x;
    QORMathVector2D way;
  };
  // Loose are those that lie where others put them, and may go far, like the centre of a flat arc.
  QORLinearPass(int unknownCount, const std::vector<Turned>& points, const std::vector<int>& loose);

  enum Result {
    Taken,
    Implied,  // by what was taken before
    Refused   // it contradicts that
  };
  // Each asks for the steps of the unknowns that make it 0. They are taken together or not at all: one can't be
  // influenced when its slope is less than the least, and is too dear when it needs more than the longest step.
  struct Limits {
    double leastSlope, longestStep = HUGE_VAL;
  };
  bool Take(std::span<const QORNumber> equations, Limits limits, Result* results);
  Result Take(const QORNumber& equation, Limits limits);

  // What is left to choose, of a number that needn't become 0: none, when those taken before decide it already.
  bool IsDecided(const QORNumber& number) { return Reduce(number).terms.empty(); }
  bool IsDecided(int unknown) { return Resolve(unknown).terms.empty(); }
  // How far it will be from 0. Of what is not decided, if nothing else is taken.
  double GetRest(const QORNumber& number) { return Reduce(number).constant; }
  // Of two that can't both become 0, but move along one line: the shares of them that can.
  QORMathVector2D GetFreeWay(const QORNumber& first, const QORNumber& second);

  // Moves what is left to choose, so that all together step as little as they can. Nothing is taken after it.
  void Spread();

  double GetStep(int unknown) { return Resolve(unknown).constant; }

 private:
  struct Term {
    int unknown;
    double factor;
  };
  struct Form {  // in unknowns that were free
    std::pmr::vector<Term> terms;
    double constant = 0;
  };

  int AddFree();
  Form Reduce(const QORNumber& number);
  const Form& Resolve(int unknown);  // in unknowns that are free now
  void Add(Form& sum, const Form& other, double factor);
  static const Term* FindSteepest(const Form& form);
  const Term* FindLoose(const Form& form, double leastSlope) const;  // the steepest; null: none has that slope
  bool Limit(Form& equation, Limits limits) const;
  void Decide(const Form& equation);

  Form Make(double constant) { return {std::pmr::vector<Term>(&memory_), constant}; }

  const int unknownCount_;
  std::pmr::monotonic_buffer_resource memory_;  // most forms are short, and there are thousands
  std::vector<Form> steps_;                     // of the unknowns, then those of turned points
  std::vector<bool> isFree_;
  std::vector<bool> isLoose_;
  std::vector<int> weights_;  // how many are decided by each
};
