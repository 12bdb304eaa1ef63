// What keeps formulas whole while others change the parameters that they write and read.
#pragma once

#include <vector>

#include "host/knowledge/parameter.h"
#include "interfaces/lifecycle.h"

class QORAttributeKey;

// 1: the output or an input is gone, and the formula can't be evaluated. One in a closed document is there again later.
int QORNzk_HasLostParameter(const QORINzkRelation_var& formula);

// The formulas that write or read the parameters of a feature, for another feature that is made in its place.
class QORFormulasOf {
 public:
  explicit QORFormulasOf(const QORISpecObject_var& feature);
  // Of parameters that are gone by now: they have this one instead, and are run. Without a parameter they stay as they
  // are.
  void LeadTo(const QORIParmSelector_var& owner) const;

 private:
  struct Link {
    QORISpecObject_var parameter, formula;
    QORAttributeKey* key;
    int position;
  };
  std::vector<Link> links_;
};
