/*
 * Keeps an angle dimension in the sector it had between its two arms when it is drawn again. The
 * constructor reads the remembered arms and returns the records to their outlines, Draw then draws
 * and, where needed, draws again in another sector, and Remember stores the result for the next
 * time. All of them work on the shared Redrawing, whose last.sector always tells which sector was
 * asked for last. Draw has to come before HaveChangedOrder and Remember, which read that sector.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/FormerArms.h"

#include <cmath>

#include "library/QORAnnDimension.m/LocalInterfaces/FormerPlaces.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// The result of the call is not looked at, so the sector is set beforehand.
int GetChosenSector(const DimensionParts& parts) {
  int sector = DrwDimNoSector;
  parts.dimension->GetAngleSector(sector);
  return sector;
}

// The remembered arms come first, then the stored property, and last the sector set in the
// dimension.
int FindDrawnSector(const DimensionParts& parts) {
  if (const auto arms = MeasuredArms::Read(parts)) return arms->sector;
  int sector = GetChosenSector(parts);
  ReadProperty(parts.properties, SectorProperty, sector);
  return sector;
}

// Properties are written only when their value differs. For a dimension of a part the arms are
// stored instead of the sector property, as FindDrawnSector asks them first.
void Store(const DimensionParts& parts, const MeasuredAngle& drawn, int sector,
           const std::optional<MeasuredArms>& before, const MeasuredLine (&outlines)[2]) {
  int formerGap = 0, formerSector = DrwDimNoSector;
  ReadProperty(parts.properties, GapProperty, formerGap);
  if (const int gap = drawn.FindGap(formerGap); gap != formerGap) WriteProperty(parts.properties, GapProperty, gap);
  if (parts.IsOfPart()) {
    MeasuredArms arms = drawn.Describe(before);
    for (int i : {0, 1}) arms.arms[i].outline = outlines[i];
    arms.hand = FindHandOfAssembly(parts, Hand::MirrorImage);
    arms.Store(parts);
    return;
  }
  ReadProperty(parts.properties, SectorProperty, formerSector);
  if (sector != formerSector) WriteProperty(parts.properties, SectorProperty, sector);
}

}  // namespace

// A sector set in the dimension that differs from the one drawn last is taken as a new choice, and
// the remembered arms are then left unread. The initializers build on each other, so the header
// has to declare parts_ before drawnSector_, and that before isOtherChosen_.
FormerArms::FormerArms(Redrawing& drawing)
    : drawing_(drawing),
      parts_(drawing.parts),
      drawnSector_(FindDrawnSector(parts_)),
      isOtherChosen_(drawnSector_ != GetChosenSector(parts_)) {
  // The directions of drawn lines tell more than what is remembered of them.
  const bool areDrawn = !drawing.since.hasTurned && CountDrawnLines(parts_) == 2;
  if (!isOtherChosen_ && !areDrawn) arms_ = MeasuredArms::Read(parts_);
  if (arms_) {
    // They had these, whatever was shown in between.
    armsBeforeTurn_ = MeasuredArms::Read(parts_, MeasuredArms::BeforeTurn);
    if (armsBeforeTurn_) seen_ = FindPlaces(parts_, drawing.since.now, PlacesInShape::BeforeTurn);
    if (seen_) arms_ = armsBeforeTurn_;
    // Without an earlier record the present arms are the ones from before the turn, for
    // RememberBeforeTurn to store.
    if (!armsBeforeTurn_) armsBeforeTurn_ = arms_;
  }
  for (int i : {0, 1}) {
    const MeasuredLine before = arms_ ? arms_->arms[i].outline : MeasuredLine();
    outlines_[i] = ReturnToOutline(parts_, i + 1, before, [&](const QORMathVector& way) { return Leave(i, way); });
  }
}

// An empty result means that the direction needs no carrying or cannot be carried, and FindMoves
// then uses it as it is.
std::optional<QORMathVector> FormerArms::Leave(int arm, const QORMathVector& way) const {
  const MovedSince& since = drawing_.since;
  if (!since.then || since.hasTurned || seen_ || AreOfOneComponent(parts_, since.now)) return {};
  return since.now.Leave(*since.then, arm, way);
}

// Needs arms_, which Draw checks before calling.
MeasuredAngle::Moves FormerArms::FindMoves() const {
  const MovedSince& since = drawing_.since;
  MeasuredAngle::Moves moves{{}, {}, AreOfOneComponent(parts_, since.now), since.isFromBehind};
  moves.isOtherHand =
      !moves.isOfOneComponent && arms_->hand && arms_->hand != FindHandOfAssembly(parts_, Hand::MirrorImage);
  for (int i : {0, 1}) {
    const QORMathVector& along = arms_->arms[i].line.along;
    moves.stayed[i] = Leave(i, along).value_or(along);
    const auto isFrom = [&](const QORMathVector& sight) {
      return (sight - since.now.ends[i].GetNormal()).Norm() < LengthTolerance;
    };
    moves.isSeenAlike[i] =
        seen_ ? isFrom(seen_->ends[i].sight) : !since.then || isFrom(since.then->ends[i].GetNormal());
  }
  // Once the former places are seen again, being seen from behind is judged by them: neither arm
  // may be seen alike.
  if (seen_) moves.isFromBehind = !moves.isSeenAlike[0] && !moves.isSeenAlike[1];
  return moves;
}

bool FormerArms::DrawSector(int sector) {
  drawing_.last.sector = sector;
  return drawing_.Draw();
}

// Used only when the arms do not tell the sector. After a turn it may draw other sectors to
// compare them, which changes both last.sector and the description, so the sector at the start is
// copied.
int FormerArms::FindSector() {
  const int present = drawing_.last.sector;
  const MovedSince& since = drawing_.since;
  if (since.hasTurned) {
    const DrawnAngle before(parts_.GetValue(), drawing_.last.points);
    // From aslant, another sector only happens to look like it, as all four of a cone with square sides do.
    const bool isSeenAlike = since.now.Carry(*since.then, 0).GetNormal().IsParallel(since.now.view.GetNormal());
    return FindSectorLike(before, DrawnAngle(drawing_.drawn), present, [&](int sector) {
      return isSeenAlike && DrawSector(sector) ? std::optional(DrawnAngle(drawing_.drawn)) : std::nullopt;
    });
  }
  if (!drawing_.IsUpdate() || isOtherChosen_) return present;
  return FindSectorPastParallel(parts_, drawing_.last.points, drawing_.drawn, present).value_or(present);
}

bool FormerArms::Draw() {
  if (!drawing_.Draw()) return false;
  QORAnnDescription& drawn = drawing_.drawn;
  // A reference, because FindSector and DrawSector change the sector underneath. The comparisons
  // below have to see the one that is drawn now.
  const int& present = drawing_.last.sector;
  std::optional<int> sector;
  if (arms_) {
    const MeasuredAngle angle(parts_, drawn, present);
    if (angle.NeedsLostEdge(*arms_)) return false;
    sector = angle.FindSector(*arms_, FindMoves());
  }
  const bool isKnown = sector.has_value();
  if (!isKnown) sector = FindSector();
  // Sectors an odd number apart differ in one arm, which turns an angle into its supplement: 60
  // degrees become 120, and the cosines 0.5 and -0.5 add up to zero.
  const bool isOneArmTurned = (*sector ^ present) % 2;
  // Has to be read before DrawSector overwrites the description.
  const double before = std::cos(drawn.GetValue());
  if (*sector != present && !DrawSector(*sector)) return false;
  // Lines that show as one have their arms on either side of the gap between them, whatever they had on the part.
  if (isOneArmTurned && std::abs(before + std::cos(drawn.GetValue())) > LengthTolerance) return false;
  // Half of a symmetric angle shows twice what it measures, which has to stay within a full turn.
  QORDrwDimAngleSector rest;
  // A half drawn at 200 degrees would show 400.
  if (parts_.isHalf && drawn.GetValue() > QORPI &&
      SUCCEEDED(QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(present), rest)))
    return DrawSector(rest);
  if (isKnown || !arms_) return true;
  const int other = MeasuredAngle(parts_, drawn, present).KeepReflex(*arms_);
  return other == present || DrawSector(other);
}

bool FormerArms::HaveChangedOrder() const {
  return IsReversedSector(drawnSector_) != IsReversedSector(drawing_.last.sector);
}

// The dimension and the store get the same sector, since the constructor takes a difference
// between them for a new choice.
void FormerArms::Remember() const {
  const int sector = drawing_.last.sector;
  if (sector != GetChosenSector(parts_)) parts_.dimension->SetAngleSector(sector);
  Store(parts_, MeasuredAngle(parts_, drawing_.drawn, sector), sector, arms_, outlines_);
}

// Nothing is remembered yet, so the outlines start from empty lines and the sector is the one set
// in the dimension.
void FormerArms::RememberFirst(const DimensionParts& parts, QORAnnDescription& description) {
  const int sector = GetChosenSector(parts);
  const MeasuredLine outlines[] = {ReturnToOutline(parts, 1, {}), ReturnToOutline(parts, 2, {})};
  Store(parts, MeasuredAngle(parts, description, sector), sector, {}, outlines);
}

void FormerArms::RememberBeforeTurn() const {
  if (armsBeforeTurn_) armsBeforeTurn_->Store(parts_, MeasuredArms::BeforeTurn);
}
