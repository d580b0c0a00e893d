export {
  attachGestures,
  detachGestures,
  type ElementGestureOptions,
  RecognizedGestureEvent,
} from '../widget/gestures/elementGestures.ts';
export type { Gesture, GestureType } from '../widget/gestures/pointerTrack.ts';
export type { Direction, DirectionFilter } from '../widget/gestures/stroke.ts';
