// Pictures show annotations as they are: what is switched off is missing, the others have their colours.
#include <gtest/gtest.h>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/thread.h"
#include "host/drawing/visualization.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/dimension_system/scene.h"
#include "tests/standard_scene.h"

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

TEST_F(SheetPicture, HasTheColourOfADimensionLine) {
  const Dimension width = Measure(Stand(0), Stand(40), 25);
  constexpr unsigned colour = 200u << 24 | 10 << 16 | 20 << 8 | 255;
  width.GetLine()->SetColorAndThickness(static_cast<int>(colour), 0.5);
  EXPECT_TRUE(Shows("rgb(200,10,20)"));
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
