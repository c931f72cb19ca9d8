#!/usr/bin/env bash
# Publishes the folder for Windows and uses it in Wine as a newcomer does: signs in as a guest, plays a game for coins, sees a lesson's
# film into its first practice, finds the coins again and records a film. Leaves pictures in out/windows. Exit code 2 when something
# needed is missing.
cd "$(dirname "$0")/.."
[ "$(uname -m)" = x86_64 ] || { echo "Wine runs nothing on this processor: the folder for Windows was not tried."; exit 2; }
for tool in wine Xvfb xdotool npm ffmpeg sqlite3; do
    command -v $tool > /dev/null || { echo "Without $tool the folder for Windows was not tried."; exit 2; }
done
work=$(mktemp -d) pictures=out/windows
program="$work/音乐 教室" name="Music Classroom.exe" home="$work/孩子 的 data" journal="$work/journal"
export WINEPREFIX=$work/wine WINEDEBUG=-all SDL_AUDIO_DRIVER=dummy
# Else .NET ends here with an internal error.
export DOTNET_EnableWriteXorExecute=0
# Wine reads the names of files by it; a bare machine has none.
export LC_ALL=C.UTF-8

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
coins() { sqlite3 "file:$home/service/service.db?immutable=1" "SELECT max(json_extract(Json, '\$.Coins')) FROM Accounts"; }

start() {
    : > "$journal"
    wine "$program/$name" --data "$(windows_path "$home")" --journal "$(windows_path "$journal")" "$@" > "$work/log" 2>&1 &
    running=$!
}

# As the cross of the window does.
close() {
    wine taskkill /im "$name" > /dev/null 2>&1
    for _ in {1..60}; do kill -0 $running 2> /dev/null || return 0; sleep 0.5; done
    fail "it did not close."
}

# tap X Y, in pixels of the device
tap() {
    local window X Y WIDTH HEIGHT
    window=$(xdotool search --onlyvisible --name 'Music Classroom' | tail -1)
    [ -n "$window" ] || return 0
    eval "$(xdotool getwindowgeometry --shell "$window" 2> /dev/null)"
    [ -n "$WIDTH" ] || return 0
    local device=$((WIDTH > HEIGHT ? 1334 : 750))
    xdotool mousemove $((X + $1 * WIDTH / device)) $((Y + $2 * WIDTH / device)) mousedown 1 sleep 0.08 mouseup 1
}

asked() { grep -q -- "$1" "$journal"; }
has_file() { find "$work" -name "$1" | grep -q .; }

# await SECONDS WHAT TEST ARGUMENT [COMMAND...]: until the test says yes, doing the command meanwhile
await() {
    local end=$((SECONDS + $1))
    until "$3" "$4"; do
        [ $SECONDS -lt $end ] || fail "$2 did not come."
        "${@:5}"
        sleep 0.3
    done
}

ask_for_guest() {
    tap 245 935
    sleep 3
}

dotnet publish src/Desktop -r win-x64 --self-contained -o "$program" -v quiet || exit 1
echo "The folder for Windows is published."
rm -rf "$pictures"
mkdir -p "$pictures" "$home"
# Wine has it, a new Windows has not.
if grep -rliaE --include='*.dll' --include='*.exe' '(vcruntime|msvcp)[0-9_]+\.dll' "$program"; then
    echo "The folder for Windows: these files need a runtime library that Windows does not bring."
    exit 1
fi
for library in keralua microsoft.netcore.app.runtime.win-x64 skiasharp.nativeassets.win32; do
    [ -n "$(find "$program/program/licences/$library" -iname '*licen*')" ] || { echo "The folder for Windows has no licence of $library."; exit 1; }
done
Xvfb -displayfd 3 -screen 0 1500x860x24 -nolisten tcp 3> "$work/display" 2> /dev/null &
screen=$!
for _ in {1..100}; do [ -s "$work/display" ] || sleep 0.2; done
export DISPLAY=:$(cat "$work/display")
# Older Wine keeps albums in the home folder of whoever starts it.
export HOME=$work/user
mkdir "$HOME"
WINEDLLOVERRIDES="mscoree,mshtml=" wineboot -i > /dev/null 2>&1

start
await 90 "the start" asked open_screen
sleep 10
picture start
await 60 "the guest's account" asked user/login ask_for_guest
sleep 3
picture menu
wine "$program/$name" --data "$(windows_path "$home")" --seconds 5 2>&1 | grep -q "already running" || fail "a second copy took the same data."
close

start --game 62
await 180 "the game's result" asked play_score tap 667 460
await 30 "the coins" asked add_quillo_currency
sleep 3
picture result
won=$(coins)
close

start --lesson 8
await 90 "the lesson" asked 'GET.*film.mp4'
sleep 9
picture film
await 90 "the first practice" asked '"material_id":"81"'
sleep 3
picture practice
close

start
await 90 "the login" asked check_login
sleep 5
picture again
close

# It asks what to record; the lower left button ends the film.
start --scene ReplayKitDemo
await 90 "the recording" has_file '*.mp4.pictures' tap 808 502
sleep 6
tap 667 680
await 60 "the film" has_file '*录屏*.mp4'
picture recorded
close

[ "${won:-0}" -gt 0 ] && [ "$(coins)" = "$won" ] || fail "of ${won:-no} coins $(coins) are left."
echo "The folder for Windows works in Wine; its pictures are in $pictures."
