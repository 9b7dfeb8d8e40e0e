#pragma once
// How soon work ends that another thread cancels.
#include <pthread.h>
#include <time.h>

#include <algorithm>
#include <chrono>
#include <thread>

/// Cancels the work at a number of moments, spread evenly over the milliseconds that it takes, and answers how long it
/// went on at most. Only the time of its own thread counts: the machine may be busy.
template <class Work, class Cancel>
double most_time_to_end(double whole_time, int moments, Work work, Cancel cancel) {
  clockid_t clock;
  pthread_getcpuclockid(pthread_self(), &clock);
  const auto now = [clock] {
    timespec time;
    clock_gettime(clock, &time);
    return time.tv_sec * 1e3 + time.tv_nsec / 1e6;
  };
  double most = 0;
  for (int i = 1; i <= moments; ++i) {
    double cancelled = 0;
    std::jthread other([&, moment = now() + whole_time * i / moments](std::stop_token ended) {
      while (!ended.stop_requested() && now() < moment) std::this_thread::sleep_for(std::chrono::microseconds(100));
      cancelled = now();
      cancel();
    });
    work();
    const double end = now();
    other.request_stop();
    other.join();
    most = std::max(most, end - cancelled);
  }
  return most;
}
