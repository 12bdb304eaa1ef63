// A system of dimensions as one annotation: its properties are those of its members, and what is done to it happens to
// them.
#include "host/drawing/elements_2d.h"
#include "host/drawing/visualization.h"
#include "host/knowledge/instance.h"
#include "interfaces/annotation.h"
#include "interfaces/text.h"
#include "tests/dimension_system/scene.h"

namespace {

using Text = QORIDrwTextProperties;
using Numbers = QORIDrwNumericalProperties;

// A stack of three dimensions from the first post, with the text and number interfaces of the
// system itself. The tests write through text or numbers and read each member, or change one
// member and read the system, which answers S_OK for a common value and S_DEFAULTED where the
// members differ. The fields are initialised in the order they stand in, and each needs those
// before it: posts, members, system, interfaces.
class SystemTogetherTest : public DimensionSystemScene {
 protected:
  const Post first = Stand(0), second = Stand(20), third = Stand(50), fourth = Stand(90);
  // Their own heights aren't 8 apart; in the system the lines come to 20, 28 and 36.
  const std::vector<Dimension> members = {Measure(first, second, 20), Measure(first, third, 25),
                                          Measure(first, fourth, 40)};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, members);
  const QORIDrwTextProperties_var text = system;
  const QORIDrwNumericalProperties_var numbers = system;

  static Text& TextOf(const Dimension& member) { return *QORIDrwTextProperties_var(member.feature); }
  static Numbers& NumbersOf(const Dimension& member) { return *QORIDrwNumericalProperties_var(member.feature); }
  // Its texts and numbers can neither be read nor written.
  static void Damage(const Dimension& member) {
    QORFeatureProbe::Hide(member.dimension->GetValue(), "QORIDrwDimValue", true);
  }

  // Written on the system, all members have the value; with one of them changed, the system has that of the first.
  template <class Value>
  void ExpectShared(const char* what, HRESULT (Text::*get)(Value&), HRESULT (Text::*set)(const Value&),
                    const Value& common, const Value& other) {
    // The two values must differ, or the last read would give S_OK. The second member is left with
    // the other value.
    SCOPED_TRACE(what);
    EXPECT_EQ((*text.*set)(common), S_OK);
    for (const Dimension& member : members) {
      // It starts with the wrong value, so a getter that writes nothing is noticed.
      Value value = other;
      (TextOf(member).*get)(value);
      EXPECT_EQ(value, common);
    }
    Value read = other;
    EXPECT_EQ((*text.*get)(read), S_OK);
    EXPECT_EQ(read, common);
    EXPECT_EQ((TextOf(members[1]).*set)(other), S_OK);
    EXPECT_EQ((*text.*get)(read), S_DEFAULTED);
    EXPECT_EQ(read, common);
  }
};

TEST_F(SystemTogetherTest, SharesEveryTextProperty) {
  // The flags need this type; plain numbers would be taken for int and match no getter.
  constexpr unsigned char on = 1, off = 0;
  text->SetFontName("Qor Sans");  // the usual one has no italics
  ExpectShared("bold", &Text::GetBold, &Text::SetBold, on, off);
  ExpectShared("italic", &Text::GetItalic, &Text::SetItalic, on, off);
  ExpectShared("underline", &Text::GetUnderline, &Text::SetUnderline, on, off);
  ExpectShared("overline", &Text::GetOverline, &Text::SetOverline, on, off);
  ExpectShared("strike through", &Text::GetStrikeThru, &Text::SetStrikeThru, on, off);
  ExpectShared("size", &Text::GetFontSize, &Text::SetFontSize, 5.0, 7.0);
  ExpectShared("ratio", &Text::GetFontRatio, &Text::SetFontRatio, 0.8, 1.2);
  ExpectShared("spacing", &Text::GetCharacterSpacing, &Text::SetCharacterSpacing, 0.5, 1.5);
  ExpectShared("frame", &Text::GetFrameType, &Text::SetFrameType, FrameRectangle, FrameCircle);
  // The type is named because literals would be taken for arrays of characters, not for strings.
  ExpectShared<QORUnicodeString>("frame by name", &Text::GetFrameName, &Text::SetFrameName, "Variable_Oblong",
                                 "Variable_Rectangle");
  ExpectShared("symbol", &Text::GetSymbol, &Text::SetSymbol, DrwSymbolDiameter, DrwNoSymbol);
  ExpectShared<QORUnicodeString>("symbol by name", &Text::GetSymbol, &Text::SetSymbol, "<DIAMETER>", "NoSymbol");
  ExpectShared("scale", &Text::GetScaleMode, &Text::SetScaleMode, NotScaled, ScaledWithView);
  ExpectShared("box", &Text::GetTextBoxDisplay, &Text::SetTextBoxDisplay, TextBoxBox, TextBoxHide);
  ExpectShared("blanking", &Text::GetBlankingMode, &Text::SetBlankingMode, BlankAreaAndGeometry, BlankArea);

  unsigned red = 0, green = 0, blue = 0, alpha = 0;
  EXPECT_EQ(text->SetColor(10, 20, 30, 255), S_OK);
  EXPECT_EQ(text->GetColor(red, green, blue, alpha), S_OK);
  // One part of the colour is enough to make it differ; the answer is still the whole colour of
  // the first member.
  EXPECT_EQ(TextOf(members[2]).SetColor(10, 20, 31, 255), S_OK);
  EXPECT_EQ(text->GetColor(red, green, blue, alpha), S_DEFAULTED);
  EXPECT_EQ((std::vector{red, green, blue, alpha}), (std::vector{10u, 20u, 30u, 255u}));
}

TEST_F(SystemTogetherTest, SizesThatDifferInTheLastDigitsAreOne) {
  double size = 0;
  text->SetFontSize(3.5);
  // A difference of 5e-10 still counts as equal and one of 2e-9 doesn't, so the limit lies between
  // them.
  TextOf(members[1]).SetFontSize(3.5 + 5e-10);
  EXPECT_EQ(text->GetFontSize(size), S_OK);
  TextOf(members[2]).SetFontSize(3.5 - 2e-9);
  EXPECT_EQ(text->GetFontSize(size), S_DEFAULTED);
  EXPECT_EQ(size, 3.5);
}

// Nobody takes it for a font.
TEST_F(SystemTogetherTest, HasNoFontNameWhereMembersHaveSeveral) {
  QORUnicodeString name;
  text->SetFontName("Monos");
  EXPECT_EQ(text->GetFontName(name), S_OK);
  EXPECT_EQ(name, "Monos");
  TextOf(members[1]).SetFontName("Qor Sans");
  EXPECT_EQ(text->GetFontName(name), S_DEFAULTED);
  // Unlike the properties above, a font that differs isn't answered with that of the first member.
  EXPECT_EQ(name, "");

  const Dimension other = Measure(second, third, 60);
  TextOf(other).SetFontName("Qor Sans");
  // The system has no common font to hand over now, so the dimension keeps its own.
  EXPECT_EQ(TextOf(other).SetValue(text), S_OK);
  TextOf(other).GetFontName(name);
  EXPECT_EQ(name, "Qor Sans");
}

TEST_F(SystemTogetherTest, OneMemberThatRefusesATextPropertyStopsNoOther) {
  text->SetFontName("Qor Sans");
  text->SetBlankingMode(BlankNone);
  const auto expect = [&](unsigned char wantedItalic, QORDrwBlankingMode wantedBlanking) {
    // The second member is left out, as it is damaged below and can't be read. The values set
    // before reading are none of those expected, so a getter that fails is noticed.
    for (const int i : {0, 2}) {
      unsigned char italic = 7;
      QORDrwBlankingMode blanking = BlankAreaAndGeometry;
      TextOf(members[i]).GetItalic(italic);
      TextOf(members[i]).GetBlankingMode(blanking);
      EXPECT_EQ(italic, wantedItalic);
      EXPECT_EQ(blanking, wantedBlanking);
    }
  };
  Damage(members[1]);
  {
    // Both changes belong to one step, so a single Undo takes them back.
    const Step change;
    EXPECT_LT(text->SetItalic(1), 0);
    EXPECT_LT(text->SetBlankingMode(BlankArea), 0);
  }
  // The third member comes after the damaged one and has the new values all the same.
  expect(1, BlankArea);
  QORUndoManager::Undo();
  expect(0, BlankNone);
  unsigned char italic = 7;
  EXPECT_LT(text->GetItalic(italic), 0) << "no common value is known";
  Damage(members[0]);
  // Set again, as the call before may have written to it.
  italic = 7;
  EXPECT_LT(text->GetItalic(italic), 0);
  EXPECT_EQ(italic, 7);
}

TEST_F(SystemTogetherTest, SharesNumberFormatsUntilTheyDiffer) {
  constexpr auto main = Numbers::MainFirst;
  double precision = 0;
  EXPECT_EQ(numbers->SetPrecision(main, 0.001), S_OK);
  EXPECT_EQ(NumbersOf(members[2]).GetPrecision(main, precision), S_OK);
  EXPECT_EQ(precision, 0.001);
  EXPECT_EQ(numbers->GetPrecision(main, precision), S_OK);
  EXPECT_EQ(precision, 0.001);
  NumbersOf(members[2]).SetPrecision(main, 0.01);
  EXPECT_EQ(numbers->GetPrecision(main, precision), S_DEFAULTED);
  // Where texts answer with the value of the first member, number formats don't: the precision is
  // 0 here, the name below is empty, and the rest type is 1 while the first member has 2.
  EXPECT_EQ(precision, 0.0);

  int number = 0;
  EXPECT_EQ(numbers->SetRestDisplayType(main, 2), S_OK);
  EXPECT_EQ(numbers->GetRestDisplayType(main, number), S_OK);
  EXPECT_EQ(number, 2);
  NumbersOf(members[1]).SetRestDisplayType(main, 1);
  EXPECT_EQ(numbers->GetRestDisplayType(main, number), S_DEFAULTED);
  EXPECT_EQ(number, 1);

  QORUnicodeString name;
  EXPECT_EQ(numbers->SetNumericalDescription(main, "NUM.DINC"), S_OK);
  EXPECT_EQ(numbers->GetNumericalDescription(main, name), S_OK);
  EXPECT_EQ(NumbersOf(members[1]).SetNumericalDescription(main, "NUM.DIMM"), S_OK);
  EXPECT_EQ(numbers->GetNumericalDescription(main, name), S_DEFAULTED);
  EXPECT_EQ(name, "");
}

TEST_F(SystemTogetherTest, SharesThePartsOfAngles) {
  constexpr auto main = Numbers::MainFirst;
  const QORISpecObject_var level = scene.Line({0, 0}, {100, 0}), rising = scene.Line({0, 0}, {80, 80});
  const Dimension inner = scene.Measure(DrwDimAngle, CstAngle, {level, rising}, {50, 20}),
                  outer = scene.Measure(DrwDimAngle, CstAngle, {level, rising}, {90, 30});
  // Both angles lie between the same two lines, so the stack takes the second one.
  const QORIDrwNumericalProperties_var angles = MakeSystem(DimSystemStacked, {inner, outer});
  int count = 0;
  ASSERT_EQ(angles->SetNumericalDescription(main, "NUM.ADMS"), S_OK);
  EXPECT_EQ(angles->SetNbFactor(main, 2), S_OK);
  EXPECT_EQ(angles->GetNbFactor(main, count), S_OK);
  EXPECT_EQ(count, 2);
  EXPECT_EQ(NumbersOf(outer).SetNbFactor(main, 3), S_OK);
  EXPECT_EQ(angles->GetNbFactor(main, count), S_DEFAULTED);
  EXPECT_EQ(count, 0);
}

TEST_F(SystemTogetherTest, AFormatThatAMemberRefusesGoesNoFurther) {
  constexpr auto dual = Numbers::DualFirst;
  for (const int i : {0, 2}) {
    // The dual value must be shown before its precision can be set; the second member, left out
    // here, refuses it below.
    members[i].dimension->GetValue()->SetDualValueDisplay(1);
    ASSERT_EQ(NumbersOf(members[i]).SetPrecision(dual, 0.01), S_OK);
  }
  EXPECT_EQ(numbers->SetPrecision(dual, 0.1), E_INVALIDARG) << "the second member shows no dual value";
  double before = 0, after = 0;
  NumbersOf(members[0]).GetPrecision(dual, before);
  // The format goes from member to member and stops at the refusal: the first has 0.1, the third
  // keeps 0.01. A text property would have reached the third as well.
  NumbersOf(members[2]).GetPrecision(dual, after);
  EXPECT_EQ(before, 0.1);
  EXPECT_EQ(after, 0.01);
  EXPECT_EQ(numbers->GetPrecision(dual, before), E_INVALIDARG);
}

TEST_F(SystemTogetherTest, WithoutMembersHasNothingToShare) {
  // Made directly, since MakeSystem needs a first member.
  const QORISpecObject_var empty = scene.Add("DrwDimSystem");
  const QORIDrwTextProperties_var noText = empty;
  const QORIDrwNumericalProperties_var noNumbers = empty;
  // No call below may change these values, not even one that succeeds; they are compared at the
  // end.
  unsigned char bold = 7;
  QORDrwBlankingMode blanking = BlankArea;
  double precision = 7;
  QORUnicodeString owner;
  QORListValQORUnicodeString symbols;
  EXPECT_EQ(noText->GetBold(bold), E_FAIL);
  EXPECT_EQ(noText->SetBold(1), E_FAIL);
  EXPECT_EQ(noText->Refresh(1), E_FAIL);
  EXPECT_EQ(noText->GetSupportedSymbols(symbols), E_FAIL);
  EXPECT_EQ(noText->GetBlankingMode(blanking), S_OK);
  EXPECT_EQ(noText->SetBlankingMode(BlankNone), S_OK);
  // Precision stays 7 here, whereas members that differ make it 0.
  EXPECT_EQ(noNumbers->GetPrecision(Numbers::MainFirst, precision), S_DEFAULTED);
  EXPECT_EQ(noNumbers->SetPrecision(Numbers::MainFirst, 0.1), S_OK);
  EXPECT_EQ(QORIIsolate_var(empty)->Isolate(0), E_UNEXPECTED);
  EXPECT_EQ(QORIOwner_var(empty)->SetOwner(u"AnnotFromQVDView"), E_UNEXPECTED);
  EXPECT_EQ(QORIOwner_var(empty)->GetOwner(owner), E_UNEXPECTED);
  EXPECT_EQ(QORIMove2D_var(empty)->BeforeMove(), S_OK);
  EXPECT_EQ(bold, 7);
  EXPECT_EQ(blanking, BlankArea);
  EXPECT_EQ(precision, 7);
}

TEST_F(SystemTogetherTest, IsTaggedByItsMembers) {
  const QORIOwner_var owner = system;
  QORUnicodeString tag = "old";
  char16_t* wide = nullptr;
  EXPECT_EQ(owner->GetOwner(tag), E_FAIL) << "none was ever tagged";
  // The old text is emptied although the call fails.
  EXPECT_EQ(tag, "");
  EXPECT_EQ(owner->GetOwner(wide), E_FAIL);
  EXPECT_EQ(wide, nullptr);

  EXPECT_EQ(QORIOwner_var(members[0].feature)->SetOwner(u"AnnotFromQVDView"), S_OK);
  EXPECT_EQ(owner->GetOwner(tag), S_DEFAULTED) << "the others have none";
  EXPECT_EQ(owner->SetOwner(u"AnnotFromQVDView"), S_OK);
  EXPECT_EQ(owner->GetOwner(wide), S_OK);
  // The array from GetOwner belongs to the caller and is freed with delete[].
  const std::unique_ptr<char16_t[]> owned(wide);
  EXPECT_EQ(QORUnicodeString(wide), "AnnotFromQVDView");
  EXPECT_EQ(QORIOwner_var(members[2].feature)->SetOwner(u"Other"), S_OK);
  EXPECT_EQ(owner->GetOwner(tag), S_DEFAULTED);
  EXPECT_EQ(tag, "AnnotFromQVDView");
}

TEST_F(SystemTogetherTest, ReplacesTheColourOfItsMembers) {
  QORVisPropertiesValues look;
  look.SetColor(10, 20, 30);
  for (const Dimension& member : members)
    QORIVisProperties_var(member.feature)->SetPropertiesAtt(look, VisColor, VisGeomLines);
  // Cleared after the colours are set, so that only the replacement is counted.
  QORVisuLog::Clear();
  EXPECT_EQ(QORI2DSubstituteColor_var(system)->SubstituteColor(10, 20, 30, 255, 40, 50, 60, 255), S_OK);
  for (const Dimension& member : members) EXPECT_EQ(QORVisuLog::Count("properties", member.feature), 1);
}

TEST_F(SystemTogetherTest, TellsRulesItsKind) {
  EXPECT_TRUE(QORIInstance_var(system)->IsSupporting("DrwDimSystem"));
  const QORIInstanceAttributes_var attributes = system;
  const char* const names[] = {"BasicDimSystem", "ChainedDimSystem", "StackedDimSystem", "CumulatedDimSystem",
                               "SymmetricDimSystem"};
  for (int type = DimSystemBasic; type <= DimSystemSymmetric; ++type) {
    QORIDrwDimSystemMdl_var(system)->SetSystemType(static_cast<QORDrwDimSystemType>(type));
    const auto value = QORIValue_var::Adopt(attributes->GetValue("SystemType"));
    ASSERT_TRUE(value);
    EXPECT_EQ(value->AsString(), names[type]);
    // The integer counts from 1: the basic type is 0 in the enumeration and 1 here, the symmetric
    // one 4 and 5.
    EXPECT_EQ(value->AsInteger(), type + 1);
  }
  EXPECT_EQ(attributes->GetValue("systemtype"), nullptr);
}

// Lines 8 apart, from 20 up.
TEST_F(SystemTogetherTest, MovesAsAWhole) {
  const auto expectAt = [&](double x, double y) {
    // All members start at the first post, so they have x in common, and each line is 8 above the
    // one before.
    for (std::size_t i = 0; i < members.size(); ++i) {
      const auto [start, end] = members[i].GetEnds();
      EXPECT_NEAR(start.x, x, 1e-6);
      EXPECT_NEAR(start.y, y + 8.0 * static_cast<double>(i), 1e-6);
      EXPECT_NEAR(end.y, start.y, 1e-6);
    }
  };
  system->Update(3);
  expectAt(0, 20);

  const QORMathTransformation2D along({{1, 0}, {0, 1}}, {10, 5});
  const auto movePosts = [&] {
    for (const Post& post : {first, second, third, fourth}) QORSketchServices::Transform(post.line, along);
  };
  const QORIMove2D_var movable = system;
  {
    // Posts and system move in one step, so one Undo takes back both. The lowest line goes from 20
    // to 25, not to 30: the shift counts once, though the posts and the system both get it.
    const Step move;
    EXPECT_EQ(movable->BeforeMove(), S_OK);
    movePosts();
    movable->Move(along);
    EXPECT_EQ(movable->AfterMove(), S_OK);
  }
  expectAt(10, 25);
  QORUndoManager::Undo();
  expectAt(0, 20);
  QORUndoManager::Redo();
  expectAt(10, 25);
  const QORIDftEquivMatrixForExplode_var withView = system;
  // The same shift again through the second interface, now from (10, 25) to (20, 30). The posts
  // move between the calls before and after, as above.
  EXPECT_EQ(withView->BeforeEquivMove(), S_OK);
  movePosts();
  EXPECT_EQ(withView->EquivMove(along), S_OK);
  EXPECT_EQ(withView->AfterEquivMove(), S_OK);
  expectAt(20, 30);
  EXPECT_EQ(movable->GetMovable().Size(), 0);
}

// Its lines stay level meanwhile.
TEST_F(DimensionSystemScene, StaysBesideItsStairsWhenThePlanTurns) {
  // The widths are measured along x between neighbouring steps, 20 each, with their line at y =
  // 130.
  const QORMathPoint2D steps[] = {{0, 0}, {20, 30}, {40, 50}}, place(10, 130);
  std::vector<QORISpecObject_var> points;
  for (const QORMathPoint2D& step : steps) points.push_back(QORI2DWFFactory_var(scene.view)->CreatePoint(&step.x));
  std::vector<Dimension> widths;
  for (int i : {0, 1}) {
    const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
    QORAnnSelection from(scene.view, points[i], nullptr, &steps[i], AnnPickElement, now),
        to(scene.view, points[i + 1], nullptr, &steps[i + 1], AnnPickElement, now);
    const QORIDrwDimDimension_var made =
        QORDrwDimFactory(scene.view)
            .CreateDrwDimension(DrwDimDistance, {&from, &to}, &place.x, DrwDimXMeasure, DrwDimProjectedRep, nullptr,
                                QORDrwDimFactory::Associative, 0, false);
    widths.push_back({made, made, made});
  }
  const QORIDrwDimSystem_var row = MakeSystem(DimSystemChained, widths);
  QORUpdateContainer(scene.GetContainer());
  // This is 0 at the start of the line and 1 at its end. Both differences have a sign, so it also
  // holds when the end is left of the start. The width must not be 0.
  const auto getShare = [](const Dimension& width) {
    const auto [start, end] = width.GetEnds();
    QORMathPoint2D value;
    width.dimension->GetYqValuePosition(&value.x, DimValueAsDrawn);
    return (value.x - start.x) / (end.x - start.x);
  };
  for (const Dimension& member : ListMembers(row)) {
    const auto [start, end] = member.GetEnds();
    member.dimension->PositionFromPoint(start + 0.8 * (end - start), DimMovesValue, DimSectorKept);
  }
  // Each turn starts from the last result, so every second one leads back. The first quarter turn
  // about (30, 10) puts the steps at x = 40, 10 and -10, which reverses their order from left to
  // right.
  for (const double radians : {QORPIBY2, -QORPIBY2, 0.3, -0.3}) {
    for (const QORISpecObject_var& point : points)
      QORSketchServices::Transform(point, QORMathTransformation2D::Rotation({30, 10}, radians));
    QORUpdateContainer(scene.GetContainer());
    QORMathPoint2D first;
    IDMPoint2D_var(points[0])->GetPointData(&first.x);
    for (const Dimension& member : ListMembers(row)) {
      // The height above the first step stays as it was made: after the first quarter turn that
      // step is at y = -20 and the line at 110.
      EXPECT_NEAR(GetHeight(member) - first.y, 130, 1e-6) << radians;
      // The value was put at 0.8 of the way, so more than 0.6 means that it is still nearer the
      // same end.
      EXPECT_GT(getShare(member), 0.6) << "its value goes to the other end";
    }
  }
}

}  // namespace
