/*
 * Goes through the letters once in order and keeps track of the column of leaders met last. An
 * ordinary space that ends near that column and touches a suitable line becomes a leader itself,
 * and then counts towards the column for the spaces further on. Lines used this way are marked as
 * leaders, so that they are not taken twice.
 */
#include "engine/lines/letters/leader_columns.h"

#include <algorithm>
#include <cstdlib>

#include "engine/lines/letters/leader_letters.h"

namespace tevk {
namespace {

constexpr int kAligned = 10;  // pixels between right ends
constexpr int kNear = 49;

/// Leaders of one kind, one below the other, that end at the same place.
struct LeaderColumn {
  LeaderKind kind = LeaderKind::None;
  int right = 0;  // mean of their ends
  int members = 0;
  int before_space = 0;  // members with a space behind them

  bool takes(const LETTER& leader) const {
    return members > 0 && leader.leader == kind && std::abs(leader.right() - right) <= kAligned;
  }
  void add(const LETTER& leader, bool has_space_behind) {
    // A leader of another kind or with another end starts a new column. Otherwise the mean moves:
    // two members at 100 and a new end at 106 give (200 + 106) / 3 = 102.
    if (!takes(leader)) *this = {.kind = leader.leader};
    right = (right * members + leader.right()) / (members + 1);
    ++members;
    before_space += has_space_behind;
  }
};

class ColumnSearch {
 public:
  ColumnSearch(CPage& page, std::vector<UL_HLINE>& lines) : letters_(page.GetLetters()), lines_(lines) {}

  void run() {
    for (int i = 0; i < letters_.size(); ++i) {
      if (is_ordinary_space(letter_at(i))) make_leader(i);
      // Also reached by a space that make_leader has just changed. The loop reads the size anew in
      // each pass, since a space may have been inserted.
      if (letter_at(i).is_leader()) column_.add(letter_at(i), has_space_behind(i));
    }
  }

 private:
  LETTER& letter_at(int index) { return letters_.GetText()[index]; }
  bool has_space_behind(int index) {
    return index + 1 < letters_.size() && letter_at(index + 1).is_space() && !letter_at(index + 1).is_line_end();
  }

  UL_HLINE* find_line(const LETTER& space);
  void make_leader(int index);
  void take_underline(int last, int line_start);

  CLetterCont& letters_;
  std::vector<UL_HLINE>& lines_;
  LeaderColumn column_;
};

UL_HLINE* ColumnSearch::find_line(const LETTER& space) {
  // Underlines stay eligible, while lines already used as leader or splitter do not.
  const auto fits = [&](const UL_HLINE& line) {
    return !line.marks.has_any(Flags(LineMark::Leader) | LineMark::Splitter) &&
           std::abs(line.x2 - column_.right) <= kAligned && line_touches_rect(line, to_rect(space.box()));
  };
  const auto line = std::ranges::find_if(lines_, fits);
  return line == lines_.end() ? nullptr : &*line;
}

void ColumnSearch::make_leader(int index) {
  // A coarse test of the space; the line itself has to end within kAligned of the column.
  if (column_.members == 0 || std::abs(letter_at(index).right() - column_.right) > kNear) return;
  UL_HLINE* line = find_line(letter_at(index));
  if (!line) return;
  const bool is_of_column =
      !line->doubled && line->style != ClumpStyle::solid && leader_kind(line->style) == column_.kind;
  // A line of the column's own kind counts as a leader rather than an underline, so its letters
  // lose the underlining.
  if (line->marks.has(LineMark::Underline) && is_of_column) take_underline(index, line->x1);

  const int letter_width = mean_letter_size(letters_.GetText(), index).width;
  // Dash plus gap is the step of one mark: a line from 100 to 220 with dashes of 8 and gaps of 4
  // counts 10. Lacking either, the mean letter width serves, at least 1 to avoid a division by
  // zero.
  const int dash = line->dashes.length != 0 && line->dashes.gap != 0 ? line->dashes.length + line->dashes.gap
                                                                     : std::max(letter_width, 1);
  LETTER& leader = letter_at(index);
  leader.left = static_cast<uint16_t>(std::max<int>(leader.left, line->x1));
  // Uses the new left edge, so the leader ends where the line does, or has no width if the line
  // ends before it.
  leader.width = static_cast<uint16_t>(std::max(0, line->x2 - leader.left));
  leader.space_count = static_cast<uint16_t>((line->x2 - line->x1) / dash);
  leader.leader = leader_kind(line->style);
  line->marks = LineMark::Leader;
  const bool has_next = index + 1 < letters_.size() && !leader.is_line_end();
  // A space is added if more than half of the members have one behind them, such as 2 of 3.
  if (has_next && 2 * column_.before_space > column_.members) {
    letters_.InsertSpace(index + 1, letter_at(index + 1).left, 1, false);
  }
}

void ColumnSearch::take_underline(int last, int line_start) {
  // Walks back from the space until a letter is not underlined or ends before the line starts.
  for (int i = last; i >= 0; --i) {
    LETTER& letter = letter_at(i);
    if (!letter.style.has(LetterStyle::Underlined) || letter.right() < line_start) return;
    letter.style.clear(LetterStyle::Underlined);
  }
}

}  // namespace

void complete_leader_columns(CPage& page, std::vector<UL_HLINE>& lines) { ColumnSearch(page, lines).run(); }

}  // namespace tevk
