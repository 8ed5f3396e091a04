# Shared by ./play and ./check, which run it from the project's root.

# install_packages LIST...
install_packages() {
    local package missing=() install
    while read -r package; do
        [[ $(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null) == installed* ]] || missing+=("$package")
    done < <(grep -hvE '^(#|$)' "$@")
    ((${#missing[@]} > 0)) || return 0

    if ! command -v apt-get >/dev/null; then
        echo "This is not Debian: install the equivalents of $* yourself if the build fails." >&2
        return 0
    fi
    install="apt-get update && apt-get install --yes --no-install-recommends ${missing[*]}"
    if ((EUID != 0)) && ! command -v sudo >/dev/null; then
        printf 'Some Debian packages are missing. Have root run:\n%s\n' "$install" >&2
        return 1
    fi
    echo "Installing Debian packages: ${missing[*]}"
    if ((EUID != 0)); then
        echo "This needs sudo, which may ask for your password."
        if ! sudo env DEBIAN_FRONTEND=noninteractive bash -c "$install"; then
            printf 'If you may not use sudo, have root run:\n%s\n' "$install" >&2
            return 1
        fi
    else
        DEBIAN_FRONTEND=noninteractive bash -c "$install"
    fi
}

# build PRESET FOLDER [TARGET...]
build() {
    local preset=$1 folder=$2
    shift 2
    [[ -f $folder/build.ninja ]] || cmake --preset "$preset"
    ninja -C "$folder" "$@"
}
