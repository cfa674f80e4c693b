#!/bin/sh
# The version of the graphics library as "Mesa version: 22.3.6", and what it says about the
# screen. Where there is none, the version is read from the driver that needs none.
LC_ALL=C
export LC_ALL

{
    glxinfo -B || for library in /usr/lib*/dri/swrast_dri.so /usr/lib/*/dri/swrast_dri.so \
        /usr/lib*/libgallium-*.so /usr/lib/*/libgallium-*.so; do # since version 25
        ! grep -aohm 1 'Mesa [0-9][0-9.]*[0-9]' "$library" || break
    done
} 2>/dev/null </dev/null | sed 's/.*Mesa \([0-9][^ ]*\).*/Mesa version: \1/'
