/*
 * Passes a change on to observers in the way that a strategy lays down, and keeps track of who
 * observes what. An operation hands its strategy to the observer's Notify. The strategies build on
 * each other: one marks a feature out of date, the next also updates it at once, and the last
 * holds a begin point before doing both. The map has one observable per key, made with the first
 * observer and dropped with the last.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/Observables.h"

#include <algorithm>

#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"

// ------------------------------------------------------------------------------------------------------- Strategies

namespace {

class Deferred : public QORAnnObserverUpdateStrategy {
 public:
  HRESULT Update(QORBaseUnknown* object) override {
    if (AnnMissing(object)) return E_INVALIDARG;
    const QORISpecObject_var feature = object;
    if (AnnMissing(feature)) return E_UNEXPECTED;
    feature->SetUpToDate(0);
    return S_OK;
  }
};
class Immediate : public Deferred {
 public:
  HRESULT Update(QORBaseUnknown* object) override {
    const HRESULT result = Deferred::Update(object);
    // Only a feature that could be marked out of date is updated. The result is that of the
    // marking.
    if (SUCCEEDED(result)) QORISpecObject_var(object)->Update(nullptr);
    return result;
  }
};
class Parting : public Immediate {
 public:
  HRESULT Update(QORBaseUnknown* object) override {
    QORDrwForshortenServices::HoldBeginingPoint(object);
    return Immediate::Update(object);
  }
};

}  // namespace

QORAnnObserverUpdateStrategy* QORAnnObserverUpdateStrategy::GetImmediate() {
  // One object for all callers, living until the program ends, so nobody may delete it.
  static Immediate strategy;
  return &strategy;
}
QORAnnObserverUpdateStrategy* QORAnnObserverUpdateStrategy::GetDeferred() {
  static Deferred strategy;
  return &strategy;
}
QORAnnObserverUpdateStrategy* QORAnnObserverUpdateStrategy::GetParting() {
  static Parting strategy;
  return &strategy;
}

HRESULT QORAnnObserverOperation::Run(QORBaseUnknown* object) {
  const QORIAnnObserver_var observer = object;
  return AnnMissing(observer) ? E_UNEXPECTED : observer->Notify(strategy_);
}

// --------------------------------------------------------------------------------------------------------- Observers

std::vector<QORMapStrategyDbiObservable::Key> QORMapStrategyDbiObservable::GetKeys() const {
  std::vector<Key> keys;
  for (const Entry& entry : entries_) keys.push_back(entry.key);
  return keys;
}
std::shared_ptr<QORDbiObservable> QORMapStrategyDbiObservable::Find(Key key) const {
  for (const Entry& entry : entries_)
    if (entry.key == key) return entry.observable;
  return nullptr;
}
HRESULT QORMapStrategyDbiObservable::AddObserver(Key key, QORBaseUnknown* observer) {
  auto observable = Find(key);
  if (!observable) {
    observable = std::make_shared<QORDbiObservable>(nullptr);
    entries_.push_back({key, observable});
  }
  return observable->AddObserver(observer);
}
HRESULT QORMapStrategyDbiObservable::RemoveObserver(Key key, QORBaseUnknown* observer) {
  const auto observable = Find(key);
  if (!observable) return S_FALSE;
  const HRESULT result = observable->RemoveObserver(observer);
  // S_FALSE or a failure leaves the entry alone. The local shared pointer keeps the observable
  // alive while its entry is erased.
  if (result == S_OK && !observable->HasObservers())
    std::erase_if(entries_, [&](const Entry& entry) { return entry.key == key; });
  return result;
}
