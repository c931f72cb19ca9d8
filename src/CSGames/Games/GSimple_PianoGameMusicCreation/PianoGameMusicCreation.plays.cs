using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

sealed class PianoGameMusicCreation : IGamePlays
{
    static readonly int[] melody = [60, 64, 67, 64, 67, 69, 71, 72, 65, 69, 67, 65, 64, 64, 62, 60];

    public IEnumerable<GamePlay> Plays =>
    [
        new(90, "finds a melody and hears it", child => Compose(child, false), "completed=0 getStar=3"),
        new(90, "begins anew after the first measure", child => Compose(child, true), "completed=0 getStar=3"),
    ];

    /// <summary>The places of a staff, without the closing bar and the beam.</summary>
    static string Written(Child child, string staff) =>
        string.Join(' ', child.Find(staff).getChildren().Select(place => place.Name).SkipLast(staff == "PitchNode" ? 1 : 2));

    static void Share(Child child)
    {
        APIRequest.httpTestResqFailUrl = "upload_material";
        child.Tap("Sheet/Save");
        string picture = Assert.Single(Directory.GetFiles(Platform.DataFolder + "/" + UserHelper.Instance.UID, "*.png"));
        child.Wait(1);
        Assert.False(child.Sees("ShareWXPanel"));
        // The service is back.
        APIRequest.httpTestResqFailUrl = "";
        child.Tap("Sheet/Save");
        child.Find("ShareWXPanel");
        child.Wait(0.5f);
        child.Pose("sharing");
        PanelManager.PopPanel();
        child.Wait(1);
        File.Delete(picture);
        child.Tap("Sheet/Save");
        Assert.Empty(Directory.GetFiles(Path.GetDirectoryName(picture), "*.png"));
    }

    /// <summary>Its theme and its accompaniment are not those of the next.</summary>
    static void ComeFromAnotherMelody(Child child, CSGames.PianoGameMusicCreation game)
    {
        AudioSource music = game.Get<AudioSource>();
        Image background = child.Find("Orchard").Get<Image>();
        Sprite orchard = background.Sprite;
        JsonNode own = JsonReading.Parse(game.jsonDataStr).At("game_group"), other = own.DeepClone();
        JsonNode material = other["game_data"][0]["material_data"][0];
        (material["endMusic"], material["theme"]) = ("", 1);
        material["bgImage"] = CSAdapter.CommParameterAdapter.LocalService + "/samples/GAnswer_BalanceGame/half.png";
        child.WaitUntil(() => music.Clip != null, "accompaniment");
        game.InitData(other);
        Assert.Null(music.Clip);
        child.WaitUntil(() => background.Sprite != orchard, "theme");
        game.InitData(own);
        Assert.Same(orchard, background.Sprite);
        child.WaitUntil(() => music.Clip != null, "accompaniment");
        game.BranchPlay();
    }

    static void Compose(Child child, bool beginsAnew)
    {
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        var game = piano.Object.GetInParents<CSGames.PianoGameMusicCreation>();
        int note = 0;
        if (beginsAnew) ComeFromAnotherMelody(child, game);
        Time.Scale = 8;
        void Fill()
        {
            // Keys pressed during the count do nothing.
            for (double end = Time.Now + 100; !child.Sees("Cover");)
            {
                Assert.True(Time.Now < end, "The measure is still not full.");
                int birds = game.Birds;
                child.Tap(piano.GetKeyForPitch(melody[note % melody.Length]).Object);
                child.Wait(0.6f);
                note += game.Birds - birds;
            }
        }
        child.Pose("empty");
        Assert.Equal("outline-2", child.Find("Beats/0/Note").Get<Image>().Sprite.Name);
        Fill();
        if (beginsAnew)
        {
            child.Tap("Cover/Again");
            note = 0;
            Fill();
        }
        child.Pose("measure");
        Assert.Equal("value-2", child.Find("Beats/0/Note").Get<Image>().Sprite.Name);
        while (child.Sees("Cover/Next"))
        {
            child.Tap("Cover/Next");
            Fill();
        }
        Time.Scale = 1;
        child.Tap("Cover/Finish");
        Assert.Equal("60 64 67 64 cutLine 67 69 71 72 0 cutLine", Written(child, "PitchNode"));
        Assert.Equal("65 69 67 65 64 cutLine 64 62 60 0 cutLine", Written(child, "PitchNode1"));
        if (!beginsAnew) Share(child);
        child.Tap("Sheet/Play");
        child.Wait(1);
        child.Pose("sheet");
        child.Tap("Sheet/Next");
    }
}
