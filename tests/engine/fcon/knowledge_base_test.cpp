/*
 * Builds knowledge base files in memory and checks which entries KNOWLEDGE_BASE takes from good
 * and damaged ones. record lays out a head and its entries, and the tests append more bytes to a
 * good record. add tells whether the whole file was sound, and entries shows what was kept either
 * way.
 */
#include "engine/fcon/bold/knowledge_base.h"

#include <gtest/gtest.h>

#include <cstring>

namespace tevk {
namespace {

/// A record whose entries have widths from 1 on.
std::vector<uint8_t> record(std::string_view tag, int16_t code, int16_t entries) {
  // A negative count goes into the head as it is, but mustn't make the vector smaller than that
  // head.
  std::vector<uint8_t> bytes(sizeof(KnbHead) + std::max<int>(entries, 0) * sizeof(KnbEntry));
  KnbHead head{.tag = {}, .code = code, .entries = entries};
  tag.copy(head.tag, sizeof head.tag);
  std::memcpy(bytes.data(), &head, sizeof head);
  // The width is the first byte of an entry; the others stay 0.
  for (int i = 0; i < entries; ++i) bytes[sizeof head + i * sizeof(KnbEntry)] = static_cast<uint8_t>(i + 1);
  return bytes;
}

TEST(KnowledgeBase, KeepsWhatStandsBeforeADamage) {
  const std::vector<uint8_t> good = record("sebe", 'a', 3);
  const struct {
    const char* what;
    std::vector<uint8_t> rest;
    bool is_good;
    std::size_t entries = 3;
  } cases[] = {
      {"nothing more", {}, true},
      {"more of the same", record("sebe", 'a', 2), true, 5},
      {"another character", record("sebe", 'b', 2), true},
      {"a character that isn't compared", record("sebe", ',', 2), true},
      {"no character at all", record("sebe", -7, 2), true},
      {"an unknown kind of face", record("wide", 'a', 2), false},
      {"a negative number", record("sebe", 'a', -1), false},
  };
  for (const auto& c : cases) {
    std::vector<uint8_t> file = good;
    file.insert(file.end(), c.rest.begin(), c.rest.end());
    KNOWLEDGE_BASE samples;
    EXPECT_EQ(samples.add(file), c.is_good) << c.what;
    EXPECT_EQ(samples.entries(kSerifFace + kBoldFace, 'a').size(), c.entries) << c.what;
  }
  std::vector<uint8_t> file = good;
  file.insert(file.end(), good.begin(), good.end());
  for (std::size_t size = good.size() + 4; size < file.size(); ++size) {
    KNOWLEDGE_BASE samples;
    EXPECT_FALSE(samples.add(std::span(file).first(size)));
    // The last entry of the good record is 3 wide. Had whole entries of the cut record been kept,
    // one with width 1 or 2 could be last.
    EXPECT_EQ(samples.entries(kSerifFace + kBoldFace, 'a').back().width, 3);
  }
}

}  // namespace
}  // namespace tevk
