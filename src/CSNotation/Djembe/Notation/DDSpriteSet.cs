using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>The pictures of djembe notation, one set for a scene.</summary>
public sealed class DDSpriteSet : StgNoSingleton<DDSpriteSet>
{
    const string tag = nameof(DDSpriteSet);

    public SceneObject setObj;
    public readonly List<Sprite> spriteList = [];

    public Sprite unit44, highG2, centerC3, centerC4, lowF4;
    public Sprite noteHeadBass, noteHeadTone, noteHeadSlap, noteHeadDead;
    public Sprite noteTailEighthDown, noteTailEighthUp, noteTailSixteenthDown, noteTailSixteenthUp,
        noteTailThirtySecondDown, noteTailThirtySecondUp;
    public Sprite noteTailSixtyFourthDown, noteTailSixtyFourthUp, noteTail128Down, noteTail128Up;
    public Sprite dotted, doubleDotted;
    public Sprite pauseWhole, pauseHalf, pauseQuarter, pauseEighth, pauseSixteenth, pauseThirtySecond, pauseSixtyFourth, pause128;
    public Sprite tile, tile50, tile80, tile120;
    public Sprite handHighLeft, handHighRight, handMiddleLeft, handMiddleRight, handLowLeft, handLowRight;
    public Sprite eight, two, four, full, sixteen, left, right, effect;
    /// <summary>Digits by their text: of time signatures, and of measure numbers.</summary>
    public readonly Dictionary<string, Sprite> tempoSpriteMap = [], indexSpriteMap = [];

    static readonly Dictionary<string, string> ChildOf = new() { ["pauseHalf"] = "pauseWhole", ["handMiddleRight"] = "handHighRight" };

    protected override void OnCreated() => Init();

    public void Init()
    {
        CLog.i(tag, "MNSpriteSet init");
        SceneObject template = MainAssetsManager.Load<SceneObject>("Prefabs/DrumDjembe/DDSpriteSet");
        if (template == null) return;
        setObj = Copy(template);
        Object.addChild(setObj);
        setObj.Active = false;

        foreach (System.Reflection.FieldInfo field in typeof(DDSpriteSet).GetFields().Where(field => field.FieldType == typeof(Sprite)))
            field.SetValue(this, FindSprite(ChildOf.GetValueOrDefault(field.Name, field.Name)));
        foreach (string digit in Enumerable.Range(0, 10).Select(PracticeResults.Text))
        {
            tempoSpriteMap[digit] = FindSprite("tempo_" + digit);
            indexSpriteMap[digit] = FindSprite("index_" + digit);
        }
    }

    /// <summary>Null when the set has none of that name.</summary>
    public Sprite FindSprite(string name)
    {
        SceneObject child = setObj.getChildByName(name);
        spriteList.Add(child == null ? null : child.getSprite());
        return spriteList[^1];
    }

    // The pictures belong to the main bundle, which the next scene's set shares; only the copy goes.
    protected override void _SubDestroy()
    {
        foreach (Sprite _ in spriteList.Where(sprite => sprite is null)) CLog.E(tag, "图片是空的");
        spriteList.Clear();
        if (setObj != null) Destroy(setObj);
    }
}
