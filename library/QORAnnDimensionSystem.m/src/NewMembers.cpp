// Where a dimension system gets its new members from.
#include <algorithm>
#include <cmath>
#include <optional>

#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/runtime/system.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/LineDirection.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/OwnElements.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwDimSystemMdl.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemRules.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

// ------------------------------------------------------------------------------------------------------------------
// What a new member is measured from

namespace {

constexpr double Tolerance = GetDrwTolerance(DrwLength);

// To which side of what is round the distance leads there, as its constraint knows from when it was measured last.
std::optional<QORMathVector2D> FindMeasuredSide(const QORIDrwDimDimension_var& member, int end) {
  const QORICst_var constraint = member->GetDimCst();
  const auto has = [&](const QORUnicodeString& attribute, const QORUnicodeString& value) {
    return constraint->GetAttributeValue(attribute) == value;
  };
  const bool isPositive = has(QORCstAttr_Side, QORCstVal_Side_Positive);
  // With neither value on the constraint no side is known, and the caller has to do without.
  if (!isPositive && !has(QORCstAttr_Side, QORCstVal_Side_Negative)) return {};
  // Alone, each end counts its side towards the other one; together, both count it as the first one does.
  const bool isTurned = end == 1 && !has(QORCstAttr_Orientation, QORCstVal_Orient_Same);
  const MemberLines lines(member);
  const QORMathVector2D way = lines.ends[1] - lines.ends[0];
  // The way leads from end 0 to end 1. For end 0, positive gives that way. For end 1 with an
  // orientation other than the same, positive gives the opposite, which leads back to end 0, and
  // negative gives the way itself.
  return isPositive != isTurned ? way : -way;
}

// Its lines may start beside that: at the rim of a hole that is seen aslant, or where they did when the member lost its
// other end.
std::optional<QORMathPoint2D> FindMeasuredPlace(const QORIDrwDimDimension_var& member, int end,
                                                const QORBaseUnknown_var& element) {
  // An angle gets no place from here, so StartAt keeps the end of its line.
  if (IsAngle(member)) return {};
  QORAnnAssociativity records[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(member->GetDimCst(), records[0], records[1]);
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  if (FAILED(QORDrwDimServices::Get2DElem(element, QORAnnConfiguration::AnnGvqConfig, flat, inSpace))) return {};
  // What has no centre leaves this empty, and StartAt then keeps the point that the lines gave.
  std::optional<QORMathPoint2D> place = flat.GetCentre();
  // If the centre itself is measured, the place is found already. Otherwise it has to be a point
  // on the rim, which is only looked for where the record names no point and the member is marked.
  if (place && records[end].CurvePoint != apCenter) {
    const bool isOnSide = records[end].CurvePoint == apUndefined && IsMarked(member);
    const std::optional<QORMathVector2D> side = isOnSide ? FindMeasuredSide(member, end) : std::nullopt;
    QORMathPoint2D other;
    if (!side || FAILED(flat.GetTheTwoExtremums(*side, *place, other))) return {};
    // The extreme point that lies further towards the side is taken. With side (1, 0) and extremes
    // (5, 0) and (15, 0), the difference (10, 0) gives a product of 10, so the second one replaces
    // the first.
    if ((other - *place) * *side > 0) place = other;
  }
  const QORIView_var view = member->GetView();
  if (place && QORIDrwConnector_var(element)) QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, *place, *place);
  return place;
}

// Where the member measures that end now, also before the drawing is up to date. E_FAIL: it has lost it.
HRESULT StartAt(const QORIDrwDimDimension_var& member, int end, SystemReference& reference) {
  // The update has to come first: the element and the lines read below would otherwise be those
  // from before a change.
  QORISpecObject_var(member)->Update(nullptr);
  // Ends count from 0 in this code and from 1 in GetExtremityElement.
  if (FAILED(GetExtremityElement(member, end + 1, reference.element))) return E_FAIL;
  const MemberLines lines(member);
  // The point on the lines is only the fallback; a measured place found next overrides it. With
  // incomplete lines and no such place, the point stays as the caller passed it.
  if (lines.AreComplete()) reference.point = IsAngle(member) ? lines.ends[end] : lines.anchors[end];
  reference.point = FindMeasuredPlace(member, end, reference.element).value_or(reference.point);
  return S_OK;
}

// Gives an angle around the centre for angular members and a length for others, so results can
// only be compared between members of the same kind.
double GetDistanceToEnd(const MemberLines& lines, int end, bool isAngle, const QORMathPoint2D& position) {
  const QORMathVector2D toEnd = lines.ends[end] - (isAngle ? lines.centre : lines.anchors[end]);
  if (isAngle) return std::abs(toEnd.GetAngleTo(position - lines.centre));
  // An extension line shorter than the tolerance has no reliable direction, so the quarter turn of
  // the lines stands in for it. Comparing squares avoids the root.
  const bool isShort = toEnd.SquareNorm() <= Tolerance * Tolerance;
  return QORMathLine2D(lines.anchors[end], isShort ? lines.GetQuarterTurn() : toEnd).DistanceTo(position);
}

// The end of a member whose extension line passes nearest to the position; of equals the one that came last.
HRESULT FindChainEnd(SystemMembers members, const QORMathPoint2D& position, SystemReference& reference) {
  if (members.empty()) return E_FAIL;
  const bool isAngle = IsAngle(members.front());
  while (true) {
    double nearest = GetDrwTolerance(DrwInfinity);
    auto found = members.end();
    int foundEnd = 0;
    for (auto member = members.begin(); member != members.end(); ++member) {
      const MemberLines& lines = GetKnownLines(*member);
      if (!lines.AreComplete()) continue;
      const double distances[] = {GetDistanceToEnd(lines, 0, isAngle, position),
                                  GetDistanceToEnd(lines, 1, isAngle, position)};
      // At equal distance the second end wins.
      const int end = distances[1] <= distances[0] ? 1 : 0;
      // A later member also wins when it is further away by less than the tolerance, so rounding
      // doesn't decide between ends on a shared extension line. If the best so far is 5 and the
      // tolerance t, one at 5 + t/2 still replaces it.
      if (distances[end] >= nearest + Tolerance) continue;
      nearest = distances[end];
      found = member;
      foundEnd = end;
    }
    if (found == members.end()) return E_FAIL;
    // The nearest end may have lost its element. Then its whole member is struck out, the other
    // end included, and the search starts over; the list shrinks each time, so this ends.
    if (SUCCEEDED(StartAt(*found, foundEnd, reference))) return S_OK;
    members.erase(found);
  }
}

// What all members start at.
HRESULT FindOrigin(const SystemMembers& members, SystemReference& reference) {
  // The end counts from 1, and 0 means that there is none. Since all members share the origin, the
  // first one can answer for them.
  const int end = GetOriginEnd(members);
  return end ? StartAt(members.front(), end - 1, reference) : E_FAIL;
}

}  // namespace

// A chain needs the position to choose an end; stacked and cumulated systems ignore it. Other
// types answer S_OK without touching element or point, so callers must also check that they got an
// element.
HRESULT QORDrwDimSystemMdl::GetNewDimensionReference(QORBaseUnknown_var& element, QORMathPoint2D* point,
                                                     const QORMathPoint2D* position) {
  QORDrwDimSystemType type;
  if (!point || FAILED(GetSystemType(type))) return E_FAIL;
  SystemMembers members = GetLaidOutMembers(GetImpl());
  SystemReference reference;
  HRESULT result;
  if (type == DimSystemChained)
    result = position ? FindChainEnd(std::move(members), *position, reference) : E_FAIL;
  else if (type == DimSystemStacked || type == DimSystemCumulated)
    result = FindOrigin(members, reference);
  else
    return S_OK;
  // Nothing has been written to the caller's element and point up to here, so a failure leaves
  // them as they were.
  if (FAILED(result)) return result;
  element = reference.element;
  *point = reference.point;
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------------
// New members

namespace {

HRESULT Refuse(const char* reason) {
  QORSysLogError((std::string("Nothing can join the dimension system: ") + reason).c_str());
  return E_FAIL;
}

// A line of the view can only be measured from another line of it, not from the element of the part that it shows.
QORBaseUnknown_var GetFirstElement(const QORBaseUnknown_var& reference, bool asDrawn, OwnElements& own) {
  const QORIDrwConnector_var connector = reference;
  if (!asDrawn || !connector || QORCntrUtilities::GetCntrType(connector) != DrwCntrTypeLinked)
    return own.Copy(reference);
  QORListValQORIDrawItem_var items;
  QORCntrUtilities::GetGenItems(connector, items, CntrItemsUsual);
  // The list counts from 1. If the connector shows no items, the answer is null and
  // CreateSystemMember gives up.
  return items.Size() ? items[1] : QORIDrawItem_var();
}

// The new member runs in the direction of the first one. True: that was read off its line, because it has no other.
bool SetDirection(QORDimensionDefinition& definition, QORDrwDimType type, const QORIDrwDimSystemMdl_var& model,
                  OwnElements& own) {
  int measuring, representation;
  QORBaseUnknown_var element;
  double degrees;
  // The definition then keeps the orientation it was made with, and there is no read direction to
  // give up later.
  if (FAILED(model->GetDimLineOrientation(measuring, representation, element, degrees))) return false;
  if (measuring == DrwDimProjectedMeasure && type != DrwDimAngle) {
    // Measured from the horizontal, so a level first line gives 0. The fixed direction only serves
    // until the new dimension has joined; then CreateSystemMember sets it back to projected.
    degrees = QORMathVector2D(1, 0).AngleTo(GetLineDirection(GetFirstMember(model)));
    definition.SetDimLineOrientation(DrwDimDirectionMeasure, DrwDimDirectionRep, nullptr, degrees);
    return true;
  }
  const QORBaseUnknown_var followed = element ? own.Copy(element) : element;
  definition.SetDimLineOrientation(static_cast<QORDrwDimMeasuringMode>(measuring),
                                   static_cast<QORDrwDimRepresentationMode>(representation), followed, degrees);
  return false;
}

}  // namespace

// The dimension is first made in the view as one of its own, then moved into the system, and
// deleted again if that fails. The system needs a laid out member already, whose value orientation
// is copied. The member stays null on failure; after success the caller still has to lay it out.
HRESULT CreateSystemMember(const QORIDrwDimSystem_var& system, const SystemReference& reference,
                           const QORBaseUnknown_var& element, const QORMathPoint2D& position, QORAnnInfo meant,
                           int associative, QORIDrwDimDimension_var& member) {
  member = nullptr;
  const auto rules = QORDrwSystemRules::CreateRules(system, element);
  const HRESULT admitted = rules ? rules->CheckRules() : E_FAIL;
  if (FAILED(admitted)) return admitted;
  const QORIDrwDimSystemMdl_var model = system;
  const QORIView_var view = QORIDrwEltInView_var(system)->GetParentView();
  // Listed before the new one is made, so that it isn't compared with itself below.
  const SystemMembers members = GetLaidOutMembers(system);
  QORDrwDimType type;
  if (AnnMissing(model) || FAILED(model->GetDimensionType(&type)) || !reference.element) return E_FAIL;

  // On every return from here on, its destructor deletes the copies that the new dimension doesn't
  // hold.
  OwnElements own(view);
  const bool asDrawn = !associative || QORIDrawItem_var(element);
  const QORBaseUnknown_var first = GetFirstElement(reference.element, asDrawn, own);
  if (!first) return E_FAIL;
  QORDimensionDefinition definition(type);
  const bool isDirectionRead = SetDirection(definition, type, model, own);
  QORDrwDimSystemType systemType = DimSystemBasic;
  system->GetSystemType(&systemType);
  definition.SetCumulateMode(systemType == DimSystemCumulated);
  double valueDegrees = 0;
  const int valueMode = GetValueOrientationMode(members.front(), &valueDegrees);
  definition.SetValueOrientation(static_cast<QORDrwDimDimValueOrientationMode>(valueMode), valueDegrees);
  definition.SetAssociativityMode(associative != 0);
  // Element 0 is what the system starts from, element 1 what was picked. What the pick meant, such
  // as an axis, applies to the latter only.
  definition.SetDimElement(0, first, reference.point, AnnPickElement);
  definition.SetDimElement(1, element, position, meant);

  QORIDrwDimDimension_var made;
  if (FAILED(QORDrwDimFactory(view).CreateDimension(&definition, made.Receive())) || !made) return E_FAIL;
  own.GiveTo(made);
  // On one line, the same distance twice would hide itself.
  const bool isHidden = systemType != DimSystemStacked && IsMeasuredAlready(members, made);
  // One that measures nothing new never gets attached. Refuse answers E_FAIL, so both cases share
  // the clean-up below.
  const HRESULT attached = isHidden ? Refuse("it measures that already") : AttachToSystem(system, made);
  if (attached != S_OK) {
    if (!isHidden) Refuse("its members wouldn't lie in line");
    // The dimension has to be let go before it is deleted, because the destructor would ask it for
    // its constraint. With none, all copies are deleted.
    own.GiveTo(nullptr);
    QORDftModelToolbox::DeleteSpec(made);
    // AttachToSystem can also answer S_FALSE, which would pass for success although there is no
    // member.
    return FAILED(attached) ? attached : E_FAIL;
  }
  const BuiltInPlace built({made});
  // From now on the first member gives the direction.
  if (isDirectionRead)
    QORIDrwDimDimensionMdl_var(made)->SetModesAndRecompute(DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr);
  member = made;
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------------
// From a pick

namespace {

// The element that a new member can measure there; null: none. Also tells whether it only keeps the line as it is
// drawn.
QORBaseUnknown_var FindElement(QORAnn3D2DSelection& pick, const QORIView_var& view, const QORBaseUnknown_var& reference,
                               int measuring, int associative, bool& isFurtive) {
  constexpr unsigned char noOption = 0, asDrawn = 1;
  QORBaseUnknown_var element;
  isFurtive = false;
  // If the system starts from a drawn line, the new member has to measure a drawn one too. The
  // item itself is preferred, the geometry is the fallback.
  if (QORIDrawItem_var(reference)) {
    QORIDrawItem_var item;
    pick.GetDrawItem(item);
    pick.GetGeometry(element);
    return item ? QORBaseUnknown_var(item) : element;
  }
  const QORAnn3DType wanted = measuring == DrwDimTrueDimMeasure ? d3Edge : d3Undef;
  // The negation supplies the option: 1, the same as asDrawn, for a pick that isn't associative,
  // and 0 otherwise. If this fails, the line is taken as drawn, of whatever kind.
  const HRESULT followed =
      pick.FormatReliantData(DrwDimProjectedMeasure, !associative, wanted, noOption, nullptr, AnnAllPieces);
  if (FAILED(followed))
    pick.FormatReliantData(DrwDimProjectedMeasure, asDrawn, d3Undef, noOption, nullptr, AnnAllPieces);
  QORAnnAssociativity record;
  pick.GetAssociativity(record);
  const int kind = QORDrwDimFactoryServices::GetCstElements(DrwDimDistance, view, {&pick}, &record, &element, nullptr);
  isFurtive = kind == CstElementsFurtive;
  return element;
}

// Answers d2Undef and leaves the centre alone for anything but a circle, an ellipse or a point.
QORAnn2DType GetCentre(const QORAnn2DGeometry& geometry, QORMathPoint2D& centre) {
  const QORAnn2DType type = geometry.GetGeometryType();
  if (type != d2Circle && type != d2Ellipse && type != d2Point) return d2Undef;
  centre = geometry.GetDefaultSelectionPt();
  return type;
}

// Where the axis of a round element is meant, its centre counts as picked, or the place on that axis.
void MoveToCentre(const QORAnn3D2DSelection& pick, const QORIView_var& view, const QORBaseUnknown_var& reference,
                  QORMathPoint2D& position) {
  QORAnnInfo info;
  pick.GetInfo(info);
  if (info != AnnPickAxis) return;
  QORAnn2DGeometry geometry, other;
  pick.Get2DGeometry(geometry, 0);
  if (const auto* axis = geometry.Get<QORAnnLine2D>()) {
    const QORMathLine2D line = axis->AsLine();
    // The foot of the perpendicular from the pick: on a level axis at height 2, a pick at (7, 5)
    // becomes (7, 2).
    position = line.EvalPoint(line.Project(position));
    return;
  }
  QORMathPoint2D centre, otherCentre;
  const QORAnn2DType type = GetCentre(geometry, centre);
  if (type == d2Undef) return;
  if (type == d2Circle) {
    // Between two circles around one centre there is no distance from centre to centre.
    QORAnn3DGeometry inSpace;
    QORDrwDimServices::Get2DElem(reference, QORAnnConfiguration::AnnGvqConfig, other, inSpace);
    const QORAnn2DType otherType = GetCentre(other, otherCentre);
    // Leaving the position as picked also tells AddDimensionFromSelection that it needn't look for
    // the reference again.
    if ((otherType == d2Circle || otherType == d2Point) && otherCentre.DistanceTo(centre) <= Tolerance) return;
  }
  position = centre;
  QORAnnType source = TypeUndef;
  pick.GetType(source, 1);
  // Only a centre that comes from the part has to be converted to where the broken view shows it.
  if (source == Type3D) QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, position, position);
}

}  // namespace

// The caller's pointer must be null on entry. On success it holds a reference of its own, added by
// LayOutNewMember.
HRESULT QORDrwDimSystemMdl::AddDimensionFromSelection(QORAnnSelection* selection, QORIDrwDimDimension** member,
                                                      unsigned char aboveHalfTurn, int associative) {
  if (!member || *member) return E_INVALIDARG;
  const QORIDrwDimSystem_var system = GetImpl();
  const QORIView_var view = QORViewOf(GetImpl());
  const QORIDrwDimLineUp_var layout = GetImpl();
  if (AnnMissing(system) || AnnMissing(view) || AnnMissing(layout)) return E_UNEXPECTED;
  auto* const pick = dynamic_cast<QORAnn3D2DSelection*>(selection);
  if (!pick) return E_INVALIDARG;

  QORMathPoint2D position;
  pick->GetSelectionPoint(&position);
  SystemReference reference;
  // The check of the element catches the system types for which the lookup succeeds without
  // finding anything.
  if (FAILED(GetNewDimensionReference(reference.element, &reference.point, &position)) || !reference.element)
    return Refuse("its members have lost what they start from");
  int measuring = DrwDimProjectedMeasure, representation;
  QORBaseUnknown_var followed;
  double degrees;
  GetDimLineOrientation(measuring, representation, followed, degrees);

  OwnElements own(view);
  bool isFurtive;
  const QORBaseUnknown_var element = FindElement(*pick, view, reference.element, measuring, associative, isFurtive);
  if (!element) return Refuse("no line was found there that it can measure");
  if (QORIDrwConnector_var(element)) own.Add(element);
  const QORMathPoint2D picked = position;
  MoveToCentre(*pick, view, reference.element, position);
  // The centre may be nearest to another end of the chain than the pick was. With ends at 10 and
  // 40, a pick at 19 on the rim is nearest to 10, but its centre at 30 is nearest to 40.
  HRESULT result = position == picked ? S_OK : GetNewDimensionReference(reference.element, &reference.point, &position);
  QORAnnInfo meant = AnnPickElement;
  pick->GetInfo(meant);
  QORIDrwDimDimension_var made;
  if (SUCCEEDED(result)) result = CreateSystemMember(system, reference, element, position, meant, associative, made);
  if (SUCCEEDED(result)) LayOutNewMember(layout, made, aboveHalfTurn, member);
  // After a failure this is null, and a connector noted above is deleted. Otherwise it stays only
  // if the constraint of the new member holds it.
  own.GiveTo(*member);
  if (*member && isFurtive) QORIDrwDimDimensionMdl_var(*member)->SetCreationType(Furtive3DGeomWeak);
  return result;
}
