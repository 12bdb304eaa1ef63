// Edits a part at random and follows every item of two views.
#include <gtest/gtest.h>

#include "tests/random_part.h"
#include "tests/views/plate.h"

namespace {

// Where the cell of the item lies; of a silhouette, where it runs.
std::string NameOf(const RandomPart& part, const QORIDrawItem_var& item, const QORMathPlane& plane) {
  if (const QORVertex_var vertex = item->GetVertex()) return part.NameOf(vertex);
  const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
  // An item with a "Side" other than 0 is a silhouette and is named by its face below. The list
  // belongs to the caller, may be null, and counts from 1.
  if (edges && !QORFields(item).GetInt("Side")) return part.NameOf((*edges)[1]);
  QORListPtrQORFace faces;
  item->GetFaces(faces);
  const QORCylinder_var cylinder = faces[1]->GetSurface();
  const QORPCurve_var line = item->GetGeometry();
  const QORMathPoint2D seen = line->EvalUV(0.5 * (line->GetLimits().GetLow() + line->GetLimits().GetHigh()));
  QORMathPoint at = plane.EvalPoint(seen.x, seen.y);
  // A point on the sheet has no depth, so it comes back on the plane of the view. Seen along y,
  // the outline of a cylinder lies as deep as its axis.
  at.y = cylinder->GetAxis().GetOrigin().y;
  return "silhouette " + part.NameOf(faces[1], at);
}

}  // namespace

TEST(GeneratedView, FollowsEveryCellThroughRandomEdits) {
  constexpr int parts = 3, edits = 12;
  for (unsigned seed = 1; seed <= parts; ++seed) {
    RandomPart part(seed);
    for (int i = 0; i < 5; ++i) part.Edit();
    const Sheet sheet;
    const struct {
      QORMathPlane plane;
      QORIView_var view;
    } views[] = {{Sheet::Top(), sheet.Show(part.GetRoot(), Sheet::Top())},
                 {Sheet::Front(), sheet.Show(part.GetRoot(), Sheet::Front())}};
    std::map<std::string, QORISpecObject_var> known[2];
    // One round more than there are edits, so that the state after the twelfth is compared too.
    // The first round only fills the known items.
    for (int i = 0; i <= edits; ++i) {
      for (int v = 0; v < 2; ++v) {
        std::map<std::string, QORISpecObject_var> present;
        for (const QORIDrawItem_var& item : Sheet::ItemsOf(views[v].view)) {
          const std::string name = NameOf(part, item, views[v].plane);
          // Items are told apart by name alone, so a name that occurs twice would make the
          // comparison below meaningless.
          ASSERT_TRUE(present.emplace(name, item).second) << "two items for " << name;
        }
        for (const auto& [name, item] : known[v]) {
          const auto now = present.find(name);
          // A cell that is still there must keep the very same item, not just an equal one; the
          // item of a lost cell must be gone. New names are accepted as they are.
          const bool isRight = now == present.end() ? Sheet::IsGone(item) : now->second == item;
          ASSERT_TRUE(isRight) << name << " in part " << seed << " after edit " << i;
        }
        known[v] = std::move(present);
      }
      part.Edit();
      for (const auto& each : views) ASSERT_EQ(Sheet::Update(each.view), 0);
    }
  }
}
