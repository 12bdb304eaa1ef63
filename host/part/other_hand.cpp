#include "host/part/other_hand.h"

#include <algorithm>
#include <map>
#include <set>

#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/revisions.h"
#include "host/modeler/same_shape.h"
#include "host/part/part.h"

namespace {

// Where an assembly has a part.
struct Place {
  explicit Place(const QORIProduct_var& component)
      : reading(component),
        part(component->GetRepresentation()),
        tool(part ? QORPartBuilder::GetTool(part->GetDocument()) : QORISpecObject_var()),
        position(QORIMovable_var(component)->GetPosition()) {}
  QORBody_var GetBody() const { return tool ? tool->GetBody() : nullptr; }
  QORMathPoint FindMiddle() const { return position * QORSpread::Find(GetBody()).middle; }

  const QORReadPart reading;
  QORILinkableObject_var part;
  QORIGeometricalElement_var tool;
  QORMathTransformation position;
};

// One component in two assemblies.
struct Twins {
  Twins(const QORIProduct_var& component, const QORIProduct_var& there) : former(component), next(there) {}
  bool HaveBodies() const { return former.GetBody() && next.GetBody(); }
  // What takes the directions of the one part to those of the other.
  QORMath3x3Matrix FindTurnOfPart() const {
    if (former.part == next.part) return {};
    return QORRevisions::FindTurn(*QORFeature::Of(former.tool), *next.part->GetDocument()).value_or(QORMath3x3Matrix());
  }

  Place former, next;
};

// A part that has become its mirror image: it tells what takes the directions of the one assembly to those of the
// other.
struct LeftHand {
  explicit LeftHand(const Twins& twins)
      : mirror(twins.next.position.GetMatrix() * twins.FindTurnOfPart() * twins.former.position.GetMatrix().Inverse()),
        middle(twins.former.FindMiddle()),
        middleThere(twins.next.FindMiddle()) {}
  bool IsPassedBy(const Twins& twins) const {  // it has the component on its other side there
    const QORMathVector before = twins.former.FindMiddle() - middle, now = twins.next.FindMiddle() - middleThere;
    constexpr double near = 1e-3;
    return (mirror * before - before) * now > near;
  }

  QORMath3x3Matrix mirror;
  QORMathPoint middle, middleThere;
};

int CountChanges(const QORDocument& document) {
  int count = 0;
  for (const auto& container : document.GetContainers()) count += container->GetChangeCount();
  return count;
}

// Each annotation asks for them: they are known until one of the assemblies or parts changes.
struct KnownHands {
  struct Known {
    std::vector<std::pair<const QORDocument*, int>> changes;
    std::vector<LeftHand> hands;
  };
  std::map<std::pair<int, QORUnicodeString>, Known> all;  // by the father, and the other assembly
};

const std::vector<LeftHand>& ListLeftHands(const QORIProduct_var& father, QORDocument& other) {
  const QORFeature& record = *QORFeature::Of(father);
  QORFeatureContainer& container = *record.GetContainer();
  auto& [changes, hands] = container.GetFindings<KnownHands>().all[{record.GetNumber(), other.GetIdentifier()}];
  const auto isAsBefore = [](const auto& each) { return CountChanges(*each.first) == each.second; };
  if (!changes.empty() && std::ranges::all_of(changes, isAsBefore)) return hands;
  changes.clear();
  hands.clear();
  std::set<const QORDocument*> documents = {container.GetDocument(), &other};
  for (const QORIProduct_var component : QORFields(father).GetObjects("Instances")) {
    const QORIProduct_var there = QORRevisions::FindCounterpart(*QORFeature::Of(component), other);
    if (!there) continue;
    const Twins twins(component, there);
    // One component of each part tells enough.
    if (!twins.HaveBodies() || !documents.insert(twins.former.part->GetDocument()).second) continue;
    documents.insert(twins.next.part->GetDocument());
    if (twins.FindTurnOfPart().GetDeterminant() < 0) hands.emplace_back(twins);
  }
  for (const QORDocument* const document : documents) changes.emplace_back(document, CountChanges(*document));
  return hands;
}

}  // namespace

QORReadPart::QORReadPart(const QORIProduct_var& component) {
  QORUnicodeString identifier;
  const QORIDocId_var part = component ? QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(component) : QORIDocId_var();
  if (!part || FAILED(part->GetIdentifier(identifier))) return;
  if (QORDocument* const document = QORDocument::Find(identifier)) reading_.emplace(*document);
}

std::optional<QORMathTransformation> QORFindExchangedSides(const QORIProduct_var& component,
                                                           const QORIProduct_var& there) {
  const QORIProduct_var father = component && there && there->GetFather() ? component->GetFather() : nullptr;
  if (!father) return {};
  const std::vector<LeftHand>& hands = ListLeftHands(father, *QORILinkableObject_var(there)->GetDocument());
  const Twins twins(component, there);
  if (hands.empty() || !twins.HaveBodies()) return {};
  const auto hand = std::ranges::find_if(hands, [&](const LeftHand& each) { return each.IsPassedBy(twins); });
  if (hand == hands.end()) return {};
  const QORMath3x3Matrix turn = twins.FindTurnOfPart().Inverse() * twins.next.position.GetMatrix().Inverse() *
                                hand->mirror * twins.former.position.GetMatrix();
  const QORBody_var body = twins.former.GetBody();
  const auto motion = turn.IsIdentity() ? std::nullopt : QORFindMotion(body, body, {}, turn);
  return motion && (motion->GetMatrix().Inverse() * turn).IsIdentity() ? motion : std::nullopt;
}

QORIBRepAccess_var QORFindAfterMotion(const QORIBRepAccess_var& access, const QORMathTransformation& motion) {
  const QORCell_var cell = access ? access->GetCell() : nullptr;
  if (!cell) return nullptr;
  const QORBody_var body = access->GetBody();
  const QORIBRepAccess_var found = QORBRepDecodeCellInBody(QORFindAfterMotion(cell, motion, body), body);
  QORIBRepAccess_var like;
  if (found) found->GetSupporting(access->GetSupportFlags(), access->GetViewContext(), like);
  return like;
}
