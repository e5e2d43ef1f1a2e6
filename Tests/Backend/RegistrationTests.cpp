#include "Backend/Registration.h"

#include <gtest/gtest.h>

#include "BE/Component/ComponentParam.h"
#include "BE/Core/Serializeable.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"

namespace BE {

// Two messages whose names hash to one ID would be merged as if they were of one type.
TEST(Registration, EveryPoolerServesItsOwnMessages)
{
    RegisterMessagePoolers();
    const auto poolers = MessagePoolerDatabase::GetPoolers();
    EXPECT_FALSE(poolers.empty());
    for (const MessagePoolerBase* const pooler : poolers) {
        std::vector<ORX::UInt32> ids;
        pooler->GetMessageIDs(ids);
        for (const ORX::UInt32 id : ids) EXPECT_EQ(MessagePoolerDatabase::FindPooler(id), pooler) << typeid(*pooler).name();
    }

    RegisterMessagePoolers();
    EXPECT_EQ(MessagePoolerDatabase::GetPoolers(), poolers);
}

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
        EXPECT_EQ(stored->GetClassName().View(), entry.className);
    }
}

} // namespace BE
