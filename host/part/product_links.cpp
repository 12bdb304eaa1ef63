/*
 * Takes the links of a drawing feature from one product or part to its counterpart by putting
 * another document into each link's stored name. Follow does this for the part links alone, and
 * GoOver builds on it for a component whose sides are exchanged. MoveTo makes the whole change: it
 * looks up the counterparts while the links still lead to the former objects, collects the new
 * names, writes them together, and then exchanges sides where that is still due.
 */
#include "host/part/product_links.h"

#include <algorithm>

#include "host/features/link_services.h"
#include "host/features/revisions.h"
#include "host/part/other_hand.h"
#include "interfaces/lifecycle.h"

// The reference product is asked only when the toolbox gives no id, and it has a document to name
// only while it is loaded.
QORIDocId_var QORProductLinks::GetDocumentBehind(const QORIProduct_var& product) {
  if (const QORIDocId_var part = QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(product)) return part;
  const QORILinkableObject_var part = product ? product->GetReferenceProduct() : QORIProduct_var();
  return part ? part->GetDocument()->GetDocId() : QORIDocId_var();
}

// Only names are rewritten and nothing is looked up in the target, so that may be closed. A link
// that fails doesn't keep the others from moving.
bool QORProductLinks::Follow(const QORIProduct_var& product) const {
  const QORIDocId_var target = GetDocumentBehind(product);
  if (!target) return false;
  const QORISpecAttrAccess_var access = &fields_.Record();
  bool hasMoved = false;
  for (const char* link : links_) {
    const QORISpecAttrKey_var key = access->GetAttrKey(link);
    QORIDocId_var before;
    if (!key || QORSpecLinkServices::IsLinkExternal(access, key, 0) != 0 ||
        FAILED(QORSpecLinkServices::GetPointedDocId(access, key, before)) ||
        QORDocIdServices::AreEqual(before, target))  // the part before may be closed
      continue;
    _SEQUENCE_octet name, moved;
    hasMoved |= SUCCEEDED(GetSpecObjectName(name, access, key, 0)) &&
                SUCCEEDED(QORReplaceDocInfo(moved, name, target)) && SUCCEEDED(access->SetLinkName(key, moved));
  }
  return hasMoved;
}

// Only the first link is tried, so there must be one. The own side comes first, since Follow leads
// the links out of the present part; they stay in the next one even if the motion then fails and
// the result is empty.
std::optional<QORMathTransformation> QORProductLinks::GoOver(const QORExchangedSides& sides) const {
  const char* const link = links_.front();
  if (sides.own && QORFollowMotion(fields_, link, *sides.own)) return sides.own;
  if (!sides.next) return {};
  Follow();
  return QORFollowMotion(fields_, link, *sides.next) ? sides.next : std::nullopt;
}

// By a dimension that has the holder for one of its elements.
bool QORProductLinks::IsMeasuredToOthers(const QORIProduct_var& next) const {
  const QORBaseUnknown_var own = fields_.GetObject(product_);
  const auto isElsewhere = [&](const QORBaseUnknown_var& element) {
    const QORBaseUnknown_var component = QORFields(element).GetObject(product_);
    // An element without a component, such as a drawn line, must not match a next that is null,
    // too.
    return !(component == own) && !(component && component == next);
  };
  QORListValQORISpecAttribute_var links;
  QORISpecObject_var(&fields_.Record())->ListPointing(links);
  return std::ranges::any_of(links, [&](const QORISpecAttribute_var& link) {
    const QORICst_var constraint = link->GetOwner();
    return constraint && std::ranges::any_of(constraint->GetElementList(), isElsewhere);
  });
}

void QORProductLinks::StayInPlace(const QORMathTransformation& wayBack, const QORIProduct_var& next) const {
  if (!IsMeasuredToOthers(next)) return;
  for (const char* link : links_)
    if (!QORFollowMotion(fields_, link, wayBack)) QORFollowInLine(fields_, link, wayBack);
}

void QORTellPlace(const QORIProduct_var& component, const QORIProduct_var& there) {
  if (!component || !there || !component->GetFather() || !there->GetFather()) return;
  const QORILinkableObject_var part = component->GetRepresentation(), next = there->GetRepresentation();
  if (!part || !next || part == next || QORExchangedSides::Find(component, there)) return;
  // From the former part's coordinates to those of the next: with the component at x = 10 and its
  // counterpart at x = 4, both unturned, it shifts by 6.
  const QORMathTransformation asItStands =
      QORIMovable_var(there)->GetPosition().Inverse() * QORIMovable_var(component)->GetPosition();
  QORRevisions::Place(*part->GetDocument(), *next->GetDocument(),
                      QORFindOtherHand(component, there).value_or(asItStands));
}

HRESULT QORProductLinks::MoveTo(const QORIDocId_var& target) const {
  if (!target) return E_INVALIDARG;
  const QORISpecAttrAccess_var access = &fields_.Record();
  std::vector<std::pair<QORISpecAttrKey_var, _SEQUENCE_octet>> moved;
  // False: the document lacks it, or can't tell as it is closed.
  const auto find = [&](const char* link, const QORIDocId_var& document, QORBaseUnknown_var& object) {
    const QORISpecAttrKey_var key = access->GetAttrKey(link);
    // Nothing to move here, which must not make the command fail.
    if (!key || QORSpecLinkServices::IsLinkExternal(access, key, 0) != 0) return true;
    _SEQUENCE_octet before, name;
    if (FAILED(GetSpecObjectName(before, access, key, 0)) || FAILED(QORReplaceDocInfo(name, before, document)))
      return false;
    // Kept before the lookup, so that the link moves even if its object isn't there yet.
    moved.emplace_back(key, name);
    if (FAILED(QORBindInDocument(name, document, object))) return false;
    // The link hasn't been renamed yet, so it still gives the former object.
    QORTellPlace(fields_.GetObject(link), object);
    return true;
  };
  const QORIProduct_var before = fields_.GetObject(product_);
  QORBaseUnknown_var product, object;
  bool isComplete = find(product_, target, product);
  QORIDocId_var behind = product ? GetDocumentBehind(product) : target;
  if (!behind) {  // it stands for nothing yet
    isComplete = false;
    behind = target;
  }
  const QORExchangedSides exchanged = links_.empty() ? QORExchangedSides() : QORExchangedSides::Find(before, product);
  std::vector<const char*> left = links_;  // that still lead to the former side
  const auto exchange = [&](const std::optional<QORMathTransformation>& sides) {
    if (sides) std::erase_if(left, [&](const char* link) { return QORFollowMotion(fields_, link, *sides); });
  };
  // This has to precede the search for the links below, which makes the new names from the present
  // ones.
  exchange(exchanged.own);
  if (!exchanged && !links_.empty())
    if (const auto wayBack = QORFindWayBackInPlace(before, product)) StayInPlace(*wayBack, product);
  QORDocument* part = nullptr;
  const bool isClosed = FAILED(QORDocumentServices::GetDocumentInSession(behind, part));
  // The search stands first so that it also collects names for a closed document, where failing to
  // find the object is no error.
  for (const char* link : links_) isComplete &= find(link, behind, object) || isClosed;
  for (const auto& [key, name] : moved) access->SetLinkName(key, name);
  // Only now do the links lead into the next part, where this motion applies. Those that went over
  // on the own side are no longer in the list.
  exchange(exchanged.next);
  if (!isComplete) return E_FAIL;
  return moved.empty() ? S_FALSE : S_OK;
}
