# Shared by ./play and ./check, which run it from the project's root.

install_packages() {
    local package missing=() as_root=()
    while read -r package; do
        [[ $(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null) == installed* ]] || missing+=("$package")
    done < <(grep -vE '^(#|$)' tools/packages.txt)
    ((${#missing[@]} > 0)) || return 0

    if ! command -v apt-get >/dev/null; then
        echo "This is not Debian: install the equivalents of tools/packages.txt yourself if the build fails." >&2
        return 0
    fi
    echo "Installing Debian packages: ${missing[*]}"
    if ((EUID != 0)); then
        echo "This needs sudo, which may ask for your password."
        as_root=(sudo)
    fi
    "${as_root[@]}" apt-get update
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install --yes --no-install-recommends "${missing[@]}"
}

# build PRESET FOLDER [TARGET...]
build() {
    local preset=$1 folder=$2
    shift 2
    [[ -f $folder/build.ninja ]] || cmake --preset "$preset"
    ninja -C "$folder" "$@"
}
