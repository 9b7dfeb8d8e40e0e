// Reads page images, and pages full of letters and dirt that it draws, and tells how long that takes, step by step, and
// how long it goes on after it was cancelled at any moment.
#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

#include "bench/cancelling.h"
#include "bench/dirty_pages.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/face/exports.h"
#include "engine/run/stage.h"

namespace {

using namespace tevk;

struct Step {
  std::string name;
  double milliseconds;
};

/// Takes the time from one announcement of a step to the next. What is repeated counts together.
class StepClock {
 public:
  void start(std::string_view name) {
    steps_ = {{std::string(name), 0}};
    current_ = 0;
    last_ = std::chrono::steady_clock::now();
  }
  void change_to(std::string_view name) {
    if (steps_.empty()) return;  // not started
    const auto now = std::chrono::steady_clock::now();
    steps_[current_].milliseconds += std::chrono::duration<double, std::milli>(now - last_).count();
    last_ = now;
    current_ = std::ranges::find(steps_, name, &Step::name) - steps_.begin();
    if (current_ == steps_.size()) steps_.push_back({std::string(name), 0});
  }
  std::vector<Step> stop() {
    change_to(steps_.front().name);
    return std::move(steps_);
  }

 private:
  std::vector<Step> steps_;
  std::size_t current_ = 0;
  std::chrono::steady_clock::time_point last_;
} step_clock;

/// The last of the steps that are to follow is the smallest, and comes first.
std::string_view next_step(std::string_view following) {
  while (following.ends_with('\n') || following.ends_with('-')) following.remove_suffix(1);
  return following.substr(following.rfind('\n') + 1);
}

uint32_t on_stage(int, const char*, const char* next, StageStop) {
  step_clock.change_to(next_step(next));
  return 0;
}

void read(CPage& page) {
  page.GetLetters().clear();
  if (LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr) != 0) return;
  VornaRecognize(&page, nullptr, nullptr, nullptr, &page.GetLetters(), nullptr);
  FreeVornaData(&page, 0);
}

double total(const std::vector<Step>& steps) {
  double sum = 0;
  for (const Step& step : steps) sum += step.milliseconds;
  return sum;
}

std::vector<Step> time_steps(CPage& page) {
  step_clock.start("Page images");
  read(page);
  return step_clock.stop();
}

void print_steps(const std::vector<Step>& steps) {
  constexpr double kWorthTelling = 0.5;
  double others = 0;
  for (const Step& step : steps) {
    if (step.milliseconds >= kWorthTelling) {
      std::printf("%8.1f  %s\n", step.milliseconds, step.name.c_str());
    } else {
      others += step.milliseconds;
    }
  }
  std::printf("%8.1f  all others\n", others);
}

void measure(const char* path, CImage image, int moments) {
  CPage page;
  page.load(std::move(image));
  std::vector<Step> fastest = time_steps(page);
  for (int run = 0; run < 4; ++run) {
    std::vector<Step> steps = time_steps(page);
    if (total(steps) < total(fastest)) fastest = std::move(steps);
  }
  const int letters = page.GetLetters().size();
  const double longest = most_time_to_end(
      total(fastest), moments, [&page] { read(page); }, CancelProcess);
  std::printf("%s: %d letters in %.1f ms; ends at most %.1f ms after it was cancelled\n", path, letters, total(fastest),
              longest);
  print_steps(fastest);
}

}  // namespace

int main(int count, char** paths) {
  install_stage_hooks({.stage = on_stage});
  const int code =
      for_each_page(count, paths, [](const char* path, CImage& image) { measure(path, std::move(image), 100); });
  if (code != 0) return code;
  measure("30,000 letters and 20,000 specks", with_specks(printed_sheet(6, 23), 20000, 3), 20);
  measure("20,000 blots", with_specks(printed_sheet(2, 38), 20000, 8), 20);
}
