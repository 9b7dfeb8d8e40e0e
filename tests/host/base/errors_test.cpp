/*
 * Checks how errors turn into codes, log lines and the last error of a thread. The fixture
 * redirects the log into a vector for the length of a test. run_guarded is given bodies that
 * return or throw, and the tests compare the code it returns with the lines it logged.
 */
#include "host/base/errors.h"

#include <gtest/gtest.h>

#include <new>
#include <string>
#include <thread>
#include <vector>

#include "host/base/log.h"

namespace tevk {
namespace {

/// Collects what is logged during a test.
class ErrorsTest : public testing::Test {
 protected:
  void SetUp() override {
    // The sink captures this, so TearDown must put the previous one back before the fixture is
    // destroyed.
    previous_ = set_log_sink([this](const LogEntry& entry) {
      lines.push_back(std::string(entry.source) + ":" + std::to_string(entry.line) + " " + std::string(entry.text));
    });
  }
  void TearDown() override { set_log_sink(previous_); }

  std::vector<std::string> lines;

 private:
  LogSink previous_;
  KeepLastError keep_;
};

TEST_F(ErrorsTest, WhatAStageThrowsBecomesACodeAndALine) {
  const struct {
    std::function<RECERR()> body;
    RECERR code;
    const char* line;
  } cases[] = {
      {[] { return kErrNoImage; }, kErrNoImage, nullptr},
      {[]() -> RECERR { throw std::bad_alloc(); }, kErrOutOfMemory, "stage:7 out of memory"},
      {[]() -> RECERR { i_halt(6101); }, kErrUnexpected, "stage:7 halted with 6101"},
      {[]() -> RECERR { s_halt(731, "no baseline"); }, kErrEngine, "stage:7 error 0x8004c40d no baseline"},
      {[]() -> RECERR { throw std::logic_error("odd"); }, kErrUnexpected, "stage:7 unexpected: odd"},
      {[]() -> RECERR { throw 5; }, kErrUnexpected, "stage:7 unexpected exception"},
  };
  for (const auto& c : cases) {
    lines.clear();
    EXPECT_EQ(run_guarded("stage", 7, c.body), c.code);
    EXPECT_EQ(lines, c.line ? std::vector<std::string>{c.line} : std::vector<std::string>{});
  }
  // A body without a result counts as success.
  EXPECT_EQ(run_guarded("stage", 7, [] {}), 0);
  // The message is still that of s_halt: neither the two unexpected exceptions after it nor the
  // success replaced it.
  EXPECT_EQ(last_error().message, "no baseline");
}

TEST_F(ErrorsTest, TheLastErrorBelongsToTheThreadAndCanBeKept) {
  EXPECT_EQ(_kRecSetError(kErrNoImage, "first", 1), kErrNoImage);
  {
    // Restores the first error when the block ends, so the second is visible inside it only.
    const KeepLastError keep;
    _kRecSetError(kErrZoneLayout, "second", 2);
    EXPECT_EQ(kRecPeekLastError(), kErrZoneLayout);
  }
  // Joined before the checks, so the other thread has certainly set its error by then, and this
  // thread's must be unchanged.
  std::thread([] { _kRecSetError(kErrWrongDepth, "other", 3); }).join();
  EXPECT_EQ(kRecPeekLastError(), kErrNoImage);
  EXPECT_EQ(last_error().source, "first");
}

TEST_F(ErrorsTest, TextsOfAnyLengthAreLoggedAndSilenceCostsNothing) {
  const std::string name(5000, 'x');
  log_text(LogModule::engine, 6, "face", 12, "%s %d\n", name.c_str(), 5);
  // Without a source name the line begins with the colon.
  global_log.log_action(0, 2, nullptr, 820);
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0], "face:12 " + name + " 5\n");
  EXPECT_EQ(lines[1], ":820 action 2");

  // An empty sink turns the log off. The collecting one is put back before the count is compared,
  // and still has its two lines.
  const LogSink sink = set_log_sink({});
  EXPECT_FALSE(log_is_on());
  global_log.logger("nobody hears %s", "this");
  set_log_sink(sink);
  EXPECT_EQ(lines.size(), 2u);
}

}  // namespace
}  // namespace tevk
