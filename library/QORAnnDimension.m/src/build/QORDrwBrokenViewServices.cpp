/*
 * Carries a dimension's points, value and position over into a view whose breaks have taken pieces
 * out. The main path first sorts the dimension's elements into kinds, then moves the points of the
 * caller's description by the shift that the breaks give them, and last measures the value again.
 * That order matters, because the measuring reads the anchors and the line as the moving has left
 * them. The position functions convert a single point instead, in either direction, and use the
 * same kinds to decide whether the breaks concern it. Where a conversion yields nothing, most of
 * the code keeps the point as it was.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"

#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

using Tool = QORAnnViewContAccessTool;
constexpr double tolerance = GetDrwTolerance(DrwLength);

// --------------------------------------------------------------------------------------- What a dimension is tied to

// Only what is generated moves with the breaks. What is linked, such as the centre line of a hole, lies where they have
// left it, but measures on the part.
enum Pointed { Drawn, Linked, Generated, Nothing };
using PointedTypes = std::array<Pointed, 3>;

// The order of the tests decides: geometry of the view is recognised first, and what is then no
// techno link counts as generated. The linked feature is only fetched for a real link, where both
// the kind of link and the feature decide between Drawn and Linked.
Pointed GetPointedType(const QORBaseUnknown_var& element) {
  if (!element) return Nothing;
  if (QORI2DWFGeometry_var(element) || QORI2DPointOnCurve_var(element)) return Drawn;
  int kind = QORAnnServices::TechnoNone;
  QORISpecObject_var linked;
  if (!QORAnnServices::IsTechnoLinkCntr(element, &kind)) return Generated;
  QORCntrUtilities::GetFeatFromTechnoCntr(element, linked);
  return kind == QORAnnServices::TechnoLinkToElement && !QORIDrawItem_var(linked) ? Drawn : Linked;
}

// The strength overrules the elements: an offered dimension counts as generated throughout, and
// one that keeps its points as drawn, without a look at the constraint. With no constraint to ask,
// the kinds are Nothing, which moves no points.
PointedTypes GetPointedTypes(const QORIDrwDimDimension_var& dimension, int strength) {
  if (IsOffered(strength)) return {Generated, Generated, Generated};
  if (KeepsItsPoints(strength)) return {Drawn, Drawn, Drawn};
  const QORIDimCst_var constraint = dimension->GetDimCst();
  const QORISpecObject_var feature = dimension;
  if (!constraint || !feature) return {Nothing, Nothing, Nothing};
  QORBaseUnknown_var elements[3];
  constraint->GetElements(feature->GetFeatContainer(), &elements[0], &elements[1], &elements[2]);
  PointedTypes types = {GetPointedType(elements[0]), GetPointedType(elements[1]), GetPointedType(elements[2])};
  // A mere direction goes with what is measured along it.
  for (int i = 0; i < 3; ++i) {
    // The kinds are changed in place, so a direction that has become Generated counts for the ones
    // after it. If the first element is a direction and the kinds are {Drawn, Linked, Nothing},
    // the result is {Generated, Linked, Nothing}.
    const Pointed others[] = {types[(i + 1) % 3], types[(i + 2) % 3]};
    for (const Pointed other : others)
      if (QORI2DDirection_var(elements[i]) && (other == Linked || other == Generated)) types[i] = Generated;
  }
  return types;
}

// ------------------------------------------------------------------------------------------------------------ Points

std::optional<QORMathPoint2D> IntoBrokenView(const QORIView_var& view, const QORMathPoint2D& point) {
  QORMathPoint2D shown;
  // Only S_OK counts as shown. Another success code gives no point here, whereas Convert below
  // takes every code that passes SUCCEEDED.
  if (Tool::ComputeCoordsInBrokenView(view, point, shown) != S_OK) return std::nullopt;
  return shown;
}
std::optional<QORMathPoint2D> OutOfBrokenView(const QORIView_var& view, const QORMathPoint2D& point) {
  QORMathPoint2D uncut;
  if (Tool::ComputeCoordsInUnbreakView(view, point, uncut) != S_OK) return std::nullopt;
  return uncut;
}
// How far the breaks move the point; not at all when it lies inside one.
QORMathVector2D GetShift(const QORIView_var& view, const QORMathPoint2D& point) {
  // A point at x = 100 that the view shows at x = 70 has a shift of -30. Callers add it to the
  // uncut point.
  return IntoBrokenView(view, point).value_or(point) - point;
}

QORMathPoint2D GetPosition(const QORIDrwDimDimension_var& dimension) {
  QORMathPoint2D position;
  if (const QORIDrwAnnotation_var annotation = dimension) annotation->GetPosition(position.x, position.y);
  return position;
}

// Where a line cuts a circle, in lengths from its origin: the farther place first. Nothing when it doesn't cut it
// twice.
std::optional<std::pair<double, double>> CutCircle(const QORMathLine2D& line, const QORMathPoint2D& centre,
                                                   double radius) {
  // The centre's foot on the line lies at middle, and both cuts lie half a chord from it. For an
  // origin at (0, 0), direction (1, 0), centre (3, 0) and radius 5, middle is 3 and half is 5, so
  // the result is 8 and then -2.
  const QORMathVector2D from = line.GetOrigin() - centre;
  const double middle = -(line.GetDirection() * from);
  const double distance = std::abs(Cross(line.GetDirection(), from));
  // A line that only touches the circle is turned down as well, which keeps the root below away
  // from negative numbers and the two places apart.
  if (distance > radius - tolerance) return std::nullopt;
  const double half = std::sqrt(radius * radius - distance * distance);
  return middle > 0 ? std::pair(middle + half, middle - half) : std::pair(middle - half, middle + half);
}

// Turns the line of a diameter about the middle of the two centres, so that it runs through the position. Each end
// keeps its distance from its centre. Both move, or none.
bool TurnDiameter(QORMathPoint2D& end, QORMathPoint2D& otherEnd, const QORMathPoint2D& centre,
                  const QORMathPoint2D& otherCentre, const QORMathPoint2D& position) {
  // The middle is the origin of the line, so the sign of a place tells on which side of the middle
  // it lies. The last step of this function depends on that.
  const QORMathPoint2D middle = centre + 0.5 * (otherCentre - centre);
  const QORMathLine2D line(middle, QORMathDirection2D(middle - position));
  const auto places = CutCircle(line, centre, centre.DistanceTo(end));
  const auto otherPlaces = CutCircle(line, otherCentre, otherCentre.DistanceTo(otherEnd));
  if (!places || !otherPlaces) return false;
  // Of the two cuts the one closer to the old end is taken, so that the end doesn't jump to the
  // opposite side of its circle.
  const bool isFirst = line.EvalPoint(places->first).DistanceTo(end) < line.EvalPoint(places->second).DistanceTo(end);
  const double place = isFirst ? places->first : places->second;
  end = line.EvalPoint(place);
  // The other end has to lie across the middle. With both centres in one place and radius 5 the
  // places are -5 and 5; if the first end took -5, the other gets 5.
  otherEnd = line.EvalPoint((otherPlaces->first > 0) == (place < 0) ? otherPlaces->first : otherPlaces->second);
  return true;
}

// -------------------------------------------------------------------------------------------------------- Adjustments

class Adjustment {
 public:
  // The description is held by reference and changed in place, so it must outlive this object.
  // Type and position are read once here; a later change to the dimension isn't noticed. The
  // dimension must not be null.
  Adjustment(const QORIView_var& view, const QORIDrwDimDimension_var& dimension, QORAnnDescription& description)
      : view_(view),
        dimension_(dimension),
        model_(dimension),
        description_(description),
        type_(dimension->GetDimensionType()),
        position_(GetPosition(dimension)) {}

  // Radii, diameters and curves go by the kind of the first element alone. A curved length whose
  // representation doesn't follow the curve is moved like a straight one, but MoveLine then leaves
  // its value as it is.
  void MovePoints(const PointedTypes& pointed) {
    if (type_ == DrwDimAngle)
      MoveAngle(pointed);
    else if (type_ == DrwDimRadius || type_ == DrwDimFillet)
      MoveRadius(pointed[0]);
    else if (type_ == DrwDimDiameter)
      MoveDiameter(pointed[0]);
    else if (IsCurvedLength(type_) && IsAlongCurve(DimensionModes(model_).representation))
      MoveCurve(pointed[0]);
    else
      MoveLine(pointed);
  }
  // The value of what is not cut.
  void MeasureAcrossBreaks();

 private:
  // Taken from the ends as they are at the time of the call: MoveLine asks before it moves them,
  // MeasureAcrossBreaks afterwards.
  QORMathDirection2D LineDirection() { return description_.Pt2LDC() - description_.Pt1LDC(); }
  // Used for dimensions on circles, whose position is kept as the view shows it. Hence the
  // conversion out of the view: if that gives nothing, the position counts as lying in a break.
  bool IsPlacedInBreak() const { return !OutOfBrokenView(view_, position_); }

  // By the first of the points that the view shows. Where a break has taken them all, what is left of the circle next
  // to the anchor tells.
  QORMathVector2D GetCommonShift(const QORMathPoint2D& anchor, const QORMathPoint2D& end,
                                 const QORMathPoint2D& centre) const {
    // The helper below fills this as a side effect, and the tests stop at the first point that is
    // shown. The order of the calls is therefore the order of preference.
    std::optional<QORMathVector2D> shift;
    const auto tells = [&](const QORMathPoint2D& point) {
      if (const auto shown = IntoBrokenView(view_, point)) shift = *shown - point;
      return shift.has_value();
    };
    if (tells(anchor) || tells(end) || tells(centre)) return *shift;
    // Goes round the circle in both directions at once, by 1, -1, 2, -2 degrees and so on, so that
    // the first hit is the shown place closest to the anchor, to within a degree. If nothing is
    // shown all the way round, the shift is zero.
    for (int degrees = 1; degrees <= 180; ++degrees)
      for (const int turn : {degrees, -degrees})
        if (tells(anchor.Rotated(centre, turn * QORDegreeToRadian))) return *shift;
    return {};
  }

  void MoveAngle(const PointedTypes& pointed);
  void MoveRadius(Pointed pointed);
  void MoveDiameter(Pointed pointed);
  void MoveCurve(Pointed pointed);
  void MoveLine(const PointedTypes& pointed);
  double GetCutLength(const QORMathVector2D& direction, const bool (&isLinked)[2]);

  QORIView_var view_;
  QORIDrwDimDimension_var dimension_;
  QORIDrwDimDimensionMdl_var model_;
  QORAnnDescription& description_;
  int type_;
  QORMathPoint2D position_;
};

// The vertex is where the moved sides meet, and the arc runs through the moved position.
void Adjustment::MoveAngle(const PointedTypes& pointed) {
  if (pointed[0] != Generated && pointed[1] != Generated) return;
  const QORMathPoint2D vertex = description_.PtLDCC();
  // The breaks shift the sides but don't turn them, so these directions, taken before anything
  // moves, still hold for the new vertex.
  const QORMathDirection2D along1 = description_.Pt1LDC() - vertex, along2 = description_.Pt2LDC() - vertex;
  int sector = DrwDimSector0;
  dimension_->GetAngleSector(sector);
  // In a reversed sector the first anchor belongs to the second element, so the kinds are swapped
  // before they are matched with the anchors.
  const bool isReversed = IsReversedSector(sector);
  const auto moved = [&](const QORMathPoint2D& anchor, Pointed own, Pointed other) {
    // A side without an element of its own follows the other side if that one is generated. A
    // drawn or linked side stays.
    const bool moves = own == Generated || (own == Nothing && other == Generated);
    return moves ? anchor + GetShift(view_, anchor) : anchor;
  };
  const Pointed first = pointed[isReversed ? 1 : 0], second = pointed[isReversed ? 0 : 1];
  const QORMathPoint2D anchor1 = moved(description_.Pt1LDR(), first, second);
  const QORMathPoint2D anchor2 = moved(description_.Pt2LDR(), second, first);
  double t, unused;
  const QORMathLine2D side(anchor1, along1);
  // Sides that don't meet in one point have no vertex. Up to here and the radius test below
  // nothing has been written, so giving up leaves the description whole.
  if (side.Intersect(QORMathLine2D(anchor2, along2), t, unused) != 1) return;
  const QORMathPoint2D newVertex = side.EvalPoint(t);
  // The arc has to pass through the moved position. With the vertex at (0, 0) and that position at
  // (30, 40) the radius is 50, and both ends are set 50 along their sides.
  const double radius = newVertex.DistanceTo(position_ + GetShift(view_, position_));
  if (radius < tolerance) return;
  description_.PtLDCC() = newVertex;
  description_.Pt1LDR() = anchor1;
  description_.Pt2LDR() = anchor2;
  description_.Pt1LDC() = newVertex + radius * along1;
  description_.Pt2LDC() = newVertex + radius * along2;
}

void Adjustment::MoveRadius(Pointed pointed) {
  QORMathVector2D shift;
  // One shift for all six points keeps radius and centre consistent with each other. It stays zero
  // for what is not generated.
  if (pointed == Generated) shift = GetCommonShift(description_.Pt2LDR(), description_.Pt2LDC(), description_.Pt2LRC());
  if (shift.Norm() > tolerance) {
    for (QORMathPoint2D* point : {&description_.Pt1LDR(), &description_.Pt1LDC(), &description_.Pt1LRC(),
                                  &description_.Pt2LDR(), &description_.Pt2LDC(), &description_.Pt2LRC()})
      *point += shift;
  } else if (IsPlacedInBreak()) {
    // Nothing has moved and the position lies in a break, so it can't tell where the line should
    // run. After a real shift the line is still turned.
    return;
  }
  // A fillet is only shifted; its line isn't turned towards the position.
  if (type_ == DrwDimFillet) return;
  const QORICst_var constraint = dimension_->GetDimCst();
  const QORBaseUnknown_var element = constraint ? constraint->GetElement(1) : QORBaseUnknown_var();
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  if (element) QORDrwDimServices::Get2DElem(element, description_.GetConfiguration(), flat, inSpace);
  // On an ellipse or a free curve the distance from centre to anchor is no radius that holds in
  // other directions, so the end must not be swung round. Without an element to ask, the code goes
  // on as for a circle.
  if (flat.GetGeometryType() == d2Ellipse || flat.GetGeometryType() == d2Curve) return;

  // On a circle the line runs from the position through the centre.
  const QORMathPoint2D centre = description_.Pt2LRC();
  if (centre.DistanceTo(position_) < tolerance) return;
  // Points from the position through the centre and is as long as the radius, which is read from
  // centre to anchor.
  const QORMathVector2D away = centre.DistanceTo(description_.Pt2LDR()) * QORMathDirection2D(centre - position_);
  // The end stays on the half of the circle where it was. With centre (0, 0), radius 10 and
  // position (20, 0), away is (-10, 0): an end at (6, 8) goes to (10, 0), one at (-6, 8) to (-10,
  // 0).
  const bool isOnSideOfPosition = (description_.Pt2LDC() - centre) * away <= 0;
  description_.Pt2LDC() = isOnSideOfPosition ? centre - away : centre + away;
}

void Adjustment::MoveDiameter(Pointed pointed) {
  // The members are references into the description, so moving a side changes the description
  // itself. The two sides have centres of their own, because a break between them can shift them
  // differently.
  struct Side {
    QORMathPoint2D &end, &anchor, &centre;
  } sides[] = {{description_.Pt1LDC(), description_.Pt1LDR(), description_.Pt1LRC()},
               {description_.Pt2LDC(), description_.Pt2LDR(), description_.Pt2LRC()}};
  int moved = 0;
  for (Side& side : sides) {
    const QORMathVector2D shift =
        pointed == Generated ? GetCommonShift(side.anchor, side.end, side.centre) : QORMathVector2D();
    if (shift.Norm() <= tolerance) continue;
    for (QORMathPoint2D* point : {&side.end, &side.anchor, &side.centre}) *point += shift;
    ++moved;
  }
  // A position in a break is only used once both sides have moved. Otherwise the diameter keeps
  // its direction.
  if (moved < 2 && IsPlacedInBreak()) return;
  const bool isNearSecond = position_.DistanceTo(sides[1].end) <= position_.DistanceTo(sides[0].end);
  Side& near = sides[isNearSecond ? 1 : 0];
  Side& far = sides[isNearSecond ? 0 : 1];
  // If the position is already at the near end, there is nothing to turn. The result isn't needed,
  // as TurnDiameter leaves both ends alone when it fails.
  if (position_.DistanceTo(near.end) > tolerance) TurnDiameter(near.end, far.end, near.centre, far.centre, position_);
}

void Adjustment::MoveCurve(Pointed pointed) {
  if (pointed != Generated) return;
  // The shift of the first anchor is applied to all five points, also when the second lies beyond
  // another break, so the curve keeps its shape.
  const QORMathVector2D shift = GetShift(view_, description_.Pt1LDR());
  for (QORMathPoint2D* point : {&description_.Pt1LDR(), &description_.Pt1LDC(), &description_.Pt2LDR(),
                                &description_.Pt2LDC(), &description_.PtLDCC()})
    *point += shift;
}

// Each end goes with its element along the dimension line, and the line as a whole with the position.
void Adjustment::MoveLine(const PointedTypes& pointed) {
  const QORMathDirection2D along = LineDirection();
  const QORMathVector2D across(along.y, -along.x);
  // When both anchors of a chamfer coincide, the lines from anchor to end give no usable extension
  // direction; the normal of the dimension line replaces them.
  const bool isFlatChamfer =
      type_ == DrwDimChamfer && description_.Pt1LDR().DistanceTo(description_.Pt2LDR()) < tolerance;
  // A missing first element counts as drawn, and a missing second one takes the kind of the first.
  // So {Generated, Nothing} moves both ends.
  struct Side {
    QORMathPoint2D &end, &anchor;
    Pointed pointed;
    QORMathVector2D upwards;  // its extension line
  } sides[] = {{description_.Pt1LDC(), description_.Pt1LDR(), pointed[0] == Nothing ? Drawn : pointed[0], {}},
               {description_.Pt2LDC(), description_.Pt2LDR(), pointed[1] == Nothing ? pointed[0] : pointed[1], {}}};
  // Where the line lies now: its elements may have taken it along since it was placed. In a break it goes to the
  // border.
  const QORMathLine2D line(description_.Pt1LDC(), along);
  const QORMathPoint2D place = line.EvalPoint(line.Project(position_));
  // Starts as the place itself, and the result code of the conversion is not asked for: here even
  // a point in a break has to give a usable place.
  QORMathPoint2D shown = place;
  Tool::ComputeCoordsInBrokenView(view_, place, shown);
  bool moves = false;
  for (Side& side : sides) {
    const QORMathVector2D extension = side.end - side.anchor;
    // Has to be taken before the anchor moves, and also for a side that stays, since both
    // directions are needed when the line is shifted as a whole.
    side.upwards = isFlatChamfer || extension.Norm() < tolerance ? across : QORMathDirection2D(extension);
    if (side.pointed != Generated) continue;
    const QORMathVector2D shift = GetShift(view_, side.anchor);
    side.anchor += shift;
    // The anchor takes the full shift, the end only the part along the line. With the line along
    // (1, 0) and a shift of (-30, -5) the anchor moves by both, the end by (-30, 0).
    side.end += (along * shift) * along;
    moves = true;
  }
  if (moves) {
    const QORMathVector2D shift = shown - place;
    // How far each end slides on its own extension line. For directions (0, 1) and (0, -1) and a
    // shift of (0, -20) this gives -20 and 20.
    double first = sides[0].upwards * shift, second = sides[1].upwards * shift;
    const double common = sides[0].upwards * sides[1].upwards;
    // The larger way leads and the other is derived from it through the angle between the
    // extension lines. In the case of -20 and 20, common is -1 and first stays -20, so both ends
    // move by (0, -20).
    if (std::abs(first - second) > tolerance) {
      if (std::abs(first) <= std::abs(second))
        first = second * common;
      else
        second = first * common;
    }
    sides[0].end += first * sides[0].upwards;
    sides[1].end += second * sides[1].upwards;
  }
  if (IsCurvedLength(type_)) return;
  const auto isAny = [&](Pointed what) { return sides[0].pointed == what || sides[1].pointed == what; };
  // One drawn side is enough for the value to be the length as it stands in the view. Only without
  // one does a link add what the breaks hide.
  if (isAny(Drawn))
    description_.SetValue(description_.Pt1LDC().DistanceTo(description_.Pt2LDC()));
  else if (isAny(Linked))
    description_.SetValue(std::abs(description_.GetValue() +
                                   GetCutLength(along, {sides[0].pointed == Linked, sides[1].pointed == Linked})));
  else
    description_.SetValue(std::abs(description_.GetValue()));
}

// How much of the length between the extension lines the breaks hide from elements that the dimension is linked to.
// What is generated was measured on the part already.
double Adjustment::GetCutLength(const QORMathVector2D& direction, const bool (&isLinked)[2]) {
  const QORICst_var constraint = dimension_->GetDimCst();
  const QORIDftGenData_var generation = view_->GetGenerationData();
  const QORIDrwBreakView_var breaks = generation ? generation->GetBreak() : QORIDrwBreakView_var();
  QORMathPoint2D anchors[2] = {description_.Pt1LDR(), description_.Pt2LDR()};
  QORMathVector2D breakDirection;
  if (!constraint || !breaks || FAILED(breaks->GetBreakDirection(breakDirection)) ||
      Tool::ArePointsInSameBreakSection(view_, anchors[0], anchors[1]) == S_OK)
    return 0.0;

  std::optional<QORMathLine2D> acrossBreak[2];  // a linked line that reaches over a break
  for (int i = 0; i < 2; ++i) {
    QORISpecObject_var linked;
    QORCntrUtilities::GetFeatFromTechnoCntr(constraint->GetElement(i + 1), linked);
    const IDMCurve2D_var curve = linked;
    QORMathPoint2D start, end;
    // The end points are written as pairs of doubles beginning at x, so y has to follow x directly
    // in the point type.
    if (isLinked[i] && curve && SUCCEEDED(curve->GetEndPoints(&start.x, &end.x)) && start.DistanceTo(end) > tolerance &&
        Tool::ArePointsInSameBreakSection(view_, start, end) != S_OK)
      acrossBreak[i] = QORMathLine2D(start, end);
  }
  // Such a line is measured where the other anchor sees it along the break.
  const QORMathVector2D border(breakDirection.y, -breakDirection.x);
  // Only the first line found to reach over a break is handled; the loop ends after it, because
  // its anchor is placed by means of the other one.
  for (int i = 0; i < 2; ++i) {
    double t, unused;
    if (!acrossBreak[i]) continue;
    const QORMathPoint2D old = anchors[i];
    if (acrossBreak[i]->Intersect(QORMathLine2D(anchors[1 - i], border), t, unused) == 1)
      anchors[i] = acrossBreak[i]->EvalPoint(t);
    // The anchor may slide across the measured direction but not along it, as that would change
    // the length itself. Otherwise the old anchor is restored.
    if (std::abs((anchors[i] - old) * direction) > tolerance) anchors[i] = old;
    break;
  }
  const auto getHidden = [&](int i) {
    // For a second anchor shown at 70 that lies at 100 on the part this gives -30, and 0 for a
    // first one that hasn't moved. The difference is 30, which turns a value of 70 into 100.
    const auto uncut = isLinked[i] ? OutOfBrokenView(view_, anchors[i]) : std::nullopt;
    return uncut ? (anchors[i] - *uncut) * direction : 0.0;
  };
  return getHidden(0) - getHidden(1);
}

// Replaces the value that MoveLine may have set. It works for lengths and diameters, and for radii
// only in configurations before SinceTrueRadii.
void Adjustment::MeasureAcrossBreaks() {
  if (type_ == DrwDimAngle || type_ == DrwDimChamfer || type_ == DrwDimFillet || IsCurvedLength(type_) ||
      (type_ == DrwDimRadius && description_.GetConfiguration().IsEffective(SinceTrueRadii)))
    return;
  const QORMathPoint2D anchors[2] = {description_.Pt1LDR(), description_.Pt2LDR()};
  if (Tool::ArePointsInSameBreakSection(view_, anchors[0], anchors[1]) == S_OK) return;
  const QORICst_var constraint = dimension_->GetDimCst();
  if (!constraint) return;
  const QORBaseUnknown_var first = constraint->GetElement(1), second = constraint->GetElement(2);
  // With this mode on, both anchors are taken back to the part whatever their elements are, and a
  // second element is required. Otherwise at least one element must be a draw item.
  int addsGap = 0;
  if (type_ == DrwDimDistance && model_) model_->GetAddBreakGap(&addsGap);
  if (addsGap && AnnMissing(second)) return;
  const bool isGenerated[2] = {addsGap || QORIDrawItem_var(first), addsGap || !second || QORIDrawItem_var(second)};
  if (!addsGap && !QORIDrawItem_var(first) && !QORIDrawItem_var(second)) return;
  QORMathPoint2D uncut[2];
  // An anchor that isn't generated, or that can't be converted, is measured where it lies in the
  // view.
  for (int i = 0; i < 2; ++i)
    uncut[i] = isGenerated[i] ? OutOfBrokenView(view_, anchors[i]).value_or(anchors[i]) : anchors[i];
  // Only the part along the dimension line counts: uncut anchors at (0, 0) and (100, 5) on a level
  // line give 100.
  description_.SetValue(std::abs((uncut[1] - uncut[0]) * LineDirection()));
}

}  // namespace

bool QORDrwBrokenViewServices::IsViewBroken(const QORIView_var& view) {
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : QORIDftGenData_var();
  return generation && generation->GetBreak();
}

HRESULT QORDrwBrokenViewServices::TranslatePCurve(const QORIView_var& view, QORPCurve_var& curve) {
  if (!view || !curve) return E_FAIL;
  if (!IsViewBroken(view)) return S_OK;
  // The start of the curve decides for the whole of it. The curve is shifted in one piece and not
  // cut, even if it reaches over a break.
  const QORMathVector2D shift = GetShift(view, curve->EvalUV(curve->GetLimits().GetLow()));
  return shift == QORMathVector2D() ? S_OK : QORAnnCurvesServices::PCurveTranslate(curve, shift);
}

HRESULT QORDrwBrokenViewServices::AdjustDimForBrokenView(const QORIView_var& view,
                                                         const QORIDrwDimDimension_var& dimension,
                                                         QORAnnDescription& description) {
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (!view) return E_FAIL;
  if (!IsViewBroken(view)) return S_OK;
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(model)) return E_UNEXPECTED;
  const int strength = model->GetCreationType();
  // Leaves before the measuring too, so such a dimension keeps its value as well as its points.
  if (KeepsItsPoints(strength)) return S_OK;
  Adjustment adjustment(view, dimension, description);
  adjustment.MovePoints(GetPointedTypes(dimension, strength));
  adjustment.MeasureAcrossBreaks();
  return S_OK;
}

// The breaks move nothing that is drawn in the view.
static QORMathPoint2D Convert(const QORIView_var& view, const QORIDrwDimDimensionMdl_var& model,
                              const QORMathPoint2D& point, bool outOfBrokenView) {
  const PointedTypes pointed = GetPointedTypes(model, model->GetCreationType());
  // Only the first two elements count. A third one that is generated doesn't make the position
  // move.
  if (pointed[0] != Generated && pointed[1] != Generated) return point;
  const auto convert = outOfBrokenView ? Tool::ComputeCoordsInUnbreakView : Tool::ComputeCoordsInBrokenView;
  QORMathPoint2D converted;
  return SUCCEEDED(convert(view, point, converted)) ? converted : point;
}

HRESULT QORDrwBrokenViewServices::AdjustDimPosForBrokenView(const QORIView_var& view,
                                                            const QORIDrwDimDimension_var& dimension,
                                                            double position[2], bool outOfBrokenView) {
  if (AnnMissing(view)) return E_UNEXPECTED;
  if (!IsViewBroken(view)) return S_OK;
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(dimension) || AnnMissing(model)) return E_UNEXPECTED;
  // Positions on circles are converted only into the broken view, the others only out of it; the
  // two remaining combinations leave the position as it is. A null position is accepted and
  // skipped.
  if (position && IsOnCircle(dimension->GetDimensionType()) != outOfBrokenView)
    Convert(view, model, QORMathPoint2D(position), outOfBrokenView).GetCoord(position);
  return S_OK;
}

QORMathPoint2D QORDrwBrokenViewServices::FindUnbroken(const QORIDrwDimDimension_var& dimension,
                                                      const QORMathPoint2D& shown) {
  const QORIView_var view = dimension->GetView();
  return IsViewBroken(view) ? Convert(view, dimension, shown, true) : shown;
}

// The counterpart of FindShownPosition, and both must treat the same types alike, or a position
// would wander each time it is stored and read. On circles both hand it back unchanged; elsewhere
// a point shown at 70 may be kept as 100.
QORMathPoint2D QORDrwBrokenViewServices::FindKeptPosition(const QORIDrwDimDimension_var& dimension,
                                                          const QORMathPoint2D& shown) {
  return IsOnCircle(dimension->GetDimensionType()) ? shown : FindUnbroken(dimension, shown);
}

QORMathPoint2D QORDrwBrokenViewServices::FindShownPosition(const QORIDrwDimDimension_var& dimension,
                                                           const QORMathPoint2D& kept) {
  const QORIView_var view = dimension->GetView();
  const bool isKeptAsShown = !IsViewBroken(view) || IsOnCircle(dimension->GetDimensionType());
  return isKeptAsShown ? kept : Convert(view, dimension, kept, false);
}

HRESULT QORDrwBrokenViewServices::AdjustDimPosInBrokenView(const QORIView_var& view,
                                                           const QORIDrwDimDimension_var& dimension,
                                                           double position[2]) {
  // Read before any check, so a position has to be given. For dimensions on circles the conversion
  // changes nothing, and the position comes back as it was.
  const QORMathPoint2D given(position);
  QORMathPoint2D uncut = given;
  // Applies the shift of the breaks to the given point once more: a point at 70 whose uncut place
  // is 100 ends at 40. On failure the caller's position is untouched.
  if (AnnFails(SUCCEEDED(AdjustDimPosForBrokenView(view, dimension, &uncut.x, true)))) return E_UNEXPECTED;
  (given + (given - uncut)).GetCoord(position);
  return S_OK;
}
