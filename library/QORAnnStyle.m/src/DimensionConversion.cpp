/*
 * Adapts dimensions and cumulated systems to a new standard by comparing it with the
 * ReplacedStandard kept from the old one. ConvertDimension first corrects the offset of the value,
 * then the look if the parent standard changed, then the thicknesses on request; after that it
 * builds the dimension and puts a shifted value back if its line changed shape.
 * ConvertCumulatedSystem leaves the alignment to the system itself and asks for it when reference
 * or position differ.
 */
#include <cmath>
#include <optional>
#include <string>

#include "host/drawing/records.h"
#include "host/runtime/system.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimDimensionGraphicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnStyle.m/LocalInterfaces/QORDftLegacyStdImportOp.h"
#include "library/QORAnnStyle.m/PublicInterfaces/DimensionStyleFamily.h"

namespace {

enum Reference : unsigned char { OnScreen = 0, OnView = 1, OnLine = 2 };
enum Arrow : int { SimpleArrow = 1, FilledArrow = 3 };

// Read once when the library is loaded, so a later change of the environment variable has no
// effect.
const bool doThicknessesFollow = QORGetEnv("DRWDimThicknessStdSwitch");

// Starts from 0, as cumulatedTextReference does in ReplacedStandard.
int GetTextReference(QORIDrwStandard& standard) {
  int reference = 0;
  AnnFails(SUCCEEDED(standard.GetIntegerValue("Dimension.CUMLTxtReference", 1, &reference)),
           "Unable to retrieve Dimension.CUMLTxtReference parameter value.");
  return reference;
}

// A value on its line moves to where the new standard has it.
void OffsetValue(QORIDrwStandard& standard, const QORIDrwDimDimension_var& dimension, QORIDrwDimValue& value) {
  double x = 0, y = 0;
  // A value that already has a distance from its line, such as 3, keeps it; x is passed through
  // unchanged.
  if (AnnFails(SUCCEEDED(value.GetOffset(x, y))) || std::abs(y) >= GetDrwTolerance(DrwNumeric)) return;
  if (!AnnFails(SUCCEEDED(GetDefaultValueOffsetY(standard, dimension, y)))) value.SetOffset(x, y);
}

// The two ends are judged separately: with old 3 and wanted 1, the symbols 3 and 5 become 1 and 5.
void ReplaceArrows(QORIDrwDimDimensionLine& line, Arrow old, Arrow wanted) {
  int symbols[2] = {};
  line.GetSymbols(symbols[0], symbols[1]);
  for (int& symbol : symbols)
    if (symbol == old) symbol = wanted;
  line.SetSymbols(symbols[0], symbols[1]);
}

void ReplaceReference(QORIDrwDimValue& value, Reference old, Reference wanted) {
  constexpr int Along = 0;
  if (value.GetValueReference() == old && value.GetValueOrientation() == Along) value.SetValueReference(wanted);
}

using Graphics = QORDrwDimDimensionGraphicServices;

// Halfway between opposite corners of the text box: (10, 20) and (30, 26) give (20, 23). Empty
// when there is no box.
std::optional<QORMathPoint2D> GetMiddleOfValue(const QORIDrwDimDimension_var& dimension) {
  QORMathPoint2D corner, opposite, unused;
  if (FAILED(Graphics::GetTextBox(dimension, corner, unused, unused, opposite))) return std::nullopt;
  return corner + 0.5 * (opposite - corner);
}

// The two directions are not mirror images: towards ANSI a radius also gets a line in two parts,
// which the way back leaves alone.
void ConvertLook(int type, QORIDrwDimValue& value, QORIDrwDimDimensionLine& line, bool toAmerican) {
  if (!toAmerican) {
    ReplaceReference(value, OnScreen, OnLine);
    ReplaceArrows(line, FilledArrow, SimpleArrow);
    return;
  }
  ReplaceReference(value, OnLine, OnScreen);
  ReplaceArrows(line, SimpleArrow, FilledArrow);
  // Relies on the radius types being consecutive in the enumeration; the fillet is tested by
  // itself.
  const bool isRadius = (type >= DrwDimRadius && type <= DrwDimRadiusEdge) || type == DrwDimFillet;
  if (!isRadius) return;
  constexpr unsigned char Level = 0;
  line.SetRepresentation(DimLineTwoParts);
  line.SetReference(OnScreen);
  line.SetOrientation(Level);
}

// Lines keep their place in the table of thicknesses; those that the new table lacks stay as they are.
void ConvertThicknesses(const ReplacedStandard& old, QORIDrwStandard& standard, QORIDrwDimDimensionLine& line,
                        QORIDrwDimExtensionLine& extension) {
  // Finds the nearest old thickness and takes the new one of the same index. With old thicknesses
  // 0.13, 0.25 and 0.35, a line of 0.26 gets the second of the new standard. Of two equally near,
  // the lower index wins.
  const auto convert = [&](double& thickness) {
    int nearest = 0;
    double best = GetDrwTolerance(DrwInfinity), converted = 0;
    for (int i = 0; i < ReplacedStandard::ThicknessCount; ++i) {
      const double distance = std::abs(thickness - old.thicknesses[i]);
      if (old.thicknesses[i] <= 0 || distance >= best) continue;
      best = distance;
      // The standard counts from 1, the array from 0; that leaves 0 to mean that no old thickness
      // was found.
      nearest = i + 1;
    }
    if (nearest && SUCCEEDED(standard.GetDoubleValue("LineThickness.mm", nearest, &converted)) && converted > 0)
      thickness = converted;
  };
  int color = 0, colors[2] = {};
  double thickness = 0, thicknesses[2] = {};
  line.GetColorAndThickness(color, thickness);
  convert(thickness);
  line.SetColorAndThickness(color, thickness);
  line.GetSymbolsColorAndThickness(colors[0], thicknesses[0], colors[1], thicknesses[1]);
  for (double& each : thicknesses) convert(each);
  line.SetSymbolsColorAndThickness(colors[0], thicknesses[0], colors[1], thicknesses[1]);
  extension.GetColorAndThickness(color, thickness);
  convert(thickness);
  extension.SetColorAndThickness(color, thickness);
}

}  // namespace

HRESULT GetDefaultValueOffsetY(QORIDrwStandard& standard, const QORIDrwDimDimension_var& dimension, double& offset) {
  // For a radius this reads "Styles.RadiusDimension.Default.Value.OffsetY".
  const std::string path = std::string("Styles.") + GetDimensionStyleFamily(dimension) + ".Default.Value.OffsetY";
  return standard.GetDoubleValue(path.c_str(), 1, &offset);
}

HRESULT ConvertDimension(const ReplacedStandard& old, const QORIDrwStandard_var& standard,
                         const QORUnicodeString& parent, const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(standard) || AnnMissing(model)) return E_UNEXPECTED;
  const QORIDrwDimValue_var value = dimension->GetValue();
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();

  const QORIDftDimCumulate_var cumulate = dimension;
  if (value && cumulate && cumulate->IsCumulate() == S_OK &&
      GetTextReference(*standard) != old.cumulatedTextReference) {
    double x = 0, y = 0;
    value->GetOffset(x, y);
    // Drops the shift along the line but keeps the distance from it. As the shift is now 0, the
    // value doesn't count as chosen below.
    value->SetOffset(0.0, y);
  }
  std::optional<QORMathPoint2D> chosen;
  // A new version of the same parent standard skips this block and goes on to the thicknesses and
  // the build.
  if (value && line && !(parent == old.parent)) {
    const int type = dimension->GetDimensionType();
    if (!AnnFails(type != DrwDimNoType)) OffsetValue(*standard, dimension, *value);
    const int representation = line->GetRepresentation();
    double along = 0, across = 0;
    value->GetOffset(along, across);
    const bool isChosen = std::abs(along) >= GetDrwTolerance(DrwLength);
    // Measured before ConvertLook, which may change the line that the value belongs to.
    const std::optional<QORMathPoint2D> place = isChosen ? GetMiddleOfValue(dimension) : std::nullopt;
    if (IsANSI(parent) != IsANSI(old.parent)) ConvertLook(type, *value, *line, IsANSI(parent));
    // The place is needed again just when the representation changed, as for a radius that becomes
    // ANSI and was not yet in two parts.
    if (line->GetRepresentation() != representation) chosen = place;
  }
  if (doThicknessesFollow && line && extension) ConvertThicknesses(old, *standard, *line, *extension);
  QORDrwDimServices::UpdateMultiTol(dimension, false);
  model->Build(DrwOriginProperty);
  // Has to follow Build, so that the point is applied to the dimension in its new shape.
  if (chosen) dimension->PositionFromPoint(*chosen, DimMovesLineAndValue, DimSectorKept);
  return S_OK;
}

HRESULT ConvertCumulatedSystem(const ReplacedStandard& old, const QORIDrwStandard_var& standard,
                               const QORIDrwDimSystem_var& system) {
  if (AnnMissing(standard) || AnnMissing(system)) return E_UNEXPECTED;
  QORDrwDimSystemType type;
  // A system whose type can't be read is treated like one of another type.
  if (FAILED(system->GetSystemType(&type)) || type != DimSystemCumulated) return S_FALSE;
  constexpr int AlignValues = 1;
  double position = 0;
  AnnFails(SUCCEEDED(standard->GetDoubleValue("Dimension.CUMLExtLTxtVPos", 1, &position)));
  // Without a difference in either setting the system isn't updated, and its values stay where
  // they are.
  if (GetTextReference(*standard) == old.cumulatedTextReference && position == old.cumulatedTextPosition) return S_OK;
  return AnnFails(SUCCEEDED(system->Update(AlignValues))) ? E_UNEXPECTED : S_OK;
}
