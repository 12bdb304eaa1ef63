// A view is laid out anew in its plane, or looks at the part from behind: what is tied to the part stays at its place.
#include "host/drawing/annotation_parts.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/creation/part_scene.h"

namespace {

constexpr double tolerance = 1e-6;

QORMathPoint2D GetMiddle(const QORISpecObject_var& annotation) {
  QORMathPoint2D corners[4];
  QORIDrwAnnotationComponent_var(annotation)->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
  EXPECT_GT(corners[0].DistanceTo(corners[3]), 1);
  return corners[0] + (corners[3] - corners[0]) / 2;
}

class TurnedNotes : public PartDimension {
 protected:
  struct Note {
    const char* what;
    QORISpecObject_var feature;
    QORIDrwLeader_var leader = {};
    std::vector<QORMathPoint2D> places = {};  // before the view is turned
  };

  QORBaseUnknown_var Connect(const QORIDrawItem_var& item) const {
    const QORIBRepAccess_var access = QORFields(item).GetObject("Cell");
    return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), item->GetProduct(), access->GetCell(),
                                                      access->GetBody(), view);
  }
  QORISpecObject_var Write(const QORMathPoint2D& at, QORDrwAnchorPoint anchor = AnchorTopLeft) const {
    QORUnicodeString lines[] = {"Deburr"};
    const QORIDrwTextProperties_var text =
        QORDrwSimpleTextFactory(view).CreateFeatText(at.x, at.y, JustifyLeft, 5, 1, lines, nullptr);
    text->SetAnchorPoint(anchor);
    return text;
  }
  Note Point(const char* what, const QORISpecObject_var& note, const QORMathPoint2D& at,
             const QORBaseUnknown_var& target) const {
    const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(sheet.GetContainer());
    leader->SetPoint(0, at.x, at.y);
    leader->SetPoint(1, at.x + 5, at.y + 8);
    QORIDrwEltWithLeader_var(note)->AddLeader(leader);
    EXPECT_EQ(leader->SetPointedElement(target), S_OK) << what;
    return {what, note, leader};
  }
  static std::vector<QORMathPoint2D> GetPlaces(const Note& note) {
    std::vector<QORMathPoint2D> places = {GetMiddle(note.feature)};
    for (int i = 1; note.leader && i <= note.leader->GetNbPoint(); ++i) places.push_back(note.leader->GetPoint(i));
    return places;
  }

  // The view's axes as they are.
  void ExpectToTurn(std::vector<Note> notes, const QORMathVector& right, const QORMathVector& up) const {
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (Note& each : notes) each.places = GetPlaces(each);
    const QORMathPlane before({0, 0, 0}, right, up);
    const struct {
      const char* how;
      QORMathVector x, y;
    } turns[] = {
        {"from behind", -right, up},  {"as it was", right, up},          {"from behind, upside down", right, -up},
        {"upside down", -right, -up}, {"from behind, lying", up, right}, {"as it was again", right, up}};
    for (const auto& [how, x, y] : turns) {
      const QORMathPlane plane({0, 0, 0}, x, y);
      ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (const Note& each : notes) {
        SCOPED_TRACE(testing::Message() << each.what << ", " << how);
        const std::vector<QORMathPoint2D> places = GetPlaces(each);
        ASSERT_EQ(places.size(), each.places.size());
        for (std::size_t i = 0; i < places.size(); ++i) {
          QORMathPoint2D turned;
          plane.Project(before.EvalPoint(each.places[i].x, each.places[i].y), turned.x, turned.y);
          EXPECT_LT(places[i].DistanceTo(turned), tolerance)
              << i << ": " << places[i].x << ", " << places[i].y << " not " << turned.x << ", " << turned.y;
        }
        EXPECT_EQ(QORIDrwAnnotation_var(each.feature)->GetOrientation(), 0) << "it is still read from below";
      }
    }
  }
};

TEST_F(TurnedNotes, StayAtTheirPlacesOfAPlate) {
  const QORIDrawItem_var rim = FindItem({31, 30}), side = FindItem({0, 20}), top = FindItem({50, 60});
  QORUnicodeString number = "7", datum = "A";
  const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(view).CreateBalloon(20, 60, 10, 80, number);
  EXPECT_EQ(balloon->GetLeader(1)->SetPointedElement(Connect(top)), S_OK);
  const QORIDrwEltWithLeader_var letter = QORDrwDatumFeatureFactory(view).CreateDatumFeature(0, 15, -20, 15, datum);
  EXPECT_EQ(letter->GetLeader(1)->SetPointedElement(Connect(side)), S_OK);
  const QORISpecObject_var beside = Write({33, 30}, AnchorMiddleLeft);
  const QORIDrwGDT_var tolerance = QORDrwGDTFactory(view).CreateGDT(90, 60);
  constexpr int flatness = 2;
  tolerance->SetToleranceType(1, flatness);
  tolerance->SetTolerance(1, 0, "0.1", 0);
  tolerance->SetPosition(110, 75);
  const QORIDrwLeader_var end = QORIDrwEltWithLeader_var(tolerance)->GetLeader(1);
  EXPECT_EQ(end->SetPointedElement(Connect(top)), S_OK);
  const QORBaseUnknown_var hole = Connect(rim);
  EXPECT_EQ(QORIDrwAnnotation_var(beside)->SetAssociativePosition(hole, 0, 1, AssDefaultBehavior, AssNearestPoint),
            S_OK);
  ExpectToTurn({Point("a note that points at a hole", Write({60, 80}), {31, 30}, hole),
                Point("at the line of a side", Write({-50, 40}), {0, 20}, side),
                {"a balloon", balloon, balloon->GetLeader(1)},
                {"a datum", letter, letter->GetLeader(1)},
                {"a tolerance", tolerance, end},
                {"a text beside a hole", beside}},
               {1, 0, 0}, {0, 1, 0});
}

TEST_F(TurnedNotes, StayOnTheirSideOfAShaft) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
                           {0, 0, 1, 15, 0, 1, 15, 40, 1, 22.5, 40, 1, 22.5, 90, 1, 0, 90}, QOR2PI);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  const QORIDrawItem_var above = FindItem({20, 15}), below = FindItem({60, -22.5});
  ExpectToTurn({Point("a note that points at the upper side", Write({40, 50}), {10, 15}, Connect(above)),
                Point("at the lower side", Write({70, -50}), {70, -22.5}, Connect(below)),
                Point("at the line of the upper side", Write({-40, 30}), {5, 15}, above),
                Point("at the line of the lower side", Write({100, -30}), {80, -22.5}, below)},
               {1, 0, 0}, {0, 0, 1});
}

}  // namespace
