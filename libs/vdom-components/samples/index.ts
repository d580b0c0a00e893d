export { showBoxes } from './boxes.tsx';
export { showGestures } from './gestures.tsx';
export { showTexts } from './texts.tsx';
