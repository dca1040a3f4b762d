#pragma once

#include "platform/signal.h"
