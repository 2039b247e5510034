/*
 * Makes CAE results and visuals and describes both as text. The results go into the one manager
 * the factory gives out, as result, steps and arrays of values for ids; the visuals, a colorbar
 * and a legend, hang on the node. addCae fills both, while describeCae reads the node and
 * describeCaeResults the manager, whichever part the results came with. Lists and arrays that
 * getters hand out pass through entitiesOf and valuesOf, which release them.
 */
#pragma once

#include <quill/quill.h>

#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <vector>

// CAE results and visuals. The results are the manager's: call destroyAll before a model is read again.

namespace content {

using CaeArray = VorCaeResultQuantityArray;

// Takes over the list and lets go of it on return. The pointers in the vector own nothing, so the
// entities must be held elsewhere. A null list gives an empty vector.
template <class T> std::vector<T*> entitiesOf(VorEntityList* handedOut) {
    const VorEntityPtr<VorEntityList> list = handedOut;
    std::vector<T*> entities;
    for (int i = 0; list && i < list->length(); ++i) entities.push_back(static_cast<T*>((*list)[i]));
    return entities;
}

// Copies the array before freeing it. A null array gives an empty vector whatever the count, so
// callers need no test of their own.
template <class T> std::vector<T> valuesOf(T* handedOut, int count) {
    const std::vector<T> values(handedOut, handedOut + (handedOut ? count : 0));
    if (handedOut) VorEntityFactory::deleteMemory(handedOut);
    return values;
}

/// Step `number` of the result "load"
inline VorCaeResultStep* caeStep(int number) {
    VorCaeManager& manager = *VorEntityFactory::getCaeManager();
    VorCaeResult* result = manager.createCaeResult("load");
    // Adds steps until the wanted index exists: on an empty result, number 1 makes steps 0 and 1.
    // The label is the manager's count of steps at that moment.
    while (!result->caeResultStep(number))
        result->add(manager.createCaeResultStep("step", std::to_string(manager.numResultSteps()).c_str()));
    return result->caeResultStep(number);
}

/// The step's array of that type; its numbers say which id, step and component they are of.
inline CaeArray* addCaeValues(VorEntityList* ids, int step, VorCaeManager::DimType type,
                              VorCaeManager::Location location) {
    const VorString names[] = {"x", "y", "z", "xy", "yz", "zx"};
    // Looks before it creates, so a second call with the same step, type and location adds its ids
    // to the same array.
    CaeArray* array = caeStep(step)->find("strain", location, "static", names, type);
    if (!array) {
        array = VorEntityFactory::getCaeManager()->createCaeResultQuantityArray("strain", "static", location,
                                                                                VorINCHES, names, type);
        caeStep(step)->addResultQuantityArray(array);
    }
    std::vector<double> values;
    for (int i = 0; i < ids->length(); ++i) {
        // Both remain 0 if the id doesn't set them, so that part drops out of the value.
        int element = 0, node = 0;
        static_cast<VorCaeId*>((*ids)[i])->elementId(element);
        static_cast<VorCaeId*>((*ids)[i])->nodeId(node);
        // Types 1, 2 and 3 have 1, 3 and 6 components, which is why there are six names. With no
        // element, node 2, step 1 and component 2 give -0.6667 + 0.1 + 0.002 = -0.5647.
        for (int c = 0; c < type * (type + 1) / 2; ++c)
            values.push_back(element / 7.0 - node / 3.0 + step * 0.1 + c * 1e-3);
    }
    // No length is passed: there must be a value for each id and component, all components of one
    // id together.
    array->addResultQuantityValues(ids, values.data());
    return array;
}

inline VorEntityPtr<VorCae> caeVisuals() {
    VorEntityPtr<VorCae> cae = VorEntityFactory::createCAE();
    VorCaeColorbar* bar = VorEntityFactory::createCAEColorbar();
    VorCaeLegend* legend = VorEntityFactory::createCAELegend();
    bar->setTitle("σ > 0 in N/mm²");
    bar->addLevel(-1.5, 0, 0, 1);
    bar->addLevel(250, 1, 0, 0);
    legend->appendString("<max>", 1, 0, 0);
    cae->setColorbar(bar);
    cae->appendLegend(legend);
    return cae;
}

/// A triangle with three nodes from `firstNode` on, a vector in two steps, and visuals.
inline void addCae(VorPart& part, int firstNode = 1) {
    // Three points in one array; the locations point into it, three floats apart.
    float corners[] = {0, 0, 7, 1, 0, 7, 0, 1, 7}, *locations[] = {corners, corners + 3, corners + 6};
    // Parts share the manager, so two that are to keep their nodes apart need first nodes at least
    // 3 apart.
    int nodes[] = {firstNode, firstNode + 1, firstNode + 2};
    VorTriStripSet* triangle = VorEntityFactory::createTriStripSet();
    triangle->addPrim(corners, 3);
    part.addPolyShape(triangle, 0);
    VorEntityList* made = nullptr;
    VorEntityFactory::getCaeManager()->createCaeIds(nodes, 3, locations, triangle, made);
    // Holds the list that createCaeIds handed out, so that it is released at the end.
    const VorEntityPtr<VorEntityList> ids = made;
    for (const int step : {0, 1})
        addCaeValues(ids, step, CaeArray::VorCAE_RESULT_TYPE_VECTOR, CaeArray::VorCAE_LOCATION_NODAL);
    part.setCAE(caeVisuals());
}

/// The visuals of the node
inline std::string describeCae(VorUnitHierarchy& node) {
    VorCae* cae = nullptr;
    // No visuals give an empty text, not an error.
    if (!node.getCAE(cae) || !cae) return "";
    std::ostringstream text;
    VorCaeColorbar* bar = nullptr;
    if (double value = 0; cae->getColorbar(bar) && bar) {
        text << "colorbar " << bar->getTitle();
        for (int i = 0; bar->getLevelValue(i, value); ++i) text << " " << value;
        text << "\n";
    }
    VorCaeLegend* legend = nullptr;
    // Shows the first string of each legend, the one caeVisuals sets.
    for (int i = 0; cae->getLegend(legend, i); ++i) text << "legend " << legend->getString(0) << "\n";
    return text.str();
}

// Node 1 at (0, 0, 7) without an element reads n1,0,0,7. This text is also the sort key in
// describeCaeArray, so what is left out here can't tell ids apart there.
inline std::string describeCaeId(const VorCaeId& id) {
    std::ostringstream text;
    int number = 0;
    float* location = nullptr;
    if (id.elementId(number)) text << "e" << number;
    if (id.nodeId(number)) text << "n" << number;
    id.nodeLocation(location);
    for (const float coordinate : valuesOf(location, 3)) text << "," << coordinate;
    return text.str();
}

inline std::string describeCaeArray(const CaeArray& array) {
    VorString type, analysis, *names = nullptr;
    VorCaeManager::Location location;
    VorCaeManager::DimType dimType;
    VorCaeUnits units;
    array.getHeaderInternals(type, analysis, location, units, names, dimType);
    const int components = dimType * (dimType + 1) / 2;
    std::ostringstream text;
    text << "  " << type << " " << analysis << " " << location << " " << units << units.displayUnits();
    for (const VorString& name : valuesOf(names, components)) text << " " << name;
    VorEntityList* ids = nullptr;
    array.getResultQuantityIds(ids);
    // The map puts the ids in the order of their texts, not their numbers: n10 comes before n2.
    std::map<std::string, VorCaeId*> sorted;
    for (VorCaeId* id : entitiesOf<VorCaeId>(ids)) sorted[describeCaeId(*id)] = id;
    for (const auto& [name, id] : sorted) {
        double* values = nullptr;
        array.getResultQuantityValue(id, values);
        // Hexadecimal shows a double exactly, so a difference in the last bit is visible.
        text << "\n    " << name << std::hexfloat;
        for (const double value : valuesOf(values, components)) text << " " << value;
    }
    return text.str() + "\n";
}

/// All ids and values of the manager, bit for bit, in an order that doesn't depend on how they came
inline std::string describeCaeResults() {
    VorCaeManager& manager = *VorEntityFactory::getCaeManager();
    std::ostringstream text;
    std::vector<std::string> lines;
    // Sorts within one block only. It runs after the ids and after each step, so the arrays stay
    // under the heading of their step, which goes to the text directly.
    const auto flush = [&] {
        std::ranges::sort(lines);
        for (const std::string& line : lines) text << line;
        lines.clear();
    };
    VorEntityList* ids = nullptr;
    manager.caeIds(ids);
    for (const VorCaeId* id : entitiesOf<VorCaeId>(ids)) lines.push_back(describeCaeId(*id) + "\n");
    flush();
    for (int r = 0; const VorCaeResult* result = manager.result(r); ++r)
        for (int s = 0; const VorCaeResultStep* step = result->caeResultStep(s); ++s) {
            VorString resultName, name, label;
            result->name(resultName);
            step->name(name);
            step->label(label);
            text << resultName << " " << name << " " << label << "\n";
            for (int a = 0; const CaeArray* array = step->resultQuantityArray(a); ++a)
                lines.push_back(describeCaeArray(*array));
            flush();
        }
    return text.str();
}

} // namespace content
