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

# One name a line, those of the arguments that are not installed.
missing_packages() {
    local installed
    installed=$(dpkg-query -W -f='${db:Status-Abbrev}${Package}\n' "$@" 2>/dev/null | sed -n 's/^ii //p')
    grep -vxF -e "$installed" <(printf '%s\n' "$@")
}

install_packages() {
    command -v dpkg-query >/dev/null || fail "This needs Debian 12 or 13: its packages bring the compiler and the libraries."
    local missing root=()
    mapfile -t missing < <(missing_packages "${PACKAGES[@]}")
    [ ${#missing[@]} -eq 0 ] && return
    echo "Building the instrument needs these Debian packages, which are installed now: ${missing[*]}" >&2
    if [ "$(id -u)" -ne 0 ]; then
        command -v sudo >/dev/null || fail "Only root can install them, and there is no sudo here."
        echo "sudo may ask for your password." >&2
        root=(sudo)
    fi
    "${root[@]}" apt-get update -qq >&2
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
    mapfile -t missing < <(missing_packages "${missing[@]}")
    [ ${#missing[@]} -eq 0 ] || fail "These packages could not be installed: ${missing[*]}. Is this machine online, and is it Debian 12 or 13?"
}

free_megabytes() {
    df --output=avail -m . | tail -n 1
}

# build [TARGET…]: the release build, all of it without targets. It tells what it does on stderr, and nothing when
# there is nothing to do.
build() {
    local strict=OFF folder=build/release notice
    local compile=(cmake --build --preset release ${1:+--target "$@"})
    install_packages
    [ "${CI:-}" = true ] && strict=ON
    if [ ! -f $folder/build.ninja ] || [ $strict = ON ]; then
        [ "$(free_megabytes)" -ge $NEEDED_MEGABYTES ] || [ -d $folder/bin ] ||
            fail "The disk is nearly full: building needs $NEEDED_MEGABYTES MB here, $(free_megabytes) MB are free."
        cmake --preset release -DWARNINGS_AS_ERRORS=$strict >&2 || build_failed
    fi
    # Who has built the instrument still waits for the tests; this one is among the last.
    if [ ! -e "$folder/bin/${1:-SimulatorTest}" ]; then
        echo "Building. The first time takes some minutes." >&2
        "${compile[@]}" >&2 || build_failed
        return
    fi
    (sleep 2 &>/dev/null && echo "Building what has changed." >&2) &
    notice=$!
    disown
    "${compile[@]}" -- --quiet 2>&1 | grep -v "no work to do" >&2
    [ "${PIPESTATUS[0]}" -eq 0 ] || build_failed
    kill "$notice" 2>/dev/null
}

build_failed() {
    [ "$(free_megabytes)" -ge 50 ] || fail "The disk is full."
    fail "The build failed; the reason stands above."
}
