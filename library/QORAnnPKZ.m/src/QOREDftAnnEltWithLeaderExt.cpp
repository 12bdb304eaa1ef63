/*
 * Answers calls about the leaders of an annotation: it adds, removes and finds them, and keeps
 * where they start, how far they are shifted there and with which symbol. The shift of each anchor
 * point, its delta, lives either behind a separate anchor interface or in a list attribute that is
 * filled up on demand. Standard behavior puts leaders on anchor point 0. Sliding combines these
 * parts: it moves the text along its first leader, restores the anchor points and then changes the
 * deltas to make up for the movement.
 */
#include "library/QORAnnPKZ.m/PublicInterfaces/QOREDftAnnEltWithLeaderExt.h"

#include <algorithm>
#include <memory>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/math/finite.h"
#include "host/runtime/is_there.h"
#include "interfaces/annotation.h"
#include "interfaces/view_context.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotDeltaValueModesToolbox.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"

class QOREDftAnnEltWithLeader : public QOREDftAnnEltWithLeaderExt {
  QOR_CLASS(QOREDftAnnEltWithLeader, QORBaseUnknown, QORCodeExtension, "DrwSimpleText", "DrwGDT")
};
QOR_TIE(QOREDftAnnEltWithLeader, QORIDftElementWithLeader)

namespace {

using Keys = QORKeySetDraftCatalog;

// Stands for a delta that isn't stored, and fills new entries of the list except in tables, which
// start at 0.
constexpr double DefaultDelta = 3.0;

// DftAnchorSymbol 1 to 4 as leaders store them.
constexpr QORSymbolType AnchorSymbols[] = {SymNone, SymAnchor9, SymCross, SymAnchor10};

// The inverse of the table: SymCross is its third entry and gives DftAnchorSymbol3. A symbol that
// the table lacks is answered as DftAnchorSymbol1.
DftAnchorSymbol ToAnchorSymbol(QORSymbolType stored) {
  const auto* found = std::ranges::find(AnchorSymbols, stored);
  return found == std::end(AnchorSymbols) ? DftAnchorSymbol1 : DftAnchorSymbol(found - AnchorSymbols + 1);
}

template <class Leader>
int AnchorOf(const Leader& leader) {
  // A null leader is reported and counts as anchor point 0, which has no direction of its own. The
  // second number is required by the call but not used.
  int anchor = 0, second = 0;
  if (!leader)
    AnnReport("Unable to get the leader");
  else
    leader->GetAnchor(anchor, second);
  return anchor;
}

// Calls it with each leader, those in the plane first. Null ones too.
template <class Function>
void ForEachLeader(const QORBaseUnknown_var& annotation, Function call) {
  // SlideAlongLeader remembers anchor points by their place in this order and walks the leaders
  // again later, so the order must be the same each time. Null leaders are passed on because
  // skipping them would shift all that follow.
  const QORIDrwEltWithLeader_var plane = annotation;
  for (int i = 1, count = plane ? plane->GetNbLeader() : 0; i <= count; ++i) call(plane->GetLeader(i));
  const QORIAnnEltWith3DLeader_var space = annotation;
  for (int i = 1, count = space ? space->GetNb3DLeader() : 0; i <= count; ++i) call(space->Get3DLeader(i));
}

QORRawCollint GetAnchors(const QORBaseUnknown_var& annotation) {
  QORRawCollint anchors;
  // One entry for each leader, so entry 3 belongs to the third leader even if the second is null.
  ForEachLeader(annotation, [&anchors](const auto& leader) { anchors.Append(AnchorOf(leader)); });
  return anchors;
}

// Where leaders start on the text, one delta and one direction for each anchor point.
struct Anchors {
  // Both lists are indexed by anchor point from 1, and their sizes are checked separately before
  // use.
  QORRawColldouble deltas;
  QORList<QORMathDirection2D> directions;

  // The annotation must not be null. It hands out directions that have to be deleted here, so they
  // are copied first and the struct holds no pointers. A null direction still gets an entry, or
  // the later ones would belong to the wrong anchor points.
  explicit Anchors(const QORIDrwEltWithLeader_var& annotation) {
    QORListPtrQORMathDirection2D made;
    annotation->GetAnchorDeltasAndVectors(deltas, made);
    for (const QORMathDirection2D* direction : made) {
      directions.Append(direction ? *direction : QORMathDirection2D());
      delete direction;
    }
  }
  // Anchor point 0, used by standard behavior and by null leaders, has no direction.
  bool HasDirection(int anchor) const { return anchor >= 1 && anchor <= directions.Size(); }
};

// From the axes of the text to those of the view. False: the annotation doesn't tell.
bool GetRotation(const QORIDrwAnnotationComponent_var& component, double viewAngle, QORMath2x2Matrix& rotation) {
  const int reference = component->GetOrientationReference();
  if (reference < 0 || reference > 2) {
    AnnReport("Unexpected OrientationReference");
    return false;
  }
  const double angle = component->GetOrientation() * QORDegreeToRadian;
  // With reference 1 the angle is already measured in the view; otherwise the angle of the view is
  // taken off. For a text at 90 degrees in a view at 30 that makes 90 or 60. The angle of the view
  // is in radians, which is why the other one is converted first.
  rotation = QORMath2x2Matrix::Rotation(reference == 1 ? angle : angle - viewAngle);
  return true;
}

QORMathPoint2D PositionOf(const QORIDrwAnnotationComponent_var& component) {
  QORMathPoint2D position;
  component->GetPosition(position.x, position.y);
  return position;
}

HRESULT Refuse(IUnknown** object) {
  // The caller's pointer is cleared, so that it can't be mistaken for an object.
  if (object) *object = nullptr;
  return E_NOTIMPL;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------- Leaders

HRESULT QOREDftAnnEltWithLeaderExt::GetNbLeader(int* count) {
  if (!count) return E_INVALIDARG;
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  if (!annotation) return E_FAIL;
  *count = annotation->GetNbLeader();
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::GetLeader(int index, QORIDftLeader** leader) {
  if (!leader) return E_INVALIDARG;
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  const QORIDrwLeader_var found = annotation ? annotation->GetLeader(index) : QORIDrwLeader_var();
  // QueryInterface gives the caller a reference of its own to release. An index for which no
  // leader is found ends in E_FAIL.
  return found ? found->QueryInterface(IID_QORIDftLeader, reinterpret_cast<void**>(leader)) : E_FAIL;
}

HRESULT QOREDftAnnEltWithLeaderExt::AddLeader(int anchorPoint, const double start[2], QORIDftLeader** leader,
                                              QORSymbolType symbol) {
  // A pointer that is already set is refused, because overwriting it would lose the reference it
  // holds.
  if (!leader || *leader || !start) return E_FAIL;
  if (!AreFinite(start[0], start[1])) return E_INVALIDARG;
  const QORISpecObject_var feature = GetImpl();
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(feature);
  if (!annotation) return E_FAIL;
  // With standard behavior the requested anchor point is overruled by 0, just as
  // SetStandardBehavior does for leaders that exist already. If the mode can't be read, the
  // request stands.
  if (unsigned char isStandard; SUCCEEDED(GetStandardBehavior(&isStandard)) && isStandard) anchorPoint = 0;
  const QORIDrwLeader_var made =
      QORAnnLeaderFactory::CreateLeader(feature->GetFeatContainer(), anchorPoint, start[0], start[1], symbol);
  if (!made) return E_FAIL;
  annotation->AddLeader(made);
  return made->QueryInterface(IID_QORIDftLeader, reinterpret_cast<void**>(leader));
}

HRESULT QOREDftAnnEltWithLeaderExt::RemoveLeader(int index) {
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  if (!annotation) return E_FAIL;
  // The index is passed on unchecked, and S_OK says no more than that the annotation was found.
  annotation->RemoveLeader(index);
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::SetLeadersVisualization(int mode) {
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  if (!annotation) return E_FAIL;
  annotation->SetLeadersVisualization(mode);
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::GetLeadersVisualization(int* mode) {
  if (!mode) return E_INVALIDARG;
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  if (!annotation) return E_FAIL;
  *mode = annotation->GetLeadersVisualization();
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::IsBlankingLeaderOnBBoxActive(unsigned char& active) {
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  return annotation ? annotation->IsBlankingLeaderOnBBoxActive(active) : E_FAIL;
}

HRESULT QOREDftAnnEltWithLeaderExt::SetBlankingLeaderOnBBoxMode(unsigned char mode) {
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  return annotation ? annotation->SetBlankingLeaderOnBBoxMode(mode) : E_FAIL;
}

HRESULT QOREDftAnnEltWithLeaderExt::GetLineProperties(IUnknown** properties) { return Refuse(properties); }

HRESULT QOREDftAnnEltWithLeaderExt::GetSubSet(const char16_t*, const GUID&, IUnknown** subSet) {
  return Refuse(subSet);
}

// ---------------------------------------------------------------------------------------------------- Where they start

HRESULT QOREDftAnnEltWithLeaderExt::GetAnchorPoints(int* count, double** positions, int** codes, double** deltas) {
  if (!count || !positions || !codes || !deltas) return E_INVALIDARG;
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  const QORISpecAttrAccess_var access = annotation;
  if (AnnMissing(annotation) || AnnMissing(access)) return E_UNEXPECTED;
  QORListPtrQORMathPoint2D points;
  QORRawCollint pointCodes;
  // The points are handed over and have to be deleted here, which the loop below does one at a
  // time.
  annotation->GetLeaderAnchorPoints(points, pointCodes);
  *count = points.Size();
  if (*count == 0) return S_OK;

  const QORISpecAttrKey_var key = Keys::GetKeyDrwAnnotationComponentAnchorLeaderDelta();
  // The list may be shorter than the number of points, or have no value yet. With 9 points and 4
  // stored deltas, points 5 to 9 are answered with the default.
  const int stored = access->IsValued(key) ? access->GetListSize(key) : 0;
  *positions = new double[2 * *count]();
  *codes = new int[*count]();
  *deltas = new double[*count]();
  for (int i = 0; i < *count; ++i) {
    // Lists count from 1 and the arrays from 0, so the third point fills positions 4 and 5. The
    // pointer takes ownership before anything can skip the rest.
    const std::unique_ptr<QORMathPoint2D> point(points[i + 1]);
    // The arrays were created with zeros, so a missing point leaves zeros and the others keep
    // their places.
    if (AnnMissing(point)) continue;
    point->GetCoord(*positions + 2 * i);
    if (i < pointCodes.Size()) (*codes)[i] = pointCodes[i + 1];
    (*deltas)[i] = i < stored ? access->GetDouble(key, i + 1) : DefaultDelta;
  }
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::GetAnchorPoint(int index, double position[2]) {
  if (!position) return E_INVALIDARG;
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  if (!annotation) return E_FAIL;
  annotation->GetLeaderAnchorPoint(index).GetCoord(position);
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::SetStandardBehavior(unsigned char mode) {
  const auto access = QORFindLiving<QORISpecAttrAccess>(GetImpl());
  if (AnnMissing(access)) return E_UNEXPECTED;
  access->SetByte(Keys::GetKeyDrwAnnotationComponentLeaderStd(), mode);
  // The result is dropped, because filling up with -1 ends in a failure even when it worked.
  SetAnchorDelta(-1, 0.0);  // fills up the list
  // Switching the behavior on takes the leaders, those in space too, off their own anchor points.
  // Switching it off leaves them where they are.
  if (mode)
    ForEachLeader(access, [](const auto& leader) {
      if (!AnnMissing(leader)) leader->SetAnchorPoint(0);
    });
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::GetStandardBehavior(unsigned char* mode) {
  if (!mode) return E_INVALIDARG;
  *mode = 1;
  // If this fails, the mode already says 1, so callers have to look at the result first, as
  // AddLeader does.
  const auto access = QORFindLiving<QORISpecAttrAccess>(GetImpl());
  if (AnnMissing(access)) return E_UNEXPECTED;
  *mode = access->GetByte(Keys::GetKeyDrwAnnotationComponentLeaderStd());
  return S_OK;
}

// Index 0 sets all, -1 only fills the list up to the number of anchor points and fails.
HRESULT QOREDftAnnEltWithLeaderExt::SetAnchorDelta(int index, double delta) {
  if (!AreFinite(delta)) return E_INVALIDARG;
  // Annotations with the anchor interface keep a record for each anchor point and never reach the
  // list below. The record is marked as free of the view scale, and GetAnchorDelta asks for the
  // delta in the same form.
  if (const auto anchors = QORFindLiving<QORIAnnLeadersAnchor>(GetImpl())) {
    const auto record = QORVar<QORAnnLeaderAnchor>::Adopt(
        new QORAnnLeaderAnchor(delta, QORAnnLeaderAnchor::WithoutViewScale, QORMathDirection2D(0.0, 0.0)));
    return anchors->SetLeaderAnchor(index, record);
  }
  const auto access = QORFindLiving<QORISpecAttrAccess>(GetImpl());
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = Keys::GetKeyDrwAnnotationComponentAnchorLeaderDelta();
  int count = access->GetListSize(key);
  // The list grows when it is empty, too short for the index or when -1 asks for it. Setting index
  // 4 on an empty list with 9 anchor points first makes 9 entries of 3.0 and then changes the
  // fourth.
  if (count == 0 || index == -1 || index > count) {
    QORListPtrQORMathPoint2D points;
    QORRawCollint codes;
    if (const QORIDrwEltWithLeader_var annotation = GetImpl()) annotation->GetLeaderAnchorPoints(points, codes);
    // The points serve only to be counted, but they belong to this method and must be deleted.
    for (const QORMathPoint2D* point : points) delete point;
    const double start = GetImpl()->IsAKindOf("DrwTable") ? 0.0 : DefaultDelta;
    for (; count < points.Size(); ++count) access->SetDouble(key, start);
  }
  // This is where -1 ends, as does an index beyond the number of anchor points. Entries added
  // above stay.
  if (index < 0 || index > count) return E_FAIL;
  // One loop serves both cases: index 0 runs from 1 to the count, any other index runs once.
  for (int i = index ? index : 1; i <= (index ? index : count); ++i) access->SetDouble(key, delta, i);
  return S_OK;
}

HRESULT QOREDftAnnEltWithLeaderExt::GetAnchorDelta(int index, double* delta) {
  if (AnnMissing(delta)) return E_UNEXPECTED;
  *delta = DefaultDelta;
  if (const auto anchors = QORFindLiving<QORIAnnLeadersAnchor>(GetImpl())) {
    QORAnnLeaderAnchor* made = nullptr;
    const HRESULT result = anchors->GetLeaderAnchor(index, made);
    // The record is adopted before the result is looked at, so it is released in either case.
    const auto record = QORVar<QORAnnLeaderAnchor>::Adopt(made);
    double shift;
    // The conversion writes to a variable of its own, so the default stays if there is no record
    // or it can't be converted. The result is that of GetLeaderAnchor alone.
    if (record && SUCCEEDED(QORDrwAnnotDeltaValueModesToolbox::GetDeltaWithoutViewScale(GetImpl(), record, shift)))
      *delta = shift;
    return result;
  }
  const auto access = QORFindLiving<QORISpecAttrAccess>(GetImpl());
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = Keys::GetKeyDrwAnnotationComponentAnchorLeaderDelta();
  // An index outside the list isn't an error: the default is answered with S_OK.
  if (index >= 1 && index <= access->GetListSize(key)) *delta = access->GetDouble(key, index);
  return S_OK;
}

// --------------------------------------------------------------------------------------------- The symbol at the start

HRESULT QOREDftAnnEltWithLeaderExt::SetAnchorSymbol(DftAnchorSymbol symbol) {
  // The range also protects the access to the table below, where symbol 2 reads the entry at 1,
  // SymAnchor9.
  if (AnnFails(symbol >= DftAnchorSymbol1 && symbol <= DftAnchorSymbol4)) return E_INVALIDARG;
  const auto access = QORFindLiving<QORISpecAttrAccess>(GetImpl());
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecAttrKey_var old = access->GetAttrKey("AnchorLeaderSymbol");  // of older documents
  // Cleared before the leader is looked for, so this happens even when there is none and the call
  // fails. An attribute that is already 0 isn't written again.
  if (old && access->IsValued(old) && access->GetInt(old) != 0) access->SetInt(old, 0);
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  // The first leader stands for the whole annotation, here and in GetAnchorSymbol; the symbols of
  // other leaders aren't touched.
  const QORIDftLeader_var leader = annotation ? annotation->GetLeader(1) : QORIDrwLeader_var();
  return leader ? leader->SetAnchorSymbol(AnchorSymbols[symbol - 1]) : E_FAIL;
}

HRESULT QOREDftAnnEltWithLeaderExt::GetAnchorSymbol(DftAnchorSymbol* symbol) {
  if (!symbol) return E_INVALIDARG;
  *symbol = DftAnchorSymbol1;
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(GetImpl());
  if (const QORIDftLeader_var leader = annotation ? annotation->GetLeader(1) : QORIDrwLeader_var()) {
    // Starts as SymNone, so a leader that doesn't answer gives DftAnchorSymbol1.
    QORSymbolType stored = SymNone;
    leader->GetAnchorSymbol(&stored);
    *symbol = ToAnchorSymbol(stored);
    return S_OK;
  }
  // Reached without a first leader only: the old attribute is the one other place that may hold a
  // symbol.
  const auto access = QORFindLiving<QORISpecAttrAccess>(GetImpl());
  if (AnnMissing(access)) return E_UNEXPECTED;
  if (const QORISpecAttrKey_var old = access->GetAttrKey("AnchorLeaderSymbol"))
    *symbol = DftAnchorSymbol(access->GetInt(old));
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------- Sliding

HRESULT QOREDftAnnEltWithLeaderExt::SlideAlongLeader(double dx, double dy) {
  if (!AreFinite(dx, dy)) return E_INVALIDARG;
  const QORISpecObject_var feature = GetImpl();
  const QORIDrwAnnotationComponent_var component = feature;
  const auto annotation = QORFindLiving<QORIDrwEltWithLeader>(feature);
  if (AnnMissing(component) || AnnMissing(annotation)) return E_UNEXPECTED;
  const double tolerance = GetDrwTolerance(DrwLength);
  QORMathVector2D offset(dx, dy);
  // Squares are compared to save the root. A shorter offset counts as done, and nothing is
  // rebuilt.
  if (tolerance * tolerance > offset.SquareNorm()) return S_OK;

  const QORIAnnEltInContext_var inContext = feature;
  QORIAnn2DPresentationContext_var context;
  if (AnnMissing(inContext)) return E_UNEXPECTED;
  inContext->GetPresentationContext(context);
  if (AnnMissing(context)) return E_UNEXPECTED;
  double viewAngle = 0;
  context->GetViewAngle(viewAngle);
  QORMath2x2Matrix rotation;
  if (!GetRotation(component, viewAngle, rotation)) return E_FAIL;

  // Has to be read before the move, as the anchor points are put back from this list afterwards.
  QORRawCollint used = GetAnchors(feature);
  // The first leader decides the direction. If there is none, or its anchor point has no
  // direction, the text moves freely by the whole offset.
  if (const Anchors before(annotation); used.Size() && before.HasDirection(used[1])) {
    const QORMathDirection2D along = rotation * before.directions[used[1]];
    // Keeps the part of the offset that runs along the leader: for the direction (1, 0), an offset
    // of (3, 4) gives the product 3 and becomes (3, 0).
    offset = (along * offset) * along;
  }
  const QORMathPoint2D start = PositionOf(component);
  component->Move(offset.x, offset.y);
  // Measured from the positions instead of taken from the offset, so that the deltas make up for
  // what the text really did.
  const QORMathVector2D moved = PositionOf(component) - start;
  if (moved.SquareNorm() < tolerance * tolerance) return S_OK;

  // Moving may have given the leaders the anchor points that are now nearest.
  if (AnnFails(GetAnchors(feature).Size() == used.Size())) return E_UNEXPECTED;
  // ForEachLeader uses one copy of this function for both of its loops, so the counter runs on
  // from the leaders in the plane to those in space, just as in GetAnchors. It has to advance for
  // null leaders too.
  ForEachLeader(feature, [&used, i = 0](const auto& leader) mutable {
    const int anchor = used[++i];
    if (leader && AnchorOf(leader) != anchor) leader->SetAnchorPoint(anchor);
  });

  // Leaders keep their place: what the text moved is taken up by their shift along it. Without a direction there is
  // none.
  used.RemoveDuplicates();
  // Read after the anchor points are back in place and before the first delta is written, so the
  // sums below start from the values that hold now.
  const Anchors after(annotation);
  for (int i = used.Size(); i >= 1; --i) {
    const int anchor = used[i];
    double delta = 0;
    // The movement is measured against the direction of the anchor point and added to its delta.
    // With the direction (1, 0) in the view, a movement of (3, 0) and a delta of 5, that is -3 + 5
    // = 2.
    if (after.HasDirection(anchor) && anchor <= after.deltas.Size())
      delta = (rotation * -after.directions[anchor]) * moved + after.deltas[anchor];
    SetAnchorDelta(anchor, delta);
  }
  // Comes last, so that the annotation is built once with its new place, anchor points and deltas.
  feature->Build();
  return S_OK;
}
