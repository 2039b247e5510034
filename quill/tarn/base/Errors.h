#pragma once

#include <exception>
#include <source_location>
#include <string>

/// Why an operation of the core layer failed. The numbers reach hosts through faults.
enum JtErrorCode : int {
    JtREPORT = 0,
    JtARGUMENT = 1,
    JtPOINTER = 2,
    JtNULL = 3,
    JtINDEX = 4,
    JtSTATE = 5, ///< corrupt state or missing object
    JtNOT_FOUND = 6,
    JtDUPLICATE = 7,
    JtABORTED = 8,
    JtNOT_SUPPORTED = 9,
    JtEXCEPTION = 10,
    JtBAD_FILE = 11, ///< when saving: cannot create
    JtCORRUPT_FILE = 12,
    JtLINE_ENDS = 13, ///< damaged by line-end conversion
    JtNO_FILE = 14,   ///< when saving: cannot write
    JtFILE_EXISTS = 15,
    JtUNREADABLE = 16,
    JtUNWRITABLE = 17,
    JtREAD = 18,
    JtWRITE = 19,
    JtSEEK = 20,
    JtDISK_FULL = 21,
    JtKEY_MISSING = 22,
    JtKEY_WRONG = 23,
    JtKEY_INVALID = 24,
    JtKEY_UNSUPPORTED = 25,
    JtBUFFER_OVERFLOW = 26,
    JtOVERFLOW = 28,
    JtUNDERFLOW = 29,
    JtDOMAIN = 30,
    JtDIVISION_BY_ZERO = 31,
    JtALLOCATION = 32,
    JtTOO_OLD = 33,
    JtTOO_NEW = 34,
    JtASSOCIATION = 35,
    JtABANDONED = 36,
    JtTIMEOUT = 37,
    JtRUNNING = 38,
};

/// One failure: its code and where it was found.
class JtError {
  public:
    JtError(int code, const std::source_location& where) : _code(code), _where(where) {}

    int code() const { return _code; }
    const char* file() const { return _where.file_name(); }
    int line() const { return int(_where.line()); }
    const std::source_location& where() const { return _where; }

  private:
    int _code;
    std::source_location _where;
};

/// Each thread's last recorded failure. Clear it, call, then look: a call that went well leaves it empty.
class JtErrorState {
  public:
    static void clearError();
    static const JtError* error();
};

namespace Jt {

/// The one exception type that leaves the core layer.
class StdException : public std::exception {
  public:
    StdException(int code, const std::source_location& where);

    const char* file() const { return _error.file(); }
    int line() const { return _error.line(); }
    int code() const { return _error.code(); }
    const std::source_location& where() const { return _error.where(); }
    const std::string& message() const { return _message; }
    const char* what() const noexcept override { return _message.c_str(); }

  private:
    JtError _error;
    std::string _message;
};

/// Raises.
[[noreturn]] void throwStdException(int code, std::source_location where = std::source_location::current());
[[noreturn]] void
throwStdExceptionFromErrorState(std::source_location where = std::source_location::current());

/// Records the failure without raising, and answers false, as the caller does.
bool throwStdError(int code, std::source_location where = std::source_location::current());
/// Passes a recorded failure on: keeps it and answers false.
bool rethrowError();

/// A report: work goes on. Code 0 never enters the error state.
void makeStdException(int code, std::source_location where = std::source_location::current());

[[noreturn]] void rethrowAsStdException(const std::source_location& where); ///< only inside a handler

/// Runs a piece of the core layer: whatever it raises becomes a StdException.
template <class F>
decltype(auto) guarded(F&& work, std::source_location where = std::source_location::current()) {
    try {
        return work();
    } catch (...) {
        rethrowAsStdException(where);
    }
}

} // namespace Jt
