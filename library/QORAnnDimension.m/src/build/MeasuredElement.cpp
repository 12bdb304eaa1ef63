/*
 * Ties the two ends of a dimension to the places on the part where they were measured, and puts
 * them back when the geometry has changed. An element is read with the record stored in its
 * connector; Measure then adds its shape in the view and in space, which the search for corners
 * and for the way to an extremity needs. The free functions compare this with what was remembered
 * and write the corrected record to the connector, so a MeasuredElement read earlier still holds
 * the old one. KeptRecords works the other way and restores records when it goes out of scope.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"

#include <algorithm>
#include <memory>
#include <tuple>

#include "host/drawing/elements_2d.h"
#include "host/features/fields.h"
#include "host/modeler/cell_name.h"
#include "host/part/product.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// The number counts from 1, so loops over 0 and 1 pass i + 1. Without a constraint, or with an
// element that is no connector, the connector is null and the record keeps its initial values:
// callers test the connector before they use it.
MeasuredElement::MeasuredElement(const DimensionParts& parts, int number) {
  if (const QORICst_var constraint = parts.dimension->GetDimCst()) element = constraint->GetElement(number);
  connector = element;
  if (connector) connector->GetStoredAssociativity(record);
}

HRESULT MeasuredElement::Measure(const DimensionParts& parts) {
  return QORDrwDimServices::Get2DElem(element, parts.GetConfiguration(), flat, inSpace);
}

// The sections of a torus don't count here, as those are told by SubElement; ReturnToOutline asks
// for them separately.
bool MeasuredElement::IsOutline() const { return record.Contour == ctLeft || record.Contour == ctRight; }

bool MeasuredElement::IsAtExtremity() const {
  return record.CurvePoint == apExtremity1 || record.CurvePoint == apExtremity2;
}

// Gives a direction in space that leads towards the recorded extremity, or nothing where the curve
// has no two distinct ends in the view. Without Measure there is no flat shape, and the answer is
// nothing too.
std::optional<QORMathVector> MeasuredElement::FindWayToExtremity(const QORMathPlane& plane) const {
  if (!IsAtExtremity() || !flat.GetObject() || flat.IsClosed()) return {};
  const QORMathVector shown = Lift(flat.GetEndPoint() - flat.GetStartPoint(), plane);
  if (shown.Norm() < GetDrwTolerance(DrwLength)) return {};
  // Seen nearly on end, a line shows the other way round as soon as it leans to the other side.
  const std::unique_ptr<QORAnnLine> line(inSpace.AsLine());
  const QORMathVector way = line ? line->GetDirection() : shown;
  // Only the sign is chosen here. If the view shows start to end as +x but the line in space runs
  // along -x, the product is negative: extremity 1 gets the way as it is, -x, and extremity 2 gets
  // it reversed, +x. A curve that is no line compares with itself, so just extremity 1 reverses
  // it.
  return (way * shown < 0) == (record.CurvePoint == apExtremity2) ? -way : way;
}

static bool Contains(const std::vector<std::uint32_t>& numbers, std::uint32_t number) {
  // Zero stands for a corner that isn't known, and must not match anything.
  return number && std::ranges::find(numbers, number) != numbers.end();
}

// A corner keeps the number it was known by as long as that is still listed, so that it stays
// recognisable over several updates. With {7, 9} listed, a former 9 stays 9, a former 4 gives way
// to 7, and an empty list gives 0.
EndCorners MeasuredElement::Corners::Choose(const EndCorners& before) const {
  const auto choose = [](const std::vector<std::uint32_t>& numbers, std::uint32_t known) {
    return Contains(numbers, known) ? known : numbers.empty() ? 0 : numbers.front();
  };
  return {choose(own, before.own), choose(other, before.other)};
}

// Empty means that the corners can't tell, and the caller has to decide by other means.
std::optional<bool> MeasuredElement::Corners::AreExchanged(const EndCorners& before) const {
  for (const auto& [known, here, there] : {std::tuple(before.own, &own, &other), {before.other, &other, &own}}) {
    const bool isThere = Contains(*there, known);
    // A number found at both ends or at neither proves nothing, so the next one is asked. If the
    // own corner was 8, and 8 is now listed only at the other end, the answer is true at once.
    if (isThere != Contains(*here, known)) return isThere;
  }
  return {};
}

namespace {

// Of all that a corner is called. All distances that are measured there ask for them.
struct CornerNumbers {
  std::vector<std::uint32_t> known;
};

const std::vector<std::uint32_t>& ListNumbers(const QORCell_var& corner) {
  // The list is kept with the cell itself and filled on first request. Its own label is put in
  // before the others, so it is never empty afterwards, and Choose prefers it among the names of
  // that cell.
  std::vector<std::uint32_t>& known = corner->GetFindings<CornerNumbers>().known;
  if (known.empty()) {
    known = {PieceEnds::GetNumber(corner->GetLabel())};
    for (const std::string& label : corner->GetOtherLabels()) known.push_back(PieceEnds::GetNumber(label));
  }
  return known;
}

// Where the kernel begins a round face, which may be elsewhere in the mirror image.
bool IsOnSeam(const QORVertex_var& corner) {
  constexpr std::size_t facesAtCorner = 3;
  return QORCellName(corner->GetLabel()).GetFaces().size() < facesAtCorner;
}

// Several edges meet there, and rounding decides which of them is the nearest.
bool IsAtCorner(const QOREdge_var& edge, const QORMathPoint& point) {
  QORVertex_var start, end;
  if (edge) edge->GetVertices(start, end);
  const auto isThere = [&](const QORVertex_var& corner) {
    return corner && !IsOnSeam(corner) && corner->GetPoint()->GetPoint().DistanceTo(point) < GetDrwTolerance(DrwCoarse);
  };
  return isThere(start) || isThere(end);
}

}  // namespace

// Pairs each end with the cell that names it: the border edge found there where a face is cut,
// otherwise the vertex of the edge. The cells are asked for only if there is a shape in space, so
// the loop can use line without a test.
std::vector<MeasuredElement::LineEnd> MeasuredElement::ListEnds() const {
  std::vector<LineEnd> ends;
  const QORAnn3DGeoObject* const line = inSpace.GetObject();
  QORListValQORBaseUnknown_var cells;
  if (line) QORCntrTopoUtilities::GetCellsFromConnector(connector, cells);
  for (const QORBaseUnknown_var& cell : cells) {
    const QOREdge_var edge = cell;
    // An edge made by a section leads to the face it was cut from; its own vertices would only
    // belong to the cut.
    const QORFace_var face = edge ? edge->GetCutFace() : QORFace_var(cell);
    if (face) {
      for (const QORMathPoint& end : {line->GetStartPoint(), line->GetEndPoint()})
        if (const QOREdge_var border = face->FindEdgeAt(end, GetDrwTolerance(DrwCoarse))) ends.push_back({end, border});
    } else if (edge) {
      QORVertex_var start, end;
      edge->GetVertices(start, end);
      for (const QORVertex_var& corner : {start, end})
        if (corner) ends.push_back({corner->GetPoint()->GetPoint(), corner});
    }
  }
  return ends;
}

// Sorts the names of both ends into those at the recorded extremity and those at the opposite one.
// Ends whose names may change from one update to the next are left out, so either list may be
// empty.
MeasuredElement::Corners MeasuredElement::FindCorners(const QORMathPlane& plane) const {
  Corners corners;
  const QORAnn3DGeoObject* const line = inSpace.GetObject();
  const bool isOnCurve = record.CurvePoint == apTangencyPoint;
  if (!(IsAtExtremity() || isOnCurve) || !line || !flat.GetObject() || flat.IsClosed()) return corners;
  if (line->GetStartPoint().DistanceTo(line->GetEndPoint()) < LengthTolerance)
    return corners;  // a whole circle, seen edge-on
  // A tangency point lies at neither end, so the start counts as its own. The exchange of corners
  // then tells that the curve runs the other way round.
  const bool isAtStart = record.CurvePoint != apExtremity2;
  for (const auto& [place, cell] : ListEnds()) {
    const QORVertex_var corner = cell;
    if (corner ? IsOnSeam(corner) : IsAtCorner(cell, place)) continue;
    QORMathPoint2D seen;
    plane.Project(place, seen.x, seen.y);
    const bool isStart = seen.DistanceTo(flat.GetStartPoint()) < LengthTolerance;
    // A corner that falls on neither end of the shown curve says nothing about it.
    if (!isStart && seen.DistanceTo(flat.GetEndPoint()) >= LengthTolerance) continue;
    // An edge that is seen on end has both of its corners there.
    std::ranges::copy(ListNumbers(cell), std::back_inserter(isStart == isAtStart ? corners.own : corners.other));
  }
  return corners;
}

int CountDrawnLines(const DimensionParts& parts) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  const auto isDrawn = [&](int i) { return constraint && QORI2DWFGeometry_var(constraint->GetElement(i)); };
  return isDrawn(1) + isDrawn(2);
}

bool FollowsPart(const QORIDrwConnector_var& connector) {
  const QORDrwCntrType type = connector ? QORCntrUtilities::GetCntrType(connector) : DrwCntrTypeUnknown;
  return type == DrwCntrTypeLinked || type == DrwCntrTypeLinkedPointedFeat || type == DrwCntrTypeOnTechResult ||
         type == DrwCntrTypeOnTmpGeomOnFeat;
}

bool AreOfOneComponent(const DimensionParts& parts, const SeenPlanes& planes) {
  QORISpecObject_var products[2];
  for (int i : {0, 1})
    if (const MeasuredElement element(parts, i + 1); element.connector)
      products[i] = QORCntrUtilities::GetProduct(element.connector);
  // A product that isn't found doesn't separate the two: only two known and different ones do.
  const bool areOfTwo = products[0] && products[1] && !(products[0] == products[1]);
  return !areOfTwo && IsSamePlane(planes.ends[0], planes.ends[1]);
}

// Zero means that there is no common assembly to ask; otherwise it is one more than the flag, so a
// flag of 0 gives 1 and stays distinct from unknown.
std::uint32_t FindHandOfAssembly(const DimensionParts& parts, Hand hand) {
  QORIProduct_var components[2];
  for (int i : {0, 1})
    if (const MeasuredElement measured(parts, i + 1); FollowsPart(measured.connector))
      components[i] = QORCntrUtilities::GetProduct(measured.connector);
  const auto& [first, second] = components;
  // Climbs from the father of the first component until the second occurs below it. If the second
  // one is missing, the first father is taken as it is.
  QORIProduct_var both = first ? first->GetFather() : nullptr;
  while (both && second && !second->GetOccurrence(both)) both = both->GetFather();
  if (!both) return 0;
  const QORBaseUnknown_var shown = parts.GetView()->GetGenerationData();
  return 1 + QORFields(shown).GetInt(hand == Hand::Any ? "IsOtherHand" : "IsMirrorImage");
}

static QORListValQORBaseUnknown_var GetElementsOf(const QORICst_var& constraint) {
  return constraint ? constraint->GetElementList() : QORListValQORBaseUnknown_var();
}

KeptRecords::KeptRecords(const DimensionParts& parts) : KeptRecords(GetElementsOf(parts.dimension->GetDimCst())) {}

// Elements that are no connectors, or have no stored record, are passed over and so never written
// to later.
KeptRecords::KeptRecords(const QORListValQORBaseUnknown_var& elements) {
  for (const QORIDrwConnector_var connector : elements) {
    QORAnnAssociativity record;
    if (connector && connector->GetStoredAssociativity(record) == S_OK) records_.emplace_back(connector, record);
  }
}

KeptRecords::~KeptRecords() {
  for (const auto& [connector, record] : records_) {
    QORAnnAssociativity present;
    // A record that can't be read any more counts as changed and is written again. This comparison
    // alone decides about writing, so a field that has to be restored must be part of it.
    const bool isSame = connector->GetStoredAssociativity(present) == S_OK && present.Side == record.Side &&
                        present.Contour == record.Contour && present.SubElement == record.SubElement &&
                        present.CurvePoint == record.CurvePoint && present.Parameter == record.Parameter &&
                        present.RealA == record.RealA && present.Interpretation == record.Interpretation &&
                        present.IsLength == record.IsLength;
    if (!isSame) connector->SetStoredAssociativity(record);
  }
}

// Swaps two values of one field, chosen by the pointer to member. Any other value is left alone,
// and a second call with the same arguments undoes the first; the trials further down rely on
// that.
void ExchangeSides(const QORIDrwConnector_var& connector, int QORAnnAssociativity::*side, int left, int right) {
  QORAnnAssociativity record;
  if (!connector || connector->GetStoredAssociativity(record) != S_OK) return;
  if (record.*side != left && record.*side != right) return;
  record.*side = record.*side == left ? right : left;
  connector->SetStoredAssociativity(record);
}

void MirrorOutline(const QORIDrwConnector_var& connector) {
  ExchangeSides(connector, &QORAnnAssociativity::Contour, ctLeft, ctRight);
  ExchangeSides(connector, &QORAnnAssociativity::SubElement, QORAnnWTorus::LeftSection, QORAnnWTorus::RightSection);
}

void ReturnToOutlines(const DimensionParts& parts) {
  for (int i : {1, 2}) {
    MeasuredElement end(parts, i);
    if (!end.IsOutline() || !end.record.IsOnSide()) continue;
    end.Measure(parts);
    // While the outline shows as a circle it still needs its side. Once it is a line again, the
    // contour that stayed in the record is enough.
    if (end.flat.GetGeometryType() != d2Line) continue;
    end.record.Side = siUndefined;
    end.connector->SetStoredAssociativity(end.record);
  }
}

void ReturnToEnds(const DimensionParts& parts, const MeasuredSides& before) {
  const auto isAtOther = [&](MeasuredElement& end, const EndCorners& corners, const MeasuredLine& towardsEnd) {
    // With neither corners nor a way remembered there is nothing to return to, and the end stays
    // where it is.
    const bool isNew = !corners.own && !corners.other && towardsEnd.along.Norm() == 0;
    if (isNew) return false;
    const FacesBeside beside(end.connector, parts.GetConfiguration());
    end.Measure(parts);
    // Corners come first, as they name the very place; the remembered way is compared only where
    // they can't tell. It is carried along with the faces beside it, and a negative product means
    // that the extremity lies the opposite way by now.
    if (const auto areExchanged = end.FindCorners(beside.view).AreExchanged(corners)) return *areExchanged;
    const std::optional<QORMathVector> way = end.FindWayToExtremity(beside.view);
    return way && beside.CarryLine(towardsEnd, {*way, {}}) * *way < 0;
  };
  const QORICst_var constraint = parts.dimension->GetDimCst();
  QORAnnAssociativity places[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, places[0], places[1]);
  bool isElsewhere = false;
  for (int i : {0, 1}) {
    MeasuredElement end(parts, i + 1);
    const bool areOnCurve = end.record.CurvePoint == apTangencyPoint && places[i].CurvePoint == apTangencyPoint;
    if (areOnCurve && places[i].Parameter != end.record.Parameter) {
      places[i].Parameter = end.record.Parameter;
      isElsewhere = true;
    }
    if (!end.IsAtExtremity()) continue;
    int wanted = end.record.CurvePoint;
    if (isAtOther(end, before.corners[i], before.towardsEnd[i])) {
      ExchangeSides(end.connector, &QORAnnAssociativity::CurvePoint, apExtremity1, apExtremity2);
      // The exchange changed the stored record, not the copy in end, so the wanted extremity has
      // to be turned here as well.
      wanted = wanted == apExtremity1 ? apExtremity2 : apExtremity1;
    }
    // The constraint still has the other one where the dimension was lost meanwhile.
    const int other = wanted == apExtremity1 ? apExtremity2 : apExtremity1;
    // The constraint is touched only if it names the opposite extremity. With 1 recorded and an
    // exchange, 2 is wanted: a constraint at 1 moves to 2, one already at 2 or at no extremity
    // stays.
    if (places[i].CurvePoint != other) continue;
    places[i].CurvePoint = wanted;
    isElsewhere = true;
  }
  if (isElsewhere) QORAnnServices::AdjustCstForDistanceDim(places[0], places[1], constraint);
}

// Where a section cuts no such piece of the face on this side. False: nor does it on the other one, and nothing is
// moved.
static bool MoveToOtherSide(const MeasuredElement& measured, const QORAnnConfiguration& configuration) {
  // The connector is moved on trial, because its faces can be looked up only for what it has
  // stored. Unless a face matches the edge there at both ends, the second call takes this back.
  MirrorOutline(measured.connector);
  const QOREdge_var edge = FacesBeside(measured.connector, configuration).edge;
  QORListValQORBaseUnknown_var faces;  // the cut one is a copy, whose edges are called otherwise
  QORCntrTopoUtilities::GetCellsFromConnector(measured.connector, faces);
  const bool isThere =
      edge && std::ranges::any_of(faces, [&](const QORFace_var& face) {
        return face && QORAnnWDerived::CompareEnds(face, edge, measured.record) == QORAnnWDerived::BothEnds;
      });
  if (!isThere) MirrorOutline(measured.connector);
  return isThere;
}

// Returns the way to the outline as it is now, for the next comparison, or an empty line where
// there is no round outline to follow. The optional function tells where a direction of before
// would be had the part stayed put.
MeasuredLine ReturnToOutline(const DimensionParts& parts, int number, const MeasuredLine& before,
                             const std::function<std::optional<QORMathVector>(const QORMathVector&)>& leave) {
  const MeasuredElement measured(parts, number);
  const QORAnnAssociativity& record = measured.record;
  bool isLeft = record.Contour == ctLeft || record.SubElement == QORAnnWTorus::LeftSection;
  const bool isRight = record.Contour == ctRight || record.SubElement == QORAnnWTorus::RightSection;
  // Equal flags mean neither side or a contradictory record; both are left alone.
  if (!measured.connector || isLeft == isRight || record.IsOnSide()) return {};
  // A length on a cut fillet goes by the places of its shape.
  if (IsLength(parts.type) && !measured.IsOutline()) return {};
  FacesBeside beside(measured.connector, parts.GetConfiguration());
  if (beside.faces.empty()) {
    if (!MoveToOtherSide(measured, parts.GetConfiguration())) return {};
    beside = {measured.connector, parts.GetConfiguration()};
    isLeft = !isLeft;
  }
  const QORElementarySurface_var round = beside.faces.empty() ? QORSurface_var() : beside.faces[0]->GetSurface();
  if (!round || QORPlane_var(round)) return {};
  const QORMathVector axis = round->GetAxis().GetThirdDirection();
  const auto findWay = [&axis](const FacesBeside& at, bool isToLeft) {
    // With the view normal along +z and the axis along +y the product is -x, which is left for the
    // viewer; the right outline gets +x.
    const QORMathVector toLeft = QORMathDirection(Cross(at.view.GetNormal(), axis));
    return at.Remember(isToLeft ? toLeft : -toLeft);
  };
  MeasuredLine now = findWay(beside, isLeft);
  const QORMathVector taken = beside.CarryLine(before, now);
  // Once its axis is reversed, it has turned about another one.
  const std::optional<QORMathVector> axisBefore = leave ? leave(axis) : std::nullopt;
  const bool mayHaveStayed = axisBefore && *axisBefore * axis > GetDrwTolerance(DrwAngular) - 1;
  // The function must answer for this way whenever it did for the axis, as the result is used
  // without a further test.
  const QORMathVector way = mayHaveStayed ? ChooseWay(*leave(before.along), taken, now.along) : taken;
  MeasuredLine other = beside.Remember(-now.along);
  // The opposite of the present way is only an assumption. Where the wanted way is slanted to it,
  // the connector is mirrored for a moment to read the real direction of the other outline, and
  // mirrored back before the decision.
  if (way.Norm() > 0 && !way.IsParallel(now.along)) {  // another cut of the section may show the other one
    MirrorOutline(measured.connector);
    const FacesBeside there(measured.connector, parts.GetConfiguration());
    if (!there.faces.empty()) other = findWay(there, !isLeft);
    MirrorOutline(measured.connector);
  }
  // Takes the outline that lies further along the wanted way. With now at +x and other at -x, a
  // way of -x gives 2 and exchanges them, +x gives -2 and doesn't; a near tie keeps the present
  // one.
  if (way * (other.along - now.along) > 2 * GetDrwTolerance(DrwAngular)) {
    MirrorOutline(measured.connector);
    now = other;
  }
  // What has turned away may come back.
  const bool isSameSide = taken * now.along > -GetDrwTolerance(DrwAngular);
  // On the same side and the same face the former reference is kept instead of a fresh one, so
  // that small turns don't add up unnoticed.
  if (isSameSide && before.beside[0].face == now.beside[0].face) now.beside[0] = before.beside[0];
  return now;
}
