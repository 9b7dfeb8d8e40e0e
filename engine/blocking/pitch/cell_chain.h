#pragma once
// Boundaries of cells along a run of text.
#include <vector>

#include "engine/blocking/block_records.h"

namespace tevk {

constexpr int kCellTolerance = 2;  // pixels

/// Columns of a line's profiles; `to` is the first one behind them.
struct RunColumns {
  int from;
  int to;
};

/// Finds the places where text that stands in cells of one width is best parted. Keeps its memory from run to run.
class CellChainSearch {
 public:
  /// False when there is no way through the run in steps of the pitch.
  bool run(const BK_LINE& line, RunColumns text, int pitch);

  /// From left to right, with the kinds of their columns.
  const std::vector<PITCH_GAP>& boundaries() const { return boundaries_; }
  double cost() const { return cost_; }

 private:
  struct Column {
    bool can_part = false;
    PITCH_GAP::Kind kind = PITCH_GAP::white;
    float offset = 0;  // of a white column from the middle of its gap
    int previous = -1;
    int count = 0;       // of boundaries up to here
    double shift = 0;    // sum of what they are off their places
    double squares = 0;  // of the same, with what their kinds cost
    double cost = 0;
  };

  void find_columns(const BK_LINE& line, RunColumns text);
  void centre_gaps();
  void predict(const BK_LINE& line, int pitch);
  void predict_at(const BK_LINE& line, int column);
  void link(int at, int pitch);
  bool collect(const BK_LINE& line, int least_end);

  std::vector<Column> columns_;
  int margin_ = 0;  // white columns on either side of the text
  int first_ = 0;   // the line's column that columns_ begins with
  std::vector<PITCH_GAP> boundaries_;
  double cost_ = 0;
};

}  // namespace tevk
