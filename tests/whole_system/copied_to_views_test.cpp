// Annotations of a hole are copied into other views, also after their own drawing was closed: they stay at the hole
// where the view shows it, and follow nothing where it shows another part.
#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "host/knowledge/formulas.h"
#include "host/knowledge/parameter.h"
#include "tests/creation/part_scene.h"
#include "tests/dimension_model/scene.h"
#include "tests/leader.h"

namespace {

// Pastes annotations of a plate into other views and checks where the copies stand, mostly again
// after the part or the drawn wall has changed and the sheets were updated. Expect compares a
// pasted set of text, symbol and diameter with a hole given in the axes of the part. Quote writes
// a note that shows the value of a dimension, so that its text tells which value it still follows.
// The tests differ in what is copied, what stays behind and what is closed in between.
class CopiedToViews : public PartDimension {
 protected:
  struct Copies {
    const char* where;
    QORMathPlane plane;  // of the view, in the axes of the part
    // False for the view of another part: its copies have to keep the hole at (25, 30) with radius
    // 6 when the plate is edited.
    bool showsHole;
    QORIDrwAnnotation_var text, symbol;
    Dimension diameter;
  };

  // All wanted places are given in the axes of the part and projected into the view, so the same
  // numbers serve for turned and shifted views.
  void Expect(const Copies& copies, const QORMathPoint2D& centre, double radius) const {
    SCOPED_TRACE(copies.where);
    // In the plane with origin (5, 10) and axes (0, 1) and (-1, 0), the point (31, 30) is seen at
    // (20, -26).
    const auto see = [&](double x, double y) {
      QORMathPoint2D seen;
      copies.plane.Project({x, y, 0}, seen.x, seen.y);
      return seen;
    };
    const auto expectAt = [](const char* what, const QORMathPoint2D& place, const QORMathPoint2D& wanted) {
      EXPECT_LT(place.DistanceTo(wanted), 1e-6) << what << " at " << place.x << ", " << place.y;
    };
    QORMathPoint2D foot, value;
    copies.symbol->GetPosition(foot.x, foot.y);
    QORIDrwAnnotation_var(copies.diameter.feature)->GetPosition(value.x, value.y);
    const auto [start, end] = copies.diameter.GetEnds();
    // The leader was drawn to the rim right of the centre: at (25, 30) with radius 6 that is (31,
    // 30), and at (28, 33) with radius 8 it is (36, 33).
    expectAt("the leader", QORIDrwEltWithLeader_var(copies.text)->GetLeader(1)->GetPoint(1),
             see(centre.x + radius, centre.y));
    // The symbol stands on the top of the rim, so it goes from (25, 36) to (28, 41) when the hole
    // changes.
    expectAt("the symbol", foot, see(centre.x, centre.y + radius));
    // The value is wanted at the place where it was first put, whatever the centre and the radius
    // are: only the line goes with the hole.
    expectAt("the value", value, see(40, 80));
    expectAt("the middle of its line", start + (end - start) / 2, see(centre.x, centre.y));
    EXPECT_NEAR(copies.diameter.GetValue(), 2 * radius, 1e-6);
    // This holds for the copies on another part too: following nothing there must not mark them.
    EXPECT_FALSE(copies.diameter.IsMarked());
  }

  // Expects a dimension that publishes at least one Length parameter and quotes the first one. The
  // note is placed in the current view, beside the part.
  QORIDrwSimpleText_var Quote(const QORIDrwDimDimension_var& dimension) const {
    QORListValQORISpecObject_var values;
    QORIParmPublisher_var(dimension)->GetDirectChildren("Length", values);
    QORUnicodeString words = "-";
    // The dash only fills the text until its first piece is replaced by the one with the
    // parameter.
    const QORIDrwSimpleText_var note =
        QORDrwSimpleTextFactory(view).CreateFeatText(0, 80, JustifyLeft, 3.5, 1, &words, nullptr);
    // The name in angle brackets is shown as the value of the parameter: with 28 the text reads
    // "Drill at 28mm".
    note->GetSubText(1)->SetText("Drill at <" + QORINzkParm_var(values[1])->GetName() + ">");
    return note;
  }
};

TEST_F(CopiedToViews, StayAtTheirHole) {
  const QORMathVector shift(200, 15, 0);
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(assembly, plate.document, {{}, shift});
  const Plate another;
  const struct {
    const char* where;
    QORIProduct_var shown;
    // In the axes of the shown product. Only the assembly has the plate shifted in them, which the
    // next member tells.
    QORMathPlane plane;
    QORMathVector shift;
  } places[] = {{"from behind", plate.GetRoot(), {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}}, {}},
                {"lying", plate.GetRoot(), {{5, 10, 0}, {0, 1, 0}, {-1, 0, 0}}, {}},
                {"in an assembly", assembly, {}, shift},
                {"on another part", another.GetRoot(), {}, {}}};

  // The centre is at (25, 30) and the radius is 6, so this point lies on the rim.
  const QORBaseUnknown_var hole = FindItem({31, 30});
  // WriteNote returns the leader; the text that has to be copied is its father.
  const QORISpecObject_var leader = WriteNote(view, {31, 30}, hole), text = leader->GetFather();
  const QORUnicodeString texts[] = {"1.6", "", "", "", "", ""};
  const QORIDrwAnnotation_var symbol = QORDrwRoughnessFactory(view).CreateDrwRoughness(25, 36, 3.5, texts, 1, 1, 1);
  ASSERT_EQ(symbol->SetAssociativePosition(hole, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const QORISpecObject_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {40, 80});
  QORUpdateContainer(sheet.GetContainer());

  const Sheet other;
  QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
  std::vector<Copies> all;
  // The sheet of the originals comes first, then one of another drawing, which stays open while
  // the first is closed.
  for (const Sheet* onto : {&sheet, &other})
    for (const auto& [where, shown, plane, aside] : places) {
      const QORIView_var there = onto->Show(shown, plane);
      ASSERT_EQ(QORClipboard::Copy({text, symbol, diameter}), S_OK);
      // Closed between copying and pasting, so the copies can't be made from the open originals.
      // This can't be done for views of the same drawing, as the target would be closed too.
      if (onto == &other) drawing->Close();
      // Takes the plane back into the axes of the plate: in the assembly its origin becomes (-200,
      // -15), so the centre (25, 30) is seen at (225, 45).
      Copies copies{where, QORMathTransformation({}, -aside) * plane, !(shown == another.GetRoot()), {}, {}, {}};
      // Sorted by what they are and not by their order. A roughness symbol that answers as a
      // simple text as well must not replace the text.
      for (const QORBaseUnknown_var& each : QORClipboard::Paste(there)) {
        if (QORIDrwDimDimension_var(each)) copies.diameter = {each, each, each};
        if (QORIDrwRough_var(each)) copies.symbol = each;
        if (QORIDrwSimpleText_var(each) && !QORIDrwRough_var(each)) copies.text = each;
      }
      // The next round copies the same originals again, so their drawing has to be back by then.
      drawing->Load();
      ASSERT_TRUE(copies.text && copies.symbol && copies.diameter.feature) << where;
      // Right after pasting, the copies on the other part are wanted at the same place as the
      // rest. They differ only once the plate is edited.
      Expect(copies, {25, 30}, 6);
      all.push_back(copies);
    }

  // The edit comes after all copies are made, so one update has to move those of both drawings.
  // The new diameter 16 gives the radius 8 below.
  Plate::MoveHole(plate.left, 28, 33);
  Plate::SetDiameter(plate.left, 16);
  for (const Sheet* each : {&sheet, &other}) ASSERT_EQ(QORUpdateContainer(each->GetContainer()), S_OK);
  for (const Copies& each : all)
    if (each.showsHole)
      Expect(each, {28, 33}, 8);
    else
      Expect(each, {25, 30}, 6);
}

// Only the text is copied and not the diameter it is attached to, so the copy can take its place
// only from where it stood over the part.
TEST_F(CopiedToViews, StandBesideADimensionThatStayedBehind) {
  const QORMathVector shift(200, 15, 0);
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(assembly, plate.document, {{}, shift});
  const QORISpecObject_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {40, 80});
  QORUnicodeString words = "2x";
  const QORIDrwAnnotation_var text =
      QORDrwSimpleTextFactory(view).CreateFeatText(50, 80, JustifyLeft, 3.5, 1, &words, nullptr);
  ASSERT_EQ(text->SetAssociativePosition(diameter, 0, 1, AssDefaultBehavior, AssOnDimension), S_OK);
  ASSERT_EQ(QORClipboard::Copy({text}), S_OK);
  // Pasted lists count from 1, so this is the first and only copy.
  const QORIDrwAnnotation_var copy = QORClipboard::Paste(sheet.Show(assembly, Sheet::Top()))[1];
  QORMathPoint2D place;
  copy->GetPosition(place.x, place.y);
  // The text stood at (50, 80), and the assembly has the plate at (200, 15): 50 + 200 and 80 + 15.
  EXPECT_LT(place.DistanceTo({250, 95}), 1e-6) << place.x << ", " << place.y;
}

// The side of the plate doesn't show how far its hole is from the left: the dimension is left out there, and its note
// goes on saying what that says.
TEST_F(CopiedToViews, QuoteADimensionThatStayedBehind) {
  const Pick leftSide{{0, 5}}, hole{{31, 30}, AnnPickAxis}, rightSide{{100, 5}};
  const QORIDrwDimDimension_var alone = Create(DrwDimDistance, {leftSide, hole}, {10, -10});
  const QORIDrwDimSystem_var row = LineUp(DimSystemChained, {10, -20}, {leftSide, hole, rightSide});
  // The first dimension of the chain goes from the left side to the hole, so it says the same as
  // the single one: 25 at first.
  QORIDrwDimDimension_var first;
  ASSERT_EQ(row->GetBaseDimension(first.Receive()), S_OK);
  const QORIDrwSimpleText_var ofAlone = Quote(alone), ofRow = Quote(first);
  const Sheet other;
  // The originals are checked along with their copies. They are notes 0 and 1, and the copies
  // follow in the order of pasting.
  std::vector<QORIDrwSimpleText_var> notes{ofAlone, ofRow};
  // Each note is copied before and after its dimension, as the result must not depend on the order
  // of the selection.
  for (const Sheet* onto : {&sheet, &other})
    for (const QORListValQORBaseUnknown_var& copied : std::initializer_list<QORListValQORBaseUnknown_var>{
             {ofAlone, alone}, {alone, ofAlone}, {ofRow, row}, {row, ofRow}}) {
      ASSERT_EQ(QORClipboard::Copy(copied), S_OK);
      const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(onto->Show(plate.GetRoot(), Sheet::Side()));
      // Just the note arrives: neither the single dimension nor the row may be pasted into the
      // side view.
      ASSERT_EQ(pasted.Size(), 1);
      notes.push_back(pasted[1]);
    }
  Plate::MoveHole(plate.left, 28, 33);
  for (const Sheet* each : {&sheet, &other}) ASSERT_EQ(QORUpdateContainer(each->GetContainer()), S_OK);
  // The hole went from 25 to 28. A copy that had lost the parameter, or kept only its last text,
  // would still read 25mm.
  for (std::size_t i = 0; i < notes.size(); ++i)
    EXPECT_EQ(notes[i]->GetSubText(1)->GetText(0), "Drill at 28mm") << "note " << i;
}

// Deleted later, and not left out: the note doesn't go over to the dimension that the original quotes.
TEST_F(CopiedToViews, QuoteNothingOnceTheirDimensionIsDeleted) {
  const QORIDrwDimDimension_var original = Create(DrwDimDistance, {{{0, 5}}, {{31, 30}, AnnPickAxis}}, {10, -10});
  ASSERT_EQ(QORClipboard::Copy({Quote(original), original}), S_OK);
  QORIDrwSimpleText_var note;
  // Both are pasted into the same view, so the original dimension is still there to be mixed up
  // with the copy. Only the pasted dimension is deleted.
  for (const QORBaseUnknown_var& each : QORClipboard::Paste(view)) {
    if (const QORIDrwSimpleText_var text = each) note = text;
    if (QORIDrwDimDimension_var(each)) QORDeleteFeature(QORISpecObject_var(each));
  }
  ASSERT_TRUE(note);
  const QORINzkRelation_var formula = note->GetSubText(1)->GetLitteralFormula();
  // Restoring is asked for on purpose: even then the formula has to stay without its parameter
  // instead of finding that of the original dimension.
  QORIParmRestore_var(formula)->Restore();
  EXPECT_TRUE(QORNzk_HasLostParameter(formula));
  Plate::MoveHole(plate.left, 28, 33);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The original dimension now measures 28, so 25mm shows that the note kept its last value and
  // follows nothing.
  EXPECT_EQ(note->GetSubText(1)->GetText(0), "Drill at 25mm");
}

// It was pasted onto another part, where it follows nothing. The next view, in which that lies, doesn't turn it.
TEST_F(CopiedToViews, ARowThatFollowsNothingStaysWhole) {
  const Plate another;
  const auto show = [&](const QORMathPlane& plane) { return sheet.Show(another.GetRoot(), plane); };
  // Returns the first row or dimension that was pasted, and null if there is none. It uses
  // EXPECT_EQ because the ASSERT macros can't be used in a function that returns a value.
  const auto paste = [](const QORBaseUnknown_var& copied, const QORIView_var& target) {
    EXPECT_EQ(QORClipboard::Copy({copied}), S_OK);
    for (const QORBaseUnknown_var& each : QORClipboard::Paste(target))
      if (QORIDrwDimSystem_var(each) || QORIDrwDimDimension_var(each)) return each;
    return QORBaseUnknown_var();
  };
  // A missing row gives an empty list, so the comparison fails instead of calling into null.
  const auto read = [](const QORIDrwDimSystem_var& row) {
    QORListValQORBaseUnknown_var members;
    if (row) row->GetDimensions(members);
    std::vector<double> values;
    for (const QORIDrwDimDimension_var member : members) values.push_back(member->GetValue()->GetValue());
    return values;
  };
  // The picks stand for 0, 25, 70 and 100. Chained, each distance goes to the next one: 25, 70 -
  // 25 = 45 and 100 - 70 = 30. Stacked, all start at 0: 25, 70 and 100.
  for (const auto& [type, values] : {std::pair(DimSystemChained, std::vector<double>{25, 45, 30}),
                                     std::pair(DimSystemStacked, std::vector<double>{25, 70, 100})}) {
    SCOPED_TRACE(type);
    const QORBaseUnknown_var loose = paste(
        LineUp(type, {12, 80}, {{{0, 20}}, {{31, 30}, AnnPickAxis}, {{80, 30}, AnnPickAxis}, {{100, 20}}}), show({}));
    ASSERT_EQ(read(loose), values);
    // Turned by a quarter against the view of the loose row: if the pasted row were measured anew
    // along the axes of this view, the values would change.
    const QORIView_var lying = show({{5, 10, 0}, {0, 1, 0}, {-1, 0, 0}});
    EXPECT_EQ(read(paste(loose, lying)), values);
    QORListValQORBaseUnknown_var members;
    QORIDrwDimSystem_var(loose)->GetDimensions(members);
    // A single member has to keep its value without its row too. The list counts from 1 and the
    // vector from 0, so both indices mean the second dimension: 45 chained, 70 stacked.
    const QORIDrwDimDimension_var alone = paste(members[2], lying);
    ASSERT_TRUE(alone);
    EXPECT_EQ(alone->GetValue()->GetValue(), values[1]);
  }
}

// As if it were open: the leader ends at its hole, and a text beside the edge stays there.
TEST_F(CopiedToViews, StayAtTheirPlaceWhileTheirPartIsClosed) {
  const QORISpecObject_var leader = WriteNote(view, {31, 30}, FindItem({31, 30})), pointing = leader->GetFather();
  const QORIDrwAnnotation_var beside = sheet.Add("DrwSimpleText");
  view->AddElement(beside);
  // Four above the upper edge of the plate, which it is attached to below at (70, 60).
  beside->SetPosition(70, 64);
  const QORBaseUnknown_var side = FindItem({70, 60});
  ASSERT_EQ(beside->SetAssociativePosition(side, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const QORMathPlane planes[] = {{}, {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}}, {{5, 10, 0}, {0, 1, 0}, {-1, 0, 0}}};
  for (const QORMathPlane& plane : planes) {
    const QORIView_var target = sheet.Show(plate.GetRoot(), plane);
    QORUpdateContainer(sheet.GetContainer());
    struct Copy {
      QORIDrwEltWithLeader_var pointing;
      QORIDrwAnnotation_var beside;
    };
    // Can be called repeatedly for one Copy. The results are taken in the order in which they were
    // copied: the pointing note, then the text.
    const auto paste = [&]() -> Copy {
      const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
      return {pasted[1], pasted[2]};
    };
    // The tip is compared with the projected hole, but the text with the other copy as it stands
    // at the time of the call. After an edit, both copies thus have to agree.
    const auto expect = [&](const char* when, const Copy& copy, const Copy& wanted) {
      const auto getPlace = [](const QORIDrwAnnotation_var& text) {
        QORMathPoint2D place;
        text->GetPosition(place.x, place.y);
        return place;
      };
      QORMathPoint2D hole;
      plane.Project({31, 30, 0}, hole.x, hole.y);
      const QORMathPoint2D tip = copy.pointing->GetLeader(1)->GetPoint(1), place = getPlace(copy.beside);
      EXPECT_LT(tip.DistanceTo(hole), 1e-6) << when << ": " << tip.x << ' ' << tip.y;
      EXPECT_LT(place.DistanceTo(getPlace(wanted.beside)), 1e-6) << when << ": " << place.x << ' ' << place.y;
    };
    ASSERT_EQ(QORClipboard::Copy({pointing, beside}), S_OK);
    // This copy is made while the part can still be read and serves as the measure for the one
    // made without it.
    const Copy whileOpen = paste();
    plate.document->Close();
    const Copy whileClosed = paste();
    expect("closed", whileClosed, whileOpen);
    plate.document->Load();
    // With the part loaded again, the update can work on the real geometry; the copy made without
    // it must not jump.
    QORUpdateContainer(sheet.GetContainer());
    expect("loaded", whileClosed, whileOpen);
    // Writing the plane of the pad makes the part change, after which the rim is still wanted at
    // (31, 30). The copy must not lose its hole in the rebuild.
    QORFields(plate.pad).SetReals("Plane", {0, 0, 0, 1, 0, 0, 0, 1, 0});
    QORUpdateContainer(sheet.GetContainer());
    expect("edited", whileClosed, whileOpen);
  }
}

// Two equal plates lie over each other in a group, and the text of each note stands beside the other one. The assembly
// has the group somewhere else.
TEST_F(CopiedToViews, StayAtTheirComponentInAnAssemblyOfItsGroup) {
  const QORMathVector2D further(18, 76);
  // With the group at the origin both views show the plates at the same coordinates; with (500,
  // 300) each place has to be shifted.
  for (const QORMathVector2D& ofGroup : {QORMathVector2D(), QORMathVector2D(500, 300)}) {
    const auto makeProduct = [](const char* name) { return QORProductBuilder::CreateProduct(name); };
    QORDocument* const groupDocument = makeProduct("Group");
    const QORIProduct_var group = QORProductBuilder::GetRoot(groupDocument),
                          assembly = QORProductBuilder::GetRoot(makeProduct("Assembly"));
    QORProductBuilder::AddInstance(group, plate.document);
    QORProductBuilder::AddInstance(group, plate.document, {{}, {further.x, further.y, 0}});
    QORProductBuilder::AddInstance(assembly, groupDocument, {{}, {ofGroup.x, ofGroup.y, 0}});
    const QORIView_var ofPart[] = {sheet.Show(group, Sheet::Top()), sheet.Show(assembly, Sheet::Top())};
    for (const int from : {0, 1}) {
      SCOPED_TRACE(testing::Message() << (from ? "from" : "to") << " an assembly, at " << ofGroup.x);
      view = ofPart[from];
      // Offsets of the group in the view that is copied from and in the one that is pasted into.
      // One of them is always zero, as the view of the group itself has no offset.
      const QORMathVector2D here = from ? ofGroup : QORMathVector2D(), there = from ? QORMathVector2D() : ofGroup;
      const QORMathPoint2D first(0, 50), second = first + further;
      QORListValQORBaseUnknown_var notes;
      // Each text stands where the other note points. Choosing the plate nearest to the text would
      // therefore swap the two tips.
      for (const auto& [tip, text] : {std::pair(first, second), std::pair(second, first)}) {
        const QORMathPoint2D place = text + here;
        QORUnicodeString words = "Insulate";
        const QORISpecObject_var note =
            QORDrwSimpleTextFactory(view).CreateFeatText(place.x, place.y, JustifyLeft, 5, 1, &words, nullptr);
        AddLeader(note, tip + here, FindItem(tip + here));
        notes.Append(note);
      }
      // Measured between the left edges of both plates, so it is 18, and it would be 0 if both
      // ends went to the same plate.
      notes.Append(Create(DrwDimDistance, {{first + here}, {second + here}}, first + here));
      ASSERT_EQ(QORClipboard::Copy(notes), S_OK);
      std::vector<QORMathPoint2D> tips;
      double distance = 0;
      for (const QORBaseUnknown_var& each : QORClipboard::Paste(ofPart[1 - from]))
        if (const QORIDrwDimDimension_var dimension = each)
          distance = dimension->GetValue()->GetValue();
        else if (const QORIDrwEltWithLeader_var note = each)
          tips.push_back(note->GetLeader(1)->GetPoint(1));
      EXPECT_NEAR(distance, further.x, 1e-6);
      ASSERT_EQ(tips.size(), 2u);
      // The tips come in the order of copying. From the group into the assembly at (500, 300),
      // they are wanted at (500, 350) and (518, 426).
      EXPECT_LT(tips[0].DistanceTo(first + there), 1e-6) << tips[0].x << ' ' << tips[0].y;
      EXPECT_LT(tips[1].DistanceTo(second + there), 1e-6) << tips[1].x << ' ' << tips[1].y;
    }
  }
}

// Two equal plates, or groups with one, and an assembly of its own that shows them further apart: there, the first one
// is nearer to where the second one stood.
TEST_F(CopiedToViews, StayAtTheirComponentInAnExplodedPicture) {
  // The second plate stood at 70. In the exploded assembly the first one is at 80 and the second
  // at 300, so the nearest plate would be the wrong one.
  const QORMathVector2D together[] = {{0, 0}, {0, 70}}, apart[] = {{0, 80}, {0, 300}};
  QORDocument* const group = QORProductBuilder::CreateProduct("Group");
  QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(group), plate.document);
  // Once the plates are components of the assembly itself, and once they lie one level deeper,
  // each in its group.
  for (QORDocument* const shown : {plate.document, group}) {
    SCOPED_TRACE(shown->StorageName().ConvertToChar());
    const auto show = [&](const char* name, const QORMathVector2D(&places)[2]) {
      const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct(name));
      for (const QORMathVector2D& place : places)
        QORProductBuilder::AddInstance(assembly, shown, {{}, {place.x, place.y, 0}});
      return sheet.Show(assembly, Sheet::Top());
    };
    const QORIView_var exploded = show("Exploded", apart);
    view = show("Assembled", together);
    QORListValQORBaseUnknown_var copied;
    const QORMathPoint2D onEdge(10, 60);
    for (const QORMathVector2D& place : together)
      copied.Append(QORISpecObject_var(WriteNote(view, onEdge + place, FindItem(onEdge + place)))->GetFather());
    // From 60 to 130 this measures 70 in the assembled view. In the exploded one the same edges
    // are at 140 and 360, which gives the 220 below.
    copied.Append(Create(DrwDimDistance, {{onEdge + together[0]}, {onEdge + together[1]}}, {-50, 50}));
    ASSERT_EQ(QORClipboard::Copy(copied), S_OK);
    std::vector<QORMathPoint2D> tips;
    double distance = 0;
    for (const QORBaseUnknown_var& each : QORClipboard::Paste(exploded))
      if (const QORIDrwDimDimension_var dimension = each)
        distance = dimension->GetValue()->GetValue();
      else if (const QORIDrwEltWithLeader_var note = each)
        tips.push_back(note->GetLeader(1)->GetPoint(1));
    EXPECT_NEAR(distance, 220, 1e-6);
    ASSERT_EQ(tips.size(), 2u);
    for (int i : {0, 1}) EXPECT_LT(tips[i].DistanceTo(onEdge + apart[i]), 1e-6) << tips[i].x << ' ' << tips[i].y;
  }
}

// A section shows nothing of the rim of a hole but where the face beside it ends.
TEST_F(CopiedToViews, PointAtTheirHoleInASection) {
  const QORIView_var section = sheet.Show(plate.GetRoot(), {{0, 30, 0}, {1, 0, 0}, {0, 0, 1}});
  Sheet::Cut(section, {-50, 0, 150, 0});
  // Both sides of both holes: 25 - 6 and 25 + 6, then 70 - 10 and 70 + 10.
  for (const double x : {19, 31, 60, 80}) {
    const QORISpecObject_var leader = WriteNote(view, {x, 30}, FindItem({x, 30}));
    ASSERT_EQ(QORClipboard::Copy({leader->GetFather()}), S_OK);
    const QORIDrwEltWithLeader_var copy = QORClipboard::Paste(section)[1];
    // Only x is compared: the other axis of the section is the height of the plate, and the tip
    // may lie anywhere along it.
    EXPECT_NEAR(copy->GetLeader(1)->GetPoint(1).x, x, 1e-6);
  }
}

// A sign on a wall is copied to the plan of the next floor, which has walls of its own.
TEST_F(CopiedToViews, StayWhenTheWallOfTheFormerViewMoves) {
  const QORIView_var from[] = {view, sheet.view};  // drawn over a part, and alone
  const QORIView_var to[] = {sheet.Show(plate.GetRoot(), Sheet::Top()),
                             QORDrawingServices::NewView(sheet.sheet, ViewSketched, "Upper floor")};
  const QORMathPoint2D start(0, 100), end(60, 100), newStart(0, 130), newEnd(60, 170), tip(20, 100), foot(30, 105);
  for (const QORIView_var& drawn : from)
    for (const QORIView_var& next : to) {
      // The factory takes a pointer to two doubles, so the address of x also hands over the y that
      // follows it.
      const QORISpecObject_var wall = QORI2DWFFactory_var(drawn)->CreateLine(&start.x, &end.x);
      const QORISpecObject_var leader = WriteNote(drawn, tip, wall), pointing = leader->GetFather();
      QORUnicodeString words = "Exit";
      const QORIDrwAnnotation_var standing =
          QORDrwSimpleTextFactory(drawn).CreateFeatText(foot.x, foot.y, JustifyLeft, 5, 1, &words, nullptr);
      standing->SetAssociativePosition(wall, 0, 1, AssDefaultBehavior, AssNearestPoint);
      // The orientation is attached as well, so a copy that still followed the wall would not only
      // move but also turn.
      standing->SetAssociativeOrientation(wall, AssNearestPoint);
      ASSERT_EQ(QORClipboard::Copy({pointing, standing}), S_OK);
      const QORListValQORBaseUnknown_var copies = QORClipboard::Paste(next);
      ASSERT_EQ(copies.Size(), 2);

      // The wall is lifted and tilted: above x = 20 it now runs at about 143.3 instead of 100, so
      // a copy that followed it would miss all the places wanted below.
      QORSketchServices::SetLine(wall, &newStart.x, &newEnd.x);
      EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      EXPECT_LT(QORIDrwEltWithLeader_var(copies[1])->GetLeader(1)->GetPoint(1).DistanceTo(tip), 1e-6);
      const QORIDrwAnnotation_var copy = copies[2];
      QORMathPoint2D place;
      copy->GetPosition(place.x, place.y);
      EXPECT_LT(place.DistanceTo(foot), 1e-6) << place.x << ' ' << place.y;
      EXPECT_NEAR(copy->GetOrientation(), 0, 1e-6);
    }
}

// A note of the sheet points into a view, and so does its copy beside it.
TEST_F(CopiedToViews, FollowAWallInAnotherViewBesideTheirOriginal) {
  const QORIView_var plan = QORDrawingServices::NewView(sheet.sheet, ViewSketched, "Plan");
  // Shifts the plan, so the tip at (220, 100) on the sheet is the point (20, 100) of the wall in
  // its own view.
  QORIDftViewMakeUp_var(plan)->SetPosition(200, 0);
  const QORMathPoint2D start(0, 100), end(60, 100), newStart(0, 130), newEnd(60, 130);
  const QORISpecObject_var wall = QORI2DWFFactory_var(plan)->CreateLine(&start.x, &end.x);
  const QORISpecObject_var leader = WriteNote(sheet.view, {220, 100}, wall);
  ASSERT_EQ(QORClipboard::Copy({leader->GetFather()}), S_OK);
  const QORIDrwEltWithLeader_var copy = QORClipboard::Paste(sheet.view)[1];
  QORSketchServices::SetLine(wall, &newStart.x, &newEnd.x);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORMathPoint2D tip = copy->GetLeader(1)->GetPoint(1);
  // The wall went up by 30 within the plan, and the tip of the copy with it. Unlike in the test
  // before, the copy stays in the view of its original and has to keep following.
  EXPECT_LT(tip.DistanceTo({220, 130}), 1e-6) << tip.x << ' ' << tip.y;
}

}  // namespace
