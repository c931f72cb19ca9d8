using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

// Small bells in place of notes.
public abstract partial class StripBellGame
{
    const string HolderPool = "RhythmClockNodePar", BellPool = "RhythmClockNode", LinePool = "RhythmClockNodeLine";
    /// <summary>Staff positions, from the bottom line.</summary>
    const int TwoOctaves = 14, LedgerLine = -2;
    protected const int HighC = DeskBells.MiddleC + 12;
    static readonly Vector2 customNodeSize = new(61, 46);

    /// <summary>Pictures by the bells' names.</summary>
    [TemplateField] SceneObject clockSprObj, clockMissSprObj;
    [TemplateField] SceneObject clockParObj, clockObj, clockLineObj;

    readonly Dictionary<int, SceneObject> customObjDic = [];
    /// <summary>The score is written where the bells sound, above the staff. So they are drawn two octaves lower.</summary>
    protected bool IsDrawnLower { get; private set; }
    /// <summary>The song goes up from the high c, which is its low do then.</summary>
    protected bool IsOctaveHigher { get; private set; }

    string GetPressClockTypeName(in BeatRender beat, in NoteRender note) => BellOf(NoteName.PitchOf(beat, note)).ToString();

    Sprite GetPressClockSprite(string bell) => clockSprObj.Transform.Find(bell)?.Get<Image>().Sprite;
    Sprite GetPressClockMissSprite(string bell) => clockMissSprObj.Transform.Find(bell)?.Get<Image>().Sprite;

    protected void ShowSmallBells()
    {
        ObjectPool pools = ObjectPool.getInstance();
        if (!pools.hasPool(HolderPool))
        {
            pools.createPool(HolderPool, 10, Copy(clockParObj));
            pools.createPool(BellPool, 10, Copy(clockObj));
            pools.createPool(LinePool, 10, Copy(clockLineObj));
        }
        mnLayer.OnCustomBeatNodeCreateEvent = OnCustomBeatNodeCreateEvent;
        mnLayer.OnCustomBeatNodeRemoveEvent = OnCustomBeatNodeRemoveEvent;
    }

    SceneObject OnCustomBeatNodeCreateEvent(int track, int beatIndex)
    {
        BeatRender beat = mnLayer.GetBeatRender(track, beatIndex);
        SceneObject holder = customObjDic[beatIndex] = Object.clone<SceneObject>(true, HolderPool);
        // What is only held on has no bell of its own.
        holder.Active = beat.isEmpty != 1 && !Stroke.IsTied(mnLayer.getTrackRender(track), beatIndex);
        (holder.Rect.Pivot, holder.Rect.SizeDelta) = (Vector2.zero, customNodeSize);
        holder.setPosition(0, 0);
        if (!holder.Active) return holder;

        foreach (NoteRender note in beat.noteRenderArr)
        {
            int position = note.positionIndex - (IsDrawnLower ? TwoOctaves : 0);
            float y = lineSpaceHeight * position * 0.5f;
            if (position == LedgerLine) Hang(LinePool, holder, y);
            SceneObject bell = Hang(BellPool, holder, y - 20);
            bell.Name = GetPressClockTypeName(beat, note);
            bell.Get<Image>().Sprite = GetPressClockSprite(bell.Name);
            (bell.Rect.Pivot, bell.Rect.SizeDelta) = (Vector2.zero, customNodeSize);
        }
        return holder;
    }

    SceneObject Hang(string pool, SceneObject holder, float y)
    {
        SceneObject part = Object.clone<SceneObject>(true, pool);
        holder.addChild(part);
        part.setPosition(0, y);
        part.Active = true;
        return part;
    }

    /// <summary>Its holder will soon show another beat. Before a score is laid out all are gone.</summary>
    SceneObject OnCustomBeatNodeRemoveEvent(int track, int beatIndex)
    {
        if (beatIndex >= 0)
        {
            customObjDic.Remove(beatIndex);
            return null;
        }
        customObjDic.Clear();
        BeatRender[] beats = mnLayer.getTrackRender(track).beatRenderArr;
        IEnumerable<int> pitches = beats.SelectMany(beat => beat.pitchArr ?? []);
        IsOctaveHigher = pitches.All(pitch => pitch >= HighC) && pitches.Any(pitch => pitch > HighC);
        IsDrawnLower = beats.Where(beat => beat.isEmpty != 1)
            .SelectMany(beat => beat.noteRenderArr).Select(note => (float)note.positionIndex).DefaultIfEmpty().Average() >= TwoOctaves + LedgerLine;
        return null;
    }

    protected void TakeSmallBell(int beatIndex)
    {
        if (!customObjDic.TryGetValue(beatIndex, out SceneObject holder) || !holder.Active) return;
        holder.Active = false;
        ChangeClockHintImage(beatIndex);
    }

    void SetMissPressClock(in BeatRender beat)
    {
        if (!customObjDic.TryGetValue(beat.beatRenderIndex, out SceneObject holder)) return;
        foreach (NoteRender note in beat.noteRenderArr)
        {
            string name = GetPressClockTypeName(beat, note);
            if (holder.Transform.Find(name) is { } bell) bell.Get<Image>().Sprite = GetPressClockMissSprite(name);
        }
    }
}
