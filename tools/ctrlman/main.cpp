// Steers the engine's viewer from a terminal. The engine starts it by itself; it tells what the engine stopped at, and
// reads what to show.
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <mutex>
#include <optional>
#include <span>
#include <sstream>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/debug/control_block.h"
#include "engine/debug/display_modes.h"
#include "engine/run/stage.h"

using namespace tevk;

namespace {

/// What can be shown, each by one or more switches.
struct Layer {
  const char* name;
  const char* shows;
  void (*set)(DISPLAY_OPTIONS&, uint8_t on);
};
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

/// What a layer can be coloured by, or have written beside its parts.
struct ModeChoice {
  std::string_view command;
  std::string_view layer;
  uint32_t DISPLAY_OPTIONS::*field;
  std::span<const DisplayMode> modes;
};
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

const Layer* find_layer(std::string_view name) {
  const Layer* const layer = std::ranges::find(kLayers, name, [](const Layer& l) { return std::string_view(l.name); });
  return layer == std::end(kLayers) ? nullptr : layer;
}

void print_modes(std::string_view command) {
  for (const ModeChoice& choice : kModeChoices) {
    if (choice.command != command) continue;
    std::string line = "  " + std::string(choice.command) + " " + std::string(choice.layer);
    line.resize(std::max<std::size_t>(line.size(), 16), ' ');
    for (const DisplayMode& mode : choice.modes) {
      if (line.size() + mode.name.size() > 110) {
        std::fprintf(stderr, "%s\n", line.c_str());
        line.assign(16, ' ');
      }
      line.append(" ").append(mode.name);
    }
    std::fprintf(stderr, "%s\n", line.c_str());
  }
}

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
      "                                column, 5 the text lines around it as the ink shows them\n"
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
  for (const Layer& layer : kLayers) std::fprintf(stderr, "  %-12s %s\n", layer.name, layer.shows);
  std::fputs("\nWhat they can be coloured by:\n", stderr);
  print_modes("colour");
  std::fputs("\nWhat can be written beside them:\n", stderr);
  print_modes("label");
}

std::optional<int> number_of(const std::string& text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc{} || end != text.data() + text.size() || number < 0) return {};
  return number;
}

/// Without the first, which shows nothing.
void print_comparisons() {
  std::fputs("errors wants one of these:", stderr);
  for (const DisplayMode& mode : std::span(kComparisonModes).subspan(1))
    std::fprintf(stderr, " %.*s", static_cast<int>(mode.name.size()), mode.name.data());
  std::fputc('\n', stderr);
}

class Control {
 public:
  explicit Control(SharedControl& shared) : shared_(shared), options_(shared.block().options) {}

  /// Tells what the engine says, and asks what to do until it may go on.
  void run() {
    while (true) {
      if (take_message()) read_commands();
      wait();
    }
  }

 private:
  /// What the engine takes a picked number for where the words are known.
  enum Pick { kLoadTruth = 1, kGoToError, kSwitchKind };

  void wait() const {
    if (getppid() != engine_) std::exit(0);  // the engine has ended
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }

  /// Whether the engine waits for commands.
  bool take_message() {
    const std::scoped_lock lock(shared_);
    CONTROL_BLOCK& block = shared_.block();
    const ControlCommand command = block.command;
    if (command != ControlCommand::step && command != ControlCommand::category) return false;
    block.command = ControlCommand::none;
    if (command == ControlCommand::category) {
      take_error_kind(block);
      return false;
    }
    if (isatty(STDERR_FILENO)) std::fputs("\r\033[K", stderr);  // the engine's progress stands there
    if (block.status[0] != '\0') std::fprintf(stderr, "%s\n", block.status);
    if (block.next_stages[0] == '\0') return true;
    std::ranges::replace(block.next_stages, '\n', ' ');
    std::fprintf(stderr, "  next: %s\n", block.next_stages);
    take_controls(block);
    return true;
  }

  /// What the engine's bits allow at a stage depends on its kind.
  void take_controls(const CONTROL_BLOCK& block) {
    constexpr uint32_t kTruth = 0x02, kNeighbours = 0x3E;
    const auto kind = static_cast<StageStop>(block.step_mode);
    can_compare_ = kind == StageStop::ct && block.controls & kTruth;
    if (can_compare_) std::fputs("  also: truth\n", stderr);
    if (kind == StageStop::tt && block.controls & kNeighbours) std::fputs("  also: outline, pick\n", stderr);
  }

  void take_error_kind(const CONTROL_BLOCK& block) {
    if (block.category == 0) {
      error_kinds_.clear();
      error_counts_.clear();
    }
    error_kinds_.emplace_back(block.status);
    const int errors = std::abs(static_cast<int>(block.level));
    if (errors != 0) error_counts_ += "  " + error_kinds_.back() + " " + std::to_string(errors);
    if (block.category + 1 < block.category_count) return;
    if (error_counts_.empty()) error_counts_ = "  Nothing was compared: that wants a saved page for the true text.";
    std::fprintf(stderr, "%s\n", error_counts_.c_str());
  }

  void send(ControlCommand command) { send(command, depth_); }
  void send(ControlCommand command, int value, const std::string& request = {}) {
    while (true) {
      {
        const std::scoped_lock lock(shared_);
        CONTROL_BLOCK& block = shared_.block();
        if (block.command == ControlCommand::none) {
          block.options = options_;
          block.stop_depth = value;
          if (command == ControlCommand::request) {
            block.status[request.copy(block.status, sizeof block.status - 1)] = '\0';
          }
          block.command = command;
          break;
        }
      }
      wait();
    }
  }
  // These are answered. Always false: there is nothing more to tell the engine.
  bool ask(const std::string& request) {
    send(ControlCommand::request, depth_, request);
    return await_answer();
  }
  bool pick(int number) {
    send(ControlCommand::pick, number);
    return await_answer();
  }
  bool await_answer() {
    while (!take_message()) wait();
    return false;
  }

  void read_commands() {
    std::string line;
    while (true) {
      if (isatty(STDIN_FILENO)) std::fputs("> ", stderr);
      if (!std::getline(std::cin, line)) return send(ControlCommand::go_on);
      std::istringstream words(line);
      std::string command;
      words >> command;
      if (command.empty() || command == "go") return send(ControlCommand::go_on);
      if (command == "quit") return send(ControlCommand::quit);
      if (obey(command, words)) send(ControlCommand::change);
    }
  }

  /// Whether the options have changed.
  bool obey(const std::string& command, std::istringstream& words) {
    if (command == "show" || command == "hide") return switch_layers(words, command == "show");
    if (command == "colour" || command == "label") return set_mode(words, command);
    if (command == "focus" || command == "outline" || command == "invert") return ask_for_place(command, words);
    if (command == "truth" || command == "errors" || command == "error") return compare(command, words);
    if (command == "values") return set_pattern_values(words);
    std::string word;
    words >> word;
    if (command == "set" || command == "expect") return ask(command + " " + word);
    if (command == "describe") {
      const auto* const what = std::ranges::find(kDescriptionModes, word, &DisplayMode::name);
      if (what != std::end(kDescriptionModes)) {
        options_.description = what->number;
        return true;
      }
    }
    const std::optional<int> number = number_of(word);
    if (command == "depth" && number) {
      depth_ = *number;
      return true;
    }
    if (command == "pick" && number) return pick(*number);
    if (command != "help") std::fprintf(stderr, "\"%s\" isn't known.\n", command.c_str());
    print_help();
    return false;
  }

  bool compare(const std::string& command, std::istringstream& words) {
    std::string what;
    words >> what;
    if (!can_compare_) return std::fputs("That waits for the stage \"Vorna Core Complete\".\n", stderr), false;
    if (command == "truth") return pick(kLoadTruth);
    if (command == "errors") {
      const auto* const mode = std::ranges::find(kComparisonModes, what, &DisplayMode::name);
      if (mode == std::end(kComparisonModes)) return print_comparisons(), false;
      options_.comparison = mode->number;
    }
    options_.error = static_cast<uint32_t>(number_of(what).value_or(0));
    return pick(kGoToError);
  }

  /// The engine takes four numbers; a point is a box without a size.
  bool ask_for_place(const std::string& command, std::istringstream& words) {
    constexpr std::string_view kWays[] = {"up", "in", "next", "previous"};
    std::string place;
    std::getline(words >> std::ws, place);
    if (command == "outline" && std::ranges::find(kWays, place) != std::end(kWays)) return ask("outline " + place);
    std::ranges::replace(place, ' ', ',');
    const auto commas = std::ranges::count(place, ',');
    if (!place.empty() && commas != 1 && commas != 3) {
      std::fputs("That wants two numbers or four: X,Y or LEFT,TOP,RIGHT,BOTTOM.\n", stderr);
      return false;
    }
    return ask(command + " " + (commas == 1 ? place + "," + place : place));
  }

  bool switch_layers(std::istringstream& words, bool on) {
    bool changed = false;
    for (std::string name; words >> name;) {
      const auto kind = std::ranges::find(error_kinds_, name);
      if (const Layer* const layer = find_layer(name)) {
        layer->set(options_, on);
        changed = true;
      } else if (kind != error_kinds_.end()) {
        options_.error_category = static_cast<int32_t>(kind - error_kinds_.begin());
        options_.category_shown = on;
        pick(kSwitchKind);
      } else {
        std::fprintf(stderr, "There is no \"%s\"; \"help\" tells the layers.\n", name.c_str());
      }
    }
    return changed;
  }

  /// The layer is shown as well.
  bool set_mode(std::istringstream& words, std::string_view command) {
    std::string name, by;
    words >> name >> by;
    const auto choice = std::ranges::find_if(
        kModeChoices, [&](const ModeChoice& c) { return c.command == command && c.layer == name; });
    if (choice != std::end(kModeChoices)) {
      const auto mode = std::ranges::find(choice->modes, by, &DisplayMode::name);
      if (mode != choice->modes.end()) {
        find_layer(name)->set(options_, 1);
        options_.*choice->field = mode->number;
        return true;
      }
    }
    std::fputs("That wants a layer, and one of these:\n", stderr);
    print_modes(command);
    return false;
  }

  bool set_pattern_values(std::istringstream& words) {
    for (uint16_t& value : options_.pattern_values) words >> value;
    for (uint32_t& value : options_.pattern_options) words >> value;
    return true;
  }

  SharedControl& shared_;
  DISPLAY_OPTIONS options_;
  int depth_ = 0;
  bool can_compare_ = false;
  std::vector<std::string> error_kinds_;  // of the comparison that is shown
  std::string error_counts_;
  const pid_t engine_ = getppid();
};

}  // namespace

int main(int count, char** arguments) {
  const std::unique_ptr<SharedControl> shared =
      count == 4 ? SharedControl::open(std::atoi(arguments[1]), std::atoi(arguments[2])) : nullptr;
  if (!shared) {
    std::fputs("ctrlman is started by the engine: tevk --debug-dir DIR --set tevk_show_page=all IMAGE\n", stderr);
    return 2;
  }
  prctl(PR_SET_PDEATHSIG, SIGTERM);
  Control(*shared).run();
}
