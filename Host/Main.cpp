#include <unistd.h>

#include <iostream>
#include <sstream>

#include "Engine.h"
#include "SelfChecks.h"
#include "kelcore/Console.h"
#include "kelcore/Text.h"
#include "kelcore/TextStream.h"

namespace {

using kelcore::console::CommandRegistry;

class StandardOutput : public kelcore::UTF16OutputStream {
public:
    void Write(const char16_t* inText, std::size_t inLength) override
    {
        std::cout << kelcore::utility::UTF16to8({inText, inLength});
    }
    void Flush() override { std::cout.flush(); }
};

void ShowHelp()
{
    std::cout << "help            shows this\n"
                 "checks          lists the engine's self-checks\n"
                 "check [text]    runs those with this text in their paths, or all\n"
                 "quit            ends the host\n";
    for (const kelcore::UTF16String& name : CommandRegistry::GetNames())
        std::cout << kelcore::utility::UTF16to8(CommandRegistry::Create(name)->GetHelp()) << "\n";
}

bool sHasQuit = false;

// Answers whether the command did what it should.
bool Execute(const std::string& inName, const std::string& inArguments)
{
    if (inName == "help") return ShowHelp(), true;
    if (inName == "quit") return sHasQuit = true;
    if (inName == "checks") return SelfChecks::List(), true;
    if (inName == "check") return SelfChecks::Run(inArguments);

    const auto command = CommandRegistry::Create(kelcore::utility::UTF8to16(inName));
    if (!command) {
        std::cerr << "There is no command \"" << inName << "\"; \"help\" lists them.\n";
        return false;
    }
    StandardOutput output;
    command->Execute(kelcore::utility::UTF8to16(inArguments), output);
    Engine::DeliverMessages();
    return true;
}

bool ExecuteLine(const std::string& inLine)
{
    std::istringstream words(inLine);
    std::string name, arguments;
    if (!(words >> name)) return true;
    std::getline(words >> std::ws, arguments);
    if (arguments.ends_with('\r')) arguments.pop_back(); // a list of commands may come from another system
    try {
        return Execute(name, arguments);
    } catch (const std::exception& error) {
        std::cerr << "The command failed: " << error.what() << "\n";
        return false;
    }
}

} // namespace

// Runs the command that the arguments make up, or else the lines of standard input.
int main(int argc, char** argv)
{
    const Engine engine;
    if (argc > 1) {
        std::string line = argv[1];
        for (int i = 2; i < argc; ++i) line += std::string(" ") + argv[i];
        return ExecuteLine(line) && std::cout.flush() ? 0 : 1;
    }

    const bool isTerminal = isatty(STDIN_FILENO);
    if (isTerminal) std::cout << "Velmora Backend. \"help\" lists the commands.\n";
    bool allWorked = true;
    for (std::string line; !sHasQuit;) {
        if (isTerminal) std::cout << "> " << std::flush;
        if (!std::getline(std::cin, line)) break;
        if (!ExecuteLine(line)) allWorked = false;
    }
    return isTerminal || (allWorked && std::cout.flush()) ? 0 : 1;
}
