/*
 * Measures how often events are accepted while a backing track or a song also reaches the
 * microphone, with right playing, wrong notes and nobody playing. Echo hands Row the trials made
 * by Sung and Accompanied, which build the played track, the child's own sound and the expected
 * events side by side from one Random. Heard mixes the two sounds as the room carries them, and
 * Room.Judge gets the mix together with the track as it was before the room. The instrument banks
 * are fields that Measure must have loaded before a trial runs.
 */
using MusicEngine.Analysis;
using Tests.Music;

namespace Bench;

// A backing track with the melody, a bass and claps on the same beats as the child's notes: the hardest case.
sealed partial class WrongAndRightFigures
{
    enum Playing { Right, Wrong, Nothing }

    void Echo()
    {
        // In the rows of right playing a high share is good. With nobody playing or with wrong
        // notes, an accepted event is a false one and the share must stay low.
        foreach (Recognition recognition in (Recognition[])[Recognition.Struck, Recognition.Beat])
        {
            string what = recognition == Recognition.Beat ? "claps" : "notes";
            Row($"right {what} to a backing track in headphones", "at least 98 / 95", 16, Accompanied(recognition, 0, Playing.Right));
            Row("  from a loudspeaker as loud as the child", "at least 95 / 92", 16, Accompanied(recognition, 1, Playing.Right));
            Row("  nobody playing", "at most 5 / 10", 16, Accompanied(recognition, 1, Playing.Nothing));
            Row("  nobody playing, the loudspeaker's clock 30 ppm slower", "at most 5 / 10", 16,
                Accompanied(recognition, 1, Playing.Nothing, slower: 30e-6));
            Row("  nobody playing, the loudspeaker's clock 30 ppm faster", "at most 5 / 10", 16,
                Accompanied(recognition, 1, Playing.Nothing, slower: -30e-6));
            // Accompanied plays the same claps for Wrong as for Right, so such a row would tell
            // nothing about claps.
            if (recognition != Recognition.Beat) Row("  wrong notes", "at most 5 / 10", 16, Accompanied(recognition, 1, Playing.Wrong));
        }
        Row("right claps to a song without any clicks before it", "at least 95 / 92", 16, Sung(Playing.Right));
        Row("  nobody playing", "at most 8 / 12", 16, Sung(Playing.Nothing));
    }

    /// <summary>A voice alone, from the loudspeaker: steady tones tell least of how that sounds in the room.</summary>
    Func<Room, Random, IEnumerable<double>> Sung(Playing playing) => (room, random) =>
    {
        const int Clap = 39, Notes = 12;
        const double Beat = 0.625;
        int[] scale = [60, 62, 64, 65, 67, 69, 71, 72];
        // Three beats more than there are notes: the last note starts at 7.5 s of 9.375 s, which
        // leaves room for its tone of about 0.56 s.
        float[] song = new float[(int)((Notes + 3) * Beat * Rate)], child = new float[song.Length];
        List<ExpectedEvent> events = [];
        for (int note = 0, place = 2; note < Notes; note++)
        {
            double at = (note + 1) * Beat;
            // Each tone comes twice.
            if (note % 2 == 0) place = Math.Clamp(place + random.Next(-3, 4), 0, scale.Length - 1);
            float[] tone = MadeSounds.Note(Instrument.Voice, Room.Hertz(scale[place]), 0.9 * Beat, random.Next(100)).Samples;
            for (int i = 0; i < tone.Length; i++) song[(int)(at * Rate) + i] = 0.4f * tone[i];
            events.Add(new() { Time = at, Duration = (float)Beat });
            // The event is already in the list, so it is judged although nobody claps.
            if (playing == Playing.Nothing) continue;
            (double when, double strength) = (at + 0.08 * random.NextDouble() - 0.02, 0.7 + 0.5 * random.NextDouble());
            claps.Play(child, when, Clap + random.NextDouble() * 0.9 - 0.45, strength, 0.3);
        }
        return Room.Judge(Heard(room, child, song, 1, 0, random), Recognition.Beat, events, song);
    };

    Func<Room, Random, IEnumerable<double>> Accompanied(Recognition recognition, float loudspeaker, Playing playing,
        double slower = 0) => (room, random) =>
    {
        const int Clap = 39, Countdown = 6, Intro = Countdown + 4, Notes = 24;
        const double Beat = 0.5;
        int[] scale = [60, 62, 64, 65, 67, 69, 71, 72];
        float[] backing = new float[(int)((Intro + Notes + 3) * Beat * Rate)], child = new float[backing.Length];
        List<ExpectedEvent> events = [];
        // Beats 6 to 9 are claps alone, from 3.25 s on, and expect nothing of the child. The 24
        // expected notes follow from 5.25 s.
        for (int beat = Countdown, place = 2; beat < Intro + Notes; beat++)
        {
            double at = (beat + 0.5) * Beat;
            place = Math.Clamp(place + random.Next(-2, 3), 0, scale.Length - 1);
            if (beat < Intro || beat % 2 == 1) claps.Play(backing, at, Clap, 0.5, 0.3);
            if (beat < Intro) continue;
            piano.Play(backing, at, scale[place], 0.8, Beat);
            if (beat % 2 == 0) piano.Play(backing, at, scale[place] - 12, 0.5, 2 * Beat);
            events.Add(new() { Time = at, Duration = (float)Beat, Tones = [Room.Hertz(scale[place])] });

            (double when, double strength) = (at + 0.08 * random.NextDouble() - 0.02, 0.7 + 0.5 * random.NextDouble());
            if (playing == Playing.Nothing) continue;
            if (recognition == Recognition.Beat) claps.Play(child, when, Clap + random.NextDouble() * 0.9 - 0.45, strength, 0.3);
            else
                guitar.Play(child, when, scale[place] + (playing == Playing.Wrong ? 1 : 0) + random.NextDouble() * 0.1 - 0.05,
                    strength, Beat);
        }
        return Room.Judge(Heard(room, child, backing, loudspeaker, slower, random), recognition, events, backing);
    };

    /// <summary>The child and, some time after it was played, the loudspeaker.</summary>
    static float[] Heard(Room room, float[] child, float[] played, float loudspeaker, double slower, Random random)
    {
        // Each goes through the room by itself, so that loudness, delay and drift touch the
        // loudspeaker's part only.
        float[] heard = room.Carry(child, random), echo = room.Carry(played, random);
        int delay = (int)((0.02 + 0.03 * random.NextDouble()) * Rate);
        if (slower != 0) echo = Slowed(echo, slower);
        // A loudspeaker of 0 adds nothing, which is how headphones are made here. The delay is 20
        // to 50 ms.
        for (int i = delay; i < heard.Length; i++) heard[i] += loudspeaker * echo[i - delay];
        return heard;
    }

    /// <summary>The sound of a device whose clock runs slower by this share.</summary>
    static float[] Slowed(float[] sound, double share)
    {
        float[] slowed = new float[sound.Length];
        // With a share of 30e-6, sample 100000 is read at 99997, so the sound falls behind more
        // and more: by about 0.56 ms after 18.5 s. A negative share runs ahead instead.
        for (int i = 0; i + 1 < sound.Length; i++) slowed[i] = Resampling.At(sound, i * (1 - share));
        return slowed;
    }
}
