#pragma once

#include <quill/core/VorString.h>
#include <quill/shapes/VorTessParams.h>

class JtBrepTessParams;

class _VorTessParams : public VorTessParams {
  public:
    /// A value out of its range leaves 0.
    _VorTessParams(double angularTol = 0, double chordalTol = 0, double lengthTol = 0, double minAngle = 0,
                   double maxAspect = 0, double holeRemovalFraction = 0, double minEdgeLength = 0,
                   int trimSuppress = 0, const VorString& lodName = VorString());

    int getParameter(TessParamOption theParam, int& theValue) const override;
    int getParameter(TessParamOption theParam, VorString& theValue) const override;
    int getParameter(TessParamOption theParam, float& theValue) const override;
    int getParameter(TessParamOption theParam, double& theValue) const override;
    int setParameter(TessParamOption theParam, int theValue) override;
    int setParameter(TessParamOption theParam, const VorString& theValue) override;
    int setParameter(TessParamOption theParam, float theValue) override;
    int setParameter(TessParamOption theParam, double theValue) override;

    int toJtBrepTessParams(JtBrepTessParams& out) const; ///< tolerances relative or absolute, as they are
    int copyToBrepTessParamsNegTol(JtBrepTessParams& out) const; ///< tolerances as absolute ones

    struct Settings {
        // Tolerances are relative when positive, absolute when negative.
        double angularTol = 0, chordalTol = 0, lengthTol = 0;
        double minAngle = 0, maxAspect = 0, minEdgeLength = 0;
        double holeRemovalFraction = 0, advCompressLevel = 0, simplifierFraction = 1;
        VorString lodName;
        bool relativeChordal = true; // the sign that the next chordal tolerance gets
        bool trimSuppress = false;
        bool operator==(const Settings&) const = default;
    };

  private:
    friend class VorTessParams;
    Settings _settings;
};
