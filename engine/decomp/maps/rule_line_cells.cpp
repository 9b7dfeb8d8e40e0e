/*
 * Decides anew whether each solid rule line of a region separates text or belongs to a grid or
 * picture, and keeps the map in step. mark_line_cells builds one LineJudge for the region, asks it
 * for each line's kind, and calls set_kind only where the answer differs. The judge reads the text
 * and dense-area marks beside a line, so these must be on the map beforehand. It keeps references
 * to the run, region and maps and so mustn't outlive them.
 */
#include "engine/decomp/maps/rule_line_cells.h"

#include <cmath>
#include <vector>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/maps/map_drawing.h"
#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr double kTextShare = 0.1;  // of a line's length: with more text beside it, it stands among text
constexpr double kOverhang = 0.1;   // of a line's length: with more of it bare, it doesn't underline the text above

/// Decides of each rule line of a region what it stands among.
class LineJudge {
 public:
  LineJudge(const DecompositionRun& run, const POLY_REGN& region, const RegionMaps& maps);

  /// The kind that the line gets; its own when nothing is to change.
  ClumpKind judge(const CLUMP& line) const;

 private:
  I2BOX cells_of(const CLUMP& line) const;
  bool is_at_page_edge(const CLUMP& line) const;
  bool overhangs_text(const CLUMP& line) const;
  bool is_evenly_spaced(const CLUMP& line) const;
  bool touches_outlines(const CLUMP& line) const;
  bool stands_among_text(const CLUMP& line, Axis axis) const;

  const DecompositionRun& run_;
  const POLY_REGN& region_;
  const RegionMaps& maps_;
  // These three are initialised in the order of their declaration: reach_ is worked out from
  // resolution_, and underline_reach_ from both. Moving one would make another read a value that
  // isn't set yet.
  I2COORD resolution_;
  int reach_;                          // cells beside a line that are looked at
  int underline_reach_;                // cells above one
  std::vector<const CLUMP*> rulings_;  // of the region, when there are enough to be evenly spaced
};

/// Cells above a line in which the text that it underlines stands.
int underline_reach(const DLIST<CHAR_GROUP>& groups, int resolution, int reach) {
  int count = 0, heights = 0;
  for (const CHAR_GROUP* group : groups) {
    // Groups this low, 5 pixels or less at a resolution of 300, would pull the average down, so
    // they don't count.
    if (group->box.height() <= resolution / 60) continue;
    heights += group->box.height();
    ++count;
  }
  // At a resolution of 300 the reach is 10 cells. Groups with an average height of 48 pixels give
  // max(48 / 4, 10 / 4) = 12 cells; with no group high enough it is 10 / 3 = 3.
  return count > 0 ? std::max(heights / count / 4, reach / 4) : reach / 3;
}

LineJudge::LineJudge(const DecompositionRun& run, const POLY_REGN& region, const RegionMaps& maps)
    : run_(run),
      region_(region),
      maps_(maps),
      resolution_(run.image->x_resolution(), run.image->y_resolution()),
      reach_(resolution_.x / 30),
      underline_reach_(underline_reach(region.groups, resolution_.x, reach_)) {
  for (const CLUMP* line : region.rule_lines) {
    if (clump_is_first_of_pair(line->kind)) rulings_.push_back(line);
  }
  // A line needs one neighbour above and one below to be evenly spaced, so fewer than three can't
  // qualify. With the list empty, is_evenly_spaced answers false for every line.
  if (rulings_.size() < 3) rulings_.clear();
}

I2BOX LineJudge::cells_of(const CLUMP& line) const {
  auto cell_at = [this](F4COORD p) {
    return I2COORD(maps_.column_of(static_cast<int>(p.x)), maps_.row_of(static_cast<int>(p.y)));
  };
  return {cell_at(line.end_a), cell_at(line.end_b)};
}

// Near means within a sixth of the resolution, 50 pixels at 300. Only the kinds row and column can
// pass; underlines and grid lines get false wherever they lie, and so are judged further.
bool LineJudge::is_at_page_edge(const CLUMP& line) const {
  auto is_near = [](float place, int size, int margin) {
    return place < static_cast<float>(margin) || static_cast<float>(size) - place < static_cast<float>(margin);
  };
  if (line.kind == ClumpKind::row) return is_near(line.end_a.y, run_.image->y_size(), resolution_.y / 6);
  return line.kind == ClumpKind::column && is_near(line.end_a.x, run_.image->x_size(), resolution_.x / 6);
}

/// Whether the text right above a line leaves one of its ends bare.
bool LineJudge::overhangs_text(const CLUMP& line) const {
  // The scan runs from end_a to end_b, so end_a has to be the left end.
  const int first = std::max(maps_.column_of(static_cast<int>(line.end_a.x)), 0);
  const int last = std::min(maps_.column_of(static_cast<int>(line.end_b.x)), maps_.classes.width() - 1);
  const int top = maps_.row_of(static_cast<int>(line.end_a.y)) - underline_reach_;
  const int bottom = maps_.row_of(static_cast<int>(line.end_b.y)) - 1;
  int text_start = -1, text_end = -1;
  for (int column = first; column <= last; ++column) {
    for (int row = top; row <= bottom; ++row) {
      if ((maps_.classes.at(column, row) & cell::text) == 0) continue;
      if (text_start < 0) text_start = column;
      text_end = column;
      break;
    }
  }
  const int length = last - first;
  // For a line over columns 10 to 110 the length is 100. Text that starts at column 21 leaves 11
  // cells bare on the left, more than 10; text that ends at 99 reaches only 89, less than 90.
  // Either is enough. With no text above at all the answer is false.
  return text_start >= 0 && (text_start - first > kOverhang * length || text_end - first < (1 - kOverhang) * length);
}

/// Whether lines of the same length lie as far above as below, as on writing paper.
bool LineJudge::is_evenly_spaced(const CLUMP& line) const {
  const auto offset = static_cast<float>(resolution_.x / 10);
  const auto farthest = static_cast<float>(resolution_.y);
  float above = INFINITY, below = INFINITY;
  for (const CLUMP* other : rulings_) {
    // Both ends must agree to within a tenth of the resolution, so that only lines of about the
    // same place and length are compared. The line itself may be in the list; its distance of 0
    // counts neither as above nor as below.
    if (std::abs(other->end_a.x - line.end_a.x) > offset || std::abs(other->end_b.x - line.end_b.x) > offset) continue;
    const float distance = other->end_a.y - line.end_a.y;
    if (distance < 0) above = std::min(above, -distance);
    if (distance > 0) below = std::min(below, distance);
  }
  // At 300, neighbours 90 pixels above and 110 below pass, as they differ by 20 and less than 30
  // is asked. A side without a neighbour is still INFINITY and fails the first tests.
  return above <= farthest && below <= farthest && std::abs(above - below) < static_cast<float>(resolution_.y / 10);
}

bool LineJudge::touches_outlines(const CLUMP& line) const {
  for (const POLY_BASE* child : region_.children) {
    // Outlines flagged as parts of lines are passed over, or a line would be found to touch its
    // own pieces.
    if (!child->test_flag(NodeFlag::line_part) && child->box.touches(line.box)) return true;
  }
  return false;
}

bool LineJudge::stands_among_text(const CLUMP& line, Axis axis) const {
  // With textual PDF, a line that touches no other outline needs no look at the map.
  if (run_.textual_pdf && !touches_outlines(line)) return true;
  const bool is_ruling = axis == Axis::horizontal && !run_.textual_pdf && is_evenly_spaced(line);
  // Evenly spaced rulings need only single text cells near them; other lines need cells of a dense
  // area.
  const uint8_t wanted = is_ruling ? cell::text : cell::dense_area;

  const CellMap& map = maps_.classes;
  const I2BOX cells = cells_of(line);
  const Axis across = cross_axis(axis);
  const int first = std::max(low_side(cells, axis), 0);
  const int last = std::min(high_side(cells, axis), (axis == Axis::horizontal ? map.width() : map.height()) - 1);
  int with_text = 0;
  // Each position along the line counts at most once, however many cells beside it match. A line
  // of 200 cells thus needs more than 20 positions with text. One that lies wholly off the map has
  // none, and 0 > 0 makes it a grid line.
  for (int position = first; position <= last; ++position) {
    for (int beside = low_side(cells, across) - reach_; beside <= high_side(cells, across) + reach_; ++beside) {
      const uint8_t code = axis == Axis::horizontal ? map.at(position, beside) : map.at(beside, position);
      if ((code & wanted) == 0) continue;
      ++with_text;
      break;
    }
  }
  return with_text > kTextShare * std::max(last - first + 1, 0);
}

ClumpKind LineJudge::judge(const CLUMP& line) const {
  if (line.style != ClumpStyle::solid) return line.kind;
  switch (line.kind) {
    case ClumpKind::underline:
      // An underline stays one as long as text covers it nearly from end to end. With a given tree
      // and no textual PDF it stays one in any case. Otherwise it is judged like a row and can't
      // become an underline again here.
      if ((run_.tree_given && !run_.textual_pdf) || !overhangs_text(line)) return line.kind;
      [[fallthrough]];
    case ClumpKind::row:
    case ClumpKind::grid_row:
      // Without textual PDF, rows and columns along the page's edge keep their kind, whatever
      // stands beside them.
      if (!run_.textual_pdf && is_at_page_edge(line)) return line.kind;
      return stands_among_text(line, Axis::horizontal) ? ClumpKind::row : ClumpKind::grid_row;
    case ClumpKind::column:
    case ClumpKind::grid_column:
      if (!run_.textual_pdf && is_at_page_edge(line)) return line.kind;
      return stands_among_text(line, Axis::vertical) ? ClumpKind::column : ClumpKind::grid_column;
    default:
      return line.kind;
  }
}

// The kind is kept in three places that have to agree: the line, the tags of its members, and the
// map. There, separators carry the line mark and all other kinds the picture mark, so the opposite
// one is cleared. Members that aren't chains get the tag alone.
void set_kind(CLUMP& line, ClumpKind kind, const RegionMaps& maps) {
  line.kind = kind;
  const bool is_separator = kind == ClumpKind::row || kind == ClumpKind::column;
  for (POLY_BASE* member : line.members) {
    member->set_tag(static_cast<int>(kind));
    const POLY_STEP* outline = as_chain(member);
    if (!outline) continue;
    draw_outline_cells(*outline, maps, is_separator ? cell::picture : cell::line, OutlineDepth::alone,
                       CellChange::clear);
    draw_outline_cells(*outline, maps, is_separator ? cell::line : cell::picture, OutlineDepth::alone);
  }
}

}  // namespace

void mark_line_cells(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps) {
  // The rulings are gathered here, before any kind changes, so a line that is retyped in the loop
  // still serves as a neighbour for those after it.
  const LineJudge judge(run, region, maps);
  for (CLUMP* line : region.rule_lines) {
    const ClumpKind kind = judge.judge(*line);
    if (kind != line->kind) set_kind(*line, kind, maps);
  }
}

}  // namespace tevk
