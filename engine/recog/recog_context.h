#pragma once
// The state of word recognition: the model, the page's languages and the resolution.
#include <array>
#include <cstdint>
#include <span>

#include "engine/recog/combination_model.h"
#include "host/base/errors.h"
#include "host/text/languages.h"

namespace tevk {

class CPage;
struct LETTER;

constexpr int32_t kNoLanguage = -1;

class RECOG_CONTEXT {
 public:
  COMBINATION_MODEL model;
  bool model_loaded = false;

  int resolution = 0;       // of the page image, dots per inch
  int page_resolution = 0;  // that the classifiers were last set up for

  int32_t current_language = kNoLanguage;
  int32_t primary_language = 0;  // the last enabled one that stands for its script
  int32_t primary_script = -1;
  bool mixed_scripts = false;                             // an enabled language doesn't stand for its script
  std::array<uint32_t, kLanguageCount> page_languages{};  // as the page gave them last

  // Which kinds of readings words get
  bool use_dictionary_words = true;
  bool use_viterbi_words = true;
};

/// The one of the process.
RECOG_CONTEXT& recog_context();

/// Sets up the classifier that zone location asks, and answers its slot. A page's own letters, if any, are asked in its
/// place.
int init_recognizer_context(int resolution, std::span<const LETTER> letters, CPage& page);
/// For a page that is located without a classifier.
void set_recognizer_resolution(int resolution, CPage& page);

/// Loads dictionaries and models, once for the process.
RECERR load_language_data(CPage& page);
void prepare_page_recognition(int resolution, CPage& page);
void shutdown_recognizer();

/// Switches dictionaries, classifiers and look-alikes to a language; an unset one stands for all that are enabled.
void set_recognition_language(int32_t language);

/// The choice's class in the model; a class that it doesn't know counts as a rare letter.
int class_index_of_choice(const CHOICE& choice);

}  // namespace tevk
