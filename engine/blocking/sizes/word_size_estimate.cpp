/*
 * Finds a text size for the words of a line and appends one record per word to the line's
 * word_sizes. Both entry points cut the line at spaces and refill one set of histograms for word
 * after word. One estimates a size from the word alone and lets it compete, by score, with the
 * sizes known around it; the other shifts the line's size to nearby peaks. Sizes newly estimated
 * go back into the line's and region's lists, so the order of words can matter.
 */
#include "engine/blocking/sizes/word_size_estimate.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/sizes/height_histograms.h"
#include "engine/blocking/sizes/word_sizes.h"
#include "engine/model/regions/region.h"
#include "host/base/log.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

using Members = std::vector<COMPONENT_INFO*>;

// The walk stops at the first group with a space, at the target or behind the last group. Two
// members of one group are never apart, and a space kind on the target itself doesn't count.
bool has_space_between(const POLY_REGN& region, const CHAR_GROUP* from, const CHAR_GROUP* to) {
  while (from && from != to && from->space_kind == BreakKind::none) from = region.groups.next_of(from);
  return from != to;
}

/// The members of a line from space to space, without those that no word is known of.
std::vector<Members> members_by_word(const POLY_REGN& region, const BK_LINE& line) {
  std::vector<Members> words;
  for (COMPONENT_INFO* info : line.infos) {
    if (!info->word) continue;
    // The break depends on spaces, not on info->word. A list is made just before its first member
    // goes in, so none is empty, as add_word requires.
    if (words.empty() || has_space_between(region, words.back().back()->group, info->group)) words.emplace_back();
    words.back().push_back(info);
  }
  return words;
}

/// Whether letters that aren't known for sure tell their heights too, only less so.
enum class DoubtfulLetters { left_out, weighed };

// One instance serves a whole line: its ranges are set once to hold the greatest height and depth
// of the members. What measure() returns is overwritten by the next call.
class WordHeights {
 public:
  WordHeights(const BK_LINE& line, DoubtfulLetters doubtful) : weighs_doubtful_(doubtful == DoubtfulLetters::weighed) {
    int largest = 0;
    for (const COMPONENT_INFO* info : line.infos) {
      largest = std::max({largest, height_above_baseline(*info), depth_below_baseline(*info)});
    }
    heights_.set_ranges(0, largest);
  }

  const HEIGHT_HISTOGRAMS& measure(const Members& word, int min_height) {
    heights_.clear();
    for (const COMPONENT_INFO* info : word) {
      if (const int weight = depth_weight(*info)) heights_.depths.add(depth_below_baseline(*info), weight);
      const int height = height_above_baseline(*info);
      if (height > min_height && !info->group->flags.has(GroupFlag::row_repeat)) add_height(*info, height);
    }
    return heights_;
  }

 private:
  void add_height(const COMPONENT_INFO& info, int height) {
    // With doubtful letters left out, a sure x or tall letter counts 1 and members of whatever
    // class go into all. With them weighed, a class that is also the sure one counts
    // kLetterWeight, another 1, and low and between letters stay out of all.
    const HeightClass letter = weighs_doubtful_ ? info.height_class : info.sure_height_class;
    const int weight = weighs_doubtful_ && info.sure_height_class == letter ? kLetterWeight : 1;
    if (letter == HeightClass::x_height) heights_.x.add(height, weight);
    if (letter == HeightClass::tall) heights_.tall.add(height, weight);
    const bool has_other_height = letter == HeightClass::low || letter == HeightClass::between;
    if (!weighs_doubtful_ || !has_other_height) heights_.all.add(height);
  }

  bool weighs_doubtful_;
  HEIGHT_HISTOGRAMS heights_;
};

struct Window {
  int from;
  int to;
};
Window window_around(int centre, const HISTOGRAM& heights) {
  return {std::max(trunc_plus_half((1 - kXHeightSpread) * centre), heights.lowest()),
          std::min(trunc_plus_half((1 + kXHeightSpread) * centre), heights.highest())};
}

/// How well a size explains the heights of a word: letters of the wrong height count against it.
int text_size_fit_score(const HEIGHT_HISTOGRAMS& heights, const TEXT_SIZE& size) {
  // The names bind by position, so they must follow the order of the fields in HEIGHT_HISTOGRAMS.
  // Gaps and depths don't affect the score.
  const auto& [gaps, tall, x, depths, all] = heights;
  const int lowest = all.lowest(), highest = all.highest();
  int right = 0, members = 0, wrong = 0, very_wrong = 0;
  if (size.x_count != 0) {
    const auto [from, to] = window_around(static_cast<int>(size.x_height), all);
    right += 2 * x.range_count(from, to);
    members += 2 * all.range_count(from, to);
    very_wrong += tall.range_count(from, to) + x.range_count(lowest, from - 1);
    wrong += tall.range_count(lowest, from - 1);
    if (size.cap_count == 0) {
      const int too_high = static_cast<int>(dblmuldbl(to, kLargestCapToX));
      very_wrong += x.range_count(too_high, highest);
      wrong += tall.range_count(too_high, highest);
    }
  }
  if (size.cap_count != 0) {
    const auto [from, to] = window_around(static_cast<int>(size.cap_height), all);
    right += tall.range_count(from, to);
    members += all.range_count(from, to);
    wrong += x.range_count(from, to) + tall.range_count(static_cast<int>((1 + kXHeightSpread) * to) + 1, highest);
    very_wrong += x.range_count(to + 1, highest);
    if (size.x_count == 0) {
      const int too_low = static_cast<int>(from / kLargestCapToX);
      very_wrong += x.range_count(lowest, too_low);
      wrong += tall.range_count(lowest, too_low);
    }
  }
  // Say four small letters and a tall one, counted once each, lie in the window of a size without
  // capitals: right is 8, members 10, very_wrong 1, so by_letters is 8 - 2 * kLetterWeight. Mode 0
  // multiplies by the weight here, because its histograms count known letters once; mode 2 has put
  // the weight into them already.
  const int by_letters = right - kLetterWeight * (wrong + 2 * very_wrong);
  return (word_size_mode == 0 ? kLetterWeight : 1) * by_letters + members;
}

/// Moves the x-height to the peak beside it.
void refine_x_window(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size) {
  const int centre = trunc_plus_half(size.x_height);
  const auto [from, to] = window_around(centre, heights.all);
  HISTOGRAM nearby(from, to);
  for (int height = from; height <= to; ++height) {
    const int members = heights.all.count(height) + kLetterWeight * heights.x.count(height);
    // Heights near the centre weigh more: in a window of 18 to 22 around 20, a member counts 4 at
    // 20 and 2 at 22. The x_count taken from this is a sum of weights, not a number of letters.
    nearby.add(height, members * (to - from - std::abs(height - centre)));
  }
  if (nearby.total_count() < 1) return;
  size.x_height = nearby.modian();
  size.x_count = nearby.total_count();
}

/// The first peak, from the main one up, that is a cap height beside the x-height.
std::optional<int> cap_peak(const HISTOGRAM& heights, double x_height) {
  if (heights.total_count() == 0) return std::nullopt;
  for (int peak = heights.modian(); peak != HISTOGRAM::kNoMode; peak = heights.next_mode(peak)) {
    if (peak >= kLeastCapToX * x_height && peak <= kLargestCapToX * x_height) return peak;
  }
  return std::nullopt;
}

// Runs after refine_x_window, since the moved x-height decides which peaks qualify. Without a
// fitting peak the old cap height stays, but its count is still taken anew.
void refine_cap_window(const HEIGHT_HISTOGRAMS& heights, TEXT_SIZE& size) {
  std::optional<int> peak = cap_peak(heights.tall, size.x_height);
  if (!peak) peak = cap_peak(heights.all, size.x_height);
  if (peak) size.cap_height = *peak;
  const auto [from, to] = window_around(trunc_plus_half(size.cap_height), heights.all);
  size.cap_count = kLetterWeight * heights.tall.range_count(from, to) + heights.all.range_count(from, to);
}

// A missing size scores low enough to lose to a real one; the halving leaves room to add or
// subtract kLetterWeight without overflow.
struct ScoredSize {
  const TEXT_SIZE* size = nullptr;
  int score = INT_MIN / 2;
};

/// The size around a line that explains the heights best. Those of the line and of what it is a part of come first.
ScoredSize best_known_size(const HEIGHT_HISTOGRAMS& heights, const BK_LINE& line, const WordSizeSource& source) {
  const auto score = [&heights](const TEXT_SIZE* size) {
    return size ? ScoredSize{size, text_size_fit_score(heights, *size)} : ScoredSize{};
  };
  const auto [line_sizes, region_sizes, page_sizes] = source.chain;
  ScoredSize best = score(line_sizes->front());
  const bool is_long = line.member_count >= kLongLine;
  const ScoredSize usual =
      is_long ? best : score((source.lines.size() >= kManyLines ? region_sizes : page_sizes)->front());
  // The usual size gets a bonus, and others must win by more than the same amount again. If it
  // leads with 10, another needs more than 10 + 2 * kLetterWeight.
  if (usual.score + kLetterWeight > best.score) best = {usual.size, usual.score + kLetterWeight};
  for (const DLIST<TEXT_SIZE>* sizes : {region_sizes, page_sizes}) {
    for (const TEXT_SIZE* size : *sizes) {
      if (const ScoredSize other = score(size); other.score - kLetterWeight > best.score) best = other;
    }
  }
  return best;
}

void add_word(const TEXT_SIZE& size, const Members& word, BK_LINE& line) {
  auto* added = new TEXT_SIZE(size);
  added->first_member = word.front();
  added->last_member = word.back();
  added->word = word.front()->word;
  line.word_sizes.append_at_end(added);
}

}  // namespace

void estimate_word_sizes(const POLY_REGN& region, BK_LINE& line, const WordSizeSource& source) {
  const bool refines = word_size_mode == 2;
  WordHeights measured(line, refines ? DoubtfulLetters::weighed : DoubtfulLetters::left_out);
  for (const Members& word : members_by_word(region, line)) {
    const HEIGHT_HISTOGRAMS& heights = measured.measure(word, source.min_height);
    TEXT_SIZE size;
    estimate_text_size(heights, size);
    const int own_score = text_size_fit_score(heights, size);
    const ScoredSize known = best_known_size(heights, line, source);
    if (known.score < 0 && own_score < 0) global_log.trace_point();
    // The word's own size has to beat the known one by at least kLetterWeight, or the known one is
    // taken.
    const bool is_known = known.size && known.score > own_score - kLetterWeight;
    if (is_known) size = *known.size;
    // Missing heights are filled in before refining, because the windows used there are centred on
    // them.
    if (!text_size_has_heights(size)) complete_text_size(size, source.chain, source.lines, source.regions);
    if (refines) {
      refine_x_window(heights, size);
      refine_cap_window(heights, size);
    }
    if (!is_known) {
      add_text_size(size, *source.chain[0]);
      add_text_size(size, *source.chain[1]);
    }
    add_word(size, word, line);
  }
}

void refine_word_sizes(const POLY_REGN& region, BK_LINE& line, int min_height) {
  const TEXT_SIZE* line_size = line.line_sizes.front();
  // Words of a line without a size get no record, so apply_word_metrics leaves their rows as they
  // are.
  if (!line_size) return;
  WordHeights measured(line, DoubtfulLetters::weighed);
  for (const Members& word : members_by_word(region, line)) {
    const HEIGHT_HISTOGRAMS& heights = measured.measure(word, min_height);
    TEXT_SIZE size = *line_size;
    refine_x_window(heights, size);
    refine_cap_window(heights, size);
    add_word(size, word, line);
  }
}

}  // namespace tevk
