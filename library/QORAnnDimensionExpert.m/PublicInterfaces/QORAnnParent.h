// The geometry that a dimension measures already. Nobody picks it: the dimension's record tells which edge, axis or
// silhouette of the element it is, and where the dimension hangs on it.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotable.h"

class QORAnnParent : public QORAnnAnnotable {
  QOR_PLAIN_CLASS(QORAnnParent, QORAnnAnnotable)
 public:
  QORAnnParent(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element, const QORAnnAssociativity& record,
               const QORAnnConfiguration& configuration);
  QORAnnParent(const QORBaseUnknown_var& view, const QORListValQORBaseUnknown_var& elements,
               const QORAnnAssociativity& record, const QORAnnConfiguration& configuration);
  QORAnnParent(const QORMathPlane& plane, const QORBaseUnknown_var& element, const QORAnnAssociativity& record,
               const QORBaseUnknown_var& view, const QORAnnConfiguration& configuration);
  QORAnnParent(const QORIDrwConnector_var& connector, const QORAnnConfiguration& configuration);

  QORAnnParent* Copy() const override { return new QORAnnParent(*this); }

  // Of an element of a part: finds what the record names, and how the view shows it. Always S_OK: ask for the 2D
  // geometry, which is empty when the element no longer has that.
  HRESULT FormatData() override { return Compute2DDataFor3DParent(); }
  HRESULT Compute2DDataFor3DParent();

  // Carried for the callers.
  HRESULT GetCellList(QORListValQORBaseUnknown_var& cells) const;
  HRESULT SetCellList(const QORListValQORBaseUnknown_var& cells);
  HRESULT GetSelectionPoint(QORMathPoint2D& point) const;  // E_FAIL: none was set
  HRESULT SetSelectionPoint(const QORMathPoint2D& point);

  HRESULT IsSameParent(const QORAnnParent& other) const;  // S_OK the same, else an error

 private:
  std::optional<QORMathPoint2D> point_;
  QORListValQORBaseUnknown_var cells_;
};
