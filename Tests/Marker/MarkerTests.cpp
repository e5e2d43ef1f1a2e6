#include <gmock/gmock.h>

#include "BE/Backend.h"
#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Core/Exceptions.h"
#include "BE/Marker/DVDMarkerFactory.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Marker/MarkerMessages.h"
#include "Marker/DVDMarkers.h"
#include "Marker/Markers.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "kelmediatypes/TimeDisplay.h"

namespace BE {
namespace {

using namespace DVDMarkerTypes;
using kelmediatypes::TickTime;
using testing::ElementsAre;

TickTime Ticks(ORX::SInt64 inCount) { return TickTime::TicksToTime(inCount); }

IMarkerRef NewMarker(const char16_t* inName, ORX::SInt64 inTime, ORX::SInt64 inDuration = 0)
{
    return MarkerFactory::CreateMarker(inName, Ticks(inTime), Ticks(inDuration), 1.0, {}, {});
}

std::string Saved(const ORX::ORXUnknownRef& inObject) { return Test::Print(*BE::Test::Write(inObject)); }

std::vector<ORX::SInt64> TimesOf(const IMarkersRef& inMarkers)
{
    std::vector<IMarkerRef> markers;
    inMarkers->GetMarkers(markers);
    std::vector<ORX::SInt64> times;
    for (const IMarkerRef& marker : markers) times.push_back(marker->GetTime().GetTicks());
    return times;
}

struct Running {
    Running() { Initialize(); }
    ~Running() { Shutdown(); }
};

struct MarkerTests : Running, DocumentTest {
    MarkerTests()
    {
        mDocument->Add(mMarkers);
        mDocument->Add(mDiscMarkers);
    }
    IMarkerRef Add(const IMarkerRef& inMarker)
    {
        mDocument->ExecuteAction(mMarkers->CreateAddMarkerAction(inMarker));
        return inMarker;
    }
    IDVDMarkerRef AddDiscMarker(ORX::SInt64 inTime, ORX::UInt32 inType)
    {
        const IDVDMarkerRef marker = DVDMarkerFactory::CreateDVDMarker(u"d", Ticks(inTime), 1, {}, {}, inType, false);
        mDocument->ExecuteAction(mDiscMarkers->CreateAddDVDMarkerAction(marker));
        return marker;
    }

    const MarkersRef mMarkers = ORX::NewInstance<Markers>();
    const ORX::InterfaceRef<DVDMarkers> mDiscMarkers = ORX::NewInstance<DVDMarkers>();
};

TEST_F(MarkerTests, AreFoundInTheOrderOfTheMedia)
{
    const IMarkerRef a = Add(NewMarker(u"a", 20, 40)), b = Add(NewMarker(u"b", 40)), c = Add(NewMarker(u"b", 50, 2));
    mMarkers->SetSpeedAndEnd(-2.0, Ticks(100));

    EXPECT_THAT(TimesOf(mMarkers), ElementsAre(90, 80, 75));
    EXPECT_EQ(a->GetDuration(), Ticks(-20));
    EXPECT_EQ(mMarkers->GetMarkerAtTime(Ticks(80)), b);
    EXPECT_EQ(mMarkers->GetNextMarker(Ticks(80)), c);
    EXPECT_EQ(mMarkers->GetPreviousMarker(Ticks(80)), a);
    EXPECT_FALSE(mMarkers->GetNextMarker(Ticks(75)) || mMarkers->GetPreviousMarker(Ticks(90)));
    EXPECT_EQ(mMarkers->FindMarkerByName(u"b"), b);

    std::vector<IMarkerRef> covering;
    for (const int time : {80, 75, 70}) mMarkers->GetMarkersAtTime(Ticks(time), covering);
    EXPECT_THAT(covering, ElementsAre(a, a, c));
    EXPECT_THAT(TimesOf(mMarkers->Clone()), ElementsAre(90, 80, 75));
}

TEST_F(MarkerTests, AreFoundAtTheTimesThatTheyTell)
{
    std::vector<IMarkerRef> markers;
    for (const int time : {100, 208, 313}) markers.push_back(Add(NewMarker(u"m", time, 50)));
    for (const double speed : {1.1, 7.0, -7.0, 0.37}) {
        SCOPED_TRACE(speed);
        mMarkers->SetSpeedAndEnd(speed, Ticks(1000));
        for (std::size_t i = 0; i < markers.size(); ++i) {
            const TickTime time = markers[i]->GetTime();
            std::vector<IMarkerRef> covering;
            mMarkers->GetMarkersAtTime(time, covering);
            EXPECT_THAT(covering, ElementsAre(markers[i]));
            EXPECT_EQ(mMarkers->GetMarkerAtTime(time), markers[i]);
            EXPECT_EQ(mMarkers->GetPreviousMarker(time), i > 0 ? markers[i - 1] : nullptr);
            EXPECT_EQ(mMarkers->GetNextMarker(time), i + 1 < markers.size() ? markers[i + 1] : nullptr);
        }
    }
}

TEST_F(MarkerTests, EditsAreUndoneToTheTickAtAnySpeed)
{
    for (const double speed : {2.0, -2.0, 0.37}) {
        SCOPED_TRACE(speed);
        mMarkers->SetSpeedAndEnd(speed, Ticks(1000));
        const IMarkerRef marker = NewMarker(u"a", 101); // made at speed 1, and on no tick of the clip
        std::vector<std::string> states;
        for (const IActionRef& edit :
             {mMarkers->CreateAddMarkerAction(marker), marker->CreateSetDurationAction(Ticks(100)),
              mMarkers->CreateMoveMarkerAction(marker, Ticks(300)), marker->CreateSetNameAction(u"b"),
              marker->CreateSetCommentsAction(u"c"), mMarkers->CreateOffsetMarkersWithNativeTimeAction(Ticks(7)),
              mMarkers->CreateRemoveMarkersAction()}) {
            states.push_back(Saved(mMarkers) + Saved(marker));
            mDocument->ExecuteAction(edit);
            EXPECT_NE(Saved(mMarkers) + Saved(marker), states.back());
            if (states.size() != 3) continue;
            EXPECT_EQ(marker->GetTime(), Ticks(300));
            EXPECT_EQ(marker->GetDuration(), Ticks(speed < 0 ? -100 : 100));
        }
        for (; !states.empty(); states.pop_back()) {
            mDocument->Undo();
            EXPECT_EQ(Saved(mMarkers) + Saved(marker), states.back());
        }
    }
}

TEST_F(MarkerTests, NoneTakesThePlaceOfAnother)
{
    const IMarkerRef a = Add(NewMarker(u"a", 10)), b = Add(NewMarker(u"b", 20)), stranger = NewMarker(u"c", 20);
    const std::string before = Saved(mMarkers);

    EXPECT_THROW(Add(stranger), exInvalidTime);
    EXPECT_THROW(mDocument->ExecuteAction(mMarkers->CreateMoveMarkerAction(a, Ticks(20))), exInvalidTime);
    mDocument->ExecuteAction(mMarkers->CreateRemoveMarkerAction(stranger));
    EXPECT_EQ(Saved(mMarkers), before);
    mDocument->Undo();
    EXPECT_EQ(Saved(mMarkers), before);

    Add(NewMarker(u"d", 0));
    Add(NewMarker(u"e", 30));
    mMarkers->OffsetNativeTimesInRange(Ticks(10), Ticks(11), Ticks(30));
    EXPECT_THAT(TimesOf(mMarkers), ElementsAre(0, 20, 30, 31));
    EXPECT_EQ(mMarkers->GetMarkerAtTime(Ticks(31)), b);
}

TEST_F(MarkerTests, ACollectionTellsOfItsMarkers)
{
    const IMarkerRef marker = Add(NewMarker(u"0", 10));
    const IDVDMarkerRef discMarker = AddDiscMarker(10, kDVDMarkerType_Scene);
    EXPECT_FALSE(mMarkers->CreateRemoveMarkerAction(marker)->GetDataLockFlag());

    int told = 0, toldOfDisc = 0;
    mDocument->onChildMessage = [&](const ORX::Message& message) {
        told += ORX::MessageAs<MarkersChangedMessage>(message) != nullptr;
        toldOfDisc += ORX::MessageAs<DVDMarkersChangedMessage>(message) != nullptr;
    };
    mDocument->ExecuteAction(marker->CreateSetNameAction(u"00"));
    mDocument->ExecuteAction(mMarkers->CreateMoveMarkerAction(marker, Ticks(5)));
    mDocument->ExecuteAction(mMarkers->CreateOffsetMarkersWithNativeTimeAction(Ticks(5)));
    mDocument->ExecuteAction(discMarker->CreateSetTypeAction(kDVDMarkerType_MainMenu, kDVDMarkerType_StopPoint));
    mDocument->Undo();
    mDocument->onChildMessage = nullptr;

    EXPECT_EQ(told, 2);
    EXPECT_EQ(toldOfDisc, 2);
    EXPECT_EQ(discMarker->GetType(), kDVDMarkerType_StopPoint);
    EXPECT_TRUE(mMarkers->CreateRemoveMarkerAction(marker)->GetDataLockFlag());
}

TEST_F(MarkerTests, DiscMarkersAreNumberedByType)
{
    const IDVDMarkerRef first = AddDiscMarker(0, kDVDMarkerType_Scene);
    AddDiscMarker(10, kDVDMarkerType_MainMenu);
    AddDiscMarker(20, kDVDMarkerType_Scene);

    EXPECT_EQ(mDiscMarkers->GetMarkerCountByType(kDVDMarkerType_Scene), 2u);
    for (const int time : {10, 15, 20}) EXPECT_EQ(mDiscMarkers->GetMarkerNumber(Ticks(time), kDVDMarkerType_Scene), 2u);
    EXPECT_EQ(mDiscMarkers->GetMarkerNumber(Ticks(20), kDVDMarkerType_Any), 3u);

    std::vector<IDVDMarkerRef> covering;
    mDiscMarkers->GetMarkersAtTime(TickTime(1, kelmediatypes::kFrameRate_VideoNTSC), covering);
    EXPECT_EQ(covering.size(), 2u);

    CheckSetAction(*first, &IDVDMarker::CreateSetNameAction, &IDVDMarker::GetName, u"new");
    CheckSetAction(*first, &IDVDMarker::CreateSetThumbnailOffsetAction, &IDVDMarker::GetThumbnailOffset, Ticks(3));
    CheckSetAction(*first, &IDVDMarker::CreateSetMotionInDVDButtonAction, &IDVDMarker::IsMotionButton, true);
}

TEST_F(MarkerTests, ComeBackFromFilesAndCopiesWithTheirCueData)
{
    const ILumoCueMarkerData::NameValuePairs pairs{{u"a", u"<1>"}, {u"", u""}, {u"a", u"3"}};
    const ILumoCueMarkerRef cue(Add(MarkerFactory::CreateLumoCueMarker(Ticks(5), u"cue")));
    EXPECT_TRUE(cue->HasCueMarkerData());
    EXPECT_FALSE(ILumoCueMarkerRef(Add(NewMarker(u"plain", 9, 2)))->HasCueMarkerData());
    mDocument->ExecuteAction(cue->CreateSetCueMarkerDataAction(MarkerFactory::CreateLumoCueMarkerData(true, pairs)));
    AddDiscMarker(10, kDVDMarkerType_StopPoint)->SetMotionButton(true);

    const auto tree = BE::Test::Write(mMarkers), discTree = BE::Test::Write(mDiscMarkers);
    for (const IMarkersRef& copy :
         {IMarkersRef(BE::Test::Read(*tree)), IMarkersRef(BE::Test::StreamLoader().Read(*tree)), mMarkers->Clone()}) {
        EXPECT_THAT(TimesOf(copy), ElementsAre(5, 9));
        const ILumoCueMarkerDataRef data = ILumoCueMarkerRef(copy->GetMarkerAtTime(Ticks(5)))->GetCueMarkerData();
        EXPECT_TRUE(data->IsNavigationType());
        EXPECT_EQ(data->GetNameValuePairs(), pairs);
    }
    for (const ORX::ORXUnknownRef& copy : {BE::Test::Read(*discTree), BE::Test::StreamLoader().Read(*discTree),
                                           ORX::ORXUnknownRef(mDiscMarkers->Clone())})
        EXPECT_EQ(Saved(copy), Saved(mDiscMarkers));

    mDocument->ExecuteAction(cue->CreateClearCueMarkerDataAction());
    EXPECT_FALSE(cue->HasCueMarkerData());
}

template <class Interface>
ORX::InterfaceRef<Interface> ReadRecord(const kelcore::utility::Guid& inClassID,
                                        std::initializer_list<std::pair<const char*, const char*>> inValues)
{
    Object element(Key("Record"));
    for (const auto& [key, text] : inValues) element.SetAttribute(ORX::ImmutableString::CreateStatic(key), text);
    const IObjectSerializeableRef record(ORX::CreateClassInstanceRef(inClassID));
    record->SerializeInFromObject(element);
    return ORX::InterfaceRef<Interface>(record);
}

TEST_F(MarkerTests, CueDataEndsWhereItsKeysDo)
{
    const auto data = ReadRecord<ILumoCueMarkerData>(
        kLumoCueMarkerDataClassID, {{"NameValuePairsCount", "4000000000"}, {"NamePair0", "a"}, {"ValuePair1", "b"}});
    EXPECT_EQ(data->GetNameValuePairs(), (ILumoCueMarkerData::NameValuePairs{{u"a", u""}, {u"", u"b"}}));
}

TEST_F(MarkerTests, LoggingInfoKnowsOnlyRealTimecodeFormats)
{
    const auto read = [](const char* format) {
        return ReadRecord<IClipLoggingInfo>(kClipLoggingInfoClassID, {{"TimecodeFormat", format}});
    };
    EXPECT_EQ(read("103")->Clone()->GetTimecodeFormat(), 103u);
    EXPECT_EQ(read("113")->GetTimecodeFormat(), kelmediatypes::kTimeDisplay_None);
    EXPECT_THROW(read("103")->SetTimecodeFormat(kelmediatypes::kTimeDisplay_None), kelcore::config::Error);
    EXPECT_THAT(Saved(read("103")), testing::HasSubstr("DateShot = 1980,1,1\n"));
}

} // namespace
} // namespace BE
