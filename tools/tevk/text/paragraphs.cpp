// Paragraphs stand apart, begin with an indent, or follow a line that had room for their first word.
#include "tools/tevk/text/paragraphs.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <string_view>
#include <utility>

#include "host/base/statistics.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr std::size_t kNear = 3;  // lines

bool is_ink(const LETTER& letter) { return !letter.is_space(); }

/// From the left side of the line to the end of its first word.
int first_word_width(const PrintedLine& line) {
  const auto end = std::ranges::find_if(line.letters, &LETTER::is_space);
  return end == line.letters.begin() ? 0 : (end - 1)->right() - line.left;
}

bool ends_sentence(const PrintedLine& line) {
  constexpr std::u16string_view kEnds = u".:;!?";
  return kEnds.find(last_letter(line).code) != kEnds.npos;
}

/// Whether the first word of a line would have had room behind the line above, in a column that reaches to `right`.
bool had_room(const PrintedLine& above, const PrintedLine& line, int right) {
  return right - above.right > first_word_width(line) + 2 * above.letter_width;
}

bool ends_in_bold(const PrintedLine& line) { return last_letter(line).style.has(LetterStyle::Bold); }

/// Whether these lines end with a heading in bold, and not with bold words of a sentence, which begin within a line.
bool end_with_heading(PrintedZone lines) {
  const auto is_bold = [](const PrintedLine& line) { return line.bold_count == line.letter_count; };
  if (!is_bold(lines.back())) return false;
  const auto before = std::find_if_not(lines.rbegin(), lines.rend(), is_bold);
  return before == lines.rend() || !ends_in_bold(*before);
}

/// Whether a heading parts a line from the one above: one of them is set in another size, or in bold.
bool parts_heading(PrintedZone zone, std::size_t at) {
  const PrintedLine &line = zone[at], &above = zone[at - 1];
  const int larger = std::max(above.font_size, line.font_size), smaller = std::min(above.font_size, line.font_size);
  if (6 * (larger - smaller) > larger) return true;
  const bool is_bold = line.letters.front().style.has(LetterStyle::Bold);
  if (ends_in_bold(above) == is_bold) return false;
  if (is_bold && last_letter(above).code == u';') return false;  // it names the next one of several
  return is_bold ? ends_sentence(above) : end_with_heading(zone.first(at));
}

struct Margins {
  int left;
  int right;
};

Margins margins_of(PrintedZone lines) {
  return {std::ranges::min(lines, {}, &PrintedLine::left).left, std::ranges::max(lines, {}, &PrintedLine::right).right};
}

/// Those of the lines near by. A column grows narrow beside a picture: there the lines above a line reach further than
/// those below it, or the other way round, and the nearer end counts.
Margins margins_at(PrintedZone zone, std::size_t line) {
  const PrintedZone above = zone.first(line).last(std::min(line, kNear));
  const PrintedZone rest = zone.subspan(line + 1), below = rest.first(std::min(rest.size(), kNear));
  if (above.empty() && below.empty()) return margins_of(zone);
  if (above.empty()) return margins_of(below);
  if (below.empty()) return margins_of(above);
  const Margins a = margins_of(above), b = margins_of(below);
  return {std::max(a.left, b.left), std::min(a.right, b.right)};
}

/// Whether one of the letters that lines above begin with is so high that the line stands beside it.
bool is_beside_initial(PrintedZone above, const PrintedLine& line) {
  return std::ranges::any_of(above.last(std::min(above.size(), kNear)), [&line](const PrintedLine& other) {
    return other.letters.front().bottom() > line.baseline - line.letter_height / 2;
  });
}

/// Whether the line stands under a word of an item that begins with a number or a bullet: its text, or what follows its
/// name.
bool hangs_below(const PrintedLine& item, const PrintedLine& line) {
  const auto space = std::ranges::find_if(item.letters, &LETTER::is_space);
  if (space == item.letters.begin() || ChrUIsAlNum((space - 1)->code)) return false;
  const auto begins_word = [&](const LETTER& before, const LETTER& letter) {
    return before.is_space() && is_ink(letter) && std::abs(letter.left - line.left) < line.letter_width;
  };
  return std::adjacent_find(space, item.letters.end(), begins_word) != item.letters.end();
}

bool is_indented(PrintedZone zone, std::size_t at) {
  const PrintedLine &line = zone[at], &above = zone[at - 1];
  const Margins margins = margins_at(zone, at);
  const int indent = line.left - margins.left, rest = margins.right - line.right;
  const bool is_centred = std::abs(indent - rest) < line.letter_width;
  return std::min(indent, line.left - above.left) > line.letter_width && !is_centred &&
         !is_beside_initial(zone.first(at), line) && !hangs_below(above, line);
}

/// Whether lines are as long as their words allow, and so hang together however far they are apart.
bool are_filled(PrintedZone zone) {
  const int right = margins_of(zone).right;
  std::size_t short_lines = 0;
  for (std::size_t i = 1; i < zone.size(); ++i) short_lines += had_room(zone[i - 1], zone[i], right);
  return 2 * short_lines < zone.size() - 1;
}

}  // namespace

std::vector<bool> stand_apart(std::span<const int> baselines, int widest_usual) {
  constexpr double kApart = 1.4;  // usual distances
  std::vector<int> distances;
  for (std::size_t i = 1; i < baselines.size(); ++i) {
    if (baselines[i] > baselines[i - 1]) distances.push_back(baselines[i] - baselines[i - 1]);
  }
  std::vector<bool> apart(baselines.size());
  if (distances.empty()) return apart;
  // Many of them may be gaps between paragraphs.
  const double least = kApart * std::min(ranked_value(std::move(distances), 0.25), widest_usual);
  for (std::size_t i = 1; i < baselines.size(); ++i) apart[i] = baselines[i] - baselines[i - 1] > least;
  return apart;
}

double usual_line_distance(std::span<const PrintedLine> lines) {
  std::vector<double> distances;
  for (std::size_t i = 1; i < lines.size(); ++i) {
    const PrintedLine &line = lines[i], &above = lines[i - 1];
    if (line.zone != above.zone || line.baseline <= above.baseline || line.font_size == 0) continue;
    distances.push_back(static_cast<double>(line.baseline - above.baseline) / line.font_size);
  }
  return distances.empty() ? 0 : ranked_value(std::move(distances));
}

std::vector<bool> paragraph_starts(PrintedZone zone, double line_distance) {
  std::vector<int> baselines;
  for (const PrintedLine& line : zone) baselines.push_back(line.baseline);
  const int font_size = std::ranges::max(zone, {}, &PrintedLine::font_size).font_size;
  const int on_page = static_cast<int>(line_distance * font_size);
  std::vector<bool> starts = stand_apart(baselines, on_page == 0 || are_filled(zone) ? INT_MAX : on_page);
  std::vector<bool> follows_room(zone.size());
  for (std::size_t i = 1; i < zone.size(); ++i) {
    follows_room[i] =
        last_letter(zone[i - 1]).code != u'-' && had_room(zone[i - 1], zone[i], margins_at(zone, i - 1).right);
  }
  for (std::size_t i = 1; i < zone.size(); ++i) starts[i] = starts[i] || parts_heading(zone, i);
  // Where most lines end early, as in addresses and lists, that tells nothing.
  if (2 * std::ranges::count(follows_room, true) >= std::ssize(zone)) return starts;
  for (std::size_t i = 1; i < zone.size(); ++i) {
    starts[i] = starts[i] || follows_room[i] || is_indented(zone, i);
  }
  return starts;
}

bool goes_on(PrintedZone zone, PrintedZone next) {
  constexpr int kFewestLetters = 15;  // in a line of prose
  const PrintedLine &last = zone.back(), &first = next.front();
  if (zone.size() < 2 || std::min(last.letter_count, first.letter_count) < kFewestLetters) return false;
  if (ends_sentence(last) || !ChrUIsLower(first.letters.front().code)) return false;
  // Small print that is all capitals has letters as high as text.
  const bool has_same_size = 6 * std::abs(last.letter_height - first.letter_height) < last.letter_height &&
                             6 * std::abs(last.font_size - first.font_size) <= last.font_size;
  return has_same_size && !had_room(last, first, margins_of(zone.last(std::min(zone.size(), kNear))).right);
}

}  // namespace tevk
