/*
 * Gives words their own text sizes and turns these into rows for members and groups. For one
 * region after another, members are first tied to words, then word_size_mode decides how the
 * line's word_sizes are filled. Where words were estimated from their own heights, the size lists
 * are merged next. The rows are written last, from the finished word_sizes, and groups whose rows
 * changed may lose their reading.
 */
#include "engine/blocking/sizes/word_sizes.h"

#include "engine/blocking/block_records.h"
#include "engine/blocking/sizes/word_size_choice.h"
#include "engine/blocking/sizes/word_size_estimate.h"
#include "engine/blocking/sizes/x_heights.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "host/base/log.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

/// Goes along the words of a region, in step with the members of its lines.
class WordWalk {
 public:
  explicit WordWalk(const POLY_REGN& region)
      : region_(region), word_(region.graph_nodes.front()), group_(word_ ? word_->first_group : nullptr) {}

  /// The word that the member stands in; null behind the last one.
  WORD_GRAPH_NODE* word_of(const COMPONENT_INFO& member) {
    // The walk goes forward and doesn't restart, so members must come in the order of the words. A
    // group that isn't found uses up the walk, and later calls return null too. A found group
    // isn't stepped over, so the next member may share it.
    while (word_) {
      for (; group_ && group_ != word_->end_group; group_ = region_.groups.next_of(group_)) {
        if (group_ == member.group) return last_ = word_;
      }
      word_ = region_.graph_nodes.next_of(word_);
      group_ = word_ ? word_->first_group : nullptr;
    }
    const I2BOX& box = member.box;
    log_text(LogModule::core, 1, "xheight", __LINE__, "Could not find real word for basebox!! (%d,%d)->(%d,%d)\n",
             box.left, box.top, box.right, box.bottom);
    return nullptr;
  }
  /// The one that was found last.
  WORD_GRAPH_NODE* last() const { return last_; }

 private:
  const POLY_REGN& region_;
  WORD_GRAPH_NODE* word_;
  CHAR_GROUP* group_;
  WORD_GRAPH_NODE* last_ = nullptr;
};

/// What is to be read again, now that it stands in other rows.
void forget_reading(const CHAR_GROUP& group) {
  CHAR_RESULT* result = group.starting_results.front();
  // A result set by hand keeps its choices, and so does a group that has a space kind.
  if (!result || result->flags.has(ResultFlag::set_by_hand) || group.space_kind != BreakKind::none) return;
  result_clear_choices(*result);
  result->flags.clear(ResultFlag::classified);
}

class MetricsOfWords {
 public:
  MetricsOfWords(const POLY_REGN& region, const TEXT_LINE& line) : region_(region), line_(line) {}

  void apply(const TEXT_SIZE& size) {
    const DLIST<COMPONENT_INFO>& infos = bk_line_of(line_)->infos;
    for (COMPONENT_INFO* info = size.first_member; info; info = infos.next_of(info)) {
      info->rows = rows_above(info->box.bottom - info->bottom_offset, size);
      if (info == size.last_member) break;
    }
    if (!size.word || !size.first_member) return;
    // The first record of a word starts at the word's first group, so that groups ahead of its
    // first member get rows too. A further record of the same word starts at its own first member
    // and overwrites the rows from there to the word's end.
    CHAR_GROUP* group = size.word != word_ ? size.word->first_group : size.first_member->group;
    word_ = size.word;
    LineRows rows;
    for (; group && group != word_->end_group; group = region_.groups.next_of(group)) {
      rows = rows_above(baseline_curve_value(line_.baseline, group->box.left), size);
      if (group_set_line_metrics(*group, rows)) forget_reading(*group);
    }
    fit_space(rows);
  }

 private:
  void fit_space(const LineRows& rows) const {
    CHAR_GROUP* space = word_->end_group;
    // The space behind the word takes the rows of the last group walked. The last word may have no
    // end group, and rows without height would flatten the box.
    if (!space || space->space_kind == BreakKind::none || rows.top == rows.base) return;
    space->box.top = rows.top;
    space->box.bottom = rows.base;
  }

  const POLY_REGN& region_;
  const TEXT_LINE& line_;
  const WORD_GRAPH_NODE* word_ = nullptr;
};

void measure_region(const POLY_REGN& region, const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes) {
  BK_REGN& figures = blocking_of(region);
  WordWalk walk(region);
  for (const TEXT_LINE* text_line : region.text_lines) {
    BK_LINE& line = *bk_line_of(*text_line);
    free_text_size_list(line.word_sizes);
    // Words are assigned before sizes are sought, because members_by_word skips members without
    // one. The walk is shared by the lines of the region, as its words run on from line to line.
    for (COMPONENT_INFO* info : line.infos) info->word = walk.word_of(*info);
    const TextSizeChain chain{&line.line_sizes, &figures.sizes, &page_sizes};
    const WordSizeSource source{chain, region.text_lines, regions, figures.min_height};
    if (word_size_mode == 1) {
      refine_word_sizes(region, line, figures.min_height);
    } else if (word_size_mode != 3) {
      estimate_word_sizes(region, line, source);
    } else {
      // A member that wasn't found takes the word found last, which is still null if there was
      // none.
      for (COMPONENT_INFO* info : line.infos) info->word = info->word ? info->word : walk.last();
      choose_word_sizes(line, source);
    }
  }
}

/// Tidies the lists that the sizes of words were added to.
void settle_estimates(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes) {
  for (const POLY_REGN* region : regions) {
    for (const TEXT_LINE* line : region->text_lines) {
      settle_text_sizes(bk_line_of(*line)->line_sizes, TentativeSizes::merge);
    }
    settle_text_sizes(blocking_of(*region).sizes, TentativeSizes::merge);
  }
  settle_text_sizes(page_sizes, TentativeSizes::merge);
  // In mode 0, words that still lack heights get another try from the merged lists.
  if (word_size_mode != 0) return;
  for (const POLY_REGN* region : regions) {
    for (const TEXT_LINE* text_line : region->text_lines) {
      BK_LINE& line = *bk_line_of(*text_line);
      const TextSizeChain chain{&line.line_sizes, &blocking_of(*region).sizes, &page_sizes};
      for (TEXT_SIZE* size : line.word_sizes) {
        if (!text_size_has_heights(*size)) complete_text_size(*size, chain, region->text_lines, regions);
      }
    }
  }
}

void apply_word_metrics(POLY_REGN& region) {
  if (const TEXT_SIZE* size = blocking_of(region).sizes.front()) {
    region.x_height = static_cast<float>(size->x_height);
    region.kern = static_cast<float>(size->kern);
  }
  for (const TEXT_LINE* line : region.text_lines) {
    MetricsOfWords metrics(region, *line);
    for (const TEXT_SIZE* size : bk_line_of(*line)->word_sizes) metrics.apply(*size);
  }
}

}  // namespace

void reestimate_region_xheights(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes) {
  for (const POLY_REGN* region : regions) measure_region(*region, regions, page_sizes);
  // The merging has to wait until the last region is measured, since estimate_word_sizes adds to
  // the lists and reads them for later words. Mode 1 adds nothing to them.
  if (word_size_mode != 1 && word_size_mode != 3) settle_estimates(regions, page_sizes);
  for (POLY_REGN* region : regions) apply_word_metrics(*region);
}

}  // namespace tevk
