using StageEngine;

namespace UI00;

/// <summary>What one card of a select box shows, and whom it tells when it is chosen.</summary>
public class UINodeData
{
    public Action<UINodeData> onClickEvent;

    public UINodeData() { }

    public UINodeData(int id, string name, Sprite sprite, Action<UINodeData> onClickEvent) =>
        (o_id, o_name, o_icom, this.onClickEvent) = (id, name, sprite, onClickEvent);

    public UINodeData(int id, string name, Texture texture, Action<UINodeData> onClickEvent) =>
        (o_id, o_name, o_tex, this.onClickEvent) = (id, name, texture, onClickEvent);

    public virtual int o_id { get; set; }
    public virtual string o_name { get; set; }
    public virtual Sprite o_icom { get; set; }
    public virtual Texture o_tex { get; set; }
}
