// The layout of a loaded dimension system: the engine is made from the stored members and settings when it is first
// needed, and lives until they are put back by an undo.
#include <algorithm>
#include <optional>
#include <utility>

#include "host/features/postponed.h"
#include "host/features/spec_object.h"
#include "host/math/finite.h"
#include "host/runtime/value.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/ChainedValues.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngine.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"

// Most calls make sure of the engine first and then hand over to it; where the system's type has
// none, they answer E_FAIL. What the setters take goes to the engine only: they don't write the
// stored settings, so a value that isn't stored elsewhere is gone after Reset.
class QORDrwDimSystemLineUp : public QORImplements<QORIDrwDimLineUp> {
  QOR_CLASS(QORDrwDimSystemLineUp, QORIDrwDimLineUp, QORDataExtension, "DrwDimSystem")

 public:
  HRESULT LineUp(const QORMathPoint2D* point) override;
  HRESULT AlignValues() override;
  HRESULT GetBaseValuePosition(QORMathPoint2D& point) override;
  HRESULT AddFunnel(unsigned char flag) override;
  HRESULT AddDimension(const QORIDrwDimDimension_var& member, unsigned char aboveHalfTurn) override;
  HRESULT RemoveDimension(const QORIDrwDimDimension_var& member) override;
  HRESULT GetBaseDimension(QORIDrwDimDimension_var& member) override;
  HRESULT SetOffset(double offset) override;
  HRESULT SetOffsetMode(QORDrwSystOffsetMode mode) override;
  HRESULT Reset() override;
  HRESULT SetValueAlignmentData(QORDrwSystValueAlignment mode, double offset) override;

  const SystemMembers& GetMembers();
  void SetDue();
  void LineUpIfDue();

 private:
  // S_FALSE: it was there. S_OK with no engine: systems of this type have none. A new member is listed already, but has
  // no place yet; one that leaves is listed no more, but has its place still.
  HRESULT EnsureEngine(const QORIDrwDimDimension_var& joining = nullptr,
                       const QORIDrwDimDimension_var& leaving = nullptr);

  std::unique_ptr<QORDrwSystemEngine> engine_;
  bool isDue_ = false;  // members have come, left or changed since the lines were laid out
};
QOR_BOA(QORDrwDimSystemLineUp, QORIDrwDimLineUp)

namespace {

void LineUpWaiting(const QORBaseUnknown_var& system) { LineUpIfDue(system); }

// Only a stacked system has an offset and an offset mode between its lines; for other types these
// keep the defaults of SystemLayout.
SystemLayout ReadLayout(const QORIDrwDimSystem_var& system, QORDrwDimSystemType type) {
  SystemLayout layout;
  const QORIDrwDimSystemPro_var settings = system;
  settings->GetValueAlignment(layout.valueAlignment);
  settings->GetValueOffset(layout.valueOffset);
  const QORIDrwStackedDimSystem_var stacked = system;
  if (type != DimSystemStacked || !stacked) return layout;
  // A getter may answer S_FALSE and still have overwritten its argument with zero, so anything but
  // S_OK puts the default back.
  const SystemLayout unset = layout;
  if (stacked->GetOffsetMode(layout.offsetMode) != S_OK) layout.offsetMode = unset.offsetMode;
  if (stacked->GetOffset(layout.offset) != S_OK) layout.offset = unset.offset;
  return layout;
}

// Where the lines are laid out from, by its place in the list: the lines alone don't tell it when one of them was put
// aside, or has outgrown another.
constexpr const char* LowestProperty = "LowestMember";
// The view units for a millimetre on paper that they are laid out for.
constexpr const char* ScaleProperty = "LaidOutScale";

// Gives nothing when the property can't be read or what it holds doesn't come out as a T, so that
// callers can tell "never stored" from a stored zero.
template <class T>
std::optional<T> Recall(const QORIDrwDimSystem_var& system, const char* property) {
  CORBAAny stored;
  T value{};
  const bool isKnown = SUCCEEDED(QORIProperty_var(system)->GetProperty(property, stored)) && stored.Get(value);
  return isKnown ? std::optional(value) : std::nullopt;
}

// A value that is there already isn't written again, so that a layout which changes nothing leaves
// the properties alone.
template <class T>
void Remember(const QORIDrwDimSystem_var& system, const char* property, T value) {
  if (Recall<T>(system, property) == value) return;
  CORBAAny stored;
  stored.Set(value);
  QORIProperty_var(system)->SetProperty(property, stored);
}

// The stored place counts in the present list. With three members the places 0 to 2 are good; a
// stored 3, or nothing stored (-1), gives null.
QORIDrwDimDimension_var FindLowest(const QORIDrwDimSystem_var& system) {
  const SystemMembers members = GetMembers(system);
  const int place = Recall<int>(system, LowestProperty).value_or(-1);
  return place >= 0 && place < std::ssize(members) ? members[place] : QORIDrwDimDimension_var();
}

void RememberLayout(const QORIDrwDimSystem_var& system, const QORIDrwDimDimension_var& lowest) {
  if (!lowest) return;
  const SystemMembers members = GetMembers(system);
  // A lowest member that isn't listed gives the list's size as its place: 4 in a list of four,
  // which FindLowest answers with null for that list.
  Remember(system, LowestProperty, static_cast<int>(std::ranges::find(members, lowest) - members.begin()));
  Remember(system, ScaleProperty, GetInverseViewScale(lowest));
}

}  // namespace

HRESULT QORDrwDimSystemLineUp::EnsureEngine(const QORIDrwDimDimension_var& joining,
                                            const QORIDrwDimDimension_var& leaving) {
  if (engine_) return S_FALSE;
  const QORIDrwDimSystem_var system = GetImpl();
  const QORIDrwDimSystemPro_var settings = GetImpl();
  QORDrwDimSystemType type;
  if (!system || !settings || FAILED(system->GetSystemType(&type))) return E_FAIL;
  // The :: is needed: the method of the same name hides the function that reads the stored list.
  SystemMembers members = ::GetMembers(system);
  // The engine must not know the new member yet. It would otherwise take it for one that has its
  // place, and AddDimension there would neither choose its angle sector nor put it on the first
  // line.
  std::erase(members, joining);
  // The engine must still know the one that leaves: if it was the lowest, its lines are kept there
  // as the place from which the others are laid out.
  if (leaving && std::find(members.begin(), members.end(), leaving) == members.end()) members.push_back(leaving);
  engine_ = QORDrwSystemEngine::Create(members, type, ReadLayout(system, type));
  unsigned char hasFunnels = 0;
  settings->GetAddFunnel(hasFunnels);
  if (!engine_) return S_OK;
  // Fails in a system without a common origin. That is no error here, so the result isn't looked
  // at.
  engine_->AddFunnel(hasFunnels != 0);
  engine_->SetLowest(FindLowest(system));
  return S_OK;
}

// With a point, the base member's line is moved there first and the others follow; with null, the
// lines are laid out from where the lowest one stands.
HRESULT QORDrwDimSystemLineUp::LineUp(const QORMathPoint2D* point) {
  if (point && !AreFinite(*point)) return E_INVALIDARG;
  EnsureEngine();
  // Cleared before anything moves, so that a SetDue that comes during the layout counts for
  // another run.
  const bool wasDue = std::exchange(isDue_, false);
  if (!engine_) return E_FAIL;
  const QORPostponed::Scope once;
  if (wasDue) ArrangeMembersSoon(GetImpl());  // who stays may have room now, and isn't built for that
  const BuiltInPlace built(engine_->GetMembers());
  QORIDrwDimDimension_var base;
  if (point && SUCCEEDED(engine_->GetBaseDimension(base))) {
    // The order matters: the member is moved, then refreshed, and only then made the lowest.
    // SetLowest also drops lines kept from a member that has left, so that the first offset is
    // read from this one.
    base->MoveDimensionLine(*point, DimSectorKept);
    RefreshProperties(base);
    engine_->SetLowest(base);
  }
  const HRESULT result = engine_->LineUp();
  // Stored so that an engine made after a Reset starts from the same line, and so that
  // LineUpForScale knows the scale that was used.
  RememberLayout(GetImpl(), engine_->GetLowest());
  return result;
}

HRESULT QORDrwDimSystemLineUp::AlignValues() {
  EnsureEngine();
  return engine_ ? engine_->AlignValues() : E_FAIL;
}

// Needs no layout that works: where none can be computed, the base is the first member of the
// list. On failure the point is left reset, not as the caller passed it.
HRESULT QORDrwDimSystemLineUp::GetBaseValuePosition(QORMathPoint2D& point) {
  point = {};
  QORIDrwDimDimension_var base;
  if (FAILED(GetBaseDimension(base))) return E_FAIL;
  point = GetValuePosition(base);
  return S_OK;
}

// Only notes the flag; funnels are fitted at the end of the next layout. The engine refuses it in
// a system without a common origin.
HRESULT QORDrwDimSystemLineUp::AddFunnel(unsigned char flag) {
  EnsureEngine();
  return engine_ ? engine_->AddFunnel(flag != 0) : E_FAIL;
}

// The engine gives the member a first place at once, while the layout of the whole system is
// postponed by LineUpSoon.
HRESULT QORDrwDimSystemLineUp::AddDimension(const QORIDrwDimDimension_var& member, unsigned char aboveHalfTurn) {
  if (!member) return E_FAIL;
  EnsureEngine(member);
  if (!engine_) return E_FAIL;
  QORPostponed::Announce(GetImpl());  // others may come with it: who adds them tells when all are there
  LineUpSoon(GetImpl());
  const BuiltInPlace built({member});
  return engine_->AddDimension(member,
                               aboveHalfTurn ? QORDrwSystemEngine::AboveHalfTurn : QORDrwSystemEngine::UpToHalfTurn);
}

HRESULT QORDrwDimSystemLineUp::RemoveDimension(const QORIDrwDimDimension_var& member) {
  EnsureEngine(nullptr, member);
  const HRESULT result = engine_ ? engine_->RemoveDimension(member) : E_FAIL;
  // Done whatever the engine answered, as is the request for a new layout that follows.
  HideInnerSymbol(member);
  LineUpSoon(GetImpl());
  return result;
}

HRESULT QORDrwDimSystemLineUp::GetBaseDimension(QORIDrwDimDimension_var& member) {
  EnsureEngine();
  return engine_ ? engine_->GetBaseDimension(member) : E_FAIL;
}

// No line moves yet: the offset is used by the next layout. The engine refuses it where all
// members share one line.
HRESULT QORDrwDimSystemLineUp::SetOffset(double offset) {
  if (!AreFinite(offset)) return E_INVALIDARG;
  EnsureEngine();
  return engine_ ? engine_->SetOffset(offset) : E_FAIL;
}

// Unlike SetOffset, this lays the lines out at once, so an offset set before it takes effect too.
HRESULT QORDrwDimSystemLineUp::SetOffsetMode(QORDrwSystOffsetMode mode) {
  EnsureEngine();
  return engine_ ? engine_->SetOffsetMode(mode) : E_FAIL;
}

// The next call that needs the engine reads members and settings afresh. A layout still postponed
// then finds nothing due and does nothing.
HRESULT QORDrwDimSystemLineUp::Reset() {
  engine_.reset();
  isDue_ = false;
  return S_OK;
}

const SystemMembers& QORDrwDimSystemLineUp::GetMembers() {
  // Something to refer to where there is no engine. Otherwise the result belongs to the engine, so
  // don't hold it across a Reset.
  static const SystemMembers none;
  EnsureEngine();
  return engine_ ? engine_->GetMembers() : none;
}

// Marks the feature as out of date only the first time; LineUpIfDue marks it up to date again.
void QORDrwDimSystemLineUp::SetDue() {
  if (isDue_) return;
  isDue_ = true;
  QORISpecObject_var(GetImpl())->SetUpToDate(0);
}

void QORDrwDimSystemLineUp::LineUpIfDue() {
  QORPostponed::LetGo(GetImpl());
  if (!isDue_) return;
  FollowFirstMember(::GetMembers(GetImpl()));  // also where lines are free
  // This clears isDue_, so a second call without a new SetDue stops above.
  LineUp(nullptr);
  QORISpecObject_var(GetImpl())->SetUpToDate(1);
}

// The engine's list comes first since it can differ from the stored one while a member joins or
// leaves. Asking for it makes the engine if there is none. The caller gets a copy, which outlives
// a Reset.
SystemMembers GetLaidOutMembers(const QORIDrwDimSystem_var& system) {
  auto* const layout = QORExtensionOf<QORDrwDimSystemLineUp>(system);
  if (layout && !layout->GetMembers().empty()) return layout->GetMembers();
  return GetMembers(system);  // some kinds have no layout
}

// The distance between lines is the offset times the inverse view scale: 7 is 14 units at 2 but 28
// at 4, so lines laid out for 2 are wrong at 4. With the same scale nothing moves; with no scale
// or lowest member stored, the lines are laid out.
void LineUpForScale(const QORIDrwDimSystem_var& system) {
  const QORIDrwDimDimension_var lowest = FindLowest(system);
  if (!lowest || Recall<double>(system, ScaleProperty) != GetInverseViewScale(lowest))
    QORIDrwDimLineUp_var(system)->LineUp(nullptr);
}

void LineUpSoon(const QORIDrwDimSystem_var& system) {
  auto* const layout = QORExtensionOf<QORDrwDimSystemLineUp>(system);
  if (!layout) return;
  // Must come before Do: a call that finds isDue_ unset does nothing.
  layout->SetDue();
  QORPostponed::Do(system, LineUpWaiting);
}

void LineUpIfDue(const QORIDrwDimSystem_var& system) {
  if (auto* const layout = QORExtensionOf<QORDrwDimSystemLineUp>(system)) layout->LineUpIfDue();
}

HRESULT QORDrwDimSystemLineUp::SetValueAlignmentData(QORDrwSystValueAlignment mode, double offset) {
  if (!AreFinite(offset)) return E_INVALIDARG;
  const HRESULT ensured = EnsureEngine();
  // The caller must have stored both values already, since a new engine takes them from there and
  // not from the arguments. S_OK without an engine also returns here, so a type without layout
  // counts as success. S_FALSE means that engine_ is set.
  if (ensured != S_FALSE) return ensured;  // a new one has read them
  return engine_->SetValueAlignmentData(mode, offset, SystemLayout::BoxMiddle);
}

// A local copy of a system has members of its own, in the order of the original's.
class QORDrwDimSystemForLocalRef : public QORImplements<QORIDrwForLocalRef> {
  QOR_CLASS(QORDrwDimSystemForLocalRef, QORIDrwForLocalRef, QORInterfaceExtension, "DrwDimSystem")

 public:
  // Members are paired by their place in the lists, so both must be equally long. It stops at the
  // first one that fails; those before it stay updated.
  HRESULT UpdateForLocalRef(const double* position, QORBaseUnknown* reference) override {
    const SystemMembers members = GetMembers(GetImpl()), originals = GetMembers(reference);
    if (!QORIDrwDimSystem_var(reference) || members.size() != originals.size()) return E_FAIL;
    for (std::size_t i = 0; i < members.size(); ++i) {
      const QORIDrwForLocalRef_var member = members[i];
      const QORIDrwDimDimension_var original = originals[i];
      if (FAILED(member->UpdateForLocalRef(position, original))) return E_FAIL;
    }
    return S_OK;
  }
};
QOR_BOA(QORDrwDimSystemForLocalRef, QORIDrwForLocalRef)
