/*
 * Solves linear equations in the steps of unknowns one after the other, by substitution. An
 * unknown's step is kept as a constant plus multiples of other unknowns. Taking an equation
 * rewrites it in free unknowns, checks it against the limits and solves it for one of them, which
 * is free no longer. Steps found earlier may still mention that one; they are brought up to date
 * when next resolved. Terms stay sorted by unknown, because merging relies on it. At the end the
 * free unknowns can be chosen for the least sum of squared steps, which leaves bare constants and
 * so has to come last.
 */
#include "host/sketch/linear_pass.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <utility>

namespace {

constexpr double Nothing = 1e-8, Noise = 1e-14;  // of slopes, in millimetres for each millimetre

}  // namespace

// The memory starts with a block in proportion to the unknowns, grows when that is used up, and
// gives nothing back before the pass itself goes.
QORLinearPass::QORLinearPass(int unknownCount, const std::vector<Turned>& points, const std::vector<int>& loose)
    : unknownCount_(unknownCount), memory_(64 * unknownCount + 1024) {
  steps_.reserve(unknownCount + 2 * points.size());
  for (int i = 0; i < unknownCount; ++i) AddFree();
  for (const auto& [x, way] : points) {
    const int along = AddFree(), across = AddFree();
    // With the way (0.6, 0.8), a step of 1 along it moves x by 0.6 and y by 0.8, and a step of 1
    // across moves them by -0.8 and 0.6.
    steps_[x].terms = {{along, way.x}, {across, -way.y}};
    steps_[x + 1].terms = {{along, way.y}, {across, way.x}};
    // The coordinates now follow from the two new unknowns, so no equation may be solved for them
    // directly.
    isFree_[x] = isFree_[x + 1] = false;
  }
  // Only after the points are turned: a loose coordinate of such a point then marks both its
  // unknowns along and across.
  for (const int unknown : loose)
    for (const Term& term : steps_[unknown].terms) isLoose_[term.unknown] = true;
}

// The four vectors share one index and have to grow together. A free unknown stands for itself,
// with factor 1, which is where resolving ends.
int QORLinearPass::AddFree() {
  const int added = static_cast<int>(steps_.size());
  steps_.push_back(Make(0));
  steps_.back().terms.push_back({added, 1});
  isFree_.push_back(true);
  isLoose_.push_back(false);
  weights_.push_back(1);
  return added;
}

void QORLinearPass::Add(Form& sum, const Form& other, double factor) {
  sum.constant += factor * other.constant;
  if (other.terms.empty()) return;
  // All unknowns of the other form lie behind those of the sum, so appending keeps the order
  // without a merge.
  if (sum.terms.empty() || sum.terms.back().unknown < other.terms.front().unknown) {
    for (const Term& term : other.terms) sum.terms.push_back({term.unknown, factor * term.factor});
    return;
  }
  std::pmr::vector<Term> terms(&memory_);
  terms.reserve(sum.terms.size() + other.terms.size());
  auto left = sum.terms.begin();
  for (const Term& term : other.terms) {
    while (left != sum.terms.end() && left->unknown < term.unknown) terms.push_back(*left++);
    double total = factor * term.factor;
    if (left != sum.terms.end() && left->unknown == term.unknown) total += left++->factor;
    // What cancels out has to vanish from the terms, since an empty list is what tells that
    // nothing is left to choose.
    if (std::abs(total) > Noise) terms.push_back({term.unknown, total});
  }
  terms.insert(terms.end(), left, sum.terms.end());
  sum.terms = std::move(terms);
}

// Replaces decided unknowns until only free ones remain, and stores the result so that the next
// call is short. With a = 2 + 3b and b = 1 - c it becomes a = 5 - 3c. The recursion ends because a
// step mentions only unknowns that were still free when it was decided, so there are no circles.
const QORLinearPass::Form& QORLinearPass::Resolve(int unknown) {
  Form& step = steps_[unknown];
  if (std::ranges::all_of(step.terms, [this](const Term& term) { return isFree_[term.unknown]; })) return step;
  Form resolved = Make(step.constant);
  for (const Term& term : step.terms) Add(resolved, Resolve(term.unknown), term.factor);
  return step = std::move(resolved);
}

QORLinearPass::Form QORLinearPass::Reduce(const QORNumber& number) {
  Form form = Make(number.GetValue());
  double scale = 0;
  for (const QORNumber::Slope& slope : number) {
    Add(form, Resolve(slope.unknown), slope.factor);
    scale = std::max(scale, std::abs(slope.factor));
  }
  // Measured against the steepest slope of the number itself: a remainder of 5e-9 from slopes
  // around 1 is rounding, and solving for it would give a huge step.
  std::erase_if(form.terms, [scale](const Term& term) { return std::abs(term.factor) < Nothing * scale; });
  return form;
}

const QORLinearPass::Term* QORLinearPass::FindSteepest(const Form& form) {
  const auto steepest =
      std::ranges::max_element(form.terms, {}, [](const Term& term) { return std::abs(term.factor); });
  return steepest == form.terms.end() ? nullptr : &*steepest;
}

// False: it can't become 0 within the limits. Where it can be influenced, slight slopes count too: all of the equation
// has to be 0, lest it contradicts those after it by the rest.
bool QORLinearPass::Limit(Form& equation, Limits limits) const {
  // A constant of 0.5 with a slope of 0.1 needs a step of 5, which is refused if the longest is 4.
  // A loose unknown may go any distance.
  if (const Term* steepest = FindSteepest(equation); steepest && std::abs(steepest->factor) >= limits.leastSlope)
    return isLoose_[steepest->unknown] ||
           std::abs(equation.constant) <= limits.longestStep * std::abs(steepest->factor);
  // Both ways of taking read empty terms as implied, so an equation that can hardly be influenced
  // counts as such if it is already 0 within the tolerance.
  equation.terms.clear();
  constexpr double Exact = 1e-6;  // mm: as the solver of plans has it
  return std::abs(equation.constant) <= Exact;
}

QORLinearPass::Result QORLinearPass::Take(const QORNumber& equation, Limits limits) {
  Form form = Reduce(equation);
  if (!Limit(form, limits)) return Refused;
  if (form.terms.empty()) return Implied;
  Decide(form);
  return Taken;
}

// The steepest come first: divided by a slight slope, as that of a point beside an upright line, rounding would count.
bool QORLinearPass::Take(std::span<const QORNumber> equations, Limits limits, Result* results) {
  std::vector<std::pair<Form, Result*>> forms;
  // Each form keeps the place of its result, so sorting doesn't mix them up. There has to be room
  // for as many results as equations; they are written only if all are taken.
  for (const QORNumber& equation : equations) forms.emplace_back(Reduce(equation), results++);
  const auto getSlope = [](const auto& each) {
    const Term* steepest = FindSteepest(each.first);
    return steepest ? std::abs(steepest->factor) : 0;
  };
  std::ranges::stable_sort(forms, std::greater(), getSlope);
  for (std::size_t i = 0; i < forms.size(); ++i) {
    Form& form = forms[i].first;
    // Elimination among the new equations, before anything is decided. From 2a + b - 4 and a - 1,
    // the second becomes 1 - 0.5b.
    for (std::size_t k = 0; k < i; ++k) {
      const Form& before = forms[k].first;
      const Term* pivot = FindSteepest(before);
      const auto same = pivot ? std::ranges::find(form.terms, pivot->unknown, &Term::unknown) : form.terms.end();
      if (same != form.terms.end()) Add(form, before, -same->factor / pivot->factor);
    }
    // After 2a - 4, an equation a - 2 is left with nothing and is implied, while a - 3 is left
    // with -1 and refuses them all. No step has been decided by then, so there is nothing to undo.
    if (!Limit(form, limits)) return false;
  }
  for (const auto& [form, result] : forms) {
    *result = form.terms.empty() ? Implied : Taken;
    if (form.terms.empty()) continue;
    Form now = Make(form.constant);  // with what those before it have decided
    // The elimination removed the steepest unknown of each earlier form, but the one it was then
    // solved for may be another and still occur here.
    for (const Term& term : form.terms) Add(now, Resolve(term.unknown), term.factor);
    Decide(now);
  }
  return true;
}

const QORLinearPass::Term* QORLinearPass::FindLoose(const Form& form, double leastSlope) const {
  const Term* steepest = nullptr;
  for (const Term& term : form.terms)
    if (isLoose_[term.unknown] && std::abs(term.factor) > (steepest ? std::abs(steepest->factor) : leastSlope))
      steepest = &term;
  return steepest;
}

// What is loose gives way first: else it would stand for others, and they couldn't stay where it has to swing far for
// that. Then it is the one that decides the fewest others, where its slope allows it.
void QORLinearPass::Decide(const Form& equation) {
  double steepest = 0;
  for (const Term& term : equation.terms) steepest = std::max(steepest, std::abs(term.factor));
  const Term* chosen = FindLoose(equation, 1e-4 * steepest);
  // With factors 1, 0.4 and 0.2 and weights 3, 1 and 1 it is the second: steep enough and lighter
  // than the first. The third is too slight to divide by.
  if (!chosen)
    for (const Term& term : equation.terms)
      if (std::abs(term.factor) > 0.3 * steepest && (!chosen || weights_[term.unknown] < weights_[chosen->unknown]))
        chosen = &term;
  if (!chosen) return;  // what was divided by nothing, or has just been decided
  isFree_[chosen->unknown] = false;
  Form& step = steps_[chosen->unknown];
  // Solves for the chosen one: 2a + b - 4 gives a = 2 - 0.5b. The other terms follow in the order
  // of the equation, so they stay sorted.
  step = Make(-equation.constant / chosen->factor);
  for (const Term& term : equation.terms) {
    if (&term == chosen) continue;
    step.terms.push_back({term.unknown, -term.factor / chosen->factor});
    // Whatever depended on the chosen one now depends on each of these.
    weights_[term.unknown] += weights_[chosen->unknown];
  }
}

// As both move along one line, any free unknown gives the same ratio of slopes; the one with the
// longest pair suffers least from rounding. Slopes of 3 and 4 give (0.6, 0.8).
QORMathVector2D QORLinearPass::GetFreeWay(const QORNumber& first, const QORNumber& second) {
  const Form one = Reduce(first), other = Reduce(second);
  QORMathVector2D way;
  for (const Term& term : one.terms)
    if (std::abs(term.factor) > way.Norm()) {
      const auto same = std::ranges::find(other.terms, term.unknown, &Term::unknown);
      way = {term.factor, same == other.terms.end() ? 0 : same->factor};
    }
  for (const Term& term : other.terms)
    if (std::abs(term.factor) > way.Norm()) {
      const auto same = std::ranges::find(one.terms, term.unknown, &Term::unknown);
      way = {same == one.terms.end() ? 0 : same->factor, term.factor};
    }
  return Unit(way);
}

// By conjugate gradients: an approximate answer will do, as each one makes the equations 0.
void QORLinearPass::Spread() {
  const int count = unknownCount_;
  // The loops below treat each unknown in the terms as free to choose, which holds only once all
  // steps are resolved.
  for (int i = 0; i < count; ++i) Resolve(i);
  const auto getSquare = [](const std::vector<double>& numbers) {
    return std::inner_product(numbers.begin(), numbers.end(), numbers.begin(), 0.0);
  };
  std::vector<double> rest(count);
  // The steps with their sign reversed, while all free unknowns are still 0. The choices
  // themselves are never stored, only their effect on this. For a = 2 - b it starts with -2 and 0,
  // and one round makes both -1, so a and b each step by 1.
  for (int i = 0; i < count; ++i) rest[i] = -steps_[i].constant;
  const auto getSlopes = [&] {  // of the square of all steps
    std::vector<double> slopes(steps_.size());
    for (int i = 0; i < count; ++i)
      for (const Term& term : steps_[i].terms) slopes[term.unknown] += term.factor * rest[i];
    return slopes;
  };
  std::vector<double> way = getSlopes();
  const double first = getSquare(way);
  constexpr double Enough = 1e-8, Invisible = 1e-30;  // the latter in mm²
  constexpr int Most = 60;
  double square = first;
  // Squares are compared, so the slopes have to fall to a ten-thousandth of the first ones. If
  // everything is decided they are 0 at once, and the constants stay as they are.
  for (int k = 0; k < Most && square > std::max(Enough * first, Invisible); ++k) {
    std::vector<double> change(count);
    for (int i = 0; i < count; ++i)
      for (const Term& term : steps_[i].terms) change[i] += term.factor * way[term.unknown];
    const double effect = getSquare(change);
    if (effect == 0) break;  // what is left of the slopes is rounding
    const double length = square / effect;
    for (int i = 0; i < count; ++i) rest[i] -= length * change[i];
    const std::vector<double> slopes = getSlopes();
    const double next = getSquare(slopes);
    // Needs the square of the round before, so that is replaced only afterwards.
    for (std::size_t i = 0; i < way.size(); ++i) way[i] = slopes[i] + next / square * way[i];
    square = next;
  }
  for (int i = 0; i < count; ++i) steps_[i] = Make(-rest[i]);
}
