/*
 * Takes apart, composes and renumbers the texts that name cells by their faces. A label splits
 * into faces, and a face into profile, side and feature, while the key stays untouched behind its
 * mark. Renumbering goes down to the faces and composes the label again, so that sorting gives one
 * cell one text.
 */
#include "host/modeler/cell_name.h"

#include <algorithm>
#include <cstdlib>

#include "host/math/math3d.h"
#include "host/runtime/digest.h"

namespace {

constexpr char edgeSeparator = '|', vertexSeparator = '+';

// "x11", after the number of the feature, tells how long a profile is.
std::string Lengthen(const std::string& length, int by) {
  // With by = 2, "x11" becomes "x13". A text without the x stays as it is.
  return by && length.starts_with('x') ? 'x' + std::to_string(std::atoi(length.c_str() + 1) + by) : length;
}

}  // namespace

std::vector<std::string> QORSplitName(const std::string& text, char separator) {
  std::vector<std::string> parts;
  for (std::size_t start = 0; start < text.size();) {
    // A missing separator counts as the end of the text. Empty parts are dropped, so "9.1|" gives
    // just "9.1".
    const std::size_t end = std::min(text.find(separator, start), text.size());
    if (end > start) parts.push_back(text.substr(start, end - start));
    start = end + 1;
  }
  return parts;
}

QORMath3x3Matrix QORFaceName::Twin::GetAxes() const {
  return {QORMathVector(axes[0].data()), QORMathVector(axes[1].data()), QORMathVector(axes[2].data())};
}

void QORFaceName::Twin::SetAxes(const QORMath3x3Matrix& matrix) {
  for (int i : {0, 1, 2}) axes[i] = {matrix.GetColumn(i).x, matrix.GetColumn(i).y, matrix.GetColumn(i).z};
}

// Splits at the last dot: "7x11.2" is side 2 of "7x11", feature 7. Without a dot, all is profile
// and the side stays 0.
QORFaceName::QORFaceName(const std::string& name) : QORFaceName(name.substr(0, name.rfind('.')), 0) {
  if (profile.size() < name.size()) side = std::atoi(name.c_str() + profile.size() + 1);
}

QORFaceName::QORFaceName(const std::string& profile, int side)
    : profile(profile), side(side), feature(std::atoi(profile.c_str())) {}

// If feature 7 is 4 here, with faces 0 2 3 and one number longer, "7x11.2" becomes "4x12.3". Sides
// beyond the table keep their number.
QORFaceName QORFaceName::Renumber(const Numbers& numbers) const {
  const std::string number = std::to_string(feature);
  if (!feature || !profile.starts_with(number)) return *this;
  // An unknown feature 7 becomes 1000000007. The remainder keeps the sum below 2000000000, which
  // fits an int.
  constexpr int strangers = 1'000'000'000;
  const auto known = numbers.find(feature);
  const Twin twin = known != numbers.end() ? known->second : Twin();
  const int here = side >= 0 && side < static_cast<int>(twin.faces.size()) ? twin.faces[side] : side;
  const std::string rest = Lengthen(profile.substr(number.size()), twin.longer);
  if (!twin.number) return {std::to_string(strangers + feature % strangers) + rest, side};
  return {std::to_string(twin.number) + rest, here == Twin::nowhere ? strangers + side % strangers : here};
}

// The key keeps its mark, so label and key joined give the text back.
QORCellName::QORCellName(const std::string& labelOrDesignation)
    : label_(labelOrDesignation.substr(0, labelOrDesignation.find(keyMark))),
      key_(labelOrDesignation.substr(label_.size())) {}

QORCellName QORCellName::Compose(int dimension, std::vector<std::string> faces) {
  if (faces.empty()) return std::string();
  if (dimension == 2) return faces[0];
  const char separator = dimension == 1 ? edgeSeparator : vertexSeparator;
  std::ranges::sort(faces);
  // The separator follows the first face even when it is alone, as GetDimension tells an edge or a
  // vertex by it.
  std::string label = faces[0] + separator;
  for (std::size_t i = 1; i < faces.size(); ++i) label += (i > 1 ? std::string(1, separator) : "") + faces[i];
  return label;
}

// The search starts at 1 to pass the key's own leading mark.
std::string QORCellName::GetSense() const { return key_.substr(0, key_.find(keyMark, 1)); }

std::vector<std::string> QORCellName::GetFaces() const {
  return QORSplitName(label_, GetDimension() == 1 ? edgeSeparator : vertexSeparator);
}

std::set<int> QORCellName::GetFeatures() const {
  std::set<int> features;
  for (const std::string& face : GetFaces()) features.insert(QORFaceName(face).feature);
  // Steps of the key hold clues parted by commas, and a face name follows the colon. Clues without
  // one tell no feature.
  for (const std::string& step : QORSplitName(key_, keyMark))
    for (const std::string& clue : QORSplitName(step, ','))
      if (const std::size_t colon = clue.find(':'); colon != std::string::npos)
        features.insert(QORFaceName(clue.substr(colon + 1)).feature);
  features.erase(0);
  return features;
}

QORCellName QORCellName::Renumber(const QORFaceName::Numbers& numbers) const {
  std::vector<std::string> faces = GetFaces();
  for (std::string& face : faces) face = QORFaceName(face).Renumber(numbers).Write();
  return Compose(GetDimension(), faces);
}

// A label without either sign is a face, and so is an empty one.
int QORCellName::GetDimension() const {
  if (label_.find(edgeSeparator) != std::string::npos) return 1;
  return label_.find(vertexSeparator) != std::string::npos ? 0 : 2;
}

int QORCellName::GetLatestFeature() const {
  int latest = 0;
  for (const std::string& face : GetFaces()) latest = std::max(latest, QORFaceName(face).feature);
  return latest;
}

// Cells that differ only in their keys share this number.
std::uint32_t QORCellName::GetNumber() const {
  QORDigest digest;
  digest.Add(label_.data(), label_.size());
  return label_.empty() ? 0 : static_cast<std::uint32_t>(digest.Get() >> 32);
}
