/*
 * Reads and changes how a chamfer dimension is drawn and which quantities its two values show, and
 * hands out the measured numbers. Representation and value format lie in the style slots of the
 * dimension, the numbers come from its model. Each setter first compares with the present setting
 * and stops if nothing changes. Only when the slot has taken the new one does it adjust what
 * depends on it: the clipping and the dimension line for the representation, the number formats of
 * the value components for the value format.
 */
#include "host/math/units.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"

class QOREDftDimChamfer : public QORImplements<QORIDftDimChamfer> {
  QOR_CLASS(QOREDftDimChamfer, QORBaseUnknown, QORCodeExtension, "DrwDimension")

 public:
  // S_NOTAPPLIED: it can't be changed, because nothing is measured or the last update failed.
  HRESULT GetChamferRepType(int* type) override;
  HRESULT SetChamferRepType(int type) override;
  HRESULT GetChamferValFormat(int* format) override;
  HRESULT SetChamferValFormat(int format) override;  // the number formats move to the values that they are for
  HRESULT GetChamferValues(double* first, double* second) override;  // S_FALSE and zeros: not known

 private:
  void MoveFormats(int from, int to);
};
QOR_TIE(QOREDftDimChamfer, QORIDftDimChamfer)

namespace {

// How the numbers of one quantity are written.
struct NumberFormat {
  QORUnicodeString name;
  int unit;
  double precision = 0.01;
  int type = 1, displayFactor = 1;

  // A field that a getter leaves alone keeps what the object was built with.
  void Read(QORIDrwDimFormat& format) {
    format.GetFormatName(name);
    format.GetFormatUnit(unit);
    format.GetFormatPrecision(precision);
    format.GetFormatType(type);
    format.GetFormatDisplayFactor(displayFactor);
  }
  void Write(QORIDrwDimFormat& format) const {
    format.SetFormatName(name);
    format.SetFormatUnit(unit);
    format.SetFormatPrecision(precision);
    format.SetFormatType(type);
    format.SetFormatDisplayFactor(displayFactor);
  }
};

// The quantities that the two values show, by value format.
enum Quantity { Length, Angle };
struct ShownQuantities {
  Quantity first, second;
};
// The rows are in the order of the format values, counted from ChfLength, so the two have to be
// changed together. A format outside the range gives null, which the caller must test.
const ShownQuantities* GetQuantities(int format) {
  static constexpr ShownQuantities shown[] = {{Length, Angle}, {Length, Length}, {Length, Angle}, {Angle, Length}};
  return format >= ChfLength && format <= ChfAngleLength ? &shown[format - ChfLength] : nullptr;
}

}  // namespace

HRESULT QOREDftDimChamfer::GetChamferRepType(int* type) {
  if (!type) return E_INVALIDARG;
  *type = GetDimensionSlots(this).Get(DimensionStyleBlock.ChamferRepType);
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  // The type has been handed out by now, also when S_NOTAPPLIED follows. Without a model nothing
  // speaks against a change.
  if (AnnMissing(model)) return S_OK;
  const bool isFixed = model->GetCreationType() == DimStrengthNoGeom || model->IsImpossibleUpdateColor(nullptr);
  return isFixed ? S_NOTAPPLIED : S_OK;
}

HRESULT QOREDftDimChamfer::SetChamferRepType(int type) {
  int present = 0;
  const HRESULT state = GetChamferRepType(&present);
  // Comes before the test for S_NOTAPPLIED, so asking a fixed dimension for the type it already
  // has succeeds.
  if (present == type) return S_OK;
  if (state == S_NOTAPPLIED) return E_FAIL;
  const HRESULT result = GetDimensionSlots(this).Set(DimensionStyleBlock.ChamferRepType, type);
  if (FAILED(result)) return result;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (!dimension) return S_OK;
  dimension->RemoveClipping();
  if (type != ChfRepTwo) return S_OK;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  if (AnnMissing(line)) return E_UNEXPECTED;
  // Read once before either change, so the second test still sees the original. A leader turns
  // into the plain line with as many parts; other representations stay.
  const int representation = line->GetRepresentation();
  if (representation == DimLineLeaderOnePart) line->SetRepresentation(DimLineRegular);
  if (representation == DimLineLeaderTwoParts) line->SetRepresentation(DimLineTwoParts);
  return S_OK;
}

HRESULT QOREDftDimChamfer::GetChamferValFormat(int* format) {
  if (!format) return E_INVALIDARG;
  *format = GetDimensionSlots(this).Get(DimensionStyleBlock.ChamferValFormat);
  return S_OK;
}

HRESULT QOREDftDimChamfer::SetChamferValFormat(int format) {
  int former = 0;
  GetChamferValFormat(&former);
  if (former == format) return S_OK;
  const HRESULT result = GetDimensionSlots(this).Set(DimensionStyleBlock.ChamferValFormat, format);
  // Needs the former format, which the slot no longer holds, to know what each number format was
  // for.
  if (SUCCEEDED(result)) MoveFormats(former, format);
  return result;
}

void QOREDftDimChamfer::MoveFormats(int from, int to) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  const ShownQuantities *old = GetQuantities(from), *wanted = GetQuantities(to);
  if (!value || AnnFails(old && wanted, "Unknown QORDrwDimChfValFormat")) return;
  const auto move = [&](const QORIDrwDimValueComponent_var& component) {
    const QORIDrwDimFormat_var first = component->GetFormat(1), second = component->GetFormat(2);
    if (AnnMissing(first) || AnnMissing(second)) return;
    const QORUnitOfValues &length = QORGetUsualUnit(QORUnitOfValues::Length),
                          &angle = QORGetUsualUnit(QORUnitOfValues::Angle);
    // Indexed by Quantity, so the length has to come before the angle. The usual formats fill both
    // places first, for a quantity that was not shown until now.
    NumberFormat formats[] = {{length.standardFormat, length.format}, {angle.standardFormat, angle.format}};
    // When both values show the same quantity, the format of the first one counts and the second
    // is not read.
    if (old->second != old->first) formats[old->second].Read(*second);
    formats[old->first].Read(*first);
    // Both formats are read before either is written, because they may trade places. From length
    // and angle to angle and length, the first gets what the second had and the other way round.
    // From length and angle to two lengths, both get the format of the first, and that of the
    // angle is dropped.
    formats[wanted->first].Write(*first);
    formats[wanted->second].Write(*second);
  };
  if (const QORIDrwDimValueComponent_var main = value->GetMainValueComponent()) move(main);
  const QORIDrwDimValueComponent_var dual = value->GetDualValueComponent();
  // The formats of a dual value that is not displayed stay as they are.
  if (dual && value->GetDualValueDisplay()) move(dual);
}

HRESULT QOREDftDimChamfer::GetChamferValues(double* first, double* second) {
  if (!first || !second) return E_INVALIDARG;
  *first = *second = 0.0;
  const QORIDrwDimDimensionMdlLocal_var model = GetImpl();
  if (AnnMissing(model)) return E_UNEXPECTED;
  QORRawColldouble values;
  if (FAILED(model->GetChamferValues(values))) return S_FALSE;
  // The collection counts from 1. With a single value the second result stays 0 and the answer is
  // still S_OK.
  if (values.Size() >= 1) *first = values[1];
  if (values.Size() >= 2) *second = values[2];
  return S_OK;
}
