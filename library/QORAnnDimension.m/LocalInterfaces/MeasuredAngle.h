// An angle as it was just drawn: which arms it has, and in which sector it has those that it had before.
#pragma once

#include <functional>
#include <vector>

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

// How the arm of a line was drawn last, in the axes that the view has now.
struct FormerArm {
  QORMathVector2D onLine;  // as a line of the component went with it
  QORMathVector2D onRim;   // a rim that is seen edge-on looks the same from behind: as its axis went
};

class MeasuredAngle {
 public:
  MeasuredAngle(const DimensionParts& parts, QORAnnDescription& description, int sector);

  MeasuredArms Describe(const std::optional<MeasuredArms>& before) const;  // what the dimension has to remember now

  // The sector in which both arms point to the same corners, or else the same way, or lie to their lines as before.
  // None: nothing tells.
  //
  // Moved: the view or a component, not only the part itself. Lines that turn past the parallel meet on their other
  // side from then on: there the opposite arms have the same angle.
  std::optional<int> FindSector(const MeasuredArms& before, const FormerArm (&former)[2], bool hasMoved) const;

 private:
  struct Corner {
    std::uint32_t name;
    QORMathPoint2D place;
    bool isOwn;  // between faces of the feature that made the line
  };
  struct Way {  // between two faces, or a face and its cut, and what it is called in either direction
    std::uint32_t there = 0, back = 0;
    QORMathVector2D vector;
    bool isOfTwoFeatures = false;  // which may lean past each other
  };
  struct Line {
    QORMathPoint2D start, end;
    QORMathVector2D arm;
    bool isRim = false, isCut = false;  // a circle in space; a face that a section cuts
    std::vector<Corner> corners;        // its own come first
    Way way;
  };
  static void FindCorners(const DimensionParts& parts, const QORBaseUnknown_var& element, Line& line);
  int GetWayToLine(const Line& line) const;
  int GetSense(const Line& line, const MeasuredArms::Arm& before, const FormerArm& former, bool hasMoved) const;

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
