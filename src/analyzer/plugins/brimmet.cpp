// How processors save power: provider "brimmet" (registers of each logical processor) to
// class BRIMMET, which says for three settings whether every processor has a good one.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <cstdint>

namespace gorv::analyzer {

namespace {

constexpr int unknown = -1;

int bit(std::uint64_t value, int position) {
    return int(value >> position & 1);
}

// A program may print the 64 bits as a signed number: -1 has them all set.
std::optional<std::uint64_t> read_register(std::string_view text) {
    text = trimmed(text);
    if (!text.starts_with('-'))
        return number<std::uint64_t>(text);
    const auto size = text.find_first_of("0123456789") == 1 ? number<std::uint64_t>(text.substr(1))
                                                            : std::nullopt;
    return size ? std::optional(-*size) : std::nullopt;
}

std::string convertIntToValue(int answer) {
    return answer == 0 ? "No" : answer == 1 ? "Yes" : "unknown";
}

// What the processors of a node say about one setting.
struct Setting {
    int compliant = unknown; // 1: all of them are
    DpMulti values, compliant_cpus, other_cpus;

    void add(int cpu, int value, bool is_compliant) {
        values.append(value);
        (is_compliant ? compliant_cpus : other_cpus).append(std::to_string(cpu));
        compliant = is_compliant && compliant != 0;
    }

    int first() const { return values.members.empty() ? unknown : int(values.members[0]->integer); }
};

struct BiosValues {
    Setting turbo;       // good when on
    Setting energy_bias; // good in the middle, from 4 to 7
    Setting native;      // good when the hardware chooses the speed
    int energy_preference = unknown;

    // Takes a line "x:REGISTER:x:CPU>VALUE"; others don't matter.
    void read(const std::string& line) {
        const auto fields = str::split(line, ':');
        if (fields.size() != 4)
            return;
        const auto reading = str::split(fields[3], '>');
        const auto cpu = reading.size() == 2 ? number<int>(reading[0]) : std::nullopt;
        const auto value = cpu ? read_register(reading[1]) : std::nullopt;
        if (!value)
            return;
        if (fields[1] == "OX1A0") {
            const int is_off = bit(*value, 38);
            turbo.add(*cpu, is_off, !is_off);
        } else if (fields[1] == "OX1B0") {
            const int bias = int(*value & 15);
            energy_bias.add(*cpu, bias, 4 <= bias && bias <= 7);
        } else if (fields[1] == "OX1AA") {
            energy_preference = bit(*value, 12);
            native.add(*cpu, bit(*value, 6), bit(*value, 6));
        }
    }
};

void add_answer(Record& record, const std::string& slot, int answer) {
    record.emplace_back(slot, answer);
    record.emplace_back(slot + "-string", convertIntToValue(answer));
}

void add_setting(Record& record, const std::string& name, const Setting& setting) {
    add_answer(record, name + "-compliant", setting.compliant);
    record.emplace_back(name + "-compliant-cpus", setting.compliant_cpus);
    record.emplace_back(name + "-non-compliant-cpus", setting.other_cpus);
    record.emplace_back(name + "-settings", setting.values);
    record.emplace_back(name + "-first", setting.first());
}

} // namespace

class Brimmet : public Plugin {
public:
    explicit Brimmet(void* context) : Plugin(context, "brimmet", {"BRIMMET"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("brimmet")) {
            if (!node_of(row, NAME_IN_THE_MIDDLE))
                continue;
            BiosValues settings;
            for (const std::string_view line : lines(row.stdout))
                settings.read(std::string(line));
            Record record = {{"timestamp", row.unique_timestamp}};
            add_answer(record, "hwp_epp", settings.energy_preference);
            add_setting(record, "hwp_native", settings.native);
            add_answer(record, "turbo-compliant", settings.turbo.compliant);
            add_setting(record, "epb", settings.energy_bias);
            send("BRIMMET", row, record);
        }
        return !rows("brimmet").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Brimmet)
