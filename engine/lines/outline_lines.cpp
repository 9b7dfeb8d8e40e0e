/*
 * Takes the rule lines out of one outline and puts what remains in its place. `OutlineAnalysis`
 * cuts lines of one direction, searches the pieces between them for lines of the other, and sends
 * promising remainders back through `analyse_outline`, so the analysis nests. Finished pieces
 * gather in lists, from which the cells are built before the outline is replaced and deleted. The
 * iterator passed in is shared by these steps: when the analysis returns, it stands behind the
 * outline or its replacements, and callers rely on that.
 */
#include "engine/lines/outline_lines.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/decomp/outlines/contour_options.h"
#include "engine/lines/cutting/removal_attempt.h"
#include "engine/lines/edges/segment_finder.h"
#include "engine/lines/line_connections.h"
#include "engine/lines/line_handover.h"
#include "engine/lines/line_views.h"
#include "engine/lines/outline_shape_tests.h"
#include "engine/lines/tables/cell_filling.h"
#include "engine/lines/tables/page_line_bars.h"
#include "engine/lines/tables/separator_pieces.h"
#include "engine/lines/tables/table_cells.h"
#include "engine/model/outlines/stroke_slant.h"
#include "engine/model/regions/region.h"
#include "engine/params/lines.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constinit INT_THRESHOLD pieces_on_crossed_line{4};

constexpr int kMaxNesting = 100;          // of tables in tables; each takes room on the stack
constexpr double kTouchingAspect = 0.66;  // of the usual length to thickness, for pieces between two lines
constexpr std::size_t kBoxSides = 3;      // more rules than that may be a grid
constexpr int kCrowdedJunctions = 2;      // more of them in a low outline make a crowded table

/// Whether the outline runs along its box and is solid.
bool is_black_frame(const POLY_STEP& outline, const PIXELS& image, bool table_form) {
  const int width = outline.box.width();
  const int height = outline.box.height();
  const int resolution = image.x_resolution();
  const int area = std::abs(outline.area);
  // At a resolution of 300 both sides must be above 30 pixels, and the area below above 300 * 30 /
  // 3 = 3000.
  if (width <= resolution / 10 || height <= image.y_resolution() / 10) return false;
  if (area <= resolution * (resolution / 10) / 3) return false;
  // Small boxes get more slack, as a few pixels weigh more there. For 400 by 40 the terms are
  // 0.06, 4 / 40 = 0.1 and 3 / 400, so the factor is 1.1. Table form uses a fixed 1.05 instead.
  const double slack = std::max({0.06, static_cast<double>(std::max(3, width / 100)) / height,
                                 static_cast<double>(std::max(3, height / 100)) / width});
  if (!approximately_equal_double(static_cast<double>(width) * height, area, table_form ? 1.05 : 1 + slack)) {
    return false;
  }
  return outline.is_box_frame({std::max(5, height / 50), std::max(5, width / 50)});
}

/// A vertical line that many characters stand on isn't one between columns.
void mark_crossed_columns(const DLIST<CLUMP>& lines, const DLIST<POLY_BASE>& pieces) {
  for (CLUMP* line : lines) {
    if (line->kind != ClumpKind::column) continue;
    const F4COORD way = line->end_b - line->end_a;
    // This is the square of the length, which is what the dot products with `way` have to be
    // compared with; no root is needed.
    const float length = F4COORD::dot(way, way);
    int crossing = 0;
    for (const POLY_BASE* piece : pieces) {
      const F4COORD upper_right = F4COORD(piece->box.right, piece->box.top) - line->end_a;
      const F4COORD lower_left = F4COORD(piece->box.left, piece->box.bottom) - line->end_a;
      // Counts a piece whose upper right corner lies on one side of the line and whose lower left
      // corner lies on the other, between the two ends. For a line from (50, 100) to (50, 0), a
      // piece from 45 to 55 across and 40 to 60 up gives dot products of 4000 and 6000 against
      // 10000, and cross products of 500 and -500, so it crosses.
      crossing += F4COORD::dot(way, upper_right) > 0 && F4COORD::cross(way, upper_right) > 0 &&
                  F4COORD::dot(way, lower_left) < length && F4COORD::cross(way, lower_left) < 0;
    }
    if (crossing >= pieces_on_crossed_line) line->kind = ClumpKind::crossed_line;
  }
}

// Declared ahead because the class calls it for parts of parts, and it in turn creates the class.
void analyse_outline(TOUCHCHAR_WORK& work, DLIST_ITERATOR<POLY_BASE>& at, Direction first,
                     const LineSeparation& separation);

class OutlineAnalysis {
 public:
  // The iterator must stand on a chain, as the result of `as_chain` is used at once. `separation`
  // is copied because its mode and its list of unused edges are changed here.
  OutlineAnalysis(TOUCHCHAR_WORK& work, DLIST_ITERATOR<POLY_BASE>& at, Direction d, const LineSeparation& separation)
      : work_(work), image_(*work.image), at_(at), outline_(*as_chain(*at)), direction_(d), separation_(separation) {
    // From here on the pointer can be used without a test. Nested separations get it too, so it
    // must not outlive this object.
    if (!separation_.unused_lines) separation_.unused_lines = &own_unused_lines_;
  }
  ~OutlineAnalysis() {
    clear(lines_);
    clear(own_unused_lines_);
    delete_clump_list(removed_.clumps);
  }

  void run() {
    if (touchline_display_lists) show_outlines(image_, "analyse_lines: outline", {{outline_, 6, 1}});
    const int count = remove_lines();
    // Cleared once the outline is cut; the nested separations below would otherwise take whole
    // outlines for lines.
    separation_.mode.set(RemovalMode::pdf_underline, false);
    const bool table_form = separation_.mode.has(RemovalMode::table_form);
    // Must be known before the pieces are examined, since in table form a piece of a black frame
    // is searched whatever its measure.
    is_frame_ = is_black_frame(outline_, image_, table_form);
    mark_comb_separators({outline_, image_.x_resolution(), count, is_frame_}, removed_.clumps, removed_.characters,
                         separation_.mode);
    while (POLY_BASE* piece = removed_.characters.pop_front()) examine_piece(piece);
    // Nothing was cut and nothing is left over: the outline stays in the list, and the search goes
    // on among its children.
    if (done_.empty() && removed_.lines.empty() && equal_.empty()) {
      at_.next();
      separate_lines_in_list(work_, outline_.children, separation_);
      return;
    }
    // Needs the finished pieces, and has to come before the cells are built and the members
    // tagged, since it may change the kind of a line.
    mark_crossed_columns(removed_.clumps, done_);
    join_collinear_clumps(removed_.clumps);
    POLY_REGN* table = build_cells();
    replace_outline(table);
  }

 private:
  static void clear(SegmentLines& lines) {
    for (DLIST<SEGMENT_LINE>& list : lines) free_segment_line_list(list);
  }

  bool takes_one_direction() const {
    return separation_.mode.has(RemovalMode::horizontal_only) || separation_.mode.has(RemovalMode::vertical_only);
  }
  int resolution() const { return image_.x_resolution(); }
  // Without given options, a default-constructed set is used.
  CONTOUR_OPTIONS options() const { return separation_.options ? *separation_.options : CONTOUR_OPTIONS(); }

  bool touches_lines(const POLY_STEP& piece) const {
    return ends_touch_crossing_lines(piece, separation_.unused_lines->front(), touching_distance(resolution()));
  }

  /// Cuts the lines of the first direction out of the outline, or those of the other when there are none.
  int remove_lines() {
    if (separation_.mode.has(RemovalMode::pdf_underline)) return take_whole_outline();
    const CONTOUR_OPTIONS limits = options();
    // At a resolution of 300 the least length is 300 / 8 = 37 pixels. Edges that make no line go
    // to `unused_lines`, where `touches_lines` looks for them later.
    const int length = limits.length != 0 ? limits.length : resolution() / 8;
    find_line_segments(work_, outline_, {length, limits.tolerance, separation_.unused_lines}, lines_);
    const int count = attempt(outline_, direction_, false, removed_);
    if (count > 0 || takes_one_direction()) return count;
    // The change stays in force: `examine_piece` searches across `direction_`, so it then tries
    // the direction that failed on the whole outline.
    direction_ = static_cast<Direction>(direction_ ^ 1);
    return attempt(outline_, direction_, false, removed_);
  }

  int attempt(POLY_STEP& outline, Direction d, bool halve, RemovedLines& removed) {
    return attempt_line_removal(work_, outline, {d, halve, options().length}, separation_, lines_, removed);
  }

  int take_whole_outline() {
    const I2BOX& box = outline_.box;
    const float middle = static_cast<float>(box.top + box.bottom) / 2;
    auto line = std::make_unique<CLUMP>();
    line->kind = ClumpKind::row;
    line->end_a = {static_cast<float>(box.left), middle};
    line->end_b = {static_cast<float>(box.right), middle};
    // Nothing has been changed up to here, so returning 0 leaves the outline as it was.
    if (!is_searched(*line)) return 0;
    line->box = box;
    line->length = static_cast<float>(box.width());
    // A solid bar of 60 by 3 has an area of 180 and gets a thickness of 180 / 60 = 3.
    line->thickness = std::abs(outline_.area) / line->length;
    // The line needs an outline that lasts, and the original is deleted at the end of
    // `replace_outline`.
    POLY_BASE* copy = outline_.duplicate();
    copy->parent = outline_.parent;
    copy->set_color(outline_.get_color());
    copy->set_flag(NodeFlag::line_part, true);
    line->members.append_at_end(copy);
    removed_.lines.insert_at_front(copy);
    removed_.clumps.append_at_end(line.release());
    return 1;
  }

  // With `searched_only` but no list, no line passes.
  bool is_searched(const CLUMP& line) const {
    return !separation_.mode.has(RemovalMode::searched_only) ||
           (separation_.searched && lies_on_line(line.end_a, line.end_b, *separation_.searched));
  }

  /// Looks for lines of the other direction on what was left between those of the first.
  void examine_piece(POLY_BASE* node) {
    POLY_STEP* piece = as_chain(node);
    // The mark is read once and cleared, so that it doesn't stay on the piece in the tree.
    const bool separates = node->test_shape(kSeparatorPiece);
    node->set_shape(kSeparatorPiece, false);
    // Pieces that won't be searched go to `done_`, also on cancellation, so that they still come
    // back into the tree.
    if (!piece || run_is_cancelled() || takes_one_direction() || piece->test_shape(ShapeFlag::lines_handled) ||
        piece->test_flag(NodeFlag::pattern)) {
      return done_.append_at_end(node);
    }
    const double measure = line_measure(*piece);
    bool touches = false;
    // The order of the tests matters: `touches` is set only when the measure and the box test
    // haven't already decided. The looser limits below are thus for pieces that need the touching
    // lines as evidence.
    const bool may_hold_lines = measure >= 0 || (piece->step_count > kManySteps && is_not_box_frame(*piece)) ||
                                (measure > kFarFromLine && (touches = touches_lines(*piece))) ||
                                separation_.mode.has(RemovalMode::all_outlines) ||
                                (separation_.mode.has(RemovalMode::table_form) && is_frame_) || separates ||
                                is_table_rule_bar(*piece, image_);
    if (!may_hold_lines) return done_.append_at_end(node);

    // Frees the edges of the outline or of the previous piece; the attempt must see this piece's
    // edges alone.
    clear(lines_);
    CONTOUR_OPTIONS limits = options();
    int length = limits.length != 0 ? limits.length : resolution() / 8;
    // At a resolution of 300 this accepts lines of 15 pixels instead of 37, with 0.66 of the usual
    // tolerance. Options given by the caller are left as they are.
    if (touches && !separation_.options) {
      limits.tolerance *= kTouchingAspect;
      length = resolution() / 20;
    }
    // The unused edges of a piece aren't collected, so `touches_lines` goes on comparing with
    // those of the whole outline.
    find_line_segments(work_, *piece, {length, limits.tolerance, nullptr}, lines_);
    RemovedLines parts;
    // The lines found so far are lent to the attempt and taken back afterwards together with the
    // new ones.
    parts.clumps.splice_back(removed_.clumps);
    const int count = attempt(*piece, static_cast<Direction>(direction_ ^ 1), touches, parts);
    removed_.clumps.splice_back(parts.clumps);
    removed_.lines.splice_back(parts.lines);
    removed_.inside.splice_back(parts.inside);
    // The parts now stand for the piece, which belongs to no list any more and is deleted here.
    if (count > 0) {
      delete_poly(piece);
      examine_parts(parts.characters);
    } else if (!((separates || is_table_rule_bar(*piece, image_)) && take_as_column(*piece))) {
      done_.append_at_end(piece);
    }
  }

  /// Takes a piece that is itself a rule between two columns.
  bool take_as_column(POLY_STEP& piece) {
    const float x = fit_axis(piece, false).x;
    auto line = std::make_unique<CLUMP>();
    line->kind = ClumpKind::column;
    line->end_a = {x, static_cast<float>(piece.box.top)};
    line->end_b = {x, static_cast<float>(piece.box.bottom)};
    // Refusing comes before the piece is touched, so the caller can still put it elsewhere.
    if (!is_searched(*line)) return false;
    line->box = piece.box;
    line->length = static_cast<float>(piece.box.height());
    line->thickness = std::abs(piece.area) / line->length;
    // The piece itself becomes the member, without a copy: it has already left its list and isn't
    // deleted with the outline.
    line->members.append_at_end(&piece);
    removed_.clumps.append_at_end(line.release());
    piece.set_flag(NodeFlag::line_part, true);
    piece.parent = outline_.parent;
    removed_.lines.insert_at_front(&piece);
    return true;
  }

  /// Pieces of pieces may hold further lines.
  void examine_parts(DLIST<POLY_BASE>& parts) {
    DLIST_ITERATOR<POLY_BASE> at(parts);
    at.begin();
    while (POLY_BASE* node = *at) {
      const POLY_STEP* part = as_chain(node);
      if (!part || part->test_flag(NodeFlag::pattern) || !may_be_line(*part)) {
        at.next();
      } else if (roughly_equal_outlines(outline_, *part)) {
        equal_.append_at_end(at.remove());
      } else {
        // Moves the iterator on by itself and leaves the replacements in `parts`, from where they
        // reach `done_` below.
        analyse_outline(work_, at, direction_, separation_);
      }
    }
    done_.splice_back(parts);
  }

  bool may_be_line(const POLY_STEP& part) const {
    if (separation_.mode.has(RemovalMode::all_outlines)) return true;
    const double measure = line_measure(part);
    return measure >= 0 || (measure > kFarFromLine && touches_lines(part));
  }

  /// The regions of the cells go before the outline; what lies in them has then left the lists.
  POLY_REGN* build_cells() {
    if (touchline_display_roughlyequaloutlines && !equal_.empty()) {
      show_outlines(image_, "roughly_equal", {{equal_, 3}});
    }
    // A single line encloses nothing.
    if (removed_.clumps.size() < 2) return nullptr;
    DLIST<POLY_BASE> cells;
    POLY_REGN* table = nullptr;
    // Two or three lines make at most a box with an open side, so `table` stays null and the lines
    // later go to the parent. From four on, a grid is tried.
    if (removed_.clumps.size() <= kBoxSides) {
      build_box_cell(outline_, removed_.clumps, cells);
    } else {
      int junctions = 0;
      // The flag counts as 0 or 1. At a resolution of 300, an outline lower than 150 pixels with
      // three or more such pieces is crowded.
      for (const POLY_BASE* piece : done_) junctions += piece->test_flag(NodeFlag::framed);
      const bool crowded = outline_.box.height() < resolution() / 2 && junctions > kCrowdedJunctions;
      table = build_table_cells(outline_.box, removed_.clumps, cells, crowded);
      if (!cells.empty()) drop_junctions(removed_.clumps, cells, done_);
    }
    if (cells.empty()) return nullptr;
    // Refers to the iterator and the lists themselves, so that filling the cells can take pieces
    // out of them. Its own `equal` list is added to ours afterwards.
    RuledParts parts{at_, removed_.inside, done_, {}};
    fill_cells(work_, separation_, table, cells, parts);
    equal_.splice_back(parts.equal);
    return table;
  }

  void replace_outline(POLY_REGN* table) {
    // Only leaves the list here; its parent and the debug views are still needed, so it is deleted
    // last.
    at_.remove();
    for (const CLUMP* line : removed_.clumps) {
      // Has to be done before the clumps are handed over, and after their kinds are settled.
      for (POLY_BASE* member : line->members) member->set_tag(static_cast<int>(line->kind));
    }
    POLY_BASE* parent = outline_.parent;
    hand_over_lines(image_, table ? table : parent, separation_.mode, removed_);

    // Set before the nested separations run, since these hand their own lines to the parent of the
    // outline they work on.
    for (DLIST<POLY_BASE>* list : {&removed_.inside, &removed_.lines, &done_, &equal_}) {
      for (POLY_BASE* node : *list) node->parent = parent;
    }
    // Searched while still in a list of its own. Everything then goes in before the iterator, so
    // the caller's walk doesn't meet it a second time.
    separate_lines_in_list(work_, removed_.inside, separation_);
    at_.splice_before(removed_.lines);
    if (touchline_display_lists) {
      show_outlines(image_, "analyse_lines: inner_list", {{outline_, 6}, {removed_.inside, 7, 1}});
      show_outlines(image_, "analyse_lines: done_list", {{done_, 7, 1}});
      show_outlines(image_, "analyse_lines: out_it before insert_list", {{at_.list(), 7, 1}});
    }
    at_.splice_before(removed_.inside);
    // The pieces themselves have been examined, so only what lies inside them is searched.
    for (POLY_BASE* piece : done_) separate_lines_in_list(work_, piece->children, separation_);
    at_.splice_before(done_);
    at_.splice_before(equal_);
    if (touchline_display_lists) {
      show_outlines(image_, "analyse_lines: out_it after insert_list", {{at_.list(), 7, 1}});
    }
    delete_poly(&outline_);
  }

  TOUCHCHAR_WORK& work_;
  const PIXELS& image_;
  DLIST_ITERATOR<POLY_BASE>& at_;
  POLY_STEP& outline_;
  Direction direction_;
  // Our own copy; nested separations get this one, not the caller's.
  LineSeparation separation_;
  // Edges of whatever is being cut at the moment: first the outline, then one piece after another.
  SegmentLines lines_;
  SegmentLines own_unused_lines_;
  bool is_frame_ = false;
  RemovedLines removed_;
  DLIST<POLY_BASE> done_;
  // Parts nearly equal to the outline, which go back into the tree without another search.
  DLIST<POLY_BASE> equal_;
};

void analyse_outline(TOUCHCHAR_WORK& work, DLIST_ITERATOR<POLY_BASE>& at, Direction first,
                     const LineSeparation& separation) {
  // At the limit the outline stays uncut, but the iterator must still move on, or the caller would
  // offer the same node again.
  if (work.nesting >= kMaxNesting) {
    at.next();
    return;
  }
  // Counted in the shared work record, so that levels reached through `separate_lines_in_list` are
  // included.
  ++work.nesting;
  OutlineAnalysis(work, at, first, separation).run();
  --work.nesting;
}

}  // namespace

void analyse_lines(TOUCHCHAR_WORK& work, DLIST_ITERATOR<POLY_BASE>& outline, const LineSeparation& separation) {
  // Starting with `EAST` also suits `horizontal_only`, because a restricted mode doesn't go on to
  // the other direction.
  analyse_outline(work, outline, separation.mode.has(RemovalMode::vertical_only) ? NORTH : EAST, separation);
}

}  // namespace tevk
