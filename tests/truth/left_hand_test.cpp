// Random parts, exchanged for their mirror images and back: nothing that a drawing says of them changes.
#include <gtest/gtest.h>

#include "host/features/undo.h"
#include "tests/creation/part_scene.h"
#include "tests/truth/designer.h"

namespace {

// One of the axes counts the other way. The image of a pad is made from its own profile, or from the mirrored one.
struct Mirror {
  Vector operator()(Vector v) const {
    (axis == 0 ? v.x : axis == 1 ? v.y : v.z) *= -1;
    return v;
  }
  Feature operator()(Feature feature) const {
    const Frame& frame = feature.frame;
    const Point at = Point() + (*this)(frame.origin - Point());
    const Vector u = (*this)(frame.u), v = (*this)(frame.v);
    if (feature.kind == Feature::Hole) {
      feature.frame = {at, v, u};
    } else if (feature.kind == Feature::Shaft || !hasMirroredProfile) {
      feature.frame = {at, u, v};
      if (feature.kind == Feature::Pad) feature.size *= -1;
    } else {
      feature.frame = {at, -u, v};
      std::vector<double>& p = feature.profile;
      if (feature.IsRound()) {
        p[1] *= -1;
        return feature;
      }
      p[0] *= -1;
      for (std::size_t i = 2; i < p.size(); i += 2) {
        const bool isArc = p[i] != 1;
        p[++i] *= -1;
        if (isArc) p[i += 2] *= -1;
      }
    }
    return feature;
  }
  int axis;
  bool hasMirroredProfile;
};

// Null: they make no body.
QORISpecObject_var MakePart(const std::vector<Feature>& features) {
  QORDocument* const document = QORPartBuilder::CreatePart("Part");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  for (const auto& [number, kind, cuts, frame, profile, size, items] : features) {
    if (kind == Feature::Hole) {
      const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, frame.origin, frame.n, profile[0], size);
      QORFields(hole).SetReal("Counterbore", profile[1]);
      continue;
    }
    QORRawColldouble numbers;
    for (const double each : profile) numbers.Append(each);
    (kind == Feature::Pad ? QORPartBuilder::AddPad : QORPartBuilder::AddShaft)(tool, frame, numbers, size, cuts);
  }
  return QORIGeometricalElement_var(tool)->GetBody() ? QORPartBuilder::GetRoot(document) : nullptr;
}

// Round legs, each from the end of the one before it.
std::vector<Feature> DrawTube(Designer& designer) {
  std::vector<Feature> legs;
  const bool isFlat = designer.Chance(0.4);
  const double radius = designer.Between(3, 8);
  Point at;
  Vector along(1, 0, 0);
  for (int number = 1, count = 3 + designer.Pick(4); number <= count; ++number) {
    const double length = designer.Between(50, 150);
    const Vector across = Cross(along, {0.1, 0.2, 1});
    legs.push_back(
        {number, Feature::Pad, false, Frame(at, across, Cross(along, across)), {5, 0, 0, radius}, length, {}});
    at += length * along;
    Vector next;
    do {
      next = {designer.Between(-1, 1), designer.Between(-1, 1), isFlat ? 0 : designer.Between(-1, 1)};
    } while (next.Norm() < 0.2 || std::abs(next * along) > 0.9 * next.Norm());
    along = next / next.Norm();
  }
  return legs;
}

class LeftHandPart {
 public:
  enum Kind { AnyPart, BentTube };
  LeftHandPart(int day, Kind kind) : kind_(kind), designer_(static_cast<unsigned>(day)) {}

  // How many values were compared.
  int Play() {
    const std::vector<Feature> features = kind_ == BentTube ? DrawTube(designer_) : designer_.Draw();
    const Mirror mirror{designer_.Pick(3), designer_.Chance(0.5)};
    std::vector<Feature> mirrored;
    for (const Feature& feature : features) mirrored.push_back(mirror(feature));
    const QORISpecObject_var right = MakePart(features), left = MakePart(mirrored);
    if (!right || !left) return 0;
    instance_ = QORProductBuilder::AddInstance(root_, QORILinkableObject_var(right)->GetDocument());
    for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Front(), Sheet::Side()}) Measure(sheet_.Show(root_, plane));
    QORUpdateContainer(sheet_.GetContainer());
    std::erase_if(dimensions_, [](const Dimension& each) { return !each.Reads(each.value); });

    Exchange(left, "left hand");
    Exchange(right, "right hand again");
    QORUndoManager::Begin();
    Exchange(left, "left hand again");
    QORUndoManager::Commit();
    QORDocument* const drawing = QORILinkableObject_var(sheet_.GetContainer())->GetDocument();
    drawing->Close();
    drawing->Load();
    Check("loaded");
    for (const auto& [go, when] : {std::pair(&QORUndoManager::Undo, "undone"), {&QORUndoManager::Redo, "redone"}}) {
      EXPECT_EQ(go(), S_OK);
      Check(when);
    }
    return compared_;
  }

 private:
  struct Dimension {
    bool IsMarked() const { return QORIDrwDimDimensionMdl_var(made)->IsImpossibleUpdateColor(nullptr); }
    bool Reads(double wanted) const { return !IsMarked() && std::abs(made->GetValue()->GetValue() - wanted) < 1e-5; }

    std::string what;
    QORIDrwDimDimension_var made;
    double value;
  };

  ItemPick Pick(const QORList<QORIDrawItem_var>& items) {
    const QORIDrawItem_var item = items[1 + designer_.Pick(items.Size())];
    QORMathPoint2D at;
    if (const IDMPoint2D_var point = item) {
      point->GetPointData(&at.x);
      return {item, at};
    }
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    const double place = designer_.Between(0.05, 0.95);
    if (drawn.GetGeometryType() == d2Line)
      at = drawn.GetStartPoint() + place * (drawn.GetEndPoint() - drawn.GetStartPoint());
    else if (!drawn.GetObject() || FAILED(drawn.GetPointAtAnnParam(place, at)))
      return {};
    return {item, at};
  }
  void Measure(const QORIView_var& view) {
    const auto items = Sheet::ItemsOf(view);
    for (int attempt = 0; attempt < 12; ++attempt) {
      const ItemPick first = Pick(items), second = Pick(items);
      const bool isAngle = designer_.Chance(kind_ == BentTube ? 1 : 0.3);
      if (!first.item || !second.item || first.item == second.item) continue;
      if (isAngle && (IDMPoint2D_var(first.item) || IDMPoint2D_var(second.item))) continue;
      const QORIDrwDimDimension_var made =
          CreateDimension(view, isAngle ? DrwDimAngle : DrwDimDistance, {first, second}, first.point);
      if (!made) continue;
      std::ostringstream what;
      what << (isAngle ? "angle" : "distance") << " from " << first.point.x << ' ' << first.point.y << " to "
           << second.point.x << ' ' << second.point.y;
      dimensions_.push_back({what.str(), made, made->GetValue()->GetValue()});
    }
  }
  void Exchange(const QORISpecObject_var& part, const char* when) {
    QORFields(instance_).SetObject("Reference", part);
    Check(when);
  }
  void Check(const char* when) {
    QORUpdateContainer(sheet_.GetContainer());
    for (const Dimension& each : dimensions_) {
      if (each.IsMarked()) continue;
      ++compared_;
      EXPECT_TRUE(each.Reads(each.value))
          << when << ", the " << each.what << " reads " << each.made->GetValue()->GetValue() << " for " << each.value;
    }
  }

  const Kind kind_;
  Designer designer_;
  const QORIProduct_var root_ = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORIProduct_var instance_;
  const Sheet sheet_;
  std::vector<Dimension> dimensions_;
  int compared_ = 0;
};

void PlayDays(LeftHandPart::Kind kind, int least) {
  int first = 1, last = 4, compared = 0;
  if (const char* days = std::getenv("DAYS")) {
    ASSERT_EQ(std::sscanf(days, "%d %d", &first, &last), 2) << "the first and the last day are wanted";
  }
  for (int day = first; day <= last; ++day) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    compared += LeftHandPart(day, kind).Play();
  }
  EXPECT_GT(compared, least * (last - first + 1));
}

TEST(RandomDrawing, SaysTheSameOfTheLeftHandPart) { PlayDays(LeftHandPart::AnyPart, 50); }
TEST(RandomDrawing, HasTheSameAnglesInTheLeftHandTube) { PlayDays(LeftHandPart::BentTube, 10); }

}  // namespace
