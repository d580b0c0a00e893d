export { showBoxes } from './boxes.tsx';
export { showGestures } from './gestures.tsx';
export { showMessages } from './messages.tsx';
export { showTexts } from './texts.tsx';
export { showVisuals } from './visuals.tsx';
