export { LayerContext, type LayerContextValue } from './layerContext.ts';
export { LayerManager } from './layerManager.tsx';
