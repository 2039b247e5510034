#pragma once

#include <quill/core/Message.h>
#include <quill/pmi/accessors/Links.h>

namespace quill::pmi {

/// One call about a list of an entity's references: the members of a view, the faces of a region. The
/// operations end the call and answer its status. An adder journals its own parameters.
class References {
  public:
    References(const VorPMIEntity& self, const char* owner, const char* method, int list = 0)
        : call(&self, owner, method), _entity(self.getImpl()), _owner(owner), _method(method), _list(list) {}

    int add(int id, int type, const VorString& path, int reason, const IndexPath& at = {},
            const char* failure = "Failed to add the supplied reference\n", const char* tail = "( ).\n");
    int count(const char* name, int& number,
              const char* failure = "Failed to count the number of references\n");
    int get(int index, LinkOutputs out, const char* subject = "reference");
    int read(int index, LinkOutputs out, const char* subject); ///< for a getter with other parameters
    int unset(int index);
    // For references that are numbered by their index paths. The method journals the parameters.
    int getAt(const IndexPath& at, LinkOutputs out, const char* subject);
    int unsetAt(const IndexPath& at);

    int size(const IndexPath& below = {}) const { return _entity ? _entity->numReferences(_list, below) : 0; }
    bool isWithin(int index, int count) const; ///< says so when it isn't
    int refuse(const char* tail, const char* why, VorInfo::Streams level = VorInfo::VorERROR);

    Call call;

  private:
    int notFound(const char* subject);

    _VorPMIEntityImpl* _entity;
    const char *_owner, *_method;
    int _list;
};

} // namespace quill::pmi
