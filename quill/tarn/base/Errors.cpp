/*
 * Keeps the last failure of each thread and turns failures into StdException. Recording and
 * raising are separate: throwStdError() only stores, while throwStdExceptionFromErrorState()
 * raises what was stored.
 */
#include <quill/tarn/base/Errors.h>

#include <new>
#include <optional>
#include <stdexcept>

namespace {

thread_local std::optional<JtError> lastError;

} // namespace

void JtErrorState::clearError() { lastError.reset(); }
const JtError* JtErrorState::error() { return lastError ? &*lastError : nullptr; }

namespace Jt {

StdException::StdException(int code, const std::source_location& where)
    : _error(code, where), _message("core error " + std::to_string(code) + " at " + where.file_name() + ":" +
                                    std::to_string(where.line())) {}

void throwStdException(int code, std::source_location where) { throw StdException(code, where); }

// Keeps the code and place of the recorded failure; where serves only when none is recorded. The
// record is not cleared.
void throwStdExceptionFromErrorState(std::source_location where) {
    if (lastError) throw StdException(lastError->code(), lastError->where());
    throw StdException(JtEXCEPTION, where);
}

bool throwStdError(int code, std::source_location where) {
    // A report leaves an earlier failure in place.
    if (code != JtREPORT) lastError.emplace(code, where);
    return false;
}

bool rethrowError() { return false; }

void makeStdException(int code, std::source_location where) { throwStdError(code, where); }

// The bare throw raises the current exception again to sort it by type; with none active, it would
// end the program.
void rethrowAsStdException(const std::source_location& where) {
    try {
        throw;
    } catch (const StdException&) {
        throw;
    } catch (const std::bad_alloc&) {
        throw StdException(JtALLOCATION, where);
    } catch (const std::length_error&) {
        throw StdException(JtINDEX, where);
    } catch (const std::out_of_range&) {
        throw StdException(JtINDEX, where);
    } catch (...) {
        throw StdException(JtEXCEPTION, where);
    }
}

} // namespace Jt
