/*
 * Keeps plain pointers last in, first out, and reports to the journal and the debugging stream.
 * Methods call each other's public forms, so one call can leave several entries and messages.
 */
#include <quill/core/containers/_VorStack.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::post;

int _VorStack::size() {
    Call call(this, className, "size");
    post(VorInfo::VorDEBUG, "VorStack::size() - ", _items.size(), " items...\n");
    return call.result(int(_items.size()));
}

int _VorStack::push(void* newItem) {
    Call call(this, className, "push");
    if (call) call.in("newItem", newItem);
    // size() runs before post does, so its message comes first and the count is the one before the
    // push.
    post(VorInfo::VorDEBUG, "VorStack::push() - Pushed on top of ", size(), " items...\n");
    // Null is never stored, so a null from top() or pop() means that the stack was empty.
    if (newItem) _items.push_back(newItem);
    return call.status(newItem != nullptr);
}

void* _VorStack::pop() {
    Call call(this, className, "pop");
    post(VorInfo::VorDEBUG, "VorStack::pop() - Popped off top of ", size(), " items...\n");
    void* item = nullptr;
    if (!_items.empty()) {
        item = top();
        _items.pop_back();
    }
    return call.result(item);
}

void* _VorStack::top() {
    Call call(this, className, "top");
    post(VorInfo::VorDEBUG, "VorStack::top() - Top of ", size(), " items...\n");
    return call.result(_items.empty() ? nullptr : _items.back());
}

int _VorStack::isEmpty() {
    Call call(this, className, "isEmpty");
    post(VorInfo::VorDEBUG, "VorStack::isEmpty() - Is Empty? ", size() ? "NO!" : "YES!", "\n");
    return call.status(_items.empty());
}
