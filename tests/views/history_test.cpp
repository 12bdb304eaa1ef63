// Edits a part, its place in a product and their views at random, and goes back and forth between the states.
#include <gtest/gtest.h>

#include "host/features/undo.h"
#include "tests/random_part.h"
#include "tests/views/plate.h"
#include "tests/views/saved.h"

namespace {

class History : public testing::TestWithParam<unsigned> {
 protected:
  History() {
    const auto profile = QORI2DWFFactory_var(QORDrawingServices::MakeSection(section));
    const QORMathPoint2D start(-5, 45), end(205, 45), centre(45, 45);
    profile->CreateLine(&start.x, &end.x);
    QORDrawingServices::MakeDetail(detail, {QORI2DWFFactory_var(top)->CreateCircle(&centre.x, 33)});
    QORDrawingServices::AddBreak(front, {35, 0}, {55, 0}, 0, -18);
    Update();
  }
  void Update() const {
    for (const QORIView_var& view : {top, front, section, detail, assembled}) EXPECT_EQ(Sheet::Update(view), 0);
  }
  std::string SaveAll() const { return Save(part.GetRoot()) + Save(root) + Save(top); }

  // Steps that changed nothing don't count.
  std::string Go(HRESULT (*step)()) const {
    // Repeats the step until the saved text differs. If the steps run out first, the answer is a
    // word that equals no saved state, so the comparison in the test fails.
    const std::string before = SaveAll();
    while (step() == S_OK)
      if (const std::string now = SaveAll(); now != before) return now;
    return "nowhere";
  }

  // The order of declaration matters: the instance needs the root and the part, and the views need
  // the sheet and what they show.
  RandomPart part{GetParam()};
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
  QORIProduct_var instance = QORProductBuilder::AddInstance(root, part.GetDocument());
  Sheet sheet;
  QORIView_var top = sheet.Show(part.GetRoot(), Sheet::Top()), front = sheet.Show(part.GetRoot(), Sheet::Front()),
               section = sheet.Show(part.GetRoot(), Sheet::Front()), detail = sheet.Show(part.GetRoot(), Sheet::Top()),
               assembled = sheet.Show(root, Sheet::Top());
};

}  // namespace

TEST_P(History, GivesBackEveryState) {
  std::vector<std::string> states{SaveAll()};
  for (int edit = 1; edit <= 12; ++edit) {
    QORUndoManager::Begin();
    part.Edit();
    if (edit % 4 == 0) QORProductBuilder::Move(instance, {{}, QORMathVector(edit, 7, 9)});
    // Updating before the commit puts what the views change into the same transaction as the edit.
    Update();
    QORUndoManager::Commit();
    // An edit without effect adds no state, in step with Go, which passes over such steps.
    if (const std::string now = SaveAll(); now != states.back()) states.push_back(now);
    if (edit % 5 == 0) {
      // Edit 5 closes the part and edit 10 the assembly. Updating the views meanwhile must lose
      // nothing: after the reload the text has to be the same.
      QORDocument* closed = edit % 2 ? part.GetDocument() : assembly;
      closed->Close();
      Update();
      closed->Load();
      EXPECT_EQ(SaveAll(), states.back());
    }
  }
  ASSERT_GT(states.size(), 6u);
  for (std::size_t i = states.size() - 1; i > 0; --i) ASSERT_EQ(Go(QORUndoManager::Undo), states[i - 1]) << i;
  for (std::size_t i = 1; i < states.size(); ++i) ASSERT_EQ(Go(QORUndoManager::Redo), states[i]) << i;
}

// The end of the range is excluded, so the seeds are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Parts, History, testing::Range(1u, 4u));
