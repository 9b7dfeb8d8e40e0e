#include "host/image/image.h"
