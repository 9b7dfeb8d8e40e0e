/*
 * Keeps two constant tables, one of what the viewer can draw and one of how a layer can be
 * coloured or labelled, and answers lookups and prints help from them. A name that was typed leads
 * to a row; the caller then runs the row's setter, or writes the row's field, in its own
 * DISPLAY_OPTIONS. The help lists the same rows that the lookups search, so a new row shows up in
 * both. All printing goes to stderr.
 */
#include "tools/ctrlman/layers.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <string>

namespace tevk {
namespace {

// Layers that share a switch affect one another: "hide lines" clears text_regions even if "show
// regions" had set it. "text" is turned round: showing it sets all_regions to 0, hiding it sets 1.
// A name must be a single word, as the tool splits its input at blanks, and must occur once, as
// the search takes the first match. The lambdas capture nothing, so they can stand here as plain
// function pointers.
constexpr Layer kLayers[] = {
    {"page", "the page's image", [](DISPLAY_OPTIONS& o, uint8_t on) { o.page_image = static_cast<int8_t>(on); }},
    {"colours", "the page's colours in place of the ink that is read",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.image_choice = on ? 3 : 255; }},
    {"regions", "areas of text, pictures, noise, each with its place in the order",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.text_regions = o.other_regions = on; }},
    {"text", "regions of text alone", [](DISPLAY_OPTIONS& o, uint8_t on) { o.all_regions = !on; }},
    {"containers", "regions that hold others", [](DISPLAY_OPTIONS& o, uint8_t on) { o.containers = on; }},
    {"gaps", "white gaps that part columns and rows", [](DISPLAY_OPTIONS& o, uint8_t on) { o.white_gaps = on; }},
    {"map", "text, pictures, lines and bridged gaps as the search for text areas has them",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.map_letters.fill(on); }},
    {"rules", "rule lines of the regions: of these tables are made",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.rule_lines = on; }},
    {"scores", "the numbers by which areas of the map become text",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.map_scores = on; }},
    {"edges", "edges of ink that became no rule line",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.edges = o.other_edges = on; }},
    {"segments", "the pieces that these edges consist of",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.edge_segments = o.other_edge_segments = on; }},
    {"lines", "text lines with their baselines",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.line_boxes = o.baselines = o.text_regions = on; }},
    {"members", "the characters that a line's baseline and sizes are taken from",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.line_members = on; }},
    {"pitch", "the ink above each pixel of a line, and the cells of typewriter print",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.line_profiles = o.pitch_gaps = on; }},
    {"groups", "characters, and pieces of them", [](DISPLAY_OPTIONS& o, uint8_t on) { o.group_boxes = on; }},
    {"rows", "baseline and height of each character", [](DISPLAY_OPTIONS& o, uint8_t on) { o.group_rows = on; }},
    {"borders", "the borders of characters", [](DISPLAY_OPTIONS& o, uint8_t on) { o.group_outlines = on; }},
    {"slants", "how much each character leans", [](DISPLAY_OPTIONS& o, uint8_t on) { o.slants = on; }},
    {"outlines", "the borders of all ink", [](DISPLAY_OPTIONS& o, uint8_t on) { o.outlines = on; }},
    {"tree", "a box around each of them", [](DISPLAY_OPTIONS& o, uint8_t on) { o.outline_boxes = on; }},
    {"alone", "the picked outline without what lies in it",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.keep_selection = on; }},
    {"cuts", "where characters may be cut",
     [](DISPLAY_OPTIONS& o, uint8_t on) {
       o.cuts.fill(on);
       o.other_cuts = on;
     }},
    {"spaces", "spaces between words", [](DISPLAY_OPTIONS& o, uint8_t on) { o.spaces = on; }},
    {"results", "what was taken as a character", [](DISPLAY_OPTIONS& o, uint8_t on) { o.results = on; }},
    {"heights", "baseline and height of these", [](DISPLAY_OPTIONS& o, uint8_t on) { o.result_rows = on; }},
    {"told", "the letters of the box file that arg_p names",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.known_letters = on; }},
    {"cells", "how the words in focus were parted into characters, and what else was tried: a picture for each",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.word_view = on; }},
    {"readings", "words with all their readings, and the costs of these",
     [](DISPLAY_OPTIONS& o, uint8_t on) {
       o.word_nodes = o.readings = on;
       // Hiding sets `own` and doesn't bring back the colour from before. "colour words" writes
       // the same field, so its choice is lost when the readings are shown or hidden.
       o.word_colour = on ? WordColour::scores : WordColour::own;
     }},
    {"words", "the words that were chosen", [](DISPLAY_OPTIONS& o, uint8_t on) { o.words = on; }},
    {"letters", "the page's letters", [](DISPLAY_OPTIONS& o, uint8_t on) { o.letter_texts = on; }},
    {"boxes", "boxes around the page's letters", [](DISPLAY_OPTIONS& o, uint8_t on) { o.letter_boxes = on; }},
    {"alternatives", "what else these letters may be",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.first_alternatives = o.second_alternatives = on; }},
    {"sizes", "their baselines and heights", [](DISPLAY_OPTIONS& o, uint8_t on) { o.letter_rows = on; }},
    {"known", "words of the page's letters, and which of them are in a dictionary",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.letter_words = on; }},
    {"zones", "the page's zones, tables and frames", [](DISPLAY_OPTIONS& o, uint8_t on) { o.zones = on; }},
    {"pagelines", "the page's rule lines", [](DISPLAY_OPTIONS& o, uint8_t on) { o.page_lines = on; }},
    {"patterns", "the character patterns of the debug folder's MINTAS.PAT, when a host shows its lines",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.browse_patterns = on; }},
};

// Command and layer together find a row, so "groups" can stand here twice, with group_colour for
// "colour" and group_label for "label". Each layer must also be a name in kLayers:
// Control::set_mode switches it on without testing that lookup for null.
constexpr ModeChoice kModeChoices[] = {
    {"colour", "regions", &DISPLAY_OPTIONS::region_colour, kRegionColourModes},
    {"colour", "members", &DISPLAY_OPTIONS::member_colour, kMemberColourModes},
    {"colour", "groups", &DISPLAY_OPTIONS::group_colour, kGroupColourModes},
    {"colour", "results", &DISPLAY_OPTIONS::result_colour, kResultColourModes},
    {"colour", "words", &DISPLAY_OPTIONS::word_colour, kWordColourModes},
    {"colour", "boxes", &DISPLAY_OPTIONS::letter_colour, kLetterColourModes},
    {"label", "regions", &DISPLAY_OPTIONS::region_figure, kRegionLabelModes},
    {"label", "groups", &DISPLAY_OPTIONS::group_label, kGroupLabelModes},
    {"label", "results", &DISPLAY_OPTIONS::result_label, kResultLabelModes},
};

}  // namespace

const Layer* find_layer(std::string_view name) {
  // Compares whole names, and case counts: "line" doesn't find "lines". On an array the search
  // gives a plain pointer into the table, which stays valid as long as the program runs.
  const Layer* const layer = std::ranges::find(kLayers, name, [](const Layer& l) { return std::string_view(l.name); });
  return layer == std::end(kLayers) ? nullptr : layer;
}

const ModeChoice* find_mode_choice(std::string_view command, std::string_view layer) {
  // Both must match: "colour words" has a row, "label words" has none and gives null.
  const ModeChoice* const choice =
      std::ranges::find_if(kModeChoices, [&](const ModeChoice& c) { return c.command == command && c.layer == layer; });
  return choice == std::end(kModeChoices) ? nullptr : choice;
}

// Prints a block for each row of the command, with its modes wrapped and lined up. A command
// without rows prints nothing.
void print_modes(std::string_view command) {
  for (const ModeChoice& choice : kModeChoices) {
    if (choice.command != command) continue;
    std::string line = "  " + std::string(choice.command) + " " + std::string(choice.layer);
    // "  label groups" has 14 characters and gets two blanks; "  colour regions" has 16 already.
    // Without the max, resize would cut a longer heading down to 16.
    line.resize(std::max<std::size_t>(line.size(), 16), ' ');
    for (const DisplayMode& mode : choice.modes) {
      // Tested before the name is added, so that no name is broken across lines. The blank in
      // front isn't counted: a line of 100 takes a name of 10 and ends at 111.
      if (line.size() + mode.name.size() > 110) {
        std::fprintf(stderr, "%s\n", line.c_str());
        // Sixteen blanks put the next names under those of the first line.
        line.assign(16, ' ');
      }
      line.append(" ").append(mode.name);
    }
    std::fprintf(stderr, "%s\n", line.c_str());
  }
}

// The commands are written out by hand and must be kept in step with what Control::obey takes.
void print_help() {
  std::fputs(
      "show LAYER...                   draw this, too\n"
      "hide LAYER...                   draw it no longer\n"
      "colour LAYER BY                 colour it by something else\n"
      "label LAYER BY                  write something else beside it\n"
      "focus X,Y                       look at the word there, in pixels of the file\n"
      "focus LEFT,TOP,RIGHT,BOTTOM     look at this part; \"focus\" alone shows the page again\n"
      "outline X,Y                     show only what holds the outline there; \"outline\" alone shows all again\n"
      "outline up, in, next, previous  go to the one around it, the first one in it, or one beside it\n"
      "describe WHAT                   write down its regions, lines, words, groups or cuts, too\n"
      "depth NUMBER                    stop at smaller steps as well, 0 to 4\n"
      "pick NUMBER                     choose what the stage offers; of an outline, 1 and 2 show how its neighbours\n"
      "                                speak for it as text, 3 and 4 the marks that it repeats with in its row and\n"
      "                                column, 5 the text lines around it as the ink shows them, 6 how all of\n"
      "                                its region line up, 7 what stands among noise there\n"
      "set NAME=VALUE                  change a parameter for what follows\n"
      "truth                           once the words are known: compare them with the text that arg_t names\n"
      "errors WHAT                     then mark what differs, and count it; show and hide take these kinds, too\n"
      "error NUMBER                    go to one of them, from 0 on\n"
      "expect CHARACTER                where a classifier waits (at CDM_PAUSE): how well would this one do?\n"
      "                                \"expect\" alone lets it look again\n"
      "invert X,Y                      there, at CDM_DOCTOR: turn this pixel over, or all of LEFT,TOP,RIGHT,BOTTOM,\n"
      "                                and let it look again\n"
      "values A B C D E F              what a host gets that asks how to show its patterns\n"
      "go, or an empty line            go on to the next stage\n"
      "quit                            stop reading the page\n"
      "\nLayers:\n",
      stderr);
  // The column of 12 just holds the longest name, "alternatives"; a longer one would push its
  // description out of line.
  for (const Layer& layer : kLayers) std::fprintf(stderr, "  %-12s %s\n", layer.name, layer.shows);
  std::fputs("\nWhat they can be coloured by:\n", stderr);
  print_modes("colour");
  std::fputs("\nWhat can be written beside them:\n", stderr);
  print_modes("label");
}

/// Without the first, which shows nothing.
void print_comparisons() {
  // Control::compare searches the whole table, so the name that is left out here is still
  // accepted.
  std::fputs("errors wants one of these:", stderr);
  // A string_view needn't end in a zero byte, so the length goes along with the data. subspan(1)
  // needs a table with at least one entry.
  for (const DisplayMode& mode : std::span(kComparisonModes).subspan(1))
    std::fprintf(stderr, " %.*s", static_cast<int>(mode.name.size()), mode.name.data());
  std::fputc('\n', stderr);
}

}  // namespace tevk
