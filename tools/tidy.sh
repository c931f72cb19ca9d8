#!/usr/bin/env bash
# Lays the code out and removes unused using lines. With --verify-no-changes it only says what it would do. Needs a built solution.
cd "$(dirname "$0")/.."
dotnet format whitespace . --folder --exclude '**/obj' '**/bin' "$@" || result=1
dotnet format style classroom.slnx --diagnostics IDE0005 --no-restore "$@" || result=1
exit "${result:-0}"
