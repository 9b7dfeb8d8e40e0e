/*
 * Writes the words of a region, or the nodes of its word graph with their spaces and readings, in
 * colours that follow the chosen mode. The mode runs through everything: it picks the colour, the
 * legend entry and what the label adds, so a new mode has to be handled in each of these places.
 * Fonts are looked up by index in the table of the page. The best reading of a word is the front
 * of its list, and a word without readings has none.
 */
#include "engine/face/viewer/word_drawing.h"

#include <algorithm>
#include <array>

#include "engine/model/fonts/font_record.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {
namespace {

int colour_of_sign(int value) { return value < 0 ? pen::gold : value == 0 ? pen::red : pen::cyan; }

// The limit doubles with each step down from 8: up to 10 ticks stay at 8, 25 ticks pass 10 and 20
// and give 6, and anything above 160 gives 3, where it stops.
int colour_of_time(uint32_t ticks) {
  int colour = 8;
  for (uint32_t limit = 10; colour > 3 && ticks > limit; limit *= 2) --colour;
  return colour;
}

MW_COLOR word_colour(uint32_t mode, const WORD_ARC* word, int font, const WORD_CHOICE* reading) {
  // Red is also the answer wherever a mode has nothing to go by: no colour of its own, no reading,
  // or an unlisted mode.
  if (!word) return pen::red;
  switch (mode) {
    case WordColour::own:
      if (!is_defined(word->colour)) return pen::red;
      // The colour is packed with its first part in the lowest byte, so 0x332211 is taken apart as
      // 0x11, 0x22, 0x33.
      return {static_cast<uint8_t>(word->colour), static_cast<uint8_t>(word->colour >> 8),
              static_cast<uint8_t>(word->colour >> 16)};
    case WordColour::font:
      // Shifted by one so that font 0 gets pen 1; fonts from salmon on share that pen.
      return std::min(font + 1, pen::salmon);
    case WordColour::italic:
      return fonttab_is_italic(page_fonts(), font) ? pen::magenta : pen::gold;
    case WordColour::weight:
      return colour_of_sign(fonttab_weight_score(page_fonts(), font));
    case WordColour::serifs:
      return colour_of_sign(fonttab_style_value(page_fonts(), font));
    case WordColour::dictionary:
    case WordColour::scores:
      // The classes begin at pen 3, so the first dictionary class has the same number as the
      // lowest colour of the time mode.
      return reading ? static_cast<int>(reading->dictionary_class) + 3 : pen::red;
    case WordColour::time:
      return colour_of_time(word->ticks);
    default:
      return pen::red;
  }
}

/// The colours of yes and no, of a sign, or of a class.
void explain_word(View& view, MW_COLOR colour, uint32_t mode, const WORD_ARC* word, int font,
                  const WORD_CHOICE* reading) {
  const auto sign = [](int value, const char* below, const char* above) {
    return value < 0 ? below : value == 0 ? "undecided" : above;
  };
  // Its cases must follow those of word_colour, or the legend would tell something else than the
  // colours. Own colours and times get no entry.
  if (!word) return;
  switch (mode) {
    case WordColour::font:
      // Goes to the form of `explain` that keeps a range, which needs the pen number, so the
      // number is worked out again instead of passing `colour`. Fonts that share the last pen
      // appear as one range.
      return view.explain(std::min(font + 1, pen::salmon), "font", font);
    case WordColour::italic:
      return view.explain(colour, fonttab_is_italic(page_fonts(), font) ? "italic" : "upright");
    case WordColour::weight:
      return view.explain(colour, sign(fonttab_weight_score(page_fonts(), font), "regular", "bold"));
    case WordColour::serifs:
      return view.explain(colour, sign(fonttab_style_value(page_fonts(), font), "sans serif", "serifs"));
    case WordColour::dictionary:
    case WordColour::scores:
      if (reading) view.explain(colour, dictionary_name(reading->dictionary_class));
      return;
    default:
      return;
  }
}

std::string reading_label(uint32_t mode, const WORD_CHOICE& reading, int font) {
  const std::string text = shown_text(word_display_text(reading));
  // A reading "cat" with cls 5 and pri 7 is written as "cat : 5/7"; in the font mode the font
  // number stands there instead.
  if (mode == WordColour::scores) return text + " : " + std::to_string(reading.cls) + "/" + std::to_string(reading.pri);
  return mode == WordColour::font ? text + " : " + std::to_string(font) : text;
}

std::string node_label(uint32_t mode, const WORD_ARC& word, int font) {
  const bool is_noise = word.flags.has(ArcFlag::junk);
  std::string label;
  if (mode == WordColour::font) {
    // Font number, style value and fixed pitch in this order, as in "4, -20, 1", with NOISE behind
    // them for junk. In modes without numbers only that mark remains, or nothing.
    label = std::to_string(font) + ", " + std::to_string(fonttab_style_value(page_fonts(), font)) + ", " +
            std::to_string(fonttab_is_fixed_pitch(page_fonts(), font));
  } else if (mode == WordColour::weight) {
    label = std::to_string(fonttab_weight_score(page_fonts(), font));
  } else if (mode == WordColour::serifs) {
    label = std::to_string(fonttab_style_value(page_fonts(), font));
  } else {
    return is_noise ? "NOISE" : "";
  }
  return is_noise ? label + ", NOISE" : label;
}

const WORD_CHOICE* best_reading(const WORD_ARC* word) {
  return word && !word->words.empty() ? word->words.front() : nullptr;
}

}  // namespace

std::string_view dictionary_name(DictionaryClass dictionary) {
  constexpr std::array<std::string_view, 9> kClasses = {
      "user dictionary", "dictionary of the page", "found later", "dictionary",      "built in",
      "compound",        "number with unit",       "number",      "in no dictionary"};
  // The value of the class is the index, so the names must stay in the order of DictionaryClass.
  return kClasses[static_cast<std::size_t>(dictionary)];
}

void draw_chosen_words(View& view, const POLY_REGN& region) {
  const uint32_t mode = view.options.word_colour;
  // Divided by the scale, the drop is 18 picture pixels at any zoom: at scale 2 it is 9 page
  // units. Small text is set right at the bottom of the box.
  const float drop = view.is_close() ? 18 / view.window.scale() : 0;
  view.window.text_size(view.is_close() ? 8 : 4);
  for (const auto& [word, choice] : region.word_positions) {
    // Positions without a word or without a reading are left out, so `best_reading` can be used
    // below without another test.
    if (!word || !best_reading(word)) continue;
    const MW_COLOR colour = word_colour(mode, word, word->font, best_reading(word));
    explain_word(view, colour, mode, word, word->font, best_reading(word));
    view.window.text_color(colour);
    view.window.text(word->box.left, static_cast<float>(word->box.bottom) + drop,
                     reading_label(mode, *best_reading(word), word->font));
  }
}

void draw_word_node(View& view, const WORD_GRAPH_NODE& node) {
  const DISPLAY_OPTIONS& options = view.options;
  const uint32_t mode = options.word_colour;
  const int font = static_cast<int>(node.font);
  // The first arc speaks for the whole node in colour and label. A node without arcs still gets
  // its box, in red and unlabelled.
  const WORD_ARC* first = node.outgoing.empty() ? nullptr : node.outgoing.front();
  MANWIN& window = view.window;
  window.brush_color(pen::none);
  window.text_size(4);
  if (options.word_nodes) {
    const MW_COLOR colour = word_colour(mode, first, font, best_reading(first));
    window.pen_color(colour);
    window.text_color(colour);
    if (first) window.text(node.box.left, node.box.bottom, node_label(mode, *first, font));
    view.box(node.box);
  }
  // The group behind the run is the one that holds the space, and at the end of the list there may
  // be none.
  if (options.spaces && node.end_group && is_space(*node.end_group)) {
    const int colour = space_colour(node.end_group);
    view.explain(colour, space_meaning(colour));
    window.pen_color(colour);
    view.box(node.end_group->box);
  }
  if (!options.readings) return;
  window.text_size(view.is_close() ? 8 : 4);
  const float row_height = (view.is_close() ? 22.0F : 12.0F) / window.scale();
  // Counted over all arcs, so the readings of different words stand below each other and don't
  // overlap. The first row is one row height below the box.
  int row = 0;
  for (const WORD_ARC* word : node.outgoing) {
    for (const WORD_CHOICE* reading : word->words) {
      const MW_COLOR colour = word_colour(mode, word, font, reading);
      explain_word(view, colour, mode, word, font, reading);
      window.text_color(colour);
      window.text(node.box.left, node.box.bottom + row_height * static_cast<float>(++row),
                  mode == WordColour::time ? std::to_string(word->ticks) : reading_label(mode, *reading, word->font));
      // Only the modes that compare readings list them all; in the others the first of each word
      // is enough. The time belongs to the word, so it too is written once.
      if (mode != WordColour::dictionary && mode != WordColour::scores) break;
    }
  }
}

}  // namespace tevk
