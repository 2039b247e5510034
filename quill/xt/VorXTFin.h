#pragma once

#include <quill/xt/VorXTTopology.h>

class VorXTCurve;
class VorXTEdge;

/// The use of an edge by a loop: with sense 1 it runs as the edge does.
class QUILL_API VorXTFin : public VorXTTopology {
    VOR_CLASS(VorXTFin, VorXTFIN)
    VOR_XT_EQUALITY(VorXTFin)

    int setEdge(VorXTEdge* edge, int& error);
    int getEdge(VorXTEdge*& edge, int& error) const;
    int deleteEdge(int& error);

    int setSense(int sense, int& error);
    int getSense(int& sense, int& error) const;

    /// A fin needs none. It takes a VorXTSPCurve or a VorXTPolyline, which runs as the fin with sense 1.
    int setCurve(VorXTCurve* curve, int sense, int& error);
    int setCurve(VorXTCurve* curve, int& error); ///< with sense 1
    int getCurve(VorXTCurve*& curve, int& sense, int& error) const;
    int getCurve(VorXTCurve*& curve, int& error) const;
    int deleteCurve(int& error);
    int setInterval(double i1, double i2, int& error);
    int getInterval(double& i1, double& i2, int& error) const;
};
