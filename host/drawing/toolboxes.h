// Short ways through a drawing that everybody needs.
#pragma once

#include "host/drawing/view.h"
#include "interfaces/standard.h"

class QORIVisProperties;
class QORVisPropertiesValues;

struct QORDftModelToolbox {
  // Deletes through the father, after the deletion event that annotations send themselves. Null and deleted objects:
  // S_OK.
  static HRESULT DeleteSpec(const QORBaseUnknown_var& object);
  // Whether anything but its father points at the feature: what was made for one annotation may serve its copy, too.
  static bool IsUsed(const QORISpecObject_var& feature);
  static QORIDftViewMakeUp_var FindMakeup(const QORIView_var& view);  // null for 3D and free-standing views
  static HRESULT FindMakeup(const QORIView_var& view, QORIDftViewMakeUp** makeUp);  // one reference
  static double GetScaleOfView(const QORIView_var& view);  // on its sheet; 1 without a make-up, or with a scale of 0
  // Under which an annotation is shown: 1 where nothing gives a scale, or it keeps its size. Radians, unless null.
  // S_FALSE: it is in no view.
  static HRESULT GetScaleOfAnnotation(const QORBaseUnknown_var& annotation, double& scale, double* radians);
  static QORIDrawing_var FindDrawing(const QORBaseUnknown_var& object);  // null outside a drawing
  // The view that something pasted onto the object lands in: a view itself, the view of an element, the current view of
  // a sheet, or of a drawing's current sheet; else null.
  static QORIView_var FindView(const QORBaseUnknown_var& object);
};

struct QORAnnModelToolbox {
  static HRESULT DispatchCreate(const QORBaseUnknown_var& object);
  static HRESULT DispatchModify(const QORBaseUnknown_var& object);
  static HRESULT DispatchDelete(const QORBaseUnknown_var& object);
  static HRESULT DeleteSpec(const QORBaseUnknown_var& object);

  // From now on the annotation's QORIDftViewPositioningObserver is told when its view moves, turns or is scaled. S_OK
  // also without a view; connecting twice is once.
  static HRESULT ConnectViewPositioning(const QORBaseUnknown_var& annotation);
  static HRESULT DisconnectViewPositioning(const QORBaseUnknown_var& annotation);
  static HRESULT ConnectToSheet(const QORBaseUnknown_var& element);  // E_FAIL when the element's view has no sheet
  static HRESULT ActivateComponent(const QORBaseUnknown_var& annotation);  // these two have nothing to do here
  static HRESULT DeactivateComponent(const QORBaseUnknown_var& annotation);
  static QORIDrwStandard_var GetStandard(const QORBaseUnknown_var& object);  // of its drawing; may be null
  // The unit in which QORIDrwAnnotation answers and takes its angle: 1 degree, but for a broken one 1 radian.
  static double GetDegreesInUnit(const QORBaseUnknown_var& annotation);
};

struct QORDfsPrivateSpecToolbox {
  static HRESULT IsItAViewForKVB(const QORIView_var& view);           // S_OK: a view of 3D annotations; else S_FALSE
  static int IsADftKVBContainer(const QORIContainer_var& container);  // 1 for a part container with such views
};

struct QORDftStandardToolbox {
  // Finds the style of that kind in the drawing's standard (an empty name: the default one) and hands it to the object.
  // Negative when a link of this chain is missing.
  static HRESULT ApplyStyle(const QORBaseUnknown_var& object, const char* styleKind,
                            const QORUnicodeString& styleName = "", int applyMode = 0, int context = 0,
                            const char* = "");
  static char16_t* AllocateWChar(const QORUnicodeString& text);  // new[], released by the receiver
};

// Between a style and the graphic properties of what it dresses. The style has them as "Color", "Linetype" and
// "Thickness" below the prefix, which may be empty.
struct QORDftStyleApplicationToolbox {
  // Sets what the style has; E_FAIL when that is nothing.
  static HRESULT SetGraphicProperties(QORIDftStyle* style, const char* prefix, QORIVisProperties* element, int = 0,
                                      unsigned = 0, DftStyleApplyContext = DftStyleDefaultContext, unsigned char = 0);
  // Writes the values that are given. The first failure is the result; the others are written all the same.
  static HRESULT UpdateStyleWithGraphicProperties(const char* prefix, const QORVisPropertiesValues& values, int,
                                                  QORIDftStyle* style);
};

// Between orientations of sheets and their names, "Landscape" and "Portrait". E_FAIL for any other.
struct QORDftSheetOrientConversions {
  static HRESULT GetEnumFromName(const QORUnicodeString& name, QORDftSheetOrientation& orientation);
  static HRESULT GetNameFromEnum(QORDftSheetOrientation orientation, QORUnicodeString& name);
};

// Fits: the letter and grade that stand behind a nominal size, such as "H7" or "g6", with any blanks behind them.
// Limits are known from 1 to 500 mm in the grades 5 to 16, of j only for j5 to j7 and J6 to J8, and of cd, ef, fg, za,
// zb and zc for none.
struct QORDrwToleranceServices {
  // The limits of deviation in millimetres. E_FAIL, and no change, for anything else. All standards share the table.
  static HRESULT ConvertTolerance(double millimetres, const char* fit, const char* standardName, double& upper,
                                  double& lower);
  static HRESULT CheckAlphaTolerance(const char* fit);  // E_FAIL: it is no fit at all
};
