// What all members of a dimension system are told together, and what they answer together.
//
//   QORListValQORBaseUnknown_var members;
//   const HRESULT listed = ListMembers(GetImpl(), members);
//   if (FAILED(listed)) return listed;
//   return TellMembers<QORIOwner>(members, Unable::Report, [&](QORIOwner& member) { return member.SetOwner(owner); });
#pragma once

#include <cmath>

#include "host/drawing/records.h"
#include "host/features/postponed.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// In stored order. E_UNEXPECTED: the object is no system; E_FAIL: its list can't be read. Both are reported.
HRESULT ListMembers(QORBaseUnknown* system, QORListValQORBaseUnknown_var& members);

// A member that doesn't answer the interface is passed over, with a report or without.
enum class Unable { Skip, Report };

template <class Itf>
QORVar<Itf> AskMember(const QORBaseUnknown_var& member, Unable unable) {
  const QORVar<Itf> answer = member;
  if (unable == Unable::Report) AnnMissing(answer);
  return answer;
}

// Each of them is told, whatever the others make of it. A negative result: one has failed at least.
template <class Itf, class Tell>
HRESULT TellMembers(const QORListValQORBaseUnknown_var& members, Unable unable, Tell tell) {
  const QORPostponed::Scope once;  // each would lay out the whole system anew
  HRESULT result = S_OK;
  for (const QORBaseUnknown_var& each : members)
    if (const QORVar<Itf> member = AskMember<Itf>(each, unable)) result |= tell(*member);
  return result;
}

template <class Value>
bool IsSameValue(const Value& a, const Value& b) {
  return a == b;
}
inline bool IsSameValue(double a, double b) { return std::abs(a - b) <= GetDrwTolerance(DrwNumeric); }

// Reads the value of the first member, which has to answer the interface. S_DEFAULTED: another member has another one.
// One that can't be read makes the result negative, unless a difference is found.
template <class Itf, class Read, class... Value>
HRESULT ReadCommonValue(const QORListValQORBaseUnknown_var& members, Unable unable, Read read, Value&... common) {
  HRESULT result = read(*QORVar<Itf>(members[1]), common...);
  if (FAILED(result)) return result;
  for (int i = 2; i <= members.Size(); ++i) {
    const QORVar<Itf> member = AskMember<Itf>(members[i], unable);
    if (!member) continue;
    const auto compare = [&](Value... value) {
      const HRESULT known = read(*member, value...);
      result |= known;
      return FAILED(known) || (IsSameValue(value, common) && ...);
    };
    if (!compare(Value()...)) return S_DEFAULTED;
  }
  return result;
}
