#!/bin/bash
# The guide speaks only of what its readers can find: each link leads to a file, and each name stands in a public header
# or an example.
cd "$(dirname "$0")/../.." || exit 1
names() { grep -oE '[A-Za-z_][A-Za-z0-9_]{2,}' | sort -u; }

missing=$(
    for page in *.md Hosting/*.md; do
        for link in $(grep -oP '\]\(\K[^)#]+' "$page"); do
            [ -e "$(dirname "$page")/$link" ] || echo "$page leads to $link"
        done
    done
    sed 's/std::[a-z_]*//g; /^```/,/^```/d' HOSTING.md Hosting/*.md | grep -oE '`[^`]+`' | names |
        comm -23 - <(grep -r '' Backend/API/Inc Platform/Inc Host Examples | names) | sed 's/^/The guide speaks of /'
)
[ -z "$missing" ] || { echo "$missing" && exit 1; }
