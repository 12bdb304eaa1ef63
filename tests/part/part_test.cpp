#include "host/part/part.h"

#include <gtest/gtest.h>

#include "host/features/fields.h"
#include "host/features/undo.h"

namespace {

struct Plate {
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad =
      QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60, 1, 0, 0}, 10);

  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool)->GetBody(); }
};

}  // namespace

TEST(Part, HasTheBodyThatItsFeaturesMake) {
  Plate plate;
  const auto hole = QORPartBuilder::AddHole(plate.tool, {20, 30, 10}, {0, 0, -1}, 8, 10);
  const QORBody_var body = plate.GetBody();
  ASSERT_TRUE(body);
  QORListValQORBaseUnknown_var faces;
  body->ListCells(2, faces);
  EXPECT_EQ(faces.Size(), 7);
  for (int d = 0; d < 3; ++d) {
    QORListValQORBaseUnknown_var cells;
    body->ListCells(d, cells);
    for (const QORCell_var cell : cells) {
      const QORIBRepAccess_var access = QORBRepDecodeCellInBody(cell, body);
      ASSERT_TRUE(access);
      EXPECT_EQ(access->GetCell(), cell) << cell->GetLabel();
    }
  }
}
