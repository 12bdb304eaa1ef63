/*
 * Keeps what a dimension remembers valid after a measured component has turned about itself. The
 * planes stored at an earlier build are compared with those of now, which gives a turn for each
 * end or none. Each turn then goes through the stored records of sides, arms, places and
 * directions, which are read, rotated and stored again, and through the record on the end's
 * connector. The stored planes come last, rotated alike, so that they and the memory describe the
 * same state.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/RoundParts.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/project.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"

namespace {

// Ends count from 0 here but elements from 1. If the second element is missing, end 1 falls back
// on the body of the first.
QORBody_var GetMeasuredBody(const DimensionParts& parts, int end) {
  const MeasuredElement first(parts, 1), second(parts, 2);
  QORBody_var body;
  QORCntrTopoUtilities::GetBodyFromConnector((end == 1 && second.element ? second : first).connector, body);
  return body;
}

// The list counts from 1, so this is the first face, and the body must have one.
QORMath3x3Matrix GetAxesOfPart(const QORBody_var& body) { return QORFace_var(body->ListFaces()[1])->GetAxesOfPart(); }

// The pieces in which a section cuts a ring-shaped face are told apart by their order along an axis of the component.
void TurnOrderOfPieces(const DimensionParts& parts, int end, const QORMathTransformation& turn) {
  MeasuredElement measured(parts, end + 1);
  PieceEnds ends(measured.record.RealA);
  // The axis is kept as 1 to 3, and 0 means that there is none to carry over.
  if (!measured.connector || !ends.areShared || !ends.axis) return;
  const QOREdge_var piece = FacesBeside(measured.connector, parts.GetConfiguration()).edge;
  const QORLine_var line = piece ? piece->GetCurve() : QORCurve_var();
  if (!line) return;
  // The direction of the cut as it lies now and as it lay before the turn, both in axes of the
  // component.
  const QORMathVector now = line->GetDirection(), then = turn.Inverse() * now;
  const double along[] = {now.x, now.y, now.z}, before[] = {then.x, then.y, then.z};
  const auto* const most = std::ranges::max_element(along, {}, [](double part) { return std::abs(part); });
  // The new axis is the one that the line follows most. If x turns to y, a line along (0, 1, 0)
  // was (1, 0, 0): with axis 1 the product is 1, and the order stays while the axis becomes 2. If
  // x turns to -y, the product is -1 and the ends are exchanged. A reversed edge flips both
  // factors and changes nothing.
  if (*most * before[ends.axis - 1] < 0) ends.Exchange();
  ends.axis = static_cast<int>(most - along) + 1;
  measured.record.RealA = ends.Pack();
  measured.connector->SetStoredAssociativity(measured.record);
}

// All that is remembered in the axes of the component at that end, and in those of its part.
void TurnMemory(const DimensionParts& parts, int end, const QORMathTransformation& turn,
                const QORMath3x3Matrix& inPart) {
  // The line itself lies in axes of the component, but its landmarks in those of the part, hence
  // two forms of the same turn.
  const auto turnLines = [&](std::initializer_list<MeasuredLine*> lines) {
    for (MeasuredLine* const line : lines) {
      line->along = turn * line->along;
      for (Landmark& landmark : line->beside)
        for (QORMathVector* const way : {&landmark.way.inFeature, &landmark.way.inPart}) *way = inPart * *way;
    }
  };
  if (IsAnyDistance(parts.type)) {
    MeasuredSides sides = MeasuredSides::Read(parts);
    turnLines({&sides.towards[end], &sides.towardsEnd[end], &sides.outlines[end]});
    sides.Store(parts);
  }
  for (const auto drawing : {MeasuredArms::Last, MeasuredArms::BeforeTurn})
    if (std::optional<MeasuredArms> arms = MeasuredArms::Read(parts, drawing)) {
      turnLines({&arms->arms[end].line, &arms->arms[end].outline});
      arms->Store(parts, drawing);
    }
  for (const auto drawing : {PlacesInShape::Last, PlacesInShape::BeforeTurn})
    if (std::optional<PlacesInShape> places = PlacesInShape::Read(parts, drawing)) {
      auto& [place, sight, along, isCarried, isCut] = places->ends[end];
      // The place is stored as a vector from the origin. It is made a point for the turn, so that
      // a shift in the transformation counts too; the directions below need the rotation alone.
      place = turn * (QORMathPoint() + place) - QORMathPoint();
      sight = turn * sight;
      along = turn * along;
      places->Store(parts, drawing);
    }
  if (std::optional<ChosenDirection> direction = ChosenDirection::Read(parts)) {
    for (QORMathVector* const axis : {&direction->right[end], &direction->up[end]}) *axis = inPart * *axis;
    direction->Store(parts);
  }
  // Outline and upward direction are stored once for the dimension and follow the first end.
  if (end != 0) return;
  for (const char* const name : {OutlineProperty, UpwardsProperty}) {
    MeasuredLine line = ReadLine(parts, name);
    turnLines({&line});
    StoreLine(parts, name, line);
  }
}

}  // namespace

void TurnMemoryWithRoundParts(const DimensionParts& parts, const SeenPlanes& now) {
  std::optional<SeenPlanes> then = SeenPlanes::Read(parts);
  if (!then) return;
  struct Turn {
    QORMathTransformation inComponent;
    QORMath3x3Matrix inPart;
  };
  std::optional<Turn> turns[2];
  for (int i : {0, 1}) {
    const auto leave = [&](const QORMathVector& way) { return now.Leave(*then, i, way); };
    // Built from what becomes of the three unit vectors between the stored planes and those of
    // now.
    const QORMath3x3Matrix back(leave({1, 0, 0}), leave({0, 1, 0}), leave({0, 0, 1}));
    if (back.IsIdentity()) continue;  // as nearly always
    const QORBody_var body = GetMeasuredBody(parts, i);
    const std::optional<QORMathTransformation> turn = QORFindTurnAboutItself(body, back);
    if (!turn) continue;
    const QORMath3x3Matrix axes = GetAxesOfPart(body);
    // The same rotation in axes of the part. If those are a quarter turn about z away from the
    // component's, a turn about x becomes one about y.
    turns[i] = {*turn, axes.Inverse() * back * axes};
  }
  // With a lever that turns alike, it shows, and the dimension goes along with both.
  const bool turnAsOne = IsSamePlane(now.Carry(*then, 0), now.Carry(*then, 1));
  // Here a turn found for one end alone is dropped too, and nothing is stored.
  if (turnAsOne && !(turns[0] && turns[1])) return;
  for (int i : {0, 1}) {
    if (!turns[i]) continue;
    TurnMemory(parts, i, turns[i]->inComponent, turns[i]->inPart);
    TurnOrderOfPieces(parts, i, turns[i]->inComponent);
    // Without this, the next call would compare with ends from before the turn, though the memory
    // has already followed it.
    then->ends[i] = turns[i]->inComponent * then->ends[i];
  }
  if (turns[0] || turns[1]) then->Store(parts);
}
