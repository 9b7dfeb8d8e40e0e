#pragma once
#include <memory>
#include <optional>

#include "engine/fcon/bold/knowledge_base.h"
#include "engine/fcon/records.h"
#include "engine/fcon/write_back.h"

namespace tevk {

/// Lengths in pixels of the page that have the given number of pixels at 300 dots per inch.
struct BOLD_LENGTHS {
  int r;  // dots per inch
  int px2 = r / 150;
  int px3 = r / 100;
  int px4 = r / 75;
  int px5 = r / 60;
  int px6 = r / 50;
  int px9 = r / 33;
  int px20 = r / 15;
  int px37 = r / 8;
  int px40 = 2 * r / 15;
  int px60 = r / 5;
  int px80 = 4 * r / 15;
};

struct CharacterInk;
class MANWIN;
class WordsByFont;

/// From which FONT_GROUP::slant on a font is.
constexpr int kSlanted = 4;

/// Of letters that have none.
inline const FONT_GROUP kNoFont;

/// Decides for a batch which letters are bold, which are italic, and which lines have serifs.
class CBold {
 public:
  explicit CBold(FCON_STATE& state);
  /// Leaves out the work for attributes that nobody wants.
  void classify(Flags<FontAttribute> wanted);

  // Its steps that work alone: words by their letters and the words around them, then by all their ink; words by the
  // stems of their letters
  void voteWords();
  void revise_by_ink();
  void classifyItalic();

 private:
  std::span<FCON_LETTER> letters() const { return state_.galley.batch(); }
  bool has_font(int group) const { return group > 0 && group < static_cast<int>(state_.fonts.size()); }
  const FONT_GROUP& font(int group) const { return has_font(group) ? state_.fonts[group] : kNoFont; }
  bool is_in_table(const FCON_WORD& word) const {
    return word.zone < state_.page.OCRZoneCount() && state_.page.OCRZone(word.zone).type == WT_TABLE;
  }
  /// Whether a neighbour begins at the same column: letters that weren't parted.
  bool shares_box(int letter) const;

  /// Gives the letters of a font the face that most of them came with.
  void unify_faces();
  void mark_letters();

  // Letters by how dark others of the same character are
  void classifyByDensity();
  void count_pair(CharacterInk& character);
  void classify_by_density(int letter, const CharacterInk& character);
  /// Of fonts that are darker than the page.
  void mark_dark_fonts();
  void loadKnowledgeBase();
  /// By samples of known fonts.
  void testLetterByKnowledgeBase(int letter);

  // Letters by the white between their strokes. `shift` says how dark the page is, -20 to 20.
  void mark_by_strokes();
  int pageBaseDensity() const;
  void measureLineWidths();
  void markDefinitelyRegular(int shift);
  void markDefinitelyBold(int shift);
  void showBoldMarks() const;

  // Words by the words around them
  void promote_between_bold();
  void promote_beside_bold(int word);
  void verify_by_fonts(WordsByFont& fonts);
  void demote_isolated(const WordsByFont& fonts);
  void extend_bold_runs(const WordsByFont& fonts);
  void complete_bold_lines();
  /// None when the page has words of both weights.
  std::optional<bool> weight_of_page(int bold_words, int bold_in_last_run) const;
  /// Whether that settled the page's weights.
  bool vote_slanted_runs();

  // Words by those of their zone or line
  void refine_words();
  void boldZonesByMarks();
  void refineZoneWords(int base_density);
  void refineZoneItalic();
  void refineLineMinorities(double factor);

  void showItalicEvidence() const;
  /// Over the image that letters are measured on.
  std::unique_ptr<MANWIN> open_view(std::string_view caption) const;

  // Give the letters what was found for their words, and for most words of their lines
  void apply_weights();
  void apply_line_faces();

  FCON_STATE& state_;
  BOLD_LENGTHS px_;
  std::optional<KNOWLEDGE_BASE> samples_;

  int base_density_ = 0;
  int regular_marks_ = 0;
  int bold_marks_ = 0;
  bool has_one_weight_ = false;  // one font without regular marks

  // Pairs of a character and a font, by what their densities told
  int pairs_ = 0;
  int pairs_without_cut_ = 0;
  int pairs_raised_ = 0;   // the limit, so that none is bold
  int pairs_lowered_ = 0;  // so that all are

  int words_in_long_runs_ = 0;  // of bold words
};

}  // namespace tevk
