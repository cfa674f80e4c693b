#include "torrin/controller.h"

#include <string>
#include <vector>

// The name goes on without its folder, as messages begin with it.
int main(int argc, char** argv) {
    std::string name = "gorv", word = COMMAND_WORD;
    std::vector<char*> arguments = {name.data()};
    if (!word.empty())
        arguments.push_back(word.data());
    for (int i = 1; i < argc; ++i)
        arguments.push_back(argv[i]);
    const int count = int(arguments.size());
    arguments.push_back(nullptr);

    auto config = std::make_shared<gorv::Config>();
    return gorv::Controller(config).RunController(count, arguments.data());
}
