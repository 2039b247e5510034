#pragma once

#include <quill/marbel/VorKernelTags.h>
#include <quill/xt/VorXTTopology.h>

class VorLineStripSet;
class VorTessParams;
class VorXTCurve;
class VorXTSpoke;

/// A piece of a curve between two spokes, or a ring without any.
class QUILL_API VorXTEdge : public VorXTTopology {
    VOR_CLASS(VorXTEdge, VorXTEDGE)
    VOR_XT_EQUALITY(VorXTEdge)

    int setStartSpoke(VorXTSpoke* startSpoke, int& error);
    int setEndSpoke(VorXTSpoke* endSpoke, int& error);
    int getStartSpoke(VorXTSpoke*& startSpoke, int& error) const;
    int getEndSpoke(VorXTSpoke*& endSpoke, int& error) const;

    int setCurve(VorXTCurve* curve, int sense, int& error);
    int setCurve(VorXTCurve* curve, int& error); ///< with sense 1
    int getCurve(VorXTCurve*& curve, int& sense, int& error) const;
    int getCurve(VorXTCurve*& curve, int& error) const;
    int deleteCurve(int& error);
    /// Parameters of the curve. Without them the getter asks the prepared body, and answers 0 without one.
    int setInterval(double i1, double i2, int& error);
    int getInterval(double& i1, double& i2, int& error) const;

    /// How far the edge may lie off its faces.
    int setPrecision(VorUnits units, double precision, int& error);
    int setPrecision(double precision, int& error);
    int getPrecision(VorUnits units, double& precision, int& error) const;
    int getPrecision(double& precision, int& error) const;

    /// The host's number, 0 or more, which files keep and PMI refers to; -1 when there is none.
    int setEntityId(int entityId, int& error);
    int getEntityId(int& entityId, int& error) const;

    /// Needs a prepared body. The angular tolerance is in degrees.
    int tessellate(VorUnits units, const VorTessParams* params, VorLineStripSet*& tessResult);
    int tessellate(const VorTessParams* params, VorLineStripSet*& tessResult);
    static int tessellate(VorUnits units, MB_EDGE_t edge, const VorTessParams* params,
                          VorLineStripSet*& tessResult);
    static int tessellate(MB_EDGE_t edge, const VorTessParams* params, VorLineStripSet*& tessResult);
};
