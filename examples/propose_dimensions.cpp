// Picks elements in the view of a plate with holes, and tells which kinds of dimensions they allow, with their values.
// The preferred kind is made. Then the plate changes, and the dimension says its new value.
#include <cstdio>
#include <map>

#include "examples/picture/plate.h"
#include "host/features/fields.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

namespace {

// A kind that isn't in the table gets a general name, so the result is never null and can go
// straight to printf.
const char* GetName(QORDrwDimType kind) {
  static const std::map<QORDrwDimType, const char*> names = {
      {DrwDimDistance, "distance"},
      {DrwDimLength, "length"},
      {DrwDimLengthCurvilinear, "length along the curve"},
      {DrwDimLengthCircular, "length around the circle"},
      {DrwDimAngle, "angle"},
      {DrwDimRadius, "radius"},
      {DrwDimRadiusCylinder, "radius of a cylinder"},
      {DrwDimRadiusEdge, "radius seen from the side"},
      {DrwDimDiameter, "diameter"},
      {DrwDimDiameterCylinder, "diameter of a cylinder"},
      {DrwDimDiameterEdge, "diameter seen from the side"},
      {DrwDimChamfer, "chamfer"},
      {DrwDimDistanceMin, "smallest distance"},
  };
  const auto found = names.find(kind);
  return found == names.end() ? "another kind" : found->second;
}

// Angles come in radians and are shown in degrees: a quarter of pi prints as "45.00 deg". Other
// values print as they are, without a unit.
void PrintValue(QORDrwDimType kind, double value) {
  std::printf("%.2f%s", kind == DrwDimAngle ? value * QORRadianToDegree : value, kind == DrwDimAngle ? " deg" : "");
}

// The preferred kind has a star. Null: the elements have no dimension.
QORIDrwDimDimension_var Propose(const QORIView_var& view, const std::vector<Pick>& picks, const QORMathPoint2D& place) {
  // This owns the selections until the function returns. The two lists below hold bare pointers to
  // them, one for the decision and the new dimension, the other for the experts, so it must
  // outlive both.
  const auto owner = Select(view, picks);
  QORListPtrQORAnnSelection selections;
  std::vector<QORAnnAnnotable*> elements;
  for (const auto& selection : owner) {
    selections.Append(selection.get());
    elements.push_back(selection.get());
  }
  const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
  const std::unique_ptr<QORAnnDecisionExpert> decision(QORAnnDecisionExpert::sCreateInstance(view, selections, now));
  int preferred;
  QORRawCollint kinds;
  // The order of the tests matters: preferred has no value before GetTypeList succeeds. It's a
  // position in kinds that counts from 1, not a kind itself, so anything below 1 means that there
  // is nothing to make.
  if (!decision || FAILED(decision->GetTypeList(preferred, kinds, 0, 0)) || preferred < 1) return nullptr;
  QORMathPlane plane;
  // The view plane of the first element serves the experts of all kinds, so there must be at least
  // one pick.
  elements[0]->GetViewPlane(plane);
  // An expert measures its kind without making a dimension, which allows all values to be printed
  // first. One that can't be created or run ends the whole proposal with null, even if lines were
  // printed before it.
  for (int i = 1; i <= kinds.Size(); ++i) {
    const auto kind = static_cast<QORDrwDimType>(kinds[i]);
    const std::unique_ptr<QORAnnExpert> expert(
        QORAnnExpert::Create(kind, plane, static_cast<int>(elements.size()), elements.data(), place, DimPosFirst, now));
    if (!expert || !expert->Run()) return nullptr;
    QORAnnDescription description(kind, now);
    expert->GetDescription(description);
    std::printf("  %c %s: ", i == preferred ? '*' : ' ', GetName(kind));
    PrintValue(kind, description.GetValue());
    std::printf("\n");
  }
  // Only the preferred kind becomes a dimension. It's made from the same selections that were
  // measured, and associative, so that it can follow the plate later.
  return QORDrwDimFactory(view).CreateDrwDimension(static_cast<QORDrwDimType>(kinds[preferred]), selections, &place.x,
                                                   DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                                                   QORDrwDimFactory::Associative, 0, false);
}

}  // namespace

int main() {
  const Plate plate;
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  const QORIView_var view =
      QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, QORPartBuilder::GetRoot(plate.document), {});
  // Points of the view as it shows the plate at first: the sides are picked at x = 0, x = 120 and
  // y = 80. They serve only to find the elements, and must be used before the plate changes.
  const Pick leftSide{{0, 60}}, rightSide{{120, 30}}, upperSide{{50, 80}}, slope{{105, 65}}, smallHole{{31, 25}},
      largeHole{{85, 40}};
  const struct {
    const char* what;
    std::vector<Pick> picks;
    QORMathPoint2D place;
  } cases[] = {{"a hole", {smallHole}, {15, 50}},
               {"a side", {leftSide}, {-25, 40}},
               {"two sides", {leftSide, rightSide}, {60, -30}},
               {"a side and the slope", {upperSide, slope}, {110, 95}},
               {"two holes", {smallHole, largeHole}, {50, -15}},
               {"the slope and the sides that it cuts", {slope, upperSide, rightSide}, {110, 100}}};
  std::vector<QORIDrwDimDimension_var> made;
  // The first case without a dimension ends the program, so after this loop made[i] belongs to
  // cases[i] for every i.
  for (const auto& each : cases) {
    std::printf("%s\n", each.what);
    made.push_back(Propose(view, each.picks, each.place));
    if (made.back()) continue;
    std::fprintf(stderr, "has no dimension\n");
    return 1;
  }

  // These only write the new inputs of the two features. The update of the sheet's container below
  // must come before any value is read again. After it, a diameter on the small hole should print
  // 16.00, and a radius 8.00.
  QORFields(plate.small).SetReal("Diameter", 16);
  QORFields(plate.large).SetReals("Origin", {75, 40, Plate::thickness});
  if (FAILED(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()))) return 1;
  std::printf("\nThe small hole is wider now, and the large one lies further to the right\n");
  for (std::size_t i = 0; i < made.size(); ++i) {
    // Propose returns the dimension without its kind, so the dimension is asked for it. PrintValue
    // needs it to tell angles from lengths.
    const auto kind = static_cast<QORDrwDimType>(made[i]->GetDimensionType());
    std::printf("  %s, %s: ", cases[i].what, GetName(kind));
    PrintValue(kind, made[i]->GetValue()->GetValue());
    std::printf("\n");
  }
  return 0;
}
