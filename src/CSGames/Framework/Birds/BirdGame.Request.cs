namespace CSGames;

// For developers: a score from the service's built-in material, in place of the one that is shown.
public abstract partial class BirdGame
{
    public void Request()
    {
        string material_Id = gameType == "putBirdGame" ? "8e76fa506e138ef064ab86d0" : "4f74cb1b5c313ae544bc91eb";
        APIRequest.Create("").Send(APIRequest.kHttpMethodPOST, "game_material/", new() { ["material_id"] = material_Id }, (_, isSuccess, text) =>
        {
            if (this == null) return;
            JsonNode answer = JsonReading.Parse(text);
            string bgtUrl = OpernGameData.ReadAll(answer.At("data").At("game_data")).LastOrDefault()?.bgtUrlArr.LastOrDefault() ?? "";
            if (!isSuccess) log("3333");
            else if (answer.Int("error", -1) != 0) log("2222");
            else FileUtil_Piano.downloadBgt(bgtUrl, OnScoreFetched);
        });
    }

    void OnScoreFetched(APIRequest request, bool isSuccess, int code, string savePath)
    {
        if (this == null) return;
        log(isSuccess ? "download ok " + savePath : "download failed");
        if (!isSuccess) return;
        RestartClock();
        Pause();
        initData(savePath);
    }
}
