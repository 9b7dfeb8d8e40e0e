#pragma once
#include <optional>
#include <string>
#include <vector>

namespace tevk {

/// What becomes of a page.
enum class Output { text, zones, layout, layers };

struct Options {
  Output output = Output::text;
  std::string layers_folder;
  std::vector<int> languages;  // numbers; none for English
  std::vector<std::string> images;
};

/// Reads the command line and applies its settings. Without a value the program ends with `exit_status`, having said
/// what there was to say.
std::optional<Options> read_options(int argc, char** argv, int& exit_status);

}  // namespace tevk
