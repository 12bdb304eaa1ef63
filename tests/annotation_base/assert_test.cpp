/*
 * Checks that a failed soft assertion writes a line and lets its caller go on, and that a user
 * error is either thrown or merely shown. The log and the development stage are global, so a test
 * clears the log before reading it and sets the stage back to 0 after raising it.
 */
#include <gtest/gtest.h>

#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"

namespace {

TEST(SoftAssertion, WritesOneBoundedLineAndGoesOn) {
  QORLog::Clear();
  QORSetDevelopmentStage(0);
  int thing = 0;
  EXPECT_EQ(AnnAssertPointer(&thing, "f", 1, "m"), &thing);
  EXPECT_EQ(AnnAssertTrue(5, "f", 1, "m"), 5);
  EXPECT_TRUE(QORLog::Lines("error").empty());

  // Null names are printed as nothing, and the line number 7 is padded to four places.
  EXPECT_EQ(AnnAssertPointer(nullptr, nullptr, 7, nullptr), nullptr);
  // The texts of 500 characters are cut to 128 for the file and 40 for the message, while the
  // number of six digits is written in full.
  AnnAssertTrue(0, std::string(500, 'p').c_str(), 123456, std::string(500, 'm').c_str());
  const auto lines = QORLog::Lines("error");
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0], ">> ASSERTION FAILED ON POINTER :  [File: :   7].<<\n");
  EXPECT_EQ(lines[1], ">> ASSERTION FAILED BOOL IS FALSE: " + std::string(40, 'm') +
                          " [File: " + std::string(128, 'p') + ":123456].<<\n");
}

TEST(SoftAssertion, GoesToTheAbendLogInADevelopmentStage) {
  QORLog::Clear();
  QORSetDevelopmentStage(1);
  testing::internal::CaptureStdout();
  EXPECT_TRUE(AnnMissing(static_cast<int*>(nullptr)));
  const std::string printed = testing::internal::GetCapturedStdout();
  // Reset before the expectations, so a failure here does not leave the stage raised for later
  // tests.
  QORSetDevelopmentStage(0);
  EXPECT_EQ(QORLog::Lines("abend"), std::vector<std::string>{printed});
  EXPECT_NE(printed.find("assert_test.cpp:"), std::string::npos) << "the place of the caller";
}

TEST(UserError, IsCaughtByHandlersOfItsBasesAndShownOnWish) {
  // Without DrwErrorShow the error is thrown as a smart pointer, which a handler for the pointer
  // type of a base class also catches.
  EXPECT_THROW((new QORAnnError)->ThrowOrShow("f", 3), QORDrwError::ThrowSmartPtr);
  try {
    (new QORAnnError("Unpastable Dimension"))->ThrowOrShow("f", 3);
    FAIL();
  } catch (const QORError::ThrowSmartPtr& e) {
    EXPECT_STREQ(e->GetCatalog(), "QORDrwError");
    EXPECT_EQ(e->GetLine(), 3);
    EXPECT_TRUE(QORCast<QORAnnError>(e.operator->()));
  }
  QORLog::Clear();
  (new QORAnnError("unknown key", "", DrwErrorShow))->ThrowOrShow("f", 3);
  // Reaching this line shows that nothing was thrown.
  EXPECT_EQ(QORLog::Lines("shown"), std::vector<std::string>{"unknown key"});
}

}  // namespace
