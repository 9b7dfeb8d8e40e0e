#pragma once
// The data files of the table classifier as they stand on disk: little-endian, one for each kind and language.
//
// A file begins with five lines of text, each ended by CR LF. Eleven bytes after the last CR stands the number of
// blocks (i32), and after it for each block its offset in the file (i32) and its size (i16). The blocks follow without
// gaps. All offsets within a block count from its start.
#include <algorithm>
#include <array>
#include <cstdint>

#include "engine/csel/csel_types.h"

namespace tevk {

constexpr int kCselHeaderLines = 5;
constexpr int kCselCountAfterHeader = 11;
constexpr int kCselHeaderBytes = 512;  // the blocks' places end within them
constexpr int kMaxCselBlocks = 50;
constexpr int kMaxCselBlockSize = 32767;

constexpr int kMaxClasses = 108;
constexpr int kMaxNodes = 40;
constexpr uint8_t kNoClass = 255;  // also ends lists of classes
constexpr uint16_t kNoNode = 65535;
constexpr int kNoMatch = 32767;  // in place of a distance

/// A part of a block.
struct CSEL_SECTION {
  int16_t spare = 0;
  int16_t offset = 0;
  int16_t size = 0;  // in bytes
};

// Kind f, the same for all languages: four offsets (i32) and this.

/// How sums of ink are scaled to a vector of length 256.
struct CSEL_NORM_TABLES {
  std::array<uint32_t, 2500> squares{};
  std::array<uint8_t, 384> roots{};  // 65536 / sqrt(128 (i + 128)) - 256
  // What the lower bits add to that: 1 below the first, 2 below both
  std::array<uint8_t, 384> first_steps{};
  std::array<uint8_t, 384> second_steps{};
};
static_assert(sizeof(CSEL_NORM_TABLES) == 11152);

// Kind p: which codes the zones of a glyph allow.

constexpr int kTupleCount = 24;
constexpr int kTupleValues = 32;

/// The language's codes (u16), then for each tuple of zones a mask of them for each of its values. Bit b of word k
/// (u32) of a mask stands for code 32 k + b of the list.
struct CSEL_CANDIDATE_HEADER {
  CSEL_SECTION codes;
  std::array<CSEL_SECTION, kTupleCount> tuples{};
  int16_t code_count = 0;
  int16_t mask_bytes = 0;
  int16_t mask_words = 0;
};
static_assert(sizeof(CSEL_CANDIDATE_HEADER) == 156);

// Kind b: prototypes. Block 0 has a record for each class, the others have the prototypes and their limits.

/// A place in the file.
struct CSEL_PLACE {
  int16_t block = 0;
  int16_t offset = 0;
};

/// The zones of each pair of a prototype.
struct ZonePair {
  uint8_t low, high;  // the half of the byte that a zone has
};
constexpr std::array<ZonePair, 20> kZonePairs{{{5, 30},  {13, 20}, {27, 26}, {1, 3},   {12, 7},  {23, 8},  {36, 21},
                                               {14, 6},  {37, 22}, {25, 9},  {4, 34},  {0, 28},  {10, 24}, {35, 38},
                                               {15, 32}, {2, 29},  {17, 19}, {11, 39}, {16, 33}, {18, 31}}};

struct CSEL_PROTOTYPE {
  uint8_t aspect = 0;
  std::array<uint8_t, kZonePairs.size()> zone_pairs{};  // each zone in 16 steps
  uint8_t spare = 0;
};
static_assert(sizeof(CSEL_PROTOTYPE) == 22);

/// The ink of a zone in 16 steps.
constexpr int csel_zone_step(uint8_t zone) { return std::min(15, (zone + 3) / 8); }

/// In 64ths of a distance.
struct CSEL_LIMITS {
  int16_t negated_threshold = 0;  // up to the threshold, a glyph is near
  int16_t adjustment = 0;         // that much below it, it is surely the character
  int16_t join_limit = 0;         // this far above a sure match, it speaks against a join
};
static_assert(sizeof(CSEL_LIMITS) == 6);

/// A run of prototypes, each with its limits.
struct CSEL_PROTOTYPES {
  CSEL_PLACE prototypes;
  CSEL_PLACE limits;
  int16_t count = 0;
  int16_t spare = 0;
};
static_assert(sizeof(CSEL_PROTOTYPES) == 12);

/// A class, or a node that holds classes which are taken for one another.
struct CSEL_CLASS : CSEL_PROTOTYPES {
  std::array<int16_t, 10> spare_levels{};
};
static_assert(sizeof(CSEL_CLASS) == 32);

// Kind z: which classes are tried, and what they are.

/// A class is an index into these; lists of classes hold a byte for each.
enum class CselTable {
  code_of_class,          // i16
  class_of_code,          // a byte for each of 480 codes, kNoClass for none
  numeric_code_of_class,  // for numeric text
  numeric_class_of_code,
  class_counts,              // see CSEL_COUNTS
  alphabetic_class_of_code,  // for text of letters alone
  node_counts,               // u16: nodes, nodes of numeric text
  first_node_of_class,       // i16
  node_lists,                // u16, each ended by kNoNode
  class_list_of_node,        // u16, places in the class lists
  class_lists,               // each ended by kNoClass
  numeric_first_node_of_class,
  numeric_node_lists,
  numeric_class_list_of_node,
  numeric_class_lists,
};
constexpr int kCselTableCount = 15;

struct CSEL_COUNTS {
  int16_t classes = 0;
  int16_t nodes = 0;
  int16_t numeric_classes = 0;
  int16_t numeric_nodes = 0;
  int16_t small_capitals = 0;
};

/// Least and greatest height of a class's glyphs, in percent of their width.
struct CSEL_ASPECTS {
  uint16_t least = 0;
  uint16_t greatest = 0xFFFF;
};

struct CSEL_LIST_SET {
  int16_t list_count = 0;
  std::array<CSEL_SECTION, 5> lists{};
};

/// Sets of class lists by the glyph's place on the line, and those that marks are checked against.
constexpr int kPlaceSetCount = 20;
enum class CselMarkSet { dash = 20, full_stop, raised_comma, comma, other };
constexpr int kListSetCount = 25;

struct CSEL_SELECTION_HEADER {
  std::array<CSEL_SECTION, kCselTableCount> tables{};
  std::array<CSEL_LIST_SET, kListSetCount> sets{};
  CSEL_SECTION aspects;  // CSEL_ASPECTS of each class
  CSEL_SECTION numeric_aspects;
};
static_assert(sizeof(CSEL_SELECTION_HEADER) == 902);

}  // namespace tevk
