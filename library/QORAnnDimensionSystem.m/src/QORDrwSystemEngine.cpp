#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngine.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngineServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemEngines.h"

namespace {

constexpr double Tolerance = GetDrwTolerance(1);

QORMathVector2D Unit(QORMathVector2D vector) {
  vector.Normalize();
  return vector;
}

bool IsOn(const QORMathLine2D& line, const QORMathPoint2D points[2]) {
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

HRESULT QORDrwSystemEngine::AddFunnel(bool) { return E_FAIL; }

// ------------------------------------------------------------------------------------------------------------------
// What the layout starts from

bool QORDrwSystemEngine::IsMember(const QORIDrwDimDimension_var& member) const { return Contains(members_, member); }

HRESULT QORDrwSystemEngine::InitData() {
  if (isReady_) return S_OK;
  sides_[1].clear();
  sides_[0].clear();
  std::copy_if(members_.begin(), members_.end(), std::back_inserter(sides_[0]),
               [](const QORIDrwDimDimension_var& member) { return MemberLines(member).AreComplete(); });
  if (sides_[0].empty()) return E_FAIL;
  inverseViewScale_ = GetInverseViewScale(sides_[0].front());
  measuresAngles_ = IsAngle(sides_[0].front());
  if (FAILED(SortDimensions()) || FAILED(ComputeReferenceLine())) return E_FAIL;
  ComputeFirstOffset();
  SplitSides();
  isReady_ = true;
  return S_OK;
}

// By what they measure. Members of a chain stay in the order in which they came.
HRESULT QORDrwSystemEngine::SortDimensions() {
  if (type_ == DimSystemChained) return S_OK;
  std::vector<double> keys;
  for (const QORIDrwDimDimension_var& member : sides_[0])
    keys.push_back(IsAngle(member) ? GetMeasuredValue(member) : MeasuredLine(member, LineEnds::AsStored).GetLength());
  QORDrwSystemEngineServices::SortByKeys(sides_[0], keys);
  return S_OK;
}

// An extension line of the first member; in a system with an origin, the one that stands on it.
HRESULT QORDrwSystemEngine::ComputeReferenceLine() {
  const SystemMembers& side = sides_[0];
  MemberLines first(side.front());
  if (IsReversedAngle(side.front())) {
    std::swap(first.anchors[0], first.anchors[1]);
    std::swap(first.ends[0], first.ends[1]);
  }
  const auto& [e1, e2] = first.anchors;
  const auto& [a, b] = first.ends;
  QORMathVector2D direction;
  if (measuresAngles_)
    direction = a - first.centre;
  else if (a.DistanceTo(e1) > Tolerance)
    direction = a - e1;
  else if (b.DistanceTo(e2) > Tolerance)
    direction = b - e2;
  else
    direction = {a.y - b.y, b.x - a.x};
  const auto startFrom = [&](int end) {
    if (measuresAngles_) direction = first.ends[end] - first.centre;
    reference_ = QORMathLine2D(first.anchors[end], direction);
    firstEnd_ = first.ends[end];
  };
  startFrom(0);
  if (!HasOrigin() || side.size() < 2) return S_OK;

  // The next two members tell which end of the first one is the common origin.
  for (std::size_t i = 1; i < std::min<std::size_t>(side.size(), 3); ++i) {
    const MemberLines other(side[i]);
    if (IsOn(reference_, other.ends)) continue;
    startFrom(1);
    if (IsOn(reference_, other.anchors)) continue;
    const auto distanceFrom = [&](int end) {
      const QORMathLine2D line(first.anchors[end], first.ends[end] - first.anchors[end]);
      return std::min(line.DistanceTo(other.ends[0]), line.DistanceTo(other.ends[1]));
    };
    const double fromFirst = distanceFrom(0), fromSecond = distanceFrom(1);
    if (fromFirst < fromSecond && fromFirst < 10 * Tolerance) startFrom(0);
  }
  const bool shareOrigin = std::all_of(side.begin(), side.end(), [&](const QORIDrwDimDimension_var& member) {
    return GetReferenceExtensionLineNumber(member) != 0;
  });
  return shareOrigin ? S_OK : E_FAIL;
}

void QORDrwSystemEngine::ComputeFirstOffset() {
  const QORMathVector2D toEnd = firstEnd_ - reference_.GetOrigin();
  firstOffset_ = toEnd.Norm();
  const bool isBehind = (Unit(toEnd) + Unit(reference_.GetDirection())).Norm() < Tolerance;
  if (measuresAngles_ && isBehind) firstOffset_ = -firstOffset_;
}

// Members to the left of the origin and those to its right are two staircases.
void QORDrwSystemEngine::SplitSides() {
  if (!HasOrigin()) return;
  SystemMembers left, right;
  for (const QORIDrwDimDimension_var& member : sides_[0]) {
    const QORMathVector2D toMiddle = MemberGeometry(member).middle - reference_.GetOrigin();
    (reference_.GetDirection().GetAngleTo(toMiddle) > 0 ? left : right).push_back(member);
  }
  const bool isOneSided = left.empty();
  sides_[0] = isOneSided ? std::move(right) : std::move(left);
  sides_[1] = isOneSided ? SystemMembers() : std::move(right);
}

int QORDrwSystemEngine::GetReferenceExtensionLineNumber(const QORIDrwDimDimension_var& member) const {
  if (!HasOrigin()) return 1;
  const MemberLines lines(member);
  const double first = reference_.DistanceTo(lines.ends[0]), second = reference_.DistanceTo(lines.ends[1]);
  if (first < Tolerance) return 1;
  if (second < Tolerance) return 2;
  if (std::min(first, second) >= 10 * Tolerance) return 0;
  return first <= second ? 1 : 2;
}

HRESULT QORDrwSystemEngine::GetBaseDimension(QORIDrwDimDimension_var& member) {
  InitData();  // where that fails, the members have no other order than the stored one
  const SystemMembers& side = sides_[0].empty() ? members_ : sides_[0];
  member = side.empty() ? QORIDrwDimDimension_var() : side.front();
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
  if (layout_.offsetMode == SystOffsetFree) return S_OK;
  ResetData();
  try {
    if (FAILED(InitData())) return E_FAIL;
    const double step = HasOneLine() ? 0.0 : layout_.offset * inverseViewScale_;
    for (const SystemMembers& side : sides_) {
      double offset = firstOffset_;
      for (const QORIDrwDimDimension_var& member : side) {
        AlignDim(member, offset, IfClose::Leave);
        offset += step;
      }
    }
    return S_OK;
  } catch (const QORError::ThrowSmartPtr&) {
    AnnUnexpectedError("QORDrwSystemEngine::LineUp");
    return E_FAIL;
  }
}

HRESULT QORDrwSystemEngine::AlignDim(const QORIDrwDimDimension_var& member, double offset, IfClose ifClose) {
  if (!member) return E_FAIL;
  return measuresAngles_ ? AlignAngleDim(member, offset, ifClose) : AlignLengthDim(member, offset, ifClose);
}

namespace {

constexpr int KeepSector = 1;

QORMathPoint2D GetNearestPoint(const QORMathLine2D& line, const MemberGeometry& member) {
  return std::min({member.ends[0], member.ends[1], member.middle},
                  [&](const auto& a, const auto& b) { return line.DistanceTo(a) < line.DistanceTo(b); });
}

void MoveLineTo(const QORIDrwDimDimension_var& member, const QORMathPoint2D& point) {
  member->MoveDimensionLine(point, KeepSector);
  RefreshProperties(member);
}

}  // namespace

HRESULT QORDrwSystemEngine::AlignLengthDim(const QORIDrwDimDimension_var& member, double offset, IfClose ifClose) {
  const MemberGeometry geometry(member);
  const QORMathLine2D across(GetNearestPoint(reference_, geometry), geometry.normal);
  const QORMathPoint2D origin = across.EvalPoint(across.Project(reference_.GetOrigin()));
  const QORMathPoint2D target = origin + offset * Unit(reference_.GetDirection());
  const QORMathLine2D line(geometry.ends[0], geometry.ends[1] - geometry.ends[0]);
  if (ifClose == IfClose::Leave && line.DistanceTo(target) < Tolerance) return S_OK;
  MoveLineTo(member, target);
  return S_OK;
}

HRESULT QORDrwSystemEngine::AlignAngleDim(const QORIDrwDimDimension_var& member, double offset, IfClose ifClose) {
  const MemberGeometry geometry(member);
  const double radius = GetNearestPoint(reference_, geometry).DistanceTo(geometry.centre);
  const double shift = reference_.GetOrigin().DistanceTo(geometry.centre) + offset - radius;
  if (ifClose == IfClose::Leave && std::abs(shift) < Tolerance) return S_OK;
  MoveLineTo(member, geometry.ends[0] + shift * geometry.endNormals[0]);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------------
// Members

HRESULT QORDrwSystemEngine::AddDimension(const QORIDrwDimDimension_var& member, AngleSide side) {
  if (!member) return E_FAIL;
  ResetData();
  if (!IsMember(member)) {
    SetAngleSector(member, side);
    if (!members_.empty() && SUCCEEDED(InitData())) {
      AlignDim(member, firstOffset_, IfClose::Move);
      if (members_.size() == 1) AlignDim(members_.front(), firstOffset_, IfClose::Move);
    }
    members_.push_back(member);
  }

  // Also where lines are free, a new one gets its place.
  const QORDrwSystOffsetMode mode = layout_.offsetMode;
  if (mode == SystOffsetFree) layout_.offsetMode = SystOffsetConstant;
  HRESULT result = LineUp();
  if (SUCCEEDED(result)) {
    added_ = member;
    result = AlignMemberValues();
    added_ = nullptr;
  }
  layout_.offsetMode = mode;
  return result;
}

HRESULT QORDrwSystemEngine::RemoveDimension(const QORIDrwDimDimension_var& member) {
  for (SystemMembers* members : {&members_, &sides_[0], &sides_[1]}) std::erase(*members, member);
  ResetData();
  return LineUp();
}

HRESULT QORDrwSystemEngine::SetAngleSector(const QORIDrwDimDimension_var& member, AngleSide side) {
  if (!member) return E_INVALIDARG;
  if (!IsAngle(member)) return S_OK;
  if (!member->GetValue()) return E_FAIL;
  const double angle = GetMeasuredValue(member);
  const bool isRight = side == AboveHalfTurn ? angle >= QORPI + GetDrwTolerance(4) : angle <= QORPI;
  if (isRight) return S_OK;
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

// ------------------------------------------------------------------------------------------------------------------
// Values

HRESULT QORDrwSystemEngine::AlignValues() {
  ResetData();
  return AlignMemberValues();
}

HRESULT QORDrwSystemEngine::SpecificAlignValues(const SystemMembers&, QORDrwSystValueAlignment) { return E_FAIL; }

HRESULT QORDrwSystemEngine::AlignMemberValues() {
  const QORDrwSystValueAlignment alignment = layout_.valueAlignment;
  switch (alignment) {
    case SystAlignNone:
      return S_OK;
    case SystAlignReferenceEnd:
    case SystAlignOtherEnd:
      if (!HasOrigin()) return E_FAIL;
      break;
    case SystAlignBaseValue:
      if (type_ != DimSystemStacked && type_ != DimSystemSymmetric) return E_FAIL;
      break;
    case SystAlignStandard:
      if (type_ != DimSystemCumulated) return E_FAIL;
      break;
    default:
      break;
  }
  if (FAILED(InitData())) return E_FAIL;
  if (alignment > SystAlignStandard) return S_OK;  // of a later release: it moves nothing here
  if (added_ && !HasOrigin() && alignment == SystAlignCenter) {
    AlignValueOnCenter({added_});
    return S_OK;
  }
  for (const SystemMembers& side : sides_) {
    if (alignment == SystAlignBaseValue)
      AlignValueOnBase(side);
    else if (HasOrigin())
      SpecificAlignValues(side, alignment);
    else
      AlignValueOnCenter(side);
  }
  return S_OK;
}

// Each value slides along its own line until it is level with the first one.
HRESULT QORDrwSystemEngine::AlignValueOnBase(const SystemMembers& side) {
  if (side.empty()) return E_FAIL;
  const QORIDrwDimDimension_var& base = side.front();
  const QORMathPoint2D baseValue = GetValuePosition(base);
  const QORMathPoint2D centre = MemberLines(base).centre;
  const QORMathVector2D ray = Unit(baseValue - centre);
  for (std::size_t i = 1; i < side.size(); ++i) {
    const MeasuredLine line(side[i], LineEnds::AsDrawn);
    QORMathPoint2D target = centre + line.ends[0].DistanceTo(MemberLines(side[i]).centre) * ray;
    if (!measuresAngles_) {
      const QORMathLine2D own(GetValuePosition(side[i]), line.ends[0] - line.ends[1]);
      target = own.EvalPoint(own.Project(baseValue));
    }
    QORDrwSystemEngineServices::PlaceValue(side[i], target);
  }
  return S_OK;
}

HRESULT QORDrwSystemEngine::AlignValueOnCenter(const SystemMembers& members) {
  if (members.empty()) return E_FAIL;
  for (const QORIDrwDimDimension_var& member : members) {
    const MeasuredLine line(member, LineEnds::AsDrawn);
    const auto& [first, second] = line.ends;
    QORMathPoint2D target;
    if (measuresAngles_) {
      const QORMathPoint2D centre = MemberLines(member).centre;
      target = first.Rotated(centre, (first - centre).GetOrientedAngleTo(second - centre) / 2);
    } else {
      const QORMathLine2D own(GetValuePosition(member), first - second);
      target = own.EvalPoint(own.Project(first + 0.5 * (second - first)));
    }
    QORDrwSystemEngineServices::MoveValueTo(member, target);
  }
  return S_OK;
}
