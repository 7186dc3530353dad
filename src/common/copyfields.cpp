/*
 * Updates nested records and lists while keeping the objects that other code refers to.
 * updateInPlace() calls itself for each field and entry.
 */
#include "common/copyfields.h"

Value updateInPlace(const Value& target, const Value& source)
{
    if (target.isSameObject(source))
        return target;
    if (target.isRecord() && source.isRecord()) {
        for (const auto& [field, value] : target.fields())
            if (!source.has(field.view()))
                target.remove(field.view());
        // The result is stored again, because it is `source` itself where the kinds differ or the
        // value is plain, such as a number that replaces a list.
        for (const auto& [field, value] : source.fields())
            target.set(field, updateInPlace(target[field], value));
        return target;
    }
    if (target.isList() && source.isList()) {
        while (target.size() > source.size())
            target.removeAt(target.size() - 1);
        for (std::size_t at = 0; at < source.size(); ++at)
            target.set(at, updateInPlace(target[at], source[at]));
        return target;
    }
    return source;
}

void copyFields(const Value& from, const Value& to, std::initializer_list<FieldCopy> fields)
{
    for (const FieldCopy& field : fields)
        if (const Value value = from[field.from]; !value.missing())
            to.set(field.to, value);
}
