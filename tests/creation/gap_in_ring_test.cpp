// A carousel lacks one of its seats, where people get in: in the next revision on another side.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

struct Carousel {
  int gap;
  double radius = 100;
  bool isReversed = false;  // its seats were put in in the other order

  static constexpr int places = 6;
  static constexpr double seat = 10, thickness = 5;
  bool Has(int place) const { return place % places != gap; }
  double GetRadians(int place) const { return (place + 0.3) * QOR2PI / places; }
  QORMathPoint2D At(int place, double fromSeat = 0) const {
    return QORMathPoint2D(radius + fromSeat, 0).Rotated({}, GetRadians(place));
  }
  double GetPitch() const { return 2 * radius * std::sin(QORPI / places); }
  void ForEachSeat(const auto& put) const {
    for (int i = 0; i < places; ++i)
      if (const int place = isReversed ? places - 1 - i : i; Has(place)) put(place);
  }
};

QORDocument* Make(const char* name, const QORRawColldouble& profile) {
  QORDocument* const document = QORPartBuilder::CreatePart(name);
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, profile, Carousel::thickness);
  return document;
}

// Holes for the seats.
QORIProduct_var Drill(const Carousel& carousel) {
  QORDocument* const platform = Make("Platform", {-140, -140, 1, 200, -140, 1, 200, 140, 1, -140, 140});
  carousel.ForEachSeat([&](int place) {
    const QORMathPoint2D seat = carousel.At(place);
    QORPartBuilder::AddHole(QORPartBuilder::GetTool(platform), {seat.x, seat.y, Carousel::thickness}, {0, 0, -1},
                            Carousel::seat, Carousel::thickness);
  });
  return QORPartBuilder::GetRoot(platform);
}

// Each with an arm, which is put in at the axis.
QORIProduct_var Assemble(const Carousel& carousel) {
  static QORDocument* const seat = Make("Seat", {5, 0, 0, Carousel::seat / 2});
  const double end = carousel.radius - 20;
  QORDocument* const arm = Make("Arm", {20, -2, 1, end, -2, 1, end, 2, 1, 20, 2});
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Carousel"));
  QORProductBuilder::AddInstance(root, Make("Column", {5, 0, 0, 15}));
  carousel.ForEachSeat([&](int place) {
    const QORMathTransformation turn = TurnAboutZ(carousel.GetRadians(place));
    QORProductBuilder::AddInstance(root, arm, turn);
    QORProductBuilder::AddInstance(root, seat, turn * QORMathTransformation({}, {carousel.radius, 0, 0}));
  });
  return root;
}

}  // namespace

TEST_F(PartDimension, IsLostWithASeatThatACarouselLacksNowAndFollowsAllOthers) {
  const Carousel first{0};
  for (const auto& build : {Drill, Assemble}) {
    const QORIProduct_var made = build(first), shown = PutIntoAssembly(made);
    view = sheet.Show(shown->GetFather(), Sheet::Top());
    const auto pickSeat = [&](int place) { return Pick{first.At(place, Carousel::seat / 2), AnnPickAxis}; };
    std::vector<QORIDrwDimDimension_var> pitches;  // from the second seat on
    for (int i = 1; i + 1 < Carousel::places; ++i)
      pitches.push_back(Create(DrwDimDistance, {pickSeat(i), pickSeat(i + 1)}, first.At(i, 50)));
    for (const Carousel& next : {Carousel{1}, Carousel{2, 100, true}, Carousel{3, 120}, Carousel{5, 90, true}}) {
      SCOPED_TRACE(testing::Message() << (build == Drill ? "drilled" : "assembled") << " without " << next.gap
                                      << " at a radius of " << next.radius);
      Exchange(shown, build(next));
      QORUpdateContainer(sheet.GetContainer());
      for (int i = 1; i + 1 < Carousel::places; ++i)
        if (next.Has(i) && next.Has(i + 1))
          Expect(pitches[i - 1], next.GetPitch());
        else
          EXPECT_TRUE(IsMarked(pitches[i - 1])) << pitches[i - 1]->GetValue()->GetValue();
      Exchange(shown, made);
      for (const QORIDrwDimDimension_var& pitch : pitches) Expect(pitch, first.GetPitch());
    }
  }
}
