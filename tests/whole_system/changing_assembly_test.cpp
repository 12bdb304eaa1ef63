// A drawing of an assembly that others go on building: whatever is done to its parts, to the groups that they stand in
// and to the drawing, every annotation stands where it would if everything were built anew.
#include <algorithm>
#include <random>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/commands.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/path_object.h"
#include "host/features/undo.h"
#include "host/legacy/text.h"
#include "interfaces/dimension_system.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/standard_scene.h"

namespace {

class ChangingAssembly : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  ChangingAssembly() {
    EXPECT_EQ(ImportStandard(sheet), S_OK);
    instances_ = {QORProductBuilder::AddInstance(group_, plate.document, At(0, 0)),
                  QORProductBuilder::AddInstance(group_, other_.document, At(150, 0))};
    const QORIProduct_var root = QORProductBuilder::GetRoot(assembly_);
    for (const double y : {0, 100})
      instances_.push_back(QORProductBuilder::AddInstance(root, groupDocument_, At(0, y)));
    instances_.push_back(QORProductBuilder::AddInstance(root, plate.document, At(0, 200)));
    views_ = {view, sheet.Show(root, Sheet::Top()), sheet.Show(root, Sheet::Front())};
    for (int i = 0; i < 3; ++i) views_.push_back(sheet.Show(root, i < 2 ? Sheet::Front() : Sheet::Top()));
    const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(views_[3]);
    const double cut[] = {-5, 30, 305, 30}, centre[] = {45, 30};
    cut_ = profile->CreateLine(cut, cut + 2);
    QORDrawingServices::AddBreak(views_[4], {45, 0}, {60, 0}, 0, -12);
    QORDrawingServices::MakeDetail(views_[5], {QORI2DWFFactory_var(views_[1])->CreateCircle(centre, 40)});
    QORUpdateContainer(sheet.GetContainer());
    const QORI2DWFFactory_var factory = view;
    for (const double x : {-40, -20}) {
      const double start[] = {x, 0}, end[] = {x, 40};
      lines_.push_back(factory->CreateLine(start, end));
    }
  }

  static QORMathTransformation At(double x, double y) { return {{}, {x, y, 0}}; }
  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  template <class List>
  auto Any(const List& list) {
    return list[Choose(static_cast<int>(list.size()))];
  }

  template <class Itf>
  std::vector<QORVar<Itf>> List(const char* name) const {
    QORListValQORBaseUnknown_var all;
    sheet.GetContainer()->ListMembers(name, all);
    return {all.begin(), all.end()};
  }

  // ---- Annotations
  struct Picked {
    QORIDrawItem_var item;
    QORMathPoint2D point;
  };
  Picked PickItem(const QORIView_var& shown) {
    const QORListValQORIDrawItem_var items = Sheet::ItemsOf(shown);
    for (int tries = 0; items.Size() && tries < 10; ++tries) {
      const QORIDrawItem_var item = items[1 + Choose(items.Size())];
      const QORPCurve_var curve = item->GetGeometry();
      if (!curve) continue;
      const QORCrvLimits limits = curve->GetLimits();
      const double at = limits.low.value + (limits.high.value - limits.low.value) * 0.1 * (1 + Choose(9));
      return {item, curve->EvalUV(at)};
    }
    return {};
  }
  void Measure(const QORIView_var& shown) {
    const Picked picks[] = {PickItem(shown), PickItem(shown)};
    if (!picks[0].item || !picks[1].item) return;
    const int count = 1 + Choose(2);
    std::vector<std::unique_ptr<QORAnn3D2DSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (int i = 0; i < count; ++i) {
      owner.push_back(std::make_unique<QORAnn3D2DSelection>(shown, picks[i].item, nullptr, &picks[i].point,
                                                            Choose(3) ? AnnPickElement : AnnPickAxis,
                                                            QORAnnConfiguration::AnnGvqConfig));
      QORAnn2DType type;
      owner.back()->Compute2DType(type);
      selections.Append(owner.back().get());
    }
    const QORMathPoint2D place = picks[0].point + QORMathVector2D(10.0 + Choose(20), 5.0 + Choose(30));
    const QORDrwDimType kinds[] = {DrwDimLength,   DrwDimRadius, DrwDimDiameter,
                                   DrwDimDistance, DrwDimAngle,  DrwDimDistance};
    QORDrwDimFactory(shown).CreateDrwDimension(kinds[Choose(3) + 3 * (count - 1)], selections, &place.x,
                                               DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                                               QORDrwDimFactory::Associative, 0, false);
  }
  // On the edge that the item shows.
  QORIDrwConnector_var Connect(const Picked& picked, const QORIView_var& shown) const {
    const std::unique_ptr<QORListPtrQOREdge> edges(picked.item->GetEdges());
    if (!edges || !edges->Size()) return nullptr;
    return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), picked.item->GetProduct(),
                                                      QORCell_var((*edges)[1]), picked.item->GetBody(), shown);
  }
  static QORBaseUnknown_var MakeNote(const QORIView_var& shown, const QORMathPoint2D& from, const QORMathPoint2D& to,
                                     int kind) {
    QORUnicodeString words = "deburr";
    const QORUnicodeString texts[9];
    switch (kind) {
      case 1:
        return QORDrwBalloonFactory(shown).CreateBalloon(from.x, from.y, to.x, to.y, words);
      case 2:
        return QORDrwDatumFeatureFactory(shown).CreateDatumFeature(from.x, from.y, to.x, to.y, words);
      case 3:
        return QORDrwDatumTargetFactory(shown).CreateDatumTarget(from.x, from.y, to.x, to.y, words, words, 0);
      case 4:
        return QORDrwGDTFactory(shown).CreateGDT(from.x, from.y);
      case 5:
        return QORDrwRoughnessFactory(shown).CreateDrwRoughness(to.x, to.y, texts);
      default:
        return QORDrwSimpleTextFactory(shown).CreateFeatText(to.x, to.y, 1, 3.5, 1, &words, nullptr);
    }
  }
  void Write(const QORIView_var& shown) {
    const Picked picked = PickItem(shown);
    if (!picked.item) return;
    const QORMathPoint2D place = picked.point + QORMathVector2D(5.0 + Choose(20), 5.0 + Choose(20));
    const int kind = Choose(4);
    if (kind == 0) {
      double pick[] = {picked.point.x, picked.point.y}, at[] = {place.x, place.y};
      QORIDrwCoordDimension_var coordinates;
      const QORBaseUnknown_var item = picked.item;
      QORDrwCoordDimensionFactory(shown).CreateDrwCoordDimension(pick, item, at, coordinates, Choose(2));
      return;
    }
    const QORBaseUnknown_var made = MakeNote(shown, picked.point, place, kind == 1 ? 1 + Choose(5) : 0);
    const QORIDrwAnnotation_var note = made;
    if (!note) return;
    const QORIDrwConnector_var target = Connect(picked, shown);
    if (!target) return;
    if (Choose(3) == 0) note->SetAssociativeOrientation(target, AssNearestPoint);
    if (kind == 2) {
      note->SetAssociativePosition(target, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
      return;
    }
    const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(sheet.GetContainer());
    leader->SetPoint(0, picked.point.x, picked.point.y);
    QORIDrwEltWithLeader_var(made)->AddLeader(leader);
    leader->SetPointedElement(target);
    leaders_.push_back({leader, target, shown});
  }

  // On a line that is drawn in the view, which the connector reaches by its path.
  void WriteAtLine(const QORIView_var& shown) {
    const QORISpecObject_var line = Any(lines_);
    const QORIPathObject_var path = QORIPathAccess_var(line)->GetPath();
    const QORIDrwConnector_var target =
        Choose(2) ? QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), path, shown, nullptr)
                  : QORDrwConnectorFactory::CreateDrwConnector(line, shown, nullptr);
    QORUnicodeString words = "weld";
    const QORBaseUnknown_var made = QORDrwSimpleTextFactory(shown).CreateFeatText(-60, 60, 1, 3.5, 1, &words, nullptr);
    double ends[4];
    IDMCurve2D_var(line)->GetEndPoints(ends, ends + 2);
    ASSERT_TRUE(target);
    onLines_.emplace_back(AddLeader(made, {(ends[0] + ends[2]) / 2, (ends[1] + ends[3]) / 2}, target), line);
  }

  // Leaders end on what they point at.
  void CheckLeaders() const {
    for (const auto& [leader, target, shown] : leaders_) {
      if (leader->IsNull() || target->IsNull() || !leader->GetAssociativePosition()) continue;
      QORListValQORIDrawItem_var items;
      Sheet::HlrOf(shown)->GetItemsOfElement(target, items);
      double least = items.Size() ? 1e9 : 0;
      for (const QORIDrawItem_var& item : items) {
        const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
        if (drawn.GetObject()) least = std::min(least, drawn.GetObject()->DistanceWithPoint(leader->GetPoint(1)));
      }
      EXPECT_LT(least, 1e-6) << QORISpecObject_var(leader)->GetFather()->GetName().ConvertToChar();
    }
    for (const auto& [leader, line] : onLines_) {
      if (leader->IsNull() || line->IsNull() || !leader->GetAssociativePosition()) continue;
      double ends[4];
      IDMCurve2D_var(line)->GetEndPoints(ends, ends + 2);
      EXPECT_LT(QORMathLine2D(QORMathPoint2D(ends), QORMathPoint2D(ends + 2)).DistanceTo(leader->GetPoint(1)), 1e-6);
    }
  }

  std::vector<std::string> Draw() const {
    std::vector<std::string> drawn;
    const auto mark = [](const QORIDrwDimDimensionMdl_var& dimension) {
      return dimension->IsImpossibleUpdateColor(nullptr) ? "marked " : "";
    };
    for (const QORIDrwDimDimension_var& dimension : List<QORIDrwDimDimension>("QORIDrwDimDimension"))
      drawn.push_back(mark(dimension) + DescribeOnPaper(dimension));
    for (const QORIDrwAnnotation_var& note : List<QORIDrwAnnotation>("QORIDrwAnnotation")) {
      if (QORIDrwDimDimension_var(note)) continue;
      double x = 0, y = 0;
      note->GetPosition(x, y);
      const double degrees = note->GetOrientation();
      std::string text = QORISpecObject_var(note)->GetName().ConvertToChar() + QORNumText(" %.5f", x) +
                         QORNumText(" %.5f", y) + QORNumText(" %.5f", degrees);
      if (const QORIDrwCoordDimension_var coordinates = note) {
        QORMathPoint told;
        coordinates->GetCoordinates3D(told.x, told.y, told.z);
        for (const double each : {told.x, told.y, told.z}) text += QORNumText(" %.5f", each + 0.0);
      }
      const QORIDrwEltWithLeader_var leaders = note;
      for (int i = 1; leaders && i <= leaders->GetNbLeader(); ++i)
        for (int k = 1; k <= leaders->GetLeader(i)->GetNbPoint(); ++k) {
          const QORMathPoint2D point = leaders->GetLeader(i)->GetPoint(k);
          text += QORNumText(" / %.5f", point.x) + QORNumText(" %.5f", point.y);
        }
      drawn.push_back(text);
    }
    return drawn;
  }

  // ---- Work
  const char* ChangeParts() {
    const Plate& part = Choose(2) ? plate : other_;
    const int action = Choose(8);
    if (part.document->IsNull() || groupDocument_->IsNull() || assembly_->IsNull()) return "nothing";
    switch (action) {
      case 0:
      case 1:
        Plate::MoveHole(part.left, 20 + Choose(15), 25 + Choose(10));
        return "move hole";
      case 2:
        Plate::SetDiameter(part.right, 10 + Choose(20));
        return "diameter";
      case 3: {
        const double width = 95.0 + Choose(10);
        QORFields(part.pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 60, 1, 0, 60});
        return "width";
      }
      case 4:
        if (!part.left->IsNull()) QORDeleteFeature(Choose(2) ? part.left : part.right);
        return "delete hole";
      case 5:
      case 6: {
        const QORIProduct_var instance = Any(instances_);
        if (instance->IsNull()) return "nothing";
        const QORMathTransformation place = QORIMovable_var(instance)->GetPosition();
        QORProductBuilder::Move(instance, At(Choose(9) - 4.0, Choose(9) - 4.0) * place);
        return "move component";
      }
      default: {
        const QORIProduct_var instance = instances_[Choose(2)];
        if (instance->IsNull()) return "nothing";
        const QORBaseUnknown_var shown = QORPartBuilder::GetRoot(Choose(2) ? plate.document : other_.document);
        QORFields(instance).SetObject("Reference", shown);
        return "replace component";
      }
    }
  }
  static void Join(const QORIDrwDimSystem_var& system, const QORIDrwDimDimension_var& dimension) {
    QORIDrwDimDimension_var member;
    system->AddDimension(dimension, member.Receive(), nullptr, 0, 1);
  }
  const char* ChangeDrawing() {
    const QORIView_var shown = Any(views_);
    const auto notes = List<QORIDrwAnnotation>("QORIDrwAnnotation");
    const QORIDrwAnnotation_var one = notes.empty() ? QORIDrwAnnotation_var() : Any(notes);
    switch (one ? Choose(17) : 0) {
      case 15:
      case 16: {
        const auto systems = List<QORIDrwDimSystem>("QORIDrwDimSystem");
        const QORIDrwDimDimension_var dimension = one;
        if (systems.empty() || !dimension || QORDrwDimServices::DimensionInASystem(dimension)) return "nothing";
        Join(Any(systems), dimension);
        return "join";
      }
      case 14: {
        const double y = 20.0 + Choose(20), ends[] = {-5, y, 305, y};
        QORSketchServices::SetLine(cut_, ends, ends + 2);
        return "move section";
      }
      case 11:
        return WriteAtLine(view), "write at line";
      case 12:
      case 13: {
        const double x = -50.0 + Choose(30), start[] = {x, 0}, end[] = {x + Choose(10), 40};
        QORSketchServices::SetLine(Any(lines_), start, end);
        return "move line";
      }
      case 0:
      case 1:
      case 2:
        return Measure(shown), "measure";
      case 3:
      case 4:
        return Write(shown), "write";
      case 5:
        QORDrawingCommands::Move({one}, QORMathTransformation2D({}, {Choose(9) - 4.0, Choose(9) - 4.0}));
        return "move annotation";
      case 6:
        QORClipboard::Copy({one});
        QORClipboard::Paste(shown);
        return "copy";
      case 7:
        QORDeleteFeature(one);
        return "delete annotation";
      case 8:
        if (const QORIDrwDimDimension_var dimension = one;
            dimension && !QORDrwDimServices::DimensionInASystem(dimension)) {
          QORDimSystemDefinition definition;
          definition.SystemType = static_cast<QORDrwDimSystemType>(1 + Choose(3));
          const QORIView_var own = dimension->GetView();
          const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(own).CreateDimSystem(dimension, definition);
          for (const QORIDrwDimDimension_var& other : List<QORIDrwDimDimension>("QORIDrwDimDimension"))
            if (system && other->GetView() == own && !QORDrwDimServices::DimensionInASystem(other)) Join(system, other);
        }
        return "chain";
      case 9:
        QORIDftViewMakeUp_var(shown)->SetScale(0.5 * (1 + Choose(3)));
        return "scale";
      default:
        QORIDftViewMakeUp_var(shown)->SetAngle(0.5 * Choose(4));
        return "turn view";
    }
  }
  const char* Work() {
    const int action = Choose(20);
    if (action == 0) return QORUndoManager::Undo(), "undo";
    if (action == 1) return QORUndoManager::Redo(), "redo";
    if (action == 2) {
      QORDocument* documents[] = {QORILinkableObject_var(sheet.drawing)->GetDocument(), plate.document, other_.document,
                                  groupDocument_, assembly_};
      QORDocument* closed = documents[Choose(5)];
      closed->Close();
      if (Choose(2)) QORUpdateContainer(sheet.GetContainer());
      closed->Load();
      return "close and load";
    }
    QORUndoManager::Begin();
    const char* done = Choose(2) ? ChangeParts() : ChangeDrawing();
    if (Choose(2)) QORUpdateContainer(sheet.GetContainer());
    QORUndoManager::Commit();
    return done;
  }

  const Plate other_;
  QORDocument* const groupDocument_ = QORProductBuilder::CreateProduct("Group");
  QORDocument* const assembly_ = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var group_ = QORProductBuilder::GetRoot(groupDocument_);
  std::vector<QORIProduct_var> instances_;
  std::vector<QORIView_var> views_;
  QORISpecObject_var cut_;  // of the section
  std::vector<QORISpecObject_var> lines_;
  struct Pointing {
    QORIDrwLeader_var leader;
    QORIDrwConnector_var target;
    QORIView_var view;
  };
  std::vector<Pointing> leaders_;
  std::vector<std::pair<QORIDrwLeader_var, QORISpecObject_var>> onLines_;
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
};

TEST_P(ChangingAssembly, IsDrawnAsIfBuiltAnew) {
  std::string done;
  for (int step = 0; step < 50 && !HasFailure(); ++step) {
    done += std::string(done.empty() ? "" : ", ") + Work();
    QORUpdateContainer(sheet.GetContainer());
    SCOPED_TRACE(done);
    CheckLeaders();
    const std::vector<std::string> updated = Draw();
    {
      const QORUnrecorded unrecorded;
      for (const QORISpecObject_var& feature : List<QORISpecObject>("QORISpecObject")) feature->SetUpToDate(0);
      QORUpdateContainer(sheet.GetContainer());
      for (const QORIDrwDimDimensionMdl_var dimension : List<QORIDrwDimDimension>("QORIDrwDimDimension"))
        dimension->Build(DrwOriginUpdate);
    }
    const std::vector<std::string> anew = Draw();
    ASSERT_EQ(anew.size(), updated.size());
    for (std::size_t i = 0; i < anew.size(); ++i) EXPECT_EQ(updated[i], anew[i]);
  }
}

INSTANTIATE_TEST_SUITE_P(, ChangingAssembly, testing::Range(1, 5));

}  // namespace
