// How a dimension hangs on its elements, as its constraint keeps it.
#include <iterator>
#include <memory>
#include <span>
#include <vector>

#include "host/drawing/constraints.h"
#include "host/features/number_list.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/AssociativityFields.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// Where the fields of a record stand in the two lists.
constexpr std::span integerFields(AssociativityIntegers, std::size(AssociativityIntegers) - 1);

// Only what is new: a dimension that writes here while it is built puts its constraint out of date.
template <class T>
HRESULT WriteList(const QORISpecObject_var& constraint, const QORUnicodeString& name, const std::vector<T>& values) {
  // The type of the values decides the type of the list. Integers pass through double on their
  // way, which holds every int exactly.
  constexpr bool isWhole = std::is_same_v<T, int>;
  const QORISpecAttribute_var list = constraint->AddAttribute(name, tk_list, isWhole ? tk_integer : tk_double, sp_IN);
  if (AnnMissing(list)) return E_UNEXPECTED;
  return QORSetNumbers(constraint, list->GetKey(), std::vector<double>(values.begin(), values.end()));
}

// The side on which a distance hangs on the element; none where that is a point of it.
std::optional<QORMathDirection2D> GetSide(const QORAnn2DGeometry& geometry, const QORMathPoint2D& anchor,
                                          const std::optional<QORMathPoint2D>& centre,
                                          const std::optional<QORMathPoint2D>& otherCentre,
                                          const QORMathDirection2D& direction) {
  // A line has a side just when the centre of the other element lies on it, as with a circle
  // centred on that line. The side is then the normal to its right: for a line along (1, 0) it is
  // (0, -1).
  if (const auto line = geometry.Get<QORAnnLine2D>()) {
    if (line->IsPoint() || !otherCentre || line->AsLine().DistanceTo(*otherCentre) >= tolerance) return {};
    const QORMathDirection2D along = line->GetDirection();
    return QORMathDirection2D(along.y, -along.x);
  }
  // Without a centre, or with the anchor in the centre, the distance hangs on a point.
  if (!centre || anchor.DistanceTo(*centre) < tolerance) return {};
  // The ends of an open curve are points as well; on a closed one, start and end are no special
  // places.
  if (!geometry.IsClosed() && (anchor.DistanceTo(geometry.GetStartPoint()) < tolerance ||
                               anchor.DistanceTo(geometry.GetEndPoint()) < tolerance))
    return {};
  // The way from centre to anchor is reduced to its part along the dimension: for direction (1,
  // 0), an offset of (3, 4) gives (1, 0) and one of (-3, 4) gives (-1, 0).
  return QORMathDirection2D((anchor - *centre) * direction * direction);
}

}  // namespace

// Stores the associativity of a dimension in its constraint. A distance between two elements keeps
// both records in a short form, along with orientation and side; anything else keeps the full
// first record. The caller must supply two records in the first case and one in the second.
HRESULT QORAnnServices::PutAssoToCst(const QORListPtrQORAnnSelection& selections, const QORAnnDescription& description,
                                     QORICst_var& constraint, QORAnnAssociativity* const records, QORDrwDimType type) {
  if (AnnMissing(constraint) || AnnMissing(records)) return E_UNEXPECTED;
  const bool isOffset = type == DrwDimDistanceOffset;
  if (selections.Size() < 2 || (type != DrwDimDistance && !isOffset)) return AdjustCst(records[0], constraint);
  if (isOffset) {
    // An offset is on the negative side when both records stand on apLeft; one of them alone isn't
    // enough.
    const bool isLeft = records[0].CurvePoint == apLeft && records[1].CurvePoint == apLeft;
    constraint->SetAttributeValue(QORCstAttr_Orientation, QORCstVal_Orient_Same, 1);
    constraint->SetAttributeValue(QORCstAttr_Side, isLeft ? QORCstVal_Side_Negative : QORCstVal_Side_Positive, 1);
  } else {
    // If no orientation can be computed, the attributes stay as they were and the records are
    // still written.
    SetDistanceCstOrientation(selections, description, constraint);
  }
  return AdjustCstForDistanceDim(records[0], records[1], constraint);
}

// Writes one full record as a list of integers and a list of reals, in the order of the field
// tables. GetCstAssocData reads them back in the same order, so changing that order would misread
// stored constraints.
HRESULT QORAnnServices::AdjustCst(const QORAnnAssociativity& record, QORBaseUnknown* constraint) {
  const QORISpecObject_var feature = constraint;
  if (AnnMissing(feature)) return E_UNEXPECTED;
  std::vector<int> integers;
  std::vector<double> reals;
  // The record is converted on a copy, leaving the caller's as it was; FindLength is the
  // counterpart on reading.
  const QORAnnAssociativity stored = HideLength(record);
  for (const auto field : integerFields) integers.push_back(stored.*field);
  for (const auto field : AssociativityReals) reals.push_back(stored.*field);
  // If the integers can't be written, the reals aren't tried.
  const HRESULT result = WriteList(feature, DfAssocData1Int, integers);
  return FAILED(result) ? result : WriteList(feature, DfAssocData1Double, reals);
}

void QORAnnServices::GetCstAssocData(const QORISpecObject_var& constraint, QORAnnAssociativity& record) {
  if (!constraint) return;
  if (const QORISpecAttribute_var integers = constraint->GetAttribute(DfAssocData1Int)) {
    // This is the value for a list that holds no cell index of its own, so it has to be set before
    // the fields are read.
    record.CellIndex = 1;
    int position = 0;
    // Positions count from 1. A list shorter than the table fills its first fields and leaves the
    // others as the caller had them: with 3 entries, the fourth field isn't touched.
    for (const auto field : integerFields)
      if (++position <= integers->GetListSize()) record.*field = integers->GetInt(position);
  }
  if (const QORISpecAttribute_var reals = constraint->GetAttribute(DfAssocData1Double)) {
    int position = 0;
    for (const auto field : AssociativityReals)
      if (++position <= reals->GetListSize()) record.*field = reals->GetDouble(position);
    // The length is recovered from the fields, so it must wait until the reals are in place.
    FindLength(record);
  }
}

// Uses the same two attributes as AdjustCst but with another layout, so the lists have to be read
// by GetCstAssocDataForDistanceDim. The integers are the two curve points, followed by both
// parameters if either point is a tangency.
HRESULT QORAnnServices::AdjustCstForDistanceDim(const QORAnnAssociativity& first, const QORAnnAssociativity& second,
                                                QORBaseUnknown* constraint) {
  const QORISpecObject_var feature = constraint;
  if (AnnMissing(feature)) return E_UNEXPECTED;
  std::vector<int> integers{first.CurvePoint, second.CurvePoint};
  // The parameters are cut to whole numbers here, so 2.0 is stored as 2. Points 5 and 7 with
  // parameters 1 and 2 would give the list 5, 7, 1, 2 if one of them is a tangency.
  if (first.CurvePoint == apTangencyPoint || second.CurvePoint == apTangencyPoint)
    integers.insert(integers.end(), {static_cast<int>(first.Parameter), static_cast<int>(second.Parameter)});
  const HRESULT result = WriteList(feature, DfAssocData1Int, integers);
  // The real list is written for a first point on apParam; in other cases an earlier list stays in
  // the constraint, and the reader ignores it.
  if (FAILED(result) || first.CurvePoint != apParam) return result;
  return WriteList(feature, DfAssocData1Double, std::vector<double>{first.Parameter});
}

void QORAnnServices::GetCstAssocDataForDistanceDim(const QORISpecObject_var& constraint, QORAnnAssociativity& first,
                                                   QORAnnAssociativity& second) {
  if (!constraint) return;
  const QORISpecAttribute_var integers = constraint->GetAttribute(DfAssocData1Int);
  const QORISpecAttribute_var reals = constraint->GetAttribute(DfAssocData1Double);
  if (integers && integers->GetListSize() >= 2) {
    first.CurvePoint = integers->GetInt(1);
    second.CurvePoint = integers->GetInt(2);
    // Four entries mean that a tangency was stored with its parameters; with two, the parameters
    // stay as the caller had them.
    if (integers->GetListSize() >= 4) {
      first.Parameter = integers->GetInt(3);
      second.Parameter = integers->GetInt(4);
    }
  }
  // The curve point read above decides whether the real counts, so the integers must be read
  // first. Otherwise a list left from an earlier state would overwrite the parameter.
  if (reals && reals->GetListSize() >= 1 && first.CurvePoint == apParam) first.Parameter = reals->GetDouble(1);
}

// Gathers the flat geometries and anchors of the first two selections, has orientation and side
// computed from them, and writes both to the constraint once the computation has succeeded.
HRESULT QORAnnServices::SetDistanceCstOrientation(const QORListPtrQORAnnSelection& selections,
                                                  const QORAnnDescription& description, QORICst_var& constraint) {
  if (AnnMissing(constraint) || AnnFails(selections.Size() >= 2)) return E_UNEXPECTED;
  // The lists below hold pointers into these arrays, which therefore must live until the
  // computation is done.
  QORMathPoint2D feet[] = {description.Pt1LDR(), description.Pt2LDR()};
  QORAnn2DGeometry flat[2];
  QORListPtrQORAnn2DGeometry geometries;
  QORListPtrQORMathPoint2D anchors;
  for (int i : {0, 1}) {
    // Selections count from 1, the arrays from 0.
    if (AnnMissing(selections[i + 1])) return E_UNEXPECTED;
    selections[i + 1]->Get2DGeometry(flat[i], 0);
    geometries.Append(&flat[i]);
    anchors.Append(&feet[i]);
  }
  QORUnicodeString orientation, side;
  const HRESULT result = ComputeDistanceCstOrientation(geometries, anchors, description.Pt2LDC() - description.Pt1LDC(),
                                                       orientation, side);
  if (FAILED(result)) return result;
  constraint->SetAttributeValue(QORCstAttr_Orientation, orientation, 1);
  constraint->SetAttributeValue(QORCstAttr_Side, side, 1);
  return result;
}

// Works out orientation and side from plain geometry, without a constraint. Both lists must hold
// exactly two entries, and each geometry an object; on failure the two outputs aren't written.
HRESULT QORAnnServices::ComputeDistanceCstOrientation(const QORListPtrQORAnn2DGeometry& geometries,
                                                      const QORListPtrQORMathPoint2D& anchors,
                                                      const QORMathDirection2D& direction,
                                                      QORUnicodeString& orientation, QORUnicodeString& side) {
  if (geometries.Size() != 2 || anchors.Size() != 2) return E_INVALIDARG;
  for (int i : {1, 2})
    if (AnnMissing(geometries[i]) || AnnMissing(anchors[i]) || !geometries[i]->GetObject()) return E_FAIL;
  const std::optional<QORMathPoint2D> centres[] = {geometries[1]->GetCentre(), geometries[2]->GetCentre()};
  // The two calls mirror each other: each element gets its own centre first and that of the other
  // second.
  const auto first = GetSide(*geometries[1], *anchors[1], centres[0], centres[1], direction);
  const auto second = GetSide(*geometries[2], *anchors[2], centres[1], centres[0], direction);

  orientation = QORCstVal_Orient_Undefined;
  side = QORCstVal_Side_Undefined;
  // Sides (0, -1) and (0, -1) give 1 and the same orientation, (1, 0) and (-1, 0) give -1 and the
  // opposite one. At 0, with a side missing or both at right angles, the orientation stays
  // undefined.
  const double alike = first && second ? *first * *second : 0;
  if (alike != 0) orientation = alike > 0 ? QORCstVal_Orient_Same : QORCstVal_Orient_Opposite;
  // An element without a centre is represented by its anchor.
  const QORMathDirection2D way = centres[1].value_or(*anchors[2]) - centres[0].value_or(*anchors[1]);
  if (first || second) {
    // Positive means that the side faces the other element. With a way of (1, 0), a first side of
    // (1, 0) gives 1; if just the second has a side, (-1, 0) gives 1 as well, because seen from
    // there the way runs backwards. A product of 0 counts as negative.
    const double outwards = first ? way * *first : -way * *second;
    side = outwards > 0 ? QORCstVal_Side_Positive : QORCstVal_Side_Negative;
  }
  return S_OK;
}
