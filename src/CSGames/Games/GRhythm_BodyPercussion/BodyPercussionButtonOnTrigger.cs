namespace CSGames;

public sealed class BodyPercussionButtonOnTrigger : CatchZone
{
    protected override void ShowMissed(SceneObject note) => note.getChildByName("Miss").Active = true;
}
