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
        const auto deeper = assembly("frame", {part("pin"), assembly("frame", {part("nut")}, {pdm})}, {pdm}),
                   frame = assembly("frame", {bolt, part("rod")}, {pdm});
        EXPECT_EQ(foundAfter(leave, assembly("product", {deeper, frame}, {pdm}), {frame, bolt}), "??");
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

} // namespace
