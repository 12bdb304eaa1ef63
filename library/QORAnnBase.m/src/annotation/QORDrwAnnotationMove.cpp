// How an annotation is moved: its association is undone before, and made again at the new place.
#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/axis_lines.h"
#include "host/drawing/leader_surface.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/features/path_object.h"
#include "host/math/finite.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"
#include "interfaces/kinds.h"
#include "interfaces/public.h"
#include "interfaces/text.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLeaderAnchor.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"

namespace {

// What a technological link leads to.
QORBaseUnknown_var LastOfPath(const QORIDrwConnector_var& connector) {
  QORIPathObject_var path;
  QORBaseUnknown_var last;
  int count = 0;
  // Elements of a path are counted from 0, unlike the leader lists. A missing or empty path gives
  // null.
  if (SUCCEEDED(connector->GetPathObject(path.Receive())) && SUCCEEDED(path->GetCount(&count)) && count)
    path->GetElement(count - 1, last);
  return last;
}

QORMathVector2D DirectionAt(double radians) { return {std::cos(radians), std::sin(radians)}; }
// The remainder is taken to the nearest quarter turn, so 0, 90, 180 and -90 degrees all pass,
// while 91 leaves 1 and 45 leaves 45 in size.
bool IsUpright(double radians) { return std::abs(std::remainder(radians, QORPI / 2)) < GetDrwTolerance(DrwAngular); }

// Each piece of a text may have characters of its own.
std::vector<QORIDrwTextStyle_var> ListOwnStyles(const QORIDrwSimpleText_var& text) {
  std::vector<QORIDrwTextStyle_var> styles;
  if (!text) return styles;
  // The common style is left out and a shared one is listed once. ApplySpecificScale multiplies
  // the height of each entry, so a style listed twice would be scaled twice.
  const QORIDrwTextStyle_var common = text->GetGlobalTextStyle();
  for (int i = 1; const QORIDrwSubText_var piece = text->GetSubText(i); ++i)
    if (const QORIDrwTextStyle_var own = piece->GetTextStyle();
        own && own != common && std::ranges::find(styles, own) == styles.end())
      styles.push_back(own);
  return styles;
}

// Whatever others stand on has to be at its new place before them, also where it only follows what was moved.
void EndMoveOf(const QORBaseUnknown_var& element) {
  const QORIDrwAnnotation_var annotation = element;
  if (!annotation) return;
  QORIDrwAssociativePosition_var position;
  annotation->GetAssociativePosition(position);
  // Goes up the chain before it acts: if A stands on B and B on C, a call for B finishes C first.
  // AfterMove does nothing for an element that is not in a move.
  if (position) EndMoveOf(position->GetReferenceElement());
  if (const QORIMove2D_var movedToo = element) movedToo->AfterMove();
  if (position) QORISpecObject_var(element)->Update(nullptr);
}

// Of a dimension, that of its value: notes stand beside that.
QORMathPoint2D GetPlace(const QORBaseUnknown_var& element) {
  // Stays a default point for an element that is neither a dimension nor an annotation.
  QORMathPoint2D place;
  if (const QORIDrwDimDimension_var dimension = element)
    dimension->GetYqValuePosition(&place.x, DimValueAsDrawn);
  else if (const QORIDrwAnnotation_var annotation = element)
    annotation->GetPosition(place.x, place.y);
  return place;
}

// By itself, or with the annotation that it stands beside.
bool IsBeingMoved(const QORIDrwAnnotation_var& annotation) {
  const auto* const moved = QORCast<QORDrwAnnotation>(annotation);
  // One line for two cases: something that is not a QORDrwAnnotation gives false, one that is in a
  // move gives true. Otherwise the answer is that of the element it is tied to.
  if (!moved || moved->IsMoving()) return moved != nullptr;
  QORIDrwAssociativePosition_var position;
  annotation->GetAssociativePosition(position);
  return position && IsBeingMoved(position->GetReferenceElement());
}

}  // namespace

// Starts a move: notes how the annotation is tied and then takes the tie off, so that it can move
// freely. AfterMove has to follow before the next call.
HRESULT QORDrwAnnotation::BeforeMove() {
  if (move_.isMoving) QORSysLogAbend("QORDrwDimMove2D::BeforeMove() : Already In Move.");
  move_ = MoveState();
  move_.isMoving = true;

  QORIDrwAssociativePosition_var position;
  GetAssociativePosition(position);
  if (!position) return S_OK;
  QORBaseUnknown_var first, second;
  position->GetLinkedObjects(first, second);
  if (!first) return S_OK;
  if (const QORIDrwConnector_var connector = first) {
    // For other connectors the tie stays on and no reference is noted, so AfterMove has nothing to
    // restore.
    if (QORCntrUtilities::GetCntrType(connector) != DrwCntrTypeTechnoLink) return S_OK;
    first = LastOfPath(connector);
    if (!first) return S_OK;  // nothing to tie it to afterwards: the association stays
  }
  // Everything that AfterMove needs has to be read now, because the link is deleted below.
  move_.reference = first->GetImpl();
  move_.behavior = position->GetPositioningBehavior();
  move_.mode = position->GetProjectingMode();
  move_.place = GetPlace(first);
  // The link is kept and the move stays open. PrivateMove then does nothing, and AfterMove takes
  // the place from the link once the element has arrived.
  if (move_.mode == AssLocalOffsets) return E_FAIL;  // only its element can move it
  QORDftModelToolbox::DeleteSpec(position);
  return S_OK;
}

HRESULT QORDrwAnnotation::AfterMove() {
  // Makes the call harmless without a BeforeMove, which EndMoveOf relies on when it walks up a
  // chain of elements.
  if (!move_.isMoving) return S_OK;
  const MoveState saved = move_;
  // Cleared before others are called: the same reference may have several followers, and a second
  // AfterMove that comes through EndMoveOf has to end at the test above.
  move_ = MoveState();
  if (!saved.reference) return S_OK;

  EndMoveOf(saved.reference);
  if (saved.mode == AssLocalOffsets) {
    FollowPosition();
    QORAnnModelToolbox::DispatchModify(GetImpl());
    return S_OK;
  }
  if (saved.commonMotion) {
    // How far the reference ended up from where the common motion alone would have put it. If it
    // stood at (10, 0), the motion was 5 along x and it is now at (17, 0), the annotation still
    // has to go by (2, 0).
    const QORMathVector2D late = GetPlace(saved.reference) - *saved.commonMotion * saved.place;
    Move(late.x, late.y);
    TakeBendsAlong(late);
  }
  // The flag is set so that the tie starts from the place just reached and not from a proposed
  // one. The test below compares with S_OK because S_FALSE also means that no tie was made.
  const HRESULT tied = SetAssociativePosition(saved.reference, 0.0, 1, saved.behavior, saved.mode);
  AnnFails(tied == S_OK, "association lost by a move");
  return S_OK;
}

void QORDrwAnnotation::Move(const QORMathTransformation2D& transformation) { PrivateMove(transformation, 0); }

HRESULT QORDrwAnnotation::EquivMove(const QORMathTransformation2D& transformation) {
  PrivateMove(transformation, 1);
  return S_OK;
}

void QORDrwAnnotation::PrivateMove(const QORMathTransformation2D& transformation, unsigned char equivalent) {
  if (move_.mode == AssLocalOffsets) return;
  const QORIDftProperties_var properties = GetImpl();
  if (!properties) return;
  // Several transformations may come within one move. The newest goes on the left, so the product
  // applies them to the noted place in the order in which they came.
  if (IsBeingMoved(move_.reference))
    move_.commonMotion = transformation * move_.commonMotion.value_or(QORMathTransformation2D());

  QORMathPoint2D before;
  GetPosition(before.x, before.y);
  const QORMathVector2D offset = transformation * before - before;
  // A negative determinant means that the transformation turns left into right.
  const bool isMirror = transformation.GetMatrix().GetDeterminant() < 0;
  // What a mirror does to the x axis, it does to upright texts. One that slants in its view, also one that is level on
  // the sheet, lies along the image of its own line.
  const double radians = GetRadiansInView();
  // A mirror that reverses x takes a text at 30 degrees to a line at 150; the minus sign makes
  // that -30, so the turn is -60. An upright text uses the x axis instead, whose image comes back
  // to itself, and does not turn.
  const QORMathVector2D line = isMirror && !IsUpright(radians) ? DirectionAt(radians) : QORMathVector2D(1, 0),
                        image = (isMirror ? -1 : 1) * (transformation * line);
  const double scale = image.Norm();
  // Written as a negation so that NaN is caught as well. A transformation that leaves no length to
  // the line is not applied at all.
  if (!(scale > 0) || !AreFinite(scale, before + offset)) return;
  const double turn = line.GetOrientedAngleTo(image);

  QORIDrwAssociativePosition_var position;
  GetAssociativePosition(position);
  MoveLeaders(transformation);
  bool isBuilt = false;
  if (!position || !position->GetReferenceElement()) {  // one without its element places nothing
    // Remembers whether Move has already rebuilt the annotation, in which case the refresh at the
    // end can be saved. A turn, a mirror or a scaling makes it necessary again.
    isBuilt = turn == 0 && IsBuiltByMove();
    Move(offset.x, offset.y);
    const QORIDrwAnnotationComponent_var component = GetImpl();
    // A plain move always turns the text along. An equivalent one does so only if the annotation
    // has an orientation reference.
    const bool turns = component && (component->GetOrientationReference() != 0 || !equivalent);
    if (turns && turn != 0) Rotate(turn * QORRadianToDegree);
  } else if (isMirror) {
    // A tied annotation is not moved itself; with the sign of its offset reversed it comes to
    // stand on the other side of its element.
    position->SetOffset(-position->GetOffset());
  }
  QORIDrwAssociativeOrientation_var orientation;
  GetAssociativeOrientation(orientation);
  if (isMirror && !orientation) {  // else the next build sees to it
    // The angle is asked for again because Rotate may have changed it. In the example of 30
    // degrees the image lies at 150 and the text at -30, so the product is negative: the text runs
    // against its image.
    StayInImage(transformation * DirectionAt(radians) * DirectionAt(GetRadiansInView()) < 0);
    isBuilt = false;
  }
  // An equivalent move goes in even at scale 1, since the anchors of the leaders may have to be
  // adapted all the same.
  if (std::abs(scale - 1.0) > GetDrwTolerance(DrwLength) || equivalent) {
    if (AnnFails(SUCCEEDED(ApplySpecificScale(scale, equivalent)))) return;
    isBuilt = false;
  }
  if (isBuilt) return;
  try {
    properties->Refresh(0);
  } catch (const QORError::ThrowSmartPtr&) {
    // The next update draws it.
  }
}

// Branches of a leader move with it. An attached end stays where it is attached.
void QORDrwAnnotation::MoveLeaders(const QORMathTransformation2D& transformation) {
  const QORIDrwEltWithLeader_var element = GetImpl();
  if (AnnMissing(element)) return;
  for (const auto& [leader, holder] : ListLeaders(element)) {
    if (AnnMissing(leader)) continue;
    // Looked up before the points are replaced, and given the new first point afterwards.
    const QORIDrwAssociativePosition_var lost = QORFindLostEnd(leader);
    // Point 1 is the end of the leader. When that is attached, only the points from the second on
    // are moved.
    for (int k = IsAttached(leader) ? 2 : 1; k <= leader->GetNbPoint(); ++k)
      leader->ReplacePoint(k, transformation * leader->GetPoint(k));
    if (lost) lost->SetPoint(leader->GetPoint(1), lost->GetPlacementFlag());  // nobody has led it elsewhere
    if (!IsAttached(leader)) QORSetSurface(leader, transformation.GetMatrix() * QORGetSurface(leader));
  }
}

// Used when the text has moved because of its tie and no transformation reached its leaders.
// Leaders that are not attached are left as they are.
void QORDrwAnnotation::TakeBendsAlong(const QORMathVector2D& offset) {
  if (offset == QORMathVector2D()) return;
  for (const auto& [leader, holder] : ListLeaders(GetImpl())) {
    if (!IsAttached(leader)) continue;
    QORMoveBends(leader, offset);
    if (leader->GetAssociativeOrientation()) QORISpecObject_var(leader)->Build();
  }
}

HRESULT QORDrwAnnotation::ApplySpecificScale(double scale, unsigned char equivalent) {
  const QORIDrwTextProperties_var text = GetImpl();
  if (!text) return S_OK;
  QORDrwScaleMode mode = ScaledWithView;
  if (equivalent) {
    const HRESULT known = text->GetScaleMode(mode);
    // S_DEFAULTED counts as success, so it needs a test of its own: only a text that was expressly
    // given this mode keeps its size.
    if (SUCCEEDED(known) && known != S_DEFAULTED && mode == ScaledWithView) return ScaleLeaderAnchors();
  }

  const auto failed = [](HRESULT result) { return AnnFails(SUCCEEDED(result)); };
  if (const QORIDrwPrivateText_var inner = GetImpl()) {
    if (failed(inner->ApplyScale(7, scale))) return E_UNEXPECTED;
  } else {
    // Pieces with characters of their own are not reached by the common font size and are scaled
    // one by one. The height is set by multiplying, so applying the same scale twice would count
    // twice.
    double size = 0;
    if (failed(text->GetFontSize(size)) || failed(text->SetFontSize(size * scale))) return E_UNEXPECTED;
    for (const QORIDrwTextStyle_var& own : ListOwnStyles(GetImpl()))
      QORTextBasicServices::SetCharHeight(own, QORTextBasicServices::GetCharHeight(own) * scale);
  }
  double spacing = 0, width = 0;
  // A spacing that cannot be read is passed over, but one that is read and cannot be written ends
  // the scaling. The sizes set before that stay changed.
  if (SUCCEEDED(text->GetLineSpacing(spacing)) && failed(text->SetLineSpacing(spacing * scale))) return E_UNEXPECTED;
  QORDrwWrappingMode wrapping = WrapOff;
  // The width matters only for a wrapped text. At scale 2 a width of 40 becomes 80, so the larger
  // characters break into the same lines.
  if (SUCCEEDED(text->IsWrapped(wrapping)) && wrapping == WrapOn)
    if (failed(text->GetWrappingWidth(width)) || failed(text->SetWrappingWidth(WrapOn, width * scale)))
      return E_UNEXPECTED;
  return S_OK;
}

// A text that is scaled with its view keeps its size; only the anchors of its leaders follow.
HRESULT QORDrwAnnotation::ScaleLeaderAnchors() {
  const QORIDrwEltInView_var element = GetImpl();
  const QORIAnnLeadersAnchor_var anchors = GetImpl();
  if (!element || !anchors) return S_OK;
  // Depends on the scale of the view and not on that of the transformation: in a view at 0.5 the
  // factor is 2, and a delta of 3 becomes 6.
  const double factor = 1.0 / QORDftModelToolbox::GetScaleOfView(element->GetParentView());

  QORListValQORBaseUnknown_var list;
  if (AnnFails(SUCCEEDED(anchors->GetLeaderAnchorList(list)))) return E_UNEXPECTED;
  for (int i = 1; i <= list.Size(); ++i)
    if (QORAnnLeaderAnchor* anchor = QORCast<QORAnnLeaderAnchor>(list[i])) {
      anchor->SetDelta(anchor->GetDelta() * factor);
      // The index counts every entry of the list, also those of another class that are passed
      // over, so each anchor goes back to its own leader.
      anchors->SetLeaderAnchor(i, anchor);
    }
  return S_OK;
}
