#pragma once
#include "BE/Host/AudioPreview.h"
#include "BE/Project/IProject.h"

namespace BE::Test {

IProjectRef MakeProject(const kelcore::UTF16String& inName = u"Film"); // an empty one
void CloseProject(IProjectRef& ioProject);                             // and delivers what that posts

// Both with undo. Without a bin, into the root bin.
IProjectItemRef AddToProject(const IProjectRef& inProject, const IProjectItemRef& inItem, IProjectItemRef inBin = {});
IProjectItemRef AddSequenceToProject(const IProjectRef& inProject, const ISequenceRef& inSequence,
                                     const Deprecated::ISourceFactoryRef& inSourceFactory = {});

// An empty sequence in no bin, which the project finds by its ID.
ISequenceRef AddNumberedSequence(const IProjectRef& inProject, ORX::UInt32 inID);

} // namespace BE::Test
