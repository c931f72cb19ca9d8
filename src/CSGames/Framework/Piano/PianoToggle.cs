namespace CSGames;

/// <summary>The sliding switch of the melody games. A new one stands on the real piano.</summary>
public sealed class PianoToggle : PianoSwitch<PianoToggle>
{
    protected override void OnCreated()
    {
        base.OnCreated();
        Show(PianoOrKey.isPiano);
    }

    /// <summary>The listeners hear of it only when the control turns, and not during a pause.</summary>
    public void setState(bool isPiano)
    {
        PianoOrKey key = isPiano ? PianoOrKey.isPiano : PianoOrKey.isKeyBorad;
        if (Get<Toggle>().IsOn != isPiano && TakesTaps) SetState(key);
        else Show(key);
    }
}
