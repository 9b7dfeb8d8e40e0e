/*
 * Takes the page's lines and those of the tree through the vote and puts the outcome on the page.
 * The records are gathered by axis, get their crossings with the other axis and are grouped; the
 * stages then change the groups in place, and result() writes out what has the source `page` at
 * the end. Without lines from the tree the stages are left out. The page must have its bilevel
 * image, since the voter is built on it.
 */
#include "engine/lines/voting/line_voter.h"

#include <array>
#include <cstdlib>
#include <ranges>

#include "engine/lines/voting/line_grouping.h"
#include "engine/lines/voting/vote_gathering.h"
#include "engine/lines/voting/vote_stages.h"
#include "host/page/page.h"

namespace tevk {
namespace {

class CLineVoter {
 public:
  explicit CLineVoter(CPage& page) : page_{*page.GetImage(kBilevelImage), words_of_page(page), page.GetPdfInfo() != nullptr} {}

  void vote(const CPage& page, const DLIST<POLY_BASE>& tree, const Palette* palette);
  std::vector<RLINE> result() const;

 private:
  std::vector<LineGroup>& groups(Axis axis) { return groups_[static_cast<int>(axis)]; }
  void run_stages();

  const VotePage page_;
  std::array<std::vector<LineGroup>, 2> groups_;  // by axis
};

void CLineVoter::vote(const CPage& page, const DLIST<POLY_BASE>& tree, const Palette* palette) {
  GatheredLines lines = gather_lines(page, tree, palette);
  auto& [horizontal, vertical] = lines.by_axis;
  // Each axis needs the other's records, so the crossings come before group_lines, which takes the
  // vectors over by move.
  for (VoteRecord& record : vertical) add_crossings(record, Axis::vertical, horizontal, page_.image);
  for (VoteRecord& record : horizontal) add_crossings(record, Axis::horizontal, vertical, page_.image);
  groups(Axis::horizontal) = group_lines(std::move(horizontal), Axis::horizontal, page_.image);
  groups(Axis::vertical) = group_lines(std::move(vertical), Axis::vertical, page_.image);
  if (lines.has_engine_lines) run_stages();
}

void CLineVoter::run_stages() {
  // Each stage finishes both axes before the next begins. Page lines have to be extended before
  // engine lines are accepted, as the stretch that they then cover isn't added again.
  constexpr Axis kAxes[] = {Axis::horizontal, Axis::vertical};
  for (Axis axis : kAxes) rehome_page_lines(groups(axis), axis);
  for (Axis axis : kAxes) split_text_bands(groups(axis), groups(cross_axis(axis)), axis, page_);
  for (Axis axis : kAxes) extend_page_lines(groups(axis), axis, page_);
  for (Axis axis : kAxes) accept_engine_lines(groups(axis), axis, page_);
}

bool is_same_place(const RLINE& a, const RLINE& b) {
  return a.x1 == b.x1 && a.y1 == b.y1 && a.x2 == b.x2 && a.y2 == b.y2;
}

/// Whether a plain line overlaps another one and begins or ends on it.
bool lies_on(const RLINE& line, const RLINE& other, Axis axis) {
  constexpr int kLeastTolerance = 4;  // pixels
  if (line.style != PageLineStyle::Simple || other.style != PageLineStyle::Simple) return false;
  const LineCourse a = course_of(line, axis), b = course_of(other, axis);
  // A line longer across the axis than along it belongs to the other axis: lines of both share one
  // vector, so a vertical one may turn up here among horizontal ones.
  if (b.length() <= b.side_to - b.side_from || a.from >= b.to || b.from >= a.to) return false;
  // Widths 10 and 8 give 9 - 1 = 8, so sides 7 pixels apart still match and 8 don't.
  const int tolerance = std::max(kLeastTolerance, (line.width + other.width) / 2 - 1);
  return std::abs(a.side_from - b.side_from) < tolerance || std::abs(a.side_to - b.side_to) < tolerance;
}

/// Of lines that lie on each other only the longest stays.
void write_line(std::vector<RLINE>& lines, const RLINE& line, Axis axis) {
  // The search runs back from the line written last and ends at the first match; of two equally
  // long lines the new one stays.
  for (RLINE& written : std::views::reverse(lines)) {
    if (!is_same_place(written, line) && !lies_on(line, written, axis)) continue;
    if (course_of(written, axis).length() <= course_of(line, axis).length()) written = line;
    return;
  }
  lines.push_back(line);
}

std::vector<RLINE> CLineVoter::result() const {
  std::vector<RLINE> lines;
  for (Axis axis : {Axis::vertical, Axis::horizontal}) {
    for (const LineGroup& group : std::views::reverse(groups_[static_cast<int>(axis)])) {
      for (const VoteRecord& record : std::views::reverse(group)) {
        if (record.source == LineSource::page) write_line(lines, record.line, axis);
      }
    }
  }
  return lines;
}

}  // namespace

void vote_page_lines(CPage& page, const DLIST<POLY_BASE>& tree, const Palette* palette) {
  CLineVoter voter(page);
  voter.vote(page, tree, palette);
  page.SetLines(voter.result());
}

}  // namespace tevk
