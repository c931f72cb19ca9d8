-- A teacher's stars for the class in the open lesson. They are kept on the device.
local evaluate = { template = 'Prefabs/Panels/Evaluate' }

local subjects = { 'Attention', 'Rhythm', 'Pitch' }

function evaluate.open(node)
  local key = 'evaluation-' .. Lesson.classId() .. '-' .. Lesson.id() .. '-'
  local given = {}
  local function give(subject, stars)
    given[subject] = stars
    for i = 1, 3 do Node.show(node, 'View/' .. subject .. '/Star' .. i .. '/Full', i <= stars) end
  end
  for _, subject in ipairs(subjects) do
    give(subject, tonumber(Store.get(key .. subject, '0')) or 0)
    for i = 1, 3 do
      Node.clicked(node, 'View/' .. subject .. '/Star' .. i, function()
        Sound.play('star')
        give(subject, i)
      end)
    end
  end

  local function close() require('UI.Panels').close(node) end
  Node.text(node, 'View/Lesson', Lesson.name())
  Node.clicked(node, 'View/Close', close)
  Node.clicked(node, 'View/Save', function()
    for subject, stars in pairs(given) do Store.set(key .. subject, tostring(stars)) end
    App.toast('评价已保存')
    close()
  end)
  Node.arrive(node, 'View')
end

return evaluate
