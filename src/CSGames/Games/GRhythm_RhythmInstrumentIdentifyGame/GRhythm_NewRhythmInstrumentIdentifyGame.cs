namespace CSGames;

/// <summary>The little band in its newer form: the material says who has a real instrument, and every score is laid out alike.</summary>
public sealed class GRhythm_NewRhythmInstrumentIdentifyGame : GRhythm_RhythmInstrumentIdentifyGame
{
    AudioSource _audioSource;
    AudioClip tambourineClip;

    protected override RhythmInstrumentIdentifyGameJsonData Data { get; } = new NewRhythmInstrumentIdentifyGameJsonData();
    protected override float BandStart => 10;

    protected override RecordingOptions Recording => new(StartPlayGame)
    {
        Filming = new() { Looks = 80, FailureToast = message => "录屏失败," + message },
        Ending = new() { Done = DoneButton.Shares, Unsent = UnsentTake.StaysUnseen },
    };

    protected override void OnCreated()
    {
        base.OnCreated();
        _audioSource = Object.Add<AudioSource>();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        tambourineClip = LittleGameAssetsTools.Load<AudioClip>("GRhythm_RhythmInstrumentIdentifyGame/Media/mp3/tambourine");
    }

    protected override void SoundTap() => _audioSource.PlayOnce(tambourineClip);
}
