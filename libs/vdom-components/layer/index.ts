export { Layer } from './layer.tsx';
export { LayerContext, type LayerContextValue } from './layerContext.ts';
export { LayerManager } from './layerManager.tsx';
export { useBackButton } from './useBackButton.ts';
