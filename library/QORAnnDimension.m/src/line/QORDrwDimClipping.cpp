// The clipping of a dimension, kept in attributes of the dimension itself.
#include "host/features/feature_types.h"
#include "host/math/finite.h"
#include "host/math/math2d.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

class QORDrwDimClipping : public QORImplements<QORIDrwDimClipping> {
  QOR_CLASS(QORDrwDimClipping, QORIDrwDimClipping, QORCodeExtension, "DrwDimension")

 public:
  HRESULT SetClipping(const double point[2], int mode) override;
  HRESULT RemoveClipping() override { return Store(QORMathPoint2D(), None); }
  HRESULT GetClipping(double point[2], int* mode) override;
  HRESULT GetClippingMode(int* mode) override;
  int GetStoredClippingMode() override;

 private:
  // Older drawings hold the modes themselves, newer ones two more.
  enum Mode : int { None = 0, First = 1, Second = 2, StoredShift = 2 };

  HRESULT Store(const QORMathPoint2D& point, int mode);
};
QOR_BOA(QORDrwDimClipping, QORIDrwDimClipping)

namespace {

using Keys = QORKeySetDraftCatalog;

// Only linear dimension lines can answer yes; any other kind counts as not foreshortened. The
// dimension must not be null.
bool IsForeshortened(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionLineLinear_var line = dimension->GetDimensionLine();
  return line && line->IsForshortened();
}

}  // namespace

HRESULT QORDrwDimClipping::Store(const QORMathPoint2D& point, int mode) {
  const QORISpecAttrAccess_var attributes = GetImpl();
  if (!attributes) return E_FAIL;
  // Removing a clipping that was never set leaves the dimension without the attributes instead of
  // writing zeros into it.
  if (mode == None && !attributes->IsValued(Keys::GetKeyDrwDimensionClippingMode())) return S_OK;
  attributes->SetDouble(Keys::GetKeyDrwDimensionClippingLengthOrPtX(), point.x);
  attributes->SetDouble(Keys::GetKeyDrwDimensionClippingLengthOrPtY(), point.y);
  // First (1) is stored as 3 and Second (2) as 4, while None stays 0. GetClippingMode undoes this
  // shift.
  return attributes->SetInt(Keys::GetKeyDrwDimensionClippingMode(), mode == None ? None : mode + StoredShift);
}

HRESULT QORDrwDimClipping::SetClipping(const double point[2], int mode) {
  if (!point || !AreFinite(point[0], point[1]) || mode < None || mode > Second) return E_INVALIDARG;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  // A line is either foreshortened or clipped, so the request fails and an already stored clipping
  // is not touched.
  if (IsForeshortened(dimension)) return E_FAIL;
  return Store(QORMathPoint2D(point), IsASingleSidedDim(dimension) ? Second : mode);
}

// S_OK means a clipping in effect. S_FALSE covers two cases: none is stored, with the mode None,
// or the line is foreshortened, and then the mode still tells what is stored.
HRESULT QORDrwDimClipping::GetClippingMode(int* mode) {
  if (!mode) return E_INVALIDARG;
  const int stored = GetStoredClippingMode();
  *mode = stored > StoredShift ? stored - StoredShift : stored;
  // Stored 3 and the older 1 both arrive as First, 4 and 2 as Second. A stored 5 would arrive as 3
  // and is treated as no clipping.
  if (*mode != First && *mode != Second) {
    *mode = None;
    return S_FALSE;
  }
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  return IsForeshortened(dimension) ? S_FALSE : S_OK;
}

// The point may be null when only the mode is wanted, and it is filled only on S_OK.
HRESULT QORDrwDimClipping::GetClipping(double point[2], int* mode) {
  const HRESULT result = GetClippingMode(mode);
  if (result != S_OK || !point) return result;
  // Needs no check: a mode other than None was just read through the same interface.
  const QORISpecAttrAccess_var attributes = GetImpl();
  point[0] = attributes->GetDouble(Keys::GetKeyDrwDimensionClippingLengthOrPtX());
  point[1] = attributes->GetDouble(Keys::GetKeyDrwDimensionClippingLengthOrPtY());
  return S_OK;
}

// Gives the attribute as it is, shift included, so a newer First is 3 here and not 1.
int QORDrwDimClipping::GetStoredClippingMode() {
  const QORISpecAttrAccess_var attributes = GetImpl();
  return attributes ? attributes->GetInt(Keys::GetKeyDrwDimensionClippingMode()) : None;
}
