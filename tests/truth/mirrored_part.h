// Parts, and their mirror images with the same features in the same order.
#pragma once

#include "tests/truth/part_model.h"

// One of the axes counts the other way. The image of a pad is made from its own profile, or from the mirrored one.
struct Mirror {
  Vector operator()(Vector v) const {
    (axis == 0 ? v.x : axis == 1 ? v.y : v.z) *= -1;
    return v;
  }
  Feature operator()(Feature feature) const {
    const Frame& frame = feature.frame;
    const Point at = Point() + (*this)(frame.origin - Point());
    const Vector u = (*this)(frame.u), v = (*this)(frame.v);
    if (feature.kind == Feature::Hole) {
      feature.frame = {at, v, u};
    } else if (feature.kind == Feature::Shaft || !hasMirroredProfile) {
      feature.frame = {at, u, v};
      if (feature.kind == Feature::Pad) feature.size *= -1;
    } else {
      feature.frame = {at, -u, v};
      std::vector<double>& p = feature.profile;
      if (feature.IsRound()) {
        p[1] *= -1;
        return feature;
      }
      for (const std::size_t at : ListPoints(p)) p[at] *= -1;
    }
    return feature;
  }
  std::vector<Feature> operator()(const std::vector<Feature>& features) const {
    std::vector<Feature> mirrored;
    for (const Feature& feature : features) mirrored.push_back((*this)(feature));
    return mirrored;
  }
  int axis;
  bool hasMirroredProfile;
};

// The next size, in which everything is longer by that factor.
inline std::vector<Feature> Enlarge(std::vector<Feature> features, double factor) {
  for (Feature& feature : features) {
    feature.frame.origin = Point() + factor * (feature.frame.origin - Point());
    if (feature.kind != Feature::Shaft) feature.size *= factor;
    std::vector<double>& p = feature.profile;
    if (feature.kind == Feature::Hole) {
      for (double& size : p) size *= factor;
    } else if (feature.IsRound()) {
      for (const int i : {1, 2, 3}) p[i] *= factor;
    } else {
      for (const std::size_t at : ListPoints(p))
        for (const std::size_t i : {at, at + 1}) p[i] *= factor;
    }
  }
  return features;
}

// Null: they make no body.
inline QORISpecObject_var MakePart(const std::vector<Feature>& features) {
  QORDocument* const document = QORPartBuilder::CreatePart("Part");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  for (const auto& [number, kind, cuts, frame, profile, size, items] : features) {
    if (kind == Feature::Hole) {
      const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, frame.origin, frame.n, profile[0], size);
      QORFields(hole).SetReal("Counterbore", profile[1]);
      continue;
    }
    QORRawColldouble numbers;
    for (const double each : profile) numbers.Append(each);
    (kind == Feature::Pad ? QORPartBuilder::AddPad : QORPartBuilder::AddShaft)(tool, frame, numbers, size, cuts);
  }
  return QORIGeometricalElement_var(tool)->GetBody() ? QORPartBuilder::GetRoot(document) : nullptr;
}
