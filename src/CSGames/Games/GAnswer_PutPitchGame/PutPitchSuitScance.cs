namespace CSGames;

/// <summary>A pillar with a seat for one singer. The higher its note, the higher it stands.</summary>
public sealed class PutPitchSuitScance : Component
{
    const float ReachAbove = 130;
    static readonly Color TextCol = new(251 / 255f, 208 / 255f, 70 / 255f);

    // Set by the template
    public Image pillar;
    public SceneObject seat;
    /// <summary>Normal, wrong, right.</summary>
    public Sprite[] Bgcolor = [];

    /// <summary>Who sits here, or nobody.</summary>
    [NotCopied] public PutPitchPlayerCtrl TargeObj { get; set; }
    [NotCopied] public int weight { get; private set; }

    public void Stand(int note, float x, float height)
    {
        Again();
        weight = note;
        Object.Name = "Pillar" + note;
        Rect.AnchoredPosition = new(x, 0);
        Rect.SizeDelta = new(Rect.SizeDelta.x, height);
    }

    /// <summary>Somebody who is let go over the pillar, or a little above it, is meant to sit on it.</summary>
    public bool Reaches(Vector3 place)
    {
        Vector3 at = Transform.ToLocalPoint(place);
        Rect box = Rect.LocalRect;
        return at.x >= box.x && at.x < box.xMax && at.y >= box.y && at.y < box.yMax + ReachAbove;
    }

    public void PlayAni() => pillar.Color = TextCol;
    public void EndPlayAni() => pillar.Color = Color.white;

    /// <summary>Free again, as before the first answer.</summary>
    public void Again()
    {
        TargeObj = null;
        EndPlayAni();
        pillar.Sprite = Bgcolor[0];
    }

    public bool Judge(bool isRight)
    {
        pillar.Sprite = Bgcolor[isRight ? 2 : 1];
        if (TargeObj != null) TargeObj.ShowResult(isRight);
        return isRight;
    }
}
