#include "base/json.h"

#include <benchmark/benchmark.h>
#include <rapidjson/document.h>

using namespace base;

namespace {

// Returns JSON like that of the game's tables: 500 rows with many columns, most of them numbers.
std::string tableText()
{
    const Value table = Value::record();
    for (int row = 0; row < 500; ++row) {
        const Value columns = Value::record({{"name", "一个英雄的名字"}, {"icon", "images/hero/icon_12.png"}});
        for (int column = 0; column < 158; ++column)
            columns.set("column" + std::to_string(column), column % 5 ? Value(row * column) : Value(column * 0.25));
        table.set(row, columns);
    }
    return writeJson(table);
}

void valueFromJson(benchmark::State& state)
{
    const std::string text = tableText();
    for (auto _ : state)
        benchmark::DoNotOptimize(readJson(text));
}
BENCHMARK(valueFromJson)->Unit(benchmark::kMillisecond);

void documentFromJson(benchmark::State& state)
{
    const std::string text = tableText();
    for (auto _ : state) {
        rapidjson::Document document;
        document.Parse(text.data(), text.size());
        benchmark::DoNotOptimize(document);
    }
}
BENCHMARK(documentFromJson)->Unit(benchmark::kMillisecond);

void readField(benchmark::State& state)
{
    const Value row = readJson(tableText()).value[250];
    for (auto _ : state)
        benchmark::DoNotOptimize(row["column123"].number());
}
BENCHMARK(readField);

} // namespace
