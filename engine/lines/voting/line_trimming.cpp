/*
 * Shortens page lines whose ends run on past a crossing into a word or into paper without a line.
 * The constructor sorts copies of the page's lines by axis, run() finds the crossings of both axes
 * and then trims, and result() gives the lines back. trim() walks in from both ends and asks cut()
 * at each crossing, which moves the end there if the words or the image say so. The equations stay
 * those of the untrimmed lines throughout.
 */
#include "engine/lines/voting/line_trimming.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <ranges>

#include "engine/lines/voting/line_samples.h"
#include "engine/lines/voting/page_words.h"
#include "engine/params/lines.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr Axis kAxes[] = {Axis::vertical, Axis::horizontal};

struct TrimmedLine {
  RLINE line;
  LineEquation equation;
  std::vector<LineCrossing> crossings;  // in the order of the other lines
};

// Compares the boxes of the lines, where touching is enough. The vertical line's y1 has to be its
// upper end; the other pairs may come in either order.
bool meet(const RLINE& vertical, const RLINE& horizontal) {
  return vertical.y1 <= std::max(horizontal.y1, horizontal.y2) &&
         std::min(horizontal.y1, horizontal.y2) <= vertical.y2 &&
         std::max(vertical.x1, vertical.x2) >= std::min(horizontal.x1, horizontal.x2) &&
         std::min(vertical.x1, vertical.x2) <= std::max(horizontal.x1, horizontal.x2);
}

class LinePostProcessor {
 public:
  explicit LinePostProcessor(CPage& page);

  void run();
  std::vector<RLINE> result() const;

 private:
  std::vector<TrimmedLine>& lines(Axis axis) { return lines_[static_cast<int>(axis)]; }

  void find_crossings(Axis axis);
  void trim(TrimmedLine& line, Axis axis) const;
  bool cut(TrimmedLine& line, Axis axis, int crossing, LineEnd end) const;
  bool runs_into_word(const TrimmedLine& line, Axis axis, int from, int to) const;

  const CImage& image_;
  const PageWords words_;
  std::array<std::vector<TrimmedLine>, 2> lines_;  // by axis, the page's last line first
};

// The page must have a bilevel image, as the pointer is dereferenced here.
LinePostProcessor::LinePostProcessor(CPage& page) : image_(*page.GetImage(kBilevelImage)), words_(words_of_page(page)) {
  for (const RLINE& line : std::views::reverse(page.Lines())) {
    // A line that is both or neither has no axis and won't be in result().
    if (line.is_horizontal() == line.is_vertical()) continue;
    lines(line.is_horizontal() ? Axis::horizontal : Axis::vertical).push_back({line, equation_of(line), {}});
  }
}

void LinePostProcessor::run() {
  // All crossings are found before the first cut; otherwise a shortened line could lose its
  // crossing with a line of the other axis.
  for (Axis axis : kAxes) find_crossings(axis);
  for (Axis axis : kAxes) {
    for (TrimmedLine& line : lines(axis)) {
      if (!line.crossings.empty()) trim(line, axis);
    }
  }
}

void LinePostProcessor::find_crossings(Axis axis) {
  for (TrimmedLine& line : lines(axis)) {
    for (const TrimmedLine& other : lines(cross_axis(axis))) {
      const bool upright = axis == Axis::vertical;
      if (!meet(upright ? line.line : other.line, upright ? other.line : line.line)) continue;
      const std::optional<I2COORD> point = crossing_of(line.equation, other.equation);
      // Boxes of slanted lines can meet while the lines cross elsewhere. Only this line's own box
      // is tested, so one line of a pair may get the crossing and the other not.
      if (point && is_near_line(line.line, *point)) line.crossings.push_back({*point, other.line.width});
    }
  }
}

/// Goes from the start to the first crossing that can't be cut at or is nearer to the end, then from the end back to
/// that one.
void LinePostProcessor::trim(TrimmedLine& line, Axis axis) const {
  constexpr int kAtEnd = 4;  // pixels from the crossing line
  std::vector<LineCrossing>& crossings = line.crossings;
  const auto place = [&](int i) { return along(crossings[i].point, axis); };
  // An end this close to the crossing line has nothing to cut off. For a width of 10 that is less
  // than 9 pixels.
  const auto lies_at = [&](int i, int end) { return std::abs(end - place(i)) < crossings[i].width / 2 + kAtEnd; };

  int first = 0;
  for (; first < static_cast<int>(crossings.size()); ++first) {
    const LineCourse course = course_of(line.line, axis);
    // Take a line from 0 to 1000 with crossings at 100, 300 and 700. After cuts at 100 and 300,
    // the one at 700 is 300 from the end and 400 from the start, so the walk stops there.
    if (course.to - place(first) < place(first) - course.from) break;
    if (lies_at(first, course.from)) continue;
    if (!cut(line, axis, first, LineEnd::start)) break;
    // Crossings before the new start go, since the sampler takes the first and last in the list
    // for the outermost ones. The one cut at becomes number 0 and the loop goes on with number 1.
    crossings.erase(crossings.begin(), crossings.begin() + first);
    first = 0;
  }
  if (first == static_cast<int>(crossings.size())) return;
  // The crossing that stopped the first walk gets its turn from this side too.
  for (int last = static_cast<int>(crossings.size()) - 1; last >= first; --last) {
    if (lies_at(last, course_of(line.line, axis).to)) continue;
    if (!cut(line, axis, last, LineEnd::end)) return;
    crossings.resize(last + 1);
  }
}

/// Makes the line end at the crossing when what lies beyond isn't line.
bool LinePostProcessor::cut(TrimmedLine& line, Axis axis, int crossing, LineEnd end) const {
  const I2COORD point = line.crossings[crossing].point;
  const LineCourse course = course_of(line.line, axis);
  const int from = end == LineEnd::start ? course.from : along(point, axis);
  const int to = end == LineEnd::start ? along(point, axis) : course.to;
  // Words are asked first, so the image is sampled only when no word lies on the piece and the
  // parameter allows it.
  if (!runs_into_word(line, axis, from, to) &&
      !(postprocess_Lines_UseBWtoChop &&
        is_drawn_only_beyond(image_, {line.line, line.equation, line.crossings}, axis, crossing, end))) {
    return false;
  }
  (end == LineEnd::start ? line.line.x1 : line.line.x2) = point.x;
  (end == LineEnd::start ? line.line.y1 : line.line.y2) = point.y;
  return true;
}

/// Whether a word that isn't much shorter than the piece lies on it.
bool LinePostProcessor::runs_into_word(const TrimmedLine& line, Axis axis, int from, int to) const {
  constexpr double kLongest = 2.5;  // words
  const int half = line.line.width / 2;
  return std::ranges::any_of(words_.boxes, [&](const I2BOX& word) {
    const int start = low_side(word, axis), end = high_side(word, axis);
    // A word 40 pixels long along the axis accounts for pieces shorter than 100; a longer piece is
    // kept whatever word it touches.
    if (!words_.is_word(word) || from > end || to < start || to - from >= kLongest * (end - start)) return false;
    const double at_start = side_at(line.line, line.equation, axis, start);
    const double at_end = side_at(line.line, line.equation, axis, end);
    const Axis across = cross_axis(axis);
    // Line and word have to overlap by more than a pixel: with the middle at 50 and a width of 4,
    // a word whose low side is at 50 is hit, one at 51 isn't.
    return std::max(at_start, at_end) + half > low_side(word, across) + 1 &&
           std::min(at_start, at_end) - half < high_side(word, across) - 1;
  });
}

std::vector<RLINE> LinePostProcessor::result() const {
  std::vector<RLINE> result;
  for (Axis axis : kAxes) {
    // The lists hold the page's last line first, so reversing them restores the page's order
    // within each axis.
    for (const TrimmedLine& line : std::views::reverse(lines_[static_cast<int>(axis)])) {
      // Lines whose ends coincide are left out.
      if (line.line.x1 != line.line.x2 || line.line.y1 != line.line.y2) result.push_back(line.line);
    }
  }
  return result;
}

}  // namespace

void trim_page_lines(CPage& page) {
  LinePostProcessor processor(page);
  processor.run();
  // The result replaces the lines only after all trimming is done.
  page.SetLines(processor.result());
}

}  // namespace tevk
