#pragma once
namespace tevk {

/// From now on each page that is read is compared with the reference that the parameter `arg_t` names.
void plug_in_ground_truth_run();

}  // namespace tevk
