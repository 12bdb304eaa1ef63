// Who rests, and who moves, where nothing more important has decided it.
#include <algorithm>
#include <cmath>

#include "host/sketch/wishes.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// Along which a single typed distance moves everything.
std::optional<QORMathVector2D> QORWishes::FindWay() const {
  std::optional<QORMathVector2D> way;
  for (const Value& value : plan_.GetTyped()) {
    const auto gap = plan_.FindGap(value);
    if (way || !gap) return std::nullopt;
    way = gap->way;
  }
  return way;
}

// From what can't move, rest spreads along curves and distances, up to what has to move. From there the motion spreads
// to all that rest hasn't reached.
void QORWishes::Spread() {
  way_ = FindWay();
  isReached_.assign(outline_.GetNodes().size(), false);
  RestStaying();
  KeepAcross();
  KeepAboutCentres();
  KeepLevel();
  KeepBeside();
  // In a measured room all edges slant. Those that nearly run along the motion get longer, as in a square one.
  if (!hasOnlyRadii_ && !KeepSlanted(Near)) KeepSlanted(QOROutline::OutOfSquare);
  KeepSquareRidges();
  RestSmall();
  for (std::size_t next = 0; next < outline_.GetNodes().size();) {
    SpreadRest();
    if (aboutAxes_.empty() && std::ranges::find(isReached_, true) == isReached_.end()) {
      KeepFarthest();
      SpreadRest();
    }
    if (hasOnlyRadii_) RestAll();
    SpreadMotion();
    if (TurnFreeLines()) continue;
    while (next < outline_.GetNodes().size() && isReached_[next]) ++next;
    if (next == outline_.GetNodes().size()) break;
    KeepNear(At(static_cast<int>(next)), dear_);
    isReached_[next] = true;
  }
}

// An outline that another one gets a typed distance from rests as a whole where that can be, as a room does when its
// tiles get thicker: what else is measured from it slides along it, also where it slants.
void QORWishes::RestStaying() {
  for (const Value& value : plan_.GetTyped()) {
    if (value.kind != Value::Distance) continue;
    const int staying = GetStaying(value);
    const std::vector<bool> isStaying = plan_.MarkOutline(value.curves[staying]);
    if (isStaying[plan_.curves[value.curves[1 - staying]].points[0]]) continue;  // the other one is among it
    std::vector<Sum> places;
    for (int i = 0; i < static_cast<int>(outline_.GetNodes().size()); ++i)
      if (isStaying[outline_.GetNodes()[i].point]) places.push_back(At(i));
    KeepAll(places, dear_);
  }
}

bool QORWishes::LeadsAside(const Value& value) const {
  if (value.state != Value::Kept || plan_.IsBetweenPoints(value)) return false;
  const auto gap = plan_.FindGap(value);
  return gap && IsSlanting(gap->way, *way_);
}

// Like that of a house beside its boundary.
bool QORWishes::IsOutlineLedAside(int corner) const {
  const std::vector<int>& joined = plan_.points[corner].curves;
  const auto edge = std::ranges::find_if(joined, [this](int curve) { return plan_.curves[curve].IsEdge(); });
  if (edge == joined.end()) return false;
  const std::vector<bool> isOwn = plan_.MarkOutline(*edge);
  return std::ranges::any_of(plan_.values, [&](const Value& value) {
    return LeadsAside(value) &&
           isOwn[plan_.curves[value.curves[0]].points[0]] != isOwn[plan_.curves[value.curves[1]].points[0]];
  });
}

// A slanting edge with a given angle, like that below the top of a key cap. An edge that runs along, as beside a
// chamfer, gets longer or shorter instead.
bool QORWishes::EndsGivenSlope(int corner) const {
  const std::vector<int>& joined = plan_.points[corner].curves;
  const auto isGiven = [this](int curve) {  // by more than the right angle of a tile that stands on its corner
    const QORMathVector2D& way = outline_.GetWay(curve);
    return plan_.curves[curve].kind == Curve::Line && IsSlanting(way, *way_) &&
           plan_.HasValue(curve, [&](const Value& value) {
             return value.kind == Value::Angle && std::abs(way * outline_.GetWay(value.GetOther(curve))) > Near;
           });
  };
  const auto runsAlong = [this](int curve) {
    return plan_.curves[curve].kind == Curve::Line && std::abs(Cross(outline_.GetWay(curve), *way_)) < Near;
  };
  return std::ranges::any_of(joined, isGiven) && std::ranges::none_of(joined, runsAlong);
}

// What is measured from a line, or along a direction, doesn't move aside. But what is also measured from a slanting
// edge slides along that, and so does a corner whose outline is, or that ends a given slope.
void QORWishes::KeepAcross() {
  if (!way_) return;
  for (const Value& value : plan_.GetTyped()) {
    if (plan_.IsBetweenPoints(value)) continue;
    for (const int element : value.curves) {
      const int point = plan_.curves[element].points[0];
      const auto leadsAside = [this](const Value& other) { return LeadsAside(other); };
      if (plan_.curves[element].kind != Curve::Line && !plan_.HasValue(element, leadsAside) &&
          !IsOutlineLedAside(point) && !EndsGivenSlope(point))
        KeepPlace(point, Turned(*way_), dear_);
    }
  }
}

// The centre of an arc doesn't move aside either if it has a place of its own, like the basket that a line surrounds:
// both ends of the arc slide alike, along the lines that they stand on. Where the other edge of that line rests, only
// one end does.
void QORWishes::KeepAboutCentres() {
  if (!way_) return;
  const auto mayRest = [this](int curve) {
    return plan_.curves[curve].IsArc() &&
           std::ranges::none_of(plan_.curves[curve].points, [this](int point) { return IsBound(~point, Moving); });
  };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const std::vector<int>& points = plan_.curves[i].points;
    if (!outline_.IsTop(i) || outline_.IsBowed(i) || std::ranges::any_of(plan_.points[points[0]].curves, mayRest))
      continue;
    if (EndsOnLines(i, Turned(plan_.SpanOf(plan_.curves[i])))) KeepWay(~points[1], ~points[2], Free);
    KeepPlace(points[0], Turned(*way_), Free);
  }
}

// The element itself, if that is a line, else those that stand across the typed motion on its point. With what goes
// along with them: their other pieces, where a brace meets them on their way, the other face of a wall, and what is
// measured from them.
std::vector<int> QORWishes::ListPosts(int element) const {
  std::vector<int> posts = {element};
  if (plan_.curves[element].kind != Curve::Line) {
    posts = plan_.points[plan_.curves[element].points[0]].curves;
    std::erase_if(posts, [this](int curve) {
      return plan_.curves[curve].kind != Curve::Line || std::abs(outline_.GetWay(curve) * *way_) > Near;
    });
  }
  for (const int post : std::vector(posts)) {
    for (const auto& others : {plan_.ListInLine(post), outline_.ListFaces(post)})
      posts.insert(posts.end(), others.begin(), others.end());
    for (const int index : plan_.curves[post].values) {
      const Value& value = plan_.values[index];
      if (value.state == Value::Kept && value.kind == Value::Distance && plan_.IsBetweenLines(value))
        posts.push_back(value.GetOther(post));
    }
  }
  return posts;
}

// But for those that slide along an arc, unless that is a round corner.
std::vector<QORWishes::PostEnd> QORWishes::ListEnds(const std::vector<int>& posts) const {
  const auto isOnArc = [this](int end) {
    return std::ranges::any_of(plan_.points[end].curves, [&](int i) {
      const Curve& curve = plan_.curves[i];
      if (!curve.IsArc() || outline_.IsCorner(i)) return false;
      return !outline_.IsOutside(end) || plan_.GetTurn(curve) > QORPIBY2 + Exact;  // else a corner about its hole
    });
  };
  std::vector<PostEnd> ends;
  for (const int post : posts)
    for (const int end : plan_.curves[post].points)
      if (!isOnArc(end))
        ends.push_back({end, Cross(*way_, GetPlace(GetCorner(end)).GetValue()),
                        plan_.GetPlace(plan_.curves[post].GetOtherEnd(end)) - plan_.GetPlace(end),
                        outline_.FindEndOfWay(post, end) == end});
  return ends;
}

// Posts that stand level with each other still do when they get farther apart: a brace between them turns. Where one
// ends and the other one begins, as between parking bays at 45 degrees, they are level by chance.
void QORWishes::KeepLevel() {
  if (!way_) return;
  const auto areLevel = [](const PostEnd& end, const PostEnd& other) {
    return end.point != other.point && std::abs(end.height - other.height) < Near && end.span * other.span > 0 &&
           end.isLast == other.isLast;
  };
  for (const Value& value : plan_.GetTyped()) {
    const std::vector<int> posts = ListPosts(value.curves[0]), others = ListPosts(value.curves[1]);
    const std::vector<PostEnd> otherEnds = ListEnds(others);
    for (const PostEnd& end : ListEnds(posts))
      for (const PostEnd& other : otherEnds)
        if (areLevel(end, other))
          for (const int point : {end.point, other.point}) KeepCorner(point, Turned(*way_), dear_);
    KeepJoints(posts);
    KeepJoints(others);
  }
}

// Where both ends of a post stay, so do the places where braces meet it: all of them, or what lies between two would be
// pushed aside by the first.
void QORWishes::KeepJoints(std::vector<int> posts) {
  const auto rests = [this](int point) { return IsBound(GetPlace(GetCorner(point)) * Turned(*way_), Resting); };
  while (!posts.empty()) {
    const std::vector<int> pieces = plan_.ListFace(posts.front());
    std::erase_if(posts, [&](int post) { return std::ranges::count(pieces, post) > 0; });
    const std::vector<int> points = outline_.ListAlong(pieces);
    if (!rests(points.front()) || !rests(points.back())) continue;
    std::vector<Wish> joints;
    for (const int point : points) joints.push_back(Stay(At(GetCorner(point)), Turned(*way_)));
    KeepAll(joints, dear_);
  }
}

// Of an edge, from end to end.
bool QORWishes::IsLength(const Value& value) const {
  const int start = plan_.curves[value.curves[0]].points[0], end = plan_.curves[value.curves[1]].points[0];
  return std::ranges::any_of(plan_.points[start].curves, [&](int curve) {
    return plan_.curves[curve].IsEdge() && std::ranges::count(plan_.curves[curve].GetEnds(), end) > 0;
  });
}

// What is measured squarely from something that moves goes along: else it would swing about that.
void QORWishes::KeepBeside() {
  for (int before = -1; way_ && before < GetCount();) {
    before = GetCount();
    for (const Value& value : plan_.values) {
      if (value.state != Value::Kept || !(plan_.IsBetweenPoints(value) || plan_.IsAlongRow(value))) continue;
      const int first = ~plan_.curves[value.curves[0]].points[0], second = ~plan_.curves[value.curves[1]].points[0];
      const auto gap = plan_.FindGap(value);
      if (gap && std::abs(gap->way * *way_) < Near && IsBound(first, Moving) != IsBound(second, Moving))
        KeepWay(first, second, dear_);
    }
  }
}

// A line that nothing has reached turns like one that is joined to nothing, and takes along what hangs on it.
bool QORWishes::TurnFreeLines() {
  const int count = GetCount();
  for (const Value& value : plan_.GetTyped()) {
    if (value.kind != Value::Angle) continue;
    for (const int k : {1, 0}) {
      const Curve &line = plan_.curves[value.curves[k]], &other = plan_.curves[value.curves[1 - k]];
      const int start = outline_.GetNodeOf(line.points[0]), end = outline_.GetNodeOf(line.points[1]);
      if (start < 0 || end < 0 || isReached_[start] || isReached_[end]) continue;
      const double along = FindPivot(line, other);
      KeepLength(start, end, dear_);
      KeepNear({{{start, 1 - along}, {end, along}}}, dear_);
    }
  }
  return GetCount() > count;
}

// Edges that would have to turn, and arcs, hold their ends together. A chamfer goes along with an edge that gets
// another angle, but not the cloth of an awning with its arm: it is no shorter than that.
std::vector<QORWishes::Joint> QORWishes::JoinSlanted(double radians) {
  std::vector<Joint> joints(outline_.GetNodes().size());
  const auto join = [&joints](int from, int to) {
    if (from < 0 || to < 0 || from == to) return;
    joints[from].others.push_back(to);
    joints[to].others.push_back(from);
  };
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const bool isLine = plan_.curves[i].kind == Curve::Line;
    if (outline_.IsRung(i) || (!isLine && !(plan_.curves[i].IsArc() && outline_.IsBowed(i)))) continue;
    const auto [start, end] = plan_.curves[i].GetEnds();
    const QORMathDirection2D way = isLine ? outline_.GetWay(i) : QORMathDirection2D(plan_.SpanOf(plan_.curves[i]));
    const bool isAlong = way_ && std::abs(Cross(*way_, way)) < radians,
               isStretched = isAlong || (outline_.IsAxis(way) && !(way_ && outline_.IsAxis(*way_)));
    const bool isOfWall = outline_.ListFaces(i).size() > 1 && !outline_.IsChamfer(i);
    const auto turns = [&, length = plan_.GetPlace(start).DistanceTo(plan_.GetPlace(end))](int line) {
      return task_.MayTurn(plan_, outline_, line) && plan_.GetLength(line) < length + Near;
    };
    const auto isBesideTurning = [&](int corner) {  // which may be round
      const int node = outline_.GetNodeOf(corner);
      return node >= 0 && std::ranges::any_of(outline_.GetNodes()[node].points, [&](int point) {
               return std::ranges::any_of(plan_.points[point].curves, turns);
             });
    };
    if (!isStretched && !isOfWall && !isBesideTurning(start) && !isBesideTurning(end))
      join(outline_.GetNodeOf(start), outline_.GetNodeOf(end));
  }
  // An edge that moves anyway parts what is on both sides of it.
  for (int i = 0; i < static_cast<int>(joints.size()); ++i)
    joints[i].isParting = way_ && !joints[i].others.empty() && IsBound(i, Moving);
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc() || outline_.IsOfZone(i)) continue;
    for (const int end : {arc.points[1], arc.points[2]})
      join(outline_.GetNodeOf(arc.points[0]), outline_.GetNodeOf(end));
  }
  return joints;
}

// What is joined so goes along as it is, unless some of it rests.
bool QORWishes::KeepSlanted(double radians) {
  const std::vector<Joint> joints = JoinSlanted(radians);
  std::vector<bool> isKnown(joints.size());
  bool goesAlong = true;
  for (int i = 0; i < static_cast<int>(joints.size()); ++i) {
    if (isKnown[i] || joints[i].isParting || joints[i].others.empty()) continue;
    std::vector<std::pair<int, int>> piece = {{i, i}};  // each with the one that it was reached from
    isKnown[i] = true;
    for (std::size_t k = 0; k < piece.size(); ++k) {
      const int from = piece[k].first;
      if (joints[from].isParting) continue;
      for (const int other : joints[from].others) {
        if (isKnown[other]) continue;
        isKnown[other] = !joints[other].isParting;
        piece.push_back({other, from});
      }
    }
    if (std::ranges::any_of(piece, [this](const auto& each) { return Rests(each.first); })) {
      goesAlong = false;
      continue;
    }
    for (const auto& [node, from] : piece)
      if (node != from) KeepBoth(Between(from, node), dear_);
  }
  return goesAlong;
}

bool QORWishes::IsBound(const QORNumber& coordinate, Fate fate) {
  const QORNumber step = coordinate - coordinate.GetValue();
  return pass_.IsDecided(step) && (fate == Moving) == (std::abs(pass_.GetRest(step)) > Exact);
}

// By itself along the sides of its outline and across them, as it steps.
bool QORWishes::IsBound(int place, Fate fate) {
  const QORNumbers& at = GetPlace(place);
  if (way_) return IsBound(at * *way_, fate);
  const QORMathDirection2D& axis = outline_.GetAxisAt(place < 0 ? ~place : outline_.GetNodes()[place].point);
  const bool isAlong = IsBound(at * axis, fate), isAcross = IsBound(at * Turned(axis), fate);
  return fate == Moving ? isAlong || isAcross : isAlong && isAcross;
}

// A round corner does too when only the end of an edge beside it can't move: the edge has no reason to turn about that.
// And what could only slide along an edge that nearly lies across the motion, as in a measured room: it would go far.
bool QORWishes::Rests(int node) {
  const auto holds = [this](int edge, int point) {
    if (!way_ || plan_.curves[edge].kind != Curve::Line) return false;
    const QORMathVector2D across = Turned(outline_.GetWay(edge));
    return std::abs(Cross(*way_, across)) < QOROutline::OutOfSquare && IsBound(GetPlace(~point) * across, Resting);
  };
  return IsBound(node, Resting) || std::ranges::any_of(outline_.GetNodes()[node].points, [&](int point) {
           return IsBound(~point, Resting) ||
                  std::ranges::any_of(plan_.points[point].curves, [&](int edge) { return holds(edge, point); });
         });
}

void QORWishes::AddBound(std::deque<int>& nodes, Fate fate) {
  for (int i = 0; i < static_cast<int>(outline_.GetNodes().size()); ++i) {
    if (isReached_[i]) continue;
    const bool isNext = fate == Moving ? IsBound(i, Moving) : Rests(i) && KeepBoth(At(i), dear_);
    if (!isNext) continue;
    isReached_[i] = true;
    nodes.push_back(i);
  }
}

// Something has to rest.
void QORWishes::KeepFarthest() {
  std::vector<int> nodes;  // from the typed elements on
  std::vector<bool> isKnown(isReached_.size());
  const auto add = [&](int node) {
    if (node < 0 || isKnown[node]) return;
    isKnown[node] = true;
    nodes.push_back(node);
  };
  for (const Value& value : plan_.GetTyped())
    for (const int curve : value.curves)
      if (curve >= 0)
        for (const int point : plan_.curves[curve].points) add(outline_.GetNodeOf(point));
  for (std::size_t i = 0; i < nodes.size(); ++i)
    for (const auto& neighbour : outline_.ListNeighbours(nodes[i])) add(neighbour.node);
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node)
    if (KeepBoth(At(*node), dear_)) return;
}

void QORWishes::SpreadRest() {
  // What is behind an edge that gets another length goes along, also where that could turn about an arc.
  const auto getsLength = [this](const QOROutline::Neighbour& link) {
    return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
      if (!plan_.IsBetweenPoints(value)) return false;
      const std::array ends = {~plan_.curves[value.curves[0]].points[0], ~plan_.curves[value.curves[1]].points[0]};
      return std::ranges::is_permutation(ends, std::array{link.from, link.to});
    });
  };
  std::deque<int> resting;
  for (AddBound(resting, Resting); !resting.empty();) {
    const int node = resting.front();
    resting.pop_front();
    for (const QOROutline::Neighbour& link : outline_.ListNeighbours(node)) {
      if (isReached_[link.node]) continue;
      if (!getsLength(link) && KeepBoth(At(link.node), dear_)) {
        isReached_[link.node] = true;
        resting.push_back(link.node);
      } else {
        stretched_.push_back(link);
      }
    }
    if (resting.empty()) AddBound(resting, Resting);
  }
}

// A new radius changes its corner and nothing else, also where what has to move lies between.
void QORWishes::RestAll() {
  constexpr double Visible = 0.01;  // mm
  for (int i = 0; i < static_cast<int>(outline_.GetNodes().size()); ++i) {
    if (isReached_[i]) continue;
    isReached_[i] = KeepBoth(At(i), dear_);
    const std::vector<int>& curves = plan_.points[outline_.GetNodes()[i].point].curves;
    if (isReached_[i] || std::ranges::any_of(curves, [this](int curve) { return IsTypedHalf(curve); })) continue;
    const QORNumbers place = GetPlace(i);
    movesOthers_ = movesOthers_ || std::hypot(pass_.GetRest(place.x - place.x.GetValue()),
                                              pass_.GetRest(place.y - place.y.GetValue())) > Visible;
  }
}

// Where two slopes meet, like the tip of an arrow, neither can get longer in its line without turning the other one:
// what moves there doesn't go aside.
void QORWishes::KeepRidges() {
  if (!way_) return;
  for (const QOROutline::Neighbour& link : stretched_) {
    const bool areBothStretched = std::ranges::count(stretched_, link.node, &QOROutline::Neighbour::node) > 1;
    if ((areBothStretched || IsBound(link.node, Moving)) && IsRidge(outline_.GetNodes()[link.node].point, *way_))
      Keep(Stay(At(link.node), Turned(*way_)), dear_);
  }
  KeepTops(*way_);
}

// Where an edge with a given length lies between two flanks whose feet rest, as the top of a rib, it doesn't go aside
// either: one flank would turn for both.
void QORWishes::KeepTops(const QORMathVector2D& way) {
  const auto endsFlank = [&](int end) {
    return std::ranges::any_of(stretched_, [&](const QOROutline::Neighbour& link) {
      return link.isStraight && link.node == outline_.GetNodeOf(end) &&
             IsSlanting(GetSum(Between(link.from, link.to)).GetValue(), way);
    });
  };
  for (const int top : outline_.GetLines())
    if (std::abs(outline_.GetWay(top) * way) < Near && outline_.HasLength(top, false) &&
        std::ranges::all_of(plan_.curves[top].points, endsFlank))
      Keep(Stay(At(~plan_.curves[top].points[0]), Turned(way)), dear_);
}

void QORWishes::SpreadMotion() {
  for (const Value& value : plan_.GetTyped()) {
    if (!plan_.IsBetweenPoints(value)) continue;
    const int start = plan_.curves[value.curves[0]].points[0], end = plan_.curves[value.curves[1]].points[0],
              from = outline_.GetNodeOf(start), to = outline_.GetNodeOf(end);
    if (IsLength(value))
      KeepWay(~start, ~end, Free);
    else if (from >= 0 && to >= 0)
      KeepWay(from, to, Free);
  }
  std::deque<int> moving;
  const auto stretch = [this](const QOROutline::Neighbour& link) {
    if (link.isStraight) KeepWay(link.from, link.to, dear_);
  };
  KeepRidges();
  for (const QOROutline::Neighbour& link : stretched_) {
    stretch(link);
    if (isReached_[link.node]) continue;
    isReached_[link.node] = true;
    moving.push_back(link.node);
  }
  if (moving.empty()) AddBound(moving, Moving);
  while (!moving.empty()) {
    const int node = moving.front();
    moving.pop_front();
    for (const QOROutline::Neighbour& link : outline_.ListNeighbours(node)) {
      if (isReached_[link.node]) continue;
      if (!TakeAlong(node, link)) {
        stretch(link);
        stretched_.push_back(link);
      }
      isReached_[link.node] = true;
      moving.push_back(link.node);
    }
    if (moving.empty()) AddBound(moving, Moving);
  }
}

// A wall goes aside with the arch on it, but not down where that slides on its circle.
bool QORWishes::TakeAlong(int node, const QOROutline::Neighbour& beside) {
  const Sum between = Between(node, beside.node);
  const bool isAcross = way_ && beside.isStraight && std::abs(GetSum(between).GetValue() * *way_) < Near;
  const auto isArch = [this](int curve) { return outline_.IsArch(curve); };
  const bool isUnderArch =
      isAcross && std::ranges::any_of(plan_.points[outline_.GetNodes()[node].point].curves, isArch);
  return isUnderArch ? Keep({between, *way_}, Free) : KeepBoth(between, Free);
}

// Edges keep their directions, and their lines too where those are level or square, then their lengths; last all else
// stays as near as it can. A louvre, which slants to the motion, would go aside to stay in its line. One that turns
// because something is farther from a line now, like a ramp under a higher deck, doesn't move that aside.
void QORWishes::KeepRest() {
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (const Curve& line = plan_.curves[i];
        line.kind == Curve::Line &&
        !std::ranges::all_of(line.points, [this](int end) { return IsPointDecided(end); })) {
      KeepWay(i, dear_);
      const bool isAslant = way_ && IsSlanting(outline_.GetWay(i), *way_);
      if (outline_.IsAxis(outline_.GetWay(i)) && !isAslant) KeepPlace(i, dear_);
    }
  std::optional<QORMathVector2D> aside;
  if (way_ && !plan_.IsBetweenPoints(plan_.GetTyped().front())) aside = Turned(*way_);
  for (const QOROutline::Neighbour& link : stretched_) {
    if (!link.isStraight) continue;
    const Sum between = Between(link.from, link.to);
    if (aside) Keep(Stay(between, *aside), dear_);
    KeepLength(link.from, link.to, dear_);
  }
  for (const bool isTyped : {false, true})
    for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
      if (const Curve& curve = plan_.curves[i]; curve.kind == Curve::Circle && isTyped == plan_.HasTyped(i))
        if (!IsPointDecided(curve.points[0])) KeepNear(At(~curve.points[0]), dear_);
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i)
    if (!IsPointDecided(i)) KeepNear(At(~i), dear_);
}
