#include "engine/face/read/word_iterations.h"

#include <algorithm>
#include <array>
#include <limits>
#include <span>
#include <string>
#include <vector>

#include "engine/face/read/word_turns.h"
#include "engine/face/viewer/word_view.h"
#include "engine/model/codes/page_languages.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/language_setup.h"
#include "engine/recog/words/word_actions.h"
#include "engine/recog/words/word_costs.h"
#include "engine/recog/words/word_done.h"
#include "engine/recog/words/word_loop.h"
#include "engine/recog/words/word_walks.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

INT_THRESHOLD language_settling_iteration{4};  // from which the page decides for its regions
INT_THRESHOLD language_least_words{10};        // more finished words than this have to agree on a region's language,
FLOAT_THRESHOLD language_majority{10.0f};      // and more than this times as many as on the next one

/// Words that have their turns before anything is learnt from them: many share out the work well, few help each other.
constexpr std::ptrdiff_t kMostAtOnce = 128;

/// Counts how many words are in which language.
class LanguageVote {
 public:
  void add(int language, int weight) {
    if (language >= 0 && language < kLanguageCount) votes_[language] += weight;
  }
  bool has_votes() const {
    return std::ranges::any_of(votes_, [](int count) { return count > 0; });
  }
  int winner() const { return static_cast<int>(std::ranges::max_element(votes_) - votes_.begin()); }
  /// The language that is clearly the region's, else `kLanguageUnset`.
  int clear_winner() const {
    const int language = winner();
    std::array<int, kLanguageCount> others = votes_;
    others[language] = 0;
    const int next = std::ranges::max(others);
    const bool is_clear = votes_[language] > language_least_words && votes_[language] > language_majority * next;
    return is_clear ? language : kLanguageUnset;
  }

 private:
  std::array<int, kLanguageCount> votes_{};
};

/// What became of a word in its turn.
enum class TurnResult : uint8_t { done, open, stuck };

/// A word's turn in the loop.
TurnResult take_turn(WORD_ARC& word, POLY_REGN& region) {
  constexpr int kNone = std::numeric_limits<int>::min();
  const auto total = [&word] { return word.words.empty() ? kNone : word_choice_total(*word.words.front()); };
  const int before = total();
  const int level = word.state.level;
  const bool first_phase = word.state.phase == 1;
  if (!word.flags.has(ArcFlag::fixed)) Recognize_word(word, region, first_phase);
  debug_show_word(word, region);
  if (word.flags.has(ArcFlag::done)) return TurnResult::done;
  const bool is_improved = total() > before || (word.state.level > level && word.state.phase != kGivenUp);
  return is_improved || first_phase ? TurnResult::open : TurnResult::stuck;
}

class WordIterations {
 public:
  WordIterations(const ISLIST<POLY_REGN>& regions, int most_sweeps)
      : regions_(regions), word_count_(page_word_count(regions)), most_sweeps_(most_sweeps) {}

  /// Gives every open word a turn; whether another sweep is wanted.
  bool sweep();

 private:
  void announce() const;
  std::vector<WordTurn> find_open_words();
  void recognize(std::span<const WordTurn> words);
  void report(int words) const;
  bool is_noise() const;
  int increment() const;
  void settle_language(POLY_REGN& region, const LanguageVote& vote);
  void settle_languages_by_page();

  const ISLIST<POLY_REGN>& regions_;
  int word_count_;
  int most_sweeps_;
  int iteration_ = 0;
  int start_ = 40;  // percent at which the sweep starts

  // Of the sweep
  int words_ = 0;
  int open_words_ = 0;
  bool is_worth_another_ = false;
  std::vector<LanguageVote> votes_;  // of the regions
  LanguageVote page_vote_;
  bool has_undecided_region_ = false;
};

void WordIterations::announce() const {
  const std::string finished = "Iteration" + std::to_string(iteration_ - 1);
  const std::string next = "Iteration" + std::to_string(iteration_);
  announce_step(2, finished.c_str(), next.c_str());
}

/// Percents that the sweep takes; late ones go unnoticed.
int WordIterations::increment() const {
  constexpr std::array kIncrements = {10, 6, 3, 2, 1, 1, 1, 1};
  return iteration_ < static_cast<int>(kIncrements.size()) ? kIncrements[iteration_] : 0;
}

void WordIterations::report(int words) const {
  const int percent = start_ + increment() * words / word_count_;
  if (percent > progress()) report_progress(percent);
}

/// The words that aren't done, in the order of the text. Those that are vote for the language of their region.
std::vector<WordTurn> WordIterations::find_open_words() {
  std::vector<WordTurn> open;
  for (POLY_REGN* region : regions_) {
    LanguageVote& vote = votes_.emplace_back();
    for_current_words(*region, [&](WORD_ARC& word) {
      ++words_;
      if (!word.flags.has(ArcFlag::done)) {
        open.push_back({&word, region});
      } else if (!word.words.empty()) {
        vote.add(word.words.front()->language, 1);
      }
    });
  }
  return open;
}

/// Gives each of the words a turn, then learns from those that are done.
void WordIterations::recognize(std::span<const WordTurn> words) {
  set_recognition_language(words.front().region->language);
  std::vector<TurnResult> results(words.size());
  run_word_turns(words, [&](int i) { results[i] = take_turn(*words[i].word, *words[i].region); });
  for (std::size_t i = 0; i < words.size(); ++i) {
    open_words_ += results[i] != TurnResult::done;
    is_worth_another_ |= results[i] != TurnResult::stuck;
    if (results[i] == TurnResult::done) learn_from_done_word(*words[i].word, *words[i].region);
  }
}

/// Thousands of words that stay open are specks or a pattern: further sweeps would cut and join them in vain.
bool WordIterations::is_noise() const {
  constexpr int kManyWords = 2000;
  constexpr double kMostOpen = 0.94;
  return words_ > kManyWords && open_words_ > kMostOpen * words_;
}

void WordIterations::settle_language(POLY_REGN& region, const LanguageVote& vote) {
  if (region.language == kLanguageUnset && vote.has_votes()) region.language = vote.clear_winner();
  if (region.language == kLanguageUnset) {
    has_undecided_region_ = true;
  } else {
    page_vote_.add(region.language, static_cast<int>(region.graph_nodes.size()));
  }
}

void WordIterations::settle_languages_by_page() {
  const int language = page_vote_.has_votes() ? page_vote_.winner() : static_cast<int>(enabled_languages().front());
  for (POLY_REGN* region : regions_) {
    if (region->language == kLanguageUnset) region->language = language;
  }
}

bool WordIterations::sweep() {
  if (iteration_ > 0) announce();
  words_ = open_words_ = 0;
  is_worth_another_ = false;
  votes_.clear();
  page_vote_ = {};
  has_undecided_region_ = false;
  const std::vector<WordTurn> open = find_open_words();
  for (auto first = open.begin(); first != open.end();) {
    end_if_cancelled();
    const auto has_other_language = [first](const WordTurn& turn) {
      return turn.region->language != first->region->language;
    };
    const auto end = std::find_if(first, first + std::min(kMostAtOnce, open.end() - first), has_other_language);
    recognize({first, end});
    first = end;
    report(words_ - static_cast<int>(open.end() - first));
  }
  for (auto vote = votes_.begin(); POLY_REGN * region : regions_) settle_language(*region, *vote++);
  adaptive_slots_update_groups();
  start_ += increment();
  ++iteration_;
  if (has_undecided_region_ && iteration_ >= language_settling_iteration) settle_languages_by_page();
  if (iteration_ >= most_sweeps_ || is_noise()) return false;
  return (open_words_ > 0 && is_worth_another_) || (has_undecided_region_ && page_vote_.has_votes());
}

}  // namespace

void paws_iterations(const ISLIST<POLY_REGN>& regions, int most_sweeps) {
  WordIterations iterations(regions, most_sweeps);
  while (iterations.sweep()) {
  }
}

}  // namespace tevk
