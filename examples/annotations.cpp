// Annotates a part with a datum, a position tolerance and a dimension, writes it and reads them back.

#include <quill/quill.h>

#include <iostream>

namespace {

constexpr int faceType = 49, holeFace = 3, baseFace = 1; // as the CAD system numbers the faces

// The class id comes from T itself, so what the factory makes fits the cast. The pointer is good
// as long as the part lives.
template <class T> T* create(VorPart* part) {
    return static_cast<T*>(VorEntityFactory::createPMI(T::classTypeID(), part)); // the part holds it
}

// The datum comes first, because the frame refers to it by its id. Faces are named by number and
// type, never by pointer.
void annotate(VorPart* part) {
    auto* datum = create<VorPMIDatumFeatureSymbol>(part);
    datum->setLabel("A", Visible);
    datum->addReference(baseFace, faceType, "", -1);

    auto* frame = create<VorPMIFeatureControlFrame>(part);
    frame->setCharacteristic(CharacteristicPOSITION, Visible);
    for (int tc = 0; tc < 2; ++tc) {
        // Makes the compartment with index tc, which all setters below need. The first gets 0.2
        // and the second 0.05.
        frame->addToleranceCompartment();
        frame->setToleranceCompartmentValue(tc, tc == 0 ? "0.2" : "0.05", Visible);
        frame->setToleranceCompartmentZoneShape(tc, FCFZoneShapeDIAMETER, Visible);
        frame->addToleranceCompartmentDatum(tc, PRIMARY);
        // The label is only the text to show. The link to the datum is the id and type in the next
        // call, and printTolerances follows that one.
        frame->setToleranceCompartmentDatumLabel(tc, PRIMARY, 0, "A", Visible);
        frame->setToleranceCompartmentDatumReference(tc, PRIMARY, 0, datum->getId(), datum->getCadType(), "",
                                                     -1);
    }
    // Makes leader 0, which the next two calls fill.
    frame->addLeader();
    frame->setLeaderArrowType(0, ArrowTypeFILLED, Visible);
    frame->setLeaderReference(0, holeFace, faceType, "", Visible);

    auto* dimension = create<VorPMIDimension>(part);
    dimension->setType(TypeRADIAL, Visible);
    dimension->setValue(0.008, Visible);
    dimension->setUpperDelta(0.0001, Visible);
    dimension->addReference(holeFace, faceType, "", -1);
    VorPMIText* text = nullptr;
    // A text is built from the outside in: first the dimension text 0, then the text within it,
    // which comes back in `text`, and at last its item.
    dimension->addDimensionText();
    dimension->setDimensionTextPosition(0, PlacementAFTER, Visible);
    dimension->addDimensionTextText(0, text);
    text->addItem("THRU");

    // What a viewer draws for it
    const int starts[] = {0, 2};
    // Three numbers make a point, so the line goes from the origin to x = 0.008, the value of the
    // dimension. The starts 0 and 2 mark one line made of points 0 and 1.
    const double line[] = {0, 0, 0, 0.008, 0, 0}, box[] = {0, 0, 0.012, 0, 0, 0.003};
    dimension->setVisualPolylines(3, 2, 0, starts, nullptr, line);
    dimension->addVisualTextData("8 THRU", box, 1, 0, 0);
}

// Takes the first frame of the part and fails if there is none or it is not valid.
bool printTolerances(VorPart* part) {
    VorPMIEntity* entity = nullptr;
    if (!part->getPMI(0, entity, VorEntity::VorPMIFEATURECONTROLFRAME) || !entity->validate()) return false;
    const auto* frame = static_cast<VorPMIFeatureControlFrame*>(entity);
    int count = 0;
    frame->numToleranceCompartment(count);
    for (int tc = 0; tc < count; ++tc) {
        VorString value, path, label;
        int id = 0, type = 0;
        frame->getToleranceCompartmentValue(tc, value);
        frame->getToleranceCompartmentDatumReference(tc, PRIMARY, 0, id, type, path);
        // Looks the datum up in the part that was read, by the id from the file. It may overwrite
        // `entity`, since `frame` has kept its own pointer.
        if (!part->findPMI(id, VorEntity::VorPMIDATUMFEATURESYMBOL, entity)) return false;
        static_cast<VorPMIDatumFeatureSymbol*>(entity)->getLabel(label);
        std::cout << "Position within " << value << " of datum " << label << "\n";
    }
    // Two, as annotate made them; the output is 0.2 and then 0.05, both of datum A.
    return count == 2;
}

} // namespace

int main() {
    VorEntityFactory::init();
    // Outside the block, as it must outlive the pointers there, which let go before the library
    // ends.
    bool ok = false;
    {
        VorEntityPtr<VorPart> plate = VorEntityFactory::createPart("plate", 1);
        annotate(plate);
        VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
        exporter->setExportPath("example-out");
        exporter->exportJt(plate);

        VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
        // The file is named after the part, "plate", in the folder given to the exporter.
        VorEntityPtr<VorHierarchy> read = importer->import("example-out/plate.jt");
        // The order matters: a failed import is ruled out before the type is asked, and the type
        // before the cast.
        ok = read && read->isOfType(VorEntity::VorPART) && printTolerances(static_cast<VorPart*>(read.get()));
    }
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
