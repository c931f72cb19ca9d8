/*
 * Takes a score from the input field, lays it out in a MultiScoreLayer and logs the grouping
 * arrays of its first measure. The layer is looked up only when the asset update reports its end;
 * until then the parse button does nothing. A press then runs setMSData and, if the layer holds a
 * score, testMeasureGroup.
 */
using com.quorble.common;
using CSAppScripts;
using MultiScore;
using StageEngine;
using StgComm;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Lays out a typed score and prints how its first measure is grouped.</summary>
public sealed class MSTestScene : DevScript
{
    const string Rising = "`4 4 8 8 4 `,c d e f g;", Falling = "`4 4 8 8 4 `,g f e d c;";
    const string Sample = $$"""@Stave{\title "春晓"}  @M{\time 4/4 \tempo 56  \key C},`1 `,o;`1 `,o;{{Rising}}  {{Falling}}  {{Rising}}  {{Falling}}`1 `,o;"""
        + " @L \"春 眠 不 觉 晓  处 处 闻 啼 鸟  夜 来 风 雨 声  花 落 知 多 少\"";

    /// <summary>
    /// Null until initMNLayer has run.
    /// </summary>
    MultiScoreLayer msLayer;
    InputField _inputField;

    protected override void OnCreated()
    {
        base.OnCreated();
        MainAssetsManager.StartUpdate(false, null, (_, _) => { }, (_, _) => initMNLayer());
    }

    protected override void OnFirstFrame()
    {
        _inputField = Object.getChildByName("InputField").Get<InputField>();
        _inputField.Value = Sample;
    }

    public void initMNLayer()
    {
        msLayer = Object.getChildByName("MultiScoreLayer").Get<MultiScoreLayer>();
        msLayer.Object.Active = true;
    }

    public void setMSData(string msStr)
    {
        // The text goes in first, since initUI builds the view from the score that the layer
        // holds.
        msLayer.initScoreStr(msStr, false);
        msLayer.initUI(ShowMode.Vertical, ScoreType.MusicalNotation, -1, true, true);
    }

    public void onParseBtnClick()
    {
        if (msLayer == null || _inputField.Value == "") return;
        setMSData(_inputField.Value);
        // The first measure is read by index, so the step is skipped when the text gave no score.
        if (msLayer.HasScore) testMeasureGroup();
    }

    /// <summary>
    /// Needs a laid-out score with at least one measure in the current main track. The figures go
    /// out as errors, though they report none.
    /// </summary>
    public void testMeasureGroup()
    {
        var measure = msLayer.getTrackRender(msLayer.CurMainTrackIndex).measureRenderArr[0];
        LogError("lineGroupArr = " + ConvertUtil.arrToString(measure.lineGroupArr));
        LogError("lineGroupTypeArr = " + ConvertUtil.arrToString(measure.lineGroupTypeArr));
        LogError("lineGroupTypeIndexArrArr = " + ConvertUtil.arrArrToString(measure.lineGroupTypeIndexArrArr));
        LogError("standGroupArr = " + ConvertUtil.arrToString(measure.standGroupArr));
        LogError("startIndexArr = " + ConvertUtil.arrToString(measure.startIndexArr));
    }
}
