#include "comparison.h"

#include "slow_pairs.h"
#include "trindle/strings.h"
#include "value_texts.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <iterator>
#include <numeric>
#include <ranges>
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

// What some nodes have in common.
struct Content {
    void* instance;
    std::vector<Value> facts;                        // one for each node
    std::vector<std::vector<std::string>> own_names; // of each of these nodes
    std::unordered_map<std::size_t, Value> values;   // by the number of their name
    std::vector<Value> items = {}, details = {};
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

// A node whose own name is in its value, which becomes another one without it.
struct Change {
    std::size_t holder, node; // a content, and the node's place there
    std::string text;
    Value value;
};

std::vector<Value> read_list(const DATA_OBJECT& list) {
    std::vector<Value> values;
    for (long i = GetDOBegin(list); i <= GetDOEnd(list); ++i)
        values.emplace_back(GetMFType(list.value, i), GetMFValue(list.value, i));
    return values;
}

// Where the class has no such list, the rule fails.
std::vector<Value> read_slot(void* env, void* instance, const char* slot) {
    DATA_OBJECT list{};
    EnvDirectGetSlot(env, instance, slot, &list);
    if (list.type != MULTIFIELD) {
        SetEvaluationError(env, TRUE);
        return {};
    }
    return read_list(list);
}

void make_list(void* env, const std::vector<Value>& values, DATA_OBJECT& list) {
    SetType(list, MULTIFIELD);
    SetValue(list, EnvCreateMultifield(env, static_cast<unsigned long>(values.size())));
    SetDOBegin(list, 1);
    SetDOEnd(list, static_cast<long>(values.size()));
    for (std::size_t i = 0; i < values.size(); ++i) {
        SetMFType(list.value, static_cast<long>(i + 1), values[i].first);
        SetMFValue(list.value, static_cast<long>(i + 1), values[i].second);
    }
}

void write_slot(void* env, void* instance, const char* slot, const std::vector<Value>& values) {
    DATA_OBJECT list{};
    make_list(env, values, list);
    EnvDirectPutSlot(env, instance, slot, &list);
}

Value to_value(void* env, const std::string& text) {
    return {STRING, EnvAddSymbol(env, text.c_str())};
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

struct Options {
    bool only_settings, all_need;
};

class Comparison {
public:
    Comparison(void* env, const DATA_OBJECT& contents)
        : env_(env), missing_(to_value(env, "")), incomparable_(SYMBOL, EnvAddSymbol(env, "any")),
          identity_(to_value(env, "another on each node")), own_(to_value(env, "known to itself")) {
        for (long i = GetDOBegin(contents); i <= GetDOEnd(contents); ++i)
            if (void* instance =
                    find_instance({GetMFType(contents.value, i), GetMFValue(contents.value, i)}))
                add(instance);
    }

    // The instances of what differs.
    std::vector<Value> run(const Options& options) {
        for (std::size_t name = 0; name < names_.size(); ++name)
            compare(name, options);
        std::vector<Value> different;
        for (const Content& content : contents_)
            if (!content.items.empty()) {
                void* instance =
                    content.instance ? content.instance : EnvMakeInstance(env_, "(of CONTENT)");
                write_slot(env_, instance, "facts", content.facts);
                write_slot(env_, instance, "items", content.items);
                write_slot(env_, instance, "details", content.details);
                different.emplace_back(INSTANCE_ADDRESS, instance);
            }
        return different;
    }

private:
    void add(void* instance) {
        Content content{instance, read_slot(env_, instance, "facts"), {}, {}};
        for (const Value& fact : content.facts)
            content.own_names.push_back(own_names(fact));
        const auto names = read_slot(env_, instance, "names");
        const auto values = read_slot(env_, instance, "values");
        for (std::size_t i = 0; i < std::min(names.size(), values.size()); ++i) {
            const auto [known, is_new] = numbers_.emplace(names[i].second, names_.size());
            if (is_new)
                names_.push_back({to_text(env_, names[i])});
            if (content.values.emplace(known->second, values[i]).second) {
                names_[known->second].count(values[i], content.facts.size());
                names_[known->second].holders.push_back(contents_.size());
            }
        }
        all_nodes_ += content.facts.size();
        contents_.push_back(std::move(content));
    }

    // Null, and the rule fails, where the value is none.
    void* find_instance(const Value& value) const {
        void* instance = value.first == INSTANCE_ADDRESS ? value.second
                         : value.first == INSTANCE_NAME
                             ? EnvFindInstance(env_, nullptr, ValueToString(value.second), TRUE)
                             : nullptr;
        if (!instance)
            SetEvaluationError(env_, TRUE);
        return instance;
    }

    // A node's name and its aliases, with and without their domains, each once and in lower case.
    // The longest comes first.
    std::vector<std::string> own_names(const Value& fact) const {
        void* instance = find_instance(fact);
        auto values = instance ? read_slot(env_, instance, "node_id") : std::vector<Value>();
        values.resize(std::min<std::size_t>(values.size(), 1));
        if (!values.empty())
            if (void* host = EnvFindInstance(env_, nullptr, to_text(env_, values[0]).c_str(), TRUE))
                std::ranges::copy(read_slot(env_, host, "alias"), std::back_inserter(values));
        std::vector<std::string> names;
        for (const Value& value : values) {
            names.push_back(str::lower(to_text(env_, value)));
            names.push_back(names.back().substr(0, names.back().find('.')));
        }
        std::ranges::sort(names, std::greater(), [](const std::string& name) {
            return std::pair(name.size(), std::string_view(name));
        });
        names.erase(std::ranges::unique(names).begin(), names.end());
        return names;
    }

    // Makes a node, which may have been alone before, a content of its own.
    Content& set_apart(std::size_t holder, std::size_t node) {
        Content& all = contents_[holder];
        if (all.facts.size() == 1)
            return all;
        Content own = all;
        own.instance = nullptr;
        own.facts = {all.facts[node]};
        own.own_names = {all.own_names[node]};
        all.facts.erase(all.facts.begin() + std::ptrdiff_t(node));
        all.own_names.erase(all.own_names.begin() + std::ptrdiff_t(node));
        for (const auto& [name, value] : own.values)
            names_[name].holders.push_back(contents_.size());
        return contents_.emplace_back(std::move(own));
    }

    // A node's own name in its value is no difference, where fewer values are left without it.
    // Another node's name is one.
    void leave_out_own_names(std::size_t number) {
        Name name = names_[number];
        std::vector<Change> changes;
        for (const std::size_t holder : name.holders) {
            const Content& content = contents_[holder];
            const Value& value = content.values.at(number);
            if (value.first != STRING && value.first != SYMBOL)
                continue;
            const std::string text = to_text(env_, value);
            for (std::size_t node = 0; node < content.facts.size(); ++node) {
                const std::string other = without_own_names(text, content.own_names[node]);
                if (other == text)
                    continue;
                changes.push_back({holder, node, text, to_value(env_, other)});
                --std::ranges::find(name.counts, value, &decltype(name.counts)::value_type::first)
                      ->second;
                name.count(changes.back().value, 1);
                --name.nodes;
            }
        }
        if (changes.empty())
            return;
        std::erase_if(name.counts, [](const auto& count) { return count.second == 0; });
        keep_common_words(name, changes);
        if (name.counts.size() >= names_[number].counts.size())
            return;
        names_[number] = std::move(name);
        for (const Change& change :
             std::views::reverse(changes)) // the last node of a content first
            set_apart(change.holder, change.node).values.at(number) = change.value;
    }

    // Of the values that a node's text can be, it gets the one that most nodes can have.
    void keep_common_words(Name& name, std::vector<Change>& changes) const {
        if (name.counts.size() < 2)
            return;
        std::vector<std::string> texts;
        std::vector<std::size_t> nodes; // that can have it
        for (const auto& [value, count] : name.counts) {
            texts.push_back(to_text(env_, value));
            nodes.push_back(count);
        }
        std::vector<std::vector<std::size_t>> choices;
        for (const Change& change : changes) {
            std::vector<std::size_t>& choice = choices.emplace_back();
            for (std::size_t i = 0; i < texts.size(); ++i)
                if (name.counts[i].first == change.value)
                    choice.insert(choice.begin(), i);
                else if (can_be(change.text, texts[i],
                                contents_[change.holder].own_names[change.node])) {
                    choice.push_back(i);
                    ++nodes[i];
                }
        }
        for (std::size_t i = 0; i < changes.size(); ++i) {
            const std::size_t best = *std::ranges::max_element(
                choices[i], {}, [&](std::size_t at) { return nodes[at]; });
            --name.counts[choices[i].front()].second;
            ++name.counts[best].second;
            changes[i].value = name.counts[best].first;
        }
        std::erase_if(name.counts, [](const auto& count) { return count.second == 0; });
    }

    // What nodes have values of their own for is an identity or a counter: only whether there is
    // one is compared. Few nodes may be copies of others.
    void leave_out_identities(std::size_t number) {
        Name& name = names_[number];
        std::size_t own = 0, shared = 0, missing = 0;
        bool are_identities = str::lower(name.text).find("version") == std::string::npos;
        for (const auto& [value, nodes] : name.counts)
            if (value != incomparable_) {
                (value == missing_ ? missing : nodes == 1 ? own : shared) += nodes;
                are_identities =
                    are_identities && (value == missing_ || is_identity(to_text(env_, value)));
            }
        const std::size_t copies = are_identities ? shared + 1 : 4 * shared;
        if (own + missing < (are_identities ? 2 : 3) || own <= missing || own < copies)
            return;
        const auto is_own = [&](const Value& value) {
            return value != missing_ && value != incomparable_;
        };
        std::erase_if(name.counts, [&](const auto& count) { return is_own(count.first); });
        name.counts.emplace_back(identity_, own + shared);
        for (const std::size_t holder : name.holders)
            if (Value& value = contents_[holder].values.at(number); is_own(value))
                value = identity_;
    }

    // The value that most nodes have, or all of them when several are as frequent.
    std::vector<Value> usual_values(const Name& name, const Options& options) const {
        auto counts = name.counts;
        std::erase_if(counts, [&](const auto& count) {
            return count.first == incomparable_ ||
                   (options.all_need && (count.first == missing_ || count.first.first == SYMBOL));
        });
        std::ranges::stable_sort(counts, std::greater(), &decltype(counts)::value_type::second);
        if (counts.size() > 1 && counts[0].second > counts[1].second)
            counts.resize(1);
        std::vector<Value> values;
        for (const auto& [value, nodes] : counts)
            values.push_back(value);
        if (values.empty() && options.all_need &&
            std::ranges::any_of(name.counts, [&](auto& one) { return one.first == incomparable_; }))
            values.push_back(own_); // one node knows it, if only for itself
        return values;
    }

    void compare(std::size_t number, const Options& options) {
        Name& name = names_[number];
        if (name.nodes < all_nodes_)
            name.count(missing_, all_nodes_ - name.nodes);
        if (name.counts.size() > 1)
            leave_out_own_names(number);
        if (options.only_settings)
            leave_out_identities(number);
        if (name.counts.size() < 2)
            return;
        const std::vector<Value> usual = usual_values(name, options);
        if (usual == std::vector{missing_}) // of thousands of names that are nowhere else
            for (const std::size_t holder : name.holders)
                judge(contents_[holder], number, usual);
        else
            for (Content& content : contents_)
                judge(content, number, usual);
    }

    void judge(Content& content, std::size_t number, const std::vector<Value>& usual) const {
        const auto found = content.values.find(number);
        const Value& value = found == content.values.end() ? missing_ : found->second;
        const auto other = std::ranges::find_if(usual, [&](auto& one) { return one != value; });
        if (other == usual.end() || value == incomparable_)
            return;
        const bool several = std::ssize(usual) - std::ranges::count(usual, value) > 1;
        const std::string& name = names_[number].text;
        content.items.push_back(to_value(env_, name));
        const std::string own = to_text(env_, value), others = to_text(env_, *other);
        content.details.push_back(
            to_value(env_, name + " is " + shown(own, others) + " (" + shown(others, own) +
                               (several ? " or others" : "") + " elsewhere)"));
    }

    void* env_;
    const Value missing_, incomparable_, identity_, own_;
    std::unordered_map<void*, std::size_t> numbers_; // of the names
    std::vector<Name> names_;
    std::vector<Content> contents_;
    std::size_t all_nodes_ = 0;
};

void find_differences(void* env, DATA_OBJECT* different) {
    DATA_OBJECT contents{};
    const auto is_set = [env](int argument) {
        DATA_OBJECT option{};
        EnvRtnUnknown(env, argument, &option);
        return option.value != EnvFalseSymbol(env);
    };
    if (!EnvArgTypeCheck(env, "find-differences", 1, MULTIFIELD, &contents))
        return make_list(env, {}, *different);
    make_list(env, Comparison(env, contents).run({is_set(2), is_set(3)}), *different);
}

double to_number(const Value& value) {
    return value.first == FLOAT     ? ValueToDouble(value.second)
           : value.first == INTEGER ? double(ValueToLong(value.second))
                                    : 0;
}

void judge_pairs(void* env, DATA_OBJECT* found) {
    std::vector<Value> lists[4];
    for (int i = 0; i < 4; ++i) {
        DATA_OBJECT list{};
        if (!EnvArgTypeCheck(env, "find-slow-pairs", i + 1, MULTIFIELD, &list))
            return make_list(env, {}, *found);
        lists[i] = read_list(list);
    }
    const auto& [rows, nodes, kinds, speeds] = lists;
    std::vector<std::size_t> order(
        std::min({rows.size(), nodes.size() / 2, kinds.size() / 2, speeds.size()}));
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](std::size_t run) { return to_number(rows[run]); });
    std::vector<PairRun> runs;
    for (const std::size_t run : order)
        runs.push_back({{to_text(env, nodes[2 * run]), to_text(env, nodes[2 * run + 1])},
                        {to_text(env, kinds[2 * run]), to_text(env, kinds[2 * run + 1])},
                        to_number(speeds[run])});
    std::vector<Value> values;
    for (const SlowPair& pair : find_slow_pairs(runs)) {
        values.emplace_back(INTEGER, EnvAddLong(env, static_cast<long long>(order[pair.run] + 1)));
        values.emplace_back(FLOAT, EnvAddDouble(env, pair.usual));
        values.emplace_back(INTEGER, EnvAddLong(env, static_cast<long long>(pair.blame)));
    }
    make_list(env, values, *found);
}

long long list_key(void* env) {
    std::uint64_t key = 0;
    const auto mix = [&key](std::uint64_t number) {
        key = (key ^ number) * 0x9e3779b97f4a7c15;
        key ^= key >> 32;
    };
    for (int argument = 1; argument <= EnvRtnArgCount(env); ++argument) {
        DATA_OBJECT list{};
        if (!EnvArgTypeCheck(env, "list-key", argument, MULTIFIELD, &list))
            return 0; // and the rule has failed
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
    EnvDefineFunction2(env, "find-differences", 'm', PTIEF find_differences, "find_differences",
                       "33umuu");
    EnvDefineFunction2(env, "find-slow-pairs", 'm', PTIEF judge_pairs, "judge_pairs", "44m");
}

} // namespace gorv::analysis
