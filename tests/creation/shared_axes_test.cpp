// Parts that were drawn where they belong in the assembly, as those of a vehicle are: its components all lie in the
// same axes, and one that is to stand elsewhere does so in the next revision of its part.
#include "tests/creation/part_scene.h"

namespace {

struct SharedAxes : PartDimension {
  using Profile = QORRawColldouble;

  static QORISpecObject_var Add(QORDocument* part, const Profile& profile, double bottom, double height) {
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {{0, 0, bottom}, {1, 0, 0}, {0, 1, 0}}, profile,
                                  height);
  }
  QORIProduct_var Place(QORDocument* part) const { return QORProductBuilder::AddInstance(root, part); }
  void Show() { view = sheet.Show(root, Sheet::Front()); }

  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
};

// By its own thickness, too: it could as well be its mirror image, which has one face where the other one was.
TEST_F(SharedAxes, LetADiscStandElsewhereInItsNextRevision) {
  constexpr double thickness = 5, top = 100;
  const Profile round{5, 0, 0, 110}, square{-80, -80, 1, 80, -80, 1, 80, 80, 1, -80, 80};
  const auto draw = [&](const Profile& profile, double bottom) {
    QORDocument* const part = QORPartBuilder::CreatePart("Disc");
    Add(part, profile, bottom, thickness);
    return part;
  };
  QORDocument* const arm = QORPartBuilder::CreatePart("Arm");
  Add(arm, {200, -20, 1, 300, -20, 1, 300, 20, 1, 200, 20}, top, 12);
  Place(arm);
  for (const Profile& profile : {round, square}) {
    const QORIProduct_var component = Place(draw(profile, 50));
    Show();
    const QORIDrwDimDimension_var near = Create(DrwDimDistance, {{{70, 50 + thickness}}, {{250, top}}}, {150, 80}),
                                  far = Create(DrwDimDistance, {{{70, 50}}, {{250, top}}}, {160, 80});
    for (const double bottom : {55., 50., 45., 46., 20.}) {
      SCOPED_TRACE(testing::Message() << "at " << bottom);
      const QORIProduct_var next = QORProductBuilder::GetRoot(draw(profile, bottom));
      QORFields(component).SetObject("Reference", next);
      Expect(near, top - bottom - thickness);
      Expect(far, top - bottom);
    }
    QORProductBuilder::RemoveInstance(component);
  }
}

// Their faces have the same names, too, as each is the first thing in its part.
TEST_F(SharedAxes, LetARodPassAnotherOne) {
  const auto draw = [&](double x, double radius) {
    QORDocument* const part = QORPartBuilder::CreatePart("Rod");
    Place(part);
    return Add(part, {5, x, 0, radius}, 0, 100);
  };
  draw(0, 20);
  const QORISpecObject_var rod = draw(100, 10);
  Show();
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{20, 50}}, {{90, 50}}}, {50, 120});
  Expect(gap, 70);
  for (const auto& [x, value] : {std::pair(-15., 45.), {-100., 70.}, {100., 70.}}) {
    SCOPED_TRACE(testing::Message() << "at " << x);
    QORFields(rod).SetReals("Profile", {5, x, 0, 10});
    Expect(gap, value);
  }
}

}  // namespace
