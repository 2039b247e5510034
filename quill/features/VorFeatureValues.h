#pragma once

#include <quill/core/VorString.h>

// The pairs of calls by which features and their parts set and get a value. Both answer 1 for success. The
// getter of a value that was never set clears its output, posts a warning and answers 0, unless the class
// names a default. Flags are ints, 0 or 1. An empty text counts as not set.

#define VOR_FEATURE_VALUE(Stem, T)                                                                           \
    int set##Stem(T value);                                                                                  \
    int get##Stem(T& value) const;

#define VOR_FEATURE_TEXT(Stem)                                                                               \
    int set##Stem(const VorString& text);                                                                    \
    int get##Stem(VorString& text) const;

#define VOR_FEATURE_VECTOR(Stem)                                                                             \
    int set##Stem(double x, double y, double z);                                                             \
    int get##Stem(double& x, double& y, double& z) const;

/// The axes are entries 0 4 8, 1 5 9 and 2 6 10, the origin is 12 13 14. A matrix whose first or second axis
/// has no length is refused. Without a matrix the getter gives the identity. Files keep 6 digits.
#define VOR_FEATURE_MATRIX(Stem)                                                                             \
    int set##Stem(const double matrix[16]);                                                                  \
    int get##Stem(double matrix[16]) const;
