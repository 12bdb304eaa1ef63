// Views of one part, plain, cut, aslant, detailed and broken, with dimensions between whatever lines they show. No
// shortcut of an update changes what is drawn there.
#include <random>

#include "host/drawing/toolboxes.h"
#include "host/features/undo.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

// Makes random changes to a plate, its views and the dimensions in them, and checks that the
// updates leave what dimensions computed afresh would show. The constructor puts up the views,
// Measure adds dimensions on lines picked from them, and Work makes one change at a time, which
// the test mixes with undoing, redoing and closing the part. One generator, seeded with the test's
// parameter, makes the choices, so an added or moved call to Choose alters the whole run after it.
class ViewsOfAPart : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  ViewsOfAPart() {
    const QORMathPlane middle({0, 30, 0}, {1, 0, 0}, {0, 0, 1});
    for (const QORMathPlane& plane : {middle, Tilt(0.5), Sheet::Top(), Sheet::Top()})
      views_.push_back(sheet.Show(plate.GetRoot(), plane));
    const double start[] = {-10, 0}, end[] = {150, 0}, centre[] = {30, 30};
    segment_ = QORI2DWFFactory_var(QORDrawingServices::MakeSection(views_[1]))->CreateLine(start, end);
    circle_ = QORI2DWFFactory_var(view)->CreateCircle(centre, 25);
    QORDrawingServices::MakeDetail(views_[3], {circle_});
    QORDrawingServices::AddBreak(views_[4], {40, 0}, {50, 0}, 0, -8);
    Update();
  }
  // The axes have length one and are square to each other for any angle, which is in radians.
  static QORMathPlane Tilt(double angle) { return {{}, {std::cos(angle), 0, -std::sin(angle)}, {0, 1, 0}}; }
  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  void Update() const { QORUpdateContainer(sheet.GetContainer()); }

  void Measure() {
    // Create takes no view, so the inherited one is set to the view whose lines are picked.
    view = views_[Choose(static_cast<int>(views_.size()))];
    const QORListValQORIDrawItem_var lines = Sheet::ItemsOf(view);
    const QORDrwDimType kind = std::array{DrwDimRadius, DrwDimDiameter, DrwDimDistance, DrwDimDistance}[Choose(4)];
    std::vector<Pick> picks;
    // A radius or a diameter takes one pick and so starts at 1; a distance takes two.
    for (int i = kind == DrwDimDistance ? 0 : 1; i < 2; ++i) {
      // Items count from 1. The size is asked first, as Choose needs a count of at least 1.
      const QORPCurve_var curve = lines.Size() ? lines[1 + Choose(lines.Size())]->GetGeometry() : QORGeometry_var();
      if (!curve) return;
      const QORCrvLimits limits = curve->GetLimits();
      picks.push_back({curve->EvalUV(limits.low.value + 0.4 * (limits.high.value - limits.low.value)),
                       kind != DrwDimDistance || Choose(2) ? AnnPickElement : AnnPickAxis});
    }
    const QORMathPoint2D place(Choose(150) - 10.0, Choose(120) - 20.0);
    if (const QORIDrwDimDimension_var made = Create(kind, picks, place)) dimensions_.push_back(made);
  }

  void Work() {
    switch (Choose(10)) {
      case 0:
        return Measure();
      case 1: {
        const double width = 100 + 5 * Choose(8);
        QORFields(plate.pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 60, 1, 0, 60});
        return;
      }
      case 2:
        QORFields(plate.pad).SetReal("Size", 10 + Choose(3));
        return;
      case 3:
        return Plate::SetDiameter(plate.right, 10 + Choose(20));
      case 4:
        return Plate::MoveHole(plate.left, 20 + Choose(20), 30);
      case 5: {
        // Both ends share one y, from -2 to 2, so the section line stays level.
        const double y = Choose(5) - 2.0, start[] = {-10, y}, end[] = {150, y};
        QORSketchServices::SetLine(segment_, start, end);
        return;
      }
      case 6:
        QORSketchServices::Transform(circle_, QORMathTransformation2D({}, {Choose(11) - 5.0, 0}));
        return;
      case 7:
        QORIDftViewMakeUp_var(views_[Choose(5)])->SetScale(0.5 * (1 + Choose(4)));
        return;
      case 8:
        views_[2]->GetGenerationData()->SetPlane(Tilt(0.3 * Choose(4)));
        return;
      case 9:
        // With no added hole left to delete it has to add one; otherwise both are equally likely.
        if (holes_.empty() || Choose(2)) {
          holes_.push_back(plate.AddHole(10 + Choose(80), 10 + Choose(30), 4 + Choose(6)));
        } else {
          QORDeleteFeature(holes_.back());
          holes_.pop_back();
        }
        return;
    }
  }

  std::vector<std::string> Draw() const {
    std::vector<std::string> drawn;
    // A dimension that is gone gives an empty string and is not left out, so that two lists
    // compare place by place.
    for (const QORIDrwDimDimension_var& dimension : dimensions_)
      drawn.push_back(QORBaseUnknown_var(dimension)->IsNull() ? "" : DescribeOnPaper(dimension));
    return drawn;
  }

  std::mt19937 random_{static_cast<unsigned>(GetParam())};
  // The inherited view is at 0, so those from the constructor are at 1 to 4, as the fixed indices
  // there and in Work expect.
  std::vector<QORIView_var> views_ = {view};
  QORISpecObject_var segment_, circle_;
  std::vector<QORISpecObject_var> holes_;
  std::vector<QORIDrwDimDimension_var> dimensions_;
};

TEST_P(ViewsOfAPart, AreDrawnAsIfBuiltAnew) {
  while (dimensions_.size() < 8) Measure();
  for (int step = 0; step < 40 && !HasFailure(); ++step) {
    SCOPED_TRACE(testing::Message() << "step " << step);
    switch (Choose(6)) {
      case 0:
        QORUndoManager::Undo();
        break;
      case 1:
        QORUndoManager::Redo();
        break;
      case 2:
        plate.document->Close();
        // Half of the time the sheet is updated while the part is closed.
        if (Choose(2)) Update();
        plate.document->Load();
        break;
      default:
        QORUndoManager::Begin();
        Work();
        // Without this update the change is committed first, and the sheet follows in the update
        // after the switch.
        if (Choose(2)) Update();
        QORUndoManager::Commit();
    }
    Update();
    // Only a zero goes on, so about one step in four is compared.
    if (Choose(4)) continue;
    const std::vector<std::string> updated = Draw();
    // Lives to the end of the step, and so spans the forced updates and the second drawing.
    const QORUnrecorded unrecorded;
    for (const QORISpecObject_var dimension : dimensions_) {
      if (dimension->GetImpl()->IsNull()) continue;
      // Marked as out of date, a dimension is computed again even if the sheet's update passed it
      // over.
      dimension->SetUpToDate(0);
      dimension->Update(nullptr);
    }
    EXPECT_EQ(Draw(), updated);
  }
}

// The end of the range is left out, so the seeds are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(, ViewsOfAPart, testing::Range(1, 4));

}  // namespace
