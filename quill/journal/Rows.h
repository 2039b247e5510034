#pragma once

#include <quill/journal/Values.h>

// Parameters that are arrays of pointers to arrays of numbers.

namespace quill {

/// Rows of one length, as one list. A row that is missing reads NaN.
inline JournalValue describeMatrix(int numRows, int columns, float* const* rows) {
    JournalValue matrix{.type = "float**", .text = "", .dimension = unsigned(columns)};
    for (int i = 0; rows && i < numRows; ++i)
        for (int j = 0; j < columns; ++j)
            matrix.text += (i || j ? " " : "") + (rows[i] ? describe(rows[i][j]).text : "NaN");
    return matrix;
}

/// A field for each row, which has counts[i] times `multiplier` numbers.
template <class T> JournalValue describeRows(int numRows, const int* counts, int multiplier, T* const* rows) {
    using Written = std::conditional_t<std::is_same_v<T, float>, double, T>; // with all their digits
    const std::string type = describe(T()).type + "*";
    JournalValue list{.type = type + "*", .text = "", .hasFields = true};
    for (int i = 0; rows && i < numRows; ++i) {
        JournalValue row{type, ""};
        for (long j = 0; counts && rows[i] && j < long(counts[i]) * multiplier; ++j)
            row.text += (j ? " " : "") + describe(Written(rows[i][j])).text;
        list.fields.push_back({"[" + std::to_string(i) + "]", row});
    }
    return list;
}

} // namespace quill
