// Notes at a bent edge stay at their places of it when the edge becomes longer, is cut off, or is bent otherwise.
#include <algorithm>
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

constexpr double pitch = 35;

// Of a neck whose lower edge runs below one pin after the other.
std::vector<double> DrawNeck(int pins, double stretch = 1, double bulge = 0) {
  const auto getHeight = [](double x) { return 60 * std::sin(x / 90) + 0.3 * x; };
  constexpr double line = 1, spline = 4, top = 250;
  std::vector<double> profile{0, 0, spline, static_cast<double>(pins)};
  for (int i = 1; i <= pins; ++i) {
    profile.push_back(stretch * pitch * i);
    profile.push_back(getHeight(pitch * i) + (i == 3 ? bulge : 0));
  }
  profile.insert(profile.end(), {line, stretch * pitch * pins, top, line, 0, top});
  return profile;
}

// Seen from above, and cut at half its height.
class NotesOnCurves : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  QORISpecObject_var ShowPad(const std::vector<double>& profile) {
    QORDocument* const part = QORPartBuilder::CreatePart("Neck");
    tool_ = QORPartBuilder::GetTool(part);
    const QORISpecObject_var pad = QORPartBuilder::AddPad(tool_, QORMathPlane(), {5, 0, 0, 1}, 10);
    QORFields(pad).SetReals("Profile", profile);
    view = sheet.Show(QORPartBuilder::GetRoot(part), {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}});
    if (GetParam()) Sheet::Cut(view, {0, 0, 1, 0});
    return pad;
  }
  void WriteAt(const QORMathPoint2D& place, const QORBaseUnknown_var& edge) {
    tips_.push_back(WriteNote(view, place, edge));
    QORUnicodeString words = "C#";
    const QORIDrwAnnotation_var beside =
        QORDrwSimpleTextFactory(view).CreateFeatText(place.x, place.y - 5, JustifyLeft, 2, 1, &words, nullptr);
    EXPECT_EQ(beside->SetAssociativePosition(edge, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    beside_.push_back(beside);
  }
  // The tips, and then the texts beside them.
  std::vector<QORMathPoint2D> Update() const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    std::vector<QORMathPoint2D> places;
    for (const QORIDrwLeader_var& leader : tips_) places.push_back(leader->GetPoint(1));
    for (const QORIDrwAnnotation_var& each : beside_) {
      QORMathPoint2D place;
      each->GetPosition(place.x, place.y);
      places.push_back(place);
    }
    return places;
  }
  static double GetFurthest(const std::vector<QORMathPoint2D>& places, const std::vector<QORMathPoint2D>& others) {
    double furthest = 0;
    for (std::size_t i = 0; i < places.size(); ++i) furthest = std::max(furthest, places[i].DistanceTo(others[i]));
    return furthest;
  }

  QORISpecObject_var tool_;
  std::vector<QORIDrwLeader_var> tips_;
  std::vector<QORIDrwAnnotation_var> beside_;
};

TEST_P(NotesOnCurves, StayBelowTheirPinsOfANeck) {
  constexpr int pins = 6;
  const QORISpecObject_var neck = ShowPad(DrawNeck(pins));
  const QORISpecObject_var cut = QORPartBuilder::AddPad(tool_, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                                                        {-60, -50, 1, -40, -50, 1, -40, 300, 1, -60, 300}, 20, 1);
  const std::vector<double> profile = DrawNeck(pins);
  for (int i = 1; i < pins; ++i) {
    const QORMathPoint2D place(profile[2 + 2 * i], profile[3 + 2 * i]);
    WriteAt(place, FindItem(place));
  }
  const std::vector<QORMathPoint2D> before = Update();
  const auto cutOff = [&](double end) {
    QORFields(cut).SetReals("Profile", {-60, -50, 1, end, -50, 1, end, 300, 1, -60, 300});
  };
  constexpr double bentALittle = 0.1, exactly = 1e-3;

  QORFields(neck).SetReals("Profile", DrawNeck(pins + 1));
  EXPECT_LT(GetFurthest(Update(), before), bentALittle) << "with one more pin";
  QORFields(neck).SetReals("Profile", DrawNeck(pins));
  cutOff(20);
  EXPECT_LT(GetFurthest(Update(), before), exactly) << "cut off before the first note";
  cutOff(50);
  Update();
  cutOff(-40);
  EXPECT_LT(GetFurthest(Update(), before), exactly) << "whole again";

  // They stand beside it whatever it becomes, each of them nearer to its own pin than to the next, and find back.
  for (const std::vector<double>& other : {DrawNeck(pins, 1.1), DrawNeck(pins, 1, 20), DrawNeck(pins, 0.8, -10)}) {
    QORFields(neck).SetReals("Profile", other);
    const std::vector<QORMathPoint2D> now = Update();
    const QORIDrawItem_var item = FindItem(now[0]);
    const QORAnn2DGeometry edge(item, QORAnnConfiguration::AnnGvqConfig);
    ASSERT_TRUE(edge.GetObject());
    for (int i = 0; i < pins - 1; ++i) {
      EXPECT_LT(now[i].DistanceTo({other[4 + 2 * i], other[5 + 2 * i]}), pitch / 2);
      const QORMathPoint2D& text = now[pins - 1 + i];
      EXPECT_NEAR(edge.GetObject()->DistanceWithPoint(text), 4.3, 0.7);
    }
    QORFields(neck).SetReals("Profile", profile);
    EXPECT_LT(GetFurthest(Update(), before), exactly);
  }
}

// Its ends are where they were, and only the way from the one to the other is another.
TEST_P(NotesOnCurves, StayAtTheBallOfASoleThatIsDrawnTheOtherWayRound) {
  const std::vector<double> fromHeel{0, -30, 1, 250, -20, 1, 250, 34, 4, 3, 200, 42, 126, 22, 72, 32, 1, 0, 30},
      fromToe{0, 30, 1, 72, 32, 4, 3, 126, 22, 200, 42, 250, 34, 1, 250, -20, 1, 0, -30};
  const QORISpecObject_var sole = ShowPad(fromHeel);
  for (const QORMathPoint2D& place : {QORMathPoint2D(200, 42), {126, 22}}) WriteAt(place, FindItem(place));
  const std::vector<QORMathPoint2D> before = Update();
  for (const auto& profile : {fromToe, fromHeel}) {
    QORFields(sole).SetReals("Profile", profile);
    EXPECT_LT(GetFurthest(Update(), before), 1e-3);
  }
}

// The curve goes on behind the border of the break, and doesn't end there.
TEST_P(NotesOnCurves, StayWhereABreakHasBegunOrEnded) {
  const struct {
    const char* what;
    std::vector<double> profile;
    QORMathPoint2D place;
  } cases[] = {{"line", {0, 0, 1, 1000, 200, 1, 1000, 500, 1, 0, 500}, {500, 100}},
               {"arc", {0, 0, 2, 500, 250, 1000, 0, 1, 1000, 500, 1, 0, 500}, {500, 250}},
               {"spline", {0, 0, 4, 3, 500, 90, 750, 70, 1000, 0, 1, 1000, 500, 1, 0, 500}, {500, 90}}};
  constexpr double width = 150;
  for (const auto& [what, profile, place] : cases)
    for (const double from : {place.x - width, place.x})
      for (const double gap : {0, 50}) {
        SCOPED_TRACE(testing::Message() << what << " without " << from << " to " << from + width << ", gap " << gap);
        ShowPad(profile);
        const QORIDrwLeader_var leader = WriteNote(view, place, FindItem(place));
        ASSERT_EQ(QORDrawingServices::AddBreak(view, {from, 0}, {from + width, 0}, 0, gap - width), S_OK);
        QORUpdateContainer(sheet.GetContainer());
        QORDeleteFeature(view->GetGenerationData()->GetBreak());
        QORUpdateContainer(sheet.GetContainer());
        EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-3) << leader->GetPoint(1).x;
      }
}

// Whether its view shows all of it or not.
TEST_P(NotesOnCurves, GoAlongWithTheRoundFootOfAStem) {
  const auto draw = [](double radius, double rake) {
    const double start = 300 - radius * std::tan(rake / 2), height = 400 * std::sin(rake);
    const auto getX = [&](double radians) { return start + radius * std::sin(radians); };
    const auto getY = [&](double radians) { return radius * (1 - std::cos(radians)); };
    return std::vector<double>{0,
                               0,
                               1,
                               start,
                               0,
                               2,
                               getX(rake / 2),
                               getY(rake / 2),
                               getX(rake),
                               getY(rake),
                               1,
                               300 + 400 * std::cos(rake),
                               height,
                               1,
                               0,
                               height};
  };
  std::vector<QORMathPoint2D> places[2];
  for (const bool isBroken : {false, true}) {
    const std::vector<double> profile = draw(150, 1);
    const QORISpecObject_var stem = ShowPad(profile);
    const QORMathPoint2D middle(profile[6], profile[7]);
    tips_.clear();
    beside_.clear();
    WriteAt(middle, FindItem(middle));
    if (isBroken) QORDrawingServices::AddBreak(view, {150, 0}, {middle.x - 20, 0}, 0, 0);
    Update();
    QORFields(stem).SetReals("Profile", draw(170, 1.03));
    places[isBroken] = Update();
  }
  EXPECT_LT(GetFurthest(places[0], places[1]), 1e-3);
}

// The way of the first side tells the axes of a plate, but the plate doesn't turn with that.
TEST_P(NotesOnCurves, StayOnTheRoundEndOfAPlateWhoseFirstSideLeans) {
  constexpr double radius = 40, line = 1, arc = 2, spline = 4;
  for (const bool isCircle : {true, false}) {
    const auto draw = [&](double length, double lower) {
      std::vector<double> profile{0, -lower, line, length, 0};
      const std::vector<double> end =
          isCircle ? std::vector<double>{arc, length + radius, radius, length, 2 * radius}
                   : std::vector<double>{spline, 3, length + 35, 20, length + 35, 60, length, 2 * radius};
      profile.insert(profile.end(), end.begin(), end.end());
      profile.insert(profile.end(), {line, 0, 2 * radius});
      return profile;
    };
    const QORISpecObject_var plate = ShowPad(draw(200, 0));
    tips_.clear();
    beside_.clear();
    const QORMathPoint2D onEnd = isCircle ? QORMathPoint2D(200 + radius, radius) : QORMathPoint2D(235, 20);
    WriteAt(onEnd, FindItem(onEnd));
    const std::vector<QORMathPoint2D> before = Update();
    for (const auto& [length, lower] : {std::pair(210, 20), {210, 0}, {190, 30}, {200, 0}}) {
      QORFields(plate).SetReals("Profile", draw(length, lower));
      std::vector<QORMathPoint2D> now = Update();
      for (QORMathPoint2D& each : now) each.x += 200 - length;
      EXPECT_LT(GetFurthest(now, before), 1e-6) << length << ", " << lower;
    }
  }
}

// Its bowed sides lean otherwise as it gets longer or wider. The way of the first one tells the axes of the petal, but
// the petal doesn't turn with that.
struct Petal {
  double length, width, bow;
  QORMathPoint2D corners[4] = {{0, -5}, {length, -width}, {length, width}, {0, 5}};
  QORMathPoint2D tip = {length + width, 0}, below = GetMiddle(corners[0], corners[1]),
                 above = GetMiddle(corners[2], corners[3]);

  QORMathPoint2D GetMiddle(const QORMathPoint2D& start, const QORMathPoint2D& end) const {
    return start + 0.5 * (end - start) - bow * Turned(Unit(end - start));
  }
  std::vector<QORMathPoint2D> ListCorners() const { return {std::begin(corners), std::end(corners)}; }
  std::vector<QORMathPoint2D> ListMiddles() const { return {below, tip, above}; }
  std::vector<double> Draw() const {
    constexpr double arc = 2;
    return {corners[0].x, corners[0].y, arc,          below.x, below.y, corners[1].x, corners[1].y, arc,         tip.x,
            tip.y,        corners[2].x, corners[2].y, arc,     above.x, above.y,      corners[3].x, corners[3].y};
  }
};
const Petal firstPetal{41, 13, 3.5},
    nextPetals[] = {{47, 13, 3.5}, {41, 15, 3.5}, {47, 15, 3.5}, {41, 13, 5}, firstPetal};

TEST_P(NotesOnCurves, StayAtTheCornersAndInTheMiddleOfTheSidesOfAPetal) {
  const QORISpecObject_var petal = ShowPad(firstPetal.Draw());
  const auto listPlaces = [](const Petal& each) {
    std::vector<QORMathPoint2D> places = each.ListCorners();
    std::ranges::copy(each.ListMiddles(), std::back_inserter(places));
    return places;
  };
  for (const QORMathPoint2D& place : listPlaces(firstPetal)) tips_.push_back(WriteNote(view, place, FindItem(place)));
  for (const Petal& next : nextPetals) {
    QORFields(petal).SetReals("Profile", next.Draw());
    EXPECT_LT(GetFurthest(Update(), listPlaces(next)), 1e-6) << next.length << ", " << next.width << ", " << next.bow;
  }
}

TEST_F(PartDimension, KeepsNotesAtTheirPlacesOfAPetalThatIsSeenAslant) {
  QORDocument* const part = QORPartBuilder::CreatePart("Petal");
  const QORISpecObject_var petal = QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {5, 0, 0, 1}, 10);
  QORFields(petal).SetReals("Profile", firstPetal.Draw());
  constexpr double foreshortening = 0.8, rise = 0.6;
  view = sheet.Show(QORPartBuilder::GetRoot(part), {{}, {1, 0, 0}, {0, foreshortening, rise}});
  const auto see = [](std::vector<QORMathPoint2D> places) {
    for (QORMathPoint2D& each : places) each.y *= foreshortening;
    return places;
  };
  const auto write = [&](const std::vector<QORMathPoint2D>& places) {
    std::vector<QORIDrwLeader_var> notes;
    for (const QORMathPoint2D& place : places) notes.push_back(WriteNote(view, place, FindItem(place)));
    return notes;
  };
  const auto corners = write(see(firstPetal.ListCorners())), middles = write(see(firstPetal.ListMiddles()));
  for (const Petal& next : nextPetals) {
    SCOPED_TRACE(testing::Message() << next.length << ", " << next.width << ", " << next.bow);
    QORFields(petal).SetReals("Profile", next.Draw());
    QORUpdateContainer(sheet.GetContainer());
    const auto expect = [](const auto& notes, const std::vector<QORMathPoint2D>& places, double near) {
      for (std::size_t i = 0; i < notes.size(); ++i) EXPECT_LT(notes[i]->GetPoint(1).DistanceTo(places[i]), near) << i;
    };
    constexpr double exactly = 1e-6, aboutThere = 0.5;
    expect(corners, see(next.ListCorners()), exactly);
    expect(middles, see(next.ListMiddles()), aboutThere);
  }
}

TEST_P(NotesOnCurves, StayOnTheirSideOfADiscWithANotchBesideItsMiddle) {
  const QORISpecObject_var disc = ShowPad({5, 0, 0, 50});
  QORPartBuilder::AddPad(tool_, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {30, 20, 1, 90, 20, 1, 90, 30, 1, 30, 30}, 20, 1);
  Update();
  const std::vector<QORMathPoint2D> ways = {{-1, 0}, {0, -1}, {-0.6, 0.8}};
  const auto listPlaces = [&](double radius) {
    std::vector<QORMathPoint2D> places;
    for (const QORMathPoint2D& way : ways) places.emplace_back(radius * way.x, radius * way.y);
    return places;
  };
  for (const QORMathPoint2D& place : listPlaces(50)) tips_.push_back(WriteNote(view, place, FindItem(place)));
  for (const double radius : {60, 45, 50}) {
    QORFields(disc).SetReals("Profile", {5, 0, 0, radius});
    EXPECT_LT(GetFurthest(Update(), listPlaces(radius)), 1e-6) << radius;
  }
}

// The kernel parts its rims not only at the grooves, but also where their circles begin.
TEST_F(PartDimension, KeepsNotesOnTheRimOfADialWithGroovesThatGetsAnotherSize) {
  constexpr double thickness = 10, depth = 2;
  const struct {
    const char* what;
    double slope;
    QORRawColldouble groove;
  } cases[] = {{"seen from above", 0, {-5, -90, 1, 5, -90, 1, 5, -30, 1, -5, -30}},
               {"seen aslant", 0.5, {-30, 30, 1, -20, 30, 1, -20, 90, 1, -30, 90}}};
  for (const auto& [what, slope, groove] : cases) {
    SCOPED_TRACE(what);
    const QORMathVector up(0, std::cos(slope), std::sin(slope));
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Dial"));
    const QORISpecObject_var disc = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 50}, thickness);
    for (const double bottom : {-1.0, thickness - depth})
      QORPartBuilder::AddPad(tool, {{0, 0, bottom}, {1, 0, 0}, {0, 1, 0}}, groove, depth + 1, 1);
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), {{}, {1, 0, 0}, up});
    const auto listPlaces = [&](double radius) {
      std::vector<QORMathPoint2D> places;
      for (const double radians : {0.5, 1.4, 3.5, 5.0}) {
        const QORMathVector place(radius * std::cos(radians), radius * std::sin(radians), thickness);
        places.emplace_back(place.x, place * up);
      }
      return places;
    };
    std::vector<QORIDrwLeader_var> notes;
    for (const QORMathPoint2D& place : listPlaces(50)) notes.push_back(WriteNote(view, place, FindItem(place)));
    for (const double radius : {60, 45, 50}) {
      QORFields(disc).SetReals("Profile", {5, 0, 0, radius});
      EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      const std::vector<QORMathPoint2D> places = listPlaces(radius);
      constexpr double aboutThere = 0.5;
      for (std::size_t i = 0; i < notes.size(); ++i)
        EXPECT_LT(notes[i]->GetPoint(1).DistanceTo(places[i]), aboutThere) << "radius " << radius << ", " << i;
    }
  }
}

// Its rim shows as two curves that lie on each other, one in front of the pipe and one behind it. Where it leans less,
// the kernel parts one of them.
TEST_F(PartDimension, KeepsNotesOnTheRimOfABranchThatLeansOtherwise) {
  QORDocument* const part = QORPartBuilder::CreatePart("Stack");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 64}, 400);
  const QORISpecObject_var branch = QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 21}, 150);
  const auto lean = [&](double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    Lay(branch, {{0, 0, 140}, {0, 1, 0}, {-std::sin(radians), 0, std::cos(radians)}});
  };
  lean(30);
  view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Front());
  const auto listRim = [&] {
    std::vector<IDMCurve2D_var> rim;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).GetGeometryType() == d2Curve)
        rim.emplace_back(item);
    return rim;
  };
  std::vector<QORIDrwLeader_var> tips;
  for (const IDMCurve2D_var& curve : listRim())
    for (double parameter : {0.2, 0.37, 0.8}) {
      QORMathPoint2D place;
      curve->GetPointAtParam(1, &parameter, &place.x);
      tips.push_back(WriteNote(view, place, curve));
    }
  ASSERT_EQ(tips.size(), 6);
  // How far up they are between the lowest and the highest point of the rim.
  const auto update = [&] {
    QORUpdateContainer(sheet.GetContainer());
    std::vector<double> ends, shares;
    for (const IDMCurve2D_var& curve : listRim()) {
      QORMathPoint2D start, end;
      curve->GetEndPoints(&start.x, &end.x);
      ends.insert(ends.end(), {start.y, end.y});
    }
    const auto [low, high] = std::ranges::minmax(ends);
    for (const QORIDrwLeader_var& tip : tips) shares.push_back((tip->GetPoint(1).y - low) / (high - low));
    return shares;
  };
  const std::vector<double> before = update();
  for (const auto& [degrees, near] : {std::pair(40, 0.03), {30, 1e-6}, {50, 0.06}, {30, 1e-6}, {15, 0.1}, {30, 0.02}}) {
    lean(degrees);
    const std::vector<double> now = update();
    for (std::size_t i = 0; i < tips.size(); ++i) EXPECT_NEAR(now[i], before[i], near) << degrees << ", " << i;
  }
}

INSTANTIATE_TEST_SUITE_P(AsItIsSeenOrCut, NotesOnCurves, testing::Bool());

// Bowed in on both sides, and thinner towards its ends.
struct Snowboard {
  std::vector<double> Draw() const {
    return {-700, -waist - bow, 2, 0, -waist, 700, -waist - bow, 1, 700, 150, 2, 0, waist, -700, 150};
  }
  std::vector<double> DrawStep(int side) const {
    return JoinCorners(
        {{side * flat, thickness - 4}, {side * 800.0, thickness - 4}, {side * 800.0, 20}, {side * flat, 20}});
  }
  static constexpr double waist = 125;
  double bow, thickness, flat;
};

// A snowboard gets another sidecut on its first side, another thickness and a shorter middle part of full thickness,
// all in one update: the edge on its other side has become shorter and lower, but lies as it did.
TEST_F(PartDimension, KeepsNotesAtTheWaistOfABoardWhoseOtherSideIsBowedOtherwise) {
  const Snowboard first{45, 10, 350}, nextBoards[] = {{33, 12, 330}, {25, 11, 360}, first};
  QORDocument* const part = QORPartBuilder::CreatePart("Board");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  const QORISpecObject_var core =
      QORPartBuilder::AddPad(tool, QORMathPlane(), ToProfile(first.Draw()), first.thickness);
  QORISpecObject_var steps[2];
  for (const int i : {0, 1})
    steps[i] =
        QORPartBuilder::AddPad(tool, {{0, 200, 0}, {1, 0, 0}, {0, 0, 1}}, ToProfile(first.DrawStep(2 * i - 1)), 400, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Top());
  const QORMathPoint2D place(0, Snowboard::waist);
  std::vector<QORIDrwLeader_var> tips;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
        drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(place) < 1e-6)
      tips.push_back(WriteNote(view, place, item));
  EXPECT_GE(tips.size(), 2u);  // the upper and the lower edge
  for (const Snowboard& next : nextBoards) {
    QORFields(core).SetReals("Profile", next.Draw());
    QORFields(core).SetReal("Size", next.thickness);
    for (const int i : {0, 1}) QORFields(steps[i]).SetReals("Profile", next.DrawStep(2 * i - 1));
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const QORIDrwLeader_var& tip : tips) EXPECT_LT(tip->GetPoint(1).DistanceTo(place), 1e-6) << next.flat;
  }
}

// Its next version may be larger by more than its thickness, and drawn from its other side.
TEST_F(PartDimension, KeepsNotesOnTheirOutlineOfARingThatIsExchanged) {
  struct Ring {
    Ring(double radius, double half, double up) : outlines{radius - half, radius + half} {
      QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{}, {1, 0, 0}, {0, 0, up}}, {5, radius, 0, half},
                               QOR2PI);
    }
    QORDocument* const document = QORPartBuilder::CreatePart("Ring");
    const double outlines[2];
  };
  const Ring first(100, 5, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(first.document), Sheet::Top());
  std::vector<QORIDrwLeader_var> notes;
  for (const double radius : first.outlines) notes.push_back(WriteNote(view, {0, radius}, FindItem({0, radius})));
  for (const Ring& next : {Ring(130, 5, 1), Ring(90, 5, -1), Ring(100, 8, 1), first}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const int i : {0, 1}) EXPECT_LT(notes[i]->GetPoint(1).DistanceTo({0, next.outlines[i]}), 1e-6) << i;
  }
}

}  // namespace
