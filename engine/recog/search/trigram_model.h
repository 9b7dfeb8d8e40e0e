#pragma once
// How likely a character is after two others. Characters are told by their classes.
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/codes/char_classes.h"
#include "host/text/languages.h"

namespace tevk {

/// For `trigram_score`: none of the languages.
constexpr int kAnyLanguage = -2;

/// Which classes count.
enum class TrigramMode {
  shape,   // the 25 kinds of characters
  letter,  // which letter it is, and its case
};

/// A character with its classes, which are looked up but once.
struct TrigramCharacter {
  explicit TrigramCharacter(char16_t code) : code(code), classes(char_class_lookup(code)) {}
  char16_t code;
  CharClasses classes;
};

/// Never seen: a score for what isn't in the model.
constexpr int16_t kAbsentScore = -30000;

/// A character, with scores for those that follow it or, in front, nodes for them. There is one for each class, or for
/// some classes only, which are listed in ascending order.
struct TRIGRAM_NODE {
  int16_t score = kAbsentScore;
  uint8_t index = 0;  // its own class
  int8_t size = 0;    // of the list; below 0 when there is one for each class
  uint32_t start = 0;
};

class TRIGRAM_MODEL {
 public:
  /// False, and nothing changed, when the file is damaged.
  bool read_vtdata(std::span<const uint8_t> file);
  bool is_loaded() const { return !top_shapes_.empty(); }

  /// In a tenth of the scale of costs. Behind a word's last character, a space is scored by the words of the language.
  int score(const TrigramCharacter& first, const TrigramCharacter& second, const TrigramCharacter& third, int language,
            TrigramMode mode) const;

 private:
  friend class TrigramFile;
  const TRIGRAM_NODE* child(const TRIGRAM_NODE& top, int class_number) const;
  int leaf_score(const TRIGRAM_NODE* node, int class_number) const;
  int step_score(const TRIGRAM_NODE& top, int second_class, int third_class, bool starts_word) const;
  int word_end_score(const CharClasses& before, const CharClasses& last, int language, TrigramMode mode) const;

  // By class of the first character
  std::vector<TRIGRAM_NODE> top_shapes_, top_letters_, top_coarse_;
  std::vector<TRIGRAM_NODE> nodes_;
  std::array<int32_t, kLanguageCount> word_ends_{};  // where a language's nodes begin; -1 for none
  std::vector<uint8_t> listed_classes_;
  std::vector<int16_t> listed_scores_;
  std::vector<int16_t> dense_scores_;
};

/// The model of the process. Scores are costs.
int trigram_score(const TrigramCharacter& first, const TrigramCharacter& second, const TrigramCharacter& third,
                  int language, TrigramMode mode);

/// Reads the model from the data folder, once for the process. False when that fails.
bool load_vtdata();

}  // namespace tevk
