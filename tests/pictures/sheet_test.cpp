// Pictures show annotations as they are: what is switched off is missing, the others have their colours.
#include <gtest/gtest.h>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/thread.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/dimension_system/scene.h"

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
