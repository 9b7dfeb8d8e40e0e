#pragma once
// What the table classifier has seen on the page, and its work on one glyph.
#include <bitset>
#include <cstdint>
#include <vector>

#include "engine/csel/csel_types.h"
#include "engine/csel/language_tables.h"
#include "engine/csel/prototype_matching.h"
#include "engine/csel/sublines.h"

namespace tevk {

constexpr uint16_t kNoCode = 0;

/// What was decided for the last glyph of a coarse shape.
struct CSEL_QUICK_ENTRY {
  std::bitset<kZoneCount> clear{};  // zones that are surely light or dark
  std::bitset<kZoneCount> dark{};
  int height = 0;
  int width = 0;
  int band = 0;  // 0: it was sure
  uint8_t code_class = kNoClass;
  bool valid = false;
  bool conflict = false;  // another one of this shape was something else
  bool single = false;    // there was one answer
  bool may_be_joined = false;
};

/// A prototype that matched lately.
struct CSEL_RECENT {
  uint16_t code = 0;
  int16_t threshold = 0;  // that it matched with
  CSEL_PROTOTYPE prototype{};
  uint16_t quick_key = 0;  // of the glyph
};

/// What tells how to read a glyph, besides its pixels and its line.
struct CselText {
  bool operator==(const CselText&) const = default;

  int language = -1;  // 0..17, see engine_codes.h
  int scale = 4;      // 1200 / resolution
  CselContent content = CselContent::general;

  // What the text so far tells, in pixels
  int line_height = 22;
  int x_height = 101;
  int wide_letter_width = kNoMatch;
};

struct CSEL_ENGINE_STATE : CselText {
  const CselLanguage* tables = nullptr;

  const CselClasses& classes() const { return tables->classes; }
  const ClassSet& classes_in_use() const { return classes().in_use[static_cast<int>(content)]; }

  // See recent_glyphs.h
  std::vector<CSEL_QUICK_ENTRY> quick_entries;  // by key
  std::vector<CSEL_RECENT> recent;              // the latest first
  std::vector<CSEL_RECENT> recent_capitals;     // small ones
};

/// The classes that a glyph was compared with.
struct CselMatches {
  ClassSet out_of_reach;
  std::vector<PrototypeTable::ClassMatch> near;
  bool is_complete = false;  // no class is left to compare
};

/// What was found out about a glyph's pixels, whatever line they stand on.
struct CSEL_NOTES {
  int language = -1;  // that it holds for
  GlyphZones zones{};
  uint8_t aspect = 0;
  uint8_t discriminant_class = 0;
  CselAllowedCodes allowed;
  GlyphSteps steps;
  CselMatches matches;

  // The last answer without a line, and the text that it holds for
  CSEL_LIST answer;
  CselText text;
};

/// Who decided on a glyph.
enum class CselStage : int8_t {
  none = -1,
  prototype = 1,
  small_capital = 2,
  recent_in_zone = 3,
  quick_cache = 5,
  quick_candidate = 6,
  mark_kept = 7,
  mark_dropped = 8,
  small_mark = 9,
  classes_tried = 10,
};

struct CSEL_CANDIDATE {
  uint16_t code = 0;
  int band = 0;  // see csel_band
};

/// The work on one glyph.
struct CSEL_WORK_RECORD {
  CSEL_GLYPH glyph;
  CSEL_FEATURES features;
  GlyphSteps steps;
  CselMatches* matches = nullptr;

  int scale = 4;            // 1200 / resolution, as far as the line bears it out
  bool half_sizes = false;  // small marks are expected at half their size
  GlyphPlace place;
  int aspect_percent = 0;  // height for width

  ClassSet untried;  // and not ruled out
  std::vector<CSEL_CANDIDATE> candidates;
  struct NearNode {
    int node;
    int distance;
  };
  std::vector<NearNode> near_nodes;  // the nearest two
  std::bitset<kMaxNodes> visited_nodes;
  bool node_accepted = false;  // the candidates are its classes

  CselStage stage = CselStage::none;
  uint16_t decision = kNoCode;
  bool may_be_joined = true;       // the glyph may be a part of a character
  uint8_t quick_class = kNoClass;  // of the last glyph of its shape
};

CSEL_ENGINE_STATE& csel_state();

/// Begins anew with a language and resolution. Halts when the language's files can't be read.
void csel_zone_setup(CSEL_ENGINE_STATE& state, int language, int resolution,
                     CselContent content = CselContent::general);
void csel_state_free(CSEL_ENGINE_STATE& state);

/// What this thread's glyphs tell of the text, until the end of the scope, isn't told to others.
class CselStateAside {
 public:
  CselStateAside();
  ~CselStateAside();
  CselStateAside(const CselStateAside&) = delete;
  CselStateAside& operator=(const CselStateAside&) = delete;

 private:
  CSEL_ENGINE_STATE state_;
  CSEL_ENGINE_STATE* before_;
};

}  // namespace tevk
