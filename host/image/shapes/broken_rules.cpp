#include "host/image/shapes/broken_rules.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <optional>
#include <utility>

#include "host/base/statistics.h"
#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/piece_chains.h"
#include "host/image/shapes/print_resolution.h"

namespace tevk {
namespace {

/// What one end of a chain runs up to.
struct ChainEnd {
  std::optional<int> reach;  // how far the rule goes on, to join it
  bool is_corner = false;    // another rule crosses there
};

struct Candidate {
  PieceChain chain;
  bool is_rule = true;
  std::array<ChainEnd, 2> ends{};
};

enum Side { kStart = 0, kEnd = 1 };

int place_along(const PieceChain& chain, Side side) { return side == kStart ? chain.from() : chain.to(); }
double place_across(const PieceChain& chain, Side side) {
  return (side == kStart ? chain.pieces.front() : chain.pieces.back()).centre();
}

/// Where dots outnumber letters, `letter_height` tells the height of dots. Letters have white in their boxes.
int height_of_letters(const std::vector<InkPart>& parts) {
  constexpr int kLowest = 6, kUsual = 24;  // pixels
  constexpr int kWidest = 3;               // for their height
  constexpr double kMostFilled = 0.75;
  std::vector<int> heights;
  for (const InkPart& part : parts) {
    const int width = part.box.width(), height = part.box.height();
    if (height < kLowest || width > kWidest * height || part.pixels >= kMostFilled * width * height) continue;
    heights.push_back(height);
  }
  if (heights.empty()) return kUsual;
  return std::max(letter_height(parts).value_or(0), ranked_value(std::move(heights)));
}

/// Smaller parts than strokes of letters are dots or dirt. In heights of a letter.
constexpr double kLeastStroke = 0.4;

class RuleSearch {
 public:
  RuleSearch(const CImage& ink, const std::vector<InkPart>& parts) : ink_(ink), letter_(height_of_letters(parts)) {
    std::ranges::copy_if(parts, std::back_inserter(strokes_), [&](const InkPart& part) {
      return std::max(part.box.width(), part.box.height()) >= kLeastStroke * letter_;
    });
    for (const bool is_vertical : {false, true}) {
      std::vector<PieceChain> chains = find_chains(parts, is_vertical, letter_);
      std::erase_if(chains, [&](const PieceChain& chain) { return is_vertical && are_letters(chain); });
      std::vector<Candidate>& candidates = is_vertical ? columns_ : rows_;
      for (PieceChain& chain : chains) candidates.push_back({.chain = std::move(chain)});
      drop_grounds(candidates);
    }
  }

  /// What crosses a rule must be one itself.
  std::vector<Candidate> find() {
    for (bool is_changed = true; is_changed;) {
      is_changed = false;
      for (std::vector<Candidate>* candidates : {&rows_, &columns_}) {
        for (Candidate& candidate : *candidates) {
          if (!candidate.is_rule) continue;
          candidate.is_rule = joins_others(candidate);
          is_changed |= !candidate.is_rule;
        }
      }
    }
    std::vector<Candidate> rules;
    for (std::vector<Candidate>* candidates : {&rows_, &columns_}) {
      std::ranges::copy_if(*candidates, std::back_inserter(rules), &Candidate::is_rule);
    }
    return rules;
  }

  int letter() const { return letter_; }

 private:
  /// Whether a part is as large as letters and words are; `lowest` is in heights of a letter.
  bool may_be_text(const tagRECT& box, double lowest) const {
    constexpr int kHighest = 3, kWidest = 4;  // heights of a letter
    return box.height() >= lowest * letter_ && box.height() <= kHighest * letter_ && box.width() <= kWidest * letter_;
  }
  bool are_letters(const PieceChain& chain) const;
  void drop_grounds(std::vector<Candidate>& candidates) const;
  bool joins_others(Candidate& candidate) const;
  ChainEnd crossing_at(const PieceChain& chain, Side side) const;
  ChainEnd solid_ink_at(const PieceChain& chain, Side side) const;
  bool has_word_beside(const PieceChain& chain, Side side) const;

  const CImage& ink_;
  const int letter_;  // height in pixels
  std::vector<InkPart> strokes_;
  std::vector<Candidate> rows_, columns_;
};

/// Whether upright strokes are letters such as "l", or brackets, below one another: these stand on lines of text.
bool RuleSearch::are_letters(const PieceChain& chain) const {
  // In heights of a letter, unless said.
  constexpr double kShortest = 0.7, kTallest = 1.8, kTallestBracket = 1.5;
  constexpr double kReach = 15, kBracketReach = 0.6;
  constexpr double kLevel = 0.12;
  constexpr double kMostOnLines = 0.5;  // of the strokes; those of a border meet one by chance
  if (chain.length < kShortest * letter_ || chain.length > kTallest * letter_) return false;
  const double slack = std::max(2.0, kLevel * letter_);
  const bool may_be_brackets = chain.length <= kTallestBracket * letter_;
  const auto is_of_border = [&](const tagRECT& box) {  // on its other side
    return std::abs(box.width() - chain.thickness) <= 1 && std::abs(box.height() - chain.length) <= 2;
  };
  const auto stands_on_line = [&](const LinePiece& stroke) {
    return std::ranges::any_of(strokes_, [&](const InkPart& part) {
      const tagRECT& box = part.box;
      const bool has_same_foot = std::abs(box.bottom - stroke.to) <= slack;
      const bool may_be_in_brackets = may_be_brackets && stroke.from <= box.top + 2 && box.bottom <= stroke.to + 2;
      if (!has_same_foot && !may_be_in_brackets) return false;
      if (!may_be_text(box, kLeastStroke)) return false;
      const int gap = std::max(box.left - stroke.high, stroke.low - box.right);
      return gap >= 0 && gap < (has_same_foot ? kReach : kBracketReach) * letter_ && !is_of_border(box);
    });
  };
  return std::ranges::count_if(chain.pieces, stands_on_line) > kMostOnLines * chain.pieces.size();
}

/// A shaded ground is made of many chains side by side.
void RuleSearch::drop_grounds(std::vector<Candidate>& candidates) const {
  constexpr int kNear = 4;              // steps
  constexpr double kMostCovered = 1.5;  // of its length, by all others together
  for (Candidate& candidate : candidates) {
    const PieceChain& chain = candidate.chain;
    int covered = 0;
    for (const Candidate& other : candidates) {
      const double distance = std::abs(place_across(other.chain, kStart) - place_across(chain, kStart));
      if (&other == &candidate || distance > kNear * chain.step()) continue;
      covered += std::max(0, std::min(chain.to(), other.chain.to()) - std::max(chain.from(), other.chain.from()));
    }
    candidate.is_rule = covered <= kMostCovered * chain.extent();
  }
}

/// The farthest of the broken rules that cross the line of a chain near its end.
ChainEnd RuleSearch::crossing_at(const PieceChain& chain, Side side) const {
  // Corners of faint borders may lack: the longer a rule, the surer it is one.
  const auto reach_of = [&](const PieceChain& any) {
    return 1.3 * any.step() + std::clamp<double>(0.15 * any.extent(), letter_, 3 * letter_);
  };
  const int outwards = side == kStart ? -1 : 1;
  const double across = place_across(chain, side);
  ChainEnd end;
  for (const Candidate& candidate : chain.is_vertical ? rows_ : columns_) {
    const PieceChain& other = candidate.chain;
    if (!candidate.is_rule) continue;
    if (across < other.from() - reach_of(other) || across > other.to() + reach_of(other)) continue;
    const Side nearer = std::abs(across - other.from()) < std::abs(across - other.to()) ? kStart : kEnd;
    const double place = place_across(other, nearer);
    const double beyond = outwards * (place - place_along(chain, side));
    if (beyond < -2.0 * chain.step() || beyond > reach_of(chain)) continue;
    const int border = static_cast<int>(std::lround(place + outwards * other.thickness / 2.0));
    if (!end.reach || outwards * (border - *end.reach) > 0) end = {border, true};
  }
  return end;
}

/// The solid rule, or the bent corner of a dashed border, that a chain runs up to.
ChainEnd RuleSearch::solid_ink_at(const PieceChain& chain, Side side) const {
  constexpr double kLongestDash = 2.5;  // heights of a letter
  const int reach = static_cast<int>(1.3 * chain.step() + 0.3 * letter_);
  const int outwards = side == kStart ? -1 : 1;
  const int across = static_cast<int>(place_across(chain, side)), along = place_along(chain, side);
  const auto has_ink = [&](int at) {
    return chain.is_vertical ? ink_.GetPixel(across, at) != 0 : ink_.GetPixel(at, across) != 0;
  };
  ChainEnd end;
  for (const InkPart& part : strokes_) {
    const LinePiece piece(part, chain.is_vertical);
    if (piece.low > across + 2 || piece.high < across - 2) continue;
    if (piece.to < along - reach || piece.from > along + reach) continue;
    const auto [shorter, longer] = std::minmax({piece.length(), piece.thickness()});
    const bool is_bent = chain.length >= letter_ && shorter > 2 * chain.thickness &&
                         piece.pixels < 1.3 * chain.thickness * (shorter + longer) &&
                         std::min(std::abs(across - piece.low), std::abs(across - piece.high)) <= chain.thickness;
    if (longer < kLongestDash * letter_ && !is_bent) continue;
    for (int i = 0; i <= reach; ++i) {
      const int at = side == kStart ? along - 1 - i : along + i;
      if (at < piece.from || at >= piece.to || !has_ink(at)) continue;
      if (!end.reach || outwards * (at - *end.reach) < 0) {
        end = {at, is_bent || piece.thickness() > kLongestDash * letter_};
      }
      break;
    }
  }
  return end;
}

bool RuleSearch::has_word_beside(const PieceChain& chain, Side side) const {
  constexpr double kNear = 2.5, kLowest = 0.5;  // heights of a letter
  constexpr int kSlimmest = 8;                  // times as high as wide
  const LinePiece& last = side == kStart ? chain.pieces.front() : chain.pieces.back();
  return std::ranges::any_of(strokes_, [&](const InkPart& part) {
    const tagRECT& box = part.box;
    if (!may_be_text(box, kLowest) || kSlimmest * box.width() < box.height()) return false;
    if (box.top > last.low || box.bottom < last.centre()) return false;
    const int gap = side == kStart ? last.from - box.right : box.left - last.to;
    return gap > -2 && gap < kNear * letter_;
  });
}

/// Leaders run from word to word, and typed hyphens end anywhere. Rules meet others: one of their ends is enough, but
/// for rows of dashes, as hyphens may come near a rule by chance, and for few dashes.
bool RuleSearch::joins_others(Candidate& candidate) const {
  constexpr std::size_t kManyPieces = 8;
  const PieceChain& chain = candidate.chain;
  int corners = 0;
  for (const Side side : {kStart, kEnd}) {
    ChainEnd& end = candidate.ends[side];
    end = crossing_at(chain, side);
    if (!end.is_corner) end = solid_ink_at(chain, side);
    corners += end.is_corner;
    const bool may_lead = !chain.is_vertical && chain.length < letter_ && !end.is_corner;
    if (may_lead && has_word_beside(chain, side)) return false;
  }
  const bool is_doubtful = chain.is_dashed() && (!chain.is_vertical || chain.pieces.size() < kManyPieces);
  return corners >= (is_doubtful ? 2 : 1);
}

/// Draws a rule along the middle of its pieces, on to what its ends meet.
void draw(const Candidate& rule, CImage& ink) {
  const PieceChain& chain = rule.chain;
  const std::vector<LinePiece>& pieces = chain.pieces;
  const auto course = [&](std::size_t i) {  // without the grain of single pieces
    constexpr std::size_t kBeside = 6;
    const std::size_t first = i - std::min(i, kBeside), end = std::min(pieces.size(), i + kBeside + 1);
    double sum = 0;
    for (std::size_t j = first; j < end; ++j) sum += pieces[j].centre();
    return sum / static_cast<double>(end - first);
  };
  const auto fill = [&](int from, int to, double centre) {
    const int low = static_cast<int>(std::lround(centre - chain.thickness / 2.0)), high = low + chain.thickness;
    ink.SetRect(chain.is_vertical ? tagRECT{low, from, high, to} : tagRECT{from, low, to, high});
  };
  if (rule.ends[kStart].reach) fill(*rule.ends[kStart].reach, chain.from(), course(0));
  if (rule.ends[kEnd].reach) fill(chain.to(), *rule.ends[kEnd].reach, course(pieces.size() - 1));
  for (std::size_t i = 1; i < pieces.size(); ++i) {
    const int from = pieces[i - 1].from, to = pieces[i].to;
    const double start = course(i - 1), rise = (course(i) - start) / std::max(to - from, 1);
    for (int at = from; at < to; ++at) fill(at, at + 1, start + (at - from) * rise);
  }
}

tagRECT box_of(const PieceChain& chain) {
  const int low = std::ranges::min_element(chain.pieces, {}, &LinePiece::low)->low;
  const int high = std::ranges::max_element(chain.pieces, {}, &LinePiece::high)->high;
  return chain.is_vertical ? tagRECT{low, chain.from(), high, chain.to()}
                           : tagRECT{chain.from(), low, chain.to(), high};
}

}  // namespace

std::vector<BrokenRule> join_broken_rules(CImage& ink) {
  constexpr double kFinest = 0.3;  // heights of a letter from dot to dot: a grey rule that scanning broke up
  RuleSearch search(ink, find_ink_parts(ink));
  const std::vector<Candidate> found = search.find();
  std::vector<BrokenRule> rules;
  for (const Candidate& rule : found) {
    draw(rule, ink);
    const PieceChain& chain = rule.chain;
    const bool was_solid = !chain.is_dashed() && chain.step() < kFinest * search.letter();
    if (!was_solid) rules.push_back({box_of(chain), chain.is_vertical, chain.is_dashed()});
  }
  return rules;
}

}  // namespace tevk
