#include "instance.h"

#include "trindle/log.h"
#include "wessel/clips.h"

#include <memory>
#include <set>
#include <stdexcept>
#include <tuple>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

// While it lives rules see no change of an instance, or they would match its defaults.
class DelayedMatching {
public:
    explicit DelayedMatching(void* env) : env_(env) { SetDelayObjectPatternMatching(env, TRUE); }
    DelayedMatching(const DelayedMatching&) = delete;
    DelayedMatching& operator=(const DelayedMatching&) = delete;
    ~DelayedMatching() {
        SetDelayObjectPatternMatching(env_, FALSE);
        forget_errors(env_);
    }

private:
    void* env_;
};

bool is_optional(const std::string& slot) {
    static const std::set<std::string> origin = {"node_id", "option-id", "timestamp", "row-id",
                                                 "row-db"};
    return origin.contains(slot) || slot.starts_with("expected-");
}

// CLIPS type and value of a single value.
std::pair<unsigned short, void*> to_atom(void* env, const DataPt& value) {
    switch (value.tag) {
    case DataPt::Type::TYPE_LONG:
        return {INTEGER, EnvAddLong(env, value.integer)};
    case DataPt::Type::TYPE_DOUBLE:
        return {FLOAT, EnvAddDouble(env, value.floating)};
    default:
        const std::string text = to_text(value);
        const bool had_quotes = text.size() < value.text.size();
        return {had_quotes || text.empty() ? STRING : SYMBOL, EnvAddSymbol(env, text.c_str())};
    }
}

DATA_OBJECT to_multifield(void* env, const std::vector<std::shared_ptr<DataPt>>& members) {
    DATA_OBJECT list{};
    void* fields = EnvCreateMultifield(env, long(members.size()));
    long position = 0;
    for (const auto& member : members) {
        const auto [type, value] = to_atom(env, *member);
        ++position;
        SetMFType(fields, position, type);
        SetMFValue(fields, position, value);
    }
    list.type = MULTIFIELD;
    list.value = fields;
    list.begin = 0;
    list.end = long(members.size()) - 1;
    return list;
}

void put_slot(void* env, void* instance, const std::string& slot, const DataPt& value) {
    DATA_OBJECT object{};
    if (value.tag != DataPt::Type::TYPE_MULTI) {
        std::tie(object.type, object.value) = to_atom(env, value);
        EnvDirectPutSlot(env, instance, slot.c_str(), &object);
        return;
    }
    EnvDirectGetSlot(env, instance, slot.c_str(), &object);
    if (object.type == MULTIFIELD)
        object = to_multifield(env, value.members);
    else if (value.members.size() == 1)
        std::tie(object.type, object.value) = to_atom(env, *value.members.front());
    else if (value.members.empty())
        return;
    else {
        log::ErrorLog(log::DEBUG) << "Slot " << slot << " takes one value, not "
                                  << value.members.size();
        return;
    }
    EnvDirectPutSlot(env, instance, slot.c_str(), &object);
}

} // namespace

std::string make_instance(void* env, const std::string& class_name, const SlotValues& slots,
                          const Acceptable& acceptable, const std::string& name) {
    const DelayedMatching delayed(env); // ends also when `acceptable` throws
    void* defclass = EnvFindDefclass(env, class_name.c_str());
    if (!defclass)
        return "there is no class " + class_name;
    const auto exists = [&](const std::string& slot) {
        return EnvSlotExistP(env, defclass, slot.c_str(), TRUE);
    };
    bool lacks_any = false;
    for (const auto& [slot, value] : slots)
        if (!exists(slot)) {
            if (!is_optional(slot))
                return "the class " + class_name + " has no slot " + slot;
            lacks_any = true;
        }
    const std::string text = (name.empty() ? "(" : "([" + name + "] ") + "of " + class_name + ")";
    if (void* instance = EnvMakeInstance(env, text.c_str()))
        for (const auto& [slot, value] : slots) {
            const bool is_default =
                value->tag == DataPt::Type::TYPE_UNKNOWN ||
                (value->tag == DataPt::Type::TYPE_STRING && value->text.empty());
            if (!is_default && (!lacks_any || exists(slot)) &&
                (!acceptable || acceptable(slot, *value)))
                put_slot(env, instance, slot, *value);
        }
    return "";
}

void make_fact(void* env, const std::string& class_name,
               const std::vector<std::pair<std::string, DataPt>>& values, const std::string& name) {
    SlotValues slots;
    for (const auto& [slot, value] : values)
        slots.emplace_back(slot, &value);
    make_instance(env, class_name, slots, {}, name);
}

void send_fact(void* env, const std::string& class_name, const SlotValues& slots,
               const Acceptable& acceptable) {
    if (const std::string reason = make_instance(env, class_name, slots, acceptable);
        !reason.empty())
        throw std::runtime_error(reason);
}

} // namespace gorv::analysis
