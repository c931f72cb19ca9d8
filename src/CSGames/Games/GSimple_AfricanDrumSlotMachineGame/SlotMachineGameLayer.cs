using System.Collections;

namespace CSGames;

/// <summary>The rhythm is a row of fruit. What is tapped in time flies to the monkey; the child has two attempts.</summary>
public sealed class SlotMachineGameLayer : RhythmSlotMachine
{
    const string Sounds = "GSimple_AfricanDrumSlotMachineGame/Media/Audio/";
    static readonly Vector3[] fruitPostionList = [new(-60, 5, 0), new(30, 5, 0), new(40, 5, 0), new(36, 51, 0)];
    static readonly Vector3 otherPlace = new(20, 30, 0);

    public List<Sprite> noteSpriteArr = [];
    [TemplateField] SceneObject monkeyObj;

    int positionIndex, selectTime;
    Routine counting;

    protected override string RowPath => "SlotMachine/FruitsContent";
    protected override string NotesPath => "SlotMachine/MusicScoreImg/NoteParent";
    protected override string ItemKind => "fruit";
    protected override string ItemTemplate => Prefabs + "SlotMachineGame/FruitItem";
    protected override float ItemDistance => 150;
    protected override List<Sprite> NotePictures => noteSpriteArr;
    protected override Image PictureOf(SceneObject item) => item.Get<Image>();
    protected override AudioClip SpinSound => LittleGameAssetsTools.Load<AudioClip>(Sounds + "screenScrollTip");

    public static SlotMachineGameLayer Create() => CreateHidden<SlotMachineGameLayer>(60);

    protected override void _InitData(JsonNode node)
    {
        selectTime = 0;
        base._InitData(node);
    }

    protected override void ReadMaterial(JsonNode node)
    {
        // Whole minutes.
        totalTime = Math.Max(1, (int)RoundClock.TimeIn(node) / 60);
    }

    protected override void PlayTip(string tip)
    {
        audioSource.Clip = LittleGameAssetsTools.Load<AudioClip>(Sounds + tip);
        audioSource.Loop = false;
        audioSource.Play();
    }

    protected override void CountIn()
    {
        StopCountIn();
        counting = StartRoutine(RhythmCountDown());
    }

    protected override void StopCountIn()
    {
        if (counting != null) StopRoutine(counting);
        counting = null;
        countDownPanel.SetCenterCountDownActive(false);
    }

    /// <summary>Four beats of the rhythm's own tempo.</summary>
    IEnumerator RhythmCountDown()
    {
        positionIndex = 0;
        countDownPanel.SetCenterCountDownActive(true);
        for (int i = 3; i >= 0; i--)
        {
            countDownPanel.ShowNumberSprite(i);
            yield return Wait.Seconds(tempoTime);
        }
        countDownPanel.SetCenterCountDownActive(false);
        BeginTurn();
    }

    protected override void Catch(SceneObject fruit)
    {
        Vector3 place = positionIndex < fruitPostionList.Length ? fruitPostionList[positionIndex++] : otherPlace;
        fruit.Transform.SetParent(caught.Transform, true);
        Tween.Scale(fruit.Transform, 1, 0.5f);
        Tween.MoveLocal(fruit.Transform, place, 2)
            .SetEase(Ease.InCubic)
            .OnEnd(() => Tween.PunchScale(monkeyObj.Transform, new Vector3(0.1f, 0.1f, 0.1f), 0.2f, 1));
    }

    protected override void ShowResult(bool isLate)
    {
        bool isPerfect = totalFruitNumber > 0 && rightFruitNumber == totalFruitNumber, hasAnother = !isPerfect && selectTime == 0;
        int stars = isPerfect ? 3 : hasAnother ? 0 : 1;
        selectTime = hasAnother ? 1 : 0;
        PostToServer(stars, () => { if (selectTime == 1) Replay(); }, hasAnother, stars, ResultJson);
    }

    public void PostToServer(int starNumber, Action endAction, bool isCanNextQuestion, int integral, string gameoverData) =>
        GameEnd(new GameResultInfo
        {
            getStar = starNumber,
            integral = integral,
            score = -1,
            jsonData = gameoverData ?? "",
            isCanNextQuestion = isCanNextQuestion,
            isSecondTry = isCanNextQuestion,
            nextQusetion = endAction,
        });
}
