#include "wessel/clips.h"

#include <charconv>
#include <iterator>

#include "clips_api.h"

std::vector<void*> get_instances(void* env, std::string class_name) {
    std::vector<void*> instances;
    if (void* defclass = EnvFindDefclass(env, class_name.c_str())) {
        void* last_class = defclass;
        DATA_OBJECT iteration{};
        void* instance = nullptr;
        while ((instance =
                    EnvGetNextInstanceInClassAndSubclasses(env, &last_class, instance, &iteration)))
            instances.push_back(instance);
    }
    return instances;
}

std::string escape_slot_value(const std::string& text) {
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        if (c == '"' || c == '\\')
            escaped += '\\';
        escaped += c;
    }
    return escaped;
}

namespace gorv::analysis {

namespace {

bool is_quoted(const std::string& text) {
    return text.size() >= 2 && text.front() == '"' && text.back() == '"';
}

// What stands between the quotes, without the backslashes that protect it.
std::string unquoted(const std::string& text) {
    if (text.find('\\') == text.npos)
        return text.substr(1, text.size() - 2);
    std::string plain;
    for (std::size_t i = 1; i + 1 < text.size(); ++i) {
        if (text[i] == '\\' && i + 2 < text.size())
            ++i;
        plain += text[i];
    }
    return plain;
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

std::vector<std::map<std::string, DataPt>> read_instances(void* env,
                                                          const std::string& class_name) {
    std::vector<std::map<std::string, DataPt>> instances;
    for (void* instance : get_instances(env, class_name)) {
        auto& values = instances.emplace_back();
        DATA_OBJECT slots{};
        EnvClassSlots(env, EnvGetInstanceClass(env, instance), &slots, TRUE);
        for (long i = GetDOBegin(slots); i <= GetDOEnd(slots); ++i) {
            const char* slot = ValueToString(GetMFValue(GetValue(slots), i));
            values[slot] = read_slot(env, instance, slot);
        }
    }
    return instances;
}

DataPt read_slot(void* env, void* instance, const std::string& slot) {
    DATA_OBJECT value{};
    EnvDirectGetSlot(env, instance, slot.c_str(), &value);
    return from_object(value);
}

std::string to_text(const DataPt& value) {
    char digits[32];
    switch (value.tag) {
    case DataPt::Type::TYPE_LONG:
        return std::to_string(value.integer);
    case DataPt::Type::TYPE_DOUBLE:
        return {digits, std::to_chars(digits, std::end(digits), value.floating).ptr};
    case DataPt::Type::TYPE_MULTI:
        return value.members.empty() ? "" : to_text(*value.members.front());
    default:
        return is_quoted(value.text) ? unquoted(value.text) : value.text;
    }
}

std::vector<std::string> to_texts(const DataPt& value) {
    std::vector<std::string> texts;
    if (value.tag != DataPt::Type::TYPE_MULTI)
        texts.push_back(to_text(value));
    texts.reserve(value.members.size());
    for (const auto& member : value.members)
        texts.push_back(to_text(*member));
    return texts;
}

double to_number(const DataPt& value) {
    return value.tag == DataPt::Type::TYPE_LONG ? double(value.integer) : value.floating;
}

} // namespace gorv::analysis
