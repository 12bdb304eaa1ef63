#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwDimSystemMdl.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"

HRESULT QORDrwDimSystemMdl::GetNewDimensionReference(QORBaseUnknown_var&, QORMathPoint2D*, const QORMathPoint2D*) {
  return E_NOTIMPL;
}
HRESULT QORDrwDimSystemMdl::AddDimensionFromSelection(QORAnnSelection*, QORIDrwDimDimension**, unsigned char, int) {
  return E_NOTIMPL;
}
HRESULT QORDrwDimSystemMdl::OffsetSystem(QORMathVector2D, int, int, const QORMathPoint2D*) { return E_NOTIMPL; }
HRESULT CreateSystemMember(const QORIDrwDimSystem_var&, const QORBaseUnknown_var&, const QORMathPoint2D&, int,
                           QORIDrwDimDimension_var&) {
  return E_NOTIMPL;
}
