/*
 * Holds the points, values, text and curve of one dimension and translates them into the legacy
 * head, selection, value, geometry and visualisation records. Setters fill the description, and
 * MoveDimensionLine shifts the line ends in place according to the dimension type.
 * GetYqDescriptions then runs a fixed sequence: a table lookup by type fills the records, the
 * values are checked, the dimension and extension lines are oriented, and the side is chosen last.
 * These steps share the stored points and codes, and later ones read what earlier ones wrote into
 * the records, so their order matters.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

#include <algorithm>
#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimLineMover.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

// SetInfoYqCurve reads exactly this many doubles from its parameters3 argument whenever that is
// not null.
constexpr int curveParameterCount = 3;

// Codes that follow from the type alone; the rest keep their defaults. A fillet gets
// representation 1 and value kind 3, a plain diameter gets value kind 3 but keeps the default
// representation.
QORAnnDescriptionCodes CodesOf(QORDrwDimType type) {
  QORAnnDescriptionCodes codes;
  const bool isRadius = type == DrwDimRadius || type == DrwDimFillet;
  if (isRadius) codes.representation = 1;
  if (type == DrwDimChamfer || type == DrwDimSlope) codes.representation = 2;
  if (isRadius || type == DrwDimDiameter) codes.valueKind = 3;
  if (type == DrwDimSlope) codes.slope = 1;
  return codes;
}

[[noreturn]] void Refuse(const char* key = "", const char* catalog = "") {
  QORError::Throw(new QORAnnError(key, catalog), __FILE__, __LINE__);
}

// How a type of dimension appears in the head of the legacy records.
struct LegacyKind {
  QORDrwDimType type;
  int kind, subKind;
  int lineKind;
  int extensionKind;
  int sides;
  // Number of extension lines. With 1 it is the second line that gets examined and shown, not the
  // first.
  int lineCount;
  // Makes SetKind write codeA = 1 and codeB = 5. Straight measurements get the same pair later, in
  // OrientExtLines, whatever this flag says.
  bool hasArcCodes;
};
// SetKind takes the first row whose type matches. A type without a row leaves the kind, sub-kind
// and line count of the records at their defaults.
constexpr LegacyKind legacyKinds[] = {
    {DrwDimDistance, LegacyDistance, 1, LegacyStraightLine, LegacyStraightExtensions, 2, 2, true},
    {DrwDimLength, LegacyDistance, 1, LegacyStraightLine, LegacyStraightExtensions, 2, 2, true},
    {DrwDimDistanceMin, LegacyDistance, 1, LegacyStraightLine, LegacyStraightExtensions, 2, 2, true},
    {DrwDimDistanceOffset, LegacyDistance, 2, LegacyStraightLine, LegacyStraightExtensions, 2, 2, false},
    {DrwDimLengthCurvilinear, LegacyCurveLength, 3, LegacyStraightLine, LegacyStraightExtensions, 2, 2, true},
    {DrwDimLengthCircular, LegacyCurveLength, 2, LegacyStraightLine, LegacyStraightExtensions, 2, 2, true},
    {DrwDimAngle, LegacyAngle, 1, LegacyArcLine, LegacyStraightExtensions, 2, 2, false},
    {DrwDimAngleArc, LegacyAngle, 2, LegacyArcLine, LegacyStraightExtensions, 2, 2, false},
    {DrwDimRadius, LegacyRadius, 2, LegacyStraightLine, LegacyArcExtensions, 1, 1, false},
    {DrwDimFillet, LegacyRadius, 2, LegacyStraightLine, LegacyArcExtensions, 1, 1, false},
    {DrwDimRadiusTangent, LegacyRadius, 1, LegacyStraightLine, LegacyStraightExtensions, 1, 1, false},
    {DrwDimRadiusCylinder, LegacyRadius, 4, LegacyStraightLine, LegacyStraightExtensions, 1, 1, true},
    {DrwDimRadiusEdge, LegacyRadius, 3, LegacyStraightLine, LegacyStraightExtensions, 1, 1, false},
    {DrwDimRadiusTorus, LegacyRadius, 3, LegacyStraightLine, LegacyStraightExtensions, 1, 1, false},
    {DrwDimDiameter, LegacyDiameter, 2, LegacyStraightLine, LegacyArcExtensions, 2, 2, false},
    {DrwDimDiameterTangent, LegacyDiameter, 1, LegacyStraightLine, LegacyStraightExtensions, 1, 2, false},
    {DrwDimDiameterCylinder, LegacyDiameter, 4, LegacyStraightLine, LegacyStraightExtensions, 2, 2, true},
    {DrwDimDiameterEdge, LegacyDiameter, 3, LegacyStraightLine, LegacyStraightExtensions, 1, 2, false},
    {DrwDimDiameterTorus, LegacyDiameter, 3, LegacyStraightLine, LegacyStraightExtensions, 1, 2, false},
    {DrwDimDiameterCone, LegacyChamfer, -1, LegacyStraightLine, LegacyStraightExtensions, 1, 2, false},
    {DrwDimChamfer, LegacyChamfer, -1, LegacyStraightLine, LegacyStraightExtensions, 1, 2, true},
    {DrwDimSlope, LegacySlope, 2, LegacyStraightLine, LegacyArcExtensions, 1, 1, false},
};

bool MeasuresStraight(QORDrwDimType type) {
  return type == DrwDimDistance || type == DrwDimDistanceOffset || type == DrwDimLength || type == DrwDimDistanceMin;
}

// An extension line that is an arc, running counter-clockwise.
void OrientArc(const QORMathPoint2D& first, const QORMathPoint2D& second, const QORMathPoint2D& centre,
               QORMathPoint2D arc[3], int& swap) {
  // The cross product of two unit directions is the sine of the angle from the first to the
  // second. With the centre at the origin, first (1, 0) and second (0, -1) give -1, which is
  // clockwise, so the ends change places and swap becomes 2. A half circle gives about 0 and keeps
  // its order. The caller fills arc[2] with the centre.
  const double cross = Cross(QORMathDirection2D(first - centre), QORMathDirection2D(second - centre));
  const bool isClockwise = cross < -GetDrwTolerance(DrwLength);
  arc[0] = isClockwise ? second : first;
  arc[1] = isClockwise ? first : second;
  swap = isClockwise ? 2 : 1;
}

}  // namespace

QORAnnDescription::QORAnnDescription(QORDrwDimType type, const QORAnnConfiguration& configuration)
    : QORAnnDescriptionCodes(CodesOf(type)), type_(type), configuration_(configuration) {}

QORAnnDescription::QORAnnDescription(const QORAnnDescription& other)
    : QORAnnDescription(other.type_, other.configuration_) {
  *this = other;
  // Assignment carries the turned mark over, but a copy-constructed description starts unturned,
  // so this must come after the assignment.
  isTurned_ = 0;
}

QORAnnDescription& QORAnnDescription::operator=(const QORAnnDescription& other) {
  if (this == &other) return *this;
  // Copies the base part alone. Members of the derived class are copied one by one below, so a new
  // member needs its own line here.
  static_cast<QORAnnDescriptionCodes&>(*this) = other;
  std::copy(std::begin(other.points_), std::end(other.points_), points_);
  std::copy(std::begin(other.values_), std::end(other.values_), values_);
  if (std::any_of(std::begin(other.oldPoints_), std::end(other.oldPoints_), [](double x) { return x > 0; }))
    SetOldPoints(other.oldPoints_);
  isTurned_ = other.isTurned_;
  type_ = other.type_;
  text_ = other.text_;
  curve_ = other.curve_;
  curveParameters_ = other.curveParameters_;
  configuration_ = other.configuration_;
  return *this;
}

// Restarts the description for another type: codes, points, values, turned mark and curve are
// reset, while the text, the old points and the configuration stay.
void QORAnnDescription::SetMode(QORDrwDimType type) {
  static_cast<QORAnnDescriptionCodes&>(*this) = CodesOf(type);
  std::fill(std::begin(points_), std::end(points_), QORMathPoint2D());
  std::fill(std::begin(values_), std::end(values_), 0.0);
  isTurned_ = 0;
  type_ = type;
  SetInfoYqCurve(nullptr, 0, nullptr);
}

void QORAnnDescription::SetPoints(const QORMathPoint2D& pt1LDC, const QORMathPoint2D& pt2LDC,
                                  const QORMathPoint2D& ptLDCC, const QORMathPoint2D& pt1LDR,
                                  const QORMathPoint2D& pt2LDR, const QORMathPoint2D& pt1LRC,
                                  const QORMathPoint2D& pt2LRC) {
  // This order is the layout of points_. CheckValues relies on it by index (0 and 1 are the line
  // ends, 2 the centre) and OrientExtLines by structured binding, so a change here has to be made
  // there too.
  const QORMathPoint2D points[] = {pt1LDC, pt2LDC, ptLDCC, pt1LDR, pt2LDR, pt1LRC, pt2LRC};
  std::copy(std::begin(points), std::end(points), points_);
}

void QORAnnDescription::GetPoints(QORMathPoint2D& pt1LDC, QORMathPoint2D& pt2LDC, QORMathPoint2D& ptLDCC,
                                  QORMathPoint2D& pt1LDR, QORMathPoint2D& pt2LDR, QORMathPoint2D& pt1LRC,
                                  QORMathPoint2D& pt2LRC) const {
  QORMathPoint2D* const points[] = {&pt1LDC, &pt2LDC, &ptLDCC, &pt1LDR, &pt2LDR, &pt1LRC, &pt2LRC};
  for (int i = 0; i < 7; ++i) *points[i] = points_[i];
}

// Expects 14 doubles, x and y in turn. The centre, index 2, comes from points[4] and points[5].
void QORAnnDescription::SetPoints(double* points) {
  ANN_CHECK(points);
  for (int i = 0; i < 7; ++i) points_[i] = QORMathPoint2D(points + 2 * i);
}

void QORAnnDescription::GetPoints(double* points) const {
  ANN_CHECK(points);
  for (int i = 0; i < 7; ++i) points_[i].GetCoord(points + 2 * i);
}

void QORAnnDescription::GetPoints(double* pt1LDC, double* pt2LDC, double* ptLDCC, double* pt1LDR, double* pt2LDR,
                                  double* pt1LRC, double* pt2LRC) const {
  double* const points[] = {pt1LDC, pt2LDC, ptLDCC, pt1LDR, pt2LDR, pt1LRC, pt2LRC};
  // The seven targets are checked before the first one is written. Each has to have room for two
  // doubles.
  for (double* point : points) ANN_CHECK(point);
  for (int i = 0; i < 7; ++i) points_[i].GetCoord(points[i]);
}

// The caller's array must hold as many doubles as oldPoints_; the length is not passed and cannot
// be checked here.
void QORAnnDescription::SetOldPoints(const double* points) { std::copy_n(points, std::size(oldPoints_), oldPoints_); }

void QORAnnDescription::GetOldPoints(double* points) const { std::copy_n(oldPoints_, std::size(oldPoints_), points); }

// Reads two doubles even for types that use one. The second one reaches the legacy records for
// chamfers, as val.second.
void QORAnnDescription::SetValue(double* const values) { std::copy_n(values, 2, values_); }

void QORAnnDescription::GetValue(double* const values) const { std::copy_n(values_, 2, values); }

HRESULT QORAnnDescription::SetStringValue(const QORUnicodeString& text) {
  text_ = text;
  return S_OK;
}

HRESULT QORAnnDescription::GetStringValue(QORUnicodeString& text) const {
  // Without a stored text the argument is left untouched. S_FALSE passes the SUCCEEDED macro, so
  // callers have to compare with S_OK to tell the cases apart.
  if (!text_) return S_FALSE;
  text = *text_;
  return S_OK;
}

// Other types leave the representation as it was. SetKind later turns 1 into two sides and two
// extension lines, and 2 into one of each.
void QORAnnDescription::SetChamferRepType(QORDrwDimChfRepType type) {
  if (type == ChfRepTwo) representation = 2;
  if (type == ChfRepByLengths) representation = 1;
}

// The count is in doubles, not in points. A count below 1 clears the parameters as well, even if
// some are passed. Both arrays are copied, but they must not be the ones GetInfoYqCurve handed out
// for this same object, because the stored data is cleared before it is refilled.
void QORAnnDescription::SetInfoYqCurve(const double* points, int count, const double* parameters3) {
  curve_.clear();
  curveParameters_.clear();
  if (count < 1) return;
  if (points) curve_.assign(points, points + count);
  if (parameters3) curveParameters_.assign(parameters3, parameters3 + curveParameterCount);
}

// Hands out pointers into the description's own storage, or null where nothing is stored. The
// caller must not free them, and they become invalid with the next SetInfoYqCurve, SetMode or
// assignment.
void QORAnnDescription::GetInfoYqCurve(double*& points, int& count, double*& parameters3) {
  points = curve_.empty() ? nullptr : curve_.data();
  count = static_cast<int>(curve_.size());
  parameters3 = curveParameters_.empty() ? nullptr : curveParameters_.data();
}

// Curve lengths cannot be moved. The radius and diameter types not named here, such as the tangent
// and edge ones, move as straight lines do.
HRESULT QORAnnDescription::MoveDimensionLine(const QORMathPoint2D& point) {
  switch (type_) {
    case DrwDimLengthCurvilinear:
    case DrwDimLengthCircular:
      return E_FAIL;
    case DrwDimAngle:
      return MoveArc(point);
    case DrwDimRadius:
    case DrwDimDiameter:
    case DrwDimFillet:
      TurnAboutCircle(point);
      return S_OK;
    default:
      return MoveStraightLine(point);
  }
}

// The arc gets the radius that takes it through the point. On its vertex it would lose its arms for good.
HRESULT QORAnnDescription::MoveArc(const QORMathPoint2D& point) {
  const QORMathPoint2D centre = PtLDCC();
  const double radius = point.DistanceTo(centre), shortest = GetDrwTolerance(DrwLength);
  // The test covers the point and both ends before anything is changed, so a refused move leaves
  // the arc as it was. An end on the centre would have no direction to be pushed along.
  for (const QORMathPoint2D& place : {point, Pt1LDC(), Pt2LDC()})
    if (place.DistanceTo(centre) <= shortest) return E_FAIL;
  // Each end slides along its own ray from the centre, so the angle stays the same. With the
  // centre at (0, 0), an end at (2, 0) and the point (3, 4), the radius is 5 and the end goes to
  // (5, 0).
  for (QORMathPoint2D* end : {&Pt1LDC(), &Pt2LDC()}) *end = centre + radius * QORMathDirection2D(*end - centre);
  return S_OK;
}

void QORAnnDescription::TurnAboutCircle(const QORMathPoint2D& point) {
  const QORMathPoint2D centre = Pt2LRC();
  const QORMathVector2D toFirst = Pt1LDC() - centre, toSecond = Pt2LDC() - centre;
  // One end may lie on the centre, where it has no direction; the longer of the two vectors gives
  // a reliable angle.
  const QORMathVector2D& longer = toFirst.Norm() > toSecond.Norm() ? toFirst : toSecond;
  const double degrees = longer.AngleTo(point - centre), least = GetDrwTolerance(DrwAngular);
  // At 0 or 180 degrees the line already runs through the point, on one side of the centre or the
  // other, so it is left alone.
  if (std::abs(degrees) <= least || std::abs(180 - std::abs(degrees)) <= least) return;
  QORDrwDimLineMover mover(Pt1LDC(), Pt2LDC(), centre);
  mover.Rotate(degrees);
  Pt1LDC() = mover.GetFirstPoint();
  Pt2LDC() = mover.GetSecondPoint();
}

HRESULT QORAnnDescription::MoveStraightLine(const QORMathPoint2D& point) {
  // Moves both ends by the same vector, so length and direction are kept. The shift runs along the
  // extension lines if both exist and are parallel, otherwise at right angles to the dimension
  // line. If that line has shrunk to a point as well, there is no direction and the move fails.
  const QORAnnLine2D line(Pt2LDC(), Pt1LDC(), configuration_);
  const QORAnnLine2D extension1(Pt1LDR(), Pt1LDC(), configuration_), extension2(Pt2LDR(), Pt2LDC(), configuration_);

  QORMathVector2D along;
  if (!extension1.IsPoint() && !extension2.IsPoint() && extension1.GetDirection().IsParallel(extension2.GetDirection()))
    along = extension1.GetDirection();
  else if (line.IsPoint())
    return E_FAIL;
  else
    along = {-line.GetDirection().y, line.GetDirection().x};

  // Serves as the fallback when the dimension line is a point or has no single crossing with the
  // way through the target.
  double distance = (point - Pt1LDC()) * along;
  double onWay, onLine;
  const QORMathLine2D way(point, along);
  // Measures from where the way crosses the line, which matters for slanted extension lines. For a
  // line on the x axis from (0, 0), along (0.6, 0.8) and the point (7, 4), the crossing is (4, 0)
  // and the distance 5, so the line rises to y = 4 and passes through the point. The projection
  // from the first end would have given 7.4.
  if (!line.IsPoint() && way.Intersect(line.AsLine(), onWay, onLine) == 1)
    distance = (point - way.EvalPoint(onWay)) * along;
  Pt1LDC() += distance * along;
  Pt2LDC() += distance * along;
  return S_OK;
}

void QORAnnDescription::GetYqDescriptions(YqDimActions&, YqDimHead& head, YqDimSel& sel, YqDimVal& val, YqDimGeo& geo,
                                          YqDimVisu& visu) {
  // The records are reset first because the steps below fill them in part and leave defaults
  // elsewhere; a slope, for instance, gets no points in geo.
  head = {};
  sel = {};
  val = {};
  geo = {};
  visu = {};
  if (!keepsOrder) std::swap(sel.first, sel.second);
  if (type_ == DrwDimAngle && dimensionMode == DrwDimHalfDim && !keepsOrder &&
      configuration_.IsEffective(SinceHalfAngles))
    TurnHalfAngle(sel);
  SetKind(head, val, geo);

  // Must precede the geometry: the limit test below compares with >, which is false for NaN, so
  // such coordinates have to be refused here.
  CheckValues(val);
  if (type_ != DrwDimSlope) {
    OrientDimLine(head, sel, geo);
    OrientExtLines(head, geo);
    for (const QORMathPoint2D& end : {geo.Pt1LDC, geo.Pt2LDC})
      if (std::abs(end.x) > GetDrwTolerance(DrwInfinity) || std::abs(end.y) > GetDrwTolerance(DrwInfinity))
        Refuse("GeometryOutOfModel", "DraftingFeatureErrorCatalog");
  }
  // Has to follow OrientDimLine, which sets the reading order for straight lines alone; a radius
  // already marked as shortened would miss it.
  if (head.kind == LegacyRadius) head.lineKind = head.representation == 2 ? LegacyShortenedRadius : LegacyStraightLine;
  if (head.kind == LegacyChamfer) geo.lineCount = head.representation == 1 ? 2 : 1;

  // Replaces the side written by SetKind. It needs the line count and the ends in sel to be final.
  geo.side = GetExtLineSide(sel, geo);
  sel.turned = isTurned_;
  visu.firstLine = geo.lineCount == 1 ? extLine2 : extLine1;
  visu.secondLine = extLine2;
}

// Swaps the stored points themselves, so the checks and orientation that follow in
// GetYqDescriptions work on the exchanged ends.
void QORAnnDescription::TurnHalfAngle(YqDimSel& sel) {
  std::swap(Pt1LDC(), Pt2LDC());
  std::swap(Pt1LDR(), Pt2LDR());
  std::swap(Pt1LRC(), Pt2LRC());
  std::swap(sel.lineStart, sel.lineEnd);
  if (configuration_.IsEffective(SinceSwappedLines)) std::swap(extLine1, extLine2);
}

void QORAnnDescription::SetKind(YqDimHead& head, YqDimVal& val, YqDimGeo& geo) const {
  head.representation = representation;
  head.lineMode = dimensionMode == DrwDimCumulate ? LegacyCumulatedLine : lineMode;
  val.kind = valueKind;
  val.value = GetShownFactor(type_, lineMode == LegacyHalfLine) * GetValue();
  geo.lineCode1 = lineCode1;
  geo.lineCode2 = lineCode2;
  geo.real1 = geometryReals[0];
  geo.real2 = geometryReals[1];
  geo.real3 = geometryReals[2];
  // Anything other than 1 counts as 2. GetExtLineSide falls back on this value for two lines when
  // SinceLineSides is not effective.
  geo.side = extLineSide == 1 ? 1 : 2;
  geo.slope = slope;

  const auto row = std::find_if(std::begin(legacyKinds), std::end(legacyKinds),
                                [&](const LegacyKind& kind) { return kind.type == type_; });
  if (row == std::end(legacyKinds)) return;
  head.kind = row->kind;
  head.subKind = row->subKind;
  head.lineKind = row->lineKind;
  head.extensionKind = row->extensionKind;
  head.sides = row->sides;
  geo.lineCount = row->lineCount;
  if (row->hasArcCodes) geo.codeA = 1, geo.codeB = 5;

  const bool followsCurve = representationMode == DrwDimRep6 || representationMode == DrwDimRep7;
  if (type_ == DrwDimLengthCurvilinear && followsCurve) head.lineKind = LegacyCurveLine;
  if (type_ == DrwDimLengthCircular && followsCurve) head.lineKind = LegacyArcLine;
  // A diameter with one symbol is described like a one-sided dimension. The line count of 1 also
  // makes OrientExtLines skip the first arc.
  if (type_ == DrwDimDiameter && oneSymbol) {
    head.sides = 1;
    head.representation = 2;
    geo.lineCount = 1;
  }
  if (type_ == DrwDimChamfer) {
    // Representation 1 gives two sides and lines, 2 gives one, anything else none;
    // GetYqDescriptions later sets the line count to 1 for that last case.
    head.sides = geo.lineCount = representation == 1 ? 2 : representation == 2 ? 1 : 0;
    val.format = chamferValue == 1 ? 1 : 2;
    val.chamfer = 2;
    // Chamfers show both stored values as they are, replacing the factored value set above, so
    // CheckValues tests values_[0] for them.
    val.value = values_[0];
    val.second = values_[1];
  }
}

void QORAnnDescription::CheckValues(const YqDimVal& val) const {
  // A zero value is acceptable for a distance or an angle alone. NaN slips through this comparison
  // and is caught by the loop below.
  if (std::abs(val.value) <= GetDrwTolerance(DrwNumeric) && type_ != DrwDimDistance && type_ != DrwDimAngle) Refuse();
  for (const double number : {val.value, points_[0].x, points_[0].y, points_[1].x, points_[1].y})
    if (std::isnan(number)) Refuse();
  if (std::isinf(val.value)) Refuse();
  if (type_ != DrwDimAngle) return;
  const QORMathPoint2D& centre = points_[2];
  const double square1 = centre.SquareDistanceTo(points_[0]), square2 = centre.SquareDistanceTo(points_[1]);
  // Both ends must lie on one circle. The squares may differ by 1 percent, about half a percent of
  // the radius: for 10 and 10.04 the squares are 100 and 100.8, which passes, while 10.1 gives
  // 102.01 and is refused.
  const bool isArc = square1 > 100 * GetDrwTolerance(DrwAngular) && std::abs(square2 - square1) <= 0.01 * square1;
  if (!isArc) Refuse();
}

// The reading order of the line's ends: never from above, never from the right.
void QORAnnDescription::OrientDimLine(const YqDimHead& head, YqDimSel& sel, YqDimGeo& geo) {
  QORMathVector2D way = Pt2LDC() - Pt1LDC();
  const double length = way.Norm();
  // Arc and curve lines, and lines too short or too long to have a usable direction, keep the
  // order already in sel.
  if (head.lineKind == LegacyStraightLine && length > GetDrwTolerance(DrwLength) &&
      length < GetDrwTolerance(DrwInfinity)) {
    // The points are not exchanged; the reading order is expressed through lineStart and lineEnd,
    // and isTurned_ records that it differs from the one found in sel.
    const int start = QORAnnMathServices::AnnOrientVector(way) ? 2 : 1;
    if (start != sel.lineStart) isTurned_ = 1;
    sel.lineStart = start;
    sel.lineEnd = GetOtherEnd(start);
  }
  geo.Pt1LDC = Pt1LDC();
  geo.Pt2LDC = Pt2LDC();
  geo.PtLDCC = PtLDCC();
  geo.Pt1LDR = Pt1LDR();
  geo.Pt2LDR = Pt2LDR();
}

void QORAnnDescription::OrientExtLines(const YqDimHead& head, YqDimGeo& geo) const {
  const auto& [pt1LDC, pt2LDC, ptLDCC, pt1LDR, pt2LDR, pt1LRC, pt2LRC] = points_;
  if (head.extensionKind == LegacyArcExtensions) {
    // The centres are written even if an arc turns out too small to be oriented.
    geo.circle1[2] = pt1LRC;
    geo.circle2[2] = pt2LRC;
    const double shortest = GetDrwTolerance(DrwLength);
    // Foot and end must both be clear of the centre, since OrientArc builds a direction from the
    // centre to each of them.
    const auto isArc = [&](const QORMathPoint2D& foot, const QORMathPoint2D& end, const QORMathPoint2D& centre) {
      return foot.DistanceTo(centre) > shortest && end.DistanceTo(centre) > shortest;
    };
    // The second line is only looked at when the first one can be drawn.
    const bool needsFirst = geo.lineCount == 2;
    if (needsFirst && isArc(pt1LDR, pt1LDC, pt1LRC)) OrientArc(pt1LDR, pt1LDC, pt1LRC, geo.circle1, geo.swap1);
    if ((!needsFirst || isArc(pt1LDR, pt1LDC, pt1LRC)) && isArc(pt2LDR, pt2LDC, pt2LRC))
      OrientArc(pt2LDR, pt2LDC, pt2LRC, geo.circle2, geo.swap2);
  }
  if (MeasuresStraight(type_)) {
    geo.codeA = 1;
    geo.codeB = 5;
    geo.reals[0] = QORAnnMathServices::AnnAngleRefLdr(pt2LDC - pt1LDC, pt1LDC - pt1LDR);
  }
}

int QORAnnDescription::GetExtLineSide(const YqDimSel& sel, const YqDimGeo& geo) const {
  if (!configuration_.IsEffective(SinceLineSides)) return geo.lineCount == 1 ? sel.lineEnd : geo.side;
  // With SinceLineSides, a single line, a diameter, and a length outside mode 1 use the end of the
  // line. Of the rest, two lines in mode 1 use the stored side and others the start: a two-line
  // distance gives extLineSide in mode 1 and sel.lineStart in mode 0.
  if (geo.lineCount == 1 || type_ == DrwDimDiameter || (type_ == DrwDimLength && lineSideMode != 1)) return sel.lineEnd;
  return geo.lineCount == 2 && lineSideMode == 1 ? extLineSide : sel.lineStart;
}

int QORAnnLimitingPoints::GetPointsDimension() const {
  // An absent second place does not count against the model. One place known in the model gives 3;
  // two places with just the first known there give 2.
  const bool isKnownInModel = placesInModel_[0] && (!places_[1] || placesInModel_[1]);
  return isKnownInModel ? 3 : 2;
}
