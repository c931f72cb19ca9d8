-- The end of a game or lesson. Data: 1 stars (-1 for none), 3 and 4 button texts, 5 what hears the choice (2 is "again"),
-- 10 all coins, 11 coins won, 14 counts the coins up in a label, 18 is 0 at the end of a lesson,
-- 20 whether there is a next question, 21 goes on to it; 23 above 0 offers 24, which shares, or does what 25 says;
-- 26 a recording to listen to, 27 marks of a singing, 28 hears that the panel is open; 24 and 28 are given 29.
-- With second_try, 21 leads to another attempt at the same question. leave is what the back arrow does.
-- OnShowResultComplete hears that the panel is there, too: then the game shows its coloured notes below the panel.
-- A lesson that offers no second round gives back_click, which leaves it, and pass.
local result = { template = 'Prefabs/Panels/Result' }

local looks = {
  [0] = { '再来一次，你可以的！', 'thinking' }, { '完成啦！', 'happy' }, { '真不错！', 'happy' }, { '太棒了！', 'cheer' },
}
local done = { '完成啦！', 'happy', prize = 'party-popper' }
local learned = { '这节课学完啦！', 'cheer', prize = 'party-popper' }
local notDone = { '没关系，再试一次！', 'thinking', prize = 'flexed-biceps', isSad = true }
local unfinished = { '还有练习没通过哦', 'thinking', prize = 'flexed-biceps', isSad = true }

local function lookFor(data, stars)
  if data.back_click then return data.pass and learned or unfinished end
  -- Only who has not passed is offered to skip.
  -- A homework's question that is followed by another was answered right, whatever the state of the whole game.
  local isOnTheWay = data[15] == 'HomeWorkScene' and data[20] == true
  if data[3] and data[3]:find('跳过') and not isOnTheWay then return notDone end
  if data[18] == 0 then return learned end
  return stars < 0 and done or looks[math.min(stars, 3)]
end

local function showStars(node, stars, prize)
  Node.show(node, 'View/Stars', stars >= 0)
  Node.picture(node, 'View/Prize', stars < 0 and prize or '')
  if stars < 0 then Node.arrive(node, 'View/Prize', 0.3) end
  for i = 1, math.min(stars, 3) do
    local star = 'View/Stars/Star' .. i .. '/Full'
    Node.show(node, star, true)
    Node.arrive(node, star, 0.3 + i * 0.2)
    App.after(0.3 + i * 0.2, function() Sound.play('star') end)
  end
end

local function showCoins(node, data)
  local won = data[11] or 0
  Node.show(node, 'View/Coins', won > 0)
  Node.text(node, 'View/Coins/Award', '+' .. won)
  Node.text(node, 'View/Coins/Total', data[10] or '')
  -- The totals are brought up to date after the panel was opened.
  if won > 0 and data[14] then
    App.after(0.5, function()
      if Node.isAlive(node) then data[14](Node.find(node, 'View/Coins/Total')) end
    end)
  end
end

local function showExtras(node, data)
  local isOffered = data[24] ~= nil and (tonumber(data[23]) or 0) > 0
  local isNamed = (data[25] or '') ~= ''
  -- A named step takes the main button's place, and leaving moves to the corner.
  local isStep = isOffered and isNamed and data[20] ~= true
  if isNamed then Node.text(node, isStep and 'View/Step/Text' or 'View/Next/Text', data[25]) end
  if isStep then Node.show(node, 'View/Continue', false) end
  Node.show(node, 'View/Step', isStep)
  Node.show(node, 'View/Close', isStep)
  Node.show(node, 'View/Share', isOffered and not isStep)
  for _, button in ipairs({ 'View/Step', 'View/Share' }) do
    Node.clicked(node, button, function() data[24](data[29]) end)
  end
  Node.show(node, 'View/Listen', (data[26] or '') ~= '')
  Node.clicked(node, 'View/Listen', function() Sound.playFile(data[26]) end)
  if data[27] then
    local marks = {}
    for _, mark in ipairs(data[27]) do table.insert(marks, string.format('%.0f', mark)) end
    Node.text(node, 'View/Content', table.concat(marks, '  ·  '))
  end
  if data[28] then data[28](data[29]) end
end

-- The upper part of the screen is enough, and there only the panel can be touched.
local function leaveNotesFree(node)
  Node.show(node, 'Shine', false)
  Node.show(node, 'View/Zaze', false)
  Node.show(node, 'Toasts', true)
  local shade, view = Node.find(node, 'Shade'), Node.find(node, 'View')
  Node.color(node, 'Shade', '#FFFFFF00')
  Node.size(view, 640, 440)
  Node.placeTop(view, 0, -16)
  Node.placeTop(Node.find(view, 'Title'), 0, -36)
  Node.place(Node.find(view, 'Stars'), 0, 62)
  Node.place(Node.find(view, 'Coins'), 0, -44)
  local width = Node.sizeOf(node)
  Node.placeTop(shade, 0, 0)
  Node.size(shade, width, 460)
end

function result.open(node, data, name)
  local stars = tonumber(data[1]) or -1
  local look = lookFor(data, stars)
  local hasNext = data[20] == true or data.second_try == true
  Node.text(node, 'View/Title', data[2] or look[1])
  Node.picture(node, 'View/Zaze', 'mascot-' .. look[2])
  Node.text(node, 'View/Content', data[17] or '')
  Node.text(node, 'View/Continue/Text', data[3] or data[18] == 0 and '好了' or '继续学习')
  Node.text(node, 'View/Again/Text', data[4] or data[18] == 0 and '再看一遍' or '再来一次')
  -- Who has not passed goes on with the same question.
  if data.second_try or look.isSad and hasNext then
    Node.text(node, 'View/Next/Text', '再试一次')
    Node.text(node, 'View/Again/Text', '从头开始')
  end
  Node.show(node, 'View/Continue', not hasNext)
  Node.show(node, 'View/Next', hasNext)
  Node.show(node, 'Shine', not look.isSad and stars ~= 0)
  showStars(node, stars, look.prize)
  showCoins(node, data)
  showExtras(node, data)
  Sound.play((stars == 0 or look.isSad) and 'lose' or 'win')

  local isChosen = false
  local function leave(go)
    if isChosen then return end
    isChosen = true
    Sound.play('tap')
    -- The next round may be listening already.
    if (data[26] or '') ~= '' then Sound.stopFile() end
    if go then go() end
    require('UI.Panels').close(node)
  end
  local function choose(index) leave(function() if data[5] then data[5](index) end end) end
  Node.clicked(node, 'View/Continue', function() choose(1) end)
  Node.clicked(node, 'View/Close', function() choose(1) end)
  Node.clicked(node, 'View/Again', function() choose(2) end)
  Node.clicked(node, 'View/Next', function() leave(data[21]) end)
  if data.back_click and not data[5] then
    Node.show(node, 'View/Again', false)
    Node.show(node, 'View/Continue', false)
    Node.show(node, 'View/Back', true)
    Node.clicked(node, 'View/Back', function() leave(data.back_click) end)
  end
  -- The screen's own arrow lies below the shade.
  Node.show(node, 'Leave', data.leave ~= nil)
  Node.clicked(node, 'Leave', function() leave(data.leave) end)
  if data.OnShowResultComplete then leaveNotesFree(node) end
  Node.arrive(node, 'View')
  if data.OnShowResultComplete then data.OnShowResultComplete() end
end

return result
