// What the contract itself promises: its text properties copy between objects of different kinds, and a derived
// interface is found under its base.
#include <gtest/gtest.h>

#include "host/drawing/records.h"
#include "interfaces/text.h"

// Has a font, a size, one line through, under or over its text, as most annotations do, and a wrapping width.
class TestTextProperties : public QORDrwExtITextProperties {
  QOR_CLASS(TestTextProperties, QORBaseUnknown, QORInterfaceExtension, "TestText")
 public:
  HRESULT GetFontName(QORUnicodeString& name) override { return name = fontName, S_OK; }
  HRESULT SetFontName(const QORUnicodeString& name) override { return fontName = name, bold = 0, S_OK; }
  HRESULT GetFontSize(double& size) override { return size = fontSize, S_DEFAULTED; }
  HRESULT SetFontSize(const double& size) override { return size < 0.2 ? E_INVALIDARG : (fontSize = size, S_OK); }
  HRESULT GetBold(unsigned char& on) override { return on = bold, S_OK; }
  HRESULT SetBold(const unsigned char& on) override { return bold = on, S_OK; }
  HRESULT GetUnderline(unsigned char& on) override { return on = scoring == 1, S_OK; }
  HRESULT SetUnderline(const unsigned char& on) override { return scoring = on ? 1 : 0, S_OK; }
  HRESULT GetStrikeThru(unsigned char& on) override { return on = scoring == 2, S_OK; }
  HRESULT SetStrikeThru(const unsigned char& on) override { return scoring = on ? 2 : 0, S_OK; }
  HRESULT GetOverline(unsigned char& on) override { return on = scoring == 3, S_OK; }
  HRESULT SetOverline(const unsigned char& on) override { return scoring = on ? 3 : 0, S_OK; }
  HRESULT IsWrapped(QORDrwWrappingMode& mode) override { return mode = wrapping, S_OK; }
  HRESULT GetWrappingWidth(double& width) override { return width = wrappingWidth, S_OK; }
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

const bool typeDeclared = QORMetaClass::DeclareLateType("TestText", "QORBaseUnknown") != nullptr;

class TestText : public QORImplements<> {
 public:
  QORMetaClass* GetMetaObject() const override { return QORMetaClass::LateType("TestText"); }
};

TEST(TextProperties, CopyEveryPropertyThatBothSidesHave) {
  const auto source = QORBaseUnknown_var::Adopt(new TestText);
  const auto target = QORBaseUnknown_var::Adopt(new TestText);
  auto* from = QORExtensionOf<TestTextProperties>(source);
  auto* to = QORExtensionOf<TestTextProperties>(target);
  from->fontName = "Serif";
  from->fontSize = 7.0;
  from->bold = 1;
  from->wrapping = WrapOn;
  from->wrappingWidth = 40.0;

  for (const int scoring : {0, 1, 2, 3}) {
    from->scoring = scoring;
    to->scoring = 2;
    EXPECT_EQ(to->SetValue(source), S_OK);
    EXPECT_EQ(to->scoring, scoring);
  }
  EXPECT_EQ(to->fontName, "Serif");
  EXPECT_EQ(to->fontSize, 7.0);
  EXPECT_EQ(to->bold, 1);
  EXPECT_EQ(to->wrapping, WrapOn);
  EXPECT_EQ(to->wrappingWidth, 40.0);

  from->fontSize = 0.1;  // refused: the rest is copied all the same
  from->wrappingWidth = 50.0;
  EXPECT_EQ(to->SetValue(source), S_OK);
  EXPECT_EQ(to->fontSize, 7.0);
  EXPECT_EQ(to->wrappingWidth, 50.0);

  EXPECT_EQ(to->SetValue(NULL_var), E_INVALIDARG);
}

TEST(TextProperties, DeclineWhatAKindDoesNotHave) {
  const auto text = QORBaseUnknown_var::Adopt(new TestText);
  const QORIDrwTextProperties_var properties(text);
  int fill = 7;
  EXPECT_EQ(properties->GetFrameFill(fill), E_NOTIMPL);
  EXPECT_EQ(fill, 7);
  EXPECT_EQ(properties->SetFrameFill(1), E_NOTIMPL);
}

TEST(DerivedInterface, IsFoundUnderItsBase) {
  const auto text = QORBaseUnknown_var::Adopt(new TestText);
  const QORIDrwProperties_var properties(text);
  ASSERT_TRUE(properties);
  EXPECT_EQ(properties->Refresh(1), E_NOTIMPL);
}

}  // namespace
