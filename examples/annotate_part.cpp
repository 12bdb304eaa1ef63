// Annotates a part in two planes of its own: dimensions, a note, a tolerance frame and a datum. The part changes, and
// they go along. Then a drawing takes them over into its views, and is written as an SVG picture.
#include <cstdio>

#include "examples/picture/plate.h"
#include "examples/picture/sheet_picture.h"
#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "host/features/fields.h"
#include "host/modeler/places.h"
#include "interfaces/dimension.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

namespace {

// Annotates a plate in two 3D views that serve as annotation planes, then repeats those
// annotations in a drawing. Picks are points in space: each is matched to an edge of the body, and
// projected into the plane where a dimension needs it. After the plate's fields change, its
// container is updated before the values are read again. TakeOver then carries the annotations of
// each plane over by the clipboard, and the drawing's container gets an update of its own before
// the picture is written.
const QORMathPlane fromAbove, fromFront{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};

// An edge of a part, by a point of it.
struct PickInSpace {
  QORMathPoint point;
  // A pick means the edge itself unless it says otherwise. AnnPickAxis asks for the axis of a
  // round edge instead.
  QORAnnInfo info = AnnPickElement;
};

class AnnotatedPlate : public Plate {
 public:
  QORIContainer_var GetContainer() const { return tool->GetFeatContainer(); }
  QORIProduct_var GetProduct() const { return QORPartBuilder::GetRoot(document); }
  // Both planes are made in the part's container. That works in an initializer because the base
  // class Plate, which holds the tool, is constructed before these members.
  QORIView_var top = QORDrawingServices::New3DView(GetContainer(), fromAbove),
               front = QORDrawingServices::New3DView(GetContainer(), fromFront);

  // The line passes through the place in the plane.
  void Measure(const QORIView_var& plane, QORDrwDimType kind, const std::vector<PickInSpace>& picks,
               QORMathPoint2D place) const {
    // The list below holds plain pointers, so this vector has to keep the selections alive until
    // the factory has returned.
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const auto& [point, info] : picks) {
      QORMathPoint2D seen;
      QORDrwCoordConverter(plane).SpaceToView(point, seen);
      owner.push_back(std::make_unique<QORAnnSelection>(plane, QORBRepDecodeCellInBody(FindEdge(point), GetBody()),
                                                        GetProduct(), &seen, info, QORAnnConfiguration::AnnGvqConfig));
      owner.back()->FormatData();
      selections.Append(owner.back().get());
    }
    // The address of x stands for an array of two coordinates, with y directly behind x.
    QORDrwDimFactory(plane).CreateDrwDimension(kind, selections, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep,
                                               nullptr, QORDrwDimFactory::Associative, 0, false);
  }
  // Ties the end of the leader to the edge through the point.
  void PointAt(const QORIDrwEltWithLeader_var& annotation, const QORMathPoint& point, QORSymbolType symbol) const {
    const QORIView_var plane = QORIDrwEltInView_var(annotation)->GetParentView();
    const QORIDrwLeader_var leader = annotation->GetLeader(1);
    leader->SetSymbol(symbol);
    leader->SetPointedElement(
        QORDrwConnectorFactory::CreateDrwConnector(GetContainer(), GetProduct(), FindEdge(point), GetBody(), plane));
  }

 private:
  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool)->GetBody(); }
  // Returns the first listed edge closer than 0.001 to the point, or null. At a corner several
  // edges qualify and the order of the list decides, so picks should lie well inside an edge.
  QORCell_var FindEdge(const QORMathPoint& through) const {
    constexpr double near = 1e-3;
    for (const QOREdge_var edge : GetBody()->ListEdges())
      if (QORCellPlace::GetDistance(through, edge) < near) return edge;
    return nullptr;
  }
};

void AnnotateTop(const AnnotatedPlate& plate) {
  constexpr double z = Plate::thickness;
  // All four points lie on the upper face, at z = thickness. The last two are on the rims of the
  // holes, not at their centres, because FindEdge needs a point on an edge.
  const QORMathPoint leftSide{0, 40, z}, lowerSide{60, 0, z}, small{31, 25, z}, large{85, 40, z};
  plate.Measure(plate.top, DrwDimLength, {{lowerSide}}, {60, -25});
  plate.Measure(plate.top, DrwDimLength, {{leftSide}}, {-25, 40});
  // The pick still names a point of the rim, but the distance runs to the axis of the hole.
  plate.Measure(plate.top, DrwDimDistance, {{leftSide}, {small, AnnPickAxis}}, {12, -12});
  plate.Measure(plate.top, DrwDimDistance, {{lowerSide}, {small, AnnPickAxis}}, {-12, 12});
  plate.Measure(plate.top, DrwDimDiameter, {{small}}, {25, 25});

  enum { Position = 10, Cylindrical = 1 };
  const QORIDrwGDT_var tolerance = QORDrwGDTFactory(plate.top).CreateGDT(large.x, large.y);
  tolerance->SetToleranceType(1, Position);
  tolerance->SetTolerance(1, Cylindrical, "0.1", 0);
  tolerance->AddDatumReference(1, "A", 0);
  // The frame is created at the picked point and then moved aside to the right. Its leader starts
  // from the middle of the left side, which faces the hole.
  tolerance->SetPosition(135, 62);
  QORIDrwEltWithLeader_var(tolerance)->GetLeader(1)->SetAnchorPoint(AnchorMiddleLeft);
  plate.PointAt(tolerance, large, SymFilledArrow);
}

void AnnotateFront(const AnnotatedPlate& plate) {
  constexpr double z = Plate::thickness;
  // This plane is spanned by x and z, so a point (x, y, z) of the part is seen at (x, z). The
  // middle of the upright edge appears at (0, z / 2), and the dimension stands 12 to its left.
  plate.Measure(plate.front, DrwDimLength, {{{0, 0, z / 2}}}, {-12, z / 2});
  QORUnicodeString datumName = "A", words[] = {"Grind"};
  // The letter is the one that the tolerance frame in AnnotateTop refers to.
  plate.PointAt(QORDrwDatumFeatureFactory(plate.front).CreateDatumFeature(40, 0, 40, -12, datumName), {40, 0, 0},
                SymFilledTriangle);
  // A leader in space points at a place of the part. It doesn't follow, as those that are tied to edges do.
  const QORIAnnEltWith3DLeader_var note =
      QORDrwSimpleTextFactory(plate.front).CreateFeatText(135, z + 3, JustifyLeft, 3.5, 1, words, nullptr);
  QORIAnn3DLeader_var leader;
  constexpr int nearest = 0;
  // The tip is given in space, with y = 0 on the front side, while the text above is placed in
  // coordinates of the plane.
  note->Add3DLeader(nearest, 110, 0, z, leader, SymFilledArrow);
}

// Lists annotations of every kind, so callers that want only dimensions have to sort out the rest.
QORListValQORBaseUnknown_var ListAnnotations(const QORIView_var& plane) {
  QORListValQORBaseUnknown_var annotations;
  plane->GetAnnotationHolder()->ListMembers("QORIDrwAnnotationComponent", annotations);
  return annotations;
}

// A view of the drawing that shows the same as a plane of the part, with all its annotations.
void TakeOver(const AnnotatedPlate& plate, const QORIView_var& plane, const QORISheet_var& sheet, double x, double y) {
  const QORIView_var view =
      QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, plate.GetProduct(), QORPlaneOfView(plane));
  QORIDftViewMakeUp_var(view)->SetPosition(x, y);
  // Copy and Paste belong together for each plane, since the next call puts other annotations on
  // the clipboard.
  QORClipboard::Copy(ListAnnotations(plane));
  QORClipboard::Paste(view);
}

void PrintValues(const char* when, const AnnotatedPlate& plate) {
  std::printf("%-8s", when);
  // A note, frame or datum gives a null handle when converted to a dimension, and is skipped.
  for (const QORIView_var& plane : {plate.top, plate.front})
    for (const QORIDrwDimDimension_var dimension : ListAnnotations(plane))
      if (dimension) std::printf("%7.1f", dimension->GetValue()->GetValue());
  std::printf("\n");
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/annotated_part.svg";
  const AnnotatedPlate plate;
  AnnotateTop(plate);
  AnnotateFront(plate);
  PrintValues("New", plate);

  QORFields(plate.small).SetReal("Diameter", 16);
  QORFields(plate.small).SetReals("Origin", {30, 30, Plate::thickness});
  QORFields(plate.large).SetReal("Diameter", 36);
  // One update serves all three changes. The second row of values is printed after it.
  if (FAILED(QORUpdateContainer(plate.GetContainer()))) return 1;
  PrintValues("Changed", plate);

  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
  TakeOver(plate, plate.top, sheet, 60, 105);
  TakeOver(plate, plate.front, sheet, 60, 35);
  if (FAILED(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()))) return 1;
  return WriteSheetPicture(sheet, path) ? 0 : 1;
}
