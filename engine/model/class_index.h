#pragma once
// Small dense numbers for the character classes of a page or a model. A class is the code string of a choice.
#include <array>
#include <cstdint>
#include <vector>

#include "engine/model/choice.h"

namespace tevk {

class BIT_SERIAL;

class CLASSIND {
 public:
  int count() const { return count_; }
  int capacity() const { return static_cast<int>(classes_.size()); }

 private:
  friend void classind_clear(CLASSIND& index);
  friend void classind_alloc(CLASSIND& index, int capacity);
  friend int classind_find_or_add_char(CLASSIND& index, char16_t code);
  friend int classind_find_or_add_choice(CLASSIND& index, const CHOICE& choice);
  friend int classind_add_with_id(CLASSIND& index, int id, const CHOICE& choice);
  friend const CHOICE* classind_entry(const CLASSIND& index, int id);

  std::vector<CHOICE> classes_;                    // by id; a class in use has the source SYSTEM and its id in t
  std::array<std::vector<int32_t>, 256> buckets_;  // ids by the low byte of the first code
  int count_ = 0;
};

void classind_clear(CLASSIND& index);
/// Makes room for at least 256 classes; an index without room refuses every class.
void classind_alloc(CLASSIND& index, int capacity);
/// The class's id; -1 when it is new and the index is full.
int classind_find_or_add_char(CLASSIND& index, char16_t code);
int classind_find_or_add_choice(CLASSIND& index, const CHOICE& choice);
/// Gives a class a fixed id; -1 when there is no room for it.
int classind_add_with_id(CLASSIND& index, int id, const CHOICE& choice);
/// Null for an id that isn't in use.
const CHOICE* classind_entry(const CLASSIND& index, int id);

// 0, or -1 on failure.
int classind_write(const CLASSIND& index, BIT_SERIAL& file);
int classind_read(CLASSIND& index, BIT_SERIAL& file);
int classind_skip(BIT_SERIAL& file);

}  // namespace tevk
