/*
 * Estimates for each font group whether its characters stand at equal distances, and how many
 * pixels apart. Pairs of neighbours go into histograms of half their centre distance; the fullest
 * place becomes a peak whose width, depth and rivals decide between a fixed, an unsure, an unknown
 * and a proportional pitch. Digits and letters are judged separately and then reconciled, with a
 * last try on all pairs when neither gives an answer. The groups and their letter lists must be
 * filled in before.
 */
#include "engine/fcon/groups/pitch.h"

#include <algorithm>
#include <bit>

#include "engine/fcon/groups/count_centre.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/sisits/rule_notation.h"
#include "engine/sisits/side_profile.h"

namespace tevk {
namespace {

constexpr int kProportional = -1;
constexpr int kUnknownPitch = 0;

enum class PitchPairs { digits, letters, all };

/// Half the distances between the centres of neighbours.
struct CentreDistances {
  struct Counts {
    void add(int distance) {
      ++counts[distance];
      ++pairs;
    }
    std::array<int, kMaxGlyphRows> counts{};
    int pairs = 0;
  };
  Counts all;
  Counts narrow;  // with one of the narrowest letters
  Counts wide;
  int characters = 0;  // different ones; 0 when most are the same
};

// Takes each letter of the ring with the one that follows it in the galley, whose group isn't
// compared. Pairs across a word end are dropped, as their distance includes the space.
CentreDistances collect_distances(const FCON_STATE& state, const LetterRing& ring, PitchPairs pairs) {
  const auto is_left_out = [](const FCON_LETTER& letter) {
    return letter.code == kRejectEngineCode ||
           letter.status.has_any(Flags(LetterStatus::excluded) | LetterStatus::small_capital);
  };
  const auto doubled_centre = [](const FCON_LETTER& letter) { return 2 * letter.left + letter.width; };
  CentreDistances distances;
  std::array<int, kEngineCodeCount> codes{};
  for (const int i : ring) {
    if (i + 1 >= state.galley.batch_size) continue;
    const FCON_LETTER& letter = state.galley.letters[i];
    const FCON_LETTER& next = state.galley.letters[i + 1];
    if (letter.status.has(LetterStatus::word_end) || is_left_out(letter) || is_left_out(next)) continue;
    if (pairs == PitchPairs::digits && !(is_digit(letter) && is_digit(next))) continue;
    // A letter followed by a digit still counts; only a leading digit drops the pair.
    if (pairs == PitchPairs::letters && is_digit(letter)) continue;
    if (pairs != PitchPairs::all && !state.dot_matrix && (letter.punctuation || next.punctuation)) continue;
    // Doubled centres keep half pixels: boxes at 10 and 34, both 20 wide, give 40 and 88, so 48 /
    // 4 = 12 for a distance of 24.
    const int distance = (doubled_centre(next) - doubled_centre(letter)) / 4;
    if (distance < 1 || distance >= kMaxGlyphRows) continue;
    distances.all.add(distance);
    if (is_one_of(letter.code, "Iil1") || is_one_of(next.code, "Iil1")) distances.narrow.add(distance);
    if (is_one_of(letter.code, "MWmw") || is_one_of(next.code, "MWmw")) distances.wide.add(distance);
    ++codes[letter.code];
    ++codes[next.code];
  }
  // Each pair enters two codes, so the limit is a third of all entries: with 15 pairs, a character
  // seen 10 times leaves the number at 0, and find_pitch takes that as too little variety.
  if (std::ranges::max(codes) < 2 * distances.all.pairs / 3)
    distances.characters = static_cast<int>(codes.size() - std::ranges::count(codes, 0));
  return distances;
}

/// Raises what lies lower than the highest counts within `reach` on both sides.
void fill_valleys(std::span<int> counts, int reach) {
  // The copy keeps a raised place from lifting the next one. With a reach of 1, counts of 5, 0, 7
  // become 5, 5, 7. Places nearer to an end than the reach stay as they are, and a reach of 0
  // changes nothing.
  const std::vector<int> before(counts.begin(), counts.end());
  for (int i = reach; i < std::ssize(before) - reach; ++i) {
    const auto highest = [&](int from) {
      int most = 0;
      for (int k = from; k < from + reach; ++k) most = std::max(most, before[k]);
      return most;
    };
    counts[i] = std::max(counts[i], std::min(highest(i - reach), highest(i + 1)));
  }
}

/// Counts up to 15 stay, larger ones rise by 4 with each octave.
int fcon_log_quantize(int count) {
  if (count < 16) return count;
  const int top_bit = std::bit_width(static_cast<unsigned>(count)) - 1;
  // 100 has its top bit at 6, so 4 * 5 + (100 >> 4) = 26. The scale has no jump where it changes:
  // 15, 16 and 32 give 15, 16 and 20.
  return 4 * (top_bit - 1) + (count >> (top_bit - 2));
}

/// The most frequent distance, and how it stands out from the others.
struct PitchPeak {
  explicit PitchPeak(const std::array<int, kMaxGlyphRows>& distances) : counts(distances) {
    const auto most = std::ranges::max_element(counts) - counts.begin();
    // From here on `counts` holds the filled values, and the levels and sums taken from the peak
    // rest on them.
    fill_valleys(counts, div_round(static_cast<int>(most), 10));
    profile.count = kMaxGlyphRows;
    for (int i = 0; i < kMaxGlyphRows; ++i) profile.values.set(i, fcon_log_quantize(counts[i]));
    constexpr int kTolerance = 10;
    profile_split_retry(profile, kTolerance);
    vertex = highest(profile.poly);
    distance = profile.poly.x[vertex];
  }

  struct Extent {
    int width() const { return last - first + 1; }
    int first;
    int last;
  };
  /// As far as the counts beside it are above so many percent of its own.
  Extent extent(int percent) const {
    // The percentage turns into 128ths, 70 into 9010 / 100 = 90. The comparison is made on the
    // logarithmic scale, and a neighbour that only equals the level ends the extent.
    const int level = fcon_log_quantize(frac(counts[distance], (128 * percent + 50) / 100));
    Extent extent{distance, distance};
    while (extent.first > 0 && profile.values[extent.first - 1] > level) --extent.first;
    while (extent.last + 1 < kMaxGlyphRows && profile.values[extent.last + 1] > level) ++extent.last;
    return extent;
  }
  /// Where the valleys on both sides begin.
  Extent feet(const PolylineStretch& valleys) const {
    Extent feet{profile.poly.x[valleys.first], profile.poly.x[valleys.last]};
    // A minimum that isn't on its own side of the peak is ignored, and the polyline's vertex stays
    // the foot.
    if (const int left = prof_argmin_back(profile.values, feet.first, distance); left < distance) feet.first = left;
    if (const int right = prof_argmin(profile.values, distance, feet.last); right > distance) feet.last = right;
    return feet;
  }

  std::array<int, kMaxGlyphRows> counts;
  PROFILE profile;  // of the counts, logarithmic
  int vertex;
  int distance;
};

/// The distance of letters with a narrow or wide one in percent of the pitch.
int relative_distance(const CentreDistances::Counts& special, int all_pairs, int least_percent, int pitch) {
  // 100 means no difference, so a handful of narrow or wide letters can't speak against a fixed
  // pitch.
  if (special.pairs <= 2 || percent_of(special.pairs, all_pairs) <= least_percent) return 100;
  // The median is a half distance: 9 at a pitch of 24 makes 18 of 24, or 75 percent.
  return percent_of(2 * histogram_median_index(special.counts), pitch);
}

/// A fixed pitch in pixels, below 0 when it isn't sure; or one of the constants above.
int find_pitch(const FCON_STATE& state, const LetterRing& ring, PitchPairs kind) {
  const bool dots = state.dot_matrix;
  // For dot-matrix print a failed test leaves the pitch unknown; only the comparison of narrow and
  // wide letters below can still call it proportional.
  const int none = dots ? kUnknownPitch : kProportional;
  const CentreDistances distances = collect_distances(state, ring, kind);
  const int pairs = distances.all.pairs;
  if (pairs < (dots ? 5 : 15)) return kUnknownPitch;
  if (distances.characters < 4) return none;

  const PitchPeak peak(distances.all.counts);
  const POLYLINE& line = peak.profile.poly;
  const int height = line.y[peak.vertex];
  const PitchPeak::Extent top = peak.extent(70);
  if (top.width() > 2 && top.width() > frac(height, 32)) return none;
  // Both ends are half distances, so their sum is the whole distance at the middle of the top: 12
  // and 13 give 25.
  const int pitch = top.first + top.last;
  const int narrow = relative_distance(distances.narrow, pairs, 3, pitch);
  const int wide = relative_distance(distances.wide, pairs, 1, pitch);
  // A fixed pitch gives narrow and wide letters about the same distance; 80 against 110 percent is
  // 30 apart and settles it.
  if (wide - narrow >= 26) return kProportional;

  const PitchPeak::Extent middle = peak.extent(50);
  const PitchPeak::Extent base = peak.extent(20);
  int inside = 0;
  for (int i = middle.first; i <= middle.last; ++i) inside += peak.counts[i];
  // The closer the narrow letters stand, the slimmer the peak must be: at 90 percent its base may
  // take 20 percent of the pitch instead of 30.
  const int most_width = 30 - std::max(0, 100 - narrow);
  if (percent_of(base.width(), pitch) > most_width || 100 * inside < 30 * pairs) return none;

  PolylineStretch valleys = profile_local_min(line, peak.vertex);
  const PitchPeak::Extent feet = peak.feet(valleys);
  // Steps strictly between the feet: feet at 9 and 15 leave 5.
  const int span = feet.width() - 2;
  const int floor = std::max(peak.profile.values[feet.first], peak.profile.values[feet.last]);
  if (floor > span) return none;
  const int depth = height - floor;
  // The peak must be steep: with a span of 5 it has to rise 15 logarithmic steps above the higher
  // foot. Dot-matrix print that misses this is tried against a second limit taken from the span
  // alone.
  if (depth < 3 * span || depth < 5 * line.y[valleys.first] || depth < 5 * line.y[valleys.last])
    if (!dots || depth < frac(span, 192)) return none;

  const int per_inch = div_round(state.image.x_resolution(), pitch);
  // Small pitches need firmer proof, such as 25 pairs and a depth of six spans. At 300 pixels per
  // inch a pitch of 18 gives 17 and falls under this.
  if (per_inch > 15 &&
      (pairs < 25 || (per_inch >= 20 && per_inch <= 21 && pairs <= 1000 && span < 4) || depth < 6 * span))
    return none;
  // Only depths from three to below four spans get here. A floor of 2 or more makes them
  // proportional; with a lower one, exactly three spans stay unknown, and the rest depend on
  // whether narrow letters stand closer than 90 percent.
  if (depth < 4 * span && !dots) {
    if (floor < 2 && depth == 3 * span) return kUnknownPitch;
    if (floor >= 2 || (depth != 3 * span && narrow < 90)) return kProportional;
  }

  // Other peaks
  while (valleys.last < line.pieces && line.y[valleys.last + 1] < line.y[valleys.last]) ++valleys.last;
  const int right = valleys.last < line.pieces ? prof_argmax(line.y, valleys.last, line.pieces) : -1;
  if (valleys.first > 1) {
    const int left = line.y[prof_argmax(line.y, 0, valleys.first)];
    // A peak at shorter distances rules out a fixed pitch when it is higher than the one on the
    // right or has none to compare with.
    if (left > 2 && (right < 0 || line.y[right] < left)) return none;
  }
  // A peak at double the distance is no rival: 12 against 24 is 50 percent, while 12 against 18 is
  // 66 and makes the pitch unsure. Counted distances start at 1, so a pitch is at least 2 and its
  // negative can't be taken for kProportional.
  const bool competes = right > 0 && line.y[right] > 2 && percent_of(peak.distance, line.x[right]) > 64;
  return competes ? -pitch : pitch;
}

void detect_group_pitch(const FCON_STATE& state, const LetterRing& ring, FONT_GROUP& group) {
  int digits = find_pitch(state, ring, PitchPairs::digits);
  int letters = find_pitch(state, ring, PitchPairs::letters);
  // A doubtful or proportional result makes the other one unsure too: 24 for digits and -1 for
  // letters become -24 and -1. 0 stays 0.
  if (digits < 0 || letters < 0) {
    digits = std::min(digits, -digits);
    letters = std::min(letters, -letters);
  } else if (digits == 0 && letters == 0) {
    // Pairs with punctuation help out here. Only a sure pitch is taken, and the one of digits
    // stays 0.
    letters = std::max(0, find_pitch(state, ring, PitchPairs::all));
  }
  group.digit_pitch = digits;
  group.letter_pitch = letters;
}

}  // namespace

void detect_pitch_all_groups(FCON_STATE& state) {
  // Entry 0 stands for letters without a group. `group_letters` must reach as far as `groups`.
  for (int group = 1; group < std::ssize(state.groups); ++group)
    detect_group_pitch(state, state.group_letters[group], state.groups[group]);
}

}  // namespace tevk
