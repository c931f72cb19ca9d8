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
        child.Tap("btns/goon");
    }

    static void Retake(Child child, string button)
    {
        child.Wait(2);
        child.Tap("btns/" + button);
        child.Tap("btns/re");
        TakeAndGoOn(child, button);
    }
}
