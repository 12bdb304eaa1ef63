// The rules by which dimensions, dimension systems and broken annotations are copied, on a kind of note that follows
// them.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/features/feature_types.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnBasicCCPAdapter.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwElementCCP.h"
#include "tests/scene.h"

// The variable is there for its initialiser, which runs before main starts the tests. The fixture
// adds a TestNote as soon as it is constructed, so the type must be known by then.
static const bool typesAreKnown = [] {
  QORFeatureCatalog::AddType("TestNote", "DrwSimpleText", "Replacement:r");
  QORFeatureCatalog::AddType("TestStream", "Feature", "");
  QORFeatureCatalog::AddType("TestElement", "Feature", "Pointed:r[], Others:r[]");
  return true;
}();

// Isolated, it loses its tie.
class TestNoteCCP : public QORDrwAnnotationCCPAdapter {
  QOR_CLASS(TestNoteCCP, QORICutAndPastable, QORInterfaceExtension, "TestNote")
 public:
  // Without a replacement it returns 1 and leaves the list as it was. With one it returns 0 and
  // lists the note, then the replacement; LetOthersBeCopiedInPlace shows that the boundary then
  // holds the replacement alone.
  int GetObjectsToExtract(QORListValQORBaseUnknown_var& objects, const QORFormat*) const override {
    const QORISpecObject_var note = GetImpl();
    const QORISpecObject_var replacement = note->GetAttribute("Replacement")->GetSpecObject();
    if (!replacement) return 1;
    objects.Append(note);
    objects.Append(replacement);
    return 0;
  }
  // Setting a null handle as the associative position removes the tie.
  HRESULT DoIsolate() override {
    QORIDrwAssociativePosition_var none;
    return QORIDrwAnnotation_var(GetImpl())->SetAssociativePosition(none);
  }
  unsigned char MayBePastedHere(const QORFormat*) override { return mayBePasted; }
  // Shared by all instances, because tests don't hold the adapter that a paste uses. A test that
  // sets it to false must set it back, or later pastes of a TestNote in the same run are dropped.
  inline static bool mayBePasted = true;
};
QOR_BOA(TestNoteCCP, QORICutAndPastable)

class TestStreamCCP : public QORAnnBasicCCPAdapter {
  QOR_CLASS(TestStreamCCP, QORICutAndPastable, QORInterfaceExtension, "TestStream")
 public:
  // Notes for each call whether the data was in the clipboard, in the order of the calls.
  void DoAfterUpdate(bool inClipboard) override { updates.push_back(inClipboard); }
  // Shared and only ever added to here, so a test clears it before it counts.
  inline static std::vector<bool> updates;
};
QOR_BOA(TestStreamCCP, QORICutAndPastable)

class TestElementCCP : public QORDrwElementCCP {
  // Overrides nothing, so the rules under test are those of QORDrwElementCCP itself. They learn
  // about connectors from TestPointingElement, which extends the same type.
  QOR_CLASS(TestElementCCP, QORICutAndPastable, QORInterfaceExtension, "TestElement")
};
QOR_BOA(TestElementCCP, QORICutAndPastable)

class TestPointingElement : public QORImplements<QORIDrwElement> {
  QOR_CLASS(TestPointingElement, QORIDrwElement, QORInterfaceExtension, "TestElement")
 public:
  void AdjustForPaste(QORISpecObject_var&) override {}
  // Fills the two lists from the attributes "Pointed" and "Others". It appends without clearing,
  // and the attribute lists count from 1.
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& elements, QORListValQORBaseUnknown_var& others) override {
    const QORISpecObject_var element = GetImpl();
    const auto append = [&element](const char* name, QORListValQORBaseUnknown_var& to) {
      const QORISpecAttribute_var links = element->GetAttribute(name);
      for (int i = 1; i <= links->GetListSize(); ++i) to.Append(links->GetSpecObject(i));
    };
    append("Pointed", elements);
    append("Others", others);
    return S_OK;
  }
  HRESULT SetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override {
    return E_NOTIMPL;
  }
};
QOR_BOA(TestPointingElement, QORIDrwElement)

namespace {

class CopyRulesTest : public testing::Test {
 protected:
  // Copies the objects into the view of the other drawing, as if they came from another kind of container.
  QORListValQORBaseUnknown_var PasteAs(const char* name, const QORListValQORBaseUnknown_var& objects) const {
    const QORFormat format(name);
    // The target is given as the path to the other view, not as the view itself.
    QORListValQORBaseUnknown_var boundary, targets{QORIPathAccess_var(other.view)->GetPath()}, copies;
    const QORICutAndPastable_var from = scene.GetContainer(), to = other.GetContainer();
    // The boundary goes straight from one container to the other, without the clipboard, so the
    // caller can choose any format name.
    from->BoundaryExtract(boundary, &objects, &format);
    for (const QORBaseUnknown_var& path : to->Paste(boundary, &targets, &format)) {
      const auto& elements = QORCast<QORPathElement>(path)->GetElements();
      // Paste returns paths. The copy is the last element of its path, and lists count from 1, so
      // its index is the size.
      copies.Append(elements[elements.Size()]);
    }
    return copies;
  }
  QORListValQORBaseUnknown_var BoundaryOf(const QORISpecObject_var& object, const char* format) const {
    QORListValQORBaseUnknown_var boundary;
    const QORFormat named(format);
    // Asks the object's own rules instead of the container's, with null for the list of objects.
    QORICutAndPastable_var(object)->BoundaryExtract(boundary, nullptr, &named);
    return boundary;
  }
  static QORBaseUnknown_var TieOf(const QORBaseUnknown_var& annotation) {
    QORIDrwAssociativePosition_var position;
    QORIDrwAnnotation_var(annotation)->GetAssociativePosition(position);
    // Null stands for an annotation without a tie, so tests can compare the result directly.
    return position ? position->GetReferenceElement() : nullptr;
  }
  void Tie(const QORBaseUnknown_var& element) const {
    QORIDrwAnnotation_var(note)->SetAssociativePosition(element, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
  }

  // The first scene is the source of copies, the second the drawing they are pasted into.
  Scene scene, other;
  QORISpecObject_var note = scene.Add("TestNote");
};

TEST_F(CopyRulesTest, AcceptTheirOwnFormatAndThoseBetweenKindsOfContainers) {
  const QORISpecObject_var stream = QORFeatureCatalog::Create("TestStream", scene.GetContainer());
  const struct {
    const char* format;
    bool isAccepted;
  } cases[] = {{"QORDrwCont", true},      {"QORZphDrwCont", true}, {"QORDrwZphCont", true}, {"QORQVDDrwCont", true},
               {"QOR3Dto2DLeader", true}, {"QORPrtCont", false},   {"QORZphCont", false}};
  for (const auto& [name, isAccepted] : cases)
    for (const QORISpecObject_var& object : {note, stream}) {
      const QORFormat format(name);
      const QORICutAndPastable_var rules = object;
      QORListValQORBaseUnknown_var boundary;
      QORBaseUnknown_Associations copies(other.GetContainer());
      // The result is compared with a bool, so it must be exactly 1 when accepted and 0 when
      // refused.
      EXPECT_EQ(rules->BoundaryExtract(boundary, nullptr, &format), isAccepted) << name;
      EXPECT_EQ(rules->BoundaryRemove(boundary, nullptr, &format), isAccepted) << name;
      EXPECT_EQ(rules->Create(copies, &format), isAccepted) << name;
      // LocateSource gives 0 for an object that has no copy. A refused Create must therefore not
      // have entered one.
      EXPECT_EQ(copies.LocateSource(object) != 0, isAccepted) << name;
    }
  QORListValQORBaseUnknown_var boundary;
  EXPECT_EQ(QORICutAndPastable_var(note)->BoundaryExtract(boundary, nullptr, nullptr), 0) << "without a format";
}

TEST_F(CopyRulesTest, CopyTheElementsThatAnAnnotationIsTiedTo) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  Tie(line);
  const QORISpecObject_var second = scene.Add("TestNote");
  QORIDrwAnnotation_var(second)->SetAssociativePosition(line, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
  // The copies come in the order note, line, second note. The line is reached through both ties,
  // yet there are 3 copies, not 4, and both notes must be tied to the copied line rather than to
  // the original.
  const QORListValQORBaseUnknown_var copies = PasteAs("QORDrwCont", {note, second});
  ASSERT_EQ(copies.Size(), 3) << "the line only once";
  EXPECT_EQ(TieOf(copies[1]), copies[2]);
  EXPECT_EQ(TieOf(copies[3]), copies[2]);
}

TEST_F(CopyRulesTest, IsolateWhatComesFromAnotherKindOfContainer) {
  Tie(scene.Line({0, 0}, {10, 0}));
  // With "QORDrwCont" the line would come along, as in the test before. This format leaves it
  // behind, and DoIsolate then clears the tie of the copied note.
  const QORListValQORBaseUnknown_var copies = PasteAs("QORQVDDrwCont", {note});
  ASSERT_EQ(copies.Size(), 1) << "alone";
  QORIDrwAssociativePosition_var position;
  QORIDrwAnnotation_var(copies[1])->GetAssociativePosition(position);
  EXPECT_FALSE(position);
}

TEST_F(CopyRulesTest, LetOthersBeCopiedInPlace) {
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  note->GetAttribute("Replacement")->SetSpecObject(line);
  // This format is refused for a note without a replacement, as the first test shows. With one,
  // the line is extracted in the note's stead.
  const QORListValQORBaseUnknown_var boundary = BoundaryOf(note, "QORPrtCont");
  ASSERT_EQ(boundary.Size(), 1);
  EXPECT_EQ(boundary[1], line);
}

TEST_F(CopyRulesTest, DropCopiesThatMayNotBeThere) {
  TestNoteCCP::mayBePasted = false;
  EXPECT_EQ(PasteAs("QORDrwCont", {note}).Size(), 0);
  TestNoteCCP::mayBePasted = true;
  QORListValQORBaseUnknown_var left;
  // An empty result of Paste isn't enough: the copy is made before it is dropped, so the container
  // is searched for one left behind.
  other.GetContainer()->ListMembers("QORIDrwAnnotation", left);
  EXPECT_EQ(left.Size(), 0);
}

TEST_F(CopyRulesTest, KeepTheOriginOnlyWithTheViewThatItTells) {
  QORIOwner_var(note)->SetOwner(u"AnnotFromQVDView");
  const auto originOf = [](const QORBaseUnknown_var& annotation) {
    QORUnicodeString owner;
    QORIOwner_var(annotation)->GetOwner(owner);
    return owner;
  };
  // Pasted alone, the note is no longer in the view that its origin tells of, so the origin is
  // dropped.
  EXPECT_EQ(originOf(PasteAs("QORDrwCont", {note})[1]), "");

  // Here the view is copied and brings the note with it, so the origin still holds. The note is
  // looked up in the view's annotation holder, since the paste returns only the view.
  const QORIView_var view = PasteAs("QORDrwCont", {scene.view})[1];
  QORListValQORBaseUnknown_var notes;
  view->GetAnnotationHolder()->ListMembers("QORIOwner", notes);
  ASSERT_EQ(notes.Size(), 1);
  EXPECT_EQ(originOf(notes[1]), "AnnotFromQVDView");
}

TEST_F(CopyRulesTest, TurnLeadersInSpaceIntoLeadersOfTheDrawing) {
  QORDocument* document = QORDocument::Create("QORPart", "part");
  const auto part = QORIContainer_var::Adopt(new QORFeatureContainer("QORPrtCont", document));
  document->AddContainer(part);
  // The plane's origin is (0, 0, 7), its first axis is y and its second is z. A point (x, y, z) in
  // space thus becomes (y, z - 7) in the drawing, and x is lost.
  const QORMathPlane plane({0, 0, 7}, {0, 1, 0}, {0, 0, 1});
  const QORIView_var view = QORDrawingServices::New3DView(part, plane);
  const QORISpecObject_var inSpace = QORFeatureCatalog::Create("TestNote", part);
  view->AddElement(inSpace);
  ASSERT_EQ(QORIAnn3DPosition_var(inSpace)->Set(plane, 0), S_OK);
  for (int i = 1; i <= 3; ++i) {
    QORIAnn3DLeader_var leader;
    // Starts leader i at (50, i, 7), which is (i, 0) in the plane. The second point (50, 20, 27)
    // becomes (20, 27 - 7) = (20, 20).
    ASSERT_EQ(QORIAnnEltWith3DLeader_var(inSpace)->Add3DLeader(1, 50, i, 7, leader, SymCross), S_OK);
    leader->SetPoint(1, 50, 20, 27);
  }

  const QORListValQORBaseUnknown_var copies = PasteAs("QOR3Dto2DLeader", {inSpace});
  ASSERT_EQ(copies.Size(), 1);
  // The copy must have exchanged its leaders in space for flat ones, not kept both. The last check
  // of this test makes sure that the original keeps its three.
  EXPECT_EQ(QORIAnnEltWith3DLeader_var(copies[1])->GetNb3DLeader(), 0);
  const QORIDrwEltWithLeader_var leaders = copies[1];
  ASSERT_EQ(leaders->GetNbLeader(), 3);
  for (int i = 1; i <= 3; ++i) {
    const QORIDrwLeader_var leader = leaders->GetLeader(i);
    ASSERT_EQ(leader->GetNbPoint(), 2);
    EXPECT_EQ(leader->GetPoint(1), QORMathPoint2D(20, 20)) << "the last point comes first";
    EXPECT_EQ(leader->GetPoint(2), QORMathPoint2D(i, 0));
    EXPECT_EQ(leader->GetSymbol(), SymCross);
  }
  EXPECT_EQ(QORIAnnEltWith3DLeader_var(inSpace)->GetNb3DLeader(), 3);
}

TEST_F(CopyRulesTest, FinishDataAfterEachCopy) {
  const QORISpecObject_var stream = QORFeatureCatalog::Create("TestStream", scene.GetContainer());
  // The list is shared by the whole run, so calls from other tests would otherwise be counted too.
  TestStreamCCP::updates.clear();
  ASSERT_EQ(QORClipboard::Copy({stream}), S_OK);
  QORClipboard::Paste(other.GetContainer());
  // True for the copy into the clipboard, then false for the one pasted into the container.
  // PasteAs would skip the first.
  EXPECT_EQ(TestStreamCCP::updates, (std::vector<bool>{true, false}));
}

// A connector is told by its attributes: "_LinkStack" a technological link, "YqToXqDimGeom" numbers, none a cell.
TEST_F(CopyRulesTest, LeaveElementsBehindWhoseConnectorsAreOfBothKinds) {
  const struct {
    std::vector<const char*> connectors;
    // An element and one other make 2, and two connectors make 4. Links and numbers go together,
    // and so do two cells, but a cell beside the others gives 0: not even the element is
    // extracted.
    int boundary;  // of the element, its connectors and one other element
  } cases[] = {{{}, 2}, {{"_LinkStack", "YqToXqDimGeom"}, 4}, {{"", ""}, 4}, {{"_LinkStack", "YqToXqDimGeom", ""}, 0}};
  for (const auto& [connectors, size] : cases) {
    const QORISpecObject_var element = QORFeatureCatalog::Create("TestElement", scene.GetContainer());
    element->GetAttribute("Others")->SetSpecObject(scene.Line({0, 0}, {1, 0}));
    for (const char* attribute : connectors) {
      const QORISpecObject_var connector = QORFeatureCatalog::Create("DrwConnector", scene.GetContainer());
      // A connector that gets neither attribute counts as a cell.
      if (*attribute) connector->AddAttribute(attribute, tk_integer, sp_NEUTRAL);
      // "Pointed" is a list, so each call adds a connector instead of replacing the one before;
      // the expected sizes rely on it.
      element->GetAttribute("Pointed")->SetSpecObject(connector);
    }
    EXPECT_EQ(BoundaryOf(element, "QORDrwCont").Size(), size);
    // For this format the kinds of connectors don't matter: even the mixed case, refused above,
    // gives the element alone.
    EXPECT_EQ(BoundaryOf(element, "QORZphDrwCont").Size(), 1) << "nothing comes along from a layout";
  }
}

}  // namespace
