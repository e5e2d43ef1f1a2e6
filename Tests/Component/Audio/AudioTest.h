/*
 * Common ground for the tests of audio parameters and components: it builds parameters, reads and
 * sets their two values, hashes objects, makes render contexts and loads spoilt documents. A
 * parameter has a live control, reached by MoveControl and ControlOf, and a static value, reached
 * by SetStatic and StaticValueOf; they are kept apart here so that a test can tell when the two
 * differ. AudioTest adds a document that can adopt such objects, counts the change messages that
 * come from it, and delivers posted messages before it goes.
 */
#pragma once
#include <gtest/gtest.h>

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Backend.h"
#include "BE/Component/IAudioComponentParamPrivate.h"
#include "BE/Component/IAudioPanProcessor.h"
#include "BE/Component/IAudioProcessor.h"
#include "BE/Component/IComponent.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Component/Audio/AudioParamClasses.h"
#include "Component/ComponentRegistration.h"
#include "Component/TestKeyframes.h"
#include "Core/Serializer.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"

namespace BE::Test {

inline constexpr kelmediatypes::FrameRate kRate = kelmediatypes::kFrameRate_Audio48000;
inline constexpr MF::AudioChannelType kMono = MF::kAudioChannelType_Mono, kStereo = MF::kAudioChannelType_Stereo,
                                      k51 = MF::kAudioChannelType_51, k16 = MF::kAudioChannelType_16;

// A slider from 0 to 2 that stands at 1, or a switch that is off.
template <class T>
IComponentParamRef MakeAudioParam()
{
    // The 1 at which the slider stands is the level that the expected curves of the automation
    // tests return to outside a pass, as in 99=1 or 501=1.
    if constexpr (std::is_same_v<T, bool>)
        return CreateBoolAudioParam(Key("Mute"), std::make_shared<MF::ParamValue<bool>>(false));
    else
        return CreateFloatAudioParam(Key("Volume"), Key("dB"), std::make_shared<MF::ParamValue<float>>(1.0f), 0, 2,
                                     false, false);
}

template <class T>
T StaticValueOf(const IComponentParamRef& inParam)
{
    // The cast is unchecked, so T must be the type the parameter was made with.
    return static_cast<const MF::Keyframe<T>&>(*inParam->GetStartKeyframe()).GetValue();
}

template <class T>
T ControlOf(const IComponentParamRef& inParam)
{
    MF::ParamValue<T> value;
    MF::IControlRef(inParam)->GetControlValue(value);
    return value.GetValue();
}

template <class T>
void MoveControl(const IComponentParamRef& inParam, T inValue)
{
    MF::IControlRef(inParam)->SetControlValue(MF::ParamValue<T>(inValue));
}

template <class T>
void SetStatic(const IComponentParamRef& inParam, T inValue)
{
    IComponentParamEditorRef(inParam)->SetCurrentValue(MF::ParamValue<T>(inValue));
}

template <class T>
std::vector<MF::Keyframe<T>> KeyframesOf(const IComponentParamRef& inParam)
{
    // Held in a local so that the vector outlives the copy that is returned. The range from
    // kTime_Min to kTime_Max leaves no keyframe out.
    const auto keyframes =
        IComponentParamPrivateRef(inParam)->GetKeyframeVector(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    return static_cast<const MF::KeyframeVector<MF::Keyframe<T>>&>(*keyframes).mKeyframes;
}

// Of a parameter, a panner or a processor.
inline ORX::HashValue HashOf(const ORX::ORXUnknownRef& inObject)
{
    // The interfaces are tried from parameter to panner to processor. The last is used without a
    // test, so an object that is none of the three must not come here.
    AudioHashAccumulator hash;
    if (const IAudioComponentParamPrivateRef param{inObject})
        param->AppendToRenderHash(hash);
    else if (const IAudioPanProcessorRef panner{inObject})
        panner->AppendToRenderHash(hash, false);
    else
        IAudioProcessorRef(inObject)->AppendToRenderHash(hash, false);
    return hash.GetDigest();
}

inline AR::IAudioRenderContextRef MakeContext(ORX::UInt32 inBlockFrames, bool inIsIsolated = false)
{
    AR::IAudioRenderContextRef context;
    AR::AudioRendererFactory::CreateAudioRenderContext(inBlockFrames, true, false, {}, {}, 0, {}, {}, {}, inIsIsolated,
                                                       false, false, false, context);
    return context;
}

// The text of a document, to be spoilt and then read on either road.
struct DocumentText {
    explicit DocumentText(const ORX::ORXUnknownRef& inObject)
    {
        Serializer::SaveToString(inObject, kRootKey, nullptr, text);
    }

    DocumentText& Replace(const std::string& inOld, const std::string& inNew)
    {
        // Changes the first match and needs one: without it find gives npos, and
        // std::string::replace throws out_of_range.
        text.replace(text.find(inOld), inOld.size(), inNew);
        return *this;
    }
    DocumentText& Set(const std::string& inKey, const std::string& inValue)
    {
        // The 2 counts the angle brackets. If the tag of a four-letter key begins at 10, its
        // content starts at 10 + 4 + 2 = 16 and is replaced up to the next opening bracket. The
        // key must be in the text as a tag without attributes.
        const std::size_t start = text.find('<' + inKey + '>') + inKey.size() + 2;
        text.replace(start, text.find('<', start) - start, inValue);
        return *this;
    }

    // Empty when the load fails.
    ORX::ORXUnknownRef Load(bool inIsStreamed) const
    try {
        ORX::ORXUnknownRef object;
        if (!inIsStreamed) return Serializer::LoadFromString(text, kRootKey, nullptr, object), object;
        std::istringstream stream(text);
        return ProjectLoader::ParseRoot({.stream = stream, .rootKey = kRootKey}, {});
    } catch (const std::exception&) {
        return nullptr;
    }

    std::string text;
};

struct AudioTest : DocumentTest {
    AudioTest()
    {
        RegisterComponentClasses();
        RegisterComponentPoolers();
        mDocument->onChildMessage = [this](const ORX::Message& inMessage) {
            mMessageCount +=
                ORX::MessageAs<ParamChangedMessage>(inMessage) || ORX::MessageAs<ComponentChangedMessage>(inMessage);
        };
    }
    // Runs while mDocument and mMessageCount still exist, which the callback above needs if a
    // posted message reaches it.
    ~AudioTest() override { ORX::Messaging::DeliverPosted(); }

    template <class Ref> Ref Adopt(const Ref& inNode)
    {
        mDocument->Add(INodePrivateRef(inNode));
        return inNode;
    }

    // What the adopted objects have said since it was last asked.
    int TakeMessageCount() { return std::exchange(mMessageCount, 0); }

    const IBackendRef mBackend = GetBackend(); // holds the preferences
    int mMessageCount = 0;
};

} // namespace BE::Test
