#include "engine/face/read/second_look.h"

#include <algorithm>
#include <memory>
#include <ranges>
#include <utility>
#include <vector>

#include "engine/face/read/other_page.h"
#include "engine/face/read/progress_scope.h"
#include "engine/face/read/reading_match.h"
#include "engine/face/read/soft_look.h"
#include "engine/params/pipeline.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "host/base/host_parameters.h"
#include "host/image/ink/other_ink.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

/// Ratings of doubtful words are lower, and such as the second look often betters lower still.
constexpr double kDoubtful = -0.1, kVeryDoubtful = -0.2;
/// Of the words: with fewer very doubtful ones a page isn't worth the time. Its grey takes less than another ink.
constexpr double kManyDoubtful = 0.05, kManyForGrey = 0.03;
/// Of the words of several characters: with more very doubtful ones a page can't be read in any ink.
constexpr double kMostlyDoubtful = 0.7;
/// Where there are more such words than on a poor page of print, half is enough: it is noise, and takes long.
constexpr double kHalfDoubtful = 0.5;
constexpr int kWordsOfNoise = 1000;
/// So many are worth a third ink.
constexpr double kManyLeft = 0.1;
/// Each further one of the word loop would take half as long again, and hardly win a word.
constexpr int kSweeps = 1;

/// Test runs compare and write what the engine has of the first look.
bool is_test_run() { return !arg_t.empty() || !arg_o.empty() || !arg_p.empty(); }

bool runs_up_or_down(const CZone& zone) {
  return zone.type == WT_VERTTEXT || zone.type == WT_LEFTTEXT || zone.type == WT_RIGHTTEXT;
}

int letter_count(std::span<const ReadWord> words) {
  int letters = 0;
  for (const ReadWord& word : words) letters += word.end - word.first;
  return letters;
}

class SecondLook {
 public:
  SecondLook(CPage& page, CLetterCont& letters, int first)
      : page_(page), letters_(letters), first_(first), words_(words_of(text())) {
    for (const ReadWord& word : words_) ratings_.push_back(rating(text(), {&word, 1}, NumberWords::unknown));
  }

  /// Whether at least such a share of the words is very doubtful. Noise isn't worth a look by itself.
  bool has_doubt(double least) const {
    const Doubt doubt = doubt_of_words();
    return doubt.doubtful > 0 && doubt.doubtful >= least * doubt.words;
  }
  /// Whether there is so much doubt, and yet some words can be read in their ink.
  bool is_worthwhile(double least) const {
    const Doubt doubt = doubt_of_words();
    const double most = doubt.longer > kWordsOfNoise ? kHalfDoubtful : kMostlyDoubtful;
    return has_doubt(least) && doubt.doubtful <= most * doubt.longer;
  }
  /// Reads the doubtful words, and those beside them, from other ink, and takes what is better.
  void read(const CImage& ink, const CLetterCont* known_letters, ProgressListener progress);
  /// Reads these words by their grey, and some beside them, which may be guessed as well. Takes what is better.
  void read_soft_print(ProgressListener progress);

 private:
  std::span<const LETTER> text() const { return std::as_const(letters_).GetText().subspan(first_); }
  std::span<const LETTER> other_text() const { return std::as_const(other_page_).GetLetters().GetText(); }
  bool is_noise(int word) const { return text()[words_[word].first].marks.has(LetterMark::Noisy); }
  bool is_longer(int word) const { return words_[word].end - words_[word].first > 1; }
  /// A single character is often dirt, in any ink. It is read again only beside other words.
  bool is_doubtful(int word, double limit) const { return is_longer(word) && ratings_[word] < limit; }
  struct Doubt {
    int words = 0;
    int longer = 0;
    int doubtful = 0;
  };
  /// Numbers are as good as known words here, or each page with figures would get a second look.
  Doubt doubt_of_words() const {
    Doubt doubt;
    for (int i = 0; i < std::ssize(words_); ++i) {
      if (is_noise(i)) continue;
      ++doubt.words;
      doubt.longer += is_longer(i);
      doubt.doubtful += is_longer(i) && rating(text(), {&words_[i], 1}) < kVeryDoubtful;
    }
    return doubt;
  }
  /// Very doubtful words, and those near them that aren't sure. Each stretch of them counts as a line of its own.
  std::vector<ReadWord> words_near_doubt() const;
  /// The ink of what is read again on white paper, with the zones that it lies in.
  void fill_page(const CImage& ink);
  std::span<const ReadWord> words_before(const WordMatch& match) const {
    return std::span(words_).subspan(match.first, match.end - match.first);
  }
  double rating_before(const WordMatch& match) const {
    return rating(text(), words_before(match), NumberWords::unknown);
  }
  bool is_better(const WordMatch& match, double lead) const;
  bool is_better_in_other_ink(const WordMatch& match) const;
  bool is_better_soft_reading(const WordMatch& match) const;
  void take_words(bool (SecondLook::*is_taken)(const WordMatch& match) const);
  void replace(const WordMatch& match);
  void log_change(const WordMatch& match) const;

  CPage& page_;
  CLetterCont& letters_;
  int first_;
  std::vector<ReadWord> words_;
  std::vector<double> ratings_;  // of the words
  CPage other_page_;
};

void SecondLook::fill_page(const CImage& ink) {
  CImage kept(ink.x_size(), ink.y_size(), 1, ink.x_resolution(), ink.y_resolution());
  std::vector<bool> has_words(page_.OCRZoneCount());
  const int last = static_cast<int>(words_.size()) - 1;
  for (int i = 0; i <= last; ++i) {
    const bool is_near_doubt = is_doubtful(std::max(i - 1, 0), kDoubtful) || is_doubtful(i, kDoubtful) ||
                               is_doubtful(std::min(i + 1, last), kDoubtful);
    if (!is_near_doubt) continue;
    const I2BOX& box = words_[i].box;
    const int margin = box.height() / 6 + 2;
    const tagRECT area = ink.clip({box.left - margin, box.top - margin, box.right + margin, box.bottom + margin});
    kept.CopyRect({area.left, area.top}, ink, area);
    const int zone = text()[words_[i].first].zone;
    if (zone < std::ssize(has_words)) has_words[zone] = true;
  }
  for (int i = 0; i < page_.OCRZoneCount(); ++i) {
    if (!has_words[i] || runs_up_or_down(page_.OCRZone(i))) continue;
    CZone zone;
    zone.SetRects(page_.OCRZone(i).rects());
    other_page_.InsertUserZone(other_page_.UserZoneCount(), zone);
  }
  kept = without_new_dirt(std::move(kept), *page_.GetImage(kOcrImage));
  other_page_.Attach(kOcrImage, std::make_unique<CImage>(kept));
  other_page_.Attach(kBilevelImage, std::make_unique<CImage>(std::move(kept)));
}

void SecondLook::read(const CImage& ink, const CLetterCont* known_letters, ProgressListener progress) {
  fill_page(ink);
  if (read_other_page(other_page_, page_, {known_letters, kSweeps, progress}))
    take_words(&SecondLook::is_better_in_other_ink);
}

std::string text_of(std::span<const LETTER> letters, std::span<const ReadWord> words) {
  std::u16string text;
  for (const ReadWord& word : words) {
    if (!text.empty()) text += u' ';
    for (const LETTER& letter : letters.subspan(word.first, word.end - word.first)) text += letter.code;
  }
  return utf8_from_utf16(text);
}

void SecondLook::log_change(const WordMatch& match) const {
  const std::span<const ReadWord> words = words_before(match);
  debug_log_line("Second look at %d, %d: \"%s\" was \"%s\"\n", words.front().box.left, words.front().box.top,
                 text_of(other_text(), match.others).c_str(), text_of(text(), words).c_str());
}

/// Whether Greek or Cyrillic letters are all capitals: most look like small ones, and only their line tells them apart.
bool are_foreign_capitals(std::span<const LETTER> letters) {
  const auto is_letter = [](const LETTER& letter) { return ChrUIsAlpha(letter.code); };
  const auto is_capital = [](const LETTER& letter) {
    return !ChrUIsAlpha(letter.code) || (letter.code >= kFirstNonLatin && ChrUIsUpper(letter.code));
  };
  return std::ranges::count_if(letters, is_letter) > 1 && std::ranges::all_of(letters, is_capital);
}

/// What was read anew looks and belongs as what stood in its place.
void SecondLook::replace(const WordMatch& match) {
  if (debug_log_is_on()) log_change(match);
  const int first = first_ + words_[match.first].first, end = first_ + words_[match.end - 1].end;
  const std::vector<LETTER> before(letters_.GetText().begin() + first, letters_.GetText().begin() + end);
  const auto in_place_of = [&before](const LETTER& letter) {
    const int middle = letter.left + letter.right();
    return *std::ranges::min_element(before, {}, [middle](const LETTER& old) {
      return old.is_space() ? INT32_MAX : std::abs(old.left + old.right() - middle);
    });
  };
  const bool is_in_capitals = are_foreign_capitals(before);
  CLetterCont& reading = other_page_.GetLetters();
  letters_.DeleteLetters(first, end - first);
  int at = first;
  for (const ReadWord& word : match.others) {
    if (at > first) letters_.InsertSpace(at++, word.box.left, 1, false);
    for (const LETTER& read : reading.GetText().subspan(word.first, word.end - word.first)) {
      LETTER letter = in_place_of(read);
      letter.left = read.left, letter.top = read.top, letter.width = read.width, letter.height = read.height;
      letter.code = is_in_capitals ? ChrUConv2Upper(read.code) : read.code;
      letter.confidence_byte = read.confidence_byte;
      letter.word_tag = read.word_tag;
      letter.alternatives = 0, letter.alternative_count = 0;
      letter.ends = {};
      letter.marks.clear(LetterMark::Noisy);
      letters_.InsertLetter(at, letter);
      for (const std::u16string& text : reading.Alternatives(read)) letters_.insertAltern(at, text);
      ++at;
    }
    letters_.GetText()[at - 1].ends = LetterEnd::Word;
  }
  letters_.GetText()[at - 1].ends = before.back().ends;
}

bool SecondLook::is_better(const WordMatch& match, double lead) const {
  const double after = rating(other_text(), match.others, NumberWords::unknown);
  const bool was_noise = is_noise(match.first) && is_noise(match.end - 1);
  if (was_noise && after < kDoubtful) return false;
  return after > rating_before(match) + lead;
}

/// Other ink is no reason to change what wasn't doubtful.
bool SecondLook::is_better_in_other_ink(const WordMatch& match) const {
  constexpr double kClearly = 0.1;
  return rating_before(match) < kDoubtful && is_better(match, kClearly);
}

void SecondLook::take_words(bool (SecondLook::*is_taken)(const WordMatch& match) const) {
  const std::vector<WordMatch> matches = match_words(words_, words_of(other_text()));
  // From the last one on, as letters behind a replaced word move.
  for (auto match = matches.rbegin(); match != matches.rend(); ++match)
    if (!match->others.empty() && (this->*is_taken)(*match)) replace(*match);
}

/// Soft print rather hides letters than shows some that aren't there.
bool SecondLook::is_better_soft_reading(const WordMatch& match) const {
  constexpr double kLeastLetters = 0.8;  // of those before
  constexpr double kWithFewer = 0.4, kWithAsMany = 0.1, kWithMore = -0.1;
  const int before = letter_count(words_before(match)), after = letter_count(match.others);
  if (after < kLeastLetters * before) return false;
  return is_better(match, after < before ? kWithFewer : after == before ? kWithAsMany : kWithMore);
}

std::vector<ReadWord> SecondLook::words_near_doubt() const {
  constexpr int kNear = 2;  // words
  constexpr double kSure = 0.7;
  const int count = static_cast<int>(words_.size());
  std::vector<ReadWord> near;
  int last = -1, stretch = 0;
  for (int i = 0; i < count; ++i) {
    const auto is_doubt_beside = [&](int other) {
      return words_[other].line == words_[i].line && ratings_[other] < kVeryDoubtful;
    };
    const auto beside = std::views::iota(std::max(i - kNear, 0), std::min(i + kNear + 1, count));
    if (ratings_[i] >= kSure || std::ranges::none_of(beside, is_doubt_beside)) continue;
    if (last < 0 || last < i - 1 || words_[last].line != words_[i].line) ++stretch;
    near.push_back(words_[i]);
    near.back().line = stretch;
    last = i;
  }
  return near;
}

void SecondLook::read_soft_print(ProgressListener progress) {
  const ProgressScope scope(progress);
  other_page_.GetLetters() = read_soft_words(page_, words_near_doubt());
  take_words(&SecondLook::is_better_soft_reading);
}

/// In one other ink or in two. A cancelled run throws `RunCancelled`.
void read_doubtful_words(CPage& page, const CLetterCont* known_letters, CLetterCont& letters, int first,
                         ProgressListener progress) {
  SecondLook second(page, letters, first);
  if (!second.is_worthwhile(kManyDoubtful)) return;
  const CImage &ink = *page.GetImage(kOcrImage), *const colours = page.GetColours();
  second.read(other_ink(colours, ink, end_if_cancelled), known_letters, progress);
  end_if_cancelled();
  SecondLook third(page, letters, first);
  if (!third.is_worthwhile(kManyLeft)) return;
  const std::optional<CImage> paler = third_ink(colours, ink, end_if_cancelled);
  if (paler) third.read(*paler, known_letters, progress);
}

void read_doubtful_grey(CPage& page, CLetterCont& letters, int first, ProgressListener progress) {
  if (SecondLook look(page, letters, first); look.has_doubt(kManyForGrey)) look.read_soft_print(progress);
}

}  // namespace

RECERR look_again(CPage& page, const CLetterCont* known_letters, CLetterCont& letters, int first,
                  ProgressListener progress) {
  if (!second_look || page.isTextualPdf() || is_test_run()) return 0;
  // Whatever goes wrong here, the page was read.
  const KeepLastError keep;
  run_guarded("second_look", __LINE__, [&] {
    try {
      if (has_soft_print(page)) {
        read_doubtful_grey(page, letters, first, progress);
      } else {
        read_doubtful_words(page, known_letters, letters, first, progress);
      }
      end_if_cancelled();
    } catch (const RunCancelled&) {
      // Without the page's letters, see below.
    }
  });
  if (!run_is_cancelled()) return 0;
  letters.DeleteLetters(first, letters.size() - first);
  return kErrCoreStopped;
}

}  // namespace tevk
