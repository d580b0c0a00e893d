import type { PositionRequest } from '../../popup/position/types.ts';
import type { MessageItem } from '../message/item.ts';

export interface AreaTranslations {
  readonly labelLandmark?: string;
  readonly ariaLiveRegion?: {
    readonly navigationFromKeyboard?: string;
    readonly navigationToTouch?: string;
    readonly navigationToKeyboard?: string;
  };
}

/** The properties of `kx-messages`. */
export interface AreaProperties {
  /** The template in the slot "messageTemplate" shows each of them. Without this, the area shows what is written in it. */
  readonly messages: readonly MessageItem[] | null | undefined;
  /** "notification" for cards of their own, "general" for bars across the area. */
  readonly display: string;
  /** Where the messages lie above the page. Without it they stand in the page. */
  readonly position: PositionRequest | null | undefined;
  readonly translations: AreaTranslations;
}
