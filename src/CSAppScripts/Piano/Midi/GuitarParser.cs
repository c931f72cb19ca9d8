using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>Strums, slides, hammer-ons, dead notes and harmonics; the last two sound on tracks behind those of the score.</summary>
public sealed class GuitarParser(int tracknum, int totalTime, TrackRender track) : QuorbleParser(tracknum, totalTime, track)
{
    /// <summary>Strokes from this number on are quick; the lower ones take the whole beat.</summary>
    const int QuickStroke = 17;
    // Milliseconds
    const int QuickStrum = 72, StaccatoStrum = 48, PassingNote = 5, Harmonic = 500;

    /// <summary>A copy, since slides and hammer-ons soften the note that they lead to.</summary>
    readonly int[][] dynamics = Array.ConvertAll(track.beatRenderArr ?? [], beat => (int[])[.. beat.dynamicArr ?? []]);

    protected override int Ringing => 1000;

    NoteRender[] NotesOf(int beat) => beat < trackRender.beatRenderLength ? trackRender.beatRenderArr[beat].noteRenderArr ?? [] : [];
    void On(int channel, int pitch, int dynamic, int time) => SendMidiOn(channel, pitch, dynamic, time, false, 0);

    protected override void handleBeatRenderOff(int beatRenderIndex, int times)
    {
        foreach (int pitch in PitchesOf(beatRenderIndex)) SendMidiOff(Channel, pitch, times, 0);
    }

    protected override void handleBeatRenderOn(int beatRenderIndex, int currentTimes, int nextTimes)
    {
        BeatRender beat = trackRender.beatRenderArr[beatRenderIndex];
        int count = PitchesOf(beatRenderIndex).Length;
        if (count == 0) return;
        if (beat.upStroke is > 0 and < QuickStroke || beat.downStroke is > 0 and < QuickStroke)
            Strum(beatRenderIndex, currentTimes, (int)beat.beatTime * 1000);
        else if (beat.upStroke >= QuickStroke) StrumUp(beatRenderIndex, currentTimes);
        else if (beat.downStroke >= QuickStroke) Strum(beatRenderIndex, currentTimes, QuickStrum);
        else if (NotesOf(beatRenderIndex).Length == 0) Strum(beatRenderIndex, currentTimes, 0);
        else for (int note = 0; note < count; note++) Pluck(beatRenderIndex, note, currentTimes, nextTimes);
    }

    void Strum(int beat, int time, int length)
    {
        int[] pitches = PitchesOf(beat);
        for (int i = 0; i < pitches.Length; i++) On(Channel, pitches[i], Loudness(dynamics[beat][i]), time + i * (length / pitches.Length));
    }

    void StrumUp(int beat, int time)
    {
        if (NotesOf(beat).Any(note => note.isTied == 0 && note.isStaccato != 0))
        {
            Strum(beat, time, StaccatoStrum);
            handleBeatRenderOff(beat, time + StaccatoStrum);
        }
        else if (NotesOf(beat).All(note => note.isTied == 0)) Strum(beat, time, QuickStrum);
    }

    void Pluck(int beat, int place, int time, int nextTime)
    {
        NoteRender note = NotesOf(beat)[place];
        if (note.isTied != 0) return;
        int pitch = PitchesOf(beat)[place], dynamic = Loudness(dynamics[beat][place]);
        NoteRender[] following = NotesOf(beat + 1);
        int target = Array.FindIndex(following, other => other.index == note.index);
        if (note.slide == 1 && following.Length > 0)
        {
            if (target >= 0) Slide(pitch, PitchesOf(beat + 1)[target], (int)(dynamic * 0.7), nextTime);
            Soften(beat + 1, Math.Max(0, target));
        }
        if (note.isHammerOnOrPullOff == 1 && target >= 0 && note.fret < following[target].fret) Soften(beat + 1, target);

        if (note.isDead == 1) On(trackNum + 1, pitch, dynamic / 2, time);
        else if (note.harmonic == 0) On(Channel, pitch, dynamic, time);
        else
        {
            On(trackNum + 2, pitch, dynamic, time);
            SendMidiOff(trackNum + 2, pitch, time + Harmonic, 0);
        }
    }

    void Slide(int from, int to, int dynamic, int arrival)
    {
        for (int pitch = from + 1; pitch < to; pitch++)
        {
            int time = arrival - PassingNote * (to - pitch);
            On(Channel, pitch, dynamic, time);
            SendMidiOff(Channel, pitch, time + PassingNote, 0);
        }
    }

    void Soften(int beat, int place) => dynamics[beat][place] = (int)(Loudness(dynamics[beat][place]) * 0.9);
}
