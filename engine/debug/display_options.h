#pragma once
// What the viewer draws of a page, as the developer chose it.
#include <array>
#include <cstddef>
#include <cstdint>

namespace tevk {

/// One record for the whole process. The control program gets it as it lies in memory. Switches are off at 0.
struct DISPLAY_OPTIONS {
  int8_t page_image = 1;       // below 0: the page has changed
  uint8_t image_choice = 255;  // 1 to 5 for images 4 to 0 of the page, 255 for the first of these that there is
  uint8_t containers = 0;      // regions that hold others
  uint8_t text_regions = 0;    // with their figures
  uint8_t other_regions = 0;   // pictures, boxes, noise
  uint8_t keep_selection = 0;  // below the selected outline, too
  uint8_t known_letters = 0;   // of a test page
  uint8_t outline_boxes = 0;   // of the outline tree
  uint8_t group_boxes = 0;     // characters
  uint8_t outlines = 0;        // of the outline tree
  uint8_t group_outlines = 0;
  uint8_t rule_lines = 0;  // of regions
  uint8_t edges = 0;       // of rule lines, as far as they count
  uint8_t edge_segments = 0;
  uint8_t other_edges = 0;
  uint8_t other_edge_segments = 0;
  std::array<uint8_t, 8> map_letters{};  // for the bits of a map's cells, see `kMapBits`
  uint8_t map_scores = 0;
  uint8_t unused_25 = 0;
  uint8_t white_gaps = 0;
  uint8_t line_boxes = 0;
  uint8_t baselines = 0;
  uint8_t line_profiles = 0;
  uint8_t unused_30 = 0;
  uint8_t pitch_gaps = 0;
  uint8_t line_members = 0;
  uint8_t group_rows = 0;  // baseline, x-height and their like
  uint8_t words = 0;       // the chosen ones
  uint8_t word_nodes = 0;  // of the word graph
  uint8_t slants = 0;
  uint8_t all_regions = 1;  // 0: text regions alone
  uint8_t readings = 0;     // of words
  uint8_t spaces = 0;
  uint8_t word_view = 0;
  uint8_t zones = 0;  // with cells and frames
  uint8_t unused_42 = 0;
  uint8_t page_lines = 0;
  uint8_t results = 0;  // characters as they were taken
  uint8_t result_rows = 0;
  std::array<uint8_t, 4> cuts{};  // by their type: X, M, V, P
  uint8_t other_cuts = 0;
  uint8_t letter_boxes = 0;  // of the page's letters
  uint8_t letter_texts = 0;
  uint8_t first_alternatives = 0;
  uint8_t second_alternatives = 0;
  uint8_t letter_rows = 0;
  uint32_t letter_source = 0;            // 0 what the caller shows, 1 to 5 its containers 0, 2, 1, 3, 4
  std::array<uint8_t, 5> has_letters{};  // written by the view: which of those containers have some
  uint8_t letter_words = 0;
  std::array<uint16_t, 3> pattern_values{1, 1, 1};
  std::array<uint32_t, 3> pattern_options{};
  uint8_t browse_patterns = 0;
  uint8_t delete_pattern = 0;  // what a click on a pattern does
  uint8_t duplicate_pattern = 0;
  uint8_t select_pattern = 0;
  uint8_t unused_88 = 0;
  uint8_t log = 0;
  uint8_t open_parameters = 0;
  uint8_t unused_91 = 0;
  // How things are labelled and coloured
  uint32_t group_label = 0;
  uint32_t group_colour = 0;
  uint32_t member_colour = 1;
  uint32_t region_colour = 0;
  uint32_t word_colour = 0;
  uint32_t region_figure = 0;  // 0: its place in the order
  uint32_t result_label = 0;
  uint32_t result_colour = 0;
  uint32_t letter_colour = 0;
  uint32_t description = 0;  // of what holds the selected outline: 1 regions, 2 lines, 3 words, 4 groups, 5 cuts
  // Comparing with a reference
  uint32_t comparison = 0;
  uint32_t error = 0;  // which one to show
  int32_t error_category = -1;
  uint8_t category_shown = 0;
};
static_assert(sizeof(DISPLAY_OPTIONS) == 148);
static_assert(offsetof(DISPLAY_OPTIONS, map_letters) == 16 && offsetof(DISPLAY_OPTIONS, all_regions) == 37);
static_assert(offsetof(DISPLAY_OPTIONS, letter_source) == 56 && offsetof(DISPLAY_OPTIONS, pattern_values) == 66);
static_assert(offsetof(DISPLAY_OPTIONS, open_parameters) == 90 && offsetof(DISPLAY_OPTIONS, description) == 128);
static_assert(offsetof(DISPLAY_OPTIONS, category_shown) == 144);

/// The bits of a map's cells, in the order of `map_letters`.
constexpr std::array<uint8_t, 8> kMapBits = {0x01, 0x20, 0x40, 0x08, 0x80, 0x02, 0x04, 0x10};

}  // namespace tevk
