/*
 * Keeps what is known about a fault behind getters, and builds the faults that functions report
 * through lists. The getters give unset values, empty texts or null while a fault has no
 * implementation. createFault() makes a single fault, addFault() appends one to a list, and
 * addToFault() first tries to join the entity to a fault that says the same. coreErrorToFault()
 * translates an exception of the Jt layer into a fault code and a message.
 */
#include <quill/core/VorFault.h>

#include <quill/core/Faults.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/text/Digits.h>

using quill::Call;

_VorFault::_VorFault(VorFault::FaultCode code_, VorFault::FaultSeverity severity_,
                     VorFault::FaultCategory category_)
    : code(code_), severity(severity_), category(category_) {}

_VorFault::_VorFault(VorFault::FaultCode code_, VorFault::FaultSeverity severity_,
                     VorFault::FaultCategory category_, const VorString& message_, VorEntity* first,
                     VorEntity* second, const VorString& context_)
    : code(code_), severity(severity_), category(category_), message(message_), context(context_) {
    // Null entities are left out, so if only the second is given, it becomes the first context
    // entity.
    for (VorEntity* entity : {first, second})
        if (entity) entities.emplace_back(entity);
}

VorFault::~VorFault() { delete _impl; }

// The fault takes over the implementation and deletes it in its destructor, so the caller must
// neither delete it nor give it to a second fault.
VorFault* VorFault::create(_VorFault* impl) {
    auto* fault = new VorFault;
    fault->_impl = impl;
    return fault;
}

VorFault::FaultCode VorFault::getCode() const {
    Call call(this, className, "getCode");
    return call.result(_impl ? _impl->code : VorUNSET_FAULT);
}

VorFault::FaultSeverity VorFault::getSeverity() const {
    Call call(this, className, "getSeverity");
    return call.result(_impl ? _impl->severity : VorUNSET_SEVERITY);
}

VorFault::FaultCategory VorFault::getCategory() const {
    Call call(this, className, "getCategory");
    return call.result(_impl ? _impl->category : VorUNSET_CATEGORY);
}

VorString VorFault::getMessage() const {
    Call call(this, className, "getMessage");
    return call.result(_impl ? _impl->message : VorString());
}

VorString VorFault::getContextString() const {
    Call call(this, className, "getContextString");
    return call.result(_impl ? _impl->context : VorString());
}

// Gives the first entry alone. Its get() can yield null even when later entries still have an
// entity; getContextEntities() passes over such entries.
VorEntity* VorFault::getContextEntity() const {
    Call call(this, className, "getContextEntity");
    return call.result(_impl && !_impl->entities.empty() ? _impl->entities.front().get() : nullptr);
}

// The incoming pointer is overwritten without a look at what it held. The list is made when the
// first entity turns up, so the result is null and the status 0 when there is none.
int VorFault::getContextEntities(VorEntityList*& entities) const {
    Call call(this, className, "getContextEntities");
    if (call) call.out("entities", entities);
    entities = nullptr;
    for (std::size_t i = 0; _impl && i < _impl->entities.size(); ++i)
        if (VorEntity* const entity = _impl->entities[i].get()) {
            if (!entities) entities = new _VorEntityList;
            entities->append(entity);
        }
    return call.status(entities != nullptr);
}

// No fault equals another, and a fault does not even equal itself.
int VorFault::operator==(const VorFault& otherFault) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherFault", otherFault);
    return call.result(0);
}

namespace quill {

// Passes the entity to each entry of each fault in the list. The cast relies on the list holding
// nothing but faults. A null entity or a null list makes the loop end before its first step.
void leaveToHost(const VorEntity* entity, VorEntityList* faults) {
    for (int i = 0; entity && faults && i < faults->length(); ++i) {
        const auto* const fault = static_cast<const VorFault*>((*faults)[i]);
        for (Concerned& concerned : const_cast<_VorFault*>(fault->impl())->entities)
            concerned.leaveToHost(entity);
    }
}

FaultContext::FaultContext(int value) : text(std::to_string(value).c_str()) {}

// Joins the numbers with a colon: 3 and 7 become 3:7.
FaultContext::FaultContext(int first, int second)
    : text((std::to_string(first) + ":" + std::to_string(second)).c_str()) {}

FaultContext::FaultContext(float value) {
    text.setString(std::string(Jt::Digits(value, std::chars_format::general, 6)).c_str());
}

VorFault* createFault(VorFault::FaultCode code, VorFault::FaultSeverity severity,
                      VorFault::FaultCategory category, const VorString& message, VorEntity* first,
                      VorEntity* second, const FaultContext& context) {
    return VorFault::create(new _VorFault(code, severity, category, message, first, second, context.text));
}

// Without a list the fault is not even created, so callers can pass null when nobody wants the
// faults.
void addFault(VorEntityList* faults, FaultKind kind, const char* message, VorEntity* first,
              const FaultContext& context, VorEntity* second) {
    if (faults)
        faults->append(createFault(kind.code, kind.severity, kind.category, message, first, second, context));
}

// Gathers entities with the same trouble in one fault. With the message "Bad edge." the first
// entity gets a fault with just that text. The second joins it, and the text becomes "Bad edge.
// The same goes for 1 more."; with a third it says 2 more. The context is neither compared nor
// updated, so the one of the first entity stays.
void addToFault(VorEntityList* faults, FaultKind kind, const std::string& message, VorEntity* entity,
                const FaultContext& context) {
    // Builds the text that a fault with this many entities must have. It serves both to recognise
    // a fault and to renew its message, so the two can't drift apart. A full stop is put in if the
    // message lacks one.
    const auto textFor = [&](std::size_t entities) {
        if (entities < 2) return message;
        return message + (message.ends_with('.') ? "" : ".") + " The same goes for " +
               std::to_string(entities - 1) + " more.";
    };
    // A null list or a null entity skips the search and goes on to addFault(), which copes with
    // both.
    for (int i = 0; faults && entity && i < faults->length(); ++i) {
        auto& known = const_cast<_VorFault&>(*static_cast<const VorFault*>((*faults)[i])->impl());
        // The text has to fit the number of entities. A fault that addFault() made with two
        // entities still has the plain message, so it does not match and stays as it is.
        if (known.code != kind.code || utf8(known.message) != textFor(known.entities.size())) continue;
        known.entities.emplace_back(entity);
        known.message = textFor(known.entities.size()).c_str();
        return;
    }
    addFault(faults, kind, message.c_str(), entity, context);
}

// A list that the caller brings is emptied and used again; otherwise a new one is made. Either way
// faults is not null afterwards.
void startFaults(VorEntityList*& faults) {
    if (faults)
        faults->clear();
    else
        faults = new _VorEntityList;
}

// The message is always replaced, also for an unknown code.
VorFault::FaultCode coreErrorToFault(const Jt::StdException& error, VorString& message) {
    struct Row {
        const char* text = "Unhandled exception case!";
        VorFault::FaultCode code = VorFault::VorUNKNOWN_FAULT;
    };
    // The error code is the index, so the order of the rows matters and no row may be dropped. The
    // empty one at 27 keeps the floating point overflow at 28. Rows with only a text have the code
    // VorUNKNOWN_FAULT.
    static constexpr Row rows[] = {
        // by JtErrorCode
        {},
        {"Invalid argument.", VorFault::VorINVALID_PARAM_FAULT},
        {"Invalid pointer.", VorFault::VorINVALID_PARAM_FAULT},
        {"Null pointer.", VorFault::VorINVALID_PARAM_FAULT},
        {"Invalid size/index supplied.", VorFault::VorINDEXING_FAULT},
        {"Corrupt state."},
        {"Requested entry could not be found.", VorFault::VorINDEXING_FAULT},
        {"Duplicate entry already exists.", VorFault::VorINDEXING_FAULT},
        {"Operation aborted."},
        {"Operation not supported."},
        {"Exception occurred."},
        {"Bad file.", VorFault::VorFILE_GENERAL_FAULT},
        {"Corrupt file.", VorFault::VorFILE_GENERAL_FAULT},
        {"Corrupt file due to CRLF conversions.", VorFault::VorFILE_GENERAL_FAULT},
        {"File does not exist.", VorFault::VorFILE_GENERAL_FAULT},
        {"File already exists.", VorFault::VorFILE_CREATE_FAULT},
        {"File is unreadable.", VorFault::VorFILE_PERMISSIONS_FAULT},
        {"File is unwritable.", VorFault::VorFILE_PERMISSIONS_FAULT},
        {"File read operation failed.", VorFault::VorFILE_OPEN_FAULT},
        {"File write operation failed.", VorFault::VorFILE_WRITE_FAULT},
        {"File seek operation failed.", VorFault::VorFILE_GENERAL_FAULT},
        {"No space left on device.", VorFault::VorFILE_DISKFULL_FAULT},
        {"Scrambled Jt file key is missing.", VorFault::VorFILE_GENERAL_FAULT},
        {"Scrambled Jt file key is incorrect.", VorFault::VorFILE_GENERAL_FAULT},
        {"Scrambled Jt file key is invalid.", VorFault::VorFILE_GENERAL_FAULT},
        {"Scrambled Jt files not supported.", VorFault::VorFILE_GENERAL_FAULT},
        {"Buffer overflow.", VorFault::VorFILE_GENERAL_FAULT},
        {},
        {"Floating point overflow error.", VorFault::VorFLOATING_POINT_FAULT},
        {"Floating point underflow error.", VorFault::VorFLOATING_POINT_FAULT},
        {"Floating point domain error.", VorFault::VorFLOATING_POINT_FAULT},
        {"Floating point divide by zero error.", VorFault::VorFLOATING_POINT_FAULT},
        {"Allocation failure."},
        {"File version is too old.", VorFault::VorFILE_GENERAL_FAULT},
        {"File version is too new.", VorFault::VorFILE_GENERAL_FAULT},
        {"Bad association."},
        {"Object of operation was abandoned by another process."},
        {"Operation timed out."},
        {"Operation already running."},
    };
    // As an unsigned number a negative code becomes a very large one, so the single comparison
    // below catches codes off either end. They get the default row.
    const unsigned code = unsigned(error.code());
    const Row row = code < std::size(rows) ? rows[code] : Row();
    message = row.text;
    return row.code;
}

} // namespace quill
