using StageEngine;

namespace CSAppScripts;

/// <summary>How strong a beat is: the number of its click and of the bars that its mark shows.</summary>
public enum TempoMode { None, Weak, SecondStrong, Strong }

/// <summary>The mark of one beat: up to three bars that flash when it sounds.</summary>
public sealed class TempoItem : Component
{
    [TemplateField] Image[] objArr;
    [TemplateField] Color32 deflautCor = new(255, 215, 54), highlightCor = new(255, 215, 54), highlightCor1 = new(104, 240, 240);

    TempoMode mode = TempoMode.Strong;
    Color32 flash;
    float age, period;

    public TempoMode getMode() => mode;

    public TempoMode switchMode()
    {
        mode = mode == TempoMode.Strong ? TempoMode.None : mode + 1;
        showMode(mode);
        return mode;
    }

    public void showMode(TempoMode m)
    {
        for (int k = 0; k < objArr.Length; k++) objArr[k].Object.Active = k < (int)m;
    }

    public void showInit(TempoMode weight)
    {
        Object.Active = true;
        mode = weight;
        Rest();
        showMode(weight);
    }

    public void hidden() => Object.Active = false;

    /// <summary>At the start of a beat. In blink mode 1 the marks of the other beats flash too.</summary>
    public void showHighLight(bool highlight, float period, int blinkingMode)
    {
        Rest();
        if (!highlight && blinkingMode != 1) return;
        flash = highlight && blinkingMode == 1 ? highlightCor1 : highlightCor;
        (age, this.period) = (0, period);
        Paint(flash);
    }

    void Rest()
    {
        period = 0;
        Paint(deflautCor);
    }

    /// <summary>The flash stands for a quarter of the beat, then goes on from a third of the way.</summary>
    protected override void OnFrame()
    {
        if (period <= 0) return;
        age += Time.Delta;
        if (age < period / 4) return;
        float part = 1 / 3f + 2 * (age / period - 0.25f);
        if (part >= 1) Rest();
        else Paint(Color.Lerp(flash, deflautCor, part));
    }

    void Paint(Color color) { foreach (Image bar in objArr) bar.Color = color; }
}
