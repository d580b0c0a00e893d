import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';
import type { WidgetCallback } from '../../widget/events.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { PositionRequest } from '../position/types.ts';

export type InitialFocus = 'none' | 'firstFocusable' | 'popup';

export interface PopupAnimation {
  /** Stands before "open" and "close" in the names under which listeners hear of the animations. */
  readonly actionPrefix?: string;
  readonly open?: EffectRequest | readonly EffectRequest[];
  readonly close?: EffectRequest | readonly EffectRequest[];
}

export interface PopupWidgetOptions extends BaseOptions {
  /** Where it goes. Without `of` it stands beside its launcher. */
  position?: PositionRequest | string | null;
  /** With "focusLoss" it closes when the user turns to another part of the page, or scrolls its target away. */
  autoDismiss?: 'focusLoss' | 'none';
  modality?: 'modeless' | 'modal';
  initialFocus?: InitialFocus;
  /** A pointer to the target: "none", or the name of its look. */
  tail?: string;
  /** "default" is a card; with "none" there is only the content. */
  chrome?: string;
  role?: string | null;
  animation?: PopupAnimation | null;
  beforeOpen?: WidgetCallback;
  open?: WidgetCallback;
  beforeClose?: WidgetCallback;
  close?: WidgetCallback;
  animateStart?: WidgetCallback;
  animateEnd?: WidgetCallback;
}

export const popupDefaults: PopupWidgetOptions = {
  position: {
    my: { horizontal: 'start', vertical: 'top' },
    at: { horizontal: 'start', vertical: 'bottom' },
    collision: 'flipfit',
  },
  autoDismiss: 'focusLoss',
  modality: 'modeless',
  initialFocus: 'firstFocusable',
  tail: 'none',
  chrome: 'default',
  role: null,
  animation: { open: { effect: 'fadeIn' }, close: { effect: 'fadeOut' } },
};
