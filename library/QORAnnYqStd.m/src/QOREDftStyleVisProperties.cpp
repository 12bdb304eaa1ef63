/*
 * Reports how lines or points of an annotation look, as far as its style tells. GetPropertiesAtt
 * checks the request, lets LinesOf or PointsOf fill a Look, and copies the wanted parts into the
 * caller's values. A Look pairs each value with its own HRESULT, so one property can be missing
 * without harming the others. Where several parameters describe one property, ReadSame reads them
 * all and compares them with the first.
 */
#include <array>

#include "host/drawing/visualization.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StyleReader.h"

// Colour, line type, thickness and point symbol that a style gives. S_DEFAULTED: the parts of the annotation differ,
// and this is the value of the main one.
class QOREDftStyleVisProperties : public QORExtIVisProperties {
  QOR_CLASS(QOREDftStyleVisProperties, QORIVisProperties, QORDataExtension, "QORDftStyle")

 public:
  HRESULT GetPropertiesAtt(QORVisPropertiesValues& values, int property, int geometryType, unsigned = 0,
                           unsigned = 0) override;
};
QOR_BOA(QOREDftStyleVisProperties, QORIVisProperties)

namespace {

using Color = std::array<int, 3>;
using Paths = std::initializer_list<const char*>;

// Asks for the number of values first: GetIntegerValues writes into an array of three, so any
// other count is refused before the read.
HRESULT Read(const StyleReader& style, const char* path, Color& color) {
  int type = 0, count = 0;
  const HRESULT found = style.Style()->GetParameterType(path, &type, &count);
  if (FAILED(found) || count != static_cast<int>(color.size())) return E_FAIL;
  return style.Style()->GetIntegerValues(path, color.data(), &count);
}
// Gives integers the same call as colours, so that ReadSame can pick the right one by the type of
// value.
HRESULT Read(const StyleReader& style, const char* path, int& value) { return style.Get(path, value); }

// The first value; all must be there, but for the optional ones.
template <class Value>
HRESULT ReadSame(const StyleReader& style, Paths paths, Value& value, Paths optionalPaths = {}) {
  // Remains E_FAIL if paths is empty; the coordinate dimension uses this to have no thickness.
  HRESULT result = E_FAIL;
  for (const char* path : paths) {
    Value other{};
    const HRESULT read = Read(style, path, other);
    // One required path that cannot be read fails the whole property, even if value has already
    // been set from the first path.
    if (FAILED(read)) return read;
    // The first path supplies value and the others are only compared with it. For a Text style
    // with Graphic.Color 0,0,0 and Font.Color 255,0,0 the answer is 0,0,0 with S_DEFAULTED.
    if (path == *paths.begin()) {
      value = other;
      result = read;
    } else if (other != value) {
      result = S_DEFAULTED;
    }
  }
  for (const char* path : optionalPaths) {
    Value other{};
    // An optional path that is missing changes nothing, and none is read once a required one has
    // failed.
    if (SUCCEEDED(result) && SUCCEEDED(Read(style, path, other)) && other != value) result = S_DEFAULTED;
  }
  return result;
}

// A value counts only if its HRESULT is a success. All of them start at E_FAIL, so whatever is not
// read is reported as not given.
struct Look {
  HRESULT hasColor = E_FAIL, hasLineType = E_FAIL, hasWidth = E_FAIL, hasSymbol = E_FAIL;
  Color color{};
  int lineType = 1, width = 1, symbol = 0;

  void ReadLines(const StyleReader& style, Paths colors, const char* lineTypePath, Paths widths,
                 Paths optionalColors = {}) {
    hasColor = ReadSame(style, colors, color, optionalColors);
    // A null path means that the kind has no line type, and hasLineType keeps E_FAIL.
    if (lineTypePath) hasLineType = style.Get(lineTypePath, lineType);
    hasWidth = ReadSame(style, widths, width);
  }
};

Look LinesOf(const StyleReader& style) {
  // Within this function Color is a path and hides the type of that name.
  constexpr const char *Type = "Graphic.Linetype", *Width = "Graphic.Thickness", *Color = "Graphic.Color";
  Look look;
  if (style.IsOf({"Curve", "ConstructionCurve"})) {
    look.ReadLines(style, {"Color"}, "LineType", {"Thickness"});
  } else if (style.IsOf({"Tolerance", "Balloon", "WeldingSymbol", "AxisLine", "CenterLine", "Thread", "Arrow",
                         "RoughnessSymbol", "DatumTarget", "DatumFeature", "IndicatorEdge"})) {
    look.ReadLines(style, {Color}, Type, {Width});
  } else if (style.IsOf({"ProjectionCallout", "SectionCallout"})) {
    look.ReadLines(style, {"Color", "Text.Font.Color"}, "Profile.LineType", {"Profile.Thickness"});
  } else if (style.IsOf({"DetailCallout"})) {
    look.ReadLines(style, {"Color", "Text.Font.Color"}, "LineType", {"Thickness"});
  } else if (style.IsOf({"Text"})) {
    look.ReadLines(style, {Color, "Font.Color"}, Type, {Width});
  } else if (style.IsOf({"Table"}) && style.Style()->GetVersion() < 100) {
    look.ReadLines(style, {Color, "Cells.Font.Color"}, Type, {Width});
  } else if (style.IsOf({"Table"})) {
    look.ReadLines(style, {Color, "CellStyles.WholeTable.Font.Color"}, Type, {Width},
                   {"CellStyles.LeftColumns.Font.Color", "CellStyles.RightColumns.Font.Color",
                    "CellStyles.TopRows.Font.Color", "CellStyles.BottomRows.Font.Color"});
  } else if (style.IsOf({"CoordinateDimension"})) {
    // Tested before IsDimension, so this kind gives a colour only, without line type or thickness.
    look.ReadLines(style, {Color}, nullptr, {});
  } else if (style.IsDimension()) {
    look.ReadLines(
        style,
        {"Font.Color", "ExtensionLine.Color", "DimensionLine.Color", "Symbols.Symbol1.Color", "Symbols.Symbol2.Color"},
        nullptr,
        {"DimensionLine.Thickness", "ExtensionLine.Thickness", "Symbols.Symbol1.Thickness",
         "Symbols.Symbol2.Thickness"});
  }
  // A kind that no branch matched returns with every HRESULT still E_FAIL.
  return look;
}

Look PointsOf(const StyleReader& style) {
  Look look;
  // Tried for every kind of style, while the symbol below is read only for points and curves.
  look.hasColor = ReadSame(style, {"Color"}, look.color);
  const char* path = nullptr;
  if (style.IsOf({"Point", "ConstructionPoint"})) path = "PointType";
  if (style.IsOf({"Curve", "ConstructionCurve"})) path = "ControlPoints.PointType";
  QORUnicodeString text;
  if (path && SUCCEEDED(style.Get(path, text)))
    look.hasSymbol = FindCode({{{"Cross", 1},
                                {"Plus", 2},
                                {"Concentric", 3},
                                {"Coincident", 4},
                                {"Fullcircle", 5},
                                {"Fullsquare", 6},
                                {"Star", 7},
                                {"Dot", 8},
                                {"Smalldot", 9}}},
                              text, look.symbol);
  return look;
}

}  // namespace

HRESULT QOREDftStyleVisProperties::GetPropertiesAtt(QORVisPropertiesValues& values, int property, int geometryType,
                                                    unsigned, unsigned) {
  const StyleReader style(GetImpl());
  if (AnnMissing(style.Style())) return E_UNEXPECTED;
  if (geometryType != VisGeomLines && geometryType != VisGeomPoints) return E_FAIL;
  const bool isLines = geometryType == VisGeomLines;
  const Look look = isLines ? LinesOf(style) : PointsOf(style);

  HRESULT result = S_OK;
  // Handles one property of the request. Asked for by itself, it passes its HRESULT on,
  // S_DEFAULTED included. Under VisAll anything but S_OK turns the whole result into E_FAIL, yet
  // the values that could be read are still set: a coordinate dimension sets its colour and
  // returns E_FAIL, as it has no line type.
  const auto give = [&](int which, HRESULT has, auto set) {
    if (property != which && property != VisAll) return;
    if (SUCCEEDED(has)) set();
    if (property == which)
      result = has;
    else if (has != S_OK)
      result = E_FAIL;
  };
  // Lines know colour, line type and width; points know colour and symbol. Without this test any
  // other property would pass through every give call untouched and return S_OK.
  if (property != VisAll && property != VisColor && property != (isLines ? VisLineType : VisSymbol) &&
      (!isLines || property != VisWidth))
    return E_FAIL;
  give(VisColor, look.hasColor, [&] { values.SetColor(look.color[0], look.color[1], look.color[2], 0); });
  if (isLines) {
    give(VisLineType, look.hasLineType, [&] { values.SetLineType(look.lineType, 0); });
    give(VisWidth, look.hasWidth, [&] { values.SetWidth(look.width, 0); });
  } else {
    give(VisSymbol, look.hasSymbol, [&] { values.SetSymbolType(look.symbol); });
  }
  return result;
}
