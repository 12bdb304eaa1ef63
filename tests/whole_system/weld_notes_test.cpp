// Notes on the welds of a vessel and of a girder: they point at where a shell ends, at a nozzle, or a flange, at a
// stiffener.
#include <array>

#include "host/features/link_services.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// Checks that notes stay with the spot they were put on while the part behind the view changes
// shape or is exchanged for another. Vessel builds a shell along x with nozzles standing out of
// it, and WeldNotes ties a note either to a drawn line or to a connector made for what lies behind
// that line, as its parameter says. Move and Exchange do not update the sheet; ExpectAt does so
// before it looks at its note, so a check always follows the change.
struct Vessel {
  static constexpr double radius = 30, ofNozzle = 8;

  explicit Vessel(double length, double at) {
    QORPartBuilder::AddPad(tool, {{}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, radius}, length);
    // Move shifts only the first nozzle. The one at 150 ends the shell's line on the right of the
    // first, at 142.
    for (const double place : {at, 150.}) AddNozzle(place);
  }
  void AddNozzle(double place) {
    nozzles.push_back(QORPartBuilder::AddPad(tool, GetPlane(place), {5, 0, 0, ofNozzle}, 50));
  }
  void Move(double place) const {
    const QORMathPlane::Coordinates coordinates = GetPlane(place).GetCoordinates();
    QORFields(nozzles[0]).SetReals("Plane", {coordinates.begin(), coordinates.end()});
  }
  // A nozzle rises along z from the shell's axis, so its length of 50 reaches past the radius of
  // 30. Seen from the front it interrupts the shell's upper line from place - 8 to place + 8.
  static QORMathPlane GetPlane(double place) { return {{place, 0, 0}, {1, 0, 0}, {0, 1, 0}}; }

  QORDocument* const document = QORPartBuilder::CreatePart("Vessel");
  // Made from the document, so it has to be declared after it.
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  std::vector<QORISpecObject_var> nozzles;
};

class WeldNotes : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  // The note points at place, but its line is sought at onLine, since more than one line can end
  // at place. For the left side of a nozzle at 60 it points at 52, while the line is found at 20,
  // well away from the nozzle.
  QORIDrwLeader_var PointToWeld(double place, double onLine, double height = Vessel::radius) const {
    const QORIDrawItem_var line = FindItem({onLine, height});
    QORBaseUnknown_var target = line;
    if (GetParam()) {
      // The connector is made from the cell and body behind the line, not from the line itself.
      const QORIBRepAccess_var access = QORFields(line).GetObject("Cell");
      target = QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), line->GetProduct(), access->GetCell(),
                                                          access->GetBody(), view);
    }
    return WriteNote(view, {place, height}, target);
  }
  void ExpectAt(const QORIDrwLeader_var& note, double place, double height = Vessel::radius) const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_LT(note->GetPoint(1).DistanceTo({place, height}), 1e-6) << note->GetPoint(1).x << " for " << place;
  }
  void Exchange(const Vessel& next) const {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  }
};
INSTANTIATE_TEST_SUITE_P(TiedTo, WeldNotes, testing::Bool(),
                         [](const auto& each) { return each.param ? "Connectors" : "Lines"; });

TEST_P(WeldNotes, GoAlongWithTheirNozzle) {
  const Vessel first(240, 60), next(240, 60), other(240, 100);
  view = sheet.Show(QORPartBuilder::GetRoot(first.document), Sheet::Front());
  const QORIDrwLeader_var left = PointToWeld(52, 20), right = PointToWeld(68, 100), beside = PointToWeld(20, 20);
  const auto expect = [&](double place) {
    SCOPED_TRACE(place);
    ExpectAt(left, place - Vessel::ofNozzle);
    ExpectAt(right, place + Vessel::ofNozzle);
    ExpectAt(beside, 20);
  };
  expect(60);
  const auto move = [&](const Vessel& vessel) {
    // At 110 the right note goes to 118, still short of the second nozzle at 142. 60 comes last,
    // so the vessel is back at its first shape when it is exchanged.
    for (const double place : {40, 110, 60}) {
      vessel.Move(place);
      expect(place);
    }
  };
  move(first);
  Exchange(next);
  expect(60);
  move(next);
  // Here the exchange alone takes the nozzle from 60 to 100, so the notes go to 92 and 108.
  Exchange(other);
  expect(100);
}

TEST_P(WeldNotes, StayAtTheirNozzleInALongerVessel) {
  const Vessel first(240, 60), longer(400, 60);
  view = sheet.Show(QORPartBuilder::GetRoot(first.document), Sheet::Front());
  // The third note points into the line from 0 to 52 and not at its end, so it must hold its place
  // without a weld to go by.
  const QORIDrwLeader_var left = PointToWeld(52, 20), right = PointToWeld(68, 100), beside = PointToWeld(40, 20);
  Exchange(longer);
  ExpectAt(left, 52);
  ExpectAt(right, 68);
  ExpectAt(beside, 40);
}

// Which part a flange, and move so far that another piece of that reaches where the notes were.
TEST_P(WeldNotes, GoAlongWithTheirStiffeners) {
  constexpr double flange = 15, thickness = 12, beside = 3;
  const auto getOutline = [](double low, double high) {
    return std::vector<double>{low, -50, 1, high, -50, 1, high, 50, 1, low, 50};
  };
  for (const bool isSection : {false, true}) {
    QORDocument* const girder = QORPartBuilder::CreatePart("Girder");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(girder);
    QORPartBuilder::AddPad(tool, {}, ToProfile(getOutline(0, 600)), flange);
    std::vector<QORISpecObject_var> stiffeners;
    // The stiffeners part the flange's top into pieces from 0 to 200, 212 to 400 and 412 to 600.
    for (const double place : {200, 400})
      stiffeners.push_back(QORPartBuilder::AddPad(tool, {{0, 0, flange}, {1, 0, 0}, {0, 1, 0}},
                                                  ToProfile(getOutline(place, place + thickness)), 80));
    view = sheet.Show(QORPartBuilder::GetRoot(girder), Sheet::Front());
    if (isSection) Sheet::Cut(view, {-10, 0, 610, 0});
    std::vector<QORIDrwLeader_var> left, right;
    for (const double place : {200, 400}) {
      left.push_back(PointToWeld(place - beside, place - beside, flange));
      right.push_back(PointToWeld(place + thickness + beside, place + thickness + beside, flange));
    }
    const QORIDrwLeader_var onFlange = PointToWeld(480, 480, flange);
    // When the first stiffener goes from 230 to 170, the middle piece comes to start at 182 and
    // covers 227, where the left note was. That note still has to go to 167, on the piece before
    // the stiffener.
    for (const auto& places : {std::array{230., 400.}, {170, 400}, {250, 450}, {150, 350}, {200, 400}}) {
      SCOPED_TRACE(testing::Message() << (isSection ? "section" : "view") << ", " << places[0] << " and " << places[1]);
      // Both profiles are written before the first ExpectAt, so one update sees both stiffeners
      // move.
      for (int i : {0, 1}) QORFields(stiffeners[i]).SetReals("Profile", getOutline(places[i], places[i] + thickness));
      for (int i : {0, 1}) {
        ExpectAt(left[i], places[i] - beside, flange);
        ExpectAt(right[i], places[i] + thickness + beside, flange);
      }
    }
    // The note at 480 was 68 to the right of the stiffener's side at 412. From the new side at 572
    // that would be 640, past the flange's end at 600, so it keeps its place, now to the left of
    // the stiffener.
    QORFields(stiffeners[1]).SetReals("Profile", getOutline(560, 560 + thickness));
    ExpectAt(onFlange, 480, flange);  // there is no room for it on the other side
  }
}

// Where the head of a tank meets its wall, which may be as flat as a lid, or of a free form.
TEST_F(PartDimension, KeepsNotesAtTheEndsOfACurveThatIsDrawnAnew) {
  for (const bool isFree : {false, true}) {
    SCOPED_TRACE(isFree);
    QORDocument* const tank = QORPartBuilder::CreatePart("Tank");
    const auto getOutline = [isFree](double left, double right, double top) {
      // The head starts at height right on the wall at x = 100 and ends at height left on the wall
      // at x = 0, in both forms.
      std::vector<double> outline{0, 0, 1, 100, 0, 1, 100, right};
      if (isFree)
        outline.insert(outline.end(), {4, 3, 70, top, 50, top, 0, left});
      else
        outline.insert(outline.end(), {2, 50, top, 0, left});
      return outline;
    };
    const QORISpecObject_var pad =
        QORPartBuilder::AddPad(QORPartBuilder::GetTool(tank), {}, ToProfile(getOutline(40, 40, 70)), 10);
    view = sheet.Show(QORPartBuilder::GetRoot(tank), Sheet::Top());
    // Sought at its middle, as at its ends the head meets the walls and one of those might be
    // found.
    const QORBaseUnknown_var head = FindItem({50, 70});
    const QORIDrwLeader_var left = WriteNote(view, {0, 40}, head), right = WriteNote(view, {100, 40}, head);
    // The first outline lowers only the top, so the ends must stay at 40 though the curve is
    // another. The next ones move the ends apart, to 60 and 30, then to 20 and 50, and the last is
    // the one the tank was built with.
    for (const auto& [atLeft, atRight, top] : {std::tuple(40, 40, 50), {60, 30, 80}, {20, 50, 85}, {40, 40, 70}}) {
      SCOPED_TRACE(testing::Message() << atLeft << ", " << atRight << ", " << top);
      QORFields(pad).SetReals("Profile", getOutline(atLeft, atRight, top));
      EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      EXPECT_LT(left->GetPoint(1).DistanceTo(QORMathPoint2D(0, atLeft)), 1e-6) << left->GetPoint(1).x;
      EXPECT_LT(right->GetPoint(1).DistanceTo(QORMathPoint2D(100, atRight)), 1e-6) << right->GetPoint(1).x;
    }
  }
}

}  // namespace
