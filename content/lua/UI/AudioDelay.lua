-- Calibrates the sound. The template's component does the rest.
return { template = 'Prefabs/Panels/AudioDelay', open = function(node) Node.arrive(node, 'View') end }
