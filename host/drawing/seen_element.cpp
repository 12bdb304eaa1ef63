#include "host/drawing/seen_element.h"

#include <algorithm>

#include "host/drawing/generated.h"
#include "host/drawing/items.h"
#include "host/drawing/project.h"
#include "host/drawing/records.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/told_part.h"
#include "host/features/fields.h"
#include "host/modeler/landmark.h"
#include "host/part/brep_access.h"
#include "host/part/same_part.h"

namespace {

// Of the edge that an item shows, or of the outline of a face on its side, or its cut: others may have parted it.
int CountPieces(const QORBaseUnknown_var& item) {
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  const QORFace_var face = access ? access->GetCell() : QORCell_var();
  const QORIDrwResult_var view = face ? QORViewOf(item) : QORIView_var();
  if (!view) return access ? access->ListCells().Size() : 0;
  QORListValQORIDrawItem_var lines;
  view->GetHlrView()->GetItemsOfElement(access, lines);
  const int side = QORFields(item).GetInt("Side");
  const QORListValQORBaseUnknown_var cells = access->ListCells();
  const auto showsFace = [&](const QORIDrawItem_var& line) {
    const QORIBRepAccess_var shown = QORGetAccessOf(line);
    return shown && (shown->IsLike(access) || (cells.Size() > 1 && cells.Locate(shown->GetCell())));
  };
  int shown = 0, numbered = 0, inAll = 0;
  for (const QORIDrawItem_var& line : lines) {
    if (QORFields(line).GetInt("Side") != side || !showsFace(line)) continue;
    ++shown;
    const int count = QORGetPieceNumber(line).count;
    numbered += count > 0;
    inAll = std::max(inAll, count);
  }
  return shown + std::max(inAll - numbered, 0);  // with those that a detail leaves out
}

QORMathVector GetSpan(const std::vector<double>& extent) {
  return extent.size() == 6 ? QORMathPoint(&extent[3]) - QORMathPoint(&extent[0]) : QORMathVector();
}

bool AreOfOneSize(const std::vector<double>& before, const std::vector<double>& now) {
  return before.size() == 6 && now.size() == 6 &&
         (GetSpan(now) - GetSpan(before)).Norm() < QORGetDefaultTolerance().length;
}

// Whether it ends at other places of its edge or face from each side: a bend, and an arc that is seen from its edge.
bool EndsElsewhereFromEachSide(const QORBaseUnknown_var& element) {
  if (QORIsOutlineOfBend(element)) return true;
  if (QORSupport(element).GetKind() != QORSupport::Line || !QORFindRim(element)) return false;
  const std::vector<double> ends = QORFindExtent(element);
  return !ends.empty() && QORMathPoint(&ends[0]).DistanceTo(QORMathPoint(&ends[3])) > GetDrwTolerance(DrwLength);
}

QORUnicodeString FindDocument(const QORBaseUnknown_var& element) {
  const QORILinkableObject_var cell = QORGetAccessOf(element);
  QORDocument* const document = cell ? cell->GetDocument() : nullptr;
  return document ? document->GetIdentifier() : QORUnicodeString();
}

std::optional<QORSpread> FindSpread(const QORBaseUnknown_var& element) {
  const QORIBRepAccess_var access = QORGetAccessOf(element);
  const QORBody_var body = access ? access->GetBody() : nullptr;
  return body ? std::optional(QORSpread::Find(body)) : std::nullopt;
}

bool IsLike(const std::optional<QORSpread>& before, const std::optional<QORSpread>& now) {
  return before && now ? before->IsLike(*now) : before.has_value() == now.has_value();
}

// Whether the part has made that motion since. Where it lies as it did, it was only drawn the other way round: nobody
// can tell the mirror image of a symmetrical part from that.
bool HasMoved(const QORSeenElement& before, const QORBaseUnknown_var& element, const QORMathTransformation& motion) {
  const std::optional<QORSpread> now = FindSpread(element);
  return before.spread && !IsLike(before.spread, now) && IsLike(before.spread->Move(motion), now);
}

bool IsMirror(const QORMathTransformation& motion) { return motion.GetMatrix().GetDeterminant() < 0; }

// How the part has turned, as its frames tell it.
QORMathTransformation FindTurn(const QORMathTransformation& before, const QORMathTransformation& now) {
  const QORMath3x3Matrix turn = QORFindTurnOfAxes(before.GetMatrix(), now.GetMatrix());
  return {turn, now.GetVector() - turn * before.GetVector()};
}

// That has made the one part of the other, or the part its own mirror image, by its frame now. None: they are of the
// same hand.
std::optional<QORMathTransformation> FindMirror(const QORSeenElement& before, const QORBaseUnknown_var& element,
                                                const QORMathTransformation& now) {
  const QORMathTransformation mirror = now * before.frame->Inverse();
  if (!IsMirror(mirror)) return {};
  if (before.IsPartExchanged(element)) return mirror;
  const bool mayHaveTurned = QORHasRatherTurned(before.frame->GetMatrix(), now.GetMatrix());
  if (!HasMoved(before, element, mirror) || (mayHaveTurned && HasMoved(before, element, FindTurn(*before.frame, now))))
    return {};
  return mirror;
}

// The turn that the feature has made with its part, which may have got other sizes, too. None where what the element
// shows lies there about as it did.
QORMath3x3Matrix FindTurnOfPart(const QORSeenElement& before, const QORBaseUnknown_var& element,
                                const QORMathTransformation& now) {
  const QORMath3x3Matrix turn = QORFindTurnOfAxes(before.frame->GetMatrix(), now.GetMatrix());
  if (turn.IsIdentity() || !before.spread || before.IsPartExchanged(element)) return {};
  const std::optional<QORSpread> spread = FindSpread(element);
  if (!spread) return {};
  const QORMathVector was = QORMathPoint() + before.frame->GetVector() - before.spread->middle,
                      is = QORMathPoint() + now.GetVector() - spread->middle;
  return (is - turn * was).Norm() < (is - was).Norm() ? turn : QORMath3x3Matrix();
}

// The axes of a feature turn, too, when one side of its outline leans otherwise. Whether a line contradicts that: it is
// a free curve, which leans otherwise when it gets longer; or an edge that runs as it did, however long it is now, and
// would not after that motion.
bool Contradicts(const QORSeenElement& before, const QORBaseUnknown_var& element, const QORMathTransformation& motion) {
  const std::vector<double> extent = QORFindExtent(element);
  const QORMathVector was = GetSpan(before.extent), now = GetSpan(extent);
  if (before.kind == QORSupport::Curve && !QORFindAxisOf(element) &&
      std::abs(was.Norm() - now.Norm()) > GetDrwTolerance(DrwLength))
    return true;
  const QORIBRepAccess_var access = QORGetAccessOf(element);
  const QORListValQORBaseUnknown_var cells = access ? access->ListCells() : QORListValQORBaseUnknown_var();
  if (!cells.Size() || !QOREdge_var(cells[1]) || was.Norm() < GetDrwTolerance(DrwLength)) return false;
  const QORMathVector asLong = now.Norm() / was.Norm() * was;
  if ((asLong - now).Norm() > GetDrwTolerance(DrwLength)) return false;
  // Nothing tells on which of the diagonals its ends lay.
  for (const double y : {asLong.y, -asLong.y})
    for (const double z : {asLong.z, -asLong.z}) {
      const QORMathVector turned = motion * QORMathVector(asLong.x, y, z);
      const QORMathVector size(std::abs(turned.x), std::abs(turned.y), std::abs(turned.z));
      if ((size - now).Norm() < GetDrwTolerance(DrwLength)) return false;
    }
  return true;
}

}  // namespace

std::optional<QORMathTransformation> QORSeenElement::FindMotion(const QORBaseUnknown_var& element) const {
  QORDocument* const former = FindFormerPart(element);
  const std::optional<QORMathTransformation> now = frame ? QORFindFrame(element, former) : std::nullopt;
  if (!now) return {};
  // Where both parts have one shape, that tells it: one of their outlines may only have been drawn the other way round.
  if (const auto same = FindMotionToSameShape(element)) return same->GetMatrix().IsIdentity() ? std::nullopt : same;
  if (const auto mirror = FindMirror(*this, element, *now)) {
    const auto lean = ofFeature ? QORFindLeanInMirror(element, *ofFeature, mirror->GetMatrix(), former) : std::nullopt;
    return lean ? lean : mirror;
  }
  if (!ofFeature || (!former && IsPartExchanged(element))) return {};
  const auto motion = QORFindMotionOfFeature(element, *ofFeature, FindTurnOfPart(*this, element, *now), former);
  if (!motion || Contradicts(*this, element, *motion)) return {};
  // What is round and was only made from its other end lies as it did.
  return IsMirror(*motion) && (former || !HasMoved(*this, element, *motion)) ? std::nullopt : motion;
}

void QORSeenElement::Move(const QORMathTransformation& motion, const QORBaseUnknown_var& element) {
  place = motion * place;
  view = {motion * view.right, motion * view.up};
  extent = QORFindExtent(element);
  frame = QORFindFrame(element);
  ofFeature = QORFindFrameOfFeature(element);
  document = FindDocument(element);
  spread = FindSpread(element);
}

std::optional<QORMathTransformation> QORSeenElement::FindTurnAboutItself(const QORBaseUnknown_var& element) const {
  const QORViewInPart now = QORFindViewInPart(element);
  if (view == now || view == QORViewInPart() || now == QORViewInPart() || IsPartExchanged(element)) return {};
  const auto getAxes = [](const QORViewInPart& each) {
    return QORMath3x3Matrix(each.right, each.up, each.GetNormal());
  };
  const QORIBRepAccess_var access = QORGetAccessOf(element);
  return QORFindTurnAboutItself(access ? access->GetBody() : nullptr, getAxes(now) * getAxes(view).Inverse());
}

QORSeenElement QORSeenElement::Find(const QORBaseUnknown_var& element, const QORMathPoint2D& place) {
  const QORSupport support(element);
  QORSeenElement seen{support.GetKind(),          support.GetMiddle(),
                      CountPieces(element),       QORFindExtent(element),
                      QORFindViewInPart(element), QORPlaceInPart(element, place),
                      QORFindFrame(element),      QORFindFrameOfFeature(element),
                      FindDocument(element),      FindSpread(element)};
  seen.RememberTold(element);
  seen.number = QORGetPieceNumber(element).number;
  return seen;
}

bool QORSeenElement::IsSeenFromElsewhere(const QORBaseUnknown_var& element) const {
  const QORMathVector before = view.GetNormal(), now = QORFindViewInPart(element).GetNormal();
  const bool isOther = kind != QORSupport(element).GetKind() || EndsElsewhereFromEachSide(element) ||
                       QORIsSeenEndOn(element, before) != QORIsSeenEndOn(element, now);
  return isOther && !before.IsParallel(now);
}
bool QORSeenElement::LooksAsBefore(const QORBaseUnknown_var& element) const {
  return kind == QORSupport(element).GetKind() && (pieces == 0 || pieces == CountPieces(element));
}
bool QORSeenElement::IsPartClosed(const QORBaseUnknown_var& element) const {
  return !document.IsNull() && FindDocument(element).IsNull();
}
bool QORSeenElement::IsPartExchanged(const QORBaseUnknown_var& element) const {
  return document != FindDocument(element);
}
QORDocument* QORSeenElement::FindFormerPart(const QORBaseUnknown_var& element) const {
  return IsPartExchanged(element) ? QORDocument::Find(document) : nullptr;
}
std::optional<QORMathTransformation> QORSeenElement::FindMotionToSameShape(const QORBaseUnknown_var& element) const {
  QORDocument* const former = FindFormerPart(element);
  const auto same = former ? QORSamePart::FindFrom(*former, QORGetAccessOf(element)) : std::nullopt;
  return same ? std::optional(same->motion) : std::nullopt;
}
std::vector<std::pair<QORDocument*, QORDocument*>> QORSeenElement::ListExchanged(
    const QORBaseUnknown_var& element) const {
  const std::vector<QORDocument*> now = QORListDocumentsShown(element);
  QORDocument* const former = QORDocument::Find(told);
  std::vector<std::pair<QORDocument*, QORDocument*>> exchanged;
  if (former && !now.empty() && now[0] && former != now[0]) exchanged.emplace_back(former, now[0]);
  std::ranges::copy(QORListExchangedAssemblies(QORFindComponent(element), assemblies), std::back_inserter(exchanged));
  return exchanged;
}
void QORSeenElement::RememberTold(const QORBaseUnknown_var& element) {
  const std::vector<QORDocument*> now = QORListDocumentsShown(element);
  if (now.empty() || !now[0]) return;
  told = now[0]->GetIdentifier();
  assemblies = QORNameAssembliesAround(QORFindComponent(element));
}
bool QORSeenElement::HasItsSize(const QORBaseUnknown_var& element) const {
  return AreOfOneSize(extent, QORFindExtent(element));
}
bool QORSeenElement::LiesAsBefore(const QORBaseUnknown_var& element) const {
  return !IsPartExchanged(element) && !FindMotion(element) && view == QORFindViewInPart(element) &&
         pieces == CountPieces(element) && extent == QORFindExtent(element) && IsLike(spread, FindSpread(element));
}
