#pragma once
#include "BE/Core/Keys.h"

// Keys that preference files hold beside those of BE/Core/PreferenceKeys.h. Hosts know them by their texts alone.
namespace BE {

// clang-format off

inline constexpr Key
    kPrefsDefaultLabelIndexTitle{"BE.Prefs.LabelDefaults.Title"},
    kPrefsDefaultLabelIndexTransition{"BE.Prefs.LabelDefaults.Transition"},
    kPrefsDefaultLabelIndexAudioWaveform{"BE.Prefs.LabelDefaults.AudioWaveform"},
    kPrefsDefaultLabelIndexUnknown{"BE.Prefs.LabelDefaults.Unknown"},
    kPrefsTitlerDefaultRollTemplate{"FE.Prefs.Titler.DefaultRollTemplate"},
    kPrefsTitlerDefaultCrawlTemplate{"FE.Prefs.Titler.DefaultCrawlTemplate"},
    kPrefsTitlerShowTabMarkers{"FE.Prefs.Titler.ShowTabMarkers"};

// clang-format on

} // namespace BE
