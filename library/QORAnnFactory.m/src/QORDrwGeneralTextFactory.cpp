/*
 * Creates texts, balloons, datum features, datum targets, tolerances and roughness symbols. They
 * share one path: coordinates are checked where there are some, Make gives an instance,
 * PrepareInstance clears what it brings along, the content is filled in, and the feature is put
 * into its context. Finish does the last step and builds the feature too, except for tolerances,
 * which go straight to SetInContext. PrepareInstance and AddLeader share leaderSymbol_, so an
 * instance has to be prepared before it gets its leader.
 */
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/events.h"
#include "host/math/finite.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnFactory.m/LocalInterfaces/DefaultInstance.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

// ---- Steps of every creation

QORUnicodeString QORDrwGeneralTextFactory::STDName() {
  return QORAnnViewContAccessTool::GetDrwStandardName(GetContext());
}

// Works on the standard of the container and leaves the feature alone, which is why the parameter
// has no name. Without a standard there is nothing to set, and that still counts as success.
HRESULT QORDrwGeneralTextFactory::ApplyStyle(QORISpecObject_var) {
  if (const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(GetContextContainer()))
    standard->SetStandardName(STDName());
  return S_OK;
}

// A context that is no view is no failure: nothing is added, and the feature stays where Make has
// put it.
HRESULT QORDrwGeneralTextFactory::Aggregate(QORISpecObject_var feature) {
  const QORIView_var view = GetContext();
  return view ? view->AddElement(feature) : S_OK;
}

void QORDrwGeneralTextFactory::GetInitSUH(QORUnicodeString& type, QORUnicodeString& clientId,
                                          QORUnicodeString& catalog) {
  type = type_;
  clientId = "";
  // The catalog is named only when there is a type to look up in it.
  catalog = type.IsNull() ? "" : "DraftCatalog.feat";
}

// The owner is connected to the feature before the creation event goes out, so that it already
// knows the child that the event speaks of. A feature without a father has nobody to tell and
// succeeds; a father that takes no model events gives E_FAIL.
HRESULT QORDrwGeneralTextFactory::ManageModelEvents(QORISpecObject_var feature) {
  if (!feature) return E_INVALIDARG;
  const QORISpecObject_var owner = feature->GetFather();
  if (!owner) return S_OK;
  const QORIModelEvents_var events = owner;
  if (!events) return E_FAIL;
  events->ConnectChild(feature);
  if (IsAnnounced(feature)) events->Dispatch(QORCreate(feature, owner, 0));
  return S_OK;
}

// Decides whether a creation event is sent: only for a feature that is linked to an object.
// PrepareInstance cuts that link, so a prepared feature counts again only once something has
// linked it anew.
bool QORDrwGeneralTextFactory::IsAnnounced(const QORISpecObject_var& feature) const {
  QORILinkableObject_var element;
  QORDrwAnnComponentServices::GetYqObject(feature, element);
  return element != nullptr;
}

void QORDrwGeneralTextFactory::Discard(const QORISpecObject_var& feature) {
  if (feature) QORDftModelToolbox::DeleteSpec(feature);
}

// The symbol is the one that PrepareInstance read from the first leader of the instance before
// deleting it, or -1 when there was none. A feature that can't carry leaders is left as it is.
void QORDrwGeneralTextFactory::AddLeader(const QORISpecObject_var& feature, int anchorPoint, double x, double y) {
  const QORIDrwEltWithLeader_var leaders = feature;
  if (!AnnMissing(leaders)) leaders->AddLeader(CreateLeader(anchorPoint, x, y, leaderSymbol_));
}

void QORDrwGeneralTextFactory::Finish(const QORISpecObject_var& feature) {
  // The qualified name calls the version of this class, even where a derived factory has an
  // ApplyStyle of its own.
  QORDrwGeneralTextFactory::ApplyStyle(feature);
  Aggregate(feature);  // its view tells how far it is turned there
  feature->Build();
  // Comes after Build, so that whoever hears of the creation meets a feature that is already
  // built.
  SetInContext(feature);
}

// ---- Parts

QORIDrwAnnFrame_var QORDrwGeneralTextFactory::CreateFrame() {
  return QORTextFactory::CreateFrame(GetContextContainer());
}
QORIDrwSubText_var QORDrwGeneralTextFactory::CreateSubText() {
  return QORTextFactory::CreateSubText(GetContextContainer());
}
QORIDrwTextStyle_var QORDrwGeneralTextFactory::CreateTextStyle() {
  return QORTextFactory::CreateTextStyle(GetContextContainer());
}
QORIDrwLeader_var QORDrwGeneralTextFactory::CreateLeader(int anchorPoint, double x, double y, int symbolType) {
  return QORAnnLeaderFactory::CreateLeader(GetContextContainer(), anchorPoint, x, y, symbolType);
}

// ---- Preparation

// Empties the first pieces, and adds those that are missing.
void QORDrwGeneralTextFactory::PreparePieces(const QORISpecObject_var& feature, int count) {
  const QORISpecAttribute_var pieces = feature->GetAttribute("SubtextList");
  if (!pieces) return;
  // With count 6 and two pieces in the list, four are added and then all six are emptied; pieces
  // beyond count keep their text. The return when no piece can be made also keeps this loop from
  // running forever.
  while (pieces->GetListSize() < count) {
    const QORIDrwSubText_var piece = CreateSubText();
    if (!piece) return;
    pieces->SetSpecObject(piece);
  }
  for (int i = 1; i <= count; ++i)
    if (const QORIDrwSubText_var piece = pieces->GetSpecObject(i)) piece->SetText("");
}

// Brings a new feature and a default instance to the same starting point, so that the creating
// methods needn't tell them apart. The kind is found by asking for interfaces, and the first that
// answers decides; simple text is asked last, after the more particular kinds. A feature that is
// no annotation component is left untouched.
void QORDrwGeneralTextFactory::PrepareInstance(QORISpecObject_var feature) {
  const QORIDrwAnnotationComponent_var component = feature;
  if (!component) return;
  // One factory can make several features; without this reset the symbol of an earlier one would
  // go into the next leader.
  leaderSymbol_ = -1;
  if (!component->GetGlobalTextStyle()) component->SetGlobalTextStyle(CreateTextStyle());

  const QORIDrwSimpleText_var text = feature;
  const QORIDrwGDT_var tolerance = feature;
  if (QORIDrwRough_var(feature)) {
    // Six pieces, as many as Complete fills with texts. A datum target below gets two, for its
    // upper and lower text.
    PreparePieces(feature, 6);
  } else if (QORIDrwDatumTarget_var(feature)) {
    PreparePieces(feature, 2);
  } else if (QORIDrwBalloon_var(feature) || QORIDrwDatumFeature_var(feature)) {
    PreparePieces(feature, 1);
  } else if (tolerance && feature->GetAttribute("DrwGDTRow")->IsValued()) {
    // Rows that a default instance brings along are dropped, and the tolerance begins again with
    // row 1 as a roundness with an empty value. One whose row attribute holds nothing doesn't come
    // into this branch.
    DeleteParts(feature->GetAttribute("DrwGDTRow"));
    constexpr int roundness = 3;
    tolerance->SetToleranceType(1, roundness);
    tolerance->SetTolerance(1, 0, "", 0);
  } else if (text && text->GetSubText(1)) {
    // The old pieces go because CreateFeatText adds one for each text of the caller. Only a text
    // without a first piece gets to the next branch, where its frame is replaced by a new one.
    DeleteParts(feature->GetAttribute("SubtextList"));
  } else if (text) {
    DeleteParts(feature->GetAttribute("GlobalTextFrame"));
    text->SetGlobalFrame(CreateFrame());
  }

  const QORIDrwEltWithLeader_var leaders = feature;
  // Has to be read before the next line deletes the leaders. Without a first leader the symbol
  // stays -1.
  if (const QORIDrwLeader_var first = leaders ? leaders->GetLeader(1) : nullptr) leaderSymbol_ = first->GetSymbol();
  for (const char* particular : {"LeaderList", "AssocPos", "AssocOri"}) DeleteParts(feature->GetAttribute(particular));
  QORDrwAnnComponentServices::UnsetLinkToYqObject(component);  // which draws the default instance
  QORDrwAnnComponentServices::SetCurrentVersionNumber(component);
}

// ---- Kinds

namespace {

constexpr int NearestAnchor = 9;

// Without a height that can be drawn, the style keeps its own.
void SetHeight(const QORIDrwTextStyle_var& style, double wanted) {
  // Zero, negative, infinite and NaN heights all end here, so callers can pass on what they were
  // given without a check.
  if (style && AreFinite(wanted) && wanted > 0) QORTextBasicServices::SetCharHeight(style, wanted);
}

}  // namespace

QORIDrwSimpleText_var QORDrwSimpleTextFactory::CreateFeatText(double x, double y, int justification, double height,
                                                              int count, QORUnicodeString* const texts, QORIView_var) {
  // A null texts is accepted as long as count is not above 0; the loop then never runs, and the
  // text is made without pieces.
  if (!AreFinite(x, y) || (count > 0 && AnnMissing(texts))) return nullptr;
  const QORIDrwSimpleText_var text = Make<QORIDrwSimpleText>();
  if (!text) return nullptr;
  PrepareInstance(text);
  SetHeight(text->GetGlobalTextStyle(), height);
  for (int i = 0; i < count; ++i) {
    const QORIDrwSubText_var piece = CreateSubText();
    if (!piece) continue;
    // The array counts from 0 and the pieces from 1: two texts lead to AddSubText(0, 1, piece) and
    // then AddSubText(1, 2, piece).
    text->AddSubText(i, i + 1, piece);
    piece->SetText(texts[i]);
  }
  text->SetJustification(justification);
  text->SetPosition(x, y);
  Finish(text);
  return text;
}

QORIDrwBalloon_var QORDrwBalloonFactory::CreateBalloon(double leaderX, double leaderY, double x, double y,
                                                       QORUnicodeString& text) {
  // Checked before Make, so that a refusal leaves no half-made balloon in the container. The other
  // kinds keep to the same order.
  if (!AreFinite(leaderX, leaderY, x, y)) return nullptr;
  const QORIDrwBalloon_var balloon = Make<QORIDrwBalloon>();
  if (!balloon) return nullptr;
  PrepareInstance(balloon);
  balloon->SetText(text);
  balloon->InitPosition(x, y, 0.0);
  AddLeader(balloon, NearestAnchor, leaderX, leaderY);
  Finish(balloon);
  return balloon;
}

QORIDrwDatumFeature_var QORDrwDatumFeatureFactory::CreateDatumFeature(double leaderX, double leaderY, double x,
                                                                      double y, QORUnicodeString& text) {
  if (!AreFinite(leaderX, leaderY, x, y)) return nullptr;
  const QORIDrwDatumFeature_var datum = Make<QORIDrwDatumFeature>();
  if (!datum) return nullptr;
  PrepareInstance(datum);
  datum->SetFirstText(text);
  datum->InitPosition(x, y, 0.0);
  AddLeader(datum, NearestAnchor, leaderX, leaderY);
  // The datum style is applied before Finish, so the feature is built with it.
  QORDftStandardToolbox::ApplyStyle(datum, "DatumFeature");
  Finish(datum);
  return datum;
}

QORIDrwDatumTarget_var QORDrwDatumTargetFactory::CreateDatumTarget(double leaderX, double leaderY, double x, double y,
                                                                   QORUnicodeString& upper, QORUnicodeString& lower,
                                                                   int withDiameter) {
  if (!AreFinite(leaderX, leaderY, x, y)) return nullptr;
  const QORIDrwDatumTarget_var target = Make<QORIDrwDatumTarget>();
  if (!target) return nullptr;
  PrepareInstance(target);
  target->SetFirstText(upper);
  target->SetSecondText(lower);
  target->InitPosition(x, y, 0.0);
  AddLeader(target, NearestAnchor, leaderX, leaderY);
  QORDftStandardToolbox::ApplyStyle(target, "DatumTarget");
  target->SetDiameterFlag(withDiameter);  // what the caller gives counts more than the style
  Finish(target);
  return target;
}

// Makes a tolerance with a leader but takes no values for it. It ends with SetInContext and not
// with Finish, so Build isn't called here.
QORIDrwGDT_var QORDrwGDTFactory::CreateGDT(double leaderX, double leaderY) {
  if (!AreFinite(leaderX, leaderY)) return nullptr;
  const QORIDrwGDT_var tolerance = Make<QORIDrwGDT>();
  if (!tolerance) return nullptr;
  PrepareInstance(tolerance);
  constexpr int anchor = 5;
  // The leader is added before SetInContext, so it is there when the creation is made known.
  AddLeader(tolerance, anchor, leaderX, leaderY);
  SetInContext(tolerance);
  return tolerance;
}

// The same without a leader: PrepareInstance has deleted those of a default instance, and none is
// added.
QORIDrwGDT_var QORDrwGDTFactory::CreateGDT() {
  const QORIDrwGDT_var tolerance = Make<QORIDrwGDT>();
  if (!tolerance) return nullptr;
  PrepareInstance(tolerance);
  SetInContext(tolerance);
  return tolerance;
}

// ---- Roughness

namespace {
constexpr const char* RoughnessStyle = "RoughnessSymbol";  // applied first: what the caller gives counts more
}

// The texts must have six entries, since the pointer carries no length: piece 1 takes texts[0] and
// piece 6 takes texts[5]. A piece that the symbol lacks is passed over, and its text is dropped.
void QORDrwRoughnessFactory::Complete(const QORIDrwRough_var& rough, const QORUnicodeString* texts) {
  constexpr int count = 6;
  for (int i = 1; i <= count; ++i)
    if (const QORIDrwSubText_var piece = rough->GetSubText(i)) piece->SetText(texts[i - 1]);
  Finish(rough);
}

QORIDrwRough_var QORDrwRoughnessFactory::CreateDrwRoughness(double x, double y, double height,
                                                            const QORUnicodeString* texts, int type, int contactArea,
                                                            int mode) {
  if (!AreFinite(x, y) || AnnMissing(texts)) return nullptr;
  unsigned char isDefault = 0;
  const QORIDrwRough_var rough = Make<QORIDrwRough>(&isDefault);
  if (!rough) return nullptr;
  PrepareInstance(rough);
  QORDftStandardToolbox::ApplyStyle(rough, RoughnessStyle);
  rough->SetPosition(x, y);
  rough->SetRoughType(type);
  rough->SetRoughContactArea(contactArea);
  rough->SetRoughMode(mode);
  // A default instance keeps its own text height; the one from the caller counts only for a newly
  // made symbol.
  if (!isDefault) SetHeight(rough->GetGlobalTextStyle(), height);
  Complete(rough, texts);
  return rough;
}

// For callers that give only a place and texts: type, contact area, mode and height stay as the
// instance and the style have them.
QORIDrwRough_var QORDrwRoughnessFactory::CreateDrwRoughness(double x, double y, const QORUnicodeString* texts) {
  if (!AreFinite(x, y) || AnnMissing(texts)) return nullptr;
  const QORIDrwRough_var rough = Make<QORIDrwRough>();
  if (!rough) return nullptr;
  PrepareInstance(rough);
  QORDftStandardToolbox::ApplyStyle(rough, RoughnessStyle);
  rough->SetPosition(x, y);
  Complete(rough, texts);
  return rough;
}
