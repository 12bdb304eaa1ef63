// A dimension that is drawn again on its elements as they are now.
//
// Each try starts from how it was drawn last, which has gone along with what has turned since: the view or a component.
#pragma once

#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/MovedSince.h"

bool IsFinite(QORAnnDescription& description);  // it can be drawn

// Tells the representation how it will draw the dimension. The limits may be null.
HRESULT PrepareDrawing(const QORIDrwDimRepresentation_var& representation, const DimensionParts& parts,
                       const LastDrawing& from, QORAnnLimitingPoints* limits);

class Redrawing {
 public:
  // The description is that of a dimension without points. It has to outlive this, as the parts have.
  Redrawing(const DimensionParts& parts, const QORIDrwDimRepresentation_var& representation,
            QORDrwDimBuildOrigin origin, const QORMathPoint2D& position, const MovedSince& since,
            QORAnnDescription& description);

  bool IsUpdate() const { return origin == DrwOriginUpdate; }       // something else has changed
  bool IsByHand() const { return origin == DrwOriginOwnGeometry; }  // its line is moved

  // What a partial length measures between. False: its limits make no sense any more.
  bool FindLimits();
  bool IsPartial() const { return limits_ != nullptr; }
  // False: it can't be drawn so.
  bool Draw() { return Draw(last, origin); }
  bool Draw(const LastDrawing& from, QORDrwDimBuildOrigin as);
  // Where the line was moved while the dimension couldn't be measured: that was beside the elements as they were then.
  void FollowSinceMoved();
  Positioning GetPositioning() const;                                    // by the last try
  const QORAnnArcPlace& GetArcPlace() const { return blank_.arcPlace; }  // where an angle had its arc

  const DimensionParts& parts;
  const QORIDrwDimRepresentation_var representation;
  const QORDrwDimBuildOrigin origin;
  const bool isOfPart;  // else there is nothing to return to: drawn elements are where they are
  const MovedSince since;
  LastDrawing last;
  QORAnnDescription& drawn;  // by the last try

 private:
  void PlaceArc();

  QORAnnDescription blank_;
  std::unique_ptr<QORAnnLimitingPoints> limits_;
};
