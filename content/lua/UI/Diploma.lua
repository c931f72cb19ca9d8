-- The certificate of the course whose lesson was open last.
local diploma = { template = 'Prefabs/Panels/Diploma' }

function diploma.open(node)
  local name = User.name() or ''
  Node.text(node, 'View/Name', name ~= '' and name or '小朋友')
  Node.text(node, 'View/Content', '学完了《' .. (Lesson.courseName() or '') .. '》的全部课程，真了不起！')
  Node.clicked(node, 'View/Ok', function() require('UI.Panels').close(node) end)
  Sound.play('win')
  Node.arrive(node, 'View')
end

return diploma
