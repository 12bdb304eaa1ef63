// A round part looks the same however it is turned about its axis. What it bears beside that tells how it lies.
#include <algorithm>
#include <cmath>
#include <optional>

#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"
#include "host/features/revisions/turn.h"

namespace revisions {

std::optional<QORMathTransformation> FindMotionRound(const Member& body, const Member& bodyThere, const Member& from,
                                                     const Member& to) {
  const std::optional<QORMathLine> axis = FindAxis(body), axisThere = FindAxis(bodyThere);
  if (!axis || !axisThere || !HaveMiddles(from, to)) return {};
  const auto getWayOut = [](const QORMathLine& line, const Member& member) {
    const QORMathPoint middle(member.look->middle.data());
    return middle - line.Project(middle);
  };
  const QORMathVector out = getWayOut(*axis, from), outThere = getWayOut(*axisThere, to);
  const double radians = std::atan2(Cross(out, outThere) * axis->GetDirection(), out * outThere);
  return QORMathTransformation({}, axisThere->GetOrigin() - axis->GetOrigin()) *
         QORMathTransformation::Rotation(*axis, radians);
}

namespace {

bool IsBeside(const QORMathLine& axis, const double* place) { return axis.DistanceTo(QORMathPoint(place)) > near; }

// What has any corner, or end of its own axis, beside that axis: the others look the same however they are turned.
std::vector<const Member*> ListBeside(const QORMathLine& axis, const std::vector<Member>& members) {
  std::vector<const Member*> beside;
  for (const Member& each : members)
    if (each.look && std::ranges::any_of(each.look->spots,
                                         [&](const QORFeatureLook::Spot& spot) { return IsBeside(axis, &spot[0]); }))
      beside.push_back(&each);
  return beside;
}

// With all of its corners, so that what has only been moved there doesn't count as turned.
bool TakesCorners(const QORMathTransformation& motion, const Member& from, const Member& to) {
  return std::ranges::all_of(from.look->spots, [&](const QORFeatureLook::Spot& spot) {
    const QORMathPoint place = motion * QORMathPoint(spot.data());
    return std::ranges::any_of(to.look->spots, [&](const QORFeatureLook::Spot& there) {
      return place.DistanceTo(QORMathPoint(there.data())) < near;
    });
  });
}

bool HasGone(const QORMathTransformation& motion, const Member& one, const Member& there) {
  return TakesCorners(motion, one, there) && AreOfOneType(one, there) && AreOfOneSize(one, there);
}

// What two revisions of a round part bear beside its axis.
struct Borne {
  bool IsTaken(const Member& one, const QORMathTransformation& motion, bool keepsNumber = false) const {
    return std::ranges::any_of(others, [&](const Member* there) {
      return (!keepsNumber || one.GetNumber() == there->GetNumber()) && HasGone(motion, one, *there);
    });
  }
  // The one that keeps their numbers, else the smallest.
  std::optional<QORMathTransformation> FindTurnOfAll(const Member& body, const Member& bodyThere) const {
    const Member* missed = own[0];  // by the last motion, so that the next one rather misses it, too
    const auto takesAll = [&](const QORMathTransformation& motion, bool keepsNumbers) {
      const auto isMissed = [&](const Member* one) { return !IsTaken(*one, motion, keepsNumbers); };
      if (isMissed(missed)) return false;
      const auto found = std::ranges::find_if(own, isMissed);
      if (found != own.end()) missed = *found;
      return found == own.end();
    };
    const auto isBeside = [axis = *FindAxis(body)](const Member* one) {
      return one->look->middle.size() == 3 && IsBeside(axis, one->look->middle.data());
    };
    const auto guide = std::ranges::find_if(own, isBeside);
    if (guide == own.end()) return {};
    std::vector<QORMathTransformation> motions;
    for (const Member* const there : others) {
      const std::optional<QORMathTransformation> motion = FindMotionRound(body, bodyThere, **guide, *there);
      if (!motion) continue;
      if ((*guide)->GetNumber() == there->GetNumber() && takesAll(*motion, true)) return motion;
      motions.push_back(*motion);
    }
    std::ranges::sort(motions, {}, [](const QORMathTransformation& each) { return FindAngle(each.GetMatrix()); });
    const auto found = std::ranges::find_if(motions, [&](const auto& each) { return takesAll(each, false); });
    return found == motions.end() ? std::nullopt : std::optional(*found);
  }

  std::vector<const Member*> own, others;
};

struct RoundPart {
  Borne all, moved;  // moved: what doesn't stand where it stood
};
// None: it isn't round, or has got more or fewer, or at most a single one has moved.
std::optional<RoundPart> FindRoundPart(const Families& families) {
  const Member &body = families.first[0], &bodyThere = families.second[0];
  const std::optional<QORMathLine> axis = FindAxis(body), axisThere = FindAxis(bodyThere);
  if (!axis || !axisThere || !IsRound(body) || !IsRound(bodyThere)) return {};
  if ((QORMathVector(axis->GetDirection()) - axisThere->GetDirection()).Norm() > near) return {};
  const Borne all{ListBeside(*axis, families.first), ListBeside(*axisThere, families.second)};
  const QORMathTransformation asItLay({}, axisThere->GetOrigin() - axis->GetOrigin());
  Borne moved = all;
  std::erase_if(moved.own, [&](const Member* one) { return all.IsTaken(*one, asItLay); });
  std::erase_if(moved.others, [&](const Member* there) {
    return std::ranges::any_of(all.own, [&](const Member* one) { return HasGone(asItLay, *one, *there); });
  });
  return all.own.size() == all.others.size() && moved.own.size() > 1 ? std::optional(RoundPart{all, moved})
                                                                     : std::nullopt;
}

}  // namespace

std::optional<QORMath3x3Matrix> FindTurnAboutAxis(const Families& families) {
  const Member &body = families.first[0], &bodyThere = families.second[0];
  const std::optional<RoundPart> part = FindRoundPart(families);
  if (!part) return {};
  if (const auto motion = part->all.FindTurnOfAll(body, bodyThere)) return motion->GetMatrix();
  // Where only a ring has gone round, what stands there as before tells how the part lies.
  const bool haveAnyStayed = part->moved.own.size() < part->all.own.size();
  return haveAnyStayed && part->moved.FindTurnOfAll(body, bodyThere) ? std::optional(QORMath3x3Matrix()) : std::nullopt;
}

void PairGoneRound(Families& families) {
  const std::optional<RoundPart> part = FindRoundPart(families);
  const auto motion = part ? part->moved.FindTurnOfAll(families.first[0], families.second[0]) : std::nullopt;
  if (!motion) return;
  const Aside moved(part->moved.own.begin(), part->moved.own.end());
  families.JoinMoved(families.FindPairs([&](const Member& one, const Member& there) {
    return moved.contains(&one) && AreOfOneSize(one, there) && TakesCorners(*motion, one, there);
  }));
}

}  // namespace revisions
