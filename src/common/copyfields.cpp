#include "common/copyfields.h"

Value updateInPlace(const Value& known, const Value& fresh)
{
    if (known.isSameObject(fresh))
        return known;
    if (known.isRecord() && fresh.isRecord()) {
        for (const auto& [field, value] : known.fields())
            if (!fresh.has(field.view()))
                known.remove(field.view());
        for (const auto& [field, value] : fresh.fields())
            known.set(field, updateInPlace(known[field], value));
        return known;
    }
    if (known.isList() && fresh.isList()) {
        while (known.size() > fresh.size())
            known.removeAt(known.size() - 1);
        for (std::size_t at = 0; at < fresh.size(); ++at)
            known.set(at, updateInPlace(known[at], fresh[at]));
        return known;
    }
    return fresh;
}

void copyFields(const Value& from, const Value& to, std::initializer_list<FieldCopy> fields)
{
    for (const FieldCopy& field : fields)
        if (const Value value = from[field.from]; !value.missing())
            to.set(field.to, value);
}
