/*
 * Declares the stack of entities on which a model is built, its items in an Entities list and its
 * tracing ruled by a debug level.
 */
#pragma once

#include <quill/core/VorEntityStack.h>
#include <quill/core/containers/Entities.h>

class _VorEntityStack : public VorEntityStack {
  public:
    _VorEntityStack() = default;
    ~_VorEntityStack() override;

    void setDebugLevel(DBGLevel debug) override;
    int combineEntities() override;
    int size() override;
    int push(VorEntity* newItem) override;
    VorEntity* pop() override;
    VorEntity* top() override;
    int isEmpty() override;

  private:
    // Tests bits, so one level can switch on several traces.
    bool traces(DBGLevel bit) const { return (_debug & bit) != 0; }
    void indent() const;

    DBGLevel _debug = VorNONE;
    quill::Entities _items; // the top is the last
};
