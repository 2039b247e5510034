/*
 * Gives the root class one type object, made on first use.
 */
#include <quill/tarn/base/JtBase.h>

const JtType& JtBase::classTypeID() {
    static const JtType type("JtBase", nullptr, nullptr);
    return type;
}
