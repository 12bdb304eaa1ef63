// The lines in which bodies are seen on a plane. Plain functions on geometry: they know nothing of views and features.
//
// Nothing is hidden: there is a line for each edge and silhouette, and a point for each vertex.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "host/math/math2d.h"
#include "host/modeler/factory.h"

// Which one it is of several pieces that lie on one straight line, as a section shows the ground of a channel that
// winds.
struct QORPieceNumber {
  int number = 0, count = 0;  // 0: it is alone, or nobody has to know, since the view shows all of them
  friend bool operator==(const QORPieceNumber&, const QORPieceNumber&) = default;
};

// A curve or a point on the plane, with the cell that it shows. No container holds the curve.
struct QORProjectedLine {
  QORPCurve_var curve;   // in the coordinates of the plane; null for a point
  QORMathPoint2D point;  // then: where it is
  QORCell_var cell;      // an edge or vertex; of a silhouette or a cut, the face
  // Of a silhouette or cut: tells on which side of the face's axis it runs, so that it is not taken for the other one
  // when the body changes. Pieces of one line have the same number. Of a border of a face: tells which one it is.
  int side = 0;
  bool isSmooth = false;  // the two faces of the edge go over into each other
  // Of a piece that a restriction has left: where the whole curve would start and end, moved as the piece is.
  std::optional<std::array<QORMathPoint2D, 2>> wholeEnds;
  QORPieceNumber piece = {};
};
using QORProjectedLines = std::vector<QORProjectedLine>;

// The plane has the view's axes and looks against its normal; it is given in the axes of the body.
QORProjectedLines QORProjectBody(const QORBody_var& body, const QORMathPlane& plane);

// What shows one edge, vertex or face of it. A face without outlines shows in its borders: a round one that is seen
// end-on, and a flat one, which shows in one line when it is seen edge-on.
QORProjectedLines QORProjectCell(const QORCell_var& cell, const QORMathPlane& plane);

// One curve in space, without a cell.
QORProjectedLines QORProjectCurve(const QORCurve_var& curve, const QORMathPlane& plane);

// Halfway along its parameters.
QORMathPoint2D QORGetMiddle(const QORPCurve_var& curve);

// What a round surface turns about, that of a fillet too. None: it is flat or free.
std::optional<QORMathAxis> QORFindAxis(const QORSurface_var& surface);

// That turn of a body, about itself. None: it shows, as the body has a flat, a cross hole or the like, or turns about
// another axis.
std::optional<QORMathTransformation> QORFindTurnAboutItself(const QORBody_var& body, const QORMath3x3Matrix& turn);

// Whether it is a flat face in that plane. Then it isn't cut: its borders show, but these are the cuts of its
// neighbours.
bool QORLiesIn(const QORMathPlane& plane, const QORFace_var& face);

// Where planes cut bodies. A view makes the same cuts each time that it is brought up to date, and equal components are
// cut alike: this remembers them, and holds none of the bodies.
class QORBodyCuts {
 public:
  // The cuts of the faces, moved by the transformation and seen on the view's plane.
  QORProjectedLines Show(const QORBody_var& body, const QORMathPlane& cut, const QORMathTransformation& unfolding,
                         const QORMathPlane& plane);
  void DropUnused();  // that nobody has asked for since the last call

 private:
  struct FaceCut {
    int face;  // its place in the body
    QORCurve_var curve;
    int side;
  };
  struct BodyCut {
    std::vector<FaceCut> faces;
    bool isUsed = true;
  };
  // The tag of the body, and the normal of the plane with its distance from the origin. That is the same for equal
  // components, wherever they stand along the plane.
  using Key = std::pair<int, std::array<double, 4>>;

  std::map<Key, BodyCut> cuts_;
};

// ---- Restrictions. Lines are split where they cross a border, and each piece goes its own way.

void QORKeepInCircle(const QORMathPoint2D& centre, double radius, QORProjectedLines& lines);
void QORKeepInBox(const QORMathBox2D& box, QORProjectedLines& lines);
void QORKeepBetween(const QORMathVector2D& direction, double from, double to, QORProjectedLines& lines);

// A strip across a direction that is taken out. What lies before and behind it moves along the direction.
struct QORStrip {
  double from, to;
  double before, after;  // how far it moves
};
// The strips come in their order along the direction, each with the shifts of all before it.
void QORTakeOut(const QORMathVector2D& direction, const std::vector<QORStrip>& strips, QORProjectedLines& lines);
// How far they move what lies there. None: it is taken out.
std::optional<QORMathVector2D> QORFindShift(const QORMathVector2D& direction, const std::vector<QORStrip>& strips,
                                            const QORMathPoint2D& at);

// Whether both are the same, and run in the same sense.
bool QORIsSameCurve(const QORPCurve_var& a, const QORPCurve_var& b, double tolerance);
// The same within the drawing's tolerance for lengths, whatever their senses.
bool QORCoincide(const QORPCurve_var& a, const QORPCurve_var& b);
