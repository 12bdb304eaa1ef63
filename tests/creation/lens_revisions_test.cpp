// Lenses and other small turned parts in their next size, whose profile was drawn another way: from another corner on,
// the other way round, or closed by a line of its own. Each dimension says the size that it said before.
#include <algorithm>
#include <cmath>

#include "host/features/link_services.h"
#include "interfaces/dimension_line.h"
#include "tests/creation/part_scene.h"

namespace {

// A side of a profile, from the end of the one before it.
struct Side {
  // The first side starts at the end of the last one, so a list of sides is a loop without a start
  // of its own.
  QORMathPoint2D end;
  double bend = 0;  // the radius of an arc, whose centre lies to the left of its way; 0: a line
};
using Sides = std::vector<Side>;

enum class Drawn { AsBefore, BackToFront };

// Writes the sides as numbers: the starting corner, then 1 and the end of each line, or 2, a
// middle point and the end of each arc. Both directions start at the end of side first - 1, so
// BackToFront walks the same loop from the same corner.
QORRawColldouble Write(const Sides& sides, int first, Drawn drawn, bool isClosed) {
  const int count = static_cast<int>(sides.size());
  // Adding count before the second remainder keeps the index in range for negative numbers too:
  // with 6 sides, -1 gives -1 + 6 = 5, the last side.
  const auto get = [&](int i) { return sides[((i % count) + count) % count]; };
  QORRawColldouble profile{get(first - 1).end.x, get(first - 1).end.y};
  for (int i = 0; i < count; ++i) {
    const bool isBack = drawn == Drawn::BackToFront;
    // Backwards from first = 2 of 6 sides this gives 1, 0, -1, -2, -3, -4, which get() wraps to 1,
    // 0, 5, 4, 3, 2.
    const int side = isBack ? first - 1 - i : first + i;
    // Start and end stay those of the side as it is listed, whichever way it is drawn. Only the
    // corner to go to changes, so the middle of an arc comes out the same both ways and the arc
    // doesn't flip over.
    const QORMathPoint2D start = get(side - 1).end, end = get(side).end, &to = isBack ? start : end;
    if (const double radius = get(side).bend) {
      const QORMathVector2D way = end - start, aside = Turned(QORMathDirection2D(way));
      // The height of the arc over its chord. From (7, 30) to (9, 32) with radius 2, a quarter of
      // the squared chord is 2, so the rise is 2 - sqrt(2) = 0.586 and the middle lies at (8.414,
      // 30.586). A chord longer than twice the radius would give no number here.
      const double rise = radius - std::sqrt(radius * radius - way * way / 4);
      // The centre is on the left, so the arc bulges to the right, hence the minus.
      const QORMathPoint2D middle = start + 0.5 * way - rise * aside;
      profile.Append({2, middle.x, middle.y, to.x, to.y});
    } else if (isClosed || i + 1 < count) {
      // Without isClosed the last line is left out and the profile ends one corner short of its
      // start. An arc in the last place is written all the same, as a straight closing line
      // couldn't stand for it.
      profile.Append({1, to.x, to.y});
    }
  }
  return profile;
}

// How far a circle of radius bend has moved away from its tangent at the given distance from the
// axis. The distance must not exceed bend.
double GetSagitta(double bend, double radius) { return bend - std::sqrt(bend * bend - radius * radius); }

struct Lens {
  double diameter, lower, upper, thickness, bevel;

  // Where the curved faces end and the bevels begin: 25 / 2 - 0.2 = 12.3 for the first lens below.
  double GetRim() const { return diameter / 2 - bevel; }
  double GetLowerEdge() const { return GetSagitta(lower, GetRim()); }
  // The upper face sinks from its top on the axis towards the rim: at 12.3 a radius of 80 falls by
  // 0.951, so a thickness of 6 leaves 5.049.
  double GetUpperEdge() const { return thickness - GetSagitta(upper, GetRim()); }
  Sides GetSides() const {
    const double rim = GetRim(), r = diameter / 2, low = GetLowerEdge(), high = GetUpperEdge();
    // Runs from the origin along the lower face, up the rim, back over the upper face and down the
    // axis. The inside is thus on the left all the way, as are the centres of both convex faces,
    // which is what a bend in Side asks for.
    return {{{rim, low}, lower}, {{r, low + bevel}}, {{r, high - bevel}}, {{rim, high}}, {{0, thickness}, upper}, {}};
  }
};

// The pattern of these tests: dimension one part, lead the drawing to another one, and expect the
// same dimensions to give the sizes of the new part.
class NextSize : public PartDimension {
 protected:
  // Turns the profile fully around in a new document, so parts made one after another share no
  // document.
  static QORDocument* Make(const QORRawColldouble& profile, const QORMathPlane& plane = Sheet::Front()) {
    QORDocument* const document = QORPartBuilder::CreatePart("Turned");
    QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), plane, profile, QOR2PI);
    return document;
  }
  void ShowCut(QORDocument* part) {
    view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Front());
    // The cut runs along y = 0, through the axis at x = 0, so the section shows the profile on
    // both sides of it.
    const double ends[] = {-50, 0, 50, 0};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
    QORIDftViewMakeUp_var(view)->SetScale(10);
    Sheet::Update(view);
  }
  // The dimensions are not created again, so whatever they show next has to be found in the new
  // part. A failed move is reported, but the test goes on.
  void LeadTo(QORDocument* part) const {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId()), S_OK);
  }
};

}  // namespace

// It looks alike from both ends, but lies as it did: neither face may say the radius of the other one.
TEST_F(NextSize, OfALensKeepsEachRadiusAtItsFace) {
  const Lens lens{25, 51.68, 80, 6, 0.2};
  ShowCut(Make(Write(lens.GetSides(), 0, Drawn::AsBefore, false)));
  const auto onFace = [&](double bend, double x) { return GetSagitta(bend, x); };
  // Points on the faces, away from their ends. The bevel is picked at its middle, 0.1 from either
  // end of its 0.2.
  const QORMathPoint2D below(6, onFace(lens.lower, 6)), above(6, lens.thickness - onFace(lens.upper, 6)),
      bevel(lens.diameter / 2 - 0.1, lens.GetLowerEdge() + 0.1), rim(lens.diameter / 2, 3);
  // The last of these runs from the rim to the upper face, which ends at 12.3 while the rim is at
  // 12.5. It therefore gives the width of the bevel, 0.2.
  const QORIDrwDimDimension_var lower = Create(DrwDimRadius, {{below}}, {20, -4}),
                                upper = Create(DrwDimRadius, {{above}}, {20, 12}),
                                thickness = Create(DrwDimDistance, {{below}, {above}}, {-20, 3}),
                                width = Create(DrwDimDiameterCylinder, {{rim}}, {0, -9}),
                                angle = Create(DrwDimAngle, {{rim}, {bevel}}, {15, 1}),
                                edge = Create(DrwDimDistance, {{rim}, {above}}, {12, 9});
  // Both legs of a bevel are equal in each lens, so this angle has to stay whatever the size.
  const double steep = angle->GetValue()->GetValue();
  const auto expect = [&](const Lens& now) {
    Expect(lower, now.lower);
    Expect(upper, now.upper);
    Expect(width, now.diameter);
    Expect(thickness, now.thickness);
    Expect(angle, steep);
    Expect(edge, now.bevel);
  };
  expect(lens);
  // The first of these has the old size, so that just the drawing of the profile differs. In the
  // second the lower face is the flatter one, 90 against 45, where it was the more curved one
  // before: choosing a face by its radius would swap them. The dimensions are led on from part to
  // part, so each step starts from the result of the one before.
  for (const Lens& next : {lens, Lens{22, 90, 45, 5, 0.3}, Lens{25, 60, 70, 7, 0.1}})
    for (const int first : {0, 2, 5})
      for (const Drawn drawn : {Drawn::AsBefore, Drawn::BackToFront}) {
        SCOPED_TRACE(testing::Message() << next.lower << " from side " << first
                                        << (drawn == Drawn::AsBefore ? "" : " back"));
        LeadTo(Make(Write(next.GetSides(), first, drawn, false)));
        expect(next);
      }
}

// Rings of prisms around a bull's eye. Their faces have centres far from the axis, and are neither round nor flat.
struct SteppedLens {
  static constexpr int rings = 4;
  static constexpr double edge = 12, width = 22, draft = 1.2;

  // With an eye of 60 the rings start at 60, 82, 104 and 126, and the rim is at 148.
  double GetInner(int ring) const { return eye + (ring - 1) * width; }  // rings count from 1
  double GetRim() const { return GetInner(rings + 1); }
  Sides GetSides() const {
    Sides sides{{{GetRim(), 0}}, {{GetRim(), edge}}};
    // From the outside in, as the loop comes from the rim and goes on to the axis. Each ring is an
    // arc that rises to a crest, then a steep line down to the valley at its inner radius. Ring 2
    // has its crest at (83.2, 17.5) and its valley at (82, 12).
    for (int ring = rings; ring > 0; --ring) {
      sides.push_back({{GetInner(ring) + draft, edge + 3.5 + ring}, 320 + 35.0 * ring});
      sides.push_back({{GetInner(ring), edge}});
    }
    sides.push_back({{0, edge + GetSagitta(320, eye)}, 320});
    sides.push_back({});
    return sides;
  }

  double eye;  // its radius
};

// Its rings move outwards together, and only the bull's eye between them gets wider: in the next size, or where the
// profile is edited.
TEST_F(NextSize, OfASteppedLensKeepsAllItsRings) {
  const SteppedLens before{60};
  const QORRawColldouble first = Write(before.GetSides(), 0, Drawn::AsBefore, false);
  for (const double eye : {50.0, 58.5, 60.1, 65.0})
    for (const bool isEdited : {false, true}) {
      SCOPED_TRACE(testing::Message() << eye << (isEdited ? " edited" : ""));
      // A new part and view for each case, as an edit changes the part itself and would spoil the
      // start of the next one.
      QORDocument* const part = Make(first);
      ShowCut(part);
      // The riser is that of ring 2, picked halfway between (82, 12) and (83.2, 17.5). Neither its
      // draft nor its height depends on the eye, so its angle must not change.
      const QORIDrwDimDimension_var central = Create(DrwDimRadius, {{{0, 12 + GetSagitta(320, 60)}}}, {5, 40}),
                                    rim = Create(DrwDimDiameterCylinder, {{{before.GetRim(), 6}}}, {0, -20}),
                                    riser = Create(DrwDimAngle, {{{82.6, 14.75}}, {{100, 0}}}, {95, 8});
      const double steep = riser->GetValue()->GetValue();
      const SteppedLens now{eye};
      const QORRawColldouble next = Write(now.GetSides(), 0, Drawn::AsBefore, false);
      const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
      // An edit keeps the document and its links and replaces the numbers of the profile in its
      // first feature. Otherwise the links go to another document.
      if (isEdited)
        QORFields(QORFields(tool).GetObjects("Features")[0]).SetReals("Profile", {next.begin(), next.end()});
      else
        LeadTo(Make(next));
      Expect(central, 320);
      Expect(rim, 2 * now.GetRim());
      Expect(riser, steep);
    }
}

// From above, each edge is a circle between two faces of one profile.
TEST_F(NextSize, OfASteppedLensKeepsEachCircleFromAbove) {
  // The step of 2 is larger than the draft of 1.2. The old crest of ring 1 at 61.2 is thus nearer
  // to its new valley at 62 than to its new crest at 63.2, and taking the nearest circle would be
  // wrong.
  const SteppedLens before{60}, now{62};
  view = sheet.Show(QORPartBuilder::GetRoot(Make(Write(before.GetSides(), 0, Drawn::AsBefore, false))), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> valleys, crests;
  for (int ring = 1; ring <= SteppedLens::rings; ++ring) {
    const double inner = before.GetInner(ring);
    // 0.6 and 0.8 put the point on the circle, as 0.36 + 0.64 = 1, and away from the crest picked
    // on the x axis.
    valleys.push_back(Create(DrwDimDiameter, {{{0.6 * inner, 0.8 * inner}}}, {10, inner + 5}));
    crests.push_back(Create(DrwDimDiameter, {{{inner + before.draft, 0}}}, {inner + 5, 10}));
  }
  // Side 3 starts at the crest of ring 4, and side 8 at the valley between rings 1 and 2.
  for (const int first : {0, 3, 8})
    for (const Drawn drawn : {Drawn::AsBefore, Drawn::BackToFront}) {
      SCOPED_TRACE(testing::Message() << "from side " << first << (drawn == Drawn::AsBefore ? "" : " back"));
      LeadTo(Make(Write(now.GetSides(), first, drawn, false)));
      for (int ring = 1; ring <= SteppedLens::rings; ++ring) {
        Expect(valleys[ring - 1], 2 * now.GetInner(ring));
        Expect(crests[ring - 1], 2 * (now.GetInner(ring) + now.draft));
      }
    }
}

// A detail shows one half of a section, where the other side of a diameter can't be found.
TEST_F(NextSize, InAHalfSectionKeepsItsSide) {
  const auto getSides = [](double radius) {
    return Sides{{{radius - 2, 0}}, {{radius, 2}}, {{radius, 10}}, {{30, 10}}, {{30, 20}}, {{0, 20}}, {}};
  };
  for (const int side : {1, -1}) {
    SCOPED_TRACE(side);
    ShowCut(Make(Write(getSides(50), 0, Drawn::AsBefore, false)));
    // The frame starts 2 beside the axis, so neither the axis nor the other half is inside it.
    const QORMathPoint2D corners[] = {{side * 2.0, -50}, {side * 90.0, -50}, {side * 90.0, 90}, {side * 2.0, 90}};
    QORListValQORBaseUnknown_var frame;
    for (int i = 0; i < 4; ++i) frame.Append(sheet.Line(corners[i], corners[(i + 1) % 4]));
    QORDrawingServices::MakeDetail(view, frame);
    Sheet::Update(view);
    const Pick rim{{side * 50.0, 6}}, bevel{{side * 49.0, 1}}, back{{side * 20.0, 0}};
    const QORIDrwDimDimension_var diameter = Create(DrwDimDiameterCylinder, {rim}, {0, -20}),
                                  radius = Create(DrwDimRadiusCylinder, {rim}, {0, -25}),
                                  chamfer = Create(DrwDimChamfer, {bevel, back, rim}, {side * 60.0, -10});
    // Both parts have the radius 53, so the second step changes nothing but the way the profile is
    // drawn.
    for (const Drawn drawn : {Drawn::BackToFront, Drawn::AsBefore}) {
      LeadTo(Make(Write(getSides(53), 0, drawn, false)));
      Expect(diameter, 106);
      Expect(radius, 53);
      Expect(chamfer, 2);
      // The value would be 106 on either side. Where the first extension line starts tells whether
      // the dimension stayed on the half that is shown.
      QORMathPoint2D feet[2];
      diameter->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
      EXPECT_NEAR(feet[0].x, side * 53, 1e-6);
    }
  }
}

// Left and right of a round face count along its axis, which may run the other way in the next size.
TEST_F(NextSize, KeepsDistancesBetweenOutlinesOnTheirSides) {
  struct Punch {
    double core, neck, head, length, rounding;

    Sides GetSides() const {  // its tip has a right angle
      return {{{core, core}},
              {{core, neck}},
              {{head - rounding, neck}},
              {{head, neck + rounding}, rounding},
              {{head, length}},
              {{0, length}},
              {}};
    }
  };
  const Punch punch{4, 30, 9, 40, 2};
  // The second axis points down, so the profile is turned about the same line but grows the other
  // way along it.
  const QORMathPlane upsideDown({0, 0, 0}, {1, 0, 0}, {0, 0, -1});
  for (const bool isCut : {false, true}) {
    QORDocument* const part = Make(Write(punch.GetSides(), 0, Drawn::AsBefore, false));
    if (isCut)
      ShowCut(part);
    else
      view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Front());
    // The tip's outlines are y = x on the right and y = -x on the left. The point on the rounding
    // lies on its arc around (7, 32), just below the end at (9, 32).
    const QORMathPoint2D right(2, 2), left(-2, 2), shoulder(6.9, 30),
        rounding(7 + 2 * std::cos(0.1), 32 - 2 * std::sin(0.1)), head(9, 39);
    QORIDrwDimDimension_var toShoulder;  // a section has none to a plane face that it cuts
    if (!isCut) toShoulder = Create(DrwDimDistance, {{right}, {shoulder}}, {20, 10});
    const QORIDrwDimDimension_var toRounding = Create(DrwDimDistance, {{rounding}, {left}}, {20, 12}),
                                  toHead = Create(DrwDimDistance, {{left}, {head}}, {20, 14});
    const auto expect = [&](const Punch& now) {
      // The distance of a point from y = x is |y - x| / sqrt(2), and from y = -x it is |x + y| /
      // sqrt(2). For the first punch the shoulder's end (7, 30) gives 23 / sqrt(2), the rounding's
      // end (9, 32) gives 41 / sqrt(2) and the head's end (9, 40) gives 49 / sqrt(2).
      if (toShoulder) Expect(toShoulder, (now.neck - now.head + now.rounding) / std::sqrt(2));
      Expect(toRounding, (now.neck + now.head + now.rounding) / std::sqrt(2));
      Expect(toHead, (now.length + now.head) / std::sqrt(2));
    };
    expect(punch);
    for (const Drawn drawn : {Drawn::AsBefore, Drawn::BackToFront})
      for (const QORMathPlane& plane : {Sheet::Front(), upsideDown})
        for (const Punch& next : {Punch{5, 26, 11, 37, 1.5}, Punch{3, 33, 8, 45, 2.5}}) {
          SCOPED_TRACE(testing::Message()
                       << next.neck << (isCut ? " cut" : "") << (drawn == Drawn::AsBefore ? "" : " back")
                       << (plane.GetNormal().y < 0 ? "" : " upside down"));
          LeadTo(Make(Write(next.GetSides(), 0, drawn, false), plane));
          expect(next);
        }
  }
}

// The last side of a profile may be drawn, or left to close it.
TEST_F(NextSize, MayHaveAClosedProfile) {
  // The last side is the bore, not a line on the axis, so an open profile leaves out a side that
  // makes a real face.
  const auto getRing = [](double outer, double height) {
    return Sides{{{outer - 0.5, 0}}, {{outer, 0.5}}, {{outer, height}}, {{8, height}}, {{8, 0}}};
  };
  const auto getPlate = [](double width, double depth) {
    return Sides{{{width, 0}}, {{width, depth}}, {{0, depth}}, {}};
  };
  const auto makePlate = [](const Sides& sides, bool isClosed) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(),
                           Write(sides, 0, Drawn::AsBefore, isClosed), 5);
    return document;
  };
  // Each part is followed by one drawn the other way, so the closing side is once lost and once
  // gained.
  for (const bool wasClosed : {false, true}) {
    SCOPED_TRACE(wasClosed);
    ShowCut(Make(Write(getRing(12, 9), 0, Drawn::AsBefore, wasClosed)));
    // The bore is measured on the very side that may be left out. The chamfer has legs of 0.5 in
    // both sizes, so its length stays sqrt(0.5).
    const QORIDrwDimDimension_var outer = Create(DrwDimDiameterCylinder, {{{12, 5}}}, {0, 14}),
                                  chamfer = Create(DrwDimLength, {{{11.75, 0.25}}}, {15, -3}),
                                  bore = Create(DrwDimDiameterCylinder, {{{8, 5}}}, {0, -5});
    LeadTo(Make(Write(getRing(13, 7), 0, Drawn::AsBefore, !wasClosed)));
    Expect(outer, 26);
    Expect(chamfer, std::sqrt(0.5));
    Expect(bore, 16);

    // LeadTo works on the container of the whole sheet, so the ring's dimensions are checked
    // before the plate comes in.
    view = sheet.Show(QORPartBuilder::GetRoot(makePlate(getPlate(40, 30), wasClosed)), Sheet::Top());
    // Both dimensions use the edge at x = 0, the closing side of the plate.
    const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 15}}, {{40, 15}}}, {20, -8}),
                                  depth = Create(DrwDimLength, {{{0, 12}}}, {-8, 15});
    LeadTo(makePlate(getPlate(44, 33), !wasClosed));
    Expect(width, 44);
    Expect(depth, 33);
  }
}
