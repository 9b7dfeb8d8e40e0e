#pragma once
// The text lines of a region by the rows of cells that they run through, while its slope is still to be found. Only a
// `line_assignment_mode` above 1 takes this way.
#include <memory>
#include <vector>

#include "engine/blocking/text_lines/line_finder.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// The text lines that run through one row of cells.
struct SKEW_ROW {
  SKEW_ROW() = default;
  SKEW_ROW(const SKEW_ROW&) = delete;
  ~SKEW_ROW();

  double top = 0;
  double baseline = 0;
  DLIST<TEXT_LINE> lines;  // owned
  TEXT_LINE* current = nullptr;
  CHAR_GROUP* last_group = nullptr;
};

enum class BandPass {
  first,       // groups may begin lines, of which the newest goes on
  leftwards,   // only into lines that there are
  rightwards,  // and what is left begins lines
};

struct SkewEstimate {
  double skew = 0;
  double weight = 0;  // how sure it is; below 1: not at all
};

class RowBands {
 public:
  RowBands(POLY_REGN& region, int resolution);

  /// Puts the groups into lines and answers the slope that they show.
  SkewEstimate estimate_skew();
  void apply_skew(double skew);
  /// Answers how many lines were split off.
  int split_and_merge();
  /// Puts what is left into lines as well.
  void assign_rest(double skew);
  /// Each line with its members in colours of its own, and what the finder still has.
  void draw_line_finder(MANWIN& window);
  /// Hands the lines over to the region, with the groups that no line took.
  void output();

 private:
  struct Match {
    SKEW_ROW* band = nullptr;
    SKEW_ROW* above = nullptr;  // the nearest bands that match less
    SKEW_ROW* below = nullptr;
    double gain = 0;
    int row = -1;  // of the band, as far as it is known
  };

  SKEW_ROW* assign(DLIST<CHAR_GROUP>& groups, CHAR_GROUP* group, BandPass pass);
  Match find_band(const CHAR_GROUP& group, int row, BandPass pass) const;
  SKEW_ROW* assign_first(DLIST<CHAR_GROUP>& groups, CHAR_GROUP* group, const Match& match, int row);
  SKEW_ROW* start_line_in_row(DLIST<CHAR_GROUP>& groups, CHAR_GROUP* group, int row);
  void add(SKEW_ROW& band, CHAR_GROUP* group, BandPass pass);
  void start_line(SKEW_ROW& band, CHAR_GROUP* group);
  void settle(const Match& match, const CHAR_GROUP& group, int row);
  void assign_cells(BandPass pass);
  int split_low_lines(int row);
  void merge_lines(int row);
  void order_bands();

  POLY_REGN& region_;
  LINE_FINDER finder_;
  std::vector<std::unique_ptr<SKEW_ROW>> bands_;  // by row of cells
  const int reach_;                               // along a line, in pixels
  double skew_ = 0;
};

}  // namespace tevk
