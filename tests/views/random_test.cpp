// Edits a part at random and follows every item of two views. Where a cell lies in the part tells which one it is,
// whatever the modeler calls it.
#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <random>

#include "host/modeler/geometry.h"
#include "tests/views/plate.h"

namespace {

constexpr int columns = 4, rows = 3;
constexpr double pitch = 30;

// A plate with a place for a hole, a boss or a pocket in each field of a grid.
class Part {
 public:
  explicit Part(unsigned seed) : random_(seed) { SetPlate(); }

  QORIProduct_var GetRoot() const { return QORPartBuilder::GetRoot(document_); }

  void Edit() {
    const int place = Pick(columns * rows);
    Feature& there = features_[place];
    if (Pick(8) == 0) {
      width_ = columns * pitch + Pick(10);
      height_ = 8 + Pick(8);
      SetPlate();
      for (auto& [each, feature] : features_) Write(each, feature);
    } else if (!there.object) {
      there.kind = Kind(Pick(3));
      there.number = ++lastNumber_;
      there.size = 4 + Pick(8);
      Write(place, there);
    } else if (Pick(3) == 0) {
      QORDeleteFeature(there.object);
      there = {};
    } else {
      there.size = 4 + Pick(8);
      there.x = Pick(3);
      Write(place, there);
    }
  }

  // Which cell it is: the feature, and where it lies around its middle and between bottom and top.
  std::string NameOf(const QORCell_var& cell, const QORMathPoint& at) const {
    const int column = std::floor(at.x / pitch), row = std::floor(at.y / pitch);
    const auto found = features_.find(column + columns * row);
    const double level = at.z < 1e-3 ? 0 : at.z < height_ - 1e-3 ? 1 : at.z < height_ + 1e-3 ? 2 : 3;
    const bool isOfPlate = at.x < 1e-3 || at.y < 1e-3 || at.x > width_ - 1e-3 || at.y > rows * pitch - 1e-3;
    const bool isOfFeature = !isOfPlate && found != features_.end() && found->second.object;
    const QORMathPoint middle =
        isOfFeature ? MiddleOf(found->first, found->second) : QORMathPoint(width_ / 2, rows * pitch / 2, 0);
    const auto sign = [](double value) { return std::abs(value) < 1e-3 ? '0' : value < 0 ? '-' : '+'; };
    return std::to_string(cell->GetDimension()) + " of " + std::to_string(isOfFeature ? found->second.number : 0) +
           " at " + sign(at.x - middle.x) + sign(at.y - middle.y) + std::to_string(static_cast<int>(level));
  }

 private:
  enum Kind { Hole, Boss, Pocket };
  struct Feature {
    QORISpecObject_var object;
    Kind kind = Hole;
    int number = 0;
    double size = 0, x = 0;
  };

  int Pick(int count) { return static_cast<int>(random_() % count); }
  static QORMathPoint MiddleOf(int place, const Feature& feature) {
    return {(place % columns + 0.5) * pitch + feature.x, (place / columns + 0.5) * pitch, 0};
  }
  void SetPlate() {
    const double depth = rows * pitch;
    const std::vector<double> profile{0, 0, 1, width_, 0, 1, width_, depth, 1, 0, depth};
    if (!plate_) plate_ = QORPartBuilder::AddPad(tool_, QORMathPlane(), {0, 0, 1, 1, 0, 1, 1, 1}, height_);
    QORFields(plate_).SetReals("Profile", profile);
    QORFields(plate_).SetReal("Size", height_);
  }
  void Write(int place, Feature& feature) const {
    if (!feature.number) return;
    const QORMathPoint middle = MiddleOf(place, feature);
    const double half = feature.size / 2, x = middle.x, y = middle.y;
    if (feature.kind == Hole) {
      if (!feature.object) feature.object = QORPartBuilder::AddHole(tool_, {x, y, height_}, {0, 0, -1}, 1, height_);
      QORFields(feature.object).SetReals("Origin", {x, y, height_});
      QORFields(feature.object).SetReal("Diameter", feature.size);
      QORFields(feature.object).SetReal("Depth", height_);
      return;
    }
    const bool cuts = feature.kind == Pocket;
    if (!feature.object) feature.object = QORPartBuilder::AddPad(tool_, QORMathPlane(), {5, 0, 0, 1}, 1, cuts);
    const std::vector<double> square{x - half, y - half, 1, x + half, y - half, 1,
                                     x + half, y + half, 1, x - half, y + half};
    QORFields(feature.object).SetReals("Profile", cuts ? square : std::vector<double>{5, x, y, half});
    QORFields(feature.object).SetReals("Plane", {0, 0, height_ - 4, 1, 0, 0, 0, 1, 0});
    QORFields(feature.object).SetReal("Size", cuts ? 4 : 9);
  }

  std::mt19937 random_;
  QORDocument* document_ = QORPartBuilder::CreatePart("Random");
  QORISpecObject_var tool_ = QORPartBuilder::GetTool(document_), plate_;
  std::map<int, Feature> features_;
  int lastNumber_ = 0;
  double width_ = columns * pitch, height_ = 10;
};

// Where the cell of the item lies; of a silhouette, where it runs.
std::string NameOf(const Part& part, const QORIDrawItem_var& item, const QORMathPlane& plane) {
  if (const QORVertex_var vertex = item->GetVertex()) return part.NameOf(vertex, vertex->GetPoint()->GetPoint());
  const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
  if (edges && !QORFields(item).GetInt("Side")) {
    const QOREdge_var edge = (*edges)[1];
    const QORCurve_var curve = edge->GetTrimmedCurve();
    if (const QORCircle_var circle = curve) return part.NameOf(edge, circle->GetCenter());
    return part.NameOf(edge, curve->EvalPoint(0.5 * (curve->GetLimits().GetLow() + curve->GetLimits().GetHigh())));
  }
  QORListPtrQORFace faces;
  item->GetFaces(faces);
  const QORCylinder_var cylinder = faces[1]->GetSurface();
  const QORPCurve_var line = item->GetGeometry();
  const QORMathPoint2D seen = line->EvalUV(0.5 * (line->GetLimits().GetLow() + line->GetLimits().GetHigh()));
  QORMathPoint at = plane.EvalPoint(seen.x, seen.y);
  at.y = cylinder->GetAxis().GetOrigin().y;
  return "silhouette " + part.NameOf(faces[1], at);
}

}  // namespace

TEST(GeneratedView, FollowsEveryCellThroughRandomEdits) {
  constexpr int parts = 3, edits = 12;
  for (unsigned seed = 1; seed <= parts; ++seed) {
    Part part(seed);
    for (int i = 0; i < 5; ++i) part.Edit();
    const Sheet sheet;
    const struct {
      QORMathPlane plane;
      QORIView_var view;
    } views[] = {{Sheet::Top(), sheet.Show(part.GetRoot(), Sheet::Top())},
                 {Sheet::Front(), sheet.Show(part.GetRoot(), Sheet::Front())}};
    std::map<std::string, QORISpecObject_var> known[2];
    for (int i = 0; i <= edits; ++i) {
      for (int v = 0; v < 2; ++v) {
        std::map<std::string, QORISpecObject_var> present;
        for (const QORIDrawItem_var& item : Sheet::ItemsOf(views[v].view)) {
          const std::string name = NameOf(part, item, views[v].plane);
          ASSERT_TRUE(present.emplace(name, item).second) << "two items for " << name;
        }
        for (const auto& [name, item] : known[v]) {
          const auto now = present.find(name);
          const bool isRight = now == present.end() ? Sheet::IsGone(item) : now->second == item;
          ASSERT_TRUE(isRight) << name << " in part " << seed << " after edit " << i;
        }
        known[v] = std::move(present);
      }
      part.Edit();
      for (const auto& each : views) ASSERT_EQ(Sheet::Update(each.view), 0);
    }
  }
}
