#include "host/features/postponed.h"

#include <algorithm>
#include <deque>

#include "host/features/guards.h"
#include "host/runtime/error.h"

namespace {

int running = 0;
struct Waiting {
  QORBaseUnknown_var object;
  QORPostponed::Work work;
  friend bool operator==(const Waiting&, const Waiting&) = default;
};
std::deque<Waiting>& Queue() {
  static auto& queue = *new std::deque<Waiting>;
  return queue;
}

}  // namespace

void QORPostponed::Do(const QORBaseUnknown_var& object, Work work) {
  if (object && !Wait(object, work)) work(object);
}

bool QORPostponed::Wait(const QORBaseUnknown_var& object, Work work) {
  if (!running) return false;
  const Waiting waiting{object->GetImpl(), work};
  if (std::ranges::find(Queue(), waiting) == Queue().end()) Queue().push_back(waiting);
  return true;
}

void QORPostponed::Finish() {
  const QORCounted one(running);  // what this calls for itself comes behind it
  while (!Queue().empty()) {
    const Waiting next = Queue().front();
    Queue().pop_front();
    if (!next.object->IsNull()) QORTry("postponed work", [&] { next.work(next.object); });
  }
}

QORPostponed::Scope::Scope() { ++running; }

QORPostponed::Scope::~Scope() {
  if (running == 1) Finish();
  --running;
}
