// Drawings of a lens, whose faces have their centres far off the sheet: they stay true while it is designed anew, and
// whichever way it is turned.
#include <cmath>
#include <tuple>

#include "host/drawing/annotation_parts.h"
#include "tests/creation/part_scene.h"

namespace {

// In a view along its axis x, or in a section there.
class Lens : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  // How far the face lies from the plane at its vertex.
  static double GetSag(double radius, double height) {
    return radius - std::copysign(std::sqrt(radius * radius - height * height), radius);
  }
  std::vector<double> GetProfile() const {
    std::vector<double> profile{0, 0};
    const auto add = [&profile](std::initializer_list<double> item) { profile.insert(profile.end(), item); };
    add({2, rim / 2, GetSag(front, rim / 2), rim, GetSag(front, rim)});
    add({1, rim, thickness - GetSag(back, rim)});
    add({2, rim / 2, thickness - GetSag(back, rim / 2), 0, thickness});
    return profile;
  }
  Lens() {
    QORRawColldouble profile;
    for (const double each : GetProfile()) profile.Append(each);
    const QORMathPlane alongX{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    shape = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), alongX, profile, QOR2PI);
    instance = QORProductBuilder::AddInstance(objective, document);
    view = sheet.Show(objective, Sheet::Front());
    if (GetParam()) Sheet::Cut(view, {-20, 0, 30, 0});
    Update();
  }
  void Update() const {
    QORFields(shape).SetReals("Profile", GetProfile());
    QORUpdateContainer(sheet.GetContainer());
  }
  QORMathPoint2D GetFrontAt(double height) const { return {GetSag(front, height), height}; }
  QORMathPoint2D GetBackAt(double height) const { return {thickness - GetSag(back, height), height}; }

  const double rim = 12;
  double front = 60, back = 170, thickness = 9;
  QORDocument* document = QORPartBuilder::CreatePart("Lens");
  const QORIProduct_var objective = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Objective"));
  QORISpecObject_var shape;
  QORIProduct_var instance;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(InAView, Lens, testing::Values(false));
INSTANTIATE_TEST_SUITE_P(InASection, Lens, testing::Values(true));

TEST_P(Lens, KeepsItsThicknessWhicheverWayItIsTurned) {
  const QORIDrwDimDimension_var dimension =
      Create(DrwDimDistance, {{GetFrontAt(5)}, {GetBackAt(5)}}, GetBackAt(5) + QORMathVector2D(0, 20));
  const auto turn = [](const QORMathVector& axis, double degrees) {
    return QORMathTransformation::Rotation({QORMathPoint(4, 0, 0), axis}, degrees * QORDegreeToRadian);
  };
  const QORMathTransformation places[] = {turn({0, 0, 1}, 180),
                                          turn({0, 1, 0}, 180),
                                          turn({0, 1, 0}, 50),
                                          {{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {3, 0, 0}},
                                          {}};
  for (const QORMathTransformation& place : places) {
    QORProductBuilder::Move(instance, place);
    Expect(dimension, thickness);
    for (const double other : {7.5, 9.0}) {
      thickness = other;
      Update();
      Expect(dimension, thickness);
    }
  }
  for (const QORMathVector& right : {QORMathVector(-1, 0, 0), {0, 0, 1}, {0.6, 0, 0.8}, {1, 0, 0}}) {
    view->GetGenerationData()->SetPlane({{0, 0, 0}, right, Cross({0, -1, 0}, right)});
    Expect(dimension, thickness);
  }
}

// They would slide along a face that gets flatter, or change over to the other side of the axis.
TEST_P(Lens, KeepsItsThicknessWhenItsFacesAreBentTheOtherWay) {
  const QORIDrwDimDimension_var measured = Create(DrwDimDistance, {{GetFrontAt(5)}, {GetBackAt(5)}}, {4, 30});
  Expect(measured, thickness);
  const double designs[][3] = {{-200, 90, 8}, {60, 170, 9}, {80, -120, 7}, {60, 170, 9}, {-200, -90, 8}, {60, 170, 9}};
  for (const auto& design : designs) {
    SCOPED_TRACE(design[0]);
    std::tie(front, back, thickness) = std::tie(design[0], design[1], design[2]);
    Update();
    Expect(measured, thickness);
  }
}

// So strongly that the face lies across the axis no more, but points along it.
TEST_P(Lens, KeepsItsSizesWhenAStronglyCurvedFaceBecomesHollow) {
  const double designs[][3] = {{60, 15, 12}, {60, -73, 9}, {60, 15, 12}, {15, 80, 12}, {-40, 80, 9}, {15, -20, 12}};
  const auto redesign = [&](const double(&design)[3]) {
    std::tie(front, back, thickness) = std::tie(design[0], design[1], design[2]);
    Update();
  };
  redesign(designs[0]);
  const QORIDrwDimDimension_var atFront = Create(DrwDimRadius, {{GetFrontAt(5)}}, {-20, 20}),
                                atBack = Create(DrwDimRadius, {{GetBackAt(5)}}, {30, 20}),
                                measured = Create(DrwDimDistance, {{GetFrontAt(5)}, {GetBackAt(5)}}, {4, 30});
  for (const auto& design : designs) {
    SCOPED_TRACE(testing::Message() << design[0] << " and " << design[1]);
    redesign(design);
    Expect(atFront, std::abs(front));
    Expect(atBack, std::abs(back));
    Expect(measured, thickness);
  }
}

TEST_P(Lens, KeepsItsNotesAtTheirHeight) {
  std::vector<std::pair<QORIDrwLeader_var, double>> notes;
  for (const double height : {-11.0, -4.0, 3.0, 7.0})
    for (const QORMathPoint2D& tip : {GetFrontAt(height), GetBackAt(height)}) {
      const QORIDrwGDT_var frame = QORDrwGDTFactory(view).CreateGDT(tip.x, tip.y);
      notes.emplace_back(QORIDrwEltWithLeader_var(frame)->GetLeader(1), height);
      notes.back().first->SetPointedElement(FindItem(tip));
    }
  const double first[] = {front, back};
  for (const double radius : {120.0, 35.0, 600.0, 3000.0, 90.0, -200.0, -90.0}) {
    const auto expect = [&](double tolerance) {
      Update();
      for (const auto& [leader, height] : notes) EXPECT_NEAR(leader->GetPoint(1).y, height, tolerance) << radius;
    };
    front = radius, back = 2 * radius;
    expect(0.15);
    front = first[0], back = first[1];
    expect(1e-6);
  }
}

TEST_P(Lens, KeepsWhatStandsBesideItsFacesOutsideOfItsGlass) {
  constexpr double gap = 3;
  const QORMathPoint2D start = GetFrontAt(5);
  QORUnicodeString words = "Coated";
  const QORIDrwAnnotation_var text =
      QORDrwSimpleTextFactory(view).CreateFeatText(start.x - gap, start.y, JustifyLeft, 1, 1, &words, nullptr);
  const QORBaseUnknown_var frontFace = FindItem(start);
  ASSERT_EQ(text->SetAssociativePosition(frontFace, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);

  struct Symbol {
    QORIDrwRough_var sign;
    double height;
    bool isInFront;
  };
  std::vector<Symbol> symbols;
  const auto isOutside = [this](const Symbol& symbol) {
    QORMathPoint2D foot, corners[4];
    symbol.sign->GetPosition(foot.x, foot.y);
    symbol.sign->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    const double middle = (corners[0].x + corners[3].x) / 2;
    return symbol.isInFront ? middle < foot.x : middle > foot.x;
  };
  for (const double height : {-8.0, 5.0})
    for (const bool isInFront : {true, false}) {
      const QORMathPoint2D place = isInFront ? GetFrontAt(height) : GetBackAt(height);
      const QORUnicodeString texts[] = {"", "", "", "", "Ra 0.01", ""};
      const Symbol symbol = {QORDrwRoughnessFactory(view).CreateDrwRoughness(place.x, place.y, texts), height,
                             isInFront};
      const QORBaseUnknown_var face = FindItem(place);
      ASSERT_EQ(symbol.sign->SetAssociativePosition(face, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
      ASSERT_EQ(symbol.sign->SetAssociativeOrientation(face, AssNearestPoint), S_OK);
      symbol.sign->Build();
      if (!isOutside(symbol)) symbol.sign->InvertRough();
      symbols.push_back(symbol);
    }
  for (const auto& [newFront, newBack] : {std::pair(60.0, 170.0), {-200.0, 90.0}, {80.0, -120.0}, {-90.0, -200.0}}) {
    front = newFront, back = newBack;
    Update();
    QORMathPoint2D place;
    text->GetPosition(place.x, place.y);
    EXPECT_NEAR(GetFrontAt(place.y).x - place.x, gap, 0.1) << front << ", " << back;
    for (const Symbol& symbol : symbols) {
      QORMathPoint2D foot;
      symbol.sign->GetPosition(foot.x, foot.y);
      EXPECT_NEAR(foot.y, symbol.height, 0.15) << front << ", " << back;
      EXPECT_TRUE(isOutside(symbol)) << front << ", " << back;
    }
  }
}

// From the side, the outline of a face is a whole sphere. Only a section shows where it ends.
TEST_P(Lens, IsMeasuredAtTheEndsOfItsFacesWhereTheyShow) {
  const bool isCut = GetParam();
  const QORMathPoint2D pick = GetFrontAt(5), place(-20, 0);
  const auto selection = Select(view, {FindItem(pick), pick});
  QORListPtrQORAnnSelection selections;
  selections.Append(selection.get());
  const QORIDrwDimDimension_var length = QORDrwDimFactory(view).CreateDrwDimension(
      DrwDimLength, selections, &place.x, DrwDimYMeasure, DrwDimYRep, nullptr, QORDrwDimFactory::Associative, 0, false);
  const QORIDrwDimDimension_var curved = Create(DrwDimLengthCurvilinear, {{pick}}, place);
  const QORIDrwDimDimension_var edge = Create(DrwDimDistanceMin, {{pick}, {GetBackAt(5)}}, {20, 20});
  for (const QORIDrwDimDimension_var& each : {length, curved, edge}) ASSERT_EQ(static_cast<bool>(each), isCut);
  if (!isCut) return;
  Expect(length, 2 * rim);
  Expect(curved, 2 * front * std::asin(rim / front));
  Expect(edge, thickness - GetSag(front, rim) - GetSag(back, rim));
}

// Its faces are shown as arcs of ellipses, whose centres go far away as they get flatter.
TEST_F(PartDimension, KeepsTheNotesOfAnAsphericLensAtTheirHeight) {
  constexpr double rim = 13, thickness = 8;
  const auto getSag = [](double radius, double conic, double height) {
    const double bend = height / radius;
    return height * bend / (1 + std::sqrt(1 - (1 + conic) * bend * bend));
  };
  const auto getProfile = [&](double radius, double conic) {
    constexpr int count = 12;
    std::vector<double> profile{0, 0, 4, count};
    for (int i = 1; i <= count; ++i)
      for (const double each : {rim * i / count, getSag(radius, conic, rim * i / count)}) profile.push_back(each);
    for (const double each : {1.0, rim, thickness, 1.0, 0.0, thickness}) profile.push_back(each);
    return profile;
  };
  QORDocument* const document = QORPartBuilder::CreatePart("Lens");
  const QORMathPlane alongX{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
  const QORISpecObject_var shape =
      QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), alongX, {0, 0, 1, 1, 0, 1, 1, 1}, QOR2PI);
  const auto design = [&](double radius, double conic) {
    QORFields(shape).SetReals("Profile", getProfile(radius, conic));
    QORUpdateContainer(sheet.GetContainer());
  };
  design(40, -0.5);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  std::vector<std::pair<QORIDrwLeader_var, double>> notes;
  for (const double height : {-10.0, -4.0, 3.0, 9.0}) {
    const QORMathPoint2D tip(getSag(40, -0.5, height), height);
    const QORIDrwGDT_var frame = QORDrwGDTFactory(view).CreateGDT(tip.x, tip.y);
    notes.emplace_back(QORIDrwEltWithLeader_var(frame)->GetLeader(1), height);
    ASSERT_EQ(notes.back().first->SetPointedElement(FindItem(tip)), S_OK);
  }
  for (const auto& [radius, conic] : {std::pair(41.0, -0.5), {45.0, -0.5}, {45.0, -0.6}, {45.0, -1.0}, {40.0, -0.5}}) {
    design(radius, conic);
    for (const auto& [leader, height] : notes)
      EXPECT_NEAR(leader->GetPoint(1).y, height, 0.2) << radius << ", " << conic;
  }
}

// Notes near the vertex of a lens would hold on to a scrap there.
TEST_F(PartDimension, ShowsNothingButTheOutlineOfAnAsphericLens) {
  constexpr double rim = 13, thickness = 9, radius = 26.32;
  constexpr int count = 7;
  const auto getBack = [](double height) {
    return thickness - height * height / (2 * radius) - 1e-5 * std::pow(height, 4);
  };
  QORRawColldouble profile{0, 0, 1, rim, 0, 1, rim, getBack(rim), 4, count};
  for (int i = count - 1; i >= 0; --i)
    for (const double each : {rim * i / count, getBack(rim * i / count)}) profile.Append(each);
  QORDocument* const lens = QORPartBuilder::CreatePart("Lens");
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(lens), {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, profile, QOR2PI);
  QORListValQORIDrawItem_var lines;
  QORIDrwResult_var(sheet.Show(QORPartBuilder::GetRoot(lens), Sheet::Front()))->GetHlrView()->GetItems(lines);
  EXPECT_EQ(lines.Size(), 6);  // two rims, and both sides of the edge and of the back face
}
