// What applications hand over may be no number. It is refused, and leaves everything as it was.
#include <cmath>
#include <functional>
#include <limits>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/view.h"
#include "host/legacy/text_drawing.h"
#include "interfaces/dimension_line.h"
#include "interfaces/public.h"
#include "interfaces/text.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_system/scene.h"

namespace {

// Builds a drawing with one note and one dimension, whose drawn state Show turns into a string.
// The members are initialised first, width and then note, from the scene of the base class. The
// constructor body runs after that, so it can already add a leader to the note and a tolerance to
// the width.
class NumbersFromOutside : public DimensionSystemScene {
 protected:
  NumbersFromOutside() {
    // The leader gives Show points to print besides the text, and the tolerance gives the
    // dimension a value that a wrongly accepted change would replace.
    const double start[] = {5, 6};
    QORIDftLeader_var leader;
    EXPECT_EQ(QORIDftElementWithLeader_var(note)->AddLeader(1, start, leader.Receive(), SymFilledArrow), S_OK);
    width.dimension->SetNumericalTolerance(0.1, -0.1, 3, 3);
  }
  QORISpecObject_var MakeNote() const {
    QORUnicodeString words = "Drill";
    return QORDrwSimpleTextFactory(scene.view).CreateFeatText(10, 20, 1, 3.5, 1, &words, nullptr);
  }
  // What the sheet shows after the next update.
  std::string Show() const {
    // The update comes before the reading, so a change that was stored but not yet drawn shows up
    // too.
    QORUpdateContainer(scene.GetContainer());
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(note, element);
    const LegacyTextDrawing drawn = GetTrivexEntity(element)->AsText()->Draw();
    std::ostringstream text;
    for (const LegacyTextPiece& piece : drawn.texts)
      text << piece.start.x << ' ' << piece.start.y << ' ' << piece.height << ' ' << piece.ratio << ' ' << piece.width;
    for (const auto& line : drawn.leaders)
      for (const QORMathPoint2D& point : line) text << ' ' << point.x << ' ' << point.y;
    // Note and dimension end up in one string, so a single comparison notices a side effect on the
    // one while the other is being changed.
    return text.str() + '\n' + Describe(width.model);
  }

  const Dimension width = Measure(Stand(0), Stand(40), 25);
  const QORISpecObject_var note = MakeNote();
};

TEST_F(NumbersFromOutside, AreRefusedWhereTheyAreNone) {
  const QORIDftElementWithLeader_var leaders = note;
  const QORIDrwLeader_var leader = QORIDrwEltWithLeader_var(note)->GetLeader(1);
  const QORIDftAnnotation_var annotation = note;
  const QORIDftTextProperties_var text = note;
  const QORIDftViewMakeUp_var place = QORDftModelToolbox::FindMakeup(scene.view);
  const QORIDrwDimDimensionLine_var line = width.GetLine();
  const QORIDrwDimExtensionLine_var extension = width.dimension->GetExtensionLine();
  const QORIDrwDimValue_var value = width.dimension->GetValue();
  using Change = std::function<HRESULT(double)>;
  // Methods without a result of their own are wrapped to return this, so FAILED holds for them by
  // construction and the comparison of Show is what tests them.
  constexpr HRESULT Unanswered = E_FAIL;  // it only has to leave everything as it was
  // The lambdas capture by reference, so they are valid only while the interfaces fetched above
  // and the fixture live. Where std::abs is applied, a NaN stays a NaN and infinity stays
  // infinite, so the bad value still arrives.
  const std::pair<const char*, Change> changes[] = {
      {"a new leader",
       [&](double bad) {
         // One coordinate is good and the other bad, so a check of the first alone would let this
         // through.
         const double start[] = {1, bad};
         QORIDftLeader_var made;
         return leaders->AddLeader(1, start, made.Receive(), SymNone);
       }},
      {"the shift of a leader", [&](double bad) { return leaders->SetAnchorDelta(1, bad); }},
      {"a text that slides", [&](double bad) { return leaders->SlideAlongLeader(1, bad); }},
      {"a point of a leader", [&](double bad) { return leader->SetPoint(0, 1, bad); }},
      {"a point behind the last",
       [&](double bad) {
         return leader->AddPoint({bad, 1});
       }},
      {"the place of a text",
       [&](double bad) {
         const double position[] = {1, bad};
         return annotation->SetPosition(position, DftNoAssociativity);
       }},
      {"the angle of a text", [&](double bad) { return annotation->SetOrientation(bad); }},
      {"the height of a text", [&](double bad) { return text->SetFontSize(std::abs(bad)); }},
      {"the width of characters", [&](double bad) { return text->SetFontRatio(bad); }},
      {"the scale of a view", [&](double bad) { return place->SetScale(std::abs(bad)); }},
      {"the angle of a view", [&](double bad) { return place->SetAngle(bad); }},
      {"the place of a view", [&](double bad) { return place->SetPosition(1, bad); }},
      {"the scale of a sheet", [&](double bad) { return scene.sheet->SetScale(std::abs(bad)); }},
      {"a tolerance",
       [&](double bad) {
         // The second number differs from the -0.1 set in the constructor, so storing just the
         // good half would show.
         width.dimension->SetNumericalTolerance(bad, -0.2, 3, 3);
         return Unanswered;
       }},
      {"the motion of a dimension",
       [&](double bad) {
         // The good second part would shift the dimension by 1 if it were applied alone.
         const double motion[] = {bad, 1};
         width.dimension->Move(motion);
         return Unanswered;
       }},
      {"the place of a dimension",
       [&](double bad) {
         const double place[] = {20, bad};
         width.dimension->SetPosition(place);
         return Unanswered;
       }},
      {"the distance of a dimension line",
       [&](double bad) {
         line->SetPositioningShift(bad);
         return Unanswered;
       }},
      {"the place of a value", [&](double bad) { return value->SetOffset(5, bad); }},
      {"a value",
       [&](double bad) {
         value->SetValue(bad);
         return Unanswered;
       }},
      {"a gap",
       [&](double bad) {
         extension->SetGaps(5, bad);
         return Unanswered;
       }},
      {"the end of a line",
       [&](double bad) {
         // The start is valid and only the y of the end is bad, so both points have to be checked
         // before either is stored.
         const double start[] = {0, 30}, end[] = {40, bad};
         line->SetDimLinePoints(start, end, nullptr);
         return Unanswered;
       }},
      {"a line that is cut off", [&](double bad) {
         const double point[] = {10, bad};
         return width.dimension->SetClipping(point, 1);
       }}};
  // Taken once, because no change may take effect and the same string therefore serves for all
  // rounds.
  const std::string before = Show();
  for (const auto& [what, change] : changes)
    for (const double bad : {std::numeric_limits<double>::quiet_NaN(), std::numeric_limits<double>::infinity()}) {
      // A failed EXPECT does not end the loop, so the trace tells which entry and which value it
      // belongs to.
      SCOPED_TRACE(testing::Message() << what << ": " << bad);
      EXPECT_TRUE(FAILED(change(bad)));
      // Show updates the drawing again, which also catches a refused value that was kept for
      // later.
      EXPECT_EQ(Show(), before);
    }
}

}  // namespace
