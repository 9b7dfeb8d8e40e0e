#include "engine/model/page_records.h"

#include <iterator>
#include <utility>

namespace tevk {
namespace {

// Asked for with every choice: the model spares a call each time.
[[gnu::tls_model("initial-exec")]] thread_local PageRecords* records_in_work = nullptr;

}  // namespace

PageRecords::~PageRecords() {
  // They look at groups of each other.
  results.clear();
  for (PageRecords& helper : of_helpers_) helper.results.clear();
}

PageRecords& PageRecords::of_member(int member) {
  if (member == 0) return *this;
  const std::lock_guard lock(helpers_come_);
  while (std::ssize(of_helpers_) < member) of_helpers_.emplace_back();
  return *std::next(of_helpers_.begin(), member - 1);
}

PageInWork::PageInWork(PageRecords& records) : before_(std::exchange(records_in_work, &records)) {}
PageInWork::~PageInWork() { records_in_work = before_; }

PageRecords& page_records() {
  if (records_in_work) return *records_in_work;
  static thread_local PageRecords own;
  return own;
}

}  // namespace tevk
