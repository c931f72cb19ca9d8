using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class KnockDrumGame : IGamePlays
{
    const int LeadIn = 4, Questions = 3;
    /// <summary>In the march this note only holds on the one before it.</summary>
    const int Held = 8;

    public IEnumerable<GamePlay> Plays =>
    [
        new(17, "drums on every beat", child => Drum(child, 1), "completed=0 score=300 pass_cut=3"),
        new(17, "forgets every second beat of the tunes", child => Drum(child, 2), "completed=0 score=140 pass_cut=0"),
        new(17, "strikes twice for each beat", child => Drum(child, 1, 2), "completed=0 score=150 pass_cut=0"),
        new(17, "gets another material during the count", child =>
        {
            PianoWaterfall.StartAnew(child, 17);
            Assert.False(SceneObject.FindComponent<MusicPracticeManager>().runStatus);
            LittleGameBase.BranchPlay(17);
            Drum(child, 1);
        }, "completed=0 score=300 pass_cut=3"),
    ];

    static void Drum(Child child, int every, int strokes = 1)
    {
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        for (int question = 0; question < Questions; question++)
        {
            child.WaitUntil(() => engine.runStatus, "music");
            bool isByNote = question == Questions - 1;
            var track = engine.musicScoreRender.trackRenderArr[0];
            float[] places = isByNote ? track.beatWidthOffsetArr : track.tempoWidthOffsetArr;
            for (int beat = LeadIn; beat < (isByNote ? track.beatRenderLength : track.tempoRenderLength); beat += every)
            {
                if (isByNote && beat == Held) continue;
                // A little early or a little late, as it happens.
                child.WaitUntil(() => engine.currentX > places[beat] - beat % 2 * 8, "next beat");
                for (int i = 0; i < strokes; i++) child.Tap("TouchArea", 0.5f, 0.2f);
            }
            child.Find("DialogPanel/View/Right");
            child.Wait(0.5f);
            child.Tap("DialogPanel/View/Right");
        }
    }
}
