/*
 * Times reading and writing one page of 100 documents as JSON, once with the Chinese text as UTF-8
 * and once escaped. Both texts come from the same page, so the figures differ by the encoding
 * alone.
 */
#include "base/Json.h"
#include "benches/Figures.h"
#include "tests/base/SampleRecords.h"

#include <chrono>
#include <cstdio>

using namespace Quillmere;

// Document 1 gets the number GB/T 50205-2015, replaces GB 50205-2002 and has a file of 1,234,568
// bytes.
static DocumentPage SamplePage()
{
    std::vector<DocumentSummary> items(100);
    for (int i = 0; i < 100; i++) {
        DocumentSummary& item = items[i];
        item.Id = QUuid::createUuid();
        item.Title = QString("混凝土结构工程施工质量验收规范 第%1部分").arg(i);
        item.DocumentNo = QString("GB/T %1-2015").arg(50204 + i);
        item.Industry = "建筑工程";
        item.Category = "国家标准";
        item.DocumentStatus = "current";
        item.Replaces = {QString("GB %1-2002").arg(50204 + i)};
        item.PrimaryFile = FileSummary{"pdf", 1'234'567 + i};
        item.IssuedOn = "2014-12-31";
        // One time has whole seconds and the other seven decimals, so both forms are read and
        // written.
        item.UpdatedAt = *DateTime::FromText("2024-05-06T07:08:09+08:00");
        item.AddedAt = *DateTime::FromText("2024-05-06T07:08:09.1234567+08:00");
    }
    return {std::move(items), 1, 100, 4321};
}

/// Prints the median, as `name value unit`.
template <class Action>
static void Measure(const char* name, Action action)
{
    std::vector<double> times;
    for (int run = 0; run < 2000; run++) {
        const auto start = std::chrono::steady_clock::now();
        // The result is a temporary that is destroyed at the end of this statement, so freeing it
        // counts towards the time.
        action();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::printf("%s %.3f ms\n", name, Median(times));
}

int main()
{
    const DocumentPage page = SamplePage();
    const QByteArray utf8 = WriteJson(page, JsonNames::SnakeCase, JsonText::Utf8);
    const QByteArray ascii = WriteJson(page);
    Measure("page-of-100-documents-read", [&] { return ReadJson<DocumentPage>(utf8); });
    Measure("page-of-100-documents-read-escaped", [&] { return ReadJson<DocumentPage>(ascii); });
    Measure("page-of-100-documents-written", [&] { return WriteJson(page, JsonNames::SnakeCase, JsonText::Utf8); });
    Measure("page-of-100-documents-written-escaped", [&] { return WriteJson(page); });
}
