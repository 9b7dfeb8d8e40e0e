/*
 * Keeps classes in a deque by id and files a short record of each under the low byte of its first
 * code, so that a lookup goes through one bucket. Classes of one common letter are found without
 * it, through letter_ids. A new index takes classes only after classind_alloc or classind_read.
 * The file holds no ids: reading adds the classes in the order in which they were written and so
 * numbers them from 0 again.
 */
#include "engine/model/codes/class_index.h"

#include <algorithm>

#include "host/base/bit_serial.h"

namespace tevk {
namespace {

constexpr int kLeastCapacity = 256;

// The stored form
constexpr int kCountBits = 20;
constexpr int kCodeCountBits = 4;
constexpr int kCodeBits = 16;

std::size_t bucket_number(std::u16string_view codes) { return codes.empty() ? 0 : codes[0] & 0xFF; }

bool is_common_letter(std::u16string_view codes) { return codes.size() == 1 && codes[0] < CLASSIND::kCommonLetters; }

int find_filed(const CLASSIND& index, std::u16string_view codes) {
  for (const FiledClass& filed : index.buckets[bucket_number(codes)]) {
    if (filed.code_count != codes.size() || (!codes.empty() && filed.first_code != codes[0])) continue;
    // Up to one code, the record has already settled the match; a longer text must be compared in
    // full.
    if (codes.size() <= 1 || choice_codes(index.classes[filed.id]) == codes) return filed.id;
  }
  return -1;
}

void note_common_letter(CLASSIND& index, std::u16string_view codes) {
  if (is_common_letter(codes)) index.letter_ids[codes[0]] = find_filed(index, codes);
}

/// Gives the codes to an id in use and files it.
void assign(CLASSIND& index, int id, std::u16string_view codes) {
  CHOICE& entry = index.classes[id];
  choice_set_codes(entry, codes);
  entry.source = CHOICE_SOURCE::SYSTEM;
  entry.t = static_cast<int16_t>(id);
  index.buckets[bucket_number(codes)].push_back({id, entry.codes[0], static_cast<uint8_t>(codes.size())});
  // This must follow the filing, because it looks the id up in the bucket.
  note_common_letter(index, codes);
}

// A full index still finds the classes it has. The new id is the count before the entry is added,
// so ids have no gaps.
int find_or_add(CLASSIND& index, std::u16string_view codes) {
  int id = classind_find(index, codes);
  if (id >= 0 || index.count() >= index.capacity) return id;
  id = index.count();
  index.classes.emplace_back();
  assign(index, id, codes);
  return id;
}

}  // namespace

void classind_clear(CLASSIND& index) { index = {}; }

void classind_alloc(CLASSIND& index, int capacity) {
  classind_clear(index);
  index.capacity = std::max(capacity, kLeastCapacity);
}

int classind_find(const CLASSIND& index, std::u16string_view codes) {
  return is_common_letter(codes) ? index.letter_ids[codes[0]] : find_filed(index, codes);
}

int classind_find_or_add_char(CLASSIND& index, char16_t code) { return find_or_add(index, {&code, 1}); }
int classind_find_or_add_choice(CLASSIND& index, const CHOICE& choice) {
  return find_or_add(index, choice_codes(choice));
}

// The pointer holds while classes are added, until the index is cleared, allocated again or read.
const CHOICE* classind_entry(const CLASSIND& index, int id) {
  return id >= 0 && id < index.count() ? &index.classes[id] : nullptr;
}

// After 40 bits for capacity and count, a class of two codes takes 4 + 2 * 16 = 36 bits.
void classind_write(const CLASSIND& index, BIT_SERIAL& file) {
  file.write_bits(index.capacity, kCountBits);
  file.write_bits(index.count(), kCountBits);
  for (const CHOICE& entry : index.classes) {
    file.write_bits(entry.code_count, kCodeCountBits);
    for (char16_t code : choice_codes(entry)) file.write_bits(code, kCodeBits);
  }
}

bool classind_read(CLASSIND& index, BIT_SERIAL& file) {
  classind_alloc(index, static_cast<int>(file.read_bits(kCountBits)));
  const int count = static_cast<int>(file.read_bits(kCountBits));
  for (int i = 0; i < count && !file.short_read(); ++i) {
    std::array<char16_t, kMaxChoiceCodes> codes;
    const int code_count = static_cast<int>(file.read_bits(kCodeCountBits));
    for (int k = 0; k < code_count; ++k) codes[k] = static_cast<char16_t>(file.read_bits(kCodeBits));
    find_or_add(index, {codes.data(), static_cast<std::size_t>(code_count)});
  }
  // Clearing also sets the capacity to 0, so after a failed read the index takes no class until it
  // is allocated again.
  if (file.short_read()) classind_clear(index);
  return !file.short_read();
}

}  // namespace tevk
