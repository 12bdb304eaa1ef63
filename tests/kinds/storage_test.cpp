// Annotations that are copied, or closed and loaded, look as before.
#include "host/features/copy_paste.h"
#include "host/features/document.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "tests/kinds/annotation.h"

namespace {

// Builds one annotation of each of six kinds and checks that it looks the same after loading,
// after duplication into another drawing, and as an adjusted copy. Describe turns the drawn
// element into a string, so that two states, or an original and its copy, compare in one step. The
// tests rely on the constructor having built everything, since they describe the annotations
// before they do anything else.
class StorageTest : public KindsTest {
 protected:
  StorageTest() {
    for (const char* type : {"DrwSimpleText", "DrwBalloon", "DrwDatumFeature", "DrwDatumTarget", "DrwRough"}) {
      annotations.push_back(Make(type, {"1", "2", "", "", "", ""}));
      AddLeader(annotations.back(), 5, 5);
    }
    const QORISpecObject_var frame = scene.Add("DrwGDT");
    QORIDrwAnnotationComponent_var(frame)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));
    QORIDrwGDT_var(frame)->SetToleranceType(1, 4);
    QORIDrwGDT_var(frame)->SetTolerance(1, 0, "0.1", 0);
    annotations.push_back(frame);
    // Built last, so that the leaders added after Make are in the elements as well.
    for (const QORISpecObject_var& annotation : annotations) annotation->Build();
  }
  // Kind, words, place, boxes and leaders.
  static std::string Describe(const QORISpecObject_var& annotation) {
    const LegacyText* element = GetElement(annotation);
    // A missing element shows as a readable difference instead of a null access. Two annotations
    // without one would compare equal, which is why the tests also count elements or compare their
    // addresses.
    if (!element) return "not drawn";
    const std::vector<double> place = GetPlace(annotation);
    return testing::PrintToString(std::tuple(element->Kind(), Show(annotation), place, element->Boxes().size(),
                                             element->Leaders().size(), element->Roughness()));
  }

  std::vector<QORISpecObject_var> annotations;
};

TEST_F(StorageTest, AreTheSameAfterLoading) {
  // Strings hold no pointers into the document, so they stay valid when it closes.
  std::vector<std::string> before;
  for (const QORISpecObject_var& annotation : annotations) before.push_back(Describe(annotation));
  QORDocument* document = QORILinkableObject_var(scene.drawing)->GetDocument();
  document->Close();
  document->Load();
  for (std::size_t i = 0; i < annotations.size(); ++i) {
    // Looked at before Build, which could cover up a loss by drawing anew, and again after it.
    EXPECT_EQ(Describe(annotations[i]), before[i]);
    EXPECT_EQ(annotations[i]->Build(), 0);
    EXPECT_EQ(Describe(annotations[i]), before[i]) << "built anew";
  }
  // A Build that left the loaded element beside a new one would bring the count above six.
  EXPECT_EQ(CountElements(), static_cast<int>(annotations.size()));
}

TEST_F(StorageTest, AreCopiedWithAnElementOfTheirOwn) {
  const Scene other;
  // The duplicator belongs to the view of the other scene, and that decides which drawing receives
  // the copy.
  const QORIDftAnnotDuplicator_var duplicator = other.view;
  for (const QORISpecObject_var& annotation : annotations) {
    QORIDftAnnotation_var copy;
    ASSERT_EQ(duplicator->DuplicateAnnotation(annotation, copy.Receive(), nullptr), S_OK);
    const QORISpecObject_var feature = copy;
    feature->Build();
    EXPECT_EQ(Describe(feature), Describe(annotation));
    EXPECT_NE(GetElement(feature), GetElement(annotation));
    EXPECT_TRUE(QORILinkableObject_var(copy)->GetDocument() == QORILinkableObject_var(other.drawing)->GetDocument());
  }
  // The copies went to the other drawing, so the first one still counts six.
  EXPECT_EQ(CountElements(), static_cast<int>(annotations.size()));
}

TEST_F(StorageTest, AreDrawnAnewWhenTheyGiveUpTheElementOfAnother) {
  for (const QORISpecObject_var& annotation : annotations) {
    const std::string original = Describe(annotation);
    const QORISpecObject_var copy = annotation->InstanciateForCopy("", nullptr, "QORISpecObject");
    // The first round adjusts a fresh copy, the second one that already has its own element. Both
    // must succeed and leave the same look.
    for (const char* state : {"just copied", "up to date"}) {
      SCOPED_TRACE(original + state);
      EXPECT_EQ(QORTextBasicServices::AdjustForCopy(copy), S_OK);
      EXPECT_EQ(Describe(copy), original);
      EXPECT_NE(GetElement(copy), GetElement(annotation));
    }
    // When the copy gives up the element, the original must not lose it.
    EXPECT_EQ(Describe(annotation), original);
  }
}

}  // namespace
