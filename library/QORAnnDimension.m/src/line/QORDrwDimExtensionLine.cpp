/*
 * Manages the two extension lines of a dimension: their gaps, offsets, end points, funnel and
 * slant. Gaps are stored per side as raw point pairs in a facet of their own. Drawing code gets
 * them through GetSideInterruptions, which projects them onto the current path and merges overlaps
 * without touching the stored list. Gaps and a funnel exclude each other, so AddGap and
 * SetHaveFunnel check for the other before they act. Offsets have a common value and one for each
 * side, and reading the sides can itself fill them in from the common one.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimExtensionLine.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/math/finite.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ExtensionLinePath.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimExtLineServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

QOR_TIE(QORDrwDimExtensionLine, QORIDrwDimExtensionLine, QORIDrwDimExtensionLine3D, QORIDrwDimExtensionLineLinear)
QOR_TIE(QORDrwDimExtensionLineCircular, QORIDrwDimExtensionLineCircular, QORIDrwDimExtensionLine)
QOR_BOA(QORDrwDimFunnel, QORIDrwDimFunnel)

namespace {

// The numbers are part of the interface, since callers pass them as plain integers. RemoveGaps
// uses 0 to 2 in the same sense, but has its own meaning for 3 and 4.
enum Side : int { BothSides = 0, Left = 1, Right = 2, NearestSide = 3 };
const double tolerance = GetDrwTolerance(DrwLength);

// Holds references to slot descriptions, not values. The descriptions must therefore outlive these
// constants.
struct SidedValue {
  const DimReal &common, &left, &right;
};
const SidedValue Gap = {ExtensionLineBlock.Gap, ExtensionLineBlock.LeftExtLineGap, ExtensionLineBlock.RightExtLineGap};
// Shares its common slot with Gap, so writing the gaps in space through WriteAll also changes what
// GetGap returns.
const SidedValue GapInSpace = {ExtensionLineBlock.Gap, ExtensionLineBlock.LeftExtLine3DGap,
                               ExtensionLineBlock.RightExtLine3DGap};
const SidedValue Overrun = {ExtensionLineBlock.OverRun, ExtensionLineBlock.LeftExtLineORun,
                            ExtensionLineBlock.RightExtLineORun};

void ReadSides(const DimSlots& slots, const SidedValue& value, double& left, double& right) {
  // The sides are filled in as a pair, so a getter may write to the drawing. With a common value
  // of 1, a stored left of 3 and no right, both sides become 1 and the 3 is lost.
  if (!slots.Has(value.left) || !slots.Has(value.right)) {
    const double common = slots.Get(value.common);
    slots.Set(value.left, common);
    slots.Set(value.right, common);
  }
  left = slots.Get(value.left);
  right = slots.Get(value.right);
}
void WriteSides(const DimSlots& slots, const SidedValue& value, double left, double right) {
  if (!AreFinite(left, right)) return;
  slots.Set(value.left, left);
  slots.Set(value.right, right);
}
// The left one becomes the common one, too.
void WriteAll(const DimSlots& slots, const SidedValue& value, double left, double right) {
  // Checks both numbers before storing the common one. A bad right value would otherwise change
  // the common value while WriteSides refused the rest.
  if (AreFinite(left, right)) slots.Set(value.common, left);
  WriteSides(slots, value, left, right);
}

constinit DimPoints Points = {&DimMathBlock.ExtLinePt1X, &DimMathBlock.ExtLinePt1Y, &DimMathBlock.ExtLinePt2X,
                              &DimMathBlock.ExtLinePt2Y, &DimMathBlock.ExtLinePtCX, &DimMathBlock.ExtLinePtCY};
const DimReal* const PointsInSpace[] = {&DimMathBlock.ExtLine3DPt1X, &DimMathBlock.ExtLine3DPt1Y,
                                        &DimMathBlock.ExtLine3DPt1Z, &DimMathBlock.ExtLine3DPt2X,
                                        &DimMathBlock.ExtLine3DPt2Y, &DimMathBlock.ExtLine3DPt2Z};

// ------------------------------------------------------------------------------------------------------------- Gaps

// The gaps of one side as they are stored.
class GapList {
 public:
  using Gap = QORDrwDimExtensionLine::Interruption;

  GapList(const QORIEarlySpec_var& early, Side side)
      : facet_(side == Left ? "LeftGapList" : "RightGapList"), slots_(early, facet_) {}

  // The count comes from stored data and bounds every loop over the list, so it is forced into the
  // range the list can hold.
  int Size() const { return std::clamp(slots_.Get(ExtensionLineGapBlock.NbGap), 0, DimMaxGaps); }
  Gap operator[](int index) const {
    // Each gap takes four numbers in a row: start x, start y, end x, end y. Gap 2 therefore sits
    // at places 8 to 11.
    const auto value = [&](int k) { return slots_.Get(ExtensionLineGapBlock.GapPointList, 4 * index + k); };
    return {{value(0), value(1)}, {value(2), value(3)}};
  }
  HRESULT Append(const Gap& gap) {
    const int size = Size();
    // A full list answers S_FALSE, which does not count as a failure. AddGap goes on to the other
    // side and still returns S_OK.
    if (size == DimMaxGaps) return S_FALSE;
    const HRESULT result = slots_.DeclareFacet(facet_);
    if (FAILED(result)) return result;
    // The numbers go in before the count is raised, so the count does not cover an entry that has
    // yet to be filled.
    Store(size, gap);
    return slots_.Set(ExtensionLineGapBlock.NbGap, size + 1);
  }
  // Needs a list that is not empty and an index within it. Later gaps move down one place:
  // removing gap 0 of three copies 1 to 0 and 2 to 1, then sets the count to 2. The old last entry
  // stays stored beyond the count.
  void Remove(int index) {
    const int last = Size() - 1;
    for (; index < last; ++index) Store(index, (*this)[index + 1]);
    slots_.Set(ExtensionLineGapBlock.NbGap, last);
  }
  void Transform(const QORMathTransformation2D& transformation) {
    for (int i = 0; i < Size(); ++i) {
      const Gap gap = (*this)[i];
      Store(i, {transformation * gap.start, transformation * gap.end});
    }
  }
  void Clear() {
    // Resetting the count is enough to empty the list, as the points are read only below it. An
    // empty list is left alone, which avoids a needless write.
    if (Size()) slots_.Set(ExtensionLineGapBlock.NbGap, 0);
  }

 private:
  void Store(int index, const Gap& gap) {
    const double values[] = {gap.start.x, gap.start.y, gap.end.x, gap.end.y};
    for (int k = 0; k < 4; ++k) slots_.Set(ExtensionLineGapBlock.GapPointList, values[k], 4 * index + k);
  }

  // Must stay declared before slots_, because members are initialised in order of declaration and
  // slots_ is built from this name.
  const char* facet_;
  DimSlots slots_;
};

// Builds the line of one side from the measured point to the matching end of the dimension line,
// the first of each for the left. Dimensions on a circle also pass the centre. The result can be
// empty, so callers test it before projecting onto it.
ExtensionLinePath GetPath(QORDrwDimExtensionLine& extension, Side side) {
  QORMathPoint2D anchors[2], ends[2], centre;
  extension.GetExtLinePoints(&anchors[0].x, &anchors[1].x, &centre.x);
  if (const QORIDrwDimDimensionLine_var line = extension.GetImpl())
    line->GetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
  const int index = side == Left ? 0 : 1;
  if (IsOnCircle(GetDimensionTypeOf(&extension))) return ExtensionLinePath(anchors[index], ends[index], centre);
  return ExtensionLinePath(anchors[index], ends[index]);
}

// The caller settles a tie: AddGap prefers the left side, RemoveGaps the right.
Side GetNearestSide(QORDrwDimExtensionLine& extension, const QORMathPoint2D& point, Side whenEqual) {
  const double toLeft = GetPath(extension, Left).DistanceTo(point);
  const double toRight = GetPath(extension, Right).DistanceTo(point);
  return toLeft == toRight ? whenEqual : toLeft < toRight ? Left : Right;
}

// The distance of a point from the nearest gap of a side, along which `index` is left; infinite when there is none.
double FindNearestGap(const GapList& gaps, const ExtensionLinePath& path, const QORMathPoint2D& point, int& index) {
  double nearest = GetDrwTolerance(DrwInfinity);
  if (!path) return nearest;
  const double at = path.Project(point);
  for (int i = 0; i < gaps.Size(); ++i) {
    // The ends may be stored in either order along the path, so they are sorted first. The braces
    // make minmax return copies; without them it would return references to temporaries that are
    // already gone.
    const auto [from, to] = std::minmax({path.Project(gaps[i].start), path.Project(gaps[i].end)});
    // Beside the gap, the distance to the path counts; elsewhere, the distance to the nearer end.
    // If a gap spans 4 to 6 on a path measured by length, a point on the path at 9 is 3 away.
    const double distance =
        at >= from && at < to ? path.DistanceTo(point) : point.DistanceTo(path.GetPoint(at < from ? from : to));
    if (distance >= nearest) continue;
    nearest = distance;
    index = i;
  }
  return nearest;
}

HRESULT RemoveNearestGap(QORDrwDimExtensionLine& extension, GapList& left, GapList& right,
                         const QORMathPoint2D& point) {
  if (!left.Size() && !right.Size()) return S_OK;
  int leftIndex = 0, rightIndex = 0;
  const double toLeft = FindNearestGap(left, GetPath(extension, Left), point, leftIndex);
  const double toRight = FindNearestGap(right, GetPath(extension, Right), point, rightIndex);
  // No gap was found on either side although some are stored, for instance because the paths are
  // empty. Past this test the chosen side has a valid index; a tie goes to the right.
  if (std::min(toLeft, toRight) >= GetDrwTolerance(DrwInfinity)) return E_FAIL;
  if (toLeft < toRight)
    left.Remove(leftIndex);
  else
    right.Remove(rightIndex);
  return S_OK;
}

// The first member of such a system draws the left line for all.
bool SharesLeftLine(QORBaseUnknown* part) {
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(GetDimensionOf(part));
  // Left unset on purpose of the order below: it is compared only after the system has reported
  // its type successfully.
  QORDrwDimSystemType type;
  return system && SUCCEEDED(system->GetSystemType(&type)) &&
         (type == DimSystemStacked || type == DimSystemCumulated || type == DimSystemSymmetric);
}

}  // namespace

HRESULT QORDrwDimExtensionLine::AddGap(const double start[2], const double end[2], int side) {
  if (!start || !end || !AreFinite(start[0], start[1], end[0], end[1])) return E_INVALIDARG;
  // The other half of the rule in SetHaveFunnel, which refuses while there are gaps.
  if (GetHaveFunnel() == 1 || !GetDimensionOf(this)) return E_FAIL;
  if (side < BothSides || side > NearestSide) return S_OK;
  // Where the left line is shared, a gap asked for on the left fails, and both sides or the
  // nearest side turn into the right. This has to come before the nearest side is looked up, or
  // the left could still be picked.
  if (SharesLeftLine(this)) {
    if (side == Left) return E_FAIL;
    side = Right;
  }
  if (side == NearestSide) side = GetNearestSide(*this, QORMathPoint2D(start), Left);
  for (const Side each : {Left, Right}) {
    // A side without a path is passed over and does not count as an error. If the right side then
    // fails, a gap already added on the left stays.
    if ((side != BothSides && side != each) || !GetPath(*this, each)) continue;
    const HRESULT result = GapList(GetImpl(), each).Append({QORMathPoint2D(start), QORMathPoint2D(end)});
    if (FAILED(result)) return result;
  }
  return S_OK;
}

HRESULT QORDrwDimExtensionLine::RemoveGaps(int mode, const double* point) {
  constexpr int AllNearPoint = 3, OneAtPoint = 4;
  if ((mode == AllNearPoint || mode == OneAtPoint) && !point) return E_FAIL;
  GapList left(GetImpl(), Left), right(GetImpl(), Right);
  if (mode == OneAtPoint) return RemoveNearestGap(*this, left, right, QORMathPoint2D(point));
  const int side = mode == AllNearPoint ? GetNearestSide(*this, QORMathPoint2D(point), Right) : mode;
  // Has to be found out before the lists are cleared. S_FALSE is given just for a single side that
  // was already empty; clearing both sides returns S_OK either way.
  const bool hadNone = (side == Left && !left.Size()) || (side == Right && !right.Size());
  // Side 1 clears the left list, side 2 the right, and any other value, such as 0, clears both.
  if (side != Right) left.Clear();
  if (side != Left) right.Clear();
  return hadNone ? S_FALSE : S_OK;
}

HRESULT QORDrwDimExtensionLine::GetNbGaps(int* left, int* right) {
  if (!left || !right) return E_INVALIDARG;
  *left = GapList(GetImpl(), Left).Size();
  *right = GapList(GetImpl(), Right).Size();
  return S_OK;
}

HRESULT QORDrwDimExtensionLine::GetSideInterruptions(int side, std::vector<Interruption>& interruptions) {
  interruptions.clear();
  const GapList gaps(GetImpl(), static_cast<Side>(side));
  if (!gaps.Size()) return S_OK;
  const ExtensionLinePath path = GetPath(*this, static_cast<Side>(side));
  // Gaps are stored, but there is no path to place them on. S_FALSE sets this apart from a side
  // that has no gaps.
  if (!path) return S_FALSE;

  std::vector<std::pair<double, double>> spans;
  for (int i = 0; i < gaps.Size(); ++i) {
    const auto span = std::minmax({path.Project(gaps[i].start), path.Project(gaps[i].end)});
    // Gaps that shrink to nothing when projected are left out of the result, though they stay in
    // the stored list.
    if (span.second - span.first > tolerance) spans.push_back(span);
  }
  // Sorting by start lets one pass merge the overlaps, since a span can then only meet the last
  // merged one. Spans 3 to 6, 1 to 4 and 6 to 8 become 1 to 6 and 6 to 8: spans that merely touch
  // stay apart. The larger end is kept because a span may lie wholly within the one before it.
  std::sort(spans.begin(), spans.end());
  std::vector<std::pair<double, double>> merged;
  for (const auto& span : spans)
    if (!merged.empty() && merged.back().second > span.first)
      merged.back().second = std::max(merged.back().second, span.second);
    else
      merged.push_back(span);
  for (const auto& [from, to] : merged) interruptions.push_back({path.GetPoint(from), path.GetPoint(to)});
  return S_OK;
}

void QORDrwDimExtensionLine::TransformGaps(const QORMathTransformation2D& transformation) {
  for (const Side side : {Left, Right}) GapList(GetImpl(), side).Transform(transformation);
}

// Hands the merged interruptions out as flat lists of start x, start y, end x, end y, so a count
// of 2 goes with eight numbers. Whatever the lists held before is dropped.
HRESULT QORDrwDimExtLineServices::GetExtensionLineInterruptions(QORIDrwDimExtensionLine* extensionLine, int& leftCount,
                                                                QORRawColldouble& left, int& rightCount,
                                                                QORRawColldouble& right) {
  if (!extensionLine) return E_INVALIDARG;
  QORDrwDimExtensionLine* extension = QORCast<QORDrwDimExtensionLine>(extensionLine);
  if (AnnMissing(extension)) return E_UNEXPECTED;
  const auto read = [&](Side side, int& count, QORRawColldouble& points) {
    std::vector<QORDrwDimExtensionLine::Interruption> interruptions;
    const HRESULT result = extension->GetSideInterruptions(side, interruptions);
    count = static_cast<int>(interruptions.size());
    points.RemoveAll();
    for (const auto& [start, end] : interruptions)
      for (const double coordinate : {start.x, start.y, end.x, end.y}) points.Append(coordinate);
    return result;
  };
  // Both sides are read before either result is looked at, so both outputs are filled even if the
  // left one fails. The left result wins unless it is S_OK.
  const HRESULT ofLeft = read(Left, leftCount, left), ofRight = read(Right, rightCount, right);
  return ofLeft == S_OK ? ofRight : ofLeft;
}

// ------------------------------------------------------------------------------------------------- Look and place

void QORDrwDimExtensionLine::GetColorAndThickness(int& color, double& thickness) {
  color = Slots().Get(ExtensionLineBlock.Color);
  thickness = Slots().Get(ExtensionLineBlock.Thickness);
}
void QORDrwDimExtensionLine::SetColorAndThickness(int color, double thickness) {
  if (!AreFinite(thickness)) return;
  Slots().Set(ExtensionLineBlock.Color, color);
  Slots().Set(ExtensionLineBlock.Thickness, thickness);
}

void QORDrwDimExtensionLine::SetExtLineHide(unsigned char left, unsigned char right) {
  Slots().Set(ExtensionLineBlock.LeftExtLineHide, left);
  Slots().Set(ExtensionLineBlock.RightExtLineHide, right);
}
void QORDrwDimExtensionLine::GetExtLineHide(int& left, int& right) {
  // Despite the name of the slots, 1 stands for a visible line. If either slot is absent, both are
  // set to 1 and stored, so this getter may write as well.
  constexpr unsigned char Shown = 1;
  const DimSlots slots = Slots();
  if (!slots.Has(ExtensionLineBlock.LeftExtLineHide) || !slots.Has(ExtensionLineBlock.RightExtLineHide))
    SetExtLineHide(Shown, Shown);
  left = slots.Get(ExtensionLineBlock.LeftExtLineHide);
  right = slots.Get(ExtensionLineBlock.RightExtLineHide);
}

double QORDrwDimExtensionLine::GetGap() { return Slots().Get(Gap.common); }
void QORDrwDimExtensionLine::GetGaps(double& left, double& right) { ReadSides(Slots(), Gap, left, right); }
void QORDrwDimExtensionLine::Get3DGaps(double& left, double& right) { ReadSides(Slots(), GapInSpace, left, right); }
double QORDrwDimExtensionLine::GetOverrun() { return Slots().Get(Overrun.common); }
void QORDrwDimExtensionLine::GetOverruns(double& left, double& right) { ReadSides(Slots(), Overrun, left, right); }

void QORDrwDimExtensionLine::SetGap(double gap) { SetGaps(gap, gap); }
void QORDrwDimExtensionLine::SetGaps(double left, double right) { WriteAll(Slots(), Gap, left, right); }
void QORDrwDimExtensionLine::Set3DGaps(double left, double right) { WriteAll(Slots(), GapInSpace, left, right); }
// Changes the common value alone, unlike SetGap. Sides that are already stored keep their own
// overruns.
void QORDrwDimExtensionLine::SetOverrun(double overrun) { Slots().Set(Overrun.common, overrun); }
void QORDrwDimExtensionLine::SetOverruns(double left, double right) { WriteSides(Slots(), Overrun, left, right); }

void QORDrwDimExtensionLine::GetExtLinePoints(double p1[2], double p2[2], double* centre) {
  ReadPoints(Slots(), Points, p1, p2, centre);
}
void QORDrwDimExtensionLine::SetExtLinePoints(const double p1[2], const double p2[2], const double* centre) {
  WritePoints(Slots(), Points, p1, p2, centre);
}

void QORDrwDimExtensionLine::Get3DExtLinePoints(double p1[3], double p2[3]) {
  for (int k = 0; k < 3; ++k) {
    p1[k] = Slots().Get(*PointsInSpace[k]);
    // The table lists the three coordinates of the first point and then those of the second, hence
    // the offset of 3.
    p2[k] = Slots().Get(*PointsInSpace[k + 3]);
  }
}
void QORDrwDimExtensionLine::Set3DExtLinePoints(const double p1[3], const double p2[3]) {
  for (int k = 0; k < 3; ++k) {
    Slots().Set(*PointsInSpace[k], p1[k]);
    Slots().Set(*PointsInSpace[k + 3], p2[k]);
  }
}

// Declared as bytes, but stored as integers: drawings hold them that way.
void QORDrwDimExtensionLine::GetExtLineLine3D(unsigned char& left, unsigned char& right) {
  const QORIEarlySpec_var early = GetImpl();
  left = right = 0;
  // The indexes count within the selected facet, so it has to be selected before the reads.
  // Without it both flags are reported as 0.
  if (AnnMissing(early) || early->SelectFacet(DimMathBlock.group.facet) != S_OK) return;
  left = early->GetInt(DimMathBlock.ExtLineLine3D1.index) != 0;
  right = early->GetInt(DimMathBlock.ExtLineLine3D2.index) != 0;
}
void QORDrwDimExtensionLine::SetExtLineLine3D(unsigned char left, unsigned char right) {
  const QORIEarlySpec_var early = GetImpl();
  if (AnnMissing(early) || early->SelectFacet(DimMathBlock.group.facet) != S_OK) return;
  early->SetInt(left, DimMathBlock.ExtLineLine3D1.index);
  early->SetInt(right, DimMathBlock.ExtLineLine3D2.index);
}

// ------------------------------------------------------------------------------------------------- Funnel and slant

QORIDrwDimFunnel_var QORDrwDimExtensionLine::GetFunnel() {
  // Null until SetHaveFunnel has declared the facet. Switching the funnel off there does not
  // remove it, so GetHaveFunnel is the one that tells whether it is in use.
  if (!Slots().HasFacet("Funnel")) return nullptr;
  return GetImpl();
}
int QORDrwDimExtensionLine::GetHaveFunnel() { return Slots().Get(ExtensionLineBlock.HaveFunnel); }
void QORDrwDimExtensionLine::SetHaveFunnel(int flag) {
  int left, right;
  GetNbGaps(&left, &right);
  // While either side has gaps the call does nothing, whether it would switch the funnel on or
  // off.
  if (left || right) return;
  const DimSlots slots = Slots();
  // The defaults are written only when the facet is new. A funnel switched off and on again
  // therefore keeps its own measures.
  if (flag && !slots.HasFacet("Funnel") && SUCCEEDED(slots.DeclareFacet("Funnel"))) {
    constexpr int BothLines = 2, Outwards = 0;
    slots.Set(FunnelBlock.FunnelSide, BothLines);
    slots.Set(FunnelBlock.FunnelMode, Outwards);
    slots.Set(FunnelBlock.Width, 5.0);
    slots.Set(FunnelBlock.Height, 10.0);
    slots.Set(FunnelBlock.Angle, 45.0);
  }
  slots.Set(ExtensionLineBlock.HaveFunnel, flag != 0);
}

HRESULT QORDrwDimExtensionLine::GetSlant(double* degrees) {
  if (!degrees) return E_FAIL;
  *degrees = Slots().Get(ExtensionLineBlock.ExtensionSlant);
  return S_OK;
}
HRESULT QORDrwDimExtensionLine::SetSlant(double degrees) {
  // Both limits are excluded, and the negated form refuses NaN too. An angle out of range and a
  // dimension that takes no slant give the same code, while E_FAIL means that the question could
  // not be answered.
  if (!(degrees > -90.0 && degrees < 90.0)) return E_UNEXPECTED;
  unsigned char allowed;
  if (FAILED(IsSlantAllowed(&allowed))) return E_FAIL;
  if (!allowed) return E_UNEXPECTED;
  return Slots().Set(ExtensionLineBlock.ExtensionSlant, degrees);
}

HRESULT QORDrwDimExtensionLine::IsSlantAllowed(unsigned char* allowed) {
  // The answer starts as no, so each early return below leaves a defined value. Members of a
  // system leave with that no.
  if (!allowed) return E_FAIL;
  *allowed = 0;
  if (QORDrwDimServices::DimensionInASystem(GetDimensionOf(this))) return S_OK;
  const int type = GetDimensionTypeOf(this);
  switch (type) {
    case DrwDimDistance:
    case DrwDimLength:
    case DrwDimDistanceMin: {  // only where the dimension line runs as the measured points do
      QORMathPoint2D anchors[2], ends[2];
      GetExtLinePoints(&anchors[0].x, &anchors[1].x, nullptr);
      const QORIDrwDimDimensionLine_var line = GetImpl();
      if (AnnMissing(line)) return E_FAIL;
      line->GetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
      // Points at (0,0) and (30,0) with a line from (0,20) to (30,20) are parallel and allow a
      // slant. With the second point at (30,10) the directions differ by about 18 degrees, and the
      // slant is refused. Both lengths are tested first, as a vector close to zero has no usable
      // direction.
      const QORMathVector2D measured = anchors[1] - anchors[0], drawn = ends[1] - ends[0];
      *allowed = measured.Norm() >= tolerance && drawn.Norm() >= tolerance &&
                 std::abs(measured.GetAngleTo(drawn)) < GetDrwTolerance(DrwAngular);
      return S_OK;
    }
    default:
      *allowed = type == DrwDimDistanceOffset || IsRoundBetweenLines(type);
      return S_OK;
  }
}
