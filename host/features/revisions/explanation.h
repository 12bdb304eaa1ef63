// What has become of each feature of a part. For comparison.cpp alone.
#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "host/features/revisions/assignment.h"
#include "host/features/revisions/changes.h"

namespace revisions {

// Of all ways to tell who is who, the one that needs the fewest and smallest changes.
class Explanation {
 public:
  static constexpr double unlimited = std::numeric_limits<double>::infinity();

  // Places tell nothing about those that are put aside. Where the price reaches the limit, nobody asks by how much.
  explicit Explanation(Families& families, const Aside& aside = {}, double limit = unlimited,
                       double reordered = Changes::reordered);
  // With the changes of those that are known already, which tell how the other part lies.
  double GetPrice() const { return price_ + priceOfKnown_; }
  // Joins those that would cost clearly more if they were somebody else, or gone.
  void JoinClear();
  // Parts those that have been joined since, but are somebody else here.
  void Correct() const;

 private:
  struct Fate {
    Member *member, *there;  // null: it is gone
    double price;            // of what has changed about it
    bool isClear;
    bool isKnownComponent;  // before anything was joined here: its twin may stand in a row that was put aside
  };
  Fate FindFate(std::size_t row) const;
  bool HasTurnedWithPart(const Member& member, const Member& there) const;
  bool AreAloneOfOnePart(const Member& member, const Member& there) const;
  bool HasHardlyMoved(const Member& member) const;  // to its twin
  bool IsInPlaceOf(const Member& member, const Member& there) const;
  bool HasChangedPlaces(const Fate& fate) const;
  bool HavePassed(const Fate& one, const Fate& other) const;
  bool WasToldFromPassedOne(const Fate& fate) const;
  bool GoesWithEqualOnes(const Fate& fate) const;

  const Families& families_;
  const double reordered_;          // the price of another order
  std::optional<Changes> changes_;  // none: one of the parts has nothing with a shape
  Members own_, others_;
  Couples movedOn_;
  Prices prices_;
  std::optional<Alignment> inOrder_;
  std::optional<Assignment> inAnyOrder_;  // none: that is out of the question
  double price_ = 0, priceOfKnown_ = 0;
  std::vector<Fate> fates_;
};

}  // namespace revisions
