// Angles between drawn lines: whatever is done to the lines, each says what is drawn, is marked, or refuses its value.
#include <array>
#include <cmath>
#include <random>

#include "host/features/copy_paste.h"
#include "host/features/link_services.h"
#include "host/runtime/system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"
#include "tests/creation/part_scene.h"
#include "tests/dimension_model/arms.h"

namespace {

using Ends = std::array<QORMathPoint2D, 2>;

Ends GetEnds(const QORBaseUnknown_var& line) {
  Ends ends;
  IDMCurve2D_var(line)->GetEndPoints(&ends[0].x, &ends[1].x);
  return ends;
}
double GetDegrees(const QORBaseUnknown_var& line) {
  const auto [start, end] = GetEnds(line);
  return QORMathVector2D(1, 0).GetOrientedAngleTo(end - start) * QORRadianToDegree;
}
QORMathPoint2D At(double degrees, double distance = 60) {
  return QORMathPoint2D(distance, 0).Rotated({}, degrees * QORDegreeToRadian);
}

class AngleOfDrawnLines : public DimensionCreation {};

// Half a symmetric angle is measured from the axis, and says the whole one.
TEST_F(AngleOfDrawnLines, SaysTheWholeAngleOnEitherSideOfItsAxis) {
  const QORISpecObject_var axis = scene.Line({}, At(0)), side = scene.Line({}, At(20));
  QORDimensionDefinition record(DrwDimAngle);
  record.SetHalfDimMode(1);
  const Dimension angle = Create(record, {{axis, At(0, 40)}, {side, At(20, 40)}}, At(10, 45));
  ASSERT_TRUE(angle.feature);
  for (const auto& [degrees, text] : {std::pair(20, "40°"), {-20, "40°"}, {-35, "70°"}, {35, "70°"}}) {
    const QORMathPoint2D start, end = At(degrees);
    QORSketchServices::SetLine(side, &start.x, &end.x);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_EQ(ReadTexts(angle.model), text) << "side at " << degrees << " degrees";
  }
}

// Lines that don't touch would become parallel, and have no angle any more.
TEST_F(AngleOfDrawnLines, IsNotLostByAValueThatIsTyped) {
  const QORISpecObject_var level = scene.Line(At(0, 10), At(0)), slanting = scene.Line(At(100, 10), At(100));
  QORSketchServices::SetFixed(level, 1);
  const QORMathPoint2D place = At(50, 45);
  const Dimension angle = Create(DrwDimAngle, {{level, At(0, 40)}, {slanting, At(100, 40)}}, &place.x);
  QORICst_var(angle.feature)->SetMode(QORCstVal_Mode_Constrained);
  for (const auto& [typed, value] : {std::pair(180, 100), {90, 90}, {0, 90}, {45, 45}}) {
    SCOPED_TRACE(typed);
    QORLog::Clear();
    QORAnnDrivingDimServices::SetDrivingValue(angle.dimension, typed * QORDegreeToRadian);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_FALSE(angle.IsMarked());
    EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, value, 1e-6);
    EXPECT_NEAR(GetDegrees(slanting), value, 1e-6);
    EXPECT_EQ(QORLog::Lines("error").size(), typed == value ? 0u : 1u);
  }
}

// Placed in more than half a turn, which it remains.
TEST_F(PartDimension, KeepsItsAngleToALineThatIsFoldedOverItsEdge) {
  for (const bool isDriving : {false, true}) {
    SCOPED_TRACE(isDriving);
    const QORMathPoint2D start(120, 0), end(180, 60), onLine(150, 30), onEdge(50, 0), place(170, 8);
    const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
    QORAnnSelection drawn(view, line, nullptr, &onLine, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    const auto seen = Select(view, {FindItem(onEdge), onEdge});
    const QORIDrwDimDimension_var angle =
        QORDrwDimFactory(view).CreateDrwDimension(DrwDimAngle, {seen.get(), &drawn}, &place.x, DrwDimProjectedMeasure,
                                                  DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
    Expect(angle, 225 * QORDegreeToRadian);
    if (isDriving) QORICst_var(angle)->SetMode(QORCstVal_Mode_Constrained);
    QORSketchServices::Transform(line, {{{1, 0}, {0, -1}}, {}});
    Expect(angle, 225 * QORDegreeToRadian);
    EXPECT_LT(GetEnds(line)[1].DistanceTo({end.x, -end.y}), 1e-6);
  }
}

// ------------------------------------------------------------------------------------------------------ Random edits

// Two lines somewhere in a view, and an angle of theirs, which plain arithmetic goes along with.
class EditedAngle {
 public:
  EditedAngle(unsigned seed, const QORIView_var& view) : random_(seed), view_(view) {
    const QORMathPoint2D vertex(Number(50), Number(50));
    const double gaps[] = {0, 10, -20};  // they meet, stop short, or cross
    const double gap = gaps[Next(3)];
    QORDimensionDefinition record(DrwDimAngle);
    for (int i : {0, 1}) {
      const QORMathVector2D way = At(Number(180), 1) - QORMathPoint2D();
      const QORMathPoint2D start = vertex + gap * way, end = vertex + 60 * way;
      lines_[i] = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
      record.SetDimElement(i, lines_[i], vertex + 40 * way, AnnPickElement);
      if (seed % 3 == 0) QORSketchServices::AddPoints(lines_[i]);
    }
    isHalf_ = Next(4) == 0;
    record.SetHalfDimMode(isHalf_);
    record.SetLocationPoint(vertex + (At(Number(180), 45) - QORMathPoint2D()));
    QORIDrwDimDimension_var made;
    QORDrwDimFactory(view).CreateDimension(&record, made.Receive());
    angle_ = {made, made, made};
    if (!isHalf_) angle_.model->SetAngleSector(Next(8));
    Update();
    if (Next(2)) QORICst_var(made)->SetMode(QORCstVal_Mode_Constrained);
    arms_ = ReadArms();
    degrees_ = Calculate();
    Expect("made");
  }

  // False: the angle is marked from now on.
  bool Edit() {
    const double before = Read();
    bool isChanged = true;
    {
      const Step step;
      switch (Next(6)) {
        case 0:
          isChanged = Type();
          break;
        case 1:
          Copy();
          return !angle_.IsMarked();
        case 2:
          MoveOne();
          break;
        default:
          MoveBoth();
      }
    }
    if (angle_.IsMarked()) return false;
    if (!isChanged || Next(2)) return true;
    const double after = Read();
    for (const auto& [travel, value] : {std::pair(&QORUndoManager::Undo, before), {&QORUndoManager::Redo, after}}) {
      travel();
      Update();
      EXPECT_NEAR(Read(), value, Near);
    }
    return true;
  }

  void Expect(const char* when) const {
    EXPECT_TRUE(angle_.IsMarked() || std::abs(std::remainder(Read() - degrees_, 360)) < Near)
        << when << ", it says " << Read() << " for " << degrees_;
  }

 private:
  static constexpr double Near = 1e-5;  // degrees

  int Next(int count) { return std::uniform_int_distribution<>(0, count - 1)(random_); }
  double Number(double reach) { return std::uniform_real_distribution<>(-reach, reach)(random_); }
  void Update() const { QORUpdateContainer(QORISpecObject_var(view_)->GetFeatContainer()); }
  double Read() const { return angle_.GetValue() * QORRadianToDegree; }
  double Calculate() const { return arms_.GetAngle(GetDegrees(lines_[0]), GetDegrees(lines_[1])); }
  Arms ReadArms() const {
    int sector = DrwDimNoSector;
    angle_.dimension->GetAngleSector(sector);
    return armsOfSectors[sector];
  }
  // Half an angle is the same either way round, and so are lines on one straight.
  void TakeEitherWay() {
    if (isHalf_ || IsStraight()) arms_ = ReadArms();
  }
  bool IsStraight() const { return std::abs(std::remainder(degrees_, 180)) < Near; }
  bool IsDriving() const { return QORICst_var(angle_.feature)->GetMode() == QORCstVal_Mode_Constrained; }

  struct Motion {
    QORMathTransformation2D way;
    bool isMirror;
  };
  Motion Choose() {
    const QORMathPoint2D about(Number(50), Number(50));
    const double degrees = Next(2) ? Number(180) : 90 * (1 + Next(3));
    const auto turn = QORMathTransformation2D::Rotation(about, degrees * QORDegreeToRadian);
    if (Next(3) == 0) return {turn, false};
    return {turn * QORMathTransformation2D({{1, 0}, {0, -1}}, {0, 2 * about.y}), true};
  }
  // As a selection is moved: the lines and, perhaps, their dimension, which may come first.
  void Transform(const QORMathTransformation2D& way, const std::vector<QORISpecObject_var>& lines, bool isWithAngle) {
    const QORISketchEditor_var sketch = view_;
    const QORIMove2D_var movable = isWithAngle ? angle_.feature : QORISpecObject_var();
    const bool isAngleFirst = Next(2);
    sketch->BeginEvaluate();
    if (movable) movable->BeforeMove();
    if (movable && isAngleFirst) movable->Move(way);
    for (const QORISpecObject_var& line : lines) QORSketchServices::Transform(line, way);
    if (movable && !isAngleFirst) movable->Move(way);
    if (movable) movable->AfterMove();
    sketch->Evaluate();
    sketch->EndEvaluate();
    Update();
  }

  void MoveBoth() {
    const auto& [way, isMirror] = Choose();
    const Ends before[] = {GetEnds(lines_[0]), GetEnds(lines_[1])};
    const auto [start, end] = angle_.GetEnds();
    const bool isWithAngle = Next(2);
    Transform(way, {lines_[0], lines_[1]}, isWithAngle);
    arms_.areExchanged ^= isMirror;
    Expect(isMirror ? "both lines mirrored" : "both lines turned");
    for (int line : {0, 1})
      for (int i : {0, 1}) EXPECT_LT(GetEnds(lines_[line])[i].DistanceTo(way * before[line][i]), Near);
    if (!isWithAngle || angle_.IsMarked() || IsStraight()) return;
    // Its line always runs counter-clockwise. Lines that are almost parallel don't tell exactly where they meet.
    constexpr double nearby = 0.1;
    const auto [newStart, newEnd] = angle_.GetEnds();
    EXPECT_LT(newStart.DistanceTo(way * (isMirror ? end : start)), nearby);
    EXPECT_LT(newEnd.DistanceTo(way * (isMirror ? start : end)), nearby);
  }

  void MoveOne() {
    const auto& [way, isMirror] = Choose();
    Transform(way, {lines_[Next(2)]}, false);
    const bool wasReflex = degrees_ > 180, isReflex = Calculate() > 180;
    // Mirrored, it never becomes more than half a turn, or less. Turned past the parallel, it may meet behind the
    // lines.
    const bool isBehind = !isMirror && std::abs(std::remainder(Read() + Calculate(), 360)) < Near;
    if (isMirror ? wasReflex != isReflex : isBehind) arms_.areExchanged = !arms_.areExchanged;
    if (!IsDriving()) degrees_ = Calculate();
    TakeEitherWay();
    Expect(isMirror ? "one line mirrored" : "one line turned");
  }

  // False: nothing has changed.
  bool Type() {
    if (!IsDriving()) return false;
    const double values[] = {0, 180, 360, 400, -10, 1e-7, 0.001, 179.999, 180.001, 90, 270, 180 + Number(180)};
    const double typed = values[Next(std::size(values))], before = degrees_;
    const Ends drawn[] = {GetEnds(lines_[0]), GetEnds(lines_[1])};
    QORLog::Clear();
    QORAnnDrivingDimServices::SetDrivingValue(angle_.dimension, typed * QORDegreeToRadian);
    Update();
    const auto refusals = QORLog::Lines("error");
    if (refusals.empty()) degrees_ = isHalf_ ? typed / 2 : typed;
    EXPECT_LE(refusals.size(), 1u);
    TakeEitherWay();
    Expect("typed");
    EXPECT_NEAR(std::remainder(Calculate() - degrees_, 360), 0, Near) << typed << " was typed";
    EXPECT_TRUE(refusals.empty() || (drawn[0] == GetEnds(lines_[0]) && drawn[1] == GetEnds(lines_[1])));
    return std::abs(before - degrees_) > Near;
  }

  // Goes on with the copy.
  void Copy() {
    EXPECT_EQ(QORClipboard::Copy({lines_[0], lines_[1], angle_.feature}), S_OK);
    int line = 0;
    for (const QORISpecObject_var copy : QORClipboard::Paste(view_)) {
      if (copy->IsAKindOf("2DLine")) lines_[line++] = copy;
      if (QORIDrwDimDimension_var(copy)) angle_ = {copy, copy, copy};
    }
    EXPECT_EQ(line, 2);
    Update();
    Expect("copied");
  }

  std::mt19937 random_;
  const QORIView_var view_;
  QORISpecObject_var lines_[2];
  Dimension angle_;
  bool isHalf_ = false;
  Arms arms_;
  double degrees_ = 0;  // that are measured
};

TEST(EditedAngles, SayWhatIsDrawn) {
  const Plate plate;
  int marked = 0;
  for (unsigned seed = 0; seed < 120; ++seed) {
    SCOPED_TRACE(seed);
    const Sheet sheet;
    EditedAngle angle(seed, seed % 2 ? sheet.view : sheet.Show(plate.GetRoot(), Sheet::Top()));
    QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
    for (int i = 0; i < 8 && !HasFailure(); ++i) {
      if (!angle.Edit()) {
        ++marked;
        break;
      }
      if (i == 4) {
        document->Close();
        document->Load();
        QORUpdateContainer(sheet.GetContainer());
        angle.Expect("loaded");
      }
    }
    document->Close();
    if (HasFailure()) break;
  }
  EXPECT_LT(marked, 6) << "only what was driven to lie on one straight may be lost";
}

}  // namespace
