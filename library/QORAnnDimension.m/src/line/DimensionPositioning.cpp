// Puts the line, the value and the second part of a dimension where the user drags them. What the user sees is the
// legacy element; what is stored, with the lines and the value, makes the next build draw the same.
#include <cmath>
#include <optional>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/graphic_dimension.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/math/finite.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

// LengthTolerance is compared with lengths in the view as well as with lengths on paper, without
// converting it by the scale.
constexpr double LengthTolerance = GetDrwTolerance(DrwLength), AngleTolerance = GetDrwTolerance(DrwAngular);

bool FollowsCursor(QORIDrwDimDimension* dimension) {  // which side the value is on
  // Anything but a plain S_OK counts as placed by hand, so a defaulted or failed answer never lets
  // the cursor change the side.
  int mode = DimPlacedByHand;
  return dimension->GetAutoMode(&mode) == S_OK && mode == DimPlacedAutomatically;
}

// A foreshortened line has no second part and no leader: those that it had are for when it is whole again.
int GetDrawnRepresentation(QORIDrwDimDimension* dimension) {
  // Answering with the regular line here keeps PositionFromPoint out of PutSecondPartAt and
  // PutLeaderThrough while the line is foreshortened, although the stored representation stays
  // what it was.
  if (QORDrwForshortenServices::GetForshortenedDimLine(dimension)) return DimLineRegular;
  return dimension->GetDimensionLine()->GetRepresentation();
}

// Half an angle whose elements were taken in reverse order also has its line the other way round.
bool IsTurnedHalfAngle(QORIDrwDimDimension* dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  int sector = DrwDimNoSector;
  dimension->GetAngleSector(sector);
  // Callers swap the two ends of the line when this holds. Without a model, or with a style before
  // SinceHalfAngles, the ends are taken as they come.
  return dimension->GetDimensionType() == DrwDimAngle && dimension->GetSymmetryMode() && model &&
         model->GetStyleVersion() >= SinceHalfAngles && IsReversedSector(sector);
}

// A copy of the points as they are when it is made. It doesn't follow a later Build, so code that
// has moved the line must make a new one.
struct LinePoints {
  explicit LinePoints(const QORIDrwDimDimensionLine_var& line) {
    line->GetDimLinePoints(&ends[0].x, &ends[1].x, &centre.x);
  }
  // The result is an index into ends, 0 or 1, whereas the sides of an overrun count from 1. Hence
  // the + 1 where one is turned into the other.
  int FindNearerEnd(const QORMathPoint2D& point) const {  // of equals the second
    return point.DistanceTo(ends[0]) < point.DistanceTo(ends[1]) ? 0 : 1;
  }
  QORMathPoint2D ends[2], centre;
};

// ---- The place of a value, in lengths of the view

struct ValuePlace {
  // Callers multiply both by the scale of the drawn dimension before they store them, because
  // offsets are kept as lengths on paper.
  double along, across;
};

// None: the point is the centre of the arc.
std::optional<ValuePlace> FindPlace(const DrawnDimension& drawn, const QORMathPoint2D& centre, bool isOnCurve,
                                    const QORMathPoint2D& point) {
  YqDimensionData frame;
  drawn->GetDimensionData(frame);
  // On an arc, along is an arc length and across a difference of radii. With the frame's origin 50
  // from the centre, a point at 60 that is 0.2 radians further on gives along 10 and across 10.
  if (frame.mode == YqDimensionData::OnArc) {
    const QORMathVector2D start = frame.origin - centre, end = point - centre;
    const double radius = start.Norm(), shortest = 100 * AngleTolerance;
    // So close to the centre a direction means nothing, so no place is returned and PutValueAt
    // fails without having moved the value.
    if (radius < shortest || end.Norm() < shortest) return {};
    const double radians = frame.orientation == 1 ? start.GetAngleTo(end) : end.GetAngleTo(start);
    // The frame's across axis may point towards the centre. Then a point outside of the arc has a
    // negative across: at 60 with a radius of 50 it is -10.
    const double outwards = frame.acrossAxis * start < 0 ? -1 : 1;
    return ValuePlace{radians * radius, outwards * (end.Norm() - radius)};
  }
  double abscissa;
  QORMathPoint2D foot;
  QORMathVector2D tangent;
  // The abscissa of the projected point is the place along the curve, and the cross product with
  // the tangent gives the signed distance from it. If the projection fails, the straight frame
  // below is used instead.
  if (isOnCurve && SUCCEEDED(drawn->ProjectPoint(point, abscissa, &foot, &tangent)))
    return ValuePlace{abscissa, Cross(tangent, point - foot)};
  const QORMathVector2D way = point - frame.origin;
  return ValuePlace{way * frame.alongAxis, way * frame.acrossAxis};
}

// All three conditions are needed: with a leader or a second part, or when the length is shown
// straight, the value is measured in the straight frame even for a curved length.
bool IsLineOnCurve(QORIDrwDimDimension* dimension, const QORIDrwDimDimensionLine_var& line) {
  return IsCurvedLength(dimension->GetDimensionType()) && line->GetRepresentation() == DimLineRegular &&
         IsAlongCurve(DimensionModes(dimension).representation);
}

// ---- How far the line runs beyond its end to the second part

struct Overrun {
  double length;  // in the view
  int side;       // of the line's ends
  bool turns;     // the value changes to the other side
};

}  // namespace

void QORDrwDimDimension::TellChange() {
  QORDfsVisuEventsToolbox::DispatchModify(GetImpl());
  if (const QORIDrwAssociativeObservable_var observable = GetImpl()) observable->NotifyObservers();
}

// ---------------------------------------------------------------------------------------------------------- The value

int QORDrwDimDimension::PositionFromPoint(const QORMathPoint2D& point, int movedPart, int sectorMode) {
  if (!AreFinite(point)) return E_INVALIDARG;
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  const QORIDrwDimDimensionLine_var line = GetDimensionLine();
  if (AnnMissing(model) || AnnMissing(line) || AnnMissing(GetExtensionLine())) return E_UNEXPECTED;
  int move = NoMove;
  // The local copy keeps the state from before the flag is changed below, and the early return
  // further down relies on it. SetOverrunFromPoint reads the flag afresh and stays silent while it
  // is MoveNeedsUpdate.
  model->GetBuildInactiveFlag(&move);
  if (GetDimensionType() == DrwDimLengthCurvilinear)
    model->SetBuildInactiveFlag(NoMove);
  else if (move == MoveBegun)
    model->SetBuildInactiveFlag(MoveNeedsUpdate);

  const int representation = GetDrawnRepresentation(this);
  // On a circle the value goes with the bend, so line, overrun and value can't be placed one after
  // the other from the same point.
  if (movedPart == DimMovesLineAndValue && representation == DimLineTwoParts && IsOnCircle(GetDimensionType()))
    return PutSecondPartAt(point, sectorMode);
  const bool movesLine = movedPart == DimMovesLineAndValue || movedPart == DimMovesLine ||
                         movedPart == DimMovesLineAndOverrun || movedPart == DimMovesAll;
  // This range test depends on the order of the enumeration: a constant added between
  // DimMovesOverrun and DimMovesAll would move the overrun too.
  const bool movesOverrun = movedPart >= DimMovesOverrun && movedPart <= DimMovesAll;
  // The line goes first, because its Build gives the ends from which SetOverrunFromPoint then
  // measures.
  if (movesLine) MoveDimensionLine(point, sectorMode);
  if (movesOverrun) SetOverrunFromPoint(point);
  // None of these parts includes the value, so its offset is left alone. During a move the event
  // is sent from here, as SetOverrunFromPoint may have held its own back.
  if (movedPart == DimMovesLine || movedPart == DimMovesOverrun || movedPart == DimMovesLineAndOverrun) {
    if (move != NoMove) QORDfsVisuEventsToolbox::DispatchModify(GetImpl());
    return S_OK;
  }

  if ((movedPart == DimMovesLeaderAndValue || movedPart == DimMovesLeader) &&
      (representation == DimLineLeaderOnePart || representation == DimLineLeaderTwoParts)) {
    // A leader in two parts carries the value with it, so the work is done. With one part the
    // value still has to be put along the line by PutValueAt.
    const HRESULT result = PutLeaderThrough(point, line);
    if (FAILED(result) || movedPart == DimMovesLeader || representation == DimLineLeaderTwoParts) return result;
  }
  return PutValueAt(point, movedPart, line);
}

// Settles the side of the value first, then turns the point into offsets, which go both to the
// drawn element and to the stored value. These two must get the same numbers.
HRESULT QORDrwDimDimension::PutValueAt(const QORMathPoint2D& point, int movedPart,
                                       const QORIDrwDimDimensionLine_var& line) {
  DrawnDimension drawn(GetImpl());
  unsigned char unused;
  if (!drawn || FAILED(IsAutoModeAvailable(&unused))) return E_FAIL;
  const QORIDrwDimValue_var value = GetValue();
  if (AnnMissing(value)) return E_UNEXPECTED;
  // This only skips the test against the circle. TakeSideOfLine is called in every case and
  // decides for itself whether it applies.
  const bool keepsSide = movedPart == DimMovesValueFreely || movedPart == DimMovesLeaderAndValue ||
                         (movedPart == DimMovesValue && GetDrawnRepresentation(this) == DimLineTwoParts);
  // A refusal because of the jog isn't an error: the value stays where it is and the caller gets
  // S_OK.
  if (!keepsSide && !TakeSideOfCircle(point)) return S_OK;
  if (FAILED(TakeSideOfLine(point))) return E_FAIL;

  const std::optional<ValuePlace> place = FindPlace(drawn, LinePoints(line).centre, IsLineOnCurve(this, line), point);
  if (!place) return E_FAIL;
  // One that was never moved across its line goes on making way for others.
  double along, across;
  // S_OK, and no other success code, says that the offset across was set on purpose. Even then
  // only DimMovesValueFreely changes it. With scale 2 and a point at 10 along and 3 across,
  // DimMovesValue stores 20 along and keeps the old across, while DimMovesValueFreely stores 20
  // and 6.
  const bool mayMoveAcross = value->GetOffset(along, across) == S_OK;
  along = place->along * drawn.GetScale();
  if (mayMoveAcross && movedPart == DimMovesValueFreely) across = place->across * drawn.GetScale();
  drawn.PutValue(along, across);
  value->SetOffset(along, across);
  TellChange();
  // RefreshYqPositioning depends on this S_FALSE to reset the position of the text.
  return std::abs(along) < LengthTolerance ? S_FALSE : S_OK;
}

// The value stands on the part behind the bend, so that leads there first, and then gives way to it.
HRESULT QORDrwDimDimension::PutSecondPartAt(const QORMathPoint2D& point, int sectorMode) {
  const QORIDrwDimValue_var value = GetValue();
  const QORIDrwAnnotationComponent_var component = GetImpl();
  if (AnnMissing(value) || AnnMissing(component)) return E_UNEXPECTED;
  if (!AreFinite(point)) return E_INVALIDARG;
  double along = 0, across = 0;
  value->GetOffset(along, across);
  // With no offset along, the distance between bend and text comes from the layout alone, which
  // the correction below needs. The offset across is kept.
  value->SetOffset(0, across);
  DrawnDimension(GetImpl()).PutValue(0, across);
  const auto lead = [&](const QORMathPoint2D& bend) {
    MoveDimensionLine(bend, sectorMode);
    SetOverrunFromPoint(bend);
    // The first and the last corner of the box lie opposite each other, so halfway between them is
    // the middle of the text.
    QORMathPoint2D corner, opposite, unused;
    component->GetTextBox(corner, unused, unused, opposite);
    return corner + 0.5 * (opposite - corner);
  };
  // The second call uses the finished result of the first, as declarators are evaluated from left
  // to right. If the point is at 100 and the text lands at 112, the bend is led to 88, which
  // brings the text to 100 as long as the distance stays the same.
  const QORMathPoint2D first = lead(point), second = lead(point + (point - first));
  // Near the centre the part may have changed its side.
  if (second.DistanceTo(point) > first.DistanceTo(point)) lead(point);
  return S_FALSE;
}

// The leader starts in the middle of the dimension line, and its angle counts from there.
HRESULT QORDrwDimDimension::PutLeaderThrough(const QORMathPoint2D& point, const QORIDrwDimDimensionLine_var& line) {
  const DrawnDimension drawn(GetImpl());
  QORMathPoint2D start;
  QORMathVector2D direction;
  if (AnnMissing(drawn) || FAILED(drawn->GetMiddlePoints(start, direction))) return E_UNEXPECTED;
  // The angle is taken from the direction of the drawn line at its middle, not from the axes of
  // the view.
  line->SetLeaderAngle(direction.AngleTo(point - start));
  if (line->GetRepresentation() == DimLineLeaderTwoParts)
    line->SetLeaderLength(point.DistanceTo(start) * drawn.GetScale());
  // The build has to come before PutValueAt, which reads its frame from the drawn element.
  QORIDrwDimDimensionMdl_var(GetImpl())->Build(DrwOriginProperty);
  return S_OK;
}

// Inside or outside of the measured circle. False: the value would cover the jog of a foreshortened line.
bool QORDrwDimDimension::TakeSideOfCircle(const QORMathPoint2D& point) {
  const QORIDrwDimDimensionLine_var line = GetDimensionLine();
  const int type = GetDimensionType();
  // Dimensions with two ends leave here with true, meaning that the value may be placed and no
  // side was touched.
  const bool hasOneEnd = type == DrwDimRadius || type == DrwDimFillet || HasOneSymbol(GetImpl());
  if (!hasOneEnd) return true;

  const DrawnDimension drawn(GetImpl());
  int side = DimValueInside;
  if (QORDrwForshortenServices::GetForshortenedDimLine(GetImpl())) {
    YqDimensionData frame;
    drawn->GetDimensionData(frame);
    // The present offset is a length on paper and the cursor a place in the view, so the offset is
    // divided by the scale. With scale 2, an offset of 30 and a cursor at 40, the box is tested
    // after a shift of 40 - 15 = 25.
    const double along = (point - frame.origin) * frame.alongAxis - frame.along / drawn.GetScale();
    if (PutsValueIntoShortening(along * frame.alongAxis)) return false;
  } else {
    QORMathPoint2D unused, centre;
    GetExtensionLine()->GetExtLinePoints(&unused.x, &unused.x, &centre.x);
    const QORMathVector2D end = LinePoints(line).ends[1] - centre, way = point - centre;
    // Outside means on the same side of the centre as the line's end and further away. With the
    // end at 20, a point at 25 is outside; one at 15, or across the centre, is inside.
    if (end * way > 0 && end.Norm() < way.Norm()) side = DimValueOutside;
  }
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  // A side chosen by hand is kept, and the value may still be moved. Otherwise model and drawn
  // element are changed together.
  if (!FollowsCursor(this) || model->GetValueSide() == side) return true;
  model->SetValueSide(static_cast<unsigned char>(side));
  drawn->SetCIValue(side);
  return true;
}

// The same for other dimensions that have one end only.
HRESULT QORDrwDimDimension::TakeSideOfLine(const QORMathPoint2D& point) {
  const int type = GetDimensionType();
  const bool isMeasuredFromAxis = IsOfRadiusFamily(type) && !IsOnCircle(type);
  // Only the dimensions measured from an axis need the automatic mode. Symmetric ones and chamfers
  // in one part take the side of the cursor even when placed by hand.
  if (!(isMeasuredFromAxis && FollowsCursor(this)) && !GetSymmetryMode() && !IsChamferInOnePart(GetImpl())) return S_OK;
  const LinePoints points(GetDimensionLine());
  const bool isTurned = IsTurnedHalfAngle(this);
  const QORMathVector2D fromStart = point - points.ends[isTurned], fromEnd = point - points.ends[!isTurned];
  // The product is positive where both ends lie in roughly the same direction from the point. With
  // the line from 0 to 10, a point at 14 is outside, at 6 inside, and at -3 inside too, as it is
  // nearer to the start.
  const int side = fromStart * fromEnd > 0 && fromEnd.Norm() < fromStart.Norm() ? DimValueOutside : DimValueInside;
  DrawnDimension(GetImpl())->SetCIValue(side);
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  return model->GetValueSide() == side ? S_OK : SetValueSide(side);
}

// Whether the box of the value, moved by the shift, would reach the jog of the line.
bool QORDrwDimDimension::PutsValueIntoShortening(const QORMathVector2D& shift) {
  constexpr int JogPart = 2;
  const QORIDftGraphicDimension_var drawn = GetImpl();
  const QORIAnnDimensionLineForeshortened_var line = GetDimensionLine();
  const QORIDrwAnnotationComponent_var component = GetImpl();
  int location = 0, type = 0, subType = 0;
  // Dimensions of older versions keep their behaviour: their value is never held back by the jog.
  if (DrawnDimension(GetImpl()).GetVersion() < SinceJogChecks) return false;
  if (AnnMissing(drawn) || AnnMissing(line) || AnnMissing(component)) return false;
  line->GetValueLocationMode(location);
  // The line consists of parts 1 to 3 with the jog as the second, so the value is on one of the
  // outer two.
  const int valuePart = location == 0 ? 3 : 1;
  QORMathPoint2D start, end, jogStart, jogEnd, unused;
  if (FAILED(drawn->GetComponent(valuePart, type, &start.x, &end.x, &unused.x, subType)) ||
      FAILED(drawn->GetComponent(JogPart, type, &jogStart.x, &jogEnd.x, &unused.x, subType)))
    return false;
  // Away from the jog, which may lean over the part that carries the value.
  if (start.DistanceTo(jogStart) + start.DistanceTo(jogEnd) > end.DistanceTo(jogStart) + end.DistanceTo(jogEnd))
    std::swap(start, end);
  // From here on jogEnd is the end next to the part with the value, and jogStart the far one.
  if (start.DistanceTo(jogStart) < start.DistanceTo(jogEnd)) std::swap(jogStart, jogEnd);
  const QORMathDirection2D away(end - start), along(jogEnd - jogStart);
  const double jogLength = jogStart.DistanceTo(jogEnd);

  QORMathPoint2D corners[4];
  component->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
  for (const QORMathPoint2D& corner : corners) {
    const QORMathPoint2D moved = corner + shift;
    // The limit is the jog at the height of the corner, but never nearer than the start of the
    // part. With a part running from (0, 0) along x and a jog from (6, 8) to (0, 0), a corner at
    // (5, 8) is compared with 5.64 and reaches it; one at (7, 8) is compared with 6.36 and
    // doesn't.
    const double foot = std::min((moved - jogStart) * along, jogLength);
    if ((moved - start) * away <= std::max(0.0, (jogStart + foot * along - start) * away)) return true;
  }
  return false;
}

// Adds the step to the place in the drawn frame, not to the stored offset, which may differ from
// it. The result of GetOffset also tells whether the value may move across.
HRESULT QORDrwDimDimension::MoveValue(double dx, double dy) {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(model)) return E_UNEXPECTED;
  const QORIDrwDimValue_var value = GetValue();
  DrawnDimension drawn(GetImpl());
  if (!value || !drawn) return E_FAIL;
  double along, across, kept;
  const int freedom = value->GetOffset(along, kept);
  if (FAILED(freedom)) return freedom;

  YqDimensionData frame;
  drawn->GetDimensionData(frame);
  const double scale = drawn.GetScale();
  if (GetDimensionType() == DrwDimAngle && frame.mode == YqDimensionData::OnArc) {
    // Degrees along the arc, and millimetres outwards.
    const double radius = frame.origin.DistanceTo(LinePoints(GetDimensionLine()).centre) * scale;
    if (radius < LengthTolerance) return E_FAIL;
    // The offset becomes an angle, takes the step in degrees, and becomes a length again. With a
    // radius of 50 and an offset of 0, a step of 370 degrees leaves 10 degrees, or 8.73 along the
    // arc. The remainder keeps its sign.
    along = std::fmod(frame.along / radius + dx * QORDegreeToRadian, QOR2PI) * radius;
    across = frame.across + dy * scale;
  } else {
    // The frame's offsets are already on paper, so only the step is scaled: 30 along with scale 2
    // and a step of 5 along the axis gives 40.
    along = frame.along + frame.alongAxis * QORMathVector2D(dx, dy) * scale;
    across = frame.across + frame.acrossAxis * QORMathVector2D(dx, dy) * scale;
  }
  // Without this, a value that still makes way for others would be pinned to where it is drawn
  // now.
  if (freedom != S_OK) across = kept;
  if (!AreFinite(along, across)) return E_INVALIDARG;
  drawn.PutValue(along, across);
  const HRESULT result = value->SetOffset(along, across);
  QORDfsVisuEventsToolbox::DispatchModify(GetImpl());
  return result;
}

// Reads where the value is drawn and puts it there again, so that the stored offsets agree with
// the picture.
void QORDrwDimDimension::RefreshYqPositioning() {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(model)) return;
  model->Build(DrwOriginProperty);  // what was set since may have given the value another line
  {
    // The inner block ends the life of this access to the drawn element before the last build.
    const DrawnDimension drawn(GetImpl());
    if (AnnMissing(drawn)) return;
    QORMathPoint2D place;
    GetYqValuePosition(&place.x, DimValueByDefault);
    if (PositionFromPoint(place, DimMovesValue, DimSectorFromPoint) == S_FALSE)
      drawn->ResetTextPosition(drawn.GetVersion());
  }
  // Draws once more from the offsets that have just been stored.
  model->Build(DrwOriginProperty);
}

// ------------------------------------------------------------------------------------------------- The dimension line

namespace {

// Beyond the vertex the angle between the prolonged elements is meant.
void TakeOppositeSector(QORIDrwDimDimension* dimension, const LinePoints& line, const QORMathPoint2D& point) {
  const QORMathVector2D first = line.ends[0] - line.centre, second = line.ends[1] - line.centre;
  QORMathVector2D middle = (first + second) / 2;
  // The two arms cancel out when they are exactly opposite, so a perpendicular stands in for the
  // middle.
  if (middle.Norm() <= 0) middle = Turned(first);
  // The sum of the arms lies in the smaller of the two angles between them. With arms at 0 and 270
  // degrees it points to 315, while the middle of the measured angle is at 135.
  if (first.GetOrientedAngleTo(second) > QORPI) middle = -middle;
  if ((point - line.centre) * middle >= 0) return;
  int sector = DrwDimNoSector;
  // The exclusive or swaps 0 with 2, 1 with 3, 4 with 6 and 5 with 7, so crossing the vertex twice
  // restores the sector. Any other number becomes DrwDimNoSector.
  dimension->GetAngleSector(sector);
  // Each group of four has two pairs.
  dimension->SetAngleSector(sector >= 0 && sector <= 7 ? sector ^ 2 : DrwDimNoSector);
}

}  // namespace

void QORDrwDimDimension::MoveDimensionLine(const QORMathPoint2D& point, int sectorMode) {
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  const QORIDrwDimDimensionLine_var line = GetDimensionLine();
  const QORIDrwDimExtensionLine_var extension = GetExtensionLine();
  if (AnnMissing(model) || AnnMissing(line) || AnnMissing(extension)) return;
  if (!AreFinite(point)) return;

  // Taken before the position changes: the sector and the overrun of a diameter are decided by
  // comparing the old line with the new point.
  const LinePoints points(line);
  if (GetDimensionType() == DrwDimAngle && sectorMode == DimSectorFromPoint) TakeOppositeSector(this, points, point);
  if (GetDimensionType() == DrwDimDiameter) {
    QORMathPoint2D unused, centre;
    extension->GetExtLinePoints(&unused.x, &unused.x, &centre.x);
    KeepOverrunOfDiameter(line, points.ends[1] - points.ends[0], point - centre);
  }
  // The point is where the view shows the line. In a broken view the stored position can differ,
  // and QORDrwDimDimensionFeat::FindPlace converts it back.
  const QORMathPoint2D position = QORDrwBrokenViewServices::FindKeptPosition(GetImpl(), point);
  SetPosition(&position.x);
  // Built before the observers are told, so that they find the line in its new place.
  model->Build(DrwOriginOwnGeometry);
  if (const QORIDrwAssociativeObservable_var observable = GetImpl()) observable->NotifyObservers();
}

// ---------------------------------------------------------------------------------------------------- The second part

namespace {

// Where the second part begins now, its direction, and the end of the line that it continues.
struct SecondPart {
  QORMathPoint2D lineEnd;
  QORMathVector2D direction;
  // Numbered 1 or 2 by the drawn element, which may count the ends in the other order than
  // LinePoints does.
  int side;
};

// The end and the side that a point asks for; a dimension with one end has no choice.
std::optional<Overrun> FindOverrunOnLine(const DrawnDimension& drawn, const LinePoints& line, const SecondPart& part,
                                         const QORMathPoint2D& point, bool hasOneEnd, bool followsCursor,
                                         bool isOnCurve) {
  const int end = hasOneEnd ? 1 : line.FindNearerEnd(point);
  // Checks the numbering on the end that is known. If side 1 belongs to ends[1], the drawn element
  // counts the other way round, and a point near ends[0] gets side 2.
  const bool countsAlike = part.side == line.FindNearerEnd(part.lineEnd) + 1;
  const int side = hasOneEnd ? part.side : countsAlike ? end + 1 : GetOtherEnd(end + 1);
  QORMathVector2D outwards = line.ends[end] - line.ends[1 - end];
  if (isOnCurve) {
    double abscissa;
    if (FAILED(drawn->ProjectPoint(line.ends[end], abscissa, nullptr, &outwards))) return {};
    // The tangent follows the curve's own direction. At an end with a negative abscissa that leads
    // back into the line, so it is reversed.
    if (abscissa < 0) outwards = -outwards;
  }
  if (outwards.Norm() < LengthTolerance) return {};
  const QORMathDirection2D along(outwards);
  QORMathVector2D across = part.direction;
  // A second part in line with the dimension line would never cross it, so the point is then
  // dropped at a right angle.
  if (std::abs(Cross(across, along)) < LengthTolerance) across = Turned(along);
  double beyond, unused;
  // The point is carried back along the second part to the line. With the end at (100, 0), a point
  // at (130, 20) gives 30 for an upright part, but 10 for one that rises at 45 degrees.
  if (QORMathLine2D(line.ends[end], along).Intersect(QORMathLine2D(point, across), beyond, unused) != 1) return {};

  // A point short of the end asks for no overrun. That is stored as a length just above the
  // tolerance, not as zero.
  const Overrun none{2 * LengthTolerance, side, false};
  if (!hasOneEnd) return beyond > 0 ? Overrun{beyond, side, false} : none;
  // With one end, the sign tells on which side the point lies. If this isn't the present side, the
  // value changes over in automatic mode; otherwise the overrun shrinks to the least.
  const bool turns = (beyond > 0) != (drawn->GetCIValue() == DimValueOutside);
  if (turns && !followsCursor) return none;
  return Overrun{std::abs(beyond), side, turns};
}

// Where the line through the point along the second part meets the circle of the dimension line.
std::optional<QORMathPoint2D> MeetCircle(const QORMathPoint2D& centre, double radius, const QORMathVector2D& along,
                                         const QORMathPoint2D& point) {
  const QORMathDirection2D direction(along);
  const QORMathVector2D foot = (point - centre) - (point - centre) * direction * direction;
  // By Pythagoras, this is the square of half the chord. With a radius of 50 and the line passing
  // 30 from the centre, the two crossings lie 40 to either side of the foot. Below zero the line
  // misses the circle and there is no place.
  const double rest = radius * radius - foot.SquareNorm();
  if (rest < 0) return {};
  const QORMathPoint2D first = centre + foot + std::sqrt(rest) * direction;
  const QORMathPoint2D second = centre + foot - std::sqrt(rest) * direction;
  return first.DistanceTo(point) < second.DistanceTo(point) ? first : second;
}

// The line is passed by value, because its ends are swapped here for a half angle that is turned.
std::optional<Overrun> FindOverrunOnArc(QORIDrwDimDimension* dimension, LinePoints line, const SecondPart& part,
                                        const QORMathPoint2D& point, int autoMode) {
  const bool isTurned = IsTurnedHalfAngle(dimension);
  if (isTurned) std::swap(line.ends[0], line.ends[1]);
  const double radius = line.ends[0].DistanceTo(line.centre);
  const auto place = MeetCircle(line.centre, radius, part.direction, point);
  int valueSide;
  if (!place || FAILED(dimension->GetValueSide(&valueSide))) return {};

  // Angles count from the first end in the direction in which the line runs, which is reversed for
  // a turned half angle.
  const auto angleTo = [&](const QORMathPoint2D& target) {
    const QORMathVector2D start = line.ends[0] - line.centre, end = target - line.centre;
    return isTurned ? end.GetOrientedAngleTo(start) : start.GetOrientedAngleTo(end);
  };
  // For a line over 60 degrees, a place at 80 is outside and one at 30 inside. A place just before
  // the first end comes out near 360 and so is outside too.
  const bool isOutside = angleTo(line.ends[1]) <= angleTo(*place);
  const bool isAtSecond = line.FindNearerEnd(*place) == 1;
  const bool followsCursor = autoMode == DimPlacedAutomatically;
  const bool staysInside = autoMode == DimPlacedByHand && valueSide == DimValueInside;
  // A value put inside by hand accepts only places within the line, and one put outside by hand
  // only places beyond it. In automatic mode both are accepted. A refusal leaves the overrun
  // unchanged.
  if (isOutside ? staysInside : !followsCursor && !staysInside) return {};
  const bool turns =
      followsCursor && (isOutside ? valueSide == DimValueInside && isAtSecond : valueSide == DimValueOutside);
  // The first end is used in one case only: the value was put outside by hand and the place is
  // nearer to that end.
  const bool fromSecond = isAtSecond || autoMode != DimPlacedByHand || valueSide == DimValueInside;
  const QORMathVector2D start = line.ends[fromSecond] - line.centre;
  return Overrun{std::abs(start.GetAngleTo(*place - line.centre)) * radius, fromSecond ? 2 : 1, turns};
}

}  // namespace

// Needs the line as it is drawn now, so after a move of the line it must be called once that has
// been built. It leaves everything as it was when there is no second part to take a direction
// from.
void QORDrwDimDimension::SetOverrunFromPoint(const QORMathPoint2D& point) {
  if (!AreFinite(point)) return;
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  const QORIDrwDimDimensionLine_var line = GetDimensionLine();
  const DrawnDimension drawn(GetImpl());
  int autoMode;
  if (AnnMissing(model) || AnnMissing(line) || AnnMissing(drawn) || FAILED(GetAutoMode(&autoMode))) return;

  QORMathPoint2D lineEnd, elbow, tail;
  double length;
  bool hasPart;
  int side = 1;
  if (!drawn->GetControlPoints(lineEnd, elbow, tail, length, hasPart, side)) return;
  // The direction runs from the elbow to the tail, along the second part itself and not along the
  // line that it continues.
  const SecondPart part{lineEnd, tail - elbow, side};
  if (part.direction.Norm() < LengthTolerance) return;

  const int type = GetDimensionType();
  const bool hasOneEnd = GetSymmetryMode() || IsMeasuredToOneSide(GetImpl());
  const bool isOnArc = type == DrwDimAngle || type == DrwDimAngleArc || type == DrwDimLengthCircular;
  const std::optional<Overrun> overrun =
      isOnArc ? FindOverrunOnArc(this, LinePoints(line), part, point, autoMode)
              : FindOverrunOnLine(drawn, LinePoints(line), part, point, hasOneEnd, autoMode == DimPlacedAutomatically,
                                  type == DrwDimLengthCurvilinear);
  if (!overrun || !std::isfinite(overrun->length)) return;

  const double onPaper = overrun->length * drawn.GetScale();
  // The drawn element and the stored line get the same length on paper and the same side. The code
  // is 2 when the value changes its side and 1 when it doesn't.
  drawn->SetValueCodes(onPaper, overrun->turns ? 2 : 1, overrun->side);
  line->SetOverrun(onPaper, overrun->side);

  const bool keepsSide = type == DrwDimRadius || type == DrwDimFillet || GetSymmetryMode() ||
                         (type == DrwDimChamfer && hasOneEnd) || (IsOfRadiusFamily(type) && !IsOnCircle(type)) ||
                         HasOneSymbol(GetImpl());
  if (keepsSide) {
    int newSide = drawn->GetCIValue();
    if (overrun->turns) newSide = newSide == DimValueInside ? DimValueOutside : DimValueInside;
    // This comes after the change of side and overrules it, as the value of a foreshortened line
    // stays inside.
    if (QORDrwForshortenServices::GetForshortenedDimLine(GetImpl())) newSide = DimValueInside;
    model->SetValueSide(static_cast<unsigned char>(newSide));
    drawn->SetCIValue(newSide);
  }
  int move = NoMove;
  model->GetBuildInactiveFlag(&move);
  // While an update is still due from the move, the event is left to the caller.
  if (move != MoveNeedsUpdate) TellChange();
}
