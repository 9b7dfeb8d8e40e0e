/*
 * Packs newline-ended word lists with pack_words() and reads them back through WordReader. The
 * round trip must lose nothing, a list that was never packed must be readable too, and a packed
 * list that is cut short must still yield its beginning.
 */
#include "host/text/packed_words.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

std::string unpack_words(std::string_view file) {
  std::string lines;
  for (WordReader reader(file); reader.read();) lines += std::string(reader.word()) + "\n";
  return lines;
}

TEST(PackedWords, AreTheSameWhenUnpacked) {
  const std::string long_word(40, 'x');
  for (const std::string& lines :
       {std::string(), std::string("a\n"), std::string("Übung\nüben\nüber\nüberall\nüber\nz\n"),
        long_word + "\n" + long_word + "y\n" + long_word + "\n"})
    EXPECT_EQ(unpack_words(pack_words(lines)), lines);
}

TEST(PackedWords, TakeAPlainListAsItIs) { EXPECT_EQ(unpack_words("one\r\n\ntwo"), "one\ntwo\n"); }

TEST(PackedWords, EndWhereAListIsDamaged) {
  std::string lines;
  for (int i = 10000; i < 30000; ++i) lines += std::to_string(i * 7919) + "\n";
  const std::string packed = pack_words(lines);
  EXPECT_LT(packed.size(), lines.size() / 2);
  const std::string rest = unpack_words(packed.substr(0, packed.size() / 2));
  EXPECT_GT(rest.size(), lines.size() / 4);
  // The last word before the cut may be wrong, so it is left out: the search starts at size() - 2,
  // ahead of the final newline, and finds the newline before that word.
  EXPECT_TRUE(lines.starts_with(rest.substr(0, rest.rfind('\n', rest.size() - 2))));
}

}  // namespace
}  // namespace tevk
