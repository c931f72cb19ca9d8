-- The end of a played score, above the game's own review of its notes. Data: stars, coinsWon, score, pitchRightPercent,
-- rhythmRightPercent, isShowShare, isShowPlayBgMusic; BtnOnClickCallBack hears the button (0 share, 1 listen, 2 again, 3 next),
-- and the last two close the panel; leave and askToLeave are for the back arrow; OnShowResultComplete hears that the panel is there.
local review = { template = 'Prefabs/Panels/Review' }

local titles = { '继续努力呦！', '真不错！', '太棒了！' }

-- What the ear judged: shares of the notes, or their numbers. Bells and keys of the screen that it has not heard give none.
local function rated(name, rate, isNumber)
  if rate == 0 then return '' end
  return '　' .. name .. ' ' .. (isNumber and string.format('%d', rate) or math.floor(rate * 100 + 0.5) .. '%')
end

function review.open(node, given)
  local data = require('UI.Result').named(given)
  local stars = math.max(1, math.min(3, tonumber(data.stars) or 1))
  Node.text(node, 'View/Title', titles[stars])
  if stars == 1 then Node.picture(node, 'View/Zaze', 'mascot-thinking') end
  require('UI.Result').showPicture(node, data, data.passed == false)
  for i = 1, stars do Node.show(node, 'View/Stars/Star' .. i .. '/Full', true) end
  Node.show(node, 'View/Coins', (data.coinsWon or 0) > 0)
  Node.text(node, 'View/Coins/Value', '+' .. (data.coinsWon or 0))
  local pitch, rhythm = data.pitchRightPercent or 0, data.rhythmRightPercent or 0
  -- With a share of 1 there would be all stars.
  local areNumbers = math.max(pitch, rhythm) > 1 or stars < 3 and pitch % 1 == 0 and rhythm % 1 == 0
  local rates = '得分 ' .. (data.score or 0) .. rated('音准', pitch, areNumbers) .. rated('节奏', rhythm, areNumbers)
  local hint = stars > 1 and '看看下面：绿色的音符都对啦' or ''
  Node.text(node, 'View/Rates', data.tip or (data.score or 0) > 0 and rates or hint)
  Node.show(node, 'View/Buttons/Share', data.isShowShare == true)
  Node.show(node, 'View/Buttons/Listen', data.isShowPlayBgMusic == true)
  for index, name in ipairs({ 'Share', 'Listen', 'Again', 'Next' }) do
    Node.clicked(node, 'View/Buttons/' .. name, function()
      Sound.play('tap')
      if index > 2 then require('UI.Panels').close(node) end
      if data.BtnOnClickCallBack then data.BtnOnClickCallBack(index - 1) end
    end)
  end
  require('UI.Panels').arrow(node, data, function(leave)
    Sound.play('tap')
    require('UI.Panels').close(node)
    leave()
  end)
  Sound.play(stars == 1 and 'star' or 'win')
  Node.arrive(node, 'View')
  if data.OnShowResultComplete then data.OnShowResultComplete() end
end

return review
