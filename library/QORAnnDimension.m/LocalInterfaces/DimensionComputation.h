// Computes a dimension anew from the elements of its constraint, so that it goes on measuring what it measured.
//
// It starts from how the dimension was drawn last and what it remembers (DimensionMemory.h). What has turned since, the
// view or a component, takes that along. Then the dimension is drawn, and once more where it came to the wrong side.
#pragma once

#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredEnds.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredSize.h"

bool IsFinite(QORAnnDescription& description);  // it can be drawn

class DimensionComputation {
 public:
  // The description is that of a dimension without points, and gets them.
  DimensionComputation(const DimensionParts& parts, const QORIDrwDimRepresentation_var& representation,
                       QORDrwDimBuildOrigin origin, const QORMathPoint2D& position, QORAnnDescription& description);

  HRESULT Run();  // E_FAIL: it can't be measured any more

  // Of a dimension that was just made, and has its points from there.
  static void RememberFirst(const DimensionParts& parts, QORAnnDescription& description);
  // Of one that was just loaded, if its drawing is older than that. The first change would come too late: it has the
  // dimension computed itself. After one that was made while the drawing was closed, nothing is remembered. False: its
  // part isn't loaded yet.
  static bool RememberOlder(QORDrwDimDimensionMdl& model);

  // One dimension with these lines and no more. The limits may be null.
  static HRESULT Prepare(const QORIDrwDimRepresentation_var& representation, const DimensionParts& parts,
                         const QORMathPoint2D& position, const Positioning& wanted, QORAnnLimitingPoints* limits,
                         const std::optional<GivenDirection>& direction = {});

 private:
  bool IsUpdate() const { return origin_ == DrwOriginUpdate; }       // something else has changed
  bool IsByHand() const { return origin_ == DrwOriginOwnGeometry; }  // its line is moved
  bool Follow();                                                     // false: what was measured doesn't show any more
  // Where a direction on the component of that end would point now, had this one not moved. None: it hasn't moved
  // alone.
  std::optional<QORMathVector> Leave(int end, const QORMathVector& way) const;
  void FollowSinceMoved();  // where it was moved while it couldn't be measured
  void KeepOutlines();
  void PrepareAngle();
  bool IsAsDrawn();  // its elements are where it was drawn last
  HRESULT FindLimits();
  bool IsChosenAnew() const;  // another angle of its lines, or another place on a bend
  std::optional<PlacesInShape> FindPlaces() const;
  std::optional<PlacesInShape> FindPlaces(PlacesInShape::Drawing drawing) const;
  void ReturnToArms();  // that an angle had, whatever was shown in between
  void ReturnToPlaces();
  void FollowMirroredRing();
  QORMathPoint2D ShowPlace(int end) const;  // of those that it has to return to
  bool IsAtPlaces() const;
  bool HasLostPlaces() const;
  bool HasLostRim() const;
  bool Draw(QORDrwDimBuildOrigin origin);
  bool Draw() { return Draw(origin_); }
  bool DrawSector(int sector);
  bool ReturnToSide();
  bool DrawOnSide();  // false: nothing has changed
  bool DrawOnOtherSides();
  bool FindEnds();             // of a distance. False: it can't be drawn the way it ran
  bool NeedsLostEdge() const;  // and it is gone
  bool ReturnToSector();
  int FindSector();
  void Remember();
  void RememberPlaces();
  void RememberPlace();

  const DimensionParts& parts_;
  const QORIDrwDimRepresentation_var representation_;
  const QORDrwDimBuildOrigin origin_;
  QORAnnDescription& description_;
  const bool isOfPart_;

  LastDrawing last_;
  SeenPlanes planes_;               // now; what follows is of the last drawing
  std::optional<SeenPlanes> seen_;  // none: it wasn't stored
  MeasuredSides sides_;
  std::optional<MeasuredArms> arms_, armsBeforeTurn_;
  std::optional<PlacesInShape> armsSeen_;  // the arms are those from before the turn: they are seen from there again
  std::optional<PlacesInShape> places_;    // where it has to end: the view shows them from there again
  // Since then: anything at all, or the view or the one component with everything that is measured.
  bool hasMoved_ = false, hasTurned_ = false;
  bool isFromBehind_ = false;  // the view looks from there now

  std::optional<QORAnnDescription> asked_;
  std::optional<MeasuredEnds> ends_;  // as they are drawn
  MeasuredLine outlines_[2];          // whose length or angle it is
  int sector_ = DrwDimNoSector;       // that is drawn
  int drawnSector_ = DrwDimNoSector;  // that was drawn last
  bool hasOtherSector_ = false;       // another angle of its lines was chosen since
  KeptRecords records_;
  std::unique_ptr<QORAnnLimitingPoints> limits_;
  std::optional<QORMathPoint2D> placeOutside_;
  std::optional<GivenDirection> keptDirection_;  // where its lines alone would turn it
};
