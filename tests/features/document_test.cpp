// Documents that close and come back, and links between them.
#include "host/features/early_spec.h"
#include "host/features/events.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "scene.h"

namespace {

int left = 0;  // times that an element was told that its last link is gone

// Declared while the globals are set up, because the fixture makes features of this type in its
// member initializers, which run before the body of its constructor could declare anything.
const bool isDeclared = [] {
  QORFeatureCatalog::AddType("TestLinked", "Feature", "Links:x[], Link:x, Value:i");
  return true;
}();

}  // namespace

// An object of another folder, found again by its number in the document.
class TestElement : public QORImplements<QORILinkableObject> {
  QOR_CLASS(TestElement, QORBaseUnknown, QORImplementation)
 public:
  TestElement(QORDocument* document, std::string number) : document_(document), number_(std::move(number)) {}

  QORDocument* GetDocument() override { return document_; }
  QORIContainer_var GetContainer(const char*) override { return nullptr; }
  HRESULT GetLinkName(_SEQUENCE_octet& name, int) override {
    if (number_.empty()) return E_NOTIMPL;
    // The letter T must match the one given to AddNameResolver, since it selects the resolver that
    // turns the number back into an object.
    name = QORMakeLinkName(document_, 'T', number_);
    return S_OK;
  }
  void LastLinkGone(const QORISpecObject_var&) override { ++left; }

 private:
  QORDocument* document_;
  std::string number_;
};

// Follows the events of others, and the feature that it was made from. No annotation.
class TestFollower : public QORImplements<QORIDrwSubscriber, QORISpecSynchronize> {
  QOR_CLASS(TestFollower, QORBaseUnknown, QORCodeExtension, "TestLinked")
 public:
  HRESULT DoConnection() override {
    ++connections;
    return S_OK;
  }
  HRESULT RemoveConnection() override { return S_FALSE; }
  int IsConnected() override { return 0; }
  void OnEventCalled(const char*, void*, QORNotification*, void*, int) override {}
  // Differs from the S_OK given where there is nothing to follow, so a test can tell that this
  // class was asked.
  HRESULT Synchronize() override { return S_NOTAPPLIED; }

  // Static, as the objects are made anew whenever features come back. It outlives each test, so a
  // test must reset it before counting.
  inline static int connections = 0;
};
QOR_TIE(TestFollower, QORIDrwSubscriber, QORISpecSynchronize)

class DocumentTest : public FeatureTest {
 protected:
  // The counter is global and would otherwise carry over from the test before.
  DocumentTest() { left = 0; }

  static QORDocument* DocumentOf(const QORIContainer_var& container) {
    return QORILinkableObject_var(container)->GetDocument();
  }
  static void SetLink(const QORISpecObject_var& holder, const QORISpecObject_var& target) {
    holder->GetAttribute("Link")->SetSpecObject(target);
  }
  // Gives 0 if the link leaves its document and 1 if not, which includes a link that is not set.
  static HRESULT IsExternal(const QORISpecObject_var& feature) {
    const QORISpecAttrAccess_var access = feature;
    return QORSpecLinkServices::IsLinkExternal(access, access->GetAttrKey("Link"), 2);
  }

  // Members are initialised in the order of their declaration, so part has to stand before
  // partDocument and pad, which are made from it.
  const QORIContainer_var part = AddDocument("QORPart", "part");
  QORDocument* const partDocument = DocumentOf(part);
  const QORISpecObject_var pad = QORFeatureCatalog::Create("TestLinked", part, "Pad");
  const QORISpecObject_var user = Create("TestLinked", "user");
};

TEST_F(DocumentTest, AClosedDocumentReadsAsNothingUntilItIsLoaded) {
  SetLink(user, pad);
  pad->GetAttribute("Value")->SetInt(5);
  // Brings user up to date, so that the checks below can tell what closing and loading do to the
  // mark.
  user->Update(nullptr);
  const int stamp = pad->GetUpdateStamp();
  EXPECT_EQ(IsExternal(user), 0);
  EXPECT_EQ(IsExternal(pad), 1);

  partDocument->Close();
  EXPECT_TRUE(pad->IsNull());
  EXPECT_EQ(pad->GetUpdateStamp(), stamp);
  EXPECT_FALSE(user->GetAttribute("Link")->GetSpecObject());
  // The link keeps its target while the document is closed: it reads as nothing but still counts
  // as valued.
  EXPECT_TRUE(user->GetAttribute("Link")->IsValued());
  EXPECT_TRUE(UpToDate(user)) << "closing marks nothing";
  const QORISpecAttrAccess_var access = user;
  const QORISpecAttrKey_var key = access->GetAttrKey("Link");
  QORBaseUnknown_var object;
  // A target in a closed document has a result of its own. After the deletion at the end of this
  // test, the same call gives E_FAIL.
  EXPECT_EQ(QORSpecDUAServices::GetExternalObject(access, key, object), QORExternalObjectNotLoaded);
  QORIDocId_var id;
  EXPECT_EQ(QORSpecLinkServices::GetPointedDocId(access, key, id), S_OK);
  EXPECT_TRUE(QORDocIdServices::AreEqual(id, partDocument->GetDocId()));
  QORDocument* found = nullptr;
  // The link still knows the id of the document, but the session no longer finds an open document
  // for it.
  EXPECT_LT(QORDocumentServices::GetDocumentInSession(id, found), 0);

  partDocument->Load();
  // The old handle and the link meet in the same object again, and the value written before
  // closing is back.
  EXPECT_EQ(user->GetAttribute("Link")->GetSpecObject(), pad);
  EXPECT_EQ(pad->GetAttribute("Value")->GetInt(), 5);
  // Loading marks what points into the document, while closing did not.
  EXPECT_FALSE(UpToDate(user));
  QORDeleteFeature(pad);
  EXPECT_EQ(QORSpecDUAServices::GetExternalObject(access, key, object), E_FAIL) << "gone, not unloaded";
}

TEST_F(DocumentTest, SavesBlocksAndTellsTheSessionWhenItLoads) {
  struct Listener : QOREventSubscriber {
    void OnEventCalled(const char*, void*, QORNotification* notification, void*, int) {
      loaded = QORCast<QORLoadContainerNotification>(notification)->GetDocument();
    }
    QORDocument* loaded = nullptr;
  } listener;
  const QORIDocLifeEvents_var session = QORSession::GetSession();
  // Subscribed before the document closes, so that the event of the later Load is caught.
  listener.AddCallback(session, session->GetLoadContainerEvent(), &Listener::OnEventCalled);
  std::string state = "kept";
  // The first function gives the bytes to save, the second takes them back. As state is cleared
  // between closing and loading, the text can only come from the saved block.
  QORFeatureContainer::Of(part)->AddBlock(
      "block",
      [&] {
        return _SEQUENCE_octet(static_cast<int>(state.size()), reinterpret_cast<const unsigned char*>(state.data()));
      },
      [&](const _SEQUENCE_octet& bytes) {
        // Takes the length from the sequence, as the bytes carry no terminating zero.
        state.assign(reinterpret_cast<const char*>(bytes.GetBuffer()), bytes.length());
        return S_OK;
      });
  partDocument->Close();
  state.clear();
  partDocument->Load();
  EXPECT_EQ(state, "kept");
  EXPECT_EQ(listener.loaded, partDocument);
}

TEST_F(DocumentTest, LeadsLinksToTheSameObjectOfAnotherDocument) {
  const QORIContainer_var copy = AddDocument("QORPart", "copy");
  // Made just like pad, so that a link led over to this document has a counterpart to find. The
  // document named empty gets none.
  const QORISpecObject_var samePad = QORFeatureCatalog::Create("TestLinked", copy, "Pad");
  SetLink(user, pad);
  const QORISpecAttrAccess_var access = user;
  const QORISpecAttrKey_var key = access->GetAttrKey("Link");
  _SEQUENCE_octet name;
  ASSERT_EQ(QORDfsTessalToolbox::ExtractSequenceOnExtLink(name, access, key, 2), 0);
  partDocument->SaveAs("renamed");
  // The name was taken before SaveAs and must still match the id that the document gives
  // afterwards.
  EXPECT_TRUE(IsSequencePointingOnDocId(name, partDocument->GetDocId())) << "the same document, elsewhere";

  const QORIDocId_var target = DocumentOf(copy)->GetDocId();
  EXPECT_EQ(QORDfsTessalToolbox::RerouteRefLink(target, access, key, 0), S_OK);
  EXPECT_EQ(access->GetSpecObject(key), samePad);
  const QORIContainer_var empty = AddDocument("QORPart", "empty");
  // Without a counterpart the call fails, and it must do so before it lets go of the old target.
  EXPECT_LT(QORDfsTessalToolbox::RerouteRefLink(DocumentOf(empty)->GetDocId(), access, key, 0), 0);
  EXPECT_EQ(access->GetSpecObject(key), samePad) << "as it was";

  const unsigned char nonsense[] = {9, 0, 0, 0, 'a'};
  // Bytes that are no link name are refused, again without touching the link.
  EXPECT_LT(access->SetLinkName(key, _SEQUENCE_octet(5, nonsense)), 0);
  EXPECT_EQ(access->GetSpecObject(key), samePad);
}

TEST_F(DocumentTest, ALinkByNameIntoAClosedDocumentIsWholeOnceItIsLoaded) {
  _SEQUENCE_octet name;
  QORILinkableObject_var(pad)->GetLinkName(name, 3);
  partDocument->Close();
  // Accepted although the target cannot be reached yet; the name is enough until the document is
  // loaded.
  EXPECT_EQ(user->GetAttribute("Link")->SetLinkName(name), S_OK);
  EXPECT_FALSE(user->GetAttribute("Link")->GetSpecObject());
  partDocument->Load();
  EXPECT_EQ(user->GetAttribute("Link")->GetSpecObject(), pad);
  // The update comes first, or user could be out of date already and the check would prove
  // nothing. The write to pad then shows that the link is an input again, not merely readable.
  user->Update(nullptr);
  pad->GetAttribute("Value")->SetInt(3);
  EXPECT_FALSE(UpToDate(user));
}

TEST_F(DocumentTest, FindsForeignObjectsAgainByTheirName) {
  int resolved = 0;
  partDocument->AddNameResolver('T', [&](QORDocument* document, const std::string& text) {
    ++resolved;
    return QORBaseUnknown_var(QORILinkableObject_var::Adopt(new TestElement(document, text)));
  });
  const QORISpecAttribute_var link = user->GetAttribute("Link");
  // The link is the only one given this element and does not keep it alive, so reading it goes
  // through the resolver; resolved counts that.
  link->SetLinkable(QORILinkableObject_var::Adopt(new TestElement(partDocument, "7")));
  QORILinkableObject_var object;
  EXPECT_EQ(link->GetLinkable(0, object), S_OK) << "made anew: nobody held it";
  EXPECT_EQ(resolved, 1);
  partDocument->Close();
  EXPECT_EQ(link->GetLinkable(0, object), E_FAIL);
  partDocument->Load();
  EXPECT_EQ(link->GetLinkable(0, object), S_OK);
  // Clears the mark that loading may have left, so that only MarkDependents can set it.
  user->Update(nullptr);
  QORFeature::MarkDependents(object);
  EXPECT_FALSE(UpToDate(user));
}

TEST_F(DocumentTest, TellsAnElementOnceItsLastLinkIsGone) {
  const auto element = QORILinkableObject_var::Adopt(new TestElement(partDocument, ""));
  const QORISpecAttribute_var list = user->GetAttribute("Links");
  list->SetLinkable(element);
  list->SetLinkable(element);
  // Two links lead to the element and one is left, so it must not be told yet.
  list->RemoveAt(1);
  EXPECT_EQ(left, 0);
  QORUndoManager::Begin();
  list->Unset();
  QORUndoManager::Commit();
  EXPECT_EQ(left, 1);
  // Undo restores the link, and deleting its holder takes it away once more. The element is told a
  // second time.
  QORUndoManager::Undo();
  QORDeleteFeature(user);
  EXPECT_EQ(left, 2);
}

TEST_F(DocumentTest, CountsExternalInputs) {
  // Added twice on purpose: the inputs are counted, so it takes two removals until changes of pad
  // no longer reach user. A third finds nothing and gives S_FALSE.
  QORSpecAddINExternal(user, pad);
  QORSpecAddINExternal(user, pad);
  QORListValQORISpecAttribute_var links;
  pad->ListPointing(links);
  EXPECT_EQ(links.Size(), 0) << "no attribute of anybody";
  const auto marksUser = [this] {
    user->SetUpToDate(1);
    // Adds 1 because writing the same value would not count as a change and would mark nobody.
    pad->GetAttribute("Value")->SetInt(pad->GetAttribute("Value")->GetInt() + 1);
    return !UpToDate(user);
  };
  EXPECT_TRUE(marksUser());
  QORSpecRemoveINExternal(user, pad);
  EXPECT_TRUE(marksUser());
  QORSpecRemoveINExternal(user, pad);
  EXPECT_FALSE(marksUser());
  EXPECT_EQ(QORSpecRemoveINExternal(user, pad), S_FALSE);
}

TEST_F(DocumentTest, TellsListenersWhenAContainerIsThere) {
  struct Listener : QORLoadModeListenerAdapter {
    HRESULT ContainerLoaded(QORDocument*, QORIContainer* container) override {
      loaded = container;
      return S_OK;
    }
    QORIContainer_var loaded;
  };
  const auto listener = QORVar<Listener>::Adopt(new Listener);
  const QORILoadMode_var mode = partDocument;
  mode->AddListener(listener);
  partDocument->SetLoadMode("QORDrwCont", true);
  EXPECT_TRUE(mode->IsInLoadMode("QORDrwCont"));
  // No call while the container is in the load mode. It comes when the mode is switched off, with
  // the container that is now there.
  EXPECT_FALSE(listener->loaded);
  partDocument->SetLoadMode("QORDrwCont", false);
  EXPECT_FALSE(mode->IsInLoadMode("QORDrwCont"));
  EXPECT_EQ(listener->loaded, part);
}

TEST_F(DocumentTest, TakesInNothingWhileItIsClosed) {
  partDocument->Close();
  QORISpecObject_var made;
  // Three ways of making a feature all fail here. The handler answers with an error code, the
  // other two with an empty handle.
  EXPECT_LT(QOROsmSUHandler("DrwSimpleText", "", "").Instanciate(made, part, ""), 0);
  EXPECT_FALSE(made);
  EXPECT_FALSE(QORFeatureCatalog::Create("TestLinked", part));
  EXPECT_FALSE(user->InstanciateForCopy("", part, nullptr));
}

TEST_F(DocumentTest, ReportsABlockThatCannotBeRead) {
  QORFeatureContainer::Of(part)->AddBlock(
      "damaged", [] { return _SEQUENCE_octet(); }, [](const _SEQUENCE_octet&) { return E_FAIL; });
  partDocument->Close();
  QORLog::Clear();
  partDocument->Load();
  EXPECT_EQ(QORLog::Lines("error").size(), 1u);
  EXPECT_FALSE(pad->IsNull()) << "the rest is there";
}

TEST_F(DocumentTest, ConnectsEverySubscriberThatComesBack) {
  // Reset after the fixture has made its features. Only pad lives in the closed document, so
  // loading connects one subscriber; the undone deletion of user adds the second.
  TestFollower::connections = 0;
  partDocument->Close();
  partDocument->Load();
  EXPECT_EQ(TestFollower::connections, 1);

  QORUndoManager::Begin();
  QORDeleteFeature(user);
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  EXPECT_EQ(TestFollower::connections, 2);
}

TEST_F(DocumentTest, LetsAnInstanceFollowItsReference) {
  EXPECT_EQ(pad->Synchronize(), S_OK) << "it has none";
  // Both are of the type that TestFollower extends, so pad gives that class's answer. The
  // DrwSubText below has no such extension and gets S_OK even with a reference.
  QORFeature::Of(pad)->SetReference(QORFeature::Of(user));
  EXPECT_EQ(pad->Synchronize(), S_NOTAPPLIED) << "its own answer";
  const QORISpecObject_var other = Create("DrwSubText");
  QORFeature::Of(other)->SetReference(QORFeature::Of(user));
  EXPECT_EQ(other->Synchronize(), S_OK) << "takes nothing over";
}
