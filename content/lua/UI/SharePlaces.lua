-- The places to share to. The panel's own component does the sharing.
local share = { template = 'Prefabs/Panels/Share' }

function share.open(node)
  Node.clicked(node, 'View/Close', function() require('UI.Panels').close(node) end)
  Node.arrive(node, 'View')
end

return share
