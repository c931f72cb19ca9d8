#!/usr/bin/env bash
# Tells what a change changes: plays all that the tests can play, and compares what is seen, heard and sent.
#   tools/before-after.sh record FOLDER [TYPE ...]     without types all games, tools and lessons; "tool" and "lesson" pick these
#   tools/before-after.sh compare BEFORE AFTER
# All plays take some ten minutes in two processes; JOBS=4 takes four. Moments are those of the play after the change.
# Films, sparks, single notes of the synthesiser and what lasts less than half a second are not compared. In tools and lessons a child
# touches one button after the other, so what needs dragging or an instrument is seen only at its start.
set -e
project=$(dirname "$0")/BeforeAfter program=$project/bin/Release/net10.0/BeforeAfter.dll
if [ "$1" != record ]; then
    [ -f "$program" ] || dotnet build "$project" -c Release -v quiet -clp:ErrorsOnly
    exec dotnet "$program" "$@"
fi
dotnet build "$project" -c Release -v quiet -clp:ErrorsOnly
dotnet "$project/../ContentBuild/bin/Release/net10.0/ContentBuild.dll"
mkdir "$2"
# Each process takes the next play that no other has begun.
for ((i = 0; i < ${JOBS:-2}; i++)); do dotnet "$program" "$@" & done
wait
