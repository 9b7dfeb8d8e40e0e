/*
 * Draws the pages of a PDF in helper processes and collects them in the parent. Page n belongs to
 * place n % 4 in drawings_; the helper there sends the file's head once, then for each of its
 * pages a head, the pixels and the text. load_page reads in just that order, so both sides must
 * change together. When a helper fails or falls out of step it is dropped, and a new one begins at
 * the next page wanted from its place.
 */
#include "host/pdf/pdf_pages.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <ranges>
#include <string_view>
#include <utility>

#include "host/pdf/helper_process.h"
#include "host/pdf/pdf_reader.h"

namespace tevk {
namespace {

constexpr std::chrono::seconds kPatience{30};  // most pages are drawn in a twentieth of a second
constexpr std::chrono::seconds kPatienceForText{10};
constexpr int kMostFailures = 5;  // pages that ended the drawing, or took too long

// Crosses between processes as raw bytes, so it may hold plain values but no pointers. The same
// goes for PageHead.
struct FileHead {
  PdfState state;
  int pages;
  bool may_lack_pages;
};

/// Comes before the pixels.
struct PageHead {
  int width, height, bits_per_pixel, resolution;
  I2COORD size;
  bool is_whole;
};

// Checked before an image is made from these numbers. 0 by 0 is sound and means no picture; 10 by
// 0 isn't.
bool is_sound(const PageHead& head) {
  const auto is_side = [](int side) { return side >= 0 && side <= kMaxImageSide; };
  return is_side(head.width) && is_side(head.height) && (head.width > 0) == (head.height > 0) && head.resolution >= 0 &&
         (head.width == 0 || head.bits_per_pixel == 8 || head.bits_per_pixel == 24);
}

/// What the JPEG decoder writes to the error stream goes here: nothing else tells that an image lacks pixels.
class DecoderMessages {
 public:
  // Redirects the error stream of the whole process, so this belongs in a helper and not in the
  // parent.
  DecoderMessages() : file_(memfd_create("messages", MFD_CLOEXEC)) { dup2(file_, STDERR_FILENO); }
  ~DecoderMessages() { close(file_); }
  DecoderMessages(const DecoderMessages&) = delete;

  /// Whether one has come since the last call. Stray bytes between the parts of an image don't matter.
  bool tell_damage() {
    std::array<char, 4096> text{};
    const ssize_t size = pread(file_, text.data(), text.size(), 0);
    if (size <= 0) return false;
    // The error stream shares its position with file_. Without the seek, the next message would
    // land behind a gap of zero bytes.
    if (ftruncate(file_, 0) == 0) lseek(file_, 0, SEEK_SET);
    const std::string_view messages(text.data(), static_cast<std::size_t>(size));
    return std::ranges::any_of(std::views::split(messages, '\n'), [](const auto line) {
      const std::string_view message(line.begin(), line.end());
      return !message.empty() && message.find("extraneous bytes") == message.npos;
    });
  }

 private:
  int file_;
};

// Runs in the helper. With first 2 and step 4 it draws pages 2, 6, 10 and so on.
void draw_pages(std::span<const uint8_t> file, int first, int step, const HelperProcess::Send& send) {
  DecoderMessages messages;
  PdfReader reader(file);
  const FileHead head{reader.state(), reader.pages(), reader.may_lack_pages()};
  send(&head, sizeof head);
  for (int number = first; number < reader.pages(); number += step) {
    const DrawnPage page = reader.draw(number);
    const CImage& image = page.image;
    // tell_damage() stands first so that it runs for each page and empties the messages; otherwise
    // those of a faulty page could be blamed on the next.
    const bool is_whole = !messages.tell_damage() && page.is_whole;
    const PageHead page_head{image.x_size(),       image.y_size(), image.bits_per_pixel(),
                             image.x_resolution(), page.size,      is_whole};
    send(&page_head, sizeof page_head);
    // No length goes ahead: the receiver works it out from the head.
    send(image.data().data(), image.data().size());
    send_text(reader.text(number), send);
  }
}

}  // namespace

PdfPages::PdfPages(std::span<const uint8_t> file, std::string name) : file_(file), name_(std::move(name)) {}
// Defined here, where HelperProcess is a complete type, as the unique_ptr needs to delete it.
PdfPages::~PdfPages() = default;

PdfPage PdfPages::load_page(int number) {
  PdfPage loaded;
  Drawing& drawing = drawing_of(number);
  if (!drawing.is_open) loaded.error = open(drawing);
  if (!loaded.error.empty()) {
    drawing = {};  // who asks again is told the same
    return loaded;
  }
  loaded.pages = pages_;
  // After page 5 this helper comes to page 9. It is set before anything is received, because a
  // failure to receive the page drops the helper anyway.
  drawing.next += static_cast<int>(drawings_.size());
  // Sets helpers to work on up to three pages ahead. Of 6 pages, asking for page 4 starts just
  // page 5. It needs pages_, which open() sets.
  const int next = number + 1, last_ahead = std::min(number + static_cast<int>(drawings_.size()), pages_);
  for (int ahead = next; ahead < last_ahead; ++ahead) drawing_of(ahead);

  HelperProcess& process = *drawing.process;
  const std::string name = pages_ > 1 ? "page " + std::to_string(next) + " of " + name_ : name_;
  PageHead head{};
  bool is_received = process.receive(&head, sizeof head, kPatience) && is_sound(head);
  if (is_received && head.width > 0) {
    loaded.image = CImage(head.width, head.height, head.bits_per_pixel, head.resolution, head.resolution);
    loaded.size = head.size;
    is_received = process.receive(loaded.image.data().data(), loaded.image.data().size(), kPatience);
  }
  if (!is_received) {
    loaded.image = {};
    loaded.error = name + (process.is_late() ? " takes too long to draw" : " can't be drawn");
    // Ends the life of what `process` refers to, so is_late() had to be asked before.
    drawing = {};
    // Failures add up over the whole file, not in a row. If the fifth comes at page 11 of 40,
    // loaded.pages becomes 12, which ends the file there for the caller.
    const bool gives_up = ++failures_ == kMostFailures && next < pages_;
    if (gives_up) loaded.pages = next;
    if (gives_up) loaded.error += ", as others before: the rest isn't read";
    return loaded;
  }
  // A page whose text isn't told is read from its picture.
  if (!receive_text(loaded.text, process, kPatienceForText)) drawing = {};
  // Here the error comes along with whatever was drawn. Damage to the page itself goes before the
  // word on lost pages, which waits for the last page.
  if (!head.is_whole) {
    loaded.error = name + " is damaged" + (loaded.image.is_empty() ? "" : ": some of it may be missing");
  } else if (next == pages_ && may_lack_pages_) {
    loaded.error = name_ + " is damaged or cut off: pages may be missing";
  }
  return loaded;
}

PdfPages::Drawing& PdfPages::drawing_of(int number) {
  const std::size_t turns = drawings_.size();
  Drawing& drawing = drawings_[static_cast<std::size_t>(number) % turns];
  // A helper that stands elsewhere is replaced: if page 5 is wanted again while its helper is at
  // 9, a new one starts at 5 and has to be opened anew.
  if (drawing.process && drawing.next == number) return drawing;
  drawing = {.process = std::make_unique<HelperProcess>([this, number, turns](const HelperProcess::Send& send) {
               draw_pages(file_, number, static_cast<int>(turns), send);
             }),
             .next = number};
  return drawing;
}

// Must be the first to receive from a helper, as the file's head comes before any page.
std::string PdfPages::open(Drawing& drawing) {
  FileHead head{};
  if (!drawing.process->receive(&head, sizeof head, kPatience)) {
    return name_ + (drawing.process->is_late() ? " takes too long to open" : " can't be opened as a PDF file");
  }
  drawing.is_open = true;
  pages_ = head.pages;
  may_lack_pages_ = head.may_lack_pages;
  if (head.state == PdfState::locked) return name_ + " wants a password";
  if (head.state == PdfState::damaged) return name_ + " is damaged: it has no page that can be read";
  return {};
}

}  // namespace tevk
