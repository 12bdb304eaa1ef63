// Formulas keep texts true to the parameters that they name.
#include "host/features/undo.h"
#include "host/knowledge/formulas.h"
#include "host/knowledge/parameter.h"
#include "tests/features/scene.h"

// Checks formulas that compute one parameter from others: how bodies are read, what is refused,
// and how results survive undo, copying and closed documents. In a body a1 and a2 are the inputs
// in the order of the list passed to CreateFormula or Modify, and back quotes hold a name. Most
// tests make a formula, change an input with Valuate and read the output at once, since an active
// formula needs no separate update. The members build on each other, so factory must stay declared
// before the parameters made with it.
class FormulaTest : public FeatureTest {
 protected:
  const QORINzkParmFactory_var factory = container;
  // Lengths are stored in metres and read as millimetres in a text: 0.1 becomes "100mm".
  const QORINzkParm_var length = factory->CreateLength("L", 0.1);
  const QORINzkParm_var name = factory->CreateString("Name", "shaft");
  const QORINzkParm_var output = factory->CreateString("Text", "");

  QORUnicodeString Text() const { return output->GetValue()->AsString(); }
};

TEST_F(FormulaTest, BodiesAreReadAndWrittenBack) {
  const struct {
    const char* body;
    const char* result;  // null: refused
    // What GetBody(false) gives back: names become numbers and the blanks between the parts go, so
    // "" + `L` + `Name` returns as ""+a1+a2.
    const char* written;
  } cases[] = {
      {R"("Length "+a1+" of "+a2)", "Length 100mm of shaft", R"("Length "+a1+" of "+a2)"},
      {R"(a2+a1)", "shaft100mm", R"(a2+a1)"},
      {R"("" + `L` + `Name`)", "100mmshaft", R"(""+a1+a2)"},
      {R"("say \"a1\" \\ a+b")", R"(say "a1" \ a+b)", R"("say \"a1\" \\ a+b")"},
      {R"(a3)", nullptr, nullptr},
      {R"(a0)", nullptr, nullptr},
      {R"(a99999999999)", nullptr, nullptr},
      {R"(`Nobody`)", nullptr, nullptr},
      {R"("open)", nullptr, nullptr},
      {R"("open\")", nullptr, nullptr},
      {R"(a1+)", nullptr, nullptr},
      {R"(a1 a2)", nullptr, nullptr},
      {R"()", nullptr, nullptr},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.body);
    // A known text beforehand tells a refused body, which must leave it alone, from one that wrote
    // something.
    output->Valuate("before");
    const QORINzkRelation_var relation = factory->CreateFormula("F", output, {length, name}, each.body);
    EXPECT_EQ(static_cast<bool>(relation), each.result != nullptr);
    EXPECT_STREQ(Text().ConvertToChar(), each.result ? each.result : "before");
    if (relation) {
      EXPECT_STREQ(relation->GetBody(false).ConvertToChar(), each.written);
      // An output takes one formula at a time, so the next row would be refused if this one
      // stayed.
      QORDeleteFeature(relation);
    }
  }
  QORListValQORBaseUnknown_var left;
  container->ListMembers("QORINzkRelation", left);
  EXPECT_EQ(left.Size(), 0) << "a refused formula leaves nothing behind";
}

TEST_F(FormulaTest, TheOutputFollowsItsInputsAndIsReadOnly) {
  const QORINzkRelation_var relation = factory->CreateFormula("F", output, {name}, "a1+\"!\"");
  EXPECT_TRUE(output->IsReadOnly());
  EXPECT_EQ(output->Valuate("mine"), E_FAIL);
  EXPECT_FALSE(factory->CreateFormula("G", output, {name}, "a1")) << "one formula drives it already";
  name->Valuate("hub");
  EXPECT_EQ(Text(), "hub!");

  // With mode 0 the formula stops following: name already says "rim", but the output keeps "hub!"
  // until Evaluate is called.
  relation->SetUpdateMode(0);
  name->Valuate("rim");
  EXPECT_EQ(Text(), "hub!");
  EXPECT_EQ(relation->Evaluate(), S_OK);
  EXPECT_EQ(Text(), "rim!");

  // Removing the formula also lifts the write protection that it had put on its output.
  QORDeleteFeature(relation);
  EXPECT_FALSE(output->IsReadOnly());
  EXPECT_EQ(output->Valuate("mine"), S_OK);
}

TEST_F(FormulaTest, RenamedInputsShowTheirNewName) {
  const QORINzkRelation_var relation = factory->CreateFormula("F", output, {name, length}, "a1+\" \"+a2");
  QORFeature::Of(name)->SetName("Part name");
  // With true the body shows the present names in back quotes; with false it shows the numbers,
  // which a new name does not touch.
  EXPECT_EQ(relation->GetBody(true), "`Part name`+\" \"+`L`");
  EXPECT_EQ(relation->GetBody(false), "a1+\" \"+a2");
  EXPECT_EQ(relation->GetContext(), container);
  QORListValQORBaseUnknown_var inputs;
  relation->GetParameters(inputs);
  ASSERT_EQ(inputs.Size(), 2);
  // The list counts from 1, so this is the second input, the one that a2 stands for.
  EXPECT_EQ(inputs[2], length);
}

TEST_F(FormulaTest, ALostInputKeepsItsLastTextWhileOthersAreFollowed) {
  const QORINzkRelation_var relation = factory->CreateFormula("F", output, {name, length}, "a1+a2");
  QORDeleteFeature(name);
  QORDocument* const document = QORILinkableObject_var(container)->GetDocument();
  // After closing and loading, "shaft" can no longer come from the deleted parameter. The formula
  // must have kept that text with the document.
  document->Close();
  document->Load();
  length->Valuate(0.2);
  EXPECT_EQ(Text(), "shaft200mm");
  // The output has been written with the kept text, yet the result still reports that an input is
  // missing.
  EXPECT_EQ(relation->Evaluate(), E_FAIL);
  EXPECT_EQ(relation->GetBody(true), "`Name`+`L`") << "still tells what is missing";
  // Modify replaces the inputs together with the body: length was a2 and is a1 from here on. That
  // is why "a2" is refused below.
  EXPECT_EQ(relation->Modify({length}, "\"l=\"+a1"), S_OK);
  EXPECT_EQ(Text(), "l=200mm");
  EXPECT_EQ(relation->Modify({length}, "a2"), E_INVALIDARG);
  length->Valuate(0.3);
  EXPECT_EQ(Text(), "l=300mm") << "a refused body leaves the old one";
}

// They would never come to rest, and make a text longer with each update.
TEST_F(FormulaTest, CyclesAreRefused) {
  EXPECT_FALSE(factory->CreateFormula("Own", name, {name}, "a1+\"b\""));
  const QORINzkParm_var other = factory->CreateString("Other", "before");
  ASSERT_TRUE(factory->CreateFormula("F", output, {other}, "a1+\"!\""));
  // The output already reads other, so this formula would close a ring over two formulas, not
  // directly as with "Own".
  EXPECT_FALSE(factory->CreateFormula("G", other, {name, output}, "a1+a2"));
  const QORINzkRelation_var relation = factory->CreateFormula("G", other, {name}, "a1");
  ASSERT_TRUE(relation);
  // The same ring must not come in through a change of inputs either. The refused change leaves G
  // reading name, as the two texts below show.
  EXPECT_EQ(relation->Modify({output}, "a1"), E_INVALIDARG);
  EXPECT_EQ(other->GetText(), "shaft");
  EXPECT_EQ(Text(), "shaft!");
}

TEST_F(FormulaTest, NumbersFollowNumbersOfTheirKind) {
  const QORINzkParm_var copy = factory->CreateLength("Copy", 0);
  EXPECT_FALSE(factory->CreateFormula("F", copy, {name}, "a1"));
  // A plus joins texts, as "shaft100mm" in the first test shows, so even two lengths do not add up
  // to a length.
  EXPECT_FALSE(factory->CreateFormula("F", copy, {length}, "a1+a1"));
  const QORINzkRelation_var relation = factory->CreateFormula("F", copy, {length}, "a1");
  ASSERT_TRUE(relation);
  EXPECT_EQ(relation->Modify({name}, "a1"), E_FAIL) << "refused without a trace";
  // Shows that the refused Modify left the old input in place: the copy still follows length.
  length->Valuate(0.25);
  EXPECT_EQ(copy->GetValue()->AsReal(), 0.25);
}

TEST_F(FormulaTest, ACopiedTextFindsItsParametersInTheNewDrawing) {
  const QORISpecObject_var subText = Create("DrwSubText");
  // Parameter and formula hang on the sub text as attributes, and copying the sub text brings a
  // copy of both.
  subText->GetAttribute("TextString")->SetSpecObject(output);
  const QORINzkRelation_var relation = factory->CreateFormula("LittFormula", output, {name, length}, "a1+a2");
  subText->GetAttribute("TextFormula")->SetSpecObject(relation);

  const QORIContainer_var target = AddDocument("QORDrawing", "other drawing");
  const QORINzkParm_var targetName = QORINzkParmFactory_var(target)->CreateString("Name", "wheel");
  const QORISpecObject_var copy = subText->InstanciateForCopy("", target, nullptr);
  const QORINzkParm_var copiedText = copy->GetAttribute("TextString")->GetSpecObject();
  const QORINzkRelation_var copiedFormula = copy->GetAttribute("TextFormula")->GetSpecObject();
  ASSERT_TRUE(copiedText && copiedFormula);
  EXPECT_NE(copiedText, output);

  // Restore looks for the inputs by name in the drawing of the copy. It finds Name, whose text is
  // "wheel", but no L, so that length is still read from the first drawing as 100mm and the answer
  // is S_FALSE, not a failure.
  EXPECT_EQ(QORIParmRestore_var(copiedFormula)->Restore(), S_FALSE) << "there is no L";
  EXPECT_EQ(copiedText->GetText(), "wheel100mm");
  targetName->Valuate("hub");
  EXPECT_EQ(copiedText->GetText(), "hub100mm");
  EXPECT_EQ(Text(), "shaft100mm") << "the original keeps its own";

  // The drawing that L is still read from closes; later the target gets an L.
  QORILinkableObject_var(container)->GetDocument()->Close();
  const QORINzkParm_var targetLength = QORINzkParmFactory_var(target)->CreateLength("L", 0.5);
  // Now both names are found, hence S_OK, and 0.5 from the target's own L replaces the kept 100mm.
  EXPECT_EQ(QORIParmRestore_var(copiedFormula)->Restore(), S_OK);
  EXPECT_EQ(copiedText->GetText(), "hub500mm");
}

// The first step changes the number, but not how it reads. The second is followed outside of any step, as updates are.
TEST_F(FormulaTest, TextsSayWhatUndoHasBroughtBack) {
  const QORINzkRelation_var relation = factory->CreateFormula("F", output, {length}, "a1");
  QORUndoManager::Begin();
  // A billionth of a metre more still reads as "100mm", so the output text does not change within
  // this step. Undo must therefore compute it from the restored length.
  length->Valuate(0.1 + 1e-9);
  QORUndoManager::Commit();
  length->Valuate(0.2);
  EXPECT_EQ(Text(), "200mm");
  QORUndoManager::Undo();
  EXPECT_EQ(Text(), "100mm");
  length->Valuate(0.3);
  // Redo brings back the 0.2 that Undo found, neither the 0.1 + 1e-9 set within the step nor the
  // 0.3 set after it.
  QORUndoManager::Redo();
  EXPECT_EQ(Text(), "200mm");
}

// The input changes outside of any step, as a program does it.
TEST_F(FormulaTest, FollowsWhatHasChangedBeforeItsRemovalWasUndone) {
  const QORINzkRelation_var relation = factory->CreateFormula("F", output, {name}, "a1");
  QORUndoManager::Begin();
  QORDeleteFeature(relation);
  QORUndoManager::Commit();
  name->Valuate("hub");
  // The formula returns to an input that has changed meanwhile, so the output must be computed
  // anew; its old text would be "shaft".
  QORUndoManager::Undo();
  EXPECT_EQ(Text(), "hub");
}

// A lost input goes by the name that it had when the formula had its last result.
TEST_F(FormulaTest, UndoAndRedoLeaveTheNamesOfInputs) {
  const QORINzkRelation_var relation = factory->CreateFormula("F", output, {length}, "a1");
  QORUndoManager::Begin();
  // The value changes before the name does, so the last result dates from the time when the input
  // was still called L.
  length->Valuate(0.2);
  QORFeature::Of(length)->SetName("Renamed");
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  QORUndoManager::Redo();
  QORDeleteFeature(length);
  // If undo or redo counted as a new result, this would read `Renamed`.
  EXPECT_EQ(relation->GetBody(true), "`L`");
}

// A drawing that follows the width of a conveyor, and a width that is driven from another drawing.
TEST_F(FormulaTest, FollowsWhatHasChangedWhileOneOfTwoDocumentsWasClosed) {
  const QORIContainer_var other = AddDocument("QORDrawing", "other drawing");
  const QORINzkParmFactory_var otherFactory = other;
  const QORINzkParm_var follower = otherFactory->CreateLength("Follower", 0),
                        driven = otherFactory->CreateLength("Driven", 0);
  const QORINzkRelation_var relation = otherFactory->CreateFormula("F", follower, {length}, "a1");
  // F lives in the drawing of its output and G in the drawing of its input. Closing one document
  // thus takes away the formula in one case and the output in the other.
  ASSERT_TRUE(relation && factory->CreateFormula("G", driven, {length}, "a1"));
  QORDocument* const document = QORILinkableObject_var(container)->GetDocument();
  QORDocument* const otherDocument = QORILinkableObject_var(other)->GetDocument();
  // An input whose document is closed must not count as lost, so this is checked along with both
  // values.
  const auto expect = [&](double metres) {
    EXPECT_EQ(follower->GetValue()->AsReal(), metres);
    EXPECT_EQ(driven->GetValue()->AsReal(), metres);
    EXPECT_FALSE(QORNzk_HasLostParameter(relation));
  };
  otherDocument->Close();
  length->Valuate(0.2);
  // Nothing changes length after this, so loading alone has to make both outputs catch up with
  // 0.2.
  otherDocument->Load();
  expect(0.2);

  otherDocument->Close();
  length->Valuate(0.3);
  document->Close();
  otherDocument->Load();
  // The document of length closed after it was set to 0.3, so both outputs stay at the last value
  // they took.
  expect(0.2);
  document->Load();
  expect(0.3);

  QORDeleteFeature(length);
  // Deleting the input makes it lost, which closing its document did not.
  EXPECT_TRUE(QORNzk_HasLostParameter(relation));
}

// The number of bars in a drawing, and their steel, which their part tells.
class FormulaOfBars : public FormulaTest {
 protected:
  const QORIContainer_var part = AddDocument("QORPart", "bar");
  QORDocument* const document = QORILinkableObject_var(part)->GetDocument();
  const QORINzkParm_var steel = QORINzkParmFactory_var(part)->CreateString("Steel", "B500A"),
                        count = factory->CreateInteger("Count", 12);
  const QORINzkRelation_var relation = factory->CreateFormula("F", output, {count, steel}, "a1+\" bars \"+a2");
};

TEST_F(FormulaOfBars, FollowsOneOfItsInputsWhileTheOtherOneIsClosed) {
  steel->Valuate("B500B");
  document->Close();
  count->Valuate(14);
  EXPECT_EQ(Text(), "14 bars B500B");
  // The new result must come from the kept text of the steel; computing it must not load the
  // closed document again.
  EXPECT_TRUE(document->IsNull());
  document->Load();
  steel->Valuate("B550B");
  EXPECT_EQ(Text(), "14 bars B550B");
}

// The steel was changed while the drawing was closed, read from the file of its part, and deleted.
TEST_F(FormulaOfBars, GoesOnSayingWhatALostInputSaidWhileItsDocumentWasClosed) {
  QORDocument* const drawing = QORILinkableObject_var(container)->GetDocument();
  drawing->Close();
  // The formula is closed with its drawing and cannot see this change. It last had "B500A", and
  // the part closes before the drawing is loaded again.
  steel->Valuate("B500B");
  document->Close();
  drawing->Load();
  count->Valuate(13);
  EXPECT_EQ(Text(), "13 bars B500B");
  document->Load();
  QORDeleteFeature(steel);
  // The steel is deleted now, so "B500B" can only come from what the formula kept, and that must
  // be the newer text, not the "B500A" it started with.
  count->Valuate(14);
  EXPECT_EQ(Text(), "14 bars B500B");
}
