// A worktop gets a leg, and is an L, or loses it: its front is still where it was, and not at the end of the leg.
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

struct Worktop {
  const char* what;
  std::vector<double> outline;
  double depth;
};

class WorktopDimension : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  static constexpr double hole = 30;  // from the front

  static QORISpecObject_var Make(const Worktop& worktop) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Worktop"));
    const QORISpecObject_var pad = QORPartBuilder::AddPad(tool, QORMathPlane(), ToProfile(worktop.outline), 4);
    QORPartBuilder::AddHole(tool, {40, hole, 4}, {0, 0, -1}, 20, 4);
    return pad;
  }
  static QORDocument* GetDocument(const QORISpecObject_var& pad) {
    return QORFeature::Of(pad)->GetContainer()->GetDocument();
  }
  // Each is drawn in place of the one before, or is the next version of the part.
  void Follow(const std::vector<Worktop>& worktops) {
    const QORISpecObject_var pad = Make(worktops[0]);
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Kitchen")),
                          instance = QORProductBuilder::AddInstance(root, GetDocument(pad));
    view = sheet.Show(root, Sheet::Top());
    const Pick front{{80, 0}}, back{{80, worktops[0].depth}}, centre{{50, hole}, AnnPickAxis};
    const QORIDrwDimDimension_var depth = Create(DrwDimDistance, {front, back}, {-20, 20}),
                                  fromFront = Create(DrwDimDistance, {front, centre}, {60, 10}),
                                  fromBack = Create(DrwDimDistance, {back, centre}, {60, 50});
    for (const Worktop& worktop : worktops) {
      SCOPED_TRACE(worktop.what);
      if (GetParam()) {
        QORFields(pad).SetReals("Profile", worktop.outline);
      } else {
        const QORIProduct_var next = QORPartBuilder::GetRoot(GetDocument(Make(worktop)));
        QORFields(instance).SetObject("Reference", next);
      }
      Expect(depth, worktop.depth);
      Expect(fromFront, hole);
      Expect(fromBack, worktop.depth - hole);
    }
  }

  const Worktop plain{"plain", {0, 0, 1, 240, 0, 1, 240, 70, 1, 0, 70}, 70},
      right{"leg on the right", {0, 0, 1, 170, 0, 1, 170, -90, 1, 240, -90, 1, 240, 70, 1, 0, 70}, 70},
      deeper{"leg on the right, and deeper", {0, 0, 1, 170, 0, 1, 170, -90, 1, 240, -90, 1, 240, 80, 1, 0, 80}, 80},
      behind{"leg behind", {0, 0, 1, 240, 0, 1, 240, 130, 1, 190, 130, 1, 190, 70, 1, 0, 70}, 70},
      both{"two legs", {0, -90, 1, 70, -90, 1, 70, 0, 1, 170, 0, 1, 170, -90, 1, 240, -90, 1, 240, 70, 1, 0, 70}, 70};
};

TEST_P(WorktopDimension, StaysAtTheFrontWhenTheWorktopGetsALeg) {
  Follow({plain, right, plain, deeper, plain, behind, plain, both, plain});
}
TEST_P(WorktopDimension, StaysAtTheFrontWhenTheWorktopLosesItsLeg) { Follow({right, plain, deeper, plain, behind}); }

INSTANTIATE_TEST_SUITE_P(Worktop, WorktopDimension, testing::Bool(),
                         [](const auto& each) { return each.param ? "Edited" : "Next"; });

// Nobody can tell which piece of the front was measured. It never is the step that is left of the corner.
TEST_F(PartDimension, NeverGoesToTheStepWhereAWorktopLosesALegInItsMiddleAndThenACorner) {
  const auto edit = [&](const std::vector<double>& outline) {
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  edit({0, 0, 1, 90, 0, 1, 90, -90, 1, 160, -90, 1, 160, 0, 1, 240, 0, 1, 240, 70, 1, 0, 70});
  const QORIDrwDimDimension_var depth = Create(DrwDimDistance, {{{80, 0}}, {{80, 70}}}, {-20, 20});
  edit({0, 0, 1, 240, 0, 1, 240, 70, 1, 0, 70});
  edit({0, 60, 1, 50, 60, 1, 50, 0, 1, 240, 0, 1, 240, 70, 1, 0, 70});
  if (!IsMarked(depth)) Expect(depth, 70);
}

}  // namespace
