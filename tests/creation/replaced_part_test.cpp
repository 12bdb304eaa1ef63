// An assembly shows another part in the place of the one before. What was offered by that part, or measures a thread of
// it, tells of the new one, or says that it can't.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/thread.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/connectors/scene.h"
#include "tests/creation/part_scene.h"

namespace {

struct ReplacedPart : testing::Test {
  ReplacedPart() {
    QORFields(plate.left).SetText("ThreadKey", "M12");
    QORFields(other.left).SetText("ThreadKey", "M16");
    Plate::SetDiameter(other.left, 16);
    SetWidth(other, 90);
  }
  static void SetWidth(const Plate& part, double width) {
    QORFields(part.pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 60, 1, 0, 60});
  }
  void Show(const Plate& part) const {
    const QORIProduct_var replacement = part.GetRoot();
    QORFields(instance).SetObject("Reference", replacement);
    QORUpdateContainer(sheet.GetContainer());
  }
  void Replace() const { Show(other); }
  void LeadToAnotherAssembly() const {
    QORDocument* another = QORProductBuilder::CreateProduct("Assembly");
    QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(another), other.document);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), another->GetDocId()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
  }
  static void ExpectTrue(const QORIDrwDimDimension_var& dimension, double value) {
    const bool isMarked = IsMarked(dimension);
    EXPECT_TRUE(isMarked || std::abs(dimension->GetValue()->GetValue() - value) < 1e-6)
        << "it says " << dimension->GetValue()->GetValue() << ", the part shown has " << value;
  }

  QORIDrwDimDimension_var TakeWidth() const {
    EXPECT_TRUE(plate.MeasureWidth() && other.MeasureWidth());
    QORDftAnalyserForDim analyser(view, CstDistance, QORISpecObject_var(view)->GetFeatContainer(), instance, plate.pad,
                                  nullptr, nullptr, nullptr, nullptr);
    QORIDrwDimDimension* made = nullptr;
    EXPECT_EQ(analyser.CreateDimension(1, made), S_OK);
    return QORIDrwDimDimension_var::Adopt(made);
  }

  std::pair<QORISpecObject_var, QORIDrwDimDimension_var> MeasureThread() const {
    QORDimensionDefinition record(DrwDimDiameter);
    const QORISpecObject_var thread = QORDrawnThreads::Add(view, {25, 30}, 6, 0, 1.5 * QORPI, plate.left, instance,
                                                           FindCylinder(plate.GetBody(), 6), plate.GetBody());
    record.SetDimElement(0, thread, {}, AnnPickElement);
    record.SetLocationPoint({45, 30});
    record.SetAssociativityMode(1);
    QORIDrwDimDimension_var diameter;
    EXPECT_EQ(QORDrwDimFactory(view).CreateDimension(&record, diameter.Receive()), S_OK);
    return {thread, diameter};
  }
  QORIDrwDimDimension_var MeasureHole(const QORMathPoint2D& rim) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (drawn.GetGeometryType() == d2Circle && drawn.GetObject()->DistanceWithPoint(rim) < 1e-6)
        return CreateDimension(view, DrwDimDiameter, {{item, rim}}, {45, 45});
    }
    return nullptr;
  }
  static QORCell_var GetCylinder(const QORIDrwThread_var& thread) {
    QORCell_var cell;
    QORBody_var body;
    double *start = nullptr, *end = nullptr;
    EXPECT_EQ(thread->GetGeometry(cell, body, start, end), S_OK);
    delete[] start;
    delete[] end;
    return cell;
  }

  const Plate plate, other;
  const Sheet sheet;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        instance = QORProductBuilder::AddInstance(root, plate.document);
  const QORIView_var view = sheet.Show(root, Sheet::Top());
};

}  // namespace

TEST_F(ReplacedPart, HasAnotherThread) {
  const auto [thread, diameter] = MeasureThread();
  Replace();
  ExpectTrue(diameter, 16);
  EXPECT_EQ(GetCylinder(thread), FindCylinder(other.GetBody(), 8));
}

TEST_F(ReplacedPart, HasItsThreadAroundItsHoleAtOnce) {
  const QORIDrwThread_var thread = MeasureThread().first;
  Plate::MoveHole(other.left, 40, 20);
  Replace();
  QORMathCircleArc2D arc({1, 0}, {0, 1}, {-1, 0});
  int unused = 0;
  ASSERT_EQ(thread->GetArc(arc, unused), S_OK);
  EXPECT_LT(arc.GetCenter().DistanceTo({40, 20}), 1e-6);
  EXPECT_NEAR(arc.GetRadius(), 8, 1e-6);
}

TEST_F(ReplacedPart, OffersAnotherWidth) {
  const QORIDrwDimDimension_var width = TakeWidth();
  Replace();
  ExpectTrue(width, 90);
  SetWidth(plate, 95);
  QORUpdateContainer(sheet.GetContainer());
  ExpectTrue(width, 90);  // the former part isn't shown any more
}

// The oldest drawings hold what a part offers where other dimensions have their own constraint.
TEST_F(ReplacedPart, OffersItsWidthToAnOldDrawing) {
  const QORIDrwDimDimension_var width = TakeWidth();
  const QORISpecAttrAccess_var attributes = width;
  const QORISpecObject_var offered = width->GetDimCst();
  ASSERT_TRUE(offered);
  attributes->Unset(attributes->GetAttrKey("GenDimCstOrParameter"));
  DimSlots(QORDrwDimServices::GetDimensionEarly(width)).Set(DimensionInstanceBlock.Constraint, offered);
  LeadToAnotherAssembly();
  EXPECT_FALSE(IsMarked(width));
  ExpectTrue(width, 90);
}

TEST_F(ReplacedPart, OffersItsWidthInAnotherAssembly) {
  const QORIDrwDimDimension_var width = TakeWidth();
  LeadToAnotherAssembly();
  EXPECT_FALSE(IsMarked(width));
  ExpectTrue(width, 90);
}

TEST_F(ReplacedPart, HasItsThreadInAnotherAssembly) {
  const auto [thread, diameter] = MeasureThread();
  LeadToAnotherAssembly();
  ExpectTrue(diameter, 16);
  EXPECT_EQ(GetCylinder(thread), FindCylinder(other.GetBody(), 8));
}

// Else a tapped hole that is gone would have its thread in the drawing for ever.
TEST_F(ReplacedPart, TellsNothingOfWhatTheNextOneLacks) {
  const auto [thread, diameter] = MeasureThread();
  const QORIDrwDimDimension_var width = TakeWidth();
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  const Plate next;
  QORDeleteFeature(next.left);
  QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(assembly), next.document);
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), assembly->GetDocId()), E_FAIL);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_FALSE(QORIDrwThread_var(thread)->GetThreadResult());
  for (const QORIDrwDimDimension_var& each : {diameter, width})
    EXPECT_TRUE(IsMarked(each)) << each->GetValue()->GetValue();
}

// Undone with the step that put it in, the next revision is gone for what was measured on it since.
TEST_F(ReplacedPart, MayBeGoneForWhatMeasuresIt) {
  QORUndoManager::Begin();
  const Plate next;
  Plate::SetDiameter(next.left, 14);
  Show(next);
  QORUndoManager::Commit();
  const QORIDrwDimDimension_var diameter = MeasureHole({32, 30});
  ASSERT_TRUE(diameter);
  ExpectTrue(diameter, 14);
  ASSERT_EQ(QORUndoManager::Undo(), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  ExpectTrue(diameter, 12);
}

// A nut took the place of a washer by mistake. Once the washer is put back, nobody should see that.
TEST_F(PartDimension, IsTrueAgainWhenItsPartWasAwayForAWhile) {
  const auto turn = [](const QORRawColldouble& profile) {
    QORDocument* const document = QORPartBuilder::CreatePart("Turned");
    QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), profile, QOR2PI);
    return document;
  };
  QORDocument *const washer = turn({9, 0, 1, 14, 0, 1, 14, 3, 1, 9, 3}), *const nut = turn({6, 0, 1, 10, 0, 1, 10, 3, 1,
                                                                                            15, 3, 1, 15, 9, 1, 6, 9});
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Tap")),
                        instance = QORProductBuilder::AddInstance(root, washer);
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-50, 0, 50, 0});
  std::vector<QORIDrwDimDimension_var> widths;
  for (const double x : {-12, 12})
    for (const double z : {0, 3}) widths.push_back(Create(DrwDimLength, {{{x, z}}}, {x, z + 10}));
  const auto show = [&](QORDocument* document) {
    const QORISpecObject_var part = QORPartBuilder::GetRoot(document);
    QORFields(instance).SetObject("Reference", part);
    QORUpdateContainer(sheet.GetContainer());
  };
  QORDocument* const drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  for (const bool isClosedMeanwhile : {false, true}) {
    show(nut);
    if (isClosedMeanwhile) {
      drawing->Close();
      drawing->Load();
    }
    show(washer);
    for (const QORIDrwDimDimension_var& width : widths) Expect(width, 5);
  }
}
