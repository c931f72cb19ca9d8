#!/usr/bin/env bash
# Takes the README's pictures again.
set -e
cd "$(dirname "$0")/.."
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p docs/pictures

# shot NAME SECONDS OPTIONS...
shot() { ./run --fast --data "$work/data" --seconds "$2.1" --shot "$2" "$work/$1.png" "${@:3}"; }
keep() { ffmpeg -v error -y -i "$work/$1.png" -vf "$2" -q:v 3 "docs/pictures/${3:-$1}.jpg"; }

shot lesson 12 --lesson 1
shot practice 9 --card 双手识谱
number=0
# A game's type, and the second at which it shows itself best.
for play in 44:6 59:8 1:9 91:6 47:6 123:6 118:9 122:16 111:6; do shot "game$((number++))" "${play#*:}" --game "${play%:*}"; done
shot menu 5
keep menu scale=-2:560
keep lesson scale=800:-2
keep practice scale=800:-2
keep 'game%d' scale=532:-2,tile=3x3:padding=6:color=white games
