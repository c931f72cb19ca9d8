namespace CSGames;

/// <summary>
/// The crocodile with a melodica's keys on the screen: it counts in, listens more closely and passes over mistakes in silence.
/// </summary>
public sealed class NewSmallCrocodileGame : SmallCrocodileGame
{
    const int Tolerance = 14;

    [TemplateField] PictureKeyboard keyboardBgObj;
    CountIn countIn;

    /// <summary>The child has turned the switch during the game.</summary>
    [NotCopied] public bool isCilckPiano;

    protected override bool HasBegun => false;
    protected override bool HasKeys => true;
    protected override bool TellsMistakes => false;
    protected override float RecordDelay => 0.5f;

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new CountIn(this, PlayGame);
    }

    protected override void _InitData(JsonNode node)
    {
        base._InitData(node);
        keyboardBgObj.ServeTune(Pitches);
    }

    protected override void InitPanel(JsonNode material)
    {
        countIn.Stop();
        SetIsHidePauseButton(true);
        correctPitchValue = Tolerance;
        keyboardBgObj.Dress(material, hasMasks: true);
    }

    public void ReloadKeyBoard() => keyboardBgObj.ReloadKeyBoard();

    protected override void _BranchPlay() => countIn.Start();

    protected override void _BranchPause()
    {
        log("暂停");
        countIn.Stop();
        base._BranchPause();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        keyboard.isCanClickKey = !IsCardOver;
    }

    protected override void ChangeMode()
    {
        base.ChangeMode();
        if (isCilckPiano) RebuildCard();
        isCilckPiano = false;
    }

    protected override void Hear(float fre, bool isNewTone)
    {
        if (IsPiano) base.Hear(fre, isNewTone);
    }

    protected override void EndCard()
    {
        // A card that has outstayed its time keeps its stars here.
        isEndCountdown = false;
        AudioManager.Instance.StopMp3();
        base.EndCard();
    }
}
