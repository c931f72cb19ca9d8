/*
 * Loads a template whose children carry the button signs, keeps a hidden copy of it and reads each
 * sprite by the name of its field. Init runs on creation and fills the public fields; OnDestroyed
 * removes the copy. If the template is missing, the fields stay null.
 */
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>The signs on the buttons of the players and the staff practice. One set for each screen, which it leaves with.</summary>
public sealed class BITSpriteSet : StgNoSingleton<BITSpriteSet>
{
    SceneObject setObj;
    public Sprite bit_org_play, bit_org_pause, bit_play, bit_pause, bit_stave_play, bit_stave_pause, bit_stave_record, bit_stave_recording;

    protected override void OnCreated() => Init();

    public void Init()
    {
        SceneObject template = MainAssetsManager.Load<SceneObject>("Prefabs/Stave/BITSpriteSet");
        if (template == null) return;
        setObj = Copy(template);
        setObj.Active = false;
        // The field's name is also the name of the child in the template, so renaming one without
        // the other leaves the sprite null.
        bit_org_play = FindSprite(nameof(bit_org_play));
        bit_org_pause = FindSprite(nameof(bit_org_pause));
        bit_play = FindSprite(nameof(bit_play));
        bit_pause = FindSprite(nameof(bit_pause));
        bit_stave_play = FindSprite(nameof(bit_stave_play));
        bit_stave_pause = FindSprite(nameof(bit_stave_pause));
        bit_stave_record = FindSprite(nameof(bit_stave_record));
        bit_stave_recording = FindSprite(nameof(bit_stave_recording));
        CLog.i(nameof(BITSpriteSet), "BITSpriteSet init!!!");
    }

    /// <summary>
    /// Gives null both when Init found no template and when no child has the name, so callers must
    /// expect it.
    /// </summary>
    public Sprite FindSprite(string name) => setObj != null && setObj.Transform.Find(name) is { } sign ? sign.Object.getSprite() : null;
    public void setOnParent(SceneObject obj) { if (setObj != null) setObj.setParent(obj); }
    protected override void OnDestroyed() { if (setObj != null) Destroy(setObj); }
}
