/*
 * Lists the members of a container made since a number that the caller keeps, so that it can go on
 * where it stopped. Note records the last number for each container, and List walks up to it and
 * moves the caller's number on. The name revision only counts up, for callers to compare with the
 * one they saw before.
 */
#include "host/features/new_members.h"

#include <unordered_map>

#include "host/features/feature.h"

namespace {

int nameRevision = 0;

// By container, of what was made last in it.
std::unordered_map<const QORFeatureContainer*, int>& LastNumbers() {
  static auto& numbers = *new std::unordered_map<const QORFeatureContainer*, int>;
  return numbers;
}

}  // namespace

void QORNewMembers::List(const QORFeatureContainer& container, const char* interfaceName, int& lastNumber,
                         QORListValQORBaseUnknown_var& members) {
  const QORMetaClass* const itf = QORMetaClass::Find(interfaceName);
  if (!itf) return;  // nobody answers it
  const bool hasParts = QORPartMaker::AnyAnswers(interfaceName);
  const int& last = LastNumbers()[&container];  // grows with the parts that are made on the way
  for (int number = lastNumber + 1; number <= last; ++number) {
    const QORBaseUnknown_var object = container.Find(number);
    if (!object || object->IsNull()) continue;
    // Moved on even when the object doesn't answer the interface, so it isn't asked again. Missing
    // ones at the end are tried again next time.
    lastNumber = number;
    if (QORFeature* const feature = QORFeature::Of(object); feature && hasParts) feature->MakeParts();
    if (const QORBaseUnknown_var answer = QORQuery(object, itf->GetIID())) members.Append(answer);
  }
}

int QORNewMembers::GetNameRevision() { return nameRevision; }
void QORNewMembers::Note(const QORFeatureContainer& container, int number) { LastNumbers()[&container] = number; }
void QORNewMembers::CountNameChange() { ++nameRevision; }
