#!/bin/bash
# The guide speaks only of what its readers can find: each link leads to a file, and to a heading in it, and each name
# stands in a public header, a recipe or an example. It also names each edit of the public headers.
cd "$(dirname "$0")/../.." || exit 1
names() { grep -oE '[A-Za-z_][A-Za-z0-9_]{2,}' | sort -u; }
links() # each as seen from here
{
    for page in *.md Hosting/*.md; do
        grep -oP '\]\(\K[^)]+' "$page" |
            sed "s|^#|${page##*/}#|; s|^|$(dirname "$page")/|; s|[^/]*/\.\./||; s|^\./||"
    done | sort -u
}
headings() # as links name them
{
    for page in *.md Hosting/*.md; do
        sed -n 's/^##* /#/p' "$page" | tr 'A-Z ' 'a-z-' | tr -cd 'a-z0-9_#\n-' | sed "s|^|$page|"
    done | sort -u
}

missing=$(
    links | grep -v '#' | while read -r file; do [ -e "$file" ] || echo "A link leads to $file"; done
    links | grep '#' | comm -23 - <(headings) | sed 's/^/A link leads to /'
    sed 's/std::[a-z_]*//g; /^```/,/^```/d' HOSTING.md Hosting/*.md | grep -oE '`[^`]+`' | names |
        comm -23 - <(grep -r --exclude-dir=Scenes '' Backend/API/Inc Platform/Inc Host Recipes Examples | names) |
        sed 's/^/The guide speaks of /'
    grep -r '' Backend/API/Inc | names | grep '^Create.*Action' | comm -23 - <(cat HOSTING.md Hosting/*.md | names) |
        sed 's/^/The guide lacks /'
)
[ -z "$missing" ] || { echo "$missing" && exit 1; }
