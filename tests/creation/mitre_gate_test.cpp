// The other end of a lock is its mirror image: its gates are left hands of the first ones, and the plates below them
// are the same ones there.
#include <algorithm>
#include <vector>

#include "host/features/fields.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

struct End {
  QORMathPoint2D FindOnLeaf(const QORMathPoint2D& point) const {
    return point.Rotated({}, degrees * QORDegreeToRadian);
  }

  bool isOther = false;
  double degrees = 20;  // between the leaf and the way across the lock
  bool hasRib = true;   // on its leaf
};

struct Component {
  QORDocument* part;
  QORMathTransformation position;
};

std::vector<Component> MakeComponents(const End& end) {
  const double side = end.isOther ? -1 : 1;
  struct Box {
    double left, low, right, high;
  };
  const auto make = [side](const char* name, const std::vector<Box>& boxes) {
    QORDocument* const part = QORPartBuilder::CreatePart(name);
    for (const auto& [left, one, right, other] : boxes) {
      const auto [low, high] = std::minmax({side * one, side * other});
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {},
                             ToProfile(JoinCorners({{left, low}, {right, low}, {right, high}, {left, high}})), 100);
    }
    return part;
  };
  std::vector<Box> leaf = {{0, 0, 900, 20}, {0, -80, 70, 0}};
  if (end.hasRib) leaf.push_back({300, -60, 320, 0});
  return {{make("Wall", {{-300, -900, -200, 900}, {-350, 400, -300, 500}}), {}},
          {make("Leaf", leaf), TurnAboutZ(side * end.degrees * QORDegreeToRadian)},
          {make("Plate", {{-60, -40, 60, 40}}), {{}, {20, side * -300, 0}}}};
}

std::vector<QORIProduct_var> Build(const End& end) {
  const QORIProduct_var lock = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Lock"));
  std::vector<QORIProduct_var> instances;
  for (const auto& [part, position] : MakeComponents(end))
    instances.push_back(QORProductBuilder::AddInstance(lock, part, position));
  return instances;
}

}  // namespace

// The sides of the plate that run along the lock point the other way in the mirror, but nothing of the plate tells.
TEST_F(PartDimension, KeepsTheAngleBetweenAGateAndASymmetricalPlateInTheOtherHand) {
  view = sheet.Show(Build({})[0]->GetFather(), Sheet::Top());
  const Pick leaf = {End().FindOnLeaf({500, 20})}, along = {{80, -310}}, across = {{10, -340}};
  const QORIDrwDimDimension_var angles[] = {Create(DrwDimAngle, {along, leaf}, {200, -100}),
                                            Create(DrwDimAngle, {leaf, along}, {200, -100}),
                                            Create(DrwDimAngle, {leaf, across}, {200, -100})};
  Expect(angles[0], 110 * QORDegreeToRadian);
  for (const End& next : {End{true}, {}, {true, 23}, {false, 18}, {}}) {
    SCOPED_TRACE(testing::Message() << (next.isOther ? "other" : "first") << " end, " << next.degrees << " degrees");
    LeadTo(Build(next)[0]->GetFather());
    for (int i : {0, 1}) Expect(angles[i], (90 + next.degrees) * QORDegreeToRadian);
    Expect(angles[2], next.degrees * QORDegreeToRadian);
  }
}

// The rib has gone while the lock was its mirror image, so that its angles have missed that.
TEST_F(PartDimension, KeepsTheAngleToARibThatIsMissingInTheOtherHand) {
  const std::vector<QORIProduct_var> instances = Build({});
  view = sheet.Show(instances[0]->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var angle =
      Create(DrwDimAngle, {{End().FindOnLeaf({320, -30})}, {{-325, 400}}}, {200, -100});
  const double radians = angle->GetValue()->GetValue();
  for (const End& next : {End{false, 20, false}, {true, 20, false}, {true, 21, false}, {}}) {
    const std::vector<Component> components = MakeComponents(next);
    for (std::size_t i = 0; i < instances.size(); ++i) {
      const QORIProduct_var part = QORProductBuilder::GetRoot(components[i].part);
      QORFields(instances[i]).SetObject("Reference", part);
      QORProductBuilder::Move(instances[i], components[i].position);
    }
    QORUpdateContainer(sheet.GetContainer());
  }
  Expect(angle, radians);
}

// Its angles don't know which hand they were drawn in, which is their last number.
TEST_F(PartDimension, KeepsTheAnglesOfAnOlderDrawingInTheOtherHand) {
  view = sheet.Show(Build({})[0]->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{End().FindOnLeaf({500, 20})}, {{-325, 400}}}, {200, 500});
  const double radians = angle->GetValue()->GetValue();
  const QORIProperty_var properties = angle;
  for (const bool isOther : {true, false}) {
    CORBAAny stored;
    _SEQUENCE_CORBAAny arms;
    ASSERT_EQ(properties->GetProperty("OutputDimArms", stored), S_OK);
    ASSERT_TRUE(stored.Get(arms));
    arms.length(arms.length() - 1);
    stored.Set(arms);
    properties->SetProperty("OutputDimArms", stored);
    LeadTo(Build({isOther})[0]->GetFather());
    Expect(angle, radians);
  }
}
