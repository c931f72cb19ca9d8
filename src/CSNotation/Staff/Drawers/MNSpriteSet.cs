/*
 * Fills the sprite fields and digit maps that the staff drawers read. Init, run by OnCreated,
 * clones a template, hides the clone and collects its children's sprites by name. Reflection then
 * matches those names to the public Sprite fields, so a field's name is also its lookup key.
 * clearAll destroys the clone when the set is destroyed.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

/// <summary>
/// The pictures of the staff, one set for a scene. They are white, drawn for a staff space of 30 and held by their middle.
/// </summary>
public sealed class MNSpriteSet : StgNoSingleton<MNSpriteSet>
{
    const string tag = "MNSpriteSet";

    public SceneObject setObj;

    public Sprite unit44, highG2, centerC3, centerC4, lowF4;
    public Sprite noteHeadWhole, noteHeadHalf, noteHeadQuarter, noteDead;
    public Sprite noteTailEighthDown, noteTailEighthUp, noteTailSixteenthDown, noteTailSixteenthUp,
        noteTailThirtySecondDown, noteTailThirtySecondUp,
        noteTailSixtyFourthDown, noteTailSixtyFourthUp, noteTail128Down, noteTail128Up;
    public Sprite dotted, doubleDotted;
    public Sprite pauseWhole, pauseHalf, pauseQuarter, pauseEighth, pauseSixteenth, pauseThirtySecond, pauseSixtyFourth, pause128, dog;
    public Sprite inflexionAsc, inflexionDesc, inflexionReset;
    public Sprite tile, tile50, tile80, tile120;
    public Sprite arpeggio, accented, heavyAccented, ghostL, ghostR, plus, harmonic, harmonic1;
    public Sprite rasg, tremolo1, tremolo2, tremolo3, pedalStart, pedalStop, breath, fermata;
    public Sprite octave8va, octave8vb, octave15ma, octave15mb, letRing, crescendo,
        diminendo, tr, tr2, vibrato, vibrato1, vibrato2, extendLine;
    public Sprite dynamic_ppp, dynamic_pp, dynamic_p, dynamic_mp, dynamic_mf, dynamic_f, dynamic_ff, dynamic_fff;
    public Sprite jump_l_1, jump_l_2, jump_l_3, jump_l_4, jump_l_5;
    public Sprite staveLeft, segmentTipBg;
    public Sprite game_circle, game_do, game_do1, game_re, game_mi, game_fa, game_sol, game_la, game_ti, red_light;
    /// <summary>Digits by their text: large ones for time signatures, small ones for fingers, tuplets and measures.</summary>
    public readonly Dictionary<string, Sprite> tempoSpriteMap = [], indexSpriteMap = [];

    /// <summary>
    /// Fields whose child has another name; pauseHalf shares the picture of pauseWhole.
    /// </summary>
    static readonly Dictionary<string, string> ChildOf = new() { ["pauseHalf"] = "pauseWhole", ["segmentTipBg"] = "segmentbg" };

    protected override void OnCreated() => Init();

    /// <summary>
    /// A further call adds another clone under Object and setObj keeps the latest, while clearAll
    /// reaches them all as children.
    /// </summary>
    public void Init()
    {
        CLog.i(tag, "MNSpriteSet init");
        SceneObject template = MainAssetsManager.LittleGame.Load<SceneObject>(
            com.quorble.MusicalNotation.MNNode.MNGamePrefabPath + "MNSpriteSet");
        // Without the template the sprite fields stay as they were and no digits are added.
        if (template == null) return;

        setObj = template.clone<SceneObject>(false);
        Object.addChild(setObj);
        setObj.setVisible(false);

        Dictionary<string, Sprite> pictures = [];
        // If two children share a name, the later one wins.
        foreach (SceneObject child in setObj.getChildren()) pictures[child.Name] = child.getSprite();
        foreach (System.Reflection.FieldInfo field in typeof(MNSpriteSet).GetFields())
        {
            // GetFields also yields setObj and the digit maps, which must not be assigned a
            // sprite.
            if (field.FieldType != typeof(Sprite)) continue;
            // dynamic_mf, for example, looks for the child "d_mf". A field without a matching
            // child becomes null, with no error here.
            string name = ChildOf.GetValueOrDefault(field.Name) ?? field.Name.Replace("dynamic_", "d_", StringComparison.Ordinal);
            field.SetValue(this, pictures.GetValueOrDefault(name));
        }
        for (int i = 0; i < 10; i++)
        {
            // The keys "0" to "9" match MNNode.Digits, by which DrawDigits looks them up; 7 takes
            // "tempo_7" and "index_7". A missing picture still gets its key, with null as the
            // value.
            string digit = ((char)('0' + i)).ToString();
            tempoSpriteMap[digit] = pictures.GetValueOrDefault("tempo_" + digit);
            indexSpriteMap[digit] = pictures.GetValueOrDefault("index_" + digit);
        }
    }

    public void clearAll()
    {
        // The sprite fields and both maps keep their references; just the objects under Object go.
        foreach (SceneObject child in Object.getChildren()) Destroy(child);
    }

    protected override void _SubDestroy() => clearAll();
}
