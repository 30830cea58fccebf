# Sourced by run, test and bench: installs what is missing and builds the program. Says why when it cannot.

cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1

PACKAGES=(
    g++ cmake ninja-build ccache lld pkg-config python3
    libsqlite3-dev libproj-dev proj-data libsdl2-dev libcairo2-dev libpango1.0-dev
    libcurl4-openssl-dev libzip-dev libssl-dev nlohmann-json3-dev
    libgtest-dev libgmock-dev libbenchmark-dev
    fonts-inter fonts-materialdesignicons-webfont
)
NEEDED_MEGABYTES=1500

fail() {
    echo "$*" >&2
    exit 1
}

install_packages() {
    command -v dpkg-query >/dev/null || fail "This needs Debian 12: its packages bring the compiler and the libraries."
    local missing=() package
    for package in "${PACKAGES[@]}"; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q "install ok installed" || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    local root=()
    if [ "$(id -u)" -ne 0 ]; then
        command -v sudo >/dev/null || fail "These packages are missing, and only root can install them: ${missing[*]}"
        echo "Installing what building the instrument needs, as root: ${missing[*]}"
        root=(sudo)
    else
        echo "Installing what building the instrument needs: ${missing[*]}"
    fi
    "${root[@]}" apt-get update -qq || fail "The package lists cannot be fetched. Is this machine online?"
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null ||
        fail "Not all packages could be installed: ${missing[*]}"
}

check_space() {
    local free
    free=$(df --output=avail -m . | tail -n 1)
    [ "$free" -ge "$NEEDED_MEGABYTES" ] || [ -d build/release/bin ] ||
        fail "The disk is nearly full: building needs $NEEDED_MEGABYTES MB here, $free MB are free."
}

# build [TARGET…]: the release build, all of it without targets.
build() {
    install_packages
    check_space
    local strict=OFF log
    [ "${CI:-}" = true ] && strict=ON
    log=$(mktemp)
    if [ ! -f build/release/build.ninja ] || [ "$strict" = ON ]; then
        cmake --preset release -DWARNINGS_AS_ERRORS=$strict >"$log" 2>&1 || { cat "$log" >&2; fail "The build cannot be set up."; }
    fi
    [ -d build/release/bin ] || echo "Building. The first time takes some minutes."
    if ! cmake --build --preset release ${1:+--target "$@"} >"$log" 2>&1; then
        grep -E "error|FAILED|No space" "$log" | head -n 40 >&2
        grep -q "No space left" "$log" && fail "The disk is full."
        fail "The build failed; all of its output is in $log."
    fi
    rm -f "$log"
}
