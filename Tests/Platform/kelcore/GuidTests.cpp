#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>

#include "kelcore/Guid.h"

namespace {

using kelcore::utility::Guid;

TEST(Guid, ReadsAndWritesItsText)
{
    const std::string text = "12d55f20-e9d2-4a23-86ec-fd8cd7f80d8c";
    for (const char* form : {"12d55f20-e9d2-4a23-86ec-fd8cd7f80d8c", "12D55F20-E9D2-4A23-86EC-FD8CD7F80D8C",
                             "{12D55F20-e9d2-4a23-86ec-fd8cd7f80d8c}"})
        EXPECT_EQ(Guid(form).AsUTF8String(), text) << form;
    for (const char* malformed : {"", "12d55f20", "{12d55f20-e9d2-4a23-86ec-fd8cd7f80d8c",
                                  "12d55f20-e9d2-4a23-86ec-fd8cd7f80d8g", "12d55f20-e9d2-4a23-86ecafd8cd7f80d8c"})
        EXPECT_EQ(Guid(malformed), Guid()) << malformed;
    EXPECT_EQ(Guid(u"12D55F20-E9D2-4A23-86EC-FD8CD7F80D8C").AsString(), u"12d55f20-e9d2-4a23-86ec-fd8cd7f80d8c");
}

TEST(Guid, SortsLikeItsText)
{
    const char* const kSorted[] = {"00000000-0000-0000-0000-000000000000", "0000000f-0000-0000-0000-000000000000",
                                   "2907de25-50bc-48a7-8618-85c880050eb3", "2907de25-50bc-48a8-0000-000000000000",
                                   "2907de25-50bd-0000-0000-000000000000", "76be90b6-c49a-4742-8bd0-4a766f4f234a",
                                   "76be90b6-c49a-4742-8bd0-4a766f4f234b", "ffffffff-ffff-ffff-ffff-ffffffffffff"};
    for (std::size_t i = 1; i < std::size(kSorted); ++i) {
        EXPECT_TRUE(Guid(kSorted[i - 1]) < Guid(kSorted[i])) << i;
        EXPECT_FALSE(Guid(kSorted[i]) < Guid(kSorted[i - 1])) << i;
    }
}

TEST(Guid, LiesInMemoryAsPreviewNamesNeedIt)
{
    const Guid guid("01020304-0506-0708-090a-0b0c0d0e0f10");
    const unsigned char expected[16] = {4, 3, 2, 1, 6, 5, 8, 7, 9, 10, 11, 12, 13, 14, 15, 16};
    EXPECT_EQ(std::memcmp(&guid.GetGUID(), expected, 16), 0);
}

TEST(Guid, IsUniqueWhenCreated)
{
    const Guid guid = Guid::CreateUnique();
    EXPECT_FALSE(guid == Guid::CreateUnique());
    EXPECT_EQ(guid.AsString()[14], u'4');
}

TEST(Guid, IsUniqueAcrossAFork)
{
    for (int i = 0; i < 2; ++i) { // once at least, some are drawn in advance
        Guid::CreateUnique();
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t child = fork();
        const Guid own = Guid::CreateUnique();
        if (child == 0) _exit(write(ends[1], &own, sizeof own) < 0);
        Guid other;
        EXPECT_EQ(read(ends[0], &other, sizeof other), ssize_t(sizeof other));
        EXPECT_FALSE(own == other);
        waitpid(child, nullptr, 0);
        for (const int end : ends) close(end);
    }
}

} // namespace
