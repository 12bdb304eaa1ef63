// The constraint of a dimension that has lost it, and the values of a chamfer, which its constraint holds only in part.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/value.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeomFromDim.h"

// Extends the dimension object that GetImpl() returns, asking it for each interface as needed. It
// holds no data itself: chamfer values live in a property of the dimension, so they outlast this
// object and are shared by whoever asks.
class QORDrwDimDimensionMdlLocal : public QORImplements<QORIDrwDimDimensionMdlLocal> {
  QOR_CLASS(QORDrwDimDimensionMdlLocal, QORIDrwDimDimensionMdlLocal, QORInterfaceExtension, "DrwDimension")

 public:
  HRESULT RestoreConstraint() override;
  HRESULT GetChamferValues(QORRawColldouble& values) override;
  HRESULT StoreChamferValues() override;
};
QOR_BOA(QORDrwDimDimensionMdlLocal, QORIDrwDimDimensionMdlLocal)

// ------------------------------------------------------------------------------------------------ The lost constraint

namespace {

// A measured constraint on geometry that has the dimension's own value. Null: there is no such geometry.
QORBaseUnknown_var MakeConstraint(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();
  const QORIDrwDimValue_var value = dimension->GetValue();
  const QORIView_var view = dimension->GetView();
  const QORICstFactory_var factory = view;
  // The factory comes from the view, so a dimension without a view ends here too.
  if (!line || !extension || !value || !factory) return nullptr;

  // Entries 0 to 2 take the points of the dimension line, 3 and 4 those of the extension line.
  // Each call gets the address of x and writes y right behind it.
  QORMathPoint2D p[5];
  line->GetDimLinePoints(&p[0].x, &p[1].x, &p[2].x);
  extension->GetExtLinePoints(&p[3].x, &p[4].x, nullptr);
  QORDimDefinition definition;
  definition.Kind = dimension->GetDimensionType();
  unsigned left = 0, right = 0;
  QORIDrwDimDimensionMdl_var(dimension)->GetExtLinesVisibility(&left, &right);
  const double measured = value->GetValue();
  constexpr unsigned char withConnectors = 1;
  QORVar<QORIUnknownList> list;
  if (FAILED(QORDftFurtiveGeomFromDim::GetEquivalentGeometry(
          static_cast<QORDrwDimType>(definition.Kind), &definition, view, &measured, nullptr, &p[0].x, &p[1].x, &p[2].x,
          &p[3].x, &p[4].x, withConnectors, list.Receive(), static_cast<int>(left), static_cast<int>(right))) ||
      !list)
    return nullptr;

  QORBaseUnknown_var elements[3];
  int count = 0;
  // A missing entry leaves no gap: if just items 0 and 2 exist, they land in elements[0] and
  // elements[1] and count is 2.
  for (int i = 0; i < 3; ++i)
    if (SUCCEEDED(list->Item(i, IID_QORBaseUnknown, reinterpret_cast<void**>(elements[count].Receive())))) ++count;
  // The kind of constraint depends on how many elements were found, so it can't be chosen before
  // they are counted.
  const int kind = GetAnnConstraint(definition.Kind, count, false);
  if (count == 0 || kind == 0) return nullptr;
  // In measured mode the constraint reads its size from the geometry, so the 0.0 isn't a size to
  // be reached.
  return factory->Create(kind, elements[0], elements[1], elements[2], 0.0, QORCstVal_Mode_Measured);
}

}  // namespace

// Works only on a dimension that has no constraint and isn't offered by a part. Success means that
// a constraint was made and set; E_FAIL comes back when there is one already or when none could be
// made.
HRESULT QORDrwDimDimensionMdlLocal::RestoreConstraint() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(dimension) || AnnMissing(model)) return E_UNEXPECTED;
  if (dimension->GetDimCst()) return E_FAIL;
  const int strength = model->GetCreationType();
  if (AnnFails(!IsOffered(strength))) return E_UNEXPECTED;
  const QORIDrwSubscriber_var subscriber = QORDrwDimServices::GetDimensionEarly(dimension);
  if (AnnMissing(subscriber)) return E_UNEXPECTED;

  // The old connection is taken down before the constraint changes, and DoConnection below builds
  // it from the new state. That happens even if no constraint was made, so the dimension isn't
  // left unconnected.
  subscriber->RemoveConnection();
  QORBaseUnknown_var constraint = MakeConstraint(dimension);
  if (constraint) dimension->SetDimCst(constraint);
  // The positioning mode is reset whether or not a constraint was made.
  if (const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine()) line->SetPositioningMode(DimPosNone);
  subscriber->DoConnection();
  if (!constraint) return E_FAIL;
  // The strength changes after success alone; a failed attempt leaves the dimension the kind it
  // was.
  model->SetCreationType(Furtive2DGeomWeak);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------ Values of a chamfer

namespace {

constexpr const char* ValuesProperty = "DimChamferValues";
// Bounds both what a constraint may deliver and what the property may hold; a longer list is
// refused as a whole.
constexpr int MaxValues = 4;

// In millimetres and degrees: length, angle, second length. Empty: the constraint is gone or has no size, or the
// dimension is marked and goes on telling what it told, whatever its elements show.
std::vector<double> ReadConstraint(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (model && model->IsImpossibleUpdateColor(nullptr)) return {};
  const QORIDimCst_var constraint = dimension->GetDimCst();
  QORListValQORBaseUnknown_var parameters;
  // Without a constraint the list stays empty, and so does the result.
  if (constraint) constraint->GetParameters(parameters);
  if (AnnFails(parameters.Size() <= MaxValues)) return {};
  std::vector<double> values;
  for (const QORIParmAsStored_var parameter : parameters) {
    if (!parameter) continue;
    values.push_back(parameter->GetStoredValue());
    // One zero discards the whole set, so that StoreChamferValues doesn't overwrite good values
    // with it.
    if (values.back() == 0.0) return {};
  }
  return values;
}

// Gives an empty list when the property is missing or too long, which callers take as nothing
// stored.
std::vector<double> ReadStored(const QORIProperty_var& properties) {
  _SEQUENCE_CORBAAny stored;
  std::vector<double> values;
  if (!ReadProperty(properties, ValuesProperty, stored) || AnnFails(stored.length() <= MaxValues)) return values;
  for (int i = 0; i < stored.length(); ++i) {
    double value = 0;
    stored[i].Get(value);
    values.push_back(value);
  }
  return values;
}

// Which of length, angle and second length the dimension shows, in this order.
std::vector<int> ListShown(int format) {
  // The numbers are indices into the list that GetChamferValues builds. Index 2 relies on the
  // second length being filled in there first. An unknown format yields no numbers at all.
  switch (format) {
    case ChfLength:
      return {0};
    case ChfLengthLength:
      return {0, 2};
    case ChfLengthAngle:
      return {0, 1};
    case ChfAngleLength:
      return {1, 0};
    default:
      return {};
  }
}

}  // namespace

// Keeps the last good values for the time when the constraint can't give them.
HRESULT QORDrwDimDimensionMdlLocal::StoreChamferValues() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (dimension->GetDimensionType() != DrwDimChamfer) return S_OK;
  const std::vector<double> values = ReadConstraint(dimension);
  // An empty reading doesn't wipe what is stored, and equal values aren't written again, so an
  // unchanged dimension isn't modified.
  if (values.empty() || values == ReadStored(GetImpl())) return S_OK;
  _SEQUENCE_CORBAAny stored;
  stored.length(static_cast<int>(values.size()));
  for (int i = 0; i < stored.length(); ++i) stored[i].Set(values[i]);
  WriteProperty(QORIProperty_var(GetImpl()), ValuesProperty, stored);
  return S_OK;
}

// Tries the constraint, then the stored values, then the legacy dimension. S_OK means usable
// values, S_FALSE that a constraint is there but gives none, or that the numbers come from the
// legacy dimension. Another kind of dimension gets its single value appended and still returns
// E_FAIL.
HRESULT QORDrwDimDimensionMdlLocal::GetChamferValues(QORRawColldouble& shown) {
  shown.RemoveAll();
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (dimension->GetDimensionType() != DrwDimChamfer) {
    const QORIDrwDimValue_var value = dimension->GetValue();
    if (AnnMissing(value)) return E_UNEXPECTED;
    shown.Append(value->GetValue());
    return E_FAIL;
  }
  // The format tells what the numbers are; how the line is drawn has no say in that.
  int format = ChfLength;
  if (const QORIDftDimChamfer_var chamfer = GetImpl()) chamfer->GetChamferValFormat(&format);
  std::vector<double> values = ReadConstraint(dimension);
  // Must be settled before the stored values fill the list. Without any constraint, stored values
  // count as the regular answer and give S_OK.
  const bool isLost = dimension->GetDimCst() && values.empty();  // such as one that is seen edge-on
  if (values.empty()) values = ReadStored(GetImpl());
  if (values.empty()) {
    QORIYqDimension_var drawn;
    const QORIDrwDimDimensionMdl_var model = GetImpl();
    if (!model || FAILED(model->GetLegacyDimension(drawn))) return E_FAIL;
    bool isAny = false;
    // The legacy dimension counts its numbers from 1: one for a plain length, two for the other
    // formats. They are passed on as they are, without conversion.
    for (int which = 1; which <= (format == ChfLength ? 1 : 2); ++which) {
      double value = 0;
      drawn->GetElementReal(which, value);
      isAny = isAny || value != 0.0;
      shown.Append(value);
    }
    // Zeros alone count as no answer, though they stay in the list.
    return isAny ? S_FALSE : E_FAIL;
  }
  // Length and angle are both needed from here on, whatever the format shows.
  if (AnnFails(values.size() >= 2)) return E_UNEXPECTED;
  const double radians = values[1] * QORDegreeToRadian;
  if (values.size() == 2) {
    const bool isSquare = std::abs(radians - QORPIBY2) <= GetDrwTolerance(DrwAngular);
    // The second length follows from the first: 10 at 30 degrees gives about 5.77, and at 45
    // degrees 10. At a right angle the tangent has no finite value, so the length itself is taken.
    values.push_back(isSquare ? values[0] : values[0] * std::tan(radians));
  }
  values[1] = radians;
  // Angles leave in radians although they are stored in degrees: with ChfAngleLength, 10 and 30
  // degrees come out as about 0.524 and 10. Signs are dropped.
  for (const int each : ListShown(format)) shown.Append(std::abs(values[each]));
  return isLost ? S_FALSE : S_OK;
}
