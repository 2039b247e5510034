#pragma once

#include <quill/pmi/VorPMIGenericEntity.h>

/// Construction geometry that is shown with the PMI, and how it looks. A getter fails while its value isn't
/// set. Arrays that come out belong to the caller: VorEntityFactory::deleteMemory. Files keep points in
/// single precision.
class QUILL_API VorPMIReferenceGeometry : public VorPMIGenericEntity {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceGeometry, VorPMIREFERENCEGEOMETRY)

    VOR_VISIBLE_PROPERTY(Visibility, int)
    VOR_VISIBLE_PROPERTY(Layer, int) ///< one layer at most: unset it before setting another
    VOR_VISIBLE_PROPERTY(DrawStyleType, VorPMIRefGeomDrawType) ///< a marker for a point, else a line style
    VOR_VISIBLE_PROPERTY(DrawStyleWidth, VorPMITextLineThickness)
    /// A name, metres and pixels, each of which is set on its own.
    VOR_VISIBLE_PROPERTY(Width, VorString)
    int getWidth(VorWidthMeasurementType measurementType, double& width) const;
    int setWidth(VorWidthMeasurementType measurementType, double width);

    // The material. In the multi-CAD form of files, colours lie within 0 to 1 and the shininess within 1 to
    // 128.
    int getMaterialAmbientColour(double& red, double& green, double& blue, double& alpha) const;
    int setMaterialAmbientColour(double red, double green, double blue, double alpha);
    int unsetMaterialAmbientColour();
    int getMaterialDiffuseColour(double& red, double& green, double& blue, double& alpha) const;
    int setMaterialDiffuseColour(double red, double green, double blue, double alpha);
    int unsetMaterialDiffuseColour();
    int getMaterialEmissionColour(double& red, double& green, double& blue, double& alpha) const;
    int setMaterialEmissionColour(double red, double green, double blue, double alpha);
    int unsetMaterialEmissionColour();
    int getMaterialSpecularColour(double& red, double& green, double& blue, double& alpha) const;
    int setMaterialSpecularColour(double red, double green, double blue, double alpha);
    int unsetMaterialSpecularColour();
    VOR_VISIBLE_PROPERTY(MaterialShininess, double)

    VOR_GENERAL_ATTRIBUTES()
    /// An older spelling.
    int unsetGeneralAttrbuteListValue(int index, int listIndex) {
        return unsetGeneralAttributeListValue(index, listIndex);
    }
};
