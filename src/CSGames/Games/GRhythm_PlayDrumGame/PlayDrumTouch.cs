namespace CSGames;

/// <summary>The drum that the child strikes: it gives way, and a ring opens around it. What sounds is the music alone.</summary>
[Requires(typeof(StrokePad))]
public sealed class PlayDrumTouch : Component
{
    const float RingTime = 0.5f;

    [TemplateField] Image touchImg, ringEffectImg;
    [TemplateField] Sprite button_act, button_pushed;
    [NotCopied] public Action Struck;

    protected override void OnCreated()
    {
        StrokePad pad = Get<StrokePad>();
        pad.Up = _ => touchImg.Sprite = button_act;
        pad.Down = _ =>
        {
            if (!Enabled) return;
            touchImg.Sprite = button_pushed;
            Tween.Kill(ringEffectImg);
            Tween.Kill(ringEffectImg.Transform);
            ringEffectImg.Color = ringEffectImg.Color.WithAlpha(1);
            ringEffectImg.Transform.LocalScale = Vector3.one;
            Tween.Fade(ringEffectImg, 0, RingTime);
            Tween.Scale(ringEffectImg.Transform, 1.5f, RingTime);
            Struck?.Invoke();
        };
    }
}
