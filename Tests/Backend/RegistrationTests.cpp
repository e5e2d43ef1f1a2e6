#include "Backend/Registration.h"

#include <map>

#include "BE/Component/IComponentParam.h"
#include "BE/Core/Serializeable.h"
#include "BE/DVD/DVDFactory.h"
#include "BE/DVD/DVDMessages.h"
#include "BE/Sequence/SequenceMessages.h"
#include "ORX/ClassFactory.h"
#include "Support/MergedMessage.h"

namespace BE {

// Two messages whose names hash to one ID would be merged as if they were of one type.
TEST(Registration, EveryPoolerServesItsOwnMessages)
{
    const auto servedMessages = [] {
        std::map<ORX::UInt32, const MessagePoolerBase*> served;
        for (const MessagePoolerBase* const pooler : MessagePoolerDatabase::GetPoolers()) {
            std::vector<ORX::UInt32> ids;
            pooler->GetMessageIDs(ids);
            for (const ORX::UInt32 id : ids) EXPECT_TRUE(served.emplace(id, pooler).second) << typeid(*pooler).name();
        }
        return served;
    };
    MessagePoolerDatabase::ClearPoolers();
    RegisterMessagePoolers();
    const auto served = servedMessages();
    EXPECT_EQ(served.size(), 60u);
    for (const auto& [id, pooler] : served) EXPECT_EQ(MessagePoolerDatabase::FindPooler(id), pooler);

    MessagePoolerDatabase::ClearPoolers();
    RegisterMessagePoolers();
    EXPECT_EQ(servedMessages(), served);
}

template <class Message>
std::shared_ptr<Message> MergeAsRegistered(const std::vector<MessagePtr>& inMessages)
{
    RegisterMessagePoolers();
    return Merge<Message>(*MessagePoolerDatabase::FindPooler(Message::GetID()), inMessages);
}

template <class Message>
void ExpectRangesToGrowApart()
{
    const auto range = [](int start, int end) {
        return ChangedRange{kelmediatypes::TickTime(start), kelmediatypes::TickTime(end)};
    };
    const ChangedRange none;
    const struct {
        ChangedRange audio, video, moreAudio, moreVideo, allAudio, allVideo;
    } cases[] = {
        {range(0, 10), none, none, range(5, 8), range(0, 10), range(5, 8)},
        {range(0, 10), range(4, 6), range(2, 12), range(3, 5), range(0, 12), range(3, 6)},
        {none, range(0, 10), none, range(5, 8), none, range(0, 10)},
    };
    for (const auto& each : cases) {
        const auto kept = MergeAsRegistered<Message>(
            {Message({}, each.audio, each.video).Clone(), Message({}, each.moreAudio, each.moreVideo).Clone()});
        EXPECT_EQ(kept->audio, each.allAudio);
        EXPECT_EQ(kept->video, each.allVideo);
    }
}

TEST(Registration, RangesOfSequencesGrowApart)
{
    ExpectRangesToGrowApart<SequenceChangedMessage>();
    ExpectRangesToGrowApart<SequenceInfoChangedMessage>();
}

TEST(Registration, ChangedMenusAreGathered)
{
    const IDVDMenuRef a = DVDFactory::CreateDVDMenu(), b = DVDFactory::CreateDVDMenu(), c = DVDFactory::CreateDVDMenu();
    using Message = DVDLayoutTreeChangedMessage;
    const auto both = MergeAsRegistered<Message>({Message(b).Clone(), Message(c).Clone()});
    EXPECT_EQ(MergeAsRegistered<Message>({Message(a).Clone(), Message(b).Clone(), both})->menus, (std::set{a, b, c}));
}

// Classes that were renamed after files had been written.
const std::map<std::string_view, std::string_view> kOlderNames = {
    {"AudioComponentParam<Type>", "AudioComponentParam"},
    {"ChildClip", "SubClip"},
    {"AudioMediaContent", "AudioMediaSource"},
    {"VideoMediaContent", "VideoMediaSource"},
    {"AudioSequenceContent", "AudioSequenceSource"},
    {"VideoSequenceContent", "VideoSequenceSource"},
    {"AudioSourceItem", "AudioPreviewItem"},
};

// Documents name the class of an object twice: by ID and by name.
TEST(Registration, EveryClassAnswersForItself)
{
    RegisterClasses();
    for (const auto& entry : ORX::ClassFactory::GetRegisteredClasses()) {
        SCOPED_TRACE(entry.idName);
        const ORX::ORXUnknownRef object = ORX::CreateClassInstanceRef(entry.id);
        ASSERT_TRUE(object);
        const ISerializeableRef stored(object);
        if (!stored) continue;
        EXPECT_EQ(stored->GetClassID(), entry.id);
        const auto older = kOlderNames.find(entry.className);
        EXPECT_EQ(stored->GetClassName().View(), older == kOlderNames.end() ? entry.className : older->second);
    }
}

} // namespace BE
