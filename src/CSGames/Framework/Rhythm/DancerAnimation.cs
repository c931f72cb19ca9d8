namespace CSGames;

/// <summary>A dancing figure: runs of pictures for its strokes, the last picture of all in between.</summary>
[Requires(typeof(Image))]
public sealed class DancerAnimation : Component
{
    const float Interval = 0.1f;

    [TemplateField] Sprite[] _spritesList = [];
    float _animTimer;
    int _nowFrameIndex, _playEndFrameIndex;
    bool _isPlayAnim;

    /// <summary>Shows the first picture at once: the stroke must be seen when it is heard.</summary>
    public void PlaySpriteAnim(int start, int end)
    {
        (_nowFrameIndex, _playEndFrameIndex, _animTimer, _isPlayAnim) = (start, end, 0, true);
        Get<Image>().Sprite = _spritesList[start];
    }

    protected override void OnFrame()
    {
        if (!_isPlayAnim) return;
        _animTimer += Time.Delta;
        if (_animTimer < Interval) return;
        _animTimer -= Interval;
        _isPlayAnim = ++_nowFrameIndex <= _playEndFrameIndex;
        Get<Image>().Sprite = _isPlayAnim ? _spritesList[_nowFrameIndex] : _spritesList[^1];
    }
}
