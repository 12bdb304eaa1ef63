// Dimensions of the threads of a part.
#include <gtest/gtest.h>

#include "host/drawing/thread.h"
#include "host/features/path_object.h"
#include "host/features/undo.h"
#include "host/part/tech_results.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileFeatureDimRep.h"
#include "tests/views/plate.h"

namespace {

class ThreadDimension : public testing::Test {
 protected:
  ThreadDimension() { QORFields(plate.left).SetText("ThreadKey", "M12"); }

  QORIDrwDimDimension_var Create(const QORIView_var& view, QORDrwDimType kind, const QORBaseUnknown_var& element,
                                 const QORMathPoint2D* place) const {
    QORDimensionDefinition record(kind);
    record.SetDimElement(0, element, {30, 40}, AnnPickElement);
    if (place) record.SetLocationPoint(*place);
    QORIDrwDimDimension* made = nullptr;
    const HRESULT result = QORDrwDimFactory(view).CreateDimension(&record, &made);
    EXPECT_EQ(SUCCEEDED(result), made != nullptr);
    return QORIDrwDimDimension_var::Adopt(made);
  }

  const Plate plate;
  const Sheet sheet;
};

TEST_F(ThreadDimension, MeasuresTheThread) {
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top()), front = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORISpecObject_var fromAbove = QORDrawnThreads::Add(top, {25, 30}, 6, 0, 1.5 * QORPI, plate.left),
                           fromFront = QORDrawnThreads::Add(front, {25, 5}, 6, 0, 0, plate.left);
  const QORMathPoint2D place(35, 50);
  const struct {
    const char* what;
    QORIView_var view;
    QORISpecObject_var thread;
    QORDrwDimType kind;
    const char* text;
    double before, after;
  } cases[] = {{"diameter", top, fromAbove, DrwDimDiameter, "M12", 12, 16},
               {"diameter from the side", front, fromFront, DrwDimDiameterCylinder, "M12", 12, 16},
               {"length", front, fromFront, DrwDimLength, "", 10, 8}};
  std::vector<QORIDrwDimDimension_var> made;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    made.push_back(Create(each.view, each.kind, each.thread, &place));
    ASSERT_TRUE(made.back());
    EXPECT_NEAR(made.back()->GetValue()->GetValue(), each.before, 1e-9);
    QORMathPoint2D p1, p2, p3, p4;
    made.back()->GetDimensionLine()->GetDimLinePoints(&p1.x, &p2.x, nullptr);
    made.back()->GetExtensionLine()->GetExtLinePoints(&p3.x, &p4.x, nullptr);
    printf("%s: %g %g  %g %g | %g %g  %g %g\n", each.what, p1.x, p1.y, p2.x, p2.y, p3.x, p3.y, p4.x, p4.y);
    QORUnicodeString text;
    QORIDrwDimDimensionMdl_var(made.back())->GetStringValue(text);
    EXPECT_EQ(text, each.text);
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(made.back())->GetCreationType(), FeatStrong);
  }
  Plate::SetDiameter(plate.left, 16);
  QORFields(plate.left).SetReal("Depth", 8);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    EXPECT_NEAR(made[i]->GetValue()->GetValue(), cases[i].after, 1e-9);
    EXPECT_FALSE(QORIDrwDimDimensionMdl_var(made[i])->IsImpossibleUpdateColor(nullptr));
    QORMathPoint2D p1, p2, p3, p4;
    made[i]->GetDimensionLine()->GetDimLinePoints(&p1.x, &p2.x, nullptr);
    made[i]->GetExtensionLine()->GetExtLinePoints(&p3.x, &p4.x, nullptr);
    printf("%g %g  %g %g | %g %g  %g %g\n",  p1.x, p1.y, p2.x, p2.y, p3.x, p3.y, p4.x, p4.y);
  }
}

}  // namespace
