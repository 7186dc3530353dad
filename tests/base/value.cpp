#include "base/json.h"
#include "base/value.h"

#include <gtest/gtest.h>

using namespace base;

TEST(Value, MissingFieldsCanBeReadAtAnyDepth)
{
    const Value role = readJson(R"({"DataBuff": {"VIP": null}})").value;
    EXPECT_EQ(role["DataBuff"]["ShuaBen"]["ShuaXinCount"].integer(), 0);
    EXPECT_EQ(role["DataBuff"]["ShuaBen"]["ShuaXinCount"].integer(7), 7);
    EXPECT_TRUE(role["DataBuff"]["VIP"].isNull());
    EXPECT_FALSE(role["DataBuff"]["VIP"].missing());
    EXPECT_EQ(role["DataBuff"].size(), 1u);
    EXPECT_THROW(role["DataBuff"]["ShuaBen"].set("a", 1), ValueError);
}

TEST(Value, CopiesShareTheirContentButClonesDoNot)
{
    const Value heroes = Value::record({{10000000001, Value::record({{"level", 1}})}});
    const Value hero = heroes[10000000001];
    const Value copy = heroes.clone();
    hero.add("level", 2);
    EXPECT_EQ(heroes["10000000001"]["level"].integer(), 3);
    EXPECT_EQ(copy["10000000001"]["level"].integer(), 1);
    heroes.clear();
    EXPECT_EQ(hero["level"].integer(), 3);
}

TEST(Value, LargeRecordsKeepTheirOrderAfterRemovals)
{
    const Value record = Value::record();
    for (int id = 0; id < 300; ++id)
        record.set(id, id);
    for (int id = 0; id < 300; id += 3)
        record.remove(std::to_string(id));
    EXPECT_EQ(record.size(), 200u);
    int last = 0;
    for (const auto& [key, value] : record.fields()) {
        EXPECT_LT(last, value.integer());
        EXPECT_EQ(key.id(), value.integer());
        EXPECT_TRUE(record[key] == value);
        last = static_cast<int>(value.integer());
    }
    EXPECT_TRUE(record[3].missing());
}

TEST(Value, ContainersMayChangeWhileTheyAreIterated)
{
    const Value list = Value::list({1, 2, 3, 4, 5, 6});
    std::string visited;
    for (const Value& item : list.items()) {
        visited += item.toText();
        if (item.integer() == 2) {
            list.removeAt(1); // the current item: 2
            list.removeAt(0); // an item before it: 1
            list.removeAt(1); // an item after it: 4
            list.push(7);
        }
    }
    EXPECT_EQ(visited, "12356");

    const Value record = Value::record({{"a", 1}, {"b", 2}, {"c", 3}});
    visited.clear();
    for (const auto& [key, value] : record.fields()) {
        visited += key.toText() + value.toText();
        record.clear();
    }
    EXPECT_EQ(visited, "a1");
}

TEST(Value, KeysByIdPutNumbersFirst)
{
    const Value record = Value::record({{"b", 0}, {"100", 0}, {"a", 0}, {"9", 0}});
    std::string order;
    for (const Value& key : record.keysById())
        order += key.toText() + " ";
    EXPECT_EQ(order, "9 100 a b ");
}

TEST(Json, WritesTheSameTextThatItHasRead)
{
    for (const char* text : {R"({})", R"([])", R"({"a":{},"b":[1,2.5,-3,null,true,"雪\n"]})", "9007199254740992",
             "0.1", "1e+300", R"("")", "123456789012"})
        EXPECT_EQ(writeJson(readJson(text).value), text);
    EXPECT_EQ(writeJson(readJson("[17.0, 0.30000000000000004]").value), "[17,0.30000000000000004]");
}

TEST(Json, ChangingARowLeavesSimilarRowsUnchanged)
{
    const Value rows
        = readJson(R"([{},{"a":1,"b":2},{"a":3,"b":4},{"a":5},{"a":6,"c":7,"b":8},{},{"a":9,"a":10}])").value;
    EXPECT_EQ(writeJson(rows), R"([{},{"a":1,"b":2},{"a":3,"b":4},{"a":5},{"a":6,"c":7,"b":8},{},{"a":10}])");
    rows[1].set("d", 1);
    rows[2].remove("a");
    EXPECT_EQ(writeJson(rows[1]) + writeJson(rows[2]), R"({"a":1,"b":2,"d":1}{"b":4})");
}

TEST(Json, InvalidInputIsRejectedOrRepaired)
{
    for (const std::string& text : {std::string("{"), std::string("{\"a\":1,}"), std::string("nonsense"),
             std::string(), std::string(100000, '['), std::string("[1] 2"), std::string("{\"a\":\"\\ud800\"}")}) {
        const JsonResult read = readJson(text);
        EXPECT_FALSE(read) << text.substr(0, 20);
        EXPECT_TRUE(read.value.missing());
    }
    EXPECT_FALSE(readJson("[1,2,3]", {.maxBytes = 3}));
    EXPECT_TRUE(readJson("{\"a\": 1,\n b: 2}").error.ends_with("(line 2, byte 2)"));
    EXPECT_EQ(readJson("\"a\xFF" "b\xE9\x9B\"").value.text(), "a\uFFFDb\uFFFD");
    std::string large = "{\"a\":1";
    for (int i = 0; i < 20; ++i)
        large += ",\"k" + std::to_string(i) + "\":" + std::to_string(i);
    const Value repeated = readJson(large + ",\"a\":2}").value;
    EXPECT_EQ(repeated["a"].integer(), 2);
    EXPECT_EQ(repeated.size(), 21u);
}
