#pragma once
// What the table classifier has seen on the page, and its work on one glyph.
#include <array>
#include <bitset>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/csel/csel_records.h"
#include "engine/csel/csel_types.h"

namespace tevk {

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
