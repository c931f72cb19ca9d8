-- The end of a score practice. All that it shows and calls stands in ResultData; a button without a callback is not shown.
local rank = { template = 'Prefabs/Panels/Rank' }

local BarWidth = 190

local function lookFor(level)
  if level <= 1 then return '太棒了！', 'cheer', '#3DC98A' end
  if level <= 3 then return '真不错！', 'happy', '#4DA3FF' end
  if level <= 6 then return '完成啦！', 'happy', '#FF9F43' end
  return '再来一次，你可以的！', 'thinking', '#FF6B6B'
end

local function showRate(node, name, rate)
  local path = 'View/Rates/' .. name
  Node.text(node, path .. '/Value', math.floor(rate * 100 + 0.5) .. '%')
  Node.show(node, path .. '/Track/Fill', rate > 0.005)
  Node.size(Node.find(node, path .. '/Track/Fill'), math.max(14, BarWidth * rate), 14)
end

function rank.open(node)
  local result = ResultData.Instance
  -- Some practices have no grade below a C, also for silence.
  local level = result.errorRateFloat >= 1 and 8 or result.leve
  local title, face, color = lookFor(level)
  Node.text(node, 'View/Title', title)
  Node.picture(node, 'View/Zaze', 'mascot-' .. face)
  Node.color(node, 'View/Grade', color)
  Node.text(node, 'View/Grade/Level', result.levelStr)
  Node.text(node, 'View/Score', '得分 ' .. result.scoreInt)
  Node.text(node, 'View/Ranking', result.rankInt > 0 and '第 ' .. result.rankInt .. ' 名' or '')
  local tips = { result.microphoneTip }
  if (result.tipstr or '') ~= '' then table.insert(tips, result.tipstr) end
  Node.text(node, 'View/Tip', table.concat(tips, '\n'))
  showRate(node, 'Perfect', result.perfectRateFloat)
  showRate(node, 'Early', result.earlyRateFloat)
  showRate(node, 'Late', result.laterRateFloat)
  showRate(node, 'Wrong', result.errorRateFloat)
  Sound.play(level <= 6 and 'win' or 'lose')

  -- The practice closes the panel itself, or keeps it while the child may not go on.
  local function button(name, callback)
    Node.show(node, 'View/Buttons/' .. name, callback ~= nil)
    if callback then Node.clicked(node, 'View/Buttons/' .. name, function() callback() end) end
  end
  button('Again', result.playAgainButtonCallback)
  button('Teacher', result.sendTeacherButtonCallback)
  button('Next', result.playNextButtonCallback)
  -- A song's section always has a way on, if only a slower one, and a film can be saved.
  if (result.resultBtnCopy or '') ~= '' then Node.text(node, 'View/Buttons/Next/Text', result.resultBtnCopy)
  elseif result.isHeld then Node.color(node, 'View/Buttons/Next', '#B8C2D4') end
  local help = result.getHelpButtonCallback
  Node.show(node, 'View/Help', help ~= nil)
  Node.clicked(node, 'View/Help', function()
    help()
    Node.show(node, 'View/Explained', true)
  end)
  Node.clicked(node, 'View/Explained', function() Node.show(node, 'View/Explained', false) end)
  Node.clicked(node, 'View/Close', function()
    local closed = result.onClosePanelCallback
    require('UI.Panels').close(node)
    if closed then closed() end
  end)
  Node.arrive(node, 'View')
end

return rank
