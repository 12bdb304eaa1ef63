/*
 * Builds the paths of style parameters and reads and writes colours there as three integers.
 */
#include "library/QORAnnStyle.m/PublicInterfaces/StyleTransfer.h"

std::string StylePath(const char* prefix, const char* member) {
  return prefix && *prefix ? std::string(prefix) + "." + member : member;
}

HRESULT GetStyleColor(QORIDftStyle* style, const char* path, AnnColor& color) {
  constexpr int Components = 3;
  int type = 0, count = 0, rgb[Components] = {};
  if (FAILED(style->GetParameterType(path, &type, &count))) return E_FAIL;
  // Read only if the count fits the array. Another count, or a negative component as in 255, -1,
  // 0, still succeeds, but gives the default AnnColor; only a parameter that can't be read fails.
  if (count == Components && FAILED(style->GetIntegerValues(path, rgb, &count))) return E_FAIL;
  const bool isColor = count == Components && rgb[0] >= 0 && rgb[1] >= 0 && rgb[2] >= 0;
  color = isColor
              ? AnnColor{static_cast<unsigned>(rgb[0]), static_cast<unsigned>(rgb[1]), static_cast<unsigned>(rgb[2])}
              : AnnColor();
  return S_OK;
}

HRESULT SetStyleColor(QORIDftStyle* style, const char* path, const AnnColor& color) {
  const int rgb[] = {static_cast<int>(color.red), static_cast<int>(color.green), static_cast<int>(color.blue)};
  return style->SetIntegerValues(path, rgb, 3);
}
