// From what is selected and computed to the constraint that a new dimension measures.
#pragma once

#include "host/drawing/constraints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

class QORIDrwDimDimension;

// What the elements of the constraint are.
enum QORDrwCstElementsKind : int {
  CstElementsFailed = -1,
  CstElementsDrawn = 0,
  CstElementsInPart = 1,
  CstElementsMixed = 2,
  CstElementsFurtive = 4,    // connectors that keep a line of a generated view
  CstElementsConverted = 5,  // connectors that keep the geometry of an older drawing
};

class QORDrwDimFactoryServices {
 public:
  // Three records, elements and connectors. The connectors, which may be null, are those that the caller made already;
  // all records get the version of the selections. Answers QORDrwCstElementsKind.
  static int GetCstElements(QORDrwDimType kind, QORBaseUnknown* view, const QORListPtrQORAnnSelection& selections,
                            QORAnnAssociativity* records, QORBaseUnknown_var* elements,
                            const QORBaseUnknown_var* connectors);
  // Null: the view can't make such a constraint (QORCstKind).
  static QORIDimCst_var CreateMeasuredCst(int constraintKind, QORDrwDimType kind, QORBaseUnknown* view,
                                          const QORListPtrQORAnnSelection& selections, QORAnnAssociativity* records,
                                          QORBaseUnknown_var* elements, const QORAnnDescription& description);
  // Both steps for what the expert has computed. An error, and nothing is left: there is no such constraint.
  static HRESULT CreateConstraint(QORDrwDimType kind, const QORIView_var& view,
                                  const QORListPtrQORAnnSelection& selections, const QORAnnExpert& expert,
                                  const QORAnnDescription& description, const QORBaseUnknown_var* connectors,
                                  int& elementsKind, QORIDimCst_var& constraint);
  // Whether the dimension comes out on the elements of the constraint as it did on the picks.
  static bool MeasuresTheSame(const QORIView_var& view, const QORAnnRequest& request,
                              const QORAnnDescription& description, const QORIDimCst_var& constraint);
  // Whether the constraint measures what was computed for the picks, which the request need not name. E_FAIL: it
  // doesn't; one on elements of a part is then removed.
  static HRESULT CheckDimension(QORBaseUnknown* view, int elementsKind, const QORAnnRequest& request,
                                const QORAnnDescription& description, const QORIDimCst_var& constraint);

  // 1: both measure the same points, perhaps in the other order.
  static int ComparePoints(QORDrwDimType kind, const QORAnnDescription& expected, const QORAnnDescription& computed);
  // Where a dimension stands by default, from the ends and the centre of its line. Chamfers ask the dimension, which
  // may be null. The position is untouched for types that have no lines.
  static void GetDefaultPosition(const QORMathPoint2D& pt1LDC, const QORMathPoint2D& pt2LDC,
                                 const QORMathPoint2D& ptLDCC, QORDrwDimType kind, QORMathPoint2D& position,
                                 QORIDrwDimDimension* dimension);
};
