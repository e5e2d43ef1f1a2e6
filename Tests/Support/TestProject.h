/*
 * Supplies a project stub, so that a test has to override only the calls it depends on. Apart from
 * the name and the sequence lookup, the methods do nothing or return an empty value: a null
 * reference, false, zero or an empty string. A test fills the sequences map itself, and
 * FindSequence answers from it.
 */
#pragma once
#include <map>

#include "BE/Core/INode.h"
#include "BE/Project/ICompileSettings.h"
#include "BE/Project/IProject.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/IWorkspaceSettings.h"

namespace BE::Test {

// A project that has a name and sequences, and does nothing. Tests override what they are about.
struct TestProject : IProject {
    ORX_OBJECT(TestProject, IProject)
public:
    // Keyed by the ID that is passed to FindSequence. The key is whatever the test chose; it is
    // not compared with anything in the sequence.
    std::map<ORX::UInt32, ISequenceRef> sequences;

    kelcore::UTF16String GetPath() const override { return {}; }
    kelcore::UTF16String GetName() const override { return u"Holidays"; }
    // The empty result is zero, which callers that test for a negative result take as success,
    // although the string stays as it was.
    ORX::Result SaveToString(const IProgressRef&, std::string&) override { return {}; }
    ORX::Result Save(const kelcore::UTF16String&, bool, const IProgressRef&) override { return {}; }
    ORX::UInt32 GetObjectCount() override { return {}; }
    void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>&, const IProgressRef&) override {}
    bool IsDirty() const override { return {}; }
    void SetDirty() override {}
    ORX::InterfaceRef<IProjectSettings> CopyProjectSettings() const override { return {}; }
    ORX::InterfaceRef<IProjectSettings> GetProjectSettings() const override { return {}; }
    IActionRef CreateSetProjectSettingsAction(const ORX::InterfaceRef<IProjectSettings>&) override { return {}; }
    ORX::InterfaceRef<ICompileSettings> GetCompileSettings(CompileSettingsType) const override { return {}; }
    void SetCompileSettings(CompileSettingsType, const ORX::InterfaceRef<ICompileSettings>&) override {}
    ORX::InterfaceRef<IWorkspaceSettings> GetWorkspaceSettings() const override { return {}; }
    void SetWorkspaceDefinition(const kelcore::UTF8String&) override {}
    void SetWorkspaceName(const kelcore::UTF8String&) override {}
    IProjectItemRef GetRootItem() const override { return {}; }
    // Answers no and leaves the last argument unwritten, so a caller must not read it after a
    // refusal. The move and delete queries below do the same.
    bool CanAddProjectItems(const SelectionRef&, const IProjectItemRef&, ORX::UInt32&) const override { return {}; }
    IActionRef CreateAddProjectItemsAction(const SelectionRef&, const IProjectItemRef&) override { return {}; }
    bool CanMoveProjectItems(const SelectionRef&, const IProjectItemRef&, ORX::UInt32&) const override { return {}; }
    IActionRef CreateMoveProjectItemsAction(const SelectionRef&, const IProjectItemRef&) override { return {}; }
    bool CanDeleteProjectItems(const SelectionRef&, ORX::UInt32&) const override { return {}; }
    IActionRef CreateDeleteProjectItemsAction(const SelectionRef&, bool) override { return {}; }
    // Uses find because the method is const and operator[] would insert an entry for an unknown
    // ID. Such an ID gives a null reference.
    ISequenceRef FindSequence(ORX::UInt32 inSequenceID) const override
    {
        const auto found = sequences.find(inSequenceID);
        return found == sequences.end() ? nullptr : found->second;
    }
    ORX::InterfaceRef<INode> FindNode(ORX::SInt64) override { return {}; }
    // Leaves the list untouched even when the map has entries, so a test that needs the
    // enumeration has to override this.
    void GetSequences(std::vector<ISequenceRef>&) const override {}
    ORX::Result DeletePreviewFiles(const kelcore::utility::Guid&) override { return {}; }
    ORX::Result DeleteWorkAreaPreviews(const kelmediatypes::TickTime&, const kelmediatypes::TickTime&,
                                       const ISequenceRef&) override
    {
        return {};
    }
    void ReleasePreviewCacheEntries() override {}
    ORX::UInt32 GetCurrentVersion() const override { return {}; }
    ORX::UInt32 GetStoredVersion() const override { return {}; }
    ORX::InterfaceRef<IProject> Clone(const IProgressRef&) override { return {}; }
    void LoadScratchDiskSettings() override {}
    void StoreScratchDiskSettings() override {}
    bool GetWorkspaceFlag() const override { return {}; }
};

} // namespace BE::Test
