-- Shows a film: video_url, and onBackCall for when it is over.
local video = { template = 'Prefabs/Panels/Video' }

function video.open(node, data, name)
  local isOver = false
  local function finish()
    if isOver then return end
    isOver = true
    if data.onBackCall then data.onBackCall() end
  end
  PlayVideoPanel.Stop = function() require('UI.Panels').close(node) end
  Video.play(node, data.video_url or '', function()
    -- Who waits for the film goes on, also when it could not be shown.
    require('UI.Panels').close(node)
  end)
  return finish
end

return video
