# Sourced by run and test. Installs missing packages and builds; a failure ends the script with one clear line.

fail() {
    echo "$*" >&2
    exit 1
}

packages=(
    g++ cmake ninja-build ccache mold pkg-config
    libsdl2-dev libegl-dev libgles-dev libgl1-mesa-dri
    libfreetype-dev libfontconfig-dev fonts-wqy-microhei fonts-dejavu-core
    libpng-dev libjpeg62-turbo-dev libcurl4-openssl-dev libssl-dev ca-certificates zlib1g-dev
    libzip-dev liblz4-dev
    libopenal-dev libsndfile1-dev libspeex-dev
    libavformat-dev libavcodec-dev libavutil-dev libswscale-dev libswresample-dev
    libluajit2-5.1-dev lua-cjson-dev libglm-dev nlohmann-json3-dev
    libgtest-dev libgmock-dev libbenchmark-dev
)

need_packages() {
    command -v dpkg-query >/dev/null || fail "This script needs Debian's packages (dpkg-query is missing)."
    local installed missing=() name
    installed=$(dpkg-query -W -f '${db:Status-Abbrev} ${Package}\n' "${packages[@]}" 2>/dev/null | sed -n 's/^ii *//p')
    for name in "${packages[@]}"; do
        grep -qxF "$name" <<<"$installed" || missing+=("$name")
    done
    [ ${#missing[@]} -eq 0 ] && return
    local root=()
    if [ "$(id -u)" -ne 0 ]; then
        command -v sudo >/dev/null || fail "Missing packages, and no sudo to install them: ${missing[*]}"
        root=(sudo)
    fi
    echo "Installing ${missing[*]}"
    "${root[@]}" apt-get update -qq || fail "apt-get update failed."
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" \
        >/dev/null || fail "These packages could not be installed: ${missing[*]}"
}

jobs=${JOBS:-$(nproc)}

# Copies of this tree in other folders share the results of ccache.
export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1

# Filters ninja's output. On a terminal its status lines overwrite each other; a build with no work prints nothing.
show_progress() {
    local line status=
    while IFS= read -r line; do
        case $line in
        "ninja: Entering directory"* | "ninja: no work to do." | *"Re-checking globbed directories..." | "-- "*) ;;
        "["[0-9]*/[0-9]*"] "*)
            if [ -t 1 ]; then
                status=$'\r\e[K'
                printf '%s%.79s' "$status" "$line"
            else
                echo "$line"
            fi
            ;;
        *) printf '%s%s\n' "$status" "$line" ;;
        esac
    done
    printf '%s' "$status"
}

# build FOLDER TARGET [CMAKE OPTION...]
build() {
    local folder=$1 target=$2
    shift 2
    # A build folder that was copied along with the project still builds the original.
    local project
    project=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null)
    if [ ! -f "$folder/build.ninja" ] || ! [ "$project" -ef . ]; then
        cmake --fresh -S . -B "$folder" -G Ninja "$@" >"$folder.log" 2>&1 ||
            { cat "$folder.log" >&2; fail "CMake could not configure $folder."; }
    fi
    ninja -C "$folder" -j "$jobs" "$target" | show_progress
    [ "${PIPESTATUS[0]}" -eq 0 ] || fail "The build of $target failed."
}
