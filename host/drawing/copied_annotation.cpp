#include "host/drawing/copied_annotation.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/item_places.h"
#include "host/drawing/records.h"
#include "host/drawing/same_lines.h"
#include "host/drawing/text_box.h"
#include "host/drawing/tie_record.h"
#include "host/features/feature.h"
#include "interfaces/annotation.h"

namespace {

// The first element of a generated view, other than its own, that the annotation is tied to.
QORBaseUnknown_var FindElementFollowed(const QORISpecObject_var& annotation, const QORIView_var& own) {
  for (const QORBaseUnknown_var& tie : QORListTies(annotation)) {
    const QORBaseUnknown_var element = QORFields(tie).GetObject("Reference");
    const QORIView_var view = QORViewOf(element);
    if (view && !(view == own) && view->GetGenerationData()) return element;
  }
  return nullptr;
}

// By what was followed in the former view. Of several components that show the same, the one nearest to the place.
// None: one of the views doesn't show it.
std::optional<QORPlanesOfPart> FindPlanes(const QORBaseUnknown_var& followed, const QORIView_var& now,
                                          const std::optional<QORMathPoint2D>& place) {
  const QORListValQORIDrawItem_var items = QORListSameLines(QORViewOf(followed), followed);
  const auto before = items.Size() ? QORFindPlaneInPart(items[1]) : std::nullopt;
  const QORBaseUnknown_var heir = QORFindSameLine(now, followed, place.value_or(QORMathPoint2D()));
  const auto there = heir == followed ? std::nullopt : QORFindPlaneInPart(heir);
  return before && there ? std::optional(QORPlanesOfPart{*before, *there}) : std::nullopt;
}

// On an annotation that is just pasted, until it is carried.
struct Pasted final : QORFeatureData {
  std::optional<QORPlanesOfPart> planes;
  // In the former view, of one that hangs on others.
  struct Place {
    QORMathPoint2D position;
    std::vector<QORMathPoint2D> ends;  // of its leaders
  };
  std::optional<Place> hanging;
  bool isInFormerView = false;
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<Pasted>(); }
};

}  // namespace

void QORRememberFormerView(const QORISpecObject_var& pasted) {
  QORFeature::Of(pasted)->ChangeData<Pasted>().isInFormerView = true;
}

void QORRememberPlanes(const QORISpecObject_var& pasted, const QORPlanesOfPart& planes) {
  QORFeature::Of(pasted)->ChangeData<Pasted>().planes = planes;
}

void QORRememberHanging(const QORISpecObject_var& hanging, const QORPlanesOfPart& planes) {
  Pasted::Place place;
  QORIDrwAnnotation_var(hanging)->GetPosition(place.position.x, place.position.y);
  const QORIDrwEltWithLeader_var text = hanging;
  for (int i = 1; i <= text->GetNbLeader(); ++i) place.ends.push_back(text->GetLeader(i)->GetPoint(1));
  QORRememberPlanes(hanging, planes);
  QORFeature::Of(hanging)->ChangeData<Pasted>().hanging = place;
}

std::optional<QORPlanesOfPart> QORFindPlanesOf(const QORISpecObject_var& source, const QORIView_var& now) {
  const QORIDrawItem_var line = QORFindLineBehind(QORViewOf(source), source);
  return line ? FindPlanes(line, now, QORFindMiddleOfText(source)) : std::nullopt;
}

namespace {

// False: what it hangs on has stayed behind.
bool FollowCarrier(const QORISpecObject_var& hanging, const Pasted& pasted) {
  const QORIView_var to = QORViewOf(hanging);
  const QORIDrwAnnotation_var annotation = hanging;
  const auto& [before, now] = *pasted.planes;
  const auto& [positionBefore, endsBefore] = *pasted.hanging;
  const auto see = [&](const QORMathPoint2D& place) {
    QORMathPoint2D seen = place;
    if (pasted.planes->AreParallel()) now.Project(before.EvalPoint(place.x, place.y), seen.x, seen.y);
    return seen;
  };
  // The way to the same place of the part, if the tie is to something that stayed behind. It may stay tied to that
  // where both planes show it alike.
  const auto letGo = [&](const QORIDrwAssociativePosition_var& tie, const QORMathPoint2D& place) {
    const bool isCarriedHere = tie && QORViewOf(tie->GetReferenceElement()) == to;
    const QORMathVector2D way = isCarriedHere ? QORMathVector2D() : see(place) - place;
    if (way.Norm() < GetDrwTolerance(DrwLength)) return QORMathVector2D();
    if (tie) tie->SetReferenceElement(nullptr);
    return way;
  };
  std::optional<QORMathVector2D> ofText;
  if (QORFields(hanging).GetObject("AssocPos")) {
    QORIDrwAssociativePosition_var tie;
    annotation->GetAssociativePosition(tie);
    ofText = letGo(tie, positionBefore);
  }
  const bool isTiedItself = ofText.has_value();
  // Where the text comes to stand tells at which side of another one its leaders end.
  if (const auto middle = isTiedItself ? std::nullopt : QORFindMiddleOfText(hanging)) {
    const QORMathPoint2D there = positionBefore + (see(*middle) - *middle);
    annotation->SetPosition(there.x, there.y);
    hanging->Build();
  }
  const QORIDrwEltWithLeader_var text = hanging;
  for (int i = 1; i <= std::min<int>(text->GetNbLeader(), endsBefore.size()); ++i) {
    const QORIDrwLeader_var leader = text->GetLeader(i);
    const QORMathPoint2D& end = endsBefore[i - 1];
    if (const QORMathVector2D way = letGo(leader->GetAssociativePosition(), end); way != QORMathVector2D())
      leader->ReplacePoint(1, end + way);
    const QORMathVector2D way = leader->GetPoint(1) - end;
    QORMoveBends(leader, way);
    if (!ofText) ofText = way;
  }
  const QORMathVector2D way = ofText.value_or(QORMathVector2D());
  if (isTiedItself && way == QORMathVector2D()) return false;
  const QORMathPoint2D position = positionBefore + way;
  annotation->SetPosition(position.x, position.y);
  hanging->Build();
  return way != QORMathVector2D();
}

}  // namespace

void QORLetGoOfOtherViews(const QORISpecObject_var& annotation) {
  const Pasted* const pasted = QORFeature::Of(annotation)->GetData<Pasted>();
  if (pasted && pasted->isInFormerView) return;
  const QORIView_var own = QORViewOf(annotation);
  for (const QORBaseUnknown_var& tie : QORListTies(annotation)) {
    const QORBaseUnknown_var element = QORFields(tie).GetObject("Reference");
    const QORIView_var view = QORViewOf(element);
    const bool isDrawn = view && (!view->GetGenerationData() || QORI2DWFGeometry_var(element));
    if (!isDrawn || view == own) continue;
    if (const QORIDrwAssociativePosition_var position = tie) position->SetReferenceElement(nullptr);
    if (const QORIDrwAssociativeOrientation_var orientation = tie) orientation->SetReferenceElement(nullptr);
  }
}

void QORCarryCopy(const QORISpecObject_var& annotation) {
  const QORIView_var to = QORViewOf(annotation);
  if (!to) return;
  QORFeature* const record = QORFeature::Of(annotation);
  const Pasted pasted = record->GetData<Pasted>() ? std::exchange(record->ChangeData<Pasted>(), {}) : Pasted();
  if (pasted.planes) {
    // What stands on an element itself is right already.
    const bool isCarried =
        pasted.hanging ? FollowCarrier(annotation, pasted) : !QORFields(annotation).GetObject("AssocPos");
    // Only from behind it would have come to stand on the part.
    if (!isCarried || !pasted.planes->AreOpposite()) return;
    return QORTurnedAnnotations::CarryCopy(annotation, to, *pasted.planes);
  }
  const QORBaseUnknown_var followed = FindElementFollowed(annotation, to);
  if (!followed || !QORIsTiedToPart(to, annotation)) return;
  const QORIView_var from = QORViewOf(followed);
  const QORPlanesOfPart planes = FindPlanes(followed, to, QORFindMiddleOfText(annotation))
                                     .value_or(QORPlanesOfPart{QORPlaneOfView(from), QORPlaneOfView(to)});
  QORTurnedAnnotations::CarryCopy(annotation, from, planes);
}

bool QORIsCarriedTo(const QORIView_var& view, const QORBaseUnknown_var& element) {
  const QORIView_var from = QORViewOf(element);
  return view && from && from->GetGenerationData() && QORListSameLines(view, element).Size() > 0;
}
