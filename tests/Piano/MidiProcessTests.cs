/*
 * Checks how a rendered score becomes timed note events (MidiAnalysis) and how MidiProcess plays
 * them on a thread of its own. The scores come from FingeringTests; the player is given a clock
 * that only the test moves and an output that collects the notes.
 */
using System.Collections.Concurrent;
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;
using Xunit;
using static Tests.Piano.FingeringTests;

namespace Tests.Piano;

[Collection("stage")]
public class MidiProcessTests
{
    static string Told(MidiEvent note) => (note.type == MidiEvent.On ? "+" : "-") + note.key;

    [Fact]
    public void A_slide_passes_the_frets_between_and_leaves_the_score_as_it_was()
    {
        TrackRender guitar = Track("60 64", 24);
        guitar.beatRenderArr[0].noteRenderArr[0].slide = guitar.beatRenderArr[1].noteRenderArr[0].slide = 1;
        // The second run would differ if the first had written its passing notes into the score.
        for (int run = 0; run < 2; run++)
        {
            MidiEvent[] notes = [.. MidiAnalysis.analysis(Score(guitar)).OrderBy(pair => pair.Key).SelectMany(pair => pair.Value.chain)];
            // The three keys between 60 and 64 come 5 ms apart just before the second beat at 500,
            // softer than the notes around them.
            Assert.Equal("0+60 485+61 490-61 490+62 495-62 495+63 500-60 500-63 500+64 2000-64",
                string.Join(' ', notes.Select(n => n.times + Told(n))));
            Assert.Equal([100, 70, 70, 70, 90], notes.Where(n => n.type == MidiEvent.On).Select(n => n.dynamic));
        }
    }

    [Fact]
    public void A_range_plays_pauses_without_a_hanging_note_and_goes_on()
    {
        using StageFixture stage = new();
        Platform.PackagedFolder = App.AppRun.Content;
        using BlockingCollection<string> heard = [];
        long now = 0;
        MidiProcess midi = new("/MIDI/default.sf2") { Clock = () => Interlocked.Read(ref now), Output = note => heard.Add(Told(note)) };
        // Notes arrive from the player's thread, so each is waited for; one that never comes is
        // shown as "nothing" and does not hang the test.
        void Expect(params string[] notes) =>
            Assert.Equal(notes, Array.ConvertAll(notes, _ => heard.TryTake(out string note, 20_000) ? note : "nothing"));

        midi.setMusicRenderData(Score(Track("60 62 64 65 67", 40)));
        // Five beats last 2.5 s, so a start at 9000 ms lies beyond the end and the player stays
        // idle.
        midi.start(9000, -1);
        Assert.Equal(MidiProcess.Idle, midi.currentStatus);
        midi.startBeatRange(0, 1, 3);
        Expect("-60", "+62");
        midi.stop();
        Expect("-62");
        midi.start(0, -1);
        Expect("-62", "+64");
        // Moves the clock past the end of the range: 65, its last beat, is struck and let go, and
        // 67 is never heard.
        Interlocked.Add(ref now, 5000);
        Expect("-64", "+65", "-65");
        midi.destory();
        Assert.True(midi.thread.Join(20_000));
        Assert.Empty(heard);
    }
}
