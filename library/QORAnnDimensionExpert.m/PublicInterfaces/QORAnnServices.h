// Questions of the geometry analysis that everything around dimensions asks.
#pragma once

#include "host/runtime/list.h"
#include "host/runtime/object.h"
#include "host/standard/enums.h"

class QORAnn2DGeometry;
using QORListPtrQORAnn2DGeometry = QORList<QORAnn2DGeometry*>;
class QORAnnAnnotable;
class QORAnnAssociativity;
class QORAnnConfiguration;
class QORAnnDescription;
class QORAnnSelection;
using QORListPtrQORAnnSelection = QORList<QORAnnSelection*>;
class QORDimDefinition;
class QORIContainer;
using QORIContainer_var = QORVar<QORIContainer>;
class QORIDrawItem;
using QORIDrawItem_var = QORVar<QORIDrawItem>;
class QORIDrwConnector;
using QORIDrwConnector_var = QORVar<QORIDrwConnector>;
class QORIDrwDimDimension;
using QORIDrwDimDimension_var = QORVar<QORIDrwDimDimension>;
class QORICst;
using QORICst_var = QORVar<QORICst>;
class QORIDimCst;
using QORIDimCst_var = QORVar<QORIDimCst>;
class QORISpecObject;
using QORISpecObject_var = QORVar<QORISpecObject>;
class QORIView;
using QORIView_var = QORVar<QORIView>;
class QORMathDirection2D;
struct QORMathPoint2D;
using QORListPtrQORMathPoint2D = QORList<QORMathPoint2D*>;
class QORMathTransformation;
struct QORMathVector2D;
class QORUnicodeString;

class QORAnnServices {
 public:
  static HRESULT IsTransfoIdentity(const QORMathTransformation* transformation);  // S_OK = it is, within the tolerance

  // What a constraint (QORCstKind) stands for, and how many elements it joins. Where the constraint doesn't tell, the
  // type of the dimension does.
  static QORDrwDimType GetDimType(int constraintKind);
  static int GetExpectedNbParents(int constraintKind, QORDrwDimType type);

  static int IsIDMxxx2DElt(const QORBaseUnknown_var& element);  // 1 for an element of a sketch or view
  static bool IsDrawn(const QORBaseUnknown_var& element);       // or a connector with a technological link to one

  // What is to be said about a dimension (QORDrwDimAnalysisType), as it was found last. A text can't be updated either
  // while it quotes a dimension that can't. Always S_OK.
  enum Analysis { ReadStatus = 0, Recompute = 1 };
  static HRESULT GetAnalysisType(const QORBaseUnknown_var& element, QORRawCollint& types, int analysis);

  // Above 0, the last update of an annotation failed, and drawings show it in the colour of UnUpdatableDim.
  static int GetUpdateMark(const QORISpecObject_var& annotation);  // 0: there is none
  static void SetUpdateMark(const QORISpecObject_var& annotation, int mark);
  static void RemoveUpdateMark(const QORISpecObject_var& annotation);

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

  // The elements of a constraint as experts want them, for the dimension that measures it: up to three, new, the caller
  // deletes them. Where one is gone, all are rebuilt from the definition and the five points of the dimension (ten
  // numbers) that is there already. E_FAIL: there is nothing to make them of, and the array holds none.
  static HRESULT GetAnnParents(const QORIDimCst_var& constraint, const QORIView_var& view,
                               const QORDimDefinition* definition, QORDrwDimMeasuringMode mode, double value,
                               int& count, QORAnnAnnotable** parents, const QORAnnConfiguration& configuration,
                               const QORMathVector2D& direction, const double* points);

  // On which sides of two elements a distance along the direction is measured, as values of QORCstAttr_Orientation and
  // QORCstAttr_Side. One anchor for each geometry. An error leaves the texts as they were.
  static HRESULT SetDistanceCstOrientation(const QORListPtrQORAnnSelection& selections,
                                           const QORAnnDescription& description, QORICst_var& constraint);
  static HRESULT ComputeDistanceCstOrientation(const QORListPtrQORAnn2DGeometry& geometries,
                                               const QORListPtrQORMathPoint2D& anchors,
                                               const QORMathDirection2D& direction, QORUnicodeString& orientation,
                                               QORUnicodeString& side);

  // ---- Connectors and dimensions of the part

  // What a technological link leads to.
  enum TechnoKind : int { TechnoNone, TechnoLink, TechnoLinkToElement, TechnoLinkToAxisOfPart };
  // 1 for a connector with such a link; then also whether that leads into another document.
  static int IsTechnoLinkCntr(const QORBaseUnknown_var& element, int* kind = nullptr, int* external = nullptr);
  // A new connector on the element of the part that an item shows; an edge rather than a face. The pick and the
  // container may be null: then the middle of the item counts, and the connector lies with its view.
  static HRESULT CreateCntrFromGenItem(const QORIDrawItem_var& item, const QORMathPoint2D* pick,
                                       const QORIContainer_var& container, QORIDrwConnector_var& connector);
  // What the view shows of a connector's geometry: new, the caller deletes it. Null: nothing, or the connector is older
  // than version 62135.
  static QORAnn2DGeometry* Get2DGeomFromConnector(const QORIDrwConnector_var& connector);
  // What a radius or diameter that a constraint measures stands on. S_OK for a circle, an ellipse or a curve; also, and
  // the type is untouched, when the constraint has no element.
  static HRESULT GetRadiusDimType(const QORIDrwDimDimension_var& dimension, QORAnn2DType& type);
  // Notes that the value of a dimension was set in the drawing. E_FAIL: that isn't possible with it.
  static HRESULT Set3DHasBeenDriven(const QORBaseUnknown_var& element);
  // Where the solver of a part puts a dimension of a feature: the element, a constraint or with FeatStrong a dimension,
  // is replaced by its representation, or null. The index tells its place among all that the feature has. The
  // transformation, which may be null, leads from the feature into the view.
  static void UpdateDimRepresentation(const QORIView_var& view, const QORBaseUnknown_var& feature,
                                      QORBaseUnknown_var& element, int& index, QORDrwDimType type,
                                      QORDrwDimStrength strength, const QORUnicodeString* name,
                                      const QORBaseUnknown_var& secondFeature,
                                      const QORMathTransformation* transformation);

  // ---- Whether it can be seen. S_OK or S_FALSE; E_FAIL: it can't be told

  // Whether the view hides what a dimension measures: any of its elements, or with 0 all of them. Without connectors
  // among the elements, those of its constraint count. E_FAIL also when it is shown.
  static HRESULT IsDimOnHideGeometry(const QORIDrwDimDimension_var& dimension, const QORBaseUnknown_var& first,
                                     const QORBaseUnknown_var& second, const QORBaseUnknown_var& third, int anyHidden);
  // Whether its view is a section that doesn't cut what the dimension measures, or a detail or broken view that shows
  // nothing of it: no line, smooth edges included, and no wall on which that lies. There it has no size or no place;
  // elsewhere it is only hidden.
  static bool IsCutAway(const QORIDrwDimDimension_var& dimension);
  // Whether a dimension or leader stands, at least with one end, inside the profile of its detail view.
  static HRESULT IsInsideClip(const QORISpecObject_var& element);
};
