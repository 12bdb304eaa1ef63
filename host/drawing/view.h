// Views: their place on the sheet, the annotations they hold, and what they show of a part.
#pragma once

#include "host/drawing/drawing.h"
#include "host/features/spec_object.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/runtime/list.h"
#include "interfaces/annotation.h"

class QORISketch;
using QORISketch_var = QORVar<QORISketch>;

// Holds the annotations, dimensions and dimension systems of a view.
QOR_INTERFACE(QORIDrwAnnotationHolder)
class QORIDrwAnnotationHolder : public QORInterface<QORIDrwAnnotationHolder> {
 public:
  // Becomes its father. Already there: S_OK, nothing changes.
  virtual HRESULT Add(const QORISpecObject_var& feature) = 0;
  virtual void ListMembers(const char* interfaceName,
                           QORListValQORBaseUnknown_var& members) = 0;  // appended, oldest first
  virtual QORListValQORBaseUnknown_var* GetElements() = 0;              // a new list of all, the caller deletes it
};

QOR_INTERFACE(QORIDftGenData)
QOR_INTERFACE(QORIView)
class QORIView : public QORInterface<QORIView> {
 public:
  virtual QORISheet_var GetSheet() = 0;                               // null for free-standing and 3D views
  virtual int GetViewType() = 0;                                      // QORDftViewType
  virtual int GetViewKind() = 0;                                      // 0 view of a drawing, 1 view of 3D annotations
  virtual QORIDftGenData_var GetGenerationData() = 0;                 // null for sketched views
  virtual QORISketch_var GetSketch() = 0;                             // never null
  virtual QORIDrwAnnotationHolder_var GetAnnotationHolder() = 0;      // never null
  virtual HRESULT AddElement(const QORISpecObject_var& feature) = 0;  // to the holder
  virtual QORISpecObject_var GetVisuFather(const QORISpecObject_var& feature) = 0;  // the holder's feature
  virtual QORBaseUnknown_var GetLink(int = 0) = 0;                                  // null
  virtual int RefusesPaste() = 0;                                                   // 0
};
inline bool QORIsInSpace(const QORIView_var& view) { return view && view->GetViewKind() == 1; }  // false for none

// Answered by every feature: the first view among its fathers.
QOR_INTERFACE(QORIDrwEltInView)
class QORIDrwEltInView : public QORInterface<QORIDrwEltInView> {
 public:
  virtual QORIView_var GetParentView() = 0;
};
QORIView_var QORViewOf(const QORBaseUnknown_var& element);  // null outside of a view

// Where and how a view stands on its sheet. Each change is told to the annotations connected to the view.
QOR_INTERFACE(QORIDftViewMakeUp)
class QORIDftViewMakeUp : public QORInterface<QORIDftViewMakeUp> {
 public:
  virtual HRESULT GetScale(double& scale) = 0;
  virtual HRESULT GetAngle(double& radians) = 0;
  virtual HRESULT GetPosition(double& x, double& y) = 0;
  virtual HRESULT SetScale(double scale) = 0;
  virtual HRESULT SetAngle(double radians) = 0;
  virtual HRESULT SetPosition(double x, double y) = 0;
};

// Answered by views of 3D annotations.
QOR_INTERFACE(QORIDft3DViewContext)
class QORIDft3DViewContext : public QORInterface<QORIDft3DViewContext> {
 public:
  virtual int GetContext() = 0;  // QORDft3DContext
  // How many times larger than on paper texts and symbols are, so that they can be read on a large part. 0: none is
  // set, which is the same as 1. Its annotations are told, as those of a view on a sheet are when it is scaled.
  virtual double GetFactor() = 0;
  virtual HRESULT SetFactor(double factor) = 0;  // E_INVALIDARG: it isn't above 0
};

QOR_INTERFACE(QORIDrwLock)
class QORIDrwLock : public QORInterface<QORIDrwLock> {
 public:
  virtual int IsLocked(const QORUnicodeString& text) = 0;
};

// Observers are held weakly; adding one twice is once, removing a stranger changes nothing.
QOR_INTERFACE(QORIViewPlaneObservable)
class QORIViewPlaneObservable : public QORInterface<QORIViewPlaneObservable> {
 public:
  virtual HRESULT AddObserver(QORIViewPlaneObserver* observer) = 0;
  virtual HRESULT RemoveObserver(QORIViewPlaneObserver* observer) = 0;
};
QOR_INTERFACE(QORIViewOperatorsObservable)
class QORIViewOperatorsObservable : public QORInterface<QORIViewOperatorsObservable> {
 public:
  virtual HRESULT AddObserver(QORIViewOperatorsObserver* observer) = 0;
  virtual HRESULT RemoveObserver(QORIViewOperatorsObserver* observer) = 0;
};

QOR_INTERFACE(QORI2DDetail)
class QORI2DDetail : public QORInterface<QORI2DDetail> {};  // answered by reusable 2D details

// ------------------------------------------------------------------------------------------------ What a view shows of
// a part

// One break of a broken view.
QOR_INTERFACE(QORIDrwBrokenLines)
class QORIDrwBrokenLines : public QORInterface<QORIDrwBrokenLines> {
 public:
  // The 2D lines across the direction on either side of the break.
  virtual HRESULT GetLines(QORListValQORBaseUnknown_var& first, QORListValQORBaseUnknown_var& second) = 0;
  // How far things before and behind the break are shifted along the direction, with all breaks before it.
  virtual HRESULT GetShifts(double& before, double& after) = 0;
};
QOR_INTERFACE(QORIDrwBreakView)
class QORIDrwBreakView : public QORInterface<QORIDrwBreakView> {
 public:
  virtual HRESULT GetBreakDirection(QORMathVector2D& unit) = 0;
  // Appends the breaks across the direction, ordered along it; each answers QORIDrwBrokenLines.
  virtual void ListBreaks(const QORMathVector2D& direction, QORListValQORBaseUnknown_var& breaks) = 0;
};

// The restriction of a detail view to a profile of circles or lines.
QOR_INTERFACE(QORIDetail)
class QORIDetail : public QORInterface<QORIDetail> {
 public:
  virtual int GetStatus() = 0;  // 0 good
  virtual QORISpecObject_var GetReferencedSpec() = 0;
  virtual void GetProfile(QORListValQORBaseUnknown_var& elements) = 0;
};

QOR_INTERFACE(QORISection)
class QORISection : public QORInterface<QORISection> {
 public:
  // A new transformation that unfolds what the profile element cuts into the plane of the view.
  virtual HRESULT GetElementData(const QORBaseUnknown_var& profileElement, QORMathTransformation** transformation) = 0;
  virtual QORISketch_var GetProfile() = 0;
};

QOR_INTERFACE(QORIDftGenBreakOut)
class QORIDftGenBreakOut : public QORInterface<QORIDftGenBreakOut> {
 public:
  virtual HRESULT GetPlanes(QORMathPlane& first, QORMathPlane& second) = 0;
};

class QORIDftGenData : public QORInterface<QORIDftGenData> {
 public:
  virtual HRESULT GetPlane(QORMathPlane& plane) = 0;              // in space; its unit axes are the view's x and y
  virtual HRESULT GetGenerationMode(int& mode) = 0;               // 0 exact, 1, 2 approximate
  virtual HRESULT GetGenerationOption(int& option, int = 0) = 0;  // with mode 2, 0 means an approximate view
  virtual QORIDetail_var GetDetail() = 0;                         // each of these three may be null
  virtual QORISection_var GetSection() = 0;
  virtual QORIDrwBreakView_var GetBreak() = 0;
  virtual int GetRestoreIntegrity() = 0;  // > 0: links are to be restored
  // The update stamp of the product when the view was last generated; E_FAIL when the view does not show it.
  virtual HRESULT GetProductStamp(const QORIProduct_var& product, int* stamp) = 0;
  virtual QORDocument* GetSourceDocument() = 0;  // of the part; null when it was closed

  virtual HRESULT SetPlane(const QORMathPlane& plane) = 0;  // told to the plane's observers
  virtual HRESULT SetGenerationMode(int mode, int option = 0) = 0;
};

QOR_INTERFACE(QORIDftGenRequest)
class QORIDftGenRequest : public QORInterface<QORIDftGenRequest> {
 public:
  virtual int GetCount() = 0;
  virtual QORBaseUnknown_var GetElement(int index0) = 0;  // a product that the view shows
};

QOR_INTERFACE(QORIMf3DAxisSystem)
class QORIMf3DAxisSystem : public QORInterface<QORIMf3DAxisSystem> {
 public:
  virtual HRESULT GetMathAxis(QORMathAxis& axis) = 0;
};
QOR_INTERFACE(QORIDftAxisSysteme)
class QORIDftAxisSysteme : public QORInterface<QORIDftAxisSysteme> {
 public:
  virtual HRESULT Get3DAxisSystem(QORIMf3DAxisSystem_var& system,
                                  QORIProduct_var& product) = 0;  // E_FAIL: none was set
};

// On which a view shows everything: that of its generation data, else its own.
QORMathPlane QORPlaneOfView(const QORIView_var& view);

// Between coordinates of a view and of space, by the plane of the view.
class QORDrwCoordConverter {
 public:
  explicit QORDrwCoordConverter(const QORIView_var& view);
  void ViewToSpace(const QORMathPoint2D& from, QORMathPoint& to) const;
  void ViewToSpace(const QORMathVector2D& from, QORMathVector& to) const;
  void SpaceToView(const QORMathPoint& from, QORMathPoint2D& to) const;
  void SpaceToView(const QORMathVector& from, QORMathVector2D& to) const;

 private:
  QORMathPlane plane_;
};
