// How the layouts of all kinds move a value.
#pragma once

#include <algorithm>
#include <numeric>

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

struct QORDrwSystemEngineServices {
  // Puts the value's reference point there.
  static HRESULT PlaceValue(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target);
  // Puts the middle of the value's box there, as far as the dimension line leaves it free. A value that stands level
  // with it stays where it is.
  static HRESULT MoveValueTo(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target);
  // Both lists by rising keys; members with the same key keep their order.
  template <class Member>
  static void SortByKeys(std::vector<Member>& members, std::vector<double>& keys);
};

template <class Member>
void QORDrwSystemEngineServices::SortByKeys(std::vector<Member>& members, std::vector<double>& keys) {
  std::vector<std::size_t> order(members.size());
  std::iota(order.begin(), order.end(), 0);
  std::stable_sort(order.begin(), order.end(), [&](std::size_t a, std::size_t b) { return keys[a] < keys[b]; });
  std::vector<Member> sortedMembers;
  std::vector<double> sortedKeys;
  for (const std::size_t i : order) {
    sortedMembers.push_back(members[i]);
    sortedKeys.push_back(keys[i]);
  }
  members = std::move(sortedMembers);
  keys = std::move(sortedKeys);
}
