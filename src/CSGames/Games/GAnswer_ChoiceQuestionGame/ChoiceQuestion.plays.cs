using StageEngine;
using Xunit;

namespace Games;

sealed class ChoiceQuestion : IGamePlays
{
    const string LastOfAll = "completed=0 pass_cut=0 isCanNextQuestion=False ";

    public IEnumerable<GamePlay> Plays =>
    [
        new(126, "listens to all and chooses well", child => Choose(child, "AnswerType1", [[1], [2], [2]]), LastOfAll + "getStar=3"),
        new(126, "knows the rhythms after some mistakes", child => Choose(child, "AnswerType2", [[1], [1, 2], [2, 2, 1]]),
            LastOfAll + "getStar=1", "节奏剧场"),
        new(126, "plays again on a phone", OnPhone, LastOfAll + "getStar=3", "节奏剧场"),
    ];

    static void OnPhone(Child child)
    {
        Choose(child, "AnswerType2", [[1], [2], [1]]);
        Image backdrop = child.Find("InstrumentGroups").Transform.Parent.Find("bg").Object.Get<Image>();
        Assert.NotEqual("longBg", backdrop.Sprite.Name);
        Platform.Dpi = 400;
        child.AwaitPanel();
        child.Wait(2);
        child.Tap("View/Again");
        child.WaitUntil(() => backdrop.Sprite.Name == "longBg", "backdrop of a phone");
        child.Pose("phone");
        Choose(child, "AnswerType2", [[1], [2], [1]]);
    }

    static void Choose(Child child, string layout, int[][] choices)
    {
        foreach (int[] question in choices)
        {
            child.Wait(0.6f);
            // Pictures that sound are heard first.
            if (layout == "AnswerType1")
            {
                child.Find("Option2/VolumeBg");
                child.WaitUntil(() => !child.Sees("Option2/VolumeBg"), "silence");
            }
            foreach (int option in question)
            {
                child.Tap($"{layout}/Option{option}/OptionBg");
                child.Wait(1.2f);
            }
            if (question != choices[^1]) child.GoOn();
        }
    }
}
