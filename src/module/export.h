#pragma once

/// A function that others find by its name in the finished library.
#define YEXPORT extern "C" [[gnu::visibility("default")]]
