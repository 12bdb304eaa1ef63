/*
 * Dimensions a chamfer from two or three lines: the bevel first, then the edge it is measured
 * along, then perhaps the edge on its far side. The checks admit bounded lines alone, so that
 * later steps can dereference them freely. DispatchDimCase finds both ends of the bevel and, by
 * the representation, either hands them to a temporary length dimension and copies its result, or
 * draws a line square to the bevel towards the corner that was cut off. Both ways leave their
 * points in description_.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpChamfer.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnMathToolbox.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// Both lines count as endless, so the point may lie beyond the drawn ends. Anything but exactly
// one crossing, as with parallel lines, gives none.
std::optional<QORMathPoint2D> Meet(const QORMathLine2D& first, const QORMathLine2D& second) {
  double onFirst, onSecond;
  if (first.Intersect(second, onFirst, onSecond) != 1) return {};
  return first.EvalPoint(onFirst);
}

QORMathPoint2D GetFoot(const QORMathPoint2D& point, const QORMathLine2D& line) {
  return line.EvalPoint(line.Project(point));
}

}  // namespace

QORAnnExpChamfer::QORAnnExpChamfer(const QORAnnRequest& request) : QORAnnExpert(request) {
  description_.SetChamferRepType(representation_);
  TellPicksWhereTheyMeet();
}

// A pick on a line of a generated view leaves open which edge is meant: the one that the bevel meets.
void QORAnnExpChamfer::TellPicksWhereTheyMeet() {
  std::optional<QORMathLine2D> bevel;
  for (const QORAnnMeasured& element : elements_) {
    const auto selection = dynamic_cast<QORAnnSelection*>(element.annotable.get());
    if (!selection) continue;
    QORIDrawItem_var item;
    selection->GetDrawItem(item);
    const IDMLine2D_var shown = item;
    double origin[2], direction[2];
    // An item that isn't a straight line ends the whole pass, and the elements after it keep their
    // picks as they are.
    if (!shown || FAILED(shown->GetLineData(origin, direction))) return;
    const QORMathLine2D line{QORMathPoint2D(origin), QORMathVector2D(direction)};
    // The first line found serves as the bevel and gets no point itself; of three lines, the
    // second and third each get their own crossing with it.
    if (!bevel)
      bevel = line;
    else if (const auto corner = Meet(*bevel, line))
      selection->SetAmbiguityPoint(*corner);
  }
}

HRESULT QORAnnExpChamfer::SetChamferRepType(QORDrwDimChfRepType type) {
  representation_ = type;
  description_.SetChamferRepType(type);
  return S_OK;
}

HRESULT QORAnnExpChamfer::CheckLocalRules() {
  if (IsTrueSize() && !plane_.GetNormal().IsParallel(viewPlane_.GetNormal()))
    return Refuse("its values are those that the view shows, not the true ones");
  if (GetPrescribedDirection()) return Refuse("it is measured along the edge beside the bevel, and no other way");
  constexpr int chamfer = 3;
  for (QORAnnMeasured& element : elements_) element.record.Interpretation = chamfer;
  return S_OK;
}

// A chamfer is measured on the edges of the part, not where a section cuts it.
HRESULT QORAnnExpChamfer::DispatchOperator3D2D() {
  for (int i = 0; i < count_; ++i) {
    QORAnnMeasured& element = elements_[i];
    QORISpecObject_var profile;
    element.annotable->GetCuttingProfile(profile);
    if (!profile) continue;
    element.annotable->SetFalseCuttingProfile(profile);
    element.annotable->SetCuttingProfile(nullptr);
    // Built anew once the profile is moved away and before the base class dispatches, so that the
    // operator is made from the annotable in its new state.
    element.analysis =
        std::make_unique<QORAnnOperator3D2D>(element.annotable->IntoElement(plane_), element.annotable.get());
  }
  return QORAnnExpert::DispatchOperator3D2D();
}

HRESULT QORAnnExpChamfer::CheckLocal2DRules() {
  if (count_ < 2) return E_FAIL;
  for (int i = 0; i < count_; ++i) {
    const QORAnnLine2D* const line = elements_[i].GetLine();
    if (!line || line->IsPoint() || elements_[i].CountEndsAtInfinity() != AnnLineBounded) return E_FAIL;
  }
  return S_OK;
}

// Where the bevel meets the edge, or the end that they share.
std::optional<QORMathPoint2D> QORAnnExpChamfer::FindBevelEnd(int edge) const {
  const QORAnnLine2D &bevel = *elements_[0].GetLine(), &line = *elements_[edge].GetLine();
  if (const auto corner = Meet(bevel.AsLine(), line.AsLine())) return corner;
  // Collinear lines have no single crossing. A bevel from (0, 0) to (5, 0) and an edge from (5, 0)
  // to (9, 0) still share the end (5, 0), which is returned.
  for (const QORAnnPoint2D& end : {bevel.GetStartPoint(), bevel.GetEndPoint()})
    if (std::min(end.DistanceTo(line.GetStartPoint()), end.DistanceTo(line.GetEndPoint())) < tolerance)
      return end.AsPoint();
  return {};
}

HRESULT QORAnnExpChamfer::DispatchDimCase() {
  const auto first = FindBevelEnd(1);
  if (!first) return E_FAIL;
  const QORMathDirection2D along = elements_[1].GetLine()->GetDirection();
  QORMathPoint2D ends[] = {*first, {}};
  QORMathLine2D otherEdge;
  if (count_ == 3) {
    const auto second = FindBevelEnd(2);
    if (!second) return E_FAIL;
    ends[1] = *second;
    otherEdge = elements_[2].GetLine()->AsLine();
  } else {
    // The other edge stands square on the far end of the bevel.
    const QORMathPoint2D start = elements_[0].GetLine()->GetStartPoint().AsPoint(),
                         end = elements_[0].GetLine()->GetEndPoint().AsPoint();
    // The far end is the one farther from ends[0]: with ends[0] at (0, 0) and a bevel from (0, 0)
    // to (3, 3), that is (3, 3).
    ends[1] = end.DistanceTo(ends[0]) > start.DistanceTo(ends[0]) ? end : start;
    otherEdge = {ends[1], Turned(along)};
  }
  if (representation_ == ChfRepTwo) return PointAtBevel(ends, otherEdge);
  if (representation_ != ChfRepByLengths) return E_FAIL;
  const QORMathDirection2D other = otherEdge.GetDirection();
  // Extension lines that ran along the measured direction could not lead to the dimension line, so
  // a far edge parallel to the first gives way to a square direction.
  const bool areParallel = QORAnnMathToolbox::AreVectorsParallel(along, other, QORAnnMathToolbox::ByCosine);
  return MeasureBevel(ends, along, areParallel ? QORMathDirection2D(Turned(along)) : other);
}

HRESULT QORAnnExpChamfer::MeasureBevel(const QORMathPoint2D ends[2], const QORMathDirection2D& along,
                                       const QORMathDirection2D& extension) {
  // Declared before the length expert, which is given its address, so that it is destroyed after
  // it.
  QORAnnSelection bevel(viewPlane_, QORAnnLine2D(ends[0], ends[1], configuration_), nullptr, AnnPickElement,
                        configuration_);
  QORAnnAnnotable* element = &bevel;
  const std::unique_ptr<QORAnnExpert> length(
      placing_.point ? Create(DrwDimLength, viewPlane_, 1, &element, *placing_.point, placing_.mode, configuration_)
                     : Create(DrwDimLength, viewPlane_, 1, &element, placing_.value, placing_.domain, placing_.mode,
                              configuration_));
  QORMathVector2D direction = along, extensionDirection = extension;
  if (!length || FAILED(length->SetLineDirection(DrwDimDirectionMeasure, DrwDimDirectionRep, &direction.x, nullptr)) ||
      FAILED(length->SetExtLineDirection(&extensionDirection.x)) || !length->Run())
    return E_FAIL;

  QORAnnDescription measured(DrwDimNoType, configuration_);
  length->GetDescription(measured);
  length->GetPositioningData(placing_.value, placing_.domain);
  length->GetPositioningPoint(place_);
  double points[14];
  measured.GetPoints(points);
  description_.SetPoints(points);
  description_.SetValue(measured.GetValue());

  if (elements_[1].GetLine()->IsIncluded(description_.Pt1LDC())) description_.extLine1 = LegacyHidden;
  if (count_ < 3) return S_OK;
  const QORAnnLine2D& other = *elements_[2].GetLine();
  const QORMathPoint2D end = description_.Pt2LDC();
  // When the extension line runs along the other edge, it starts at the end of that edge nearer to
  // the dimension line. With the edge from (10, 0) to (10, 8) and the line ending at (10, 20), it
  // covers 8 to 20 and not the edge as well.
  if (std::abs(Cross(other.GetDirection(), extension)) < tolerance * tolerance)
    description_.Pt2LDR() = GetNearer(end, other.GetStartPoint().AsPoint(), other.GetEndPoint().AsPoint());
  if (other.IsIncluded(end)) description_.extLine2 = LegacyHidden;
  return S_OK;
}

// The line stands square on the bevel and reaches as far as the corner that the bevel cuts off.
HRESULT QORAnnExpChamfer::PointAtBevel(const QORMathPoint2D ends[2], const QORMathLine2D& otherEdge) {
  const QORAnnLine2D& bevel = *elements_[0].GetLine();
  const QORMathDirection2D along = Orient(bevel.GetDirection()), across = GetNormal(bevel.GetDirection());
  const QORAnnLine2D cut(ends[0], ends[1], configuration_);
  QORMathPoint2D anchors[2];
  if (!placing_.point) GetAnchors(elements_[0], elements_[0].pick, &along, anchors);
  Place(DrwDimChamfer, cut, elements_[0].record, anchors[0], along);

  const QORMathPoint2D tip = GetFoot(place_, bevel.AsLine());
  const auto corner = Meet(elements_[1].GetLine()->AsLine(), otherEdge);
  const auto isNear = [&](const QORMathPoint2D& point) { return point.DistanceTo(tip) < GetAnnTolerance(AnnInfinity); };
  constexpr double lengthWithoutCorner = 10;
  // With edges on the two axes, a bevel from (4, 0) to (0, 4) and place_ at (5, 3), the tip is (3,
  // 1) and the line starts at (1, -1), level with the corner. Parallel edges have no corner, and
  // that of nearly parallel ones is too far off; a fixed length is used then.
  description_.Pt1LDC() =
      corner && isNear(*corner) ? GetFoot(*corner, {place_, across}) : tip + lengthWithoutCorner * across;
  description_.Pt2LDC() = tip;
  // The tip may lie beyond the bevel. The second extension line then bridges the gap from the
  // nearer end; it is hidden when the tip is on the bevel.
  description_.Pt1LDR() = description_.Pt2LDR() = GetNearer(tip, ends[0], ends[1]);
  description_.extLine1 = LegacyHidden;
  if (bevel.IsIncluded(tip)) description_.extLine2 = LegacyHidden;
  return S_OK;
}
