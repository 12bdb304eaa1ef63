/*
 * Reads and writes the attributes that make up a connector and works out from them its product,
 * place, view, associativity and the object it refers to. Answers that took some effort are
 * remembered, mostly through Recall, where GetAnswers offers room for them; without it the same
 * questions are answered from the attributes each time. FindReference and GetPointedSpecFeat both
 * turn away a connector whose product is gone or whose document ids don't agree, before they
 * follow a link. Names stored beside links serve as a second way to technological results.
 */
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"

#include <set>

#include "host/drawing/constraints.h"
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/number_list.h"
#include "host/part/part.h"
#include "host/part/tech_results.h"
#include "host/runtime/error.h"
#include "interfaces/lifecycle.h"
#include "library/LightConnector.m/LocalInterfaces/TechnologicalResults.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/AssociativityFields.h"

// Any interface of the connector will do, since the extension is looked up on the implementation
// object behind it. A null argument and an object without the extension both give null, which
// callers have to test.
QORDrwConnectorFeat* QORDrwConnectorFeat::Of(const QORBaseUnknown* connector) {
  if (AnnMissing(connector)) return nullptr;
  QORDrwConnectorFeat* found = QORExtensionOf<QORDrwConnectorFeat>(connector->GetImpl());
  return AnnMissing(found) ? nullptr : found;
}

// ------------------------------------------------------------------------------------------------------ What it stores

QORISpecAttrKey_var QORDrwConnectorFeat::GetKey(const char* name) {
  const QORISpecAttrAccess_var access = GetAccess();
  if (AnnMissing(name) || AnnMissing(access)) return nullptr;
  const QORISpecAttrKey_var key = access->GetAttrKey(name);
  // A known attribute may be absent from a given connector, and then the key is simply null. Only
  // a name that ConnectorAttribute doesn't know counts as a mistake.
  if (!key) AnnFails(ConnectorAttribute::Find(name), "Not Existing Attribute on Connector.");
  return key;
}

bool QORDrwConnectorFeat::IsValued(const char* name) {
  // The remembered answers are searched in order by name. An absent attribute is remembered as
  // well, with the answer false.
  if (const Answers* known = GetAnswers())
    for (const auto& [attribute, isValued] : known->stored.areValued)
      if (attribute == name) return isValued;
  const QORISpecAttrKey_var key = GetKey(name);
  const bool isValued = key && GetAccess()->IsValued(key);
  if (Answers* answers = GetAnswers()) answers->stored.areValued.emplace_back(name, isValued);
  return isValued;
}

// One matching bit is enough: with 2 stored, asking for 1 | 2 gives true. To require several bits
// together, ask for each separately.
bool QORDrwConnectorFeat::Has(int anyOfTheseBits) {
  return Recall(&Answers::Stored::bits, [this] { return QORDrwCtorModelToolbox::GetCtorVersion(GetAccess()); }) &
         anyOfTheseBits;
}

void QORDrwConnectorFeat::SetBits(int bits, bool on) {
  const QORISpecAttrAccess_var access = GetAccess();
  // The present bits are read from the attribute and not from the remembered answer, so no recent
  // change is overwritten. With 5 present, setting 2 stores 7, and clearing 4 stores 1.
  const int present = QORDrwCtorModelToolbox::GetCtorVersion(access);
  const HRESULT result = QORDrwCtorModelToolbox::SetCtorVersion(access, on ? present | bits : present & ~bits);
  AnnFails(SUCCEEDED(result), "could not set version on ctor");
}

void QORDrwConnectorFeat::SetSOResolManufMode(int mode) {
  // Any other mode is refused, as it would set unrelated bits.
  if (!AnnFails(mode == CntrManufInProcess || mode == CntrManufExtract)) SetBits(mode);
}

unsigned char QORDrwConnectorFeat::GetAutoRestoreIntegrityMode() {
  // Without the old mark the connector decides for itself, and an absent bit means yes. With the
  // mark its generative view decides, and without such a view the answer is no.
  if (!Has(CntrOldSectionMark)) return !Has(CntrNoAutoRestore);
  const QORIView_var view = GetParentView();
  const QORIDftGenData_var generation =
      view && QORCntrUtilities::IsDftGenerativeView(view) ? view->GetGenerationData() : nullptr;
  return generation && generation->GetRestoreIntegrity() > 0;
}

// ------------------------------------------------------------------------------------------------------- Associativity

namespace {

// Old connectors have shorter lists, under the other names.
constexpr const char *Integers[] = {"AssocData1Int", "IntAtt"}, *Reals[] = {"AssocData1Double", "DoubleAtt"};

QORISpecAttrKey_var FindList(const QORISpecAttrAccess_var& access, const char* const (&names)[2]) {
  // The current name wins if both lists should exist.
  const QORISpecAttrKey_var key = access->GetAttrKey(names[0]);
  return key ? key : access->GetAttrKey(names[1]);
}

}  // namespace

HRESULT QORDrwConnectorFeat::ReadAssociativity(QORAnnAssociativity& record) {
  const auto read = [this] {
    StoredRecord stored;
    const QORISpecAttrAccess_var access = GetAccess();
    const std::vector<double> integers = QORGetNumbers(access, FindList(access, Integers));
    if (integers.empty()) return stored;
    // Stored lists may be shorter or longer than the record. A list of two integers fills the
    // first two members and sets the count to 2, while surplus numbers are ignored.
    stored.integerCount = static_cast<int>(std::min(std::size(AssociativityIntegers), integers.size()));
    for (int i = 0; i < stored.integerCount; ++i)
      stored.values.*AssociativityIntegers[i] = static_cast<int>(integers[i]);
    const QORISpecAttrKey_var key = FindList(access, Reals);
    stored.hasReals = static_cast<bool>(key);
    std::vector<double> reals = QORGetNumbers(access, key);
    // Missing reals become 0 and surplus ones are cut off, so the loop can run over all members.
    reals.resize(std::size(AssociativityReals));
    for (std::size_t i = 0; i < reals.size(); ++i) stored.values.*AssociativityReals[i] = reals[i];
    return stored;
  };
  const StoredRecord stored = Recall(&Answers::Stored::record, read);
  // Without integers there is no record. The caller's record isn't touched in that case.
  if (!stored.integerCount) return S_FALSE;
  // A short list may end before the cell index, so it is preset to 1. The test after the loop
  // raises a stored 0 or negative value to 1 as well, as cells are counted from 1.
  record.CellIndex = 1;
  for (int i = 0; i < stored.integerCount; ++i)
    record.*AssociativityIntegers[i] = stored.values.*AssociativityIntegers[i];
  if (record.CellIndex < 1) record.CellIndex = 1;
  if (stored.hasReals) {
    for (const auto member : AssociativityReals) record.*member = stored.values.*member;
    // Undoes what HideLength did on writing. Without stored reals, the caller's real members keep
    // the values they came with.
    FindLength(record);
  }
  return S_OK;
}

void QORDrwConnectorFeat::WriteAssociativity(const QORAnnAssociativity& record) {
  // The length is hidden in a copy, so the caller's record stays as it is.
  const QORAnnAssociativity stored = HideLength(record);
  const QORISpecAttrAccess_var access = GetAccess();
  const auto write = [&](const char* const(&names)[2], const auto& members) {
    // A list under the old name is reused, so that a connector doesn't end up with one under each
    // name. The new name is added only if neither exists.
    QORISpecAttrKey_var key = FindList(access, names);
    if (!key) key = ConnectorAttribute::Add(access, names[0]);
    std::vector<double> numbers;
    numbers.reserve(std::size(members));
    // The order of the members is the order in the stored list. ReadAssociativity goes through the
    // same tables, so rearranging them would change the meaning of stored connectors.
    for (const auto member : members) numbers.push_back(stored.*member);
    QORSetNumbers(access, key, numbers);
  };
  write(Integers, AssociativityIntegers);
  write(Reals, AssociativityReals);
  // The buffer is cleared only after both lists are written, so that it isn't filled again from a
  // half-written record.
  ClearBuffer();
}

// ------------------------------------------------------------------------------------------------- What that leads to

QORISpecObject_var QORDrwConnectorFeat::GetProduct(unsigned char* valued) {
  // Product and flag are remembered as a pair. A null product with the flag set means a link that
  // leads nowhere, and without it that there never was one.
  const auto [product, isValued] = Recall(&Answers::Stored::product, [this] {
    unsigned char hasLink = 0;
    const QORISpecObject_var found = QORDrwCtorModelToolbox::GetCtorProduct(GetAccess(), &hasLink);
    return std::pair(found, hasLink);
  });
  if (valued) *valued = isValued;
  return product;
}

std::shared_ptr<const QORMathTransformation> QORDrwConnectorFeat::GetContext() {
  const auto find = [this] {
    return std::shared_ptr<const QORMathTransformation>(QORCntrUtilities::GetTransfo(GetProduct(), GetParentView()));
  };
  // The place is remembered only if the connector stores its own view. A view found through
  // whatever points at the connector can change without the connector changing, so the place is
  // then worked out each time.
  return GetOwnView() ? Recall(&Answers::Stored::place, find) : find();
}

QORIView_var QORDrwConnectorFeat::GetOwnView() {
  return Recall(&Answers::Stored::view,
                [this] { return QORIView_var(QORDrwCtorModelToolbox::GetCtorView(GetAccess())); });
}

QORIView_var QORDrwConnectorFeat::GetParentView() {
  if (const QORIView_var own = GetOwnView()) return own;
  // Constraints may point at each other.
  std::set<const QORBaseUnknown*> visited;
  // A connector without a view of its own looks for one through the constraint that points at it.
  // Say C1 points at the connector and C1 and C2 point at each other: the loop goes to C1, then
  // C2, then C1 again, where the insertion fails and the search ends with null.
  for (QORISpecObject_var feature = this; feature && visited.insert(feature->GetImpl()).second;) {
    QORListValQORISpecAttribute_var links;
    feature->ListPointing(links);
    // Only the first pointing link is followed.
    const QORISpecObject_var owner = links.Size() ? links[1]->GetOwner() : nullptr;
    if (const QORIView_var view = owner) return view;
    // Only a constraint leads any further. Any other owner that isn't a view ends the search.
    if (!QORIDimCst_var(owner)) return nullptr;
    if (const QORIView_var view = QORViewOf(owner->GetFather())) return view;
    feature = owner;
  }
  return nullptr;
}

// The product is gone, or the part was shown through one that the connector has lost. A component that its group has
// lost is still there, but stands for nothing.
bool QORDrwConnectorFeat::IsProductGone() {
  unsigned char valued = 0;
  // A product that is found counts as gone only if it is a component whose "Reference" has no
  // value.
  if (const QORISpecObject_var product = GetProduct(&valued))
    return product->IsAKindOf("PrdInstance") && !QORFields(product).IsValued("Reference");
  // The link is stored but leads to nothing, so the product has been lost.
  if (valued) return true;
  // No product was ever linked. That is in order for a view made from a part, but if the source of
  // the view is a product document, the geometry must have been shown through a component.
  const QORIView_var view = IsValued(DfCntrToGeom) ? GetParentView() : nullptr;
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : nullptr;
  QORDocument* source = generation ? generation->GetSourceDocument() : nullptr;
  return source && source->GetType() == "QORProduct";
}

namespace {

// Sheet metal is numbered in its folded and in its unfolded form. Which one links are followed in holds for the whole
// process, so it is given back at the end.
class SheetMetalNumbering {
 public:
  SheetMetalNumbering(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key, const QORIView_var& view) {
    constexpr int folded = 1, unfolded = 2;
    QORIDocId_var id;
    QORDocument* document = nullptr;
    int isSheetMetal = 0;
    QORUnicodeString context;
    // Each step needs what the one before it found. If any of them fails, or the document isn't
    // sheet metal, the numbering stays as it was.
    if (SUCCEEDED(QORSpecLinkServices::GetPointedDocId(access, key, id)) && id &&
        SUCCEEDED(QORDocumentServices::GetDocumentInSession(id, document)) &&
        SUCCEEDED(QORMmrSwitchModeServices::IsItASheetMetalPart(document, isSheetMetal)) && isSheetMetal)
      QOREtiquetteServices::ForceNumView(view && SUCCEEDED(QORCntrUtilities::IsUnFolded(view, context)) ? unfolded
                                                                                                        : folded);
  }
  SheetMetalNumbering(const SheetMetalNumbering&) = delete;
  ~SheetMetalNumbering() { QOREtiquetteServices::ForceNumView(before_); }

 private:
  // Read before the body of the constructor runs, so this is the value from before any forcing.
  // The destructor can set it back in all cases, even if nothing was forced.
  int before_ = QOREtiquetteServices::GetForcedNumView();
};

}  // namespace

HRESULT QORDrwConnectorFeat::GetReferenceObject(QORILinkableObject_var& object, unsigned char* valued) {
  const Answers* known = GetAnswers();
  // The remembered reference comes without its flag, so a caller that wants the flag always causes
  // a new search.
  if (known && known->reference && !valued) {
    object = *known->reference;
  } else {
    object = FindReference(valued);
    // A null result is remembered too, so a connector without a reference isn't searched again for
    // each question.
    if (Answers* answers = GetAnswers()) answers->reference = object;
  }
  return object ? S_OK : E_FAIL;
}

QORILinkableObject_var QORDrwConnectorFeat::FindReference(unsigned char* valued) {
  // On this early way out the flag isn't written, so callers have to give it a value beforehand.
  const QORISpecAttrKey_var key = IsProductGone() || !HasCntrConsistentDocIds() ? nullptr : GetKey(DfCntrToGeom);
  if (!key) return nullptr;
  // Has to live until the geometry is read, as the link is followed in the numbering that it sets.
  // It is destroyed after the return value is made.
  const SheetMetalNumbering numbering(GetAccess(), key, GetParentView());
  return QORDrwCtorModelToolbox::GetCtorGeometry(GetAccess(), valued);
}

namespace {

constexpr const char* TechResKindAttribute = "CntrFeatKind";

}  // namespace

// S_OK means that the feature was found, S_FALSE that the connector isn't linked to a feature at
// all, and E_FAIL that it is but the feature can't be reached. The caller's feature changes only
// with S_OK.
HRESULT QORDrwConnectorFeat::GetPointedSpecFeat(QORISpecObject_var& feature) {
  if (IsProductGone() || !HasCntrConsistentDocIds()) return E_FAIL;
  const QORISpecAttrAccess_var access = GetAccess();
  const QORISpecAttrKey_var key = access->GetAttrKey(DfCntrToFeat);
  if (!key) return S_FALSE;
  if (const QORISpecObject_var found = access->GetSpecObject(key)) {
    feature = found;
    return S_OK;
  }
  QORUnicodeString name;
  const QORIProduct_var product = GetProduct();
  // The link leads nowhere. Only a technological result can still be found by its name, and that
  // needs the product to search in.
  if (!IsOnTR() || !product || FAILED(GetNamingStability(name))) return E_FAIL;
  QORISpecObject_var found;
  if (const QORISpecAttrKey_var kind = GetKey(TechResKindAttribute)) {
    const QORILinkableObject_var part = product->GetRepresentation();
    // The stored kind is passed along with the name to narrow the search in the document of the
    // part.
    if (part) found = FindTechRes(part->GetDocument(), name, static_cast<TechResKind>(access->GetInt(kind)));
  } else {
    QORCreateQORIDrwTechnoResultServices()->FindByName(name, product, found);  // old connectors don't know the kind
  }
  if (!found) return E_FAIL;
  feature = found;
  return S_OK;
}

QORISpecObject_var QORDrwConnectorFeat::GetActiveToolFromSpec(const QORISpecObject_var& feature) {
  if (AnnMissing(feature)) return nullptr;
  // The tool stored with the connector comes first, then the highest visible one of the feature,
  // and last the feature itself. The result is null only if no feature was given.
  if (const QORISpecObject_var stored = QORDrwCtorModelToolbox::GetCtorTool(GetAccess())) return stored;
  const QORISpecObject_var tool = QORMecModServices::GetHighestVisibleMechanicalTool(feature);
  return tool ? tool : feature;
}

HRESULT QORDrwConnectorFeat::GetNamingStability(QORUnicodeString& name) {
  if (!IsValued(DfCntrFeatName) || !Has(CntrOnTechResult | CntrOnTmpGeomOnFeat)) return E_FAIL;
  name = GetAccess()->GetString(GetKey(DfCntrFeatName));
  if (!IsOnTmpGeomOnFeat()) return S_OK;
  // What old connectors have behind the last colon is no part of it.
  const std::u16string_view text = name.View();
  // "Rib.1:3" gives "Rib.1", while a name without a colon stays whole. The new string is built
  // before the name lets go of the characters that the view looks at.
  if (const std::size_t colon = text.rfind(u':'); colon != text.npos)
    name = QORUnicodeString(text.data(), static_cast<int>(colon));
  return S_OK;
}

HRESULT QORDrwConnectorFeat::UpdateTRNameIfSo() {
  if (AnnFails(IsOnTR())) return E_UNEXPECTED;
  QORISpecObject_var feature;
  // S_FALSE isn't enough here, since it leaves the feature null.
  if (GetPointedSpecFeat(feature) != S_OK) return E_FAIL;
  const QORITerTechResBase_var result = feature;
  QORUnicodeString name;
  if (AnnFails(result && SUCCEEDED(result->GetName(name)))) return E_UNEXPECTED;
  const QORISpecAttrAccess_var access = GetAccess();
  const QORISpecAttrKey_var key = ConnectorAttribute::Add(access, DfCntrFeatName),
                            kind = ConnectorAttribute::Add(access, TechResKindAttribute);
  if (AnnFails(key && kind, "Connector on TR name cannot be updated.")) return E_FAIL;
  // It may have been found by its name.
  if (const HRESULT linked = access->SetLinkable(GetKey(DfCntrToFeat), feature); FAILED(linked)) return linked;
  access->SetInt(kind, static_cast<int>(KindOf(feature)));
  return access->SetString(key, name);
}

HRESULT QORDrwConnectorFeat::SetNewBRepLink(const QORIBRepAccess_var& access) {
  const QORISpecAttrAccess_var attributes = GetAccess();
  const QORILinkableObject_var connector = this, target = access;
  // The conditions are tested in order, and the last one does the writing, so the link changes
  // only if all the others hold. It must be a linked connector with geometry, its present link
  // must stay inside the document (0 would mean external), and the target must lie in the same
  // location.
  if (AnnMissing(target) || AnnFails(QORCntrUtilities::GetCntrType(this) == DrwCntrTypeLinked) ||
      AnnFails(IsValued(DfCntrToGeom)) ||
      AnnFails(QORSpecLinkServices::IsLinkExternal(attributes, GetKey(DfCntrToGeom), 0) != 0) ||
      AnnFails(QORDbiDocumentServices::IsSameLocation(connector, target) == S_OK) ||
      AnnFails(SUCCEEDED(QORDrwCtorModelToolbox::SetCtorGeometry(attributes, target))))
    return E_UNEXPECTED;
  // What was found through the old link no longer holds. This comes only after the new one is
  // stored.
  Outdate();
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------- Curves of it

HRESULT QORDrwConnectorFeat::GetListOfItems(QORListPtrQORGeometry& items) {
  // Emptied first, so that the caller doesn't keep older items when this fails.
  items.RemoveAll();
  const QORISpecAttrAccess_var access = GetAccess();
  const QORISpecAttrKey_var key = GetKey("ListOfItems");
  const QORIDrwAccessContainer_var drawing = GetFeatContainer();
  const QORGeoFactory_var factory = drawing ? drawing->GetGeoFactory() : nullptr;
  if (!key || !factory) return E_FAIL;
  // Items are stored as tags of geometry. A tag that no longer leads to any is passed over, and
  // only if none is left does the method fail.
  for (int i = 1; i <= access->GetListSize(key); ++i)
    if (const QORGeometry_var geometry = factory->GetByTag(access->GetInt(key, i))) items.Append(geometry);
  return items.Size() ? S_OK : E_FAIL;
}

HRESULT QORDrwConnectorFeat::SetListOfItems(const QORListValQORIDrawItem_var& items) {
  const QORISpecAttrAccess_var access = GetAccess();
  const QORISpecAttrKey_var key = ConnectorAttribute::Add(access, "ListOfItems");
  if (!key) return E_FAIL;
  // A constraint between a connector and drawn elements needs the lines of the view to be there.
  if (!GetKey("OnHlrForUpdate")) {
    QORListValQORISpecAttribute_var links;
    ListPointing(links);
    // One constraint among the owners of the pointing links is enough.
    const bool isConstrained = std::any_of(links.begin(), links.end(), [](const QORISpecAttribute_var& link) {
      const QORISpecObject_var owner = link->GetOwner();
      return owner && owner->GetImpl()->IsAKindOf("ConstraintHYB");
    });
    const QORIDrwResult_var shown = isConstrained ? GetParentView() : nullptr;
    // The attribute is added only where a constraint needs it. Once it exists, this whole step is
    // skipped on later calls.
    if (shown) access->SetSpecObject(ConnectorAttribute::Add(access, "OnHlrForUpdate"), shown->GetHlrView());
  }
  const Noting noting(*this);
  // Writing to the list adds to its end, so without this the old tags would stay in front of the
  // new ones.
  access->Unset(key);
  // This remains the result if no item has geometry, and the list is then left empty. Otherwise
  // the result is that of the last tag written.
  HRESULT result = E_FAIL;
  for (const QORIDrawItem_var& item : items)
    if (const QORGeometry_var geometry = item ? item->GetGeometry() : nullptr)
      result = access->SetInt(key, geometry->GetTag());
  return result;
}

// ---------------------------------------------------------------------------------------------------------- Interfaces

namespace {

constexpr const char* DoNotUse = "QORIDrwConnectorAccess DO NOT USE in Xq";

}  // namespace

// The connector isn't changed by this call or the two after it. They only report, and those with a
// result fail.
HRESULT QORDrwConnectorFeat::SetViewAttr(QORIView_var) {
  AnnReport(DoNotUse);
  return E_FAIL;
}
HRESULT QORDrwConnectorFeat::ChkViewForAgregation(unsigned char) {
  AnnReport(DoNotUse);
  return E_FAIL;
}
void QORDrwConnectorFeat::SpecsHaveBeenChanged() { AnnReport(DoNotUse); }

QOR_TIE(QORDrwConnectorFeat, QORIDrwConnectorAccess, QORIDrwEltInView, QORIOwnValues, QORISpecObject, LifeCycleObject)

// Constraints may do everything with a connector.
class QORDrwConnectorForCst : public QORICstElement {
  // Apart from this declaration the class adds nothing, so constraints meet the behaviour of
  // QORICstElement unchanged.
  QOR_CLASS(QORDrwConnectorForCst, QORICstElement, QORInterfaceExtension, "LIGHTCONNECTOR")
};
QOR_BOA(QORDrwConnectorForCst, QORICstElement)
