// Dimensions of a part: from the pick in a generated view to the new value after an edit.
#include "host/part/part.h"

#include <set>

#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnSelectionSetFacade.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "tests/experts/scene.h"
#include "tests/views/plate.h"

namespace {

// Follows dimensions of a plate from a pick to a stored constraint and back. Measure turns picks
// into selections, lets an expert compute the value and has a constraint made from the result;
// MeasureAgain starts from the connectors of that constraint instead, so it sees the part as it is
// after an edit. The later tests pick lines of generated views, ask a decision expert which kinds
// fit, and check those kinds, their values and that constraints can be made. The plate, sheet and
// view are shared by the helpers and built in that order, since the view shows the plate on the
// sheet.
class PartDimensionTest : public testing::Test {
 protected:
  struct PickOnPart {
    QORIBRepAccess_var cell;
    QORMathPoint2D point;
    // AnnPickAxis instead measures from the axis of a rim, as the distance between two holes
    // needs.
    QORAnnInfo info = AnnPickElement;
  };

  // The rim on the top of the plate about that centre.
  QORIBRepAccess_var FindRim(const QORMathPoint& centre) const {
    const QORBody_var body = plate.GetBody();
    const QORListValQORBaseUnknown_var edges = body->ListEdges();
    // An edge whose curve is not a circle gives an empty handle and is passed over. The height of
    // the centre counts too, which tells the top rim from one at another height of the same hole.
    for (const QOREdge_var edge : edges)
      if (const QORCircle_var circle = edge->GetCurve(); circle && circle->GetCenter().DistanceTo(centre) < 1e-6)
        return QORBRepDecodeCellInBody(edge, body);
    // The test asserts on the result before it measures, so a missing rim ends it there.
    return nullptr;
  }

  // Measures what is picked, and answers the constraint that was made for it.
  QORICst_var Measure(QORDrwDimType type, const std::vector<PickOnPart>& picks, double expected) const {
    // Owns the selections, while the list and the array below hold plain pointers to them. It has
    // to outlive the expert and the making of the constraint; growing it moves the owners, not the
    // selections.
    std::vector<std::unique_ptr<QORAnnSelection>> selections;
    QORListPtrQORAnnSelection list;
    std::vector<QORAnnAnnotable*> elements;
    for (const PickOnPart& pick : picks) {
      selections.push_back(
          std::make_unique<QORAnnSelection>(view, pick.cell, plate.GetRoot(), &pick.point, pick.info, now));
      EXPECT_EQ(selections.back()->FormatData(), S_OK);
      list.Append(selections.back().get());
      elements.push_back(selections.back().get());
    }
    const std::unique_ptr<QORAnnExpert> expert(
        QORAnnExpert::Create(type, plane, static_cast<int>(elements.size()), elements.data(), place, DimPosFirst, now));
    EXPECT_TRUE(expert && expert->Run());
    QORAnnDescription description(DrwDimNoType, now);
    expert->GetDescription(description);
    EXPECT_NEAR(description.GetValue(), expected, 1e-9);

    int elementsKind;
    QORIDimCst_var made;
    EXPECT_EQ(QORAnnSelectionSetFacade::Create(view, list)
                  ->CreateDimConstraint(type, expert.get(), &place, nullptr, &description, DrwDimProjectedMeasure,
                                        DrwDimProjectedRep, nullptr, nullptr, ChfRepTwo, &elementsKind, &made),
              S_OK);
    // The picks are cells of the part, and the constraint must report its elements as lying there.
    EXPECT_EQ(elementsKind, CstElementsInPart);
    return made;
  }

  // From the connectors that the constraint holds.
  double MeasureAgain(QORDrwDimType type, const QORICst_var& constraint) const {
    std::vector<std::unique_ptr<QORAnnParent>> parents;
    std::vector<QORAnnAnnotable*> elements;
    // No pick is used here: each connector becomes a parent, in the order in which the constraint
    // lists them.
    for (const QORIDrwConnector_var connector : constraint->GetElementList()) {
      parents.push_back(std::make_unique<QORAnnParent>(connector, now));
      elements.push_back(parents.back().get());
    }
    const std::unique_ptr<QORAnnExpert> expert(
        QORAnnExpert::Create(type, plane, static_cast<int>(elements.size()), elements.data(), place, DimPosFirst, now));
    // A distance or diameter is not negative, so -1 stands apart as the sign that the elements no
    // longer give a dimension.
    if (!expert || !expert->Run()) return -1;
    QORAnnDescription description(DrwDimNoType, now);
    expert->GetDescription(description);
    return description.GetValue();
  }

  Plate plate;
  Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  // The same plane as the view is shown on, so that picks and experts share their coordinates.
  const QORMathPlane plane = Sheet::Top();
  const QORMathPoint2D place{60, 80};
};

TEST_F(PartDimensionTest, FollowsTheEdgesThatItWasMadeOn) {
  // The left hole has radius 6, so its rim runs through x = 25 + 6 = 31; the right one has radius
  // 10 and runs through 70 + 10 = 80. Between the axes lie 70 - 25 = 45.
  const QORIBRepAccess_var left = FindRim({25, 30, 10}), right = FindRim({70, 30, 10});
  ASSERT_TRUE(left && right);
  const QORICst_var diameter = Measure(DrwDimDiameter, {{left, {31, 30}}}, 12);
  const QORICst_var distance =
      Measure(DrwDimDistance, {{left, {31, 30}, AnnPickAxis}, {right, {80, 30}, AnnPickAxis}}, 45);
  ASSERT_TRUE(diameter && distance);

  // Neither constraint is touched by the edits. The left centre stays at 25 while the right one
  // goes to 85, so the distance becomes 60, whatever the new diameter is.
  Plate::SetDiameter(plate.left, 18);
  Plate::MoveHole(plate.right, 85, 30);
  EXPECT_NEAR(MeasureAgain(DrwDimDiameter, diameter), 18, 1e-9);
  EXPECT_NEAR(MeasureAgain(DrwDimDistance, distance), 60, 1e-9);

  // Takes away one end of the distance. The diameter rests on the left hole alone and must
  // survive.
  QORDeleteFeature(plate.right);
  EXPECT_EQ(MeasureAgain(DrwDimDistance, distance), -1);
  EXPECT_NEAR(MeasureAgain(DrwDimDiameter, diameter), 18, 1e-9);
}

// Picks on the lines of a view, by points that they run through.
TEST_F(PartDimensionTest, OffersWhatTheLinesOfAViewAllow) {
  // The second axis has length 1, as 0.64 + 0.36 = 1, and leans out of the plate. An edge of 60
  // along y therefore appears 60 * 0.8 = 48 long, while measuring the true dimension gives 60
  // again.
  const QORMathPlane aslant({0, 0, 0}, {1, 0, 0}, {0, 0.8, 0.6});
  const struct {
    const char* what;
    QORMathPlane plane;
    std::vector<QORMathPoint2D> picks;
    // Compared in this order, so a change of order fails as well as a missing kind. For the edge
    // and the rim the first value is 25 - 6 = 19, up to the near side of the hole and not its
    // centre.
    std::vector<int> kinds;
    double value;  // of the first kind
    QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure;
  } cases[] = {
      {"edge", Sheet::Top(), {{30, 0}}, {DrwDimLength, DrwDimLengthCurvilinear}, 100},
      {"rim", Sheet::Top(), {{31, 30}}, {DrwDimDiameter, DrwDimRadius, DrwDimLengthCircular}, 12},
      {"edge and rim", Sheet::Top(), {{0, 12}, {19, 30}}, {DrwDimDistance, DrwDimDistanceMin}, 19},
      {"side of a hole", Sheet::Front(), {{31, 4}}, {DrwDimDiameterCylinder, DrwDimRadiusCylinder, DrwDimLength}, 12},
      {"foreshortened edge", aslant, {{0, 10}}, {DrwDimLength, DrwDimLengthCurvilinear}, 48},
      {"its true size", aslant, {{0, 10}}, {DrwDimLength, DrwDimLengthCurvilinear}, 60, DrwDimTrueDimMeasure},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    const QORIView_var shown = sheet.Show(plate.GetRoot(), expected.plane);
    std::vector<std::unique_ptr<QORAnnSelection>> selections;
    QORListPtrQORAnnSelection list;
    for (const QORMathPoint2D& pick : expected.picks)
      for (const QORIDrawItem_var& item : Sheet::ItemsOf(shown)) {
        const QORAnn2DGeometry drawn(item, now);
        // Points are skipped so that a pick does not catch a drawn point in place of the line. The
        // first item that runs through the pick is taken.
        if (drawn.GetGeometryType() == d2Point || drawn.GetObject()->DistanceWithPoint(pick) > 1e-6) continue;
        selections.push_back(std::make_unique<QORAnn3D2DSelection>(shown, item, nullptr, &pick, AnnPickElement, now));
        list.Append(selections.back().get());
        break;
      }
    // A pick that met no item would otherwise go unnoticed and leave a shorter selection.
    ASSERT_EQ(selections.size(), expected.picks.size());
    const std::unique_ptr<QORAnnDecisionExpert> decision(QORAnnDecisionExpert::sCreateInstance(shown, list, now));
    ASSERT_EQ(decision->SetMeasuringMode(expected.mode, nullptr), S_OK);
    int preferred;
    QORRawCollint kinds;
    EXPECT_EQ(decision->GetTypeList(preferred, kinds), S_OK);
    std::vector<int> found;
    for (int i = 1; i <= kinds.Size(); ++i) found.push_back(kinds[i]);
    EXPECT_EQ(found, expected.kinds);
    // A position counted from 1, not a kind: it is 1 in each row although the first kinds differ.
    EXPECT_EQ(preferred, 1);
    QORAnnDescription description(DrwDimNoType, now);
    decision->GetDescriptionOfPreferencial(description);
    EXPECT_NEAR(description.GetValue(), expected.value, 1e-9);
  }
}

// On pairs of lines of a plate that stands turned in an assembly. A constraint is only made if the dimension can be
// built again from its connectors.
TEST_F(PartDimensionTest, MakesWhatItOffers) {
  // Turned by 0.5 about a vertical axis, so that edges along x or y of the plate are not parallel
  // to the axes of the top view.
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(assembly, plate.document,
                                 QORMathTransformation::Rotation({{1, 2, 3}, QORMathVector(0, 0, 1)}, 0.5));
  std::set<int> made;
  for (const QORMathPlane& seenFrom : {Sheet::Top(), Sheet::Front()}) {
    const QORIView_var shown = sheet.Show(assembly, seenFrom);
    const QORListValQORIDrawItem_var items = Sheet::ItemsOf(shown);
    const auto pick = [&](int item) {
      const QORAnn2DGeometry drawn(items[item], now);
      // Three tenths of the way from the start to the reference point, which keeps the pick off
      // both where they differ.
      const QORMathPoint2D start = drawn.GetStartPoint(1),
                           point = start + 0.3 * (drawn.GetReferencePt(nullptr) - start);
      return std::make_unique<QORAnn3D2DSelection>(shown, items[item], nullptr, &point, AnnPickElement, now);
    };
    // Each item is taken alone and then with every eleventh one after it: item 1 goes with 12, 23
    // and so on. This keeps the number of pairs bearable and still reaches many combinations.
    constexpr int step = 11;
    for (int first = 1; first <= items.Size(); ++first)
      for (int second = first; second <= items.Size(); second += step) {
        SCOPED_TRACE(std::to_string(first) + " and " + std::to_string(second));
        const auto one = pick(first), other = pick(second);
        QORListPtrQORAnnSelection list{one.get()};
        std::vector<QORAnnAnnotable*> elements{one.get()};
        // When both indices are equal the item is picked once, since the same line twice would be
        // another question.
        if (second != first) {
          list.Append(other.get());
          elements.push_back(other.get());
        }
        const std::unique_ptr<QORAnnDecisionExpert> decision(QORAnnDecisionExpert::sCreateInstance(shown, list, now));
        int preferred, elementsKind;
        QORRawCollint kinds;
        // A pair may allow no dimension at all; the list is then empty and the loop below does
        // nothing.
        decision->GetTypeList(preferred, kinds);
        for (int i = 1; i <= kinds.Size(); ++i) {
          const auto type = static_cast<QORDrwDimType>(kinds[i]);
          const std::unique_ptr<QORAnnExpert> expert(QORAnnExpert::Create(
              type, seenFrom, static_cast<int>(elements.size()), elements.data(), place, DimPosFirst, now));
          // What the decision expert offers must be computable by the expert for that kind, with
          // the same selections.
          ASSERT_TRUE(expert->Run());
          QORAnnDescription description(DrwDimNoType, now);
          expert->GetDescription(description);
          QORIDimCst_var constraint;
          EXPECT_EQ(
              QORAnnSelectionSetFacade::Create(shown, list)
                  ->CreateDimConstraint(type, expert.get(), &place, nullptr, &description, DrwDimProjectedMeasure,
                                        DrwDimProjectedRep, nullptr, nullptr, ChfRepTwo, &elementsKind, &constraint),
              S_OK)
              << "kind " << type;
          made.insert(type);
        }
      }
  }
  // Guards against passing on too little: the loops would also succeed if hardly anything were
  // offered.
  EXPECT_EQ(made, (std::set<int>{DrwDimDistance, DrwDimLength, DrwDimLengthCurvilinear, DrwDimAngle, DrwDimRadius,
                                 DrwDimRadiusCylinder, DrwDimRadiusEdge, DrwDimDiameter, DrwDimDiameterCylinder,
                                 DrwDimDiameterEdge, DrwDimLengthCircular, DrwDimDistanceMin}));
}

}  // namespace
