#pragma once

#include <ctime>

// Nanoseconds of processor time for each call of work(i): what else the machine does hardly counts.
template <class Work>
double Time(int count, const Work& work) {
  const auto now = [] {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return 1e9 * static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec);
  };
  const double start = now();
  for (int i = 0; i < count; ++i) work(i);
  return (now() - start) / count;
}
