// Which sources a configuration manager has, and in which order.
// No program here uses it.

#pragma once

#include <string>
#include <vector>

#include "KESTA_2/config/config_items.h"

namespace KESTA_2_18::config {

class config_dispatch : public generic::abilities::clone_ability {
public:
    // Appends the sources, still empty; the first has the last word.
    virtual void setup(config_items& items) const = 0;
    virtual void load(config_items& items) const = 0;
    virtual void unload(config_items& items) const = 0;
    // Writes no file: for that, call save() of the file item itself.
    virtual void save(config_items& items) const = 0;
    virtual config_dispatch* clone() const = 0;
};

// Loads, unloads and saves one source after the other.
class ordered_dispatch : public config_dispatch {
public:
    void load(config_items& items) const override;
    void unload(config_items& items) const override;
    void save(config_items& items) const override;
};

// For programs: command line, configuration file, environment. Arguments and variables
// must outlive every manager that uses them.
class std_config_dispatch : public ordered_dispatch {
public:
    std_config_dispatch() = default;
    // The second name is reserved.
    std_config_dispatch(int argc, const char* const* argv, const char* const* envp,
                        const strings::ustring8& file_name,
                        const strings::ustring8& second_name = {})
        : m_argv(argv), m_envp(envp), m_argc(argc), m_file_name(file_name),
          m_second_name(second_name) {}

    void setup(config_items& items) const override;
    std_config_dispatch* clone() const override { return new std_config_dispatch(*this); }

private:
    const char* const* m_argv = nullptr;
    const char* const* m_envp = nullptr;
    int m_argc = 0;
    strings::ustring8 m_file_name;
    strings::ustring8 m_second_name;
};

// For loadable modules: configuration files in the given order, environment, and what
// the program sets.
class module_config_dispatch : public ordered_dispatch {
public:
    module_config_dispatch(const generic::varg_list& files, const char* const* envp);

    void setup(config_items& items) const override;
    module_config_dispatch* clone() const override { return new module_config_dispatch(*this); }

private:
    const char* const* m_envp;
    std::vector<std::string> m_files;
};

} // namespace KESTA_2_18::config
