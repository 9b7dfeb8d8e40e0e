/*
 * Plugs the cell classifier into the engine and keeps its set-up in one static Source. Opening
 * compares the wanted resolution and languages with that state; only a difference, or a closed
 * state, makes it restart the engine and load the data files anew. Classifying turns a cell's
 * image into rows of ink, gets candidates for it and adds them as choices, with code page bytes
 * made Unicode and scores made distances. The code page is settled while loading, so loading must
 * come before cells.
 */
#include "engine/fwx/fwx_source.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <optional>

#include "engine/fwx/cell_classify.h"
#include "engine/fwx/files/charset_table.h"
#include "engine/fwx/files/language_table.h"
#include "engine/fwx/files/model_files.h"
#include "engine/fwx/fwx_engine.h"
#include "engine/fwx/shape_models.h"
#include "engine/model/groups/cell_images.h"
#include "engine/model/groups/group_run.h"
#include "host/base/errors.h"
#include "host/base/log.h"
#include "host/base/settings.h"
#include "host/text/characters.h"
#include "host/text/code_pages.h"
#include "host/text/dictionary.h"
#include "host/text/languages.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

struct Source {
  bool is_open = false;
  int resolution = kDefaultResolution;
  std::vector<uint32_t> languages = {};  // as the host numbers them
  CodePage code_page = CodePage::kWindows1252;
};
Source& source() {
  static Source fwx;
  return fwx;
}

// Data files

/// The result of `load`; none, with a line in the log, when the file is missing or damaged.
template <int (*load)(std::istream&)>
std::optional<int> load_file(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  // A file that can't be opened counts as -1, so it fails in the same way as one whose loader
  // answers below 0.
  const int result = file.is_open() ? load(file) : -1;
  if (result >= 0) return result;
  log_text(LogModule::engine, 1, "fwx", __LINE__, "can't use the data file %s\n", path.c_str());
  return {};
}

/// Costs are counted for all classifiers together: a page read without one of them would be full of errors.
template <int (*load)(std::istream&)>
void require_file(const char* name) {
  const std::string path = data_file(name);
  constexpr int kNoModels = 760;
  if (!load_file<load>(path)) s_halt(kNoModels, "can't use the data file " + path);
}

bool is_enabled(const FWX_LANGUAGE& language) {
  return std::ranges::find(source().languages, language.language) != source().languages.end();
}

/// The one that most of the languages belong to. A later one of the same code page knows the letters of the earlier,
/// too.
int main_family() {
  const std::span<const FWX_FAMILY> families = fwx_families();
  std::vector<int> counts(families.size());
  for (const FWX_LANGUAGE& language : fwx_languages()) counts[language.family] += is_enabled(language);
  // A family with enabled languages of its own takes over the counts of earlier ones with its code
  // page: counts of 2 and 1 become 2 and 3, so the later wins. With none of its own it takes
  // nothing.
  for (std::size_t later = 1; later < counts.size(); ++later) {
    for (std::size_t i = 0; i < later && counts[later] > 0; ++i)
      if (families[i].code_page == families[later].code_page) counts[later] += counts[i];
  }
  int main = 0;
  for (int family = 1; family < static_cast<int>(counts.size()); ++family) {
    // Equal counts go to the later family; family 0 remains when no language is enabled.
    if (counts[family] > 0 && counts[family] >= counts[main]) main = family;
  }
  return main;
}

/// Whether a file or the table tells its letters.
bool load_language(const FWX_LANGUAGE& language, int family) {
  const bool is_first = &language == fwx_languages().data();
  const char* file = is_first && family != 0 ? kFwxBasicLetters : language.file;
  if (file != nullptr && load_file<fwx_load_language>(data_file(file))) return true;
  const auto letters = std::ranges::find(fwx_charsets(), language.number, &FWX_CHARSET::number);
  constexpr int kAllLetters = 1;
  // An entry of this kind, or one without letters, can't narrow anything down, so the caller is
  // told that the letters are unknown.
  if (letters == fwx_charsets().end() || letters->kind == kAllLetters || letters->letters.empty()) return false;
  fwx_set_language_model(*letters);
  return true;
}

/// Where a language has none, any letter of the family may be its own.
void load_languages(int family) {
  bool all_known = true;
  std::vector<uint32_t> numbers;
  for (const FWX_LANGUAGE& language : fwx_languages()) {
    if (!is_enabled(language)) continue;
    // `&=` doesn't cut short: the remaining languages are loaded even after one has failed.
    all_known &= load_language(language, family);
    numbers.push_back(language.number);
  }
  if (!all_known) fwx_forget_languages();
  const FWX_CONTEXT_PART languages[] = {{.kind = 4, .value = fwx_define_language_set(numbers)}};
  fwx_define_context(languages, 1);
}

/// Gives the words of the files to the dictionaries.
void fwx_register_lexicons() {
  constexpr std::pair<int, int> kLanguageOfLexicon[] = {{32, 16}, {13, 36}};  // Polish, Russian
  const CodePage page = source().code_page;
  std::string letters;
  for (int code = 1; code < 256; ++code)
    if (ChrUIsLower(ChrConvCP2Unicode(code, page).value_or(0))) letters += static_cast<char>(code);
  for (const auto& [number, language] : kLanguageOfLexicon) {
    const FWX_LEXICON* const lexicon = fwx_lexicon(number);
    std::u16string text;
    for (const std::string& word : lexicon ? fwx_lexicon_words(*lexicon, letters) : std::vector<std::string>()) {
      for (const char letter : word) text += *ChrConvCP2Unicode(static_cast<uint8_t>(letter), page);
      text += u'\n';
    }
    dict_mgr().setup_fwx_pfsm(language, utf8_from_utf16(text));
  }
}

// The order matters: the family settles the code page, which fwx_register_lexicons needs to turn
// codes into characters, and load_language may look for letters in the charset table.
void load_models() {
  const int family = main_family();
  source().code_page = fwx_families()[family].code_page;
  require_file<fwx_load_charset_table>("charsettable.chr");
  require_file<fwx_load_shapes>(fwx_families()[family].shapes);
  load_languages(family);
  fwx_register_lexicons();
}

// Resetting Source clears is_open too, so the next fwx_open loads everything whatever its setup
// says.
void fwx_close() {
  fwx_shutdown();
  source() = {};
}

/// Whether there is something new among what is given.
bool take_setup(const ClassifierSetup& setup) {
  Source& fwx = source();
  bool changed = !fwx.is_open;
  // A resolution of 0 or less keeps the one before.
  if (setup.resolution > 0) {
    changed |= setup.resolution != fwx.resolution;
    fwx.resolution = setup.resolution;
  }
  const auto is_known = [&](uint32_t language) {
    return std::ranges::find(fwx.languages, language) != fwx.languages.end();
  };
  // A zone's own language is one of its page's; another page may have fewer than the one before.
  const bool fits = setup.new_page ? std::ranges::is_permutation(setup.languages, fwx.languages)
                                   : std::ranges::all_of(setup.languages, is_known);
  // An empty list keeps the languages as they are. After a page with languages 1 and 2, a zone
  // with 2 alone changes nothing, but a new page with 2 alone replaces the list.
  if (!setup.languages.empty() && !fits) {
    changed = true;
    fwx.languages.assign(setup.languages.begin(), setup.languages.end());
  }
  return changed;
}

CHOICE_SOURCE fwx_open(const ClassifierSetup& setup) {
  if (take_setup(setup)) {
    fwx_shutdown();
    constexpr FWX_PARAMETER kStart[] = {{kFwxCaller, 2}};
    fwx_init(kStart);
    constexpr FWX_PARAMETER kSettings[] = {{kFwxDetail, 1}};
    fwx_set_parameters(kSettings);
    // Stays false until all is loaded: if loading breaks off with an exception, the next call
    // starts over instead of relying on half a set.
    source().is_open = false;
    load_models();
    source().is_open = true;
  }
  // Runs for an unchanged setup as well, and only after load_models, since the data files stay as
  // they are once recognition has begun.
  fwx_begin_recognition(source().resolution);
  return CHOICE_SOURCE::FWX;
}

// Cells

int component_count(const ClassifierInput& input) {
  if (input.outlines != nullptr) return static_cast<int>(input.outlines->size());
  std::size_t count = 0;
  for (const CHAR_GROUP* group : result_groups(input.result, input.groups)) count += group->outlines.size();
  return static_cast<int>(count);
}

FWX_CELL cell_of(const ClassifierInput& input) {
  FWX_CELL cell;
  cell.box = input.result.box;
  cell.component_count = component_count(input);
  cell.ink = FwxInkRows(*input.image, cell.box.width(), cell.box.height());
  return cell;
}

/// The code page has cedillas where Romanian letters carry commas.
char16_t with_comma(char16_t letter) {
  constexpr std::u16string_view kCedillas = u"şţŞŢ", kCommas = u"șțȘȚ";
  // Both strings have the same order, so an index into one finds the partner in the other: ş at 0
  // gives ș, but only if the languages have that letter.
  const std::size_t i = kCedillas.find(letter);
  return i != kCedillas.npos && ChrLanguagesHave(kCommas[i], source().languages) ? kCommas[i] : letter;
}

/// Fractions are written out.
std::u16string text_of(const FWX_CANDIDATE& candidate) {
  std::u16string text;
  for (const char code : candidate.codes) {
    // A code without a character becomes 0 and is dropped below, so the text may be shorter than
    // the codes or even empty.
    const char16_t unit = ChrConvCP2Unicode(static_cast<uint8_t>(code), source().code_page).value_or(0);
    switch (unit) {
      case 0:
      case 16:
      case 17:
      case 18:
        break;
      case u'¼':
        text += u"1/4";
        break;
      case u'½':
        text += u"1/2";
        break;
      case u'¾':
        text += u"3/4";
        break;
      default:
        text += with_comma(unit);
    }
  }
  return text;
}

void fwx_classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  if (!source().is_open || input.image->is_empty()) return;
  FWX_CELL cell = cell_of(input);
  const bool no_letter =
      fwx_classify_cell(cell, input.result.first_group->rows, input.notes ? &input.notes->fwx : nullptr);
  for (const FWX_CANDIDATE& candidate : cell.candidates) {
    const std::u16string text = text_of(candidate);
    if (text.empty()) continue;
    // Turns a score, where higher is better, into a distance, where lower is: 1000 gives 0, 600
    // gives 50, and 993 still 0 by integer division. Scores above 1000 are held at 0.
    const int distance = std::max(kMaxFwxScore - candidate.score, 0) / 8;
    CHOICE* choice = choice_new(choice_init_codes(CHOICE_SOURCE::FWX, distance, text));
    choice->flags.set(ChoiceFlag::from_fwx, no_letter);
    choice_list_insert(choice, choices);
  }
}

}  // namespace

ClassifierPlugin fwx_plugin() {
  // fwx_classify only reads Source, while fwx_open and fwx_close write it, so neither of these may
  // run while cells are being classified.
  return {.open = fwx_open, .classify = fwx_classify, .close = fwx_close, .takes_threads = true};
}

}  // namespace tevk
