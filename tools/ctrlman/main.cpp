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
#include <sstream>
#include <string>
#include <thread>

#include "engine/debug/control_block.h"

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
    {"regions", "areas of text, pictures, noise, each with its place in the order",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.text_regions = o.other_regions = on; }},
    {"containers", "regions that hold others", [](DISPLAY_OPTIONS& o, uint8_t on) { o.containers = on; }},
    {"lines", "text lines with their baselines",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.line_boxes = o.baselines = o.text_regions = on; }},
    {"groups", "characters, and pieces of them", [](DISPLAY_OPTIONS& o, uint8_t on) { o.group_boxes = on; }},
    {"outlines", "the borders of all ink", [](DISPLAY_OPTIONS& o, uint8_t on) { o.outlines = on; }},
    {"cuts", "where characters may be cut", [](DISPLAY_OPTIONS& o, uint8_t on) { o.cuts.fill(on); }},
    {"words", "the words that were chosen", [](DISPLAY_OPTIONS& o, uint8_t on) { o.words = on; }},
    {"readings", "words with all their readings",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.word_nodes = o.readings = on; }},
    {"cells", "all ways to part the words inside of debug_focus, in pictures of their own",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.word_view = on; }},
    {"spaces", "spaces between words", [](DISPLAY_OPTIONS& o, uint8_t on) { o.spaces = on; }},
    {"results", "characters as they were taken", [](DISPLAY_OPTIONS& o, uint8_t on) { o.results = on; }},
    {"rules", "rule lines of the regions", [](DISPLAY_OPTIONS& o, uint8_t on) { o.rule_lines = on; }},
    {"gaps", "white gaps between columns and rows", [](DISPLAY_OPTIONS& o, uint8_t on) { o.white_gaps = on; }},
    {"zones", "the page's zones, tables and frames", [](DISPLAY_OPTIONS& o, uint8_t on) { o.zones = on; }},
    {"pagelines", "the page's rule lines", [](DISPLAY_OPTIONS& o, uint8_t on) { o.page_lines = on; }},
    {"letters", "the page's letters", [](DISPLAY_OPTIONS& o, uint8_t on) { o.letter_texts = on; }},
    {"patterns", "the character patterns of the debug folder's MINTAS.PAT, when a host shows its lines",
     [](DISPLAY_OPTIONS& o, uint8_t on) { o.browse_patterns = on; }},
    {"boxes", "boxes around the page's letters", [](DISPLAY_OPTIONS& o, uint8_t on) { o.letter_boxes = on; }},
};

/// What can be coloured or labelled in several ways, by numbers.
struct Mode {
  const char* name;
  uint32_t DISPLAY_OPTIONS::*colour;
  uint32_t DISPLAY_OPTIONS::*label;
};
constexpr Mode kModes[] = {
    {"groups", &DISPLAY_OPTIONS::group_colour, &DISPLAY_OPTIONS::group_label},
    {"regions", &DISPLAY_OPTIONS::region_colour, &DISPLAY_OPTIONS::region_figure},
    {"words", &DISPLAY_OPTIONS::word_colour, nullptr},
    {"results", &DISPLAY_OPTIONS::result_colour, &DISPLAY_OPTIONS::result_label},
    {"letters", &DISPLAY_OPTIONS::letter_colour, nullptr},
};

void print_help() {
  std::fputs(
      "show NAME...            draw this, too\n"
      "hide NAME...            draw it no longer\n"
      "colour NAME NUMBER      colour it by something else\n"
      "label NAME NUMBER       write something else beside it\n"
      "depth NUMBER            stop at smaller steps as well, 0 to 4\n"
      "pick NUMBER             choose what the stage offers\n"
      "go, or an empty line    go on to the next stage\n"
      "quit                    stop reading the page\n"
      "\nNames:\n",
      stderr);
  for (const Layer& layer : kLayers) std::fprintf(stderr, "  %-12s %s\n", layer.name, layer.shows);
}

std::optional<int> number_of(const std::string& text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc{} || end != text.data() + text.size() || number < 0) return {};
  return number;
}

class Control {
 public:
  explicit Control(SharedControl& shared) : shared_(shared), options_(shared.block().options) {}

  /// Tells a stage, and asks what to do until the engine may go on.
  void run() {
    while (true) {
      if (take_step()) read_commands();
      wait();
    }
  }

 private:
  void wait() const {
    if (getppid() != engine_) std::exit(0);  // the engine has ended
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }

  bool take_step() {
    const std::scoped_lock lock(shared_);
    CONTROL_BLOCK& block = shared_.block();
    if (block.command != ControlCommand::step) return false;
    block.command = ControlCommand::none;
    std::fprintf(stderr, "%s\n", block.status);
    for (char* c = block.next_stages; *c != '\0'; ++c) {
      if (*c == '\n') *c = ' ';
    }
    if (block.next_stages[0] != '\0') std::fprintf(stderr, "  next: %s\n", block.next_stages);
    return true;
  }

  void send(ControlCommand command) { send(command, depth_); }
  void send(ControlCommand command, int value) {
    while (true) {
      {
        const std::scoped_lock lock(shared_);
        CONTROL_BLOCK& block = shared_.block();
        if (block.command == ControlCommand::none) {
          block.options = options_;
          block.stop_depth = value;
          block.command = command;
          break;
        }
      }
      wait();
    }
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
    if (command == "colour" || command == "label") return set_mode(words, command == "colour");
    std::string word;
    words >> word;
    const std::optional<int> number = number_of(word);
    if (command == "depth" && number) {
      depth_ = *number;
      return true;
    }
    if (command == "pick" && number) {
      send(ControlCommand::pick, *number);
      return false;
    }
    if (command != "help") std::fprintf(stderr, "\"%s\" isn't known.\n", command.c_str());
    print_help();
    return false;
  }

  bool switch_layers(std::istringstream& words, bool on) {
    bool changed = false;
    for (std::string name; words >> name;) {
      const auto layer = std::ranges::find(kLayers, name, [](const Layer& l) { return std::string_view(l.name); });
      if (layer == std::end(kLayers)) {
        std::fprintf(stderr, "There is no \"%s\"; \"help\" tells the names.\n", name.c_str());
        continue;
      }
      layer->set(options_, on);
      changed = true;
    }
    return changed;
  }

  bool set_mode(std::istringstream& words, bool is_colour) {
    std::string name, text;
    words >> name >> text;
    const std::optional<int> number = number_of(text);
    const auto mode = std::ranges::find(kModes, name, [](const Mode& m) { return std::string_view(m.name); });
    const auto field = mode == std::end(kModes) ? nullptr : is_colour ? mode->colour : mode->label;
    if (!field || !number) {
      std::fputs("That wants one of groups, regions, words, results, letters, and a number.\n", stderr);
      return false;
    }
    options_.*field = static_cast<uint32_t>(*number);
    return true;
  }

  SharedControl& shared_;
  DISPLAY_OPTIONS options_;
  int depth_ = 0;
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
