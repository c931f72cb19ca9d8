/*
 * Gives a missed note another sprite and fixes the zone's growth.
 */
namespace CSGames;

public sealed class BeatNoteController : CatchZone
{
    [TemplateField] Sprite _missSpr;

    protected override float Growth => 1;
    protected override void ShowMissed(SceneObject note) => note.Get<Image>().Sprite = _missSpr;
}
