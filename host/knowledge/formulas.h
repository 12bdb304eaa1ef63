// What keeps formulas whole while others change the parameters that they write and read.
#pragma once

#include <vector>

#include "host/features/feature.h"
#include "host/knowledge/parameter.h"
#include "interfaces/lifecycle.h"

class QORAttributeKey;

// 1: the output or an input is gone, and the formula can't be evaluated. One in a closed document is there again later.
int QORNzk_HasLostParameter(const QORINzkRelation_var& formula);

// A parameter that a formula reads, with its present name and text. Null: it is gone, or in a closed document, and this
// is what it was called and said last.
struct QORReadByFormula {
  QORUnicodeString name, text;
  QORINzkParm_var parameter;
};
std::vector<QORReadByFormula> QORListRead(const QORINzkRelation_var& formula);  // one for each mention in its body

// Answered by features that move something when a parameter of theirs gets another value.
QOR_INTERFACE(QORIMovingByValue)
class QORIMovingByValue : public QORInterface<QORIMovingByValue> {
 public:
  // Those of the given parameters that would follow, and all others that would and are read by formulas.
  virtual std::vector<QORVar<QORFeature>> ListFollowing(const std::vector<QORVar<QORFeature>>& parameters) = 0;
};

// Answered by features that tell what they have measured in parameters of their own. Nobody else writes these, and no
// formula drives them: it would move nothing, and whoever reads them were told a wrong value.
QOR_INTERFACE(QORITellingValues)
class QORITellingValues : public QORInterface<QORITellingValues> {
 public:
  virtual bool Tells(const QORINzkParm_var& parameter) = 0;
};

bool QORIsRead(const QORFeature& parameter);  // by a formula
// What the formula reads that drives the parameter. Empty: there is none.
std::vector<QORVar<QORFeature>> QORListInputs(const QORFeature& parameter);
// Whether the formula that drives the parameter reads what this one moves, so that it would never come to rest.
bool QORFollowsItself(const QORFeature& parameter);

// The formulas that write or read the parameters of a feature, for another feature that is made in its place.
class QORFormulasOf {
 public:
  explicit QORFormulasOf(const QORISpecObject_var& feature);
  // Of parameters that are gone by now: they write that of the one owner instead, read that of the other one, and are
  // run. Where the one to write has no parameter, they rest until this is called when it has one again.
  void LeadTo(const QORIParmSelector_var& written, const QORIParmSelector_var& read) const;

 private:
  struct Link {
    QORISpecObject_var parameter, formula;
    QORAttributeKey* key;
    int position;
  };
  std::vector<Link> links_;
};
