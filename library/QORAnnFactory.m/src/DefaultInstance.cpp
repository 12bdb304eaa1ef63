/*
 * Looks up the default instance of a type through its startup in the drafting catalog, and clears
 * a copy of parts that it shouldn't keep.
 */
#include "library/QORAnnFactory.m/LocalInterfaces/DefaultInstance.h"

#include "host/drawing/toolboxes.h"

QORISpecObject_var FindDefaultInstance(const QORUnicodeString& type, const QORUnicodeString& name,
                                       const QORIContainer_var& container) {
  QORISpecObject_var startup;
  QOROsmSUHandler(type, "", "DraftCatalog.feat").RetrieveSU(startup);
  const QORIDrwDefault_var defaults = startup;
  return defaults ? defaults->GetDefaultInstance(name, container) : QORISpecObject_var();
}

void DeleteParts(const QORISpecAttribute_var& attribute) {
  if (!attribute || !attribute->IsValued()) return;
  const QORISpecObject_var owner = attribute->GetOwner();
  // Counting down keeps the places still to be visited valid should a deletion shorten the list.
  for (int i = attribute->GetListSize(); i >= 0; --i) {  // at 0 stands what is no list
    const QORISpecObject_var part = attribute->GetSpecObject(i);
    // Parts with another father are only referred to, so they lose the reference but stay.
    if (part && part->GetFather() == owner) QORDftModelToolbox::DeleteSpec(part);
  }
  attribute->Unset();
}
