/*
 * Reads what the layout of a dimension system needs to know of its members: their lines, measured
 * elements, value boxes and the stretch they cover. The points of the lines come from one cache
 * per dimension, which is read anew when the modification counts of the dimension or its line
 * record change. Normals, extension lines and text extents are worked out from these points.
 * Incomplete input mostly yields an empty list, zero or E_FAIL, so callers have to check for that.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/features/spec_object.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/MemberFunnel.h"

namespace {

constexpr double Tolerance = GetDrwTolerance(DrwLength);

// Square to the dimension line, on the side that the extension lines come to it from.
QORMathVector2D GetLineNormal(const MemberLines& lines) {
  const QORMathVector2D along = lines.ends[1] - lines.ends[0];
  const QORMathVector2D away = lines.ends[0] - lines.anchors[0];
  const bool isUpright = std::abs(along.x) < Tolerance, isLevel = std::abs(along.y) < Tolerance;
  // The line has no length here, so its direction can't be used; the anchors, or else the way from
  // the anchor to the line, must give one.
  if (isUpright && isLevel) {
    const QORMathVector2D apart = lines.anchors[1] - lines.anchors[0];
    return Unit(apart.Norm() < Tolerance ? away : apart);  // two points may lie on each other
  }
  if (isUpright) return {away.x >= 0 ? 1.0 : -1.0, 0.0};
  if (isLevel) return {0.0, away.y >= 0 ? 1.0 : -1.0};
  // The product of (1, rise) and along is zero, which makes them square to each other. For along =
  // (3, 4) the rise is -0.75 and the result (0.8, -0.6), or (-0.8, 0.6) when away points to the
  // left.
  const double rise = -along.x / along.y;
  return Unit(away.x >= 0 ? QORMathVector2D(1.0, rise) : QORMathVector2D(-1.0, -rise));
}

}  // namespace

// Keeps the order of the system's list and leaves out entries that aren't dimensions. A missing
// system, or one that can't be read, gives an empty list.
SystemMembers GetMembers(const QORIDrwDimSystem_var& system) {
  SystemMembers members;
  QORListValQORBaseUnknown_var entries;
  if (!system || FAILED(system->GetDimensions(entries))) return members;
  for (const QORIDrwDimDimension_var member : entries)
    if (member) members.push_back(member);
  return members;
}

// Reads the stored list itself, which counts from 1, and stops at the first entry that is a
// dimension. Null means that there is none.
QORIDrwDimDimension_var GetFirstMember(const QORIDrwDimSystem_var& system) {
  const QORISpecAttrAccess_var access = system;
  const QORISpecAttrKey_var key =
      access ? QORKeySetDraftCatalog::GetKeyDrwDimSystemDimensionList(access) : QORISpecAttrKey_var();
  for (int i = 1, count = key ? access->GetListSize(key) : 0; i <= count; ++i)
    if (const QORIDrwDimDimension_var member = access->GetSpecObject(key, i)) return member;
  return nullptr;
}

// Remembers only members that are up to date at the start, so the destructor can't declare one
// finished that was already waiting for an update.
BuiltInPlace::BuiltInPlace(SystemMembers members) : members_(std::move(members)) {
  std::erase_if(members_, [](const QORISpecObject_var& member) { return !member->IsUpToDate(nullptr); });
}
BuiltInPlace::~BuiltInPlace() {
  constexpr int outOfDate = 2;
  for (const QORIDrwDimDimension_var& member : members_) {
    // Starts as out of date, so a member whose flag isn't filled in is left alone rather than
    // marked up to date.
    int move = outOfDate;
    QORIDrwDimDimensionMdl_var(member)->GetBuildInactiveFlag(&move);
    if (move != outOfDate) QORISpecObject_var(member)->SetUpToDate(1);
  }
}

namespace {

// The same three buffers serve both kinds of lines, so the points have to be copied out before the
// second call. The flags tell whether a point was read or is only a default.
MemberLines ReadLines(const QORIDrwDimDimension_var& member) {
  MemberLines read;
  double p1[2] = {}, p2[2] = {}, p3[2] = {};
  if (const QORIDrwDimDimensionLine_var line = member->GetDimensionLine()) {
    line->GetDimLinePoints(p1, p2, p3);
    read.hasDimensionLine = true;
    read.ends[0] = QORMathPoint2D(p1);
    read.ends[1] = QORMathPoint2D(p2);
    read.centre = QORMathPoint2D(p3);
  }
  if (const QORIDrwDimExtensionLine_var lines = member->GetExtensionLine()) {
    lines->GetExtLinePoints(p1, p2, p3);
    read.hasExtensionLines = true;
    read.anchors[0] = QORMathPoint2D(p1);
    read.anchors[1] = QORMathPoint2D(p2);
  }
  return read;
}

// Hangs on the dimension itself as an extension, so that repeated questions about its lines don't
// read the record each time.
class KnownLines : public QORImplements<> {
  QOR_CLASS(KnownLines, QORBaseUnknown, QORDataExtension, "DrwDimension")

 public:
  const MemberLines& Read(const QORIDrwDimDimension_var& member) {
    // On the first call there is no owner yet, so the lines are read whatever the counts say.
    if (owner_ && changes_ == CountChanges()) return lines_;
    lines_ = ReadLines(member);
    owner_ = QORDrwDimServices::GetDimensionEarly(member);
    record_ = member->GetDimensionLine();
    // Counted last, with the owner and record just stored; a count taken before would belong to
    // the previous ones, and the next call would compare unlike sums.
    changes_ = CountChanges();
    return lines_;
  }

 private:
  int CountChanges() const {
    return QORFeatureProbe::GetModificationCount(owner_) + QORFeatureProbe::GetModificationCount(record_);
  }

  QORBaseUnknown_var owner_, record_;  // the record keeps both kinds of lines, until its owner lets go of it
  int changes_ = 0;
  MemberLines lines_;
};

}  // namespace

// The reference leads into the cache, and a later read of a changed member overwrites it. Whoever
// moves members while still needing the old points must hold a copy, as a MemberLines made from
// the member is.
const MemberLines& GetKnownLines(const QORIDrwDimDimension_var& member) {
  return QORExtensionOf<KnownLines>(member->GetImpl())->Read(member);
}
MemberLines::MemberLines(const QORIDrwDimDimension_var& member) : MemberLines(GetKnownLines(member)) {}

// The reach is worked out from origin, direction and length, so these fields must be declared
// before it. It also divides by the length, and is therefore left at its default when the line is
// too short or incomplete.
MeasuredStretch::MeasuredStretch(const MemberLines& lines)
    : origin_(lines.anchors[0]),
      along_(lines.ends[1] - lines.ends[0]),
      length_(along_.Norm()),
      isKnown_(lines.AreComplete() && length_ >= Tolerance),
      own_(isKnown_ ? GetReach(lines) : Reach()) {}

// Where the two can't be compared the answer is yes, so only a no is certain. Stretches that just
// touch, such as 0 to 10 and 10 to 25, count as meeting.
bool MeasuredStretch::MayMeet(const MemberLines& others) const {
  if (!IsComparable(others)) return true;
  const auto [start, end] = GetReach(others);
  return own_.start <= end + Tolerance && start <= own_.end + Tolerance;
}

// Also answers yes when in doubt. Reaches are sorted, so a member measured from right to left can
// equal one measured from left to right.
bool MeasuredStretch::MayBeSame(const MemberLines& others) const {
  if (!IsComparable(others)) return true;
  const auto [start, end] = GetReach(others);
  return std::abs(own_.start - start) <= Tolerance && std::abs(own_.end - end) <= Tolerance;
}

// Dividing both sides by the own length leaves how far the other line strays sideways over its
// whole length; that must stay within the tolerance. Opposite directions pass too.
bool MeasuredStretch::IsComparable(const MemberLines& others) const {
  return isKnown_ && others.AreComplete() &&
         std::abs(Cross(along_, others.ends[1] - others.ends[0])) <= Tolerance * length_;
}

// Places are distances along the own line from its first anchor. With origin (0, 0) and along =
// (10, 0), anchors at (12, 3) and (4, 3) give a reach from 4 to 12.
MeasuredStretch::Reach MeasuredStretch::GetReach(const MemberLines& of) const {
  const double places[] = {(of.anchors[0] - origin_) * along_ / length_, (of.anchors[1] - origin_) * along_ / length_};
  return {std::min(places[0], places[1]), std::max(places[0], places[1])};
}

// Has the length of the line, not 1: ends (0, 0) and (10, 0) give (0, 10). Swapping the ends turns
// it round.
QORMathVector2D MemberLines::GetQuarterTurn() const {
  const QORMathVector2D along = ends[0] - ends[1];
  return {along.y, -along.x};
}

bool IsMarked(const QORIDrwDimDimension_var& member) {
  return QORIDrwDimDimensionMdl_var(member)->IsImpossibleUpdateColor(nullptr);
}

bool IsAngle(const QORIDrwDimDimension_var& member) { return member->GetDimensionType() == DrwDimAngle; }

bool IsReversedAngle(const QORIDrwDimDimension_var& member) {
  if (!IsAngle(member)) return false;
  int sector = DrwDimNoSector;
  member->GetAngleSector(sector);
  return IsReversedSector(sector);
}

double GetMeasuredValue(const QORIDrwDimDimension_var& member) {
  const QORIDrwDimValue_var value = member->GetValue();
  return value ? value->GetValue() : 0.0;
}

QORMathPoint2D GetValuePosition(const QORIDrwDimDimension_var& member) {
  double position[2] = {};
  member->GetYqValuePosition(position, DimValueAsDrawn);
  return QORMathPoint2D(position);
}

// Turns lengths on paper into lengths in the view: at a scale of 0.5 the factor is 2, so 3 on
// paper are 6 in the view.
double GetInverseViewScale(const QORIDrwDimDimension_var& member) {
  return 1.0 / QORDftModelToolbox::GetScaleOfView(member->GetView());
}

MemberGeometry::MemberGeometry(const QORIDrwDimDimension_var& member, const MemberLines& lines) {
  ends[0] = lines.ends[0];
  ends[1] = lines.ends[1];
  centre = lines.centre;
  middle = ends[0] + 0.5 * (ends[1] - ends[0]);
  if (!IsAngle(member)) {
    // The extension lines of a length are parallel, so one normal serves both ends and the middle.
    endNormals[0] = endNormals[1] = normal = GetLineNormal(lines);
    return;
  }
  const double angle = GetMeasuredValue(member);
  endNormals[0] = Unit(ends[0] - centre);
  endNormals[1] = Unit(ends[1] - centre);
  normal = Unit(middle - centre);
  // Beyond a half turn the middle of the chord lies opposite the arc. With radius 10 and ends at 0
  // and 270 degrees it is (5, -5), while the arc has its middle at 135 degrees.
  if (angle > QORPI) normal = -normal;
  // At a half turn the middle of the chord is the centre itself and gives no direction, so the
  // first end is turned by 90 degrees instead.
  const bool isStraight = std::abs(angle - QORPI) <= GetDrwTolerance(DrwLength);
  middle = isStraight ? ends[0].Rotated(centre, QORPIBY2) : centre + ends[0].DistanceTo(centre) * normal;
}

MeasuredLine::MeasuredLine(const QORIDrwDimDimension_var& member, LineEnds which) {
  const MemberLines lines(member);
  ends[0] = lines.ends[0];
  ends[1] = lines.ends[1];
  if (which == LineEnds::AsStored || IsAngle(member)) return;
  const QORIDrwDimExtensionLineLinear_var extensionLines = member->GetExtensionLine();
  if (!extensionLines || !extensionLines->GetHaveFunnel()) return;
  // What is drawn would also have the tails behind outer arrows, and reach as far as the value.
  const QORIDrwDimFunnel_var funnel = extensionLines->GetFunnel();
  if (!funnel) return;
  const double width = funnel->GetWidth() * GetInverseViewScale(member);
  const QORMathVector2D shift =
      (funnel->GetFunnelMode() == MemberFunnel::Inwards ? -width : width) * Unit(ends[1] - ends[0]);
  // A side that is neither the first nor the second line moves both ends. For a line from 0 to 10
  // and a width of 3 in the view, a funnel on the second line ends it at 13, or at 7 when it goes
  // inwards.
  if (funnel->GetFunnelSide() != MemberFunnel::SecondLine) ends[0] -= shift;
  if (funnel->GetFunnelSide() != MemberFunnel::FirstLine) ends[1] += shift;
}

std::array<QORBaseUnknown_var, 2> GetExtremityElements(const QORIDrwDimDimension_var& member) {
  std::array<QORBaseUnknown_var, 2> elements;
  const QORIDimCst_var constraint = member ? member->GetDimCst() : QORIDimCst_var();
  if (!constraint) return elements;
  constraint->GetElements(nullptr, &elements[0], &elements[1], nullptr);
  // Puts the elements of a reversed sector in the other order; callers that ask for end 1 or 2
  // rely on this.
  if (IsReversedAngle(member)) std::swap(elements[0], elements[1]);
  return elements;
}

// Ends count from 1. Another number, or an end without an element, clears the result and fails.
HRESULT GetExtremityElement(const QORIDrwDimDimension_var& member, int end, QORBaseUnknown_var& element) {
  element = end == 1 || end == 2 ? GetExtremityElements(member)[end - 1] : QORBaseUnknown_var();
  return element ? S_OK : E_FAIL;
}

HRESULT GetExtensionLines(const QORIDrwDimDimension_var& member, QORMathLine2D& first, QORMathLine2D& second) {
  if (!member) return E_FAIL;
  const MemberLines lines(member);
  if (!lines.AreComplete()) return E_FAIL;
  const auto& [e1, e2] = lines.anchors;
  const auto& [a, b] = lines.ends;
  // An anchor that lies at the start of its line doesn't tell the direction; the next point does.
  if (IsAngle(member)) {
    const auto ray = [&](const QORMathPoint2D& anchor, const QORMathPoint2D& end) {
      const QORMathVector2D toAnchor = anchor - lines.centre;
      // When the anchor lies on the vertex, the end of the dimension line gives the direction.
      return QORMathLine2D(lines.centre, toAnchor == QORMathVector2D() ? end - lines.centre : toAnchor);
    };
    first = ray(e1, a);
    second = ray(e2, b);
    return S_OK;
  }
  const bool isFirstShort = e1 == a, isSecondShort = e2 == b;
  // A short line borrows the direction of the other one. If both are short, the lines are taken
  // square to the dimension line.
  const QORMathVector2D along = !isFirstShort ? a - e1 : !isSecondShort ? b - e2 : lines.GetQuarterTurn();
  first = QORMathLine2D(e1, along);
  second = QORMathLine2D(e2, isSecondShort ? along : b - e2);
  return S_OK;
}

// Fails for fewer than two points. Points that all coincide have no farthest pair and leave both
// results untouched, so callers should pass points that differ, as GetValueBox does.
HRESULT GetFarthestPair(const std::vector<QORMathPoint2D>& points, QORMathPoint2D& first, QORMathPoint2D& second) {
  if (points.size() < 2) return E_FAIL;
  double best = 0.0;
  for (std::size_t i = 0; i < points.size(); ++i)
    for (std::size_t j = i + 1; j < points.size(); ++j) {
      const double distance = points[i].DistanceTo(points[j]);
      if (distance <= best) continue;
      best = distance;
      first = points[i];
      second = points[j];
    }
  return S_OK;
}

std::vector<QORMathPoint2D> GetValueBox(const QORIDrwDimDimension_var& member) {
  const QORIDrwAnnotationComponent_var component = member;
  if (!component) return {};
  std::vector<QORMathPoint2D> corners(4);
  component->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
  // Four equal corners mean that there is no text box yet; the empty list makes GetFarthestPair
  // fail.
  const bool isDrawn = std::any_of(corners.begin(), corners.end(), [&](const auto& c) { return !(c == corners[0]); });
  return isDrawn ? corners : std::vector<QORMathPoint2D>();
}

// Projects the corners on the direction of the line, so the extent depends on how the text is
// turned: a level box of 8 by 3 takes 8 on a level line but about 7.8 on one at 45 degrees.
double GetValueTextExtent(const QORIDrwDimDimension_var& member) {
  if (!member) return 0.0;
  const MemberLines lines(member);
  std::vector<QORMathPoint2D> corners = GetValueBox(member);
  QORMathPoint2D first, second;
  if (!lines.hasDimensionLine || FAILED(GetFarthestPair(corners, first, second))) return 0.0;
  QORMathVector2D along = lines.ends[1] - lines.ends[0];
  if (IsAngle(member)) {
    // An arc has no single direction, so the tangent at the middle of the box stands in for it:
    // the way to the centre, turned by 90 degrees. The farthest corners form the diagonal, whose
    // middle is that of the box.
    const QORMathVector2D toCentre = lines.centre - (first + 0.5 * (second - first));
    along = {toCentre.y, -toCentre.x};
  }
  along.Normalize();
  const auto reach = [&](const QORMathPoint2D& corner) { return (corner - corners.front()) * along; };
  const auto [low, high] = std::minmax_element(corners.begin(), corners.end(),
                                               [&](const auto& a, const auto& b) { return reach(a) < reach(b); });
  return reach(*high) - reach(*low);
}

int GetValueOrientationMode(const QORIDrwDimDimension_var& member, double* degrees) {
  const QORIDrwDimValue_var value = member ? member->GetValue() : QORIDrwDimValue_var();
  if (!value) return 0;
  constexpr int ownAngle = 2, lineReference = 2;
  const int reference = value->GetValueReference(), orientation = value->GetValueOrientation();
  if (orientation == ownAngle && degrees) *degrees = value->GetAngle();
  // Packs both settings into one number: reference 2 gives 0 to 2, reference 1 gives 3 to 5,
  // reference 0 gives 6 to 8. So reference 1 with orientation 2 is 5. Values above these ranges
  // give 0.
  return reference > lineReference || orientation > ownAngle ? 0 : 3 * (lineReference - reference) + orientation;
}

void RefreshProperties(const QORIDrwDimDimension_var& member) {
  if (const QORIDrwProperties_var properties = member) properties->Refresh(0);
}
