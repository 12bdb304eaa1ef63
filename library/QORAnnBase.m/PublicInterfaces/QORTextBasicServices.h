// Services for the texts of annotations: what the standards of their drawing say, where leaders start on a frame, and
// what annotations are tied to.
#pragma once

#include "interfaces/types.h"

class QORIDftAnnDataFromStd;
using QORIDftAnnDataFromStd_var = QORVar<QORIDftAnnDataFromStd>;
struct QORDrwFrameData;

class QORTextBasicServices {
 public:
  // ---- Standards of an element. Null: there is none; the last two report it.

  static QORIDftStandard_var GetStandard(const QORBaseUnknown_var& element);
  static QORIDftAnnDataFromStd_var GetAnnStandard(IUnknown* element);
  static QORIAnnotationStandard_var GetYqAnnStandard(IUnknown* element);  // the legacy one of its drawing
  static QORIAnnotationStandard_var GetYqStandardOf(const QORIContainer_var& drawingContainer);

  static void GetDatumFeatureStandard(QORISpecObject_var element, int& mode);  // 1 when the standard doesn't say it
  // Sizes of a frame that the standard defines (type above 50); what it doesn't say stays as it is. E_FAIL: no such
  // frame.
  static HRESULT GetFrameStandard(QORISpecObject_var element, QORDrwFrameType type, QORDrwFrameData& data);

  // ---- Characters of a style, in millimetres. Their proportions stay.

  static double GetCharHeight(const QORIDrwTextStyle_var& style);
  static void SetCharHeight(const QORIDrwTextStyle_var& style, double height);

  // ---- Symbols at the ends of leaders and dimension lines (QORSymbolType)

  // Their names in standards: "Automatic" for a code without name, -1 for a name without code.
  static HRESULT GetEnumFromSymbolType(const int& symbol, QORUnicodeString& name);
  static HRESULT GetSymbolTypeFromStandard(const QORUnicodeString& name, int& symbol);

  // Length in millimetres and half the angle in degrees. Symbols of the dress-up (not those of dimensions) get the
  // length along their axis, unless the mode is above 1.
  static void GetSymbolStandard(QORISpecObject_var element, int symbol, float& length, float& degrees, char isDressUp,
                                int mode);

  // ---- Where leaders start on a text with a frame. Points are counted from 1.

  // Appends the points of the frame around a box; the caller deletes them. The side flag puts the two points of a text
  // without frame beside it, not at its lower corners.
  static void GetListOfLAP(float xmin, float xmax, float ymin, float ymax, QORListPtrQORMathPoint2D& points,
                           int frameType, int sideFlag);
  // The point of that number, or, for 0 or a number that the frame lacks, the one nearest to the position, whose number
  // is given back. It is moved along its direction by its distance, where these lists are given. The other point is
  // where a leader starts that leaves the text on the other side. The box holds the lower left and the upper right
  // corner as its first and last of 2 or 4 points; with any other count nothing happens.
  static void GetNearestAnchorPoint(QORMathPoint2D& anchor, QORMathPoint2D& other, int& number, QORMathPoint2D position,
                                    const QORListPtrQORMathPoint2D& box, int frameType,
                                    QORListPtrQORMathDirection2D* directions, QORRawColldouble* distances, int sideFlag,
                                    int oppositeFlag);

  // ---- What annotations are tied to

  // The foot of the point on the element; E_FAIL for an element without 2D geometry.
  static HRESULT GetPointForAssocPos(QORBaseUnknown* element, const QORMathPoint2D& point, QORMathPoint2D& start);

  // Whether the second annotation depends on the first: 0 no, 1 yes, and in mode 1 also 2: the first on the second.
  // Mode 0 looks at positions, orientations and leaders, 1 and 2 only at positions and orientations.
  static int IsLinkedWithAssocElt(QORBaseUnknown* first, QORBaseUnknown* second, int mode);

  // Lets a copied annotation draw itself anew. S_FALSE: it had no legacy element yet.
  static HRESULT AdjustForCopy(QORISpecObject_var element);
};
