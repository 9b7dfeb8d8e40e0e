/*
 * Gives each word its turn through a callback, spread over several threads where possible. Words
 * that overlap form a stretch, which one thread works through in order. Stretches with even
 * numbers go first and those with odd ones after them, so neighbours never run together and the
 * order doesn't depend on the number of threads. Before that, the outlines of the words are taken
 * out of their regions, and they return when the function ends, also by an exception.
 */
#include "engine/face/read/word_turns.h"

#include <list>
#include <unordered_set>
#include <vector>

#include "engine/csel/csel_state.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/classifier_set.h"
#include "engine/run/run_state.h"
#include "host/base/log.h"
#include "host/base/settings.h"
#include "host/base/task.h"

namespace tevk {
namespace {

/// Who watches the engine sees one word after the other.
bool is_watched() { return log_is_on() || setting_text("debug_folder"); }

int wanted_members() { return is_watched() || !classifier_set_takes_threads() ? 1 : 1 + free_processors(); }

/// Keeps the outlines of a word apart from the others of its region, so that they can be cut without a look at these.
class OutlinesApart {
 public:
  explicit OutlinesApart(const WordTurn& turn) : region_(*turn.region) {
    for (CHAR_GROUP* group : word_groups(*turn.word, region_)) {
      for (POLY_STEP* outline : group->outlines) {
        // Skips outlines that hang elsewhere, such as those an overlapping word before this one
        // has taken.
        if (outline->parent != &region_) continue;
        region_.children.remove(outline);
        apart_.add_child(outline);
      }
    }
  }
  ~OutlinesApart() { region_.adopt_children(apart_.children); }
  OutlinesApart(const OutlinesApart&) = delete;
  OutlinesApart& operator=(const OutlinesApart&) = delete;

 private:
  POLY_REGN& region_;
  POLY_REGN apart_;
};

/// Where words begin that overlap none before them, and the end.
std::vector<int> starts_of_stretches(std::span<const WordTurn> words) {
  std::vector<int> starts;
  std::unordered_set<const WORD_GRAPH_NODE*> covered;
  const int count = static_cast<int>(words.size());
  for (int i = 0; i < count; ++i) {
    const auto& [word, region] = words[i];
    if (!covered.contains(word->start)) starts.push_back(i);
    for (const WORD_GRAPH_NODE* node = word->start; node && node != word->target;) {
      covered.insert(node);
      node = region->graph_nodes.next_of(node);
    }
  }
  starts.push_back(count);
  return starts;
}

}  // namespace

void run_word_turns(std::span<const WordTurn> words, const std::function<void(int index)>& turn) {
  // A list, as its elements can be neither copied nor moved. It is filled before any thread
  // starts, because this changes the regions they share.
  std::list<OutlinesApart> outlines;
  for (const WordTurn& word : words) outlines.emplace_back(word);
  const std::vector<int> starts = starts_of_stretches(words);
  const int count = static_cast<int>(starts.size()) - 1;
  // With two stretches or fewer, each pass has at most one, and more threads would idle.
  const int members = count > 2 ? wanted_members() : 1;
  PageRecords& own_records = page_records();
  for (const int first : {0, 1}) {
    // Five stretches make three tasks for 0, 2 and 4, then two for 1 and 3.
    run_on_members(members, (count + 1 - first) / 2, [&](int i, int member) {
      const PageInWork records(own_records.of_member(member));
      const int stretch = first + 2 * i;
      for (int word = starts[stretch]; word < starts[stretch + 1]; ++word) {
        end_if_cancelled();
        const CselStateAside state;
        turn(word);
      }
    });
  }
}

}  // namespace tevk
