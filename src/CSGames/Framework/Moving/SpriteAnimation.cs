namespace CSGames;

/// <summary>Plays a list of pictures on the image beside it. What is left over when a picture is due is dropped.</summary>
[Requires(typeof(Image))]
public sealed class SpriteAnimation : Component
{
    public int frameRate = 15;
    public bool isLoop, isSnap, isShowDefault;
    public Sprite defaultSprrte;

    [NotCopied] public bool m_isPlaying, m_isFoward = true;
    [NotCopied] public int m_curIndex, m_frameCount;
    [NotCopied] public float m_delta, m_interval;
    Image m_Image;
    List<Sprite> m_spriteCntr;

    bool HasFrames => m_spriteCntr is { Count: > 0 };

    public bool isPlaying
    {
        get => m_isPlaying;
        set
        {
            m_isPlaying = value && HasFrames;
            if (!HasFrames) return;
            m_frameCount = m_spriteCntr.Count;
            m_interval = 1f / frameRate;
        }
    }

    public void Init(List<Sprite> frames)
    {
        m_spriteCntr = frames;
        m_Image = Get<Image>();
        m_curIndex = 0;
        if (isShowDefault && defaultSprrte != null) Show(defaultSprrte);
    }

    public void Play()
    {
        m_curIndex = 0;
        isPlaying = m_isFoward = true;
        SetSprite(0);
    }

    public void PlayReverse()
    {
        isPlaying = true;
        m_isFoward = false;
        SetSprite(m_curIndex);
    }

    public void Pause() => isPlaying = false;
    public void Resume() { if (!m_isPlaying) isPlaying = true; }

    /// <summary>Back to the resting picture: the default one when it is to be shown, else the first.</summary>
    public void Stop()
    {
        if (isShowDefault) Show(defaultSprrte);
        else
        {
            m_curIndex = 0;
            SetSprite(0);
        }
        isPlaying = false;
    }

    public void SetSprite(int index)
    {
        if (HasFrames && index >= 0 && index < m_spriteCntr.Count) Show(m_spriteCntr[index]);
    }

    void Show(Sprite sprite)
    {
        if (m_Image == null) return;
        m_Image.Sprite = sprite;
        if (isSnap) m_Image.SetNativeSize();
    }

    protected override void OnFrame()
    {
        if (!m_isPlaying) return;
        m_delta += Time.Delta;
        if (m_delta <= m_interval) return;
        m_delta = 0;
        m_curIndex += m_isFoward ? 1 : -1;
        if (m_curIndex >= 0 && m_curIndex < m_frameCount)
        {
            SetSprite(m_curIndex);
            return;
        }
        // Over the end: round again, or rest on the picture that is shown, ready to play the other way.
        m_curIndex = isLoop && !m_isFoward ? m_frameCount - 1 : 0;
        if (isLoop) SetSprite(m_curIndex); else isPlaying = false;
    }
}
