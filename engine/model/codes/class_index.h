#pragma once
// Small dense numbers for the character classes of a page or a model. A class is the code string of a choice.
#include <array>
#include <cstdint>
#include <deque>
#include <string_view>
#include <vector>

#include "engine/model/groups/choice.h"

namespace tevk {

class BIT_SERIAL;

/// A class as it is filed by the low byte of its first code.
struct FiledClass {
  int32_t id;
  char16_t first_code;
  uint8_t code_count;
};

/// Numbers classes from 0 in the order in which they were added. A new index has no room for any.
class CLASSIND {
 public:
  static constexpr std::size_t kCommonLetters = 0x180;

  CLASSIND() { letter_ids.fill(-1); }
  int count() const { return static_cast<int>(classes.size()); }

  int capacity = 0;
  std::deque<CHOICE> classes;  // by id, never moved; a class in use has the source SYSTEM and its id in `t`
  std::array<std::vector<FiledClass>, 256> buckets;
  std::array<int32_t, kCommonLetters> letter_ids;  // of classes that are one common letter; -1 for none
};

void classind_clear(CLASSIND& index);
/// Makes room for at least 256 classes; those that were there go.
void classind_alloc(CLASSIND& index, int capacity);
/// The class's id; -1 when there is none.
int classind_find(const CLASSIND& index, std::u16string_view codes);
/// The class's id; -1 when it is new and the index is full.
int classind_find_or_add_char(CLASSIND& index, char16_t code);
int classind_find_or_add_choice(CLASSIND& index, const CHOICE& choice);
/// Null for an id that isn't in use.
const CHOICE* classind_entry(const CLASSIND& index, int id);

void classind_write(const CLASSIND& index, BIT_SERIAL& file);
/// False, and an empty index, when the file ends too early.
bool classind_read(CLASSIND& index, BIT_SERIAL& file);

}  // namespace tevk
