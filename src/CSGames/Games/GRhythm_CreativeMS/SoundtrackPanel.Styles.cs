namespace CSGames;

// The looks of the panel, and the menu that offers them.
public sealed partial class SoundtrackPanel
{
    const int StylesInView = 4, VillageStyle = 3;

    [TemplateField] UIWarpContent styleContent;
    [TemplateField] SceneObject menuObj, menuArrorObj;
    [TemplateField] Button preStyleBtn, nextStyleBtn;
    [TemplateField] SceneObject[] sgBgEffectAssetsList;

    JsonNode[] styleDataArr = [];
    int _styleId;
    bool isMenuShow = true;
    /// <summary>Takes off the style of the material before.</summary>
    Action undress;

    JsonNode Style => styleDataArr.ElementAtOrDefault(track.curStyleIndex);

    void InitStyles()
    {
        menuObj.Active = styleContent.Object.Active = styleDataArr.Length > 1;
        undress ??= RememberPlainLook();
        if (styleDataArr.Length <= 1)
        {
            undress();
            ShowStep();
            return;
        }
        int chosen = track.curStyleIndex < styleDataArr.Length ? track.curStyleIndex : 0;
        styleContent.ClearWarpItem();
        styleContent.viewCount = styleDataArr.Length;
        styleContent.Init(styleDataArr.Length);
        styleContent.content.Object.setPositionX(0);
        (preStyleBtn.Interactable, nextStyleBtn.Interactable) = (false, styleDataArr.Length > StylesInView);
        OnStyleItemClick(true, chosen, byFinger: false);
    }

    /// <summary>The look of who has no choice is the template's.</summary>
    Action RememberPlainLook()
    {
        SceneObject box = optionsWarpContent.Object.getChildByName("bg");
        Text[] labels = [.. new[] { stepMelodyTg, stepNaturalTg }.Select(step => step.Object.getChildByName("Text").Get<Text>())];
        Image[] images =
        [
            stepBaseBgImg, stepPopoverBgImg, stepBaseBgShadowImg, stepMelodyTgMarkImg, stepNaturalTgMarkImg,
            .. new[] { optionsWarpContent.Object, box, bgObj, mnLyaerBgObj }.Select(node => node.Get<Image>()),
        ];
        string[] words = [.. labels.Select(label => label.Value)];
        (Color Color, Sprite Sprite)[] looks = [.. images.Select(image => (image.Color, image.Sprite))];
        return () =>
        {
            for (int i = 0; i < labels.Length; i++) labels[i].Value = words[i];
            for (int i = 0; i < images.Length; i++) (images[i].Color, images[i].Sprite) = looks[i];
            foreach (SceneObject extra in (SceneObject[])[villageEarObj, mnLayerBanObj, mnLayerShengObj, .. bgObj.getChildren()])
                extra.Active = false;
        };
    }

    void OnStyleItemInitializeItem(SceneObject cell, int index)
    {
        cell.Active = true;
        Toggle toggle = cell.getChildByName("Toggle").Get<Toggle>();
        toggle.Changed.RemoveAll();
        toggle.Group = styleContent.Get<ToggleGroup>();
        toggle.SetSilently(index == track.curStyleIndex);
        toggle.Changed.Add(isOn => OnStyleItemClick(isOn, index, byFinger: true));
        ShowStylePicture(toggle.Object.getChildByName("Background"), styleDataArr[index].Text("style_item"));
    }

    void OnStyleItemClick(bool isOn, int index, bool byFinger)
    {
        if (!isOn) return;
        track.curStyleIndex = index;
        DressControls();
        DressScene();
        ShowStep();
        if (byFinger) HideMenuIn(5);
    }

    void DressControls()
    {
        Color ColorOf(string key) => UtilTools.hexToColor(Style.Text(key));

        stepBaseBgImg.Color = ColorOf("popover_basebgColor");
        stepPopoverBgImg.Color = ColorOf("popover_bgColor");
        stepBaseBgShadowImg.Color = ColorOf("popover_shadowColor");
        stepMelodyTgMarkImg.Color = stepNaturalTgMarkImg.Color = ColorOf("popover_selectColor");
        stepMelodyTg.Object.getChildByName("Text").Get<Text>().Value = Style.Text("popover_melodyText");
        stepNaturalTg.Object.getChildByName("Text").Get<Text>().Value = Style.Text("popover_soundEffectText");
        optionsWarpContent.Get<Image>().Color = ColorOf("options_bgColor");
        optionsWarpContent.Object.getChildByName("bg").Get<Image>().Color = ColorOf("options_boxColor");
    }

    void DressScene()
    {
        villageEarObj.Active = track.curStyleIndex == VillageStyle && Style.Text("bg") != "";
        ShowStylePicture(bgObj, Style.Text("bg"));
        ShowStylePictureOrHide(bgObj.getChildByName("light"), Style.Text("bg_light"));
        int effect = Style.At("bg_effect_index").AsInt(-1);
        bgObj.getChildByName("effect").Active = effect >= 0 && effect < sgBgEffectAssetsList.Length;
        for (int i = 0; i < sgBgEffectAssetsList.Length; i++) sgBgEffectAssetsList[i].Active = i == effect;

        bool hangs = Style.Text("topMusicRope") != "";
        mnLyaerBgObj.Get<Image>().Color = hangs ? Color.clear : Color.white;
        mnLayerBanObj.Active = hangs;
        ShowStylePicture(hangs ? mnLayerBanObj : mnLyaerBgObj, Style.Text("topMusicBg"));
        ShowStylePictureOrHide(mnLayerShengObj, Style.Text("topMusicRope"));
    }

    void ShowStylePictureOrHide(SceneObject node, string name)
    {
        node.Active = name != "";
        ShowStylePicture(node, name);
    }

    void ShowStylePicture(SceneObject node, string name)
    {
        if (name == "") return;
        if (WebCall.IsWebAddress(name)) ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(name), node.Get<Image>());
        else if (SafePath.TryIn(Platform.PackagedFolder, name, out _))
            node.Get<Image>().Sprite = LittleGameAssetsTools.Load<Sprite>($"{CreativeMSGame.Images}Style/{_styleId}/{name}");
    }

    float stylePageOffset => styleContent.cellWidth + styleContent.cellWidthSpace;

    void OnNextStyleBtnClick(SceneObject clicked) => Page(styleContent, preStyleBtn, nextStyleBtn, 1, stylePageOffset);
    void OnPreStyleBtnClick(SceneObject clicked) => Page(styleContent, preStyleBtn, nextStyleBtn, -1, stylePageOffset);

    void OnMenuClick(SceneObject clicked) => SlideMenu(!isMenuShow, 0.5f);

    void HideMenuIn(float seconds)
    {
        DropWaits(HideMenu);
        After(seconds, HideMenu);
    }

    void HideMenu()
    {
        if (isMenuShow) SlideMenu(false, 0.48f);
    }

    void SlideMenu(bool isOpen, float listSeconds)
    {
        DropWaits(HideMenu);
        isMenuShow = isOpen;
        float width = styleContent.Rect.LocalRect.width;
        menuArrorObj.setRotation(isOpen ? 0 : 180);
        Tween.MoveAnchoredX(styleContent.Rect, isOpen ? 0 : -width, listSeconds);
        Tween.MoveAnchoredX(menuObj.Rect, isOpen ? width : 0, 0.5f);
    }
}
