/*
 * Works out which documents a tied element shows, the part's own and those of the assemblies
 * around its component, and leads an annotation's links from one such document to another. The
 * walk up through a component's fathers gives the order, inmost assembly first. The list of
 * documents, the string of names and the comparison of former with present assemblies share it, so
 * they can be matched by position. Links are changed only when no leader of the annotation ends at
 * the former document.
 */
#include "host/drawing/told_part.h"

#include <algorithm>
#include <sstream>
#include <string>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/drawing/tie_record.h"
#include "host/features/link_services.h"
#include "host/knowledge/parameter.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "interfaces/kinds.h"

namespace {

// The links of the attribute that lead to the former part. False: there are none.
bool LeadLinks(const QORISpecAttrAccess_var& holder, const char* attribute, QORDocument& former, QORDocument& next) {
  // Without a holder the key stays null too, so callers may pass a text piece that has no formula.
  const QORISpecAttrKey_var key = holder ? holder->GetAttrKey(attribute) : nullptr;
  if (!key) return false;
  bool hasLed = false;
  const int count = holder->GetListSize(key);
  // Members of a list count from 1, while a single value is read at index 0: a count of 0 gives
  // one pass with i = 0, a count of 3 gives 1, 2 and 3.
  for (int i = count ? 1 : 0; i <= count; ++i) {
    _SEQUENCE_octet name, led;
    // The right side is evaluated in each pass, even after a first success, so that every link to
    // the former document is led over. Links to other documents fail the second test and stay.
    hasLed |= SUCCEEDED(GetSpecObjectName(name, holder, key, i)) &&
              IsSequencePointingOnDocId(name, former.GetDocId()) &&
              SUCCEEDED(QORReplaceDocInfo(led, name, next.GetDocId())) && SUCCEEDED(holder->SetLinkName(key, led, i));
  }
  return hasLed;
}

// Starts at the father, so the component itself is not among them. An assembly without a reference
// product still gets a null entry, which keeps the later ones at their depth.
std::vector<QORDocument*> ListAssembliesAround(const QORIProduct_var& component) {
  std::vector<QORDocument*> assemblies;
  for (QORIProduct_var each = component ? component->GetFather() : component; each; each = each->GetFather()) {
    const QORILinkableObject_var assembly = each->GetReferenceProduct();
    assemblies.push_back(assembly ? assembly->GetDocument() : nullptr);
  }
  return assemblies;
}

// Several leaders may end at components that have shown the same part.
bool HasLeaderAt(const QORDocument& part, const QORIDrwEltWithLeader_var& annotation) {
  for (int i = 1; annotation && i <= annotation->GetNbLeader(); ++i) {
    const QORIDrwAssociativePosition_var tie = annotation->GetLeader(i)->GetAssociativePosition();
    QORBaseUnknown_var element, second;
    // The list holds the assemblies as well as the part, so a leader also counts when the former
    // document is only an assembly around what it ends at.
    if (tie && SUCCEEDED(tie->GetAssociatedElement(element, second)) &&
        std::ranges::count(QORListDocumentsShown(element), &part))
      return true;
  }
  return false;
}

}  // namespace

QORIProduct_var QORFindComponent(const QORBaseUnknown_var& element) {
  const QORIDrawItem_var line = element;
  return line ? line->GetProduct() : QORIProduct_var(QORFields(element).GetObject("_ConnectorToProduct"));
}

std::vector<QORDocument*> QORListDocumentsShown(const QORBaseUnknown_var& element) {
  const QORIProduct_var component = QORFindComponent(element);
  QORILinkableObject_var part = QORGetAccessOf(element);
  // An element without access to a cell can still name its part through the component.
  if (!part && component) part = component->GetReferenceProduct();
  if (!part) return {};
  std::vector<QORDocument*> shown{part->GetDocument()};
  std::ranges::copy(ListAssembliesAround(component), std::back_inserter(shown));
  return shown;
}

QORUnicodeString QORNameAssembliesAround(const QORIProduct_var& component) {
  QORUnicodeString names;
  for (QORDocument* const each : ListAssembliesAround(component))
    names = names + " " + (each ? each->GetIdentifier() : QORUnicodeString());
  return names;
}

// Names are split at blanks and matched by depth: with " A B" stored and A, C around the component
// now, the only pair is B and C.
std::vector<std::pair<QORDocument*, QORDocument*>> QORListExchangedAssemblies(const QORIProduct_var& component,
                                                                              const QORUnicodeString& names) {
  std::vector<QORDocument*> former;
  std::istringstream identifiers(names.ConvertToChar());
  for (std::string each; identifiers >> each;) former.push_back(QORDocument::Find(each));
  const std::vector<QORDocument*> now = ListAssembliesAround(component);
  std::vector<std::pair<QORDocument*, QORDocument*>> exchanged;
  // A different depth gives no pairs, since positions would no longer correspond.
  for (std::size_t i = 0; i < now.size() && now.size() == former.size(); ++i)
    if (former[i] && now[i] && former[i] != now[i]) exchanged.emplace_back(former[i], now[i]);
  return exchanged;
}

void QORTellOfNextPart(const QORISpecObject_var& annotation, QORDocument& former, QORDocument& next) {
  // The tie must already lead to the next part here, or the annotation's own leader would hold the
  // change back.
  if (HasLeaderAt(former, annotation)) return;
  LeadLinks(annotation, "PartNumber", former, next);
  const QORIDrwSimpleText_var text = annotation;
  const QORISpecAttribute_var pieces = text ? text->GetSubTextList() : QORISpecAttribute_var();
  for (int i = 1; pieces && i <= pieces->GetListSize(); ++i) {
    const QORIDrwSubText_var piece = text->GetSubText(i);
    const QORINzkRelation_var formula = piece ? piece->GetLitteralFormula() : QORINzkRelation_var();
    // A formula is evaluated again only if one of its inputs was led over; the others keep their
    // value.
    if (LeadLinks(formula, "Inputs", former, next)) formula->Evaluate();
  }
}

// Looks in what the ties recorded when they were placed, not in what they show now, so the answer
// holds after the component has gone over to another part.
bool QORTellsOfWhatItPointsAt(const QORIDrwEltWithLeader_var& annotation, const QORIDocId_var& document) {
  QORUnicodeString identifier;
  if (!annotation || !document || FAILED(document->GetIdentifier(identifier))) return false;
  for (int i = 1; i <= annotation->GetNbLeader(); ++i) {
    const QORIDrwAssociativePosition_var tie = annotation->GetLeader(i)->GetAssociativePosition();
    const std::optional<QORSeenElement> seen = tie ? QORTieRecord(tie).seen : std::nullopt;
    if (seen && (seen->told + seen->assemblies).View().find(identifier.View()) != std::u16string_view::npos)
      return true;
  }
  return false;
}
