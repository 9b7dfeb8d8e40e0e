/*
 * Judges whether a line's ink is there on one side of a crossing and missing on the other. A
 * Sampler walks along the line's equation in about 30 steps a side, and profile_at counts the ink
 * across the line at each step. sample_piece covers the side that may be cut off and sample_rest
 * the other one; both keep clear of what crossing lines cover. is_drawn_only_beyond then compares
 * the shares of samples that match the line's width.
 */
#include "engine/lines/voting/line_samples.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kSamples = 30;  // on each side of a crossing, at most one a pixel
constexpr int kLongRun = 10;

/// Pixels of ink on both sides of the line's middle.
struct Profile {
  int before;
  int behind;

  int thickness() const { return before + behind; }
  // 1 pixel before and 5 behind lean behind; 2 before need 10 behind.
  bool leans_behind() const { return before < 9 && behind >= 5 * before; }
  bool leans_before() const { return behind < 9 && before >= 5 * behind; }
  bool is_one_sided() const { return leans_behind() || leans_before(); }
};

/// Short runs are forgotten when they end, long ones are kept.
void count_run(int& run, bool goes_on) {
  if (goes_on) {
    ++run;
  } else if (run < kLongRun) {
    // From kLongRun on, a count survives a break and later samples add to it: 12, a gap and 3 more
    // give 15.
    run = 0;
  }
}

struct SampleCounts {
  int samples = 0;
  int matches = 0;  // as thick as the line
  int one_sided = 0;

  double match_share() const { return static_cast<double>(matches) / samples; }

  /// Ink that only lies beside the line's middle is the line as well, when that goes on.
  void take_shifted_line(Axis axis) {
    constexpr double kMost = 0.95;
    const int others = samples - matches, limit = axis == Axis::horizontal ? 8 : 10;
    // With 30 samples and 6 matches there are 24 others, so 23 one-sided ones are enough (0.95 *
    // 24 = 22.8). Matches then rise to 29.
    if (others > limit && one_sided >= kLongRun && one_sided >= kMost * others) matches += one_sided;
  }
};

class Sampler {
 public:
  Sampler(const CImage& image, const CrossedLine& line, Axis axis, int crossing, LineEnd end)
      : image_(image),
        line_(line),
        axis_(axis),
        course_(course_of(line.line, axis)),
        crossing_(crossing),
        last_(static_cast<int>(line.crossings.size()) - 1),
        towards_start_(end == LineEnd::start) {}

  SampleCounts sample_piece() const;
  SampleCounts sample_rest() const;

 private:
  // Neighbours in the list are taken for neighbours on the line, so the crossings have to rise
  // along the axis.
  int place(int crossing) const { return along(line_.crossings[crossing].point, axis_); }
  /// Half of what the crossing line covers, with some pixels around it.
  int reach(int crossing) const { return line_.crossings[crossing].width / 2 + 3; }

  Profile profile_at(double along_line) const;
  int count_ink(int along_line, int side, int step, int most) const;
  void count(SampleCounts& counts, const Profile& profile) const;

  const CImage& image_;
  // Image and line are held by reference and have to outlive the sampler.
  const CrossedLine& line_;
  const Axis axis_;
  const LineCourse course_;
  const int crossing_;
  const int last_;
  const bool towards_start_;
};

int Sampler::count_ink(int along_line, int side, int step, int most) const {
  const int end = axis_ == Axis::horizontal ? image_.y_size() : image_.x_size();
  int ink = 0;
  for (; ink < most && side >= 0 && side < end; side += step, ++ink) {
    const bool is_ink =
        axis_ == Axis::horizontal ? image_.GetPixel(along_line, side) != 0 : image_.GetPixel(side, along_line) != 0;
    if (!is_ink) break;
  }
  return ink;
}

Profile Sampler::profile_at(double along_line) const {
  const int side = trunc_plus_half(side_at(line_.line, line_.equation, axis_, along_line));
  const int half = line_.line.width / 2, at = static_cast<int>(along_line);
  // The pixel at `side` counts as behind. For a width of 6 at most 5 pixels are counted before and
  // 7 behind, so thick ink around the line is cut short at 12.
  return {count_ink(at, side - 1, -1, half + 2), count_ink(at, side, 1, half + 4)};
}

void Sampler::count(SampleCounts& counts, const Profile& profile) const {
  constexpr int kThicknessTolerance = 7;
  ++counts.samples;
  // As the counts are capped at 6 above the width, only thin ink can fail here. The test for 0
  // matters for widths up to 6, where a blank would be within the tolerance.
  if (profile.thickness() != 0 && std::abs(profile.thickness() - line_.line.width) < kThicknessTolerance) {
    ++counts.matches;
  }
}

/// Between the crossing and the end that may be cut off.
SampleCounts Sampler::sample_piece() const {
  const int direction = towards_start_ ? -1 : 1;
  const int next = crossing_ + direction;
  const int end = towards_start_ ? course_.from : course_.to;
  // The piece ends short of the next crossing line, or at the line's end when there is none.
  const int bound = next >= 0 && next <= last_ ? place(next) - direction * reach(next) : end;
  const int first = place(crossing_) + direction * reach(crossing_);
  // From a first place at 108 to a bound at 408 the step is 10, which samples 109, 119 and so on
  // up to 399. When the bound lies before the first place, the loop takes no sample.
  const double step = std::max(1.0, static_cast<double>(direction * (bound - first)) / kSamples);

  SampleCounts counts;
  int leaning_behind = 0, leaning_before = 0;
  for (double at = first + direction; direction * (bound - static_cast<int>(at)) >= 0; at += direction * step) {
    const Profile profile = profile_at(at);
    count(counts, profile);
    if (axis_ == Axis::horizontal) {
      count_run(leaning_behind, profile.is_one_sided());
    } else if (profile.before != 0 && profile.behind != 0) {
      // Upright lines count each side by itself, and a profile with no ink on one side changes
      // neither run. Horizontal lines count both sides in one run.
      count_run(leaning_behind, profile.leans_behind());
      if (!profile.leans_behind()) count_run(leaning_before, profile.leans_before());
    }
  }
  counts.one_sided = std::max(leaning_behind, leaning_before);
  counts.take_shifted_line(axis_);
  return counts;
}

/// From the crossing on, without what other crossings cover.
SampleCounts Sampler::sample_rest() const {
  const int direction = towards_start_ ? 1 : -1;
  // Towards the low end the walk stops at the first crossing. For crossing 0 that leaves no
  // samples, and is_drawn_only_beyond answers false.
  int bound = place(0) + reach(0);
  if (towards_start_) {
    const bool ends_crossed = course_.to - place(last_) < reach(last_);
    bound = ends_crossed ? place(last_) - reach(last_) : course_.to;
  }
  const int first = place(crossing_) + direction * reach(crossing_);
  const double step = std::max(1.0, static_cast<double>(direction * (bound - first)) / kSamples);
  const int furthest = towards_start_ ? last_ : 0;
  // The crossing whose cover has to be skipped next; it moves on once the walk has passed it.
  int next = crossing_ == furthest ? crossing_ : crossing_ + direction;

  SampleCounts counts;
  double at = first + direction;
  while (direction * (bound - static_cast<int>(at)) >= 0) {
    while (next != furthest && direction * (at - place(next)) > reach(next)) next += direction;
    // Covered pixels are passed one by one and not counted, so that sampling resumes right behind
    // them.
    if (std::abs(at - place(next)) < reach(next)) {
      at += direction;
      continue;
    }
    const Profile profile = profile_at(at);
    count(counts, profile);
    count_run(counts.one_sided, profile.is_one_sided());
    at += direction * step;
  }
  counts.take_shifted_line(axis_);
  return counts;
}

}  // namespace

bool is_drawn_only_beyond(const CImage& image, const CrossedLine& line, Axis axis, int crossing, LineEnd end) {
  constexpr double kDrawn = 0.8, kNotDrawn = 0.725;
  const Sampler sampler(image, line, axis, crossing, end);
  const SampleCounts rest = sampler.sample_rest(), piece = sampler.sample_piece();
  // The sample tests come first because the shares divide by the counts. Of 30 samples each, the
  // rest needs 24 matches and the piece may have at most 21; shares between the two limits leave
  // the line whole.
  return rest.samples > 0 && piece.samples > 0 && rest.match_share() >= kDrawn && piece.match_share() < kNotDrawn;
}

}  // namespace tevk
