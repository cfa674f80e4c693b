#include "KESTA_2/types/units.h"

namespace KESTA_2_18::types {

namespace {

constexpr int md_per_inch = 100000;

// How many of a unit make an inch; 0 for a unit that isn't in the list.
double per_inch(int unit) {
    switch (unit) {
    case absolute_unit::unit_md:
        return md_per_inch;
    case absolute_unit::unit_dot300:
        return 300;
    case absolute_unit::unit_mm:
        return 25.4;
    case absolute_unit::unit_cm:
        return 2.54;
    case absolute_unit::unit_inch:
        return 1;
    case absolute_unit::unit_point:
        return 72;
    case absolute_unit::unit_pica:
        return 6;
    case absolute_unit::unit_pixel96:
        return 96;
    default:
        return 0;
    }
}

} // namespace

double absolute_unit::value() const {
    return type() == unit_md ? m_md : m_md * per_inch(type()) / md_per_inch;
}

void absolute_unit::value(double value) {
    const double units = per_inch(type());
    if (type() == unit_md)
        m_md = value;
    else
        m_md = units == 0 ? 0 : value * md_per_inch / units;
}

} // namespace KESTA_2_18::types
