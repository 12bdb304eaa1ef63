#include "host/drawing/item_renewal.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>

#include "host/drawing/item_heirs.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view_data.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"

namespace {

// What an item stands for: a cell of the present bodies, or a curve of a feature.
struct Origin {
  const QORBaseUnknown* source;
  QORUnicodeString curveName;
  const QORFeature* product;
  const QORFeature* element;
  int side;

  explicit Origin(const QORViewLine& line)
      : Origin(QORGetFirstPiece(line.shown.cell), line.feature, line.curveName, line.source->product, line.element,
               line.shown.side) {}
  Origin(const QORCell_var& cell, const QORFields& item)
      : Origin(cell, item.GetObject("Feature"), item.GetText("CurveName"), item.GetObject("Product"),
               item.GetObject("GeneratingElement"), item.GetInt("Side")) {}
  // Whichever line of a section's profile cuts it.
  Origin InAnyCut() const {
    Origin origin = *this;
    origin.element = nullptr;
    return origin;
  }
  friend bool operator==(const Origin&, const Origin&) = default;

 private:
  Origin(const QORCell_var& cell, const QORBaseUnknown_var& feature, const QORUnicodeString& curveName,
         const QORBaseUnknown_var& product, const QORBaseUnknown_var& element, int side)
      : source(cell ? static_cast<const QORBaseUnknown*>(cell) : QORFeature::Of(feature)),
        curveName(curveName),
        product(QORFeature::Of(product)),
        element(QORFeature::Of(element)),
        side(side) {}
};
struct HashOrigin {
  std::size_t operator()(const Origin& origin) const {
    std::size_t hash = std::hash<QORUnicodeString>()(origin.curveName);
    for (const void* each : {static_cast<const void*>(origin.source), static_cast<const void*>(origin.product),
                             static_cast<const void*>(origin.element)})
      hash = hash * 31 + std::hash<const void*>()(each);
    return hash * 31 + origin.side;
  }
};

// What a section cuts meets at its corners. So a piece of a face is known by the faces on both sides of it, however far
// all of them have moved, and whatever has come beside them.
class CutCorners {
 public:
  using Neighbours = std::set<const QORCell*>;

  void Add(const QORPCurve_var& cut, const QORCell_var& face) {
    for (const Corner& corner : ListCorners(cut)) faces_[corner].insert(face);
  }
  // Empty: it ends where the view does, or wasn't there itself. A face that is gone is null, as no present one is.
  Neighbours FindBeside(const QORPCurve_var& cut, const QORCell_var& face) const {
    Neighbours beside;
    for (const Corner& corner : ListCorners(cut)) {
      const auto found = faces_.find(corner);
      Neighbours others = found == faces_.end() ? Neighbours() : found->second;
      others.erase(face);
      if (others.empty()) return {};
      beside.merge(others);
    }
    return beside;
  }

 private:
  using Corner = std::pair<long long, long long>;

  static std::vector<Corner> ListCorners(const QORPCurve_var& cut) {
    std::vector<Corner> corners;
    for (const QORCrvParam& end : {cut->GetLimits().GetLow(), cut->GetLimits().GetHigh()}) {
      const QORMathPoint2D place = cut->EvalUV(end);
      constexpr double near = GetDrwTolerance(DrwLength);
      corners.emplace_back(std::llround(place.x / near), std::llround(place.y / near));
    }
    return corners;
  }

  std::map<Corner, Neighbours> faces_;
};

class Renewal {
 public:
  explicit Renewal(const QORFields& view)
      : view_(view),
        plane_(QORGetPlane(view.GetObject("Generation"))),
        shapes_(QORIDrwAccessContainer_var(view.Record().GetContainer())->GetGeoFactory(), plane_) {}

  QORRenewedItems Run(const QORKnownItems& items, const QORKnownItems& lost, const std::vector<QORViewLine>& lines) {
    for (const QORKnownItem& each : items) {
      Sort(each);
      if (const QORPCurve_var cut = FindCut(each)) {
        before_.Add(cut, each.cell);
        renewed_.cutAt.emplace(each.item, QORGetMiddle(cut));
      }
    }
    for (const QORViewLine& each : lines)
      if (each.element && each.shown.curve) now_.Add(each.shown.curve, QORGetFirstPiece(each.shown.cell));
    for (const QORKnownItem& each : lost) {
      renewed_.lost.insert(each.item);
      Sort(each);
    }
    std::unordered_map<Origin, std::vector<const QORViewLine*>, HashOrigin> wanted;
    std::vector<Origin> order;
    for (const QORViewLine& line : lines) {
      const Origin origin(line);
      auto& same = wanted[origin];
      if (same.empty()) order.push_back(origin);
      same.push_back(&line);
    }
    for (const Origin& origin : order) {
      Origin opposite = origin;
      opposite.side = -origin.side;
      if (!IsKnown(origin) && !wanted.contains(opposite)) ChangeSides(origin, opposite);
    }
    for (const Origin& origin : order) Renew(origin, std::move(old_[origin]), std::move(wanted[origin]));
    for (const auto& [origin, rest] : old_) LeaveOut(origin, rest);
    QORFollowItems(renewed_);
    for (const QORKnownItem& each : renewed_.gone) Drop(each.item);
    return std::move(renewed_);
  }

 private:
  using Lines = std::vector<const QORViewLine*>;

  // The view may show the cell again, or undo bring it back: what is tied to its item follows it then. So the item is
  // put aside, unless nothing is, and a step brings back the item as well.
  void Drop(const QORVar<QORFeature>& item) {
    const bool wasLost = renewed_.lost.contains(item);
    renewed_.areOthers |= !wasLost;
    if (!QORDftModelToolbox::IsUsed(item) && QORSpecObjServices::GetCurrentTransaction(item)) {
      QORDftModelToolbox::DeleteSpec(item);
      return;
    }
    if (wasLost) return;
    QORItemShape nothing;
    nothing.piece = QORGetPieceNumber(item);
    QORSetItemShape(item, nothing);
    item->MoveTo("Items", view_.Record(), "Lost");
  }
  void TakeBack(const QORVar<QORFeature>& item) {
    if (!renewed_.lost.erase(item)) return;
    item->MoveTo("Lost", view_.Record(), "Items");
    renewed_.areOthers = true;
  }

  void Sort(const QORKnownItem& item) {
    const QORFields fields(item.item);
    const bool isOfFeature = fields.IsValued("Feature");
    if (!isOfFeature && !fields.IsValued("Cell"))
      renewed_.present.push_back(item);  // it was not made here
    else if (!isOfFeature && !item.cell)
      renewed_.gone.push_back(item);
    else
      old_[Origin(item.cell, fields)].push_back(item);
  }

  // What its view has left out before anything was tied to it is as good as never seen.
  bool IsKnown(const Origin& origin) const {
    const auto found = old_.find(origin);
    return found != old_.end() && std::ranges::any_of(found->second, [this](const QORKnownItem& each) {
             return !renewed_.lost.contains(each.item) || QORDftModelToolbox::IsUsed(each.item);
           });
  }
  // A face that is round on one side alone, such as the end of a slot, has one outline, wherever that is seen. So has
  // one of which a half section shows one side, also when its profile was drawn the other way round.
  void ChangeSides(const Origin& a, const Origin& b) {
    auto first = old_.extract(a), second = old_.extract(b);
    const auto change = [this](auto& outline, const Origin& to) {
      if (outline.empty()) return;
      for (const QORKnownItem& each : outline.mapped()) QORFields(each.item).SetInt("Side", to.side);
      outline.key() = to;
      old_.insert(std::move(outline));
    };
    change(first, b);
    change(second, a);
  }

  QORRenewedItems::Pieces& GetPieces(const Origin& origin) {
    const auto [place, isNew] = places_.try_emplace(origin.InAnyCut(), renewed_.pieces.size());
    return isNew ? renewed_.pieces.emplace_back() : renewed_.pieces[place->second];
  }
  void LeaveOut(const Origin& origin, const QORKnownItems& items) {
    std::ranges::copy(items, std::back_inserter(renewed_.gone));
    std::ranges::copy(items, std::back_inserter(GetPieces(origin).gone));
  }

  // Null: no section shows it.
  static QORPCurve_var FindCut(const QORKnownItem& item) {
    const QORItemShape* shape = QORGetItemShape(item.item);
    return shape && QORFields(item.item).IsValued("GeneratingElement") ? shape->geometry.Get() : QORGeometry_var();
  }
  // Of a face that a section cuts into several pieces, or has done so.
  void MatchBetweenSameFaces(QORKnownItems& items, Lines& lines) {
    const bool areSeveral = items.size() > 1 || lines.size() > 1;
    if (items.empty() || lines.empty() || !lines[0]->element || !areSeveral) return;
    struct Pieces {
      std::vector<QORKnownItem*> before;
      Lines now;
    };
    std::map<CutCorners::Neighbours, Pieces> between;
    for (QORKnownItem& each : items)
      if (const QORPCurve_var cut = FindCut(each)) between[before_.FindBeside(cut, each.cell)].before.push_back(&each);
    for (const QORViewLine* each : lines)
      if (const QORPCurve_var& cut = each->shown.curve)
        between[now_.FindBeside(cut, QORGetFirstPiece(each->shown.cell))].now.push_back(each);
    std::set<std::pair<const QORFeature*, const QORViewLine*>> same;
    for (const auto& [neighbours, pieces] : between) {
      if (neighbours.empty() || pieces.before.size() != 1 || pieces.now.size() != 1) continue;
      pieces.before[0]->isSurePiece = true;
      same.emplace(pieces.before[0]->item, pieces.now[0]);
    }
    Match(items, lines, [&same](const QORKnownItem& item, const QORViewLine& line) {
      return same.contains({item.item, &line});
    });
  }

  // Of several pieces, those that a section cuts between the same faces as before keep their items. Each other one
  // does so by its number, where a detail may leave some out. Else those that stay where they are keep theirs, then
  // those that keep one end, then those that lie where they did and have got other ends; the others follow in their
  // order.
  void Renew(const Origin& origin, QORKnownItems items, Lines lines) {
    const std::size_t before = renewed_.present.size();
    MatchBetweenSameFaces(items, lines);
    Match(items, lines, IsSamePiece);
    if ((lines.size() > 1 || items.size() > 1) && !PutInOrder(items, lines)) {
      Match(items, lines, [this](const QORKnownItem& item, const QORViewLine& line) { return Shows(item, line); });
      Match(items, lines, Fits<&QORItemShape::SharesEnd>);
      Match(items, lines, Fits<&QORItemShape::LiesAtAngle>);
      Match(items, lines, Fits<&QORItemShape::LiesAt>);
    }
    Match(items, lines, [](const auto& item, const auto& line) { return !IsOtherPiece(item, line); });
    LeaveOut(origin, items);
    if (!lines.empty()) {
      const QORViewLine& first = *lines[0];
      const QORIBRepAccess_var access =
          first.feature ? nullptr : QORBRepDecodeCellInBody(first.shown.cell, first.source->body);
      for (const QORViewLine* line : lines) Make(*line, access);
    }
    std::copy(renewed_.present.begin() + before, renewed_.present.end(), std::back_inserter(GetPieces(origin).present));
  }

  // Only the pieces of a straight line have one. True: each is the one at its place. So it is when the line has got
  // other ends and still as many pieces, though one may lie now where another was.
  bool PutInOrder(QORKnownItems& items, Lines& lines) const {
    const auto isLost = [this](const QORKnownItem& each) { return renewed_.lost.contains(each.item); };
    std::ranges::subrange present(items.begin(), std::ranges::find_if(items, isLost));
    if (present.size() < 2 || lines.size() < 2) return false;
    if (!SortAlongLine(present, [](const QORKnownItem& each) { return FindMiddle(each); }) ||
        !SortAlongLine(lines, [this](const QORViewLine* each) { return QORFindMiddle(each->shown.curve, plane_); }))
      return false;
    if (present.size() != lines.size()) {
      PutMiddleLast(present, lines.size());
      PutMiddleLast(lines, present.size());
      return false;
    }
    const QORViewLine &first = *lines.front(), &last = *lines.back();
    const bool isWhole = !first.shown.wholeEnds && !last.shown.wholeEnds;  // else the view ends there, not the line
    constexpr auto sharesEnd = Fits<&QORItemShape::SharesEnd>;
    return isWhole && !(sharesEnd(present.front(), first) && sharesEnd(present.back(), last));
  }
  // Those at the ends are still there when others have come or gone: a groove in the end of a turned part does so on
  // both sides of its axis.
  template <class Pieces>
  static void PutMiddleLast(Pieces& pieces, std::size_t count) {
    if (pieces.size() > count) std::rotate(pieces.begin() + (count + 1) / 2, pieces.end() - count / 2, pieces.end());
  }
  static bool IsSamePiece(const QORKnownItem& item, const QORViewLine& line) {
    return line.shown.piece.count > 0 && QORGetPieceNumber(item.item) == line.shown.piece;
  }
  static bool IsOtherPiece(const QORKnownItem& item, const QORViewLine& line) {
    const auto [number, count] = QORGetPieceNumber(item.item);
    return count > 0 && count == line.shown.piece.count && number != line.shown.piece.number;
  }
  template <auto fits>  // a question of QORItemShape
  static bool Fits(const QORKnownItem& item, const QORViewLine& line) {
    const QORItemShape* shape = QORGetItemShape(item.item);
    return shape && (shape->*fits)(line.shown);
  }

  static std::optional<QORMathPoint> FindMiddle(const QORKnownItem& item) {
    const QORItemShape* shape = QORGetItemShape(item.item);
    const QORPLine_var line = shape ? shape->geometry.Get() : QORGeometry_var();
    return line ? QORFindMiddle(line, line->GetSupport()->GetPlane()) : std::nullopt;
  }
  // As they lie in space: a face that was drawn from its other end has them the other way round. False: not all of them
  // are straight.
  template <class Pieces, class Find>
  static bool SortAlongLine(Pieces& pieces, const Find& findMiddle) {
    const auto isStraight = [&](const auto& each) { return findMiddle(each).has_value(); };
    if (!std::ranges::all_of(pieces, isStraight)) return false;
    std::ranges::stable_sort(pieces, QORLiesBefore, findMiddle);
    return true;
  }

  template <class Fits>
  void Match(QORKnownItems& items, Lines& lines, const Fits& fits) {
    std::erase_if(lines, [&](const QORViewLine* line) {
      const auto found = std::find_if(items.begin(), items.end(), [&](const QORKnownItem& each) {
        return each.item->IsAKindOf(QORGetItemType(line->shown)) && fits(each, *line);
      });
      if (found == items.end()) return false;
      if (renewed_.lost.contains(found->item)) renewed_.come.push_back(*found);
      TakeBack(found->item);
      if (!Shows(*found, *line) || QORGetPieceNumber(found->item) != line->shown.piece)
        QORSetItemShape(found->item, shapes_.Make(line->shown));
      QORFields(found->item).SetInt("ShowMode", line->shown.isSmooth);
      renewed_.present.push_back(*found);
      items.erase(found);
      return true;
    });
  }

  bool Shows(const QORKnownItem& item, const QORViewLine& line) const {
    const QORItemShape* shape = QORGetItemShape(item.item);
    return shape && shape->Shows(line.shown, plane_);
  }

  void Make(const QORViewLine& line, const QORIBRepAccess_var& access) {
    const QORISpecObject_var item = view_.Make("Items", QORGetItemType(line.shown));
    const QORFields fields(item);
    fields.SetObject("Product", line.source->product);
    if (access) fields.SetObject("Cell", access);
    if (line.feature) {
      fields.SetObject("Feature", line.feature);
      fields.SetText("CurveName", line.curveName);
    }
    if (line.element) fields.SetObject("GeneratingElement", line.element);
    fields.SetInt("Side", line.shown.side);
    fields.SetInt("ShowMode", line.shown.isSmooth);
    QORSetItemShape(item, shapes_.Make(line.shown));
    renewed_.present.push_back({QORFeature::Of(item), access, QORGetFirstPiece(line.shown.cell)});
    renewed_.come.push_back(renewed_.present.back());
    renewed_.areOthers = true;
  }

  QORFields view_;
  QORMathPlane plane_;
  QORItemShapes shapes_;
  std::unordered_map<Origin, QORKnownItems, HashOrigin> old_;
  std::unordered_map<Origin, std::size_t, HashOrigin> places_;  // of their pieces
  QORRenewedItems renewed_;
  CutCorners before_, now_;
};

}  // namespace

QORRenewedItems QORRenewItems(const QORFields& view, const QORKnownItems& items, const QORKnownItems& lost,
                              const std::vector<QORViewLine>& lines) {
  return Renewal(view).Run(items, lost, lines);
}
