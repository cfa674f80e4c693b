// Lengths between the dots of a device and absolute units. `resolution` is the
// device's dots per inch; a device without one has no length.
//
// No program here uses it.

#pragma once

#include "KESTA_2/types/units.h"

namespace KESTA_2_18::generic::convert {

using md_length = types::basic_absolute_impl<types::absolute_unit::unit_md>;

types::device_unit to_device_unit(const types::device_unit& length);
types::device_unit to_device_unit(double value, types::device_unit::unit_types);
types::device_unit to_device_unit(const types::absolute_unit& length, int resolution);
// A unit that isn't in the list counts as md, here and below.
types::device_unit to_device_unit(double value, types::absolute_unit::unit_types unit,
                                  int resolution);

md_length to_md(const types::absolute_unit& length);
md_length to_md(const double& value, types::absolute_unit::unit_types unit);
// Whole dots give whole inches: 191 dots at 96 per inch are one inch.
md_length to_md(const types::device_unit& length, int resolution);
md_length to_md(const int& value, types::device_unit::unit_types, int resolution);
// Floating ones keep the fraction.
md_length to_md(const double& value, types::device_unit::unit_types, int resolution);

} // namespace KESTA_2_18::generic::convert
