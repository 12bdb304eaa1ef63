// Drawings, their sheets, and the containers behind them.
//
// A drawing document holds one container of features, one of legacy elements and one of 2D geometry. Its features form
// a tree: drawing, sheets, views, and below a view its 2D elements, annotations and generated items.
#pragma once

#include "host/features/document.h"
#include "host/runtime/object.h"
#include "host/runtime/text.h"
#include "host/standard/enums.h"

class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;
class QORIDftStandardManager;
using QORIDftStandardManager_var = QORVar<QORIDftStandardManager>;
class QORIProduct;
using QORIProduct_var = QORVar<QORIProduct>;
class QORIView;
using QORIView_var = QORVar<QORIView>;
class QORISketch;
using QORISketch_var = QORVar<QORISketch>;
class QORIDetail;
using QORIDetail_var = QORVar<QORIDetail>;
class QORIDftGenBreakOut;
using QORIDftGenBreakOut_var = QORVar<QORIDftGenBreakOut>;
class QORMathPlane;
struct QORMathPoint2D;
class TrivexEntity;

QOR_INTERFACE(QORISheet)
class QORISheet : public QORInterface<QORISheet> {
 public:
  virtual QORIView_var GetCurrentView() = 0;  // at first the last view made; may be null
  virtual HRESULT SetCurrentView(const QORIView_var& view) = 0;
  virtual double GetScale() = 0;
  virtual HRESULT SetScale(double scale) = 0;
  virtual int GetProjectionMethod() = 0;  // 1 third angle, 0 first angle
  virtual HRESULT SetProjectionMethod(int method) = 0;
};
QOR_INTERFACE(QORIZphSheet)
class QORIZphSheet : public QORInterface<QORIZphSheet> {};  // answered by layout sheets

// Paper of a sheet: one of the formats in the list "SheetFormat" of the drawing's standard, or, when that has none, "A0
// ISO" to "A4 ISO".
QOR_INTERFACE(QORIDftFormat)
class QORIDftFormat : public QORInterface<QORIDftFormat> {
 public:
  virtual QORUnicodeString GetName() = 0;
};
QOR_INTERFACE(QORIDftSheetFormat)
class QORIDftSheetFormat : public QORInterface<QORIDftSheetFormat> {
 public:
  virtual HRESULT GetFormat(const GUID& iid, QORIDftFormat** format) = 0;  // one reference
  virtual HRESULT SetFormat(const QORUnicodeString& name) = 0;             // E_FAIL: there is no such format
  virtual int GetFormatOrientation() = 0;                                  // QORDftSheetOrientation
  virtual HRESULT SetFormatOrientation(QORDftSheetOrientation orientation) = 0;
  virtual int GetDisplayFormat() = 0;  // not 0: the border of the paper is shown
  virtual HRESULT SetDisplayFormat(int isShown) = 0;
};
// What stays in place when the part of a generated view changes its size.
QOR_INTERFACE(QORIGenerativeSheet)
class QORIGenerativeSheet : public QORInterface<QORIGenerativeSheet> {
 public:
  virtual int GetGenViewsPosMode() = 0;  // 1 the axis system of the view, 0 its centre
  virtual HRESULT SetGenViewsPosMode(int mode) = 0;
};

QOR_INTERFACE(QORIDrawing)
class QORIDrawing : public QORInterface<QORIDrawing> {
 public:
  virtual QORISheet_var GetCurrentSheet() = 0;
};

// From a drawing's container of features to what stands beside it.
QOR_INTERFACE(QORIDrwAccessContainer)
class QORIDrwAccessContainer : public QORInterface<QORIDrwAccessContainer> {
 public:
  // The legacy annotation container as the interface asked for, with one reference.
  virtual HRESULT GetYqContainer(const GUID& iid, void** out) = 0;
  virtual HRESULT GetYqContainerForEntity(TrivexEntity* entity, QORIContainer** out) = 0;
  virtual QORGeoFactory_var GetGeoFactory() = 0;
  virtual QORIDftStandardManager_var GetStandardManager() = 0;  // may be null
};

// The host's own commands, for tests and examples. A null result: the sheet or drawing was null.
struct QORDrawingServices {
  // With its containers and one sheet. Dimensions look as no standard wants them until QORImportStandard gives it one.
  static QORIDrawing_var NewDrawing(const QORUnicodeString& name);
  static QORISheet_var NewSheet(const QORIDrawing_var& drawing, const QORUnicodeString& name);
  static QORIView_var NewView(const QORISheet_var& sheet, QORDftViewType type, const QORUnicodeString& name);
  // A view of a part on that plane: it has generation data, with no product yet.
  static QORIView_var NewProjectedView(const QORISheet_var& sheet, QORDftViewType type, const QORUnicodeString& name,
                                       const QORMathPlane& plane);
  // The same with a product or part, whose lines it shows at once. Updating the view brings them in line with the part.
  static QORIView_var NewGeneratedView(const QORISheet_var& sheet, QORDftViewType type, const QORIProduct_var& root,
                                       const QORMathPlane& plane);
  static QORIView_var NewDetail2D(const QORISheet_var& sheet, const QORUnicodeString& name);
  // Cuts the strip between two places out of a view of a part, across the way between them, and marks dimensions there.
  // What lies before and behind it is shifted that far along this way, which all breaks of a view have in common.
  static HRESULT AddBreak(const QORIView_var& view, const QORMathPoint2D& from, const QORMathPoint2D& to, double before,
                          double after);
  // Turns a view of a part into a section. The answer is the profile that cuts the part: an empty sketch, whose x axis
  // is that of the view and whose y axis points away from the reader. A line along x cuts in the plane of the view, all
  // that lies there: where the first and the last line end doesn't matter, MakeDetail shows less.
  // Several lines, drawn in any order and direction, are all turned into this plane. Where a cut steps back they lie
  // side by side, without a line that joins them: that would be cut, too. Until its next update the view shows the
  // whole part: pick its lines after that.
  static QORISketch_var MakeSection(const QORIView_var& view);
  // Restricts a view of a part to what lies inside the elements, a circle or lines of another view; from its next
  // update on, as above.
  static QORIDetail_var MakeDetail(const QORIView_var& view, const QORListValQORBaseUnknown_var& profile);
  // Takes away what lies between two planes in front of a part, so that a view of it shows the inside.
  static QORIDftGenBreakOut_var AddBreakOut(const QORIView_var& view, const QORMathPlane& first,
                                            const QORMathPlane& second);
  // A view of a part's 3D annotations, without sheet.
  static QORIView_var New3DView(const QORIContainer_var& partContainer, const QORMathPlane& plane);

  // Cuts one link of the access container, as a damaged drawing has it: "access", "legacy", "standard", "factory", or
  // the name of an interface that the legacy container shall no longer answer. An empty text restores all.
  static void RemoveLink(const QORIContainer_var& drawingContainer, const char* what);
};
