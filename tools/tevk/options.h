#pragma once
#include <optional>
#include <string>
#include <vector>

namespace tevk {

struct Options {
  bool zones = false;          // print zones, not text
  bool layout = false;         // print what stands where, not text
  std::string layers_folder;   // write the layers of colour pages there, not text
  std::vector<int> languages;  // numbers; none for English
  std::vector<std::string> images;
};

/// Reads the command line and applies its settings. Without a value the program ends with `exit_status`, having said
/// what there was to say.
std::optional<Options> read_options(int argc, char** argv, int& exit_status);

}  // namespace tevk
