import type { DismissalEvent } from './dismissalEvent.ts';
import type { EnginePosition } from './position/types.ts';

/** Keys of `PopupOptions`. */
export const OPTION = {
  POPUP: 'popup',
  LAUNCHER: 'launcher',
  POSITION: 'position',
  EVENTS: 'events',
  MODALITY: 'modality',
  LAYER_SELECTORS: 'layerSelectors',
  LAYER_LEVEL: 'layerLevel',
  CUSTOM_ELEMENT: 'customElement',
  CONTEXT: 'context',
} as const;

/** Keys of `PopupEvents`. */
export const EVENT = {
  POPUP_BEFORE_OPEN: 'beforeOpen',
  POPUP_AFTER_OPEN: 'afterOpen',
  POPUP_BEFORE_CLOSE: 'beforeClose',
  POPUP_AFTER_CLOSE: 'afterClose',
  POPUP_CLOSE: 'close',
  POPUP_REMOVE: 'remove',
  POPUP_REFRESH: 'refresh',
  POPUP_AUTODISMISS: 'autoDismiss',
} as const;

export const MODALITY = { NONE: 'none', MODELESS: 'modeless', MODAL: 'modal' } as const;

export const LAYER_LEVEL = { NEAREST_ANCESTOR: 'nearestAncestor', TOP_LEVEL: 'topLevel' } as const;

export type Modality = (typeof MODALITY)[keyof typeof MODALITY];
export type LayerLevel = (typeof LAYER_LEVEL)[keyof typeof LAYER_LEVEL];

type PopupCallback = ((options: PopupOptions) => unknown) | undefined;

/** Callbacks with which the service notifies the owner of a popup. */
export interface PopupEvents {
  /**
   * Called when the popup is in its layer but still hidden. The callback must show and position it. It can return a
   * promise that delays the rest of the opening, such as for an animation. If the promise rejects, the popup is closed
   * again. Without this callback, the service shows and positions the popup.
   */
  beforeOpen?: PopupCallback;
  afterOpen?: PopupCallback;
  /** Can return a promise. The popup is hidden when the promise has settled. */
  beforeClose?: PopupCallback;
  afterClose?: PopupCallback;
  /** Called when the parent popup closes, from which this popup was opened. This popup must then close too. */
  close?: PopupCallback;
  /** Called when the popup must close because its original place has left the page. */
  remove?: PopupCallback;
  /** Called when the popup must be repositioned because the page was scrolled or the window resized. */
  refresh?: PopupCallback;
  /** Called for user input anywhere on the page. Can close the popup, for example when the user clicks outside it. */
  autoDismiss?: ((event: DismissalEvent) => unknown) | undefined;
}

/** Callbacks that ask the owner of an open popup to do something. */
export type OwnerEvent = 'close' | 'remove' | 'refresh';

/**
 * Options for opening a popup. All callbacks receive the same object, so that an owner can store its own data in it.
 * The service hides closed popups with the property `hidden`, and owners should do the same.
 */
export interface PopupOptions {
  readonly popup: HTMLElement;
  /** The element that opens the popup. While the popup is open, it counts as the popup's parent. */
  readonly launcher?: Element | null | undefined;
  readonly position?: EnginePosition | null | undefined;
  events?: PopupEvents | undefined;
  /** One of the values of `MODALITY`. Other texts mean "none". */
  readonly modality?: string | undefined;
  /** Classes of the layer, such as "kx-popup-layer". */
  readonly layerSelectors?: string | undefined;
  /** `LAYER_LEVEL.TOP_LEVEL` if the popup must stay open when its parent popup closes. */
  readonly layerLevel?: string | undefined;
  /** Only for callbacks. The service treats all popups the same. */
  readonly customElement?: boolean | undefined;
  /** Only for callbacks, such as the event that closed a dialog. */
  readonly context?: unknown;
}

export type OpenOptions = PopupOptions & { events: PopupEvents; readonly layerSelectors: string };

export function toModality(text: string | undefined): Modality {
  return text === MODALITY.MODAL || text === MODALITY.MODELESS ? text : MODALITY.NONE;
}
