#pragma once
#include <array>
#include <string>
#include <string_view>

namespace tevk {

/// A word list, one word a line, in a tenth of its size when it is sorted.
std::string pack_words(std::string_view lines);

/// Reads the words of a list, packed or not. One that is damaged ends where the damage begins.
class WordReader {
 public:
  static constexpr std::size_t kLongestWord = 100;  // bytes; longer ones are left out

  /// The file is to stay where it is.
  explicit WordReader(std::string_view file);
  WordReader(const WordReader&) = delete;

  /// False when there is no other word.
  bool read();
  /// Good until the next one is read.
  std::string_view word() const { return word_; }
  /// How many bytes at its front are those of the word before.
  std::size_t shared() const { return shared_; }

 private:
  std::string_view next_line();
  std::string_view next_packed();

  bool is_packed_;
  std::string unpacked_;
  std::string_view text_;
  std::size_t place_ = 0;
  std::string_view word_;
  std::size_t shared_ = 0;
  std::array<char, kLongestWord> letters_;  // of a packed word
};

}  // namespace tevk
