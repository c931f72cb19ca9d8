namespace CSGames;

/// <summary>Explains the drag across the video, and the two buttons of a tablature practice.</summary>
public sealed class LessonGuide
{
    const string gestureTipsFlag = "bit_player_guide", buttonTipsFlag = "bit_player_btn_guide";

    readonly SceneObject root, gestureTips, buttonTips, recordTips, collapseTips, container, recordButton, expandButton;
    readonly Action play;
    Action guideCallback;

    public LessonGuide(SceneObject root, SceneObject recordButton, SceneObject expandButton, Action play)
    {
        (this.root, this.recordButton, this.expandButton, this.play) = (root, recordButton, expandButton, play);
        (gestureTips, buttonTips) = (root.getChildByName("GestureTips"), root.getChildByName("ButtonTips"));
        (recordTips, collapseTips) = (buttonTips.getChildByName("recordTips"), buttonTips.getChildByName("collapseTips"));
        container = root.getChildByName("ObjectContainer");
        ClickListener.Get(root.getChildByName("GotItImage")).onClick = _ => onGuideClick();
        // Both guides are switched off by counting as seen.
        Preferences.Set(buttonTipsFlag, 1);
        Preferences.Set(gestureTipsFlag, 1);
        root.Active = false;
    }

    public bool IsShowing => root.Active;
    public static bool HasSeenButtons => Preferences.GetInt(buttonTipsFlag) == 1;

    public static void clearGuideFlag()
    {
        Preferences.Delete(gestureTipsFlag);
        Preferences.Delete(buttonTipsFlag);
    }

    public void showButtonGuide(Action callback)
    {
        guideCallback = callback;
        gestureTips.Active = false;
        root.Active = buttonTips.Active = true;
        PointAt(recordButton);
    }

    /// <summary>Who drags needs no guide to it.</summary>
    public void Dismiss()
    {
        if (!IsShowing || !gestureTips.Active) return;
        root.Active = gestureTips.Active = false;
        Preferences.Set(gestureTipsFlag, 1);
    }

    void onGuideClick()
    {
        if (gestureTips.Active)
        {
            Dismiss();
            play();
        }
        else if (recordTips.Active) PointAt(expandButton);
        else
        {
            root.Active = false;
            Empty();
            Preferences.Set(buttonTipsFlag, 1);
            guideCallback?.Invoke();
        }
    }

    void PointAt(SceneObject button)
    {
        Empty();
        (recordTips.Active, collapseTips.Active) = (button == recordButton, button != recordButton);
        SceneObject copy = EngineObject.Copy(button, container.Transform);
        EngineObject.DestroyNow(copy.Get<Button>());
        copy.Active = true;
        ClickListener.Get(copy).onClick = _ => onGuideClick();
    }

    void Empty()
    {
        foreach (SceneObject copy in container.getChildren()) EngineObject.Destroy(copy);
    }
}
