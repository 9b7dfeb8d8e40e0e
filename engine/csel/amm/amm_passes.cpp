#include "engine/csel/amm/amm_passes.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "engine/csel/amm/amm_distance.h"
#include "engine/csel/amm/amm_parameters.h"
#include "engine/csel/amm/amm_search.h"

namespace tevk {
namespace {

/// A prototype counts as confused with one that differs from it in less than this part of its ink.
INT_THRESHOLD amm_precore_divisor{3};

/// Characters that differ too little for a prototype to be called wrong.
bool look_alike(const AMM_GROUP& group, const AMM_GROUP& other) {
  constexpr std::array<std::u16string_view, 8> kRings = {u",.", u":;", u"ce", u"0O", u"ao", u"bh", u"nu", u"1liI"};
  const CLASSIND& classes = amm_state().classes;
  const char16_t code = classind_entry(classes, group.class_id)->codes[0];
  const CHOICE& other_class = *classind_entry(classes, other.class_id);
  const char16_t other_code = other_class.codes[0];
  const auto holds_both = [&](std::u16string_view ring) {
    return ring.find(code) != ring.npos && ring.find(other_code) != ring.npos;
  };
  return other_class.code_count == 1 && (code == other_code || std::ranges::any_of(kRings, holds_both));
}

struct Mates {
  AMM_LINK nearest;
  int looked_at = 0;
};
/// Looks for the prototype of the same class and font that is most like this one.
Mates find_mate(const AMM_PROTO& proto, int least_samples) {
  Mates mates;
  for (const auto& other : proto.group->protos()) {
    if (other.get() == &proto || !other->usable || other->font_id != proto.font_id) continue;
    if (other->sample_count < least_samples) continue;
    ++mates.looked_at;
    const int distance = amm_proto_image_distance(*other, *proto.kept.front());
    if (!mates.nearest.proto || distance < mates.nearest.distance) mates.nearest = {other.get(), distance};
  }
  return mates;
}

/// Notes the nearest prototype of another class when it is nearer than the mate.
void find_confusion(AMM_PROTO& proto) {
  const float limit = 2 * amm_match_distance() + amm_margin;
  const int farthest = proto.size_weight / std::max<int>(amm_precore_divisor, 1);
  const AMM_IMAGE& image = *proto.kept.front();
  for (const auto& group : amm_state().bl) {
    if (group.get() == proto.group || look_alike(*proto.group, *group)) continue;
    AMM_PROTO* best = amm_group_best(*group, image, limit).proto;
    if (!best) continue;
    const int distance = amm_proto_image_distance(*best, image);
    if (distance >= proto.same.distance || distance >= farthest) continue;
    proto.marks.set(ProtoMark::confused);
    if (!proto.other.proto || distance < proto.other.distance) proto.other = {best, distance};
  }
}

void link_proto(AMM_PROTO& proto) {
  proto.other = proto.same = {};
  if (!proto.usable) return;
  proto.marks.clear(ProtoMark::linked);
  proto.same = find_mate(proto, proto.sample_count).nearest;
  if (proto.same.proto) find_confusion(proto);
}

/// Whether a prototype is rather a misread character of the class that it looks like.
bool is_misread(const AMM_PROTO& proto) {
  const AMM_PROTO* mate = proto.same.proto;
  int mates = 0;
  if (mate->usable) {
    mates = static_cast<int>(std::ranges::count_if(
        proto.group->protos(), [&](const auto& other) { return other->usable && other->font_id == proto.font_id; }));
  } else {
    const Mates found = find_mate(proto, 0);
    mate = found.nearest.proto;
    mates = 1 + found.looked_at;
  }
  const bool is_confused = proto.other.proto && proto.other.proto->usable && proto.other.distance < proto.same.distance;
  if (!is_confused || !mate) return false;
  const bool mate_is_worse = mate->other.proto && (proto.other.distance >= mate->other.distance ||
                                                   (mate->other.distance < mate->same.distance && mates < 3));
  return !mate_is_worse;
}

/// In an order of their own: searches change that of the group.
std::vector<AMM_PROTO*> protos_of(const AMM_GROUP& group) {
  std::vector<AMM_PROTO*> protos;
  for (const auto& proto : group.protos()) protos.push_back(proto.get());
  return protos;
}

/// Links the prototype to one of its class and font that it has nothing in common with; a near one makes it safe.
void link_to_stranger(AMM_PROTO& proto) {
  proto.marks.clear(ProtoMark::linked);
  for (const auto& other : proto.group->protos()) {
    if (other.get() == &proto || !other->usable || other->font_id != proto.font_id) continue;
    const float distance = std::min(amm_proto_to_proto(proto, *other), amm_proto_to_proto(*other, proto)) / 2;
    proto.marks.set(ProtoMark::linked, distance > amm_match_distance());
    if (distance <= amm_match_distance()) return;
    proto.other.proto = other.get();
  }
}

}  // namespace

int amm_precore_pass() {
  int disabled = 0;
  for (const auto& group : amm_state().bl) {
    const std::vector<AMM_PROTO*> protos = protos_of(*group);
    for (AMM_PROTO* proto : protos) link_proto(*proto);
    for (AMM_PROTO* proto : protos) {
      if (!proto->usable || !proto->same.proto || !is_misread(*proto)) continue;
      proto->usable = false;
      ++disabled;
    }
  }
  return disabled;
}

int amm_remove_ambigs_pass() {
  constexpr float kPoorScore = -10000;
  for (const auto& group : amm_state().bl)
    for (const auto& proto : group->protos())
      if (proto->usable) link_to_stranger(*proto);
  int disabled = 0;
  for (const auto& group : amm_state().bl) {
    for (const auto& proto : group->protos()) {
      if (!proto->usable || !proto->marks.has_any(Flags(ProtoMark::linked) | ProtoMark::confused)) continue;
      if (proto->score >= kPoorScore || !proto->other.proto || proto->other.proto->score <= proto->score) continue;
      proto->usable = false;
      ++disabled;
    }
  }
  return disabled;
}

bool amm_i_group_majority(int serial) {
  const int class_id = classind_find_or_add_char(amm_state().classes, u'i');
  const AMM_GROUP* group = serial == 0 ? nullptr : amm_find_group(amm_state().bl, class_id);
  if (!group) return false;
  const AMM_PROTO* proto = group->find_proto(serial);
  return proto && proto->tall_outline_count >= 2 && 2 * proto->tall_outline_count > proto->sample_count;
}

}  // namespace tevk
