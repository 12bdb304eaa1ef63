// The items of generated views: how they are made from the parts that a view shows, and found again by their cells.
#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/heirs.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/representation.h"
#include "host/drawing/support.h"
#include "host/drawing/thread.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/turned_view.h"
#include "host/drawing/view_data.h"
#include "host/drawing/view_lines.h"
#include "host/features/guards.h"
#include "host/features/link_services.h"
#include "host/part/part.h"
#include "host/part/product_links.h"
#include "interfaces/annotation.h"

namespace {

QORCell_var GetFirstPiece(const QORCell_var& cell) { return cell ? cell->GetFirstPiece() : QORCell_var(); }

// What an item stands for: a cell of the present bodies, or a curve of a feature.
struct Origin {
  const QORBaseUnknown* source;
  QORUnicodeString curveName;
  const QORFeature* product;
  const QORFeature* element;
  int side;

  explicit Origin(const QORViewLine& line)
      : Origin(GetFirstPiece(line.shown.cell), line.feature, line.curveName, line.source->product, line.element,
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

// An item with the cell that it stands for.
struct KnownItem {
  QORVar<QORFeature> item;
  QORIBRepAccess_var access;  // kept, so that it need not be made again from its name
  QORCell_var cell;           // its first piece; null when it is gone, or its part is closed
};

}  // namespace

class QORHlrViewExt : public QORSpecObjectExt, public QORImplements<QORIHlrView, QORIDrwUndoRedo> {
  QOR_CLASS(QORHlrViewExt, QORSpecObjectExt, QORDataExtension, "HlrViewFeat")
 public:
  int Build() override;
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override {
    return QORSpecObjectExt::IsUpToDate(domain) || IsSomethingClosed();
  }
  // The step may have taken back an update, but not the change of the part that it was made for.
  void AfterUndoRedo() override {
    isRead_ = false;
    places_.clear();  // an item may stand for a cell of another part again
    hiddenAt_ = -1;
    Fields().Record().Mark();
  }

  void GetItems(QORListValQORIDrawItem_var& items) override {
    if (Fields().Record().IsNull()) return;  // while its drawing is closed; loading it changes no record
    if (const int now = Fields().Record().GetModificationCount(); listedAt_ != now) {
      listed_.RemoveAll();
      for (const QORBaseUnknown_var& item : Fields().GetObjects("Items")) listed_.Append(item);
      listedAt_ = now;
    }
    for (const QORIDrawItem_var& item : listed_) items.Append(item);
  }
  void GetItemsOfCell(const QORCell_var& cell, const QORIProduct_var& product,
                      QORListValQORIDrawItem_var& items) override;
  void GetItemsOfElement(const QORBaseUnknown_var& element, QORListValQORIDrawItem_var& items, QORBaseUnknown*,
                         QORBaseUnknown*) override;
  QORListValQORIDrawItem_var* GetItemsOfProduct(const QORIProduct_var& product) override;
  QOR2DBoundingBox* GetBox() override;
  HRESULT GetData(void*& data) override { return data = nullptr, S_OK; }
  int IsHlrOn() override { return 1; }
  void SetCellHidden(const QORCell_var& cell, const QORIProduct_var& product, int hidden) override;

  QORItemCells GetCellsOf(const QORFeature* item);
  // While a part is closed the view isn't drawn anew, though it may have turned.
  bool ShowsPartAsItIs() { return isRenewed_ || QORSpecObjectExt::IsUpToDate(nullptr); }

 private:
  QORFields Fields() const { return QORFields(this); }
  QORIView_var GetView() const { return QORISpecObject_var(GetImpl())->GetFather(); }
  bool IsSomethingClosed() const;

  // ---- Generating
  struct HiddenCell {
    QORFeatureValue link;       // still leads there when its part was closed and is loaded again
    QORIBRepAccess_var access;  // kept, so that it need not be made again from its name; null while its part is closed
  };
  struct HiddenCells {
    QORVar<QORFeature> product;
    std::vector<HiddenCell> cells;
  };
  void ReadHidden();
  std::vector<HiddenCell>& GetHiddenIn(const QORVar<QORFeature>& product);
  void FollowReplacedHidden() const;
  void LeaveOutHidden(std::vector<QORViewLine>& lines);
  void FollowReplacedParts();
  std::unique_ptr<QORTurnedAnnotations> TurnAnnotations(const QORMathPlane& plane) const;
  void RecordStamps(const std::vector<QORShownBody>& bodies) const;

  // ---- What is known of the items
  const std::vector<KnownItem>& GetKnownItems();
  std::vector<KnownItem> ReadItems(const char* list) const;
  void Know(std::vector<KnownItem> items);
  void FindCoinciding();
  std::vector<int> ListCoinciding(int place);  // of the items as they are known, itself first
  void AppendItemsOf(const std::vector<QORCell_var>& cells, const QORIProduct_var& product,
                     QORListValQORIDrawItem_var& items);

  bool isRenewed_ = false;             // while it is built: its lines are the new ones already
  QORListValQORIDrawItem_var listed_;  // all items, in the order of the view's own record
  int listedAt_ = -1;                  // the number of changes of that record
  bool isRead_ = false;
  int readAt_ = 0;  // the same for what follows
  std::vector<KnownItem> items_;
  std::unordered_map<const QORFeature*, int> places_;              // in the list above
  std::unordered_map<const QORCell*, std::vector<int>> placesOf_;  // by the items' own cells
  static constexpr int alone = -1;
  std::vector<int> groupOf_;                  // of each item, those that coincide; empty: not compared yet
  std::vector<std::vector<int>> coinciding_;  // by group
  std::optional<QORMathBox2D> box_;           // around all of them
  std::map<std::pair<QORCell_var, QORIProduct_var>, QORListValQORIDrawItem_var> itemsOf_;  // as they were asked for
  std::vector<std::pair<QORIGeometricalElement_var, int>> bodies_;  // tools with the tags of their bodies
  std::unordered_map<const QORFeature*, HiddenCells> hidden_;       // by product
  int hiddenAt_ = -1;                                               // the number of changes of the view's own record
  QORBodyCuts cuts_;
};
QOR_TIE(QORHlrViewExt, QORISpecObject, LifeCycleObject, QORIHlrView, QORIDrwUndoRedo)

QORBaseUnknown_var QORGetHlrView(const QORIView_var& view) {
  const QORFields fields(view);
  if (const QORBaseUnknown_var there = fields.GetObject("Hlr")) return there;
  const QORBaseUnknown_var made = fields.Make("Hlr", "HlrViewFeat");
  const QORBaseUnknown_var generation = fields.GetObject("Generation");
  QORFields(made).SetObject("Generation", generation);
  return made;
}

QORItemCells QORGetItemCells(const QORBaseUnknown_var& item) {
  const QORFeature* record = QORFeature::Of(item);
  QORHlrViewExt* view = record ? QORExtensionOf<QORHlrViewExt>(record->GetFather()) : nullptr;
  return view ? view->GetCellsOf(record) : QORItemCells();
}

bool QORIsDrawnAsItIs(const QORBaseUnknown_var& item) {
  const QORFeature* record = QORFeature::Of(item);
  QORHlrViewExt* view = record ? QORExtensionOf<QORHlrViewExt>(record->GetFather()) : nullptr;
  return !view || view->ShowsPartAsItIs();
}

// ---------------------------------------------------------------------------------------------------------- The bodies

namespace {

bool IsClosed(const QORFeatureValue& value) {
  const QORFeature* target = value.GetFeature();
  const QORFeatureContainer* container = target ? target->GetContainer() : nullptr;
  return container && container->IsNull();
}

bool IsClosed(const QORIProduct_var& product) {
  if (!product->GetReferenceProduct() && QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(product)) return true;
  const auto instances = QORFields(product).GetObjects("Instances");
  return std::any_of(instances.begin(), instances.end(), [](const QORIProduct_var each) { return IsClosed(each); });
}

}  // namespace

bool QORHlrViewExt::IsSomethingClosed() const {
  const QORBaseUnknown_var data = Fields().GetObject("Generation");
  const QORFields generation(data);
  if (const QORFeatureAttribute* products = generation.Record().Find("Products"))
    if (std::any_of(products->values.begin(), products->values.end(),
                    [](const QORFeatureValue& each) { return IsClosed(each); }))
      return true;
  const auto products = generation.GetObjects("Products");
  return std::any_of(products.begin(), products.end(), [](const QORIProduct_var each) { return IsClosed(each); });
}

void QORHlrViewExt::ReadHidden() {
  const QORFeature& record = Fields().Record();
  hidden_.clear();
  hiddenAt_ = record.GetModificationCount();
  const QORFeatureAttribute *cells = record.Find("HiddenCells"), *products = record.Find("HiddenIn");
  // By their places in the lists: what is gone leaves a gap there.
  for (std::size_t i = 0; cells && products && i < std::min(cells->values.size(), products->values.size()); ++i) {
    const QORVar<QORFeature> product = products->values[i].GetFeature();
    if (!product) continue;
    HiddenCells& there = hidden_[product];
    there.product = product;
    there.cells.push_back({cells->values[i], QORFeature::Target(&cells->values[i])});
  }
}

std::vector<QORHlrViewExt::HiddenCell>& QORHlrViewExt::GetHiddenIn(const QORVar<QORFeature>& product) {
  if (hiddenAt_ != Fields().Record().GetModificationCount()) ReadHidden();
  HiddenCells& there = hidden_[product];
  there.product = product;
  for (HiddenCell& cell : there.cells)  // closing and loading a part changes no record here
    if (!cell.access || cell.access->IsNull()) cell.access = QORFeature::Target(&cell.link);
  return there.cells;
}

// What is hidden of a part stays so in the next one. A cell that this lacks waits in the one before.
void QORHlrViewExt::FollowReplacedHidden() const {
  const QORISpecAttrAccess_var access = &Fields().Record();
  const QORFeatureAttribute *cells = Fields().Record().Find("HiddenCells"),
                            *products = Fields().Record().Find("HiddenIn");
  for (std::size_t i = 0; cells && products && i < std::min(cells->values.size(), products->values.size()); ++i) {
    const QORIDocId_var part = QORProductLinks::GetDocumentBehind(products->values[i].GetFeature());
    if (part && !IsSequencePointingOnDocId(QORFeature::LinkName(&cells->values[i]), part))
      QORDfsTessalToolbox::RerouteRefLink(part, access, access->GetAttrKey("HiddenCells"), static_cast<int>(i) + 1);
  }
}

void QORHlrViewExt::LeaveOutHidden(std::vector<QORViewLine>& lines) {
  FollowReplacedHidden();
  ReadHidden();
  std::set<std::pair<const QORCell*, const QORFeature*>> hidden;
  for (const auto& [product, there] : hidden_)
    for (const HiddenCell& each : there.cells)
      if (const QORCell_var cell = each.access ? each.access->GetCell() : nullptr) hidden.emplace(cell, product);
  if (hidden.empty()) return;
  std::erase_if(lines, [&](const QORViewLine& line) {
    const QORCell_var cell = GetFirstPiece(line.shown.cell);
    return hidden.contains({cell, QORFeature::Of(line.source->product)});
  });
}

// ----------------------------------------------------------------------------------------------------------- The items

namespace {

// Brings the items of a view in line with its lines: each line goes to the item that stood for the same before.
class Renewal {
 public:
  Renewal(const QORFields& view, const QORIDftGenData_var& generation, const QORIDrwAccessContainer_var& drawing,
          bool hasTurned)
      : view_(view),
        plane_(QORGetPlane(generation)),
        shapes_(drawing->GetGeoFactory(), plane_),
        hasTurned_(hasTurned) {}

  // Lost items had no cell the last time.
  void Run(const std::vector<KnownItem>& items, const std::vector<KnownItem>& lost,
           const std::vector<QORViewLine>& lines) {
    for (const KnownItem& each : items) Sort(each);
    for (const KnownItem& each : lost) {
      lost_.insert(each.item);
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
      if (!old_.contains(origin) && !wanted.contains(opposite)) ChangeSide(opposite, origin);
    }
    std::unordered_map<Origin, Pieces, HashOrigin> pieces;
    for (const Origin& origin : order)
      Renew(std::move(old_[origin]), std::move(wanted[origin]), pieces[origin.InAnyCut()]);
    for (const auto& [origin, rest] : old_) {
      gone_.insert(gone_.end(), rest.begin(), rest.end());
      std::ranges::copy(rest, std::back_inserter(pieces[origin.InAnyCut()].gone));
    }
    for (const Origin& origin : order) HandOver(std::exchange(pieces[origin.InAnyCut()], {}));
    for (const KnownItem& each : gone_) {
      HandToOtherKind(each);
      FollowPieces(each);
    }
    FollowSteps();
    for (const KnownItem& each : std::vector(items_)) {
      PartAgain(each);
      if (each.access) QORFollowPart(each.item);
      FollowPieces(each);
    }
    for (const KnownItem& each : gone_) Drop(each.item);
  }
  std::vector<KnownItem> TakeItems() { return std::move(items_); }
  bool HasOtherItems() const { return hasOtherItems_; }

 private:
  using Lines = std::vector<const QORViewLine*>;

  // The view may show the cell again, or undo bring it back: what is tied to its item follows it then. So the item is
  // put aside, unless nothing is, and a step brings back the item as well.
  void Drop(const QORVar<QORFeature>& item) {
    const bool wasLost = lost_.contains(item);
    hasOtherItems_ |= !wasLost;
    if (!QORDftModelToolbox::IsUsed(item) && QORSpecObjServices::GetCurrentTransaction(item)) {
      QORDftModelToolbox::DeleteSpec(item);
      return;
    }
    if (wasLost) return;
    QORSetItemShape(item, {});
    item->MoveTo("Items", view_.Record(), "Lost");
  }
  void TakeBack(const QORVar<QORFeature>& item) {
    if (!lost_.erase(item)) return;
    item->MoveTo("Lost", view_.Record(), "Items");
    hasOtherItems_ = true;
  }

  void Sort(const KnownItem& item) {
    const QORFields fields(item.item);
    const bool isOfFeature = fields.IsValued("Feature");
    if (!isOfFeature && !fields.IsValued("Cell"))
      items_.push_back(item);  // it was not made here
    else if (!isOfFeature && !item.cell)
      gone_.push_back(item);
    else
      old_[Origin(item.cell, fields)].push_back(item);
  }

  // A face that is round on one side alone, such as the end of a slot, has one outline, wherever that is seen.
  void ChangeSide(const Origin& from, const Origin& to) {
    auto outline = old_.extract(from);
    if (outline.empty()) return;
    for (const KnownItem& each : outline.mapped()) QORFields(each.item).SetInt("Side", to.side);
    outline.key() = to;
    old_.insert(std::move(outline));
  }

  // All lines of one origin. Behind a new step of a section's profile, another line of that cuts what this one did.
  struct Pieces {
    std::vector<KnownItem> present, gone;
  };

  // Of several pieces, those that stay where they are keep their items, then those that keep one end; the others follow
  // in their order.
  void Renew(std::vector<KnownItem> items, Lines lines, Pieces& pieces) {
    const std::size_t before = items_.size();
    if (lines.size() > 1 || items.size() > 1) {
      Match(items, lines, [this](const KnownItem& item, const QORViewLine& line) { return Shows(item, line); });
      Match(items, lines, [](const KnownItem& item, const QORViewLine& line) {
        const QORItemShape* shape = QORGetItemShape(item.item);
        return shape && shape->SharesEnd(line.shown);
      });
    }
    Match(items, lines, [](const KnownItem&, const QORViewLine&) { return true; });
    gone_.insert(gone_.end(), items.begin(), items.end());
    if (!lines.empty()) {
      const QORViewLine& first = *lines[0];
      const QORIBRepAccess_var access =
          first.feature ? nullptr : QORBRepDecodeCellInBody(first.shown.cell, first.source->body);
      for (const QORViewLine* line : lines) Make(*line, access);
    }
    std::copy(items_.begin() + before, items_.end(), std::back_inserter(pieces.present));
    std::ranges::copy(items, std::back_inserter(pieces.gone));
  }

  static void HandOver(const Pieces& pieces) {
    if (pieces.present.empty() || pieces.present.size() + pieces.gone.size() < 2) return;
    std::vector<QORBaseUnknown_var> present;
    for (const KnownItem& each : pieces.present) present.emplace_back(each.item);
    for (const KnownItem& each : pieces.gone) {
      if (std::ranges::none_of(pieces.present, [&](const KnownItem& one) { return AreOfOneKind(one, each); }))
        continue;  // see HandToOtherKind
      if (QORDftModelToolbox::IsUsed(each.item)) RememberGrown(present, each.item);
      QORHandOver(each.item, present);
    }
    for (const QORBaseUnknown_var& each : present) QORHandOver(each, present);
  }

  static bool AreOfOneKind(const KnownItem& a, const KnownItem& b) {
    return a.item->GetMetaObject() == b.item->GetMetaObject();
  }
  // The product, and what generated the item of that.
  using Component = std::pair<const QORFeature*, const QORFeature*>;
  static Component FindComponent(const KnownItem& item) {
    const QORFields fields(item.item);
    const QORBaseUnknown_var product = fields.GetObject("Product"), element = fields.GetObject("GeneratingElement");
    return {QORFeature::Of(product), QORFeature::Of(element)};
  }
  // Seen from elsewhere, an edge shows as a point, a rim as a line, and both sides of a shaft as the ellipse of its
  // cut.
  void HandToOtherKind(const KnownItem& item) const {
    if (!item.cell || !QORDftModelToolbox::IsUsed(item.item)) return;
    std::vector<QORBaseUnknown_var> present;
    for (const KnownItem& each : items_) {
      if (each.cell != item.cell || FindComponent(each) != FindComponent(item)) continue;
      if (AreOfOneKind(each, item)) return;
      present.emplace_back(each.item);
    }
    QORHandToOtherKind(item.item, present);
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
  void PartAgain(const KnownItem& item) const {
    const QORFields fields(item.item);
    if (!fields.IsValued("GrownWith")) return;
    const std::vector<QORBaseUnknown_var> grown = fields.GetObjects("GrownWith");
    std::vector<QORBaseUnknown_var> apart{item.item};
    for (const KnownItem& each : items_)
      if (std::ranges::find(grown, QORBaseUnknown_var(each.item)) != grown.end()) apart.emplace_back(each.item);
    if (apart.size() < 2) return;
    fields.Unset("GrownWith");
    for (const QORBaseUnknown_var& each : grown)
      if (std::ranges::find(apart, each) == apart.end()) fields.Append("GrownWith", each);
    QORHandOver(item.item, apart);
  }

  // An edge or face that was cut has become several, of which its item shows one, or none where that has no such
  // outline. And a piece whose ends are both gone can't be told from others any more: its place tells where it is.
  void FollowPieces(const KnownItem& item) const {
    if (!item.access || !QORDftModelToolbox::IsUsed(item.item)) return;
    const QORListValQORBaseUnknown_var own = item.access->ListCells();
    if (own.Size() == 1) return;
    const QORListValQORBaseUnknown_var cells = own.Size() ? own : item.access->ListPieces();
    if (!own.Size() && !std::ranges::all_of(cells, IsInOneLine)) return;
    const QORFields fields(item.item);
    std::vector<QORBaseUnknown_var> pieces;
    for (const KnownItem& each : items_) {
      const QORFields piece(each.item);
      if (each.cell && cells.Locate(each.cell) && piece.GetObject("Product") == fields.GetObject("Product") &&
          piece.GetInt("Side") == fields.GetInt("Side"))
        pieces.emplace_back(each.item);
    }
    QORHandOver(item.item, pieces, own.Size() ? QORHeirs::AtPlaceOrNearest : QORHeirs::AtPlace);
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
  // edges that are gone goes on at those that have come in their place. So it does at corners.
  void FollowSteps() const {
    std::vector<KnownItem> tied;
    for (const KnownItem& each : gone_)
      if (HasGone(each) && QORDftModelToolbox::IsUsed(each.item) && !MeetElsewhere(each)) tied.push_back(each);
    if (tied.empty()) return;
    Faces bared;  // those that have lost an edge
    for (const KnownItem& each : gone_)
      if (HasGone(each)) bared.merge(ListFaces(each));
    std::vector<std::pair<KnownItem, Faces>> come;
    for (const KnownItem& each : new_)
      if (each.access) come.emplace_back(each, ListFaces(each));
    for (const KnownItem& item : tied) {
      const Faces before = ListFaces(item);
      const bool isWhole = before.size() > 1;  // both faces are still there
      std::vector<QORBaseUnknown_var> present;
      for (const auto& [each, faces] : come) {
        std::vector<Face> others;
        std::ranges::set_difference(faces, before, std::back_inserter(others));
        if (others.size() == 1 && faces.size() > 1 && (isWhole || bared.contains(others[0])) &&
            each.access->GetImpl()->GetMetaObject() == item.access->GetImpl()->GetMetaObject())
          present.emplace_back(each.item);
      }
      QORHandToNearest(item.item, present);
    }
  }
  using Face = std::pair<Component, std::string>;  // by its name, which its pieces share
  using Faces = std::set<Face>;
  static Faces ListFaces(const KnownItem& item) {
    const Component component = FindComponent(item);
    Faces faces;
    for (const QORFace_var face : item.access->ListFaces()) faces.emplace(component, face->GetLabel());
    return faces;
  }
  bool HasGone(const KnownItem& item) const { return item.access && !item.cell && !lost_.contains(item.item); }
  static bool MeetElsewhere(const KnownItem& item) { return item.access->ListPieces().Size() > 0; }

  template <class Fits>
  void Match(std::vector<KnownItem>& items, Lines& lines, const Fits& fits) {
    std::erase_if(lines, [&](const QORViewLine* line) {
      const auto found = std::find_if(items.begin(), items.end(), [&](const KnownItem& each) {
        return each.item->IsAKindOf(QORGetItemType(line->shown)) && fits(each, *line);
      });
      if (found == items.end()) return false;
      if (lost_.contains(found->item)) new_.push_back(*found);
      TakeBack(found->item);
      // What looks the same from another side lies elsewhere in the part, which its notes have to know.
      if (hasTurned_ || !Shows(*found, *line)) QORSetItemShape(found->item, shapes_.Make(line->shown));
      QORFields(found->item).SetInt("ShowMode", line->shown.isSmooth);
      items_.push_back(*found);
      items.erase(found);
      return true;
    });
  }

  bool Shows(const KnownItem& item, const QORViewLine& line) const {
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
    items_.push_back({QORFeature::Of(item), access, GetFirstPiece(line.shown.cell)});
    new_.push_back(items_.back());
    hasOtherItems_ = true;
  }

  QORFields view_;
  QORMathPlane plane_;
  QORItemShapes shapes_;
  const bool hasTurned_;  // the view looks at the part from elsewhere than before
  std::unordered_map<Origin, std::vector<KnownItem>, HashOrigin> old_;
  std::vector<KnownItem> items_, gone_, new_;  // the new ones are among the items
  std::set<const QORFeature*> lost_;
  bool hasOtherItems_ = false;
};

}  // namespace

// Where a product stands for another part than before, its items go over to the cells and features of the same names
// there, with everything that is tied to them. So do those that are lost: the next part may have what this one lacks.
void QORHlrViewExt::FollowReplacedParts() {
  bool isReplaced = false;
  std::vector<KnownItem> all = GetKnownItems();
  std::ranges::move(ReadItems("Lost"), std::back_inserter(all));
  for (const KnownItem& each : all) {
    const QORIProduct_var product = QORFields(each.item).GetObject("Product");
    const QORILinkableObject_var part = product ? product->GetReferenceProduct() : QORIProduct_var(),
                                 cell = each.access;
    if (!part || (cell && part->GetDocument() == cell->GetDocument())) continue;
    isReplaced |= QORProductLinks(each.item, "Product", {"Cell", "Feature"}).Follow();
  }
  if (!isReplaced) return;
  Know({});  // or the accesses before would be taken again
  Know(ReadItems("Items"));
}

int QORHlrViewExt::Build() {
  const QORIDftGenData_var generation = Fields().GetObject("Generation");
  const QORIDrwAccessContainer_var drawing = Fields().Record().GetContainer();
  if (!generation || !drawing || IsSomethingClosed()) return 0;
  std::vector<QORShownBody> bodies;
  if (!QORListShownBodies(generation, bodies)) return 1;  // the view waits until they are mended
  std::vector<QORViewLine> lines = QORMakeViewLines(generation, bodies, cuts_);
  LeaveOutHidden(lines);

  FollowReplacedParts();
  const std::vector<double> before = Fields().GetReals("Plane");
  const std::unique_ptr<QORTurnedAnnotations> turned = TurnAnnotations(QORGetPlane(generation));
  Renewal renewal(Fields(), generation, drawing, Fields().GetReals("Plane") != before);
  renewal.Run(GetKnownItems(), ReadItems("Lost"), lines);
  Know(renewal.TakeItems());
  const QORFlagged renewed(isRenewed_);
  if (turned) turned->TieAgain();
  QORDrawnThreads::Follow(GetView());
  RecordStamps(bodies);
  if (renewal.HasOtherItems()) QORTellOperatorsModified(GetView());
  return 0;
}

// Null: the view is new.
std::unique_ptr<QORTurnedAnnotations> QORHlrViewExt::TurnAnnotations(const QORMathPlane& plane) const {
  const std::vector<double> old = Fields().GetReals("Plane");
  QORMathPlane::Coordinates coordinates = plane.GetCoordinates();
  if (std::ranges::equal(old, coordinates))
    return std::make_unique<QORTurnedAnnotations>(GetView(), QORTurnedAnnotations::Sight::AsBefore);
  Fields().SetReals("Plane", {coordinates.begin(), coordinates.end()});
  if (old.size() != coordinates.size()) return nullptr;
  std::ranges::copy(old, coordinates.begin());
  const QORMathPlane before(coordinates);
  if (!before.GetNormal().IsParallel(plane.GetNormal()))
    return std::make_unique<QORTurnedAnnotations>(GetView(), QORTurnedAnnotations::Sight::FromElsewhere);
  return std::make_unique<QORTurnedAnnotations>(GetView(), before, plane);
}

void QORHlrViewExt::RecordStamps(const std::vector<QORShownBody>& bodies) const {
  const QORBaseUnknown_var data = Fields().GetObject("Generation");
  const QORFields generation(data);
  std::vector<QORBaseUnknown_var> products;
  std::vector<double> stamps;
  for (const QORShownBody& each : bodies) {
    const QORISpecObject_var product = each.product;
    if (!products.empty() && products.back() == product) continue;  // another tool of the same part
    products.emplace_back(product);
    stamps.push_back(product->GetUpdateStamp());
  }
  if (generation.GetObjects("Shown") != products) {
    generation.Unset("Shown");
    for (const QORBaseUnknown_var& product : products) generation.Append("Shown", product);
  }
  generation.SetReals("Stamps", stamps);
}

// ----------------------------------------------------------------------------------------------------------- Questions

void QORHlrViewExt::Know(std::vector<KnownItem> items) {
  items_ = std::move(items);
  places_.clear();
  placesOf_.clear();
  groupOf_.clear();
  box_.reset();
  itemsOf_.clear();
  bodies_.clear();
  isRead_ = !Fields().Record().IsNull();  // a closed drawing tells nothing of what it holds
  readAt_ = Fields().Record().GetModificationCount();
  const void* known = nullptr;  // what the cells of one body share: each of them would look at the whole part for it
  for (std::size_t i = 0; i < items_.size(); ++i) {
    const KnownItem& each = items_[i];
    places_[each.item] = static_cast<int>(i);
    if (each.cell) placesOf_[each.cell].push_back(static_cast<int>(i));
    const void* topology = each.cell ? each.cell->GetTopology().get() : nullptr;
    if (topology && topology == known) continue;
    const QORBody_var body = each.access ? each.access->GetBody() : nullptr;
    const QORIGeometricalElement_var tool = body ? body->GetOwner() : nullptr;
    if (tool) known = topology;
    if (tool && std::none_of(bodies_.begin(), bodies_.end(), [&tool](const auto& each) { return each.first == tool; }))
      bodies_.emplace_back(tool, body->GetTag());
    if (!tool && QORFields(each.item).IsValued("Cell")) isRead_ = false;  // look again: its part may be loaded
  }
}

const std::vector<KnownItem>& QORHlrViewExt::GetKnownItems() {
  const auto isPresent = [](const auto& each) {
    const QORBody_var body = each.first->IsNull() ? nullptr : each.first->GetBody();
    return body && body->GetTag() == each.second;
  };
  if (isRead_ && readAt_ == Fields().Record().GetModificationCount() &&
      std::all_of(bodies_.begin(), bodies_.end(), isPresent))
    return items_;
  Know(ReadItems("Items"));
  return items_;
}

std::vector<KnownItem> QORHlrViewExt::ReadItems(const char* list) const {
  std::vector<KnownItem> items;
  for (const QORBaseUnknown_var& item : Fields().GetObjects(list)) {
    QORFeature* record = QORFeature::Of(item);
    const auto place = places_.find(record);
    QORIBRepAccess_var access = place == places_.end() ? nullptr : items_[place->second].access;
    if (!access || access->IsNull()) access = QORFields(item).GetObject("Cell");
    items.push_back({record, access, access ? access->GetCell() : nullptr});
  }
  return items;
}

// Curves that coincide are found along a slanting axis, on which those of a row, a column or a grid lie apart.
void QORHlrViewExt::FindCoinciding() {
  struct Placed {
    double along;
    int place;
    QORPCurve_var curve;
  };
  std::vector<Placed> placed;
  for (std::size_t i = 0; i < items_.size(); ++i) {
    const QORItemShape* shape = QORGetItemShape(items_[i].item);
    const QORPCurve_var curve = shape ? shape->geometry.Get() : nullptr;
    if (!curve) continue;
    const QORSurParam low = curve->GetUVBox().GetLow();
    placed.push_back({QORMathVector2D(low.u, low.v) * QORMathDirection2D(1, 0.6137), static_cast<int>(i), curve});
  }
  std::ranges::stable_sort(placed, {}, &Placed::along);

  coinciding_.clear();
  groupOf_.assign(items_.size(), alone);
  constexpr double reach = 2 * GetDrwTolerance(DrwLength);
  std::vector<const Placed*> firsts;  // by group
  for (const Placed& each : placed) {
    std::size_t group = firsts.size();
    for (std::size_t i = firsts.size(); i > 0 && each.along - firsts[i - 1]->along < reach; --i)
      if (QORCoincide(firsts[i - 1]->curve, each.curve)) group = i - 1;
    if (group == firsts.size()) {
      firsts.push_back(&each);
      coinciding_.emplace_back();
    }
    coinciding_[group].push_back(each.place);
    groupOf_[each.place] = static_cast<int>(group);
  }
  for (std::vector<int>& group : coinciding_) std::ranges::sort(group);
}

std::vector<int> QORHlrViewExt::ListCoinciding(int place) {
  if (groupOf_.size() != items_.size()) FindCoinciding();
  std::vector<int> all{place};
  if (const int group = groupOf_[place]; group != alone)
    std::ranges::copy_if(coinciding_[group], std::back_inserter(all), [&](int other) { return other != place; });
  return all;
}

QORItemCells QORHlrViewExt::GetCellsOf(const QORFeature* item) {
  const std::vector<KnownItem>& items = GetKnownItems();
  const auto found = places_.find(item);
  if (found == places_.end()) return {};
  QORItemCells known;
  known.access = items[found->second].access;
  if (known.access && known.access->IsNull()) known.access = nullptr;
  for (const int place : ListCoinciding(found->second))
    if (const QORCell_var cell = items[place].cell; cell && !known.cells.Locate(cell)) known.cells.Append(cell);
  return known;
}

void QORHlrViewExt::AppendItemsOf(const std::vector<QORCell_var>& cells, const QORIProduct_var& product,
                                  QORListValQORIDrawItem_var& items) {
  const std::vector<KnownItem>& known = GetKnownItems();
  std::vector<int> all;
  std::unordered_set<int> added;
  const auto add = [&](int place) {
    if (added.insert(place).second) all.push_back(place);
  };
  for (const QORCell_var& cell : cells) {
    const QORCell_var piece = GetFirstPiece(cell);
    if (const auto found = placesOf_.find(piece); piece && found != placesOf_.end())
      for (const int place : found->second) {
        const QORIProduct_var there = QORFields(known[place].item).GetObject("Product");
        if (!product || (there && there->GetOccurrence(product))) add(place);
      }
  }
  const std::size_t own = all.size();  // their own items come first
  for (std::size_t i = 0; i < own; ++i)
    for (const int place : ListCoinciding(all[i])) add(place);
  for (const int place : all) items.Append(known[place].item);
}

namespace {

std::vector<QORCell_var> ListWithBoundary(const QORCell_var& cell) {
  std::vector<QORCell_var> cells{cell};
  if (const QORFace_var face = cell) {
    const QORListValQORBaseUnknown_var edges = face->ListEdges();
    cells.insert(cells.end(), edges.begin(), edges.end());
  }
  return cells;
}

}  // namespace

void QORHlrViewExt::GetItemsOfCell(const QORCell_var& cell, const QORIProduct_var& product,
                                   QORListValQORIDrawItem_var& items) {
  if (!cell) return;
  GetKnownItems();
  const std::pair key(cell, product);
  if (const auto known = itemsOf_.find(key); known != itemsOf_.end()) return items.Append(known->second);
  QORListValQORIDrawItem_var found;
  AppendItemsOf(ListWithBoundary(cell), product, found);  // forgets what was known, while a part is closed
  items.Append(found);
  itemsOf_[key] = std::move(found);
}

void QORHlrViewExt::GetItemsOfElement(const QORBaseUnknown_var& element, QORListValQORIDrawItem_var& items,
                                      QORBaseUnknown*, QORBaseUnknown*) {
  if (!element) return;
  std::vector<QORCell_var> cells;
  QORIProduct_var product;
  if (const QORIBRepAccess_var access = element) {
    for (const QORCell_var cell : access->ListCells()) cells.push_back(cell);
  } else if (const QORIConnector_var connector = element) {
    const QORIBRepAccess_var access = connector->GiveReferenceObject();
    if (access)
      for (const QORCell_var cell : access->ListCells()) cells.push_back(cell);
    product = QORFields(connector).GetObject("_ConnectorToProduct");
  } else {
    for (const KnownItem& each : GetKnownItems()) {
      QORListValQORBaseUnknown_var makers;
      if (each.access) each.access->ListFeatures(makers);
      if (makers.Locate(element)) cells.push_back(each.cell);
    }
  }
  const int before = items.Size();
  AppendItemsOf(cells, product, items);
  if (items.Size() > before) return;
  // A flat face has no lines but its borders.
  std::vector<QORCell_var> borders;
  for (const QORFace_var face : cells)
    if (face) std::ranges::copy(ListWithBoundary(face), std::back_inserter(borders));
  AppendItemsOf(borders, product, items);
}

QORListValQORIDrawItem_var* QORHlrViewExt::GetItemsOfProduct(const QORIProduct_var& product) {
  auto* items = new QORListValQORIDrawItem_var;
  for (const QORIDrawItem_var item : Fields().GetObjects("Items")) {
    const QORIProduct_var there = item->GetProduct();
    if (there && product && there->GetOccurrence(product)) items->Append(item);
  }
  return items;
}

QOR2DBoundingBox* QORHlrViewExt::GetBox() {
  const std::vector<KnownItem>& items = GetKnownItems();
  if (!box_) {
    box_.emplace();
    for (const KnownItem& item : items) {
      const QORItemShape* shape = QORGetItemShape(item.item);
      if (!shape) continue;
      if (const QORPCurve_var curve = shape->geometry.Get()) {
        const QORSurLimits limits = curve->GetUVBox();
        box_->AddInside(QORMathPoint2D(limits.GetLow().GetU(), limits.GetLow().GetV()));
        box_->AddInside(QORMathPoint2D(limits.GetHigh().GetU(), limits.GetHigh().GetV()));
      } else {
        box_->AddInside(shape->point);
      }
    }
  }
  if (box_->IsEmpty()) return nullptr;
  const auto small = [](double value) { return static_cast<float>(value); };
  return new QOR2DBoundingBox{small(box_->GetLow().x), small(box_->GetHigh().x), small(box_->GetLow().y),
                              small(box_->GetHigh().y)};
}

void QORHlrViewExt::SetCellHidden(const QORCell_var& cell, const QORIProduct_var& product, int hidden) {
  const QORCell_var piece = GetFirstPiece(cell);
  const QORVar<QORFeature> record = QORFeature::Of(product);
  if (!piece || !record || Fields().Record().IsNull()) return;  // a closed drawing tells nothing of what it holds
  std::vector<HiddenCell>& present = GetHiddenIn(record);
  const auto isThis = [&](const QORIBRepAccess_var& access) { return access && access->GetCell() == piece; };
  if (std::ranges::any_of(present, isThis, &HiddenCell::access) == (hidden != 0)) return;
  if (hidden) {
    const QORIBRepAccess_var access = QORFindShownCell(Fields().GetObject("Generation"), cell, product);
    if (!access) return;
    Fields().Append("HiddenCells", access);
    Fields().Append("HiddenIn", product);
    const QORFeatureValues& cells = Fields().Record().Find("HiddenCells")->values;
    present.push_back({cells[cells.size() - 1], access});
  } else {
    const QORFeatureAttribute &cells = *Fields().Record().Find("HiddenCells"),
                              &products = *Fields().Record().Find("HiddenIn");
    std::vector<int> places;  // the last one first
    for (int i = static_cast<int>(products.values.size()); i > 0; --i)
      if (products.At(i)->GetFeature() == record && isThis(QORFeature::Target(cells.At(i)))) places.push_back(i);
    for (QORAttributeKey* list : {cells.key, products.key})
      for (const int place : places) Fields().Record().RemoveAt(*list, place);
    std::erase_if(present, [&](const HiddenCell& each) { return isThis(each.access); });
  }
  hiddenAt_ = Fields().Record().GetModificationCount();
}

// --------------------------------------------------------------------------------------------------------------- Views

class QORViewResult : public QORImplements<QORIDrwResult> {
  QOR_CLASS(QORViewResult, QORBaseUnknown, QORCodeExtension, "View", "ViewZph")
 public:
  QORIHlrView_var GetHlrView() override { return QORFields(this).GetObject("Hlr"); }
};
QOR_TIE(QORViewResult, QORIDrwResult)

QORIView_var QORDrawingServices::NewGeneratedView(const QORISheet_var& sheet, QORDftViewType type,
                                                  const QORIProduct_var& root, const QORMathPlane& plane) {
  const QORIView_var view = root ? NewProjectedView(sheet, type, "", plane) : nullptr;
  if (!view) return nullptr;
  const QORIDftGenData_var generation = view->GetGenerationData();
  QORFields(generation).Append("Products", root);
  QORGetHlrView(view);
  QORISpecObject_var(view)->Update(nullptr);
  return view;
}
