// The drawing of an assembly while others go on building it: balloons and dimensions stay with their components.
#include <algorithm>
#include <array>
#include <cmath>
#include <random>
#include <string>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// It knows its number.
struct Component {
  explicit Component(const char* name)
      : document(QORPartBuilder::CreatePart(name)),
        number(QORINzkParmFactory_var(GetTool()->GetFeatContainer())->CreateString("PartNumber", name)) {}
  Component(const char* name, double width) : Component(name) {  // a block
    QORPartBuilder::AddPad(GetTool(), QORMathPlane(), {0, 0, 1, width, 0, 1, width, 20, 1, 0, 20}, 10);
  }
  QORISpecObject_var GetTool() const { return QORPartBuilder::GetTool(document); }
  QORDocument* document;
  QORINzkParm_var number;
};

class AssemblyDrawing : public PartDimension {
 protected:
  static QORIProduct_var NewAssembly(const char* name) {
    return QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct(name));
  }
  static QORIProduct_var Insert(const QORIProduct_var& assembly, const Component& component, double x) {
    return QORProductBuilder::AddInstance(assembly, component.document, {{}, {x, 0, 0}});
  }
  // On the left side of the component there.
  QORIDrwBalloon_var PutBalloon(double x, const Component& component) const {
    QORUnicodeString text = "?";
    const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(view).CreateBalloon(x, 5, x - 10, 40, text);
    EXPECT_EQ(QORIDrwEltWithLeader_var(balloon)->GetLeader(1)->SetPointedElement(FindItem({x, 5})), S_OK);
    EXPECT_EQ(balloon->SetPartNumber(component.number), S_OK);
    return balloon;
  }
  void Expect(const QORIDrwBalloon_var& balloon, const char* text, double x) const {
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_STREQ(balloon->GetSubText(1)->GetText(0).ConvertToChar(), text);
    const QORMathPoint2D tip = QORIDrwEltWithLeader_var(balloon)->GetLeader(1)->GetPoint(1);
    EXPECT_LT(tip.DistanceTo({x, 5}), 1e-6) << text << " points to " << tip.x << ' ' << tip.y;
  }
  using PartDimension::Expect;

  const QORIProduct_var root = NewAssembly("Machine");
  const Component bolt{"Bolt", 20}, cover{"Cover", 24}, shaft{"Shaft", 28};
};

}  // namespace

// All stand where they stood, and are called what they were called. They were only put in one after the other in
// another order.
TEST_F(AssemblyDrawing, FindsTheSameComponentsInTheNextRevisionOfAGroup) {
  const struct {
    const Component& component;
    const char* name;
    double x;
  } all[] = {{bolt, "Bolt.1", 0}, {cover, "Cover.1", 50}, {shaft, "Shaft.1", 100}};
  const auto build = [&](const char* revision, std::initializer_list<int> order) {
    const QORIProduct_var group = NewAssembly(revision);
    for (const int i : order) {
      const QORIProduct_var instance = Insert(group, all[i].component, all[i].x);
      QORFeature::Of(instance)->SetName(all[i].name);
    }
    return group;
  };
  const QORIProduct_var first = build("Group A", {0, 1, 2}), next = build("Group B", {2, 0, 1});
  const QORIProduct_var group = QORProductBuilder::AddInstance(root, QORILinkableObject_var(first)->GetDocument());
  view = sheet.Show(root, Sheet::Top());
  std::vector<QORIDrwBalloon_var> balloons;
  for (const auto& each : all) balloons.push_back(PutBalloon(each.x, each.component));
  const QORIDrwDimDimension_var width = Create(DrwDimLength, {{{5, 0}}}, {5, -10}),
                                distance = Create(DrwDimDistance, {{{0, 6}}, {{50, 6}}}, {25, -20}),
                                overall = Create(DrwDimDistance, {{{0, 6}}, {{128, 6}}}, {60, -30});
  for (const QORIProduct_var& revision : {first, next, first}) {
    SCOPED_TRACE(revision == first ? "as it was" : "next revision");
    QORFields(group).SetObject("Reference", revision);
    Expect(width, 20);
    Expect(distance, 50);
    Expect(overall, 128);
    for (std::size_t i = 0; i < balloons.size(); ++i)
      Expect(balloons[i], all[i].component.document->StorageName().ConvertToChar(), all[i].x);
  }
}

// The number of the part that an annotation points at, in a balloon or quoted by a note.
TEST_F(AssemblyDrawing, TellsOfThePartThatAComponentBecomes) {
  const QORIProduct_var components[] = {Insert(root, bolt, 0), Insert(root, bolt, 50)};
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwBalloon_var alone = PutBalloon(0, bolt), ofBoth = PutBalloon(0, bolt);
  AddLeader(ofBoth, {50, 5}, FindItem({50, 5}));
  QORUnicodeString words = "?";
  const QORIDrwSimpleText_var note =
      QORDrwSimpleTextFactory(view).CreateFeatText(0, 60, JustifyLeft, 3, 1, &words, nullptr);
  AddLeader(note, {0, 5}, FindItem({0, 5}));
  const QORIDrwSubText_var quoting = note->GetSubText(1);
  QORListValQORBaseUnknown_var inputs;
  inputs.Append(bolt.number);
  quoting->SetLitteralFormula(QORINzkParmFactory_var(sheet.GetContainer())
                                  ->CreateFormula("Quoted", quoting->GetLitteralText(), inputs, "\"1 \"+a1"));

  const Component unnumbered{"Washer", 20};
  QORDeleteFeature(unnumbered.number);
  const auto become = [&](int component, const Component& next) {
    const QORBaseUnknown_var part = QORPartBuilder::GetRoot(next.document);
    QORUndoManager::Begin();
    QORFields(components[component]).SetObject("Reference", part);
    QORUndoManager::Commit();
  };
  const auto expect = [&](const char* number, const char* numberOfBoth) {
    SCOPED_TRACE(number);
    Expect(alone, number, 0);
    Expect(ofBoth, numberOfBoth, 0);
    EXPECT_EQ(quoting->GetText(0), QORUnicodeString("1 ") + number);
  };
  expect("Bolt", "Bolt");
  become(0, cover);
  expect("Cover", "Bolt");
  QORUndoManager::Undo();
  expect("Bolt", "Bolt");
  QORUndoManager::Redo();
  expect("Cover", "Bolt");
  become(1, cover);
  expect("Cover", "Cover");
  become(0, unnumbered);
  expect("Cover", "Cover");
  become(0, shaft);
  expect("Shaft", "Cover");
}

// A table may become a turntable, which has no edge where the balloon points, but a number. The next table has both.
TEST_F(AssemblyDrawing, TellsTheNumberOfAComponentThatHasAnotherShapeNow) {
  const Component disc("Disc");
  QORPartBuilder::AddShaft(disc.GetTool(), Sheet::Front(), {0, 0, 1, 9, 0, 1, 9, 10, 1, 0, 10}, QOR2PI);
  const QORIProduct_var component = Insert(root, bolt, 0);
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwBalloon_var onLine = PutBalloon(0, bolt), onConnector = PutBalloon(0, bolt);
  const std::unique_ptr<QORListPtrQOREdge> edges(FindItem({0, 5})->GetEdges());
  const QORIConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
      sheet.GetContainer(), component, (*edges)[1], QORIGeometricalElement_var(bolt.GetTool())->GetBody(), view);
  EXPECT_EQ(QORIDrwEltWithLeader_var(onConnector)->GetLeader(1)->SetPointedElement(connector), S_OK);
  const auto expect = [&](const char* number) {
    for (const QORIDrwBalloon_var& each : {onLine, onConnector}) Expect(each, number, 0);
  };
  expect("Bolt");
  for (const Component* const next : {&disc, &cover, &disc, &bolt}) {
    const QORBaseUnknown_var part = QORPartBuilder::GetRoot(next->document);
    const std::string former = onLine->GetSubText(1)->GetText(0).ConvertToChar();
    QORUndoManager::Begin();
    QORFields(component).SetObject("Reference", part);
    QORUndoManager::Commit();
    expect(next->document->StorageName().ConvertToChar());
    QORUndoManager::Undo();
    expect(former.c_str());
    QORUndoManager::Redo();
    expect(next->document->StorageName().ConvertToChar());
  }
}

// The section shows a wall in two pieces, above and below a bore. In the next version the bore is open, and one of them
// is gone. The leader may also have been moved before the drawing was updated.
TEST_F(AssemblyDrawing, TellsTheNumberOfAComponentThatIsCutIntoOtherPiecesNow) {
  const Component open("Open", 20);
  for (const auto& [component, height] : {std::pair(&bolt, 7.5), {&open, 8.5}})
    QORPartBuilder::AddHole(component->GetTool(), {0, 10, height}, {1, 0, 0}, 4, 20);
  const QORIProduct_var component = Insert(root, bolt, 0);
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-5, 10, 25, 10});
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwBalloon_var balloon = PutBalloon(0, bolt);
  const QORIDrwLeader_var leader = QORIDrwEltWithLeader_var(balloon)->GetLeader(1);
  for (const bool isMovedFirst : {false, true})
    for (const Component* const next : {&open, &bolt}) {
      const QORBaseUnknown_var part = QORPartBuilder::GetRoot(next->document);
      QORFields(component).SetObject("Reference", part);
      if (isMovedFirst) leader->ReplacePoint(1, {0, 3});
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_EQ(balloon->GetSubText(1)->GetText(0), next->document->StorageName());
      EXPECT_NEAR(leader->GetPoint(1).x, 0, 1e-6);
    }
}

// Undo and redo are told before the drawing is updated, while all that it measures can still be read.
TEST_F(AssemblyDrawing, ADimensionStaysAsItWasEachTimeThatItsGroupLosesItsComponents) {
  const Component pin("Pin");
  QORPartBuilder::AddShaft(pin.GetTool(), Sheet::Front(), {0, 0, 1, 9, 0, 1, 9, 10, 1, 0, 10}, QOR2PI);
  const QORIProduct_var group = NewAssembly("Group"), components[] = {Insert(group, pin, 30), Insert(group, pin, 80)};
  QORProductBuilder::AddInstance(root, QORILinkableObject_var(group)->GetDocument());
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var distance =
      Create(DrwDimDistance, {{{21, 0}, AnnPickAxis}, {{71, 0}, AnnPickAxis}}, {55, -20});
  const auto expectLost = [&] {
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(distance));
    EXPECT_NEAR(distance->GetValue()->GetValue(), 50, 1e-6);
  };
  QORUndoManager::Begin();
  for (const QORIProduct_var& component : components) QORProductBuilder::RemoveInstance(component);
  QORUndoManager::Commit();
  expectLost();
  QORUndoManager::Undo();
  Expect(distance, 50);
  QORUndoManager::Redo();
  expectLost();
}

// A balloon on a board may stand for the pallet or the whole crate, which all have their number. Both revisions are
// built of the same boards, so that nothing else on the sheet changes.
TEST_F(AssemblyDrawing, TellsOfTheGroupThatAComponentStandsIn) {
  struct Crate {
    QORIProduct_var pallet, whole, palletInIt;
    QORINzkParm_var palletNumber, number;
  };
  const auto newNumber = [](const QORISpecObject_var& assembly, const char* number) {
    return QORINzkParmFactory_var(assembly->GetFeatContainer())->CreateString("PartNumber", number);
  };
  const auto build = [&](const char* palletNumber, const char* number) {
    const QORIProduct_var pallet = NewAssembly("Pallet"), whole = NewAssembly("Crate");
    Insert(pallet, bolt, 0);
    const QORIProduct_var inside = QORProductBuilder::AddInstance(whole, QORILinkableObject_var(pallet)->GetDocument());
    return Crate{pallet, whole, inside, newNumber(pallet, palletNumber), newNumber(whole, number)};
  };
  const Crate first = build("P1", "C1"), next = build("P2", "C2");
  QORDeleteFeature(view);  // it shows a part alone
  view = sheet.Show(first.whole, Sheet::Top());
  const QORIDrwBalloon_var ofBoard = PutBalloon(0, bolt), ofPallet = PutBalloon(0, bolt), ofCrate = PutBalloon(0, bolt);
  ofPallet->SetPartNumber(first.palletNumber);
  ofCrate->SetPartNumber(first.number);
  const auto expect = [&](const char* pallet, const char* crate) {
    SCOPED_TRACE(testing::Message() << pallet << " in " << crate);
    Expect(ofBoard, "Bolt", 0);
    Expect(ofPallet, pallet, 0);
    Expect(ofCrate, crate, 0);
  };
  expect("P1", "C1");
  for (const Crate& revision : {next, first}) {
    QORFields(first.palletInIt).SetObject("Reference", revision.pallet);
    expect(revision.palletNumber->GetText().ConvertToChar(), "C1");
  }
  for (const Crate& revision : {next, first}) {
    EXPECT_EQ(
        QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(revision.whole)->GetDocument()->GetDocId()),
        S_OK);
    expect(revision.palletNumber->GetText().ConvertToChar(), revision.number->GetText().ConvertToChar());
  }
}

TEST_F(AssemblyDrawing, ABalloonCatchesUpWhenItsViewIsUpdatedAgain) {
  Insert(root, bolt, 0);
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwBalloon_var balloon = PutBalloon(0, bolt);
  Expect(balloon, "Bolt", 0);
  QORSpecObjServices::SetUpdFlg(view, 0);
  bolt.number->Valuate(QORUnicodeString("B-12"));
  Expect(balloon, "Bolt", 0);
  QORSpecObjServices::SetUpdFlg(view, 1);
  Expect(balloon, "B-12", 0);
}

// The frame of a detail cuts off both ends of the edge, and shows the same of it wherever its component slides.
TEST_F(AssemblyDrawing, NotesInADetailStayAtTheirPlaceOfAComponent) {
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, plate.document);
  const double centre[] = {40, 0};
  const QORBaseUnknown_var frame = QORI2DWFFactory_var(sheet.Show(root, Sheet::Top()))->CreateCircle(centre, 30);
  view = sheet.Show(root, Sheet::Top());
  QORDrawingServices::MakeDetail(view, {frame});
  QORUpdateContainer(sheet.GetContainer());
  const QORMathPoint place(45, 0, 0);
  const QORIDrwLeader_var leader = WriteNote(view, {place.x, place.y}, FindItem({place.x, place.y}));
  const auto turn = [&](double degrees) {
    return QORMathTransformation::Rotation({place, QORMathVector(0, 0, 1)}, degrees * QORDegreeToRadian);
  };
  const QORMathTransformation aside({}, {10, 0, 0}), away({}, {80, 0, 0}), up({}, {0, 5, 0});
  for (const auto& motion : {aside, aside.Inverse(), up, turn(10), turn(180), away, aside * turn(180)}) {
    QORProductBuilder::Move(component, motion);
    QORUpdateContainer(sheet.GetContainer());
    const QORMathPoint wanted = motion * place;
    if (std::hypot(wanted.x - centre[0], wanted.y - centre[1]) > 30) continue;  // the detail doesn't show it
    EXPECT_LT(leader->GetPoint(1).DistanceTo({wanted.x, wanted.y}), 1e-6) << wanted.x << ' ' << wanted.y;
  }
}

// The break takes out the nearer end of the edge, or leaves no more than an arc of the hole.
TEST_F(AssemblyDrawing, NotesInABrokenViewStayAtTheirPlaceOfAComponent) {
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Top());
  constexpr double from = 150, to = 180, shift = -25;
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {from, 0}, {to, 0}, 0, shift), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  constexpr double x = 62;
  const QORBaseUnknown_var edge = FindItem({x, 0}), hole = FindItem({60, 30});
  const QORIDrwLeader_var leader = WriteNote(view, {x, 0}, edge);
  std::vector<QORIDrwAnnotation_var> texts;
  for (const QORBaseUnknown_var& target : {edge, hole}) {
    texts.emplace_back(sheet.Add("DrwSimpleText"));
    view->AddElement(texts.back());
    texts.back()->SetPosition(x, 45);
    ASSERT_EQ(texts.back()->SetAssociativePosition(target, 0, 1, AssDefaultBehavior, AssLocalOffsets), S_OK);
  }
  for (const double way : {60, 85, 130, 85, 0, 130, 60}) {
    SCOPED_TRACE(way);
    QORProductBuilder::Move(component, {{}, {way, 0, 0}});
    QORUpdateContainer(sheet.GetContainer());
    const double wanted = x + way + (x + way > to ? shift : 0);
    EXPECT_NEAR(leader->GetPoint(1).x, wanted, 1e-6);
    for (const QORIDrwAnnotation_var& text : texts) {
      QORMathPoint2D place;
      text->GetPosition(place.x, place.y);
      EXPECT_LT(place.DistanceTo({wanted, 45}), 1e-6) << place.x << ' ' << place.y;
    }
  }
}

// Groups whose components were put in in any order, and parts whose holes were: all look alike, so that nothing on the
// sheet changes, whichever of them are shown.
TEST_F(AssemblyDrawing, StaysAsItIsInRevisionsOfAnyOrder) {
  constexpr int count = 3, revisions = 3;
  constexpr double pitch = 50, width = 30;
  std::mt19937 random(7);
  const auto pick = [&random](int number) { return static_cast<int>(random() % number); };
  const auto shuffled = [&random] {
    std::array<int, count> order{0, 1, 2};
    std::ranges::shuffle(order, random);
    return order;
  };
  const auto getDiameter = [](int part, int hole) { return 3.0 + part + 2 * hole; };
  // Holes lie side by side in a block.
  const auto makePart = [&](int part) {
    QORDocument* const document = QORPartBuilder::CreatePart("Part");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, width, 0, 1, width, 20, 1, 0, 20}, 10);
    for (const int hole : shuffled()) {
      const QORISpecObject_var made =
          QORPartBuilder::AddHole(tool, {5.0 + 10 * hole, 10, 10}, {0, 0, -1}, getDiameter(part, hole), 10);
      QORFeature::Of(made)->SetName("Hole " + std::to_string(hole));
    }
    return document;
  };
  std::vector<std::array<QORDocument*, revisions>> parts(count);
  for (int part = 0; part < count; ++part)
    for (QORDocument*& document : parts[part]) document = makePart(part);
  std::vector<QORIProduct_var> groups;
  std::vector<std::array<QORIProduct_var, count>> instances;
  for (int i = 0; i < revisions; ++i) {
    groups.push_back(NewAssembly("Group"));
    instances.emplace_back();
    for (const int part : shuffled()) {
      QORIProduct_var& instance = instances[i][part];
      instance = QORProductBuilder::AddInstance(groups[i], parts[part][i], {{}, {part * pitch, 0, 0}});
      QORFeature::Of(instance)->SetName("Component " + std::to_string(part));
    }
  }
  const QORIProduct_var group = QORProductBuilder::AddInstance(root, QORILinkableObject_var(groups[0])->GetDocument());
  view = sheet.Show(root, Sheet::Top());

  std::vector<std::pair<QORIDrwDimDimension_var, double>> dimensions;
  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> leaders;
  const auto pointAt = [&](const QORMathPoint2D& tip) {
    QORUnicodeString text = "1";
    const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(view).CreateBalloon(tip.x, tip.y, tip.x, 40, text);
    leaders.emplace_back(QORIDrwEltWithLeader_var(balloon)->GetLeader(1), tip);
    EXPECT_EQ(leaders.back().first->SetPointedElement(FindItem(tip)), S_OK);
  };
  for (int part = 0; part < count; ++part) {
    const double x = part * pitch;
    pointAt({x, 5});
    for (int hole = 0; hole < 3; ++hole) {
      const double diameter = getDiameter(part, hole), middle = x + 5 + 10 * hole;
      pointAt({middle, 10 + diameter / 2});
      dimensions.emplace_back(Create(DrwDimDiameter, {{{middle, 10 + diameter / 2}}}, {middle, 30}), diameter);
      dimensions.emplace_back(
          Create(DrwDimDistance, {{{0, 6}}, {{middle, 10 + diameter / 2}, AnnPickAxis}}, {middle / 2, -20}), middle);
    }
  }
  const auto drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  int shown = 0, steps = 0;
  std::string done;
  while (++steps <= 40 && !HasFailure()) {
    const int what = pick(6);
    if (what == 0) {
      done += " undo";
      QORUndoManager::Undo();
      if (pick(2)) QORUndoManager::Redo();
    } else if (what == 1) {
      QORDocument* const closed = pick(2) ? drawing : QORILinkableObject_var(groups[shown])->GetDocument();
      done += closed == drawing ? " load drawing" : " load group";
      closed->Close();
      if (pick(2)) QORUpdateContainer(sheet.GetContainer());
      closed->Load();
    } else {
      QORUndoManager::Begin();
      if (what < 4) {
        shown = pick(revisions);
        done += " group " + std::to_string(shown);
        QORFields(group).SetObject("Reference", groups[shown]);
      } else {
        const int revision = pick(revisions), part = pick(count);
        done += " part " + std::to_string(part) + '/' + std::to_string(revision);
        const QORISpecObject_var next = QORPartBuilder::GetRoot(parts[part][revision]);
        QORFields(instances[shown][part]).SetObject("Reference", next);
      }
      if (pick(2)) QORUpdateContainer(sheet.GetContainer());
      QORUndoManager::Commit();
    }
    SCOPED_TRACE(done);
    for (const auto& [dimension, value] : dimensions) Expect(dimension, value);
    for (const auto& [leader, tip] : leaders)
      EXPECT_LT(leader->GetPoint(1).DistanceTo(tip), 1e-6) << leader->GetPoint(1).x << " for " << tip.x;
  }
}
