using com.quorble.common;

namespace CSGames;

/// <summary>
/// The instruments that stand on the beats of a score: one kind a material, some of them in colours that follow the pitch.
/// </summary>
/// <param name="folder">Where the game keeps their templates.</param>
/// <param name="pool">Of the usual ones.</param>
/// <param name="colouredPools">Of the red egg, the shaker and the red fish.</param>
public sealed class BeatInstruments(string folder, string pool, params string[] colouredPools)
{
    const string Usual = "Bunch_bell";
    const int RestPitch = 100;

    readonly (string Instrument, int Pitch, string Template, string Pool)[] variants =
    [
        ("Sand_egg_gold", 69, "Sand_egg_red", colouredPools[0]),
        ("Sand_egg_gold", 72, "Sand_egg_shaker", colouredPools[1]),
        ("Fish_instrument", 65, "Fish_instrument_red", colouredPools[2]),
    ];

    readonly Dictionary<int, string> pitchImgDict = [];
    string instrument = Usual, instrument_url = "";

    public void Read(JsonNode material)
    {
        string name = material.Text("instrument");
        instrument = name == "" ? Usual : char.ToUpperInvariant(name[0]) + name[1..];
        pitchImgDict.Clear();
        instrument_url = "";
        foreach (JsonNode picture in material.At("pitchImgArr").Items())
        {
            pitchImgDict[picture.Int("pitch")] = picture.Text("imgUrl");
            if (picture.Int("pitch") == RestPitch) instrument_url = picture.Text("instrument_url");
        }
    }

    public void MakePools()
    {
        ObjectPool pools = ObjectPool.getInstance();
        SceneObject template = Template(instrument);
        pools.createPool(pool, 10, template != null ? template : Template(Usual));
        foreach (var variant in variants)
            if (variant.Instrument == instrument) pools.createPool(variant.Pool, 5, Template(variant.Template));
    }

    SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(folder + name);

    /// <summary>Puts the instrument of a pitch into the middle of a node.</summary>
    public void PutOn(SceneObject node, int pitch)
    {
        string variant = Array.Find(variants, v => v.Instrument == instrument && v.Pitch == pitch).Pool;
        SceneObject made = StripGame.FromPool(node, variant ?? pool);
        node.addChild(made);
        made.setPosition(0, 0);
        Image picture = made.Get<Image>();
        picture.Color = Color.white;
        if (pitchImgDict.TryGetValue(pitch, out string address)) Show(address, picture);
    }

    /// <summary>The material may bring a picture for rests.</summary>
    public void DressRest(Image picture)
    {
        if (instrument_url != "") Show(instrument_url, picture);
    }

    static void Show(string address, Image picture)
    {
        picture.PreserveAspect = true;
        ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(address, false), picture);
    }
}
