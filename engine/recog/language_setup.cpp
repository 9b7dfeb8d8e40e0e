/*
 * Brings the languages of a page into the state that recognition shares: the context, the
 * classifiers, the dictionaries and the table of look-alikes. `load_language_data` loads the
 * models once and checks the word lists for each page; `prepare_page_recognition` then registers
 * what the page needs, and relies on the current page that was set before. While the page is read,
 * `set_recognition_language` switches between its languages. The context remembers the last
 * languages and resolution, which spares work when the next page has the same.
 */
#include "engine/recog/language_setup.h"

#include <filesystem>
#include <string>
#include <vector>

#include "engine/chop/class_table.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/fonts/font_record.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/plain_model.h"
#include "engine/recog/recog_context.h"
#include "engine/recog/search/trigram_model.h"
#include "engine/recog/words/ambiguity_search.h"
#include "engine/run/run_state.h"
#include "host/base/errors.h"
#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/page/page.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

constexpr char source[] = "language_setup";

constinit INT_THRESHOLD lpdata_from_file{1};

/// What classifiers are opened with for the page's languages.
ClassifierSetup setup_for(int resolution) {
  return {.data_path = data_file({}), .resolution = resolution, .languages = enabled_languages()};
}

RECERR unusable_file(std::string_view name, int line) {
  return _kRecSetError(kErrNoLanguageData, source, line, "can't use the data file " + data_file(name));
}

RECERR load_models() {
  constexpr std::string_view trigrams = "vtdata.bin", costs = "lpdata.bin";
  dict_mgr().set_folder(data_file({}));
  if (!load_vtdata()) return unusable_file(trigrams, __LINE__);
  // The model is read into a local one and moved to the shared state only when it is whole. After
  // a failure the shared cuts and the combination model are as before, and `model_loaded` stays
  // unset, so the next page tries again.
  RecognitionModel model;
  if (!lpdata_from_file) {
    model = plain_model();
  } else if (!read_lpdata(model, data_file(costs))) {
    return unusable_file(costs, __LINE__);
  }
  RECOG_CONTEXT& context = recog_context();
  class_lookup_table() = std::move(model.cuts);
  context.model = std::move(model.combination);
  context.model_loaded = true;
  return 0;
}

RECERR check_word_lists() {
  // The list of enabled languages is renewed before it is walked, as the current page may have
  // just changed.
  scan_enabled_languages();
  for (const uint32_t language : enabled_languages()) {
    const std::string name = word_list_name(static_cast<int>(language));
    if (name.empty()) {
      return _kRecSetError(kErrNoLanguageData, source, __LINE__, "there is no language " + std::to_string(language));
    }
    // Only the presence of the file is checked here; its content isn't read.
    if (!std::filesystem::is_regular_file(data_file(name))) return unusable_file(name, __LINE__);
  }
  return 0;
}

/// Reading goes on without them when they can't be used; last_error() tells.
void use_own_words(PFSM_BASE_TYPE kind, std::string_view setting) {
  const std::string file = setting_text(setting).value_or("");
  if (!dict_mgr().set_own_words(kind, file))
    _kRecSetError(kErrCannotOpenFile, source, __LINE__, "can't use the dictionary " + file);
}

/// False when the page has those of the page before.
bool update_page_languages(RECOG_CONTEXT& context, const std::bitset<kLanguageCount>& languages) {
  // Both sets are compared because `init_recognizer_context` has already stored the new page's
  // languages in the first. Only `recognition_languages` still shows what the last prepared page
  // had.
  if (languages == context.page_languages && languages == context.recognition_languages) return false;
  context.page_languages = context.recognition_languages = languages;
  scan_enabled_languages();
  context.primary_script = -1;
  context.mixed_scripts = false;
  for (const uint32_t language : enabled_languages()) {
    const int script = language_script_class(language);
    // A language that stands for its own script class becomes the primary one, and the last such
    // language wins. One that shares a class which another stands for marks the page as mixed.
    if (script_class_language(script) == language) {
      context.primary_language = static_cast<int32_t>(language);
      context.primary_script = script;
    } else {
      context.mixed_scripts = true;
    }
  }
  // When no language stands for its class, the last enabled one is primary. This needs at least
  // one enabled language.
  if (context.primary_script < 0) {
    context.primary_language = static_cast<int32_t>(enabled_languages().back());
    context.primary_script = language_script_class(enabled_languages().back());
  }
  return true;
}

}  // namespace

int init_recognizer_context(int resolution, std::span<const LETTER> letters, CPage& page) {
  scan_enabled_languages();
  RECOG_CONTEXT& context = recog_context();
  context.page_languages = page.GetEnabledLanguages();
  context.resolution = resolution;
  // With letters of the page itself neither a data path nor a resolution is passed on, just the
  // languages.
  if (!letters.empty()) return classifier_set_register_pdf({.languages = enabled_languages()}, letters);
  return classifier_set_register_primary(setup_for(resolution));
}

void set_recognizer_resolution(int resolution) { recog_context().resolution = resolution; }

RECERR load_language_data(CPage& page) {
  set_current_page(&page);
  try {
    // The models serve every page, but the word lists depend on the page's languages and are
    // checked each time.
    if (recog_context().model_loaded) return check_word_lists();
    const RECERR error = load_models();
    return error ? error : check_word_lists();
  } catch (const std::exception& exception) {
    return _kRecSetError(kErrUnexpected, source, __LINE__, exception.what());
  }
}

void prepare_page_recognition(int resolution, CPage& page) {
  RECOG_CONTEXT& context = recog_context();
  const bool languages_changed = update_page_languages(context, page.GetEnabledLanguages());
  // Besides the resolution of the last prepared page, that of the context is compared, since
  // locating zones may have set it to another value.
  const bool resolution_changed = resolution != context.page_resolution || resolution != context.resolution;
  context.page_resolution = resolution;
  if (languages_changed || resolution_changed || !class_mgr().ready) {
    // A change of languages or resolution, or classifiers that aren't ready, calls for a full
    // registration. Otherwise they are only reopened for the same languages.
    classifier_set_register_all(setup_for(resolution));
  } else {
    classifier_set_reopen_all(enabled_languages());
  }

  const std::vector<int> languages(enabled_languages().begin(), enabled_languages().end());
  use_own_words(kUserWord, "user_dictionary");
  use_own_words(kDocumentWord, "document_dictionary");
  dict_mgr().set_langs(languages, run_is_cancelled);
  ambisrch_build(context.primary_language);
  // `set_recognition_language` compares with this value and returns at once for the same language.
  // The list mustn't be empty.
  context.current_language = languages.front();
}

void shutdown_recognizer() {
  fonttab_clear(page_fonts());
  dict_mgr().clear();
  ambisrch_clear();
  classifier_set_close_amm();
}

void set_recognition_language(int32_t language) {
  RECOG_CONTEXT& context = recog_context();
  if (language == context.current_language) return;
  context.current_language = language;
  // That there is no language is noted, but classifiers and dictionaries stay as they are. The
  // next real language then differs from the noted one and is set up in full.
  if (language == kNoLanguage) return;
  const uint32_t code = static_cast<uint32_t>(language);
  // For a single language the span points at the local `code`, so it is valid only until this
  // function returns.
  classifier_set_set_languages(language == kAllLanguages ? enabled_languages() : std::span(&code, 1));
  dict_mgr().init_lang(language);
  ambisrch_build(language);
}

}  // namespace tevk
