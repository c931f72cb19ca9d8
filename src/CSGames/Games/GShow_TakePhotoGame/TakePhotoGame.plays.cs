namespace Games;

sealed class TakePhotoGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(54, "takes a photo", child => TakeAndGoOn(child, "take"), "completed=0 getStar=3 integral=3"),
        new(54, "takes another with the guitar", child => Retake(child, "take_g"), "completed=0 getStar=3", "吉他拍照"),
        new(71, "takes a photo", child => TakeAndGoOn(child, "take"), "completed=0 getStar=-1 integral=3"),
        new(71, "takes another", child => Retake(child, "take"), "completed=0 integral=3"),
    ];

    static void TakeAndGoOn(Child child, string button)
    {
        child.Wait(2);
        child.Tap("btns/" + button);
        GoOnTwice(child);
    }

    static void Retake(Child child, string button)
    {
        child.Wait(2);
        child.Tap("btns/" + button);
        child.Tap("btns/re");
        TakeAndGoOn(child, button);
    }

    /// <summary>The second tap comes before the host has answered.</summary>
    static void GoOnTwice(Child child)
    {
        int results = 0;
        var game = child.Find("btns/goon").GetInParents<CSGames.LittleGameBase>();
        (var host, var oldHost) = (game.onResultCallback_2021, game.onResultCallback);
        Action tell = null;
        game.onResultCallback_2021 = result => (results, tell) = (results + 1, () => host(result));
        game.onResultCallback = (a, b, c, d, e, f, g, h, i, j) =>
            (results, tell) = (results + 1, () => oldHost(a, b, c, d, e, f, g, h, i, j));
        child.Tap("btns/goon");
        child.Tap("btns/goon");
        (game.onResultCallback_2021, game.onResultCallback) = (host, oldHost);
        Xunit.Assert.Equal(1, results);
        tell();
    }
}
