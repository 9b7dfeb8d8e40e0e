/*
 * Answers default metrics, whatever the word and region hold.
 */
#include "engine/recog/font_tests.h"

namespace tevk {

WordMetrics fit_word_metrics(const WORD_GRAPH_NODE&, POLY_REGN&) { return {}; }

}  // namespace tevk
