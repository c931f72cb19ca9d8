namespace CSGames;

/// <summary>A dancing figure: runs of pictures for its strokes, the last picture of all in between.</summary>
[Requires(typeof(Image))]
public abstract class DancerAnimation : Component
{
    const float Interval = 0.1f;

    [TemplateField] Sprite[] _spritesList = [];
    float _animTimer;
    int _nowFrameIndex, _playEndFrameIndex;
    bool _isPlayAnim;

    protected override void OnCreated()
    {
        if (_spritesList.Length > 0) Get<Image>().Sprite = _spritesList[0];
    }

    /// <summary>A run steps on from its start, so the picture after that is the first to be seen.</summary>
    public void PlaySpriteAnim(int start, int end) =>
        (_nowFrameIndex, _playEndFrameIndex, _isPlayAnim) = (start, Math.Min(end, _spritesList.Length - 1), true);

    protected override void OnFrame()
    {
        if (_spritesList.Length == 0) return;
        if (!_isPlayAnim)
        {
            Get<Image>().Sprite = _spritesList[^1];
            return;
        }
        _animTimer += Time.Delta;
        if (_animTimer < Interval) return;
        _animTimer -= Interval;
        _isPlayAnim = ++_nowFrameIndex <= _playEndFrameIndex;
        if (_isPlayAnim) Get<Image>().Sprite = _spritesList[_nowFrameIndex];
    }
}
