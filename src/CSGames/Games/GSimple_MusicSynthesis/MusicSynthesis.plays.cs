using StageEngine;
using Xunit;

namespace Games;

sealed class MusicSynthesis : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(100, "lets three animals play", child => Fill(child, "Bear", "Cat", "Frog"), "completed=0 getStar=3"),
        new(100, "sends the bear home again", child => ChangeMind(child, "Bear"), "completed=0 getStar=3"),
        new(23, "puts three instruments together", child => Fill(child, "Drum", "Guitar", "Violin"), "completed=0 getStar=3", "星空乐队"),
        new(23, "lets a performer of pictures dance", TurnPictures, "completed=0 getStar=3", "画片乐队"),
        new(23, "takes the drum off again", child => ChangeMind(child, "Drum"), "completed=0 getStar=3", "星空乐队"),
        new(72, "rings three bells", child => Fill(child, "Do", "Mi", "So"), "completed=0"),
        new(72, "takes a bell off again", child => ChangeMind(child, "Do"), "completed=0"),
    ];

    static void Fill(Child child, params string[] players)
    {
        string[] places = ["Stage3", "Stage2", "Stage1"];
        for (int i = 0; i < players.Length; i++)
        {
            child.Carry("Content/" + players[i], places[i]);
            // Longer than the way home.
            child.Wait(0.7f);
            Assert.Equal(1, child.Find($"{places[i]}/{players[i]}").Get<AudioSource>().Volume);
        }
        child.Pose("stage");
        string result = SceneObject.FindComponent<CSGames.MusicSynthesisController>().GetJson();
        Assert.All(players, player => Assert.Contains($$"""{"type":"{{player}}","count":1}""", result));
        LetTimePass(child);
    }

    static void TurnPictures(Child child)
    {
        child.Carry("Content/Drum", "Stage3");
        Image dancing = child.Find("Stage3/Drum/Body/Picture").Get<Image>(), waiting = child.Find("Guitar/Body/Picture").Get<Image>();
        child.Wait(1);
        (Sprite step, Sprite still) = (dancing.Sprite, waiting.Sprite);
        child.WaitUntil(() => dancing.Sprite != step, "next picture");
        Assert.Same(still, waiting.Sprite);
        child.Pose("stage");
        child.Tap("Stage3", 0.05f, 0.1f);
        child.Find("Content/Drum");
        LetTimePass(child);
    }

    static void ChangeMind(Child child, string player)
    {
        SceneObject waiting = child.Find("Content/" + player);
        child.Drag(waiting, Child.PlaceOf(waiting) + new Vector2(260, 20));
        Assert.True(child.Sees("Content/" + player), "A push sideways lifts nobody.");
        child.Wait(0.7f);
        child.Carry("Content/" + player, "Stage3");
        child.Wait(0.3f);
        child.Tap("Stage3/" + player);
        child.Wait(0.7f);
        Assert.Equal(0, child.Find("Content/" + player).Get<AudioSource>().Volume);
        LetTimePass(child);
    }

    static void LetTimePass(Child child)
    {
        Time.Scale = 30;
        child.WaitUntil(() => child.Read("TimeImg/Text") == "0s", "end of the time", 200);
        Time.Scale = 1;
        child.Wait(1);
    }
}
