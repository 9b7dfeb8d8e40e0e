#include "tools/tevk/options.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string_view>

#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

constexpr char kUsage[] =
    "usage: tevk [--language NAME]... [--zones | --layout] [--set NAME=VALUE]... [--debug-dir DIR] IMAGE...\n"
    "Prints the text of scanned pages.\n"
    "  --language NAME   what the pages are written in, English if not told; --language help lists what there is\n"
    "  --zones           print the zones of each page: zone INDEX TYPE LEFT TOP RIGHT BOTTOM LINES\n"
    "  --layout          the same once the page was read, with its tables, frames, rule lines and bullets\n"
    "  --set NAME=VALUE  change a tunable parameter; --set help lists them\n"
    "  --debug-dir DIR   where tevk.log goes, with pictures and dumps that parameters switch on\n";

/// The languages that data files were made for.
std::vector<const LanguageInfo*> known_languages() {
  std::vector<const LanguageInfo*> languages;
  for (int number = 0; number < kLanguageCount; ++number) {
    const LanguageInfo* language = ChrGetLanguageInfo(number);
    if (language && std::filesystem::exists(data_file(std::string(language->code) + ".words")))
      languages.push_back(language);
  }
  return languages;
}

void list_languages() {
  for (const LanguageInfo* language : known_languages())
    std::printf("%-6s %s\n", std::string(language->code).c_str(), std::string(language->name).c_str());
}

std::string add_language(const std::string& name, std::vector<int>& languages) {
  const std::vector<const LanguageInfo*> known = known_languages();
  const LanguageInfo* language = find_language(name);
  if (std::ranges::find(known, language) == known.end())
    return "the language '" + name + "' isn't known; --language help lists those that are";
  languages.push_back(language->number);
  return {};
}

void list_parameters() {
  for (const THRESHOLD* parameter : all_parameters()) {
    std::printf("%s=%s", std::string(parameter->name()).c_str(), parameter->default_text().c_str());
    if (!parameter->type().empty()) std::printf("  (%s)", std::string(parameter->type()).c_str());
    std::putchar('\n');
  }
}

/// What is wrong with NAME=VALUE; empty when it was set.
std::string change_parameter(std::string_view assignment) {
  const std::size_t equals = assignment.find('=');
  const std::string name(assignment.substr(0, equals));
  if (!find_parameter(name)) return "there is no parameter '" + name + "'; --set help lists them";
  if (equals == assignment.npos) return "--set takes NAME=VALUE";
  const std::string value(assignment.substr(equals + 1));
  if (!set_parameter(name, value)) return "the parameter '" + name + "' doesn't take the value '" + value + "'";
  return {};
}

std::string use_debug_folder(const std::string& folder) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  if (error) return "can't make the folder " + folder + ": " + error.message();
  set_setting("debug_folder", folder);
  set_setting("log_file", folder + "/tevk.log");
  return {};
}

}  // namespace

std::optional<Options> read_options(int argc, char** argv, int& exit_status) {
  const std::vector<std::string> words(argv + 1, argv + argc);
  Options options;
  std::string error;
  exit_status = 2;
  for (std::size_t i = 0; i < words.size() && error.empty(); ++i) {
    const std::string& word = words[i];
    if (word == "--help" || word == "-h") {
      std::fputs(kUsage, stdout);
      exit_status = 0;
      return {};
    } else if (word == "--zones") {
      options.zones = true;
    } else if (word == "--layout") {
      options.layout = true;
    } else if (word == "--language" || word == "--set" || word == "--debug-dir") {
      if (++i == words.size()) {
        error = word + " needs a value";
      } else if (word == "--debug-dir") {
        error = use_debug_folder(words[i]);
      } else if (words[i] == "help") {
        word == "--set" ? list_parameters() : list_languages();
        exit_status = 0;
        return {};
      } else {
        error = word == "--set" ? change_parameter(words[i]) : add_language(words[i], options.languages);
      }
    } else if (word == "--") {
      options.images.insert(options.images.end(), words.begin() + i + 1, words.end());
      break;
    } else if (word.size() > 1 && word[0] == '-') {
      error = "unknown option " + word;
    } else {
      options.images.push_back(word);
    }
  }
  if (!error.empty()) {
    std::fprintf(stderr, "tevk: %s\n", error.c_str());
    return {};
  }
  if (options.images.empty()) {
    std::fputs(kUsage, stderr);
    return {};
  }
  exit_status = 0;
  return options;
}

}  // namespace tevk
