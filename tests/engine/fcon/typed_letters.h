#pragma once
// Letters by hand, as the stream would bring them.
#include <string_view>

#include "engine/fcon/records.h"
#include "engine/model/codes/engine_codes.h"

namespace tevk {

/// Sizes of a font in pixels. Characters are as wide as the pitch, less a gap; in a proportional font narrow and wide
/// ones have the half or half as much again.
struct TypedFont {
  int capital = 30;
  int x_height = 20;
  int pitch = 20;
  bool proportional = false;
  FaceForm form = FaceForm::none;
  uint8_t slant = 0;
};

/// Adds lines of text to a batch; words are parted by spaces, lines by '\n'. A letter's template is its code, so that
/// the same characters look the same; `templates` sets those of another font apart.
class TypedText {
 public:
  explicit TypedText(GALLEY& galley) : galley_(galley) {}

  void type(std::string_view text, const TypedFont& font = {}, int templates = 0) {
    bool begins_word = true;
    for (const char character : text) {
      if (character == ' ' || character == '\n') {
        if (!begins_word) galley_.letters.back().status.set(LetterStatus::word_end);
        begins_word = true;
        left_ += font.pitch;
        if (character == '\n') end_line();
        continue;
      }
      FCON_LETTER letter;
      letter.code = static_cast<uint8_t>(character);
      letter.punctuation = engine_code_kind(letter.code) & kSignCode;
      const bool is_small = is_any_of(character, "acegmnopqrsuvwxyz");
      letter.height = is_small ? font.x_height : font.capital;
      const int pitch = !font.proportional                ? font.pitch
                        : is_any_of(character, "Iijlft1") ? font.pitch / 2
                        : is_any_of(character, "MWmw")    ? font.pitch * 3 / 2
                                                          : font.pitch;
      letter.width = pitch - 4;
      letter.left = left_;
      letter.top = baseline_ - letter.height;
      letter.template_id = letter.code + templates;
      letter.slant = font.slant;
      letter.face_form = font.form;
      letter.ink_percent = 50;
      letter.status.set(LetterStatus::word_start, begins_word);
      begins_word = false;
      left_ += pitch;
      galley_.letters.push_back(letter);
      galley_.batch_size = static_cast<int>(galley_.letters.size());
    }
    if (!begins_word) galley_.letters.back().status.set(LetterStatus::word_end);
  }

 private:
  static bool is_any_of(char character, std::string_view some) { return some.find(character) != some.npos; }
  void end_line() {
    if (!galley_.letters.empty()) galley_.letters.back().status.set(LetterStatus::line_end);
    galley_.letters.emplace_back().code = kLineEndCode;
    galley_.batch_size = static_cast<int>(galley_.letters.size());
    left_ = 0;
    baseline_ += 50;
  }

  GALLEY& galley_;
  int left_ = 0;
  int baseline_ = 50;
};

}  // namespace tevk
