#include "host/part/other_hand.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <span>
#include <tuple>

#include "host/features/closed_documents.h"
#include "host/features/revisions.h"
#include "host/modeler/places.h"
#include "host/modeler/same_shape.h"
#include "host/part/part.h"
#include "host/part/same_part.h"
#include "host/part/tool.h"
#include "host/part/translation.h"

static QORIGeometricalElement_var FindTool(const QORIProduct_var& component) {
  const QORBaseUnknown_var part = component ? component->GetRepresentation() : nullptr;
  const std::vector<QORBaseUnknown_var> tools = QORFields(part).GetObjects("Tools");
  return tools.empty() ? nullptr : tools[0];
}

QORBody_var QORFindBody(const QORIProduct_var& component) {
  const QORIGeometricalElement_var tool = FindTool(component);
  return tool ? tool->GetBody() : nullptr;
}

QORMathPoint QORPlacedBody::FindMiddle() const { return position * QORSpread::Find(body).middle; }

std::optional<QORMathTransformation> QORPlacedBody::FindMotion(const QORMath3x3Matrix& turn,
                                                               const QORPlacedBody& other) const {
  if (!body || !other.body) return {};
  const QORMathTransformation motion = FindMotionOfMiddle(turn, other);
  return QORIsTakenTo(body, motion, other.body) ? std::optional(motion) : std::nullopt;
}

QORMathTransformation QORPlacedBody::FindMotionOfMiddle(const QORMath3x3Matrix& turn,
                                                        const QORPlacedBody& other) const {
  const QORMathTransformation own(other.position.GetMatrix().Inverse() * turn * position.GetMatrix(), {});
  return {own.GetMatrix(), QORSpread::Find(other.body).middle - own * QORSpread::Find(body).middle};
}

static QORMathBox FindRoom(const QORBody_var& body) {
  constexpr double far = std::numeric_limits<double>::max();
  QORMathPoint low(far, far, far), high(-far, -far, -far);
  for (const QORFace_var face : body->ListFaces()) {
    const QORMathBox box = face->GetBox();
    for (double QORMathPoint::*const axis : {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z}) {
      low.*axis = std::min(low.*axis, box.GetLowLimit().*axis);
      high.*axis = std::max(high.*axis, box.GetHigh().*axis);
    }
  }
  return {low, high};
}
// Unlike the middle of all that the body has, a lock on one side doesn't shift it.
static QORMathPoint FindMiddleOfRoom(const QORBody_var& body) {
  const QORMathBox room = FindRoom(body);
  return room.GetLowLimit() + 0.5 * (room.GetHigh() - room.GetLowLimit());
}
static QORMathPoint FindMiddleOfRoom(const QORPlacedBody& placed) {
  return placed.position * FindMiddleOfRoom(placed.body);
}

static const std::array mirrors = {QORMath3x3Matrix({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}),
                                   QORMath3x3Matrix({1, 0, 0}, {0, -1, 0}, {0, 0, 1}),
                                   QORMath3x3Matrix({1, 0, 0}, {0, 1, 0}, {0, 0, -1})};

namespace {

using Bodies = std::vector<QORPlacedBody>;
using Pairs = std::vector<std::pair<std::size_t, std::size_t>>;

// There may be hundreds of components, but few parts.
class MirrorSearch {
 public:
  MirrorSearch(const Bodies& own, const Bodies& others) : own_(own), others_(others) {
    for (std::size_t i = 0; i < own.size(); ++i)
      if (own[i].body) placed_.push_back({i, own[i].FindMiddle()});
    for (std::size_t i = 0; i < others.size(); ++i)
      if (others[i].body) there_.push_back({i, others[i].FindMiddle()});
    std::ranges::sort(there_, {}, getX);
  }

  std::optional<QORMirrorImage> Run() {
    // A single one may have moved while all others stand as they did.
    std::size_t most = std::max(ListTaken({}).size() + 1, own_.size() / 2);
    if (most >= placed_.size()) return {};
    most = std::max(most, ListMostTaken({}).size());
    std::optional<QORMirrorImage> found;
    for (const QORMath3x3Matrix& mirror : mirrors) {
      if (most == placed_.size()) break;
      if (Pairs taken = ListMostTaken(mirror); taken.size() > most) {
        most = taken.size();
        found = {mirror, std::move(taken)};
      }
    }
    return found && most < placed_.size() && HaveStayed(found->pairs) ? std::nullopt : found;
  }

 private:
  struct Placed {
    std::size_t place;  // in the list
    QORMathPoint middle;
  };
  static double getX(const Placed& each) { return each.middle.x; }
  static constexpr double near = 1e-4;

  bool AreAlike(const QORMath3x3Matrix& turn, const Placed& one, const Placed& there) {
    const QORPlacedBody &own = own_[one.place], &other = others_[there.place];
    if (own.number != other.number) return false;
    const QORMath3x3Matrix inPart = other.position.GetMatrix().Inverse() * turn * own.position.GetMatrix();
    std::array<long long, 9> rounded;
    for (int i = 0; i < 9; ++i) {
      const QORMathVector column = inPart.GetColumn(i / 3);
      rounded[i] = std::llround(1e6 * (i % 3 == 0 ? column.x : i % 3 == 1 ? column.y : column.z));
    }
    const auto [known, isNew] =
        areAlike_.try_emplace({own.body->GetTopology().get(), other.body->GetTopology().get(), rounded});
    if (isNew) known->second = own.FindMotion(turn, other).has_value();
    return known->second;
  }

  // Those that take up the room that they took up, as they were or in their other hand: all doors of a cabinet may be
  // hung on their other side, and its walls stay.
  Pairs ListInPlace() {
    std::vector<QORMathPoint> rooms;
    for (const Placed& there : there_) rooms.push_back(FindMiddleOfRoom(others_[there.place]));
    Pairs inPlace;
    for (const Placed& each : placed_) {
      const QORMathPoint room = FindMiddleOfRoom(own_[each.place]);
      for (std::size_t i = 0; i < rooms.size(); ++i) {
        const auto isTaken = [&](const QORMath3x3Matrix& turn) { return AreAlike(turn, each, there_[i]); };
        if (room.DistanceTo(rooms[i]) > near || (!isTaken({}) && std::ranges::none_of(mirrors, isTaken))) continue;
        inPlace.emplace_back(each.place, there_[i].place);
        break;
      }
    }
    return inPlace;
  }

  // Whether that explains as much as the mirror does. The gate in a row of boards may be put in elsewhere, and all
  // between have moved up: from its former place to the next one, that looks like a mirror image, too. But others stand
  // as they stood, which would have gone over with the rest.
  bool HaveStayed(const Pairs& mirrored) {
    std::set<std::size_t> left, isTaken, stayed;  // isTaken: of the others
    for (const Placed& each : placed_) left.insert(each.place);
    const Pairs inPlace = ListInPlace();
    for (const auto& [one, there] : inPlace) {
      left.erase(one);
      isTaken.insert(there);
      stayed.insert(one);
    }
    for (const auto& [one, there] : mirrored) stayed.erase(one);
    return inPlace.size() + ListMostMoved(left, isTaken).size() + stayed.size() >= mirrored.size();
  }
  // Of those that are left, the most that have gone one way to others that aren't taken.
  Pairs ListMostMoved(const std::set<std::size_t>& left, const std::set<std::size_t>& isTaken) {
    const std::vector<std::size_t> moved(left.begin(), left.end());
    Pairs most;
    for (const std::size_t quarter : {1, 2, 3}) {  // those at either end may belong to what was put in elsewhere
      if (moved.empty()) break;
      const std::size_t place = moved[quarter * moved.size() / 4];
      const Placed one = {place, own_[place].FindMiddle()};
      for (const Placed& there : there_) {
        if (isTaken.contains(there.place) || !AreAlike({}, one, there)) continue;
        Pairs taken = ListTaken({{}, there.middle - one.middle});
        std::erase_if(taken,
                      [&](const auto& pair) { return !left.contains(pair.first) || isTaken.contains(pair.second); });
        if (taken.size() > most.size()) most = std::move(taken);
      }
    }
    return most;
  }

  // Those that the motion takes to others of their shape.
  Pairs ListTaken(const QORMathTransformation& motion) {
    Pairs taken;
    std::vector<bool> isFound(others_.size());
    for (const Placed& each : placed_) {
      const QORMathPoint middle = motion * each.middle;
      for (auto there = std::ranges::lower_bound(there_, middle.x - near, {}, getX);
           there != there_.end() && there->middle.x < middle.x + near; ++there) {
        if (isFound[there->place] || middle.DistanceTo(there->middle) > near ||
            !AreAlike(motion.GetMatrix(), each, *there))
          continue;
        isFound[there->place] = true;
        taken.emplace_back(each.place, there->place);
        break;
      }
    }
    return taken;
  }

  // Wherever the whole assembly stands then: one of the first ones tells it.
  Pairs ListMostTaken(const QORMath3x3Matrix& turn) {
    constexpr std::size_t some = 3;
    Pairs most;
    for (const Placed& one : std::span(placed_).first(std::min(placed_.size(), some)))
      for (const Placed& there : there_) {
        if (most.size() == placed_.size()) return most;
        if (!AreAlike(turn, one, there)) continue;
        const QORMathVector way = there.middle - QORMathTransformation(turn, {}) * one.middle;
        if (Pairs taken = ListTaken({turn, way}); taken.size() > most.size()) most = std::move(taken);
      }
    return most;
  }

  const Bodies &own_, &others_;
  std::vector<Placed> placed_, there_;  // those that have a body; the others by their x
  // By the bodies of both, and how the one part would lie in the axes of the other one.
  std::map<std::tuple<const void*, const void*, std::array<long long, 9>>, bool> areAlike_;
};

}  // namespace

std::optional<QORMirrorImage> QORFindMirrorImage(const Bodies& own, const Bodies& others) {
  return own.size() < 2 || others.size() < 2 ? std::nullopt : MirrorSearch(own, others).Run();
}

static bool TakeUpSameRoom(const QORPlacedBody& before, const QORPlacedBody& now) {
  constexpr double near = 1e-4;
  const QORMathBox room = FindRoom(before.body), there = FindRoom(now.body);
  const QORMathVector size = now.position.Inverse() * before.position * (room.GetHigh() - room.GetLowLimit()),
                      sizeThere = there.GetHigh() - there.GetLowLimit();
  return (QORMathVector(std::abs(size.x), std::abs(size.y), std::abs(size.z)) - sizeThere).Norm() < near &&
         FindMiddleOfRoom(before).DistanceTo(FindMiddleOfRoom(now)) < near;
}

// A plate with a bore at half its height looks alike if it is mirrored or turned over.
static bool MayBeMirrored(const QORPlacedBody& before, const QORPlacedBody& now) {
  const QORMathTransformation asItStands = now.position.Inverse() * before.position;
  if (QORIsTakenTo(before.body, asItStands, now.body)) return false;
  const QORMathPoint middle = FindMiddleOfRoom(before.body);
  return std::ranges::any_of(mirrors, [&](const QORMath3x3Matrix& mirror) {
    const QORMathTransformation inPlace(mirror, middle - QORMathTransformation(mirror, {}) * middle);
    return QORIsTakenTo(before.body, asItStands * inPlace, now.body);
  });
}

// What takes each place of the one part to that of the next one, if this is its other hand. Where something else has
// changed as well, such as its lock, the revisions tell how it lies.
static std::optional<QORMathTransformation> FindMirrorInRoom(const QORFeature& tool, const QORPlacedBody& before,
                                                             const QORFeature& next, const QORPlacedBody& now) {
  if (const auto same = QORSamePart::Find(tool, next)) {
    if ((same->motion.Inverse() * now.position.Inverse() * before.position).IsIdentity()) return {};
    const bool isMirrored = same->motion.GetMatrix().GetDeterminant() < 0;
    return isMirrored || MayBeMirrored(before, now) ? std::optional(same->motion) : std::nullopt;
  }
  const auto turn = QORRevisions::FindTurn(tool, *next.GetContainer()->GetDocument());
  if (!turn || turn->GetDeterminant() > 0) return {};
  return QORMathTransformation(
      *turn, FindMiddleOfRoom(now.body) - QORMathTransformation(*turn, {}) * FindMiddleOfRoom(before.body));
}

static std::optional<QORMathTransformation> FindWayBack(const QORFeature* tool, const QORPlacedBody& before,
                                                        const QORFeature* next, const QORPlacedBody& now) {
  if (!before.body || !now.body || before.body->GetTopology() == now.body->GetTopology()) return {};
  if (!TakeUpSameRoom(before, now)) return {};
  const auto toNext = FindMirrorInRoom(*tool, before, *next, now);
  if (!toNext) return {};
  const QORMathTransformation motion = toNext->Inverse() * now.position.Inverse() * before.position;
  return motion.IsIdentity() ? std::nullopt : std::optional(motion);
}

std::optional<QORMathTransformation> QORFindWayBackInPlace(const QORIBRepAccess_var& former,
                                                           const QORPlacedBody& before,
                                                           const QORIProduct_var& component, const QORPlacedBody& now) {
  const QORBaseUnknown_var next = FindTool(component);
  return FindWayBack(part::GetToolOf(former), before, QORFeature::Of(next), now);
}

std::optional<QORMathTransformation> QORFindWayBackInPlace(const QORIProduct_var& component,
                                                           const QORIProduct_var& other) {
  if (!component || !other || component == other) return {};
  const QORReadingClosedDocuments reading;
  const auto place = [](const QORIProduct_var& product) {
    QORPlacedBody placed{{}, QORFindBody(product)};
    for (QORIProduct_var each = product; each->GetFather(); each = each->GetFather())
      placed.position = QORIMovable_var(each)->GetPosition() * placed.position;
    return placed;
  };
  if (!component->GetFather() || !other->GetFather() || QORFindOtherHand(component, other)) return {};
  const QORBaseUnknown_var tool = FindTool(component), next = FindTool(other);
  return FindWayBack(QORFeature::Of(tool), place(component), QORFeature::Of(next), place(other));
}

std::optional<QORMathTransformation> QORFindOtherHand(const QORIProduct_var& component, const QORIProduct_var& other) {
  std::optional<QORMathTransformation> motion;
  QORPlacedBody own{{}, QORFindBody(component)}, there{{}, QORFindBody(other)};
  for (QORIProduct_var one = component, next = other; one->GetFather() && next->GetFather();
       one = one->GetFather(), next = next->GetFather()) {
    own.position = QORIMovable_var(one)->GetPosition() * own.position;
    there.position = QORIMovable_var(next)->GetPosition() * there.position;
    const QORMath3x3Matrix turn = QORRevisions::FindTurn(*QORFeature::Of(one), *QORFeature::Of(next));
    if (turn.GetDeterminant() < 0 && own.body && there.body) motion = own.FindMotionOfMiddle(turn, there);
  }
  return motion;
}

bool QORComparedHands::Add(const QORIProduct_var& component, const QORIProduct_var& other) {
  const bool isMirrored = QORFindOtherHand(component, other).has_value();
  isMirrored_ = isMirrored_ || isMirrored;
  const bool hasStayed =
      (QORIMovable_var(component)->GetPosition().Inverse() * QORIMovable_var(other)->GetPosition()).IsIdentity();
  ++(hasStayed ? stayed_ : moved_);
  return isMirrored;
}

// Of a part that is its own mirror image: what takes each of its places to the one that has become that place of the
// other component's part, as far as this part tells.
static std::optional<QORMathTransformation> FindMirrorInPart(const QORIProduct_var& component,
                                                             const QORIProduct_var& other) {
  const std::optional<QORMathTransformation> toOther = QORFindOtherHand(component, other);
  if (!toOther) return {};
  QORMath3x3Matrix turn = toOther->GetMatrix();
  const QORBaseUnknown_var tool = FindTool(component);
  if (const QORILinkableObject_var next = other->GetRepresentation(); !(next == component->GetRepresentation()))
    turn = QORRevisions::FindTurn(*QORFeature::Of(tool), *next->GetDocument()).value_or(QORMath3x3Matrix()).Inverse() *
           turn;
  if (turn.IsIdentity()) return {};
  const QORBody_var body = QORFindBody(component);
  const QORMathPoint middle = QORSpread::Find(body).middle;
  const QORMathTransformation motion(turn, middle - QORMathTransformation(turn, {}) * middle);
  return QORIsTakenTo(body, motion, body) ? std::optional(motion) : std::nullopt;
}

QORExchangedSides QORExchangedSides::Find(const QORIProduct_var& component, const QORIProduct_var& other) {
  if (!component || !other || component == other) return {};
  const QORReadingClosedDocuments reading;
  const auto back = FindMirrorInPart(other, component);
  return {FindMirrorInPart(component, other), back ? std::optional(back->Inverse()) : std::nullopt};
}

bool QORFollowMotion(const QORFields& holder, const char* link, const QORMathTransformation& motion) {
  const QORReadingClosedDocuments reading;
  const QORIBRepAccess_var access = holder.GetObject(link);
  const QORIBRepAccess_var there = access ? part::FindAfterMotion(access, motion) : nullptr;
  return there && SUCCEEDED(holder.SetObject(link, there));
}

// Of what is straight or flat: the nearest one in line with the place to which the motion takes the cell. A turned part
// has no other hand, but was put in the other way round, and its ends are what they were.
static QORCell_var FindInLine(const QORCell_var& cell, const QORMathTransformation& motion, const QORBody_var& body) {
  const auto isStraight = [](const QORCell_var& each) {
    const QORGeometry_var geometry = each->GetGeometry();
    const QORFace_var face = each;
    return QORLine_var(geometry) || (QORPlane_var(geometry) && !face->IsRound());
  };
  QORCellPlace own;
  if (!isStraight(cell) || !QORCellPlace::Find(cell, own)) return nullptr;
  const QORMathPoint place = motion * own.point;
  const QORMathVector direction = motion * QORMathVector(own.direction);
  QORListValQORBaseUnknown_var cells;
  body->ListCells(cell->GetDimension(), cells);
  QORCell_var nearest;
  double least = std::numeric_limits<double>::max();
  for (const QORCell_var each : cells) {
    constexpr double near = 1e-6;
    QORCellPlace there;
    if (!isStraight(each) || !QORCellPlace::FindNear(place, each, there) || there.point.DistanceTo(place) > near ||
        !there.direction.IsParallel(direction))
      continue;
    const double distance = QORCellPlace::GetDistance(place, each);
    if (distance >= least) continue;
    least = distance;
    nearest = each;
  }
  return nearest;
}

bool QORFollowInLine(const QORFields& holder, const char* link, const QORMathTransformation& motion) {
  const QORReadingClosedDocuments reading;
  const QORIBRepAccess_var access = holder.GetObject(link);
  const QORCell_var cell = access ? access->GetCell() : nullptr;
  const QORCell_var inLine = cell ? FindInLine(cell, motion, access->GetBody()) : nullptr;
  const QORIBRepAccess_var there = inLine ? QORBRepDecodeCellInBody(inLine, access->GetBody()) : nullptr;
  return there && SUCCEEDED(holder.SetObject(link, there));
}

namespace {

using Components = std::vector<QORIMirroredComponents::Component>;

Bodies FindBodies(const Components& components) {
  Bodies bodies;
  for (const auto& [feature, number] : components) {
    const QORIProduct_var product = feature;
    bodies.push_back({QORIMovable_var(product)->GetPosition(), QORFindBody(product), number});
  }
  return bodies;
}

// Where much has another size, a part that has become its mirror image tells it, as long as it has the others on its
// other side there.
std::optional<QORMath3x3Matrix> FindMirrorOfPart(const Components& own, const Bodies& bodies, const Components& others,
                                                 const Bodies& bodiesThere) {
  struct Twins {
    std::size_t first, second;
    QORMathPoint middle, middleThere;
  };
  std::vector<Twins> twins;
  for (std::size_t i = 0; i < own.size(); ++i)
    for (std::size_t k = 0; k < others.size(); ++k)
      if (own[i].second && own[i].second == others[k].second && bodies[i].body && bodiesThere[k].body)
        twins.push_back({i, k, FindMiddleOfRoom(bodies[i]), FindMiddleOfRoom(bodiesThere[k])});
  std::set<const QORFeature*> asked;  // one component of each part tells enough
  for (const Twins& each : twins) {
    const QORBaseUnknown_var tool = FindTool(own[each.first].first), there = FindTool(others[each.second].first);
    QORDocument& next = *QORFeature::Of(there)->GetContainer()->GetDocument();
    if (tool == there || !asked.insert(QORFeature::Of(tool)).second) continue;
    const auto turn = QORRevisions::FindTurn(*QORFeature::Of(tool), next);
    if (!turn || turn->GetDeterminant() > 0) continue;
    const QORMath3x3Matrix mirror =
        bodiesThere[each.second].position.GetMatrix() * *turn * bodies[each.first].position.GetMatrix().Inverse();
    const auto isPassed = [&](const Twins& other) {
      const QORMathVector before = other.middle - each.middle, now = other.middleThere - each.middleThere;
      constexpr double near = 1e-3;
      return (mirror * before - before) * now > near;
    };
    if (std::ranges::any_of(twins, isPassed)) return mirror;
  }
  return {};
}

}  // namespace

class QORMirroredComponents : public QORImplements<QORIMirroredComponents> {
  QOR_CLASS(QORMirroredComponents, QORBaseUnknown, QORCodeExtension, "PrdInstance")
 public:
  std::optional<QORMath3x3Matrix> FindMirror(const Components& own, const Components& others,
                                             std::vector<std::pair<std::size_t, std::size_t>>& pairs) override {
    const QORReadingClosedDocuments reading;
    const Bodies bodies = FindBodies(own), bodiesThere = FindBodies(others);
    std::optional<QORMirrorImage> found = QORFindMirrorImage(bodies, bodiesThere);
    if (!found) return FindMirrorOfPart(own, bodies, others, bodiesThere);
    pairs = std::move(found->pairs);
    return found->mirror;
  }
};
QOR_TIE(QORMirroredComponents, QORIMirroredComponents)
