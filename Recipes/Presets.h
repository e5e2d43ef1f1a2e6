#pragma once
#include "BE/Component/IFilterPreset.h"
#include "BE/Core/ITree.h"
#include "BE/Editing.h"

// The presets of a user are a tree, which has a file of its own (ITree::Save, TreeFactory::LoadTree). Its root takes
// nothing but bins: ours has one, with this path.
inline const kelcore::UTF16String kMyPresets = u"Presets\\Mine\\";
BE::ITreeRef CreatePresets();

// Keeps an effect of the clip. The type tells how its animation fits a clip of another length.
void AddPreset(const BE::ITreeRef& ioPresets, const kelcore::UTF16String& inName, const BE::ITrackItemRef& inClip,
               const BE::IComponentRef& inEffect, ORX::UInt32 inType);

// Call IFilterPreset::PostLoad before, if the preset comes from a file.
BE::IActionRef ApplyPreset(const BE::IFilterPresetRef& inPreset, const BE::ISequenceRef& inSequence,
                           const BE::ITrackItemRef& inClip);
