/*
 * Loads the assets on creation and, at a button press, hands a fixed score and its captions to
 * MNCaptureTools.
 */
using CSGames;
using MultiScore;
using StgComm;

namespace AppScripts;

/// <summary>Makes a picture of a built-in score.</summary>
public sealed class MNCaptureScene : DevScript
{
    const string Bar = "`4 4 8 8 4 `,c c c c c;";
    /// <summary>
    /// With two dollar signs only double braces insert a value, so the score's own single braces
    /// need no escape.
    /// </summary>
    const string Score = $$"""@Stave{\title "画"}  @M{\time 4/4 \tempo 56 \key C},`1 `,o;`1 `,o;{{Bar}}  {{Bar}}  {{Bar}}  {{Bar}}`1 `,o;"""
        + " @L \"春 眠 不 觉 晓 处 处 闻 啼 鸟 夜 来 风 雨 声 花 落 知 多 少\"";

    protected override void OnCreated()
    {
        base.OnCreated();
        MainAssetsManager.StartUpdate(false, null, (_, _) => { }, (_, _) => { });
        LittleGameAssetsTools.LoadAssetBundle(0);
    }

    public void onButtonClick() => MNCaptureTools.Capture(Score, "春晓", "演奏：Pelloran   演唱：小雨", "作词：孟浩然\n作曲：小林\n编曲：Pelloran", _ => { });
}
