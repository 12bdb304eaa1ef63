// Dimensions of whatever is picked, asked for in any way: each is right, or nothing is left of it.
#include <gtest/gtest.h>

#include <random>

#include "host/drawing/commands.h"
#include "host/features/undo.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "tests/creation/drawn.h"
#include "tests/views/plate.h"

namespace {

// Puts random dimension requests to a plate drawing and checks what comes of each. Drawing owns
// the part, the sheet, the view and the random numbers; Ask makes up a request, Create or
// CreateFromRecord carries it out, and Measure works out the expected value separately. The first
// test follows a dimension through update, removal and undo, the second isolates dimensions and
// compares their description through moves, a changed part and a reload. All choices come from one
// seeded generator, so an added or dropped Pick changes every later request of that seed.
const QORAnnConfiguration& Now() { return QORAnnConfiguration::AnnGvqConfig; }

// A view that shows a plate, and lines that are drawn in it.
class Drawing {
 public:
  explicit Drawing(unsigned seed) : random_(seed) {
    const QORI2DWFFactory_var factory = view_;
    // The factory reads a point as two adjacent doubles, so the address of x stands for the whole
    // point.
    const auto line = [&](const QORMathPoint2D& start, const QORMathPoint2D& end) {
      elements_.emplace_back(factory->CreateLine(&start.x, &end.x));
    };
    // Two parallels 30 apart, a slanted line of length 50 (30 across, 40 up) and an upright one,
    // so that pairs can be parallel, square or oblique.
    line({-60, 0}, {-20, 0});
    line({-60, 30}, {-10, 30});
    line({-60, -20}, {-30, 20});
    line({-40, -50}, {-40, 50});
    const double centre[] = {-80, 0}, beside[] = {-90, 60}, axis[] = {20, 0}, corner[] = {-15, -15};
    elements_.emplace_back(factory->CreateCircle(centre, 10));
    elements_.emplace_back(factory->CreateCircle(centre, 25, 0.3, 2.8));
    elements_.emplace_back(factory->CreateEllipse(beside, axis, 0.5));
    elements_.emplace_back(factory->CreatePoint(corner));
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view_)) elements_.emplace_back(item);
    for (int i = 0; i < 4; ++i) {  // what an application ties its own dimensions to
      // Picks among the last 20 elements, which are at the view's end of the list: with 50 of
      // them, indices 30 to 49. There must be at least 20, or the unsigned index wraps round.
      const auto selection = Select(elements_[elements_.size() - 1 - Pick(20)], AnnPickElement).selection;
      QORAnnAssociativity record;
      selection->GetAssociativity(record);
      // A selection that gives no connector is passed over, so a drawing may have fewer than four.
      if (const QORIDrwConnector_var connector =
              QORDrwDimServices::CreateConnectorFromSelection(sheet_.GetContainer(), *selection, record, view_))
        connectors_.emplace_back(connector);
    }
    // Added only after the loop, so that no connector is made from another connector and the range
    // of the last 20 stays put.
    elements_.insert(elements_.end(), connectors_.begin(), connectors_.end());
  }

  // Counts whatever the sheet's container lists, not dimensions alone, so a helper feature left
  // behind by a failed creation shows up as well.
  int CountFeatures() const {
    QORListValQORBaseUnknown_var features;
    sheet_.GetContainer()->ListMembers("QORISpecObject", features);
    return features.Size();
  }

  // Also true when no connector could be made at all.
  bool HasItsConnectors() const {
    return std::ranges::none_of(connectors_, [](const auto& connector) { return connector->IsNull(); });
  }

  // Both forms of one pick: a record is filled from the raw element, point and info, the factory
  // takes the selection made from them.
  struct Selected {
    PickedElement picked;
    std::unique_ptr<QORAnnSelection> selection;
  };
  struct Request {
    QORDrwDimType kind;
    std::vector<Selected> owner;
    // Plain pointers to the selections that owner holds, so the two must stay together. Moving a
    // request or growing owner is harmless, as the selections themselves stay where they are on
    // the heap.
    QORListPtrQORAnnSelection selections;
    // Null when the request names no place.
    std::unique_ptr<QORMathPoint2D> place;
    QORDrwDimMeasuringMode measuring;
    QORDrwDimRepresentationMode representation;
    std::unique_ptr<QORAnnDirection> direction;
    int associativity;
    std::string text;
  };
  Request Ask() {
    Request request;
    // The + 1 makes DrwDimDistanceMin itself a possible kind.
    request.kind = static_cast<QORDrwDimType>(Pick(DrwDimDistanceMin + 1));
    // One or two elements, and one more in a tenth of the cases, so three at most. The same
    // element may come up twice.
    for (int i = 1 + Pick(2) + (Pick(10) == 0); i > 0; --i) {
      const int element = Pick(static_cast<int>(elements_.size()));
      const QORAnnInfo info = Pick(4) == 0 ? AnnPickAxis : AnnPickElement;
      request.owner.push_back(Select(elements_[element], info));
      request.selections.Append(request.owner.back().selection.get());
      request.text += " " + std::to_string(element) + (info == AnnPickAxis ? "'s axis" : "");
    }
    // Half of them as a user is offered it.
    const std::unique_ptr<QORAnnDecisionExpert> decision(
        QORAnnDecisionExpert::sCreateInstance(view_, request.selections, Now()));
    int preferred = 0;
    QORRawCollint kinds;
    // Pick(2) stands first, so it is drawn whether or not there is an expert. The list counts from
    // 1, hence 1 + Pick; the size test keeps Pick from dividing by zero.
    if (Pick(2) && decision && decision->GetTypeList(preferred, kinds) == S_OK && kinds.Size())
      request.kind = static_cast<QORDrwDimType>(kinds[1 + Pick(kinds.Size())]);
    // Put together only now, as the kind may just have been replaced. A trace then reads like
    // "kind 2 on 3 7's axis".
    request.text = "kind " + std::to_string(request.kind) + " on" + request.text;
    if (Pick(4)) request.place = std::make_unique<QORMathPoint2D>(Somewhere());
    // Projected in at least two thirds of the requests; the rest take any mode from 0 to 5.
    request.measuring = static_cast<QORDrwDimMeasuringMode>(Pick(3) ? DrwDimProjectedMeasure : Pick(6));
    // Usually the same number as the measuring mode; one in four is drawn from 0 to 7, so that
    // mismatched pairs are tried too.
    request.representation =
        static_cast<QORDrwDimRepresentationMode>(Pick(4) ? static_cast<int>(request.measuring) : Pick(8));
    // One in eight of these requests goes without the direction its mode calls for.
    if (request.measuring == DrwDimDirectionMeasure && Pick(8)) {
      const auto followed = Select(elements_[Pick(static_cast<int>(elements_.size()))], AnnPickElement);
      request.direction = Pick(2) ? std::make_unique<QORAnnDirection>(followed.selection.get(), Pick(12) * 30, 1)
                                  : std::make_unique<QORAnnDirection>(Pick(12) * 30, 1, Now());
    }
    request.associativity = Pick(4) != 0;
    request.text += ", measured " + std::to_string(request.measuring) + ", drawn " +
                    std::to_string(request.representation) + (request.place ? ", placed" : "") +
                    (request.associativity ? "" : ", as drawn");
    return request;
  }
  QORIDrwDimDimension_var Create(const Request& request) const {
    return QORDrwDimFactory(view_).CreateDrwDimension(
        request.kind, request.selections, request.place ? &request.place->x : nullptr, request.measuring,
        request.representation, request.direction.get(), request.associativity, 0, false);
  }
  // The same from a record, as far as that can say it.
  QORIDrwDimDimension_var CreateFromRecord(Request& request) const {
    QORDimensionDefinition record(request.kind);
    int i = 0;
    for (const Selected& each : request.owner)
      record.SetDimElement(i++, each.picked.element, each.picked.pick, each.picked.info);
    if (request.place) record.SetLocationPoint(*request.place);
    record.SetAssociativityMode(static_cast<unsigned char>(request.associativity));
    // The record is given no orientation when there is a direction, so it then keeps the modes it
    // started with.
    if (!request.direction) record.SetDimLineOrientation(request.measuring, request.representation, nullptr, 0);
    // Reads the modes back into the request, which is why it is not const: Measure must work with
    // what the record holds, not with what was first asked.
    record.GetMeasuringMode(request.measuring, request.representation);
    QORVar<QORIDrwDimDimension> made;
    QORDrwDimFactory(view_).CreateDimension(&record, made.Receive());
    return made;
  }

  // Other sizes, and a hole that is gone.
  void ChangePart() const {
    QORFields(plate_.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 95, 60, 1, 0, 62});
    Plate::MoveHole(plate_.right, 60, 35);
    Plate::SetDiameter(plate_.right, 14);
    QORDeleteFeature(plate_.left);
    // Comes last, so that one update takes in all the changes above.
    QORUpdateContainer(sheet_.GetContainer());
  }
  QORDocument* GetDocument() const { return QORILinkableObject_var(sheet_.drawing)->GetDocument(); }

  // The value of such a dimension by the expert alone; negative: there is none.
  double Measure(const Request& request, QORDrwDimType kind) const {
    std::vector<QORAnnAnnotable*> elements(request.selections.begin(), request.selections.end());
    // The others are the limits of a length.
    const bool isCurved = kind == DrwDimLengthCurvilinear || kind == DrwDimLengthCircular;
    const bool isLength = kind == DrwDimLength || isCurved;
    std::unique_ptr<QORAnnLimitingPoints> limits;
    // Only the first element is measured; the limiting points are found from the whole list before
    // it is cut down to that one.
    if (isLength && elements.size() > 1) {
      QORAnnLimitingPoints* found = nullptr;
      QORAnnPartialDimManager(kind, request.selections, Now(), request.associativity).GetLimitingPoints(view_, &found);
      limits.reset(found);
      elements.resize(1);
    }
    // Taken after the cut, so a limited length counts as one element.
    const int count = static_cast<int>(elements.size());
    const QORMathPlane plane = QORAnnMathServices::GetViewPlane(view_);
    const std::unique_ptr<QORAnnExpert> expert(
        request.place
            ? QORAnnExpert::Create(kind, plane, count, elements.data(), *request.place, DimPosFirst, Now())
            : QORAnnExpert::Create(kind, plane, count, elements.data(), 5, DimPosDomain1, DimPosFirst, Now()));
    QORMathVector2D direction;
    if (request.direction) request.direction->GetDirection(direction);
    if (!expert) return -1;
    // Null unless a length has limits. The expert gets a bare pointer; limits is declared before
    // it and so outlives it.
    expert->SetLimitingPoints(limits.get());
    expert->SetChamferRepType(ChfRepTwo);
    const bool isAlongAxis = request.measuring == DrwDimXMeasure || request.measuring == DrwDimYMeasure;
    // Only curved lengths treat the modes apart. Along an axis, say DrwDimYMeasure, they are
    // measured projected and drawn along Y; otherwise they take both modes of the request. Every
    // other kind gets its measuring mode twice, and the requested representation is not used.
    expert->SetLineDirection(
        isCurved && isAlongAxis ? DrwDimProjectedMeasure : request.measuring,
        isCurved && !isAlongAxis ? request.representation : static_cast<QORDrwDimRepresentationMode>(request.measuring),
        &direction.x, nullptr);
    if (!expert->Run()) return -1;
    QORAnnDescription description(kind, Now());
    expert->GetDescription(description);
    return description.GetValue();
  }

 private:
  // Gives 0 to count - 1; count must be above zero.
  int Pick(int count) { return static_cast<int>(random_() % count); }
  // A grid of 0.1, from -120 to 119.9 across and -60 to 99.9 up: draws of 1234 and 700 give (3.4,
  // 10). The braces make sure that x is drawn first.
  QORMathPoint2D Somewhere() { return {Pick(2400) / 10.0 - 120, Pick(1600) / 10.0 - 60}; }

  Selected Select(const QORBaseUnknown_var& element, QORAnnInfo info) {
    const QORAnn2DGeometry shown(element, Now());
    Selected result{{element, Somewhere(), info}, nullptr};
    // Copied because the projection writes its result into picked.pick.
    const QORMathPoint2D point = result.picked.pick;
    double distance;
    // Moves the pick onto the element, as a click on it would be. Without a geometry the random
    // point stays as it is.
    if (shown.GetObject())
      shown.GetObject()->ProjectPoint(point, nullptr, result.picked.pick, distance, nullptr, nullptr);
    // Made after the projection, so that the selection gets the moved point.
    result.selection = result.picked.Select(view_, Now());
    QORAnn2DType type;
    if (const auto onItem = dynamic_cast<QORAnn3D2DSelection*>(result.selection.get())) onItem->Compute2DType(type);
    return result;
  }

  std::mt19937 random_;
  const Plate plate_;
  const Sheet sheet_;
  // Built from the sheet and the plate, so it has to be declared after both.
  const QORIView_var view_ = sheet_.Show(plate_.GetRoot(), Sheet::Top());
  std::vector<QORBaseUnknown_var> elements_, connectors_;
};

TEST(DimensionRequest, GivesTheRightDimensionOrNone) {
  int made = 0;
  for (const unsigned seed : {1, 2, 3, 4}) {
    Drawing drawing(seed);
    while (!drawing.Create(drawing.Ask())) continue;  // with the first one the drawing gets its standard, which stays
    for (int i = 0; i < 100; ++i) {
      // Taken before Ask, so anything left over from making up the request would be noticed too.
      const int before = drawing.CountFeatures();
      Drawing::Request request = drawing.Ask();
      const bool isRecorded = i % 3 == 0;
      SCOPED_TRACE("seed " + std::to_string(seed) + ", request " + std::to_string(i) + ": " + request.text +
                   (isRecorded ? ", from a record" : ""));
      // Creation and removal are each one step of their own, which the two calls of Undo below
      // rely on.
      QORUndoManager::Begin();
      const QORIDrwDimDimension_var dimension =
          isRecorded ? drawing.CreateFromRecord(request) : drawing.Create(request);
      QORUndoManager::Commit();
      if (!dimension) {
        EXPECT_EQ(drawing.CountFeatures(), before);
        EXPECT_TRUE(drawing.HasItsConnectors());
        continue;
      }
      ++made;
      const double value = dimension->GetValue()->GetValue();
      // Asked of the dimension, so that the comparison goes by the kind that was made.
      const auto kind = static_cast<QORDrwDimType>(dimension->GetDimensionType());
      // The gap between two curves is measured where the dimension stands, not where they were picked, and a chamfer by
      // its constraint. The selections are those of the first road. As it is drawn, any line may stand for a circle.
      const bool isEdge = kind == DrwDimRadiusEdge || kind == DrwDimDiameterEdge;
      const bool isMeasuredElsewhere = (kind == DrwDimDistanceOffset && request.place) || kind == DrwDimChamfer ||
                                       (isEdge && !request.associativity) ||
                                       (isRecorded && request.measuring == DrwDimTrueDimMeasure);
      // An angle is the one in which the dimension stands, whatever was picked first.
      const auto fold = [&](double each) { return kind == DrwDimAngle ? std::min(each, QOR2PI - each) : each; };
      if (!isMeasuredElsewhere) {
        // Angles of 5.0 and 1.283 count as equal, since 2 pi - 5.0 is about 1.283. The -1 for no
        // result passes through fold unchanged, so a dimension the expert cannot measure fails
        // here.
        EXPECT_NEAR(fold(value), fold(drawing.Measure(request, kind)), 1e-6);
      }
      EXPECT_FALSE(QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr));
      // Marked as out of date first, so that the update has something to do.
      QORISpecObject_var(dimension)->SetUpToDate(0);
      QORISpecObject_var(dimension)->Update(nullptr);
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6) << "after an update";
      EXPECT_FALSE(QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr)) << "after an update";
      QORUndoManager::Begin();
      // Every second dimension is isolated before it goes, in the same step, so one Undo takes
      // back both.
      if (i % 2) QORIIsolate_var(dimension)->Isolate(0);
      QORDeleteFeature(dimension);
      QORUndoManager::Commit();
      if (drawing.HasItsConnectors()) {  // else they went with the only dimension that used them
        EXPECT_EQ(drawing.CountFeatures(), before) << "after its removal";
      }
      // The first brings the dimension back, the second takes back its creation. Later requests
      // pick from the same connectors, so these must be there again.
      QORUndoManager::Undo();
      QORUndoManager::Undo();
      EXPECT_EQ(drawing.CountFeatures(), before) << "after undo";
      EXPECT_TRUE(drawing.HasItsConnectors());
    }
  }
  // Of 400 requests; without this the test would pass if nothing were ever made.
  EXPECT_GT(made, 60);
}

TEST(DimensionRequest, GivesADimensionThatKeepsItsLookOnceItIsIsolated) {
  struct Isolated {
    QORIDrwDimDimensionMdl_var model;
    std::string request, look;
  };
  for (const unsigned seed : {5, 6, 7}) {
    Drawing drawing(seed);
    std::vector<Isolated> isolated;
    for (int i = 0; i < 80; ++i) {
      const Drawing::Request request = drawing.Ask();
      const QORIDrwDimDimension_var dimension = drawing.Create(request);
      if (!dimension) continue;
      SCOPED_TRACE(testing::Message() << "seed " << seed << ", request " << i << ": " << request.text);
      // The look is described before Isolate, as it is the measure for every later comparison.
      isolated.push_back({dimension, request.text, Describe(dimension)});
      EXPECT_EQ(QORIIsolate_var(dimension)->Isolate(0), S_OK);
      EXPECT_EQ(Describe(dimension), isolated.back().look);
    }
    const auto expectLooks = [&](const char* when) {
      for (const auto& [model, request, look] : isolated) {
        SCOPED_TRACE(testing::Message() << "seed " << seed << ": " << request);
        // Built anew before the comparison, so that the look comes from the model's present state
        // and not from an earlier drawing of it.
        model->Build(DrwOriginUpdate);
        EXPECT_EQ(Describe(model), look) << when;
        EXPECT_FALSE(model->IsImpossibleUpdateColor(nullptr)) << when;
      }
    };
    // There and back.
    for (const double way : {15.0, -15.0})
      for (const Isolated& each : isolated) {
        // All go by (15, 30) and then all by (-15, -30), each built after each move, so the sum is
        // zero and the first look must return.
        QORDrawingCommands::Move({each.model}, QORMathTransformation2D({}, {way, 2 * way}));
        each.model->Build(DrwOriginUpdate);
      }
    expectLooks("after it was moved");
    // The dimensions are cut off from the part by now, so neither its new sizes nor the lost hole
    // may show in them.
    drawing.ChangePart();
    expectLooks("after the part changed");
    QORDocument* const document = drawing.GetDocument();
    // The handles in isolated are kept across closing and loading, and the last check goes through
    // them.
    document->Close();
    document->Load();
    expectLooks("after closing and loading");
  }
}

}  // namespace
