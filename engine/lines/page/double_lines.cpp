/*
 * Replaces pairs of plain page lines with one double line each. Each plain line looks for a
 * partner among those after it; the joined line takes the first one's slot and the partner is
 * marked as junk. Deletion waits until the end, so that indexes hold during the search, and it
 * also drops lines that were junk before.
 */
#include "engine/lines/page/double_lines.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/lines/page/line_course.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr Flags<PageLineFlag> kDirections = Flags(PageLineFlag::Horizontal) | PageLineFlag::Vertical;

// A joined line has the style Double and its partner the kind Junk, so neither pairs again.
bool is_plain(const RLINE& line) {
  return (line.flags & kDirections) == line.flags && line.kind == PageLineKind::Undefined &&
         line.style == PageLineStyle::Simple;
}

Axis axis_of(const RLINE& line) { return line.flags == PageLineFlag::Horizontal ? Axis::horizontal : Axis::vertical; }

/// Whether the ends of both lines lie within a twentieth of an inch.
bool run_together(const RLINE& a, const RLINE& b, const CImage& image) {
  const int x_limit = image.x_resolution() / 20, y_limit = image.y_resolution() / 20;
  return a.flags == b.flags && std::abs(a.x1 - b.x1) <= x_limit && std::abs(a.x2 - b.x2) <= x_limit &&
         std::abs(a.y1 - b.y1) <= y_limit && std::abs(a.y2 - b.y2) <= y_limit;
}

int side_at(const LineCourse& line, int at) {
  // A line without length would divide by zero below.
  if (line.length() == 0) return line.side_from;
  return line.side_from + (at - line.from) * (line.side_to - line.side_from) / line.length();
}

/// A line in the middle of both, as thick as both with what lies between them.
RLINE join_lines(const RLINE& first, const RLINE& second) {
  const Axis axis = axis_of(first);
  LineCourse course = course_of(first, axis);
  LineCourse other = course_of(second, axis);
  const int middle = (course.from + course.to) / 2;
  // Measured before the sides are averaged, since that overwrites `course`. Lines that cross can
  // make it negative, hence the floor of 0 for the unsigned width.
  const int apart = course.side_from < other.side_from ? side_at(other, middle) - side_at(course, middle)
                                                       : side_at(course, middle) - side_at(other, middle);
  course.side_from = (course.side_from + other.side_from) / 2;
  course.side_to = (course.side_to + other.side_to) / 2;

  RLINE line = first;
  set_course(line, axis, course);
  line.style = PageLineStyle::Double;
  line.width = static_cast<uint16_t>(std::max(0, apart + first.width / 2 + second.width / 2));
  return line;
}

// Earlier lines have had their turn, so the search starts after `index`. It takes the first match,
// not the nearest, and needs the page's bilevel image for the limits.
std::optional<int> find_partner(const CPage& page, int index) {
  const CImage& image = *page.GetImage(kBilevelImage);
  const RLINE& line = page.Line(index);
  for (int i = index + 1; i < page.LineCount(); ++i) {
    if (is_plain(page.Line(i)) && run_together(line, page.Line(i), image)) return i;
  }
  return std::nullopt;
}

void delete_junk_lines(CPage& page) {
  // Goes backwards so that a deletion doesn't shift the lines still to be checked.
  for (int i = page.LineCount() - 1; i >= 0; --i) {
    if (page.Line(i).kind == PageLineKind::Junk) page.DeleteLine(i);
  }
}

}  // namespace

int find_and_create_double_lines(CPage& page) {
  int count = 0;
  for (int i = 0; i < page.LineCount(); ++i) {
    const std::optional<int> partner = is_plain(page.Line(i)) ? find_partner(page, i) : std::nullopt;
    if (!partner) continue;
    RLINE second = page.Line(*partner);
    page.SetLine(i, join_lines(page.Line(i), second));
    second.kind = PageLineKind::Junk;
    page.SetLine(*partner, second);
    ++count;
  }
  delete_junk_lines(page);
  return count;
}

}  // namespace tevk
