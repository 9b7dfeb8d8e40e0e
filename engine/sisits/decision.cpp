/*
 * Decides which character a measured glyph is by asking rules in turn. The likely rules go first,
 * and the rest follow only if those leave no outcome. A rule may answer with a character, which
 * ends the search, or with a class of similar ones, whose own rules then run while rejections thin
 * out the candidates. No rule is asked twice for a glyph, which also makes the rounds end.
 */
#include "engine/sisits/decision.h"

#include <bitset>
#include <string>

#include "engine/sisits/likely_rules.h"
#include "engine/sisits/rule_table.h"
#include "engine/sisits/shape_classes.h"

namespace tevk {
namespace {

constexpr RuleSet kUnusedRules{87};
constexpr RuleSet kMarkRules{88};
// For glyphs of less than five rows or columns.
constexpr int kSmall = 5;
constexpr RuleSet kFlatRules{62, 67, 88};
constexpr RuleSet kNarrowRules{1, 6, 10, 16, 54, 56, 57, 59, 68, 69, 70, 71, 87, 88};

class Decision {
 public:
  explicit Decision(ShapeContext& shape) : shape_(shape) {
    // Both limits can apply: a glyph of 4 by 4 keeps only rule 88, the one number in both sets.
    if (shape.height < kSmall) untried_ &= kFlatRules;
    if (shape.width < kSmall) untried_ &= kNarrowRules;
  }

  int run() {
    // Mark rules are held back even when they are likely; they get their turn in the second call.
    try_rounds((untried_ & likely_rules(shape_)).without(kMarkRules));
    if (outcome_ == 0) try_rounds(untried_);
    return outcome_;
  }

 private:
  /// The first answer that accepts the glyph.
  int try_rules(RuleSet rules) {
    for (rules &= untried_; rules.first() >= 0;) {
      const int rule = rules.first();
      rules = rules.without({rule});
      untried_ = untried_.without({rule});
      // Cleared before each rule, so that none sees what an earlier one left behind.
      shape_.rule_variant = 0;
      shape_.rule_slant = ShapeContext::kNoSlant;
      shape_.rule_extra = 0;
      const auto& [judge, characters] = rule_entry(rule);
      const int answer = judge(shape_);
      if (answer > 0) return answer;
      // Only kRejected rules out the rule's characters; any other answer that isn't positive just
      // moves on to the next rule.
      if (answer == kRejected)
        for (const char character : characters) rejected_.set(static_cast<uint8_t>(character));
    }
    return 0;
  }

  /// A class of characters goes on to the rules that may tell them apart.
  void try_rounds(RuleSet rules) {
    for (;;) {
      const int answer = try_rules(rules);
      // outcome_ is still that of the round before. If rejections leave one candidate of its
      // class, that one wins even over the answer just received; if they leave none, 0 lets run()
      // try the remaining rules.
      if (outcome_ >= kFirstShapeClass) {
        std::erase_if(candidates_, [this](char character) { return rejected_[static_cast<uint8_t>(character)]; });
        if (candidates_.size() < 2) {
          outcome_ = candidates_.empty() ? 0 : static_cast<uint8_t>(candidates_[0]);
          return;
        }
      }
      // With two or more candidates left and no further answer, the class code itself stays the
      // outcome.
      if (answer == 0) return;
      outcome_ = answer;
      if (answer < kFirstShapeClass) return;
      const ShapeClass& alike = shape_class(answer);
      if (candidates_.empty()) {
        candidates_ = alike.characters;
      } else {
        // A further class narrows the choice to the characters in both: "abc" and then "bcd" leave
        // "bc".
        std::erase_if(candidates_,
                      [&](char character) { return alike.characters.find(character) == std::string_view::npos; });
      }
      rules = alike.rules;
    }
  }

  ShapeContext& shape_;
  RuleSet untried_ = RuleSet::all().without(kUnusedRules);
  std::bitset<256> rejected_;
  std::string candidates_;  // of the class in question; short enough to need no memory
  int outcome_ = 0;
};

}  // namespace

int sisits_decide(ShapeContext& shape) { return Decision(shape).run(); }

}  // namespace tevk
