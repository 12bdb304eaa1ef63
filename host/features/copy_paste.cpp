/*
 * Copying and pasting are the same operation in two directions: a container extracts a boundary
 * from the chosen objects, and another container's Paste makes copies of it. QORClipboard::Copy
 * pastes into a new clipboard container and keeps that as the current clip; QORClipboard::Paste
 * extracts from the clip and pastes into the target's container, so a clip can be pasted again.
 * Within a paste the order is fixed: create all copies, remap their links, update them parts
 * first, then adjust them to the target. What several steps must know about sources and copies
 * travels in one QORBaseUnknown_Associations.
 */
#include "host/features/copy_paste.h"

#include <map>
#include <set>
#include <unordered_set>

#include "host/features/bring_up_to_date.h"
#include "host/features/closed_documents.h"
#include "host/features/companion.h"
#include "host/features/feature.h"
#include "host/features/guards.h"
#include "host/features/postponed.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"

// ------------------------------------------------------------------------------------------------------------- Formats

namespace {

std::map<QORUnicodeString, std::vector<const QORFormat*>>& Formats() {
  // Allocated and not freed, so that formats with static lifetime can still take themselves out
  // when the process ends. Each name has a list, as several formats may bear the same one.
  static auto& formats = *new std::map<QORUnicodeString, std::vector<const QORFormat*>>;
  return formats;
}

// A format that lives as long as the process.
const QORFormat* LastingFormat(const QORUnicodeString& name) {
  static auto& formats = *new std::map<QORUnicodeString, QORFormat>;
  // The format is built in place, and only if the name is new. Its constructor registers its
  // address, and nodes of a std::map don't move, so the pointer stays good while other names are
  // added.
  return &formats.try_emplace(name, name).first->second;
}

// The names of copies that change the kind of container.
constexpr struct {
  const char* from;
  const char* to;
  const char* format;
} crossings[] = {{"QORZphCont", "QORDrwCont", "QORZphDrwCont"},
                 {"QORDrwCont", "QORZphCont", "QORDrwZphCont"},
                 {"QORPrtCont", "QORDrwCont", "QORQVDDrwCont"}};

// The first row that fits both ends decides, and the direction counts. From QORPrtCont to
// QORDrwCont the third row gives QORQVDDrwCont; the way back has no row and keeps the format of
// the source. Both formats must be there.
const QORFormat* FormatBetween(const QORFormat* from, const QORFormat* to) {
  for (const auto& crossing : crossings)
    if (from->Match(crossing.from) && to->Match(crossing.to)) return LastingFormat(crossing.format);
  return from;
}

}  // namespace

QORFormat::QORFormat(const QORUnicodeString& name) : name_(name) { Formats()[name].push_back(this); }

// The name stays in the map with an empty list, which is why GetRegisteredFormat tests for that
// too. Of several formats with one name, the one registered first answers until it is destroyed.
QORFormat::~QORFormat() { std::erase(Formats()[name_], this); }

const QORFormat* QORFormat::GetRegisteredFormat(const QORUnicodeString& name) {
  const auto found = Formats().find(name);
  return found == Formats().end() || found->second.empty() ? nullptr : found->second.front();
}

const QORFormat* QORDbiCCPToolbox::GetContainerNativeFormat(const QORIContainer_var& container) {
  const QORFeatureContainer* known = QORFeatureContainer::Of(container);
  return known ? LastingFormat(known->GetContentType()) : nullptr;
}

HRESULT QORDbiCCPToolbox::IsFormatNative(const QORBaseUnknown_var& object, const QORFormat* format) {
  const QORISpecObject_var feature = object;
  // The object may be a feature, which is asked for its container, or a container itself.
  const QORIContainer_var container = feature ? feature->GetFeatContainer() : QORIContainer_var(object);
  const QORFormat* native = GetContainerNativeFormat(container);
  if (!native || !format) return E_INVALIDARG;
  // S_FALSE is a success code, so FAILED() doesn't catch a format that is not native. Callers have
  // to compare with S_OK.
  return format->Match(native->GetName()) ? S_OK : S_FALSE;
}

int QORSpecIsClipSource(const QORIContainer_var& container) {
  const QORFeatureContainer* known = QORFeatureContainer::Of(container);
  return known && known->GetUse() == QORFeatureContainer::Clipboard;
}

// ------------------------------------------------------------------------------------------------------------ Features

QOR_TIE(ObjectCCP_SPEC, QORICutAndPastable)
QOR_TIE(ObjectCCP_EARLYSPEC, QORICutAndPastable)

int ObjectCCP_SPEC::BoundaryExtract(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var*,
                                    const QORFormat*) const {
  boundary.Append(GetImpl());
  return 1;
}

int ObjectCCP_SPEC::BoundaryRemove(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                                   const QORFormat* format) const {
  // The class is named to avoid the virtual call: a derived class that extracts more than itself
  // doesn't thereby have more removed.
  return ObjectCCP_SPEC::BoundaryExtract(boundary, objects, format);
}

int ObjectCCP_SPEC::Create(QORBaseUnknown_Associations& associations, const QORFormat*) {
  QORFeature* source = QORFeature::Of(this);
  if (!source || source->IsNull()) return 0;
  const QORIContainer_var target = associations.GetTargetContainer();
  // The object may have come along already as part of another one. That counts as success, and a
  // second copy would break the links to the first.
  if (!associations.LocateSource(source)) source->CopyTo(QORFeatureContainer::Of(target), associations);
  return 1;
}

// Called on the copy, not on the source, and after all links were remapped.
int ObjectCCP_SPEC::Update(QORBaseUnknown_Associations&, const QORFormat*, QORListValQORBaseUnknown_var*) {
  // Dimensions and broken annotations duplicate the element from this link.
  if (IsAKindOf("DrwDimension") || IsAKindOf("DrwAnnBroken")) return 1;
  QORFeature* copy = QORFeature::Of(this);
  if (const QORFeatureAttribute* element = copy ? copy->Find("JeleYqElt") : nullptr) copy->Unset(*element->key);
  return 1;
}

// ---------------------------------------------------------------------------------------------------------- Containers

class QORContainerCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORContainerCCP, ObjectCCP_SPEC, QORCodeExtension, "QORFeatureContainer")
 public:
  int BoundaryExtract(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                      const QORFormat* format) const override {
    const int extracted = AskEach(boundary, objects, [&](const QORICutAndPastable_var& object) {
      return object->BoundaryExtract(boundary, objects, format);
    });
    // Has to come after AskEach, since the companions are chosen by what the boundary holds then.
    // BoundaryRemove adds none.
    AddCompanions(boundary);
    return extracted;
  }
  int BoundaryRemove(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                     const QORFormat* format) const override {
    return AskEach(boundary, objects, [&](const QORICutAndPastable_var& object) {
      return object->BoundaryRemove(boundary, objects, format);
    });
  }
  QORListValQORBaseUnknown_var Paste(QORListValQORBaseUnknown_var& objects, QORListValQORBaseUnknown_var* targets,
                                     const QORFormat* format) override;

 private:
  template <class F>
  static int AskEach(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects, F ask) {
    int extracted = 0;
    if (objects)
      for (const QORBaseUnknown_var& object : *objects)
        if (const QORICutAndPastable_var copyable = object) extracted |= ask(copyable) != 0;
    // Several may need the same one. To look for it each time would take long in a large selection.
    std::unordered_set<const QORBaseUnknown*> known;
    // Keeps the first of each object and the order: A, B, A becomes A, B. The whole boundary is
    // gone through, including what the caller had put in before. Null entries stay.
    QORListValQORBaseUnknown_var once;
    for (const QORBaseUnknown_var& object : boundary)
      if (!object || known.insert(object->GetImpl()).second) once.Append(object);
    boundary = once;
    return extracted;
  }
  void AddCompanions(QORListValQORBaseUnknown_var& boundary) const;
};
QOR_TIE(QORContainerCCP, QORICutAndPastable)

void QORContainerCCP::AddCompanions(QORListValQORBaseUnknown_var& boundary) const {
  std::unordered_set<const QORBaseUnknown*> copied;
  for (const QORBaseUnknown_var& object : boundary)
    if (object) copied.insert(object->GetImpl());
  QORListValQORBaseUnknown_var companions;
  QORFeatureContainer::Of(this)->ListMembers("QORICompanion", companions);
  for (const QORICompanion_var companion : companions) {
    if (copied.contains(companion->GetImpl())) continue;
    // Climbs from the served object through its fathers, because an object is copied with its
    // parts. If a companion serves a text whose father is in the boundary, the second step finds
    // it. If the climb ends at null, the companion stays behind.
    QORISpecObject_var served = companion->GetServed();
    while (served && !copied.contains(served->GetImpl())) served = served->GetFather();
    if (served) boundary.Append(companion);
  }
}

namespace {

// The father of the original, kept on a copy that has none: in the clipboard, or exported. A father of its own counts
// more.
struct FormerFather final : QORFeatureData {
  QORBaseUnknown_WR father;
  // Empty on purpose. CopyTo copies a feature's data, so without this what is pasted from the
  // clipboard would inherit the former father of the clipboard's copy.
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<FormerFather>(); }
};

// Copies the objects, remaps the links of the copies and lets each finish itself, parts before their owners.
void MakeCopies(const QORListValQORBaseUnknown_var& objects, QORBaseUnknown_Associations& copies,
                QORListValQORBaseUnknown_var* targets, const QORFormat* format) {
  const QORCounted later(QORLinkIndex::postponed);
  // If the first object adds 3 pairs, the second is already among them and the third adds 2, this
  // holds 3, 3, 5.
  std::vector<std::size_t> ends;  // of what each object added to the copies
  for (const QORBaseUnknown_var& object : objects) {
    if (const QORICutAndPastable_var source = object) source->Create(copies, format);
    ends.push_back(copies.GetPairs().size());
  }
  // Waits until every object was created, because the selected objects may point at each other.
  // Remapped one by one, the early ones would miss the copies of the later ones.
  for (std::size_t i = 0; i < copies.GetPairs().size(); ++i)
    if (QORFeature* copy = QORFeature::Of(copies.GetPairs()[i].copy)) copy->Remap(copies);
  if (QORSpecIsClipSource(copies.GetTargetContainer())) QORKeepFathers(copies);

  std::size_t start = 0;
  for (const std::size_t end : ends) {
    // CopyTo notes an owner before its parts, so going backwards reaches the parts first. With
    // ends of 3, 3, 5 the order is 2, 1, 0, then nothing, then 4, 3. The index is compared before
    // it is lowered, so it doesn't wrap at a start of 0.
    for (std::size_t i = end; i-- > start;) {
      const QORBaseUnknown_var copy = copies.GetPairs()[i].copy;
      // A source may have been copied to nothing, and a copy may be gone before its turn comes.
      if (!copy || copy->IsNull()) continue;
      if (const QORICutAndPastable_var pasted = copy) pasted->Update(copies, format, targets);
    }
    start = end;
  }
}

bool IsGone(const QORBaseUnknown_var& copy) { return copy->GetImpl()->IsNull(); }

// A copy that cannot live there is deleted, and the user is told why. Others may go with it.
void Adjust(const QORBaseUnknown_var& copy, QORISpecObject_var target) {
  // Adjusting one copy can delete others, so this one may be gone by now. It then gives a null
  // element and is left alone.
  const QORIDrwElement_var element = IsGone(copy) ? QORBaseUnknown_var() : copy;
  if (!element || !target) return;
  try {
    element->AdjustForPaste(target);
  } catch (const QORError::ThrowSmartPtr& error) {
    QORLog::Write("shown", error->GetText().ConvertToChar());
    QORDeleteFeature(copy);
  }
}

// What an annotation hangs on comes before it, so that it finds that at its place. Who has come is no longer waiting.
void AdjustInOrder(const QORBaseUnknown_var& copy, const QORISpecObject_var& target,
                   std::set<const QORFeature*>& waiting) {
  // Erasing also marks the copy as visited, which ends circles. If A and B point at each other, A
  // is erased, B is visited, its way back to A returns here, and B is adjusted before A. Copies
  // that are not in the set are not adjusted at all.
  if (!waiting.erase(QORFeature::Of(copy))) return;
  QORListValQORBaseUnknown_var connectors, others;
  const QORIDrwElement_var element = IsGone(copy) ? QORIDrwAnnotation_var() : QORIDrwAnnotation_var(copy);
  if (element) element->GetPointedElements(connectors, others);
  // The connectors are collected because the call wants a list for them, but they are not
  // followed.
  for (const QORBaseUnknown_var& each : others)
    if (QORIDrwAnnotation_var(each)) AdjustInOrder(each, target, waiting);
  Adjust(copy, target);
}

}  // namespace

QORListValQORBaseUnknown_var QORContainerCCP::Paste(QORListValQORBaseUnknown_var& objects,
                                                    QORListValQORBaseUnknown_var* targets, const QORFormat* format) {
  const QORIContainer_var container = this;
  const QORPostponed::Scope postponed;
  QORBaseUnknown_Associations copies(container);
  try {
    MakeCopies(objects, copies, targets, format);
  } catch (const QORError::ThrowSmartPtr&) {  // all copies or none
    // Goes over all pairs and not just the given objects, as parts and other objects may have been
    // copied along. The error is then thrown on to the caller.
    for (const auto& pair : copies.GetPairs())
      if (QORFeature* copy = QORFeature::Of(pair.copy)) copy->Delete();
    throw;
  }
  QORLinkIndex::TellLeftObjects();

  // Lists count from 1, and just the first target is used. Copying to the clipboard passes no
  // targets; onto is then empty and the adjusting below is skipped.
  const auto* path = targets && targets->Size() ? QORCast<QORPathElement>((*targets)[1]) : nullptr;
  const QORListValQORBaseUnknown_var onto = path ? path->GetElements() : QORListValQORBaseUnknown_var();
  QORListValQORBaseUnknown_var top;
  std::set<const QORFeature*> met;  // several objects may have asked for the same one to be copied along
  for (const QORBaseUnknown_var& object : objects) {
    const QORBaseUnknown_var copy = copies.IsAssociatedTo(object);
    const QORFeature* feature = QORFeature::Of(copy);
    // Takes the copies that have no father of their own. The others are parts of something copied
    // and come to their place with it.
    if (feature && !feature->IsNull() && !feature->GetFather() && met.insert(feature).second) top.Append(copy);
  }
  if (onto.Size()) {
    // The last element of the target path is where the copies go. AdjustInOrder empties met along
    // the way, so each is adjusted once, whatever order they were asked in.
    for (const QORBaseUnknown_var& copy : top) AdjustInOrder(copy, onto[onto.Size()], met);
    // A text may have come before the dimension that it quotes, and that may have been left out.
    for (const auto& pair : copies.GetPairs())
      if (const QORICompanion_var companion = pair.copy) companion->Arrive();
  }
  QORListValQORBaseUnknown_var pasted;
  for (const QORBaseUnknown_var& copy : top) {
    // Here the answer of Arrive counts: a companion that didn't find what it serves is deleted,
    // and the next line keeps it out of the result.
    if (const QORICompanion_var companion = copy; companion && !companion->Arrive()) QORDeleteFeature(copy);
    if (IsGone(copy)) continue;
    // The result is a path and not a bare object: a target path of X, Y and a copy C give X, Y, C.
    // LastElements takes C out again.
    QORListValQORBaseUnknown_var elements = onto;
    elements.Append(copy);
    pasted.Append(QORPathElement_var::Adopt(new QORPathElement(elements)));
  }
  return pasted;
}

// ------------------------------------------------------------------------------------------------------------ Commands

namespace {

// A connector that copies in the clipboard point at, with its place in its document.
struct SharedConnector {
  // Both are held by counting handles, so their records can still be asked after the features were
  // removed from the document. The key tells in which attribute of the father the connector was
  // listed.
  QORVar<QORFeature> connector, father;
  QORAttributeKey* list;

  // False: it is there, or there is no place for it any more.
  bool BringBack() const {
    const QORFeatureContainer* document = connector->GetContainer();
    // Acts only if the connector is removed while its document and father are still there. If the
    // same connector is noted twice, the second call finds it alive and returns false, so it is
    // not listed twice.
    if (!connector->IsNull() || !document || document->IsNull() || father->IsNull()) return false;
    connector->BringBack();
    // The connector is alive again by now, so that the father gets a link to a living feature.
    // Connecting comes last, when it is back at its place.
    father->ChangeValue(*list, 0, QORFeature::LinkTo(connector));
    if (const QORIDrwSubscriber_var subscriber = QORBaseUnknown_var(connector)) subscriber->DoConnection();
    return true;
  }
};

struct Clip {
  QORVar<QORFeatureContainer> container;
  QORListValQORBaseUnknown_var roots;
  std::vector<SharedConnector> shared;
};
Clip& CurrentClip() {
  static Clip& clip = *new Clip;
  return clip;
}

QORListValQORBaseUnknown_var LastElements(const QORListValQORBaseUnknown_var& paths) {
  QORListValQORBaseUnknown_var last;
  for (const QORBaseUnknown_var& path : paths) {
    const auto& elements = QORCast<QORPathElement>(path)->GetElements();
    // The last element is at Size(), not Size() - 1. Each entry must be a path with at least one
    // element.
    last.Append(elements[elements.Size()]);
  }
  return last;
}

std::vector<SharedConnector> FindShared(const QORVar<QORFeatureContainer>& clipboard) {
  std::vector<SharedConnector> shared;
  std::unordered_set<const QORFeature*> known;
  QORListValQORBaseUnknown_var copies;
  clipboard->ListMembers("", copies);
  for (const QORBaseUnknown_var& copy : copies)
    for (const QORFeatureAttribute& attribute : QORFeature::Of(copy)->GetAttributes())
      for (const QORFeatureValue& value : attribute.values) {
        QORFeature* const target = value.IsLink() ? value.GetFeature() : nullptr;
        // Targets inside the clipboard are copies themselves and need no rescue. What matters is a
        // connector outside that the originals still share.
        if (!target || target->GetContainer() == clipboard || !QORIDrwConnector_var(target)) continue;
        if (!target->GetFather() || !known.insert(target).second) continue;
        // The father's attribute is found from the other side, by going through all that points at
        // the connector and keeping the links that its father holds.
        for (const QORFeature::Pointer& link : QORFeature::Pointing(target))
          if (link.holder == target->GetFather()) shared.push_back({target, link.holder, link.key});
      }
  return shared;
}

QORIContainer_var ContainerOf(const QORBaseUnknown_var& object) {
  const QORISpecObject_var feature = object;
  return feature ? feature->GetFeatContainer() : QORIContainer_var(object);
}

}  // namespace

HRESULT QORClipboard::Copy(const QORListValQORBaseUnknown_var& objects) {
  // The first object decides for all: its container extracts the boundary and gives the format.
  const QORIContainer_var source = objects.Size() ? ContainerOf(objects[1]) : nullptr;
  const QORICutAndPastable_var from = source;
  if (!from) return E_FAIL;
  QORBringUpToDate(source);  // what a copy can't follow any more it tells as it is now
  const QORFormat* format = QORDbiCCPToolbox::GetContainerNativeFormat(source);
  QORListValQORBaseUnknown_var boundary;
  from->BoundaryExtract(boundary, &objects, format);
  if (!boundary.Size()) return E_FAIL;

  // The former content just goes: deleting it would also delete what the originals share with it.
  const auto container = QORVar<QORFeatureContainer>::Adopt(new QORFeatureContainer(QORFeatureContainer::Clipboard));
  // Set before anything is put in, because Paste later asks the clipboard for its native format
  // and must get that of the source.
  container->SetContentType(format->GetName());
  const QORICutAndPastable_var clipboard = container;
  // The new clip is complete before it is assigned, so if pasting throws, the former one is still
  // there.
  CurrentClip() = {container, LastElements(clipboard->Paste(boundary, nullptr, format)), {}};
  CurrentClip().shared = FindShared(container);
  return CurrentClip().roots.Size() ? S_OK : E_FAIL;
}

HRESULT QORClipboard::Cut(const QORListValQORBaseUnknown_var& objects) {
  // Nothing is deleted unless the copy succeeded. An empty selection fails there as well, so
  // objects[1] exists below.
  if (const HRESULT copied = Copy(objects); FAILED(copied)) return copied;
  const QORIContainer_var source = ContainerOf(objects[1]);
  QORListValQORBaseUnknown_var removed;
  const QORICutAndPastable_var from = source;
  from->BoundaryRemove(removed, &objects, QORDbiCCPToolbox::GetContainerNativeFormat(source));
  // Deleting one object may take others of the list with it, and these are skipped.
  for (const QORBaseUnknown_var& object : removed)
    if (!object->IsNull()) QORDeleteFeature(object);
  return S_OK;
}

QORListValQORBaseUnknown_var QORClipboard::Paste(const QORBaseUnknown_var& target) {
  if (!target || target->IsNull()) return {};  // below, closed documents can be read, and would take copies in
  // A copy of the clip, whose handles keep its container and features for the whole paste even if
  // the current clip is replaced meanwhile.
  const Clip clip = CurrentClip();
  const QORIContainer_var container = ContainerOf(target);
  const QORICutAndPastable_var from = clip.container, to = container;
  if (!from || !to) return {};
  QORBringUpToDate(container);  // copies come to their places among what it shows now
  // Copies find their elements by what the originals were tied to, also while that drawing is closed, or their part.
  const QORReadingClosedDocuments reading;
  // Removed connectors return before the paste, so that the new copies find them when their links
  // are made. Those that are still unused afterwards are deleted again at the end, and the
  // document has gained nothing but the copies.
  std::vector<QORVar<QORFeature>> broughtBack;
  for (const SharedConnector& each : clip.shared)
    if (each.BringBack()) broughtBack.push_back(each.connector);
  const QORFormat* format = FormatBetween(QORDbiCCPToolbox::GetContainerNativeFormat(clip.container),
                                          QORDbiCCPToolbox::GetContainerNativeFormat(container));
  QORListValQORBaseUnknown_var boundary, targets;
  from->BoundaryExtract(boundary, &clip.roots, format);
  // A target without a path leaves targets empty; the copies are then made but not adjusted to an
  // element.
  if (const QORIPathAccess_var path = target) targets.Append(path->GetPath());
  const QORListValQORBaseUnknown_var pasted = LastElements(to->Paste(boundary, &targets, format));
  for (const QORVar<QORFeature>& each : broughtBack)
    if (!each->IsNull() && !each->IsUsed()) QORDeleteFeature(each);
  return pasted;
}

void QORKeepFathers(const QORBaseUnknown_Associations& copies) {
  for (const auto& pair : copies.GetPairs()) {
    QORFeature* copy = QORFeature::Of(pair.copy);
    const QORFeature* source = QORFeature::Of(pair.source);
    // A copy whose father was copied too has one of its own and gets no note. The former father is
    // held weakly, so the clipboard doesn't keep it alive.
    if (copy && source && source->GetFather() && !copy->GetFather())
      copy->ChangeData<FormerFather>().father = source->GetFather();
  }
}

QORISpecObject_var QORClipboard::GetFatherOfOriginal(const QORBaseUnknown_var& copy) {
  const QORFeature* feature = QORFeature::Of(copy);
  const FormerFather* former = feature ? feature->GetData<FormerFather>() : nullptr;
  // Null when there was no note, as for a copy whose father was copied with it. A copy pasted from
  // the clipboard has an empty note, so it has to be asked of the clipboard's copy.
  return former ? former->father.Get() : QORBaseUnknown_var();
}
