// What the contract itself promises: its text properties copy between objects of different kinds, and a derived
// interface is found under its base.
#include <gtest/gtest.h>

#include "host/drawing/records.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "interfaces/legacy.h"
#include "interfaces/lifecycle.h"
#include "interfaces/pictures.h"
#include "interfaces/text.h"

// Has a font, a size, one line through, under or over its text, as most annotations do, and a wrapping width.
class TestTextProperties : public QORDrwExtITextProperties {
  // Belongs to the type name "TestText", which is declared further down and which TestText gives
  // as its own.
  QOR_CLASS(TestTextProperties, QORBaseUnknown, QORInterfaceExtension, "TestText")
 public:
  HRESULT GetFontName(QORUnicodeString& name) override { return name = fontName, S_OK; }
  // A new font drops bold, so a copy has to set the font name before bold. In the other order the
  // target would end up with bold at 0.
  HRESULT SetFontName(const QORUnicodeString& name) override { return fontName = name, bold = 0, S_OK; }
  // Answers with a code other than S_OK although the size is valid. A copy that took nothing but
  // S_OK would leave the size out.
  HRESULT GetFontSize(double& size) override { return size = fontSize, S_DEFAULTED; }
  // Sizes below 0.2 are refused and the old size stays.
  HRESULT SetFontSize(const double& size) override { return size < 0.2 ? E_INVALIDARG : (fontSize = size, S_OK); }
  HRESULT GetBold(unsigned char& on) override { return on = bold, S_OK; }
  HRESULT SetBold(const unsigned char& on) override { return bold = on, S_OK; }
  // One number holds the line: 1 under, 2 through, 3 over, 0 none. Setting one replaces the
  // others, and switching one off clears whichever was on. After SetUnderline(1), a SetOverline(0)
  // leaves no line at all, so a copy must switch off first and switch on last.
  HRESULT GetUnderline(unsigned char& on) override { return on = scoring == 1, S_OK; }
  HRESULT SetUnderline(const unsigned char& on) override { return scoring = on ? 1 : 0, S_OK; }
  HRESULT GetStrikeThru(unsigned char& on) override { return on = scoring == 2, S_OK; }
  HRESULT SetStrikeThru(const unsigned char& on) override { return scoring = on ? 2 : 0, S_OK; }
  HRESULT GetOverline(unsigned char& on) override { return on = scoring == 3, S_OK; }
  HRESULT SetOverline(const unsigned char& on) override { return scoring = on ? 3 : 0, S_OK; }
  HRESULT IsWrapped(QORDrwWrappingMode& mode) override { return mode = wrapping, S_OK; }
  HRESULT GetWrappingWidth(double& width) override { return width = wrappingWidth, S_OK; }
  // Mode and width are taken together, so a copy needs both from the source before it calls this.
  HRESULT SetWrappingWidth(const QORDrwWrappingMode& mode, const double& width) override {
    return wrapping = mode, wrappingWidth = width, S_OK;
  }

  QORUnicodeString fontName = "Sans";
  double fontSize = 3.5;
  unsigned char bold = 0;
  int scoring = 0;
  QORDrwWrappingMode wrapping = WrapOff;
  double wrappingWidth = 0.0;
};
QOR_BOA(TestTextProperties, QORIDrwTextProperties)

namespace {

// Held in a variable so that the declaration runs during static initialisation, before a test
// makes its first TestText.
const bool typeDeclared = QORMetaClass::DeclareLateType("TestText", "QORBaseUnknown") != nullptr;

class TestText : public QORImplements<> {
 public:
  // Looked up by name at each call, since the type is declared at run time.
  QORMetaClass* GetMetaObject() const override { return QORMetaClass::LateType("TestText"); }
};

TEST(TextProperties, CopyEveryPropertyThatBothSidesHave) {
  const auto source = QORBaseUnknown_var::Adopt(new TestText);
  const auto target = QORBaseUnknown_var::Adopt(new TestText);
  auto* from = QORExtensionOf<TestTextProperties>(source);
  auto* to = QORExtensionOf<TestTextProperties>(target);
  // These values all differ from the defaults of the target, so one that was not copied shows up
  // below.
  from->fontName = "Serif";
  from->fontSize = 7.0;
  from->bold = 1;
  from->wrapping = WrapOn;
  from->wrappingWidth = 40.0;

  for (const int scoring : {0, 1, 2, 3}) {
    from->scoring = scoring;
    // The target starts each round with a line through its text: for 0 it has to be cleared, for 1
    // and 3 replaced, and for 2 kept.
    to->scoring = 2;
    EXPECT_EQ(to->SetValue(source), S_OK);
    EXPECT_EQ(to->scoring, scoring);
    // Source and target share one state here. Reading a flag and writing it at once would lose the
    // line: with scoring 1, writing underline on and then strike-through off leaves 0. The flags
    // have to be read before the first is written.
    EXPECT_EQ(to->SetValue(target), S_OK) << "from itself, as one of many that get its look";
    EXPECT_EQ(to->scoring, scoring);
  }
  EXPECT_EQ(to->fontName, "Serif");
  EXPECT_EQ(to->fontSize, 7.0);
  EXPECT_EQ(to->bold, 1);
  EXPECT_EQ(to->wrapping, WrapOn);
  EXPECT_EQ(to->wrappingWidth, 40.0);

  from->fontSize = 0.1;  // refused: the rest is copied all the same
  from->wrappingWidth = 50.0;
  // The result is S_OK even though the size 0.1 was refused, and the width, which differs from the
  // one copied before, still arrives.
  EXPECT_EQ(to->SetValue(source), S_OK);
  EXPECT_EQ(to->fontSize, 7.0);
  EXPECT_EQ(to->wrappingWidth, 50.0);

  // No source at all is an error, unlike a single property that can't be copied.
  EXPECT_EQ(to->SetValue(NULL_var), E_INVALIDARG);
}

TEST(TextProperties, DeclineWhatAKindDoesNotHave) {
  const auto text = QORBaseUnknown_var::Adopt(new TestText);
  const QORIDrwTextProperties_var properties(text);
  int fill = 7;
  // The extension doesn't override the frame fill, so the answer comes from its base, which also
  // leaves the argument alone.
  EXPECT_EQ(properties->GetFrameFill(fill), E_NOTIMPL);
  EXPECT_EQ(fill, 7);
  EXPECT_EQ(properties->SetFrameFill(1), E_NOTIMPL);
}

TEST(ReservedOperations, AnswerWithoutBeingImplemented) {
  // Defines just the two listing operations; the reserved ones get their answers from what it
  // derives from.
  class Editor : public QORImplements<QORIDrwAnnotationEditor> {
    HRESULT ListFirstCodes(QORBaseUnknown*, QORRawCollint&) override { return S_OK; }
    HRESULT ListSecondCodes(QORBaseUnknown*, QORRawCollint&) override { return S_OK; }
  };
  const auto editor = QORIDrwAnnotationEditor_var::Adopt(new Editor);
  EXPECT_TRUE(editor->Reserved1() && editor->Reserved2());
  EXPECT_FALSE(editor->Reserved5() || editor->Reserved6());

  class Element : public QORImplements<QORICstElement> {};
  const auto element = QORICstElement_var::Adopt(new Element);
  // The bitwise product is 3 only if each of the three answers has both of its lowest bits set.
  EXPECT_EQ(element->Reserved1() & element->Reserved2() & element->Reserved3(), 3);
}

// Other applications ask for these by number.
TEST(Identifiers, StayAsTheyWerePublished) {
  // Pairs the identifier in the headers with its text form. The right-hand side is what others
  // already hold, so a row that fails calls for a change in the header and not here.
  const struct {
    IID identifier;
    const char* published;
  } interfaces[] = {
      {QORI2DAssocSelection::ClassId(), "{55D5B3B2-C46E-4112-984E-04B5842E12A9}"},
      {QORIAnnCalloutProperties::ClassId(), "{71333CBA-531E-4CDB-BD38-9634D3EEBEC3}"},
      {QORIAnnCalloutTextEditor::ClassId(), "{89DDA907-9D9F-4170-B02D-48BCFC04D74C}"},
      {QORIAnnComponentFormattedValues::ClassId(), "{70381290-0091-4F0A-900E-5A1352E94B3B}"},
      {QORIAnnDeletionObservable::ClassId(), "{C7CD111C-6E54-4F73-807F-6DA83A8BEBF1}"},
      {QORIAnnDimensionLineForeshortened::ClassId(), "{9E7A094B-F9F8-43E0-ADB8-3420B9C689BA}"},
      {QORIAnnDimensionLineForeshortenedEditor::ClassId(), "{2B993DF6-A935-4F86-AFF9-0C789E6AC170}"},
      {QORIAnnDimensionValueEditor::ClassId(), "{03F38452-F128-4284-A021-F17C00DF5BAE}"},
      {QORIAnnForeshortenedBeginingPointReference::ClassId(), "{97B436A0-FC4F-4ABC-9F15-790C1E8DAF51}"},
      {QORIAnnFormattedValue::ClassId(), "{55270AD9-98BC-4E6E-88E9-81453C32D572}"},
      {QORIAnnImageStreamEditor::ClassId(), "{BA97818A-B00F-40B7-890E-AE08F038EE74}"},
      {QORIAnnIsolate::ClassId(), "{3A87FE53-7D74-4298-A63B-F75FCC110EF8}"},
      {QORIAnnLeadersAnchor::ClassId(), "{9CF0DCEC-32B9-48C4-9AF7-0EAD3D5A486D}"},
      {QORIAnnModificationObservable::ClassId(), "{40D07D80-E6C4-4F5D-BE14-DDC40B38869A}"},
      {QORIAnnNumericalDescription::ClassId(), "{8959D231-1B38-4E1B-B5A4-8913EE433C52}"},
      {QORIAnnObserver::ClassId(), "{C1500CCC-BC07-4DFD-89F6-36D71E1CD7C3}"},
      {QORIAnnProperties::ClassId(), "{9D3B9117-328E-4AAE-8FEB-5D2154B8FCDA}"},
      {QORIAnnSelectionSetFacade::ClassId(), "{729606F7-0DCD-4D89-B45E-6DE36E6B8EF2}"},
      {QORIDrwConnectorAccess::ClassId(), "{F8DFA32E-1A61-4672-B328-806A607C93E7}"},
      {QORIDrwConnectorBaseAccess::ClassId(), "{ABFB237F-BCA6-4B64-9021-F316D05FEDAB}"},
      {QORIDrwConnectorTechResReconciliation::ClassId(), "{A421E0A4-9125-45C5-A1FD-D8FDD3CFBA8C}"},
      {QORIDrwDimClipping::ClassId(), "{EEA22B8C-3E45-47E6-9625-4326D64D58D9}"},
      {QORIDrwDimDimensionMdlLocal::ClassId(), "{D685F47B-5A84-41DE-A442-3194A1BD09B8}"},
      {QORIDrwDimLineUp::ClassId(), "{DEF2BF06-D8D5-4337-8F55-7B4648EBDD4E}"},
      {QORIDrwDimSystemMdl::ClassId(), "{2B1D5D95-5EF4-422D-8FA6-DFF4EDD92CF0}"},
      {QORIYqDimensionSystem::ClassId(), "{2B553FD3-8343-4F5C-A6C8-4EBEA6E97A1D}"},
  };
  // The text is added to the message because the comparison itself yields no more than true or
  // false.
  for (const auto& [identifier, published] : interfaces) EXPECT_TRUE(identifier == IID(published)) << published;
}

TEST(DerivedInterface, IsFoundUnderItsBase) {
  const auto text = QORBaseUnknown_var::Adopt(new TestText);
  // The class is tied to QORIDrwTextProperties alone, yet the object is asked for the base
  // interface.
  const QORIDrwProperties_var properties(text);
  ASSERT_TRUE(properties);
  // Refresh isn't overridden, so E_NOTIMPL shows that the call went through the handle and reached
  // the base.
  EXPECT_EQ(properties->Refresh(1), E_NOTIMPL);
}

}  // namespace
