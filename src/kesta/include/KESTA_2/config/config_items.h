// The sources that configuration values come from: the command line, the environment,
// a file (doc/cfg-file.md tells its format), and the program itself.
//
// No program here uses it.

#pragma once

#include "KESTA_2/config/base_config_item.h"

namespace KESTA_2_18::config {

// "-key=value", "-key value", "-key=a,b,c" and "-key a b c" (arrays), "-key" (a switch,
// whose value is empty); "/" does for "-". The program's name is under
// "application.name". The arguments must outlive every load.
class commandline_item : public base_config_item {
public:
    commandline_item(unsigned argc, const char* const* argv)
        : base_config_item("command line"), m_argc(argc), m_argv(argv) {}

    using base_config_item::load;
    // Tells on standard output of arguments that belong to no key.
    bool load() override;
    void unload() override { m_tree.erase(); }
    commandline_item* clone() const override;

    unsigned get_argc() const { return m_argc; }
    const char* const* get_argv() const { return m_argv; }

private:
    unsigned m_argc;
    const char* const* m_argv;
};

// Every variable, under its name. The variables must outlive every load.
class enviroment_item : public base_config_item {
public:
    explicit enviroment_item(const char* const* envp)
        : base_config_item("enviroment"), m_envp(envp) {}

    using base_config_item::load;
    bool load() override;
    void unload() override { m_tree.erase(); }
    enviroment_item* clone() const override;

    const char* const* get_envp() const { return m_envp; }

private:
    const char* const* m_envp;
};

// A file such as
//
//     # comment
//     verbose = yes
//     [net]
//     host = "a b"        // blanks stay in quotes only
//     ports[] = 80, 443
//
// which gives "verbose", "net.host" and the array "net.ports".
class file_item : public base_config_item {
public:
    explicit file_item(const strings::ustring8& file_name)
        : base_config_item("standard file"), m_file_name(file_name) {}

    // Reads the file that the first item with a readable "cfg_file" names; without one its
    // own; without a name the program's, with ".cfg". A missing file is no error.
    bool load(const config_items& items) override;
    // These read the file that get_filename() names.
    bool load() override;
    void load_file();
    bool save(const config_items& items) override { return base_config_item::save(items); }
    // Writes what load() reads back; false when that fails.
    bool save() override;
    void unload() override { m_tree.erase(); }
    file_item* clone() const override;

    strings::ustring8 get_filename() const { return m_file_name; }

private:
    strings::ustring8 m_file_name;
};

// What the program sets.
class user_item : public base_config_item {
public:
    user_item() : base_config_item("user item") {}
    // Managers hold copies: they know this item as "user_item".
    user_item(const user_item& other) : base_config_item(other) { m_name = "user_item"; }
    user_item* clone() const override;
};

// In double quotes if there is white space in it.
strings::ustring8 quote_value(const strings::ustring8& text);

} // namespace KESTA_2_18::config
