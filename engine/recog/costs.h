#pragma once
#include "engine/recog/choice_costs.h"
#include "engine/recog/choice_selectors.h"
#include "engine/recog/context_keys.h"
