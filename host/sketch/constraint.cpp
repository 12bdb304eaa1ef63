/*
 * Keeps the constraints of drawings and parts: what they tie together, their values, and whether
 * those values follow the geometry or drive it. QORConstraintRecord reads and writes the fields of
 * one constraint feature, and QORConstraint answers the interfaces from it. An update first brings
 * the views that show the elements up to date, then either measures and stores the result or, for
 * a driving constraint, hands the work to QORDriveConstraint. The factories on a view make the
 * feature, its kind and its mode first, then link the elements and store values. The remaining
 * classes answer questions about sketch elements and let a view hold constraints and blocs as its
 * children.
 */
#include "host/sketch/constraint.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include "host/drawing/edit.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/view.h"
#include "host/features/unmarked.h"
#include "host/knowledge/formulas.h"
#include "host/knowledge/parameter.h"
#include "host/part/brep_access.h"
#include "host/runtime/is_there.h"
#include "host/sketch/dimsolver.h"
#include "host/sketch/solve.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"

// ---------------------------------------------------------------------------------------------------- The record

namespace {

// Ties a constraint kind to its shown text and to the names of its parameters.
struct KindRow {
  int kind;
  const char* text;
  std::vector<const char*> parameters;  // angles end with that word
};
// The order of the names is the order of the stored values, because SetValues writes by position.
// For a chamfer the first value goes to Length, the second to Angle and the third to SecondLength.
// A kind without a row has no text, gets no parameters and can't be made by MakeConstraint.
const KindRow Kinds[] = {
    {CstDistance, "Distance", {"Length"}},
    {CstLength, "Length", {"Length"}},
    {CstAngle, "Angle", {"Angle"}},
    {Cst8, "Radius", {"Radius"}},
    {CstRadius, "Radius", {"Radius"}},
    {CstChamfer3, "Chamfer", {"Length", "Angle", "SecondLength"}},
    {CstChamfer2, "Chamfer", {"Length", "Angle", "SecondLength"}},
    {CstConeAngle, "ConeAngle", {"Angle"}},
};

// Null for a kind without a row, which MakeParameters and MakeConstraint take as the sign to do
// nothing.
const KindRow* FindKind(int kind) {
  const auto row =
      std::find_if(std::begin(Kinds), std::end(Kinds), [kind](const KindRow& r) { return r.kind == kind; });
  return row == std::end(Kinds) ? nullptr : &*row;
}

QORAttributeKey* ValueKey() {
  static QORAttributeKey* const key = QORAttributeKey::Get("Value", tk_list, tk_feature);
  return key;
}

// The place of an attribute in the lists of names and values, from 0; behind the end when it was never set.
std::size_t PlaceOf(const QORFeatureAttribute& names, const QORUnicodeString& name) {
  // A value that holds no text matches no name, so it is passed over.
  const auto isIt = [&name](const QORFeatureValue& value) {
    const std::u16string* text = value.GetText();
    return text && *text == name.View();
  };
  return std::find_if(names.values.begin(), names.values.end(), isIt) - names.values.begin();
}

}  // namespace

QORUnicodeString QORConstraintRecord::GetKindText(int kind) {
  const KindRow* row = FindKind(kind);
  return row ? row->text : "";
}

// Null when the record has no list of elements. Whoever calls this has to test for it, as the
// methods below do.
const QORFeatureAttribute* QORConstraintRecord::FindElements() const {
  static const QORAttributeKey* const key = QORAttributeKey::Get("elts", tk_list, tk_feature);
  return fields_.Record().Find(*key);
}

// Counts from 1, as SetElement does, so GetElement(1) is the first thing measured.
QORBaseUnknown_var QORConstraintRecord::GetElement(int index) const {
  const QORFeatureAttribute* elements = FindElements();
  return QORFeature::Target(elements ? elements->At(index) : nullptr);
}

// An empty or lost link still gets its entry, so entry i here is the element that GetElement(i +
// 1) gives. GetMeasured relies on these places.
std::vector<QORBaseUnknown_var> QORConstraintRecord::GetElements() const {
  std::vector<QORBaseUnknown_var> elements;
  if (const QORFeatureAttribute* stored = FindElements()) {
    elements.reserve(stored->values.size());
    for (const QORFeatureValue& value : stored->values) elements.push_back(QORFeature::Target(&value));
  }
  return elements;
}

// An empty place is allowed and an empty list counts as complete. What fails is a missing list, or
// a link whose element can't be resolved any more.
bool QORConstraintRecord::IsComplete() const {
  const QORFeatureAttribute* elements = FindElements();
  if (!elements) return false;
  return std::all_of(elements->values.begin(), elements->values.end(), [](const QORFeatureValue& value) {
    return value.IsNothing() || QORResolveElement(QORFeature::Target(&value));
  });
}

// Names and values stand in two parallel lists: the place of the name in AttrNames is the place of
// its value in AttrValues. A name that was never set, or that has no value at its place, reads as
// empty text.
QORUnicodeString QORConstraintRecord::GetAttribute(const QORUnicodeString& name) const {
  const QORFeatureAttribute* names = fields_.Record().Find("AttrNames");
  const QORFeatureAttribute* values = fields_.Record().Find("AttrValues");
  if (!names || !values) return "";
  const std::size_t place = PlaceOf(*names, name);
  return place < values->values.size() ? QORValueAs<std::u16string>(&values->values[place]).c_str() : u"";
}

// With the names {A, B}, setting B finds place 1 and changes value 2, since ChangeValue counts
// from 1. Setting C finds place 2, the size of the list, so C and its value are both added behind
// the last with index 0. Both lists have to grow together, or later values would be read under the
// wrong names.
void QORConstraintRecord::SetAttribute(const QORUnicodeString& name, const QORUnicodeString& value) const {
  const QORFeatureAttribute* names = fields_.Record().Find("AttrNames");
  const QORFeatureAttribute* values = fields_.Record().Find("AttrValues");
  if (!names || !values) return;
  const std::size_t place = PlaceOf(*names, name);
  // Decided before the name is added, because the list of names is longer afterwards and the
  // comparison would no longer hold.
  const bool isNew = place == names->values.size();
  if (isNew) fields_.Record().ChangeValue(*names->key, 0, std::u16string(name.View()));
  fields_.Record().ChangeValue(*values->key, isNew ? 0 : static_cast<int>(place) + 1, std::u16string(value.View()));
}

// Places that give no parameter are left out, so the result can be shorter than the stored list.
std::vector<QOROwnParameter> QORConstraintRecord::ListParameters() const {
  std::vector<QOROwnParameter> parameters;
  const QORFeatureAttribute* stored = fields_.Record().Look(*ValueKey());
  for (int i = 1; i <= static_cast<int>(stored ? stored->values.size() : 0); ++i)
    if (const QOROwnParameter parameter(&fields_.Record(), ValueKey(), i); parameter) parameters.push_back(parameter);
  return parameters;
}

std::vector<double> QORConstraintRecord::GetValues() const {
  std::vector<double> values;
  for (const QOROwnParameter& parameter : ListParameters()) values.push_back(parameter.GetStoredValue());
  return values;
}

// Writes as many values as there are both values and parameters: one value for a chamfer changes
// its Length and leaves the other two. An empty list changes no value, which is how Build keeps
// the old ones when nothing can be measured. A failed write doesn't stop the others, and the last
// failure is returned.
HRESULT QORConstraintRecord::SetValues(const std::vector<double>& values) const {
  const QORFeatureAttribute* stored = fields_.Record().Look(*ValueKey());
  // The parameters are made at the first write. Reading through GetValues makes none and gives an
  // empty list until then.
  if (stored && !stored->isValued) MakeParameters();
  // Listed after MakeParameters, so that new parameters get their values in the same call.
  const std::vector<QOROwnParameter> parameters = ListParameters();
  HRESULT result = S_OK;
  for (std::size_t i = 0; i < std::min(values.size(), parameters.size()); ++i)
    if (const HRESULT written = parameters[i].SetStoredValue(values[i]); FAILED(written)) result = written;
  return result;
}

// IsMade is asked first because GetMade is followed straight to its feature. Parameters that
// aren't made can't make the answer true.
bool QORConstraintRecord::FollowsItself() const {
  return std::ranges::any_of(ListParameters(), [](const QOROwnParameter& parameter) {
    return parameter.IsMade() && QORFollowsItself(*QORFeature::Of(parameter.GetMade()));
  });
}

// The first parameter that is made decides, and those behind it aren't asked.
std::vector<QORVar<QORFeature>> QORConstraintRecord::ListInputs() const {
  for (const QOROwnParameter& parameter : ListParameters())
    if (parameter.IsMade()) return QORListInputs(*QORFeature::Of(parameter.GetMade()));
  return {};
}

// Adds one parameter for each name of the kind, starting at 0. Angle becomes an angle and the
// other names become lengths, so a chamfer gets a length, an angle and a length. Nothing is made
// for a kind without a row or for a record outside a container.
void QORConstraintRecord::MakeParameters() const {
  const KindRow* row = FindKind(GetKind());
  if (!row || !fields_.Record().GetContainer()) return;
  for (const char* name : row->parameters)
    QOROwnParameter::Add(&fields_.Record(), ValueKey(),
                         std::string_view(name) == "Angle" ? QOROwnParameter::Angle : QOROwnParameter::Length, name, 0);
}

// A constraint without a stored mode counts as measured, so it doesn't drive its elements by
// default.
QORUnicodeString QORConstraintRecord::GetMode() const {
  const QORUnicodeString mode = fields_.GetText("Mode");
  return mode.IsNull() ? QORCstVal_Mode_Measured : mode;
}

// Callers take null to mean that the constraint belongs to a part, and then measure it with
// MeasureInPart.
QORIView_var QORConstraintRecord::GetView() const { return QORIDrwEltInView_var(&fields_.Record())->GetParentView(); }

// Sorts the stored elements into those that are measured and the direction to measure along. A
// length measures one element, so in {line, axis} the axis at place 2 is a direction. A distance
// measures two, so an axis at place 2 is still an end of it, and one at place 3 gives the
// direction.
QORCstElements QORConstraintRecord::GetMeasured() const {
  QORCstElements measured;
  const int measuredCount = GetKind() == CstLength ? 1 : 2;
  int count = 0, place = 0;
  for (const QORBaseUnknown_var& element : GetElements()) {
    // An axis behind the elements that are measured gives the direction.
    double point[2], direction[2];
    // The place goes up for empty elements too, so a gap doesn't turn a measured element into a
    // direction.
    const QORI2DDirection_var axis = ++place > measuredCount ? element : QORBaseUnknown_var();
    // An element that can't tell its direction is kept as a measured one, as long as there is room
    // among the three.
    if (axis && SUCCEEDED(axis->GetPointAndDirection(point, direction)))
      measured.direction = QORMathVector2D(direction);
    else if (count < 3)
      measured.elements[count++] = element;
  }
  // Read after the loop so that the attribute wins: an axis along (0, 1) together with the first
  // direction measures along (1, 0).
  const QORUnicodeString direction = GetAttribute(QORCstAttr_Direction);
  if (direction == QORCstVal_Direction_1) measured.direction = QORMathDirection2D(1, 0);
  if (direction == QORCstVal_Direction_2) measured.direction = QORMathDirection2D(0, 1);
  return measured;
}

// Puts together what QORMeasure needs: each element as the view sees it, the direction, and the
// stored sector and arms. Missing elements keep their default shape.
QORCstGeometry QORConstraintRecord::GetGeometry() const {
  const QORIView_var view = GetView();
  const QORCstElements measured = GetMeasured();
  QORCstGeometry geometry;
  geometry.kind = GetKind();
  geometry.sector = fields_.GetInt("Sector");
  geometry.arms = fields_.GetInt("Arms");
  geometry.direction = measured.direction;
  for (int i = 0; i < 3; ++i)
    if (const QORBaseUnknown_var& element = measured.elements[i]) geometry.elements[i] = QORSeeElement(element, view);
  // This kind of chamfer is measured on its bevel, so the first shape is replaced once both
  // elements are known. It has to come after the loop, which would overwrite it.
  if (geometry.kind == CstChamfer2 && measured.elements[0])
    geometry.elements[0] = QORSeeBevel(measured.elements[0], measured.elements[1], view);
  return geometry;
}

// Keeps apart a side that was never stored, or isn't a number, from a side of 0 radians.
std::optional<double> QORConstraintRecord::GetSide() const {
  double radians = 0;
  const QORUnicodeString text = GetAttribute(QORCstAttr_DrivenSide);
  if (text == "" || !text.ConvertToNum(radians)) return std::nullopt;
  return radians;
}

// The cosine compares directions and not numbers, so 0 and a full turn are the same side and
// nothing is written. A side half a turn away gives -1 and is stored. This spares the record a
// change when the side has hardly moved.
void QORConstraintRecord::KeepSide(double radians) const {
  const auto present = GetSide();
  if (!present || std::cos(*present - radians) < 1 - QORGetDefaultTolerance().parallel)
    SetAttribute(QORCstAttr_DrivenSide, QORUnicodeString::FromNum(radians, "%.17g"));
}

// Gives the index of the element that belongs to the part when a distance runs between one drawn
// point and one point of the part, and -1 otherwise. A given direction also gives -1. Exactly one
// of the two elements may be drawn.
int QORConstraintRecord::FindPointOfPart() const {
  const QORCstElements measured = GetMeasured();
  const bool isFirstDrawn = QORIsDrawnElement(measured.elements[0]);
  if (GetKind() != CstDistance || measured.direction || isFirstDrawn == QORIsDrawnElement(measured.elements[1]))
    return -1;
  const QORCstGeometry geometry = GetGeometry();
  // Whatever is seen and isn't a line counts as a point here.
  const auto isPoint = [](const QORSeenShape& seen) {
    return seen.kind != QORSeenShape::Nothing && seen.kind != QORSeenShape::Line;
  };
  // The flag turns into the index: if the first element is drawn, true becomes 1 and the point of
  // the part is the second. If the second is drawn, false becomes 0.
  return isPoint(geometry.elements[0]) && isPoint(geometry.elements[1]) ? isFirstDrawn : -1;
}

// The way from the first element to the second, with the point of the part put back where
// KeepSeenPlace last saw it. Take a drawn first point at (4, 0) and a part point that was at (10,
// 0) and is now at (0, 0): this gives (6, 0), while the present way is (-4, 0). Empty when no
// place was stored.
std::optional<QORMathVector2D> QORConstraintRecord::FindFormerWay() const {
  const std::vector<double> place = fields_.GetReals("SeenPlace");
  const int ofPart = place.size() == 2 ? FindPointOfPart() : -1;
  if (ofPart < 0) return std::nullopt;
  QORCstGeometry geometry = GetGeometry();
  geometry.elements[ofPart].place = QORMathPoint2D(place.data());
  return geometry.elements[1].place - geometry.elements[0].place;
}

// Overwrites the place that FindFormerWay reads, so the former way has to be asked for before this
// is called. An unchanged place isn't written again.
void QORConstraintRecord::KeepSeenPlace() const {
  const int ofPart = FindPointOfPart();
  if (ofPart < 0) return;
  const QORMathPoint2D place = GetGeometry().elements[ofPart].place;
  const std::vector<double> now = {place.x, place.y};
  if (fields_.GetReals("SeenPlace") != now) fields_.SetReals("SeenPlace", now);
}

// Compares the first measured value with the given value, or with the first stored one when none
// is given. A given value is held to the tighter limit: measured 10.00000005 agrees with a stored
// 10, but not with a given 10. What can't be measured doesn't hold.
bool QORConstraintRecord::Holds(std::optional<double> value) const {
  constexpr double Exact = 1e-7, TypedExact = 1e-9;  // mm or degrees
  const std::vector<double> measured = QORMeasure(GetGeometry());
  if (measured.empty()) return false;
  if (value) return std::abs(measured.front() - *value) < TypedExact;
  const std::vector<double> stored = GetValues();
  return !stored.empty() && std::abs(measured.front() - stored.front()) < Exact;
}

// Finds the dimensions through the links that point at this record. A holder that is early is
// replaced by its father, and it drops out if it has none.
std::vector<QORFeature*> QORConstraintRecord::ListDimensions() const {
  std::vector<QORFeature*> dimensions;
  for (const QORFeature::Pointer& pointer : QORFeature::Pointing(&fields_.Record()))
    if (QORFeature* holder = pointer.holder->IsEarly() ? pointer.holder->GetFather() : pointer.holder;
        holder && holder->IsAKindOf("DrwDimension"))
      dimensions.push_back(holder);
  return dimensions;
}

// One such dimension is enough. Without dimensions the answer is false.
bool QORConstraintRecord::IsFromAxis() const {
  return std::ranges::any_of(ListDimensions(), [](const QORIDrwDimDimension_var& dimension) {
    const int type = dimension->GetDimensionType();
    return dimension->GetSymmetryMode() == 1 && (type == DrwDimRadiusCylinder || type == DrwDimDiameterCylinder);
  });
}

// ------------------------------------------------------------------------------------------------ The constraint

class QORConstraint
    : public QORSpecObjectExt,
      public QORImplements<QORICst, QORIDimCst, QORIParmSelector, QORIUnmarked, QORIMovingByValue, QORITellingValues> {
  // The object keeps no values of its own: what it answers is read from the feature through
  // record_, so other records on the same feature see its changes at once.
  QOR_CLASS(QORConstraint, QORSpecObjectExt, QORCodeExtension, QOR_CONSTRAINT_TYPES)
 public:
  // Not 0: an element is gone, or the elements can't follow a driving value. The old value stays.
  int Build() override {
    // The views come first, because the drawn items have to be made anew before they are measured.
    // If a view can't be updated, the constraint fails and keeps its value.
    for (const QORISpecObject_var& view : ListShowingViews())
      if (!view->IsUpToDate(nullptr) && view->Update(nullptr) != 0) return 1;
    // Checked before anything is measured or solved, so a lost element can't overwrite the stored
    // value.
    if (!record_.IsComplete()) return 1;
    if (record_.IsDriving()) return QORDriveConstraint(GetImpl()) == S_OK ? 0 : 1;
    record_.SetMirroredLine(0);
    if (record_.GetView()) {
      record_.SetValues(QORMeasure(record_.GetGeometry()));  // no values: it keeps the old ones
      return 0;
    }
    // Without a view the value comes from the geometry of the part. If it can't be measured, the
    // old value stays and the build still succeeds.
    if (const std::optional<double> value = MeasureInPart()) {
      record_.SetValues({*value});
      // From here on IsDiameter stays true even when the circle is cut and no longer whole.
      // SetElement clears the flag when the first element is replaced.
      if (IsDiameter() && !record_.Fields().GetInt("WasWhole")) record_.Fields().SetInt("WasWhole", 1);
    }
    return 0;
  }

  // A part makes its new body when someone asks for a cell, and only then marks what depends on it.
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override {
    for (const QORIBRepAccess_var access : record_.GetElements())
      if (access) access->GetCell();
    for (const QORISpecObject_var& view : ListShowingViews())
      if (!view->IsUpToDate(domain)) return 0;
    // The marks are worth asking only after the loop above has called for the cells. IsTrueInPart
    // comes in addition, since it compares the value itself and notices a change that no mark
    // shows.
    return IsTrueInPart() && QORSpecObjectExt::IsUpToDate(domain);
  }

  // Neither the cells of a part nor the items of a view are marked before they are made anew.
  bool IsAskedAtEachUpdate() override {
    return std::ranges::any_of(record_.GetElements(), [](const QORBaseUnknown_var& element) {
      return QORIBRepAccess_var(element) || QORIDrawItem_var(element);
    });
  }

  std::vector<QORVar<QORFeature>> ListFollowing(const std::vector<QORVar<QORFeature>>& parameters) override {
    return record_.ListFollowing(parameters);
  }
  // Which parameter is asked about makes no difference: a measured constraint writes its values in
  // Build, while a driving one takes them as given.
  bool Tells(const QORINzkParm_var&) override { return !record_.IsDriving(); }

  QORIBloc_var GetBloc() override { return record_.GetView(); }
  int GetCstType() override { return record_.GetKind(); }
  QORUnicodeString GetAttributeValue(const QORUnicodeString& name) override { return record_.GetAttribute(name); }
  // The result of the conversion isn't passed on. A caller that has to tell an unset attribute
  // from a stored 0 must read the text, as GetSide does.
  double GetRealAttributeValue(const QORUnicodeString& name) override {
    double value = 0;
    record_.GetAttribute(name).ConvertToNum(value);
    return value;
  }
  void SetAttributeValue(const QORUnicodeString& name, const QORUnicodeString& value, int) override {
    if (record_.GetAttribute(name) == value) return;
    record_.SetAttribute(name, value);
    // GetMeasured reads the direction, so a new one changes the measured value and calls for a new
    // build. Changes to other attributes leave the constraint up to date.
    if (name == QORCstAttr_Direction) SetUpToDate(0);
  }
  // Seventeen digits bring back the same double, and the same number gives the same text, so
  // SetAttributeValue recognises an unchanged value.
  void SetRealAttributeValue(const QORUnicodeString& name, double value, int flag) override {
    SetAttributeValue(name, QORUnicodeString::FromNum(value, "%.17g"), flag);
  }

  QORUnicodeString GetMode() override { return record_.GetMode(); }
  void SetMode(const QORUnicodeString& mode) override {
    record_.Fields().SetText("Mode", mode);
    // Asked after the new mode is stored, so a switch to driving moves the elements at once and
    // doesn't wait for the next update.
    if (record_.IsDriving()) QORDriveConstraint(GetImpl());
  }

  QORBaseUnknown_var GetElement(int index) override { return record_.GetElement(index); }
  QORListValQORBaseUnknown_var GetElementList() override {
    QORListValQORBaseUnknown_var elements;
    for (const QORBaseUnknown_var& element : record_.GetElements()) elements.Append(element);
    return elements;
  }
  void GetElements(QORBaseUnknown_var& first, QORBaseUnknown_var& second, QORBaseUnknown_var& third) override {
    GetElements(nullptr, &first, &second, &third);
  }
  // Any of the three pointers may be null. The index counts on regardless, so the third pointer
  // still gets element 3. With a container given, a feature from another container comes back as
  // null, while an element that isn't a feature is passed through.
  HRESULT GetElements(const QORIContainer_var& container, QORBaseUnknown_var* first, QORBaseUnknown_var* second,
                      QORBaseUnknown_var* third) override {
    int index = 0;
    for (QORBaseUnknown_var* element : {first, second, third}) {
      ++index;
      if (!element) continue;
      *element = record_.GetElement(index);
      const QORISpecObject_var feature = *element;
      if (container && feature && feature->GetFeatContainer() != container) *element = nullptr;
    }
    return S_OK;
  }
  // Replaces an element or adds one directly behind the last: with two elements, index 3 adds and
  // index 4 is refused. Null is accepted and empties the place, but an element that isn't there
  // any more is refused.
  HRESULT SetElement(int index, QORBaseUnknown_var element) override {
    const QORFeatureAttribute* elements = record_.FindElements();
    const int count = elements ? static_cast<int>(elements->values.size()) : 0;
    if (!elements || index < 1 || index > count + 1 || (element && !QORIsThere(element))) return E_INVALIDARG;
    // A new first element has to show for itself whether it is whole, so the memory of the former
    // one is dropped.
    if (index == 1 && record_.Fields().GetInt("WasWhole")) record_.Fields().SetInt("WasWhole", 0);
    return record_.Fields().Record().ChangeValue(*elements->key, index > count ? 0 : index,
                                                 QORFeature::LinkTo(element));
  }

  double GetStoredValue() override {
    const std::vector<double> values = record_.GetValues();
    return values.empty() ? 0 : values.front();
  }
  int IsTrue() override { return record_.Holds(); }
  // True when the measured value is zero within the tolerance. An angle is first reduced by whole
  // turns, so 360 degrees counts as nothing and 180 doesn't. The angular tolerance is in radians
  // and is converted, because the measured angle is in degrees. What can't be measured isn't
  // nothing.
  int IsNothing() override {
    const QORCstGeometry geometry = record_.GetGeometry();
    const std::vector<double> measured = QORMeasure(geometry);
    const QORTolerance& tolerance = QORGetDefaultTolerance();
    if (measured.empty()) return 0;
    return geometry.kind == CstAngle
               ? std::abs(std::remainder(measured.front(), 360)) < tolerance.angular * QORRadianToDegree
               : std::abs(measured.front()) < tolerance.length;
  }
  QORINzkParm_var GetParameter() override {
    const std::vector<QORBaseUnknown_var> parameters = record_.Fields().GetObjects("Value");
    return parameters.empty() ? QORBaseUnknown_var() : parameters.front();
  }
  void GetParameters(QORListValQORBaseUnknown_var& parameters) override {
    for (const QORBaseUnknown_var& parameter : record_.Fields().GetObjects("Value")) parameters.Append(parameter);
  }
  // Of a driving constraint the elements move with it; when they can't, the old value stays.
  void SetValue(double value) override {
    if (!record_.IsDriving())
      record_.SetValues({value});
    else
      QORDriveConstraint(GetImpl(), value);
  }
  // Takes back the arms chosen in SetAngleSector, so that the sector given here decides alone.
  void SetSector(int sector) override {
    record_.Fields().SetInt("Sector", sector);
    record_.Fields().SetInt("Arms", DrwDimNoSector);
  }
  int GetSector() override { return record_.Fields().GetInt("Sector"); }

  // A distance or length of a single cylinder is really its radius, and is named so. With a second
  // element it keeps the text of its kind.
  QORUnicodeString GetTypeText() override {
    const QORCstGeometry geometry = record_.GetGeometry();
    const bool isLength = geometry.kind == CstDistance || geometry.kind == CstLength;
    if (isLength && geometry.elements[0].isCylinder && geometry.elements[1].kind == QORSeenShape::Nothing)
      return QORCstVal_Type_CylinderRadius;
    return QORConstraintRecord::GetKindText(geometry.kind);
  }
  QORBaseUnknown_var GetMeasuredObject() override { return record_.GetElement(1); }
  // For a kind that isn't round both this and IsDiameter are false, so neither is simply the
  // opposite of the other.
  int IsRadius() override { return IsRound() && !IsDiameter(); }
  // A bore keeps its diameter, with its fit and tolerances, when a keyway cuts into it.
  int IsDiameter() override {
    return IsRound() && (record_.Fields().GetInt("WasWhole") || QORIsWhole(record_.GetElement(1)));
  }
  int GetAngleSector() override { return QORToDimensionSector(record_.GetGeometry()); }
  HRESULT SetAngleSector(int sector) override;
  HRESULT GetFactor(int, int&) override { return S_OK; }
  int GetSetting() override { return record_.Fields().GetInt("Setting"); }
  void SetSetting(int setting) override { record_.Fields().SetInt("Setting", setting); }

 private:
  // Null: it belongs to a view, or can't be measured.
  std::optional<double> MeasureInPart() {
    QORDimMath math;
    if (record_.GetView() || FAILED(QORCstDimType::GetCstDimType(record_.GetKind(), GetImpl(), math))) return {};
    return math.GetValue(record_.GetKind());
  }
  // While a part makes its new body, the marks leave out its own features, and so the constraints that these hold.
  bool IsTrueInPart() {
    // These cases aren't judged by measuring in the part. They answer true, which leaves the
    // decision to the other checks in IsUpToDate.
    if (record_.GetView() || record_.IsDriving() || !record_.IsComplete()) return true;
    const std::optional<double> value = MeasureInPart();
    const std::vector<double> stored = record_.GetValues();
    // A value that can't be measured gives no reason to build again. One that can be measured but
    // was never stored does, and so the first build gets under way.
    return !value || (!stored.empty() && std::abs(*value - stored.front()) < QOREpsilon);
  }
  // What makes the drawn items among the elements: they are as new as it is.
  std::vector<QORISpecObject_var> ListShowingViews() const {
    // A view that shows two of the elements is listed twice. Build asks each entry whether it is
    // up to date before updating it.
    std::vector<QORISpecObject_var> views;
    for (const QORIDrawItem_var item : record_.GetElements())
      if (const QORISpecObject_var feature = item)
        if (const QORISpecObject_var view = feature->GetFather()) views.push_back(view);
    return views;
  }
  bool IsRound() const { return record_.GetKind() == CstRadius || record_.GetKind() == Cst8; }

  // Constant although values change: the setters write to the feature behind it and not to the
  // record object.
  const QORConstraintRecord record_{this};
};
QOR_TIE(QORConstraint, QORISpecObject, LifeCycleObject, QORICst, QORIDimCst, QORIParmSelector, QORIUnmarked,
        QORIMovingByValue, QORITellingValues)

HRESULT QORConstraint::SetAngleSector(int sector) {
  // Read before anything is written, since the old sector and arms are needed to convert the
  // value.
  const QORCstGeometry geometry = record_.GetGeometry();
  const int own = QORToCstSector(geometry, sector);
  // A sector with no counterpart here is ignored and still reported as a success.
  if (own == CstSectorNone || (sector == geometry.arms && own == geometry.sector)) return S_OK;
  // Whichever side the second line has come to, the same arms have the same value.
  if (sector != geometry.arms) {
    // The old arms are translated with the present geometry, so both sectors describe the same
    // position of the lines. Without stored arms the stored sector is all there is to go by.
    const int before = geometry.arms == DrwDimNoSector ? geometry.sector : QORToCstSector(geometry, geometry.arms);
    std::vector<double> values = record_.GetValues();
    if (!values.empty()) values.front() = QORReadInSector(values.front(), before, own);
    // Returns before the sector and arms are written, so a failed write can't leave a new sector
    // beside an old value.
    if (const HRESULT result = record_.SetValues(values); FAILED(result)) return result;
  }
  record_.Fields().SetInt("Sector", own);
  record_.Fields().SetInt("Arms", sector);
  return S_OK;
}

class QORSketchConstraint : public QORImplements<QORI2DConstraint> {
  QOR_CLASS(QORSketchConstraint, QORBaseUnknown, QORCodeExtension, "ConstraintDYS")
 public:
  // Goes through QORICst on the same feature, so a driving mode given here also moves the
  // elements.
  void SetMode(const QORUnicodeString& mode) override { QORICst_var(GetImpl())->SetMode(mode); }
};
QOR_TIE(QORSketchConstraint, QORI2DConstraint)

class QORHybridConstraint : public QORImplements<QORI2DHybConstraint> {
  QOR_CLASS(QORHybridConstraint, QORBaseUnknown, QORCodeExtension, "ConstraintHYB")
 public:
  // Fills one list for each of the three elements. A connector is replaced by the elements it
  // points to, and anything else stands for itself. The lists are added to and not emptied first,
  // and a missing element adds nothing.
  void GetGeometries(QORListValQORBaseUnknown_var& first, QORListValQORBaseUnknown_var& second,
                     QORListValQORBaseUnknown_var& third) override {
    int index = 0;
    for (QORListValQORBaseUnknown_var* geometries : {&first, &second, &third})
      AppendGeometries(QORConstraintRecord(this).GetElement(++index), *geometries);
  }
  HRESULT IsValid() override { return QORConstraintRecord(this).IsComplete() ? S_OK : E_FAIL; }

 private:
  static void AppendGeometries(const QORBaseUnknown_var& element, QORListValQORBaseUnknown_var& geometries) {
    const QORIDrwConnector_var connector = element;
    if (element && !connector) geometries.Append(element);
    QORIUnknownList* list = nullptr;
    if (!connector || FAILED(connector->GetPointedElementList(&list)) || !list) return;
    // Takes over the reference that the call handed out, so the list is released on leaving. The
    // same is done below with each item.
    const auto elements = QORIUnknownList_var::Adopt(list);
    int count = 0;
    elements->Count(&count);
    for (int i = 0; i < count; ++i) {
      QORBaseUnknown* geometry = nullptr;
      // An item that can't be given is skipped, and the rest still follow.
      if (SUCCEEDED(elements->Item(i, IID_QORBaseUnknown, reinterpret_cast<void**>(&geometry))))
        geometries.Append(QORBaseUnknown_var::Adopt(geometry));
    }
  }
};
QOR_TIE(QORHybridConstraint, QORI2DHybConstraint)

// ------------------------------------------------------------------------------------------ The constraints of a view

#define QOR_SKETCHES "View", "ViewZph", "DrwDetail"

namespace {

// Makes the feature as a child of the view, or returns null for a kind without a row or when the
// feature can't be made. Values are left to the caller.
QORISpecObject_var MakeConstraint(const QORBaseUnknown* view, const char* type, int kind,
                                  const std::vector<QORBaseUnknown_var>& elements, const QORUnicodeString& mode) {
  const QORISpecObject_var constraint = FindKind(kind) ? QORFields(view).Make("_FtrList", type) : QORISpecObject_var();
  if (!constraint) return nullptr;
  const QORFields fields(constraint);
  // The kind has to be stored before the first SetValues, because MakeParameters chooses the
  // parameters by it.
  fields.SetInt("CstKind", kind);
  fields.SetText("Mode", mode);
  const QORICst_var answers = constraint;
  // Goes upwards from 1, since SetElement accepts no index further than one behind the last. A
  // null between two elements is passed on too, to hold its place.
  for (std::size_t i = 0; i < elements.size(); ++i) answers->SetElement(static_cast<int>(i) + 1, elements[i]);
  return constraint;
}

bool IsFixed(const QORBaseUnknown_var& element) { return !QORIsFreeElement(element); }

// Of one element only lines have a length that they can be given, and only circles a radius.
bool CanDrive(int kind, const QORBaseUnknown_var elements[3]) {
  // A second element that only gives a direction doesn't count, so a line with an axis is still
  // treated as a line alone.
  const bool isAlone = !elements[1] || QORI2DDirection_var(elements[1]);
  if (kind == CstLength && isAlone) return bool(IDMLine2D_var(elements[0]));
  if (kind == CstRadius || kind == Cst8) return bool(IDMCircle2D_var(elements[0]));
  // Chamfers and cone angles end up here and can't drive.
  return kind == CstDistance || kind == CstLength || kind == CstAngle;
}

}  // namespace

// Both numberings are the same, which is why a 2D kind can be stored in a record and compared with
// GetKind directly.
int QORFCstTypeTo2DCstType(int kind) { return kind; }

class QORConstraintFactory : public QORImplements<QORICstFactory> {
  QOR_CLASS(QORConstraintFactory, QORBaseUnknown, QORCodeExtension, QOR_SKETCHES)
 public:
  // The two shorter forms fill up with null and leave the work to the form with three elements.
  QORBaseUnknown_var Create(int kind, const QORBaseUnknown_var& element, double value,
                            const QORUnicodeString& mode) override {
    return Create(kind, element, nullptr, nullptr, value, mode);
  }
  QORBaseUnknown_var Create(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second, double value,
                            const QORUnicodeString& mode) override {
    return Create(kind, first, second, nullptr, value, mode);
  }
  QORBaseUnknown_var Create(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,
                            const QORBaseUnknown_var& third, double value, const QORUnicodeString& mode) override {
    // Empty elements are dropped from the end only: {a, null, null} becomes {a}, but {a, null, c}
    // keeps its gap, so c stays the third.
    std::vector<QORBaseUnknown_var> elements = {first, second, third};
    while (!elements.empty() && !elements.back()) elements.pop_back();
    if (elements.empty()) return nullptr;
    const bool hasConnector = std::any_of(elements.begin(), elements.end(), [](const QORBaseUnknown_var& element) {
      return QORIDrwConnector_var(element);
    });
    // The mode decides first: what isn't constrained gets the plain drawing type. A constrained
    // one depends on whether any element is a connector.
    const char* type = mode != QORCstVal_Mode_Constrained ? "ConstraintDRW"
                       : hasConnector                     ? "ConstraintHYB"
                                                          : "ConstraintDYS";
    const QORISpecObject_var constraint = MakeConstraint(GetImpl(), type, kind, elements, mode);
    if (!constraint) return nullptr;
    // Stored before the update, so the given value remains if the geometry can't be measured.
    QORConstraintRecord(constraint).SetValues({value});
    // A measured constraint replaces the given value with its own measure at once. A constrained
    // one isn't solved here and keeps the value it was given.
    if (mode != QORCstVal_Mode_Constrained) constraint->Update(nullptr);
    return constraint;
  }
};
QOR_TIE(QORConstraintFactory, QORICstFactory)

class QORSketchConstraintFactory : public QORImplements<QORI2DConstraintFactory> {
  QOR_CLASS(QORSketchConstraintFactory, QORBaseUnknown, QORCodeExtension, QOR_SKETCHES)
 public:
  QORBaseUnknown_var Create(int kind2D, const QORBaseUnknown_var elements[3], const double*, const double*,
                            const QORBaseUnknown_var& direction, int, int) override {
    std::vector<QORBaseUnknown_var> all(elements, elements + 3);
    // Gaps are closed here, unlike in QORConstraintFactory: {a, null, c} becomes {a, c}, and c is
    // then the second element.
    std::erase_if(all, [](const QORBaseUnknown_var& element) { return !element; });
    if (all.empty()) return nullptr;
    // Added last, because GetMeasured looks for an axis behind the measured elements. With three
    // elements there is no room and the direction isn't used.
    if (direction && all.size() < 3) all.push_back(direction);
    const QORISpecObject_var made = MakeConstraint(GetImpl(), "ConstraintDYS", kind2D, all, QORCstVal_Mode_Constrained);
    // Starts from the value that the elements have now, so the new constraint agrees with their
    // present position.
    if (made) QORConstraintRecord(made).SetValues(QORMeasure(QORConstraintRecord(made).GetGeometry()));
    return made;
  }
};
QOR_TIE(QORSketchConstraintFactory, QORI2DConstraintFactory)

class QORConstraintAnalysis : public QORImplements<QORI2DConstraintAnalysis> {
  QOR_CLASS(QORConstraintAnalysis, QORBaseUnknown, QORCodeExtension, QOR_SKETCHES)
 public:
  // Looks for a driving constraint of the same kind on the same elements. Status 0 means that one
  // exists and is returned, and 1 that there is none. A kind that can't drive these elements
  // fails.
  HRESULT AnalyseConstraint(int kind2D, const QORBaseUnknown_var elements[3], int& status,
                            QORBaseUnknown_var& constraint) override {
    status = 1;
    constraint = nullptr;
    if (!CanDrive(kind2D, elements)) return E_FAIL;
    // Following the links to the first element is enough, since a match has to contain it at place
    // 1 or 2.
    for (const QORFeature::Pointer& pointer : QORFeature::Pointing(elements[0])) {
      const QORICst_var candidate = pointer.holder;
      if (!candidate) continue;
      const QORConstraintRecord record(candidate);
      if (!record.IsDriving() || record.GetKind() != kind2D || record.GetElement(3) != elements[2]) continue;
      const QORBaseUnknown_var first = record.GetElement(1), second = record.GetElement(2);
      // The first two elements may be swapped: a distance from a to b matches one from b to a. The
      // third has to match at its own place, as tested above.
      if ((first != elements[0] || second != elements[1]) && (first != elements[1] || second != elements[0])) continue;
      status = 0;
      constraint = candidate;
      break;
    }
    return S_OK;
  }
  HRESULT GetElementStates(const QORBaseUnknown_var& element, QORRawCollint& states) override {
    constexpr int Fixed = 11;
    if (!element) return E_INVALIDARG;
    // A free element adds no state, and the call still succeeds.
    if (IsFixed(element)) states.Append(Fixed);
    return S_OK;
  }
};
QOR_TIE(QORConstraintAnalysis, QORI2DConstraintAnalysis)

class QORElementDiagnostic : public QORImplements<QORI2DCstDiagnostic> {
  QOR_CLASS(QORElementDiagnostic, QORBaseUnknown, QORCodeExtension, "SketchElement")
 public:
  int GetDiagnostic() override {
    constexpr int Tied = 1, Free = 5;
    // Uses the same test as GetElementStates, so the two can't disagree about an element.
    return IsFixed(GetImpl()) ? Tied : Free;
  }
};
QOR_TIE(QORElementDiagnostic, QORI2DCstDiagnostic)

class QORViewBloc : public QORImplements<QORIBloc> {
  QOR_CLASS(QORViewBloc, QORBaseUnknown, QORCodeExtension, QOR_SKETCHES)
 public:
  void AddConstraint(QORICst_var constraint) override { Add(constraint); }
  int GetBlocKind() override { return 0; }
  void AddBloc(QORIBloc_var bloc) override { Add(bloc); }
  // The view has other children in the same list, so it is filtered down to constraints and blocs.
  QORListValQORBaseUnknown_var ListMembers() override {
    QORListValQORBaseUnknown_var members;
    for (const QORBaseUnknown_var& child : QORFields(this).GetObjects("_FtrList"))
      if (QORICst_var(child) || QORIBloc_var(child)) members.Append(child);
    return members;
  }
  // A view is the outermost bloc, so nothing contains it.
  QORIBloc_var GetContainingBloc() override { return nullptr; }
  QORListValQORBaseUnknown_var ListContainingBlocs() override { return {}; }

 private:
  // Becomes an element of this view, and leaves any other.
  void Add(const QORBaseUnknown_var& member) const {
    QORFeature* record = QORFeature::Of(member);
    const QORFields view(this);
    // What is already a child of this view stays where it is in the list, and what isn't a feature
    // is ignored.
    if (!record || record->GetFather() == &view.Record()) return;
    // Detached from its old father first, so that it never stands in the lists of two views.
    record->Detach();
    view.Append("_FtrList", member);
  }
};
QOR_TIE(QORViewBloc, QORIBloc)
