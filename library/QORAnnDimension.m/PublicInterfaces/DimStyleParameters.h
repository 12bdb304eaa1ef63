// The slots in which a dimension keeps its settings and computed points: fourteen groups in the facets of three early
// objects (the dimension's own, that of its lines, that of its value). A slot knows its facet and its type:
//
//   const DimSlots line(QORGetEarlySpec(dimension->GetDimensionLine()));
//   int color = standardColor;
//   line.Read(DimensionLineBlock.Color, color);  // left alone when nothing is set
//
// Drawings are stored by group, index and count, and applications are built with these tables: both hold as they are.
// What a dimension keeps besides has slots behind those of its group.
#pragma once

#include <vector>

#include "host/features/early_spec.h"

// How many slots of each type a group has. Some have no name, but copies take them along.
class DimStyleParameterGroup {
 public:
  virtual int GetNbInteger() const = 0;
  virtual int GetNbReal() const = 0;
  virtual int GetNbString() const = 0;
  virtual int GetNbExternalLink() const = 0;
  virtual int GetNbSubObjectLink() const = 0;
  virtual int GetNbByte() const = 0;

 protected:
  ~DimStyleParameterGroup() = default;
};

template <int integers, int reals, int strings, int externalLinks, int subObjectLinks, int bytes>
struct DimParameterGroup : DimStyleParameterGroup {
  int GetNbInteger() const override { return integers; }
  int GetNbReal() const override { return reals; }
  int GetNbString() const override { return strings; }
  int GetNbExternalLink() const override { return externalLinks; }
  int GetNbSubObjectLink() const override { return subObjectLinks; }
  int GetNbByte() const override { return bytes; }
};

// The text of a literal, made once: a build reads and writes hundreds of slots and properties by their names.
const QORUnicodeString& GetDimName(const char* literal);

struct DimGroup {
  const char* name;
  const char* facet;  // of two that share a group: that of the main value, or of the left line
};

// Access to the slots of one type, by its code.
template <int code>
struct DimSlotType;
template <>
struct DimSlotType<1> {
  using Value = int;
  static constexpr int kind = tk_integer;
  static Value Get(QORIEarlySpec& early, int index) { return early.GetInt(index); }
  static HRESULT Set(QORIEarlySpec& early, Value value, int index) { return early.SetInt(value, index); }
};
template <>
struct DimSlotType<2> {
  using Value = double;
  static constexpr int kind = tk_double;
  static Value Get(QORIEarlySpec& early, int index) { return early.GetDouble(index); }
  static HRESULT Set(QORIEarlySpec& early, Value value, int index) { return early.SetDouble(value, index); }
};
template <>
struct DimSlotType<3> {
  using Value = QORUnicodeString;
  static constexpr int kind = tk_string;
  static Value Get(QORIEarlySpec& early, int index) {
    QORUnicodeString value;
    early.GetString(value, index);
    return value;
  }
  static HRESULT Set(QORIEarlySpec& early, const Value& value, int index) { return early.SetString(value, index); }
};
template <>
struct DimSlotType<4> {
  using Value = QORISpecObject_var;
  static constexpr int kind = tk_specobject;
  static Value Get(QORIEarlySpec& early, int index) { return early.GetSpecLink(index); }
  static HRESULT Set(QORIEarlySpec& early, const Value& value, int index) { return early.SetSpecLink(value, index); }
};
template <>
struct DimSlotType<5> {
  using Value = QORISpecObject_var;
  static constexpr int kind = tk_feature;
  static Value Get(QORIEarlySpec& early, int index) { return early.GetSubObject(index); }
  static HRESULT Set(QORIEarlySpec& early, const Value& value, int index) { return early.SetSubObject(value, index); }
};
template <>
struct DimSlotType<6> {
  using Value = unsigned char;
  static constexpr int kind = tk_octet;
  static Value Get(QORIEarlySpec& early, int index) { return early.GetByte(index); }
  static HRESULT Set(QORIEarlySpec& early, Value value, int index) { return early.SetByte(value, index); }
};

template <int code>
struct DimParameter : StyleParameter {
  using Type = DimSlotType<code>;
  DimParameter(const DimGroup& group, const char* name, int index, int count = 1)
      : StyleParameter(group.name, name, code, index, count), facet(GetDimName(group.facet)) {}

  const QORUnicodeString& facet;
};
using DimInteger = DimParameter<1>;
using DimReal = DimParameter<2>;
using DimText = DimParameter<3>;
using DimLink = DimParameter<4>;  // to an object outside the dimension
using DimPart = DimParameter<5>;  // to another early object of the dimension, which owns it
using DimByte = DimParameter<6>;

// The slots of one early object. k, from 0, is the place in a parameter that holds several values.
class DimSlots {
 public:
  // Without a facet, each parameter is looked for in its own one. Of the facets that share a group, the second is
  // given: "DimTolDual", "DimValCompDual", "RightGapList".
  explicit DimSlots(QORIEarlySpec_var early, const char* facet = nullptr)
      : early_(std::move(early)), facet_(facet ? &GetDimName(facet) : nullptr) {}
  explicit operator bool() const { return static_cast<bool>(early_); }

  template <int code>
  bool Has(const DimParameter<code>& parameter, int k = 0) const {
    return Select(parameter.facet) && early_->IsValued(DimSlotType<code>::kind, parameter.index + k);
  }
  // Neutral when nothing is set.
  template <int code>
  typename DimSlotType<code>::Value Get(const DimParameter<code>& parameter, int k = 0) const {
    if (!Select(parameter.facet)) return {};
    return DimSlotType<code>::Get(*early_, parameter.index + k);
  }
  // False, and the value untouched, when nothing is set.
  template <int code, class T>
  bool Read(const DimParameter<code>& parameter, T& value, int k = 0) const {
    if (!Has(parameter, k)) return false;
    value = static_cast<T>(DimSlotType<code>::Get(*early_, parameter.index + k));
    return true;
  }
  // E_FAIL when the facet was never declared.
  template <int code>
  HRESULT Set(const DimParameter<code>& parameter, const typename DimSlotType<code>::Value& value, int k = 0) const {
    return Select(parameter.facet) ? DimSlotType<code>::Set(*early_, value, parameter.index + k) : E_FAIL;
  }
  // By index, as one change.
  HRESULT Set(const QORUnicodeString& facet, std::span<const std::pair<int, double>> reals) const {
    return Select(facet) ? QORSetDoubles(early_, reals) : E_FAIL;
  }
  template <int code>
  HRESULT Unset(const DimParameter<code>& parameter, int k = 0) const {
    return Select(parameter.facet) ? early_->Unset(DimSlotType<code>::kind, parameter.index + k) : E_FAIL;
  }

  bool HasFacet(const char* facet) const { return HasFacet(GetDimName(facet)); }
  bool HasFacet(const QORUnicodeString& facet) const { return early_ && early_->HasFacet(facet); }
  HRESULT DeclareFacet(const QORUnicodeString& facet) const;  // there already: nothing changes

 private:
  friend class DimFacetSlots;
  bool Select(const QORUnicodeString& facet) const {
    return early_ && early_->SelectFacet(facet_ ? *facet_ : facet) == S_OK;
  }

  QORIEarlySpec_var early_;
  const QORUnicodeString* facet_;
};

// The slots of one facet, for who reads many of them in a row: it is selected once, and they are good until another
// facet of the early object is. Slots that were given a facet keep to that one.
class DimFacetSlots {
 public:
  DimFacetSlots(const DimSlots& slots, const QORUnicodeString& facet)
      : early_(slots.Select(facet) ? &*slots.early_ : nullptr) {}
  explicit operator bool() const { return early_; }

  template <int code>
  typename DimSlotType<code>::Value Get(const DimParameter<code>& parameter, int k = 0) const {
    if (!early_) return {};
    return DimSlotType<code>::Get(*early_, parameter.index + k);
  }
  template <int code, class T>
  bool Read(const DimParameter<code>& parameter, T& value, int k = 0) const {
    if (!early_ || !early_->IsValued(DimSlotType<code>::kind, parameter.index + k)) return false;
    value = static_cast<T>(Get(parameter, k));
    return true;
  }

 private:
  QORIEarlySpec* early_;
};

// Each extension line has at most this many gaps. Gap k has four reals from GapPointList + 4k: x and y of both its
// ends.
constexpr int DimMaxGaps = 8;

// One facet of an early object and what it holds.
struct DimFacet {
  const char* name;
  const DimStyleParameterGroup* group;
  bool isThereAtOnce;  // in a new object; the others come with their first value
};
// The facets of "QORDrwDimensionEarly", "QORDrwDimLinesEarly" or "QORDrwDimValueEarly".
const std::vector<DimFacet>& GetDimFacets(const char* earlyType);

struct QORDrwDimensionInstanceBlock : DimParameterGroup<2, 2, 0, 1, 2, 2> {
  static constexpr DimGroup group{"DimensionInstance", "DimInst"};
  DimInteger DimType{group, "DimType", 1};
  DimInteger CreationType{group, "CreationType", 2};
  DimReal VecDirProjX{group, "VecDirProjX", 1};
  DimReal VecDirProjY{group, "VecDirProjY", 2};
  DimLink Constraint{group, "Constraint", 1};
  DimPart DimensionLines{group, "DimensionLines", 1};
  DimPart DimensionValue{group, "DimensionValue", 2};
  DimByte AngleSector{group, "AngleSector", 1};
  DimByte DiameterOneSymbol{group, "DiameterOneSymbol", 2};
};

struct QORDrwDimensionStyleBlock : DimParameterGroup<4, 0, 0, 0, 0, 6> {
  static constexpr DimGroup group{"DimensionStyle", "DimStyle"};
  DimInteger Version{group, "Version", 1};
  DimInteger RepMode{group, "RepMode", 2};
  DimByte ViewMode{group, "ViewMode", 1};
  DimByte SymmetryMode{group, "SymmetryMode", 2};
  DimInteger ChamferRepType{group, "ChamferRepType", 3};
  DimInteger ChamferValFormat{group, "ChamferValFormat", 4};
  DimByte ValueSide{group, "ValueSide", 3};
  DimByte AutoMode{group, "AutoMode", 4};
  DimByte DimensionNullFlag{group, "DimensionNullFlag", 5};
  DimByte ExtLine3DFlag{group, "ExtLine3DFlag", 6};
};

struct QORDrwDimCumulateBlock : DimParameterGroup<1, 0, 0, 0, 0, 1> {
  static constexpr DimGroup group{"DimCumulate", "DimCumul"};
  DimByte ZeroDisplay{group, "ZeroDisplay", 1};
  DimInteger NegativeValue{group, "NegativeValue", 1};
};

struct QORDrwDimensionLineBlock : DimParameterGroup<10, 9, 0, 0, 0, 6> {
  static constexpr DimGroup group{"DimensionLine", "DimLine"};
  DimInteger Symbol1{group, "Symbol1", 1};
  DimInteger SymbColor1{group, "SymbColor1", 2};
  DimReal SymbThick1{group, "SymbThick1", 1};
  DimInteger Symbol2{group, "Symbol2", 3};
  DimInteger SymbColor2{group, "SymbColor2", 4};
  DimReal SymbThick2{group, "SymbThick2", 2};
  DimByte Representation{group, "Representation", 1};
  DimInteger Color{group, "Color", 5};
  DimReal Thickness{group, "Thickness", 3};
  DimByte Orientation{group, "Orientation", 2};
  DimByte Reference{group, "Reference", 3};
  DimInteger PositioningMode{group, "PositioningMode", 6};
  DimReal Angle{group, "Angle", 4};
  DimByte SymbolMode{group, "SymbolMode", 4};
  DimReal PositioningShift{group, "PositioningShift", 5};
  DimInteger PositioningDomain{group, "PositioningDomain", 7};
  DimInteger DimLineType{group, "DimLineType", 8};
  DimReal OverrunLength{group, "OverrunLength", 6};
  DimInteger OverrunSide{group, "OverrunSide", 9};
  DimByte IsForshorten{group, "IsForshorten", 5};
  DimReal LeaderAngle{group, "LeaderAngle", 7};
  DimReal LeaderLength{group, "LeaderLength", 8};
  DimInteger LeaderSymbolMode{group, "LeaderSymbolMode", 10};
  DimByte TillCenterMode{group, "TillCenterMode", 6};
  DimReal RefAngle{group, "RefAngle", 9};
};

struct QORDrwDimMathBlock : DimParameterGroup<0, 19, 0, 0, 0, 4> {
  static constexpr DimGroup group{"DimMath", "DimMath"};
  DimReal ExtLinePt1X{group, "ExtLinePt1X", 1};
  DimReal ExtLinePt1Y{group, "ExtLinePt1Y", 2};
  DimReal ExtLinePt2X{group, "ExtLinePt2X", 3};
  DimReal ExtLinePt2Y{group, "ExtLinePt2Y", 4};
  DimReal ExtLinePtCX{group, "ExtLinePtCX", 5};
  DimReal ExtLinePtCY{group, "ExtLinePtCY", 6};
  DimReal DimLinePt1X{group, "DimLinePt1X", 7};
  DimReal DimLinePt1Y{group, "DimLinePt1Y", 8};
  DimReal DimLinePt2X{group, "DimLinePt2X", 9};
  DimReal DimLinePt2Y{group, "DimLinePt2Y", 10};
  DimReal DimLinePtCX{group, "DimLinePtCX", 11};
  DimReal DimLinePtCY{group, "DimLinePtCY", 12};
  DimReal DecimalValue{group, "DecimalValue", 13};
  DimByte LeftExtLineVisu{group, "LeftExtLineVisu", 1};
  DimByte RightExtLineVisu{group, "RightExtLineVisu", 2};
  DimByte ExtLineLine3D1{group, "ExtLineLine3D1", 3};
  DimByte ExtLineLine3D2{group, "ExtLineLine3D2", 4};
  DimReal ExtLine3DPt1X{group, "ExtLine3DPt1X", 14};
  DimReal ExtLine3DPt1Y{group, "ExtLine3DPt1Y", 15};
  DimReal ExtLine3DPt1Z{group, "ExtLine3DPt1Z", 16};
  DimReal ExtLine3DPt2X{group, "ExtLine3DPt2X", 17};
  DimReal ExtLine3DPt2Y{group, "ExtLine3DPt2Y", 18};
  DimReal ExtLine3DPt2Z{group, "ExtLine3DPt2Z", 19};
};

struct QORDrwExtensionLineBlock : DimParameterGroup<4, 10, 0, 0, 0, 4> {
  static constexpr DimGroup group{"ExtensionLine", "ExtensionLine"};
  DimInteger Color{group, "Color", 1};
  DimInteger free1{group, "free1", 3};
  DimInteger free2{group, "free2", 4};
  DimReal Thickness{group, "Thickness", 1};
  DimReal OverRun{group, "OverRun", 2};
  DimReal Gap{group, "Gap", 3};
  DimByte ExtensionLineType{group, "ExtensionLineType", 1};
  DimByte HaveFunnel{group, "HaveFunnel", 2};
  DimByte LeftExtLineHide{group, "LeftExtLineHide", 3};
  DimByte RightExtLineHide{group, "RightExtLineHide", 4};
  DimReal LeftExtLineGap{group, "LeftExtLineGap", 4};
  DimReal RightExtLineGap{group, "RightExtLineGap", 5};
  DimReal LeftExtLineORun{group, "LeftExtLineORun", 6};
  DimReal RightExtLineORun{group, "RightExtLineORun", 7};
  DimReal ExtensionSlant{group, "ExtensionSlant", 8};
  DimReal LeftExtLine3DGap{group, "LeftExtLine3DGap", 9};
  DimReal RightExtLine3DGap{group, "RightExtLine3DGap", 10};
};

struct QORDrwExtensionLineGapBlock : DimParameterGroup<1, 1, 0, 0, 0, 0> {
  static constexpr DimGroup group{"ExtensionLineGap", "LeftGapList"};
  DimInteger NbGap{group, "NbGap", 1};
  DimReal GapPointList{group, "GapPointList", 1};
};

struct QORDrwForshortenedLineBlock : DimParameterGroup<2, 5, 0, 0, 0, 1> {
  static constexpr DimGroup group{"ForshortenedLine", "FShortLine"};
  DimInteger ValueLocationMode{group, "ValueLocationMode", 1};
  DimInteger OrientationMode{group, "OrientationMode", 2};
  DimReal Angle{group, "Angle", 1};
  DimReal SymbolScale{group, "SymbolScale", 2};
  DimReal SymbolRatio{group, "SymbolRatio", 3};
  DimReal CenterPointX{group, "CenterPointX", 4};
  DimReal CenterPointY{group, "CenterPointY", 5};
  DimByte MoveBehavior{group, "MoveBehavior", 1};
};

struct QORDrwFunnelBlock : DimParameterGroup<2, 3, 0, 0, 0, 0> {
  static constexpr DimGroup group{"Funnel", "Funnel"};
  DimInteger FunnelMode{group, "FunnelMode", 1};
  DimInteger FunnelSide{group, "FunnelSide", 2};
  DimReal Angle{group, "Angle", 1};
  DimReal Height{group, "Height", 2};
  DimReal Width{group, "Width", 3};
};

struct QORDrwDimValueInstanceBlock : DimParameterGroup<0, 3, 2, 0, 0, 3> {
  static constexpr DimGroup group{"DimValueInstance", "DimValInst"};
  DimByte HaveDimMainValue{group, "HaveDimMainValue", 1};
  DimByte HaveDimDualValue{group, "HaveDimDualValue", 2};
  DimReal free{group, "free", 1};
  DimByte FakeMode{group, "FakeMode", 3};
  DimText FakeMainValue{group, "FakeMainValue", 1};
  DimText FakeDualValue{group, "FakeDualValue", 2};
  DimReal DecValX{group, "DecValX", 2};
  DimReal DecValY{group, "DecValY", 3};
};

struct QORDrwDimValueStyleBlock : DimParameterGroup<1, 2, 0, 0, 0, 12> {
  static constexpr DimGroup group{"DimValueStyle", "DimValStyle"};
  DimByte ScoringDescription{group, "ScoringDescription", 1, 3};
  DimByte Orientation{group, "Orientation", 4};
  DimByte Reference{group, "Reference", 5};
  DimByte FrameDescription{group, "FrameDescription", 6, 3};
  DimReal Angle{group, "Angle", 1};
  DimInteger Version{group, "Version", 1};
  DimByte DualValueDisplay{group, "DualValueDisplay", 9};
  DimByte Bold{group, "Bold", 10};
  DimByte Italic{group, "Italic", 11};
  DimByte BlankingMode{group, "BlankingMode", 12};
};

struct QORDrwDimValueComponentBlock : DimParameterGroup<1, 5, 9, 0, 0, 4> {
  static constexpr DimGroup group{"DimValueComponent", "DimValCompMain"};
  DimText PoliceName{group, "PoliceName", 1};
  DimByte Unit{group, "Unit", 1};
  DimReal Precision{group, "Precision", 1};
  DimReal Size{group, "Size", 2};
  DimReal Spacing{group, "Spacing", 3};
  DimText Texts{group, "Texts", 2, 8};
  DimByte Type{group, "Type", 2};
  DimInteger TextColor{group, "TextColor", 1};
  DimReal Angle{group, "Angle", 4};
  DimByte NumDescrFmt{group, "NumDescrFmt", 3};
  DimByte DisplayFact{group, "DisplayFact", 4};
  DimReal Ratio{group, "Ratio", 5};
};

struct QORDrwDimToleranceBlock : DimParameterGroup<1, 2, 2, 0, 0, 3> {
  static constexpr DimGroup group{"DimTolerance", "DimTolMain"};
  DimReal LowerValue{group, "LowerValue", 1};
  DimReal UpperValue{group, "UpperValue", 2};
  DimInteger DisplayMode{group, "DisplayMode", 1};
  DimByte ToleranceType{group, "ToleranceType", 1};
  DimByte ConvertMode{group, "ConvertMode", 2};
  DimText FirstAlphaTol{group, "FirstAlphaTol", 1};
  DimText SecondAlphaTol{group, "SecondAlphaTol", 2};
  DimByte NoDescr{group, "NoDescr", 3};
};

struct QORDrwDimChamfValueBlock : DimParameterGroup<0, 2, 0, 0, 0, 8> {
  static constexpr DimGroup group{"DimChamfValue", "DimValChfFmt"};
  DimByte MainUnit{group, "MainUnit", 1};
  DimByte DualUnit{group, "DualUnit", 2};
  DimReal MainPrecision{group, "MainPrecision", 1};
  DimReal DualPrecision{group, "DualPrecision", 2};
  DimByte MainType{group, "MainType", 3};
  DimByte DualType{group, "DualType", 4};
  DimByte MainNumDescrFmt{group, "MainNumDescrFmt", 5};
  DimByte DualNumDescrFmt{group, "DualNumDescrFmt", 6};
  DimByte MainNumDispFact{group, "MainNumDispFact", 7};
  DimByte DualNumDispFact{group, "DualNumDispFact", 8};
};

extern const QORDrwDimensionInstanceBlock DimensionInstanceBlock;
extern const QORDrwDimensionStyleBlock DimensionStyleBlock;
extern const QORDrwDimCumulateBlock DimCumulateBlock;
extern const QORDrwDimensionLineBlock DimensionLineBlock;
extern const QORDrwDimMathBlock DimMathBlock;
extern const QORDrwExtensionLineBlock ExtensionLineBlock;
extern const QORDrwExtensionLineGapBlock ExtensionLineGapBlock;
extern const QORDrwForshortenedLineBlock ForshortenedLineBlock;
extern const QORDrwFunnelBlock FunnelBlock;
extern const QORDrwDimValueInstanceBlock DimValueInstanceBlock;
extern const QORDrwDimValueStyleBlock DimValueStyleBlock;
extern const QORDrwDimValueComponentBlock DimValueComponentBlock;
extern const QORDrwDimToleranceBlock DimToleranceBlock;
extern const QORDrwDimChamfValueBlock DimChamfValueBlock;
