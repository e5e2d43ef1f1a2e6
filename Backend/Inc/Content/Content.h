#pragma once
#include "BE/Content/IContent.h"
#include "Content/IContentPrivate.h"
#include "Core/Node.h"

namespace BE {

class AudioHashAccumulator;

// What all contents share: boundaries, the longest duration seen, and the proxy.
class Content : public IContent, public IContentPrivate, public Node, public ORX::Listener {
    ORX_PART(Content, IContent, IContentPrivate, Node, Content)
    ORX_INTERFACE_ID(Content, "1d1fe295-698e-4466-8894-ab21fa6f515d")
    using TickTime = kelmediatypes::TickTime;
    ~Content() override;

    TickTime GetDuration() const override;
    TickTime GetCurrentDuration() const override;
    void SetOriginalDuration(const TickTime& inDuration) override; // takes along who counts from the end
    TickTime GetOriginalDuration() const { return mOriginalDuration; }
    void ChangeOriginalDuration(const TickTime& inDuration); // announces the change

    bool GetBoundaries(TickTime& outStart, TickTime& outEnd) const override;
    bool HasBoundaries() const override;
    IActionRef CreateSetBoundariesAction(const TickTime& inStart, const TickTime& inEnd) override;
    void ApplyBoundaries(const TickTime& inStart, const TickTime& inEnd, bool inNotify);

    bool HasProxy() const override;
    bool IsProxyEnabled() const override { return mProxy.isEnabled && HasProxy(); }
    Deprecated::IMediaRef GetProxyMedia() const override;
    void SetProxyMedia(const Deprecated::IMediaRef& inProxyMedia) override;
    void DeleteProxy() override;
    void AdoptProxyFromPool() override;
    void DetachProxy(const Deprecated::IMediaRef& inMedia) override;
    void PrepareProxy() override {}
    IActionRef CreateSetProxyEnabledAction(bool inIsEnabled) override;
    bool IsProxySwitchedOn() const { return mProxy.isEnabled; } // even when it is offline
    void ApplyProxyEnabled(bool inIsEnabled);

    struct ProxyUse {
        Deprecated::IMediaRef media;
        // Of the source, when it got the proxy. The key is not stored; that of a media goes along with its file.
        MF::BinaryData sourceState;
        kelcore::UTF16String sourceKey;
        bool isEnabled = false;
    };
    const ProxyUse& GetProxyUse() const { return mProxy; }
    void ApplyProxyUse(const ProxyUse& inUse);

    void HandleMediaChanged(const ORX::ORXUnknownRef& inMedia) override;
    bool GetModificationState(MF::BinaryData&) const override { return false; }

    // These three see to the proxy. The derived classes add their source, and see to it that each is done once.
    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

    void SetRoot(Node* inRoot) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnMessage(const ORX::Message& inMessage) override;
    void SerializePart(Archive& outer) override;

protected:
    Content();
    void ListenToProxyPool(); // for the constructor of the concrete class
    void CopyFrom(const Content& inOther);

    virtual TickTime GetSourceDuration() const = 0; // as it is now
    virtual kelcore::UTF16String GetFileKey() const { return {}; }
    virtual bool IsCompatible(const Deprecated::IMediaRef&) const { return true; } // a proxy, with the source
    virtual void ForgetRenderHashes() {} // the source or the proxy is another one, or has changed

    void SendChanged();
    void AnswerWithDuration(const TickTime& inDuration); // for a hook that finds the original one to be another
    void CheckProxyModification();
    void DropProxy();                                      // it no longer fits
    void LeaveProxy();                                     // to whoever else has it, without a message
    void AppendSpanTo(AudioHashAccumulator& ioHash) const; // the part of the source that is heard

    // Parents are not counted, so every child that comes or goes has to pass here.
    template <class T>
    void SetChild(ORX::InterfaceRef<T>& ioChild, std::type_identity_t<ORX::InterfaceRef<T>> inNewChild,
                  bool inQuiet = false)
    {
        if (ioChild == inNewChild) return;
        RemoveChild(INodePrivateRef(std::exchange(ioChild, std::move(inNewChild))));
        AddChild(INodePrivateRef(ioChild), inQuiet);
    }

    TickTime mStartBoundary = kelmediatypes::kTime_Invalid, mEndBoundary = kelmediatypes::kTime_Invalid;
    TickTime mOriginalDuration = kelmediatypes::kTime_Invalid;

private:
    void ExchangeProxy(const Deprecated::IMediaRef& inProxy);
    void SetProxy(const Deprecated::IMediaRef& inProxy);
    void SetProxyUse(const ProxyUse& inUse); // without a message
    void ClaimProxy();
    void NoteProxiedSource();
    bool HasSourceChangedSince(const ProxyUse& inUse) const;
    void RecallProxy(const ProxyUse& inUse); // if it fits again

    ProxyUse mProxy, mDroppedProxy;
};
using ContentRef = ORX::InterfaceRef<Content>;

} // namespace BE
