// The style of sheets: scale, projection method and paper. Each kind of sheet adds its own.
#pragma once

#include "library/QORAnnStyle.m/PublicInterfaces/QORDftElementWithStyle.h"

class QORDftElementWithStyleForSheetAdapter : public QORDftElementWithStyle {
  QOR_CLASS(QORDftElementWithStyleForSheetAdapter, QORIDftElementWithStyle, QORImplementation, "0")
 public:
  // A paper that can't be set goes to the abend log; the rest is set, and the answer is S_OK.
  HRESULT SetStyle(QORIDftStyle* style, int, int) override;
  HRESULT UpdateStyle(QORIDftStyle* style) override;
  virtual HRESULT SetSpecificStyle(QORIDftStyle* style) = 0;
  virtual HRESULT UpdateSpecificStyle(QORIDftStyle* style) = 0;

 protected:
  const char* GetStyleFamily() const override { return "Sheet"; }
};
