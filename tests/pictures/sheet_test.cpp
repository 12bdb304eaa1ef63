// Pictures show annotations as they are: what is switched off is missing, the others have their colours.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <regex>
#include <sstream>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/thread.h"
#include "host/drawing/visualization.h"
#include "host/features/copy_paste.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/dimension_system/scene.h"
#include "tests/standard_scene.h"
#include "tests/views/plate.h"

class SheetPicture : public DimensionSystemScene {
 protected:
  QORIDrwSimpleText_var Write(QORUnicodeString words) const {
    return QORDrwSimpleTextFactory(scene.view).CreateFeatText(20, 60, JustifyLeft, 5, 1, &words, nullptr);
  }
  bool Shows(const char* part) const {
    QORUpdateContainer(scene.GetContainer());
    return DrawSheet(scene.sheet).find(part) != std::string::npos;
  }
};

TEST_F(SheetPicture, LeavesOutWhatIsInactive) {
  const QORIDrwSimpleText_var note = Write("Q");
  constexpr const char* letter = "&#81;";
  ASSERT_TRUE(Shows(letter));
  ASSERT_EQ(QORIActivate_var(note)->Deactivate(), S_OK);
  EXPECT_FALSE(Shows(letter));
}

TEST_F(SheetPicture, HasTheColourOfAText) {
  const unsigned red = 200, green = 10, blue = 20, opaque = 255;
  ASSERT_EQ(QORIDrwTextProperties_var(Write("Q"))->SetFontColor(red, green, blue, opaque), S_OK);
  EXPECT_TRUE(Shows("rgb(200,10,20)"));
}

TEST_F(SheetPicture, ShowsWhatIsBoldOrItalic) {
  const QORIDrwTextProperties_var note = Write("Q");
  ASSERT_EQ(note->SetFontName("Qor Sans"), S_OK);
  EXPECT_FALSE(Shows("bold") || Shows("italic"));
  note->SetBold(1);
  EXPECT_TRUE(Shows("font-weight=\"bold\""));
  note->SetItalic(1);
  EXPECT_TRUE(Shows("font-weight=\"bold\" font-style=\"italic\""));
}

TEST_F(SheetPicture, WritesHebrewAndArabicFromTheRight) {
  const struct {
    const char16_t *text, *fromLeft;
  } cases[] = {{u"\u05E9\u05DC\u05D5", u"\u05D5\u05DC\u05E9"},
               {u"ISO \u05E9\u05DC 2,5 B", u"ISO 2,5 \u05DC\u05E9 B"},
               {u"\u05E9\u05DC (ISO 2768).", u".(ISO 2768) \u05DC\u05E9"},
               {u"A \u0633\u0644 25", u"A 25 \u0633\u0644"}};  // these two are joined by who shows the picture
  for (const auto& [text, fromLeft] : cases) {
    const QORIDrwSimpleText_var note = Write(text);
    const std::string picture = DrawSheet(scene.sheet);
    std::map<double, std::u16string> letters;  // by their places
    const std::regex element("translate\\(([-0-9.e]+) [^>]*>((&#[0-9]+;)+)<"), number("[0-9]+");
    for (std::sregex_iterator found(picture.begin(), picture.end(), element), end; found != end; ++found) {
      const std::string characters = (*found)[2];
      for (std::sregex_iterator each(characters.begin(), characters.end(), number); each != end; ++each)
        letters[std::stod((*found)[1])] += static_cast<char16_t>(std::stoi(each->str()));
    }
    std::u16string seen;
    for (const auto& [place, letter] : letters) seen += letter;
    EXPECT_EQ(seen, fromLeft);
    QORDeleteFeature(note);
  }
}

TEST_F(SheetPicture, HasTheColoursOfADimensionLineAndOfBothItsEnds) {
  const Dimension width = Measure(Stand(0), Stand(40), 25);
  const auto red = [](unsigned share) { return static_cast<int>(share << 24 | 10 << 16 | 20 << 8 | 255); };
  width.GetLine()->SetColorAndThickness(red(200), 0.5);
  width.GetLine()->SetSymbolsColorAndThickness(red(150), 0.5, red(100), 0.25);
  for (const char* colour : {"rgb(200,10,20)\" stroke-width=\"0.5\"", "rgb(150,10,20)\" stroke-width=\"0.5\"",
                             "rgb(100,10,20)\" stroke-width=\"0.25\""})
    EXPECT_TRUE(Shows(colour)) << colour;
}

TEST_F(SheetPicture, ShowsThreads) {
  const QORISpecObject_var hole = scene.Circle({50, 50}, 4);  // stands for that of a part
  QORUpdateContainer(scene.GetContainer());
  const std::string before = DrawSheet(scene.sheet);
  QORDrawnThreads::Add(scene.view, {50, 50}, 5, 0, 1.5 * QORPI, hole);
  const std::string thread = "<polyline points=\"55,-50 ";
  EXPECT_EQ(before.find(thread), before.npos);
  EXPECT_TRUE(Shows(thread.c_str()));
  QORDeleteFeature(hole);
  EXPECT_FALSE(Shows(thread.c_str()));
}

TEST_F(SheetPicture, LeavesOutLinesThatAreNotShown) {
  const QORISpecObject_var line = scene.Line({12, 34}, {56, 34});
  constexpr const char* drawn = "12,-34 56,-34";
  ASSERT_TRUE(Shows(drawn));
  QORIGraphicProperties_var(line)->SetShowMode(0);
  EXPECT_FALSE(Shows(drawn));
}

// They stand where the part would be without the break, also beside what is left of it.
TEST_F(SheetPicture, LeavesOutTheLinesOfABreak) {
  const Plate plate;
  const QORIView_var view = QORDrawingServices::NewGeneratedView(scene.sheet, ViewPrimary, plate.GetRoot(), {});
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {35, 0}, {55, 0}, 0, -18), S_OK);
  EXPECT_TRUE(Shows("<polyline points=\"0,-0 35,-0 "));
  EXPECT_FALSE(Shows("<polyline points=\"55,-0 55,-1 "));
}

// Nothing is brought up to date first.
TEST_F(SheetPicture, ShowsTheTextsOfWhatIsPasted) {
  Measure(Stand(0), Stand(40), 25);
  Write("Q");
  QORUnicodeString number = "7";
  QORDrwBalloonFactory(scene.view).CreateBalloon(5, 5, 20, 30, number);
  QORUpdateContainer(scene.GetContainer());
  const std::string picture = DrawSheet(scene.sheet);
  for (const QORBaseUnknown_var& object : {QORBaseUnknown_var(scene.view), QORBaseUnknown_var(scene.sheet)}) {
    const Scene other;
    ASSERT_EQ(QORClipboard::Copy({object}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.sheet);
    ASSERT_EQ(pasted.Size(), 1);
    const QORISheet_var sheet = pasted[1];
    EXPECT_EQ(DrawSheet(sheet ? sheet : other.sheet), picture) << (sheet ? "a sheet" : "a view");
  }
}

TEST_F(SheetPicture, HasTheSizeOfItsPaper) {
  const struct {
    const char *standard, *format;
    QORDftSheetOrientation orientation;
    const char* size;
  } papers[] = {{"ParentStandard,ANSI\n", "D ANSI", SheetLandscape, "width=\"863.6mm\" height=\"558.8mm\""},
                {"ParentStandard,ANSI\n", "A ANSI", SheetPortrait, "width=\"215.9mm\" height=\"279.4mm\""},
                {"ParentStandard,ISO\n", "A3 ISO", SheetLandscape, "width=\"420mm\" height=\"297mm\""}};
  for (const auto& [standard, format, orientation, size] : papers) {
    SCOPED_TRACE(format);
    ASSERT_EQ(ImportStandard(scene, standard), S_OK);
    ASSERT_EQ(QORIDftSheetFormat_var(scene.sheet)->SetFormat(format), S_OK);
    QORIDftSheetFormat_var(scene.sheet)->SetFormatOrientation(orientation);
    EXPECT_TRUE(Shows(size));
  }
}

// XML knows no halves of characters, and no control characters but tabs and line ends.
TEST_F(SheetPicture, NamesOnlyCharactersThatExist) {
  constexpr char16_t half = 0xD83D, bell = 7;
  ASSERT_TRUE(Write(QORUnicodeString(u"Recycle \u267B \U0001F600 \U00020BB7") + half + bell));
  QORUpdateContainer(scene.GetContainer());
  const std::string picture = DrawSheet(scene.sheet);
  int count = 0;
  for (std::size_t at = picture.find("&#"); at != picture.npos; at = picture.find("&#", at + 1), ++count) {
    const int code = std::atoi(picture.c_str() + at + 2);
    EXPECT_FALSE(code < ' ' || (code >= 0xD800 && code < 0xE000)) << code << " makes the whole picture unreadable";
  }
  EXPECT_GT(count, 8);
}

std::vector<std::vector<QORMathPoint2D>> ReadLines(const std::string& picture) {
  std::vector<std::vector<QORMathPoint2D>> lines;
  const std::string start = "<polyline points=\"";
  for (std::size_t at = picture.find(start); at != picture.npos; at = picture.find(start, at + 1)) {
    const std::size_t begin = at + start.size();
    std::istringstream points(picture.substr(begin, picture.find('"', begin) - begin));
    std::vector<QORMathPoint2D>& line = lines.emplace_back();
    char comma;
    for (QORMathPoint2D point; points >> point.x >> comma >> point.y;) line.push_back({point.x, -point.y});
  }
  return lines;
}

// Its first row is the shorter one. The leader comes from above on the left, to the middle of the right side.
TEST_F(SheetPicture, LeadsLeadersUpToAToleranceFrame) {
  const QORIDrwGDT_var frame = QORDrwGDTFactory(scene.view).CreateGDT(0, 80);
  enum { Perpendicularity = 8, Position = 10 };
  frame->SetToleranceType(1, Perpendicularity);
  frame->SetTolerance(1, 0, "0.1", 0);
  frame->SetToleranceType(2, Position);
  frame->SetTolerance(2, 0, "0.1", 0);
  for (const char* datum : {"A", "B", "C"}) frame->AddDatumReference(2, datum, 0);
  frame->SetPosition(0, 0);
  ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
  const auto lines = ReadLines(DrawSheet(scene.sheet));
  const auto leader = std::ranges::find_if(lines, [](const auto& line) { return line.size() == 2 && line[0].y == 80; });
  ASSERT_TRUE(leader != lines.end());
  double gap = HUGE_VAL;
  for (const auto& line : lines)
    for (std::size_t i = 1; line.size() == 5 && i < line.size(); ++i) {  // the boxes
      const QORMathVector2D along = line[i] - line[i - 1];
      const double place = std::clamp((leader->back() - line[i - 1]) * along / (along * along), 0.0, 1.0);
      gap = std::min(gap, leader->back().DistanceTo(line[i - 1] + place * along));
    }
  EXPECT_LT(gap, 0.01) << "mm are between the leader and the frame";
}

// It runs along a side of the box, and ends at its corner.
TEST_F(SheetPicture, DrawsAnUprightLeaderOfADatum) {
  QORUnicodeString name = "A";
  ASSERT_TRUE(QORDrwDatumFeatureFactory(scene.view).CreateDatumFeature(60, 50, 60, 0, name));
  const auto lines = ReadLines(DrawSheet(scene.sheet));
  const auto leader = std::ranges::find_if(lines, [](const auto& line) { return line.size() == 2 && line[0].y == 50; });
  const auto box = std::ranges::find_if(lines, [](const auto& line) { return line.size() == 5 && line[0].x == 60; });
  ASSERT_TRUE(leader != lines.end() && box != lines.end());
  EXPECT_NE(std::ranges::find(*box, leader->back()), box->end());
}

// What hides the lines behind a value would hide the arrowheads beside it.
TEST_F(SheetPicture, DrawsArrowheadsOverWhatHidesLines) {
  Measure(Stand(0), Stand(40), 25);
  QORUpdateContainer(scene.GetContainer());
  const std::string picture = DrawSheet(scene.sheet);
  const std::size_t box = picture.rfind("fill=\"white\" stroke"),
                    arrowhead = picture.rfind("fill=\"rgb(0,0,0)\" stroke");
  ASSERT_NE(box, picture.npos);
  ASSERT_NE(arrowhead, picture.npos);
  EXPECT_GT(arrowhead, box);
}
