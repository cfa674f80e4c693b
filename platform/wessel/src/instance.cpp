#include "instance.h"

#include "trindle/log.h"
#include "wessel/clips.h"

#include <charconv>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

bool is_quoted(const std::string& text) {
    return text.size() >= 2 && text.front() == '"' && text.back() == '"';
}

// What stands between the quotes, without the backslashes that protect it.
std::string unquoted(const std::string& text) {
    std::string plain;
    for (std::size_t i = 1; i + 1 < text.size(); ++i) {
        if (text[i] == '\\' && i + 2 < text.size())
            ++i;
        plain += text[i];
    }
    return plain;
}

std::string to_text(const DataPt& value) {
    char digits[32];
    switch (value.tag) {
    case DataPt::Type::TYPE_LONG:
        return std::to_string(value.integer);
    case DataPt::Type::TYPE_DOUBLE:
        return {digits, std::to_chars(digits, std::end(digits), value.floating).ptr};
    default:
        return is_quoted(value.text) ? unquoted(value.text) : value.text;
    }
}

// CLIPS type and value of a single value.
std::pair<unsigned short, void*> to_atom(void* env, const DataPt& value) {
    switch (value.tag) {
    case DataPt::Type::TYPE_LONG:
        return {INTEGER, EnvAddLong(env, value.integer)};
    case DataPt::Type::TYPE_DOUBLE:
        return {FLOAT, EnvAddDouble(env, value.floating)};
    default:
        const bool is_string = value.text.empty() || is_quoted(value.text);
        return {is_string ? STRING : SYMBOL, EnvAddSymbol(env, to_text(value).c_str())};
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

DataPt from_atom(unsigned short type, void* value) {
    switch (type) {
    case INTEGER:
        return long(ValueToLong(value));
    case FLOAT:
        return ValueToDouble(value);
    case STRING:
        return '"' + escape_slot_value(ValueToString(value)) + '"';
    case SYMBOL:
    case INSTANCE_NAME:
        return ValueToString(value);
    default:
        return {};
    }
}

DataPt from_object(const DATA_OBJECT& object) {
    if (object.type != MULTIFIELD)
        return from_atom(object.type, object.value);
    DpMulti list;
    for (long i = GetDOBegin(object); i <= GetDOEnd(object); ++i)
        list.append(from_atom(GetMFType(object.value, i), GetMFValue(object.value, i)));
    return list;
}

} // namespace

std::vector<std::string> to_texts(const DataPt& value) {
    if (value.tag != DataPt::Type::TYPE_MULTI)
        return {to_text(value)};
    std::vector<std::string> texts;
    for (const auto& member : value.members)
        texts.push_back(to_text(*member));
    return texts;
}

void make_instance(void* env, const std::string& class_name, const SlotValues& slots,
                   const Acceptable& acceptable) {
    void* defclass = EnvFindDefclass(env, class_name.c_str());
    if (!defclass) {
        log::ErrorLog(log::DEBUG) << "There is no class " << class_name << " for a fact";
        return;
    }
    SetDelayObjectPatternMatching(env, TRUE);
    if (void* instance = EnvMakeInstance(env, ("(of " + class_name + ")").c_str()))
        for (const auto& [slot, value] : slots) {
            const bool is_default =
                value->tag == DataPt::Type::TYPE_UNKNOWN ||
                (value->tag == DataPt::Type::TYPE_STRING && value->text.empty());
            if (!EnvSlotExistP(env, defclass, slot.c_str(), TRUE))
                log::ErrorLog(log::DEBUG) << "Class " << class_name << " has no slot " << slot;
            else if (!is_default && (!acceptable || acceptable(slot, *value)))
                put_slot(env, instance, slot, *value);
        }
    SetDelayObjectPatternMatching(env, FALSE);
    forget_errors(env);
}

std::vector<std::map<std::string, DataPt>> read_instances(void* env,
                                                          const std::string& class_name) {
    std::vector<std::map<std::string, DataPt>> instances;
    for (void* instance : get_instances(env, class_name)) {
        auto& values = instances.emplace_back();
        DATA_OBJECT slots{}, value{};
        EnvClassSlots(env, EnvGetInstanceClass(env, instance), &slots, TRUE);
        for (long i = GetDOBegin(slots); i <= GetDOEnd(slots); ++i) {
            const char* slot = ValueToString(GetMFValue(GetValue(slots), i));
            EnvDirectGetSlot(env, instance, slot, &value);
            values[slot] = from_object(value);
        }
    }
    return instances;
}

} // namespace gorv::analysis
