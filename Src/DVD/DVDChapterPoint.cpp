/*
 * Reads or writes a chapter point's fields by key, and leaves them untouched when the version is
 * another one.
 */
#include "DVD/DVDChapterPoint.h"

void BE::DVDChapterPoint::Serialize(Archive& ar)
{
    if (ar.Version() != kClass.version) return;
    ar.Value("Time", mTime);
    ar.Value("EndTime", mEndTime);
    ar.Value("PlaybackTime", mPlaybackTime);
    ar.Value("ThumbnailOffsetTime", mThumbnailOffsetTime);
    ar.Value("Type", mType);
    ar.Value("Text", mText);
    ar.Value("HasMotion", mHasMotion);
}
