// A cell of a large table must cost what one of a small table does: to fill, to optimise, and to move when a
// row before it goes.
#include <quill/quill.h>

#include <benchmark/benchmark.h>

namespace {

VorPMITable& filledTable(VorPart* part, unsigned size) {
    auto& table = *static_cast<VorPMITable*>(VorEntityFactory::createPMI(VorEntity::VorPMITABLE, part));
    table.setColumnCount(size, Visible);
    table.setRowCount(size, Visible);
    table.setFont("plain", Visible);
    for (unsigned r = 0; r < size; ++r) {
        VorPMITableRow* row = nullptr;
        table.addRow(row);
        for (unsigned c = 0; c < size; ++c) {
            VorPMITableCell* cell = nullptr;
            VorPMITableValue* value = nullptr;
            row->addCell(cell);
            cell->setNumber(c, Visible);
            cell->setFont("plain", Visible);
            cell->addCellValue(value);
            value->setValue("42", Visible);
        }
    }
    return table;
}

/// Times the filling, or else `step` on a table that is full.
void table(benchmark::State& state, void (*step)(VorPMITable&)) {
    VorEntityFactory::init();
    for (auto _ : state) {
        if (step) state.PauseTiming();
        VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        VorPMITable& filled = filledTable(part, unsigned(state.range(0)));
        if (step) {
            state.ResumeTiming();
            step(filled);
        }
        state.PauseTiming();
        part.reset();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0) * state.range(0));
    VorEntityFactory::fini();
}

void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(30)->Arg(100)->ArgName("columns")->Iterations(3)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(table, fill, nullptr)->Apply(sizes);
BENCHMARK_CAPTURE(table, removeRow, [](VorPMITable& full) { full.unsetRow(0); })->Apply(sizes);
BENCHMARK_CAPTURE(table, optimize, [](VorPMITable& full) {
    full.optimizeAnnotationProperties();
})->Apply(sizes);

} // namespace

BENCHMARK_MAIN();
