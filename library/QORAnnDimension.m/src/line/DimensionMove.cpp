// Moves, turns, mirrors and scales a dimension with its view or with what it measures.
#include <algorithm>
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/runtime/system.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"
#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionFeat.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimExtensionLine.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

void TransformCuts(const QORIDrwDimDimension_var& dimension, const QORMathTransformation2D& transformation) {
  QORMathPoint2D point;
  int mode = 0;
  if (ReadCut(dimension, point, mode)) {
    point = transformation * point;
    dimension->SetClipping(&point.x, mode);
  }
  const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();
  if (auto* const lines = QORCast<QORDrwDimExtensionLine>(extension)) lines->TransformGaps(transformation);
}

namespace {

void Disconnect(const QORIDrwSubscriber_var& subscriber) {
  if (subscriber) subscriber->RemoveConnection();
}

void TransformPoints(const QORIDrwDimDimension_var& dimension, const QORMathTransformation2D& transformation) {
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();
  if (AnnMissing(line) || AnnMissing(extension)) return;
  StoredPoints stored(line, extension);
  for (QORMathPoint2D& point : stored.points) point = transformation * point;
  stored.PutInto(line, extension);
  QORDrwDimBuildServices::MoveStoredCurve(dimension, transformation);
}

void TransformConnectors(const QORICst_var& constraint, const QORMathTransformation2D& transformation) {
  if (!constraint) return;
  for (const QORIDrwConnector_var connector : constraint->GetElementList())
    if (const QORIDftEquivMatrixForExplode_var movable = connector) movable->EquivMove(transformation);
}

void TransformBeginPoint(const QORIDrwDimDimensionLineLinear_var& line, const QORMathTransformation2D& transformation) {
  if (!line || line->IsForshortened() != 1) return;
  const QORIDrwDimDimensionLineForshortened_var foreshortened = line->GetForshortenedLine();
  QORMathPoint2D point;
  if (AnnMissing(foreshortened) || FAILED(foreshortened->GetCenterPoint(&point.x))) return;
  point = transformation * point;
  AnnFails(SUCCEEDED(foreshortened->SetBeginingPoint(&point.x)));
}

// A place on each drawn element.
std::vector<QORMathPoint2D> ListMarks(const QORICst_var& constraint) {
  std::vector<QORMathPoint2D> marks;
  if (!constraint) return marks;
  for (const QORBaseUnknown_var& element : constraint->GetElementList()) {
    QORMathPoint2D mark;
    double start = 0, end = 0;
    if (const IDMPoint2D_var point = element; point && SUCCEEDED(point->GetPointData(&mark.x))) marks.push_back(mark);
    const IDMCurve2D_var curve = element;
    if (!curve || FAILED(curve->GetParamExtents(&start, &end))) continue;
    double middle = (start + end) / 2;  // also once it is mirrored
    if (SUCCEEDED(curve->GetPointAtParam(1, &middle, &mark.x))) marks.push_back(mark);
  }
  return marks;
}

// Texts that are scaled with their view keep their size in it.
void ScaleText(const QORIDrwTextProperties_var& text, double scale, bool isEquivalent) {
  constexpr double noticeable = 0.001;
  if (!text || std::abs(scale - 1.0) <= noticeable) return;
  QORDrwScaleMode mode = NotScaled;
  const HRESULT known = isEquivalent ? text->GetScaleMode(mode) : E_FAIL;
  if (SUCCEEDED(known) && known != S_DEFAULTED && mode == ScaledWithView) return;
  double size = 0;
  if (SUCCEEDED(text->GetFontSize(size))) text->SetFontSize(size * scale);
}

// The place of the value, and how long a half line is.
void ScaleAlongLine(const QORIDrwDimDimension_var& dimension, double scale) {
  const QORIDrwDimValue_var value = dimension->GetValue();
  double along = 0, across = 0;
  value->GetOffset(along, across);
  value->SetOffset(along * scale, across);
  if (double half; ReadProperty(dimension, HalfLineProperty, half))
    WriteProperty(dimension, HalfLineProperty, half * scale);
}

void TakeComplementarySector(const QORIDrwDimDimension_var& dimension) {
  int sector = DrwDimNoSector;
  QORDrwDimAngleSector complementary;
  dimension->GetAngleSector(sector);
  QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(sector), complementary);
  dimension->SetAngleSector(complementary);
}

// Whether its line, which runs that way, stays as it lies in the view, however what it measures turns.
bool StaysInDirection(const QORIDrwDimDimension_var& dimension, const QORMathVector2D& line) {
  const auto getParts = [](const QORIDrwDimDimension_var& each) {
    return DimensionParts(*QORExtensionOf<QORDrwDimDimensionMdl>(each->GetImpl()));
  };
  const DimensionParts parts = getParts(dimension);
  const int way = parts.GetModes().representation;
  std::optional<QORMathVector2D> given;
  if (!IsCurvedLength(parts.type)) {
    const QORIDrwDimDimension_var leader = GetLeaderInSystem(dimension);  // tells how its row runs
    const auto direction = ReadDirection(leader ? getParts(leader) : parts);
    if (direction) given = direction->vector;
  } else if (way == DrwDimXRep || way == DrwDimYRep) {
    given = way == DrwDimXRep ? QORMathVector2D(1, 0) : QORMathVector2D(0, 1);
  }
  return given && given->IsParallel(line) && !KeepsItsPoints(parts.strength) &&
         QORDrwDimServices::IsDimAvailableForBuild(dimension) > DimElementsGone;
}

// The place of the value along the line, from where that is read, and the end at which the line goes on to it.
struct ValuePlace {
  static ValuePlace Find(const QORIDrwDimDimension_var& dimension) {
    QORMathPoint2D start, end;
    double along = 0, across = 0;
    const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
    if (line) line->GetDimLinePoints(&start.x, &end.x, nullptr);
    if (const QORIDrwDimValue_var value = dimension->GetValue()) value->GetOffset(along, across);
    QORMathPoint2D measured, other;
    if (const auto extension = dimension->GetExtensionLine())
      extension->GetExtLinePoints(&measured.x, &other.x, nullptr);
    return {along, end - start, line ? line->GetOverrunSide() : 0, measured, other - measured};
  }
  // As it was before the dimension has followed what it measures.
  static ValuePlace FindStart(const QORIDrwDimDimension_var& dimension) {
    QORMathPoint2D start;
    const std::vector<double> stored = ReadNumbers(dimension, StartValueProperty);
    const bool isStored = ReadPlace(dimension, StartProperty, start) && stored.size() == 8;
    if (!isStored) return Find(dimension);
    return {
        stored[0], {stored[1], stored[2]}, static_cast<int>(stored[3]), {stored[4], stored[5]}, {stored[6], stored[7]}};
  }
  // By the same end of the line. That of a round size or of an arc is told as they are drawn.
  void Carry(const QORIDrwDimDimension_var& dimension, const QORMathTransformation2D& motion) const {
    const int type = dimension->GetDimensionType();
    if (type == DrwDimAngle || IsOnCircle(type)) return;
    const QORIDrwDimValue_var value = dimension->GetValue();
    double present = 0, across = 0;
    value->GetOffset(present, across);
    const QORMathVector2D turned = motion * line;
    // The ends of a line that stays upright only change places when one of them gets past the other.
    const bool isOtherEnd = along != 0 && StaysInDirection(dimension, line)
                                ? (motion * way) * line < -GetDrwTolerance(DrwNumeric) * line.SquareNorm()
                                : IsReadOtherWay(line, turned);
    const double now = isOtherEnd ? -along : along;
    if (now != present) value->SetOffset(now, across);
    const QORIDrwDimDimensionLine_var drawn = dimension->GetDimensionLine();
    if (drawn->GetOverrunSide() != overrunSide) drawn->SetOverrunSide(overrunSide);
  }

  double along = 0;
  QORMathVector2D line;
  int overrunSide = 0;
  QORMathPoint2D measured;  // where its first extension line begins
  QORMathVector2D way;      // from there to where the other one does
};

// The lines of an angle take its arc along, but not the place where it was put.
QORMathPoint2D FindPlaceOnArc(const QORIDrwDimDimensionLine_var& line, const QORMathPoint2D& put) {
  QORMathPoint2D start, end, vertex;
  line->GetDimLinePoints(&start.x, &end.x, &vertex.x);
  const bool isOnArc = std::abs(vertex.DistanceTo(put) - vertex.DistanceTo(start)) < GetDrwTolerance(DrwLength);
  return isOnArc ? put : start;
}

// Whether the line of a dimension that follows its elements waits for them. Where these are out of reach, it does while
// their part is closed, as nobody can move what it measures. Of drawn lines that are gone, the points are all that is
// left.
bool LeavesLineBehind(const QORIDrwDimDimension_var& dimension, bool waitsForPresentOnes) {
  if (QORDrwDimServices::IsDimAvailableForBuild(dimension) > DimElementsGone) return waitsForPresentOnes;
  return QORIDrwDimDimensionMdl_var(dimension)->GetCreationType() != SketchStrong;
}

// Drawn lines tell it themselves when they are mirrored, whether or not their dimension is moved with them.
bool IsBetweenDrawnLines(const QORIDrwDimDimension_var& dimension) {
  const QORICst_var constraint = dimension->GetDimCst();
  return constraint && std::ranges::any_of(constraint->GetElementList(),
                                           [](const QORI2DWFGeometry_var& drawn) { return bool(drawn); });
}

// Arcs, and lines that have followed their elements, aren't yet where they are moved to, and one that was moved aslant
// stands beside its elements. The system of the first one is laid out from there, by the elements as they are now:
// while they changed one by one, another member may have been the lowest.
void PlaceLinesOfSystem(const QORIDrwDimDimension_var& first) {
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(first);
  QORListValQORBaseUnknown_var members;
  if (!system || GetLeaderInSystem(first) || FAILED(system->GetDimensions(members))) return;
  for (const QORISpecObject_var member : members) {
    member->SetUpToDate(0);
    member->Update(nullptr);
  }
  if (const QORIDrwDimLineUp_var layout = system) layout->Reset();
}

struct Turn {
  explicit Turn(const QORMathTransformation2D& transformation)
      : isMirror(transformation.GetMatrix().GetDeterminant() < 0) {
    double c[6];
    transformation.GetCoef(c);
    const QORMathVector2D xAxis = isMirror ? QORMathVector2D(-c[0], -c[1]) : QORMathVector2D(c[0], c[1]);
    scale = xAxis.Norm();
    degrees = QORMathVector2D(1, 0).GetOrientedAngleTo(xAxis) * QORRadianToDegree;
  }
  bool isMirror;
  double scale, degrees;
};

}  // namespace

HRESULT QORDrwDimDimensionFeat::BeforeMove() {
  if (isMoving_) QORSysLogAbend("QORDrwDimDimensionFeat::BeforeMove() : Already In Move.");
  isMoving_ = true;
  isOnlyShifted_ = QORISpecObject_var(GetImpl())->IsUpToDate(nullptr);
  marks_ = ListMarks(QORIDrwDimDimension_var(GetImpl())->GetDimCst());
  motionOfCuts_.reset();
  Disconnect(QORDrwDimServices::GetDimensionEarly(GetImpl()));
  return S_OK;
}

HRESULT QORDrwDimDimensionFeat::AfterMove() {
  if (!isMoving_) return S_OK;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (!dimension) return E_FAIL;
  const auto hasMovedAlong = [this](const QORMathPoint2D& before, const QORMathPoint2D& now) {
    return (*motionOfCuts_ * before).DistanceTo(now) < GetDrwTolerance(DrwLength);
  };
  if (motionOfCuts_ && std::ranges::equal(marks_, ListMarks(dimension->GetDimCst()), hasMovedAlong))
    TransformCuts(dimension, *motionOfCuts_);
  PlaceLinesOfSystem(dimension);
  LineUpIfFirst(dimension);
  // A mirror or a turn changes on which side of its elements the line lies: the new position tells.
  const QORISpecObject_var feature = GetImpl();
  if (isPlacedAnew_) feature->SetUpToDate(0);
  feature->Update(nullptr);
  const QORIDrwSubscriber_var subscriber = QORDrwDimServices::GetDimensionEarly(dimension);
  if (subscriber && !subscriber->IsConnected()) subscriber->DoConnection();
  isPlacedAnew_ = isOnlyShifted_ = isLineBehind_ = false;
  isMoving_ = false;
  return S_OK;
}

QORMathPoint2D QORDrwDimDimensionFeat::KeepStart() {
  QORMathPoint2D start;
  if (ReadPlace(GetImpl(), StartProperty, start)) return start;
  start = FindPlace();
  KeepStart(start);
  const ValuePlace value = ValuePlace::Find(GetImpl());
  WriteNumbers(GetImpl(), StartValueProperty,
               {value.along, value.line.x, value.line.y, 1.0 * value.overrunSide, value.measured.x, value.measured.y,
                value.way.x, value.way.y});
  WriteNumbers(GetImpl(), MotionsProperty, {});
  if (int gap = 0; ReadProperty(GetImpl(), GapProperty, gap))
    WriteNumbers(GetImpl(), StartAngleProperty,
                 {QORIDrwDimDimension_var(GetImpl())->GetValue()->GetValue(), 1.0 * gap});
  return start;
}
void QORDrwDimDimensionFeat::KeepStart(const QORMathPoint2D& start) { WritePlace(GetImpl(), StartProperty, start); }

QORMathVector2D QORDrwDimDimensionFeat::FindWayBack(const QORMathTransformation2D& motion) {
  const QORMathPoint2D start = KeepStart();
  const ValuePlace before = ValuePlace::FindStart(GetImpl());
  if (before.line.Norm() < GetDrwTolerance(DrwLength) || !StaysInDirection(GetImpl(), before.line)) return {};
  const QORMathDirection2D across = Turned(before.line);
  const double distance = (start - before.measured) * across,
               turned = (motion * start - motion * before.measured) * across;
  const bool isOtherSide = motion * QORMathVector2D(across) * across < -GetDrwTolerance(DrwNumeric);
  return ((isOtherSide ? -distance : distance) - turned) * across;
}

// Where the view shows it.
QORMathPoint2D QORDrwDimDimensionFeat::FindPlace() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  QORMathPoint2D position;
  GetPosition(position.x, position.y);
  position = QORDrwBrokenViewServices::FindShownPosition(dimension, position);
  const bool isOnLines = dimension->GetDimensionType() == DrwDimAngle &&
                         !KeepsItsPoints(QORIDrwDimDimensionMdl_var(dimension)->GetCreationType());
  return isOnLines ? FindPlaceOnArc(dimension->GetDimensionLine(), position) : position;
}

void QORDrwDimDimensionFeat::MoveAll(const QORMathTransformation2D& transformation, bool isEquivalent) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(dimension) || AnnMissing(model)) return;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  if (AnnMissing(line) || AnnMissing(dimension->GetValue())) return;
  const Turn turn(transformation);
  if (!(turn.scale > 0) || !std::isfinite(turn.scale)) return;
  if (turn.isMirror || turn.scale != 1 || turn.degrees != 0 || isEquivalent) isOnlyShifted_ = false;

  const bool keepsPoints = KeepsItsPoints(model->GetCreationType()),
             isAngle = dimension->GetDimensionType() == DrwDimAngle;
  const ValuePlace valueBefore = ValuePlace::FindStart(dimension);
  double shift;
  int domain;
  const bool isPlacedByPoint = line->GetPositioning(shift, domain) == DimPosNone;
  if (keepsPoints) {
    TransformPoints(dimension, transformation);
    model->SetCreationType(DimStrengthNoGeom);  // from now on, or it went back to where it was cut loose
  } else {
    TransformConnectors(dimension->GetDimCst(), transformation);
  }
  TransformBeginPoint(line, transformation);
  if (isAngle && turn.isMirror && (keepsPoints || !IsBetweenDrawnLines(dimension))) TakeComplementarySector(dimension);

  const bool hasFollowed = MovePlace(transformation, keepsPoints || isEquivalent);
  valueBefore.Carry(dimension, transformation);
  if (turn.scale != 1) {
    line->SetPositioningShift(shift * turn.scale);
    ScaleAlongLine(dimension, turn.scale);
    if (!keepsPoints && isAngle && !hasFollowed) TransformPoints(dimension, transformation);
  }
  ScaleText(GetImpl(), turn.scale, isEquivalent);

  // Until the end of the move, its elements may still be where they were: a bend has another radius there.
  isPlacedAnew_ = !keepsPoints;
  if (!keepsPoints && (!isPlacedByPoint || isAngle)) {
    isLineBehind_ = LeavesLineBehind(dimension, isLineBehind_ || isAngle || hasFollowed);
    if (!isLineBehind_) TransformPoints(dimension, transformation);
    return;
  }
  if (turn.degrees != 0) {
    const bool isUpsideDown = GetOrientationReference() == 0 && turn.degrees > 90 && turn.degrees < 270;
    Rotate(isUpsideDown ? 180 : turn.degrees);
  }
  model->Build(DrwOriginOwnGeometry);
  Disconnect(QORDrwDimServices::GetDimensionEarly(dimension));
}

bool QORDrwDimDimensionFeat::MovePlace(const QORMathTransformation2D& transformation, bool takesCuts) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  QORMathPoint2D position;
  const bool hasFollowed = ReadPlace(GetImpl(), StartProperty, position);
  if (!hasFollowed) position = FindPlace();
  if (hasFollowed || takesCuts)
    TransformCuts(dimension, transformation);
  else if (!marks_.empty())
    motionOfCuts_ = transformation * motionOfCuts_.value_or(QORMathTransformation2D());
  position = QORDrwBrokenViewServices::FindKeptPosition(dimension, transformation * position);
  // Between two curves the line lay where they are nearest. From now on it runs through its position.
  if (dimension->GetDimensionType() == DrwDimDistanceOffset &&
      KeepsItsPoints(QORIDrwDimDimensionMdl_var(dimension)->GetCreationType())) {
    QORMathPoint2D end;
    dimension->GetDimensionLine()->GetDimLinePoints(&position.x, &end.x, nullptr);
  }
  SetPosition(position.x, position.y);
  return hasFollowed;
}
