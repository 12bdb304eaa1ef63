// Dimensions leave the drawing as it is: whatever becomes of them, each element of it is still there, unchanged, and
// nothing of them stays behind.
#include <map>
#include <random>

#include "host/drawing/constraints.h"
#include "host/features/copy_paste.h"
#include "host/features/path_object.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "tests/creation/part_scene.h"

namespace {

// All features of a drawing with what they store, but not which others they hold.
class Features {
 public:
  explicit Features(const QORIContainer_var& container) {
    QORListValQORBaseUnknown_var members;
    container->ListMembers("QORISpecObject", members);
    for (const QORBaseUnknown_var& member : members) {
      const QORFeature& feature = *QORFeature::Of(member);
      if (feature.IsAKindOf("DrwStandard")) continue;  // is read when the first dimension needs it
      // Kind and number together are the key by which a feature is found again in a later
      // snapshot.
      Stored& stored = features_[std::string(feature.IsA()) + " " + std::to_string(feature.GetNumber())];
      // The values are copied, so a snapshot keeps what was stored when it was taken, whatever
      // happens to the features later.
      for (const QORFeatureAttribute& attribute : feature.GetAttributes())
        if (!attribute.Owns())
          stored[attribute.key->name->ConvertToChar()] = {attribute.values.begin(), attribute.values.end()};
    }
  }
  // A line for each that is gone or stores something else.
  std::string ListChanges(const Features& now) const {
    std::string text;
    for (const auto& [name, stored] : features_) {
      const auto found = now.features_.find(name);
      if (found == now.features_.end()) {
        text += "lost: " + name + "\n";
        continue;
      }
      // The attributes are taken from the later snapshot, so one that a feature has newly got is
      // reported as well.
      for (const auto& [attribute, values] : found->second)
        if (const auto before = stored.find(attribute); before == stored.end() || before->second != values)
          text += name + " has another " + attribute + "\n";
    }
    return text;
  }
  // Called on the earlier snapshot with the later one as argument, like ListChanges.
  std::string ListNew(const Features& now) const {
    std::string text;
    for (const auto& [name, stored] : now.features_)
      if (!features_.contains(name)) text += "left behind: " + name + "\n";
    return text;
  }

 private:
  using Stored = std::map<std::string, std::vector<QORFeatureValue>>;
  std::map<std::string, Stored> features_;
};

class LeftAlone : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  // The point lies on the element and is where a selection picks it.
  struct Element {
    QORBaseUnknown_var element;
    QORMathPoint2D point;
  };

  LeftAlone() {
    const QORI2DWFFactory_var factory = view;
    const auto line = [&](const QORMathPoint2D& start, const QORMathPoint2D& end) {
      const QORISpecObject_var made = factory->CreateLine(&start.x, &end.x);
      // Three tenths of the way keeps the pick away from both ends and from the middle: the first
      // line is picked at -20, 18.
      elements_.push_back({made, start + 0.3 * (end - start)});
      return made;
    };
    const auto circle = [&](const QORMathPoint2D& centre, double radius, double start, double end) {
      const QORISpecObject_var made = factory->CreateCircle(&centre.x, radius, start, end);
      // The angle of 0.5 also lies on the open arc, which runs from 0.3 to 4.
      elements_.push_back({made, centre + QORMathVector2D(radius * std::cos(0.5), radius * std::sin(0.5))});
    };
    const auto point = [&](const QORISpecObject_var& made, const QORMathPoint2D& place) {
      elements_.push_back({made, place});
    };
    line({-20, 0}, {-20, 60});
    line({-50, 10}, {-50, 40});
    const QORISpecObject_var slanted = line({-90, 0}, {-70, 50});
    line({-60, -30}, {-20, -30});
    circle({-120, 30}, 15, 0, 0);
    circle({-160, 30}, 12, 0.3, 4);
    const QORMathPoint2D free(-140, -20), start(-90, 0), middle(-80, 25);
    point(factory->CreatePoint(&free.x), free);
    // Both points lie on the slanted line, one at its end and one in its middle, so they depend on
    // another element of the drawing.
    point(factory->CreatePointOnCurve(slanted, &start.x), start);
    point(factory->CreatePointOnCurve(slanted, &middle.x), middle);
    const QORISpecObject_var axis = sheet.Add("DrwAxisLine");
    QORFields(axis).SetReals("Data", {-200, 0, -200, 60});
    point(axis, {-200, 20});
    // These belong to the plate that the view shows: its left, right and lower sides and the rims
    // of its holes, at 25 - 6 = 19 and 70 - 10 = 60.
    for (const QORMathPoint2D& place : {QORMathPoint2D(0, 20), {100, 20}, {50, 0}, {19, 30}, {60, 30}})
      point(FindItem(place), place);
  }

  // Gives 0 to count - 1, so count must be above 0. The order of the calls decides what a seed
  // leads to, and one call more or less changes all that follows.
  int Choose(int count) { return static_cast<int>(random_() % count); }
  const Element& Any() { return elements_[Choose(static_cast<int>(elements_.size()))]; }

  QORIDrwDimDimension_var CreateAny() {
    // Distances stand here three times to be chosen more often, in 3 of 11 cases.
    constexpr struct {
      QORDrwDimType kind;
      int count;
    } kinds[] = {{DrwDimDistance, 2},       {DrwDimDistance, 2},       {DrwDimDistance, 2}, {DrwDimDistanceMin, 2},
                 {DrwDimAngle, 2},          {DrwDimLength, 1},         {DrwDimRadius, 1},   {DrwDimDiameter, 1},
                 {DrwDimLengthCircular, 1}, {DrwDimDistanceOffset, 2}, {DrwDimChamfer, 2}};
    const auto& [kind, count] = kinds[Choose(std::size(kinds))];
    // The list of selections holds bare pointers, so this vector has to keep the picks alive until
    // the dimension is created.
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (int i = 0; i < count; ++i) {
      // The two picks are drawn independently and may be the same element. Such a pair may be
      // refused, and the caller has to expect a null result.
      const Element& each = Any();
      // Two of three picks mean the element itself, the third its axis.
      const QORAnnInfo info = Choose(3) ? AnnPickElement : AnnPickAxis;
      const QORIPathAccess_var access = each.element;
      const QORBaseUnknown_var path = access->GetPath(), picked = Choose(2) ? path : each.element;
      auto pick = std::make_unique<QORAnn3D2DSelection>(view, picked, nullptr, &each.point, info,
                                                        QORAnnConfiguration::AnnGvqConfig);
      QORAnn2DType type;
      pick->Compute2DType(type);
      selections.Append(pick.get());
      owner.push_back(std::move(pick));
    }
    const double place[] = {-40.0 + Choose(100), 70.0 + Choose(50)};
    return QORDrwDimFactory(view).CreateDrwDimension(kind, selections, place, DrwDimProjectedMeasure,
                                                     DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                     false);
  }

  // What the calls return is not looked at: a change may be refused, but it must not touch the
  // rest of the drawing.
  void ChangeAtRandom(const QORIDrwDimDimension_var& dimension) {
    const QORIDrwDimDimensionMdl_var model = dimension;
    switch (Choose(4)) {
      case 0:
        model->SetModesAndRecompute(DrwDimXMeasure, DrwDimXRep, nullptr);
        break;
      case 1:
        model->SetModesAndRecompute(DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr);
        break;
      case 2:
        model->Reroot({}, {Any().element, Any().element}, nullptr);
        break;
      default:
        // The dimension is constrained for a moment and ends as a measured one.
        for (const QORUnicodeString& mode : {QORCstVal_Mode_Constrained, QORCstVal_Mode_Measured})
          QORICst_var(dimension)->SetMode(mode);
    }
  }

  // The seed is the test's parameter, so a failing run can be repeated exactly.
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
  std::vector<Element> elements_;
};

TEST_P(LeftAlone, ByDimensions) {
  // What the update itself stores has to be in the first snapshot, or it would count as a change
  // made by a dimension.
  QORUpdateContainer(sheet.GetContainer());
  const Features before(sheet.GetContainer());
  int made = 0;
  for (int i = 0; i < 40; ++i) {
    SCOPED_TRACE(i);
    const QORIDrwDimDimension_var dimension = CreateAny();
    if (dimension) {
      ++made;
      // New features are not asked for here, since the dimension itself is one. They are looked
      // for once it is deleted.
      EXPECT_EQ(before.ListChanges(Features(sheet.GetContainer())), "") << "made";
      for (int k = Choose(4); k > 0; --k) {
        ChangeAtRandom(dimension);
        QORUpdateContainer(sheet.GetContainer());
        EXPECT_EQ(before.ListChanges(Features(sheet.GetContainer())), "") << "changed";
      }
      QORListValQORBaseUnknown_var copies;
      // About one in three is also copied. Otherwise copies stays empty and the loop below has
      // nothing to delete.
      if (Choose(3) == 0 && QORClipboard::Copy({dimension}) == S_OK) copies = QORClipboard::Paste(view);
      QORDeleteFeature(dimension);
      // A pasted object that is no dimension converts to null and is passed over.
      for (const QORIDrwDimDimension_var copy : copies)
        if (copy) QORDeleteFeature(copy);
    }
    const Features now(sheet.GetContainer());
    // This also runs after a refusal, which must leave nothing behind either. It stops at the
    // first difference, because that would turn up again in each later round.
    ASSERT_EQ(before.ListChanges(now) + before.ListNew(now), "") << (dimension ? "deleted" : "refused");
  }
  // Without this the test would also pass if nearly all dimensions were refused.
  EXPECT_GT(made, 10);
}
// The end of the range is not included, so the seeds are 1 to 4.
INSTANTIATE_TEST_SUITE_P(AtRandom, LeftAlone, testing::Range(1, 5));

}  // namespace
