// Whatever is done to a part and to its drawing, a connector gives the cell that it was made on, or says that it is
// gone: never another cell, and never one of an older body.
#include <gtest/gtest.h>

#include "host/features/undo.h"
#include "tests/connectors/scene.h"
#include "tests/random_part.h"

namespace {

// Runs random operations on one part and its drawing and keeps a plain record beside them: the
// name of the cell that each connector was made on, and the part states that undo and redo have to
// bring back. Step changes both sides and Check compares them, so an operation added to Step must
// keep the record in line.
class Series {
 public:
  explicit Series(unsigned seed) : part_(seed), random_(seed) {
    // These edits bypass Edit and are not entered in undo_, so no undo of the series is asked to
    // go back beyond them.
    for (int i = 0; i < 6; ++i) part_.Edit();
    view_ = sheet_.Show(part_.GetRoot(), Sheet::Top());
  }

  // One thing that a user might do. Tells what it was.
  const char* Step() {
    // New connectors and edits get two of the ten values each, the other operations one each.
    switch (random_() % 10) {
      case 0:
      case 1:
        Connect();
        return "a new connector";
      case 2:
        return Duplicate();
      case 3:
        return Undo();
      case 4:
        return Redo();
      case 5:
        Toggle(part_.GetDocument());
        return "closing or loading the part";
      case 6: {
        QORDocument* drawing = QORILinkableObject_var(view_)->GetDocument();
        // The connectors cannot witness this edit. After loading they have to find their cells in
        // a body that changed in their absence.
        drawing->Close();
        if (!part_.GetDocument()->IsNull()) Edit();
        drawing->Load();
        return "an edit while the drawing was closed";
      }
      case 7:
        QORUpdateContainer(sheet_.GetContainer());
        return "an update of the drawing";
      default:
        if (part_.GetDocument()->IsNull()) return "nothing";
        Edit();
        return "an edit";
    }
  }

  void Check() const {
    std::map<std::string, QORCell_var> present;
    // A closed part leaves the map empty, so each connector must then fail and give a null cell.
    if (!part_.GetDocument()->IsNull())
      for (const int dimension : {0, 1}) {
        QORListValQORBaseUnknown_var cells;
        part_.GetBody()->ListCells(dimension, cells);
        for (const QORCell_var cell : cells) present[part_.NameOf(cell)] = cell;
      }
    for (const auto& [connector, name] : connectors_) {
      QORCell_var cell;
      const HRESULT result = connector->GetPointedCell(cell.Receive());
      ASSERT_EQ(SUCCEEDED(result), static_cast<bool>(cell));
      const auto wanted = present.find(name);
      // A name that is missing from the body calls for a null cell. Otherwise the connector must
      // give the very cell that was just listed, so one from an older body does not pass.
      ASSERT_EQ(cell, wanted == present.end() ? QORCell_var() : wanted->second) << name;
    }
  }
  int CountFound() const {
    return static_cast<int>(std::count_if(connectors_.begin(), connectors_.end(), [](const auto& each) {
      QORCell_var cell;
      return SUCCEEDED(each.first->GetPointedCell(cell.Receive()));
    }));
  }

 private:
  using State = RandomPart::State;

  // The part must be loaded, which the callers check first. The state is taken before the edit
  // because that is what a later undo has to restore.
  void Edit() {
    const State before = part_.GetState();
    QORUndoManager::Begin();
    part_.Edit();
    QORUndoManager::Commit();
    // Such an edit also keeps redo_ as it is, so the manager is expected to still redo after it.
    if (part_.GetState() == before) return;  // there is nothing to undo
    undo_.push_back(before);
    redo_.clear();
  }
  const char* Undo() { return Exchange(undo_, redo_, QORUndoManager::Undo, "an undo"); }
  const char* Redo() { return Exchange(redo_, undo_, QORUndoManager::Redo, "a redo"); }
  // Moves one state between the two stacks along with the manager's own step. With A, B in undo_
  // and C present, an undo puts C on redo_, sets B and leaves A in undo_. The present state must
  // be saved before SetState replaces it. Closing and loading the part does not clear the stacks,
  // so older edits must still be undoable afterwards.
  const char* Exchange(std::vector<State>& from, std::vector<State>& to, HRESULT (*step)(), const char* what) {
    if (from.empty() || part_.GetDocument()->IsNull()) return "nothing";
    EXPECT_EQ(step(), S_OK);
    to.push_back(part_.GetState());
    part_.SetState(from.back());
    from.pop_back();
    return what;
  }
  static void Toggle(QORDocument* document) {
    if (document->IsNull())
      document->Load();
    else
      document->Close();
  }

  void Connect() {
    if (part_.GetDocument()->IsNull()) return;
    QORListValQORBaseUnknown_var cells;
    // Dimensions 0 and 1 are the ones that Check lists. A cell of another dimension would be
    // missing there and count as gone.
    part_.GetBody()->ListCells(random_() % 2, cells);
    // The list counts from 1: with 8 cells the index runs from 1 to 8. An empty list would divide
    // by zero, so the body needs cells of both dimensions.
    const QORCell_var cell = cells[1 + random_() % cells.Size()];
    const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
        sheet_.GetContainer(), part_.GetRoot(), cell, part_.GetBody(), view_);
    ASSERT_TRUE(connector);
    connectors_.emplace_back(connector, part_.NameOf(cell));
  }
  const char* Duplicate() {
    if (connectors_.empty()) return "nothing";
    // The original may have lost its cell, or the part may be closed. Copying must succeed even
    // then, and the copy answers for the same name.
    const auto original = connectors_[random_() % connectors_.size()];
    QORISpecObject_var copy;
    EXPECT_EQ(QORDrwConnectorFactory::DuplicateDrwConnector(original.first, copy, nullptr), S_OK);
    connectors_.emplace_back(copy, original.second);
    return "a copy";
  }

  RandomPart part_;
  std::mt19937 random_;
  Sheet sheet_;
  QORIView_var view_;
  std::vector<std::pair<QORIDrwConnector_var, std::string>> connectors_;
  std::vector<State> undo_, redo_;
};

}  // namespace

TEST(Connector, GivesItsOwnCellThroughAnySeriesOfChanges) {
  constexpr int serieses = 6, steps = 60;
  int found = 0;
  for (unsigned seed = 1; seed <= serieses; ++seed) {
    Series series(seed);
    for (int i = 0; i < steps; ++i) {
      const char* step = series.Step();
      series.Check();
      // An ASSERT in Check or Connect only leaves that function, so the failure has to be looked
      // up here to end the test. The seed and step tell how to repeat it.
      ASSERT_FALSE(testing::Test::HasFatalFailure()) << "series " << seed << ", step " << i << ": after " << step;
    }
    found += series.CountFound();
  }
  // If all connectors had lost their cells, Check would pass on null cells alone. At least one
  // must still be found at the end of some series.
  EXPECT_GT(found, 0);
}

// The same for where its product shows it. What has changed is known: by the connector, or by its view.
TEST(Connector, FollowsItsProductThroughAnySeriesOfChanges) {
  constexpr int serieses = 10, steps = 40;
  const auto at = [](double x) { return QORMathTransformation({}, QORMathVector(x, 0, 0)); };
  const auto toggle = [](QORDocument* document) { document->IsNull() ? document->Load() : document->Close(); };
  for (unsigned seed = 1; seed <= serieses; ++seed) {
    std::mt19937 random(seed);
    const Plate plate;
    const Sheet sheet;
    QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
    const QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
    const QORIProduct_var instance = QORProductBuilder::AddInstance(root, plate.document, at(0));
    const QORIView_var view = sheet.Show(root, Sheet::Top());
    const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
        sheet.GetContainer(), instance, FindCylinder(plate.GetBody(), 6), plate.GetBody(), view);
    QORDocument* drawing = QORILinkableObject_var(connector)->GetDocument();
    double hole = 25, place = 0;
    // A new connector counts as changed until the first update with both documents loaded.
    bool hasChanged = true;
    // Moves the instance or the hole, whichever is drawn and loaded. A move that is drawn while
    // the assembly is closed falls through to the hole, which alternates between 25 and 30. If
    // nothing can be changed, the mark stays as it was.
    const auto change = [&] {
      if (random() % 2 && !assembly->IsNull())
        QORProductBuilder::Move(instance, at(place += 10));
      else if (!plate.document->IsNull())
        Plate::MoveHole(plate.left, hole = 55 - hole, 30);
      else
        return;
      hasChanged = true;
    };
    for (int i = 0; i < steps; ++i) {
      const int step = random() % 6;
      if (step == 0) toggle(plate.document);
      if (step == 1) toggle(assembly);
      const bool isShown = !plate.document->IsNull() && !assembly->IsNull();
      if (step == 2) {
        drawing->Close();
        change();
        drawing->Load();
      }
      if (step == 3) {
        QORUpdateContainer(sheet.GetContainer());
        // An update settles the change only if the part and the assembly are both loaded.
        // Otherwise the mark is kept for a later one.
        hasChanged &= !isShown;
        EXPECT_TRUE(!isShown || IsUpToDate(connector));
      }
      if (step > 3) change();
      const QORListValQORBaseUnknown_var elements = QORIConnector_var(connector)->ListPointedElements("", nullptr);
      const QORCylinder_var cylinder = elements.Size() ? elements[1] : nullptr;
      ASSERT_EQ(static_cast<bool>(cylinder), isShown) << "series " << seed << ", step " << i;
      if (!isShown) continue;
      // The place must be right even before an update. One move of the instance and one of the
      // hole give 10 + 30 = 40.
      ASSERT_NEAR(cylinder->GetAxis().GetOrigin().x, place + hole, 1e-9) << "series " << seed << ", step " << i;
      ASSERT_FALSE(hasChanged && IsUpToDate(connector) && IsUpToDate(view)) << "series " << seed << ", step " << i;
    }
  }
}

// In an assembly of another one, where the part may be exchanged too. Each change is known until the next update, which
// brings everything in line.
TEST(Connector, FollowsAPartThatIsExchangedInAnInnerAssembly) {
  constexpr int serieses = 10, steps = 60;
  const auto at = [](double x) { return QORMathTransformation({}, QORMathVector(x, 0, 0)); };
  int compared = 0;
  for (unsigned seed = 1; seed <= serieses; ++seed) {
    std::mt19937 random(seed);
    const Plate plates[2];
    const Sheet sheet;
    QORDocument* const inner = QORProductBuilder::CreateProduct("Inner");
    QORDocument* const outer = QORProductBuilder::CreateProduct("Outer");
    const QORIProduct_var root = QORProductBuilder::GetRoot(outer);
    const QORIProduct_var original =
        QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(inner), plates[0].document);
    const QORIProduct_var group = QORProductBuilder::AddInstance(root, inner);
    // This is the part as seen through the group in the outer assembly, while original is the one
    // within the inner assembly. Moves go to the former, exchanges to the latter.
    const QORIProduct_var instance = QORFields(group).GetObjects("Instances").at(0);
    const QORIView_var view = sheet.Show(root, Sheet::Top());
    const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
        sheet.GetContainer(), instance, FindCylinder(plates[0].GetBody(), 6), plates[0].GetBody(), view);
    QORDocument* const drawing = QORILinkableObject_var(connector)->GetDocument();
    // The steps differ in size, so a lost move shows in the sum: two moves of the group, one of
    // the part and a hole at 30 give 200 + 1000 + 30 = 1230.
    double holes[] = {25, 25}, groupPlace = 0, partPlace = 0;
    int shown = 0;
    bool hasChanged = true;
    const auto change = [&] {
      const int what = random() % 5, plate = random() % 2;
      if (what == 0 && !outer->IsNull()) {
        QORProductBuilder::Move(group, at(groupPlace += 100));
      } else if (what == 1 && !outer->IsNull() && !inner->IsNull()) {
        QORProductBuilder::Move(instance, at(partPlace += 1000));
      } else if (what == 2 && !inner->IsNull() && !plates[1 - shown].document->IsNull()) {
        // The index flips together with the reference, so that holes[shown] remains the hole that
        // the connector must follow.
        const QORIProduct_var other = plates[shown = 1 - shown].GetRoot();
        QORFields(original).SetObject("Reference", other);
      } else if (what > 2 && !plates[plate].document->IsNull()) {
        Plate::MoveHole(plates[plate].left, holes[plate] = 55 - holes[plate], 30);
        // The hidden plate's hole is recorded but marks nothing, since the connector does not see
        // it. A later exchange sets the mark itself.
        if (plate != shown) return;
      } else {
        return;
      }
      hasChanged = true;
    };
    for (int i = 0; i < steps; ++i) {
      const int step = random() % 9;
      if (step < 3) {
        QORDocument* const documents[] = {plates[0].document, plates[1].document, inner, outer};
        QORDocument* const document = documents[random() % std::size(documents)];
        document->IsNull() ? document->Load() : document->Close();
      } else if (step == 3) {
        drawing->Close();
        change();
        drawing->Load();
      } else if (step < 7) {
        change();
      } else {
        QORUpdateContainer(sheet.GetContainer());
      }
      // This also skips an update made while something is closed, so hasChanged survives until one
      // that finds all three loaded.
      if (plates[shown].document->IsNull() || inner->IsNull() || outer->IsNull()) continue;
      // Without an update only the knowledge of the change is tested. The place is compared after
      // updates alone.
      if (step < 7) {
        ASSERT_FALSE(hasChanged && IsUpToDate(connector) && IsUpToDate(view)) << "series " << seed << ", step " << i;
        continue;
      }
      hasChanged = false;
      ++compared;
      EXPECT_TRUE(IsUpToDate(connector)) << "series " << seed << ", step " << i;
      const QORListValQORBaseUnknown_var elements = QORIConnector_var(connector)->ListPointedElements("", nullptr);
      const QORCylinder_var cylinder = elements.Size() ? elements[1] : nullptr;
      ASSERT_TRUE(cylinder) << "series " << seed << ", step " << i;
      ASSERT_NEAR(cylinder->GetAxis().GetOrigin().x, groupPlace + partPlace + holes[shown], 1e-9)
          << "series " << seed << ", step " << i;
    }
  }
  // Guards against series in which hardly any update found everything loaded.
  EXPECT_GT(compared, 10);
}
