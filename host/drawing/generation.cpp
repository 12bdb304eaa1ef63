// What a view shows of a part: its plane and products, and what restricts it (breaks, a detail's profile, a section).
#include <algorithm>
#include <map>
#include <optional>

#include "host/drawing/generated.h"
#include "host/drawing/profile_lines.h"
#include "host/drawing/turned_view.h"
#include "host/drawing/view_data.h"
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/part/other_hand.h"
#include "host/part/product.h"
#include "host/part/product_links.h"
#include "interfaces/lifecycle.h"

// Keeps no state of its own: each call reads or writes the attributes of the feature anew, so that
// a change made through QORFields by another class here is seen at once.
class QORGenData : public QORImplements<QORIDftGenData, QORIDftGenRequest, QORIDftAxisSysteme> {
  QOR_CLASS(QORGenData, QORBaseUnknown, QORCodeExtension, "DrwGenData")
 public:
  HRESULT GetPlane(QORMathPlane& plane) override {
    plane = QORGetPlane(GetImpl());
    return S_OK;
  }
  HRESULT GetGenerationMode(int& mode) override { return mode = Fields().GetInt("GenMode"), S_OK; }
  HRESULT GetGenerationOption(int& option, int) override { return option = Fields().GetInt("GenOption"), S_OK; }
  QORIDetail_var GetDetail() override { return Fields().GetObject("Detail"); }
  QORISection_var GetSection() override { return Fields().GetObject("Section"); }
  QORIDrwBreakView_var GetBreak() override { return Fields().GetObject("Break"); }
  int GetRestoreIntegrity() override { return Fields().GetInt("RestoreIntegrity"); }
  // Shown and Stamps are lists in step: the product at place 2 of Shown has its stamp at place 2
  // of Stamps. E_FAIL, with the stamp untouched, when either list is missing or the product isn't
  // in Shown.
  HRESULT GetProductStamp(const QORIProduct_var& product, int* stamp) override {
    const QORFeatureAttribute *shown = Fields().Record().Find("Shown"), *stamps = Fields().Record().Find("Stamps");
    const QORFeature* const wanted = QORFeature::Of(product);
    if (!stamp || !wanted || !shown || !stamps) return E_FAIL;
    // By the record: a product whose document is closed is no target of a link.
    const auto found = std::ranges::find(shown->values, wanted, &QORFeatureValue::GetFeature);
    const std::size_t place = found - shown->values.begin();
    // One test for two cases. A product that isn't found has the size of Shown as its place, and
    // Stamps may be the shorter list: with three products and two stamps, place 2 fails here
    // instead of reading past the end.
    if (place >= std::min(shown->values.size(), stamps->values.size())) return E_FAIL;
    *stamp = static_cast<int>(QORValueAs<double>(&stamps->values[place]));
    return S_OK;
  }
  // The first product decides, whatever documents the others come from. Without one, only a
  // container of a part can stand in for it; otherwise the result is null.
  QORDocument* GetSourceDocument() override {
    if (const QORILinkableObject_var product = GetElement(0)) return product->GetDocument();
    const QORIContainer_var own = Fields().Record().GetContainer();  // a view of 3D annotations lies in its part
    return own && own->IsAKindOf("QORPrtCont") ? QORILinkableObject_var(own)->GetDocument() : nullptr;
  }
  // The order matters. Turn gets both the old plane and the new one, so it must run while the old
  // one is still stored; the ties are renewed only once the new one is. A view that isn't in space
  // gets its plane and nothing else is turned.
  HRESULT SetPlane(const QORMathPlane& plane) override {
    const QORIView_var view = QORISpecObject_var(GetImpl())->GetFather();
    QORShowPresentPart(view);
    // What stands in a view of a drawing goes along with its lines. A plane of a part has none.
    const auto turned = QORIsInSpace(view) ? QORTurnedAnnotations::Turn(view, QORGetPlane(GetImpl()), plane) : nullptr;
    QORSetPlane(GetImpl(), plane);
    if (turned) turned->TieAgain();
    QORShowPresentPart(view);
    return S_OK;
  }
  // When the mode can't be stored, the option is left as it was.
  HRESULT SetGenerationMode(int mode, int option) override {
    const HRESULT result = Fields().SetInt("GenMode", mode);
    return FAILED(result) ? result : Fields().SetInt("GenOption", option);
  }

  int GetCount() override { return static_cast<int>(Fields().GetObjects("Products").size()); }
  // Counts from 0. An index outside the list gives null, which GetSourceDocument and
  // Get3DAxisSystem count on when a view has no products.
  QORBaseUnknown_var GetElement(int index0) override {
    const auto products = Fields().GetObjects("Products");
    return index0 >= 0 && index0 < static_cast<int>(products.size()) ? products[index0] : QORBaseUnknown_var();
  }

  // E_FAIL leaves both results untouched. With S_OK the product may still be null, when the list
  // of products is empty.
  HRESULT Get3DAxisSystem(QORIMf3DAxisSystem_var& system, QORIProduct_var& product) override {
    const QORIMf3DAxisSystem_var set = Fields().GetObject("AxisSystem");
    if (!set) return E_FAIL;
    system = set;
    product = GetElement(0);
    return S_OK;
  }

 private:
  QORFields Fields() const { return QORFields(this); }
};
QOR_TIE(QORGenData, QORIDftGenData, QORIDftGenRequest, QORIDftAxisSysteme)

// A view shows the part that its dimensions are led to, and its lines go along, with what is tied to them. So do those
// that are lost: the next part may have what this one lacks. Where the other document lacks a product, it stays.
class QORGenDataLinks : public QORImplements<QORIExternalLinkValuate> {
  QOR_CLASS(QORGenDataLinks, QORBaseUnknown, QORCodeExtension, "DrwGenData")
 public:
  HRESULT AcceptText(QORUnicodeString&) override { return S_OK; }
  // Only a part or a product can be shown. A document that is null or can't tell its type gives
  // E_INVALIDARG, one of another type E_FAIL.
  HRESULT CheckTargetDocument(QORIDocId* target, QORUnicodeString&) override {
    QORUnicodeString type;
    if (!target || FAILED(target->GetType(type))) return E_INVALIDARG;
    return type == "QORPart" || type == "QORProduct" ? S_OK : E_FAIL;
  }
  // The products go first. If one of them can't be led, or the view has no lines yet, it ends
  // there and the lines keep their links. What becomes of HiddenIn doesn't change the result.
  HRESULT ValuateLinks(QORIDocId* target) override {
    const HRESULT result = LeadProducts(GetImpl(), "Products", target);
    const QORIDrwResult_var view = QORISpecObject_var(GetImpl())->GetFather();
    const QORIHlrView_var lines = view ? view->GetHlrView() : QORIHlrView_var();
    if (FAILED(result) || !lines) return result;
    LeadLines(lines, target);
    LeadProducts(lines, "HiddenIn", target);
    return result;
  }

 private:
  // Leads each line to its new component and then to its cell there, and gathers how the lines
  // have moved. The ties follow in one go at the end, when the motions of all lines are known.
  static void LeadLines(const QORIHlrView_var& view, const QORIDocId_var& target) {
    std::map<const QORFeature*, QORExchangedSides> ofParts;  // by the components that show them
    QORMotionsOfLines ofLines;
    QORComparedHands hands;
    for (const char* list : {"Items", "Lost"})
      for (const QORBaseUnknown_var& line : QORFields(view).GetObjects(list)) {
        // Must be read before MoveTo, which leads this same link on: afterwards the attribute
        // tells the next component, and the pair to compare would be lost.
        const QORIProduct_var component = QORFields(line).GetObject("Product");
        QORProductLinks(line, "", {"Product"}).MoveTo(target);
        const QORIProduct_var next = QORFields(line).GetObject("Product");
        // Many lines share a component, so the two parts are compared for the first line only and
        // the others take the stored answer. The key is the component from before the move.
        const auto [exchanged, isNew] = ofParts.try_emplace(QORFeature::Of(component));
        if (isNew && component && next) {
          exchanged->second = QORExchangedSides::Find(component, next);
          // When no exchanged sides are found, the cells are still looked for with the way back
          // between the two components in place.
          if (!exchanged->second) exchanged->second.own = QORFindWayBackInPlace(component, next);
          hands.Add(component, next);
        }
        // Only a line for which GoOver tells a motion gets an entry.
        if (const auto motion = QORProductLinks(line, "Product", {"Cell"}).GoOver(exchanged->second))
          ofLines.emplace(QORFeature::Of(line), *motion);
      }
    // Told once for the whole view and not for each line, since QORTellOtherHand turns its marks
    // over: two calls would cancel each other.
    if (hands.AreOther()) QORTellOtherHand(QORFields(view).GetObject("Generation"), hands.AreMirrored());
    QORMoveTiesInPart(view, ofLines);
  }
  // One link that can't be led doesn't stop the others; it only makes the result E_FAIL. An empty
  // list gives S_OK.
  static HRESULT LeadProducts(const QORISpecAttrAccess_var& holder, const char* list, const QORIDocId_var& target) {
    const QORISpecAttrKey_var products = holder->GetAttrKey(list);
    HRESULT result = S_OK;
    const int count = holder->GetListSize(products);
    // Lists of attributes count from 1, so the last index is the count itself.
    for (int i = 1; i <= count; ++i)
      if (FAILED(QORDfsTessalToolbox::RerouteRefLink(target, holder, products, i))) result = E_FAIL;
    return result;
  }
};
QOR_TIE(QORGenDataLinks, QORIExternalLinkValuate)

QORMathTransformation QORPositionOf(const QORIProduct_var& product) {
  QORMathTransformation position;
  // Climbs from the product to the root and puts each father's position on the left. For C in B in
  // A this gives A * B * C, which leads from the space of C into that of the root. What isn't
  // movable adds nothing, and a null product leaves the transformation as it was constructed.
  for (QORIProduct_var each = product; each; each = each->GetFather())
    if (const QORIMovable_var movable = each) position = movable->GetPosition() * position;
  return position;
}

// Both marks are relative to what the view showed before, so they are turned over and not set.
// Going to the other hand and back takes IsOtherHand from 0 to 1 and to 0 again.
void QORTellOtherHand(const QORBaseUnknown_var& generationData, bool isMirrorImage) {
  const QORFields fields(generationData);
  fields.SetInt("IsOtherHand", !fields.GetInt("IsOtherHand"));
  if (isMirrorImage) fields.SetInt("IsMirrorImage", !fields.GetInt("IsMirrorImage"));
}

// The feature goes where GetGenerationData looks for it; having it is what makes a view a
// generated one for IsGenerated.
QORIDftGenData_var QORAddGenerationData(const QORIView_var& view) {
  return QORFields(view).Make("Generation", "DrwGenData");
}

// ---- Breaks

class QORBreaks : public QORImplements<QORIDrwBreakView> {
  QOR_CLASS(QORBreaks, QORBaseUnknown, QORCodeExtension, "DrwBreaks")
 public:
  // E_FAIL, with the vector untouched, until AddBreak has stored the direction with the first
  // break.
  HRESULT GetBreakDirection(QORMathVector2D& unit) override {
    const auto direction = QORFields(this).GetReals("Direction");
    if (direction.size() < 2) return E_FAIL;
    unit = QORMathDirection2D(direction[0], direction[1]);
    return S_OK;
  }
  // Appends the breaks in the order in which the given direction meets them. With first lines at x
  // = 10 and x = 40, (1, 0) gives 10 before 40; (-1, 0) turns the keys into -10 and -40, so that
  // 40 comes first. A direction that isn't parallel to that of the breaks gets none.
  void ListBreaks(const QORMathVector2D& direction, QORListValQORBaseUnknown_var& breaks) override {
    QORMathVector2D own;
    if (FAILED(GetBreakDirection(own)) || !own.IsParallel(direction)) return;
    std::vector<std::pair<double, QORBaseUnknown_var>> ordered;
    for (const QORBaseUnknown_var& each : QORFields(this).GetObjects("Breaks")) {
      const QORFields lines(each);
      const auto first = lines.GetObjects("First");
      double start[2] = {};
      // A break without a first line counts as starting at the origin, so its key is 0.
      if (const QORI2DCurve_var line = first.empty() ? QORBaseUnknown_var() : first[0]) line->GetStartPoint(start);
      ordered.emplace_back(QORMathVector2D(start) * direction, each);
    }
    // Compares the numbers alone, as the objects have no order that matters. Breaks with equal
    // keys stay in the order in which they were added.
    std::stable_sort(ordered.begin(), ordered.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& each : ordered) breaks.Append(each.second);
  }
};
QOR_TIE(QORBreaks, QORIDrwBreakView)

class QORBrokenLines : public QORImplements<QORIDrwBrokenLines> {
  QOR_CLASS(QORBrokenLines, QORBaseUnknown, QORCodeExtension, "DrwBreak")
 public:
  // Appends to what the lists already hold, and doesn't empty them first.
  HRESULT GetLines(QORListValQORBaseUnknown_var& first, QORListValQORBaseUnknown_var& second) override {
    for (const QORBaseUnknown_var& line : QORFields(this).GetObjects("First")) first.Append(line);
    for (const QORBaseUnknown_var& line : QORFields(this).GetObjects("Second")) second.Append(line);
    return first.Size() && second.Size() ? S_OK : E_FAIL;
  }
  HRESULT GetShifts(double& before, double& after) override {
    before = QORFields(this).GetReal("Before");
    after = QORFields(this).GetReal("After");
    return S_OK;
  }
};
QOR_TIE(QORBrokenLines, QORIDrwBrokenLines)

HRESULT QORDrawingServices::AddBreak(const QORIView_var& view, const QORMathPoint2D& from, const QORMathPoint2D& to,
                                     double before, double after) {
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : QORIDftGenData_var();
  // Equal points would give no direction for the break either.
  if (!generation || from == to) return E_INVALIDARG;  // no view of a part, or no strip
  const QORMathDirection2D along = to - from;
  QORBaseUnknown_var breaks = generation->GetBreak();
  // All breaks of a view share one direction, and its sense too. After a break along (1, 0), one
  // along (0, 1) isn't parallel, and one along (-1, 0) has the product -1: both are refused. This
  // is tested before anything is made, so a refusal leaves the view unchanged.
  QORMathVector2D others;
  if (const QORIDrwBreakView_var broken = breaks; broken && SUCCEEDED(broken->GetBreakDirection(others)))
    if (!others.IsParallel(along) || others * along < 0) return E_INVALIDARG;
  QORShowPresentPart(view);
  // Only the first break makes the common feature and settles the direction; later ones join it.
  if (!breaks) {
    breaks = QORFields(generation).Make("Break", "DrwBreaks");
    QORFields(breaks).SetReals("Direction", {along.x, along.y});
  }
  const QORISpecObject_var added = QORFields(breaks).Make("Breaks", "DrwBreak");
  const QORFields lines(added);
  // Each line starts at its point and goes to the left, across the direction. From (10, 5) to (30,
  // 5) the direction is (1, 0), and the first line gets 10, 5, 10, 6.
  for (const auto& [side, start] : {std::pair("First", from), std::pair("Second", to)}) {
    const QORISpecObject_var line = lines.Make(side, "2DLine");
    QORFields(line).SetReals("Data", {start.x, start.y, start.x - along.y, start.y + along.x});
  }
  lines.SetReal("Before", before);
  lines.SetReal("After", after);
  // Comes last, when the break has both its lines and its shifts.
  QORTellOperatorsModified(view);
  return S_OK;
}

// ---- Details and sections

class QORDetailExt : public QORImplements<QORIDetail> {
  QOR_CLASS(QORDetailExt, QORBaseUnknown, QORCodeExtension, "Detail")
 public:
  int GetStatus() override { return QORFields(this).GetInt("Status"); }
  QORISpecObject_var GetReferencedSpec() override { return QORFields(this).GetObject("Reference"); }
  void GetProfile(QORListValQORBaseUnknown_var& elements) override {
    for (const QORBaseUnknown_var& element : QORFields(this).GetObjects("Profile")) elements.Append(element);
  }
};
QOR_TIE(QORDetailExt, QORIDetail)

class QORSectionExt : public QORImplements<QORISection> {
  QOR_CLASS(QORSectionExt, QORBaseUnknown, QORCodeExtension, "Section", "SectionZph")
 public:
  // On success the caller owns a new transformation. Otherwise the pointer is null, unless it was
  // the argument itself that was missing. The cuts are listed anew from the section at each call.
  HRESULT GetElementData(const QORBaseUnknown_var& profileElement, QORMathTransformation** transformation) override {
    if (!transformation) return E_INVALIDARG;
    *transformation = nullptr;
    for (const QORSectionCut& cut : QORListCuts(this))
      if (cut.line == profileElement) {
        *transformation = new QORMathTransformation(cut.unfolding);
        return S_OK;
      }
    return E_FAIL;
  }
  QORISketch_var GetProfile() override { return QORFields(this).GetObject("Profile"); }
};
QOR_TIE(QORSectionExt, QORISection)

QORISketch_var QORDrawingServices::MakeSection(const QORIView_var& view) {
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : QORIDftGenData_var();
  if (!generation) return nullptr;
  QORShowPresentPart(view);
  const QORISpecObject_var section = QORFields(generation).Make("Section", "Section");
  // Nothing is drawn in the profile here: the caller gets the sketch to fill.
  const QORISketch_var profile = QORFields(section).Make("Profile", "DrwSectionProfile");
  QORTellOperatorsModified(view);
  return profile;
}

// The given view will show the detail; the view in which the first element of the profile lies
// becomes its reference. Null, and nothing made, when the profile is empty or its first element is
// none of a view.
QORIDetail_var QORDrawingServices::MakeDetail(const QORIView_var& view, const QORListValQORBaseUnknown_var& profile) {
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : QORIDftGenData_var();
  // These lists count from 1, so this is the first element. The size is tested before it is
  // touched.
  const QORIDrwEltInView_var first = profile.Size() ? profile[1] : QORBaseUnknown_var();
  if (!generation || !first) return nullptr;
  QORShowPresentPart(view);
  const QORISpecObject_var detail = QORFields(generation).Make("Detail", "Detail");
  const QORFields fields(detail);
  const QORIView_var source = first->GetParentView();
  fields.SetObject("Reference", source);
  for (const QORBaseUnknown_var& element : profile) fields.Append("Profile", element);
  QORTellOperatorsModified(view);
  return detail;
}

// Reads the planes in the order in which AddBreakOut makes them. With fewer than two it fails and
// changes neither result.
class QORBreakOut : public QORImplements<QORIDftGenBreakOut> {
  QOR_CLASS(QORBreakOut, QORBaseUnknown, QORCodeExtension, "DrwBreakOut")
 public:
  HRESULT GetPlanes(QORMathPlane& first, QORMathPlane& second) override {
    const auto planes = QORFields(this).GetObjects("Planes");
    if (planes.size() < 2) return E_FAIL;
    first = QORGetPlane(planes[0]);
    second = QORGetPlane(planes[1]);
    return S_OK;
  }
};
QOR_TIE(QORBreakOut, QORIDftGenBreakOut)

QORIDftGenBreakOut_var QORDrawingServices::AddBreakOut(const QORIView_var& view, const QORMathPlane& first,
                                                       const QORMathPlane& second) {
  if (!view || !view->GetGenerationData()) return nullptr;
  // It becomes a feature of the view itself, unlike breaks, sections and details, which belong to
  // the generation data.
  const QORISpecObject_var breakOut = QORFields(view).Make("_FtrList", "DrwBreakOut");
  for (const QORMathPlane& plane : {first, second})
    QORSetPlane(QORFields(breakOut).Make("Planes", "DrwBreakPlane"), plane);
  QORTellOperatorsModified(view);
  return breakOut;
}

// ---- Generated views

namespace {

// The condition that the extensions below name beside View and ViewZph, to tell views of a part
// from plain ones.
int IsGenerated(QORBaseUnknown* object) {
  const QORIView_var view = object;
  return view && view->GetGenerationData();
}

}  // namespace

// Unlike the other extensions here it has state: the context, which lasts from Begin to End.
// GetProductTransfo works only between the two.
class QORGeneratedView : public QORImplements<QORIDftGenView, QORIDftGenViewLinksAnalyzer> {
  QOR_CLASS(QORGeneratedView, QORBaseUnknown, QORDataExtension, {"View", IsGenerated}, {"ViewZph", IsGenerated})
 public:
  QORIDftGenData_var GetGenerationData() override { return QORFields(this).GetObject("Generation"); }

  // A second Begin without an End replaces the context.
  HRESULT Begin(QORDftGenContext* context) override {
    if (!context) return E_INVALIDARG;
    context_ = context;
    return S_OK;
  }
  HRESULT End() override {
    if (!context_) return E_UNEXPECTED;
    context_ = nullptr;
    return S_OK;
  }
  // The caller owns the new transformation, which leads from the space of the product into that of
  // its root. On failure the pointer isn't written.
  HRESULT GetProductTransfo(const QORIProduct_var& product, int, QORMathTransformation*& transformation) override {
    if (!context_) return E_UNEXPECTED;
    if (!product) return E_INVALIDARG;
    transformation = new QORMathTransformation(QORPositionOf(product));
    return S_OK;
  }

 private:
  // Null when no analysis is under way, which is how End and GetProductTransfo notice a missing
  // Begin.
  QORVar<QORDftGenContext> context_;
};
QOR_TIE(QORGeneratedView, QORIDftGenView, QORIDftGenViewLinksAnalyzer)

class QORGeneratedViewMarks : public QORImplements<QORIDftGenParamAccess, TrivexGenerativeViewBehavior> {
  QOR_CLASS(QORGeneratedViewMarks, QORBaseUnknown, QORCodeExtension, {"View", IsGenerated}, {"ViewZph", IsGenerated})
};
QOR_TIE(QORGeneratedViewMarks, QORIDftGenParamAccess, TrivexGenerativeViewBehavior)

class QORDftViewMark : public QORImplements<QORIDftView> {
  QOR_CLASS(QORDftViewMark, QORBaseUnknown, QORCodeExtension, "View", "ViewZph", "DrwDetail")
};
QOR_TIE(QORDftViewMark, QORIDftView)

HRESULT QORDftGenContextToolbox::CreateGenContext(const QORIView_var& view, QORDftGenContext** context, void*, int) {
  // The view is only tested; the new context takes nothing from it. On bad arguments the pointer
  // isn't written.
  if (!view || !context) return E_INVALIDARG;
  *context = new QORDftGenContext;
  return S_OK;
}

HRESULT QORDftGenContextToolbox::UpdateContextForGVSAccessFromView(const QORIView_var& view,
                                                                   QORDftGenContext* context) {
  return view && context ? S_OK : E_INVALIDARG;
}
