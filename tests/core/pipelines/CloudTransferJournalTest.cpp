/*
 * Checks the journal from which an interrupted cloud transfer goes on. Save writes the whole state
 * to task.json, a run appends short steps to task.steps, and Load puts both together and refuses a
 * state that contradicts itself. Items are known by their index in the plan, so Completed,
 * Parents, Names and Missing mean something only next to that plan. Further tests compare the plan
 * with a new listing of the source.
 */
#include "core/pipelines/CloudTransferJournal.h"

#include "base/Files.h"
#include "base/Json.h"
#include "tests/base/Failure.h"

#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

class Journal : public testing::Test
{
public:
    // Item 0 is the folder, and items 1 and 2 are files in it.
    Journal() { Task.Plan = Plan(3); }

    /// A folder with files.
    static CloudTransferPlan Plan(int count)
    {
        // Parent is the index of the folder that holds an item, and -1 marks the root of the plan.
        std::vector<CloudTransferItem> items{{-1, CloudFile{.Id = QUuid::createUuid(), .IsDirectory = true}}};
        while (int(items.size()) < count)
            items.push_back({0, CloudFile{.Id = QUuid::createUuid(), .Name = "a.pdf", .SizeBytes = 5}});
        // The totals must fit the items: Plan(3) has two files of 5 bytes, so 10 in all and 5 for
        // the largest.
        return {std::move(items), (count - 1) * 5, 5};
    }

    void ChangeItem(int index, const std::function<void(CloudTransferItem&)>& change)
    {
        std::vector<CloudTransferItem> items(Task.Plan->Items.begin(), Task.Plan->Items.end());
        change(items[size_t(index)]);
        Task.Plan->Items = std::move(items);
    }

    // Appends raw bytes, so that a test can also leave half a line as a killed program does.
    void AddSteps(const QByteArray& lines) const
    {
        QFile file(Folder + "/task.steps");
        ASSERT_TRUE(file.open(QIODevice::Append) && file.write(lines) == lines.size());
    }

    CloudTransferJournal Task;
    const QTemporaryDir Disk;
    // Declared after Disk, from which it takes its path.
    const QString Folder = Disk.path();
};

}

TEST_F(Journal, HasItsForm)
{
    QString json = WriteJson(CloudTransferJournal(), JsonNames::AsDeclared);
    // Ids and times differ on each run, so they are replaced before the text is compared. All else
    // is fixed, including the order of the names and the space that an empty plan asks for.
    json.replace(QRegularExpression("\"[0-9a-f]{32}\""), "\"ID\"");
    json.replace(QRegularExpression("\"2[-0-9T:.]+\\+00:00\""), "\"TIME\"");
    EXPECT_EQ(json, R"({"Id":"ID","Owner":"","Target":"","CouponOperationId":null,"CouponGeneration":0,)"
                    R"("CouponSource":"","CouponStatus":"","OriginalTaskId":"","WriteRequests":{},)"
                    R"("Plan":{"Items":[],"TotalBytes":0,"LargestFile":0,"RequiredSpace":134217728,"Files":0},)"
                    R"("Parents":{},"Completed":[],"Names":{},"CurrentPhase":"","CurrentIndex":-1,)"
                    R"("LastErrorCode":"","LastErrorType":"","CachedIndex":-1,"CachedSha256":"",)"
                    R"("Updated":"TIME","OpenWrite":-1,"Reserving":null,"Version":0,"Missing":[]})");
}

TEST_F(Journal, ComesBackAsItWasSaved)
{
    Task.Parents = {{-1, "root"}, {0, "f"}};
    Task.Completed = {0, 2};
    Task.Reserving = true;
    Task.Save(Folder);
    // The second Save must replace the first file and leave no other beside it.
    Task.Save(Folder);
    EXPECT_EQ(QDir(Folder).entryList(QDir::Files), QStringList("task.json"));
    EXPECT_EQ(CloudTransferJournal::Load(Folder), Task);

    // Other programs may leave out the drive.
    ReplaceFile(Folder + "/task.json", ReadFile(Folder + "/task.json").replace(R"("Provider":"baidu",)", ""));
    EXPECT_EQ(CloudTransferJournal::Load(Folder), Task);
}

TEST_F(Journal, KnowsWhatTheSourceLacks)
{
    const auto file = [](int parent, bool isFolder = false) {
        return CloudTransferItem{parent, CloudFile{.Id = QUuid::createUuid(), .IsDirectory = isFolder, .SizeBytes = 5}};
    };
    // Items 1, 2, 3 and 5 lie in folder 0, and 4 lies in folder 3.
    const std::vector<CloudTransferItem> items{file(-1, true), file(0), file(0), file(0, true), file(3), file(0)};
    Task.Plan->Items = items;
    Task.Completed = {0, 1};
    std::vector<CloudTransferItem> now{items[0], items[4], items[5]}; // 4 has moved elsewhere
    Task.TakeSource({now});
    // Item 1 is gone too but was copied already. Item 4 still exists, yet its folder 3 does not,
    // so it counts as missing with it.
    EXPECT_EQ(Task.Missing, (std::set{2, 3, 4}));
    EXPECT_FALSE(Task.IsComplete());
    Task.Completed.insert(5);
    // The completed items 0, 1 and 5 and the missing 2, 3 and 4 make up all six.
    EXPECT_TRUE(Task.IsComplete());

    now[2].File->SizeBytes++; // replaced
    now.push_back(items[2]);
    Task.Completed = {0, 1};
    Task.TakeSource({now});
    // Missing is worked out anew each time: 2 is back and drops out, while 5 has another size and
    // counts as gone.
    EXPECT_EQ(Task.Missing, (std::set{3, 4, 5}));

    // A listing that shares no id with the plan says nothing about single items, so none is
    // marked.
    Task.TakeSource(Plan(6));
    EXPECT_TRUE(Task.Missing.empty()) << "all ids are others";
}

TEST_F(Journal, TakesUpTheStepsOfAKilledRun)
{
    Task.Save(Folder);
    const CloudTransferJournal saved = Task;
    // Writes a step as one line of JSON, as a run does between two saves.
    const auto note = [&](int index) { AddSteps(WriteJson(Task.Step(index), JsonNames::AsDeclared) + "\n"); };
    Task.CurrentIndex = Task.OpenWrite = 0;
    Task.Names[0] = "a";
    note(0);
    Task.Parents[0] = "f";
    Task.Complete(0);
    note(0);
    Task.CurrentIndex = Task.OpenWrite = Task.CachedIndex = 1;
    Task.Names[1] = "b";
    Task.CachedSha256 = "d";
    note(1);
    // The run was killed while it wrote this line. Load must pass over it and keep the complete
    // steps before it.
    AddSteps(R"({"Version":1,"Index":2,"Na)");
    EXPECT_EQ(CloudTransferJournal::Load(Folder), Task);

    Task = saved; // which is newer than the steps then
    // The old steps may not be applied to this newer state, or item 0 would count as completed
    // again.
    Task.Save(Folder);
    EXPECT_EQ(CloudTransferJournal::Load(Folder), Task);
}

TEST_F(Journal, IsRefusedWhenItContradictsItself)
{
    // Each change breaks one rule. With three items the indexes run from 0 to 2, so 3 is outside.
    // There is one root, a parent must be another item that is a folder, all files come from one
    // drive, sizes aren't negative, and a plan has at most 10'000 items.
    const std::function<void()> changes[] = {
        [&] { Task.Id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee"; },
        [&] { Task.Id = QString(); },
        [&] { Task.Plan = CloudTransferPlan(); },
        [&] { Task.Plan.reset(); },
        [&] { Task.Plan = Plan(10'001); },
        [&] { Task.Completed = {3}; },
        [&] { Task.Completed = {-1}; },
        [&] { Task.Completed = {0}; }, // the folder has no place
        [&] { Task.CachedIndex = 3; },
        [&] { Task.CurrentIndex = 3; },
        [&] { ChangeItem(0, [](CloudTransferItem& item) { item.Parent = 0; }); },
        [&] { ChangeItem(2, [](CloudTransferItem& item) { item.Parent = -1; }); },
        [&] { ChangeItem(2, [](CloudTransferItem& item) { item.Parent = 1; }); },
        [&] { ChangeItem(2, [](CloudTransferItem& item) { item.File->Provider = "quark"; }); },
        [&] { ChangeItem(2, [](CloudTransferItem& item) { item.File->SizeBytes = -1; }); },
        [&] { ChangeItem(2, [](CloudTransferItem& item) { item.File.reset(); }); },
    };
    const CloudTransferJournal good = Task;
    int number = 0;
    for (const auto& change : changes) {
        Task = good;
        change();
        // Written past Save, so that it is Load that has to find the contradiction.
        ReplaceFile(Folder + "/task.json", WriteJson(Task, JsonNames::AsDeclared));
        EXPECT_EQ(Failure([&] { CloudTransferJournal::Load(Folder); }), ErrorKind::Io) << number;
        number++;
    }
    for (const char* json : {"", "null", "{}", "{\"Id\":"}) {
        ReplaceFile(Folder + "/task.json", json);
        EXPECT_EQ(Failure([&] { CloudTransferJournal::Load(Folder); }), ErrorKind::Io) << json;
        // A journal that can't be read stays as it is, and nothing is written over it.
        EXPECT_EQ(ReadFile(Folder + "/task.json"), json);
    }
    Task = good;
    Task.Plan = Plan(10'000);
    Task.Save(Folder);
    // The largest plan allowed: one folder and 9'999 files.
    EXPECT_EQ(CloudTransferJournal::Load(Folder).Plan->Files(), 9'999);
    QFile::remove(Folder + "/task.json");
    // A journal that is not there is told apart from one that is damaged.
    EXPECT_EQ(Failure([&] { CloudTransferJournal::Load(Folder); }), ErrorKind::NotFound);
}

}
