/*
 * Gives the words of a line their own size records. Members that tell nothing of the size are
 * marked first, because the scoring reads that mark. Then sizes of the line, region and page are
 * copied as candidates, and the line is cut into runs that are scored against each of them.
 * Neighbouring runs form a stretch as long as one candidate suits them all. The stretch gets one
 * candidate, which is fitted to the letters of each word and completed from the surrounding sizes
 * where samples are short. Without candidates the line gets no records.
 */
#include "engine/blocking/sizes/word_size_choice.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kScoreMargin = 5;  // candidates that stay less behind are as good

double height_of(const COMPONENT_INFO& info) { return info.box.bottom - info.bottom_offset - info.box.top; }
bool fits_x(double height, const TEXT_SIZE& size) {
  return approximately_equal_double(height, size.x_height, 1 + kXHeightSpread);
}
bool fits_cap(double height, const TEXT_SIZE& size) {
  return approximately_equal_double(height, size.cap_height, 1 + kCapHeightSpread);
}

/// Only small and tall letters, and what isn't known, tell of the size.
bool tells_size(const COMPONENT_INFO& info) {
  return info.height_class == HeightClass::unknown || info.height_class == HeightClass::x_height ||
         info.height_class == HeightClass::tall;
}

void leave_out_others(const DLIST<COMPONENT_INFO>& infos, int min_height) {
  constexpr std::u16string_view kBrackets = u"(){}[]";
  for (COMPONENT_INFO* info : infos) {
    // A member without a group gets the code 0, which isn't among the brackets, so only its height
    // and class decide.
    const char16_t code = info->group ? first_code(*info->group) : u'\0';
    const bool is_dot = info->group && info->group->flags.has(GroupFlag::row_repeat);
    if (min_height >= height_of(*info) || is_dot || !tells_size(*info) || kBrackets.find(code) != kBrackets.npos) {
      info->height_class = HeightClass::left_out;
    }
  }
}

int score(const COMPONENT_INFO& info, const TEXT_SIZE& size) {
  // One letter whose class is sure outweighs three others.
  const int weight = info.sure_height_class == info.height_class ? kLetterWeight : 1;
  const double height = height_of(info);
  switch (info.height_class) {
    case HeightClass::x_height:
      return fits_x(height, size) ? weight : -weight;
    case HeightClass::tall:
      return fits_cap(height, size) ? weight : -weight;
    case HeightClass::unknown:
      if (fits_cap(height, size) || fits_x(height, size)) return 1;
      // Only a member that is too tall speaks against the size: with a cap height of 27, one above
      // 31.05. A lower one stays neutral.
      return height > (1 + kCapHeightSpread) * size.cap_height ? -1 : 0;
    default:
      return 0;
  }
}

/// The mean height of sure letters that none of the sizes explains.
void add_unexplained_size(const DLIST<COMPONENT_INFO>& infos, const TEXT_SIZE& reference, DLIST<TEXT_SIZE>& sizes) {
  double x_sum = 0, cap_sum = 0;
  int x_count = 0, cap_count = 0;
  const auto is_explained = [&](auto fits, double height) {
    for (const TEXT_SIZE* size : sizes) {
      if (fits(height, *size)) return true;
    }
    return false;
  };
  for (const COMPONENT_INFO* info : infos) {
    const double height = height_of(*info);
    if (info->sure_height_class == HeightClass::x_height && !is_explained(fits_x, height)) {
      x_sum += height;
      ++x_count;
    } else if (info->sure_height_class == HeightClass::tall && !is_explained(fits_cap, height)) {
      cap_sum += height;
      ++cap_count;
    }
  }
  if (x_count == 0 && cap_count == 0) return;
  TEXT_SIZE size = reference;
  // The class with more samples decides and the other height is left empty, so the division is
  // never by zero. The rest, such as the descender, comes from the reference.
  const bool by_x = x_count >= cap_count;
  size.x_height = by_x ? x_sum / x_count : 0;
  size.x_count = by_x ? x_count : 0;
  size.cap_height = by_x ? 0 : cap_sum / cap_count;
  size.cap_count = by_x ? 0 : cap_count;
  add_text_size(size, sizes);
}

/// The sizes that the words of a line may have.
class SizeCandidates {
 public:
  SizeCandidates(const BK_LINE& line, const WordSizeSource& source) {
    const auto [line_sizes, region_sizes, page_sizes] = source.chain;
    const bool is_long = line.infos.size() >= kLongLine;
    // The nearest level with enough text gives the seed. It goes in first, so that later sizes
    // close to it can merge into it.
    const TEXT_SIZE* seed = (is_long                             ? line_sizes
                             : source.lines.size() >= kManyLines ? region_sizes
                                                                 : page_sizes)
                                ->front();
    if (seed) add_text_size(*seed, sizes_);
    if (const TEXT_SIZE* own = line_sizes->front()) add_text_size(*own, sizes_);
    for (const TEXT_SIZE* size : *region_sizes) add_text_size(*size, sizes_);
    if (const TEXT_SIZE* size = page_sizes->front()) add_text_size(*size, sizes_);
    if (sizes_.empty()) return;

    reference_ = closest_to(seed ? *seed : *sizes_.front());
    // This record has one height only, so it can merge into a candidate but can't join two and
    // delete one; reference_ stays valid. The pointers in all are taken after this last addition
    // for the same reason.
    add_unexplained_size(line.infos, *reference_, sizes_);
    for (TEXT_SIZE* size : sizes_) all.push_back(size);
    reference = static_cast<int>(std::ranges::find(all, reference_) - all.begin());
  }

  std::vector<TEXT_SIZE*> all;
  int reference = 0;  // the one that is taken unless another fits clearly better

 private:
  TEXT_SIZE* closest_to(const TEXT_SIZE& seed) const {
    TEXT_SIZE* size = seed.x_count != 0 ? closest_text_size(&sizes_, SizeValue::x_height, seed.x_height) : nullptr;
    if (!size) size = closest_text_size(&sizes_, SizeValue::cap_height, seed.cap_height);
    return size ? size : sizes_.front();
  }

  OwnedTextSizes sizes_;
  TEXT_SIZE* reference_ = nullptr;
};

using Members = std::vector<COMPONENT_INFO*>;
// Half open, unlike the inclusive members in a TEXT_SIZE. The iterators point into members_, which
// must not change once it is filled.
struct MemberRun {
  Members::const_iterator begin;
  Members::const_iterator end;
};

/// Mean of a height of the candidate and of the letters that have it.
struct HeightMean {
  // The candidate's own height is the first sample, so the count is never 0: a candidate of 20
  // with letters of 21 and 22 gives 21.
  explicit HeightMean(double height) { add(height); }
  void add(double height) {
    sum += height;
    squares += height * height;
    ++count;
  }
  double sum = 0;
  double squares = 0;
  int count = 0;
};

/// Fits the candidate to the letters of a word.
TEXT_SIZE fit_to_word(const TEXT_SIZE& candidate, const MemberRun& word) {
  HeightMean small(candidate.x_height), tall(candidate.cap_height);
  bool has_taller = false;
  for (auto at = word.begin; at != word.end; ++at) {
    if (!tells_size(**at)) continue;
    const double height = height_of(**at);
    const double below_cap = candidate.cap_height - height, above_x = height - candidate.x_height;
    // A letter can only join the nearer height: with 20 and 27, a letter of 21 is 1 above the one
    // and 6 below the other, so it is a small one.
    if (below_cap > above_x && fits_x(height, candidate)) small.add(height);
    if (above_x > below_cap && fits_cap(height, candidate)) {
      tall.add(height);
    } else {
      has_taller |= height > candidate.cap_height;
    }
  }

  double x_height = small.sum / small.count, cap_height = tall.sum / tall.count;
  // Means of 20 and 23 are too close, as 1.19 * 20 is 23.8. Either the x-height then becomes 23 /
  // 1.35, about 17, or the cap height becomes 27.
  const bool is_too_low = x_height * kLeastCapToX > cap_height;
  // A tall count of 1 is the candidate alone, with no letter to back it. On a tie, a letter above
  // the cap height that doesn't fit it tips the choice to the x-height.
  const bool trusts_capitals =
      tall.count != 1 && small.count <= tall.count && (small.count != tall.count || !has_taller);
  if (is_too_low && trusts_capitals) {
    x_height = cap_height / kCapToX;
  } else if (is_too_low) {
    cap_height = x_height * kCapToX;
    const double squares = cap_height * cap_height * tall.count;
    // The cap height has been raised, so the sum of squares must be lifted above the count times
    // its square.
    if (squares >= tall.squares) tall.squares = squares + 1;
  }
  TEXT_SIZE size = candidate;
  size.x_height = x_height;
  size.cap_height = cap_height;
  // The counts stay those of the candidate, so the squares are scaled to them: 400 and 441 average
  // 420.5, which makes 4206 for 10 samples.
  size.x_sum_sq = size.x_count * small.squares / small.count + 1;
  size.cap_sum_sq = size.cap_count * tall.squares / tall.count + 1;
  return size;
}

// Fills in the height but not its count, so add_word still finds it short of samples. It has to
// run before the fitting, which needs both heights.
void complete_from_itself(TEXT_SIZE& size) {
  if (size.x_count == 0) {
    size.x_height = size.cap_height / kCapToX;
  } else if (size.cap_count == 0) {
    size.cap_height = kCapToX * size.x_height;
  }
}

/// Walks along a line. Stretches that the same sizes fit get one of them.
class SizeChoice {
 public:
  SizeChoice(BK_LINE& line, const WordSizeSource& source) : line_(line), source_(source), candidates_(line, source) {
    for (COMPONENT_INFO* info : line.infos) members_.push_back(info);
  }

  void run() {
    if (candidates_.all.empty()) return;
    auto begin = members_.cbegin();
    Scores sums, next;
    for (auto at = begin; at != members_.cend();) {
      const auto end = run_end(at);
      const Scores scores = at == begin ? score_run({at, end}) : next;
      if (at == begin) {
        sums.assign(scores.size(), 0);
        alive_.assign(scores.size(), true);
      }
      // With a best score of 12 the limit is 7: a score of 8 keeps a candidate alive, 7 rules it
      // out for this stretch.
      const int least = std::ranges::max(scores) - kScoreMargin;
      for (std::size_t i = 0; i < scores.size(); ++i) {
        sums[i] += scores[i];
        alive_[i] = alive_[i] && scores[i] > least;
      }
      // The next run is scored ahead to see whether the stretch can go on. If not, that run opens
      // a new stretch with fresh sums and all candidates alive again.
      if (end != members_.cend()) next = score_run({end, run_end(end)});
      if (end == members_.cend() || !any_alive_fits(next)) {
        finish({begin, end}, sums);
        begin = end;
      }
      at = end;
    }
  }

 private:
  using Scores = std::vector<int>;  // of the candidates

  /// Runs end with their word, and at wide gaps.
  Members::const_iterator run_end(Members::const_iterator at) const {
    constexpr double kWidestGap = 2;  // x-heights
    const double widest = kWidestGap * candidates_.all[candidates_.reference]->x_height;
    const auto next = std::adjacent_find(at, members_.cend(), [&](const COMPONENT_INFO* a, const COMPONENT_INFO* b) {
      return a->word != b->word || b->box.left - a->box.right >= widest;
    });
    // adjacent_find stops at the last member before the break; one further is the end of the run,
    // so each run has at least one member.
    return next == members_.cend() ? next : next + 1;
  }

  Scores score_run(const MemberRun& run) const {
    Scores scores;
    for (const TEXT_SIZE* size : candidates_.all) {
      int& sum = scores.emplace_back(0);
      for (auto at = run.begin; at != run.end; ++at) sum += score(**at, *size);
    }
    return scores;
  }

  bool any_alive_fits(const Scores& scores) const {
    const int least = std::ranges::max(scores) - kScoreMargin;
    for (std::size_t i = 0; i < scores.size(); ++i) {
      if (alive_[i] && scores[i] > least) return true;
    }
    return false;
  }

  void finish(const MemberRun& stretch, const Scores& sums) {
    const auto best = std::ranges::max_element(sums);
    // The reference wins unless it is more than 5 behind: against a best sum of 20 it still wins
    // with 15.
    const bool is_usual = sums[candidates_.reference] >= *best - kScoreMargin;
    TEXT_SIZE& size = *candidates_.all[is_usual ? candidates_.reference : best - sums.begin()];
    complete_from_itself(size);
    // A wide gap may end a stretch inside a word, and then each part of the word gets its own
    // record.
    for (auto at = stretch.begin; at != stretch.end;) {
      const auto end =
          std::find_if(at, stretch.end, [&](const COMPONENT_INFO* info) { return info->word != (*at)->word; });
      add_word(size, {at, end});
      at = end;
    }
  }

  void add_word(const TEXT_SIZE& size, const MemberRun& word) {
    auto* fitted = new TEXT_SIZE(fit_to_word(size, word));
    line_.word_sizes.append_at_end(fitted);
    fitted->first_member = *word.begin;
    fitted->last_member = *(word.end - 1);
    fitted->word = (*word.begin)->word;
    if (text_size_has_heights(*fitted)) return;
    complete_text_size(*fitted, source_.chain, source_.lines, source_.regions);
  }

  BK_LINE& line_;
  const WordSizeSource& source_;
  const SizeCandidates candidates_;
  Members members_;
  std::vector<bool> alive_;  // candidates that have fitted every run of the stretch
};

}  // namespace

void choose_word_sizes(BK_LINE& line, const WordSizeSource& source) {
  leave_out_others(line.infos, source.min_height);
  SizeChoice(line, source).run();
}

}  // namespace tevk
