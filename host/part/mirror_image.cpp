#include "host/part/mirror_image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <span>
#include <tuple>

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
    std::ranges::sort(there_, {}, &Placed::GetKey);
  }

  std::optional<QORMirrorImage> Run() {
    // A single one may have moved while all others stand as they did.
    std::size_t most = std::max(ListTaken({}).size() + 1, own_.size() / 2);
    if (most >= placed_.size()) return {};
    most = std::max(most, ListMostTaken({}).size());
    std::optional<QORMirrorImage> found;
    for (const QORMath3x3Matrix& mirror : QORMirrors) {
      if (most == placed_.size()) break;
      if (Pairs taken = ListMostTaken(mirror); taken.size() > most) {
        most = taken.size();
        const auto [one, there] = taken[0];
        const QORMathPoint mirrored = QORMathTransformation(mirror, {}) * own_[one].FindMiddle();
        found = {{mirror, others_[there].FindMiddle() - mirrored}, std::move(taken)};
      }
    }
    return found && most < placed_.size() && HaveStayed(found->pairs) ? std::nullopt : found;
  }

 private:
  struct Placed {
    // Its distance along a line that no usual row runs across, so that few have the same one: also the runners of a
    // cabinet, which stand above each other.
    double GetKey() const { return 0.61 * middle.x + 0.53 * middle.y + 0.58 * middle.z; }

    std::size_t place;  // in the list
    QORMathPoint middle;
  };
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
    for (const Placed& there : there_) rooms.push_back(others_[there.place].FindMiddleOfRoom());
    Pairs inPlace;
    for (const Placed& each : placed_) {
      const QORMathPoint room = own_[each.place].FindMiddleOfRoom();
      for (std::size_t i = 0; i < rooms.size(); ++i) {
        const auto isTaken = [&](const QORMath3x3Matrix& turn) { return AreAlike(turn, each, there_[i]); };
        if (room.DistanceTo(rooms[i]) > near || (!isTaken({}) && std::ranges::none_of(QORMirrors, isTaken))) continue;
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
      const Placed moved{each.place, motion * each.middle};
      for (auto there = std::ranges::lower_bound(there_, moved.GetKey() - near, {}, &Placed::GetKey);
           there != there_.end() && there->GetKey() < moved.GetKey() + near; ++there) {
        if (isFound[there->place] || moved.middle.DistanceTo(there->middle) > near ||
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
  std::vector<Placed> placed_, there_;  // those that have a body; the others by their keys
  // By the bodies of both, and how the one part would lie in the axes of the other one.
  std::map<std::tuple<const void*, const void*, std::array<long long, 9>>, bool> areAlike_;
};

}  // namespace

std::optional<QORMirrorImage> QORFindMirrorImage(const Bodies& own, const Bodies& others) {
  return own.size() < 2 || others.size() < 2 ? std::nullopt : MirrorSearch(own, others).Run();
}
