// Runs providers of share/etc on this machine. Tools and libraries that a machine seldom has
// are put into a folder of the test, where the providers find them first.
#pragma once

#include "support/plugin_test.h"
#include "temporary_directory.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <string>

class ProviderTest : public PluginTest {
protected:
    ProviderTest() {
        add_node("node1");
        set("PATH", folder_.path + ":" + getenv("PATH"));
        set("LD_LIBRARY_PATH", folder_.path);
    }
    ~ProviderTest() override {
        for (const auto& [name, value] : replaced_)
            value ? setenv(name.c_str(), value->c_str(), 1) : unsetenv(name.c_str());
    }

    void set(const std::string& name, const std::string& value) {
        const char* old = getenv(name.c_str());
        replaced_.try_emplace(name, old ? std::optional<std::string>(old) : std::nullopt);
        setenv(name.c_str(), value.c_str(), 1);
    }

    void write(const std::string& name, const std::string& text) {
        std::ofstream(folder_ / name) << text;
        std::filesystem::permissions(folder_ / name, std::filesystem::perms::all);
    }
    void add_tool(const std::string& name, const std::string& output) {
        write(name, "#!/bin/sh\ncat <<'END'\n" + output + "\nEND\n");
    }

    const TemporaryDirectory folder_;

private:
    std::map<std::string, std::optional<std::string>> replaced_;
};
