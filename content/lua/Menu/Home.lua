-- The first page: go on with the lesson, play a game, open a tool.
local panels = require 'UI.Panels'
local shelf = require 'Menu.Shelf'
local home = {}
local page

local greetings = { { 5, '早点睡哦！' }, { 11, '早上好！' }, { 13, '中午好！' }, { 18, '下午好！' }, { 24, '晚上好！' } }

local function greeting()
  local hour = App.hour()
  for _, g in ipairs(greetings) do
    if hour < g[1] then return g[2] end
  end
end

-- A lesson that is under way comes first, then the next new one; without lessons there is a game for today.
local function showHero()
  local lessons, games = Catalog.lessons(), Catalog.games()
  local lesson = lessons[1]
  local game = games[App.day() % math.max(#games, 1) + 1]
  Node.show(page, 'Hero', (lesson or game) ~= nil)
  if not lesson and not game then return end

  Node.text(page, 'Hero/Caption', lesson and '来上课吧' or '今天玩这个')
  Node.text(page, 'Hero/Title', (lesson or game).name)
  Node.text(page, 'Hero/Go/Text', lesson and '上课' or '开始')
  Node.show(page, 'Hero/Bar', false)
  Node.picture(page, 'Hero/Picture', (lesson or game).picture)
  Node.clicked(page, 'Hero', function()
    Sound.play('tap')
    if #lessons > 1 then shelf.openLessons()
    elseif lesson then Catalog.playLesson(lesson.id)
    else Catalog.playGame(game.type) end
  end)
end

local function showGames()
  local isUpright = Screen.isUpright()
  local grid, games = Node.find(page, 'Games'), Catalog.games()
  local width, height = isUpright and 212 or 206, isUpright and 218 or 182
  for i = 1, math.min(#games, isUpright and 6 or 9) do shelf.addGame(grid, games[i], i, width, height) end
  Node.show(page, 'GamesTitle', #games > 0)
  Node.show(page, 'AllGames', #games > 0)
  Node.clicked(page, 'AllGames', function()
    Sound.play('tap')
    shelf.openGames()
  end)
end

local function showTools()
  local grid, tools = Node.find(page, 'Tools'), shelf.tools()
  for i = 1, math.min(#tools, 4) do shelf.addTool(grid, tools[i]) end
  Node.show(page, 'ToolsTitle', #tools > 0)
end

local function draw()
  if page then Node.destroy(page) end
  page = Node.create(Screen.isUpright() and 'Prefabs/Panels/Home' or 'Prefabs/Panels/HomeWide', home.canvas)
  Node.toBack(page)
  Node.text(page, 'Greeting', greeting())
  Node.clicked(page, 'Account', function()
    Sound.play('tap')
    if not User.isLogin() then return panels.ShowPanel('LoginPanel') end
    panels.ShowPanel('DialogPanel', nil, { User.name(), '要退出登录吗？', '留下', '退出', function(index)
      if index ~= 2 then return end
      User.logOut()
      Event.send('RefreshLoginStatus')
    end })
  end)
  showHero()
  showGames()
  showTools()
end

function home.open()
  home.canvas = Screen.canvas()
  draw()
  Screen.turned(function()
    -- Games turn the device too, with this page out of sight.
    if home.isUpright ~= Screen.isUpright() and Node.isShown(home.canvas) then draw() end
    home.isUpright = Screen.isUpright()
  end)
  home.isUpright = Screen.isUpright()
  Event.on('RefreshLoginStatus', draw)
  Event.on('ChangeViewFromHomePanel', function() panels.ClearAllStackLayer() end)
  if not User.isLogin() and Store.get('guest') == '' then panels.ShowPanel('LoginPanel') end
end

return home
