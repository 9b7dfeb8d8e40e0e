#pragma once
// What was learnt from text of known content about the classifiers: how far each can be trusted, how wide characters
// are and how they stand beside each other.
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/chop/dim_tree.h"
#include "engine/model/codes/class_index.h"

namespace tevk {

/// What one thing tells about another: value = scale * x + offset for the fonts' measures; for pairs of neighbours the
/// gap's spread and mean.
struct CLASS_MODEL_ENTRY {
  int32_t key = 0;   // a measure of fonts, or the neighbour's class
  float scale = 0;   // or spread
  float offset = 0;  // or mean
  std::array<float, 2> spare{};
};

/// The gap beside a character, whatever its neighbour is.
struct PairSide {
  uint16_t count = 0;
  float spread = 0;
  float mean = 0;
  std::array<float, 2> spare{};
};

struct CLASS_MODEL_RECORD {
  std::span<const CLASS_MODEL_ENTRY> entries;  // in the model's `class_entries`
  PairSide on_left;                            // as the left one of a pair
  PairSide on_right;
};

/// A character's width for that of its font, with the spread of it; 0 where nothing is known.
struct ClassWidthStatistic {
  float mean = 1;
  float spread = 0;
};

/// Which readings of one classifier may stay beside its first one.
struct MODEL_SEQUENCE {
  int16_t default_margin = 0;     // how far their distances may be above the first one's
  std::vector<uint16_t> classes;  // ascending
  std::vector<int8_t> margins;    // one for each of the classes
};

/// The tables by class: fonts, leaning fonts, pairs, leaning pairs.
enum ClassTable { kFontTable, kItalicFontTable, kPairTable, kItalicPairTable, kClassTableCount };

class COMBINATION_MODEL {
 public:
  COMBINATION_MODEL() { frequent_classes.fill(-1); }

  static constexpr int kVersion = 16;

  CLASSIND classes;
  std::vector<ClassWidthStatistic> widths;  // the first is that of an unknown class, class 0 comes next
  std::array<int32_t, 10> frequent_classes;
  std::array<std::vector<CLASS_MODEL_RECORD>, kClassTableCount> class_tables;
  std::vector<CLASS_MODEL_ENTRY> class_entries;

  // Costs. Their keys are told where they are looked up.
  std::array<DIM_TREE, 8> class_trees_1;   // of a choice, by what the classifiers say of it
  std::array<DIM_TREE, 8> class_trees_2;   // of a lone 'I' or '1'
  std::array<DIM_TREE, 14> context_trees;  // of a result among its neighbours
  std::array<DIM_TREE, 24> word_trees;

  std::array<std::vector<MODEL_SEQUENCE>, 6> sequence_lists;  // by source, then by class of the first reading

  int class_count() const { return widths.empty() ? 0 : static_cast<int>(widths.size()) - 1; }
};

}  // namespace tevk
