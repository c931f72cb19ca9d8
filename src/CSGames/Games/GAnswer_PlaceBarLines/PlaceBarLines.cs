using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>Shows a badge after each question, the better the faster it was, and reports once at the end.</summary>
public class PlaceBarLines : BarLineGame
{
    const float perfect_time = 60, great_time = 80;
    const int ResultTime = 5;
    /// <summary>The way on comes up where the child has just submitted, perhaps by a double click.</summary>
    const float NextDelay = 0.7f;

    // Set by the template
    public SceneObject resultObj, resultBg1Obj, resultBg2Obj, resultGoodeObj, resultGreatObj, resultPerfectObj, nextBtn;
    public Text nextText;

    protected override bool IsUnderWay => true;
    protected override float limite_time => 180;
    /// <summary>It counts up.</summary>
    protected override int ShownSeconds => (int)curTime;
    protected override int ResultType => SampleType;
    protected virtual bool CountsDownToEnd => true;
    protected override float LineRowY(bool isTablet) => isTablet ? 110 : 80;

    public static PlaceBarLines Create() => CreateHidden<PlaceBarLines>("GAnswer_PlaceBarLines/Prefabs/Prefabs/GAnswer_PlaceBarLines");

    protected override void adjustUI(bool isTablet)
    {
        base.adjustUI(isTablet);
        PlaceButton(nextBtn, isTablet);
        if (this is not NewPlaceBarLines) SetY(stave.Object, isTablet ? 40 : 10);
    }

    protected override void _InitData(JsonNode node)
    {
        gameId = baseData.game_id;
        if (baseData.inMiniGame && node is JsonArray) setGameData(node);
        else setData(node);
    }

    public void setData(JsonNode material) => initData(material, material.At("game_data"));
    public void setGameData(JsonNode questions) => initData(questions, questions);
    protected override void Load(GameMaterial material) => initData(material);

    protected override void initData(JsonNode material, JsonNode questions)
    {
        resultObj.Active = false;
        Play();
        base.initData(material, questions);
    }

    public void Hidden()
    {
        Pause();
        resultObj.Active = Object.Active = false;
    }

    protected override void OnRight() => onCustomSuccess();

    protected void onCustomSuccess()
    {
        curIndex++;
        passCut++;
        score += curScore;
        TellRight();
    }

    protected virtual void TellRight() => StartRoutine(showResult(calLevel(), curIndex == allCut));

    public int calLevel() => curTime <= perfect_time ? 3 : curTime <= great_time ? 2 : 1;

    IEnumerator showResult(int level, bool isLast)
    {
        SceneObject[] badges = [resultGoodeObj, resultGreatObj, resultPerfectObj];
        SceneObject badge = badges[level - 1];
        foreach (SceneObject other in badges) other.Active = other == badge;
        resultObj.Active = true;
        foreach (SceneObject part in (SceneObject[])[badge, resultBg1Obj, resultBg2Obj])
        {
            Tween.Complete(part.Transform);
            part.Transform.LocalScale = new(0.1f, 0.1f, 1);
        }
        Tween.Scale(resultBg1Obj.Transform, 1, 0.1f).OnEnd(() => Tween.Scale(badge.Transform, 1, 0.3f));
        Tween.Scale(resultBg2Obj.Transform, 1, 0.3f).SetEase(Ease.OutBack);
        resultBg1Obj.Transform.LocalEulerAngles = Vector3.zero;
        Tween.Rotate(resultBg1Obj.Transform, new(0, 0, -360), 1);
        bool countsDown = CountsDownToEnd && isLast;
        for (float left = ResultTime; left > 0; left -= IsPaused ? 0 : Time.Delta)
        {
            nextBtn.Active = left < ResultTime - NextDelay;
            nextText.Value = countsDown ? string.Create(CultureInfo.InvariantCulture, $"继续({MathF.Ceiling(left)})") : "继续";
            yield return null;
        }
        GoOn();
    }

    /// <summary>By itself after a while, or at once by the button.</summary>
    public void GoOn()
    {
        StopAllRoutines();
        if (curIndex == allCut) hiddenResultGameEnd();
        else hiddenResultgoCustom();
    }

    void hiddenResultgoCustom()
    {
        resultObj.Active = false;
        goCustom(curIndex);
    }

    void hiddenResultGameEnd()
    {
        resultObj.Active = false;
        onGameEnd(0);
    }

    protected override void OnTimeOut() => onGameEnd(1);
    protected virtual void onGameEnd(int status) => EndWithTimes(status);
}
