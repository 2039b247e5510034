#pragma once

#include <quill/config/VorParser.h>
#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityPtr.h>

namespace quill {

/// Leads from what a parser is serving to the object that it stands for. The object takes it away when it
/// dies, since the parser may hold on longer.
template <class T> struct ServedObject : VorClientData {
    explicit ServedObject(T* object) : object(object) {}
    T* const object;
};

/// What a context or an action stands for; null when the object has gone, or there was none.
template <class T, class State> T* servedBy(const State& state) {
    VorClientData* data = nullptr;
    state._getClientData(data);
    return data ? static_cast<ServedObject<T>*>(data)->object : nullptr;
}

/// For a parser's callback; null when the object has gone.
template <class T, class State> VorEntityPtr<T> servedObject(VorParser* parser) {
    VorEntity* state = nullptr;
    return parser->getParseState(state) ? servedBy<T>(static_cast<State&>(*state)) : nullptr;
}

} // namespace quill
