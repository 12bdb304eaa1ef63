/*
 * Builds and moves annotations that a legacy element draws. A build settles place and angle,
 * prepares a pen from the container of the drawing, lets the kind draw, then links the new element
 * and builds the leaders. A move only shifts the element, unless something about it has to be
 * drawn anew. When the angle is made readable, the way the annotation lies along its element is
 * compared with what the tie kept, and the anchor point and leader starts change sides to match.
 */
#include "library/QORAnnYqAnnot.m/LocalInterfaces/DrawnAnnotation.h"

#include <cmath>
#include <optional>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/legacy/model.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

using Keys = QORKeySetDraftCatalog;

// ---- The pen

void LegacyPen::Set(const char* parameter, int value) const {
  standard->SetStandardParameter(GetYqStdParam(parameter), &value, 0);
}

void LegacyPen::Set(const char* parameter, double value) const {
  standard->SetStandardParameter(GetYqStdParam(parameter), &value, 0);
}

void LegacyPen::SetCharacters(const QORIDrwTextStyle_var& style, Proportions proportions) const {
  double height = 0, width = 0, slant = 0, spacing = 0;
  int ratioMode = 0;
  style->GetCharParameters(height, width, ratioMode, slant, spacing);
  constexpr int ownRatio = 2, ownRatioOfFont = 3;
  // The style's own width and spacing count only when the caller asks for them and the ratio mode
  // is 2; the font kind is then 3. With OfFont it is 0 whatever the mode, and otherwise the mode
  // itself.
  const bool isOfStyle = proportions == OfStyle && ratioMode == ownRatio;
  const int fontKind = proportions == OfFont ? 0 : isOfStyle ? ownRatioOfFont : ratioMode;
  QORUnicodeString font = style->GetFontName();
  Set("UGRPRG", fonts->GetYqFontNumber(font, version, fontKind, 1.0, 0.2, false));
  // Set in both cases, as the value of an earlier element would otherwise stay in force.
  Set("UVUTLF", isOfStyle ? 2 : 1);
  Set("IAFHAU", height);
  if (!isOfStyle) return;
  Set("IAFLAR", width);
  Set("UVUWVP", spacing);
}

// ---- Attributes

int DrawnAnnotation::GetValue(const QORISpecAttrKey_var& key, int otherwise) {
  const QORISpecAttrAccess_var access = GetImpl();
  return !AnnMissing(access) && access->IsValued(key) ? access->GetInt(key) : otherwise;
}

void DrawnAnnotation::SetValue(const QORISpecAttrKey_var& key, int value) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (!AnnMissing(access)) access->SetInt(key, value);
}

void DrawnAnnotation::ReadAnchor(int& horizontal, int& vertical) {
  // The value passed in is the default, so the caller must set both before the call.
  horizontal = GetValue(Keys::GetKeyDrwAnnotationComponentHorzAnchor(), horizontal);
  vertical = GetValue(Keys::GetKeyDrwAnnotationComponentVertAnchor(), vertical);
}

void DrawnAnnotation::StoreAnchor(int horizontal, int vertical) {
  // Each direction is judged alone: 3 and 1 store only the vertical anchor.
  const auto isAnchor = [](int value) { return value >= 0 && value <= 2; };
  if (isAnchor(horizontal)) SetValue(Keys::GetKeyDrwAnnotationComponentHorzAnchor(), horizontal);
  if (isAnchor(vertical)) SetValue(Keys::GetKeyDrwAnnotationComponentVertAnchor(), vertical);
}

QORBaseUnknown_var DrawnAnnotation::GetElementBelow() {
  QORIDrwAssociativePosition_var position;
  GetAssociativePosition(position);
  QORBaseUnknown_var element, second;
  if (position) position->GetAssociatedElement(element, second);
  return element;
}

// ---- Build

HRESULT DrawnAnnotation::PreparePen(LegacyPen& pen) {
  const QORISpecObject_var feature = GetImpl();
  const QORIDrwAccessContainer_var access = feature ? feature->GetFeatContainer() : QORIContainer_var();
  if (!access) return E_FAIL;
  const auto out = pen.factory.ReceiveAny();
  if (FAILED(access->GetYqContainer(out.iid, out.object)) || !pen.factory) return E_FAIL;
  // These are other interfaces of the same container; without any one of them nothing can be
  // drawn.
  pen.standard = pen.factory;
  pen.fonts = pen.factory;
  if (!pen.standard || !pen.fonts) return E_FAIL;
  QORDrwAnnComponentServices::GetVersionNumber(GetImpl(), pen.version);
  // Place and angle are read here, so the base class must have built the annotation before.
  GetPosition(pen.x, pen.y);
  pen.radians = GetRadiansInView();
  return S_OK;
}

int DrawnAnnotation::Build() {
  if (GetImpl()->IsNull()) return 1;  // it was deleted, or its drawing is closed
  const QORUpdateOfStep recorded;
  // Place and angle first: they follow what the annotation is tied to.
  const int result = QORDrwAnnotation::Build();
  LegacyPen pen;
  if (FAILED(PreparePen(pen))) return 1;
  const YqTextGpVersionner versionner(pen.version);
  int horizontal = 0, vertical = 0;
  GetAnchor(horizontal, vertical);
  pen.Set("SPTACT", AnchorPointAt(horizontal, vertical));
  const QORISpecAttribute_var display = GetAttribute("DisplayModeTextBox");
  pen.Set("UVISUA", display ? display->GetInt() : 1);

  QORIYqText_var element;
  const HRESULT drawn = Draw(pen, element);
  // S_FALSE is a success code and has to be caught before the test for failure. Here the leaders
  // are left alone too.
  if (drawn == S_FALSE) return result;
  // An error that comes with an element goes on: the element is linked and gets its leaders, and
  // only the return value tells of the failure.
  if (FAILED(drawn) && !element) return 1;
  // The element before goes with the last link to it.
  if (element && FAILED(QORDrwAnnComponentServices::SetYqObject(GetImpl(), element))) return 1;
  QORIDrwAssociativePosition_var position;
  GetAssociativePosition(position);
  if (position) ShowAndHideLeader();
  BuildYqLeader();
  QORAnnModelToolbox::DispatchModify(GetImpl());
  return FAILED(drawn) ? 1 : result;
}

// ---- Reading direction

void DrawnAnnotation::DoGetAngleForOrientableImpact(int mode, double& radians) {
  // Whether a text can be read depends on its angle on the sheet, so the angle of the view is
  // added for the decision, and only the correction is carried back. With the element at 30
  // degrees and the view at 120, the text is at 150; if that is turned to -30, the correction is
  // -180 and the result -150.
  const double ofElement = radians, onSheet = std::remainder(ofElement + GetRadiansOfView(), QOR2PI);
  double readable = onSheet;
  QORDrwAnnotationComponent::DoGetAngleForOrientableImpact(mode, readable);
  radians = std::remainder(ofElement + (readable - onSheet), QOR2PI);

  const ChangedSides changed = FindChangedSides(ofElement, radians);
  if (changed.above || changed.right) Exchange(changed);
}

void DrawnAnnotation::Exchange(const ChangedSides& changed) {
  // The leaders come first, so that their starts are measured before the anchor point changes.
  ExchangeStartsOfLeaders(changed);
  int horizontal = 0, vertical = 0;
  GetAnchor(horizontal, vertical);
  // 0 and 2 change places, and 1, the middle, stays.
  StoreAnchor(changed.right ? 2 - horizontal : horizontal, changed.above ? 2 - vertical : vertical);
}

void DrawnAnnotation::ExchangeStartsOfLeaders(const ChangedSides& changed) {
  QORMathPoint2D corner, right, above, opposite;
  GetTextBox(corner, right, above, opposite);
  const QORMathPoint2D middle = corner + (opposite - corner) / 2;
  const auto exchange = [&middle](QORMathPoint2D& start, const QORMathVector2D& side) {
    // Mirrors the point about the middle of the box along one side, by taking off twice its part
    // in that direction. With the middle at (5, 2) and the side (10, 0), the start (0, 2) goes to
    // (10, 2).
    start -= 2 * ((start - middle) * side) / side.SquareNorm() * side;
  };
  QORListPtrQORMathPoint2D starts;
  QORRawCollint codes;
  GetLeaderAnchorPoints(starts, codes);
  for (int i = 1; i <= GetNbLeader(); ++i) {
    const QORIDrwLeader_var leader = GetLeader(i);
    int anchor = 0, unused = 0;
    // Anchor numbers count from 1; a leader whose number is not among the points keeps its start.
    if (!leader || FAILED(leader->GetAnchor(anchor, unused)) || anchor < 1 || anchor > starts.Size()) continue;
    QORMathPoint2D wanted = *starts[anchor];
    if (changed.right) exchange(wanted, right - corner);
    if (changed.above) exchange(wanted, above - corner);
    // A leader can only start at one of the listed points, so the one closest to the mirrored
    // place is taken; of equal ones, the first.
    int nearest = 1;
    for (int k = 2; k <= starts.Size(); ++k)
      if (starts[k]->DistanceTo(wanted) < starts[nearest]->DistanceTo(wanted)) nearest = k;
    leader->SetAnchorPoint(nearest);
  }
  for (QORMathPoint2D* start : starts) delete start;
}

namespace {

// How an annotation lies along its element. The tie keeps it from when the annotation was drawn last.
struct Alongside {
  bool isBackwards;              // read against the direction of the element
  int outside;                   // as QORFindOutside tells it
  QORMathVector forwards, left;  // of the element, in the axes of the part; zero for what is drawn

  // None: it wasn't drawn yet.
  static std::optional<Alongside> Read(const QORFields& tie) {
    // Eight numbers: the two flags, then three for each direction, in the order in which Keep
    // writes them. Any other count is taken as not drawn yet.
    const std::vector<double> kept = tie.GetReals("Sides");
    if (kept.size() != 8) return {};
    return Alongside{kept[0] != 0, static_cast<int>(kept[1]), QORMathVector(&kept[2]), QORMathVector(&kept[5])};
  }
  void Keep(const QORFields& tie) const {
    tie.SetReals("Sides",
                 {1.0 * isBackwards, 1.0 * outside, forwards.x, forwards.y, forwards.z, left.x, left.y, left.z});
  }
  // The comparison is exact, so the slightest shift stores the state anew; whether a side has
  // changed is decided by signs and flags.
  bool operator==(const Alongside&) const = default;
};

}  // namespace

DrawnAnnotation::ChangedSides DrawnAnnotation::FindChangedSides(double radiansOfElement, double radians) {
  QORIDrwAssociativeOrientation_var tie;
  GetAssociativeOrientation(tie);
  if (!tie) return {};
  QORBaseUnknown_var element, unused;
  tie->GetAssociatedElement(element, unused);
  QORMathPoint2D foot;
  GetPosition(foot.x, foot.y);
  // The direction along the element is turned by half a turn when its image runs the other way, so
  // that both states are compared in the element's own direction.
  if (QORRunsAgainstItsImage(element)) radiansOfElement += QORPI;
  const QORMathVector2D along(std::cos(radiansOfElement), std::sin(radiansOfElement));
  const Alongside now = {std::cos(radians - radiansOfElement) < 0, QORFindOutside(element, foot, along),
                         QORCarryToPart(element, along), QORCarryToPart(element, Turned(along))};
  const QORFields fields(tie);
  const std::optional<Alongside> before = Alongside::Read(fields);
  if (now == before) return {};
  // Kept before the return below, so that the first drawing leaves something to compare the next
  // one with.
  now.Keep(fields);
  if (!before) return {};

  // The outside decides about turning over only when it is known, not 0, both times; else the left
  // directions do. Zero directions give a product of 0, which counts as no change.
  const bool isTurnedRound = now.isBackwards != before->isBackwards, isReversed = now.forwards * before->forwards < 0,
             isTurnedOver =
                 now.outside && before->outside ? now.outside != before->outside : now.left * before->left < 0;
  // Two changes cancel each other. A text turned round on an unchanged element changes both sides,
  // so an anchor at 0, 0 goes to 2, 2; if the element was reversed as well, right stays false.
  return {isTurnedRound != isTurnedOver, isTurnedRound != isReversed};
}

// ---- Move

bool DrawnAnnotation::HasTiedLeader() {
  for (int i = 1; i <= GetNbLeader(); ++i)
    if (const QORIDrwLeader_var leader = GetLeader(i))
      if (leader->GetLeaderState() == 0 || leader->GetAssociativeOrientation()) return true;
  return false;
}

QORIYqText_var DrawnAnnotation::GetElement() {
  QORILinkableObject_var element;
  QORDrwAnnComponentServices::GetYqObject(GetImpl(), element);
  return element;
}

// An override must still answer true when there is no element, since Move uses the element
// unchecked after a false.
bool DrawnAnnotation::IsBuiltByMove() { return !GetElement() || IsRedrawnByMove() || HasTiedLeader(); }

void DrawnAnnotation::Move(double dx, double dy) {
  QORDrwAnnotation::Move(dx, dy);
  // The leaders are fitted before the choice below, so both ways of moving start from the fitted
  // ones.
  FitLeadersToMove();
  if (IsBuiltByMove()) {
    Build();
    return;
  }
  double x = 0, y = 0;
  GetPosition(x, y);
  // The element takes the new place itself, not the distance, so it is read back after the base
  // class has moved the annotation.
  GetElement()->Move(x, y);
  QORAnnModelToolbox::DispatchModify(GetImpl());
}
