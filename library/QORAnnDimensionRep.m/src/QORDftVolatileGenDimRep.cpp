/*
 * Offers a constraint of the part as a dimension of a drawing view. CreateRepresentation ties
 * together the record of origin, the constraint and the view, and ComputeDescription has
 * DimensionOrigin describe the constraint in that view. Of what callers set, only the position
 * enters the description; mode, domain and offset are merely kept for GetPositioning.
 */
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileGenDimRep.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionOrigin.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

HRESULT QORDftVolatileGenDimRep::CreateRepresentation(const QORBaseUnknown_var& element,
                                                      const QORBaseUnknown_var& constraint,
                                                      QORIDrwDimRepresentation_var& representation,
                                                      const QORIView_var& view) {
  if (AnnMissing(element) || AnnMissing(constraint)) return E_UNEXPECTED;
  const QORIDftGenDimInfo_var info = element;
  const QORIDimCst_var measured = constraint;
  if (!info || !measured) return E_FAIL;
  const QORIDrwEltInView_var shown = QORISpecObject_var(element)->GetFather();
  // A view that is given wins over the one in which the element's father stands.
  const QORIView_var shownIn = view || !shown ? view : shown->GetParentView();
  if (AnnMissing(shownIn)) return E_FAIL;
  representation = QORIDrwDimRepresentation_var::Adopt(new QORDftVolatileGenDimRep(info, measured, shownIn));
  return S_OK;
}

HRESULT QORDftVolatileGenDimRep::Refuse() {
  AnnFails(false, "the part computes this dimension");
  return E_UNEXPECTED;
}

HRESULT QORDftVolatileGenDimRep::SetCreationData(const QORMathPoint2D* position, int measuring, int,
                                                 const QORMathPoint2D* direction, QORAnnLimitingPoints* limits,
                                                 double offset) {
  position_.reset();
  if (position) position_ = *position;
  // The position is already taken over when this refuses, so it holds for the next
  // ComputeDescription all the same.
  if (direction || limits || measuring == DrwDimDirectionMeasure) return Refuse();
  // An offset from SetPositioning is kept, whichever of the two calls comes last.
  if (!isPositioned_) offset_ = offset;
  return S_OK;
}

HRESULT QORDftVolatileGenDimRep::SetPositioning(int mode, int domain, double offset) {
  mode_ = mode;
  domain_ = domain;
  offset_ = offset;
  isPositioned_ = true;
  return S_OK;
}
HRESULT QORDftVolatileGenDimRep::GetPositioning(int& mode, int& domain, double& offset) {
  mode = mode_;
  domain = domain_;
  offset = offset_;
  return S_OK;
}

HRESULT QORDftVolatileGenDimRep::ComputeDescription(QORAnnDescription& description, QORDrwDimBuildOrigin) {
  const bool isAngle = QORAnnServices::GetDimType(constraint_->GetCstType()) == DrwDimAngle;
  // Angles and lengths don't mix: a constraint that measures a length can't fill a description
  // made for an angle, nor the other way round.
  if (isAngle != (description.GetMode() == DrwDimAngle)) return E_FAIL;
  DimensionOrigin origin;
  if (!origin.Read(info_, view_) || !origin.described) return E_FAIL;
  const auto computed = origin.Describe(constraint_, description.GetMode(), GenStrong, view_);
  if (!computed) return E_FAIL;
  if (position_) computed->MoveDimensionLine(*position_);
  // Replaced only at the end, so a failure leaves the caller's description untouched.
  description = *computed;
  return S_OK;
}

HRESULT QORDftVolatileGenDimRep::GetViewPlane(QORMathPlane& plane) {
  plane = QORAnnMathServices::GetViewPlane(view_);
  return S_OK;
}

HRESULT QORDftVolatileGenDimRep::GetSupport(QORISpecObject_var& support, QORISpecObject_var& second) {
  support = info_;
  second = constraint_;
  return S_OK;
}
