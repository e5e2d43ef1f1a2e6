#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "kelcore/String.h"
#include "kelcore/TextStream.h"

namespace kelcore::console {

// Something that a developer can type into the host's console.
class Command {
public:
    Command(const UTF16String& inName, const UTF16String& inHelp) : mName(inName), mHelp(inHelp) {}
    virtual ~Command() = default;

    // inArguments: the text typed after the name.
    virtual void Execute(const UTF16String& inArguments, UTF16OutputStream& inOutput) = 0;

    const UTF16String& GetName() const { return mName; }
    const UTF16String& GetHelp() const { return mHelp; }

private:
    UTF16String mName;
    UTF16String mHelp;
};

using CommandCreator = Command* (*)(const UTF16String& inName, const UTF16String& inHelp);

class CommandRegistry {
public:
    // Registering a name again replaces its entry.
    static void RegisterCommand(const UTF16String& inName, const UTF16String& inHelp, CommandCreator inCreator);

    static std::unique_ptr<Command> Create(std::u16string_view inName); // null when the name is unknown
    static std::vector<UTF16String> GetNames();                         // in order of registration
};

} // namespace kelcore::console
