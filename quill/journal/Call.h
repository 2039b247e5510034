#pragma once

#include <quill/journal/Values.h>

#include <vector>

namespace quill {

/// One journaled call, on the stack of the method that serves it:
///
///     Call call(this, className, "getMass");
///     if (call) {
///         call.in("method", method);
///         call.out("mass", mass);
///     }
///     ...
///     return call.status(1);
///
/// Outputs are named once and written at the end, so that early returns need nothing more. What a failed call
/// may have left untouched, pointers and arrays, is written as null then and never followed. An exception
/// closes the entry without a result, and so does leaving a method that has none. With the journal off a call
/// costs a few tests. `if (call)` holds only while this very call is written down. Whatever the
/// method calls stays out of the journal until the Call is destroyed: make it the first local.
class Call {
  public:
    /// What is special about a parameter: call.out("faults", faults, {.evenOnFailure = true}).
    struct Form {
        const char* nameOnEntry; ///< where an output has another name at first
        const char* type;        ///< in place of the one that C++ knows, for a typedef
        bool evenOnFailure;      ///< the method sets this output on every way out
    };

    Call(const VorEntity* self, const char* owner, const char* name) {
        if (_on) [[unlikely]]
            begin(self, owner, name);
    }
    Call(const void* self, const char* owner, const char* name) { // an object that is no entity
        if (_on) [[unlikely]]
            begin(self, owner, name);
    }
    Call(const char* owner, const char* name) { // a static method
        if (_on) [[unlikely]]
            begin(static_cast<const VorEntity*>(nullptr), owner, name);
    }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;
    ~Call() {
        if (_on) [[unlikely]]
            leave();
    }

    explicit operator bool() const { return _outputs != nullptr; }

    template <class T> void in(const char* name, const T& value) {
        input(name, &value, [](const void* v) { return describeParam(*static_cast<const T*>(v)); });
    }
    /// An entity under another declared class than its pointer's; "" gives its own class.
    void in(const char* name, const VorEntity* entity, const char* declared) {
        journalWriteParam(name, describeEntity(entity, declared), true);
    }
    /// A value whose text is made by hand.
    void in(const char* name, const JournalValue& value) { journalWriteParam(name, value, true); }
    template <class T> void in(const char* name, const T& value, const Form& form) {
        input(name, &value, [](const void* v) { return describeParam(*static_cast<const T*>(v)); }, form);
    }
    /// An enumerator, for code that serves many enumerations with one body.
    void in(const char* name, int value, EnumText names);
    template <class T> void array(const char* name, int count, T* values, const Form& form = {}) {
        input(name, describeArray(count, values), form);
    }

    /// The value now and again on return. A pointer is read only on return: until then it may be anything.
    template <class T> void out(const char* name, T& value, const Form& form) {
        const auto describe = [](const void* v) {
            return describeParam(*static_cast<T*>(const_cast<void*>(v)));
        };
        if constexpr (std::is_pointer_v<T>) {
            const T none = nullptr;
            input(name, &none, describe, form);
        } else {
            input(name, &value, describe, form);
        }
        later({name, &value, nullptr, 0,
               [](const Output& o, bool failed) {
                   if constexpr (std::is_pointer_v<T>)
                       if (T none = nullptr; failed) return describeParam(none);
                   return describeParam(*static_cast<T*>(o.value));
               },
               form});
    }
    template <class T> void out(const char* name, T& value, const char* nameOnEntry = nullptr) {
        out(name, value, Form{.nameOnEntry = nameOnEntry});
    }
    void out(const char* name, int& value, EnumText names, const char* nameOnEntry = nullptr);
    /// A buffer of the caller's that the method fills with `count` values.
    template <class T> void outArray(const char* name, int count, T* values, const Form& form) {
        input(name, describeArray(0, values), form);
        later({name, values, nullptr, count,
               [](const Output& o, bool failed) {
                   return describeArray(failed ? 0 : o.fixedCount, static_cast<T*>(o.value));
               },
               form});
    }
    template <class T>
    void outArray(const char* name, int count, T* values, const char* nameOnEntry = nullptr) {
        outArray(name, count, values, Form{.nameOnEntry = nameOnEntry});
    }
    /// An array that the method makes, with its length.
    template <class T> void outArray(const char* name, const int* count, T** values, const Form& form = {}) {
        input(name, describeArray(0, static_cast<T*>(nullptr)), form);
        later({name, values, count, 0,
               [](const Output& o, bool failed) {
                   return describeArray(failed ? 0 : *o.count, failed ? nullptr : *static_cast<T**>(o.value));
               },
               form});
    }

    /// Of methods that answer 1 for success and 0 for failure.
    int status(int ok) {
        if (_on) [[unlikely]]
            finishStatus(ok);
        return ok;
    }
    /// Of methods that answer a count, a text, an entity, ... A method that answers an object itself says
    /// result<VorTransform&>(*this).
    template <class T> T result(T value) {
        static_assert(!std::is_base_of_v<VorEntity, T>, "this would answer a copy");
        if (_on) [[unlikely]] {
            const auto describe = [](const void* v) {
                return describeReturn(*static_cast<const std::remove_reference_t<T>*>(v));
            };
            if constexpr (std::is_arithmetic_v<T>)
                finishResult(&value, describe, value == 0);
            else
                finishResult(&value, describe, false);
        }
        return value;
    }

  private:
    struct Output {
        const char* name;
        void* value;
        const int* count;
        int fixedCount;
        JournalValue (*describe)(const Output&, bool failed);
        Form form;
        EnumText names;
    };

    void begin(const VorEntity* self, const char* owner, const char* name);
    void begin(const void* self, const char* owner, const char* name);
    void record();
    void later(const Output& output);
    void finish(const JournalValue* result, bool failed = false);
    void finishStatus(int ok);
    void leave();

    // Out of line, so that a method pays nothing for texts that it doesn't write.
    using Describe = JournalValue (*)(const void*);
    void input(const char* name, const void* value, Describe describe);
    void input(const char* name, const void* value, Describe describe, const Form& form);
    void input(const char* name, const JournalValue& value, const Form& form);
    void finishResult(const void* value, Describe describe, bool failed);

    bool _on = journalOn; // read once: init and fini switch it inside a call
    std::vector<Output>* _outputs = nullptr;
};

} // namespace quill
