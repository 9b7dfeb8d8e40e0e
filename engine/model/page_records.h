#pragma once
// The groups, results and choices of a page. Words, arcs and cells point to them from everywhere, so a record that is
// freed only goes out of use; all storage is given back at once, when the page's data go.
#include <list>
#include <mutex>

#include "engine/model/groups/cell_images.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "engine/model/item_pool.h"

namespace tevk {

class PageRecords {
 public:
  ~PageRecords();
  /// For each thread that works on the page; 0 is the one whose records these are.
  PageRecords& of_member(int member);

  RecordPool<CHAR_GROUP> groups;  // go last: results still look at theirs
  RecordPool<CHAR_RESULT> results;
  RecordPool<CHOICE> choices;
  CellImages cell_images;
  bool all_go = false;  // the page's data are being freed: lists leave their groups to this

 private:
  std::list<PageRecords> of_helpers_;
  std::mutex helpers_come_;
};

/// Makes this thread take new records from a page until the end of the scope. The page's trees must go before its
/// records do.
class PageInWork {
 public:
  explicit PageInWork(PageRecords& records);
  ~PageInWork();
  PageInWork(const PageInWork&) = delete;
  PageInWork& operator=(const PageInWork&) = delete;

 private:
  PageRecords* before_;
};

/// The records of the page in work. Without one they belong to the thread and live as long as it does.
PageRecords& page_records();

}  // namespace tevk
