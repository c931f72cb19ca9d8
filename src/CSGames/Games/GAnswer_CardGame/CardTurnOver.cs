using System.Collections;

namespace CSGames;

public enum CardState { Front, Back }
/// <summary>Is the answer that a card proposes right?</summary>
public enum CardRoW { right, wrong }

/// <summary>A card with two faces. It turns by way of its edge, where neither can be seen.</summary>
public sealed class CardTurnOver : Component
{
    static readonly Vector3 Edge = new(0, 90, 0);

    public SceneObject mFront, mBack;
    /// <summary>The face it shows first.</summary>
    public CardState mCardState = CardState.Front;
    public CardRoW mCardRoW = CardRoW.right;
    /// <summary>For each half of a turn.</summary>
    public float mTime = 0.3f;
    public bool isActive { get; private set; }

    protected override void OnCreated() => Init();

    public void Init() => Show(mCardState == CardState.Front);

    /// <summary>At once.</summary>
    public void Show(bool isFront)
    {
        mFront.Transform.LocalEulerAngles = isFront ? Vector3.zero : Edge;
        mBack.Transform.LocalEulerAngles = isFront ? Edge : Vector3.zero;
    }

    public void StartFront() => Turn(mBack, mFront);
    public void StartBack() => Turn(mFront, mBack);

    void Turn(SceneObject from, SceneObject to) { if (!isActive) StartRoutine(Turning(from.Transform, to.Transform)); }

    IEnumerator Turning(Transform from, Transform to)
    {
        isActive = true;
        Tween.Rotate(from, Edge, mTime).SetEase(Ease.InSine);
        for (float left = mTime; left >= 0; left -= Time.Delta) yield return null;
        Tween.Rotate(to, Vector3.zero, mTime).SetEase(Ease.OutSine);
        isActive = false;
    }
}

/// <summary>A tap plays the sound beside it, once at a time.</summary>
public sealed class CardGameAudioPlay : Component
{
    protected override void OnCreated()
    {
        AudioSource source = Get<AudioSource>();
        Get<Button>().Clicked.Add(() => { if (!source.IsPlaying) source.Play(); });
    }
}
