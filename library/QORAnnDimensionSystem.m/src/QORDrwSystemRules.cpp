/*
 * Decides whether a candidate may join a dimension system. CreateRules picks the rule class by the
 * type of system and fills in system and candidate, which CheckRules relies on; it judges a
 * dimension through the overridable CheckDimension and other elements through CheckElement. The
 * rules for chained systems and for those with an origin compare what the ends of dimensions are
 * measured at, as MeasuredEnds works it out for one member at a time. IsMeasuredAlready and
 * GetOriginEnd rest on the same comparison.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemRules.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/features/document.h"
#include "host/features/path_object.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// ------------------------------------------------------------------------------------------------------------------
// What all systems ask

HRESULT QORDrwSystemRules::CheckRules() {
  if (!dimension_) return CheckElement();
  const bool isMember = QORISpecObject_var(dimension_)->GetFather() == system_;
  // AnnFails is true when its condition does not hold, so a dimension that is in this system
  // already passes without further checks.
  if (AnnFails(!isMember, "Trying to add a dimension to a system whereas the dimension already belongs to "))
    return S_OK;
  return CheckDimension();
}

HRESULT QORDrwSystemRules::CheckDimension() {
  const QORIDrwDimSystemMdl_var model = system_;
  QORDrwDimType type;
  if (AnnMissing(model) || AnnFails(SUCCEEDED(model->GetDimensionType(&type)))) return E_UNEXPECTED;
  return dimension_->GetDimensionType() == type ? S_OK : E_FAIL;
}

// All angles of a system have one vertex, and lines run through it.
HRESULT QORDrwSystemRules::CheckElement() {
  const QORIDrwDimDimension_var first = GetFirstMember(system_);
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  // Only a line that misses the vertex of an angle system is refused. With no first member, a
  // first member that is no angle, or a candidate whose 2D geometry cannot be had, the answer is
  // yes.
  if (!first || !IsAngle(first) ||
      FAILED(QORDrwDimServices::Get2DElem(candidate_, QORAnnConfiguration::AnnGvqConfig, flat, inSpace)))
    return S_OK;
  const auto* const line = flat.Get<QORAnnLine2D>();
  const QORMathPoint2D vertex = MemberLines(first).centre;
  if (!line || line->IsPoint() || line->AsLine().DistanceTo(vertex) <= GetDrwTolerance(DrwLength)) return S_OK;
  const auto error =
      QORVar<QORDrwError>::Adopt(new QORDrwError("Error_DimSysAngle", "QORAnnDimensionError", DrwErrorShow));
  QORError::QORSetLastError(error);
  return E_FAIL;
}

// ------------------------------------------------------------------------------------------------------------------
// What dimensions share

namespace {

// What an end of a dimension is measured at, whoever points at it: each dimension has connectors and points of its own.
struct MeasuredEnd {
  std::vector<QORBaseUnknown_var> target;  // with the instances that it is seen through
  std::optional<QORMathPoint2D> place;     // on a curve
};

std::vector<QORBaseUnknown_var> GetTarget(const QORIDrwConnector_var& connector) {
  int isOnCell = 1;
  if (FAILED(connector->HasNoLinkStack(&isOnCell))) return {};
  if (isOnCell) {
    QORILinkableObject_var object;
    connector->GetReferenceObject(object.Receive());
    if (object) return {QORCntrUtilities::GetProduct(connector), object};
    return {};
  }
  QORVar<QORIUnknownList> list;
  QORIPathObject_var path;
  if (FAILED(connector->GetPointedElementList(list.Receive())) || !list) return {};
  const auto out = path.ReceiveAny();
  int count = 0;
  if (FAILED(list->Item(0, out.iid, out.object)) || FAILED(path->GetCount(&count))) return {};
  // The whole path is kept in order, so one object reached through two different instances counts
  // as two targets.
  std::vector<QORBaseUnknown_var> elements(count);
  for (int i = 0; i < count; ++i) path->GetElement(i, elements[i]);
  return elements;
}

// Nothing: the dimension has lost it.
std::optional<MeasuredEnd> FindMeasuredEnd(const QORBaseUnknown_var& element) {
  MeasuredEnd measured;
  if (const QORIDrwConnector_var connector = element) {
    measured.target = GetTarget(connector);
  } else if (const QORBaseUnknown_var curve = QORGetCurveOf(element)) {
    measured.target = {curve};
    QORMathPoint2D place;
    // A place is noted only for an element that is not itself the curve. If reading the point
    // fails, the place stays empty and IsAt accepts any place on that curve.
    if (!(curve == element) && SUCCEEDED(IDMPoint2D_var(element)->GetPointData(&place.x))) measured.place = place;
  }
  if (measured.target.empty()) return std::nullopt;
  return measured;
}

// Both ends of a member. Nobody but a place on a curve needs its lines.
class MeasuredEnds {
 public:
  explicit MeasuredEnds(const QORIDrwDimDimension_var& member) : member_(member) {
    const auto elements = GetExtremityElements(member);
    for (const int i : {0, 1}) ends_[i] = FindMeasuredEnd(elements[i]);
  }

  // Ends are numbered 1 and 2 here, as in GetOriginEnd, while the array starts at 0.
  const std::optional<MeasuredEnd>& Get(int end) const { return ends_[end - 1]; }
  bool AreThere() const { return ends_[0] && ends_[1]; }
  bool HasOneAt(const std::optional<MeasuredEnd>& place) const { return IsAt(1, place) || IsAt(2, place); }
  // Two places on a curve are one where the direction that is measured along leads from none to the other.
  bool IsAt(int end, const std::optional<MeasuredEnd>& place) const {
    const std::optional<MeasuredEnd>& own = ends_[end - 1];
    if (!own || !place || own->target != place->target) return false;
    if (!own->place || !place->place) return true;
    const MemberLines& lines = GetKnownLines(member_);
    QORMathVector2D direction = lines.ends[1] - lines.ends[0];
    direction.Normalize();
    // The product with the unit direction keeps only the offset along it. Measured along (1, 0),
    // places (5, 0) and (5, 8) differ by 0 and count as one.
    return std::abs((*own->place - *place->place) * direction) < GetDrwTolerance(DrwLength);
  }

 private:
  // A reference, not a copy: the member passed in must outlive this object.
  const QORIDrwDimDimension_var& member_;
  std::optional<MeasuredEnd> ends_[2];
};

// A new link of the chain hangs on it with one end.
class QORDrwChainedSystemRules : public QORDrwSystemRules {
  HRESULT CheckDimension() override {
    if (const HRESULT result = QORDrwSystemRules::CheckDimension(); FAILED(result)) return result;
    const MeasuredEnds own(dimension_);
    if (AnnFails(own.AreThere())) return E_UNEXPECTED;
    bool sharesFirst = false, sharesSecond = false;
    for (const QORIDrwDimDimension_var& member : GetMembers(system_)) {
      const MeasuredEnds ends(member);
      sharesFirst = sharesFirst || ends.HasOneAt(own.Get(1));
      sharesSecond = sharesSecond || ends.HasOneAt(own.Get(2));
    }
    // Exactly one end must be known to the chain. With members A-B and B-C, C-D passes; A-C has
    // both ends in the chain and D-E has none, so both are refused.
    return sharesFirst != sharesSecond ? S_OK : E_FAIL;
  }
};

// Stacked and cumulated members start from one origin. Cumulated ones all lie on one line, each to an end of its own.
class QORDrwSystemWithOriginRules : public QORDrwSystemRules {
  HRESULT CheckDimension() override {
    if (const HRESULT result = QORDrwSystemRules::CheckDimension(); FAILED(result)) return result;
    const MeasuredEnds own(dimension_);
    if (AnnFails(own.AreThere())) return E_UNEXPECTED;
    QORDrwDimSystemType type;
    system_->GetSystemType(&type);
    const SystemMembers members = GetMembers(system_);
    if (type == DimSystemStacked) {
      // One and the same end of the candidate must be shared by all members that still have both
      // of theirs. With O-A and O-B, a new O-C keeps isFirstShared true. When no member has a say,
      // both flags stay true and the candidate passes.
      bool isFirstShared = true, isSecondShared = true;
      for (const QORIDrwDimDimension_var& member : members) {
        const MeasuredEnds ends(member);
        if (!ends.AreThere()) continue;  // one that has lost what it measured has no say
        isFirstShared = isFirstShared && ends.HasOneAt(own.Get(1));
        isSecondShared = isSecondShared && ends.HasOneAt(own.Get(2));
      }
      return isFirstShared || isSecondShared ? S_OK : E_FAIL;
    }
    const int originEnd = GetOriginEnd(members);
    // GetOriginEnd gives 0 only for an empty list, so members.front() is valid below.
    if (AnnFails(originEnd != 0)) return E_UNEXPECTED;
    // The copy is needed because Get returns a reference into a temporary that ends with this
    // statement.
    const auto origin = MeasuredEnds(members.front()).Get(originEnd);
    const auto isFree = [&](const std::optional<MeasuredEnd>& place) {
      return std::ranges::none_of(members, [&](auto& member) { return MeasuredEnds(member).HasOneAt(place); });
    };
    // A length must have its first end at the origin and its second where no member has an end:
    // with O-A present, O-B passes and another O-A does not.
    if (own.IsAt(1, origin) && isFree(own.Get(2))) return S_OK;
    // Angles run counter-clockwise, also towards their origin.
    return IsAngle(dimension_) && own.IsAt(2, origin) && isFree(own.Get(1)) ? S_OK : E_FAIL;
  }
};

std::unique_ptr<QORDrwSystemRules> MakeRules(const QORIDrwDimSystem_var& system) {
  QORDrwDimSystemType type;
  if (AnnFails(SUCCEEDED(system->GetSystemType(&type)))) return nullptr;
  switch (type) {
    // These two types are held to nothing beyond the matching dimension type.
    case DimSystemBasic:
    case DimSystemSymmetric:
      return std::make_unique<QORDrwSystemRules>();
    case DimSystemChained:
      return std::make_unique<QORDrwChainedSystemRules>();
    case DimSystemStacked:
    case DimSystemCumulated:
      return std::make_unique<QORDrwSystemWithOriginRules>();
    default:
      return nullptr;
  }
}

}  // namespace

bool IsMeasuredAlready(const SystemMembers& members, const QORIDrwDimDimension_var& dimension) {
  const MeasuredEnds own(dimension);
  const MeasuredStretch stretch{MemberLines(dimension)};
  return std::any_of(members.begin(), members.end(), [&](const QORIDrwDimDimension_var& member) {
    // Comparing the lines first spares the search for measured ends where the stretches cannot
    // match.
    if (!stretch.MayBeSame(GetKnownLines(member))) return false;
    const MeasuredEnds ends(member);
    // The order of the ends does not matter, and an end that the dimension has lost matches
    // nothing.
    return ends.HasOneAt(own.Get(1)) && ends.HasOneAt(own.Get(2));
  });
}

int GetOriginEnd(const SystemMembers& members) {
  if (members.empty()) return 0;
  const int first = IsReversedAngle(members.front()) ? 2 : 1, second = GetOtherEnd(first);
  const MeasuredEnds own(members.front());
  // They share one end: whoever measures to another place than the first member tells which.
  for (std::size_t i = 1; i < members.size(); ++i) {
    const MeasuredEnds ends(members[i]);
    const bool sharesFirst = ends.HasOneAt(own.Get(first)), sharesSecond = ends.HasOneAt(own.Get(second));
    // A member that shares both ends or neither leaves the question open. With a first member O-A,
    // a second O-B shares only O and settles it.
    if (sharesFirst != sharesSecond) return sharesFirst ? first : second;
  }
  // With a single member, or none that settles it, the origin is taken to be end 1, or end 2 for a
  // reversed angle.
  return first;
}

std::unique_ptr<QORDrwSystemRules> QORDrwSystemRules::CreateRules(const QORIDrwDimSystem_var& system,
                                                                  const QORBaseUnknown_var& candidate) {
  if (AnnMissing(system) || AnnMissing(candidate)) return nullptr;
  auto rules = MakeRules(system);
  if (!rules) return nullptr;
  rules->system_ = system;
  rules->candidate_ = candidate;
  // Stays null where the candidate is no dimension, and CheckRules chooses its path by that.
  rules->dimension_ = candidate;
  return rules;
}
