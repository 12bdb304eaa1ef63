// A star wheel, whose next sizes have other numbers of pockets.
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

namespace {

// The pockets are round about the rim.
struct StarWheel {
  int pockets;
  double rim, pocket;  // their radii

  QORMathPoint2D At(double radius, double place) const {
    return QORMathPoint2D(radius, 0).Rotated({}, place * 2 * QORPI / pockets);
  }
  QORMathPoint2D GetBottom(int place) const { return At(rim - pocket, place); }
  double GetPitch() const { return rim * 2 * std::sin(QORPI / pockets); }

  QORDocument* Make() const {
    const double half = std::asin(pocket / 2 / rim) / QORPI * pockets;
    const QORMathPoint2D start = At(rim, half);
    QORRawColldouble outline = {start.x, start.y};
    const auto addArc = [&outline](const QORMathPoint2D& middle, const QORMathPoint2D& end) {
      for (const double number : {2.0, middle.x, middle.y, end.x, end.y}) outline.Append(number);
    };
    for (int next = 1; next <= pockets; ++next) {
      addArc(At(rim, next - 0.5), At(rim, next - half));
      addArc(GetBottom(next), At(rim, next + half));
    }
    QORDocument* const document = QORPartBuilder::CreatePart("Star wheel");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, outline, 10);
    return document;
  }
};

}  // namespace

TEST_F(PartDimension, IsNeverMeasuredOverAPocketThatAStarWheelHasMore) {
  const StarWheel first{6, 100, 30};
  QORDocument* const made = first.Make();
  view = sheet.Show(QORPartBuilder::GetRoot(made), Sheet::Top());
  const QORIDrwDimDimension_var radius = Create(DrwDimRadius, {{first.GetBottom(0)}}, {140, 0});
  std::vector<QORIDrwDimDimension_var> pitches;
  for (int place = 0; place < first.pockets; ++place)
    pitches.push_back(Create(
        DrwDimDistance, {{first.GetBottom(place), AnnPickAxis}, {first.GetBottom(place + 1), AnnPickAxis}}, {140, 0}));

  for (const StarWheel& next : {StarWheel{8, 110, 33}, {5, 120, 40}, {7, 90, 26}}) {
    SCOPED_TRACE(next.pockets);
    QORMoveLinksToDocument(sheet.GetContainer(), next.Make()->GetDocId());
    Expect(radius, next.pocket);
    for (const QORIDrwDimDimension_var& pitch : pitches) {
      const bool isMarked = IsMarked(pitch);
      EXPECT_TRUE(isMarked || std::abs(pitch->GetValue()->GetValue() - next.GetPitch()) < 1e-6);
    }
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), made->GetDocId()), S_OK);
    for (const QORIDrwDimDimension_var& pitch : pitches) Expect(pitch, first.GetPitch());
  }
}
