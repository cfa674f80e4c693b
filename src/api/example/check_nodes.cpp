// Checks the nodes named on the command line, and reports on them twice.
#include <gorvapi.h>

#include <iostream>

int main(int argc, char** argv) {
    gorvapi::Gorv checker;
    checker.SetNodes({argv + 1, argv + argc});
    checker.SetDatabaseFile("nodes.db");
    if (!checker.Collect())
        return 1;

    for (const char* report : {"first.log", "second.log"}) {
        gorvapi::Findings findings;
        if (!checker.Analyze(findings))
            return 1;
        for (const auto& finding : findings)
            std::cerr << finding->severity << ": " << finding->message << "\n";
        if (!checker.RunPostprocessor(report))
            return 1;
    }
}
