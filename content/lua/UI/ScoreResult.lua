-- The result panel of a score that was sung or played. Data as for UI.Result.
local scoreResult = { template = 'Prefabs/Panels/ScoreResult' }

function scoreResult.open(node, data)
  local result = require('UI.Result')
  result.open(node, data)
  local marks = result.named(data).marks
  Node.show(node, 'View/Ratings', marks ~= nil)
  for row = 1, 3 do
    local mark = marks and marks[row] or 0
    for star = 1, 5 do Node.show(node, 'View/Ratings/Rating' .. row .. '/Star' .. star .. '/Full', star <= mark) end
  end
end

return scoreResult
