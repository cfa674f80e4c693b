#include "KESTA_2/generic/convert/units.h"

namespace KESTA_2_18::generic::convert {

using types::absolute_unit;
using types::device_unit;

namespace {

class length_in : public absolute_unit {
public:
    length_in(unit_types unit, double length)
        : m_unit(unit < unit_md || unit > unit_pixel96 ? unit_md : unit) {
        value(length);
    }

protected:
    int do_type() const override { return m_unit; }

private:
    unit_types m_unit;
};

} // namespace

device_unit to_device_unit(const device_unit& length) {
    return length;
}

device_unit to_device_unit(double value, device_unit::unit_types) {
    return value;
}

device_unit to_device_unit(const absolute_unit& length, int resolution) {
    return std::int64_t(length.as_md()) * resolution / 100000;
}

device_unit to_device_unit(double value, absolute_unit::unit_types unit, int resolution) {
    return to_device_unit(length_in(unit, value), resolution);
}

md_length to_md(const absolute_unit& length) {
    return length;
}

md_length to_md(const double& value, absolute_unit::unit_types unit) {
    return length_in(unit, value);
}

md_length to_md(const device_unit& length, int resolution) {
    return to_md(length.as_int32(), device_unit::unit_device, resolution);
}

md_length to_md(const int& value, device_unit::unit_types, int resolution) {
    const double inches = resolution ? std::int64_t(value) / resolution : 0;
    return length_in(absolute_unit::unit_inch, inches);
}

md_length to_md(const double& value, device_unit::unit_types, int resolution) {
    return length_in(absolute_unit::unit_inch, resolution ? value / resolution : 0);
}

} // namespace KESTA_2_18::generic::convert
