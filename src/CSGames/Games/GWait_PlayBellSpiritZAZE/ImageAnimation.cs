namespace CSGames;

/// <summary>Shows sprites on an image, or textures on a raw image, in turn: so many times, or without end.</summary>
public sealed class ImageAnimation : Component
{
    public List<Sprite> List_Sprite = [];
    public List<Texture> List_Texture = [];
    public bool IsSprite = true, IsOnAwakPlay, Loop;
    /// <summary>The first sprite shows again after the last pass.</summary>
    public bool isRest;
    public int FramePerSecond = 5, PlayTimes;
    public Image sprite;
    public RawImage texture;
    [NotCopied] public Action PlayComplete, AllPlayComplete;

    int curentIndex, TotalCount;
    float timer;
    bool IsCanPlay;

    protected override void OnFirstFrame()
    {
        if (sprite == null) sprite = Get<Image>();
        if (IsOnAwakPlay) Play();
    }

    /// <summary>Goes on from the present frame, where the clip has one like it.</summary>
    public void Play()
    {
        TotalCount = IsSprite ? List_Sprite.Count : List_Texture.Count;
        IsCanPlay = TotalCount > 0;
        if (curentIndex >= TotalCount) curentIndex = 0;
    }

    public void Pause() => IsCanPlay = false;

    public void Stop(bool isReset)
    {
        (IsCanPlay, curentIndex) = (false, 0);
        if (isReset) ShowFirst();
    }

    void ShowFirst()
    {
        if (List_Sprite.Count > 0 && sprite != null) sprite.Sprite = List_Sprite[0];
    }

    protected override void OnFrame()
    {
        if (!IsCanPlay) return;
        if (IsSprite) sprite.Sprite = List_Sprite[curentIndex];
        else texture.Texture = List_Texture[curentIndex];
        timer += Time.Delta;
        if (timer < 1f / FramePerSecond) return;
        timer = 0;
        if (++curentIndex >= TotalCount) EndPass();
    }

    void EndPass()
    {
        (curentIndex, PlayTimes) = (0, Math.Max(0, PlayTimes - 1));
        if (Loop) return;
        bool isLast = PlayTimes == 0;
        IsCanPlay = !isLast;
        PlayComplete?.Invoke();
        if (!isLast) return;
        AllPlayComplete?.Invoke();
        if (isRest) ShowFirst();
    }
}
