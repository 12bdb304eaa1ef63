// Assemblies exist in two hands, which share what looks alike in the mirror: a drawing of the one is led to the other.
#include <array>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// A corner sofa: a couch with one arm, which has its left hand, and then a seat and the other arm, which are the same.
struct Sofa {
  double X(double x, double partWidth = 0) const { return isLeft ? GetWidth() - x - partWidth : x; }
  double GetWidth() const { return couch + seat + arm; }

  static constexpr double couch = 950, arm = 200, depth = 900;
  bool isLeft = false;
  double seat = 700;
};

using Modules = std::array<QORDocument*, 2>;  // the seat and the arm

Modules MakeModules(double seat) {
  const auto make = [](const char* name, double width, double depth) {
    QORDocument* const part = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, width, 0, 1, width, depth, 1, 0, depth}, 400);
    return part;
  };
  return {make("Seat", seat - 10, Sofa::depth), make("Arm", Sofa::arm, Sofa::depth + 50)};
}

// The couch reaches 600 farther to the front than the others. It was drawn from there, or from the front of these.
constexpr double front = -600;
QORIProduct_var Build(const Sofa& sofa, const Modules& modules, double couchOrigin = front) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Sofa"));
  QORDocument* const couch = QORPartBuilder::CreatePart("Couch");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(couch);
  const auto fill = [&](double start, double end, double height) {
    const double low = sofa.isLeft ? Sofa::couch - end : start, high = low + end - start;
    const double from = front - couchOrigin, to = Sofa::depth - couchOrigin;
    QORPartBuilder::AddPad(tool, {}, {low, from, 1, high, from, 1, high, to, 1, low, to}, height);
  };
  fill(0, Sofa::couch, 400);
  fill(0, 160, 600);
  const auto put = [&](QORDocument* part, double x, double y, double width) {
    QORProductBuilder::AddInstance(root, part, {{}, {sofa.X(x, width), y, 0}});
  };
  put(couch, 0, couchOrigin, Sofa::couch);
  put(modules[0], Sofa::couch + 5, 0, sofa.seat - 10);
  put(modules[1], Sofa::couch + sofa.seat, 0, Sofa::arm);
  return root;
}

}  // namespace

TEST_F(PartDimension, KeepsTheOuterSideOfAnArmInTheOtherHandOfASofa) {
  // In the last one, the couch begins at the place where the other hand has the arm.
  for (const auto& [areShared, couchOrigin] : {std::pair(false, front), {true, front}, {true, 0}}) {
    const Sofa sofa;
    const Modules own = MakeModules(sofa.seat);
    view = sheet.Show(Build(sofa, own, couchOrigin), Sheet::Top());
    const double width = sofa.GetWidth(), armStart = width - Sofa::arm;
    const QORIDrwDimDimension_var all = Create(DrwDimDistance, {{{0, 300}}, {{width, 300}}}, {900, 1000}),
                                  arm = Create(DrwDimDistance, {{{armStart, 300}}, {{width, 300}}}, {900, 1100}),
                                  seat = Create(DrwDimDistance, {{{955, 300}}, {{armStart - 5, 300}}}, {900, 1200}),
                                  gap = Create(DrwDimDistance, {{{armStart - 5, 300}}, {{armStart, 300}}}, {0, 1200});
    for (const Sofa& next :
         {Sofa{true}, Sofa{false}, Sofa{true, 800}, Sofa{false, 800}, Sofa{true}, Sofa{false, 800}}) {
      SCOPED_TRACE(testing::Message() << (next.isLeft ? "left" : "right") << " hand, seat of " << next.seat
                                      << (areShared ? ", of the same modules" : "") << ", drawn from " << couchOrigin);
      const bool hasOwn = areShared && next.seat == sofa.seat;
      const QORIProduct_var there = Build(next, hasOwn ? own : MakeModules(next.seat), couchOrigin);
      QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(there)->GetDocument()->GetDocId());
      Expect(all, next.GetWidth());
      Expect(arm, Sofa::arm);
      Expect(seat, next.seat - 10);
      Expect(gap, 5);
      const auto [start, end] = GetLineEnds(arm);
      EXPECT_NEAR((start.x + end.x) / 2, next.X(next.GetWidth() - Sofa::arm / 2), 1e-6);
    }
  }
}

TEST_F(PartDimension, KeepsTheOuterSideOfAnArmWhoseDocumentIsClosedMeanwhile) {
  const Sofa sofa;
  const Modules modules = MakeModules(sofa.seat);
  const QORIProduct_var right = Build(sofa, modules), left = Build({true}, modules);
  view = sheet.Show(right, Sheet::Top());
  const QORIDrwDimDimension_var all = Create(DrwDimDistance, {{{0, 300}}, {{sofa.GetWidth(), 300}}}, {900, 1000});
  for (const bool isClosed : {true, false}) {
    if (isClosed) modules[1]->Close();
    const QORILinkableObject_var next = isClosed ? left : right;
    QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocument()->GetDocId());
    if (isClosed) modules[1]->Load();
    Expect(all, sofa.GetWidth());
  }
}

TEST_F(PartDimension, KeepsNotesAtTheOuterSideOfAnArmInTheOtherHandOfASofa) {
  const Sofa sofa;
  const Modules own = MakeModules(sofa.seat);
  view = sheet.Show(Build(sofa, own), Sheet::Top());
  const double width = sofa.GetWidth();
  const QORIDrawItem_var outside = FindItem({width, 300});
  const QORIDrwLeader_var leader = WriteNote(view, {width, 300}, outside);
  QORUnicodeString words = "Seam";
  const QORIDrwAnnotation_var beside =
      QORDrwSimpleTextFactory(view).CreateFeatText(width + 40, 300, JustifyLeft, 3, 1, &words, nullptr);
  ASSERT_EQ(beside->SetAssociativePosition(outside, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  for (const Sofa& next : {Sofa{true}, Sofa{true, 800}, Sofa{false}, Sofa{true, 800}, Sofa{false, 800}}) {
    SCOPED_TRACE(testing::Message() << (next.isLeft ? "left" : "right") << " hand, seat of " << next.seat);
    const QORIProduct_var there = Build(next, next.seat == sofa.seat ? own : MakeModules(next.seat));
    QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(there)->GetDocument()->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_NEAR(leader->GetPoint(1).x, next.X(next.GetWidth()), 1e-6);
    double x, y;
    beside->GetPosition(x, y);
    EXPECT_NEAR(x, next.X(next.GetWidth() + 40), 1e-6);
    EXPECT_NEAR(y, 300, 1e-6);
  }
}
