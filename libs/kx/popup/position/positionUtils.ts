export { calcAvailablePopupSize } from './availableSize.ts';
export { coerceToEngineForm, coerceToKestrix } from './coerce.ts';
export { position } from './position.ts';
export { normalizeHorizontalAlignment } from './readingDirection.ts';
export {
  addTransformOriginAnimationEffectsOption,
  captureTransformOriginAnimationEffectsOption,
} from './transformOrigin.ts';
export { isAligningPositionClipped, isWithinViewport } from './viewport.ts';
