export type { ViewportChangeEvent } from '../timeOptions.ts';
export { TimeComponent } from './timeComponent.ts';
export { TimeComponentEventManager } from './timeComponentEventManager.ts';
export { TimeComponentKeyboardHandler } from './timeComponentKeyboardHandler.ts';
export type { WheelStep } from './wheelStep.ts';
export type { ZoomButtonOptions, ZoomControlOptions } from './zoomControls.ts';
