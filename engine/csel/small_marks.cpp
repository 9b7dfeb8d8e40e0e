/*
 * Decides by size and place, as far as they go, whether a glyph is a dash, a comma or a full stop.
 * try_small_mark brings the line height up to date and measures the glyph; classify_small_mark
 * then goes from the clear cases to the doubtful ones. Its verdict becomes a code or, between
 * comma and full stop, leads to a closer comparison, and punct_second_opinion may still replace or
 * drop the result. Everything passes through the work record: classes struck from work.untried on
 * the way stay struck after the call, even when the answer is false.
 */
#include "engine/csel/small_marks.h"

#include <algorithm>
#include <utility>

#include "engine/csel/character_codes.h"
#include "engine/csel/class_search.h"
#include "engine/csel/dot_comma.h"

namespace tevk {
namespace {

/// The size of a mark and its place on the line, as the rules below know them.
struct MarkMeasures {
  int height = 0;
  int width = 0;
  int flatness = 0;      // 16 is a square, less is flat
  int share = 0;         // of the line's height, in 16ths
  int depth = 0;         // from its top to the baseline, in 32nds of the line's height
  int below_top = 0;     // from the ascender line down to its top, alike
  int above_top = 0;     // the same upwards
  int above_base = 0;    // from its end to the baseline, in 16ths of the line's height
  int below_base = 0;    // what hangs below the baseline, in 16ths of its own height
  int below_mean = 0;    // from the mean line down to its top, in 16ths of the height of x
  bool on_line = false;  // the line is known
  bool lines_credible = false;
  bool raised = false;  // like an apostrophe
};

// The limits from size() follow the resolution: size(12) is 12 pixels at a scale of 4, 24 at a
// scale of 2, and 6 at a scale of 4 with half_sizes. `work` is a reference, so what the rules
// strike off or decide lands in the caller's record.
struct MarkRules {
  CSEL_WORK_RECORD& work;
  const CSEL_ENGINE_STATE& state;
  MarkMeasures m;
  uint8_t dash, comma, full_stop;  // classes

  /// i / 300 inch, or half of it, in pixels.
  int size(int i) const { return 4 * i / (work.half_sizes ? 2 * work.scale : work.scale); }
  bool allows(uint8_t mark) const { return work.untried[mark]; }
  void rule_out(uint8_t mark) { work.untried.reset(mark); }
};

// Rows count from the glyph's top, so a line above it has a negative row. With a height of 10, the
// baseline at 40, the ascender line at 0 and a line height of 40, share is 4, depth 32, above_base
// 12 and below_top 0, which makes the mark raised. The width and the line height must not be 0.
MarkMeasures measure(const CSEL_GLYPH& glyph, int line_height) {
  const auto [baseline, mean, ascender, descender] = glyph.lines;
  MarkMeasures m;
  m.height = glyph.height;
  m.width = glyph.width;
  m.on_line = glyph.lines_known;
  m.share = 16 * m.height / line_height;
  m.flatness = 16 * m.height / m.width;
  // Without known lines the top counts as a whole line height down, so raised stays false.
  m.below_top = 32;
  if (m.on_line) {
    m.depth = 32 * baseline / line_height;
    if (baseline >= m.height)
      m.above_base = 16 * (baseline - m.height) / line_height;
    else
      m.below_base = 16 * (m.height - baseline) / m.height;
    m.below_top = std::max(0, -32 * ascender / line_height);
    m.above_top = std::max(0, 32 * ascender / line_height);
    if (baseline > mean) m.below_mean = -16 * mean / (baseline - mean);
    // The height of x must exceed what ascenders add to it, yet stay below three times that: 20
    // rows over 10 pass, 30 over 10 don't.
    m.lines_credible = baseline - mean > mean - ascender && baseline - mean < 3 * (mean - ascender);
  }
  m.raised = m.above_base > 5 && m.below_top < 8;
  return m;
}

enum class MarkVerdict { no_mark, dash, comma, comma_or_full_stop };

// A flatness below 8 means more than twice as wide as high, which is enough for a low glyph
// wherever it stands. Squarer ones must also keep clear of the baseline. Without known lines
// above_base is 0, so only the flatness can make a dash.
bool is_dash(const MarkRules& r) {
  const MarkMeasures& m = r.m;
  if (m.height < r.size(12) && (m.flatness < 8 || (m.flatness < 9 && m.above_base > 1))) return true;
  if (m.height >= r.size(18)) return false;
  return (m.flatness < 11 && m.above_base >= 3 && m.below_top >= 3) ||
         (m.flatness < 16 && m.above_base >= 4 && m.below_top >= 9);
}

/// What may as well be a letter.
MarkVerdict judge_letter_like_mark(MarkRules& r) {
  const MarkMeasures& m = r.m;
  const bool shaped_like_letter = (!m.raised && m.below_base == 0 && m.share >= 8) || m.flatness < 11;
  if (shaped_like_letter) r.rule_out(r.comma);
  if (!r.allows(r.comma) && !r.allows(r.full_stop)) return MarkVerdict::no_mark;
  if (m.height < r.size(9) && !r.allows(r.full_stop)) return MarkVerdict::comma;
  if (m.share < 8 && m.below_base >= 6 && m.flatness < 20 && m.on_line) return MarkVerdict::comma_or_full_stop;
  if (m.height <= r.size(18) && m.flatness >= 9 && (m.share < 9 || m.depth < 14) && (m.share <= 9 || m.depth < 18) &&
      !shaped_like_letter) {
    // Both ways need a known line, since depth stays 0 without one. A share of 10 with a depth of
    // 9 passes the second, as 19 is below 20; with a depth of 11 it fails.
    const bool is_mark =
        (m.share < 9 && m.depth < 10 && m.on_line) || (m.share < 13 && m.depth + m.share < 20 && m.depth >= 5);
    // This strikes nothing off, whereas the end of the method rules out both classes.
    if (!is_mark) return MarkVerdict::no_mark;
    return m.raised ? MarkVerdict::comma : MarkVerdict::comma_or_full_stop;
  }
  r.rule_out(r.comma);
  r.rule_out(r.full_stop);
  return MarkVerdict::no_mark;
}

/// A glyph as high as a mark can be, but no longer surely one.
MarkVerdict judge_larger_mark(MarkRules& r) {
  const MarkMeasures& m = r.m;
  if (m.height < r.size(14) && m.on_line && m.below_mean > 4) return MarkVerdict::comma_or_full_stop;
  if (!m.raised) {
    const bool is_tiny = m.height < r.size(5) && m.width < r.size(5);
    const bool is_low = m.share < 7 && m.height < r.size(18);
    const bool stands_on_line = m.height < r.size(11) && m.on_line &&
                                ((m.flatness < 17 && m.below_base < 3) || (m.flatness < 21 && m.below_base == 0));
    if (is_tiny || is_low || stands_on_line) return MarkVerdict::comma_or_full_stop;
  }
  // A full stop stays possible only for a share of 4 or 5, a top well down the line and a shape
  // that isn't too flat. Once it is struck off, a later comma_or_full_stop comes out as a comma if
  // that is still allowed, because decide_comma_or_period takes the one that is left.
  if (m.height < r.size(5) || m.height > r.size(17) || m.share < 4 || m.share >= 6 || m.below_top < 18 ||
      m.above_base > 8 || m.flatness < 12)
    r.rule_out(r.full_stop);
  if (m.height > r.size(5) && m.height < r.size(13) && m.below_base > 6) return MarkVerdict::comma_or_full_stop;
  // The last test asks that the top lie more than a third of the height of x below the mean line.
  // With the mean line at -10 and the baseline at 18 it holds, as 20 exceeds 18.
  if (m.height > r.size(7) && m.height < r.size(17) && m.flatness > 25 && m.share < 8 && m.on_line &&
      -2 * r.work.glyph.lines.mean > r.work.glyph.lines.baseline)
    return MarkVerdict::comma_or_full_stop;
  if (m.raised && m.flatness >= 26 && m.share < 10) return MarkVerdict::comma_or_full_stop;
  const GlyphPlace place = r.work.place;
  if (m.height > r.size(7) && m.height < r.size(15) && m.flatness >= 23 && place.top == kOnAscender &&
      (place.bottom == kOnAscender || place.bottom == kOnMean))
    return MarkVerdict::comma;

  return judge_letter_like_mark(r);
}

MarkVerdict classify_small_mark(MarkRules& r) {
  const MarkMeasures& m = r.m;
  if (is_dash(r)) return MarkVerdict::dash;
  // From here on the dash is out, also for whoever goes on with the glyph after no_mark.
  r.rule_out(r.dash);
  if (m.lines_credible) {
    if (m.above_base >= 8 && m.below_top < 2 && m.above_top < 6) return MarkVerdict::comma;
    if (m.below_mean >= 7 && m.share < 9) return MarkVerdict::comma_or_full_stop;
  }
  if (m.height < r.size(12)) return m.raised ? MarkVerdict::comma : MarkVerdict::comma_or_full_stop;
  return judge_larger_mark(r);
}

// The stage is set even when the language lacks the code; the decision then stays as it was.
void decide_code_if_member(uint16_t code, CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  work.stage = CselStage::small_mark;
  if (code_in_language(code, state.language)) work.decision = code;
}

// If just one of the two classes is still allowed, it wins without a look at the shape; if neither
// is, only the stage is set. With both allowed, csel_dot_comma is asked first, and a 0 from it
// passes the question on to the comparison with both classes.
void decide_comma_or_period(MarkRules& r) {
  const bool comma_allowed = r.allows(r.comma);
  const bool stop_allowed = r.allows(r.full_stop);
  if (comma_allowed != stop_allowed) return decide_code_if_member(comma_allowed ? ',' : '.', r.work, r.state);
  r.work.stage = CselStage::small_mark;
  if (!comma_allowed) return;
  if (const uint16_t mark = csel_dot_comma(r.work.glyph, r.work.features.zones))
    return decide_code_if_member(mark, r.work, r.state);
  match_class_set(r.work, r.state, std::array{r.comma, r.full_stop});
  // mark_kept also tells punct_second_opinion that the glyph has been compared already.
  r.work.stage = r.work.decision ? CselStage::mark_kept : CselStage::mark_dropped;
}

/// Whether it reaches below the baseline and bends to the left there, as a comma does.
bool has_tail(const MarkRules& r) {
  constexpr int tail_zones[] = {25, 26, 27, 33, 34, 35};
  return r.m.on_line && r.m.height > r.work.glyph.lines.baseline &&
         std::ranges::all_of(tail_zones, [&](int zone) { return r.work.features.zones[zone] >= 20; });
}

/// Classes that are taken for the decided mark.
std::vector<uint8_t> classes_like(uint16_t mark, const MarkRules& r) {
  // This stays empty for a full stop with a tail, and punct_second_opinion then lets the first
  // decision stand. A comma brings in its own class in any case; without a tail, the classes like
  // a full stop join it.
  std::vector<uint8_t> classes;
  auto add = [&](std::span<const uint8_t> others) {
    for (const uint8_t other : others)
      if (std::ranges::find(classes, other) == classes.end()) classes.push_back(other);
  };
  auto add_set = [&](CselMarkSet set) {
    const ClassLists& lists = r.state.tables->sets[static_cast<int>(set)];
    if (!lists.empty()) add(lists[0]);
  };
  if (mark == '-') {
    add_set(CselMarkSet::dash);
    return classes;
  }
  if (mark == ',') add_set(r.m.raised ? CselMarkSet::raised_comma : CselMarkSet::comma);
  const bool tail = has_tail(r);
  if (!tail) add_set(CselMarkSet::full_stop);
  if (mark == ',' || !tail) add(std::array{mark == ',' ? r.comma : r.full_stop});
  return classes;
}

/// Holds a decided mark against the characters that look like it.
void punct_second_opinion(MarkRules& r) {
  CSEL_WORK_RECORD& work = r.work;
  if (!work.decision || work.stage == CselStage::mark_kept) return;
  const std::vector<uint8_t> classes = classes_like(work.decision, r);
  if (classes.empty()) return;
  // Emptied so that a match can be told from the first opinion. If nothing matches, a dash is
  // restored, and so is another mark when there are no candidates at all; if there are some, a
  // comma or full stop is dropped.
  const uint16_t first_opinion = std::exchange(work.decision, kNoCode);
  const CselStage first_stage = work.stage;
  match_class_set(work, r.state, classes);
  if (work.decision) {
    work.stage = CselStage::mark_kept;
  } else if (first_opinion != '-' && !work.candidates.empty()) {
    work.stage = CselStage::mark_dropped;
  } else {
    work.decision = first_opinion;
    work.stage = first_stage;
  }
}

}  // namespace

bool try_small_mark(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  const CselClasses& classes = state.classes();
  MarkRules rules{work, state, {}, classes.class_of('-'), classes.class_of(','), classes.class_of('.')};
  const GlyphLines& lines = work.glyph.lines;
  // A glyph without known lines borrows the height kept in the state. The floor below is 22 pixels
  // at a scale of 4, and the 1 keeps measure from dividing by 0.
  const int told = work.glyph.lines_known ? lines.baseline - lines.ascender : state.line_height;
  state.line_height = std::max({told, rules.size(12) + rules.size(10), 1});
  rules.m = measure(work.glyph, state.line_height);

  switch (classify_small_mark(rules)) {
    case MarkVerdict::no_mark:
      // Up to here the record has at most lost untried classes; its stage and decision are
      // untouched.
      return false;
    case MarkVerdict::dash:
      decide_code_if_member('-', work, state);
      break;
    case MarkVerdict::comma:
      decide_code_if_member(',', work, state);
      break;
    case MarkVerdict::comma_or_full_stop:
      decide_comma_or_period(rules);
      break;
  }
  punct_second_opinion(rules);
  return true;
}

}  // namespace tevk
