#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"

#include <algorithm>

#include "host/runtime/digest.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

FacesBeside::FacesBeside(const QORBaseUnknown_var& connector, const QORAnnConfiguration& configuration) {
  if (!QORIDrwConnector_var(connector)) return;
  const QORAnnParent parent(connector, configuration);
  QORBaseUnknown_var element;
  parent.GetGeometry(element);
  if (FAILED(parent.GetViewPlaneAfterTransfo(view))) return;
  if (const QORFace_var face = element) faces.push_back(face);
  edge = element;
  if (edge) {
    QORListValQORBaseUnknown_var cells;
    edge->ListBoundedCells(nullptr, cells);
    for (const QORFace_var face : cells)
      if (face) faces.push_back(face);
    if (const QORFace_var cut = edge->GetCutFace()) faces.push_back(cut);
  }
}

std::vector<std::string> GetFaceNames(const QORCell_var& cell) {
  std::vector<std::string> names;
  const std::string label = cell->GetLabel();
  for (std::size_t start = 0; start < label.size();) {
    const std::size_t end = std::min(label.find_first_of("|+", start), label.size());
    if (end > start) names.push_back(label.substr(start, end - start));
    start = end + 1;
  }
  return names;
}

std::uint32_t GetNumber(const std::string& name) {
  QORDigest digest;
  digest.Add(name.data(), name.size());
  return static_cast<std::uint32_t>(digest.Get() >> 32);
}
