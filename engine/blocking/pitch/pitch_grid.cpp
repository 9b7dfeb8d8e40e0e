#include "engine/blocking/pitch/pitch_grid.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/pitch/cell_chain.h"
#include "engine/blocking/pitch/cell_widths.h"
#include "engine/blocking/pitch/run_letters.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

/// How the runs of a region fit a pitch.
struct GridFit {
  int runs = 0;
  int bad = 0;    // runs that the pitch doesn't fit
  int odd = 0;    // gaps between runs that hold no cell
  int wide = 0;   // gaps that do
  int blank = 0;  // of these, one or two cells wide
  int close = 0;
  int regular = 0;  // runs that go on in the cells of the run before
  int evidence = 0;
  double cost = 0;
  int mixed = 0;  // runs with wide and narrow letters
  double mixed_cost = 0;

  bool has_evidence() const { return bad + odd + wide > 0; }
  int misfits() const { return bad + 2 * odd; }
  double misfit_share() const { return misfits() + wide > 0 ? static_cast<double>(misfits()) / (misfits() + wide) : 1; }
  /// Whether hardly a word fits, even if all gaps that aren't looked at yet hold cells.
  bool is_hopeless(int gaps_left = 0) const {
    constexpr double kHopeless = 0.6;
    return has_evidence() && misfits() >= kHopeless * (misfits() + wide + gaps_left);
  }
  double mean_cost() const { return runs > bad ? cost / (runs - bad) : 9999; }
  /// How much speaks for one width of all cells.
  double rate() const {
    const int surplus = regular - close - 1;
    return evidence + (surplus > 0 && runs > 1 ? static_cast<double>(surplus) / (runs - 1) : 0);
  }
};

/// The run before.
struct PreviousRun {
  bool is_in_line = false;
  int end = 0;  // its last boundary
  bool has_cells = false;
  bool is_numeric = false;
  int surplus = 0;  // of evidence, when its last cell counts too
};

struct LineRuns {
  BK_LINE* line;
  std::vector<RunColumns> runs;
  std::vector<CellLetter> letters;  // none until a pitch is tried on the line

  int gap_count() const { return std::max(static_cast<int>(runs.size()) - 1, 0); }
  void read_letters() {
    if (!letters.empty()) return;
    letters.reserve(line->members.size());
    for (const CHAR_GROUP* member : line->members) letters.emplace_back(*member);
  }
};

/// Runs begin and end with ink, and are parted by gaps as wide as a cell.
std::vector<RunColumns> find_runs(const BK_LINE& line, int widest_gap) {
  std::vector<RunColumns> runs;
  const std::vector<int16_t>& edges = line.edge_profile;
  const int size = static_cast<int>(edges.size());
  int gap_begin = 0;
  for (int x = 0; x < size; ++x) {
    if (edges[x] != 0) continue;
    if (runs.empty() || x - gap_begin >= widest_gap) {
      runs.push_back({x, x});
    }
    while (x < size && edges[x] == 0) ++x;
    runs.back().to = gap_begin = x;
  }
  return runs;
}

class PitchGrid {
 public:
  explicit PitchGrid(const POLY_REGN& region)
      : figures_(blocking_of(region)), is_dotted_(region.test_flags(RegionFlag::dot_matrix)) {
    const int widest_gap = static_cast<int>((1 - kCellWidthMargin) * figures_.pitch);
    for (const TEXT_LINE* text_line : region.text_lines) {
      BK_LINE* line = bk_line_of(*text_line);
      lines_.emplace_back(line, find_runs(*line, widest_gap));
    }
  }

  bool lay() {
    // Most print has no fixed pitch at all. Some of the lines show that, wherever their characters could be cut, and
    // the estimate alone does: cells may lie a little off their places.
    constexpr std::size_t kSampledLines = 2;
    const std::size_t step = std::max<std::size_t>(lines_.size() / kSampledLines, 1);
    if (give_up(try_pitch(static_cast<int>(figures_.pitch), step))) return true;
    mark_cuts();
    const auto [pitch, fit] = find_pitch(1);
    if (give_up(fit)) return true;
    keeps_boundaries_ = true;
    try_pitch(pitch, 1);
    keep_figures(fit);
    measure_pitch();
    return fit.has_evidence();
  }

 private:
  struct FittedPitch {
    int pitch;
    GridFit fit;
  };
  /// The best one near the estimate, by every line or one in `step`.
  FittedPitch find_pitch(std::size_t step) {
    constexpr int kReach = 2;  // pixels
    const int centre = static_cast<int>(figures_.pitch);
    FittedPitch best{centre - kReach, try_pitch(centre - kReach, step)};
    for (int pitch = best.pitch + 1; pitch <= centre + kReach; ++pitch) {
      const GridFit fit = try_pitch(pitch, step);
      const double share = fit.misfit_share(), least = best.fit.misfit_share();
      if (share < least || (share == least && fit.mean_cost() < best.fit.mean_cost())) best = {pitch, fit};
    }
    return best;
  }

  void mark_cuts() {
    for (const LineRuns& line : lines_) {
      if (run_is_cancelled()) return;
      if (line.line->chop_profile.empty()) line_mark_chops(*line.line);
    }
  }

  /// Leaves the lines without cells when hardly a word fits them.
  bool give_up(const GridFit& fit) {
    if (!fit.is_hopeless()) return false;
    for (const LineRuns& line : lines_) line.line->pitch_gaps.clear();
    keep_figures(fit);
    figures_.grid_rate = 0;
    return true;
  }

  void keep_figures(const GridFit& fit) {
    const auto share = [](int part, int whole) { return static_cast<double>(part) / std::max(whole, 1); };
    figures_.grid_share = fit.misfit_share();
    figures_.grid_rate = fit.rate();
    figures_.crowded_share = fit.has_evidence() ? share(fit.bad + fit.close, fit.bad + fit.odd + fit.wide) : 1;
    figures_.blank_share = share(fit.blank, fit.wide);
    figures_.blank_count = fit.blank;
    figures_.run_count = fit.runs;
    figures_.cell_cost = fit.runs > fit.bad ? fit.mean_cost() / figures_.pitch : 9999;
    figures_.mixed_cell_cost = fit.mixed > 0 ? fit.mixed_cost / fit.mixed / figures_.pitch : 0;
  }

  /// Stops early at a pitch that is hopeless, unless the boundaries are wanted.
  GridFit try_pitch(int pitch, std::size_t step) {
    GridFit fit;
    int gaps_left = 0;
    for (std::size_t i = 0; i < lines_.size(); i += step) gaps_left += lines_[i].gap_count();
    for (std::size_t i = 0; i < lines_.size() && !run_is_cancelled(); i += step) {
      LineRuns& line = lines_[i];
      line.read_letters();
      if (keeps_boundaries_) line.line->pitch_gaps.clear();
      PreviousRun previous;
      for (const RunColumns& run : line.runs) {
        if (!keeps_boundaries_ && fit.is_hopeless(gaps_left)) return fit;
        gaps_left -= &run != &line.runs.front();
        ++fit.runs;
        if (pitch <= kCellTolerance || !search_.run(*line.line, run, pitch)) {
          ++fit.bad;
          previous = {};
          continue;
        }
        if (keeps_boundaries_) keep_boundaries(*line.line);
        previous = judge_run(line, pitch, previous, fit);
      }
    }
    return fit;
  }

  void keep_boundaries(BK_LINE& line) const {
    const std::size_t first = line.pitch_gaps.size();
    line.pitch_gaps.insert(line.pitch_gaps.end(), search_.boundaries().begin(), search_.boundaries().end());
    line.pitch_gaps[first].kind = PITCH_GAP::run_start;
  }

  PreviousRun judge_run(const LineRuns& line, int pitch, const PreviousRun& previous, GridFit& fit) {
    const std::vector<PITCH_GAP>& boundaries = search_.boundaries();
    const auto from = std::ranges::partition_point(
        line.letters, [&](const CellLetter& letter) { return letter.box.left < boundaries.front().x - pitch; });
    const RunLetters letters = read_run(boundaries, {from, line.letters.end()}, is_dotted_);
    const int gap = previous.is_in_line ? boundaries.front().x - previous.end : 0;
    if (letters.is_cut_wrongly) {
      ++fit.bad;
    } else {
      fit.cost += search_.cost();
      if (letters.middle.evidence() > 0) {
        ++fit.mixed;
        fit.mixed_cost += search_.cost();
      }
      if (previous.is_in_line) judge_gap(gap, pitch, fit);
    }
    if (previous.is_in_line && gap < pitch - kCellTolerance) ++fit.close;

    CellKinds kinds = letters.middle;
    if (previous.is_in_line && previous.has_cells && std::abs(gap - pitch) <= kCellTolerance) {
      kinds = kinds + letters.first;
      ++fit.regular;
      if (!previous.is_numeric && !letters.is_numeric()) fit.evidence += previous.surplus;
    }
    fit.evidence += kinds.evidence();
    const int surplus = (kinds + letters.last).evidence() - kinds.evidence();
    return {true, boundaries.back().x, boundaries.size() > 1, letters.is_numeric(), surplus};
  }

  static void judge_gap(int gap, int pitch, GridFit& fit) {
    constexpr double kNoGap = 0.1875;  // of a cell
    if (gap > (1 - kCellGapMargin) * pitch) {
      ++fit.wide;
      const double cells = static_cast<double>(gap) / pitch;
      fit.blank += cells < 1 + kCellGapMargin || std::abs(cells - 2) < kCellGapMargin;
    } else if (gap > kNoGap * pitch) {
      ++fit.odd;
    }
  }

  void measure_pitch() {
    int cells = 0, width = 0;
    for (const LineRuns& line : lines_) {
      const std::vector<PITCH_GAP>& gaps = line.line->pitch_gaps;
      for (std::size_t i = 1; i < gaps.size(); ++i) {
        if (gaps[i].kind == PITCH_GAP::run_start) continue;
        ++cells;
        width += gaps[i].x - gaps[i - 1].x;
      }
    }
    if (cells > 0) figures_.pitch = static_cast<float>(width) / static_cast<float>(cells);
  }

  BK_REGN& figures_;
  const bool is_dotted_;
  bool keeps_boundaries_ = false;
  std::vector<LineRuns> lines_;
  CellChainSearch search_;
};

}  // namespace

bool lay_pitch_grid(const POLY_REGN& region) { return PitchGrid(region).lay(); }

}  // namespace tevk
