#pragma once
// How likely a character is after two others. Characters are told by their classes.
namespace tevk {

/// For `trigram_score`: none of the languages.
constexpr int kAnyLanguage = -2;

/// Which classes count.
enum class TrigramMode {
  shape,   // the 25 kinds of characters
  letter,  // which letter it is, and its case
};

/// The score of the third character, in the scale of costs. Behind a word's last character, a space is scored by the
/// words of the language.
int trigram_score(char16_t first, char16_t second, char16_t third, int language, TrigramMode mode);

/// Reads the model from the data folder, once for the process. False when that fails.
bool load_vtdata();

}  // namespace tevk
