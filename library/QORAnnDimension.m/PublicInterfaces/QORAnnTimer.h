// A stopwatch for the time that dimensions take.
#pragma once

#include "host/runtime/system.h"

// Adds up what lies between Start and Stop, in milliseconds. A copy shares the platform's timer: starting the one
// restarts the other.
class QORAnnTimer {
 public:
  virtual ~QORAnnTimer() = default;

  void Start() {
    if (isRunning_) return;
    isRunning_ = true;
    QORResetTimes(timer_);
  }
  void Stop() {
    if (isRunning_) total_ = Get();
    isRunning_ = false;
  }
  void Reset() {  // and stops
    total_ = {};
    isRunning_ = false;
  }
  int GetCPU() const { return Get().cpu; }
  int GetElapsed() const { return Get().elapsed; }

 private:
  struct Times {
    int cpu = 0, elapsed = 0;
  };
  Times Get() const {
    Times current;
    if (isRunning_) QORGetTimes(timer_, current.cpu, current.elapsed);
    return {total_.cpu + current.cpu, total_.elapsed + current.elapsed};
  }

  int timer_ = QORResetTimes(-1);  // a new one
  Times total_;
  bool isRunning_ = false;
};
