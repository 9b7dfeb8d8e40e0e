/*
 * Turns the command line into Options, or into a message and an exit status when there is nothing
 * to run. Words are taken from left to right: output, languages and images are gathered in
 * Options, while parameters, dictionaries and the debug folder go into the program's settings at
 * once. The helpers answer with a text that says what is wrong, empty for success, and the first
 * such text ends the loop. Whatever was set before it stays set.
 */
#include "tools/tevk/options.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string_view>

#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

constexpr char kUsage[] =
    "usage: tevk [--language NAME]... [--zones | --layout | --layers DIR] [--set NAME=VALUE]... [--debug-dir DIR] "
    "IMAGE...\n"
    "Prints the text of scanned pages: PDF, PNG, JPEG, TIFF, BMP, PNM, GIF or WebP files, or - for standard input.\n"
    "  --language NAME   what the pages are written in, English if not told: --language de+fr for two languages;\n"
    "                    --language help lists what there is\n"
    "  --zones           only find text and pictures: zone INDEX TYPE LEFT TOP RIGHT BOTTOM LINES, in pixels\n"
    "  --layout          read the page and print its zones, tables, frames, rule lines, bullets and words, with boxes\n"
    "  --layers DIR      write each colour page as a sharp mask of its text and small pictures of its inks and paper;\n"
    "                    layers.txt in DIR tells where they lie; further pages get folders 2, 3 and so on in DIR\n"
    "  --set NAME=VALUE  change a tunable parameter or a setting; --set help lists them\n"
    "  --set user_dictionary=FILE\n"
    "                    also know the words in a UTF-8 file, one a line\n"
    "  --debug-dir DIR   write a log there, and the pictures that parameters switch on\n"
    "The exit status is 0 when all was read, 1 when a page wasn't, 2 for a wrong call.\n"
    "A text file for each scan, on all cores:\n"
    "  printf '%s\\0' scans/*.jpg | xargs -0 -P \"$(nproc)\" -I{} sh -c 'tevk \"$0\" >\"$0.txt\"' {}\n";

// These settings take a file, which has to be readable when they are set; the other names go
// through number settings or parameters.
constexpr const char* kDictionaries[] = {"document_dictionary", "user_dictionary"};

/// The languages that data files were made for.
std::vector<const LanguageInfo*> known_languages() {
  std::vector<const LanguageInfo*> languages;
  for (int number = 0; number < kLanguageCount; ++number) {
    const LanguageInfo* language = ChrGetLanguageInfo(number);
    // A language without its word list among the data files is neither listed nor accepted.
    if (language && std::filesystem::exists(data_file(std::string(language->code) + ".words")))
      languages.push_back(language);
  }
  return languages;
}

void list_languages() {
  for (const LanguageInfo* language : known_languages())
    std::printf("%-6s %s\n", std::string(language->code).c_str(), std::string(language->name).c_str());
}

/// Takes one name, or several with plus signs between.
std::string add_languages(const std::string& names, std::vector<int>& languages) {
  const std::vector<const LanguageInfo*> known = known_languages();
  // The last name is the one after which no plus is found. For \"de+fr\" the first round takes 0
  // to 2, the second starts at 3 and runs to the end.
  for (std::size_t start = 0, end = 0; end != names.npos; start = end + 1) {
    end = names.find('+', start);
    const std::string name = names.substr(start, end - start);
    const LanguageInfo* language = find_language(name);
    // A name that find_language doesn't know and a language without data files both end here,
    // since the list holds neither. Names before it were added already, but the caller gives up on
    // an error.
    if (std::ranges::find(known, language) == known.end())
      return "the language '" + name + "' isn't known; --language help lists those that are";
    languages.push_back(language->number);
  }
  return {};
}

void list_parameters() {
  for (const THRESHOLD* parameter : all_parameters()) {
    // Unused parameters are left out of the list, yet change_parameter doesn't check for them.
    if (parameter->type() == unused_) continue;
    std::printf("%s=%s", std::string(parameter->name()).c_str(), parameter->default_text().c_str());
    // The type tells which values are possible; the description stands in where there is none.
    const std::string_view values = parameter->type().empty() ? parameter->description() : parameter->type();
    if (!values.empty()) std::printf("  (%s)", std::string(values).c_str());
    std::putchar('\n');
  }
  for (const NumberSetting& setting : number_settings())
    std::printf("%s=%d\n", setting.key.c_str(), setting.default_value);
  for (const char* name : kDictionaries) std::printf("%s=  (file)\n", name);
}

bool can_be_read(const std::string& path) {
  std::error_code error;
  // On Linux a folder can be opened like a file, so the kind is checked as well. The error code
  // makes a missing path a plain false instead of an exception.
  return std::filesystem::is_regular_file(path, error) && std::ifstream(path);
}

std::string use_dictionary(std::string_view name, const std::string& path) {
  if (!can_be_read(path)) return "the dictionary '" + path + "' can't be read";
  set_setting(name, path);
  return {};
}

/// What is wrong with NAME=VALUE; empty when it was set.
std::string change_parameter(std::string_view assignment) {
  const std::size_t equals = assignment.find('=');
  // The name ends at the first equals sign, so a value may hold more of them: \"a=b=c\" gives a
  // the value \"b=c\". Without any sign the whole word is the name.
  const std::string name(assignment.substr(0, equals));
  const bool is_dictionary = std::ranges::find(kDictionaries, name) != std::end(kDictionaries);
  const std::vector<NumberSetting> settings = number_settings();
  const bool is_setting = std::ranges::find(settings, name, &NumberSetting::key) != settings.end();
  // The name is checked before the sign is missed, so a misspelt name without a value is told as
  // unknown, and only a known one gets the hint about NAME=VALUE.
  if (!is_dictionary && !is_setting && !find_parameter(name))
    return "there is no parameter '" + name + "'; --set help lists them";
  if (equals == assignment.npos) return "--set takes NAME=VALUE";
  const std::string value(assignment.substr(equals + 1));
  if (is_dictionary) return use_dictionary(name, value);
  // The value of this parameter is a file, so a wrong path is refused now and not in the middle of
  // the work.
  if (name == "arg_t" && !can_be_read(value)) return "the true text '" + value + "' can't be read";
  if (!(is_setting ? set_number_setting(name, value) : set_parameter(name, value)))
    return "the parameter '" + name + "' doesn't take the value '" + value + "'";
  return {};
}

std::string use_debug_folder(const std::string& folder) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  if (error) return "can't make the folder " + folder + ": " + error.message();
  const std::string log = folder + "/tevk.log";
  // Opening the log for writing creates it, or empties one from an earlier run. The settings
  // follow only when folder and log both work, so a failure leaves them as they were.
  if (!std::ofstream(log)) return "can't write " + log;
  set_setting("debug_folder", folder);
  set_setting("log_file", log);
  return {};
}

/// What is wrong with the value of an option; empty when it was taken.
std::string apply_value(const std::string& option, const std::string& value, Options& options) {
  if (option == "--set") return change_parameter(value);
  if (option == "--debug-dir") return use_debug_folder(value);
  if (option == "--layers") {
    options.output = Output::layers;
    options.layers_folder = value;
    return {};
  }
  // What remains is --language, as read_options passes on just four options; a new one with a
  // value needs its own branch above.
  return add_languages(value, options.languages);
}

}  // namespace

std::optional<Options> read_options(int argc, char** argv, int& exit_status) {
  const std::vector<std::string> words(argv + 1, argv + argc);
  Options options;
  std::string error;
  // The status counts as a wrong call until shown otherwise, so the returns after an error needn't
  // set it. Only the help texts and a complete call change it to 0.
  exit_status = 2;
  for (std::size_t i = 0; i < words.size() && error.empty(); ++i) {
    const std::string& word = words[i];
    const std::size_t equals = word.find('=');
    const std::string option = word.substr(0, equals);
    if (word == "--help" || word == "-h") {
      std::fputs(kUsage, stdout);
      exit_status = 0;
      return {};
    } else if (word == "--zones") {
      // The choices of output overwrite each other, so the last one on the command line wins.
      options.output = Output::zones;
    } else if (word == "--layout") {
      options.output = Output::layout;
    } else if (option == "--language" || option == "--set" || option == "--debug-dir" || option == "--layers") {
      // The value follows the first equals sign or is the next word, which is then used up:
      // \"--set=a=b\" and \"--set a=b\" both give \"a=b\". An option at the very end, or one with
      // nothing after its sign, gets an empty value and is refused below.
      const std::string value = equals != word.npos ? word.substr(equals + 1) : ++i < words.size() ? words[i] : "";
      if (value.empty()) {
        error = option + " needs a value";
        break;
      }
      // Help for a list prints and ends the call at once, before any later word is looked at.
      if (value == "help" && (option == "--set" || option == "--language")) {
        option == "--set" ? list_parameters() : list_languages();
        exit_status = 0;
        return {};
      }
      error = apply_value(option, value, options);
    } else if (word == "--") {
      // After a lone -- the rest are images, even those whose names begin with a dash.
      options.images.insert(options.images.end(), words.begin() + i + 1, words.end());
      break;
    } else if (word.size() > 1 && word[0] == '-') {
      error = "unknown option " + word + "; --help lists them";
    } else {
      // A single dash arrives here too, as the branch above wants more than one character, and
      // stands for standard input.
      options.images.push_back(word);
    }
  }
  if (!error.empty()) {
    std::fprintf(stderr, "tevk: %s\n", error.c_str());
    return {};
  }
  // Without images the usage goes to the error output and the status stays 2, unlike --help, which
  // prints to standard output and gives 0.
  if (options.images.empty()) {
    std::fputs(kUsage, stderr);
    return {};
  }
  exit_status = 0;
  return options;
}

}  // namespace tevk
