/*
 * Answers questions about a connector (its type, the state of its target, its product, section
 * data, geometry and placement) and makes a few changes to it, up to cutting it off from the part.
 * Most methods fetch the QORDrwConnectorFeat behind the connector and give a neutral value or an
 * error if there is none. The type, the target state and measured geometry are kept with that
 * feature, so that repeated questions needn't be worked out again. Output parameters often stay
 * untouched on failure, so check the result before reading them.
 */
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"

#include <memory>

#include "host/drawing/axis_lines.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/link_services.h"
#include "host/features/path_object.h"
#include "host/part/part.h"
#include "host/part/tech_results.h"
#include "host/runtime/digest.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeomFromDim.h"

// ------------------------------------------------------------------------------------------------- What a connector is

namespace {

// The first match wins, so the order is part of the result: a connector that keeps its own numbers
// counts as converted even if it also has a link.
QORDrwCntrType FindType(QORDrwConnectorFeat& feature) {
  if (feature.KeepsNumbers()) return DrwCntrTypeConvertedGeom;
  if (feature.IsOnTR()) return DrwCntrTypeOnTechResult;
  if (feature.IsOnTmpGeomOnFeat()) return DrwCntrTypeOnTmpGeomOnFeat;
  if (feature.IsValued(DfCntrToGeom)) {
    QORILinkableObject_var reference;
    feature.GetReferenceObject(reference);
    return QORIDrwPointedFeature_var(reference) ? DrwCntrTypeLinkedPointedFeat : DrwCntrTypeLinked;
  }
  // The product link counts only beside a geometry link without value.
  if (feature.GetKey(DfCntrToGeom) && feature.IsValued(DfCntrToPrd)) return DrwCntrTypeLinked;
  // What counts is whether the attribute exists, not whether its list has entries.
  return feature.GetKey("_LinkStack") ? DrwCntrTypeTechnoLink : DrwCntrTypeNoLinkStack;
}

// Lists the geometry the connector points to and derives the state from that list, using the
// feature's own marks to tell the remaining cases apart.
int FindTargetState(const QORIDrwConnector_var& connector, QORDrwConnectorFeat& feature) {
  QORListValQORBaseUnknown_var pointed;
  try {
    pointed = QORIConnector_var(connector)->ListPointedElements("QORGeometry", nullptr);
  } catch (const QORError::ThrowSmartPtr&) {
    // An error thrown while the links are resolved counts as a lost target, so callers get a state
    // and not an exception.
    return DimParentGone;
  }
  // Has to come before the next test, which would report the same empty list as a lost target.
  if (pointed.Size() == 0 && feature.ShowsOtherSide()) return DimParentInPart;
  // One null entry is enough: if a connector points to two elements and one can't be found, the
  // target counts as gone. Locate gives positions from 1, so 0 means that there is no null.
  if (pointed.Size() == 0 || pointed.Locate(nullptr) > 0) return DimParentGone;
  if (feature.KeepsNumbers())
    return QORDftFurtiveGeomFromDim::HasLostItem(connector) ? DimParentGone : DimParentConverted;
  return feature.HasTechnoLink() ? DimParentDrawn : DimParentInPart;
}

}  // namespace

// False also when there is no connector or the call fails, so a false answer doesn't prove that
// there is a link stack.
bool QORCntrUtilities::IsOnCell(const QORIDrwConnector_var& connector) {
  int isOnCell = 0;
  return connector && SUCCEEDED(connector->HasNoLinkStack(&isOnCell)) && isOnCell;
}

bool QORCntrUtilities::HasTechnoLink(const QORIDrwConnector_var& connector) {
  // Starts at 1, the opposite of IsOnCell, so that a call which leaves it unwritten doesn't pass
  // for a techno link. The two methods can both be false and aren't each other's negation.
  int isOnCell = 1;
  return connector && SUCCEEDED(connector->HasNoLinkStack(&isOnCell)) && !isOnCell;
}

QORDrwCntrType QORCntrUtilities::GetCntrType(const QORIDrwConnector_var& connector) {
  if (AnnMissing(connector)) return DrwCntrTypeUnknown;
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  // A connector without our feature behind it is treated as having no link stack; only a null
  // connector is of unknown type.
  if (!feature) return DrwCntrTypeNoLinkStack;
  using Stored = QORDrwConnectorFeat::Answers::Stored;
  // The type is worked out by FindType and kept as an int, hence the casts in both directions.
  return static_cast<QORDrwCntrType>(
      feature->Recall(&Stored::type, [&] { return static_cast<int>(FindType(*feature)); }));
}

int QORCntrUtilities::GetTargetState(const QORIDrwConnector_var& connector) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return DimParentUnreadable;
  // A state worked out earlier is returned as it is, without looking at the target again.
  if (const auto* answers = feature->GetAnswers(); answers && answers->targetState) return *answers->targetState;
  const int state = FindTargetState(connector, *feature);
  // The answers are fetched anew and not held across the search. If the feature offers none, the
  // state is still returned, just not kept.
  if (auto* answers = feature->GetAnswers()) answers->targetState = state;
  return state;
}

// Tries the feature that the connector itself reports, then its reference object if that is a
// pointed feature or temporary geometry on a feature. Compare the result with S_OK: the last
// failure path passes on the first attempt's code, which needn't be an error code.
HRESULT QORCntrUtilities::GetPointedSpecFeat(const QORIDrwConnector_var& connector, QORISpecObject_var& feature) {
  QORDrwConnectorFeat* ours = QORDrwConnectorFeat::Of(connector);
  if (!ours) return E_FAIL;
  QORISpecObject_var found;
  const HRESULT result = ours->GetPointedSpecFeat(found);
  if (result == S_OK) {
    // A feature was found but is of the wrong kind. This ends the search; the reference object
    // isn't tried.
    if (!QORITerTechResBase_var(found)) return E_NOINTERFACE;
    feature = found;
    return S_OK;
  }
  QORILinkableObject_var reference;
  ours->GetReferenceObject(reference);
  if (!QORIDrwPointedFeature_var(reference) && !QORIDrwTmpGeomOnFeat_var(reference)) return result;
  feature = reference;
  return S_OK;
}

HRESULT QORCntrUtilities::AmIPointing(const QORIDrwConnector_var& connector, QORBaseUnknown* object,
                                      unsigned char& pointing) {
  // Cleared first, so a failed lookup reads as "not pointing" even if the caller ignores the
  // result.
  pointing = 0;
  QORISpecObject_var feature;
  const HRESULT result = GetPointedSpecFeat(connector, feature);
  // Without the test for null, a missing object could be compared as if it were a real candidate.
  if (result == S_OK) pointing = object && feature == object;
  return result;
}

// If there is no feature, valued isn't written, so the caller should set it beforehand.
QORISpecObject_var QORCntrUtilities::GetProduct(const QORIDrwConnector_var& connector, unsigned char* valued) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  return feature ? feature->GetProduct(valued) : nullptr;
}

// Finds the product that stands for the given one in the view. The given product is returned if it
// is below the view's source or if the view shows no counterpart; null means that the counterparts
// couldn't be narrowed down to one.
QORIProduct_var QORCntrUtilities::FindShownProduct(const QORIView_var& view, const QORIProduct_var& product) {
  if (QORIsBelowSource(view, product)) return product;
  std::vector<QORIProduct_var> showing = QORListProductsShowing(view, product);
  if (showing.empty()) return product;
  if (showing.size() > 1) {
    // Several candidates are told apart by position: the one to keep is placed in the view where
    // the given product sits in its own assembly.
    const std::unique_ptr<QORMathTransformation> before(GetTransfo(product, nullptr));
    std::erase_if(showing, [&](const QORIProduct_var& each) {
      const std::unique_ptr<QORMathTransformation> place(GetTransfo(each, view));
      if (!place) return before && FAILED(QORAnnServices::IsTransfoIdentity(before.get()));
      // The step from one placement to the other, which is the identity if they agree. With the
      // product shifted by 10, a candidate at 10 gives -10 + 10 = 0 and stays, while one at 25
      // gives 15 and is dropped. If the product has no placement, the candidate's own must be the
      // identity.
      const QORMathTransformation way = before ? before->Inverse() * *place : *place;
      return FAILED(QORAnnServices::IsTransfoIdentity(&way));
    });
  }
  // Two candidates at the same place, or none left, give null and not an arbitrary choice.
  return showing.size() == 1 ? showing.front() : QORIProduct_var();
}

// True if the view has sources but none of its products shows the given one. A null product or a
// view without sources gives false. The view itself must be set.
bool QORCntrUtilities::ShowsOtherParts(const QORIView_var& view, const QORIProduct_var& product) {
  const QORIDftGenRequest_var sources = view->GetGenerationData();
  return product && sources && sources->GetCount() > 0 && QORListProductsShowing(view, product).empty();
}

HRESULT QORCntrUtilities::GetFeatFromTechnoCntr(const QORIDrwConnector_var& connector, QORISpecObject_var& feature) {
  feature = nullptr;
  const QORISpecObject_var object = connector;
  const QORISpecAttribute_var stack = object ? object->GetAttribute("_LinkStack") : nullptr;
  // Searches the stack from its last entry to its first, counting from 1, and takes the first path
  // object or ditto it meets. With a ditto at 2 and some other element at 3, entry 3 is passed
  // over and the ditto is returned.
  for (int i = stack ? stack->GetListSize() : 0; i > 0; --i) {
    const QORISpecObject_var element = stack->GetSpecObject(i);
    if (!element) return E_FAIL;  // it is gone, and the view around it isn't meant
    if (!QORIPathObjectFactory_var(element) && !QORI2DDitto_var(element)) continue;
    feature = element;
    return S_OK;
  }
  return E_FAIL;
}

HRESULT QORCntrUtilities::GetRefDocIdFromPrdInstance(const QORIProduct_var& instance, QORIDocId_var& id) {
  const QORIDocId_var found = QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(instance);
  if (!found) return E_FAIL;
  id = found;
  return S_OK;
}

// Derived from the document's identifier alone, so the same identifier gives the same number. Only
// 32 bits are kept and two documents may share a number, so don't use it as a unique key.
std::uint32_t QORCntrUtilities::GetNumber(const QORDocument& document) {
  QORDigest digest;
  const std::string identifier = document.GetIdentifier().ConvertToChar();
  digest.Add(identifier.data(), identifier.size());
  return static_cast<std::uint32_t>(digest.Get());
}

// -------------------------------------------------------------------------------------------------------- Section data

QORISpecObject_var QORCntrUtilities::GetSectionData(const QORIDrwConnector_var& connector) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  return feature ? QORDrwCtorModelToolbox::GetCtorSectionData(feature->GetAccess()) : nullptr;
}

QORISpecObject_var QORCntrUtilities::GetCuttingLine(const QORIDrwConnector_var& connector) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  return feature ? feature->GetCuttingLine() : nullptr;
}

// S_FALSE means that the connector has no section data; the flag is then left as the caller set
// it, though sectionData has been overwritten.
HRESULT QORCntrUtilities::GetSectionData(const QORIDrwConnector_var& connector, QORISpecObject_var& sectionData,
                                         int& flag) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return E_UNEXPECTED;
  unsigned char exists = 0;
  sectionData = QORDrwCtorModelToolbox::GetCtorSectionData(feature->GetAccess(), &exists);
  if (!exists) return S_FALSE;
  // Without either mark no flag was ever stored, and the caller gets CntrNoSectionFlag instead of
  // a value that looks like a real zero.
  const bool isRecorded = feature->Has(CntrSectionRecorded | CntrOldSectionMark);
  flag = isRecorded ? feature->Has(CntrSectionFlag) : CntrNoSectionFlag;
  return S_OK;
}

HRESULT QORCntrUtilities::SetSectionData(const QORIDrwConnector_var& connector, const QORISpecObject_var& sectionData,
                                         int flag) {
  if (!sectionData) return E_FAIL;
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return E_UNEXPECTED;
  const QORISpecAttrAccess_var access = feature->GetAccess();
  const QORISpecAttrKey_var key = ConnectorAttribute::Add(access, "SectionDataSketch");
  if (!key) return E_UNEXPECTED;
  // The sketch is stored before the marks, so a failure here leaves the recorded flag as it was.
  if (const HRESULT result = access->SetSpecObject(key, sectionData); FAILED(result)) return result;
  // CntrNoSectionFlag stores the sketch alone and keeps any flag recorded earlier. Of other values
  // only zero or nonzero survives: 7 is stored just like 1.
  if (flag != CntrNoSectionFlag) {
    feature->SetBits(CntrSectionFlag, flag != 0);
    feature->SetBits(CntrSectionRecorded);
  }
  return S_OK;
}

unsigned char QORCntrUtilities::IsComputeAnn2DGeomMode(const QORIDrwConnector_var& connector) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  return feature && feature->IsComputeAnn2DGeomMode();
}

void QORCntrUtilities::SetComputeAnn2DGeometryMode(const QORIDrwConnector_var& connector) {
  if (QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector)) {
    feature->SetComputeAnn2DGeomMode();
    // Comes after the change of mode, so that what was buffered under the old mode isn't used
    // again.
    feature->ClearBuffer();
  }
}

// ---------------------------------------------------------------------------------------------------- Where it can be

unsigned char QORCntrUtilities::HasExternalLink(const QORISpecAttrAccess_var& attributes) {
  if (AnnMissing(attributes)) return 0;
  QORListValQORISpecAttrKey_var keys;
  attributes->ListAttrKeys(keys);
  for (const QORISpecAttrKey_var& key : keys) {
    const bool isList = key->GetKind() == tk_list;
    // A single value is read once with index 0, a list from 1 to its size. A list of 3 gives 1, 2,
    // 3, and an empty one runs from 1 to 0, which is no pass at all.
    const int last = isList ? attributes->GetListSize(key) : 0;
    // A return of 0 from IsLinkExternal means yes, and one such link settles the answer for all
    // attributes.
    for (int i = isList; i <= last; ++i)
      if (QORSpecLinkServices::IsLinkExternal(attributes, key, i) == 0) return 1;
  }
  return 0;
}

// Null is an invalid argument and isn't reported, even if a report is asked for. Products and
// parts are accepted.
HRESULT QORCntrUtilities::IsAcceptableForPrdLink(QORISpecObject* feature, unsigned char report) {
  if (!feature) return E_INVALIDARG;
  if (QORIProduct_var(feature) || QORIPrtPart_var(feature)) return S_OK;
  if (report) AnnReport("The given feature isn't acceptable for a connector product link");
  return E_FAIL;
}

unsigned char QORCntrUtilities::IsDftGenerativeView(const QORIView_var& view) {
  if (AnnMissing(view)) return 0;
  constexpr int ofDrawing = 0;
  // Both conditions are needed: the view must have the generative behaviour and also be of the
  // drawing kind.
  return TrivexGenerativeViewBehavior_var(view) && view->GetViewKind() == ofDrawing;
}

void QORCntrUtilities::LetRest(const QORBaseUnknown_var& connector) {
  // The feature drops its buffer before the host lets the object rest. A connector without our
  // feature still goes through the second step.
  if (QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector)) feature->ClearBuffer();
  QORLetRest(connector);
}

// Gives the name of the unfolded view as context. On a folded view the context is overwritten with
// a placeholder although the call fails; on a null view it isn't touched.
HRESULT QORCntrUtilities::IsUnFolded(const QORIView_var& view, QORUnicodeString& context) {
  const QORISpecObject_var feature = view;
  if (!feature) return E_FAIL;
  constexpr int unfolded = 2;
  if (feature->GetAttribute("UnfoldedView")) return QORMfViewDefs::GetViewName(unfolded, context);
  context = "UnsetContext";
  return E_FAIL;
}

// ------------------------------------------------------------------------------------------------------------ Geometry

HRESULT QORCntrUtilities::GetReference(const QORIDrwConnector_var& connector, QORAnn2DGeometry& geometry) {
  if (AnnMissing(connector)) return E_UNEXPECTED;
  const QORDrwCntrType type = GetCntrType(connector);
  // Just these three types are measured; the others fail before any geometry is computed.
  if (type != DrwCntrTypeConvertedGeom && type != DrwCntrTypeLinked && type != DrwCntrTypeTechnoLink) return E_FAIL;
  QORAnnAssociativity record;
  connector->GetStoredAssociativity(record);
  QORAnn3DGeometry inSpace;
  // The configuration follows the data version stored with the connector, so an older connector is
  // measured by the rules it was stored under. The 3D result is required by the call but not
  // passed on.
  return QORDrwDimServices::Get2DElem(connector, QORAnnConfiguration(GetConnectorVersion(record.DataVersion)), geometry,
                                      inSpace);
}

// Measures the connector in the plane and in space, once per configuration as long as the feature
// keeps answers. Both outputs are written together, or not at all.
HRESULT QORCntrUtilities::Measure(const QORIDrwConnector_var& connector, const QORAnnConfiguration& configuration,
                                  QORAnn2DGeometry& flat, QORAnn3DGeometry& inSpace) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return E_UNEXPECTED;
  const auto give = [&](const QORDrwConnectorFeat::Answers::Geometry& found) {
    // Undefined flat geometry means that measuring failed. Such a result is kept as well, so the
    // next call with the same configuration fails at once without measuring again.
    if (found.flat.GetGeometryType() == d2Undef) return E_FAIL;
    flat = found.flat;
    inSpace = found.inSpace;
    return S_OK;
  };
  if (const auto* answers = feature->GetAnswers())
    for (const auto& known : answers->geometries)
      if (known.configuration.IsIdentical(configuration)) return give(known);
  QORDrwConnectorFeat::Answers::Geometry found{configuration, {}, {}};
  QORAnnParent parent(connector, configuration);
  // The parent is formatted before either geometry is read from it; keep this order.
  parent.FormatData();
  parent.Get2DGeometry(found.flat, 0);
  parent.Get3DWFGeometry(found.inSpace);
  if (auto* answers = feature->GetAnswers()) answers->geometries.push_back(found);
  return give(found);
}

// Gives a copy that the caller must delete, or null if nothing is cached. It doesn't start a
// measurement.
QORAnn2DGeometry* QORCntrUtilities::Get2DGeometry(const QORIDrwConnector_var& connector) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  const QORAnn2DGeometry* kept = feature ? feature->GetCached2DGeometry() : nullptr;
  return kept ? new QORAnn2DGeometry(*kept) : nullptr;
}

// Gives a new transformation that the caller must delete, or null if neither the view nor the tree
// offers a position. The matrix to the view is preferred; without one, the position is gathered
// from the product and its ancestors.
QORMathTransformation* QORCntrUtilities::GetTransfo(const QORISpecObject_var& product, const QORIView_var& view) {
  if (!product) return nullptr;
  const QORIProduct_var shown = product;
  if (view && shown)
    if (QORMathTransformation* place = QORAnnViewContAccessTool::GetProductToViewMatrix(view, shown)) return place;
  std::unique_ptr<QORMathTransformation> place;
  for (QORISpecObject_var each = product; each; each = each->GetFather()) {
    const QORIMovable_var movable = each;
    if (!movable) continue;
    const QORMathTransformation position = movable->GetPosition();
    // The ancestor's position goes on the left, because it applies after those below it. A product
    // shifted by 5 in an assembly shifted by 100 starts as 5 and ends as 100 + 5 = 105.
    place = std::make_unique<QORMathTransformation>(place ? position * *place : position);
  }
  return place.release();
}

QORMathTransformation* QORCntrUtilities::GiveContext(const QORIConnector_var& connector) {
  return AnnMissing(connector) ? nullptr : connector->GiveContext();
}

// Cuts the connector's links, after storing the given line or circle as its own geometry. Without
// geometry, the links are cut and nothing is stored in their place.
HRESULT QORCntrUtilities::Isolate(const QORIDrwConnector_var& connector, const QORAnn2DGeometry* geometry) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  if (!feature) return E_UNEXPECTED;
  const QORISpecAttrAccess_var access = feature->GetAccess();
  // First what it keeps: should that fail, it still has its links.
  if (geometry) {
    // Stays a failure for anything but a line or a circle, so other geometry is refused while the
    // links still exist.
    HRESULT result = E_FAIL;
    if (geometry->GetGeometryType() == d2Line) {
      constexpr unsigned char atJoint = 0;
      const QORMathPoint2D start = geometry->GetStartPoint(atJoint), end = geometry->GetEndPoint(atJoint);
      result = QORDrwCtorModelToolbox::SetFurtiveGeomAttribute(access, QORDrwCtorModelToolbox::Line,
                                                               {start.x, start.y, end.x, end.y});
    } else if (const std::unique_ptr<QORAnnCircle2D> circle{geometry->AsCircle()}) {
      const QORMathPoint2D centre = circle->GetCenter().AsPoint();
      QORRawColldouble values = {centre.x, centre.y, circle->GetRadius()};
      double start = 0, end = 0;
      // A return of 0 means that there are angles. A full circle is stored as three values, such
      // as 2, 3, 4 for centre (2, 3) and radius 4; an arc adds its start and end angle, which
      // makes five.
      if (!circle->GetAngles(start, end)) values.Append({start, end});
      result = QORDrwCtorModelToolbox::SetFurtiveGeomAttribute(access, QORDrwCtorModelToolbox::Circle, values);
    }
    if (FAILED(result)) return result;
  }
  if (const HRESULT result = QORDrwCtorModelToolbox::IsolateCtorAttributes(access); FAILED(result)) return result;
  // The lines that its view has shown for it go on moving with the part.
  for (const char* name : {"ListOfItems", "OnHlrForUpdate"})
    if (const QORISpecAttrKey_var key = feature->GetKey(name)) access->Unset(key);
  // Runs after the attributes have changed, so that the refresh and the update work with the
  // isolated connector.
  feature->InternalDataUpdate();
  feature->Update(nullptr);
  return S_OK;
}
