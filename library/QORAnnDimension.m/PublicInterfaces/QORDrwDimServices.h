// Services that everything around dimensions shares.
#pragma once

#include <functional>

#include "host/features/early_spec.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"

class QORAnn2DGeometry;
class QORAnn3DGeometry;
class QORAnnAssociativity;
class QORAnnConfiguration;
class QORAnnDescription;
class QORAnnSelection;
class QORGenDimDescription;
class QORIDrwConnector;
using QORIDrwConnector_var = QORVar<QORIDrwConnector>;
class QORMathDirection2D;
struct QORVizDisplayContext;

// What became of an element that a dimension measures.
enum QORDimParentState : int {
  DimParentUnreadable = 0,  // a connector that can't be asked
  DimParentDrawn = 1,       // it is part of the drawing, or linked by a technological link
  DimParentInPart = 2,
  DimParentItem = 3,  // a line of a generated view
  DimParentGone = 4,
  DimParentOther = 5,
  DimParentConverted = 6  // a connector that keeps the geometry of an older drawing
};
// The same for all elements of a dimension. From DimElementsDrawn on, it can be built on them.
enum QORDimElementsState : int {
  DimElementsUnknown = -1,
  DimElementsNone = 0,  // it measures nothing
  DimElementsGone = 1,
  DimElementsDrawn = 2,
  DimElementsInPart = 3,
  DimElementsMixed = 4,
  DimElementsGenerated = 5,  // the part tells what it measures
  DimElementsOther = 6
};

class QORDrwDimServices {
 public:
  static unsigned char CheckVariableActivation(const char* name);  // 1 when an environment switch is set, to anything

  static QORIEarlySpec_var GetDimensionEarly(const QORIDrwDimDimension_var& dimension);      // null when it has none
  static QORIDrwDimSystem_var DimensionInASystem(const QORIDrwDimDimension_var& dimension);  // null: it stands alone
  static int GetParentsNbr(const QORIDrwDimDimension_var& dimension);  // how many elements its constraint joins: 0 to 2
  // The geometry of an element that a dimension measures, in its view. E_FAIL, and both untouched: it has none there.
  static HRESULT Get2DElem(QORBaseUnknown* element, const QORAnnConfiguration& configuration, QORAnn2DGeometry& flat,
                           QORAnn3DGeometry& inSpace);
  static int IsParentAvailable(const QORBaseUnknown_var& element);              // QORDimParentState
  static int IsDimAvailableForBuild(const QORIDrwDimDimension_var& dimension);  // QORDimElementsState
  // The same for a dimension or a constraint. The container may be null: it leaves out elements that lie elsewhere.
  enum ConvertedParents { ConvertedAsInPart = 0, ConvertedAsDrawn = 1 };
  static int CheckDimElts(const QORBaseUnknown_var& dimension, const QORIContainer_var& container, int converted);

  // Puts the ends of curves and the centres of circles and ellipses, where the records name them, in place of the
  // elements that a constraint shall join along the direction. Two elements; any other count changes nothing. E_FAIL:
  // one is missing.
  static HRESULT GetAccurateElementsForCst(int count, const QORISpecObject_var& wireframeFactory,
                                           QORBaseUnknown_var* elements, QORAnnAssociativity* records,
                                           const QORMathDirection2D& direction);
  // Gives the description the values that the dimension keeps. On an update, a constraint between two lines is computed
  // anew before.
  static HRESULT GetValueFromCst(const QORIDrwDimDimension_var& dimension, QORAnnDescription& description,
                                 QORDrwDimBuildOrigin origin);
  // A new connector of the view on what was picked in it, for a dimension of that kind or something else. The record,
  // which it keeps, is completed for sections; but a chamfer is measured on the uncut part. The length of one piece of
  // a split edge follows that piece, everything else the whole. Null: none can be made.
  static QORIDrwConnector_var CreateConnectorFromSelection(const QORIContainer_var& container,
                                                           QORAnnSelection& selection, QORAnnAssociativity& record,
                                                           const QORIView_var& view, QORDrwDimType kind = DrwDimNoType);

  // The sector that is measured the other way round. E_FAIL, and the same, for any other number.
  static HRESULT GetComplementaryAngleSector(QORDrwDimAngleSector sector, QORDrwDimAngleSector& complementary);
  // 1 when a foreshortened line can start from it.
  static HRESULT IsValidAsForeShortenedBeginingPointReference(QORBaseUnknown* element, unsigned char& valid);

  // The number of the pen (1 to 63) for a line thickness in millimetres: that of the element's standard, else the
  // nearest in the table of 63, else in the display context. Both may be null.
  static int ConvertThickness(QORBaseUnknown* element, float thickness, const float* table,
                              QORVizDisplayContext* context);

  // ---- Changes to a dimension

  // Makes it a dimension of that type, with its lines; new ones when they are null. One that had lines already also
  // gets the radius or diameter sign of the new type, unless its prefix is something else. E_FAIL: there is no such
  // dimension, and nothing changes.
  static HRESULT AdjustDimType(const QORISpecObject_var& dimension, QORDrwDimType type, QORIEarlySpec_var& lines);
  // A diameter of a thread shows what the thread is called. E_FAIL for any diameter that isn't changed by it, and also
  // where only the stored text of the value is set; S_OK for other types.
  static HRESULT AdjustDim(const QORBaseUnknown_var& feature, const QORIDrwDimDimension_var& dimension,
                           QORDrwDimType type, const QORIDimCst_var& constraint);
  static HRESULT IsSwapRadDiamPossible(const QORIDrwDimDimension_var& dimension);  // S_OK or E_FAIL
  // A partial length with a single limit measures the other side of it from then on. S_FALSE: it isn't one.
  static HRESULT IsInvertPartialDimPossible(const QORIDrwDimDimension_var& dimension);
  static HRESULT InvertPartialDim(const QORIDrwDimDimension_var& dimension);
  // Gives fits the limits of deviation that they stand for, if the standard wants that and nobody typed others, and
  // keeps which of the values have a fit that no table turns into limits. If the standard doesn't want it, the reset
  // forgets that.
  static HRESULT UpdateMultiTol(const QORIDrwDimDimension_var& dimension, unsigned char reset);
  // For what changes the first text of a tolerance or its type: limits that the former fit stood for go with it, and
  // those of a new fit, or of the same that is typed once more, replace any others. Limits that take the place of a fit
  // begin with those that it stands for. When the layout alone puts them there, they go on following the size, and the
  // fit is shown where it has none.
  enum FitChange { FitIsShown, FitIsTyped };
  static void ChangeFit(const QORIDrwDimDimension_var& dimension, const QORIDrwDimTolerance_var& tolerance,
                        FitChange kind, const std::function<void()>& change);
  // Nobody typed them: the fit of the tolerance stands for them at this size.
  static bool HasLimitsOfFit(const QORIDrwDimDimension_var& dimension, const QORIDrwDimTolerance_var& tolerance);

  // How the dimension could be measured (QORDrwDimMeasuringMode) and how its line could lie
  // (QORDrwDimRepresentationMode). S_FALSE: it can't be changed.
  static HRESULT GetListOfPossibleMeasureModesAndRepModes(QORIDrwDimDimension* dimension, QORRawCollint& measuring,
                                                          QORRawCollint& representations);
  // The ends of what was picked, in the plane that it is measured in.
  static HRESULT GetCurvesExtremitiesForPartialDim(const QORAnnSelection* selection, QORDrwDimMeasuringMode mode,
                                                   QORMathPoint2D& first, QORMathPoint2D& second);

  // A dimension that shows a constraint or parameter of a part, computed anew: its sign or name and its tolerance
  // follow the part. The line is laid through the position, two numbers or null. New, the caller deletes it; null: the
  // part no longer offers it.
  static QORGenDimDescription* BuildGenDimPoints(QORDrwDimType type, const QORISpecObject_var& dimension,
                                                 QORBaseUnknown_var representation, const QORIView_var& view,
                                                 const double* position);

  // What a thread is called. With the flag set the second text, its key, stands for the whole value; else the first
  // goes before it. E_FAIL: it is no thread.
  static HRESULT GetThreadKeyOrDescriptionFrom3DSpec(const QORISpecObject_var& feature, QORUnicodeString& description,
                                                     QORUnicodeString& key, unsigned char& hasKey);

  // Prepares the record of a pick in a section: how it tells a round face that is cut. The mode is 0 for a dimension
  // that keeps the raw geometry. Also tells the element of the section's profile, and whether it cuts what was picked
  // or only goes with it. E_FAIL: the record needs no more than it has.
  enum : int { SectionGoesWith = 0, SectionCuts = 1 };
  static HRESULT FormatSelectionForSection(QORAnnSelection* selection, unsigned char mode, QORISpecObject_var& profile,
                                           int& profileKind, QORAnnAssociativity& record);
};

class QORDrwDimCCPServices {
 public:
  // Whether a standard (null: that of the drawing) has every style that the dimension names. S_OK for other objects.
  static HRESULT CheckStylesInStandard(const QORBaseUnknown_var& dimension, QORIAnnotationStandard* standard);
  // Gives the copy the named tolerances and number formats of its source, for each value that both show.
  static void CopyValueStyles(const QORIDrwDimDimension_var& source, const QORIDrwDimDimension_var& target);
  static void CopyComponentStyles(const QORIDrwDimValueComponent_var& source,
                                  const QORIDrwDimValueComponent_var& target, bool isChamfer);

  // Marks a copy from a view of 3D annotations.
  static bool IsAnnotFromQVDView(const QORIOwner_var& object);
  static void SetAnnotFromQVDView(const QORIOwner_var& object);
};
