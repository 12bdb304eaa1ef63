/*
 * Reads the dimension properties of a style by the paths of its entries. The getters only name
 * paths and outputs; ReadAll() and ReadBoth() open the style, test its kind and fetch the values.
 * The order of outputs, main before dual and lower before upper, is the one in which
 * QORDrwExtIDimensionProperties::SetValue() passes its buffers on, so it must stay the same here.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/StyleReader.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwExtIDimensionProperties.h"

// The dimension properties that a style gives. They are changed in the style itself.
class QOREDftStyleDimensionProperties : public QORDrwExtIDimensionProperties {
  QOR_CLASS(QOREDftStyleDimensionProperties, QORBaseUnknown, QORCodeExtension, "QORDftStyle")

 public:
  HRESULT GetDimensionLineRepresentation(QORDrwDimLineRep& representation) override;
  HRESULT GetToleranceFormat(QORUnicodeString& main, QORUnicodeString& dual) override;
  HRESULT GetToleranceValue(double& mainLower, double& mainUpper, double& dualLower, double& dualUpper) override;
  HRESULT GetToleranceValue(QORUnicodeString& main1, QORUnicodeString& main2, QORUnicodeString& dual1,
                            QORUnicodeString& dual2) override;
  HRESULT GetNumericalDisplayFormat(QORUnicodeString& main, QORUnicodeString& dual) override;
  HRESULT GetPrecision(double& main, double& dual) override;

 private:
  // Reads all of them; E_FAIL when one is missing, or for a style of no dimension.
  template <class Value>
  HRESULT ReadAll(std::initializer_list<std::pair<const char*, Value*>> values) {
    const StyleReader style(GetImpl());
    if (!style || !style.IsDimension()) return E_FAIL;
    HRESULT result = S_OK;
    // Goes on after a missing entry, so the outputs that were found are filled even when the
    // result is E_FAIL.
    for (const auto& [path, value] : values)
      if (FAILED(style.Get(path, *value))) result = E_FAIL;
    return result;
  }
  // Coordinate dimensions have one value.
  template <class Value>
  HRESULT ReadBoth(const char* coordinatePath, const char* mainPath, const char* dualPath, Value& main, Value& dual) {
    const StyleReader style(GetImpl());
    // Also taken when there is no style; ReadAll() then returns E_FAIL. For other dimensions the
    // main and the dual value each have their own path.
    if (!style || !style.IsOf({"CoordinateDimension"})) return ReadAll<Value>({{mainPath, &main}, {dualPath, &dual}});
    const HRESULT result = style.Get(coordinatePath, main);
    // The single value serves as both, so a precision of 0.01 is given as main 0.01 and dual 0.01.
    // The copy is made even after a failed read, so the result must be tested before the outputs
    // are used.
    dual = main;
    return result;
  }
};
QOR_TIE(QOREDftStyleDimensionProperties, QORIDrwDimensionProperties)

HRESULT QOREDftStyleDimensionProperties::GetDimensionLineRepresentation(QORDrwDimLineRep& representation) {
  QORUnicodeString text;
  const HRESULT result = ReadAll<QORUnicodeString>({{"DimensionLine.Representation", &text}});
  // The style holds a name, which is looked up in DimensionLineNames to get the code. After a
  // failed read there is no lookup, and representation keeps what it held.
  return FAILED(result) ? result : FindCode(DimensionLineNames, text, representation);
}

HRESULT QOREDftStyleDimensionProperties::GetToleranceFormat(QORUnicodeString& main, QORUnicodeString& dual) {
  // Both formats must be present: if only the dual one is missing, main is filled but the result
  // is E_FAIL. In SetValue() that skips this pair and marks the whole copy as failed, while the
  // other properties are still copied.
  return ReadAll<QORUnicodeString>({{"Tolerance.MainValue.Format", &main}, {"Tolerance.DualValue.Format", &dual}});
}

HRESULT QOREDftStyleDimensionProperties::GetToleranceValue(double& mainLower, double& mainUpper, double& dualLower,
                                                           double& dualUpper) {
  // These are the limits as numbers; the overload with strings reads other entries of the same two
  // nodes. The two are read apart, so one can fail while the other succeeds.
  return ReadAll<double>({{"Tolerance.MainValue.NumericalLower", &mainLower},
                          {"Tolerance.MainValue.NumericalUpper", &mainUpper},
                          {"Tolerance.DualValue.NumericalLower", &dualLower},
                          {"Tolerance.DualValue.NumericalUpper", &dualUpper}});
}

HRESULT QOREDftStyleDimensionProperties::GetToleranceValue(QORUnicodeString& main1, QORUnicodeString& main2,
                                                           QORUnicodeString& dual1, QORUnicodeString& dual2) {
  return ReadAll<QORUnicodeString>({{"Tolerance.MainValue.AlphanumericalValue1", &main1},
                                    {"Tolerance.MainValue.AlphanumericalValue2", &main2},
                                    {"Tolerance.DualValue.AlphanumericalValue1", &dual1},
                                    {"Tolerance.DualValue.AlphanumericalValue2", &dual2}});
}

HRESULT QOREDftStyleDimensionProperties::GetNumericalDisplayFormat(QORUnicodeString& main, QORUnicodeString& dual) {
  // The first path is the one for coordinate dimensions, which have no main and dual node here.
  // Swapping the paths would still compile, as all three are plain text.
  return ReadBoth("ValueDisplayFormat.Name", "ValueDisplayFormat.MainValue.Name", "ValueDisplayFormat.DualValue.Name",
                  main, dual);
}

HRESULT QOREDftStyleDimensionProperties::GetPrecision(double& main, double& dual) {
  return ReadBoth("ValueDisplayFormat.Precision", "ValueDisplayFormat.MainValue.Precision",
                  "ValueDisplayFormat.DualValue.Precision", main, dual);
}
