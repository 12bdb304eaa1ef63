#include "host/part/product.h"

#include <algorithm>
#include <map>
#include <set>

#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/revisions.h"
#include "host/features/undo.h"
#include "host/part/part.h"
#include "host/part/product_links.h"
#include "host/runtime/error.h"
#include "interfaces/annotation.h"

QORMathTransformation QORReadPosition(const double c[12]) {
  return {{QORMathVector(&c[0]), QORMathVector(&c[3]), QORMathVector(&c[6])}, QORMathVector(&c[9])};
}

class QORProductExt : public QORImplements<QORIProduct, QORIMovable, QORIMove> {
  QOR_CLASS(QORProductExt, QORBaseUnknown, QORCodeExtension, "PrdProduct")
 public:
  QORIProduct_var GetFather() override {
    const QORISpecObject_var self = this;
    return self ? self->GetFather() : nullptr;
  }
  QORIProduct_var GetReferenceProduct() override {
    return IsAKindOf("PrdInstance") ? QORIProduct_var(QORFields(this).GetObject("Reference")) : QORIProduct_var(this);
  }
  QORILinkableObject_var GetRepresentation() override {
    const QORIProduct_var product = GetReferenceProduct();
    return product && product->IsAKindOf("PrtPart") ? QORILinkableObject_var(product) : nullptr;
  }
  QORIProduct_var GetOccurrence(const QORIProduct_var& root) override {
    for (QORIProduct_var above = this; above; above = above->GetFather())
      if (above == root) return this;
    return nullptr;
  }
  QORBaseUnknown_var GetGeometryObject() override { return this; }

  QORMathTransformation GetPosition() override {
    const std::vector<double> c = QORFields(this).GetReals("Position");
    return c.size() == 12 ? QORReadPosition(c.data()) : QORMathTransformation();
  }
  QORListValQORBaseUnknown_var GetMovable() override { return {QORIMovable_var(this)}; }
};
QOR_TIE(QORProductExt, QORIProduct, QORIMovable, QORIMove)

// An assembly has many parts: all of them can't become one.
class QORComponentLinks : public QORImplements<QORIExternalLinkValuate> {
  QOR_CLASS(QORComponentLinks, QORBaseUnknown, QORCodeExtension, "PrdInstance")
 public:
  HRESULT AcceptText(QORUnicodeString&) override { return S_OK; }
  HRESULT CheckTargetDocument(QORIDocId*, QORUnicodeString& text) override {
    text = "A component stays with its part.";
    return E_FAIL;
  }
  HRESULT ValuateLinks(QORIDocId*) override { return E_FAIL; }
};
QOR_TIE(QORComponentLinks, QORIExternalLinkValuate)

// ----------------------------------------------------------------------------------------- Assemblies in assemblies

namespace {

std::vector<QORBaseUnknown_var> GetInstances(const QORBaseUnknown* product) {
  return QORFields(product).GetObjects("Instances");
}

QORIProduct_var GetRootOf(QORIProduct_var product) {
  while (const QORIProduct_var father = product->GetFather()) product = father;
  return product;
}

// Whether the assembly has the other one in it, however deep.
bool Contains(const QORIProduct_var& assembly, const QORIProduct_var& other) {
  std::vector<QORIProduct_var> reached = {assembly};
  std::set<const QORFeature*> known = {QORFeature::Of(assembly)};
  for (std::size_t next = 0; next < reached.size(); ++next) {
    if (reached[next] == other) return true;
    for (const QORIProduct_var instance : GetInstances(reached[next]))
      if (const QORIProduct_var reference = instance->GetReferenceProduct();
          reference && known.insert(QORFeature::Of(reference)).second)
        reached.push_back(reference);
  }
  return false;
}

void CopyInstance(const QORBaseUnknown* original, const QORFields& instance) {
  const QORFields fields(original);
  instance.SetReals("Position", fields.GetReals("Position"));
  const QORBaseUnknown_var reference = fields.GetObject("Reference");
  if (reference)
    instance.SetObject("Reference", reference);
  else if (!fields.IsValued("Reference"))  // else it is closed
    instance.Unset("Reference");
}

QORUnicodeString GetHome(const QORBaseUnknown_var& feature) {
  return QORILinkableObject_var(feature)->GetDocument()->GetIdentifier();
}

// The number of what the instance has stood for in that assembly; 0: nothing yet. It stands for that again once the
// assembly is back, by undo or by hand, whoever came in with another one in between.
int& GetNumberOfOriginal(const QORFeature& instance, const QORUnicodeString& home) {
  struct Numbers {
    std::map<std::pair<int, QORUnicodeString>, int> all;
  };
  return instance.GetContainer()->GetFindings<Numbers>().all[{instance.GetNumber(), home}];
}

// A part that the instance has shown, and where it would stand now.
struct ShownPart {
  QORUnicodeString document;
  QORMathTransformation position;
};

// Once it shows another part, its place in the assembly tells how that lies: where it was put in, or moved before a
// drawing asked. From then on it moves by itself. A drawing may have missed some of the parts.
void FollowPart(const QORIProduct_var& instance) {
  struct ShownParts {
    std::map<int, std::vector<ShownPart>> all;  // by the numbers of the instances, the present one last
  };
  const QORILinkableObject_var part = instance->GetRepresentation();
  if (!part) return;
  const QORFeature& record = *QORFeature::Of(instance);
  std::vector<ShownPart>& shown = record.GetContainer()->GetFindings<ShownParts>().all[record.GetNumber()];
  QORDocument& document = *part->GetDocument();
  const ShownPart now{document.GetIdentifier(), QORIMovable_var(instance)->GetPosition()};
  const auto tell = [&](QORRevisions::Put put) {
    for (const ShownPart& each : shown)
      if (QORDocument* const before = QORDocument::Find(each.document))
        QORRevisions::Place(*before, document, now.position.Inverse() * each.position, put);
  };
  const auto isCompared = [&](const ShownPart& each) {
    QORDocument* const before = QORDocument::Find(each.document);
    return before && QORRevisions::AreCompared(*before, document);
  };
  if (shown.empty() || shown.back().document != now.document) {
    std::erase_if(shown, [&](const ShownPart& each) { return each.document == now.document; });
    tell(QORRevisions::Put::In);
    shown.push_back(now);
    return;
  }
  const QORMathTransformation moved = now.position * shown.back().position.Inverse();
  if (moved.IsIdentity()) return;
  if (std::ranges::any_of(shown, isCompared)) {
    for (ShownPart& each : shown) each.position = moved * each.position;
  } else {
    tell(QORRevisions::Put::Later);
    shown.back() = now;
  }
}

// What the instance stood for in another assembly, whose container is like this one. Null: it isn't there any more.
QORBaseUnknown_var FindFormer(const QORFields& instance, const QORFeatureContainer& container) {
  const QORDocument* const former = QORDocument::Find(instance.GetText("StandsIn"));
  return former ? former->FindFeature(container.GetPlace(instance.GetInt("StandsFor"))) : nullptr;
}

// What the assembly has for the one that the instance stood for in another one. That one may be gone by now, as after
// undo. Null: it has none.
const QORFeature* FindInRevision(const QORFields& instance, const QORFeature& original) {
  QORFeatureContainer* const container = original.GetContainer();
  const QORBaseUnknown_var former = FindFormer(instance, *container);
  if (const QORFeature* const feature = QORFeature::Of(former)) {
    const bool wasMissed = instance.GetReals("Position").empty();
    return QORRevisions::FindCounterpart(*feature, *container->GetDocument(), wasMissed);
  }
  QORDocument* const home = QORDocument::Find(instance.GetText("StandsIn"));
  const std::string place = container->GetPlace(instance.GetInt("StandsFor"));
  return home ? QORRevisions::FindCounterpartOfGone(place, *home, *container->GetDocument()) : nullptr;
}

// Whether the instance stood for one at the same place.
bool StoodThere(const QORFields& instance, const QORBaseUnknown_var& original) {
  const QORBaseUnknown_var former = FindFormer(instance, *QORFeature::Of(original)->GetContainer());
  const QORFeature* const feature = QORFeature::Of(former);
  if (!feature) return false;
  const QORDocument::Reading reading(*feature->GetContainer()->GetDocument());
  return QORFields(former).GetReals("Position") == QORFields(original).GetReals("Position");
}

// Whether others of its part have gone the same way to where the next revision has them.
bool HasMovedWithOthers(std::size_t mover, const std::vector<QORBaseUnknown_var>& instances,
                        const std::vector<QORBaseUnknown_var>& originals, const std::vector<int>& found) {
  const auto getWay = [&](std::size_t i) {
    return QORIMovable_var(originals[found[i]])->GetPosition() * QORIMovable_var(instances[i])->GetPosition().Inverse();
  };
  const auto isGone = [&](std::size_t i) { return QORFields(instances[i]).GetReals("Position").empty(); };
  if (isGone(mover)) return false;
  const QORMathTransformation back = getWay(mover).Inverse();
  const QORBaseUnknown_var part = QORFields(instances[mover]).GetObject("Reference");
  for (std::size_t i = 0; i < instances.size(); ++i)
    if (found[i] >= 0 && found[i] != found[mover] && !isGone(i) &&
        QORFields(instances[i]).GetObject("Reference") == part && (getWay(i) * back).IsIdentity())
      return true;
  return false;
}

// Two revisions may lack one of several equal components each, and not the same one: then it looks as if what is left
// had moved. But who was missed in the first revision comes back in the second one, and is known by the place, unless a
// whole row has moved on by its pitch.
void LetOneHaveEach(const std::vector<QORBaseUnknown_var>& instances, const std::vector<QORBaseUnknown_var>& originals,
                    std::vector<int>& found) {
  for (int place = 0; place < static_cast<int>(originals.size()); ++place) {
    if (std::ranges::count(found, place) < 2) continue;
    std::vector<std::size_t> thatStoodThere, withOthers;
    for (std::size_t i = 0; i < instances.size(); ++i) {
      if (found[i] != place) continue;
      if (StoodThere(QORFields(instances[i]), originals[place])) thatStoodThere.push_back(i);
      if (HasMovedWithOthers(i, instances, originals, found)) withOthers.push_back(i);
    }
    std::ranges::replace(found, place, -1);
    for (const auto& candidates : {withOthers, thatStoodThere})
      if (candidates.size() == 1) {
        found[candidates[0]] = place;
        break;
      }
  }
}

// Where in the list each instance stands that is one of these; -1: it isn't there. Numbers tell them in their document.
std::vector<int> FindOriginals(const std::vector<QORBaseUnknown_var>& instances,
                               const std::vector<QORBaseUnknown_var>& originals) {
  std::vector<int> found(instances.size(), -1);
  if (originals.empty()) return found;
  const QORUnicodeString home = GetHome(originals[0]);
  std::map<int, int> byNumber;
  for (int i = 0; i < static_cast<int>(originals.size()); ++i) byNumber[QORFeature::Of(originals[i])->GetNumber()] = i;
  std::vector<std::size_t> strangers;
  for (std::size_t i = 0; i < instances.size(); ++i) {
    const QORFields instance(instances[i]);
    const QORUnicodeString from = instance.GetText("StandsIn");
    const bool isFromHere = from.IsNull() || from == home;  // older assemblies don't tell it
    const auto original =
        byNumber.find(isFromHere ? instance.GetInt("StandsFor") : GetNumberOfOriginal(instance.Record(), home));
    if (original != byNumber.end())
      found[i] = original->second;
    else if (!isFromHere)
      strangers.push_back(i);
  }
  const std::set<int> taken(found.begin(), found.end());
  for (const std::size_t i : strangers) {
    const QORFeature* const counterpart = FindInRevision(QORFields(instances[i]), *QORFeature::Of(originals[0]));
    const auto original = byNumber.find(counterpart ? counterpart->GetNumber() : 0);
    if (original != byNumber.end() && !taken.contains(original->second)) found[i] = original->second;
  }
  LetOneHaveEach(instances, originals, found);
  return found;
}

// One whose original is gone stands for nothing, until undo or the next revision brings it back.
void FollowInstances(const QORBaseUnknown* original, const QORBaseUnknown* product) {
  const QORFields fields(product);
  std::vector<QORBaseUnknown_var> instances = GetInstances(product);
  std::erase_if(instances, [](const QORBaseUnknown_var& each) { return !QORFields(each).GetInt("StandsFor"); });
  const std::vector<QORBaseUnknown_var> originals = GetInstances(original);
  const std::vector<int> places = FindOriginals(instances, originals);
  for (int i = 0; i < static_cast<int>(originals.size()); ++i) {
    const QORFeature& each = *QORFeature::Of(originals[i]);
    const auto known = std::ranges::find(places, i);
    const QORBaseUnknown_var instance = known == places.end()
                                            ? QORBaseUnknown_var(fields.Make("Instances", "PrdInstance"))
                                            : instances[known - places.begin()];
    const QORFields copy(instance);
    copy.SetInt("StandsFor", each.GetNumber());
    copy.SetText("StandsIn", GetHome(originals[i]));
    GetNumberOfOriginal(copy.Record(), GetHome(originals[i])) = each.GetNumber();
    if (!(copy.Record().GetName() == each.GetName())) copy.Record().SetName(each.GetName());
    CopyInstance(originals[i], copy);
    FollowPart(instance);
    FollowInstances(originals[i], instance);
  }
  for (std::size_t i = 0; i < instances.size(); ++i)
    if (places[i] < 0) {
      CopyInstance(nullptr, QORFields(instances[i]));
      FollowInstances(nullptr, instances[i]);
    }
}

void FollowAssembly(const QORIProduct_var& instance) {
  const QORIProduct_var assembly = instance->GetReferenceProduct();
  if (!assembly || QORFields(instance).GetInt("StandsFor")) return;
  const QORUnrecorded lasting;
  if (!Contains(assembly, GetRootOf(instance))) FollowInstances(assembly, instance);
}

// In all assemblies that the product stands in, however deep.
void UpdateInstancesAbove(const QORIProduct_var& product) {
  std::vector<QORIProduct_var> reached = {GetRootOf(product)};
  for (std::size_t next = 0; next < reached.size(); ++next)
    QORFeature::Of(reached[next])->ForEachDependent([&reached](QORFeature& dependent) {
      const QORISpecObject_var instance = &dependent;
      if (!dependent.IsAKindOf("PrdInstance") || instance->IsUpToDate(nullptr)) return;
      instance->Update(nullptr);
      if (const QORIProduct_var above = GetRootOf(instance); !std::ranges::count(reached, above))
        reached.push_back(above);
    });
}

// What an instance stands for in the assembly above it; null for one that was put there itself.
QORIProduct_var GetOriginal(const QORIProduct_var& instance) {
  const QORIProduct_var father = QORFields(instance).GetInt("StandsFor") ? instance->GetFather() : QORIProduct_var();
  if (!father) return nullptr;
  QORIProduct_var original = GetOriginal(father);
  if (!original) original = father->GetReferenceProduct();
  if (!original) return nullptr;
  const QORFields fields(instance);
  if (fields.GetText("StandsIn") == GetHome(original))
    return QORFeature::Of(original)->GetContainer()->Find(fields.GetInt("StandsFor"));
  const std::vector<QORBaseUnknown_var> originals = GetInstances(original);
  const int place = FindOriginals({instance}, originals)[0];
  return place < 0 ? QORIProduct_var() : QORIProduct_var(originals[place]);
}

// Itself, what it stands for in the assembly above it, and so on.
std::vector<QORIProduct_var> ListOriginals(QORIProduct_var product) {
  std::vector<QORIProduct_var> originals;
  for (; product; product = GetOriginal(product)) originals.push_back(product);
  return originals;
}

// Those that stand for the same as the component in an assembly above them. All of them: none does.
std::vector<QORIProduct_var> KeepOriginal(const QORIProduct_var& component,
                                          const std::vector<QORIProduct_var>& products) {
  std::vector<std::vector<QORIProduct_var>> originals;
  for (const QORIProduct_var& product : products) originals.push_back(ListOriginals(product));
  for (const QORIProduct_var& original : ListOriginals(component)) {
    std::vector<QORIProduct_var> same;
    for (std::size_t i = 0; i < products.size(); ++i)
      if (std::ranges::find(originals[i], original) != originals[i].end()) same.push_back(products[i]);
    if (!same.empty()) return same;
  }
  return products;
}

}  // namespace

std::pair<QORIProduct_var, QORIProduct_var> QORFindOriginals(const QORIProduct_var& component, QORDocument& former,
                                                             QORDocument& now) {
  for (const QORIProduct_var& copy : ListOriginals(component)) {
    const auto find = [&copy](const QORDocument& assembly) {
      const QORFeature& record = *QORFeature::Of(copy);
      const QORFeatureContainer& container = *record.GetContainer();
      const int number = GetNumberOfOriginal(record, assembly.GetIdentifier());
      return number ? QORIProduct_var(assembly.FindFeature(container.GetPlace(number))) : QORIProduct_var();
    };
    if (const QORIProduct_var before = find(former), there = find(now); before && there) return {before, there};
  }
  return {};
}

std::vector<QORIProduct_var> QORKeepComponent(const QORIProduct_var& component, std::vector<QORIProduct_var> products) {
  if (products.size() > 1) products = KeepOriginal(component, products);
  if (products.size() < 2) return products;
  // Another assembly of the same components, such as the exploded one, has its own instead of it.
  const QORFeature* const counterpart =
      QORRevisions::FindCounterpart(*QORFeature::Of(component), *QORILinkableObject_var(products[0])->GetDocument());
  const auto there = std::ranges::find(products, counterpart, [](const auto& each) { return QORFeature::Of(each); });
  return there == products.end() ? products : std::vector{*there};
}

class QORInstanceExt : public QORSpecObjectExt {
  QOR_CLASS(QORInstanceExt, QORSpecObjectExt, QORDataExtension, "PrdInstance")
 public:
  int Update(QORBaseUnknown_var domain) override {
    // Others in the assembly may have to follow theirs first.
    if (const QORISpecObject_var assembly = QORIProduct_var(GetImpl())->GetReferenceProduct()) assembly->Update(domain);
    FollowAssembly(GetImpl());
    FollowPart(GetImpl());
    return QORSpecObjectExt::Update(domain);
  }
};
QOR_TIE(QORInstanceExt, QORISpecObject, LifeCycleObject)

// The assemblies above take no part in a step, but drawings of them do: they measure again behind this.
class QORProductUndoRedo : public QORImplements<QORIDrwUndoRedo> {
  QOR_CLASS(QORProductUndoRedo, QORIDrwUndoRedo, QORInterfaceExtension, "PrdProduct")
 public:
  void AfterUndoRedo() override {
    const QORIProduct_var product = GetImpl();
    if (product->IsAKindOf("PrtPart")) return;
    if (product->IsAKindOf("PrdInstance")) FollowAssembly(product);
    UpdateInstancesAbove(product);
  }
};
QOR_BOA(QORProductUndoRedo, QORIDrwUndoRedo)

class QORConnectionExt : public QORImplements<QORIConnection> {
  QOR_CLASS(QORConnectionExt, QORBaseUnknown, QORCodeExtension, "PrdConnection")
};
QOR_TIE(QORConnectionExt, QORIConnection)

QORIDocId_var QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(const QORIProduct_var& instance) {
  const QORISpecAttrAccess_var access = instance;
  const QORISpecAttrKey_var key = access ? access->GetAttrKey("Reference") : nullptr;
  QORIDocId_var id;
  if (key) QORSpecLinkServices::GetPointedDocId(access, key, id);
  return id;
}

HRESULT QORPrdWorkModeServices::ChangeWorkMode(const QORIProduct_var& product, const char* mode) {
  if (!product || !mode || std::string_view(mode) != "ProdMode") return E_INVALIDARG;
  const QORIDocId_var id = QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(product);
  QORUnicodeString identifier;
  if (!id || FAILED(id->GetIdentifier(identifier))) return E_FAIL;
  QORDocument* document = QORDocument::Find(identifier);
  if (!document) return E_FAIL;
  document->Load();
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------- Notifications

class QORProductEvents : public QORImplements<> {
  QOR_CLASS(QORProductEvents, QORBaseUnknown, QORImplementation)
};

QORBaseUnknown_var QORPrdGetRootEventDispatcher() {
  static const QORBaseUnknown_var& dispatcher = *new QORBaseUnknown_var(new QORProductEvents);
  return dispatcher;
}

namespace {

template <class Notification>
void Tell(const QORIProduct_var& product, const QORIProduct_var& father = nullptr) {
  Notification notification(product);
  QORPublish(QORPrdGetRootEventDispatcher(), Notification::ClassName(), notification);
  if (father) QORPublish(father, Notification::ClassName(), notification);
}

// To be stored.
std::vector<double> ListCoefficients(const QORMathTransformation& position) {
  if (!position.IsIsometry())
    QORError::Throw(new QORErrorGeometry("A component is as large as its part"), __FILE__, __LINE__);
  std::vector<double> coefficients(12);
  position.GetCoef(coefficients.data());
  return coefficients;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------ Commands

QORDocument* QORProductBuilder::CreateProduct(const QORUnicodeString& storageName) {
  QORDocument* document = QORDocument::Create("QORProduct", storageName);
  const auto container = QORVar<QORFeatureContainer>::Adopt(new QORFeatureContainer("QORPrdCont", document));
  document->AddContainer(container);
  QORFeatureCatalog::Create("PrdProduct", container);
  return document;
}

QORIProduct_var QORProductBuilder::GetRoot(QORDocument* document) {
  if (const QORISpecObject_var part = QORPartBuilder::GetRoot(document)) return part;
  const QORInit_var init = document;
  const QORIContainer_var container = init ? init->GetRootContainer("QORIContainer") : nullptr;
  QORListValQORBaseUnknown_var products;
  if (container) container->ListMembers("QORIProduct", products);
  return products.Size() ? QORIProduct_var(products[1]) : nullptr;
}

QORIProduct_var QORProductBuilder::AddInstance(const QORIProduct_var& father, QORDocument* reference,
                                               const QORMathTransformation& position) {
  const QORIProduct_var referenced = GetRoot(reference);
  if (!father || !referenced) return nullptr;
  const std::vector<double> coefficients = ListCoefficients(position);
  const QORISpecObject_var instance = QORFields(father).Make("Instances", "PrdInstance");
  if (!instance) return nullptr;
  const QORFields fields(instance);
  fields.SetReals("Position", coefficients);
  fields.SetObject("Reference", referenced);
  FollowAssembly(instance);
  Tell<QORPrdProductAddedNotification>(instance, father);
  return instance;
}

void QORProductBuilder::RemoveInstance(const QORIProduct_var& instance) {
  if (const QORIProduct_var original = GetOriginal(instance)) return RemoveInstance(original);
  const QORIProduct_var father = instance ? instance->GetFather() : nullptr;
  if (!father) return;
  Tell<QORPrdProductRemovedNotification>(instance, father);
  QORDeleteFeature(instance);
}

void QORProductBuilder::Move(const QORIProduct_var& instance, const QORMathTransformation& position, int drag) {
  if (!instance) return;
  if (const QORIProduct_var original = GetOriginal(instance)) return Move(original, position, drag);
  const std::vector<double> coefficients = ListCoefficients(position);
  if (drag) Tell<QORPrdBeginDragNotification>(instance);
  QORFields(instance).SetReals("Position", coefficients);
  Tell<QORPrdMovedNotification>(instance);
  if (drag) Tell<QORPrdEndDragNotification>(instance);
}
