#pragma once
#include "Document.h"
#include "Takes.h"

BE::IMasterClipRef AddTitle(Document& ioDocument, const std::string& inText);
// A new clip of a title or a photo. Its source also goes on before its head, so the user can pull that out.
Document::Piece TakeStill(const Document& inDocument, const BE::IMasterClipRef& inStill,
                          const Document::Time& inLength);

// Plays a lighter file in place of the pictures, at the frame rate and the length of the footage. Answers its path.
kelcore::UTF16String UseProxy(const Document& inDocument, const BE::IContentRef& inPictures, const Take& inTake);

// Rendered pictures and proxies: how they are made, and when they play.
void Pictures(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
