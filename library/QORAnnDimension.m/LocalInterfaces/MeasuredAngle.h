// An angle as it was just drawn: which arms it has, and in which sector it has those that it had before.
#pragma once

#include <functional>
#include <vector>

#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"

class MeasuredAngle {
 public:
  // What has moved since it was described.
  struct Moves {
    QORMathVector stayed[2];  // where the arms would point had no component moved
    bool isSeenAlike[2];      // the component of that arm, from the same direction as then
    bool isOfOneComponent;
    bool isFromBehind;         // the view looks at everything from right behind now
    bool isOtherHand = false;  // of the assembly that has the components of both arms
  };

  MeasuredAngle(const DimensionParts& parts, QORAnnDescription& description, int sector);

  MeasuredArms Describe(const std::optional<MeasuredArms>& before) const;  // what the dimension has to remember now

  // The sector in which both arms point to where they did on the part, or else lie to their lines as before. None:
  // nothing tells.
  //
  // Lines that turn past the parallel meet on their other side from then on: there the opposite arms have the same
  // angle.
  std::optional<int> FindSector(const MeasuredArms& before, const Moves& moves) const;

  // Where nothing tells: the present sector, or the rest of the circle. An angle never becomes more than half a turn,
  // or less, by itself.
  int KeepReflex(const MeasuredArms& before) const;

  // Of lines that both end before they reach the vertex: 1 where the first arm leads to its line, -1: away from it, and
  // twice that of more than half a turn. 0: they have no such gap. Lines that are seen as one have it as before.
  int FindGap(int before) const;

  // An edge is gone, and what shows in its place runs another way.
  bool NeedsLostEdge(const MeasuredArms& before) const;

 private:
  struct Line {
    QORMathPoint2D start, end;
    QORMathVector2D arm;
    std::optional<FacesBeside> beside;
    MeasuredLine way;    // of the arm
    int sides[2] = {};   // as in MeasuredArms
    bool isRim = false;  // or the end of something round
    bool isShownByOther = false;
    bool isRound = false;  // along a cylinder, which looks the same when it is turned round
    int turned = 0;        // the feature that was turned about the vertex, and ends there, as a rolled plate. 0: none
  };
  struct Sense {
    int sense = 0;         // 1: the arm points to where it did, -1: the other way. 0: nothing tells
    int side = 0;          // as CompareSides tells it
    double certainty = 0;  // from 0 to 1
  };
  // Where an arm would point by now.
  struct Way {
    QORMathVector taken;   // as the faces beside its line have turned
    QORMathVector stayed;  // had they stayed where they were in their part
  };
  Sense FindSense(int arm, const MeasuredArms& before, const Moves& moves, const Way (&ways)[2]) const;
  // Two components have the same angle in the other hand of their assembly, and it opens to the other side there. One
  // that is its own mirror image looks as though its lines had stayed.
  void KeepInOtherHand(Sense (&senses)[2], const Way (&ways)[2]) const;
  // Whether it opens the way it did, although it may have passed half a turn: neither arm has gone far. In a dial that
  // was drawn anew the other way round, they have.
  bool GoesOnFrom(const MeasuredArms& before, const Moves& moves, const Way (&ways)[2]) const;
  bool IsStraight() const;
  int GetWayToLine(const Line& line) const;
  void FindSides(Line& line) const;
  int FindTurnedFeature(const QORFace_var& end, const QORMathPlane& view) const;
  static void KeepLandmarks(const MeasuredLine& before, const Line& line, MeasuredLine& now);
  // 1: a face that told it then lies on the same side of the arm, -1: on the other one. 0: nothing tells.
  static int CompareSides(const MeasuredArms::Arm& before, const Line& now);
  // A wall that is seen from its edge now, and was seen otherwise then.
  static bool IsOtherWall(const MeasuredArms::Arm& before, const Line& now);

  QORMathPoint2D vertex_;
  std::vector<Line> lines_;
  double radians_;
  const int sector_;
  const bool isOfRow_;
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

// Drawn lines that have turned past the parallel. What drives the lines counts on, all the way round, and so do lines
// that touch. None: they haven't.
std::optional<int> FindSectorPastParallel(const DimensionParts& parts, const StoredPoints& old,
                                          QORAnnDescription& description, int sector);
