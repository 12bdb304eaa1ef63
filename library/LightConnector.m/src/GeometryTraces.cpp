// Geometry as a line of text, for traces.
#include <cstdio>
#include <memory>
#include <string>

#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

namespace {

constexpr unsigned char AtJoint = 0;

// Six significant digits at most: 123.456789 becomes 123.457 and 1234567.8 becomes 1.23457e+06.
// The longest such text fits well within the buffer.
std::string Text(double value) {
  char text[32];
  std::snprintf(text, sizeof text, "%g", value);
  return text;
}
std::string Text(const QORMathPoint2D& point) { return " x=" + Text(point.x) + "  y=" + Text(point.y); }
std::string Text(const QORMathPoint& point) {
  return " x=" + Text(point.x) + "  y=" + Text(point.y) + "  z=" + Text(point.z);
}
// One wording for 2D and 3D: the type of the points picks the Text overload, which adds z for a
// point in space.
template <class Point>
std::string Segment(const Point& start, const Point& end) {
  return "line, startPoint(" + Text(start) + " )   endPoint(" + Text(end) + " )";
}

// A kind that is not listed gives an empty text, so its trace shows the prefix alone.
std::string Describe(const QORAnn2DGeometry& geometry) {
  switch (geometry.GetGeometryType()) {
    case d2Line:
      return Segment(geometry.GetStartPoint(AtJoint), geometry.GetEndPoint(AtJoint));
    case d2Circle: {
      // AsCircle hands over an object that must be freed here.
      const std::unique_ptr<QORAnnCircle2D> circle(geometry.AsCircle());
      return "circle, Center(" + Text(circle->GetCenter().AsPoint()) + " ), radius=" + Text(circle->GetRadius()) +
             " , startPoint(" + Text(geometry.GetStartPoint(AtJoint)) + " , endPoint(" +
             Text(geometry.GetEndPoint(AtJoint)) + " )";
    }
    case d2Curve:
      return "curve.";
    default:
      return "";
  }
}

std::string Describe(const QORAnn3DGeometry& geometry) {
  // This object is only looked at and not freed here, unlike the circle made in the 2D case.
  const QORAnn3DGeoObject* object = geometry.GetObject();
  switch (geometry.GetGeometryType()) {
    case d3Point:
      return "Point :  " + Text(object->GetStartPoint(AtJoint));
    case d3Line:
      return Segment(object->GetStartPoint(AtJoint), object->GetEndPoint(AtJoint));
    case d3Circle: {
      // The cast is to a reference, so an object that does not fit its reported type throws
      // std::bad_cast instead of giving null.
      const auto& circle = dynamic_cast<const QORAnnCircle&>(*object);
      return "circle, Center(" + Text(circle.GetCenter()) + " ), radius=" + Text(circle.GetRadius());
    }
    case d3Ellipse: {
      const auto& ellipse = dynamic_cast<const QORAnnEllipse&>(*object);
      QORMathPoint centre;
      ellipse.GetCenter(centre);
      // The results of the two calls are not checked, so a radius that is not filled in shows as
      // 0.
      double major = 0, minor = 0;
      ellipse.GetMajorRadius(&major);
      ellipse.GetMinorRadius(&minor);
      return "ellipse, Center(" + Text(centre) + " ), MaxAxis=" + Text(major) + " , minaxis=" + Text(minor);
    }
    case d3Curve:
      return "curve.";
    default:
      return "";
  }
}

}  // namespace

// The caller owns the returned string and must delete it. A line from the origin to (10, 5) reads
// "Trace 2D: line, startPoint( x=0  y=0 )   endPoint( x=10  y=5 )".
QORUnicodeString* QORCntrUtilities::DumpGeom(const QORAnn2DGeometry& geometry) {
  return new QORUnicodeString("Trace 2D: " + Describe(geometry));
}
QORUnicodeString* QORCntrUtilities::DumpGeom(const QORAnn3DGeometry& geometry) {
  return new QORUnicodeString("Trace 3D: " + Describe(geometry));
}
