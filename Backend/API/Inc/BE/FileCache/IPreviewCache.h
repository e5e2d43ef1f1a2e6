#pragma once
#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace BE {

// The rendered sound of the process, by what was rendered (outer key) and the state that it had (inner key). An entry
// belongs to the context that named its outer key first.
struct IPreviewCache : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPreviewCache, "2b35d28c-9498-4e62-86be-13abcfdf7dbd")
    using UTF16String = kelcore::UTF16String;

    virtual ORX::UInt64 GetItemCount() = 0; // without those that are still to be rendered

    // A source that is there already stays. One that is still to be rendered is there for its own context alone.
    virtual void AddItem(const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                         const ORX::ConstString& inContextKey, const ORX::ORXUnknownRef& inSource) = 0;
    virtual void FindItem(ORX::ORXUnknownRef& outSource, const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                          const ORX::ConstString& inContextKey) = 0;

    // Both leave the files alone.
    virtual void RemoveEntry(const UTF16String& inOuterKey) = 0;
    virtual void RemoveContext(const ORX::ConstString& inContextKey) = 0;

    virtual void DeleteAllPreviewFiles() = 0; // tells of it with AllPreviewFilesDeletedMessage
    virtual ORX::InterfaceRef<IPreviewCache> GetSelf() = 0;
};
using IPreviewCacheRef = ORX::InterfaceRef<IPreviewCache>;

} // namespace BE
