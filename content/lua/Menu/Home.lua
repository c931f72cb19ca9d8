-- The first page: go on with the lesson, play a game, open a tool.
local panels = require 'UI.Panels'
local shelf = require 'Menu.Shelf'
local home = {}
-- The page, and the node that its parts stand in.
local root, page
local isFirst = true
-- When the greeting and the game were chosen.
local chosenAt

local greetings = { { 5, '早点睡哦！' }, { 11, '早上好！' }, { 13, '中午好！' }, { 18, '下午好！' }, { 24, '晚上好！' } }

local function greeting()
  local hour = App.hour()
  for _, g in ipairs(greetings) do
    if hour < g[1] then return g[2] end
  end
end

local function partOfDay() return greeting() .. App.day() end

-- The first lesson that is not finished; when all are, or without lessons, a game for today.
local function chooseHero()
  for _, lesson in ipairs(Catalog.lessons()) do
    if lesson.progress < 1 then return lesson end
  end
  local games = Catalog.games()
  return games[App.day() % math.max(#games, 1) + 1]
end

local function showHero()
  chosenAt = partOfDay()
  Node.text(page, 'Left/Greeting', greeting())
  local hero = chooseHero()
  Node.show(page, 'Left/Hero', hero ~= nil)
  if not hero then return end

  local isLesson, progress = hero.id ~= nil, hero.progress or 0
  Node.text(page, 'Left/Hero/Caption', progress > 0 and '继续上课' or isLesson and '来上课吧' or '今天玩这个')
  Node.text(page, 'Left/Hero/Title', hero.name)
  Node.text(page, 'Left/Hero/Go/Text', progress > 0 and '继续' or isLesson and '上课' or '开始')
  Node.show(page, 'Left/Hero/Bar', progress > 0)
  Node.fill(page, 'Left/Hero/Bar/Fill', progress)
  Node.picture(page, 'Left/Hero/Picture', hero.picture)
  Node.clicked(page, 'Left/Hero', function()
    Sound.play('tap')
    if isLesson then Catalog.playLesson(hero.id, progress > 0) else Catalog.playGame(hero.type, hero.name) end
  end)
end

-- The page may stay open overnight.
local function watchClock()
  App.after(60, watchClock)
  if Node.isShown(page) and chosenAt ~= partOfDay() then showHero() end
end

-- One of each subject, then the next of each, so that the first page offers something of everything and no picture twice.
local function mixed(games)
  local seen, shown, rank = {}, {}, {}
  for i, game in ipairs(games) do
    if not shown[game.picture] then seen[game.subject] = (seen[game.subject] or 0) + 1 end
    rank[game] = (shown[game.picture] and 1000 or seen[game.subject]) * 1000 + i
    shown[game.picture] = true
  end
  table.sort(games, function(a, b) return rank[a] < rank[b] end)
  return games
end

local function showGames()
  local isUpright = home.isUpright
  local grid, games = Node.find(page, 'Games'), mixed(Catalog.games())
  local width, height = isUpright and 212 or 206, isUpright and 218 or 182
  local room = isUpright and #shelf.tools() > 0 and 6 or 9
  for i = 1, math.min(#games, room) do
    local card = shelf.addGame(grid, games[i], i, width, height)
    if isFirst then Node.arrive(card, '', i * 0.04) end
  end
  Node.show(page, 'GamesTitle', #games > 0)
  Node.show(page, 'AllGames', #games > 0)
  Node.clicked(page, 'AllGames', function()
    Sound.play('tap')
    shelf.openAll()
  end)
end

local function showTools()
  local grid, tools = Node.find(page, 'ToolRow/Tools'), shelf.tools()
  local count, gap = #tools, 14
  -- More than four are pushed along; the last one in sight is cut off, so that one sees there are more.
  local inSight = count <= 4 and math.max(count, 1) or home.isUpright and 4.4 or 3.6
  local width, height = Node.sizeOf(grid)
  local margins = home.isUpright and 580 or 0
  local cell = (width - margins - (math.ceil(inSight) - 1) * gap) / inSight
  Node.cells(grid, '', cell, height)
  Node.size(grid, math.max(width, count * (cell + gap) - gap + margins), height)
  for _, tool in ipairs(tools) do shelf.addTool(grid, tool) end
  Node.show(page, 'ToolsTitle', #tools > 0)
  -- The lesson takes the middle of its side when nothing stands below it.
  if #tools == 0 and not home.isUpright then Node.place(Node.find(page, 'Left'), 0, -120) end
end

local function draw()
  -- Games turn the device too, with this page out of sight: then it keeps its shape.
  if not root or Node.isShown(home.canvas) then home.isUpright = Screen.isUpright() end
  if root then Node.destroy(root) end
  root = Node.create(home.isUpright and 'Prefabs/Panels/Home' or 'Prefabs/Panels/HomeWide', home.canvas)
  Node.toBack(root)
  page = Node.find(root, 'Parts')
  Node.clicked(page, 'Account', function()
    Sound.play('tap')
    if not User.isLogin() then return panels.ShowPanel('LoginPanel') end
    -- Children and the trial account may all have the same name.
    local account = Store.get('guest') ~= '' and '试玩账号，星星不会带到新账号' or '手机尾号 ' .. User.phone():sub(-4)
    panels.ShowPanel('DialogPanel', nil, { User.name(), account .. '\n要退出登录吗？', '留下', '退出', function(index)
      if index ~= 2 then return end
      User.logOut()
      panels.ShowPanel('LoginPanel')
      Store.set('guest', '')
      Event.send('RefreshLoginStatus')
    end })
  end)
  Node.clicked(page, 'Settings', function()
    Sound.play('tap')
    panels.ShowPanel('SettingsPanel')
  end)
  Node.breathe(page, 'Left/Zaze')
  Node.clicked(page, 'Left/Zaze', function()
    Sound.play('jump')
    Node.picture(page, 'Left/Zaze', 'mascot-happy')
    Node.hop(page, 'Left/Zaze')
    App.after(1.2, function()
      if Node.isAlive(page) then Node.picture(page, 'Left/Zaze', 'mascot-idle') end
    end)
  end)
  -- Also whenever a lesson or game gives the screen back.
  local borrowAccount = require('UI.Login').borrowAccount
  Behaviour.add(root, {
    OnEnable = function()
      showHero()
      borrowAccount()
    end,
    -- What is played now has a result.
    OnDisable = borrowAccount
  })
  showGames()
  showTools()
  isFirst = false
end

local function askToSignIn()
  if not User.isLogin() and Store.get('guest') == '' then panels.ShowPanel('LoginPanel') end
end

function home.open()
  home.canvas = Screen.canvas()
  draw()
  watchClock()
  -- A game that opens turns the device while this page is still in view, but only until the next frame.
  Screen.turned(function()
    App.after(0, function()
      if home.isUpright ~= Screen.isUpright() and Node.isShown(home.canvas) then draw() end
      shelf.turn()
    end)
  end)
  Event.on('RefreshLoginStatus', function()
    if User.isLogin() then panels.ClosePanel('LoginPanel') end
    draw()
  end)
  Event.on('ChangeViewFromHomePanel', function()
    panels.ClearAllStackLayer()
    askToSignIn()
  end)
  askToSignIn()
end

return home
