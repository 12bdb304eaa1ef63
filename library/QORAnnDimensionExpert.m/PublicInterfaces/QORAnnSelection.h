// An element that was picked in a view, and where.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotable.h"

class QORAnnParent;
class QORFace;
using QORFace_var = QORVar<QORFace>;
class QORIDrawItem;
using QORIDrawItem_var = QORVar<QORIDrawItem>;
class QORIProduct;
using QORIProduct_var = QORVar<QORIProduct>;

// What is meant by a pick. In the planes of a part's own annotations the axis is meant only where the pick lies on it.
enum : QORAnnInfo {
  AnnPickSide = 0,    // of a round element one side of its silhouette, never the axis
  AnnPickAxis = 1,    // the axis or centre of a round element
  AnnPickElement = 2  // what lies under the pick
};

// What a section's profile is to a face that is picked on one of its lines.
enum QORAnnCutMode : int {
  AnnCutByProfile = 0,  // the cut is meant
  AnnNotCut = 1         // the face itself is meant: the profile only goes with it
};

// The pick is a point of the view, as the view shows it. Without one, elements of the drawing count as picked where
// QORAnn2DGeometry::GetDefaultSelectionPt says.
//
//   QORAnnSelection selection(view, edge, product, &pick, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
//   if (SUCCEEDED(selection.FormatData())) selection.Get2DGeometry(geometry, 0);
class QORAnnSelection : public QORAnnAnnotable {
  QOR_PLAIN_CLASS(QORAnnSelection, QORAnnAnnotable)
 public:
  // The product is the instance that shows the element, or null. Geometry can be seen without more, but a dimension has
  // to find what it measures again: a bare cell of a part needs its body for that (SetBody) and the product, an access
  // to the cell (QORBRepDecodeCellInBody) knows its body. Of a path, what it leads to is picked.
  QORAnnSelection(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element, const QORBaseUnknown_var& product,
                  const QORMathPoint2D* pick, QORAnnInfo info, const QORAnnConfiguration& configuration);
  QORAnnSelection(const QORBaseUnknown_var& view, const QORListValQORBaseUnknown_var& elements, int cellIndex,
                  const QORMathPoint2D* pick, QORAnnInfo info, const QORAnnConfiguration& configuration);
  // A face behind a line of a generated view.
  QORAnnSelection(const QORFace_var& face, const QORIDrawItem_var& item, const QORMathPoint2D& pick, QORAnnCutMode mode,
                  const QORAnnConfiguration& configuration);
  // Geometry without an element behind it.
  QORAnnSelection(const QORMathPlane& plane, const QORAnn2DGeometry& geometry, const QORMathPoint2D* pick,
                  QORAnnInfo info, const QORAnnConfiguration& configuration);
  // What a connector points at. The 2D geometry is there at once.
  QORAnnSelection(const QORIDrwConnector_var& connector, const QORMathPoint2D& pick, QORAnnInfo info);
  QORAnnSelection(const QORAnnParent& parent, const QORMathPoint2D& pick);

  QORAnnSelection* Copy() const override { return new QORAnnSelection(*this); }

  // Of an element of a part: what the pick means there, and how the view shows it. S_OK also for any other element that
  // has its geometry already. E_FAIL, and everything stays as it was: nothing that could be dimensioned lies there, or
  // the element is gone.
  HRESULT FormatData() override { return Compute2DDataFor3DSelection(); }
  HRESULT Compute2DDataFor3DSelection();

  // The point that counts: the second one if there is one, and of an element of a part where it would lie if the view
  // had no breaks.
  virtual QORAnnPoint2D GetPoint() const;
  HRESULT GetSelectionPoint(QORMathPoint2D* point) const;  // the pick itself
  // A second point, where the first left open which side of a round face is meant. One that lies farther than 1 mm from
  // the side found first moves the pick there. Always E_FAIL: there is nothing that a caller could do about it.
  HRESULT SetAmbiguityPoint(const QORMathPoint2D& point);

  // The second information chooses among the circles of a torus.
  void GetInfo(QORAnnInfo& info) const { info = info_; }
  void SetInfo(QORAnnInfo info, int second);
  void GetSecondInfo(int& second) const { second = secondInfo_; }
  void SetSecondInfo(int second) { secondInfo_ = second; }
  int GetCellIndex() const { return cellIndex_; }  // among the cells that are one element, from 1
  HRESULT SetCellIndex(int index);

  // E_FAIL: it wasn't reached through one.
  HRESULT GetProduct(QORIProduct_var& product) const;
  HRESULT GetDrawItem(QORIDrawItem_var& item) const;
  void SetDrawItem(const QORIDrawItem_var& item) { item_ = item; }  // the line of the view that shows it there
  HRESULT GetDrwConnector(QORIDrwConnector_var& connector) const;

  HRESULT GetQORGeom(QORPCurve_var& curve, const QORGeoFactory_var& factory) const;  // the 2D geometry, made there

  HRESULT GetBody(QORBody_var& body) override;  // also finds that of a line of a generated view

  HRESULT IsSameSelection(const QORAnnSelection& other) const;  // S_OK the same pick, else an error

 protected:
  QORMathPoint2D pick_;
  std::optional<QORMathPoint2D> ambiguityPoint_;
  int cellIndex_ = 1;
  QORIDrawItem_var item_;

 private:
  void PickByDefault(const QORAnn2DGeometry& geometry);

  QORAnnInfo info_ = AnnPickElement;
  int secondInfo_ = 0;
  QORIProduct_var product_;
  QORIDrwConnector_var connector_;
};
using QORListPtrQORAnnSelection = QORList<QORAnnSelection*>;
