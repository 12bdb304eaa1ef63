// Notes, their leaders, and the lines and notes that they follow: whatever else was done, undo, redo, closing and
// loading give back what was there.
#include <gtest/gtest.h>

#include <random>
#include <sstream>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "interfaces/annotation.h"
#include "tests/scene.h"

namespace {

// Plays a user who ties, moves, deletes, copies, undoes and reloads at random, and remembers as
// text what the drawing looked like. Step makes one change and tells which earlier description
// must come back, UpdateSometimes then decides whether the drawing is brought up to date, and
// Describe is compared when it was. The two stacks of descriptions have to move in step with those
// of the undo manager. Elements are named by their index in lines_ and notes_, so nothing is ever
// taken out of these lists. The seed decides the series, so one that fails can be run again.
class Series {
 public:
  explicit Series(unsigned seed) : random_(seed) {
    // Made outside a transaction, so undo_ begins empty and no undo goes back behind these. They
    // also make sure that AnyOf has something to choose from.
    for (int i = 0; i < 3; ++i) {
      AddLine();
      AddNote();
    }
    Update();
  }

  // One step of a user. Tells what it was, and in `expected` the state that it has to give back; empty for a new one.
  const char* Step(std::string& expected) {
    // Describing a drawing that is out of date would record places that the next update changes,
    // so an empty text stands for it.
    const std::string before = isUpToDate_ ? Describe() : "";
    // Out of ten, three are undo, two redo, one closing, one a command given up, and three (7 to
    // 9) a change that is kept.
    switch (random_() % 10) {
      case 0:
      case 1:
      case 2:
        expected = Exchange(undo_, redo_, before, QORUndoManager::Undo);
        return "undo";
      case 3:
      case 4:
        expected = Exchange(redo_, undo_, before, QORUndoManager::Redo);
        return "redo";
      case 5: {
        // The same document pointer and the same handles are used after loading. The stacks are
        // kept too, so a later undo has to work across it.
        QORDocument* const document = QORILinkableObject_var(scene_.GetContainer())->GetDocument();
        document->Close();
        document->Load();
        expected = before;
        return "closing and loading";
      }
      case 6:
        // AddNote and Edit put handles into the lists that Abort makes null. They stay there, so
        // that the indexes of the others don't shift.
        QORUndoManager::Begin();
        AddNote();
        Edit();
        QORUndoManager::Abort();
        expected = before;
        return "a command that was given up";
      default:
        QORUndoManager::Begin();
        AddNote();  // so that there is something to undo
        const char* const edit = Edit();
        if (random_() % 2) Update();
        QORUndoManager::Commit();
        // Pushed even when it is empty: the manager has one more command now, and a missing entry
        // would pair all later undos with the wrong description. A new command also ends what
        // could be redone.
        undo_.push_back(before);
        redo_.clear();
        return edit;
    }
  }

  // Not after each step: what is out of date must not get lost either.
  bool UpdateSometimes() {
    // Stays out of date in one case of three. The next Step reads the flag to know whether its
    // starting state can be described.
    isUpToDate_ = random_() % 3 != 0;
    if (isUpToDate_) Update();
    return isUpToDate_;
  }

  std::string Describe() {
    std::ostringstream text;
    const auto add = [&text](const QORMathPoint2D& point) {
      // Five decimals hide the noise of rounding. Adding 0.0 turns a negative zero into a plain
      // one: -0.000001 would otherwise print as "-0" and differ from "0".
      text << ' ' << std::round(point.x * 1e5) / 1e5 + 0.0 << ',' << std::round(point.y * 1e5) / 1e5 + 0.0;
    };
    for (std::size_t i = 0; i < lines_.size(); ++i) {
      // Deleted or given up. Leaving it out while i goes on counting keeps the names of the
      // others.
      if (lines_[i]->IsNull()) continue;
      double start[2], end[2];
      IDMCurve2D_var(lines_[i])->GetEndPoints(start, end);
      text << "line " << i;
      add(QORMathPoint2D(start)), add(QORMathPoint2D(end));
      text << '\n';
    }
    for (std::size_t i = 0; i < notes_.size(); ++i) {
      if (notes_[i]->IsNull()) continue;
      const QORIDrwAnnotation_var note = notes_[i];
      QORIDrwAssociativePosition_var position;
      QORIDrwAssociativeOrientation_var orientation;
      note->GetAssociativePosition(position);
      note->GetAssociativeOrientation(orientation);
      QORMathPoint2D point;
      note->GetPosition(point.x, point.y);
      text << "note " << i << " at " << NameOf(position) << " along " << NameOf(orientation);
      // The angle goes in as the x of a point, just to be rounded in the same way.
      add(point), add({note->GetOrientation(), 0});
      const QORIDrwEltWithLeader_var leaders = note;
      for (int k = 1; k <= leaders->GetNbLeader(); ++k) {
        const QORIDrwLeader_var leader = leaders->GetLeader(k);
        text << ", leader to " << NameOf(leader->GetAssociativePosition());
        add(leader->GetPoint(1));
      }
      text << '\n';
    }
    return text.str();
  }

 private:
  // Serves positions and orientations alike, as both tell their reference element. An empty tie
  // counts as tied to nothing.
  template <class Tie>
  std::string NameOf(const Tie& tie) const {
    const QORBaseUnknown_var element = tie ? tie->GetReferenceElement() : QORBaseUnknown_var();
    for (std::size_t i = 0; i < lines_.size(); ++i)
      if (lines_[i] == element) return "line " + std::to_string(i);
    for (std::size_t i = 0; i < notes_.size(); ++i)
      if (notes_[i] == element) return "note " + std::to_string(i);
    // Kept apart from "nothing", so that a tie to an element that the series didn't make shows up
    // in the comparison.
    return element ? "something else" : "nothing";
  }

  // Answers the state that the step has to give back.
  static std::string Exchange(std::vector<std::string>& from, std::vector<std::string>& to, const std::string& before,
                              HRESULT (*step)()) {
    // With nothing to go back to the manager isn't called, and the empty answer means that this
    // step isn't compared.
    if (from.empty()) return {};
    EXPECT_EQ(step(), S_OK);
    // If undo leads from B back to A, then A is taken from undo_ and B goes to redo_, where the
    // next redo finds it as the state to reach.
    to.push_back(before);
    const std::string given = from.back();
    from.pop_back();
    return given;
  }

  const char* Edit() {
    const QORISpecObject_var note = AnyOf(notes_), other = AnyOf(notes_), line = AnyOf(lines_);
    const QORIDrwAnnotation_var annotation = note;
    // The lists also hold null handles of what was deleted or given up. A new line takes the place
    // of the edit then, so the command still changes something.
    if (note->IsNull() || other->IsNull() || line->IsNull()) return AddLine();
    switch (random_() % 10) {
      case 0:
        annotation->SetAssociativePosition(line, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
        return "tying a note to a line";
      case 1:
        // Both may be the same note, or close a ring. The answer isn't checked, since a tie that
        // is refused is as good a step as one that is made.
        annotation->SetAssociativePosition(other, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
        return "tying a note to a note";
      case 2:
        annotation->SetAssociativeOrientation(line, AssNearestPoint);
        return "turning a note along a line";
      case 3: {
        const QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", scene_.GetContainer());
        leader->SetPoint(0, random_() % 100, random_() % 100);
        QORIDrwEltWithLeader_var(note)->AddLeader(leader);
        leader->SetPointedElement(line);
        return "a leader";
      }
      case 4:
        QORDftModelToolbox::DeleteSpec(line);
        return "deleting a line";
      case 5:
        QORDftModelToolbox::DeleteSpec(note);
        return "deleting a note";
      case 6: {
        // The three calls belong together in this order, as in a drag with the mouse.
        const QORIMove2D_var move = note;
        move->BeforeMove();
        move->Move({QORMath2x2Matrix(), {3, -2}});
        move->AfterMove();
        return "moving a note";
      }
      case 7:
        if (QORClipboard::Copy({note}) == S_OK)
          for (const QORISpecObject_var copy : QORClipboard::Paste(scene_.view)) notes_.push_back(copy);
        return "copying a note";
      default:
        // The places are whole numbers, so the extra 0.5 keeps the two ends apart: their y can't
        // be equal and the line can't shrink to a point.
        QORFields(line).SetReals("Data", {AnyPlace(), AnyPlace(), AnyPlace(), AnyPlace() + 0.5});
        return "moving a line";
    }
  }
  const char* AddLine() {
    lines_.push_back(scene_.Line({AnyPlace(), AnyPlace()}, {AnyPlace(), AnyPlace() + 0.5}));
    return "a new line";
  }
  void AddNote() {
    notes_.push_back(scene_.Add("DrwSimpleText"));
    QORIDrwAnnotation_var(notes_.back())->InitPosition(AnyPlace(), AnyPlace(), 0);
  }
  double AnyPlace() { return random_() % 100; }
  QORISpecObject_var AnyOf(const std::vector<QORISpecObject_var>& objects) {
    return objects[random_() % objects.size()];
  }
  void Update() const { QORUpdateContainer(scene_.GetContainer()); }

  const Scene scene_;
  std::mt19937 random_;
  std::vector<QORISpecObject_var> lines_, notes_;
  std::vector<std::string> undo_, redo_;  // descriptions; empty where the drawing was not up to date
  bool isUpToDate_ = true;
};

}  // namespace

TEST(Drawing, GivesBackItsTiesThroughAnySeriesOfChanges) {
  constexpr int serieses = 40, steps = 40;
  int compared = 0;
  for (unsigned seed = 1; seed <= serieses; ++seed) {
    Series series(seed);
    for (int i = 0; i < steps; ++i) {
      std::string expected;
      const char* const step = series.Step(expected);
      // UpdateSometimes stands first because it has to run after each step, also when there is
      // nothing to compare.
      if (!series.UpdateSometimes() || expected.empty()) continue;
      // Stops at the first difference, as the later steps of the series would build on a wrong
      // state.
      ASSERT_EQ(series.Describe(), expected) << "series " << seed << ", step " << i << ": " << step;
      ++compared;
    }
  }
  // Proves that enough steps were really compared. If the descriptions were all empty, the loop
  // would pass without testing anything.
  EXPECT_GT(compared, serieses);
}
