export type { DismissalEvent } from '../popup/dismissalEvent.ts';
export type { OpenOptions, PopupEvents, PopupOptions } from '../popup/popupOptions.ts';
export * as PositionUtils from '../popup/position/positionUtils.ts';
export type {
  EnginePosition,
  KestrixPosition,
  PositionCallback,
  PositionFeedback,
  PositionRequest,
} from '../popup/position/types.ts';
export { PopupService } from '../popup/service.ts';
export { getLayerHost } from '../popup/support/layerHost.ts';
export { PopupLiveRegion } from '../popup/support/liveRegion.ts';
export { type PopupOperation, PopupOperationMediator } from '../popup/support/operationMediator.ts';
export { PopupSkipLink } from '../popup/support/skipLink.ts';
export { VPopup, type VPopupProps } from '../popup/support/vPopup.ts';
export * as ZOrderUtils from '../popup/zorderUtils.ts';
