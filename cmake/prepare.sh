# Sourced by run and test: brings the packages and builds. Ends with one clear line when something is missing.

fail() {
    echo "$*" >&2
    exit 1
}

packages=(
    g++ cmake ninja-build ccache mold pkg-config
    libsdl2-dev libegl-dev libgles-dev libgl1-mesa-dri
    libfreetype-dev libfontconfig-dev fonts-wqy-microhei fonts-dejavu-core
    libpng-dev libjpeg62-turbo-dev libcurl4-openssl-dev libssl-dev ca-certificates zlib1g-dev
    libluajit-5.1-dev lua-cjson-dev libglm-dev nlohmann-json3-dev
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

# Copies of this tree in other folders share what was compiled once.
export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1

# build FOLDER TARGET [CMAKE OPTION...]
build() {
    local folder=$1 target=$2
    shift 2
    if [ ! -f "$folder/build.ninja" ]; then
        cmake -S . -B "$folder" -G Ninja "$@" >"$folder.log" 2>&1 ||
            { cat "$folder.log" >&2; fail "CMake could not configure $folder."; }
    fi
    ninja -C "$folder" --quiet "$target" || fail "The build of $target failed."
}
