#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <span>
#include <vector>

class JtGUID;
class JtShape;
class JtString;
class JtVertexRecordPool;
namespace Jt {
class AuxVertexField;
}

// Further values that vertex records carry, each field named by a GUID: CAE results, and the identifiers that
// keep equal records apart while a model is edited.

namespace quill {

/// The name of the field with the identifiers, one for the whole process. It holds nothing until the first is
/// made.
JtGUID& recordIdentifierField();

/// Describes a field before it is bound to a pool: kind of value, number of steps and those that hold values.
/// A holder that has a GUID gives it to the field; an empty one gets the field's new one.
int setupAuxVertexField(Jt::AuxVertexField* field, unsigned kind, unsigned char flag, unsigned steps,
                        unsigned char mode, std::span<const int> activeSteps, JtGUID* guid);

bool findAuxField(const JtVertexRecordPool* pool, const JtGUID& guid,
                  Jt::SharedPtr<Jt::AuxVertexField>& field);
bool findAuxFieldByGuidText(const JtVertexRecordPool* pool, const JtString& guidText,
                            Jt::SharedPtr<Jt::AuxVertexField>& field);
bool unbindAuxField(JtVertexRecordPool* pool, const Jt::AuxVertexField* field);

/// Takes a field off the records of a shape and lets equal ones find each other again. 1 also when there was
/// none.
int unbindVertexAuxField(JtShape* shape, const JtGUID& guid);

/// The records of a shape that lie at a point, with all that coincide with them.
bool findCollocatedVertices(JtShape* shape, const float point[3], std::vector<int>& indices);

} // namespace quill
