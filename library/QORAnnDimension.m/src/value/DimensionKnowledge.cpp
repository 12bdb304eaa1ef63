// How rules see a dimension: its kind, its value, what it measures, and the parameters behind it.
#include <algorithm>
#include <vector>

#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/error.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnInstanceAdapter.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// Answers rules by name through MakeValue, which builds a fresh volatile parameter for each
// question, and shows visitors the parameter kept on the dimension. Both take their numbers from
// the shown value, so a rule and a formula agree on it once PublishShownValue has run.
class QOREDrwDimensionInstance : public QORAnnInstanceAdapter {
  QOR_CLASS(QOREDrwDimensionInstance, QORBaseUnknown, QORDataExtension, "DrwDimension")

 protected:
  QORUnicodeString GetKnowledgeTypeName() const override { return "DrwDimension"; }
  QORIValue* DoGetSpecificValue(const QORUnicodeString& name) override;
  // The value, and what drives the dimension.
  HRESULT DoVisitSpecific(QORIVisitor* visitor, int mode) override;
};
QOR_TIE(QOREDrwDimensionInstance, QORIParmPublisher, QORIInstance, QORIInstanceAttributes)

namespace {

// Null for kinds that rules don't know.
const char* GetFamily(int type) {
  if (type == DrwDimDistance || type == DrwDimDistanceOffset) return "DrwDimDistance";
  if (type == DrwDimLength || type == DrwDimDistanceMin || IsCurvedLength(type)) return "DrwDimLength";
  if (type == DrwDimAngle || type == DrwDimAngleArc) return "DrwDimAngle";
  if (IsOfRadiusFamily(type)) return "DrwDimRadius";
  if (IsOfDiameterFamily(type)) return "DrwDimDiameter";
  return type == DrwDimChamfer ? "DrwDimChamfer" : nullptr;
}

// What the analysis of a dimension finds, as rules name it. No dimension is tied to another element.
constexpr int Never = -1;
// MakeValue looks names up here, so a further finding needs only a row. Never is a number looked
// up like the others, without a case of its own.
constexpr struct {
  const char* name;
  int analysis;
} Findings[] = {{"DimOnGenItemsAttr", DimOnGenItems},
                {"DimUnUpdatableAttr", UnUpdatableDim},
                {"DimFakeAttr", FakeDim},
                {"DimDrivingAttr", DrivingDim},
                {"DimTrueAttr", TrueDim},
                {"Dim3DDriveableAttr", Dim3DDrivable},
                {"Dim3DDrivedAttr", Dim3DDrived},
                {"HavingAssocElem", Never}};

// Also of a chamfer whose angle comes first.
bool IsAngle(const QORIDrwDimDimension_var& dimension) { return IsLengthOrAngleDim(dimension) == DimOfAngle; }

// In metres or radians, as parameters have it.
double GetShownNumber(const QORIDrwDimDimension_var& dimension) {
  // Shown lengths are in millimetres: 25 becomes 0.025. Angles pass unchanged.
  const double shown = GetShownValue(dimension);
  return IsAngle(dimension) ? shown : ConvertFeatureToMKS(DimUnitMillimetre, shown);
}

QOROwnParameter GetValueParameter(const QORIDrwDimDimension_var& dimension) {
  using Keys = QORKeySetDraftCatalog;
  // An angle without an angle parameter falls back to the length parameter, so the result may have
  // to be tested by the caller.
  if (IsAngle(dimension))
    if (const QOROwnParameter angle(dimension, Keys::GetKeyDrwDimensionValueAsAngle()); angle) return angle;
  return QOROwnParameter(dimension, Keys::GetKeyDrwDimensionValueAsLength());
}

// Names are tried in turn: the kind, the value, then the findings. Null means that the name is
// unknown, that the kind has no family, or that the dimension has no value.
QORINzkParm_var MakeValue(const QORIDrwDimDimension_var& dimension, const QORUnicodeString& name) {
  const QORINzkParmFactory_var factory = QORParmDictionary::GetVolatileFactory();
  const int type = dimension->GetDimensionType();
  if (name == "DimensionType") {
    const char* family = GetFamily(type);
    return family ? factory->CreateString(name, family) : QORINzkParm_var();
  }
  if (name == "DimensionValue") {
    // GetShownNumber reads through the value without a test, so this one has to come first.
    if (!dimension->GetValue()) return nullptr;
    const double shown = GetShownNumber(dimension);
    return IsAngle(dimension) ? factory->CreateAngle(name, shown) : factory->CreateLength(name, shown);
  }
  const auto finding = std::ranges::find_if(Findings, [&](const auto& each) { return name == each.name; });
  if (finding == std::end(Findings)) return nullptr;
  // The analysis runs only once the name is known to be a finding, so a wrong name doesn't cost
  // one.
  QORRawCollint found;
  QORAnnServices::GetAnalysisType(dimension, found, QORAnnServices::ReadStatus);
  return factory->CreateBoolean(name, found.Locate(finding->analysis) ? QORNzk::True : QORNzk::False);
}

}  // namespace

QORIValue* QOREDrwDimensionInstance::DoGetSpecificValue(const QORUnicodeString& name) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return nullptr;
  const QORIValue_var value = MakeValue(dimension, name);
  // The smart pointer releases its reference when this method returns. The extra one keeps the
  // parameter alive and belongs to the caller.
  if (value) value->AddRef();
  return value;
}

HRESULT QOREDrwDimensionInstance::DoVisitSpecific(QORIVisitor* visitor, int) {
  if (AnnMissing(visitor)) return E_INVALIDARG;
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIParmSelector_var selector = GetImpl();
  if (AnnMissing(dimension) || AnnMissing(selector)) return E_UNEXPECTED;
  const HRESULT result = visitor->Visit(GetValueParameter(dimension).Ask());
  const QORINzkParm_var driving = selector->GetParameter();
  // The driving parameter is visited after the value. Where there is one, its visit gives the
  // result and that of the first visit is dropped.
  return driving ? visitor->Visit(driving) : result;
}

// The dimension must have a value, since nothing is tested here. The factor depends on kind and
// symmetry mode: with a factor of 2, a stored 10 is shown as 20.
double GetShownValue(const QORIDrwDimDimension_var& dimension) {
  return GetShownFactor(dimension->GetDimensionType(), dimension->GetSymmetryMode()) *
         dimension->GetValue()->GetValue();
}

namespace {

void Publish(const QOROwnParameter& parameter, double value) {
  // Writing an equal value is skipped, so that what follows the parameter isn't stirred for
  // nothing. The comparison is exact, so even a tiny difference is written.
  if (parameter.AsReal() != value) parameter.Valuate(value);
}

// A chamfer has a length and an angle. Whichever it shows first, a text may quote the other one.
void PublishOtherOfChamfer(const QORIDrwDimDimension_var& dimension) {
  using Keys = QORKeySetDraftCatalog;
  const bool isAngleFirst = IsAngle(dimension);
  const QOROwnParameter other(
      dimension, isAngleFirst ? Keys::GetKeyDrwDimensionValueAsLength() : Keys::GetKeyDrwDimensionValueAsAngle());
  QORListValQORBaseUnknown_var measured;  // length and angle
  if (const QORIDimCst_var constraint = dimension->GetDimCst()) constraint->GetParameters(measured);
  // The list counts from 1. When the angle comes first the other one is the length, entry 1;
  // otherwise it is the angle, entry 2. Without a constraint the list stays empty and nothing is
  // published.
  const QORINzkParm_var value = measured.Size() < 2 ? QORBaseUnknown_var() : measured[isAngleFirst ? 1 : 2];
  if (other && value) Publish(other, value->GetValue()->AsReal());
}

// The parameters that somebody has asked for.
std::vector<QORISpecObject_var> ListMadeValues(const QORIDrwDimDimension_var& dimension) {
  using Keys = QORKeySetDraftCatalog;
  std::vector<QORISpecObject_var> values;
  for (const QORISpecAttrKey_var& key :
       {Keys::GetKeyDrwDimensionValueAsLength(), Keys::GetKeyDrwDimensionValueAsAngle()})
    if (const QORISpecObject_var value = QOROwnParameter(dimension, key).GetMade()) values.push_back(value);
  return values;
}

}  // namespace

// True if something uses the dimension itself or one of its existing value parameters; a use of
// the parameter alone is enough.
bool IsFollowed(const QORIDrwDimDimension_var& dimension) {
  return QORDftModelToolbox::IsUsed(dimension) ||
         std::ranges::any_of(ListMadeValues(dimension), QORDftModelToolbox::IsUsed);
}

void TellTextsThatQuote(const QORIDrwDimDimension_var& dimension) {
  std::vector<QORISpecObject_var> values = ListMadeValues(dimension);
  // The list grows while it is walked, hence an index: push_back may move the elements and would
  // break iterators. If a formula sets P from the value, P joins the list and a later round finds
  // the texts that quote P.
  for (std::size_t i = 0; i < values.size(); ++i) {
    QORListValQORISpecAttribute_var links, pieces;
    QORISpecObject_var(values[i])->ListPointing(links);
    for (const QORISpecAttribute_var& link : links) {
      const QORINzkRelation_var formula = link->GetOwner();
      if (!formula) continue;
      QORISpecObject_var(formula)->ListPointing(pieces);
      // A parameter of a user that follows the value may be quoted in place of that.
      const QORISpecObject_var driven = formula->GetOutput();
      // A parameter already in the list isn't added again. Without this test, formulas that lead
      // back to one another would keep the loop running for ever.
      if (driven && std::ranges::find(values, driven) == values.end()) values.push_back(driven);
    }
    for (const QORISpecAttribute_var& link : pieces)
      if (const QORIDrwSubText_var piece = link->GetOwner())
        QORAnnModelToolbox::DispatchModify(QORISpecObject_var(piece)->GetFather());
  }
}

void PublishShownValue(const QORIDrwDimDimension_var& dimension) {
  QORTry("The parameter of a dimension", [&] {
    // The parameter gets the same number that rules read as DimensionValue, because both come from
    // GetShownNumber. A chamfer then publishes its second measure from the constraint,
    // independently of whether the first parameter was there.
    const QOROwnParameter parameter = GetValueParameter(dimension);
    if (!AnnMissing(parameter)) Publish(parameter, GetShownNumber(dimension));
    if (dimension->GetDimensionType() == DrwDimChamfer) PublishOtherOfChamfer(dimension);
  });
}
