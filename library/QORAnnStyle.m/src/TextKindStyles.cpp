// The styles of the kinds of text with a symbol around them: balloons, coordinates, datum features and targets.
#include "host/drawing/annotation_parts.h"
#include "host/runtime/is_there.h"
#include "interfaces/kinds.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnStyle.m/LocalInterfaces/TextStyleParameters.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORDftElementWithStyle.h"

using Text = QORIDrwTextProperties;

// Balloons take nothing but their fonts from a style. They derive from the plain base, as the
// placement, leader symbol and blanking of PlacedTextStyle aren't applied to them.
class QORDftElementWithStyleForBalloon : public QORDftElementWithStyle {
  QOR_CLASS(QORDftElementWithStyleForBalloon, QORIDftElementWithStyle, QORInterfaceExtension, "DrwBalloon")
 public:
  HRESULT SetStyle(QORIDftStyle* style, int, int) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    ApplyFonts(style, GetImpl());
    return S_OK;
  }
  // Nothing of it is kept.
  HRESULT UpdateStyle(QORIDftStyle* style) override { return QORIsThere(style) ? S_OK : E_INVALIDARG; }

 protected:
  // GetStyleTypes of the base hands this name out as the one type of style for the element.
  const char* GetStyleFamily() const override { return "Balloon"; }
};
QOR_BOA(QORDftElementWithStyleForBalloon, QORIDftElementWithStyle)

namespace {

constexpr StyleNames UnitNames{{{"No", 0}, {"Yes", 1}}, 1, "No"};

// Serves both directions: the StyleTransfer knows whether the getters or the setters are to be
// used. Orientation belongs to the annotation component, anchor and display to the text
// properties, hence the two interfaces.
void TransferPlacement(StyleTransfer& with, const QORBaseUnknown_var& annotation) {
  using Component = QORIDrwAnnotationComponent;
  const QORIDrwAnnotationComponent_var component = annotation;
  with.Name("OrientationReference", OrientationReferenceNames, component, &Component::GetOrientationReference,
            &Component::SetOrientationReference);
  with.Number("Angle", component, &Component::GetOrientation, &Component::SetOrientation);
  const QORIDrwTextProperties_var text = annotation;
  with.Name("AnchorPoint", AnchorPointNames, text, &Text::GetAnchorPoint, &Text::SetAnchorPoint);
  with.Name("Display", TextDisplayNames, text, &Text::GetTextBoxDisplay, &Text::SetTextBoxDisplay);
}

// The symbol of the first leader stands for all.
struct LeaderSymbol {
  static HRESULT Get(QORIDftElementWithLeader& element, int& symbol) {
    QORVar<QORIDftLeader> leader;
    QORSymbolType type;
    // An element without leaders fails here, so there is no symbol that could be written to the
    // style.
    if (FAILED(element.GetLeader(1, leader.Receive())) || !leader || FAILED(leader->GetSymbol(&type))) return E_FAIL;
    symbol = type;
    return S_OK;
  }
  static HRESULT Set(QORIDftElementWithLeader& element, int symbol) {
    int count = 0;
    element.GetNbLeader(&count);
    // Leaders count from 1. One that can't be had is passed over and the rest still get the
    // symbol; an element without leaders leaves the loop at once and succeeds.
    for (int i = 1; i <= count; ++i) {
      QORVar<QORIDftLeader> leader;
      if (SUCCEEDED(element.GetLeader(i, leader.Receive())) && leader)
        leader->SetSymbol(static_cast<QORSymbolType>(symbol));
    }
    return S_OK;
  }
};

// Styles keep the symbol as a name and leaders as a number, so both functions translate around
// LeaderSymbol.
void TransferLeaderSymbol(StyleTransfer& with, const QORBaseUnknown_var& annotation) {
  const auto get = [](QORIDftElementWithLeader& element, QORUnicodeString& name) -> HRESULT {
    int symbol;
    const HRESULT result = LeaderSymbol::Get(element, symbol);
    // In spite of its name, this call turns the number of the symbol into the name for the style.
    return FAILED(result) ? result : QORTextBasicServices::GetEnumFromSymbolType(symbol, name);
  };
  const auto set = [](QORIDftElementWithLeader& element, const QORUnicodeString& name) {
    int symbol;
    QORTextBasicServices::GetSymbolTypeFromStandard(name, symbol);
    return LeaderSymbol::Set(element, symbol);
  };
  with.Value("Leader.Symbol", QORIDftElementWithLeader_var(annotation), get, set);
}

}  // namespace

// Annotations that also keep where they stand, their leaders' symbol and how they hide what lies behind them.
class PlacedTextStyle : public QORDftElementWithStyle {
 public:
  // The frame for all derived kinds: fonts, then the values that Transfer lists, then blanking.
  // Failures of single values don't show in the result, which is an error only for a missing
  // style.
  HRESULT SetStyle(QORIDftStyle* style, int, int) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    const QORBaseUnknown_var annotation = GetImpl();
    ApplyFonts(style, annotation);
    StyleTransfer with(style, StyleTransfer::ToElement);
    Transfer(with, annotation);
    ApplyBlanking(style, annotation);
    return S_OK;
  }

  // The same three steps towards the style. Here failures do count, and the later steps still run
  // after an earlier one has failed.
  HRESULT UpdateStyle(QORIDftStyle* style) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    const QORBaseUnknown_var annotation = GetImpl();
    UpdateFonts(annotation, style);
    StyleTransfer with(style, StyleTransfer::ToStyle);
    Transfer(with, annotation);
    const HRESULT blanking = UpdateBlanking(annotation, style);
    // Passed on as it is, because the coordinate dimensions below tell it from a plain E_FAIL and
    // then leave out their format.
    if (blanking == E_UNEXPECTED) return blanking;
    return FAILED(blanking) || FAILED(with.Result()) ? E_FAIL : S_OK;
  }

 protected:
  // Used for both directions. An override should call the one of its base first, or the common
  // values are lost for its kind.
  virtual void Transfer(StyleTransfer& with, const QORBaseUnknown_var& annotation) {
    TransferPlacement(with, annotation);
    with.Name("Font.ApplyScale", YesUnlessNo, QORIDrwTextProperties_var(annotation), &Text::GetScaleMode,
              &Text::SetScaleMode);
    TransferLeaderSymbol(with, annotation);
  }
};

// Datums also take colour, line type and thickness.
class DatumStyle : public PlacedTextStyle {
 public:
  HRESULT SetStyle(QORIDftStyle* style, int mode, int context) override {
    // The style is tested here as well, since the base class refuses a missing one only after the
    // graphics would have used it.
    if (const QORIVisProperties_var graphic = GetImpl(); graphic && style)
      SetGraphicProperties(style, "Graphic", graphic, 0, 0, DftStyleDefaultContext, 0);
    return PlacedTextStyle::SetStyle(style, mode, context);
  }
  HRESULT UpdateStyle(QORIDftStyle* style) override {
    const QORIVisProperties_var graphic = GetImpl();
    QORVisPropertiesValues values;
    // Graphics that can't be read are left out of the style without changing the result, which
    // comes from the base alone.
    if (style && graphic && SUCCEEDED(graphic->GetPropertiesAtt(values, VisAll, VisGeomLines)))
      UpdateGraphicProperties("Graphic", values, VisGeomLines, style);
    return PlacedTextStyle::UpdateStyle(style);
  }
};

class QORDftElementWithStyleForDatumFeature : public DatumStyle {
  QOR_CLASS(QORDftElementWithStyleForDatumFeature, QORIDftElementWithStyle, QORInterfaceExtension, "DrwDatumFeature")
 protected:
  const char* GetStyleFamily() const override { return "DatumFeature"; }
};
QOR_BOA(QORDftElementWithStyleForDatumFeature, QORIDftElementWithStyle)

class QORDftElementWithStyleForDatumTarget : public DatumStyle {
  QOR_CLASS(QORDftElementWithStyleForDatumTarget, QORIDftElementWithStyle, QORInterfaceExtension, "DrwDatumTarget")
 protected:
  const char* GetStyleFamily() const override { return "DatumTarget"; }
  // Adds the diameter flag to the values common to datums; through the virtual call it is both
  // applied and written back.
  void Transfer(StyleTransfer& with, const QORBaseUnknown_var& annotation) override {
    DatumStyle::Transfer(with, annotation);
    with.Name("Diameter", YesWhenSet, QORIDrwDatumTarget_var(annotation), &QORIDrwDatumTarget::GetDiameterFlag,
              &QORIDrwDatumTarget::SetDiameterFlag);
  }
};
QOR_BOA(QORDftElementWithStyleForDatumTarget, QORIDftElementWithStyle)

class QORDftElementWithStyleForCoordDim : public PlacedTextStyle {
  // Besides the values of placed texts, these have a number format. It is carried over by
  // TransferFormat after the base has finished, and not within Transfer, because it has a
  // condition and a result of its own.
  QOR_CLASS(QORDftElementWithStyleForCoordDim, QORIDftElementWithStyle, QORInterfaceExtension, "DrwCoordDimension")
 public:
  HRESULT SetStyle(QORIDftStyle* style, int mode, int context) override {
    const HRESULT result = PlacedTextStyle::SetStyle(style, mode, context);
    // An error of the base means that the style is missing, so the format isn't tried with it.
    return FAILED(result) ? result : TransferFormat(style, StyleTransfer::ToElement);
  }
  HRESULT UpdateStyle(QORIDftStyle* style) override {
    const HRESULT result = PlacedTextStyle::UpdateStyle(style);
    // These two errors end the update. A plain E_FAIL, as from one value that could not be
    // written, still lets the format be written, and the result is then that of the format.
    const bool isSound = result != E_INVALIDARG && result != E_UNEXPECTED;
    return isSound ? TransferFormat(style, StyleTransfer::ToStyle) : result;
  }

 protected:
  const char* GetStyleFamily() const override { return "CoordinateDimension"; }
  void Transfer(StyleTransfer& with, const QORBaseUnknown_var& annotation) override {
    PlacedTextStyle::Transfer(with, annotation);
    // Comes after the common values and, like them, works in both directions.
    with.Name("DisplayUnit", UnitNames, QORIDrwTextProperties_var(annotation), &Text::GetUnitDisplayMode,
              &Text::SetUnitDisplayMode);
  }

 private:
  // Without the name, the rest of a format means nothing; the first failure ends it.
  HRESULT TransferFormat(QORIDftStyle* style, StyleTransfer::Direction direction) {
    using Format = QORIDrwDimFormat;
    const QORIDrwDimFormat_var format = GetImpl();
    if (AnnMissing(format)) return E_UNEXPECTED;
    QORUnicodeString name;
    // The source is asked for the name: the style when applying, the dimension's format when
    // updating.
    const bool isNamed = direction == StyleTransfer::ToElement
                             ? SUCCEEDED(style->GetStringValue("ValueDisplayFormat.Name", 1, name))
                             : format->GetFormatName(name) == S_OK;  // other successes: it has no format
    // No name is an ordinary case and no failure; the target keeps the format that it has.
    if (!isNamed) return S_OK;
    StyleTransfer with(style, direction, "ValueDisplayFormat");
    with.Value("Name", format, &GetNameOfFormat, &Format::SetFormatName);
    // The result covers all steps so far. If the precision mode fails, for instance, factor and
    // precision stay untouched and that failure is returned, while the name has already been
    // transferred.
    if (SUCCEEDED(with.Result()))
      with.Name("PrecisionMode", PrecisionModeNames, format, &Format::GetFormatType, &Format::SetFormatType);
    if (SUCCEEDED(with.Result()))
      with.Value("DisplayedFactorNumber", format, &DisplayedFactor::Get, &DisplayedFactor::Set);
    if (SUCCEEDED(with.Result()))
      with.Number("Precision", format, &Format::GetFormatPrecision, &Format::SetFormatPrecision);
    return with.Result();
  }
};
QOR_BOA(QORDftElementWithStyleForCoordDim, QORIDftElementWithStyle)
