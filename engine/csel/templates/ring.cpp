/*
 * Splices and unlinks circular doubly linked rings, in which a lone element links to itself.
 */
#include "engine/csel/templates/ocr_pool.h"

namespace tevk {

void ring_insert_after(RING_LINK& element, RING_LINK& place) {
  // element may bring a whole ring along, up to last.
  RING_LINK* last = element.h_back;
  last->h_next = place.h_next;
  place.h_next->h_back = last;
  place.h_next = &element;
  element.h_back = &place;
}

void ring_unlink(RING_LINK& element) {
  element.h_back->h_next = element.h_next;
  element.h_next->h_back = element.h_back;
  element.h_next = element.h_back = &element;
}

}  // namespace tevk
