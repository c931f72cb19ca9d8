using System.Text.Json.Nodes;
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using Xunit;
using PlayMode = CSGames.MovePicturePlayGameLayer.PlayMode;

namespace Games;

sealed class MovePicture : IGamePlays
{
    const float Beat = 60f / 72;

    static readonly int[] ducks = [61, 63, 66, 68, 61];
    internal static readonly (int Pitch, int At)[] Steps = [(60, 4), (62, 5), (64, 6), (67, 8), (64, 9), (60, 10), (55, 12), (60, 14)];

    public IEnumerable<GamePlay> Plays =>
    [
        new(82, "plays each waiting card an octave higher on a piano", FollowByEar, "completed=0 score=50 getStar=3", "黑键小卡片"),
        new(82, "plays high notes on a piano where the keys light up", FollowLitKeys, "completed=0 score=30 getStar=3", "黑键小卡片"),
        new(82, "takes the keys of the screen before the first card", TakeKeysFirst, "completed=0 score=50 getStar=3", "黑键小卡片"),
        new(82, "plays wrong notes until the cards give up", PlayWrong, "completed=0 score=0 getStar=1", "黑键小卡片"),
        new(82, "watches the piece's film and then plays it", WatchAndFollow, "completed=0 score=80 getStar=3", "看示范弹卡片"),
        new(84, "watches, follows on the screen and plays the whole piece", TakeTheShortWay, "completed=0 score=80 getStar=3",
            Undisturbed: "The piano is changed while a tip is spoken."),
        new(84, "follows badly, practises slowly and plays half of it", TakeTheLongWay, "completed=0 score=40 getStar=2"),
        new(84, "plays high notes in time on a piano where the keys light up", PlayLitKeys, "completed=0 score=30 getStar=3"),
        new(84, "plays the lower octave of a high note a little early", PlayOctaves, "completed=0 score=30 getStar=3"),
    ];

    static MovePicturePlayGameLayer LayerOf(Child child) =>
        child.Find("Game").GetInChildren<MovePicturePlayGameLayer>(true);

    static void Tap(Child child, int pitch) => child.Tap(child.Find("Keyboard").Get<KeyboardManager>().GetKeyForPitch(pitch).Object);

    /// <summary>The second time while the strip goes on, which does not spoil the next card.</summary>
    static void TapAgain(Child child, int pitch)
    {
        Tap(child, pitch);
        child.Wait(0.3f);
        Tap(child, pitch);
    }

    static void Strike(Child child, int pitch)
    {
        child.SoundNote(AudioProcess.getFreNew(pitch));
        child.Wait(0.45f);
    }

    static void Follow(Child child, IEnumerable<int> pitches, Action<Child, int> play)
    {
        MovePicturePlayGameLayer layer = LayerOf(child);
        foreach (int pitch in pitches)
        {
            child.WaitUntil(() => layer.isCollision, "waiting card");
            child.Wait(0.5f);
            Assert.False(layer.GetRunStatus());
            if (pitch % 12 is 3 or 7) child.Pose("waiting");
            play(child, pitch);
            child.WaitUntil(() => !layer.isCollision, "next card", 11);
        }
    }

    internal static void PlayInTime(Child child, IEnumerable<(int Pitch, int At)> notes, bool onPiano, float early = 0.03f)
    {
        MovePicturePlayGameLayer layer = LayerOf(child);
        foreach ((int pitch, int at) in notes)
        {
            child.WaitUntil(() => layer.GetRunStatus() && layer.curPlayTime >= at * Beat - early, "card at the cursor", 30);
            if (onPiano) Strike(child, pitch);
            else Tap(child, pitch);
            if (at == 8) child.Pose("in time");
        }
    }

    static void WatchAndFollow(Child child)
    {
        MovePicturePlayGameLayer layer = LayerOf(child);
        child.WaitUntil(() => layer.playMode == PlayMode.playDemonstration && layer.score == 30, "demonstration");
        Assert.True(child.Sees("Film"));
        child.Pose("demonstration");
        child.WaitUntil(() => layer.playMode == PlayMode.playFollow, "the child's turn");
        Follow(child, Steps.Select(note => note.Pitch), Strike);
    }

    /// <summary>Each key is held until the next, and nobody complains of it.</summary>
    static void FollowByEar(Child child)
    {
        Follow(child, ducks.Select(pitch => pitch + 12), (_, pitch) =>
        {
            Assert.False(StgComm.AudioManager.Instance.isPlaying);
            RealPiano.Device.Microphone = null;
            child.Strike(pitch);
        });
        child.Hush();
    }

    static void TakeKeysFirst(Child child)
    {
        child.Tap("Cover/Bar/Keys");
        Follow(child, ducks, Tap);
    }

    static void FollowLitKeys(Child child)
    {
        BeginHighNotes(82);
        Follow(child, [62, 64, 65], Strike);
    }

    static void PlayLitKeys(Child child)
    {
        BeginHighNotes(84, Fair.FairKeys.Parts(6));
        PlayInTime(child, [(62, 4), (64, 5), (65, 6)], true);
    }

    static void PlayOctaves(Child child)
    {
        BeginHighNotes(84, Fair.FairKeys.Parts(6), "d' d e'");
        PlayInTime(child, [(74, 4), (62, 5), (76, 6)], true, early: 0.2f);
    }

    static void BeginHighNotes(int type, Action<JsonNode> change = null, string notes = "d' e' f'")
    {
        CSGames.LittleGameBase game = CSGames.LittleGameBase.GetCurrGame(type);
        JsonNode material = JsonNode.Parse(game.jsonDataStr)["game_group"], entry = material["game_data"][0]["material_data"][0];
        entry["bgt"] = OtherScore.Fetched($$"""@Stave{} @M{\time 4/4 \tempo 72 \key C}, `1 `,o; `4 4 2 `,{{notes}};""");
        change?.Invoke(entry);
        game.InitData(material);
        game.BranchPlay();
    }

    static void PlayWrong(Child child) => Follow(child, ducks.Select(pitch => pitch + 3), Strike);

    static MovePicturePlayGameLayer Watch(Child child)
    {
        MovePicturePlayGameLayer layer = LayerOf(child);
        Assert.Equal(PlayMode.playVideo, layer.playMode);
        child.Wait(1.5f);
        child.Pose("film");
        child.WaitUntil(() => layer.playMode == PlayMode.playDemonstration && layer.score == 30, "demonstration");
        child.Pose("demonstration");
        child.WaitUntil(() => layer.playMode == PlayMode.playFollow && layer.GetRunStatus(), "part to follow");
        return layer;
    }

    static void TakeTheShortWay(Child child)
    {
        MovePicturePlayGameLayer layer = Watch(child);
        foreach (string piano in new[] { "无钢琴", "有钢琴", "无钢琴" })
        {
            child.Tap("PianoToggle");
            Assert.Equal(piano, child.Read("PianoToggle/Label"));
            child.Wait(0.5f);
        }
        Follow(child, Steps.Select(note => note.Pitch), TapAgain);
        Assert.Equal(80, layer.score);
        child.WaitUntil(() => layer.playMode != PlayMode.playFollow, "next part");
        Assert.Equal(PlayMode.playSegment, layer.playMode);
        PlayInTime(child, Steps, false);
    }

    static void TakeTheLongWay(Child child)
    {
        MovePicturePlayGameLayer layer = Watch(child);
        Follow(child, Steps.Select((note, i) => note.Pitch + (i < 5 ? 0 : 2)), Strike);
        child.WaitUntil(() => layer.playMode == PlayMode.playSlow, "slow part");
        Assert.Equal(0.75f, layer.speedValue);
        PlayInTime(child, Steps[..3], true);
        Assert.Equal(30, layer.score);
        child.WaitUntil(() => layer.playMode == PlayMode.playWhole, "whole piece", 40);
        PlayInTime(child, Steps.Select((note, i) => (note.Pitch + (i < 4 ? 0 : 2), note.At)), true);
    }
}
