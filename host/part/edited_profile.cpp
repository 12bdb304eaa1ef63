#include "host/part/edited_profile.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>
#include <ranges>
#include <set>
#include <utility>

#include "host/features/fields.h"
#include "host/features/guards.h"
#include "host/features/undo.h"
#include "host/modeler/body_builder.h"
#include "host/part/drawn_pad.h"
#include "host/part/outline.h"
#include "host/part/redrawing.h"
#include "host/part/tool.h"
#include "host/part/turned_profile.h"

namespace {

using Profile = std::vector<double>;

// Each of its points. The kind of an item stands before these, and so does the count of a spline.
void Move(Profile& profile, const QORMathTransformation2D& way) {
  constexpr double line = 1, spline = 4, circle = 5;
  const auto move = [&](std::size_t at) {
    const QORMathPoint2D moved = way * QORMathPoint2D(profile[at], profile[at + 1]);
    profile[at] = moved.x;
    profile[at + 1] = moved.y;
  };
  if (profile.size() < 3) return;
  if (profile.size() == 4 && profile[0] == circle) return move(1);
  move(0);
  for (std::size_t i = 2; i + 2 < profile.size();) {
    const double item = profile[i++];
    double points = item == line ? 1 : 2;
    if (item == spline) points = profile[i++];
    for (; points > 0 && i + 1 < profile.size(); --points, i += 2) move(i);
  }
}

// Tells which sides have stayed in the next version of a profile.
struct Comparison {
  explicit Comparison(const QORFields& feature) : isTurned(feature.Record().IsAKindOf("PrtShaft")) {}
  bool HaveSameSides(const Profile& profile, const Profile& former) const {
    return isTurned ? part::PairTurned(former, profile).faces.empty() : part::HaveSameSides(profile, former, lying);
  }
  QORFaceName::Twin PairFaces(const Profile& former, const Profile& profile) const {
    return isTurned ? part::PairTurned(former, profile) : part::PairFaces(former, profile);
  }

  bool isTurned;
  part::Lying lying = part::Lying::Unknown;
};

// One of each kind that a profile has had, as it was last.
struct Version {
  Profile profile;
  std::vector<int> numbers;      // as KeepSideNumbers tells them; none: they count up, and the length is its own
  std::vector<int> joined = {};  // in pairs: a number that is gone, and that of the side which has taken it in
};
using Versions = std::vector<Version>;  // the last one is that by which the body was made

constexpr const char* attribute = "Versions";

// A damaged file may hold anything.
bool IsNumber(int each) {
  constexpr int most = 1'000'000;
  return each >= 1 && each <= most;
}
bool AreNumbers(const std::vector<int>& numbers) {
  return numbers.empty() || (numbers.size() > 1 && IsNumber(std::abs(numbers[0])) &&
                             std::all_of(numbers.begin() + 1, numbers.end(), IsNumber));
}

// Each as three lists, with their lengths before them.
Versions Read(const QORFields& feature) {
  const std::vector<double> stored = feature.GetReals(attribute);
  if (std::ranges::any_of(stored, [](double each) { return std::abs(each) > std::numeric_limits<int>::max(); }))
    return {};
  Versions versions;
  std::size_t next = 0;
  const auto read = [&](auto& list) {
    const double count = next < stored.size() ? stored[next++] : -1;
    if (!(count >= 0 && count <= static_cast<double>(stored.size() - next))) return false;
    for (const std::size_t end = next + static_cast<std::size_t>(count); next < end; ++next)
      list.push_back(static_cast<std::decay_t<decltype(list[0])>>(stored[next]));
    return true;
  };
  while (next < stored.size()) {
    Version version;
    if (!read(version.profile) || !read(version.numbers) || !AreNumbers(version.numbers) || !read(version.joined) ||
        !std::ranges::all_of(version.joined, IsNumber))
      return {};
    versions.push_back(std::move(version));
  }
  return versions;
}

void Write(const Versions& versions, const QORFields& feature) {
  std::vector<double> stored;
  const auto write = [&](const auto& list) {
    stored.push_back(static_cast<double>(list.size()));
    stored.insert(stored.end(), list.begin(), list.end());
  };
  for (const Version& version : versions) {
    write(version.profile);
    write(version.numbers);
    write(version.joined);
  }
  // Undo brings it back with the profile, and nobody else has to know.
  const QORUnrecorded stays;
  const QORCounted quiet(QORFeatureListener::muted);
  feature.SetReals(attribute, stored);
}

int CountSides(const Profile& profile) { return QORBodyBuilder::CountSides(part::ListNumbers(profile)); }

std::vector<int> NumberInOrder(const Profile& profile) {
  std::vector<int> all(CountSides(profile) + 2);
  std::iota(all.begin(), all.end(), 0);
  all[0] = static_cast<int>(profile.size());
  return all;
}

std::vector<int> GetNumbers(const Version& version) {
  return version.numbers.empty() ? NumberInOrder(version.profile) : version.numbers;
}

int GetLength(const Version& version) { return std::abs(GetNumbers(version)[0]); }
bool StartsAtOtherEnd(const Version& version) { return GetNumbers(version)[0] < 0; }

// Of its start, its sides and its end.
std::vector<int> ListFaces(const Version& version) {
  std::vector<int> faces = GetNumbers(version);
  faces[0] = 0;  // the start has no other number
  if (StartsAtOtherEnd(version)) std::swap(faces.front(), faces.back());
  return faces;
}

// The axes that a pad has by its first side, in those that it would have if it had been drawn for the first time.
QORMath3x3Matrix FindAxes(const Version& version) {
  const std::vector<int> numbers = GetNumbers(version);
  const auto [item, runsBack] = QORBodyBuilder::FindFirstSide({numbers.begin() + 1, numbers.end()});
  QORMath3x3Matrix axes;
  if (const auto drawn = part::SweepOutline(part::ListCorners(version.profile, {}), {0, 0, 1});
      drawn && item > 0 && item < drawn->CountSides())  // a damaged file may hold more numbers than sides
    axes = drawn->GetAxes().Inverse() * drawn->BeginAt(item).GetAxes();
  return {(runsBack ? -1 : 1) * axes.GetColumn(0), axes.GetColumn(1),
          (StartsAtOtherEnd(version) ? -1 : 1) * axes.GetColumn(2)};
}

void StartAtOtherEnd(Versions& versions) {
  for (Version& version : versions) {
    version.numbers = GetNumbers(version);
    version.numbers[0] *= -1;
  }
}

// As KeepSideNumbers tells them.
std::vector<double> ListStepNumbers(const Version& version) {
  if (version.numbers.empty()) return {static_cast<double>(version.profile.size())};
  return {version.numbers.begin(), version.numbers.end()};
}

int FindHighest(const Versions& versions) {
  int highest = 0;
  for (const Version& version : versions) {
    const std::vector<int> numbers = GetNumbers(version);
    highest = std::max(highest, *std::max_element(numbers.begin() + 1, numbers.end()));
  }
  return highest;
}

// What a groove has left of a side has one number, as if the groove was a feature of its own.
bool HasPieces(const Version& version) {
  const std::vector<int> numbers = GetNumbers(version);
  return std::set(numbers.begin() + 1, numbers.end()).size() + 1 < numbers.size();
}

// The numbers of sides whose pieces have come apart, so that they are several sides now.
std::set<int> ListNumbersApart(const Profile& profile, const std::vector<int>& numbers) {
  std::map<int, std::vector<std::size_t>> sidesOf;
  for (std::size_t i = 1; i + 1 < numbers.size(); ++i) sidesOf[numbers[i]].push_back(i - 1);
  std::set<int> apart;
  for (const auto& [number, sides] : sidesOf)
    if (sides.size() > 1 && !part::AreOnOneLine(profile, sides)) apart.insert(number);
  return apart;
}

// Where one more diameter parts a shoulder, the piece at the larger one is still that.
bool IsMainPiece(const Profile& profile, const std::vector<int>& numbers, std::size_t face) {
  const part::Corners corners = part::ListCorners(profile, {});
  const auto getRadius = [&](std::size_t each) {
    const std::size_t start = (each - 1) * part::pointsOfSide, end = start + part::pointsOfSide;
    return end <= corners.size() ? corners[start].x + corners[end % corners.size()].x : 0;
  };
  const auto isSmaller = [&](std::size_t other) {
    return other == face || numbers[other] != numbers[face] ||
           (std::max(face, other) - std::min(face, other) == 2 && getRadius(other) < getRadius(face));
  };
  return face > 0 && std::ranges::all_of(std::views::iota(std::size_t(1), numbers.size() - 1), isSmaller);
}

// Where the groove between them is gone, several become one, which is then the longest of them.
std::vector<std::size_t> ListFromShortest(const Profile& profile, std::size_t count) {
  const part::Corners corners = part::ListCorners(profile, {});
  const auto getLength = [&](std::size_t face) {
    const std::size_t end = face * part::pointsOfSide;
    return face > 0 && end <= corners.size()
               ? corners[end - part::pointsOfSide].DistanceTo(corners[end % corners.size()])
               : 0;
  };
  std::vector<std::size_t> faces(count);
  std::iota(faces.begin(), faces.end(), 0);
  std::ranges::stable_sort(faces, {}, getLength);
  return faces;
}

// Gives the sides that have no number yet those that they had in this version. What has gone since then is added: where
// it was in an older one tells nothing of it. Answers those that others have taken in, as versions keep them.
std::vector<int> TakeNumbers(const Version& version, const Profile& profile, const Comparison& comparison,
                             std::vector<int>& numbers, std::set<int>& gone) {
  const std::vector<int> former = GetNumbers(version);
  const QORFaceName::Twin kept = comparison.PairFaces(version.profile, profile);
  if (kept.faces.empty()) return {};  // quite another outline
  std::vector<int> all = numbers;
  const auto pass = [&](std::size_t face, std::size_t present) {
    if (face < former.size() && present < all.size() && numbers[present] == 0 && !gone.contains(former[face]))
      all[present] = former[face];
  };
  for (const std::size_t face : ListFromShortest(version.profile, kept.faces.size())) pass(face, kept.faces[face]);
  for (const auto& [face, piece] : kept.pieces) pass(face, piece);
  for (const int number : former | std::views::drop(1))
    if (!std::ranges::count(all, number)) gone.insert(number);
  std::vector<int> joined;
  for (std::size_t face = 1; face < std::min(former.size(), kept.faces.size()); ++face)
    if (const int present = kept.faces[face]; gone.contains(former[face]) && present > 0 && present < std::ssize(all))
      joined.insert(joined.end(), {former[face], all[present]});
  const std::set<int> apart = ListNumbersApart(profile, all);
  for (std::size_t i = 0; i < all.size(); ++i)
    if (!apart.contains(all[i]) || (comparison.isTurned && IsMainPiece(profile, all, i))) numbers[i] = all[i];
  return joined;
}

// The number of a side that is gone is given to no other one.
void NumberOthers(const Versions& versions, std::vector<int>& numbers) {
  numbers.front() = GetNumbers(versions.back()).front();
  numbers.back() = GetNumbers(versions.back()).back();
  int highest = FindHighest(versions);
  for (int& number : numbers)
    if (number == 0) number = ++highest;
}

Version PassOn(const Versions& versions, const Profile& profile, const Comparison& comparison) {
  std::vector<int> numbers(CountSides(profile) + 2);
  std::set<int> gone;
  std::vector<int> joined = TakeNumbers(versions.back(), profile, comparison, numbers, gone);
  joined.insert(joined.end(), versions.back().joined.begin(), versions.back().joined.end());
  // An older one with as many sides would have been found alike, or has others. Each takes as long as the first, so
  // only the latest are asked.
  int left = 2;
  for (auto older = std::next(versions.rbegin()); older != versions.rend() && left > 0; ++older, --left)
    if (std::ranges::count(numbers, 0) && GetNumbers(*older).size() != numbers.size())
      TakeNumbers(*older, profile, comparison, numbers, gone);
  NumberOthers(versions, numbers);
  return {profile, numbers, joined};
}

// Whether its sides have the numbers there that the latest version gives them. Who leaves out a step and then puts one
// in elsewhere has as many sides as before, but others. While a groove was a step, its pieces were sides of their own.
bool GoesOnFrom(const Version& latest, const Version& version, const Profile& profile, const Comparison& comparison) {
  if (&version == &latest || version.profile == profile) return true;
  std::vector<int> numbers(CountSides(profile) + 2);
  std::set<int> gone;
  TakeNumbers(latest, profile, comparison, numbers, gone);
  const std::vector<int> former = GetNumbers(version);
  return std::ranges::equal(numbers, former, [&](int own, int before) {
    return own == 0 || own == before || std::ranges::count(former, before) > 1;
  });
}

// With the present one as the last.
Versions Continue(Versions versions, const Profile& profile, const Comparison& comparison) {
  if (versions.empty()) return {{profile, {}}};
  if (versions.back().profile == profile) return versions;
  const auto isAlike = [&](const Version& version) {
    return comparison.HaveSameSides(profile, version.profile) && ListNumbersApart(profile, version.numbers).empty() &&
           GoesOnFrom(versions.back(), version, profile, comparison);
  };
  const auto isAlikeInPieces = [&](const Version& version) { return HasPieces(version) && isAlike(version); };
  auto alike = std::find_if(versions.rbegin(), versions.rend(), isAlikeInPieces);
  if (alike == versions.rend()) alike = std::find_if(versions.rbegin(), versions.rend(), isAlike);
  Version present = alike == versions.rend() ? PassOn(versions, profile, comparison)
                                             : Version{profile, GetNumbers(*alike), alike->joined};
  if (present.numbers == NumberInOrder(profile)) present.numbers.clear();
  if (alike != versions.rend())
    versions.erase(std::next(alike).base());
  else if (GetNumbers(present) == GetNumbers(versions.back()))
    versions.pop_back();
  versions.push_back(std::move(present));
  return versions;
}

Versions ContinueOf(const QORFields& feature) {
  return Continue(Read(feature), feature.GetReals("Profile"), Comparison(feature));
}

}  // namespace

std::vector<double> part::KeepSideNumbers(const QORFeature& feature, Edit& edit) {
  const QORFields fields(&feature);
  const Profile profile = fields.GetReals("Profile");
  Versions known = Read(fields);
  const int key = fields.GetInt("Key");
  const bool isPad = feature.IsAKindOf("PrtPad"),
             hasOtherStart = isPad && !known.empty() && edit.StartsAtFormerEnd(key, ListStepNumbers(known.back())),
             isNew = known.empty() || known.back().profile != profile || hasOtherStart ||
                     (isPad && edit.HasTurnedBelow(key, ListStepNumbers(known.back())));
  if (hasOtherStart) StartAtOtherEnd(known);
  Comparison comparison(fields);
  if (isNew && !known.empty() && isPad) {
    const Redrawing redrawing = edit.FindRedrawing(key);
    comparison.lying = redrawing.lying;
    for (Version& version : known) Move(version.profile, redrawing.way);
  }
  const Versions versions = Continue(std::move(known), profile, comparison);
  if (isNew) {
    if (CountSides(profile) == 0) return {static_cast<double>(profile.size())};  // not finished yet
    Write(versions, fields);
  }
  return ListStepNumbers(versions.back());
}

std::vector<double> part::GetSideNumbers(const QORFeature& feature) {
  return ListStepNumbers(ContinueOf(QORFields(&feature)).back());
}

std::vector<int> part::FollowJoinedSides(const QORFeature& feature) {
  const Versions versions = Read(QORFields(&feature));
  if (versions.empty() || versions.back().joined.empty()) return {};
  const std::vector<int>& joined = versions.back().joined;
  std::vector<int> numbers(std::ranges::max(joined) + 1);
  std::iota(numbers.begin(), numbers.end(), 0);
  // The latest ones come first.
  for (std::size_t i = 0; i + 1 < joined.size(); i += 2) numbers[joined[i]] = numbers[joined[i + 1]];
  return numbers;
}

std::vector<int> QORListSideNumbers(const QORBaseUnknown* feature) {
  const QORFields fields(feature);
  if (!fields.IsValued("Profile")) return {};
  const std::vector<int> numbers = GetNumbers(ContinueOf(fields).back());
  return {numbers.begin() + 1, numbers.end() - 1};
}

void part::NumberSides(const QORFeature& feature, const QORFeature& counterpart, QORFaceName::Twin& twin) {
  const Versions own = ContinueOf(QORFields(&feature)), other = ContinueOf(QORFields(&counterpart));
  const std::vector<int> numbers = ListFaces(own.back()), there = ListFaces(other.back());
  if (own.back().numbers.empty() && other.back().numbers.empty()) {
    // What an edit has taken away had higher numbers, which mean other sides there.
    const std::size_t count = FindHighest(own) + 1;
    if (count <= numbers.size()) return;
    if (twin.faces.empty()) twin.faces = numbers;
    twin.faces.resize(count, QORFaceName::Twin::nowhere);
    return;
  }
  twin.longer = GetLength(other.back()) - GetLength(own.back());
  if (feature.IsAKindOf("PrtPad"))
    twin.SetAxes(FindAxes(other.back()).Inverse() * twin.GetAxes() * FindAxes(own.back()));
  std::vector<int> inOrder = std::move(twin.faces);
  if (inOrder.empty()) {
    inOrder.resize(numbers.size(), QORFaceName::Twin::nowhere);  // of quite another outline: it lacks all sides
    if (numbers.size() == there.size()) std::iota(inOrder.begin(), inOrder.end(), 0);
    inOrder.front() = 0;
    inOrder.back() = static_cast<int>(there.size()) - 1;
  }
  std::vector<std::pair<int, int>> pairs;
  for (std::size_t i = 0; i < inOrder.size(); ++i) pairs.emplace_back(i, inOrder[i]);
  pairs.insert(pairs.end(), twin.pieces.begin(), twin.pieces.end());
  twin.faces.assign(FindHighest(own) + 1, QORFaceName::Twin::nowhere);
  twin.pieces.clear();
  for (const auto& [side, face] : pairs) {
    if (side >= std::ssize(numbers) || face < 0 || face >= std::ssize(there)) continue;
    int& known = twin.faces[numbers[side]];
    if (known == QORFaceName::Twin::nowhere)
      known = there[face];
    else if (known != there[face])
      twin.pieces.emplace_back(numbers[side], there[face]);
  }
  const std::vector<int> joined = FollowJoinedSides(feature);
  for (std::size_t i = 0; i < std::min(joined.size(), twin.faces.size()); ++i)
    if (twin.faces[i] == QORFaceName::Twin::nowhere && joined[i] < std::ssize(twin.faces))
      twin.faces[i] = twin.faces[joined[i]];
}
