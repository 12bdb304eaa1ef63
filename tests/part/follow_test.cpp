// Parts are edited at random, and every cell that was named once has to be found again: the same one, told by its place
// and shape alone, or none.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <set>

#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/modeler/places.h"
#include "host/part/part.h"

namespace {

using Ids = std::set<std::string>;
using Numbers = std::array<double, 3>;

// A feature as the test knows it: a box or an upright cylinder, all of whose coordinates are its own.
struct Shape {
  // Starts with the kind, as in "slot 7", and Resize reads the kind back from there. Numbers are
  // not used twice, so the id of a removed feature doesn't come back with another one.
  std::string id;
  QORISpecObject_var feature;
  // 0 for the plate and 1 to 8 for the others, of which no two share a band.
  int band = 0;  // where along the plate it lives
  Numbers low{}, high{};
  // A radius above 0 is what marks a cylinder; a box leaves it at 0, and a cylinder leaves low and
  // high at 0.
  double x = 0, y = 0, radius = 0;  // of a cylinder
};
using Model = std::vector<Shape>;

// The pointer leads into the model and holds until that vector changes. Null means that the
// feature isn't there (any more).
const Shape* Find(const Model& model, const std::string& id) {
  const auto found = std::find_if(model.begin(), model.end(), [&](const Shape& each) { return each.id == id; });
  return found == model.end() ? nullptr : &*found;
}

// Which surfaces of which features a face lies on.
Ids IdsOf(const Model& model, const QORFace_var& face) {
  constexpr double same = 1e-6;
  const auto isSame = [](double a, double b) { return std::abs(a - b) < same; };
  Ids ids;
  const QORSurface_var surface = face->GetSurface();
  // All cylinders stand upright, so the x and y of the axis are enough. The id goes in bare,
  // without an axis name, and Carry relies on that to tell cylinders from planes.
  if (const QORCylinder_var cylinder = surface) {
    const QORMathPoint centre = cylinder->GetAxis().GetOrigin();
    for (const Shape& each : model)
      if (each.radius > 0 && isSame(each.x, centre.x) && isSame(each.y, centre.y)) ids.insert(each.id);
  } else if (const QORPlane_var plane = surface) {
    const QORMathPoint origin = plane->GetPlane().GetOrigin();
    const QORMathDirection normal = plane->GetPlane().GetNormal();
    const Numbers place{origin.x, origin.y, origin.z}, along{normal.x, normal.y, normal.z};
    // Lying in the same infinite plane is not enough: the face must also overlap the feature in
    // the two other directions. The top of a tab that is level with the plate's gets both "plate
    // high z" and "tab 3 high z" where one face spans the two.
    const QORMathPoint from = face->GetBox().GetLowLimit(), to = face->GetBox().GetHigh();
    const Numbers start{from.x, from.y, from.z}, end{to.x, to.y, to.z};
    for (int axis = 0; axis < 3; ++axis)
      for (const Shape& each : model) {
        // The planes are at right angles to the axes, so one component of the normal is 1 or -1
        // and the others are 0; 0.5 parts them.
        if (std::abs(along[axis]) < 0.5) continue;
        bool isThere = true;
        for (int other = 0; other < 3; ++other)
          isThere &= other == axis || (start[other] < each.high[other] - same && end[other] > each.low[other] + same);
        if (!isThere) continue;
        if (isSame(each.low[axis], place[axis])) ids.insert(each.id + " low " + "xyz"[axis]);
        if (isSame(each.high[axis], place[axis])) ids.insert(each.id + " high " + "xyz"[axis]);
      }
  }
  return ids;
}

// The cells of a body, with the surfaces that meet at each.
struct Seen {
  QORCell_var cell;
  std::vector<Ids> surfaces;
};
// The dimensions must run downwards: faces fill faceIds, edges read it and fill facesOfVertex, and
// corners read both. Without a body the list is empty.
std::vector<Seen> Look(const Model& model, const QORBody_var& body) {
  std::vector<Seen> seen;
  if (!body) return seen;
  std::map<const QORBaseUnknown*, Ids> faceIds;
  std::map<const QORBaseUnknown*, std::set<const QORBaseUnknown*>> facesOfVertex;
  for (const int dimension : {2, 1, 0}) {
    QORListValQORBaseUnknown_var cells;
    body->ListCells(dimension, cells);
    for (const QORCell_var cell : cells) {
      Seen now{cell, {}};
      if (dimension == 2) {
        now.surfaces = {faceIds[cell] = IdsOf(model, cell)};
      } else if (dimension == 1) {
        QORListValQORBaseUnknown_var faces;
        QORVertex_var ends[2];
        QOREdge_var(cell)->ListBoundedCells(nullptr, faces);
        QOREdge_var(cell)->GetVertices(ends[0], ends[1]);
        for (const QORCell_var face : faces) {
          now.surfaces.push_back(faceIds[face]);
          // A set, because a corner meets the same face through several edges. At the corner of a
          // box three edges bring two faces each, and three different ones remain.
          for (const QORCell_var end : ends) facesOfVertex[end].insert(static_cast<QORCell*>(face));
        }
      } else {
        for (const QORBaseUnknown* face : facesOfVertex[cell]) now.surfaces.push_back(faceIds[face]);
      }
      seen.push_back(now);
    }
  }
  return seen;
}

// Each surface of the one stands for one of the other.
bool Meet(std::vector<Ids> a, std::vector<Ids> b) {
  // Looks for a pairing of the faces in which the partners share at least one id. With {plate high
  // z}, {slot 1 low x} against {slot 1 low x}, {plate high z, tab 2 high z} the first order fails
  // and the swapped one fits. A face without ids fits nothing.
  if (a.size() != b.size()) return false;
  // next_permutation goes through all the orders only when it starts from the sorted one.
  std::sort(a.begin(), a.end());
  do {
    bool all = true;
    for (std::size_t i = 0; i < a.size(); ++i)
      all &= std::any_of(a[i].begin(), a[i].end(), [&](const std::string& id) { return b[i].contains(id); });
    if (all) return true;
  } while (std::next_permutation(a.begin(), a.end()));
  return false;
}

std::vector<QORMathPoint> SamplesOf(const QORCell_var& cell) {
  std::vector<QORMathPoint> samples;
  if (const QORVertex_var vertex = cell) return {vertex->GetPoint()->GetPoint()};
  if (const QOREdge_var edge = cell) {
    QORCrvParam start, end;
    edge->GetEnds(start, end);
    // The ends are left out, as they belong to the neighbouring edges too and would not tell these
    // apart.
    for (const double at : {0.05, 0.2, 0.35, 0.5, 0.65, 0.8, 0.95})
      samples.push_back(edge->GetCurve()->EvalPoint(start + at * (end - start)));
    return samples;
  }
  const QORFace_var face = cell;
  // The limits are a rectangle in the parameters of the surface, of which the face may fill just a
  // part. Points that fall into a hole or beyond a trimmed side are dropped below, so fewer than
  // 20 may remain.
  const QORSurLimits box = face->GetLimits();
  for (const double u : {0.02, 0.25, 0.5, 0.75, 0.98})
    for (const double v : {0.02, 0.35, 0.65, 0.98}) {
      const QORMathPoint point = face->GetSurface()->EvalPoint(
          {box.low.u + u * (box.high.u - box.low.u), box.low.v + v * (box.high.v - box.low.v)});
      if (QORCellPlace::GetDistance(point, cell) < 1e-6) samples.push_back(point);
    }
  return samples;
}

// Where a coordinate went when the features changed: it keeps its place between the planes around it.
double Carry(const Model& before, const Model& now, int axis, double coordinate) {
  // From the old coordinate of a plane to its new one, for boxes that are in both models. The
  // plate is in all models, so there is at least one knot and std::prev below has something to
  // step back to.
  std::map<double, double> knots;
  for (const Shape& old : before)
    if (const Shape* same = old.radius > 0 ? nullptr : Find(now, old.id)) {
      knots.emplace(old.low[axis], same->low[axis]);
      knots.emplace(old.high[axis], same->high[axis]);
    }
  double reached = -1e9;
  // Goes up by old coordinate and drops a knot whose new one doesn't rise above the last that was
  // kept. What remains grows on both sides, so the order of points is kept.
  std::erase_if(knots, [&](const auto& knot) {  // of planes that passed each other one is enough
    if (knot.second <= reached) return true;
    reached = knot.second;
    return false;
  });
  // With knots 10 to 12 and 20 to 32, 15 lies halfway and goes to 22. Outside the knots a
  // coordinate moves along with the outermost one: 25 goes to 37 and 8 to 10.
  const auto above = knots.lower_bound(coordinate);
  if (above == knots.end()) return coordinate + std::prev(above)->second - std::prev(above)->first;
  if (above == knots.begin()) return coordinate + above->second - above->first;
  const auto below = std::prev(above);
  return below->second + (coordinate - below->first) / (above->first - below->first) * (above->second - below->second);
}

// Surfaces, samples, model and cell are a snapshot from the moment of naming and are not renewed
// after an edit. Check therefore carries points over all the edits since then in one go.
struct Followed {
  QORIBRepAccess_var access;
  int dimension;
  std::vector<Ids> surfaces;
  std::vector<QORMathPoint> samples;
  // When it was named.
  Model model;
  QORCell_var cell;
};

QORMathPoint Carry(const std::vector<Ids>& surfaces, const Model& before, const Model& now, const QORMathPoint& point) {
  QORMathPoint there(Carry(before, now, 0, point.x), Carry(before, now, 1, point.y), Carry(before, now, 2, point.z));
  for (const Ids& ids : surfaces)
    for (const std::string& id : ids) {
      const Shape *old = Find(before, id), *same = Find(now, id);
      // An id such as "plate high z" is no feature's id, so Find gives null and planes are passed
      // over here. For a cylinder x and y follow the axis and grow with the radius: from axis x
      // 30, radius 4 to axis x 31, radius 6 a point at 34 goes to 37.
      if (!old || !same) continue;
      there.x = same->x + (point.x - old->x) * same->radius / old->radius;
      there.y = same->y + (point.y - old->y) * same->radius / old->radius;
    }
  return there;
}

class Workshop {
 public:
  explicit Workshop(unsigned seed) : random_(seed) {
    document_ = QORPartBuilder::CreatePart("Plate");
    tool_ = QORPartBuilder::GetTool(document_);
    // The plate has to come first: Resize looks it up for the height of a tab.
    AddBox("plate", 0, false);
    for (int i = 0; i < 5; ++i) Add();
  }

  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool_)->GetBody(); }
  const Model& GetModel() const { return model_; }
  QORDocument* GetDocument() const { return document_; }

  // Makes one random change to the part and to the model alike, and tells what it was. Of ten
  // choices five resize, two add, two remove and one reorders. The plate is neither removed nor
  // moved; something is added instead.
  std::string Edit() {
    const int choice = Pick(10);
    Shape& shape = model_[Pick(static_cast<int>(model_.size()))];
    if (choice < 5) {
      Resize(shape);
      return "resize " + shape.id;
    }
    if (choice < 7 || shape.id == "plate") return Add();
    // A copy, since erase_if moves or destroys the shape that the reference leads to.
    const std::string id = shape.id;
    if (choice < 9) {
      QORDeleteFeature(shape.feature);
      std::erase_if(model_, [&](const Shape& each) { return each.id == id; });
      return "remove " + id;
    }
    // The same father again, which puts the feature last in the order of building. The model stays
    // as it is, as it knows no order.
    shape.feature->ChangeFather("Features", tool_, "Features");
    return "move to the end " + id;
  }
  void SetModel(const Model& model) { model_ = model; }

 private:
  int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(random_); }
  double Between(double low, double high) { return std::uniform_real_distribution<double>(low, high)(random_); }

  std::string Add() {
    const int band = FreeBand();
    if (!band) return "nothing";
    const std::string number = std::to_string(++last_);
    // The order counts: the first two cut, the first four are boxes, and the last two are
    // cylinders.
    const char* kinds[] = {"slot ", "pocket ", "boss ", "tab ", "hole ", "notch "};
    const int kind = Pick(6);
    const std::string id = kinds[kind] + number;
    if (kind < 4) {
      AddBox(id, band, kind < 2);
    } else {
      Shape shape{id, nullptr, band, {}, {}};
      shape.feature = QORPartBuilder::AddHole(tool_, {0, 0, 40}, {0, 0, -1}, 1, 80);
      model_.push_back(shape);
      Resize(model_.back());
    }
    return "add " + id;
  }
  // Twenty random tries, so 0 may come back although a band is still free. 0 is the plate's own
  // band and can't be drawn.
  int FreeBand() {
    for (int tries = 0; tries < 20; ++tries) {
      const int band = 1 + Pick(8);
      if (std::none_of(model_.begin(), model_.end(), [band](const Shape& each) { return each.band == band; }))
        return band;
    }
    return 0;
  }
  void AddBox(const std::string& id, int band, bool cuts) {
    Shape shape{id, nullptr, band, {}, {}};
    shape.feature = QORPartBuilder::AddPad(tool_, QORMathPlane(), {0, 0, 1, 1, 0, 1, 1, 1, 1, 0, 1, 1, 0, 0}, 1, cuts);
    model_.push_back(shape);
    // On the stored shape, not the local one, whose numbers would be lost. The unit square above
    // is just a start that is overwritten here.
    Resize(model_.back());
  }

  // Draws new numbers and writes them both to the shape and to the fields of the feature; IdsOf
  // compares the two to 1e-6. Boxes of neighbouring bands stay at least 4 apart: one ends at 18 at
  // the most, the next begins at 22. A wide hole may reach into the next band.
  void Resize(Shape& shape) {
    const double x = 20 * shape.band;
    const QORFields fields(shape.feature);
    const auto is = [&](const char* kind) { return shape.id.starts_with(kind); };
    if (is("hole") || is("notch")) {
      shape.x = x + Between(8, 12);
      shape.y = is("hole") ? Between(20, 40) : Between(-2, 2);
      shape.radius = Between(3, is("hole") ? 14 : 7);
      fields.SetReals("Origin", {shape.x, shape.y, 40});
      fields.SetReal("Diameter", 2 * shape.radius);
      return;
    }
    shape.low = {x + Between(2, 5), Between(8, 12), Between(3, 6)};
    shape.high = {x + Between(15, 18), Between(45, 50), Between(14, 20)};
    if (is("plate")) {
      shape.low = {Between(0, 2), Between(0, 1), Between(0, 1)};
      shape.high = {Between(195, 199), Between(58, 60), Between(10, 12)};
    }
    // Reaches past both sides of the plate, which lies between 0 and 60, so the slot cuts right
    // across. A pocket keeps the values above and stays inside.
    if (is("slot")) shape.low[1] = Between(-9, -5), shape.high[1] = Between(65, 70);
    // Level only from now on until the plate is resized: the tab keeps its height then, and the
    // two tops come apart.
    if (is("tab")) {  // goes on with the top of the plate
      shape.low[1] = Between(52, 56), shape.high[1] = Between(70, 80);
      shape.high[2] = Find(model_, "plate")->high[2];
    }
    const auto& [low, high] = std::pair(shape.low, shape.high);
    // The plane lies at the low z and the size is the difference, so the box ends at the high z.
    fields.SetReals("Plane", {0, 0, low[2], 1, 0, 0, 0, 1, 0});
    fields.SetReals("Profile",
                    {low[0], low[1], 1, high[0], low[1], 1, high[0], high[1], 1, low[0], high[1], 1, low[0], low[1]});
    fields.SetReal("Size", high[2] - low[2]);
  }

  std::mt19937 random_;
  QORDocument* document_;
  QORISpecObject_var tool_;
  Model model_;
  int last_ = 0;
};

class Followers {
  // How far a carried point may lie from a cell and still speak for it.
  static constexpr double near = 2;

 public:
  explicit Followers(const Workshop& workshop) : workshop_(workshop) {}

  // Names the cells that nobody follows yet.
  void Name() {
    const QORBody_var body = workshop_.GetBody();
    for (const Seen& seen : Look(workshop_.GetModel(), body)) {
      const QORIBRepAccess_var access = QORBRepDecodeCellInBody(seen.cell, body);
      ASSERT_TRUE(access);
      const QORCell_var first = access->GetCell();  // another one where a seam cuts the edge
      ASSERT_EQ(first->GetDesignation(), seen.cell->GetDesignation());
      ASSERT_TRUE(access->ListCells().Locate(seen.cell)) << seen.cell->GetLabel();
      // Cells that share one access, such as the pieces of an edge at a seam, are followed once,
      // and a later call adds just what is new. A failed assertion leaves this method alone; the
      // loop of the test ends by HasFailure.
      if (known_.insert(access->GetImpl()).second)
        followed_.push_back(
            {access, first->GetDimension(), seen.surfaces, SamplesOf(first), workshop_.GetModel(), first});
    }
  }

  // Where each of them is now: a point for each, which tells cells apart, or nothing.
  std::vector<std::string> Locate() const {
    std::vector<std::string> places;
    for (const Followed& each : followed_) {
      const QORCell_var cell = each.access->GetCell();
      std::string place = "gone";
      if (cell) {
        QORCellPlace there;
        QORCellPlace::Find(cell, there);
        const QORMathPoint& p = there.point;
        char text[100];
        std::snprintf(text, sizeof text, "%d: %.5f %.5f %.5f", cell->GetDimension(), p.x, p.y, p.z);
        place = text;
      }
      places.push_back(place);
    }
    return places;
  }

  // Works out from the model alone where each cell should be and compares that with what its
  // access says. If no cell lies on the same surfaces, whatever the access finds is an error.
  void Check() {
    const Model& now = workshop_.GetModel();
    const std::vector<Seen> present = Look(now, workshop_.GetBody());
    for (const Followed& each : followed_) {
      const QORListValQORBaseUnknown_var cells = each.access->ListCells();
      std::vector<QORCell_var> alike;
      for (const Seen& seen : present)
        if (seen.cell->GetDimension() == each.dimension && Meet(each.surfaces, seen.surfaces))
          alike.push_back(seen.cell);
      // Of several, those that lie where the cell went.
      std::set<std::string> expected;
      if (alike.size() == 1) expected.insert(alike[0]->GetDesignation());
      // Each sample is carried to the present model and votes for the nearest cell within reach.
      // One that has none there says nothing, so expected may hold several cells or stay empty.
      for (const QORMathPoint& sample : alike.size() > 1 ? each.samples : std::vector<QORMathPoint>()) {
        const QORMathPoint there = Carry(each.surfaces, each.model, now, sample);
        double least = near;
        QORCell_var nearest;
        for (const QORCell_var& cell : alike)
          if (const double distance = QORCellPlace::GetDistance(there, cell); distance < least) {
            least = distance;
            nearest = cell;
          }
        if (nearest) expected.insert(nearest->GetDesignation());
      }
      // The cell itself comes first, then other pieces that it once belonged together with.
      for (const QORCell_var cell : cells)
        EXPECT_TRUE(std::find(alike.begin(), alike.end(), cell) != alike.end())
            << "another surface: " << Tell(each, cell);
      const QORCell_var cell = each.access->GetCell();
      EXPECT_TRUE(!cell || expected.empty() || expected.contains(cell->GetDesignation()) || CameFrom(each, cell))
          << "a neighbour: " << Tell(each, cell);
      // An access without cells counts as lost only if a cell was expected; otherwise it counts on
      // neither side.
      found_ += cells.Size() > 0;
      lost_ += !cells.Size() && !expected.empty();
    }
  }
  // A piece may lie between the samples.
  bool CameFrom(const Followed& followed, const QORCell_var& cell) const {
    // The way back: the models change places in Carry, and the point is held against the cell as
    // it was when it was named.
    QORCellPlace place;
    return QORCellPlace::Find(cell, place) &&
           QORCellPlace::GetDistance(Carry(followed.surfaces, workshop_.GetModel(), followed.model, place.point),
                                     followed.cell) < near;
  }
  // If nothing was counted this is not a number, and the comparison in the test fails.
  double GetShareLost() const { return double(lost_) / (found_ + lost_); }

 private:
  static std::string Tell(const Followed& each, const QORCell_var& cell) {
    std::string text;
    for (const Ids& ids : each.surfaces)
      text += (text.empty() ? "" : " and ") + (ids.empty() ? "a lost feature" : *ids.begin());
    return text + " became " + (cell ? cell->GetDesignation() : "nothing");
  }

  const Workshop& workshop_;
  std::vector<Followed> followed_;
  std::set<const QORBaseUnknown*> known_;
  int found_ = 0, lost_ = 0;
};

}  // namespace

class Follow : public testing::TestWithParam<unsigned> {};

TEST_P(Follow, FindsTheSameCellOrNone) {
  Workshop workshop(GetParam());
  Followers followers(workshop);
  followers.Name();
  for (int step = 1; step <= 12 && !HasFailure(); ++step) {
    const Model before = workshop.GetModel();
    const std::vector<std::string> places = followers.Locate();
    // Begin and Commit make one step of the edit, which Undo and Redo then take as a whole.
    QORUndoManager::Begin();
    const std::string edit = workshop.Edit();
    QORUndoManager::Commit();
    if (edit == "nothing") continue;
    SCOPED_TRACE(std::to_string(step) + ": " + edit);
    followers.Check();
    const std::vector<std::string> changed = followers.Locate();

    // The model of the workshop isn't taken back with the part. Only Locate, which doesn't look at
    // it, may be called before Redo.
    QORUndoManager::Undo();
    EXPECT_EQ(followers.Locate(), places);
    QORUndoManager::Redo();
    EXPECT_EQ(followers.Locate(), changed);
    // The accesses have to outlast their document being closed. Afterwards the cells that the
    // edits brought are named too, so later steps follow cells of different ages.
    if (step % 4 == 0) {
      workshop.GetDocument()->Close();
      workshop.GetDocument()->Load();
      EXPECT_EQ(followers.Locate(), changed);
      followers.Name();
    }
  }
  EXPECT_LT(followers.GetShareLost(), 0.1);  // "none" is no excuse
}

INSTANTIATE_TEST_SUITE_P(Parts, Follow, testing::Values(1u, 2u, 3u, 4u, 19u, 71u, 127u));
