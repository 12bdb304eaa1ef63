// Dimensional constraints between the elements of a sketch, or of a part that a view shows.
//
// A measured constraint follows its elements; one in constrained mode drives them: whatever of them may move is moved,
// until the constraint has its value. Values are in millimetres and degrees. That of a radius or diameter is always the
// radius.
#pragma once

#include "host/features/document.h"
#include "interfaces/lifecycle.h"

// Attributes of constraints (QORICst), and their values.
inline const QORUnicodeString QORCstAttr_Direction = "Direction";  // of a distance or length: along an axis of the view
inline const QORUnicodeString QORCstAttr_Side = "Side";            // of a curve that is measured
inline const QORUnicodeString QORCstAttr_DrivenSide = "DrivenSide";  // where the second element belongs
inline const QORUnicodeString QORCstAttr_Orientation = "Orientation";
inline const QORUnicodeString QORCstAttr_Crv1Param = "Crv1Param";  // where the first curve was picked
inline const QORUnicodeString QORCstAttr_Crv2Param = "Crv2Param";

inline const QORUnicodeString QORCstVal_Direction_1 = "Direction_1";  // horizontal
inline const QORUnicodeString QORCstVal_Direction_2 = "Direction_2";  // vertical
inline const QORUnicodeString QORCstVal_Direction_None = "Direction_None";
inline const QORUnicodeString QORCstVal_Side_Positive = "Side_Positive";
inline const QORUnicodeString QORCstVal_Side_Negative = "Side_Negative";
inline const QORUnicodeString QORCstVal_Side_Undefined = "Side_Undefined";
inline const QORUnicodeString QORCstVal_Orient_Same = "Orient_Same";
inline const QORUnicodeString QORCstVal_Orient_Opposite = "Orient_Opposite";
inline const QORUnicodeString QORCstVal_Orient_Undefined = "Orient_Undefined";
inline const QORUnicodeString QORCstVal_Type_CylinderRadius = "CylinderRadius";

inline const QORUnicodeString QORCstVal_Mode_Constrained = "Constrained";
inline const QORUnicodeString QORCstVal_Mode_Measured = "Measured";
inline const QORUnicodeString CstMode_ERROR = "Error";

// ------------------------------------------------------------------------------------------------- Constraints

// A constraint answers it beside QORICst. Element numbers count from 1.
QOR_INTERFACE(QORIDimCst)
class QORIDimCst : public QORInterface<QORIDimCst> {
 public:
  virtual int GetCstType() = 0;  // QORCstKind
  // The outputs may be null, and so may the container, which otherwise leaves out elements that lie elsewhere.
  virtual HRESULT GetElements(const QORIContainer_var& container, QORBaseUnknown_var* first, QORBaseUnknown_var* second,
                              QORBaseUnknown_var* third) = 0;
  virtual HRESULT SetElement(int index, QORBaseUnknown_var element) = 0;
  virtual QORUnicodeString GetMode() = 0;
  virtual QORUnicodeString GetTypeText() = 0;  // QORCstVal_Type_CylinderRadius for the radius of a cylinder
  virtual double GetStoredValue() = 0;         // of its parameter: millimetres, degrees; 0 without one
  virtual int IsTrue() = 0;                    // 1: its elements have that value
  virtual int IsNothing() = 0;                 // 1: its elements touch, and their distance or angle is 0
  virtual QORINzkParm_var GetParameter() = 0;
  virtual void GetParameters(QORListValQORBaseUnknown_var& parameters) = 0;  // of a chamfer: length, angle, length
  virtual QORBaseUnknown_var GetMeasuredObject() = 0;
  virtual int IsRadius() = 0;        // of an arc
  virtual int IsDiameter() = 0;      // of a whole circle; that of a part also stays one when something cuts into it
  virtual int GetAngleSector() = 0;  // as a dimension names it: QORDrwDimAngleSector
  // Its elements stay where they are: the value changes with the sector. Without a sector nothing changes. An error: a
  // formula drives the value.
  virtual HRESULT SetAngleSector(int sector) = 0;
  virtual HRESULT GetFactor(int selector, int& factor) = 0;  // leaves the factor: a diameter is twice the value
  virtual int GetSetting() = 0;
  virtual void SetSetting(int setting) = 0;
};

// A constraint between elements of one sketch.
QOR_INTERFACE(QORI2DConstraint)
class QORI2DConstraint : public QORInterface<QORI2DConstraint> {
 public:
  virtual void SetMode(const QORUnicodeString& mode) = 0;
};

// A driving constraint that ties elements of a sketch to a part.
QOR_INTERFACE(QORI2DHybConstraint)
class QORI2DHybConstraint : public QORInterface<QORI2DHybConstraint> {
 public:
  // Appends the geometry that each element stands for.
  virtual void GetGeometries(QORListValQORBaseUnknown_var& first, QORListValQORBaseUnknown_var& second,
                             QORListValQORBaseUnknown_var& third) = 0;
  virtual HRESULT IsValid() = 0;  // S_OK while all elements live
};

// --------------------------------------------------------------------------------- Making and checking them

// Answered by views. The new constraint is the last element of the view. One in constrained mode moves nothing before
// it is updated or the sketch recomputed. Null: there is no such kind, or no element.
QOR_INTERFACE(QORICstFactory)
class QORICstFactory : public QORInterface<QORICstFactory> {
 public:
  virtual QORBaseUnknown_var Create(int kind, const QORBaseUnknown_var& element, double value,
                                    const QORUnicodeString& mode) = 0;
  virtual QORBaseUnknown_var Create(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,
                                    double value, const QORUnicodeString& mode) = 0;
  virtual QORBaseUnknown_var Create(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,
                                    const QORBaseUnknown_var& third, double value, const QORUnicodeString& mode) = 0;
};

int QORFCstTypeTo2DCstType(int kind);  // both sides number them alike

// Answered by views: driving constraints between the view's own elements, at first with the value that they have. The
// picks may be null, and so may the direction: an axis of the view.
QOR_INTERFACE(QORI2DConstraintFactory)
class QORI2DConstraintFactory : public QORInterface<QORI2DConstraintFactory> {
 public:
  virtual QORBaseUnknown_var Create(int kind2D, const QORBaseUnknown_var elements[3], const double* pick1,
                                    const double* pick2, const QORBaseUnknown_var& direction, int = 0, int = 1) = 0;
};

// Answered by views.
QOR_INTERFACE(QORI2DConstraintAnalysis)
class QORI2DConstraintAnalysis : public QORInterface<QORI2DConstraintAnalysis> {
 public:
  // Status 0: that constraint ties these elements already, in the same way. Else 1 and null. E_FAIL: no such
  // constraint can drive.
  virtual HRESULT AnalyseConstraint(int kind2D, const QORBaseUnknown_var elements[3], int& status,
                                    QORBaseUnknown_var& constraint) = 0;
  virtual HRESULT GetElementStates(const QORBaseUnknown_var& element, QORRawCollint& states) = 0;  // has 11 when fixed
};

// Answered by the elements of a sketch.
QOR_INTERFACE(QORI2DCstDiagnostic)
class QORI2DCstDiagnostic : public QORInterface<QORI2DCstDiagnostic> {
 public:
  virtual int GetDiagnostic() = 0;  // 5: free to move, 1: tied
};
