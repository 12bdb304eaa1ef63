// Whatever way an application hands over what was picked, a dimension says the same.
#include <numbers>

#include "host/drawing/constraints.h"
#include "host/features/path_object.h"
#include "host/features/undo.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/creation/part_scene.h"

namespace {

struct Picked {
  QORBaseUnknown_var element;  // drawn, or a line that a view shows of a part
  QORMathPoint2D point;
  QORAnnInfo info = AnnPickElement;
};
struct Case {
  const char* what;
  QORDrwDimType kind;
  std::vector<Picked> picks;
  double value;
};

class HandedOver : public PartDimension {
 protected:
  using Way = QORBaseUnknown_var (HandedOver::*)(const Picked&) const;
  struct NamedWay {
    const char* name;
    Way hand;
  };

  QORBaseUnknown_var Itself(const Picked& picked) const { return picked.element; }
  QORBaseUnknown_var PathOfOne(const Picked& picked) const {
    return QORIPathObject_var(
        QORPathElement_var::Adopt(new QORPathElement(QORListValQORBaseUnknown_var{picked.element})));
  }
  QORBaseUnknown_var WholePath(const Picked& picked) const {
    return QORIPathObject_var(QORIPathAccess_var(picked.element)->GetPath());
  }
  QORBaseUnknown_var Connector(const Picked& picked) const {
    if (!QORIDrawItem_var(picked.element))
      return QORDrwConnectorFactory::CreateDrwConnector(picked.element, view, nullptr);
    const auto pick = Select(view, {picked.element, picked.point, picked.info});
    QORAnnAssociativity record;
    pick->GetAssociativity(record);
    return QORDrwDimServices::CreateConnectorFromSelection(sheet.GetContainer(), *pick, record, view);
  }
  QORBaseUnknown_var ConnectorByWholePath(const Picked& picked) const {
    return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), QORIPathObject_var(WholePath(picked)), view,
                                                      nullptr);
  }

  QORIDrwDimDimension_var CreateFromPicks(const Case& each, Way hand) const {
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const Picked& picked : each.picks) {
      const QORBaseUnknown_var element = (this->*hand)(picked);
      if (const QORIDrwConnector_var connector = element) {
        owner.push_back(std::make_unique<QORAnnSelection>(connector, picked.point, picked.info));
      } else {
        auto pick = std::make_unique<QORAnn3D2DSelection>(view, element, nullptr, &picked.point, picked.info,
                                                          QORAnnConfiguration::AnnGvqConfig);
        QORAnn2DType type;
        pick->Compute2DType(type);
        owner.push_back(std::move(pick));
      }
      selections.Append(owner.back().get());
    }
    return QORDrwDimFactory(view).CreateDrwDimension(each.kind, selections, &place_.x, DrwDimProjectedMeasure,
                                                     DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                     false);
  }
  QORIDrwDimDimension_var CreateFromRecord(const Case& each, Way hand) const {
    QORDimensionDefinition record(each.kind);
    int index = 0;
    for (const Picked& picked : each.picks) {
      const QORBaseUnknown_var element = (this->*hand)(picked);
      EXPECT_EQ(record.SetDimElement(index++, element, picked.point, picked.info), S_OK);
    }
    record.SetLocationPoint(place_);
    QORIDrwDimDimension_var made;
    QORDrwDimFactory(view).CreateDimension(&record, made.Receive());
    return made;
  }
  // In either order, by either call of the factory.
  void ExpectAlike(const std::vector<Case>& cases, const std::vector<NamedWay>& ways) const {
    for (const Case& given : cases)
      for (const NamedWay& way : ways)
        for (const bool isExchanged : {false, true})
          for (const bool isRecord : {false, true}) {
            Case each = given;
            if (isExchanged && each.picks.size() < 2) continue;
            if (isExchanged) std::swap(each.picks[0], each.picks[1]);
            SCOPED_TRACE(testing::Message() << each.what << ", by " << way.name << (isExchanged ? ", exchanged" : "")
                                            << (isRecord ? ", in a record" : ", as picks"));
            const QORIDrwDimDimension_var made =
                isRecord ? CreateFromRecord(each, way.hand) : CreateFromPicks(each, way.hand);
            Expect(made, each.value);
            if (made) QORDeleteFeature(made);
          }
  }
  std::vector<Picked> FindAll(std::initializer_list<Pick> picks) const {
    std::vector<Picked> found;
    for (const Pick& pick : picks) found.push_back({FindItem(pick.point), pick.point, pick.info});
    return found;
  }

  const std::vector<NamedWay> ways_ = {{"itself", &HandedOver::Itself},
                                       {"a path of one", &HandedOver::PathOfOne},
                                       {"its whole path", &HandedOver::WholePath},
                                       {"a connector", &HandedOver::Connector}};
  const NamedWay connectorByPath_ = {"a connector on its whole path", &HandedOver::ConnectorByWholePath};
  const QORMathPoint2D place_{-45, 80};
  const QORI2DWFFactory_var factory_ = view;
};

TEST_F(HandedOver, DrawnElements) {
  const double points[][2] = {{-25, 15}, {-25, 45}, {-70, 15}, {-70, 45}, {-110, 20}, {-130, 35}, {-200, 30}};
  const QORISpecObject_var right = factory_->CreateLine(points[0], points[1]),
                           left = factory_->CreateLine(points[2], points[3]), near = factory_->CreatePoint(points[4]),
                           far = factory_->CreatePoint(points[5]), circle = factory_->CreateCircle(points[6], 12),
                           arc = factory_->CreateCircle(points[6], 20, 0, QORPI / 2);
  const QORISpecObject_var axis = sheet.Add("DrwAxisLine"), centreLine = sheet.Add("DrwCenterLine");
  QORFields(axis).SetReals("Data", {-90, 10, -90, 50});
  QORFields(centreLine).SetReals("Data", {-60, 5, -30, 5});
  const QORMathPoint2D onArc(-200 + 10 * std::numbers::sqrt2, 30 + 10 * std::numbers::sqrt2);
  std::vector<NamedWay> ways = ways_;
  ways.push_back(connectorByPath_);
  ExpectAlike({{"length", DrwDimLength, {{right, {-25, 20}}}, 30},
               {"between lines", DrwDimDistance, {{right, {-25, 40}}, {left, {-70, 40}}}, 45},
               {"between points", DrwDimDistance, {{near, {-110, 20}}, {far, {-130, 35}}}, 25},
               {"line and point", DrwDimDistance, {{left, {-70, 40}}, {near, {-110, 20}}}, 40},
               {"smallest distance", DrwDimDistanceMin, {{left, {-70, 30}}, {circle, {-188, 30}}}, 118},
               {"line and centre", DrwDimDistance, {{left, {-70, 40}}, {circle, {-200, 42}, AnnPickAxis}}, 130},
               {"diameter", DrwDimDiameter, {{circle, {-200, 42}}}, 24},
               {"radius", DrwDimRadius, {{arc, onArc}}, 20},
               {"length of an arc", DrwDimLengthCircular, {{arc, onArc}}, 10 * QORPI},
               {"axis line", DrwDimLength, {{axis, {-90, 20}}}, 40},
               {"line and axis line", DrwDimDistance, {{right, {-25, 40}}, {axis, {-90, 40}}}, 65},
               {"axis line and centre", DrwDimDistance, {{axis, {-90, 40}}, {circle, {-200, 42}, AnnPickAxis}}, 110},
               {"axis and centre line", DrwDimAngle, {{axis, {-90, 40}}, {centreLine, {-40, 5}}}, QORPI / 2},
               {"line and edge of a part", DrwDimDistance, {{right, {-25, 40}}, {FindItem({0, 20}), {0, 20}}}, 25}},
              ways);
}

// The other view shows the same plane, so that the lines lie here as they do there.
TEST_F(HandedOver, LinesOfAnotherView) {
  const QORISpecObject_var right = sheet.Line({-25, 15}, {-25, 45}), left = sheet.Line({-70, 15}, {-70, 45});
  ExpectAlike({{"between lines", DrwDimDistance, {{right, {-25, 40}}, {left, {-70, 40}}}, 45}}, ways_);
}

TEST_F(HandedOver, LinesOfAPart) {
  ExpectAlike({{"length", DrwDimLength, FindAll({{{0, 20}}}), 60},
               {"between edges", DrwDimDistance, FindAll({{{0, 20}}, {{100, 20}}}), 100},
               {"between axes", DrwDimDistance, FindAll({{{19, 30}, AnnPickAxis}, {{60, 30}, AnnPickAxis}}), 45},
               {"diameter", DrwDimDiameter, FindAll({{{19, 30}}}), 12}},
              ways_);
}

// What lies behind the break is shown 10 mm further left, and the centre lines with it.
TEST_F(HandedOver, CentreLinesAcrossABreak) {
  QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
  Sheet::Update(view);
  const auto draw = [this](double x, const QORMathPoint2D& rim) -> Picked {
    const QORISpecObject_var line = QORFeatureCatalog::Create("DrwAxisLine", sheet.GetContainer());
    view->AddElement(line);
    QORFields(line).SetReals("Data", {x, 15, x, 45});
    line->GetAttribute("References")->SetSpecObject(QORISpecObject_var(Connector({FindItem(rim), rim})));
    return {line, {x, 40}};
  };
  const Picked left = draw(25, {19, 30}), right = draw(60, {50, 30}), start{FindItem({0, 20}), {0, 20}},
               end{FindItem({90, 20}), {90, 20}};
  ExpectAlike({{"between centre lines", DrwDimDistance, {left, right}, 45},
               {"to an edge behind the break", DrwDimDistance, {left, end}, 75},
               {"from an edge before the break", DrwDimDistance, {start, right}, 70},
               {"between edges", DrwDimDistance, {start, end}, 100}},
              ways_);
}

TEST_F(HandedOver, PathsThroughAnAssembly) {
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIDrawItem_var side = FindItem({0, 20});
  const QORBaseUnknown_var edge = QORFields(side).GetObject("Cell");
  std::vector<Picked> picks;
  for (const double x : {100, 300}) {
    const QORIProduct_var instance = QORProductBuilder::AddInstance(assembly, plate.document, {{}, {x, 0, 0}});
    picks.push_back({QORPathElement_var::Adopt(new QORPathElement({assembly, instance, edge})), {x, 20}});
  }
  view = sheet.Show(assembly, Sheet::Top());
  Expect(CreateFromPicks({"between edges", DrwDimDistance, picks, 200}, ways_[0].hand), 200);
}

TEST_F(HandedOver, LinesOfASection) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  ExpectAlike({{"end and wall of a hole", DrwDimDistance, FindAll({{{0, 5}}, {{19, 5}}}), 19},
               {"between axes", DrwDimDistance, FindAll({{{19, 5}, AnnPickAxis}, {{60, 5}, AnnPickAxis}}), 45},
               {"depth of a hole", DrwDimLength, FindAll({{{19, 5}}}), 10},
               {"diameter", DrwDimDiameterCylinder, FindAll({{{19, 5}}}), 12}},
              ways_);
}

// Whatever happens to the drawing meanwhile.
TEST_F(HandedOver, FollowWhatTheyMeasure) {
  const double start[] = {-25, 15}, end[] = {-25, 45};
  const QORISpecObject_var line = factory_->CreateLine(start, end), axis = sheet.Add("DrwCenterLine"),
                           elsewhere = sheet.Line({-70, 15}, {-70, 45});
  QORFields(axis).SetReals("Data", {-90, 10, -90, 50});
  const Picked wall{line, {-25, 40}};
  const Case cases[] = {{"centre line", DrwDimDistance, {wall, {axis, {-90, 40}}}, 65},
                        {"line of another view", DrwDimDistance, {wall, {elsewhere, {-70, 40}}}, 45},
                        {"edge", DrwDimDistance, {wall, {FindItem({0, 20}), {0, 20}}}, 25}};
  struct Made {
    std::string name;
    QORIDrwDimDimension_var dimension;
    double value;
    int grows;  // when the line moves to the right
  };
  std::vector<Made> made;
  for (const Case& each : cases)
    for (const NamedWay& way : ways_)
      made.push_back({std::string(each.what) + " by " + way.name, CreateFromPicks(each, way.hand), each.value,
                      &each == &cases[2] ? -1 : 1});
  const auto expect = [&](const char* when, double moved) {
    for (const Made& each : made) {
      SCOPED_TRACE(each.name + ", " + when);
      Expect(each.dimension, each.value + each.grows * moved);
    }
  };
  const auto shift = [](const QORISpecObject_var& element, double x) {
    QORSketchServices::Transform(element, QORMathTransformation2D({}, {x, 0}));
  };
  expect("made", 0);
  QORUndoManager::Begin();
  shift(line, 5);
  QORUndoManager::Commit();
  expect("the line has moved", 5);
  QORUndoManager::Undo();
  expect("undone", 0);
  shift(line, 3);
  shift(elsewhere, 3);
  QORFields(axis).SetReals("Data", {-87, 10, -87, 50});
  QORFields(plate.pad).SetReals("Profile", {3, 0, 1, 100, 0, 1, 100, 60, 1, 3, 60});
  expect("everything has moved", 0);
  QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
  drawing->Close();
  drawing->Load();
  shift(line, 4);
  expect("loaded, and the line has moved again", 4);
}

// It has been drawn by the user: it is what is measured, and stays when the dimension goes.
TEST_F(HandedOver, APointOnALine) {
  const double start[] = {-25, 15}, end[] = {-45, 45}, middle[] = {-35, 30}, from[] = {-70, 15}, to[] = {-70, 45};
  const QORISpecObject_var slanted = factory_->CreateLine(start, end), upright = factory_->CreateLine(from, to),
                           point = factory_->CreatePointOnCurve(slanted, middle);
  const Case distance = {"to a line", DrwDimDistance, {{point, QORMathPoint2D(middle)}, {upright, {-70, 40}}}, 35};
  const QORIDrwDimDimension_var made = CreateFromPicks(distance, ways_[0].hand);
  EXPECT_FALSE(point->IsNull()) << "lost when it was dimensioned";
  Expect(made, distance.value);
  QORDeleteFeature(made);
  EXPECT_FALSE(point->IsNull()) << "lost with its dimension";
}

}  // namespace
