/*
 * Keeps work in one queue while a scope is open or other work runs, and drops a request that
 * already waits with the same object and function. The outermost Scope does what isn't announced,
 * Finish does everything, and both go through FinishIf. Queue and counters are shared without a
 * lock, so all calls must come from one thread.
 */
#include "host/features/postponed.h"

#include <algorithm>
#include <deque>
#include <vector>

#include "host/features/guards.h"
#include "host/runtime/error.h"

namespace {

int running = 0, openSteps = 0;
struct Waiting {
  QORBaseUnknown_var object;
  QORPostponed::Work work;
  friend bool operator==(const Waiting&, const Waiting&) = default;
};
struct Queue {
  std::deque<Waiting> waiting;
  std::vector<QORBaseUnknown_var> announced;
  bool IsAnnounced(const QORBaseUnknown_var& object) const { return std::ranges::count(announced, object); }
};
Queue& GetQueue() {
  // Never deleted, so the objects it holds aren't released while the process tears down its
  // statics.
  static auto& queue = *new Queue;
  return queue;
}

template <class F>
void FinishIf(F isDue) {
  const QORCounted one(running);  // what this calls for itself comes behind it
  std::deque<Waiting>& waiting = GetQueue().waiting;
  while (true) {
    // Searched from the front each time, since the work may have added to the queue or changed
    // what is announced.
    const auto found = std::ranges::find_if(waiting, isDue, &Waiting::object);
    if (found == waiting.end()) return;
    // Copied and taken out before it is done, so that the work can ask for itself again.
    const Waiting next = *found;
    waiting.erase(found);
    if (!next.object->IsNull()) QORTry("postponed work", [&] { next.work(next.object); });
  }
}

}  // namespace

void QORPostponed::Do(const QORBaseUnknown_var& object, Work work) {
  if (!object) return;
  const Waiting waiting{object->GetImpl(), work};
  Queue& queue = GetQueue();
  if (!running && !queue.IsAnnounced(waiting.object)) return work(object);
  if (std::ranges::find(queue.waiting, waiting) == queue.waiting.end()) queue.waiting.push_back(waiting);
}

void QORPostponed::Finish() {
  FinishIf([](const QORBaseUnknown_var&) { return true; });
  GetQueue().announced.clear();
}

void QORPostponed::Announce(const QORBaseUnknown_var& object) {
  if (object && !GetQueue().IsAnnounced(object->GetImpl())) GetQueue().announced.push_back(object->GetImpl());
}

void QORPostponed::LetGo(const QORBaseUnknown_var& object) {
  if (object) std::erase(GetQueue().announced, QORBaseUnknown_var(object->GetImpl()));
}

QORPostponed::Scope::Scope() { ++running; }

QORPostponed::Scope::~Scope() {
  // Done before the count goes down, so that scopes inside the work see more than 1 and leave the
  // queue to this loop.
  if (running == 1) FinishIf([](const QORBaseUnknown_var& object) { return !GetQueue().IsAnnounced(object); });
  --running;
}

QORPostponed::Step::Step() { ++openSteps; }
QORPostponed::Step::~Step() { --openSteps; }

// An open step alone gives 1 > 1, so false. A command's scope inside it gives 2 > 1.
bool QORPostponed::IsInOneCall() { return running > openSteps; }
