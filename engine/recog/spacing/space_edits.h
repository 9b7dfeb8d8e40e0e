#pragma once
// Changes to the spaces of a region whose words have been read. The words that were chosen stay until `finish`.
#include <source_location>
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"

namespace tevk {

class SPACE_EDITS {
 public:
  explicit SPACE_EDITS(POLY_REGN& region) : region_(region) {}

  POLY_REGN& region() const { return region_; }

  /// Null where the next character follows at once.
  static CHAR_GROUP* space_behind(const CHAR_RESULT& cell);

  /// Puts a space between two neighbours; null when they aren't.
  CHAR_GROUP* insert(BreakKind kind, const CHAR_RESULT& left, const CHAR_RESULT& right);
  /// A space that isn't real may also be read as none.
  void set_kind(BreakKind kind, CHAR_GROUP& space);
  /// Puts a real space between two neighbours, or makes theirs one; null when they aren't.
  CHAR_GROUP* make_real(const CHAR_RESULT& left, const CHAR_RESULT& right);
  /// Joins the words that the space parts.
  void remove(CHAR_GROUP& space);

  /// Makes the words anew that have changed; they have no readings yet. Whether there were any.
  bool finish();

 private:
  WORD_GRAPH_NODE* node_around(const CHAR_GROUP& group) const;
  WORD_GRAPH_NODE* node_ending_at(const CHAR_GROUP& space) const;
  void free_removed();
  void rebuild_words();
  void relink_lines();

  POLY_REGN& region_;
  bool changed_ = false;
  std::vector<WORD_GRAPH_NODE*> changed_nodes_;
  // The chosen words may still stand on these.
  std::vector<WORD_GRAPH_NODE*> removed_nodes_;
  std::vector<CHAR_GROUP*> removed_spaces_;
};

/// Tells the log that a gap was judged, when `spacing_debug` is set.
void log_judged_gap(int place = static_cast<int>(std::source_location::current().line()));

}  // namespace tevk
