using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

// What passes the marker: boxes with instruments, sleepers for rests, and the band of tiles behind them.
public partial class GRhythm_RhythmInstrumentIdentifyGame
{
    const string Folder = "GRhythm_RhythmInstrumentIdentifyGame/Prefabs/RhythmInstrumentIdentifyGame/";
    const string BoxPool = "BeatNoteIdentify", RestPool = "Monster", TilePool = "beatBg", TipName = "CurrentTips(Clone)";
    const float beatBgWigth = 180, beatBgHeight = 300, BoxHeight = 80, PaperHeight = 85;

    readonly BeatInstruments instruments = new(Folder, "InstrumentIdentify", "Sand_egg_redInstrument",
        "Sand_egg_shakerInstrument", "Fish_instru_red");
    readonly Queue<SceneObject> beatBgList = [];
    int beatBgCount;

    protected virtual float BandStart => 10 - beatBgWigth;

    static SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(Folder + name);

    void MakePools()
    {
        ObjectPool pools = ObjectPool.getInstance();
        pools.createPool(BoxPool, 10, Template("RhythmInstrumentIdentifyGameBeatNote"));
        pools.createPool(RestPool, 10, Template("RhythmInstrumentIdentifyGameGameMonster"));
        pools.createPool(TilePool, 40, beatBg);
    }

    // Beats

    protected override SceneObject MakeNode(in BeatRender beat)
    {
        SceneObject made = beat.isEmpty == 1 ? MakeRest() : MakeBox(beat.pitchArr[0]);
        if (made == null) return null;
        // It enters the marker as it sounds.
        made.Rect.Pivot = Vector2.zero;
        made.Rect.AnchoredPosition = new Vector2(0, BoxHeight);
        return made;
    }

    SceneObject MakeRest()
    {
        if (isHideEmpty) return null;
        SceneObject rest = FromPool(Object, RestPool);
        Image picture = rest.Get<Image>();
        if (Data.showRestNote) picture.Sprite = restsSpr;
        instruments.DressRest(picture);
        return rest;
    }

    SceneObject MakeBox(int pitch)
    {
        SceneObject box = Object.clone<SceneObject>(true, BoxPool), tip = EngineObject.Copy(Template("CurrentTips"));
        tip.Name = TipName;
        Image frame = box.Get<Image>();
        frame.Enabled = true;
        frame.Color = frame.Color.WithAlpha(Data.isExhibitionBox ? 0 : 1);
        box.addChild(tip);
        tip.setPosition(0, 0);
        tip.Active = false;

        instruments.PutOn(box, pitch);
        return box;
    }

    /// <summary>The box opens and its instrument shines. Rests have nothing to show.</summary>
    static void ClickRight(SceneObject beat)
    {
        if (beat == null || beat.Transform.ChildCount == 0 || beat.Transform.Child(0) is not { Name: TipName } tip || tip.Object.Active)
            return;
        tip.Object.setPosition(-5, 13);
        tip.Object.Active = true;
        beat.Get<Image>().Enabled = false;
        Tween.Scale(tip, 1.05f, 0.5f).Loops(-1, LoopKind.ThereAndBack);
        Tween.Scale(beat.Transform, 1.1f, 0.1f);
    }

    // The band

    /// <summary>Begins anew with the first tile at the left edge.</summary>
    void LayBand()
    {
        foreach (SceneObject tile in beatBgList) GiveBack(tile);
        beatBgList.Clear();
        beatBgCount = 0;
        mnLayer.GetPart1ContentNode.addChild(beatBgContentNodeObj);
        beatBgContentNodeObj.Transform.SetFirst();
        // Written notes lie below on the paper.
        float below = Data.showNote ? PaperHeight : 0;
        beatBgContentNodeObj.setPosition(BandStart, below - 10);
        beatBgContentNodeObj.setScaleY(1 - below / beatBgHeight);
        KeepBand();
    }

    /// <summary>As many tiles as the screen is wide go along with the score.</summary>
    void KeepBand()
    {
        float left = -mnLayer.getCurOffset().x, right = left + mnLayer.Rect.Size.x + 3 * beatBgWigth;
        for (; beatBgCount * beatBgWigth < right; beatBgCount++)
        {
            SceneObject tile = Object.clone<SceneObject>(true, TilePool);
            tile.Name = TilePool + "_" + beatBgCount;
            beatBgContentNodeObj.addChild(tile);
            tile.setPosition(beatBgCount * beatBgWigth, 0);
            tile.Get<Image>().Sprite = beatBgCount % 2 == 0 ? navyblueSprite : wathetSprite;
            beatBgList.Enqueue(tile);
        }
        while ((beatBgCount - beatBgList.Count + 1) * beatBgWigth < left) GiveBack(beatBgList.Dequeue());
    }

    static void GiveBack(SceneObject tile)
    {
        tile.Name = TilePool;
        ObjectPool pools = ObjectPool.getInstance();
        tile.Transform.SetParent(pools.getPoolRootObject().Transform, false);
        pools[TilePool] = tile;
    }

    protected override void OnLateFrame()
    {
        if (isGaming) KeepBand();
    }
}
