namespace CSGames;

/// <summary>The little band in its newer form: the material says who has a real instrument, and every score is laid out alike.</summary>
public sealed class GRhythm_NewRhythmInstrumentIdentifyGame : GRhythm_RhythmInstrumentIdentifyGame
{
    const int RealInstrument = 1;

    AudioSource _audioSource;
    AudioClip tambourineClip;
    int musicalInstrumentsNum;

    protected override bool HasDrum => musicalInstrumentsNum != RealInstrument;
    protected override RecordingOptions Recording => base.Recording with { Looks = 80, FailureToast = message => "录屏失败," + message };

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

    protected override void Read(JsonNode material)
    {
        base.Read(material);
        musicalInstrumentsNum = material.Int("testRealInstrument");
        (data.baseNoteWidth, data.lineSpaceHeight, data.trackSpace, data.headMeasureNum) = (180, 20, 150, 0);
    }

    protected override void SoundTap() => _audioSource.PlayOnce(tambourineClip);
}
