import type { DismissalEvent } from './dismissalEvent.ts';
import type { EnginePosition } from './position/types.ts';

/** The keys of `PopupOptions`. */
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

/** The keys of `PopupEvents`. */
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

/** What the service tells the owner of a popup, and asks of it. */
export interface PopupEvents {
  /**
   * The popup stands in its layer and is still hidden: show and place it. A promise holds back the rest of the opening,
   * such as an animation; when it fails, the popup is closed again. Without this callback the service shows and places.
   */
  beforeOpen?: PopupCallback;
  afterOpen?: PopupCallback;
  /** May return a promise, after which the popup is hidden. */
  beforeClose?: PopupCallback;
  afterClose?: PopupCallback;
  /** The popup has to close now, since the one from which it was opened closes. */
  close?: PopupCallback;
  /** What the popup was declared in has left the page: it has to go as well. */
  remove?: PopupCallback;
  /** The page was scrolled or the window has another size: place the popup again. */
  refresh?: PopupCallback;
  /** The user did something anywhere in the page. Close the popup if it was outside, and that closes it. */
  autoDismiss?: ((event: DismissalEvent) => unknown) | undefined;
}

/** What the service asks of the owner of an open popup. */
export type OwnerEvent = 'close' | 'remove' | 'refresh';

/**
 * What opens a popup. The same record goes to all callbacks, so an owner may carry its own data in it. The service hides
 * a closed popup by its property `hidden`, and so should its owner.
 */
export interface PopupOptions {
  readonly popup: HTMLElement;
  /** The popup belongs to it while it is open. */
  readonly launcher?: Element | null | undefined;
  readonly position?: EnginePosition | null | undefined;
  events?: PopupEvents | undefined;
  /** Other texts than those of `MODALITY` count as none. */
  readonly modality?: string | undefined;
  /** Classes of the layer, such as "kx-popup-layer". */
  readonly layerSelectors?: string | undefined;
  /** `LAYER_LEVEL.TOP_LEVEL`, where the popup has to outlive the one from which it was opened. */
  readonly layerLevel?: string | undefined;
  /** For the callbacks; the service treats all popups alike. */
  readonly customElement?: boolean | undefined;
  /** For the callbacks, such as the event that closed a dialog. */
  readonly context?: unknown;
}

export type OpenOptions = PopupOptions & { events: PopupEvents; readonly layerSelectors: string };

export function toModality(text: string | undefined): Modality {
  return text === MODALITY.MODAL || text === MODALITY.MODELESS ? text : MODALITY.NONE;
}
