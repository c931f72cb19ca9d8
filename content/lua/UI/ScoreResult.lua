-- The result panel of a score that was sung or played. Data as for UI.Result; 27 holds pitch, rhythm and completeness out of five.
local scoreResult = { template = 'Prefabs/Panels/ScoreResult' }

function scoreResult.open(node, data, name)
  require('UI.Result').open(node, data, name)
  Node.show(node, 'View/Ratings', data[27] ~= nil)
  for row = 1, 3 do
    local mark = data[27] and data[27][row] or 0
    for star = 1, 5 do Node.show(node, 'View/Ratings/Rating' .. row .. '/Star' .. star .. '/Full', star <= mark) end
  end
end

return scoreResult
