// What an annotation is made of beside itself: the parts that tie it to geometry, its leaders, its frame.
#pragma once

#include <optional>
#include <vector>

#include "host/features/spec_object.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/runtime/list.h"
#include "host/standard/enums.h"

using QORListPtrQORMathPoint2D = QORList<QORMathPoint2D*>;
using QORListPtrQORMathDirection2D = QORList<QORMathDirection2D*>;

// What annotations may point at: 2D elements, generated items, annotations, dimensions, views.
QOR_INTERFACE(QORIDrwMarkupable)
class QORIDrwMarkupable : public QORInterface<QORIDrwMarkupable> {
 public:
  // Appends new points that the caller deletes. Index -1: all characteristic ones (ends, centre, position), which may
  // be none.
  virtual HRESULT GetPoints(int index, QORListPtrQORMathPoint2D& points) = 0;
  // The point of the view for a vector (x, y) in the element's own axes at the base point.
  virtual HRESULT LocalToDrawing(double x, double y, const QORMathPoint2D& base, double, double,
                                 QORAssPositioningBehavior behavior, QORAssProjectingMode mode,
                                 QORMathPoint2D& point) = 0;
  // Non-zero = good. Appends new points and directions that the caller deletes; the orientation mode is left alone.
  virtual int GetTangentDirections(const QORMathPoint2D& point, double parameter, QORAssProjectingMode mode,
                                   int& orientationMode, QORListPtrQORMathPoint2D& points,
                                   QORListPtrQORMathDirection2D& directions) = 0;
};

// Answered by annotations and 2D elements.
QOR_INTERFACE(QORIDrwAssociativeObservable)
class QORIDrwAssociativeObservable : public QORInterface<QORIDrwAssociativeObservable> {
 public:
  virtual HRESULT NotifyObservers() = 0;  // re-evaluates and rebuilds all parts that refer to this object
};

// Ties an annotation, or the end of a leader, to an element. Points are in view coordinates.
QOR_INTERFACE(QORIDrwAssociativePosition)
class QORIDrwAssociativePosition : public QORInterface<QORIDrwAssociativePosition> {
 public:
  virtual QORBaseUnknown_var GetReferenceElement() = 0;  // element or connector; null when the tie is lost
  virtual HRESULT GetAssociatedElement(QORBaseUnknown_var& owned,
                                       QORBaseUnknown_var& second) = 0;                         // behind the connector
  virtual HRESULT GetLinkedObjects(QORBaseUnknown_var& first, QORBaseUnknown_var& second) = 0;  // as stored
  virtual QORAssProjectingMode GetProjectingMode() = 0;
  virtual QORAssPositioningBehavior GetPositioningBehavior() = 0;
  // 1 when the reference is gone or can't be pointed at; one in a closed document stays.
  virtual int MustBeDeleted() = 0;

  virtual HRESULT Reevaluate() = 0;                                     // computes the point anew from the reference
  virtual QORMathPoint2D GetPoint() = 0;                                // the last good one when the tie is lost
  virtual int GetPlacementFlag() = 0;                                   // starts at 1
  virtual HRESULT SetPoint(const QORMathPoint2D& point, int flag) = 0;  // finds its place there; build it then
  virtual double GetOffset() = 0;  // signed distance from the support, positive to the left of its direction
  virtual HRESULT SetOffset(double offset) = 0;
  virtual QORMathPoint2D GetBasePoint() = 0;  // the foot on the reference
  virtual double GetParameter() = 0;          // of the foot on the reference's curve

  // Points at another element; null detaches. The point stays, parameter and offset are computed anew. Below a leader
  // the offset becomes 0 and the point moves to its foot.
  virtual HRESULT SetReferenceElement(const QORBaseUnknown_var& element, QORAssProjectingMode mode = AssNearestPoint,
                                      QORAssPositioningBehavior behavior = AssDefaultBehavior) = 0;
};

// Lets an annotation, or the end of a leader, follow the direction of an element.
QOR_INTERFACE(QORIDrwAssociativeOrientation)
class QORIDrwAssociativeOrientation : public QORInterface<QORIDrwAssociativeOrientation> {
 public:
  virtual QORBaseUnknown_var GetReferenceElement() = 0;
  virtual HRESULT GetAssociatedElement(QORBaseUnknown_var& owned, QORBaseUnknown_var& second) = 0;
  virtual QORAssProjectingMode GetProjectingMode() = 0;
  virtual int MustBeDeleted() = 0;
  virtual HRESULT Reevaluate() = 0;
  // The place of the element that is nearest to a point.
  virtual HRESULT GetPointAndParameter(const QORMathPoint2D& near, QORMathPoint2D& point, double& parameter) = 0;
  // 0 to 3: the annotation folds its angle to +-90 degrees; 4 and more: -90 becomes +90.
  virtual int GetOrientationMode() = 0;
  virtual QORIDrwMarkupable_var GetReferenceGeometry() = 0;  // the element behind a connector
  virtual int IsKeepVertical() = 0;
  // Of the element. S_FALSE: it isn't straight; an error: it has none.
  virtual HRESULT GetEndPoints(QORMathPoint2D& start, QORMathPoint2D& end) = 0;
  virtual void OrientationChanged() = 0;  // an angle was stored; the next build follows the reference again
  virtual HRESULT Invert() = 0;           // mode 0 <-> 1: along the tangent, against it
  virtual HRESULT SetReferenceElement(const QORBaseUnknown_var& element,
                                      QORAssProjectingMode mode = AssNearestPoint) = 0;

  // For the end of a leader, in this order: SetReference, Reevaluate, GetPointsAndDirections, SetLength.
  virtual HRESULT SetReference(const QORMathPoint2D& point, double degrees) = 0;
  // 0 = good. Appends the foot of that point on the element, and the direction there, which the caller deletes.
  virtual int GetPointsAndDirections(QORListPtrQORMathPoint2D& points, QORListPtrQORMathDirection2D& directions) = 0;
  virtual HRESULT SetLength(double length) = 0;  // signed, along the first direction
};

// Answered by annotations and leaders: makes their associative parts. A new part replaces and deletes the old one.
QOR_INTERFACE(QORIDrwAssociativityFactory)
class QORIDrwAssociativityFactory : public QORInterface<QORIDrwAssociativityFactory> {
 public:
  // E_FAIL when the element is null, or neither a connector nor something that annotations may point at.
  virtual HRESULT CreateAssociativePosition(const QORMathPoint2D& start, const QORBaseUnknown_var& element,
                                            unsigned char flag, QORAssPositioningBehavior behavior,
                                            QORAssProjectingMode mode, const GUID& iid, void** part) = 0;
  virtual HRESULT CreateAssociativeOrientation(const QORMathPoint2D& start, const QORBaseUnknown_var& element,
                                               QORAssProjectingMode mode, const GUID& iid, void** part) = 0;
};

// A leader of an annotation. Point 1 is the attached end; the other end is given by the annotation's anchor point. A
// new one only ends where it was put: it follows nothing before SetPointedElement.
QOR_INTERFACE(QORIDrwLeader)
class QORIDrwLeader : public QORInterface<QORIDrwLeader> {
 public:
  virtual HRESULT SetSymbol(QORSymbolType symbol) = 0;
  virtual QORSymbolType GetSymbol() = 0;
  // Where it starts on the frame. Rectangular ones count in rows from the upper left corner, 1 to 3, 4 and 5 beside the
  // middle, 6 to 8; round ones clockwise from the left, 1 to 8. 0: at the nearest of them.
  virtual HRESULT SetAnchorPoint(int anchor) = 0;
  // From 0; gaps are filled with the point before. An attached end goes back at the next build, unless
  // SetPointedElement ties it there.
  virtual HRESULT SetPoint(int index0, double x, double y) = 0;
  virtual HRESULT GetAnchor(int& anchorPoint, int& second) = 0;
  virtual int GetNbPoint() = 0;
  virtual QORMathPoint2D GetPoint(int i) = 0;  // from 1; 0 gives point 1 too
  // An attached end moves along its element.
  virtual HRESULT ReplacePoint(int i, const QORMathPoint2D& point) = 0;
  virtual HRESULT AddPoint(const QORMathPoint2D& point, int = 0) = 0;   // appended
  virtual HRESULT GetPoints(QORListPtrQORMathPoint2D& points) = 0;      // appends new points that the caller deletes
  virtual int GetLeaderState() = 0;                                     // 0 linked: a move rebuilds it; 1 free
  virtual QORIDrwAssociativePosition_var GetAssociativePosition() = 0;  // null when free
  virtual QORIDrwAssociativeOrientation_var GetAssociativeOrientation() = 0;
  // Ties the attached end to the foot of point 1 on the element. That of a dimension is beside its value, and that of
  // another annotation in the middle of the side that faces the leader. What means the axis of a bore, as the letter of
  // its datum, belongs on the dimension line: CreateAssociativePosition of QORIDrwAssociativityFactory puts it there
  // with AssOnDimension.
  virtual HRESULT SetPointedElement(const QORBaseUnknown_var& element, int = 0, int = 0) = 0;
};
// All points but the attached end.
void QORMoveBends(const QORIDrwLeader_var& leader, const QORMathVector2D& way);

// The same leader for other applications.
QOR_INTERFACE(QORIDftLeader)
class QORIDftLeader : public QORInterface<QORIDftLeader> {
 public:
  virtual HRESULT GetSymbol(QORSymbolType* symbol) = 0;
  virtual HRESULT SetSymbol(QORSymbolType symbol) = 0;
  virtual HRESULT SetAnchorPoint(int anchor) = 0;
  virtual HRESULT GetAnchorSymbol(QORSymbolType* symbol) = 0;
  virtual HRESULT SetAnchorSymbol(QORSymbolType symbol) = 0;
};

// A leader in space, of annotations in 3D views. Its last point is the attached end.
QOR_INTERFACE(QORIAnn3DLeader)
class QORIAnn3DLeader : public QORInterface<QORIAnn3DLeader> {
 public:
  virtual HRESULT SetSymbol(QORSymbolType symbol) = 0;
  virtual QORSymbolType GetSymbol() = 0;
  virtual HRESULT SetAnchorPoint(int anchor) = 0;
  virtual HRESULT SetPoint(int index0, double x, double y, double z) = 0;
  virtual HRESULT GetAnchor(int& anchorPoint, int& second) = 0;
  virtual int GetNbPoint() = 0;
  virtual QORMathPoint GetPoint(int i) = 0;
};

// Where an annotation of a 3D view stands: in a plane parallel to this one, at the offset along its normal.
QOR_INTERFACE(QORIAnn3DPosition)
class QORIAnn3DPosition : public QORInterface<QORIAnn3DPosition> {
 public:
  virtual HRESULT GetPlane(QORMathPlane& plane) = 0;  // E_FAIL: it was never set
  virtual double GetOffset() = 0;
  virtual HRESULT Set(const QORMathPlane& plane, double offset) = 0;
};
// The plane that an annotation in space stands in: its own one, or that of its view. None in a drawing.
std::optional<QORMathPlane> QORFindPlaneInSpace(const QORBaseUnknown_var& annotation);
// What this plane shows of a leader in space, the attached end first.
std::vector<QORMathPoint2D> QORSeeLeader(const QORIAnn3DLeader_var& leader, const QORMathPlane& plane);

// The frame around a text. Type, code and name are three faces of one row: writing any of them sets the others.
QOR_INTERFACE(QORIDrwAnnFrame)
class QORIDrwAnnFrame : public QORInterface<QORIDrwAnnFrame> {
 public:
  virtual QORDrwFrameType GetFrameType() = 0;
  virtual HRESULT SetFrameType(QORDrwFrameType type) = 0;
  virtual HRESULT GetFrameName(QORUnicodeString& name) = 0;
  // One that the drawing's standard doesn't know gives type 255.
  virtual HRESULT SetFrameName(const QORUnicodeString& name) = 0;
  virtual int GetFrameCode() = 0;
  virtual HRESULT SetFrameCode(int code) = 0;
  virtual HRESULT SetFrameMode(int mode) = 0;
};

// Names and codes of the frame types, filled while the library loads. A type without a code of its own has 100 + its
// number.
struct QORDrwFrameTable {
  static void SetName(QORDrwFrameType type, const char* name);
  static void SetCode(QORDrwFrameType type, int code);
};
