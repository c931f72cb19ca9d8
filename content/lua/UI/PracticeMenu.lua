-- Where a notice about practising leads: the tools to practise with.
local menu = { template = 'Prefabs/Panels/List' }

function menu.open(node)
  require('Menu.Shelf').fillWithTools(node, function() require('UI.Panels').close(node) end)
end

return menu
