#include "core/drives/CloudTransferPlan.h"

#include "tests/base/Failure.h"
#include "tests/core/RecordForm.h"

#include <limits>

namespace Quillmere {

TEST(CloudTransferPlan, CountsFilesAndSpace)
{
    const CloudFile folder{.Name = "f", .IsDirectory = true}, file{.Name = "a.pdf", .SizeBytes = 5};
    const CloudTransferPlan plan{{{-1, folder}, {0, file}, {0, file}}, 10, 5};
    EXPECT_EQ(plan.Files(), 2);
    EXPECT_EQ(plan.RequiredSpace(), 134'217'733);
    ExpectForm<CloudTransferPlan>(WriteJson(plan, JsonNames::AsDeclared, JsonText::Utf8), JsonNames::AsDeclared);
    EXPECT_EQ(WriteJson(CloudTransferPlan(), JsonNames::AsDeclared),
              R"({"Items":[],"TotalBytes":0,"LargestFile":0,"RequiredSpace":134217728,"Files":0})");
    const CloudTransferPlan huge{.LargestFile = std::numeric_limits<qint64>::max()};
    EXPECT_EQ(Failure([&] { huge.RequiredSpace(); }), ErrorKind::InvalidData);
}

}
