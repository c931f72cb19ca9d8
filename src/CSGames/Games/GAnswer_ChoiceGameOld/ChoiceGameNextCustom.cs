using System.Globalization;

namespace CSGames;

/// <summary>Leads from the question on the stage to the next, to the same once more, or to the end.</summary>
public sealed class ChoiceGameNextCustom : Component
{
    const string RightPicture = "button_nextone";

    [TemplateField] Sprite right, wrong;

    static ChoiceGameCtrl Game => ChoiceGameCtrl.instance;

    /// <summary>Its picture keeps the verdict on the latest drop.</summary>
    public void Show(bool isRight) => Get<Image>().Sprite = isRight ? right : wrong;
    bool IsRight => Get<Image>().Sprite.Name == RightPicture;

    public void NextCustom()
    {
        ChoiceGameState question = Game.Open;
        if (question == null) return;
        // A click on the button is quicker than the verdict's sound.
        Game.DropWaits();
        AudioManager.Instance.StopMp3();
        Game.audio.Stop();
        question.Voice.isplay = false;
        Game.HideVerdict();
        InitState(question);
        if (Game.isGame) GoStraightOn(question); else JungleChance(question);
        Game.isDrag = Game.Open != null;
        if (Game.Open == null) return;
        Game.Open.Object.setVisible(true);
        Game.Open.Voice.ReadPrompt();
    }

    void InitState(ChoiceGameState question)
    {
        Object.setVisible(false);
        Game.ResponseArea.GiveBack(question);
    }

    static void Close(ChoiceGameState question)
    {
        Game.choiceQusetionCount = 1;
        question.Object.setVisible(false);
        Game.Games.Dequeue();
    }

    static void GoStraightOn(ChoiceGameState question)
    {
        Close(question);
        if (Game.Games.Count > 0) return;
        Game.finalScore = Game.RightCount * Game.Factor;
        Game.logError(Game.finalScore.ToString(CultureInfo.InvariantCulture));
        Game.gameOver(ChoiceGameCtrl.Passed, Game.finalScore, 0, 0, 0, 0, Game.ResultData(), null);
    }

    static void JungleChance(ChoiceGameState question)
    {
        int count = Game.Choice.Count, right = Game.RightCount;
        Game.log($"{count}asaaaa");
        if (count > 2)
        {
            Game.log($"{right}");
            Game.log(FormattableString.Invariant($"{right * 100f / count};;;;;;;;"));
        }
        if (!question.Verdict.IsRight)
        {
            Game.choiceQusetionCount++;
            return;
        }
        Close(question);
        if (count == 2) Game.log("局数为二，第一句通关成功");
        if (Game.Games.Count > 0) return;
        Game.log(count switch { 1 => "局数为一，通关成功", 2 => $"局数为2，答对{right}", _ => $"0 {right}-------局数大于三，通关成功" });
        bool isPassed = count <= 2 ? right >= count : right * 100f / count >= Game.gameData.Rate;
        Game.gameOver(isPassed ? ChoiceGameCtrl.Passed : ChoiceGameCtrl.NotPassed, right * 100,
            0, right, count, 0, Game.ResultData(), null);
    }
}
