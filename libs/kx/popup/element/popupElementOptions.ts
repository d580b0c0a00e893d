import { element } from '../../elements/element.ts';
import { either, number, object, oneOf, Property, record, string, type ValueOf } from '../../elements/property.ts';
import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { LayerLevel } from '../popupOptions.ts';
import type { PositionRequest } from '../position/types.ts';

export interface PopupAnimation {
  /** Stands before "open" and "close" in the names under which listeners hear of the animations. */
  readonly actionPrefix?: string;
  readonly open?: EffectRequest | readonly EffectRequest[];
  readonly close?: EffectRequest | readonly EffectRequest[];
}

/** Also as a text with both, such as "start bottom". */
const alignment = new Property({
  ...record({ horizontal: string, vertical: string }).metadata,
  type: 'object|string',
});

/** Of popups and menus. */
export const position = record({
  my: alignment,
  at: alignment,
  offset: record({ x: number, y: number }),
  of: either(string, object()),
  collision: string,
});

const initialFocus = oneOf('none', 'firstFocusable', 'popup');

export const kxPopup = element(
  'kx-popup',
  {
    /** Where it goes. Without `of` it stands beside its launcher. */
    position: position.as<PositionRequest | string>().or({
      my: { horizontal: 'start', vertical: 'top' },
      at: { horizontal: 'start', vertical: 'bottom' },
      collision: 'flipfit',
    }),
    /** With "focusLoss" it closes when the user turns to another part of the page, or scrolls its target away. */
    autoDismiss: oneOf('focusLoss', 'none').or('focusLoss'),
    modality: oneOf('modeless', 'modal').or('modeless'),
    initialFocus: initialFocus.or('firstFocusable'),
    /** A pointer to the target: "none", or the name of its look. */
    tail: string.or('none'),
    /** "default" is a card; with "none" there is only the content. */
    chrome: string.or('default'),
    animation: object<PopupAnimation>().or({ open: { effect: 'fadeIn' }, close: { effect: 'fadeOut' } }),
    translations: object(),
  },
  {
    methods: ['open', 'close', 'isOpen', 'refresh', 'getNodeBySubId', 'getSubIdByNode'],
    events: ['kxBeforeOpen', 'kxOpen', 'kxBeforeClose', 'kxClose', 'kxAnimateStart', 'kxAnimateEnd'],
  },
);

export type InitialFocus = ValueOf<typeof initialFocus>;

export interface PopupWidgetOptions extends OptionsOf<typeof kxPopup> {
  role?: string | null;
  /** "topLevel" for a popup that has to outlive the one from which it was opened. */
  layerLevel?: LayerLevel;
}
