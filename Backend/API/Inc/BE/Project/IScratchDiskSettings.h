/*
 * Gives read, write and copy access to six folder locations of a project, each as its own pair of
 * getter and setter. The getters return strings by value, so editing a returned string changes
 * nothing until it goes back through the matching setter. The setters return no result to check.
 */
#pragma once
#include "ORX/Unknown.h"
#include "kelcore/String.h"

namespace BE {

// The folders for the files that a project makes. A location is a path, or one of the marker texts of the preferences.
struct IScratchDiskSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IScratchDiskSettings, "80c8242f-2eb7-4c6d-b0e7-daa7d608e32f")
    virtual kelcore::UTF16String GetCapturedVideoLocation() const = 0;
    virtual void SetCapturedVideoLocation(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::UTF16String GetCapturedAudioLocation() const = 0;
    virtual void SetCapturedAudioLocation(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::UTF16String GetVideoPreviewLocation() const = 0;
    virtual void SetVideoPreviewLocation(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::UTF16String GetAudioPreviewLocation() const = 0;
    virtual void SetAudioPreviewLocation(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::UTF16String GetDVDEncodingLocation() const = 0;
    virtual void SetDVDEncodingLocation(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::UTF16String GetTransferMediaLocation() const = 0;
    virtual void SetTransferMediaLocation(const kelcore::UTF16String& inText) = 0;

    // Takes another object of the same interface, so one call stands in for six pairs of get and
    // set. A location added above belongs in the implementations of this call too, or copies would
    // lose it.
    virtual void CopyFrom(const ORX::InterfaceRef<IScratchDiskSettings>& inScratchDiskSettings) = 0;
};
using IScratchDiskSettingsRef = ORX::InterfaceRef<IScratchDiskSettings>;

} // namespace BE
