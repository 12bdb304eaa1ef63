// A draftsman's day: a plate in a view, lines drawn beside it, dimensions, systems and notes on both. Whatever is done,
// undo takes it back whole, redo brings it again, and a drawing that is closed comes back the same.
#include <algorithm>
#include <random>

#include "host/drawing/commands.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

// Does random work on a drawing and compares what can be read from it. Work picks an action and
// leaves measuring, chaining and writing to Measure, Chain and Write, while Read and CountFeatures
// take the state before and after. One test undoes and redoes each step that changed something and
// finally reloads the drawing; the other compares updated dimensions with ones that were built
// anew. All choices come from one generator seeded with the test parameter, so the order of calls
// to Choose decides what a run does.
class DraftsmansDay : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  DraftsmansDay() {
    EXPECT_EQ(ImportStandard(sheet), S_OK);
    const QORI2DWFFactory_var factory = view;
    // Four upright lines at x = -100, -80, -60 and -40, left of the plate, which begins at 0.
    for (int i = 0; i < 4; ++i) {
      const double start[] = {-100.0 + 20 * i, 0}, end[] = {-100.0 + 20 * i, 40};
      lines_.push_back(factory->CreateLine(start, end));
    }
  }
  // Gives 0 to count - 1. The count has to be at least 1, as the distribution isn't defined for an
  // empty range.
  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }

  // The name has to be that of Itf: the members are found by the name and then converted to the
  // type.
  template <class Itf>
  std::vector<QORVar<Itf>> List(const char* name) const {
    QORListValQORBaseUnknown_var all;
    sheet.GetContainer()->ListMembers(name, all);
    return {all.begin(), all.end()};
  }
  std::vector<QORIDrwDimDimension_var> ListDimensions() const {
    return List<QORIDrwDimDimension>("QORIDrwDimDimension");
  }

  // What can be read on the sheet, and how much there is behind it.
  std::vector<std::string> Read() const {
    std::vector<std::string> shown;
    // Rounds to four decimals so that noise of the computation doesn't count as a change. Adding
    // 0.0 turns a negative zero into a plain one: -0.00001 would otherwise read "-0.000000" and
    // differ from "0.000000".
    const auto note = [&](const char* what, std::initializer_list<double> numbers) {
      std::string line = what;
      for (const double number : numbers) line += " " + std::to_string(std::round(number * 1e4) / 1e4 + 0.0);
      shown.push_back(line);
    };
    for (const QORIDrwDimDimension_var& dimension : ListDimensions()) {
      const auto [start, end] = GetLineEnds(dimension);
      const bool isMarked = IsMarked(dimension);
      note(isMarked ? "marked" : "dimension", {dimension->GetValue()->GetValue(), start.x, start.y, end.x, end.y});
    }
    for (const QORIDrwSimpleText_var& text : List<QORIDrwSimpleText>("QORIDrwSimpleText")) {
      double x = 0, y = 0;
      QORIDrwAnnotation_var(text)->GetPosition(x, y);
      QORMathPoint told;
      if (const QORIDrwCoordDimension_var coordinates = text) coordinates->GetCoordinates3D(told.x, told.y, told.z);
      note("text", {x, y, told.x, told.y, told.z});
    }
    // Undo, redo and loading may list the features in another order, which isn't a difference on
    // the sheet.
    std::sort(shown.begin(), shown.end());
    return shown;
  }
  // Finds what Read doesn't print, such as a feature that an undo leaves behind.
  int CountFeatures() const { return static_cast<int>(List<QORISpecObject>("QORISpecObject").size()); }

  void Measure() {
    const QORMathPoint2D place(-100.0 + Choose(80), -20.0 - Choose(40));
    static const std::vector<Pick> picks[] = {{{{0, 30}}, {{100, 30}}},
                                              {{{50, 0}}, {{50, 60}}},
                                              {{{0, 30}}, {{31, 30}, AnnPickAxis}},
                                              {{{31, 30}}},
                                              {{{80, 30}}}};
    // Kinds 0 to 4 are the picks on the plate above, and 5 and 6 measure between two of the drawn
    // lines.
    switch (const int kind = Choose(7)) {
      case 5:
      case 6: {
        // Adding 1 to 3 and wrapping around never gives the first line again: 2 + 1 + 1 becomes 0.
        const int first = Choose(4), second = (first + 1 + Choose(3)) % 4;
        const QORMathPoint2D pick(0, 20);
        QORAnnSelection left(view, lines_[first], nullptr, &pick, AnnPickElement, QORAnnConfiguration::AnnGvqConfig),
            right(view, lines_[second], nullptr, &pick, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
        QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {&left, &right}, &place.x, DrwDimProjectedMeasure,
                                                  DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
        return;
      }
      default:
        // Earlier steps move and resize the holes, so a fixed pick may hit nothing. All picks are
        // tested before anything is created.
        for (const Pick& pick : picks[kind])
          if (!FindItem(pick.point)) return;  // a hole has gone from there
        Create(kind < 3 ? DrwDimDistance : kind == 3 ? DrwDimRadius : DrwDimDiameter, picks[kind], place);
    }
  }
  void Chain(const QORIDrwDimDimension_var& dimension) {
    QORDimSystemDefinition definition;
    definition.SystemType = static_cast<QORDrwDimSystemType>(1 + Choose(3));
    // A dimension that is in a system already is left alone, so this step may change nothing.
    if (!QORDrwDimServices::DimensionInASystem(dimension))
      QORDrwDimSystemFactory(view).CreateDimSystem(dimension, definition);
  }
  void Write() {
    QORUnicodeString words = "deburr";
    switch (Choose(4)) {
      case 0:
        QORDrwSimpleTextFactory(view).CreateFeatText(Choose(100), Choose(100), 1, 3.5, 1, &words, nullptr);
        return;
      case 1:
        QORDrwBalloonFactory(view).CreateBalloon(Choose(50), Choose(50), 60, 70, words);
        return;
    }
    const QORListValQORIDrawItem_var items = Sheet::ItemsOf(view);
    // The list counts from 1, hence 1 + Choose, which gives 1 up to its size.
    const QORBaseUnknown_var ofPart = items[1 + Choose(items.Size())], drawn = lines_[Choose(4)];
    double pick[] = {0, 20}, place[] = {60, 70};
    QORIDrwCoordDimension_var coordinates;
    QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, Choose(2) ? ofPart : drawn, place, coordinates,
                                                              Choose(2));
  }
  void Work() {
    const std::vector<QORIDrwDimDimension_var> dimensions = ListDimensions();
    const QORIDrwDimDimension_var one = dimensions.empty() ? nullptr : dimensions[Choose(dimensions.size())];
    // Without a dimension only measuring is possible. The actions that use the chosen one are
    // therefore never reached with null.
    const int action = one ? Choose(17) : 0;
    SCOPED_TRACE(testing::Message() << "action " << action);
    switch (action) {
      case 0:
      case 1:
      case 2:
        return Measure();
      case 3:
        return Write();
      case 4:
        return Chain(one);
      case 5: {
        // Anywhere from -100 to 99 and from -60 to 99, so the line may also land on the plate or
        // among the drawn lines.
        const QORMathPoint2D place(-100.0 + Choose(200), -60.0 + Choose(160));
        one->MoveDimensionLine(place, DimSectorKept);
        return;
      }
      case 6:
        one->SetNumericalTolerance(0.1 * Choose(5), -0.1, 0, 0);
        return;
      case 7:
        QORDeleteFeature(one);
        return;
      case 8:
        QORClipboard::Copy({one});
        QORClipboard::Paste(view);
        return;
      case 9: {
        // x goes from -105 to -7 in steps of 7, so the line stays left of the plate but may change
        // its order with the others or fall onto one of them.
        const double x = -105.0 + 7 * Choose(15), start[] = {x, 0}, end[] = {x, 30.0 + Choose(20)};
        QORSketchServices::SetLine(lines_[Choose(4)], start, end);
        return;
      }
      case 10:
        QORIIsolate_var(one)->Isolate(0);
        return;
      case 11:
        QORIDftViewMakeUp_var(view)->SetScale(0.5 * (1 + Choose(4)));
        return;
      case 12:
        // Moves by -4 to 4 each way. Both can be 0, which is a step without effect.
        QORDrawingCommands::Move({one}, QORMathTransformation2D({}, {Choose(9) - 4.0, Choose(9) - 4.0}));
        return;
      case 13:
        QORDftStandardToolbox::ApplyStyle(one, "DistanceLengthDimension");
        return;
      case 14:
        return Plate::MoveHole(plate.left, 20 + Choose(20), 30);
      case 15:
        return Plate::SetDiameter(plate.right, 10 + Choose(20));
      case 16:
        QORIDftViewMakeUp_var(view)->SetAngle(0.5 * Choose(4));
        return;
    }
  }

  std::vector<QORISpecObject_var> lines_;
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
};

TEST_P(DraftsmansDay, IsTakenBackWhole) {
  // Settles what is still pending from the setup, so that it isn't taken for a change of the first
  // step.
  QORUpdateContainer(sheet.GetContainer());
  // Stops at the first failure, as all later steps would start from a state that is already wrong.
  for (int step = 0; step < 60 && !HasFailure(); ++step) {
    SCOPED_TRACE(testing::Message() << "step " << step);
    const std::vector<std::string> before = Read();
    const int countBefore = CountFeatures();
    QORUndoManager::Begin();
    Work();
    // The update belongs between Begin and Commit: undo has to take back what it changed along
    // with the work itself.
    QORUpdateContainer(sheet.GetContainer());
    QORUndoManager::Commit();
    const std::vector<std::string> after = Read();
    const int countAfter = CountFeatures();
    // Some actions do nothing, such as chaining a dimension that is in a system. There may then be
    // no step of their own to undo, and Undo would take back an earlier one.
    if (after == before && countAfter == countBefore) continue;
    ASSERT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(Read(), before) << "after undo";
    EXPECT_EQ(CountFeatures(), countBefore);
    // Redo is also what lets the next step go on from the changed drawing, so the work builds up
    // over the steps.
    ASSERT_EQ(QORUndoManager::Redo(), S_OK);
    EXPECT_EQ(Read(), after) << "after redo";
    EXPECT_EQ(CountFeatures(), countAfter);
  }
  const std::vector<std::string> closed = Read();
  QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
  document->Close();
  document->Load();
  EXPECT_EQ(Read(), closed) << "after closing and loading";
}

// No shortcut of an update changes what it draws.
TEST_P(DraftsmansDay, IsDrawnAsIfBuiltAnew) {
  const auto draw = [this] {
    // Not sorted, unlike in Read: the two lists that are compared come from the same round with
    // only a rebuild between them.
    std::vector<std::string> drawn;
    for (const QORIDrwDimDimension_var& dimension : ListDimensions()) drawn.push_back(Describe(dimension));
    return drawn;
  };
  QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
  for (int step = 0; step < 60 && !HasFailure(); ++step) {
    SCOPED_TRACE(testing::Message() << "step " << step);
    // One time in twelve each for undo, redo and reloading, and nine in twelve for new work.
    const int action = Choose(12);
    if (action == 0) {
      // The result isn't checked here, as there may be nothing to take back.
      QORUndoManager::Undo();
    } else if (action == 1) {
      QORUndoManager::Redo();
    } else if (action == 2) {
      document->Close();
      document->Load();
    } else {
      QORUndoManager::Begin();
      Work();
      QORUpdateContainer(sheet.GetContainer());
      QORUndoManager::Commit();
    }
    QORUpdateContainer(sheet.GetContainer());
    // Goes on to the comparison in one of four steps only, so that several updates in a row can
    // build on each other's results.
    if (Choose(4)) continue;  // what is built anew takes no shortcuts at the next update
    const std::vector<std::string> updated = draw();
    // Lives until the end of the round, so it spans the whole rebuild, which is no step of the
    // draftsman.
    const QORUnrecorded unrecorded;
    // With each feature marked as out of date, the next update can't skip one because it seems
    // unchanged.
    for (const QORISpecObject_var& feature : List<QORISpecObject>("QORISpecObject")) feature->SetUpToDate(0);
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwDimDimensionMdl_var dimension : ListDimensions()) dimension->Build(DrwOriginUpdate);
    EXPECT_EQ(draw(), updated);
  }
}

// The end of the range is excluded: the seeds are 1 to 5, and both tests run with each of them.
INSTANTIATE_TEST_SUITE_P(, DraftsmansDay, testing::Range(1, 6));

}  // namespace
