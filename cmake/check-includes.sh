#!/usr/bin/env bash
# Fails if a subfolder includes one that is listed after it, or is not listed. The arguments are the folder, which is src
# or below it, and its subfolders from the lowest up. Subfolders that are joined by "+" may include each other.
cd "$(dirname "$0")/.." || exit 1
root=$1
shift
prefix=${root#src}  # what the includes of the subfolders begin with: nothing, or "runtime/"
prefix=${prefix:+${prefix#/}/}
allowed=
status=0
for level in "$@"; do
    allowed+="${allowed:+|}${level//+/|}"
    for folder in ${level//+/ }; do
        if grep -rsn "^#include \"$prefix.*\.h\"" "$root/$folder" | grep -vE "#include \"$prefix($allowed)/"; then
            echo "$root/$folder may include only these folders of $root: ${allowed//|/ }"
            status=1
        fi
    done
done
for folder in "$root"/*/; do
    if [[ ! $(basename "$folder") =~ ^($allowed)$ ]]; then
        echo "$folder is not in the list of CMakeLists.txt."
        status=1
    fi
done
exit $status
