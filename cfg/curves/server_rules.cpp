// Calculates two tables that belong to the game's data, although no code reads them.
#include "cfg/curves/calculatedtables.h"

#include <algorithm>

namespace tables {

// Returns the table `dailyformula`, which no code reads: the first 25 rows of Pascal's triangle.
base::Value dailyFormula()
{
    const auto rows = base::Value::record();
    std::vector<double> numbers(25, 0);
    numbers[0] = 1;
    for (int id = 1; id <= 25; ++id) {
        const auto row = base::Value::record({{"ID", id}});
        for (int i = 0; i < 25; ++i)
            if (numbers[i] > 0)
                row.set("p" + std::to_string(i + 1), numbers[i]);
        rows.set(std::to_string(id), row);
        for (int i = 24; i > 0; --i)
            numbers[i] += numbers[i - 1];
    }
    return rows;
}

// Returns the table `ratetransform`, which no code reads. Its rows are divided into groups. The first row of each group
// has a rate of 100 %, written as 10000. Each further row has 0.5 percentage points less.
base::Value rateTransform()
{
    struct Band {
        int number, first, last;
    };
    const auto rows = base::Value::record();
    for (const Band band : {Band{5, 10, 98}, {11, 99, 298}, {17, 299, 393}, {23, 394, 600}})
        for (int id = band.first; id <= band.last; ++id) {
            const int overall = std::max(0, 10000 - 50 * (id - band.first));
            rows.set(std::to_string(id),
                base::Value::record({{"ID", id}, {"require", band.number}, {"overallrate", overall},
                    {"steprate", std::max(0, overall - 1975)}}));
        }
    return rows;
}

} // namespace tables
