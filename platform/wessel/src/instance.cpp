#include "instance.h"

#include "trindle/log.h"
#include "wessel/clips.h"

#include <memory>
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

void make_instance(void* env, const std::string& class_name, const SlotValues& slots,
                   const Acceptable& acceptable, const std::string& name) {
    void* defclass = EnvFindDefclass(env, class_name.c_str());
    if (!defclass) {
        log::ErrorLog(log::DEBUG) << "There is no class " << class_name << " for a fact";
        return;
    }
    const DelayedMatching delayed(env); // ends also when `acceptable` throws
    const std::string text = (name.empty() ? "(" : "([" + name + "] ") + "of " + class_name + ")";
    if (void* instance = EnvMakeInstance(env, text.c_str()))
        for (const auto& [slot, value] : slots) {
            const bool is_default =
                value->tag == DataPt::Type::TYPE_UNKNOWN ||
                (value->tag == DataPt::Type::TYPE_STRING && value->text.empty());
            if (!EnvSlotExistP(env, defclass, slot.c_str(), TRUE))
                log::ErrorLog(log::DEBUG) << "Class " << class_name << " has no slot " << slot;
            else if (!is_default && (!acceptable || acceptable(slot, *value)))
                put_slot(env, instance, slot, *value);
        }
}

} // namespace gorv::analysis
