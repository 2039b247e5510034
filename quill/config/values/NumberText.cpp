/*
 * Decides one character at a time how far a number reaches, so that parseLeading takes 12.5 from
 * "12.5mm" as a real number and 12 as a whole one.
 */
#include <quill/config/values/NumberText.h>

bool quill::continuesNumber(std::string_view number, char next, bool real) {
    const auto has = [number](const char* characters) {
        return number.find_first_of(characters) != std::string_view::npos;
    };
    if (next >= '0' && next <= '9') return true;
    if (next == '+' || next == '-')
        return number.empty() || (real && (number.back() == 'e' || number.back() == 'E'));
    if (!real || has("eE")) return false;
    return next == '.' ? !has(".") : (next == 'e' || next == 'E') && has("0123456789");
}
