#pragma once
// The states of a search for words that a machine accepts, cheapest first.
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

#include "engine/model/item_pool.h"
#include "engine/recog/search/word_lattice.h"
#include "host/text/dictionary.h"

namespace tevk {

constexpr int kMaxHintCodes = 3;

/// What was read up to a group. States belong to their queue.
struct SEG_STATE {
  SEG_STATE* next = nullptr;  // in the queue
  const SEG_STATE* parent = nullptr;
  int position = 0;  // in the lattice: where the next character starts
  int cost = 0;
  int depth = 0;    // steps from the start
  int hyphens = 0;  // steps that read one
  PFSM machine;

  // The step into this state
  CHAR_RESULT* result = nullptr;
  CHAR_RESULT* last_piece = nullptr;           // of several pieces that were read as what the machine expected
  CHOICE* choice = nullptr;                    // null where the classifiers' choices don't count
  std::array<char16_t, kMaxHintCodes> hint{};  // the expected characters

  // Characters that are read as the machine expects them
  int guesses = 0;                      // on the whole way
  int guesses_left = 0;                 // how many more there may be
  bool just_guessed = false;            // not twice in a row
  const LatticePiece* guess = nullptr;  // the next step reads pieces from here on, without their choices
  int guess_pieces = 0;
  int guess_characters = 0;

  std::u16string_view hint_text() const {
    return std::u16string_view(hint.data(), kMaxHintCodes).substr(0, hint_size());
  }

 private:
  std::size_t hint_size() const { return std::ranges::find(hint, char16_t{0}) - hint.begin(); }
};

/// Costs are small numbers: there is a list for each of the next ones, and states that cost more wait in the last.
class StateQueue {
 public:
  StateQueue() {}  // leaves the places for states as they are
  StateQueue(const StateQueue&) = delete;
  StateQueue& operator=(const StateQueue&) = delete;

  SEG_STATE* make(const SEG_STATE& state) {
    const int number = made_++;
    return number < kUsualStates ? new (usual_[number]) SEG_STATE(state) : more_.alloc(state);
  }
  int made() const { return made_; }
  int cost() const { return cost_; }
  void set_cost_limit(int limit) { cost_limit_ = limit; }
  /// The states that wait, roughly by cost.
  template <class Visit>
  void for_each(Visit visit) const {
    for (const SEG_STATE* state = fresh_.first; state; state = state->next) visit(*state);
    for (int i = 0; i < kBuckets; ++i)
      for (const SEG_STATE* state = buckets_[(cost_ + i) % kBuckets].first; state; state = state->next) visit(*state);
  }

  /// States that cost as much as the current one go first, in the order in which they were made.
  void put(SEG_STATE* state) {
    ++open_;
    if (state->cost > cost_) {
      bucket(state->cost).append(state);
    } else {
      fresh_.append(state);
    }
  }
  /// Null when none is left below the limit.
  SEG_STATE* take() {
    bucket(cost_).insert_front(fresh_);
    while (open_ > 0 && cost_ <= cost_limit_) {
      SEG_STATE* state = bucket(cost_).pop();
      if (!state) {
        ++cost_;
      } else if (state->cost > cost_) {
        bucket(state->cost).append(state);
      } else {
        --open_;
        return state;
      }
    }
    return nullptr;
  }

 private:
  struct Bucket {
    SEG_STATE* first = nullptr;
    SEG_STATE* last = nullptr;

    void append(SEG_STATE* state) {
      state->next = nullptr;
      (first ? last->next : first) = state;
      last = state;
    }
    void insert_front(Bucket& other) {
      if (!other.first) return;
      other.last->next = first;
      if (!first) last = other.last;
      first = other.first;
      other = {};
    }
    SEG_STATE* pop() {
      SEG_STATE* state = first;
      if (state) first = state->next;
      return state;
    }
  };
  static constexpr int kBuckets = 32;
  Bucket& bucket(int cost) {
    return buckets_[static_cast<unsigned>(cost_ + std::min(cost - cost_, kBuckets - 1)) % kBuckets];
  }

  static constexpr int kUsualStates = 512;  // few searches make more, and allocate anything
  alignas(SEG_STATE) std::byte usual_[kUsualStates][sizeof(SEG_STATE)];
  ITEM_POOL<SEG_STATE> more_;
  std::array<Bucket, kBuckets> buckets_;
  Bucket fresh_;
  int cost_ = 0;
  int cost_limit_ = INT32_MAX;
  int open_ = 0;
  int made_ = 0;
};

}  // namespace tevk
