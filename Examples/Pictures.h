#pragma once
#include "Document.h"
#include "Recipes/Drawing.h"

BE::IMasterClipRef AddTitle(Document& ioDocument, const std::string& inText);
// A new clip of a title or a photo. Its source also goes on before its head, so the user can pull that out.
Document::Piece TakeStill(const Document& inDocument, const BE::IMasterClipRef& inStill,
                          const Document::Time& inLength);

// Stands for your renderer, and draws "Street 4 at 100 %". What lies above comes last, and a scene in brackets.
std::string Draw(const std::vector<Recipes::Layer>& inLayers);

// Titles, light files and rendered pictures: how they are made, and when they play.
void Pictures(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
