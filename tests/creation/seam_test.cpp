// Pockets of bags, sewn on along their edge: in the next size, each stitch stands elsewhere, and there are more of
// them.
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Straight sides, and a round bottom. The stitches are evenly spaced between both ends of the upper edge.
struct Pocket {
  static constexpr double margin = 6, diameter = 1.5;

  double height, radius;
  int stitches;

  // The seam runs down the left side, round the bottom and up the right side, and the way is how
  // far along it the stitch lies. In a pocket of 100, 60 and 40 the seam is 200 + 54 pi long,
  // about 369.6, and the ways go from 6 to 363.6, that is from (-54, -6) to (54, -6). A single
  // stitch would divide by zero.
  QORMathPoint2D GetStitch(int i) const {
    const double round = radius - margin, length = 2 * height + QORPI * round,
                 way = margin + (length - 2 * margin) * i / (stitches - 1);
    if (way < height) return {-round, -way};
    if (way > length - height) return {round, way - length};
    // Arc length divided by radius is the angle by which the left end of the arc is turned about
    // its centre.
    return QORMathPoint2D(-round, -height).Rotated({0, -height}, (way - height) / round);
  }
  QORMathPoint2D GetRim(int i) const { return GetStitch(i) + QORMathVector2D(0, diameter / 2); }
  double GetPitch(int i) const { return GetStitch(i).DistanceTo(GetStitch(i + 1)); }
  QORDocument* Make() const {
    QORDocument* const document = QORPartBuilder::CreatePart("Pocket");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {},
                           {-radius, 0, 1, -radius, -height, 2, 0, -height - radius, radius, -height, 1, radius, 0}, 2);
    for (int i = 0; i < stitches; ++i) {
      const QORMathPoint2D place = GetStitch(i);
      QORPartBuilder::AddHole(tool, {place.x, place.y, 2}, {0, 0, -1}, diameter, 2);
    }
    return document;
  }
};

}  // namespace

TEST_F(PartDimension, KeepsTheStitchesOfASeamThatGetsMoreOrFewer) {
  const Pocket first{100, 60, 40};
  view = sheet.Show(QORPartBuilder::GetRoot(first.Make()), Sheet::Top());
  const int last = first.stitches - 1;
  // The picks lie on the rims but ask for the axes, so what is measured is the distance between
  // the centres.
  const auto measure = [&](int one, int other) {
    return Create(DrwDimDistance, {{first.GetRim(one), AnnPickAxis}, {first.GetRim(other), AnnPickAxis}}, {0, 20});
  };
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{first.GetRim(0)}}, {-80, 10}),
                                width = measure(0, last), firstPitch = measure(0, 1), fifthPitch = measure(4, 5),
                                lastPitch = measure(last - 1, last);
  const QORIDrwLeader_var note = WriteNote(view, first.GetRim(2), FindItem(first.GetRim(2)));
  // The first pocket comes last again, so that the links also return to what they were made on.
  for (const Pocket& next : {Pocket{130, 60, 46}, {100, 60, 42}, {110, 66, 43}, {90, 54, 36}, first}) {
    SCOPED_TRACE(testing::Message() << next.height << " high, " << next.stitches << " stitches");
    QORMoveLinksToDocument(sheet.GetContainer(), next.Make()->GetDocId());
    Expect(diameter, Pocket::diameter);
    Expect(width, 2 * (next.radius - Pocket::margin));
    Expect(firstPitch, next.GetPitch(0));
    Expect(fifthPitch, next.GetPitch(4));
    // This pitch counts from the other end of the seam: made between stitches 38 and 39 of 40, it
    // belongs between 44 and 45 of 46.
    Expect(lastPitch, next.GetPitch(next.stitches - 2));
    EXPECT_LT(note->GetPoint(1).DistanceTo(next.GetRim(2)), 1e-6);
  }
}
