/*
 * Moves features both ways through a PMI manager held in memory. write exports into core, from
 * which keysOf and recordOf take the result; entity builds a record by hand and read imports it.
 * Both directions report into one faults list, which takeFaults turns into text and replaces, so
 * faults left untaken turn up in the next check.
 */
#pragma once

#include <quill/core/VorEntityList.h>
#include <quill/core/VorFault.h>
#include <quill/features/exchange/Exchange.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <Library.h>
#include <roads/content/Features.h>

#include <gmock/gmock.h>

#include <cstdint>
#include <string>
#include <vector>

/// Features and the PMI entities that stand for them, without a file between.
class FeatureEntities : public LibraryTest {
  protected:
    using F = VorFeature;
    using Texts = std::vector<std::string>;

    /// Into a new manager.
    void write(const std::vector<VorEntityPtr<F>>& features) {
        core = Jt::make<PMIDataManager>();
        // The export succeeds even when it leaves a feature out; that shows only in the faults and
        // in the missing entity.
        EXPECT_TRUE(quill::features::exportFeaturesToPMI(*node, features, *core, faults));
    }
    /// "key=value", with a star where it is hidden. None when the feature is left out.
    Texts keysOf(F* feature) {
        write({feature});
        Texts keys;
        for (const PMIDataGeneric& entity : core->pmiDataGenericArray())
            for (const auto& [key, value] : entity.propTableIterator())
                keys.push_back(key->text().utf8() + "=" + value->text().utf8() +
                               (value->hidden() ? "*" : ""));
        return keys;
    }
    // Good only until the next write, which replaces the manager that holds the record.
    const Jt::PMIAttrGeneric& recordOf(F* feature) {
        write({feature});
        return core->pmiDataGenericArray().at(0).record();
    }

    static Jt::PMIAttrGeneric entity(F::SubType subType, const Texts& keys = {}) {
        using namespace quill::features;
        Jt::PMIAttrGeneric record;
        record.typeCode = std::uint16_t(kindOf(subType).typeCode);
        record.parentCode = 0x8000;
        record.properties.push_back({"subtype", featureCadTypeName(subType)});
        // Splits at the first "=". Without one, find gives npos, and npos + 1 wraps to 0, so
        // "GeneralAttribute" becomes both the key and the value.
        for (const std::string& key : keys)
            record.properties.push_back(
                {key.substr(0, key.find('=')).c_str(), key.substr(key.find('=') + 1).c_str()});
        return record;
    }
    VorEntityPtr<F> read(const Jt::PMIAttrGeneric& record) {
        PMIDataManager manager;
        manager.AddPMIDataGeneric(record, JtCADTag(), 0);
        return quill::features::importFeaturesFromPMI(*node, manager.pmiDataGenericArray().back(), faults);
    }

    /// Since the last call: "W message|context", or M for a mere message.
    Texts takeFaults() {
        Texts texts;
        for (int i = 0; i < faults->length(); ++i) {
            const auto& fault = static_cast<VorFault&>(*(*faults)[i]);
            // Import and export share this one code, so severity and text are what tell faults
            // apart.
            EXPECT_EQ(fault.getCode(), VorFault::VorFEATURE_INVALID);
            texts.push_back((fault.getSeverity() == VorFault::VorWARNING_SEVERITY ? "W " : "M ") +
                            quill::utf8(fault.getMessage() + "|" + fault.getContextString()));
        }
        faults = VorEntityFactory::createEntityList();
        return texts;
    }

    const VorEntityPtr<VorAssembly> node = VorEntityFactory::createAssembly("frame", 1);
    VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList();
    Jt::SharedPtr<PMIDataManager> core;
};
