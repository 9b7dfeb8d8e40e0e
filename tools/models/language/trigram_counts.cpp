/*
 * Turns text into a file of scores for how likely a character class follows two others. Each
 * character is looked up once and counted in three tables, one for each way to class it. Writing
 * makes a tree of every table: counts become probabilities, smoothed by those with fewer
 * characters before, and these become logarithms in 16 bits. All text has to be added before
 * writing, as the scores depend on the totals.
 */
#include "tools/models/language/trigram_counts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <numeric>
#include <ranges>

#include "engine/model/codes/char_classes.h"

namespace tevk {
namespace {

constexpr int16_t kAbsent = -30000;
// One above the mark for absent entries, so that no score can be taken for one.
constexpr int16_t kLowestScore = kAbsent + 1;
constexpr double kScoreOfFactorTen = 8192;
/// What fewer characters before tell counts as much as so many that were seen.
constexpr double kSmoothing = 5;

int16_t score_of(double probability) {
  // A probability of 0.1 gives -8192 and 0.01 gives -16384. Below about 0.00022 all get the lowest
  // score, which also keeps the number within 16 bits.
  return static_cast<int16_t>(std::max<double>(kLowestScore, std::round(kScoreOfFactorTen * std::log10(probability))));
}

double sum(std::span<const double> counts) { return std::accumulate(counts.begin(), counts.end(), 0.0); }

/// How likely each class is, by how often it was seen and how likely it is with fewer characters before it.
std::vector<double> probabilities(std::span<const double> counts, std::span<const double> with_fewer) {
  // The result adds up to 1 if `with_fewer` does. A class seen 3 times in 10, with 0.1 from fewer
  // characters, gets (3 + 5 * 0.1) / 15 = 0.23.
  const double all = sum(counts) + kSmoothing;
  std::vector<double> result(counts.size());
  for (std::size_t i = 0; i < counts.size(); ++i) result[i] = (counts[i] + kSmoothing * with_fewer[i]) / all;
  return result;
}

/// Probabilities of a class by the one before it.
std::vector<std::vector<double>> pair_probabilities(const TrigramTable& table) {
  const std::size_t classes = table.class_count();
  std::vector<std::vector<double>> pairs(classes, std::vector<double>(classes));
  std::vector<double> alone(classes);
  for (std::size_t first = 0; first < classes; ++first) {
    for (std::size_t second = 0; second < classes; ++second) {
      const std::span<const double> row = table.row(first, second);
      // Summing over the first class leaves counts of the third by the second. So pairs are taken
      // from the last two places of the triples.
      std::ranges::transform(pairs[second], row, pairs[second].begin(), std::plus());
      std::ranges::transform(alone, row, alone.begin(), std::plus());
    }
  }
  const double all = sum(alone);
  // Half a use is added for each class, so that none has probability 0 and an empty table gives
  // equal shares: 0.04 with 25 classes.
  for (double& count : alone) count = (count + 0.5) / (all + 0.5 * static_cast<double>(classes));
  for (std::vector<double>& row : pairs) row = probabilities(row, alone);
  return pairs;
}

/// The file's trees, the lowest byte of each number first, and what its header tells of them.
class TreeWriter {
 public:
  // Writes depth first: an entry for each first class, within it one for each second, within that
  // the scores of the third. What was never seen takes just the absent mark, 2 bytes, with nothing
  // below it.
  void add_tree(const TrigramTable& table) {
    const std::size_t classes = table.class_count();
    const auto pairs = pair_probabilities(table);
    const auto was_seen = [&](std::size_t first, std::size_t second) { return sum(table.row(first, second)) > 0; };
    for (std::size_t first = 0; first < classes; ++first) {
      const auto seconds = std::views::iota(std::size_t{0}, classes);
      if (std::ranges::none_of(seconds, [&](std::size_t second) { return was_seen(first, second); })) {
        add(kAbsent);
        continue;
      }
      add_dense_node(0, classes);
      // Counts the entries for second classes, absent ones too, but not those for the first.
      node_count_ += static_cast<int32_t>(classes);
      for (const std::size_t second : seconds) {
        if (!was_seen(first, second)) {
          add(kAbsent);
          continue;
        }
        add_dense_node(score_of(pairs[first][second]), classes);
        score_count_ += static_cast<int32_t>(classes);
        for (const double p : probabilities(table.row(first, second), pairs[second])) add(score_of(p));
      }
    }
  }

  bool write(const std::string& path) const {
    TreeWriter header;
    // The counts are sums over all trees added so far, so the header can only be made after the
    // last one.
    for (const int32_t count : {node_count_, 0, score_count_, 0}) header.add(count);
    std::ofstream file(path, std::ios::binary);
    file << header.bytes_ << bytes_;
    // False when the file couldn't be opened or any of the writing failed.
    return static_cast<bool>(file.flush());
  }

 private:
  template <class Number>
  void add(Number number) {
    for (std::size_t i = 0; i < sizeof number; ++i) bytes_ += static_cast<char>(number >> (8 * i));
  }
  /// A node with an entry for each class.
  void add_dense_node(int16_t score, std::size_t classes) {
    add(score);
    // The negative class count must fit into one signed byte, which allows 128 classes at most.
    add(static_cast<int8_t>(-static_cast<int>(classes)));
  }

  std::string bytes_;
  int32_t node_count_ = 0;
  int32_t score_count_ = 0;
};

}  // namespace

void TrigramCounts::add(std::u16string_view text, double weight) {
  // Begins anew with each call, so no triple reaches from one text into the next. The first two
  // characters only fill the window.
  std::array<CharClasses, 3> window;
  std::size_t length = 0;
  bool after_space = false;
  for (char16_t unit : text) {
    if (unit == u'\n' || unit == u'\t' || unit == u'\r') unit = u' ';
    if (unit == u' ' && after_space) continue;
    after_space = unit == u' ';
    std::ranges::rotate(window, window.begin() + 1);
    window[2] = char_class_lookup(unit);
    if (++length < window.size()) continue;
    const auto& [first, second, third] = window;
    shapes_.row(first.shape, second.shape)[third.shape] += weight;
    letters_.row(first.letter, second.letter)[third.letter] += weight;
    coarse_.row(first.coarse, second.coarse)[third.coarse] += weight;
  }
}

bool TrigramCounts::write(const std::string& path) const {
  TreeWriter trees;
  // The order of the tables is their order in the file.
  for (const TrigramTable* table : {&shapes_, &letters_, &coarse_}) trees.add_tree(*table);
  return trees.write(path);
}

}  // namespace tevk
