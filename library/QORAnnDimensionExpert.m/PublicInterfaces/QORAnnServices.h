// Questions of the geometry analysis that everything around dimensions asks.
#pragma once

#include "host/drawing/enums.h"
#include "host/runtime/list.h"
#include "host/runtime/object.h"

class QORAnn2DGeometry;
using QORListPtrQORAnn2DGeometry = QORList<QORAnn2DGeometry*>;
class QORAnnAssociativity;
class QORAnnDescription;
class QORAnnSelection;
using QORListPtrQORAnnSelection = QORList<QORAnnSelection*>;
class QORICst;
using QORICst_var = QORVar<QORICst>;
class QORIView;
using QORIView_var = QORVar<QORIView>;
class QORISpecObject;
using QORISpecObject_var = QORVar<QORISpecObject>;
class QORMathDirection2D;
struct QORMathPoint2D;
using QORListPtrQORMathPoint2D = QORList<QORMathPoint2D*>;
class QORMathTransformation;
class QORUnicodeString;

class QORAnnServices {
 public:
  static HRESULT IsTransfoIdentity(const QORMathTransformation* transformation);  // S_OK = it is, within the tolerance

  // What a constraint (QORCstKind) stands for, and how many elements it joins. Where the constraint doesn't tell, the
  // type of the dimension does.
  static QORDrwDimType GetDimType(int constraintKind);
  static int GetCstKind(QORDrwDimType type);  // as parts offer such dimensions; 0: they offer none
  static int GetExpectedNbParents(int constraintKind, QORDrwDimType type);

  static int IsIDMxxx2DElt(const QORBaseUnknown_var& element);  // 1 for an element of a sketch or view

  // ---- How a dimension hangs on its elements is kept with its constraint. Readers leave alone what isn't there.

  // Also tells the constraint which of several distances is meant. One record for each selection.
  static HRESULT PutAssoToCst(const QORListPtrQORAnnSelection& selections, const QORAnnDescription& description,
                              QORICst_var& constraint, QORAnnAssociativity* const records, QORDrwDimType type);
  static HRESULT AdjustCst(const QORAnnAssociativity& record, QORBaseUnknown* constraint);
  static void GetCstAssocData(const QORISpecObject_var& constraint, QORAnnAssociativity& record);
  // Of a distance, only the places on both elements are kept.
  static HRESULT AdjustCstForDistanceDim(const QORAnnAssociativity& first, const QORAnnAssociativity& second,
                                         QORBaseUnknown* constraint);
  static void GetCstAssocDataForDistanceDim(const QORISpecObject_var& constraint, QORAnnAssociativity& first,
                                            QORAnnAssociativity& second);

  // On which sides of two elements a distance along the direction is measured, as values of QORCstAttr_Orientation and
  // QORCstAttr_Side. One anchor for each geometry. An error leaves the texts as they were.
  static HRESULT SetDistanceCstOrientation(const QORListPtrQORAnnSelection& selections,
                                           const QORAnnDescription& description, QORICst_var& constraint);
  static HRESULT ComputeDistanceCstOrientation(const QORListPtrQORAnn2DGeometry& geometries,
                                               const QORListPtrQORMathPoint2D& anchors,
                                               const QORMathDirection2D& direction, QORUnicodeString& orientation,
                                               QORUnicodeString& side);

  // Asks a feature of a part for the dimension that belongs to a constraint or, with the strength FeatStrong, to an
  // object that the feature knows: the element then becomes what computes it, and the index tells which one it is.
  // Null: the feature offers none for it. The transformation, from the feature into the view, and the identifier may be
  // null.
  static void UpdateDimRepresentation(const QORIView_var& view, const QORBaseUnknown_var& feature,
                                      QORBaseUnknown_var& element, int& index, QORDrwDimType type,
                                      QORDrwDimStrength strength, const QORUnicodeString* identifier,
                                      const QORBaseUnknown_var& secondFeature,
                                      const QORMathTransformation* transformation);
};
