// What a connector remembers of what it leads to, and for how long.
#include <unordered_map>

#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"

namespace {

// Results live in two layers: located_ and shown_ stay with the connector until dropped, while
// answers last only for a reading, the span in which some QORCntrReading exists. Readings nest,
// and the end of the outermost clears both shared maps. Within a reading, GetLocated skips the
// staleness check once it has answered, until DropCells resets that.
int runningReadings = 0;
unsigned currentReading = 0;  // the outermost one
// Not deleted, so that a connector destroyed during program exit can still erase its entry.
auto& answersOfReading = *new std::unordered_map<const QORDrwConnectorFeat*, QORDrwConnectorFeat::Answers>;
auto& analysedInReading = *new QORCntrReading::Analysed;

}  // namespace

QORCntrReading::QORCntrReading() {
  if (!runningReadings++) ++currentReading;
}
QORCntrReading::~QORCntrReading() {
  if (--runningReadings) return;
  answersOfReading.clear();
  analysedInReading.clear();
}
QORCntrReading::Analysed* QORCntrReading::GetAnalysed() { return runningReadings ? &analysedInReading : nullptr; }

QORDrwConnectorFeat::~QORDrwConnectorFeat() { answersOfReading.erase(this); }

QORDrwConnectorFeat::Answers* QORDrwConnectorFeat::GetAnswers() {
  if (!runningReadings) return nullptr;
  // One lookup per reading is enough: map elements keep their address on rehash, and a new number
  // outdates pointers into the cleared map.
  if (answersIn_ != currentReading) {
    answers_ = &answersOfReading[this];
    answersIn_ = currentReading;
  }
  return answers_;
}

void QORDrwConnectorFeat::DropResults() {
  answersOfReading.erase(this);
  // Has to precede DropCells, whose GetAnswers would otherwise return the pointer to the erased
  // entry.
  answersIn_ = 0;
  DropCells();
}

void QORDrwConnectorFeat::DropCells() {
  if (located_ && located_->owner)
    for (const QORBaseUnknown_var& geometry : located_->cells) located_->owner->Remove(geometry);
  located_.reset();
  shown_.reset();
  access_ = nullptr;
  if (Answers* answers = GetAnswers()) *answers = {answers->stored, answers->reference, false, false, {}, {}, {}};
}

// The part has another body since, or is shown no more.
bool QORDrwConnectorFeat::IsStale() {
  if (!access_) return located_->cells.Size() && (!QORSpecObjectExt::IsUpToDate(nullptr) || IsProductGone());
  const QORBody_var body = access_->IsNull() ? nullptr : access_->GetBody();
  if (!body || body->GetTag() != located_->bodyTag || IsProductGone()) return true;
  if (!located_->sight) return false;
  const std::optional<QORMathDirection> sight = GetSight();
  return !sight || !sight->IsParallel(*located_->sight);
}

const QORDrwConnectorFeat::Located& QORDrwConnectorFeat::GetLocated() {
  const Answers* known = GetAnswers();
  if (!known || !known->isLocated) {
    if (!located_ || IsStale()) BuildBuffers();
    // Set after the build, as DropCells clears it, and even if nothing was found, which spares
    // this reading another search.
    if (Answers* answers = GetAnswers()) answers->isLocated = true;
  }
  static const Located nothing;
  return located_ ? *located_ : nothing;
}

const QORListValQORBaseUnknown_var& QORDrwConnectorFeat::GetLocatedCells() { return GetLocated().cells; }
