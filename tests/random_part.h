// A plate that is edited at random. Where a cell lies in the part tells which one it is, whatever the modeler calls it.
#pragma once

#include <cmath>
#include <map>
#include <random>

#include "host/features/fields.h"
#include "host/modeler/geometry.h"
#include "host/part/part.h"
#include "host/part/product.h"

// A plate with a place for a hole, a boss or a pocket in each field of a grid.
class RandomPart {
 public:
  static constexpr int columns = 4, rows = 3;
  static constexpr double pitch = 30;

  explicit RandomPart(unsigned seed) : random_(seed) { SetPlate(); }

  QORDocument* GetDocument() const { return document_; }
  QORIProduct_var GetRoot() const { return QORPartBuilder::GetRoot(document_); }
  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool_)->GetBody(); }

  void Edit() {
    const int place = Pick(columns * rows);
    Feature& there = state_.features[place];
    if (Pick(8) == 0) {
      state_.width = columns * pitch + Pick(10);
      state_.height = 8 + Pick(8);
      SetPlate();
      for (auto& [each, feature] : state_.features) Write(each, feature);
    } else if (!there.object) {
      there.kind = Kind(Pick(3));
      there.number = ++lastNumber_;
      there.size = 4 + Pick(8);
      Write(place, there);
    } else if (Pick(3) == 0) {
      QORDeleteFeature(there.object);
      there = {};
    } else {
      there.size = 4 + Pick(8);
      there.x = Pick(3);
      Write(place, there);
    }
  }

  // Of an edge or vertex.
  std::string NameOf(const QORCell_var& cell) const {
    if (const QORVertex_var vertex = cell) return NameOf(cell, vertex->GetPoint()->GetPoint());
    const QORCurve_var curve = QOREdge_var(cell)->GetTrimmedCurve();
    if (const QORCircle_var circle = curve) return NameOf(cell, circle->GetCenter());
    return NameOf(cell, curve->EvalPoint(0.5 * (curve->GetLimits().GetLow() + curve->GetLimits().GetHigh())));
  }
  // Which cell it is: the feature, and where it lies around its middle and between bottom and top.
  std::string NameOf(const QORCell_var& cell, const QORMathPoint& at) const {
    const int column = std::floor(at.x / pitch), row = std::floor(at.y / pitch);
    const auto found = state_.features.find(column + columns * row);
    const double level = at.z < 1e-3 ? 0 : at.z < state_.height - 1e-3 ? 1 : at.z < state_.height + 1e-3 ? 2 : 3;
    const bool isOfPlate = at.x < 1e-3 || at.y < 1e-3 || at.x > state_.width - 1e-3 || at.y > rows * pitch - 1e-3;
    const bool isOfFeature = !isOfPlate && found != state_.features.end() && found->second.object;
    const QORMathPoint middle =
        isOfFeature ? MiddleOf(found->first, found->second) : QORMathPoint(state_.width / 2, rows * pitch / 2, 0);
    const auto sign = [](double value) { return std::abs(value) < 1e-3 ? '0' : value < 0 ? '-' : '+'; };
    return std::to_string(cell->GetDimension()) + " of " + std::to_string(isOfFeature ? found->second.number : 0) +
           " at " + sign(at.x - middle.x) + sign(at.y - middle.y) + std::to_string(static_cast<int>(level));
  }

  // What was edited: to be set back when the edit is undone.
  enum Kind { Hole, Boss, Pocket };
  struct Feature {
    QORISpecObject_var object;
    Kind kind = Hole;
    int number = 0;
    double size = 0, x = 0;
    friend bool operator==(const Feature&, const Feature&) = default;
  };
  struct State {
    std::map<int, Feature> features;
    double width = columns * pitch, height = 10;
    friend bool operator==(const State&, const State&) = default;
  };
  const State& GetState() const { return state_; }
  void SetState(const State& state) { state_ = state; }

 private:
  int Pick(int count) { return static_cast<int>(random_() % count); }
  static QORMathPoint MiddleOf(int place, const Feature& feature) {
    return {(place % columns + 0.5) * pitch + feature.x, (place / columns + 0.5) * pitch, 0};
  }
  void SetPlate() {
    const double depth = rows * pitch;
    const std::vector<double> profile{0, 0, 1, state_.width, 0, 1, state_.width, depth, 1, 0, depth};
    if (!plate_) plate_ = QORPartBuilder::AddPad(tool_, QORMathPlane(), {0, 0, 1, 1, 0, 1, 1, 1}, state_.height);
    QORFields(plate_).SetReals("Profile", profile);
    QORFields(plate_).SetReal("Size", state_.height);
  }
  void Write(int place, Feature& feature) const {
    if (!feature.number) return;
    const QORMathPoint middle = MiddleOf(place, feature);
    const double half = feature.size / 2, x = middle.x, y = middle.y;
    if (feature.kind == Hole) {
      if (!feature.object)
        feature.object = QORPartBuilder::AddHole(tool_, {x, y, state_.height}, {0, 0, -1}, 1, state_.height);
      QORFields(feature.object).SetReals("Origin", {x, y, state_.height});
      QORFields(feature.object).SetReal("Diameter", feature.size);
      QORFields(feature.object).SetReal("Depth", state_.height);
      return;
    }
    const bool cuts = feature.kind == Pocket;
    if (!feature.object) feature.object = QORPartBuilder::AddPad(tool_, QORMathPlane(), {5, 0, 0, 1}, 1, cuts);
    const std::vector<double> square{x - half, y - half, 1, x + half, y - half, 1,
                                     x + half, y + half, 1, x - half, y + half};
    QORFields(feature.object).SetReals("Profile", cuts ? square : std::vector<double>{5, x, y, half});
    QORFields(feature.object).SetReals("Plane", {0, 0, state_.height - 4, 1, 0, 0, 0, 1, 0});
    QORFields(feature.object).SetReal("Size", cuts ? 4 : 9);
  }

  std::mt19937 random_;
  QORDocument* document_ = QORPartBuilder::CreatePart("Random");
  QORISpecObject_var tool_ = QORPartBuilder::GetTool(document_), plate_;
  State state_;
  int lastNumber_ = 0;
};
