// Notes and coordinates that are copied from view to view, and from drawing to drawing, while parts change, views are
// turned, and the whole assembly is exchanged for another: each stays at the corner or hole that it was made for, where
// its own view shows it.
#include <gtest/gtest.h>

#include <random>

#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "interfaces/kinds.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/leader.h"
#include "tests/standard_scene.h"
#include "tests/views/plate.h"

namespace {

constexpr double tolerance = 1e-6;

// The number of drawings, and what the work is chosen by.
class CopiedNotes : public testing::TestWithParam<std::tuple<int, unsigned>> {
 protected:
  // Two assemblies with two instances each of a plate of their own.
  CopiedNotes() {
    for (const Sheet& sheet : sheets_) EXPECT_EQ(ImportStandard(sheet), S_OK);
    for (const int i : {0, 1}) {
      roots_[i] = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
      for (const QORMathVector& place : places)
        QORProductBuilder::AddInstance(roots_[i], plates_[i].document, {{}, place});
    }
    SetWidth(plates_[1], 120);
    for (const int plane : {0, 0, 1, 2, 3}) views_.push_back(sheets_[0].Show(roots_[0], planes[plane]));
    for (std::size_t i = 1; i < sheets_.size(); ++i)
      for (const int plane : {0, 1}) views_.push_back(sheets_[i].Show(roots_[0], planes[plane]));
    Update();
  }

  int Choose(int count) { return static_cast<int>(random_() % count); }
  template <class List>
  auto& Any(List& list) {
    return list[Choose(static_cast<int>(std::size(list)))];
  }
  void Update() const {
    for (const Sheet& sheet : sheets_) EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
  static void SetWidth(const Plate& plate, double width) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 60, 1, 0, 60});
  }

  // ---- What is annotated
  enum Kind { Coordinates, CoordinatesInSpace, NoteAtCorner, NoteAtHole, NoteAtLineOfHole };
  struct Note {
    Kind kind;
    int instance;
    bool isFar[3];  // which corner, or which end of the hole
    QORIView_var view;
    QORISpecObject_var feature;
    bool IsAtHole() const { return kind >= NoteAtHole; }
  };
  // The corner, or the middle of the hole's rim, in the assembly that the views show now.
  QORMathPoint Locate(const Note& note) const {
    const QORBaseUnknown_var generation = note.view->GetGenerationData();
    const Plate& plate = plates_[QORFields(generation).GetObjects("Products").at(0) == roots_[1]];
    const double width = QORFields(plate.pad).GetReals("Profile")[3],
                 hole = QORFields(plate.left).GetReals("Origin")[0];
    const double x = note.IsAtHole() ? hole : note.isFar[0] * width, y = note.IsAtHole() ? 30 : note.isFar[1] * 60;
    return QORMathPoint(x, y, note.isFar[2] * 10) + places[note.instance];
  }
  QORIDrawItem_var FindItem(const Note& note) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(note.view)) {
      const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
      const QORVertex_var vertex = item->GetVertex();
      const QORCircle_var rim = edges && edges->Size() ? (*edges)[1]->GetCurve() : QORCurve_var();
      if (note.IsAtHole() ? !rim || rim->GetRadius() != 6 : !vertex) continue;
      const QORMathPoint inPart = note.IsAtHole() ? rim->GetCenter() : vertex->GetPoint()->GetPoint();
      if ((QORIMovable_var(item->GetProduct())->GetPosition() * inPart).DistanceTo(Locate(note)) < tolerance)
        return item;
    }
    return nullptr;
  }

  // ---- Work
  std::string Annotate() {
    Note note{static_cast<Kind>(Choose(5)), Choose(2), {Choose(2) > 0, Choose(2) > 0, Choose(2) > 0}, Any(views_), {}};
    const QORBaseUnknown_var item = FindItem(note);
    QORMathPoint2D at = PickedElement::On(item).pick, place = at + QORMathVector2D(20, 20);
    if (note.kind <= CoordinatesInSpace) {
      QORIDrwCoordDimension_var made;
      QORDrwCoordDimensionFactory(note.view).CreateDrwCoordDimension(&at.x, item, &place.x, made,
                                                                     note.kind == CoordinatesInSpace);
      note.feature = made;
    } else {
      QORUnicodeString words = "deburr";
      note.feature = QORDrwSimpleTextFactory(note.view).CreateFeatText(place.x, place.y, 1, 3.5, 1, &words, nullptr);
      const QORIContainer_var drawing = QORISpecObject_var(note.view)->GetFeatContainer();
      const QORIBRepAccess_var rim = QORFields(item).GetObject("Cell");
      const QORBaseUnknown_var target =
          note.kind == NoteAtHole
              ? QORBaseUnknown_var(QORDrwConnectorFactory::CreateDrwConnector(
                    drawing, QORIDrawItem_var(item)->GetProduct(), rim->GetCell(), rim->GetBody(), note.view))
              : item;
      AddLeader(note.feature, at, target);
    }
    notes_.push_back(note);
    return "annotate";
  }
  std::string Copy() {
    if (notes_.empty()) return "nothing";
    Note note = Any(notes_);
    const QORISpecObject_var original = note.feature;
    const bool isCut = Choose(4) == 0, isOntoCorner = note.kind <= CoordinatesInSpace && Choose(4) == 0;
    note.view = Any(views_);
    if (isOntoCorner)
      for (bool& each : note.isFar) each = Choose(2) > 0;
    if (original->IsNull()) return "nothing";
    EXPECT_EQ(isCut ? QORClipboard::Cut({original}) : QORClipboard::Copy({original}), S_OK);
    const QORListValQORBaseUnknown_var pasted =
        QORClipboard::Paste(isOntoCorner ? QORBaseUnknown_var(FindItem(note)) : QORBaseUnknown_var(note.view));
    EXPECT_EQ(pasted.Size(), 1);
    note.feature = pasted.Size() ? pasted[1] : QORBaseUnknown_var();
    notes_.push_back(note);
    return isCut ? "cut and paste" : "copy";
  }
  std::string Change() {
    switch (Choose(7)) {
      case 0:
        SetWidth(Any(plates_), 90.0 + Choose(40));
        return "width";
      case 1:
        Plate::MoveHole(Any(plates_).left, 20 + Choose(30), 30);
        return "move hole";
      case 2:
        if (notes_.empty() || Any(notes_).feature->IsNull()) return "nothing";
        QORDeleteFeature(Any(notes_).feature);
        return "delete";
      case 3:
      case 4: {
        const QORILinkableObject_var target = Any(roots_);
        for (const Sheet& sheet : sheets_)
          EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), target->GetDocument()->GetDocId()), S_OK);
        return "exchange the assembly";
      }
      default:
        Any(views_)->GetGenerationData()->SetPlane(Any(planes));
        return "turn a view";
    }
  }
  std::string Work() {
    const int way = Choose(9);
    if (way == 0) return QORUndoManager::Undo(), "undo";
    if (way == 1) return QORUndoManager::Redo(), "redo";
    if (way == 2) {
      std::vector<QORDocument*> documents;
      for (const Sheet& sheet : sheets_) documents.push_back(QORILinkableObject_var(sheet.drawing)->GetDocument());
      documents.push_back(plates_[0].document);
      documents.push_back(QORILinkableObject_var(roots_[0])->GetDocument());
      QORDocument* const closed = Any(documents);
      closed->Close();
      if (Choose(2))
        for (const Sheet& sheet : sheets_) QORUpdateContainer(sheet.GetContainer());
      closed->Load();
      return "close and load";
    }
    QORUndoManager::Begin();
    const std::string done = way < 4 ? Annotate() : way < 6 ? Copy() : Change();
    Update();
    QORUndoManager::Commit();
    return done;
  }

  void Expect(const Note& note) const {
    const QORMathPoint2D end = QORIDrwEltWithLeader_var(note.feature)->GetLeader(1)->GetPoint(1);
    const QORIDrawItem_var item = FindItem(note);
    ASSERT_TRUE(item);
    const QORAnn2DGeometry shown(item, QORAnnConfiguration::AnnGvqConfig);
    EXPECT_LT(shown.GetObject()->DistanceWithPoint(end), tolerance) << end.x << ' ' << end.y;
    if (const QORIDrwCoordDimension_var coordinates = note.feature) {
      QORMathPoint told, expected = Locate(note);
      coordinates->GetCoordinates3D(told.x, told.y, told.z);
      if (note.kind == Coordinates) {
        QORMathPoint2D inView;
        QORAnnMathServices::GetViewPlane(note.view).Project(expected, inView.x, inView.y);
        expected = {inView.x, inView.y, 0};
      }
      EXPECT_LT(told.DistanceTo(expected), tolerance) << told.x << ' ' << told.y << ' ' << told.z;
    }
  }

  static constexpr int steps = 40;
  static inline const QORMathVector places[] = {{0, 0, 0}, {200, 15, 5}};
  static inline const QORMathPlane planes[] = {
      Sheet::Top(), {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}}, Sheet::Front(), {{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}}};
  std::mt19937 random_{std::get<1>(GetParam())};
  const Plate plates_[2];
  QORIProduct_var roots_[2];
  const std::vector<Sheet> sheets_ = std::vector<Sheet>(std::get<0>(GetParam()));
  std::vector<QORIView_var> views_;
  std::vector<Note> notes_;
};

TEST_P(CopiedNotes, StayWhereTheirOwnViewShowsWhatTheyBelongTo) {
  std::string done;
  for (int step = 0; step < steps && !HasFailure(); ++step) {
    done += Work() + ", ";
    Update();
    for (const Note& note : notes_) {
      if (note.feature->IsNull()) continue;
      SCOPED_TRACE(testing::Message() << done << "note " << &note - notes_.data() << " of kind " << note.kind);
      Expect(note);
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, CopiedNotes, testing::Combine(testing::Values(1, 2), testing::Values(5, 7, 10, 13, 42, 53)));

}  // namespace
