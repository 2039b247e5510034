#pragma once

#include <quill/tarn/graph/JtPropBase.h>

#include <list>

namespace quill {

/// Puts properties onto a core object. They may share a key: all of them travel, in their order. What the
/// object had under their keys is replaced.
class PropertyWriter {
  public:
    explicit PropertyWriter(JtPropBase& core) : _core(core) {
        for (std::size_t i = 0; i < core.props().size(); ++i) _old.push_back(i);
    }

    void put(JtPropBase::Prop prop) {
        for (auto place = _old.begin(); place != _old.end(); ++place) {
            if (!(*_core.props()[*place].key == *prop.key)) continue;
            _core.replaceProp(*place, std::move(prop));
            _old.erase(place);
            return;
        }
        _core.appendProp(std::move(prop));
    }

  private:
    JtPropBase& _core;
    std::list<std::size_t> _old; // the places that nothing has taken yet
};

} // namespace quill
