#include "growing_lists.h"

#include <utility>
#include <vector>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

using List = std::vector<field>;
using Lists = std::vector<List>;

// Where an environment keeps a pointer to its lists.
constexpr unsigned LISTS_DATA = USER_ENVIRONMENT_DATA;

Lists*& lists_of(void* env) {
    return *static_cast<Lists**>(GetEnvironmentData(env, LISTS_DATA));
}

// The one that the first argument names. Without one the rule fails.
List* named_list(void* env) {
    const auto number = static_cast<std::size_t>(EnvRtnLong(env, 1));
    if (number < lists_of(env)->size())
        return &(*lists_of(env))[number];
    SetEvaluationError(env, TRUE);
    return nullptr;
}

long long new_list(void* env) {
    lists_of(env)->emplace_back();
    return std::ssize(*lists_of(env)) - 1;
}

void append_to(void* env) {
    for (int argument = 2; argument <= EnvRtnArgCount(env); ++argument) {
        DATA_OBJECT value{};
        EnvRtnUnknown(env, argument, &value);
        List* list = named_list(env);
        if (!list || value.type == MULTIFIELD)
            return SetEvaluationError(env, TRUE);
        AtomInstall(env, value.type, value.value); // or CLIPS would free it
        list->push_back({value.type, value.value});
    }
}

void take_list(void* env, DATA_OBJECT* result) {
    List* list = named_list(env);
    const List values = list ? std::exchange(*list, {}) : List();
    result->type = MULTIFIELD;
    result->value = EnvCreateMultifield(env, std::ssize(values));
    result->begin = 0;
    result->end = std::ssize(values) - 1;
    for (long position = 1; const field& value : values) {
        SetMFType(result->value, position, value.type);
        SetMFValue(result->value, position, value.value);
        AtomDeinstall(env, value.type, value.value);
        ++position;
    }
}

} // namespace

void add_list_functions(void* env) {
    AllocateEnvironmentData(env, LISTS_DATA, sizeof(Lists*),
                            [](void* ending) { delete lists_of(ending); });
    lists_of(env) = new Lists;
    EnvDefineFunction2(env, "new-list", 'g', PTIEF new_list, "new_list", "00");
    EnvDefineFunction2(env, "append-to", 'v', PTIEF append_to, "append_to", "2*ui");
    EnvDefineFunction2(env, "take-list", 'm', PTIEF take_list, "take_list", "11i");
}

} // namespace gorv::analysis
