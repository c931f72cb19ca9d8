# Sourced by ./run, ./test and CI: finds or installs what the program needs beside the .NET SDK.
command -v dotnet >/dev/null || { echo "Please install the .NET 10 SDK first (package dotnet-sdk-10.0)."; exit 1; }
export DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1

missing=()
command -v ffmpeg >/dev/null || missing+=(ffmpeg)
# Other systems bring OpenGL with their desktop.
if command -v apt-get >/dev/null; then
    ls /usr/lib/*/libGL.so.1 >/dev/null 2>&1 || missing+=(libgl1)
    ls /usr/lib/*/libEGL.so.1 >/dev/null 2>&1 || missing+=(libegl1)
    # What a window on an X server needs beside the libraries that those bring.
    for library in Xext Xcursor Xi Xfixes Xrandr Xss Xtst; do
        ls /usr/lib/*/lib$library.so.* >/dev/null 2>&1 || needs_x=1
    done
    [ -z "${needs_x:-}" ] || missing+=(libxext6 libxcursor1 libxi6 libxfixes3 libxrandr2 libxss1 libxtst6)
    ls /usr/lib/*/dri/*_dri.so >/dev/null 2>&1 || missing+=(libgl1-mesa-dri)
    # One test starts a database of its own; this package brings no system service.
    [ -z "${for_tests:-}" ] || [ -x /usr/sbin/mariadbd ] || missing+=(mariadb-server-core)
    # The code generators' output is compiled and run.
    if [ -n "${for_tests:-}" ]; then
        command -v g++ >/dev/null && command -v gcc >/dev/null || missing+=(g++)
        command -v javac >/dev/null || missing+=(default-jdk-headless)
        command -v Xvfb >/dev/null || missing+=(xvfb)
        command -v node >/dev/null || missing+=(nodejs)
        # Without these two the tests of Bluetooth and of web pages in the window would be skipped.
        command -v dbus-daemon >/dev/null || missing+=(dbus-daemon)
        # Of apt's systems only Debian packs a browser that a test can start.
        command -v chromium >/dev/null || ! grep -q '^ID=debian' /etc/os-release || missing+=(chromium)
    fi
    # What tools/try-windows.sh needs beside them.
    if [ -n "${for_windows:-}" ]; then
        command -v wine >/dev/null || missing+=(wine wine64)
        command -v xdotool >/dev/null || missing+=(xdotool)
        command -v npm >/dev/null || missing+=(npm)
        command -v sqlite3 >/dev/null || missing+=(sqlite3)
    fi
fi
if [ ${#missing[@]} -gt 0 ]; then
    if [ "$(id -u)" = 0 ] && command -v apt-get >/dev/null; then
        echo "Installing ${missing[*]} ..."
        patience=$((SECONDS + 600))
        # A new machine may be updating itself, and holds the locks for some minutes.
        get() {
            local answer
            until answer=$(LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get "$@" 2>&1); do
                [[ $answer == *"Could not get lock"* && $SECONDS -lt $patience ]] || return 1
                sleep 3
            done
        }
        install="install -y --no-install-recommends"
        # A package that this system does not have keeps nobody from the others.
        { get update && get $install "${missing[@]}"; } || for package in "${missing[@]}"; do
            get $install "$package" || echo "Could not install $package; what needs it will be missing."
        done
    else
        echo "For pictures, video and recording, please install: ${missing[*]}"
    fi
fi
