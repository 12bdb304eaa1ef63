/*
 * Tells where the drawn parts of a dimension lie, and reads and sets the gaps and overruns of its
 * extension lines as the view shows them. Ends of the value and of leaders come from the drawn
 * pieces, which ListPieces copies and its callers choose from by type. The value's end may also
 * depend on the representation and on where the text box lies along the line or arc. Gaps and
 * overruns all pass through one visual scale, multiplied when read and divided when set. No state
 * is kept between calls.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimDimensionGraphicServices.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/graphic_dimension.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/legacy/dimension_records.h"
#include "host/legacy/model.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

namespace {

enum PieceType : int { ValuePiece = 1, SecondPart = 2, Leader = 3, LeaderPart = 4 };
enum PieceShape : int { Straight = 1, Arc = 2 };
constexpr double tolerance = GetAnnTolerance(AnnLength);

struct Piece {
  int type = 0, shape = 0;
  QORMathPoint2D first, second, centre;
};

HRESULT ListPieces(QORIDrwDimDimension* dimension, std::vector<Piece>& pieces) {
  const QORIDftGraphicDimension_var drawn = dimension;
  int count = 0;
  if (AnnMissing(drawn) || AnnFails(SUCCEEDED(drawn->GetNbComponents(count)))) return E_UNEXPECTED;
  // Components count from 1. If one cannot be read the whole list fails, and callers drop the
  // pieces gathered so far.
  for (int i = 1; i <= count; ++i) {
    Piece piece;
    // The address of each x stands for a pair of coordinates, so y has to follow x directly in
    // QORMathPoint2D.
    if (AnnFails(SUCCEEDED(
            drawn->GetComponent(i, piece.type, &piece.first.x, &piece.second.x, &piece.centre.x, piece.shape))))
      return E_UNEXPECTED;
    pieces.push_back(piece);
  }
  return S_OK;
}

// Takes the first piece, in the order of the components, whose type is among those given; the
// order of the types sets no preference. Without a match it returns E_FAIL and leaves the result
// untouched.
HRESULT FindPiece(QORIDrwDimDimension* dimension, std::initializer_list<PieceType> types, Piece& found) {
  std::vector<Piece> pieces;
  if (const HRESULT failed = ListPieces(dimension, pieces); FAILED(failed)) return failed;
  const auto piece = std::ranges::find_if(
      pieces, [&](const Piece& each) { return std::ranges::find(types, each.type) != types.end(); });
  if (piece == pieces.end()) return E_FAIL;
  found = *piece;
  return S_OK;
}

// Drawn towards one side only: the value's end is that of its line.
bool HasOneEnd(QORIDrwDimDimension* dimension) {
  return dimension->GetSymmetryMode() || IsMeasuredToOneSide(dimension);
}

struct ValueBox {
  QORMathPoint2D corners[4];
  QORMathPoint2D GetMiddle() const { return corners[1] + (corners[3] - corners[1]) / 2; }
};

// Negative before the place along the line, positive beyond it, 0 across it.
int GetSide(const ValueBox& box, const QORMathPoint2D& place, const QORMathVector2D& along) {
  int before = 0;
  // Counts the corners before the place; one exactly at it is not before. Corners at -5, -5, 3 and
  // 3 give 2, so the box lies across and the answer is 0. Only 4 gives -1 and only 0 gives 1.
  for (const QORMathPoint2D& corner : box.corners) before += (corner - place) * along < 0;
  return before == 4 ? -1 : before == 0 ? 1 : 0;
}

// Chooses the end of the value's piece by where the text lies along the dimension line: at or
// before its start the first end, at or beyond its end the second. Text wholly between the ends
// gives no answer and E_FAIL.
HRESULT FindEndOnLine(const Piece& value, const ValueBox& box, QORMathPoint2D start, QORMathPoint2D end,
                      QORMathPoint2D& point) {
  // The line may run against the value's piece. Turning it round makes start belong to
  // value.first, on which the choices below depend.
  if ((end - start) * (value.second - value.first) < 0) std::swap(start, end);
  const QORMathVector2D along = end - start;
  // A line this short has no usable direction for GetSide, so the choice is made by distance
  // instead.
  if (along.Norm() < tolerance) {
    const QORMathPoint2D middle = box.GetMiddle();
    point = middle.DistanceTo(value.first) < middle.DistanceTo(value.second) ? value.first : value.second;
    return S_OK;
  }
  // Text across the start counts as outside too. On a line from 0 to 100, a box from -15 to 5
  // takes the first end.
  if (GetSide(box, start, along) <= 0) {
    point = value.first;
    return S_OK;
  }
  // On the same line a box from 40 to 60 lies between the ends and fails, while one from 90 to 110
  // reaches across the end and takes the second.
  const bool isBetweenEnds = GetSide(box, end, along) < 0;
  point = isBetweenEnds ? QORMathPoint2D() : value.second;
  return isBetweenEnds ? E_FAIL : S_OK;
}

HRESULT FindEndOnArc(const Piece& value, const ValueBox& box, const QORMathPoint2D& start, const QORMathPoint2D& end,
                     const QORMathPoint2D& centre, QORMathPoint2D& point) {
  const auto turnTo = [&](const QORMathPoint2D& place) {
    const double turn = (start - centre).GetAngleTo(place - centre);
    // Brings every turn into the range from 0 up to a full circle, so that corners and the arc's
    // end can be compared by size, all measured from the start.
    return turn < 0 ? turn + 2 * QORPI : turn;
  };
  const double sweep = turnTo(end);
  // The first corner found outside the arc decides; corners within its sweep say nothing. If all
  // four lie within, there is no answer.
  for (const QORMathPoint2D& corner : box.corners) {
    const double turn = turnTo(corner);
    if (turn <= sweep) continue;
    // The limit is the middle of the gap that the arc leaves open. With a sweep of 90 degrees it
    // is 45 + 180 = 225: a corner at 120 is nearer the end and takes the second, one at 300 is
    // nearer the start and takes the first.
    point = turn > sweep / 2 + QORPI ? value.first : value.second;
    return S_OK;
  }
  return E_FAIL;
}

// How much longer the view shows the lengths of a dimension than they are stored.
HRESULT GetVisualScale(QORIDrwDimDimension* dimension, double& scale) {
  scale = 1.0;
  const QORIView_var view = dimension->GetView();
  if (AnnMissing(view)) return E_UNEXPECTED;
  if (QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) == S_OK) {
    const QORIDft3DViewContext_var context = view;
    // A factor of zero or less is passed over and the scale stays 1, since SetLengths divides by
    // it.
    if (context && context->GetFactor() > 0) scale = context->GetFactor();
    return S_OK;
  }
  const QORIDrwTextProperties_var text = dimension;
  QORDrwScaleMode mode = ScaledWithView;
  if (!QORDftModelToolbox::FindMakeup(view) || !text) return E_FAIL;
  // Lengths that scale with the view keep 1; for the other modes the scale of the view is used. An
  // unreadable mode also leaves 1.
  if (SUCCEEDED(text->GetScaleMode(mode)) && mode != ScaledWithView) scale = QORDftModelToolbox::GetScaleOfView(view);
  return S_OK;
}

HRESULT GetExtensionLine(QORIDrwDimDimension* dimension, QORIDrwDimExtensionLine_var& line, double& scale) {
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  line = dimension->GetExtensionLine();
  return AnnMissing(line) || AnnFails(SUCCEEDED(GetVisualScale(dimension, scale))) ? E_UNEXPECTED : S_OK;
}

using GetPair = void (QORIDrwDimExtensionLine::*)(double&, double&);
using SetPair = void (QORIDrwDimExtensionLine::*)(double, double);

// Reads the pair through the given getter and turns stored lengths into visible ones. If the line
// or the scale cannot be had, it returns first and the caller's values stay as they were.
HRESULT GetLengths(QORIDrwDimDimension* dimension, GetPair get, double& first, double& second) {
  QORIDrwDimExtensionLine_var line;
  double scale;
  if (const HRESULT failed = GetExtensionLine(dimension, line, scale); FAILED(failed)) return failed;
  ((*line).*get)(first, second);
  first *= scale;
  second *= scale;
  return S_OK;
}

// The inverse of GetLengths: with a scale of 2, a stored 3 is read as 6, and setting 6 stores 3
// again.
HRESULT SetLengths(QORIDrwDimDimension* dimension, SetPair set, double first, double second) {
  QORIDrwDimExtensionLine_var line;
  double scale;
  if (const HRESULT failed = GetExtensionLine(dimension, line, scale); FAILED(failed)) return failed;
  ((*line).*set)(first / scale, second / scale);
  return S_OK;
}

}  // namespace

using Services = QORDrwDimDimensionGraphicServices;

HRESULT Services::GetDimLineMiddlePoint(QORIDrwDimDimension* dimension, QORMathPoint2D& point,
                                        QORMathVector2D& direction) {
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const DrawnDimension drawn(dimension);
  return AnnMissing(drawn) ? E_UNEXPECTED : drawn->GetMiddlePoints(point, direction);
}

// Returns the kind of line, or E_UNEXPECTED in the same int if the dimension or its line is
// missing. The points are filled before the kind is known, so they are set even when the answer is
// NoLine.
int Services::GetDimLinePoints(QORIDrwDimDimension* dimension, QORMathPoint2D& first, QORMathPoint2D& second,
                               QORMathPoint2D& centre) {
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  if (AnnMissing(line)) return E_UNEXPECTED;
  first = second = centre = {};
  line->GetDimLinePoints(&first.x, &second.x, &centre.x);
  const int type = dimension->GetDimensionType();
  if (type == DrwDimAngle) return AngleArc;
  // A curved length may be drawn with a straight line or an arc, so its type does not settle the
  // kind; only the orientation mode DrwDimRep7 means an arc.
  if (IsCurvedLength(static_cast<QORDrwDimType>(type))) {
    int mode;
    QORBaseUnknown_var element;
    double degrees;
    if (AnnFails(SUCCEEDED(line->GetLineOrientation(mode, element, degrees)), "Failed to get direction")) return NoLine;
    return mode == DrwDimRep7 ? CurveArc : StraightLine;
  }
  // Relies on the order of the enumeration: any type placed between DrwDimDistance and
  // DrwDimDiameterEdge counts as straight.
  const bool isStraight = (type >= DrwDimDistance && type <= DrwDimDiameterEdge) || type == DrwDimChamfer ||
                          type == DrwDimFillet || type == DrwDimDistanceMin;
  return isStraight ? StraightLine : NoLine;
}

// Finds the free end of the piece that carries the value. A piece belonging to the representation
// settles it at once; otherwise the value piece is used, and the text box is consulted only where
// neither symmetry nor a single end decides.
HRESULT Services::GetEndPointOfValueComponent(QORIDrwDimDimension* dimension, QORMathPoint2D& point) {
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  std::vector<Piece> pieces;
  if (AnnMissing(line)) return E_UNEXPECTED;
  if (const HRESULT failed = ListPieces(dimension, pieces); FAILED(failed)) return failed;
  // Representations 1 to 3 carry the value on a piece of their own.
  const int representation = line->GetRepresentation();
  const Piece* value = nullptr;
  for (const Piece& piece : pieces) {
    if (piece.type == ValuePiece) value = &piece;
    // The type sought is one above the representation: 1 seeks SecondPart (2), 2 seeks Leader (3)
    // and 3 seeks LeaderPart (4). If it is not drawn, the loop ends and the value piece serves
    // instead.
    if (representation < 1 || representation > 3 || piece.type != representation + 1) continue;
    point = piece.second;
    return S_OK;
  }
  if (!value) return E_FAIL;
  if (value->shape == Straight && HasOneEnd(dimension)) {
    point = value->second;
    return S_OK;
  }
  // For an arc with symmetry it is the first point, whereas a straight piece with one end gives
  // its second.
  if (value->shape == Arc && dimension->GetSymmetryMode()) {
    point = value->first;
    return S_OK;
  }
  QORMathPoint2D start, end, centre;
  line->GetDimLinePoints(&start.x, &end.x, &centre.x);
  ValueBox box;
  GetTextBox(dimension, box.corners[0], box.corners[1], box.corners[2], box.corners[3]);
  return value->shape == Straight ? FindEndOnLine(*value, box, start, end, point)
                                  : FindEndOnArc(*value, box, start, end, centre, point);
}

// Both points stay untouched if no leader is drawn, so the result has to be checked first.
HRESULT Services::GetMainLeaderPartExtremities(QORIDrwDimDimension* dimension, QORMathPoint2D& first,
                                               QORMathPoint2D& second) {
  Piece leader;
  const HRESULT result = FindPiece(dimension, {Leader}, leader);
  if (FAILED(result)) return result;
  first = leader.first;
  second = leader.second;
  return S_OK;
}

HRESULT Services::GetStartPointOfSecondaryPart(QORIDrwDimDimension* dimension, QORMathPoint2D& point) {
  Piece part;
  // Either type will do, and the one that comes first among the drawn components is taken.
  const HRESULT result = FindPiece(dimension, {SecondPart, LeaderPart}, part);
  if (SUCCEEDED(result)) point = part.first;
  return result;
}

HRESULT Services::GetTextBox(QORIDrwDimDimension* dimension, QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight,
                             QORMathPoint2D& upperLeft, QORMathPoint2D& upperRight) {
  const QORIDrwAnnotationComponent_var component = dimension;
  if (AnnMissing(component)) return E_UNEXPECTED;
  component->GetTextBox(lowerLeft, lowerRight, upperLeft, upperRight);
  return S_OK;
}

HRESULT Services::GetValuePositionOnCarrierSubPart(QORIDrwDimDimension* dimension, QORMathPoint2D& point) {
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const DrawnDimension drawn(dimension);
  if (AnnMissing(drawn)) return E_UNEXPECTED;
  YqDimensionData placement;
  drawn->GetDimensionData(placement);
  // The offset along the axis is divided by the scale before it is added to the origin: an offset
  // of 10 at a scale of 2 moves the point by 5.
  point = placement.origin + placement.along / drawn.GetScale() * placement.alongAxis;
  return S_OK;
}

HRESULT Services::GetExtLineVisualBlankings(QORIDrwDimDimension* dimension, double& first, double& second) {
  return GetLengths(dimension, &QORIDrwDimExtensionLine::GetGaps, first, second);
}
// Takes lengths as the view shows them. Both sides are written together, so to change one, read
// the pair first and hand the other back.
HRESULT Services::SetExtLineVisualBlankings(QORIDrwDimDimension* dimension, double first, double second) {
  return SetLengths(dimension, &QORIDrwDimExtensionLine::SetGaps, first, second);
}
HRESULT Services::GetExtLineVisualOverruns(QORIDrwDimDimension* dimension, double& first, double& second) {
  return GetLengths(dimension, &QORIDrwDimExtensionLine::GetOverruns, first, second);
}
HRESULT Services::SetExtLineVisualOverruns(QORIDrwDimDimension* dimension, double first, double second) {
  return SetLengths(dimension, &QORIDrwDimExtensionLine::SetOverruns, first, second);
}
