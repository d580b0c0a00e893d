export { clickPressedItem } from '../kernel/dom/clickPressedItem.ts';
export { type MenuGesture, startDetectContextMenuGesture } from '../widget/gestures/contextMenuGesture.ts';
export { EdgeScroll, viewAround } from '../widget/gestures/edgeScroll.ts';
export { followPointer } from '../widget/gestures/followPointer.ts';
