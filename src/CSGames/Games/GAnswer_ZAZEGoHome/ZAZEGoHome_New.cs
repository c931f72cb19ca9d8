namespace CSGames;

/// <summary>Through the snow, from question to question without a stop; one result at the end.</summary>
public sealed class ZAZEGoHome_New : ZAZEGoHomeBase
{
    public Sprite spriteZAZESucceed;

    protected override int FlowerSpread => 150;

    protected override void InitUI()
    {
        base.InitUI();
        Object.getChildByName("ResultPanel").setVisible(false);
        transZAZE.Get<Image>().Sprite = listSpriteZAZE[0];
    }

    protected override void OnOption(SceneObject button)
    {
        replayBtnAni.Stop();
        base.OnOption(button);
    }

    protected override void GoOn(Action next) => next();
    protected override void WelcomeHome() => transZAZE.Get<Image>().Sprite = spriteZAZESucceed;

    protected override void Report()
    {
        int status = HasWrongAnswer ? 1 : 0;
        string result = new JsonObject { ["status"] = status, ["score"] = score, ["gemCount"] = 1 }.ToJsonString();
        _onResultCallback(status, 0, 0, 0, 0, 0, result, "", -1, 0);
    }

    protected override void ListenTo(SceneObject toggle, string address)
    {
        Toggle button = toggle.Get<Toggle>();
        button.Changed.RemoveAll();
        button.Changed.Add(isOn =>
        {
            if (isOn) AudioManager.Instance.PlayUrl(address, null, () => { if (button != null) button.IsOn = false; });
            else Silence();
        });
    }
}
