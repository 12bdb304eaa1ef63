// Who owns whom, who points at whom, and what is left when something is deleted.
#include "host/features/events.h"
#include "scene.h"

// Checks who owns a feature and who merely points at it while features are linked, moved and
// deleted. The fixture makes one view and keeps a handle to its list, so a text from AddText
// starts out owned by that view. The tests then add second links, change fathers or delete, and
// read the outcome back through fathers, list sizes and ListPointing. `children` is initialised
// from `view`, so the two members must stay in this order.
class OwnershipTest : public FeatureTest {
 protected:
  const QORISpecObject_var view = Create("View", "View.1");
  const QORISpecAttribute_var children = view->GetAttribute("_FtrList");

  // Appends, so the first text stands at place 1 and the next at place 2, and later checks count
  // on these places.
  QORISpecObject_var AddText() {
    const QORISpecObject_var text = Create("DrwSimpleText");
    children->SetSpecObject(text);
    return text;
  }
};

TEST_F(OwnershipTest, TheFirstOwningAttributeMakesTheFather) {
  const QORISpecObject_var text = AddText();
  EXPECT_EQ(text->GetFather(), view);
  const QORISpecObject_var other = Create("View");
  EXPECT_EQ(other->GetAttribute("_FtrList")->SetSpecObject(text), S_OK);
  EXPECT_EQ(text->GetFather(), view) << "only linked";

  // Removing the owning entry clears the father; the link from the other view does not step in as
  // the new owner.
  children->RemoveAt(1);
  EXPECT_FALSE(text->GetFather());
  EXPECT_FALSE(text->IsNull()) << "given up, not deleted";
}

TEST_F(OwnershipTest, NobodyCanOwnHisOwner) {
  const QORISpecObject_var inner = Create("View");
  children->SetSpecObject(inner);
  // The view already owns `inner`, so owning it in return would close a circle. The link is
  // accepted as a mere reference, and deleting the view still has to come to an end.
  EXPECT_EQ(inner->GetAttribute("_FtrList")->SetSpecObject(view), S_OK);
  EXPECT_FALSE(view->GetFather());
  QORDeleteFeature(view);
  EXPECT_TRUE(inner->IsNull());
}

TEST_F(OwnershipTest, MovesAChildToTheEndOfAnotherList) {
  const QORISpecObject_var first = AddText();
  const QORISpecObject_var second = AddText();
  const QORISpecObject_var holder = Create("DrwDressUp");
  EXPECT_EQ(first->ChangeFather("_FtrList", holder, "_FtrList"), S_OK);
  EXPECT_EQ(first->GetFather(), holder);
  EXPECT_EQ(children->GetListSize(), 1);
  EXPECT_EQ(children->GetSpecObject(1), second);
  // A move to a list that the new father does not have must fail before the old link is given up,
  // so the father is unchanged.
  EXPECT_EQ(second->ChangeFather("_FtrList", holder, "NoList"), E_FAIL);
  EXPECT_EQ(second->GetFather(), view);
}

TEST_F(OwnershipTest, DeletionTakesThePartsAndLeavesReferencesNull) {
  const QORISpecObject_var first = AddText();
  const QORISpecObject_var second = AddText();
  const QORISpecObject_var part = Create("DrwSubText");
  first->GetAttribute("SubtextList")->SetSpecObject(part);
  const QORISpecObject_var constraint = Create("ConstraintDRW");
  const QORISpecAttribute_var elements = constraint->GetAttribute("elts");
  elements->SetSpecObject(first);
  elements->SetSpecObject(second);

  QORDeleteFeature(first);
  EXPECT_TRUE(first->IsNull());
  EXPECT_TRUE(part->IsNull());
  EXPECT_TRUE(first->GetName().IsNull()) << "the handle stays usable and empty";
  EXPECT_EQ(first->GetAttribute("Version"), nullptr);
  EXPECT_EQ(children->GetListSize(), 1) << "the father's list closes up";
  EXPECT_EQ(children->GetSpecObject(1), second);
  EXPECT_EQ(elements->GetListSize(), 2) << "a plain list keeps the place";
  EXPECT_FALSE(elements->GetSpecObject(1));

  QORListValQORBaseUnknown_var members;
  container->ListMembers("QORISpecObject", members);
  EXPECT_FALSE(members.Locate(first));
  EXPECT_TRUE(members.Locate(second));
}

TEST_F(OwnershipTest, TellsWhoPointsAtAFeatureInTheOrderOfTheLinks) {
  const QORISpecObject_var text = AddText();
  const QORISpecObject_var late = Create("ConstraintDRW");
  const QORISpecObject_var early = Create("ConstraintDRW");
  early->GetAttribute("elts")->SetSpecObject(text);
  // `late` was created first but is linked last, so an order by creation would fail the checks
  // below.
  late->GetAttribute("elts")->SetSpecObject(text);
  QORListValQORISpecAttribute_var links;
  text->ListPointing(links);
  ASSERT_EQ(links.Size(), 3);
  EXPECT_EQ(links[1]->GetOwner(), view);
  EXPECT_EQ(links[2]->GetOwner(), early);
  EXPECT_EQ(links[3]->GetKey()->GetName(), "elts");

  QORDeleteFeature(early);
  early->GetAttribute("elts");
  links.RemoveAll();
  text->ListPointing(links);
  EXPECT_EQ(links.Size(), 2) << "a deleted feature points nowhere";
}

TEST_F(OwnershipTest, SurvivesDeletionsInsideADeletion) {
  // Deletes its client data when it is told of a deletion.
  struct Avenger : QOREventSubscriber {
    void OnEventCalled(const char*, void*, QORNotification*, void* other, int) {
      // The pointer went in as a QORFeature* and must come back as exactly that type, because a
      // void* loses any base class offset.
      QORDeleteFeature(QORBaseUnknown_var(static_cast<QORFeature*>(other)));
    }
  } avenger;
  const QORISpecObject_var first = AddText(), second = AddText(), third = AddText();
  const auto deletesWith = [&avenger](const QORISpecObject_var& one, const QORISpecObject_var& other) {
    const QORISpecEvents_var events = one;
    avenger.AddCallback(events, events->GetNotificationName(), &Avenger::OnEventCalled, QORFeature::Of(other));
  };
  // Deleting `first` sets off `second`, which sets off the view, which in turn owns all three
  // texts. `third` has no callback of its own and goes only as a part of the view.
  deletesWith(first, second);  // a neighbour
  deletesWith(second, view);   // their owner, while both are going
  QORDeleteFeature(first);
  for (const QORISpecObject_var& each : {first, second, third, view}) EXPECT_TRUE(each->IsNull());
  QORListValQORBaseUnknown_var members;
  container->ListMembers("", members);
  EXPECT_EQ(members.Size(), 0);
}
