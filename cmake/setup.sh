# What ./run, ./test, ./bench, ./fuzz and ./format have in common: their help, the packages that a build needs, and the
# build itself.
set -uo pipefail

# The head of a script is its help.
case ${1-} in
    -h | --help)
        sed -n '2,/^[^#]/s/^# \?//p' "$(basename "$0")"
        exit
        ;;
esac

library_packages=(g++ cmake ninja-build ccache libxerces-c-dev libboost-dev)

fail()
{
    echo "$*" >&2
    exit 1
}

as_root()
{
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# install_packages NAME...: installs those that are missing. Where there is no apt, CMake names what it misses.
install_packages()
{
    command -v apt-get > /dev/null || return 0
    local installed missing
    installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "$@" 2> /dev/null)
    missing=$(printf 'installed %s\n' "$@" | grep -vxF "$installed" | cut -d ' ' -f 2)
    [ "$missing" ] || return 0

    echo "Installing" $missing >&2
    [ "$(id -u)" = 0 ] || command -v sudo > /dev/null ||
        fail "These packages are missing, and without sudo only root can install them:" $missing
    as_root apt-get update -qq < /dev/null >&2 ||
        fail "The list of Debian's packages could not be fetched; is this machine connected?"
    as_root env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq -o Dpkg::Use-Pty=0 --no-install-recommends $missing < /dev/null >&2 ||
        fail "Debian's package manager could not install" $missing
}

# The steps of a build: one line that moves on a terminal, every twentieth elsewhere. What compilers say stays.
show_progress()
{
    local line steps=0 moved=
    while IFS= read -r line; do
        case $line in
            "ninja: no work to do." | "-- "* | *"Re-checking globbed directories"*) ;;
            "["[0-9]*/[0-9]*"] "*)
                if [ -t 2 ]; then
                    printf '\r%.78s\033[K' "$line"
                    moved=1
                elif ((steps++ % 20 == 0)); then
                    printf '%s\n' "$line"
                fi
                ;;
            *)
                printf '%s\n' "${moved:+$'\n'}$line"
                moved=
                ;;
        esac
    done >&2
    printf '%s' "${moved:+$'\r\033[K'}" >&2
}

# build PRESET TARGET [PACKAGE...]: brings the target up to date in build/PRESET.
build()
{
    install_packages "${library_packages[@]}" "${@:3}"
    if ! [ "build/$1/build.ninja" -nt CMakePresets.json ]; then
        local said
        said=$(cmake --preset "$1" 2>&1) || fail "$said"$'\n'"CMake could not prepare the build; the reason stands above."
    fi
    cmake --build "build/$1" --target "$2" 2>&1 | show_progress ||
        fail "The build failed; the first error above says where."
}
