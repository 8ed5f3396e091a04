/*
 * Exercises the storage folder on a real disk and the address filter of the simulated device.
 */
#include <gtest/gtest.h>

#include "engine/core/device.h"
#include "engine/core/files.h"
#include "support/basics/folders.h"

using namespace Engine;

namespace {

TEST(Storage, ReplacesAFileThatOnlyItsOwnerCanRead) {
    const Testing::TemporaryFolder folder;
    const Storage storage(folder.Path() / "player");
    EXPECT_FALSE(storage.Read("notes"));
    ASSERT_TRUE(storage.Write("notes", "a long first version"));
    // The second text is shorter, so a write over the old bytes without truncation would leave a
    // tail.
    ASSERT_TRUE(storage.Write("notes", "second"));
    EXPECT_EQ(*storage.Read("notes"), "second");

    using std::filesystem::perms;
    EXPECT_EQ(status(storage.Folder() / "notes").permissions(), perms::owner_read | perms::owner_write);
    // One entry means that two writes left no temporary file beside the result.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(storage.Folder()), {}), 1);
    // The parent here is a regular file, so no folder can be made and the write reports failure.
    EXPECT_FALSE(Storage(storage.Folder() / "notes").Write("below a file", ""));
}

TEST(Device, OpensOnlyWebAndMailAddresses) {
    SimulatedDevice device;
    for (const char* address :
         {"file:///etc/passwd", "--help", "https://a\nb", "https://example.org", "mailto:a@example.org"}) {
        device.OpenAddress(address);
    }
    // A file scheme, a command-line option and an address with a line break are dropped; the rest
    // keep their order.
    EXPECT_EQ(device.openedAddresses, (std::vector<std::string>{"https://example.org", "mailto:a@example.org"}));
}

}  // namespace
