// A dimension with its early objects and nothing set: what the tests of its parts ask of it.
#pragma once

#include "host/sketch/constraints.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "tests/scene.h"

struct BareDimension {
  QORIDrwDimDimension_var dimension;
  QORIEarlySpec_var early, lines;
  QORIDrwDimDimensionLine_var line;
  QORIDrwDimExtensionLine_var extension;
  QORIDrwDimValue_var value;

  static BareDimension Make(const Scene& scene, QORDrwDimType type, const char* linesType = "QORDrwDimLinesEarly");
};

// A system that holds dimensions without laying them out.
class TestSystem : public QORImplements<QORIDrwDimSystem> {
  QOR_CLASS(TestSystem, QORBaseUnknown, QORDataExtension, "TestSystem")

 public:
  static void Make(const Scene& scene, QORDrwDimSystemType type, const QORListValQORBaseUnknown_var& members);

  HRESULT GetDimensions(QORListValQORBaseUnknown_var& members) override;
  HRESULT GetSystemType(QORDrwDimSystemType* type) override;

  HRESULT AddDimension(QORBaseUnknown*, QORIDrwDimDimension**, QORMathPoint2D*, unsigned char, int) override {
    return E_NOTIMPL;
  }
  HRESULT RemoveDimension(QORIDrwDimDimension*) override { return E_NOTIMPL; }
  HRESULT GetBaseDimension(QORIDrwDimDimension**) override { return E_NOTIMPL; }
  HRESULT Update(int) override { return E_NOTIMPL; }
};
