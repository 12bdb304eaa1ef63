// Draws the cover of a gearbox as a workshop gets it: from above, cut through both bearings, and one corner enlarged,
// with fits, threads, datums, tolerances and surfaces. Then the part changes, and the sheet with it. Writes the sheet
// as an SVG picture.
#include <cmath>
#include <cstdio>

#include "examples/picture/plate.h"
#include "examples/picture/sheet_picture.h"
#include "examples/picture/standard.h"
#include "examples/picture/symbols.h"
#include "host/drawing/annotation_parts.h"
#include "host/drawing/thread.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

namespace {

// boltCircle is a radius like flangeRadius: the pins stand at x = -108 and 108, and the sheet
// shows the 216 between them with a diameter sign.
constexpr double flangeRadius = 120, thickness = 14, boltCircle = 108;
constexpr int boltCount = 8;
// In fromFront the second direction is Z, so a view taken with it has the cover's X to the right
// and its height upwards.
const QORMathPlane fromAbove, fromFront{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};

// Bolts stand half a step off the axes, at 22.5, 67.5, 112.5 degrees and so on. This leaves the X
// axis free for the pins and the Y axis for the threads. Number 0 comes to about (99.8, 41.3).
QORMathPoint2D GetBolt(int number) {
  const double radians = QORPI * (2 * number + 1) / boltCount;
  return {boltCircle * std::cos(radians), boltCircle * std::sin(radians)};
}

// The sealing face lies in the XY plane, and the bearings are put in from there.
class Cover {
 public:
  // A boss with the seat of a bearing in it.
  struct Bearing {
    // bore and opening are diameters, but boss is a radius. seat and height both count from the
    // sealing face at z = 0, so seat is the depth of the bearing's place and height is the top of
    // the boss.
    double x, bore, seat, opening, boss, height;
    // The features that the constructor makes for this bearing. SetBore changes cut later, and the
    // view from above finds its lines by both.
    QORISpecObject_var cut = {}, hole = {};
  };

  // Material comes first, then what is taken away: the rib reaches to the axes of both bearings,
  // and only the seats and openings cut afterwards clear it out of them.
  Cover() {
    constexpr double edge = 2, r = flangeRadius;
    Turn(0, {0, 0, 1, r - 1, 0, 1, r, 1, 1, r, thickness - edge, 1, r - edge, thickness, 1, 0, thickness});
    for (const Bearing& each : bearings) AddBoss(each);
    // The rib begins at z = 13, 1 below the top of the flange, so that it overlaps the flange
    // instead of only touching it. With a height of 11 it ends at z = 24, below both bosses.
    QORPartBuilder::AddPad(tool, {{0, 0, thickness - 1}, {1, 0, 0}, {0, 1, 0}},
                           {bearings[0].x, -6, 1, bearings[1].x, -6, 1, bearings[1].x, 6, 1, bearings[0].x, 6}, 11);
    for (Bearing& each : bearings) {
      each.cut = Turn(each.x, GetBore(each), Cut);
      each.hole = Drill({each.x, 0}, each.opening);
    }
    for (int i = 0; i < boltCount; ++i) Drill(GetBolt(i), 11);
    Drill({15, 72}, 30);
    for (const int side : {-1, 1}) Drill({side * boltCircle, 0}, 8);
    // The thread at y = -108 is made first, then the one at 108. The drill of 8.5 leaves material
    // for the thread of 10.
    for (const int side : {-1, 1}) threads.push_back(Tap({0, side * boltCircle}, 10, 8.5, "M10"));
  }
  // Rewrites the profile of the seat only; opening and boss stay. The bearing must be one of this
  // cover's own, whose cut is already made, and the boss must stay wider than the seat with its
  // chamfer: 80 needs a radius of 41.5 of the 48. The drawing shows the change after its next
  // update.
  void SetBore(Bearing& bearing, double diameter) {
    bearing.bore = diameter;
    const QORRawColldouble profile = GetBore(bearing);
    QORFields(bearing.cut).SetReals("Profile", {profile.begin(), profile.end()});
  }

  // Must stay above tool, which is initialised from it; both are ready before the constructor's
  // body adds features.
  QORDocument* document = QORPartBuilder::CreatePart("Cover");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // The big bearing is number 0 and the small one number 1. Views take them apart in this order,
  // and the enlarged corner belongs to number 0. Their axes are 90 apart.
  Bearing bearings[2] = {{-35, 72, 18, 50, 48, 40}, {55, 52, 16, 32, 36, 34}};
  std::vector<QORISpecObject_var> threads;

 private:
  enum Use { Add = 0, Cut = 1 };

  // The profile lies in a plane through the bearing's axis, so its pairs are a radius and a
  // height. It is turned fully round the vertical line at x.
  QORISpecObject_var Turn(double x, const QORRawColldouble& profile, Use use = Add) const {
    return QORPartBuilder::AddShaft(tool, {{x, 0, 0}, {1, 0, 0}, {0, 0, 1}}, profile, 2 * QORPI, use);
  }
  QORISpecObject_var Drill(const QORMathPoint2D& at, double diameter) const {
    // Holes start at z = 50, above the higher boss of 40, and go down 51, so they end 1 below the
    // sealing face and pass through everything. A boss higher than 50 would need a higher start.
    constexpr double above = 50;
    return QORPartBuilder::AddHole(tool, {at.x, at.y, above}, {0, 0, -1}, diameter, above + 1);
  }
  // Drills the core hole, then looks among the faces of the body for the one this hole made, since
  // a thread is put on a face and not on a feature. The body is asked for after drilling, as the
  // wall isn't there before.
  QORISpecObject_var Tap(const QORMathPoint2D& at, double diameter, double drill, const char* name) const {
    const QORISpecObject_var hole = Drill(at, drill);
    const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
    for (const QORFace_var face : body->ListFaces()) {
      const QORIBRepAccess_var wall = QORBRepDecodeCellInBody(face, body);
      if (!(wall->GetFeature() == hole)) continue;
      // The thread starts at the top of the flange and runs down its whole thickness of 14.
      const QORISpecObject_var thread =
          QORPartBuilder::AddThread(tool, wall, {at.x, at.y, thickness}, {0, 0, -1}, diameter, thickness);
      QORFields(thread).SetText("ThreadKey", name);
      return thread;
    }
    // No face came from the hole, so there is no wall to carry a thread.
    return nullptr;
  }
  // With a fillet at its foot.
  void AddBoss(const Bearing& bearing) const {
    // The boss starts at z = 13, inside the flange, to overlap it. bend gives the point halfway
    // round the fillet: 6 * (1 - 0.707) is about 1.76, so for the big boss the arc goes from (54,
    // 14) through (49.76, 15.76) to (48, 20).
    constexpr double fillet = 6, edge = 2, low = thickness - 1;
    const double r = bearing.boss, h = bearing.height, bend = fillet * (1 - std::sqrt(0.5));
    QORRawColldouble profile{0, low, 1, r + fillet, low, 1, r + fillet, thickness};
    for (const double each : {3.0, r + bend, thickness + bend, r, thickness + fillet}) profile.Append(each);
    // The rest of the outline: up the wall, a chamfer of 2 at the upper rim, and back to the axis.
    // The big boss goes from (48, 38) to (46, 40).
    for (const double each : {1.0, r, h - edge, 1.0, r - edge, h, 1.0, 0.0, h}) profile.Append(each);
    Turn(bearing.x, profile);
  }
  // The constructor and SetBore both take the profile from here, so the chamfer of 1.5 moves along
  // with the wall. A bore of 72 begins with radius 37.5 at the sealing face, has 36 from z = 1.5
  // on, and ends at the depth of the seat.
  static QORRawColldouble GetBore(const Bearing& bearing) {
    constexpr double edge = 1.5;
    const double r = bearing.bore / 2;
    return {0, 0, 1, r + edge, 0, 1, r, edge, 1, r, bearing.seat, 1, 0, bearing.seat};
  }
};

QORIView_var Show(const QORISheet_var& sheet, const Cover& cover, QORDftViewType type, const QORMathPlane& plane,
                  QORMathPoint2D place, double scale = 1) {
  const QORIView_var view =
      QORDrawingServices::NewGeneratedView(sheet, type, QORPartBuilder::GetRoot(cover.document), plane);
  QORIDftViewMakeUp_var(view)->SetPosition(place.x, place.y);
  QORIDftViewMakeUp_var(view)->SetScale(scale);
  return view;
}

// The cut follows y = 0, where both bearings and the pins have their centres, and goes 5 beyond
// the flange at either end. The array holds start and end one behind the other, hence cut + 2.
void CutAlongBearings(const QORIView_var& view) {
  const double cut[] = {-flangeRadius - 5, 0, flangeRadius + 5, 0};
  QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(cut, cut + 2);
}

enum LineType { Dashed = 3, Chain = 4 };

void SetLineType(const QORIVisProperties_var& line, LineType type) {
  constexpr int thin = 1;
  QORVisPropertiesValues look;
  look.SetLineType(type);
  look.SetWidth(thin);
  line->SetPropertiesAtt(look, VisAll, VisGeomWhole);
}

// Each address stands for a pair of coordinates, which relies on y lying directly behind x in the
// point.
QORISpecObject_var DrawChainLine(const QORIView_var& view, QORMathPoint2D start, QORMathPoint2D end) {
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  SetLineType(line, Chain);
  return line;
}

// ---- What stands on the sheet

// Of what is drawn in the view itself, with a place on each.
QORIDrwDimDimension_var MeasureDrawn(const QORIView_var& view, QORDrwDimType kind,
                                     const std::vector<std::pair<QORISpecObject_var, QORMathPoint2D>>& elements,
                                     QORMathPoint2D place) {
  // Elements are numbered in the order of the list, each with its own place, so an angle gets its
  // two lines as 0 and 1.
  QORDimensionDefinition definition(kind);
  int index = 0;
  for (const auto& [element, pick] : elements) definition.SetDimElement(index++, element, pick, AnnPickElement);
  definition.SetLocationPoint(place);
  QORIDrwDimDimension_var dimension;
  QORDrwDimFactory(view).CreateDimension(&definition, dimension.Receive());
  return dimension;
}

// Changes the dimension it is given and hands it back, so that calls can be nested within a list;
// WriteBefore does the same.
QORIDrwDimDimension_var SetFit(const QORIDrwDimDimension_var& dimension, const char* fit) {
  constexpr int asTheStandardShowsIt = 0;
  dimension->SetAlphanumericTolerance(fit, "", asTheStandardShowsIt, asTheStandardShowsIt);
  return dimension;
}
QORIDrwDimDimension_var WriteBefore(const QORIDrwDimDimension_var& dimension, const char16_t* words) {
  dimension->GetValue()->GetMainValueComponent()->GetText()->SetTexts(words, u"", u"", u"");
  return dimension;
}

void Write(const QORIView_var& view, QORMathPoint2D place, double height, std::vector<QORUnicodeString> lines) {
  QORDrwSimpleTextFactory(view).CreateFeatText(place.x, place.y, JustifyLeft, height, static_cast<int>(lines.size()),
                                               lines.data(), nullptr);
}

// ---- The views

using Dimensions = std::vector<QORIDrwDimDimension_var>;

// Picks lines by where they lie, in the cover's own coordinates, so the view must have been
// updated before. What is appended to dimensions is printed by main in the same order.
void DimensionFromAbove(const QORIView_var& view, const Cover& cover, Dimensions& dimensions) {
  constexpr double beyond = 14;
  DrawChainLine(view, {-flangeRadius - beyond, 0}, {flangeRadius + beyond, 0});
  DrawChainLine(view, {0, -flangeRadius - beyond}, {0, flangeRadius + beyond});
  const auto& [big, small] = cover.bearings;
  for (const Cover::Bearing& each : cover.bearings)
    DrawChainLine(view, {each.x, -each.boss - 6}, {each.x, each.boss + 6});

  // The seats are out of sight, but for what shows through the openings.
  const QORIHlrView_var lines = QORIDrwResult_var(view)->GetHlrView();
  // A line that comes from both the seat and the opening is in both lists and stays as it is; what
  // the seat alone has made is dashed.
  for (const Cover::Bearing& each : cover.bearings) {
    QORListValQORIDrawItem_var ofSeat, ofHole;
    lines->GetItemsOfElement(each.cut, ofSeat);
    lines->GetItemsOfElement(each.hole, ofHole);
    for (const QORIDrawItem_var& line : ofSeat)
      if (!ofHole.Locate(line)) SetLineType(line, Dashed);
  }

  // Places on the rims of holes, each a radius away from its centre: the big opening of 50 is
  // picked at (-35, 25), the sight hole of 30 around (15, 72) at (15, 87). With AnnPickAxis the
  // rim stands for its axis, so bigRim to smallRim measures 90.
  const QORMathPoint2D bolt = GetBolt(0), bigRim(big.x, big.opening / 2), smallRim(small.x, small.opening / 2),
                       leftPin(-boltCircle, 4), rightPin(boltCircle, 4), boltRim = bolt + QORMathVector2D(0, 5.5),
                       sight(15, 87);
  const QORIDrwDimDimension_var centres =
      Measure(view, DrwDimDistance, {{bigRim, AnnPickAxis}, {smallRim, AnnPickAxis}}, {10, -140});
  constexpr int asTheStandardShowsIt = 0;
  centres->SetNumericalTolerance(0.02, -0.02, asTheStandardShowsIt, asTheStandardShowsIt);
  const QORIDrwDimDimension_var circle =
      Measure(view, DrwDimDistance, {{leftPin, AnnPickAxis}, {rightPin, AnnPickAxis}}, {0, -155});
  // No bolt circle is drawn that could be picked. The distance between the pins has the same value
  // and only needs the sign in front.
  circle->GetValue()->GetMainValueComponent()->GetText()->SetPSText("<DIAMETER>", 1);
  dimensions.insert(
      dimensions.end(),
      {centres, circle, Measure(view, DrwDimDistance, {{leftPin, AnnPickAxis}, {bigRim, AnnPickAxis}}, {-70, -140}),
       Measure(view, DrwDimDistance, {{sight, AnnPickAxis}, {smallRim, AnnPickAxis}}, {-140, 40}, DrwDimYMeasure),
       Measure(view, DrwDimDiameter, {{sight}}, {-15, 95}),
       WriteBefore(Measure(view, DrwDimDiameter, {{boltRim}}, {150, 95}), u"8\u00D7 "),
       WriteBefore(SetFit(Measure(view, DrwDimDiameter, {{rightPin}}, {150, 30}), "H7"), u"2\u00D7 ")});
  // FindLine gets the top of the bolt's rim, while the frame is attached to its rightmost point,
  // 5.5 beside the centre.
  AddTolerances(view, {{Position, true, "0.3", {"A", "B"}}}, FindLine(view, boltRim), bolt + QORMathVector2D(5.5, 0),
                {160, bolt.y + 3.5});

  // Threads are drawn around their holes, and say what they are.
  for (const QORISpecObject_var& tapped : cover.threads) {
    const QORMathPoint2D centre(0, QORFields(tapped).GetReals("Origin")[1]);
    // Radius 5 belongs to the M10, and the arc covers three quarters of a circle, as threads are
    // shown from their end.
    const QORISpecObject_var thread = QORDrawnThreads::Add(view, centre, 5, 0, 1.5 * QORPI, tapped);
    // One dimension speaks for both threads, so the upper one is drawn but not measured.
    if (centre.y > 0) continue;
    dimensions.push_back(WriteBefore(MeasureDrawn(view, DrwDimDiameter, {{thread, centre}}, {-50, -128}), u"2\u00D7 "));
  }

  const QORMathPoint2D centre, upper = GetBolt(2), lower = GetBolt(3);
  // Lines end at 1.07 * 108, about 115.6: beyond the bolt's centre but still inside the flange.
  const auto getEnd = [&](const QORMathPoint2D& bolt) { return centre + 1.07 * (bolt - centre); };
  const QORISpecObject_var first = DrawChainLine(view, centre, getEnd(upper)),
                           second = DrawChainLine(view, centre, getEnd(lower));
  // Bolts 2 and 3 stand at 112.5 and 157.5 degrees, which gives 45. This angle isn't added to
  // dimensions, so it is missing from what main prints.
  WriteBefore(MeasureDrawn(view, DrwDimAngle, {{first, upper}, {second, lower}}, {-95, 95}), u"8\u00D7 ");
}

// Here x is the cover's X and y its height above the sealing face. Picks must hit lines of the cut
// part, so this too comes after the update.
void DimensionSection(const QORIView_var& view, const Cover& cover, Dimensions& dimensions) {
  const auto& [big, small] = cover.bearings;
  for (const Cover::Bearing& each : cover.bearings) {
    DrawChainLine(view, {each.x, -6}, {each.x, each.height + 6});
    const double left = each.x - each.bore / 2;
    constexpr double place = -32;
    // Height 8 lies on the wall of either seat, above the chamfer of 1.5 and below the floors at
    // 16 and 18. One side of the cylinder is enough for its diameter.
    dimensions.push_back(SetFit(Measure(view, DrwDimDiameterCylinder, {{{left, 8}}}, {each.x, place}), "H7"));
    // A handle of its own and not a reference, because later calls of push_back may move the
    // vector's elements.
    const QORIDrwDimDimension_var bore = dimensions.back();
    if (each.x == big.x) {
      // Tolerances and datum B hang on the dimension of the bore and not on its wall, which by the
      // ISO rules makes them apply to its axis. The small bore refers to B, the axis of the big
      // one.
      AddTolerances(view, {{Perpendicularity, true, "0.02", {"A"}}}, bore, {left, place}, {left - 45, place + 3.5});
      AddDatum(view, "B", bore, {left + each.bore, place}, {left + each.bore + 10.5, place + 3.5});
    } else {
      AddTolerances(view, {{Parallelism, true, "0.02", {"B"}}, {Position, true, "0.05", {"A", "B"}}}, bore,
                    {left + each.bore, place}, {left + each.bore + 15, place + 7});
    }
    AddRoughness(view, "Ra 0.8", FindLine(view, {left, 9}), {left, 9}, SurfaceSide::RightOrBelow);
    // Height 30 suits both bearings: it is above the seats and the fillets, which end at 20, and
    // below the chamfer of the small boss, which begins at 32.
    dimensions.push_back(
        Measure(view, DrwDimDiameterCylinder, {{{each.x - each.opening / 2, 30}}}, {each.x, each.height + 10}));
    dimensions.push_back(
        Measure(view, DrwDimDiameterCylinder, {{{each.x - each.boss, 30}}}, {each.x, each.height + 20}));
    // From the floor of the seat, 2 inside its wall, to the sealing face 8 outside, beyond the
    // chamfer. For the big bearing these are (-1, 18) and (9, 0).
    dimensions.push_back(Measure(view, DrwDimDistance,
                                 {{{left + each.bore - 2, each.seat}}, {{left + each.bore + 8, 0}}},
                                 {left + each.bore - 8, 8}));
  }
  dimensions.push_back(Measure(view, DrwDimDiameterCylinder, {{{-flangeRadius, 5}}}, {0, 74}));
  // The three heights share this pick on the sealing face. At x = 100 it lies between the small
  // boss with its fillet, which ends at 97, and the pin hole, which begins at 104. Their lines
  // stand 10 apart.
  const Pick face{{100, 0}};
  dimensions.push_back(Measure(view, DrwDimDistance, {face, {{100, thickness}}}, {134, 7}));
  dimensions.push_back(Measure(view, DrwDimDistance, {face, {{small.x + 25, small.height}}}, {144, 17}));
  dimensions.push_back(Measure(view, DrwDimDistance, {face, {{big.x + 30, big.height}}}, {154, 20}));
  AddDatum(view, "A", FindLine(view, {-95, 0}), {-95, 0}, {-98.5, -10});
  AddTolerances(view, {{Flatness, false, "0.05", {}}}, FindLine(view, face.point), face.point, {90, -10});
  AddRoughness(view, "Ra 1.6", FindLine(view, {15, 0}), {15, 0}, SurfaceSide::RightOrBelow);
}

void DimensionCorner(const QORIView_var& view, const Cover& cover, Dimensions& dimensions) {
  const Cover::Bearing& bearing = cover.bearings[0];
  // Picks are in the size of the part, though the view is enlarged. The 6 must be the same as the
  // fillet in AddBoss, or the pick at about (-84.76, 15.76) misses the arc.
  const double wall = bearing.x - bearing.bore / 2, boss = bearing.x - bearing.boss, bend = 6 * (1 - std::sqrt(0.5));
  dimensions.push_back(Measure(view, DrwDimRadius, {{{boss - bend, thickness + bend}}}, {boss - 8, thickness + 10}));
  // The chamfer is picked in its middle, then the two lines it joins: the sealing face and the
  // wall of the seat.
  const QORIDrwDimDimension_var edge =
      Measure(view, DrwDimChamfer, {{{wall - 0.75, 0.75}}, {{wall - 5, 0}}, {{wall, 10}}}, {wall + 3, -4});
  QORIDftDimChamfer_var(edge)->SetChamferValFormat(ChfLengthAngle);
  dimensions.push_back(edge);
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/cover.svg";
  Cover cover;
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Cover")->GetCurrentSheet();
  const QORIContainer_var drawing = QORISpecObject_var(sheet)->GetFeatContainer();
  QORIDftSheetFormat_var(sheet)->SetFormat("A1 ISO");
  QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetLandscape);
  if (FAILED(ImportStandard(sheet, "examples/data/workshop.QORDrwStandard", "ISO"))) return 1;

  constexpr double enlarged = 4;
  // Lies between the wall of the big seat at x = -71 and its boss at -83. A reach of 17 takes in
  // the chamfer below and the fillet above.
  const QORMathPoint2D corner(-77, 11);
  const QORIView_var above = Show(sheet, cover, ViewPrimary, fromAbove, {230, 190}),
                     section = Show(sheet, cover, ViewSection, fromFront, {230, 450}),
                     detail = Show(sheet, cover, ViewDetail, fromFront, {960, 400}, enlarged);
  CutAlongBearings(section);
  // The detail is generated from the part by itself, so it needs the same cut as the section.
  CutAlongBearings(detail);
  constexpr double reach = 17;
  // The circle in the section marks what is enlarged; the same one is drawn in the detail, as both
  // views use the same coordinates.
  QORDrawingServices::MakeDetail(detail, {QORI2DWFFactory_var(section)->CreateCircle(&corner.x, reach)});
  QORI2DWFFactory_var(detail)->CreateCircle(&corner.x, reach);
  if (FAILED(QORUpdateContainer(drawing))) return 1;  // now they are cut, and lines can be picked

  Dimensions dimensions;
  DimensionFromAbove(above, cover, dimensions);
  DimensionSection(section, cover, dimensions);
  DimensionCorner(detail, cover, dimensions);
  const QORIView_var paper = QORDrawingServices::NewView(sheet, ViewSketched, "Paper");
  Write(paper, {215, 555}, 7, {"A-A"});
  Write(paper, {620, 540}, 7, {"Z (4:1)"});
  Write(paper, {130, 480}, 5, {"Z"});
  Write(paper, {560, 120}, 5, {"EN-GJL-250", "Radii without size R3", "Tolerances ISO 2768-mK"});

  // The seat grows from 72 to 80 after all dimensions are made. The view from above contributes
  // eight values, so the ninth one printed belongs to this seat.
  cover.SetBore(cover.bearings[0], 80);
  if (FAILED(QORUpdateContainer(drawing))) return 1;
  for (const QORIDrwDimDimension_var& each : dimensions) std::printf(" %.2f", each->GetValue()->GetValue());
  std::printf("\n");
  return WriteSheetPicture(sheet, path) ? 0 : 1;
}
