// What can be computed with curves, surfaces and bodies. An operator answers its result; null, 0 or an empty list means
// that there is none. Geometry that the kernel cannot handle throws QORErrorGeometry.
//
// Curves count between their limits. Results in a target container stay there until they are removed.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "host/math/ranges.h"
#include "host/modeler/factory.h"

// -------------------------------------------------------------------------------------------------- Points and curves

struct QORCurveFoot {
  QORCrvParam param;
  double distance;
};
// All feet of the point on the curve by parameter; an end counts only when it is a true foot. With a direction: where
// the line through the point along it meets the curve.
std::vector<QORCurveFoot> QORCreateProjection(const QORMathPoint& point, const QORCurve_var& curve,
                                              const QORMathDirection* direction = nullptr);

double QORDynCreateMassProperties1D(const QORCurve_var& curve, const QORCrvParam& start,
                                    const QORCrvParam& end);  // the length between them, never negative

// The nearest places, ends included; 1 = found.
int QORCreateDistanceMin(const QORMathPoint& point, const QORCurve_var& curve, double& distance, QORCrvParam& param);
int QORCreateDistanceMin(const QORCurve_var& first, const QORCurve_var& second, double& distance, QORCrvParam& onFirst,
                         QORCrvParam& onSecond);

// From where to where the curve has the piece; around a closed one that may end in the next turn. None: it lies
// elsewhere.
std::optional<std::pair<double, double>> QORFindRange(const QORCurve_var& piece, const QORCurve_var& curve);
// The same for an edge, with the labels of its corners.
std::optional<NamedRange<std::string>> QORFindRange(const QOREdge_var& edge, const QORCurve_var& curve);
// The labels of the corners at which edges start and end that follow each other. Empty: they are closed.
std::vector<std::string> QORListEndCorners(const std::vector<QOREdge_var>& edges);
// A temporary copy of all of the curve, whatever limits it has.
QORCurve_var QORCreateWholeCurve(const QORCurve_var& curve);
double QORGetTurn(const QORCurve_var& curve);  // once around a closed one. 0: it is open
// Points of the curve in their order, ends included, so near to each other that no bend or wave falls between two.
std::vector<QORMathPoint> QORSampleCurve(const QORCurve_var& curve);

// Where the curve is nearer to the line, or farther from it, than beside: by parameter, ends included. All of a
// straight curve's places but its ends are left out.
std::vector<QORCrvParam> QORListTurnsFromLine(const QORMathLine& line, const QORCurve_var& curve);
// The same for places where the curve turns back along the direction.
std::vector<QORCrvParam> QORListTurnsAlong(const QORMathDirection& direction, const QORCurve_var& curve);
// The place of the curve farthest from the line; 1 = found.
int CreateDeviationLnCrv(const QORMathLine& line, const QORCurve_var& curve, QORCrvParam& param);

// Points where the tangent is parallel to the direction, by parameter. Their order is stored in drawings.
std::vector<QORMathPoint> QORDynCreateExtractSameTangent(const QORPCurve_var& curve, const QORMathDirection& direction);

// ------------------------------------------------------------------------------------------------------ Intersections

struct QORIntersection {
  std::vector<QORMathPoint> points;
  std::vector<QORCrvParam> params;                              // of the points on the first curve, ascending
  std::vector<std::pair<QORMathPoint, QORMathPoint>> segments;  // where the two overlap: start and end
};
// Two curves on one plane. Ends that miss the other curve by less than the tolerance still meet it.
QORIntersection QORCreateIntersection(const QORPCurve_var& first, const QORPCurve_var& second,
                                      double extremityTolerance = 0.001);
// An unbounded line with a curve, or with a surface, which then counts as unbounded too and gives no parameters. A line
// that lies in the surface gives one segment.
QORIntersection QORCreateIntersection(const QORGeometry_var& curveOrSurface, const QORMathLine& line);

// --------------------------------------------------------------------------------------------------------- New curves

// Projects a curve at right angles onto a plane. Appends the new 2D curves and answers their number. Lines and conics
// stay exact; one seen end-on or edge-on becomes a line, whose length may be 0. What runs to and fro there counts once.
int QORCreateProjection(const QORGeoFactory_var& target, const QORCurve_var& curve, const QORMathPlane& plane,
                        QORListValQORBaseUnknown_var& curves);

// The curve at that distance: to the right of the curve's sense, so that a circle grows; to the left for a negative
// offset. Null when it would fold back on itself.
QORPCurve_var QORCreateParallel(const QORGeoFactory_var& target, const QORPCurve_var& curve, double offset);

// The line, circle or ellipse that a curve runs along between the limits, or null. 2D curves give a 2D result on the
// same support; one shorter than the tolerance gives a line of length 0. The second form takes curves that follow each
// other end to end, each from its start to its end parameter.
QORCurve_var QORCreateCurveToCanonic(const QORGeoFactory_var& target, const QORCurve_var& curve,
                                     const QORCrvLimits& limits, double tolerance = 1e-5);
QORCurve_var QORCreateCurveToCanonic(const QORGeoFactory_var& target, const QORListValQORBaseUnknown_var& curves,
                                     const std::vector<QORCrvParam>& starts, const std::vector<QORCrvParam>& ends,
                                     double tolerance = 1e-5);

// ----------------------------------------------------------------------------------------------------------- Surfaces

// The plane, cylinder, cone, sphere or torus that the face lies on, or null. A free-form surface is recognised when it
// is a plane or closed.
QORSurface_var QORCreateSurfaceToCanonic(const QORGeoFactory_var& target, const QORFace_var& face, double tolerance);

// 1 when both are the same surface, whatever their limits; the map takes parameters of the second to the first.
int IsSameSurface(const QORSurface_var& first, const QORSurface_var& second, QORMathTransformation2D& map);

// ------------------------------------------------------------------------------------------------------------- Bodies

QORBody_var QORDynCreateShellBody(const QORGeoFactory_var& target, const QORListValQORBaseUnknown_var& faces);

// The silhouette of the faces for that view direction as edges, hidden ones too, face by face.
QORBody_var QORCreateTopReflectLine(const QORGeoFactory_var& target, const QORBody_var& shell,
                                    const QORMathDirection& view);

// A face of the plane: all of it, or what four corners in its coordinates bound.
QORBody_var QORCreateTopSkin(const QORGeoFactory_var& target, const QORMathPlane& plane);
QORBody_var QORCreateTopSkin(const QORGeoFactory_var& target, const QORMathPlane& plane,
                             const QORMathPoint2D corners[4]);

// Edges where the two bodies meet, and vertices where they only touch.
QORBody_var QORCreateTopIntersect(const QORGeoFactory_var& target, const QORBody_var& first, const QORBody_var& second);
QORBody_var QORDynCreateIntersectionSurBody(const QORGeoFactory_var& target, const QORMathPlane& plane,
                                            const QORBody_var& body);
// An edge that cuts the same face, but reaches over gaps: between the limits of the curve.
QOREdge_var QORExtendCut(const QOREdge_var& cut, const QORCurve_var& curve);

// 1 when the point falls on a face, borders included: along the direction in either sense, or, without one, at right
// angles to the face.
int QORCreateTopProject(const QORMathPoint& point, const QORBody_var& shell, const QORMathDirection* direction);

// How far the body reaches along the direction, measured from the origin; 1 = done.
int QORCreateDirBodyExtremum(const QORBody_var& body, const QORMathDirection& direction, const QORMathPoint& origin,
                             double& low, double& high);

// Adds the cells to the body, connected ones in one domain, edges as wires in order.
void QORPGMCreateTopCreateDomains(const QORBody_var& body, const QORListValQORBaseUnknown_var& cells);
// The edges of the body as one curve; null when they form more than one chain.
QORCurve_var QORPGMCreateTopCleanCrvOperator(const QORGeoFactory_var& target, const QORBody_var& wire);

struct QORMfTopoServices {  // both append edges
  // Edges that bound exactly one of the faces. The seam of a closed face is none.
  static void GetBoundaryCells(const QORListValQORBaseUnknown_var& faces, QORListValQORBaseUnknown_var& edges);
  static void GetCommonNeighbors(const QORFace_var& first, const QORFace_var& second,
                                 QORListValQORBaseUnknown_var& edges);
};
