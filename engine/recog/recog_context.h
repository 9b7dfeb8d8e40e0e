#pragma once
// The state of word recognition: the model, the page's languages and the resolution.
#include <bitset>
#include <cstdint>

#include "engine/recog/combination_model.h"
#include "host/text/languages.h"

namespace tevk {

/// In place of the number of a language.
constexpr int32_t kNoLanguage = -1;
constexpr int32_t kAllLanguages = -2;

class RECOG_CONTEXT {
 public:
  COMBINATION_MODEL model;
  bool model_loaded = false;

  int resolution = 0;       // of the page image, dots per inch
  int page_resolution = 0;  // that the classifiers were last set up for

  int32_t current_language = kNoLanguage;
  int32_t primary_language = 0;  // the last enabled one that stands for its script
  int32_t primary_script = -1;
  bool mixed_scripts = false;                         // an enabled language doesn't stand for its script
  std::bitset<kLanguageCount> page_languages;         // as the page gave them last
  std::bitset<kLanguageCount> recognition_languages;  // that recognition was last prepared for

  // Which kinds of readings words get
  bool use_dictionary_words = true;
  bool use_viterbi_words = true;
};

/// The one of the process.
RECOG_CONTEXT& recog_context();

/// The choice's class in the model; a class that it doesn't know counts as a rare letter. -1 without a model.
int class_index_of_choice(const CHOICE& choice);

}  // namespace tevk
