// Parts are edited at random, undone and redone, closed, loaded and replaced by another version. What is said about
// them is held against their measures: each dimension says what its geometry has, or is marked, and notes stay beside
// theirs.
#include <cmath>
#include <functional>
#include <optional>
#include <random>

#include "host/features/undo.h"
#include "interfaces/annotation.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/creation/part_scene.h"

namespace {

// Puts a drawing of an assembly through up to forty random steps per seed and compares it with a
// second set of books made of plain numbers. Measures hold what a part should look like, Version
// writes them into its document, and the State stacks follow the host's undo and redo step by
// step. Work picks an action, the test body may then update the drawing, and Check computes from
// the shown version's Measures what dimensions and notes have to say. The numbers and the host
// must change together, or a later undo compares the wrong states.
struct Hole {
  double x, y, radius;
  bool isThere = true;
  friend bool operator==(const Hole&, const Hole&) = default;
};
// A plate with a sloping upper side.
struct Measures {
  double width = 120, left = 60, right = 80;
  Hole holes[2] = {{20, 15, 5}, {70, 40, 8}};
  friend bool operator==(const Measures&, const Measures&) = default;
};
struct Version {
  explicit Version(const Measures& wanted) : measures(wanted) { Write(); }
  // A hole that isn't there is passed over, because its feature has been deleted and has no fields
  // to write. Hole centres lie at height 10, the pad's upper face, from which they are drilled 10
  // down.
  void Write() const {
    QORFields(pad).SetReals("Profile",
                            {0, 0, 1, measures.width, 0, 1, measures.width, measures.right, 1, 0, measures.left});
    for (int i = 0; i < 2; ++i) {
      const Hole& hole = measures.holes[i];
      if (!hole.isThere) continue;
      QORFields(holes[i]).SetReals("Origin", {hole.x, hole.y, 10});
      QORFields(holes[i]).SetReal("Diameter", 2 * hole.radius);
    }
  }

  Measures measures;
  // Members are set in the order of their declaration: the document gives the tool, and the tool
  // takes the pad and the holes. The constructor's body runs after them, so that Write finds them.
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad = QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 1, 0, 1, 1, 1}, 10);
  QORISpecObject_var holes[2] = {QORPartBuilder::AddHole(tool, {0, 0, 10}, {0, 0, -1}, 1, 10),
                                 QORPartBuilder::AddHole(tool, {0, 0, 10}, {0, 0, -1}, 1, 10)};
};

class ChangingPart : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  using Value = std::optional<double>;  // none: its geometry is gone

  ChangingPart() {
    view = sheet.Show(root_, Sheet::Top());
    // Points on the first version's geometry: the slope runs from (0, 60) to (120, 80) and so
    // passes (60, 70), and the rims are met at 20 + 5 = 25 and 70 + 8 = 78. They have to be
    // altered along with the defaults of Measures.
    const Pick left{{0, 20}}, right{{120, 20}}, lower{{90, 0}}, upper{{60, 70}},
        rims[] = {{{25, 15}}, {{78, 40}}}, axes[] = {{{25, 15}, AnnPickAxis}, {{78, 40}, AnnPickAxis}};
    // Makes a value function that answers none once its hole is gone, which Check takes for a
    // dimension that has to be marked.
    const auto ifThere = [](int hole, const std::function<double(const Hole&, const Measures&)>& value) {
      return [=](const Measures& part) {
        const Hole& measured = part.holes[hole];
        return measured.isThere ? Value(value(measured, part)) : Value();
      };
    };
    Add("width", DrwDimDistance, {left, right}, {50, -20}, [](const Measures& part) { return part.width; });
    Add("slope", DrwDimLength, {upper}, {60, 100},
        [](const Measures& part) { return std::hypot(part.width, part.right - part.left); });
    Add("angle", DrwDimAngle, {lower, upper}, {200, 30},
        [](const Measures& part) { return std::atan2(part.right - part.left, part.width); });
    Add("between the holes", DrwDimDistance, {axes[0], axes[1]}, {40, 60}, [](const Measures& part) {
      const auto& [first, second] = part.holes;
      return first.isThere && second.isThere ? Value(std::hypot(second.x - first.x, second.y - first.y)) : Value();
    });
    Add("from the side", DrwDimDistance, {left, axes[0]}, {10, -10},
        ifThere(0, [](const Hole& hole, const Measures&) { return hole.x; }));
    Add("below the slope", DrwDimDistance, {upper, axes[1]}, {70, 60},
        ifThere(1, [](const Hole& hole, const Measures& part) {
          return QORMathLine2D(QORMathPoint2D(0, part.left), QORMathPoint2D(part.width, part.right))
              .DistanceTo({hole.x, hole.y});
        }));
    for (const int i : {0, 1}) {
      Add("radius", DrwDimRadius, {rims[i]}, {rims[i].point.x + 10, rims[i].point.y + 20},
          ifThere(i, [](const Hole& hole, const Measures&) { return hole.radius; }));
      notes_[i] = WriteBeside(rims[i].point);
    }
  }

  void Add(const char* name, QORDrwDimType kind, const std::vector<Pick>& picks, const QORMathPoint2D& place,
           const std::function<Value(const Measures&)>& value) {
    dimensions_.push_back({name, Create(kind, picks, place), value});
  }
  // 2 mm to the right.
  QORIDrwAnnotation_var WriteBeside(const QORMathPoint2D& rim) const {
    const QORIDrawItem_var item = FindItem(rim);
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    const QORIDrwConnector_var edge = QORDrwConnectorFactory::CreateDrwConnector(
        sheet.GetContainer(), item->GetProduct(), QORCell_var((*edges)[1]), item->GetBody(), view);
    const QORISpecObject_var feature = sheet.Add("DrwSimpleText");
    view->AddElement(feature);
    const QORIDrwAnnotation_var note = feature;
    // The 2 set here are the distance that Check asks for later, from wherever the rim has moved
    // to.
    note->InitPosition(rim.x + 2, rim.y, 0);
    EXPECT_EQ(note->SetAssociativePosition(edge, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    return note;
  }

  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }

  struct State {
    Measures measures[2];
    int shown;
    friend bool operator==(const State&, const State&) = default;
  };
  State GetState() const { return {{versions_[0].measures, versions_[1].measures}, shown_}; }
  void SetState(const State& state) {
    for (const int i : {0, 1}) versions_[i].measures = state.measures[i];
    shown_ = state.shown;
  }

  // One random change inside one undo step. It goes to the shown version three times out of four,
  // otherwise to the hidden one, and then what is shown has to stay as it is.
  void Edit() {
    const State before = GetState();
    QORUndoManager::Begin();
    Version& version = versions_[Choose(4) ? shown_ : 1 - shown_];
    Measures& part = version.measures;
    const int chosen = Choose(2);
    Hole& hole = part.holes[chosen];
    switch (Choose(6)) {
      case 0:
        part.width = 118 + Choose(20);
        break;
      case 1:
        part.right = 76 + Choose(15);
        break;
      case 2:
      case 3:
        // Holes move 1 at a time towards x = 45. Their new rows are 15 to 19 and 40 to 44, at
        // least 21 apart, and their new radii at most 7, so that two moved holes can't meet.
        if (hole.isThere) hole = {hole.x + (hole.x < 45 ? 1 : -1), 15.0 + 25 * chosen + Choose(5), 4.0 + Choose(4)};
        break;
      case 4:
        if (hole.isThere) QORDeleteFeature(version.holes[chosen]);
        hole.isThere = false;
        break;
      case 5: {
        shown_ = 1 - shown_;
        const QORISpecObject_var replacement = QORPartBuilder::GetRoot(versions_[shown_].document);
        QORFields(instance_).SetObject("Reference", replacement);
      }
    }
    version.Write();
    // A new width may equal the old one, or the hole be gone already. Then the host's step is
    // dropped too, since an entry on one side alone would put both histories out of step.
    if (GetState() == before) return QORUndoManager::Abort();
    if (Choose(2)) QORUpdateContainer(sheet.GetContainer());
    QORUndoManager::Commit();
    undo_.push_back(before);
    redo_.clear();
  }
  // The present state goes on the other stack before the former one is taken back, so that the
  // same code serves undo and redo. With nothing to take back, the host isn't called.
  void Exchange(std::vector<State>& from, std::vector<State>& to, HRESULT (*step)()) {
    if (from.empty()) return;
    EXPECT_EQ(step(), S_OK);
    to.push_back(GetState());
    SetState(from.back());
    from.pop_back();
  }
  // Tells what was done.
  const char* Work() {
    // While the shown part is closed, nothing but loading it gets through, so the shown version
    // can't change then and the hidden one stays loaded.
    QORDocument* const part = versions_[shown_].document;
    if (const int action = Choose(9); action == 0) {
      part->IsNull() ? part->Load() : part->Close();
      return " close or load,";
    } else if (part->IsNull()) {
      return "";
    } else if (action == 1 || action == 2) {
      Exchange(undo_, redo_, QORUndoManager::Undo);
      return " undo,";
    } else if (action == 3) {
      Exchange(redo_, undo_, QORUndoManager::Redo);
      return " redo,";
    } else if (action == 4) {
      QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
      drawing->Close();
      Edit();
      drawing->Load();
      return " edit while the drawing is closed,";
    }
    Edit();
    return " edit,";
  }

  void Check() const {
    const Measures& part = versions_[shown_].measures;
    for (const auto& [name, dimension, getValue] : dimensions_) {
      SCOPED_TRACE(name);
      const Value value = getValue(part);
      EXPECT_EQ(static_cast<bool>(IsMarked(dimension)), !value);
      if (!value) continue;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), *value, 1e-6);
    }
    for (const int i : {0, 1}) {
      const Hole& hole = part.holes[i];
      QORMathPoint2D place;
      notes_[i]->GetPosition(place.x, place.y);
      // Where the note stays when its hole is gone isn't laid down.
      if (!hole.isThere) continue;
      EXPECT_LT(place.DistanceTo({hole.x + hole.radius + 2, hole.y}), 1e-6) << "note " << i;
    }
  }

  struct Measured {
    std::string name;
    QORIDrwDimDimension_var dimension;
    std::function<Value(const Measures&)> getValue;
  };
  Version versions_[2] = {Version({}), Version({130, 55, 85, {{25, 18, 6}, {65, 38, 7}}})};
  int shown_ = 0;
  const QORIProduct_var root_ = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var instance_ = QORProductBuilder::AddInstance(root_, versions_[0].document);
  std::vector<Measured> dimensions_;
  QORIDrwAnnotation_var notes_[2];
  std::vector<State> undo_, redo_;
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
};

TEST_P(ChangingPart, IsDescribedAsItIs) {
  for (const Measured& each : dimensions_) ASSERT_TRUE(each.dimension) << each.name;
  std::string done;
  for (int step = 0; step < 40 && !HasFailure(); ++step) {
    done += Work();
    // About one step in three goes unchecked and without this update, so that several changes may
    // reach the drawing at once.
    if (Choose(3) == 0 || versions_[shown_].document->IsNull()) continue;
    QORUpdateContainer(sheet.GetContainer());
    SCOPED_TRACE("after" + done);
    Check();
  }
}

INSTANTIATE_TEST_SUITE_P(, ChangingPart, testing::Range(1, 7));

}  // namespace
