namespace CSGames;

/// <summary>The rhythm is a row of drums. A sheep dances to what is tapped in time; more than six of ten notes pass.</summary>
public sealed class AfricanDrumSlotMachineGameLayer : RhythmSlotMachine
{
    const float PassMark = 0.6f;

    public List<Sprite> sheepSpriteList = [];
    [TemplateField] AudioClip spinSound;
    SpriteAnimation sheepSpriteAnimation;

    protected override string RowPath => "SlotMachine/NoteContent";
    protected override string NotesPath => "SlotMachine/MusicScoreImg/MusicScoreParent";
    protected override string ItemKind => "africanDrumNote";
    protected override string ItemTemplate => Prefabs + "AfricanDrumSlotMachinePrefabs/Note";
    protected override float ItemDistance => 170;
    protected override List<Sprite> NotePictures => fruitDefaultSpriteArr;
    protected override Image PictureOf(SceneObject item) => item.getChildByName("Image").Get<Image>();
    protected override AudioClip SpinSound => spinSound;
    protected override bool LocksAfterTurn => false;
    protected override bool DropsPausedRhythm => true;

    public static AfricanDrumSlotMachineGameLayer Create() => CreateHidden<AfricanDrumSlotMachineGameLayer>(61);

    protected override void OnCreated()
    {
        base.OnCreated();
        sheepSpriteAnimation = Object.getChildByName("Sheep").Get<SpriteAnimation>();
        sheepSpriteAnimation.Init(sheepSpriteList);
    }

    protected override void _BranchPause()
    {
        base._BranchPause();
        sheepSpriteAnimation.Pause();
    }

    protected override void PlayTip(string tip) =>
        AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/SlotMachineGame/{tip}.mp3");
    protected override void CountIn() => countDownPanel.Play(0);
    protected override void StopCountIn() => countDownPanel.Reset();
    protected override void Catch(SceneObject note) => sheepSpriteAnimation.Play();

    protected override void ShowResult(bool isLate)
    {
        bool isPassed = CaughtPart > PassMark;
        if (isLate) _onResultCallback(1, 0, 0, 0, 0, 0, "", "", -1, 0);
        else if (isPassed) _onResultCallback(0, 0, 0, 0, 0, ResultMode.Usual, ResultJson, "", -1, 0);
        else _onResultCallback(2, 0, 0, 0, 0, ResultMode.PanelAtOnce, ResultJson, "", -1, 0);
    }
}
