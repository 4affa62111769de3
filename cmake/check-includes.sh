#!/usr/bin/env bash
# Fails if a folder of src/ includes a folder that is listed after it. The arguments are the folders from the lowest up;
# folders that are joined by "+" may include each other.
allowed=
status=0
for level in "$@"; do
    allowed+="${allowed:+|}${level//+/|}"
    for folder in ${level//+/ }; do
        if grep -rsn '^#include ".*\.h"' "src/$folder" | grep -vE "#include \"($allowed)/"; then
            echo "src/$folder may include only these folders: ${allowed//|/ }"
            status=1
        fi
    done
done
exit $status
