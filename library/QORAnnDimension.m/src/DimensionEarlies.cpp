/*
 * Keeps the early objects of dimensions, lines and values in shape. An emulator declares the
 * facets a new object has at once, a synchronizer makes an object follow its reference, and
 * DimEarlyPattern fills one object and instantiates copies from it. A facet must be declared
 * before it is selected, and selected before its slots are read or written.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionEarlies.h"

#include "host/features/document.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QOR_BOA(QORDrwDimensionEarlySynchronize, QORISpecSynchronize)
QOR_BOA(QORDrwDimLinesEarlySynchronize, QORISpecSynchronize)
QOR_BOA(QORDrwDimValueEarlySynchronize, QORISpecSynchronize)

namespace {

// The constructors register these types when the static objects are made. Each name must match an
// entry of EarlyTypes, or GetDimFacets finds nothing and new objects get no facets.
QORDrwDimEarlyEmulator dimensionEmulator("QORDrwDimensionEarly");
QORDrwDimEarlyEmulator linesEmulator("QORDrwDimLinesEarly");
QORDrwDimEarlyEmulator circularLineEmulator("CircularDimLine");
QORDrwDimEarlyEmulator curvilinearLineEmulator("CurvilinearDimLine");
QORDrwDimEarlyEmulator circularExtensionEmulator("CircularExtLine");
QORDrwDimEarlyEmulator valueEmulator("QORDrwDimValueEarly");

// The slots of one type that the source has a value in; the target's others go back to having none.
template <int code>
void CopySlots(const QORIEarlySpec_var& source, const QORIEarlySpec_var& target, int count) {
  using Slot = DimSlotType<code>;
  // Slots count from 1, and both objects must have the same facet selected. Unsetting keeps a
  // value that the source has lost from lingering in the target.
  for (int index = 1; index <= count; ++index) {
    if (source->IsValued(Slot::kind, index))
      Slot::Set(*target, Slot::Get(*source, index), index);
    else
      target->Unset(Slot::kind, index);
  }
}

void SynchronizeSubObjects(const QORIEarlySpec_var& early, const char* facet, int count) {
  for (int index = 1; index <= count; ++index) {
    // Selected anew for each part, so that GetSubObject does not depend on what the previous
    // Synchronize left selected.
    early->SelectFacet(facet);
    const QORISpecSynchronize_var part = early->GetSubObject(index);
    if (part) part->Synchronize();
  }
}

}  // namespace

QORDrwDimEarlyEmulator::QORDrwDimEarlyEmulator(const char* lateType) : lateType_(lateType) { Register(lateType); }

// Optional facets are left out here and get declared when something needs them.
void QORDrwDimEarlyEmulator::OnCreate(QORBaseUnknown* early) {
  const QORIEarlySpec_var spec = early;
  if (AnnMissing(spec)) return;
  for (const DimFacet& facet : GetDimFacets(lateType_))
    if (facet.isThereAtOnce) DimSlots(spec).DeclareFacet(facet.name);
}

HRESULT QORDrwDimEarlySynchronizeAdapter::Synchronize() {
  const QORISpecObject_var object = GetImpl();
  const QORIEarlySpec_var target = GetImpl();
  if (AnnMissing(object) || AnnMissing(target)) return E_UNEXPECTED;
  const QORISpecObject_var reference = object->GetReference();
  // An object without a reference has nothing to follow, which is no failure.
  if (!reference) return S_OK;
  const QORIEarlySpec_var source = reference;
  if (AnnMissing(source)) return E_UNEXPECTED;

  for (const DimFacet& facet : ListSynchronizedFacets()) {
    // A facet that the reference lacks is passed over; the target keeps its own, if it has one.
    if (!source->HasFacet(facet.name)) continue;
    DimSlots(target).DeclareFacet(facet.name);
    SynchronizeSubObjects(target, facet.name, facet.group->GetNbSubObjectLink());
    // Selected only after the sub-objects are done, as that step selects facets on the target as
    // well.
    if (source->SelectFacet(facet.name) != S_OK || target->SelectFacet(facet.name) != S_OK) continue;
    // The flags of extension lines in space are kept as integers, at the places of their bytes.
    const bool holdsFlags = facet.group == &DimMathBlock;
    // For DimMath the number of bytes sets how many integers are copied; the bytes themselves
    // follow with the last call.
    CopySlots<1>(source, target, holdsFlags ? facet.group->GetNbByte() : facet.group->GetNbInteger());
    const bool holdsGaps = facet.group == &ExtensionLineGapBlock;  // more of them than the group tells
    CopySlots<2>(source, target, holdsGaps ? 4 * DimMaxGaps : facet.group->GetNbReal());
    constexpr int namesOfFormats = 2;  // at most, behind the texts that the group tells
    CopySlots<3>(source, target, facet.group->GetNbString() + namesOfFormats);
    CopySlots<6>(source, target, facet.group->GetNbByte());
  }
  return S_OK;
}

const QORIContainer_var& GetPatternContainer() {
  static const auto& container = *new QORIContainer_var(
      QORVar<QORFeatureContainer>::Adopt(new QORFeatureContainer(QORFeatureContainer::Startups)));
  return container;
}

// The pattern is written on the first call and reused: a hundred copies cost one run of write_. A
// failed attempt is not remembered, so the next call tries again.
QORIEarlySpec_var DimEarlyPattern::Copy(const QORIContainer_var& container) {
  if (!pattern_) {
    const QORISpecObject_var written = QORCreateEarlySpec(type_, type_, GetPatternContainer());
    if (AnnMissing(written)) return nullptr;
    if (AnnFails(SUCCEEDED(write_(written)))) {
      // A pattern that is only partly written must not stay behind in the container that all
      // patterns share.
      QORDeleteFeature(written);
      return nullptr;
    }
    pattern_ = written;
  }
  const QORIEarlySpec_var copy = container ? pattern_->InstanciateForCopy(type_, container, nullptr) : nullptr;
  AnnMissing(copy);
  return copy;
}
