/*
 * Checks the running SHA-1 state against known words, and that it can be read only at the borders
 * of 64-byte blocks, however the bytes arrive.
 */
#include "core/quark/QuarkSha1PartState.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST(QuarkSha1PartState, ShowsTheWordsBetweenBlocks)
{
    const List<quint32> initial{1732584193, 4023233417, 2562383102, 271733878, 3285377520};
    EXPECT_EQ(QuarkSha1PartState().Snapshot(), initial);

    // The padded message "abc", whose state is its digest.
    const QByteArray abc = "abc\x80" + QByteArray(59, 0) + char(24);
    // The message fills exactly one block: 3 + 1 + 59 + 1 = 64 bytes, ending with its length of 24
    // bits.
    QuarkSha1PartState state;
    state.Append(abc);
    const List<quint32> digest = state.Snapshot();
    EXPECT_EQ(digest, (List<quint32>{0xa9993e36, 0x4706816a, 0xba3e2571, 0x7850c26c, 0x9cd0d89d}));

    QuarkSha1PartState other;
    // Feeds single bytes. Before the first one the state can be read, after 1 to 63 bytes it's
    // refused, and after the 64th it equals the digest.
    for (int i = 0; i < 64; i++) {
        EXPECT_EQ(ServiceFixture::Refusal([&] { other.Snapshot(); }).Code, i == 0 ? "none" : "QUARK_UNSUPPORTED");
        other.Append(std::span(abc).subspan(size_t(i), 1));
    }
    EXPECT_EQ(other.Snapshot(), digest);
}

}
