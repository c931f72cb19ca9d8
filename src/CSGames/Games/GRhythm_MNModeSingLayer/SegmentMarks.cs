namespace CSGames;

/// <summary>
/// The segments of a sung score on the screen: a numbered bar on the staff for each, and the row of buttons that choose one.
/// </summary>
public sealed class SegmentMarks : Component
{
    [TemplateField] SceneObject PointContentNode, pointTemplate, barTemplate;
    [TemplateField] Color plain, current, plainInk;

    readonly List<Button> pointImgArr = [];
    readonly List<(int Segment, SceneObject Bar)> tipImgArr = [];

    /// <param name="starts">Of each segment, and the end of the last.</param>
    /// <param name="chosen">Told the index of a point; the last point stands for the whole score.</param>
    public void Build(SingStaff staff, float[] starts, Action<int> chosen)
    {
        foreach (SceneObject old in pointImgArr.Select(point => point.Object).Concat(tipImgArr.Select(tip => tip.Bar))) DestroyNow(old);
        pointImgArr.Clear();
        tipImgArr.Clear();
        // A bar hides the staff behind it and brings lines of its own.
        SingStaff.SetUpLines(barTemplate.getChildByName("Lines"));
        var bars = new MNSegmentTipImageNode(barTemplate);
        int count = starts.Length - 1;
        for (int segment = 0; segment < count; segment++)
        {
            AddPoint($"第{segment + 1}段", chosen);
            float x = staff.cursorOffsetWidth + starts[segment], width = starts[segment + 1] - starts[segment];
            for (int track = 0; track < staff.Staves; track++)
                tipImgArr.Add((segment, bars.createSegmentTipImage(staff.Backdrop(track), segment + 1, x, width)));
        }
        AddPoint("全段", chosen);
        ShowWholePoint(false);
    }

    void AddPoint(string label, Action<int> chosen)
    {
        int id = pointImgArr.Count;
        SceneObject point = Copy(pointTemplate, PointContentNode.Transform);
        (point.Name, point.Active) = ("Point" + (id + 1), true);
        point.GetInChildren<Text>(true).Value = label;
        point.Get<Button>().Clicked.Add(() => chosen(id));
        pointImgArr.Add(point.Get<Button>());
    }

    public void ShowBars(bool isShown, int first = 0)
    {
        foreach ((int segment, SceneObject bar) in tipImgArr) bar.Active = isShown && segment >= first;
    }

    public void HideBar(int index)
    {
        foreach ((int segment, SceneObject bar) in tipImgArr)
            if (segment == index) bar.Active = false;
    }

    public void ShowPoints(bool isShown) => PointContentNode.Active = isShown;
    public void ShowWholePoint(bool isShown) => pointImgArr[^1].Object.Active = isShown;
    public void AllowPoint(int index) => pointImgArr[index].Interactable = true;
    public void AllowPoints(bool isAllowed) => pointImgArr.ForEach(point => point.Interactable = isAllowed);

    /// <param name="index">-1 for none.</param>
    public void Highlight(int index)
    {
        for (int i = 0; i < pointImgArr.Count; i++)
        {
            pointImgArr[i].Get<Image>().Color = i == index ? current : plain;
            pointImgArr[i].Object.GetInChildren<Text>(true).Color = i == index ? plain : plainInk;
        }
    }
}
