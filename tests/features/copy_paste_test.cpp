// What is copied along, what the copies point at, and what becomes of those that cannot live where they are pasted.
#include "host/features/copy_paste.h"

#include "host/features/undo.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "scene.h"

// Goes into the "_FtrList" of what it is pasted onto; refuses to live in a detail.
class TestPasted : public QORImplements<QORIDrwElement> {
  QOR_CLASS(TestPasted, QORIDrwElement, QORInterfaceExtension, "TestCopied")
 public:
  void AdjustForPaste(QORISpecObject_var& target) override {
    // Throws before Append, so a refused copy never gets into the list.
    // LeavesOutWhatCannotLiveThere looks for this very text in the log.
    if (target->GetType() == "Detail") QORError::Throw(new QORError("not in a detail"), __FILE__, __LINE__);
    QORIDescendants_var(target)->Append(this);
  }
  // Names no pointed elements. The references are led to the copies all the same, as
  // RemapsReferencesToWhatWasCopiedToo checks.
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override {
    return E_NOTIMPL;
  }
  HRESULT SetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override {
    return E_NOTIMPL;
  }
};
QOR_BOA(TestPasted, QORIDrwElement)

// Can be copied, but not finished in a drawing.
class TestUnfinished : public ObjectCCP_SPEC {
  QOR_CLASS(TestUnfinished, ObjectCCP_SPEC, QORCodeExtension, "TestUnfinishedCopy")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    // Fails only when there are targets, so that copying to the clipboard succeeds and the error
    // comes up while pasting.
    if (targets) QORError::Throw(new QORError("can't be finished"), __FILE__, __LINE__);
    return ObjectCCP_SPEC::Update(copies, format, targets);
  }
};
QOR_TIE(TestUnfinished, QORICutAndPastable)

class CopyPasteTest : public FeatureTest {
 protected:
  CopyPasteTest() { QORFeatureCatalog::AddType("TestCopied", "Feature", "Parts:c[], Links:r[], JeleYqElt:x*"); }

  static QORISpecObject_var Linked(const QORISpecObject_var& feature, int position) {
    return feature->GetAttribute("Links")->GetSpecObject(position);
  }
  // Made before the body of the constructor runs, so it cannot be of the type that is declared
  // there.
  const QORISpecObject_var view = Create("View");
};

TEST_F(CopyPasteTest, RemapsReferencesToWhatWasCopiedToo) {
  const QORISpecObject_var first = Create("TestCopied"), second = Create("TestCopied"), part = Create("DrwSubText"),
                           outside = Create("TestCopied");
  first->GetAttribute("Parts")->SetSpecObject(part);
  // The order matters: the checks below go by position, with 1 for second, 2 for part, 3 for
  // outside and 4 for first itself.
  for (const QORISpecObject_var& target : {second, part, outside, first})
    first->GetAttribute("Links")->SetSpecObject(target);
  first->GetAttribute("JeleYqElt")->SetLinkable(QORILinkableObject_var(outside));
  CORBAAny value;
  value.Set(7);
  QORIProperty_var(first)->SetProperty("Property", value);

  ASSERT_EQ(QORClipboard::Copy({first, second}), S_OK);
  QORDeleteFeature(second);  // the clipboard has its own
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(view);
  ASSERT_EQ(pasted.Size(), 2);
  // The result counts from 1 and follows the order of copying, so pasted[1] stems from first and
  // pasted[2] from second.
  const QORISpecObject_var copy = pasted[1];
  EXPECT_NE(copy, first);
  EXPECT_EQ(copy->GetFather(), view);
  // The link leads to the copy of second, although second itself has been deleted since.
  EXPECT_EQ(Linked(copy, 1), pasted[2]);
  const QORISpecObject_var partCopy = copy->GetAttribute("Parts")->GetSpecObject(1);
  EXPECT_EQ(Linked(copy, 2), partCopy);
  EXPECT_NE(partCopy, part);
  EXPECT_EQ(partCopy->GetFather(), copy);
  EXPECT_EQ(Linked(copy, 3), outside) << "stayed behind";
  EXPECT_EQ(Linked(copy, 4), copy);
  // Pointed at outside too, but unlike the third of the Links it arrives without a value.
  EXPECT_FALSE(copy->GetAttribute("JeleYqElt")->IsValued());
  EXPECT_EQ(QORIProperty_var(copy)->GetProperty("Property", value), S_OK);
  EXPECT_FALSE(UpToDate(copy));
}

TEST_F(CopyPasteTest, CopiesAPartWithItsOwnerOnlyOnce) {
  const QORISpecObject_var owner = Create("TestCopied"), part = Create("TestCopied");
  owner->GetAttribute("Parts")->SetSpecObject(part);
  // The part is named before its owner, so the copy must notice what the owner brings along
  // whatever the order.
  ASSERT_EQ(QORClipboard::Copy({part, owner}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(view);
  ASSERT_EQ(pasted.Size(), 1) << "the part came with its owner";
  EXPECT_EQ(QORISpecObject_var(pasted[1])->GetAttribute("Parts")->GetListSize(), 1);
}

TEST_F(CopyPasteTest, LeavesOutWhatCannotLiveThere) {
  const QORISpecObject_var first = Create("TestCopied"), other = Create("DrwSubText");
  ASSERT_EQ(QORClipboard::Copy({first, other}), S_OK);
  const QORISpecObject_var detail = Create("Detail");
  QORLog::Clear();
  QORListValQORBaseUnknown_var before, after;
  // The detail is already there at this point and does not count as growth.
  container->ListMembers("", before);
  EXPECT_EQ(QORClipboard::Paste(detail).Size(), 1);
  container->ListMembers("", after);
  // Grows by one, for the DrwSubText. The refused copy must not stay behind as a member that
  // nothing holds.
  EXPECT_EQ(after.Size(), before.Size() + 1);
  EXPECT_EQ(QORLog::Lines("shown"), std::vector<std::string>{"not in a detail"});
}

TEST_F(CopyPasteTest, CutAndPasteCanBeUndone) {
  const QORISpecObject_var feature = Create("TestCopied");
  // Cut and paste share one entry, so a single Undo must bring the feature back, void the pasted
  // copy and empty the list of the view.
  QORUndoManager::Begin();
  EXPECT_EQ(QORClipboard::Cut({feature}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(view);
  QORUndoManager::Commit();
  EXPECT_TRUE(feature->IsNull());
  QORUndoManager::Undo();
  EXPECT_FALSE(feature->IsNull());
  EXPECT_TRUE(pasted[1]->IsNull());
  EXPECT_EQ(view->GetAttribute("_FtrList")->GetListSize(), 0);
  QORUndoManager::Redo();
  // Redo revives the same object instead of making another, so the handle from the first paste is
  // good again.
  EXPECT_EQ(view->GetAttribute("_FtrList")->GetSpecObject(1), pasted[1]);
}

TEST_F(CopyPasteTest, NamesTheFormatAfterTheContainers) {
  const QORISpecObject_var feature = Create("TestCopied");
  const QORFormat* native = QORDbiCCPToolbox::GetContainerNativeFormat(container);
  EXPECT_EQ(native, QORFormat::GetRegisteredFormat("QORDrwCont"));
  EXPECT_EQ(QORDbiCCPToolbox::IsFormatNative(feature, native), S_OK);
  // Made on the spot and for another container. A foreign format is answered with S_FALSE, which
  // is not an error.
  const QORFormat part("QORPrtCont");
  EXPECT_EQ(QORDbiCCPToolbox::IsFormatNative(feature, &part), S_FALSE);
  EXPECT_FALSE(QORFormat::GetRegisteredFormat("QORNothing"));
}

TEST_F(CopyPasteTest, FindsTheFirstElementOfAPathThatAnswers) {
  const QORISpecObject_var feature = Create("TestCopied");
  QORIDescendants_var(view)->Append(feature);
  const QORPathElement_var path = QORIPathAccess_var(feature)->GetPath();
  int count = 0;
  path->GetCount(&count);
  // Two elements, the feature and the view that holds it.
  EXPECT_EQ(count, 2);
  QORIDescendants_var found;
  const auto out = found.ReceiveAny();
  // Search writes the interface it finds through out.object into found. The feature does not offer
  // this one, so the answer comes from the view.
  EXPECT_EQ(path->Search(out.iid, out.object), S_OK);
  EXPECT_EQ(found, view);
  QORIDrwUndoRedo_var none;
  const auto nothing = none.ReceiveAny();
  EXPECT_EQ(path->Search(nothing.iid, nothing.object), E_FAIL);
}

TEST_F(CopyPasteTest, PastesEverythingOrNothing) {
  QORFeatureCatalog::AddType("TestUnfinishedCopy", "Feature", "");
  ASSERT_EQ(QORClipboard::Copy({Create("TestCopied"), Create("TestUnfinishedCopy")}), S_OK);
  QORListValQORBaseUnknown_var before, after;
  container->ListMembers("", before);
  // Unlike a refusal in AdjustForPaste, which leaves out one element, an error in Update reaches
  // the caller and takes back the whole paste, including the TestCopied that could have stayed.
  EXPECT_THROW(QORClipboard::Paste(view), QORError::ThrowSmartPtr);
  container->ListMembers("", after);
  EXPECT_EQ(after.Size(), before.Size());
}
