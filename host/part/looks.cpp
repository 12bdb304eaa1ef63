// What tells the features of parts and assemblies apart where nobody has named them.
#include "host/part/looks.h"

#include <algorithm>
#include <cmath>

#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/part/drawn_pad.h"
#include "host/part/product.h"

namespace {

std::vector<double> Join(std::vector<double> numbers, const std::vector<double>& others) {
  numbers.insert(numbers.end(), others.begin(), others.end());
  return numbers;
}

// Three numbers for the origin, and three for each direction.
void TakePlace(const std::vector<double>& place, const QORMathDirection& own, QORFeatureLook& look) {
  // Splits the origin into its distance along the feature's own direction and the foot that is
  // left, so that sliding along this direction changes the height alone. Origin (10, 20, 5) with
  // direction (0, 0, 1) gives height 5 and foot (10, 20, 0).
  const QORMathVector origin(place[0], place[1], place[2]);
  look.height = origin * own;
  const QORMathVector foot = origin - look.height * own;
  look.place = Join({foot.x, foot.y, foot.z}, {place.begin() + 3, place.end()});
}

// A profile as QORBodyBuilder reads it.
void TakeProfile(const std::vector<double>& profile, QORFeatureLook& look) {
  constexpr double arc = 2, fillet = 3, spline = 4, circle = 5;
  if (profile.size() == 4 && profile[0] == circle) {
    // The centre goes to the end of the place, where TakeMiddle picks it up. The size pushed next
    // is also what marks the look as that of a circle later on.
    look.place = Join(look.place, {profile[1], profile[2]});
    look.sizes.push_back(profile[3]);
    return;
  }
  std::size_t points = 1;
  // The first point has no item number before it, each later group has one. So 0, 0, 1, 10, 0, 2,
  // 12, 1, 12, 3 gives (0, 0), then (10, 0), then both pairs of the arc, (12, 1) and (12, 3).
  for (std::size_t i = 0; i < profile.size(); points = 1) {
    if (i > 0) {
      const double item = profile[i++];
      if (item == arc || item == fillet) points = 2;
      // A spline tells itself how many points follow, so two numbers are read before its first
      // pair.
      if (item == spline && i < profile.size()) points = static_cast<std::size_t>(profile[i++]);
    }
    for (; points > 0 && i + 1 < profile.size(); --points, i += 2)
      look.outline.insert(look.outline.end(), {profile[i], profile[i + 1]});
    // The pairs read so far stay in the outline, and the check for a repeated first corner is
    // skipped.
    if (points > 0) return;  // it is cut short
  }
  // One that ends where it began has no corner twice, or its middle would lie nearer to that.
  std::vector<double>& outline = look.outline;
  const auto isClose = [](double a, double b) { return std::abs(a - b) < QORGetDefaultTolerance().length; };
  // A single corner is spared, as it would equal itself and be dropped.
  if (outline.size() > 2 && std::equal(outline.begin(), outline.begin() + 2, outline.end() - 2, isClose))
    outline.resize(outline.size() - 2);
}

// The profile has been read.
void TakeMiddle(const std::vector<double>& plane, QORFeatureLook& look) {
  const std::size_t count = look.outline.size() / 2;
  double u = 0, v = 0;
  // The mean of the corners: (0, 0), (10, 0), (10, 4) and (0, 4) give 5 and 2. Without corners
  // nothing is divided, and the middle falls on the origin of the plane.
  for (std::size_t i = 0; i < count; ++i) {
    u += look.outline[2 * i] / static_cast<double>(count);
    v += look.outline[2 * i + 1] / static_cast<double>(count);
  }
  // A circle leaves the outline empty, so its centre is taken from the last two numbers of the
  // place, which TakeProfile must have put there.
  if (!look.sizes.empty()) {  // a circle
    u = look.place.end()[-2];
    v = look.place.end()[-1];
  }
  const QORMathPoint middle = QORMathPoint(&plane[0]) + u * QORMathVector(&plane[3]) + v * QORMathVector(&plane[6]);
  look.middle = {middle.x, middle.y, middle.z};
}

void AddSpot(const QORMathPoint& place, double width, QORFeatureLook& look) {
  look.spots.push_back({place.x, place.y, place.z, width});
}

// The corners of a profile, and places on its arcs. What lies between two others on a line tells nothing.
std::vector<QORMathPoint> ListBends(const std::vector<double>& profile, const QORMathPlane& plane) {
  const std::vector<QORMathPoint> corners = part::ListCorners(profile, plane);
  const std::size_t count = corners.size();
  std::vector<QORMathPoint> bends;
  for (std::size_t i = 0; i < count; ++i) {
    // The corners form a ring. Adding the count first keeps the unsigned index from wrapping below
    // zero at the first corner, whose neighbour is the last one.
    const QORMathVector before = corners[i] - corners[(i + count - 1) % count],
                        after = corners[(i + 1) % count] - corners[i];
    // Of (0, 0), (5, 0) and (10, 0) the one between has the product 25 and parallel sides, so it
    // is left out. Where the outline turns straight back the product is negative, and the corner
    // stays.
    if (before * after <= 0 || !before.IsParallel(after)) bends.push_back(corners[i]);
  }
  return bends;
}

// A pad has its outline, or the middle of its circle, at both of its ends.
void TakeSpotsOfPad(const QORMathPlane& plane, const std::vector<double>& profile, QORFeatureLook& look) {
  // Sizes and middle must be filled in by now, so TakeProfile and TakeMiddle come first. A circle
  // gives two spots, a rectangle eight.
  const bool isCircle = !look.sizes.empty();
  const double width = isCircle ? look.sizes[0] : 0;
  const std::vector<QORMathPoint> corners =
      isCircle ? std::vector{QORMathPoint(look.middle.data())} : ListBends(profile, plane);
  for (const QORMathPoint& corner : corners)
    for (const QORMathPoint& end : {corner, corner + look.depth * plane.GetNormal()}) AddSpot(end, width, look);
}

// What is round is as wide as its profile reaches from the axis, and has its middle there once it goes all around. That
// of a ring is in its profile: it tells those about one axis from each other.
void TakeSpotsOfShaft(const QORMathPlane& plane, const std::vector<double>& profile, QORFeatureLook& look) {
  QORMathDirection radius, along;
  plane.GetDirections(radius, along);
  const QORMathLine axis(plane.GetOrigin(), along);
  const std::vector<QORMathPoint> bends = ListBends(profile, plane);
  constexpr double near = 1e-6;  // mm
  const auto isOnAxis = [&axis](const QORMathPoint& corner) { return axis.DistanceTo(corner) < near; };
  // Only a full turn with a corner on the axis moves the middle there; otherwise it stays where
  // TakeMiddle put it.
  if (!look.hasSides && std::ranges::any_of(bends, isOnAxis)) {
    const QORMathPoint middle = axis.Project(QORMathPoint(look.middle.data()));
    look.middle = {middle.x, middle.y, middle.z};
  }
  // Neither the foot on the axis nor the distance from it changes when the profile is turned about
  // the axis. A corner 12 away from the axis and 30 along it gives a spot at 30 with width 12.
  for (const QORMathPoint& corner : bends) AddSpot(axis.Project(corner), axis.DistanceTo(corner), look);
}

QORFeatureLook LookAtSwept(bool isRound, int remove, const std::vector<double>& plane,
                           const std::vector<double>& profile, double size) {
  // The size is an angle in radians for a shaft and a length for a pad; the depth holds either one
  // as it is.
  QORFeatureLook look{.sort = remove, .hasSides = isRound && size < QOR2PI, .depth = size};
  const bool hasPlane = plane.size() == 9;
  if (hasPlane) {
    const QORMathVector first(plane[3], plane[4], plane[5]), second(plane[6], plane[7], plane[8]);
    // Height is measured along the axis of a shaft, which is the second direction of its plane,
    // but along the normal for a pad. This has to come before TakeProfile: it sets the place anew
    // and would wipe out a circle's centre.
    TakePlace(plane, isRound ? second : Cross(first, second), look);
  }
  TakeProfile(profile, look);
  // Without a full plane the look keeps what the profile alone tells, in flat coordinates, and has
  // no middle and no spots.
  if (!hasPlane) return look;
  TakeMiddle(plane, look);
  const QORMathPlane drawn{QORMathPoint(&plane[0]), QORMathVector(&plane[3]), QORMathVector(&plane[6])};
  isRound ? TakeSpotsOfShaft(drawn, profile, look) : TakeSpotsOfPad(drawn, profile, look);
  return look;
}

QORFeatureLook LookAtHole(const std::vector<double>& origin, const std::vector<double>& direction, double diameter,
                          double depth, double counterbore) {
  constexpr int remove = 1;  // as a pocket
  QORFeatureLook look{.sort = remove, .sizes = {diameter, counterbore}, .hasSides = counterbore > 0, .depth = depth};
  if (origin.size() == 3) look.middle = origin;
  // The origin alone is enough for the middle; place, height and spots need the direction as well.
  if (origin.size() == 3 && direction.size() == 3) {
    const QORMathPoint start(origin.data());
    const QORMathDirection along(QORMathVector(direction.data()));
    TakePlace(Join(origin, direction), along, look);
    // Half the diameter is the distance from the axis, as the width is for a shaft. The
    // counterbore shows in the sizes, not in the spots.
    for (const QORMathPoint& end : {start, start + look.depth * along}) AddSpot(end, diameter / 2, look);
  }
  return look;
}

}  // namespace

QORFeatureLook part::GetLook(const QORFeature& feature, const Step& step) {
  const auto& values = step.values;
  // An empty list counts as 0, but the list itself must be there: a hole reads values 0 to 4, a
  // pad or shaft 0 to 2.
  const auto getNumber = [&](std::size_t i) { return values[i].empty() ? 0 : values[i][0]; };
  if (feature.IsAKindOf("PrtHole")) return LookAtHole(values[0], values[1], getNumber(2), getNumber(3), getNumber(4));
  return LookAtSwept(feature.IsAKindOf("PrtShaft"), step.remove, values[0], values[1], getNumber(2));
}

class QORSweptLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORSweptLook, QORBaseUnknown, QORCodeExtension, "PrtPad", "PrtShaft")
 public:
  QORFeatureLook GetLook() override {
    const QORFields fields(this);
    // The fields go through the same function as the values of a step in part::GetLook, so both
    // ways give looks that can be compared.
    return LookAtSwept(fields.Record().IsAKindOf("PrtShaft"), fields.GetInt("Remove"), fields.GetReals("Plane"),
                       fields.GetReals("Profile"), fields.GetReal("Size"));
  }
};
QOR_TIE(QORSweptLook, QORIFeatureLook)

class QORHoleLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORHoleLook, QORBaseUnknown, QORCodeExtension, "PrtHole", "PrtThread")
 public:
  QORFeatureLook GetLook() override {
    const QORFields fields(this);
    return LookAtHole(fields.GetReals("Origin"), fields.GetReals("Direction"), fields.GetReal("Diameter"),
                      fields.GetReal("Depth"), fields.GetReal("Counterbore"));
  }
};
QOR_TIE(QORHoleLook, QORIFeatureLook)

class QORResultLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORResultLook, QORBaseUnknown, QORCodeExtension, "PrtTechRes")
 public:
  QORFeatureLook GetLook() override {
    const QORFields fields(this);
    // The axis is taken over whole, without TakePlace, so height, middle and spots keep their
    // defaults.
    return {.sort = fields.GetInt("Kind"),
            .place = fields.GetReals("Axis"),
            .sizes = {fields.GetReal("Diameter"), fields.GetReal("Depth")}};
  }
};
QOR_TIE(QORResultLook, QORIFeatureLook)

class QORConstraintLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORConstraintLook, QORBaseUnknown, QORCodeExtension, "PrtConstraint")
 public:
  // Two constraints of one kind look the same, as nothing else is read.
  QORFeatureLook GetLook() override { return {.sort = QORFields(this).GetInt("CstKind")}; }
};
QOR_TIE(QORConstraintLook, QORIFeatureLook)

class QORInstanceLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORInstanceLook, QORBaseUnknown, QORCodeExtension, "PrdInstance")
 public:
  QORFeatureLook GetLook() override {
    QORFeatureLook look;
    look.place = QORFields(this).GetReals("Position");
    constexpr std::size_t origin = 9;  // comes after the three directions
    // With any other count of numbers the position still serves as the place, but there is no
    // middle and no spot.
    if (look.place.size() == origin + 3) {
      look.middle = {look.place.begin() + origin, look.place.end()};
      AddSpot(QORMathPoint(look.middle.data()), 0, look);
    }
    QORUnicodeString id, file;
    // Where the instance leads to no document, content and file stay empty.
    if (const QORIDocId_var shown = QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(this)) {
      shown->GetIdentifier(id);
      shown->GetStorage(file);
    }
    look.content = id.ConvertToChar();
    look.file = file.ConvertToChar();
    // With 0, home and original stay unset. Otherwise the number is looked up in this instance's
    // own container, while home is a text that the instance carries itself.
    if (const int number = QORFields(this).GetInt("StandsFor")) {
      look.home = QORFields(this).GetText("StandsIn");
      look.original = QORFeature::Of(this)->GetContainer()->GetPlace(number);
    }
    return look;
  }
};
QOR_TIE(QORInstanceLook, QORIFeatureLook)
