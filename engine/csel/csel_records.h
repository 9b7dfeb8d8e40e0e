#pragma once
// What the table classifier knows: the tables of a language, and what it has seen on the page.
#include <array>
#include <bitset>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/csel/csel_types.h"

namespace tevk {

constexpr int kMaxClasses = 112;
constexpr int kMaxNodes = 160;
constexpr int kNoClass = 255;
constexpr int kNoMatch = 32767;  // in place of a distance

// Records as they stand in the files.

/// A place in the file of prototypes.
struct CSEL_PLACE {
  int16_t block = 0;
  int16_t offset = 0;
};

/// Two zones of a pair in one byte, each in 16 steps.
struct CSEL_PROTOTYPE {
  uint8_t aspect = 0;
  std::array<uint8_t, 20> zone_pairs{};
  uint8_t spare = 0;
};
static_assert(sizeof(CSEL_PROTOTYPE) == 22);

struct CSEL_LIMITS {
  int16_t negated_threshold = 0;
  int16_t adjustment = 0;  // of the distance
  int16_t join_limit = 0;  // a nearer match speaks against a join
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
  // Of a class: up to four levels of templates that narrow the search down
  CSEL_PLACE level_prototypes;
  CSEL_PLACE level_thresholds;
  std::array<int16_t, 4> level_counts{};
  CSEL_PLACE levels;
};
static_assert(sizeof(CSEL_CLASS) == 32);

/// What kind of text is expected.
enum class CselContent : int8_t { general, numeric, alphabetic };

/// A prototype that matched lately.
struct CSEL_RECENT {
  uint16_t code = 0;
  int16_t threshold = 0;  // that it matched with
  CSEL_PROTOTYPE prototype;
  uint16_t quick_key = 0;  // of the glyph
};

/// The tables that go with the content, and the statistics of the text so far.
struct CSEL_ENGINE_STATE {
  CselContent content = CselContent::general;
  int language = -1;  // 0..17, see engine_codes.h
  int scale = 4;      // 1200 / resolution

  // Views of the loaded files
  std::span<const int16_t> code_of_class;
  std::span<const uint8_t> class_of_code;  // kNoClass for codes without one; empty: codes are classes
  std::span<const CSEL_CLASS> classes;
  std::span<const CSEL_CLASS> nodes;
  std::span<const int16_t> first_node_of_class;
  std::span<const int16_t> node_lists;
  std::span<const uint8_t> classes_of_nodes;
  std::span<const CSEL_PROTOTYPES> small_capitals;

  int x_height_estimate = kNoMatch;
  int wide_letter_width = kNoMatch;

  bool quick_cache_enabled = false;
  std::vector<CSEL_RECENT> recent_in_zone;  // the latest first, at most 90
  std::vector<CSEL_RECENT> recent_glyphs;   // at most 10
};

/// Who decided on a glyph.
enum class CselStage : int8_t {
  none = -1,
  prototype = 1,
  small_capitals = 2,
  recent_in_zone = 3,
  recent_glyph = 4,
  quick_cache = 5,
  quick_candidate = 6,
  mark_kept = 7,
  mark_dropped = 8,
  small_mark = 9,
  some_classes_tried = 10,
  all_classes_tried = 11,
};

struct CSEL_CANDIDATE {
  int32_t distance = kNoMatch;
  uint16_t code = 0;
};

/// The work on one glyph.
struct CSEL_WORK_RECORD {
  CSEL_GLYPH glyph;
  CSEL_FEATURES features;

  // Where it stands on its line: Subline values, 0 for none
  int top_subline = 0;
  int bottom_subline = 0;
  int aspect_percent = 0;  // height for width
  bool is_short = false;   // lower than the text's small letters

  std::bitset<kMaxClasses> tried;
  std::bitset<kMaxClasses> allowed;
  std::bitset<kMaxNodes> visited_nodes;
  std::vector<uint8_t> likely_classes;  // tried before the others
  std::vector<uint8_t> pending_classes;
  std::array<int32_t, kMaxClasses> best_distance{};  // by class
  std::vector<CSEL_CANDIDATE> candidates;
  int accepting_node = -1;

  CselStage stage = CselStage::none;
  bool decided = false;
  CSEL_CANDIDATE decision;
  int threshold = 0;  // that it matched with
  const CSEL_PROTOTYPE* matched = nullptr;
  bool may_be_joined = false;  // the glyph may be a part of a character

  // For the quick cache: a coarse key of the shape, and a bit for each zone that is clearly light or dark, or dark
  uint16_t quick_key = 0;
  std::bitset<kZoneCount> clear_zones;
  std::bitset<kZoneCount> dark_zones;
  uint8_t quick_class = kNoClass;
};

}  // namespace tevk
