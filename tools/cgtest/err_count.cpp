/*
 * Counts how the spans of a result page differ from those of a reference page, and shows the
 * differences in debug windows. A comparison fills pair_, then count_errors classifies its spans,
 * walks the results before the references, and fills values_ and the two error lists. Drawing and
 * stepping through errors work from these lists and show nothing until a comparison has run. The
 * lists point into pair_, so they have to be emptied or built again when its spans change. A
 * derived class decides through judge_pair and the excuse functions what counts as right.
 */
#include "tools/cgtest/err_count.h"

#include <algorithm>
#include <cstdlib>

#include "engine/debug/channel.h"
#include "host/text/utf8.h"
#include "tools/cgtest/links/match_classes.h"
#include "tools/cgtest/links/overlap_links.h"
#include "tools/cgtest/page_text.h"

namespace tevk {
namespace {

// Names and values are matched by index alone, so the order here has to be that of CommonCounter.
// A plain comparison takes just the first three.
constexpr std::string_view kCommonNames[kSegmentationCounters] = {
    "ok",      "gttotal",  "matchtotal", "add",        "drop",       "split_in",  "split_out",
    "join_in", "join_out", "misclv_in",  "misclv_out", "misclv_grp", "seg_total", "err_total",
};

constexpr int kMargin = 20;  // pixels around an error that is shown

void zoom_to(MANWIN& window, const I2BOX& box) {
  // An empty box gives no place to go to, so the window keeps its view. Without this test the
  // margin would turn it into a real area.
  if (box.is_empty()) return;
  I2BOX shown = box;
  shown.outset(kMargin, kMargin);
  window.zoom_rectangle({static_cast<float>(shown.left), static_cast<float>(shown.top), static_cast<float>(shown.right),
                         static_cast<float>(shown.bottom)});
}

// The comparison with >= relies on the order of MatchState: piece and whatever is listed after it
// count as errors of segmentation.
int pen_of(MatchState state) {
  constexpr int kSegmentation = pen::gold;
  constexpr int kWrong = pen::red;
  constexpr int kOther = pen::cyan;
  if (state >= MatchState::piece) return kSegmentation;
  return state == MatchState::one_to_one ? kWrong : kOther;
}

/// Where the window of the result shows a span of the reference. Without a window of its own, a dropped one stands
/// where the reference has it, if that knows places.
const I2BOX& box_in_result(const DIFF_SPAN& span, const TEST_PAGE& page, const MANWIN* reference) {
  return span.state == MatchState::unmatched && !reference && !page.laid_out ? span.box : span.matched_box;
}

/// Frames a span and writes what it reads as.
void mark_span(const TEST_PAGE& page, const DIFF_SPAN& span, const I2BOX& box, int text_bottom, MANWIN& window) {
  if (box.is_empty()) return;
  window.pen_color(pen_of(span.state));
  window.rectangle(box.left, box.top, box.right, box.bottom);
  draw_span_text(page, span, window, {box.left, text_bottom});
}

}  // namespace

// Own counters follow the common ones, so their index is common_count plus their place in
// own_names. With prefix 'w' and kPlainCounters, which is 3, the names begin w_ok, w_gttotal,
// w_matchtotal and the first own counter has index 3. Errors of all kinds are shown at first.
ERR_COUNT::ERR_COUNT(char prefix, CommonCounter common_count, std::span<const std::string_view> own_names)
    : common_count_(common_count) {
  // The braces make a string of two characters. Parentheses would take the prefix as a number of
  // underscores.
  const auto add = [this, prefix](std::string_view name) { names_.push_back(std::string{prefix, '_'}.append(name)); };
  std::ranges::for_each(std::span(kCommonNames).first(common_count), add);
  std::ranges::for_each(own_names, add);
  values_.resize(names_.size());
  enabled_.resize(names_.size(), true);
}

void ERR_COUNT::compare(const PAGE_PAIR& pair) {
  pair_ = copy_spans(pair);
  count_errors();
}

// The pair keeps pointers to both pages, and drawing reads them later, so the pages must outlive
// the use of this comparison's results.
void ERR_COUNT::compare_regions(TEST_PAGE& reference, TEST_PAGE& result, MakeSpans make_spans, SpanTest accepts) {
  pair_ = {&reference, &result, make_spans(reference.regions), make_spans(result.regions)};
  link_by_overlap(pair_, accepts);
  count_errors();
}

// Leaves enabled_ as it is, so the choice of what is shown outlasts a new comparison.
void ERR_COUNT::forget_errors() {
  std::ranges::fill(values_, 0);
  reference_errors_.clear();
  result_errors_.clear();
}

// Results go first because judge_pair may change the state of linked reference spans, for instance
// through mark_pair, and is_listed has to see the final state of those.
void ERR_COUNT::count_errors() {
  forget_errors();
  classify_matches(pair_);
  // Below 0 because it is a total: five reference spans give -5.
  values_[kReferenceTotal] = -static_cast<int>(pair_.reference_spans.size());
  for (DIFF_SPAN& result : pair_.result_spans) {
    count_result(result);
    if (is_listed(result)) result_errors_.push_back(&result);
  }
  for (DIFF_SPAN& reference : pair_.reference_spans) {
    if (counts_segmentation()) count_reference(reference);
    if (is_listed(reference)) reference_errors_.push_back(&reference);
  }
  if (!counts_segmentation()) return;
  values_[kSegmentationTotal] = 0;
  // Adds up one side of each kind, since the outgoing counters describe the same splits and joins
  // from the other page. Two added, one dropped and a join of three spans give -(2 + 1 + 3) = -6.
  for (const int counter : {kAdded, kDropped, kSplitIn, kJoinIn, kMisclusteredIn}) {
    values_[kSegmentationTotal] -= values_[counter];
  }
  // kMatchErrors is not counted in this class. An override that counts it has to keep it below 0,
  // or the two parts would cancel out: -6 and -3 make -9.
  values_[kErrorTotal] = values_[kSegmentationTotal] + values_[kMatchErrors];
}

// Looks at the state and not at the category. A judge_pair that accepts a pair therefore has to
// set the state too, or the span is still listed as an error.
bool ERR_COUNT::is_listed(const DIFF_SPAN& span) const {
  if (!counts_segmentation()) return span.state == MatchState::one_to_one;
  return span.state != MatchState::excused && span.state != MatchState::correct;
}

void ERR_COUNT::count_result(DIFF_SPAN& result) {
  // The first link stands for the partner even when there are several, as in a join. The pointer
  // is null for a result without links.
  DIFF_SPAN* reference = result.links.empty() ? nullptr : result.links.front().other;
  if (result.state != MatchState::unmatched && judge_pair(reference, result)) {
    --values_[kCorrect];
    result.category = kCorrect;
    return;
  }
  // A plain comparison counts nothing more here; what is wrong with the pair is for judge_pair to
  // count.
  if (!counts_segmentation()) return;
  switch (result.state) {
    case MatchState::unmatched:
      // The category is set even if the span is excused, because a listed span's category is the
      // index into enabled_ and names_. To keep an excused span off the list, its state has to
      // change as well.
      result.category = kAdded;
      if (!excuse_added(result)) ++values_[kAdded];
      break;
    case MatchState::piece:
      result.category = kSplitOut;
      --values_[kSplitOut];
      if (reference && !excuse_split(*reference)) ++values_[kSplitIn];
      break;
    case MatchState::whole:
      result.category = kJoinOut;
      // An excused join leaves both join counters alone.
      if (excuse_join(result)) break;
      // One result that covers three reference spans gives -1 here and 3 for kJoinIn.
      --values_[kJoinOut];
      values_[kJoinIn] += static_cast<int>(result.links.size());
      break;
    case MatchState::misclustered:
      result.category = kMisclusteredOut;
      --values_[kMisclusteredOut];
      if (!reference) break;
      --values_[kMisclusteredGroups];
      values_[kMisclusteredIn] += static_cast<int>(result.links.size());
      break;
    case MatchState::excused:
    case MatchState::one_to_one:
    case MatchState::correct:
      break;
  }
}

// Adds to a counter for dropped spans alone. Splits, joins and misclustered spans were counted
// from the result's side, so here they just get their category.
void ERR_COUNT::count_reference(DIFF_SPAN& reference) {
  switch (reference.state) {
    case MatchState::unmatched:
      reference.category = kDropped;
      if (!excuse_dropped(reference)) ++values_[kDropped];
      break;
    case MatchState::piece:
      reference.category = kJoinIn;
      break;
    case MatchState::whole:
      reference.category = kSplitIn;
      break;
    case MatchState::misclustered:
      reference.category = kMisclusteredIn;
      break;
    case MatchState::excused:
    case MatchState::one_to_one:
    case MatchState::correct:
      break;
  }
}

std::string ERR_COUNT::names_text() const {
  std::string text;
  for (const std::string& name : names_) text += '\t' + name;
  return text;
}

std::string ERR_COUNT::values_text() const {
  std::string text;
  // The sign tells totals from errors inside the program; the text has the bare size, so -5 is
  // written as 5.
  for (const int value : values_) text += '\t' + std::to_string(std::abs(value));
  return text;
}

void ERR_COUNT::draw(MANWIN& result, MANWIN* reference) const {
  constexpr int kReferenceColour = pen::gold;
  constexpr int kResultColour = pen::red;
  constexpr int kTextHeight = 20;
  const auto set_text_colour = [&](int colour) {
    result.text_color(colour);
    if (reference) reference->text_color(colour);
  };
  for (MANWIN* window : {&result, reference}) {
    if (!window) continue;
    window->brush_color(pen::none);
    window->text_size(kPageTextSize);
  }
  // What is wanted stands above the word on the page, and what was read below it.
  set_text_colour(kReferenceColour);
  // The reference window has the span at its own box, the result window at the place that matches
  // it.
  for (const DIFF_SPAN* span : reference_errors_) {
    if (!enabled_[span->category]) continue;
    if (reference) mark_span(*pair_.reference, *span, span->box, span->box.bottom, *reference);
    const I2BOX& box = box_in_result(*span, *pair_.reference, reference);
    mark_span(*pair_.reference, *span, box, box.top, result);
  }
  set_text_colour(kResultColour);
  for (const DIFF_SPAN* span : result_errors_) {
    if (!enabled_[span->category]) continue;
    if (reference) {
      // The shift by kTextHeight keeps what was read clear of the wanted text, which ends at the
      // bottom of the box in this window.
      mark_span(*pair_.result, *span, span->matched_box, span->matched_box.bottom + kTextHeight, *reference);
    }
    mark_span(*pair_.result, *span, span->box, span->box.bottom + kTextHeight, result);
  }
  result.update();
  if (reference) reference->update();
}

// A wrong pair is listed on both sides, so results are taken just when they are unmatched. One
// misread word and one added word stand as one reference and two results in the lists, and make
// two errors here. Numbers for show_error follow this order and shift when enabled_ changes.
std::vector<ERR_COUNT::ShownError> ERR_COUNT::shown_errors() const {
  std::vector<ShownError> errors;
  for (const DIFF_SPAN* span : reference_errors_) {
    if (enabled_[span->category]) errors.push_back({span, true});
  }
  for (const DIFF_SPAN* span : result_errors_) {
    if (span->state == MatchState::unmatched && enabled_[span->category]) errors.push_back({span, false});
  }
  return errors;
}

int ERR_COUNT::count_shown_errors() const { return static_cast<int>(shown_errors().size()); }

std::string ERR_COUNT::show_error(int number, MANWIN& result, MANWIN* reference) const {
  const std::vector<ShownError> errors = shown_errors();
  // A number out of range gives an empty answer and leaves the windows and the focus box alone.
  if (number < 0 || number >= static_cast<int>(errors.size())) return {};
  const auto [span, is_of_reference] = errors[number];
  if (is_of_reference) {
    zoom_to(result, box_in_result(*span, *pair_.reference, reference));
    if (reference) zoom_to(*reference, span->box);
  } else {
    zoom_to(result, span->box);
    if (reference) zoom_to(*reference, span->matched_box);
  }
  // This is a place on the result page in both cases.
  debug_focus_box = is_of_reference ? span->matched_box : span->box;
  std::string answer = "Error type = " + names_[span->category];
  if (span->range.length() == 0) return answer;  // it isn't one of text
  const auto add_text = [&answer](const char* what, const TEST_PAGE& page, const CharRange& range) {
    answer += what + ('"' + utf8_from_utf16(copy_span_codes(page, range.start, range.end)) + '"');
  };
  if (!is_of_reference) add_text(": read ", *pair_.result, span->range);
  if (is_of_reference) add_text(": wanted ", *pair_.reference, span->range);
  // A reference span that was split names the text of its pieces one after another.
  for (const DIFF_LINK& link : span->links) add_text(", read ", *pair_.result, link.other->range);
  return answer;
}

// Reaches the spans through the links: those of the reference lead to results, those of the result
// lead to references. Spans without a link to either one keep their state, and so would the two
// themselves if they weren't linked.
void mark_pair(DIFF_SPAN& reference, DIFF_SPAN& result, MatchState state, int category) {
  for (const DIFF_SPAN* side : {&reference, &result}) {
    for (const DIFF_LINK& link : side->links) {
      link.other->state = state;
      link.other->category = category;
    }
  }
}

}  // namespace tevk
