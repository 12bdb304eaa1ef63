// The items of generated views: how they are made from the parts that a view shows, and found again by their cells.
#include <algorithm>
#include <iterator>
#include <map>
#include <sstream>
#include <string>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/hidden_cells.h"
#include "host/drawing/item_index.h"
#include "host/drawing/item_renewal.h"
#include "host/drawing/representation.h"
#include "host/drawing/thread.h"
#include "host/drawing/tie_record.h"
#include "host/drawing/told_part.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/turned_view.h"
#include "host/drawing/view_data.h"
#include "host/features/guards.h"
#include "host/features/link_services.h"
#include "host/features/revisions.h"
#include "host/part/mirror_image.h"
#include "host/part/other_hand.h"
#include "host/part/part.h"
#include "host/part/product_links.h"
#include "interfaces/annotation.h"

// Of what the component stands in. 0: it is a part that the view shows alone.
static int GetNumberOfFather(const QORIProduct_var& component) {
  const QORIProduct_var father = component->GetFather();
  return father ? QORFeature::Of(father)->GetNumber() : 0;
}

class QORHlrViewExt : public QORSpecObjectExt, public QORImplements<QORIHlrView, QORIDrwUndoRedo> {
  QOR_CLASS(QORHlrViewExt, QORSpecObjectExt, QORDataExtension, "HlrViewFeat")
 public:
  int Build() override;
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override {
    return QORSpecObjectExt::IsUpToDate(domain) || IsSomethingClosed();
  }
  // The step may have taken back an update, but not the change of the part that it was made for.
  void AfterUndoRedo() override {
    index_ = {};  // an item may stand for a cell of another part again
    indexedAt_ = -1;
    hidden_.Forget();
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
                      QORListValQORIDrawItem_var& items) override {
    if (cell) items.Append(GetIndex().GetItemsAround(cell, product));
  }
  void GetItemsOfElement(const QORBaseUnknown_var& element, QORListValQORIDrawItem_var& items, QORBaseUnknown*,
                         QORBaseUnknown*) override;
  QORListValQORIDrawItem_var* GetItemsOfProduct(const QORIProduct_var& product) override;
  QOR2DBoundingBox* GetBox() override;
  HRESULT GetData(void*& data) override { return data = nullptr, S_OK; }
  int IsHlrOn() override { return 1; }
  void SetCellHidden(const QORCell_var& cell, const QORIProduct_var& product, int hidden) override {
    hidden_.Set(Fields(), cell, product, hidden != 0);
  }

  QORItemCells GetCellsOf(const QORFeature* item) { return GetIndex().GetCellsOf(item); }
  // Of its cells, or else of their neighbours, where a view shows a cell only by these. No product: in all of them.
  QORListValQORIDrawItem_var ListItemsOf(const QORBaseUnknown_var& element, const QORIProduct_var& product);
  void MoveTiesInPart(const QORMotionsOfLines& motions);
  // While a part is closed the view isn't drawn anew, though it may have turned.
  bool ShowsPartAsItIs() { return isRenewed_ || QORSpecObjectExt::IsUpToDate(nullptr); }

 private:
  QORFields Fields() const { return QORFields(this); }
  QORIView_var GetView() const { return QORISpecObject_var(GetImpl())->GetFather(); }
  bool IsSomethingClosed() const;

  // ---- Generating
  using Sides = std::map<const QORFeature*, QORExchangedSides>;  // by the components
  static constexpr std::size_t sizeOfPlace = 12;                 // of a component, as GetCoef gives it
  struct Placed {
    std::vector<QORIProduct_var> components;
    std::vector<QORPlacedBody> before, now;
    std::vector<QORIBRepAccess_var> accesses;  // into the parts that were shown
  };
  // The names of the assemblies around each component as it was shown last, by what it stands in.
  using Assemblies = std::map<int, QORUnicodeString>;
  Assemblies ReadAssemblies() const;
  Sides FindInExchanged(const std::vector<QORShownBody>& bodies, QORComparedHands& hands) const;
  Placed FindPlaced(const std::vector<QORShownBody>& bodies, const Sides& exchanged);
  static std::optional<Sides> FindMirrored(const Placed& placed);
  static Sides FindInOtherHand(const Placed& placed);
  void FollowOtherHands(const std::vector<QORShownBody>& bodies, bool areReplaced);
  enum Hand { Mirrored, InPlace };  // all of the assembly, or single components
  void GoOver(const Sides& sides, Hand hand);
  void FollowReplacedParts(const std::vector<QORShownBody>& bodies);
  void ReadItemsAnew();  // they lead to other cells now
  std::unique_ptr<QORTurnedAnnotations> TurnAnnotations(const QORMathPlane& plane) const;
  void RecordStamps(const std::vector<QORShownBody>& bodies) const;
  void TellOfExchangedAssemblies();

  // ---- What is known of the items
  std::vector<QORCell_var> ListCellsOf(const QORBaseUnknown_var& element);  // a connector, an access or a feature
  QORItemIndex& GetIndex();
  QORKnownItems ReadItems(const char* list) const;
  void Know(QORKnownItems items);

  bool isRenewed_ = false;             // while it is built: its lines are the new ones already
  QORListValQORIDrawItem_var listed_;  // all items, in the order of the view's own record
  int listedAt_ = -1;                  // the number of changes of that record
  QORItemIndex index_;
  int indexedAt_ = -1;  // the same for it
  QORHiddenCells hidden_;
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

QORListValQORIDrawItem_var QORListItemsIn(const QORIProduct_var& component, const QORBaseUnknown_var& element,
                                          const QORIHlrView_var& view) {
  QORListValQORIDrawItem_var items;
  for (const QORIDrawItem_var& item : QORExtensionOf<QORHlrViewExt>(view)->ListItemsOf(element, component))
    if (item->GetProduct() == component) items.Append(item);
  return items;
}

void QORMoveTiesInPart(const QORBaseUnknown_var& hlrView, const QORMotionsOfLines& motions) {
  QORExtensionOf<QORHlrViewExt>(hlrView)->MoveTiesInPart(motions);
}

bool QORIsDrawnAsItIs(const QORBaseUnknown_var& item) {
  const QORFeature* record = QORFeature::Of(item);
  QORHlrViewExt* view = record ? QORExtensionOf<QORHlrViewExt>(record->GetFather()) : nullptr;
  return !view || view->ShowsPartAsItIs();
}

void QORShowPresentPart(const QORIView_var& view) {
  const QORIDrwResult_var shown = view;
  if (shown && shown->GetHlrView()) QORISpecObject_var(view)->Update(nullptr);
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

// ----------------------------------------------------------------------------------------------------------- The items

// The components that the view showed before, too, as they stood and as they stand. Not those that were exchanged with
// their assembly.
QORHlrViewExt::Placed QORHlrViewExt::FindPlaced(const std::vector<QORShownBody>& bodies, const Sides& exchanged) {
  const QORBaseUnknown_var data = Fields().GetObject("Generation");
  const QORFields generation(data);
  const std::vector<double> places = generation.GetReals("Places");
  if (places.empty()) return {};
  const auto& components = generation.Record().Find("Shown")->values;  // also those deleted since
  if (places.size() < sizeOfPlace * components.size()) return {};
  std::map<const QORFeature*, const double*> placesBefore;
  const double* place = places.data();
  for (const QORFeatureValue& component : components) {
    placesBefore.emplace(component.GetFeature(), place);
    place += sizeOfPlace;
  }
  Placed placed;
  for (const QORShownBody& each : bodies) {
    if (exchanged.contains(QORFeature::Of(each.product))) continue;
    const auto known = placesBefore.extract(QORFeature::Of(each.product));
    if (!known) continue;  // it is new, or this is another tool of the same part
    placed.components.push_back(each.product);
    const int number = static_cast<int>(placed.components.size());
    placed.before.push_back({QORReadPosition(known.mapped()), nullptr, number});
    placed.now.push_back({each.position, each.body, number});
  }
  std::map<const QORFeature*, QORIBRepAccess_var> accesses;
  for (const QORKnownItem& each : GetIndex().GetItems())
    if (const QORBaseUnknown_var product = QORFields(each.item).GetObject("Product"); each.access)
      accesses.emplace(QORFeature::Of(product), each.access);
  for (std::size_t i = 0; i < placed.components.size(); ++i) {
    placed.accesses.push_back(accesses[QORFeature::Of(placed.components[i])]);
    if (const QORIBRepAccess_var& access = placed.accesses.back()) placed.before[i].body = access->GetBody();
  }
  return placed;
}

QORHlrViewExt::Assemblies QORHlrViewExt::ReadAssemblies() const {
  const QORBaseUnknown_var generation = Fields().GetObject("Generation");
  std::istringstream text(QORFields(generation).GetText("Assemblies").ConvertToChar());
  Assemblies assemblies;
  int number = 0;
  for (std::string names; text >> number && std::getline(text, names, ';');) assemblies[number] = names.c_str();
  return assemblies;
}

// Of components whose assembly was exchanged for its other hand: as if the view were led to that.
QORHlrViewExt::Sides QORHlrViewExt::FindInExchanged(const std::vector<QORShownBody>& bodies,
                                                    QORComparedHands& hands) const {
  const Assemblies assemblies = ReadAssemblies();
  std::map<int, std::vector<std::pair<QORDocument*, QORDocument*>>> exchanged;  // around all that stands there
  Sides sides;
  for (const QORShownBody& each : bodies) {
    const auto names = assemblies.find(GetNumberOfFather(each.product));
    if (names == assemblies.end()) continue;
    const auto [around, isNew] = exchanged.try_emplace(names->first);
    if (isNew) around->second = QORListExchangedAssemblies(each.product, names->second);
    for (const auto& [former, now] : around->second) {
      const auto [before, there] = QORFindOriginals(each.product, *former, *now);
      if (!before) continue;
      QORTellPlace(before, there);
      if (hands.Add(before, there))
        sides.insert_or_assign(QORFeature::Of(each.product), QORExchangedSides::Find(before, there));
    }
  }
  return sides;
}

// By the components that show the part that they showed: what takes each place of that to the mirrored one. Of another
// part, the revisions are told how it lies. None: the assembly isn't mirrored as a whole by edits in place.
std::optional<QORHlrViewExt::Sides> QORHlrViewExt::FindMirrored(const Placed& placed) {
  const auto& [components, before, now, accesses] = placed;
  const auto isInPlace = [](const QORPlacedBody& one, const QORPlacedBody& other) {
    return (one.position.Inverse() * other.position).IsIdentity();
  };
  if (std::ranges::equal(before, now, isInPlace)) return {};
  const std::optional<QORMirrorImage> image = QORFindMirrorImage(before, now);
  // Components that exchange their places may look like it as well. So the mirrored place of one shows another part.
  const auto isOther = [&](const auto& pair) {
    return before[pair.first].body->GetTopology() != now[pair.second].body->GetTopology();
  };
  if (!image || std::ranges::none_of(image->pairs, isOther)) return {};
  Sides sides;
  for (std::size_t i = 0; i < components.size(); ++i) {
    const QORFeature* const component = QORFeature::Of(components[i]);
    const auto motion = before[i].FindMotion(image->motion.GetMatrix(), now[i]);
    if (!motion) continue;
    QORDocument &part = *QORILinkableObject_var(accesses[i])->GetDocument(),
                &next = *components[i]->GetRepresentation()->GetDocument();
    if (&part == &next)
      sides[component].own = motion;
    else
      QORRevisions::Place(part, next, *motion);
  }
  return sides;
}

// By the components that were exchanged for their other hand and take up the same room: what takes each place of the
// former part to the one that has its place in the assembly now.
QORHlrViewExt::Sides QORHlrViewExt::FindInOtherHand(const Placed& placed) {
  Sides sides;
  for (std::size_t i = 0; i < placed.components.size(); ++i)
    if (const auto motion =
            QORFindWayBackInPlace(placed.accesses[i], placed.before[i], placed.components[i], placed.now[i]))
      sides[QORFeature::Of(placed.components[i])].own = motion;
  return sides;
}

// The assembly may have become its mirror image since the view was drawn, as it was exchanged for its other hand or
// edited in place. Then what leads to a part that is its own mirror image goes over to the mirrored place of that.
//
// Or some components were exchanged for their other hand, such as a door that is hung on its other side, and the others
// stay. Then what leads from there to these stays at its place, and so do notes. What is measured within such a
// component, such as from its lock to its edge, goes along with that.
void QORHlrViewExt::FollowOtherHands(const std::vector<QORShownBody>& bodies, bool areReplaced) {
  QORComparedHands hands;
  const Sides exchanged = FindInExchanged(bodies, hands);
  const Placed placed = areReplaced ? FindPlaced(bodies, exchanged) : Placed();
  const std::optional<Sides> mirrored = FindMirrored(placed);
  if (hands.AreOther() || mirrored) QORTellOtherHand(Fields().GetObject("Generation"), hands.AreMirrored() || mirrored);
  GoOver(exchanged, Mirrored);
  if (mirrored)
    GoOver(*mirrored, Mirrored);
  else
    GoOver(FindInOtherHand(placed), InPlace);
}

void QORHlrViewExt::GoOver(const Sides& sides, Hand hand) {
  if (sides.empty()) return;
  const auto findSides = [&](const QORBaseUnknown_var& holder, const char* product) {
    const QORBaseUnknown_var component = QORFields(holder).GetObject(product);
    const auto found = sides.find(QORFeature::Of(component));
    return found == sides.end() ? nullptr : &found->second;
  };
  QORMotionsOfLines ofItems;
  for (const char* const list : {"Items", "Lost"})
    for (const QORBaseUnknown_var& item : Fields().GetObjects(list))
      if (const auto* const own = findSides(item, "Product"))
        if (const auto motion = QORProductLinks(item, "Product", {"Cell"}).GoOver(*own))
          ofItems.emplace(QORFeature::Of(item), *motion);
  QORListValQORBaseUnknown_var connectors;
  QORISpecObject_var(GetImpl())->GetFeatContainer()->ListMembers("QORIConnector", connectors);
  for (const QORBaseUnknown_var& each : connectors) {
    const auto* const own = findSides(each, "_ConnectorToProduct");
    if (!own || QORViewOf(each) != GetView()) continue;
    const QORProductLinks links(each, "_ConnectorToProduct", {"_ConnectorToGeometry"});
    if (hand == Mirrored)
      links.GoOver(*own);
    else
      links.StayInPlace(*own->own);
  }
  MoveTiesInPart(ofItems);
}

void QORHlrViewExt::MoveTiesInPart(const QORMotionsOfLines& motions) {
  ReadItemsAnew();
  if (motions.empty()) return;
  QORListValQORBaseUnknown_var annotations;
  GetView()->GetAnnotationHolder()->ListMembers("QORISpecObject", annotations);
  for (const QORBaseUnknown_var& annotation : annotations)
    for (const QORBaseUnknown_var& tie : QORListTies(annotation)) {
      const QORBaseUnknown_var item = QORFields(tie).GetObject("Reference");
      const auto motion = motions.find(QORFeature::Of(item));
      QORTieRecord record(tie);
      if (motion == motions.end() || !record.seen) continue;
      record.GoOver(motion->second, item);
      record.Store();
    }
}

// Where a product stands for another part than before, its items go over to the cells and features of the same names
// there, with everything that is tied to them. So do those that are lost: the next part may have what this one lacks.
void QORHlrViewExt::FollowReplacedParts(const std::vector<QORShownBody>& bodies) {
  QORKnownItems all = GetIndex().GetItems();
  std::ranges::move(ReadItems("Lost"), std::back_inserter(all));
  std::erase_if(all, [](const QORKnownItem& each) {
    const QORIProduct_var product = QORFields(each.item).GetObject("Product");
    const QORILinkableObject_var part = product ? product->GetReferenceProduct() : QORIProduct_var(),
                                 cell = each.access;
    return !part || (cell && part->GetDocument() == cell->GetDocument());
  });
  FollowOtherHands(bodies, !all.empty());
  bool isReplaced = false;
  for (const QORKnownItem& each : all)
    isReplaced |= QORProductLinks(each.item, "Product", {"Cell", "Feature"}).Follow();
  if (isReplaced) ReadItemsAnew();
}

void QORHlrViewExt::ReadItemsAnew() {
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
  hidden_.LeaveOut(Fields(), lines);

  FollowReplacedParts(bodies);
  const std::unique_ptr<QORTurnedAnnotations> turned = TurnAnnotations(QORGetPlane(generation));
  QORRenewedItems items = QORRenewItems(Fields(), GetIndex().GetItems(), ReadItems("Lost"), lines);
  Know(std::move(items.present));
  const QORFlagged renewed(isRenewed_);
  if (turned) turned->TieAgain();
  QORDrawnThreads::Follow(GetView());
  RecordStamps(bodies);
  TellOfExchangedAssemblies();
  if (items.areOthers) QORTellOperatorsModified(GetView());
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
  return QORTurnedAnnotations::Turn(GetView(), QORMathPlane(coordinates), plane);
}

void QORHlrViewExt::RecordStamps(const std::vector<QORShownBody>& bodies) const {
  const QORBaseUnknown_var data = Fields().GetObject("Generation");
  const QORFields generation(data);
  std::vector<QORBaseUnknown_var> products;
  std::vector<double> stamps, places;
  for (const QORShownBody& each : bodies) {
    const QORISpecObject_var product = each.product;
    if (!products.empty() && products.back() == product) continue;  // another tool of the same part
    products.emplace_back(product);
    stamps.push_back(product->GetUpdateStamp());
    places.resize(places.size() + sizeOfPlace);
    each.position.GetCoef(&places[places.size() - sizeOfPlace]);
  }
  if (generation.GetObjects("Shown") != products) {
    generation.Unset("Shown");
    for (const QORBaseUnknown_var& product : products) generation.Append("Shown", product);
  }
  generation.SetReals("Stamps", stamps);
  if (products.size() > 1) generation.SetReals("Places", places);
}

// Who points at a component may tell of an assembly that it stands in. That may be another one by now, though the
// component looks as it did.
void QORHlrViewExt::TellOfExchangedAssemblies() {
  const QORBaseUnknown_var data = Fields().GetObject("Generation");
  const QORFields generation(data);
  const Assemblies former = ReadAssemblies();
  Assemblies now;
  QORUnicodeString text;
  for (const QORIProduct_var product : generation.GetObjects("Shown")) {
    const int father = GetNumberOfFather(product);
    if (!father || now.contains(father)) continue;
    const QORUnicodeString& names = now[father] = QORNameAssembliesAround(product);
    text = text + std::to_string(father).c_str() + names + ";";
  }
  if (now == former) return;
  generation.SetText("Assemblies", text);
  const auto isExchanged = [&former](const auto& each) {
    const auto before = former.find(each.first);
    return before != former.end() && !(before->second == each.second);
  };
  if (std::ranges::any_of(now, isExchanged))
    for (const QORKnownItem& each : GetIndex().GetItems()) each.item->Changed();
}

// ----------------------------------------------------------------------------------------------------------- Questions

void QORHlrViewExt::Know(QORKnownItems items) {
  index_ = QORItemIndex(std::move(items));
  const QORFeature& record = Fields().Record();
  indexedAt_ = record.IsNull() ? -1 : record.GetModificationCount();  // a closed drawing tells nothing of what it holds
}

QORItemIndex& QORHlrViewExt::GetIndex() {
  if (indexedAt_ != Fields().Record().GetModificationCount() || !index_.IsUpToDate()) Know(ReadItems("Items"));
  return index_;
}

QORKnownItems QORHlrViewExt::ReadItems(const char* list) const {
  QORKnownItems items;
  for (const QORBaseUnknown_var& item : Fields().GetObjects(list)) {
    QORFeature* record = QORFeature::Of(item);
    const QORKnownItem* known = index_.Find(record);
    QORIBRepAccess_var access = known ? known->access : nullptr;
    if (!access || access->IsNull()) access = QORFields(item).GetObject("Cell");
    items.push_back({record, access, access ? access->GetCell() : nullptr});
  }
  return items;
}

void QORHlrViewExt::GetItemsOfElement(const QORBaseUnknown_var& element, QORListValQORIDrawItem_var& items,
                                      QORBaseUnknown*, QORBaseUnknown*) {
  QORIProduct_var product;
  if (QORIConnector_var(element)) product = QORFields(element).GetObject("_ConnectorToProduct");
  items.Append(ListItemsOf(element, product));
}

std::vector<QORCell_var> QORHlrViewExt::ListCellsOf(const QORBaseUnknown_var& element) {
  const QORIConnector_var connector = element;
  std::vector<QORCell_var> cells;
  if (const QORIBRepAccess_var access = connector ? QORBaseUnknown_var(connector->GiveReferenceObject()) : element) {
    for (const QORCell_var cell : access->ListCells()) cells.push_back(cell);
  } else if (element && !connector) {
    for (const QORKnownItem& each : GetIndex().GetItems()) {
      QORListValQORBaseUnknown_var makers;
      if (each.access) each.access->ListFeatures(makers);
      if (makers.Locate(element)) cells.push_back(each.cell);
    }
  }
  return cells;
}

QORListValQORIDrawItem_var QORHlrViewExt::ListItemsOf(const QORBaseUnknown_var& element,
                                                      const QORIProduct_var& product) {
  const std::vector<QORCell_var> cells = ListCellsOf(element);
  const QORListValQORIDrawItem_var found = GetIndex().ListItemsOf(cells, product);
  if (found.Size()) return found;
  const QORIView_var view = GetView();
  const bool isSection = view && view->GetGenerationData()->GetSection();
  std::vector<QORCell_var> neighbours;
  for (const QORCell_var& cell : cells)
    if (isSection || QORFace_var(cell)) std::ranges::copy(QORListNeighbours(cell), std::back_inserter(neighbours));
  return GetIndex().ListItemsOf(neighbours, product);
}

QORListValQORIDrawItem_var* QORHlrViewExt::GetItemsOfProduct(const QORIProduct_var& product) {
  return new QORListValQORIDrawItem_var(GetIndex().ListItemsIn(product));
}

QOR2DBoundingBox* QORHlrViewExt::GetBox() {
  const QORMathBox2D& box = GetIndex().GetBox();
  if (box.IsEmpty()) return nullptr;
  const auto small = [](double value) { return static_cast<float>(value); };
  return new QOR2DBoundingBox{small(box.GetLow().x), small(box.GetHigh().x), small(box.GetLow().y),
                              small(box.GetHigh().y)};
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
