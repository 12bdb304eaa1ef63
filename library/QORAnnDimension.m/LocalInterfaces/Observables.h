// Elements that tell the dimensions that follow them when they change or go: the references of foreshortened lines.
//
//   const QORIAnnModificationObservable_var observable = reference;
//   observable->AddObserver(observer, QORAnnObserverUpdateStrategy::GetDeferred());
#pragma once

#include <memory>
#include <vector>

#include "host/features/events.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// What becomes of an object that was told. There is one of each, for the whole life of the process.
class QORAnnObserverUpdateStrategy {
 public:
  virtual ~QORAnnObserverUpdateStrategy() = default;
  virtual HRESULT Update(QORBaseUnknown* object) = 0;

  static QORAnnObserverUpdateStrategy* GetImmediate();  // updates it at once
  static QORAnnObserverUpdateStrategy* GetDeferred();   // marks it, and the next update of the document does the rest
  static QORAnnObserverUpdateStrategy* GetParting();  // updates a dimension whose line begins at what is being deleted
};

// The observers, by the strategy that they came with.
class QORMapStrategyDbiObservable {
 public:
  using Key = QORAnnObserverUpdateStrategy*;

  std::vector<Key> GetKeys() const;                           // in the order in which they came
  std::shared_ptr<QORDbiObservable> Find(Key key) const;      // null: nobody came with it
  HRESULT AddObserver(Key key, QORBaseUnknown* observer);     // S_FALSE: it is there already
  HRESULT RemoveObserver(Key key, QORBaseUnknown* observer);  // S_FALSE: it was not
  bool IsEmpty() const { return entries_.empty(); }

 private:
  struct Entry {
    Key key;
    std::shared_ptr<QORDbiObservable> observable;  // lives on while it tells its observers, who may leave meanwhile
  };
  std::vector<Entry> entries_;
};

// Listens to its element for as long as anybody wants to know.
template <class Itf>
class QORAnnObservableAdapter : public QORImplements<Itf> {
 public:
  HRESULT AddObserver(QORBaseUnknown* observer, QORAnnObserverUpdateStrategy* strategy) override {
    if (AnnMissing(observer) || AnnMissing(strategy)) return E_INVALIDARG;
    if (observers_.IsEmpty() && AnnFails(SUCCEEDED(StartObserving()))) return E_UNEXPECTED;
    return observers_.AddObserver(strategy, observer);
  }
  HRESULT RemoveObserver(QORBaseUnknown* observer, QORAnnObserverUpdateStrategy* strategy) override {
    if (AnnMissing(observer) || AnnMissing(strategy)) return E_INVALIDARG;
    const QORBaseUnknown_var held = observer;
    const HRESULT result = observers_.RemoveObserver(strategy, observer);
    if (result == S_OK && observers_.IsEmpty() && AnnFails(SUCCEEDED(StopObserving()))) return E_UNEXPECTED;
    return result;
  }
  HRESULT SetChanged() override {
    changed_ = true;
    return S_OK;
  }
  HRESULT ClearChanged() override {
    changed_ = false;
    return S_OK;
  }
  HRESULT NotifyObservers() override;

 protected:
  virtual HRESULT StartObserving() = 0;
  virtual HRESULT StopObserving() = 0;

 private:
  bool changed_ = false;
  QORMapStrategyDbiObservable observers_;
};

// Passes the strategy on to each observer.
class QORAnnObserverOperation : public QORDbiInvokeOperation {
 public:
  explicit QORAnnObserverOperation(QORAnnObserverUpdateStrategy* strategy) : strategy_(strategy) {}
  HRESULT Run(QORBaseUnknown* observer) override;

 private:
  QORAnnObserverUpdateStrategy* strategy_;
};

template <class Itf>
HRESULT QORAnnObservableAdapter<Itf>::NotifyObservers() {
  if (observers_.IsEmpty()) return S_FALSE;
  for (QORAnnObserverUpdateStrategy* strategy : observers_.GetKeys()) {
    QORAnnObserverOperation operation(strategy);
    if (const auto observable = observers_.Find(strategy)) AnnFails(SUCCEEDED(observable->Notify(operation)));
  }
  return ClearChanged();
}
