#pragma once
// Prepares recognition for a page: models, classifiers and dictionaries of its languages.
#include <cstdint>
#include <span>

#include "host/base/errors.h"

namespace tevk {

class CPage;
struct LETTER;

/// Sets up the classifier that zone location asks, and answers its slot. A page's own letters, if any, are asked in its
/// place.
int init_recognizer_context(int resolution, std::span<const LETTER> letters, CPage& page);
/// For a page that is located without a classifier.
void set_recognizer_resolution(int resolution);

/// Loads the models, once for the process. A file that is missing or damaged, word lists of the page's languages
/// included, is named by the last error.
RECERR load_language_data(CPage& page);
void prepare_page_recognition(int resolution, CPage& page);
/// At the end of every page that was recognised.
void shutdown_recognizer();

/// Switches dictionaries, classifiers and look-alikes to one of the page's languages, or to all of them.
void set_recognition_language(int32_t language);

}  // namespace tevk
