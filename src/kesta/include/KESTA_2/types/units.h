// Lengths in the dots of a device, and absolute ones in inches, millimetres, points...
// KESTA_2/generic/convert/units.h converts between them.
//
// No program here uses it.

#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>

#include "KESTA_2/generic/convert/truncated.h"

namespace KESTA_2_18::types {

// A whole number of dots or pixels.
class device_unit {
public:
    enum unit_types { unit_device = 1 };

    device_unit() = default;
    // Wider integers keep their low 32 bits.
    template <std::integral T>
    device_unit(const T& count) : m_count(static_cast<std::int32_t>(count)) {}
    // Drops the fraction.
    device_unit(double count) : m_count(generic::convert::truncated<std::int32_t>(count)) {}

    device_unit& assign(const device_unit& other) { return *this = other; }
    bool equal(const device_unit& other) const { return m_count == other.m_count; }
    bool operator==(const device_unit& other) const { return equal(other); }

    int type() const { return do_type(); }
    std::int32_t as_int32() const { return do_as_int32(); }
    float as_float() const { return do_as_float(); }
    double as_double() const { return do_as_double(); }

protected:
    virtual int do_type() const { return unit_device; }
    virtual std::int32_t do_as_int32() const { return m_count; }
    virtual float do_as_float() const { return static_cast<float>(m_count); }
    virtual double do_as_double() const { return m_count; }

private:
    std::int32_t m_count = 0;
};

// A length that is held in md, 1/100000 inch, and shown in the unit of its class.
class absolute_unit {
public:
    enum unit_types {
        unit_md = 1,
        unit_dot300, // a dot at 300 per inch
        unit_mm,
        unit_cm,
        unit_inch,
        unit_point,
        unit_pica,
        unit_pixel96, // a pixel at 96 per inch
    };

    absolute_unit() = default;
    // Whole md; a fraction is dropped.
    absolute_unit(int md) : m_md(md) {}
    absolute_unit(double md) : m_md(std::trunc(md)) {}

    int type() const { return do_type(); }
    // The length in this unit, rounded to whole units or to two decimals.
    std::int32_t as_int32() const { return do_as_int32(); }
    double as_double() const { return do_as_double(); }
    std::int32_t as_md() const { return generic::convert::truncated<std::int32_t>(m_md); }

    // The length in this unit, unrounded; 0 in a unit that isn't in the list.
    double value() const;
    void value(double value);

protected:
    virtual int do_type() const = 0;
    virtual std::int32_t do_as_int32() const {
        return generic::convert::truncated<std::int32_t>(std::floor(value() + 0.5));
    }
    virtual double do_as_double() const { return std::floor(value() * 100 + 0.5) / 100; }

    ~absolute_unit() = default;

private:
    double m_md = 0;
};

template <int Unit>
class basic_absolute_impl : public absolute_unit {
public:
    using absolute_unit::absolute_unit;
    basic_absolute_impl() = default;
    // The same length, whatever unit it was shown in.
    basic_absolute_impl(const absolute_unit& other) : absolute_unit(other) {}

protected:
    int do_type() const override { return Unit; }
};

} // namespace KESTA_2_18::types
