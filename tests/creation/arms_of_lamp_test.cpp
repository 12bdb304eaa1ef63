// Equal arms stand round the column of a lamp, which is exchanged for its next revision. Some makers put all arms in at
// the axis, and turn them: these differ in nothing else.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

// How a revision of the lamp differs from the first one. Only the turn changes the angles that are
// expected afterwards; the other members change heights, order or documents.
struct Lamp {
  const char* what;
  double turned = 0, height = 0;  // of its arms
  bool isReversed = false;        // they were put in in the other order
  int begun = 0;                  // with which of them
  bool hasNewParts = false;
};

// A point 100 from the axis on the arm at this angle, moved sideways from its middle line. With
// half of the width it is on the arm's edge, which runs parallel to that line.
QORMathPoint2D At(double degrees, double side) {
  return QORMathPoint2D(100, side).Rotated({}, degrees * QORDegreeToRadian);
}

QORDocument* MakeBar(double from, double to, double width) {
  QORDocument* const document = QORPartBuilder::CreatePart("Bar");
  const double half = width / 2;
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {from, -half, 1, to, -half, 1, to, half, 1, from, half},
                         8);
  return document;
}

}  // namespace

TEST_F(PartDimension, StaysAtItsArmOfALamp) {
  constexpr int start = 20;
  constexpr double width = 8;
  const auto makeColumn = [] { return MakeBar(20, 150, 4); };
  QORDocument* const column = makeColumn();
  // The second number is that from the axis to where an arm is put in.
  for (const auto& [count, foot] : {std::pair(6, 0.0), {6, 25.0}, {5, 25.0}}) {
    const int pitch = 360 / count;
    // The arm is drawn nearer to its origin by as much as it is moved out when it is put in, so in
    // the lamp it reaches from 25 to 150 either way.
    const auto makeArm = [foot] { return MakeBar(25 - foot, 150 - foot, width); };
    QORDocument* const firstArm = makeArm();
    const auto build = [&](const Lamp& lamp) {
      const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Lamp"));
      QORDocument* const arm = lamp.hasNewParts ? makeArm() : firstArm;
      QORProductBuilder::AddInstance(root, lamp.hasNewParts ? makeColumn() : column);
      for (int i = 0; i < count; ++i) {
        // Of six arms, the first one put in lies at 20 + 5 * 60 = 320 degrees when reversed. Begun
        // with 1, it lies at 80, and the last one at 380, which is 20 again.
        const double degrees = start + lamp.turned + pitch * (lamp.isReversed ? count - 1 - i : i + lamp.begun);
        const auto turn = TurnAboutZ(degrees * QORDegreeToRadian);
        QORProductBuilder::AddInstance(root, arm, turn * QORMathTransformation({}, {foot, 0, lamp.height}));
      }
      return root;
    };
    // The lamp is shown through an instance in a house, so that a revision can be exchanged by its
    // reference while the dimensions stay.
    const QORIProduct_var first = build({""}),
                          house = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("House")),
                          shown = QORProductBuilder::AddInstance(house, QORILinkableObject_var(first)->GetDocument());
    view = sheet.Show(house, Sheet::Top());
    std::vector<QORIDrwDimDimension_var> angles;
    for (const int degrees : {start, start + pitch})
      angles.push_back(Create(DrwDimAngle, {{{100, 2}}, {At(degrees, width / 2)}}, At(degrees / 2.0, 0)));
    for (const Lamp& lamp : {Lamp{"turned by half of their pitch", pitch / 2.0},
                             {"turned so, with parts that were made anew", pitch / 2.0, 0, false, 0, true},
                             {"turned by more than half of it", 0.65 * pitch},
                             {"turned, and put in in the other order", 0.35 * pitch, 0, true},
                             {"higher, and put in in the other order", 0, 30, true},
                             {"turned a little, and begun with the next one", 5, 0, false, 1}}) {
      SCOPED_TRACE(testing::Message() << count << " arms, " << lamp.what << ", put in at " << foot);
      const QORIProduct_var next = build(lamp);
      // The first lamp is put back after each revision, so the next one starts from the same
      // state.
      for (const auto& [lies, turned] : {std::pair(next, lamp.turned), {first, 0}}) {
        QORFields(shown).SetObject("Reference", lies);
        for (int i = 0; i < std::ssize(angles); ++i)
          Expect(angles[i], (start + turned + i * pitch) * QORDegreeToRadian);
      }
    }
  }
}
