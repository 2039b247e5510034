#include "References.h"

#include <functional>

// Names and numbers mean something within one assembly only: the next one has the same again. A product
// refers to a part in an assembly whose file changes alone.

namespace {

class ReferencesAmongNamesakes : public References {
  protected:
    using H = VorHierarchy;

    ReferencesAmongNamesakes() { exporter->setExportOption(X::VorFULL_SHATTER); }

    VorEntityPtr<VorPart> part(const char* name, const char* mark = nullptr) {
        return marked(VorEntityFactory::createPart(name, 1, 0), mark ? mark : name);
    }
    /// Its children are numbered by identifiers of these kinds.
    static VorEntityPtr<VorAssembly> assembly(const char* name, std::initializer_list<VorHierarchy*> children,
                                              std::initializer_list<H::VorRefIdType> types = {}) {
        VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly(name, 1, 0);
        int number = 0;
        for (VorHierarchy* child : children) {
            ++number;
            for (const auto type : types) child->setReferenceId(type, std::to_string(number).c_str());
            assembly->addChild(child);
        }
        return assembly;
    }
    /// What the product's reference to the end of that way leads to after the change
    std::string foundAfter(const std::function<void(VorAssembly& around, VorHierarchy& end)>& change,
                           const VorEntityPtr<VorAssembly>& product, const Way& way) {
        refer(product, way, 0);
        const std::string file = "out/" + describe::text(product->name()) + ".jt";
        EXPECT_TRUE(write(product));
        VorString around;
        {
            const VorEntityPtr<VorHierarchy> root = read(file);
            const Way there = wayOf(static_cast<VorAssembly*>(root.get()));
            static_cast<VorAssembly*>(there.at(there.size() - 2))->getJtFilename(around);
        }
        {
            const VorEntityPtr<VorHierarchy> root = read(describe::text(around));
            auto& assembly = static_cast<VorAssembly&>(*root);
            for (int i = assembly.numChildren(); i-- > 0;)
                if (markOf(assembly.child(i)) == expected[0]) change(assembly, *assembly.child(i));
            EXPECT_TRUE(write(root));
        }
        std::string marks;
        for (int trip = 0; trip < 2; ++trip) {
            const VorEntityPtr<VorHierarchy> root = read(file);
            marks += found(static_cast<VorAssembly*>(root.get()))[0];
            EXPECT_TRUE(write(root));
        }
        fs::remove_all(directory / "out");
        return marks;
    }
};

TEST_F(ReferencesAmongNamesakes, LeadToNoneOfTheSameNumberElsewhere) {
    constexpr auto clone = H::VorINST_CLONE_PDM, pdm = H::VorINST_REFID_PDM;
    const auto leave = [](VorAssembly& around, VorHierarchy& end) { around.removeChild(&end); };
    {
        const auto nut = part("nut");
        const auto unit = assembly("unit", {nut, part("pin")}, {clone, pdm}),
                   frame = assembly("frame", {part("rod"), part("lid")}, {clone, pdm});
        EXPECT_EQ(foundAfter(leave, assembly("product", {unit, frame}), {unit, nut}), "??");
    }
    {
        const auto bolt = part("bolt");
        const auto inner = assembly("unit", {bolt, part("nut")}, {clone});
        EXPECT_EQ(foundAfter(leave, assembly("unit", {part("pin"), inner}, {clone}), {inner, bolt}), "??");
    }
    {
        const auto bolt = part("bolt");
        const auto deeper = assembly("frame", {part("pin"), assembly("frame", {part("nut")}, {pdm})}, {pdm}),
                   frame = assembly("frame", {bolt, part("rod")}, {pdm});
        EXPECT_EQ(foundAfter(leave, assembly("product", {deeper, frame}, {pdm}), {frame, bolt}), "??");
    }
}

TEST_F(ReferencesAmongNamesakes, FollowAPartToAnotherNameBelowAnAssemblyCalledAsTheOneAround) {
    const auto nut = part("nut", "inner");
    const auto inner = assembly("frame", {nut}), outer = assembly("frame", {part("nut"), inner});
    const auto rename = [](VorAssembly&, VorHierarchy& end) { end.setName("washer"); };
    EXPECT_EQ(foundAfter(rename, outer, {inner, nut}), "innerinner");
}

TEST_F(ReferencesAmongNamesakes, SayWhenThePartAfterAReplacedOneHasTheNameOfTheFirst) {
    for (const bool isBack : {true, false}) { // the first one itself
        ASSERT_TRUE(write(assembly("unit", {part("nut"), part("bolt")})));
        const VorEntityPtr<VorHierarchy> root = read("out/unit.jt");
        auto& unit = static_cast<VorAssembly&>(*root);
        const VorEntityPtr<VorHierarchy> first = unit.child(0);
        const VorEntityPtr<VorPart> next = VorEntityFactory::createPart("nut", 2, 0);
        unit.replaceChild(first, next);
        unit.removeChild(next);
        unit.addChild(isBack ? first : VorEntityPtr<VorHierarchy>(part("nut").get()));
        ASSERT_TRUE(write(root));
        EXPECT_EQ(codes, isBack ? Codes{} : Codes{VorFault::VorID_FAULT}) << messages;
        int id = -1;
        EXPECT_TRUE(unit.child(1)->getId(id));
        EXPECT_EQ(id, 0);
        fs::remove_all(directory / "out");
    }
}

// A host that gives no ids translates one sub-assembly anew over its file. Nothing but the children of an
// assembly, in their order, says which ids they get.
TEST_F(ReferencesAmongNamesakes, FindThemInAnAssemblyThatWasBuiltAnew) {
    const auto build = [&](const char* name) {
        VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly(name, 1);
        for (const char* mark : {"first", "second", "third"}) {
            const VorEntityPtr<VorPart> pin = marked(VorEntityFactory::createPart("pin", 1), mark);
            pin->addPolyShape(models::square(), 0);
            assembly->addChild(pin);
        }
        return assembly;
    };
    for (const X::Options layout : {X::VorFULL_SHATTER, X::VorQX_SHATTER}) {
        exporter->setExportOption(layout);
        {
            const VorEntityPtr<VorAssembly> car = VorEntityFactory::createAssembly("car", 1);
            // With a file for each part, those of both would be the same.
            if (layout == X::VorQX_SHATTER) car->addChild(build("front"));
            const VorEntityPtr<VorAssembly> rear = build("rear");
            car->addChild(rear);
            for (const int child : {2, 0, 1}) refer(car, {rear, rear->child(child)}, child);
            ASSERT_TRUE(write(car));
        }
        ASSERT_TRUE(write(build("rear")));
        const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        EXPECT_EQ(codes, Codes{}) << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(car.get())), expected);
        fs::remove_all(directory / "out");
    }
}

// A host may collect texts first, and regroup the parts before it uses them. Each assembly counts its own.
TEST_F(ReferencesAmongNamesakes, LeadToNoneThatCameForTheOneOfAnEarlierText) {
    const auto bolt = [&](const char* mark) { return marked(VorEntityFactory::createPart("bolt", 1), mark); };
    const VorEntityPtr<VorPart> a = bolt("a"), c = bolt("c");
    const auto front = assembly("front", {a, bolt("b")}), rear = assembly("rear", {c, bolt("d")});
    const auto car = assembly("car", {front, rear});
    const VorString toA = pathOf({front, a}), toC = pathOf({rear, c});
    front->removeChild(a);
    rear->removeChild(c);
    front->addChild(c);
    rear->addChild(a);
    EXPECT_EQ(markAt(car, toA), "?");
    EXPECT_EQ(markAt(car, toC), "?");
    EXPECT_EQ(markAt(car, pathOf({front, c})), "c");
}

} // namespace
