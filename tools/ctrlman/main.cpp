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
#include <string_view>
#include <thread>
#include <vector>

#include "engine/debug/control_block.h"
#include "engine/run/stage.h"
#include "tools/ctrlman/layers.h"

using namespace tevk;

namespace {

std::optional<int> number_of(const std::string& text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole word must be a number: "12" gives 12, while "12x", "-1", an empty word and a number
  // too large for an int give nothing.
  if (error != std::errc{} || end != text.data() + text.size() || number < 0) return {};
  return number;
}

// Talks with the engine through one shared block whose `command` is a slot for a single message;
// `none` means that it is free. take_message empties the slot, send waits until it is free and
// fills it. The lock is held just for these steps, not while sleeping or reading input, so that
// the engine can get at the block. Changes are gathered in options_, and each send copies all of
// it into the block.
class Control {
 public:
  explicit Control(SharedControl& shared) : shared_(shared), options_(shared.block().options) {}

  /// Tells what the engine says, and asks what to do until it may go on.
  void run() {
    // Doesn't return, not even after "quit": the program ends through wait() or by the signal that
    // main asks for.
    while (true) {
      if (take_message()) read_commands();
      wait();
    }
  }

 private:
  /// What the engine takes a picked number for where the words are known.
  enum Pick { kLoadTruth = 1, kGoToError, kSwitchKind };

  void wait() const {
    // An orphaned process gets another parent, so a changed id means that the engine is gone. Each
    // loop that polls the block calls this, so none of them outlives the engine.
    if (getppid() != engine_) std::exit(0);  // the engine has ended
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }

  /// Whether the engine waits for commands.
  bool take_message() {
    const std::scoped_lock lock(shared_);
    CONTROL_BLOCK& block = shared_.block();
    const ControlCommand command = block.command;
    // Any other command is left in the slot; it may be one of our own that the engine hasn't taken
    // yet.
    if (command != ControlCommand::step && command != ControlCommand::category) return false;
    block.command = ControlCommand::none;
    if (command == ControlCommand::category) {
      take_error_kind(block);
      return false;
    }
    if (isatty(STDERR_FILENO)) std::fputs("\r\033[K", stderr);  // the engine's progress stands there
    if (block.status[0] != '\0') std::fprintf(stderr, "%s\n", block.status);
    // Returns before take_controls, so can_compare_ keeps its value from the stop before.
    if (block.next_stages[0] == '\0') return true;
    std::ranges::replace(block.next_stages, '\n', ' ');
    std::fprintf(stderr, "  next: %s\n", block.next_stages);
    take_controls(block);
    return true;
  }

  /// What the engine's bits allow at a stage depends on its kind.
  void take_controls(const CONTROL_BLOCK& block) {
    // The masks overlap, so the kind of stage has to be tested as well: 0x02 offers "truth" at
    // `ct`, but "outline, pick" at `tt`.
    constexpr uint32_t kTruth = 0x02, kNeighbours = 0x3E;
    const auto kind = static_cast<StageStop>(block.step_mode);
    can_compare_ = kind == StageStop::ct && block.controls & kTruth;
    if (can_compare_) std::fputs("  also: truth\n", stderr);
    if (kind == StageStop::tt && block.controls & kNeighbours) std::fputs("  also: outline, pick\n", stderr);
  }

  void take_error_kind(const CONTROL_BLOCK& block) {
    // The kinds come one message at a time, and number 0 starts a new list. With a category_count
    // of 3, the messages 0 and 1 just add to the list, and 2 prints the counts.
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
        // A command that still stands there hasn't been taken, and writing now would lose it.
        if (block.command == ControlCommand::none) {
          block.options = options_;
          block.stop_depth = value;
          if (command == ControlCommand::request) {
            // copy gives the number of characters it wrote, which is where the zero byte belongs:
            // 11 for "focus 10,20". A longer request is cut to leave room for that byte.
            block.status[request.copy(block.status, sizeof block.status - 1)] = '\0';
          }
          block.command = command;
          break;
        }
      }
      // Outside the inner braces, so the lock is free while this sleeps.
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
  // Error kinds that arrive first are taken in on the way; the next step message ends the loop.
  bool await_answer() {
    while (!take_message()) wait();
    return false;
  }

  void read_commands() {
    std::string line;
    while (true) {
      if (isatty(STDIN_FILENO)) std::fputs("> ", stderr);
      // The end of the input counts as "go", so a piped list of commands that runs out lets the
      // engine go on at this stop and at later ones.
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
    // These read the rest of the line themselves, so they must come before a word is taken from it
    // below.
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
    // A missing word, or one that is no number, gives 0, so "error" alone goes to the first one.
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
    // Nothing after the command is allowed, since "focus" alone shows the page again. The commas
    // are counted, but what stands between them isn't looked at.
    if (!place.empty() && commas != 1 && commas != 3) {
      std::fputs("That wants two numbers or four: X,Y or LEFT,TOP,RIGHT,BOTTOM.\n", stderr);
      return false;
    }
    // "focus 10,20" is sent as "focus 10,20,10,20".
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
        // The place in the list is the engine's number for the kind. It is taken before pick,
        // which may receive a new list and so make `kind` invalid. The options hold one kind at a
        // time, so each is sent at once, while layers wait for the caller's `change`.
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
    if (const ModeChoice* const choice = find_mode_choice(command, name)) {
      const auto mode = std::ranges::find(choice->modes, by, &DisplayMode::name);
      if (mode != choice->modes.end()) {
        // Not null, because each row of kModeChoices names a layer of kLayers.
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
    // Values that the line lacks stay as they were, since a stream that has run out leaves its
    // target alone. A word that is no number sets its value to 0 and ends the reading.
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
  // While getline waits for input, wait() isn't called; this signal ends the program then, too.
  prctl(PR_SET_PDEATHSIG, SIGTERM);
  Control(*shared).run();
}
