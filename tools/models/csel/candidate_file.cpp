/*
 * Writes a file of one block that tells, for each value of each tuple, which codes may be meant.
 * The samples are first counted by class and value; then each code gets a bit wherever its class
 * shows the value often enough. A code that stands in several classes is listed once for each.
 */
#include <array>

#include "tools/models/csel/csel_block.h"
#include "tools/models/csel/language_files.h"

namespace tevk {
namespace {

// Of 5000 letters, 5 with a value are too few and 6 are enough. In a class of fewer than 1000 a
// single one will do, and a class without letters gets no bits.
constexpr int kRare = 1000;  // a class is left out where no more than one in so many of its letters fall

using ValueCounts = std::array<std::array<int, kTupleValues>, kTupleCount>;

struct SeenValues {
  ValueCounts counts{};
  int letters = 0;
};

std::vector<SeenValues> count_values(std::span<const ClassedSample> letters, std::size_t class_count) {
  std::vector<SeenValues> seen(class_count);
  for (const auto& [sample, shape_class] : letters) {
    // The class number is used as an index unchecked, so it must be below class_count.
    SeenValues& of_class = seen[shape_class];
    ++of_class.letters;
    for (int i = 0; i < kTupleCount; ++i) ++of_class.counts[i][sample->tuple_values[i]];
  }
  return seen;
}

}  // namespace

void write_candidate_file(const std::filesystem::path& path, std::span<const ClassedSample> letters,
                          std::span<const LearnedClass> classes) {
  const std::vector<SeenValues> seen = count_values(letters, classes.size());
  std::vector<uint16_t> codes;
  std::vector<const SeenValues*> seen_of_code;
  for (std::size_t i = 0; i < classes.size(); ++i)
    for (const uint16_t code : classes[i]) {
      codes.push_back(code);
      // The pointers hold because the list of seen values doesn't change any more.
      seen_of_code.push_back(&seen[i]);
    }

  CSEL_CANDIDATE_HEADER header;
  header.code_count = static_cast<int16_t>(codes.size());
  // Rounded up to whole units: 33 codes take 5 bytes or 2 words.
  header.mask_bytes = static_cast<int16_t>((codes.size() + 7) / 8);
  header.mask_words = static_cast<int16_t>((codes.size() + 31) / 32);
  // Room for the header comes first, since the offsets of the lists count from the start of the
  // block. It is filled in last, when they are known.
  CselBlock block = CselBlock::with_room(sizeof header);
  header.codes = block.add(codes);
  for (int tuple = 0; tuple < kTupleCount; ++tuple) {
    std::vector<uint32_t> masks(kTupleValues * header.mask_words);
    // Each value has a row of mask_words words. With 2 words to a row, code 33 under value 2 is
    // bit 1 of word 2 * 2 + 1 = 5.
    for (int value = 0; value < kTupleValues; ++value)
      for (std::size_t i = 0; i < codes.size(); ++i)
        if (kRare * seen_of_code[i]->counts[tuple][value] > seen_of_code[i]->letters)
          masks[value * header.mask_words + i / 32] |= 1u << i % 32;
    header.tuples[tuple] = block.add(masks);
  }
  block.set_header(header);
  write_csel_file(path, {&block, 1});
}

}  // namespace tevk
