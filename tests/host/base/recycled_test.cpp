/*
 * Checks that objects which take their memory from a recycling base class don't overlap and can
 * outlive the thread that made them. Records fill themselves with one number, so a foreign write
 * shows as a difference between the first and last element.
 */
#include "host/base/recycled.h"

#include <gtest/gtest.h>

#include <array>
#include <memory>
#include <thread>
#include <vector>

namespace tevk {
namespace {

struct Record : Recycled<Record> {
  explicit Record(int number) { numbers.fill(number); }
  virtual ~Record() = default;
  bool holds(int number) const { return numbers.front() == number && numbers.back() == number; }

  std::array<int, 30> numbers;
};
struct LargerRecord : Record {
  using Record::Record;
  std::array<int, 30> more{};
};

TEST(RecycledTest, RecordsThatComeAndGoNeverShareMemory) {
  std::vector<std::unique_ptr<Record>> records(64);
  for (int i = 0; i < 2000; ++i) {
    // 37 and 64 have no common factor, so the places are visited in a scattered order without
    // leaving one out.
    std::unique_ptr<Record>& place = records[i * 37 % records.size()];
    if (i % 3 == 0) {
      place = std::make_unique<LargerRecord>(i);
      // A larger record in a block meant for the smaller size would write -1 into its neighbour.
      static_cast<LargerRecord&>(*place).more.fill(-1);
    } else {
      place = std::make_unique<Record>(i);
    }
    if (i % 5 == 0) records[i % records.size()].reset();
  }
  for (const auto& record : records) EXPECT_TRUE(!record || record->holds(record->numbers.front()));
}

TEST(RecycledTest, RecordsOutliveTheThreadThatMadeThem) {
  std::unique_ptr<Record> record;
  std::thread([&record] {
    // This record is freed on the thread before the next is made, so its memory may be used again.
    std::make_unique<Record>(1).reset();
    record = std::make_unique<Record>(2);
  }).join();
  EXPECT_TRUE(record->holds(2));
}

}  // namespace
}  // namespace tevk
