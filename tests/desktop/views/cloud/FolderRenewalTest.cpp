#include "desktop/views/cloud/FolderRenewal.h"

#include <gtest/gtest.h>

namespace Quillmere {

/// How far it reads in parts of ten: no file in use is lost, and none that has gone is searched for to the end.
TEST(FolderRenewal, CoversWhatIsInUse)
{
    const auto file = [](int number) { return CloudFile{.Id = QUuid(uint(number + 1), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0)}; };
    ListItems<CloudFile> shown(SelectionMode::Extended);
    std::vector<CloudFile> before;
    for (int i = 0; i < 40; i++)
        before.push_back(file(i));
    shown.Set(before);

    struct Case
    {
        const char* Change;
        int Added; // before all others
        int Removed;
        int InUse;
        int Parts;
    };
    const Case cases[] = {
        {"none", 0, 0, 5, 1},
        {"none", 0, 0, 40, 4},
        {"one came", 1, 0, 40, 5},
        {"one has gone", 0, 1, 5, 1},
        {"one has gone", 0, 1, 40, 5},
        {"many came", 25, 0, 40, 7},
        {"more is wanted", 0, 0, 41, 5},
    };
    for (const Case& one : cases) {
        FolderRenewal renewal(shown);
        int parts = 0, next = -one.Added;
        do {
            std::vector<CloudFile> part;
            for (; part.size() < 10; next++) {
                if (next < 0 || next >= one.Removed)
                    part.push_back(file(next < 0 ? 1'000 - next : next));
            }
            renewal.Add(part);
            parts++;
        } while (!renewal.Covers(one.InUse));
        EXPECT_EQ(parts, one.Parts) << one.Change << " " << one.InUse;
    }
}

}
