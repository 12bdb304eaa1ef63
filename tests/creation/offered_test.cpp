// What is offered for lines of a part, seen from anywhere: it can be made, and grows with the part.
#include <gtest/gtest.h>

#include <random>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "tests/creation/part_scene.h"

namespace {

// A shaft with a collar, a cone, a dome and a bore.
struct Shaft {
  // Each member needs those above it: the tool comes from the document, the body and the bore from
  // the tool. So their order must stay.
  QORDocument* document = QORPartBuilder::CreatePart("Shaft");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // This small profile is a placeholder, which the constructor replaces at once.
  QORISpecObject_var body = QORPartBuilder::AddShaft(tool, Sheet::Front(), {0, 0, 1, 1, 0, 1, 1, 1}, QOR2PI);
  QORISpecObject_var bore = QORPartBuilder::AddHole(tool, {0, 0, 0}, {0, 0, 1}, 6, 15);

  Shaft() { SetSize(1); }
  // Sizes are reckoned from the figures below and not from what the part has now, so calls don't
  // add up. At 1.25, the 18 of the collar becomes 22.5.
  void SetSize(double size) const {
    std::vector<double> profile = {0, 0, 1, 18, 0, 1, 18, 12, 1, 10, 20, 1, 10, 45, 2, 8, 51, 0, 55};
    constexpr int codes[] = {2, 5, 8, 11, 14};  // of the items: they are no lengths
    for (int i = 0; i < static_cast<int>(profile.size()); ++i)
      if (std::ranges::find(codes, i) == std::end(codes)) profile[i] *= size;
    QORFields(body).SetReals("Profile", profile);
    QORFields(bore).SetReal("Diameter", 6 * size);
    QORFields(bore).SetReal("Depth", 15 * size);
  }
};

TEST(OfferedDimension, CanBeMadeAndGrowsWithThePart) {
  const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
  std::mt19937 random(1);
  // The product is a double before it is divided, so the low end can come out, and the high end
  // can't.
  const auto pick = [&](double low, double high) { return low + (high - low) * (random() % 10007) / 10007; };
  int followed = 0;
  for (int seen = 0; seen < 8; ++seen) {
    const Shaft shaft;
    const Sheet sheet;
    const QORMathDirection u = QORMathVector(pick(-1, 1), pick(-1, 1), pick(-1, 1)),
                           side = QORMathVector(pick(-1, 1), pick(-1, 1), pick(-1, 1));
    // Crossing twice gives a second axis at right angles to u, in the plane of u and side. Views
    // with an even number are seen from the front, the others aslant.
    const QORMathPlane planes[] = {Sheet::Front(), {{}, u, QORMathDirection(Cross(Cross(u, side), u))}};
    const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(shaft.document), planes[seen % 2]);
    const QORListValQORIDrawItem_var items = Sheet::ItemsOf(view);
    struct Made {
      QORIDrwDimDimension_var dimension;
      double value;
      std::string what;
    };
    std::vector<Made> all;
    for (int i = 0; i < 20; ++i) {
      // The list holds bare pointers, so their owner has to live as long as the list and the
      // dimensions being made from it.
      std::vector<std::unique_ptr<QORAnn3D2DSelection>> owner;
      QORListPtrQORAnnSelection selections;
      std::string what = "view " + std::to_string(seen) + ", lines";
      // Even trials take one line, odd ones take two, which may be the same one twice.
      for (int count = 1 + i % 2; count > 0; --count) {
        const int item = 1 + static_cast<int>(random() % items.Size());
        const QORAnn2DGeometry drawn(items[item], now);
        // The pick lies between one and nine tenths of the way to the reference point, so it keeps
        // clear of both.
        const QORMathPoint2D start = drawn.GetStartPoint(1),
                             point = start + pick(0.1, 0.9) * (drawn.GetReferencePt(nullptr) - start);
        owner.push_back(std::make_unique<QORAnn3D2DSelection>(view, items[item], nullptr, &point,
                                                              i % 5 ? AnnPickElement : AnnPickAxis, now));
        selections.Append(owner.back().get());
        what += ' ' + std::to_string(item);
      }
      // Every fourth trial, from 0 on, measures along X. These are even, so they have a single
      // line.
      const auto measuring = i % 4 ? DrwDimProjectedMeasure : DrwDimXMeasure;
      const std::unique_ptr<QORAnnDecisionExpert> decision(
          QORAnnDecisionExpert::sCreateInstance(view, selections, now));
      decision->SetMeasuringMode(measuring, nullptr);
      int preferred;
      QORRawCollint kinds;
      decision->GetTypeList(preferred, kinds);
      for (const int kind : kinds) {
        const QORMathPoint2D place(pick(-60, 60), pick(-60, 90));
        const QORIDrwDimDimension_var made = QORDrwDimFactory(view).CreateDrwDimension(
            static_cast<QORDrwDimType>(kind), selections, &place.x, measuring,
            static_cast<QORDrwDimRepresentationMode>(measuring), nullptr, QORDrwDimFactory::Associative, 0, false);
        const std::string asked = what + ", kind " + std::to_string(kind);
        EXPECT_TRUE(made) << asked;
        // Outlines that are seen aslant count as they are drawn, and an ellipse has another radius at each place.
        const bool follows = made && QORIDrwDimDimensionMdl_var(made)->GetCreationType() == IntWeak;
        // The value is kept as it is at the first size, to be compared when the part has grown.
        if (follows && kind != DrwDimRadius) all.push_back({made, made->GetValue()->GetValue(), asked});
      }
    }
    constexpr double growth = 1.25;
    shaft.SetSize(growth);
    // The drawing has to take up the new size before values are read. If that fails, the
    // comparison would tell nothing, so the test ends here.
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [dimension, value, what] : all) {
      // Angles stay when all lengths grow alike, while a length of 20 must become 25.
      const bool isAngle = dimension->GetDimensionType() == DrwDimAngle;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), isAngle ? value : growth * value, 1e-5) << what;
      ++followed;
    }
  }
  // If hardly anything followed, the loop above would pass without having checked much.
  EXPECT_GT(followed, 100);
}

// Lines on a grid often lie on one straight, or meet in one point.
TEST(OfferedDimension, CanBeMadeOnAnyThreeLines) {
  const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
  std::mt19937 random(3);
  // There are just 16 corners, at 0, 10, 20 or 30 each way, so lines often share one or run
  // parallel.
  const auto pickCorner = [&] { return QORMathPoint2D(10.0 * (random() % 4), 10.0 * (random() % 4)); };
  const Scene scene;
  int made = 0;
  for (int i = 0; i < 150; ++i) {
    const QORMathPoint2D bevel[] = {pickCorner(), pickCorner()};
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    std::string what;
    // The second and third line start at the two ends of the first. All corners are picked before
    // the loop begins, so leaving it early doesn't change how many random numbers a trial takes.
    for (const auto& [start, end] :
         {std::pair(bevel[0], bevel[1]), std::pair(bevel[0], pickCorner()), std::pair(bevel[1], pickCorner())}) {
      // A line without length ends the trial: fewer than three selections are left, and it is
      // skipped below.
      if (start == end) break;
      const QORMathPoint2D pick = start + 0.3 * (end - start);
      owner.push_back(
          std::make_unique<QORAnnSelection>(scene.view, scene.Line(start, end), nullptr, &pick, AnnPickElement, now));
      selections.Append(owner.back().get());
      for (const double number : {start.x, start.y, end.x, end.y}) what += QORNumText("%g ", number);
    }
    if (selections.Size() < 3) continue;
    const std::unique_ptr<QORAnnDecisionExpert> decision(
        QORAnnDecisionExpert::sCreateInstance(scene.view, selections, now));
    int preferred;
    QORRawCollint kinds;
    decision->GetTypeList(preferred, kinds);
    for (const int kind : kinds) {
      EXPECT_TRUE(QORDrwDimFactory(scene.view)
                      .CreateDrwDimension(static_cast<QORDrwDimType>(kind), selections, nullptr, DrwDimProjectedMeasure,
                                          DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false))
          << what << "kind " << kind;
      ++made;
    }
  }
  EXPECT_GT(made, 30);
}

}  // namespace
