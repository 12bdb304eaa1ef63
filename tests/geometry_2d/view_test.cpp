// What stands behind views and elements of a drawing.
#include <gtest/gtest.h>

#include <memory>

#include "host/drawing/axis_lines.h"
#include "host/part/product.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTextTemplateServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftDressupAsso.h"
#include "tests/geometry_2d/item.h"
#include "tests/geometry_2d/places.h"
#include "tests/scene.h"

namespace {

using Tool = QORAnnViewContAccessTool;

struct PartScene : Scene {
  // The base class is built first, so its sheet is there for this view. Tests use front as the
  // view of a part and the inherited view as a plain one.
  QORIView_var front = QORDrawingServices::NewProjectedView(sheet, ViewPrimary, "Front", QORMathPlane());
};

// Only the initialiser matters: it runs while the program starts, so both types are known to the
// catalog before a test creates features of them.
const bool registered = [] {
  QORFeatureCatalog::AddType("TestProduct", "Feature", "");
  QORFeatureCatalog::AddType("TestLinkedText", "Feature", "");
  return true;
}();

void Set(const QORISpecAttrAccess_var& feature, const char* name, const QORISpecObject_var& value) {
  feature->SetSpecObject(feature->GetAttrKey(name), value);
}

// A product at a place along the x axis.
class TestProduct : public QORImplements<QORIProduct, QORIMovable> {
  QOR_CLASS(TestProduct, QORBaseUnknown, QORDataExtension, "TestProduct")
 public:
  // Tests set this through QORExtensionOf. At 0 the product stands where it was designed, and
  // GetASMTransfo has no place to report.
  double x = 0;
  QORMathTransformation GetPosition() override { return {{}, {x, 0, 0}}; }
  QORIProduct_var GetFather() override { return nullptr; }
  QORIProduct_var GetReferenceProduct() override { return nullptr; }
  QORILinkableObject_var GetRepresentation() override { return nullptr; }
  QORIProduct_var GetOccurrence(const QORIProduct_var&) override { return nullptr; }
  QORBaseUnknown_var GetGeometryObject() override { return nullptr; }
};
QOR_TIE(TestProduct, QORIProduct, QORIMovable)

class TestLinkedText : public QORImplements<QORIDrwText> {
  QOR_CLASS(TestLinkedText, QORBaseUnknown, QORDataExtension, "TestLinkedText")
 public:
  // A text with 2 is linked anew by SolveLinkTextsInDitto, one with 1 is left as it is.
  int kind = 2;
  // Relink fills only target, and Refresh copies it to shown. A test that finds an object in shown
  // therefore knows that both were called, in this order.
  QORBaseUnknown_var target, shown;
  int GetLinkKind() override { return kind; }
  HRESULT Relink(const QORBaseUnknown_var& object) override {
    target = object;
    return S_OK;
  }
  HRESULT Refresh() override {
    shown = target;
    // Anything but a TestProduct makes the refresh fail, though shown is set by then. That is how
    // the test of the ditto gets a text that cannot be solved.
    return target && target->GetImpl()->IsAKindOf("TestProduct") ? S_OK : E_FAIL;
  }
};
QOR_TIE(TestLinkedText, QORIDrwText)

}  // namespace

TEST(BrokenView, ShowsEachPointWhereItsSectionStands) {
  const PartScene scene;
  // Of the first strip 4 mm are left, the second is closed completely.
  ASSERT_EQ(QORDrawingServices::AddBreak(scene.front, {10, 0}, {30, 0}, 0, -16), S_OK);
  // The last two numbers are the shifts of what lies before and behind the strip. The first break
  // takes 30 to 14 and leaves 10 to 14 open; here 50 - 16 and 60 - 26 both give 34, so nothing is
  // left.
  ASSERT_EQ(QORDrawingServices::AddBreak(scene.front, {50, 0}, {60, 0}, -16, -26), S_OK);
  const struct {
    const char* what;
    QORMathPoint2D point, shown;
    HRESULT result;
  } cases[] = {{"before all breaks", {5, 7}, {5, 7}, S_OK},
               {"cut, near the first border", {15, 1}, {10, 1}, S_FALSE},
               {"cut, near the second border", {25, 1}, {14, 1}, S_FALSE},
               {"between the breaks", {40, 3}, {24, 3}, S_OK},
               {"right behind the closed one", {61, 30}, {35, 30}, S_OK},
               {"behind all breaks", {90, -2}, {64, -2}, S_OK}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    QORMathPoint2D shown, back;
    // A point inside a strip goes to the nearer border and takes that border's shift: 15 goes to
    // 10 and stays there, 25 goes to 30 and is shown at 14. S_FALSE tells that it was moved to a
    // border; y is untouched.
    EXPECT_EQ(Tool::ComputeCoordsInBrokenView(scene.front, each.point, shown), each.result);
    ExpectNear(shown, each.shown);
    // A point that went to a border has lost its own place, so there is no way back to it.
    if (each.result != S_OK) continue;
    EXPECT_EQ(Tool::ComputeCoordsInUnbreakView(scene.front, shown, back), S_OK);
    ExpectNear(back, each.point);
  }
  QORMathPoint2D border;
  // 13 is nearer to 14 than to 10, and 14 is where the border at 30 is shown.
  EXPECT_EQ(Tool::ComputeCoordsInUnbreakView(scene.front, {13, 5}, border), S_FALSE);  // in what is left of the strip
  ExpectNear(border, {30, 5});
  EXPECT_EQ(Tool::ArePointsInSameBreakSection(scene.front, {20, 0}, {24, 9}), S_OK);
  EXPECT_EQ(Tool::ArePointsInSameBreakSection(scene.front, {5, 0}, {24, 9}), S_FALSE);

  // A curve moves as a whole with its start.
  const QORAnnTemporaryContainer container;
  // The start at 40 lies between the breaks, so the whole curve shifts by -16. Its end at 100 goes
  // to 84, although a single point there would be shown at 74.
  QORPCurve_var curve = container->CreatePLine({40, 0}, {100, 10});
  EXPECT_EQ(QORDrwBrokenViewServices::TranslatePCurve(scene.front, curve), S_OK);
  ExpectNear(curve->EvalUV(curve->GetLimits().GetLow()), {24, 0});
  ExpectNear(curve->EvalUV(curve->GetLimits().GetHigh()), {84, 10});
}

TEST(BrokenView, IsNotWhatHasNoBreaks) {
  const PartScene scene;
  for (const QORIView_var& view : {scene.front, scene.view}) {
    // These values have to survive, since a failed conversion does not write its result.
    QORMathPoint2D point(7, 7);
    EXPECT_FALSE(QORDrwBrokenViewServices::IsViewBroken(view));
    EXPECT_EQ(Tool::ComputeCoordsInBrokenView(view, {1, 2}, point), E_FAIL);
    EXPECT_EQ(Tool::ComputeCoordsInUnbreakView(view, {1, 2}, point), E_FAIL);
    ExpectNear(point, {7, 7});
    // Without breaks the view is one single section, so any two points share it. This is a
    // success, unlike the conversions above; only a missing view is an error.
    EXPECT_EQ(Tool::ArePointsInSameBreakSection(view, {0, 0}, {100, 0}), S_OK);
  }
  EXPECT_EQ(QORDrawingServices::AddBreak(scene.view, {10, 0}, {30, 0}, 0, 0), E_INVALIDARG);
  EXPECT_EQ(Tool::ArePointsInSameBreakSection(nullptr, {0, 0}, {0, 0}), E_INVALIDARG);
}

TEST(PartView, TellsWhetherItIsApproximate) {
  const PartScene scene;
  const QORIDftGenData_var generation = scene.front->GetGenerationData();
  // Mode 2 alone makes a view approximate, and option 1 takes that back.
  const struct {
    int mode, option;
    bool isApproximate;
  } cases[] = {{0, 0, false}, {2, 0, true}, {2, 1, false}, {1, 0, false}};
  for (const auto& [mode, option, isApproximate] : cases) {
    generation->SetGenerationMode(mode, option);
    EXPECT_EQ(Tool::IsAnApproximateView(scene.front), isApproximate) << mode << option;
  }
  EXPECT_FALSE(Tool::IsAnApproximateView(scene.view));
}

TEST(PartView, UnfoldsItsSection) {
  const PartScene scene;
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(scene.front);
  // Read in pairs, these are three corners. The lines share the one at {10, 0}, where the section
  // bends.
  const double corners[] = {0, 0, 10, 0, 10, 5};
  profile->CreateLine(corners, corners + 2);
  const QORISpecObject_var second = profile->CreateLine(corners + 2, corners + 4);

  // The result is allocated for the caller, and the pointer has to be null on entry.
  QORMathTransformation* found = nullptr;
  ASSERT_EQ(Tool::GetUnfoldTransform(second, &found), S_OK);
  const std::unique_ptr<QORMathTransformation> unfolding(found);
  // The second line is turned about the bend until it continues the first. Its end, 5 beyond the
  // corner at x = 10, comes to x = 15. In space that end is at z = -5, where the sketch has y = 5.
  EXPECT_LT((*unfolding * QORMathPoint(10, 0, -5)).DistanceTo({15, 0, 0}), 1e-9);

  EXPECT_EQ(Tool::GetUnfoldTransform(second, &found), E_INVALIDARG);  // it would be lost
  // A fresh null pointer, so that these calls fail because of their element and not because of the
  // pointer, which they leave null.
  QORMathTransformation* none = nullptr;
  const QORISpecObject_var elsewhere = scene.Line({0, 0}, {1, 0});
  EXPECT_EQ(Tool::GetUnfoldTransform(elsewhere, &none), E_FAIL);
  EXPECT_EQ(Tool::GetUnfoldTransform(scene.sheet, &none), E_FAIL);
  EXPECT_EQ(none, nullptr);
}

TEST(PartView, KnowsWhereTheProductOfAnItemStands) {
  const PartScene scene;
  const QORISpecObject_var product = scene.Add("TestProduct");
  const QORIDrawItem_var item = MakeItem(scene.front, QORLooseCurves::Line({0, 0}, {1, 0}), product);
  ASSERT_TRUE(item);
  QORMathTransformation place;
  // A product that was not moved gives E_FAIL, not an identity. Callers have to take this as
  // nothing to apply.
  EXPECT_EQ(Tool::GetASMTransfo(item, place), E_FAIL);  // where it was designed
  QORExtensionOf<TestProduct>(product)->x = 7;
  EXPECT_EQ(Tool::GetASMTransfo(item, place), S_OK);
  EXPECT_EQ(place.GetVector().x, 7);

  const QORIProduct_var shown = item->GetProduct();
  // A matrix needs both a view that projects the part and a product. If either is missing the
  // answer is null.
  EXPECT_EQ(Tool::GetProductToViewMatrix(scene.view, shown), nullptr);
  EXPECT_EQ(Tool::GetProductToViewMatrix(scene.front, nullptr), nullptr);
}

TEST(Identity, AllowsForRounding) {
  const auto turned = [](double angle) {
    return QORMathTransformation::Rotation(QORMathLine(QORMathPoint(0, 0, 0), QORMathVector(0, 0, 1)), angle);
  };
  // A turn by 1e-5 passes as rounding, one by 1e-3 does not. A shift is held to a tighter limit,
  // as even 1e-6 is refused.
  const QORMathTransformation none, tiny = turned(1e-5), small = turned(1e-3);
  const QORMathTransformation moved(QORMath3x3Matrix(), {1e-6, 0, 0});
  // The diagonal adds up to 2 + 0.5 + 0.5 = 3, just as for the identity, so a look at the trace
  // alone would let this pass.
  const QORMathTransformation stretched({{2, 0, 0}, {0, 0.5, 0}, {0, 0, 0.5}}, {0, 0, 0});
  EXPECT_EQ(QORAnnServices::IsTransfoIdentity(&none), S_OK);
  EXPECT_EQ(QORAnnServices::IsTransfoIdentity(&tiny), S_OK);
  // The cast gives the null pointer the type of the others, without which the list has no common
  // element type.
  for (const QORMathTransformation* other :
       {&small, &moved, &stretched, static_cast<const QORMathTransformation*>(nullptr)})
    EXPECT_EQ(QORAnnServices::IsTransfoIdentity(other), E_FAIL);
}

TEST(Containers, AreFoundFromAnyObjectOfTheDrawing) {
  const Scene scene;
  const QORIDrwAccessContainer_var access = scene.GetContainer();
  QORIContainer_var legacy;
  const auto out = legacy.ReceiveAny();
  access->GetYqContainer(out.iid, out.object);
  // A view, the container itself and its older counterpart all have to lead to the same container.
  for (const QORBaseUnknown_var& object :
       {QORBaseUnknown_var(scene.view), QORBaseUnknown_var(scene.GetContainer()), QORBaseUnknown_var(legacy)})
    EXPECT_TRUE(Tool::GetDrwCont(object) == scene.GetContainer()) << object->IsA();
  EXPECT_FALSE(Tool::GetDrwCont(nullptr));

  QORGeoFactory_var factory;
  EXPECT_EQ(Tool::GetPXMOrYqContFromFeature(scene.view, nullptr, factory), S_OK);
  EXPECT_TRUE(factory && factory == access->GetGeoFactory());
  // This takes the factory away from the scene, so it has to come last. The variable still holds
  // the earlier factory, and the failing call has to clear it.
  QORDrawingServices::RemoveLink(scene.GetContainer(), "factory");
  EXPECT_EQ(Tool::GetPXMOrYqContFromFeature(scene.view, nullptr, factory), E_UNEXPECTED);
  EXPECT_FALSE(factory);
}

TEST(AxisLine, TellsWhetherItStandsOnThePartAlone) {
  const PartScene scene;
  const QORISpecObject_var axis = scene.Add("DrwAxisLine"), centre = scene.Add("DrwCenterLine");
  const QORISpecObject_var item = MakeItem(scene.front, QORLooseCurves::Circle({0, 0}, 1));
  // Neither 0 nor 1, so the first check can tell that the answer was really written.
  unsigned char only3D = 7;
  const auto ask = [&only3D](const QORISpecObject_var& line) {
    return QORDftDressupAsso::IsAxisCenterLineOnlyBasedOn3D(line, only3D);
  };
  EXPECT_EQ(ask(axis), S_OK);
  EXPECT_EQ(only3D, 0);
  // An item of the part view as the only reference makes the answer 1. A single drawn element
  // beside it, the circle below, turns it back to 0, and so does having no reference at all, as
  // with the axis.
  Set(centre, "References", item);
  EXPECT_EQ(ask(centre), S_OK);
  EXPECT_EQ(only3D, 1);
  Set(centre, "ExtraReference", scene.Circle({0, 0}, 2));
  EXPECT_EQ(ask(centre), S_OK);
  EXPECT_EQ(only3D, 0);
  EXPECT_EQ(ask(scene.Add("DrwSimpleText")), E_INVALIDARG);
}

TEST(Ditto, ShowsValuesOfWhatItIsPlacedOn) {
  const Scene scene;
  const QORIView_var detail = QORDrawingServices::NewDetail2D(scene.sheet, "Stamp");
  const auto addText = [&] {
    const QORISpecObject_var text = QORFeatureCatalog::Create("TestLinkedText", scene.GetContainer());
    detail->AddElement(text);
    // The pointer does not keep the text alive; the text lives on as an element of the detail.
    return QORExtensionOf<TestLinkedText>(text);
  };
  TestLinkedText *const linked = addText(), *const fixed = addText();
  fixed->kind = 1;
  const QORISpecObject_var ditto = scene.Add("DrwDitto"), product = scene.Add("TestProduct");
  EXPECT_EQ(QORAnnTextTemplateServices::SolveLinkTextsInDitto(ditto, product), E_FAIL);  // an instance of nothing
  // The texts are found through this link, from the ditto to the detail and on to its elements.
  Set(ditto, "Reference", detail);
  EXPECT_EQ(QORAnnTextTemplateServices::SolveLinkTextsInDitto(ditto, product), S_OK);
  EXPECT_TRUE(linked->shown == product);
  EXPECT_FALSE(fixed->shown);
  // The sheet is no TestProduct, so the refresh of the linked text fails. That gives S_FALSE and
  // not an error, which is kept for a first argument that is no ditto.
  EXPECT_EQ(QORAnnTextTemplateServices::SolveLinkTextsInDitto(ditto, scene.sheet), S_FALSE);
  EXPECT_EQ(QORAnnTextTemplateServices::SolveLinkTextsInDitto(scene.sheet, product), E_INVALIDARG);
}
