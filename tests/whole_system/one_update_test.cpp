// One update is enough for a sheet to show the part as it is, whatever refers to what.
#include <cmath>
#include <vector>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/annotation_parts.h"
#include "host/drawing/visualization.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/legacy/text.h"
#include "host/legacy/text_drawing.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

// Changes a part, its view or its component, hides, deletes or closes what a text refers to, and
// checks what the sheet then shows. The fixtures share the plate, sheet and view of PartDimension.
// A text quotes a dimension through the name of its parameter, which Quote writes, and ReadDrawn
// returns what is drawn for it. The expected values come from the numbers put into the profile, as
// the 110 that Widen gives the plate of 100, or from the same changes made in several updates.
void Widen(const Plate& plate) { QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 60, 1, 0, 60}); }

class QuotedValue : public PartDimension {
 protected:
  static QORIDrwSimpleText_var Write(const QORIView_var& where) {
    QORUnicodeString text[] = {"-"};
    return QORDrwSimpleTextFactory(where).CreateFeatText(0, -30, JustifyLeft, 3.5, 1, text, nullptr);
  }
  // The link to the dimension is nothing but the name of its parameter between angle brackets; on
  // the sheet the value replaces it, as in "100mm long". The dimension must have exactly one child
  // of the asked quantity. Otherwise the assertion ends this method alone, and the note keeps its
  // former words.
  static void Quote(const QORIDrwSimpleText_var& note, const QORIParmPublisher_var& dimension,
                    const char* quantity = "Length") {
    QORListValQORISpecObject_var values;
    dimension->GetDirectChildren(quantity, values);
    ASSERT_EQ(values.Size(), 1);
    note->GetSubText(1)->SetText("<" + QORINzkParm_var(values[1])->GetName() + "> long");
  }
  // All pieces are joined, so the result does not depend on how many of them the text is drawn in.
  static std::string ReadDrawn(const QORIDrwSimpleText_var& note) {
    const QORILinkableObject_var element = QORFields(note).GetObject("JeleYqElt");
    std::string drawn;
    for (const LegacyTextPiece& piece : GetTrivexEntity(element)->AsText()->Draw().texts)
      drawn += piece.text.ConvertToChar();
    return drawn;
  }
};

// One text stands in an earlier view, one in the view of the dimension but written before it, and
// one in a later view. An update that went by the order of creation would reach the first two
// before the dimension has its new value.
TEST_F(QuotedValue, IsDrawnAsTheDimensionShowsIt) {
  const QORIDrwSimpleText_var before = Write(view);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwSimpleText_var beside = Write(view);
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -15});
  ASSERT_TRUE(width);
  const QORIDrwSimpleText_var after = Write(sheet.Show(plate.GetRoot(), Sheet::Top()));
  for (const QORIDrwSimpleText_var& note : {before, beside, after}) Quote(note, width);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  ASSERT_EQ(ReadDrawn(before), "100mm long");

  Widen(plate);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // If the dimension itself did not reach 110, the comparison of the texts would tell nothing
  // about them.
  ASSERT_NEAR(width->GetValue()->GetValue(), 110, 1e-9);
  EXPECT_EQ(ReadDrawn(after), "110mm long") << "in a later view";
  EXPECT_EQ(ReadDrawn(beside), "110mm long") << "in the same view, written before the dimension";
  EXPECT_EQ(ReadDrawn(before), "110mm long") << "in an earlier view";
}

// The width of a crate that its user brings up to date himself, and one that stands in another drawing.
TEST_F(QuotedValue, IsLeftAloneByWhoAsksWhetherItIsLost) {
  const Scene master;
  const QORINzkParmFactory_var parameters = sheet.GetContainer(), others = master.GetContainer();
  const QORINzkParm_var width = others->CreateLength("Width", 0.4), crate = parameters->CreateLength("Crate", 0);
  const QORINzkRelation_var formula = parameters->CreateFormula("Crate follows", crate, {width}, "a1");
  ASSERT_TRUE(formula);
  // Crate has taken 0.4 from the formula by now, which is drawn as 400mm. From here on the formula
  // is not carried out by itself, so the 0.5 given to Width below must not show up as 500mm.
  formula->SetUpdateMode(0);
  const QORIDrwSimpleText_var note = Write(view);
  note->GetSubText(1)->SetText("<Crate> long");
  width->Valuate(0.5);
  // Asking for the status has to be a mere reading: it neither reports the text as lost nor brings
  // the crate up to date.
  const auto expect = [&] {
    QORRawCollint types;
    QORAnnServices::GetAnalysisType(note, types, QORAnnServices::ReadStatus);
    EXPECT_FALSE(types.Locate(UnUpdatableDim));
    EXPECT_EQ(note->GetSubText(1)->GetText(0), "400mm long");
  };
  expect();
  QORILinkableObject_var(master.drawing)->GetDocument()->Close();
  expect();
}

// It stands in the drawing as before, and so does a dimension.
TEST_F(QuotedValue, IsDrawnAgainWhenItWasTakenBackInAClosedDrawing) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -15});
  const QORIDrwSimpleText_var note = Write(view);
  const auto draw = [&] {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    return DrawSheet(sheet.sheet);
  };
  const std::string before = draw();
  QORUndoManager::Begin();
  Quote(note, width);
  width->GetValue()->GetMainValueComponent()->GetDressUp()->SetSize(7);
  // The sheet is drawn once in the changed state, so that after the undo there is something
  // outdated that has to be replaced.
  draw();
  QORUndoManager::Commit();
  QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
  document->Close();
  QORUndoManager::Undo();
  document->Load();
  EXPECT_EQ(draw(), before);
}

// One text quotes the dimension of the hole directly, one through the two formulas of Bore and
// Drill, and a plain one quotes nothing. The first two have to be marked together, the plain one
// at no time.
TEST_F(QuotedValue, IsMarkedWhileItsDimensionIsLost) {
  // The point lies on the rim of the left hole, whose centre is at 25, 30 and whose radius is 6;
  // hence the 12mm.
  const QORIDrwDimDimension_var hole = Create(DrwDimDiameter, {{{31, 30}}}, {50, -15});
  ASSERT_TRUE(hole);
  const QORINzkParmFactory_var parameters = sheet.GetContainer();
  const QORINzkParm_var bore = parameters->CreateLength("Bore", 0), drill = parameters->CreateLength("Drill", 0);
  QORListValQORISpecObject_var measured;
  QORIParmPublisher_var(hole)->GetDirectChildren("Length", measured);
  ASSERT_TRUE(parameters->CreateFormula("Bore follows", bore, {measured[1]}, "a1"));
  ASSERT_TRUE(parameters->CreateFormula("Drill follows", drill, {bore}, "a1"));
  const QORIDrwSimpleText_var note = Write(view), ofUser = Write(view), plain = Write(view);
  Quote(note, hole);
  ofUser->GetSubText(1)->SetText("<Drill> long");
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const auto expect = [&](bool isMarked, const char* when) {
    for (const QORIDrwSimpleText_var& text : {note, ofUser, plain}) {
      QORRawCollint types;
      QORAnnServices::GetAnalysisType(text, types, QORAnnServices::ReadStatus);
      EXPECT_EQ(types.Locate(UnUpdatableDim) > 0, isMarked && text != plain) << when;
    }
    for (const QORIDrwSimpleText_var& text : {note, ofUser}) EXPECT_EQ(ReadDrawn(text), "12mm long") << when;
  };
  expect(false, "at first");
  constexpr const char* colour = "\"red\"";
  EXPECT_EQ(DrawSheet(sheet.sheet).find(colour), std::string::npos);
  // The other hole has its centre at 70, 30 and a radius of 10. Moved there, the left hole lies
  // wholly inside it and has no rim left to measure; moved back to 25, 30 it has one again.
  const QORMathPoint2D inTheOtherHole(70, 30), free(25, 30);
  for (const auto& [place, isLost] : {std::pair(inTheOtherHole, true), {free, false}}) {
    QORVisuLog::Clear();
    Plate::MoveHole(plate.left, place.x, place.y);
    QORUpdateContainer(sheet.GetContainer());
    expect(isLost, isLost ? "lost" : "there again");
    for (const QORIDrwSimpleText_var& text : {note, ofUser}) EXPECT_GT(QORVisuLog::Count("modify", text), 0);
    EXPECT_EQ(QORVisuLog::Count("modify", plain), 0);
  }
  // No update follows here: deleting the dimension has to mark the texts by itself.
  QORDeleteFeature(hole);
  expect(true, "removed");
  EXPECT_NE(DrawSheet(sheet.sheet).find(colour), std::string::npos);
}

// A plan says how long its ways are without showing their dimensions.
TEST_F(QuotedValue, StaysTrueWhileItsDimensionIsHidden) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -15});
  ASSERT_TRUE(width);
  const QORIDrwSimpleText_var quoting = Write(view), beside = Write(view);
  Quote(quoting, width);
  beside->SetPosition(50, -12);
  ASSERT_EQ(beside->SetAssociativePosition(width, 0, 1, AssDefaultBehavior, AssOnDimension), S_OK);
  // The tied text keeps to the middle of the dimension: at a length of 110 it stands at 55, at 130
  // at 65. Each call sets the length anew, whatever undo and redo have left.
  const auto expect = [&](double length, const char* when) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, length, 0, 1, length, 60, 1, 0, 60});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_EQ(ReadDrawn(quoting), QORNumText("%gmm long", length)) << when;
    QORMathPoint2D place;
    beside->GetPosition(place.x, place.y);
    EXPECT_LT(place.DistanceTo({length / 2, -12}), 1e-6) << when << ": " << place.x << ' ' << place.y;
  };
  expect(110, "shown");
  QORUndoManager::Begin();
  ASSERT_EQ(QORIActivate_var(width)->Deactivate(), S_OK);
  QORUndoManager::Commit();
  expect(120, "hidden");
  QORUndoManager::Undo();
  QORUndoManager::Redo();
  expect(120, "hidden again");
  expect(130, "and changed");
}

// Here the length changes while the dimension is already hidden, and the text is written only
// after the drawing was closed and loaded. A value kept from before would read 100mm.
TEST_F(QuotedValue, OfADimensionThatWasHiddenBeforeIsTheOneOfToday) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -15});
  ASSERT_TRUE(width);
  ASSERT_EQ(QORIActivate_var(width)->Deactivate(), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
  drawing->Close();
  drawing->Load();
  const QORIDrwSimpleText_var note = Write(view);
  Quote(note, width);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_EQ(ReadDrawn(note), "110mm long");
}

// Each is quoted while it comes first.
TEST_F(QuotedValue, OfAChamferStaysTrueWhenItsOtherNumberComesFirst) {
  // Cuts the corner at 100, 60 by along on the upper edge and by down on the right one. With 12
  // and 12 the angle is 45 degrees; with 8 and 8 times the root of 3 its tangent to the upper edge
  // is 1.732, which makes 60 degrees.
  const auto bevel = [this](double along, double down) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60 - down, 1, 100 - along, 60, 1, 0, 60});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  bevel(10, 10);
  const QORIDrwDimDimension_var chamfer = Create(DrwDimChamfer, {{{95, 55}}, {{50, 60}}, {{100, 20}}}, {110, 80});
  ASSERT_TRUE(chamfer);
  const QORIDrwSimpleText_var length = Write(view), angle = Write(view);
  Quote(length, chamfer);
  QORIDftDimChamfer_var(chamfer)->SetChamferValFormat(ChfAngleLength);
  Quote(angle, chamfer, "Angle");
  for (const QORDrwDimChfValFormat format : {ChfAngleLength, ChfLengthAngle, ChfLength}) {
    SCOPED_TRACE(format);
    QORIDftDimChamfer_var(chamfer)->SetChamferValFormat(format);
    bevel(12, 12);
    EXPECT_EQ(ReadDrawn(length), "12mm long");
    EXPECT_EQ(ReadDrawn(angle), "45deg long");
    bevel(8, 8 * std::sqrt(3));
    EXPECT_EQ(ReadDrawn(length), "8mm long");
    EXPECT_EQ(ReadDrawn(angle), "60deg long");
  }
}

class NoteAtACorner : public PartDimension, public testing::WithParamInterface<bool> {};

TEST_P(NoteAtACorner, FollowsThePart) {
  const QORIView_var ofNote = GetParam() ? view : sheet.view;
  QORUnicodeString words = "deburr";
  const QORIDrwAnnotation_var note =
      QORDrwSimpleTextFactory(ofNote).CreateFeatText(120, 70, JustifyLeft, 3.5, 1, &words, nullptr);
  QORIDrawItem_var corner;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (const QORPoint_var point = item->GetGeometry(); point && point->GetPoint().DistanceTo({100, 60, 0}) < 1e-6)
      corner = item;
  // Both offsets are 0, so the note leaves its place at 120, 70 and goes to the corner: 110 is
  // expected after the widening, not 130.
  ASSERT_EQ(note->SetAssociativePosition(corner, 0.0, 0, AssDefaultBehavior, AssLocalOffsets), S_OK);
  QORUnicodeString number = "1";
  const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(ofNote).CreateBalloon(100, 60, 120, 80, number);
  const QORIDrwLeader_var leader = balloon->GetLeader(1);
  ASSERT_EQ(leader->SetPointedElement(corner), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  Widen(plate);
  for (const char* const update : {"first", "second"}) {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    double x = 0, y = 0;
    note->GetPosition(x, y);
    EXPECT_NEAR(x, 110, 1e-6) << update << " update";
    EXPECT_NEAR(leader->GetPoint(1).x, 110, 1e-6) << "leader, " << update << " update";
  }
}

INSTANTIATE_TEST_SUITE_P(InTheViewAndBesideIt, NoteAtACorner, testing::Bool());

// A component is moved, the view laid anew, and the edge cut on which one note stands and beside which there is
// another.
class NoteAtAnEdge : public PartDimension {
 protected:
  // Makes the same three changes either with an update after each or with a single one at the end,
  // and returns where the notes stand. Each call builds its own part, assembly and view, so the
  // runs do not influence one another.
  std::vector<QORMathPoint2D> Follow(const QORMathPlane& turned, bool isInSteps) const {
    const Plate part;
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                          component = QORProductBuilder::AddInstance(root, part.document, QORMathTransformation());
    const QORIView_var seen = sheet.Show(root, Sheet::Top());
    QORIDrawItem_var edge;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(seen)) {
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint({50, 0}) < 1e-6) edge = item;
    }
    std::vector<QORIDrwAnnotation_var> notes;
    for (const double height : {0, 5}) {
      QORUnicodeString words = "deburr";
      notes.push_back(QORDrwSimpleTextFactory(seen).CreateFeatText(80, height, JustifyLeft, 3.5, 1, &words, nullptr));
      EXPECT_EQ(notes.back()->SetAssociativePosition(edge, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    }
    QORUpdateContainer(sheet.GetContainer());
    const auto endStep = [&] {
      if (isInSteps) QORUpdateContainer(sheet.GetContainer());
    };
    QORProductBuilder::Move(component, {{}, {25, 12, 0}});
    endStep();
    seen->GetGenerationData()->SetPlane(turned);
    endStep();
    // The pad takes material away between 40 and 60, through the whole thickness, and splits the
    // edge in two. The notes were placed at 80 and so belong to the piece from 60 to 100.
    QORPartBuilder::AddPad(part.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {40, -5, 1, 60, -5, 1, 60, 8, 1, 40, 8}, 21,
                           1);
    QORUpdateContainer(sheet.GetContainer());
    std::vector<QORMathPoint2D> places(notes.size());
    for (std::size_t i = 0; i < notes.size(); ++i) notes[i]->GetPosition(places[i].x, places[i].y);
    return places;
  }
};

TEST_F(NoteAtAnEdge, GoesWithItAsInThreeUpdates) {
  const QORMathPlane turns[] = {{{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}}, {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}}};
  for (const QORMathPlane& turned : turns) {
    SCOPED_TRACE(&turned == turns ? "turned" : "from behind");
    const std::vector<QORMathPoint2D> atOnce = Follow(turned, false), wanted = Follow(turned, true);
    for (std::size_t i = 0; i < wanted.size(); ++i) EXPECT_LT(atOnce[i].DistanceTo(wanted[i]), 1e-6) << i;
    // For the note on the edge the place is known without a second run: 80 along the edge, shifted
    // by the 25 and 12 of the component. The other note is compared between the runs alone.
    const QORMathPoint onEdge = turned.EvalPoint(atOnce[0].x, atOnce[0].y);
    EXPECT_LT(onEdge.DistanceTo({25 + 80, 12, 0}), 1e-6);
  }
}

TEST_F(PartDimension, OfARadiusIsDrawnAsInTwoUpdatesWhateverItsLineLooksLike) {
  constexpr int foreshortened = -1;
  for (const int look : {foreshortened, int{DimLineRegular}, int{DimLineTwoParts}, int{DimLineLeaderOnePart}}) {
    const QORIDrwDimDimension_var radius = Create(DrwDimRadius, {{{80, 30}}}, {85, 10});
    ASSERT_TRUE(radius);
    const QORIDrwDimDimensionLineLinear_var line = radius->GetDimensionLine();
    if (look == foreshortened)
      line->SetForshortened(1);
    else
      line->SetRepresentation(look);
    // Declared out of date, the dimension is computed anew even if the part has not changed;
    // otherwise repeating the update would prove nothing.
    const auto update = [&] {
      QORISpecObject_var(radius)->SetUpToDate(0);
      QORUpdateContainer(sheet.GetContainer());
      return Describe(radius);
    };
    const std::string before = update();
    Plate::MoveHole(plate.right, 62, 27);
    // After one update the description must already be the final one: a second update gives the
    // same, and moving the hole back gives the first again.
    const std::string moved = update();
    EXPECT_NE(moved, before);
    EXPECT_EQ(moved, update()) << look;
    Plate::MoveHole(plate.right, 70, 30);
    EXPECT_EQ(update(), before) << look;
  }
}

}  // namespace
