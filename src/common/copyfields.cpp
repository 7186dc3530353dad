#include "common/copyfields.h"

void copyFields(const Value& from, const Value& to, std::initializer_list<FieldCopy> fields)
{
    for (const FieldCopy& field : fields)
        if (const Value value = from[field.from]; !value.missing())
            to.set(field.to, value);
}
