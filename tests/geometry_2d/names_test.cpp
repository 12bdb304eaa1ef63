// The names that traces print for the enumerations.
#include <gtest/gtest.h>

#include "host/runtime/system.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDrwEnumString.h"

using Names = QORDrwEnumString;

// Checks that known enumeration values give their names and that others give one fixed text and an
// error line in the log.
TEST(EnumNames, BelongToTheirValues) {
  EXPECT_EQ(Names::DimType2String(DrwDimDistanceMin), "DrwDimDistanceMin");
  EXPECT_EQ(Names::DimType2String(DrwDimAngleArc), "DrwDimAngleArc");
  EXPECT_EQ(Names::Ann3DType2String(d3Face), "d3Face");
  EXPECT_EQ(Names::AnnCurPoint2String(apParam), "apParam");
  EXPECT_EQ(Names::AnnSurfType2String(stRevolution), "stRevolution");
  // The printed text need not match the enumerator letter for letter.
  EXPECT_EQ(Names::DimAnalysisType2String(Dim3DDrived), "3DDrivedDim");
  EXPECT_EQ(Names::DimStrength2String(Furtive3DGeomKO), "Furtive3DGeomKO");

  // Emptied first, because the three unexpected values below must account for exactly three error
  // lines.
  QORLog::Clear();
  const QORUnicodeString unexpected = "****** Unexpected Value ******";
  EXPECT_EQ(Names::DimType2String(DrwDimNoType), unexpected);
  EXPECT_EQ(Names::AnnSide2String(QORAnnSide(4)), unexpected);
  EXPECT_EQ(Names::DimStatus2String(-1), unexpected);
  EXPECT_EQ(QORLog::Lines("error").size(), 3u);
}
