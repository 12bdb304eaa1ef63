#include "host/drawing/told_part.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/features/link_services.h"
#include "host/knowledge/parameter.h"
#include "host/part/brep_access.h"
#include "interfaces/kinds.h"

namespace {

// The links of the attribute that lead to the former part. False: there are none.
bool LeadLinks(const QORISpecAttrAccess_var& holder, const char* attribute, QORDocument& former, QORDocument& next) {
  const QORISpecAttrKey_var key = holder ? holder->GetAttrKey(attribute) : nullptr;
  if (!key) return false;
  bool hasLed = false;
  const int count = holder->GetListSize(key);
  for (int i = count ? 1 : 0; i <= count; ++i) {
    _SEQUENCE_octet name, led;
    hasLed |= SUCCEEDED(GetSpecObjectName(name, holder, key, i)) &&
              IsSequencePointingOnDocId(name, former.GetDocId()) &&
              SUCCEEDED(QORReplaceDocInfo(led, name, next.GetDocId())) && SUCCEEDED(holder->SetLinkName(key, led, i));
  }
  return hasLed;
}

// Several leaders may end at components that have shown the same part.
bool HasLeaderAt(const QORDocument& part, const QORIDrwEltWithLeader_var& annotation) {
  for (int i = 1; annotation && i <= annotation->GetNbLeader(); ++i) {
    const QORIDrwAssociativePosition_var tie = annotation->GetLeader(i)->GetAssociativePosition();
    QORBaseUnknown_var element, second;
    if (!tie || FAILED(tie->GetAssociatedElement(element, second))) continue;
    if (const QORILinkableObject_var cell = QORGetAccessOf(element); cell && cell->GetDocument() == &part) return true;
  }
  return false;
}

}  // namespace

void QORTellOfNextPart(const QORISpecObject_var& annotation, QORDocument& former, QORDocument& next) {
  if (HasLeaderAt(former, annotation)) return;
  LeadLinks(annotation, "PartNumber", former, next);
  const QORIDrwSimpleText_var text = annotation;
  const QORISpecAttribute_var pieces = text ? text->GetSubTextList() : QORISpecAttribute_var();
  for (int i = 1; pieces && i <= pieces->GetListSize(); ++i) {
    const QORIDrwSubText_var piece = text->GetSubText(i);
    const QORINzkRelation_var formula = piece ? piece->GetLitteralFormula() : QORINzkRelation_var();
    if (LeadLinks(formula, "Inputs", former, next)) formula->Evaluate();
  }
}
