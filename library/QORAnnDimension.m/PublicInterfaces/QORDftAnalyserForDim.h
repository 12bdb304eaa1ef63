// Dimensions that the features of a part offer for one or two of them that are selected: lists and creates them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "host/drawing/generated.h"
#include "host/sketch/dimsolver.h"
#include "interfaces/dimension.h"

// The kind is CstDistance, CstLength, CstAngle or CstRadius; any other asks for all of them. Picks are two numbers in
// view coordinates, or null.
class QORDftAnalyserForDim {
 public:
  // Lines of a generated view. They only tell how much is selected: without their product nothing is offered. When they
  // don't lie in one view, the user is told.
  QORDftAnalyserForDim(int kind, QORIDrawItem_var first, double* firstPoint, QORIDrawItem_var second,
                       double* secondPoint);
  QORDftAnalyserForDim(QORIView_var view, int kind, QORISpecObject* first, double* firstPoint, QORISpecObject* second,
                       double* secondPoint);
  // Features of a part that the product shows. The context goes on to the factory of the dimension.
  QORDftAnalyserForDim(QORIView_var view, int kind, QORIContainer_var container, QORIProduct_var product,
                       QORISpecObject* first, double* firstPoint, QORISpecObject* context, QORISpecObject* second,
                       double* secondPoint);
  QORDftAnalyserForDim(const QORDftAnalyserForDim&) = delete;
  QORDftAnalyserForDim& operator=(const QORDftAnalyserForDim&) = delete;
  virtual ~QORDftAnalyserForDim();

  // QORDrwDimType of each, and a text for those that an application has already. E_FAIL: there is none.
  HRESULT GetAvailableDimension(QORRawCollint* kinds, QORListValQORUnicodeString* descriptions);
  // By its place in that list, from 1. The dimension gets one reference. E_FAIL: none was made.
  HRESULT CreateDimension(int index, QORIDrwDimDimension*& dimension);
  int GetSelectionNbr() const { return elements_[0] ? elements_[1] ? 2 : 1 : 0; }

 private:
  struct Offer {
    QORDimMath* math;
    QORIDimRepresentation_var representation;
    QORDrwDimType type;
  };
  bool Run();

  QORIView_var view_;
  QORIContainer_var container_;
  QORIProduct_var product_;
  QORISpecObject_var elements_[2], context_;
  std::optional<QORMathPoint2D> picks_[2];
  std::vector<int> kinds_;
  bool isDone_ = false;
  std::vector<std::unique_ptr<QORDimSolution>> solutions_;
  std::vector<Offer> offers_;
};
