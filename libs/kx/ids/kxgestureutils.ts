export { type MenuGesture, startDetectContextMenuGesture } from '../widget/gestures/contextMenuGesture.ts';
