/*
 * Finds by dynamic programming where to part a run of text into cells about one pitch wide. Each
 * column first learns whether it may be a boundary and at what cost: white gaps are free, ink
 * costs more, and columns about a whole number of pitches from a gap are opened as well. Then the
 * columns are linked from left to right, each to its cheapest predecessor, and the best chain is
 * followed back from its end. The steps share columns_, whose indices begin at first_, so their
 * order in run() matters.
 */
#include "engine/blocking/pitch/cell_chain.h"

#include <algorithm>

namespace tevk {
namespace {

// Marks a column that no chain reaches; link() won't continue from it and collect() won't end
// there.
constexpr double kNoWay = 9999;

double cost_of(PITCH_GAP::Kind kind) {
  switch (kind) {
    case PITCH_GAP::touching:
    case PITCH_GAP::in_ink:
      return 2.0 * kCellTolerance;
    case PITCH_GAP::in_costly_ink:
      return 10.0 * kCellTolerance;
    default:
      return 0;
  }
}

/// Whether characters can be parted at a column, and how.
struct Parting {
  bool can_part;
  PITCH_GAP::Kind kind = PITCH_GAP::white;
};
Parting parting_at(const BK_LINE& line, int column) {
  const int ink = line.ink_profile[column];
  const int before = column > 0 ? line.ink_profile[column - 1] : 0;
  const int edge = line.edge_profile[column];
  // Where either column is empty, or the edges count up to the ink of both, no ink is taken to
  // connect them and the parting is free.
  if (ink == 0 || before == 0 || edge == ink + before) return {true};
  return {edge != 0, PITCH_GAP::touching};
}

}  // namespace

bool CellChainSearch::run(const BK_LINE& line, RunColumns text, int pitch) {
  boundaries_.clear();
  // For a pitch of 20 the margin is 15, while link() starts chains in columns 0 to 17, so the
  // first boundary lies at most 2 columns inside the text.
  margin_ = std::max(pitch - 2 * kCellTolerance - 1, kCellTolerance);
  first_ = text.from - margin_;
  find_columns(line, text);
  centre_gaps();
  predict(line, pitch);
  for (int at = 0; at < static_cast<int>(columns_.size()); ++at) {
    if (columns_[at].can_part) link(at, pitch);
  }
  return collect(line, text.to - first_ - kCellTolerance);
}

void CellChainSearch::find_columns(const BK_LINE& line, RunColumns text) {
  columns_.assign(text.to - text.from + 2 * margin_, {});
  const int end = static_cast<int>(columns_.size()) - margin_;
  for (int at = 0; at < static_cast<int>(columns_.size()); ++at) {
    const Parting parting = at < margin_ || at >= end ? Parting{true} : parting_at(line, first_ + at);
    columns_[at].can_part = parting.can_part;
    columns_[at].kind = parting.kind;
  }
  // Beside a gap the ink may be cut, but hardly ever is.
  std::vector<Column>& columns = columns_;
  // Leaves out the columns opened by the loop below, or each would open the next and a whole
  // stroke could be cut anywhere.
  const auto is_gap = [&](int at) { return columns[at].can_part && columns[at].kind != PITCH_GAP::in_costly_ink; };
  for (int at = margin_; at < end; ++at) {
    if (columns[at].can_part || !(is_gap(at - 1) || is_gap(at + 1))) continue;
    columns[at].can_part = true;
    columns[at].kind = PITCH_GAP::in_costly_ink;
  }
}

/// Boundaries are best in the middle of their gaps, but narrow characters have wide gaps beside them. At the ends of
/// the text the middle only tells how a lone character stands in its cell.
void CellChainSearch::centre_gaps() {
  constexpr float kWeight = 0.25f, kMarginWeight = 0.1f;
  const int size = static_cast<int>(columns_.size());
  const auto is_white = [&](int at) { return columns_[at].can_part && columns_[at].kind == PITCH_GAP::white; };
  for (int at = 0; at < size; ++at) {
    if (!is_white(at)) continue;
    const int from = at;
    while (at + 1 < size && is_white(at + 1)) ++at;
    const float weight = from == 0 || at + 1 == size ? kMarginWeight : kWeight;
    // In a gap from 10 to 14, column 14 is 2 off the middle and gets 0.25 * 2 = 0.5.
    for (int i = from; i <= at; ++i) columns_[i].offset = weight * static_cast<float>(2 * i - from - at) / 2;
  }
}

/// Characters that touch may be parted a whole number of cells away from a gap.
void CellChainSearch::predict(const BK_LINE& line, int pitch) {
  const int size = static_cast<int>(columns_.size());
  const auto is_white = [&](int at) { return columns_[at].can_part && columns_[at].kind == PITCH_GAP::white; };
  const auto predict_from = [&](int gap, int step) {
    for (int at = gap + step; at >= kCellTolerance && at < size - kCellTolerance; at += step) {
      bool meets_gap = false;
      for (int i = at - kCellTolerance; i <= at + kCellTolerance; ++i) {
        meets_gap |= is_white(i);
        if (!columns_[i].can_part) predict_at(line, i);
      }
      if (meets_gap) return;
    }
  };
  for (int at = 1; at < size; ++at) {
    if (is_white(at - 1) && !is_white(at)) predict_from(at - 1, pitch);
    if (!is_white(at - 1) && is_white(at)) predict_from(at, -pitch);
  }
}

void CellChainSearch::predict_at(const BK_LINE& line, int column) {
  const int at = first_ + column;
  const std::vector<ChopColumn>& cuts = line.chop_profile;
  // Without a chop profile any column may be cut at the lower cost; with one, only marked columns
  // may.
  const bool may_cut = cuts.empty() || (at >= 0 && at < static_cast<int>(cuts.size()) && cuts[at].is_marked);
  columns_[column].can_part = true;
  columns_[column].kind = may_cut ? PITCH_GAP::in_ink : PITCH_GAP::in_costly_ink;
}

/// Finds the cheapest way to a boundary from the one before it. The first boundaries have none before them.
void CellChainSearch::link(int at, int pitch) {
  // Half the pitch at most, so that a predecessor lies to the left and has been linked already.
  const int tolerance = std::min(kCellTolerance, pitch / 2);
  Column& column = columns_[at];
  const double own = 2.0 * column.offset * column.offset + cost_of(column.kind);
  if (at < pitch - tolerance) {
    column.count = 1;
    column.shift = column.offset;
    column.squares = own;
    column.cost = own - column.shift * column.shift;
    return;
  }
  column.cost = kNoWay;
  for (int off = -tolerance; off <= tolerance; ++off) {
    const int from = at - pitch - off;
    if (from < 0 || !columns_[from].can_part || columns_[from].cost >= kNoWay) continue;
    const Column& previous = columns_[from];
    const int count = previous.count + 1;
    const double shift = previous.shift + off + column.offset;
    const double squares = previous.squares + 2.0 * off * off + own;
    // Deviations of 1 and 1 cost (4 - 4 / 2) / 2 = 1, those of 1 and -1 cost 2: a steady drift is
    // cheaper than scatter. Dividing by the count lets chains of unlike length be compared.
    const double cost = (squares - shift * shift / count) / count;
    if (cost >= column.cost) continue;
    column.previous = from;
    column.count = count;
    column.shift = shift;
    column.squares = squares;
    column.cost = cost;
  }
}

bool CellChainSearch::collect(const BK_LINE& line, int least_end) {
  int end = -1;
  cost_ = kNoWay;
  for (int at = std::max(least_end, 0); at < static_cast<int>(columns_.size()); ++at) {
    // A lone first boundary has no predecessor and makes no cell, so a chain needs at least two.
    if (!columns_[at].can_part || columns_[at].previous < 0 || columns_[at].cost >= cost_) continue;
    end = at;
    cost_ = columns_[at].cost;
  }
  for (int at = end; at >= 0; at = columns_[at].previous) {
    boundaries_.push_back({static_cast<int16_t>(line.left + first_ + at), columns_[at].kind});
  }
  std::ranges::reverse(boundaries_);
  return end >= 0;
}

}  // namespace tevk
