#pragma once
// A page: its images, and what a caller and the engine put on it.
#include <array>
#include <bitset>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/image/image.h"
#include "host/image/shapes/broken_rules.h"
#include "host/image/shapes/print_direction.h"
#include "host/page/frame.h"
#include "host/page/letter.h"
#include "host/page/page_descriptor.h"
#include "host/page/page_line.h"
#include "host/page/pdf_info.h"
#include "host/page/zone.h"
#include "host/text/languages.h"

namespace tevk {

struct PPARSE_CONTEXT;
class MrcClass;

/// Images of a page, by index. All but the first two lie on the same pixels.
enum PageImage {
  kOriginalImage = 0,  // only of pages that come with PDF information
  kColourImage = 2,    // colour or grey
  kBilevelImage = 3,   // for finding zones
  kOcrImage = 4,       // bilevel, for reading; letters lie on it
  kPageImageCount = 5,
};

enum class PreprocFlag : uint32_t {
  BilevelFromColour = 0x2,
  NotTagged = 0x40,
  Tagged = 0x80,
  Inverted = 0x800,
  ZonePassForced = 0x40000000,
};

enum class PageFlag : uint32_t {
  SkipDotTypeDetection = 1u << 1,
  SkipHintImage = 1u << 3,
};

enum class FillingMethod { Normal = 1, DotMatrix = 2 };

/// From a point of the scan to the pixels of the page's images: a turn, then a shift.
struct PageTransform {
  double xx = 1, xy = 0, yx = 0, yy = 1;
  double dx = 0, dy = 0;
};

class CPage : public CZoneContainer {
 public:
  CPage();
  /// Shares nothing with the source. The engine's data stay with the source.
  explicit CPage(const CPage& source);
  CPage& operator=(const CPage&) = delete;
  ~CPage();

  /// The page behind a handle that a caller gave; null when no page lives there.
  static CPage* CheckHandle(const void* handle);

  /// Fills the image slots from a scan of any depth: a colour or grey one becomes image 2 and is made bilevel. A coarse
  /// one is enlarged first. A huge one may have been reduced on the way from its file, whose size then tells
  /// coordinates. Print that lies on its side or stands on its head is turned upright.
  void load(CImage scan, std::optional<I2COORD> size_in_file = {});
  /// Which turns the print may still need.
  PrintDoubt direction_doubt() const { return settings_.direction_doubt; }
  /// Ends the doubt: turns the images clockwise.
  void settle_direction(int quarter_turns);
  /// Whether needles printed the page, in dots that don't touch; its images show strokes.
  bool is_dotted() const { return settings_.is_dotted; }
  /// Rules that were printed as dots or dashes, on the bilevel images, which show them solid.
  const std::vector<BrokenRule>& broken_rules() const { return broken_rules_; }

  /// Null when the page has none.
  CImage* GetImage(int index) const;
  /// The colour image in the size that it happens to have: only who asks for it by its index brings it to that of the
  /// others. Null when the page has none.
  const CImage* GetColours() const { return colours_ ? colours_.get() : images_[kColourImage].get(); }
  const Palette* GetColourPalette() const { return GetColours() ? GetColours()->palette() : nullptr; }
  /// Puts an image in place of the one that is there; null clears the place.
  void Attach(int index, std::unique_ptr<CImage> image);
  std::unique_ptr<CImage> Detach(int index);

  int LineCount() const { return static_cast<int>(lines_.size()); }
  const RLINE& Line(int index) const { return lines_[index]; }
  void SetLine(int index, const RLINE& line) { lines_[index] = line; }
  void InsertLine(int index, const RLINE& line) { lines_.insert(lines_.begin() + index, line); }
  void AppendLine(const RLINE& line) { lines_.push_back(line); }
  void DeleteLine(int index) { lines_.erase(lines_.begin() + index); }
  void DeleteLines() { lines_.clear(); }
  const std::vector<RLINE>& Lines() const { return lines_; }
  void SetLines(std::vector<RLINE> lines) { lines_ = std::move(lines); }

  int FrameCount() const { return static_cast<int>(frames_.size()); }
  const CELL_INFO& Frame(int index) const { return frames_[index]; }
  void SetFrame(int index, const CELL_INFO& frame) { frames_[index] = frame; }
  void InsertFrame(int index, const CELL_INFO& frame) { frames_.insert(frames_.begin() + index, frame); }
  void AppendFrame(const CELL_INFO& frame) { frames_.push_back(frame); }
  void DeleteFrame(int index) { frames_.erase(frames_.begin() + index); }
  void DeleteFrames() { frames_.clear(); }
  /// The smallest frame around a zone.
  std::optional<int> GetOCRZoneParentFrameIndex(int zone) const;

  /// Lines and frames that a caller drew before zones were located.
  std::vector<RLINE>& UserLines() { return user_lines_; }
  std::vector<CELL_INFO>& UserFrames() { return user_frames_; }

  /// What was read on the page.
  CLetterCont& GetLetters() { return letters_; }
  const CLetterCont& GetLetters() const { return letters_; }

  /// Indexed by language number.
  std::bitset<kLanguageCount>& GetEnabledLanguages() { return settings_.languages; }
  const std::bitset<kLanguageCount>& GetEnabledLanguages() const { return settings_.languages; }

  uint32_t GetPageDescriptor() const { return settings_.descriptor; }
  void SetPageDescriptor(uint32_t descriptor) { settings_.descriptor = descriptor; }
  Flags<PreprocFlag> GetPreprocFlags() const { return settings_.preproc_flags; }
  void SetPreprocFlags(Flags<PreprocFlag> bits, bool on) { settings_.preproc_flags.set(bits, on); }
  bool GetPageFlag(PageFlag flag) const { return settings_.page_flags.has(flag); }
  void SetPageFlag(PageFlag flag, bool on) { settings_.page_flags.set(flag, on); }
  FillingMethod GetDetectedFM() const { return settings_.filling_method; }
  void SetDetectedFM(FillingMethod method) { settings_.filling_method = method; }
  Colour GetPageColor() const { return settings_.colour; }
  void SetPageColor(Colour colour) { settings_.colour = colour; }
  const std::string& GetPathName() const { return settings_.path; }
  void SetPathName(std::string path) { settings_.path = std::move(path); }
  /// In its file, from 0.
  int GetPageNumber() const { return settings_.page_number; }
  void SetPageNumber(int number) { settings_.page_number = number; }

  /// How far the images are turned clockwise from the scan, besides quarters: the tangent in thousandths.
  int GetActSlope() const { return settings_.slope; }
  void SetActSlope(int slope) { settings_.slope = slope; }
  /// Quarter turns between scan and images.
  int GetRotation() const { return settings_.rotation; }
  void SetRotation(int quarter_turns) { settings_.rotation = quarter_turns; }
  const PageTransform& GetTransformMatrix() const { return settings_.transform; }
  I2COORD GetOriginalSize() const { return settings_.original_size; }
  /// For a page that a caller straightened: how its scan, of the given size, came to lie on the images.
  void SetTransformMatrix(const PageTransform& transform, I2COORD original_size);
  bool is_straightened_by_caller() const { return settings_.is_straightened_by_caller; }
  /// How long a pixel of the scan is on the images.
  double enlargement() const;
  F4COORD TransPre2Or(F4COORD point) const;
  F4COORD TransOr2Pre(F4COORD point) const;
  /// The pixels of the scan that a box on the images covers.
  tagRECT box_on_scan(const tagRECT& box) const;

  /// Null, false and -1 for a page that doesn't come from a PDF file.
  PdfPageInfo* GetPdfInfo() const { return pdf_.get(); }
  void SetPdfInfo(std::unique_ptr<PdfPageInfo> info) { pdf_ = std::move(info); }
  std::unique_ptr<PdfPageInfo> TakePdfInfo() { return std::move(pdf_); }
  bool isTextualPdf() const { return pdf_ && pdf_->textual; }
  CLetterCont* GetPdfLetters() const { return isTextualPdf() ? &pdf_->letters : nullptr; }
  /// How many areas the page draws.
  int GetPdfGraphicsMode() const { return pdf_ ? static_cast<int>(pdf_->graphics.size()) : -1; }

  /// The engine's data of the page. They go when others are set, and with the page at the latest.
  PPARSE_CONTEXT* GetEngineContext() const { return engine_context_.get(); }
  void SetEngineContext(std::shared_ptr<PPARSE_CONTEXT> context) { engine_context_ = std::move(context); }
  /// The page's colour layers.
  MrcClass* GetMrcObject() const { return mrc_object_.get(); }
  void SetMrcObject(std::shared_ptr<MrcClass> object) { mrc_object_ = std::move(object); }

 private:
  mutable std::array<std::unique_ptr<CImage>, kPageImageCount> images_;
  /// The colours of a scan that was enlarged for reading. They are brought to its new size when somebody asks for them.
  mutable std::unique_ptr<CImage> colours_;
  std::vector<BrokenRule> broken_rules_;
  std::vector<RLINE> lines_;
  std::vector<RLINE> user_lines_;
  std::vector<CELL_INFO> frames_;
  std::vector<CELL_INFO> user_frames_;
  CLetterCont letters_;

  /// What a copy of the page takes over as it is.
  struct Settings {
    std::bitset<kLanguageCount> languages;
    uint32_t descriptor = kUserZonesDescriptor;
    Flags<PreprocFlag> preproc_flags;
    Flags<PageFlag> page_flags;
    FillingMethod filling_method = FillingMethod::Normal;
    Colour colour = kWhite;
    std::string path;
    int page_number = 0;
    int slope = 0;
    int rotation = 0;
    PrintDoubt direction_doubt = PrintDoubt::none;
    bool is_dotted = false;
    bool is_straightened_by_caller = false;
    PageTransform transform;
    I2COORD original_size;
  } settings_;

  std::unique_ptr<PdfPageInfo> pdf_;
  // Shared pointers only because they can delete records that this header doesn't know.
  std::shared_ptr<MrcClass> mrc_object_;
  std::shared_ptr<PPARSE_CONTEXT> engine_context_;
};

}  // namespace tevk
