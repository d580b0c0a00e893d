export {
  TimeComponent,
  TimeComponentEventManager,
  TimeComponentKeyboardHandler,
  type ViewportChangeEvent,
  type WheelStep,
} from '../time/component/index.ts';
export type { TimeComponentOptions, TimeProperties } from '../time/timeOptions.ts';
