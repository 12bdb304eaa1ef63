// What it costs to explain the next revision of a part by its changes: the more common one is, the cheaper it is. The
// prices are those that told best who is who among 300,000 features of parts whose next sizes and revisions were known.
// For the sources of this folder alone.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "host/features/revisions/families.h"
#include "host/features/revisions/range.h"

namespace revisions {

class Changes {
 public:
  static constexpr double gone = 1.22,     // or new
      renumbered = 0.12, reordered = 0.8,  // one alone, and all that a part has
      movedWithEnd = 0.21,                 // of the part
      movedTogether = 0.2,                 // each of a row that has gone on by its own pitch
      clear = 0.7;                         // what is this much dearer is out of the question

  explicit Changes(const Families& families);
  Changes(const Changes&) = delete;
  // If both are the same one, or the other one was made in its place.
  double GetPrice(const Member& member, const Member& there) const;
  // Such as a hole by a round pocket: nothing else of both types is on their axis.
  bool IsReplacedBy(const Member& member, const Member& there) const;
  double GetPriceOfPlace(const Member& member, const Member& there) const;
  // Also of one that is known already, for whom GetPrice has none.
  double GetPriceOfPlaceAndSize(const Member& member, const Member& there) const {
    return GetPriceOfPlace(member, there) + GetPriceOfSize(member, there);
  }
  // Whether it stands where it stood, or has gone with an end of the part or its middle, whatever size it has now.
  bool HasGoneWithEnds(const Member& member, const Member& there) const;
  // What bears all others in the first part, by its place among the second ones. Another one may have been made first
  // there, such as the seat tube of a frame before its chainstays.
  std::size_t GetBodyThere() const { return bodyThere_; }

 private:
  struct Part {
    Part(const std::vector<Member>& members, const std::vector<Member>& others, const QORMath3x3Matrix& turn);
    bool HasPlace(std::size_t i) const { return boxes[i][0].low <= boxes[i][0].high; }

    std::vector<Box> boxes;
    std::vector<bool> wereDeleted;  // in the other revision
    // Components whose part has as many in the other revision, none of them where one stood, and some where nothing
    // stood: such as the stairs of a scaffold. However little else has changed, they were rather moved than exchanged
    // for another part.
    std::vector<bool> haveAllMoved;
    Box whole;
  };
  // What a place may have kept its distance from, or its share of: the whole part, and what bears all others.
  using Frame = std::pair<const Box*, const Box*>;
  struct Boxes {
    const Box *own = nullptr, *there = nullptr;  // null: one has no place
    std::span<const Frame> frames = {};
  };
  std::size_t FindBodyThere() const;
  double FindPriceOfRareness() const;
  Boxes GetBoxes(const Member& member, const Member& there) const;
  // A hole that is as wide, and at its former place or gone with an end of the part, or else the only one on its axis:
  // so it is the same one, however deep it goes. It may also lie a little beside its place, but not along an axis in
  // which the part has got another length: there it could as well be the next one. So could a longer step of a shaft.
  bool HasOnlyGrown(const Member& member, const Member& there, const Boxes& boxes) const;
  // Whether a feature has stayed or gone like that, and is as wide as it was.
  bool HasGoneWithPart(const Member& member, const Member& there) const;
  double GetPriceOfSize(const Member& member, const Member& there) const;
  // What is as large as it was, but lies otherwise, is rather another one: such as the next flat of a square.
  static bool HasTurned(const Boxes& boxes);
  double GetPriceOfPlace(int axis, double place, double there, std::span<const Frame> frames) const;
  double GetPriceOfPlace(int axis, const Range& own, const Range& there, std::span<const Frame> frames) const;
  double GetPriceOfSize(int axis, const Range& own, const Range& there, std::span<const Frame> frames) const;
  double GetPriceOfWay(int axis, double way) const;

  const Families& families_;
  const QORMath3x3Matrix back_;  // from the axes of the part
  const Part part_, other_;
  std::vector<Frame> frames_;
  std::size_t bodyThere_ = 0;              // what the first one is there
  std::array<double, 4> lengths_, shift_;  // along the axes, and of widths
  double rare_ = 0;                        // what any change costs more in this part
};

}  // namespace revisions
