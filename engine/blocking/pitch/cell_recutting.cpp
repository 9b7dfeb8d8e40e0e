/*
 * Rebuilds the lines of fixed-pitch regions cell by cell. A line's groups move to a waiting list
 * and are taken from the left up to each boundary: those that fit stay whole, others are taken
 * apart and their outlines go to one side or are cut. Pieces on the left become a new group of the
 * cell, those on the right wait for the next one. What stands in a cell is joined if narrow enough
 * for one character, put back into the line and, where it has no result, given one. Baselines are
 * refitted afterwards on request.
 */
#include "engine/blocking/pitch/cell_recutting.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <optional>
#include <vector>

#include "engine/blocking/baselines/baseline_adoption.h"
#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/line_ops.h"
#include "engine/chop/vector/vector_chopper.h"
#include "engine/model/cuts/outline_cut.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/slots/slot_run.h"

namespace tevk {
namespace {

// How far a character may reach over a boundary, in pixels.
constexpr int kTolerance = 1;
constexpr int kEndTolerance = 3;  // at the ends of a run

/// Cells lie a little off their places, and letters like m fill them: what is no wider than this is one character.
constexpr double kWidestCharacter = 1.25;  // pitches

/// The best cut of an outline that begins beside the boundary; null when there is none.
CHOP* chop_near(const POLY_STEP& outline, int x) {
  CHOP* best = nullptr;
  for (CHOP* chop : outline.chop_list()) {
    // Only a single chop with a partner and a negative side is a candidate; of several near the
    // boundary the highest value wins.
    if (chop->side >= 0 || chop->next || !chop->partner || std::abs(chop->point.x - x) > kChopMargin) continue;
    if (!best || chop->value > best->value) best = chop;
  }
  return best;
}

void cut_outline_at(std::unique_ptr<POLY_STEP> outline, int x, CutSides& sides) {
  const I2BOX box = outline->box;
  const I2COORD upwards{0, -box.height()};
  if (CHOP* chop = chop_near(*outline, x)) {
    // Copied first, because the chop comes from the list of the outline that is given away here.
    OwnedChops chain;
    copy_chop_chain(*chop, chain);
    cut_outline_at_chops(std::move(outline), chain, upwards, sides);
  } else {
    cut_outline_along_line(std::move(outline), {{x, box.bottom}, upwards, upwards}, sides);
  }
}

void split_outline_at(std::unique_ptr<POLY_STEP> outline, int x, CutSides& sides) {
  // With x at 50, a box that ends at 51 goes left whole, one that begins at 49 and ends farther on
  // goes right, and one from 48 to 52 is cut.
  if (outline->box.right - kTolerance <= x) {
    sides.left.append_at_end(outline.release());
  } else if (outline->box.left + kTolerance < x) {
    cut_outline_at(std::move(outline), x, sides);
  } else {
    sides.right.append_at_end(outline.release());
  }
}

/// Goes along a line from boundary to boundary.
class LineRecut {
 public:
  LineRecut(BK_LINE& line, POLY_REGN& region, CLASSIFIER_SLOT* slot) : line_(line), region_(region), slot_(slot) {}

  void run() {
    waiting_.splice_back(line_.members);
    const std::vector<PITCH_GAP> boundaries = line_.pitch_gaps;
    for (std::size_t i = 0; i < boundaries.size(); ++i) {
      const bool ends_run = i + 1 == boundaries.size() || boundaries[i + 1].kind == PITCH_GAP::run_start;
      fill_cell(boundaries[i].x, ends_run);
      // What stands before the start of a run belongs to no cell and stays unjoined.
      if (boundaries[i].kind != PITCH_GAP::run_start) join_cell();
      finish_cell();
    }
    // Pieces beyond the last boundary have no cell to wait for and become one last group.
    pieces_.left.splice_back(pieces_.right);
    add_piece();
    finish_cell();
    while (CHAR_GROUP* group = waiting_.pop_front()) line_add_component(line_, group);
    if (!line_.infos.empty()) rebuild_line_members(*line_.owner);
  }

 private:
  /// Takes what begins before the boundary. What lies beyond it is left for the next cell.
  void fill_cell(int boundary, bool ends_run) {
    DLIST<POLY_BASE> rest;
    // Emptied into a list of its own, as split() puts what reaches beyond this boundary into
    // pieces_.right again.
    rest.splice_back(pieces_.right);
    while (POLY_BASE* outline = rest.pop_front()) split(outline, boundary);
    // Without a piece from the last cell the attributes of its groups no longer apply.
    if (pieces_.left.empty()) model_.reset();

    while (CHAR_GROUP* group = waiting_.front()) {
      const int tolerance = pieces_.left.empty() ? kEndTolerance : kTolerance;
      // Relies on groups waiting from left to right: the first that begins at the boundary or
      // beyond ends the search.
      if (group->box.left + tolerance >= boundary) break;
      const bool is_whole = is_one_character(group->box);
      // A narrow group isn't cut: the cell that holds its centre takes it. At a pitch of 20,
      // narrow means up to 25 pixels.
      if (is_whole && group->box.centre().x >= boundary) break;
      waiting_.remove(group);
      take_attributes(*group);
      const int end_tolerance = waiting_.empty() || ends_run ? kEndTolerance : kTolerance;
      if (is_whole || group->box.right - end_tolerance <= boundary) {
        cell_.push_back(group);
        continue;
      }
      place_pending_chops(*group);
      while (POLY_STEP* outline = group->outlines.pop_front()) split(unlink_outline(outline), boundary);
      group_free(group);
    }
    add_piece();
  }

  bool is_one_character(const I2BOX& box) const { return box.width() <= kWidestCharacter * region_.pitch; }

  void split(POLY_BASE* outline, int boundary) {
    split_outline_at(std::unique_ptr<POLY_STEP>(as_chain(outline)), boundary, pieces_);
  }

  /// A new character has the attributes of what it was cut from.
  void take_attributes(const CHAR_GROUP& group) {
    if (!model_) {
      model_.emplace(Model{group.rows, group.band_top, group.band_bottom, group.align_score, group.nbr_score});
      return;
    }
    // The bands stay those of the first group; rows are replaced only while unset, and scores take
    // the largest.
    if (model_->rows.base == kUnsetRow) model_->rows = group.rows;
    model_->align_score = std::max(model_->align_score, group.align_score);
    model_->nbr_score = std::max(model_->nbr_score, group.nbr_score);
  }

  /// Makes a group of the pieces left of the boundary.
  void add_piece() {
    if (pieces_.left.empty()) return;
    CHAR_GROUP* group = group_init();
    group_collect_outline_boxes(*group, pieces_.left);
    region_.adopt_children(pieces_.left);
    if (model_) {
      group->band_top = model_->band_top;
      group->band_bottom = model_->band_bottom;
      group->align_score = model_->align_score;
      group->nbr_score = model_->nbr_score;
    }
    cell_.push_back(group);
  }

  void join_cell() {
    if (cell_.empty()) return;
    if (cell_.size() > 1) {
      I2BOX box;
      for (const CHAR_GROUP* group : cell_) box |= group->box;
      // At a pitch of 20, boxes from 10 to 20 and 24 to 33 span 23 pixels and are joined; past 25
      // the groups stay apart.
      if (!is_one_character(box)) return;
    }
    for (std::size_t i = 1; i < cell_.size(); ++i) group_absorb(cell_.front(), cell_[i]);
    cell_.resize(1);
    cell_.front()->flags.set(GroupFlag::pitch_cell);
  }

  void finish_cell() {
    for (CHAR_GROUP* group : cell_) {
      if (group->rows.base == kUnsetRow && model_) group->rows = model_->rows;
      if (group->flags.has(GroupFlag::row_repeat)) group->flags.set(GroupFlag::pitch_cell);
      // The group must be in the line before it is classified, since the line's members are passed
      // along as its groups.
      line_add_component(line_, group);
      if (!group->starting_results.empty()) continue;
      CHAR_RESULT* result = group_add_result(group, nullptr);
      if (slot_) classify_with_slot(*slot_, {.result = result, .groups = &line_.members, .choices = &result->choices});
    }
    cell_.clear();
  }

  struct Model {
    LineRows rows;
    int16_t band_top;
    int16_t band_bottom;
    int16_t align_score;
    int16_t nbr_score;
  };

  BK_LINE& line_;
  POLY_REGN& region_;
  CLASSIFIER_SLOT* slot_;
  DLIST<CHAR_GROUP> waiting_;
  CutSides pieces_;  // of the outlines that reach over the last boundary
  std::vector<CHAR_GROUP*> cell_;
  std::optional<Model> model_;
};

}  // namespace

void eggslice_regions(const ISLIST<POLY_REGN>& regions, CLASSIFIER_SLOT* slot, LineRefit refit) {
  bool adopts = false;
  for (POLY_REGN* region : regions) {
    if (!region->test_flags(RegionFlag::fixed_pitch)) continue;
    for (TEXT_LINE* line : region->text_lines) {
      BK_LINE& members = *bk_line_of(*line);
      if (!members.pitch_gaps.empty()) LineRecut(members, *region, slot).run();
    }
    if (refit == LineRefit::no) continue;
    refit_region_lines(*region);
    adopts = true;
  }
  if (adopts) adopt_baselines(regions);  // once, as each poor line looks at all others of the page
}

}  // namespace tevk
