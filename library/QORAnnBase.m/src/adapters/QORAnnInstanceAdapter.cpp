/*
 * Gives the knowledge type, the values and the children of an annotation. A value is looked for in
 * DoGetSpecificValue first, then computed here if it is HavingAssocElem, and otherwise left to the
 * base class. Both lists of children go through Collect, which runs a collecting visitor over
 * VisitChildren and differs only in the mode it passes.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnInstanceAdapter.h"

#include "host/drawing/annotation_parts.h"
#include "host/features/feature_types.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QORIType* QORAnnInstanceAdapter::Type() const {
  const QORUnicodeString name = GetKnowledgeTypeName();
  const QORITypeDictionary_var dictionary = QORGlobalFunctions::GetTypeDictionary();
  if (AnnFails(!name.IsNull()) || AnnMissing(dictionary)) return nullptr;
  QORIType_var type;
  if (AnnFails(dictionary->FindType(name, "DrwAnnotPackage", type) == S_OK) || AnnMissing(type)) return nullptr;
  // The smart pointer gives up its reference on return, so one more is taken for the caller, who
  // has to release it.
  type->AddRef();
  return type;
}

QORIValue* QORAnnInstanceAdapter::GetValue(const QORUnicodeString& name) {
  if (QORIValue* value = DoGetSpecificValue(name)) return value;
  const QORINzkParmFactory_var factory = QORParmDictionary::GetVolatileFactory();
  if (name != "HavingAssocElem" || !QORIDrwAnnotation_var(GetImpl()) || !factory)
    return QORNzkInstanceAdapter::GetValue(name);
  const QORIValue_var value = factory->CreateBoolean(name, IsTied() ? QORNzk::True : QORNzk::False);
  if (value) value->AddRef();
  return value;
}

bool QORAnnInstanceAdapter::IsTied() {
  // A tie of the annotation itself settles the answer; leaders, counted from 1, are looked at only
  // without one. One attached leader is enough.
  const AnnotationTies ties(GetImpl());
  if (ties.position || ties.orientation) return true;
  const QORIDrwEltWithLeader_var leaders = GetImpl();
  for (int i = 1; leaders && i <= leaders->GetNbLeader(); ++i)
    if (IsAttached(leaders->GetLeader(i))) return true;
  return false;
}

void QORAnnInstanceAdapter::VisitChildren(QORIVisitor* visitor, int mode) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (!visitor || AnnMissing(access)) return;
  DoVisitSpecific(visitor, mode);
  QORBaseUnknown_var activity;
  QORNzk_GetSpecObject(access, QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentInactivationFlag(), activity);
  visitor->Visit(activity);
}

void QORAnnInstanceAdapter::Collect(const char* type, int mode, QORListValQORISpecObject_var& children) {
  QORListValQORBaseUnknown_var found;
  // The visitor writes into the list it is given here, so the list has to outlive it. Results are
  // appended to children, which is not emptied first.
  const auto visitor = QORVar<QORStdVisitor>::Adopt(new QORStdVisitor(type, &found));
  VisitChildren(visitor, mode);
  for (const QORBaseUnknown_var& each : found) children.Append(each);
}

void QORAnnInstanceAdapter::GetDirectChildren(const char* type, QORListValQORISpecObject_var& children) {
  Collect(type, 0, children);
}
void QORAnnInstanceAdapter::GetAllChildren(const char* type, QORListValQORISpecObject_var& children) {
  Collect(type, 1, children);
}
