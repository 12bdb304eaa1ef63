#include "host/drawing/item_heirs.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <string>
#include <utility>

#include "host/drawing/heirs.h"
#include "host/drawing/item_index.h"
#include "host/drawing/item_places.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"
#include "host/modeler/geometry.h"
#include "host/part/brep_access.h"
#include "host/part/edited_profile.h"

namespace {

class Heirs {
 public:
  explicit Heirs(const QORRenewedItems& items) : items_(items) {}

  void Follow() const {
    for (const QORRenewedItems::Pieces& each : items_.pieces) HandOver(each);
    for (const QORKnownItem& each : items_.gone) {
      HandToOtherKind(each);
      HandToCoinciding(each);
      HandToNeighbours(each);
      FollowPieces(each, true);
      QORFollowPart(each.item);  // it may show in its rims, or have done so until now
    }
    FollowSteps();
    FollowCorners();
    for (const QORKnownItem& each : items_.present) {
      PartAgain(each);
      if (each.access) QORFollowPart(each.item);
      FollowPieces(each, false);
    }
    FollowFlatFaces();
  }

 private:
  void HandOver(const QORRenewedItems::Pieces& pieces) const {
    if (pieces.present.empty() || pieces.present.size() + pieces.gone.size() < 2) return;
    std::vector<QORBaseUnknown_var> present;
    for (const QORKnownItem& each : pieces.present) present.emplace_back(each.item);
    const auto wasThere = [this](const QORKnownItem& each) { return !items_.lost.contains(each.item); };
    const bool hasGrown = std::ranges::any_of(
        pieces.gone, [&](const QORKnownItem& each) { return wasThere(each) && !QORFindWholeEnds(each.item); });
    const bool areOfOthers = std::ranges::any_of(pieces.gone, [&](const QORKnownItem& each) {
      return wasThere(each) && each.access && !each.access->IsLike(pieces.present[0].access);
    });
    const QOREnds ends = areOfOthers ? QOREnds::Others : QOREnds::Same;
    if (hasGrown)
      for (const QORKnownItem& each : pieces.present)
        if (!each.isSurePiece) QORStayInPlace(each.item, ends);
    // Another line of the section's profile cuts it now.
    const bool isCutAnew =
        present.size() == 1 && HasCome(pieces.present[0]) && std::ranges::count_if(pieces.gone, wasThere) == 1;
    for (const QORKnownItem& each : pieces.gone) {
      const auto isLikeIt = [&each](const QORKnownItem& one) { return AreOfOneKind(one, each); };
      if (std::ranges::none_of(pieces.present, isLikeIt)) continue;  // see HandToOtherKind
      if (IsLeftOut(each, pieces.present[0])) continue;
      if (each.access && each.access->ListCells().Size() > 1) continue;  // see FollowPieces
      if (isCutAnew) {
        QORHandOverAsItIs(each.item, present);
        continue;
      }
      if (QORDftModelToolbox::IsUsed(each.item)) RememberGrown(present, each.item);
      QORHandOver(each.item, present, ends);
    }
    for (const QORKnownItem& each : pieces.present) {
      if (each.isSurePiece)
        QORGoAlongWithPiece(each.item);
      else
        QORHandOver(each.item, present, ends);
    }
  }

  // The part still has that piece, outside of the detail.
  static bool IsLeftOut(const QORKnownItem& gone, const QORKnownItem& present) {
    const int count = QORGetPieceNumber(gone.item).count;
    return count > 0 && count == QORGetPieceNumber(present.item).count;
  }
  bool HasCome(const QORKnownItem& item) const {
    return std::ranges::find(items_.come, item.item, &QORKnownItem::item) != items_.come.end();
  }
  static bool AreOfOneKind(const QORKnownItem& a, const QORKnownItem& b) {
    return a.item->GetMetaObject() == b.item->GetMetaObject();
  }
  // The product, and what generated the item of that.
  using Component = std::pair<const QORFeature*, const QORFeature*>;
  static Component FindComponent(const QORKnownItem& item) {
    const QORFields fields(item.item);
    const QORBaseUnknown_var product = fields.GetObject("Product"), element = fields.GetObject("GeneratingElement");
    return {QORFeature::Of(product), QORFeature::Of(element)};
  }
  // Seen from elsewhere, an edge shows as a point, a rim as a line, and both sides of a shaft as the ellipse of its
  // cut.
  void HandToOtherKind(const QORKnownItem& item) const {
    if (!item.cell || !QORDftModelToolbox::IsUsed(item.item)) return;
    std::vector<QORBaseUnknown_var> present;
    for (const QORKnownItem& each : items_.present) {
      if (each.cell != item.cell || FindComponent(each) != FindComponent(item)) continue;
      if (AreOfOneKind(each, item)) return;
      present.emplace_back(each.item);
    }
    QORHandOverAsItIs(item.item, present);
  }

  // A rounding and the side beside it have shown as lines that coincide, as they were cut where one goes over into the
  // other. One of them is left.
  void HandToCoinciding(const QORKnownItem& item) const {
    const auto place = items_.cutAt.find(item.item);
    if (place == items_.cutAt.end() || !QORDftModelToolbox::IsUsed(item.item)) return;
    std::vector<QORBaseUnknown_var> present;
    for (const QORKnownItem& each : items_.present) {
      const auto other = items_.cutAt.find(each.item);
      if (other != items_.cutAt.end() && other->second.DistanceTo(place->second) < GetDrwTolerance(DrwLength) &&
          FindComponent(each) == FindComponent(item))
        present.emplace_back(each.item);
    }
    QORHandOverAsItIs(item.item, present);
  }

  // A section has been made or deleted.
  void HandToNeighbours(const QORKnownItem& item) const {
    if (!item.cell || !QORDftModelToolbox::IsUsed(item.item)) return;
    std::vector<QORCell_var> neighbours = QORListNeighbours(item.cell);
    std::ranges::transform(neighbours, neighbours.begin(), QORGetFirstPiece);
    const bool isFace = QORFace_var(item.cell) != nullptr;
    std::vector<QORBaseUnknown_var> present;
    for (const QORKnownItem& each : items_.present) {
      if (!AreOfOneKind(each, item) || std::ranges::find(neighbours, each.cell) == neighbours.end()) continue;
      const auto [product, cutBy] = FindComponent(each);
      if (product == FindComponent(item).first && (isFace || cutBy)) present.emplace_back(each.item);
    }
    QORHandToNeighbours(item.item, present);
  }

  // Where two faces have come to lie flush, one line shows the edges of both.
  static void RememberGrown(const std::vector<QORBaseUnknown_var>& present, const QORBaseUnknown_var& gone) {
    for (const QORBaseUnknown_var& item : present) {
      const QORFields fields(item);
      const std::vector<QORBaseUnknown_var> known = fields.GetObjects("GrownWith");
      if (std::ranges::find(known, gone) == known.end()) fields.Append("GrownWith", gone);
    }
  }
  // And once they don't, each has its own again.
  void PartAgain(const QORKnownItem& item) const {
    const QORFields fields(item.item);
    if (!fields.IsValued("GrownWith")) return;
    const std::vector<QORBaseUnknown_var> grown = fields.GetObjects("GrownWith");
    std::vector<QORBaseUnknown_var> apart{item.item};
    for (const QORKnownItem& each : items_.present)
      if (std::ranges::find(grown, QORBaseUnknown_var(each.item)) != grown.end()) apart.emplace_back(each.item);
    if (apart.size() < 2) return;
    fields.Unset("GrownWith");
    for (const QORBaseUnknown_var& each : grown)
      if (std::ranges::find(apart, each) == apart.end()) fields.Append("GrownWith", each);
    QORStayInPlace(item.item, QOREnds::Others);
    QORHandOver(item.item, apart, QOREnds::Others);
  }

  // An edge or face that was cut has become several, of which its item shows one, or none where that has no such
  // outline. Faces that lay flush have parted, and each has its own line again. And a piece whose ends are both gone
  // can't be told from others any more: its place tells where it is. An item that is gone has its pieces in those of
  // others.
  void FollowPieces(const QORKnownItem& item, bool isGone) const {
    const bool isUsed = QORDftModelToolbox::IsUsed(item.item);
    if (!item.access || !(isUsed || HasGone(item))) return;
    QORListValQORBaseUnknown_var cells = item.access->ListCells();
    if (cells.Size() == 1) return;
    const bool isCut = cells.Size() > 0;
    if (const auto parted = item.access->ListParted(); parted.Size() || !isCut) cells = parted;
    const QORHeirs heirs = cells.Size() ? QORHeirs::AtPlaceOrNearest : QORHeirs::AtPlace;
    if (!cells.Size()) cells = item.access->ListPieces();
    if (cells.Size() == 0 || (!isCut && !std::ranges::all_of(cells, IsInOneLine))) return;
    const QORFields fields(item.item);
    std::vector<QORBaseUnknown_var> pieces;
    for (const QORKnownItem& each : items_.present) {
      const QORFields piece(each.item);
      if (each.cell && cells.Locate(each.cell) && piece.GetObject("Product") == fields.GetObject("Product") &&
          piece.GetInt("Side") == fields.GetInt("Side"))
        pieces.emplace_back(each.item);
    }
    if (HasGone(item))
      GrowTogether(item.item, pieces);
    else if (isGone)
      GrowTogether(item.item, ListAtPlaceOf(item.item, pieces));
    if (isUsed) QORHandOver(item.item, pieces, isCut && !isGone ? QOREnds::Same : QOREnds::Others, heirs);
  }
  // Those that run where the view has shown the one that is gone: other pieces have nothing to do with it.
  static std::vector<QORBaseUnknown_var> ListAtPlaceOf(const QORISpecObject_var& gone,
                                                       std::vector<QORBaseUnknown_var> pieces) {
    const QORItemShape* const shape = QORGetItemShape(gone);
    const QORPCurve_var curve = shape ? shape->geometry.Get() : QORGeometry_var();
    if (!curve) return {};
    std::erase_if(pieces, [middle = QORGetMiddle(curve)](const QORBaseUnknown_var& each) {
      return QORGetDistance(each, middle) > GetDrwTolerance(DrwLength);
    });
    return pieces;
  }
  // What is tied to either stays at its place, and finds its own line again once they part.
  static void GrowTogether(const QORISpecObject_var& gone, std::vector<QORBaseUnknown_var> present) {
    const auto isUnused = [](const QORBaseUnknown_var& each) { return !QORDftModelToolbox::IsUsed(each); };
    if (isUnused(gone)) std::erase_if(present, isUnused);
    for (const QORBaseUnknown_var& each : present) QORStayInPlace(each, QOREnds::Others);
    RememberGrown(present, gone);
  }
  // Two flat faces meet in one line, and steps of a shaft in one circle. Other faces may meet in several places.
  static bool IsInOneLine(const QORBaseUnknown_var& cell) {
    const QOREdge_var edge = cell;
    if (!edge) return QORFace_var(cell) != nullptr;
    QORListValQORBaseUnknown_var faces;
    edge->ListBoundedCells(nullptr, faces);
    const bool isCircle = QORCircle_var(edge->GetCurve()) != nullptr;
    return std::ranges::all_of(faces, [isCircle](const QORFace_var face) {
      const QORSurface_var surface = face->GetSurface();
      return QORPlane_var(surface) || (isCircle && (QORCylinder_var(surface) || QORCone_var(surface)));
    });
  }

  // Two faces that met in an edge have got a bevel or another step between them, or have lost it. What was tied to the
  // edges that are gone goes on at those that have come in their place. So it does at corners, and at the rim of a hole
  // that ends elsewhere now.
  void FollowSteps() const {
    QORKnownItems tied = ListGoneInUse();
    std::erase_if(tied, [this](const QORKnownItem& each) { return MeetElsewhere(each); });
    if (tied.empty()) return;
    std::map<Face, Faces> bared;  // by the face that is gone: those that have lost an edge with it
    std::set<Faces> met;          // those of an edge before: what has only parted it was no step between them
    for (const QORKnownItem& each : items_.gone) {
      if (!HasGone(each)) continue;
      const Faces gone = ListGoneFaces(each);
      for (const Face& face : gone) bared[face].merge(ListFaces(each));
      if (gone.empty()) met.insert(ListFaces(each));
    }
    std::vector<Line> come;  // edges: an outline lies on a single face
    for (const QORKnownItem& each : items_.come)
      if (Faces faces = each.access ? ListFaces(each) : Faces(); faces.size() > 1)
        come.push_back({each, std::move(faces)});
    for (const QORKnownItem& item : tied) {
      const Faces before = ListFaces(item);
      Faces beyond;
      for (const Face& gone : ListGoneFaces(item)) beyond.insert(bared[gone].begin(), bared[gone].end());
      std::vector<Line> heirs;
      std::ranges::copy_if(come, std::back_inserter(heirs), [&](const Line& each) {
        if (IsOutline(item)) return std::ranges::includes(beyond, each.faces);  // where a rounding was
        return IsNewEdgeOf(before, beyond, met, each) &&
               each.item.access->GetImpl()->GetMetaObject() == item.access->GetImpl()->GetMetaObject();
      });
      // A face that is seen as a line goes on as that, however far it has moved. The other edge of its bevel may lie
      // nearer to where it was.
      const auto showsFace = [&before](const Line& each) { return ShowsAnyAsLine(before, each.item); };
      if (std::ranges::any_of(heirs, showsFace)) std::erase_if(heirs, std::not_fn(showsFace));
      std::vector<QORBaseUnknown_var> present;
      for (const Line& each : heirs) present.emplace_back(each.item.item);
      QORHandToNearest(item.item, present, ListSure(heirs, before));
    }
  }
  using Face = std::pair<Component, std::string>;  // by its name, which its pieces share
  using Faces = std::set<Face>;
  struct Line {
    QORKnownItem item;
    Faces faces;
  };
  // A face that goes over into others shows no edges there, but its own outline.
  static bool IsOutline(const QORKnownItem& item) { return item.access->IsAKindOf("QORRSurImpl") != 0; }
  // It has one of the faces that are left of an edge, and another one: a step that has come between them, or what was
  // beyond the step that is gone.
  static bool IsNewEdgeOf(const Faces& before, const Faces& beyond, const std::set<Faces>& met, const Line& line) {
    std::vector<Face> others;
    std::ranges::set_difference(line.faces, before, std::back_inserter(others));
    if (others.size() != 1) return false;
    const bool isWhole = before.size() > 1;  // both faces are still there
    return isWhole || (!met.contains(line.faces) && (beyond.contains(others[0]) || IsRimOf(before, others[0], line)));
  }
  // Whether the wall, the only face that is left of an edge, was cut into the other one, or built on it. A blind hole
  // goes through now, or has lost the rebate around it, and the other face has a rim of it there.
  static bool IsRimOf(const Faces& wall, const Face& other, const Line& line) {
    const std::string& name = wall.begin()->second;
    return QORFaceName(name).feature > QORFaceName(other.second).feature && !IsHoleIn(name, line);
  }
  // The floor of a rebate is no wall: of the holes in it, one that has come is no heir of another one.
  static bool IsHoleIn(const std::string& face, const Line& line) {
    const QORCell_var& edge = line.item.cell;
    return std::ranges::any_of(line.item.access->ListFaces(), [&](const QORFace_var each) {
      constexpr int outerLoop = 1;
      QORListValQORBaseUnknown_var outline;
      each->ListLoopEdges(outerLoop, outline);
      return each->GetLabel() == face && each->ListEdges().Locate(edge) && !outline.Locate(edge);
    });
  }
  // Of those that have the same of the faces before, a single one lies there. Several may lie anywhere on them.
  static std::vector<QORBaseUnknown_var> ListSure(const std::vector<Line>& heirs, const Faces& before) {
    std::map<Faces, std::vector<QORBaseUnknown_var>> ofFaces;
    for (const Line& each : heirs) {
      Faces still;
      std::ranges::set_intersection(each.faces, before, std::inserter(still, still.end()));
      ofFaces[still].emplace_back(each.item.item);
    }
    std::vector<QORBaseUnknown_var> sure;
    for (const auto& [faces, edges] : ofFaces)
      if (edges.size() == 1) sure.push_back(edges[0]);
    return sure;
  }
  static Faces ListFaces(const QORKnownItem& item) {
    const Component component = FindComponent(item);
    Faces faces;
    for (const QORFace_var face : item.access->ListFaces()) faces.emplace(component, face->GetLabel());
    return faces;
  }
  // Those on which the item lies, and which its view shows from the edge.
  static Faces ListFacesSeenAsLine(const QORKnownItem& item) {
    const QORMathVector toReader = QORFindViewInPart(item.item).GetNormal();
    const Component component = FindComponent(item);
    Faces faces;
    for (const QORFace_var face : item.access->ListFaces())
      if (IsSeenAsLine(face->GetSurface(), toReader)) faces.emplace(component, face->GetLabel());
    return faces;
  }
  // A flat face from its edge, and a cylinder along its axis.
  static bool IsSeenAsLine(const QORElementarySurface_var& surface, const QORMathVector& toReader) {
    if (QORPlane_var(surface)) return surface->GetAxis().GetThirdDirection().IsOrthogonal(toReader);
    return QORCylinder_var(surface) && surface->GetAxis().GetThirdDirection().IsParallel(toReader);
  }
  static bool ShowsAnyAsLine(const Faces& faces, const QORKnownItem& item) {
    return std::ranges::any_of(ListFacesSeenAsLine(item), [&](const Face& each) { return faces.contains(each); });
  }
  static Faces ListGoneFaces(const QORKnownItem& item) {
    const Component component = FindComponent(item);
    Faces faces;
    for (const std::string& name : item.access->ListGoneFaces()) faces.emplace(component, name);
    return faces;
  }
  bool HasGone(const QORKnownItem& item) const { return item.access && !item.cell && !items_.lost.contains(item.item); }
  // Those to which something is still tied.
  QORKnownItems ListGoneInUse() const {
    QORKnownItems used;
    std::ranges::copy_if(items_.gone, std::back_inserter(used), [this](const QORKnownItem& each) {
      return HasGone(each) && QORDftModelToolbox::IsUsed(each.item);
    });
    return used;
  }
  static bool MeetElsewhere(const QORKnownItem& item) { return item.access->ListPieces().Size() > 0; }

  // A point was put into an outline or left out of it, and the side beside a corner drawn anew: the corner is still
  // there, where the other side has lost one edge and got one.
  void FollowCorners() const {
    QORKnownItems gone;
    std::ranges::copy_if(items_.gone, std::back_inserter(gone), [this](const auto& each) { return HasGone(each); });
    const auto isUsed = [](const QORKnownItem& each) { return QORDftModelToolbox::IsUsed(each.item); };
    if (std::ranges::none_of(gone, isUsed)) return;
    const EdgesOfFaces lost = ListOwnEdges(gone), got = ListOwnEdges(items_.come);
    for (const auto& [face, edges] : lost) {
      const auto present = got.find(face);
      if (edges.size() != 1 || present == got.end() || present->second.size() != 1) continue;
      const QORKnownItem &corner = edges[0], &heir = present->second[0];
      if (isUsed(corner) && IsOfOutline(heir)) QORHandToNearest(corner.item, {heir.item}, {heir.item});
    }
  }
  using EdgesOfFaces = std::map<Face, QORKnownItems>;
  // Those between two faces of one feature, which may have lost one of them: holes and bosses have nothing to do with
  // its outline.
  static EdgesOfFaces ListOwnEdges(const QORKnownItems& items) {
    EdgesOfFaces edges;
    for (const QORKnownItem& each : items)
      if (each.access && each.access->IsAKindOf("QORREdgeImpl") &&
          each.access->GetFeature() == each.access->GetSecondFeature())
        for (const Face& face : ListFaces(each)) edges[face].push_back(each);
    return edges;
  }
  // The heir is an edge between two sides.
  static bool IsOfOutline(const QORKnownItem& heir) {
    const QORISpecObject_var feature = heir.access->GetFeature();
    const std::vector<int> sides = QORListSideNumbers(feature);
    return std::ranges::all_of(ListFaces(heir), [&sides](const Face& face) {
      return std::ranges::count(sides, QORFaceName(face.second).side) > 0;
    });
  }

  // A flat face that is seen as a line goes on as that, whatever has become of its outline.
  void FollowFlatFaces() const {
    const auto isPoint = [](const QORKnownItem& each) { return IDMPoint2D_var(each.item) != nullptr; };
    QORKnownItems tied = ListGoneInUse();
    std::erase_if(tied, isPoint);
    if (tied.empty()) return;
    std::map<Face, std::vector<QORBaseUnknown_var>> lines;
    for (const QORKnownItem& each : items_.present)
      if (each.access && IDMLine2D_var(each.item))
        for (const Face& face : ListFacesSeenAsLine(each)) lines[face].emplace_back(each.item);
    for (const QORKnownItem& each : tied)
      for (const Face& face : ListFaces(each))
        if (const auto found = lines.find(face); found != lines.end()) QORHandAlong(each.item, found->second);
  }

  const QORRenewedItems& items_;
};

}  // namespace

void QORFollowItems(const QORRenewedItems& items) { Heirs(items).Follow(); }
