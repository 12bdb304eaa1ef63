// Bodies made from profiles, joined and cut. Their cells carry lasting labels.
#pragma once

#include <string>
#include <vector>

#include "host/modeler/factory.h"

// A profile is a flat list of numbers, so that an attribute of a feature can hold it: x y of the start, then items
//
//   1  x y                line to x y
//   2  mx my  x y         arc through m to x y
//   3  mx my  x y         the same; its faces are fillets
//   4  n  x1 y1 .. xn yn  spline through n points
//
// or a full circle alone: 5  cx cy r. An open profile is closed by a line, and an item without length makes no face.
// Bodies are null for a profile that bounds nothing.
//
// Faces are labelled "label.1" and on by the items of the profile, the caps "label.0" (at the profile's plane) and
// "label.n+1", or by the numbers that are given for the items and the last cap. Items of one number are pieces of one
// face. Edges and vertices are named after their faces. A label holds none of the signs @ , | +
struct QORBodyBuilder {
  // The profile lies on the plane; the pad grows along its normal, or against it for a negative height.
  static QORBody_var MakePad(const QORGeoFactory_var& target, const QORMathPlane& plane,
                             const QORRawColldouble& profile, double height, const std::string& label = "",
                             const std::vector<int>& numbers = {});
  // The side whose way tells the axes of a pad, by the numbers of its items and the last cap. Once the outline was
  // drawn anew, that is another item, counted from 0, or runs back: the axes stay with the pad, as its numbers do.
  struct FirstSide {
    int item;
    bool runsBack;
  };
  static FirstSide FindFirstSide(const std::vector<int>& numbers);
  static int CountSides(const QORRawColldouble& profile);  // up to which number its faces go; 0: it bounds nothing
  // Turns the profile about the plane's second direction. A full turn has no caps.
  static QORBody_var MakeShaft(const QORGeoFactory_var& target, const QORMathPlane& plane,
                               const QORRawColldouble& profile, double radians, const std::string& label = "",
                               const std::vector<int>& numbers = {});
  static QORBody_var MakeBox(const QORGeoFactory_var& target, const QORMathPoint& corner, double dx, double dy,
                             double dz, const std::string& label = "");
  static QORBody_var MakeCylinder(const QORGeoFactory_var& target, const QORMathAxis& axis, double radius,
                                  double height,
                                  const std::string& label = "");  // side "label.1", caps "label.0" and "label.2"

  // Joins the tool to the base, or cuts it out. The labels of both live on: a merged face keeps the first and answers
  // to the others too, pieces of a split face share theirs. Null when nothing is left.
  static QORBody_var Combine(const QORGeoFactory_var& target, const QORBody_var& base, const QORBody_var& tool,
                             int remove);
  // The same with many tools in one go, which costs far less than one after the other.
  static QORBody_var Combine(const QORGeoFactory_var& target, const QORBody_var& base,
                             const std::vector<QORBody_var>& tools, int remove);

  // Loose cells. The edge runs between the limits of the curve.
  static QOREdge_var MakeEdge(const QORGeoFactory_var& target, const QORCurve_var& curve);
  static QORVertex_var MakeVertex(const QORGeoFactory_var& target, const QORMathPoint& point);
};
