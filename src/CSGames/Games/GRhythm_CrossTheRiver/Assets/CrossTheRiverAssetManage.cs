/*
 * Holds, as static state, what one running crossing needs to draw and sound. Init clears any
 * earlier game, hides the scene's templates, indexes the art placed in the scene, measures the
 * canvas and fills the effect pools; LoadData then adds the files named by the level's JSON.
 * Lookups prefer the current material over the common one. PlayEffect borrows from the pools and
 * gives back after a delay. Clear undoes Init, including the change to the host's canvas, and ends
 * in Forget, which only drops references.
 */
using Anim2D;
using ObjectPool = com.quorble.common.ObjectPool;

namespace CrossTheRiver;

/// <summary>The templates, pictures, sounds and effects of the crossing that is being played: its own, and those of the material.</summary>
public static class CrossTheRiverAssetManage
{
    const string tag = "CrossTheRiverAssetManage";
    public const string _rhythmBoxImg = "rhythm_BoxImg_png", _pitchBoxBg = "pitch_BoxBg_png";
    const int PoolSize = 5;

    public static EGameType currGameType;
    public static UiRect m_boxPrefab, m_rolePrefab, m_npcPrefab, m_boxBgPrefab, m_pitchLinePrefab, m_pitchLine2Prefab;
    public static UiRect effect_roleFallBox, effect_waterSpray, effect_clickBox;
    /// <summary>The game that is set up; null after <see cref="Clear"/>.</summary>
    public static Transform root;
    public static Camera mainCamera;

    /// <summary>
    /// The common dictionaries hold the scene's art and whatever is loaded with isCommon, the
    /// current ones the rest. The same key may be in both.
    /// </summary>
    static readonly Dictionary<string, Sprite> m_commonSpriteDic = [], m_currSpriteDic = [];
    static readonly Dictionary<string, AudioClip> m_commonAudioDic = [], m_currAudioDic = [];
    /// <summary>
    /// Textures decoded from files by ReadSprite, kept so that Clear can destroy them. Pictures
    /// that belong to the scene are not listed.
    /// </summary>
    static readonly List<Texture> loadedTextures = [];
    static Canvas canvas;
    /// <summary>
    /// The canvas's plane distance before Measure changed it, for Clear to put back.
    /// </summary>
    static float hostPlaneDistance;
    static bool isSetUp;

    /// <summary>
    /// Runs once, before the first use of a static member, and has Forget called whenever
    /// FrameLoop.Beginning is raised.
    /// </summary>
    static CrossTheRiverAssetManage() => FrameLoop.Beginning += Forget;

    public static void Init(Transform game)
    {
        // Must come first: it restores the canvas, so that Measure saves the host's distance and
        // not the 10 set by an earlier game.
        Clear();
        (root, isSetUp) = (game, true);
        Transform shelf = root.Find("scene_prefab");
        (m_boxPrefab, m_boxBgPrefab) = (Hidden("m_boxPrefab"), Hidden("m_boxBgPrefab"));
        (m_rolePrefab, m_npcPrefab) = (Hidden("m_rolePrefab"), Hidden("m_npcPrefab"));
        (m_pitchLinePrefab, m_pitchLine2Prefab) = (Hidden("m_pitchLinePrefab"), Hidden("m_pitchLine2Prefab"));
        effect_roleFallBox = Hidden("effect_roleFallBox");
        effect_waterSpray = Hidden("effect_waterSpray");
        effect_clickBox = Hidden("effect_clickBox");
        GetArtAssets(shelf.Find("art"));
        Measure();

        // Read after Measure, which has just passed the canvas size to CrossTheRiverData.
        float width = CrossTheRiverData.screenWidth;
        m_pitchLinePrefab.SizeDelta = new(width, 6);
        m_pitchLine2Prefab.SizeDelta = new(width, 8);
        MusicPool.Init(m_commonAudioDic, m_currAudioDic, shelf);
        // A pool takes its template away, so it gets a copy.
        foreach (UiRect effect in (UiRect[])[effect_waterSpray, effect_clickBox, effect_roleFallBox])
            ObjectPool.getInstance().createPool(effect.Name, PoolSize, EngineObject.Copy(effect.Object));

        // Finds a template under the shelf by name and deactivates it. For the effects that name
        // is also the pool's key, and Clear derives it from the field with nameof, so field, scene
        // object and pool must be renamed together.
        UiRect Hidden(string name)
        {
            UiRect template = shelf.Part(name);
            template.Object.Active = false;
            return template;
        }
    }

    static void Measure()
    {
        // Climbs to the top without stopping, so the outermost canvas wins. At least one is needed
        // at or above root, since it is used right below.
        for (Transform above = root; above != null; above = above.Parent)
            if (above.Get<Canvas>() != null) canvas = above.Get<Canvas>();
        // Dragging works at depth 0, ten units before the camera.
        (hostPlaneDistance, canvas.PlaneDistance) = (canvas.PlaneDistance, 10);
        Anim2DUtils.mainCamera = mainCamera = Camera.Main;
        Vector2 size = canvas.Rect.Size;
        CrossTheRiverData.SetRatio(canvas.Transform.LocalScale.x, size.x, size.y);
    }

    public static void GetArtAssets(Transform art)
    {
        m_commonSpriteDic.Clear();
        m_commonAudioDic.Clear();
        art.Object.Active = false;
        // A child rhythm_BoxImg with a picture is stored as "rhythm_BoxImg_png", the value of
        // _rhythmBoxImg. One child can supply both a picture and a sound, and among equal names
        // the last child wins.
        for (int i = 0; i < art.ChildCount; i++)
        {
            SceneObject piece = art.Child(i).Object;
            piece.Active = false;
            if (piece.Get<Image>() is { } image && image.Sprite != null) m_commonSpriteDic[piece.Name + "_png"] = image.Sprite;
            if (piece.Get<AudioSource>() is { } source) m_commonAudioDic[piece.Name + "_mp3"] = source.Clip;
        }
    }

    /// <summary>
    /// Null if neither dictionary has the key.
    /// </summary>
    public static Sprite GetSprete(string key) =>
        m_currSpriteDic.TryGetValue(key, out Sprite sprite) ? sprite : m_commonSpriteDic.GetValueOrDefault(key);

    /// <summary>Loads every picture and sound that the level or a scene names, under its key.</summary>
    public static void LoadData(JsonNode jsonNode, bool isCommon)
    {
        // Only the sounds are emptied here. Pictures stay until Forget, or until their key is
        // loaded again.
        if (!isCommon) m_currAudioDic.Clear();
        // Entries may stand at the top level or inside "art"; a missing or non-object "art" is
        // skipped. It is read second, so it wins for a key that occurs in both.
        foreach (JsonObject entries in new[] { jsonNode, jsonNode.At("art") }.OfType<JsonObject>())
            foreach ((string key, JsonNode value) in entries)
            {
                // Objects, arrays and nulls become an empty path, which has no extension and is
                // passed over. The extension test is case-sensitive, so "a.PNG" is not loaded.
                string path = value is JsonValue ? value.AsText().Replace("\"", "") : "";
                if (Path.GetExtension(path) is ".png" or ".mp3") LoadArt(key, path, isCommon);
            }
    }

    /// <summary>
    /// A path ending in mp3 is read as a sound, anything else as a picture. If reading fails, the
    /// error is logged, the key keeps what it had, and loading goes on with the next entry.
    /// </summary>
    public static void LoadArt(string key, string filePath, bool isCommon)
    {
        string path = CrossTheRiverData.LocalPath(filePath);
        try
        {
            if (filePath.EndsWith("mp3", StringComparison.Ordinal))
                (isCommon ? m_commonAudioDic : m_currAudioDic)[key] = SoundClips.Read(path);
            else (isCommon ? m_commonSpriteDic : m_currSpriteDic)[key] = ReadSprite(path);
        }
        catch (Exception error) when (error is not OutOfMemoryException)
        {
            CLog.Ee(tag, $"加载失败......{error.Message}.........{key}.......file://{path}");
        }
    }

    static Sprite ReadSprite(string path)
    {
        Texture texture = Texture.Decode(File.ReadAllBytes(path), path);
        // Thrown so that undecodable data ends in LoadArt's log like an unreadable file, instead
        // of storing a sprite without a texture.
        if (texture == null) throw new InvalidDataException("It is no picture.");
        loadedTextures.Add(texture);
        return new(texture, new Rect(0, 0, texture.Width, texture.Height), Vector2.zero);
    }

    /// <param name="effect">Null for the usual one.</param>
    public static void ShowTouch(UiRect effect, UiRect touched) =>
        PlayEffect(effect != null ? effect : effect_clickBox, touched.Position, 2);

    /// <summary>An effect without a pool plays itself.</summary>
    public static Transform PlayEffect(Transform effect, Vector3 position, float deathTime, Action callback = null)
    {
        // After Clear there is no game to show the effect in, so callers must expect null.
        if (root == null) return null;
        ObjectPool pools = ObjectPool.getInstance();
        string name = effect.Name;
        bool isPooled = pools.hasPool(name);
        SceneObject shown = isPooled ? (SceneObject)pools[name] : effect.Object;
        // Switched off while it is moved, so that it becomes active only at its new parent, scale
        // and position.
        shown.Active = false;
        shown.Transform.SetParent(root, false);
        shown.Transform.LocalScale = Vector3.one;
        shown.Transform.Position = position - Vector3.forward * 4;
        shown.Active = true;

        AudioSource sound = shown.Get<AudioSource>();
        // A clip's length takes precedence over deathTime: with a clip of 0.8 s, the 2 passed by
        // ShowTouch has no effect. The callback comes last, when the object is already hidden and
        // back in its pool, so a pooled Transform should not be kept beyond that.
        shown.Transform.After(sound != null && sound.Clip != null ? sound.Clip.Length : deathTime, () =>
        {
            shown.Active = false;
            if (isPooled) pools[name] = shown;
            callback?.Invoke();
        });
        return shown.Transform;
    }

    /// <summary>The pools of others, such as the lesson's, are left alone.</summary>
    public static void Clear()
    {
        // Makes a repeated call harmless and leaves the pools alone when Init has not run.
        if (!isSetUp) return;
        MusicPool.Clear();
        ObjectPool pools = ObjectPool.getInstance();
        foreach (string name in (string[])[nameof(effect_waterSpray), nameof(effect_clickBox), nameof(effect_roleFallBox)])
        {
            // Fetched before the pool is cleared. It is the copy made in Init, which nothing else
            // here holds, so it is destroyed separately.
            EngineObject template = pools.templateOf(name);
            pools.clearPool(name);
            if (template != null) EngineObject.Destroy(template);
        }
        if (canvas != null) canvas.PlaneDistance = hostPlaneDistance;
        foreach (Texture texture in loadedTextures) EngineObject.Destroy(texture);
        Forget();
    }

    /// <summary>
    /// Drops references without destroying anything or restoring the canvas, so Clear has to do
    /// both before calling it.
    /// </summary>
    static void Forget()
    {
        (root, canvas, isSetUp) = (null, null, false);
        loadedTextures.Clear();
        m_commonSpriteDic.Clear();
        m_currSpriteDic.Clear();
        m_commonAudioDic.Clear();
        m_currAudioDic.Clear();
    }
}
