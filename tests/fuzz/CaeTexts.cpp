// Reads whatever bytes come as the texts in which a part keeps its CAE data: the visuals, the results and
// their legends, with a zero byte between them. The part's records have the fields that the seed names.
#include <roads/Models.h>
#include <roads/content/Cae.h>

#include <quill/cae/model/_VorCaeManager.h>
#include <quill/cae/visuals/_VorCae.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/vertices/AuxFields.h>
#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <numeric>

namespace {

// The GUID is zero but for its last byte, so name 1 gives the one ending in 01, as the identifiers
// of the CAE seed have it, and name 2 the one its results field has.
void addField(JtVertexRecordPool& pool, std::uint8_t name, unsigned kind, unsigned steps) {
    const auto field = Jt::make<Jt::AuxVertexField>();
    std::array<std::uint8_t, 16> bytes{};
    bytes.back() = name;
    JtGUID guid(bytes);
    quill::setupAuxVertexField(field.get(), kind, 1, steps, 0, std::array{0, 2}, &guid);
    pool.bindAuxField(field);
    // Integer fields number the records from 1, so four records get 1, 2, 3, 4; when ints gives
    // null, the values stay as they were set up.
    if (std::int32_t* numbers = field->ints(0)) std::iota(numbers, numbers + pool.numVtxRecs(), 1);
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    VorEntityFactory::init();
    VorInfo::setFilter(VorInfo::VorERROR);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Built from both ends of the data, so zero bytes stay in the string and can part the texts.
    std::istringstream texts(std::string(data, data + size));
    std::string text;
    std::getline(texts, text, '\0');
    if (const auto visuals = quill::readCaeXml(text)) quill::writeCaeXml(*visuals);

    const auto level = Jt::make<JtGroup>();
    // Input that ends early leaves out the later properties: "a", zero, "b" gives visuals and
    // results but no legend.
    for (const char* key : {quill::caeResultsKey, quill::caeLegendKey})
        if (std::getline(texts, text, '\0'))
            level->addProp(Jt::make<JtStringPropAtom>(key), Jt::make<JtStringPropAtom>(text.c_str()));
    // A new part for each input, so fields do not pile up on one pool from run to run.
    const auto part = models::part("plate");
    VorShape* shape = nullptr;
    part->getPolyShape(shape, 0, 0);
    JtVertexRecordPool& pool = *_VorShape::cast(shape)->topoMesh()->vtxRecPool();
    addField(pool, 1, Jt::AuxVertexField::tInt32, 1);
    addField(pool, 2, Jt::AuxVertexField::tDouble3, 3);

    _VorCaeManager& manager = *_VorCaeManager::instance();
    const VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList();
    manager.readJSON(*level, *_VorPart::cast(part), faults);
    content::describeCaeResults();
    // The manager outlives this call, so what one input left there must go before the next.
    manager.destroyAll();
    manager.headers.clear();
    return 0;
}
