/*
 * Looks for a gutter that a stray piece may run across. A window slides over pieces sorted by
 * their left sides. Where many end or start in it, its clearest column is taken, which must part
 * the page evenly, have enough pieces on both sides and be wider than ordinary spaces. The answer
 * is the number of pieces that begin on its left.
 */
#include "engine/regions/columns/hidden_gutter.h"

#include <algorithm>
#include <climits>
#include <vector>

#include "host/base/numbers.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

constexpr int kFewestRows = 21;
constexpr int kFewestTouching = 11;  // pieces that end or start in the channel
constexpr int kFewestBeside = 10;    // pieces on either side
constexpr int kMostCrossing = 1;

using Pieces = std::span<const ColumnPiece>;

struct Window {
  int left;
  int right;
};

/// Whether many lines end or start in the window, and hardly any runs through.
bool looks_like_gutter(Pieces pieces, Window window) {
  int touching = 0, crossing = 0;
  for (const auto& [box, line_height] : pieces) {
    // With pieces sorted by their left sides, none further on can reach the window.
    if (box.left > window.right) break;
    if (box.right < window.left) continue;
    const bool spans = box.left < window.left && box.right > window.right;
    const bool lies_inside = box.left >= window.left && box.right <= window.right;
    // For a window from 100 to 140, a piece from 20 to 120 touches, while one from 90 to 150 or
    // from 110 to 130 crosses.
    ++(spans || lies_inside ? crossing : touching);
  }
  return crossing <= kMostCrossing && touching >= kFewestTouching;
}

int crossing_count(Pieces pieces, int x) {
  int count = 0;
  for (const auto& [box, line_height] : pieces) {
    if (box.left > x) break;
    count += box.left < x && x <= box.right;
  }
  return count;
}

/// The column of the window that the fewest pieces cross.
struct Channel {
  int x = 0;
  int crossing = INT_MAX;
};
Channel clearest_column(Pieces pieces, Window window) {
  Channel clearest;
  for (int x = window.left; x <= window.right; x += 2) {
    const int crossing = crossing_count(pieces, x);
    // Among equally clear columns the leftmost stays, as only a smaller count replaces it.
    if (crossing < clearest.crossing) clearest = {x, crossing};
  }
  return clearest;
}

/// Whether the channel is hardly wider than the spaces of its lines: by chance, some stand below one another.
bool runs_through_spaces(Pieces pieces, int x) {
  constexpr double kWider = 1.5;
  // Sorts a copy, because the search goes on relying on the order by left sides.
  std::vector<ColumnPiece> words(pieces.begin(), pieces.end());
  std::ranges::sort(words, {}, [](const ColumnPiece& word) { return word.box.centre().y; });
  std::vector<int> spaces, in_channel;
  for (auto row = words.begin(); row != words.end();) {
    // A row reaches half a line height below the centre of its topmost piece: a centre at 100 and
    // a height of 30 take in centres down to 115.
    const int lowest = row->box.centre().y + row->line_height / 2;
    const auto next =
        std::find_if(row + 1, words.end(), [=](const ColumnPiece& word) { return word.box.centre().y > lowest; });
    std::sort(row, next, [](const ColumnPiece& a, const ColumnPiece& b) { return a.box.left < b.box.left; });
    for (; row + 1 != next; ++row) {
      const int from = row->box.right, to = (row + 1)->box.left;
      (from <= x && x <= to ? in_channel : spaces).push_back(to - from);
    }
    row = next;
  }
  return !spaces.empty() && !in_channel.empty() && ranked_value(in_channel) < kWider * ranked_value(spaces);
}

/// Gutters part a page into two, three or four columns.
bool parts_evenly(int x, int width) {
  // The caller passes left + right as the width, which supposes equal white on both sides: text
  // from 100 to 1100 gives 1200, with the middle at 600.
  return std::ranges::any_of(std::initializer_list<double>{0.5, 0.33, 0.66, 0.25, 0.75}, [&](double share) {
    return approximately_equal_int(x, static_cast<int>(width * share), 1.1);
  });
}

}  // namespace

// Expects at least one piece once there are enough rows. 0 means no gutter, which can't be
// mistaken for a find, as that has at least 10 pieces on its left.
std::size_t find_hidden_gutter(std::span<ColumnPiece> pieces, int row_count, int resolution) {
  if (row_count < kFewestRows) return 0;
  int right = INT_MIN;
  for (const ColumnPiece& piece : pieces) right = std::max<int>(right, piece.box.right);
  const int left = pieces.front().box.left;
  // At least 1, or the loop would stand still at resolutions below 15. At 300, windows are 40 wide
  // and overlap by half.
  const int step = std::max(resolution / 15, 1);

  for (int x = left + 5 * step; x < pieces.back().box.left; x += step) {
    const Window window{x, x + 2 * step};
    if (!looks_like_gutter(pieces, window)) continue;
    const Channel channel = clearest_column(pieces, window);
    if (channel.crossing > kMostCrossing || !parts_evenly(channel.x, left + right)) continue;

    const auto beside =
        std::ranges::upper_bound(pieces, channel.x, {}, [](const ColumnPiece& p) { return p.box.left; });
    const auto left_count = beside - pieces.begin();
    if (left_count < kFewestBeside || pieces.end() - beside < kFewestBeside) continue;
    if (runs_through_spaces(pieces, channel.x)) continue;
    // Overwrites a piece that runs across with the one before it, so the count and the order by
    // left sides stay valid. This changes the caller's pieces.
    for (std::ptrdiff_t i = 1; i < left_count; ++i) {
      const I2BOX& box = pieces[i].box;
      if (box.left < channel.x && box.right >= window.right) pieces[i] = pieces[i - 1];
    }
    return static_cast<std::size_t>(left_count);
  }
  return 0;
}

}  // namespace tevk
