/*
 * Pops and deletes each line until the list is empty.
 */
#include "engine/model/text_line.h"

namespace tevk {

void textline_list_clear(DLIST<TEXT_LINE>& lines) {
  while (TEXT_LINE* line = lines.pop_front()) delete line;
}

}  // namespace tevk
