#!/bin/sh
# The version of the visualization program as "paraview version 5.11.0". The program itself
# needs a screen, its server tells the same without one.
for program in pvserver paraview; do
    if command -v $program >/dev/null; then
        $program --version </dev/null
        break
    fi
done
exit 0
