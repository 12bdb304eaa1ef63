// Notes on a pipe with bends stay at their places, however it is turned in the meantime.
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/features/link_services.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Puts two notes on each curve of a bent pipe, one on the drawn item and one on a connector to its
// cell, and remembers where they were written. The tests then move the component, turn the view or
// close a part, go back, and expect the leaders at the remembered places. The last test follows a
// nozzle instead and computes the place by projecting a point of its side. ExpectPlaces updates
// the sheet itself before it compares, and PointToEachCurve needs the view to be set first.
constexpr double quarter = QORPI / 2;

class PipeNotes : public PartDimension {
 protected:
  struct Note {
    QORIDrwLeader_var leader;
    QORMathPoint2D place;
    std::string what;
  };

  // 20 wide, around two corners: along x, y and z.
  PipeNotes() {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(pipe);
    // The centre line of a bend has the radius 15 and the pipe the radius 10, so 5 remain on the
    // inner side and the bend does not run into itself. The legs fit on because 50 + 15 is the 65
    // at which the second one starts.
    const QORRawColldouble leg{5, 0, 0, 10}, bend{5, 15, 0, 10};
    const QORMathVector x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
    QORPartBuilder::AddPad(tool, {{0, 0, 0}, y, z}, leg, 50);
    QORPartBuilder::AddShaft(tool, {{50, 15, 0}, -y, z}, bend, quarter);
    QORPartBuilder::AddPad(tool, {{65, 15, 0}, z, x}, leg, 40);
    QORPartBuilder::AddShaft(tool, {{65, 55, 15}, -z, x}, bend, quarter);
    QORPartBuilder::AddPad(tool, {{65, 70, 15}, x, y}, leg, 30);
  }
  void PointToEachCurve() {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const auto place = FindPlaceOn(item);
      if (!place) continue;
      const QORIBRepAccess_var access = QORFields(item).GetObject("Cell");
      const QORBaseUnknown_var connector = QORDrwConnectorFactory::CreateDrwConnector(
          sheet.GetContainer(), item->GetProduct(), access->GetCell(), access->GetBody(), view);
      for (const QORBaseUnknown_var& target : {QORBaseUnknown_var(item), connector})
        notes.push_back({WriteNote(view, *place, target), *place, access->GetCell()->GetDesignation()});
    }
  }
  void ExpectPlaces() const {
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [leader, place, what] : notes)
      EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-6) << what << " at " << place.x << ", " << place.y;
  }

  QORDocument* const pipe = QORPartBuilder::CreatePart("Pipe");
  std::vector<Note> notes;
};

TEST_F(PipeNotes, ComeBackWithTheirPipeAndTheirView) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Plant")),
                        component = QORProductBuilder::AddInstance(root, pipe);
  // Both directions have the length 1 and are at right angles to each other, yet no leg of the
  // pipe lies in the plane of the view or straight across it.
  const QORMathPlane plane({}, {0.8, 0, 0.6}, {-0.36, 0.8, 0.48});
  view = sheet.Show(root, plane);
  PointToEachCurve();
  // An empty list would pass every check. With two notes for each curve, more than 20 mean at
  // least eleven curves.
  ASSERT_GT(notes.size(), 20u);
  ExpectPlaces();
  const std::pair<QORMathVector, double> turns[] = {{{0, 0, 1}, 30}, {{0, 0, 1}, 90}, {{1, 0, 0}, 90}};
  for (const auto& [axis, degrees] : turns) {
    SCOPED_TRACE(testing::Message() << degrees << " degrees about " << (axis.x == 0 ? "z" : "x"));
    const QORMathTransformation turn = QORMathTransformation::Rotation({{}, axis}, degrees * QORDegreeToRadian);
    QORProductBuilder::Move(component, turn);
    // This update carries the notes through the turned state; without it the sheet would meet just
    // the pipe that is back in its place.
    QORUpdateContainer(sheet.GetContainer());
    QORProductBuilder::Move(component, {});
    ExpectPlaces();
    view->GetGenerationData()->SetPlane(turn * plane);
    QORUpdateContainer(sheet.GetContainer());
    view->GetGenerationData()->SetPlane(plane);
    ExpectPlaces();
  }
}

// Another part of the assembly is closed: the view waits for it, and so do all notes.
TEST_F(PipeNotes, StayWhenTheirViewTurnsWithoutOneOfItsParts) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Plant"));
  QORProductBuilder::AddInstance(root, pipe);
  QORProductBuilder::AddInstance(root, plate.document, {{}, {0, 100, 0}});
  view = sheet.Show(root, Sheet::Top());
  PointToEachCurve();
  ExpectPlaces();
  plate.document->Close();
  view->GetGenerationData()->SetPlane({{0, 0, 0}, {0.6, 0.8, 0}, {0, 0, 1}});
  QORUpdateContainer(sheet.GetContainer());
  view->GetGenerationData()->SetPlane(Sheet::Top());
  QORUpdateContainer(sheet.GetContainer());
  plate.document->Load();
  ExpectPlaces();
}

// From there a pipe has no sides, but shows its rims.
TEST_F(PipeNotes, GoToTheRimOfANozzleThatPointsAtTheReader) {
  constexpr double radius = 10, up = 80;
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Vessel"));
  QORPartBuilder::AddPad(tool, {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, 50}, 200);
  // At 0 degrees the nozzle stands upright, at 90 it points along -y, straight at the reader of
  // the front view, and beyond that it leans downwards.
  const auto getPlane = [](double x, double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathPlane({x, 0, 0}, {1, 0, 0}, {0, -std::sin(radians), std::cos(radians)});
  };
  const QORISpecObject_var nozzle =
      QORPartBuilder::AddShaft(tool, getPlane(70, 30), {0, 30, 1, radius, 30, 1, radius, 100, 1, 0, 100}, 2 * QORPI);
  const QORMathPlane fromFront({0, 0, 0}, {1, 0, 0}, {0, 0, 1});
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), fromFront);
  // The followed point lies 10 off the axis and 80 along it, on the side of the nozzle, which
  // reaches from 30 to 100. Seen from the front at 90 degrees it falls on the rim, at 80, 0 for a
  // nozzle at 70.
  const auto see = [&](const QORMathPlane& place) {
    QORMathPoint2D seen;
    QORDrwCoordConverter(view).SpaceToView(place.EvalPoint(radius, up), seen);
    return seen;
  };
  const QORMathPoint2D side = see(getPlane(70, 30));
  const QORIDrwLeader_var leader = WriteNote(view, side, FindItem(side));
  const auto expect = [&](const QORMathPlane& place) {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_LT(leader->GetPoint(1).DistanceTo(see(place)), 1e-6)
        << leader->GetPoint(1).x << ", " << leader->GetPoint(1).y;
  };
  constexpr double towardsReader = 90;
  const std::pair<double, double> places[] = {
      {70, towardsReader}, {90, towardsReader}, {90, 110}, {70, towardsReader}, {70, 30}};
  for (const auto& [x, degrees] : places) {
    SCOPED_TRACE(testing::Message() << degrees << " degrees, at " << x);
    Lay(nozzle, getPlane(x, degrees));
    expect(getPlane(x, degrees));
  }
  // With 30 the view looks straight along the nozzle, which is laid at 30 degrees; with 90 it is
  // the front view again.
  for (const double degrees : {30.0, 90.0}) {
    SCOPED_TRACE(testing::Message() << "seen from " << degrees << " degrees");
    const double radians = (90 - degrees) * QORDegreeToRadian;
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {1, 0, 0}, {0, std::sin(radians), std::cos(radians)}});
    expect(getPlane(70, 30));
  }
  Lay(nozzle, getPlane(70, towardsReader));
  expect(getPlane(70, towardsReader));
  QORDeleteFeature(nozzle);
  EXPECT_NE(QORUpdateContainer(sheet.GetContainer()), S_OK) << "who reads the drawing has to know that it is gone";
}

}  // namespace
