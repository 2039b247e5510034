#pragma once

#include <quill/core/VorString.h>
#include <quill/core/Words.h>

#include <optional>
#include <span>
#include <utility>
#include <variant>
#include <vector>

// The plain values of features, threads, hole elements and positions. Each is one row of Fields.inc, which
// says all there is to it: its accessors, its messages, its key in a file.

namespace quill::features {

enum class Form { text, flag, integer, count, number, word, vector, matrix };

using Numbers = std::vector<double>; // of a vector or a matrix
using Value = std::variant<int, unsigned, double, VorString, Numbers>;
using Words = std::span<const Word<int>>;

struct Limit {
    bool (*refuses)(const Value& value) = nullptr;
    const char* text = nullptr;
    const char* postsAs = nullptr; ///< the class in the heading, where that is not the owner
};

struct Field {
    const char *owner, *stem, *setter, *getter;
    Form form;
    const char* key = nullptr;     ///< null for what a file keeps in another way
    const char* journal = nullptr; ///< the parameter's name, where that is not the key
    Words words = {};
    int unset = 0;                    ///< what stands for no value
    std::optional<int> standard = {}; ///< 0 or 1, for a vector the origin: the getter never fails
    bool omitsStandard = false;       ///< from files
    Limit limit = {};
    const char* missing = nullptr; ///< the getter's message, where that doesn't name the stem
    const char* postsAs = nullptr; ///< the class in its heading, where that is not the owner
    bool vital = false;            ///< a bad value in a file is a warning rather than a message
};
using Fields = std::span<const Field* const>;

/// What is set of one object.
class Values {
  public:
    /// False, with the row's warning, when the row refuses the value.
    bool set(const Field& field, Value value);
    /// Null while there is neither a value nor a default. The pointer is good until the next change.
    const Value* find(const Field& field) const;
    const Value* get(const Field& field) const; ///< the same with the row's warning

    template <class T> std::optional<T> find(const Field& field) const {
        const Value* value = find(field);
        return value ? std::optional(std::get<T>(*value)) : std::nullopt;
    }

  private:
    std::vector<std::pair<const Field*, Value>> _values;
};

} // namespace quill::features
