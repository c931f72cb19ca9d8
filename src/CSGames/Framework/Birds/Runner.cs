namespace CSGames;

/// <summary>ZAZE on his street: the ground that passes, the street light that he leaves behind, and his moves.</summary>
public sealed class Runner : Component
{
    const float TileWidth = 1334;

    [TemplateField] ClipPlayer ani;
    [TemplateField] FrameStrip legs;
    /// <summary>The ground, in tiles.</summary>
    [TemplateField] UiRect street;
    [TemplateField] UiRect streetLigth;
    [TemplateField] Image lightIma;
    /// <summary>Where he picks things up, with all that stands there.</summary>
    [TemplateField] UiRect place;

    float lightX;
    bool isRed;

    protected override void OnCreated() => lightX = streetLigth.AnchoredPosition.x;

    /// <param name="x">From the middle of the screen.</param>
    public void StandAt(float x)
    {
        lightX = x;
        place.AnchoredPosition = new(x, 0);
    }

    /// <summary>"isbreath", "isrun", "ispunch1", "ispunch2" or "ishit"; after the last three he runs on.</summary>
    public void ChangeAnima(string next)
    {
        legs.Enabled = next != "isbreath";
        ani.Play(next);
    }

    public void Reset()
    {
        BGMove(0);
        lightIma.Sprite = BGSpriteSet.Instance.redLigth;
        ChangeAnima("isbreath");
    }

    /// <summary>Each frame in which he runs.</summary>
    public void BGMove(float distance)
    {
        street.AnchoredPosition = new(-(distance % TileWidth), street.AnchoredPosition.y);
        streetLigth.AnchoredPosition = new(lightX - distance, streetLigth.AnchoredPosition.y);
        if (isRed != (distance == 0)) lightIma.Sprite = BGSpriteSet.Instance.greenLight;
        isRed = distance == 0;
        if (!AppConfig.isDebug) return;
        if (Keys.WentDown("W")) ChangeAnima("isrun");
        if (Keys.WentDown("A")) ChangeAnima("ispunch1");
        if (Keys.WentDown("D")) ChangeAnima("ispunch2");
    }
}
