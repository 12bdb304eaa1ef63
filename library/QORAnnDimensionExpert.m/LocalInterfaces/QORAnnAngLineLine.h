// The angle between two lines: which of the angles at their vertex is meant, and where its arc runs.
#pragma once

#include <optional>

#include "host/standard/enums.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"

// A sector tells the arms of the angle, which runs counter-clockwise from the first one to the second. Sector 0 has the
// directions of both lines, 2 the opposite ones, 5 and 7 that of one line and the opposite of the other. 4 more (modulo
// 8) is the rest of the full circle: there the lines are exchanged.
class QORAnnAngLineLine {
 public:
  // The picks may be missing: then the middle of the line counts. The lines must outlive this object.
  QORAnnAngLineLine(const QORAnnLine2D& first, const std::optional<QORMathPoint2D>& firstPick,
                    const QORAnnLine2D& second, const std::optional<QORMathPoint2D>& secondPick,
                    const QORAnnConfiguration& configuration);

  // Finds the vertex and the arms. Without a sector it is the one that was picked. E_FAIL: the lines never meet.
  HRESULT SetSector(QORDrwDimAngleSector sector);
  QORDrwDimAngleSector GetSector() const { return sector_; }
  bool AreLinesExchanged() const;  // the second one gives the first arm

  // The radius of an arc through the point, or that leaves the nearest end of the lines by the distance.
  double GetRadiusThrough(const QORMathPoint2D& point) const { return point.DistanceTo(vertex_); }
  double GetRadiusBeyondEnds(double distance) const;
  double GetRadiusAt(const QORAnnArcPlace& place) const;
  QORAnnArcPlace GetPlace(double radius) const;
  // Lays the arc there and answers its radius. One that would almost lie in the vertex is moved out to the picks.
  double Compute(double radius, QORAnnDescription& description) const;

  QORMathDirection2D GetArmDirection(int arm) const;  // 0 or 1, from the vertex

 private:
  struct Arm {
    const QORAnnLine2D* line;
    std::optional<QORMathPoint2D> pick;
    QORMathPoint2D anchor;  // on the line, on the side of the arm
    QORMathPoint2D Start() const { return line->GetStartPoint().AsPoint(); }
    QORMathPoint2D End() const { return line->GetEndPoint().AsPoint(); }
  };
  bool FindVertex();
  void FindNearestEnds();
  bool IsVertexReached() const;
  double GetRadiusOffVertex() const;
  void ChooseArms();
  void TakeArms(QORDrwDimAngleSector sector);
  void KeepArmsApart(Arm& arm, const Arm& other);
  void GetFoot(int arm, const QORMathPoint2D& end, QORMathPoint2D& foot, int& visibility) const;

  const QORAnnLine2D* const lines_[2];  // as they were given
  Arm arms_[2];
  QORMathPoint2D vertex_;
  bool isOneStraight_ = false, areTouching_ = false;
  QORDrwDimAngleSector sector_ = DrwDimNoSector;
  const QORAnnConfiguration& configuration_;
};
