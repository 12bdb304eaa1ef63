// An angle as it was just drawn: which arms it has, and in which sector it has those that it had before.
#pragma once

#include <functional>
#include <vector>

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

struct FacesBeside;

class MeasuredAngle {
 public:
  MeasuredAngle(const DimensionParts& parts, QORAnnDescription& description, int sector);

  MeasuredArms Describe(const std::optional<MeasuredArms>& before) const;  // what the dimension has to remember now

  // The sector in which both arms point to where they did on the part, or else lie to their lines as before. None:
  // nothing tells. From behind: the view looks at everything from its other side now.
  //
  // Lines that turn past the parallel meet on their other side from then on: there the opposite arms have the same
  // angle.
  std::optional<int> FindSector(const MeasuredArms& before, bool isOfOneComponent, bool isFromBehind) const;

 private:
  struct Line {
    int FindSide(const QORMathVector& direction) const;  // 1: it points to the left of the arm, -1: to its right

    QORMathPoint2D start, end;
    QORMathVector2D arm;
    MeasuredLine way;  // of the arm
    QORMathDirection sight;
    int outside[2] = {};  // of the faces beside its way, as in MeasuredArms
    bool isRim = false;
  };
  int GetWayToLine(const Line& line) const;
  static void FindOutside(const FacesBeside& beside, Line& line);  // a face that is seen edge-on comes first
  // Both lines turn about one axis with the faces that told their sides. However the part turns, these sides change
  // together then, also while the faces are seen aslant.
  static bool HaveOneAxis(const MeasuredArms& arms);
  // 1: the face that was first lies on the same side of the arm, -1: on the other one. 0: nothing tells.
  static int CompareOutside(const MeasuredArms::Arm& before, const Line& now, bool isOfOneAxis);
  // The face that told last goes on telling.
  static void KeepOutside(const MeasuredArms::Arm& before, const Line& line, MeasuredArms::Arm& now);

  QORMathPoint2D vertex_;
  std::vector<Line> lines_;
  double radians_;
  const int sector_;
};

// ---- Where nothing but the drawing tells

// An angle as it is drawn, to be compared with others.
struct DrawnAngle {
  DrawnAngle(double radians, const QORMathPoint2D& start, const QORMathPoint2D& end, const QORMathPoint2D& vertex)
      : radians(radians), arms{start - vertex, end - vertex} {}
  DrawnAngle(double radians, const StoredPoints& drawn)
      : DrawnAngle(radians, drawn.points[0], drawn.points[1], drawn.points[2]) {}
  explicit DrawnAngle(QORAnnDescription& description)
      : DrawnAngle(description.GetValue(), description.Pt1LDC(), description.Pt2LDC(), description.PtLDCC()) {}
  bool IsLike(const DrawnAngle& other) const;

  double radians;
  QORMathDirection2D arms[2];
};

// The sector that draws the angle as before: the present one, unless only another does. Draw answers with the angle in
// another sector, or none when it can't.
int FindSectorLike(const DrawnAngle& before, const DrawnAngle& now, int present,
                   const std::function<std::optional<DrawnAngle>(int sector)>& draw);
// Puts the dimension into that sector. E_FAIL: it can't be drawn any more.
HRESULT ReturnToSectorLike(const DimensionParts& parts, const DrawnAngle& before);

// Drawn lines that have turned past the parallel. What drives the lines counts on, all the way round. None: they
// haven't.
std::optional<int> FindSectorPastParallel(const DimensionParts& parts, const StoredPoints& old,
                                          QORAnnDescription& description);
