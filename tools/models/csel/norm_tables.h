/*
 * Makes the tables for normalising zones and stores them.
 */
#pragma once
#include <filesystem>

#include "engine/csel/csel_records.h"

namespace tevk {

CSEL_NORM_TABLES make_norm_tables();
void write_norm_file(const std::filesystem::path& path, const CSEL_NORM_TABLES& tables);

}  // namespace tevk
