#pragma once
#include <string>

#include "BE/Core/DocumentResults.h"
#include "BE/Core/Serializeable.h"
#include "BE/Host/Progress.h"

// Stores a graph of objects as a document, under a key, and makes it again. The progress may be empty. All answer a
// negative result on failure and then leave the output as it was.
namespace BE::Serializer {

ORX::Result LoadFromFile(const kelcore::UTF16String& inFilePath, ORX::ImmutableString inKey,
                         const IProgressRef& inProgress, ORX::ORXUnknownRef& outObject);
ORX::Result LoadFromString(const std::string& inText, ORX::ImmutableString inKey, const IProgressRef& inProgress,
                           ORX::ORXUnknownRef& outObject);

// The file appears at once when it is finished; one that exists stays untouched until then.
ORX::Result SaveToFile(const ORX::ORXUnknownRef& inObject, ORX::ImmutableString inKey,
                       const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress);
ORX::Result SaveToString(const ORX::ORXUnknownRef& inObject, ORX::ImmutableString inKey, const IProgressRef& inProgress,
                         std::string& outText);

ORX::Result Clone(const ORX::ORXUnknownRef& inObject, const IProgressRef& inProgress, ORX::ORXUnknownRef& outObject);

// Hands on what was loaded as T.
template <class T>
ORX::Result TakeAs(ORX::Result inResult, const ORX::ORXUnknownRef& inObject, ORX::InterfaceRef<T>& outObject)
{
    if (!ORX::ResultSucceeded(inResult)) return inResult;
    ORX::InterfaceRef<T> object(inObject);
    if (!object) return ORX::kResult_NoInterface;
    outObject = std::move(object);
    return inResult;
}

template <class T>
ORX::Result LoadFromFile(const kelcore::UTF16String& inFilePath, ORX::ImmutableString inKey,
                         const IProgressRef& inProgress, ORX::InterfaceRef<T>& outObject)
{
    ORX::ORXUnknownRef object;
    const ORX::Result result = LoadFromFile(inFilePath, inKey, inProgress, object);
    return TakeAs(result, object, outObject);
}

template <class T>
ORX::Result Clone(const ORX::InterfaceRef<T>& inObject, const IProgressRef& inProgress, ORX::InterfaceRef<T>& outObject)
{
    ORX::ORXUnknownRef object;
    const ORX::Result result = Clone(ORX::ORXUnknownRef(inObject), inProgress, object);
    return TakeAs(result, object, outObject);
}

} // namespace BE::Serializer
