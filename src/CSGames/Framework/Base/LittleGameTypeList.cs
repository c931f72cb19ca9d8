using static CSGames.GameDialog;

namespace CSGames;

/// <summary>The panel that tells a result in words.</summary>
public enum GameDialog { DialogPanel, LiteracyClassResultPanel, PianoClassDialogPanel }

/// <summary>Hosts that treat some games in a way of their own.</summary>
[Flags]
public enum HostKind { None = 0, Lesson = 1, Homework = 2, QuestionBank = 4, Show = 8, Stage = 16 }

/// <summary>
/// A game type: its name, the folder that holds its content, the template it is built from, and what is special about it.
/// </summary>
public sealed class LGameInfo
{
    /// <param name="template">Below the folder. Types without one have no game of their own.</param>
    internal LGameInfo(int gameType, string gameName, string folder = "", string template = null)
    {
        this.gameType = gameType;
        this.gameName = gameName;
        gameDirName = folder.Trim().ToLowerInvariant();
        templatePath = template == null ? "" : (folder + "/" + template).ToLowerInvariant();
        templateName = template == null ? "" : template[(template.LastIndexOf('/') + 1)..];
    }

    public int gameType { get; }
    public string gameName { get; }
    public string gameDirName { get; }
    public string templatePath { get; }
    public string templateName { get; }

    // For hosts and for the check of a material

    /// <summary>It brings all that it plays.</summary>
    public bool NeedsNoMaterial { get; init; }
    /// <summary>Without the pictures of its material it would show empty cards, or nothing.</summary>
    public bool AsksWithPictures { get; init; }
    /// <summary>Without the sounds of its material nobody could answer.</summary>
    public bool AsksWithSounds { get; init; }
    /// <summary>Each player has a sound: without one that is silent the others play on, but not without any.</summary>
    public bool IsBand { get; init; }
    /// <summary>It plays a packaged score in place of one that the service does not have.</summary>
    public bool HasOwnScore { get; init; }
    /// <summary>The score only gives the time, in which rests are tapped too; a picture shows the music.</summary>
    public bool CountsRests { get; init; }
    /// <summary>It is sung or played on a real instrument: without a microphone there is nothing to win.</summary>
    public bool IsOnlyHeard { get; init; }
    /// <summary>It films the child with the camera itself, and a stage takes its film over.</summary>
    public bool FilmsItself { get; init; }
    /// <summary>It shows its own end, and is left after it.</summary>
    public bool ShowsOwnEnd { get; init; }
    /// <summary>These hosts show their result panel all the same.</summary>
    public HostKind ResultToldIn { get; init; }
    public bool ShowsOwnEndIn(HostKind host) => ShowsOwnEnd && (ResultToldIn & host) == 0;
    /// <summary>In a lesson nothing is shown after it.</summary>
    public bool GoesOnAtOnce { get; init; }
    /// <summary>It needs a moment to fall silent before its screen closes.</summary>
    public bool LeavesLate { get; init; }
    /// <summary>These hosts close it at once all the same.</summary>
    public HostKind LeavesAtOnceIn { get; init; }
    public bool LeavesLateIn(HostKind host) => LeavesLate && (LeavesAtOnceIn & host) == 0;
    /// <summary>Its world lies behind the screen, where the homework screen has a picture.</summary>
    public bool CoversHost { get; init; }
    /// <summary>In a lesson the material that the service tells counts, not that of the lesson's document.</summary>
    public bool TakesServiceMaterial { get; init; }
    public GameDialog Dialog { get; init; }
    /// <summary>These hosts know it by another look.</summary>
    public (GameDialog Dialog, HostKind Hosts) OtherDialog { get; init; }
    public GameDialog DialogIn(HostKind host) => (OtherDialog.Hosts & host) == 0 ? Dialog : OtherDialog.Dialog;
}

/// <summary>Every game type there is. Retired ones keep their number and name.</summary>
public static class LittleGameTypeList
{
    public static readonly List<LGameInfo> gameInfoList =
    [
        new(-2, "大挑战", "MusicChallengeScene"),
        new(-1, "舞台秀", "MoreVideoRecordGame"),
        new(-3, "AI视唱", "AISingMusicScene"),
        new(0, "公用文件", "Common"),
        new(1, "击落小鸟", "GWait_ShotDownGame", "Prefabs/ShotDownGame/ShotDownBirdGameLayer") { HasOwnScore = true },
        new(2, "音程解救小鸟", "GWait_TwoBirdGame", "Prefabs/TwoBirdGame/TwoBirdGameLayer") { HasOwnScore = true, LeavesLate = true },
        new(3, "卡牌游戏", "GAnswer_CardGame", "Prefabs/GAnswer_CardGame") { AsksWithPictures = true },
        new(4, "天枰游戏", "GAnswer_BalanceGame", "Prefabs/GAnswer_BalanceGame"),
        new(5, "时值游戏"),
        new(6, "音高游戏", "GAnswer_PutPitchGame", "Prefabs/GAnswer_PutPitchGame") { AsksWithSounds = true },
        new(7, "宫格游戏", "GAnswer_NinePlaceGame", "Prefabs/Prefabs/GAnswer_NinePlaceGame") { AsksWithPictures = true },
        new(8, "选择题", "GAnswer_ChoiceGameOld", "Prefabs/Prefabs/GAnswer_ChoiceGameOld")
        {
            AsksWithPictures = true,
            TakesServiceMaterial = true,
        },
        new(9, "音准解救小鸟", "GWait_PutBirdGame", "Prefabs/FiveBirdGame/FiveBirdGameLayer") { HasOwnScore = true, LeavesLate = true },
        new(10, "摆放小鸟", "GWait_PutBirdGame", "Prefabs/PutBirdGame/PutBirdGameLayer") { HasOwnScore = true },
        new(11, "节拍游戏", "GRhythm_RhythmBirdGame", "Prefabs/RhythmBirdGame/RhythmBirdGameLayer") { HasOwnScore = true },
        new(12, "灯泡摆放", "GAnswer_LearnStaveGame", "Prefabs/Prefabs/GAnswer_LearnStaveGame") { NeedsNoMaterial = true },
        new(13, "拖拽小节线", "GAnswer_DragBarLineGame", "Prefabs/Prefabs/GAnswer_DragBarLineGame") { HasOwnScore = true },
        new(14, "视唱游戏", "GRhythm_MNModeSingLayer", "Prefabs/MNModeSingLayer")
        {
            IsOnlyHeard = true,
            HasOwnScore = true,
            ShowsOwnEnd = true,
            TakesServiceMaterial = true,
        },
        new(15, "用鼓打节奏", "GRhythm_PlayDrumGame", "Prefabs/PlayDrumGame/PlayDrumGameLayer") { HasOwnScore = true },
        new(16, "图片版-拖拽小节线", "GAnswer_PlaceBarLines", "Prefabs/Prefabs/GAnswer_PlaceBarLines") { AsksWithPictures = true },
        new(17, "图片版-敲击单位拍", "GRhythm_KnockDrumGame", "Prefabs/KnockDrumGame") { CountsRests = true },
        new(18, "节奏鼓(非洲鼓)", "GRhythm_RhythmDrumGame", "Prefabs/RhythmDrum/GRhythm_RhythmDrumGamePrefab")
        {
            Dialog = LiteracyClassResultPanel,
        },
        new(19, "拼图游戏(拼乐器)", "GSimple_Puzzle", "Prefabs/PuzzleGame/PuzzleGame")
        {
            AsksWithPictures = true,
            Dialog = LiteracyClassResultPanel,
        },
        new(20, "小火车综合音乐能力", "GAnswer_InstrumentClassify", "Prefabs/AIGameInstrument/InstrumentClassifyPre")
        {
            AsksWithPictures = true,
            Dialog = LiteracyClassResultPanel,
        },
        new(21, "身体打击乐(跳舞的Fimbro)", "GRhythm_BodyPercussion", "Prefabs/BodyPercussion/BodyPercussionPanel")
        {
            Dialog = LiteracyClassResultPanel,
        },
        new(22, "音高游戏(跳动的音符)", "GSimple_PitchGame", "Prefabs/PitchGame/PitchGame")
        {
            NeedsNoMaterial = true,
            Dialog = LiteracyClassResultPanel,
        },
        new(23, "音乐合成", "GSimple_MusicSynthesis", "Prefabs/MusicSynthesisPanel")
        {
            IsBand = true,
            CoversHost = true,
            Dialog = LiteracyClassResultPanel,
        },
        new(24, "虚拟乐器", "GSimple_01VirtualMusical", "Prefabs/VirtualMusical/VirtualMusicalGame")
        {
            Dialog = LiteracyClassResultPanel,
            TakesServiceMaterial = true,
        },
        new(25, "生成素养课选择题", "GAnswer_LiteracyClassSelection", "Prefabs/Prefabs/GAnswer_LiteracyClassSelection")
        {
            AsksWithPictures = true,
            Dialog = LiteracyClassResultPanel,
        },
        new(26, "生成素养课排序", "GAnswer_LiteracyClassSort", "Prefabs/Prefabs/GAnswer_LiteracyClassSort")
        {
            AsksWithPictures = true,
            GoesOnAtOnce = true,
            Dialog = LiteracyClassResultPanel,
            TakesServiceMaterial = true,
        },
        new(27, "节奏啄木鸟", "GWait_PeckerGame", "Prefabs/PeckerGame/PeckerGame")
        {
            ShowsOwnEnd = true,
            ResultToldIn = HostKind.Lesson | HostKind.Homework | HostKind.QuestionBank,
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson | HostKind.QuestionBank),
        },
        new(28, "乐器拼装", "GSimple_PuzzleMusical", "Prefabs/Prefabs/PuzzleMusicalPanel"),
        new(29, "送小精灵回家", "GAnswer_LearnStaveGame", "Prefabs/Prefabs/GAnswer_NewLearnStaveGame") { AsksWithSounds = true },
        new(30, "别踩白块", "GRhythm_WhiteBlock", "Prefabs/Prefabs/GRhythm_WhiteBlock"),
        new(31, "送小鸟回窝（高低音换UI版）", "GAnswer_PutPitchGame", "Prefabs/GAnswer_NewPutPitchGame")
        {
            AsksWithSounds = true,
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson | HostKind.QuestionBank),
        },
        new(32, "灯泡游戏（换萤火虫UI版）", "GSimple_PitchGame", "Prefabs/PitchGame/PitchGame_new")
        {
            NeedsNoMaterial = true,
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson | HostKind.QuestionBank),
        },
        new(33, "tita练习曲", "GRhythm_TiTaGame", "Prefabs/Prefabs/TiTaGamePrefab")
        {
            HasOwnScore = true,
            ShowsOwnEnd = true,
            ResultToldIn = HostKind.Lesson | HostKind.Homework | HostKind.QuestionBank,
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson | HostKind.QuestionBank),
        },
        new(34, "天平（换UI版）", "GAnswer_NewBalanceGame", "Prefabs/GAnswer_NewBalanceGame")
        {
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson | HostKind.QuestionBank),
        },
        new(35, "划分小节线（香肠版）", "GAnswer_PlaceBarLines", "Prefabs/Prefabs/GAnswer_NewPlaceBarLines")
        {
            AsksWithPictures = true,
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson | HostKind.QuestionBank),
        },
        new(36, "灯泡(原版)", "GRhythm_DanceLineGame", "Prefabs/GRhythm_DanceLineGame"),
        new(37, "跳舞的线", "GRhythm_DanceLineGame", "Prefabs/GRhythm_DanceLineGame")
        {
            ShowsOwnEnd = true,
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson | HostKind.QuestionBank),
        },
        new(38, "找茬", "GSimple_FindDifference", "Prefabs/Prefabs/GSimple_FindDifference")
        {
            AsksWithPictures = true,
            AsksWithSounds = true,
        },
        new(39, "打擂-选择题"),
        new(40, "涂色", "GSimple_FillColorGame", "Prefabs/Prefabs/FillColorGamePre") { AsksWithPictures = true },
        new(41, "跳一跳"),
        new(42, "太鼓达人", "GRhythm_TaikoExpert", "Prefabs/Prefabs/PanelTaikoExpert"),
        new(43, "跳舞的小人", "GRhythm_DancePeopleGame", "Prefabs/DancePeopleGame/DancePeopleGamePanel"),
        new(44, "置换拼图", "GSimple_ExchangePuzzle", "Prefabs/Prefabs/ExchangePuzzlePre") { AsksWithPictures = true },
        new(45, "八分音符", "GRhythm_QuaverJumpGame", "Prefabs/Prefabs/QuaverJumpPrefab"),
        new(46, "音高测量", "GSimple_PitchTest", "Prefabs/Prefabs/PanelPitchTest") { NeedsNoMaterial = true },
        new(47, "跟随光标鱼", "GRhythm_CursorFishGame", "Prefabs/Prefabs/GRhythm_CursorFishGamePractice")
        {
            ShowsOwnEnd = true,
            ResultToldIn = HostKind.Lesson | HostKind.QuestionBank,
            Dialog = LiteracyClassResultPanel,
            OtherDialog = (DialogPanel, HostKind.QuestionBank),
            TakesServiceMaterial = true,
        },
        new(48, "保卫家园", "GRhythm_BounceOffMasterGame", "Prefabs/Prefabs/BounceOffMasterPrefab")
        {
            IsOnlyHeard = true,
            OtherDialog = (LiteracyClassResultPanel, HostKind.Lesson),
        },
        new(49, "拯救小鱼", "GWait_EatFishGame", "Prefabs/GWait_EatFishGamePrefab")
        {
            NeedsNoMaterial = true,
            IsOnlyHeard = true,
        },
        new(50, "钢琴-打飞机"),
        new(51, "钢琴-打地鼠"),
        new(52, "非洲鼓-创意卡"),
        new(53, "捕鱼", "GWait_FishingGame", "Prefabs/FishingGame/GWait_FishingGamePrefab") { IsOnlyHeard = true },
        new(54, "尤克里里拍照", "GShow_TakePhotoGame", "Prefabs/TakePhotoGame") { GoesOnAtOnce = true },
        new(55, "ZAZE回家（选择题）", "GAnswer_ZAZEGoHome", "Prefabs/Prefabs/PanelZAZEGoHome")
        {
            AsksWithPictures = true,
            AsksWithSounds = true,
        },
        new(56, "创意节奏（单声部）", "GSimple_RhythmCreation", "Prefabs/PanelRhythmCreation_Mono") { TakesServiceMaterial = true },
        new(57, "创意节奏（多声部）"),
        new(58, "水果节奏", "GRhythm_RhythmFruitGame", "Prefabs/RhythmFruitGame/GRhythm_RhythmFruitGamePrefab")
        {
            Dialog = LiteracyClassResultPanel,
            OtherDialog = (DialogPanel, HostKind.QuestionBank),
        },
        new(59, "吃彩虹糖", "GRhythm_EatRainbowSugarGame", "Prefabs/Prefabs/EatRainbowSugarPrefab")
        {
            ShowsOwnEnd = true,
            ResultToldIn = HostKind.Lesson | HostKind.Homework,
        },
        new(60, "老虎机（节奏回拍）", "GSimple_AfricanDrumSlotMachineGame", "Prefabs/SlotMachineGame/SlotMachineGameLayer")
        {
            HasOwnScore = true,
            Dialog = LiteracyClassResultPanel,
        },
        new(61, "老虎机（非洲鼓）", "GSimple_AfricanDrumSlotMachineGame", "Prefabs/AfricanDrumSlotMachinePrefabs/AfricanDrumSlotMachineGameLayer")
        {
            HasOwnScore = true,
            Dialog = LiteracyClassResultPanel,
        },
        new(62, "节奏乐器（小火车）", "GRhythm_RhythmInstrumentGame", "Prefabs/RhythmInstrumentGame/GRhythm_RhythmInstrumentGamePrefab")
        {
            Dialog = LiteracyClassResultPanel,
            OtherDialog = (DialogPanel, HostKind.QuestionBank),
        },
        new(63, "选择题（改UI）", "GAnswer_ChoiceGame", "Prefabs/ChoiceGameMain")
        {
            AsksWithPictures = true,
            AsksWithSounds = true,
        },
        new(64, "节奏乐器（视频）", "GRhythm_RhythmInstrumentIdentifyGame",
            "Prefabs/RhythmInstrumentIdentifyGame/GRhythm_RhythmInstrumentIdentifyGamePrefab")
        {
            Dialog = LiteracyClassResultPanel,
            OtherDialog = (DialogPanel, HostKind.QuestionBank),
        },
        new(65, "跟随光标鱼（示范）", "GRhythm_CursorFishGame", "Prefabs/Prefabs/GRhythm_CursorFishDemoGamePractice"),
        new(66, "选择题（Morwick）", "GAnswer_ZAZEGoHome", "Prefabs/Prefabs/PanelZAZEGoHome_New")
        {
            AsksWithPictures = true,
            AsksWithSounds = true,
        },
        new(67, "游戏（Dabrin）", "GSimple_GramophoneGame", "Prefabs/Prefabs/GramophoneGame") { AsksWithSounds = true },
        new(68, "节奏游戏", "GRhythm_RhythmGame", "Prefabs/PanelRhythmGame"),
        new(69, "模拟游戏2d", "GSimple_AnalogInstrument", "Prefabs/Prefabs/PanelAnalogInstrument"),
        new(70, "节奏按钟", "GRhythm_RhythmPressClock", "Prefabs/Prefabs/RhythmPressClockMainPre"),
        new(71, "民乐拍照", "GShow_TakePhotoGame", "Prefabs/TakePhotoGame2"),
        new(72, "音乐合成-按钟", "GSimple_MusicSynthesis", "Prefabs/MusicSynthesis_PressClock/MusicSynthesis_PressClockPanel")
        {
            IsBand = true,
            CoversHost = true,
        },
        new(73, "击落小鸟-按钟", "GWait_ShotDownGame", "Prefabs/ShotDownGame/ShotDownBirdGameLayer_new") { HasOwnScore = true },
        new(74, "拖动认识键盘", "GAnswer_DragKeyboardGame", "Prefabs/DragKeyboardPrefabs/DragKeyboardGameLayer")
        {
            HasOwnScore = true,
            Dialog = PianoClassDialogPanel,
        },
        new(75, "拖动动物到键盘音区", "GAnswer_DragAnim", "Prefabs/Prefabs/PanelDragAnim") { Dialog = PianoClassDialogPanel },
        new(76, "点亮2黑键和3黑键", "GAnswer_LightenPianoKey", "Prefabs/Prefabs/PanelLightenPianoKey")
        {
            NeedsNoMaterial = true,
            Dialog = PianoClassDialogPanel,
        },
        new(77, "图片演奏2黑键和3黑键（废弃）"),
        new(78, "认识双手键盘指法", "GAnswer_KnowFingering", "Prefabs/Prefabs/PanelKnowFingering") { Dialog = PianoClassDialogPanel },
        new(79, "键盘区分左右手", "GRhythm_DiffLeftRightHand", "Prefabs/PanelDiffLeftRightHand") { Dialog = PianoClassDialogPanel },
        new(80, "AI舞台秀", "GShow_REVerirGame", "Prefabs/REVerirGame/REVerirGame") { FilmsItself = true },
        new(81, "双手节奏练习键盘", "GRhythm_HandCatchMonster", "Prefabs/Prefabs/HandCatchMonsterPanel")
        {
            Dialog = PianoClassDialogPanel,
        },
        new(82, "键盘视频示范和跟停", "GRhythm_MovePicturePlayGame", "Prefabs/MovePicturePlayGamePrefabs/MovePicturePlayGamePractice")
        {
            HasOwnScore = true,
            Dialog = PianoClassDialogPanel,
        },
        new(83, "键盘单个图片演奏", "GWait_SinglePicturePlayGame", "Prefabs/SinglePicturePlayGamePrefabs/SinglePicturePlayGameLayer")
        {
            HasOwnScore = true,
            Dialog = PianoClassDialogPanel,
        },
        new(84, "Mirvet键盘示范跟停", "GRhythm_MovePicturePlayGame", "Prefabs/MovePicturePlayGamePrefabs/MovePicturePlayGamePractice")
        {
            HasOwnScore = true,
            LeavesLate = true,
            LeavesAtOnceIn = HostKind.QuestionBank | HostKind.Show,
            Dialog = PianoClassDialogPanel,
        },
        new(85, "钢琴w2体验音乐快慢", "GRhythm_ExperienceRhythmGame", "Prefabs/ExperienceRhythmGamePrefabs/ExperienceRhythmGameLayer")
        {
            HasOwnScore = true,
            Dialog = PianoClassDialogPanel,
            OtherDialog = (DialogPanel, HostKind.QuestionBank),
        },
        new(86, "键盘单个图片演奏(1)", "GWait_RhythmPressClockNew2", "Prefabs/SmallCrocodileGamePrefab") { HasOwnScore = true },
        new(87, "钢琴旋律记忆", "GWait_PianoGameSnowMonster", "Prefabs/GWait_PianoGameSnowMonsterPrefab"),
        new(88, "钢琴大谱表", "GRhythm_PianoGameForMusicScore", "Prefabs/PianoGameForMusicScore"),
        new(89, "钢琴认音高", "GRhythm_StudyPitchGame", "Prefabs/GRhythm_StudyPitchGamePrefab"),
        new(90, "钢琴旋律创作", "GSimple_PianoGameMusicCreation", "Prefabs/Prefabs/PianoGameMusicCreation"),
        new(91, "新按钟游戏", "GWait_RhythmPressClockNew2", "Prefabs/GWait_RhythmPressClockNew2") { HasOwnScore = true },
        new(92, "新节拍游戏", "GRhythm_RhythmBirdGame", "Prefabs/RhythmBirdGame/NewRhythmBirdGameLayer") { HasOwnScore = true },
        new(93, "来视唱啦", "GRhythm_SingFruitGame", "Prefabs/SingFruitGamePrefabs/SingFruitGameLayer")
        {
            IsOnlyHeard = true,
            CoversHost = true,
        },
        new(94, "榨水果汁玩节奏", "GRhythm_RhythmFruitGame", "Prefabs/RhythmFruitGame/GRhythm_RhythmFruitGamePrefab"),
        new(95, "快乐接水果", "GRhythm_RhythmFruitGame", "Prefabs/RhythmFruitGame/GRhythm_RhythmFruitGamePrefab"),
        new(96, "来吹奏啦", "GWait_RhythmPressClockNew2", "Prefabs/GWait_RhythmPressClockNew2")
        {
            HasOwnScore = true,
            IsOnlyHeard = true,
        },
        new(97, "小小演奏家", "GRhythm_RhythmInstrumentGame", "Prefabs/RhythmInstrumentGame/GRhythm_RhythmInstrumentGamePrefab"),
        new(98, "素养节奏乐器（视频）"),
        new(99, "糖豆炮弹认音符", "GWait_ShotDownGame", "Prefabs/ShotDownGame/ShotDownBirdGameLayer_new") { HasOwnScore = true },
        new(100, "新创作小舞台", "GSimple_MusicSynthesis", "Prefabs/MusicSynthesisPanel")
        {
            IsBand = true,
            CoversHost = true,
            Dialog = LiteracyClassResultPanel,
            OtherDialog = (DialogPanel, HostKind.QuestionBank | HostKind.Stage),
        },
        new(101, "新小乐队之歌", "GRhythm_RhythmInstrumentIdentifyGame",
            "Prefabs/RhythmInstrumentIdentifyGame/GRhythm_RhythmInstrumentIdentifyGamePrefab"),
        new(102, "口风琴单个唱名谱", "GWait_RhythmPressClockNew2", "Prefabs/SmallCrocodileGamePrefab")
        {
            AsksWithPictures = true,
            HasOwnScore = true,
        },
        new(103, "新天平游戏", "GAnswer_BalanceNewGame", "Prefabs/GAnswer_BalanceNewGame"),
        new(104, "划分小节线（卡车版）", "GAnswer_PlaceBarLines", "Prefabs/Prefabs/GAnswer_NewPlaceBarLines2") { AsksWithPictures = true },
        new(105, "新舞台秀", "GShow_REVerirGame", "Prefabs/REVerirGameNew/REVerirGameNew") { FilmsItself = true },
        new(106, "送小精灵回家-新版", "GAnswer_LearnStaveGame", "Prefabs/Prefabs/GAnswer_NewLearnStaveGame") { AsksWithSounds = true },
        new(107, "新-音高游戏", "GAnswer_PutPitchGame", "Prefabs/GAnswer_PutPitchGameNew2") { AsksWithSounds = true },
        new(108, "体态律动", "GShow_BodyRhythm", "Prefabs/BodyRhythm/BodyRhythmPanel") { FilmsItself = true },
        new(109, "素养五线谱", "GRhythm_PianoGameForMusicScore", "Prefabs/NewPianoGameForMusicScore"),
        new(110, "素养单个唱名谱", "GWait_SinglePianoBeat", "Prefabs/Prefabs/SinglePianoBeat"),
        new(111, "钢琴指法3d", "GRhythm_PianoFingering3D", "Prefabs/GRhythm_PianoFingering3D") { NeedsNoMaterial = true },
        new(112, "和弦蛋瀑布流", "GRhythm_ChordEggWaterfall", "Prefabs/GRhythm_ChordEggWaterfall"),
        new(113, "听唱互动", "GWait_ListenSingGame", "Prefabs/ListenSingGame/ListenSingGameLayer") { IsOnlyHeard = true },
        new(114, "听力按钟", "GWait_PlayBellSpiritZAZE", "Prefabs/PlayBellSpiritZAZE/PlayBellSpiritZAZE"),
        new(115, "没有代码--键盘单个图片演奏", "GWait_SinglePicturePlayGame", "Prefabs/SinglePicturePlayGamePrefabs/SinglePicturePlayGameLayer")
        {
            HasOwnScore = true,
        },
        new(116, "键盘瀑布流", "GRhythm_PianoWaterfallFlowGame", "Prefabs/GRhythm_PianoWaterfallFlowGamePrefab"),
        new(117, "跳舞的线2D-曲谱游戏化", "GRhythm_GuitarVerbGame", "Prefabs/GRhythm_GuitarVerbGame"),
        new(118, "萤火虫小游戏", "GSimple_Fireworm", "Prefabs/GSimple_Fireworm") { NeedsNoMaterial = true },
        new(119, "唱飞小鸟", "GWait_RescueBirdGame", "Prefabs/GWait_RescueBirdGameLayer") { IsOnlyHeard = true },
        new(120, "听写音高", "GRhythm_DictationPitch", "Prefabs/Prefabs/GRhythm_DictationPitch"),
        new(121, "听辨还原节奏", "GAnswer_ListeningReduction", "Prefabs/Prefabs/GAnswer_ListeningReduction")
        {
            AsksWithPictures = true,
            AsksWithSounds = true,
        },
        new(122, "音乐过河游戏", "GRhythm_CrossTheRiver", "Prefabs/GRhythm_CrossTheRiver"),
        new(123, "创作配乐", "GRhythm_CreativeMS", "Prefabs/GRhythm_CreativeMS"),
        new(124, "认识音高", "GWait_ListenPitchGame", "Prefabs/ListenPitchGame/ListenPitchGame"),
        new(125, "音乐鉴赏", "GWait_EnjoyMusic", "Prefabs/EnjoyMusic/EnjoyMusic") { AsksWithPictures = true },
        new(126, "选择题（多类型）", "GAnswer_ChoiceQuestionGame", "Prefabs/GAnswer_ChoiceQuestionGame") { AsksWithPictures = true },
        new(127, "项目整理001", "grhythm_chordpracticerhythm", "Prefabs/ChordPracticeRhythm"),
        new(128, "项目整理002", "GRhythm_ScorePractice", "Prefabs/NumberedScorePractice"),
        new(129, "没有代码--项目整理003", "GSimple_DrawGuitarPlate", "Prefabs/GuitarLine"),
        new(130, "项目整理004", "GSimple_SimulateFingerboard", "Prefabs/SimulateFingerboard"),
        new(131, "录屏卡顿测试", "GSimple_RecordVideoTest", "Prefabs/GSimple_RecordVideoTest") { NeedsNoMaterial = true },
        new(132, "口风琴演奏", "GRhythm_MouthOrganGameScore", "Prefabs/MouthOrganGameScore"),
        new(133, "新口风琴单个唱名谱", "GWait_RhythmPressClockNew2", "Prefabs/NewSmallCrocodileGamePrefab") { HasOwnScore = true },
        new(134, "新素养五线谱", "GRhythm_PianoGameForMusicScore", "Prefabs/NewKeyboardPianoGameForMusicScore"),
        new(135, "新素养单个唱名谱", "GWait_SinglePianoBeat", "Prefabs/Prefabs/NewKeyboardSinglePianoBeat"),
        new(136, "新节奏乐器", "GRhythm_RhythmInstrumentIdentifyGame",
            "Prefabs/RhythmInstrumentIdentifyGame/GRhythm_NewRhythmInstrumentIdentifyGame"),
        new(137, "新摆放小鸟", "GWait_PutBirdGame", "Prefabs/PutBirdGame/PutBirdGameLayer") { HasOwnScore = true },
        new(138, "钢琴按钟陪练", "GWRMix_KeyboardPianoAndClockPractice", "Prefabs/KeyBoardPianoAndClockPractice"),
        new(139, "吉他舞台秀", "GRhythm_GuitarMusicGame", "Prefabs/GRhythm_GuitarMusicGame") { IsOnlyHeard = true },
        new(140, "吉他捕鱼", "GWait_FishingGameGuitar", "Prefabs/GWait_FishingGameGuitarPrefab") { IsOnlyHeard = true },
    ];

    public static readonly Dictionary<int, LGameInfo> gameType_gameInfoDic = gameInfoList.ToDictionary(row => row.gameType);
    static readonly LGameInfo unknown = new(int.MinValue, "");

    /// <summary>The row of a type; one with nothing special for a type that there is not.</summary>
    public static LGameInfo Of(int gameType) => gameType_gameInfoDic.GetValueOrDefault(gameType, unknown);

    public static readonly Dictionary<string, List<LGameInfo>> gameDirName_gameInfoListDic =
        gameInfoList.GroupBy(row => row.gameDirName).ToDictionary(rows => rows.Key, rows => rows.ToList());

    /// <summary>The type whose bundles hold a scene, -1 when none does. A folder shared by several types answers its first.</summary>
    public static int GetGameType(string sceneName)
    {
        if (!LittleGameAssetsTools.isUseAssetBundleLoad) return -1;
        if (!LittleGameAssetsTools.ABObj.m_sceneName_abDic.TryGetValue(sceneName.ToLowerInvariant(), out var scene)) return -1;
        return gameDirName_gameInfoListDic.TryGetValue(scene.m_abPackage.gameDirName, out List<LGameInfo> rows) ? rows[0].gameType : -1;
    }
}
