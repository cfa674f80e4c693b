// Numbers as the slots of a message show them: plain, in other bases, as memory
// sizes, metric quantities and durations.

#pragma once

#include <cstdint>

#include "KESTA_2/i18n/message.h"
#include "KESTA_2/strings/ustring8.h"
#include "KESTA_2/types/variant.h"

namespace KESTA_2_18::i18n {

// The value as a slot of this type and text shows it. "-0" says that the options in
// the slot's text are wrong, or that the result doesn't fit.
strings::ustring8 format_value(message_item::type_t type, types::variant value,
                               const strings::ustring8& slot_text);

namespace _private {

// Options read "key\1value\1key\1value"; keys may be cut short ("prec").
// All of these answer "-0" as format_value does.

// base: dec, spaced_dec (1 234 567), hex, oct, bin; fieldsize: the most characters.
strings::ustring8 format_int(std::int64_t value, const strings::ustring8& options);

// precision: 2 decimals; fieldsize: the width, kept with an exponent if need be.
strings::ustring8 format_double(double value, const strings::ustring8& options);

// "1 hr 2 min 5.50 sec"; short_form: "1h 2m 5.50s"; precision: of the seconds.
strings::ustring8 format_duration(double seconds, const strings::ustring8& options);

// The number; the unit goes to `unit`. Without a target_unit they pick the unit that
// leaves up to three digits before the point. base_unit is that of the value.
strings::ustring8 format_memory(types::variant value, const strings::ustring8& options,
                                strings::ustring8& unit);
strings::ustring8 format_metric(types::variant value, const strings::ustring8& options,
                                strings::ustring8& unit);

// "B" is 0, "KB" 1, "MB" 2 ... whatever follows; -1 for any other text.
int mem_prefix_index(const strings::ustring8& unit);
// "k" is 1, "M" 2, "m" -1 ... ; -1000 for any other text.
int thousands(const strings::ustring8& symbol);

} // namespace _private
} // namespace KESTA_2_18::i18n
