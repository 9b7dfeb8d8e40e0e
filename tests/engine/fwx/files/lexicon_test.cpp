/*
 * Assembles a tiny lexicon file byte by byte, reads it from a string stream, and walks the result
 * letter by letter to see which words it holds. The other tests patch single bytes or cut the end
 * of that same file, so their offsets depend on the layout made by its builder.
 */
#include "engine/fwx/files/lexicon.h"

#include <gtest/gtest.h>

#include <sstream>
#include <string_view>

namespace tevk {
namespace {

/// The words "ab" and "c", which share what follows their last letters.
std::string two_words() {
  // The pieces must be appended in the order of the offsets in the header: 72 for the header, 2
  // bytes of references up to 74, 12 of codes up to 86, 3 labels up to 89, 2 for the entry up to
  // 91, and 32 more up to 123, where the data begins. Whoever changes a length has to move every
  // offset behind it.
  std::string file(72, '\0');
  const auto put = [&file](int at, int byte) { file[at] = static_cast<char>(byte); };
  put(5, 2);                                                                   // references have two bytes
  put(6, 0x10);                                                                // short references
  put(7, 0x70);                                                                // long ones
  put(8, 0x7E);                                                                // jumps
  put(9, 0x80);                                                                // arcs
  put(13, 72);                                                                 // the table of short references
  put(19, 123);                                                                // end of tables
  put(21, 74);                                                                 // the code table
  put(32, 72);                                                                 // size of the header
  put(43, 89);                                                                 // the table of entries
  put(47, 1);                                                                  // entries
  put(71, 8);                                                                  // bytes of data
  // Braces list the bytes themselves, while parentheses, as in the 32 zeros below, give a count
  // and a character.
  file += std::string{0, 3};                                                   // short reference 0
  file += std::string{12, 'c', 0, 0, 0, 'a', 0, 0, 0, 86, 0, 0};               // codes a to c, labels at 86
  file += std::string{4, 8, 12} + std::string{0, 91} + std::string(32, '\0');  // entry at 91, from the start
  // The zero byte is added apart because a literal would end at it.
  file += "\x01\x86\x89\x80\x84" + std::string(1, '\0') + "\x8D\x10";
  return file;
}

FwxLexiconPtr read(const std::string& text) {
  std::istringstream file(text);
  return fwx_lexicon_read(file);
}

// A word counts only if each letter has a step and the last one may end a word. So "a" fails at
// the end, "abc" on its way, and the empty word because the start isn't an end.
bool has_word(const FWX_LEXICON& lexicon, std::string_view word) {
  FWX_LEXICON_CURSOR cursor = fwx_lexicon_start(lexicon);
  for (const char letter : word) {
    // The cast keeps letters above 0x7F from becoming negative.
    if (!fwx_lexicon_step(cursor, static_cast<uint8_t>(letter))) return false;
  }
  return fwx_lexicon_final(cursor);
}

TEST(Lexicon, KnowsItsWords) {
  const FwxLexiconPtr lexicon = read(two_words());
  ASSERT_TRUE(lexicon);
  EXPECT_TRUE(has_word(*lexicon, "ab"));
  EXPECT_TRUE(has_word(*lexicon, "c"));
  for (const char* word : {"", "a", "b", "abc", "cb", "ad", "A"}) EXPECT_FALSE(has_word(*lexicon, word)) << word;
  // The word c is expected ahead of ab, which isn't the order of the alphabet.
  EXPECT_EQ(fwx_lexicon_words(*lexicon, "cba"), (std::vector<std::string>{"c", "ab"}));
}

TEST(Lexicon, FindsLettersBehindASkipLabel) {
  std::string file = two_words();
  // The data are the last 8 bytes, from 123 on. They grow to 16, so the size at 71 has to change
  // with them, and so does the reference at 73.
  const std::size_t data = file.size() - 8;
  file[35] = 0x40;
  file[71] = 16;
  file[73] = 8;
  file.resize(data + 16);
  const std::string words = "\x01\xC0" + std::string(4, '\0') + "\x85\x10\x80\x84" + std::string(4, '\0') + "\x8D\x10";
  file.replace(data, words.size(), words);
  const FwxLexiconPtr lexicon = read(file);
  ASSERT_TRUE(lexicon);
  EXPECT_TRUE(has_word(*lexicon, "a"));
  EXPECT_TRUE(has_word(*lexicon, "c"));
  EXPECT_FALSE(has_word(*lexicon, "b"));
}

TEST(Lexicon, RefusesWhatDoesntHoldTogether) {
  const std::string whole = two_words();
  EXPECT_FALSE(read(whole.substr(0, whole.size() - 1)));
  EXPECT_FALSE(read(whole.substr(0, 60)));
  std::string too_long = whole;
  too_long[69] = 2;
  EXPECT_FALSE(read(too_long)) << "more pages than jumps can reach";
  std::string ring = whole;
  ring[73] = 7;  // the reference refers to itself
  const FwxLexiconPtr lexicon = read(ring);
  // Such a file is still accepted; it is the walk that has to come to an end and answer no.
  ASSERT_TRUE(lexicon);
  EXPECT_FALSE(has_word(*lexicon, "c"));
}

}  // namespace
}  // namespace tevk
