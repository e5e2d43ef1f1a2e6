#!/bin/bash
# The guide speaks only of what its readers can find: each link leads to a file, and to a heading in it, and each name
# stands in a public header or an example. It also names each edit of the public headers.
cd "$(dirname "$0")/../.." || exit 1
names() { grep -oE '[A-Za-z_][A-Za-z0-9_]{2,}' | sort -u; }
headings() { sed -n 's/^##* /#/p' "$1" | tr 'A-Z ' 'a-z-' | tr -cd 'a-z0-9_#\n-'; } # as links name them

missing=$(
    for page in *.md Hosting/*.md; do
        for link in $(grep -oP '\]\(\K[^)]+' "$page"); do
            file=${link%%#*} heading=${link#"$file"}
            file=$(dirname "$page")/${file:-$(basename "$page")}
            [ -e "$file" ] && { [ -z "$heading" ] || headings "$file" | grep -qxF "$heading"; } ||
                echo "$page leads to $link"
        done
    done
    sed 's/std::[a-z_]*//g; /^```/,/^```/d' HOSTING.md Hosting/*.md | grep -oE '`[^`]+`' | names |
        comm -23 - <(grep -r '' Backend/API/Inc Platform/Inc Host Examples | names) | sed 's/^/The guide speaks of /'
    grep -r '' Backend/API/Inc | names | grep '^Create.*Action' | comm -23 - <(cat HOSTING.md Hosting/*.md | names) |
        sed 's/^/The guide lacks /'
)
[ -z "$missing" ] || { echo "$missing" && exit 1; }
