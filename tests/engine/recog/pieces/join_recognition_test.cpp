/*
 * Joins neighbouring pieces of a line into one character, and checks which joins are made, which
 * are refused and what code a joined result reads as. ReadLine supplies the pieces, and a PieceJob
 * carries the line as region into each call. The tests that look at codes keep an OnlyReading
 * alive around the calls, because the set of classifiers is shared state that it fills and empties
 * again.
 */
#include "engine/recog/pieces/join_recognition.h"

#include <gtest/gtest.h>

#include "engine/debug/channel.h"
#include "engine/model/groups/group_editing.h"
#include "engine/recog/classifier_set.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(JoinRecognition, JoinsWhatWasNotJoinedBefore) {
  ReadLine line(u"abcd");
  const PieceJob job{.region = line, .stamp = 300};
  const JoinedPieces joined = vp_join_from_piece(line.result(1), &line.result(0), job);
  ASSERT_EQ(joined.count, 1);
  EXPECT_EQ(joined.cell->box, I2BOX(0, 80, 20, 100));
  EXPECT_EQ(joined.cell->chop_score, 255);
  // A repeated join makes no new cell, hence the count of 0, but still returns the one that
  // exists.
  const JoinedPieces again = vp_join_from_piece(line.result(1), &line.result(0), job);
  EXPECT_EQ(again.count, 0);
  EXPECT_EQ(again.cell, joined.cell);

  EXPECT_EQ(vp_join_from_piece(line.result(2), joined.cell, job).count, 2) << "with 'ab' and with 'b'";
  EXPECT_EQ(vp_join_to_piece(line.result(2), &line.result(3), job), 1);
  EXPECT_EQ(vp_join_recognize(line.result(0), line.result(3), job), nullptr) << "wider than any letter";
}

TEST(JoinRecognition, JoinsNothingOverSpacesOrWhenSwitchedOff) {
  ReadLine line(u"a bc");
  const PieceJob job{line};
  // The indices count the space as well: 0 is 'a', 1 the space, 2 'b' and 3 'c'. So all three
  // calls would have to cross the space or take it in.
  EXPECT_EQ(vp_join_recognize(line.result(0), line.result(2), job), nullptr);
  EXPECT_EQ(vp_join_from_piece(line.result(2), &line.result(1), job).count, 0);
  EXPECT_EQ(vp_join_to_piece(line.result(0), &line.result(1), job), 0);

  INT_THRESHOLD& control = debug_channel(ChannelId::vp_join).control;
  control = CDM_DISABLE;
  // 'b' and 'c' are neighbours with no space between them; here it is the disabled channel that
  // prevents the join.
  EXPECT_EQ(vp_join_to_piece(line.result(2), &line.result(3), job), 0);
  control = CDM_ENABLED;
}

/// The only classifier, which reads everything as one character.
template <char16_t code, int distance>
class OnlyReading {
 public:
  OnlyReading() {
    class_mgr().plugin(CHOICE_SOURCE::CSEL) = {
        .open = [](const ClassifierSetup&) { return CHOICE_SOURCE::CSEL; },
        .classify =
            [](const ClassifierInput&, SLIST<CHOICE>& choices) {
              // Code and distance are template arguments, so the lambda can use them without a
              // capture.
              choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, distance, code)), choices);
            }};
    classifier_set_register_all({});
  }
  ~OnlyReading() {
    // Undoes the constructor in reverse: the set is shut down while its plugin is still in place,
    // and then the slot is emptied.
    classifier_set_shutdown();
    class_mgr().plugin(CHOICE_SOURCE::CSEL) = {};
  }
};

TEST(JoinRecognition, SwallowsNoFullStop) {
  const OnlyReading<u'O', 0> classifier;
  ReadLine line(u".OIC");
  const PieceJob job{line};
  const auto read_together = [&](int i) {
    return choice_code_at(*vp_join_recognize(line.result(i), line.result(i + 1), job)->choices.front(), 0);
  };
  // Every join is read as 'O' at distance 0. With '.' and 'O' that is what the second piece says
  // already, so the stop would vanish; 'I' and 'C' give a code that neither piece has.
  EXPECT_EQ(read_together(0), kRejectCode);
  EXPECT_EQ(read_together(2), u'O') << "the pieces read otherwise";
}

TEST(JoinRecognition, JoinsTheDotsOfALeaningColon) {
  const OnlyReading<u':', 40> classifier;
  ReadLine line(u"..");
  const auto read_together = [&] {
    return choice_code_at(*vp_join_recognize(line.result(0), line.result(1), {line})->choices.front(), 0);
  };
  EXPECT_EQ(read_together(), kRejectCode) << "each reads better alone";
  // The second dot now stands at y 84 to 88, above the first at 96 to 100, and begins at x 4,
  // where the first ends. Only the boxes change; the classifier answers as before.
  line.result(0).box = {0, 96, 4, 100};
  line.result(1).box = {4, 84, 8, 88};
  EXPECT_EQ(read_together(), u':');
}

}  // namespace
}  // namespace tevk
