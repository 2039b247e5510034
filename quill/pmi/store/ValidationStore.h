#pragma once

#include <memory>

class _VorCADPropertyStore;

/// The values by which a receiver checks an annotation or a model view. Few have any.
class _VorPMIValidationUser {
  public:
    _VorCADPropertyStore* getValidationStore(bool create);

  protected:
    _VorPMIValidationUser();
    ~_VorPMIValidationUser();

  private:
    std::unique_ptr<_VorCADPropertyStore> _store;
};
