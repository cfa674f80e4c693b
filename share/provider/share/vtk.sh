#!/bin/sh
# The version of the visualization toolkit that Python programs get.
command -v python3 >/dev/null || exit 0
exec python3 - <<'END'
try:
    from vtkmodules.vtkCommonCore import vtkVersion
    print("VTK version:", vtkVersion().GetVTKVersion())
except ImportError:
    pass
END
