// Makes the constraint that a dimension on one to three selections measures.
#pragma once

#include "interfaces/dimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

class QORAnnSelectionSetFacade : public QORImplements<QORIAnnSelectionSetFacade> {
  QOR_CLASS(QORAnnSelectionSetFacade, QORBaseUnknown, QORImplementation)
 public:
  // The selections must live as long as the facade. Null: the view or they are missing.
  static QORIAnnSelectionSetFacade_var Create(QORIView* view, const QORListPtrQORAnnSelection& selections);

  // The expert has run on the same selections, and the description is its. The location may be null; the three given
  // elements are connectors that the caller made already, or null. The code is a QORDrwCstElementsKind. On failure the
  // constraint may have been removed again.
  HRESULT CreateDimConstraint(QORDrwDimType kind, QORAnnExpert* expert, const QORMathPoint2D* location,
                              QORBaseUnknown_var* givenElements, QORAnnDescription* description,
                              QORDrwDimMeasuringMode measuring, QORDrwDimRepresentationMode representation,
                              double* direction, QORAnnLimitingPoints* limits, int chamferRepType, int* elementCode,
                              QORIDimCst_var* constraint) override;

 private:
  QORIView_var view_;
  QORListPtrQORAnnSelection selections_;
};
