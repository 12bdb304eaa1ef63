// What should stay although nothing holds it: one ordered list of wishes. Each is granted as far as it agrees with what
// has to hold and with the wishes before it. So a rule may wish for more than there can be: it needs no condition for
// what has to move anyway. For the sources of this folder alone.
//
// Grant() tells the order, from what a drawing is to who moves in it:
//
//   Forms       What lies alike about a centre line, what turns as a whole, right angles, sizes that nobody typed,
//               arches and bowed edges. If they came later, who stays would bend them. What vanished in an earlier try
//               keeps its size.
//   Neighbours  Directions beside a new angle, edges beside a chamfer, walls, edges in one line and ribs: what moves
//               takes them along.
//   Who stays   Of each typed value one element, with the edges in one line with it. Of a part with a centre line, like
//               a shaft, all that the value doesn't speak of, but for what is small and goes along with its step.
//   All others  Rest spreads from what can't move, up to what has to; from there the motion spreads. What is still
//               open stays as near as it can.
//
// All but the last are firm: they hold on the whole way to the new values. The last only say who goes along, and are
// given up where they stand in the way, unless a radius is typed.
#pragma once

#include <array>
#include <deque>
#include <optional>
#include <set>
#include <span>

#include "host/sketch/linear_pass.h"
#include "host/sketch/outline.h"

// How firmly a line lies as it is drawn. Of two that get another angle the less firm one turns.
enum class QORFirmness : char {
  Loose,     // as values and other lines make it, also where it happens to be level: a bar of a truss, a branch, a wing
  Bevel,     // across a corner
  Slanting,  // any other way
  Square,    // along the sides of its outline, or across them
  Level      // or upright
};

// What a solution is asked for, and how hard it tries.
struct QORTask {
  std::vector<QORFirmness> firmness;  // of the curves
  // The pieces of each post that leans in one line. Its foot stays.
  std::vector<std::vector<int>> posts = {};
  // Of each typed value the element that would rather stay, or the other one. Nobody: all move, as little as they can.
  enum Staying { Preferred, Other, Nobody };
  Staying staying = Preferred;
  bool keepsSlopes = false;                  // of all lines: rather than the places of their ends
  bool bendsArches = false;                  // they may get another radius, unless it is given
  bool tiltsHalfArches = false;              // their tops needn't stay level
  QORBending bending = QORBending::Nothing;  // what else may
  std::vector<int> spared;  // lines and round corners that keep their size, lest nothing is left of them
  // By how many times the typed motion others may move, only because something would like to stay.
  double patience = 2;

  bool IsLoose(int line) const { return firmness[line] == QORFirmness::Loose; }
  // Alone or with its wall: it is loose, or gets another angle and the other line is no less firm, or fixed. Or with
  // all of a plank, from a fixed line.
  bool MayTurn(const QORPlan& plan, const QOROutline& outline, int line) const;
};

class QORWishes {
 public:
  // The pass has taken what has to hold. The typed values move something by that distance.
  QORWishes(const QORPlan& plan, const QOROutline& outline, const QORTask& task, QORLinearPass& pass, double motion);

  void Grant();

  // Whether a new radius can't leave all corners and centres in their places.
  bool MovesOthers() const { return movesOthers_; }

  // Of those that were granted.
  int GetCount() const { return static_cast<int>(granted_.size()); }
  QORNumber GetMiss(int index) const { return GetMiss(granted_[index]); }
  bool IsFirm(int index) const { return index < firmCount_; }  // else it gives way to the values
  bool AreAllFirm() const { return firmCount_ == GetCount(); }

 private:
  // A place, a vector between two, or one that is seen from others: a sum of places with their shares, turned to the
  // left by a share too. They are numbered as nodes, or by ~point.
  struct Share {
    int place = 0;
    double along = 0, left = 0;
  };
  using Sum = std::array<Share, 4>;
  struct Wish {
    Sum sum;
    QORMathVector2D way;  // along which the sum stays; none: only its length does
    double drawn = 0;
    int radius = -1;  // instead of a sum
    int like = -1;    // another radius, which is added with the share
    int line = -1;    // across which the sum stays, also when it turns, instead of a way
    double share = -1;
  };
  using Limits = QORLinearPass::Limits;
  static constexpr Limits Free = {1e-5};
  static constexpr double Near = 1e-9, Exact = 1e-7;  // mm

  static Sum At(int place) { return {{{place, 1}}}; }
  static Sum Between(int from, int to) { return {{{to, 1}, {from, -1}}}; }
  QORNumbers GetPlace(int place) const {
    return place < 0 ? plan_.At(~place) : outline_.GetPlace(outline_.GetNodes()[place]);
  }
  int GetCorner(int point) const;  // as a place, also where the corner is round
  QORNumbers GetSum(const Sum& sum) const;
  QORNumber GetMiss(const Wish& wish) const;
  bool IsPointDecided(int point);  // whatever is granted after this
  bool Keep(Wish wish, Limits limits);
  bool KeepAll(std::span<const Wish> wishes, Limits limits);  // or none
  bool KeepAll(std::span<const Sum> sums, Limits limits);     // both coordinates of each, or none
  bool KeepBoth(const Sum& sum, Limits limits) { return KeepAll({&sum, 1}, limits); }
  void KeepNear(const Sum& sum, Limits limits);  // the nearest that it can
  bool KeepWay(int line, Limits limits);
  void KeepPlace(int line, Limits limits);                      // across itself
  Wish Stay(const Sum& sum, const QORMathVector2D& way) const;  // along the way
  void KeepPlace(int point, const QORMathVector2D& way, Limits limits) { Keep(Stay(At(~point), way), limits); }
  void KeepCorner(int point, const QORMathVector2D& way, Limits limits) {
    Keep(Stay(At(GetCorner(point)), way), limits);
  }
  bool KeepWay(int from, int to, Limits limits);
  void KeepLength(int from, int to, Limits limits);
  void KeepLength(int edge, Limits limits);

  void KeepForms();
  void KeepNeighbours(bool doesAnyStay);
  void KeepThoseWhoStay();

  void KeepSizes();
  void KeepSwung();
  void KeepSlopes();
  bool IsTypedAcross(const QORPlan::Curve& line) const;
  void KeepRadius(int curve);
  bool MayBend(int arc) const;
  void KeepBends();
  void KeepAlikeBends();
  bool IsHalf(int curve) const;       // of a circle
  bool IsTypedHalf(int curve) const;  // one with corners at its ends
  void KeepHalves();
  void RestBentCurves();
  void KeepRungs();
  void KeepHalfArches();
  void KeepCoves();
  void KeepStanding();
  void KeepSpared();
  void KeepWays();
  QORNumber GetTurn(int line) const;  // how far its end is from its old direction
  bool HasWay(int curve);             // a line whose direction is decided by what has to hold
  bool HasToTurn(int line);
  int GetStaying(const QORPlan::Value& value) const;  // which of its elements: 0 or 1
  std::vector<bool> MarkTied(int curve, const QORMathVector2D& way) const;
  bool IsMovedByOther(const QORPlan::Value& value) const;  // what would stay for it
  std::vector<const QORPlan::Value*> ListTyped() const;
  void KeepMeasured(int edge);
  void KeepStaying(const QORPlan::Value& value);
  void KeepTouching(const QORPlan::Value& distance, int moving, const std::vector<int>& touching);
  void KeepBesideEnd(const QORPlan::Value& distance, int end);
  void KeepStartOfTrack(int start);
  int FindPivotOf(int turning, int end) const;
  bool IsOppositeMeasured(int face) const;
  double FindPivot(const QORPlan::Curve& moved, const QORPlan::Curve& other) const;
  void KeepPivot(const QORPlan::Value& value, const QORPlan::Curve& moved, const QORPlan::Curve& other);
  void KeepMarks();
  void KeepBesideChamfers();

  // ---- What is alike in an outline, or lies alike
  void TurnOutlines();
  void KeepUnturned(const std::vector<bool>& isKnown);  // but for these lines
  void KeepAngle(int line, int other);                  // also when the line turns
  int FindTurnedBeside(int line);
  void KeepSquare();
  void KeepSquareRidges();
  void KeepPolygons();
  void KeepFoils(const QOROutline::Polygon& polygon);
  void KeepDiamonds();
  void KeepHingeSigns();
  static std::array<Share, 2> GetMiddle(const QOROutline::Polygon& polygon, double share);  // of a sum
  void KeepInMiddle(const QOROutline::Polygon& polygon);
  void KeepSize(const QOROutline::Polygon& polygon);
  void KeepCircles();
  void KeepRings();
  std::array<int, 2> FindWallsOf(const QORPlan::Value& distance) const;
  void KeepCentred();
  // What keeps all that lies alike on both sides of a line level with its like, and as far from the line.
  struct Symmetry {
    std::vector<Wish> level, balanced;
  };
  Symmetry ListSymmetry(const QORMathLine2D& axis) const;
  void KeepAboutAxes();
  void KeepWidths(const QORPlan::Value& pitch, const QORMathLine2D& axis);
  void KeepInLine(int edge, int other, Limits limits = Free);  // unless they have parted
  std::vector<QOROutline::MeasuredRow> ListTypedRows() const;  // that typed distances lead to
  void KeepRims();
  void KeepRows();
  bool IsPiece(const QORPlan::Value& value, const std::vector<int>& rib) const;
  void KeepRibs();
  // Neither along the way nor across it.
  static bool IsSlanting(const QORMathVector2D& span, const QORMathVector2D& way);
  bool IsRidge(int point, const QORMathVector2D& way) const;  // two lines meet there that slant so
  void KeepStraight(const std::vector<int>& rib);
  std::vector<int> ListOnPosts(std::vector<int> points, const QORMathVector2D& way) const;
  QORMathVector2D FindPartingWay(const QORPlan::Value& value, const QORMathVector2D& way) const;
  bool KeepEnds(const std::vector<int>& rib, const QORMathVector2D& way);
  bool KeepUnderPost(const std::vector<int>& rib);
  bool KeepPieces(const std::vector<int>& rib);
  void KeepRibsBelowWalls();
  void KeepWalls();
  QOROutline::Faces WidenPipes();
  void KeepWall(const QOROutline::Wall& wall, const std::optional<QORMathVector2D>& way);
  void KeepRebates();
  void KeepRails();
  void KeepAcross(int line, const Sum& sum);
  void KeepMeasuredRows(const QORPlan::Value& value);
  bool EndsOnLines(int curve, const QORMathVector2D& way) const;  // both its ends, on lines that run that way
  void KeepChords();
  void KeepScallops();
  void KeepVaults();
  bool IsTypedAlong(const QORMathVector2D& span) const;  // an angle or a distance that isn't square to it
  void KeepAsRound(const std::vector<int>& arcs);        // those of one radius
  void KeepArches(bool areAlike);                        // those whose halves are

  // ---- Who rests, and who moves, where nothing more important has decided it
  void Spread();
  void KeepRest();
  std::optional<QORMathVector2D> FindWay() const;
  void RestStaying();
  void RestOpposite();
  void RestAboutAxes();
  void RestBesideSlopes(const QORPlan::Value& value, const QORMathLine2D& axis);
  std::vector<int> ListCornersToRest(const QORPlan::Value& value, const QORMathLine2D& axis) const;
  void RestBesideSteps(const QORPlan::Value& value, const QORMathLine2D& axis);
  std::set<int> FindSmall(const QORMathLine2D& axis) const;
  void RestSmall();
  void RestEnds(const QORPlan::Value& value, const QORMathLine2D& axis, Limits limits);
  bool LeadsAside(const QORPlan::Value& value) const;  // a distance from a slanting edge
  bool IsOutlineLedAside(int corner) const;
  bool EndsGivenSlope(int corner) const;
  void KeepAcross();
  void KeepAboutCentres();
  std::vector<int> ListPosts(int element) const;
  struct PostEnd {
    int point;
    double height;         // across the typed motion
    QORMathVector2D span;  // to the other end
    bool isLast;           // of all pieces in one line
  };
  std::vector<PostEnd> ListEnds(const std::vector<int>& posts) const;
  void KeepLevel();
  void KeepJoints(std::vector<int> posts);
  bool IsLength(const QORPlan::Value& value) const;
  void KeepBeside();
  bool TurnFreeLines();  // false: there is none
  struct Joint {         // of a node
    std::vector<int> others;
    bool isParting = false;  // they needn't go along with each other
  };
  // Edges that run along the motion, but for that angle, hold nothing together.
  std::vector<Joint> JoinSlanted(double radians);
  bool KeepSlanted(double radians);  // false: something has to stay behind
  void KeepFarthest();
  void SpreadRest();
  void RestAll();
  void KeepRidges();
  void KeepTops(const QORMathVector2D& way);
  void SpreadMotion();
  bool TakeAlong(int node, const QOROutline::Neighbour& beside);  // false: it can't go all the way
  enum Fate { Resting, Moving };
  bool IsBound(const QORNumber& coordinate, Fate fate);  // whatever is granted after this
  bool IsBound(int place, Fate fate);
  bool Rests(int node);
  void AddBound(std::deque<int>& nodes, Fate fate);

  const QORPlan& plan_;
  const QOROutline& outline_;
  const QORTask& task_;
  QORLinearPass& pass_;
  const bool hasOnlyRadii_;  // among the typed values
  const bool isFirm_;        // nothing that merely stands beside a corner or an end gives way to a new radius
  const double motion_;
  const Limits dear_;  // what would merely like to stay doesn't drive others far
  std::vector<Wish> granted_;
  int firmCount_ = 0;
  QOROutline::Faces widened_;                       // of pipes and bent sheets that get another thickness
  std::vector<std::array<Wish, 2>> slopesBetween_;  // of both faces of walls between rims in one line
  // Typed values that both sides of a centre line share, with that line.
  std::vector<std::pair<const QORPlan::Value*, QORMathLine2D>> aboutAxes_;
  // Those of slopes on one side of it, where the other one has sizes of its own.
  std::vector<std::pair<const QORPlan::Value*, QORMathLine2D>> besideAxes_;
  // While the motion spreads from node to node.
  std::optional<QORMathVector2D> way_;
  std::vector<bool> isReached_;
  bool movesOthers_ = false;
  std::vector<QOROutline::Neighbour> stretched_;
};
