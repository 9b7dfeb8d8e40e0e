/*
 * Checks that a CLASSIND numbers classes from 0 as they are added, finds them again by their codes
 * and survives being written and read. classind_alloc must come before the first class, since a
 * fresh index answers -1.
 */
#include "engine/model/codes/class_index.h"

#include <gtest/gtest.h>

#include "host/base/bit_serial.h"

namespace tevk {
namespace {

CHOICE class_of(std::u16string_view codes) { return choice_init_codes(CHOICE_SOURCE::CSEL, 0, codes); }

TEST(ClassIndex, NumbersClassesInOrderOfAppearance) {
  CLASSIND index;
  EXPECT_EQ(classind_find_or_add_char(index, u'a'), -1);
  classind_alloc(index, 10);
  // A request for 10 is raised to 256; the larger ones below, such as 300, are kept exactly.
  EXPECT_EQ(index.capacity, 256);

  EXPECT_EQ(classind_find_or_add_char(index, u'A'), 0);
  EXPECT_EQ(classind_find_or_add_char(index, u'\u0141'), 1);  // shares its low byte
  EXPECT_EQ(classind_find_or_add_choice(index, class_of(u"Ab")), 2);
  EXPECT_EQ(classind_find_or_add_choice(index, class_of(u"A")), 0);
  // The empty text is a class like others and gets a number.
  EXPECT_EQ(classind_find_or_add_choice(index, class_of(u"")), 3);
  EXPECT_EQ(classind_find(index, u"Ab"), 2);
  EXPECT_EQ(classind_find(index, u"b"), -1);
  EXPECT_EQ(choice_text(*classind_entry(index, 2)), u"Ab");
  EXPECT_EQ(classind_entry(index, 4), nullptr);
  EXPECT_EQ(classind_entry(index, -1), nullptr);
}

TEST(ClassIndex, RefusesNewClassesWhenFull) {
  CLASSIND index;
  classind_alloc(index, 300);
  // Codes 100 to 399 fill the 300 places. After that a new code is refused, but known ones are
  // still found.
  for (char16_t code = 100; code < 400; ++code) EXPECT_EQ(classind_find_or_add_char(index, code), code - 100);
  EXPECT_EQ(classind_find_or_add_char(index, 400), -1);
  EXPECT_EQ(classind_find_or_add_char(index, 399), 299);
}

TEST(ClassIndex, ComesBackFromAFile) {
  CLASSIND index;
  classind_alloc(index, 600);
  for (std::u16string_view codes : {u"a", u"b", u"fi"}) classind_find_or_add_choice(index, class_of(codes));
  BIT_SERIAL file;
  file.create();
  classind_write(index, file);
  const std::vector<uint8_t> bytes = file.take_written();
  // 116 bits are rounded up to 15 whole bytes.
  EXPECT_EQ(bytes.size(), (116u + 7) / 8);

  BIT_SERIAL reader;
  reader.open_array(bytes);
  CLASSIND loaded;
  EXPECT_TRUE(classind_read(loaded, reader));
  EXPECT_EQ(loaded.capacity, 600);
  EXPECT_EQ(loaded.count(), 3);
  EXPECT_EQ(classind_find(loaded, u"fi"), 2);

  // Each cut from 0 to 14 bytes must fail and leave the index empty, even though it held three
  // classes before the first of them.
  for (std::size_t length = 0; length < bytes.size(); ++length) {
    reader.open_array(std::span(bytes).first(length));
    EXPECT_FALSE(classind_read(loaded, reader)) << length;
    EXPECT_EQ(loaded.count(), 0);
  }
}

}  // namespace
}  // namespace tevk
