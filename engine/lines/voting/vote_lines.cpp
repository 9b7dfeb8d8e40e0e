/*
 * Settles a page's lines from those it has, those of the tree and the frames of the regions. If
 * the page has an original image, the tree's lines are added where none runs yet; otherwise the
 * page's own lines are trimmed, joined by the frames and put to the vote. Either way double lines
 * are looked for last. A copy of the old lines is held until the end, to be put back on an error.
 */
#include "engine/lines/voting/vote_lines.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "engine/lines/page/double_lines.h"
#include "engine/lines/page/line_course.h"
#include "engine/lines/page/region_frames.h"
#include "engine/lines/page/tree_lines.h"
#include "engine/lines/voting/line_dumps.h"
#include "engine/lines/voting/line_trimming.h"
#include "engine/lines/voting/line_voter.h"
#include "engine/lines/voting/vote_report.h"
#include "engine/params/lines.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Horizontal lines from the bottom up, then vertical ones from the right to the left.
auto place_of(const RLINE& line) {
  // False sorts before true, which puts horizontal lines first. The negated place turns the order
  // round: y 900 comes before y 100.
  const bool vertical = std::abs(line.x2 - line.x1) <= std::abs(line.y2 - line.y1);
  return std::tuple(vertical, vertical ? -line.x1 : -line.y1);
}

/// Whether one of the lines runs where another was found, or beside it: soft edges are found as lines of their own.
bool has_line_at(const std::vector<RLINE>& lines, const RLINE& found) {
  constexpr int kSoftEdge = 2;  // pixels
  const Axis axis = found.is_vertical() ? Axis::vertical : Axis::horizontal;
  const LineCourse course = course_of(found, axis);
  return std::ranges::any_of(lines, [&](const RLINE& line) {
    const LineCourse other = course_of(line, axis);
    // Widths 2 and 4 allow sides up to 3 + 2 = 5 pixels apart. A found line from 100 to 300 needs
    // one line that covers more than 100 of its 200 pixels; shorter pieces don't add up.
    const int apart = std::abs(course.side_from - other.side_from);
    return line.is_vertical() == found.is_vertical() && apart <= (line.width + found.width) / 2 + kSoftEdge &&
           2 * (std::min(course.to, other.to) - std::max(course.from, other.from)) > course.length();
  });
}

void take_lines_of_tree(CPage& page, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& regions,
                        const Palette* palette) {
  for (const RLINE& line : lines_of_tree(tree, page, palette)) {
    // The page is asked anew each time, so a line just appended also keeps out later ones that run
    // there.
    if (!has_line_at(page.Lines(), line)) page.AppendLine(line);
  }
  add_region_frames(page, regions);
  std::vector<RLINE> lines = page.Lines();
  std::ranges::stable_sort(lines, {}, place_of);
  page.SetLines(std::move(lines));
}

/// Joins the pieces that rules were found in, with the lines that the page has already.
void settle_lines(CPage& page, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& regions, const Palette* palette) {
  show_page_lines(page, "Lines before LinePostProcessor");
  trim_page_lines(page);
  show_page_lines(page, "Lines after LinePostProcessor");
  // The frames come after the trimming, which so leaves them alone, and before the vote, in which
  // they take part.
  add_region_frames(page, regions);
  if (postprocess_Lines_LineVoting > 0) vote_page_lines(page, tree, palette);
  show_page_lines(page, "Lines after LineVoter");
}

}  // namespace

RECERR VoteLines(CPage& page, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& other_regions,
                 const Palette* palette) {
  if (!page.GetImage(kBilevelImage)) return kErrNoImage;
  const std::vector<RLINE> before = page.Lines();
  // The reports run inside the guard too, so an error in them also brings the old lines back.
  const RECERR error = run_guarded("votelines", __LINE__, [&] {
    report_found_lines(page, tree);
    const bool is_drawn_from_pdf = page.GetImage(kOriginalImage) != nullptr;
    if (is_drawn_from_pdf) {
      take_lines_of_tree(page, tree, other_regions, palette);
    } else {
      settle_lines(page, tree, other_regions, palette);
    }
    find_and_create_double_lines(page);
    show_page_lines(page, "Lines after find_and_create_double_lines");
    report_voted_lines(page, before);
  });
  if (error) page.SetLines(before);
  return error;
}

}  // namespace tevk
