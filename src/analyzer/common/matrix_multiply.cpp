#include "common/matrix_multiply.h"

#include "common/makers.h"
#include "wessel/cpu.h"

#include <cctype>
#include <ranges>

namespace gorv::analyzer {

namespace {

// What follows "LABEL : ", if need be on a later line.
std::optional<std::string_view> find_value(std::string_view text, std::string_view label) {
    const auto skip_blanks = [](std::string_view& rest) {
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t\n\r\f\v"), rest.size()));
    };
    for (std::size_t found = text.find(label); found != text.npos;
         found = text.find(label, found + 1)) {
        std::string_view rest = text.substr(found + label.size());
        skip_blanks(rest);
        if (!rest.starts_with(':'))
            continue;
        rest.remove_prefix(1);
        skip_blanks(rest);
        return rest.substr(0, rest.find_first_of("\r\n"));
    }
    return std::nullopt;
}

// Sockets are numbered from 0; the processor listed last is on the last one.
std::optional<double> count_sockets(std::string_view cpuinfo) {
    const std::string_view label = "physical id";
    const std::size_t last = cpuinfo.rfind(label);
    const auto id = last == cpuinfo.npos ? std::nullopt : find_value(cpuinfo.substr(last), label);
    if (!id || id->empty() || !std::isdigit(static_cast<unsigned char>(id->front())))
        return std::nullopt;
    const auto socket = number<int>(*id);
    return socket ? std::optional(*socket + 1.0) : std::nullopt;
}

// Those of a host, whatever their option set.
auto results_on(const std::string& host, auto& results) {
    auto end = results.lower_bound({host, ""});
    const auto begin = end;
    while (end != results.end() && end->first.first == host)
        ++end;
    return std::ranges::subrange(begin, end);
}

using Processor = std::map<std::string, DataPt>; // its slots

std::map<std::string, Processor> processor_entries(void* clips_env) {
    std::map<std::string, Processor> by_model;
    for (Processor& processor : analysis::read_instances(clips_env, "PROCESSOR")) {
        const std::string model = analysis::to_text(processor["model_name"]);
        by_model[model] = std::move(processor);
    }
    return by_model;
}

int find_cpu_type(const Processor& processor, const std::string& architecture) {
    const auto number = [&](const char* slot) {
        return int(analysis::to_number(processor.at(slot)));
    };
    cpu_utils::Cpuinfo_data cpu;
    cpu.architecture = architecture;
    cpu.vendor_id = PROCESSOR_MAKER;
    cpu.family = number("family");
    cpu.model = number("model");
    cpu.stepping = number("stepping");
    cpu.number_of_cores = number("number-of-cores");
    cpu.update_cpu_type();
    return cpu.cpu_type;
}

} // namespace

void MatrixMultiply::read_flops(const Row& row, double& flops) const {
    static const Pattern pattern(R"(memory=[0-9]+ mflops=([0-9]+\.[0-9]+))");
    const auto groups = match_line(row.stdout, "mflops=", pattern);
    const auto mflops = groups.empty() ? std::nullopt : number<double>(groups[1]);
    if (mflops)
        flops = *mflops * 1e6;
    else
        log::ErrorLog(log::WARNING) << "unexpected " << name << " data format";
}

void MatrixMultiply::read_path(const Row& row, const std::string& tool, std::string& path) {
    // A line without its end may be cut off.
    const std::string_view complete(row.stdout.data(), row.stdout.rfind('\n') + 1);
    for (const std::string_view line : lines(complete))
        if (const auto found = after(line, tool + ": ");
            found && !found->empty() && !containers::in(*found, '\r')) {
            path = *found;
            return;
        }
    log::ErrorLog(log::WARNING) << tool << " path not found";
}

void MatrixMultiply::architecture_data(Results& results) const {
    static const Pattern pattern("machine: ([_[:alnum:]]+)");
    for (const Row& row : rows("uname")) {
        const auto found = results_on(row.hostname, results);
        if (found.empty())
            continue;
        const auto groups = match_line(row.stdout, "machine: ", pattern);
        if (groups.empty())
            log::ErrorLog(log::DEBUG) << "no architecture match for " << row.hostname;
        else
            for (auto& [key, result] : found) {
                result.architecture = groups[1];
                result.sources.push_back(&row);
            }
    }
}

void MatrixMultiply::peak_data(Results& results, const Expectation& expectation) const {
    for (auto& [key, result] : results)
        result.peak_fraction = expectation.fraction;

    const auto processors = processor_entries(clips_env);
    for (const Row& row : rows("cpuinfo")) {
        const auto found = results_on(row.hostname, results);
        if (found.empty())
            continue;
        const auto missing = [&row](const char* what) {
            log::ErrorLog(log::DEBUG) << what << " for " << row.hostname;
        };
        const auto model = find_value(row.stdout, "model name");
        const auto sockets = count_sockets(row.stdout);
        if (!model || !sockets) {
            missing(model ? "no physical id match" : "no model name match");
            continue;
        }

        for (auto& [key, result] : found)
            result.sources.push_back(&row);
        const auto processor = processors.find(std::string(*model));
        if (processor == processors.end()) {
            missing("missing KB processor entry");
            continue;
        }
        const auto& slots = processor->second;
        for (auto& [key, result] : found) {
            result.peak = *sockets * analysis::to_number(slots.at(expectation.flops_slot));
            if (const auto fraction =
                    expectation.fractions.at(find_cpu_type(slots, result.architecture)))
                result.peak_fraction = *fraction;
            else
                log::ErrorLog(log::WARNING) << "Unknown peak fraction value for " << name << ".";
        }
    }
}

} // namespace gorv::analyzer
