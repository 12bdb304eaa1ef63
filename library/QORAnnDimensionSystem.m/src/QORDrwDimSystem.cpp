// The members of a dimension system.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/CumulatedDimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/OwnElements.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemRules.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"

class QORDrwDimSystem : public QORImplements<QORIDrwDimSystem> {
  QOR_CLASS(QORDrwDimSystem, QORIDrwDimSystem, QORInterfaceExtension, "DrwDimSystem")

 public:
  HRESULT AddDimension(QORBaseUnknown* element, QORIDrwDimDimension** member, QORMathPoint2D* position,
                       unsigned char aboveHalfTurn, int associative) override;
  HRESULT RemoveDimension(QORIDrwDimDimension* member) override;
  HRESULT GetDimensions(QORListValQORBaseUnknown_var& members) override;
  HRESULT GetSystemType(QORDrwDimSystemType* type) override;
  HRESULT GetBaseDimension(QORIDrwDimDimension** member) override;
  HRESULT Update(int flags) override;

 private:
  HRESULT Admit(const QORIDrwDimDimension_var& dimension, bool isFirst);
  HRESULT TakeIn(const QORIDrwDimDimension_var& dimension, bool isFirst);
  HRESULT TakeInShown(const QORIDrwDimDimension_var& dimension, bool isFirst);
};
QOR_BOA(QORDrwDimSystem, QORIDrwDimSystem)

// ------------------------------------------------------------------------------------------------------------------
// From one father to the other

namespace {

constexpr const char* MemberList = "DimensionList";

// The list in which a view or a detail holds its dimensions; null: it holds none.
const char* GetDimensionList(const QORISpecObject_var& father) {
  if (father && father->IsAKindOf("DrwDetail")) return "_FtrList";
  return father && father->IsAKindOf("DrwDressUp") ? MemberList : nullptr;
}

// Nobody hears of the dimension while it is on its way.
HRESULT MoveDimension(const QORISpecObject_var& dimension, const char* from, const QORISpecObject_var& father,
                      const char* to) {
  QORAnnModelToolbox::DispatchDelete(dimension);
  QORAnnModelToolbox::DeactivateComponent(dimension);
  const HRESULT result = dimension->ChangeFather(from, father, to);
  QORAnnModelToolbox::ActivateComponent(dimension);
  return result;
}

// Members share their extension lines, which only fit together when none of them slants. Once it is a member, nobody
// can change that any more. Answers how those of the dimension have slanted.
double SetSlant(const QORIDrwDimDimension_var& dimension, double degrees) {
  const QORIDrwDimExtensionLineLinear_var lines = dimension->GetExtensionLine();
  double before = 0;
  if (!lines || FAILED(lines->GetSlant(&before)) || before == degrees) return before;
  lines->SetSlant(degrees);
  MeasureAnew(dimension);
  return before;
}

bool SaysNothing(const QORIDrwDimDimension_var& dimension) {
  return std::abs(dimension->GetValue()->GetValue()) < GetDrwTolerance(DrwLength);
}

// Values that stood in the middle of their lines would cover each other where all lines are one.
bool CountsFromOrigin(const QORIDrwDimSystem_var& system) {
  QORDrwDimSystemType type = DimSystemBasic;
  return system && SUCCEEDED(system->GetSystemType(&type)) && type == DimSystemCumulated;
}

}  // namespace

HRESULT AttachToSystem(const QORISpecObject_var& system, const QORISpecObject_var& dimension) {
  if (AnnMissing(system) || AnnMissing(dimension)) return E_UNEXPECTED;
  const QORISpecObject_var father = dimension->GetFather();
  if (AnnMissing(father)) return E_UNEXPECTED;
  if (father == system) return S_FALSE;
  const char* const list = GetDimensionList(father);
  if (AnnFails(list != nullptr)) return E_UNEXPECTED;
  SetSlant(dimension, 0);  // that of a new one comes from its style
  const HRESULT result = MoveDimension(dimension, list, system, MemberList);
  if (SUCCEEDED(result) && CountsFromOrigin(system)) StartCumulating(dimension);
  QORAnnModelToolbox::DispatchModify(system);
  return result;
}

void CatchUp(const QORISpecObject_var& system) { system->Update(nullptr); }

HRESULT DetachFromSystem(const QORISpecObject_var& system, const QORISpecObject_var& dimension) {
  if (AnnMissing(system) || AnnMissing(dimension)) return E_UNEXPECTED;
  if (AnnFails(dimension->GetFather() == system)) return E_UNEXPECTED;
  const QORISpecObject_var father = system->GetFather();
  const char* const list = GetDimensionList(father);
  if (AnnMissing(father) || AnnFails(list != nullptr)) return E_UNEXPECTED;
  const HRESULT result = MoveDimension(dimension, MemberList, father, list);
  if (SUCCEEDED(result) && CountsFromOrigin(system)) StopCumulating(dimension);
  // The system may hold its updates back, and only releases those of its members.
  QORIDrwDimDimension_var(dimension)->EndMove();
  QORAnnModelToolbox::DispatchCreate(dimension);
  return result;
}

// ------------------------------------------------------------------------------------------------------------------
// Members

HRESULT QORDrwDimSystem::GetDimensions(QORListValQORBaseUnknown_var& members) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimSystemDimensionList(access);
  if (!key) return E_FAIL;
  for (int i = 1, count = access->GetListSize(key); i <= count; ++i)
    if (const QORBaseUnknown_var member = access->GetSpecObject(key, i)) members.Append(member);
  return S_OK;
}

// A first member gives the system its direction: it must have one. What another view shows can't be measured here.
HRESULT QORDrwDimSystem::Admit(const QORIDrwDimDimension_var& dimension, bool isFirst) {
  const QORIDrwEltInView_var system = GetImpl(), joining = dimension;
  if (!joining || !(joining->GetParentView() == system->GetParentView())) return E_FAIL;
  if (isFirst) {
    const int type = dimension->GetDimensionType();
    return type == DrwDimDistance || type == DrwDimDistanceOffset || type == DrwDimAngle ? S_OK : E_FAIL;
  }
  const auto rules = QORDrwSystemRules::CreateRules(GetImpl(), dimension);
  return rules ? rules->CheckRules() : E_FAIL;
}

// All members measure in the direction of the first one.
HRESULT QORDrwDimSystem::TakeIn(const QORIDrwDimDimension_var& dimension, bool isFirst) {
  const QORISpecObject_var system = GetImpl(), father = QORISpecObject_var(dimension)->GetFather();
  if (isFirst || father == system) {
    const HRESULT result = AttachToSystem(system, dimension);
    if (result == S_OK && CountsFromOrigin(system)) MeasureAnew(dimension);
    return result;
  }
  if (!GetDimensionList(father)) return E_FAIL;  // such as a member of another system: it stays as it is
  const QORIDrwDimSystemMdl_var model = system;
  const QORIDrwDimDimensionMdl_var joining = dimension;
  int measuring, representation;
  QORBaseUnknown_var element;
  double degrees;
  if (!joining || FAILED(model->GetDimLineOrientation(measuring, representation, element, degrees))) return E_FAIL;

  int formerMeasuring, formerRepresentation;
  QORBaseUnknown_var formerElement;
  double formerDegrees;
  joining->GetMeasuringModesAndOrientation(&formerMeasuring, &formerRepresentation, formerElement, &formerDegrees);
  OwnElements own(dimension->GetView());
  own.GiveTo(dimension);
  own.Add(formerElement);
  if (element) element = own.Copy(element);
  const bool wasMeasured = !joining->IsImpossibleUpdateColor(nullptr), saidNothing = SaysNothing(dimension);
  if (SUCCEEDED(joining->SetModesAndOrientation(measuring, representation, element, degrees)) &&
      SUCCEEDED(AttachToSystem(system, dimension))) {
    // Not everything can be measured in that direction: what lies square to it would say 0 from now on.
    MeasureAnew(dimension);
    const bool isLost = joining->IsImpossibleUpdateColor(nullptr) || (SaysNothing(dimension) && !saidNothing);
    if (!wasMeasured || !isLost) return S_OK;
    DetachFromSystem(system, dimension);
  }
  joining->SetModesAndOrientation(formerMeasuring, formerRepresentation, formerElement, formerDegrees);
  QORISpecObject_var(dimension)->Build();  // which also takes back the mark that it has got
  return E_FAIL;
}

// A hidden one isn't measured, and nobody would see that it can't be in that direction.
HRESULT QORDrwDimSystem::TakeInShown(const QORIDrwDimDimension_var& dimension, bool isFirst) {
  const QORIActivate_var activity = dimension;
  int isHidden = 0;
  if (activity) activity->GetInactivationFlag(&isHidden);
  if (isHidden) activity->Activate();
  const HRESULT taken = TakeIn(dimension, isFirst);
  if (isHidden) activity->Deactivate();
  return taken;
}

HRESULT QORDrwDimSystem::AddDimension(QORBaseUnknown* element, QORIDrwDimDimension** member, QORMathPoint2D* position,
                                      unsigned char aboveHalfTurn, int associative) {
  if (!element || !member || *member) return E_INVALIDARG;
  const QORIDrwDimLineUp_var layout = GetImpl();
  const QORIDrwEltInView_var inView = GetImpl();
  if (AnnMissing(layout) || AnnMissing(inView) || AnnMissing(inView->GetParentView())) return E_UNEXPECTED;

  const bool isFirst = !GetFirstMember(this);
  QORIDrwDimDimension_var joining = element;
  if (joining) {
    const HRESULT admitted = Admit(joining, isFirst);
    if (FAILED(admitted)) return admitted;
    const double slant = SetSlant(joining, 0);
    // Along another direction a driving one would move what it measures. It drives again if nothing moves by that.
    const QORICst_var constraint = joining;
    const bool isDriving = !isFirst && constraint && constraint->GetMode() == QORCstVal_Mode_Constrained;
    if (isDriving) constraint->SetMode(QORCstVal_Mode_Measured);
    const HRESULT taken = TakeInShown(joining, isFirst);
    if (isDriving) constraint->SetMode(QORCstVal_Mode_Constrained);
    if (FAILED(taken)) {
      SetSlant(joining, slant);
      return E_FAIL;
    }
  } else {
    const QORIDrwDimSystemMdl_var model = GetImpl();
    SystemReference reference;
    if (isFirst || !position || AnnMissing(model) ||
        FAILED(model->GetNewDimensionReference(reference.element, &reference.point, position)))
      return E_FAIL;
    const HRESULT created =
        CreateSystemMember(GetImpl(), reference, element, *position, AnnPickElement, associative, joining);
    if (FAILED(created)) return created;
  }
  LayOutNewMember(layout, joining, aboveHalfTurn, member);
  return S_OK;
}

void LayOutNewMember(const QORIDrwDimLineUp_var& layout, const QORIDrwDimDimension_var& joining,
                     unsigned char aboveHalfTurn, QORIDrwDimDimension** member) {
  layout->AddDimension(joining, aboveHalfTurn);
  joining->BeginMove();
  joining->AddRef();
  *member = joining;
}

HRESULT QORDrwDimSystem::RemoveDimension(QORIDrwDimDimension* member) {
  const QORIDrwDimDimension_var leaving = member;
  if (AnnMissing(leaving)) return E_INVALIDARG;
  const QORIDrwDimLineUp_var layout = GetImpl();
  if (AnnMissing(layout)) return E_UNEXPECTED;
  CatchUp(GetImpl());
  const bool wasFirst = GetFirstMember(this) == leaving;
  // The layout remembers what it answers now. Without the member it couldn't tell any more.
  QORIDrwDimDimension_var base;
  layout->GetBaseDimension(base);
  const HRESULT result = DetachFromSystem(GetImpl(), leaving);
  if (FAILED(result)) return result;
  if (wasFirst) LeadAnew(GetImpl());  // before the others are laid out along the next one
  layout->RemoveDimension(leaving);
  MeasureOnItsOwn(leaving);
  return result;
}

// ------------------------------------------------------------------------------------------------------------------
// What the model and the layout know

HRESULT QORDrwDimSystem::GetSystemType(QORDrwDimSystemType* type) {
  if (!type) return E_INVALIDARG;
  *type = DimSystemBasic;
  const QORIDrwDimSystemMdl_var model = GetImpl();
  return model ? model->GetSystemType(*type) : E_FAIL;
}

HRESULT QORDrwDimSystem::GetBaseDimension(QORIDrwDimDimension** member) {
  if (!member) return E_INVALIDARG;
  *member = nullptr;
  const QORIDrwDimLineUp_var layout = GetImpl();
  QORIDrwDimDimension_var base;
  if (!layout || FAILED(layout->GetBaseDimension(base)) || !base) return E_FAIL;
  base->AddRef();
  *member = base;
  return S_OK;
}

HRESULT QORDrwDimSystem::Update(int flags) {
  constexpr int aligns = 1, places = 2;
  const QORIDrwDimLineUp_var layout = GetImpl();
  if (!layout) return E_FAIL;
  const bool isPlaced = !(flags & places) || SUCCEEDED(layout->LineUp(nullptr));
  const bool isAligned = !(flags & aligns) || SUCCEEDED(layout->AlignValues());
  return isPlaced && isAligned ? S_OK : E_FAIL;
}
