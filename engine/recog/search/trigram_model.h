#pragma once
// How likely a character is after two others. Characters are told by their classes.
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/codes/char_classes.h"
#include "host/text/languages.h"

namespace tevk {

/// None of the languages.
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

/// What may follow two characters.
struct TrigramRow {
  int score(const CharClasses& next) const {
    return start + (letters ? letters[next.letter] + others[next.coarse] : others[next.shape]);
  }

  const int16_t* letters = nullptr;  // by class of letters; null where only shapes count
  const int16_t* others = nullptr;   // by shape, or by coarse class
  int start = 0;                     // for the two themselves, where they start a word
};

/// Scores of the characters that follow others, by classes of one fineness.
struct TrigramScores {
  const int16_t* row(int first, int second) const {
    return behind_two.data() + (first * class_count + second) * class_count;
  }
  int start(int first, int second) const { return behind_one[first * class_count + second]; }

  std::size_t class_count = 0;
  std::vector<int16_t> behind_one;  // by the first character's class and the own one
  std::vector<int16_t> behind_two;
};

class TRIGRAM_MODEL {
 public:
  /// False, and nothing changed, when the file is damaged.
  bool read_vtdata(std::span<const uint8_t> file);
  bool is_loaded() const { return shapes_.class_count > 0; }

  /// In a tenth of the scale of costs. Behind a word's last character, a space is scored by the words of the language.
  int score(const TrigramCharacter& first, const TrigramCharacter& second, const TrigramCharacter& third, int language,
            TrigramMode mode) const {
    if (third.code == u' ' && language >= 0 && language < kLanguageCount && !word_ends_[language].empty())
      return word_end_score(first.classes, second.classes, language, mode);
    return row(first, second, mode).score(third.classes);
  }
  /// For many that may follow the same two, in no language's way to end words.
  TrigramRow row(const TrigramCharacter& first, const TrigramCharacter& second, TrigramMode mode) const;

 private:
  friend class TrigramFile;
  int word_end_score(const CharClasses& before, const CharClasses& last, int language, TrigramMode mode) const;

  TrigramScores shapes_, letters_, coarse_;
  /// By language: how words end, by the last two characters. Empty for a language without words of its own.
  std::array<std::vector<int16_t>, kLanguageCount> word_ends_;
};

/// The model of the process.
const TRIGRAM_MODEL& trigram_model();

/// Reads the model from the data folder, once for the process. False when that fails.
bool load_vtdata();

}  // namespace tevk
