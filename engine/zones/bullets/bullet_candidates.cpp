/*
 * Collects the mark at the start of each line in the text regions and decides which of them are
 * bullets. A candidate passes a fixed chain of checks that compare its box with the read letters,
 * its neighbours and the zones; once it has a fault, later checks skip it. Survivors are grouped
 * by likeness, so that lone marks fall away and long lists agree on one letter. Candidates refer
 * to letters by index, so the text must not grow or shrink before those indices are used. A last
 * step picks the final list, or none when its marks collide.
 */
#include "engine/zones/bullets/bullet_candidates.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <limits>
#include <map>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/region.h"
#include "engine/params/zones.h"
#include "engine/zones/bullets/bullet_shapes.h"
#include "host/page/page.h"

namespace tevk {
namespace {

using Text = std::span<const LETTER>;
using Candidates = std::vector<BULLET_CANDIDATE>;

constexpr int kLettersLookedAt = 4;  // behind the first that lies on a mark
constexpr int kMostSpread = 6;       // pixels that marks of a long list may stand aside from each other
constexpr int kLongList = 5;         // marks that look alike
constexpr int kLeastDisc = 6;        // pixels: what is smaller is a full stop or dirt
constexpr int kLetterGap = 10;       // pixels between letters of one word, at most

// Shares of a mark's box that are ink.
constexpr float kOutlineFill = 0.501F;  // less is a ring, or a frame
constexpr float kThinFill = 0.6F;
constexpr float kDenseFill = 0.82F;   // more may stand near its text
constexpr float kSquareFill = 0.85F;  // more may touch it

/// The result by which a group was read, or else its first.
const CHAR_RESULT* reading_of(const CHAR_GROUP& group) {
  // The flag decides, wherever the result stands in the list; without it the list's order does.
  for (const CHAR_RESULT* result : group.starting_results) {
    if (result->flags.has(ResultFlag::chosen_before)) return result;
  }
  return group.starting_results.front();
}

// Walks along the chosen results: each step jumps to the result's end group, so groups inside a
// joined reading are passed over.
void collect_line_starts(const POLY_REGN& region, Candidates& candidates) {
  const CHAR_GROUP* previous = nullptr;
  for (const CHAR_GROUP* group = region.groups.front(); group;) {
    const CHAR_RESULT* result = reading_of(*group);
    if (!result) return;
    // A line starts at the first group, at one that lies wholly below its predecessor, or at one
    // flagged as marker. Without the flag, a group that still overlaps the previous one in height
    // counts as the same line.
    if (!previous || previous->box.bottom < group->box.top || group->flags.has(GroupFlag::marker)) {
      BULLET_CANDIDATE candidate;
      candidate.group = group;
      candidate.box = result->box;
      // Each candidate starts as a kind of its own; group_alike may replace this by the number of
      // an earlier one.
      candidate.alike = static_cast<int>(candidates.size());
      candidates.push_back(candidate);
    }
    previous = group;
    group = result->end_group;
  }
}

/// Finds letters by where they stand.
class LetterRows {
 public:
  explicit LetterRows(Text text) : text_(text) {
    // A letter is entered in each band of 64 pixels that it reaches: one from 60 to 130 goes into
    // bands 0, 1 and 2. Going through the text in order keeps the indices in a band rising.
    for (int i = 0; i < std::ssize(text); ++i) {
      if (text[i].is_space()) continue;
      const std::size_t last = text[i].bottom() / kRowHeight;
      if (rows_.size() <= last) rows_.resize(last + 1);
      for (std::size_t row = text[i].top / kRowHeight; row <= last; ++row) rows_[row].push_back(i);
    }
  }

  /// The first one that lies on a box; behind the text when there is none.
  int first_on(const I2BOX& box) const {
    int first = static_cast<int>(text_.size());
    const int end = std::min(box.bottom / kRowHeight + 1, static_cast<int>(rows_.size()));
    for (int row = std::max(box.top / kRowHeight, 0); row < end; ++row) {
      for (const int i : rows_[row]) {
        // Indices rise within a band, so nothing further on can beat the first one found so far.
        if (i >= first) break;
        if (lies_on(text_[i], box)) first = i;
      }
    }
    return first;
  }

  static bool lies_on(const LETTER& letter, const I2BOX& box) {
    const I2BOX own = letter.box();
    return !letter.is_space() && own.h_overlap(box) >= 1 && own.v_overlap(box) >= 1;
  }

 private:
  static constexpr int kRowHeight = 64;  // pixels

  Text text_;
  std::vector<std::vector<int>> rows_;  // the letters that reach into each, in their order
};

/// Judges marks by themselves and by the letters around them.
class BulletJudge {
 public:
  BulletJudge(const CPage& page, Text text, const BulletMeasures& measures)
      : page_(page), text_(text), rows_(text), size_(measures) {}

  void judge(Candidates& candidates) {
    // The order matters: find_letters fills the indices that the rest reads, revive_read_bullet
    // can only lift faults set before it, and find_text_beside makes sure that first_letter and
    // the letter behind it exist before the later checks index the text.
    for (BULLET_CANDIDATE& each : candidates) each.fault = find_letters(each);
    for (int i = 0; i < std::ssize(text_); ++i) revive_read_bullet(i, candidates);
    for (BULLET_CANDIDATE& each : candidates) apply(each, &BulletJudge::check_size);
    for (BULLET_CANDIDATE& each : candidates) apply(each, &BulletJudge::find_text_beside);
    for (BULLET_CANDIDATE& each : candidates) apply(each, &BulletJudge::check_place);
    // Neighbours in the list that claim the same letter are both refused. If the second already
    // had a fault, it is overwritten.
    for (size_t i = 0; i + 1 < candidates.size(); ++i) {
      if (!candidates[i].may_be_bullet() || candidates[i].first_letter != candidates[i + 1].first_letter) continue;
      candidates[i].fault = BulletFault::shares_letter_with_next;
      candidates[i + 1].fault = BulletFault::shares_letter_with_previous;
    }
    for (BULLET_CANDIDATE& each : candidates) apply(each, &BulletJudge::check_ink);
    for (BULLET_CANDIDATE& each : candidates) apply(each, &BulletJudge::check_codes);
  }

 private:
  // Skipping faulty candidates keeps their fault and spares the check from using indices that may
  // still be -1.
  void apply(BULLET_CANDIDATE& candidate, BulletFault (BulletJudge::*check)(BULLET_CANDIDATE&) const) const {
    if (candidate.may_be_bullet()) candidate.fault = (this->*check)(candidate);
  }

  BulletFault find_letters(BULLET_CANDIDATE& candidate) const {
    const auto shape = bullet_shape_class(candidate.box, size_.x_tolerance, size_.y_tolerance);
    if (!shape) return BulletFault::no_shape;
    candidate.shape_class = *shape;
    const int first = rows_.first_on(candidate.box);
    // Without a letter on the box, first is the text's size, so the loop doesn't run and
    // letter_count stays 0.
    const int end = std::min(first + 1 + kLettersLookedAt, static_cast<int>(text_.size()));
    for (int i = first; i < end; ++i) {
      // The first hit goes to first_letter and later ones overwrite last_letter, which therefore
      // stays -1 for a single letter.
      if (!LetterRows::lies_on(text_[i], candidate.box)) continue;
      (candidate.letter_count++ == 0 ? candidate.first_letter : candidate.last_letter) = i;
    }
    if (candidate.first_letter >= 0) candidate.next_letter = next_on_line(text_, candidate.first_letter);
    // The triangle's proportions alone prove little, so this class must also have been read as one
    // letter, and as that very sign.
    if (*shape != kTriangleShape) return BulletFault::none;
    if (candidate.letter_count != 1) return BulletFault::not_one_letter;
    return text_[candidate.first_letter].code == u'\u25BA' ? BulletFault::none : BulletFault::other_than_triangle;
  }

  /// What was read as a bullet counts in the shape of its letter.
  void revive_read_bullet(int letter, Candidates& candidates) const {
    const LETTER& read = text_[letter];
    if (!is_bullet_sign(read.code) || !read.ends.has(LetterEnd::Word) || !is_line_start(text_, letter)) return;
    const I2BOX box = read.box();
    for (BULLET_CANDIDATE& each : candidates) {
      // Only rejected candidates change, and only where the letter starts at the same corner. The
      // letter's box replaces the mark's, so check_size measures the letter afterwards. The
      // triangle rule of find_letters isn't applied again.
      if (each.may_be_bullet() || each.box.top_left() != box.top_left() || !each.box.overlaps(box)) continue;
      const auto shape = bullet_shape_class(box, size_.x_tolerance, size_.y_tolerance);
      if (!shape) continue;
      each.shape_class = *shape;
      each.box = box;
      each.letter_count = 1;
      each.first_letter = letter;
      each.last_letter = -1;
      each.next_letter = next_on_line(text_, letter);
      each.fault = BulletFault::none;
    }
  }

  BulletFault check_size(BULLET_CANDIDATE& candidate) const {
    const int width = candidate.box.width(), height = candidate.box.height();
    // At 300 dpi both minimums are 8 pixels. Dashes are low by nature and pass whatever their
    // size.
    if (width >= size_.min_width && height >= size_.min_height) return BulletFault::none;
    if (candidate.shape_class == kFlatShape) return BulletFault::none;
    const bool is_small_disc = std::min(width, height) >= kLeastDisc && candidate.shape_class == kRoundShape;
    // A small disc that was read must end above the bottom of its letter, which a full stop
    // filling its letter's box doesn't. An unread one must be square to within a pixel.
    const bool is_sound =
        (candidate.letter_count == 1 && candidate.box.bottom < text_[candidate.first_letter].bottom()) ||
        (candidate.letter_count == 0 && std::abs(width - height) < 2);
    return is_small_disc && is_sound ? BulletFault::none : BulletFault::too_small;
  }

  /// A mark that wasn't read belongs to the nearest text on its right.
  BulletFault find_text_beside(BULLET_CANDIDATE& candidate) const {
    if (candidate.letter_count == 0) {
      const I2BOX& box = candidate.box;
      // Nearly half an inch aside, and some room for letters of another height.
      constexpr int kRoom = 3200;  // square pixels
      // At 300 dpi the limit is 10000 + 3200 = 13200. A letter with the mark's top and bottom may
      // then start 162 pixels right of the mark's left edge, as 162 * 162 / 2 = 13122, but not
      // 163.
      int64_t least = int64_t{size_.x_resolution} * size_.x_resolution / 9 + kRoom;
      int nearest = -1;
      for (int i = 0; i < std::ssize(text_); ++i) {
        const LETTER& letter = text_[i];
        if (letter.is_space() || letter.left <= box.right) continue;
        const int64_t dx = letter.left - box.left, top = letter.top - box.top, bottom = letter.bottom() - box.bottom;
        // Height differences weigh double unless the letter reaches at least as far up and down as
        // the mark, as text on the same line usually does.
        const int weight = top <= 0 && bottom >= 0 ? 1 : 2;
        const int64_t distance = dx * dx / 2 + 2 * (top * top + bottom * bottom) * weight;
        if (distance >= least) continue;
        least = distance;
        nearest = i;
      }
      if (nearest < 0) return BulletFault::far_from_text;
      // Differences in height can make a word's second letter the nearest. One step back reaches
      // the letter before it, but no further.
      if (nearest > 0 && begins_word(text_[nearest - 1], text_[nearest], box)) --nearest;
      candidate.first_letter = nearest;
      candidate.gap = text_[nearest].left - box.right;
    }
    // Demands one more letter behind first_letter, so a mark beside the very last letter of the
    // text is refused too.
    const bool has_text = candidate.first_letter >= 0 && candidate.first_letter + 1 < std::ssize(text_);
    return has_text ? BulletFault::none : BulletFault::no_text_after;
  }

  static bool begins_word(const LETTER& before, const LETTER& letter, const I2BOX& mark) {
    return !before.is_space() && before.left > mark.right && !before.ends.has(LetterEnd::Word) &&
           before.right() <= letter.left && letter.left - before.right() < kLetterGap;
  }

  BulletFault check_place(BULLET_CANDIDATE& candidate) const {
    const int first = candidate.first_letter;
    const bool is_first = first == 0;
    if (candidate.letter_count == 1) {
      if (!is_line_start(text_, first)) return BulletFault::inside_line;
      if (text_[first].is_line_end()) return is_first ? BulletFault::first_letter_ends_line : BulletFault::inside_line;
      // Measured from whichever reaches further right, the mark or its letter. Without a next
      // letter the gap stays 0, which check_ink treats as touching.
      if (candidate.next_letter >= 0) {
        candidate.gap = text_[candidate.next_letter].left - std::max<int>(candidate.box.right, text_[first].right());
      }
    } else if (candidate.letter_count > 1) {
      const LETTER& last = text_[candidate.last_letter];
      if (is_first && last.is_line_end()) return BulletFault::first_word_ends_line;
      // Several letters must form a whole word at the line's start. For the text's first letter
      // only the line end is tested, above.
      if (!is_first && (!is_line_start(text_, first) || last.is_line_end() || !last.ends.has(LetterEnd::Word))) {
        return BulletFault::letters_inside_line;
      }
      const int next = next_on_line(text_, candidate.last_letter);
      if (next >= 0) candidate.gap = text_[next].left - candidate.box.right;
    }
    return BulletFault::none;
  }

  /// Solid marks may stand close to their text, others need a gap.
  BulletFault check_ink(BULLET_CANDIDATE& candidate) const {
    const I2BOX& box = candidate.group->box;
    const int area = box.width() * box.height();
    // The ink is measured on the group, so the area comes from the group's box and not from the
    // candidate's, which may be a letter's. An empty box gives 0.
    candidate.fill = area > 0 ? static_cast<float>(group_area(*candidate.group)) / static_cast<float>(area) : 0;
    const LETTER& first = text_[candidate.first_letter];
    const bool is_one = candidate.letter_count == 1;
    constexpr int kTouching = 3, kNearlyWide = 5;  // pixels
    // At 300 dpi wide_gap is 15: a mark with a fill of 0.7 needs a gap of 16 pixels, one with 0.83
    // needs 4, and one with 0.85 may touch its text.
    const bool is_clear = (candidate.gap > size_.wide_gap || candidate.fill >= kDenseFill) &&
                          (candidate.gap > kTouching || candidate.fill >= kSquareFill);
    // A single letter already read as a bullet gets by with less: at 300 dpi a gap of 11 pixels is
    // enough, however thin it is.
    const bool is_read = candidate.gap > size_.wide_gap - kNearlyWide && is_one && first.code == u'\u2022';
    if (!is_clear && !is_read) return BulletFault::thin_or_close;
    if (first.zone < page_.OCRZoneCount() && page_.OCRZone(first.zone).type == WT_TABLE) return BulletFault::in_table;
    if (candidate.box.top > first.baseline) return BulletFault::below_line;
    // What follows compares the mark with the letter behind it, which needs a mark read as one
    // letter and a neighbour on its line.
    if (!is_one || candidate.next_letter < 0) return BulletFault::none;
    const LETTER& next = text_[candidate.next_letter];
    if (next.code == u'=' || next.code == u'\u2022') return BulletFault::before_sign;
    // Before a full stop, only a clearly higher mark stays. With a full stop 4 pixels high, 7
    // pixels are enough (14 >= 12 and 7 >= 7), while 6 fail the second test.
    const bool is_higher = 2 * first.height >= 3 * next.height && first.height >= next.height + 3;
    return next.code == u'.' && !is_higher ? BulletFault::before_full_stop : BulletFault::none;
  }

  /// A dash that was read as an underscore, though it stands higher than the text beside it.
  bool is_raised_dash(const BULLET_CANDIDATE& candidate) const {
    const LETTER& mark = text_[candidate.first_letter];
    if (mark.code != u'_') return false;
    const LETTER* beside = nullptr;
    for (const LETTER& letter : text_) {
      // Only letters that span the mark's whole height count as beside it; the leftmost of them is
      // compared.
      const bool is_level = letter.top <= mark.top && mark.bottom() <= letter.bottom();
      if (letter.is_space() || !is_level || letter.left <= mark.right()) continue;
      if (!beside || letter.left < beside->left) beside = &letter;
    }
    // The dash must end at least a quarter of the letter's height above the baseline: 5 pixels for
    // a letter of 20. With no letter beside it, it remains an underscore.
    return beside && 4 * (beside->baseline - mark.bottom()) >= beside->height;
  }

  BulletFault check_codes(BULLET_CANDIDATE& candidate) const {
    // Unread marks go on even when solid, because the zone test at the end is meant for them.
    if (candidate.letter_count > 0 && candidate.is_solid()) return BulletFault::none;
    const LETTER& first = text_[candidate.first_letter];
    if (candidate.letter_count == 1 && is_not_bullet_code(first.code) && !is_raised_dash(candidate)) {
      return BulletFault::is_letter;
    }
    // A ring is read as a zero, but a zero is no ring.
    if (candidate.letter_count == 1 && first.code == u'0' && candidate.shape_class != kRoundShape) {
      return BulletFault::is_number;
    }
    // One digit or stroke at either end is enough, so a number such as 12 at the start of a line
    // is no bullet.
    if (candidate.letter_count > 1 &&
        (is_digit_or_stroke_code(first.code) || is_digit_or_stroke_code(text_[candidate.last_letter].code))) {
      return BulletFault::is_number;
    }
    // An unread mark has no zone of its own, so its box is tested against the zone of the text
    // beside it.
    const bool is_outside = candidate.letter_count == 0 && first.zone < page_.OCRZoneCount() &&
                            !page_.OCRZone(first.zone).RectInZone(to_rect(candidate.box));
    return is_outside ? BulletFault::outside_zone : BulletFault::none;
  }

  const CPage& page_;
  Text text_;
  const LetterRows rows_;
  const BulletMeasures& size_;
};

/// Whether two marks stand below each other and look alike. `spread` pixels more are allowed.
bool look_alike(const BULLET_CANDIDATE& a, const BULLET_CANDIDATE& b, int tolerance, int spread) {
  // With a tolerance of 3 the edges may differ by 6 pixels, and by 18 at the largest spread of 6.
  // Heights get no such extra.
  const int limit = 2 * (tolerance + spread);
  if (std::abs(a.box.left - b.box.left) > limit || std::abs(a.box.right - b.box.right) > limit) return false;
  if (std::abs(a.box.height() - b.box.height()) > 2 * tolerance) return false;
  // Squaring makes the sign irrelevant. Two dashes are alike whatever their fill.
  const double difference = a.fill - b.fill;
  return difference * difference < postprocess_bullets_similarity ||
         (a.shape_class == kFlatShape && b.shape_class == kFlatShape);
}

/// The marks of each kind, in their order.
std::vector<std::vector<BULLET_CANDIDATE*>> group_alike(Candidates& candidates, const BulletMeasures& size) {
  std::vector<unsigned> counts(candidates.size(), 1);
  // Each mark is compared with all later ones and passes on its own kind, so likeness can run
  // along a chain: if 1 is like 0 and 2 is like 1, all three are of kind 0. When several match,
  // the last one decides.
  for (size_t i = 0; i < candidates.size(); ++i) {
    if (!candidates[i].may_be_bullet()) continue;
    for (size_t j = i + 1; j < candidates.size(); ++j) {
      // The spread grows with the logarithm of the marks already found like this one: 0 for 1, 1
      // for 2, 2 for 4 and 6 from 64 on.
      const int spread = std::min(static_cast<int>(std::bit_width(counts[i])) - 1, kMostSpread);
      if (!candidates[j].may_be_bullet() || !look_alike(candidates[i], candidates[j], size.x_tolerance, spread))
        continue;
      candidates[j].alike = candidates[i].alike;
      ++counts[i];
    }
  }
  // The map orders kinds by number, and members keep the order of the candidates. The pointers
  // lead into the candidates, which must not be resized while the groups are used.
  std::map<int, std::vector<BULLET_CANDIDATE*>> kinds;
  for (BULLET_CANDIDATE& each : candidates) {
    if (each.may_be_bullet()) kinds[each.alike].push_back(&each);
  }
  std::vector<std::vector<BULLET_CANDIDATE*>> groups;
  for (auto& [first, members] : kinds) groups.push_back(std::move(members));
  return groups;
}

void drop_lone_marks(std::vector<BULLET_CANDIDATE*>& group) {
  BULLET_CANDIDATE& first = *group[0];
  // A single mark survives only if its group is flagged as marker and it is fairly full.
  if (group.size() == 1 && !(first.group->flags.has(GroupFlag::marker) && first.fill >= kThinFill)) {
    first.fault = BulletFault::alone;
  }
  if (group.size() != 2) return;
  constexpr int kMostApart = 6;  // heights
  BULLET_CANDIDATE& second = *group[1];
  // With a second mark 10 pixels high, up to 60 pixels may lie between the two. Pairs further
  // apart stay only if the first has enough ink; both share one fate.
  const bool is_near = std::abs(second.box.top - first.box.bottom) <= kMostApart * second.box.height();
  if (is_near || first.fill >= kOutlineFill) return;
  first.fault = BulletFault::first_of_distant_pair;
  second.fault = BulletFault::second_of_distant_pair;
}

/// Of many marks that look alike and were read as one letter, a single one read as another is a mistake.
void agree_on_letter(const std::vector<BULLET_CANDIDATE*>& group, std::span<LETTER> text) {
  constexpr std::size_t kFewestRead = 4;
  std::vector<LETTER*> first, second;
  for (const BULLET_CANDIDATE* each : group) {
    if (each->letter_count != 1) continue;
    LETTER& letter = text[each->first_letter];
    if (first.empty() || letter.code == first[0]->code) {
      first.push_back(&letter);
    } else if (second.empty() || letter.code == second[0]->code) {
      second.push_back(&letter);
    } else {
      // A third kind of letter leaves no clear majority, so nothing is changed.
      return;
    }
  }
  // At least four letters with exactly one dissenter means that three or more outvote it: four
  // bullets and one o become five bullets, while three against two stay as they are.
  if (first.size() + second.size() < kFewestRead || second.empty() || (first.size() > 1 && second.size() > 1)) return;
  if (second.size() == 1) {
    second[0]->code = first[0]->code;
  } else {
    first[0]->code = second[0]->code;
  }
}

}  // namespace

// Integer divisions give, at 300 dpi, tolerances of 3, minimums of 8 and a wide gap of 15. The
// floors take over at low resolution: at 100 dpi the tolerance would be 1 and becomes 2. The
// resolutions are declared first because the other members are computed from them.
BulletMeasures::BulletMeasures(const CImage& image)
    : x_resolution(image.x_resolution()),
      y_resolution(image.y_resolution()),
      x_tolerance(std::max(x_resolution / 100, 2)),
      y_tolerance(std::max(y_resolution / 100, 2)),
      min_width(std::max(2 * x_resolution / 75, 4)),
      min_height(std::max(2 * y_resolution / 75, 4)),
      wide_gap(x_resolution / 20) {}

int next_on_line(Text text, int letter) {
  for (int i = letter + 1; i < std::ssize(text) && !text[i - 1].is_line_end(); ++i) {
    // A space that ends the line means there is no more text on it.
    if (text[i].is_line_end() && text[i].is_space()) return -1;
    // Text that starts left of this letter's right edge isn't behind it, even if no line end was
    // set between them.
    if (text[i].left < text[letter].right()) return -1;
    if (!text[i].is_space()) return i;
  }
  return -1;
}

bool is_line_start(Text text, int letter) { return letter == 0 || text[letter - 1].is_line_end(); }

std::vector<BULLET_CANDIDATE> find_bullet_candidates(CPage& page, const ISLIST<POLY_REGN>& text_regions,
                                                     const BulletMeasures& measures) {
  Candidates candidates;
  for (const POLY_REGN* region : text_regions) collect_line_starts(*region, candidates);
  const std::span<LETTER> text = page.GetLetters().GetText();
  // Grouping needs the fill and the boxes that judging settles. The judge and agree_on_letter work
  // on the same letters, so corrected codes land in the page, but no letter is added or removed
  // here.
  BulletJudge(page, text, measures).judge(candidates);
  auto groups = group_alike(candidates, measures);
  for (auto& group : groups) drop_lone_marks(group);
  for (const auto& group : groups) {
    if (group.size() >= kLongList) agree_on_letter(group, text);
  }
  return candidates;
}

std::vector<BULLET_CANDIDATE> accepted_bullets(const std::vector<BULLET_CANDIDATE>& candidates,
                                               const BulletMeasures& measures) {
  Candidates bullets;
  std::ranges::copy_if(candidates, std::back_inserter(bullets), &BULLET_CANDIDATE::may_be_bullet);
  if (bullets.size() < 2) return {};
  if (bullets.size() == 2) {
    const bool is_thin = std::ranges::any_of(bullets, [](const auto& each) { return each.fill < kThinFill; });
    // At 300 dpi the tops of a lone pair may lie 450 pixels apart, an inch and a half.
    const bool is_distant = std::abs(bullets[0].box.top - bullets[1].box.top) > 3 * measures.y_resolution / 2;
    if (is_thin || is_distant) return {};
  }
  // The order by letters is what lets the caller write from the back, and what makes the test of
  // neighbours below sufficient.
  std::ranges::stable_sort(bullets, {}, &BULLET_CANDIDATE::first_letter);
  const auto run_into_each_other = [](const BULLET_CANDIDATE& a, const BULLET_CANDIDATE& b) {
    return std::max(a.first_letter, a.last_letter) >= b.first_letter;
  };
  // If two bullets claim the same letters, the whole list is given up, not just those two.
  if (std::ranges::adjacent_find(bullets, run_into_each_other) != bullets.end()) return {};
  return bullets;
}

}  // namespace tevk
