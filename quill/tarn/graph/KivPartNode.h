#pragma once

#include <quill/tarn/graph/HeavyData.h>
#include <quill/tarn/graph/JtNode.h>

class JtBrep;
class JtLibra;
class JtWFRep;
class JtXTBrep;
class PMIDataManager;
namespace Jt {
class AecShape;
class Ferit;
} // namespace Jt

/// The node of an assembly or a part: properties and PMI.
class KivMetaDataNode : public JtGroup {
  public:
    JT_TYPE(KivMetaDataNode, JtGroup)

    /// A late-loaded pair is marked in both atoms, so that a reader finds the mark again. False for a null
    /// value.
    bool addProperty(const JtString& key, const Jt::SharedPtr<JtPropAtom>& value, bool lateLoad);
    static Prop markedProperty(const JtString& key, const Jt::SharedPtr<JtPropAtom>& value, bool lateLoad);
    bool ensureMetaData() { return true; }

    bool havePMI() const { return _pmi.have(); }
    bool ensurePMI() const { return _pmi.ensure(); }
    PMIDataManager* getPMI() const; ///< null until it was read
    int
    setPMI(const Jt::SharedPtr<PMIDataManager>& manager); ///< 1: attached; null takes it off and answers 0
    void unloadPMI() { _pmi.unload(); }

    Jt::HeavyData& pmiData() { return _pmi; } ///< for the reader and the writer

  private:
    Jt::HeavyData _pmi;
};

/// The node of a part: besides, its precise geometry in up to five representations.
class KivPartNode : public KivMetaDataNode {
  public:
    JT_TYPE(KivPartNode, KivMetaDataNode)
    explicit KivPartNode(int = 99) {}

    enum Representation { BREP, WFREP, XTBREP, LIBRA, FERIT, REPRESENTATIONS };

    // have: there is one, read or not. ensure: reads it; false when it can't be had. The getters give null
    // until it was read. set: null takes it off. unload: drops the unpacked form, and for good only what came
    // by set.
#define TARN_REPRESENTATION(Name, Class, getter, KIND)                                                       \
    bool have##Name() const { return _heavy[KIND].have(); }                                                  \
    bool ensure##Name() const { return _heavy[KIND].ensure(); }                                              \
    Jt::SharedPtr<Class> getter() const;                                                                     \
    bool set##Name(const Jt::SharedPtr<Class>& value);                                                       \
    void unload##Name() { _heavy[KIND].unload(); }
    TARN_REPRESENTATION(Brep, JtBrep, brep, BREP)
    TARN_REPRESENTATION(WFRep, JtWFRep, wfRep, WFREP)
    TARN_REPRESENTATION(XTBrep, JtXTBrep, xtBrep, XTBREP)
    TARN_REPRESENTATION(Libra, JtLibra, libra, LIBRA)
    TARN_REPRESENTATION(Ferit, Jt::Ferit, constFerit, FERIT)
#undef TARN_REPRESENTATION

    bool isSinglePrecision() const { return _singlePrecision; }
    void setSinglePrecision(bool on) { _singlePrecision = on; }

    /// From now on these parts share one stored block of XT data; after reading they hold one key object. May
    /// raise.
    static bool combineXTBrep(const Jt::SharedPtrVec<KivPartNode>& nodes);

    Jt::HeavyData& heavyData(Representation kind) { return _heavy[kind]; } ///< for the reader and the writer

  private:
    Jt::HeavyData _heavy[REPRESENTATIONS];
    bool _singlePrecision = false;
};

namespace Jt {

class PartUtil {
  public:
    /// The text of the nearest unit property at or above the node; empty when there is none.
    static JtString obtainMeasureUnit(const JtNode* node);
    static bool obtainScaleToXtFromUnit(const JtString& unit, double& scale); ///< metres a unit
};

class AecUtil {
  public:
    static AecShape* GetAecShape(const JtNode* node); ///< the first one at or below it, or null
};

} // namespace Jt
