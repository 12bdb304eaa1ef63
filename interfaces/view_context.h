// What annotations ask of the view that shows them.
#pragma once

#include "interfaces/types.h"

// How a view presents its annotations.
QOR_INTERFACE(QORIAnn2DPresentationContext)
class QORIAnn2DPresentationContext : public QORInterface<QORIAnn2DPresentationContext> {
 public:
  virtual int Reserved1() { return 1; }
  // Both are the scale of the view on its sheet; S_FALSE in a view of 3D annotations, whose own factor gives them.
  virtual HRESULT GetScales(double& scale1, double& scale2) = 0;
  virtual HRESULT GetViewAngle(double& radians) = 0;          // on the sheet
  virtual HRESULT GetMakeUpPosition(double position[2]) = 0;  // on the sheet
  virtual HRESULT Reserved5(unsigned char& flag) {
    flag = 0;
    return S_OK;
  }
  virtual bool Reserved6() { return true; }
  virtual HRESULT IsViewModeTwo(unsigned char& flag) = 0;  // 1: a view generated approximately
  // 2 on a sheet, 3 without one, 4 on a layout sheet, 6 a 2D detail, 7 a 2D detail on a layout sheet.
  virtual HRESULT GetPresentationKind(int& kind) = 0;
};

// Answered by annotations and by what they refer to.
QOR_INTERFACE(QORIAnnEltInContext)
class QORIAnnEltInContext : public QORInterface<QORIAnnEltInContext> {
 public:
  // E_UNEXPECTED: not in a view.
  virtual HRESULT GetPresentationContext(QORIAnn2DPresentationContext_var& context) = 0;
};

// Looks at the annotations of a view, one after the other.
class QORAnnAnnotationFilter {
 public:
  virtual ~QORAnnAnnotationFilter() = default;
  virtual void Filter(const QORBaseUnknown_var& annotation) = 0;
};

// The annotations of a view. Members of its dimension systems count.
QOR_INTERFACE(QORIAnnAnnotationSet)
class QORIAnnAnnotationSet : public QORInterface<QORIAnnAnnotationSet> {
 public:
  virtual int GetAnnotationCount() = 0;
  virtual bool IsEmpty() = 0;
  virtual HRESULT RemoveAll() = 0;
  // Deletes it; E_UNEXPECTED when it belongs to another view.
  virtual HRESULT RemoveAnnotation(const QORBaseUnknown_var& annotation) = 0;
  virtual HRESULT ContainsAnnotation(const QORBaseUnknown_var& annotation) = 0;  // S_OK = yes, S_FALSE = no
  // Replaces the list, in the order of creation.
  virtual HRESULT ListAnnotations(QORListValQORBaseUnknown_var& annotations) = 0;
  virtual HRESULT FilterAnnotations(QORAnnAnnotationFilter* filter) = 0;
};

// What a view shows of a part, and where.
QOR_INTERFACE(QORIAnnViewSpec)
class QORIAnnViewSpec : public QORInterface<QORIAnnViewSpec> {
 public:
  // 1 plain, 5 broken, 7 section, 9 detail view, 15 and 16 breakout, 19 2D detail, 0 none of these.
  virtual void GetViewSpecKind(QORISpecObject_var& spec, int& kind) = 0;
  virtual QORMathPlane GetProjectionPlane() = 0;  // in space; its axes are x and y of the view
  // How the view is generated: mode 2 with option 0 is approximate.
  virtual HRESULT GetViewModes(int& mode, int& option) = 0;
  virtual QORISpecObject_var GetHlrViewSpec() = 0;
  virtual HRESULT GetHlrData(void** data) = 0;  // S_FALSE: it was never generated
  virtual HRESULT GetViewUpdateStatus(int& status) = 0;
  virtual bool GetHlrFlag() = 0;
  // A new transformation that unfolds what this element of the section's profile cuts into the plane of the view.
  virtual HRESULT GetSectionElementData(QORBaseUnknown* element, QORMathTransformation** data) = 0;

  // Along which the view is broken; (0, 0) when it isn't.
  virtual QORMathVector2D GetBreakDirection() = 0;
  virtual HRESULT BrokenToUnbroken(QORMathPoint2D point, QORMathPoint2D& result) = 0;
  // S_FALSE: the point lies inside a break.
  virtual HRESULT UnbrokenToBroken(QORMathPoint2D point, QORMathPoint2D& result) = 0;
  virtual HRESULT IsSegmentClearOfBreaks(QORMathPoint2D a, QORMathPoint2D b, bool& clear) = 0;

  virtual QORISpecObject_var GetDetailReference() = 0;  // the view that a detail view enlarges
  // 1 a circle, 2 lines, -1 none.
  virtual HRESULT GetDetailProfile(int& kind, double& radius, QORMathPoint2D& centre, QORMathBox2D& box) = 0;
  virtual HRESULT GetAxisSystem(QORMathTransformation& toAxis, QORMathTransformation& toView) = 0;
};
