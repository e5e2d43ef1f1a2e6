#include <iostream>

int main()
{
    for (std::string line; std::cout << "> " << std::flush && std::getline(std::cin, line) && line != "quit";)
        std::cout << "Unknown command: " << line << "\n";
}
