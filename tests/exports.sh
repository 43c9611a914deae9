#!/bin/sh
# Checks the built library from outside: it exports the names of src/core/exports.txt and no others, and the headers
# declare them all. It needs only the C library and its maths, runs no code when it is loaded, and has no writable data.
set -eu
library=$1
names=$(dirname "$0")/../src/core/exports.txt
failed=0
fail() { # message, offending lines
  printf '%s:\n%s\n' "$1" "$2"
  failed=1
}

exported=$(nm -D --defined-only "$library" | awk '{ print $3 }' | LC_ALL=C sort)
declared=$(cd "$(dirname "$0")/../include" && grep -rhoE '\bryx(i|cv)\w+\(' . | tr -d '(' | LC_ALL=C sort -u)
extra=$(printf '%s\n' "$exported" | LC_ALL=C comm -23 - "$names")
[ -z "$extra" ] || fail "Exported, but not in exports.txt" "$extra"
missing=$(printf '%s\n' "$exported" | LC_ALL=C comm -13 - "$names")
[ -z "$missing" ] || fail "In exports.txt, but not exported" "$missing"
differing=$(printf '%s\n' "$declared" | LC_ALL=C comm -3 - "$names")
[ -z "$differing" ] || fail "Declared or exported, but not both" "$differing"

# The hardening flags of distributions add the functions with underscores.
allowed='mem(cpy|move|set|cmp)|__mem(cpy|move|set)_chk|__stack_chk_fail|sysconf|(sqrt|exp|sin|cos|sincos|atan2|hypot|fabs|floor|ceil|rint|nearbyint|round|roundeven|trunc|ldexp|scalbn)f?'
needed=$(nm -D --undefined-only "$library" | awk '{ print $2 }' | sed 's/@.*//' | grep -vxE "$allowed" || true)
[ -z "$needed" ] || fail "Calls more than memory, maths and sysconf" "$needed"
libraries=$(readelf -d "$library" | sed -n 's/.*(NEEDED).*\[\(.*\)\]/\1/p' | grep -vE '^lib[cm]\.so' || true)
[ -z "$libraries" ] || fail "Needs more than the C library" "$libraries"

sections=$(readelf -SW "$library" | grep -oE ' \.(init_array|fini_array|ctors|dtors|init|fini|data|bss|tdata|tbss) ' || true)
[ -z "$sections" ] || fail "Has constructors or writable data" "$sections"

echo "$(wc -l <"$names") functions are exported"
exit $failed
