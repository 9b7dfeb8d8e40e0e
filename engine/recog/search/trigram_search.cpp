/*
 * Finds the likeliest readings of a word by a beam search over its lattice, adding classifier
 * scores and trigram scores. PathSearch goes through the places from left to right; at each, the
 * paths that reached it are extended by every usable choice of the pieces that start there. For
 * each choice the offers with the best mean scores are picked, and these compete by total score
 * for room in the beam where the piece ends. Paths at the last place are closed with a space and
 * become words. Scores are better the higher they are.
 */
#include <array>
#include <cstddef>
#include <limits>
#include <memory_resource>
#include <span>
#include <vector>

#include "engine/params/recog.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/search/trigram_model.h"
#include "engine/recog/search/word_paths.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

constexpr int kWidestBeam = 100;
constexpr int kMostWords = 50;
constexpr int kCostOfTrigram = 10;  // costs have a finer scale
constexpr int kRejectedTrigram = -524288;
constexpr double kNoHyphenCost = -3000000;

/// The last two characters of a path; the second may be missing yet.
struct TrigramContext {
  // A word starts as if a space stood before it. Pushing "a" and "b" turns (space, none) into
  // (space, a) and then (a, b). Until the first push there is no pair, so no trigram can be
  // scored.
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

// A step of a path, linked to the one before by `previous`. Many paths may share the same
// beginning, so a step must stay in its place as long as others point to it.
struct TrigramPath : PathStep {
  TrigramContext context;
  int steps = 0;  // that count for its mean score
  int dirt = 0;   // perimeter of what was passed over since the last character
};

/// A way to go on from a path.
struct PathOffer {
  PathOffer() = default;
  PathOffer(const TrigramPath& path, double score, int steps)
      : path(&path),
        score(static_cast<float>(score)),
        steps(steps),
        mean_score(steps > 0 ? this->score / static_cast<float>(steps) : this->score) {}

  const TrigramPath* path = nullptr;
  float score = 0;
  int steps = 0;
  float mean_score = 0;
};

/// The best by their mean scores, of equal ones the earlier first.
class BestOffers {
 public:
  // `most` must be at least 1, since add() looks at the last slot when the list is full.
  // trigram_word_search() sees to that by asking for a count above 0.
  BestOffers(std::size_t most, std::pmr::memory_resource* memory) : most_(most), offers_(most, memory) {}

  void add(const PathOffer& next) {
    if (count_ < most_) {
      ++count_;
    } else if (next.mean_score <= offers_[most_ - 1].mean_score) {
      return;
    }
    // The new offer starts in the last slot, which is either fresh or holds the worst offer, and
    // moves up past lower means. With room for two, -7 added to -5 and -9 gives -5 and -7.
    std::size_t place = count_ - 1;
    for (; place > 0 && offers_[place - 1].mean_score < next.mean_score; --place) offers_[place] = offers_[place - 1];
    offers_[place] = next;
  }
  void clear() { count_ = 0; }
  std::span<const PathOffer> get() const { return std::span(offers_).first(count_); }

 private:
  const std::size_t most_;
  std::pmr::vector<PathOffer> offers_;
  std::size_t count_ = 0;
};

/// The paths that reach a place best, the highest score first, of equal ones the earlier.
class PathBeams {
 public:
  PathBeams(int places, std::size_t width, std::pmr::memory_resource* memory)
      : width_(width),
        next_free_(std::pmr::polymorphic_allocator<TrigramPath>(memory).allocate(places * width)),
        ranked_(places * width, memory),
        beams_(places, memory) {}

  std::span<TrigramPath* const> at(int place) const { return {ranked_.data() + place * width_, beams_[place].count}; }
  // The limit is minus infinity until the beam is full, so each finite score gets in. After that a
  // score must beat the worst; an equal one is turned away, which keeps the earlier.
  bool has_room_for(int place, float score) const { return score > beams_[place].limit; }
  template <class MakePath>
  void add(int place, float score, MakePath make_path) {
    if (!has_room_for(place, score)) return;
    Beam& beam = beams_[place];
    TrigramPath** const best = &ranked_[place * width_];
    // A full beam gives the memory of its worst path to the new one. That is allowed only while
    // nothing points to that path: run() extends the paths of a place after all pieces ending
    // there have been read, so a beam that has been extended must not be added to.
    TrigramPath* const path = beam.count < width_ ? next_free_++ : best[width_ - 1];
    if (beam.count < width_) ++beam.count;
    new (path) TrigramPath(make_path());  // in its place: a copy would wait for what was just written
    std::size_t rank = beam.count - 1;
    // Only pointers are moved while ranking. Strict comparison leaves equal scores in the order in
    // which they came.
    for (; rank > 0 && best[rank - 1]->score < score; --rank) best[rank] = best[rank - 1];
    best[rank] = path;
    if (beam.count == width_) beam.limit = best[width_ - 1]->score;
  }

 private:
  struct Beam {
    std::size_t count = 0;
    float limit = -std::numeric_limits<float>::infinity();  // that a score must pass
  };

  const std::size_t width_;
  TrigramPath* next_free_;                 // there is room for all that the beams hold
  std::pmr::vector<TrigramPath*> ranked_;  // `width_` to a place
  std::pmr::vector<Beam> beams_;
};

/// What the characters of a choice do to a path.
struct TrigramStep {
  TrigramContext context;
  double score = 0;
  bool was_pushed = false;  // the context holds a character more
  bool was_scored = false;
};

bool is_no_character(char16_t code) { return code == kRejectCode || code == kJoinCode || code == kSplitCode; }

/// A path passes over it, or breaks off.
bool is_no_reading(char16_t code) { return code == kEmptyCode || code == kNoSpaceChoice || code == kRejectCode; }

// Tests the caller's whole list, so words that were there before this search count as well.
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
        model_(trigram_model()),
        mode_(search.trigram_weight > 0 ? TrigramMode::letter : TrigramMode::shape),
        weight_(search.trigram_weight > 0 ? search.trigram_weight : search.shape_weight),
        most_words_(std::min(search.count, kMostWords)),
        beams_(lattice.end() + 1, std::clamp(search.beam_width, 1, kWidestBeam), &memory_),
        offers_(2 * most_words_, &memory_) {
    characters_.reserve(kMaxChoiceCodes);
    rows_.reserve(search.beam_width);
  }

  int run(SLIST<WORD_CHOICE>& words) {
    // The first place has no paths to extend, so its pieces start them.
    for (const LatticePiece& piece : lattice_.pieces_from(0)) read_first_piece(piece);
    for (int place = 1; place < lattice_.end(); ++place) {
      end_if_cancelled();
      const std::span<TrigramPath* const> paths = beams_.at(place);
      if (paths.empty()) continue;
      // Rows depend only on the paths, so they are looked up once for a place and used for all
      // choices of all its pieces.
      find_rows(paths);
      for (const LatticePiece& piece : lattice_.pieces_from(place)) read_piece(piece, *lattice_.group(place), paths);
    }
    for (const TrigramPath* path : beams_.at(lattice_.end())) close(*path);
    return add_words(words);
  }

 private:
  /// Visits the piece's choices with their scores by the classifiers.
  template <class Visit>
  void for_each_choice(const LatticePiece& piece, const CHAR_GROUP& group, Visit visit) {
    const bool is_gap = group.space_kind == BreakKind::thin || group.space_kind == BreakKind::thick;
    lattice_.for_each_usable_choice(piece, [&](CHOICE& choice, int cost) {
      const char16_t code = choice_code_at(choice, 0);
      // The gap before the piece is known to be thin or thick here, so a choice that reads a space
      // isn't tried.
      if (is_gap && code == kSpaceChoice) return;
      double score = search_.classifier_weight > 0 ? cost * search_.classifier_weight : 0;
      // Codes that stand for no character get this on top of what the classifiers say, even when
      // the classifiers have no weight.
      if (is_no_character(code)) score += kNoCost;
      visit(choice, trigram_perimeter_weighting ? lattice_.share(score, *piece.result) : score);
    });
  }
  // Must be called before step_from(), context_behind(), offer_steps() or dirt_behind() for a
  // choice, since most of them work on `characters_` and not on the choice itself.
  void set_characters(const CHOICE& choice) {
    characters_.clear();
    for (const char16_t each : choice_codes(choice)) characters_.emplace_back(each);
  }

  double weighted(int trigram_sum) const { return trigram_sum * weight_; }
  int score_trigram(const TrigramContext& context, const TrigramCharacter& next, int language) const {
    // The model's scores are a tenth of the scale of costs: -120 there counts as -1200 here.
    return kCostOfTrigram * model_.score(context.first, context.second, next, language, mode_);
  }

  double share_of_trigram(double score, int perimeter) const {
    return trigram_perimeter_weighting ? lattice_.share(score, perimeter) : score;
  }
  /// What the trigram behind a path counts for: the ink of the last character.
  static int ink_of_end(const TrigramPath& path) {
    const PathStep* last = &path;
    while (last && last->read.choice->codes[0] == kEmptyCode) last = last->previous;
    return path.dirt + (last ? last->read.result->perimeter : 0);
  }
  static int dirt_behind(const PathOffer& offer, const CHOICE& choice, const CHAR_RESULT& result) {
    // A piece read as nothing adds its perimeter. A character clears the sum, but only from the
    // third counted step on; before that it is carried along.
    if (choice.codes[0] == kEmptyCode) return offer.path->dirt + result.perimeter;
    return offer.steps < 3 ? offer.path->dirt : 0;
  }

  /// The mean over the characters of the choice in work.
  TrigramStep step_from(const TrigramContext& context) const {
    TrigramStep step{.context = context};
    int sum = 0;
    for (const TrigramCharacter& character : characters_) {
      // A code that reads as nothing ends the step with a score of 0, whatever was summed before
      // it.
      if (character.code == kEmptyCode || character.code == kNoSpaceChoice) return step;
      if (character.code == kRejectCode) {
        step.score = weighted(kRejectedTrigram);
        return step;
      }
      if (step.context.is_full) {
        // The first character of an empty context is pushed but has no pair before it, so it isn't
        // scored.
        sum += score_trigram(step.context, character, kAnyLanguage);
        step.was_scored = true;
      }
      step.context.push(character);
      step.was_pushed = true;
    }
    // Divided by all characters, also those not scored: two at the start of a word with a sum of
    // -400 give -200. A choice of many characters thus weighs no more than one of a single
    // character.
    if (!characters_.empty()) step.score = weighted(sum / static_cast<int>(characters_.size()));
    return step;
  }

  TrigramContext context_behind(TrigramContext context) const {
    // Repeats the pushes of step_from() without scoring, and only for offers that get into a beam.
    // It must stop at the same codes, or the path's context would differ from the one that was
    // scored.
    for (const TrigramCharacter& character : characters_) {
      if (is_no_reading(character.code)) break;
      context.push(character);
    }
    return context;
  }

  void read_first_piece(const LatticePiece& piece) {
    const CHAR_GROUP& group = *lattice_.group(0);
    for_each_choice(piece, group, [&](CHOICE& choice, double classifier_score) {
      set_characters(choice);
      const TrigramStep step = step_from({});
      // With perimeter weighting each path has one step from here on. Otherwise a step counts only
      // if a character was read and there is no gap before it.
      const int steps = trigram_perimeter_weighting || (step.was_pushed && group.space_kind == BreakKind::none);
      const int perimeter = piece.result->perimeter;
      const auto score = static_cast<float>(classifier_score + share_of_trigram(step.score, perimeter));
      beams_.add(piece.end, score, [&] {
        // Nothing was read yet, so the piece's ink is left for the character that comes later.
        const int dirt = step.was_pushed ? 0 : perimeter;
        return TrigramPath{{nullptr, {piece.result, &choice}, score}, step.context, steps, dirt};
      });
    });
  }

  /// Trigrams, as logarithms of shares, only take from a score.
  bool may_reach(int place, const TrigramPath& path, double classifier_score) const {
    // What the path has and what the classifiers give is thus the most that the step can reach. If
    // even that doesn't pass the beam's limit, the trigram needn't be looked up. It is cast to
    // float, as the beam's scores are.
    return beams_.has_room_for(place, static_cast<float>(path.score + classifier_score));
  }

  /// What may follow the paths that have reached a place.
  void find_rows(std::span<TrigramPath* const> paths) {
    rows_.clear();
    for (const TrigramPath* path : paths) {
      // Row and path share their index; offer_character() walks both in step. Rows of contexts
      // that aren't full are put in too, to keep it so, but `are_full_` then sends the work to
      // offer_steps().
      rows_.push_back(model_.row(path->context.first, path->context.second, mode_));
    }
    are_full_ = std::ranges::all_of(paths, [](const TrigramPath* path) { return path->context.is_full; });
  }

  /// Most steps by far: one character behind two others.
  void offer_character(const CharClasses& next, double classifier_score, int counted, int end,
                       std::span<TrigramPath* const> paths) {
    const TrigramRow* row = rows_.data();
    for (const TrigramPath* path : paths) {
      // Holds because the beam hands out its paths with the highest score first. Offers made
      // before this stay.
      if (!may_reach(end, *path, classifier_score)) return;  // nor may the others, which score less
      const double score = classifier_score + weighted(kCostOfTrigram * row++->score(next));
      offers_.add({*path, path->score + score, path->steps + counted});
    }
  }

  void offer_steps(double classifier_score, int counted, bool ends_line, std::span<TrigramPath* const> paths) {
    for (const TrigramPath* path : paths) {
      const TrigramStep step = step_from(path->context);
      // A choice that starts with nothing has no trigram to weigh, so the ink is 0.
      const int ink = characters_.empty() || characters_[0].code == kEmptyCode ? 0 : ink_of_end(*path);
      double score = classifier_score + share_of_trigram(step.score, ink);
      // A word that goes on over a line's end is expected to have a hyphen there. The amount is
      // added after the weights, so they don't change it. An empty context ends in a space and
      // pays too.
      if (ends_line && path->context.last_code() != u'-') score += kNoHyphenCost;
      // Steps without a trigram don't count, or they would improve the mean of the path for
      // nothing.
      offers_.add({*path, path->score + score, path->steps + (step.was_scored ? counted : 0)});
    }
  }

  void read_piece(const LatticePiece& piece, const CHAR_GROUP& group, std::span<TrigramPath* const> paths) {
    // Characters behind a gap don't count for the mean, nor does any with perimeter weighting.
    const int counted = group.space_kind == BreakKind::none && !trigram_perimeter_weighting;
    const bool ends_line = group.flags.has(GroupFlag::line_end);
    for_each_choice(piece, group, [&](CHOICE& choice, double classifier_score) {
      // The first path has the highest score; if it can't get into the beam, none can, and the
      // choice is skipped before its characters are looked up.
      if (!may_reach(piece.end, *paths.front(), classifier_score)) return;
      set_characters(choice);
      // The short way needs a pair in every context and one real character. Line ends and shares
      // of ink are left to offer_steps(), which knows how to treat them.
      if (are_full_ && !ends_line && !trigram_perimeter_weighting && characters_.size() == 1 &&
          !is_no_reading(characters_[0].code)) {
        offer_character(characters_[0].classes, classifier_score, counted, piece.end, paths);
      } else {
        offer_steps(classifier_score, counted, ends_line, paths);
      }
      // Offers were picked by mean score but are ranked in the beam by total score, so one that
      // was picked here may still be turned away there.
      for (const PathOffer& offer : offers_.get()) {
        beams_.add(piece.end, offer.score, [&] {
          return TrigramPath{{offer.path, {piece.result, &choice}, offer.score},
                             context_behind(offer.path->context),
                             offer.steps,
                             dirt_behind(offer, choice, *piece.result)};
        });
      }
      // The next choice, and close() at the end, must find the list empty.
      offers_.clear();
    });
  }

  /// Scores the space behind the word.
  void close(const TrigramPath& path) {
    const int language = path.previous ? kAnyLanguage : search_.language;
    double score = path.score;
    // A path that read no character has no pair before the space and keeps its score.
    if (path.context.is_full) {
      const double trigram = weighted(score_trigram(path.context, TrigramCharacter(u' '), language));
      score += share_of_trigram(trigram, ink_of_end(path));
    }
    // With perimeter weighting this makes two steps for every path, so the means are half the
    // totals and order the paths just as the totals do.
    offers_.add({path, score, path.steps + (trigram_perimeter_weighting != 0)});
  }

  int add_words(SLIST<WORD_CHOICE>& words) const {
    std::size_t count = 0;
    for (const PathOffer& offer : offers_.get()) {
      // Offers come best first. Asked for 3 words, up to 6 are looked at until 3 are added; a path
      // that gives no word or a known text uses up no rank.
      if (count == most_words_) break;
      std::unique_ptr<WORD_CHOICE> word = word_of_path(WordKind::viterbi, offer.path);
      if (!word || has_text_of(*word, words)) continue;
      word->rank = static_cast<int32_t>(++count);
      words.append_at_end(word.release());
    }
    return static_cast<int>(count);
  }

  const WordLattice& lattice_;
  const TrigramSearch& search_;
  const TRIGRAM_MODEL& model_;
  const TrigramMode mode_;
  const double weight_;
  const std::size_t most_words_;
  std::array<std::byte, 8192> usual_memory_;  // enough for most words
  // Must be declared behind its buffer and before the containers: members are built in this order
  // and destroyed in reverse, so the memory outlasts all that use it. When the buffer is used up,
  // more comes from the default resource.
  std::pmr::monotonic_buffer_resource memory_{usual_memory_.data(), usual_memory_.size()};
  PathBeams beams_;
  std::pmr::vector<TrigramRow> rows_{&memory_};              // for what follows the paths to the place in work
  bool are_full_ = false;                                    // all of them have read two characters
  BestOffers offers_;                                        // to go on with the choice in work
  std::pmr::vector<TrigramCharacter> characters_{&memory_};  // of that choice
};

}  // namespace

int trigram_word_search(const WordLattice& lattice, const TrigramSearch& search, SLIST<WORD_CHOICE>& words) {
  // An empty lattice has no first group to read, and a count of 0 would leave the offers without a
  // slot.
  return lattice.end() > 0 && search.count > 0 ? PathSearch(lattice, search).run(words) : 0;
}

}  // namespace tevk
