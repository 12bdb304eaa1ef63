// Replaces one colour by another in all that a dimension is drawn with: its line and symbols, its extension lines, its
// text.
#include "host/drawing/visualization.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnColor.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnSubstituteColorAdapter.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"

namespace {

// The setter takes colour and thickness together, so the thickness is read first and written back
// unchanged. Nothing is written when the colour differs.
template <class Line>
void Replace(const Line& line, int oldColor, int newColor) {
  int color = 0;
  double thickness = 0;
  line->GetColorAndThickness(color, thickness);
  if (color == oldColor) line->SetColorAndThickness(newColor, thickness);
}

// Both symbols are written by one call, so the one that doesn't match gets its own colour back.
// With colours 5 and 7, replacing 5 by 9 writes 9 and 7.
void ReplaceInSymbols(const QORIDrwDimDimensionLine_var& line, int oldColor, int newColor) {
  int colors[2] = {};
  double thicknesses[2] = {};
  line->GetSymbolsColorAndThickness(colors[0], thicknesses[0], colors[1], thicknesses[1]);
  if (colors[0] != oldColor && colors[1] != oldColor) return;
  for (int& color : colors)
    if (color == oldColor) color = newColor;
  line->SetSymbolsColorAndThickness(colors[0], thicknesses[0], colors[1], thicknesses[1]);
}

}  // namespace

class QOREDrwDimension2DSubstituteColor : public QORAnnSubstituteColorAdapter {
  QOR_CLASS(QOREDrwDimension2DSubstituteColor, QORAnnSubstituteColorAdapter, QORInterfaceExtension, "DrwDimension")

 public:
  HRESULT SubstituteColor(unsigned oldRed, unsigned oldGreen, unsigned oldBlue, unsigned oldAlpha, unsigned newRed,
                          unsigned newGreen, unsigned newBlue, unsigned newAlpha) override {
    const QORIDrwDimDimension_var dimension = GetImpl();
    const QORIDrwTextProperties_var text = GetImpl();
    if (AnnMissing(dimension) || AnnMissing(text)) return E_UNEXPECTED;
    const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
    const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();
    // Everything needed is checked before the first write, so a missing part leaves the dimension
    // as it was, not half recoloured.
    if (AnnMissing(line) || AnnMissing(extension)) return E_UNEXPECTED;

    const int oldColor = AnnColor{oldRed, oldGreen, oldBlue, oldAlpha}.Pack();
    const int newColor = AnnColor{newRed, newGreen, newBlue, newAlpha}.Pack();
    Replace(line, oldColor, newColor);
    ReplaceInSymbols(line, oldColor, newColor);
    Replace(extension, oldColor, newColor);
    unsigned red = 0, green = 0, blue = 0, anyAlpha = 0;
    // The text is compared by red, green and blue alone; its alpha is read but ignored, though the
    // new alpha is written. Lines and symbols compare the packed colour instead.
    if (SUCCEEDED(text->GetColor(red, green, blue, anyAlpha)) && red == oldRed && green == oldGreen && blue == oldBlue)
      text->SetColor(newRed, newGreen, newBlue, newAlpha);

    // Sent after all the writes, so that whoever answers the event reads finished colours. Its
    // values carry no alpha.
    QORVisPropertiesValues shown;
    shown.SetColor(newRed, newGreen, newBlue);
    QORDfsVisuEventsToolbox::DispatchModifyVisProperties(dimension, VisGeomLines, VisColor, shown);
    return S_OK;
  }
};
QOR_BOA(QOREDrwDimension2DSubstituteColor, QORI2DSubstituteColor)
