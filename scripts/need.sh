# Sourced by the other scripts: need PACKAGE... installs the Debian packages that are missing.
need() {
  missing=
  for package in "$@"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing="$missing $package"
  done
  [ -n "$missing" ] || return 0
  if ! command -v apt-get >/dev/null; then
    echo "No apt-get here. The build needs what these Debian packages hold:$missing" >&2
    return 0
  fi
  as_root=
  [ "$(id -u)" = 0 ] || as_root=sudo
  # A fresh machine may be updating itself. `install` can wait for that, `update` has to be repeated. Any other failure,
  # such as that of a source which none of the packages comes from, is left to `install`.
  tries=60
  until message=$($as_root env LC_ALL=C apt-get update -qq 2>&1) || [ $((tries -= 1)) = 0 ]; do
    case $message in
      *"Could not get lock"*) sleep 5 ;;
      *) echo "$message" >&2 && break ;;
    esac
  done
  # shellcheck disable=SC2086
  $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
    -o DPkg::Lock::Timeout=600 $missing >/dev/null
}
