-- The link to a recording. The game's result opens in the same moment and waits behind it.
return { template = 'Prefabs/Panels/DialogInFront', open = require('UI.Dialog').open }
