#pragma once
#include <map>
#include <string>

#include "BE/Project/IProject.h"
#include "BE/Sequence/ISequence.h"
#include "ORX/Messaging.h"

// "V | 0 Interview 2 | 2 Harbour 4 |", a line for each track, with transitions in brackets. Times are seconds.
std::string DrawTimeLine(const BE::ISequenceRef& inSequence);

// Stands for the user interface. It changes only when it hears of a change, so it is right only if it hears them all.
class Window final : public ORX::IWeakReferenceCapable, public ORX::Listener {
    ORX_BROKERED_OBJECT(Window, ORX::IWeakReferenceCapable)
public:
    // Stations hold their listeners weakly, and a listener that ends leaves them all.
    void ListenTo(const BE::IProjectRef& inProject);
    void ListenTo(const BE::ISequenceRef& inSequence); // and shows it

    std::map<ORX::UInt32, std::string> timeLines; // by the ID of the sequence: two may have the same name
    bool showsUnsavedChanges = false;
    int changeCount = 0;

private:
    void Draw(const BE::ISequenceRef& inSequence) { timeLines[inSequence->GetID()] = DrawTimeLine(inSequence); }
    void OnMessage(const ORX::Message& inMessage) override;
};
