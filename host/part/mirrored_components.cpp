// Which hand of an assembly another one is, also where that has another size.
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <limits>
#include <map>
#include <set>

#include "host/features/closed_documents.h"
#include "host/features/feature.h"
#include "host/features/revisions.h"
#include "host/part/mirror_image.h"

namespace {

using Components = std::vector<QORIMirroredComponents::Component>;
using Bodies = std::vector<QORPlacedBody>;

Bodies FindBodies(const Components& components) {
  Bodies bodies;
  for (const auto& component : components) {
    const QORIProduct_var product = component.feature;
    bodies.push_back({QORIMovable_var(product)->GetPosition(), QORFindBody(product), component.number});
  }
  return bodies;
}

struct Placed {
  const QORFeature* component;
  QORPlacedBody* body;
  QORMathPoint middle;  // of the room that it takes up in the assembly
};
// As many components of one part in both assemblies. One whose twin is known has a row of its own.
struct Row {
  std::vector<Placed> own, others;
};

std::vector<Row> ListRows(const Components& own, Bodies& bodies, const Components& others, Bodies& bodiesThere) {
  std::map<std::pair<std::string, int>, Row> known;
  const auto add = [&](const Components& components, Bodies& all, std::vector<Placed> Row::*side) {
    for (std::size_t i = 0; i < components.size(); ++i)
      if (const auto& [component, number, part] = components[i]; all[i].body)
        (known[{number ? "" : part, number}].*side).push_back({component, &all[i], all[i].FindMiddleOfRoom()});
  };
  add(own, bodies, &Row::own);
  add(others, bodiesThere, &Row::others);
  std::vector<Row> rows;
  for (const auto& [name, row] : known)
    if (row.own.size() == row.others.size()) rows.push_back(row);
  return rows;
}

// The only one of its part is known, too.
void NumberOnlyOnes(const std::vector<Row>& rows) {
  int number = 0;
  for (const Row& row : rows)
    if (row.own.size() == 1 && row.own[0].body->number == 0)
      row.own[0].body->number = row.others[0].body->number = --number;  // below those of all others
}

// Whoever puts a machine together from its other end turns all of its parts round with it, however much of it would
// look so in the mirror.
std::optional<QORMath3x3Matrix> FindCommonTurn(const std::vector<Row>& rows) {
  if (rows.empty()) return {};
  const auto findTurn = [](const Placed& one, const Placed& there) {
    return there.body->position.GetMatrix() * one.body->position.GetMatrix().Inverse();
  };
  const QORMath3x3Matrix turn = findTurn(rows[0].own[0], rows[0].others[0]), back = turn.Inverse();
  const bool isCommon = !turn.IsIdentity() && std::ranges::all_of(rows, [&](const Row& row) {
    return std::ranges::equal(row.own, row.others, [&](const Placed& one, const Placed& there) {
      return (back * findTurn(one, there)).IsIdentity() != 0;
    });
  });
  return isCommon ? std::optional(turn) : std::nullopt;
}

// A part that has become its mirror image tells it, as long as it has the others on its other side there.
std::optional<QORMath3x3Matrix> FindMirrorOfPart(std::vector<Row> rows) {
  std::erase_if(rows, [](const Row& row) { return row.own.size() > 1; });
  std::set<const QORFeature*> asked;  // one component of each part tells enough
  for (const Row& row : rows) {
    const Placed &one = row.own[0], &there = row.others[0];
    const QORBaseUnknown_var tool = QORFindTool(one.component), toolThere = QORFindTool(there.component);
    if (tool == toolThere || !asked.insert(QORFeature::Of(tool)).second) continue;
    const auto turn =
        QORRevisions::FindTurn(*QORFeature::Of(tool), *QORFeature::Of(toolThere)->GetContainer()->GetDocument());
    if (!turn || turn->GetDeterminant() > 0) continue;
    const QORMath3x3Matrix mirror = there.body->position.GetMatrix() * *turn * one.body->position.GetMatrix().Inverse();
    const auto isPassed = [&](const Row& other) {
      const QORMathVector before = other.own[0].middle - one.middle, now = other.others[0].middle - there.middle;
      constexpr double near = 1e-3;
      return (mirror * before - before) * now > near;
    };
    if (std::ranges::any_of(rows, isPassed)) return mirror;
  }
  return {};
}

long long Round(double length) {
  constexpr double steps = 1000, aside = 0.31;  // no usual place lies between two of its steps
  return std::llround(length * steps + aside);
}

// A component in both assemblies, as the other one would be seen in the mirror.
struct Twins {
  QORMathPoint before, now;
  double share;  // each part counts once, however many components show it
};

// In each row, they are those that have the same place in its order.
std::vector<Twins> ListTwins(const std::vector<Row>& rows, const QORMath3x3Matrix& mirror) {
  const auto list = [](const std::vector<Placed>& row, const QORMathTransformation& motion) {
    std::vector<QORMathPoint> middles;
    for (const Placed& each : row) middles.push_back(motion * each.middle);
    std::ranges::sort(middles, {}, [](const QORMathPoint& middle) {
      return std::array{Round(middle.x), Round(middle.y), Round(middle.z)};
    });
    return middles;
  };
  std::vector<Twins> twins;
  for (const Row& row : rows) {
    const std::vector<QORMathPoint> before = list(row.own, {mirror, {}}), now = list(row.others, {});
    for (std::size_t i = 0; i < before.size(); ++i)
      twins.push_back({before[i], now[i], 1 / static_cast<double>(before.size())});
  }
  return twins;
}

// Where it takes places to: most are in their places then.
QORMathTransformation PlaceMirror(const QORMath3x3Matrix& mirror, const std::vector<Row>& rows) {
  std::map<std::array<long long, 3>, std::pair<double, QORMathVector>> ways;
  for (const Twins& each : ListTwins(rows, mirror)) {
    const QORMathVector way = each.now - each.before;
    auto& [share, found] = ways[{Round(way.x), Round(way.y), Round(way.z)}];
    share += each.share;
    found = way;
  }
  return {mirror,
          std::ranges::max_element(ways, {}, [](const auto& each) { return each.second.first; })->second.second};
}

// The most that follow each other along the axis in both assemblies.
double CountInOrder(std::vector<Twins> twins, double QORMathPoint::*axis) {
  // Those that stand side by side don't follow each other.
  std::ranges::sort(twins, {},
                    [axis](const Twins& each) { return std::pair(Round(each.before.*axis), -Round(each.now.*axis)); });
  std::map<long long, double> most = {{std::numeric_limits<long long>::min(), 0}};  // up to each place
  for (const Twins& each : twins) {
    const long long place = Round(each.now.*axis);
    auto next = most.lower_bound(place);
    const double count = std::prev(next)->second + each.share;
    while (next != most.end() && next->second <= count) next = most.erase(next);
    most.emplace_hint(next, place, count);
  }
  return most.rbegin()->second;
}

// The most that have gone one way along the axis.
double CountInPlace(const std::vector<Twins>& twins, double QORMathPoint::*axis) {
  std::map<long long, double> ways;
  for (const Twins& each : twins) ways[Round(each.now.*axis - each.before.*axis)] += each.share;
  return std::ranges::max_element(ways, {}, [](const auto& each) { return each.second; })->second;
}

// Is as it was, or in its other hand.
bool HasKeptItsShape(const Row& row) {
  const QORPlacedBody &one = *row.own[0].body, &there = *row.others[0].body;
  const auto isAlike = [&](const QORMath3x3Matrix& turn) { return one.FindMotion(turn, there).has_value(); };
  return one.body->GetTopology() == there.body->GetTopology() || isAlike({}) ||
         std::ranges::any_of(QORMirrors, isAlike);
}

// All parts may be their own mirror images. Where some have other shapes, they follow each other the other way along
// one axis then, and many still have their mirrored places along it. That has to explain clearly more than if one of
// them had moved.
std::optional<QORMath3x3Matrix> FindMirrorOfOrder(const std::vector<Row>& rows) {
  if (std::ranges::all_of(rows, HasKeptItsShape)) return {};
  constexpr std::array axes = {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z};
  const std::vector<Twins> kept = ListTwins(rows, {});
  double most = 1.01;  // one may have moved past another one
  std::optional<QORMath3x3Matrix> found;
  for (std::size_t i = 0; i < axes.size(); ++i) {
    const auto count = [axis = axes[i]](const auto& twins) {
      return CountInOrder(twins, axis) + CountInPlace(twins, axis);
    };
    const double more = count(ListTwins(rows, QORMirrors[i])) - count(kept);
    if (more < most) continue;
    most = more;
    found = QORMirrors[i];
  }
  return found;
}

// Some may have been put in the other way round there. In their places, all lie as those of their part do here.
void LayAsBefore(const std::vector<Row>& rows) {
  for (const Row& row : rows) {
    const QORMath3x3Matrix turn = row.own[0].body->position.GetMatrix(), back = turn.Inverse();
    const auto liesSo = [&back](const Placed& each) {
      return (back * each.body->position.GetMatrix()).IsIdentity() != 0;
    };
    if (!std::ranges::all_of(row.own, liesSo)) continue;
    for (const auto& [component, body, middle] : row.others) {
      const QORMathPoint inPart = body->position.Inverse() * middle;
      body->position = {turn, middle - QORMathTransformation(turn, {}) * inPart};
    }
  }
}

}  // namespace

class QORMirroredComponents : public QORImplements<QORIMirroredComponents> {
  QOR_CLASS(QORMirroredComponents, QORBaseUnknown, QORCodeExtension, "PrdInstance")
 public:
  std::optional<Image> FindMirror(const Components& own, const Components& others,
                                  const std::optional<QORMath3x3Matrix>& told) override {
    if (own.size() < 2) return {};  // a door alone is rather hung on its other side
    const QORReadingClosedDocuments reading;
    Bodies bodies = FindBodies(own), bodiesThere = FindBodies(others);
    const std::vector<Row> rows = ListRows(own, bodies, others, bodiesThere);
    if (const auto turn = FindCommonTurn(rows)) return Image{*turn, {}, {}};
    NumberOnlyOnes(rows);
    std::optional<QORMirrorImage> found = QORFindMirrorImage(bodies, bodiesThere);
    if (!found) {
      if (rows.size() < 2) return {};
      std::optional<QORMath3x3Matrix> mirror = told ? told : FindMirrorOfPart(rows);
      if (!mirror) mirror = FindMirrorOfOrder(rows);
      if (!mirror) return {};
      found = {PlaceMirror(*mirror, rows), {}};
    }
    Image image{found->motion.GetMatrix(), std::move(found->pairs), {}};
    const QORMathTransformation back = found->motion.Inverse();
    LayAsBefore(rows);
    for (const QORPlacedBody& each : bodiesThere) {
      const QORMathPoint middle = each.body ? each.FindMiddleOfRoom() : each.position * QORMathPoint();
      image.places.push_back(QORMathTransformation({}, back * middle - middle) * each.position);
    }
    return image;
  }
};
QOR_TIE(QORMirroredComponents, QORIMirroredComponents)
