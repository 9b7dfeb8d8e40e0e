#include "engine/blocking/pitch/rhythm.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <numbers>
#include <utility>

#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "engine/blocking/pitch/pitch_grid.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

struct PitchRange {
  double least = 0;  // pixels
  double largest = 0;
};
PitchRange possible_pitches(const POLY_REGN& region) {
  constexpr double kLeast = 0.5, kLargest = 1.6;  // heights of a character
  const int height = blocking_of(region).size_hint;
  return {kLeast * height, kLargest * height};
}

struct Rhythm {
  double pitch = 0;       // pixels
  double regularity = 0;  // 1 where all characters are in step, about 0 in proportional print
  double evidence = 0;    // grows with the characters that are in step; by chance it is about 0
};

/// Middles of characters that follow one another. Lines may bend, and the pitch of a photograph changes along them:
/// characters are in step only with others of their stretch.
using Stretch = std::vector<double>;
constexpr std::size_t kStretchLength = 16;

/// Figures are as wide as each other in any print.
enum class Figures { without, with };
bool may_be_figure(char16_t code) { return ChrUIsDigit(code) || code == u'o' || code == u'O'; }

void add_stretches(const TEXT_LINE& line, int height, Figures figures, std::vector<Stretch>& stretches) {
  Stretch stretch;
  for (const CHAR_GROUP* member : bk_line_of(line)->members) {
    if (member->box.height() < height / 2) continue;  // dots and commas stand anywhere in their cells
    if (figures == Figures::without && may_be_figure(first_code(*member))) continue;
    stretch.push_back((member->box.left + member->box.right) / 2.0);
    if (stretch.size() == kStretchLength) stretches.push_back(std::exchange(stretch, {}));
  }
  if (stretch.size() > 1) stretches.push_back(std::move(stretch));
}

std::vector<Stretch> stretches_of(const POLY_REGN& region, Figures figures) {
  constexpr std::size_t kEnough = 12;
  std::vector<Stretch> stretches;
  for (const TEXT_LINE* line : region.text_lines) {
    add_stretches(*line, blocking_of(region).size_hint, figures, stretches);
    if (stretches.size() >= kEnough) break;
  }
  return stretches;
}

constexpr int kDirections = 256, kLastDirection = kDirections - 1;  // of a hand, as fine as any pitch needs
const std::array<float, kDirections> kCosines = [] {
  std::array<float, kDirections> cosines;
  for (int i = 0; i < kDirections; ++i) {
    cosines[i] = static_cast<float>(std::cos(2 * std::numbers::pi * i / kDirections));
  }
  return cosines;
}();

/// Each middle is a hand on a clock that goes round once a pitch: where all point the same way, their sum is long.
Rhythm rhythm_at(double pitch, const std::vector<Stretch>& stretches) {
  const double directions_a_pixel = kDirections / pitch;
  double in_step = 0, pairs = 0, evidence = 0;
  for (const Stretch& middles : stretches) {
    float x = 0, y = 0;
    for (const double middle : middles) {
      const int direction = static_cast<int>(middle * directions_a_pixel);
      x += kCosines[direction & kLastDirection];
      y += kCosines[(direction + kDirections / 4) & kLastDirection];
    }
    const auto count = static_cast<double>(middles.size());
    const double surplus = x * x + y * y - count;
    in_step += surplus;
    pairs += count * (count - 1);
    evidence += surplus / count;
  }
  return {pitch, pairs > 0 ? in_step / pairs : 0, evidence};
}

/// Where all characters are in step.
double most_evidence(const std::vector<Stretch>& stretches) {
  double most = 0;
  for (const Stretch& middles : stretches) most += static_cast<double>(middles.size()) - 1;
  return most;
}

Rhythm clearest_rhythm(const PitchRange& range, const std::vector<Stretch>& stretches) {
  constexpr double kStep = 1.02, kFineStep = 1.005, kSameRegularity = 0.5, kLeastToRefine = 0.2;
  Rhythm best;
  if (range.least <= 0 || stretches.empty()) return best;
  const auto try_pitches = [&](double from, double to, double step) {
    for (double pitch = from; pitch <= to; pitch *= step) {
      const Rhythm rhythm = rhythm_at(pitch, stretches);
      if (rhythm.regularity > best.regularity) best = rhythm;
    }
  };
  try_pitches(range.least, range.largest, kStep);
  if (best.regularity < kLeastToRefine) return best;
  try_pitches(best.pitch / kStep, best.pitch * kStep, kFineStep);
  // What keeps step with whole cells does so with halves, too.
  const Rhythm twice = rhythm_at(2 * best.pitch, stretches);
  return twice.regularity > kSameRegularity * best.regularity ? twice : best;
}

/// Known pitches vary a little over the page.
Rhythm clearest_rhythm_near(const std::vector<double>& pitches, const std::vector<Stretch>& stretches) {
  constexpr double kVariation = 1.03;
  Rhythm best;
  for (const double pitch : pitches) {
    const Rhythm rhythm = clearest_rhythm({pitch / kVariation, pitch * kVariation}, stretches);
    if (rhythm.regularity > best.regularity) best = rhythm;
  }
  return best;
}

/// Patterns keep step as well, but aren't read as letters, and have no spaces.
bool is_text(const POLY_REGN& region, double pitch) {
  constexpr double kSpace = 0.9;     // pitches
  constexpr int kMostForSpace = 20;  // characters
  int members = 0, letters = 0, spaces = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    const CHAR_GROUP* previous = nullptr;
    for (const CHAR_GROUP* member : bk_line_of(*line)->members) {
      ++members;
      letters += reads_as_alnum(*member);
      spaces += previous && member->box.left - previous->box.right > kSpace * pitch;
      previous = member;
    }
  }
  return 2 * letters > members || kMostForSpace * spaces > members;
}

void set_pitch(POLY_REGN& region, double pitch) {
  BK_REGN& figures = blocking_of(region);
  figures.pitch = pitch;
  lay_pitch_grid(region);
  figures.pitch = pitch;  // more exact than the mean of the cells
  figures.pitch_class = PitchClass::surely_fixed;
  region.pitch = trunc_plus_half(pitch);
}

}  // namespace

int pitch_of_line(const TEXT_LINE& line, const POLY_REGN& region) {
  constexpr double kOutOfStep = 0.15, kOwnRhythm = 0.6;
  std::vector<Stretch> stretches;
  add_stretches(line, blocking_of(region).size_hint, Figures::with, stretches);
  // Fewer characters may be out of step by chance.
  if (stretches.empty() || stretches.front().size() < kStretchLength) return region.pitch;
  if (rhythm_at(blocking_of(region).pitch, stretches).regularity >= kOutOfStep) return region.pitch;
  const Rhythm own = clearest_rhythm(possible_pitches(region), stretches);
  return own.regularity >= kOwnRhythm ? trunc_plus_half(own.pitch) : 0;
}

void follow_rhythms(const std::vector<POLY_REGN*>& regions) {
  constexpr double kRegular = 0.4, kSure = 25, kLikely = 3, kSamePitch = 1.01;
  std::vector<double> pitches;
  std::vector<POLY_REGN*> others;
  for (POLY_REGN* region : regions) {
    const std::vector<Stretch> stretches = stretches_of(*region, Figures::without);
    const Rhythm rhythm =
        most_evidence(stretches) < kSure ? Rhythm() : clearest_rhythm(possible_pitches(*region), stretches);
    const bool is_sure = rhythm.regularity >= kRegular && rhythm.evidence >= kSure && is_text(*region, rhythm.pitch);
    const auto is_same = [&](double known) { return approximately_equal_double(known, rhythm.pitch, kSamePitch); };
    if (is_sure && std::ranges::none_of(pitches, is_same)) pitches.push_back(rhythm.pitch);
    if (blocking_of(*region).pitch_class == PitchClass::surely_fixed) continue;
    if (is_sure) {
      set_pitch(*region, rhythm.pitch);
    } else {
      others.push_back(region);
    }
  }
  if (pitches.empty()) return;
  for (POLY_REGN* region : others) {
    const auto follow = [&](const std::vector<Stretch>& stretches, double least_evidence) {
      const Rhythm rhythm = clearest_rhythm_near(pitches, stretches);
      if (rhythm.regularity < kRegular || rhythm.evidence < least_evidence) return false;
      set_pitch(*region, rhythm.pitch);
      return true;
    };
    if (follow(stretches_of(*region, Figures::with), kLikely)) continue;
    // Typed lines among others; `pitch_of_line` tells them apart.
    for (const TEXT_LINE* line : region->text_lines) {
      std::vector<Stretch> stretches;
      add_stretches(*line, blocking_of(*region).size_hint, Figures::with, stretches);
      if (follow(stretches, kSure)) break;
    }
  }
}

}  // namespace tevk
