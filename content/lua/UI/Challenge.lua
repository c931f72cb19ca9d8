-- The end of a challenge. Data: backAct leaves; video_count and video_json are the films of the run; reprot_card names an exam.
local challenge = { template = 'Prefabs/Panels/Result' }

function challenge.open(node, data)
  local films = data.video_count or 0
  Node.text(node, 'View/Title', data.isLevelExam and '评测完成！' or '挑战完成！')
  Node.text(node, 'View/Content', '')
  Node.picture(node, 'View/Prize', 'trophy')
  Node.show(node, 'View/Stars', false)
  Node.show(node, 'View/Coins', false)
  Node.text(node, 'View/Continue/Text', '好了')
  Node.text(node, 'View/Again/Text', '上传' .. films .. '个作品')
  local function withoutUpload()
    Node.show(node, 'View/Again', false)
    Node.place(Node.find(node, 'View/Continue'), 0, 34)
  end
  if films == 0 then withoutUpload() end
  Node.clicked(node, 'View/Again', function()
    UploadVideoManager.UpLoadVideoToWX(data.video_json, function(isUploaded)
      if isUploaded and Node.isAlive(node) then withoutUpload() end
    end)
  end)
  Node.clicked(node, 'View/Continue', function()
    require('UI.Panels').close(node)
    data.backAct()
  end)
  Sound.play('win')
  Node.arrive(node, 'View')
end

return challenge
