#include "comparison.h"

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <functional>
#include <iterator>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

// CLIPS keeps each value once, so its address tells it from others.
using Value = std::pair<unsigned short, void*>;

struct Content {
    void* instance;
    std::size_t nodes;
    std::string own_name; // of its node, without the domain; empty for several nodes
    std::unordered_map<std::size_t, Value> values; // by the number of their name
    std::vector<std::string> items = {}, details = {};
};

// What all nodes together have under a name.
struct Name {
    std::string text;
    std::vector<std::pair<Value, std::size_t>> counts = {}; // of nodes with that value
    std::size_t nodes = 0;
    std::vector<std::size_t> holders = {}; // the contents that have it

    void count(const Value& value, std::size_t more) {
        const auto known = std::ranges::find(counts, value, &decltype(counts)::value_type::first);
        if (known == counts.end())
            counts.emplace_back(value, more);
        else
            known->second += more;
        nodes += more;
    }
};

std::vector<Value> read_slot(void* env, void* instance, const char* slot) {
    DATA_OBJECT list{};
    EnvDirectGetSlot(env, instance, slot, &list);
    std::vector<Value> values;
    for (long i = GetDOBegin(list); i <= GetDOEnd(list); ++i)
        values.emplace_back(GetMFType(list.value, i), GetMFValue(list.value, i));
    return values;
}

void write_slot(void* env, void* instance, const char* slot,
                const std::vector<std::string>& texts) {
    DATA_OBJECT list{};
    SetpType(&list, MULTIFIELD);
    SetpValue(&list, EnvCreateMultifield(env, static_cast<unsigned long>(texts.size())));
    SetpDOBegin(&list, 1);
    SetpDOEnd(&list, static_cast<long>(texts.size()));
    for (std::size_t i = 0; i < texts.size(); ++i) {
        SetMFType(list.value, static_cast<long>(i + 1), STRING);
        SetMFValue(list.value, static_cast<long>(i + 1), EnvAddSymbol(env, texts[i].c_str()));
    }
    EnvDirectPutSlot(env, instance, slot, &list);
}

std::string to_text(void* env, const Value& value) {
    switch (value.first) {
    case INTEGER:
        return LongIntegerToString(env, ValueToLong(value.second));
    case FLOAT:
        return FloatToString(env, ValueToDouble(value.second));
    default:
        return ValueToString(value.second);
    }
}

// A value without the name of its node, where that stands as a word: "/scratch/$HOSTNAME".
std::string without_own_name(std::string text, const std::string& own_name) {
    constexpr std::string_view stand_in = "$HOSTNAME";
    const auto is_in_word = [&](std::size_t i) {
        return i < text.size() && std::isalnum(static_cast<unsigned char>(text[i]));
    };
    for (std::size_t at = text.find(own_name); at != text.npos; at = text.find(own_name, at + 1))
        if (!is_in_word(at - 1) && !is_in_word(at + own_name.size())) {
            text.replace(at, own_name.size(), stand_in);
            at += stand_in.size() - 1;
        }
    return text;
}

// A text as it stands in a message beside another: nothing is missing, and a long one is cut to
// the place where the two begin to differ.
std::string shown(const std::string& text, const std::string& other) {
    constexpr std::size_t longest = 100, context = 30;
    if (text.size() <= longest)
        return text.empty() ? "missing" : text;
    const std::size_t common = std::ranges::mismatch(text, other).in1 - text.begin();
    const std::string rest =
        common + context < longest ? text : "..." + text.substr(common - context);
    return rest.size() <= longest ? rest : rest.substr(0, longest - 3) + "...";
}

class Comparison {
public:
    Comparison(void* env, const DATA_OBJECT& contents)
        : env_(env), missing_(STRING, EnvAddSymbol(env, "")),
          incomparable_(SYMBOL, EnvAddSymbol(env, "any")) {
        for (long i = GetDOBegin(contents); i <= GetDOEnd(contents); ++i)
            add(EnvFindInstance(env, nullptr, ValueToString(GetMFValue(contents.value, i)), TRUE));
    }

    void run(bool only_missing) {
        for (std::size_t name = 0; name < names_.size(); ++name)
            compare(name, only_missing);
        for (const Content& content : contents_)
            if (!content.items.empty()) {
                write_slot(env_, content.instance, "items", content.items);
                write_slot(env_, content.instance, "details", content.details);
            }
    }

private:
    void add(void* instance) {
        const auto facts = read_slot(env_, instance, "facts");
        Content content{instance, facts.size(), facts.size() == 1 ? own_name(facts[0]) : "", {}};
        const auto names = read_slot(env_, instance, "names");
        const auto values = read_slot(env_, instance, "values");
        for (std::size_t i = 0; i < std::min(names.size(), values.size()); ++i) {
            const auto [known, is_new] = numbers_.emplace(names[i].second, names_.size());
            if (is_new)
                names_.push_back({to_text(env_, names[i])});
            if (content.values.emplace(known->second, values[i]).second) {
                names_[known->second].count(values[i], content.nodes);
                names_[known->second].holders.push_back(contents_.size());
            }
        }
        all_nodes_ += content.nodes;
        contents_.push_back(std::move(content));
    }

    std::string own_name(const Value& fact) const {
        void* instance = fact.first == INSTANCE_ADDRESS
                             ? fact.second
                             : EnvFindInstance(env_, nullptr, ValueToString(fact.second), TRUE);
        const auto nodes = read_slot(env_, instance, "node_id");
        const std::string name = nodes.empty() ? "" : to_text(env_, nodes[0]);
        return name.substr(0, name.find('.'));
    }

    // A node's own name in its value is no difference, where fewer values are left without it. The
    // same value on several nodes is no such name.
    void leave_out_own_names(std::size_t number) {
        Name name = names_[number];
        std::vector<std::pair<Value*, Value>> changes;
        for (const std::size_t holder : name.holders) {
            Value& value = contents_[holder].values.at(number);
            const std::string& own_name = contents_[holder].own_name;
            if (own_name.empty() || (value.first != STRING && value.first != SYMBOL))
                continue;
            const std::string text = to_text(env_, value), other = without_own_name(text, own_name);
            if (other == text)
                continue;
            changes.emplace_back(&value, Value(STRING, EnvAddSymbol(env_, other.c_str())));
            --std::ranges::find(name.counts, value, &decltype(name.counts)::value_type::first)
                  ->second;
            name.count(changes.back().second, 1);
            --name.nodes;
        }
        std::erase_if(name.counts, [](const auto& count) { return count.second == 0; });
        if (name.counts.size() >= names_[number].counts.size())
            return;
        names_[number] = std::move(name);
        for (const auto& [value, other] : changes)
            *value = other;
    }

    // The value that most nodes have, or all of them when several are as frequent.
    std::vector<Value> usual_values(const Name& name) const {
        auto counts = name.counts;
        std::erase_if(counts, [&](const auto& count) { return count.first == incomparable_; });
        std::ranges::stable_sort(counts, std::greater(), &decltype(counts)::value_type::second);
        if (counts.size() > 1 && counts[0].second > counts[1].second)
            counts.resize(1);
        std::vector<Value> values;
        for (const auto& [value, nodes] : counts)
            values.push_back(value);
        return values;
    }

    void compare(std::size_t number, bool only_missing) {
        Name& name = names_[number];
        if (name.nodes < all_nodes_)
            name.count(missing_, all_nodes_ - name.nodes);
        if (name.counts.size() > 1)
            leave_out_own_names(number);
        if (name.counts.size() < 2)
            return;
        const std::vector<Value> usual = usual_values(name);
        if (usual == std::vector{missing_}) // of thousands of names that are nowhere else
            for (const std::size_t holder : name.holders)
                judge(contents_[holder], number, usual, only_missing);
        else
            for (Content& content : contents_)
                judge(content, number, usual, only_missing);
    }

    void judge(Content& content, std::size_t number, const std::vector<Value>& usual,
               bool only_missing) const {
        const auto found = content.values.find(number);
        const Value& value = found == content.values.end() ? missing_ : found->second;
        const auto other = std::ranges::find_if(usual, [&](auto& one) { return one != value; });
        if (other == usual.end() || value == incomparable_ || (only_missing && value != missing_))
            return;
        const bool several = std::ssize(usual) - std::ranges::count(usual, value) > 1;
        const std::string& name = names_[number].text;
        content.items.push_back(name);
        const std::string own = to_text(env_, value), others = to_text(env_, *other);
        content.details.push_back(name + " is " + shown(own, others) + " (" + shown(others, own) +
                                  (several ? " or others" : "") + " elsewhere)");
    }

    void* env_;
    const Value missing_, incomparable_;
    std::unordered_map<void*, std::size_t> numbers_; // of the names
    std::vector<Name> names_;
    std::vector<Content> contents_;
    std::size_t all_nodes_ = 0;
};

void find_differences(void* env) {
    DATA_OBJECT contents{}, only_missing{};
    EnvRtnUnknown(env, 1, &contents);
    EnvRtnUnknown(env, 2, &only_missing);
    Comparison(env, contents).run(only_missing.value != EnvFalseSymbol(env));
}

long long list_key(void* env) {
    std::uint64_t key = 0;
    const auto mix = [&key](std::uint64_t number) {
        key = (key ^ number) * 0x9e3779b97f4a7c15;
        key ^= key >> 32;
    };
    for (int argument = 1; argument <= EnvRtnArgCount(env); ++argument) {
        DATA_OBJECT list{};
        EnvRtnUnknown(env, argument, &list);
        mix(static_cast<std::uint64_t>(GetDOLength(list)));
        for (long i = GetDOBegin(list); i <= GetDOEnd(list); ++i) {
            mix(static_cast<std::uint64_t>(GetMFType(list.value, i)));
            mix(reinterpret_cast<std::uintptr_t>(GetMFValue(list.value, i)));
        }
    }
    return static_cast<long long>(key);
}

} // namespace

void add_comparison_functions(void* env) {
    EnvDefineFunction2(env, "list-key", 'g', PTIEF list_key, "list_key", "1*m");
    EnvDefineFunction2(env, "find-differences", 'v', PTIEF find_differences, "find_differences",
                       "22umu");
}

} // namespace gorv::analysis
