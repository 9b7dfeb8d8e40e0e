/*
 * Finds dotted and dashed lines among connected parts of ink, in one direction at a time. Parts
 * small enough for a dot or dash become pieces, sorted along the line and hung one after another
 * on chains. A chain is kept when it is long enough, its pieces are evenly spaced, and it doesn't
 * look like small letters.
 */
#include "host/image/shapes/piece_chains.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "host/base/statistics.h"

namespace tevk {
namespace {

// In heights of a letter:
constexpr double kMostThick = 0.45;
constexpr double kLongestDash = 2.5;
constexpr double kWidestGap = 1.2;
constexpr double kShortestChain = 3;
// In pixels:
constexpr double kThickAnyway = 4;
constexpr int kThinnest = 2, kSmallestPiece = 3;  // less is grain, or a shaded ground

constexpr int kFewestDots = 8, kFewestDashes = 4;

std::vector<LinePiece> find_pieces(const std::vector<InkPart>& parts, bool is_vertical, int letter) {
  std::vector<LinePiece> pieces;
  for (const InkPart& part : parts) {
    const LinePiece piece(part, is_vertical);
    // With letters 20 high a piece may be 9 thick and 50 long; with letters 8 high, 0.45 * 8 is
    // only 3.6, so the limit stays at 4.
    if (piece.thickness() > std::max(kThickAnyway, kMostThick * letter)) continue;
    if (piece.length() <= kLongestDash * letter) pieces.push_back(piece);
  }
  // Linking relies on this order: when a piece is placed, all that begin before it already hang on
  // their chains.
  std::ranges::stable_sort(pieces, {}, &LinePiece::from);
  return pieces;
}

/// Hangs each piece on the nearest chain that ends before it.
std::vector<PieceChain> link(const std::vector<LinePiece>& pieces, int letter) {
  constexpr int kNone = -1;
  int across = 0;
  for (const LinePiece& piece : pieces) across = std::max(across, piece.high);
  std::vector<PieceChain> chains;
  std::vector<int> ending_at(across + 1, kNone);  // the chain whose last piece has its middle there
  for (const LinePiece& piece : pieces) {
    const int middle = (piece.low + piece.high) / 2;
    const int reach = std::max(2, piece.thickness() / 2);
    int nearest = kNone;
    double least = std::numeric_limits<double>::max();
    for (int at = std::max(0, middle - reach); at <= std::min(across, middle + reach); ++at) {
      if (ending_at[at] == kNone) continue;
      const LinePiece& last = chains[ending_at[at]].pieces.back();
      const int gap = piece.from - last.to;
      if (gap > kWidestGap * letter) continue;
      // Being off the line counts double: centres 1 apart with a gap of 6 give 8, centres 3 apart
      // with a gap of 4 give 10. Pieces that overlap along the line have a negative gap, which
      // counts as 0.
      const double distance = 2 * std::abs(piece.centre() - last.centre()) + std::max(0, gap);
      if (distance >= least) continue;
      least = distance;
      nearest = ending_at[at];
    }
    if (nearest == kNone) {
      nearest = static_cast<int>(chains.size());
      chains.emplace_back();
    } else {
      const LinePiece& last = chains[nearest].pieces.back();
      // Cleared before the new end is entered, as both may have the same middle; the other way
      // round the chain would lose its end.
      ending_at[(last.low + last.high) / 2] = kNone;
    }
    chains[nearest].pieces.push_back(piece);
    ending_at[middle] = nearest;
  }
  return chains;
}

/// Whether most values are within a distance of the usual one.
bool are_alike(const std::vector<int>& values, int usual, double distance) {
  constexpr double kMost = 0.6;
  return std::ranges::count_if(values, [&](int value) { return std::abs(value - usual) <= distance; }) >=
         kMost * values.size();
}

/// Letters have white within their boxes, dots and dashes hardly any.
bool is_small_print(const PieceChain& chain) {
  constexpr int kLowestLetter = 6;   // pixels
  constexpr double kMostInk = 0.65;  // of the boxes
  if (chain.thickness < kLowestLetter) return false;
  int ink = 0, area = 0;
  for (const LinePiece& piece : chain.pieces) {
    ink += piece.pixels;
    area += piece.length() * piece.thickness();
  }
  // A filled disc covers about 0.79 of its box and so stays above the limit.
  return ink < kMostInk * area;
}

/// Measures a chain, and tells whether its pieces are alike.
bool is_even(PieceChain& chain) {
  std::vector<int> lengths, thicknesses, gaps;
  for (const LinePiece& piece : chain.pieces) {
    lengths.push_back(piece.length());
    thicknesses.push_back(piece.thickness());
    // The loop must go by reference, since the piece before is found by its address. The first
    // piece has none.
    if (lengths.size() > 1) gaps.push_back(piece.from - (&piece - 1)->to);
  }
  chain.length = ranked_value(lengths);
  chain.thickness = ranked_value(thicknesses);
  chain.gap = ranked_value(gaps);
  // Four to seven pieces are enough only for dashes.
  if (std::ssize(chain.pieces) < kFewestDots && !chain.is_dashed()) return false;
  if (chain.thickness < kThinnest || std::max(chain.thickness, chain.length) < kSmallestPiece) return false;
  const bool are_hyphens = chain.thickness > 2 * chain.length;  // below one another
  if (are_hyphens) return false;
  // Where dots run together, the gaps stay as they are.
  if (!are_alike(gaps, chain.gap, std::max(2.0, 0.25 * chain.step()))) return false;
  return !chain.is_dashed() || are_alike(lengths, chain.length, std::max(2.0, 0.3 * chain.length));
}

}  // namespace

LinePiece::LinePiece(const InkPart& part, bool is_vertical) : pixels(part.pixels) {
  const tagRECT& box = part.box;
  // From and to run along the line, low and high across it. The far ends lie one behind the last
  // pixel, so a piece up to 10 and one from 14 have a gap of 4.
  from = is_vertical ? box.top : box.left;
  to = is_vertical ? box.bottom : box.right;
  low = is_vertical ? box.left : box.top;
  high = is_vertical ? box.right : box.bottom;
}

std::vector<PieceChain> find_chains(const std::vector<InkPart>& parts, bool is_vertical, int letter) {
  std::vector<PieceChain> chains = link(find_pieces(parts, is_vertical, letter), letter);
  std::erase_if(chains, [&](PieceChain& chain) {
    chain.is_vertical = is_vertical;
    const bool is_short = std::ssize(chain.pieces) < kFewestDashes || chain.extent() < kShortestChain * letter;
    // The order matters: the first test leaves at least four pieces, so there are gaps to rank,
    // and is_even sets the thickness that is_small_print reads.
    return is_short || !is_even(chain) || is_small_print(chain);
  });
  return chains;
}

}  // namespace tevk
