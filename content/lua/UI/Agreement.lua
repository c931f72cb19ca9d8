-- The terms have changed. The template's component does the rest.
return { template = 'Prefabs/Launch/MobileAgreementPanel', open = function(node) Node.arrive(node, 'bg') end }
