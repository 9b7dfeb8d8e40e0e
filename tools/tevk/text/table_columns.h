#pragma once
// Tables without rules come as a zone for each column.
#include <span>
#include <vector>

#include "host/page/page_line.h"
#include "tools/tevk/text/printed_line.h"

namespace tevk {

class TableFinder {
 public:
  TableFinder(std::span<const PrintedLine> lines, std::span<const RLINE> rules);

  /// Takes the first zone out, and those further on that are columns of one table with it. Between rules, cells with
  /// words stay apart. A zone that is a table comes alone.
  std::vector<PrintedZone> take_table(std::vector<PrintedZone>& zones) const;

 private:
  struct SharedRows;

  bool has_text_between(const PrintedLine& a, const PrintedLine& b) const;
  bool is_rule_between(int left, int right, PrintedZone a, PrintedZone b) const;
  bool are_columns(PrintedZone a, PrintedZone b, int least_rows) const;
  bool ends_row(const PrintedLine& number, std::span<const PrintedZone> table) const;

  std::vector<const PrintedLine*> lines_;  // by their baselines
  std::span<const RLINE> rules_;
};

}  // namespace tevk
