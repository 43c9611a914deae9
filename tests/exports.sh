#!/bin/sh
# Checks the built library from outside: it exports what the headers declare, and only names of src/core/exports.txt. It
# needs only the C library and its maths, runs no code when it is loaded, and has no writable data.
set -eu
library=$1
names=$(dirname "$0")/../src/core/exports.txt
failed=0
fail() { # message, offending lines
  printf '%s:\n%s\n' "$1" "$2"
  failed=1
}

exported=$(nm -D --defined-only "$library" | awk '{ print $3 }' | LC_ALL=C sort)
extra=$(printf '%s\n' "$exported" | LC_ALL=C comm -23 - "$names")
[ -z "$extra" ] || fail "Exported, but not in exports.txt" "$extra"
declared=$(cd "$(dirname "$0")/../include" && grep -rhoE '\bryx(i|cv)\w+\(' . | tr -d '(' | LC_ALL=C sort -u)
missing=$(printf '%s\n' "$declared" | grep -vxF "$exported" || true)
[ -z "$missing" ] || fail "Declared, but not exported" "$missing"

allowed='mem(cpy|move|set|cmp)|sysconf|(sqrt|exp|sin|cos|sincos|atan2|hypot|fabs|floor|ceil|rint|nearbyint|round|roundeven|trunc|ldexp|scalbn)f?'
needed=$(nm -D --undefined-only "$library" | awk '{ print $2 }' | sed 's/@.*//' | grep -vxE "$allowed" || true)
[ -z "$needed" ] || fail "Calls more than memory, maths and sysconf" "$needed"
libraries=$(readelf -d "$library" | sed -n 's/.*(NEEDED).*\[\(.*\)\]/\1/p' | grep -vE '^lib[cm]\.so' || true)
[ -z "$libraries" ] || fail "Needs more than the C library" "$libraries"

sections=$(readelf -SW "$library" | grep -oE ' \.(init_array|fini_array|ctors|dtors|init|fini|data|bss|tdata|tbss) ' || true)
[ -z "$sections" ] || fail "Has constructors or writable data" "$sections"

echo "$(printf '%s\n' "$exported" | wc -l) of $(wc -l <"$names") functions are exported"
exit $failed
