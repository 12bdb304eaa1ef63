#include "library/QORAnnBase.m/LocalInterfaces/QORDrwAnnotationPublisher.h"

#include "host/features/feature_types.h"
#include "host/knowledge/formulas.h"
#include "host/knowledge/parameter.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QOR_TIE(QORDrwAnnotationPublisher, QORIParmPublisher)

void QORDrwAnnotationPublisher::GetDirectChildren(const char* type, QORListValQORISpecObject_var& children) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return;
  const QORISpecAttrKey_var key = access->GetAttrKey("InactivationFlag");
  const QORISpecObject_var activity = key ? access->GetSpecObject(key) : QORISpecObject_var();
  if (activity && (!type || !*type || QORQueryByName(activity, type))) children.Append(activity);
}

void QORDrwAnnotationPublisher::VisitChildren(QORIVisitor* visitor, int mode) {
  // The parameter is owned by the annotation: the visit of everything that it owns meets it.
  if (!AnnMissing(QORIDrwAnnotationComponent_var(GetImpl()))) QORDrwForPublisher::VisitChildren(visitor, mode);
}

// What annotations have measured are lengths and angles. Whether they are active may follow a formula.
class QORMeasuredValues : public QORImplements<QORITellingValues> {
  QOR_CLASS(QORMeasuredValues, QORBaseUnknown, QORCodeExtension, "DrwAnnotationComponent")
 public:
  bool Tells(const QORINzkParm_var& parameter) override {
    return static_cast<bool>(QORINzkMagnitude_var(parameter->GetType()));
  }
};
QOR_TIE(QORMeasuredValues, QORITellingValues)
