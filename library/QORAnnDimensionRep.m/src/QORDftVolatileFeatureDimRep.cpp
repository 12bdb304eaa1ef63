/*
 * Gathers what a drawing knows about a thread of a part and turns it into a cylinder, a text and a
 * record that a dimension can keep. The constructors do the gathering: from a drawn item, from a
 * drawn thread, or from a record that CreateGenDimInfo once filled. They stop early when something
 * is missing and leave members null, so CreateRepresentation asks IsThread before it hands the
 * object out. GetThreadGeometry later reads size and axis from the feature, lets the face correct
 * the axis, moves the result and keeps the cylinder for the next call.
 */
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileFeatureDimRep.h"

#include "host/drawing/generated.h"
#include "host/drawing/thread.h"
#include "host/features/path_object.h"
#include "host/modeler/factory.h"
#include "host/part/brep_access.h"
#include "host/part/tech_results.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

using Transformation = std::unique_ptr<QORMathTransformation>;

// Takes ownership of the matrix. An identity is deleted on return and becomes null, which CopyOut
// later reports as S_FALSE; null stays null.
Transformation UnlessIdentity(QORMathTransformation* made) {
  Transformation transformation(made);
  if (made && SUCCEEDED(QORAnnServices::IsTransfoIdentity(made))) return nullptr;
  return transformation;
}

// On S_FALSE the target keeps what it had, so a caller has to look at the result before using it.
int CopyOut(const Transformation& from, QORMathTransformation& to) {
  if (!from) return S_FALSE;
  to = *from;
  return S_OK;
}

bool IsDefined(const QORIPrtThreadStandard_var& thread) { return thread && thread->GetDefinitionFlag() != 0; }

// The thread that a pattern repeats, however often it was patterned. Null: it repeats something else.
QORBaseUnknown_var GetPatternedThread(QORIPrtPattern_var pattern) {
  // A pattern of a pattern of a thread takes two rounds: the first finds the inner pattern and
  // goes on with it, the second finds the thread. Anything that is neither thread nor pattern
  // makes the variable null and ends the loop.
  while (pattern) {
    const QORBaseUnknown_var patterned = pattern->GetPatterned();
    if (QORIPrtThreadStandard_var(patterned)) return patterned;
    pattern = patterned;
  }
  return nullptr;
}

}  // namespace

// ------------------------------------------------------------------------------------------------ Where it comes from

HRESULT QORDftVolatileFeatureDimRep::CreateRepresentation(const QORBaseUnknown_var& element,
                                                          QORIDrwDimRepresentation_var& representation, int version) {
  if (AnnMissing(element)) return E_UNEXPECTED;
  QORVar<QORDftVolatileFeatureDimRep> made;
  try {
    const QORBaseUnknown_var measured = QORGetEndOfPath(element);
    // Items and drawn threads are tried before the record, so an element that is both is read as
    // it is drawn now.
    if (QORIDrawItem_var(measured) || QORIDrwThread_var(measured))
      made = decltype(made)::Adopt(new QORDftVolatileFeatureDimRep(QORISpecObject_var(measured), version));
    else if (const QORIDftGenDimInfo_var info = measured)
      made = decltype(made)::Adopt(new QORDftVolatileFeatureDimRep(info, version));
    if (!made) return E_FAIL;
    // An object that isn't a thread clears the caller's variable, as does an error thrown while
    // gathering. An element of no fitting kind leaves it as it was.
    representation = made->IsThread() ? QORIDrwDimRepresentation_var(made) : QORIDrwDimRepresentation_var();
  } catch (const QORError::ThrowSmartPtr&) {
    representation = nullptr;
  }
  return representation ? S_OK : E_FAIL;
}

bool QORDftVolatileFeatureDimRep::IsThread() const {
  return view_ && (QORIPrtTechResThread_var(feature_) || QORIPrtThreadStandard_var(feature_));
}

QORDftVolatileFeatureDimRep::QORDftVolatileFeatureDimRep(const QORISpecObject_var& itemOrThread, int version)
    : version_(version) {
  // If the element is an item as well as a drawn thread, the item decides, both for the product
  // and for what is gathered.
  const QORIDrawItem_var item = itemOrThread;
  const QORIDrwThread_var thread = itemOrThread;
  const QORIDrwEltInView_var shown = itemOrThread;
  if (AnnFails(item || thread) || AnnMissing(shown)) return;
  if (item)
    product_ = item->GetProduct();
  else if (const QORIProduct_var spokenFor = itemOrThread)  // the drawn thread answers for its product
    product_ = spokenFor->GetGeometryObject();
  view_ = shown->GetParentView();
  if (AnnMissing(view_)) return;
  // View and product both have to be known by now. The view must also be set before the calls
  // below, since TakeAccess uses it.
  if (product_) productToView_ = UnlessIdentity(QORAnnViewContAccessTool::GetProductToViewMatrix(view_, product_));
  if (item)
    TakeItem(item);
  else
    TakeDrawnThread(thread);
}

void QORDftVolatileFeatureDimRep::TakeItem(const QORIDrawItem_var& item) {
  int flag = 1;
  QORMathTransformation* found = nullptr;
  // If either call fails, unfolding_ stays null and the thread counts as not unfolded.
  if (SUCCEEDED(item->GetGeneratingElement(sourceElement_, flag)) &&
      SUCCEEDED(QORAnnViewContAccessTool::GetUnfoldTransform(sourceElement_, &found)))
    unfolding_ = UnlessIdentity(found);
  QORBaseUnknown_var object;
  // The matrix found above already belongs to unfolding_ or is deleted. Without this reset,
  // described_ could take the same pointer a second time if the next call left it alone.
  found = nullptr;
  if (FAILED(item->GetDescribedFeature(&feature_, &object, &describedName_, &found))) return;
  described_.reset(found);
  describedObject_ = object;
  // The matrix is that of the described object and means nothing without it; GetThreadGeometry
  // would otherwise move the cylinder by it.
  if (!describedObject_) described_ = nullptr;
}

void QORDftVolatileFeatureDimRep::TakeDrawnThread(const QORIDrwThread_var& thread) {
  const QORBaseUnknown_var result = thread->GetThreadResult();
  if (!result) return;
  // Such a result is read directly and gets no access to a face, as ReadShape doesn't let a face
  // correct its axis.
  if (QORIPrtTechResThread_var(result)) {
    feature_ = result;
  } else if (const QORIPrtThreadStandard_var standard = result) {
    // The access is taken even if the thread isn't defined; feature_ then stays null and IsThread
    // refuses the object.
    if (IsDefined(standard)) feature_ = result;
    TakeAccess(thread);
  } else if (const QORIUdfFeature_var group = result) {
    QORListValQORBaseUnknown_var members;
    group->ListMembers(members);
    // A group counts only when its single member is a defined thread, as with several it would be
    // open which one is drawn. The list starts at 1.
    if (members.Size() == 1 && IsDefined(members[1])) feature_ = members[1];
  } else {
    // The access has to come first, because the features that made the face are asked from it.
    // Only if none of them is a thread is the result followed as a pattern.
    TakeAccess(thread);
    QORListValQORBaseUnknown_var makers;
    if (access_) access_->ListFeatures(makers);
    for (const QORBaseUnknown_var& maker : makers)
      if (QORIPrtThreadStandard_var(maker)) feature_ = maker;  // the last one cuts what the others have left
    if (!feature_) feature_ = GetPatternedThread(result);
  }
}

void QORDftVolatileFeatureDimRep::TakeAccess(const QORIDrwThread_var& thread) {
  QORCell_var cell;
  QORBody_var body;
  double *start = nullptr, *end = nullptr;
  const HRESULT result = thread->GetGeometry(cell, body, start, end);
  // Both arrays belong to the caller of GetGeometry. They are taken over before the result is
  // checked, so that they are freed on failure too.
  const std::unique_ptr<double[]> unused[] = {std::unique_ptr<double[]>(start), std::unique_ptr<double[]>(end)};
  if (SUCCEEDED(result) && body)
    QORCntrTopoUtilities::CreateBRepAccess(cell, body, view_, QORCntrTopoUtilities::IsViewExtractedByManuf(view_),
                                           access_);
}

QORDftVolatileFeatureDimRep::QORDftVolatileFeatureDimRep(const QORIDftGenDimInfo_var& info, int version)
    : version_(version) {
  // The view is found through the father, so the record must already belong to a dimension that
  // stands in a view. Otherwise view_ stays null and IsThread refuses the object.
  if (AnnMissing(info)) return;
  info->GetDescribedProduct(product_);
  const QORISpecObject_var kept = info;
  const QORIDrwEltInView_var dimension = kept ? kept->GetFather() : QORISpecObject_var();
  if (AnnMissing(dimension)) return;
  view_ = dimension->GetParentView();
  if (!view_) return;
  QORISpecObject_var second;
  info->GetFeatures(feature_, second);
  // Needs the view found above. The matrix returned belongs to this object from here on.
  described_.reset(info->GetTransfo(view_));
  access_ = info->GetBRepAccess();
}

// ---------------------------------------------------------------------------------------------------------- Its shape

struct QORDftVolatileFeatureDimRep::Shape {
  // Diameter and depth stay as they are, so the transformation is expected to keep lengths.
  void Move(const QORMathTransformation& transformation) {
    origin = transformation * origin;
    direction = transformation * QORMathVector(direction);
  }
  QORMathAxis GetAxis() const {
    // The vector built from these is square to the direction, since its product with (x, y, z)
    // cancels to 0. The direction (0, 0, 1) gives (0, 1, 0). The same direction thus leads to the
    // same axes each time.
    const auto& [x, y, z] = std::tie(direction.x, direction.y, direction.z);
    // Nothing is left of this one when all three are the same: the plane then takes any that is square to the axis.
    const QORMathVector first(y * y - x * z, z * z - x * y, x * x - y * z);
    QORMathDirection axis, square;
    QORMathPlane(origin, direction, first).GetDirections(axis, square);
    return {origin, square, Cross(axis, square), axis};
  }

  double diameter = 0, depth = 0;
  QORMathPoint origin;
  QORMathDirection direction;
  bool isOnFace = true;  // so that the face tells the axis better
};

HRESULT QORDftVolatileFeatureDimRep::ReadShape(Shape& shape) const {
  // The order matters: a result of this kind is read first and marked as not on a face, so
  // GetThreadGeometry skips TakeAxisOfFace for it.
  if (const QORIPrtTechResThread_var result = feature_) {
    result->GetDiameter(shape.diameter);
    result->GetDepth(shape.depth);
    const QORITerTechResBase_var base = feature_;
    QORMathAxis axis;
    if (base && SUCCEEDED(base->GetAxis("", axis))) {
      shape.origin = axis.GetOrigin();
      shape.direction = axis.GetThirdDirection();
    }
    shape.isOnFace = false;
    return S_OK;
  }
  if (const QORINewHole_var hole = feature_) {
    constexpr int Counterbored = 2, Simple = 0;
    if (AnnFails(hole->GetType() == 1)) return E_UNEXPECTED;
    shape.depth = hole->GetDepth();
    shape.diameter = hole->GetDiameter();
    hole->GetPosition(shape.origin, shape.direction);
    int first = 0, second = 0;
    hole->GetModes(first, second);
    const QORICounterBoredHole_var counterbored = feature_;
    // The thread starts below the counterbore. With a depth of 5 and the direction (0, 0, -1), an
    // origin at z = 0 moves to z = -5.
    if (first == Counterbored && second == Simple && counterbored)
      shape.origin = shape.origin + counterbored->GetCounterboreDepth() * shape.direction;
    return S_OK;
  }
  const QORIThread_var thread = feature_;
  const QORIPrtThread_var placed = feature_;
  if (!thread || !placed) return E_FAIL;
  shape.depth = thread->GetDepth();
  shape.diameter = thread->GetDiameter();
  const QORElementarySurface_var support = thread->GetSupport();
  if (AnnMissing(support)) return E_UNEXPECTED;
  const QORMathVector axis = support->GetAxis().GetThirdDirection();
  shape.origin = placed->GetOrigin();
  // The support gives the line of the axis, the placement only which way it runs. An axis (0, 0,
  // 1) with a placement of (0, 0, -1) has the product -1 and is turned round.
  shape.direction = axis * placed->GetDirection() < 0 ? -axis : axis;
  return S_OK;
}

// The caller has to make sure that access_ isn't null. A face that is no cylinder or cone leaves
// the shape as the feature gave it, which is no failure.
HRESULT QORDftVolatileFeatureDimRep::TakeAxisOfFace(Shape& shape) const {
  // Older dimensions look for the face in the tool of its feature alone.
  const bool isLookedFor =
      version_ < 1 || version_ >= SinceAxesEverywhere ||
      access_->Resolve(QORMfSymbolicLinkServices::GetFinalScopeAccess(access_->GetFeature())).Size() > 0;
  const QORListValQORBaseUnknown_var cells = isLookedFor ? access_->ListCells() : QORListValQORBaseUnknown_var();
  // The first cell listed is used; with none, or when the list wasn't asked for, the access's own
  // cell.
  const QORBaseUnknown_var cell = cells.Size() ? cells[1] : QORBaseUnknown_var(access_->GetCell());
  if (!cell) return E_FAIL;
  const QORAnnSurfEval surface(cell, QORAnnSurfEval::AsStored, QORAnnConfiguration(version_));
  const QORElementarySurface_var round = surface.AsCylinderOrCone();
  if (!round) return S_OK;
  // The face may be one that a pattern has made. It tells where the axis lies, the feature where on it the thread
  // starts and which way it runs, unless it was turned.
  const QORMathAxis axis = round->GetAxis();
  // For a face axis through (10, 0, 0) along z, a thread at (0, 0, 3) running (0, 0, -1) moves to
  // (10, 0, 3) and still runs (0, 0, -1). If the directions aren't parallel, origin and direction
  // both come from the face.
  if (shape.direction.IsParallel(axis.GetThirdDirection())) {
    shape.origin = QORMathLine(axis.GetOrigin(), shape.direction).Project(shape.origin);
  } else {
    shape.origin = axis.GetOrigin();
    shape.direction = axis.GetThirdDirection();
  }
  return S_OK;
}

HRESULT QORDftVolatileFeatureDimRep::GetThreadGeometry(QORGeometry_var& geometry) {
  if (cylinder_) {
    geometry = cylinder_;
    return S_OK;
  }
  QORGeoFactory_var factory;
  if (AnnMissing(view_) || AnnMissing(feature_) ||
      FAILED(QORAnnViewContAccessTool::GetPXMOrYqContFromFeature(view_, nullptr, factory)))
    return E_UNEXPECTED;
  Shape shape;
  HRESULT result = ReadShape(shape);
  if (SUCCEEDED(result) && shape.isOnFace && access_) result = TakeAxisOfFace(shape);
  if (FAILED(result)) return result;
  // Written as a negation so that a value that isn't a number fails as well.
  if (!(shape.diameter > 0 && shape.depth > 0)) return E_FAIL;
  // The moves come after TakeAxisOfFace, which compares the feature with the face before either is
  // moved.
  if (described_) shape.Move(*described_);
  // The hole's own transformation is applied only when there is no access to a face.
  if (const QORIPrtHole_var hole = feature_; hole && !access_) shape.Move(hole->GetTransformation());
  // A diameter of 10 and a depth of 20 give a full cylinder of radius 5 that runs from 0 to 20
  // along the axis. If none is made, cylinder_ stays null and the next call tries again.
  cylinder_ = QORAnnPXMServices::TakeOut(
      factory->CreateCylinder(shape.GetAxis(), shape.diameter / 2, 0, shape.depth, 0, QOR2PI));
  geometry = cylinder_;
  return cylinder_ ? S_OK : E_FAIL;
}

// ----------------------------------------------------------------------------------------------------- What it tells

HRESULT QORDftVolatileFeatureDimRep::GetThreadText(QORUnicodeString& text, QORDrwDimType kind) const {
  if (kind == DrwDimLength) return S_OK;
  if (AnnMissing(feature_)) return E_UNEXPECTED;
  QORUnicodeString description, key;
  unsigned char hasKey = 0;
  // Only a key replaces the text. A failed lookup or a mere description still gives S_OK, so the
  // caller sees no difference but the unchanged text.
  if (SUCCEEDED(QORDrwDimServices::GetThreadKeyOrDescriptionFrom3DSpec(feature_, description, key, hasKey)) && hasKey)
    text = key;
  return S_OK;
}

HRESULT QORDftVolatileFeatureDimRep::GetView(QORIView_var& view) const {
  view = view_;
  return S_OK;
}
int QORDftVolatileFeatureDimRep::GetProductToViewTransformation(QORMathTransformation& transformation) const {
  return CopyOut(productToView_, transformation);
}
int QORDftVolatileFeatureDimRep::GetUnfoldTransformation(QORMathTransformation& transformation) const {
  return CopyOut(unfolding_, transformation);
}

HRESULT QORDftVolatileFeatureDimRep::CreateGenDimInfo(QORIDftGenDimInfo_var& info) const {
  if (AnnMissing(view_) || AnnMissing(feature_)) return E_UNEXPECTED;
  // The new feature is created in the container of the view.
  const QORIDrwFactory_var factory = QORISpecObject_var(view_)->GetFeatContainer();
  if (AnnMissing(factory)) return E_UNEXPECTED;
  QORIDftGenDimInfo_var made;
  const auto out = made.ReceiveAny();
  if (FAILED(factory->Create(out.iid, out.object))) return E_FAIL;
  // Set only once the feature exists, so on failure the caller's variable stays as it was.
  info = made;
  info->SetFeatureData(feature_, product_, sourceElement_, nullptr);
  if (describedObject_) info->SetDescribedObject(describedObject_, describedName_, described_.get());
  if (access_) info->SetBRepAccess(access_);
  return S_OK;
}
