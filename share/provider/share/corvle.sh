#!/bin/sh
# The bandwidth of the file system that holds this folder. The folder is named first, as a run that
# prints nothing would leave no fact.
echo "folder: $PWD"
exec "${0%/*}/run_benchmark.sh" corvle
