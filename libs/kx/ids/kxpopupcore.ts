export type { DismissalEvent } from '../popup/dismissalEvent.ts';
export type { OpenOptions, PopupEvents, PopupOptions } from '../popup/options.ts';
export * as PositionUtils from '../popup/position/positionUtils.ts';
export type {
  EnginePosition,
  KestrixPosition,
  PositionCallback,
  PositionFeedback,
  PositionRequest,
} from '../popup/position/types.ts';
export { PopupService } from '../popup/service.ts';
export * as ZOrderUtils from '../popup/zorderUtils.ts';
