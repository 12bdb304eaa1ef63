// Computes the dimensions of a thread: its length and its diameters.
#include "host/modeler/geometry.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionRep.m/LocalInterfaces/QORDrwDimRepAdapter.h"
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileFeatureDimRep.h"

// Presents a thread to the adapter as one element, its cylinder, and lets the kind of dimension
// decide which part of it is measured and where the line goes. It has no data of its own:
// geometry, view, text and transformations are asked of the thread at each call.
class QORDrwVolatileDimRep : public QORDrwDimRepAdapter {
  QOR_CLASS(QORDrwVolatileDimRep, QORIDrwDimRepresentation, QORDataExtension,
            QORDftVolatileFeatureDimRep::MetaObject()->GetName())

 public:
  HRESULT GetSupport(QORISpecObject_var& support, QORISpecObject_var& second) override;

 private:
  QORDftVolatileFeatureDimRep& Thread() const { return *QORCast<QORDftVolatileFeatureDimRep>(GetImpl()); }
  QORCylinder_var GetCylinder() const;

  QORIView_var GetView() override;
  HRESULT GetParents(const QORAnnDescription& description, const Wanted& wanted, Elements& elements) override;
  HRESULT ComputePositioning(QORDrwDimType kind, QORAnnPlacing& placing) override;
  HRESULT CompleteDescription(QORAnnDescription& description) override;
  bool HasUnavailableParent() override { return false; }
  void AfterCompute(const QORAnnExpert&, QORDrwDimType, const Wanted&) override {}
};
QOR_BOA(QORDrwVolatileDimRep, QORIDrwDimRepresentation)

QORCylinder_var QORDrwVolatileDimRep::GetCylinder() const {
  // The thread hands out a general geometry, which becomes a cylinder on return. Callers test the
  // result for null.
  QORGeometry_var cylinder;
  Thread().GetThreadGeometry(cylinder);
  return cylinder;
}

// The support is an information object requested from the thread, not the thread itself. On
// failure both arguments stay as they were.
HRESULT QORDrwVolatileDimRep::GetSupport(QORISpecObject_var& support, QORISpecObject_var& second) {
  QORIDftGenDimInfo_var info;
  if (const HRESULT result = Thread().CreateGenDimInfo(info); FAILED(result)) return result;
  support = info;
  second = nullptr;
  return S_OK;
}

QORIView_var QORDrwVolatileDimRep::GetView() {
  QORIView_var view;
  Thread().GetView(view);
  return view;
}

// The axis stands for a length, and the middle of the cylinder for a diameter that is seen from the side.
HRESULT QORDrwVolatileDimRep::GetParents(const QORAnnDescription& description, const Wanted&, Elements& elements) {
  const QORCylinder_var cylinder = GetCylinder();
  if (!cylinder) return E_FAIL;
  // For the other kinds the record stays as constructed, and the element stands for the cylinder
  // as such.
  QORAnnAssociativity record;
  if (description.GetMode() == DrwDimLength) record.Contour = ctAxis;
  if (description.GetMode() == DrwDimDiameterCylinder) record.CurvePoint = apCenter;
  auto parent = std::make_unique<QORAnnParent>(GetView(), cylinder, record, description.GetConfiguration());
  QORMathTransformation transformation;
  // Only S_OK counts, so another success code such as S_FALSE leaves the element without that
  // transformation. The variable can serve twice because the first matrix has been handed over
  // before the second is read.
  if (Thread().GetProductToViewTransformation(transformation) == S_OK) parent->SetAssemblyTransfo(transformation);
  if (Thread().GetUnfoldTransformation(transformation) == S_OK) parent->SetAlignedTransfo(transformation);
  elements.push_back(std::move(parent));
  return S_OK;
}

HRESULT QORDrwVolatileDimRep::ComputePositioning(QORDrwDimType kind, QORAnnPlacing& placing) {
  const QORCylinder_var cylinder = GetCylinder();
  if (AnnMissing(cylinder)) return E_UNEXPECTED;
  placing.mode = DimPosFirst;
  switch (kind) {
    case DrwDimLength:  // beside the thread, not beside its axis
      placing.domain = DimPosDomain1;
      // The element is the axis, so the radius is added to the offset: 5 with a radius of 4
      // becomes 9 from the axis, still 5 from the outline. Running this twice would add the radius
      // twice, which the flag in Position prevents.
      placing.value += cylinder->GetRadius();
      return S_OK;
    case DrwDimDiameterTangent:
      placing.domain = DimPosDomain1;
      return S_OK;
    case DrwDimDiameterCylinder:
      placing.domain = DimPosDomain2;
      return S_OK;
    case DrwDimDiameter:  // through the place that the user has chosen
      // DimPosNone makes ComputeDescription insist on a position and place the dimension by it,
      // without an offset.
      placing = {placing.point, 0, DimPosDomain0, DimPosNone};
      return S_OK;
    default:
      AnnReport("a thread has no such dimension");
      return E_UNEXPECTED;
  }
}

// The extension lines of a length start at the outline of the thread, not at its axis.
HRESULT QORDrwVolatileDimRep::CompleteDescription(QORAnnDescription& description) {
  // The text is set for each kind; what follows concerns lengths alone.
  QORUnicodeString text;
  Thread().GetThreadText(text, description.GetMode());
  description.SetStringValue(text);
  if (description.GetMode() != DrwDimLength) return S_OK;

  const QORCylinder_var cylinder = GetCylinder();
  if (AnnMissing(cylinder)) return E_UNEXPECTED;
  // A vector as long as the radius, pointing from the start of the first extension line towards
  // the dimension line. A line from (0,0) to (0,9) and a radius of 4 give (0,4).
  const QORMathVector2D outwards =
      cylinder->GetRadius() * QORMathDirection2D(description.Pt1LDC() - description.Pt1LDR());
  const QORMathLine2D other(description.Pt2LDR(), QORMathDirection2D(description.Pt2LDC() - description.Pt2LDR()));
  // Both starts move by the same vector, so the second has to stay on its own extension line. With
  // one from (20,0) to (20,9), the point (20,4) lies on it and the starts become (0,4) and (20,4).
  // Were it slanted, the point would miss it and both starts would stay on the axis.
  if (other.DistanceTo(description.Pt2LDR() + outwards) > GetDrwTolerance(DrwLength)) return S_OK;
  description.Pt1LDR() = description.Pt1LDR() + outwards;
  description.Pt2LDR() = description.Pt2LDR() + outwards;
  return S_OK;
}
