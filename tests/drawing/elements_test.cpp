// Elements of a drawing beside its geometry: welding symbols, fits, threads, and where generated dimensions come from.
#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/axis_lines.h"
#include "host/drawing/generated_dimension.h"
#include "host/drawing/thread.h"
#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"
#include "host/modeler/body_builder.h"
#include "tests/scene.h"

namespace {

// Checks that drawing elements refuse input they can't hold and give back exactly what they were
// given. Apart from the fits, which are static calls on a size and a text, a test starts from a
// fresh Scene, makes or asks for an object in it, writes through one interface and reads through
// another call. Refusals are checked twice: by the answer, and by what must stay untouched, such
// as the number of members or an output value. The tests share no state and can run in any order.
constexpr double Near = 1e-9;

}  // namespace

// Sizes from a table with a gap in it.
TEST(NewElements, AreOnlyMadeWhereTheyCanBeDrawn) {
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  const QORI2DWFFactory_var factory = scene.view;
  // Lists the container anew at each call, so that comparing two counts also shows an element that
  // was begun, refused and left behind.
  const auto count = [&] {
    QORListValQORBaseUnknown_var members;
    scene.GetContainer()->ListMembers("", members);
    return members.Size();
  };
  const int before = count();
  // One NaN or one infinite value in otherwise good data. The spline has it in the y of its second
  // point of three, so looking at the first point isn't enough.
  const double none = std::nan(""), good[] = {1, 2}, bad[] = {none, 2}, endless[] = {1, HUGE_VAL},
               spline[] = {0, 0, 1, none, 2, 0};
  // Each call has a single bad argument, so a null answer can be put down to that argument. The
  // angles and the ratio of the axes count as much as the points.
  const QORISpecObject_var made[] = {factory->CreateLine(good, bad),
                                     factory->CreateLine(endless, good),
                                     factory->CreateLine(good, nullptr),
                                     factory->CreateCircle(bad, 5),
                                     factory->CreateCircle(good, none),
                                     factory->CreateCircle(good, 5, 0, none),
                                     factory->CreateCircle(nullptr, 5),
                                     factory->CreatePoint(bad),
                                     factory->CreatePoint(nullptr),
                                     factory->CreateEllipse(bad, good, 0.5),
                                     factory->CreateEllipse(good, good, none),
                                     factory->CreateEllipse(good, nullptr, 0.5),
                                     factory->CreateSpline(3, spline),
                                     factory->CreateSpline(3, nullptr),
                                     factory->CreatePointOnCurve(line, bad),
                                     factory->CreatePointOnCurve(line, none)};
  int index = 0;
  for (const QORISpecObject_var& each : made) EXPECT_FALSE(each) << index++;
  EXPECT_EQ(count(), before);
  // Changing a line that exists is held to the same rule as making one. Here the answer is a code,
  // as there is no new element to leave out.
  EXPECT_EQ(QORSketchServices::SetLine(line, good, nullptr), E_INVALIDARG);
}

// Micrometres, from the public tables.
TEST(Fits, GiveTheirLimits) {
  // The fit is padded with blanks to four characters. Pairs such as 3 and 3.001 stand on both
  // sides of a step between size ranges: H5 goes from 4 to 5. But 10 + 1e-9 still gets the 15 of
  // the range that ends at 10, so a rounding error doesn't push a size into the next range. The
  // limits are doubles because js7 at 50 is 12.5 either way.
  const struct {
    double millimetres;
    const char* fit;
    double upper, lower;
  } cases[] = {
      {50, "H7  ", 25, 0},        {50, "g6  ", -9, -25},      {20, "f7  ", -20, -41},   {30, "k6  ", 15, 2},
      {30, "k8  ", 33, 0},        {25, "n6  ", 28, 15},       {40, "p6  ", 42, 26},     {500, "h11 ", 0, -400},
      {3, "H5  ", 4, 0},          {3.001, "H5  ", 5, 0},      {1, "h9  ", 0, -25},      {180, "f8  ", -43, -106},
      {180.5, "f8  ", -50, -122}, {315, "g5  ", -17, -40},    {120, "H10 ", 140, 0},    {50, "H12 ", 250, 0},
      {50, "js7 ", 12.5, -12.5},  {30, "JS9 ", 26, -26},      {40, "P9  ", -26, -88},   {8, "N9  ", 0, -36},
      {3, "N9  ", -4, -29},       {40, "N7  ", -8, -33},      {40, "K7  ", 7, -18},     {40, "K6  ", 3, -13},
      {40, "M7  ", 0, -25},       {300, "M6  ", -9, -41},     {40, "P7  ", -17, -42},   {3, "P7  ", -6, -16},
      {40, "S7  ", -34, -59},     {25, "F8  ", 53, 20},       {25, "E9  ", 92, 40},     {10, "D10 ", 98, 40},
      {40, "m6  ", 25, 9},        {70, "r6  ", 62, 43},       {60, "r6  ", 60, 41},     {40, "s6  ", 59, 43},
      {28, "t6  ", 54, 41},       {100, "u6  ", 146, 124},    {45, "c11 ", -130, -290}, {20, "d9  ", -65, -117},
      {50, "h14 ", 0, -620},      {10 + 1e-9, "H7  ", 15, 0}, {24, "j6  ", 9, -4},      {28, "j5  ", 5, -4},
      {50, "j7  ", 15, -10},      {300, "j6  ", 16, -16},     {52, "J7  ", 18, -12},    {62, "J6  ", 13, -6},
      {5, "J7  ", 6, -6},         {3, "J8  ", 6, -8},
  };
  for (const auto& c : cases) {
    // 9 is no limit that the table expects in millimetres, so an output that wasn't written shows
    // up.
    double upper = 9, lower = 9;
    EXPECT_EQ(QORDrwToleranceServices::ConvertTolerance(c.millimetres, c.fit, "ISO", upper, lower), S_OK) << c.fit;
    // The table is in micrometres and the answer in millimetres: g6 at 50 has -9 and -25, which
    // must come back as -0.009 and -0.025.
    EXPECT_NEAR(upper, c.upper / 1000.0, Near) << c.millimetres << c.fit;
    EXPECT_NEAR(lower, c.lower / 1000.0, Near) << c.millimetres << c.fit;
  }
  // Two kinds of refusal. With isFit true the text is a proper fit, but there are no limits for it
  // at this size or grade: t6 works at 28 above and is refused at 20. With isFit false the text
  // itself is no fit, because of a wrong letter, grade, length or a character too many.
  const struct {
    double millimetres;
    const char* fit;
    bool isFit;
  } refused[] = {{0.5, "H7  ", true},  {501, "H7  ", true},  {50, "H4  ", true},   {50, "H17 ", true},
                 {50, "j8  ", true},   {20, "t6  ", true},   {50, "K9  ", true},   {50, "ZA8 ", true},
                 {50, "H7x ", false},  {50, "H19 ", false},  {50, "l7  ", false},  {50, "    ", false},
                 {50, nullptr, false}, {50, "JS100", false}, {50, "H7/g6", false}, {50, "H7 8", false}};
  for (const auto& c : refused) {
    double upper = 9, lower = 9;
    EXPECT_TRUE(FAILED(QORDrwToleranceServices::ConvertTolerance(c.millimetres, c.fit, "ISO", upper, lower)));
    EXPECT_EQ(upper, 9);
    // This check gets no size, so it has to accept H7 even where the conversion refuses it for 0.5
    // or 501.
    EXPECT_EQ(SUCCEEDED(QORDrwToleranceServices::CheckAlphaTolerance(c.fit)), c.isFit);
  }
}

TEST(Welding, KeepsItsSidesApart) {
  const Scene scene;
  const QORIDftWelding_var welding = scene.Add("DrwWelding");
  // The symbol goes to (2, 1) and the finish to (1, 2), so mixing up side and position would put
  // each where the loop below expects nothing. The contour belongs to a side as a whole and has no
  // position.
  EXPECT_EQ(welding->SetSymbol(2, 1, "Edge"), S_OK);
  EXPECT_EQ(welding->SetFinish(1, 2, "Grind"), S_OK);
  EXPECT_EQ(welding->SetContour(2, "Flat"), S_OK);
  // Reads all four places, also those that were not written: they must answer S_OK as well. A
  // contour is read twice for each side and must be the same both times.
  for (const int side : {1, 2})
    for (const int position : {1, 2}) {
      QORUnicodeString symbol, finish, contour;
      EXPECT_EQ(welding->GetSymbol(side, position, symbol), S_OK);
      EXPECT_EQ(welding->GetFinish(side, position, finish), S_OK);
      EXPECT_EQ(welding->GetContour(side, contour), S_OK);
      EXPECT_EQ(symbol, side == 2 && position == 1 ? "Edge" : "");
      EXPECT_EQ(finish, side == 1 && position == 2 ? "Grind" : "");
      EXPECT_EQ(contour, side == 2 ? "Flat" : "");
    }
  EXPECT_TRUE(FAILED(welding->SetSymbol(3, 1, "Edge")));

  // Runs one past either end: texts 1 to 15 exist, 0 and 16 must be refused.
  for (int number = 0; number <= 16; ++number) {
    QORIDrwPrivateText* text = nullptr;
    const bool isThere = number >= 1 && number <= 15;
    EXPECT_EQ(SUCCEEDED(welding->GetText(number, &text)), isThere) << number;
    if (!isThere) continue;
    // The raw pointer goes straight into a handle, since nothing in the loop releases it by hand.
    const auto held = QORIDrwPrivateText_var::Adopt(text);
    EXPECT_EQ(held->SetString(QORUnicodeString::FromNum(number)), S_OK);
    EXPECT_EQ(held->ApplyScale(7, 2), S_OK);
  }
  // Fetched again after the handles of the loop are gone, so the "5" must have been kept by the
  // welding itself.
  QORIDrwPrivateText* text = nullptr;
  welding->GetText(5, &text);
  EXPECT_EQ(QORIDrwPrivateText_var::Adopt(text)->GetString(), "5");
  // The height 7 was given to one text at a time, yet the feature holds all fifteen in one list.
  // The texts write through to the welding and are no copies.
  EXPECT_EQ(QORFields(welding).GetReals("TextHeights"), std::vector<double>(15, 7.0));
}

TEST(DrawnThread, TellsItsArcAndWhereItComesFrom) {
  const Scene scene;
  const QORISpecObject_var hole = scene.Circle({5, 5}, 3);  // stands for the thread of a part
  // Three quarters of a turn with radius 4, where the hole has 3: a radius taken from the hole by
  // mistake would be noticed.
  const QORISpecObject_var thread = QORDrawnThreads::Add(scene.view, {5, 5}, 4, 0, 1.5 * QORPI, hole);
  const QORIDrwThread_var answers = thread;
  // Begins as a different arc, so that the values checked below can only come from GetArc.
  QORMathCircleArc2D arc({0, 0}, {1, 1}, {2, 0});
  int option = 1;
  ASSERT_EQ(answers->GetArc(arc, option), S_OK);
  EXPECT_NEAR(arc.GetCenter().DistanceTo({5, 5}), 0, Near);
  EXPECT_NEAR(arc.GetRadius(), 4, Near);
  // Compares the opening, not the two angles, so it doesn't matter from which turn they are
  // counted.
  EXPECT_NEAR(arc.GetEndAngle() - arc.GetStartAngle(), 1.5 * QORPI, Near);
  EXPECT_EQ(answers->GetThreadResult(), QORBaseUnknown_var(hole));
  EXPECT_FALSE(QORIProduct_var(thread)) << "no product was given";
  EXPECT_EQ(QORIDrwEltInView_var(thread)->GetParentView(), scene.view);
  EXPECT_EQ(QORIGenDrwDelete_var(thread)->GetStatus(), 0);
  QORDeleteFeature(hole);
  // The thread outlives the hole that it was drawn from. It can still be asked, and its status
  // goes from 0 to 1 to tell that its source is gone.
  EXPECT_EQ(QORIGenDrwDelete_var(thread)->GetStatus(), 1);
  // A radius of 0 gives no thread, but an empty handle.
  EXPECT_FALSE(QORDrawnThreads::Add(scene.view, {5, 5}, 0, 0, 1, thread));
}

TEST(GeneratedDimensionInfo, KnowsWhatItWasGiven) {
  const Scene scene;
  void* made = nullptr;
  ASSERT_EQ(QORIDrwFactory_var(scene.GetContainer())->Create(IID_QORIDftGenDimInfo, &made), S_OK);
  // Create answers an untyped pointer, so the cast must name the same interface as the identifier
  // that was passed to it.
  const auto info = QORIDftGenDimInfo_var::Adopt(static_cast<QORIDftGenDimInfo*>(made));
  QORISpecObject_var first, second;
  QORBaseUnknown_var described;
  QORIProduct_var product;
  QORUnicodeString identifier;
  // Before any data is given the getters must fail and not answer S_OK with empty handles.
  EXPECT_TRUE(FAILED(info->GetFeatures(first, second)));
  EXPECT_EQ(info->GetDescribedProduct(product), E_UNEXPECTED);
  EXPECT_TRUE(FAILED(info->GetIdentifier(identifier)));

  const QORISpecObject_var hole = scene.Circle({0, 0}, 3), edge = scene.Line({0, 0}, {1, 0}),
                           other = scene.Add("DrwLeader");
  // The first and the last argument come back from GetFeatures, the third from GetRecordedObject.
  // Three different elements are used so that a mixed-up order shows.
  EXPECT_EQ(info->SetFeatureData(hole, nullptr, edge, other), S_OK);
  EXPECT_EQ(info->GetFeatures(first, second), S_OK);
  EXPECT_TRUE(first == hole && second == other);
  EXPECT_EQ(info->GetRecordedObject(), QORBaseUnknown_var(edge));
  EXPECT_EQ(info->GetDescribedObject(described), S_OK);
  EXPECT_EQ(described, QORBaseUnknown_var(hole)) << "unless another one is described";
  // GetTransfo hands its result over to the caller, so it goes into a unique_ptr even where none
  // is expected.
  EXPECT_FALSE(std::unique_ptr<QORMathTransformation>(info->GetTransfo(scene.view)));

  const QORMathTransformation shift({}, {1, 2, 3});
  EXPECT_EQ(info->SetDescribedObject(edge, "axis", &shift), S_OK);
  EXPECT_EQ(info->GetDescribedObject(described), S_OK);
  EXPECT_EQ(described, QORBaseUnknown_var(edge));
  // The caller deletes this one too, so it has to be an object of its own and not the local shift.
  // It moves (1, 1, 1) by (1, 2, 3) to (2, 3, 4).
  const std::unique_ptr<QORMathTransformation> stored(info->GetTransfo(scene.view));
  ASSERT_TRUE(stored);
  EXPECT_NEAR((*stored * QORMathPoint(1, 1, 1)).DistanceTo({2, 3, 4}), 0, Near);
  QORDeleteFeature(edge);
  // The hole is still there, but a described object that was set and then deleted must not be
  // replaced by it unnoticed.
  EXPECT_TRUE(FAILED(info->GetDescribedObject(described)));
}

TEST(GeneratedDimensionInfo, FollowsTheObjectsOfTheSameNames) {
  const Scene scene, source, complete, empty;
  const auto draw = [](const Scene& where) { return where.Circle({0, 0}, 3); };
  const auto idOf = [](const Scene& where) {
    return QORILinkableObject_var(where.GetContainer())->GetDocument()->GetDocId();
  };
  // The same call on two fresh scenes, so that the circle in complete is the counterpart of the
  // one in source. The scene called empty has none.
  const QORISpecObject_var hole = draw(source), same = draw(complete);
  void* made = nullptr;
  ASSERT_EQ(QORIDrwFactory_var(scene.GetContainer())->Create(IID_QORIDftGenDimInfo, &made), S_OK);
  const auto info = QORIDftGenDimInfo_var::Adopt(static_cast<QORIDftGenDimInfo*>(made));
  // Lies in the drawing's own scene, not in the source, and so must not be touched by rerouting.
  const QORISpecObject_var own = scene.Line({0, 0}, {1, 0});
  info->SetFeatureData(hole, nullptr, own, nullptr);

  QORISpecObject_var first, second;
  // The failed attempt lets go of the old hole instead of keeping it.
  EXPECT_TRUE(FAILED(info->Reroute(idOf(empty))));
  info->GetFeatures(first, second);
  EXPECT_FALSE(first) << "it isn't there";
  // Works although the attempt before found nothing: what is needed to look for the hole must
  // outlast a failure.
  EXPECT_EQ(info->Reroute(idOf(complete)), S_OK);
  info->GetFeatures(first, second);
  EXPECT_EQ(first, same);
  EXPECT_EQ(info->GetRecordedObject(), QORBaseUnknown_var(own)) << "what lies in the drawing stays";
}
