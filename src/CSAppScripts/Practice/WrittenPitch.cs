using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>Guitars and basses are written an octave above their sound. Who sings, blows or presses what a staff shows is right.</summary>
public static class WrittenPitch
{
    const int Octave = 12;

    /// <summary>Asks for what the staff shows, whatever the score's own instrument makes of it: as of one without strings.</summary>
    /// <param name="namesThings">A pitch names a bell or a picture and is not read, so it stays as it is.</param>
    public static void Take(TrackRender[] score, bool namesThings = false)
    {
        int higher = namesThings ? 0 : Octave;
        foreach (ref TrackRender track in score.AsSpan())
        {
            if (!track.IsWrittenHigher) continue;
            (track.tuneArr, track._adKey) = (new byte[track.tuneArr.Length], 0);
            foreach (ref BeatRender beat in track.beatRenderArr.AsSpan())
                for (int i = 0; i < beat.pitchArr?.Length; i++) beat.soundArr[2 * i + 1] = beat.pitchArr[i] += higher;
        }
    }
}
