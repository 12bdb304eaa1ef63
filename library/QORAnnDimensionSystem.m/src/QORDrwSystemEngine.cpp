#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngine.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/features/postponed.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngineServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemEngines.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/ValueRoom.h"

namespace {

constexpr double Tolerance = GetDrwTolerance(DrwLength);

bool RunsThroughEither(const QORMathLine2D& line, const QORMathPoint2D points[2]) {
  return line.DistanceTo(points[0]) <= Tolerance || line.DistanceTo(points[1]) <= Tolerance;
}

bool Contains(const SystemMembers& members, const QORIDrwDimDimension_var& member) {
  return std::find(members.begin(), members.end(), member) != members.end();
}

}  // namespace

std::unique_ptr<QORDrwSystemEngine> QORDrwSystemEngine::Create(const SystemMembers& members, QORDrwDimSystemType type,
                                                               const SystemLayout& layout) {
  switch (type) {
    case DimSystemChained:
      return std::make_unique<QORDrwChainedSystemEngine>(members, layout);
    case DimSystemStacked:
      return std::make_unique<QORDrwStackedSystemEngine>(members, layout);
    case DimSystemCumulated:
      return std::make_unique<QORDrwCumulatedSystemEngine>(members, layout);
    case DimSystemSymmetric:
      return std::make_unique<QORDrwSymmetricSystemEngine>(members, layout);
    default:
      return nullptr;
  }
}

QORDrwSystemEngine::QORDrwSystemEngine(QORDrwDimSystemType type, const SystemMembers& members,
                                       const SystemLayout& layout)
    : type_(type), layout_(layout), members_(members) {
  sides_[0] = members;
}

HRESULT QORDrwSystemEngine::AddFunnel(bool hasFunnels) {
  if (!HasOrigin()) return E_FAIL;
  hasFunnels_ = hasFunnels;
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------------
// What the layout starts from

bool QORDrwSystemEngine::IsMember(const QORIDrwDimDimension_var& member) const { return Contains(members_, member); }
bool QORDrwSystemEngine::HasChanged(const QORIDrwDimDimension_var& member) const { return Contains(changed_, member); }

HRESULT QORDrwSystemEngine::InitData() {
  if (isReady_) return S_OK;
  for (SystemMembers& side : sides_) side.clear();
  Candidates candidates;
  for (const QORIDrwDimDimension_var& member : members_)
    if (const MemberLines lines(member); lines.AreComplete()) candidates.push_back({member, lines});
  if (candidates.empty()) return E_FAIL;
  inverseViewScale_ = GetInverseViewScale(candidates.front().member);
  measuresAngles_ = IsAngle(candidates.front().member);
  SortDimensions(candidates);
  if (FAILED(ComputeReferenceLine(candidates))) return E_FAIL;
  base_ = candidates.front().member;
  ComputeFirstOffset(candidates);
  SplitSides(candidates);
  isReady_ = true;
  return S_OK;
}

// Members of a chain stay in the order in which they came.
void QORDrwSystemEngine::SortDimensions(Candidates& candidates) const {
  if (type_ == DimSystemChained) return;
  std::vector<double> keys;
  for (const Candidate& candidate : candidates) keys.push_back(GetSortKey(candidate));
  QORDrwSystemEngineServices::SortByKeys(candidates, keys);
}

// By what they measure, behind one that can't make room.
double QORDrwSystemEngine::GetSortKey(const Candidate& candidate) const {
  const auto& [member, lines] = candidate;
  if (StandsOnCurves(member)) return -1.0;
  const double measure = measuresAngles_ ? GetMeasuredValue(member) : lines.ends[0].DistanceTo(lines.ends[1]);
  // What measures the same keeps its order, however it was rounded.
  return std::round(measure / GetDrwTolerance(measuresAngles_ ? DrwAngular : DrwLength));
}

// An extension line of the first member; in a system with an origin, the one that stands on it. Members that have lost
// what they measure may stand where the origin was.
HRESULT QORDrwSystemEngine::ComputeReferenceLine(const Candidates& all) {
  Candidates candidates;
  std::ranges::copy_if(all, std::back_inserter(candidates),
                       [](const Candidate& each) { return !IsMarked(each.member); });
  if (candidates.empty()) candidates = all;
  MemberLines first = candidates.front().lines;
  if (IsReversedAngle(candidates.front().member)) {
    std::swap(first.anchors[0], first.anchors[1]);
    std::swap(first.ends[0], first.ends[1]);
  }
  StartFrom(first, 0);
  bool shareOrigin = true;
  if (HasOrigin() && candidates.size() > 1) {
    FindOrigin(first, candidates);
    shareOrigin = std::ranges::all_of(
        candidates, [this](const Candidate& each) { return GetReferenceExtensionLineNumber(each.lines) != 0; });
  }
  const bool isStaircase = !measuresAngles_ && !HasOneLine() && candidates.size() > 1;
  if (isStaircase && LeadsInwards(candidates)) reference_ = {reference_.GetOrigin(), -reference_.GetDirection()};
  return shareOrigin ? S_OK : E_FAIL;
}

namespace {

// Both extension lines of a length run the same way. One that has no length doesn't tell it.
QORMathVector2D GetExtensionDirection(const MemberLines& lines) {
  for (const int end : {0, 1})
    if (lines.ends[end].DistanceTo(lines.anchors[end]) > Tolerance) return lines.ends[end] - lines.anchors[end];
  return lines.GetQuarterTurn();
}

}  // namespace

void QORDrwSystemEngine::StartFrom(const MemberLines& first, int end) {
  const QORMathVector2D direction = measuresAngles_ ? first.ends[end] - first.centre : GetExtensionDirection(first);
  reference_ = QORMathLine2D(first.anchors[end], direction);
  firstEnd_ = first.ends[end];
}

// The others tell which end of the first one is the common origin; those that measure the same as it can't.
void QORDrwSystemEngine::FindOrigin(const MemberLines& first, const Candidates& candidates) {
  for (std::size_t i = 1; i < candidates.size(); ++i) {
    const MemberLines& other = candidates[i].lines;
    if (RunsThroughEither(reference_, other.ends)) continue;
    StartFrom(first, 1);
    if (RunsThroughEither(reference_, other.anchors)) continue;
    const auto distanceFrom = [&](int end) {
      const QORMathLine2D line(first.anchors[end], first.ends[end] - first.anchors[end]);
      return std::min(line.DistanceTo(other.ends[0]), line.DistanceTo(other.ends[1]));
    };
    const double fromFirst = distanceFrom(0), fromSecond = distanceFrom(1);
    if (fromFirst < fromSecond && fromFirst < 10 * Tolerance) StartFrom(first, 0);
  }
}

namespace {

// Which way the first line lies from what the member measures at that end; 0: it runs through it. Extension lines start
// elsewhere when their dimension lines move, so that they can't tell.
int GetSideOf(const QORIDrwDimDimension_var& member, const MemberLines& lines, int end, const QORMathPoint2D& firstLine,
              const QORMathVector2D& direction) {
  const auto getSide = [&](const QORMathPoint2D& point) {
    const double way = (firstLine - point) * Unit(direction);
    return std::abs(way) <= Tolerance ? 0 : way > 0 ? 1 : -1;
  };
  QORBaseUnknown_var element;
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  if (FAILED(GetExtremityElement(member, end + 1, element)) ||
      FAILED(QORDrwDimServices::Get2DElem(element, QORAnnConfiguration::AnnGvqConfig, flat, inSpace)))
    return getSide(lines.anchors[end]);
  if (flat.GetGeometryType() != d2Line) return getSide(flat.GetReferencePt(nullptr));
  const int start = getSide(flat.GetStartPoint()), other = getSide(flat.GetEndPoint());
  return start + other > 0 ? 1 : start + other < 0 ? -1 : 0;
}

}  // namespace

// An axis that sticks out of the part may end beyond the first dimension line. What is measured from it knows better
// where the part lies. Where the line runs through all of it, the others stay on the side that they are on.
bool QORDrwSystemEngine::LeadsInwards(const Candidates& candidates) const {
  const QORMathVector2D& direction = reference_.GetDirection();
  const std::optional<MemberLines> lowest = FindLowestLines();
  const QORMathPoint2D firstLine = lowest ? lowest->ends[0] : firstEnd_;
  int outwards = 0, behind = 0;
  for (const auto& [member, lines] : candidates) {
    const double way = (lines.ends[0] - firstLine) * direction;
    if (std::abs(way) > Tolerance) behind += way > 0 ? 1 : -1;
    for (const int end : {0, 1}) {
      const bool isOrigin = HasOrigin() && end + 1 == GetReferenceExtensionLineNumber(lines);
      if (isOrigin && &lines != &candidates.front().lines) continue;  // it counts once
      outwards += GetSideOf(member, lines, end, firstLine, direction);
    }
  }
  return outwards != 0 ? outwards < 0 : behind < 0;
}

// Of the member's line from the origin of the reference.
double QORDrwSystemEngine::GetOffset(const MemberLines& lines) const {
  const QORMathPoint2D& origin = reference_.GetOrigin();
  return measuresAngles_ ? lines.ends[0].DistanceTo(lines.centre) - origin.DistanceTo(lines.centre)
                         : (lines.ends[0] - origin) * Unit(reference_.GetDirection());
}

// The first line keeps its place when another member becomes the shortest, or the first.
void QORDrwSystemEngine::ComputeFirstOffset(const Candidates& candidates) {
  if (measuresAngles_) {
    firstOffset_ = GetOffset(candidates.front().lines);  // an element may lie beyond the vertex
  } else {
    const QORMathVector2D toEnd = firstEnd_ - reference_.GetOrigin();
    const bool isBehind = (Unit(toEnd) + Unit(reference_.GetDirection())).Norm() < Tolerance;
    firstOffset_ = isBehind ? -toEnd.Norm() : toEnd.Norm();
  }
  if (StandsOnCurves(base_)) return;
  if (const std::optional<MemberLines> lines = FindLowestLines()) firstOffset_ = GetOffset(*lines);
}

std::optional<MemberLines> QORDrwSystemEngine::FindLowestLines() const {
  if (!lowest_) return std::nullopt;
  const MemberLines lines = lowestLines_.value_or(MemberLines(lowest_));
  return lines.AreComplete() ? std::optional(lines) : std::nullopt;
}

// Members to the left of the origin and those to its right are two staircases, unless one that has lost what it
// measures reaches from one side to the other.
void QORDrwSystemEngine::SplitSides(const Candidates& candidates) {
  const bool isOneSided = std::ranges::any_of(candidates, [this](const Candidate& candidate) {
    const auto getSide = [&](int end) {
      return Cross(Unit(reference_.GetDirection()), candidate.lines.ends[end] - reference_.GetOrigin());
    };
    return !measuresAngles_ && !HasOneLine() && std::min(getSide(0), getSide(1)) < -10 * Tolerance &&
           std::max(getSide(0), getSide(1)) > 10 * Tolerance;
  });
  SystemMembers left, right;
  for (const Candidate& candidate : candidates)
    (IsLeft(candidate) && !isOneSided ? left : right).push_back(candidate.member);
  if (left.empty()) std::swap(left, right);
  sides_[0] = std::move(left);
  sides_[1] = std::move(right);
}

bool QORDrwSystemEngine::IsLeft(const Candidate& candidate) const {
  const QORMathVector2D toMiddle = MemberGeometry(candidate.member, candidate.lines).middle - reference_.GetOrigin();
  return HasOrigin() && reference_.GetDirection().GetAngleTo(toMiddle) > 0;
}

int QORDrwSystemEngine::GetReferenceExtensionLineNumber(const MemberLines& lines) const {
  if (!HasOrigin()) return 1;
  const double first = reference_.DistanceTo(lines.ends[0]), second = reference_.DistanceTo(lines.ends[1]);
  if (first < Tolerance) return 1;
  if (second < Tolerance) return 2;
  if (std::min(first, second) >= 10 * Tolerance) return 0;
  return first <= second ? 1 : 2;
}

HRESULT QORDrwSystemEngine::GetBaseDimension(QORIDrwDimDimension_var& member) {
  // Where nothing can be laid out, the members have no other order than the stored one.
  if (SUCCEEDED(InitData()))
    member = base_;
  else
    member = members_.empty() ? QORIDrwDimDimension_var() : members_.front();
  return member ? S_OK : E_FAIL;
}

// ------------------------------------------------------------------------------------------------------------------
// Settings

HRESULT QORDrwSystemEngine::SetOffset(double offset) {
  if (HasOneLine()) return E_FAIL;
  layout_.offset = offset;
  return S_OK;
}

HRESULT QORDrwSystemEngine::SetOffsetMode(QORDrwSystOffsetMode mode) {
  layout_.offsetMode = mode;
  return LineUp();
}

HRESULT QORDrwSystemEngine::SetValueAlignmentData(QORDrwSystValueAlignment alignment, double offset,
                                                  SystemLayout::ValuePlacement placement) {
  layout_.valueAlignment = alignment;
  layout_.valueOffset = offset;
  layout_.valuePlacement = placement;
  ResetData();
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------------
// Dimension lines

HRESULT QORDrwSystemEngine::LineUp() {
  // Also where lines are free, a new one gets its place.
  const bool isFree = layout_.offsetMode == SystOffsetFree && changed_.empty();
  const HRESULT result = isFree ? S_OK : LineUpMembers();
  if (SUCCEEDED(result) && !changed_.empty()) AlignChangedValues();
  changed_.clear();
  if (SUCCEEDED(result) && hasFunnels_ && SUCCEEDED(InitData()))
    for (const SystemMembers& side : sides_) FitFunnels(side);
  return result;
}

void QORDrwSystemEngine::SetLowest(const QORIDrwDimDimension_var& lowest) {
  lowest_ = lowest;
  lowestLines_.reset();
}

HRESULT QORDrwSystemEngine::LineUpMembers() {
  ResetData();
  try {
    FollowFirstMember(members_);
    if (FAILED(InitData())) return E_FAIL;
    for (const SystemMembers& side : sides_) {
      double offset = firstOffset_;
      for (std::size_t i = 0; i < side.size(); ++i) {
        if (i > 0 && !HasOneLine()) offset += GetDistanceBetween(side[i - 1], side[i]);
        AlignDim(side[i], offset);
      }
    }
    SetLowest(base_);
    return S_OK;
  } catch (const QORError::ThrowSmartPtr&) {
    AnnUnexpectedError("QORDrwSystemEngine::LineUp");
    return E_FAIL;
  }
}

double QORDrwSystemEngine::GetDistanceBetween(const QORIDrwDimDimension_var& member,
                                              const QORIDrwDimDimension_var& next) const {
  const double step = layout_.offset * inverseViewScale_;
  if (std::abs(step) < Tolerance) return 0.0;  // nobody would see it
  if (step < 0) return step;
  const QORMathVector2D& outwards = reference_.GetDirection();
  const ValueRoom lower(member, outwards), upper(next, outwards);
  const double present = GetOffset(MemberLines(next)) - GetOffset(MemberLines(member));
  return lower.GetDistanceTo(upper, present, step);
}

HRESULT QORDrwSystemEngine::AlignDim(const QORIDrwDimDimension_var& member, double offset) {
  if (!member) return E_FAIL;
  return measuresAngles_ ? AlignAngleDim(member, offset) : AlignLengthDim(member, offset);
}

namespace {

QORMathPoint2D GetNearestPoint(const QORMathLine2D& line, const MemberGeometry& member) {
  return std::min({member.ends[0], member.ends[1], member.middle},
                  [&](const auto& a, const auto& b) { return line.DistanceTo(a) < line.DistanceTo(b); });
}

void MoveLineTo(const QORIDrwDimDimension_var& member, const QORMathPoint2D& point) {
  member->MoveDimensionLine(point, DimSectorKept);
  int move = 0;
  QORIDrwDimDimensionMdl_var(member)->GetBuildInactiveFlag(&move);
  if (move) RefreshProperties(member);  // until the move ends, its drawing only shifts
}

}  // namespace

HRESULT QORDrwSystemEngine::AlignLengthDim(const QORIDrwDimDimension_var& member, double offset) {
  const MemberGeometry geometry(member);
  const QORMathLine2D across(GetNearestPoint(reference_, geometry), geometry.normal);
  const QORMathPoint2D origin = across.EvalPoint(across.Project(reference_.GetOrigin()));
  const QORMathPoint2D target = origin + offset * Unit(reference_.GetDirection());
  const QORMathLine2D line(geometry.ends[0], geometry.ends[1] - geometry.ends[0]);
  if (line.DistanceTo(target) < Tolerance) return S_OK;
  MoveLineTo(member, target);
  return S_OK;
}

HRESULT QORDrwSystemEngine::AlignAngleDim(const QORIDrwDimDimension_var& member, double offset) {
  const MemberGeometry geometry(member);
  const double radius = GetNearestPoint(reference_, geometry).DistanceTo(geometry.centre);
  const double shift = reference_.GetOrigin().DistanceTo(geometry.centre) + offset - radius;
  if (std::abs(shift) < Tolerance) return S_OK;
  MoveLineTo(member, geometry.ends[0] + shift * geometry.endNormals[0]);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------------
// Members

HRESULT QORDrwSystemEngine::AddDimension(const QORIDrwDimDimension_var& member, AngleSide side) {
  if (!member) return E_FAIL;
  const bool isNew = !IsMember(member);
  if (isNew) {
    SetAngleSector(member, side);
    PutOnLineOf(FindLowest() ? lowest_ : member, member);  // where it is drawn as a member
    members_.push_back(member);
  }
  changed_.push_back(member);
  if (isNew && PutBehindOthers(member)) return S_OK;
  ResetData();
  // Lines that it comes between make room. Where one call takes in many, they do so once, when all are there.
  if (HasOneLine() || QORPostponed::IsInOneCall()) return S_OK;
  const BuiltInPlace built(members_);
  LineUpMembers();
  return S_OK;
}

// One that measures more than all others of its side needs no room between them, and they need not be read. False: it
// doesn't, or nobody knows where they stand.
bool QORDrwSystemEngine::PutBehindOthers(const QORIDrwDimDimension_var& member) {
  constexpr std::size_t enough = 3;  // to know the common origin
  const Candidate added{member, MemberLines(member)};
  if (HasOneLine() || !isReady_ || members_.size() <= enough || !added.lines.AreComplete()) return false;
  for (SystemMembers& side : sides_) {
    if (side.empty()) continue;
    const Candidate last{side.back(), MemberLines(side.back())};
    if (IsLeft(last) != IsLeft(added)) continue;
    if (GetSortKey(added) < GetSortKey(last) || !GetReferenceExtensionLineNumber(added.lines)) return false;
    AlignDim(member, GetOffset(last.lines) + GetDistanceBetween(last.member, member));
    side.push_back(member);
    return true;
  }
  return false;
}

bool QORDrwSystemEngine::FindLowest() {
  if (!lowest_ && SUCCEEDED(InitData())) lowest_ = base_;
  return static_cast<bool>(lowest_);
}

// The others need not be read for that.
void QORDrwSystemEngine::PutOnLineOf(const QORIDrwDimDimension_var& first, const QORIDrwDimDimension_var& member) {
  const MemberLines line(first);
  if (!line.AreComplete()) return;
  const MemberGeometry own(member);
  const double radius = line.ends[0].DistanceTo(line.centre);
  MoveLineTo(member, IsAngle(member) ? own.centre + radius * own.endNormals[0] : line.ends[0]);
}

HRESULT QORDrwSystemEngine::RemoveDimension(const QORIDrwDimDimension_var& member) {
  // Others take the place of the lowest one when it leaves.
  if (FindLowest() && lowest_ == member && !lowestLines_) lowestLines_ = MemberLines(member);
  for (SystemMembers* members : {&members_, &sides_[0], &sides_[1], &changed_}) std::erase(*members, member);
  ResetData();
  return S_OK;
}

bool QORDrwSystemEngine::RunsAgainstLowest(const QORIDrwDimDimension_var& member) {
  if (!HasOrigin() || !FindLowest()) return false;
  const MemberLines own(member), lowest(lowest_);
  const auto coincide = [&](int end, int other) {
    const QORMathVector2D arm = own.ends[end] - own.centre, there = lowest.ends[other] - lowest.centre;
    return arm.IsParallel(there) && arm * there > 0;
  };
  return coincide(0, 1) || coincide(1, 0);
}

HRESULT QORDrwSystemEngine::SetAngleSector(const QORIDrwDimDimension_var& member, AngleSide side) {
  if (!member) return E_INVALIDARG;
  if (!IsAngle(member)) return S_OK;
  if (!member->GetValue()) return E_FAIL;
  const double angle = GetMeasuredValue(member);
  const bool isHalfTurn = std::abs(angle - QORPI) < GetDrwTolerance(DrwAngular),
             isAbove = isHalfTurn ? RunsAgainstLowest(member) : angle > QORPI;
  if (isAbove == (side == AboveHalfTurn)) return S_OK;
  int sector = DrwDimNoSector;
  member->GetAngleSector(sector);
  QORDrwDimAngleSector other;
  QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(sector), other);
  member->SetAngleSector(other);
  const QORISpecObject_var feature = member;
  ANN_CHECK(feature);
  feature->Update(NULL_var);
  return S_OK;
}
