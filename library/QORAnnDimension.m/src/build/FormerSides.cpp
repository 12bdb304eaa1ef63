#include "library/QORAnnDimension.m/LocalInterfaces/FormerSides.h"

#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOutside.h"

FormerSides::FormerSides(Redrawing& drawing, const MeasuredSides& before)
    : drawing_(drawing), parts_(drawing.parts), before_(before) {}

bool FormerSides::DrawThere() {
  KeptRecords former(parts_);
  LastDrawing from = drawing_.last;
  // At another end its line runs another way, and it has to run the right way before anybody can tell on which side it
  // stands.
  const bool isThere = DrawFrom(from, drawing_.origin) && ReturnToDirection(from) && ReturnToElements(from) &&
                       ReturnBesideElements(from) && !(ends_ && ends_->IsAnotherDistance());
  if (isThere) former.LetGo();
  return isThere;
}

bool FormerSides::DrawFrom(const LastDrawing& from, QORDrwDimBuildOrigin origin) {
  ends_.reset();
  if (!drawing_.Draw(from, origin)) return false;
  if (IsAnyDistance(parts_.type))
    ends_.emplace(parts_, drawing_.drawn, drawing_.since.now, drawing_.since.then, before_);
  return true;
}

// Any other distance runs where it is shortest.
bool FormerSides::ReturnToDirection(LastDrawing& from) {
  const auto along = parts_.type == DrwDimDistance ? ends_->FindDirection(from.points) : std::nullopt;
  if (!along) return true;
  from.direction = {DrwDimDirectionRep, *along};
  return DrawFrom(from, drawing_.origin);
}

bool FormerSides::ReturnToElements(const LastDrawing& from) {
  if (!ends_ || !MayHaveChanged() || !ends_->ReturnToSides()) return true;
  ReturnToEnds(parts_, before_);  // the other outline of a cone may run the other way
  // An arc without the side that is looked for may have answered with its only one.
  return DrawFrom(from, drawing_.origin) && !ends_->ReturnToSides();
}

bool FormerSides::ReturnBesideElements(LastDrawing& from) {
  const bool isShownElsewhere = drawing_.since.hasMoved && drawing_.origin == DrwOriginPaste;
  if (!IsPlacedByElement(from.positioning.mode) || !(drawing_.IsUpdate() || isShownElsewhere)) return true;
  const bool isOnOther = HasChangedSides(parts_, from.points, drawing_.drawn);
  if (isOnOther) from.positioning.shift = -from.positioning.shift;
  const std::optional<QORMathPoint2D> outside =
      drawing_.since.hasTurned ? std::nullopt : FindPlaceOutside(parts_, from.points, drawing_.drawn);
  if (outside) from.position = *outside;
  return (!isOnOther && !outside) || DrawFrom(from, outside ? DrwOriginOwnGeometry : drawing_.origin);
}

// The cap of a lens has only one of its sides. As it turns, that shows where the other one would have been: only once
// it is drawn there can anybody tell whether it is the one that was measured. The round end of a plate has only one of
// its outlines, which has the other name once the plate grows the other way.
bool FormerSides::DrawOnOthers() {
  if (!IsAnyDistance(parts_.type) || !MayHaveChanged()) return false;
  const MeasuredElement ends[] = {{parts_, 1}, {parts_, 2}};
  const auto hasSide = [&](int i) {
    return ends[i].connector && (ends[i].record.IsOnSide() || ends[i].IsOutline()) && before_.sides[i];
  };
  const auto exchange = [&](int i) {
    if (ends[i].record.IsOnSide())
      ExchangeSides(ends[i].connector, &QORAnnAssociativity::Side, siLeft, siRight);
    else
      ReturnToOutline(parts_, i + 1, before_.outlines[i]);
  };
  constexpr bool choices[][2] = {{true, true}, {true, false}, {false, true}};
  for (const auto& isChosen : choices) {
    if ((isChosen[0] && !hasSide(0)) || (isChosen[1] && !hasSide(1))) continue;
    KeptRecords former(parts_);
    for (int i : {0, 1})
      if (isChosen[i]) exchange(i);
    if (!DrawThere()) continue;
    former.LetGo();
    return true;
  }
  return false;
}

void FormerSides::Remember() const {
  if (ends_ && (drawing_.since.hasMoved || !drawing_.IsByHand())) ends_->Describe().Store(parts_);
}
