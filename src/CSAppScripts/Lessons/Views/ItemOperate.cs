/*
 * Holds up to three buttons and sizes itself to those the resource type calls for. Create makes a
 * hidden bar; addToItem or addCloseToItem then chooses the buttons, and Place attaches, positions
 * and shows it. The click handlers are set from outside on the public button objects, and
 * setPlayStatus switches the sign on the play button.
 */
using StageEngine;
using StgComm;
using static CSAppScripts.ResourceType;

namespace CSAppScripts;

/// <summary>
/// The strip of buttons that editors hang below a view: recognition, play, remove. It lays itself out, the view wires it.
/// </summary>
public sealed class ItemOperate : Component
{
    const float ButtonWidth = 120;

    [TemplateField] SceneObject divObj1, divObj2, playImg, pauseImg, loadImg;
    [TemplateField] public SceneObject recognizeObj, playObj, removeObj;
    /// <summary>
    /// Set by the two add methods and read by Place, so they must be settled before it runs.
    /// </summary>
    bool needRecognize, needPlay;

    public static ItemOperate Create()
    {
        SceneObject bar = MainAssetsManager.LoadGo("Prefabs/Event/ItemOperate");
        bar.Active = false;
        return bar.Get<ItemOperate>();
    }

    public SceneObject getGameObject() => Object;

    /// <summary>1 is playing, 2 loading.</summary>
    public void setPlayStatus(int s)
    {
        // Exactly one of the three signs is visible; any number but 1 and 2 counts as standing
        // still and shows the play sign.
        playImg.Active = s is not (1 or 2);
        pauseImg.Active = s == 1;
        loadImg.Active = s == 2;
    }

    public void addToItem(SceneObject parent, ResourceType resType, float anchorsPointX,
        float anchorsPointY, float pivotX, float pivotY, float x, float y)
    {
        // The flags are only added to here: a bar that once needed a button keeps it on later
        // calls, until addCloseToItem clears both.
        needPlay |= resType is ResourceType_Audio or ResourceType_Video or ResourceType_Stave
            or ResourceType_VideoStaveInternal or ResourceType_VideoStaveExternal or ResourceType_Metronome
            or ResourceType_NumberedScore or ResourceType_NumberedScoreVideo or ResourceType_MusicalNotation
            or ResourceType_MusicalNotationVideo or ResourceType_VideoStaveExternalGuitar;
        needRecognize |= resType is ResourceType_Chord or ResourceType_Tuner or ResourceType_Stave
            or ResourceType_VideoStaveInternal or ResourceType_VideoStaveExternal
            or ResourceType_NumberedScore or ResourceType_NumberedScoreVideo or ResourceType_MusicalNotation
            or ResourceType_MusicalNotationVideo or ResourceType_VideoStaveExternalGuitar;
        Place(parent, new(anchorsPointX, anchorsPointY), new(pivotX, pivotY), new(x, y));
    }

    /// <summary>With the remove button alone.</summary>
    public void addCloseToItem(SceneObject parent, float anchorsPointX, float anchorsPointY, float pivotX, float pivotY, float x, float y)
    {
        needPlay = needRecognize = false;
        Place(parent, new(anchorsPointX, anchorsPointY), new(pivotX, pivotY), new(x, y));
    }

    void Place(SceneObject parent, Vector2 anchors, Vector2 pivot, Vector2 position)
    {
        // Each divider is shown and hidden together with its button, so no line is left beside an
        // empty place.
        playObj.Active = divObj2.Active = needPlay;
        recognizeObj.Active = divObj1.Active = needRecognize;
        Object.setParent(parent);
        Object.setAnchorsPoint(anchors);
        Object.setAnchorPoint(pivot);
        Object.setPosition(position);
        // The remove button is always counted: a stave has all three and is 360 wide, an audio has
        // play and remove and is 240, a text has remove alone and is 120.
        Object.setContentSizeX(ButtonWidth * (1 + (needPlay ? 1 : 0) + (needRecognize ? 1 : 0)));
        Object.Active = true;
    }
}
