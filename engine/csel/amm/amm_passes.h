#pragma once
// What the adaptive matcher does with its prototypes between the stages of a page.
namespace tevk {

// These switch off prototypes that look like characters of other classes, and answer how many.
int amm_precore_pass();
int amm_remove_ambigs_pass();

/// Whether the dot has run into the stroke in most samples behind a choice of 'i'; `serial` is the choice's `t`.
bool amm_i_group_majority(int serial);

}  // namespace tevk
