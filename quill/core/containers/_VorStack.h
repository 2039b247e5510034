/*
 * Declares a stack of untyped pointers over a vector; what they point to is not deleted with it.
 */
#pragma once

#include <quill/core/VorStack.h>

#include <vector>

class _VorStack : public VorStack {
  public:
    _VorStack() = default;
    ~_VorStack() override = default;

    int size() override;
    int push(void* newItem) override;
    void* pop() override;
    void* top() override;
    int isEmpty() override;

  private:
    std::vector<void*> _items; // the top is the last
};
