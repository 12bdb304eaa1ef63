/*
 * Reads and writes the false value of a dimension, for its main and its dual side, as text or as a
 * number. The text and number accessors name a side and hand a small action to Use, which looks up
 * the fake component, runs the action only if the stored mode fits, and then rebuilds the model.
 * So SetFakeMode has to choose the kind before a text or number can be set or read. Both kinds
 * share one string per side: a number is written into it as text and parsed on the way back.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"

class QOREAnnDimensionValueEditor : public QORImplements<QORIAnnDimensionValueEditor> {
  QOR_CLASS(QOREAnnDimensionValueEditor, QORIAnnDimensionValueEditor, QORInterfaceExtension, "DrwDimension")

 public:
  HRESULT GetFakeMode(int& mode) override;
  HRESULT SetFakeMode(int mode) override;
  HRESULT SetFakeMainValue(const QORUnicodeString& text) override { return SetText(OfMain, text); }
  HRESULT SetFakeDualValue(const QORUnicodeString& text) override { return SetText(OfDual, text); }
  HRESULT SetFakeMainNumValue(double value) override { return SetNumber(OfMain, value); }
  HRESULT SetFakeDualNumValue(double value) override { return SetNumber(OfDual, value); }
  HRESULT GetFakeMainValue(QORUnicodeString& text) override { return GetText(OfMain, text); }
  HRESULT GetFakeDualValue(QORUnicodeString& text) override { return GetText(OfDual, text); }
  HRESULT GetFakeMainNumValue(double& value) override { return GetNumber(OfMain, value); }
  HRESULT GetFakeDualNumValue(double& value) override { return GetNumber(OfDual, value); }

 private:
  // Member pointers to one pair of accessors, so that the main and the dual side run through the
  // same code and differ only in the constant that is passed.
  struct Side {
    QORUnicodeString (QORIDrwDimFakeComponent::*get)();
    void (QORIDrwDimFakeComponent::*set)(QORUnicodeString);
  };
  static constexpr Side OfMain = {&QORIDrwDimFakeComponent::GetFakeMainValue,
                                  &QORIDrwDimFakeComponent::SetFakeMainValue};
  static constexpr Side OfDual = {&QORIDrwDimFakeComponent::GetFakeDualValue,
                                  &QORIDrwDimFakeComponent::SetFakeDualValue};

  HRESULT SetText(const Side& side, const QORUnicodeString& text);
  HRESULT GetText(const Side& side, QORUnicodeString& text);
  HRESULT SetNumber(const Side& side, double value);
  HRESULT GetNumber(const Side& side, double& value);

  QORIDrwDimFakeComponent_var GetFakeComponent();
  HRESULT Rebuild(HRESULT result);
  // Runs the action on the false value if it is of that kind, and rebuilds the dimension in any case.
  template <class Action>
  HRESULT Use(QORDrwDimFakeMode needed, Action action);
};
QOR_BOA(QOREAnnDimensionValueEditor, QORIAnnDimensionValueEditor)

QORIDrwDimFakeComponent_var QOREAnnDimensionValueEditor::GetFakeComponent() {
  // A missing dimension or value ends in a null component here, so callers have to test the result
  // before they use it.
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  return value ? value->GetFakeComponent() : QORIDrwDimFakeComponent_var();
}

// Passes the given result through after the build, so a failed action is still reported as such;
// only a missing model replaces it.
HRESULT QOREAnnDimensionValueEditor::Rebuild(HRESULT result) {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(model)) return E_UNEXPECTED;
  model->Build(DrwOriginProperty);
  return result;
}

template <class Action>
HRESULT QOREAnnDimensionValueEditor::Use(QORDrwDimFakeMode needed, Action action) {
  const QORIDrwDimFakeComponent_var fake = GetFakeComponent();
  if (AnnMissing(fake)) return E_UNEXPECTED;
  // The argument is evaluated before Rebuild is entered, so a change that the action makes is
  // already in place when the model is built.
  return Rebuild(fake->GetFakeMode() == needed ? action(*fake) : E_FAIL);
}

HRESULT QOREAnnDimensionValueEditor::GetFakeMode(int& mode) {
  const QORIDrwDimFakeComponent_var fake = GetFakeComponent();
  if (AnnMissing(fake)) return E_UNEXPECTED;
  const int stored = fake->GetFakeMode();
  if (AnnFails(stored <= DimFakeText, "Unknown kind of false value")) return E_FAIL;
  // Written only after the check, so the caller's variable keeps its value on failure.
  mode = stored;
  return S_OK;
}
HRESULT QOREAnnDimensionValueEditor::SetFakeMode(int mode) {
  const QORIDrwDimFakeComponent_var fake = GetFakeComponent();
  if (AnnMissing(fake)) return E_UNEXPECTED;
  if (AnnFails(mode >= DimNotFake && mode <= DimFakeText, "Bad input for SetFakeMode")) return E_INVALIDARG;
  // The range has to be checked before this cast, which would wrap a large mode into a small one:
  // 257 would become 1.
  fake->SetFakeMode(static_cast<unsigned char>(mode));
  return Rebuild(S_OK);
}

HRESULT QOREAnnDimensionValueEditor::SetText(const Side& side, const QORUnicodeString& text) {
  return Use(DimFakeText, [&](QORIDrwDimFakeComponent& fake) {
    (fake.*side.set)(text);
    return S_OK;
  });
}
HRESULT QOREAnnDimensionValueEditor::GetText(const Side& side, QORUnicodeString& text) {
  return Use(DimFakeText, [&](QORIDrwDimFakeComponent& fake) {
    text = (fake.*side.get)();
    return S_OK;
  });
}

HRESULT QOREAnnDimensionValueEditor::SetNumber(const Side& side, double value) {
  return Use(DimFakeNumber, [&](QORIDrwDimFakeComponent& fake) {
    // Written as a negation so that NaN is refused too, since it fails every comparison. Zero and
    // negative numbers are also refused, while both limits are accepted.
    if (!(value >= 1e-5 && value <= 1e7)) return E_INVALIDARG;
    (fake.*side.set)(QORUnicodeString::FromNum(value, "%.15g"));
    return S_OK;
  });
}
HRESULT QOREAnnDimensionValueEditor::GetNumber(const Side& side, double& value) {
  return Use(DimFakeNumber, [&](QORIDrwDimFakeComponent& fake) {
    const QORUnicodeString text = (fake.*side.get)();
    // A null text leaves the caller's value as it was, and S_DEFAULTED tells that from a number
    // that was read.
    return text.IsNull() ? S_DEFAULTED : QORDrwDimBridgeXqYq::GetDoubleFromText(text, value);
  });
}
