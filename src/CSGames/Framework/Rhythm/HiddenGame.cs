namespace CSGames;

static class HiddenGame
{
    /// <summary>A copy of a game that no host knows of. It comes to life when its owner shows it.</summary>
    public static T Create<T>(int gameType) where T : LittleGameBase
    {
        LGameInfo info = LittleGameTypeList.gameType_gameInfoDic[gameType];
        SceneObject template = LittleGameAssetsTools.Load<SceneObject>(info.templatePath);
        template.Active = false;
        T game = EngineObject.Copy(template).Get<T>();
        game.baseData.game_Type = gameType;
        game.gameInfo = info;
        return game;
    }
}
