// An exported drawing shows each dimension as the original drawing does, and goes on doing so.
#include <gtest/gtest.h>

#include <functional>

#include "host/drawing/commands.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/dimension_model/scene.h"

namespace {

// Alone, and with the whole view.
void CheckExport(const Dimension& original) {
  // Read once before the exports, and used as the measure for the copy, the updated copy and the
  // original alike.
  const std::string look = Describe(original.model);
  for (const QORBaseUnknown_var& exportedObject :
       {QORBaseUnknown_var(original.feature), QORBaseUnknown_var(original.dimension->GetView())}) {
    // Each export gets a drawing of its own, so exactly one dimension is expected in it. For the
    // whole view this also demands that the view holds no dimension but the original.
    const Scene exported;
    QORListValQORBaseUnknown_var copies, dimensions;
    EXPECT_EQ(QORDrawingCommands::Export({exportedObject}, exported.GetContainer(), QORDrawingCommands::ForPDF, nullptr,
                                         copies),
              S_OK);
    exported.GetContainer()->ListMembers("QORIDrwDimDimension", dimensions);
    ASSERT_EQ(dimensions.Size(), 1);
    const Dimension copy{dimensions[1], dimensions[1], dimensions[1]};
    EXPECT_EQ(Describe(copy.model), look);
    // A copy may look right at first and lose it when it is computed again, so it is compared a
    // second time after an update.
    QORUpdateContainer(exported.GetContainer());
    EXPECT_EQ(Describe(copy.model), look) << "updated";
    EXPECT_FALSE(copy.IsMarked());
    EXPECT_EQ(Describe(original.model), look) << "the original";
  }
}

TEST(DimensionLooksTest, AreExportedAsTheyAre) {
  using Elements = std::vector<QORISpecObject_var>;
  // The geometry is drawn by a function because every pair of kind and look gets a scene of its
  // own. Five kinds and eight looks make 40 scenes, and nothing that one look changes reaches the
  // next.
  const struct {
    const char* what;
    QORDrwDimType type;
    int constraint;
    std::function<Elements(const Scene&)> draw;
    QORMathPoint2D place;
  } kinds[] = {{"distance",
                DrwDimDistance,
                CstDistance,
                [](const Scene& scene) {
                  return Elements{scene.Line({0, 0}, {100, 0}), scene.Line({0, 40}, {80, 40})};
                },
                {120, 10}},
               {"length",
                DrwDimLength,
                CstLength,
                [](const Scene& scene) {
                  return Elements{scene.Line({0, 0}, {100, 30})};
                },
                {50, -20}},
               {"angle",
                DrwDimAngle,
                CstAngle,
                [](const Scene& scene) {
                  return Elements{scene.Line({0, 0}, {100, 0}), scene.Line({0, 0}, {50, 50})};
                },
                {60, 20}},
               {"radius",
                DrwDimRadius,
                CstRadius,
                [](const Scene& scene) {
                  return Elements{scene.Circle({200, 0}, 30)};
                },
                {240, 20}},
               {"diameter",
                DrwDimDiameter,
                CstRadius,
                [](const Scene& scene) {
                  return Elements{scene.Circle({200, 0}, 30)};
                },
                {210, 10}}};
  // Changes the finished dimension before it is exported. The plain one changes nothing and shows
  // whether a failure comes from the kind or from the look.
  const struct {
    const char* what;
    std::function<void(const Dimension&)> dress;
  } looks[] = {
      {"plain", [](const Dimension&) {}},
      {"in two units", [](const Dimension& each) { each.dimension->GetValue()->SetDualValueDisplay(1); }},
      {"with a false value",
       [](const Dimension& each) {
         const QORIAnnDimensionValueEditor_var editor = each.feature;
         // The number shown is then 12.5 whatever the geometry measures, so a copy that measures
         // for itself would be found out.
         editor->SetFakeMode(DimFakeNumber);
         editor->SetFakeMainNumValue(12.5);
       }},
      {"value moved", [](const Dimension& each) { each.dimension->MoveValue(7, 3); }},
      {"value outside", [](const Dimension& each) { each.dimension->SetValueSide(DimValueOutside); }},
      {"with a tolerance", [](const Dimension& each) { each.dimension->SetNumericalTolerance(0.2, -0.1, 1, 0); }},
      {"on a leader", [](const Dimension& each) { each.GetLine()->SetRepresentation(DimLineLeaderTwoParts); }},
      {"cut off", [](const Dimension& each) {
         const auto [start, end] = each.GetEnds();
         // The place lies four tenths along the line: between 0 and 100 it would be 40.
         const QORMathPoint2D place = start + 0.4 * (end - start);
         each.dimension->SetClipping(&place.x, 1);
       }}};
  for (const auto& kind : kinds)
    for (const auto& look : looks) {
      SCOPED_TRACE(testing::Message() << kind.what << ' ' << look.what);
      const DimensionScene scene;
      const Dimension original = scene.Measure(kind.type, kind.constraint, kind.draw(scene), kind.place);
      look.dress(original);
      // Called out of date by hand, so that the update works in what the look has changed before
      // the export is compared with it.
      original.feature->SetUpToDate(0);
      original.feature->Update(nullptr);
      CheckExport(original);
    }
}

// A value beside its arrows is as far from them on paper, once what was exported has its place.
TEST(DimensionLooksTest, StayAsTheyAreAtAnyScale) {
  // One scale makes the view smaller and one larger, since a distance kept in the wrong units
  // would agree only at a scale of 1.
  for (const double scale : {1 / 7.5, 3.0}) {
    const DimensionScene scene;
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const Dimension originals[] = {
        scene.Measure(DrwDimDiameter, CstRadius, {scene.Circle({200, 0}, 30)}, {260, 60}),
        scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {50, 40})}, {90, 50}),
        scene.Measure(DrwDimAngle, CstAngle, {scene.Line({0, 0}, {100, 0}), scene.Line({0, 0}, {80, 50})}, {90, -20})};
    for (const Dimension& original : originals) {
      const Scene exported;
      // The receiving view needs the same scale, or the looks on paper couldn't agree.
      QORIDftViewMakeUp_var(exported.view)->SetScale(scale);
      QORListValQORBaseUnknown_var copies;
      ASSERT_EQ(QORDrawingCommands::Export({original.feature}, exported.GetContainer(), QORDrawingCommands::ForPDF,
                                           nullptr, copies),
                S_OK);
      // A dimension exported alone isn't in the view yet. It takes on the scale only when it is
      // added, so this comes before the update and the comparison.
      exported.view->AddElement(copies[1]);
      QORUpdateContainer(exported.GetContainer());
      EXPECT_EQ(DescribeOnPaper(copies[1]), DescribeOnPaper(original.model)) << scale;
    }

    const Scene exported;
    QORListValQORBaseUnknown_var views, dimensions;
    ASSERT_EQ(
        QORDrawingCommands::Export({scene.view}, exported.GetContainer(), QORDrawingCommands::ForPDF, nullptr, views),
        S_OK);
    // The exported view likewise has to be put under the sheet before the container is updated.
    QORIDescendants_var(exported.sheet)->Append(views[1]);
    QORUpdateContainer(exported.GetContainer());
    exported.GetContainer()->ListMembers("QORIDrwDimDimension", dimensions);
    ASSERT_EQ(dimensions.Size(), 3);
    // Relies on the copies being listed in the order in which the originals were made. The list
    // counts from 1, the array from 0.
    for (int i = 0; i < 3; ++i)
      EXPECT_EQ(DescribeOnPaper(dimensions[i + 1]), DescribeOnPaper(originals[i].model)) << "with its view, " << scale;
  }
}

using PartDimensionExportTest = PartDimension;
TEST_F(PartDimensionExportTest, ShowsWhatThePartHas) {
  // The second case adds AnnPickAxis to its pick at 31, 30, the third and fourth pick the same
  // point without it.
  const struct {
    QORDrwDimType type;
    std::vector<Pick> picks;
    QORMathPoint2D place;
  } cases[] = {{DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}},
               {DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {15, -10}},
               {DrwDimDistance, {{{31, 30}}, {{80, 30}}}, {50, 70}},
               {DrwDimDiameter, {{{31, 30}}}, {35, 50}}};
  for (const auto& each : cases) {
    // The cases have no names, so the trace gives their place in the table, counted from 0.
    SCOPED_TRACE(&each - cases);
    const QORIDrwDimDimension_var made = Create(each.type, each.picks, each.place);
    ASSERT_TRUE(made);
    CheckExport({made, made, made});
    // CheckExport also exports the whole view and expects one dimension there, so each one has to
    // go before the next is made.
    QORDeleteFeature(made);
  }
}

// The begin point has moved along with the axis, which isn't exported.
TEST(ForeshortenedExportTest, BeginsWhereItIsDrawn) {
  const DimensionScene scene;
  const QORISpecObject_var axis = scene.Line({50, -200}, {50, 200}), circle = scene.Circle({50, 50}, 100);
  const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {circle}, {110, 110});
  const QORIAnnDimensionLineForeshortenedEditor_var editor = radius.feature;
  editor->SetForeshorten(1);
  editor->SetMoveBehavior(2);
  // The point is given 1 beside the axis, which stands at x 50. The reference set next puts it on
  // the axis, at 50, 80.
  editor->SetBeginingPointReferencePosition({51, 80});
  editor->SetBeginingPointReference(axis);
  // Axis and circle move together by 300, which takes the begin point from 50, 80 to 350, 80. The
  // position that was set by hand is now out of date.
  for (const QORISpecObject_var& element : {axis, circle})
    QORSketchServices::Transform(element, QORMathTransformation2D({}, {300, 0}));
  QORMathPoint2D begin;
  editor->GetCenterPoint(begin);
  // Makes sure that the point did follow, for otherwise the checks on the copy would prove
  // nothing.
  ASSERT_LT(begin.DistanceTo({350, 80}), 1e-6);

  const Scene exported;
  QORListValQORBaseUnknown_var copies;
  // The axis isn't among the exported objects, so the copy can't work out the point from it and
  // has to bring along the place itself.
  ASSERT_EQ(QORDrawingCommands::Export({radius.feature}, exported.GetContainer(), QORDrawingCommands::ForPDF, nullptr,
                                       copies),
            S_OK);
  ASSERT_EQ(copies.Size(), 1);
  const Dimension copy{copies[1], copies[1], copies[1]};
  // Reads the point from the graphics and not from the editor, as what is drawn counts here. The
  // components are numbered from 1; the second point of the last fitting one is taken.
  const auto getDrawnBegin = [&] {
    QORMathPoint2D last, piece[3];
    int count = 0, type, subType;
    const QORIDftGraphicDimension_var drawn = copy.feature;
    drawn->GetNbComponents(count);
    for (int i = 1; i <= count; ++i)
      if (drawn->GetComponent(i, type, &piece[0].x, &piece[1].x, &piece[2].x, subType) == S_OK && type == 6)
        last = piece[1];
    return last;
  };
  EXPECT_LT(getDrawnBegin().DistanceTo({350, 80}), 1e-6) << getDrawnBegin().x << ", " << getDrawnBegin().y;
  // Forces the copy to be computed again without its axis, which must not send the point back to
  // the place set by hand.
  copy.feature->SetUpToDate(0);
  copy.feature->Update(nullptr);
  EXPECT_LT(getDrawnBegin().DistanceTo({350, 80}), 1e-6)
      << "updated: " << getDrawnBegin().x << ", " << getDrawnBegin().y;
}

}  // namespace
