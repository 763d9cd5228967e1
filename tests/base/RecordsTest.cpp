#include "base/Json.h"
#include "tests/base/Failure.h"
#include "tests/base/SampleRecords.h"

#include <gtest/gtest.h>

namespace Quillmere {

template <class T>
static bool IsRefused(const QByteArray& json)
{
    return Failure([&] { ReadJson<T>(json); }) == ErrorKind::Json;
}

TEST(Records, WritesEveryMemberInOrder)
{
    EXPECT_EQ(WriteJson(SignIn{"a+b@c.d", "标准\\\n", 60}),
              R"({"email":"a\u002Bb@c.d","password":"\u6807\u51C6\\\n","price":60})");
    EXPECT_EQ(WriteJson(SignIn{"", {}, {}}), R"({"email":"","password":null})");
    EXPECT_EQ(WriteJson(FileSummary{"标准\"<", 5}, JsonNames::AsDeclared, JsonText::Utf8),
              R"({"Extension":"标准\"<","SizeBytes":5})");
    EXPECT_EQ(WriteJson(List<QString>{QString("\\\x7F\u009B😀\u202Efdp")}, JsonNames::AsDeclared, JsonText::Utf8),
              R"(["\\\u007F\u009B😀\u202Efdp"])");
    EXPECT_EQ(WriteJson(List<double>{1e21, 0.1, 1e-7}), "[1000000000000000000000,0.1,0.0000001]");
    EXPECT_TRUE(WriteJson(DocumentDetail()).startsWith(R"({"description":null,"publisher":null,"id":"00000000-)"));
}

struct Size
{
    int Width = 0;
    QString Unit;

    RECORD(Size, Width, Unit)
};

struct Picture
{
    QString Name;
    std::optional<Size> Printed;
    bool IsNew = false;

    RECORD(Picture, Name, Inline(Printed), IsNew)
};

TEST(Records, WritesKeysThatComeAndGoTogether)
{
    EXPECT_EQ(WriteJson(Picture{"a", Size{3, {}}}, JsonNames::CamelCase),
              R"({"name":"a","width":3,"unit":null,"isNew":false})");
    EXPECT_EQ(WriteJson(Picture{.Name = "a"}, JsonNames::CamelCase), R"({"name":"a","isNew":false})");
}

TEST(Records, ReadsWhatIsThere)
{
    const auto page = ReadJson<DocumentPage>(
        R"({"items":[{"document_no":"A","debug":{"x":[1]},"Industry":"x","primary_file":{"size_bytes":5}}],)"
        R"("total":1,"total":2})");
    ASSERT_EQ(page->Items.size(), 1u);
    const DocumentSummary& item = page->Items[0];
    EXPECT_EQ(item.DocumentNo, "A");
    EXPECT_EQ(item.PrimaryFile->SizeBytes, 5);
    EXPECT_EQ(page->Total, 2);
    EXPECT_TRUE(item.IsAvailable);
    EXPECT_TRUE(item.Title.isNull() && item.Industry.isNull() && item.Replaces.IsAbsent());
    EXPECT_FALSE(ReadJson<DocumentSummary>(R"({"title":""})")->Title.isNull());
    EXPECT_FALSE(ReadJson<DocumentPage>("null"));
}

TEST(Records, RefuseWhatDoesNotFit)
{
    for (const char* json : {"", "[]", "{}x", R"({"page":1,})", R"({"page":"1"})", R"({"page":1.0})",
                             R"({"page":null})", R"({"page":2147483648})", R"({"items":[null]})", R"({"items":{}})"})
        EXPECT_TRUE(IsRefused<DocumentPage>(json)) << json;
    EXPECT_TRUE(IsRefused<DocumentPage>({}));
    for (const char* id : {"{67c8770b-44f1-410a-ab9a-f9b5446f13ee}", "67c8770b44f1410aab9af9b5446f13ee", "",
                           "67c8770b-44f1-410a-ab9a-f9b5446f13eg", "67c8770b-44f1-410a-ab9a-f9b5446f13ee0"})
        EXPECT_TRUE(IsRefused<List<QUuid>>("[\"" + QByteArray(id) + "\"]")) << id;
    const auto nested = [](int depth) { return R"({"x":)" + QByteArray(depth, '[') + QByteArray(depth, ']') + "}"; };
    EXPECT_FALSE(IsRefused<SignIn>(nested(63)));
    EXPECT_TRUE(IsRefused<SignIn>(nested(64)));
}

TEST(Records, SurviveNumbersBeyond64Bits)
{
    const std::string digits(400, '9');
    for (const std::string& huge : {std::string("18446744073709551616"), std::string("-9223372036854775809"),
                                    std::string("1e400"), digits, digits + ".5"}) {
        const QByteArray json =
            QByteArray::fromStdString(R"({"x":["\"", )" + huge + R"(],"size_bytes":1,"extension":"1e400"})");
        const FileSummary file = *ReadJson<FileSummary>(json);
        EXPECT_EQ(file.SizeBytes, 1) << huge;
        EXPECT_EQ(file.Extension, "1e400");
        EXPECT_TRUE(IsRefused<FileSummary>(QByteArray::fromStdString(R"({"size_bytes":)" + huge + "}"))) << huge;
    }
    EXPECT_TRUE(IsRefused<FileSummary>(R"({"x":18446744073709551616,"y":01})"));
    const List<double> large{1e21, -1e300, 5};
    EXPECT_EQ(ReadJson<List<double>>(WriteJson(large)), large);
}

TEST(Records, BringNoMoreItemsThanTheReaderAllows)
{
    const auto fits = [](const char* json, size_t mostItems) {
        return !Failure([&] { ReadJson<Progress>(json, JsonNames::SnakeCase, mostItems); });
    };
    const char* json = R"({"done":[1,2],"hashes":{"1":"a"},"headers":{"a":"b"},"unread":[1,2,3]})";
    EXPECT_TRUE(fits(json, 4));
    EXPECT_FALSE(fits(json, 3));
    EXPECT_EQ(Failure([] { ReadJson<DocumentPage>(R"({"items":[{},{}]})", JsonNames::SnakeCase, 1); }),
              ErrorKind::Json);
}

TEST(Records, KeepDatesTo100Nanoseconds)
{
    const std::pair<const char*, const char*> texts[] = {
        {"2024-05-06T07:08:09+08:00", "2024-05-06T07:08:09+08:00"},
        {"2024-05-06T07:08:09.12345678Z", "2024-05-06T07:08:09.1234567+00:00"},
        {"2024-05-06T07:08:09.5-03:30", "2024-05-06T07:08:09.5-03:30"},
        {"0001-01-01T00:00:00+00:00", "0001-01-01T00:00:00+00:00"},
    };
    for (const auto& [read, written] : texts)
        EXPECT_EQ(DateTime::FromText(read)->ToText(), written);
    EXPECT_TRUE(DateTime::FromText("2024-02-29"));
    for (const char* text : {"2023-02-29", "2024-05-06T", "2024-05-06 07:08", "2024-05-06T24:00:00Z", "2024-5-6",
                             "2024-05-06T07:08:09.Z", "2024-05-06T07:08:09Z ", "0001-01-01T00:00:00+01:00"})
        EXPECT_FALSE(DateTime::FromText(text)) << text;
}

TEST(Records, CompareAndTellAboutThemselves)
{
    DocumentDetail detail;
    detail.PrimaryFile = FileSummary{"pdf", 5};
    detail.Replaces = {"A", "B"};
    DocumentDetail copy = detail;
    EXPECT_TRUE(copy == detail);
    copy.Replaces = {"A", "B"};
    copy.ReplacedBy = {};
    copy.Title = "";
    detail.Title = {};
    EXPECT_TRUE(copy == detail);
    copy.Replaces = {"A", "C"};
    EXPECT_FALSE(copy == detail);
    EXPECT_TRUE((List<FileSummary>{{"", 5}} == List<FileSummary>{{{}, 5}}));
    EXPECT_FALSE((List<FileSummary>{{"", 5}} == List<FileSummary>{{"", 6}}));
    EXPECT_EQ(ToText(SignIn{"a@b.c", "secret", {}}), "SignIn { Email = a@b.c, Price =  }");
    EXPECT_DEATH(ToText(Forgetful()), "Forgetful: its RECORD line leaves out a member");
    EXPECT_TRUE(ToText(detail).contains("PrimaryFile = FileSummary { Extension = pdf, SizeBytes = 5 }, IssuedOn = ,"));
}

TEST(Records, HaveSetsMapsAndComputedMembers)
{
    const Progress progress{{3, 1}, {{10, "b"}, {-9, {}}}, {{"x-\"A", "1"}}};
    const QByteArray json =
        R"({"Done":[1,3],"Count":2,"Hashes":{"-9":null,"10":"b"},"Headers":{"x-\u0022A":"1"},"Place":"2 of 3"})";
    EXPECT_EQ(WriteJson(progress, JsonNames::AsDeclared), json);
    EXPECT_TRUE(ReadJson<Progress>(json, JsonNames::AsDeclared) == progress);
    EXPECT_EQ(ToText(progress), "Progress { Done = Set, Count = 2, Hashes = Map, Headers = Map, Place = 2 of 3 }");
    EXPECT_EQ(ReadJson<Progress>(R"({"hashes":{"1":"a","1":"b"},"count":"x"})")->Hashes.at(1), "b");
    EXPECT_TRUE(ReadJson<Progress>(R"({"done":null})")->Done.empty());
    for (const char* refused : {R"({"done":["1"]})", R"({"hashes":{" 1":""}})", R"({"hashes":{"1x":""}})",
                                R"({"hashes":{"2147483648":""}})", R"({"hashes":[]})"})
        EXPECT_TRUE(IsRefused<Progress>(refused)) << refused;
}

}
