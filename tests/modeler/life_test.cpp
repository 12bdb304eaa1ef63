// Who holds modeler objects, and what is left of them when their container is gone.
#include <gtest/gtest.h>

#include <cmath>

#include "host/features/document.h"
#include "host/features/spec_object.h"
#include "host/modeler/body_builder.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"

namespace {

using Cells = QORListValQORBaseUnknown_var;

// The smallest attribute that can be attached and found again. Lookup goes by the id it hands out,
// so it is found under its own id and not under that of its base class.
class TestMark : public QORPXMAttribute {
  QOR_CLASS(TestMark, QORPXMAttribute, QORImplementation)
 public:
  static QORPXMAttrId id;
  const QORPXMAttrId* GetPXMAttrId() const override { return &id; }
};
QORPXMAttrId TestMark::id;

}  // namespace

TEST(ModelerLife, ObjectsOutliveTheirContainer) {
  // The count covers the whole process, so it is compared with its value at the start and not with
  // 0. Containers that other tests have left open then make no difference.
  const int containers = QORModelerProbe::GetContainerCount();
  QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  const QORCircle_var circle = container->CreateCircle(5, QORMathPlane());
  const QORPLine_var line = container->CreatePLine({0, 0}, {3, 4});
  const QORBody_var body = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 1, 2, 3, "box");
  const QORFace_var face = body->ListFaces()[1];
  // The circle, the line and the body are the three. The face is a cell of the body and does not
  // count as an object of its own.
  EXPECT_EQ(QORModelerProbe::GetObjectCount(container), 3);
  EXPECT_TRUE(circle->GetFactory() == container && face->GetFactory() == container);

  LifeCycleObject_var(container)->remove(0);
  QORClosePXMContainer(container);
  EXPECT_EQ(QORModelerProbe::GetContainerCount(), containers);
  // Closing marks the objects as null and cuts their way back to the factory, but whoever holds
  // one can still read its geometry. The surface is even fetched from the face after the close.
  for (const QORPXMObject_var& object : {QORPXMObject_var(circle), QORPXMObject_var(line), QORPXMObject_var(face),
                                         QORPXMObject_var(face->GetSurface())}) {
    EXPECT_EQ(object->IsNull(), 1);
    EXPECT_FALSE(object->GetFactory());
  }
  EXPECT_EQ(circle->GetRadius(), 5);
  // A line's parameter is the length from its start, so 5 is the far end (3, 4).
  EXPECT_EQ(line->EvalPoint(5).y, 4);
  EXPECT_STREQ(face->GetSurface()->IsA(), "QORPlane");
  // The handle to a closed container may still be used, but creating or copying into it gives an
  // empty handle and does not throw.
  EXPECT_FALSE(container->CreatePoint({1, 2, 3}));
  EXPECT_FALSE(QORCloneManager::Copy(circle, container));

  container = nullptr;
  EXPECT_EQ(circle->GetRadius(), 5);
}

TEST(ModelerLife, ARemovedBodyLeavesItsHeldCellsUnlessTheyGoWithIt) {
  const QORGeoFactory_var container = QORCreatePXMContainer(0.001), other = QORCreatePXMContainer(0.001);
  // The flag doubles as the expected value: IsNull must give 0 for the held cells when dependents
  // stay and 1 when they go too.
  for (const int withDependents : {0, 1}) {
    QORBody_var body = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 1, 2, 3, "box");
    const QOREdge_var edge = body->ListEdges()[1];
    const QORCurve_var curve = edge->GetCurve();

    other->Remove(body, withDependents);  // not its own
    EXPECT_EQ(body->IsNull(), 0);
    container->Remove(body, withDependents);
    EXPECT_EQ(body->IsNull(), 1);
    // Removing a body twice must do no harm. Dropping the last handle to it afterwards shows that
    // the edge keeps what it needs by itself, as it still finds its two faces.
    container->Remove(body, withDependents);
    body = nullptr;

    EXPECT_EQ(edge->IsNull(), withDependents);
    EXPECT_EQ(curve->IsNull(), withDependents);
    Cells faces;
    edge->ListBoundedCells(nullptr, faces);
    ASSERT_EQ(faces.Size(), 2);
    EXPECT_EQ(QORFace_var(faces[1])->IsNull(), withDependents);
    EXPECT_EQ(QORModelerProbe::GetObjectCount(container), 0);
  }
}

TEST(ModelerLife, CellsStayTheSameObjectsWhileTheirBodyLives) {
  const QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  const QORBody_var body = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 1, 2, 3, "box");
  // Fetches the face anew on each call and keeps no handle in between. The tag and the attribute
  // must therefore last with the body, not with a caller who happens to hold the face.
  const auto firstFace = [&] { return QORFace_var(body->ListFaces()[1]); };
  const int tag = firstFace()->GetTag();
  const QORPXMAttribute_var mark = QORPXMAttribute_var::Adopt(new TestMark);
  firstFace()->SetAttribute(mark);
  EXPECT_EQ(firstFace()->GetTag(), tag);
  EXPECT_TRUE(firstFace()->GetAttribute(&TestMark::id) == static_cast<QORPXMAttribute*>(mark));
  EXPECT_FALSE(firstFace()->GetAttribute(&QORPXMAttribute::_UAID));
  EXPECT_TRUE(container->GetByTag(body->GetTag()) == body);
  // Only the body can be found by its tag; a cell's tag leads to nothing in the container.
  EXPECT_FALSE(container->GetByTag(tag));
}

TEST(ModelerLife, CopiesCarryAttributesAndStandOnTheirOwn) {
  const QORGeoFactory_var container = QORCreatePXMContainer(0.001), other = QORCreatePXMContainer(0.001);
  const QORPCircle_var circle = container->CreatePCircle(5, {1, 2}, 0, 1);
  const QORPXMAttribute_var mark = QORPXMAttribute_var::Adopt(new TestMark);
  circle->SetAttribute(mark);
  const QORPCircle_var copy = QORCloneManager::Copy(circle, other);
  circle->SetRadius(9);
  EXPECT_EQ(copy->GetRadius(), 5);
  EXPECT_TRUE(copy->GetAttribute(&TestMark::id));
  EXPECT_TRUE(copy->GetSupport() == circle->GetSupport());
  EXPECT_TRUE(copy->GetFactory() == other);

  // A second handle to the same object, not another copy, so moving it shows in the centre of the
  // first: (1, 2) becomes (11, 2).
  QORPCurve_var moving = copy;
  QORTransfoManager::TranslateUV(moving, {10, 0});
  EXPECT_EQ(copy->GetCenter(), QORMathPoint2D(11, 2));

  // A mirror that doubles the size.
  const QORMathTransformation mirror({{-2, 0, 0}, {0, 2, 0}, {0, 0, 2}}, {0, 0, 1});
  const QORBody_var box = QORBodyBuilder::MakeBox(container, {1, 0, 0}, 1, 2, 3, "box");
  for (const QORGeometry_var& source :
       {QORGeometry_var(box), QORGeometry_var(container->CreateCircle(5, QORMathPlane())), QORGeometry_var(circle),
        QORGeometry_var(container->CreatePoint({1, 2, 3}))}) {
    // A temporary copy must not be entered in the source's container, so the count stays the same
    // while the copy exists.
    const int before = QORModelerProbe::GetObjectCount(container);
    const QORGeometry_var moved = QORGeoTemporary::Create(source, mirror);
    ASSERT_TRUE(moved) << source->IsA();
    EXPECT_STREQ(moved->IsA(), source->IsA());
    EXPECT_EQ(QORModelerProbe::GetObjectCount(container), before);
    // Both handles are set, but only the first decides: the body and the point are not curves and
    // skip the sampling. For curves the same share must give the mirrored place, so the copy also
    // has to run in the same direction.
    if (const QORCurve_var from = source, to = moved; from)
      for (const double share : {0.0, 0.4, 1.0}) {
        const auto at = [share](const QORCurve_var& curve) {
          const QORCrvLimits limits = curve->GetLimits();
          return curve->EvalPoint(limits.GetLow() * (1 - share) + limits.GetHigh() * share);
        };
        EXPECT_NEAR(at(to).DistanceTo(mirror * at(from)), 0, 1e-12) << source->IsA();
      }
  }
  const QORBody_var moved = QORTransfoManager::Copy(box, mirror, other);
  double low, high;
  QORCreateDirBodyExtremum(moved, QORMathDirection(1, 0, 0), {0, 0, 0}, low, high);
  EXPECT_NEAR(low, -4, 1e-7);
  EXPECT_NEAR(high, -2, 1e-7);
  Cells top;
  moved->FindCells("box.5", top);
  ASSERT_EQ(top.Size(), 1);
  EXPECT_NEAR(QORFace_var(top[1])->GetBox().GetLowLimit().z, 7, 1e-7);
  // A shear would turn the box's right angles into others, so the copy is refused by throwing and
  // not by an empty result.
  const QORMathTransformation skewed({{1, 0, 0}, {1, 1, 0}, {0, 0, 1}}, {0, 0, 0});
  EXPECT_THROW(QORTransfoManager::Copy(box, skewed, other), QORErrorGeometry::ThrowSmartPtr);
}

TEST(ModelerLife, CellsAndBodiesTellWhereTheyBelong) {
  const QORGeoFactory_var factory = QORCreatePXMContainer(0.001);
  const auto features = QORVar<QORFeatureContainer>::Adopt(new QORFeatureContainer(QORFeatureContainer::Clipboard));
  factory->SetOwner(features);
  const QORBody_var body = QORBodyBuilder::MakeBox(factory, {0, 0, 0}, 1, 2, 3, "box");
  for (const QORILinkableObject_var object : {QORBaseUnknown_var(body), QORBaseUnknown_var(body->FindCell("box.1"))}) {
    ASSERT_TRUE(object);
    _SEQUENCE_octet name;
    EXPECT_TRUE(object->GetContainer(nullptr) == features);
    EXPECT_EQ(object->GetLinkName(name, 0), E_NOTIMPL);
  }
  // The body outlives the close and the features are still held here, yet the way from one to the
  // other is gone.
  QORClosePXMContainer(factory);
  EXPECT_FALSE(QORILinkableObject_var(body)->GetContainer(nullptr));
}

TEST(ModelerLife, DegenerateGeometryIsNotMade) {
  const QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  const QORMathPlane plane;
  // Each comparison with NaN is false, so a test such as "radius <= 0" would let it through. The
  // factory must refuse it all the same.
  const double nan = std::nan("");
  EXPECT_FALSE(container->CreateLine(QORMathPoint(1, 2, 3), QORMathPoint(1, 2, 3)));
  EXPECT_FALSE(container->CreateCircle(0, plane));
  EXPECT_FALSE(container->CreateCircle(nan, plane));
  EXPECT_FALSE(container->CreateEllipse(5, 0, plane));
  EXPECT_FALSE(container->CreateSpline({{1, 2, 3}}));
  EXPECT_FALSE(container->CreateSpline({{1, 2, 3}, {1, 2, 3}, {4, 5, 6}}));
  EXPECT_FALSE(QORBodyBuilder::MakeBox(container, {0, 0, 0}, 1, 0, 1));
  for (const QORRawColldouble& profile :
       {QORRawColldouble{}, QORRawColldouble{0, 0}, QORRawColldouble{0, 0, 1, 5}, QORRawColldouble{0, 0, 7, 5, 5},
        QORRawColldouble{0, 0, 4, 99, 1, 1}, QORRawColldouble{0, 0, 1, 5, 0}, QORRawColldouble{5, 0, 0, -1}})
    EXPECT_FALSE(QORBodyBuilder::MakePad(container, plane, profile, 5)) << profile.Size();
  // A refused object must leave nothing behind, not even parts made before the refusal. The count
  // has to be taken before the valid circle below is created.
  EXPECT_EQ(QORModelerProbe::GetObjectCount(container), 0);

  const QORPCircle_var circle = container->CreatePCircle(5, {0, 0}, 0, 1);
  // Unlike creation, a setter has no empty handle to return, so it throws, and the old radius must
  // remain.
  EXPECT_THROW(circle->SetRadius(-1), QORErrorGeometry::ThrowSmartPtr);
  EXPECT_EQ(circle->GetRadius(), 5);
}

TEST(ModelerLife, TestsCanMakeTheModelerFail) {
  const QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  // The second creation from here fails, and only that one: the third works again. The probe is
  // shared by the whole process, so the failure has to be used up within this test.
  QORModelerProbe::FailAfter(2);
  EXPECT_TRUE(container->CreatePoint({1, 2, 3}));
  EXPECT_THROW(container->CreatePoint({1, 2, 3}), QORErrorGeometry::ThrowSmartPtr);
  EXPECT_TRUE(container->CreatePoint({1, 2, 3}));
}
