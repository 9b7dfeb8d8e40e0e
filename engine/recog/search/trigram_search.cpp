#include "engine/model/item_pool.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/search/trigram_model.h"
#include "engine/recog/search/word_lattice.h"
#include "engine/recog/search/word_paths.h"

namespace tevk {
namespace {

constexpr int kWidestBeam = 100;
constexpr int kMostWords = 50;
constexpr int kRejectedTrigram = -524288;
constexpr double kNoHyphenCost = -3000000;

/// The last two characters of a path; the second may be missing yet.
struct TrigramContext {
  TrigramCharacter first{u' '};
  TrigramCharacter second{u' '};
  bool is_full = false;

  char16_t last_code() const { return is_full ? second.code : first.code; }
  void push(const TrigramCharacter& next) {
    if (is_full) first = second;
    second = next;
    is_full = true;
  }
};

struct TrigramPath : PathStep {
  TrigramContext context;
  int steps = 0;  // that count for its mean score

  float mean_score() const { return steps > 0 ? score / static_cast<float>(steps) : score; }
};

/// What the characters of a choice do to a path.
struct TrigramStep {
  TrigramContext context;
  double score = 0;
  bool was_pushed = false;  // the context holds a character more
  bool was_scored = false;
};

bool is_no_character(char16_t code) { return code == kRejectCode || code == kJoinCode || code == kSplitCode; }

bool has_text_of(const WORD_CHOICE& word, const SLIST<WORD_CHOICE>& words) {
  for (const WORD_CHOICE* other : words)
    if (word_text_equal(*other, word)) return true;
  return false;
}

class PathSearch {
 public:
  PathSearch(const WordLattice& lattice, const TrigramSearch& search)
      : lattice_(lattice),
        search_(search),
        most_words_(std::clamp(search.count, 0, kMostWords)),
        beam_width_(std::clamp(search.beam_width, 0, kWidestBeam)),
        paths_(lattice.end() + 1) {}

  int run(SLIST<WORD_CHOICE>& words) {
    for (const LatticePiece& piece : lattice_.pieces_from(0)) read_first_piece(piece);
    for (int place = 1; place < lattice_.end(); ++place) {
      select_best_path_nodes(paths_[place], beam_width_, selected_);
      if (selected_.empty()) continue;
      for (const LatticePiece& piece : lattice_.pieces_from(place)) read_piece(piece, *lattice_.group(place));
    }
    select_best_path_nodes(paths_.back(), beam_width_, selected_);
    for (const TrigramPath* path : selected_) close(*path);
    return add_words(words);
  }

 private:
  /// Visits the piece's choices with their scores by the classifiers, and with their characters in `characters_`.
  template <class Visit>
  void for_each_choice(const CHAR_RESULT& result, const CHAR_GROUP& group, Visit visit) {
    const bool is_gap = group.space_kind == BreakKind::thin || group.space_kind == BreakKind::thick;
    for_each_usable_choice(result, [&](CHOICE& choice) {
      const char16_t code = choice_code_at(choice, 0);
      if (is_gap && code == kSpaceChoice) return;
      double score = search_.classifier_weight > 0 ? choice_word_cost(choice, result) * search_.classifier_weight : 0;
      if (is_no_character(code)) score += kNoCost;
      characters_.clear();
      for (const char16_t each : choice_codes(choice)) characters_.emplace_back(each);
      visit(choice, score);
    });
  }

  double weighted(int trigram_sum) const {
    return trigram_sum * (search_.trigram_weight > 0 ? search_.trigram_weight : search_.shape_weight);
  }
  int score_trigram(const TrigramContext& context, const TrigramCharacter& next, int language) const {
    const TrigramMode mode = search_.trigram_weight > 0 ? TrigramMode::letter : TrigramMode::shape;
    return trigram_score(context.first, context.second, next, language, mode);
  }

  /// The mean over the characters of the choice in work.
  TrigramStep step_from(const TrigramContext& context) const {
    TrigramStep step{.context = context};
    int sum = 0;
    for (const TrigramCharacter& character : characters_) {
      if (character.code == kEmptyCode || character.code == kNoSpaceChoice) return step;
      if (character.code == kRejectCode) {
        step.score = weighted(kRejectedTrigram);
        return step;
      }
      if (step.context.is_full) {
        sum += score_trigram(step.context, character, kAnyLanguage);
        step.was_scored = true;
      }
      step.context.push(character);
      step.was_pushed = true;
    }
    if (!characters_.empty()) step.score = weighted(sum / static_cast<int>(characters_.size()));
    return step;
  }

  void read_first_piece(const LatticePiece& piece) {
    const CHAR_GROUP& group = *lattice_.group(0);
    for_each_choice(*piece.result, group, [&](CHOICE& choice, double classifier_score) {
      const TrigramStep step = step_from({});
      const int steps = step.was_pushed && group.space_kind == BreakKind::none;
      const auto score = static_cast<float>(classifier_score + step.score);
      paths_[piece.end].push_back(
          pool_.alloc(TrigramPath{{nullptr, {piece.result, &choice}, score}, step.context, steps}));
    });
  }

  void read_piece(const LatticePiece& piece, const CHAR_GROUP& group) {
    for_each_choice(*piece.result, group, [&](CHOICE& choice, double classifier_score) {
      for (const TrigramPath* path : selected_) {
        const TrigramStep step = step_from(path->context);
        double score = classifier_score + step.score;
        if (group.flags.has(GroupFlag::line_end) && path->context.last_code() != u'-') score += kNoHyphenCost;
        const int steps = path->steps + (step.was_scored && group.space_kind == BreakKind::none);
        offer({{path, {piece.result, &choice}, static_cast<float>(path->score + score)}, step.context, steps});
      }
      for (const TrigramPath& path : offered_) paths_[piece.end].push_back(pool_.alloc(path));
      offered_.clear();
    });
  }

  /// Scores the space behind the word.
  void close(const TrigramPath& path) {
    const int language = path.previous ? kAnyLanguage : search_.language;
    double score = path.score;
    if (path.context.is_full) score += weighted(score_trigram(path.context, TrigramCharacter(u' '), language));
    offer({{&path, {}, static_cast<float>(score)}, path.context, path.steps});
  }

  /// Keeps the paths with the best mean scores, of equal ones the earlier.
  void offer(const TrigramPath& path) {
    if (offered_.size() == 2 * most_words_) {
      if (offered_.empty() || path.mean_score() <= offered_.back().mean_score()) return;
      offered_.pop_back();
    }
    offered_.insert(std::ranges::upper_bound(offered_, path.mean_score(), std::greater(), &TrigramPath::mean_score),
                    path);
  }

  int add_words(SLIST<WORD_CHOICE>& words) const {
    std::size_t count = 0;
    for (const TrigramPath& path : offered_) {
      if (count == most_words_) break;
      std::unique_ptr<WORD_CHOICE> word = word_of_path(WordKind::viterbi, path.previous);
      if (!word || has_text_of(*word, words)) continue;
      word->rank = static_cast<int32_t>(++count);
      words.append_at_end(word.release());
    }
    return static_cast<int>(count);
  }

  const WordLattice& lattice_;
  const TrigramSearch& search_;
  const std::size_t most_words_;
  const std::size_t beam_width_;
  ITEM_POOL<TrigramPath> pool_;
  std::vector<std::vector<TrigramPath*>> paths_;  // by the place that they have reached
  std::vector<TrigramPath*> selected_;            // the best that have reached the place in work
  std::vector<TrigramPath> offered_;              // the best that go on with the choice in work
  std::vector<TrigramCharacter> characters_;      // of that choice
};

}  // namespace

int trigram_word_search(const WordSpan& span, const TrigramSearch& search, SLIST<WORD_CHOICE>& words) {
  const WordLattice lattice(span);
  return lattice.end() > 0 ? PathSearch(lattice, search).run(words) : 0;
}

}  // namespace tevk
