/*
 * Writes recognized letters as UTF-8 in steps: lines_of() cuts them at line ends, printed_text()
 * groups neighbouring lines of one zone, and append_zone() adds empty lines at wide gaps. The
 * lines are views into the letters, which must outlive them.
 */
#include "tools/tevk/printed_text.h"

#include <algorithm>
#include <span>
#include <vector>

#include "host/page/letter.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

struct PrintedLine {
  // Never empty, as zone() and baseline() read the first letter.
  std::span<const LETTER> letters;

  int zone() const { return letters.front().zone; }
  int baseline() const { return letters.front().baseline; }
};

std::vector<PrintedLine> lines_of(std::span<const LETTER> letters) {
  std::vector<PrintedLine> lines;
  while (!letters.empty()) {
    const auto end = std::ranges::find_if(letters, &LETTER::is_line_end);
    // The letter that ends a line belongs to it; a last line without such a letter takes all that
    // is left.
    const std::size_t length = end == letters.end() ? letters.size() : end - letters.begin() + 1;
    lines.push_back({letters.first(length)});
    letters = letters.subspan(length);
  }
  return lines;
}

/// How far the lines of a zone usually are from each other; 0 when there is only one.
int usual_distance(std::span<const PrintedLine> zone) {
  std::vector<int> distances;
  for (std::size_t i = 1; i < zone.size(); ++i) {
    const int distance = zone[i].baseline() - zone[i - 1].baseline();
    if (distance > 0) distances.push_back(distance);
  }
  if (distances.empty()) return 0;
  // Many of them may be gaps between paragraphs.
  const auto quarter = distances.begin() + distances.size() / 4;
  // Of 36, 20, 35 and 20 this picks 20, where the middle one would be a paragraph gap.
  std::ranges::nth_element(distances, quarter);
  return *quarter;
}

void append_line(std::u16string& text, const PrintedLine& line) {
  for (const LETTER& letter : line.letters) {
    if (letter.is_space()) {
      text.append(letter.space_count, kSpaceCode);
    } else {
      text += letter.code;
    }
  }
  text += u'\n';
}

void append_zone(std::u16string& text, std::span<const PrintedLine> zone) {
  constexpr double kApart = 1.4;
  const int distance = usual_distance(zone);
  for (std::size_t i = 0; i < zone.size(); ++i) {
    // With a usual distance of 20, a gap of 30 gets an empty line and one of 27 doesn't.
    if (i > 0 && zone[i].baseline() - zone[i - 1].baseline() > kApart * distance) text += u'\n';
    append_line(text, zone[i]);
  }
}

}  // namespace

std::string printed_text(const CLetterCont& letters) {
  std::u16string text;
  const std::vector<PrintedLine> lines = lines_of(letters.GetText());
  for (std::span<const PrintedLine> rest = lines; !rest.empty();) {
    const auto end = std::ranges::find_if(rest, [&](const PrintedLine& line) { return line.zone() != rest[0].zone(); });
    const std::size_t length = end - rest.begin();
    // The line before has ended already, so this makes an empty line.
    if (!text.empty()) text += u'\n';
    append_zone(text, rest.first(length));
    rest = rest.subspan(length);
  }
  return utf8_from_utf16(text);
}

}  // namespace tevk
