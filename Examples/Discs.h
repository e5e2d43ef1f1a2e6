#pragma once
#include "BE/DVD/IDVDButton.h"
#include "Document.h"

// Gives the film a disc: a main menu, and menus with a button for each chapter (see AddChapter). It takes the place of
// the disc that the film has. The template is a file of yours that tells how menus look.
void MakeDisc(Document& ioDocument, const BE::ISequenceRef& inFilm, const kelcore::UTF16String& inTemplatePath);

// Call it each time before you show or write the disc. The film may have been cut since, so the chapter points go to
// their chapters, and stand in the order of these. New chapters get a point, but no button. A button whose text is
// still the name of its chapter gets the new name.
//
// Answers the buttons that lead nowhere, because their chapter has been deleted. Show them to the user. If he brings
// the chapter back by an undo, its button leads there again. Throws for a disc that MakeDisc has not made, and when the
// template is missing.
std::vector<BE::IDVDButtonRef> PrepareDisc(const BE::ISequenceRef& inFilm);

// Plays a disc of a performance.
void Discs(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
