/*
 * Holds an annotation's place and angle as stored attributes and keeps them in step with the
 * elements it is tied to. Each tie is a link object that sits in an attribute of its own; while a
 * position link has its element, the link decides the place and the stored coordinates are a copy
 * of its answer. Build refreshes the copy from the position link first and then takes the angle
 * from the orientation link. Apart from this, leaders are hidden when the first of them ends
 * within the text's own box.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotation.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/axis_lines.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/feature_types.h"
#include "host/math/finite.h"
#include "host/standard/end_symbols.h"
#include "interfaces/connector.h"
#include "interfaces/kinds.h"
#include "interfaces/standard.h"
#include "interfaces/text.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

QOR_TIE(QORDrwAnnotation, QORIDrwAnnotation, QORISpecObject, LifeCycleObject, QORIDftEquivMatrixForExplode, QORIMove2D)

using Keys = QORKeySetDraftCatalog;

namespace {

// Writes a value unless the stored one is as good as the same.
void Valuate(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key, double value, double tolerance) {
  // The comparison is with the stored value, so a run of small steps is not lost: with a tolerance
  // of 0.01, 5.006 over a stored 5 is skipped, but 5.012 after it is written.
  const bool isSame = access->IsValued(key) && std::abs(access->GetDouble(key) - value) <= tolerance;  // never for NaN
  if (!isSame) access->SetDouble(key, value);
}

// What a technological link leads to when that is a line drawn for other geometry; else null.
QORBaseUnknown_var DrawnLineOf(const QORIDrwConnector_var& connector) {
  QORISpecObject_var element;
  QORCntrUtilities::GetFeatFromTechnoCntr(connector, element);
  return QORIsAxisOrCentreLine(element) ? element : QORISpecObject_var();
}

// An annotation is never tied to itself, nor to one that depends on it.
bool WouldFollowItself(QORBaseUnknown* annotation, const QORBaseUnknown_var& element) {
  return element == annotation || QORTextBasicServices::IsLinkedWithAssocElt(annotation, element, 0);
}

}  // namespace

// ---- Position and angle

void QORDrwAnnotation::InitPosition(double x, double y, double degrees) {
  // Writes straight to the attributes, past any link and without the tolerance test. One value
  // that is not finite makes it refuse all three.
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access) || !AreFinite(x, y, degrees)) return;
  access->SetDouble(Keys::GetKeyDrwAnnotationAnnPositionX(), x);
  access->SetDouble(Keys::GetKeyDrwAnnotationAnnPositionY(), y);
  access->SetDouble(Keys::GetKeyDrwAnnotationAnnAngle(), degrees);
}

// The link's point wins over the stored coordinates as long as the link has its element. Without
// attribute access x and y stay untouched, so a caller has to initialise them, as Move does.
void QORDrwAnnotation::GetPosition(double& x, double& y) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return;
  QORIDrwAssociativePosition_var link;
  GetAssociativePosition(link);
  if (link && link->GetReferenceElement()) {
    const QORMathPoint2D point = link->GetPoint();
    x = point.x, y = point.y;
    return;
  }
  // Reached with no link, with one that is due for deletion, or with one that has lost its
  // reference element.
  x = access->GetDouble(Keys::GetKeyDrwAnnotationAnnPositionX());
  y = access->GetDouble(Keys::GetKeyDrwAnnotationAnnPositionY());
}

// There are three cases: no usable link, a link without its element, and a live link. The first
// two store the point as given; the third may end up elsewhere than asked.
void QORDrwAnnotation::SetPosition(double x, double y) {
  if (!AreFinite(x, y)) return;
  QORIDrwAssociativePosition_var link;
  GetAssociativePosition(link);
  if (!link) {
    ValuatePosition({x, y});
    // It stands here for its own sake now, even if the element that it has lost comes back.
    const QORISpecAttrAccess_var access = GetImpl();
    // Read from the attribute again, since GetAssociativePosition gives null for a link that is
    // due for deletion, and that is the one to be removed here.
    QORDftModelToolbox::DeleteSpec(access->GetSpecObject(Keys::GetKeyDrwAnnotationAssocPos()));
    return;
  }
  // Fetched before anything changes: without the interface that Build needs, neither the link nor
  // the stored position is touched.
  const QORISpecObject_var part = link;
  if (AnnMissing(part)) return;
  if (!link->GetReferenceElement()) {
    ValuatePosition({x, y});
    return;
  }
  // The link decides: what it makes of the wish is what gets stored.
  link->SetPoint({x, y}, link->GetPlacementFlag() != 0);
  part->Build();
  ValuatePosition(link->GetPoint());
}

// Writes only the stored copy and leaves the link alone. That is why it can be used after the link
// has decided, where SetPosition would put the question to the link again.
HRESULT QORDrwAnnotation::ValuatePosition(const QORMathPoint2D& point) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  Valuate(access, Keys::GetKeyDrwAnnotationAnnPositionX(), point.x, GetDrwTolerance(DrwLength));
  Valuate(access, Keys::GetKeyDrwAnnotationAnnPositionY(), point.y, GetDrwTolerance(DrwLength));
  return S_OK;
}

// In degrees. Unlike GetPosition this does not ask the link: it gives the angle as the last
// SetOrientation or build left it.
double QORDrwAnnotation::GetOrientation() {
  const QORISpecAttrAccess_var access = GetImpl();
  return AnnMissing(access) ? 0.0 : access->GetDouble(Keys::GetKeyDrwAnnotationAnnAngle());
}

// The link hears of the call even if the angle was within tolerance and nothing was written.
// ManageOrientableImpact ends here too, so the link is also told of angles that came from itself.
void QORDrwAnnotation::SetOrientation(double degrees) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access) || !AreFinite(degrees)) return;
  Valuate(access, Keys::GetKeyDrwAnnotationAnnAngle(), degrees, GetDrwTolerance(DrwAngular));
  QORIDrwAssociativeOrientation_var link;
  GetAssociativeOrientation(link);
  if (link) link->OrientationChanged();
}

// The sum is not brought back into one turn: 350 degrees rotated by 20 is stored as 370.
void QORDrwAnnotation::Rotate(double degrees) { SetOrientation(GetOrientation() + degrees); }

void QORDrwAnnotation::Move(double dx, double dy) {
  double x = 0, y = 0;
  GetPosition(x, y);
  SetPosition(x + dx, y + dy);
  // A roughness symbol takes its angle anew at the new place.
  QORIDrwAssociativeOrientation_var link;
  GetAssociativeOrientation(link);
  if (link && QORIDrwRough_var(GetImpl())) Build();
}

// ---- Associative position

HRESULT QORDrwAnnotation::GetAssociativePosition(QORIDrwAssociativePosition_var& position) {
  // Cleared first, so that a caller never sees its old value after an early return. S_OK with a
  // null position is a regular answer and means that there is no tie.
  position = nullptr;
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  position = access->GetSpecObject(Keys::GetKeyDrwAnnotationAssocPos());
  // A tie whose element is gone counts as none. It is kept, because the element may come back.
  if (position && position->MustBeDeleted()) position = nullptr;
  return S_OK;
}

// A null position removes the present link. A link that refers to this annotation itself is
// refused before the old one is deleted, so a refusal changes nothing.
HRESULT QORDrwAnnotation::SetAssociativePosition(QORIDrwAssociativePosition_var& position) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecObject_var old = access->GetSpecObject(Keys::GetKeyDrwAnnotationAssocPos());
  // Must come before the deletion below, which would otherwise destroy the very link that is being
  // set.
  if (old && old == position) return S_OK;
  if (position && position->GetReferenceElement() == GetImpl()) return E_FAIL;
  if (old) QORDftModelToolbox::DeleteSpec(old);
  return position ? access->SetSpecObject(Keys::GetKeyDrwAnnotationAssocPos(), position) : S_OK;
}

// On success element carries a reference of its own, which the caller has to release. On failure
// element is left as it was, but mode has already been set to AssNearestPoint.
HRESULT QORDrwAnnotation::GetAssociativePosition(QORBaseUnknown*& element, QORAssProjectingMode& mode) {
  mode = AssNearestPoint;
  QORIDrwAssociativePosition_var link;
  const HRESULT found = GetAssociativePosition(link);
  // Having no tie is S_OK for the other overload, but here there is nothing to hand out, so it
  // becomes E_FAIL. A real failure is passed on unchanged.
  if (!link) return FAILED(found) ? found : E_FAIL;
  // The smart pointers of this method give up their references on return, so the raw pointer needs
  // one more to stay valid for the caller.
  const auto handOut = [&element](const QORBaseUnknown_var& object) {
    object->AddRef();
    element = object;
  };
  QORBaseUnknown_var owned, second;
  link->GetAssociatedElement(owned, second);
  if (owned) {
    handOut(owned);
    mode = link->GetProjectingMode();
    return S_OK;
  }
  // element is also read as input: only a caller that came with null gets the drawn line behind a
  // connector.
  if (element) return E_FAIL;
  // A connector on a drawn line stands for that line.
  QORBaseUnknown_var first;
  link->GetLinkedObjects(first, second);
  const QORIDrwConnector_var connector = first;
  if (!connector || QORCntrUtilities::GetCntrType(connector) != DrwCntrTypeTechnoLink) return E_FAIL;
  const QORBaseUnknown_var line = DrawnLineOf(connector);
  if (!line) return E_FAIL;
  handOut(line);
  // The link's projecting mode is not asked for in this case, so mode is still AssNearestPoint.
  return found;
}

// With flag set, the annotation is tied from where it stands now. With flag zero, a start point
// proposed for the element takes precedence. The unnamed number has no effect.
HRESULT QORDrwAnnotation::SetAssociativePosition(QORBaseUnknown* element, double, unsigned char flag,
                                                 QORAssPositioningBehavior behavior, QORAssProjectingMode mode) {
  if (!element) return E_INVALIDARG;
  // S_FALSE passes a SUCCEEDED test although no tie was made. A caller that must know compares
  // with S_OK, as AfterMove does.
  if (WouldFollowItself(GetImpl(), element)) return S_FALSE;
  const QORIDrwAssociativityFactory_var factory = GetImpl();
  if (AnnMissing(factory)) return E_UNEXPECTED;

  QORMathPoint2D start;
  GetPosition(start.x, start.y);
  QORMathPoint2D proposed;
  // Any result other than S_OK leaves the current position as the start.
  if (!flag && QORTextBasicServices::GetPointForAssocPos(element, start, proposed) == S_OK) start = proposed;

  QORIDrwAssociativePosition_var link;
  const auto out = link.ReceiveAny();
  const HRESULT result = factory->CreateAssociativePosition(start, element, flag, behavior, mode, out.iid, out.object);
  if (FAILED(result)) {
    // Even without a tie the annotation goes to the proposed place. With flag set, start is still
    // the current position, so there is nothing to move.
    if (!flag) SetPosition(start.x, start.y);
    return result;
  }
  if (AnnMissing(link)) return E_UNEXPECTED;
  // The copy is taken from the link and not from start, since the link may have put the point
  // elsewhere.
  ValuatePosition(link->GetPoint());
  return result;
}

// ---- Associative orientation

HRESULT QORDrwAnnotation::GetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  orientation = access->GetSpecObject(Keys::GetKeyDrwAnnotationAssocOri());
  // Given out as null, but the attribute keeps it. FollowOrientation reads the attribute directly
  // and therefore still meets such a link.
  if (orientation && orientation->MustBeDeleted()) orientation = nullptr;
  return S_OK;
}

// Unlike its counterpart for the position, this one refuses null and so cannot be used to remove a
// link. It also turns down a reference that depends on this annotation, not just the annotation
// itself.
HRESULT QORDrwAnnotation::SetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) {
  if (!orientation) return E_FAIL;
  const QORBaseUnknown_var reference = orientation->GetReferenceElement();
  if (WouldFollowItself(GetImpl(), reference)) return E_FAIL;
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecObject_var old = access->GetSpecObject(Keys::GetKeyDrwAnnotationAssocOri());
  // Setting the same link again has to stop here, before the deletion of the old one.
  if (old && old == orientation) return S_OK;
  if (old) QORDftModelToolbox::DeleteSpec(old);
  return access->SetSpecObject(Keys::GetKeyDrwAnnotationAssocOri(), orientation);
}

// Follows the same ownership rule as for the position: the caller releases element. There is no
// fallback for connectors, so a link that names no element gives E_FAIL.
HRESULT QORDrwAnnotation::GetAssociativeOrientation(QORBaseUnknown*& element, QORAssProjectingMode& mode) {
  mode = AssNearestPoint;
  QORIDrwAssociativeOrientation_var link;
  GetAssociativeOrientation(link);
  QORBaseUnknown_var owned, second;
  if (link) link->GetAssociatedElement(owned, second);
  if (!owned) return E_FAIL;
  owned->AddRef();
  element = owned;
  mode = link->GetProjectingMode();
  return S_OK;
}

HRESULT QORDrwAnnotation::SetAssociativeOrientation(QORBaseUnknown* element, QORAssProjectingMode mode) {
  if (AnnMissing(element)) return E_INVALIDARG;
  if (WouldFollowItself(GetImpl(), element)) return S_FALSE;
  const QORIDrwAssociativityFactory_var factory = GetImpl();
  if (AnnMissing(factory)) return E_UNEXPECTED;
  QORMathPoint2D start;
  GetPosition(start.x, start.y);
  QORIDrwAssociativeOrientation_var link;  // the angle follows at the next build
  const auto out = link.ReceiveAny();
  return factory->CreateAssociativeOrientation(start, element, mode, out.iid, out.object);
}

// ---- Build and removal

int QORDrwAnnotation::Build() {
  const int result = QORSpecObjectExt::Build();
  // The position has to come first: FollowOrientation looks for its point on the reference from
  // where the annotation stands, and would otherwise take the tangent at the old place.
  FollowPosition();
  FollowOrientation();
  return result;
}

void QORDrwAnnotation::FollowPosition() {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return;
  const QORIDrwAssociativePosition_var link = access->GetSpecObject(Keys::GetKeyDrwAnnotationAssocPos());
  if (!link) return;
  if (!link->MustBeDeleted()) link->Reevaluate();
  // Asked a second time because the reevaluation may change the answer. The stored place then
  // stays as the last build left it.
  if (link->MustBeDeleted()) return;
  const auto getStored = [&access] {
    return QORMathPoint2D(access->GetDouble(Keys::GetKeyDrwAnnotationAnnPositionX()),
                          access->GetDouble(Keys::GetKeyDrwAnnotationAnnPositionY()));
  };
  // Taken from the attributes and not from GetPosition, which would ask the link and already give
  // the new place.
  const QORMathPoint2D before = getStored();
  ValuatePosition(link->GetPoint());
  // The offset is the difference of stored values. From (10, 5) to (12, 5) the bends move by (2,
  // 0); a step within the tolerance was not stored, so it gives zero and the bends stay.
  TakeBendsAlong(getStored() - before);
}

void QORDrwAnnotation::FollowOrientation() {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return;
  const QORIDrwAssociativeOrientation_var link = access->GetSpecObject(Keys::GetKeyDrwAnnotationAssocOri());
  if (!link) return;
  // Done even for a link that is due for deletion. GetOrientationReference answers 1 by itself
  // only while the link counts, and falls back on this stored code afterwards.
  if (const QORIDrwAnnotationComponent_var component = GetImpl()) component->SetOrientationReference(1);
  QORMathPoint2D position, point;
  double parameter = 0;
  if (!link->MustBeDeleted()) {
    GetPosition(position.x, position.y);
    link->GetPointAndParameter(position, point, parameter);
    link->Reevaluate();
  }
  if (!link->MustBeDeleted()) ManageOrientableImpact(link, point, parameter);
}

// Gives the first tangent direction of the reference at the point, or the zero vector if there is
// no reference geometry or no tangent. The caller takes zero as "leave the angle alone".
QORMathVector2D GetReferenceDirection(const QORIDrwAssociativeOrientation_var& orientation, const QORMathPoint2D& point,
                                      double parameter, int& mode) {
  const QORIDrwMarkupable_var reference = orientation->GetReferenceGeometry();
  if (!reference) return {};
  QORListPtrQORMathPoint2D points;
  QORListPtrQORMathDirection2D directions;
  QORMathVector2D direction;
  const int good =
      reference->GetTangentDirections(point, parameter, orientation->GetProjectingMode(), mode, points, directions);
  if (good && directions.Size() && directions[1]) direction = *directions[1];
  // The lists hold bare pointers that are this function's to free. The direction was copied by
  // value above, so it outlives them.
  for (QORMathPoint2D* each : points) delete each;
  for (QORMathDirection2D* each : directions) delete each;
  return direction;
}

void QORDrwAnnotation::ManageOrientableImpact(const QORIDrwAssociativeOrientation_var& orientation,
                                              const QORMathPoint2D& point, double parameter) {
  if (AnnMissing(orientation)) return;
  int mode = orientation->GetOrientationMode();
  const QORMathVector2D direction = GetReferenceDirection(orientation, point, parameter, mode);
  if (direction == QORMathVector2D()) return;  // a point gives none: the angle stays

  // Angles are in radians from here on, while the stored one is in degrees; hence the conversions
  // below and in the final SetOrientation.
  double radians = QORMathVector2D(1, 0).GetAngleTo(direction);
  if (mode < 3) {
    // A vertical text that is to stay so does not flip when its reference does.
    const auto isVertical = [](double a) { return std::abs(std::abs(a) - QORPIBY2) < GetDrwTolerance(DrwAngular); };
    const double current = GetOrientation() * QORDegreeToRadian;
    // Both angles must be vertical and of opposite sign. A text at +90 degrees whose reference now
    // gives -90 stays at +90; one at +90 whose reference gives 80 follows it.
    if (orientation->IsKeepVertical() && isVertical(current) && isVertical(radians) && current * radians < 0) return;
    mode = 3;
  }
  DoGetAngleForOrientableImpact(mode, radians);
  SetOrientation(radians * QORRadianToDegree);
}

// Turns an angle by half a turn where needed, so that the text does not stand on its head. It
// expects an angle within one half turn either way, since it corrects only once. Modes below 3
// leave the angle alone, but the caller has raised those to 3 already.
void QORDrwAnnotation::DoGetAngleForOrientableImpact(int mode, double& radians) {
  if (mode >= 4) {
    // The lower bound lies inside -90 degrees: a vertical text always comes out as +90.
    constexpr double margin = 0.001;
    // 120 degrees becomes -60 and -90 becomes +90, while +90 itself stays, as the margin lies
    // beyond it.
    if (radians > QORPIBY2 + margin)
      radians -= QORPI;
    else if (radians < -QORPIBY2 + margin)
      radians += QORPI;
  } else if (mode == 3) {
    // Here the tolerance lies outside on both sides, so that +90 and -90 both stay as they are.
    // -120 degrees becomes 60, and 120 becomes -60.
    const double limit = QORPIBY2 + GetDrwTolerance(DrwAngular);
    if (radians < -limit) radians += QORPI;
    if (radians > limit) radians -= QORPI;
  }
}

void QORDrwAnnotation::remove(int mode) {
  // The event goes out before the base class removes the object, while there is still something to
  // refer to. Mode 1 skips it.
  if (mode != 1 && GetReference()) QORDfsVisuEventsToolbox::DispatchDelete(GetImpl());
  QORSpecObjectExt::remove(mode);
}

// ---- Leaders of a text that sits on what it points at

void QORDrwAnnotation::ShowAndHideLeader() {
  // A datum feature keeps whatever visibility it has. For other texts one answer, found from the
  // first leader, is set for all leaders.
  if (QORIDrwDatumFeature_var(GetImpl())) return;
  const QORIDrwAnnotationComponent_var component = GetImpl();
  const QORIDrwEltWithLeader_var leaders = GetImpl();
  if (!component || !leaders || !QORIDrwTextProperties_var(GetImpl())) return;

  double scale = 1.0;
  QORDftAnnotationToolBox::GetViewScaleForAnnotVisu(GetImpl(), &scale, nullptr);
  // Leaders are shown unless the test below proves the end to be inside. No leader, a tiny scale
  // or a box without width or height all lead to 1, and that is stored as well.
  int show = 1;
  // The scale is a divisor in the margin, so at a scale below the smallest accepted one no leader
  // is looked at.
  const QORIDrwLeader_var leader =
      scale >= GetDrwTolerance(DrwSmallestScale) ? leaders->GetLeader(1) : QORIDrwLeader_var();
  if (leader) {
    // The symbol size is on paper, the box in units of the view. A size of 5 at scale 0.5 gives 5
    // * 0.6 / 0.5 = 6.
    const double margin = GetLeaderSymbolSize(leader) * 0.6 / scale;
    QORMathPoint2D corners[4];
    component->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    const QORMathVector2D width = corners[1] - corners[0];
    const QORMathVector2D height = corners[2] - corners[0];
    const QORMathVector2D toEnd = leader->GetPoint(1) - corners[0];
    // Projects the end onto one side of the box, so the test also holds for a turned text. With a
    // side of 40 and a margin of 6, anything from -6 to 46 along it counts as inside.
    const auto isInside = [&toEnd, margin](const QORMathVector2D& side) {
      const double along = side * toEnd / side.Norm();
      return along >= -margin && along <= side.Norm() + margin;
    };
    // The lengths have to be tested first, because isInside divides by them.
    if (width.Norm() > GetDrwTolerance(DrwLength) && height.Norm() > GetDrwTolerance(DrwLength) && isInside(width) &&
        isInside(height))
      show = 0;
  }
  leaders->SetLeadersVisualization(show);
}

// In millimetres on paper, as the drawing's standard gives it.
double QORDrwAnnotation::GetLeaderSymbolSize(const QORIDrwLeader_var& leader) {
  // The answer whenever the size cannot be found: no leader, no standard, a symbol without a
  // listed size, or a value that the standard does not give.
  const double unknown = GetDrwTolerance(DrwCoarse);
  const QORIDftStandard_var standard = QORTextBasicServices::GetStandard(GetImpl());
  if (!leader || !standard) return unknown;

  QORSymbolType symbol = leader->GetSymbol();
  // An automatic symbol has no size of its own. It is first replaced by the default that the named
  // standard gives for a datum feature, which depends on whether the leader is attached.
  if (symbol == SymAutomatic) {
    const QORUnicodeString name = QORAnnViewContAccessTool::GetDrwStandardName(GetImpl());
    QORDftAnnotationToolBox::GetDefaultSymbolLeader(QORDftAnnotationToolBox::DatumFeature, name, IsAttached(leader),
                                                    symbol);
  }
  const EndSymbol* sizes = symbol <= SymFilledTriangle ? FindEndSymbol(symbol) : nullptr;
  double length = 0;
  if (!sizes || !sizes->lineSize) return unknown;
  if (FAILED(standard->GetDoubleValue((std::string("Dimension.") + sizes->lineSize).c_str(), 1, &length)))
    return unknown;
  // A centred symbol reaches only half its length beyond the leader's end: a length of 4 counts as
  // 2.
  return sizes->shape == CentredSymbol ? length / 2 : length;
}
