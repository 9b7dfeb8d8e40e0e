#include "engine/model/page_records.h"

#include <utility>

namespace tevk {
namespace {

// Asked for with every choice: the model spares a call each time.
[[gnu::tls_model("initial-exec")]] thread_local PageRecords* records_in_work = nullptr;

}  // namespace

PageInWork::PageInWork(PageRecords& records) : before_(std::exchange(records_in_work, &records)) {}
PageInWork::~PageInWork() { records_in_work = before_; }

PageRecords& page_records() {
  if (records_in_work) return *records_in_work;
  static thread_local PageRecords own;
  return own;
}

}  // namespace tevk
