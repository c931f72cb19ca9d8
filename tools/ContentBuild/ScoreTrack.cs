/*
 * Plays a score file through the program's own synthesiser into one channel of samples. Play gives
 * each track its own channel, then alternates between rendering up to the time of a note event and
 * applying that event. The local function Until does the rendering and keeps the position in at,
 * which only moves forward, so events have to be taken in order of time.
 */
using MusicEngine.Scores;
using MusicEngine.Synth;

namespace ContentBuild;

/// <summary>A score played into samples: backing tracks for the scores that come with the program.</summary>
static class ScoreTrack
{
    const int Block = 256;

    /// <param name="end">When its last measure is over, in seconds; what rings on follows.</param>
    public static float[] Play(string file, string soundFont, out double end)
    {
        var score = new PlayedScore(ScoreFile.Read(file));
        end = score.Seconds;
        var instruments = MusicEngine.Synth.Instruments.Load(soundFont);
        var tracks = score.Document.Tracks;
        var synthesiser = new Synthesiser(instruments, tracks.Count + 3);
        for (int i = 0; i < tracks.Count; i++)
        {
            var (bank, program) = instruments.Find(tracks[i].Bank, tracks[i].Program);
            synthesiser.SetPreset(i, bank, program);
            synthesiser.SetVolume(i, tracks[i].Volume);
        }

        // One second more than the score lasts, for notes that ring on.
        float[] left = new float[(int)((score.Seconds + 1) * SoundRecipe.Rate)], right = new float[left.Length];
        int at = 0;
        // The metronome's clicks don't belong in a backing track.
        foreach (var note in ScoreEvents.Of(score).Where(e => e.Kind != NoteEventKind.Click))
        {
            Until((int)(note.Time * SoundRecipe.Rate));
            if (note.Kind == NoteEventKind.On)
                synthesiser.NoteOn(note.Channel, note.Key, note.Velocity);
            else
                synthesiser.NoteOff(note.Channel, note.Key);
        }
        Until(left.Length);
        return [.. left.Zip(right, (l, r) => (l + r) / 2)];

        // Renders in blocks of at most 256, with a shorter last one so that a note falls on its
        // own sample: from 0 to 600 it takes 256, 256 and 88. A time already passed renders
        // nothing.
        void Until(int to)
        {
            to = Math.Min(to, left.Length);
            while (at < to)
            {
                int count = Math.Min(Block, to - at);
                synthesiser.Mix(left.AsSpan(at, count), right.AsSpan(at, count));
                at += count;
            }
        }
    }
}
