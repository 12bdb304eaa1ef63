/*
 * Turns a list of picks into a drawing dimension: an expert computes what is to be measured, a
 * constraint is made from that, and a feature is dressed, settled and built around the constraint.
 * CreateDrwDimension packs its arguments into a request, and Create runs AdjustOrCreateDim on it,
 * trying again with whole edges or with the lines as drawn where the first try fails. What one try
 * gathers lives in a Measurement, which Measure, Constrain, Settle and IsConfirmed fill and read
 * in that order. The tries work on the same pick objects, so how one try formats them is what the
 * next one finds. The first reason for a refusal is kept through the tries, and is logged if no
 * dimension comes out.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/document.h"
#include "host/modeler/topology.h"
#include "host/part/product.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionDress.h"
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/LocalInterfaces/OpenSketch.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

const QORAnnConfiguration& Now() { return QORAnnConfiguration::AnnGvqConfig; }

// Without a repository this gives 0, so callers see an option that isn't set as switched off.
int ReadDraftingOption(const char* name) {
  int value = 0;
  if (const QORSettingRepository* settings = QORSettingRepository::GetRepository("DraftingOptions"))
    settings->ReadSetting(name, &value);
  return value;
}

// Tells the build how firmly the dimension holds on to its elements. Elements in a part, mixed
// ones and a failed kind share the default.
QORDrwDimStrength GetStrength(int elementsKind) {
  switch (elementsKind) {
    case CstElementsDrawn:
      return SketchStrong;
    case CstElementsFurtive:
      return Furtive3DGeomWeak;
    case CstElementsConverted:
      return Furtive2DGeomWeak;
    default:
      return IntWeak;
  }
}

// Prepares picks on a part for a dimension of the lines as they are drawn. False: that isn't wanted, or can't be done.
bool ForceDrawnLines(const QORListPtrQORAnnSelection& selections, QORDrwDimMeasuringMode measuring) {
  // The cheap conditions come first, as the picks are changed further down. Only one or two picks
  // qualify, and only where the option is exactly 1.
  if (selections.Size() < 1 || selections.Size() > 2 || ReadDraftingOption("DimForce2D") != 1) return false;
  const auto isOnPart = [](QORAnnSelection* selection) {
    // A null selection leaves the type undefined, and so doesn't count as being on a part.
    QORAnnType type = TypeUndef;
    if (selection) selection->GetType(type, 1);
    return type == Type3D;
  };
  if (std::ranges::none_of(selections, isOnPart)) return false;
  // Picks that aren't on a part stay as they are, but they have to be of the same class: one that
  // isn't makes the answer false.
  for (QORAnnSelection* selection : selections) {
    auto* pick = dynamic_cast<QORAnn3D2DSelection*>(selection);
    if (!pick) return false;
    constexpr unsigned char asDrawn = 1, noOption = 0;
    if (isOnPart(selection)) pick->FormatReliantData(measuring, asDrawn, d3Undef, noOption, nullptr, AnnAllPieces);
  }
  return true;
}

// A pick may stand for one piece of an edge that a notch has cut, but a dimension follows the whole edge. Takes that in
// its place. False: no pick is on such a piece, or the dimension would tell another length.
bool TakeWholeEdges(const QORListPtrQORAnnSelection& selections, QORDrwDimType kind, QORDrwDimMeasuringMode measuring) {
  // The whole edge is longer than its piece, so a length would change with it. A distance or an
  // angle depends on the line alone, and stays the same.
  if (IsLength(kind) || measuring == DrwDimTrueDimMeasure) return false;
  bool isAnyCut = false;
  for (QORAnnSelection* selection : selections) {
    auto* pick = dynamic_cast<QORAnn3D2DSelection*>(selection);
    QORAnnType type = TypeUndef;
    if (pick) pick->GetType(type, 1);
    // Only a pick that holds exactly one piece can grow. One piece before the formatting and three
    // after it, for example, means that the edge is cut and another try is worthwhile.
    if (type != Type3D || pick->GetGeomListSize() != 1) continue;
    constexpr unsigned char followPart = 0, noOption = 0;
    pick->FormatReliantData(measuring, followPart, d3Undef, noOption, nullptr, AnnAllPieces);
    // The loop goes on after the first cut edge, because the formatting itself is what puts the
    // whole edge into each pick.
    isAnyCut = isAnyCut || pick->GetGeomListSize() > 1;
  }
  return isAnyCut;
}

// A plane that runs through a hole cuts a flat face into several pieces of one line. A distance hangs on the piece next
// to where it stands, whichever was picked.
void PickNextToLine(const QORListPtrQORAnnSelection& selections, const QORMathPoint2D& place) {
  for (QORAnnSelection* selection : selections) {
    QORAnnSurfType surface;
    QORIDrawItem_var item;
    selection->GetSurfType(surface);
    // A pick that can give its draw item is already tied to one drawn line, so only planes picked
    // without one are left to choose a piece.
    if (surface != stPlane || SUCCEEDED(selection->GetDrawItem(item))) continue;
    // The point has to be set before the formatting, which works out anew what the pick stands
    // for.
    selection->SetAmbiguityPoint(place);
    selection->FormatData();
  }
}

// More than half a turn is measured only where the dimension stands in it. Else the lines came in the other order.
bool IsTheOtherAngle(const QORAnnDescription& angle, const std::optional<QORMathPoint2D>& place) {
  // Take a turn of 270 degrees. A place at 100 degrees from the start lies within it, so the angle
  // is kept; a place at 300 degrees lies outside, so the other angle, of 90 degrees, is wanted. A
  // turn of 60 degrees is kept wherever the place is.
  constexpr double tolerance = GetAnnTolerance(AnnAngular);
  const QORMathPoint2D& vertex = angle.PtLDCC();
  const QORMathVector2D start = angle.Pt1LDC() - vertex;
  const double turn = start.GetOrientedAngleTo(angle.Pt2LDC() - vertex), half = QORPI - tolerance;
  // Without a place, a straight angle counts as neither too large nor reversed: only a turn beyond
  // 180 degrees plus the tolerance is exchanged. With a place, a straight angle goes on to the
  // test below, since the place then tells on which side it stands.
  if (!place || turn <= half) return turn > QOR2PI - half;
  const double towards = start.GetOrientedAngleTo(*place - vertex);
  return towards <= tolerance || towards >= turn - tolerance;  // also on one of the lines, which lies in both
}

// How far a broken view shows what was picked from where it lies in the part.
QORMathVector2D GetShift(const QORAnnSelection& pick) {
  // Both points belong to the same pick, so their difference is zero where the view shows the pick
  // unmoved.
  QORMathPoint2D shown;
  pick.GetSelectionPoint(&shown);
  return shown - pick.GetPoint().AsPoint();
}

// A broken view shows the sides of an angle elsewhere than the part has them. There they meet elsewhere, too.
struct ShownAngle {
  ShownAngle(const QORListPtrQORAnnSelection& picks, const QORAnnDescription& angle, int computedSector);

  QORMathVector2D shift;  // of the vertex
  int sector;             // in which the sides were picked
};

// Starts from the first side's shift and the computed sector, which are right as long as both
// sides moved alike. Otherwise the shown sides are intersected to find the shown vertex, and each
// arm is checked against where its side was picked.
ShownAngle::ShownAngle(const QORListPtrQORAnnSelection& picks, const QORAnnDescription& angle, int computedSector)
    : shift(GetShift(*picks[1])), sector(computedSector) {
  // The list counts from 1, and its last pick is the second side. A single pick gives the same
  // shift twice and ends at the next line, so the loop below can count on two picks.
  const QORMathVector2D shifts[] = {shift, GetShift(*picks[picks.Size()])};
  if (shifts[0] == shifts[1]) return;
  const QORMathPoint2D& vertex = angle.PtLDCC();
  QORMathPoint2D ends[] = {angle.Pt1LDC(), angle.Pt2LDC()};
  // The description orders its ends by the turn, not by the picks. After the exchange, ends[0]
  // belongs to the first pick and ends[1] to the second, as the loop needs.
  if (IsReversedSector(sector)) std::swap(ends[0], ends[1]);
  const QORMathLine2D side(vertex + shifts[0], ends[0] - vertex), otherSide(vertex + shifts[1], ends[1] - vertex);
  double along, alongOther;
  // Parallel sides have no single crossing. Then the first side's shift and the computed sector
  // stay.
  if (side.Intersect(otherSide, along, alongOther) != 1) return;
  shift = side.EvalPoint(along) - vertex;
  for (const int i : {0, 1}) {
    QORMathPoint2D pick;
    picks[i + 1]->GetSelectionPoint(&pick);
    // This is how far along its arm the pick lies from the shown vertex. With an arm that points
    // along (1, 0), a shown vertex at (50, 0) and a pick at (30, 0), it is -20: the side was
    // picked beyond the vertex, so that arm of the sector is turned round.
    const double reach = (pick - (vertex + shift)) * QORMathDirection2D(ends[i] - vertex);
    if (reach < -GetAnnTolerance(AnnLength)) sector ^= i == 0 ? OppositeFirstArm : OppositeSecondArm;
  }
}

// An arc that was put next to its vertex stands elsewhere.
QORMathPoint2D MoveOffVertex(const QORMathPoint2D& place, const QORAnnDescription& angle) {
  const QORMathPoint2D &start = angle.Pt1LDC(), &vertex = angle.PtLDCC();
  // The computed arc runs through the start point. If the place has the same distance from the
  // vertex, the arc went where it was asked for. A place 2 from the vertex with an arc of radius
  // 40 was not followed, so the default position on the arc is taken.
  if (std::abs(place.DistanceTo(vertex) - start.DistanceTo(vertex)) < GetAnnTolerance(AnnLength)) return place;
  QORMathPoint2D middle;
  QORDrwDimFactoryServices::GetDefaultPosition(start, angle.Pt2LDC(), vertex, DrwDimAngle, middle, nullptr);
  return middle;
}

// Gives the object behind an interface, and null for null, so that LetRest can pass on whatever
// GetDimCst returns.
QORBaseUnknown_var GetObject(const QORBaseUnknown_var& interfaceOfIt) {
  return interfaceOfIt ? interfaceOfIt->GetImpl() : nullptr;
}

// What was asked of it while it was made, nobody needs at once. What is held doesn't rest: here that is objects alone.
void LetRest(const QORIDrwDimDimension_var& dimension) {
  // Goes from the inside out: the connectors are reached through the constraint's element list, so
  // they are put to rest before the constraint, and the dimension comes last. Without a constraint
  // only the dimension is left to do.
  if (const QORBaseUnknown_var constraint = GetObject(dimension->GetDimCst())) {
    for (const QORBaseUnknown_var& element : QORICst_var(constraint)->GetElementList())
      if (QORIDrwConnector_var(element)) QORCntrUtilities::LetRest(element);
    QORLetRest(constraint);
  }
  QORLetRest(dimension->GetImpl());
}

// A request without a record shows the chamfer with ChfRepTwo.
QORDrwDimChfRepType GetChamferRepType(const QORDimensionDefinition* record) {
  QORDrwDimChfRepType type = ChfRepTwo;
  if (record) record->GetChamferRepMode(type);
  return type;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------- The request

QORIDrwDimDimension_var QORDrwDimFactory::CreateDrwDimension(QORDrwDimType kind,
                                                             const QORListPtrQORAnnSelection& selections,
                                                             const double* pickPoint, QORDrwDimMeasuringMode measuring,
                                                             QORDrwDimRepresentationMode representation,
                                                             QORAnnDirection* direction, int associativity,
                                                             int cumulate, bool mayBeZero) {
  // Set before Create, since both the default name and the choice of dressing in MakeFeature read
  // it.
  isCumulated_ = cumulate != 0;
  Request request{kind, selections, std::nullopt, measuring, representation, direction, associativity, mayBeZero};
  // The point is read as two numbers, x and y. A null pointer leaves the place empty, and the
  // position is then left to the computation.
  if (pickPoint) request.place = QORMathPoint2D(pickPoint[0], pickPoint[1]);
  return Create(request);
}

// In an approximate view dimensions follow the part only if the option allows it; in other views
// the option makes no difference.
bool QORDrwDimFactory::MayFollowPart() const {
  const QORIView_var view = GetContext();
  return ReadDraftingOption("QORDrwAssocDimOnApproximate") || !QORAnnViewContAccessTool::IsAnApproximateView(view);
}

// Gives the dimension, or null after all tries have failed. Each further try needs an associative
// request, so one that is measured as drawn from the start gets a single try.
QORIDrwDimDimension_var QORDrwDimFactory::Create(Request request) {
  refusal_.clear();
  // The request has room for three connectors, while the selections may be more. A missing
  // selection leaves its connector null here, and is refused later by ListGiven.
  for (int i = 0; i < std::min(request.selections.Size(), 3); ++i) {
    QORIDrwConnector_var connector;
    if (request.selections[i + 1]) request.selections[i + 1]->GetDrwConnector(connector);
    request.connectors[i] = connector;
  }
  if (!MayFollowPart()) request.associativity = AsDrawn;
  if (request.representation == DrwDimProjectedRep) request.kind = GetTypeWithoutAxis(request.kind);

  QORIDrwDimDimension_var dimension;
  HRESULT result;
  try {
    result = AdjustOrCreateDim(request, dimension);
    // TakeWholeEdges stands last, as it changes the picks: it must run only when the first try has
    // ended without a dimension and the request is associative.
    if (!dimension && request.associativity == Associative &&
        TakeWholeEdges(request.selections, request.kind, request.measuring))
      result = AdjustOrCreateDim(request, dimension);
  } catch (const QORError::ThrowSmartPtr&) {
    // An exception goes on to the caller unless the picks can be taken as drawn. One thrown by the
    // new try below isn't caught here either.
    if (request.associativity != Associative || !ForceDrawnLines(request.selections, request.measuring)) throw;
    result = E_FAIL;
    // With this the condition after the catch block is false, so the lines as drawn aren't tried a
    // second time.
    request.associativity = AsDrawn;
    result = AdjustOrCreateDim(request, dimension);
  }
  // ForceDrawnLines reformats the picks, so it is asked last, once everything else speaks for
  // another try. A true length can't be read from the drawn lines, and is left out.
  const bool isTriedAgain = (FAILED(result) || !dimension) && request.associativity == Associative &&
                            request.measuring != DrwDimTrueDimMeasure &&
                            ForceDrawnLines(request.selections, request.measuring);
  if (isTriedAgain) {
    request.associativity = AsDrawn;
    // The result isn't needed: whether there is a dimension decides what follows.
    AdjustOrCreateDim(request, dimension);
  }
  if (dimension)
    LetRest(dimension);
  else
    TellRefusal(request.kind);
  return dimension;
}

// Hands back the result it is given, so that a caller can note the reason and return in one
// statement.
HRESULT QORDrwDimFactory::Refuse(const std::string& reason, HRESULT result) {
  if (refusal_.empty()) refusal_ = reason;  // another try doesn't change what stands in the way
  return result;
}

void QORDrwDimFactory::TellRefusal(QORDrwDimType kind) const {
  QORSysLogError((std::string("No ") + GetAnnDimKind(kind).name + " can be made: " + refusal_).c_str());
}

namespace {

// Why a dimension can't follow what was picked of a part. Null: it isn't for lack of something.
const char* FindWhatIsMissing(const QORListPtrQORAnnSelection& selections) {
  // Looks for the first pick that lacks something, and is asked only after a failure. A pick that
  // isn't a cell, or that has a connector, needs neither body nor product.
  for (QORAnnSelection* selection : selections) {
    QORIDrawItem_var item;
    if (SUCCEEDED(selection->GetDrawItem(item)) && (item->IsNull() || !item->GetGeometry()))
      return "the view was out of date, and no longer shows the line that was picked: pick again";
    QORBaseUnknown_var element;
    QORIDrwConnector_var connector;
    QORBody_var body;
    QORIProduct_var product;
    selection->GetGeometry(element);
    if (!QORCell_var(element) || SUCCEEDED(selection->GetDrwConnector(connector))) continue;
    if (FAILED(selection->GetBody(body)))
      return "a cell of a part is picked without its body: give the body too, or an access to the cell";
    if (FAILED(selection->GetProduct(product)) || !product)
      return "a cell of a part is picked without the product that shows it";
  }
  return nullptr;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------ The creation

struct QORDrwDimFactory::Measurement {
  // As the first member it is destroyed last, after the expert and the constraint below have been
  // released. Finish is called on it only once the dimension has succeeded.
  HalfMade made;
  // All picks as a rule, but only the first for a partial length, whose other picks become limits.
  QORListPtrQORAnnSelection elements;  // those that the expert measures
  QORAnnRequest asked;                 // and how
  QORListValQORBaseUnknown_var limitingElements;
  std::unique_ptr<QORAnnExpert> expert;
  QORAnnDescription description{DrwDimNoType, Now()};
  int elementsKind = CstElementsFailed;
  QORIDimCst_var constraint;
  // Set by Constrain when it leaves out its own check. IsConfirmed then compares after the build,
  // so one of the two has to look at the points.
  bool isConfirmedByBuild = false;  // that the constraint measures the same
};

void QORDrwDimFactory::Request::SettleModes() {
  // Curved lengths are always measured projected, whatever way their line lies.
  if (!IsCurvedLength(kind)) {
    // For other kinds the caller's representation is overwritten: it always equals the measuring
    // mode.
    representation = static_cast<QORDrwDimRepresentationMode>(measuring);
  } else if (measuring == DrwDimXMeasure || measuring == DrwDimYMeasure) {
    // A curved length asked for along X keeps X as the way its line lies, but is measured
    // projected. The representation has to be taken over first, before the measuring mode is
    // replaced.
    representation = static_cast<QORDrwDimRepresentationMode>(measuring);
    measuring = DrwDimProjectedMeasure;
  }
  // Relies on the representation settled above. Measure turns the kind back to circular if the
  // expert finds that the result is one.
  if (kind == DrwDimLengthCircular && IsAlongCurve(representation)) kind = DrwDimLengthCurvilinear;
}

// Makes one try. The request is a copy, so the modes and the kind settled here don't reach the
// next try, which starts from what was asked; the pick objects, however, are shared.
HRESULT QORDrwDimFactory::AdjustOrCreateDim(Request request, QORIDrwDimDimension_var& result) {
  result = nullptr;
  if (request.selections.Size() == 0) return Refuse(NothingPicked, E_INVALIDARG);
  const bool isOnTorus = request.kind == DrwDimRadiusTorus || request.kind == DrwDimDiameterTorus;
  if (isOnTorus && !QORDrwDimServices::CheckVariableActivation("TORUSDIMR17"))
    return Refuse("dimensions of tori have to be switched on by TORUSDIMR17");

  request.SettleModes();
  const QORIView_var view = GetContext();
  const QORISketch_var sketch = view ? view->GetSketch() : QORISketch_var();
  if (!sketch) return Refuse("there is no view to draw it in");
  // Declared before the measurement, and so released after it: whatever is cleaned up on a failure
  // still happens while this holds the sketch.
  const OpenSketch open(sketch);

  const QORCntrReading reading;
  Measurement measured;
  HalfMade& made = measured.made;
  if (const HRESULT listed = ListGiven(request, made.given); FAILED(listed)) return listed;
  // Needs the finished list of what was given, so it comes after ListGiven. It is let go only on
  // success.
  KeptRecords records(made.given);
  const HRESULT found = Measure(request, measured);
  // Handed over before the failure is looked at, so that limiting elements made by a failed
  // Measure are known to what is half made. The constraint below is treated the same way.
  made.limits = measured.limitingElements;
  if (FAILED(found)) return found;
  const HRESULT constrained = Constrain(request, measured);
  made.constraint = measured.constraint;
  const char* const unfollowed = "it couldn't follow what is picked, and would come to measure something else";
  // A call that succeeds without giving a constraint counts as a failure too. A definite lack in
  // the picks makes a more useful reason than the general one.
  if (FAILED(constrained) || !measured.constraint) {
    const char* const missing = FindWhatIsMissing(request.selections);
    return Refuse(missing ? missing : unfollowed);
  }

  // The first build of the dimension brings its constraint up to date.
  made.dimension = MakeFeature(request.kind, measured.constraint, request.kind == measured.description.GetMode());
  const QORIDrwDimDimension_var dimension = made.dimension;
  if (!dimension) return Refuse("the drawing can't hold it");
  // Set before the build, which may come to a length of zero.
  if (request.mayBeZero) QORIDrwDimDimensionMdl_var(dimension)->SetDimensionNullFlag(1);
  // A dimension that already has a view is neither settled nor built here.
  if (!dimension->GetView()) {
    Settle(request, measured, dimension);
    const QORAnnDescription picked = measured.description;  // a broken view moves it
    const HRESULT built = BuildDimension(dimension, GetStrength(measured.elementsKind), request.representation,
                                         measured.description, request.place, request.record);
    if (FAILED(built)) {
      const char* const missing = FindWhatIsMissing(request.selections);
      // Separates two failures: if the constraint still measures what was picked, the build lacked
      // what this kind of dimension needs; if not, the constraint has lost its elements.
      const bool isFollowed =
          QORDrwDimFactoryServices::MeasuresTheSame(view, measured.asked, picked, measured.constraint);
      return Refuse(missing ? missing : isFollowed ? GetAnnDimKind(request.kind).needs : unfollowed, built);
    }
    if (!IsConfirmed(measured, picked, dimension)) return Refuse(unfollowed);
  }
  // Nothing below can fail. Each earlier return skips both calls, and leaves what was made and the
  // records to their destructors.
  made.Finish();
  records.LetGo();
  result = dimension;
  return S_OK;
}

HRESULT QORDrwDimFactory::ListGiven(const Request& request, QORListValQORBaseUnknown_var& given) {
  // A pick has to offer a connector or geometry. Where it has both, both are listed.
  for (const QORAnnSelection* selection : request.selections) {
    if (!selection) return Refuse("one of the elements is missing", E_INVALIDARG);
    QORIDrwConnector_var connector;
    QORBaseUnknown_var element;
    if (SUCCEEDED(selection->GetDrwConnector(connector))) given.Append(connector);
    selection->GetGeometry(element, -1);
    if (!connector && !element) return Refuse(NothingPicked, E_INVALIDARG);
    given.Append(element);
  }
  if (request.direction) given.Append(request.direction->GetGivenElement());
  return S_OK;
}

// Computes the dimension.
HRESULT QORDrwDimFactory::Measure(Request& request, Measurement& measured) {
  QORAnnRequest& asked = measured.asked;
  if (request.measuring == DrwDimDirectionMeasure) {
    QORMathVector2D direction;
    // The direction is computed before any element is measured, as the expert's request needs it.
    // It learns first whether it is to follow the part.
    if (!request.direction) return Refuse("the direction to measure along is missing", E_INVALIDARG);
    request.direction->SetAssociativityMode(static_cast<unsigned char>(request.associativity));
    if (FAILED(request.direction->GetDirection(direction)))
      return Refuse("what gives the direction to measure along has none", E_INVALIDARG);
    asked.direction = direction;
  }

  // A length with several picks is a partial one. With one pick it is a whole length, and needs no
  // limits.
  if (!IsLength(request.kind) || request.selections.Size() == 1)
    measured.elements = request.selections;
  else if (const HRESULT limited = Limit(request, measured); FAILED(limited))
    return limited;

  // Comes before the picks are formatted for the expert, so that these already stand for the piece
  // next to the place.
  if (request.kind == DrwDimDistance && request.place) PickNextToLine(measured.elements, *request.place);
  if (request.associativity == Associative)
    QORAnnExpert::FormatPicks(request.kind, request.measuring, {measured.elements.begin(), measured.elements.end()});
  asked.type = request.kind;
  // The first element gives the plane for all of them.
  measured.elements[1]->GetViewPlane(asked.viewPlane);
  asked.elements.assign(measured.elements.begin(), measured.elements.end());
  asked.placing.point = request.place;
  if (request.record) request.record->GetDimLineShift(asked.placing.value);
  if (request.mayBeZero) asked.configuration = QORAnnConfiguration::AnnGvqConfigWithZeroDim;
  asked.measuring = request.measuring;
  asked.representation = request.representation;
  asked.chamferRepType = GetChamferRepType(request.record);
  // Compute has noted the reason already, so the bare failure is enough.
  if (!Compute(measured)) return E_FAIL;
  if (request.kind == DrwDimAngle && !ComputeSector(request, measured)) return E_FAIL;
  // Read from the last expert, since ComputeSector may have replaced the first. Without a place,
  // the shift taken from the record stays.
  if (request.place) measured.expert->GetPositioningData(asked.placing.value, asked.placing.domain);
  if (request.kind == DrwDimLengthCurvilinear && measured.description.GetMode() == DrwDimLengthCircular)
    request.kind = DrwDimLengthCircular;
  // How it would be computed again.
  asked.type = request.kind;
  // CheckDimension and MeasuresTheSame get this request later. With the sector settled, they
  // measure the same angle and not one of its neighbours.
  asked.sector = measured.expert->GetComputedAngleSector();
  return S_OK;
}

// Computes an angle up to twice more: once for where a broken view shows its sides, and once for
// the other angle. The sector and the shift are taken from the first result, before a new one
// replaces it.
bool QORDrwDimFactory::ComputeSector(Request& request, Measurement& measured) {
  QORAnnRequest& asked = measured.asked;
  const int sector = measured.expert->GetComputedAngleSector();
  const ShownAngle shown(measured.elements, measured.description, sector);
  // The expert works where the part has the angle. A place at (120, 40) in the view with a shift
  // of (20, 0) becomes (100, 40).
  if (request.place) asked.placing.point = *request.place - shown.shift;
  const bool isOtherSector = shown.sector != sector;
  if (isOtherSector) asked.sector = static_cast<QORDrwDimAngleSector>(shown.sector);
  if ((isOtherSector || shown.shift != QORMathVector2D()) && !Compute(measured)) return false;
  // Half of a symmetric angle shows twice what it measures, which has to stay within a full turn.
  unsigned char isHalf = 0;
  if (request.record) request.record->GetHalfDimMode(isHalf);
  // A half of 200 degrees would show 400, so the other sector is taken; one of 170 shows 340 and
  // stays. For half angles the place has no say in this.
  if (isHalf ? measured.description.GetValue() > QORPI : IsTheOtherAngle(measured.description, asked.placing.point)) {
    QORDrwDimServices::GetComplementaryAngleSector(measured.expert->GetComputedAngleSector(), asked.sector);
    if (!Compute(measured)) return false;
  }
  if (request.place) {
    asked.placing.point = MoveOffVertex(*asked.placing.point, measured.description);
    // Adds the shift again, because the build gets the place as the view shows it: (100, 40) goes
    // back to (120, 40).
    request.place = *asked.placing.point + shown.shift;
  }
  return true;
}

// Of a partial length, the first element is measured, and the others limit it. It is a whole one where they can't.
HRESULT QORDrwDimFactory::Limit(const Request& request, Measurement& measured) {
  const QORIView_var view = GetContext();
  QORAnnPartialDimManager partial(request.kind, request.selections, Now(),
                                  static_cast<unsigned char>(request.associativity));
  // Two picks, or a true length, need the switch; a projected length with three picks doesn't.
  const bool isSpatial = request.selections.Size() == 2 || request.measuring == DrwDimTrueDimMeasure;
  if (isSpatial && !QORDrwDimServices::CheckVariableActivation("QOR_TDE_LA"))
    return Refuse("partial lengths like this have to be switched on by QOR_TDE_LA");
  measured.elements.Append(request.selections[1]);
  QORAnnLimitingPoints* found = nullptr;
  partial.GetLimitingPoints(view, &found);
  // GetLimitingPoints hands over a raw pointer, which is owned from here on and freed on every
  // return.
  const std::unique_ptr<QORAnnLimitingPoints> limits(found);
  // No limits isn't a failure: the first element is then measured as a whole, and Settle stores no
  // limiting elements.
  if (AnnFails(limits != nullptr, "Unexpected situation")) return S_OK;
  measured.asked.limits = *limits;
  // Without them it would be a whole length from the next update on.
  const HRESULT held = partial.GetLimitingElements(view, measured.limitingElements, nullptr);
  return FAILED(held) ? Refuse("it couldn't follow the places that limit it") : S_OK;
}

// Replaces the expert, and the description with it. On failure the expert is null, while the
// description still holds the former result, so callers have to stop there.
bool QORDrwDimFactory::Compute(Measurement& measured) {
  QORAnnRefusal refusal;
  measured.expert = QORAnnExpert::Compute(measured.asked, &refusal);
  if (measured.expert)
    measured.expert->GetDescription(measured.description);
  else
    Refuse(refusal.GetText());
  return measured.expert != nullptr;
}

// Makes the constraint that the dimension measures. What holds on to a part is confirmed by the first build.
HRESULT QORDrwDimFactory::Constrain(const Request& request, Measurement& measured) const {
  const QORIView_var view = GetContext();
  const HRESULT created = QORDrwDimFactoryServices::CreateConstraint(
      request.kind, view, measured.elements, *measured.expert, measured.description, request.connectors,
      measured.elementsKind, measured.constraint);
  // One connector is enough. Such a constraint is returned as it was created, without the check
  // below.
  const bool isHeld = std::ranges::any_of(request.connectors, [](const auto& connector) { return bool(connector); });
  // The build of an offset writes down anew where it hangs on its elements.
  const bool isOffset = measured.description.GetMode() == DrwDimDistanceOffset;
  // Elements in a part, or partly in one, wait for the build, unless they are held by a connector,
  // an offset or a true length.
  measured.isConfirmedByBuild =
      !isHeld && !isOffset && request.measuring != DrwDimTrueDimMeasure &&
      (measured.elementsKind == CstElementsInPart || measured.elementsKind == CstElementsMixed);
  if (FAILED(created) || isHeld || measured.isConfirmedByBuild) return created;
  // What the build won't confirm is computed again from the constraint now, before a feature is
  // made for it.
  return QORDrwDimFactoryServices::CheckDimension(view, measured.elementsKind, measured.asked, measured.description,
                                                  measured.constraint);
}

// Whether the dimension measures on the part what was picked in the view.
bool QORDrwDimFactory::IsConfirmed(const Measurement& measured, const QORAnnDescription& picked,
                                   const QORIDrwDimDimension_var& dimension) const {
  if (!measured.isConfirmedByBuild) return true;
  // Starts as a copy of the measured description, so that only what the dimension has stored can
  // differ in the comparison.
  QORAnnDescription built(measured.description);
  StoredPoints(dimension).PutInto(built);
  // Comparing the points is tried first. Only if they differ is the constraint measured again,
  // with the description from before the build.
  if (QORDrwDimFactoryServices::ComparePoints(measured.asked.type, measured.description, built)) return true;
  // Its style may have slanted it, or a detail cut it off.
  return QORDrwDimFactoryServices::MeasuresTheSame(GetContext(), measured.asked, picked, measured.constraint);
}

// Keeps with the dimension how it was asked for.
void QORDrwDimFactory::Settle(const Request& request, Measurement& measured,
                              const QORIDrwDimDimension_var& dimension) const {
  const DimSlots slots(QORDrwDimServices::GetDimensionEarly(dimension));
  // Stores the mode that the expert found, which may differ from the kind that was asked for.
  slots.Set(DimensionInstanceBlock.DimType, measured.description.GetMode());
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (line && model) {
    QORIView_var view = GetContext();
    QORBaseUnknown_var element;
    double degrees = 0.0;
    // Only for a measurement along a direction: otherwise the element stays null and the angle 0.
    if (request.direction && request.measuring == DrwDimDirectionMeasure) {
      request.direction->GetConstraintElt(view, element, nullptr);
      measured.made.limits.Append(element);
      // Where no connector can follow the line, the direction stays as it is.
      degrees = element ? request.direction->GetRefAngle() : QORMathVector2D(1, 0).AngleTo(*measured.asked.direction);
    }
    // Copies, because only what is stored changes for such a view; the request goes on to the
    // build as it is.
    int measuring = request.measuring, representation = request.representation;
    if (IsCurvedLength(request.kind) && QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) == S_OK) {
      measuring = DrwDimProjectedMeasure;
      // Only the true representation falls back to projected; one along X or Y is kept.
      if (representation == DrwDimTrueDimRep) representation = DrwDimProjectedRep;
    }
    model->SetModesAndOrientation(measuring, representation, element, degrees);
    line->SetPositioningShift(measured.asked.placing.value);
    line->SetPositioningDomain(measured.asked.placing.domain);
  }
  if (request.kind == DrwDimAngle) dimension->SetAngleSector(measured.expert->GetComputedAngleSector());
  // Stored only where limits were found, so that a whole length isn't taken for a partial one.
  if (measured.asked.limits && model) model->SetLimitingElements(measured.limitingElements, 1);
}

// ------------------------------------------------------------------------------------------------------- The feature

void QORDrwDimFactory::GetInitSUH(QORUnicodeString& type, QORUnicodeString& clientId, QORUnicodeString& catalog) {
  type = "DrwDimension";
  clientId = "";
  catalog = "DraftCatalog.feat";
}

QORUnicodeString QORDrwDimFactory::GetDefaultName() const {
  // A kind that neither the families nor the switch know gets an empty name, or just "Cumulate". A
  // cumulated distance becomes "DistanceCumulate".
  const char* name = IsOfRadiusFamily(kind_) ? "Radius" : IsOfDiameterFamily(kind_) ? "Diameter" : "";
  switch (kind_) {
    case DrwDimDistance:
    case DrwDimDistanceOffset:
    case DrwDimLength:
    case DrwDimLengthCurvilinear:
    case DrwDimLengthCircular:
    case DrwDimDistanceMin:
      name = "Distance";
      break;
    case DrwDimAngle:
      name = "Angle";
      break;
    case DrwDimChamfer:
      name = "Chamfer";
      break;
    default:
      break;
  }
  return std::string(name) + (isCumulated_ ? "Cumulate" : "");
}

bool QORDrwDimFactory::Adapt(const QORISpecObject_var& copy) const {
  const QORIDrwDimDimensionMdl_var model = copy;
  // Something other than a dimension has nothing to adapt, and is accepted.
  if (!model) return true;
  // A dimension takes its constraint with it when it goes: this one is that of the original.
  GetDimensionSlots(copy).Unset(DimensionInstanceBlock.Constraint);
  return !model->IsImpossibleUpdateColor(nullptr);
}

QORISpecObject_var QORDrwDimFactory::MakeFeature(QORDrwDimType kind, const QORBaseUnknown_var& constraint,
                                                 bool isKindSettled) {
  // Set before the instance is asked for, as GetDefaultName reads it.
  kind_ = kind;
  QORISpecObject_var feature;
  unsigned char isDefault;
  if (FAILED(GetInstance(feature, isDefault)) || !feature) return nullptr;
  const QORIDrwDimDimension_var dimension = feature;
  // The short way of dressing needs a kind that the expert has confirmed and an instance that
  // isn't the default one. Cumulated dimensions and chamfers are dressed in full.
  hasFirstSettings_ = isKindSettled && !isDefault && !isCumulated_ && kind != DrwDimChamfer;
  if (!dimension || FAILED(hasFirstSettings_ ? DressAtOnce(feature, kind) : DressDimension(feature, kind))) {
    // The instance exists by now, so it is deleted here rather than left in the drawing half
    // dressed.
    QORDftModelToolbox::DeleteSpec(feature);
    return nullptr;
  }
  QORBaseUnknown_var measured = constraint;
  // The constraint is attached after the dressing, so a feature that is deleted above never had
  // it.
  if (measured) dimension->SetDimCst(measured);
  return feature;
}

HRESULT QORDrwDimFactory::Aggregate(QORISpecObject_var feature) {
  const QORIView_var view = GetContext();
  const QORIDrwEltInView_var element = feature;
  if (AnnMissing(view) || AnnMissing(element)) return E_UNEXPECTED;
  // A second call for the same view changes nothing. An element in another view, or in none, is
  // added to this one.
  if (const QORIView_var parent = element->GetParentView(); parent && parent == view) return S_OK;
  const HRESULT result = view->AddElement(feature);
  // Made without a view, it couldn't hear yet of a break or another plane of that.
  if (const QORIDrwSubscriber_var subscriber = feature; subscriber && SUCCEEDED(result)) subscriber->DoConnection();
  // The result is that of adding the element; the connection is made only after that has
  // succeeded, and doesn't change it.
  return result;
}
