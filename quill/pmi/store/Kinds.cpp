/*
 * Ties entity types to the handle classes made for them and to the codes that records carry in
 * files. Two constant tables, kinds and memberKinds, are searched by type through rowOf;
 * finerCodes adds further codes that are only read. A new entity passes mayCreate, gets its handle
 * and implementation in newEntity, then its id, and last goes to the owner's data manager. For
 * files, typeRecord fills a record from the row of a type, and classOfRecord goes the other way,
 * from the code to a type. A new entity class therefore needs its row in kinds, and a case in
 * newImpl if the generic implementation does not suit it.
 */
#include <quill/pmi/store/Kinds.h>

#include <quill/core/Message.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/VorAddress.h>
#include <quill/pmi/VorOrganisation.h>
#include <quill/pmi/VorPMIAnnotationOutline.h>
#include <quill/pmi/VorPMIAnnotationOutlineStyle.h>
#include <quill/pmi/VorPMIAttributeNote.h>
#include <quill/pmi/VorPMIBalloon.h>
#include <quill/pmi/VorPMIBundleDressingNote.h>
#include <quill/pmi/VorPMICalloutDimension.h>
#include <quill/pmi/VorPMICalloutFitDesignation.h>
#include <quill/pmi/VorPMICenterline.h>
#include <quill/pmi/VorPMIChamfer.h>
#include <quill/pmi/VorPMICircleCentre.h>
#include <quill/pmi/VorPMICompositeFeatureControlFrame.h>
#include <quill/pmi/VorPMIContainer.h>
#include <quill/pmi/VorPMICoordinateNote.h>
#include <quill/pmi/VorPMICoordinateSystem.h>
#include <quill/pmi/VorPMICrosshatch.h>
#include <quill/pmi/VorPMICuttingPlaneSymbol.h>
#include <quill/pmi/VorPMIDatumFeatureSymbol.h>
#include <quill/pmi/VorPMIDatumTarget.h>
#include <quill/pmi/VorPMIDesignGroup.h>
#include <quill/pmi/VorPMIDimension.h>
#include <quill/pmi/VorPMIDimensionGeneralToleranceISO.h>
#include <quill/pmi/VorPMIDimensionText.h>
#include <quill/pmi/VorPMIDisplayAreaGeometryGroup.h>
#include <quill/pmi/VorPMIEdgeCondition.h>
#include <quill/pmi/VorPMIEdgeConditionDirection.h>
#include <quill/pmi/VorPMIFastener.h>
#include <quill/pmi/VorPMIFeatureControlFrame.h>
#include <quill/pmi/VorPMIFeatureControlFrameDatumGroup.h>
#include <quill/pmi/VorPMIFeatureControlFrameDatumReference.h>
#include <quill/pmi/VorPMIFeatureControlFrameIndicator.h>
#include <quill/pmi/VorPMIFitDesignation.h>
#include <quill/pmi/VorPMILineWeld.h>
#include <quill/pmi/VorPMILocator.h>
#include <quill/pmi/VorPMIMaterialSpec.h>
#include <quill/pmi/VorPMIMeasurementPoint.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/VorPMINote.h>
#include <quill/pmi/VorPMIOrganisation.h>
#include <quill/pmi/VorPMIParameterDimension.h>
#include <quill/pmi/VorPMIParameterFitDesignation.h>
#include <quill/pmi/VorPMIPartSpec.h>
#include <quill/pmi/VorPMIProcessSpec.h>
#include <quill/pmi/VorPMIReferenceAxis.h>
#include <quill/pmi/VorPMIReferenceCircle.h>
#include <quill/pmi/VorPMIReferenceCylinder.h>
#include <quill/pmi/VorPMIReferencePlane.h>
#include <quill/pmi/VorPMIReferencePoint.h>
#include <quill/pmi/VorPMIRegion.h>
#include <quill/pmi/VorPMISection.h>
#include <quill/pmi/VorPMISectionGroup.h>
#include <quill/pmi/VorPMISpotWeld.h>
#include <quill/pmi/VorPMISurfaceFinish.h>
#include <quill/pmi/VorPMITable.h>
#include <quill/pmi/VorPMITableCell.h>
#include <quill/pmi/VorPMITableColumn.h>
#include <quill/pmi/VorPMITableListValue.h>
#include <quill/pmi/VorPMITableRow.h>
#include <quill/pmi/VorPMITableValue.h>
#include <quill/pmi/VorPMIText.h>
#include <quill/pmi/VorPMITextFormat.h>
#include <quill/pmi/VorPMITextItem.h>
#include <quill/pmi/VorPMIUserDefinedSymbol.h>
#include <quill/pmi/VorPMIViewSet.h>
#include <quill/pmi/VorPMIeMarking.h>
#include <quill/pmi/VorSite.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace quill::pmi {
namespace {

using E = VorEntity;

// Constructors are protected, against hosts.
template <class Handle> struct Made final : Handle {};
// Gives the rows of kinds one function type, whatever the handle class. Made adds no members; as a
// derived class it can reach the protected constructor.
template <class Handle> VorPMIEntity* make() { return new Made<Handle>; }
// Members are made directly, without Made, so their constructors have to be accessible from here.
template <class Member> VorPMIMember* makeMember() { return new Member; }

// The broader class that a record names next to its own, as a code and a name.
struct Parent {
    int code;
    const char* name;
};
// note and dimension repeat the code and name of the rows for VorPMINOTE and VorPMIDIMENSION; a
// change there has to be made here too.
constexpr Parent plain{codePMI, "PMI"}, note{256, "Note"}, geometry{codeReferenceGeometry, "RefGeom"},
    dimension{130, "Dimension"};

// One row for each entity type that newEntity can make. A row that stops after its function has
// code 0: such an entity can be made, but typeRecord leaves its record alone and classOfRecord
// does not return it. classOfRecord takes the first row with a matching code, so a code used twice
// would hide the later row.
constexpr struct Kind {
    E::TypeID type;
    VorPMIEntity* (*make)();
    int code = 0; // of its record, if it has one
    // Goes into the record as its type name and also starts the label.
    const char* name = nullptr;
    Parent parent = {};
    // Several types share a value, 40 for both notes and balloons, so it cannot tell the type of a
    // record; classOfRecord goes by the code.
    int referenceType = 0;
} kinds[] = {
    {E::VorPMIDIMENSION, make<VorPMIDimension>, 130, "Dimension", plain, 20},
    {E::VorPMIFASTENER, make<VorPMIFastener>, 560, "Fastener", plain, 99},
    {E::VorPMISURFACEFINISH, make<VorPMISurfaceFinish>, 65, "SurfaceFinish", plain, 41},
    {E::VorPMIFEATURECONTROLFRAME, make<VorPMIFeatureControlFrame>, 129, "FeatureControlFrame", plain, 36},
    {E::VorPMIDATUMFEATURESYMBOL, make<VorPMIDatumFeatureSymbol>, 132, "DatumFeatureSymbol", plain, 34},
    {E::VorPMIDATUMTARGET, make<VorPMIDatumTarget>, 136, "DatumTarget", plain, 35},
    {E::VorPMISPOTWELD, make<VorPMISpotWeld>, 4, "SpotWeld", plain, 42},
    {E::VorPMILINEWELD, make<VorPMILineWeld>, 8, "LineWeld", plain, 38},
    {E::VorPMIMATERIALSPEC, make<VorPMIMaterialSpec>, 561, "MaterialSpec", plain, 99},
    {E::VorPMIPROCESSSPEC, make<VorPMIProcessSpec>, 562, "ProcessSpec", plain, 99},
    {E::VorPMIPARTSPEC, make<VorPMIPartSpec>, 563, "PartSpec", plain, 99},
    {E::VorPMIORGANISATION, make<VorPMIOrganisation>, 581, "Organisation", plain, 99},
    {E::VorPMINOTE, make<VorPMINote>, 256, "Note", plain, 40},
    {E::VorPMIBALLOON, make<VorPMIBalloon>, 565, "Balloon", note, 40},
    {E::VorPMIMEASUREMENTPOINT, make<VorPMIMeasurementPoint>, 66, "MeasurementPoint", plain, 39},
    {E::VorPMILOCATOR, make<VorPMILocator>, 280, "MeasurementLocator", plain, 37},
    {E::VorPMIUSERDEFINEDSYMBOL, make<VorPMIUserDefinedSymbol>, 276, "UserDefinedSymbol", plain, 99},
    {E::VorPMICIRCLECENTRE, make<VorPMICircleCentre>, 568, "CircleCentre", plain, 99},
    {E::VorPMICOORDINATENOTE, make<VorPMICoordinateNote>, 569, "CoordinateNote", plain, 40},
    {E::VorPMIATTRIBUTENOTE, make<VorPMIAttributeNote>, 576, "AttributeNote", plain, 40},
    {E::VorPMIBUNDLEDRESSINGNOTE, make<VorPMIBundleDressingNote>, 577, "BundleDressingNote", plain, 40},
    {E::VorPMICUTTINGPLANESYMBOL, make<VorPMICuttingPlaneSymbol>, 578, "CuttingPlaneSymbol", plain, 99},
    {E::VorPMICROSSHATCH, make<VorPMICrosshatch>, 579, "Crosshatch", plain, 99},
    {E::VorPMIEMARKING, make<VorPMIeMarking>, 580, "eMarking", plain, 99},
    {E::VorPMIREFERENCEPOINT, make<VorPMIReferencePoint>, 272, "RefPoint", geometry, 29},
    {E::VorPMIREFERENCEAXIS, make<VorPMIReferenceAxis>, 273, "RefAxis", geometry, 26},
    {E::VorPMIREFERENCEPLANE, make<VorPMIReferencePlane>, 274, "RefPlane", geometry, 28},
    {E::VorPMICOORDINATESYSTEM, make<VorPMICoordinateSystem>, 260, "CoordinateSystem", geometry, 19},
    {E::VorPMIREGION, make<VorPMIRegion>, 582, "Region", plain, 99},
    {E::VorPMISECTION, make<VorPMISection>, 773, "Section", plain, 99},
    {E::VorPMICENTERLINE, make<VorPMICenterline>, 774, "Centerline", plain, 99},
    {E::VorPMIFITDESIGNATION, make<VorPMIFitDesignation>, 775, "FitDesignation", plain, 99},
    {E::VorPMICOMPOSITEFEATURECONTROLFRAME, make<VorPMICompositeFeatureControlFrame>, 776,
     "CompositeFeatureControlFrame", plain, 36},
    {E::VorPMIREFERENCECIRCLE, make<VorPMIReferenceCircle>, 778, "RefCircle", plain, 99},
    {E::VorPMIREFERENCECYLINDER, make<VorPMIReferenceCylinder>, 779, "RefCylinder", plain, 99},
    {E::VorPMICALLOUTDIMENSION, make<VorPMICalloutDimension>, 781, "CalloutDimension", dimension, 20},
    {E::VorPMIPARAMETERDIMENSION, make<VorPMIParameterDimension>, 782, "Chamfer", dimension, 20},
    {E::VorPMICHAMFER, make<VorPMIChamfer>, 783, "Chamfer", dimension, 20},
    {E::VorPMISECTIONGROUP, make<VorPMISectionGroup>, 772, "SectionGroup", plain, 99},
    {E::VorPMITABLE, make<VorPMITable>, 785, "Table", plain, 99},
    {E::VorPMICALLOUTFITDESIGNATION, make<VorPMICalloutFitDesignation>, 787, "CalloutFitDesignation", plain,
     99},
    {E::VorPMIEDGECONDITION, make<VorPMIEdgeCondition>, 788, "EdgeCondition", plain, 99},
    {E::VorPMIPARAMETERFITDESIGNATION, make<VorPMIParameterFitDesignation>},
    {E::VorPMIMODELVIEW, make<VorPMIModelView>},
    {E::VorPMIDESIGNGROUP, make<VorPMIDesignGroup>},
    {E::VorPMIVIEWSET, make<VorPMIViewSet>},
    {E::VorPMICONTAINER, make<VorPMIContainer>},
};

// Finer codes that files have for some classes
constexpr struct FinerCodes {
    // The class that stands for all codes of the row. The way back is coarser: typeRecord writes
    // the code from kinds, so a note gets 256 even if it was read as 257.
    E::TypeID type;
    // Shorter rows are filled up with zeros, which is one reason why classOfRecord must not search
    // for code 0. The row for line welds uses all seven places, so an eighth code needs a longer
    // array.
    int codes[7];
} finerCodes[] = {
    {E::VorPMISPOTWELD, {24, 32, 40, 64}},
    {E::VorPMILINEWELD, {34, 20, 17, 16, 33, 18, 36}},
    {E::VorPMINOTE, {257, 258, codeWeldNote}},
    {E::VorPMIMEASUREMENTPOINT, {296, 290, 289, 292, 288}},
    {E::VorPMILOCATOR, {68}},
};

// The same scheme for members, which have no codes here: a row needs just the type and the
// function. A type without a row makes createPMIMember return null.
constexpr struct MemberKind {
    E::TypeID type;
    VorPMIMember* (*make)();
} memberKinds[] = {
    {E::VorPMITEXT, makeMember<VorPMIText>},
    {E::VorPMITEXTFORMAT, makeMember<VorPMITextFormat>},
    {E::VorPMITABLECOLUMN, makeMember<VorPMITableColumn>},
    {E::VorPMITABLEROW, makeMember<VorPMITableRow>},
    {E::VorPMITABLECELL, makeMember<VorPMITableCell>},
    {E::VorPMITABLEVALUE, makeMember<VorPMITableValue>},
    {E::VorPMITABLELISTVALUE, makeMember<VorPMITableListValue>},
    {E::VorPMIANNOTATIONOUTLINE, makeMember<VorPMIAnnotationOutline>},
    {E::VorPMIANNOTATIONOUTLINESTYLE, makeMember<VorPMIAnnotationOutlineStyle>},
    {E::VorPMIFEATURECONTROLFRAMEINDICATOR, makeMember<VorPMIFeatureControlFrameIndicator>},
    {E::VorPMIFEATURECONTROLFRAMEDATUMGROUP, makeMember<VorPMIFeatureControlFrameDatumGroup>},
    {E::VorPMIFEATURECONTROLFRAMEDATUMREFERENCE, makeMember<VorPMIFeatureControlFrameDatumReference>},
    {E::VorPMITEXTITEM, makeMember<VorPMITextItem>},
    {E::VorPMIDIMENSIONTEXT, makeMember<VorPMIDimensionText>},
    {E::VorPMIDIMENSIONGENERALTOLERANCEISO, makeMember<VorPMIDimensionGeneralToleranceISO>},
    {E::VorADDRESS, makeMember<VorAddress>},
    {E::VorSITE, makeMember<VorSite>},
    {E::VorORGANISATION, makeMember<VorOrganisation>},
    {E::VorPMIDISPLAYAREAGEOMETRYGROUP, makeMember<VorPMIDisplayAreaGeometryGroup>},
    {E::VorPMIEDGECONDITIONDIRECTION, makeMember<VorPMIEdgeConditionDirection>},
};

// Works for any table whose rows have a field named type. The search is linear and gives the first
// match; the tables are constants, so the pointer stays good. Callers have to test for null.
template <class Row, std::size_t size> const Row* rowOf(const Row (&rows)[size], E::TypeID type) {
    const Row* found = std::ranges::find(rows, type, &Row::type);
    return found == std::end(rows) ? nullptr : found;
}

// Picks the implementation that goes with the handle. Design groups and view sets share the folder
// implementation, and a container is the same class built with another argument. A type without a
// case gets the generic one, even if kinds has no row for it, so newEntity looks for the row
// first.
_VorPMIEntityImpl* newImpl(E::TypeID type) {
    switch (type) {
    case E::VorPMIMODELVIEW:
        return new _VorPMIModelViewImpl;
    case E::VorPMIDESIGNGROUP:
    case E::VorPMIVIEWSET:
        return new _VorPMIFolderImpl;
    case E::VorPMICONTAINER:
        return new _VorPMIFolderImpl(_VorPMIEntityImpl::container);
    default:
        return new _VorPMIGenericImpl;
    }
}

// The checks run in order and the first that fails posts the only message. Parameter dimensions
// and parameter fit designations are refused although kinds has rows for them: newEntity can still
// make them for code that has the callout they belong to.
bool mayCreate(E::TypeID type) {
    const char* const failed = " createVorPMIEntity failed: \n";
    // Both 1 and -1 allow creation; 0 and every other value refuse it.
    if (std::abs(PMIDataManager::_translatingPMIGeneric) != 1)
        post(VorInfo::VorERROR, "Can not mix legacy and generic pmi\n");
    else if (type == E::VorPMIPARAMETERDIMENSION)
        post(VorInfo::VorERROR, failed,
             "A VorPMIParameterDimemsion can only be created in the context of an existing "
             "VorPMICalloutDimension.\n",
             "See VorPMICalloutDimension::addParameterDimension.\n");
    else if (type == E::VorPMIPARAMETERFITDESIGNATION)
        post(VorInfo::VorERROR, failed,
             "A VorPMIParameterFitDesignation can only be created in the context of an existing "
             "VorPMICalloutFitDesignation.\n",
             "See VorPMICalloutFitDesignation::addParameterFitDesignation.\n");
    else if (!rowOf(kinds, type))
        post(VorInfo::VorERROR, " createVorPMIEntity: invalid VorEntity::TypeID.", "\n");
    else
        return true;
    return false;
}

// Older reference geometry tells what it is only by its points.
int refinedCode(const Jt::PMIAttrGeneric& record) {
    // Only the general code is refined, and only when the record is not an endWireRecord. A
    // polygon with 6 entries in vertices, for example, gives codeReferenceAxis.
    if (record.typeCode == codeReferenceGeometry && record.referenceType != endWireRecord)
        switch (record.polygon.vertices.size()) {
        case 3:
            return codeReferencePoint;
        case 6:
            return codeReferenceAxis;
        case 15:
            return codeReferencePlane;
        }
    // Also reached from the switch when the size is none of the three, so the general code then
    // stays as it is.
    return record.typeCode;
}

} // namespace

// Takes over impl in every case: it goes to the entity, or is deleted when the type has no row and
// the result is null. With a null impl the entity gets the one that newImpl picks for the type.
VorEntityPtr<VorPMIEntity> newEntity(E::TypeID type, _VorPMIEntityImpl* impl) {
    std::unique_ptr<_VorPMIEntityImpl> given(impl);
    const Kind* kind = rowOf(kinds, type);
    if (!kind) return nullptr;
    VorEntityPtr<VorPMIEntity> entity = kind->make();
    // release comes only after the handle exists; until then the unique_ptr would still delete the
    // implementation.
    entity->setImpl(given ? given.release() : newImpl(type));
    return entity;
}

// Returns null after a refusal, for which mayCreate has already posted the reason. That check
// comes before the owner is asked for its manager, so a refused call leaves the owner alone. The
// result is a plain pointer, and the local reference ends with the function, so callers rely on
// the manager to keep the entity.
VorPMIEntity* createVorPMIEntity(E::TypeID type, VorUnitHierarchy& owner) {
    if (!mayCreate(type)) return nullptr;
    _VorPMIDataManager& manager = _VorUnitHierarchy::cast(&owner)->ensurePMIDataManager();
    // Not null here, since mayCreate has found the row that newEntity looks for.
    const VorEntityPtr<VorPMIEntity> entity = newEntity(type);
    // The name and id are set before addPMI, so the manager never receives an entity without them.
    entity->getImpl()->initNameAndId(manager.nextPMIId());
    manager.addPMI(*entity);
    if (type == E::VorPMICONTAINER) markFeatures(pmiContainer);
    if (type == E::VorPMIREFERENCECYLINDER) markFeatures(pmiGlyphs);
    return entity;
}

// Unlike createVorPMIEntity this posts nothing, and the new member belongs to no entity yet.
VorPMIMember* createPMIMember(E::TypeID type) {
    const MemberKind* kind = rowOf(memberKinds, type);
    return kind ? kind->make() : nullptr;
}

// The list has no row in kinds, so it is put together by hand: Made for the constructor, then an
// implementation bound to the owner.
VorEntityPtr<VorPMIModelViewList> newModelViewList(VorUnitHierarchy& owner) {
    VorEntityPtr<VorPMIModelViewList> list = new Made<VorPMIModelViewList>;
    list->setImpl(new _VorPMIModelViewListImpl(owner));
    return list;
}

// Fills the fields that say what a record is. A balloon with id 3 gets code 565, the name
// "Balloon", the parent 256 "Note", the reference type 40 and the label "Balloon3". Without a row
// or a code it returns before the first assignment, so the record keeps what it had.
void typeRecord(Jt::PMIAttrGeneric& record, E::TypeID type, int id) {
    const Kind* kind = rowOf(kinds, type);
    if (!kind || !kind->code) return;
    // The record has 16 bits for a code, so codes added to kinds must stay below 65536.
    record.typeCode = std::uint16_t(kind->code);
    record.typeName = kind->name;
    record.parentCode = std::uint16_t(kind->parent.code);
    record.parentName = kind->parent.name;
    record.referenceType = kind->referenceType;
    record.label = formatKey("%s%d", kind->name, id);
    record.displayField = 1;
    record.displayKind = 2;
    // Points, axes and planes keep the text size that the record came with. A coordinate system
    // has the same parent but is let through by its own code.
    if (kind->parent.code != codeReferenceGeometry || kind->code == codeCoordinateSystem)
        record.textHeight = record.textScale = 1;
}

// Always gives a type that newEntity can make. Codes in kinds go first, then the finer ones: 565
// gives a balloon at once, while 24 is not in kinds and gives a spot weld from finerCodes.
// Parameter dimensions are passed over, so that type is never the result.
E::TypeID classOfRecord(const Jt::PMIAttrGeneric& record) {
    const int code = refinedCode(record);
    // Code 0 has to stay out of both searches. In kinds it would match the first row without a
    // code, the one for parameter fit designations, and in finerCodes the zeros that fill up a
    // short row.
    if (code) {
        for (const Kind& kind : kinds)
            if (kind.code == code && kind.type != E::VorPMIPARAMETERDIMENSION) return kind.type;
        for (const FinerCodes& finer : finerCodes)
            if (std::ranges::count(finer.codes, code)) return finer.type;
    }
    // The code shown is the refined one, which for older reference geometry can differ from
    // typeCode in the record.
    post(VorInfo::VorWARN, "Unrecognised PMI Type value ", code, ".\n",
         "Creating a VorPMIUserDefinedSymbol.\n");
    // An unknown code is no failure: the caller still gets a type to build, and the warning is the
    // only sign of it.
    return E::VorPMIUSERDEFINEDSYMBOL;
}

} // namespace quill::pmi
