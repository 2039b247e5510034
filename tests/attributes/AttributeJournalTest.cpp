/*
 * Records a run of attribute calls as an XML journal and checks how arrays, structures, unions and
 * returned references are written. The calls are made in a lambda given to journalOf, and the text
 * is then searched for expected fragments in the order of those calls.
 */
#include <Folder.h>
#include <Library.h>

#include <quill/attributes/VorCrosshatchGroup.h>
#include <quill/attributes/VorCrosshatchPattern.h>
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityPtr.h>

namespace {

TEST(AttributeJournal, WritesArraysStructuresAndUnions) {
    const std::string text = journalOf([] {
        const VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
        const float color[] = {0.5f, 0.25f, 0, 1};
        float* read = nullptr;
        material->setAmbientColor(color, VorAttrib::VorFIELD_INHERITANCE_FINALIZE);
        material->getAmbientColor(read);
        VorEntityFactory::deleteMemory(read);

        const VorEntityPtr<VorCrosshatchPattern> pattern = VorEntityFactory::createCrosshatchPattern("p");
        VorCrosshatchGroup* group = nullptr;
        pattern->addGroup(group);
        // The second segment is {3, 4}, so the journal must show 4 as the phantom of segments[1].
        VorCrosshatchLineSegment segments[] = {{1, 2}, {3, 4}}, *copy = nullptr;
        int count;
        float offset;
        group->addLine(2, segments, 0);
        group->getLine(0, count, copy, offset);
        VorEntityFactory::deleteMemory(copy);

        // The parameter type decides which member of the union is written and how many numbers:
        // here two integers, 6 and 7.
        const VorEntityPtr<VorShaderParam> param = VorEntityFactory::createShaderParam(
            VorShaderParam::VorPARAMTYPE_V2I, VorShaderParam::VorVALUECLASS_IMMEDIATE,
            {.intArrayValue = {6, 7}});
        const VorEntityPtr<VorTransform> transform = VorEntityFactory::createTransform();
        *transform *= *transform;
    });

    std::size_t at = 0;
    for (const char* part :
         {R"(name="ambient" type="const float*" value="0.5 0.25 0 1"/>)",
          R"(value="VorAttrib::VorFIELD_INHERITANCE_FINALIZE"/>)",
          R"(<Param use="output" name="ambient" type="float*" value="0.5 0.25 0 1"/>)",
          R"(<Param use="input" name="segments" type="VorCrosshatchLineSegment*">)",
          R"(<Field name="segments[1]" type="VorCrosshatchLineSegment">)",
          R"(<Field name="phantom" type="float" value="4"/>)",
          R"(<Param use="output" name="segments" type="VorCrosshatchLineSegment*">)",
          R"(name="value" type="VorShaderParam::VorShaderValue::intArrayValue" value="6 7"/>)",
          R"(<Return type="VorTransform&amp;")"}) {
        // Each search begins where the last fragment was found, so the fragments must appear in
        // this order. That tells the segments passed to addLine from those that getLine returns.
        const std::size_t found = text.find(part, at);
        ASSERT_NE(found, std::string::npos) << part << "\n" << text.substr(at);
        at = found;
    }
}

} // namespace
