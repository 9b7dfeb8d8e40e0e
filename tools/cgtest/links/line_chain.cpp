#include "tools/cgtest/links/line_chain.h"

#include <algorithm>
#include <deque>
#include <tuple>
#include <unordered_map>

#include "engine/params/accuracy.h"
#include "tools/cgtest/links/span_order.h"

namespace tevk {
namespace {

/// What it costs when the result doesn't go on where it was.
constexpr int kJumpCost = 9;

/// A match with the best ones before it.
struct ChainLink {
  const DIFF_LINK* match;
  int score;
  ChainLink* previous;  // null for the first
  bool is_last = true;
};

bool fits(const ChainLink* chain, const DIFF_LINK& match) {
  for (; chain; chain = chain->previous) {
    const DIFF_LINK& other = *chain->match;
    if (other.owner_range.overlaps(match.owner_range) || other.other_range.overlaps(match.other_range)) return false;
  }
  return true;
}

/// Whether the chain has been in both blocks that the match lies in.
bool knows_blocks_of(const ChainLink* chain, const DIFF_LINK& match) {
  bool knows_reference = false, knows_result = false;
  for (; chain; chain = chain->previous) {
    knows_reference |= chain->match->owner->number == match.owner->number;
    knows_result |= chain->match->other->number == match.other->number;
  }
  return knows_reference && knows_result;
}

/// The best chains that a match may go on from.
class Beam {
 public:
  struct Entry {
    ChainLink* previous;
    int score;
  };

  /// At first there is only the match itself, which may begin a chain.
  explicit Beam(int score) : entries_{{nullptr, score}} {}

  bool is_full() const { return static_cast<int>(entries_.size()) >= diffstr_beamsize; }
  /// What a chain must exceed to get in.
  int bar() const { return is_full() ? entries_.back().score : 0; }
  void add(ChainLink& previous, int score) {
    const auto place = std::ranges::upper_bound(entries_, score, std::greater(), &Entry::score);
    entries_.insert(place, {&previous, score});
    if (static_cast<int>(entries_.size()) > diffstr_beamsize) entries_.pop_back();
  }
  const std::vector<Entry>& entries() const { return entries_; }
  /// That the best chain ends in; null where the match begins one.
  const DIFF_SPAN* best_line() const {
    const ChainLink* best = entries_.front().previous;
    return best ? best->match->owner : nullptr;
  }

 private:
  std::vector<Entry> entries_;
};

class LineChainSearch {
 public:
  explicit LineChainSearch(PAGE_PAIR& lines) : lines_(lines), result_lines_(lines.result_spans) {
    chains_.resize(result_lines_.size());
  }

  std::vector<DIFF_LINK> run() {
    const DIFF_SPAN* line_before = nullptr;
    for (DIFF_SPAN& line : lines_.reference_spans) {
      std::ranges::stable_sort(line.links, {}, [](const DIFF_LINK& match) {
        return std::tuple(match.owner_range.start, match.owner_range.end, -match.weight);
      });
      if (line_before && line_before->number != line.number) line_before = nullptr;
      for (const DIFF_LINK& match : line.links) add_chains(match, find_best(match, line_before));
      line_before = &line;
    }
    return best_chain();
  }

 private:
  /// The best chains that lead to a match. `line_before` is the one above it in its block of the reference; null for
  /// none.
  Beam find_best(const DIFF_LINK& match, const DIFF_SPAN* line_before) const {
    Beam beam(match.weight);
    const int place = result_lines_.place_of(*match.other);
    const auto goes_on = [&] { return beam.best_line() == line_before; };
    // Text that goes on from the only match of the line before needs no other chain.
    const auto is_settled = [&] { return line_before && line_before->links.size() == 1 && goes_on(); };
    for (int i = place; i >= 0 && !is_settled(); --i) {
      for (ChainLink* chain : chains_[i])
        if (chain->match->other_range.end <= match.other_range.start) offer(beam, *chain, match, 0);
    }
    if (line_before && goes_on()) go_on_from_rivals(beam, match, *line_before);
    if (beam.is_full() && goes_on()) return beam;
    // The result may have its blocks in another order: a chain may jump back, unless it has been in both blocks before.
    for (int i = place; i < result_lines_.size(); ++i) {
      for (ChainLink* chain : chains_[i]) {
        const bool is_behind = chain->match->other_range.start >= match.other_range.end;
        if (is_behind && !knows_blocks_of(chain, match)) offer(beam, *chain, match, kJumpCost);
      }
    }
    return beam;
  }

  /// Other matches of the line before may be better wherever they lie.
  void go_on_from_rivals(Beam& beam, const DIFF_LINK& match, const DIFF_SPAN& line_before) const {
    const int reached = beam.entries().front().previous->match->owner_range.end;
    for (const DIFF_LINK& rival : line_before.links) {
      const auto chain = first_chain_of_.find(&rival);
      if (chain != first_chain_of_.end() && rival.owner_range.start >= reached)
        offer(beam, *chain->second, match, kJumpCost);
    }
  }

  static void offer(Beam& beam, ChainLink& chain, const DIFF_LINK& match, int cost) {
    const int score = chain.score + match.weight - cost;
    if (score > beam.bar() && fits(&chain, match)) beam.add(chain, score);
  }

  /// So many chains at most may end in the same part of a result line.
  void add_chains(const DIFF_LINK& match, const Beam& beam) {
    std::vector<ChainLink*>& chains = chains_[result_lines_.place_of(*match.other)];
    const auto is_rival = [&match](const ChainLink* chain) {
      return chain->match->other_range.overlaps(match.other_range);
    };
    for (const auto& [previous, score] : beam.entries()) {
      const auto place = std::ranges::upper_bound(chains, score, std::greater(), &ChainLink::score);
      if (std::count_if(chains.begin(), place, is_rival) >= diffstr_beamsize) break;
      ChainLink& chain = pool_.emplace_back(&match, score, previous);
      if (previous) previous->is_last = false;
      chains.insert(place, &chain);
      first_chain_of_.emplace(&match, &chain);
    }
    int rivals = 0;
    std::erase_if(chains, [&](const ChainLink* chain) { return is_rival(chain) && ++rivals > diffstr_beamsize; });
  }

  std::vector<DIFF_LINK> best_chain() const {
    const ChainLink* best = nullptr;
    for (const auto& chains : chains_)
      for (const ChainLink* chain : chains)
        if (chain->is_last && (!best || chain->score > best->score)) best = chain;
    std::vector<DIFF_LINK> matches;
    for (; best; best = best->previous) matches.push_back(*best->match);
    std::ranges::reverse(matches);
    return matches;
  }

  PAGE_PAIR& lines_;
  const SpanOrder result_lines_;
  std::vector<std::vector<ChainLink*>> chains_;  // by the result line that they end in, the best first
  std::deque<ChainLink> pool_;
  std::unordered_map<const DIFF_LINK*, ChainLink*> first_chain_of_;
};

}  // namespace

std::vector<DIFF_LINK> chain_line_matches(PAGE_PAIR& lines) { return LineChainSearch(lines).run(); }

}  // namespace tevk
