// What the sheet shows of an annotation is what was written.
#include "host/legacy/text_drawing.h"
#include "tests/kinds/annotation.h"

namespace {

// Builds annotations and compares the text pieces that are drawn with the string that was written,
// for special signs, other scripts and a long line. ShowDrawn joins the pieces in their order
// without a separator, so a text may be split into several pieces and still match.
class ShownTextTest : public KindsTest {
 protected:
  static std::string ShowDrawn(const QORISpecObject_var& annotation) {
    std::string drawn;
    for (const LegacyTextPiece& piece : GetElement(annotation)->Draw().texts) drawn += piece.text.ConvertToChar();
    return drawn;
  }
};

TEST_F(ShownTextTest, ShowsEveryCharacter) {
  for (const char* text : {"10 ±0,5", "45°", "5 µm", "⌀8 ↧12", "αβγ", "面取り", "½ × ²"})
    for (const char* type : {"DrwSimpleText", "DrwBalloon", "DrwDatumFeature", "DrwDatumTarget", "DrwRough"}) {
      const QORISpecObject_var annotation = Make(type, {text, "", "", "", "", ""});
      annotation->Build();
      EXPECT_EQ(ShowDrawn(annotation), text) << type;
    }
}

TEST_F(ShownTextTest, ShowsLongLinesToTheirEnd) {
  std::string text;
  // In UTF-8 this character takes three bytes, so 50 of them make 150.
  for (int i = 0; i < 50; ++i) text += "面";
  const QORISpecObject_var note = Make("DrwSimpleText", {text.c_str()});
  note->Build();
  EXPECT_EQ(ShowDrawn(note), text);
}

}  // namespace
