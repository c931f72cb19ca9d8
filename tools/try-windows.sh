#!/usr/bin/env bash
# Publishes the folder for Windows and uses it in Wine as a newcomer does: signs in as a guest, plays a game for coins, sees a lesson's
# film into its first practice, and finds the coins again. Leaves pictures in out/windows. Exit code 2 when something needed is missing.
cd "$(dirname "$0")/.."
for tool in wine Xvfb xdotool npm ffmpeg; do
    command -v $tool > /dev/null || { echo "Without $tool the folder for Windows was not tried."; exit 2; }
done
work=$(mktemp -d) pictures=out/windows
program="$work/音乐 教室" home="$work/孩子 的 data" journal="$work/journal"
export WINEPREFIX=$work/wine WINEDEBUG=-all SDL_AUDIO_DRIVER=dummy
# Else .NET ends here with an internal error.
export DOTNET_EnableWriteXorExecute=0

finish() {
    wineserver -k
    [ -z "$screen" ] || kill "$screen"
    rm -rf "$work"
}
trap finish EXIT

fail() {
    picture failed
    grep -v ALSA "$work/log" | tail -20
    echo "The folder for Windows: $1 See $pictures/failed.png."
    exit 1
}

windows_path() { echo "Z:${1//\//\\}"; }
picture() { ffmpeg -v error -y -f x11grab -video_size 1500x860 -i "$DISPLAY" -frames:v 1 "$pictures/$1.png"; }
coins() { sed -n 's/.*"Coins": \([0-9]*\).*/\1/p' "$home/service/service.json" | sort -n | tail -1; }

start() {
    : > "$journal"
    wine "$program/Desktop.exe" --data "$(windows_path "$home")" --journal "$(windows_path "$journal")" "$@" > "$work/log" 2>&1 &
    running=$!
}

# As the cross of the window does.
close() {
    wine taskkill /im Desktop.exe > /dev/null 2>&1
    for _ in {1..60}; do kill -0 $running 2> /dev/null || return 0; sleep 0.5; done
    fail "it did not close."
}

# tap X Y, in pixels of the device
tap() {
    local window X Y WIDTH HEIGHT
    window=$(xdotool search --onlyvisible --name 'Music Classroom' | tail -1)
    [ -n "$window" ] || return 0
    eval "$(xdotool getwindowgeometry --shell "$window")"
    local device=$((WIDTH > HEIGHT ? 1334 : 750))
    xdotool mousemove $((X + $1 * WIDTH / device)) $((Y + $2 * WIDTH / device)) mousedown 1 sleep 0.08 mouseup 1
}

# until_asked TEXT SECONDS WHAT [COMMAND...]: until the program has asked its service for something, doing the command meanwhile
until_asked() {
    local end=$((SECONDS + $2))
    until grep -q -- "$1" "$journal"; do
        [ $SECONDS -lt $end ] || fail "$3 did not come."
        "${@:4}"
        sleep 0.3
    done
}

ask_for_guest() {
    tap 245 935
    sleep 3
}

dotnet publish src/Desktop -r win-x64 --self-contained -o "$program" -v quiet || exit 1
rm -rf "$pictures"
mkdir -p "$pictures" "$home"
Xvfb -displayfd 3 -screen 0 1500x860x24 -nolisten tcp 3> "$work/display" 2> /dev/null &
screen=$!
for _ in {1..100}; do [ -s "$work/display" ] || sleep 0.2; done
export DISPLAY=:$(cat "$work/display")
WINEDLLOVERRIDES="mscoree,mshtml=" wineboot -i > /dev/null 2>&1

start
until_asked open_screen 90 "the start"
sleep 10
picture start
until_asked user/login 60 "the guest's account" ask_for_guest
sleep 3
picture menu
wine "$program/Desktop.exe" --data "$(windows_path "$home")" --seconds 5 2>&1 | grep -q "already running" || fail "a second copy took the same data."
close

start --game 62
until_asked play_score 180 "the game's result" tap 667 460
until_asked add_quillo_currency 30 "the coins"
sleep 3
picture result
won=$(coins)
close

start --lesson 8
until_asked 'GET.*film.mp4' 90 "the lesson"
sleep 9
picture film
until_asked '"material_id":"81"' 90 "the first practice"
sleep 3
picture practice
close

start
until_asked check_login 90 "the login"
sleep 5
picture again
close
[ "${won:-0}" -gt 0 ] && [ "$(coins)" = "$won" ] || fail "of ${won:-no} coins $(coins) are left."
echo "The folder for Windows works in Wine; its pictures are in $pictures."
