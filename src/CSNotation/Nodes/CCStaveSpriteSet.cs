/*
 * Finds the pictures of notation, chords and tuners by name in a cloned prefab and keeps them
 * ready for the drawers. Creation runs Init, which clones the prefab, has Gather list the clone's
 * nodes in transformArr, and then looks up name after name there to fill the sprite fields and the
 * maps. A picture that is not found leaves a null field or no map entry, and the getters and Of
 * then answer null. On destruction the lists are emptied and the clone goes too.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

/// <summary>The pictures of tablature, numbered notation, chords and tuners. They are white and held by their middle.</summary>
public sealed class CCStaveSpriteSet : StgNoSingleton<CCStaveSpriteSet>
{
    const string tag = nameof(CCStaveSpriteSet);

    public SceneObject setObj;
    /// <summary>
    /// Nodes of the clone, a parent before its children. FindSprite takes the first that bears a
    /// name, so this order decides between duplicates.
    /// </summary>
    public List<Transform> transformArr = [];
    /// <summary>Every picture that was handed out.</summary>
    public List<Sprite> spriteList = [];

    /// <summary>
    /// Null where the node is missing or the prefab was not loaded; the drawers count the size of
    /// such a picture as 0.
    /// </summary>
    public Sprite hammerOnOrPullOff1Sprite, hammerOnOrPullOff2Sprite, palmMuteSprite, tileSprite, bendSprite, slideSprite;
    public Sprite arpeggioSprite, downarrowSprite, uparrowSprite, harmonic1Sprite, harmonic2Sprite;
    public Sprite noteBackgroundSprite, alphaSprite, unitBarSprite, dottedSprite, doubleDottedSprite, deadSprite, dead1Sprite;
    public Sprite pauseWholeSprite, pauseHalfSprite, pauseQuarterSprite, pauseEighthSprite;
    public Sprite pauseSixteenthSprite, pauseThirtySecondSprite, pauseSixtyFourthSprite;
    public Sprite fingerFretPoint, h_line, guitarBorder, ukuleleBorder, transparent;
    public Sprite tunerWhiteBG, tunerGrayBG, tunerGreenBG, tunerMatch, tunerCursor;

    /// <summary>
    /// Keys tell upper from lower case. Of finds only those of one character; longer ones such as
    /// capo or 6x4 need the whole key.
    /// </summary>
    public readonly Dictionary<string, Sprite> noteNumSpriteMap = [], measureNumSpriteMap = [], tupletNumSpriteMap = [];
    public readonly Dictionary<string, Sprite> tempoNumSpriteMap = [], chordLetterSpriteMap = [], chordTableSpriteMap = [];
    public readonly Dictionary<string, Sprite> bendSpriteMap = [], tunerSpriteMap = [], littleLetterSpriteMap = [];
    public readonly Dictionary<string, Sprite> strNumSpriteMap = [], solfegeSpriteMap = [];

    protected override void OnCreated() => Init();

    /// <summary>
    /// Meant to run once per instance: a further call would clone again and append to transformArr,
    /// where the older nodes are still found first.
    /// </summary>
    public void Init()
    {
        var template = MainAssetsManager.Load<SceneObject>("Prefabs/Commons/StaveSpriteSet", "", true);
        // Without the prefab setObj stays null and the maps stay empty, so lookups answer as for
        // missing pictures.
        if (template == null) return;

        setObj = template.clone<SceneObject>();
        Object.addChild(setObj);
        // The searches below see only what is gathered here, so this must come before them.
        Gather(setObj.Transform);
        setObj.Active = false;
        FindSigns();
        FindDigits();
        FindLetters();
        CLog.i(tag, "CCStaveSpriteSet init!!!");
    }

    /// <summary>
    /// Walks depth first. A child that is switched off is skipped with everything under it, so its
    /// pictures cannot be found; the node passed in is taken without that check.
    /// </summary>
    void Gather(Transform node)
    {
        transformArr.Add(node);
        for (int i = 0; i < node.ChildCount; i++)
            if (node.Child(i).Object.Active) Gather(node.Child(i));
    }

    /// <summary>
    /// Names must match whole, so dead and dead1 are two nodes. A missing one leaves its field null
    /// without a log entry.
    /// </summary>
    void FindSigns()
    {
        alphaSprite = FindSprite("alpha");
        noteBackgroundSprite = FindSprite("noteBackground");
        unitBarSprite = FindSprite("unitBar");
        hammerOnOrPullOff1Sprite = FindSprite("hammerOnOrPullOff1");
        hammerOnOrPullOff2Sprite = FindSprite("hammerOnOrPullOff2");
        palmMuteSprite = FindSprite("palmMute");
        tileSprite = FindSprite("tile");
        bendSprite = FindSprite("bend");
        slideSprite = FindSprite("slide");
        arpeggioSprite = FindSprite("arpeggio");
        downarrowSprite = FindSprite("downarrow");
        uparrowSprite = FindSprite("uparrow");
        harmonic1Sprite = FindSprite("harmonic1");
        harmonic2Sprite = FindSprite("harmonic2");
        dottedSprite = FindSprite("dotted");
        doubleDottedSprite = FindSprite("doubleDotted");
        pauseWholeSprite = FindSprite("pauseWhole");
        pauseHalfSprite = FindSprite("pauseHalf");
        pauseQuarterSprite = FindSprite("pauseQuarter");
        pauseEighthSprite = FindSprite("pauseEighth");
        pauseSixteenthSprite = FindSprite("pauseSixteenth");
        pauseThirtySecondSprite = FindSprite("pauseThirtySecond");
        pauseSixtyFourthSprite = FindSprite("pauseSixtyFourth");
        deadSprite = FindSprite("dead");
        dead1Sprite = FindSprite("dead1");
        guitarBorder = FindSprite("guitar_border");
        h_line = FindSprite("h_line");
        fingerFretPoint = FindSprite("point");
        ukuleleBorder = FindSprite("ukulele_border");
        transparent = FindSprite("transparent");
        tunerWhiteBG = FindSprite("tuner_white_bg");
        tunerGrayBG = FindSprite("tuner_gray_ring_bg");
        tunerGreenBG = FindSprite("tuner_green_ring_bg");
        tunerMatch = FindSprite("tuner_match");
        tunerCursor = FindSprite("tuner_cursor");
    }

    void FindDigits()
    {
        // One key enters six maps: 7 leads to fret_7, tempo_7, measure_7 and so on. No complaint
        // is passed, so a missing digit is skipped silently.
        foreach (string digit in Each("0123456789"))
        {
            Enter(noteNumSpriteMap, digit, "fret_" + digit);
            Enter(tempoNumSpriteMap, digit, "tempo_" + digit);
            Enter(measureNumSpriteMap, digit, "measure_" + digit);
            Enter(chordLetterSpriteMap, digit, "chord_" + digit);
            Enter(tupletNumSpriteMap, digit, "nTuplet_" + digit);
            Enter(littleLetterSpriteMap, digit, "little_" + digit);
        }
        foreach (string digit in Each("12345")) Enter(bendSpriteMap, digit, "bend_" + digit);
        foreach (string digit in Each("12345678")) Enter(strNumSpriteMap, digit, "strNum_" + digit);
    }

    void FindLetters()
    {
        // The node names mark small letters by a suffix: A comes from chord_a, but a from
        // chord_a_l.
        foreach (string letter in Each("ABCDEFGM")) addChordLetter(letter, letter.ToLowerInvariant());
        foreach (string letter in Each("abcdefgijmnsu")) addChordLetter(letter, letter + "_l");
        foreach (string sign in Each("#()+-ox")) addChordLetter(sign, sign);
        addChordLetter("/", "slash");

        // Here capitals keep their case in the node's name: A comes from little_A, b from
        // little_b_l. NSMeasureNode draws key and time from this map, with the digits entered by
        // FindDigits.
        foreach (string sign in Each("ABCDEFG=#").Concat(["capo", "music"])) addLittleLetter(sign, sign);
        foreach (string letter in Each("bm")) addLittleLetter(letter, letter + "_l");
        addLittleLetter("/", "slash");
        // The key has to be the very character that NSBeatNode looks up for its accidental.
        addLittleLetter(NSBeatNode.Natural.ToString(), "natural");

        // Makes twelve entries, from 6x4 and new_6_4 to 4x6 and new_4_6; the key is the node's
        // name without chord_.
        foreach (string strings in Each("64"))
            foreach (string lines in Each("456"))
            {
                addChordTable($"{strings}x{lines}");
                addChordTable($"new_{strings}_{lines}");
            }
        foreach (string letter in Each("abcdefg")) addTunerMap(letter, letter);
        // Three pictures for each degree, 21 in all: for 5 the keys 5, 5_1 and 5_2, from jianpu_5,
        // jianpu_5_1 and jianpu_5_2.
        foreach (string degree in Each("1234567"))
            foreach (string key in new[] { degree, degree + "_1", degree + "_2" }) addSolfegeMap(key, key);
    }

    static IEnumerable<string> Each(string characters) => characters.Select(c => c.ToString());

    /// <summary>
    /// Searches the list from its start on each call and answers null for an unknown name. A hit is
    /// also added to spriteList, so asking twice lists the picture twice.
    /// </summary>
    public Sprite FindSprite(string name)
    {
        Transform child = transformArr.Find(t => t.Object.Name == name);
        if (child == null) return null;
        Sprite sprite = child.Object.getSprite();
        spriteList.Add(sprite);
        return sprite;
    }

    /// <summary>
    /// A missing picture leaves an earlier entry under the key as it is, while a found one replaces
    /// it.
    /// </summary>
    void Enter(Dictionary<string, Sprite> map, string key, string child, string complaint = null)
    {
        Sprite sprite = FindSprite(child);
        if (sprite != null) map[key] = sprite;
        else if (complaint != null) CLog.i(tag, complaint);
    }

    public void addChordLetter(string key, string filename) =>
        Enter(chordLetterSpriteMap, key, "chord_" + filename, "cant find letter " + filename);

    public void addLittleLetter(string key, string filename) =>
        Enter(littleLetterSpriteMap, key, "little_" + filename, "cant find letter " + filename);

    public void addChordTable(string filename) =>
        Enter(chordTableSpriteMap, filename, "chord_" + filename, "cant find letter " + filename);

    public void addTunerMap(string key, string filename) =>
        Enter(tunerSpriteMap, key, "tuner_" + filename, "cant find tuner letter " + filename);

    public void addSolfegeMap(string key, string filename) =>
        Enter(solfegeSpriteMap, key, "jianpu_" + filename, "cant find tuner letter " + filename);

    /// <summary>
    /// The range is checked because '0' + num is a digit only from 0 to 9: 7 is looked up as '7',
    /// 10 gives null.
    /// </summary>
    public Sprite getFretSprite(int num) => num is >= 0 and <= 9 ? Of(noteNumSpriteMap, (char)('0' + num)) : null;
    /// <summary>
    /// An unknown key gives null, but a null key throws.
    /// </summary>
    public Sprite getChordNameSprite(string c) => chordLetterSpriteMap.GetValueOrDefault(c);
    public Sprite getChordTableSprite(string c) => chordTableSpriteMap.GetValueOrDefault(c);
    public Sprite getSolfegeSprite(string key) => solfegeSpriteMap.GetValueOrDefault(key);
    public Sprite getTunerSprite(string key) => tunerSpriteMap.GetValueOrDefault(key);

    /// <summary>The picture of one character, without making a text of it.</summary>
    public static Sprite Of(Dictionary<string, Sprite> map, char key) =>
        map.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(new ReadOnlySpan<char>(in key), out Sprite sprite) ? sprite : null;

    /// <summary>Half the width of the disc behind a number, which is also where a beat's notes stand.</summary>
    public float Radius => noteBackgroundSprite == null ? 0 : noteBackgroundSprite.Pixels.width / 2;

    public void setOnParent(SceneObject parent)
    {
        if (setObj != null) setObj.setParent(parent);
    }

    /// <summary>Lets go of the pictures. They belong to their bundle, which a scene below may still draw from.</summary>
    public void clearAll()
    {
        // From here on FindSprite finds nothing, while the fields and maps keep their entries.
        spriteList.Clear();
        transformArr.Clear();
    }

    protected override void _SubDestroy()
    {
        clearAll();
        // setOnParent may have moved the clone under another node, so it is destroyed by itself.
        if (setObj != null) Destroy(setObj);
    }
}
