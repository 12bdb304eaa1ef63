/*
 * Answers questions that arise when an annotation is displayed: its scale, the matrix that leads
 * from a representation up to the sheet, the extra line towards its support, the default symbol at
 * the end of a leader and whether an angle calls for mirroring. The functions share no state and
 * can be called in any order. Results come back through output arguments, some of which get a
 * default before the input is checked, so a failing call can still have changed them.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/axis_lines.h"
#include "host/drawing/records.h"
#include "host/drawing/representation.h"
#include "host/drawing/toolboxes.h"
#include "interfaces/annotation.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/LocalInterfaces/ExtensionLine.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

// Both outputs get neutral values first, so a failed check leaves scale 1 and angle 0 behind. A
// null radians is passed on, but a null scale is refused.
HRESULT QORDftAnnotationToolBox::GetViewScaleForAnnotVisu(QORBaseUnknown* element, double* scale, double* radians) {
  if (scale) *scale = 1.0;
  if (radians) *radians = 0.0;
  const QORIDrwEltInView_var inView = element;
  if (AnnMissing(inView)) return E_UNEXPECTED;
  const QORIDrwTextProperties_var text = element;
  if (AnnMissing(text) || AnnMissing(scale)) return E_UNEXPECTED;
  return QORDftModelToolbox::GetScaleOfAnnotation(element, *scale, radians);
}

namespace {

QOR3x3Matrix PlaceOnSheet(const QORIView_var& view) {
  double scale = 1, radians = 0, x = 0, y = 0;
  if (const QORIDftViewMakeUp_var makeUp = QORDftModelToolbox::FindMakeup(view)) {
    makeUp->GetScale(scale);
    makeUp->GetAngle(radians);
    makeUp->GetPosition(x, y);
  }
  // The first two pairs are where the x and y axes of the view land, and the third is its
  // position. With scale 2 and a quarter turn, c is about 0 and s is 2, so the x axis becomes (0,
  // 2) and the y axis (-2, 0).
  const float c = static_cast<float>(scale * std::cos(radians));
  const float s = static_cast<float>(scale * std::sin(radians));
  return {{c, s}, {-s, c}, {static_cast<float>(x), static_cast<float>(y)}};
}

// What stands at a place of the matrix, stands there in the parent.
void PlaceIn(const QOR3x3Matrix& parent, QOR3x3Matrix& matrix) {
  // The product is built in a copy because parent is const and has to be the factor that matrix is
  // multiplied onto.
  QOR3x3Matrix placed = parent;
  placed.Multiply(matrix);
  matrix = placed;
}

}  // namespace

// The caller must initialise *matrix, since the parents' placements are folded into what it
// already holds and the matrix of rep itself is not read. Without recursive, the walk ends after
// one parent. With it, the walk goes on to the first view that is not skipped, or to a
// representation without parents. Where there are several parents, the first is followed.
HRESULT QORDftAnnotationToolBox::GetParentMatrix(QORRep* rep, QOR3x3Matrix* matrix, int recursive, const GUID* skip) {
  if (AnnMissing(rep) || AnnMissing(matrix)) return E_INVALIDARG;
  QORVar<QORRep> each = rep;
  while (true) {
    const QORListValQORBaseUnknown_var parents = each->GetParents();
    if (parents.Size() == 0) return S_OK;
    const QORVar<QORRep> parent = parents[1];
    if (AnnMissing(parent)) return E_UNEXPECTED;
    each = parent;

    const QORBaseUnknown_var object = QORModelIdentificator::GetId(parent->GetModel());
    QORBaseUnknown_var skipped;
    const bool isSkipped =
        object && skip && SUCCEEDED(object->QueryInterface(*skip, reinterpret_cast<void**>(skipped.Receive())));
    // This test comes before the one for views, so a view that supports the skipped interface adds
    // nothing and the walk goes on above it.
    if (recursive && isSkipped) continue;
    const QORIView_var view = object;
    if (recursive && view) {
      // A view contributes its placement on the sheet and not the matrix of its bag. Without a
      // makeup it adds nothing, but still ends the walk.
      if (QORDftModelToolbox::FindMakeup(view)) PlaceIn(PlaceOnSheet(view), *matrix);
      return S_OK;
    }
    const QORVar<QOR2DBagRep> bag = parent;
    if (bag && bag->GetMatrix()) PlaceIn(*bag->GetMatrix(), *matrix);
    if (!recursive) return S_OK;
  }
}

// S_OK does not mean that there is a line: needed tells that, and endPoint is meaningful only when
// it is set. A leader goes straight to its orientation, while another annotation must first have a
// position close enough to its reference.
HRESULT QORDftAnnotationToolBox::GetAdditionnalLine(const QORBaseUnknown_var& element, double* point,
                                                    const QORMathTransformation2D& transformation,
                                                    unsigned char& needed, QORMathPoint2D& endPoint,
                                                    const double& offset) {
  needed = 0;
  if (!element) return E_FAIL;
  if (AnnMissing(point)) return E_INVALIDARG;

  QORIDrwAssociativeOrientation_var support;
  if (const QORIDrwLeader_var leader = element) {
    support = leader->GetAssociativeOrientation();
  } else if (const QORIDrwAnnotation_var annotation = element) {
    QORIDrwAssociativePosition_var position;
    annotation->GetAssociativePosition(position);
    if (!position) return S_OK;
    const bool isOffTheLine = std::abs(position->GetOffset()) > 10 * GetDrwTolerance(DrwLength);
    // An annotation set off to either side by more than ten tolerances gets no line, unless its
    // reference element supports extension lines. With a tolerance of 0.01, an offset of -0.2
    // would be too far and 0.05 would not.
    if (isOffTheLine && !QORIDrwExtensionLineSupport_var(position->GetReferenceElement())) return S_OK;
    annotation->GetAssociativeOrientation(support);
  }
  if (!support) return S_OK;

  needed = GetLineEndAtEdge(support, transformation, QORMathPoint2D(point), offset, endPoint);
  return S_OK;
}

HRESULT QORDftAnnotationToolBox::GetDefaultSymbolLeader(const TypeAnnot& kind, const QORUnicodeString& standard,
                                                        const int& assocType, QORSymbolType& symbol) {
  // The search treats both alike, as it tests just for a negative value. A row with Other must
  // therefore stand below the exact rows of its kind, or it would hide them. For kind 4 and
  // association type 2, the second row of that kind gives SymNone; type 7 passes both exact rows
  // and ends at Other.
  constexpr int Any = -1, Other = -2;  // of the association types of the same kind
  static constexpr struct {
    int kind, assocType;
    QORSymbolType ansi, asme, other;
  } symbols[] = {
      {0, 0, SymCircle, SymCircle, SymFilledCircle},
      {0, Other, SymSymmetricArrow, SymSymmetricArrow, SymSimpleArrow},
      {1, Any, SymFilledArrow, SymFilledArrow, SymSimpleArrow},
      {2, Any, SymNone, SymFilledTriangle, SymTriangle},
      {3, Any, SymSymmetricArrow, SymSymmetricArrow, SymSimpleArrow},
      {4, 1, SymFilledArrow, SymFilledArrow, SymSimpleArrow},
      {4, 2, SymNone, SymNone, SymNone},
      {4, Other, SymSymmetricCircle, SymSymmetricCircle, SymFilledCircle},
      {5, 0, SymSymmetricCircle, SymSymmetricCircle, SymFilledCircle},
      {5, Other, SymSymmetricArrow, SymSymmetricArrow, SymSimpleArrow},
      {6, Any, SymFilledArrow, SymFilledArrow, SymSimpleArrow},
      {7, Any, SymFilledArrow, SymFilledArrow, SymFilledArrow},
      {8, Any, SymFilledArrow, SymFilledArrow, SymSimpleArrow},
      {9, Any, SymNone, SymNone, SymNone},
      {10, 0, SymSymmetricCircle, SymSymmetricCircle, SymFilledCircle},
      {10, Other, SymSymmetricArrow, SymSymmetricArrow, SymSimpleArrow},
      {11, Any, SymFilledArrow, SymFilledArrow, SymFilledArrow},
      {12, Any, SymFilledArrow, SymFilledArrow, SymFilledArrow},
  };
  // An unknown kind, such as 13, leaves this symbol behind although the result is E_FAIL.
  symbol = SymSimpleArrow;
  for (const auto& row : symbols)
    if (row.kind == kind && (row.assocType < 0 || row.assocType == assocType)) {
      symbol = standard == DftStandardName_ANSI ? row.ansi : standard == DftStandardName_ASME ? row.asme : row.other;
      return S_OK;
    }
  return E_FAIL;
}

bool QORDftAnnotationToolBox::AngleIsOutsideMirrorLimit(float radians, int kind, int mode) {
  // The margin decides on which side the two limits fall. When positive, it moves the half turn to
  // 90 to 270 degrees plus the margin, so exactly 90 is inside and exactly 270 outside. When
  // negated, it is the other way round. Mode 2 negates it for every kind, mode 1 from kind 8 on.
  double margin = kind < 7 ? GetDrwTolerance(DrwAngular) : DftAngToleranceAccordYq;
  if (mode == 2 || (kind >= 8 && mode == 1)) margin = -margin;
  return std::cos(radians - margin) <= 0;
}
