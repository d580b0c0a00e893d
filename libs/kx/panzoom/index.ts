export { type CanvasView, type PanDirection, type PanEvent, PanZoomCanvas, type ZoomEvent } from './panZoomCanvas.ts';
export { PanZoomCanvasEventManager } from './panZoomCanvasEventManager.ts';
export { PanZoomCanvasKeyboardHandler } from './panZoomCanvasKeyboardHandler.ts';
export { PanZoomComponent } from './panZoomComponent.ts';
export { TouchedElements } from './touchedElements.ts';
