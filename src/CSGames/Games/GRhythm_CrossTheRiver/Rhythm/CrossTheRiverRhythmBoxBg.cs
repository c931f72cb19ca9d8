namespace CrossTheRiver;

/// <summary>A share of the river for one rhythm; only its hint can be seen.</summary>
public sealed class CrossTheRiverRhythmBoxBg : CrossTheRiverBoxBg
{
    public RhythmData data;

    public override bool HasRightBox => o_box is CrossTheRiverRhythmBox box && box.data == data;

    public static void ResetBoxBg(CrossTheRiverRhythmScene scene)
    {
        BoxBgClear();
        float step = (scene.o_boxBgEndLPos.x - scene.o_boxBgStartLPos.x) / scene.rhythmDataArr.Length;
        CrossTheRiverData.Report($"重置boxBg................wideDeff={step} ");
        for (int i = 0; i < scene.rhythmDataArr.Length; i++)
        {
            var place = new CrossTheRiverRhythmBoxBg { data = scene.rhythmDataArr[i] };
            place._Init(scene.o_boxBgStartLPos + Vector3.right * (step * (i + 0.5f)), scene, i, 0);
            place.m_tips.Value = place.data.rhythmKey;
            place.m_bg.Enabled = false;
        }
    }

    public override void ClickEffect(UiRect effect, float duration)
    {
        if (root == null) return;
        CrossTheRiverAssetManage.ShowTouch(effect, root);
        MusicPool.PlayMusic(MusicPool.GetMusicKey(data.rhythmKey), data.beatRenderArr, 1, false, null);
    }
}
