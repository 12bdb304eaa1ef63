#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOutside.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <span>
#include <tuple>
#include <vector>

#include "host/drawing/generated.h"
#include "host/drawing/representation.h"
#include "host/features/postponed.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Of a line that was put outside: its distance, its height and the size of the part. Of one in a detail: the end that
// takes it along. Both as it was put, and as it was drawn last. Of one that its element has led out: its distance when
// others gave way to it last. Of one that has given way: how far.
constexpr const char *OutsideProperty = "OutputDimOutside", *LedOutProperty = "OutputDimLedOut",
                     *WayProperty = "OutputDimWay", *InDetailProperty = "OutputDimInDetail";

// Across a dimension line, upwards.
struct Heights {
  explicit Heights(const QORMathVector2D& along) {
    QORMathVector2D reading = along;
    QORAnnMathServices::AnnOrientVector(reading);
    across = Turned(reading);
  }
  double Of(const QORMathPoint2D& point) const { return (point - QORMathPoint2D()) * across; }
  QORMathDirection2D across;
};

struct PlaceOutside {
  double distance = 0;  // from the end of what is shown; below 0 on the lower side; 0: that has grown over it
  double height = 0;
  double size = 0;  // of the part, in the same direction
};

// Where a line stands beside a part that changes. Each place is told by three numbers.
template <class Place>
struct PutPlace {
  static std::optional<PutPlace> Read(const QORIProperty_var& properties, const char* name) {
    const std::vector<double> stored = ReadNumbers(properties, name);
    if (stored.size() != 6 || !std::ranges::all_of(stored, [](double each) { return std::isfinite(each); })) return {};
    return PutPlace{{stored[0], stored[1], stored[2]}, {stored[3], stored[4], stored[5]}};
  }
  void Store(const QORIProperty_var& properties, const char* name) const {
    const auto& [a, b, c] = whenPut;
    const auto& [d, e, f] = whenDrawn;
    WriteNumbers(properties, name, {a, b, c, d, e, f});
  }
  // The one to go on from: where the line was put, unless the part is only as it was when the line was drawn last.
  template <class IsAlike>
  const Place& FindFormer(IsAlike isAlike) const {
    return !isAlike(whenPut) && isAlike(whenDrawn) ? whenDrawn : whenPut;
  }
  // Not so once the line was moved by something that doesn't keep these places.
  bool WasDrawnAt(double height) const { return std::abs(whenDrawn.height - height) < LengthTolerance; }

  Place whenPut, whenDrawn;
};
using PutOutside = PutPlace<PlaceOutside>;

// Beside such a line, no distance can be told to come back to: the part doesn't reach as far as the corners of its box.
bool IsLeaning(const QORMathVector2D& line) { return !line.IsParallel({1, 0}) && !line.IsParallel({0, 1}); }

std::optional<double> ReadLength(const QORIProperty_var& properties, const char* name) {
  double length = 0;
  return ReadProperty(properties, name, length) && std::isfinite(length) ? std::optional(length) : std::nullopt;
}

// From where to where the part reaches. None: the view shows none, or not all of it at its place. How far a detail
// shows it tells more of the frame.
std::optional<std::pair<double, double>> FindReach(const QORIView_var& view, const Heights& heights) {
  const QORIDftGenData_var data = view ? view->GetGenerationData() : nullptr;
  const QORIDrwResult_var result = view;
  if (!data || data->GetBreak() || data->GetDetail() || !result) return {};
  const QORIHlrView_var lines = result->GetHlrView();
  const std::unique_ptr<QOR2DBoundingBox> box(lines ? lines->GetBox() : nullptr);
  if (!box) return {};
  const double corners[] = {heights.Of({box->xmin, box->ymin}), heights.Of({box->xmin, box->ymax}),
                            heights.Of({box->xmax, box->ymin}), heights.Of({box->xmax, box->ymax})};
  const auto [low, high] = std::ranges::minmax(corners);
  return std::pair(low, high);
}

// Distance 0: the line runs beside the part, or nobody knows.
PlaceOutside FindPlace(const QORIView_var& view, const QORMathPoint2D& start, const Heights& heights) {
  const double height = heights.Of(start);
  const auto reach = FindReach(view, heights);
  if (!reach) return {0, height, 0};
  return {std::min(height - reach->first, 0.0) + std::max(height - reach->second, 0.0), height,
          reach->second - reach->first};
}

// ---- Giving way

struct OutsideLine {
  QORIDrwDimDimension_var dimension;
  QORIProperty_var properties;
  QORMathPoint2D start;
  QORMathVector2D outwards;
  double from = 0, to = 0;  // along the line
  double distance = 0;      // from the part
  double readable = 0;      // from the next line
  std::optional<double> ledTo;
  double way = 0;

  double GetHome() const { return distance - way; }
  bool IsBeside(const OutsideLine& other) const {
    return std::min(to, other.to) - std::max(from, other.from) > LengthTolerance;
  }
  // Whether the other line stands in front of this one, and this one has to make room for it.
  bool HasToClear(const OutsideLine& other) const {
    if (ledTo || other.way > 0 || !IsBeside(other)) return false;
    return other.ledTo ? distance > *other.ledTo : way > 0 && distance > other.distance;
  }
};

std::optional<OutsideLine> FindOutsideLine(const QORIView_var& view, const QORIDrwDimDimension_var& dimension) {
  OutsideLine line;
  line.dimension = dimension;
  line.properties = dimension;
  line.ledTo = ReadLength(line.properties, LedOutProperty);
  line.way = ReadLength(line.properties, WayProperty).value_or(0);
  const QORIDrwDimDimensionLine_var drawn = dimension->GetDimensionLine();
  double shift;
  int domain;
  if ((!line.ledTo && !PutOutside::Read(line.properties, OutsideProperty)) || !drawn ||
      !IsPlacedByElement(drawn->GetPositioning(shift, domain)) || QORDrwDimServices::DimensionInASystem(dimension))
    return {};
  QORMathPoint2D end;
  drawn->GetDimLinePoints(&line.start.x, &end.x, nullptr);
  if (line.start.DistanceTo(end) < LengthTolerance) return {};
  const Heights heights(end - line.start);
  const double distance = FindPlace(view, line.start, heights).distance;
  if (distance == 0) return {};
  line.outwards = distance < 0 ? -heights.across : QORMathVector2D(heights.across);
  line.distance = std::abs(distance);
  const QORMathVector2D along = Turned(heights.across);
  std::tie(line.from, line.to) =
      std::minmax({(line.start - QORMathPoint2D()) * along, (end - QORMathPoint2D()) * along});
  // Room for the value, and as much again.
  double size = 0, scale = 1, radians = 0;
  QORIDrwTextProperties_var(dimension)->GetFontSize(size);
  QORDftAnnotationToolBox::GetViewScaleForAnnotVisu(dimension, &scale, &radians);
  line.readable = scale > 0 ? 2 * size / scale : 0;
  return line;
}

// Of lines on one side of the part.
void GiveWay(const std::span<OutsideLine>& lines) {
  double given = 0, needed = 0, first = HUGE_VAL;
  for (const OutsideLine& line : lines) {
    given = std::max(given, line.way);
    if (line.ledTo) first = std::min(first, *line.ledTo);
    for (const OutsideLine& other : lines)
      if (line.HasToClear(other))
        needed = std::max(needed, other.distance + std::min(line.readable, line.GetHome()) - line.GetHome());
  }
  const double change = needed - given;
  for (const OutsideLine& line : lines) {
    if (line.ledTo) {
      if (*line.ledTo != line.distance) WriteProperty(line.properties, LedOutProperty, line.distance);
      continue;
    }
    const double way = change > 0 && line.distance > first ? line.way + change : std::max(line.way + change, 0.0);
    if (std::abs(way - line.way) < LengthTolerance) continue;
    line.dimension->MoveDimensionLine(line.start + (way - line.way) * line.outwards, DimSectorKept);
    if (way > 0) WriteProperty(line.properties, WayProperty, way);
  }
}

void ArrangeOutside(const QORBaseUnknown_var& object) {
  const QORIView_var view = object;
  if (!view || QORISpecObject_var(view)->IsNull()) return;
  const QORIDrwAnnotationHolder_var holder = view->GetAnnotationHolder();
  if (!holder) return;
  QORListValQORBaseUnknown_var members;
  holder->ListMembers("QORIDrwDimDimension", members);
  std::vector<OutsideLine> lines;
  for (const QORIDrwDimDimension_var dimension : members)
    if (dimension)
      if (std::optional<OutsideLine> line = FindOutsideLine(view, dimension)) lines.push_back(*std::move(line));
  for (auto side = lines.begin(); side != lines.end();) {
    const QORMathVector2D outwards = side->outwards;
    const auto end = std::partition(side, lines.end(), [&](const OutsideLine& line) {
      return line.outwards * outwards > 0 && line.outwards.IsParallel(outwards);
    });
    GiveWay({side, end});
    side = end;
  }
}

}  // namespace

// ---- Of one line

namespace {

// Whether an extension line begins outside of the part, on the side where the dimension line runs.
bool StandsOutside(QORAnnDescription& description, const Heights& heights, double distance, double endOfPart) {
  return std::ranges::any_of(std::initializer_list{description.Pt1LDR(), description.Pt2LDR()}, [&](const auto& foot) {
    // In single precision, as the display tells how far the part reaches.
    const double way = heights.Of({static_cast<float>(foot.x), static_cast<float>(foot.y)}) - endOfPart;
    return distance < 0 ? way < -LengthTolerance : way > LengthTolerance;
  });
}

// Distance 0, too, where the line only goes along with what stands outside itself.
PlaceOutside FindPlaceOf(const DimensionParts& parts, QORAnnDescription& description, const Heights& heights) {
  PlaceOutside place = FindPlace(parts.GetView(), description.Pt1LDC(), heights);
  if (StandsOutside(description, heights, place.distance, place.height - place.distance)) place.distance = 0;
  return place;
}

// In a detail, of a line whose element is cut off by the frame. What this hides may grow or shrink unseen: only the end
// that it shows takes the line along.
struct PlaceInDetail {
  // None: nothing is cut off.
  static std::optional<PlaceInDetail> Find(const DimensionParts& parts, const Heights& heights, double height) {
    const QORIDftGenData_var data = parts.GetView() ? parts.GetView()->GetGenerationData() : nullptr;
    double shift;
    int domain;
    const int mode = parts.line->GetPositioning(shift, domain);
    if (!data || !data->GetDetail() || data->GetBreak() || !IsPlacedByElement(mode)) return {};
    const QORIHlrView_var lines = QORIDrwResult_var(parts.GetView())->GetHlrView();
    const std::unique_ptr<QOR2DBoundingBox> box(lines ? lines->GetBox() : nullptr);
    MeasuredElement element(parts, mode == DimPosFirst ? 1 : 2);
    if (!box || FAILED(element.Measure(parts)) || !element.flat.GetObject() || element.flat.IsClosed()) return {};
    QORMathPoint2D ends[] = {element.flat.GetStartPoint(), element.flat.GetEndPoint()};
    const double way = heights.Of(ends[1]) - heights.Of(ends[0]);
    if (std::abs(way) < LengthTolerance) return {};  // it runs beside the line, which stays as far from it
    if (way < 0) std::swap(ends[0], ends[1]);
    PlaceInDetail place{NoEnd, 0, height};
    for (int i : {0, 1}) {
      const auto& [x, y] = ends[i];
      if (x < box->xmin - LengthTolerance || x > box->xmax + LengthTolerance || y < box->ymin - LengthTolerance ||
          y > box->ymax + LengthTolerance)
        continue;
      if (place.shown != NoEnd) return {};
      place.shown = i == 1 ? UpperEnd : LowerEnd;
      place.end = heights.Of(ends[i]);
    }
    return place;
  }

  static constexpr double LowerEnd = -1, NoEnd = 0, UpperEnd = 1, BothEnds = 2;  // as they are stored
  double shown;
  double end, height;
};
using PutInDetail = PutPlace<PlaceInDetail>;

void StorePlaceInDetail(const DimensionParts& parts, const Heights& heights, double height) {
  if (const auto place = PlaceInDetail::Find(parts, heights, height))
    PutInDetail{*place, *place}.Store(parts.properties, InDetailProperty);
  else
    parts.properties->RemoveProperty(GetDimName(InDetailProperty));
}

// Of a line that has gone from the old height to this one. Moved otherwise, it has been put anew.
void KeepPlaceInDetail(const DimensionParts& parts, const Heights& heights, double oldHeight, double height) {
  std::optional<PutInDetail> put = PutInDetail::Read(parts.properties, InDetailProperty);
  if (!put || !put->WasDrawnAt(oldHeight)) return StorePlaceInDetail(parts, heights, height);
  put->whenDrawn =
      PlaceInDetail::Find(parts, heights, height).value_or(PlaceInDetail{PlaceInDetail::BothEnds, 0, height});
  put->Store(parts.properties, InDetailProperty);
}

// How high the line has to stand now. None: no end that the detail shows takes it along.
std::optional<double> FindHeightInDetail(const DimensionParts& parts, const Heights& heights, double oldHeight,
                                         double height) {
  const auto put = PutInDetail::Read(parts.properties, InDetailProperty);
  if (!put || !put->WasDrawnAt(oldHeight)) return {};
  const auto place = PlaceInDetail::Find(parts, heights, height);
  if (!place) return {};
  const auto showsSameEnd = [&](const PlaceInDetail& former) { return former.shown == place->shown; };
  const PlaceInDetail& before = put->FindFormer(showsSameEnd);
  return showsSameEnd(before) ? std::optional(before.height + place->end - before.end) : std::nullopt;
}

}  // namespace

std::optional<QORMathPoint2D> FindPlaceOutside(const DimensionParts& parts, const StoredPoints& old,
                                               QORAnnDescription& description) {
  const QORMathVector2D oldLine = old.points[1] - old.points[0], now = description.Pt2LDC() - description.Pt1LDC();
  if (std::min(oldLine.Norm(), now.Norm()) < LengthTolerance || !oldLine.IsParallel(now)) return {};
  const Heights heights(now);
  const double oldHeight = heights.Of(old.points[0]), height = heights.Of(description.Pt1LDC());
  if (std::abs(height - oldHeight) < LengthTolerance) return {};  // its element hasn't moved it
  if (const std::optional<double> inDetail = FindHeightInDetail(parts, heights, oldHeight, height))
    return description.Pt1LDC() + (*inDetail - height) * heights.across;
  const auto put = PutOutside::Read(parts.properties, OutsideProperty);
  if (!put || !put->WasDrawnAt(oldHeight)) return {};
  const auto reach = FindReach(parts.GetView(), heights);
  if (!reach) return {};
  const double size = reach->second - reach->first;
  const PlaceOutside& before =
      put->FindFormer([size](const PlaceOutside& former) { return std::abs(former.size - size) <= LengthTolerance; });
  if (before.distance == 0) return {};
  const double end = before.distance < 0 ? reach->first : reach->second, place = end + before.distance;
  // Once the part has grown over it or away from it, the line only goes along with its element. But where that or the
  // end of the part has moved farther than the part has grown, this lies elsewhere, as its other hand does.
  const double growth = std::abs(size - before.size), shift = std::abs(place - before.height);
  const bool liesElsewhere =
      !IsLeaning(now) && std::max(std::abs(height - before.height), shift) > growth + LengthTolerance;
  if (growth > LengthTolerance && shift > LengthTolerance && !liesElsewhere) return {};
  if (StandsOutside(description, heights, before.distance, end)) return {};
  return description.Pt1LDC() + (place - height) * heights.across;
}

void StorePlaceOutside(const DimensionParts& parts, QORAnnDescription& description) {
  const QORMathVector2D along = description.Pt2LDC() - description.Pt1LDC();
  if (along.Norm() < LengthTolerance) return;
  const Heights heights(along);
  const PlaceOutside place = FindPlaceOf(parts, description, heights);
  if (place.distance != 0)
    PutOutside{IsLeaning(along) ? PlaceOutside() : place, place}.Store(parts.properties, OutsideProperty);
  else
    parts.properties->RemoveProperty(GetDimName(OutsideProperty));
  StorePlaceInDetail(parts, heights, place.height);
  for (const char* property : {LedOutProperty, WayProperty}) parts.properties->RemoveProperty(GetDimName(property));
}

void KeepPlaceOutside(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description) {
  const QORMathVector2D along = description.Pt2LDC() - description.Pt1LDC();
  if (along.Norm() < LengthTolerance) return;
  const Heights heights(along);
  const PlaceOutside place = FindPlaceOf(parts, description, heights);
  const double oldHeight = heights.Of(old.points[0]);
  KeepPlaceInDetail(parts, heights, oldHeight, place.height);
  if (const auto put = PutOutside::Read(parts.properties, OutsideProperty)) {
    const PlaceOutside& before = put->whenPut;
    const double shift = std::abs(place.height - place.distance - (before.height - before.distance));
    const bool hasPartMoved = place.distance != 0 && shift > std::abs(place.size - before.size) + LengthTolerance;
    const bool isPutAnew = before.distance == 0 || hasPartMoved || !put->WasDrawnAt(oldHeight);
    const PlaceOutside& whenPut = isPutAnew ? place : before;
    PutOutside{IsLeaning(along) ? PlaceOutside() : whenPut, place}.Store(parts.properties, OutsideProperty);
    return;
  }
  const std::optional<double> ledTo = ReadLength(parts.properties, LedOutProperty);
  const bool hasMoved = std::abs(place.height - oldHeight) > LengthTolerance;
  if (ledTo ? std::abs(*ledTo - std::abs(place.distance)) < LengthTolerance : place.distance == 0 || !hasMoved) return;
  if (place.distance == 0)
    parts.properties->RemoveProperty(LedOutProperty);
  else if (!ledTo)
    WriteProperty(parts.properties, LedOutProperty, 0.0);
  QORPostponed::Do(parts.GetView(), ArrangeOutside);
}

OthersReturn::OthersReturn(const QORIDrwDimDimension_var& removed) {
  // It has left its view already, but what it measures is still there.
  const QORICst_var constraint = removed->GetDimCst();
  if (constraint && ReadLength(removed, LedOutProperty)) view_ = GetViewOf(constraint);
}
OthersReturn::~OthersReturn() {
  if (view_) QORPostponed::Do(view_, ArrangeOutside);
}
