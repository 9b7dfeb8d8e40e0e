/*
 * Takes the lines of one direction out of an outline in a single attempt. Pairs of edges are first
 * tidied and made into rules; pairs that are too steep are deleted, and others that give no rule
 * are put aside. Only when a rule was found is the outline cut into pieces. The result is then
 * checked, and either nested and handed to the caller or given up, in which case the attempt
 * counts no lines. Until the check is passed the new rules and clumps belong to Removal, whose
 * destructor frees them.
 */
#include "engine/lines/cutting/removal_attempt.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/lines/cutting/pair_tidying.h"
#include "engine/lines/cutting/piece_nesting.h"
#include "engine/lines/cutting/removal_check.h"
#include "engine/lines/cutting/rule_cutting.h"
#include "engine/lines/line_connections.h"
#include "engine/lines/line_views.h"
#include "engine/lines/touching/touching_edges.h"
#include "engine/params/lines.h"
#include "engine/run/run_state.h"
#include "host/base/list_moves.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr double kMaxSlope = 0.1;  // of a pair that is level

// Loose pieces at the ends of a line, in pixels.
constexpr int kPieceSize = 8;       // that they may have at least,
constexpr int kPieceSlack = 3;      // or so much more than the line is thick
constexpr float kEndDistance = 4;   // from the line's end
constexpr double kThinPiece = 1.5;  // steps to a pixel of area

// Pieces that may be junctions of a grid.
constexpr int kMinJunction = 5;

/// Whether the outline itself carries a line, not only its holes.
bool lies_on_outline(const DLIST<SEGMENT_LINE>& lines) {
  // Reads `on_root` before this attempt's tidying works it out anew, so it has to be set already
  // when the lists come in.
  for (const SEGMENT_LINE* line : lines) {
    if (line->on_root || line->partner->on_root) return true;
  }
  return false;
}

/// Brings both edges into the form that the outline is cut by.
void tidy_pair(const TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line, POLY_STEP& outline) {
  // The order matters: both edges need their final runs before overlaps are cut away, and the
  // trimming along the line compares the ends of both. The last two calls differ in their roles:
  // one matches the line's start with the partner's end, the other the partner's start with the
  // line's end.
  tidy_line_segments(work, d, line, outline);
  tidy_line_segments(work, opposite(d), *line.partner, outline);
  prune_segments_across(work, d, line);
  prune_segments_across(work, opposite(d), *line.partner);
  prune_segments_along(d, line);
  prune_segments_along(opposite(d), *line.partner);
}

bool segment_line_pair_is_level(Direction d, const SEGMENT_LINE& line) {
  const SEGMENT_LINE& partner = *line.partner;
  if (!line.candidate || !partner.candidate || line.segments.empty() || partner.segments.empty()) return true;
  if (d != EAST && d != NORTH) return true;
  const I2COORD way = line.end - line.start;
  const I2COORD back = partner.end - partner.start;
  if (along(d, way) == 0 || along(d, back) == 0) return true;
  const double slope = static_cast<double>(across(d, way)) / along(d, way);
  // The partner runs backwards, which turns the sign of both its parts and leaves the slope the
  // same, so the two can be averaged. With (200, 6) and (-200, -10) they are 0.03 and 0.05, and
  // the mean 0.04 counts as level. The returns above accept a pair whose slope can't be judged.
  return std::abs(slope + static_cast<double>(across(d, back)) / along(d, back)) / 2 < kMaxSlope;
}

void drop_empty_segments(SEGMENT_LINE& line) {
  const auto is_empty = [](const LINE_SEGMENT& run) { return run.start == run.end; };
  take_matching(line.segments, is_empty, [](const LINE_SEGMENT* run) { delete run; });
}

/// The largest loose piece that may belong to a line.
int piece_limit(const CLUMP& line) { return std::max(kPieceSize, static_cast<int>(line.thickness + kPieceSlack)); }

bool is_close(float a, float b) { return std::abs(a - b) < kEndDistance; }

/// Lengthens a line by a thin piece that lies at one of its ends.
bool take_end_piece(CLUMP& line, const I2BOX& piece) {
  const Direction d = line.kind == ClumpKind::row ? EAST : SOUTH;
  const int from = along(d, piece.top_left());
  const int to = along(d, piece.bottom_right());
  const int low = across(d, piece.top_left());
  const int high = across(d, piece.bottom_right());
  if (high - low > piece_limit(line)) return false;
  const float middle = static_cast<float>(low + high) / 2;
  auto move_end = [d](F4COORD& end, float place) { end = axis_point(d, place, across(d, end)); };
  // At `end_a` the piece's far side has to meet the line, at `end_b` its near side. For a row that
  // begins at (100,50), a piece from x = 90 to 98 around y = 50 is close enough, and the end moves
  // to 90. The min and max let an end move outwards only; its place across the line stays.
  if (is_close(middle, across(d, line.end_a)) && is_close(to, along(d, line.end_a))) {
    move_end(line.end_a, std::min<float>(along(d, line.end_a), from));
    return true;
  }
  if (is_close(middle, across(d, line.end_b)) && is_close(from, along(d, line.end_b))) {
    move_end(line.end_b, std::max<float>(along(d, line.end_b), to));
    return true;
  }
  return false;
}

/// Gives known lines the pieces that go on with them.
void extend_clumps_with_pieces(DLIST<POLY_BASE>& pieces, DLIST<CLUMP>& lines) {
  for (CLUMP* line : lines) {
    // The pieces are hung under the parent of the line's first member, so a line without members
    // or without a parent takes none.
    POLY_BASE* parent = line->members.empty() ? nullptr : line->members.front()->parent;
    if (!parent) continue;
    const auto goes_on = [line](const POLY_BASE& piece) {
      // Thinness has to be tested first, because take_end_piece already moves the line's end when
      // it says yes. A piece of area 20 needs at least 30 steps. Later pieces are measured from
      // the moved end, so several in a row can be taken.
      return piece.step_count >= kThinPiece * std::abs(piece.area) && take_end_piece(*line, piece.box);
    };
    take_matching(pieces, goes_on, [&](POLY_BASE* piece) {
      line->box |= piece->box;
      line->members.append_at_end(piece);
      piece->set_flag(NodeFlag::line_part, true);
      parent->add_child(piece);
    });
  }
}

/// Deletes specks at the ends of lines.
void drop_line_end_debris(DLIST<POLY_BASE>& pieces, const DLIST<CLUMP>& lines) {
  for (const CLUMP* line : lines) {
    const int limit = piece_limit(*line);
    const auto is_debris = [&](const POLY_BASE& piece) {
      const F4COORD centre = (F4COORD(piece.box.top_left()) + F4COORD(piece.box.bottom_right())) / 2;
      auto lies_at = [centre](F4COORD end) { return is_close(centre.x, end.x) && is_close(centre.y, end.y); };
      // Small in both directions and close to an end in both coordinates: a speck beside the
      // middle of the line isn't touched.
      return piece.box.width() <= limit && piece.box.height() <= limit &&
             (lies_at(line->end_a) || lies_at(line->end_b));
    };
    take_matching(pieces, is_debris, delete_poly);
  }
}

/// On a page of colour areas the pieces stay flat: what fills the gaps that the cut made is dissolved in the end.
void mark_table_pieces(const POLY_STEP& outline, CutOutlines& cut) {
  auto mark = [](POLY_BASE& piece) {
    piece.set_shape(ShapeFlag::lines_handled, true);
    if (piece.test_flag(NodeFlag::colour_hole) && piece.children.size() == 1) {
      piece.children.front()->set_shape(ShapeFlag::lines_handled, true);
    }
  };
  for (POLY_BASE* piece : cut.characters) {
    // Pieces whose area has the other sign than the outline's are the gaps, and only these are
    // dissolved; the others take over the outline's colour.
    if ((piece->area < 0) != (outline.area < 0)) {
      piece->set_shape(kDissolved, true);
      mark(*piece);
    } else {
      piece->set_color(outline.get_color());
    }
  }
  for (POLY_BASE* piece : cut.dead) {
    piece->parent = outline.parent;
    mark(*piece);
  }
}

class Removal {
 public:
  Removal(TOUCHCHAR_WORK& work, POLY_STEP& outline, Direction d, const LineSeparation& separation, SegmentLines& lines)
      : work_(work),
        outline_(outline),
        direction_(d),
        separation_(separation),
        edges_(lines[d]),
        opposite_edges_(lines[opposite(d)]) {}
  // After a successful finish both lists have been handed on and are empty; after a failure or a
  // cancelled run this frees the rules and their clumps.
  ~Removal() {
    delete_poly_list(rules_);
    delete_clump_list(clumps_);
  }

  /// Makes lines of the pairs of edges that are longer than the limit, and puts the others aside.
  void cut_rules(int min_length) {
    DLIST_ITERATOR<SEGMENT_LINE> at(edges_);
    at.begin();
    // Either the iterator moves on or the current line is removed, so each round handles a new
    // pair. A line and its partner must leave their two lists together, or the lists would no
    // longer match.
    while (SEGMENT_LINE* line = *at) {
      if (run_is_cancelled()) return;
      tidy_pair(work_, direction_, *line, outline_);
      // Steep pairs are deleted for good, even when the caller collects unused lines.
      if (!segment_line_pair_is_level(direction_, *line)) {
        at.remove();
        opposite_edges_.remove(line->partner);
        delete line->partner;
        delete line;
        continue;
      }
      if (cut_rule(*line, min_length)) {
        at.next();
      } else {
        at.remove();
        put_aside(line);
      }
    }
  }

  bool found_rules() const { return !clumps_.empty(); }

  /// Takes the rules out of the outline. False, with the outline as it was, when it would have fallen apart, or when
  /// the run was cancelled meanwhile.
  bool finish(RemovedLines& removed) {
    // The cut comes first, then lines known from earlier attempts take the pieces that go on with
    // them, and only then are specks at the ends of the new lines deleted. The check below
    // therefore judges what is left after both.
    CutOutlines cut = chsegs(work_, edges_, direction_, outline_);
    extend_clumps_with_pieces(cut.characters, removed.clumps);
    drop_line_end_debris(cut.characters, clumps_);
    const bool table_form = separation_.mode.has(RemovalMode::table_form);
    // Cancelling is tested first, which spares the two checks. On this way out the pieces are
    // deleted and the dead outlines go back under the outline; `rules_` and `clumps_` stay here
    // for the destructor.
    if (run_is_cancelled() || check_line_removal_failure(outline_, cut, rules_, !table_form) ||
        is_drawing(outline_, cut, rules_, work_.image->x_resolution())) {
      if (touchline_displaylineremovalfailure) show_cut("check_line_removal_failure", cut);
      outline_.set_flag(NodeFlag::line_part, false);
      outline_.adopt_children(cut.dead);
      delete_poly_list(cut.characters);
      return false;
    }
    if (touchline_display_outlines) show_cut("Step 1", cut);
    if (touchline_display_lists) show_lists(cut);
    removed.lines.splice_back(rules_);
    removed.clumps.splice_back(clumps_);
    // In this form the dead outlines go out among the characters. That has to happen before
    // nest_pieces, which would otherwise empty them and delete those that aren't parts of lines.
    if (table_form) {
      mark_table_pieces(outline_, cut);
      removed.characters.splice_back(cut.dead);
    }
    nest_pieces(outline_, cut, removed);
    // Marking and showing need the pieces still in `cut`, so both come before the list is handed
    // over.
    mark_junctions(cut.characters);
    show_result(cut.characters, removed);
    removed.characters.splice_back(cut.characters);
    if (separation_.unused_lines) {
      for (DLIST<SEGMENT_LINE>* lines : {&edges_, &opposite_edges_}) {
        // The runs hold plain pointers to outlines, and some of those were deleted while nesting,
        // so the links are cut before the edges are kept for later.
        for (SEGMENT_LINE* line : *lines) forget_outlines(*line);
      }
      (*separation_.unused_lines)[direction_].splice_back(edges_);
      (*separation_.unused_lines)[opposite(direction_)].splice_back(opposite_edges_);
    }
    return true;
  }

 private:
  /// Characters, what dies, and rules.
  void show_cut(const char* caption, const CutOutlines& cut) const {
    show_outlines(*work_.image, caption, {{cut.characters, 7, 1}, {cut.dead, 3}, {rules_, 8}});
  }

  void show_lists(const CutOutlines& cut) const {
    const PIXELS& image = *work_.image;
    show_outlines(image, "analyse_lines: rule lines", {{rules_, 3}});
    show_rule_lines(image, "analyse_lines: segments & rule line", edges_, clumps_);
    show_outlines(image, "analyse_lines: dead list", {{cut.dead, 3}});
    show_outlines(image, "analyse_lines: char list", {{cut.characters, 3}});
  }

  void show_result(const DLIST<POLY_BASE>& characters, const RemovedLines& removed) const {
    const PIXELS& image = *work_.image;
    if (touchline_display_outlines) {
      show_outlines(image, "Step 6", {{characters, 7}, {removed.inside, 17}, {removed.lines, 8}});
    }
    if (touchline_display_chars) show_outlines(image, "output_chars", {{characters, 6, 1}});
    if (touchline_display_lists) {
      show_outlines(image, "attempt_line_removal: output_lines", {{removed.lines, 7, 1}});
      show_outlines(image, "attempt_line_removal: output-chars", {{characters, 7, 1}});
      show_outlines(image, "attempt_line_removal: inside_chars", {{removed.inside, 7, 1}});
    }
    if (touchline_DisplayUnderlinesOutline) {
      show_outlines(image, "outline of underlines and touching chars", {{characters, 3, 1}, {removed.lines, 6, 1}});
    }
  }

  bool cut_rule(SEGMENT_LINE& line, int min_length) {
    SEGMENT_LINE& partner = *line.partner;
    drop_empty_segments(line);
    drop_empty_segments(partner);
    // The overlaps are pruned once more after this step, so that merging again starts from runs in
    // order.
    if (touchline_touchchar_ImproveTouchingCharacters) {
      improve_touching_characters(work_, direction_, line);
      prune_segments_across(work_, direction_, line);
      prune_segments_across(work_, opposite(direction_), partner);
    }
    merge_segment_lines(line);
    DLIST<POLY_BASE> pieces = cut_outlines_at_segments(outline_, line, direction_);
    std::unique_ptr<CLUMP> clump;
    // The length must exceed the limit; one equal to it isn't enough. Without a clump the pieces
    // just cut are deleted and the caller puts the pair aside.
    if (line_segment_length(line) > min_length && is_searched(line)) clump = make_line_clump(line, pieces);
    if (!clump) {
      delete_poly_list(pieces);
      return false;
    }
    for (POLY_BASE* piece : pieces) piece->set_color(outline_.get_color());
    rules_.splice_back(pieces);
    clumps_.append_at_end(clump.release());
    return true;
  }

  bool is_searched(const SEGMENT_LINE& line) const {
    if (!separation_.mode.has(RemovalMode::searched_only)) return true;
    const SEGMENT_LINE& partner = *line.partner;
    // The partner runs the other way, so the line's start is averaged with the partner's end,
    // which gives the middle of the stroke: (0,10) and (0,14) make (0,12). When only searched
    // lines are wanted but none are given, no line passes.
    return separation_.searched &&
           lies_on_line((line.start_f + partner.end_f) / 2, (line.end_f + partner.start_f) / 2, *separation_.searched);
  }

  // The caller has already taken the line out of its list; here the partner follows. Both then
  // belong to the unused lines, or are deleted if nobody collects them.
  void put_aside(SEGMENT_LINE* line) {
    SEGMENT_LINE* partner = line->partner;
    opposite_edges_.remove(partner);
    if (separation_.unused_lines) {
      forget_outlines(*line);
      forget_outlines(*partner);
      (*separation_.unused_lines)[direction_].append_at_end(line);
      (*separation_.unused_lines)[opposite(direction_)].append_at_end(partner);
    } else {
      delete line;
      delete partner;
    }
  }

  void mark_junctions(const DLIST<POLY_BASE>& pieces) const {
    const int limit = work_.image->x_resolution() / 10;
    for (POLY_BASE* piece : pieces) {
      const auto [shorter, longer] = std::minmax({piece->box.width(), piece->box.height()});
      // At 300 dots per inch the limit is 30: a piece of 12 by 20 is marked, as 12 > 5, 20 < 30
      // and 20 < 24. One of 8 by 20 isn't, because it is more than twice as long as wide.
      if (shorter > kMinJunction && longer < limit && longer < 2 * shorter) piece->set_flag(NodeFlag::framed, true);
    }
  }

  TOUCHCHAR_WORK& work_;
  POLY_STEP& outline_;
  Direction direction_;
  const LineSeparation& separation_;
  DLIST<SEGMENT_LINE>& edges_;
  DLIST<SEGMENT_LINE>& opposite_edges_;
  DLIST<POLY_BASE> rules_;
  DLIST<CLUMP> clumps_;
};

}  // namespace

int attempt_line_removal(TOUCHCHAR_WORK& work, POLY_STEP& outline, const RemovalAttempt& attempt,
                         const LineSeparation& separation, SegmentLines& lines, RemovedLines& removed) {
  const Direction d = attempt.direction;
  if (!lies_on_outline(lines[d])) return 0;
  // At a resolution of 300 this is 37, halved 18, and a `max_min_length` of 15 lowers it to 15. A
  // cap of 0 or less is ignored.
  int min_length = work.image->x_resolution() / 8;
  if (attempt.halve_length) min_length /= 2;
  if (attempt.max_min_length > 0) min_length = std::min(min_length, attempt.max_min_length);

  // The list may already hold lines from earlier attempts, so the result is the difference and
  // counts only the new ones.
  const std::size_t known = removed.clumps.size();
  Removal removal(work, outline, d, separation, lines);
  removal.cut_rules(min_length);
  if (run_is_cancelled() || !removal.found_rules() || !removal.finish(removed)) return 0;
  return static_cast<int>(removed.clumps.size() - known);
}

}  // namespace tevk
