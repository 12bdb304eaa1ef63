// Notes, balloons, datum and roughness symbols that are put on edges, corners and rims of a part. Whatever becomes of
// the part, its component and the view, each ends at its place of the part, as plain arithmetic tells it.
#include <array>
#include <cmath>
#include <random>

#include "host/drawing/annotation_parts.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// What the designer and the draughtsman have done: the next revision of the plate may lack the left hole, or be the
// mirror image.
struct State {
  // The expected places are computed from these numbers alone, so whoever changes the part, its
  // component or the view has to change them here in the same step. The sizes and the hole
  // describe the plate before mirroring; isLeftHand turns x into width - x afterwards.
  std::array<double, 3> sizes = {100, 60, 10};
  double x = 25, y = 30, radius = 6;
  bool hasHole = true, isLeftHand = false;
  double cut = 5;  // where a section cuts the plate
  QORMathTransformation component;
  QORMathPlane view = Sheet::Top();
};

// On an edge, a corner, or the rim of the hole.
struct Place {
  enum Kind { Edge, Corner, Rim } kind = Edge;
  int along = 0;                    // the axis that the edge runs along
  std::array<bool, 3> isHigh = {};  // at the far end of each axis
  double way = 0;                   // from that end of the edge; on a rim the angle

  QORMathPoint GetPoint(const State& state) const {
    const QORMathPoint point = GetPointOfRightHand(state);
    return state.isLeftHand ? QORMathPoint(state.sizes[0] - point.x, point.y, point.z) : point;
  }
  // The way is measured from the chosen end of the edge and stays when the plate grows: with
  // isHigh[0], a way of 5 is x 95 at a width of 100 and 105 at 110. A rim lies at z 10 or 0, which
  // fits as long as the height is kept at 10, as Change does.
  QORMathPoint GetPointOfRightHand(const State& state) const {
    if (kind == Rim)
      return {state.x + state.radius * std::cos(way), state.y + state.radius * std::sin(way), isHigh[2] ? 10.0 : 0.0};
    double at[3];
    for (const int i : {0, 1, 2}) {
      const double inwards = kind == Edge && i == along ? way : 0;
      at[i] = isHigh[i] ? state.sizes[i] - inwards : inwards;
    }
    return QORMathPoint(at);
  }
  // Tells whether a cell carries the place. A corner must agree exactly. For a face its plane is
  // tested, not its bounds. A curve must be a circle for a rim and must not be one for an edge,
  // and the point has to coincide with its foot on the curve.
  bool Shows(const QORCell_var& cell, const State& state) const {
    const QORMathPoint here = GetPoint(state);
    if (const QORVertex_var vertex = cell) return kind == Corner && vertex->GetPoint()->GetPoint() == here;
    if (const QORFace_var face = cell) {  // that a section cuts
      const QORPlane_var flat = face->GetSurface();
      return kind == Edge && flat && flat->GetPlane().Project(here).DistanceTo(here) < 1e-6;
    }
    const QOREdge_var edge = cell;
    if (!edge || kind == Corner) return false;
    const QORCurve_var curve = edge->GetTrimmedCurve();
    if ((QORCircle_var(curve) != nullptr) != (kind == Rim)) return false;
    QORCrvParam foot;
    return SUCCEEDED(curve->GetParam(here, foot)) && curve->EvalPoint(foot).DistanceTo(here) < 1e-6;
  }
  std::string Describe() const {
    std::string text = kind == Edge ? "edge along " + std::to_string(along) : kind == Corner ? "corner" : "rim";
    for (const bool each : isHigh) text += each ? " high" : " low";
    return text + QORNumText(" %g", way);
  }
};

// Keeps a model of the drawing in state_ beside the real one. WorkOn writes the notes, then
// repeats a random step with Work, one update and Check, which compares each note with the place
// computed from state_. The parameter seeds the random numbers, so a failing run can be repeated,
// and the text of its steps tells how it came about.
class PlacesOfNotes : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  struct Note {
    std::string what;
    Place place;
    QORIDrwLeader_var leader;      // null: the annotation itself stands there
    QORIDrwAnnotation_var symbol;  // then

    QORIDrwAssociativePosition_var GetTie() const {
      if (leader) return leader->GetAssociativePosition();
      QORIDrwAssociativePosition_var tie;
      symbol->GetAssociativePosition(tie);
      return tie && !tie->MustBeDeleted() ? tie : QORIDrwAssociativePosition_var();
    }
    QORMathPoint2D GetPoint() const {
      if (leader) return leader->GetPoint(1);
      QORMathPoint2D point;
      symbol->GetPosition(point.x, point.y);
      return point;
    }
  };

  PlacesOfNotes() {
    QORDeleteFeature(lacking_.left);
    ApplySizes();
    const QORMathPlane planes[] = {Sheet::Top(), Sheet::Front(), Sheet::Side(), ChooseTurn() * Sheet::Top()};
    state_.view = planes[GetParam() % 4];
    view = sheet.Show(root_, state_.view);
    QORUnicodeString words = "Plate";
    title_ = QORDrwSimpleTextFactory(view).CreateFeatText(-200, -1, 1, 3.5, 1, &words, nullptr);
  }

  // Takes the remainder of the raw number, which the standard fixes for this generator. A
  // distribution of the library could give other numbers for the same seed with another
  // implementation.
  int Choose(int count) { return static_cast<int>(random_() % count); }

  static QORMathPoint2D See(const QORMathPoint& inPart, const State& state) {
    QORMathPoint2D seen;
    state.view.Project(state.component * inPart, seen.x, seen.y);
    return seen;
  }

  // An edge that is seen from its end, and a rim from its edge, leave open which of its places is meant.
  bool IsSeenAlong(const Place& place) const {
    if (cut_) return place.kind != Place::Edge || place.along == 1;
    const QORMathVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    // Above 0.9 the edge is within about 26 degrees of the line of sight; below 0.1 the rim is
    // seen almost from its side. The component is left out of this, as WorkOn writes all notes
    // before the first move.
    const double towardsReader = std::abs(axes[place.kind == Place::Rim ? 2 : place.along] * state_.view.GetNormal());
    return place.kind == Place::Edge ? towardsReader > 0.9 : place.kind == Place::Rim && towardsReader < 0.1;
  }
  // Draws until the view shows the place well enough. This ends, since a plain view accepts any
  // corner and a section any edge along x or z.
  Place ChoosePlace() {
    Place place;
    do {
      place.kind = static_cast<Place::Kind>(Choose(3));
      place.along = Choose(3);
    } while (IsSeenAlong(place));
    for (bool& each : place.isHigh) each = Choose(2);
    // On a rim the angle is at most 5.6, less than a full turn. An edge along z is 10 long and
    // gets 1 to 4; the others get 2 to 26, well below the smallest depth of 57 that Change sets.
    place.way = place.kind == Place::Rim ? 0.4 * Choose(15) : place.along == 2 ? 1 + Choose(4) : 2.0 + Choose(25);
    return place;
  }
  QORBaseUnknown_var FindTarget(const Place& place) {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORIBRepAccess_var access = QORFields(item).GetObject("Cell");
      if (!access || !place.Shows(access->GetCell(), state_)) continue;
      if (Choose(2)) return item;
      return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), item->GetProduct(), access->GetCell(),
                                                        access->GetBody(), view);
    }
    return nullptr;
  }
  void Write() {
    const Place place = ChoosePlace();
    const QORBaseUnknown_var target = FindTarget(place);
    ASSERT_TRUE(target) << place.Describe();
    const QORMathPoint2D there = See(place.GetPoint(state_), state_);
    QORUnicodeString words = "7";
    QORIDrwEltWithLeader_var made;
    Note note{place.Describe() + (QORIDrawItem_var(target) ? "" : ", connected"), place, {}, {}};
    switch (Choose(4)) {
      case 0: {
        const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};
        note.what = "roughness: " + note.what;
        note.symbol = QORDrwRoughnessFactory(view).CreateDrwRoughness(there.x, there.y, 3.5, texts, 1, 1, 1);
        ASSERT_EQ(note.symbol->SetAssociativePosition(target, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
        ASSERT_EQ(note.symbol->SetAssociativeOrientation(target, AssNearestPoint), S_OK);
        notes_.push_back(note);
        return;
      }
      case 1:
        note.what = "balloon: " + note.what;
        made = QORDrwBalloonFactory(view).CreateBalloon(there.x, there.y, there.x + 10, there.y + 30, words);
        break;
      case 2:
        note.what = "datum: " + note.what;
        made = QORDrwDatumFeatureFactory(view).CreateDatumFeature(there.x, there.y, there.x - 9, there.y + 20, words);
        break;
      default:
        note.what = "text: " + note.what;
        made = QORDrwSimpleTextFactory(view).CreateFeatText(there.x + 20, there.y + 9, 1, 3.5, 1, &words, nullptr);
        const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(sheet.GetContainer());
        leader->SetPoint(0, there.x, there.y);
        made->AddLeader(leader);
    }
    note.leader = made->GetLeader(1);
    ASSERT_EQ(note.leader->SetPointedElement(target), S_OK);
    notes_.push_back(note);
  }

  // ---- Work
  void Cut() {
    view = sheet.Show(root_, Sheet::Front());
    state_.view = Sheet::Front();
    const double ends[] = {-300, state_.cut, 300, state_.cut};
    cut_ = Sheet::Cut(view, ends);
  }
  // It goes on cutting the plate through its front: the line is drawn as the view looks.
  void PlaceCut() const {
    // With x to the right and z up, the normal is -1 in y, and the line lies at 5 for a cut of 5;
    // with one of the two reversed it is +1, and the line lies at -5.
    const double y = -state_.view.GetNormal().y * state_.cut, ends[] = {-300, y, 300, y};
    QORSketchServices::SetLine(cut_, ends, ends + 2);
  }
  std::string ChangeSection() {
    switch (Choose(3)) {
      case 0: {
        const double right = Choose(2) ? 1 : -1, up = Choose(2) ? 1 : -1;
        state_.view = {{0, 0, 0}, {right, 0, 0}, {0, 0, up}};
        view->GetGenerationData()->SetPlane(state_.view);
        PlaceCut();
        return "view";
      }
      case 1: {
        const int axis = Choose(3);
        const QORMathVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
        // About y the plate may turn by any step of ten, since it stays parallel to the cut. About
        // x or z it is half a turn or none; the axis passes through y 5, so a depth from 0 to 60
        // becomes -50 to 10, and a cut at 4 to 6 still meets it.
        const double degrees = axis == 1 ? 10 * Choose(36) : 180 * Choose(2);
        state_.component = QORMathTransformation::Rotation({{30, 5, 5}, axes[axis]}, degrees * QORDegreeToRadian);
        QORProductBuilder::Move(component_, state_.component);
        return "component";
      }
      default:
        state_.cut = 4.0 + Choose(3);
        PlaceCut();
        return "cut";
    }
  }
  QORMathTransformation ChooseTurn() {
    const QORMathVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0.6, 0.8, 0}};
    const double degrees = Choose(2) ? 90 * Choose(4) : 10 * Choose(36);
    return QORMathTransformation::Rotation({{10, 20, 5}, axes[Choose(4)]}, degrees * QORDegreeToRadian);
  }
  void ApplySizes() const {
    for (const Plate* part : {&plate, &lacking_, &next_, &leftHand_}) {
      const auto& [width, depth, height] = state_.sizes;
      const bool isLeft = part == &leftHand_;
      // For the mirror image the outline runs from width to 0 instead of from 0 to width, so its
      // corners keep their order in the profile and each edge has its counterpart.
      const double start = isLeft ? width : 0, end = width - start;
      QORFields(part->pad).SetReals("Profile", {start, 0, 1, end, 0, 1, end, depth, 1, start, depth});
      Plate::MoveHole(part->right, isLeft ? width - 70 : 70, 30);
      if (part->left->IsNull()) continue;
      Plate::MoveHole(part->left, isLeft ? width - state_.x : state_.x, state_.y);
      Plate::SetDiameter(part->left, 2 * state_.radius);
    }
  }
  std::string Change() {
    const int what = Choose(8);
    // With a section, the first four numbers go to views and moves that keep the cut lengthwise
    // through the plate; the other kinds of change are common to both.
    if (cut_ && what < 4) return ChangeSection();
    switch (what) {
      case 0:
      case 1: {
        const QORMathPlane planes[] = {Sheet::Top(), Sheet::Front(), Sheet::Side(), {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}}};
        state_.view = Choose(3) ? planes[Choose(4)] : ChooseTurn() * planes[Choose(4)];
        view->GetGenerationData()->SetPlane(state_.view);
        return "view";
      }
      case 2:
      case 3:
        if (!component_) return "nothing";
        state_.component = Choose(4) ? ChooseTurn() : QORMathTransformation();
        QORProductBuilder::Move(component_, state_.component);
        return "component";
      case 4:
        // Places are compared in the coordinates of the view, so moving or turning it on the sheet
        // leaves state_ as it is.
        QORIDftViewMakeUp_var(view)->SetPosition(10 * Choose(9), 0);
        QORIDftViewMakeUp_var(view)->SetAngle(0.3 * Choose(3));
        return "place of view";
      case 5: {
        const Plate* const revisions[] = {&plate, &lacking_, &next_, &leftHand_};
        const int revision = Choose(4);
        state_.hasHole = revision != 1;
        state_.isLeftHand = revision == 3;
        const QORIProduct_var shown = revisions[revision]->GetRoot();
        // In an assembly the component gets another part to refer to; where the part is shown
        // alone, the links of the drawing themselves are led to the other document.
        if (component_)
          QORFields(component_).SetObject("Reference", shown);
        else
          QORMoveLinksToDocument(sheet.GetContainer(), revisions[revision]->document->GetDocId());
        return state_.isLeftHand ? "left hand" : state_.hasHole ? "revision" : "revision without hole";
      }
      default:
        state_.sizes = {95.0 + Choose(30), 57.0 + Choose(20), 10};
        // The hole reaches at most to x 37 (29 + 8), while the other one begins at 60 (70 - 10),
        // so the two rims stay whole.
        state_.x = 20 + Choose(10), state_.y = 25 + Choose(10), state_.radius = 4 + Choose(5);
        ApplySizes();
        return "sizes";
    }
  }
  std::string Work() {
    const int action = Choose(12);
    if (action == 0) {
      QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
      drawing->Close();
      drawing->Load();
      return "loaded";
    }
    // The stack is asked first, so undo is not called without a step of this test. If undo fails,
    // an ordinary change follows. State and drawing go back together, hence one entry in before_
    // for each committed step.
    if (action == 1 && !before_.empty() && QORUndoManager::Undo() == S_OK) {
      state_ = before_.back();
      before_.pop_back();
      return "undone";
    }
    before_.push_back(state_);
    QORUndoManager::Begin();
    title_->SetPosition(-200, static_cast<double>(before_.size()));  // so that there is always something to undo
    std::string done = Change();
    while (Choose(3) == 0) done += " and " + Change();
    QORUndoManager::Commit();
    return done;
  }
  void Check() const {
    for (const Note& note : notes_) {
      const QORIDrwAssociativePosition_var tie = note.GetTie();
      // Without its hole a rim gives nothing to stand on, so the tie has to be missing or without
      // an element. Once a revision with the hole comes back, the check below asks for the tie and
      // the place again: giving up is not for good.
      if (note.place.kind == Place::Rim && !state_.hasHole) {
        QORBaseUnknown_var element, unused;
        EXPECT_TRUE(!tie || FAILED(tie->GetAssociatedElement(element, unused))) << note.what << " is not given up";
        continue;
      }
      const QORMathPoint2D wanted = See(note.place.GetPoint(state_), state_), found = note.GetPoint();
      EXPECT_TRUE(tie) << note.what;
      EXPECT_LT(found.DistanceTo(wanted), 1e-4)
          << note.what << " is at " << found.x << ' ' << found.y << ", not at " << wanted.x << ' ' << wanted.y;
    }
  }

  void WorkOn() {
    for (int i = 0; i < 12; ++i) Write();
    QORUpdateContainer(sheet.GetContainer());
    Check();
    std::string done;
    for (int step = 0; step < 12 && !HasFailure(); ++step) {
      done += Work() + ", ";
      QORUpdateContainer(sheet.GetContainer());
      SCOPED_TRACE(done);
      Check();
    }
  }

  const Plate lacking_, next_, leftHand_;
  const QORIProduct_var root_ = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORIProduct_var component_ = QORProductBuilder::AddInstance(root_, plate.document);  // null: a view shows it alone
  QORISpecObject_var cut_;                                                             // of a section
  State state_;
  std::vector<State> before_;
  QORIDrwAnnotation_var title_;
  std::vector<Note> notes_;
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
};

TEST_P(PlacesOfNotes, AreKeptInAView) { WorkOn(); }

TEST_P(PlacesOfNotes, AreKeptWhereThePartIsShownAlone) {
  component_ = nullptr;
  view = sheet.Show(plate.GetRoot(), state_.view);
  WorkOn();
}

TEST_P(PlacesOfNotes, AreKeptInASection) {
  Cut();
  WorkOn();
}

// A section shows the end of a pipe as two short lines, one for each side of its wall.
TEST_F(PartDimension, KeepsNotesAtTheirSideOfAPipeThatMovesAndGetsWider) {
  QORDocument* const part = QORPartBuilder::CreatePart("Pipe");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  constexpr double length = 150;
  const QORISpecObject_var outside = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 20}, length),
                           bore = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 14}, length, 1);
  const auto change = [&](double height, double radius, double inner) {
    for (const QORISpecObject_var& each : {outside, bore}) Lay(each, {{0, 0, height}, {0, 1, 0}, {0, 0, 1}});
    QORFields(outside).SetReals("Profile", {5, 0, 0, radius});
    QORFields(bore).SetReals("Profile", {5, 0, 0, inner});
  };
  change(0, 20, 14);
  view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Front());
  Sheet::Cut(view, {-50, 0, 200, 0});
  const QORMathPoint2D above(length, 17), below(length, -17);
  const QORIDrwLeader_var tips[] = {WriteNote(view, above, FindItem(above)), WriteNote(view, below, FindItem(below))};
  // Each jump is larger than the pipe. After the first one the upper line lies at 80 to 90 and the
  // lower at 30 to 40, so the lower one is now nearer to the old upper place of 14 to 20; going to
  // the nearest line would change sides.
  for (const auto& [height, radius, inner] : {std::tuple(60, 30, 20), {0, 20, 14}, {-70, 32, 25}, {0, 20, 14}}) {
    change(height, radius, inner);
    QORUpdateContainer(sheet.GetContainer());
    for (const int i : {0, 1}) {
      // Counted from the axis towards the note's own side, so a note on the wrong side comes out
      // negative. Any point across the wall will do: for 30 and 20 that is 25, give or take 5.
      const double fromAxis = (tips[i]->GetPoint(1).y - height) * (i == 0 ? 1 : -1);
      EXPECT_NEAR(fromAxis, (radius + inner) / 2., (radius - inner) / 2.) << height << ", " << i;
    }
  }
}

// The seeds are 1 to 12; with the remainder by 4, each of the four planes in the constructor comes
// up three times.
INSTANTIATE_TEST_SUITE_P(, PlacesOfNotes, testing::Range(1, 13));

}  // namespace
