#include "engine/lines/letters/text_leaders.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <utility>

#include "engine/lines/letters/leader_letters.h"

namespace tevk {
namespace {

constexpr int kAligned = 10;  // pixels between right ends

/// Letters that may be a leader, from `first` to before `end`.
struct MarkRun {
  int first = 0;
  int end = 0;
  LeaderKind kind = LeaderKind::None;
  int zone = 0;

  int length() const { return end - first; }
};

/// Leaders of one kind, one below the other, that end at the same place.
struct LeaderColumn {
  int zone;
  LeaderKind kind;
  int right;  // mean of their ends
  int members;
  bool before_space;  // there is a space behind the last of them
};

LeaderKind kind_of_mark(char16_t code) {
  constexpr std::u16string_view kDashes = u"-\u00AD\u2013\u2014_";
  if (code == u'.') return LeaderKind::Dotted;
  return kDashes.find(code) == kDashes.npos ? LeaderKind::None : LeaderKind::Dashed;
}

uint8_t to_byte(int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); }

class TextLeaders {
 public:
  explicit TextLeaders(CPage& page) : letters_(page.GetLetters()) {}

  void run() {
    for (int i = 0; i < letters_.size();) i = visit(i);
  }

 private:
  LETTER& letter_at(int index) { return letters_.GetText()[index]; }

  // Each answers with which letter the walk goes on.
  int visit(int index);
  int visit_leader(int index);
  int visit_run(const MarkRun& run);
  int convert(const MarkRun& run);

  void join_column(int index);
  MarkRun run_from(int index);
  bool ends_in_column(const MarkRun& run);
  bool takes_space(int index);
  void count_line_end(int index) {
    if (index < letters_.size() && letter_at(index).is_line_end()) ++line_ends_;
  }

  CLetterCont& letters_;
  std::optional<LeaderColumn> column_;
  int line_ends_ = 0;               // since its last member
  std::optional<MarkRun> waiting_;  // dots in front of the first leader of a column
};

int TextLeaders::visit(int index) {
  const LETTER& letter = letter_at(index);
  if (column_ && letter.zone != column_->zone) column_.reset();
  if (letter.is_leader()) return visit_leader(index);
  if (kind_of_mark(letter.code) == LeaderKind::None) {
    count_line_end(index);
    return index + 1;
  }
  const MarkRun run = run_from(index);
  if (run.kind == LeaderKind::Dotted && run.length() > 1 && !column_ && !waiting_) waiting_ = run;
  return visit_run(run);
}

/// The first leader of a column sends the walk back to the dots that waited for it.
int TextLeaders::visit_leader(int index) {
  join_column(index);
  if (waiting_ && waiting_->zone == column_->zone && waiting_->kind == column_->kind) {
    return visit_run(*std::exchange(waiting_, std::nullopt));
  }
  count_line_end(index);
  return index + 1;
}

void TextLeaders::join_column(int index) {
  const LETTER& leader = letter_at(index);
  if (column_ && column_->kind == leader.leader && std::abs(column_->right - leader.right()) <= kAligned) {
    column_->right = (column_->right * column_->members + leader.right()) / (column_->members + 1);
    ++column_->members;
  } else {
    column_ = {
        .zone = leader.zone, .kind = leader.leader, .right = leader.right(), .members = 1, .before_space = false};
  }
  if (index + 1 < letters_.size() && letter_at(index + 1).is_space()) column_->before_space = true;
  line_ends_ = 0;
}

MarkRun TextLeaders::run_from(int index) {
  MarkRun run{.first = index, .end = index, .kind = kind_of_mark(letter_at(index).code), .zone = 0};
  while (run.end < letters_.size() && kind_of_mark(letter_at(run.end).code) == run.kind) ++run.end;
  run.zone = letter_at(run.end - 1).zone;
  if (run.kind == LeaderKind::Dashed && column_ && column_->kind == LeaderKind::Solid) run.kind = LeaderKind::Solid;
  return run;
}

int TextLeaders::visit_run(const MarkRun& run) {
  constexpr int kNearLines = 2;
  const bool near_dots = column_ && column_->kind == LeaderKind::Dotted && line_ends_ < kNearLines;
  if (run.length() > 1 || near_dots) {
    if (!column_ || column_->zone != run.zone || column_->kind != run.kind) return run.end;
    if (ends_in_column(run)) return convert(run);
  }
  count_line_end(run.end);
  return run.end + 1;
}

bool TextLeaders::ends_in_column(const MarkRun& run) {
  return std::abs(letter_at(run.end - 1).right() - column_->right) <= kAligned &&
         letter_at(run.first).left < column_->right;
}

/// Whether the leader stands for the space as well.
bool TextLeaders::takes_space(int index) {
  if (index >= letters_.size() || !is_ordinary_space(letter_at(index)) || letter_at(index).is_line_end()) return false;
  return !column_->before_space || std::abs(letter_at(index).right() - column_->right) <= kAligned;
}

int TextLeaders::convert(const MarkRun& run) {
  const std::span<const LETTER> marks = letters_.GetText().subspan(run.first, run.length());
  const LETTER first = marks.front(), last = marks.back();
  const tagRECT rect = {first.left, std::min(first.top, last.top), last.right(),
                        std::max(first.bottom(), last.bottom())};
  int ink = 0;
  for (const LETTER& mark : marks) ink += mark.width;
  const int gap = run.length() > 1 ? (rect.width() - ink) / (run.length() - 1) : 0;

  const int end = takes_space(run.end) ? run.end + 1 : run.end;
  const bool follows_text = run.first > 0 && !letter_at(run.first - 1).is_line_end();
  letters_.InsertLeader(end, follows_text ? run.first - 1 : run.first, rect, run.length(), run.kind);
  set_dashes(letter_at(end), {to_byte(ink / run.length()), to_byte(gap)});
  // What ended with the last mark ends with the leader, but the word ends before it.
  letter_at(end).ends = last.ends;
  letter_at(end).ends.clear(LetterEnd::Word);
  if (follows_text && !letter_at(run.first - 1).is_space()) letter_at(run.first - 1).ends.set(LetterEnd::Word);
  letters_.DeleteLetters(run.first, end - run.first);
  line_ends_ = 0;
  return run.first + 1;
}

}  // namespace

void find_text_leaders(CPage& page) { TextLeaders(page).run(); }

}  // namespace tevk
