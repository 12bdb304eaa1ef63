// The life of legacy elements: numbers, links, copies, closing and loading.
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

#include "host/drawing/drawing.h"
#include "host/features/feature_types.h"
#include "host/legacy/text.h"
#include "host/runtime/system.h"

namespace {

// Sets up a document with a feature container and a legacy container made for it, and follows
// legacy elements through their life. Elements are reached by place, by number or through their
// plug, and annotations link to the plug. The tests drop links, close and load the document, copy
// elements between drawings, and feed damaged bytes to the loader. Pointers to elements are
// fetched again after loading, since closing empties the handles that led to them.
struct Drawing {
  explicit Drawing(const char* name) : document(QORDocument::Create("QORDrawing", name)) {
    container = QORIContainer_var::Adopt(new QORFeatureContainer("QORDrwCont", document));
    document->AddContainer(container);
    legacyObject = QORIContainer_var::Adopt(LegacyContainer::Make(container));
  }
  // Looked up at each call, because the handle outlasts closing and loading while the element
  // behind it does not stay reachable.
  LegacyContainer* Legacy() const { return QORExtensionOf<LegacyContainer>(legacyObject); }
  LegacyText* NewText(const char* text) const {
    LegacyText* const made = Legacy()->AddText(LegacyText::Text);
    // The angle 0.5 is what the storage test expects to read back.
    made->Place(1, 2, 0.5);
    made->AddText(text, static_cast<int>(std::strlen(text)));
    return made;
  }

  QORDocument* document;
  QORIContainer_var container, legacyObject;
};

// An annotation that links its legacy element.
QORISpecAttribute_var NewLink(const Drawing& drawing, const char* type) {
  const QORISpecObject_var annotation = QORFeatureCatalog::Create(type, drawing.container);
  return annotation->GetAttribute("JeleYqElt");
}
// Goes through the link to the element as it is now, which is how a test finds it again after
// loading.
QORILinkableObject_var Target(const QORISpecAttribute_var& link) {
  QORILinkableObject_var target;
  link->GetLinkable(0, target);
  return target;
}

TEST(LegacyElements, AreReachedByNumberAndPlug) {
  const Drawing drawing("Numbers");
  LegacyText* const first = drawing.NewText("first");
  LegacyText* const second = drawing.NewText("second");
  // Numbers rise in the order of making. They are not places: Entity counts from 1 within the
  // container.
  EXPECT_LT(first->GetJele(), second->GetJele());
  EXPECT_EQ(second, drawing.Legacy()->Entity(2));
  EXPECT_EQ(first, first->IsOfModel()->EntityFromJele(first->GetJele()));
  EXPECT_EQ(first, GetTrivexEntity(first->GetPlug()));
  EXPECT_TRUE(first->GetPlug()->IsAKindOf("QOR_98_1"));
  EXPECT_EQ(drawing.Legacy(), GetTrivexEntity(drawing.legacyObject));
  // A feature container is no legacy element, so the lookup gives null.
  EXPECT_EQ(nullptr, GetTrivexEntity(drawing.container));
  EXPECT_EQ(drawing.Legacy()->IsOfModel(), TrivexModel::GetModelFromMnum(first->IsOfModel()->GetMnum()));
}

TEST(LegacyElements, GoWithTheirLastLink) {
  const Drawing drawing("Links");
  LegacyText* const text = drawing.NewText("text");
  // Holding the plug lets the test ask it about its element after that is gone.
  const QORVar<TrivexPlug> plug = text->GetPlug();
  const QORISpecAttribute_var link = NewLink(drawing, "DrwSimpleText"), other = NewLink(drawing, "DrwSimpleText");
  link->SetLinkable(QORILinkableObject_var(plug));
  other->SetLinkable(QORILinkableObject_var(plug));
  // The other link still holds the element, so it stays. When that one is unset too, the element
  // leaves the container, its plug is emptied and its number becomes 0.
  link->Unset();
  EXPECT_EQ(text, plug->GetEntity());
  other->Unset();
  EXPECT_EQ(nullptr, plug->GetEntity());
  EXPECT_EQ(1, plug->IsNull());
  EXPECT_EQ(0, text->GetJele());
  EXPECT_EQ(0, drawing.Legacy()->Count());
}

TEST(LegacyElements, StayWhenABrokenAnnotationLeavesThem) {
  const Drawing drawing("Broken");
  const TrivexEntity* const system = drawing.Legacy()->AddDimensionSystem();
  // The type of the annotation decides: unsetting a link of DrwAnnBroken leaves the element in
  // place, unlike one of DrwSimpleText.
  const QORISpecAttribute_var link = NewLink(drawing, "DrwAnnBroken");
  link->SetLinkable(QORILinkableObject_var(system->GetPlug()));
  link->Unset();
  EXPECT_EQ(1, drawing.Legacy()->Count());
  // Removal through the plug still works for an element that no link holds.
  LifeCycleObject_var(system->GetPlug())->remove(1);
  EXPECT_EQ(0, drawing.Legacy()->Count());
}

TEST(LegacyElements, SurviveClosingAndLoading) {
  const Drawing drawing("Storage");
  drawing.Legacy()->Standard()->Select("JIS");
  // Must stand before the text is made, which takes this version and has to keep it through
  // storage.
  const YqTextGpVersionner version(62110);
  LegacyText* const text = drawing.NewText("kept");
  text->SetLeader(1, 2, {{1, 1}, {2, 3}}, 5, {0, 1}, {4, 1});
  const int number = text->GetJele();
  const int containerNumber = drawing.Legacy()->GetJele();
  // The highest number given so far. Its element is removed before closing, so after loading no
  // element is left to show that the number was used.
  const int lastNumber = drawing.Legacy()->AddDimensionSystem()->GetJele();
  const QORISpecAttribute_var link = NewLink(drawing, "DrwSimpleText");
  link->SetLinkable(QORILinkableObject_var(text->GetPlug()));
  // The text is at place 1, so place 2 is the dimension system.
  drawing.Legacy()->Remove(drawing.Legacy()->Entity(2));

  drawing.document->Close();
  EXPECT_EQ(nullptr, GetTrivexEntity(drawing.legacyObject));
  drawing.document->Load();

  EXPECT_EQ(containerNumber, drawing.Legacy()->GetJele());
  // The link was set before closing and must lead to the loaded element, known by its old number.
  const QORILinkableObject_var target = Target(link);
  TrivexEntity* const entity = GetTrivexEntity(target);
  ASSERT_NE(nullptr, entity);
  EXPECT_EQ(number, entity->GetJele());
  const LegacyText& loaded = *entity->AsText();
  EXPECT_EQ(62110, loaded.GetVersion());
  EXPECT_EQ("kept", loaded.Segments().at(0).bytes);
  EXPECT_EQ(5, loaded.Leaders().at(0).anchor);
  EXPECT_EQ(3, loaded.Leaders().at(0).points.at(1).y);
  double x, y, angle;
  loaded.Position(x, y, angle);
  EXPECT_EQ(0.5, angle);
  char name[16];
  drawing.Legacy()->Standard()->Read("UNMSTD  ", LegacyText16, 1, name);
  // The name is compared by its first three characters, since the buffer is not taken to end in a
  // zero.
  EXPECT_EQ("JIS", std::string(name, 3));
  EXPECT_GT(drawing.NewText("new")->GetJele(), lastNumber);  // numbers are never given twice
}

TEST(LegacyElements, AreRefusedByAClosedContainer) {
  const Drawing drawing("Closed");
  // A counted reference keeps the container object alive over closing, so that it can be called
  // and refuse.
  const QORVar<LegacyContainer> held = drawing.Legacy();
  LegacyText* const text = drawing.NewText("text");
  const QORVar<TrivexPlug> plug = text->GetPlug();
  drawing.document->Close();
  EXPECT_EQ(0, held->GetJele());
  EXPECT_EQ(nullptr, held->AddText(LegacyText::Text));
  // Ignored without an error: the one segment is that from NewText.
  text->AddText("ignored", 7);
  EXPECT_EQ(1u, text->Segments().size());
  EXPECT_EQ(nullptr, text->CopyTo(held));
}

TEST(LegacyElements, AreCopiedBetweenDrawings) {
  const Drawing source("Source"), target("Target");
  LegacyText* const text = source.NewText("copied");
  TrivexEntity* const copy = text->CopyTo(GetTrivexEntity(target.legacyObject));
  ASSERT_NE(nullptr, copy);
  EXPECT_EQ(target.Legacy(), copy->GetContainer());
  EXPECT_NE(text->GetPlug(), copy->GetPlug());
  // Changing the source after copying shows that the copy has characters of its own.
  text->ReplaceText(1, 1, "changed", 7);
  EXPECT_EQ("copied", copy->AsText()->Segments().at(0).bytes);
  EXPECT_EQ(nullptr, text->CopyTo(copy));  // no container
}

TEST(LegacyElements, KeepTheirCharactersInAnotherDrawing) {
  const Drawing source("Source"), target("Target");
  const auto add = [](const Drawing& drawing, const char* name, double height) {
    LegacyGraphism graphism;
    // Copies the full width of the field without looking for the end of the string, so names must
    // be padded with blanks to that width.
    std::copy_n(name, sizeof graphism.Name, graphism.Name);
    graphism.GHAUCA = height;
    return drawing.Legacy()->Standard()->AddGraphism(graphism);
  };
  const auto getHeight = [](const Drawing& drawing, int number) {
    LegacyGraphism graphism;
    // A number without an entry gives -1, which no expected height equals.
    return drawing.Legacy()->Standard()->ReadGraphism(number, graphism) ? graphism.GHAUCA : -1;
  };
  // The target has the same name with height 3. A copy matched by name alone would shrink from 7
  // to 3.
  add(target, "NOTES           ", 3);
  const int number = add(source, "NOTES           ", 7);
  source.Legacy()->Standard()->Write("UGRPRG  ", LegacyInteger, 1, &number);  // for the next text
  LegacyText* const text = source.NewText("tall");
  ASSERT_EQ(text->Segments().at(0).font, number);
  // The second copy meets the entry that the first one brought along, and must get height 7 as
  // well.
  for (int copies = 0; copies < 2; ++copies) {
    const LegacyText* const copy = text->CopyTo(GetTrivexEntity(target.legacyObject))->AsText();
    EXPECT_EQ(getHeight(target, copy->Segments().at(0).font), 7) << "not that of the name";
  }
  EXPECT_EQ(getHeight(source, number), 7);
}

TEST(LegacyContainers, LoadNothingFromDamagedBytes) {
  const Drawing source("Damaged");
  source.NewText("text");
  source.Legacy()->AddDimensionSystem();
  const _SEQUENCE_octet sound = source.Legacy()->Save();
  const auto load = [](const _SEQUENCE_octet& bytes) {
    // Each attempt has a container of its own without an owner, so nothing carries over from one
    // length to the next.
    const QORIContainer_var object = QORIContainer_var::Adopt(LegacyContainer::Make(nullptr));
    LegacyContainer* const target = QORExtensionOf<LegacyContainer>(object);
    const HRESULT result = target->Load(bytes);
    // Even after a refusal the container has a standard to work with.
    EXPECT_TRUE(target->Standard()->Exists());
    // Loading is all or nothing: both elements or none, never the first alone.
    EXPECT_EQ(FAILED(result) ? 0 : 2, target->Count());
    return result;
  };
  EXPECT_EQ(S_OK, load(sound));
  // Cuts after every 37th value of 8 bytes, that is at 0, 296, 592 and so on. Even no bytes at all
  // are refused.
  for (int length = 0; length < sound.length(); length += 8 * 37)
    EXPECT_EQ(E_FAIL, load(_SEQUENCE_octet(length, sound.GetBuffer()))) << length;
  _SEQUENCE_octet twice = sound;  // the second element with the number of the first
  double number;
  // The third value from the end, at 8 bytes each.
  std::memcpy(&number, sound.GetBuffer() + sound.length() - 24, 8);
  --number;
  std::memcpy(&twice[twice.length() - 24], &number, 8);
  EXPECT_EQ(E_FAIL, load(twice));
}

// Whatever one value becomes: the bytes are refused, or give elements that can be worked with and stored again.
TEST(LegacyContainers, BearWhatTheyLoadFromDamagedBytes) {
  const Drawing source("Damaged");
  // Each kind gets characters, a number, a box and a leader, so that damage can hit any of these.
  for (const int kind : {9, 11, 12, 13, 14, 15}) {
    LegacyText* const text = source.Legacy()->AddText(kind);
    text->AddText("AB", 2);
    text->AddNumber(1, 1, 1, true, 3.5);
    text->AddBox(2, 1, 2, 2, 3, "0.1", 3);
    text->SetLeader(1, 1, {{0, 0}, {1, 1}}, 2, {0, 0}, {1, 0});
  }
  const _SEQUENCE_octet stored = source.Legacy()->Save();
  std::vector<double> sound(stored.length() / sizeof(double));
  QORROmxBinaryStream input(stored.GetBuffer(), stored.length());
  // Values are read and later written through the streams, which keeps the byte layout of storage
  // out of the test.
  for (double& value : sound) input.Read(value);

  // Does what a caller might do next: extends texts, measures them and adds a new one. Accepted
  // values must not break this.
  const auto use = [](LegacyContainer& elements) {
    for (int i = 1; i <= elements.Count(); ++i) {
      LegacyText* const text = elements.Entity(i)->AsText();
      if (!text) continue;
      text->AddText(text->Segments().empty() ? 1 : text->Segments().back().line, 1, 1, true, "x", 1);
      QORMathPoint2D points[20];
      int codes[20];
      text->Box(points);
      text->AnchorPoints(points, codes, 20);
    }
    elements.AddText(LegacyText::Text);
  };
  // A negative, a small number that is wrong in many places, both ends of a 32-bit integer, and
  // one far too large to be converted to an integer.
  constexpr double wrongValues[] = {-1, 9, 2147483647, -2147483648.0, 1e300};
  constexpr std::size_t header = 4, textsAtTheEnd = 400;  // between them: the standard
  const Drawing target("Target");
  // Tries values 0 to 3, then jumps to the last 400: of 1000 values, 600 to 999 follow. The jump
  // leads forward only if there are at least 404 values.
  for (std::size_t at = 0; at < sound.size(); at = at + 1 == header ? sound.size() - textsAtTheEnd : at + 1) {
    for (const double wrong : wrongValues) {
      std::vector<double> damaged = sound;
      damaged[at] = wrong;
      QORWOmxBinaryStream output;
      for (const double value : damaged) output.Write(value);
      // A refusal is a good outcome. The same container then takes the next attempt.
      if (FAILED(target.Legacy()->Load(_SEQUENCE_octet(output.GetLength(), output.GetBuffer())))) continue;
      use(*target.Legacy());
      // What was accepted and worked with must also be stored in a form that the loader accepts.
      EXPECT_EQ(target.Legacy()->Load(target.Legacy()->Save()), S_OK) << "value " << at << " was " << wrong;
    }
  }
}

TEST(LegacyContainers, AreNotLostWithOneImpossibleText) {
  const Drawing drawing("Impossible");
  drawing.NewText("sound");
  // A place that is not a number must not cost the container its elements: both are there after
  // loading, and the first has its characters.
  drawing.NewText("impossible")->Place(std::nan(""), 2, 0);
  drawing.document->Close();
  drawing.document->Load();
  ASSERT_EQ(2, drawing.Legacy()->Count());
  EXPECT_EQ("sound", drawing.Legacy()->Entity(1)->AsText()->Segments().at(0).bytes);
}

TEST(LegacyContainers, StandBesideTheirDrawing) {
  // This drawing comes from the drawing services and not from the helper above, to show that they
  // provide the legacy container themselves.
  const QORISpecObject_var drawing = QORDrawingServices::NewDrawing("Drawing");
  const QORIDrwAccessContainer_var access = drawing->GetFeatContainer();
  QORIContainer_var legacy;
  ASSERT_EQ(S_OK, access->GetYqContainer(IID_QORIContainer, reinterpret_cast<void**>(legacy.Receive())));
  EXPECT_TRUE(legacy->IsAKindOf("YqAnndCont"));
  EXPECT_TRUE(QORExtensionOf<LegacyContainer>(legacy)->Standard()->Exists());
  EXPECT_TRUE(access->GetStandardManager());
}

TEST(LegacySelections, TravelAsOneNumber) {
  int kind, subKind, flag;
  // Three different values, so that parts exchanged in packing or unpacking would show.
  DecodeLegacySelection(LegacySelection(4, 3, 1), kind, subKind, flag);
  EXPECT_EQ(4, kind);
  EXPECT_EQ(3, subKind);
  EXPECT_EQ(1, flag);
}

TEST(LegacySymbols, HaveOneByteCodes) {
  // These two need an entry in the table before they have a code. The letter M in the next loop
  // does without.
  for (const char16_t symbol : {u'\u2300', u'\u00B1'}) LegacyTables::AddSymbol(symbol);
  for (const char16_t symbol : {u'M', u'\u2300', u'\u00B1'}) {
    const char code = UnicarToSymbol(symbol);
    EXPECT_EQ(QORUnicodeString(symbol), ReadLegacyCharacters({&code, 1}));
  }
  // Codes of symbols start at 0x80. Where char is signed such a code is negative, so it is
  // compared as unsigned.
  EXPECT_EQ(0x80 + LegacyTables::PlaceOfSymbol(u'\u2300'), static_cast<unsigned char>(UnicarToSymbol(u'\u2300')));
  // A character without a code of one byte becomes a question mark.
  EXPECT_EQ('?', UnicarToSymbol(u'\u4E00'));
}

}  // namespace
