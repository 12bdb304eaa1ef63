// Whether a feature is up to date, and how it gets there. The whole rule stands in update.cpp.
#pragma once

#include "host/features/link_index.h"

class QORUpdateState {
 public:
  explicit QORUpdateState(QORFeature& feature) : feature_(feature) {}
  QORUpdateState(const QORUpdateState&) = delete;

  bool IsMarked() const { return isMarked_; }  // out of date
  int GetStamp() const { return stamp_; }      // changes at each successful build
  bool WasTriedInThisRun() const;              // by the outermost update that is running

  // An update may find something to do here: this one, one of its inputs or what it owns is out of date.
  bool HasWork() const { return hasWork_; }
  void LinkAdded();                                  // what it leads to may be out of date
  void ExpectUpdateBy(const QORIncomingLink& link);  // whose holder updates this one, if it is an output of it
  void OwnerGone();                                  // from now on updates come from the container

  void Mark();            // out of date, with everything that depends on it
  void Written();         // outside of a build it holds something else now than its last one made
  void BuiltElsewhere();  // up to date as it is
  void MarkDependents();
  static void MarkHolders(const QORIncomingLinks& links);  // the same for an object that is no feature

  // The graph has changed: another feature depends on this one; this one has other inputs, owner and dependents.
  void DependentAdded();
  void LinksReplaced();

  // Brings the inputs up to date, builds with the given behaviour where it says that this is due, updates the outputs.
  // 0 = good.
  int Update(QORSpecObjectExt& behaviour, const QORBaseUnknown_var& domain);

 private:
  class OnItsWay;
  class Marking;

  // Where an output stands in its owner: the place of the attribute, then the link.
  struct OutputPlace {
    int attribute = -1;
    std::uint64_t link = 0;
    friend auto operator<=>(const OutputPlace&, const OutputPlace&) = default;
  };
  using WokenOutputs = QORSharedMap<OutputPlace, QORAnchor<QORFeature>>;
  using WokenOutput = std::pair<OutputPlace, QORAnchor<QORFeature>>;

  const QORUpdateState* GetBuilder() const;
  bool Needs(const QORUpdateState& other) const;
  template <class F>
  void ForEachBuiltDependent(F visit);  // visit(its state)
  void Disturb();
  void DisturbDependents();
  void SpreadMarks();
  void SetMark();
  void Clear();
  void Wake();
  void WakeDependents();
  bool NeedsVisit() const;
  void ExpectUpdate();
  void Settle();
  void ForgetInInputs();
  void EndWay();
  void UpdateInputs(OnItsWay& way, const QORBaseUnknown_var& domain);
  bool MayRest(const OnItsWay& way) const;
  void Rest();
  int Build(QORSpecObjectExt& behaviour);
  const WokenOutput* FindWokenOutput(OutputPlace behind);  // null when there is none
  void UpdateOutputs(const QORBaseUnknown_var& domain);

  QORFeature& feature_;
  bool isMarked_ = true;
  bool isDisturbed_ = true;  // it or one of its inputs has changed since its last build
  bool hasWork_ = true;
  bool areDependentsMarked_ = false;  // all of them, however far: the next change has nothing to do
  bool isUpdating_ = false;
  bool isOnItsWay_ = false;      // will be built as soon as its inputs are up to date
  bool owesDependents_ = false;  // was marked on its way, and has not marked its dependents yet
  bool isBuilding_ = false;
  int wayBegan_ = 0;  // the last stamp that was given before
  int stamp_ = 0;
  int doneAt_ = 0;             // the stamp when it was last built or rested
  unsigned triedIn_ = 0;       // the last run that updated this one
  unsigned markedIn_ = 0;      // the last run when it was marked
  unsigned passedIn_ = 0;      // the last waking that came through this one
  WokenOutputs wokenOutputs_;  // and some that sleep again
};
