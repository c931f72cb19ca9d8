namespace CSGames;

/// <summary>A series of topics, each reported with its stars and with how many are finished.</summary>
public sealed class NewPlaceBarLines2 : BarLineGame
{
    /// <summary>How often the time of this topic ran out.</summary>
    int topicPlayCount;

    protected override float limite_time => 120;

    protected override void _InitData(JsonNode node) => Load(Material);
    /// <summary>It always plays the material that the host has left.</summary>
    public void setData(string material, int type) => Load(Material);
    public void setGameData(string material, int type) => Load(GameMaterial.Read(material));

    protected override void Load(GameMaterial material)
    {
        topicPlayCount = 0;
        initData(material);
        foreach ((int index, PlaceData topic) in dataList.Index()) log($"当前游戏数据..........{index}.....{topic.data.music_img}");
    }

    public void GetCurrTopicData(int topic) => goCustom(topic);

    /// <summary>After a time-out that is the same topic once more.</summary>
    public void hiddenResultGoNextTopic() => GetCurrTopicData(curIndex);

    protected override void OnRight() => Finish(3);
    protected override void OnWrong() => TopicTimeEnd();
    protected override void OnTimeOut() => TopicTimeEnd();

    /// <summary>A mistake costs nothing but time. What lies right when the time is over counts.</summary>
    public void TopicTimeEnd()
    {
        if (checkSuccess())
        {
            Succeed();
            return;
        }
        if (curTime <= limite_time)
        {
            Get<AudioSource>().PlayOnce(wrongClip);
            resetPlace();
            return;
        }
        TellMistake();
        if (++topicPlayCount > 1) Finish(1);
        else onGameEnd(0);
    }

    void Finish(int stars)
    {
        topicPlayCount = 0;
        curIndex++;
        passCut++;
        onGameEnd(stars);
    }

    void onGameEnd(int stars)
    {
        log($"弹窗结果页面..................getStar={stars}.....");
        bool isOver = curIndex == allCut;
        // These hosts show no panel that offers the second try.
        bool goesOnAlone = LoadNextGameData.isChallenge || Object.GetInParents<GameShowScene>() != null;
        if (isOver && InTestLibrary) EndWithTimes(0);
        else GameEnd(new GameResultInfo
        {
            status = 0,
            passCut = passCut,
            allCut = allCut,
            getStar = stars,
            integral = stars,
            showIntegralTime = -1,
            isPostToServer = true,
            isShowDefaultPanel = true,
            isCanNextQuestion = !isOver && (stars > 0 || goesOnAlone),
            nextQusetion = isOver ? null : hiddenResultGoNextTopic,
            isSecondTry = stars == 0,
        });
    }
}
