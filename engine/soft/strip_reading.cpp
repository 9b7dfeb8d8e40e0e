#include "engine/soft/strip_reading.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "engine/recog/search/trigram_model.h"
#include "engine/run/run_state.h"
#include "host/text/characters.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

constexpr std::size_t kMostPaths = 48;
// In natural logarithms
constexpr float kMostBehind = 7;  // the best path: others aren't worth another column
/// The network learnt from letters in no order: it thinks all of them rare.
constexpr float kLetterGain = 3.7F;
constexpr float kKnownGain = 0.6F, kNumberGain = 0.3F;  // for each letter of such a word
constexpr float kTrigramWeight = 0.7F;

/// In columns, of the narrowest print.
int least_width(char16_t code) {
  constexpr std::u16string_view kNarrow = u" .,:;!|'\"\u2018\u2019()[]/-1Iijlfrt\u00ec\u00ed\u00ee\u00ef";
  return kNarrow.find(code) != kNarrow.npos ? 1 : 4;
}

/// The last word of a text.
struct LastWord {
  LastWord behind_letter(char16_t code) const { return {known.advance(code), number.advance(code), length + 1}; }
  bool is_known() const { return known.is_set() && known.at_end(); }
  /// What it wins as it stands, or for what it may become.
  float gain(bool is_over) const {
    const auto fits = [is_over](const PFSM& words) { return words.is_set() && (!is_over || words.at_end()); };
    return (fits(known) ? kKnownGain : fits(number) ? kNumberGain : 0) * static_cast<float>(length);
  }

  PFSM known = dict_mgr().get_dict_machine();  // not set where no known word goes on so
  PFSM number = dict_mgr().get_number_machine();
  int length = 0;
};

/// A text, as its last letter and the text before that.
struct Text {
  int before = -1;
  int output = -1;  // of the network, for the letter
  char16_t code = u' ';
  int column = 0;         // where the letter most likely stands
  float likelihood = 0;   // that it stands there
  float looks = 0;        // how likely it's that letter, by the network
  float gain = 0;         // of all letters, and of the words before the last one
  float hope = 0;         // what the last word wins if it ends as well as it began
  int first_longer = -1;  // of the texts with one letter more
  int next_longer = -1;   // than the text before this one
  int next_path = -1;     // its place among the next paths

  bool ends_word() const { return code == u' '; }
};

/// All ways through the columns so far that spell a text: those that end between letters, and in its last letter. What
/// they are likely is only told against others of the same column.
struct Path {
  int text = 0;
  float between = 0;
  float inside = 0;
  float sum = 0;     // of both, once the column is done
  float rating = 0;  // its logarithm with what the text wins
};

/// A letter that may begin in a column.
struct LikelyLetter {
  int output;
  float chance;
  float behind;  // certainty, as a logarithm
};

class Search {
 public:
  explicit Search(const StripNetwork& network)
      : codes_(network.codes),
        between_(static_cast<int>(std::ranges::find(codes_, kBetweenLetters) - codes_.begin())),
        characters_(codes_.begin(), codes_.end()),
        texts_(1),
        last_words_(1),
        paths_{{.sum = 1}},
        longer_(codes_.size()) {
    std::ranges::transform(codes_, std::back_inserter(widths_), least_width);
  }

  void read_column(std::span<const float> chances, int column);
  std::vector<StripWord> best_words(std::span<const float> chances) const;

 private:
  /// A figure that looks like two, as a blurred 5 like 8 and 5, would be spelt as both.
  bool has_room(const Text& before, int output, int column) const {
    return before.output < 0 || 2 * (column - before.column) >= widths_[before.output] + widths_[output];
  }
  float gain_of_letter(const Text& before, int output) const;
  float sureness_between(int before, int text, std::span<const float> chances) const;
  std::optional<int> longer_text(const Path& path, const LikelyLetter& letter, float least);
  float rating_without_letter(const Path& path, std::span<const float> chances) const;
  void note_places(std::span<const float> chances, int column);
  void note_longer_texts(int text);
  Path& next_path(int text);
  void keep_best();

  std::span<const char16_t> codes_;
  int between_;                               // the output for `kBetweenLetters`
  std::vector<TrigramCharacter> characters_;  // of the codes
  std::vector<int> widths_;                   // of the codes, at least
  std::vector<Text> texts_;
  std::vector<LastWord> last_words_;  // of the texts
  std::vector<Path> paths_, next_paths_;
  std::vector<LikelyLetter> likely_;
  std::vector<int> longer_;  // a text for each output: the path's with that letter behind it, if there is one
};

float Search::gain_of_letter(const Text& before, int output) const {
  static const TrigramCharacter kSpace(u' ');
  constexpr float kUnit = 2.302585F / 8192;  // of the trigrams' scores
  if (before.ends_word()) return kLetterGain;
  const Text& first = texts_[before.before];
  const int score = trigram_model().score(first.ends_word() ? kSpace : characters_[first.output],
                                          characters_[before.output], characters_[output], 0, TrigramMode::letter);
  return kLetterGain + kTrigramWeight * kUnit * static_cast<float>(score);
}

/// The text with one letter more; none where that is new and can't reach the least rating.
std::optional<int> Search::longer_text(const Path& path, const LikelyLetter& letter, float least) {
  const int before = path.text, output = letter.output;
  Text& start = texts_[before];
  if (const int text = longer_[output]; texts_[text].before == before) return text;
  const float gain = codes_[output] == u' ' ? 0 : gain_of_letter(start, output);
  if (path.rating - letter.behind + gain + kKnownGain < least) return {};
  const int text = static_cast<int>(texts_.size());
  Text longer{.before = before, .output = output, .code = codes_[output], .gain = start.gain + gain};
  longer.next_longer = std::exchange(start.first_longer, text);
  if (longer.ends_word()) {
    longer.gain += last_words_[before].gain(true);
    last_words_.emplace_back();
  } else {
    last_words_.push_back(last_words_[before].behind_letter(longer.code));
    longer.hope = last_words_.back().gain(false);
  }
  texts_.push_back(longer);
  return text;
}

/// By the ways that are in the letter there: its looks alone might put the first of two alike where the second stands.
void Search::note_places(std::span<const float> chances, int column) {
  float most = 0;
  for (const Path& path : next_paths_) most = std::max({most, path.inside, path.between});
  for (const Path& path : next_paths_) {
    Text& text = texts_[path.text];
    if (text.output < 0) continue;
    const float looks = chances[text.output], likelihood = path.inside / most * looks;
    if (likelihood <= text.likelihood) continue;
    text.likelihood = likelihood;
    text.looks = looks;
    text.column = column;
  }
}

Path& Search::next_path(int text) {
  int& place = texts_[text].next_path;
  if (place < 0) {
    place = static_cast<int>(next_paths_.size());
    next_paths_.push_back({.text = text});
  }
  return next_paths_[place];
}

void Search::keep_best() {
  for (Path& path : next_paths_) {
    Text& text = texts_[path.text];
    text.next_path = -1;
    path.sum = path.between + path.inside;
    // Without hope, a known word would be given up before its end.
    path.rating = std::log(path.sum) + text.gain + text.hope;
  }
  const Path best = *std::ranges::max_element(next_paths_, {}, &Path::rating);
  std::erase_if(next_paths_, [&best](const Path& path) { return path.rating < best.rating - kMostBehind; });
  if (next_paths_.size() > kMostPaths) {
    std::ranges::nth_element(next_paths_, next_paths_.begin() + kMostPaths, std::greater(), &Path::rating);
    next_paths_.resize(kMostPaths);
  }
  // They would soon be too small.
  for (Path& path : next_paths_) {
    path.between /= best.sum;
    path.inside /= best.sum;
    path.sum /= best.sum;
  }
  std::swap(paths_, next_paths_);
  next_paths_.clear();
}

/// Of a path in the next column, if no letter begins there.
float Search::rating_without_letter(const Path& path, std::span<const float> chances) const {
  const int last = texts_[path.text].output;
  const float sum = path.sum * chances[between_] + (last >= 0 ? path.inside * chances[last] : 0);
  return path.rating + std::log(sum / path.sum);
}

/// `longer_text` finds them there.
void Search::note_longer_texts(int text) {
  for (int longer = texts_[text].first_longer; longer >= 0; longer = texts_[longer].next_longer)
    longer_[texts_[longer].output] = longer;
}

void Search::read_column(std::span<const float> chances, int column) {
  static const float kUnlikely = std::exp(-kMostBehind);
  likely_.clear();
  for (int output = 0; output < std::ssize(chances); ++output)
    if (output != between_ && chances[output] > kUnlikely)
      likely_.push_back({output, chances[output], -std::log(chances[output])});
  std::ranges::sort(likely_, {}, &LikelyLetter::behind);
  const Path& best = *std::ranges::max_element(paths_, {}, &Path::rating);
  const float least = rating_without_letter(best, chances) - kMostBehind;
  for (const Path& path : paths_) {
    const int last = texts_[path.text].output;
    Path& same = next_path(path.text);
    same.between += path.sum * chances[between_];
    if (last >= 0) same.inside += path.inside * chances[last];
    const auto far = std::ranges::partition_point(
        likely_, [&](const LikelyLetter& letter) { return best.rating - path.rating + letter.behind <= kMostBehind; });
    if (far != likely_.begin()) note_longer_texts(path.text);
    for (const LikelyLetter& letter : std::span(likely_.begin(), far)) {
      // The same letter comes twice only with something between.
      const float before = letter.output == last ? path.between : path.sum;
      const bool is_second_space = codes_[letter.output] == u' ' && texts_[path.text].ends_word();
      if (before == 0 || is_second_space) continue;
      if (!has_room(texts_[path.text], letter.output, column)) continue;
      if (const std::optional<int> text = longer_text(path, letter, least))
        next_path(*text).inside += before * letter.chance;
    }
  }
  note_places(chances, column);
  keep_best();
}

/// A letter may look likeliest where the one before it stands, as in "ii".
void keep_in_order(std::span<StripWord> words) {
  double reached = 0;
  for (StripWord& word : words) {
    for (StripLetter& letter : word.letters) letter.column = reached = std::max(reached, letter.column);
  }
}

/// How likely nothing was passed over between two letters that follow each other, or behind the last one.
float Search::sureness_between(int before, int text, std::span<const float> chances) const {
  const int count = static_cast<int>(codes_.size());
  const int end = text > 0 ? texts_[text].column : static_cast<int>(chances.size()) / count;
  std::vector<int> expected{between_};
  if (before > 0) expected.push_back(texts_[before].output);
  if (text > 0 && texts_[text].output != expected.back()) expected.push_back(texts_[text].output);
  float least = 1;
  for (int column = before > 0 ? texts_[before].column + 1 : 0; column < end; ++column) {
    float sum = 0;
    for (const int output : expected) sum += chances[static_cast<std::size_t>(column) * count + output];
    least = std::min(least, sum);
  }
  return least;
}

/// A nought of old-style figures looks like an "o".
void mend_noughts(std::vector<StripLetter>& letters) {
  for (std::size_t i = 1; i < letters.size(); ++i)
    if (letters[i].code == u'o' && ChrUIsDigit(letters[i - 1].code)) letters[i].code = u'0';
}

std::vector<StripWord> Search::best_words(std::span<const float> chances) const {
  const auto best = std::ranges::max_element(paths_, {}, [this](const Path& path) {
    return std::log(path.sum) + texts_[path.text].gain + last_words_[path.text].gain(true);
  });
  std::vector<StripWord> words;
  bool is_inside = false;
  float behind = sureness_between(best->text, 0, chances);
  for (int i = best->text; i > 0; i = texts_[i].before) {
    const Text& text = texts_[i];
    const float before = sureness_between(text.before, i, chances);
    if (!text.ends_word()) {
      if (!is_inside) words.push_back({{}, last_words_[i].is_known()});
      const double chance = text.looks * std::min(before, behind);
      words.back().letters.push_back({text.code, static_cast<double>(text.column), chance});
    }
    behind = before;
    is_inside = !text.ends_word();
  }
  for (StripWord& word : words) {
    std::ranges::reverse(word.letters);
    mend_noughts(word.letters);
  }
  std::ranges::reverse(words);
  keep_in_order(words);
  return words;
}

}  // namespace

std::vector<StripWord> read_strip(const LineStrip& strip, const StripNetwork& network) {
  const std::vector<float> chances = network.read(strip);
  const std::size_t count = network.codes.size();
  Search search(network);
  for (int column = 0; column < strip.size(); ++column) {
    end_if_cancelled();
    search.read_column(std::span(chances).subspan(column * count, count), column);
  }
  return search.best_words(chances);
}

}  // namespace tevk
