// Turned parts of random sizes, seen from random directions: their dimensions say what the profile and the direction
// say, also after both have changed.
#include <cmath>
#include <optional>
#include <random>

#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "tests/creation/part_scene.h"

namespace {

constexpr double tolerance = 1e-6;

class RandomTurnedPart : public PartDimension, public testing::WithParamInterface<unsigned> {
 protected:
  struct Side {
    QORMathPoint2D low, high;
    QORMathPoint2D GetMiddle() const { return low + 0.5 * (high - low); }
    QORMathVector2D GetDirection() const { return QORMathDirection2D(high - low); }
  };

  // The engine's number is cut to 0 to 999, so a pick can be from itself but stops a thousandth of
  // the range short of to: between 8 and 16 the largest is 15.992.
  double Pick(double from, double to) { return from + (to - from) * (random_() % 1000) / 1000; }
  // Three rounds add a face and then a shoulder each, so the faces begin at corners 0, 2 and 4.
  // The middle round keeps its radius and gives a cylinder. Each face climbs by at least 8, which
  // keeps the slope in FindSide from a division by zero.
  void ChangeProfile() {
    constexpr int steps = 3;
    corners_ = {{Pick(15, 25), 0}};
    for (int i = 0; i < steps; ++i) {
      corners_.emplace_back(i == 1 ? corners_.back().x : Pick(8, 25), corners_.back().y + Pick(8, 16));
      corners_.emplace_back(corners_.back().x + Pick(1, 4), corners_.back().y);
    }
    QORRawColldouble profile{0, 0};
    for (const QORMathPoint2D& corner : corners_) profile.Append({1, corner.x, corner.y});
    profile.Append({1, 0, corners_.back().y});
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document_);
    // The shaft is made once and later only gets new numbers, so the dimensions made on it still
    // have the same feature to follow.
    if (!shaft_) shaft_ = QORPartBuilder::AddShaft(tool, Sheet::Front(), profile, QOR2PI);
    QORFields(shaft_).SetReals("Profile", {profile.begin(), profile.end()});
  }
  QORMathPlane ChooseDirection() {
    // A tilt below 1.2 keeps the view from looking straight down the axis, where left in FindSide
    // would have no length.
    const double turn = Pick(0, QOR2PI), tilt = Pick(0, 1.2);
    const QORMathVector right(std::cos(turn), std::sin(turn), 0), back(-right.y, right.x, 0);
    return {{0, 0, 0}, right, std::sin(tilt) * back + std::cos(tilt) * QORMathVector(0, 0, 1)};
  }

  // The outline of the face between the two corners, left or right: where it turns away from the viewer. None: the view
  // shows it from all around.
  std::optional<Side> FindSide(int corner, bool isLeft) const {
    const QORMathPoint2D &low = corners_[corner], &high = corners_[corner + 1];
    const QORMathVector normal = plane_.GetNormal(), up(0, 0, 1);
    const QORMathVector toViewer = QORMathDirection(normal - (normal * up) * up), left = Cross(normal, up);
    // An outline is where the line of sight grazes the surface. For a radius that grows by slope
    // per unit of height, the way out to it has to point towards the viewer by slope times the
    // tangent of the tilt. That is 0 for a cylinder. A slope of 0.5 at a tilt of 1.2 gives about
    // 1.29, more than a unit vector can have, so there is no outline.
    const double slope = (high.x - low.x) / (high.y - low.y), share = slope * (normal * up) / left.Norm();
    if (std::abs(share) >= 1) return {};
    const QORMathVector out =
        share * toViewer + (isLeft ? 1 : -1) * std::sqrt(1 - share * share) * QORMathDirection(left);
    const auto see = [&](const QORMathPoint2D& point) {
      QORMathPoint2D seen;
      plane_.Project(QORMathPoint() + point.x * out + point.y * up, seen.x, seen.y);
      return seen;
    };
    return Side{see(low), see(high)};
  }

  struct Made {
    int corners[2];
    bool areLeft[2];
    QORDrwDimType kind;
    QORIDrwDimDimension_var dimension;
  };
  // A face without an outline in the first view gets neither dimension nor entry, so how many are
  // checked later depends on the seed.
  void Make(const Made& wanted) {
    // The method Pick hides the type of that name, hence the word class.
    std::vector<class Pick> picks;
    for (int i = 0; i < (wanted.kind == DrwDimLength ? 1 : 2); ++i) {
      const std::optional<Side> side = FindSide(wanted.corners[i], wanted.areLeft[i]);
      if (!side) return;
      picks.push_back({side->GetMiddle()});
    }
    made_.push_back(wanted);
    made_.back().dimension = Create(wanted.kind, picks, {Pick(-40, 40), Pick(-20, 60)});
    EXPECT_TRUE(made_.back().dimension) << Describe(wanted);
  }
  static std::string Describe(const Made& made) {
    const auto name = [&](int i) { return std::to_string(made.corners[i]) + (made.areLeft[i] ? " left" : " right"); };
    return "kind " + std::to_string(made.kind) + " on " + name(0) + (made.kind == DrwDimLength ? "" : ", " + name(1));
  }
  void Expect(const char* when) const {
    for (const Made& made : made_) {
      SCOPED_TRACE(testing::Message() << Describe(made) << ", " << when);
      if (!made.dimension) continue;
      const std::optional<Side> first = FindSide(made.corners[0], made.areLeft[0]),
                                second = FindSide(made.corners[1], made.areLeft[1]);
      const bool isShown = first && (second || made.kind == DrwDimLength);
      EXPECT_EQ(!IsMarked(made.dimension), isShown);
      if (!isShown) continue;
      const double value = made.dimension->GetValue()->GetValue();
      if (made.kind == DrwDimLength) {
        EXPECT_NEAR(value, first->low.DistanceTo(first->high), tolerance);
      } else if (made.kind == DrwDimDistance) {
        // The cross product with a unit vector is the distance square to the first outline. For
        // the two sides of the cylinder it is twice the radius, however the view is tilted.
        EXPECT_NEAR(value, std::abs(Cross(first->GetDirection(), second->low - first->low)), tolerance);
      } else {  // whichever of the angles at their crossing
        // An angle of 30 degrees may come out as 150 here; both have the sine 0.5.
        EXPECT_NEAR(std::abs(std::sin(value)), std::abs(Cross(first->GetDirection(), second->GetDirection())),
                    tolerance);
      }
    }
  }
  void Run() {
    ChangeProfile();
    plane_ = ChooseDirection();
    view = sheet.Show(QORPartBuilder::GetRoot(document_), plane_);
    constexpr int firstCone = 0, cylinder = 2, secondCone = 4;
    for (const bool isLeft : {true, false}) {
      for (const int corner : {firstCone, cylinder, secondCone}) Make({{corner, corner}, {isLeft}, DrwDimLength, {}});
      Make({{firstCone, secondCone}, {isLeft, true}, DrwDimAngle, {}});
      Make({{cylinder, firstCone}, {isLeft, false}, DrwDimAngle, {}});
    }
    Make({{cylinder, cylinder}, {true, false}, DrwDimDistance, {}});
    Expect("as it was made");
    for (int i = 0; i < 3; ++i) {
      // plane_ still holds the direction that the view has. It changes just before SetPlane, since
      // FindSide works from it and has to agree with what is shown.
      ChangeProfile();
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      Expect("with other sizes");
      plane_ = ChooseDirection();
      ASSERT_EQ(view->GetGenerationData()->SetPlane(plane_), S_OK);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      Expect("from another side");
    }
  }

 private:
  std::mt19937 random_{GetParam()};
  QORDocument* const document_ = QORPartBuilder::CreatePart("Turned");
  QORISpecObject_var shaft_;
  std::vector<QORMathPoint2D> corners_;  // radius and height
  QORMathPlane plane_;
  std::vector<Made> made_;
};

TEST_P(RandomTurnedPart, SaysWhatItsProfileSaysFromThere) { Run(); }
INSTANTIATE_TEST_SUITE_P(All, RandomTurnedPart, testing::Range(1u, 7u));

}  // namespace
